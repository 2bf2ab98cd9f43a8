/*
 * Finds the field that keeps an area's document and checks the data block stored with the area.
 * `Bind` must come first: it rules out areas that can have no field and otherwise searches at
 * once. `IsBound` repeats the search while the outcome is in doubt, and a settled one costs no
 * more host calls. `GetField` names a usable field only when `IsBound` answers true.
 */
#include "forms/area/plug_in_doc_mgr.h"

#include "core/byte_reader.h"
#include "forms/area/area_creation.h"
#include "host/engine/engine.h"
#include "values/strings/text.h"

namespace oldpack {

void VPlugInDocMgr::Bind(int16_t table, std::wstring_view object_name, bool is_interprocess) {
    table_ = table;
    field_ = 0;
    field_name_ = std::wstring(object_name) + L"_";
    const bool may_have_field =
        table >= 1 && !is_interprocess && (AcceptsBlobField() || AcceptsPictureField());
    binding_ = may_have_field ? Binding::kUnsure : Binding::kNone;
    if (may_have_field) FindField();
}

bool VPlugInDocMgr::IsBound() {
    if (binding_ == Binding::kUnsure) FindField();
    return binding_ == Binding::kBound;
}

// A document that lives in a field would be neither loaded nor stored if one refused question settled this.
// No table is without fields, and no field without a name or a type.
void VPlugInDocMgr::FindField() {
    const VText wanted(field_name_);
    field_ = gEngine->CountFields(table_);
    bool is_unsure = field_ <= 0;
    // Counts down, so `field_` ends at 0 when nothing matches. An object `Plan` looks for `Plan_`.
    for (; field_ > 0; --field_) {
        const std::wstring name = gEngine->GetFieldName({table_, field_});
        if (wanted.CompareTextNoWildcard(name) == 0) break;
        if (name.empty()) is_unsure = true;
    }
    std::optional<HostKind> type;
    if (field_ > 0) {
        type = gEngine->GetFieldType({table_, field_});
        // A match overrides doubts from unnamed fields passed earlier; only a missing type leaves
        // it open.
        is_unsure = !type;
    }
    const bool is_accepted = (type == HostKind::kBlob && AcceptsBlobField()) ||
                             (type == HostKind::kPictureField && AcceptsPictureField());
    binding_ = is_accepted ? Binding::kBound : is_unsure ? Binding::kUnsure : Binding::kNone;
}

std::span<const uint8_t> VPlugInDocMgr::AcceptedData(const AreaCreationRecord& record) const {
    if (!TakesAreaData()) return {};
    for (const ByteOrder order : {ByteOrder::kLittleEndian, ByteOrder::kBigEndian}) {
        VByteReader reader(DataOf(record), order);
        const OSType type = reader.U32();
        const int32_t version = reader.I32();
        // A block shorter than the eight bytes read here fails `Ok`. The returned span still
        // begins with the type and version.
        if (reader.Ok() && type == GetDataType() && version <= GetDataVersion()) return DataOf(record);
    }
    return {};
}

}  // namespace oldpack
