#pragma once

#include <memory>

#include <unordered_map>
#include <vector>

#include "views/commands/command.h"

namespace oldpack {

class VResourceFile_base;

/// The commands of an 'XCOM' resource in its order, each group followed by its members. Empty
/// when the resource is missing.
[[nodiscard]] std::vector<std::unique_ptr<VCommand>> LoadCommandList(VResourceFile_base& file, int16_t id);

/// Owns the commands of an area or a dialog and finds them by number.
class VCommandMgr : public VObject {
public:
    VCommandMgr() = default;
    VCommandMgr(VResourceFile_base& file, int16_t list_id) { LoadCommands(file, list_id); }

    /// Replaces all commands with those of an 'XCOM' resource.
    void LoadCommands(VResourceFile_base& file, int16_t list_id);

    [[nodiscard]] VCommand* GetCommand(CommandID id) const;
    [[nodiscard]] bool IsCommandEnabled(CommandID id) const;
    /// Null when the number is below 1 or taken.
    VCommand* AddCommand(CommandID id, const VStringView& title = L"");
    void DeleteCommand(CommandID id) { commands_.erase(id); }
    void DeleteAll() { commands_.clear(); }

    /// Titles undo and redo, and enables the edit commands in `flags`. Without a redraw it does
    /// the latter only if one differs; the answer tells whether it did.
    bool UpdateEditCommands(EditFlags flags, const VStringView& undo_title, const VStringView& redo_title,
                            RedrawMode mode);

private:
    std::unordered_map<CommandID, std::unique_ptr<VCommand>> commands_;
};

}  // namespace oldpack
