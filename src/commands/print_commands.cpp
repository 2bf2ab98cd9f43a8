// Printing, the header and footer texts, and the print options.

#include "commands/blob_streams.h"
#include "commands/command_groups.h"
#include "commands/print_option.h"
#include "graphics/geometry/units.h"
#include "graphics/print/print_session.h"
#include "host/package/package.h"
#include "sheet/printing/cell_listing.h"
#include "sheet/printing/page_layout.h"
#include "sheet/printing/print_sheet.h"
#include "sheet/printing/sheet_printing.h"
#include "values/streams/stream.h"

namespace {

using namespace print_option;

constexpr int32_t kLongestSetText = 255;
// Shorter than the limit for setting, so a program may read back less than it stored.
constexpr int32_t kLongestAnsweredText = 80;

// The tag and then the version open the BLOB. BlobToPrintSettings accepts exactly these two
// values, so raising the version makes it refuse BLOBs written before.
constexpr OSType kSettingsBlobTag = FourCC("TSPS");
constexpr int32_t kSettingsBlobVersion = 1;

// The values of options.
constexpr int32_t kInMonochrome = 2;
constexpr int32_t kInColor = 3;
constexpr int32_t kToPrinter = 4;
constexpr int32_t kToFile = 5;
constexpr int32_t kShortEdge = 8;
constexpr int32_t kLongEdge = 9;

// The session's own value for no duplex. It is distinct from DMDUP_SIMPLEX, and GetSessionOption
// reports both as off.
constexpr int16_t kNoDuplex = 0;

// In the order of their options.
constexpr int16_t tsPrintMargins::*kMargins[] = {&tsPrintMargins::left, &tsPrintMargins::top,
                                                 &tsPrintMargins::right, &tsPrintMargins::bottom};
// Options 8 to 12 index this table after kPrintHeaders is subtracted: option 10 is entry 2,
// `compact`. A sixth entry would collide with kPaperWidth, which is 13.
constexpr bool tsPrintSettings::*kFlags[] = {&tsPrintSettings::print_headers, &tsPrintSettings::centered,
                                             &tsPrintSettings::compact, &tsPrintSettings::page_border,
                                             &tsPrintSettings::print_grid};
// Matches the order of options kPrinterLeft to kPrinterBottom, which GetSessionOption uses as an
// index.
constexpr int32_t VPageMargins::*kPrinterMargins[] = {&VPageMargins::left, &VPageMargins::top,
                                                      &VPageMargins::right, &VPageMargins::bottom};

// Of the four title options, 4 and 5 are for columns, 6 and 7 for rows.
Axis TitleAxisOf(Option option) {
    return option - kFirstTitleColumn < 2 ? Axis::kColumns : Axis::kRows;
}

// Even distances from kFirstTitleColumn mean the first line, odd ones the last: option 7 is 3 away
// and so the last title row. The reference serves both reading and setting.
int32_t& TitleLineOf(tsPrintSettings& settings, Option option) {
    tsTitleSpan& titles = settings.titles[TitleAxisOf(option)];
    return (option - kFirstTitleColumn) % 2 == 0 ? titles.first : titles.last;
}

// Printing

void Print(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    RaisingThroughSheet(sheet, [&] { PrintSheet(*sheet); });
}

void PrintListing(tsCommandCall& call) {
    // The temporary locker lives until the end of the full expression, and so for the whole
    // printing call.
    PrintCellListing(*tsAreaLocker(call));
}

// The texts

tsPageTextPosition TextPositionOf(const tsCommandCall& call, const tsAreaLocker& sheet) {
    // The number is cast first and compared afterwards; both corner positions are valid.
    const auto position = static_cast<tsPageTextPosition>(call.Long(2));
    sheet.Require(position >= tsPageTextPosition::kTopLeft && position <= tsPageTextPosition::kBottomRight,
                  kErrorBadHeaderItem);
    return position;
}

void SetPageText(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet->Printing().Settings().SetText(TextPositionOf(call, sheet), call.Text(3, kLongestSetText));
    sheet->RequestRedraw();
}

void GetPageText(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // A position without a text answers with an empty one.
    const VText text = sheet->Printing().Settings().GetText(TextPositionOf(call, sheet)).value_or(VText());
    // A text of 100 characters is answered with its first 80, a shorter one whole. `text` is a
    // local variable so that the view into it stays valid during the call.
    call.ReturnText(text.View().substr(0, kLongestAnsweredText));
}

// The options

Option OptionOf(const tsCommandCall& call, const tsAreaLocker& sheet) {
    // Accepts 0 to 29 without gaps, including numbers such as 9 that have no enumerator of their
    // own but lie within a group.
    sheet.Require(IsBetween(call.Long(2), 0, int32_t{kLastPage}), kErrorBadSelector);
    return static_cast<Option>(call.Long(2));
}

// Handles the options below kPaperWidth only; the caller must send the others elsewhere, as they
// would index past the end of kFlags. The groups are tested from the highest down, so each test
// needs just a lower bound.
void SetSettingsOption(const tsAreaLocker& sheet, Option option, int32_t value) {
    tsPrintSettings& settings = sheet->Printing().Settings();
    if (option >= kPrintHeaders) {
        settings.*kFlags[option - kPrintHeaders] = value != 0;
    } else if (option >= kFirstTitleColumn) {
        TitleLineOf(settings, option) = value;
    } else {
        // Margins are stored in 16 bits, so a value that does not fit is refused rather than cut
        // by the cast.
        sheet.Require(IsBetween(value, INT16_MIN, INT16_MAX), kErrorBadPrintOption);
        settings.margins.*kMargins[option - kLeftMargin] = static_cast<int16_t>(value);
    }
}

// Must test the groups in the same way as SetSettingsOption, so that an option reads the member it
// sets. Flags come out as 0 or 1.
int32_t GetSettingsOption(tsPrintSettings& settings, Option option) {
    if (option >= kPrintHeaders) return settings.*kFlags[option - kPrintHeaders];
    if (option >= kFirstTitleColumn) return TitleLineOf(settings, option);
    return settings.margins.*kMargins[option - kLeftMargin];
}

void SetSessionOption(tsCommandCall& call, const tsAreaLocker& sheet, Option option, int32_t value) {
    VPrintSession& session = *sheet->Printing().GetPrintSession();
    const auto require = [&](bool condition) { sheet.Require(condition, kErrorBadPrintOption); };
    switch (option) {
        case kPaperWidth:
            require(value > 0);
            // The session takes both dimensions together, so the other one is filled in from the
            // present page: a width of 800 on a page of 600 by 900 sets 800 by 900.
            return session.SetPaperSizeInPixels({value, GetPageSize(*sheet).height});
        case kPaperHeight:
            require(value > 0);
            return session.SetPaperSizeInPixels({GetPageSize(*sheet).width, value});
        case kLandscape: return session.SetLandscape(value != 0);
        case kScale:
            // A scale out of range is not an error. It becomes kActualScale, and argument 3 is
            // overwritten so that the program can see what was used. The assignment inside the
            // call also changes `value` for the next line.
            if (!IsBetween(value, 1, int32_t{kActualScale})) call.SetLong(3, value = kActualScale);
            return session.SetScale(value);
        case kCopies: require(IsBetween(value, 1, INT16_MAX)); return session.SetCopies(value);
        case kPaperSource:
            // Windows numbers its predefined paper bins from DMBIN_FIRST to DMBIN_LAST, and
            // printer drivers number their own from DMBIN_USER. The gap between them is refused.
            require(IsBetween(value, DMBIN_FIRST, DMBIN_LAST) || IsBetween(value, DMBIN_USER, INT16_MAX));
            return session.SetPaperSource(value);
        case kColor:
            require(value == kInMonochrome || value == kInColor);
            return session.SetColorMode(value == kInColor ? DMCOLOR_COLOR : DMCOLOR_MONOCHROME);
        case kDestination:
            require(value == kToPrinter || value == kToFile);
            // Going back to the printer also replaces the file path with an empty one.
            if (value == kToPrinter) return session.SetOutput(PrintOutput::kPrinter, L"");
            return session.SetOutput(PrintOutput::kFile, call.Text(4));
        case kDuplex:
            // Switching on keeps the short edge if that is already set and otherwise chooses the
            // long edge. Switching off forgets the edge, so off and on again ends with the long
            // edge.
            if (value == 0) return session.SetDuplex(kNoDuplex);
            return session.SetDuplex(session.GetDuplex() == DMDUP_HORIZONTAL ? DMDUP_HORIZONTAL
                                                                             : DMDUP_VERTICAL);
        case kBinding:
            // Without duplex the binding is ignored, whatever its value, and no error is raised.
            // Programs therefore have to set kDuplex before kBinding.
            if (session.GetDuplex() == kNoDuplex) return;
            require(value == kShortEdge || value == kLongEdge);
            return session.SetDuplex(value == kShortEdge ? DMDUP_HORIZONTAL : DMDUP_VERTICAL);
        case kJobName: {
            const VText name = call.Text(4);
            // An empty name stands for the package's name.
            return session.SetDocumentName(name.View().empty() ? gPackage->GetName() : name.View());
        }
        // Page numbers start at 1, so 0 and negative numbers become 1 instead of raising an error.
        case kFirstPage: return session.SetFirstPage(std::max(value, 1));
        case kLastPage: return session.SetLastPage(std::max(value, 1));
        // Only the four printer margins, 15 to 18, arrive here: they belong to the printer and can
        // only be read.
        default: sheet->RaiseError(kErrorReadOnlyOption);
    }
}

// Rounds to the nearest point by adding half a unit before the integer division. If a centimetre
// has 1000 units and about 28.35 points, a length of 800 gives 22677, then 23177, and so 23
// instead of 22.
int32_t LengthToPoints(int32_t length) {
    constexpr double kPointsPerCentimetre = kPointsPerInch / kCentimetresPerInch;
    return AddPixels(TruncateToPixel(length * kPointsPerCentimetre), kUnitsPerCentimetre / 2) /
           kUnitsPerCentimetre;
}

// The result is a number, so options that also have a text write it to argument 3.
// SetSessionOption reads the same texts from argument 4.
int32_t GetSessionOption(tsCommandCall& call, tsTessera& sheet, Option option) {
    const VPrintSession& session = *sheet.Printing().GetPrintSession();
    const int32_t duplex = session.GetDuplex();
    switch (option) {
        case kPaperWidth: return GetPageSize(sheet).width;
        case kPaperHeight: return GetPageSize(sheet).height;
        case kLandscape: return session.IsLandscape();
        case kScale: return session.GetScale();
        case kCopies: return session.GetCopies();
        case kPaperSource: return session.GetPaperSource();
        case kColor: return session.GetColorMode() == DMCOLOR_MONOCHROME ? kInMonochrome : kInColor;
        case kDestination:
            // An output that is neither file nor printer reads as 0, a value that cannot be set.
            if (session.GetOutputKind() != PrintOutput::kFile)
                return session.GetOutputKind() == PrintOutput::kPrinter ? kToPrinter : 0;
            call.SetText(3, session.GetOutputPath());
            return kToFile;
        // Both ways of having no duplex count as off.
        case kDuplex: return duplex != kNoDuplex && duplex != DMDUP_SIMPLEX;
        case kBinding:
            // The values that kBinding accepts, or 0 when no edge applies.
            return duplex == DMDUP_VERTICAL ? kLongEdge : duplex == DMDUP_HORIZONTAL ? kShortEdge : 0;
        case kJobName: call.SetText(3, session.GetDocumentName()); return 0;
        case kFirstPage: return session.GetFirstPage();
        case kLastPage: return session.GetLastPage();
        // Only the printer margins are left, since OptionOf has limited the range and the other
        // session options have cases. The subtraction therefore gives 0 to 3.
        default:
            return LengthToPoints(session.GetPhysicalPrinterMargins().*
                                  kPrinterMargins[option - kPrinterLeft]);
    }
}

void SetPrintOption(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const Option option = OptionOf(call, sheet);
    // kPaperWidth is the border between the two stores: 0 to 12 go to the print settings, 13 to 29
    // to the print session.
    if (option < kPaperWidth) {
        SetSettingsOption(sheet, option, call.Long(3));
    } else {
        SetSessionOption(call, sheet, option, call.Long(3));
    }
    sheet->RequestRedraw();
}

void GetPrintOption(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const Option option = OptionOf(call, sheet);
    call.ReturnLong(option < kPaperWidth ? GetSettingsOption(sheet->Printing().Settings(), option)
                                         : GetSessionOption(call, *sheet, option));
}

// The session as a BLOB

void PrintSettingsToBlob(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    ReturnWrittenBlob(call, sheet, [&](VStream& stream) {
        // If opening fails there is nothing to close, so the error is returned at once.
        if (const VError error = stream.OpenWriting(); error != kNoError) return error;
        stream.PutLong(kSettingsBlobTag);
        stream.PutLong(kSettingsBlobVersion);
        const VError error = sheet->Printing().GetPrintSession()->SaveToStream(stream);
        // The stream is closed even when saving failed. The error from saving then wins, as it
        // came first.
        const VError closing_error = stream.CloseWriting();
        return error != kNoError ? error : closing_error;
    });
}

void BlobToPrintSettings(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet.Require(call.Blob(2) != nullptr, kErrorBadArgumentData);
    ReadBlobArgument(call, 2, sheet, [&](VStream& stream) {
        // The order matters: the stream has to be open before it is read, and the tag precedes the
        // version as in PrintSettingsToBlob. The first mismatch stops the reading.
        sheet.Require(stream.OpenReading() == kNoError && stream.GetUnsignedLong() == kSettingsBlobTag &&
                          stream.GetLong() == kSettingsBlobVersion,
                      kErrorNotPrintSettings);
        // Marks the place just after tag and version, where the session's data begins.
        const uint32_t start = stream.GetPosition();
        // The data is first loaded into a temporary session. If that fails, the error is raised
        // while the sheet's own session is still untouched; only then is the stream set back and
        // loaded for real.
        sheet.Require(IsPrintSessionLoaded(VPrintSession().LoadFromStream(stream)), kErrorNotPrintSettings);
        stream.SetPosition(start);
        sheet->Printing().GetPrintSession()->LoadFromStream(stream);
        stream.CloseReading();
    });
    sheet->RequestRedraw();
}

}  // namespace

tsCommandGroup PrintCommands() {
    // The command PrintSheet runs Print, not the function PrintSheet that Print calls.
    static constexpr tsCommandHandler kHandlers[] = {
        {"PrintSheet", Print},
        {"PrintCellListing", PrintListing},
        {"SetPageText", SetPageText},
        {"GetPageText", GetPageText},
        {"SetPrintOption", SetPrintOption},
        {"GetPrintOption", GetPrintOption},
        {"PrintSettingsToBlob", PrintSettingsToBlob},
        {"BlobToPrintSettings", BlobToPrintSettings},
    };
    return kHandlers;
}
