#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "core/object.h"
#include "core/ref_countable.h"
#include "values/intl/intl_manager.h"
#include "values/intl/keyboard_manager.h"
#include "values/intl/script_groups.h"

namespace oldpack {

/// Makes and keeps one manager a language and one set of conversion tables a script group.
class VIntlManagerRoot : public VObject {
public:
    /// Becomes `gIntlRoot`. The default manager speaks `language`, or English when that has no tables.
    explicit VIntlManagerRoot(int32_t language);
    ~VIntlManagerRoot() override;

    /// Takes over the host's keyboard settings and makes the default language the current one.
    void Activate();

    /// The manager of a language, made on first use.
    [[nodiscard]] VRef<VIntlMgr> GetConverter(int32_t language);
    /// Null when the manager of that language has not been made yet.
    [[nodiscard]] VRef<VIntlMgr> FindConverter(int32_t language) const;
    /// Asked of the host on first use. None for an unknown group, or when the host has no tables for it.
    [[nodiscard]] VRef<VIntlConverterData> GetConverterData(int32_t script_group);

    /// Makes the manager of that language the one that GetDefaultIntlMgr answers.
    void SetDefault(int32_t language);

    /// The language in which the user types.
    void SetCurrent(int32_t language);
    [[nodiscard]] VRef<VIntlMgr> GetCurrent() const { return current_; }

    [[nodiscard]] VKeyboardManager& Keyboard() { return keyboard_; }

    /// Whether the system's own script takes two bytes for some characters.
    [[nodiscard]] bool IsDoubleByteSystem() const { return double_byte_system_; }

private:
    VRef<VIntlMgr> AddManager(int32_t key, int32_t language, int32_t fallback_language);

    std::array<VRef<VIntlConverterData>, kScriptGroupCount> converter_data_;
    std::map<int32_t, VRef<VIntlMgr>> managers_;
    VRef<VIntlMgr> current_;
    VKeyboardManager keyboard_;
    bool double_byte_system_;
};

/// Set between `InitIntl` and `DeinitIntl`.
extern VIntlManagerRoot* gIntlRoot;

}  // namespace oldpack
