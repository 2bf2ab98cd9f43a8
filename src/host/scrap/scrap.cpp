#include "host/scrap/scrap.h"

#include "graphics/pictures/pict_data.h"
#include "values/strings/byte_string.h"

namespace oldpack {

bool VScrap::PutHandle(OSType flavor, VHandle data) {
    return data && PutData(flavor, VHandleLock(data).Bytes());
}

bool VScrap::PutText(const VString& text) {
    const auto put = [&](OSType flavor, CharSet set) {
        return PutHandle(flavor, VOwnedHandle(text.NewHandleFromText(set)).Get());
    };
    const bool has_unicode = put(kUnicodeTextFlavor, CharSet::kUtf16);
    return put(kTextFlavor, CharSet::kMac) || has_unicode;
}

std::unique_ptr<VString> VScrap::NewText() {
    const auto fill = [](std::unique_ptr<VString> text, const VOwnedHandle& data, CharSet set) {
        text->FromHandle(data.Get(), set);
        return text;
    };
    if (const VOwnedHandle data = GetData(kUnicodeTextFlavor); data.Get())
        return fill(std::make_unique<VText>(), data, CharSet::kUtf16);
    if (const VOwnedHandle data = GetData(kTextFlavor); data.Get())
        return fill(std::make_unique<VMacText>(), data, CharSet::kMac);
    return nullptr;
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
