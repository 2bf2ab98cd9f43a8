// Applies the advanced properties that the form's designer gave an area.

#include <algorithm>
#include <set>

#include "area/sheet_area.h"
#include "core/may_run_host.h"
#include "documents/block_stream.h"
#include "documents/option_groups.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "sheet/view/display_options.h"
#include "values/arrays/string_array.h"
#include "values/streams/ptr_stream.h"

namespace {

/// A value that its option cannot take is passed over.
MAY_RUN_HOST void ApplyOption(tsTessera& sheet, tsDisplayOption option, int32_t value) {
    // Undo recording bypasses the display options: 0 starts it suspended, and another value
    // changes nothing here.
    if (option == tsDisplayOption::kUndoRecording) {
        if (value == 0) sheet.UndoMgr().StartSuspended();
    } else if (CheckDisplayOptionValue(option, value) == kErrorNone) {
        SetDisplayOption(sheet, option, value);
    }
}

void ReadSignatures(VStream& stream, tsPlugIn& area) {
    // The stream holds the drag list before the drop list. One that fails to load leaves the
    // area's signatures as they were.
    for (const tsPlugIn::Signatures which : {tsPlugIn::Signatures::kDrag, tsPlugIn::Signatures::kDrop}) {
        VArrayString signatures;
        if (signatures.LoadFromStream(stream) == kNoError && stream.Ok())
            area.SetSignatures(which, signatures);
    }
}

/// False for a tag that names no group.
MAY_RUN_HOST bool ReadGroup(OSType tag, VStream& stream, tsPlugIn& area) {
    const tsOptionGroup* group = std::ranges::find(kOptionGroups, tag, &tsOptionGroup::tag);
    if (group == std::end(kOptionGroups)) return false;
    tsTessera& sheet = *area.GetSheet();
    // Each option takes one long, in the order of the group's table, and is read even if its value
    // is then refused, so that the next stays in step.
    for (const tsStoredOption& stored : group->options) {
        const int32_t value = stream.GetLong();
        if (stream.Ok()) ApplyOption(sheet, stored.option, value);
    }
    // The signatures follow the group's longs, so they can be read only after the loop.
    if (tag == kDragGroupTag) ReadSignatures(stream, area);
    if (tag == kViewGroupTag) {
        sheet.ResizePanes();
        area.LayoutDockedViews();
    }
    return true;
}

bool ReadHeader(VStream& stream, const VPlugInDocMgr& manager) {
    return ReadOptionBlockVersion(stream, manager.GetDataType()) == manager.GetDataVersion();
}

MAY_RUN_HOST size_t ReadGroups(VStream& stream, tsPlugIn& area) {
    tsStreamReader blocks(stream);
    OSType tag = 0;
    if (blocks.OpenBlock(tag) != kNoError || tag != kOptionsTag) return 0;
    std::set<OSType> applied;
    // A repeated or unknown tag uses up a place too. With blocks A, A, B, C for three groups, the
    // second A is passed over, C is not reached, and the count is 2.
    for (size_t place = 0; place < std::size(kOptionGroups) && blocks.OpenBlock(tag) == kNoError; ++place) {
        if (!applied.contains(tag) && ReadGroup(tag, stream, area)) applied.insert(tag);
        blocks.CloseBlock();
    }
    return applied.size();
}

}  // namespace

// True only if the version matches and each group turned up. Another version applies nothing,
// while a missing group leaves those already read in force.
bool tsPlugIn::ApplyOptions(std::span<const uint8_t> block) {
    if (block.empty() || !GetSheet()) return false;
    VPtrStream stream(block);
    stream.OpenReading();
    const bool complete =
        ReadHeader(stream, GetDocMgr()) && ReadGroups(stream, *this) == std::size(kOptionGroups);
    DeferCommandUpdate();
    return complete;
}
