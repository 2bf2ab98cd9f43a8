/*
 * Asks a question about a document and records the pressed button as the answer. Each choice ends
 * the dialog through `CancelDialog`, so the result lies in the stored answer and not in how the
 * run ended.
 */
#include "dialogs/documents/dirty_document_dialog.h"

tsDirtyDocumentDialog::tsDirtyDocumentDialog(const VStringView& document_name, bool cancel_allowed,
                                             tsMessage question)
    : VDialOrbis(nullptr, "TSDirtyDocument"),
      document_name_(document_name.View()),
      cancel_allowed_(cancel_allowed),
      question_(question) {}

bool tsDirtyDocumentDialog::PrepareDialog() {
    std::wstring question = MessageText(question_);
    // Only the first "$" is replaced, and a question without one is shown unchanged.
    if (const size_t mark = question.find(L'$'); mark != question.npos)
        question.replace(mark, 1, document_name_);
    SetObjectLongText("vPrompt", question);
    return true;
}

bool tsDirtyDocumentDialog::InitDialog() {
    // Button 1 is the one for `kCancel`, whose number is 1.
    if (!cancel_allowed_) SetObjectEnabled("b1", false);
    return true;
}

void tsDirtyDocumentDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name != "b@") return;
    // The buttons carry the numbers of the choices; any further one discards.
    const auto choice = static_cast<tsSaveChoice>(name.FamilyDigit());
    answer_ =
        choice == tsSaveChoice::kSave || choice == tsSaveChoice::kCancel ? choice : tsSaveChoice::kDiscard;
    CancelDialog();
}
