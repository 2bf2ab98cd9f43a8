#pragma once

#include <cstddef>
#include <optional>
#include <set>
#include <span>

#include "core/framework.h"
#include "host/engine/answer.h"
#include "sheet/links/sources/host_state.h"

/// Knows the table's current record again, in one of whose fields a sheet is kept. A person may rename it in
/// its form, and a program may sort the selection: then the field tells whether it is the same.
class tsRecordMark {
public:
    explicit tsRecordMark(HostField field);

    /// Refused when the host does not tell enough. When no record is current, this one may have been deleted,
    /// or only left: the host does not tell which.
    [[nodiscard]] VAnswer<bool> IsOnCurrentRecord() const;
    /// Or a copy that was noted.
    [[nodiscard]] VAnswer<bool> HasFormerContent() const;
    /// Whether somebody has written the field since.
    [[nodiscard]] bool HasNewContent() const { return !HasFormerContent().Or(true); }
    void NoteCopy(std::span<const uint8_t> bytes);

private:
    HostField field_;
    tsHostState record_;
    std::optional<size_t> content_;
    std::set<size_t> copies_;
};
