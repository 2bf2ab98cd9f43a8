// New, Open and Save as the user knows them: with dialogs, and with alerts in place of errors.
#pragma once

#include <string_view>

#include "core/framework.h"
#include "core/may_run_host.h"

namespace oldpack {
class VFile;
}
class tsTessera;

/// The 'FGET' resource with the kinds of file that can be opened.
inline constexpr int16_t kOpenTypeList = 12256;

enum class tsSaveAs { kDocument, kTemplate, kExport };

MAY_RUN_HOST void DoOpen(tsTessera& sheet);
/// New, Save and Save As answer false when the user cancels, or when saving fails.
MAY_RUN_HOST bool DoNew(tsTessera& sheet);
MAY_RUN_HOST bool DoSave(tsTessera& sheet);
MAY_RUN_HOST bool SaveWithDialog(tsTessera& sheet, tsSaveAs save_as);

/// Makes the document the template of that name, after a question if there is one already.
MAY_RUN_HOST void SaveAsTemplate(tsTessera& sheet, std::wstring_view name);
/// Lets the user choose a table and lay out the sheet's report, and inserts it at the current cell.
MAY_RUN_HOST void DoImportReport(tsTessera& sheet);

/// Asks about a modified document and saves it if the user wishes. True when it may now be given up, as it
/// always may when the sheet's settings want no question.
[[nodiscard]] MAY_RUN_HOST bool SaveIfWanted(tsTessera& sheet, bool allow_cancel = true);

/// Tells the host's program which file was chosen; `file` is null for none.
void ReportChosenFile(const VFile* file);
