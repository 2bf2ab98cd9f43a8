#include "plugin/tessera_package.h"

#include "files/fs/file.h"
#include "files/fs/folder.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "model/formula/syntax/name_tables.h"
#include "model/host_syntax.h"
#include "values/strings/text.h"

namespace {

constexpr int16_t kToolIcon = 12552;

/// An empty resource in the preferences: documents of older formats are converted without asking.
constexpr OSType kConversionMarker = FourCC("COCD");

std::wstring Keyword(HostToken token) {
    VStr<4> keyword;
    gEngine->GetHostToken(token, keyword);
    return keyword.ToWide();
}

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

bool IsIndexOf(int32_t number, const auto& table) {
    return number >= 0 && number < std::ssize(table);
}

}  // namespace

tsPackage::tsPackage(StartupRecord& startup) : VPackage(startup) {
    // TODO: clear the settings of the search and replace dialogs, once there are such dialogs.
    LoadFunctionNameTables();
    gHostSyntax = ReadHostSyntax();
}

tsPackage::~tsPackage() {
    FreeFunctionNameTables();
    gHostSyntax = {};
}

int16_t tsPackage::GetPlugInToolIconID(int32_t kind) const {
    return kind == kSheetAreaKind ? kToolIcon : 0;
}

std::wstring tsPackage::ResolveDocumentPath(std::wstring_view path) {
    if (const auto folder = VFile(path).GetParent(); folder && folder->Exists()) return std::wstring(path);
    VText host_file;
    gEngine->GetHostFilePath(host_file);
    const auto host_folder = VFile(host_file.View()).GetParent();
    return host_folder ? host_folder->GetPathString() + std::wstring(path) : std::wstring(path);
}

std::optional<tsPackage::GridSize> tsPackage::GetDefaultGridSize() const {
    const GridSize size = {options_.default_columns, options_.default_rows};
    if (size.columns == tsPackageOptions::kUnset || size.rows == tsPackageOptions::kUnset)
        return std::nullopt;
    return size;
}

void tsPackage::SetDefaultGridSize(GridSize size) {
    options_.default_columns = size.columns;
    options_.default_rows = size.rows;
}

tsPackage::AreaSize tsPackage::GetDefaultAreaSize() const {
    return {options_.default_area_width, options_.default_area_height};
}

std::wstring tsPackage::MakeNewAreaTitle() {
    return MessageText(tsMessage::kUntitled) + std::to_wstring(static_cast<int16_t>(++title_counter_));
}

VEngineCallback* tsPackage::GetGlobalCallback(int32_t command) const {
    return IsIndexOf(command, command_callbacks_) ? command_callbacks_[command].get() : nullptr;
}

void tsPackage::SetGlobalCallback(int32_t command, std::unique_ptr<VEngineCallback> callback) {
    if (IsIndexOf(command, command_callbacks_)) command_callbacks_[command] = std::move(callback);
}

VEngineCallback* tsPackage::GetGlobalEventCallback(int32_t event) const {
    return IsIndexOf(event, event_callbacks_) ? event_callbacks_[event].get() : nullptr;
}

void tsPackage::SetGlobalEventCallback(int32_t event, std::unique_ptr<VEngineCallback> callback) {
    if (IsIndexOf(event, event_callbacks_)) event_callbacks_[event] = std::move(callback);
}

bool tsPackage::MustAskBeforeConverting() {
    if (!options_.ask_before_converting) return false;
    VMacResFile* preferences = GetPreferencesFile();
    if (preferences &&
        preferences->ResourceExists(kConversionMarker, static_cast<int16_t>(GetResourceID()))) {
        options_.ask_before_converting = false;
    }
    return options_.ask_before_converting;
}

void tsPackage::RememberToConvert() {
    options_.ask_before_converting = false;
    if (VMacResFile* preferences = GetPreferencesFile()) {
        preferences->AddResource(kConversionMarker, static_cast<int16_t>(GetResourceID()), {}, {});
        preferences->UpdateFile();
    }
}
