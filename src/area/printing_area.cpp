#include "area/printing_area.h"

#include <utility>

#include "area/doc_mgr.h"
#include "model/host_refusals.h"
#include "sheet/events/language_errors.h"
#include "sheet/shared_state.h"

tsPrintingPlugIn::tsPrintingPlugIn(int32_t kind, AreaParameters& parameters)
    : VPrintingPlugIn(kind, parameters) {
    EnsureDocMgr();
}

tsPrintingPlugIn::~tsPrintingPlugIn() {
    area_.Dispose();
}

std::unique_ptr<VPlugInDocMgr> tsPrintingPlugIn::CreateDocMgr() {
    return std::make_unique<tsDocMgr>(&area_);
}

// Where a record has no field for its sheet, the form shows the template.
void tsPrintingPlugIn::InitContent(std::span<const uint8_t>) {
    if (!EnsureDocMgr().IsBound()) EnsureDocMgr().LoadDocument();
}

bool tsPrintingPlugIn::BeginPrinting() {
    lacks_texts_ = false;
    return true;
}

int32_t tsPrintingPlugIn::GetPrintHeight(bool is_first_call) {
    return bands_.GetPrintHeight(is_first_call);
}

void tsPrintingPlugIn::PrintArea(VPainter& painter, VExtent size) {
    const StCutTexts cut;
    bands_.PrintRows(painter, size);
    if (!cut.Any() || std::exchange(lacks_texts_, true)) return;
    // The host prints on whatever the area answers.
    tsSharedState::Get().GetLastError() = {kErrorBadPrintOption, GetAreaReference()};
    ReportLastError();
}
