/*
 * Builds stored option blocks in memory, starts an area with them and checks which display options
 * the sheet then has. The blocks vary in byte order, version, groups held and length, and an
 * incomplete or newer one must be reported as not applied. The expected values are tied to the
 * numbers written by the builder, so both have to change together.
 */
#include "core/byte_order.h"
#include "documents/block_stream.h"
#include "sheet/view/display_options.h"
#include "support/test_area.h"
#include "values/arrays/string_array.h"
#include "values/streams/handle_stream.h"

namespace {

using enum tsDisplayOption;

// The defaults describe a complete block in the machine's own order. A `left_out` of 0 equals none
// of the group tags, so nothing is skipped.
struct BlockForm {
    ByteOrder order = ByteOrder::kNative;
    int32_t version = 0x10000;
    OSType left_out = 0;
};

devhost::AreaSetup WithOptions(const BlockForm& form = {}) {
    const std::pair<OSType, std::vector<int32_t>> groups[] = {
        {FourCC("PRO1"), {0, 0, 0, 0, 0, 0, 0, 1, 1, 0, 1, 55, 0, 33, 1, 1, 0}},
        {FourCC("PRO2"), {0, 1, 2, 0, 1, 1, 2, 4}},
        {FourCC("PRO3"), {7, 3, 0x1234}},
        {FourCC("PRO4"), {8, 16, 32}},
        {FourCC("PRO5"), {1, 0, ';', '\n', '"'}},
    };
    VOwnedHandle handle;
    VHandleStream stream(handle.Variable());
    stream.OpenWriting();
    // The order is set before the first number, so the leading tag and version are written under
    // it too.
    stream.SetByteOrders(form.order, ByteOrder::kNative);
    stream.PutLong(FourCC("TSDC"));
    stream.PutLong(form.version);
    tsStreamWriter blocks(stream);
    blocks.OpenBlock(FourCC("TSAP"));
    for (const auto& [tag, numbers] : groups) {
        if (tag == form.left_out) continue;
        blocks.OpenBlock(tag);
        for (const int32_t number : numbers) stream.PutLong(number);
        // Two string lists follow the three numbers, the first empty and the second with one
        // entry. The single drop signature expected later therefore comes from the second list.
        if (tag == FourCC("PRO3")) {
            VArrayString signatures;
            signatures.SaveToStream(stream);
            signatures.AppendText(L"invoice");
            signatures.SaveToStream(stream);
        }
        blocks.CloseBlock();
    }
    blocks.CloseBlock();
    stream.CloseWriting();
    const VHandleLock lock(handle);
    // The bytes are copied while the handle is locked, so the setup does not depend on the handle,
    // which is freed on return.
    return {.stored_data = {lock.Bytes().begin(), lock.Bytes().end()}};
}

TEST(OptionBlock, IsAppliedToEveryNewDocumentInEitherByteOrder) {
    constexpr std::pair<tsDisplayOption, int32_t> kExpected[] = {
        {kHorizontalScrollBars, 0}, {kVerticalScrollBars, 1},   {kVerticalGridLines, 0},
        {kRowHeaderWidth, 55},      {kColumnHeadersShown, 0},   {kDropMode, 2},
        {kColumnsResizable, 0},     {kArrowKeyMode, 1},         {kReturnKeyMode, 4},
        {kSelectionMode, 7},        {kHostAreaOptions, 0x1234}, {kEditStartActions, 16},
        {kColumnSeparator, ';'},    {kRowSeparator, '\n'},      {kAskToSave, 0},
    };
    // Whichever order the machine uses, one of the two passes has to swap bytes.
    for (const ByteOrder order : {ByteOrder::kLittleEndian, ByteOrder::kBigEndian}) {
        SCOPED_TRACE(static_cast<int>(order));
        const SheetWindow window(WithOptions({.order = order}));
        // The options are read after a fresh document has replaced the first, so they must have
        // been applied again.
        StartNewDocument(window.Sheet());
        for (const auto& [option, value] : kExpected) {
            EXPECT_EQ(GetDisplayOption(window.Sheet(), option), value) << static_cast<int32_t>(option);
        }
        EXPECT_TRUE(window.Sheet().UndoMgr().IsSuspended());
        SetDisplayOption(window.Sheet(), kUndoRecording, 1);
        EXPECT_FALSE(window.Sheet().UndoMgr().IsSuspended());
        VArrayString signatures;
        window.PlugIn().GetSignatures(tsPlugIn::Signatures::kDrop, signatures);
        EXPECT_EQ(signatures.GetCount(), 1);
        EXPECT_TRUE(window.PlugIn().ApplyStoredOptions());
    }
}

TEST(OptionBlock, AMissingGroupLeavesTheOthersInForce) {
    const SheetWindow window(WithOptions({.left_out = FourCC("PRO3")}));
    EXPECT_FALSE(window.PlugIn().ApplyStoredOptions());
    // The full block would give 7 here. 9 remains because that number was in the missing group,
    // while the quote character from the later PRO5 still arrives.
    EXPECT_EQ(GetDisplayOption(window.Sheet(), kSelectionMode), 9);
    EXPECT_EQ(GetDisplayOption(window.Sheet(), kQuoteCharacter), '"');
}

TEST(OptionBlock, ANewerOrCutBlockSetsNothingThatItDoesNotHold) {
    std::vector setups{WithOptions({.version = 0x10001}), WithOptions(), WithOptions()};
    setups[1].stored_data.resize(7);
    // Tag and version take 8 bytes and the 17 numbers of PRO1 another 68, so 50 bytes end inside
    // the first group. Its readable numbers must not be applied either: the scroll bar option
    // stays 1, not 0.
    setups[2].stored_data.resize(50);
    for (const devhost::AreaSetup& setup : setups) {
        SCOPED_TRACE(&setup - setups.data());
        const SheetWindow window(setup);
        EXPECT_FALSE(window.PlugIn().ApplyStoredOptions());
        EXPECT_EQ(GetDisplayOption(window.Sheet(), kHorizontalScrollBars), 1);
    }
}

}  // namespace
