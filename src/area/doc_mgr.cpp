#include "area/doc_mgr.h"

#include <vector>

#include "area/file_menu.h"
#include "area/sheet_area.h"
#include "dialogs/documents/convert_doc_dialog.h"
#include "dialogs/documents/dirty_document_dialog.h"
#include "documents/field_document.h"
#include "documents/templates/area_template.h"
#include "host/engine/engine.h"
#include "host/package/package.h"
#include "host/plugin_strings.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/open_document.h"
#include "sheet/content/replacing_document.h"
#include "sheet/content/sheet_document.h"
#include "sheet/events/language_errors.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/kept_settings.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"

namespace {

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
    const StTurn busy(*area_, tsActor::kProgram);
    tsTessera& sheet = *area_->GetSheet();
    sheet.SetError(kErrorNone);
    const StReplacingDocument replacing = sheet.ClearDocument();
    // What the record before has chosen must not end up in this one.
    ResetKeptSettings(sheet);
    sheet.ResetToNewDocument();
    content_ = Content::kUnknown;
    record_.reset();

    TSLanguageErrorKind failure = kErrorNone;
    bool is_loaded = false;
    try {
        if (IsBound()) {
            const bool is_older = LoadDocumentFromField(sheet, FieldOfRecord());
            content_ = is_older ? Content::kOlderSheet : Content::kSheet;
            is_loaded = true;
        }
    } catch (const std::exception& thrown) {
        const TSLanguageErrorKind error = ErrorOf(thrown);
        if (error == kErrorBadDocumentKind) {
            content_ = Content::kNothing;
        } else if (error != kErrorNoCurrentRecord) {
            content_ = Content::kUnreadable;
            failure = error;
        }
    }
    if (content_ != Content::kUnknown) record_.emplace(sheet, FieldOfRecord());
    // A new record's area starts with its template, also on paper, where an area without a name holds it.
    const std::wstring prefix = area_->IsOffScreen() ? GetFieldName() : area_->GetTemplatePrefix();
    // On paper, the template in place of a sheet that the host withholds would pass for that.
    const bool stays_blank = area_->IsOffScreen() && content_ == Content::kUnreadable;
    const bool lacks_template = !is_loaded && !stays_blank && !LoadAreaTemplate(sheet, prefix);
    if (lacks_template && failure == kErrorNone) failure = kErrorFileAccess;
    sheet.SetModified(false);
    loaded_count_ = sheet.GetChangeCount();
    area_->UpdateCommands();
    sheet.RequestRedraw();
    if (failure != kErrorNone) Report(failure);
}

void tsDocMgr::StoreDocument() {
    if (!area_ || !IsBound() || !area_->GetSheet()) return;
    tsTessera& sheet = *area_->GetSheet();
    const std::optional<tsRecordMark> former = record_;
    const uint64_t former_count = sheet.GetChangeCount();
    {
        const StTurn busy(*area_, tsActor::kProgram);
        sheet.Editor().FinishEntry();
    }
    // What is typed next is for another record.
    tsSharedState::Get().LostEntries().EndWordFrom(area_->GetAreaReference());
    // What the host's data have taken is no change of the sheet, and methods do not hear of it.
    const bool is_entered = sheet.GetChangeCount() != former_count;
    Outcome outcome = TryToStore(sheet);

    // Only now do methods hear of the entry, or of what was typed in a control. They may fill in the sheet
    // and the record, which the host is about to save, or turn or close the form.
    const tsOpenDocument document(sheet);
    const uint64_t stored_count = sheet.GetChangeCount();
    if (is_entered) sheet.Editor().ReportStoredEntry();
    area_->RunQueuedCallbacks();
    if (!document.IsStillOpen()) return;
    bool must_store = sheet.GetChangeCount() != stored_count;
    if (outcome == Outcome::kStored && (is_entered || must_store) && record_->HasNewContent().Or(false)) {
        // Methods have found another record, or this one anew. The host tells of that only afterwards.
        if (former) record_ = former;
        record_->DoubtPlace();
        sheet.SetModified();
        must_store = true;
    }
    if (must_store && outcome != Outcome::kRefused) outcome = TryToStore(sheet);
    if (outcome == Outcome::kRefused) KeepInFile(sheet);
}

tsDocMgr::Outcome tsDocMgr::TryToStore(tsTessera& sheet) {
    TSLanguageErrorKind failure = kErrorNone;
    {
        const StTurn busy(*area_, tsActor::kProgram);
        sheet.SetError(kErrorNone);
        // What another form or a program has stored since is newer than what this one has only shown. A
        // refusal may hide that.
        if (record_ && !sheet.IsModified() && record_->HasNewContent().Or(true)) return Outcome::kNotNeeded;
        if (!MustStore(sheet)) return Outcome::kNotNeeded;
        // A program can make another record current beneath the form, whose sheet this would replace. It may
        // do so while the person is asked.
        const auto is_there = [&]() MAY_RUN_HOST { return !record_ || record_->IsOnCurrentRecord(sheet); };
        try {
            ComputeReadersOfOtherAreas(sheet);
            // The field of a record that somebody else has locked would take the sheet, and the host not save
            // it.
            const bool is_locked = gEngine->IsTableReadOnly(GetTable()).Or(true);
            if (is_there() && !is_locked && MayOverwrite(sheet) && is_there()) {
                StoreInRecord(sheet);
                return Outcome::kStored;
            }
        } catch (const std::exception& thrown) {
            failure = ErrorOf(thrown);
        }
    }
    if (failure != kErrorNone) Report(failure);
    return Outcome::kRefused;
}

// A record whose field is empty keeps starting with the area's template. But what a sheet has read of other
// areas is nowhere else when it is printed.
bool tsDocMgr::MustStore(const tsTessera& sheet) const {
    return content_ == Content::kSheet || content_ == Content::kOlderSheet ||
           sheet.GetChangeCount() != loaded_count_ || sheet.Dependencies().ReadsOtherAreas();
}

void tsDocMgr::StoreInRecord(tsTessera& sheet) {
    // Since it was saved in a file, a sheet may hold what is new to the record.
    const bool is_changed = sheet.IsModified() || sheet.Document().file;
    const std::vector<uint32_t> others = is_changed ? std::vector<uint32_t>() : FormsOfSameSheet();
    SaveDocumentToField(sheet, FieldOfRecord());
    content_ = Content::kSheet;
    record_.emplace(sheet, FieldOfRecord());
    NoteCopyIn(others);
    // A file of the document still lacks the changes.
    if (!sheet.Document().file) sheet.SetModified(false);
}

std::vector<uint32_t> tsDocMgr::FormsOfSameSheet() const {
    std::vector<uint32_t> forms = gPackage->ReferencesOf(AreaRole::kForm);
    std::erase_if(forms, [&](uint32_t reference) {
        tsPlugIn* other = tsPlugIn::Find(reference);
        const auto* manager =
            other && other != area_ ? dynamic_cast<tsDocMgr*>(&other->GetDocMgr()) : nullptr;
        return !manager || !manager->record_ || manager->GetTable() != GetTable() ||
               manager->GetField() != GetField() || manager->record_->HasNewContent().Or(false);
    });
    return forms;
}

void tsDocMgr::NoteCopyIn(const std::vector<uint32_t>& forms) const {
    if (forms.empty()) return;
    const std::optional<std::vector<uint8_t>> stored = gEngine->GetFieldData(FieldOfRecord());
    for (const uint32_t reference : forms) {
        tsPlugIn* other = tsPlugIn::Find(reference);
        if (other && stored) other->GetDocMgr().NoteCopy(*stored);
    }
}

// The host answers for one moment: what it would not tell when the sheet was loaded, it may tell now.
bool tsDocMgr::MayOverwrite(const tsTessera& sheet) {
    if (record_ && record_->HasNewContent().Or(false))
        return gEngine->Confirm(MessageText(tsMessage::kReplaceNewerSheet));
    if (content_ == Content::kNothing || content_ == Content::kSheet) return true;
    if (content_ == Content::kOlderSheet) return ConfirmConversion();
    const std::optional<std::vector<uint8_t>> held = gEngine->GetFieldData(FieldOfRecord());
    if (held && held->empty()) return true;
    return sheet.IsModified() && gEngine->Confirm(MessageText(tsMessage::kReplaceUnreadSheet));
}

// The host goes on to another record whatever the area answers, so this is the last moment for it.
void tsDocMgr::KeepInFile(tsTessera& sheet) {
    while (sheet.IsModified()) {
        tsDirtyDocumentDialog dialog(area_->GetObjectName(), false, tsMessage::kKeepSheetInFile);
        dialog.Run();
        if (dialog.GetAnswer() == tsSaveChoice::kDiscard) return;
        const bool is_saved = SaveWithDialog(sheet, tsSaveAs::kDocument);
        area_->ApplyTitle();
        if (is_saved || !dialog.IsAnswered()) return;
    }
}

void tsDocMgr::Report(TSLanguageErrorKind error) const {
    tsSharedState::Get().GetLastError() = {error, area_->GetAreaReference()};
    ReportLastError();
}
