/*
 * Turns an area's stored option block into values on the form, and the form's values into a new
 * block. A block holds the data type, the version and an outer block with one inner block for each
 * group. Reading and writing both walk `kOptionGroups`, so its order is part of the format.
 * `SetOption` is the way in for stored and standard values alike, which keeps the value objects
 * and the visible controls in step.
 */
#include "dialogs/properties/advanced_props_dialog.h"

#include <algorithm>
#include <set>

#include "dialogs/properties/option_controls.h"
#include "documents/block_stream.h"
#include "forms/area/plug_in_properties.h"
#include "graphics/painter/computing_painter.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "sheet/default_font.h"
#include "values/arrays/string_array.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace {

constexpr int16_t kTextList = 12358;
constexpr int16_t kAskToDelete = 100;
constexpr int16_t kCannotStore = 101;

/// Stands in place of the options of an area that is to use its built-in settings.
constexpr OSType kNoOptionsTag = FourCC("NULL");
// Their order here is also the order in which the lists are stored.
constexpr std::string_view kSignatureLists[] = {"_TSSignDrag", "_TSSignDrop"};

// Form pages count from 1 and groups from 0, so page 1 belongs to `kOptionGroups[0]`. Pages past
// the last group have no defaults.
bool HasDefaults(int16_t page) {
    return page >= 1 && page <= std::ssize(kOptionGroups);
}

}  // namespace

tsAdvancedPropsDialog::tsAdvancedPropsDialog(VPlugInProperties& properties)
    : VDialOrbis(nullptr, "TSAdvancedProperties"), properties_(properties) {}

bool tsAdvancedPropsDialog::InitDialog() {
    if (const std::span block = properties_.GetCurrentData(); !block.empty()) {
        VPtrStream stream(block);
        stream.OpenReading();
        if (ReadProperties(stream)) return true;
    }
    // Reached without a block, or with one that cannot be read, such as one tagged
    // `kNoOptionsTag`. A read that failed half way may have set some options already, so every
    // group is set anew.
    for (int16_t page = 1; HasDefaults(page); ++page) SetDefaults(page);
    SetObjectEnabled("bDelete", false);
    return true;
}

void tsAdvancedPropsDialog::HandleObjectEvent(const VObjectName& name, int16_t page) {
    if (name == "vOnglet") {
        SetObjectPresent("bDefault", HasDefaults(page));
    } else if (name == "bDefault") {
        SetDefaults(page);
    } else if (name == "bDelete") {
        DeleteBlock();
    }
}

void tsAdvancedPropsDialog::ApplyDialog() {
    StoreBlock(kOptionsTag, std::bind_front(&tsAdvancedPropsDialog::WriteProperties, this));
}

void tsAdvancedPropsDialog::DeleteBlock() {
    if (!gEngine->ConfirmResourceString(*gResourceChainFile, kTextList, kAskToDelete)) return;
    // Closes by cancelling, because `ApplyDialog` would store the form's options over the empty
    // block. If storing fails, the dialog stays open.
    if (StoreBlock(kNoOptionsTag, [](VStream&, tsStreamWriter&) {})) CancelDialog();
}

bool tsAdvancedPropsDialog::ReadProperties(VStream& stream) {
    if (!ReadOptionBlockVersion(stream, properties_.GetDataTypeAndVersion().first)) return false;
    tsStreamReader blocks(stream);
    // Opening a block moves the stream on, so a wrong tag ends the whole read; there is no search
    // for a later match.
    const auto opens = [&](OSType wanted) {
        OSType tag = 0;
        return blocks.OpenBlock(tag) == kNoError && tag == wanted;
    };
    return opens(kOptionsTag) && std::ranges::all_of(kOptionGroups, [&](const tsOptionGroup& group) {
               return opens(group.tag) && ReadGroup(stream, group) && blocks.CloseBlock() == kNoError;
           });
}

bool tsAdvancedPropsDialog::ReadGroup(VStream& stream, const tsOptionGroup& group) {
    for (const tsStoredOption& stored : group.options) {
        const int32_t value = stream.GetLong();
        // A flag is brought to 0 or 1: a stored 5 becomes 1.
        SetOption(stored.option, stored.is_flag ? value != 0 : value);
    }
    // Only the drag group has lists after its numbers. The stream's state is asked once, after all
    // the numbers have been read.
    if (group.tag != kDragGroupTag) return stream.Ok();
    for (const Name list : kSignatureLists) {
        VArrayString signatures;
        if (signatures.LoadFromStream(stream) != kNoError) return false;
        SetArrayTexts(list, signatures);
    }
    return stream.Ok();
}

void tsAdvancedPropsDialog::WriteProperties(VStream& stream, tsStreamWriter& blocks) const {
    for (const tsOptionGroup& group : kOptionGroups) {
        blocks.OpenBlock(group.tag);
        for (const tsStoredOption& stored : group.options)
            stream.PutLong(GetObjectValue(ValueObjectOf(stored.option)));
        // The lists must follow the numbers, as `ReadGroup` expects them there.
        if (group.tag == kDragGroupTag) {
            for (const Name list : kSignatureLists) {
                VArrayString signatures;
                GetListItems(list, signatures);
                signatures.SaveToStream(stream);
            }
        }
        blocks.CloseBlock();
    }
}

bool tsAdvancedPropsDialog::StoreBlock(OSType tag, const BlockWriter& write_contents) {
    const auto [type, version] = properties_.GetDataTypeAndVersion();
    VOwnedHandle bytes;
    VHandleStream stream(bytes);
    stream.OpenWriting();
    stream.PutLong(static_cast<int32_t>(type));
    stream.PutLong(version);
    tsStreamWriter blocks(stream);
    blocks.OpenBlock(tag);
    write_contents(stream, blocks);
    blocks.CloseBlock();
    // Both the stream and the block writer must have succeeded before the properties get the
    // bytes, so a failure never replaces the old data.
    if (stream.CloseWriting() != kNoError || blocks.GetState() != kNoError) {
        gEngine->Alert(PlugInString(kTextList, kCannotStore));
        return false;
    }
    properties_.SetNewData(VHandleLock(bytes).Bytes());
    return true;
}

void tsAdvancedPropsDialog::SetDefaults(int16_t page) {
    if (!HasDefaults(page)) return;
    const tsOptionGroup& group = kOptionGroups[page - 1];
    for (const tsStoredOption& stored : group.options) SetOption(stored.option, stored.standard);
    // Comes after the standard values, since the measured header sizes must replace those set by
    // the loop.
    if (group.tag == kViewGroupTag) SetDefaultHeaderSizes();
    if (group.tag == kDragGroupTag) {
        for (const Name list : kSignatureLists) ClearArray(list);
    }
}

void tsAdvancedPropsDialog::SetDefaultHeaderSizes() {
    constexpr VExtent kPadding = {4, 6};
    const tsDefaultFont font = ReadDefaultFontResource();
    VComputingPainter painter;
    painter.SetFontName(font.name);
    painter.SetFontSize(font.size);
    painter.SetFontPlain();
    SetOption(tsDisplayOption::kRowHeaderWidth,
              static_cast<int32_t>(painter.GetStringWidth(L"99999999")) + kPadding.width);
    SetOption(tsDisplayOption::kColumnHeaderHeight, painter.GetLineHeight() + kPadding.height);
}

void tsAdvancedPropsDialog::SetOption(tsDisplayOption option, int32_t value) {
    // The value object is what gets stored; the controls after it merely show the same value.
    SetObjectValue(ValueObjectOf(option), value);
    ShowOptionInControls(*this, option, value);
}

void tsAdvancedPropsDialog::GetListItems(Name list, VArrayString& items) const {
    // The array's own search ignores case, and takes "@" for a wildcard.
    std::set<std::wstring> seen;
    const int32_t count = GetArraySize(list);
    for (int32_t index = 1; index <= count; ++index) {
        const VText text = GetArrayElementText(list, index);
        // Keeps the first of equal texts and the order of the list. The comparison is exact, so
        // "Text", "text", "Text" gives "Text", "text".
        if (seen.insert(text.ToWide()).second) items.AppendText(text.View());
    }
}
