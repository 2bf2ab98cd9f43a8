#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "abi/database.h"
#include "devhost/value.h"

namespace devhost {

struct Field {
    std::wstring name;
    HostKind type = HostKind::kText;  ///< One of the host's field types; pictures are kPictureField.
    bool indexed = false;
    int64_t attributes = kFieldEnterable;
    /// The field of another table whose record with the same value is this record's related one.
    HostField related_to = {};
};

/// One value for each field, in the fields' order.
using Record = std::vector<Value>;

/// A table with its records, its current selection and its current record. Fields, and positions in the
/// selection, are numbered from 1. Changes to the current record are lost unless it is saved before
/// another becomes current.
class Table {
public:
    /// How the table answers the plug-in's questions.
    struct Settings {
        bool listable = true;
        bool read_only = false;
        bool writable = true;
        bool idle = true;  ///< The plug-in may move the current record.
        int32_t access_mode = kTableOpenForEntry;
    };

    Table(std::wstring name, std::vector<Field> fields);

    [[nodiscard]] const std::wstring& Name() const { return name_; }
    [[nodiscard]] int16_t CountFields() const { return static_cast<int16_t>(fields_.size()); }
    /// Null for a number that no field has.
    [[nodiscard]] const Field* FindField(int16_t number) const;
    /// 0 for an unknown name, whose case does not matter.
    [[nodiscard]] int16_t NumberOfField(std::wstring_view name) const;

    /// Converts the values to the fields' types; missing ones are zero or empty. The record joins the
    /// selection, and becomes current when none is.
    void AddRecord(Record values);
    /// Deletes the current record, after which none is current. False when there is none.
    bool DeleteRecord();
    /// All records as saved, in the order of their making.
    [[nodiscard]] const std::vector<Record>& Records() const { return records_; }

    // `SelectAll` and `Select` make the selection's first record the current one.
    void SelectAll();
    void Select(const std::function<bool(const Record&)>& wanted);
    /// Puts the selection in a new order, given as its present positions.
    void Reorder(const std::vector<int32_t>& positions);
    [[nodiscard]] int32_t SelectionSize() const { return static_cast<int32_t>(selection_.size()); }
    /// The record at a position of the selection, as it is saved. The position must exist.
    [[nodiscard]] const Record& Selected(int32_t position) const {
        return records_[selection_[position - 1]];
    }

    /// False, leaving no record current, for a position outside the selection.
    bool Goto(int32_t position);
    /// 0 when no record is current.
    [[nodiscard]] int32_t Position() const { return position_; }
    /// A field of the current record; zero or empty when none is current. The field must exist.
    [[nodiscard]] const Value& Get(int16_t field) const;
    [[nodiscard]] const Value& Blank(int16_t field) const { return blank_[field - 1]; }
    /// False when there is no such field or no current record.
    bool Set(int16_t field, Value value);
    /// Says whether somebody else works in the current record.
    void SetLocked(bool is_locked);
    /// Whether the current record cannot be saved.
    [[nodiscard]] bool IsReadOnly() const;
    /// False when no record is current or it is read-only.
    bool Save();

    // Numbers that differ after a change.
    [[nodiscard]] uint64_t SelectionRevision() const { return selection_revision_; }
    [[nodiscard]] uint64_t FieldRevision(int16_t field) const { return field_revisions_[field - 1]; }

    Settings settings;

private:
    [[nodiscard]] Record Conformed(Record values) const;
    void StartSelection(std::vector<size_t> selection);

    std::wstring name_;
    std::vector<Field> fields_;
    std::vector<Record> records_;
    std::vector<bool> locked_;  ///< For each record.
    Record blank_;
    std::vector<size_t> selection_;
    int32_t position_ = 0;
    std::optional<Record> edited_;
    uint64_t selection_revision_ = 0;
    std::vector<uint64_t> field_revisions_;
};

}  // namespace devhost
