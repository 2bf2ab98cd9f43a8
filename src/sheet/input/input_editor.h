#pragma once

#include "core/may_run_host.h"
#include "sheet/input/cell_text_edit.h"
#include "views/commands/command.h"

class tsTessera;

/// The entry bar's editor. Its pop-up menu inserts functions, cell names and fields.
class tsInputEditor final : public tsFrameTextEdit {
public:
    /// The menu's commands.
    static constexpr CommandID kInsertFunction = 1000;  ///< With the function's number.
    static constexpr CommandID kInsertCellName = 1001;  ///< With the name's number.
    static constexpr CommandID kInsertField = 1002;     ///< With table * 65536 + field.

    /// Makes an editor that is the sheet's entry editor.
    tsInputEditor(VView* control, tsTessera& sheet);
    /// Makes this the sheet's entry editor again, after another one.
    void AttachSheet();

    bool ContextMouseDown(VClic& click) override;
    [[nodiscard]] MAY_RUN_HOST CursorID GetCursorAt(const VPoint& point) override;
    /// Takes the focus, unless the current cell cannot be edited.
    MAY_RUN_HOST bool RequestFocus() override;
    MAY_RUN_HOST void GainFocus() override;
    MAY_RUN_HOST void LoseFocus(VFrame* next) override;
    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

private:
    MAY_RUN_HOST void StoreBefore(VFrame* next);
    void TextChanged() override;
    void InsertFunction(int32_t number);
    void InsertCellName(int32_t number);
    void InsertFieldReference(int32_t table_and_field);

    mutable VCommand commands_[3] = {VCommand(kInsertFunction), VCommand(kInsertCellName),
                                     VCommand(kInsertField)};
};
