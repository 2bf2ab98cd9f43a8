#include "values/pointer.h"

#include <algorithm>
#include <cstring>

#include "host/engine/host_call.h"
#include "values/strings/byte_string.h"

namespace oldpack {
namespace {

constexpr int32_t kMaxExpressionLength = 80;

/// How the host's language names the variable, or its element.
CountedText255 VariableExpression(const VString& name, int32_t element, int16_t scope) {
    VMacStr<kMaxExpressionLength> text;
    if (scope == VPointer::kInterprocessScope)
        text.AppendChar(static_cast<char>(kInterprocessMark), CharSet::kMac);
    text += name;
    if (element >= 0) {
        text += L'{';
        text.AppendLong(element);
        text += L'}';
    }
    return ToCountedText(text);
}

bool IsSameVariable(const HostVariablePointer& a, const HostVariablePointer& b) {
    return a.element == b.element &&
           CallHost(Service::kIsSamePointer, AddressParam(&a), AddressParam(&b)).param3 != 0;
}

bool IsSameField(const HostFieldPointer& a, const HostFieldPointer& b) {
    const size_t subfields = std::min<size_t>(a.subfield_count, HostFieldPointer::kMaxSubfields);
    return a.field == b.field && a.table == b.table && a.subfield_count == b.subfield_count &&
           std::equal(a.subfields, a.subfields + subfields, b.subfields);
}

}  // namespace

VPointer::VPointer(uint16_t table, uint16_t field) {
    record_.field.table = table;
    record_.field.field = field;
}

VPointer::VPointer(const CountedText<31>& name, int32_t element, int16_t scope) {
    VMacText text;
    text.FromBytes(name.View(), CharSet::kMac);
    SetFromName(text, element, scope);
}

void VPointer::SetFromName(const VString& name, int32_t element, int16_t scope) {
    ServiceRecord request;
    request.name = VariableExpression(name, element, scope);
    CallHost(Service::kGetPointerByName, request);

    const mac::OwnedHandle answer(static_cast<mac::Handle>(request.handle));
    const mac::HandleLock bytes(answer.get());
    record_ = {};
    if (bytes.Size() >= sizeof record_) std::memcpy(&record_, bytes.Data(), sizeof record_);
}

PointerKind VPointer::GetPointerKind() const {
    if (record_.IsVariable()) return PointerKind::kVariable;
    if (record_.field.table == 0) return PointerKind::kNil;
    return record_.field.field == 0 ? PointerKind::kTable : PointerKind::kField;
}

mac::OwnedHandle VPointer::ToHostHandle() const {
    return mac::OwnedHandle(mac::NewHandleFromData(&record_, sizeof record_));
}

bool VPointer::IsSamePointer(const HostPointer& a, const HostPointer& b) {
    if (a.IsVariable() != b.IsVariable()) return false;
    return a.IsVariable() ? IsSameVariable(a.variable, b.variable) : IsSameField(a.field, b.field);
}

}  // namespace oldpack
