#include "host/engine/host_call.h"
#include "host/system/system.h"
#include "values/strings/string.h"

namespace oldpack {

const VArrayString& VSystem::GetFontNameList(bool all_fonts) const {
    return all_fonts ? fonts_.AllNames() : fonts_.OutlineNames();
}

ENUMLOGFONTW* VSystem::FindFontRecord(std::wstring_view face_name, bool create) {
    return create ? &fonts_.FindOrAdd(face_name) : fonts_.Find(face_name);
}

int VSystem::CompareFontRecords(const ENUMLOGFONTW& first, const ENUMLOGFONTW& second) {
    return VFontCatalog::CompareFaceNames(first.elfLogFont.lfFaceName, second.elfLogFont.lfFaceName);
}

int16_t VSystem::GetFontNumber(const VStringView& name) {
    return mac::GetFNum(ToCountedText(name));
}

void VSystem::GetFontName(int16_t number, VString& name, bool use_system_font) {
    if (use_system_font && (number == 0 || number == 1)) {
        NONCLIENTMETRICSW metrics = {};
        // Without the last member, which Windows XP does not know.
        metrics.cbSize = offsetof(NONCLIENTMETRICSW, lfMessageFont) + sizeof metrics.lfMessageFont;
        if (::SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, metrics.cbSize, &metrics, 0)) {
            return name.FromUniCString(metrics.lfMessageFont.lfFaceName);
        }
    }
    FromMacRoman(mac::GetFontName(number).View(), name);
}

}  // namespace oldpack
