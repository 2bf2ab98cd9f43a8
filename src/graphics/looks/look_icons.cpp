/*
 * Finds icons by names put together from a family or direction and an ending, and keeps them in a
 * map, so that a look asks for each name once.
 */
#include "graphics/looks/look_icons.h"

#include "files/resources/resource_file.h"

namespace oldpack {
namespace {

const wchar_t* MarkEnding(LookState state) {
    switch (state) {
        case LookState::kOn: return L"Checked";
        case LookState::kMixed: return L"Mixed";
        case LookState::kPressed: return L"PushedNormal";
        case LookState::kPressedOn: return L"PushedChecked";
        case LookState::kPressedMixed: return L"PushedMixed";
        case LookState::kDisabled: return L"DisabledNormal";
        case LookState::kDisabledOn: return L"DisabledChecked";
        case LookState::kDisabledMixed: return L"DisabledMixed";
        // The hot states share the plain icon.
        default: return L"Normal";
    }
}

}  // namespace

VIcon& LookIcons::Named(const std::wstring& name) {
    // The icon is built only when the name is new. Map entries don't move, so references handed
    // out earlier stay valid as others are added.
    return icons_.try_emplace(name, gResourceChainFile, name).first->second;
}

VIcon& LookIcons::Arrow(LookPart part, const std::wstring& ending) {
    switch (part) {
        case LookPart::kArrowLeft: return Named(L"ArrowLeft" + ending);
        case LookPart::kArrowRight: return Named(L"ArrowRight" + ending);
        case LookPart::kArrowUp: return Named(L"ArrowTop" + ending);
        // Serves both `kArrowDown` and `kDropDownButton`.
        default: return Named(L"ArrowBottom" + ending);
    }
}

VIcon& LookIcons::Mark(std::wstring_view family, LookState state) {
    // "CopCheck" with `kPressedOn` gives "CopCheckPushedChecked".
    return Named(std::wstring(family) + MarkEnding(state));
}

}  // namespace oldpack
