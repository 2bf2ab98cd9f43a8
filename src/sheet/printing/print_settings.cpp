/*
 * Holds the header and footer texts, fills in their placeholders, measures their bands and stores
 * all print settings in a stream. The texts lie in one array in the order of their positions, the
 * three of the header before the three of the footer, and both the bands and the stream rely on
 * that order. Reading and writing mirror each other field by field, so a change to one needs the
 * same change in the other.
 */
#include "sheet/printing/print_settings.h"

#include <algorithm>
#include <span>
#include <string>

#include "graphics/painter/painter.h"
#include "model/language_error.h"
#include "model/stored_data.h"
#include "model/styles/styled_text.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;
constexpr size_t kTextsPerBand = 3;
constexpr wchar_t kPlaceholderMark = L'#';
constexpr int32_t kLongestReplacement = 31;

// The host's formats.
constexpr int16_t kAbbreviatedDate = 2;
constexpr int16_t kLongDate = 3;
constexpr int16_t kNumericDate = 7;
constexpr int16_t kTimeWithSeconds = 1;
constexpr int16_t kTimeWithoutSeconds = 2;

// Positions count from 1: `kTopLeft` gives 0 and `kBottomRight` gives 5. The result indexes the
// array directly, so the position has to be one of the enumerators.
size_t IndexOf(tsPageTextPosition position) {
    return static_cast<size_t>(position) - 1;
}

/// Null for any other value.
std::shared_ptr<const VString> AsString(std::shared_ptr<const VValue> value) {
    // The value must not be null, since its kind is asked first; `ReadFromStream` checks that
    // before it calls.
    return value->GetKind() == ValueKind::kString ? std::static_pointer_cast<const VString>(value) : nullptr;
}

// An empty result tells `ExpandPlaceholders` to leave the mark and its character as they are.
// Upper and lower case are different codes.
VStr<kLongestReplacement> ReplacementFor(wchar_t code, const tsPageFacts& facts) {
    VStr<kLongestReplacement> text;
    switch (code) {
        case L'D': text.AppendDate(VDate(facts.date), kLongDate); break;
        case L'd': text.AppendDate(VDate(facts.date), kAbbreviatedDate); break;
        case L'c': text.AppendDate(VDate(facts.date), kNumericDate); break;
        case L'H': text.AppendHour(VHour(facts.time), kTimeWithSeconds); break;
        case L'h': text.AppendHour(VHour(facts.time), kTimeWithoutSeconds); break;
        case L'F': return VStr<kLongestReplacement>(facts.document_name.View());
        case L'P': return VStr<kLongestReplacement>(std::to_wstring(facts.page_count));
        case L'p': return VStr<kLongestReplacement>(std::to_wstring(facts.page_number));
        default: break;
    }
    return text;
}

}  // namespace

std::optional<VText> tsPrintSettings::GetText(tsPageTextPosition position) const {
    const auto& text = texts_[IndexOf(position)];
    return text && !text->IsNull() ? std::optional<VText>(*text) : std::nullopt;
}

std::optional<VText> tsPrintSettings::GetExpandedText(tsPageTextPosition position,
                                                      const tsPageFacts& facts) const {
    const std::optional<VText> text = GetText(position);
    return text ? std::optional(ExpandPlaceholders(*text, facts)) : std::nullopt;
}

void tsPrintSettings::SetText(tsPageTextPosition position, const VString& text) {
    // The clone keeps the stored text apart from the caller's. An empty text becomes a null
    // pointer, which also makes its band count as empty.
    texts_[IndexOf(position)] = text.GetLength() > 0 ? AsString(text.Clone()) : nullptr;
}

bool tsPrintSettings::UsesPageCount() const {
    return std::ranges::any_of(texts_, [](const auto& text) {
        // Only the capital letter counts, as "#p" needs no total. "##P" matches too, in step with
        // the expansion, which keeps the first "#" and replaces the rest.
        return text && VStringView(*text).View().find(L"#P") != std::wstring_view::npos;
    });
}

// For page 3 of 12, "#p of #P" first becomes "3 of #P"; the search goes on at index 1, finds the
// next mark at 5 and ends with "3 of 12". A "#" at the very end has no code after it and stops the
// loop.
VText tsPrintSettings::ExpandPlaceholders(const VStringView& text, const tsPageFacts& facts) {
    std::wstring expanded(text.View());
    size_t mark = expanded.find(kPlaceholderMark);
    while (mark != std::wstring::npos && mark + 1 < expanded.size()) {
        const auto replacement = ReplacementFor(expanded[mark + 1], facts);
        const size_t length = replacement.View().size();
        if (length > 0) expanded.replace(mark, 2, replacement.View());
        // The search resumes behind the inserted text, so a document name that contains "#p" is
        // not expanded in turn. The minimum of 1 steps past a mark that was left alone; without it
        // the loop would find the same one forever.
        mark = expanded.find(kPlaceholderMark, mark + std::max<size_t>(length, 1));
    }
    return VText(expanded);
}

int32_t tsPrintSettings::GetBandHeight(tsPageTextPosition left_text, const tsFontNameList& fonts,
                                       VPainter& painter) const {
    const auto band = std::span(texts_).subspan(IndexOf(left_text), kTextsPerBand);
    if (std::ranges::none_of(band, [](const auto& text) { return text && !text->IsNull(); })) return 0;
    SetPainterFromStyle(style.font, fonts, painter);
    return painter.GetLineHeight();
}

void tsPrintSettings::ReadFromStream(VStream& stream) {
    ReadVersion(stream, kVersion);
    for (int16_t* margin : {&margins.left, &margins.top, &margins.right, &margins.bottom})
        *margin = stream.GetWord();
    for (bool* option : {&page_border, &print_headers, &print_grid, &centered, &compact})
        *option = stream.GetByte() != 0;
    // The axes are spelled out because their order is part of the stored form.
    for (const Axis axis : {Axis::kRows, Axis::kColumns}) {
        titles[axis].first = stream.GetLong();
        titles[axis].last = stream.GetLong();
    }
    print_area.DeleteAll();
    print_area.Read(stream);
    style = ReadCellStyle(stream, tsStyleForm::kWithVersion);
    // If a text turns out to be damaged, none of the former ones is left behind it.
    ClearTexts();
    for (auto& text : texts_) {
        std::unique_ptr<VValue> value = stream.GetValue();
        // A missing value is damage, whereas a value of another kind, such as the empty one
        // written for an absent text, passes and becomes null.
        if (!value) throw tsLanguageError(kErrorDamagedData);
        text = AsString(std::move(value));
    }
}

void tsPrintSettings::WriteToStream(VStream& stream) const {
    stream.PutWord(kVersion);
    for (const int16_t margin : {margins.left, margins.top, margins.right, margins.bottom})
        stream.PutWord(margin);
    for (const bool option : {page_border, print_headers, print_grid, centered, compact})
        stream.PutByte(option);
    for (const Axis axis : {Axis::kRows, Axis::kColumns}) {
        stream.PutLong(titles[axis].first);
        stream.PutLong(titles[axis].last);
    }
    print_area.Write(stream);
    WriteCellStyle(style, stream, tsStyleForm::kWithVersion);
    for (const auto& text : texts_) {
        if (text) {
            stream.PutValue(*text);
        } else {
            // An absent text still takes its place, so that the reader finds a value for each
            // position.
            stream.PutLong(static_cast<int32_t>(ValueKind::kEmpty));
        }
    }
}
