/*
 * Moves typed blocks of bytes to and from the Windows clipboard. Put first stores a block
 * unchanged in a registered format named after its type, then adds a converted copy in a standard
 * format for texts and pictures. Get looks in the same order, so it converts only when the host's
 * own format is absent or unreadable. Each public method opens the clipboard for its own duration
 * through ClipboardAccess, and the helpers that read and write rely on that. Put empties nothing;
 * that is left to Clear.
 */
#include "devhost/pasteboards/windows_clipboard.h"

#include <cstring>
#include <set>

#include "devhost/encoding.h"
#include "devhost/pictures/rendering.h"

namespace devhost {
namespace {

using Bytes = Pasteboard::Bytes;

constexpr std::wstring_view kFormatPrefix = L"Orbis ";

/// Holds the clipboard open for a scope, waiting briefly while another program has it.
class ClipboardAccess {
public:
    ClipboardAccess() {
        constexpr int kAttempts = 20;
        constexpr DWORD kPauseMilliseconds = 10;
        // Makes up to 20 attempts with 19 pauses of 10 ms between them, so a blocked clipboard
        // costs roughly 190 ms before the object tests false.
        for (int attempt = 1; !(is_open_ = ::OpenClipboard(nullptr)) && attempt < kAttempts; ++attempt)
            ::Sleep(kPauseMilliseconds);
    }
    ClipboardAccess(const ClipboardAccess&) = delete;
    ClipboardAccess& operator=(const ClipboardAccess&) = delete;
    ~ClipboardAccess() {
        if (is_open_) ::CloseClipboard();
    }

    explicit operator bool() const { return is_open_; }

private:
    bool is_open_ = false;
};

UINT OwnFormat(const std::wstring& type) {
    return ::RegisterClipboardFormatW((std::wstring(kFormatPrefix) + type).c_str());
}

// Needs the clipboard open. Once SetClipboardData succeeds, the block belongs to the system and
// must not be freed; after a failure it is still ours. Callers pass at least a size or a
// terminator, so the block is not empty.
bool Write(UINT format, std::span<const uint8_t> bytes) {
    const HGLOBAL memory = ::GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    if (!memory) return false;
    std::memcpy(::GlobalLock(memory), bytes.data(), bytes.size());
    ::GlobalUnlock(memory);
    if (::SetClipboardData(format, memory)) return true;
    ::GlobalFree(memory);
    return false;
}

std::optional<Bytes> Read(UINT format) {
    const HANDLE memory = ::GetClipboardData(format);
    const auto* bytes = memory ? static_cast<const uint8_t*>(::GlobalLock(memory)) : nullptr;
    if (!bytes) return std::nullopt;
    Bytes copy(bytes, bytes + ::GlobalSize(memory));
    ::GlobalUnlock(memory);
    return copy;
}

// Windows may round a block's size up and has no empty ones, so the host's own formats start with their size.

bool WriteOwn(const std::wstring& type, std::span<const uint8_t> data) {
    const auto size = static_cast<uint32_t>(data.size());
    Bytes block(sizeof size);
    std::memcpy(block.data(), &size, sizeof size);
    block.insert(block.end(), data.begin(), data.end());
    return Write(OwnFormat(type), block);
}

std::optional<Bytes> ReadOwn(const std::wstring& type) {
    const std::optional<Bytes> block = Read(OwnFormat(type));
    uint32_t size = 0;
    if (!block || block->size() < sizeof size) return std::nullopt;
    std::memcpy(&size, block->data(), sizeof size);
    // Five bytes of data make a block of 9, which may come back as 16: 5 is within 16 - 4, so
    // bytes 4 to 8 are returned. The check above keeps this subtraction from wrapping around.
    if (size > block->size() - sizeof size) return std::nullopt;
    return Bytes(block->begin() + sizeof size, block->begin() + sizeof size + size);
}

/// Gives every line, however it ends, the same ending.
std::wstring WithLineEnds(std::wstring_view text, std::wstring_view ending) {
    std::wstring converted;
    wchar_t previous = 0;
    for (wchar_t character : text) {
        // A line feed right after a carriage return adds nothing, so a CR, LF, LF sequence gives
        // two endings, not three.
        if (character != L'\r' && character != L'\n') {
            converted += character;
        } else if (character == L'\r' || previous != L'\r') {
            converted += ending;
        }
        previous = character;
    }
    return converted;
}

void WriteStandardText(std::wstring_view text) {
    Write(CF_UNICODETEXT, BytesOfText(WithLineEnds(text, L"\r\n") + L'\0'));
}

/// The host's lines end with a carriage return.
std::optional<Bytes> ReadStandardText(const std::wstring& type) {
    const std::optional<Bytes> block = Read(CF_UNICODETEXT);
    if (!block) return std::nullopt;
    const std::wstring padded = TextOfBytes(*block);
    // The text stops at its first null, behind which the block may hold padding; without a null
    // all of it counts.
    const std::wstring text = WithLineEnds(padded.substr(0, padded.find(L'\0')), L"\r");
    if (type == Pasteboard::kUnicodeText) return Bytes(BytesOfText(text).begin(), BytesOfText(text).end());
    const std::string mac_text = Encode(text, Encoding::kMacRoman);
    return Bytes(mac_text.begin(), mac_text.end());
}

void WriteStandardPicture(std::span<const uint8_t> picture) {
    const HENHMETAFILE metafile = Rendering(picture).NewEnhancedMetafile();
    if (metafile && !::SetClipboardData(CF_ENHMETAFILE, metafile)) ::DeleteEnhMetaFile(metafile);
}

std::optional<Bytes> AsBitmapFile(Bytes bitmap) {
    BITMAPINFOHEADER info;
    if (bitmap.size() < sizeof info) return std::nullopt;
    std::memcpy(&info, bitmap.data(), sizeof info);
    constexpr WORD kMostIndexedBits = 8;
    constexpr DWORD kMaskCount = 3;
    // An indexed picture that names no count has a full table: 8 bits give 256 colors, so with a
    // header of 40 bytes the pixels start at 14 + 40 + 256 * 4 = 1078. With 24 bits and no colors
    // they start at 54.
    DWORD colors =
        info.biClrUsed == 0 && info.biBitCount <= kMostIndexedBits ? 1 << info.biBitCount : info.biClrUsed;
    // A plain header of 40 bytes is followed by three masks of 4 bytes each; longer headers
    // contain them.
    if (info.biCompression == BI_BITFIELDS && info.biSize == sizeof info) colors += kMaskCount;

    BITMAPFILEHEADER header = {};
    header.bfType = 'B' | 'M' << 8;
    header.bfSize = static_cast<DWORD>(sizeof header + bitmap.size());
    header.bfOffBits = static_cast<DWORD>(sizeof header + info.biSize + colors * sizeof(RGBQUAD));
    const auto* header_bytes = reinterpret_cast<const uint8_t*>(&header);
    bitmap.insert(bitmap.begin(), header_bytes, header_bytes + sizeof header);
    return bitmap;
}

std::optional<Bytes> ReadStandardPicture() {
    if (const auto metafile = static_cast<HENHMETAFILE>(::GetClipboardData(CF_ENHMETAFILE)))
        return BitsOfMetafile(metafile);
    std::optional<Bytes> bitmap = Read(CF_DIB);
    return bitmap ? AsBitmapFile(std::move(*bitmap)) : std::nullopt;
}

}  // namespace

bool WindowsClipboard::Clear() {
    const ClipboardAccess clipboard;
    return clipboard && ::EmptyClipboard();
}

bool WindowsClipboard::Put(const std::wstring& type, std::span<const uint8_t> data) {
    const ClipboardAccess clipboard;
    // The answer depends on the host's own format alone, and not on the standard copies below.
    if (!clipboard || !WriteOwn(type, data)) return false;
    // A Mac text leaves the standard text alone while a Unicode text of the host's is present,
    // since that can hold characters Mac Roman lacks. In the other order, the Unicode text
    // replaces the standard one.
    if (type == kUnicodeText) {
        WriteStandardText(TextOfBytes(data));
    } else if (type == kMacText && !::IsClipboardFormatAvailable(OwnFormat(kUnicodeText))) {
        WriteStandardText(
            Decode({reinterpret_cast<const char*>(data.data()), data.size()}, Encoding::kMacRoman));
    } else if (type == kPicture) {
        WriteStandardPicture(data);
    }
    return true;
}

std::optional<Bytes> WindowsClipboard::Get(const std::wstring& type) const {
    const ClipboardAccess clipboard;
    if (!clipboard) return std::nullopt;
    if (std::optional<Bytes> data = ReadOwn(type)) return data;
    if (type == kUnicodeText || type == kMacText) return ReadStandardText(type);
    return type == kPicture ? ReadStandardPicture() : std::nullopt;
}

std::vector<std::wstring> WindowsClipboard::Types() const {
    const ClipboardAccess clipboard;
    // A set, since one type can turn up in its own format and again in a standard one.
    std::set<std::wstring> types;
    for (UINT format = 0; clipboard && (format = ::EnumClipboardFormats(format)) != 0;) {
        wchar_t buffer[MAX_PATH];
        const std::wstring_view name(buffer, ::GetClipboardFormatNameW(format, buffer, MAX_PATH));
        if (name.starts_with(kFormatPrefix)) types.emplace(name.substr(kFormatPrefix.size()));
        if (format == CF_UNICODETEXT) types.insert({kUnicodeText, kMacText});
        if (format == CF_ENHMETAFILE || format == CF_DIB) types.insert(kPicture);
    }
    return {types.begin(), types.end()};
}

}  // namespace devhost
