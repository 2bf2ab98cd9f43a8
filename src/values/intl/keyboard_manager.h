#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "abi/win32.h"

struct KeyboardBlock;

namespace oldpack {

/// One keyboard in the earlier form of the host's settings. What its numbers and texts mean is the host's
/// affair.
struct VKeyboardInfo_old {
    std::wstring name;
    int32_t first_number = 0;
    int32_t second_number = -2;
    std::wstring second_text;
    int16_t small_number = 0;
};

struct VKeyboardInfo : VKeyboardInfo_old {
    std::wstring third_text;
};

struct VKeyboardSettingsV2 {
    static constexpr int32_t kNotSet = -1;

    int32_t version = 3;
    int32_t second_value = 1;
    int32_t third_value = kNotSet;
    std::vector<VKeyboardInfo> keyboards;
};

/// Takes the block's values and appends its records. A block of a version below 1 changes nothing.
void LoadKeyboardRecords(VKeyboardSettingsV2& settings, const KeyboardBlock& block);

/// Keeps the host's keyboard settings, and makes the system's layout follow the current language.
class VKeyboardManager {
public:
    using SettingsBlock = std::array<uint8_t, 20>;

    /// Asks the host. Without its answer the settings are empty.
    void LoadSettings();
    /// Makes sure that there are settings, and with `to_host` hands them to the host.
    void StoreSettings(bool to_host);
    /// Null until the settings have been loaded or stored.
    [[nodiscard]] const VKeyboardSettingsV2* GetSettings() const { return settings_.get(); }

    /// Whether text editors choose fonts to suit the characters typed; none when the host has not said.
    [[nodiscard]] std::optional<bool> UsesAutomaticFonts() const;

    /// Switches the layout and the input method, unless the last request was for the same code.
    void SetLanguage(int32_t language);
    /// Goes back to the layout that was active when the manager was made, and answers the one it replaces.
    HKL RestoreInitialLayout() const;

    // Windows has no use for the following.

    [[nodiscard]] static SettingsBlock GetSettingsBlock() { return {}; }
    static bool KeyboardQuery(int32_t, int32_t) { return false; }
    static bool KeyboardQuery2(int32_t, int32_t) { return false; }
    static bool KeyboardNotify(int16_t) { return false; }

private:
    HKL initial_layout_ = ::GetKeyboardLayout(0);
    int32_t last_language_ = 0;
    std::unique_ptr<VKeyboardSettingsV2> settings_;
};

}  // namespace oldpack
