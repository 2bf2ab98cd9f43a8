/*
 * Keeps a sheet's print settings and its print sessions. The print area is part of the settings,
 * and changing it marks the sheet as modified, while replacing the settings as a whole only
 * requests a redraw.
 */
#include "sheet/printing/sheet_printing.h"

#include "graphics/print/print_session.h"
#include "host/engine/engine.h"
#include "sheet/tessera.h"

tsSheetPrinting::tsSheetPrinting(tsTessera& sheet) : sheet_(sheet) {}

tsSheetPrinting::~tsSheetPrinting() = default;

void tsSheetPrinting::SetPrintSettings(const tsPrintSettings& settings) {
    settings_ = settings;
    sheet_.RequestRedraw();
}

void tsSheetPrinting::SetPrintAreaFromSelection() {
    settings_.print_area = tsRangeList(sheet_.GetSelection());
    sheet_.SetModified();
}

void tsSheetPrinting::ClearPrintArea() {
    settings_.print_area.DeleteAll();
    sheet_.SetModified();
}

void tsSheetPrinting::SelectPrintArea() {
    sheet_.SelectRanges(settings_.print_area);
}

const std::shared_ptr<VPrintSession>& tsSheetPrinting::GetPrintSession() {
    if (!session_) session_ = std::make_shared<VPrintSession>(gEngine->GetCurrentPrinterName());
    return session_;
}

void tsSheetPrinting::SetPrintSession(std::unique_ptr<VPrintSession> session) {
    // A job that still runs keeps the former session alive by its own pointer. After a null,
    // `GetPrintSession` makes a new one.
    session_ = std::move(session);
}

void tsSheetPrinting::DeleteSessions() {
    session_.reset();
    listing_session_.reset();
}
