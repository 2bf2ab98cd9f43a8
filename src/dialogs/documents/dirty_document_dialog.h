#pragma once

#include "core/framework.h"
#include "dialogs/documents/save_choice.h"
#include "forms/dialog/dial_orbis.h"

/// Asks what to do with a modified document that is about to be closed.
class tsDirtyDocumentDialog : public VDialOrbis {
public:
    tsDirtyDocumentDialog(const VStringView& document_name, bool cancel_allowed);

    /// Counts whatever `Run` answered. To save, unless the user chose another button.
    [[nodiscard]] tsSaveChoice GetAnswer() const { return answer_; }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    std::wstring document_name_;
    bool cancel_allowed_;
    tsSaveChoice answer_ = tsSaveChoice::kSave;
};
