/*
 * Edits copies of an engine object's source and formats, and writes them back only in ApplyDialog.
 * The tab decides between field and formula, and with that which source is applied and which kinds
 * of format are listed. The entries of listed_ run parallel to the rows of "vFormats", so a row
 * leads back to a kind and a number. Date and time formats are kept as numbers, the others as
 * text, and TakeFormat keeps the two apart.
 */
#include "forms/standard/engine_object_dialog.h"

#include <algorithm>

#include "files/resources/mac_res_file.h"
#include "forms/standard/source_pages.h"
#include "host/engine/engine.h"
#include "host/engine/engine_object.h"

namespace oldpack {
namespace {

/// For `VFieldListOptions`: the fields that have a value to show.
constexpr uint8_t kFieldKinds[] = {31, 8, 6, 0};
constexpr int32_t kNotListed = -1;

}  // namespace

// Table and field numbers below 1 are raised to 1, so {0, 0} starts at the first field of the
// first table.
VEngineObjectDialog::VEngineObjectDialog(ICommandOwner* owner, VEngineObject& object)
    : VDialOrbis(owner, "EditEngineObject"),
      object_(object),
      field_{std::max<int16_t>(object.GetField().table, 1), std::max<int16_t>(object.GetField().field, 1)},
      formula_(object.CopyExpression()),
      format_(object.GetFormat().ToWide()),
      date_format_(object.GetDateFormat()),
      time_format_(object.GetTimeFormat()) {}

bool VEngineObjectDialog::PrepareDialog() {
    FillSourceTabs(*this);
    for (const Name button : {"bOK", "bCancel", "bEdit"}) SetObjectValue(button, 0);
    SetObjectText("vFormula", object_.GetText());
    SetObjectText("vFormat", format_);
    ClearArray("vFormats");
    return true;
}

bool VEngineObjectDialog::InitDialog() {
    ShowFieldList("vFields", {.kinds = kFieldKinds, .b = true, .c = true, .d = true, .host_numbering = true});
    // The mapping changes a copy, so field_ keeps the numbers that GetFieldType and SetField are
    // given.
    HostField displayed = field_;
    gEngine->MapFieldToDisplayed(displayed);
    SelectFieldInList("vFields", {displayed}, true);
    ListService416("vFields");
    // The page must be set before the formats are listed, because FillFormatList asks the tab
    // which kinds to show.
    ShowSourcePage(*this, formula_ ? VSourcePage::kFormula : VSourcePage::kField);
    FillFormatList();
    return true;
}

void VEngineObjectDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "vTab") {
        FillFormatList();
    } else if (name == "vFormat") {
        format_ = GetObjectText("vFormat").View();
        // Typed text that equals a listed format takes that row's kind. Other text gives -1, which
        // TakeFormat treats as the user's own.
        const int32_t row = RowOfFormatText();
        SetObjectValue("vFormats", row);
        TakeFormat(row);
    } else if (name == "vFormats") {
        const int32_t row = GetObjectValue("vFormats");
        format_ = GetArrayElementText("vFormats", row).View();
        // The text must reach the form before TakeFormat, which empties format_ for a date or a
        // time.
        SetObjectText("vFormat", format_);
        TakeFormat(row);
    } else if (name == "vFields") {
        TakeField();
    } else if (name == "bEdit") {
        // A cancelled edit answers null and leaves the earlier formula in place.
        if (const HostHandle edited = EditFormulaIn(*this, "vFormula")) formula_.reset(edited);
    }
}

void VEngineObjectDialog::DoDoubleClick(const VObjectName& name, int16_t /*page*/, VPoint /*where*/) {
    if (name != "vFields") return;
    TakeField();
    AcceptDialog();
}

void VEngineObjectDialog::ApplyDialog() {
    if (GetSourcePage(*this) == VSourcePage::kField) {
        object_.SetField(field_);
    } else if (formula_) {
        object_.SetExpression(std::move(formula_));
    } else {
        // On the formula page without a formula nothing is written, not even the formats.
        return;
    }
    object_.SetFormat(format_);
    object_.SetDateFormat(date_format_);
    object_.SetTimeFormat(time_format_);
}

std::optional<VEngineObjectDialog::FormatKind> VEngineObjectDialog::GetKindOfField() const {
    switch (gEngine->GetFieldType(field_).value_or(HostKind::kUndefined)) {
        case HostKind::kAlpha:
        case HostKind::kText:
        case HostKind::kString:
        case HostKind::kUnicodeText: return FormatKind::kText;
        case HostKind::kReal:
        case HostKind::kInteger:
        case HostKind::kLong: return FormatKind::kNumber;
        case HostKind::kDate: return FormatKind::kDate;
        case HostKind::kTime: return FormatKind::kTime;
        case HostKind::kBoolean: return FormatKind::kBoolean;
        default: return std::nullopt;
    }
}

int32_t VEngineObjectDialog::RowOfFormatText() const {
    // Rows count from 1, so the third entry answers 3. When two kinds share a text, the first one
    // listed wins.
    const auto found = std::ranges::find(listed_, format_, &Format::text);
    return found == listed_.end() ? kNotListed : static_cast<int32_t>(found - listed_.begin() + 1);
}

void VEngineObjectDialog::FillFormatList() {
    using enum FormatKind;
    const bool lists_all = GetSourcePage(*this) == VSourcePage::kFormula;
    const std::optional<FormatKind> own_kind = GetKindOfField();
    std::vector<std::wstring> texts;
    listed_.clear();
    for (const FormatKind kind : {kText, kNumber, kDate, kTime, kBoolean}) {
        // A field without a kind of its own matches none here, which leaves the list empty.
        if (!lists_all && kind != own_kind) continue;
        int32_t number = 0;
        for (const std::wstring& text : gEngine->GetResFile()->GetStringList(static_cast<int16_t>(kind))) {
            // The number restarts with each kind while the row runs on: after three text formats,
            // the second number format is row 5 with number 2.
            listed_.push_back({kind, ++number, text});
            texts.push_back(text);
        }
    }
    SetArrayTexts("vFormats", texts);

    int32_t row = listed_.empty() ? 0 : RowOfFormatText();
    // A date or time field lists a single kind, so the stored number is also the row. Its text
    // cannot be searched for, since TakeFormat has emptied it.
    if (!lists_all && own_kind == kDate) row = date_format_;
    if (!lists_all && own_kind == kTime) row = time_format_;
    SetObjectValue("vFormats", row);
}

void VEngineObjectDialog::TakeField() {
    // Without a selection the previous field stays.
    if (const HostField chosen = GetFieldListSelection("vFields", false).field; chosen.IsSet())
        field_ = chosen;
    FillFormatList();
}

void VEngineObjectDialog::TakeFormat(int32_t row) {
    const Format* format = row >= 1 && row <= std::ssize(listed_) ? &listed_[row - 1] : nullptr;
    const bool is_numbered =
        format && (format->kind == FormatKind::kDate || format->kind == FormatKind::kTime);
    // A formula may yield either a date or a time, so it keeps a format for each.
    if (!is_numbered || GetSourcePage(*this) == VSourcePage::kField) date_format_ = time_format_ = 0;
    // With date format 2 stored, choosing time format 4 gives 2 and 4 on the formula page, but 0
    // and 4 on the field page.
    if (is_numbered) (format->kind == FormatKind::kDate ? date_format_ : time_format_) = format->number;
    // A numbered format leaves no text beside it, and a field that lists no formats keeps none.
    if (is_numbered || listed_.empty()) format_.clear();
}

bool RunEngineObjectDialog(VEngineObject& object) {
    return VEngineObjectDialog(nullptr, object).Run();
}

}  // namespace oldpack
