/*
 * Fills the process-wide state of the spreadsheet when the package is constructed, empties it in
 * the destructor, and answers the host's requests in between. The host's tokens and separators go
 * into gHostSyntax, where IsFormulaText, for one, finds the formula prefix. The creation methods
 * differ only in the class that they have MakeArea construct.
 */
#include "plugin/tessera_package.h"

#include "area/design_area.h"
#include "area/output_area.h"
#include "area/printing_area.h"
#include "area/sheet_area.h"
#include "commands/dispatcher.h"
#include "dialogs/search/search_dialog.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "model/formula/syntax/name_tables.h"
#include "model/host_syntax.h"
#include "values/strings/text.h"

namespace {

constexpr int16_t kToolIcon = 12552;

std::wstring Keyword(HostToken token) {
    VStr<4> keyword;
    gEngine->GetHostToken(token, keyword);
    return keyword.ToWide();
}

// Asks gEngine and gSystem, so both services must be there before a package is constructed. The
// separators are those of that moment; a later change of locale does not reach this copy.
tsHostSyntax ReadHostSyntax() {
    return {.interprocess_prefix = Keyword(HostToken::kInterprocessPrefix),
            .formula_prefix = Keyword(HostToken::kFormulaPrefix),
            .table_open = Keyword(HostToken::kTableOpen),
            .table_close = Keyword(HostToken::kTableClose),
            .index_open = Keyword(HostToken::kIndexOpen),
            .index_close = Keyword(HostToken::kIndexClose),
            .decimal_separator = gSystem->Locale().decimal_separator,
            .thousands_separator = gSystem->Locale().thousands_separator};
}

// The kind is tested before anything is constructed, so a foreign kind gets null and leaves the
// parameters untouched.
template <typename Area>
std::unique_ptr<IAreaObject> MakeArea(int32_t kind, AreaParameters& parameters) {
    if (kind != kSheetAreaKind) return nullptr;
    return std::make_unique<Area>(kind, parameters);
}

}  // namespace

tsPackage::tsPackage(StartupRecord& startup) : VPackage(startup) {
    tsSearchDialog::ClearCriteria();
    LoadFunctionNameTables();
    gHostSyntax = ReadHostSyntax();
}

// The body runs before shared_ and the base class are destroyed. With gHostSyntax emptied,
// IsFormulaText knows only the equals sign.
tsPackage::~tsPackage() {
    tsSearchDialog::ClearCriteria();
    FreeFunctionNameTables();
    gHostSyntax = {};
}

int16_t tsPackage::GetPlugInToolIconID(int32_t kind) const {
    return kind == kSheetAreaKind ? kToolIcon : 0;
}

VPackage::NewArea tsPackage::DoCreatePlugIn(int32_t kind, AreaParameters& parameters) {
    return MakeArea<tsPlugIn>(kind, parameters);
}

VPackage::NewArea tsPackage::DoCreateDesignPlugIn(int32_t kind, AreaParameters& parameters) {
    return MakeArea<tsDesignPlugIn>(kind, parameters);
}

VPackage::NewArea tsPackage::DoCreateOutputPlugIn(int32_t kind, AreaParameters& parameters) {
    return MakeArea<tsOutputPlugIn>(kind, parameters);
}

VPackage::NewArea tsPackage::DoCreatePrintingPlugIn(int32_t kind, AreaParameters& parameters) {
    return MakeArea<tsPrintingPlugIn>(kind, parameters);
}

// The untyped pointer is read as an array of pointers, whose entries the dispatcher cannot
// replace.
void tsPackage::DoCommand(int32_t selector, void* parameters, void* result) {
    DispatchCommand(selector, static_cast<void* const*>(parameters), result);
}

bool tsPackage::SwapResource(uint8_t /*to_native*/, OSType type, int32_t /*size*/, void* /*data*/) {
    // Mere text, which is the same in either byte order.
    return type == FourCC("SYLK");
}
