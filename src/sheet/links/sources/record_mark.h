#pragma once

#include <cstddef>
#include <optional>
#include <set>
#include <span>
#include <string>

#include "core/framework.h"
#include "host/engine/answer.h"
#include "host/engine/engine_types.h"
#include "sheet/links/sources/host_state.h"

/// Knows a table's current record again, by what the host told of it when the mark was made.
///
/// The host has no number for a record that outlasts its selection, and each sign may change alone: a person
/// renames the record, a program sorts the selection or writes the field itself. So the record counts as the
/// same while more signs are as they were than are not.
class tsRecordMark {
public:
    /// `field` holds what is kept for the record.
    explicit tsRecordMark(HostField field);

    /// Refused when the host does not tell enough. When no record is current, this one may have been deleted,
    /// or only left: the host does not tell which.
    [[nodiscard]] VAnswer<bool> IsOnCurrentRecord() const;
    /// Whether somebody has written the field since, other than with a copy that was noted.
    [[nodiscard]] bool HasNewContent() const { return CompareContent() < 0; }
    void NoteCopy(std::span<const uint8_t> bytes);

private:
    /// 1 for what was there, or a copy; -1 for anything else; 0 when the host does not tell.
    [[nodiscard]] int CompareContent() const;

    HostField field_;
    std::optional<int32_t> position_;
    tsSharedFields naming_;
    std::optional<std::string> name_;
    std::optional<size_t> content_;
    std::set<size_t> copies_;
};
