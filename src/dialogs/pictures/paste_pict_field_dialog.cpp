/*
 * Asks for a picture's source on one of two pages, a list of fields or an expression. OK builds
 * the source from the page in front, checks it against the sheet's allowed names and tries it out
 * as a picture, which then waits in result_ until the caller takes it. A refusal travels back as a
 * message to show. The list works with displayed field numbers, while the preset has stored ones,
 * so they are converted on the way in.
 */
#include "dialogs/pictures/paste_pict_field_dialog.h"

#include "dialogs/links/listed_tables.h"
#include "forms/standard/source_pages.h"
#include "host/engine/engine.h"
#include "sheet/tessera.h"

namespace {

/// For `VFieldListOptions`: picture fields only.
constexpr uint8_t kFieldKindsOfPictures[] = {1, 2, 3, 5, 7, 8, 9, 10, 12, 31, 0};

}  // namespace

tsPastePictFieldDialog::tsPastePictFieldDialog(const tsTessera& sheet, const VEngineObject* preset)
    : VDialOrbis(nullptr, "TSPastePictField"),
      sheet_(sheet),
      has_preset_(preset != nullptr),
      preset_field_(preset ? preset->GetField() : HostField()),
      preset_text_(preset ? preset->GetText() : std::wstring()) {}

bool tsPastePictFieldDialog::PrepareDialog() {
    FillSourceTabs(*this);
    ShowFieldList("liFields", {.kinds = kFieldKindsOfPictures, .c = true, .host_numbering = true});
    // The dialog opens all the same, as an expression can still be given.
    if (CountListItems("liFields") < 1) gEngine->Alert(MessageText(tsMessage::kNoPictureFields));
    return true;
}

bool tsPastePictFieldDialog::InitDialog() {
    SetObjectLongText("vExpression", preset_text_);
    SelectFieldInList("liFields", {DisplayedField(preset_field_)}, true);
    // A preset decides by its own kind: table 0 means that it is an expression. Without a preset,
    // the field page comes up if it has anything to offer.
    const bool is_field = has_preset_ ? preset_field_.table != 0 : CountListItems("liFields") > 0;
    ShowSourcePage(*this, is_field ? VSourcePage::kField : VSourcePage::kFormula);
    return true;
}

void tsPastePictFieldDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "bEdit") {
        // The source is later made from the text in the box, so the handle is not needed and is
        // disposed of here.
        if (const HostHandle formula = EditFormulaIn(*this, "vExpression")) gEngine->DisposeHandle(formula);
    } else if (name == "bOK") {
        // After a refusal the dialog stays, so that a formula can be mended.
        if (const std::optional<tsMessage> refusal = TakeChosenSource()) {
            gEngine->Alert(MessageText(*refusal));
        } else {
            AcceptDialog();
        }
    }
}

std::optional<tsMessage> tsPastePictFieldDialog::TakeChosenSource() {
    std::unique_ptr<VEngineObject> source = GetChosenSource();
    // Choosing nothing is no refusal: the dialog is accepted, and the caller gets null.
    if (!source) return std::nullopt;
    const tsAllowedNames& allowed = sheet_.AllowedNames();
    // Comes before the picture is made, so that a source that is not allowed never gets into one.
    if (!allowed.AllowsSource(tsAsker::kPerson, *source)) return tsMessage::kVariableNotAllowed;

    const HostField field = source->GetField();
    const bool shows_field = field.IsSet() && gEngine->GetFieldType(field) == HostKind::kPictureField;
    auto picture =
        std::make_unique<tsPicture>(tsCellPosition{1, 1}, std::move(source), tsAsker::kPerson, allowed);
    // Without a size it could be neither seen nor clicked. A field may have a picture in another record.
    if (!shows_field && picture->GetNaturalSize() == VExtent{}) return tsMessage::kNotAPictureField;
    result_ = std::move(picture);
    return std::nullopt;
}

std::unique_ptr<VEngineObject> tsPastePictFieldDialog::GetChosenSource() {
    if (GetSourcePage(*this) == VSourcePage::kFormula) {
        const VText expression = GetObjectLongText("vExpression");
        return expression.IsEmpty() ? nullptr : std::make_unique<VEngineObject>(expression);
    }
    const HostField field = GetFieldListSelection("liFields", true).field;
    return field.IsSet() ? std::make_unique<VEngineObject>(field, FieldNumbering::kDisplayed) : nullptr;
}
