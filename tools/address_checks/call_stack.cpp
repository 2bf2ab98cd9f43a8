/*
 * Records where a thread is by unwinding its stack from the current registers, and later prints
 * those addresses with the names of their modules. Capture only stores raw return addresses, and
 * unused places stay zero. Looking up modules is left to Print, so a capture that is never printed
 * costs no lookup.
 */
#include "address_checks/call_stack.h"

#include <windows.h>

#include <cstdio>
#include <cstring>

extern "C" IMAGE_DOS_HEADER __ImageBase;

namespace address_checks {
namespace {

using Address = uintptr_t;

bool IsOnStack(DWORD64 address) {
    const NT_TIB& thread = *reinterpret_cast<NT_TIB*>(NtCurrentTeb());
    return address >= reinterpret_cast<DWORD64>(thread.StackLimit) &&
           address < reinterpret_cast<DWORD64>(thread.StackBase);
}

const char* NameOf(const char* path) {
    const char* separator = std::strrchr(path, '\\');
    return separator ? separator + 1 : path;
}

void PrintFrame(Address address) {
    HMODULE module = nullptr;
    // The lookup takes no reference to the module, so none has to be given back.
    constexpr DWORD kByAddress =
        GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT;
    if (!::GetModuleHandleExA(kByAddress, reinterpret_cast<char*>(address), &module)) return;
    const auto start = reinterpret_cast<Address>(module);
    const auto& dos_header = *reinterpret_cast<IMAGE_DOS_HEADER*>(start);
    const auto& headers = *reinterpret_cast<IMAGE_NT_HEADERS*>(start + dos_header.e_lfanew);
    char path[MAX_PATH] = "";
    ::GetModuleFileNameA(module, path, sizeof(path));
    std::fprintf(stderr, "    %s 0x%llx\n", NameOf(path), address - start + headers.OptionalHeader.ImageBase);
}

}  // namespace

CallStack CallStack::Capture() {
    CONTEXT context;
    ::RtlCaptureContext(&context);
    CallStack stack;
    // Only stored frames advance the count. The walk also ends at a null instruction pointer, or
    // when the stack pointer leaves this thread's stack.
    for (size_t count = 0; count < stack.frames.size() && context.Rip != 0 && IsOnStack(context.Rsp);) {
        DWORD64 base = 0;
        RUNTIME_FUNCTION* function = ::RtlLookupFunctionEntry(context.Rip, &base, nullptr);
        if (base != reinterpret_cast<DWORD64>(&__ImageBase)) stack.frames[count++] = context.Rip;
        // Without unwind data the caller can't be worked out, but the address itself is stored by
        // now.
        if (!function) break;
        // The unwinding replaces the registers in the context with the caller's, which the next
        // round looks up.
        void* handler_data = nullptr;
        DWORD64 frame = 0;
        ::RtlVirtualUnwind(UNW_FLAG_NHANDLER, base, context.Rip, function, &context, &handler_data, &frame,
                           nullptr);
    }
    return stack;
}

void CallStack::Print(const char* title) const {
    std::fprintf(stderr, "  %s\n", title);
    for (const Address frame : frames) {
        // A return address may belong to the next line, or even to the next function.
        if (frame != 0) PrintFrame(frame - 1);
    }
}

}  // namespace address_checks
