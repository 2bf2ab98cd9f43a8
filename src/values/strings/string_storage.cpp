// How a string keeps its units. Every change of the text ends in `Splice` or `StoreLength`.

#include <algorithm>
#include <cstring>
#include <functional>
#include <new>
#include <string>

#include "values/intl/intl_manager.h"
#include "values/strings/byte_string.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

// Manages the units behind every string, whether inline, on the heap, in a counted buffer or in a
// borrowed block. Edits pass through Splice, which asks Reserve for room, moves the units and lets
// StoreLength close the text. StoreLength keeps the layout valid: a zero unit after the text and,
// for strings that are not texts, the length in the unit before it. Source units that lie inside
// the string's own text are copied before anything moves.
bool StartsInside(std::string_view part, std::string_view whole) {
    return std::less_equal()(whole.data(), part.data()) &&
           std::less()(part.data(), whole.data() + whole.size());
}

}  // namespace

VString::~VString() {
    // Units of the other storage kinds were not allocated here and must not be deleted.
    if (storage_ == Storage::kHeap) ::operator delete(units_);
}

StorageKind VString::GetStorageKind() const {
    if (IsMac()) return IsText() ? StorageKind::kMacText : StorageKind::kMacStr;
    if (IsAnsi()) return IsText() ? StorageKind::kAnsiText : StorageKind::kAnsiStr;
    return IsText() ? StorageKind::kText : StorageKind::kStr;
}

std::string_view VString::GetRawBytes() const {
    return {static_cast<const char*>(units_), static_cast<size_t>(GetLength()) * GetCharSize()};
}

// Needs room for length + 1 units, which the caller must have reserved.
void VString::StoreLength(int32_t length) {
    const auto store = [&]<typename Unit>(Unit* units) {
        units[length] = 0;
        if (!IsText()) units[-1] = static_cast<Unit>(length);
    };
    if (IsUnicode()) {
        store(static_cast<wchar_t*>(units_));
    } else {
        store(static_cast<uint8_t*>(units_));
    }
    length_ = length;
    // A borrowed block is cut to the text's length; resizing can give a new address, so units_ is
    // taken over again.
    if (storage_ == Storage::kBorrowed && length < room_) FitBorrowed(length);
}

void VString::FitBorrowed(int32_t length) {
    const Block block = ResizeBorrowed(length);
    units_ = block.units;
    room_ = block.room;
}

void VString::ShowBorrowed(Block block) {
    units_ = block.units;
    room_ = block.room;
    // The block counts as full of text, so length equals room and no resize follows.
    StoreLength(room_);
    SetNull(false);
}

// Takes 64 bits so that sums of lengths cannot overflow. On a false return for want of capacity or
// heap memory, the old text is untouched.
bool VString::Reserve(int64_t length) {
    if (length <= room_) return true;
    if (length > GetCapacity()) return false;
    if (storage_ == Storage::kBorrowed) {
        FitBorrowed(static_cast<int32_t>(length));
        return length <= room_;
    }

    // Most texts are set once, so only one that is on the heap already gets room to spare.
    const bool on_heap = storage_ == Storage::kHeap;
    // A heap room of 100 asked for 101 becomes 200, and asked for 500 becomes 500; leaving another
    // storage takes exactly what is asked.
    const int64_t room = on_heap ? std::clamp<int64_t>(int64_t{room_} * 2, length, kUnlimited) : length;
    void* block = ::operator new(static_cast<size_t>(room + 1) * GetCharSize(), std::nothrow);
    if (!block) return false;
    // The closing zero moves along, and room never counts it, hence the + 1 here and in the
    // allocation.
    std::memcpy(block, units_, static_cast<size_t>(length_ + 1) * GetCharSize());
    if (on_heap) ::operator delete(units_);

    storage_ = Storage::kHeap;
    units_ = block;
    room_ = static_cast<int32_t>(room);
    return true;
}

bool VString::SetLength(int32_t length) {
    if (length < 0 || !Reserve(length)) return false;
    const size_t old_size = GetRawBytes().size();
    const size_t new_size = static_cast<size_t>(length) * GetCharSize();
    // Added units are zeroed, so no stale memory shows up as text.
    if (new_size > old_size) std::memset(static_cast<char*>(units_) + old_size, 0, new_size - old_size);
    StoreLength(length);
    return true;
}

// Replaces removed units at the zero-based offset, both of which must lie within the text. What
// exceeds the capacity is dropped, first from the tail: inserting 3 units at offset 250 of a full
// 255-unit string leaves room for 5, so 3 go in and only 2 of the 5 tail units stay.
bool VString::Splice(int32_t offset, int32_t removed, std::string_view raw_units) {
    if (!raw_units.empty() && StartsInside(raw_units, GetRawBytes())) {
        // Reserve may free the old block and the tail move may overwrite it, so such a source
        // needs its own copy.
        return Splice(offset, removed, std::string(raw_units));
    }
    const int64_t unit_size = GetCharSize();
    const int64_t room = GetCapacity() - offset;
    const int64_t inserted = std::min<int64_t>(raw_units.size() / unit_size, room);
    const int64_t tail = std::min<int64_t>(GetLength() - offset - removed, room - inserted);
    const int64_t length = offset + inserted + tail;
    if (!Reserve(length)) {
        // Left out of a copy in silence, the text would be lost with the original.
        if (storage_ != Storage::kBorrowed) throw std::bad_alloc();
        return false;
    }

    char* place = static_cast<char*>(units_) + offset * unit_size;
    // The tail has to move before the insertion is written over its old place; the two ranges can
    // overlap.
    if (tail > 0) std::memmove(place + inserted * unit_size, place + removed * unit_size, tail * unit_size);
    raw_units.copy(place, inserted * unit_size);
    StoreLength(static_cast<int32_t>(length));
    return true;
}

// Copies raw units without conversion, so both strings must share a character set. Zeros inside
// the text survive, unlike in FromString.
void VString::CopyUnits(const VString& other) {
    Assign(other.GetRawBytes());
    VValue::operator=(other);
}

void VString::MoveUnits(VString& other, void* other_inline_units, int32_t inline_room) noexcept {
    if (this == &other) return;
    if (other.storage_ == Storage::kHeap) {
        if (storage_ == Storage::kHeap) ::operator delete(units_);
        // The heap block changes owner, and the other string goes back to its own inline units.
        storage_ = std::exchange(other.storage_, Storage::kInline);
        units_ = std::exchange(other.units_, other_inline_units);
        room_ = std::exchange(other.room_, inline_room);
        length_ = other.length_;
        VValue::operator=(other);
    } else {
        // Between growing strings of one type, a text not on the heap fits the inline room, so
        // this allocates nothing and cannot break noexcept.
        CopyUnits(other);
    }
    other.SetEmpty();
}

// Positions start at 1, and one outside the text gives 0, which callers use as the end mark.
wchar_t VString::GetUniChar(int32_t position) const {
    if (position < 1 || position > GetLength()) return 0;
    if (IsUnicode()) return static_cast<const wchar_t*>(units_)[position - 1];
    return GetDefaultIntlMgr().ByteToUnit(char_set_, static_cast<const uint8_t*>(units_)[position - 1]);
}

void VString::SetUniChar(int32_t position, wchar_t unit) {
    if (position < 1 || position > GetLength()) return;
    if (IsUnicode()) {
        static_cast<wchar_t*>(units_)[position - 1] = unit;
    } else if (const std::string bytes = GetDefaultIntlMgr().UniToBytes(char_set_, {&unit, 1});
               !bytes.empty()) {
        // Only the first converted byte is stored, so the length never changes.
        static_cast<char*>(units_)[position - 1] = bytes.front();
    }
}

VIntlMgr& VString::GetIntlManager() const {
    if (language_ != kDefaultLanguage) {
        // The root keeps every manager that it made alive.
        if (const VRef<VIntlMgr> manager = GetIntlConverter(language_)) return *manager;
    }
    return GetDefaultIntlMgr();
}

VStringView::VStringView(const VString& text) : null_(text.IsNull()) {
    if (text.IsUnicode()) {
        // Unicode text is viewed in place, so the view holds only as long as the string is neither
        // changed nor destroyed; byte text gets a converted copy that the view owns.
        units_ = {static_cast<const wchar_t*>(text.units_), static_cast<size_t>(text.GetLength())};
    } else {
        converted_ = std::make_unique<std::wstring>(text.ToWide());
        units_ = *converted_;
    }
}

std::unique_ptr<VString> NewStringOfKind(StorageKind kind) {
    switch (kind) {
        case StorageKind::kStr: return std::make_unique<VStr<VString::kMaxPStringLength>>();
        case StorageKind::kText: return std::make_unique<VText>();
        case StorageKind::kMacStr: return std::make_unique<VMacStr<VString::kMaxPStringLength>>();
        case StorageKind::kMacText: return std::make_unique<VMacText>();
        case StorageKind::kAnsiStr: return std::make_unique<VAnsiStr<VString::kMaxPStringLength>>();
        case StorageKind::kAnsiText: return std::make_unique<VAnsiText>();
    }
    return nullptr;
}

}  // namespace oldpack
