#include "forms/area/plug_in_doc_mgr.h"

#include "core/byte_reader.h"
#include "forms/area/area_creation.h"
#include "host/engine/engine.h"
#include "values/strings/text.h"

namespace oldpack {

void VPlugInDocMgr::Bind(int16_t table, std::wstring_view object_name, bool is_interprocess) {
    table_ = table;
    field_ = 0;
    bound_ = false;
    if (table < 1 || is_interprocess || !(AcceptsBlobField() || AcceptsPictureField())) return;

    const VText wanted(std::wstring(object_name) + L"_");
    field_ = gEngine->CountFields(table);
    while (field_ > 0 && wanted.CompareTextNoWildcard(gEngine->GetFieldName({table, field_})) != 0) --field_;
    if (field_ <= 0) return;
    const std::optional<HostKind> type = gEngine->GetFieldType({table, field_});
    bound_ = (type == HostKind::kBlob && AcceptsBlobField()) ||
             (type == HostKind::kPictureField && AcceptsPictureField());
}

std::span<const uint8_t> VPlugInDocMgr::AcceptedData(const AreaCreationRecord& record) const {
    if (!TakesAreaData()) return {};
    for (const ByteOrder order : {ByteOrder::kLittleEndian, ByteOrder::kBigEndian}) {
        VByteReader reader(DataOf(record), order);
        const OSType type = reader.U32();
        const int32_t version = reader.I32();
        if (reader.Ok() && type == GetDataType() && version <= GetDataVersion()) return DataOf(record);
    }
    return {};
}

}  // namespace oldpack
