/*
 * Parses an older document into plain data first, then clears the sheet and copies that data in,
 * so that input which fails to parse leaves the sheet as it was. The filling goes from the general
 * to the particular: default styles, grid and print settings, then cells, their styles, names,
 * drawings and page setup, and the selection at the end. Later steps build on what earlier ones
 * put into the sheet, so their order matters. Cell styles and borders draw on one shared styling
 * limit.
 */
#include <cmath>

#include "core/color_components.h"
#include "documents/import_target.h"
#include "documents/legacy/legacy_document.h"
#include "documents/legacy/legacy_formula.h"
#include "documents/legacy/legacy_records.h"
#include "graphics/geometry/units.h"
#include "graphics/graphics.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/print/print_session.h"
#include "host/engine/engine_object.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/cells/cell_value.h"
#include "model/sheet_value.h"
#include "sheet/content/replacing_document.h"
#include "sheet/content/resize_lines.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace legacy {
namespace {

int32_t PixelsOf(uint16_t points) {
    // Older documents take the scale to four decimals.
    constexpr double kUnit = 10000;
    const double points_per_pixel = kUnit / std::trunc(kUnit * gScreenDpiX / kPointsPerInch);
    return std::min(static_cast<int32_t>(points / points_per_pixel + 0.5), kLargestLineSize);
}

// Half of the distance to 255 is added to each channel, rounded down, so nothing overflows: 0
// becomes 127, 200 becomes 227, and 255 stays.
ColorRef HalfwayToWhite(uint32_t color) {
    const auto lighten = [](uint8_t channel) {
        return static_cast<uint8_t>(channel + (UINT8_MAX - channel) / 2);
    };
    const auto [red, green, blue] = SplitRGB(color);
    return MakeRGB(lighten(red), lighten(green), lighten(blue));
}

/// Puts a document into a cleared sheet.
class Filler {
public:
    Filler(tsTessera& sheet, const Document& document)
        : sheet_(sheet), document_(document), settings_(document.settings) {}

    void Fill() {
        ApplyDefaultStyles();
        ApplyGrid();
        ApplyPrintSettings();
        FillCells();
        ApplyStyles();
        if (document_.joins_cells) JoinCells();
        ApplyNames();
        ApplyDrawings();
        sheet_.SavedSelection() = tsRangeList(document_.export_ranges);
        if (document_.page_setup) ApplyPageSetup(*document_.page_setup);
        sheet_.SetGridSize(kGridEnd.column, kGridEnd.row);
        ApplySelection();
    }

private:
    /// Complete, as a default has to be, whatever the document leaves open.
    tsCellStyle DefaultStyleOf(const tsLegacyStyle& legacy) {
        tsDocumentStyles& styles = sheet_.Styles();
        tsCellStyle style = ConvertLegacyCellStyle(legacy, {}, styles.fonts);
        // The font may not be found by its number; the defaults are then made with an empty font
        // name.
        const VText* font_name = styles.fonts.FindById(style.font.id);
        // Off by default; `JoinCells` turns it on for the whole grid when the document asks for
        // it.
        style.grid_join = tsFlag::kOff;
        MergeCellStyle(style, styles.MakeDefaultCellStyle(font_name ? *font_name : VText(), 0));
        return style;
    }

    void ApplyDefaultStyles() {
        tsDocumentStyles& styles = sheet_.Styles();
        styles.default_header = DefaultStyleOf(settings_.header_style);
        styles.default_cell = DefaultStyleOf(settings_.cell_style);
        // These two colors go to cells alone. Header and print styles come from the same
        // `DefaultStyleOf` and do without them.
        tsCellStyle colors;
        colors.font.zero_color = tsColorPair::Both(settings_.zero_color);
        colors.font.minus_color = tsColorPair::Both(settings_.minus_color);
        OverlayCellStyle(styles.default_cell, colors);
    }

    void ApplyGrid() {
        tsSheetSettings& settings = sheet_.Settings();
        for (const Axis axis : kBothAxes) {
            // The count is set before any size, so that the lines sized below exist;
            // `ReadLineSizes` has already dropped those past the grid.
            sheet_.SetLineCount(axis, kGridEnd[axis]);
            sheet_.SetBandSize(HeaderOf(axis),
                               std::min<int32_t>(settings_.header_sizes[axis], kLargestLineSize));
            const StResizeLines batch(sheet_, axis);
            sheet_.SetLineSize(axis, 0, PixelsOf(settings_.line_points[axis]));
            for (const auto& [line, points] : document_.line_sizes[axis])
                sheet_.SetLineSize(axis, line, PixelsOf(points));
            settings.frozen[axis] = {};
            settings.grid_lines[axis].color = HalfwayToWhite(settings_.grid_color);
        }
        settings.page_breaks_shown = settings_.page_breaks_shown;
        // There may be no area, and the stored choice is then passed over.
        if (tsSheetOwner* area = sheet_.GetArea()) area->ShowMenuToolBar(settings_.menu_bar_shown);
    }

    void ApplyPrintSettings() {
        tsPrintSettings& printing = sheet_.Printing().Settings();
        printing.style = DefaultStyleOf(settings_.print_style);
        printing.print_headers = settings_.print_headers;
        printing.centered = settings_.centered;
        printing.compact = settings_.compact;
        printing.margins = settings_.margins;
        // Documents that do not store this choice leave the sheet's setting as it is.
        printing.page_border = settings_.page_border.value_or(printing.page_border);
        // The whole grid stands for no choice.
        const bool has_area = document_.print_area != std::vector{kGrid};
        // An empty stored list also differs from the whole grid, but gives the same empty print
        // area.
        printing.print_area = tsRangeList(has_area ? document_.print_area : std::vector<tsRange>());
        // Counts up along with the texts, which relies on the positions having consecutive values
        // from `kTopLeft` on.
        for (auto position = static_cast<int32_t>(tsPageTextPosition::kTopLeft);
             const VText& text : document_.page_texts)
            printing.SetText(static_cast<tsPageTextPosition>(position++), text);
    }

    // The stored cell comes from the document unchecked, so it is held against the grid here. If
    // the sheet has no current cell after that, the selection gets `kChooseCell` in its place.
    void ApplySelection() {
        if (kGrid.Contains(settings_.current_cell))
            sheet_.SetCurrentCell(settings_.current_cell, ScrollIntoView::kYes, RedrawMode::kLater);
        SelectStoredRanges(sheet_, document_.selection,
                           sheet_.HasCurrentCell() ? sheet_.GetCurrentCell() : kChooseCell);
    }

    void FillCells() {
        for (const Content& content : document_.contents) {
            if (content.is_formula) {
                // The code is binary, so it needs the document's byte order. It becomes formula
                // text first, from which the cell is then made.
                const VText text(ConvertLegacyFormula(content.bytes, document_.order, content.cell));
                sheet_.SetCell(content.cell, sheet_.MakeFormulaCell(content.cell, text));
            } else {
                std::unique_ptr<VValue> value =
                    ConvertToSheetValue(MacText(content.bytes).NewValueFromText());
                sheet_.SetCell(content.cell, std::make_unique<tsCellValue>(std::move(value)));
            }
        }
    }

    /// Null for attributes that change nothing.
    tsStyleRef StyleOf(const Attributes& attributes) {
        tsDocumentStyles& styles = sheet_.Styles();
        tsStyleFormats formats{.numeric = attributes.number_format, .date_time = attributes.date_time_format};
        // `ConvertLegacyFormatRef` sets at most one of the three formats, so the custom one
        // replaces no number here.
        if (attributes.custom_format)
            formats.numeric = styles.custom_formats.GetOrAdd(MacText(*attributes.custom_format));
        const tsCellStyle style = ConvertLegacyCellStyle(attributes.style, formats, styles.fonts);
        // Compares with the default that `ApplyDefaultStyles` has stored, which therefore has to
        // run before this.
        return CellStyleMatches(style, styles.default_cell) ? nullptr : MakeRef<tsStyleObject>(style);
    }

    void ApplyStyles() {
        std::vector<tsStyleRef> styles;
        // Each entry is converted once and shared by all its uses. Null entries stay in the list,
        // since uses refer to entries by position.
        for (const Attributes& attributes : document_.attributes) styles.push_back(StyleOf(attributes));
        for (const auto& [range, number] : document_.attribute_uses) {
            // Number 0 and numbers past the table lend nothing. The limit is asked last, only for
            // ranges that would really get a style.
            if (!range.IsEmpty() && number >= 1 && number <= styles.size() && styles[number - 1] &&
                styling_limit_.Allows(range))
                sheet_.ApplyStyleToRange(range, styles[number - 1], tsStyleSource::kStoredData);
        }
    }

    void JoinCells() {
        tsCellStyle style;
        style.grid_join = tsFlag::kOn;
        sheet_.ApplyStyle(kGrid, style);
    }

    void ApplyNames() {
        tsCellNameList& names = sheet_.CellNames();
        for (const tsCellName& name : document_.names) {
            // Of several equal names the first keeps its cell.
            if (!name.name.IsEmpty() && !names.FindCellByName(name.name)) names.Add(name);
        }
        for (const auto& [axis, line, title] : document_.titles) sheet_.SetLineTitle(axis, line, &title);
    }

    void ApplyDrawings() {
        for (const Object& object : document_.objects) {
            if (object.picture) {
                AddPicture(object.range.TopLeft(), *object.picture);
            } else if (!object.range.IsEmpty() && styling_limit_.Allows(object.range)) {
                sheet_.Edges().ApplyBorders(object.range, object.borders);
            }
        }
    }

    void AddPicture(tsCellPosition anchor, const Object::Picture& stored) {
        tsPictureList& pictures = sheet_.Pictures();
        // Either number being other than 0 makes the picture come from a field; otherwise it is
        // made from the stored bytes, or from null when there are none.
        if (stored.source.table != 0 || stored.source.field != 0) {
            pictures.AddPicture(anchor,
                                std::make_unique<VEngineObject>(stored.source, FieldNumbering::kDisplayed),
                                tsAsker::kDocument);
        } else {
            pictures.AddPictureFromData(
                anchor, stored.bytes.empty() ? nullptr : std::make_unique<VPictData>(stored.bytes));
        }
        // The picture just added is the last one, and its number equals the count.
        tsPictureSettings& settings = pictures.GetPicture(pictures.GetCount())->Settings();
        for (const Axis axis : kBothAxes) {
            // Each stage is cut to whole numbers: a size of 50.7 at 96 dpi gives 50, then 66
            // pixels, and a scale of 1.5 makes 99.
            const double pixels = std::trunc(std::trunc(settings.size[axis]) * gScreenDpiX / kPointsPerInch);
            settings.size[axis] = std::min<double>(std::trunc(stored.scale[axis] * pixels), kLargestLineSize);
        }
        settings.locked = true;
    }

    void ApplyPageSetup(const PageSetup& setup) {
        VPrintSession& session = *sheet_.Printing().GetPrintSession();
        session.SetLandscape(setup.landscape);
        if (setup.scale_percent != 0) session.SetScale(setup.scale_percent);
        tsPrintMargins& margins = sheet_.Printing().Settings().margins;
        // Adds to the margins that `ApplyPrintSettings` has put there, so this has to come later
        // and run once: a margin of 36 with 18 unprintable becomes 54.
        for (const auto side :
             {&tsPrintMargins::left, &tsPrintMargins::top, &tsPrintMargins::right, &tsPrintMargins::bottom})
            margins.*side = static_cast<int16_t>(margins.*side + setup.unprintable.*side);
    }

    tsTessera& sheet_;
    const Document& document_;
    const Settings& settings_;
    tsStylingLimit styling_limit_{sheet_};
};

}  // namespace
}  // namespace legacy

void ReadLegacyDocument(tsTessera& sheet, VStream& stream) {
    // The document keeps views into these bytes, so they have to live until the sheet is filled.
    const std::vector<uint8_t> bytes = ReadRest(stream);
    const legacy::Document document = legacy::ReadRecords(bytes);

    // This guard and the undo suspension last to the end of the function, so both cover the whole
    // filling; the suspension, declared later, ends first.
    const StReplacingDocument replacing = sheet.ClearDocument();
    sheet.MarkChanged();
    sheet.UpdateStyleSheetCommand();
    const StUndoSuspension no_undo(sheet.UndoMgr());
    legacy::Filler(sheet, document).Fill();
}
