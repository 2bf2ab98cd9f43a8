#pragma once

#include <string>

#include "abi/four_cc.h"
#include "sheet/links/sources/variable_name.h"
#include "views/commands/command_id.h"

/// The host's programs and documents know these numbers.
enum class tsControlKind : int32_t { kNone, kPushButton, kRadioButton, kCheckBox, kDropDown, kComboBox };

/// What a cell control is, and what it is bound to.
struct tsControlSettings {
    static constexpr OSType kCode = FourCC("TSCC");
    static constexpr CommandID kCommand = 10000;
    static constexpr int32_t kWholeVariable = -1;
    static constexpr int32_t kLongestText = 40;

    /// `reference` is a variable's name, with the prefix of its scope and perhaps an element in braces.
    [[nodiscard]] static tsControlSettings Make(tsControlKind kind, const VStringView& reference,
                                                const VStringView& method, const VStringView& title);
    /// Reads what `Write` has written, from behind the code. Throws `tsLanguageError`.
    [[nodiscard]] static tsControlSettings Read(VStream& stream);
    /// Writes the code and the settings.
    void Write(VStream& stream) const;

    [[nodiscard]] tsVariableName GetVariable() const { return {VStr<tsVariableName::kLongest>(name), scope}; }
    /// Whether the control shows the elements of an array to choose from.
    [[nodiscard]] bool HasList() const { return kind >= tsControlKind::kDropDown; }

    tsControlKind kind = tsControlKind::kNone;
    VariableScope scope = VariableScope::kProcess;
    std::wstring name;  ///< Without prefix and element.
    int32_t element = kWholeVariable;
    std::wstring method;
    std::wstring title;
};
