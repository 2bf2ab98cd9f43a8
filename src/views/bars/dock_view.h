#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "views/bars/dock_side.h"
#include "views/frames/view.h"

namespace oldpack {

class VArrayBoolean;
class VArrayString;
class VFloaterTask;
class VToolBar;
struct VControlSource;

/// A content view with tool bars docked around it and a status bar below. All of them are its sub-frames.
class VDockView : public VView {
public:
    /// When a change of the bars is laid out.
    enum class Relayout : bool { kAtIdle, kNow };

    /// The room that the bars take on each side; the bottom includes the status bar.
    struct Insets {
        int32_t left = 0;
        int32_t top = 0;
        int32_t right = 0;
        int32_t bottom = 0;
    };

    explicit VDockView(VView* parent);
    ~VDockView() override;

    /// Builds the bars that an 'XDOK' resource names. The painter only measures.
    void LoadFromResource(VPainter& painter, VResourceFile_base& file, int16_t id);
    /// Makes an item of a type that tool bars don't know, as a sub-frame of `bar`; or null.
    virtual VFrame* CreateBarControl(VToolBar& /*bar*/, OSType /*type*/, const VControlSource&) {
        return nullptr;
    }

    /// False for a dock view that is never on a screen.
    [[nodiscard]] virtual bool CanBeSeen() const { return true; }

    /// `SetContentView` and `SetStatusBar` delete the view that they replace. The new one is a sub-frame
    /// already, or null.
    void SetContentView(VView* view);
    void SetStatusBar(VView* bar);
    [[nodiscard]] VView* GetContentView() const { return content_view_; }
    [[nodiscard]] VView* GetStatusBar() const { return status_bar_; }
    [[nodiscard]] VToolBar* GetMenuToolBar() const;

    /// The position orders the bar among those of its side, from the outer edge inwards. Without one
    /// it comes last. For a floating bar it is on the screen; a bar that cannot float stays on its side.
    void DockBar(VToolBar& bar, DockSide side, std::optional<VPoint> position, Relayout relayout);
    /// Takes the bar off its side without deleting it.
    void RemoveBar(VToolBar& bar, Relayout relayout);
    /// Ends the floating of a bar, which has kept its place among those of the side that it left.
    void ReturnBar(VToolBar& bar, Relayout relayout);
    /// Lets the user drag the bar to a side or into a window. The click is in the bar's coordinates.
    void DragBar(VToolBar& bar, const VClic& click);
    /// The bars of a side in docking order. Floating bars are in the order in which they were torn off.
    [[nodiscard]] std::vector<VToolBar*> GetBars(DockSide side) const;
    /// All bars: those at the top, at the bottom, on the left, then on the right. A floating bar stands where
    /// it will return.
    [[nodiscard]] std::vector<VToolBar*> GetAllBars() const;
    /// The position by which `DockBar` would give the bar its present place. That of a hidden or floating
    /// bar is not its own, since the others have closed ranks.
    [[nodiscard]] VPoint GetDockingPosition(const VToolBar& bar) const;
    /// The bar with that frame id; null when there is none.
    [[nodiscard]] VToolBar* FindBar(int16_t id) const;
    /// Whether the bar exists and the user wants to see it.
    [[nodiscard]] bool IsBarShown(int16_t id) const;
    /// The number of bars, hidden ones and the status bar included.
    [[nodiscard]] int32_t CountBars() const;

    /// Places the bars and the content view. A dock view that is out of sight waits until it is shown.
    void LayoutDockedViews();
    [[nodiscard]] const Insets& GetInsets() const { return insets_; }
    [[nodiscard]] VRect GetContentRect() const;

    /// The task of the floating bars' windows, started on first use; null when it cannot be started.
    [[nodiscard]] VFloaterTask* GetFloaterTask();
    [[nodiscard]] virtual VFloaterTask* GetActiveFloaterTask() const { return floater_task_.get(); }
    void EndFloaterTask();

    /// A flat dock view draws no background, and its bars' controls are flat.
    void SetFlat(bool flat);
    [[nodiscard]] bool IsFlat() const { return flat_; }

    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void SetHidden(bool hidden) override;
    void Draw(VPainter& painter) override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    void DispatchIdle(bool after_user_event) override;
    void Idle(bool after_user_event) override;
    void SetVisible(bool shown) override;
    void Shutdown() override;

protected:
    /// Lets the user change the flags, one for each bar's title, and answers whether to apply them.
    virtual bool AskWhichBars(VArrayBoolean& /*shown*/, VArrayString& /*titles*/) { return false; }
    [[nodiscard]] virtual bool ListsMenuToolBar() const { return true; }

private:
    using BarList = std::vector<VWeakRef<VToolBar>>;

    BarList& ListOf(DockSide side) { return bars_[static_cast<size_t>(side)]; }
    [[nodiscard]] const BarList& ListOf(DockSide side) const { return bars_[static_cast<size_t>(side)]; }
    void ChooseBars();
    void Unlist(const VToolBar& bar);
    void RequestLayout(Relayout relayout);
    [[nodiscard]] std::vector<VToolBar*> VisibleBars(DockSide side) const;
    /// `LayOutRows` and `LayOutColumns` answer the room that the side takes.
    int32_t LayOutRows(DockSide side, int32_t start);
    int32_t LayOutColumns(DockSide side);
    void PlaceStatusBar();
    void RaiseBars();
    void PlaceContentView();

    /// A floating bar stays in the list of the side that it left.
    std::array<BarList, kDockSideCount> bars_;
    VWeakRef<VView> status_bar_;
    VWeakRef<VView> content_view_;
    std::unique_ptr<VFloaterTask> floater_task_;
    Insets insets_;
    int32_t status_bar_height_ = 0;
    bool flat_ = false;
    bool layout_pending_ = false;
    bool layout_deferred_ = false;
};

}  // namespace oldpack
