/*
 * Drives the engine's array calls on real host records and reads the results back, partly through
 * the engine and partly through devhost::Value. Covered are conversion between numeric kinds,
 * indexes out of range, deleting and resizing, the memory layout of strings and bits, and the cost
 * of appending. Positions count from 1 in these tests, and the array's storage is a relocatable
 * handle that a resize may move.
 */
#include <gtest/gtest.h>

#include "abi/host_array.h"
#include "core/framework.h"
#include "devhost/value.h"
#include "host/engine/engine.h"
#include "support/test_host.h"
#include "values/strings/text.h"

namespace {

using devhost::Value;

constexpr HostKind kTextKinds[] = {HostKind::kTextArray, HostKind::kStringArray, HostKind::kUnicodeTextArray};

// The semicolon after each item makes empty elements visible: one text followed by two empty ones
// reads "a;;;".
std::wstring Joined(const Value& array) {
    std::wstring joined;
    for (const Value& item : array.Items()) joined += item.AsText() + L";";
    return joined;
}

class HostArrays : public testing::Test {
    HostLeakCheck leaks_;
};

TEST_F(HostArrays, NumbersConvertBetweenTheNumericKinds) {
    Value reals = Value::RealArray({2.9, -2.9});
    // Reals lose their fraction towards zero, so 2.9 becomes 2 and -2.9 becomes -2, not -3.
    EXPECT_EQ(VEngine::GetArrayElementLong(reals.Record(), 1), 2);
    EXPECT_EQ(VEngine::GetArrayElementInteger(reals.Record(), 2), -2);

    // The integer kind keeps the low 16 bits: 70000 - 65536 = 4464. The long kind drops just the
    // fraction.
    for (const auto& [kind, expected] : {std::pair{HostKind::kIntegerArray, 4464.0},
                                         {HostKind::kLongArray, 70000.0},
                                         {HostKind::kRealArray, 70000.5}}) {
        SCOPED_TRACE(static_cast<int>(kind));
        Value array = Value::Adopt(HostValue(kind));
        gEngine->AppendArrayElementReal(array.Record(), 70000.5);
        gEngine->AppendArrayElementInteger(array.Record(), -1);
        EXPECT_EQ(array.Element(1).AsReal(), expected);
        EXPECT_EQ(VEngine::GetArrayElementReal(array.Record(), 2), -1);
    }
}

TEST_F(HostArrays, IndexesOutsideAndOtherKindsAreIgnored) {
    Value reals = Value::RealArray({1});
    HostValue without_handle(HostKind::kRealArray);
    // The array has one element, so 2 is the first index past it. The two extremes would overflow
    // a 32-bit offset if they were multiplied before being checked.
    for (int32_t index : {-1, 2, INT32_MAX, INT32_MIN}) {
        VEngine::SetArrayElementReal(reals.Record(), index, 5);
        EXPECT_EQ(VEngine::GetArrayElementReal(reals.Record(), index), 0);
    }
    // A setter for another kind must leave the real untouched; even the text "5" is not converted.
    VEngine::SetArrayElementTime(reals.Record(), 1, 5);
    EXPECT_EQ(VEngine::GetArrayElementTime(reals.Record(), 1), 0);
    gEngine->SetArrayElementText(reals.Record(), 1, L"5");
    EXPECT_EQ(reals.Element(1).AsReal(), 1);
    EXPECT_EQ(VEngine::GetArrayElementReal(without_handle, 0), 0);
}

TEST_F(HostArrays, TextsAreAppendedDeletedAndCutOffWithoutLeaks) {
    for (HostKind kind : kTextKinds) {
        SCOPED_TRACE(static_cast<int>(kind));
        Value array = Value::Adopt(HostValue(kind));
        for (const wchar_t* text : {L"a", L"b", L"c", L"d", L"e", L"f"})
            gEngine->AppendArrayElementText(array.Record(), text);
        gEngine->DeleteArrayElements(array.Record(), 2, 1);
        EXPECT_EQ(Joined(array), L"a;c;d;e;f;");
        // Elements 4 and 5 are the last ones, so the count of 10 is cut to 2.
        gEngine->DeleteArrayElements(array.Record(), 4, 10);
        EXPECT_EQ(Joined(array), L"a;c;d;");
        // Shrinking and growing again must give empty texts; "c" and "d" may not reappear from the
        // old storage.
        gEngine->ResizeArray(array.Record(), 1);
        gEngine->ResizeArray(array.Record(), 3);
        EXPECT_EQ(Joined(array), L"a;;;");
        gEngine->DeleteArrayElements(array.Record(), 0, INT32_MAX);
        EXPECT_EQ(array.Size(), 0);
    }
}

TEST_F(HostArrays, ANewStringArrayHasElementsOf80Bytes) {
    Value array = Value::Adopt(HostValue(HostKind::kStringArray));
    gEngine->ResizeArray(array.Record(), 3);
    // Three elements take 2 + 4 * 80 = 322 bytes, room for one element more than the size says.
    EXPECT_EQ(mac::GetHandleSize(array.Record().array.elements), 322u);
    gEngine->SetArrayElementText(array.Record(), 3, L"kept");
    // Element 3 is filled first, so a text of 100 characters that ran past its 80 bytes would
    // spoil "kept". It is cut to 79.
    gEngine->SetArrayElementText(array.Record(), 2, std::wstring(100, L'x'));
    EXPECT_EQ(Joined(array), L";" + std::wstring(79, L'x') + L";kept;");
}

TEST_F(HostArrays, BitsMoveDownAndDoNotComeBack) {
    Value array = Value::Array(HostKind::kBooleanArray, std::vector(11, Value::Boolean(true)));
    VEngine::SetArrayElementBoolean(array.Record(), 9, false);
    // Elements 2 to 7 go, leaving 1, 1, 0, 1, 1 from the old positions 1, 8, 9, 10 and 11. The
    // four bits added by the resize must read as false, although that storage held true before.
    gEngine->DeleteArrayElements(array.Record(), 2, 6);
    gEngine->ResizeArray(array.Record(), 9);
    std::string bits;
    for (const Value& item : array.Items()) bits += item.AsBoolean() ? '1' : '0';
    EXPECT_EQ(bits, "110110000");
}

TEST_F(HostArrays, AResizeThatFailsChangesNothing) {
    Value array = Value::RealArray({1, 2});
    EXPECT_FALSE(gEngine->ResizeArray(array.Record(), INT32_MAX));
    EXPECT_FALSE(gEngine->ResizeArray(array.Record(), -1));
    {
        // A locked handle may not move, so growth that needs a larger block has to fail while the
        // lock lasts.
        const mac::HandleLock pinned(array.Record().array.elements);
        EXPECT_FALSE(gEngine->ResizeArray(array.Record(), 100'000));
    }
    EXPECT_EQ(array.Size(), 2);
    EXPECT_EQ(array.Element(2).AsReal(), 2);
}

TEST_F(HostArrays, AppendingMovesTheElementsOnlyNowAndThen) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "Address checks move them each time, to find pointers that are left behind";
#endif
    constexpr int32_t kCount = 200'000;
    Value array = Value::RealArray({});
    int moves = 0;
    for (int32_t i = 1; i <= kCount; ++i) {
        // The address behind the handle changes when the block moves. Fewer than 60 moves for
        // 200,000 appends requires spare room that grows with the array; a fixed small step would
        // need far more.
        const char* before = *array.Record().array.elements;
        gEngine->AppendArrayElementLong(array.Record(), i);
        moves += *array.Record().array.elements != before;
    }
    EXPECT_EQ(array.Element(kCount).AsLong(), kCount);
    EXPECT_LT(moves, 60);
}

}  // namespace
