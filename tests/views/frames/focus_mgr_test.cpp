/*
 * Checks how the focus moves between frames, who may refuse it, and what happens when frames
 * disappear while they have it or hear of it. Top owns the manager, passes the notices of its tree
 * on to it and answers whether the focus may be taken at all. Three Field frames under it record
 * the changes they are told of. Press sends a key straight to the manager, so no window is needed.
 */
#include "views/frames/focus_mgr.h"

#include <gtest/gtest.h>

#include <functional>

#include "views/frames/view.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

class Top : public VView {
public:
    Top() : VView(nullptr) {}
    // Shutdown has to run here, while the manager and this class's Notify still exist. Both are
    // gone by the time the base destructor runs.
    ~Top() override { Shutdown(); }

    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override {
        // This question is answered by the owner itself and does not reach the manager.
        if (code == notice::kMayTakeFocus) return has_keyboard;
        return manager.HandleMessage(sender, code, argument);
    }

    VFocusMgr manager{*this};
    bool has_keyboard = true;
};

class Field : public VFrame {
public:
    explicit Field(VView* parent) : VFrame(parent) { SetFocusable(true); }

    bool CanLoseFocus() override { return valid; }
    KeyResult KeyDown(VKeySwitch& key) override {
        return key.GetKey() == wanted_key ? KeyResult::kHandled : KeyResult::kNotHandled;
    }
    void FocusChanged(VFrame* previous, VFrame* next) override {
        // The change is recorded before the callback runs, so it counts even if the callback
        // deletes frames.
        changes.emplace_back(previous, next);
        if (on_change) on_change();
    }

    bool valid = true;
    KeyCode wanted_key = key::kNone;
    std::vector<std::pair<VFrame*, VFrame*>> changes;
    std::function<void()> on_change;
};

class FocusTest : public testing::Test {
protected:
    KeyResult Press(KeyCode code, bool inside, KeyModifiers modifiers = {}) {
        VKeySwitch key(0, code, modifiers);
        return top.manager.HandleKey(key, inside);
    }

    Top top;
    // The order of creation is the order in which Tab visits them. The references do not notice a
    // deletion, so a test must not use one after DeleteFrame.
    Field& a = top.MakeSubFrame<Field>();
    Field& b = top.MakeSubFrame<Field>();
    Field& c = top.MakeSubFrame<Field>();
};

TEST_F(FocusTest, TabWalksTheFramesThatCanTakeTheFocus) {
    b.SetVisible(false);
    top.manager.SetInitialFocus();
    EXPECT_TRUE(a.HasFocus());
    EXPECT_EQ(Press(key::kTab, true), KeyResult::kHandled);
    // The hidden b is skipped. The focus frame belongs to the tree, so a can be asked about it
    // even when c has it.
    EXPECT_EQ(a.GetFocusFrame(), &c);
    EXPECT_FALSE(a.HasFocus());
    Press(key::kTab, true);
    EXPECT_TRUE(a.HasFocus());

    c.SetFocusable(false);
    // Only a is left and it already has the focus, so Tab has nowhere to go.
    EXPECT_EQ(Press(key::kTab, true), KeyResult::kNotHandled);
    a.SetVisible(false);
    EXPECT_EQ(Press(key::kTab, true), KeyResult::kHandled);
    // No frame can take the focus now, and the hidden a does not keep it.
    EXPECT_EQ(a.GetFocusFrame(), nullptr);
}

TEST_F(FocusTest, TabLeavesTheTreeOnlyWhenTheFrameAgrees) {
    ASSERT_TRUE(a.RequestFocus());
    EXPECT_EQ(VFocusMgr::GetActive(), &top.manager);
    // A frame that refuses to lose the focus blocks both Tab and a request by another frame.
    a.valid = false;
    EXPECT_EQ(Press(key::kTab, false), KeyResult::kNotHandled);
    EXPECT_FALSE(b.RequestFocus());

    a.valid = true;
    // When inside is false, Tab gives up the focus and tells the caller which way to go on,
    // instead of moving to b.
    EXPECT_EQ(Press(key::kTab, false, {.shift = true}), KeyResult::kFocusPrevious);
    EXPECT_EQ(a.GetFocusFrame(), nullptr);
    EXPECT_EQ(VFocusMgr::GetActive(), nullptr);
    EXPECT_EQ(Press(key::kTab, false), KeyResult::kFocusNext);
}

TEST_F(FocusTest, RequestNeedsTheOwnersConsentAndActivationUsesTheDefault) {
    top.has_keyboard = false;
    EXPECT_FALSE(a.RequestFocus());
    EXPECT_FALSE(a.HasFocus());

    b.MakeDefaultFocus();
    // The owner still answers no, yet activation gives the focus, and to the default b rather than
    // to the first frame.
    top.manager.Activate();
    EXPECT_TRUE(b.HasFocus());
}

TEST_F(FocusTest, UnhandledKeysGoToTheNextKeyTarget) {
    c.wanted_key = key::kHome;
    a.SetNextKeyTarget(&c);
    a.RequestFocus();
    EXPECT_EQ(Press(key::kHome, true), KeyResult::kHandled);
    DeleteFrame(&c);
    // Deleting c also removes it as the next target, so the key is simply not handled.
    EXPECT_EQ(Press(key::kHome, true), KeyResult::kNotHandled);
}

TEST_F(FocusTest, DeletedFrameLeavesNoTrace) {
    a.MakeDefaultFocus();
    a.RequestFocus();
    c.WatchFocusChanges(true);
    DeleteFrame(&a);

    // The watcher hears once that the focus goes to nothing. Only the new frame is compared, since
    // the old one is being deleted.
    ASSERT_EQ(c.changes.size(), 1u);
    EXPECT_EQ(c.changes[0].second, nullptr);
    EXPECT_EQ(c.GetFocusFrame(), nullptr);
    EXPECT_EQ(c.GetDefaultFocus(), nullptr);
    top.manager.FocusNext();
    // With no focus and no default left, the search starts from the front, where b is now first.
    EXPECT_TRUE(b.HasFocus());
}

TEST_F(FocusTest, WatchersMayLeaveAndDeleteFramesWhileTheyAreTold) {
    a.WatchFocusChanges(true);
    c.WatchFocusChanges(true);
    a.on_change = [this] {
        a.WatchFocusChanges(false);
        // The frame that is about to receive the focus is deleted during its own request, so the
        // request fails and b must not be used again.
        DeleteFrame(&b);
    };
    EXPECT_FALSE(b.RequestFocus());
    EXPECT_EQ(c.GetFocusFrame(), nullptr);

    c.RequestFocus();
    // a stopped watching in the first round and so does not hear that c takes the focus.
    EXPECT_EQ(a.changes.size(), 1u);
    EXPECT_EQ(c.changes.size(), 2u);
}

}  // namespace
}  // namespace oldpack
