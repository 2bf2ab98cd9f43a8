#pragma once

#include <optional>

#include "core/framework.h"
#include "dialogs/documents/save_choice.h"
#include "forms/dialog/dial_orbis.h"
#include "host/plugin_strings.h"

/// Asks what to do with a modified document that is about to be closed.
class tsDirtyDocumentDialog : public VDialOrbis {
public:
    /// In the question, "$" stands for the document's name.
    tsDirtyDocumentDialog(const VStringView& document_name, bool cancel_allowed,
                          tsMessage question = tsMessage::kSaveChanges);

    /// The user's choice, whatever `Run` answered: to save, unless they chose another button.
    [[nodiscard]] tsSaveChoice GetAnswer() const { return answer_.value_or(tsSaveChoice::kSave); }
    /// False when the question could not be shown.
    [[nodiscard]] bool IsAnswered() const { return answer_.has_value(); }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    std::wstring document_name_;
    bool cancel_allowed_;
    tsMessage question_;
    std::optional<tsSaveChoice> answer_;
};
