#pragma once

#include <string>

#include "core/value.h"
#include "model/cells/range.h"
#include "values/strings/text.h"

class tsTessera;

/// A cell's content as the editors show it: without the display formats of its style, and so that entering it
/// gives the same content.
[[nodiscard]] VText GetEditingText(tsTessera& sheet, tsCellPosition cell, const VValue& content);

/// What the editors insert for a built-in function, counted from 1: its name and its parentheses.
[[nodiscard]] std::wstring GetFunctionUsage(int16_t item);
