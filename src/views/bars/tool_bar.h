#pragma once

#include <span>
#include <vector>

#include "views/bars/dock_side.h"
#include "views/frames/view.h"

namespace oldpack {

class VDockView;
class VResourceFile_rw;
class VResourceReader;
class VToolBarWindow;
struct VBarItemRecord;

/// A row or column of controls in a dock view. Its first sub-frame is its grip, the others are its items.
class VToolBar : public VView {
public:
    /// The kind of the item that must hear when its bar moves: the sheet's formula entry bar.
    static constexpr OSType kEntryBarKind = FourCC("TSIC");

    /// Builds the bar from an 'XBAR' resource and docks it in its parent, a dock view; without the resource
    /// it stays empty and undocked. The painter only measures.
    VToolBar(VView* parent, VPainter& painter, VResourceFile_base& file, int16_t id);

    /// Null for a copy in another kind of view.
    [[nodiscard]] VDockView* GetDockView() const;
    [[nodiscard]] virtual bool IsMenuToolBar() const { return false; }
    [[nodiscard]] virtual int16_t GetResourceID() const { return static_cast<int16_t>(GetID()); }
    [[nodiscard]] bool IsMovable() const { return movable_; }
    /// On the top or bottom side, the bar spans the dock view and shares its row with no other.
    [[nodiscard]] bool HasOwnRow() const { return own_row_; }
    /// A listed bar is offered in the tool bars dialog, has a context menu and can be hidden by closing its
    /// window. The user can neither show nor hide any other.
    [[nodiscard]] bool IsListed() const { return listed_; }
    void SetListed(bool listed) { listed_ = listed; }
    /// The controls of a flat bar are flat.
    void SetFlat(bool flat);

    [[nodiscard]] DockSide GetSide() const { return side_; }
    /// For a bar that floats, the side to which it returns.
    [[nodiscard]] DockSide GetDockedSide() const { return docked_side_; }
    virtual void SetSide(DockSide side);
    /// Writes the user's choice of visibility and the docked side and position into the bar's resource.
    virtual void SaveState(VResourceFile_rw& file);

    // Floating: tool_bar_floating.cpp

    /// Hides the bar, and shows a copy in a window at that point of the screen. False, with nothing changed,
    /// when the host has no process for the window. The dock view calls these two.
    bool MakeFloating(VPoint position);
    void EndFloating();
    /// Null while the bar is docked.
    [[nodiscard]] VToolBarWindow* GetFloatingWindow() const { return window_.Get(); }
    /// The host process in which the bar was made, and in which its commands run.
    [[nodiscard]] int32_t GetProcess() const { return process_; }
    /// `SetVisible` and `IsVisible` mean the bar's window while the bar floats.
    void SetVisible(bool shown) override;
    [[nodiscard]] bool IsVisible() const override;
    /// Takes a notice from the floating window.
    void Idle(bool after_user_event) override;
    void Shutdown() override;

    // Sizes and layout: tool_bar_layout.cpp

    [[nodiscard]] int32_t GetRowWidth() const;
    [[nodiscard]] int32_t GetRowHeight() const;
    [[nodiscard]] int32_t GetColumnWidth() const;
    [[nodiscard]] int32_t GetColumnHeight() const;
    /// The bar's height with the items wrapped into rows of that width.
    [[nodiscard]] int32_t GetHeightForWidth(int32_t width) const;
    [[nodiscard]] VExtent MeasureForWidth(int32_t trial_width) const;
    /// The wrapped size that is closest to 4 by 3.
    [[nodiscard]] VExtent GetFloatingSize() const;
    virtual void LayoutItems();
    /// A docked bar sizes itself for its side, whatever is asked; a floating one when asked for 0 by 0.
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void SetPosition(int32_t left, int32_t top, RedrawMode mode) override;

    VFrame* Clone(VView* parent) const override;
    void CopyFrom(const VFrame& model) override;
    void AddSubFrame(VFrame& frame) override;
    void Draw(VPainter& painter) override;
    bool ContextMouseDown(VClic& click) override;
    [[nodiscard]] bool WantsMouseDrag() const override { return movable_; }
    void DispatchMouseWheel(VClic&) override {}
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    void DispatchIdle(bool after_user_event) override;

protected:
    /// An empty bar on no side.
    explicit VToolBar(VView* parent);

    /// Reads the side, the flags, the position and the title with which a bar's resource begins, and
    /// answers whether the bar is to be shown.
    bool ReadPlacement(VResourceReader& resource);
    /// Reads the item table and makes the items. False for a missing or damaged resource.
    bool ReadItems(VPainter& painter, VResourceFile_base& file, VResourceReader& resource);
    /// Ends the construction from a resource.
    void JoinDock(bool shown);
    /// A bar that nobody can see saves itself the making of the toolkit's controls.
    [[nodiscard]] bool ShowsItems() const;
    /// The body of `Clone`.
    VToolBar* FillCopy(VToolBar& copy) const;
    /// Makes the grip and the items.
    void LoadItems(VPainter& painter, VResourceFile_base& file, std::span<const VBarItemRecord> records);
    /// The item that a menu tool bar leaves out of its columns and wrapped rows.
    [[nodiscard]] virtual const VFrame* GetMenuButton() const { return nullptr; }
    /// The sub-frames after the grip.
    [[nodiscard]] std::vector<VFrame*> Items() const;

    bool own_row_ = false;

private:
    /// `Items` without the separators before the first control, and without `skipped`.
    [[nodiscard]] std::vector<VFrame*> CountedItems(const VFrame* skipped) const;
    [[nodiscard]] int32_t WrappedHeight(int32_t width, bool with_grip) const;
    [[nodiscard]] VExtent MeasureWrapped(int32_t trial_width, bool with_grip) const;
    [[nodiscard]] VExtent SizeForSide(VExtent asked) const;
    void PlaceGrip();
    void ParkLeadingSpaces();
    void LayOutRow();
    void LayOutColumn();
    void LayOutWrapped();
    void HideByUser();
    void ReturnToDock(bool shown);

    VWeakRef<VToolBarWindow> window_;
    int32_t process_;
    VWeakRef<VFrame> grip_;
    DockSide side_ = DockSide::kFloating;
    /// The side on which the bar was last docked.
    DockSide docked_side_ = DockSide::kTop;
    bool movable_ = false;
    bool listed_ = true;
    bool suspended_ = false;
};

}  // namespace oldpack
