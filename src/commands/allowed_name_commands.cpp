// The lists of what a restricted sheet may use.

#include <algorithm>
#include <span>

#include "commands/area_locker.h"
#include "commands/array_arguments.h"
#include "commands/command_groups.h"
#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "sheet/controls/cell_control.h"

namespace {

using Numbers = std::vector<int16_t>;

// The list is taken by value, so it is sorted in place without touching the caller's and then
// moved out.
Numbers Sorted(Numbers numbers) {
    std::ranges::sort(numbers);
    return numbers;
}

// The member pointer chooses between methods and commands, so both lists share this loop. The
// result has one number for each name, in the order of the names.
Numbers NumbersOfNames(const HostValue& names, int16_t (VEngine::*find)(const VStringView&)) {
    Numbers numbers;
    for (const VText& name : ReadTexts(names)) numbers.push_back((gEngine->*find)(name));
    return numbers;
}

/// As many as the array has room for.
void StoreNames(std::span<const int16_t> numbers, std::wstring (VEngine::*name_of)(int16_t),
                HostValue& array) {
    // With five numbers and an array of three elements, the smaller count is three: the first
    // three names are stored and the last two are left out. If the array is the longer one, all
    // five are stored.
    const auto room = static_cast<size_t>(VEngine::GetArraySize(array));
    std::vector<VText> names;
    for (const int16_t number : numbers.first(std::min(numbers.size(), room)))
        names.emplace_back((gEngine->*name_of)(number));
    StoreTexts(names, array);
}

void SetAllowedVariables(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    std::vector<VText> names = ReadTexts(CheckTextArray(*sheet, call.Array(2)));
    // Names that compare as equal keep the order they were given in. The comparison leaves
    // wildcards out because a sort needs a consistent order, and a pattern that equals several
    // different names would break it.
    std::ranges::stable_sort(names,
                             [](const VText& a, const VText& b) { return a.CompareTextNoWildcard(b) < 0; });
    // From here on the sheet has a list, even if the array was empty. An empty list is not the
    // same as none, which is what the getters test for.
    sheet->AllowedNames().variables = std::move(names);
    // A linked array that was refused until now may have more elements than the sheet has rows for.
    FollowAllowedNames(*sheet);
}

void GetAllowedVariables(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    HostValue& array = CheckTextArray(*sheet, call.Array(2));
    // If no list has been set, the array is left as it is. Its kind has been checked by then in
    // either case.
    if (const auto& names = sheet->AllowedNames().variables) StoreTexts(*names, array);
}

void SetAllowedMethods(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const HostValue& names = CheckTextArray(*sheet, call.Array(2));
    // The numbers are sorted, not the names, so the given order is lost. Names that resolve to 12,
    // 3 and 7 are kept as 3, 7, 12, and `GetAllowedMethods` returns them in that order.
    sheet->AllowedNames().methods = Sorted(NumbersOfNames(names, &VEngine::FindMethodByName));
    FollowAllowedNames(*sheet);
}

void GetAllowedMethods(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    HostValue& array = CheckTextArray(*sheet, call.Array(2));
    if (const auto& numbers = sheet->AllowedNames().methods)
        StoreNames(*numbers, &VEngine::GetMethodName, array);
}

void SetAllowedCommands(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const HostValue& array = call.Array(2);
    // Commands may be given as numbers or as names. Both forms end up as the same sorted list of
    // numbers, so the getter can answer in either form, whichever was used to set it.
    if (VEngine::IsNumericArrayKind(array)) {
        const std::vector<int32_t> numbers = ReadLongs(array);
        sheet->AllowedNames().commands = Sorted(Numbers(numbers.begin(), numbers.end()));
    } else {
        sheet.Require(VEngine::IsTextArrayKind(array), kErrorBadArrayKind);
        sheet->AllowedNames().commands = Sorted(NumbersOfNames(array, &VEngine::FindCommandByName));
    }
    FollowAllowedNames(*sheet);
}

void GetAllowedCommands(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const auto& numbers = sheet->AllowedNames().commands;
    // Without a list the command ends here, before it looks at the array.
    if (!numbers) return;
    HostValue& array = call.Array(2);
    if (VEngine::IsNumericArrayKind(array)) {
        return StoreLongs(std::vector<int32_t>(numbers->begin(), numbers->end()), array);
    }
    sheet.Require(VEngine::IsTextArrayKind(array), kErrorBadArrayKind);
    StoreNames(*numbers, &VEngine::GetCommandName, array);
}

}  // namespace

tsCommandGroup AllowedNameCommands() {
    // The table is static so that it outlives the call and the returned group may refer to it.
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetAllowedVariables", SetAllowedVariables}, {"GetAllowedVariables", GetAllowedVariables},
        {"SetAllowedMethods", SetAllowedMethods},     {"GetAllowedMethods", GetAllowedMethods},
        {"SetAllowedCommands", SetAllowedCommands},   {"GetAllowedCommands", GetAllowedCommands},
    };
    return kHandlers;
}
