/*
 * Takes a sheet's print session through one job: the dialog, the output file, the range of pages,
 * then the pages themselves. `painter_` tells whether the job runs: the first `BeginPage` starts
 * it, later ones go on to the next page, and `Finish` ends it. `RunPrintDialog` and
 * `SettleOutputFile` note the former output in `former_output_`, from which the destructor
 * restores the session. A refusal is passed to `ReportDialogOutcome` before the sheet raises the
 * error.
 */
#include "sheet/printing/sheet_job.h"

#include <algorithm>

#include "files/dialogs/dialog_texts.h"
#include "files/dialogs/file_dialogs.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/package/package.h"
#include "sheet/gate/user_messages.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

namespace {

constexpr int16_t kOutputFileTypeList = 12262;

}  // namespace

tsSheetJob::tsSheetJob(tsTessera& sheet, std::shared_ptr<VPrintSession> session)
    : sheet_(sheet), document_(sheet), session_(std::move(session)), access_(*session_) {
    if (session_->HasPrinter()) return;
    ReportDialogOutcome(sheet_, false);
    sheet_.RaiseError(kErrorCommandFailed);
}

tsSheetJob::~tsSheetJob() {
    // A painter that is still set means that `Finish` was not reached. The job is ended before the
    // output below is changed under it.
    if (painter_) session_->EndJob(true);
    if (!former_output_) return;
    // A new session has no output yet, and takes none back: its next job would replace this one's file.
    const auto& [kind, path] = *former_output_;
    session_->SetOutput(kind == PrintOutput::kNone ? PrintOutput::kPrinter : kind, path);
}

bool tsSheetJob::RunPrintDialog() {
    // Copied before the dialog, which may change both in the session.
    std::pair former(session_->GetOutputKind(), session_->GetOutputPath());
    const bool accepted = session_->DoPrintDialog(sheet_.GetArea() ? sheet_.GetNativeWindow() : nullptr);
    if (session_->GetOutputKind() != former.first) former_output_ = std::move(former);
    ReportDialogOutcome(sheet_, accepted);
    return accepted;
}

bool tsSheetJob::SettleOutputFile() {
    if (session_->GetOutputKind() != PrintOutput::kFile || !session_->GetOutputPath().empty()) return true;
    const VString* title = sheet_.GetArea() ? sheet_.GetArea()->GetTitle() : nullptr;
    VPutFileDialogFilter filter(*gEngine->GetResFile(), kOutputFileTypeList);
    const std::unique_ptr<VFile> file =
        ShowSaveFileDialog(title ? FileNameFromTitle(title->ToWide()) : L"", filter);
    ReportDialogOutcome(sheet_, file != nullptr);
    if (!file) return false;
    // An output that `RunPrintDialog` has noted is older and stays. Otherwise the session printed
    // to a file without a path, and gets that back, so that its next job asks again.
    if (!former_output_) former_output_.emplace(PrintOutput::kFile, L"");
    session_->SetOutput(PrintOutput::kFile, file->GetSystemPath());
    return true;
}

void tsSheetJob::TakePageRange() {
    last_page_ = session_->GetLastPage();
    // A first page of 5 with a last page of 3 becomes 3, in the session too. A first page of 0
    // stays 0 in the session, but counts as 1 here.
    first_page_ = std::min<uint32_t>(session_->GetFirstPage(), last_page_);
    session_->SetFirstPage(static_cast<int32_t>(first_page_));
    first_page_ = std::max(first_page_, 1u);
}

void tsSheetJob::RequirePage(uint32_t page_count) const {
    if (page_count == 0 || first_page_ <= page_count) return;
    ReportDialogOutcome(sheet_, false);
    sheet_.RaiseError(kErrorNothingToPrint);
}

void tsSheetJob::RequireDocument() const {
    if (!document_.IsStillInSheet()) sheet_.RaiseError(kErrorCommandFailed);
}

VPainter& tsSheetJob::BeginPage(std::wstring_view job_name) {
    // Checked for every page, since the document may be replaced between two of them.
    RequireDocument();
    if (painter_) {
        Require(session_->NextPage());
    } else {
        painter_ = session_->StartJob(job_name.empty() ? std::wstring_view(gPackage->GetName()) : job_name);
        Require(painter_ != nullptr);
    }
    return *painter_;
}

void tsSheetJob::Finish() {
    // The painter is cleared before the job is ended, so that the destructor does not end it again
    // if `Require` raises an error. A second call does nothing.
    if (std::exchange(painter_, nullptr)) Require(session_->EndJob(false));
}

void tsSheetJob::Require(bool succeeded) const {
    if (succeeded) return;
    ReportDialogOutcome(sheet_, false);
    sheet_.RaiseError(session_->GetOutputKind() == PrintOutput::kFile ? kErrorFileAccess
                                                                      : kErrorCommandFailed);
}
