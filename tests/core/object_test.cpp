/*
 * Tests the base object class and the reference-counting pointer. Objects that define no copying
 * or comparison of their own fall back on operations that warn through the debug message handler.
 * Saving to and loading from memory go through the stream operations that a class overrides, and
 * fail cleanly where it has none.
 */
#include "core/object.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "abi/mac_layer/debug.h"
#include "core/ref_countable.h"
#include "values/streams/stream.h"

namespace oldpack {
namespace {

// Its whole state is one long, so it takes 4 bytes in a stream. It declares no copying or
// comparison and so gets the ones that warn.
struct Counter : VObject {
    int32_t count = 0;

    VError LoadFromStream(VStream& stream, OSType) override { return stream.GetLong(count); }
    VError SaveToStream(VStream& stream, OSType) const override { return stream.PutLong(count); }
};

TEST(Object, WarnsOfDefaultCopiesAndCarriesOn) {
    // The handler is a plain function pointer, so its lambda cannot capture; static storage lets
    // it reach the list.
    static std::vector<std::string> messages;
    const auto former = mac::SetDebugMessageHandler([](const char* text) { messages.emplace_back(text); });
    Counter first;
    first.count = 3;
    Counter copy = first;
    EXPECT_EQ(copy.count, 3);
    copy = first;
    // Without a comparison of its own, the object counts as different although both counts are 3.
    EXPECT_FALSE(first == copy);
    // The former handler returns before the ASSERT below, which could end the test early.
    mac::SetDebugMessageHandler(former);

    // One message each for the copy construction, the assignment and the comparison, in that
    // order.
    ASSERT_EQ(messages.size(), 3u);
    EXPECT_EQ(messages[0].size(), 90u);
    EXPECT_EQ(messages[1],
              "Warning !!!\nUse of default = operator\nPlease fix this situation as soon as possible");
    EXPECT_EQ(messages[2].size(), 84u);
}

TEST(Object, StoresItselfInMemoryThroughItsStreamOperations) {
    Counter counter;
    counter.count = 77;
    VOwnedHandle handle;
    EXPECT_EQ(counter.SaveToHandle(handle.Variable()), kNoError);
    EXPECT_EQ(handle.Size(), 4u);

    Counter loaded;
    EXPECT_EQ(loaded.LoadFromHandle(handle.Get()), kNoError);
    EXPECT_EQ(loaded.count, 77);
    EXPECT_FALSE(gMemoryMgr->IsHandleLocked(handle.Get()));

    const uint8_t bytes[] = {5, 0, 0, 0};
    EXPECT_EQ(loaded.LoadFromPtr(bytes, 4), kNoError);
    EXPECT_EQ(loaded.count, 5);
    // Three bytes cannot hold a long, so the stream ends too soon.
    EXPECT_EQ(loaded.LoadFromPtr(bytes, 3), kErrorEndOfStream);
}

TEST(Object, WithoutStreamOperationsRefusesAndLeaksNothing) {
    VObject plain;
    VOwnedHandle handle;
    EXPECT_EQ(plain.SaveToHandle(handle.Variable()), kErrorNotSupported);
    // The handle exists even though saving failed, and its owner here disposes of it.
    EXPECT_TRUE(handle);

    const uint32_t live = gMemoryMgr->CountLiveHandles();
    EXPECT_EQ(plain.LoadFromHandle(nullptr), kErrorCannotLock);
    EXPECT_EQ(gMemoryMgr->CountLiveHandles(), live);
}

class Shared : public IRefCountable {
public:
    explicit Shared(int& deaths) : deaths_(deaths) {}
    ~Shared() override {
        // Takes and drops a reference while the object is dying. The count returns to zero, which
        // must not destroy the object a second time.
        const auto passing_holder = VRef<Shared>::Share(this);
        ++deaths_;
    }

private:
    int& deaths_;
};

TEST(Ref, ObjectDiesOnceWithItsLastHolder) {
    int deaths = 0;
    VRef<Shared> first = MakeRef<Shared>(deaths);
    VRef<const IRefCountable> second = first;
    EXPECT_EQ(first->GetRefCount(), 2);

    const VRef<Shared>& same = first;
    // Self-assignment must not release the object on the way.
    first = same;
    // A move passes the reference on, so the count stays at 2.
    VRef<Shared> moved = std::move(first);
    EXPECT_EQ(moved->GetRefCount(), 2);
    moved.Reset();
    EXPECT_EQ(deaths, 0);
    second = nullptr;
    EXPECT_EQ(deaths, 1);
}

}  // namespace
}  // namespace oldpack
