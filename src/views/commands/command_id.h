#pragma once

#include <cstdint>

namespace oldpack {

/// A command's number, from 1. It is also the code with which the command is sent to `Notify`.
using CommandID = int32_t;

/// The commands that the toolkit itself knows.
namespace command_id {

inline constexpr CommandID kNone = 0;
inline constexpr CommandID kUndo = 1;
inline constexpr CommandID kRedo = 2;
inline constexpr CommandID kCut = 3;
inline constexpr CommandID kCopy = 4;
inline constexpr CommandID kPaste = 5;
inline constexpr CommandID kClear = 6;
inline constexpr CommandID kSelectAll = 7;
inline constexpr CommandID kToggleExpansion = 20;
inline constexpr CommandID kHideBar = 31;
inline constexpr CommandID kDockBar = 32;
inline constexpr CommandID kChooseBars = 33;

constexpr bool IsEditCommand(CommandID id) {
    return id >= kUndo && id <= kSelectAll;
}

}  // namespace command_id

/// A mask of the edit commands that apply.
using EditFlags = uint32_t;

namespace edit_flag {

constexpr EditFlags Of(CommandID edit_command) {
    return 1u << (edit_command - command_id::kUndo);
}

inline constexpr EditFlags kUndo = Of(command_id::kUndo);
inline constexpr EditFlags kRedo = Of(command_id::kRedo);
inline constexpr EditFlags kCut = Of(command_id::kCut);
inline constexpr EditFlags kCopy = Of(command_id::kCopy);
inline constexpr EditFlags kPaste = Of(command_id::kPaste);
inline constexpr EditFlags kClear = Of(command_id::kClear);
inline constexpr EditFlags kSelectAll = Of(command_id::kSelectAll);

}  // namespace edit_flag

}  // namespace oldpack
