/*
 * Tests named shared memory segments, which one side creates with a size and a mode and others
 * open by name. Reads and writes must stay within the data, a read-only segment takes changes from
 * its creator alone, and the list of names must follow the segments that exist. One test starts
 * this program again as a second process, so that two real processes use the same segment.
 */
#include "core/memory/shared_memory.h"

#include <gtest/gtest.h>

#include "core/is_one_of.h"
#include "core/memory/handle_bytes.h"
#include "core/memory/memory_manager.h"

namespace oldpack {
namespace {

using Bytes = std::vector<uint8_t>;
using Mode = VSharedMemory::Mode;

// The process id keeps test runs that overlap apart. A peer process has another id and would form
// another name, so it is told the name through the environment.
const std::wstring kName = L"TesseraTest" + std::to_wstring(::GetCurrentProcessId());
constexpr wchar_t kPeerVariable[] = L"TESSERA_TEST_SEGMENT";

/// Runs the current test in a second process, which finds the segment's name in its environment.
DWORD RunAsPeer() {
    // With this filter the peer runs only the test that started it, such as
    // SharedMemory.TwoProcessesShareASegment.
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const std::string filter = std::string(test.test_suite_name()) + "." + test.name();
    // CreateProcessW needs a command line it may write to. Its first word stands where the
    // program's name is expected.
    std::wstring line = L"peer --gtest_filter=" + std::wstring(filter.begin(), filter.end());
    wchar_t program[MAX_PATH];
    ::GetModuleFileNameW(nullptr, program, MAX_PATH);
    STARTUPINFOW startup = {.cb = sizeof startup};
    PROCESS_INFORMATION started = {};
    ::SetEnvironmentVariableW(kPeerVariable, kName.c_str());
    ::CreateProcessW(program, line.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup, &started);
    ::SetEnvironmentVariableW(kPeerVariable, nullptr);

    const VKernelHandle process(started.hProcess), thread(started.hThread);
    // If the peer does not start, or still runs after two minutes, this value stays. It is not 0,
    // so the caller's check fails.
    DWORD status = STILL_ACTIVE;
    ::WaitForSingleObject(process.get(), 120'000);
    ::GetExitCodeProcess(process.get(), &status);
    return status;
}

TEST(SharedMemory, TwoProcessesShareASegment) {
    // The variable is set only while the peer is being started, so this branch runs in the peer
    // alone.
    if (wchar_t name[MAX_PATH]; ::GetEnvironmentVariableW(kPeerVariable, name, MAX_PATH)) {
        VSharedMemory segment(name);
        EXPECT_EQ(segment.GetSize(), 10);
        // The 2 is added to the 40 that the first process stored, and the old value is returned;
        // 42 stays in the segment.
        EXPECT_EQ(segment.AddLong(2, 1), 40);
        // Of 8 bytes written at offset 8, only 2 fit into the 10.
        EXPECT_EQ(segment.Write(Bytes(8, 7), 8), 2);
        // The process ends without releasing the mutex.
        EXPECT_TRUE(segment.Acquire());
        ::ExitProcess(HasFailure());
    }
    VSharedMemory segment(kName, 10, Mode::kWritable);
    segment.SetLong(40, 4);
    ASSERT_EQ(RunAsPeer(), 0u);
    const VOwnedHandle copy(gMemoryMgr->NewHandleFromSharedMemory(kName));
    // The peer ended while it held the mutex, so an abandoned mutex must still count as obtained.
    EXPECT_EQ(gMemoryMgr->GetLastError(), kNoError);
    EXPECT_EQ(CopyOfBytes(copy.Get()), (Bytes{0, 0, 0, 0, 42, 0, 0, 0, 7, 7}));
}

TEST(SharedMemory, OnlyItsCreatorWritesAReadOnlySegment) {
    VSharedMemory creator(kName, VOwnedHandle::FromBytes(Bytes{1, 0, 0, 0}).Get(), Mode::kReadOnly);
    // The name is in use, so no second segment can be created under it, whatever its size.
    EXPECT_FALSE(VSharedMemory(kName, 99, Mode::kWritable).IsAttached());
    VSharedMemory reader(kName);
    EXPECT_EQ(reader.Write(Bytes{9}, 0), 0);
    // The refused change returns the value that stays, 1, and not the 9.
    EXPECT_EQ(reader.SetLong(9, 0), 1);
    EXPECT_EQ(creator.AddLong(1, 0), 1);
    EXPECT_EQ(reader.GetLong(0), 2);
}

TEST(SharedMemory, StaysWithinItsData) {
    // The name is longer than MAX_PATH, and must still lead to the same segment.
    const std::wstring long_name = kName + std::wstring(300, L'x');
    VSharedMemory segment(long_name, 10, Mode::kWritable);
    ASSERT_TRUE(VSharedMemory(long_name).IsAttached());
    Bytes room(8, 1);
    for (const int32_t offset : {INT32_MIN, -8, -1, 10, INT32_MAX}) {
        EXPECT_EQ(segment.Write(room, offset) + segment.Read(room, offset) + segment.AddLong(1, offset), 0)
            << offset;
    }
    // A long at offset 5 is not stored: bytes 2 to 9 still read as zeros, which also shows that
    // the refused writes left nothing there.
    segment.SetLong(-1, 5);
    EXPECT_EQ(segment.Read(room, 2), 8);
    EXPECT_EQ(room, Bytes(8));

    // The size lies 8 bytes before the data, where a process that shares the segment can change
    // it. A wrong one must neither let a read at offset 10 succeed nor yield a handle.
    int32_t& size_in_header = static_cast<int32_t*>(segment.GetDataPtr())[-2];
    for (const int32_t size : {-1, INT32_MAX}) {
        SCOPED_TRACE(size);
        size_in_header = size;
        EXPECT_EQ(segment.Read(room, 10), 0);
        EXPECT_EQ(gMemoryMgr->NewHandleFromSharedMemory(long_name), nullptr);
        EXPECT_EQ(gMemoryMgr->GetLastError(), kErrorNoMemory);
    }
}

TEST(SharedMemory, ListsTheNamesOfLiveSegments) {
    const auto is_listed = [] { return IsOneOf(kName, VSharedMemory::GetSegmentNames()); };
    {
        const VSharedMemory segment(kName, 1, Mode::kWritable);
        EXPECT_TRUE(is_listed());
    }
    EXPECT_FALSE(is_listed());

    ::RegSetKeyValueW(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Orbis\\SharedMemory 6.7", kName.c_str(), REG_SZ, L"",
                      2);
    // A name that is merely registered is listed, though no segment stands behind it. The failed
    // attempt to open it removes the entry.
    EXPECT_TRUE(is_listed());
    EXPECT_FALSE(VSharedMemory(kName).IsAttached());
    EXPECT_FALSE(is_listed());
}

}  // namespace
}  // namespace oldpack
