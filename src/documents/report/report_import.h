// Filling a sheet from a report that the host computes. All of these throw `tsLanguageError`.
#pragma once

#include "core/framework.h"
#include "documents/sylk/sylk_import.h"

namespace oldpack {
class VEngineReport;
}

/// Inserts the report's result. Not getting one is an error.
void InsertReportData(tsTessera& sheet, const VEngineReport& report, const tsSylkInsertion& insertion);
/// Inserts the report's result at the current cell, or at A1 without one. Not getting one is an error.
void ImportReportData(tsTessera& sheet, const VEngineReport& report);

/// Asks the user for a table, and runs over it the report that fills the rest of the open stream. The result
/// becomes a new document. Nothing changes when the user cancels.
void ImportReportFile(tsTessera& sheet, VStream& stream);
