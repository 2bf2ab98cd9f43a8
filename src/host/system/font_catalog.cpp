#include "host/system/font_catalog.h"

#include <winspool.h>

#include <algorithm>

#include "core/ascii.h"
#include "host/system/owned_dc.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

/// Raster fonts report a precision below this one.
constexpr BYTE kOutlinePrecision = OUT_CHARACTER_PRECIS;

/// An information context of the default printer; null when there is none.
OwnedDC OpenDefaultPrinter() {
    DWORD size = 0;
    ::GetDefaultPrinterW(nullptr, &size);
    std::wstring name(size, L'\0');
    if (size == 0 || !::GetDefaultPrinterW(name.data(), &size)) return nullptr;
    return OwnedDC(::CreateICW(L"winspool", name.c_str(), nullptr, nullptr));
}

}  // namespace

VFontCatalog::VFontCatalog()
    : all_names_(std::make_unique<VArrayString>()), outline_names_(std::make_unique<VArrayString>()) {}

VFontCatalog::~VFontCatalog() = default;

void VFontCatalog::Build() {
    const HDC screen = ::GetDC(nullptr);
    AddFamiliesOf(screen);
    ::ReleaseDC(nullptr, screen);
    if (const OwnedDC printer = OpenDefaultPrinter()) AddFamiliesOf(printer.get());
    all_names_->Sort();
    outline_names_->Sort();
}

ENUMLOGFONTW* VFontCatalog::Find(std::wstring_view face_name) {
    const auto found = records_.find(face_name);
    return found == records_.end() ? nullptr : &found->second;
}

ENUMLOGFONTW& VFontCatalog::FindOrAdd(std::wstring_view face_name) {
    if (ENUMLOGFONTW* record = Find(face_name)) return *record;
    ENUMLOGFONTW& record = records_[std::wstring(face_name)];
    face_name.copy(record.elfLogFont.lfFaceName, LF_FACESIZE - 1);
    return record;
}

int VFontCatalog::CompareFaceNames(std::wstring_view first, std::wstring_view second) {
    const auto order = std::lexicographical_compare_three_way(
        first.begin(), first.end(), second.begin(), second.end(),
        [](wchar_t a, wchar_t b) { return ToAsciiLower(a) <=> ToAsciiLower(b); });
    return (order > 0) - (order < 0);
}

void VFontCatalog::AddFamiliesOf(HDC device) {
    const FONTENUMPROCW add = [](const LOGFONTW* font, const TEXTMETRICW*, DWORD, LPARAM catalog) {
        reinterpret_cast<VFontCatalog*>(catalog)->AddFamily(*reinterpret_cast<const ENUMLOGFONTW*>(font));
        return 1;
    };
    ::EnumFontFamiliesW(device, nullptr, add, reinterpret_cast<LPARAM>(this));
}

void VFontCatalog::AddFamily(const ENUMLOGFONTW& description) {
    const std::wstring name = description.elfLogFont.lfFaceName;
    if (!records_.try_emplace(name, description).second) return;
    all_names_->AppendText(name);
    if (description.elfLogFont.lfOutPrecision >= kOutlinePrecision) outline_names_->AppendText(name);
}

}  // namespace oldpack
