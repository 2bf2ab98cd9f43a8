/*
 * Prints a form's sheet area through an off-screen area: the constructor makes the document
 * manager that fills it, and the band printer measures and paints that area's sheet.
 */
#include "area/printing_area.h"

#include "area/doc_mgr.h"

tsPrintingPlugIn::tsPrintingPlugIn(int32_t kind, AreaParameters& parameters)
    : VPrintingPlugIn(kind, parameters) {
    EnsureDocMgr();
}

tsPrintingPlugIn::~tsPrintingPlugIn() {
    // The members are destroyed only after this body, so the use and the band printer still exist
    // here.
    area_.Dispose();
}

std::unique_ptr<VPlugInDocMgr> tsPrintingPlugIn::CreateDocMgr() {
    return std::make_unique<tsDocMgr>(&area_);
}

// Where a record has no field for its sheet, the form shows the template.
void tsPrintingPlugIn::InitContent(std::span<const uint8_t>) {
    if (!EnsureDocMgr().IsBound()) EnsureDocMgr().LoadDocument();
}

int32_t tsPrintingPlugIn::GetPrintHeight(bool is_first_call) {
    return bands_.GetPrintHeight(is_first_call);
}

void tsPrintingPlugIn::PrintArea(VPainter& painter, VExtent size) {
    bands_.PrintRows(painter, size);
}
