/*
 * Builds commands from list resources and keeps them by number. `LoadCommandList` reads one list
 * and, for each group in it, a second list with the members, then links both sides. The result is
 * flat, with groups and members next to each other, and `LoadCommands` moves it into `commands_`.
 * `UpdateEditCommands` later sets the titles and enabled flags of the edit commands found there.
 */
#include "views/commands/command_mgr.h"

#include <cstdlib>

#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

constexpr OSType kCommandListType = FourCC("XCOM");
constexpr size_t kRecordSize = sizeof(int32_t) + VResourceReader::kTextFieldSize;

struct CommandRecord {
    CommandID id;
    bool is_group;
    std::wstring title;
};

/// A negative number marks a group, and 0 an empty record.
std::vector<CommandRecord> ReadRecords(VResourceReader&& resource) {
    std::vector<CommandRecord> records;
    for (int32_t left = resource.RecordCount(kRecordSize); left > 0; --left) {
        // Number and title are both read before a record is skipped, so that the reader stands at
        // the next one.
        const int32_t number = resource.I32();
        std::wstring title = resource.Text();
        // `INT32_MIN` has no positive counterpart, so `std::abs` could not turn it into an ID. A
        // number of -120 gives group 120.
        if (number == 0 || number == INT32_MIN) continue;
        records.push_back({std::abs(number), number < 0, std::move(title)});
    }
    return records;
}

}  // namespace

std::vector<std::unique_ptr<VCommand>> LoadCommandList(VResourceFile_base& file, int16_t id) {
    std::vector<std::unique_ptr<VCommand>> commands;
    const auto add = [&commands](const CommandRecord& record, bool is_group) -> VCommand& {
        // The reference is to the command on the heap, so it stays valid while the vector grows.
        return *commands.emplace_back(std::make_unique<VCommand>(record.id, record.title, is_group));
    };
    for (const CommandRecord& record : ReadRecords({file, kCommandListType, id})) {
        VCommand& command = add(record, record.is_group);
        if (!record.is_group) continue;
        // A group's title also names the resource that lists its members. Groups do not nest: a
        // negative number there gives a plain member.
        for (const CommandRecord& member_record : ReadRecords({file, kCommandListType, record.title})) {
            VCommand& member = add(member_record, false);
            member.SetGroup(&command);
            command.AddMember(member);
        }
    }
    return commands;
}

void VCommandMgr::LoadCommands(VResourceFile_base& file, int16_t list_id) {
    DeleteAll();
    for (std::unique_ptr<VCommand>& command : LoadCommandList(file, list_id)) {
        const CommandID id = command->GetID();
        // If a number occurs twice, the later command replaces the earlier one.
        commands_[id] = std::move(command);
    }
}

VCommand* VCommandMgr::GetCommand(CommandID id) const {
    const auto found = commands_.find(id);
    return found == commands_.end() ? nullptr : found->second.get();
}

bool VCommandMgr::IsCommandEnabled(CommandID id) const {
    const VCommand* command = GetCommand(id);
    return command && command->IsEnabled();
}

VCommand* VCommandMgr::AddCommand(CommandID id, const VStringView& title) {
    // A number below 1 or already taken gives null, and the existing command stays untouched.
    if (id < 1 || commands_.contains(id)) return nullptr;
    return (commands_[id] = std::make_unique<VCommand>(id, title)).get();
}

bool VCommandMgr::UpdateEditCommands(EditFlags flags, const VStringView& undo_title,
                                     const VStringView& redo_title, RedrawMode mode) {
    EditFlags current = 0;
    for (CommandID id = command_id::kUndo; id <= command_id::kSelectAll; ++id) {
        if (IsCommandEnabled(id)) current |= edit_flag::Of(id);
    }
    if (VCommand* undo = GetCommand(command_id::kUndo)) undo->SetTitle(undo_title);
    if (VCommand* redo = GetCommand(command_id::kRedo)) redo->SetTitle(redo_title);
    // The titles are already set by now. Only with `kNone` do equal flags end the work here; any
    // other mode returns true even if nothing changed.
    if (mode == RedrawMode::kNone && current == flags) return false;

    for (CommandID id = command_id::kUndo; id <= command_id::kSelectAll; ++id) {
        // Bit 0 stands for command 1, so flags of 9 enable undo (1) and copy (4) and disable the
        // rest.
        if (VCommand* command = GetCommand(id)) command->SetEnabled((flags & edit_flag::Of(id)) != 0, mode);
    }
    return true;
}

}  // namespace oldpack
