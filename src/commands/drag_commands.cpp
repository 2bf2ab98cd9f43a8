// The signatures of drag and drop.

#include "commands/area_locker.h"
#include "commands/array_arguments.h"
#include "commands/command_groups.h"
#include "host/engine/engine.h"
#include "values/arrays/string_array.h"

namespace {

using Signatures = tsPlugIn::Signatures;

template <Signatures which>
void SetSignatures(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    VArrayString signatures;
    for (const VText& text : ReadTexts(CheckTextArray(*sheet, call.Array(2)))) signatures.AppendText(text);
    sheet.Area().SetSignatures(which, signatures);
}

template <Signatures which>
void GetSignatures(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    HostValue& array = CheckTextArray(*sheet, call.Array(2));
    VArrayString signatures;
    sheet.Area().GetSignatures(which, signatures);
    gEngine->ValueToHostValue(signatures, array);
}

}  // namespace

tsCommandGroup DragCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetDragSignatures", SetSignatures<Signatures::kDrag>},
        {"GetDragSignatures", GetSignatures<Signatures::kDrag>},
        {"SetDropSignatures", SetSignatures<Signatures::kDrop>},
        {"GetDropSignatures", GetSignatures<Signatures::kDrop>},
    };
    return kHandlers;
}
