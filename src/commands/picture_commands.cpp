// Floating pictures, and pictures of cells.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"
#include "host/engine/engine_object.h"
#include "model/formula/calc_request.h"
#include "model/host_refusals.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/range_picture.h"
#include "sheet/view/text_range.h"

namespace {

// The limit SourceOf passes when it reads the expression argument.
constexpr int32_t kLongestExpression = 255;

// Programs use these numbers, 0 to 11, so the order is fixed. AxisOf also relies on it: up to
// kHeight, the horizontal half of a pair is even and the vertical half odd. CheckedProperty takes
// the first and last entries as its bounds.
enum class Property : int32_t {
    kColumn,
    kRow,
    kLeftOffset,
    kTopOffset,
    kNaturalWidth,
    kNaturalHeight,
    kWidth,
    kHeight,
    kBehindCells,
    kDisplayMode,
    kKeepSize,
    kLocked,
};

/// For the properties that come in pairs.
Axis AxisOf(Property property) {
    // kTopOffset is 3, which is odd and so vertical; kWidth is 6 and so horizontal. For
    // kBehindCells and later entries the result means nothing and must not be used.
    return static_cast<int32_t>(property) % 2 == 0 ? Axis::kHorizontal : Axis::kVertical;
}

/// Programs see lengths in 16 bits.
int16_t ShortLength(double length) {
    // The cast keeps just the low 16 bits, so a length of 40000 comes out as -25536.
    return static_cast<int16_t>(TruncateToPixel(length));
}

// The enumeration has a fixed underlying type, so it can hold any selector, and the range can be
// tested after the cast.
Property CheckedProperty(const tsAreaLocker& sheet, int32_t selector) {
    const auto property = static_cast<Property>(selector);
    sheet.Require(property >= Property::kColumn && property <= Property::kLocked, kErrorBadSelector);
    return property;
}

// The picture stays in the sheet's list. The reference is meant for use within the command and
// ends with the picture's deletion.
tsPicture& CheckedPicture(const tsAreaLocker& sheet, int32_t number) {
    tsPicture* picture = sheet->Pictures().GetPicture(number);
    sheet.Require(picture != nullptr, kErrorNoSuchPicture);
    return *picture;
}

/// Null when the command names neither a field nor an expression.
std::unique_ptr<VEngineObject> SourceOf(const tsAreaLocker& sheet, const tsCommandCall& call) {
    // A field takes precedence: if either number is not 0, the expression is not even read. Giving
    // just one of the two therefore counts as naming a field.
    if (const HostField field{call.Integer(4), call.Integer(5)}; field.table != 0 || field.field != 0) {
        const std::optional<HostKind> type = gEngine->GetFieldType(field, HostVariant::kAlternate);
        // A field the engine does not know and a field that holds no pictures raise different
        // errors, so existence is tested before the kind.
        sheet.Require(type.has_value(), kErrorNoSuchField);
        sheet.Require(type == HostKind::kPictureField, kErrorBadFieldType);
        return std::make_unique<VEngineObject>(field, FieldNumbering::kDisplayed);
    }
    const VText expression = call.Text(3, kLongestExpression);
    if (expression.IsEmpty()) return nullptr;
    auto source = std::make_unique<VEngineObject>(expression);
    // An expression of which no copy can be had is refused here, before a picture is added for it.
    sheet.Require(source->CopyExpression() != nullptr, kErrorCommandFailed);
    return source;
}

void AddPicture(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // The new picture is anchored at the current cell, or at the top left cell if there is none.
    const tsCellPosition anchor = sheet->HasCurrentCell() ? sheet->GetCurrentCell() : tsCellPosition{1, 1};
    // Picture data in argument 2 is looked at only when SourceOf returns null. Either way the list
    // takes over ownership and the program gets the result of the adding call.
    if (std::unique_ptr<VEngineObject> source = SourceOf(sheet, call))
        return call.ReturnLong(sheet->Pictures().AddPicture(anchor, std::move(source)));
    std::unique_ptr<VImageData> data = call.Picture(2);
    sheet.Require(data != nullptr, kErrorNoPictureData);
    call.ReturnLong(sheet->Pictures().AddPictureFromData(anchor, std::move(data)));
}

void RemovePicture(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // DeletePicture itself reports whether it worked, so the number needs no lookup first. The
    // error differs from the one CheckedPicture raises.
    sheet.Require(sheet->Pictures().DeletePicture(call.Long(2)), kErrorBadChoice);
}

void GetPicture(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const VImageData* data = CheckedPicture(sheet, call.Long(2)).GetPictureData();
    // A picture can exist without having data at the moment, so this is tested separately from the
    // picture number.
    sheet.Require(data != nullptr, kErrorNoPictureData);
    call.ReturnPicture(data);
}

void SetPictureProperty(tsCommandCall& call) {
    using enum Property;
    const tsAreaLocker sheet(call);
    const Property property = CheckedProperty(sheet, call.Long(3));
    // The natural size comes from the picture itself and can be read but not set.
    sheet.Require(property != kNaturalWidth && property != kNaturalHeight, kErrorBadSelector);
    // A reference to the picture's own settings: an assignment below changes the picture directly,
    // and the redraw requested at the end makes it visible.
    tsPictureSettings& settings = CheckedPicture(sheet, call.Long(2)).Settings();
    const Axis axis = AxisOf(property);
    const int32_t value = call.Long(4);
    switch (property) {
        case kColumn:
        // CheckedLine raises its error before the assignment, so a bad line leaves the anchor as
        // it was.
        case kRow: settings.anchor[axis] = sheet.CheckedLine(axis, value); break;
        case kLeftOffset:
        // Offsets and sizes are cut to 16 bits when set, matching what ShortLength gives when they
        // are read.
        case kTopOffset: settings.offset[axis] = static_cast<int16_t>(value); break;
        case kWidth:
        case kHeight: settings.size[axis] = static_cast<int16_t>(value); break;
        case kDisplayMode:
            sheet.Require(value >= settings.kFirstDisplayMode && value <= settings.kLastDisplayMode,
                          kErrorBadPictureFormat);
            settings.display_mode = value;
            break;
        case kBehindCells: settings.behind_cells = value != 0; break;
        case kKeepSize: settings.keep_size = value != 0; break;
        case kLocked: settings.locked = value != 0; break;
        // Refused above already; listed so that the switch names every property.
        case kNaturalWidth:
        case kNaturalHeight: break;
    }
    sheet->RequestRedraw();
}

int32_t ValueOf(Property property, const tsPicture& picture) {
    const tsPictureSettings& settings = picture.Settings();
    switch (property) {
        using enum Property;
        case kColumn:
        case kRow: return settings.anchor[AxisOf(property)];
        case kLeftOffset:
        case kTopOffset: return ShortLength(settings.offset[AxisOf(property)]);
        // Asked of the picture rather than of its settings, unlike the other values here.
        case kNaturalWidth: return picture.GetNaturalSize().width;
        case kNaturalHeight: return picture.GetNaturalSize().height;
        case kWidth:
        case kHeight: return ShortLength(settings.size[AxisOf(property)]);
        case kBehindCells: return settings.behind_cells;
        case kDisplayMode: return settings.display_mode;
        case kKeepSize: return settings.keep_size;
        case kLocked: return settings.locked;
    }
    // Not reached for a property that went through CheckedProperty, since each enumerator returns
    // above.
    return 0;
}

void GetPictureProperty(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // The selector is checked before the picture is looked up, so if both are wrong the error is
    // about the selector.
    const Property property = CheckedProperty(sheet, call.Long(3));
    call.ReturnLong(ValueOf(property, CheckedPicture(sheet, call.Long(2))));
}

void RangeToPicture(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    tsRange range = call.Range(2);
    // Both starts are checked before either end, since the ends are compared with them. An end may
    // equal its start, so a single cell is a valid range.
    for (const Axis axis : kBothAxes) sheet->CheckLine(axis, range.First(axis));
    for (const Axis axis : kBothAxes) {
        sheet.Require(
            range.Last(axis) >= range.First(axis) && range.Last(axis) <= sheet->Lines(axis).GetCount(),
            OutsideErrorOf(axis));
    }
    // Both objects must exist before the formulas are computed and stay until the picture is
    // drawn, because `unread` is asked afterwards whether anything was missed.
    const StCalcRequest request;
    const StUnreadData unread;
    // One range goes in, and the first one that comes back replaces it for all later steps.
    range = ComputeFormulas(*sheet, {range}).front();
    // On request the range is cut down to the last drawn cell; its start stays. This follows the
    // computing, so the extent reflects the computed cells. If nothing is drawn, the end becomes
    // kNoCell.
    if (call.Flag(6)) {
        const tsCellPosition last = GetDrawnExtent(*sheet, &range).value_or(kNoCell);
        for (const Axis axis : kBothAxes) range.Last(axis) = last[axis];
    }
    const std::unique_ptr<VImageData> picture = GetRangePicture(*sheet, range);
    // A picture that was drawn while some data remained unread is refused too, so the program does
    // not get an incomplete one.
    sheet.Require(picture && !unread.Any(), kErrorCommandFailed);
    call.ReturnPicture(picture.get());
}

}  // namespace

tsCommandGroup PictureCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"AddPicture", AddPicture},
        {"RemovePicture", RemovePicture},
        {"GetPicture", GetPicture},
        {"SetPictureProperty", SetPictureProperty},
        {"GetPictureProperty", GetPictureProperty},
        {"RangeToPicture", RangeToPicture},
    };
    return kHandlers;
}
