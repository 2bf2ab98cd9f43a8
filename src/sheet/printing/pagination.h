#pragma once

#include <span>
#include <vector>

#include "graphics/geometry/rect.h"
#include "sheet/printing/print_settings.h"
#include "views/grid/grid_lines.h"

class tsTessera;

/// The part of `titles` that each page repeats: none, or {0, 0}, where the grid lacks them or they leave no
/// room for other lines. They may have been kept from another document, whose lines were smaller.
[[nodiscard]] tsTitleSpan TitlesOnPage(const tsTessera& sheet, Axis axis, tsTitleSpan titles, int32_t room);
/// The unzoomed size of titles that the grid has.
[[nodiscard]] int32_t TitlesSize(const tsTessera& sheet, Axis axis, tsTitleSpan titles);

/// The last line of a run from `first` on that takes at most `room` unzoomed pixels; `first` itself when not
/// even that fits.
[[nodiscard]] int32_t LastLineWithin(const tsTessera& sheet, Axis axis, int32_t first, int32_t room);
/// The line that starts the page after the one that starts with `first`; past the shown lines when there is
/// no further page. `titles` take none of the room, and force no break.
[[nodiscard]] int64_t NextPageStart(const tsTessera& sheet, Axis axis, int32_t first, int32_t room,
                                    tsTitleSpan titles = {});

/// How much a page shows of the cells in a rectangle without zoom, along each axis: they end before the next
/// page break.
[[nodiscard]] PerAxis<int32_t> MeasurePrintBlock(const tsTessera& sheet, const VRect& place);

/// The pages of some ranges, which run across, then down, range after range.
class tsPagination {
public:
    static constexpr int32_t kMostPages = 1'000'000;

    tsPagination() = default;
    /// Cuts ranges that lie in the grid, as the titles do. `room` is what a page has beside its titles; a
    /// line that is larger gets a page of its own. Throws `kErrorCommandFailed` for more than `kMostPages`.
    tsPagination(const tsTessera& sheet, std::span<const tsRange> ranges, PerAxis<tsTitleSpan> titles,
                 PerAxis<int32_t> room);

    [[nodiscard]] int32_t GetPageCount() const { return page_count_; }
    /// The cells on a page. Pages count from 1. A page never starts in the titles: where a range has nothing
    /// else to show on an axis, its page has no lines there.
    [[nodiscard]] tsRange GetPage(int32_t number) const;

private:
    struct Lines {
        int32_t first;
        int32_t last;
    };
    struct CutRange {
        int32_t first_page;
        PerAxis<std::vector<Lines>> pages;
    };

    [[nodiscard]] static std::vector<Lines> Cut(const tsTessera& sheet, Axis axis, Lines range,
                                                tsTitleSpan titles, int32_t room);

    std::vector<CutRange> ranges_;
    int32_t page_count_ = 0;
};
