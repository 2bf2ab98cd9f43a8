/*
 * Checks pointers to tables, fields and variables, mostly by comparing the host records inside
 * them. Table and field pointers are built from numbers, while a variable's record is obtained
 * from the host by name. The handle tests count live handles or read lock states, so they notice a
 * handle left behind or unlocked too early.
 */
#include "values/pointer.h"

#include <gtest/gtest.h>

#include "core/memory/host_handle_locker.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

bool Same(const VPointer& a, const VPointer& b) {
    return VPointer::IsSamePointer(a.GetRecord(), b.GetRecord());
}

VPointer ToVariable(const wchar_t* name, int32_t element = VPointer::kWholeVariable, int16_t scope = 1) {
    return VPointer(VText(name), element, scope);
}

TEST(Pointer, ToTablesAndFields) {
    EXPECT_EQ(VPointer().GetPointerKind(), PointerKind::kNil);
    EXPECT_EQ(VPointer(5).GetPointerKind(), PointerKind::kTable);
    EXPECT_EQ(VPointer(5, 3).GetPointerKind(), PointerKind::kField);
    EXPECT_TRUE(Same(VPointer(5, 3), VPointer(5, 3)));
    EXPECT_FALSE(Same(VPointer(5, 3), VPointer(5, 4)));

    HostPointer overlong;
    // The comparison has to end although the count claims 65535 subfields.
    overlong.field.subfield_count = 0xFFFF;
    EXPECT_TRUE(VPointer::IsSamePointer(overlong, overlong));
}

TEST(Pointer, ToVariablesComesFromTheHost) {
    const uint32_t handles = mac::CountLiveHandles();
    const VPointer pointer = ToVariable(L"totals", 4, VPointer::kInterprocessScope);
    // Whatever handles were needed to resolve the name are gone once the pointer exists.
    EXPECT_EQ(mac::CountLiveHandles(), handles);
    EXPECT_EQ(pointer.GetPointerKind(), PointerKind::kVariable);
    EXPECT_EQ(pointer.GetRecord().variable.name.View(), "totals");

    CountedText<31> name;
    name.Assign("totals");
    // A record built directly from a counted name equals the one from the host. Case is ignored in
    // names, but element and scope must match.
    EXPECT_TRUE(Same(pointer, VPointer(name, 4, VPointer::kInterprocessScope)));
    EXPECT_TRUE(Same(pointer, ToVariable(L"TOTALS", 4, VPointer::kInterprocessScope)));
    EXPECT_FALSE(Same(pointer, ToVariable(L"totals", 5, VPointer::kInterprocessScope)));
    EXPECT_FALSE(Same(pointer, ToVariable(L"totals", 4)));
    EXPECT_FALSE(Same(pointer, VPointer()));
    EXPECT_EQ(ToVariable(L"").GetPointerKind(), PointerKind::kNil);
}

TEST(Pointer, TravelsInAHandleThatTheHostCanLock) {
    const mac::OwnedHandle handle = VPointer(5, 3).ToHostHandle();
    ASSERT_EQ(mac::GetHandleSize(handle.get()), 42u);
    {
        const StHandleLocker outer(handle.get());
        { const StHandleLocker inner(handle.get()); }
        // The inner locker has ended, yet the block stays locked: it restores the state it found
        // instead of unlocking. Otherwise the outer locker's data could move.
        EXPECT_EQ(mac::GetHandleState(handle.get()), mac::kHandleLocked);
        // Field 3 comes before table 5, each with its low byte first. The length is given because
        // the bytes contain zeros.
        EXPECT_EQ(std::string_view(outer.Data(), 6), std::string_view("\0\0\3\0\5\0", 6));
    }
    EXPECT_EQ(mac::GetHandleState(handle.get()), 0);
}

}  // namespace
}  // namespace oldpack
