#include "values/intl/keyboard_manager.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <utility>

#include "abi/keyboard_settings.h"
#include "values/host_services.h"
#include "values/intl/intl_manager.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

constexpr UINT kLayoutFlags = KLF_ACTIVATE | KLF_SUBSTITUTE_OK | KLF_REPLACELANG;
constexpr int32_t kJapaneseLanguage = MAKELANGID(LANG_JAPANESE, SUBLANG_DEFAULT);

std::wstring TextOfField(const wchar_t* field) {
    return {field, std::find(field, field + KeyboardRecord::kTextSize, 0)};
}

VKeyboardInfo ReadKeyboard(std::span<const uint8_t> bytes) {
    KeyboardRecord record = {};
    std::memcpy(&record, bytes.data(), std::min(bytes.size(), sizeof record));
    return {{TextOfField(record.name), record.first_number, record.second_number,
             TextOfField(record.second_text), record.small_number},
            TextOfField(record.third_text)};
}

void PrepareInputMethod(bool open) {
    const HWND window = ::GetForegroundWindow();
    const HIMC context = ::ImmGetContext(window);
    if (!context) return;
    ::ImmSetConversionStatus(context, IME_CMODE_NATIVE | IME_CMODE_FULLSHAPE, IME_SMODE_NONE);
    if (open) ::ImmSetOpenStatus(context, TRUE);
    ::ImmReleaseContext(window, context);
}

}  // namespace

void LoadKeyboardRecords(VKeyboardSettingsV2& settings, const KeyboardBlock& block) {
    if (block.version < 1) return;
    settings.version = block.version;
    settings.second_value = block.second_value;
    settings.third_value = block.third_value;
    if (!block.records || block.record_size < static_cast<int32_t>(offsetof(KeyboardRecord, third_text)))
        return;

    const auto* record = static_cast<const uint8_t*>(block.records);
    for (int32_t left = block.record_count; left > 0; --left, record += block.record_size) {
        settings.keyboards.push_back(ReadKeyboard({record, static_cast<size_t>(block.record_size)}));
    }
}

void VKeyboardManager::LoadSettings() {
    settings_ = std::make_unique<VKeyboardSettingsV2>();
    ReadHostKeyboardSettings([&](const KeyboardBlock& block) { LoadKeyboardRecords(*settings_, block); });
}

void VKeyboardManager::StoreSettings(bool to_host) {
    if (!settings_) settings_ = std::make_unique<VKeyboardSettingsV2>();
    if (to_host) RegisterKeyboardSettings(settings_.get());
}

std::optional<bool> VKeyboardManager::UsesAutomaticFonts() const {
    if (!settings_ || settings_->third_value == VKeyboardSettingsV2::kNotSet) return std::nullopt;
    return settings_->third_value != 0;
}

void VKeyboardManager::SetLanguage(int32_t language) {
    if (std::exchange(last_language_, language) == language) return;
    const bool is_default = language == kUserLanguage || language == kUnsetLanguage;
    VText layout;
    layout.FromLongFormatted(is_default ? GetDefaultIntlMgr().GetLCID() : language, NumberFormat::kHex8);
    if (::LoadKeyboardLayoutW(layout.GetCPointer(), kLayoutFlags)) {
        PrepareInputMethod(language == kJapaneseLanguage);
    }
}

HKL VKeyboardManager::RestoreInitialLayout() const {
    return ::ActivateKeyboardLayout(initial_layout_, kLayoutFlags | KLF_SETFORPROCESS);
}

}  // namespace oldpack
