#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "abi/four_cc.h"
#include "core/may_run_host.h"
#include "core/object.h"

struct AreaCreationRecord;

namespace oldpack {

/// From this version on, the host asks every new area to build its document.
inline constexpr uint16_t kHostSendsReloadEvent = 1667;

/// Ties an area to the data that the host stores for it: the block kept with the form, and the field that
/// holds the area's document.
class VPlugInDocMgr : public VObject {
public:
    /// The field is one of the table, of an accepted type, whose name is the object's followed by "_".
    void Bind(int16_t table, std::wstring_view object_name, bool is_interprocess);
    /// Looks for the field again as long as the host has not told enough to be sure that there is none.
    [[nodiscard]] bool IsBound();
    [[nodiscard]] int16_t GetTable() const { return table_; }
    [[nodiscard]] int16_t GetField() const { return field_; }
    /// Whether there is such a field or not.
    [[nodiscard]] const std::wstring& GetFieldName() const { return field_name_; }

    /// Whether the area takes the block kept with the form.
    [[nodiscard]] virtual bool TakesAreaData() const { return true; }
    /// The first two numbers of that block; the version is the highest accepted.
    [[nodiscard]] virtual OSType GetDataType() const { return 0; }
    [[nodiscard]] virtual int32_t GetDataVersion() const { return 0; }
    /// The record's block; empty unless it is, in either byte order, of that type and of a known version.
    [[nodiscard]] std::span<const uint8_t> AcceptedData(const AreaCreationRecord& record) const;

    [[nodiscard]] virtual bool AcceptsBlobField() const { return false; }
    [[nodiscard]] virtual bool AcceptsPictureField() const { return false; }
    /// Builds the area's document, from the field if there is one.
    MAY_RUN_HOST virtual void LoadDocument() {}
    /// Writes the area's document into the field.
    MAY_RUN_HOST virtual void StoreDocument() {}
    /// Whether the field still holds a document that could not be read.
    [[nodiscard]] virtual bool HasUnreadableDocument() const { return false; }
    /// The host's program has taken a copy of the document, which it may store in the field itself.
    virtual void NoteCopy(std::span<const uint8_t> /*bytes*/) {}

private:
    enum class Binding { kNone, kUnsure, kBound };

    void FindField();

    int16_t table_ = 0;
    int16_t field_ = 0;
    std::wstring field_name_;
    Binding binding_ = Binding::kNone;
};

}  // namespace oldpack
