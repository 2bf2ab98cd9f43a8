/*
 * Splits and joins the texts that name array elements: the first opening brace ends the name, and
 * the index runs to the next closing brace or, without one, to the end.
 */
#include "sheet/links/sources/element_reference.h"

#include "values/strings/text.h"

std::wstring SplitElementReference(std::wstring_view reference, int32_t& element) {
    const size_t brace = reference.find(L'{');
    if (brace != reference.npos) {
        const std::wstring_view rest = reference.substr(brace + 1);
        element = oldpack::VText(rest.substr(0, rest.find(L'}'))).GetLong();
    }
    return std::wstring(reference.substr(0, brace));
}

std::wstring JoinElementReference(std::wstring_view name, int32_t element) {
    return std::wstring(name.substr(0, name.find(L'{'))) + L'{' + std::to_wstring(element) + L'}';
}
