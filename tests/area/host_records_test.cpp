// What the host alone fills, as bytes.

#include "abi/drags.h"
#include "graphics/painter/port_setter.h"
#include "support/literal_record.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "views/dragging/drag_drop_dragger.h"

namespace {

// The tests lay out records byte by byte and hand them over by address. Bounds, name and reference
// are members, so a change made between two events reaches the next one.
class HostRecords : public testing::Test {
protected:
    /// Answers the event as the area left it.
    LiteralRecord Send(uint16_t code, void* message = nullptr) {
        // With 64-bit pointers the message fills bytes 2 to 9, and the 16-bit result at 18 ends
        // the 20 bytes. Answers are written into this record, so it is returned whole.
        LiteralRecord event = LiteralRecord(20).Put(0, code).Put(2, message);
        const void* parameters[] = {event.Data(), bounds_.Data(), name_.Data(), &reference_};
        const StPortSetter port(window_.PlugIn().GetPort());
        TestHost().GetPlugIn().Call(1, parameters);
        return event;
    }

    SheetWindow window_;
    // The order is top, left, bottom, right: 10, 20, 110, 320 gives left 20, top 10, width 320 -
    // 20 = 300 and height 110 - 10 = 100.
    LiteralRecord bounds_ =
        LiteralRecord(8).Put<int16_t>(0, 10).Put<int16_t>(2, 20).Put<int16_t>(4, 110).Put<int16_t>(6, 320);
    LiteralRecord name_ = LiteralRecord(20).Put<int32_t>(0, 5).Put(4, &kName[0]);
    // Stays 0 until the area's creation fills it through the pointer in `Send`. A test that wants
    // an existing area sets it beforehand.
    uint32_t reference_ = 0;

    static constexpr wchar_t kName[] = L"Pl\u00E4ne";
};

TEST_F(HostRecords, OpenMoveAndCloseAnArea) {
    LiteralRecord creation = LiteralRecord(46)
                                 .Put<int16_t>(0, 0x700)
                                 .Put<uint8_t>(28, 1)
                                 .Put<int16_t>(30, 1)
                                 .Put<int16_t>(32, 5)
                                 .Put<int16_t>(44, 7);
    EXPECT_EQ(Send(602, creation.Data()).Get<uint16_t>(18), 2304);
    const tsPlugIn* area = tsPlugIn::Find(reference_);
    ASSERT_TRUE(area);
    EXPECT_EQ(area->GetObjectName(), kName);
    EXPECT_EQ(area->GetTable(), 5);
    EXPECT_EQ(area->GetWindowBounds(), VRect(20, 10, 300, 100));
    EXPECT_FALSE(area->IsVisible());

    // Moving just the top, in place, leaves the bottom at 110, so the height becomes 110 - 30 =
    // 80.
    PutAt<int16_t>(bounds_.Data(), 0, 30);
    Send(25);
    EXPECT_EQ(area->GetWindowBounds(), VRect(20, 30, 300, 80));
    EXPECT_EQ(Send(20).Get<int64_t>(2), 357);

    Send(17, ParamAddress<void>(130));
    // Event 17 ends the area, so the check goes through the reference and no longer touches
    // `area`.
    EXPECT_FALSE(tsPlugIn::Find(reference_));
}

TEST_F(HostRecords, TellOfADrag) {
    reference_ = window_.Reference();
    int drag = 0;
    LiteralRecord tracking = LiteralRecord(26)
                                 .Put<uint32_t>(0, 4)
                                 .Put<int16_t>(4, 10)
                                 .Put<int16_t>(6, 20)
                                 .Put<int16_t>(8, 110)
                                 .Put<int16_t>(10, 320)
                                 .Put<int16_t>(16, 1)
                                 .Put(18, &drag);
    EXPECT_EQ(Send(83, tracking.Data()).Get<uint16_t>(18), 0x4F4B);
    LiteralRecord drop =
        LiteralRecord(212).Put<int16_t>(48, 40).Put<int16_t>(50, 30).Put(98, &drag).Put<uint32_t>(106, 4);
    const auto& drop_record = *static_cast<const HostDropRecord*>(drop.Data());
    EXPECT_EQ(drop_record.where.v, 40);

    const VDragDropDragger tracked(*static_cast<const HostTrackingRecord*>(tracking.Data()));
    const VDragDropDragger dropped(drop_record);
    EXPECT_EQ(tracked.GetHotRect(), VRect(20, 10, 300, 100));
    // Both records must yield the same drag and actions, although tracking holds them at 18 and 0
    // and the drop at 98 and 106.
    for (const VDragDropDragger* dragger : {&tracked, &dropped}) {
        EXPECT_EQ(dragger->GetDragReference(), &drag);
        EXPECT_EQ(dragger->GetActions(), 4u);
    }
}

}  // namespace
