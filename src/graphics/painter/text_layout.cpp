#include "graphics/painter/text_layout.h"

#include <algorithm>
#include <numeric>

#include "core/is_between.h"
#include "core/saturated.h"
#include "graphics/gdi/gdi_objects.h"
#include "values/strings/whole_characters.h"

#include <usp10.h>

namespace oldpack {
namespace {

/// How many units are shaped at a time where a long text is broken into lines.
constexpr size_t kMostShapedAtOnce = 512;

constexpr float kUpward = 90;
constexpr float kDownward = -90;
constexpr float kUpsideDown = 180;

/// How far something moves from the start of its room, when `spare` is left over.
template <class Align>
int64_t ShiftFor(Align align, int64_t spare) {
    constexpr Align kFarEnd{2};
    if (align == Align::kCenter) return spare / 2;
    return align == kFarEnd ? spare : 0;
}

/// The text runs leftwards from its origin, and its lines stack upwards.
VPoint PlaceUpsideDown(const RotatedBlock& block, int32_t index, int32_t line_width) {
    const int64_t line = block.line_height;
    const int64_t top = int64_t{block.box.top} - 1 + line + block.descent +
                        ShiftFor(block.vertical, block.box.height - line * block.line_count);
    const int64_t spare = int64_t{block.box.width} - line_width;
    const int64_t back =
        block.horizontal == HorizontalAlign::kCenter ? spare / 2 : spare - ShiftFor(block.horizontal, spare);
    return {Saturated(block.box.Right() - back), Saturated(top + (block.line_count - index - 1) * line)};
}

/// Upward text starts at the bottom and its lines follow to the right; downward text the other way round.
VPoint PlaceSideways(const RotatedBlock& block, int32_t index, int32_t line_width) {
    const bool upward = block.angle == kUpward;
    const bool downward = block.angle == kDownward;
    const int64_t line = block.line_height;
    const int64_t column = downward ? block.line_count - index : upward ? index : index - 1;
    const int64_t left = block.box.left +
                         ShiftFor(block.horizontal, block.box.width - line * block.line_count) +
                         column * line;

    const int64_t spare = int64_t{block.box.height} - line_width;
    int64_t top = upward ? block.box.Bottom() : block.box.top;
    if (block.vertical == VerticalAlign::kCenter) {
        top += upward ? -(spare / 2) : spare / 2;
    } else if (block.vertical == VerticalAlign::kBottom) {
        top += downward ? spare : 0;
    } else {
        top -= upward ? spare : 0;
    }
    return {Saturated(left), Saturated(top)};
}

/// A line as the system's shaping engine lays it out.
class ShapedLine {
public:
    ShapedLine(HDC dc, std::wstring_view text) : length_(text.size()) {
        constexpr int kUnicode = -1;
        constexpr DWORD kFlags = SSA_GLYPHS | SSA_FALLBACK | SSA_LINK;
        const auto length = static_cast<int>(text.size());
        ::ScriptStringAnalyse(dc, text.data(), length, length * 3 / 2 + 16, kUnicode, kFlags, 0, nullptr,
                              nullptr, nullptr, nullptr, nullptr, &analysis_);
    }
    ShapedLine(const ShapedLine&) = delete;
    ShapedLine& operator=(const ShapedLine&) = delete;
    ~ShapedLine() {
        if (analysis_) ::ScriptStringFree(&analysis_);
    }

    [[nodiscard]] int32_t Width() const {
        const SIZE* size = analysis_ ? ::ScriptString_pSize(analysis_) : nullptr;
        return size ? size->cx : 0;
    }
    [[nodiscard]] std::vector<int> UnitWidths() const {
        std::vector<int> widths(length_);
        if (analysis_) ::ScriptStringGetLogicalWidths(analysis_, widths.data());
        return widths;
    }
    void Draw(POINT position) const {
        if (analysis_) ::ScriptStringOut(analysis_, position.x, position.y, 0, nullptr, 0, 0, FALSE);
    }

private:
    size_t length_;
    SCRIPT_STRING_ANALYSIS analysis_ = nullptr;
};

bool IsFontTurned(HDC dc) {
    LOGFONTW font = {};
    ::GetObjectW(::GetCurrentObject(dc, OBJ_FONT), sizeof font, &font);
    return font.lfEscapement != 0;
}

/// Whether any of it is Hebrew, Arabic or the like, or has a mark that turns other characters leftwards.
bool RunsLeftwards(std::wstring_view text) {
    return std::ranges::any_of(text, [](wchar_t unit) {
        return IsBetween(unit, L'\u0590', L'\u08FF') || IsBetween(unit, L'\uFB1D', L'\uFDFF') ||
               IsBetween(unit, L'\uFE70', L'\uFEFF') || unit == L'\u200F' ||
               IsBetween(unit, L'\u202A', L'\u202E') || IsBetween(unit, L'\u2066', L'\u2069') ||
               IsBetween(unit, L'\xD802', L'\xD803') || IsBetween(unit, L'\xD83A', L'\xD83B');
    });
}

/// By itself, GDI draws each half of a character beyond the basic plane on some systems. But where a text
/// runs leftwards, Wine's engine writes beyond what it has allocated, and the host would crash.
bool NeedsShaping(HDC dc, std::wstring_view text) {
    // The engine lays lines out horizontally only.
    return std::ranges::any_of(text, [](wchar_t unit) { return IS_HIGH_SURROGATE(unit); }) &&
           !IsFontTurned(dc) && !RunsLeftwards(text);
}

/// How far each unit of a line reaches from the line's start.
std::vector<int> MeasureReaches(HDC dc, std::wstring_view text) {
    std::vector<int> reaches;
    if (NeedsShaping(dc, text)) {
        while (!text.empty()) {
            const size_t length = kMostShapedAtOnce - IsInsideCharacter(text, kMostShapedAtOnce);
            const std::vector<int> widths = ShapedLine(dc, text.substr(0, length)).UnitWidths();
            reaches.insert(reaches.end(), widths.begin(), widths.end());
            text.remove_prefix(widths.size());
        }
        std::partial_sum(reaches.begin(), reaches.end(), reaches.begin());
        return reaches;
    }
    reaches.resize(text.size());
    SIZE extent = {};
    ::GetTextExtentExPointW(dc, text.data(), static_cast<int>(text.size()), 0, nullptr, reaches.data(),
                            &extent);
    return reaches;
}

/// Draws a line closer together than it would be, so that it takes `width`.
void DrawCloser(HDC dc, std::wstring_view text, POINT place, int32_t width) {
    // Systems differ in whether they take the widths of such a text as it is typed or as it is shown, so all
    // of its characters give up alike.
    if (RunsLeftwards(text)) {
        const auto count = static_cast<int32_t>(text.size());
        const int32_t spare = std::max(MeasureText(dc, text) - width, 0);
        const int former = ::SetTextCharacterExtra(dc, -((spare + count - 1) / count));
        ::ExtTextOutW(dc, place.x, place.y, 0, nullptr, text.data(), count, nullptr);
        ::SetTextCharacterExtra(dc, former);
        return;
    }
    std::vector<int> steps = MeasureReaches(dc, text);
    const int64_t natural = std::max(steps.back(), 1);
    for (int& reach : steps) reach = static_cast<int>(reach * int64_t{width} / natural);
    if (NeedsShaping(dc, text)) {
        for (size_t start = 0, end = 0; start < text.size(); start = end) {
            for (++end; IsInsideCharacter(text, end) && end < text.size();) ++end;
            const int32_t before = start > 0 ? steps[start - 1] : 0;
            ShapedLine(dc, text.substr(start, end - start)).Draw({place.x + before, place.y});
        }
        return;
    }
    std::adjacent_difference(steps.begin(), steps.end(), steps.begin());
    ::ExtTextOutW(dc, place.x, place.y, 0, nullptr, text.data(), static_cast<UINT>(text.size()),
                  steps.data());
}

std::wstring_view WithoutLastSpaces(std::wstring_view line) {
    return line.substr(0, line.find_last_not_of(L' ') + 1);
}

/// What follows a line tells where it may end, but not much of it: a text may be one endless word.
constexpr size_t kLookAhead = 64;

/// The last place, up to `limit`, where the system lets a line end within a word, as after a hyphen; 0 for
/// none.
size_t FindBreakInWord(std::wstring_view word, size_t limit) {
    const auto is_plain = [](wchar_t unit) { return unit < 0x80 && IsCharAlphaNumericW(unit); };
    if (std::ranges::all_of(word, is_plain)) return 0;
    SCRIPT_ANALYSIS analysis = {};
    std::vector<SCRIPT_LOGATTR> places(word.size());
    if (FAILED(::ScriptBreak(word.data(), static_cast<int>(word.size()), &analysis, places.data()))) return 0;
    while (limit > 0 && (!places[limit].fSoftBreak || IsInsideCharacter(word, limit))) --limit;
    return limit;
}

/// The length of the first line, at least one whole character, when `fitting` units have room. It ends where
/// the system would end it, if it can.
size_t FirstLineLength(std::wstring_view text, size_t fitting) {
    // Spaces at the end of a line take no room.
    fitting = std::min(text.find_first_not_of(L' ', fitting), text.size());
    if (fitting == text.size()) return fitting;
    const size_t word = text.substr(0, fitting).rfind(L' ') + 1;
    const size_t end = fitting + std::min(text.substr(fitting, kLookAhead).find(L' '), kLookAhead);
    if (const size_t part = FindBreakInWord(text.substr(word, end - word), fitting - word))
        return word + part;
    if (word > 0) return word;
    if (IsInsideCharacter(text, fitting)) --fitting;
    return fitting > 0 ? fitting : IsInsideCharacter(text, 1) ? 2 : 1;
}

}  // namespace

std::wstring EndsOf(std::wstring_view text, size_t most) {
    if (text.size() <= most) return std::wstring(text);
    const size_t first = most / 2 - IsInsideCharacter(text, most / 2);
    const size_t rest = text.size() - most / 2;
    return std::wstring(text.substr(0, first)).append(text.substr(rest + IsInsideCharacter(text, rest)));
}

void DrawLineOfText(HDC dc, std::wstring_view text, POINT place, int32_t most) {
    if (text.empty()) return;
    if (text.size() > kMostInLine) return DrawLineOfText(dc, EndsOf(text, kMostInLine), place, most);
    if (most != kAnyWidth && MeasureText(dc, text) > most) {
        DrawCloser(dc, text, place, std::max(most, 0));
    } else if (NeedsShaping(dc, text)) {
        ShapedLine(dc, text).Draw(place);
    } else {
        ::ExtTextOutW(dc, place.x, place.y, 0, nullptr, text.data(), static_cast<UINT>(text.size()), nullptr);
    }
}

void DrawTextOnward(HDC dc, std::wstring_view text, int32_t most) {
    if (!NeedsShaping(dc, text)) return DrawLineOfText(dc, text, {}, most);
    POINT position = {};
    ::GetCurrentPositionEx(dc, &position);
    const StTextAlign align(dc, ::GetTextAlign(dc) & ~TA_UPDATECP);
    DrawLineOfText(dc, text, position, most);
    ::MoveToEx(dc, position.x + std::min(MeasureText(dc, text), most), position.y, nullptr);
}

std::vector<TextLine> BreakIntoLines(HDC dc, std::wstring_view text, int32_t width) {
    std::vector<TextLine> lines;
    for (std::wstring_view paragraph : SplitIntoLines(text)) {
        const std::vector<int> reaches = MeasureReaches(dc, paragraph);
        size_t start = 0;
        do {
            const int64_t before = start > 0 ? reaches[start - 1] : 0;
            const auto beyond = std::upper_bound(reaches.begin() + start, reaches.end(), before + width);
            const std::wstring_view rest = paragraph.substr(start);
            const size_t length = FirstLineLength(rest, beyond - reaches.begin() - start);
            const std::wstring_view whole = rest.substr(0, length);
            const std::wstring_view line = width == kAnyWidth ? whole : WithoutLastSpaces(whole);
            const int64_t after = line.empty() ? before : reaches[start + line.size() - 1];
            lines.push_back({line, static_cast<int32_t>(after - before)});
            start += length;
        } while (start < paragraph.size());
    }
    return lines;
}

int32_t MeasureText(HDC dc, std::wstring_view text) {
    if (text.size() > kMostInLine) return MeasureText(dc, EndsOf(text, kMostInLine));
    if (NeedsShaping(dc, text)) return ShapedLine(dc, text).Width();
    SIZE extent = {};
    ::GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &extent);
    return extent.cx;
}

std::vector<std::wstring_view> BreakAtSpaces(HDC dc, std::wstring_view text, int32_t width) {
    std::vector<std::wstring_view> lines;
    while (!text.empty()) {
        int fitting = 0;
        SIZE extent;
        ::GetTextExtentExPointW(dc, text.data(), static_cast<int>(text.size()), width, &fitting, nullptr,
                                &extent);
        const size_t space = text.substr(0, fitting).rfind(L' ');
        const bool is_last = static_cast<size_t>(fitting) == text.size() || space == std::wstring_view::npos;
        lines.push_back(is_last ? text : text.substr(0, space + 1));
        text.remove_prefix(lines.back().size());
    }
    return lines;
}

std::vector<std::wstring_view> SplitIntoLines(std::wstring_view text) {
    std::vector<std::wstring_view> lines;
    for (;;) {
        const size_t end = std::min(text.find_first_of(kLineEnds), text.size());
        lines.push_back(text.substr(0, end));
        text.remove_prefix(end);
        text.remove_prefix(text.starts_with(L"\r\n") ? 2 : std::min<size_t>(text.size(), 1));
        if (text.empty()) return lines;
    }
}

std::wstring WithSpacesForTabs(std::wstring_view text) {
    constexpr std::wstring_view kSpaces = L"    ";
    std::wstring spaced;
    for (const wchar_t unit : text) unit == L'\t' ? spaced += kSpaces : spaced += unit;
    return spaced;
}

VRect RotatedBlock::PlaceLine(int32_t index, int32_t line_width) const {
    const VPoint start = (angle == kUpsideDown ? PlaceUpsideDown : PlaceSideways)(*this, index, line_width);
    return {start, {box.width, line_height}};
}

}  // namespace oldpack
