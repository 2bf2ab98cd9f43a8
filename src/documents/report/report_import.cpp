/*
 * Gets a report's result as SYLK data and passes it to `InsertSylkAtCell`. `ImportReportFile`
 * first has to load the report from the stream and bind it to a table.
 */
#include "documents/report/report_import.h"

#include "documents/import_target.h"
#include "host/engine/engine.h"
#include "host/engine/engine_report.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

void InsertReportData(tsTessera& sheet, const VEngineReport& report, const tsSylkInsertion& insertion) {
    VText data;
    RequireDirectly(report.GetReportData(data), kErrorCommandFailed);
    InsertSylkAtCell(sheet, data.ToBytes(CharSet::kAnsi), insertion);
}

void ImportReportData(tsTessera& sheet, const VEngineReport& report) {
    InsertReportData(sheet, report, {sheet.HasCurrentCell() ? sheet.GetCurrentCell() : tsCellPosition{1, 1}});
}

void ImportReportFile(tsTessera& sheet, VStream& stream) {
    const std::vector<uint8_t> layout = ReadRest(stream);
    tsSheetOwner* area = sheet.GetArea();
    // Without an area there is nobody to ask, which ends the import just as cancelling does,
    // before the sheet is touched.
    const std::optional<int16_t> table = area ? area->AskTable(gEngine->GetDefaultTable()) : std::nullopt;
    if (!table) return;

    VEngineReport report(*table);
    RequireDirectly(report.LoadFromData(layout), kErrorBadDocumentKind);
    // Only this way replaces the document, so the result starts at A1.
    InsertReportData(sheet, report, {.cell = {1, 1}, .replace_document = true});
}
