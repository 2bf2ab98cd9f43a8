#include "area/doc_mgr.h"

#include "area/sheet_area.h"
#include "dialogs/documents/convert_doc_dialog.h"
#include "documents/field_document.h"
#include "documents/templates/area_template.h"
#include "sheet/content/kept_settings.h"
#include "sheet/events/language_errors.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"

namespace {

/// These leave a new record's area with its template, as they should.
bool MeansNoDocument(TSLanguageErrorKind error) {
    return error == kErrorNoCurrentRecord || error == kErrorBadDocumentKind;
}

bool ConfirmConversion() {
    if (!tsSharedState::Get().MustAskBeforeConverting()) return true;
    tsCalcConvertDocDialog dialog;
    if (!dialog.Run()) return false;
    if (dialog.IsSettledForGood()) tsSharedState::Get().RememberToConvert();
    return true;
}

}  // namespace

void tsDocMgr::LoadDocument() {
    if (!area_ || !area_->GetSheet()) return;
    const tsPlugIn::Scope busy(*area_, tsPlugIn::Activity::kLanguageCommand);
    tsTessera& sheet = *area_->GetSheet();
    sheet.SetError(kErrorNone);
    // What the record before has chosen must not end up in this one.
    sheet.ClearDocument();
    ResetKeptSettings(sheet);
    sheet.ResetToNewDocument();
    stored_ = Stored::kCurrent;

    TSLanguageErrorKind failure = kErrorNone;
    bool is_loaded = false;
    try {
        if (IsBound()) {
            if (LoadDocumentFromField(sheet, {GetTable(), GetField()})) stored_ = Stored::kOlderFormat;
            is_loaded = true;
        }
    } catch (const tsLanguageError& error) {
        if (!MeansNoDocument(error.Kind())) failure = error.Kind();
    }
    if (!is_loaded) LoadAreaTemplate(sheet, area_->GetTemplatePrefix());
    sheet.SetModified(false);
    area_->UpdateCommands();
    sheet.RequestRedraw();
    if (failure == kErrorNone) return;
    stored_ = Stored::kUnreadable;
    Report(failure);
}

void tsDocMgr::StoreDocument() {
    if (!area_ || !IsBound() || !area_->GetSheet()) return;
    const tsPlugIn::Scope busy(*area_, tsPlugIn::Activity::kLanguageCommand);
    tsTessera& sheet = *area_->GetSheet();
    sheet.SetError(kErrorNone);
    sheet.EndEditing(tsEditEnd::kStore);
    if (HasUnreadableDocument() && !sheet.IsModified()) return;
    if (stored_ == Stored::kOlderFormat && !ConfirmConversion()) return;
    try {
        SaveDocumentToField(sheet, {GetTable(), GetField()});
        stored_ = Stored::kCurrent;
    } catch (const tsLanguageError& error) {
        Report(error.Kind());
    }
}

void tsDocMgr::Report(TSLanguageErrorKind error) const {
    tsSharedState::Get().GetLastError() = {error, area_->GetAreaReference()};
    ReportLastError();
}
