#pragma once

// `VString`, the interface of every text. To hold a text, include "values/strings/text.h" (`VText`,
// `VStr<N>`) or "values/strings/byte_string.h" (their Mac and ANSI forms).

#include <cstdint>
#include <initializer_list>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "core/memory/handle.h"
#include "values/intl/char_set.h"
#include "values/strings/string_view.h"
#include "values/value.h"

namespace oldpack {

class VIntlMgr;
class VOwnedHandle;
class VResourceFile_base;
class VResourceFile_rw;

/// The class of a string, as stored in documents.
enum class StorageKind : int32_t {
    kStr = 1,  ///< `VStr<N>`
    kText = 2,
    kMacStr = 3,
    kMacText = 4,
    kAnsiStr = 5,
    kAnsiText = 6,
};

/// How a number is written. The notations of reals use the user's decimal separator.
enum class NumberFormat : int32_t {
    kDecimal = 0,   ///< An integer; a real is cut toward zero.
    kFixed = 1,     ///< As "%f", with the precision as the number of decimals.
    kExponent = 2,  ///< As "%E".
    kGeneral = 3,   ///< As "%G" with the precision.
    kFourCC = 16,   ///< The low four bytes as characters.
    kHex = 17,      ///< The low 32 bits in upper case, without leading zeros.
    kHex2 = 18,     ///< Exactly that many digits.
    kHex4 = 19,
    kHex8 = 20,
    kHex16 = 21,
};

enum class SearchDirection : uint8_t { kForward, kBackward };

/// Whether a text written to a handle ends in a zero unit.
enum class Terminator : uint8_t { kOmit, kKeep };

/// A text in UTF-16, Mac or ANSI units, always followed by a zero unit.
///
/// Positions count from 1, and 0 means "not found". A string of fixed capacity keeps what fits. The
/// `From...` members replace the text and make the string not null; appends and edits leave the null flag
/// alone. Any argument may be (part of) the string itself.
class VString : public VValueSingle {
public:
    /// The capacity of the strings that grow; as a count, "all that is left".
    static constexpr int32_t kUnlimited = std::numeric_limits<int32_t>::max();
    /// The most that a length byte can count.
    static constexpr int32_t kMaxPStringLength = 255;
    static constexpr int32_t kDefaultPrecision = 14;

    ~VString() override;
    VString(const VString&) = delete;
    /// Takes the other's text and null flag.
    VString& operator=(const VString& other) {
        FromString(other);
        return *this;
    }

    // Storage.

    [[nodiscard]] int32_t GetLength() const { return IsText() ? length_ : GetCountedLength(); }
    [[nodiscard]] bool IsEmpty() const { return GetLength() == 0; }
    [[nodiscard]] int32_t GetCapacity() const { return IsText() ? kUnlimited : room_; }
    [[nodiscard]] CharSet GetCharSet() const { return char_set_; }
    [[nodiscard]] int32_t GetCharSize() const { return IsUnicode() ? sizeof(wchar_t) : sizeof(char); }
    [[nodiscard]] bool IsUnicode() const { return char_set_ == CharSet::kUtf16; }
    [[nodiscard]] bool IsAnsi() const { return char_set_ == CharSet::kAnsi; }
    [[nodiscard]] bool IsMac() const { return char_set_ == CharSet::kMac; }
    /// Whether the string grows as needed.
    [[nodiscard]] bool IsText() const { return storage_ != Storage::kCounted; }
    [[nodiscard]] StorageKind GetStorageKind() const;

    /// Cuts the text or pads it with zero units. False, and no change, when it cannot hold that many.
    bool SetLength(int32_t length);
    /// Empties the text and leaves the null flag alone.
    void SetEmpty() { StoreLength(0); }
    /// 0 outside the text.
    [[nodiscard]] wchar_t GetUniChar(int32_t position) const;
    /// Does nothing outside the text.
    void SetUniChar(int32_t position, wchar_t unit);

    /// Makes the bytes appended to a UTF-16 string convert in that language, not in the default one.
    void SetIntlManager(int32_t language) { language_ = language; }
    [[nodiscard]] VIntlMgr& GetIntlManager() const;

    // Setting the whole text. A "PString" starts with its length; a "CString" ends with a zero.

    /// Takes the other's null flag, and its text up to the first zero unit.
    void FromString(const VString& other) override;
    void FromString(std::wstring_view text);
    void FromUniChar(wchar_t unit) { FromString({&unit, 1}); }
    void FromUniCString(const wchar_t* text);
    void FromUniPString(const wchar_t* text) { FromString({text + 1, text[0]}); }
    void FromChar(char byte, CharSet set = CharSet::kAnsi);
    void FromCString(const char* text, CharSet set = CharSet::kAnsi);
    void FromAnsiCString(const char* text) { FromCString(text, CharSet::kAnsi); }
    void FromPString(const uint8_t* text, CharSet set = CharSet::kMac);
    void FromAnsiPString(const uint8_t* text) { FromPString(text, CharSet::kAnsi); }
    /// Leaves the null flag alone. `converter` is the default manager unless given.
    void FromUniChars(std::wstring_view units, const VIntlMgr* converter = nullptr);
    /// Bytes in any set. A byte string keeps its null flag when they are in its own set or in UTF-16.
    /// Malformed UTF-8 changes nothing.
    void FromBytes(std::string_view bytes, CharSet set, const VIntlMgr* converter = nullptr);
    /// The handle's bytes without a final zero unit; empty without a handle.
    void FromHandle(VHandle handle, CharSet set = CharSet::kOwn);
    /// Takes the text of a handle of the string's own units, whose last unit is the terminator, and frees it.
    void AttachHandle(VOwnedHandle handle);

    // Appending.

    /// Appends the other's text up to its first zero unit.
    void AppendString(const VString& other);
    void AppendString(std::wstring_view text) { AppendUniChars(text); }
    /// Throws `std::bad_alloc` when memory runs out. A borrowed text then stays as it is: false.
    bool AppendUniChars(std::wstring_view units);
    void AppendUniChar(wchar_t unit) { AppendUniChars({&unit, 1}); }
    void AppendUniCString(const wchar_t* text);
    void AppendUniPString(const wchar_t* text) { AppendUniChars({text + 1, text[0]}); }
    void AppendChar(char byte, CharSet set = CharSet::kAnsi);
    void AppendCString(const char* text, CharSet set = CharSet::kAnsi);
    void AppendPString(const uint8_t* text, CharSet set = CharSet::kMac);
    /// Bytes in any set. Makes a UTF-16 string not null.
    void AppendBytes(std::string_view bytes, CharSet set = CharSet::kOwn);
    void AppendValueText(const VValue& value);

    VString& operator+=(const VString& other) {
        AppendString(other);
        return *this;
    }
    VString& operator+=(std::wstring_view text) {
        AppendString(text);
        return *this;
    }
    VString& operator+=(wchar_t unit) {
        AppendUniChar(unit);
        return *this;
    }

    // Copying out. A conversion never splits a character that takes several bytes.

    [[nodiscard]] std::wstring ToWide() const;
    /// The whole text in any set, without a terminator.
    [[nodiscard]] std::string ToBytes(CharSet set, const VIntlMgr* converter = nullptr) const;
    /// Mac, ANSI or UTF-8 bytes, as many as fit, without a terminator. Answers their number.
    int32_t ToChars(std::span<char> buffer, CharSet set, const VIntlMgr* converter = nullptr) const;
    /// At most `size` - 1 bytes and a zero.
    void ToCString(char* buffer, int32_t size, CharSet set = CharSet::kAnsi,
                   const VIntlMgr* converter = nullptr) const;
    /// A length byte and as many bytes as the rest of the buffer holds.
    void ToPString(std::span<uint8_t> buffer, CharSet set = CharSet::kMac) const;
    /// A length byte and at most `size` bytes, or `size` - 1 when the text has to be converted.
    void ToPString(uint8_t* buffer, int32_t size, CharSet set = CharSet::kMac) const;
    /// As many units as fit, without a terminator. Answers their number.
    int32_t ToUniChars(std::span<wchar_t> buffer, const VIntlMgr* converter = nullptr) const;
    /// At most `capacity` - 1 units and a zero.
    void ToUniCString(wchar_t* buffer, int32_t capacity) const;
    /// A length unit and at most `capacity` units, or `capacity` - 1 for a byte string.
    void ToUniPString(wchar_t* buffer, int32_t capacity) const;
    /// Makes the handle hold exactly the text. False, and no change, when it cannot be resized.
    bool ToHandle(VHandle handle, CharSet set = CharSet::kOwn,
                  Terminator terminator = Terminator::kOmit) const;
    /// The caller owns the handle.
    [[nodiscard]] VHandle NewHandleFromText(CharSet set = CharSet::kOwn,
                                            Terminator terminator = Terminator::kOmit) const;

    // Editing. The part of a range that lies outside the text is ignored.

    /// Keeps only that range; a range without characters clears the string.
    void KeepRange(int32_t first, int32_t count);
    void DeleteRange(int32_t first, int32_t count);
    /// Inserts in front of `position`, held to the text's ends. What no longer fits falls off the end.
    void InsertString(const VString& other, int32_t position);
    void InsertString(std::wstring_view text, int32_t position);
    /// Does nothing when the string is full.
    void InsertUniChar(wchar_t unit, int32_t position);
    /// Does nothing when `first` lies past the end or the result would not fit.
    void ReplaceRange(const VString& other, int32_t first, int32_t count);
    void ReplaceRange(std::wstring_view text, int32_t first, int32_t count);
    /// Replaces up to `count` occurrences, found without regard to case. Inserted text is not searched again.
    void Replace(const VStringView& pattern, const VStringView& replacement, int32_t start = 1,
                 uint32_t count = kUnlimited);
    void ToUpperCase(CaseTable table = CaseTable::kNormal);
    void ToLowerCase(CaseTable table = CaseTable::kNormal);
    /// Removes the unit from both ends, however often it occurs there.
    void TrimChar(wchar_t unit);
    /// Removes a pair of enclosing quotes and answers whether there was one.
    bool Unquote(wchar_t quote);
    bool RemoveLeadingChar(wchar_t unit);
    /// Whether the text ended with a backslash. With `add_missing` it does afterwards.
    bool EndsWithBackslash(bool add_missing = false);
    /// Removes the last full stop and what follows it.
    void RemoveExtension();

    using FormatArgument = std::variant<const VString*, int32_t, const char*>;
    /// Replaces the directives in the string's own text: "%S" by a string, "%d" by a number and "%s" by a
    /// Mac text. "%%" stays; any other directive stays and uses up an argument.
    void FormatString(std::initializer_list<FormatArgument> arguments);

    // Comparing and searching, in the order of `VIntlMgr::CompareStrings`: null comes first, and an "@" that
    // ends the other text stands for any ending. With that, the order is not transitive: see `VIntlMgr`.

    /// Unit for unit: no case folding, no wildcard, and no regard to the null flag.
    [[nodiscard]] bool operator==(std::wstring_view other) const {
        return VStringView(*this).View() == other;
    }
    [[nodiscard]] bool operator==(const wchar_t* other) const { return *this == std::wstring_view(other); }
    [[nodiscard]] bool operator==(const VString& other) const { return *this == VStringView(other).View(); }
    [[nodiscard]] int32_t CompareText(const VStringView& other, CaseMode mode = CaseMode::kIgnore) const;
    [[nodiscard]] int32_t CompareTextNoWildcard(const VStringView& other,
                                                CaseMode mode = CaseMode::kIgnore) const;
    [[nodiscard]] int32_t CompareToCString(const char* text, CharSet set = CharSet::kAnsi,
                                           CaseMode mode = CaseMode::kIgnore) const;
    [[nodiscard]] int32_t CompareToPString(const uint8_t* text, CharSet set = CharSet::kMac,
                                           CaseMode mode = CaseMode::kIgnore) const;
    [[nodiscard]] int32_t CompareToUniCString(const wchar_t* text, CaseMode mode = CaseMode::kIgnore) const;
    [[nodiscard]] int32_t CompareToUniPString(const wchar_t* text, CaseMode mode = CaseMode::kIgnore) const;
    /// The longer text comes first; texts of one length compare character by character.
    [[nodiscard]] int32_t CompareCharByChar(const char* ansi_text, CaseMode mode = CaseMode::kIgnore) const;
    /// Compares with the other value's text.
    int32_t CompareTo(const VValue& other, CaseMode mode = CaseMode::kIgnore) const override;

    [[nodiscard]] int32_t Find(const VStringView& pattern, int32_t start = 1,
                               CaseMode mode = CaseMode::kIgnore) const;
    /// Searches from `start`, inclusive, which has to lie inside the text.
    [[nodiscard]] int32_t FindUniChar(wchar_t unit, int32_t start = 1,
                                      SearchDirection direction = SearchDirection::kForward) const;
    [[nodiscard]] bool BeginsWith(const VStringView& pattern, CaseMode mode = CaseMode::kIgnore) const;
    [[nodiscard]] bool EndsWith(const VStringView& pattern, CaseMode mode = CaseMode::kIgnore) const;
    [[nodiscard]] bool ContainsCString(const char* ansi_text, CaseMode mode = CaseMode::kIgnore) const;
    [[nodiscard]] int32_t CountChar(char ansi_byte) const;

    // Text from numbers.

    void AppendLong(int32_t number, NumberFormat format = NumberFormat::kDecimal);
    void AppendULong(uint32_t number, NumberFormat format = NumberFormat::kDecimal);
    void AppendLong8(int64_t number, NumberFormat format = NumberFormat::kDecimal);
    void AppendULong8(uint64_t number, NumberFormat format = NumberFormat::kDecimal);
    /// A negative precision stands for the default.
    void AppendReal(double number, NumberFormat format = NumberFormat::kGeneral,
                    int32_t precision = kDefaultPrecision);
    void FromBoolean(bool flag) override;
    void FromWord(int16_t number) override { FromLong(number); }
    void FromLong(int32_t number) override { FromLongFormatted(number, NumberFormat::kDecimal); }
    void FromLongFormatted(int32_t number, NumberFormat format);
    void FromULong(uint32_t number, NumberFormat format = NumberFormat::kDecimal);
    void FromLong8(int64_t number) override { FromLong8(number, NumberFormat::kDecimal); }
    void FromLong8(int64_t number, NumberFormat format);
    void FromReal(double number) override { FromReal(number, NumberFormat::kGeneral); }
    void FromReal(double number, NumberFormat format, int32_t precision = kDefaultPrecision);
    void FromOSType(OSType code) { FromLongFormatted(static_cast<int32_t>(code), NumberFormat::kFourCC); }
    void FromHexWord(uint16_t number) { FromLongFormatted(number, NumberFormat::kHex4); }
    void FromHexBytes(std::span<const uint8_t> bytes);

    // Text from the host's formatters. `format` is the number of one of its date or time formats.

    void FromDate(DateRecord date) override { FromDateFormatted(date, 0); }
    void FromDateFormatted(DateRecord date, int16_t format);
    void FromDateOfValue(const VValue& date) { FromDate(date.GetDate()); }
    void AppendDate(DateRecord date, int16_t format);
    void AppendDate(const VValue& date, int16_t format) { AppendDate(date.GetDate(), format); }
    void FromHour(int32_t seconds) override { FromHourFormatted(seconds, 0); }
    void FromHourFormatted(int32_t seconds, int16_t format);
    void FromHourValue(const VValue& time) { FromHour(time.GetHour()); }
    void AppendHour(int32_t seconds, int16_t format);
    void AppendHour(const VValue& time, int16_t format) { AppendHour(time.GetHour(), format); }
    /// Reshapes the text of a number by a display format, unless that is empty.
    void ApplyNumberFormat(const VValue& format);
    /// Reshapes a text that is no number by a display format, unless that is empty.
    void ApplyTextFormat(const VValue& format);

    // Reading the text, with the user's separators. Characters that have no place in a number are skipped.

    bool GetBoolean() const override;
    int16_t GetWord() const override { return static_cast<int16_t>(GetLong()); }
    int32_t GetLong() const override;
    int64_t GetLong8() const override;
    double GetReal() const override;
    /// The empty date when the text is no date.
    DateRecord GetDate() const override;
    /// `kNoTime` when the text is no time.
    int32_t GetHour() const override;
    /// The first four characters, padded with spaces.
    [[nodiscard]] OSType GetOSType() const;
    [[nodiscard]] uint32_t GetHexLong() const;
    /// Turns pairs of hexadecimal digits into bytes, as far as they fit. Answers their number.
    int32_t ToHexBytes(std::span<uint8_t> bytes) const;
    /// The date, real, long, time or boolean that the text spells; none when it is just a text.
    [[nodiscard]] std::unique_ptr<VValue> GuessValue() const;
    /// `GuessValue`, or else a clone of the string.
    [[nodiscard]] std::unique_ptr<VValue> NewValueFromText() const;

    // Resources, in Mac bytes. A missing one reads as empty. A `name` takes the place of the id; an unknown
    // one answers `kNoResourceID`.

    void FromTextResource(VResourceFile_base& file, int16_t id, const VString* name = nullptr);
    VError FromStrResource(VResourceFile_base& file, int16_t id, const VString* name = nullptr);
    VError FromStringListItem(VResourceFile_base& file, int16_t list_id, int32_t index,
                              const VString* name = nullptr);
    VError AppendStrResource(VResourceFile_base& file, int16_t id, const VString* name = nullptr);
    VError AppendStringListItem(VResourceFile_base& file, int16_t list_id, int32_t index,
                                const VString* name = nullptr);
    /// Both write the text into a resource, and answer its id, or `kNoResourceID` when it could not be
    /// written.
    int16_t ToTextResource(VResourceFile_rw& file, int16_t id, const VString* name = nullptr) const;
    int16_t ToStrResource(VResourceFile_rw& file, int16_t id, const VString* name = nullptr) const;

    // Streams and raw memory.

    /// Answers `kErrorEmptyString` for an empty text. A text that does not fit is skipped, the string stays
    /// as it is, and the answer is `kErrorNoMemory`.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;
    /// Writes the text as ASCII, with HTML's references for special characters.
    void WriteHtmlText(VStream& stream) const;
    using VValue::LoadFromPtr;
    const uint8_t* LoadFromPtr(const uint8_t* source) override;
    uint8_t* WriteToPtr(uint8_t* target) const override;
    uint32_t GetDataSize() const override;

    // The rest of the value interface.

    /// `Clone`, as a string.
    [[nodiscard]] std::unique_ptr<VString> CloneString() const;
    ValueKind GetKind() const override { return ValueKind::kString; }
    bool IsComparable() const override { return true; }
    /// A null string is empty.
    void SetNull(bool null) override;
    void Clear() override;
    void GetString(VString& target, const VValue* format = nullptr) const override;
    void GetValue(VValue& target) const override { target.FromString(*this); }
    void CopyValueInto(VValue& target) const override { target.FromString(*this); }
    void FromNumericValue(const VValue& source) override;
    void FromValue(const VValue& source) override;

protected:
    enum class Storage : uint8_t {
        kCounted,  ///< A buffer of fixed size, with the length in the unit before the text.
        kInline,   ///< A small buffer inside the object, until the text outgrows it.
        kHeap,
        kBorrowed,  ///< Someone else's block, which `ResizeBorrowed` keeps as long as the text.
    };

    /// `units` has room for `room` units and a terminator. The constructor does not touch them.
    VString(CharSet set, Storage storage, void* units, int32_t room)
        : char_set_(set), storage_(storage), units_(units), room_(room) {}

    [[nodiscard]] void* GetUnits() const { return units_; }
    /// Takes every unit and the null flag of a string of the same set.
    void CopyUnits(const VString& other);
    /// Takes the text and the null flag of another growing string, which is left empty, on its inline buffer.
    void MoveUnits(VString& other, void* other_inline_units, int32_t inline_room) noexcept;

    struct Block {
        void* units;
        int32_t room;
    };
    /// Tries to make a borrowed block hold exactly `length` units and a terminator. Answers it as it is then.
    virtual Block ResizeBorrowed(int32_t /*length*/) { return {units_, room_}; }
    /// Takes a text that lies in a borrowed block and fills it.
    void ShowBorrowed(Block block);

private:
    friend class VStringView;

    static constexpr int32_t kDefaultLanguage = 0;

    [[nodiscard]] int32_t GetCountedLength() const {
        const int32_t length =
            IsUnicode() ? static_cast<const wchar_t*>(units_)[-1] : static_cast<const uint8_t*>(units_)[-1];
        // The buffer may be someone else's, with any length in it.
        return length < room_ ? length : room_;
    }
    [[nodiscard]] std::string_view GetRawBytes() const;
    [[nodiscard]] CharSet Resolve(CharSet set) const { return set == CharSet::kOwn ? char_set_ : set; }
    void StoreLength(int32_t length);
    bool Reserve(int64_t length);
    void FitBorrowed(int32_t length);
    /// Puts units of the string's own set in the place of `removed` units, keeping what fits.
    bool Splice(int32_t offset, int32_t removed, std::string_view raw_units);
    void Insert(std::string_view raw_units, int32_t position);
    void ReplaceWithin(std::string_view raw_units, int32_t first, int32_t count);
    bool Assign(std::string_view raw_units) { return Splice(0, GetLength(), raw_units); }
    bool Append(std::string_view raw_units) { return Splice(GetLength(), 0, raw_units); }
    /// `set` as the set of a text of single bytes: Mac, or else ANSI.
    [[nodiscard]] CharSet ByteSet(CharSet set) const {
        return Resolve(set) == CharSet::kMac ? CharSet::kMac : CharSet::kAnsi;
    }
    void SetByteText(std::string_view bytes, CharSet set);
    void AppendByteText(std::string_view bytes, CharSet set);
    void ChangeCase(void (VIntlMgr::*change)(std::span<wchar_t>, CaseTable) const, CaseTable table);

    CharSet char_set_;
    Storage storage_;
    int32_t length_ = 0;  // Unused for counted storage.
    void* units_;
    int32_t room_;
    int32_t language_ = kDefaultLanguage;
};

/// A new empty string of that kind (of capacity 255 where it is fixed); none for an unknown kind.
[[nodiscard]] std::unique_ptr<VString> NewStringOfKind(StorageKind kind);

}  // namespace oldpack
