/*
 * Writes the shadow and gives it memory on demand. A first touch of a missing page raises an
 * access violation, which the handler answers by committing memory and letting the instruction run
 * again. New pages are zero, which means kAllowed.
 */
#include "address_checks/shadow.h"

#include <windows.h>

#include <cstring>

namespace address_checks {
namespace {

constexpr Address kPageGroup = 0x10000;

bool IsInShadow(Address address) {
    // Addresses of 47 bits divided by 8 need 2^44 bytes, which is also the shadow's offset, so it
    // ends at twice its start.
    return address >= Address(&ShadowOf(0)) && address < 2 * Address(&ShadowOf(0));
}

/// Gives memory to the shadow's page at an address, whose group of pages may be reserved already.
bool Commit(Address address) {
    // Reservations begin at multiples of 64 KiB, so a whole group is tried first.
    return ::VirtualAlloc(reinterpret_cast<void*>(address / kPageGroup * kPageGroup), kPageGroup,
                          MEM_RESERVE | MEM_COMMIT, PAGE_READWRITE) ||
           ::VirtualAlloc(reinterpret_cast<void*>(address), 1, MEM_COMMIT, PAGE_READWRITE);
}

LONG CALLBACK OnException(EXCEPTION_POINTERS* exception) {
    const EXCEPTION_RECORD& record = *exception->ExceptionRecord;
    const bool is_solved = record.ExceptionCode == EXCEPTION_ACCESS_VIOLATION &&
                           IsInShadow(record.ExceptionInformation[1]) &&
                           Commit(record.ExceptionInformation[1]);
    return is_solved ? EXCEPTION_CONTINUE_EXECUTION : EXCEPTION_CONTINUE_SEARCH;
}

}  // namespace

void Mark(Address from, Address to, uint8_t state) {
    std::memset(&ShadowOf(from), state, (to - from) / kGrain);
}

void Allow(Address from, size_t size) {
    Mark(from, from + size, kAllowed);
    // For 13 bytes, Mark covers one whole grain and the next one gets 5.
    if (size % kGrain != 0) ShadowOf(from + size) = size % kGrain;
}

void PrepareShadow() {
    ::AddVectoredExceptionHandler(TRUE, OnException);
}

}  // namespace address_checks
