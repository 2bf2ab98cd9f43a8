// The document with which an area's new documents start. The host keeps it, or else a file does, under a
// name.
#pragma once

#include <string_view>

class tsTessera;

/// Whether a template is saved with the host rather than as a file.
[[nodiscard]] bool SavesTemplatesInHost();
/// Whether there is a template of that name, which saving would replace.
[[nodiscard]] bool HasSavedTemplate(std::wstring_view name);
/// Makes the document the template of that name. False when that fails, which leaves the old one as it was.
[[nodiscard]] bool SaveTemplate(tsTessera& sheet, std::wstring_view name);

/// Replaces the document by the template, if there is one, as far as it can be read. False when the host has
/// one and does not give it.
[[nodiscard]] bool LoadAreaTemplate(tsTessera& sheet, std::wstring_view name);
