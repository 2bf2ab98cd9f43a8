/*
 * Takes one platform's record out of the "Styl" resource by fixed byte offsets, and answers
 * missing, short or overlong data with an empty font.
 */
#include "sheet/default_font.h"

#include "abi/four_cc.h"
#include "files/resources/resource_file.h"

tsDefaultFont ReadDefaultFontResource() {
    constexpr int16_t kResourceId = 13000;
    // The resource has one record for each platform.
    constexpr size_t kRecordSize = 136;
    constexpr size_t kWindowsRecord = 2;
    constexpr size_t kNameOffset = 36;
    constexpr size_t kSizeOffset = 102;

    if (!gResourceChainFile) return {};
    const VLockedResource resource(*gResourceChainFile, FourCC("Styl"), kResourceId);
    if (resource.Bytes().size() < (kWindowsRecord + 1) * kRecordSize) return {};
    const std::span<const uint8_t> record =
        resource.Bytes().subspan(kWindowsRecord * kRecordSize, kRecordSize);
    // The length byte at 36 and its text must end before the size at 102, so 65 characters pass
    // and 66 are refused.
    if (kNameOffset + record[kNameOffset] >= kSizeOffset) return {};

    tsDefaultFont font{.size = record[kSizeOffset]};
    font.name.FromPString(&record[kNameOffset]);
    return font;
}
