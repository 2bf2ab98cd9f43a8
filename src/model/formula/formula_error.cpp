/*
 * Turns a formula error into the text a cell shows: the number picks an item from one of two
 * string lists, and the error message and a colon go before it.
 */
#include "model/formula/formula_error.h"

#include <limits>

#include "host/plugin_strings.h"
#include "values/strings/string.h"

namespace {

constexpr int16_t kSyntaxErrorList = 12274;
constexpr int16_t kRuntimeErrorList = 12275;
/// Follows the texts of the syntax errors. "$" stands for the function's name.
constexpr int16_t kUnknownFunctionText = 19;

std::wstring ErrorDescription(tsFormulaError error) {
    const bool syntax = error < kFirstRuntimeError;
    // Runtime errors count from 1 in their own list: kWrongKind, 19, gives 19 - 18 = 1, and
    // kCircular, 28, gives 10.
    const uint32_t item =
        static_cast<uint32_t>(error) - (syntax ? 0 : static_cast<uint32_t>(kFirstRuntimeError) - 1);
    // Item 0 is kNone; a number above the 16-bit range would change in the cast below.
    if (item == 0 || item > std::numeric_limits<int16_t>::max()) return {};
    return PlugInString(syntax ? kSyntaxErrorList : kRuntimeErrorList, static_cast<int16_t>(item));
}

}  // namespace

void FormatFormulaErrorText(VString& text, tsFormulaError error, std::wstring_view unknown_function) {
    std::wstring description = ErrorDescription(error);
    // A function name overrides the text for `error`, whichever that is.
    if (!unknown_function.empty()) {
        description = PlugInString(kSyntaxErrorList, kUnknownFunctionText);
        if (const size_t place = description.find(L'$'); place != description.npos)
            description.replace(place, 1, unknown_function);
    }
    text.FromString(MessageText(tsMessage::kError) + L": " + description);
}
