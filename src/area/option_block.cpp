// Applies the advanced properties that the form's designer gave an area.

#include <set>

#include "area/block_stream.h"
#include "area/sheet_area.h"
#include "core/byte_order.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "sheet/view/display_options.h"
#include "values/arrays/string_array.h"
#include "values/streams/ptr_stream.h"

namespace {

using enum tsDisplayOption;

constexpr OSType kOptionsTag = FourCC("TSAP");
constexpr size_t kGroupCount = 5;

/// One number for each option. A value that its option cannot take is passed over.
void ReadOptions(VStream& stream, tsTessera& sheet, std::initializer_list<tsDisplayOption> options) {
    for (const tsDisplayOption option : options) {
        const int32_t value = stream.GetLong();
        if (!stream.Ok()) return;
        if (CheckDisplayOptionValue(option, value) == kErrorNone) SetDisplayOption(sheet, option, value);
    }
}

void ReadViewGroup(VStream& stream, tsPlugIn& area) {
    tsTessera& sheet = *area.GetSheet();
    ReadOptions(stream, sheet,
                {kToolBarShown, kFormatBarShown, kBorderBarShown, kFontBarShown, kEntryBarShown,
                 kMenuBarShown, kHorizontalScrollBars, kVerticalScrollBars, kHorizontalGridLines,
                 kVerticalGridLines, kRowHeadersShown, kRowHeaderWidth, kColumnHeadersShown,
                 kColumnHeaderHeight, kSelectionShown, kCurrentCellShown, kSelectionShownWhileInactive});
    sheet.ResizePanes();
    area.LayoutDockedViews();
}

void ReadEditingGroup(VStream& stream, tsTessera& sheet) {
    if (stream.GetLong() == 0 && stream.Ok()) sheet.UndoMgr().Suspend();
    ReadOptions(stream, sheet,
                {kRowHeaderClickToggles, kDropMode, kColumnsResizable, kRowsResizable, kArrowKeyMode,
                 kEnterAction, kReturnKeyMode});
}

void ReadDragGroup(VStream& stream, tsPlugIn& area) {
    ReadOptions(stream, *area.GetSheet(), {kSelectionMode, kDragSources, kHostAreaOptions});
    for (const tsPlugIn::Signatures which : {tsPlugIn::Signatures::kDrag, tsPlugIn::Signatures::kDrop}) {
        VArrayString signatures;
        if (signatures.LoadFromStream(stream) == kNoError && stream.Ok())
            area.SetSignatures(which, signatures);
    }
}

/// False for a tag that names no group.
bool ReadGroup(OSType tag, VStream& stream, tsPlugIn& area) {
    tsTessera& sheet = *area.GetSheet();
    switch (tag) {
        case FourCC("PRO1"): ReadViewGroup(stream, area); return true;
        case FourCC("PRO2"): ReadEditingGroup(stream, sheet); return true;
        case FourCC("PRO3"): ReadDragGroup(stream, area); return true;
        case FourCC("PRO4"):
            ReadOptions(stream, sheet, {kAllowedActions, kEditStartActions, kDragStartActions});
            return true;
        case FourCC("PRO5"):
            ReadOptions(stream, sheet,
                        {kCopyHiddenLines, kAskToSave, kColumnSeparator, kRowSeparator, kQuoteCharacter});
            return true;
        default: return false;
    }
}

/// Leaves the stream in the byte order of its data.
bool ReadHeader(VStream& stream, const VPlugInDocMgr& manager) {
    const OSType type = stream.GetUnsignedLong();
    if (type == ByteSwapped(manager.GetDataType())) {
        stream.SetByteOrders(ByteOrder::kBigEndian, ByteOrder::kNative);
    } else if (type != manager.GetDataType()) {
        return false;
    }
    return stream.GetLong() == manager.GetDataVersion();
}

size_t ReadGroups(VStream& stream, tsPlugIn& area) {
    tsStreamReader blocks(stream);
    OSType tag = 0;
    if (blocks.OpenBlock(tag) != kNoError || tag != kOptionsTag) return 0;
    std::set<OSType> applied;
    for (size_t place = 0; place < kGroupCount && blocks.OpenBlock(tag) == kNoError; ++place) {
        if (!applied.contains(tag) && ReadGroup(tag, stream, area)) applied.insert(tag);
        blocks.CloseBlock();
    }
    return applied.size();
}

}  // namespace

// TODO: the properties object with which the form editor has these options chosen and stored.
bool tsPlugIn::ApplyOptions(std::span<const uint8_t> block) {
    if (block.empty() || !GetSheet()) return false;
    VPtrStream stream(block);
    stream.OpenReading();
    const bool complete = ReadHeader(stream, GetDocMgr()) && ReadGroups(stream, *this) == kGroupCount;
    DeferCommandUpdate();
    return complete;
}
