/*
 * Converts names of host variables between their written form, their stored form and a key for
 * comparison. The scope is kept apart from the bare name, and the prefix is put back only for
 * interprocess variables.
 */
#include "sheet/links/sources/variable_name.h"

#include "model/host_syntax.h"
#include "model/language_error.h"
#include "model/stored_data.h"
#include "sheet/links/sources/host_state.h"
#include "values/streams/stream.h"
#include "values/strings/byte_string.h"

tsVariableName tsVariableName::Parse(const VStringView& name) {
    const ScopedName parsed = ParseVariableScope(name.View(), VariableScope::kFromName);
    return {VStr<kLongest>(parsed.name), parsed.scope};
}

tsVariableName tsVariableName::Read(VStream& stream) {
    tsVariableName name;
    name.scope = static_cast<VariableScope>(stream.GetWord());
    name.bare.LoadFromStream(stream);
    CheckStream(stream);
    // The stored number was cast unchecked, so one outside the known scopes is refused here.
    if (name.scope < VariableScope::kLocal || name.scope > VariableScope::kInterprocess) {
        throw tsLanguageError(kErrorDamagedData);
    }
    return name;
}

VText tsVariableName::GetDisplayName() const {
    if (scope != VariableScope::kInterprocess) return VText(bare.View());
    return VText(gHostSyntax.interprocess_prefix + bare.ToWide());
}

size_t tsVariableName::GetKey() const {
    VText name = GetDisplayName();
    name.ToUpperCase();
    return HashOf(&name);
}

tsVariableName tsVariableName::WithoutIndex() const {
    // Turns "list{3}" into "list"; a name without a brace stays whole.
    return {VStr<kLongest>(bare.View().substr(0, bare.View().find(L'{'))), scope};
}

void WriteHostName(const VStringView& name, VStream& stream) {
    const VMacStr<tsVariableName::kLongest> narrow(name);
    // Converted there and back, the name must be unchanged, or the narrow form would lose letters.
    if (VStr<tsVariableName::kLongest>(narrow).View() == name.View()) {
        narrow.SaveToStream(stream);
    } else {
        VStr<tsVariableName::kLongest>(name).SaveToStream(stream);
    }
}
