#include "host/scrap/scrap.h"

#include "graphics/pictures/pict_data.h"
#include "values/strings/byte_string.h"

namespace oldpack {

VAnswer<OSType> VScrap::FindFlavor(std::initializer_list<OSType> flavors) {
    for (const OSType flavor : flavors) {
        const VAnswer<bool> is_there = HasFlavor(flavor);
        if (is_there.IsRefused()) return std::nullopt;
        if (*is_there) return flavor;
    }
    return OSType{0};
}

bool VScrap::PutHandle(OSType flavor, VHandle data) {
    return data && PutData(flavor, VHandleLock(data).Bytes());
}

bool VScrap::PutText(const VString& text) {
    const auto put = [&](OSType flavor, CharSet set) {
        return PutHandle(flavor, VOwnedHandle(text.NewHandleFromText(set)).Get());
    };
    const bool has_unicode = put(kUnicodeTextFlavor, CharSet::kUtf16);
    return put(kTextFlavor, CharSet::kMac) && has_unicode;
}

std::unique_ptr<VString> VScrap::NewText() {
    const OSType flavor = FindFlavor({kUnicodeTextFlavor, kTextFlavor}).Or(0);
    const VOwnedHandle data = flavor != 0 ? GetData(flavor) : VOwnedHandle();
    if (!data.Get()) return nullptr;
    const bool is_unicode = flavor == kUnicodeTextFlavor;
    std::unique_ptr<VString> text;
    if (is_unicode) {
        text = std::make_unique<VText>();
    } else {
        text = std::make_unique<VMacText>();
    }
    text->FromHandle(data.Get(), is_unicode ? CharSet::kUtf16 : CharSet::kMac);
    return text;
}

std::optional<VText> VScrap::GetText() {
    const std::unique_ptr<VString> found = NewText();
    if (!found) return std::nullopt;
    VText text;
    text.FromString(*found);
    return text;
}

bool VScrap::PutPicture(const VImageData& picture) {
    return picture.GetImageKind() != ImageKind::kHostPicture &&
           PutHandle(kPictureFlavor, VPictData(picture).GetHandle());
}

VText VScrap::NameOf(OSType flavor) {
    VText name;
    name.FromOSType(flavor);
    return name;
}

}  // namespace oldpack
