/*
 * Checks and formats typed text by a pattern. `Parse` turns the pattern into a template of fixed
 * characters and placeholders, and into runs that say which places can be edited and what they
 * accept. Runs are added by ascending place, on which the binary searches of the lookups rely. A
 * pattern that leaves the template empty sets no layout, only a class of characters for text of
 * any length.
 */
#include "text/controls/composite_input_filter.h"

#include <algorithm>

#include "values/intl/intl_manager.h"

namespace oldpack {
namespace {

constexpr size_t kMaxPatternLength = 254;

// The text must not be empty, as `front` has no meaning then.
wchar_t TakeFirst(std::wstring_view& text) {
    const wchar_t first = text.front();
    text.remove_prefix(1);
    return first;
}

}  // namespace

VCompositeInputFilter::VCompositeInputFilter(std::wstring_view pattern) {
    Parse(pattern.substr(0, kMaxPatternLength));
}

void VCompositeInputFilter::Parse(std::wstring_view pattern) {
    wchar_t placeholder = kStandardPlaceholder;
    CharClass accepted = {{0, WCHAR_MAX}};
    bool upper_case = false;
    // A setting holds for each # after it, until it is changed. The pattern !_&9##/## gives the
    // template __/__ and runs that accept digits at the places 0, 1, 3 and 4; the slash at 2
    // belongs to no run.
    while (!pattern.empty()) {
        const wchar_t character = TakeFirst(pattern);
        if (character == L'#') {
            const auto place = static_cast<int32_t>(template_.size());
            runs_.push_back({place, place, placeholder, accepted, upper_case});
            template_ += placeholder;
        } else if (character == L'!') {
            if (!pattern.empty()) placeholder = TakeFirst(pattern);
        } else if (character == L'&' || character == L'~') {
            if (pattern.empty()) break;
            upper_case = character == L'~';
            ParseClass(pattern, accepted);
        } else {
            template_ += character;
        }
    }
    // The pattern &9 ends up here: one run covers every place from 0 on and accepts digits.
    if (template_.empty()) runs_.push_back({0, INT32_MAX, 0, accepted, upper_case});
}

void VCompositeInputFilter::ParseClass(std::wstring_view& rest, CharClass& accepted) {
    constexpr VCharRange kDigits = {L'0', L'9'};
    constexpr VCharRange kSmallLetters = {L'a', L'z'};
    constexpr VCharRange kCapitals = {L'A', L'Z'};
    // A character that names no class is used up and leaves the accepted class as it was.
    switch (TakeFirst(rest)) {
        case L'9': accepted = {kDigits}; break;
        case L'@': accepted = {kDigits, kSmallLetters, kCapitals}; break;
        case L'A': accepted = {kCapitals}; break;
        case L'a': accepted = {kSmallLetters, kCapitals}; break;
        case L'"': accepted = ParseRangeList(rest); break;
    }
}

// Reads up to the closing quote or the end of the pattern. The list 0-9;A-F;x gives two ranges and
// a single character. A dash that has nothing before it to extend stands for itself, and an empty
// list accepts nothing.
VCompositeInputFilter::CharClass VCompositeInputFilter::ParseRangeList(std::wstring_view& rest) {
    // The last range is a single character, which a dash may go on to extend.
    enum class State { kFresh, kSingle, kDash } state = State::kFresh;
    CharClass ranges;
    while (!rest.empty()) {
        const wchar_t character = TakeFirst(rest);
        if (character == L'"') break;
        if (character == L';') {
            state = State::kFresh;
        } else if (character == L'-' && state != State::kFresh) {
            state = State::kDash;
        } else if (state == State::kDash) {
            ranges.back().last = character;
            state = State::kFresh;
        } else {
            ranges.push_back({character, character});
            state = State::kSingle;
        }
    }
    return ranges;
}

const VCompositeInputFilter::Run* VCompositeInputFilter::FindRunFrom(int32_t place) const {
    // Finds the first run that ends at or after the place. This may be a later one: with runs at
    // 0, 1, 3 and 4, place 2 gives the run at 3, so `IsEditable` still has to compare its start.
    const auto run = std::ranges::lower_bound(runs_, place, {}, &Run::last);
    return run != runs_.end() ? &*run : nullptr;
}

bool VCompositeInputFilter::IsEditable(int32_t place) const {
    const Run* run = FindRunFrom(place);
    return run && place >= run->first;
}

bool VCompositeInputFilter::IsCharAccepted(wchar_t& character, int32_t place) const {
    if (!IsEditable(place)) return false;
    const Run& run = *FindRunFrom(place);
    const auto is_in_class = [&run](wchar_t unit) {
        return std::ranges::any_of(
            run.accepted, [unit](VCharRange range) { return unit >= range.first && unit <= range.last; });
    };
    const wchar_t entered = run.upper_case ? GetDefaultIntlMgr().ToUpperChar(character) : character;
    // It is enough that either form is in the class, so a small letter passes where only capitals
    // are accepted. The caller's character changes only on success.
    if (!is_in_class(character) && !is_in_class(entered)) return false;
    character = entered;
    return true;
}

wchar_t VCompositeInputFilter::GetPlaceholder(int32_t place) const {
    const Run* run = FindRunFrom(place);
    return run ? run->placeholder : kStandardPlaceholder;
}

int32_t VCompositeInputFilter::NextEditablePosition(int32_t place) const {
    const Run* run = FindRunFrom(place);
    return run && !template_.empty() ? std::max(place, run->first) : kNoPlace;
}

int32_t VCompositeInputFilter::PreviousEditablePosition(int32_t place) const {
    // The run before this one is the last that starts at or before the place. With runs at 1 and
    // 3, place 2 goes back to 1.
    const auto after = std::ranges::upper_bound(runs_, place, {}, &Run::first);
    return after != runs_.begin() && !template_.empty() ? std::min(place, std::prev(after)->last) : kNoPlace;
}

std::wstring VCompositeInputFilter::FormatText(std::wstring_view text) const {
    if (template_.empty()) return std::wstring(text);
    std::wstring formatted = template_;
    for (int32_t place = NextEditablePosition(0); place != kNoPlace && !text.empty();
         place = NextEditablePosition(place + 1)) {
        // A refused character is used up along with its place, which keeps the placeholder: for
        // __/__ with digits, 1a23 becomes 1_/23. Characters beyond the last editable place are
        // dropped.
        wchar_t character = TakeFirst(text);
        if (IsCharAccepted(character, place)) formatted[place] = character;
    }
    return formatted;
}

std::wstring VCompositeInputFilter::ExtractText(std::wstring_view formatted) const {
    std::wstring text;
    for (int32_t place = 0; place < std::ssize(formatted); ++place) {
        // Placeholders in editable places are kept, so 1_/23 gives 1_23 and the later characters
        // stay in their places when formatted again.
        if (IsEditable(place)) text += formatted[place];
    }
    return text;
}

}  // namespace oldpack
