/*
 * Keeps a table that ties file kinds to Mac types and extensions, and answers lookups from one
 * column to another. Codes are four characters packed into 32 bits, the first one highest.
 * Extensions handed in are normalized before they are stored, so a query has to use the same form
 * to match. Searches run from the first row on, so the order of rows decides between duplicates.
 */
#include "files/fs/file_kind_table.h"

#include <algorithm>

#include "core/byte_reader.h"
#include "files/fs/path_text.h"
#include "files/resources/resource_file.h"
#include "values/intl/intl_manager.h"

namespace oldpack {
namespace {

constexpr OSType kTableResource = FourCC("FMAP");
constexpr OSType kTextMacType = FourCC("TEXT");
constexpr size_t kRowSize = 14;
constexpr uint8_t kRowFlag = 0x80;
constexpr size_t kCodeLength = 4;
constexpr size_t kLongestExtension = 5;

/// The low bytes of the first four characters.
uint32_t Pack(std::wstring text, wchar_t padding = 0) {
    // Resizing cuts longer text and fills up shorter text: L"DOC" becomes 0x444F4300 with the
    // default padding.
    text.resize(kCodeLength, padding);
    uint32_t code = 0;
    for (wchar_t character : text) code = code << 8 | static_cast<uint8_t>(character);
    return code;
}

}  // namespace

std::wstring GetExtensionText(VExtensionCode extension) {
    std::wstring text;
    for (; extension >> 24 != 0; extension <<= 8) text += static_cast<wchar_t>(extension >> 24);
    return text;
}

VExtensionCode NormalizeExtension(uint32_t characters) {
    // The characters ".ai " become "AI" and then 0x41490000.
    std::wstring text = GetExtensionText(characters);
    while (text.ends_with(L' ')) text.pop_back();
    if (text.starts_with(L'.')) text.erase(0, 1);
    GetDefaultIntlMgr().ToUpperText(text, CaseTable::kAlternate);
    return Pack(text);
}

VExtensionCode GetNameExtension(std::wstring_view file_name) {
    const std::wstring_view extension = GetExtensionFromPath(file_name);
    // The size includes the dot. Five characters are accepted, but Pack keeps four, so
    // "page.xhtml" gives XHTM.
    if (extension.empty() || extension.size() - 1 > kLongestExtension) return 0;
    return NormalizeExtension(Pack(std::wstring(extension.substr(1))));
}

void VFileKindTable::Load(VResourceFile_base& resources) {
    rows_.clear();
    for (int16_t id : resources.GetResourceIDs(kTableResource)) {
        const VLockedResource resource(resources, kTableResource, id);
        VByteReader reader(resource.Bytes(), ByteOrder::kNative);
        for (uint16_t count = reader.U16(); count > 0 && reader.Require(kRowSize); --count) {
            VByteReader row = reader.Section(kRowSize);
            // The braces evaluate these reads from left to right, so their order is the row's
            // layout. They take 13 of the 14 bytes; the section keeps the unread last one from
            // shifting the next row.
            rows_.push_back(
                {row.U32(), row.U32(), NormalizeExtension(row.U32()), (row.U8() & kRowFlag) != 0});
        }
    }
    // Its extension of 0 also makes a lookup of 0 end here with kAnyFileKind, unless an earlier
    // row has no extension either.
    rows_.push_back({kAnyFileKind, kAnyFileKind, 0});
}

// The pointer leads into rows_, so adding or removing a row can invalidate it.
const VFileKindTable::Row* VFileKindTable::Find(OSType Row::*column, OSType value) const {
    const auto row = std::ranges::find(rows_, value, column);
    return row == rows_.end() ? nullptr : &*row;
}

OSType VFileKindTable::Translate(OSType Row::*from, OSType value, OSType Row::*to) const {
    if (value == kAnyFileKind) return kAnyFileKind;
    const Row* row = Find(from, value);
    return row ? row->*to : 0;
}

bool VFileKindTable::IsKnownKind(OSType kind) const {
    return Find(&Row::kind, kind) != nullptr;
}

bool VFileKindTable::GetKindFlag(OSType kind) const {
    const Row* row = Find(&Row::kind, kind);
    return kind != kAnyFileKind && row && row->flag;
}

VExtensionCode VFileKindTable::GetExtensionForKind(OSType kind) const {
    return Translate(&Row::kind, kind, &Row::extension);
}

OSType VFileKindTable::GetMacTypeForKind(OSType kind) const {
    return Translate(&Row::kind, kind, &Row::mac_type);
}

OSType VFileKindTable::GetKindForExtension(VExtensionCode extension) const {
    return Translate(&Row::extension, extension, &Row::kind);
}

OSType VFileKindTable::GetKindForMacType(OSType mac_type, bool flag,
                                         std::optional<std::wstring_view> file_name) const {
    if (mac_type == kAnyFileKind) return kAnyFileKind;
    if (file_name && mac_type == kTextMacType) {
        const VExtensionCode extension = GetNameExtension(*file_name);
        // An extension of 0 is not looked up, since it could match the row for kAnyFileKind.
        const Row* row = extension == 0 ? nullptr : Find(&Row::extension, extension);
        return row && row->flag == flag ? row->kind : kTextMacType;
    }
    auto row = std::ranges::find(rows_, mac_type, &Row::mac_type);
    // The second row of that Mac type is taken without a look at its flag. When there is only one
    // row and its flag differs, the answer is 0.
    if (row != rows_.end() && row->flag != flag)
        row = std::ranges::find(row + 1, rows_.end(), mac_type, &Row::mac_type);
    return row == rows_.end() ? 0 : row->kind;
}

int32_t VFileKindTable::AddFileKind(OSType kind, VExtensionCode extension, OSType mac_type) {
    if (!IsKnownKind(kind)) rows_.push_back({kind, mac_type, NormalizeExtension(extension)});
    return static_cast<int32_t>(Find(&Row::kind, kind) - rows_.data()) + 1;
}

OSType VFileKindTable::MakeUpKind() const {
    // After a removal the next row's number may still be in use. Three digits fit in a code.
    constexpr size_t kNumbers = 1000;
    OSType kind = 0;
    for (size_t number = rows_.size() + 1, tries = 0; tries < kNumbers; ++number, ++tries) {
        // With 12 rows the number is 13, and the kind is a backspace, "13" and a space:
        // 0x08313320.
        kind = Pack(L'\b' + std::to_wstring(number % kNumbers), L' ');
        if (!IsKnownKind(kind)) break;
    }
    return kind;
}

OSType VFileKindTable::AddKindForMacType(OSType mac_type) {
    const OSType kind = MakeUpKind();
    rows_.push_back({kind, mac_type, kind});
    return kind;
}

OSType VFileKindTable::AddKindForExtension(VExtensionCode extension) {
    const OSType kind = MakeUpKind();
    rows_.push_back({kind, kind, NormalizeExtension(extension)});
    return kind;
}

void VFileKindTable::RemoveFileKind(OSType kind) {
    const auto row = std::ranges::find(rows_, kind, &Row::kind);
    // Only the first row of that kind goes. Later rows move up by one, so numbers that AddFileKind
    // gave for them no longer hold.
    if (row != rows_.end()) rows_.erase(row);
}

}  // namespace oldpack
