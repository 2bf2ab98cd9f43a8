/*
 * Exercises handle-based memory: the fixture's own manager, the block and auto-dispose wrappers
 * over it, and the handles of the mac layer beneath. The fixture tests mostly fill handles with
 * Make, change them through manager_ and copy the bytes back with Read. Refusals show as null or
 * false together with the last error, and leaks as a live-handle count that is off. The fixture's
 * manager starts empty for each test, but the mac layer counts for the whole process, so its tests
 * compare with a count taken earlier.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "abi/mac_layer/memory.h"
#include "core/memory/auto_dispose.h"
#include "core/memory/mem_block.h"
#include "core/memory/memory_slot.h"

namespace oldpack {
namespace {

class MemoryManager : public testing::Test {
protected:
    VHandle Make(std::string_view text) { return manager_.NewHandleFromData(text.data(), text.size()); }

    // The lock ends once the copy is made. Left in place, it would make a later SetHandleSize fail
    // with kErrorHandleLocked.
    std::string Read(VHandle handle) {
        const VHandleLock lock(handle, manager_);
        return {lock.Bytes().begin(), lock.Bytes().end()};
    }

    VMemoryMgr_Slot manager_;
};

TEST_F(MemoryManager, RefusesWhatIsNoLiveHandle) {
    const VHandle live = Make("a");
    const VHandle disposed = Make("b");
    manager_.DisposeHandle(disposed);

    // A null handle, one already disposed of, and an address the manager did not hand out must all
    // be refused in the same way.
    for (const VHandle handle : {VHandle{}, disposed, reinterpret_cast<VHandle>(0x7FFFFF00)}) {
        EXPECT_EQ(manager_.LockHandle(handle), nullptr);
        EXPECT_FALSE(manager_.SetHandleSizeClear(handle, 1));
        EXPECT_EQ(manager_.DuplicateHandle(handle), nullptr);
        manager_.DisposeHandle(handle);
        EXPECT_EQ(manager_.GetLastError(), kErrorInvalidHandle);
    }
    EXPECT_EQ(Read(live), "a");
    // The loop left kErrorInvalidHandle behind, so this also shows that a successful use resets
    // the last error.
    EXPECT_EQ(manager_.GetLastError(), kNoError);
    EXPECT_EQ(manager_.CountLiveHandles(), 1u);
}

TEST_F(MemoryManager, LocksNestAndForbidResizing) {
    const VHandle handle = Make("abc");
    manager_.LockHandle(handle);
    manager_.LockHandle(handle);
    manager_.UnlockHandle(handle);
    // Two locks and one unlock leave one lock, which is enough to forbid resizing.
    EXPECT_FALSE(manager_.SetHandleSize(handle, 1));
    EXPECT_EQ(manager_.GetLastError(), kErrorHandleLocked);
    manager_.UnlockHandle(handle);

    // No lock is left, so now it is the size that is refused. A failed resize must leave the old
    // bytes in place.
    EXPECT_FALSE(manager_.SetHandleSize(handle, UINT32_MAX));
    EXPECT_EQ(manager_.GetLastError(), kErrorNoMemory);
    EXPECT_EQ(Read(handle), "abc");

    // Size 0 is valid, but there are no bytes to point to: locking returns null and counts no
    // lock, so no unlock is due.
    EXPECT_TRUE(manager_.SetHandleSize(handle, 0));
    EXPECT_EQ(manager_.LockHandle(handle), nullptr);
    EXPECT_FALSE(manager_.IsHandleLocked(handle));
}

TEST_F(MemoryManager, ClearingGrowthNeverRevivesOldBytes) {
    const VHandle handle = Make("abcd");
    // The cut to 3 may leave the old 'd' behind the end. Growing back to 4 must show a zero there,
    // not that byte.
    manager_.SetHandleSize(handle, 3);
    manager_.SetHandleSizeClear(handle, 4);
    EXPECT_EQ(Read(handle), std::string("abc\0", 4));
}

TEST_F(MemoryManager, AHandleKeepsItsBytesThroughVeryLargeSizes) {
    const VHandle handle = Make("abc");
    // The sizes rise, fall to 3 and rise again. "abc" must survive each step with zeros after it,
    // such as 69,997 of them at 70,000.
    for (const uint32_t size : {5'000'000, 20'000'000, 3, 70'000, 9'000'000}) {
        ASSERT_TRUE(manager_.SetHandleSizeClear(handle, size));
        // EXPECT_TRUE instead of EXPECT_EQ, which would print megabytes of text on a failure.
        EXPECT_TRUE(Read(handle) == "abc" + std::string(size - 3, '\0')) << size;
    }
    manager_.DisposeHandle(handle);
    EXPECT_EQ(Read(Make("next")), "next");
}

TEST_F(MemoryManager, ManyHandlesStayApartAndFreedOnesAreReused) {
    std::vector<VHandle> handles;
    for (int i = 0; i < 2000; ++i) handles.push_back(Make(std::to_string(i)));
    manager_.DisposeHandle(handles[7]);
    // The freed handle is the next one given out. It gets its old text "7" again, so the loop
    // below needs no exception for it.
    EXPECT_EQ(Make("7"), handles[7]);
    for (int i = 0; i < 2000; ++i) ASSERT_EQ(Read(handles[i]), std::to_string(i));
}

TEST_F(MemoryManager, MovesBytesToNativeHandlesAndBack) {
    const uint32_t layer_handles = mac::CountLiveHandles();
    for (const auto kind : {NativeHandleKind::kGlobalMemory, NativeHandleKind::kMacLayer}) {
        SCOPED_TRACE(static_cast<int>(kind));
        // The empty text covers a handle without bytes, which must still come back as a handle and
        // not as null.
        for (const std::string text : {"", "some bytes"}) {
            const VHandle handle = Make(text);
            manager_.LockHandle(handle);
            // Exporting works on a locked handle and takes it out of the manager at once, as the
            // count of 0 shows.
            void* native = manager_.ExportHandle(handle, kind);
            EXPECT_EQ(manager_.CountLiveHandles(), 0u);

            const VHandle back = manager_.ImportHandle(native, kind);
            ASSERT_NE(back, nullptr);
            EXPECT_EQ(Read(back), text);
            manager_.DisposeHandle(back);
        }
    }
    EXPECT_EQ(mac::CountLiveHandles(), layer_handles);
}

TEST_F(MemoryManager, CopiesAHandleIntoAPlainBlock) {
    VAutoDispose block(manager_.NewPtrFromHandle(Make("abc")), manager_);
    ASSERT_TRUE(block.Get());
    // Two bytes of "abc" become '!', giving "!!c". A count of -1 must write nothing, so no '?'
    // appears.
    VMemoryMgr::FillBytes(block.Get(), 2, '!');
    VMemoryMgr::FillBytes(block.Get(), -1, '?');
    EXPECT_EQ(std::string(static_cast<char*>(block.Get()), 3), "!!c");
    EXPECT_EQ(manager_.NewPtr(-1), nullptr);
}

TEST_F(MemoryManager, BlockKeepsReadsAndWritesInBounds) {
    VMemBlock block(2, '-', manager_);
    // Only the added byte gets the '+', giving "--+". Writing "xy" at offset 4 then grows the
    // block to 6 bytes and leaves a zero in the gap at offset 3.
    EXPECT_TRUE(block.SetSizeAndFill(3, '+'));
    EXPECT_TRUE(block.WriteBytes("xy", 2, 4));
    // In 32 bits the end of this write, UINT32_MAX + 2, would wrap round to 1 and seem to fit.
    EXPECT_FALSE(block.WriteBytes("xy", 2, UINT32_MAX));
    char read[2] = {};
    // Two bytes from offset 5 would need a size of 7, but the block has 6. From offset 4 they end
    // exactly at its end.
    EXPECT_FALSE(block.ReadBytes(read, 2, 5));
    EXPECT_TRUE(block.ReadBytes(read, 2, 4));
    EXPECT_EQ(std::string(read, 2), "xy");

    VMemBlock copy = block;
    copy.WriteBytes("!", 1, 0);
    // The copy has a handle of its own, which now leaves manager_. Only the original block's
    // handle is still counted there.
    EXPECT_TRUE(copy.MoveToManager(*gMemoryMgr));
    EXPECT_EQ(manager_.CountLiveHandles(), 1u);
    EXPECT_EQ(*static_cast<char*>(copy.Lock()), '!');
    // Detaching hands the bytes over and leaves the block empty. They still begin with '-', so
    // writing '!' to the copy did not touch them.
    EXPECT_EQ(Read(block.DetachHandle()), std::string("--+\0xy", 6));
    EXPECT_EQ(block.GetSize(), 0u);
}

TEST_F(MemoryManager, BlockCopiesWhatItIsMadeFrom) {
    VMemBlock moved(manager_.NewHandleClear(2), manager_, *gMemoryMgr);
    VMemBlock block("abc", 3, manager_);
    EXPECT_EQ(std::string(static_cast<char*>(moved.Lock()), moved.GetSize()), std::string(2, '\0'));
    EXPECT_EQ(std::string(static_cast<char*>(block.Lock()), block.GetSize()), "abc");
}

TEST_F(MemoryManager, BlockIsLockedUntilItsLastUnlock) {
    VMemBlock block(4, manager_);
    block.Lock();
    block.Lock();
    block.Unlock();
    EXPECT_FALSE(block.SetSize(8));
    block.Unlock();
    // The pointer is there only while the block is locked. The last unlock withdraws it and allows
    // resizing again.
    EXPECT_EQ(block.GetPtr(), nullptr);
    EXPECT_TRUE(block.SetSize(8));
}

TEST(MacLayerHandle, KeepsItsBytesAndItsLockState) {
    const mac::OwnedHandle handle(mac::NewHandleFromData("abcd", 4));
    {
        const mac::HandleLock outer(handle.get());
        { const mac::HandleLock inner(handle.get()); }
        // The end of the inner lock must not undo the outer one, so the handle still counts as
        // locked.
        EXPECT_FALSE(mac::SetHandleSize(handle.get(), 4096));
        EXPECT_EQ(mac::GetMemoryError(), mac::MemoryError::kLocked);
    }
    // Cutting to 2 and growing again must give zeros where "cd" was.
    EXPECT_TRUE(mac::SetHandleSize(handle.get(), 2));
    EXPECT_TRUE(mac::SetHandleSize(handle.get(), 4096));
    EXPECT_EQ(std::string(*handle, 4), std::string("ab\0\0", 4));

    // Unloading drops the bytes but keeps the handle, whose pointer becomes null. Setting a size,
    // even 0, gives it a block again.
    mac::UnloadHandle(handle.get());
    EXPECT_EQ(*handle, nullptr);
    EXPECT_TRUE(mac::SetHandleSize(handle.get(), 0));
    EXPECT_NE(*handle, nullptr);
}

TEST(MacLayerHandle, RefusesStaleHandlesAndHugeSizes) {
    const uint32_t live = mac::CountLiveHandles();
    const mac::Handle handle = mac::NewHandle(1);
    EXPECT_EQ(mac::CountLiveHandles(), live + 1);
    mac::DisposeHandle(handle);
    // The second disposal meets a dead handle. It may only set the error, and must not lower the
    // count a second time.
    mac::DisposeHandle(handle);
    EXPECT_EQ(mac::GetMemoryError(), mac::MemoryError::kInvalidHandle);
    EXPECT_EQ(mac::NewHandle(0x80000000), nullptr);
    EXPECT_EQ(mac::GetMemoryError(), mac::MemoryError::kFull);
    EXPECT_EQ(mac::CountLiveHandles(), live);
}

}  // namespace
}  // namespace oldpack
