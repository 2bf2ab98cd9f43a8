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
#include "sheet/content/resize_lines.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace legacy {
namespace {

int32_t PixelsOf(uint16_t points) {
    // These documents take the scale to four decimals.
    constexpr double kUnit = 10000;
    const double points_per_pixel = kUnit / std::trunc(kUnit * gScreenDpiX / kPointsPerInch);
    return std::min(static_cast<int32_t>(points / points_per_pixel + 0.5), kLargestLineSize);
}

ColorRef HalfwayToWhite(uint32_t color) {
    const auto lighten = [](uint8_t channel) {
        return static_cast<uint8_t>(channel + (UINT8_MAX - channel) / 2);
    };
    const auto [red, green, blue] = SplitRGB(color);
    return MakeRGB(lighten(red), lighten(green), lighten(blue));
}

class Reader {
public:
    /// Does not touch the sheet.
    Reader(tsTessera& sheet, std::span<const uint8_t> document)
        : sheet_(sheet), chunks_(document), settings_(ReadSettings(chunks_.Take(FourCC("REC ")))) {}

    void Read() {
        ApplyDefaultStyles();
        ApplyGrid();
        ApplyPrintSettings();
        ReadLineSizes(Axis::kColumns, chunks_.Take(FourCC("MIDC")));
        ReadLineSizes(Axis::kRows, chunks_.Take(FourCC("MIDL")));
        ReadSelection();
        ReadPrintArea();
        const bool joins_cells = !chunks_.Take(FourCC("OARA")).AtEnd();
        ReadCells();
        ReadStyles();
        if (joins_cells) JoinCells();
        ReadNames();
        ReadDrawings();
        ReadPageTexts();
        if (settings_.version >= kFirstVersionWithExportRanges)
            sheet_.SavedSelection() = tsRangeList(ReadRectangles(chunks_.Take(FourCC("OUTP"))));
        if (const std::optional<VByteReader> chunk = chunks_.TakeOptional(FourCC("PREF")))
            ApplyPageSetup(*chunk);
        sheet_.SetGridSize(kGridEnd.column, kGridEnd.row);
    }

private:
    /// Complete, as a default has to be, whatever the document leaves open.
    tsCellStyle DefaultStyleOf(const tsLegacyStyle& legacy) {
        tsDocumentStyles& styles = sheet_.Styles();
        tsCellStyle style = ConvertLegacyCellStyle(legacy, {}, styles.fonts);
        const VText* font_name = styles.fonts.FindById(style.font.id);
        style.grid_join = tsFlag::kOff;
        MergeCellStyle(style, styles.MakeDefaultCellStyle(font_name ? *font_name : VText(), 0));
        return style;
    }

    void ApplyDefaultStyles() {
        tsDocumentStyles& styles = sheet_.Styles();
        styles.default_header = DefaultStyleOf(settings_.header_style);
        styles.default_cell = DefaultStyleOf(settings_.cell_style);
        tsCellStyle colors;
        colors.font.zero_color = tsColorPair::Both(settings_.zero_color);
        colors.font.minus_color = tsColorPair::Both(settings_.minus_color);
        OverlayCellStyle(styles.default_cell, colors);
    }

    void ApplyGrid() {
        tsSheetSettings& settings = sheet_.Settings();
        for (const Axis axis : kBothAxes) {
            sheet_.SetLineCount(axis, kGridEnd[axis]);
            sheet_.SetBandSize(HeaderOf(axis),
                               std::min<int32_t>(settings_.header_sizes[axis], kLargestLineSize));
            sheet_.SetLineSize(axis, 0, PixelsOf(settings_.line_points[axis]));
            settings.frozen[axis] = {};
            settings.grid_lines[axis].color = HalfwayToWhite(settings_.grid_color);
        }
        settings.page_breaks_shown = settings_.page_breaks_shown;
        if (tsSheetOwner* area = sheet_.GetArea()) area->ShowMenuToolBar(settings_.menu_bar_shown);
    }

    void ApplyPrintSettings() {
        tsPrintSettings& printing = sheet_.Printing().Settings();
        printing.style = DefaultStyleOf(settings_.print_style);
        printing.print_headers = settings_.print_headers;
        printing.centered = settings_.centered;
        printing.compact = settings_.compact;
        printing.margins = settings_.margins;
        printing.page_border = settings_.page_border.value_or(printing.page_border);
    }

    void ReadLineSizes(Axis axis, VByteReader chunk) {
        const StResizeLines batch(sheet_, axis);
        ForEachEntry(chunk, 2 * sizeof(uint16_t), [&](VByteReader& entry) {
            const int32_t line = entry.U16() + 1;
            if (line <= kGridEnd[axis]) sheet_.SetLineSize(axis, line, PixelsOf(entry.U16()));
        });
    }

    void ReadSelection() {
        if (kGrid.Contains(settings_.current_cell))
            sheet_.SetCurrentCell(settings_.current_cell, ScrollIntoView::kYes, RedrawMode::kLater);
        VCellRangeList selection = ReadRectangles(chunks_.Take(FourCC("SEL ")));
        const tsCellPosition current = sheet_.HasCurrentCell() ? sheet_.GetCurrentCell() : kChooseCell;
        if (!selection.empty())
            sheet_.SetSelectionList(std::move(selection), SelectionChange::kAdd, current, RedrawMode::kNone);
    }

    void ReadPrintArea() {
        std::vector<tsRange> ranges = ReadRectangles(chunks_.Take(FourCC("PARA")));
        if (ranges == std::vector{kGrid}) ranges.clear();
        sheet_.Printing().Settings().print_area = tsRangeList(std::move(ranges));
    }

    void ReadCells() {
        const VByteReader pool = chunks_.Take(FourCC("STR#"));
        for (const Content& content : ReadContents(chunks_.Take(FourCC("DATA")), pool, settings_.version)) {
            if (content.is_formula) {
                const VText text(ConvertLegacyFormula(content.bytes, pool.Order(), content.cell));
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
        if (attributes.custom_format)
            formats.numeric = styles.custom_formats.GetOrAdd(MacText(*attributes.custom_format));
        const tsCellStyle style = ConvertLegacyCellStyle(attributes.style, formats, styles.fonts);
        return CellStyleMatches(style, styles.default_cell) ? nullptr : MakeRef<tsStyleObject>(style);
    }

    void ReadStyles() {
        const VByteReader table = chunks_.Take(FourCC("FMT "));
        const VByteReader uses = chunks_.Take(FourCC("FMTR"));
        std::vector<tsStyleRef> styles;
        for (const Attributes& attributes :
             ReadAttributes(table, chunks_.Take(FourCC("FMT#")), settings_.version))
            styles.push_back(StyleOf(attributes));

        ForEachEntry(uses, kRectangleSize + sizeof(uint16_t), [&](VByteReader& entry) {
            const tsRange range = ReadRectangle(entry);
            const uint16_t number = entry.U16();
            if (!range.IsEmpty() && number >= 1 && number <= styles.size() && styles[number - 1])
                sheet_.ApplyStyleToRange(range, styles[number - 1], tsStyleSource::kStoredData);
        });
    }

    void JoinCells() {
        tsCellStyle style;
        style.grid_join = tsFlag::kOn;
        sheet_.ApplyStyle(kGrid, style);
    }

    void ReadNames() {
        const VByteReader pool = chunks_.Take(FourCC("NAM#"));
        const auto for_each_name = [&](VByteReader chunk, auto apply) {
            if (pool.AtEnd()) return;
            ForEachEntry(chunk, 3 * sizeof(uint16_t), [&](VByteReader& entry) {
                const VText name = MacText(CountedAt(pool, entry.U16()));
                apply(ReadCell(entry), name);
            });
        };
        tsCellNameList& names = sheet_.CellNames();
        for_each_name(chunks_.Take(FourCC("NAME")), [&](tsCellPosition cell, const VText& name) {
            if (kGrid.Contains(cell) && !name.IsEmpty() && !names.FindCellByName(name))
                names.Add({cell, name});
        });
        std::ignore = chunks_.Take(FourCC("LINK"));
        // A title has 0 for its other line.
        for_each_name(chunks_.Take(FourCC("CRNM")), [&](tsCellPosition place, const VText& title) {
            for (const Axis axis : kBothAxes) {
                if (place[Across(axis)] == 0 && place[axis] >= 1 && place[axis] <= kGridEnd[axis])
                    sheet_.SetLineTitle(axis, place[axis], &title);
            }
        });
    }

    void ReadDrawings() {
        for (const Object& object : ReadObjects(chunks_.Take(FourCC("OBJS")), settings_.version)) {
            if (object.picture) {
                AddPicture(object.range.TopLeft(), *object.picture,
                           ReadPicture(chunks_.Take(FourCC("PICT"))));
            } else if (!object.range.IsEmpty()) {
                sheet_.Edges().ApplyBorders(object.range, object.borders);
            }
        }
    }

    void AddPicture(tsCellPosition anchor, const Object::Picture& stored, std::span<const uint8_t> bytes) {
        tsPictureList& pictures = sheet_.Pictures();
        if (stored.source.table != 0 || stored.source.field != 0) {
            pictures.AddPicture(anchor,
                                std::make_unique<VEngineObject>(stored.source, FieldNumbering::kDisplayed),
                                tsAsker::kDocument);
        } else {
            pictures.AddPictureFromData(anchor, bytes.empty() ? nullptr : std::make_unique<VPictData>(bytes));
        }
        tsPictureSettings& settings = pictures.GetPicture(pictures.GetCount())->Settings();
        for (const Axis axis : kBothAxes) {
            const double pixels = std::trunc(std::trunc(settings.size[axis]) * gScreenDpiX / kPointsPerInch);
            settings.size[axis] = std::min<double>(std::trunc(stored.scale[axis] * pixels), kLargestLineSize);
        }
        settings.locked = true;
    }

    void ReadPageTexts() {
        using enum tsPageTextPosition;
        for (const auto position :
             {kTopLeft, kTopCenter, kTopRight, kBottomLeft, kBottomCenter, kBottomRight}) {
            VByteReader chunk = chunks_.Take(FourCC("HDR "));
            sheet_.Printing().Settings().SetText(position, MacText(chunk.Chars(chunk.Size())));
        }
    }

    void ApplyPageSetup(VByteReader chunk) {
        const std::optional<PageSetup> setup = ReadPageSetup(chunk);
        if (!setup) return;
        VPrintSession& session = sheet_.Printing().GetPrintSession();
        session.SetLandscape(setup->landscape);
        if (setup->scale_percent != 0) session.SetScale(setup->scale_percent);
        tsPrintMargins& margins = sheet_.Printing().Settings().margins;
        for (const auto side :
             {&tsPrintMargins::left, &tsPrintMargins::top, &tsPrintMargins::right, &tsPrintMargins::bottom})
            margins.*side = static_cast<int16_t>(margins.*side + setup->unprintable.*side);
    }

    tsTessera& sheet_;
    Chunks chunks_;
    const Settings settings_;
};

}  // namespace
}  // namespace legacy

void ReadLegacyDocument(tsTessera& sheet, VStream& stream) {
    const std::vector<uint8_t> document = ReadRest(stream);
    legacy::Reader reader(sheet, document);

    sheet.ClearDocument();
    sheet.MarkChanged();
    sheet.UpdateStyleSheetCommand();
    const StUndoSuspension no_undo(sheet.UndoMgr());
    reader.Read();
}
