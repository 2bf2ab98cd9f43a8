#include "views/dragging/drag_drop_properties.h"

#include <algorithm>

#include "values/arrays/string_array.h"
#include "views/dragging/drag_drop_dragger.h"

namespace oldpack {

VRect VDragDropProperties::GetDropRect(VExtent frame) const {
    return VRect::Signed(-insets_.left, -insets_.top, AddPixels(frame.width, insets_.width),
                         AddPixels(frame.height, insets_.height));
}

int32_t VDragDropProperties::FindKind(std::wstring_view name) const {
    const std::wstring_view wanted = name.substr(0, kLongestKindName);
    const auto found = std::ranges::find_if(
        kinds_, [&](const Kind& kind) { return VText(kind.name).CompareText(wanted) == 0; });
    return found == kinds_.end() ? 0 : static_cast<int32_t>(found - kinds_.begin()) + 1;
}

VDragDropProperties::Roles VDragDropProperties::RolesOf(std::wstring_view name) const {
    const int32_t index = FindKind(name);
    return index == 0 ? Roles() : kinds_[index - 1].roles;
}

void VDragDropProperties::AddKind(Roles roles, std::wstring_view name) {
    const int32_t index = FindKind(name);
    if (index == 0) return kinds_.push_back({std::wstring(name.substr(0, kLongestKindName)), roles});
    kinds_[index - 1].roles.drag |= roles.drag;
    kinds_[index - 1].roles.drop |= roles.drop;
}

void VDragDropProperties::AddKinds(Roles roles, const VArrayString& names) {
    for (int32_t index = 1; index <= names.GetCount(); ++index) AddKind(roles, names.GetText(index).View());
}

void VDragDropProperties::RemoveKind(Roles roles, std::wstring_view name) {
    const int32_t index = FindKind(name);
    if (index == 0) return;
    kinds_[index - 1].Lose(roles);
    RemoveUnusedKinds();
}

void VDragDropProperties::RemoveRoles(Roles roles) {
    for (Kind& kind : kinds_) kind.Lose(roles);
    RemoveUnusedKinds();
}

void VDragDropProperties::RemoveUnusedKinds() {
    std::erase_if(kinds_, [](const Kind& kind) { return !kind.HasAny({true, true}); });
}

void VDragDropProperties::ListKinds(Roles roles, VArrayString& names) const {
    names.Clear();
    for (const Kind& kind : kinds_) {
        if (kind.HasAny(roles)) names.AppendText(kind.name);
    }
}

int32_t VDragDropProperties::CountKinds(Roles roles) const {
    return static_cast<int32_t>(
        std::ranges::count_if(kinds_, [&](const Kind& kind) { return kind.HasAny(roles); }));
}

bool VDragDropProperties::CanAccept(VDragDropDragger& drag) const {
    const VDragDropProperties* source = drag.GetSourceProperties();
    if (!source || !HasAction(drag.GetActions())) return false;
    return std::ranges::any_of(
        kinds_, [&](const Kind& kind) { return kind.roles.drop && source->OffersKind(kind.name); });
}

}  // namespace oldpack
