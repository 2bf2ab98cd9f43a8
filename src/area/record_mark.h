#pragma once

#include <cstddef>
#include <optional>
#include <set>
#include <span>

#include "core/may_run_host.h"
#include "host/engine/answer.h"
#include "sheet/links/record_finder.h"

/// Knows the table's current record again, in one of whose fields a sheet is kept.
class tsRecordMark {
public:
    tsRecordMark(tsTessera& sheet, HostField field);

    /// Whether the table's current record is still the marked one. False also where that is in doubt.
    [[nodiscard]] MAY_RUN_HOST bool IsOnCurrentRecord(tsTessera& sheet) const;
    /// Has the record looked for by its fields, as another one may have come into its place unheard.
    void DoubtPlace() { record_.revision = 0; }
    /// Whether somebody has written the field since, other than a copy that was noted.
    [[nodiscard]] VAnswer<bool> HasNewContent() const;
    void NoteCopy(std::span<const uint8_t> bytes);

private:
    HostField field_;
    tsKnownRecord record_;
    std::optional<size_t> content_;
    std::set<size_t> copies_;
};
