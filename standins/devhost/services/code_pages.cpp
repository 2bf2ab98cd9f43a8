#include "devhost/services/code_pages.h"

#include <optional>

#include "abi/script_groups.h"
#include "abi/text_services.h"
#include "abi/win32.h"
#include "devhost/service_table.h"

namespace devhost {
namespace {

constexpr size_t kHeaderSize = ConversionTables::kPackedHeaderSize;
constexpr size_t kByteCount = ConversionTables::kByteCount;
constexpr size_t kUnitCount = ConversionTables::kUnitCount;
constexpr size_t kWordSize = sizeof(uint16_t);
constexpr wchar_t kReplacementCharacter = 0xFFFD;

void StoreBigEndian(uint8_t* word, uint16_t value) {
    word[0] = HIBYTE(value);
    word[1] = LOBYTE(value);
}

/// `code` is one byte, or lead × 256 + trail.
std::optional<wchar_t> UnitOf(uint16_t code, uint32_t code_page) {
    const char bytes[] = {static_cast<char>(HIBYTE(code)), static_cast<char>(LOBYTE(code))};
    const int size = code < kByteCount ? 1 : 2;
    wchar_t unit = 0;
    const int count =
        ::MultiByteToWideChar(code_page, MB_ERR_INVALID_CHARS, std::end(bytes) - size, size, &unit, 1);
    return count == 1 ? std::optional(unit) : std::nullopt;
}

}  // namespace

CodePages::Tables::Tables(uint32_t code_page) {
    CPINFO info = {};
    ::GetCPInfo(code_page, &info);
    const bool double_byte = info.MaxCharSize > 1;
    const size_t code_size = double_byte ? kWordSize : 1;
    const size_t code_count = double_byte ? kUnitCount : kByteCount;
    const size_t units_offset = kHeaderSize + (double_byte ? 2 * kByteCount : 0);
    to_uni.resize(units_offset + code_count * kWordSize);
    from_uni.resize(kHeaderSize + kUnitCount * code_size);
    StoreBigEndian(&from_uni[ConversionTables::kPackedCharSizeOffset], static_cast<uint16_t>(code_size));

    // Downwards, so that of two codes for one character the lower is written back.
    for (auto code = static_cast<uint16_t>(code_count - 1); code > 0; --code) {
        const bool is_pair = code >= kByteCount;
        if (is_pair && !::IsDBCSLeadByteEx(code_page, HIBYTE(code))) continue;
        const std::optional<wchar_t> unit = UnitOf(code, code_page);
        StoreBigEndian(&to_uni[units_offset + code * kWordSize], unit.value_or(kReplacementCharacter));
        if (!unit) continue;

        uint8_t* entry = &from_uni[kHeaderSize + *unit * code_size];
        if (double_byte) *entry++ = HIBYTE(code);
        *entry = LOBYTE(code);
        if (is_pair) to_uni[kHeaderSize + HIBYTE(code)] = to_uni[kHeaderSize + kByteCount + LOBYTE(code)] = 1;
    }
}

void CodePages::AddServices(ServiceTable& services) {
    services.Add(Service::kGetConversionTables, [this](ServiceRecord& record) {
        const Loan* loan = Lend(record.param1);
        if (!loan) {
            record.error = kServiceFailed;
            return;
        }
        *static_cast<ConversionTables*>(record.handle) = {.packed = true,
                                                          .mac_to_uni = loan->mac.to_uni.data(),
                                                          .uni_to_mac = loan->mac.from_uni.data(),
                                                          .uni_to_ansi = loan->ansi.from_uni.data(),
                                                          .ansi_to_uni = loan->ansi.to_uni.data()};
    });
    services.Add(Service::kReleaseConversionTables,
                 [this](ServiceRecord& record) { TakeBack(record.param1); });
}

const CodePages::Loan* CodePages::Lend(int64_t script_group) {
    if (script_group < 0 || script_group >= kScriptGroupCount) return nullptr;
    const ScriptInfo& script = kScriptGroups[script_group];
    if (!::IsValidCodePage(script.windows_code_page)) return nullptr;
    const uint32_t mac_code_page =
        ::IsValidCodePage(script.mac_code_page) ? script.mac_code_page : script.windows_code_page;

    Loan& loan = loans_.try_emplace(script_group, mac_code_page, script.windows_code_page).first->second;
    ++loan.borrowers;
    return &loan;
}

void CodePages::TakeBack(int64_t script_group) {
    const auto loan = loans_.find(script_group);
    if (loan != loans_.end() && --loan->second.borrowers == 0) loans_.erase(loan);
}

}  // namespace devhost
