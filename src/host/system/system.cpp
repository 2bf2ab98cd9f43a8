#include "host/system/system.h"

#include <objbase.h>

#include <cstdlib>

#include "files/fs/file.h"
#include "host/engine/engine.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

constexpr POINT kNowhere = {-32000, -32000};
constexpr int32_t kLastSerialPort = 99;

struct KnownVersion {
    DWORD major;
    DWORD minor;
    SystemVersion version;
};

/// The first that the running system reaches counts.
constexpr KnownVersion kKnownVersions[] = {
    {6, 3, SystemVersion::kWindows81}, {6, 2, SystemVersion::kWindows8},   {6, 1, SystemVersion::kWindows7},
    {6, 0, SystemVersion::kVista},     {5, 2, SystemVersion::kServer2003}, {5, 1, SystemVersion::kXP},
};

bool IsAtLeast(const KnownVersion& known) {
    OSVERSIONINFOEXW wanted = {};
    wanted.dwOSVersionInfoSize = sizeof wanted;
    wanted.dwMajorVersion = known.major;
    wanted.dwMinorVersion = known.minor;
    const ULONGLONG conditions = ::VerSetConditionMask(
        ::VerSetConditionMask(0, VER_MAJORVERSION, VER_GREATER_EQUAL), VER_MINORVERSION, VER_GREATER_EQUAL);
    return ::VerifyVersionInfoW(&wanted, VER_MAJORVERSION | VER_MINORVERSION, conditions);
}

/// No Windows before XP runs 64-bit code, so the older versions need no test.
SystemVersion DetectSystemVersion() {
    for (const KnownVersion& known : kKnownVersions) {
        if (IsAtLeast(known)) return known.version;
    }
    return static_cast<SystemVersion>(mac::Gestalt(mac::kGestaltSystemVersion));
}

}  // namespace

VSystem* gSystem = nullptr;

VSystem::VSystem()
    : main_window_(mac::GetMainWindowRecord()),
      owns_com_(SUCCEEDED(::CoInitialize(nullptr))),
      last_click_{.where = kNowhere, .ticks = GetTicks(), .number = 1} {
    ReadLocaleSettings();
}

VSystem::~VSystem() {
    SetLastBrowsedFolder(nullptr);
    if (owns_com_) ::CoUninitialize();
}

void VSystem::SetLastBrowsedFolder(void* item_list) {
    ::CoTaskMemFree(last_browsed_folder_);
    last_browsed_folder_ = item_list;
}

SystemVersion VSystem::GetSystemVersion() {
    static const SystemVersion version = DetectSystemVersion();
    return version;
}

std::unique_ptr<VFile> VSystem::GetApplicationFile() {
    wchar_t path[MAX_PATH];
    const DWORD length = ::GetModuleFileNameW(nullptr, path, MAX_PATH);
    if (length == 0 || length == MAX_PATH) return nullptr;
    return std::make_unique<VFile>(std::wstring_view(path, length));
}

void VSystem::Beep() {
    mac::SysBeep(0);
}

int32_t VSystem::GetRandomInRange(int32_t low, int32_t high) {
    const int64_t fraction = mac::Random() - INT16_MIN;
    return static_cast<int32_t>(low + fraction * std::abs(int64_t{high} - low) / (UINT16_MAX + 1));
}

bool VSystem::ListSerialPorts(VArrayLong& numbers, VArrayString& names) {
    numbers.Clear();
    names.Clear();
    for (int32_t number = 1; number <= kLastSerialPort; ++number) {
        const std::wstring name = L"COM" + std::to_wstring(number);
        // Without the device prefix, names from COM10 on would be those of files.
        const HANDLE port = ::CreateFileW((L"\\\\.\\" + name).c_str(), GENERIC_READ | GENERIC_WRITE, 0,
                                          nullptr, OPEN_EXISTING, 0, nullptr);
        if (port == INVALID_HANDLE_VALUE) continue;
        ::CloseHandle(port);
        numbers.AppendLong(number);
        names.AppendText(name);
    }
    return true;
}

void VSystem::Alert(const VStringView& text) {
    gEngine->Alert(text);
}

void VSystem::AlertResourceString(VResourceFile& file, int16_t list, int16_t item) {
    gEngine->AlertResourceString(file, list, item);
}

bool VSystem::ChooseColor(uint32_t& color, std::wstring_view prompt) {
    return gEngine->ChooseColor(color, prompt);
}

UINT_PTR CALLBACK VSystem::DialogTitleHook(HWND dialog, UINT message, WPARAM, LPARAM structure) {
    constexpr size_t kTitleWord = 6;
    if (message == WM_INITDIALOG)
        ::SetWindowTextA(dialog, reinterpret_cast<const char* const*>(structure)[kTitleWord]);
    return 0;
}

}  // namespace oldpack
