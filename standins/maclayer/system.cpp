/*
 * Answers small queries about time, screens, fonts and the system, and saves and restores the
 * current resource file and port as a pair. The main window, the random seed and the font list
 * live in globals for the whole process, while times and screens are asked of Windows at the time
 * of the call.
 */
#include "abi/mac_layer/system.h"

#include <algorithm>
#include <string>
#include <vector>

#include "abi/mac_layer/ports.h"
#include "abi/mac_layer/resources.h"
#include "abi/ticks.h"

namespace mac {
namespace {

MainWindowRecord gMainWindow = {};
uint32_t gRandomSeed = 1;
/// The names of the fonts, by font number.
std::vector<std::string> gFontNames = {"System", "Tahoma"};

// TRUE keeps the enumeration going; the vector travels in the LPARAM.
BOOL CALLBACK CollectScreen(HMONITOR monitor, HDC, RECT* bounds, LPARAM screens) {
    reinterpret_cast<std::vector<ScreenDevice>*>(screens)->push_back({monitor, *bounds});
    return TRUE;
}

}  // namespace

Context SaveContext() {
    return {CurResFile(), reinterpret_cast<intptr_t>(GetPort())};
}

// What was closed since the save is not restored: UseResFile reports a missing file, and SetPort
// ignores a dead port.
void RestoreContext(Context context) {
    UseResFile(static_cast<ResFileRef>(context.resource_file));
    SetPort(reinterpret_cast<Port>(context.port));
}

uint32_t TickCount() {
    return TicksOf(::GetTickCount64());
}

uint32_t GetDblTime() {
    return TicksOf(::GetDoubleClickTime());
}

uint32_t GetCaretTime() {
    return TicksOf(::GetCaretBlinkTime());
}

int16_t Random() {
    // Park and Miller's minimal standard generator.
    gRandomSeed = static_cast<uint32_t>(uint64_t{gRandomSeed} * 16807 % INT32_MAX);
    // Keeps the low 16 bits, so results can be negative. From seed 1 the first two are 16807 and
    // 15089, the latter cut from 282475249.
    return static_cast<int16_t>(gRandomSeed);
}

void SysBeep(int16_t /*duration*/) {
    ::MessageBeep(MB_OK);
}

int32_t Gestalt(OSType attribute) {
    // The newest version with a number: the layer runs on nothing older.
    constexpr int32_t kWindows81 = 12;
    return attribute == kGestaltSystemVersion ? kWindows81 : 0;
}

const MainWindowRecord* GetMainWindowRecord() {
    gMainWindow.instance = ::GetModuleHandleW(nullptr);
    return &gMainWindow;
}

void SetMainWindow(HWND window) {
    gMainWindow.window = window;
}

ScreenDevice GetMainDevice() {
    // The primary monitor has its origin at (0, 0).
    return {::MonitorFromPoint({0, 0}, MONITOR_DEFAULTTOPRIMARY),
            {0, 0, ::GetSystemMetrics(SM_CXSCREEN), ::GetSystemMetrics(SM_CYSCREEN)}};
}

// Counts from 0, unlike the resource indexes. `device` is left as it was when the result is false.
bool GetIndDevice(int32_t index, ScreenDevice* device) {
    std::vector<ScreenDevice> screens;
    ::EnumDisplayMonitors(nullptr, nullptr, CollectScreen, reinterpret_cast<LPARAM>(&screens));
    if (index < 0 || index >= std::ssize(screens)) return false;
    *device = screens[index];
    return true;
}

// A font's number is its place in the list. Unknown names are appended and nothing is removed, so
// numbers stay valid. The first new name gets 2, and asking again in other letter case gives 2
// again.
int16_t GetFNum(CountedText255 name) {
    const std::string wanted(name.View());
    if (wanted.empty()) return 0;
    const auto found = std::find_if(gFontNames.begin(), gFontNames.end(), [&](const std::string& known) {
        return ::lstrcmpiA(known.c_str(), wanted.c_str()) == 0;
    });
    // Taken before push_back, which may invalidate `found`; for a new name it is already the place
    // it will get.
    const ptrdiff_t number = found - gFontNames.begin();
    if (number > INT16_MAX) return 0;
    if (found == gFontNames.end()) gFontNames.push_back(wanted);
    return static_cast<int16_t>(number);
}

CountedText255 GetFontName(int16_t number) {
    CountedText255 name = {};
    if (number >= 0 && number < std::ssize(gFontNames)) name.Assign(gFontNames[number]);
    return name;
}

}  // namespace mac
