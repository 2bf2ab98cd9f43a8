#include "values/intl/intl_manager.h"

#include <algorithm>

#include "abi/mac_layer/scripts.h"
#include "abi/win32.h"
#include "core/ascii.h"
#include "core/byte_reader.h"
#include "values/host_services.h"
#include "values/intl/converter_data.h"
#include "values/intl/intl_root.h"
#include "values/intl/text_order.h"
#include "values/intl/utf8.h"
#include "values/strings/byte_string.h"
#include "values/strings/pstring.h"

namespace oldpack {
namespace {

constexpr OSType kRegionResource = FourCC("XDLC");
constexpr int16_t kRegionResourceID = 128;
constexpr size_t kUnreadRegionBytes = 16;
constexpr int16_t kNoRegion = -1;
constexpr int16_t kAnyLanguageID = 0;

int32_t ResolveLanguage(int32_t language) {
    if (language == kUserLanguage || language == kUnsetLanguage)
        return LANGIDFROMLCID(::GetUserDefaultLCID());
    return language == kSystemLanguage ? LANGIDFROMLCID(::GetSystemDefaultLCID()) : language;
}

int32_t WithDefaultSublanguage(int32_t lcid) {
    return MAKELANGID(PRIMARYLANGID(lcid), SUBLANG_DEFAULT);
}

int32_t FindScriptGroup(int32_t lcid) {
    for (const int32_t language : {lcid, WithDefaultSublanguage(lcid)}) {
        if (const int32_t group = ScriptGroupOfLanguage(language); group != kNoScriptGroup) return group;
    }
    return kWesternScriptGroup;
}

std::optional<int16_t> FindRegion(std::span<const uint8_t> resource, int32_t lcid) {
    VByteReader reader(resource, ByteOrder::kNative);
    for (uint16_t left = reader.U16(); left > 0; --left) {
        const int32_t language = reader.I32();
        const int16_t region = reader.I16();
        if (!reader.Skip(kUnreadRegionBytes)) break;
        if (language == lcid) return region == kNoRegion ? std::nullopt : std::optional(region);
    }
    return std::nullopt;
}

template <typename Table>
bool LoadTable(Table& table, OSType type, int16_t id) {
    std::optional<Table> loaded = Table::Parse(ReadChainResource(type, id));
    if (loaded) table = std::move(*loaded);
    return loaded.has_value();
}

const VByteCodec& GetCodec(const VIntlConverterData* data, CharSet set) {
    if (data) return data->GetCodec(set);
    static const VByteCodec kMac = VByteCodec::FromCodePage(kScriptGroups[kWesternScriptGroup].mac_code_page);
    static const VByteCodec kAnsi =
        VByteCodec::FromCodePage(kScriptGroups[kWesternScriptGroup].windows_code_page);
    return set == CharSet::kMac ? kMac : kAnsi;
}

wchar_t UnitAt(std::wstring_view text, size_t index) {
    return index < text.size() ? text[index] : L'\0';
}

}  // namespace

VIntlMgr::VIntlMgr()
    : classes_{CharRanges{{L'A', L'Z'}, {L'a', L'z'}}, CharRanges{{L'0', L'9'}}, CharRanges(),
               CharRanges{{L'\t', L'\r'}, {L' ', L' '}}} {
    lower_.fill(CaseMapping::Shift(L'A', L'Z', L'a'));
    upper_.fill(CaseMapping::Shift(L'a', L'z', L'A'));
}

VIntlMgr::~VIntlMgr() = default;

VError VIntlMgr::Init(int32_t language) {
    lcid_ = ResolveLanguage(language);
    region_code_ = LookupRegionCode(lcid_).value_or(0);
    if (gIntlRoot) data_ = gIntlRoot->GetConverterData(FindScriptGroup(lcid_));
    return LoadTables() ? kNoError : kErrorIntlTableMissing;
}

bool VIntlMgr::LoadTables() {
    const auto load_case = [this](CaseMapping& table, OSType type) {
        return LoadTable(table, type, static_cast<int16_t>(lcid_)) || LoadTable(table, type, kAnyLanguageID);
    };
    bool loaded = load_case(lower_[0], mac::kLowerCaseResource) &&
                  load_case(lower_[1], mac::kAlternateLowerCaseResource) &&
                  load_case(upper_[0], mac::kUpperCaseResource) &&
                  load_case(upper_[1], mac::kAlternateUpperCaseResource);
    for (size_t id = 0; loaded && id < classes_.size(); ++id) {
        loaded = LoadTable(classes_[id], mac::kCharClassResource, static_cast<int16_t>(id));
    }
    return loaded;
}

std::optional<int16_t> VIntlMgr::LookupRegionCode(int32_t lcid) {
    const std::vector<uint8_t> resource = ReadPlugInResource(kRegionResource, kRegionResourceID);
    const std::optional<int16_t> region = FindRegion(resource, lcid);
    return region ? region : FindRegion(resource, WithDefaultSublanguage(lcid));
}

bool VIntlMgr::IsRightToLeft() const {
    const int32_t language = PRIMARYLANGID(lcid_);
    return language == LANG_ARABIC || language == LANG_HEBREW || language == LANG_URDU ||
           language == LANG_FARSI;
}

bool VIntlMgr::IsComplexScript() const {
    return IsRightToLeft() || PRIMARYLANGID(lcid_) == LANG_HINDI;
}

bool VIntlMgr::IsDoubleByte() const {
    return data_ && data_->GetMaxCharSize() == 2;
}

const VIntlConverterData* VIntlMgr::GetConverterData() const {
    return data_.Get();
}

Conversion VIntlMgr::BytesToUni(CharSet set, std::string_view source, std::span<wchar_t> target) const {
    if (set == CharSet::kUtf8) return Utf8ToUni(source, target);
    return GetCodec(data_.Get(), set).ToUni(source, target);
}

Conversion VIntlMgr::UniToBytes(CharSet set, std::wstring_view source, std::span<char> target) const {
    if (set == CharSet::kUtf8) return UniToUtf8(source, target);
    return GetCodec(data_.Get(), set).FromUni(source, target, set == CharSet::kMac ? "\r" : "\r\n");
}

std::wstring VIntlMgr::BytesToUni(CharSet set, std::string_view source) const {
    std::wstring units(source.size(), L'\0');
    units.resize(BytesToUni(set, source, units).produced);
    return units;
}

std::string VIntlMgr::UniToBytes(CharSet set, std::wstring_view source) const {
    // One byte a unit is the usual case.
    std::string bytes(source.size(), '\0');
    Conversion conversion = UniToBytes(set, source, bytes);
    if (!conversion.succeeded) {
        bytes.resize(source.size() * VByteCodec::kMaxCodeSize);
        conversion = UniToBytes(set, source, bytes);
    }
    bytes.resize(conversion.produced);
    return bytes;
}

wchar_t VIntlMgr::ByteToUnit(CharSet set, uint8_t byte) const {
    const auto character = static_cast<char>(byte);
    return GetCodec(data_.Get(), set).Decode({&character, 1}).unit.value_or(L'\0');
}

int32_t VIntlMgr::CompareChar(wchar_t a, wchar_t b, CaseMode mode) const {
    if (a == b) return 0;
    if (mode == CaseMode::kIgnore) return CompareIgnoringCase(a, b);
    if (std::max(a, b) <= kSimpleOrderLimit) return CompareOrdered(a, b);
    constexpr DWORD kFlags = NORM_IGNOREKANATYPE | NORM_IGNOREWIDTH;
    return ::CompareStringW(LOCALE_USER_DEFAULT, kFlags, &a, 1, &b, 1) - CSTR_EQUAL;
}

int32_t VIntlMgr::CompareUnits(std::wstring_view a, std::wstring_view b, CaseMode mode) const {
    for (size_t index = 0;; ++index) {
        const wchar_t unit_a = UnitAt(a, index);
        const wchar_t unit_b = UnitAt(b, index);
        if (unit_a == L'\0' || unit_b == L'\0') return CompareOrdered(unit_a, unit_b);
        if (const int32_t order = CompareChar(unit_a, unit_b, mode); order != 0) return order;
    }
}

int32_t VIntlMgr::CompareUniText(std::wstring_view a, std::wstring_view b, CaseMode mode) const {
    if (b.ends_with(kWildcard) && a.size() + 1 >= b.size()) {
        b.remove_suffix(1);
        // Alone, the wildcard is an ordinary character.
        if (b.empty()) return CompareChar(UnitAt(a, 0), kWildcard, mode);
        a = a.substr(0, b.size());
    }
    return CompareUnits(a, b, mode);
}

int32_t VIntlMgr::CompareStrings(const VStringView& a, const VStringView& b, CaseMode mode) const {
    if (a.IsNull() || b.IsNull()) return CompareOrdered(!a.IsNull(), !b.IsNull());
    return CompareUniText(a, b, mode);
}

wchar_t VIntlMgr::ToUpperChar(wchar_t unit, CaseTable table) const {
    return upper_[static_cast<size_t>(table)].Map(unit);
}

wchar_t VIntlMgr::ToLowerChar(wchar_t unit, CaseTable table) const {
    return lower_[static_cast<size_t>(table)].Map(unit);
}

void VIntlMgr::ToUpperText(std::span<wchar_t> units, CaseTable table) const {
    for (wchar_t& unit : units) unit = ToUpperChar(unit, table);
}

void VIntlMgr::ToLowerText(std::span<wchar_t> units, CaseTable table) const {
    for (wchar_t& unit : units) unit = ToLowerChar(unit, table);
}

void VIntlMgr::TruncatePString(uint8_t* text, uint8_t maximum) const {
    if (text[0] < maximum) return;
    const VByteCodec& codec = GetCodec(data_.Get(), CharSet::kMac);
    const bool splits =
        maximum > 0 && codec.GetCharacterByteType(PStrView(text), maximum - 1) == ByteType::kFirstOfTwo;
    text[0] = splits ? maximum - 1 : maximum;
}

int32_t VIntlMgr::FindPString(const VString& pattern, const VString& text) const {
    VMacStr<VString::kMaxPStringLength> needle;
    VMacStr<VString::kMaxPStringLength> haystack;
    needle.FromUniChars(VStringView(pattern), this);
    haystack.FromUniChars(VStringView(text), this);

    const VByteCodec& codec = GetCodec(data_.Get(), CharSet::kMac);
    const ByteType first_type = codec.GetCharacterByteType(needle.View(), 0);
    size_t offset = haystack.View().find(needle.View());
    while (offset != std::string_view::npos &&
           codec.GetCharacterByteType(haystack.View(), offset) != first_type) {
        offset = haystack.View().find(needle.View(), offset + 1);
    }
    return offset == std::string_view::npos ? 0 : static_cast<int32_t>(offset) + 1;
}

}  // namespace oldpack
