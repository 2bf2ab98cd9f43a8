// A frame's short ways to the commands of its owner.

#include "views/commands/command.h"
#include "views/frames/frame.h"
#include "views/toolkit_resources.h"

namespace oldpack {

std::wstring VFrame::GetUndoText() {
    return GetEditText(EditText::kUndo);
}

std::wstring VFrame::GetRedoText() {
    return GetEditText(EditText::kRedo);
}

// An id that no command answers to is ignored without a report, so a caller can set the state of a
// command this frame may lack.
void VFrame::SetCommandEnabled(CommandID id, bool enabled, RedrawMode mode) {
    if (VCommand* command = FindCommand(id)) command->SetEnabled(enabled, mode);
}

// An unknown id reads as disabled, the same answer as for a command that exists but is switched
// off.
bool VFrame::IsCommandEnabled(CommandID id) const {
    const VCommand* command = FindCommand(id);
    return command && command->IsEnabled();
}

void VFrame::SetCommandTitle(CommandID id, const VStringView& title) {
    if (VCommand* command = FindCommand(id)) command->SetTitle(title);
}

// An empty string can mean either that the command is missing or that its title is empty.
std::wstring VFrame::GetCommandTitle(CommandID id) const {
    const VCommand* command = FindCommand(id);
    return command ? command->GetTitle() : std::wstring();
}

void VFrame::SetCommandValueLong(CommandID id, int32_t value, RedrawMode mode) {
    if (VCommand* command = FindCommand(id)) command->SetValueLong(nullptr, value, mode);
}

// A missing command yields 0, which a caller cannot tell from a stored value of 0.
int32_t VFrame::GetCommandValueLong(CommandID id) const {
    const VCommand* command = FindCommand(id);
    return command ? command->GetValueLong() : 0;
}

void VFrame::SetCommandValueString(CommandID id, const VStringView& value, RedrawMode mode) {
    if (VCommand* command = FindCommand(id)) command->SetValueString(nullptr, value, mode);
}

// As with the title, a missing command gives an empty text, so the result can be shown without a
// check.
std::wstring VFrame::GetCommandValueText(CommandID id) const {
    const VCommand* command = FindCommand(id);
    return command ? command->GetValueText() : std::wstring();
}

}  // namespace oldpack
