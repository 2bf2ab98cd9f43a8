#pragma once

// The texts that go into the system's file dialogs, and what is made of those that come out.

#include <string>
#include <string_view>
#include <vector>

#include "abi/four_cc.h"

namespace oldpack {

class VFileDialogFilter;

/// The Windows filter string: each entry's display text and pattern, a zero after each, and one more at
/// the end. Empty for a filter without entries. The save dialog shows each entry's first kind alone.
std::wstring BuildOpenTypeList(const VFileDialogFilter& filter);
std::wstring BuildSaveTypeList(const VFileDialogFilter& filter);

/// As much of the title as fits into the dialog behind any usual folder, with "-" for what no file name may
/// hold. Windows shows no dialog that begins with such a name, and may fail over a longer one.
std::wstring FileNameFromTitle(std::wstring_view title);

/// The name, or "*", with the extension of the kind, or ".*".
std::wstring ProposeSaveName(std::wstring_view name, OSType kind);

/// What the name field shows after the user has picked the entry of that kind.
std::wstring ChangeNameExtension(std::wstring_view name, OSType kind);

/// The path that the user gave, ending in the kind's extension as the file-kind table spells it.
std::wstring CompleteSavePath(std::wstring_view path, OSType kind);

/// The full paths in the open dialog's buffer, which holds one path, or a folder and several names with
/// a zero after each.
std::vector<std::wstring> SplitOpenSelection(std::wstring_view buffer, size_t name_offset);

/// The kind that the file-kind table has for the name's extension; one is added, for good, if it has none.
/// 0 for a name whose extension is missing or longer than four characters.
OSType GetKindFromFileName(std::wstring_view name);

}  // namespace oldpack
