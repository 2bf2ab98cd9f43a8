/*
 * Collects the function items of the insert menu, submenus included, and holds them against the
 * usage text that the formula code gives for the same function number. A string list must also say
 * how far the caret goes back from the end of that text.
 */
#include "host/plugin_strings.h"
#include "model/formula/code/token_code.h"
#include "sheet/input/edit_text.h"
#include "sheet/input/input_editor.h"
#include "sheet/input/input_fixture.h"
#include "views/menus/text_menu.h"

namespace {

constexpr int16_t kInsertMenu = 12130;
constexpr int16_t kCaretOffsets = 12281;

// The walk ends at the first number that has no item. A function offered twice fails here, as
// emplace refuses a second entry for its number.
void CollectFunctions(const VMenu& menu, std::map<int32_t, std::wstring>& found) {
    for (MenuItemNumber number = 1; const VMenuItem* item = menu.GetItem(number); ++number) {
        if (item->PeekSubMenu()) CollectFunctions(*item->PeekSubMenu(), found);
        if (item->GetCommandID() == tsInputEditor::kInsertFunction && item->GetParameter() > 0) {
            EXPECT_TRUE(found.emplace(item->GetParameter(), item->GetText()).second) << item->GetText();
        }
    }
}

using InsertMenu = InputTest;

TEST_F(InsertMenu, OffersEveryFunctionAndPutsTheCaretAtItsArguments) {
    const VTextMenu menu(&Entry(), tsInputEditor::kInsertFunction, gResourceChainFile, kInsertMenu);
    std::map<int32_t, std::wstring> offered;
    CollectFunctions(menu, offered);
    // The count is checked before the loop, since offered[function] adds an empty text for a
    // missing number.
    EXPECT_EQ(std::ssize(offered), kFunctionCount);
    for (int16_t function = 1; function <= kFunctionCount; ++function) {
        const std::wstring usage = GetFunctionUsage(function);
        const size_t name_length = std::min(usage.find(L'('), usage.size());
        // The caret stays at the end when there is nothing to write between the parentheses.
        const size_t arguments = usage.size() - name_length > 2 ? usage.size() - name_length - 1 : 0;
        EXPECT_EQ(offered[function], usage.substr(0, name_length));
        // For AB(x) the name takes 2 of 5 characters, so the offset is 5 - 2 - 1 = 2, just behind
        // the opening parenthesis. AB() gives 0.
        EXPECT_EQ(PlugInString(kCaretOffsets, function), std::to_wstring(arguments)) << usage;
    }
}

}  // namespace
