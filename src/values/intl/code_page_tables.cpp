/*
 * Builds conversion tables by asking Windows how it converts each UTF-16 unit, in a record format
 * and a packed format. Both builders first settle the code page and the longest code through
 * FindTarget, and give up if there is none. The record builder collects one list of characters and
 * writes it twice, once by code and once by unit. The packed builder walks the units itself,
 * corrects each answer of Windows in PackedMapping, and patches the result into two tables that
 * start out zeroed.
 */
#include "values/intl/code_page_tables.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <string>

#include "abi/four_cc.h"
#include "abi/text_services.h"
#include "abi/win32.h"
#include "core/byte_writer.h"
#include "values/intl/script_groups.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

// Marks a byte that no character claims, and a code for which Windows returned no unit.
constexpr wchar_t kNoUnit = 0xFFFF;

struct Character {
    wchar_t unit;
    std::string code;
};

std::string CodeOf(wchar_t unit, uint32_t code_page) {
    std::array<char, MAX_PATH> code;
    BOOL used_default = FALSE;
    // For a unit that the code page lacks, Windows supplies its default character and sets the
    // flag. The code is then made empty, which callers take as "not in this set". A failed call
    // returns 0 and ends the same way.
    const int size = ::WideCharToMultiByte(code_page, WC_COMPOSITECHECK, &unit, 1, code.data(), code.size(),
                                           nullptr, &used_default);
    return std::string(code.data(), used_default ? 0 : size);
}

wchar_t UnitOf(const std::string& code, uint32_t code_page) {
    // Keeps this value if Windows writes nothing, so that an invalid code does not compare equal
    // to an ordinary unit.
    wchar_t unit = kNoUnit;
    ::MultiByteToWideChar(code_page, MB_PRECOMPOSED | MB_ERR_INVALID_CHARS, code.data(), code.size(), &unit,
                          1);
    return unit;
}

uint32_t NumberOf(const std::string& code) {
    uint32_t number = 0;
    // The first byte ends up highest: 0x81 0x8F becomes 0x818F. The cast matters where char is
    // signed, since 0x81 would otherwise be extended to 0xFFFFFF81 and overwrite the bytes before
    // it.
    for (const char byte : code) number = number << 8 | static_cast<uint8_t>(byte);
    return number;
}

void Report(const CodePageOptions& options, const char* line) {
    if (options.dump) options.dump->AppendCString(line);
}

/// Whether the code converts back to the unit. The dump hears of those that don't.
bool CheckReversible(const Character& character, uint32_t code_page, const CodePageOptions& options) {
    // Windows may pick a lookalike without setting the default flag. In code page 1252, U+0100
    // becomes 0x41, which converts back to U+0041, so the pair fails this test.
    const wchar_t returned_unit = UnitOf(character.code, code_page);
    if (returned_unit == character.unit) return true;
    std::array<char, 64> line;
    std::snprintf(line.data(), line.size(), "no reversible :0x%04X -> 0x%04X -> 0x%04X\r\n", character.unit,
                  NumberOf(character.code), returned_unit);
    Report(options, line.data());
    return false;
}

/// The characters that the code page has, in the order of their units.
std::vector<Character> ListCharacters(uint32_t code_page, const CodePageOptions& options) {
    std::vector<Character> characters;
    for (size_t unit = 0; unit < ConversionTables::kUnitCount; ++unit) {
        const Character character = {static_cast<wchar_t>(unit),
                                     CodeOf(static_cast<wchar_t>(unit), code_page)};
        if (character.code.empty()) continue;
        // The check stands first so that it runs, and reports to the dump, even when the options
        // keep such characters anyway.
        if (CheckReversible(character, code_page, options) || !options.strict)
            characters.push_back(character);
    }
    return characters;
}

void WriteCode(VByteWriter& writer, const std::string& code, uint16_t char_size) {
    // Rounds up to whole 16-bit words: sizes 1 and 2 take two bytes, 3 and 4 take four. Shorter
    // codes are filled with zeros, so that all entries of a table have one width.
    const size_t padded_size = (char_size + 1) / 2 * 2;
    for (size_t index = 0; index < padded_size; ++index) writer.U8(index < code.size() ? code[index] : 0);
}

std::vector<uint8_t> WriteRuns(const std::vector<Character>& characters, uint16_t char_size) {
    // The runs are views into the character list, which must be in unit order and must not be
    // changed while they are in use.
    std::vector<std::span<const Character>> runs;
    for (const Character& character : characters) {
        if (!runs.empty() && runs.back().back().unit + 1 == character.unit) {
            // The next character lies right behind the run in memory, so lengthening the view by
            // one takes it in.
            runs.back() = {runs.back().data(), runs.back().size() + 1};
        } else {
            runs.emplace_back(&character, 1);
        }
    }

    VByteWriter writer(ByteOrder::kNative);
    writer.U16(char_size);
    // Runs are separated by at least one absent unit, so there are at most 32,768 of them and the
    // count fits.
    writer.U16(static_cast<uint16_t>(runs.size()));
    // A run from A to C in a single-byte set is written as 0x0041, 0x0043, then the bytes 41 00 42
    // 00 43 00.
    for (const std::span<const Character> run : runs) {
        writer.U16(run.front().unit);
        writer.U16(run.back().unit);
        for (const Character& character : run) WriteCode(writer, character.code, char_size);
    }
    return writer.Take();
}

std::vector<uint8_t> WriteByteArray(const std::vector<Character>& characters) {
    std::array<wchar_t, ConversionTables::kByteCount> units;
    units.fill(kNoUnit);
    for (const Character& character : characters) {
        wchar_t& unit = units[static_cast<uint8_t>(character.code.front())];
        // Several units can share a byte when lookalikes are kept. The list ascends, so the lowest
        // unit wins: byte 0x41 stays with U+0041 although U+0100 asks for it later.
        if (unit == kNoUnit) unit = character.unit;
    }

    VByteWriter writer(ByteOrder::kNative);
    writer.U16(1);
    for (const wchar_t unit : units) writer.U16(unit);
    return writer.Take();
}

std::vector<uint8_t> WriteRecords(std::vector<Character> characters, uint16_t char_size) {
    // Puts the records in byte order of their codes; equal codes keep their units ascending. The
    // list is a copy, because WriteRuns needs the caller's list in unit order.
    std::ranges::stable_sort(characters, {}, &Character::code);

    VByteWriter writer(ByteOrder::kNative);
    writer.U16(char_size);
    writer.U16(static_cast<uint16_t>(characters.size()));
    for (const Character& character : characters) {
        writer.U16(character.unit);
        WriteCode(writer, character.code, char_size);
    }
    return writer.Take();
}

struct Target {
    bool mac;
    uint32_t code_page;
    uint16_t char_size;
};

/// What the tables of a language and a set are made for; none without a script group or a code page. Begins
/// the dump.
std::optional<Target> FindTarget(int32_t language, CharSet set, const CodePageOptions& options) {
    const std::optional<ScriptInfo> script = GetScriptInfo(language);
    if (!script) return std::nullopt;
    const bool mac = set == CharSet::kMac;
    const uint32_t code_page =
        options.code_page.value_or(mac ? script->mac_code_page : script->windows_code_page);
    // Written before the code page is checked, so a dump has its heading even when no tables
    // result.
    Report(options, mac ? "MAC \r\n" : "WIN \r\n");

    CPINFO info;
    // To Windows, code page 0 means the system's current ANSI page. Without the first test, a
    // script that has no page would silently get that one.
    if (code_page == 0 || !::GetCPInfo(code_page, &info)) return std::nullopt;
    return Target{mac, code_page, static_cast<uint16_t>(info.MaxCharSize)};
}

// Packed tables.

constexpr uint32_t kMacRoman = 10000;
constexpr uint32_t kShiftJis = 932;
constexpr wchar_t kEuro = L'€';
constexpr wchar_t kMacLogo = 0xF8FF;
constexpr uint8_t kMacRomanEuro = 0xDB;
constexpr uint8_t kWindowsEuro = 0x80;
constexpr uint8_t kMacLogoByte = 0xF0;
constexpr uint8_t kMacRomanSquare = 0xC3;
constexpr uint8_t kMacRomanHalf = 0xDA;
constexpr uint16_t kShiftJisYen = 0x818F;

/// What becomes of one unit.
struct Mapping {
    /// A byte, or lead × 256 + trail. None for a unit that is not stored.
    std::optional<uint16_t> code;
    // Whether the code also leads back to the unit. Only then does the table to Unicode get an
    // entry.
    bool reversible = false;
};

Mapping SystemMapping(wchar_t unit, uint32_t code_page, const CodePageOptions& options) {
    const Character character = {unit, CodeOf(unit, code_page)};
    // A packed entry holds two bytes at most, so longer codes are left out.
    if (character.code.empty() || character.code.size() > sizeof(uint16_t)) return {};
    const bool reversible = CheckReversible(character, code_page, options);
    if (!reversible && options.strict) return {};
    return {static_cast<uint16_t>(NumberOf(character.code)), reversible};
}

Mapping CorrectForMacRoman(wchar_t unit, Mapping mapping, const CodePageOptions& options) {
    // Both characters are stored as 0xC3, but only the superscript two is read back from it. This
    // comes before the next test, which drops any other unit that Windows places on that byte.
    if (unit == L'²' || unit == L'√') {
        Report(options, unit == L'²' ? "found exposant 2\r\n" : "found 0x221a 2\r\n");
        return {kMacRomanSquare, unit == L'²'};
    }
    if (mapping.code == kMacRomanSquare) {
        Report(options, "pb exposant 2\r\n");
        return {};
    }
    // The half sign owns 0xDA in both directions. Other units that Windows converts to this byte
    // keep it, but only on the way from Unicode.
    if (unit == L'½' || mapping.code == kMacRomanHalf) return {kMacRomanHalf, unit == L'½'};
    return mapping;
}

// Gives the euro sign its own byte in Mac code pages that have one. Another unit on that byte can
// still be written but is no longer read back, or it would compete for the same entry to Unicode.
// The Mac Roman corrections come last and work on this result.
Mapping CorrectForMac(wchar_t unit, Mapping mapping, uint32_t code_page, const CodePageOptions& options) {
    const uint8_t euro = EuroByteOfMacCodePage(code_page);
    if (euro != 0 && unit == kEuro) return {euro, true};
    if (euro != 0 && mapping.code == euro) {
        Report(options, "pb euro\r\n");
        mapping.reversible = false;
    }
    if (unit == kMacLogo && mapping.code == kMacLogoByte) mapping.reversible = true;
    return code_page == kMacRoman ? CorrectForMacRoman(unit, mapping, options) : mapping;
}

Mapping PackedMapping(wchar_t unit, const Target& target, const CodePageOptions& options) {
    // The reversible flag keeps its default of false here, so the byte is written for the euro
    // sign but does not lead back to it.
    if (unit == kEuro && options.euro_by_rule) return {target.mac ? kMacRomanEuro : kWindowsEuro};
    const Mapping mapping = SystemMapping(unit, target.code_page, options);
    // Replaces whatever Windows answered. The query above has still run, so its dump line appears
    // for this unit too.
    if (unit == L'¥' && target.code_page == kShiftJis) return {kShiftJisYen, true};
    return target.mac ? CorrectForMac(unit, mapping, target.code_page, options) : mapping;
}

/// One packed table, with room for its entries.
class PackedTable {
public:
    // Writes the header up to the count, then reserves zeros for the count, the data and the spare
    // bytes. The table never grows afterwards: entries are patched in place, and those never set
    // stay 0.
    PackedTable(OSType tag, const Target& target, size_t data_size) {
        constexpr size_t kSpareBytes = 8;
        constexpr uint16_t kVersion = 1;
        writer_.U32(tag);
        writer_.U16(kVersion);
        writer_.U16(static_cast<uint16_t>(target.code_page));
        writer_.U16(target.char_size);
        writer_.Zeros(sizeof count_ + data_size + kSpareBytes);
    }

    void SetFlag(size_t offset) { writer_.Patch<uint8_t>(kHeaderSize + offset, 1); }

    /// The entries begin at `offset` of the data.
    template <class Entry>
    void SetEntry(size_t index, Entry entry, size_t offset = 0) {
        writer_.Patch(kHeaderSize + offset + index * sizeof entry, entry);
        // The count fills the last two bytes of the header and is rewritten with each entry, so it
        // is current whenever the table is taken. It counts calls: setting one entry twice adds
        // two.
        writer_.Patch(kHeaderSize - sizeof count_, ++count_);
    }

    std::vector<uint8_t> Take() { return writer_.Take(); }

private:
    static constexpr size_t kHeaderSize = ConversionTables::kPackedHeaderSize;

    // Packed tables are big-endian, unlike the record tables, which use the machine's own order.
    VByteWriter writer_{ByteOrder::kBigEndian};
    uint16_t count_ = 0;
};

}  // namespace

std::optional<CodePageTables> BuildCodePageTables(int32_t language, CharSet set,
                                                  const CodePageOptions& options) {
    const std::optional<Target> target = FindTarget(language, set, options);
    if (!target) return std::nullopt;
    const uint16_t char_size = target->char_size;
    // Serves both tables, so they agree on which characters the set has.
    const std::vector<Character> characters = ListCharacters(target->code_page, options);
    return CodePageTables{char_size == 1 ? WriteByteArray(characters) : WriteRecords(characters, char_size),
                          WriteRuns(characters, char_size)};
}

std::optional<CodePageTables> BuildPackedTables(int32_t language, CharSet set,
                                                const CodePageOptions& options) {
    constexpr size_t kByteCount = ConversionTables::kByteCount;
    constexpr size_t kLastUnit = ConversionTables::kUnitCount - 1;
    // The last entry of each table lies in its spare bytes.
    constexpr size_t kSingleByteDataSize = 510;
    // Lead-byte flags and trail-byte flags come first, one byte each, then the two-byte entries.
    // In a single-byte table, the entry of byte 255 starts at 2 × 255 = 510, just behind the data.
    constexpr size_t kDoubleByteDataSize = 2 * kByteCount + 2 * kLastUnit;

    const std::optional<Target> target = FindTarget(language, set, options);
    if (!target || target->char_size > 2) return std::nullopt;
    const bool double_byte = target->char_size == 2;
    PackedTable to_uni(target->mac ? FourCC("macu") : FourCC("winu"), *target,
                       double_byte ? kDoubleByteDataSize : kSingleByteDataSize);
    PackedTable from_uni(target->mac ? FourCC("umac") : FourCC("uwin"), *target,
                         target->char_size * kLastUnit);

    for (size_t unit = 0; unit <= kLastUnit; ++unit) {
        const auto [code, reversible] = PackedMapping(static_cast<wchar_t>(unit), *target, options);
        if (!code || (*code >= kByteCount && !double_byte)) continue;
        if (double_byte) {
            // The type of the entry sets its width and so the spacing: two bytes a unit here, one
            // byte in the other branch.
            from_uni.SetEntry(unit, *code);
        } else {
            from_uni.SetEntry(unit, static_cast<uint8_t>(*code));
        }
        // For 0x818F, the flags at 0x81 = 129 and at 256 + 0x8F = 399 are set. A byte can carry
        // both flags, as the two arrays are separate.
        if (*code >= kByteCount) {
            to_uni.SetFlag(*code / kByteCount);
            to_uni.SetFlag(kByteCount + *code % kByteCount);
        }
        // The code is the index. In a double-byte table, 0x818F = 33167 goes to 512 + 2 × 33167 =
        // 66846 of the data. Units ascend, so of two reversible units with one code the higher one
        // stays.
        if (reversible) to_uni.SetEntry(*code, static_cast<uint16_t>(unit), double_byte ? 2 * kByteCount : 0);
    }
    return CodePageTables{to_uni.Take(), from_uni.Take()};
}

uint8_t EuroByteOfMacCodePage(uint32_t code_page) {
    constexpr std::pair<uint32_t, uint8_t> kEuroBytes[] = {{10000, 0xDB}, {10010, 0xDB}, {10079, 0xDB},
                                                           {10082, 0xDB}, {10006, 0x9C}, {10007, 0xFF},
                                                           {10017, 0xFF}};
    // A plain search is enough for so short a list. Zero can mean "none" because no page in it
    // uses that byte for the euro sign.
    for (const auto& [page, byte] : kEuroBytes) {
        if (page == code_page) return byte;
    }
    return 0;
}

}  // namespace oldpack
