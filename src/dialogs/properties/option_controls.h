#pragma once

#include <string>

#include "core/framework.h"
#include "sheet/view/display_options.h"

namespace oldpack {
class VHostForm;
}

/// The object of the advanced properties' form that holds the option.
[[nodiscard]] std::string ValueObjectOf(tsDisplayOption option);

/// Sets the other objects that show the option, or that depend on it.
void ShowOptionInControls(VHostForm& form, tsDisplayOption option, int32_t value);
