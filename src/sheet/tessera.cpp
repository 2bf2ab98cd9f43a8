/*
 * Builds a sheet, empties it for the next document and gives it the state of a new one. The
 * constructor makes the helper objects but no cells. `ClearDocument` drops entry, undo history,
 * panes, links, lines and styles in turn, and answers an object that the caller holds while the
 * next document comes in. `ResetToNewDocument` then sets default styles, presentation, grid size
 * and settings, in an order in which later steps rely on earlier ones.
 */
#include "sheet/tessera.h"

#include "files/resources/resource_file.h"
#include "graphics/looks/look_table.h"
#include "graphics/painter/computing_painter.h"
#include "model/allowed_names.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/styles/styled_text.h"
#include "sheet/content/replacing_document.h"
#include "sheet/content/sheet_document.h"
#include "sheet/controls/top_left.h"
#include "sheet/default_font.h"
#include "sheet/dragging/cell_dragging.h"
#include "sheet/events/host_hooks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/kept_settings.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/sheet_sizes.h"
#include "sheet/undo/undo_manager.h"
#include "sheet/view/display_options.h"
#include "sheet/view/layers.h"

namespace {

constexpr int32_t kPaneMargin = 8;
constexpr int32_t kStandardZoom = 100;

constexpr int32_t kFooterPadding = 1;

/// The next document does not belong into this file. A title that names the file goes with it.
void ReleaseFile(tsTessera& sheet) {
    // Taken out of the document at once, but alive until this function returns, because its name
    // is still compared with the title. A title that differs from the name stays.
    const std::unique_ptr<VFile> file = std::move(sheet.Document().file);
    tsSheetOwner* area = sheet.GetArea();
    const VString* title = area ? area->GetTitle() : nullptr;
    if (file && title && title->ToWide() == file->GetName()) area->ApplyTitle();
}

}  // namespace

// Members are made in the order of their declaration, not of this list: `turn_` reads `area_`,
// which therefore has to be declared first. A view that is no `tsSheetOwner` leaves `area_` null,
// and the sheet gets a turn of its own. The helpers receive a sheet that is still being built, so
// their constructors must not use members declared after them.
tsTessera::tsTessera(VView* area)
    : VCellView(area),
      area_(dynamic_cast<tsSheetOwner*>(area)),
      turn_(area_ ? area_->Turn() : std::make_shared<tsTurn>()),
      document_(std::make_unique<tsSheetDocument>()),
      cell_names_(std::make_unique<tsCellNameList>()),
      edges_(std::make_unique<tsEdgeList>()),
      allowed_names_(std::make_unique<tsAllowedNames>()),
      dependencies_(std::make_unique<tsDependencyManager>(*this)),
      pictures_(std::make_unique<tsPictureList>(*this)),
      printing_(std::make_unique<tsSheetPrinting>(*this)),
      dragging_(std::make_unique<tsCellDragging>(*this)),
      links_(std::make_unique<tsSheetLinks>(*this)),
      undo_(std::make_unique<tsUndoMgr>(*this)),
      host_hooks_(std::make_unique<tsHostHooks>()),
      editor_(std::make_unique<tsSheetEditor>(*this)) {
    ResetKeptSettings(*this);
    SetBorderLineColor(settings_.current_border_line, GetLookColor(LookColor::kBlack));
    Options().layer_count = kOverlayLayer;
    Options().first_frame_layer = Options().last_frame_layer = kContentLayer;
    SetPaneMargin(kPaneMargin);
}

// The cells leave while the members that they tell of it still exist.
tsTessera::~tsTessera() {
    // This is the base's version, so the steps of the sheet's own `Shutdown` do not run here. If
    // that has run before, the base's is called a second time.
    VCellView::Shutdown();
}

// What is being typed is dropped, not stored. The helpers are closed first and the base last,
// while the cells are still there.
void tsTessera::Shutdown() {
    editor_->CancelEntry();
    undo_->Clear();
    links_->ExchangeRange(nullptr);
    dependencies_->Close();
    VCellView::Shutdown();
}

// `replacing` is made before anything is touched and passes to the caller, so it outlasts this
// method. `no_undo` ends on return; whoever fills the sheet next has to suspend undo again if
// needed.
StReplacingDocument tsTessera::ClearDocument() {
    StReplacingDocument replacing(*this);
    editor_->LoseEntryIn(tsRange::WholeSheet());
    undo_->Clear();
    const StUndoSuspension no_undo(*undo_);

    for (const Axis axis : kBothAxes) {
        while (GetPaneCount(axis) > 1) RemoveSplit(axis, 2);
        LockPaneScrolling(axis, 1, false);
    }
    UnfreezePanes();
    SetRestoring(false);
    SetZoom(kStandardZoom);

    links_->ExchangeRange(nullptr);
    links_->ForgetSelections();
    // No cell may stay current, since the lines under it are deleted below.
    SetCurrentCell(kNoCell, ScrollIntoView::kNo, RedrawMode::kNone);
    dependencies_->Clear();
    // A method may have cut the grid during an edit. Cells outside it would turn up in the next document.
    const tsCellPosition end = GetGridEnd();
    for (const auto [position, cell] : CellsIn({end.column + 1, end.row + 1, kEndOfSheet, kEndOfSheet}))
        VCellView::SetCell(position, nullptr);
    for (const Axis axis : kBothAxes) {
        const int32_t count = Lines(axis).GetCount();
        // The base's version is called on purpose: the sheet's own override deletes with undo,
        // which makes no sense for a document that is going away.
        if (count > 0) VCellView::DeleteLines(axis, 1, count, AdjustSelection::kYes);
    }
    // Changes noted but not yet reported belong to the old document, and the host does not hear of
    // them any more.
    changed_cells_.clear();
    saved_selection_.DeleteAll();

    cell_names_->DeleteAll();
    edges_->DeleteAll();
    styles_.range_styles.Clear();
    for (tsTextList* list : std::initializer_list<tsTextList*>{
             &styles_.custom_formats, &styles_.fonts, &styles_.input_filters, &styles_.style_sheets}) {
        list->DeleteAll();
    }
    pictures_->Clear();
    printing_->DeleteSessions();
    printing_->Settings().print_area.DeleteAll();
    document_->info.Reset();
    // Counts on rather than starting again, unlike the rest of what is reset here.
    ++document_->serial_number;
    ReleaseFile(*this);
    SetRepeatCommand({});

    allowed_names_->SetDocumentRestriction(false);
    settings_.sort_column = settings_.sort_order = 0;
    // Unless the next one says otherwise: nobody would know why its totals stand still.
    auto_recalc_ = true;
    return replacing;
}

// Styles come first because the presentation measures with the default cell font.
void tsTessera::ResetToNewDocument() {
    ResetDefaultStyles();
    ResetPresentation();
    {
        // Not around the options below, which suspend and resume undo themselves.
        const StUndoSuspension no_undo(*undo_);
        const auto size = tsSharedState::Get().GetDefaultGridSize();
        SetColumnCount(size ? size->column : kDefaultColumnCount);
        SetRowCount(size ? size->row : kDefaultRowCount);
        // A default size without columns or rows leaves no cell to make current.
        if (GetGridEnd().IsCell()) SetCurrentCell({1, 1}, ScrollIntoView::kNo, RedrawMode::kNone);
    }

    settings_.edit_start_actions = edit_start::kStandard;
    settings_.cell_styles_follow_sort = settings_.row_styles_follow_sort = true;
    settings_.sort_by_title_click = tsLinkedSortMode::kNever;
    settings_.arrow_key_mode = 0;
    for (const Axis axis : kBothAxes) {
        settings_.frozen[axis].extent = 0;
        settings_.frozen[axis].bound = tsFrozenLines::kStandardBound;
    }
    RequestRedraw();
    UpdateStyleSheetCommand();

    ApplyDefaultDisplayOptions(*this);
    // Comes after the default display options, so that what the area has stored can override them.
    if (tsSheetOwner* area = GetArea()) area->ApplyStoredOptions();
    // The steps above may have marked the sheet as modified, so this has to follow them. The
    // change count still rises.
    SetModified(false);
    ready_ = true;
    Options().highlight_style = HighlightStyle::kRedraw;
    Options().highlight_header_titles = true;
}

// Headers start as a copy of the cell style and differ only in placement, so a new default font
// reaches both, and the print style as well.
void tsTessera::ResetDefaultStyles() {
    const tsDefaultFont font = ReadDefaultFontResource();
    styles_.default_cell = styles_.MakeDefaultCellStyle(font.name, font.size);
    styles_.default_header = styles_.default_cell;
    styles_.default_header.placement = {tsHorizontalAlignment::kCenter, tsVerticalAlignment::kMiddle,
                                        tsRotation::kNone};
    SetStyleSheetStyle(kStyleIdPrint, styles_.default_cell);
}

void tsTessera::ResetPresentation() {
    Options().selection_mode = SelectionKind::kBlocks;
    SetCurrentCellShown(true, ScrollIntoView::kNo);
    SetSelectionShown(true, RedrawMode::kNone);

    // Followed without a test, as a sheet has at least this pane.
    VSplittedPane& pane = *FindPane(kFirstPane);
    pane.SetBand(Band::kTopLeft, &pane.MakeSubFrame<tsTopLeft>(*this), Relayout::kNo);
    pane.SetCornerMode(Band::kTopLeft, CornerMode::kWithBothBands);

    // Serves only for measuring. Its line height in the default cell font gives both the footer's
    // height and the standard row height: a line height of 15 makes a footer of 15 + 1 = 16.
    VComputingPainter painter;
    SetPainterFromStyle(styles_.default_cell.font, styles_.fonts, painter);
    const VExtent headers = GetHeaderSizes();
    SetBandSize(PanePart::kColumnHeader, headers.height);
    SetBandSize(PanePart::kRowHeader, headers.width);
    SetBandSize(PanePart::kColumnFooter, painter.GetLineHeight() + kFooterPadding);
    // Hidden, but sized above, so the height is in place once it is shown.
    ShowBand(PanePart::kColumnFooter, false);

    const PerAxis<int32_t> standard_size{kStandardColumnWidth, painter.GetLineHeight() + kRowPadding};
    for (const Axis axis : kBothAxes) {
        ShowBand(HeaderOf(axis), true);
        LockPaneScrolling(axis, 1, false);
        SetScrollBars(axis, true, Relayout::kYes);
        SetSplitArea(axis, 1, true, Relayout::kYes);

        SetLineSizeLimits(axis, 0, {0, kLargestLineSize});
        SetLineSize(axis, 0, standard_size[axis]);
        // Puts every option back to its default except `auto_fit`, whose old value is read before
        // the assignment overwrites it.
        LineOptions(axis) = {.auto_fit = LineOptions(axis).auto_fit};
    }
}
