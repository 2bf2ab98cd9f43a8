#include "values/intl/code_page_tables.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <string>

#include "abi/text_services.h"
#include "abi/win32.h"
#include "core/byte_writer.h"
#include "values/intl/script_groups.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr wchar_t kNoUnit = 0xFFFF;

struct Character {
    wchar_t unit;
    std::string code;
};

std::string CodeOf(wchar_t unit, uint32_t code_page) {
    std::array<char, MAX_PATH> code;
    BOOL used_default = FALSE;
    const int size = ::WideCharToMultiByte(code_page, WC_COMPOSITECHECK, &unit, 1, code.data(), code.size(),
                                           nullptr, &used_default);
    return std::string(code.data(), used_default ? 0 : size);
}

wchar_t UnitOf(const std::string& code, uint32_t code_page) {
    wchar_t unit = kNoUnit;
    ::MultiByteToWideChar(code_page, MB_PRECOMPOSED | MB_ERR_INVALID_CHARS, code.data(), code.size(), &unit,
                          1);
    return unit;
}

void ReportIrreversible(const Character& character, wchar_t returned_unit, VString& dump) {
    uint32_t code = 0;
    for (const char byte : character.code) code = code << 8 | static_cast<uint8_t>(byte);
    std::array<char, 64> line;
    std::snprintf(line.data(), line.size(), "no reversible :0x%04X -> 0x%04X -> 0x%04X\r\n", character.unit,
                  code, returned_unit);
    dump.AppendCString(line.data());
}

/// In the order of their units.
std::vector<Character> ListCharacters(uint32_t code_page, const CodePageOptions& options) {
    std::vector<Character> characters;
    for (size_t unit = 0; unit < ConversionTables::kUnitCount; ++unit) {
        const Character character = {static_cast<wchar_t>(unit),
                                     CodeOf(static_cast<wchar_t>(unit), code_page)};
        if (character.code.empty()) continue;
        const wchar_t returned_unit = UnitOf(character.code, code_page);
        const bool reversible = returned_unit == character.unit;
        if (!reversible && options.dump) ReportIrreversible(character, returned_unit, *options.dump);
        if (reversible || !options.strict) characters.push_back(character);
    }
    return characters;
}

void WriteCode(VByteWriter& writer, const std::string& code, uint16_t char_size) {
    const size_t padded_size = (char_size + 1) / 2 * 2;
    for (size_t index = 0; index < padded_size; ++index) writer.U8(index < code.size() ? code[index] : 0);
}

std::vector<uint8_t> WriteRuns(const std::vector<Character>& characters, uint16_t char_size) {
    std::vector<std::span<const Character>> runs;
    for (const Character& character : characters) {
        if (!runs.empty() && runs.back().back().unit + 1 == character.unit) {
            runs.back() = {runs.back().data(), runs.back().size() + 1};
        } else {
            runs.emplace_back(&character, 1);
        }
    }

    VByteWriter writer(ByteOrder::kNative);
    writer.U16(char_size);
    writer.U16(static_cast<uint16_t>(runs.size()));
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
        if (unit == kNoUnit) unit = character.unit;
    }

    VByteWriter writer(ByteOrder::kNative);
    writer.U16(1);
    for (const wchar_t unit : units) writer.U16(unit);
    return writer.Take();
}

std::vector<uint8_t> WriteRecords(std::vector<Character> characters, uint16_t char_size) {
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

}  // namespace

std::optional<CodePageTables> BuildCodePageTables(int32_t language, CharSet set,
                                                  const CodePageOptions& options) {
    const std::optional<ScriptInfo> script = GetScriptInfo(language);
    if (!script) return std::nullopt;
    const bool mac = set == CharSet::kMac;
    const uint32_t code_page =
        options.code_page.value_or(mac ? script->mac_code_page : script->windows_code_page);
    if (options.dump) options.dump->AppendString(mac ? L"MAC \r\n" : L"WIN \r\n");

    CPINFO info;
    if (code_page == 0 || !::GetCPInfo(code_page, &info)) return std::nullopt;
    const auto char_size = static_cast<uint16_t>(info.MaxCharSize);
    const std::vector<Character> characters = ListCharacters(code_page, options);
    return CodePageTables{char_size == 1 ? WriteByteArray(characters) : WriteRecords(characters, char_size),
                          WriteRuns(characters, char_size)};
}

}  // namespace oldpack
