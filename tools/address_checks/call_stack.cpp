#include "address_checks/call_stack.h"

#include <windows.h>

#include <dbghelp.h>

#include <cstdio>

extern "C" IMAGE_DOS_HEADER __ImageBase;

namespace address_checks {
namespace {

bool IsOnStack(DWORD64 address) {
    const NT_TIB& thread = *reinterpret_cast<NT_TIB*>(NtCurrentTeb());
    return address >= reinterpret_cast<DWORD64>(thread.StackLimit) &&
           address < reinterpret_cast<DWORD64>(thread.StackBase);
}

void PrintFrame(HANDLE process, DWORD64 address) {
    IMAGEHLP_MODULE64 module = {.SizeOfStruct = sizeof(module)};
    ::SymGetModuleInfo64(process, address, &module);
    std::fprintf(stderr, "    %s+0x%llx", module.ModuleName, address - module.BaseOfImage);

    struct {
        SYMBOL_INFO info = {.SizeOfStruct = sizeof(SYMBOL_INFO), .MaxNameLen = 256};
        char more_name[256];
    } symbol;
    DWORD64 distance = 0;
    if (::SymFromAddr(process, address, &distance, &symbol.info))
        std::fprintf(stderr, "  %s", symbol.info.Name);
    IMAGEHLP_LINE64 line = {.SizeOfStruct = sizeof(line)};
    DWORD column = 0;
    if (::SymGetLineFromAddr64(process, address, &column, &line)) {
        std::fprintf(stderr, "  %s:%lu", line.FileName, line.LineNumber);
    }
    std::fputc('\n', stderr);
}

}  // namespace

CallStack CallStack::Capture() {
    CONTEXT context;
    ::RtlCaptureContext(&context);
    CallStack stack;
    for (size_t count = 0; count < stack.frames.size() && context.Rip != 0 && IsOnStack(context.Rsp);) {
        DWORD64 base = 0;
        RUNTIME_FUNCTION* function = ::RtlLookupFunctionEntry(context.Rip, &base, nullptr);
        if (base != reinterpret_cast<DWORD64>(&__ImageBase)) stack.frames[count++] = context.Rip;
        if (!function) break;
        void* handler_data = nullptr;
        DWORD64 frame = 0;
        ::RtlVirtualUnwind(UNW_FLAG_NHANDLER, base, context.Rip, function, &context, &handler_data, &frame,
                           nullptr);
    }
    return stack;
}

void CallStack::Print(const char* title) const {
    const HANDLE process = ::GetCurrentProcess();
    static const bool has_symbols =
        ::SymSetOptions(SYMOPT_LOAD_LINES | SYMOPT_UNDNAME) && ::SymInitialize(process, nullptr, TRUE);
    if (has_symbols) ::SymRefreshModuleList(process);
    std::fprintf(stderr, "  %s\n", title);
    for (const uintptr_t frame : frames) {
        // A return address may belong to the next line, or even to the next function.
        if (frame != 0) PrintFrame(process, frame - 1);
    }
}

}  // namespace address_checks
