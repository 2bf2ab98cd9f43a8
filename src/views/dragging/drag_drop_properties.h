#pragma once

#include <cstdint>
#include <vector>

#include "graphics/geometry/rect.h"
#include "values/strings/text.h"

namespace oldpack {

class VArrayString;
class VDragDropDragger;

/// The kinds of data that a frame offers as the source of a drag, and those that it takes in a drop.
class VDragDropProperties {
public:
    /// Names are cut to this length. Their case does not matter.
    static constexpr size_t kLongestKindName = 32;

    struct Roles {
        bool drag = false;
        bool drop = false;
    };

    /// How much the frame's rectangle is widened for drops.
    struct Insets {
        int32_t left = 0;
        int32_t top = 0;
        int32_t width = 0;
        int32_t height = 0;
    };

    /// Without any action the frame takes no drops.
    [[nodiscard]] uint32_t GetActions() const { return actions_; }
    void SetActions(uint32_t actions) { actions_ = actions; }
    void AddActions(uint32_t actions) { actions_ |= actions; }
    void RemoveActions(uint32_t actions) { actions_ &= ~actions; }
    void ClearActions() { actions_ = 0; }
    /// Whether the frame takes any of the actions.
    [[nodiscard]] bool HasAction(uint32_t actions) const { return (actions_ & actions) != 0; }

    [[nodiscard]] const Insets& GetInsets() const { return insets_; }
    void SetInsets(const Insets& insets) { insets_ = insets; }
    /// Where a frame of that size takes drops, in its own coordinates.
    [[nodiscard]] VRect GetDropRect(VExtent frame) const;

    /// The index of a kind, from 1; 0 when there is none of that name.
    [[nodiscard]] int32_t FindKind(std::wstring_view name) const;
    /// A known kind keeps the roles that it has.
    void AddKind(Roles roles, std::wstring_view name);
    void AddKinds(Roles roles, const VArrayString& names);
    /// Removing takes roles away from kinds. A kind that is left without any goes.
    void RemoveKind(Roles roles, std::wstring_view name);
    void RemoveDragOnlyKinds() { RemoveRoles({.drag = true}); }
    void RemoveDropOnlyKinds() { RemoveRoles({.drop = true}); }

    [[nodiscard]] bool OffersKind(std::wstring_view name) const { return RolesOf(name).drag; }
    [[nodiscard]] bool TakesKind(std::wstring_view name) const { return RolesOf(name).drop; }
    /// `ListKinds` and `CountKinds` are about the kinds with any of the roles.
    void ListKinds(Roles roles, VArrayString& names) const;
    [[nodiscard]] int32_t CountKinds(Roles roles) const;
    [[nodiscard]] bool IsEmpty() const { return kinds_.empty(); }

    /// Whether the drag allows one of the actions, and its source offers a kind that is taken here.
    [[nodiscard]] bool CanAccept(VDragDropDragger& drag) const;

private:
    struct Kind {
        std::wstring name;
        Roles roles;

        [[nodiscard]] bool HasAny(Roles wanted) const {
            return (wanted.drag && roles.drag) || (wanted.drop && roles.drop);
        }
        void Lose(Roles lost) { roles = {roles.drag && !lost.drag, roles.drop && !lost.drop}; }
    };

    [[nodiscard]] Roles RolesOf(std::wstring_view name) const;
    void RemoveRoles(Roles roles);
    void RemoveUnusedKinds();

    std::vector<Kind> kinds_;
    Insets insets_;
    uint32_t actions_ = 0;
};

}  // namespace oldpack
