#pragma once

#include <memory>
#include <string>

#include "core/value.h"
#include "model/cells/range.h"
#include "values/strings/text.h"

class tsTessera;

/// A cell's content as the editors show it: without the display formats of its style, and so that entering it
/// gives the same content.
[[nodiscard]] VText GetEditingText(tsTessera& sheet, tsCellPosition cell, const VValue& content);

/// What an edited text is entered as. A date with a time remains one, whereas such a text is a text
/// elsewhere. So does a time where 10.11.12 could be a date too.
[[nodiscard]] std::unique_ptr<VValue> ReadEditedText(tsTessera& sheet, tsCellPosition cell,
                                                     std::unique_ptr<VValue> text);

/// What the editors insert for a built-in function, counted from 1: its name and its parentheses.
[[nodiscard]] std::wstring GetFunctionUsage(int16_t item);
