#include "dialogs/pictures/paste_pict_field_dialog.h"

#include "dialogs/links/listed_tables.h"
#include "forms/standard/source_pages.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"

namespace {

/// For `VFieldListOptions`: picture fields only.
constexpr uint8_t kFieldKindsOfPictures[] = {1, 2, 3, 5, 7, 8, 9, 10, 12, 31, 0};

}  // namespace

tsPastePictFieldDialog::tsPastePictFieldDialog(const VEngineObject* preset)
    : VDialOrbis(nullptr, "TSPastePictField"),
      has_preset_(preset != nullptr),
      preset_field_(preset ? preset->GetField() : HostField()),
      preset_text_(preset ? preset->GetText() : std::wstring()) {}

bool tsPastePictFieldDialog::PrepareDialog() {
    FillSourceTabs(*this);
    ShowFieldList("liFields", {.kinds = kFieldKindsOfPictures, .c = true, .host_numbering = true});
    if (CountListItems("liFields") < 1) gEngine->Alert(MessageText(tsMessage::kNoPictureFields));
    return true;
}

bool tsPastePictFieldDialog::InitDialog() {
    SetObjectLongText("vExpression", preset_text_);
    SelectFieldInList("liFields", {DisplayedField(preset_field_)}, true);
    const bool is_field = has_preset_ ? preset_field_.table != 0 : CountListItems("liFields") > 0;
    ShowSourcePage(*this, is_field ? VSourcePage::kField : VSourcePage::kFormula);
    return true;
}

void tsPastePictFieldDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name != "bEdit") return;
    if (const HostHandle formula = EditFormulaIn(*this, "vExpression")) gEngine->DisposeHandle(formula);
}

void tsPastePictFieldDialog::ApplyDialog() {
    if (GetSourcePage(*this) == VSourcePage::kFormula) {
        result_ = std::make_unique<VEngineObject>(GetObjectLongText("vExpression"));
        if (result_->GetText().empty()) result_.reset();
        return;
    }
    const HostField field = GetFieldListSelection("liFields", true).field;
    if (!field.IsSet()) return;
    if (gEngine->GetFieldType(field, kAsDisplayed) == HostKind::kPictureField) {
        result_ = std::make_unique<VEngineObject>(field, FieldNumbering::kDisplayed);
    } else {
        gEngine->Alert(MessageText(tsMessage::kNotAPictureField));
    }
}
