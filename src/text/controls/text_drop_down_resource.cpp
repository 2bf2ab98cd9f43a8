// A text drop-down and its choices, from an 'XDRP' resource.

#include "graphics/painter/computing_painter.h"
#include "host/system/system.h"
#include "text/controls/input_filter.h"
#include "text/controls/text_drop_down.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"
#include "values/intl/intl_manager.h"
#include "views/controls/control_resource.h"

namespace oldpack {
namespace {

constexpr int32_t kTextMargins = 4;
constexpr size_t kResourceSize = 66;
constexpr size_t kItemTextSize = 64;
constexpr uint8_t kEditableFlag = 0x80;
constexpr uint8_t kSortedFlag = 0x10;

using Texts = std::vector<std::wstring>;

Texts ReadItems(VResourceReader& resource, VResourceFile_base& file) {
    // Each record is 66 bytes long: 2 that are skipped and 64 that hold the text or a reference to
    // it.
    Texts items(resource.RecordCount(sizeof(int16_t) + kItemTextSize));
    for (std::wstring& item : items) {
        resource.Skip(sizeof(int16_t));
        item = file.ResolveStringRef(resource.Bytes(kItemTextSize));
    }
    return items;
}

template <typename Array>
std::unique_ptr<VArrayValue> ListOf(const Texts& texts) {
    auto list = std::make_unique<Array>(static_cast<int32_t>(texts.size()));
    int32_t index = 0;
    // Elements count from 1, so the index is raised before it is used: the first text becomes
    // element 1.
    for (const std::wstring_view text : texts) list->FromString(VText(text), ++index);
    return list;
}

OSType TypeNamedBy(std::wstring_view text) {
    std::string code = GetDefaultIntlMgr().UniToMac(text);
    // Pads a short name with spaces and cuts a long one to four bytes. "ABC" becomes 'ABC ', read
    // with the first letter in the highest byte as 0x41424320.
    code.resize(sizeof(OSType), ' ');
    return VByteReader({reinterpret_cast<const uint8_t*>(code.data()), code.size()}, ByteOrder::kBigEndian)
        .U32();
}

std::unique_ptr<VArrayValue> StringListNamedBy(std::wstring_view text, VResourceFile_base& file) {
    // A text that yields a number other than 0 is taken as a resource ID, so "128" asks for list
    // 128; anything else is looked up by name.
    const int16_t id = VText(text).GetWord();
    return id != 0 ? file.NewStringList(id) : file.NewNamedStringList(text);
}

}  // namespace

VTextDropDown::VTextDropDown(VView* parent, const VControlSource& source) : VDropDown(parent) {
    SetID(source.id);
    const auto resource = BindToSource(*this, source, FourCC("XDRP"), kResourceSize, kBoundsWithoutResource);
    // Without a resource the drop-down stays as the base made it: no choices are loaded and it is
    // not made focusable here.
    if (!resource) return;

    SetFocusable(true);
    VRect bounds = resource->GetBounds();
    VComputingPainter painter;
    painter.SetLookFont(LookFont::kField);
    // The height never falls below one line of the field font plus the margins: a line of 16
    // pixels needs at least 20.
    bounds.height = std::max(bounds.height, painter.GetLineHeight() + kTextMargins);
    SetBounds(bounds, RedrawMode::kInvalidate);
    SetTitle(resource->Text());
    // The reader moves forward with each call, so the reads from here on must keep the order of
    // the resource, including what is skipped.
    resource->Skip(2 * sizeof(int16_t));
    const auto filter = static_cast<InputFilterKind>(resource->I16());
    if (filter != InputFilterKind::kPositiveIntegerAndUnit) SetInputFilter(MakeInputFilter(filter));
    const OSType item_source = resource->U32();
    // Zero keeps the standard number of rows.
    if (const uint8_t rows = resource->U8()) visible_rows_ = rows;
    const uint8_t flags = resource->U8();
    SetEditable((flags & kEditableFlag) != 0);
    // Comes last because the item records follow the flags in the resource, and LoadChoices reads
    // on from there.
    if (GetCommand()) LoadChoices(*resource, *source.file, item_source, (flags & kSortedFlag) != 0);
}

void VTextDropDown::LoadChoices(VControlResource& resource, VResourceFile_base& file, OSType source,
                                bool sorted) {
    VCommand& command = *GetCommand();
    const Texts items = ReadItems(resource, file);
    // The title serves as the first value when no list comes of the source, as with an unknown
    // type or 'RES#' without items.
    std::wstring text = GetTitle()->ToWide();
    std::unique_ptr<VArrayValue> list;
    switch (source) {
        case FourCC("TEXT"): list = ListOf<VArrayString>(items); break;
        case FourCC("LONG"): list = ListOf<VArrayLong>(items); break;
        case FourCC("REAL"): list = ListOf<VArrayReal>(items); break;
        case FourCC("RES#"):
            if (!items.empty())
                list = ListOf<VArrayString>(file.GetResourceNames(TypeNamedBy(items.front())));
            break;
        case FourCC("STR#"):
            // The first item names the string list; without items the title does.
            if (!items.empty()) text = items.front();
            list = StringListNamedBy(text, file);
            break;
        case FourCC("FONT"):
        case FourCC("FNTT"):
            lists_fonts_ = true;
            // All areas share the system's list. Only its current element changes, which nothing else reads.
            command.BorrowChoiceList(
                &const_cast<VArrayString&>(gSystem->GetFontNameList(source == FourCC("FONT"))));
            break;
    }
    if (list || lists_fonts_) {
        if (list) {
            // Only a list made here is sorted. The borrowed font list is shared and keeps its
            // order.
            list->SetSorted(sorted);
            command.SetChoiceList(std::move(list));
        }
        SetCurrentChoice(1);
        // With a list, its first choice replaces the title as the value.
        text = command.GetChoiceText(1);
    }
    command.SetValueString(nullptr, text);
}

}  // namespace oldpack
