/*
 * Turns the Windows ANSI code page into a script number, an index into kScriptGroups, and tells
 * from a script's code page whether it is single-byte. A system code page missing from the table
 * counts as Western.
 */
#include "abi/mac_layer/scripts.h"

#include <algorithm>

#include "abi/script_groups.h"
#include "abi/win32.h"

// A script's number is that of its script group.

namespace mac {

int16_t GetSystemScript() {
    const auto script = std::ranges::find(kScriptGroups, ::GetACP(), &ScriptInfo::windows_code_page);
    return static_cast<int16_t>(script == kScriptGroups.end() ? kWesternScriptGroup
                                                              : script - kScriptGroups.begin());
}

int32_t GetScriptFlags(int16_t script) {
    CPINFO info = {};
    if (script >= 0 && script < kScriptGroupCount)
        ::GetCPInfo(kScriptGroups[script].windows_code_page, &info);
    // An unknown script leaves MaxCharSize at 0 and so counts as single-byte.
    return info.MaxCharSize > 1 ? 0 : kScriptIsSingleByte;
}

}  // namespace mac
