#include "graphics/looks/theme_library.h"

#include "graphics/gdi/system_library.h"

namespace oldpack {
namespace {

/// Null until loading is tried. No destructor frees it: that would run under the system's loader lock.
SystemLibrary* gLibrary = nullptr;
uint32_t gLoadCount = 0;

}  // namespace

bool ThemeEntry::LoadModule() {
    if (!gLibrary) {
        gLibrary = new SystemLibrary(L"UxTheme.dll");
        ++gLoadCount;
    }
    return gLibrary->IsLoaded();
}

void ThemeEntry::UnloadModule() {
    if (!gLibrary || !gLibrary->IsLoaded()) return;
    delete gLibrary;
    gLibrary = nullptr;
}

void* ThemeEntry::Bind() {
    LoadModule();
    if (bound_in_load_ != gLoadCount) address_ = gLibrary->Find<void>(name_);
    bound_in_load_ = gLoadCount;
    return address_;
}

}  // namespace oldpack
