// What the dialogs share in which the user chooses either a field or a formula, on the two pages of "vTab".
#pragma once

#include "abi/host_value.h"
#include "forms/dialog/dial_orbis.h"

namespace oldpack {

enum class VSourcePage : int16_t { kField = 1, kFormula = 2 };

void FillSourceTabs(VHostForm& form);
void ShowSourcePage(VHostForm& form, VSourcePage page);
[[nodiscard]] VSourcePage GetSourcePage(const VHostForm& form);

/// Hides the dialog while the host's editor works on the text of an object. Answers the compiled formula,
/// which is the caller's, or null when the user cancels.
[[nodiscard]] HostHandle EditFormulaIn(VDialOrbis& dialog, VHostForm::Name object);

}  // namespace oldpack
