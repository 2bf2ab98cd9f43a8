#pragma once

#include <optional>
#include <string>

#include "abi/mac_layer/system.h"
#include "abi/win32.h"
#include "core/object.h"
#include "host/system/font_catalog.h"
#include "values/intl/locale_settings.h"
#include "values/strings/string_view.h"

namespace oldpack {

class VArrayLong;
class VDateInMem;
class VFile;
class VFolder;
class VHourInMem;
struct VRect;
class VResourceFile;

enum class SystemVersion : uint32_t {
    kUnknown = 0,
    kWin32s = 1,
    kNT3 = 2,
    kWindows3 = 3,
    kNT4 = 4,
    kWindows95 = 5,
    k2000 = 6,
    kXP = 7,
    kVista = 8,
    kServer2003 = 9,
    kWindows7 = 10,
    kWindows8 = 11,
    kWindows81 = 12,
};

enum class MacCharClass {
    kPrintable = 0,
    kAlphanumeric = 1,  ///< With accented letters and "_".
    kAlphabetic = 2,    ///< With accented letters and "_".
    kAsciiAlphanumeric = 3,
    kAsciiAlphabetic = 4,
    kDigit = 5,
};

enum class NameLength { kFull, kAbbreviated };

struct LocalDateTime {
    uint16_t year, month, day;
    uint16_t day_of_week;  ///< 0 is Sunday.
    uint16_t hour, minute, second, millisecond;
};

/// The holder of the input method's document; it has no state on Windows.
class VTSMTEDoc : public VObject {};

/// Answers questions about the machine, the user's settings and the input devices.
/// Each topic below is defined in the file that its heading names.
class VSystem : public VObject {
public:
    // ---- The machine: system.cpp ----

    /// Initialises COM for the calling thread, until destruction.
    VSystem();
    ~VSystem() override;

    [[nodiscard]] static SystemVersion GetSystemVersion();
    /// The host's executable; null when its path cannot be read.
    [[nodiscard]] static std::unique_ptr<VFile> GetApplicationFile();
    static void Beep();
    /// From `low` up to, but without, `low` + |`high` - `low`|.
    [[nodiscard]] static int32_t GetRandomInRange(int32_t low, int32_t high);
    /// The ports COM1 to COM99 that can be opened now.
    static bool ListSerialPorts(VArrayLong& numbers, VArrayString& names);

    static void Alert(const VStringView& text);
    static void AlertResourceString(VResourceFile& file, int16_t list, int16_t item);
    static bool ChooseColor(uint32_t& color, std::wstring_view prompt = {});
    /// A hook for the common dialogs that titles one with the seventh word of its structure.
    static UINT_PTR CALLBACK DialogTitleHook(HWND dialog, UINT message, WPARAM, LPARAM structure);

    // ---- Clocks: system_time.cpp ----

    /// Sixtieths of a second since the machine started.
    [[nodiscard]] static uint32_t GetTicks();
    /// The delay before a help tip, in ticks.
    [[nodiscard]] static constexpr uint32_t GetHoverTime() { return 30; }
    [[nodiscard]] static uint32_t GetDoubleClickTime();
    [[nodiscard]] static uint32_t GetCaretBlinkTime();

    [[nodiscard]] static LocalDateTime GetDateTime();
    static void GetLocalDateAndTime(VDateInMem& date, VHourInMem& time);
    /// Seconds from the start of 1970 to `local`.
    [[nodiscard]] static uint32_t GetLocalSeconds(const LocalDateTime& local = GetDateTime());
    [[nodiscard]] static FILETIME GetFileTimeNow();
    /// The seconds by which local time is ahead of universal time.
    [[nodiscard]] static int32_t GetUTCOffset();
    /// Moves a local date and time by `seconds`; leaves both unchanged outside the C library's calendar.
    static void AddTime(VDateInMem& date, VHourInMem& time, int32_t seconds);
    static void LocalToUniversal(VDateInMem& date, VHourInMem& time, int32_t offset = GetUTCOffset());
    static void UniversalToLocal(VDateInMem& date, VHourInMem& time, int32_t offset = GetUTCOffset());

    // ---- Keyboard and mouse: system_input.cpp ----

    [[nodiscard]] static bool IsShiftKeyDown();
    [[nodiscard]] static bool IsControlKeyDown();
    [[nodiscard]] static bool IsAltKeyDown();
    [[nodiscard]] static bool IsCapsLockOn();
    [[nodiscard]] static bool IsNumLockOn();
    [[nodiscard]] static bool IsAnyKeyDown(bool without_modifiers);
    /// The buttons also count as down when pressed since the last query.
    [[nodiscard]] static bool IsLeftButtonDown();
    [[nodiscard]] static bool IsRightButtonDown();
    [[nodiscard]] static bool IsMouseDown();
    /// Screen coordinates.
    [[nodiscard]] static POINT GetMousePosition();

    /// The number of a click in its series, 2 for a double click. A mouse-up answers 0 and changes nothing.
    uint32_t CountClick(POINT where, uint32_t ticks, bool is_mouse_up = false);
    /// Has the next click begin another series, as something else lies under the mouse.
    void EndClickSeries() { last_click_.number = 0; }
    [[nodiscard]] POINT GetLastClickPosition() const { return last_click_.where; }

    // ---- The screen and the main window: system_screen.cpp ----

    /// One pixel less than the primary screen each way.
    [[nodiscard]] static VRect GetScreenRect();
    [[nodiscard]] static VRect GetPrimaryScreenRect();
    [[nodiscard]] static int32_t GetScreenWidth();
    [[nodiscard]] static int32_t GetScreenHeight();
    [[nodiscard]] static constexpr bool HasScreen() { return true; }
    [[nodiscard]] static int32_t GetMenuBarHeight();
    /// The screen that `rect` overlaps most; the main one when it overlaps none.
    [[nodiscard]] static mac::ScreenDevice GetBestScreen(const RECT& rect);
    [[nodiscard]] static std::optional<mac::ScreenDevice> GetScreenAt(POINT point);

    [[nodiscard]] HWND GetMainWindow() const;
    [[nodiscard]] HINSTANCE GetMainInstance() const;
    /// Screen coordinates.
    [[nodiscard]] VRect GetMainClientRect() const;
    /// The largest frame inside the main window for a window with these insets.
    [[nodiscard]] VRect GetZoomRect(const RECT& frame_insets) const;

    // ---- The user's locale: system_locale.cpp ----

    [[nodiscard]] const LocaleSettings& Locale() const { return locale_; }
    void ReadLocaleSettings(LCID locale = LOCALE_USER_DEFAULT);
    [[nodiscard]] int32_t GetFirstDayOfWeek() const { return locale_.first_day_of_week; }
    /// Days from 0 (Sunday) to 6 and months from 1 to 12; any other number clears `name`.
    static void GetDayName(int32_t day, NameLength length, VString& name);
    static void GetMonthName(int32_t month, NameLength length, VString& name);
    void GetBooleanWord(VString& word, bool value);
    /// `character` is Mac Roman.
    [[nodiscard]] static bool IsCharOfClass(uint8_t character, MacCharClass char_class);
    static void SetDefaultConverter(int32_t code);

    // ---- Fonts: system_fonts.cpp ----

    void BuildFontNameLists() { fonts_.Build(); }
    /// All fonts, or the outline fonts only.
    [[nodiscard]] const VArrayString& GetFontNameList(bool all_fonts) const;
    /// With `create`, an unknown name gets a record that holds nothing but the name.
    ENUMLOGFONTW* FindFontRecord(std::wstring_view face_name, bool create);
    void DisposeFontCache() { fonts_.Clear(); }
    [[nodiscard]] static int CompareFontRecords(const ENUMLOGFONTW& first, const ENUMLOGFONTW& second);

    [[nodiscard]] static int16_t GetFontNumber(const VStringView& name);
    /// With `use_system_font`, the numbers 0 and 1 name the font of Windows' messages.
    static void GetFontName(int16_t number, VString& name, bool use_system_font);

    // ---- File dialogs with the type list of an 'FGET' or 'FPUT' resource: system_file_dialogs.cpp ----

    struct ChosenFile {
        /// Null when the user cancelled.
        std::unique_ptr<VFile> file;
        /// The main kind of the chosen entry. After a cancelled open dialog it is 0.
        OSType kind = 0;
    };

    /// A start folder that does not exist is ignored.
    static ChosenFile GetFile(VResourceFile& resources, int16_t id, VFolder* start_folder = nullptr);
    static ChosenFile PutFile(std::wstring_view proposed_name, VResourceFile& resources, int16_t id,
                              VFolder* start_folder = nullptr);
    static ChosenFile GetFileFromResource(VResourceFile& resources, std::wstring_view resource_name,
                                          VFolder* start_folder = nullptr);
    static ChosenFile PutFileFromResource(std::wstring_view proposed_name, VResourceFile& resources,
                                          std::wstring_view resource_name, VFolder* start_folder = nullptr);
    /// Takes over the shell's item list of the folder last chosen in the folder dialog, or null.
    void SetLastBrowsedFolder(void* item_list);

private:
    struct Click {
        POINT where;
        uint32_t ticks;
        uint32_t number;
    };

    const mac::MainWindowRecord* main_window_;
    bool owns_com_;
    Click last_click_;
    LocaleSettings locale_;
    std::wstring false_word_;
    std::wstring true_word_;
    VFontCatalog fonts_;
    void* last_browsed_folder_ = nullptr;
    VTSMTEDoc input_method_document_;
};

/// Exists from start-up to shut-down.
extern VSystem* gSystem;

}  // namespace oldpack
