// The strings and string lists of a resource file. A list stays loaded once it has been read: it is wanted
// again soon, and somebody else may be holding it.

#include "core/byte_reader.h"
#include "core/byte_writer.h"
#include "files/resources/resource_file.h"
#include "files/resources/resource_names.h"
#include "host/engine/engine.h"
#include "values/arrays/string_array.h"
#include "values/intl/intl_manager.h"
#include "values/strings/pstring.h"

namespace oldpack {
namespace {

constexpr std::wstring_view kLocalizedPrefix = L":xliff:";

std::wstring NextItem(VByteReader& list) {
    return GetDefaultIntlMgr().MacToUni(list.CountedString());
}

int16_t NumberIn(std::wstring_view text) {
    return VText(text).GetWord();
}

}  // namespace

std::wstring VResourceFile_base::GetString(int16_t id, int16_t index) {
    if (index < 1) return ReadCountedName(VLockedResource(*this, kStringResource, id).Bytes());
    if (missing_list_ == id) return {};

    VLockedResource resource(*this, kStringListResource, id);
    resource.KeepLoaded();
    missing_list_ = resource ? std::nullopt : std::optional(id);
    VByteReader list(resource.Bytes(), ByteOrder::kNative);
    if (list.I16() < index) return {};
    for (int16_t item = 1; item < index; ++item) list.CountedString();
    return NextItem(list);
}

void VResourceFile_base::GetString(VString& out, int16_t id, int16_t index) {
    out.FromString(GetString(id, index));
}

std::wstring VResourceFile_base::GetNamedString(std::wstring_view list_name, int16_t index) {
    return GetString(GetResourceIDForName(index > 0 ? kStringListResource : kStringResource, list_name),
                     index);
}

std::vector<std::wstring> VResourceFile_base::GetStringList(int16_t id) {
    VLockedResource resource(*this, kStringListResource, id);
    resource.KeepLoaded();
    if (resource) missing_list_.reset();
    VByteReader list(resource.Bytes(), ByteOrder::kNative);
    std::vector<std::wstring> items;
    for (uint16_t count = list.U16(); count > 0 && !list.AtEnd(); --count) items.push_back(NextItem(list));
    return items;
}

void VResourceFile_base::GetStringList(int16_t id, VArrayString& array) {
    array.SetCount(0);
    AppendStringList(id, array);
}

void VResourceFile_base::AppendStringList(int16_t id, VArrayString& array) {
    for (const std::wstring& item : GetStringList(id)) {
        array.AppendString(std::make_unique<VStr<VString::kMaxPStringLength>>(item));
    }
}

void VResourceFile_base::GetNamedStringList(std::wstring_view list_name, VArrayString& array) {
    array.SetCount(0);
    const int16_t id = GetResourceIDForName(kStringListResource, list_name);
    if (id != kNoResourceID) AppendStringList(id, array);
}

std::unique_ptr<VArrayString> VResourceFile_base::NewStringList(int16_t id) {
    auto array = std::make_unique<VArrayString>();
    AppendStringList(id, *array);
    return array->GetCount() > 0 ? std::move(array) : nullptr;
}

std::unique_ptr<VArrayString> VResourceFile_base::NewNamedStringList(std::wstring_view list_name) {
    const int16_t id = GetResourceIDForName(kStringListResource, list_name);
    return id == kNoResourceID ? nullptr : NewStringList(id);
}

std::wstring VResourceFile_base::ResolveStringRef(std::span<const uint8_t> field) {
    const std::wstring text =
        ReadCountedName(field, IsWindowsResourceFile() ? CharSet::kAnsi : CharSet::kMac);
    if (!text.starts_with(L':')) return text;

    const std::wstring_view reference = text;
    if (reference.size() > kLocalizedPrefix.size() && reference.starts_with(kLocalizedPrefix)) {
        VText localized;
        const bool known =
            gEngine && gEngine->GetLocalizedText(reference.substr(kLocalizedPrefix.size()), localized);
        return known ? localized.ToWide() : text;
    }
    const size_t comma = reference.find(L',');
    if (comma == std::wstring_view::npos) return GetString(NumberIn(reference.substr(1)), 0);
    return GetString(NumberIn(reference.substr(1, comma - 1)), NumberIn(reference.substr(comma + 1)));
}

void VResourceFile_base::ResolveStringRef(VString& out, std::span<const uint8_t> field) {
    out.FromString(ResolveStringRef(field));
}

int16_t VResourceFile_rw::PutStringList(const VArrayString& strings, int16_t id, std::wstring_view name,
                                        OSType type) {
    if (strings.GetCount() > UINT16_MAX) return kNoResourceID;
    VByteWriter list(ByteOrder::kNative);
    list.U16(strings.GetCount());
    for (int32_t index = 1; index <= strings.GetCount(); ++index) {
        uint8_t item[VString::kMaxPStringLength + 1];
        strings.GetText(index).ToPString(item);
        list.CountedString(PStrView(item));
    }
    if (id != kNoResourceID) RemoveResourceByID(type, id);
    return AddResource(type, id, name, list.View());
}

}  // namespace oldpack
