/*
 * Reads the plug-in's version resource and shows its long text. If the reader fails, the form's
 * text is left as it was.
 */
#include "dialogs/preferences/about_dialog.h"

#include "core/byte_reader.h"
#include "files/resources/resource_file.h"
#include "host/package/package.h"

namespace {

constexpr OSType kVersionResource = FourCC("vers");
constexpr int16_t kVersionID = 1;
/// The version's number, its stage and its region.
constexpr size_t kNumbersSize = 6;

}  // namespace

bool tsAboutDialog::InitDialog() {
    const VLockedResource version(gPackage->GetResourceFile(), kVersionResource, kVersionID);
    VByteReader reader(version.Bytes(), ByteOrder::kBigEndian);
    reader.Skip(kNumbersSize);
    // The short text begins with its length in one byte, so this skip ends at the long text.
    reader.Skip(reader.U8());  // The short text.
    const std::string long_text(reader.CountedString());
    if (reader.Ok()) {
        VText text;
        text.FromAnsiCString(long_text.c_str());
        SetObjectText("vVersion", text);
    }
    return true;
}
