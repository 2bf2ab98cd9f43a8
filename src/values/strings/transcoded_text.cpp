/*
 * Converts a text between character sets, going through UTF-16 except between Mac and ANSI. The
 * result lies in the object's own strings, and `bytes_` views the source until it is done.
 */
#include "values/strings/transcoded_text.h"

#include "values/intl/intl_manager.h"
#include "values/intl/mac_ansi.h"

namespace oldpack {

void TranscodedText::Convert(CharSet from, CharSet to, const VIntlMgr* converter) {
    if (from == CharSet::kMac && to == CharSet::kAnsi) {
        bytes_ = narrow_ = ConvertMacToAnsi(bytes_);
    } else if (from == CharSet::kAnsi && to == CharSet::kMac) {
        bytes_ = narrow_ = ConvertAnsiToMac(bytes_);
    } else {
        const VIntlMgr& manager = converter ? *converter : GetDefaultIntlMgr();
        Decode(from, manager);
        bytes_ = to == CharSet::kUtf16 ? RawBytes(wide_) : (narrow_ = manager.UniToBytes(to, wide_));
    }
}

void TranscodedText::Decode(CharSet from, const VIntlMgr& converter) {
    if (from == CharSet::kUtf16) {
        // Copied, because the source need not be aligned.
        wide_.resize(bytes_.size() / sizeof(wchar_t));
        // A last odd byte is dropped: 5 bytes give 2 units.
        bytes_.copy(reinterpret_cast<char*>(wide_.data()), wide_.size() * sizeof(wchar_t));
        return;
    }
    // One unit per byte is room enough even for UTF-8, whose four-byte sequences give two units.
    wide_.resize(bytes_.size());
    const Conversion conversion = converter.BytesToUni(from, bytes_, wide_);
    wide_.resize(conversion.produced);
    succeeded_ = conversion.succeeded;
}

}  // namespace oldpack
