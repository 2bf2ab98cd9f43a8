#include "views/toolkit_resources.h"

#include <algorithm>

#include "host/plugin_strings.h"

namespace oldpack {
namespace {

constexpr int16_t kKeyNameList = 9000;
constexpr int16_t kEditTextList = 9002;

}  // namespace

VResourceReader::VResourceReader(VResourceFile_base& file, OSType type, int16_t id)
    : VResourceReader(file, file.GetResource(type, id)) {}

VResourceReader::VResourceReader(VResourceFile_base& file, OSType type, std::wstring_view name)
    : VResourceReader(file, file.GetNamedResource(type, name)) {}

VResourceReader::VResourceReader(VResourceFile_base& file, VResourceHandle resource)
    : VLockedResource(file, resource),
      VByteReader(VLockedResource::Bytes(), ByteOrder::kNative),
      source_(file) {
    if (!Exists()) Fail();
}

std::wstring VResourceReader::Text() {
    const std::span<const uint8_t> field = Bytes(kTextFieldSize);
    return field.empty() ? std::wstring() : source_.ResolveStringRef(field);
}

int32_t VResourceReader::RecordCount(size_t record_size) {
    const int32_t stated = I16();
    return static_cast<int32_t>(std::min<size_t>(std::max(stated, 0), Remaining() / record_size));
}

std::wstring GetEditText(EditText text) {
    return PlugInString(kEditTextList, static_cast<int16_t>(text));
}

std::wstring GetKeyText(int16_t item) {
    return RemovePercentPrefix(PlugInString(kKeyNameList, item));
}

std::wstring RemovePercentPrefix(std::wstring_view text) {
    const size_t percent = text.find(L'%');
    if (percent != text.npos && percent + 1 < text.size()) text.remove_prefix(percent + 2);
    return std::wstring(text);
}

}  // namespace oldpack
