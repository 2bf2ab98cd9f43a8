#include "area/file_menu.h"

#include "area/sheet_area.h"
#include "dialogs/documents/dirty_document_dialog.h"
#include "documents/document_file.h"
#include "documents/report/report_import.h"
#include "documents/templates/area_template.h"
#include "files/dialogs/dialog_texts.h"
#include "files/dialogs/file_dialogs.h"
#include "files/resources/mac_res_file.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "host/engine/engine_report.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "sheet/area_command.h"
#include "sheet/content/open_document.h"
#include "sheet/content/replacing_document.h"
#include "sheet/content/sheet_document.h"
#include "sheet/controls/cell_list.h"
#include "sheet/events/language_errors.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "sheet/view/display_options.h"

namespace {

constexpr int16_t kSaveTypeList = 12258;
constexpr int16_t kExportTypeList = 12260;
constexpr int16_t kHostTemplateTexts = 12256;

struct ViewCommand {
    tsDisplayOption option;
    CommandID command;
};

constexpr ViewCommand kViewCommands[] = {
    {tsDisplayOption::kMenuBarShown, area_command::kShowMenuBar},
    {tsDisplayOption::kToolBarShown, area_command::kShowStandardBar},
    {tsDisplayOption::kFormatBarShown, area_command::kShowFormatBar},
    {tsDisplayOption::kFontBarShown, area_command::kShowFontBar},
    {tsDisplayOption::kBorderBarShown, area_command::kShowBorderBar},
    {tsDisplayOption::kEntryBarShown, area_command::kShowEntryBar},
    {tsDisplayOption::kColumnHeadersShown, area_command::kShowColumnHeaders},
    {tsDisplayOption::kRowHeadersShown, area_command::kShowRowHeaders},
    {tsDisplayOption::kHorizontalScrollBars, area_command::kShowHorizontalScrollBars},
    {tsDisplayOption::kVerticalScrollBars, area_command::kShowVerticalScrollBars},
    {tsDisplayOption::kZoom, area_command::kZoom},
};

void SetAreaTitle(const tsTessera& sheet, std::wstring_view title) {
    if (tsSheetOwner* area = sheet.GetArea()) area->SetTitle(title);
}

/// A document that is opened has a view of its own, but a new one does not. So a person keeps what a program
/// forbids them to change.
MAY_RUN_HOST void StartNewDocument(tsTessera& sheet) {
    std::vector<std::pair<tsDisplayOption, int32_t>> kept;
    for (const auto& [option, command] : kViewCommands) {
        if (sheet.Turn().DoLocksHold() && !sheet.IsAreaCommandAllowed(command))
            kept.emplace_back(option, GetDisplayOption(sheet, option));
    }
    const StReplacingDocument replacing = sheet.ClearDocument();
    sheet.ResetToNewDocument();
    const bool was_modified = sheet.IsModified();
    for (const auto& [option, value] : kept) {
        if (GetDisplayOption(sheet, option) != value) SetDisplayOption(sheet, option, value);
    }
    sheet.SetModified(was_modified);
    if (tsSheetOwner* area = sheet.GetArea()) {
        area->ApplyTitle();
        area->RequestCommandUpdate();
    }
}

std::wstring ProposedFileName(const tsTessera& sheet) {
    if (const VFile* own_file = sheet.Document().file.get()) return own_file->GetName();
    const VString* title = sheet.GetArea() ? sheet.GetArea()->GetTitle() : nullptr;
    return title ? FileNameFromTitle(title->ToWide()) : std::wstring();
}

/// A person is told. A program's command fails, and the host's status variable says so.
MAY_RUN_HOST void TellOfFailure(tsTessera& sheet, TSLanguageErrorKind error, std::wstring_view text) {
    if (sheet.Turn().IsPersonTold()) return gEngine->Alert(text);
    gEngine->SetStatusVariable(false);
    sheet.RaiseError(error);
}

MAY_RUN_HOST bool WriteOrAlert(tsTessera& sheet, VFile& file, OSType kind) {
    TSLanguageErrorKind error = kErrorNone;
    try {
        WriteDocumentFile(sheet, file, kind, tsExportScope::kExportRanges);
    } catch (const std::exception& failure) {
        error = ErrorOf(failure);
    }
    const bool is_written = error == kErrorNone || error == kErrorLettersLost;
    if (error != kErrorNone)
        TellOfFailure(sheet, error,
                      is_written ? LanguageErrorText(error) : MessageText(tsMessage::kCannotOpenFile));
    return is_written;
}

/// A program that has saved only the record calls its sheet unmodified, too.
bool IsWholeInFile(const tsTessera& sheet) {
    return sheet.Document().file && !sheet.Document().is_ahead_of_file && !sheet.IsModified();
}

/// False if a person has got the entry back, and has to type it anew.
[[nodiscard]] MAY_RUN_HOST bool EndEntry(tsTessera& sheet) {
    StoreCellList(sheet);
    if (!sheet.Turn().IsPersonTold()) {
        sheet.StoreEntry();
        return true;
    }
    StPlace nowhere(sheet, kNoCell);
    return sheet.Editor().FinishEntryBefore(nowhere);
}

/// False when the person wants to keep the document, or it could not be saved. Where that cannot stop what
/// comes next, the question comes again: only a person gives a document up.
MAY_RUN_HOST bool SaveIfAnswered(tsTessera& sheet, bool allow_cancel,
                                 tsMessage question = tsMessage::kSaveChanges) {
    for (;;) {
        const VString* title = sheet.GetArea() ? sheet.GetArea()->GetTitle() : nullptr;
        tsDirtyDocumentDialog dialog(title ? title->ToWide() : std::wstring(), allow_cancel, question);
        gEngine->SetStatusVariable(dialog.Run());
        const tsSaveChoice choice = dialog.GetAnswer();
        if (choice == tsSaveChoice::kDiscard) return true;
        const bool is_forbidden = !sheet.IsAreaCommandAllowed(area_command::kSave);
        if (choice == tsSaveChoice::kSave && is_forbidden) VSystem::Beep();
        if (choice == tsSaveChoice::kSave && !is_forbidden && DoSave(sheet)) return true;
        if (allow_cancel || !dialog.IsAnswered()) return false;
    }
}

/// For a document that another is to replace. One that lies in a record has no other copy, unless it has been
/// saved in a file, and the next change of record stores the new one over it. So a person is asked about any
/// that has a content, whether it has been changed or not.
MAY_RUN_HOST bool SaveBeforeReplacing(tsTessera& sheet) {
    tsSheetOwner* area = sheet.GetArea();
    const bool is_asked = sheet.Turn().IsPersonTold() && sheet.Settings().ask_to_save;
    if (!area || !area->GetDocMgr().IsBound() || !is_asked) return SaveIfWanted(sheet);
    if (IsWholeInFile(sheet)) return true;
    // No cell holds page headers and the document's information, but somebody has typed them.
    if (!sheet.GetContentExtent() && !sheet.IsModified()) return true;
    return SaveIfAnswered(sheet, /*allow_cancel=*/true, tsMessage::kReplaceRecordsSheet);
}

/// A method that hears of the last entry may open another document, which nobody has given up.
MAY_RUN_HOST bool MayReplaceDocument(tsTessera& sheet) {
    const tsOpenDocument document(sheet);
    return EndEntry(sheet) && SaveBeforeReplacing(sheet) && document.IsStillInSheet();
}

}  // namespace

bool DoNew(tsTessera& sheet) {
    if (!MayReplaceDocument(sheet)) return false;
    StartNewDocument(sheet);
    return true;
}

void DoOpen(tsTessera& sheet) {
    auto [file, kind] = VSystem::GetFile(*gEngine->GetResFile(), kOpenTypeList);
    if (!sheet.Turn().IsPersonTold()) ReportChosenFile(file.get());
    if (!file || !MayReplaceDocument(sheet)) return;

    const std::wstring name = file->GetName();
    const StReplacingDocument replacing(sheet);
    try {
        if (!OpenDocumentFile(sheet, std::move(file), kind, tsOpenAs::kDocument)) return;
        SetAreaTitle(sheet, name);
    } catch (const std::exception& failure) {
        const TSLanguageErrorKind error = ErrorOf(failure);
        TellOfFailure(sheet, error,
                      MessageText(error == kErrorFileAccess ? tsMessage::kCannotOpenFile
                                                            : tsMessage::kCannotReadDocument));
    }
}

bool DoSave(tsTessera& sheet) {
    std::unique_ptr<VFile>& file = sheet.Document().file;
    if (!file) return SaveWithDialog(sheet, tsSaveAs::kDocument);
    const tsOpenDocument document(sheet);
    sheet.StoreEntry();
    const bool may_replace =
        !HasNewerFile(sheet) || gEngine->Confirm(MessageText(tsMessage::kReplaceNewerSheet));
    if (!may_replace || !document.IsStillInSheet()) return false;
    if (!WriteOrAlert(sheet, *file, document_kind::kDocument)) return false;
    if (!sheet.Turn().IsPersonTold()) gEngine->SetStatusVariable(true);
    AdoptDocumentFile(sheet, std::move(file));
    return true;
}

bool SaveWithDialog(tsTessera& sheet, tsSaveAs save_as) {
    VPutFileDialogFilter filter(*gEngine->GetResFile(),
                                save_as == tsSaveAs::kExport ? kExportTypeList : kSaveTypeList);
    filter.SelectFilterForKind(save_as == tsSaveAs::kExport     ? document_kind::kHtml
                               : save_as == tsSaveAs::kTemplate ? document_kind::kTemplate
                                                                : document_kind::kDocument);
    const tsOpenDocument document(sheet);
    std::unique_ptr<VFile> file = ShowSaveFileDialog(ProposedFileName(sheet), filter);
    if (file && !document.IsStillInSheet()) {
        file.reset();
        TellOfFailure(sheet, kErrorFileAccess, MessageText(tsMessage::kCannotOpenFile));
    }
    const OSType kind = filter.GetChosenMainKind();
    if (!sheet.Turn().IsPersonTold()) ReportChosenFile(nullptr);
    const bool saved = file && WriteOrAlert(sheet, *file, kind);
    if (saved && !sheet.Turn().IsPersonTold()) ReportChosenFile(file.get());

    if (saved && (kind == document_kind::kDocument || kind == document_kind::kTemplate)) {
        SetAreaTitle(sheet, file->GetName());
        AdoptDocumentFile(sheet, std::move(file));
    }
    return saved;
}

void SaveAsTemplate(tsTessera& sheet, std::wstring_view name) {
    const std::wstring question = SavesTemplatesInHost() ? PlugInString(kHostTemplateTexts, 1)
                                                         : MessageText(tsMessage::kReplaceTemplate);
    const tsOpenDocument document(sheet);
    if (HasSavedTemplate(name) && !gEngine->Confirm(question)) return;
    if (!document.IsStillInSheet() || !SaveTemplate(sheet, name))
        TellOfFailure(sheet, kErrorFileAccess, MessageText(tsMessage::kCannotSaveTemplate));
}

void DoImportReport(tsTessera& sheet) {
    if (!HasPlaceForCells(sheet)) return VSystem::Beep();
    std::shared_ptr<VEngineReport>& report = sheet.Document().report;
    if (!report) report = std::make_shared<VEngineReport>();
    const std::optional<int16_t> table =
        sheet.GetArea()->AskTable(report->GetTable() != 0 ? report->GetTable() : gEngine->GetDefaultTable());
    if (!table) return;
    report->SetTable(*table);
    const tsOpenDocument document(sheet);
    if (report->Design() && document.IsStillOpen()) ImportReportData(sheet, *report);
}

bool SaveIfWanted(tsTessera& sheet, bool allow_cancel) {
    // What is being typed is a change like any other, and may be one of the host's data.
    if (!EndEntry(sheet) && allow_cancel) return false;
    return !sheet.IsModified() || !sheet.Settings().ask_to_save || SaveIfAnswered(sheet, allow_cancel);
}

void ReportChosenFile(const VFile* file) {
    gEngine->SetStatusTextVariable(file ? file->GetFullPath() : L"");
    gEngine->SetStatusVariable(file != nullptr);
}
