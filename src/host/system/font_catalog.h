#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "abi/win32.h"

namespace oldpack {

class VArrayString;

/// The font families of the screen and of the default printer, and Windows' description of each.
class VFontCatalog {
public:
    VFontCatalog();
    ~VFontCatalog();

    /// Enumerates both devices; the screen's description of a family wins.
    void Build();

    /// Sorted, without duplicates.
    [[nodiscard]] const VArrayString& AllNames() const { return *all_names_; }
    [[nodiscard]] const VArrayString& OutlineNames() const { return *outline_names_; }

    /// Ignores the case of the letters A to Z. Records keep their addresses until Clear.
    [[nodiscard]] ENUMLOGFONTW* Find(std::wstring_view face_name);
    /// An unknown name gets a record that holds nothing but the name.
    ENUMLOGFONTW& FindOrAdd(std::wstring_view face_name);
    void Clear() { records_.clear(); }

    [[nodiscard]] static int CompareFaceNames(std::wstring_view first, std::wstring_view second);

private:
    struct FaceNameOrder {
        using is_transparent = void;
        bool operator()(std::wstring_view first, std::wstring_view second) const {
            return CompareFaceNames(first, second) < 0;
        }
    };

    void AddFamiliesOf(HDC device);
    void AddFamily(const ENUMLOGFONTW& description);

    std::unique_ptr<VArrayString> all_names_;
    std::unique_ptr<VArrayString> outline_names_;
    std::map<std::wstring, ENUMLOGFONTW, FaceNameOrder> records_;
};

}  // namespace oldpack
