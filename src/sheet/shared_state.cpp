/*
 * Holds what the sheets share in one run, and collects typed texts that have lost their place. An
 * open word in `tsLostEntries` grows key by key until another key, an event or a pause turns it
 * into an entry, and `Take` hands the entries out together. `tsSharedState` finds areas and sheets
 * through the package and supplies the defaults for new ones. `Get` relies on the constructor
 * having set `instance_`.
 */
#include "sheet/shared_state.h"

#include "files/resources/mac_res_file.h"
#include "host/package/area_object.h"
#include "host/package/package.h"
#include "host/plugin_strings.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "values/strings/text.h"

namespace {

/// An empty resource in the preferences: documents of older formats are converted without asking.
constexpr OSType kConversionMarker = FourCC("COCD");

}  // namespace

void tsLostEntries::BeginWord(std::wstring_view text) {
    // A word that is still open becomes an entry first, or it would be overwritten.
    EndWord();
    word_ = {std::wstring(text), {}};
}

void tsLostEntries::TypeOn(wchar_t character) {
    // Needs an open word. The new `Word` has no `pause_start`, so each key begins the wait anew.
    word_ = {word_->text + character, {}};
}

void tsLostEntries::Erase() {
    // "abc" becomes "ab". For an empty word, the `max` keeps 0 - 1 from wrapping round; the word
    // stays open and empty.
    word_ = {word_->text.substr(0, std::max<size_t>(word_->text.size(), 1) - 1), {}};
}

bool tsLostEntries::EndWord() {
    const std::wstring text = std::exchange(word_, std::nullopt).value_or(Word()).text;
    // Noted without a cell, so `Forget` does not drop it.
    Note(text);
    return !text.empty();
}

bool tsLostEntries::EndWordFrom(uint32_t area) {
    return RoleOfReference(area) != AreaRole::kOffScreen && EndWord();
}

void tsLostEntries::EndWordAfterPause() {
    constexpr std::chrono::seconds kPause{1};
    if (!word_) return;
    const auto now = std::chrono::steady_clock::now();
    // The first call after a key sets the start of the pause, and later calls keep it. With calls
    // 0, 0.4 and 1.1 seconds after that start, the third ends the word.
    if (now - word_->pause_start.emplace(word_->pause_start.value_or(now)) >= kPause) EndWord();
}

std::wstring tsLostEntries::Take() {
    const auto place_of = [](const auto& entry) { return std::pair(entry.first.row, entry.first.column); };
    // By row, then by column. The sort is stable, so several texts for one cell stay in the order
    // in which they were noted.
    std::ranges::stable_sort(entries_, {}, place_of);
    std::wstring rows;
    int32_t last_row = 0;
    for (const auto& [cell, text] : std::exchange(entries_, {})) {
        // Texts for columns 1 and 3 of row 1 and for column 1 of row 2 give the first two with one
        // tab between them, then a return and the third. Columns without an entry add no tab.
        if (!rows.empty()) rows += cell.row == last_row ? L'\t' : L'\r';
        rows += text;
        last_row = cell.row;
    }
    return rows;
}

tsSharedState::tsSharedState() {
    instance_ = this;
}

tsSharedState::~tsSharedState() {
    instance_ = nullptr;
}

tsSheetOwner* tsSharedState::FindArea(uint32_t reference) {
    IAreaObject* object = gPackage->FindObject(reference);
    return object ? object->AsSheetArea() : nullptr;
}

tsTessera* tsSharedState::FindSheet(uint32_t reference) {
    const tsSheetOwner* area = FindArea(reference);
    return area ? area->GetSheet() : nullptr;
}

tsTessera* tsSharedState::FindSheetByName(const VStringView& name, const tsTessera& reader) {
    tsTessera* elsewhere = nullptr;
    for (const uint32_t reference : gPackage->ReferencesOf(AreaRole::kForm)) {
        const tsSheetOwner* area = FindArea(reference);
        if (!area || VText(area->GetObjectName()).CompareText(name) != 0) continue;
        if (area->GetPort() == reader.GetPort()) return area->GetSheet();
        // Only kept in reserve, as a later reference may still lie in the reader's own form.
        if (!elsewhere) elsewhere = area->GetSheet();
    }
    return elsewhere;
}

std::optional<tsCellPosition> tsSharedState::GetDefaultGridSize() const {
    const tsCellPosition size{options_.default_columns, options_.default_rows};
    const bool is_set = size.column != tsPackageOptions::kUnset && size.row != tsPackageOptions::kUnset;
    return is_set ? std::optional(size) : std::nullopt;
}

VExtent tsSharedState::GetDefaultAreaSize() const {
    return {options_.default_area_width, options_.default_area_height};
}

std::wstring tsSharedState::MakeNewAreaTitle() {
    // The counter rises before it is used, so the first title of a run has the number 1.
    return MessageText(tsMessage::kUntitled) + std::to_wstring(static_cast<int16_t>(++title_counter_));
}

bool tsSharedState::MustAskBeforeConverting() {
    if (!options_.ask_before_converting) return false;
    VMacResFile* preferences = gPackage->GetPreferencesFile();
    if (preferences &&
        preferences->ResourceExists(kConversionMarker, static_cast<int16_t>(gPackage->GetResourceID()))) {
        // Kept in the options, so that later calls need not look into the preferences.
        options_.ask_before_converting = false;
    }
    return options_.ask_before_converting;
}

void tsSharedState::RememberToConvert() {
    // Set first, so that the answer holds for this run even without a preferences file. The marker
    // carries it over to later runs.
    options_.ask_before_converting = false;
    if (VMacResFile* preferences = gPackage->GetPreferencesFile()) {
        preferences->AddResource(kConversionMarker, static_cast<int16_t>(gPackage->GetResourceID()), {}, {});
        preferences->UpdateFile();
    }
}
