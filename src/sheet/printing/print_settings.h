#pragma once

#include <array>
#include <memory>
#include <optional>

#include "abi/date_record.h"
#include "model/cells/range_list.h"
#include "model/styles/document_styles.h"
#include "values/strings/text.h"

namespace oldpack {
class VPainter;
}

/// The places of the header and footer texts, numbered as the language commands number them.
enum class tsPageTextPosition : int32_t {
    kTopLeft = 1,
    kTopCenter,
    kTopRight,
    kBottomLeft,
    kBottomCenter,
    kBottomRight
};

/// What the placeholders of those texts stand for on one page.
struct tsPageFacts {
    VText document_name;       ///< #F
    uint32_t page_number = 0;  ///< #p
    int32_t page_count = -1;   ///< #P
    DateRecord date = {};      ///< #D, #d and #c, in three of the host's formats
    int32_t time = 0;          ///< #H and #h; in seconds
};

/// The margins of a page, in pixels of the screen.
struct tsPrintMargins {
    static constexpr int16_t kStandard = 16;

    int16_t left = kStandard;
    int16_t top = kStandard;
    int16_t right = kStandard;
    int16_t bottom = kStandard;
};

/// The columns, or the rows, that every page repeats; 0 for none. They don't follow inserted or deleted
/// lines.
struct tsTitleSpan {
    int32_t first = 0;
    int32_t last = 0;
};

/// What the user decides about printing a sheet. Paper, orientation and scale are the print session's.
class tsPrintSettings {
public:
    /// The text at a position of the page; nothing where there is none.
    [[nodiscard]] std::optional<VText> GetText(tsPageTextPosition position) const;
    /// The text at a position with what its placeholders stand for; nothing where there is none.
    [[nodiscard]] std::optional<VText> GetExpandedText(tsPageTextPosition position,
                                                       const tsPageFacts& facts) const;
    /// Sets the text at a position of the page. An empty one removes it.
    void SetText(tsPageTextPosition position, const VString& text);
    void ClearTexts() { texts_ = {}; }
    /// Whether a text has the placeholder for the number of pages.
    [[nodiscard]] bool UsesPageCount() const;
    /// The text with what its placeholders stand for. A "#" before any other character stays, and so does a
    /// placeholder that stands for nothing.
    [[nodiscard]] static VText ExpandPlaceholders(const VStringView& text, const tsPageFacts& facts);

    /// The height of the header: one line of the style's font, which the painter keeps, or 0 without texts.
    [[nodiscard]] int32_t GetHeaderHeight(const tsFontNameList& fonts, VPainter& painter) const {
        return GetBandHeight(tsPageTextPosition::kTopLeft, fonts, painter);
    }
    /// The height of the footer: one line of the style's font, which the painter keeps, or 0 without texts.
    [[nodiscard]] int32_t GetFooterHeight(const tsFontNameList& fonts, VPainter& painter) const {
        return GetBandHeight(tsPageTextPosition::kBottomLeft, fonts, painter);
    }

    /// Reads what `WriteToStream` has written. Throws `tsLanguageError` for a newer version or damaged data.
    void ReadFromStream(VStream& stream);
    void WriteToStream(VStream& stream) const;

    tsCellStyle style;       ///< Of the header and footer texts.
    tsRangeList print_area;  ///< Empty stands for the used part of the sheet.
    tsPrintMargins margins;
    PerAxis<tsTitleSpan> titles;
    bool print_headers = false;  ///< The column and row headers.
    bool centered = false;
    bool compact = false;     ///< Trims each range to what it has to draw.
    bool page_border = true;  ///< Lines that part the header and footer from the cells.
    bool print_grid = true;

private:
    [[nodiscard]] int32_t GetBandHeight(tsPageTextPosition left_text, const tsFontNameList& fonts,
                                        VPainter& painter) const;

    /// By position; null where there is none. Copies of the settings share them, since they never change.
    std::array<std::shared_ptr<const VString>, static_cast<size_t>(tsPageTextPosition::kBottomRight)> texts_;
};
