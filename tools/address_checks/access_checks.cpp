/*
 * Supplies the functions that code instrumented for address checking calls around its memory
 * accesses. Loads and stores go through Check, which compares each grain they touch with its
 * shadow state and hands the first forbidden one to Report. Report prints the access, with the
 * heap block it concerns if there is one, and lets the program go on. Other entry points only
 * change the shadow, as scopes, stacks and vectors alter what may be touched.
 */
#include "address_checks/access_checks.h"

#include <windows.h>

#include <algorithm>
#include <cstdio>
#include <mutex>
#include <set>

#include "address_checks/guarded_heap.h"

namespace address_checks {
namespace {

// Guards the count, the set of places already reported and the order of the printed lines.
std::mutex gMutex;
int gReports = 0;

/// A loop would otherwise report the same access a million times.
bool IsNewPlace(const CallStack& stack) {
    // Shared by all threads without a lock of its own, so the caller must hold gMutex.
    static std::set<uintptr_t> places;
    return places.insert(stack.frames.front()).second;
}

void Report(const char* what, Address address, size_t size) {
    // Captured before locking, so threads do not wait for each other while walking their stacks.
    const CallStack accessed = CallStack::Capture();
    const std::lock_guard lock(gMutex);
    if (!IsNewPlace(accessed)) return;
    ++gReports;
    std::fprintf(stderr, "Wrong %s of %zu bytes at %p (%02x)\n", what, size, reinterpret_cast<void*>(address),
                 ShadowOf(address));
    accessed.Print("by");
    // FindBlock is asked only about addresses the guarded heap owns; others, such as those on a
    // stack, have no block to describe.
    if (guarded_heap::Owns(reinterpret_cast<void*>(address))) {
        const Block& block = guarded_heap::FindBlock(address);
        std::fprintf(stderr, "  byte %lld of a block of %zu\n",
                     static_cast<long long>(address - block.Data()), block.size);
        block.allocated.Print("allocated");
        if (block.is_free) block.freed.Print("released");
    }
    std::fflush(stderr);
}

/// Whether the first `size` bytes of a grain may be touched.
bool IsAllowed(Address grain, size_t size) {
    const uint8_t state = ShadowOf(grain);
    // A state below kGrain is the number of usable bytes at the start of the grain. With grains of
    // 8 and state 5, the first 5 bytes pass and a sixth fails.
    return state == kAllowed || (state < kGrain && size <= state);
}

void Check(const char* what, const void* data, size_t size) {
    const auto address = reinterpret_cast<Address>(data);
    const Address end = address + size;
    for (Address grain = address / kGrain * kGrain; grain < end; grain += kGrain) {
        // Bytes are counted from the start of the grain, which works because the usable ones come
        // first. With grains of 8, 4 bytes at 13 end at 17, so 8 bytes are asked of the grain at 8
        // and 1 of the grain at 16.
        if (IsAllowed(grain, std::min(end - grain, kGrain))) continue;
        return Report(what, std::max(grain, address), size);
    }
}

}  // namespace

void CheckRead(const void* data, size_t size) {
    Check("read", data, size);
}

void CheckWrite(const void* data, size_t size) {
    Check("write", data, size);
}

void ReportWrongRelease(const void* data) {
    // Goes past the shadow check, since the caller already knows that the release is wrong.
    Report("release", reinterpret_cast<Address>(data), 0);
}

void ForgetStack(const void* from, const void* base) {
    // Starts at a whole grain, because the shadow has one state for each.
    Mark(reinterpret_cast<Address>(from) / kGrain * kGrain, reinterpret_cast<Address>(base), kAllowed);
}

int CountReports() {
    // Counts different places in the code, since repeats from one place are skipped.
    return gReports;
}

}  // namespace address_checks

// What the compiler calls.

using namespace address_checks;

// The names are prescribed by the instrumentation. For a size of 4 this makes __asan_load4_noabort
// and __asan_store4_noabort.
#define TESSERA_CHECKS_OF(size)                                                            \
    extern "C" __declspec(dllexport) void __asan_load##size##_noabort(const void* data) {  \
        CheckRead(data, size);                                                             \
    }                                                                                      \
    extern "C" __declspec(dllexport) void __asan_store##size##_noabort(const void* data) { \
        CheckWrite(data, size);                                                            \
    }

TESSERA_CHECKS_OF(1)
TESSERA_CHECKS_OF(2)
TESSERA_CHECKS_OF(4)
TESSERA_CHECKS_OF(8)
TESSERA_CHECKS_OF(16)

extern "C" {

__declspec(dllexport) void __asan_loadN_noabort(const void* data, size_t size) {
    CheckRead(data, size);
}
__declspec(dllexport) void __asan_storeN_noabort(const void* data, size_t size) {
    CheckWrite(data, size);
}

__declspec(dllexport) void __asan_handle_no_return() {
    // Frames that are left without returning never clear their marks. Everything from here up to
    // the thread's stack base is therefore allowed, or later calls reusing that space would be
    // reported.
    ForgetStack(__builtin_frame_address(0), reinterpret_cast<NT_TIB*>(NtCurrentTeb())->StackBase);
}

__declspec(dllexport) void __asan_poison_stack_memory(Address from, size_t size) {
    Mark(from, from + size, kBeyondScope);
}
__declspec(dllexport) void __asan_unpoison_stack_memory(Address from, size_t size) {
    Allow(from, size);
}

/// A vector says how much of its room it uses.
__declspec(dllexport) void __sanitizer_annotate_contiguous_container(Address start, Address end,
                                                                     Address /*former*/, Address used) {
    if (!guarded_heap::Owns(reinterpret_cast<void*>(start))) return;
    const auto round_up = [](Address address) { return (address + kGrain - 1) / kGrain * kGrain; };
    // Clears all earlier marks first, so the former end is not needed. With grains of 8, room from
    // 0 to 32 and 13 bytes used, the bytes from 16 to 32 are then marked and the grain at 8 gets
    // state 5.
    Allow(start, end - start);
    if (round_up(used) < end) Mark(round_up(used), round_up(end), kBeyondVector);
    if (used % kGrain != 0) ShadowOf(used) = used % kGrain;
}

// The order of initialisation and what alloca gives are not checked.
__declspec(dllexport) void __asan_before_dynamic_init(const char*) {}
// These do nothing but have to exist, because instrumented code refers to them by name.
__declspec(dllexport) void __asan_after_dynamic_init() {}
__declspec(dllexport) void __asan_alloca_poison(Address, size_t) {}
__declspec(dllexport) void __asan_allocas_unpoison(Address, Address) {}

}  // extern "C"
