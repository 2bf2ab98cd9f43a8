// Finds reads and writes of released memory, beyond blocks of `new`, `malloc` and `HeapAlloc`, and beyond
// variables of the stack. A module is checked when it was compiled with the options in CMakeLists.txt and
// links this DLL, which redirects the module's imports of the functions below. Other modules keep their own
// heap.
//
// Each report goes to the standard errors, with the calls that led to the access, the allocation and the
// release. The program goes on, but ends with a failure.

#include <windows.h>

#include <psapi.h>
#include <winternl.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>

#include "address_checks/access_checks.h"
#include "address_checks/guarded_heap.h"

namespace address_checks {
namespace {

using guarded_heap::Owns;

void* Malloc(size_t size) {
    // When the guarded heap can't serve a request, the ordinary one does. Owns tells the two apart
    // when the block is released.
    void* data = guarded_heap::Allocate(size);
    return data ? data : std::malloc(size);
}

void* Calloc(size_t count, size_t size) {
    size_t total = 0;
    // The product is needed for the guarded heap, and a wrapped one would give a block that is too
    // small.
    if (__builtin_mul_overflow(count, size, &total)) return nullptr;
    void* data = guarded_heap::Allocate(total);
    // Allocate fills new blocks with kFreshByte, so the zeros that calloc promises have to be
    // written here.
    return data ? std::memset(data, 0, total) : std::calloc(count, size);
}

void Release(void* data) {
    if (!guarded_heap::Free(data)) ReportWrongRelease(data);
}

void Free(void* data) {
    // Null lies outside the arena and so reaches std::free, which ignores it.
    Owns(data) ? Release(data) : std::free(data);
}

/// Moves a block that changes its size, always to another place, so that pointers into the former one are
/// found out.
void* Move(void* data, void* target, size_t size) {
    // The former block stays in use when there is no new one, as callers of realloc expect.
    if (!target) return nullptr;
    // Shrinking from 100 to 40 bytes copies 40, and growing from 40 to 100 copies 40 as well. This
    // must come before the release, which overwrites the former bytes.
    std::memcpy(target, data, std::min(size, guarded_heap::FindBlock(reinterpret_cast<Address>(data)).size));
    Release(data);
    return target;
}

void* Realloc(void* data, size_t size) {
    if (!data) return Malloc(size);
    if (size == 0) return Free(data), nullptr;
    return Owns(data) ? Move(data, Malloc(size), size) : std::realloc(data, size);
}

void* WINAPI HeapAllocate(HANDLE heap, DWORD flags, SIZE_T size) {
    void* data = guarded_heap::Allocate(size);
    // The heap's handle counts only here. Blocks from the guarded heap belong to no system heap.
    if (!data) return ::HeapAlloc(heap, flags, size);
    return flags & HEAP_ZERO_MEMORY ? std::memset(data, 0, size) : data;
}

void* WINAPI HeapReallocate(HANDLE heap, DWORD flags, void* data, SIZE_T size) {
    if (!Owns(data)) return ::HeapReAlloc(heap, flags, data, size);
    // With HEAP_ZERO_MEMORY the whole new block is cleared before Move copies the former bytes in,
    // so growing from 100 to 200 bytes leaves the last 100 zero.
    return Move(data, HeapAllocate(heap, flags, size), size);
}

BOOL WINAPI HeapRelease(HANDLE heap, DWORD flags, void* data) {
    if (!Owns(data)) return ::HeapFree(heap, flags, data);
    // A wrong release is reported, but the caller is told of success and goes on.
    Release(data);
    return TRUE;
}

/// What is wrong with a block of ours is reported elsewhere.
BOOL WINAPI HeapIsValid(HANDLE heap, DWORD flags, const void* data) {
    // A null pointer asks the system to validate the whole heap, so it is passed on.
    return (data && Owns(data)) || ::HeapValidate(heap, flags, data);
}

// The function is a parameter so that memcpy and memmove share the checks, while memmove still
// allows ranges that overlap.
template <auto kCopy>
void* Copy(void* target, const void* source, size_t size) {
    CheckRead(source, size);
    CheckWrite(target, size);
    return kCopy(target, source, size);
}

void* Set(void* target, int value, size_t size) {
    CheckWrite(target, size);
    return std::memset(target, value, size);
}

int Compare(const void* left, const void* right, size_t size) {
    CheckRead(left, size);
    CheckRead(right, size);
    return std::memcmp(left, right, size);
}

size_t Length(const char* text) {
    const size_t length = std::strlen(text);
    // The terminator is read too, so a text of 3 characters is checked for 4 bytes.
    CheckRead(text, length + 1);
    return length;
}

size_t WideLength(const wchar_t* text) {
    const size_t length = std::wcslen(text);
    CheckRead(text, (length + 1) * sizeof(wchar_t));
    return length;
}

/// A new stack may lie where this fiber's was.
void WINAPI EndFiber(void* fiber) {
    // Mirrors the beginning of the system's record of a fiber. Only the order of the fields
    // matters, as the record is read through this layout.
    struct FiberStart {
        void *parameter, *exceptions, *stack_base, *stack_limit, *stack_memory;
    };
    const auto& start = *static_cast<const FiberStart*>(fiber);
    // This has to come before the fiber is deleted, because the bounds of the stack are read from
    // its record.
    ForgetStack(start.stack_memory, start.stack_base);
    ::DeleteFiber(fiber);
}

// Only the address in the import table is exchanged, so a replacement must have the same
// parameters, result and calling convention as the function it stands for.
const struct {
    const char* name;
    void* replacement;
} kReplacements[] = {
    {"malloc", reinterpret_cast<void*>(Malloc)},
    {"calloc", reinterpret_cast<void*>(Calloc)},
    {"realloc", reinterpret_cast<void*>(Realloc)},
    {"free", reinterpret_cast<void*>(Free)},
    {"HeapAlloc", reinterpret_cast<void*>(HeapAllocate)},
    {"HeapReAlloc", reinterpret_cast<void*>(HeapReallocate)},
    {"HeapFree", reinterpret_cast<void*>(HeapRelease)},
    {"HeapValidate", reinterpret_cast<void*>(HeapIsValid)},
    {"memcpy", reinterpret_cast<void*>(Copy<std::memcpy>)},
    {"memmove", reinterpret_cast<void*>(Copy<std::memmove>)},
    {"memset", reinterpret_cast<void*>(Set)},
    {"memcmp", reinterpret_cast<void*>(Compare)},
    {"strlen", reinterpret_cast<void*>(Length)},
    {"wcslen", reinterpret_cast<void*>(WideLength)},
    {"DeleteFiber", reinterpret_cast<void*>(EndFiber)},
};

/// The functions that a module calls in others.
class ImportTable {
public:
    explicit ImportTable(uint8_t* image) : image_(image) {
        const auto& dos_header = *reinterpret_cast<IMAGE_DOS_HEADER*>(image);
        const auto& headers = *reinterpret_cast<IMAGE_NT_HEADERS*>(image + dos_header.e_lfanew);
        const auto& place = headers.OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_IMPORT];
        // Places in a loaded image are offsets from its start. Without imports first_ stays null,
        // and the loops below do nothing.
        if (place.Size > 0) first_ = reinterpret_cast<IMAGE_IMPORT_DESCRIPTOR*>(image + place.VirtualAddress);
    }

    [[nodiscard]] bool Names(HMODULE module) const {
        for (const auto* dll = first_; dll && dll->Name; ++dll) {
            // Comparing handles instead of names makes the spelling and case of the DLL's name
            // irrelevant.
            if (::GetModuleHandleA(reinterpret_cast<char*>(image_ + dll->Name)) == module) return true;
        }
        return false;
    }

    void Redirect() const {
        for (const auto* dll = first_; dll && dll->Name; ++dll) {
            // The two tables run in parallel: this one keeps the names, and the other holds the
            // addresses that the loader filled in and the module calls through.
            const auto* name = reinterpret_cast<IMAGE_THUNK_DATA*>(image_ + dll->OriginalFirstThunk);
            auto* function = reinterpret_cast<void**>(image_ + dll->FirstThunk);
            for (; name->u1.AddressOfData; ++name, ++function) {
                // An import by ordinal has no name to compare.
                if (!IMAGE_SNAP_BY_ORDINAL(name->u1.Ordinal))
                    Redirect(*function, image_ + name->u1.AddressOfData);
            }
        }
    }

private:
    static void Redirect(void*& function, const uint8_t* import) {
        const char* name = reinterpret_cast<const IMAGE_IMPORT_BY_NAME*>(import)->Name;
        for (const auto& [replaced, replacement] : kReplacements) {
            if (std::strcmp(name, replaced) != 0) continue;
            // The loader may have left the table read-only, so it is made writable before the
            // address is exchanged.
            DWORD protection = 0;
            ::VirtualProtect(&function, sizeof(function), PAGE_READWRITE, &protection);
            function = replacement;
        }
    }

    uint8_t* image_;
    const IMAGE_IMPORT_DESCRIPTOR* first_ = nullptr;
};

// DllMain sets this before any module is looked at, since a module counts as checked when it
// imports from this one.
HMODULE gOwnModule = nullptr;

void RedirectIfChecked(void* image) {
    const ImportTable imports(static_cast<uint8_t*>(image));
    if (imports.Names(gOwnModule)) imports.Redirect();
}

/// What the system tells when a module was loaded.
struct LoadedModule {
    // The order and types of these fields must match what the loader passes to OnModule.
    ULONG flags;
    const UNICODE_STRING* path;
    const UNICODE_STRING* name;
    void* image;
    ULONG image_size;
};

void CALLBACK OnModule(ULONG reason, const LoadedModule* module, void* /*context*/) {
    // The loader also tells of modules that are unloaded, which need no work.
    constexpr ULONG kLoaded = 1;
    if (reason == kLoaded) RedirectIfChecked(module->image);
}

bool RedirectAllModules() {
    HMODULE modules[256];
    DWORD size = 0;
    ::EnumProcessModules(::GetCurrentProcess(), modules, sizeof(modules), &size);
    // The size is what all modules would need, and may exceed the array. With 300 modules it is
    // 2400 bytes, and the count of 300 is cut to 256. If the call fails, it stays 0.
    std::for_each(modules, modules + std::min<size_t>(size / sizeof(*modules), std::size(modules)),
                  RedirectIfChecked);

    using Register = NTSTATUS(NTAPI*)(ULONG, decltype(&OnModule), void*, void**);
    // Modules that are loaded from now on reach OnModule. The function is looked up at run time in
    // ntdll, which is present in each process.
    const auto notify_of_modules = reinterpret_cast<Register>(reinterpret_cast<void*>(
        ::GetProcAddress(::GetModuleHandleA("ntdll.dll"), "LdrRegisterDllNotification")));
    static void* registration = nullptr;
    // A negative status is a failure. DllMain returns it as FALSE, which makes the loading of this
    // DLL fail.
    return notify_of_modules(0, OnModule, nullptr, &registration) >= 0;
}

void Finish() {
    std::fprintf(stderr, "Address checks: %zu blocks, %d reports.\n", guarded_heap::CountAllocations(),
                 CountReports());
    // TerminateProcess discards what is still buffered, so the output is written out first.
    std::fflush(nullptr);
    // While the process is ending, this is how its exit code can still be changed.
    if (CountReports() > 0) ::TerminateProcess(::GetCurrentProcess(), EXIT_FAILURE);
}

}  // namespace
}  // namespace address_checks

BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, void* /*is_final*/) {
    using namespace address_checks;
    const NT_TIB& thread = *reinterpret_cast<NT_TIB*>(NtCurrentTeb());
    switch (reason) {
        case DLL_PROCESS_ATTACH:
            gOwnModule = module;
            // The order counts: blocks need the shadow's exception handler and the arena, and
            // redirected modules may ask for blocks at once.
            PrepareShadow();
            guarded_heap::Open();
            return RedirectAllModules();
        // The stack of a later thread may lie at the same addresses, where old marks would cause
        // false reports.
        case DLL_THREAD_DETACH: ForgetStack(thread.StackLimit, thread.StackBase); return TRUE;
        case DLL_PROCESS_DETACH: Finish(); return TRUE;
        default: return TRUE;
    }
}
