#include "host/scrap/scrap.h"

#include "graphics/pictures/pict_data.h"

namespace oldpack {

bool VScrap::PutHandle(OSType flavor, VHandle data) {
    return data && PutData(flavor, VHandleLock(data).Bytes());
}

void VScrap::PutText(const VString& text) {
    PutHandle(kUnicodeTextFlavor, VOwnedHandle(text.NewHandleFromText(CharSet::kUtf16)).Get());
    PutHandle(kTextFlavor, VOwnedHandle(text.NewHandleFromText(CharSet::kMac)).Get());
}

std::optional<VText> VScrap::GetText() {
    for (const OSType flavor : {kUnicodeTextFlavor, kTextFlavor}) {
        const VOwnedHandle data = GetData(flavor);
        if (!data.Get()) continue;
        VText text;
        text.FromHandle(data.Get(), flavor == kTextFlavor ? CharSet::kMac : CharSet::kUtf16);
        return text;
    }
    return std::nullopt;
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
