// The signatures of drag and drop, and what a sheet knows of the last drag.

#include <bit>
#include <cstring>

#include "commands/area_locker.h"
#include "commands/array_arguments.h"
#include "commands/command_groups.h"
#include "core/memory/host_handle_locker.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "sheet/dragging/cell_dragging.h"
#include "values/arrays/string_array.h"

namespace {

using Signatures = tsPlugIn::Signatures;

template <Signatures which>
void SetSignatures(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    VArrayString signatures;
    for (const VText& text : ReadTexts(CheckTextArray(*sheet, call.Array(2)))) signatures.AppendText(text);
    sheet.Area().SetSignatures(which, signatures);
}

template <Signatures which>
void GetSignatures(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    HostValue& array = CheckTextArray(*sheet, call.Array(2));
    VArrayString signatures;
    sheet.Require(sheet.Area().GetSignatures(which, signatures), kErrorCommandFailed);
    StoreArray(signatures, array);
}

// ---- The records

/// The selectors go through these for the source, then for the destination.
enum class Field : int32_t { kHostNumber, kHostObject, kColumn, kRow, kOffsetX, kOffsetY, kKind };
constexpr int32_t kFieldCount = 7;
/// The one selector after those: the destination's kind again.
constexpr int32_t kDropPlace = 2 * kFieldCount;

int32_t FieldOf(const tsDragRecord& record, Field field) {
    switch (field) {
        case Field::kHostNumber: return record.host_number;
        case Field::kHostObject: return static_cast<int32_t>(record.host_object);
        case Field::kColumn: return record.cell.column;
        case Field::kRow: return record.cell.row;
        case Field::kOffsetX: return record.offset.x;
        case Field::kOffsetY: return record.offset.y;
        default: return record.kind;
    }
}

void GetDragProperty(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t selector = call.Long(2);
    sheet.Require(selector >= 0 && selector <= kDropPlace, kErrorBadSelector);
    const tsCellDragging& dragging = sheet->Dragging();
    const auto& record = selector < kFieldCount ? dragging.GetSource() : dragging.GetDestination();
    const Field field = selector == kDropPlace ? Field::kKind : Field{selector % kFieldCount};
    call.ReturnLong(record ? FieldOf(*record, field) : 0);
}

/// A description names the variable of the form's object.
AreaDescription WithHostsSpelling(const AreaDescription& description) {
    struct NamedVariable {
        uint8_t is_variable;
        uint8_t scope;
        CountedText<sizeof(AreaDescription) - 3> name;
    };
    auto variable = std::bit_cast<NamedVariable>(description);
    VText name;
    FromMacRoman(variable.name.View(), name);
    if (gEngine->CheckVariableName(name, VariableScope{variable.scope}))
        variable.name.Assign(ToCountedText(name).View());
    return std::bit_cast<AreaDescription>(variable);
}

/// Into argument 2: zeros without a record.
void StoreHostData(tsCommandCall& call, const tsAreaLocker& sheet,
                   const std::optional<tsDragRecord>& record) {
    constexpr int32_t kSize = sizeof(AreaDescription);
    AreaDescription data = record ? record->host_data : AreaDescription();
    if (!gEngine->HasTypedParameters()) {
        std::memcpy(call.Address(2), &data, kSize);
        return;
    }

    HostValue& value = call.Array(2);
    sheet.Require(value.kind == HostKind::kPointer, kErrorBadArgumentData);
    if (!value.pointer) value.pointer = gEngine->NewHandle(kSize);
    const auto handle = static_cast<HostHandle>(value.pointer);
    sheet.Require(
        handle && (gEngine->GetHandleSize(handle) >= kSize || gEngine->SetHandleSize(handle, kSize) == 0),
        kErrorCommandFailed);
    if (record) data = WithHostsSpelling(data);
    const StHandleLocker lock(handle);
    sheet.Require(lock.Data() != nullptr, kErrorCommandFailed);
    std::memcpy(lock.Data(), &data, kSize);
}

void GetDragSource(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    HostValue& array = call.Array(3);
    const bool wants_types = array.kind != HostKind::kUndefined;
    if (wants_types) CheckTextArray(*sheet, array);
    const std::optional<tsDragRecord> source = sheet->Dragging().GetSource();
    StoreHostData(call, sheet, source);
    if (!source || !wants_types) return;

    // The host lists the types of a drag by the drag's own reference.
    VArrayString types;
    if (gEngine->GetScrapTypes(static_cast<HostPasteboard>(source->drag_reference), types))
        StoreArray(types, array);
}

void GetDropTarget(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    StoreHostData(call, sheet, sheet->Dragging().GetDestination());
}

}  // namespace

tsCommandGroup DragCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetDragSignatures", SetSignatures<Signatures::kDrag>},
        {"GetDragSignatures", GetSignatures<Signatures::kDrag>},
        {"SetDropSignatures", SetSignatures<Signatures::kDrop>},
        {"GetDropSignatures", GetSignatures<Signatures::kDrop>},
        {"GetDragProperty", GetDragProperty},
        {"GetDragSource", GetDragSource},
        {"GetDropTarget", GetDropTarget},
    };
    return kHandlers;
}
