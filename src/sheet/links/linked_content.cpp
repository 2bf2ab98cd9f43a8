/*
 * Answers for cells of the linked range, whose values are not in the sheet but in the host.
 * `LinkedCell` leads from a position to its column and record, and `FindElement` from there to the
 * element, from which values, texts, widths and drawings are made. An entry that a row shows
 * stands in for the host's element, and `Count` and `GetValues`, which read many records at once,
 * put it in by themselves. Where there is no element, the answer is an empty value, no text or a
 * width of 0.
 */
#include "sheet/links/linked_content.h"

#include "graphics/painter/painter.h"
#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"
#include "model/cells/cell_empty.h"
#include "model/host_syntax.h"
#include "model/sheet_value.h"
#include "model/styles/styled_text.h"
#include "sheet/links/column_control.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

namespace {

// Added to formatted text only; pictures and width samples are measured without it.
constexpr int32_t kTextPadding = 5;

/// A position of the linked range. It keeps the range and the column alive, whatever a host method does.
class LinkedCell {
public:
    LinkedCell(tsTessera& sheet, tsCellPosition position)
        : sheet_(sheet), position_(position), range_(sheet.Links().GetRange()) {
        // Leaves the column null, which is how the object tests false. The record number means
        // something only when there is a column.
        if (!range_ || !range_->HasRow(position.row)) return;
        column_ = sheet.Links().GetColumn(position.column);
        record_ = range_->RecordOfRow(position.row);
    }

    /// False outside the linked range; only `FindElement` may be used then.
    explicit operator bool() const { return column_ != nullptr; }
    tsLinkedColumn* operator->() const { return column_.get(); }
    // Dereferences the range, so the object must have tested true.
    [[nodiscard]] tsLinkedColumn::Context Context() const { return {sheet_, *range_}; }
    [[nodiscard]] int32_t Record() const { return record_; }

    [[nodiscard]] MAY_RUN_HOST std::optional<tsHostElement> FindElement(const VView* pane = nullptr) const {
        // First, as a method may close the sheet. Not while it is written out.
        const bool is_typed = sheet_.Links().FindShownRow(position_.column) == position_.row;
        // The shared pointer keeps the entry alive while the host's method runs, even if the sheet
        // drops it meanwhile.
        const std::shared_ptr<const VValue> entry = is_typed ? sheet_.Links().GetShownEntry().value : nullptr;
        std::optional<tsHostElement> element =
            column_ ? column_->FindElement(Context(), record_, pane) : std::nullopt;
        // The entry replaces an element but does not make one: if the host gives none, there is
        // none.
        if (element && entry) element = element->With(*entry);
        return element;
    }

private:
    tsTessera& sheet_;
    tsCellPosition position_;
    std::shared_ptr<tsLinkedRange> range_;
    std::shared_ptr<tsLinkedColumn> column_;
    int32_t record_ = 0;
};

VText Formatted(const VValue& value, const tsTessera& sheet, const tsStyleFormats& formats,
                tsSignClass* sign = nullptr) {
    VText text;
    // Leaves before `sign` is written, so a caller that passes one has to set it beforehand, as
    // `Draw` does.
    if (IsBlank(&value)) return text;
    const tsSignClass found =
        tsValueFormatter(formats, sheet.Styles().custom_formats).FormatCellValue(value, text);
    if (sign) *sign = found;
    return text;
}

MAY_RUN_HOST int32_t ContentWidth(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style,
                                  VPainter& painter) {
    const LinkedCell cell(sheet, position);
    if (!cell) return 0;
    // The control measures itself, and the text for it comes from the sheet.
    if (const auto control = cell->GetColumnControl())
        return control->GetCellWidth(sheet, sheet.GetCellTextWithStyle(position, style), painter, style);
    // The font has to be in the painter before either the sample or the text is measured.
    SetPainterFromStyle(style.font, sheet.Styles().fonts, painter);
    if (const std::optional<VText> sample = cell->GetWidthSample()) {
        // A sample spares the reading of an element. The cast cuts off the fraction, so 1 is
        // added: 37.4 becomes 38, and the sample still fits.
        return sample->IsEmpty() ? 0 : static_cast<int32_t>(painter.GetStringWidth(*sample)) + 1;
    }

    const std::optional<tsHostElement> element = cell.FindElement();
    if (!element) return 0;
    const std::unique_ptr<VValue> value = element->NewShownValue();
    if (const auto* picture = dynamic_cast<const VImageData*>(value.get())) return picture->GetWidth();
    const VText text = Formatted(*value, sheet, element->ApplicableFormats(style.formats));
    if (text.IsEmpty()) return 0;
    // Wrapped text adapts to its column, so the present width is already the best one.
    if (style.wrap == tsFlag::kOn) return sheet.GetColumnWidth(position.column, Zoom::kUnzoomed);
    return painter.GetTextSize(text).width + kTextPadding;
}

}  // namespace

VAnswer<bool> tsLinkedContent::LoadAndCheckLock(tsTessera& sheet, tsCellPosition position) {
    const LinkedCell cell(sheet, position);
    if (!cell) return false;
    // A row of the range that has no record is locked, whereas a cell outside the range is not.
    if (!cell.Context().range.HasRecordAt(position.row)) return true;
    return cell->LoadAndCheckLock(cell.Context(), cell.Record());
}

// The cells must lie in one column, as only the left one is looked at.
tsTally tsLinkedContent::Count(tsTessera& sheet, const tsRange& cells,
                               sheet_access::LinkedAggregate aggregate) {
    // A shown entry is not in the host yet, so its row is left out there and counted from the
    // sheet. With rows 3 to 10 and an entry in row 6, the host counts 3 to 5 and 7 to 10. Neither
    // part contains row 6, so the recursion goes one level deep.
    if (const int32_t row = sheet.Links().FindShownRow(cells.left); cells.Contains({cells.left, row})) {
        tsTally tally{.has_squares = aggregate == sheet_access::LinkedAggregate::kVariance};
        tally.Add(Count(sheet, cells.WithSpan(Axis::kRows, cells.top, row - 1), aggregate));
        tally.Add(Count(sheet, cells.WithSpan(Axis::kRows, row + 1, cells.bottom), aggregate));
        tally.AddValue(tsOperand::Adopt(sheet.GetCellValueCopy({cells.left, row})));
        return tally;
    }
    // The top cell stands for the whole span: if its row is outside the linked range, the tally is
    // empty.
    const LinkedCell top(sheet, cells.TopLeft());
    const tsRecordSpan records = top ? top.Context().range.RecordsOfRows(cells) : tsRecordSpan();
    return records.Count() > 0 ? top->Count(top.Context(), records, aggregate) : tsTally();
}

std::vector<tsHeldValue> tsLinkedContent::GetValues(tsTessera& sheet, const tsRange& cells) {
    // The offset of a shown entry from the top. It may be negative or past the end, and is tested
    // before use.
    const int32_t place = sheet.Links().FindShownRow(cells.left) - cells.top;
    const LinkedCell top(sheet, cells.TopLeft());
    const tsRecordSpan records = top ? top.Context().range.RecordsOfRows(cells) : tsRecordSpan();
    const auto elements = records.Count() > 0 ? top->Fetch(top.Context(), records) : std::nullopt;
    std::vector<tsHeldValue> values;
    // A failed fetch gives an empty list, not a list of empty values, so callers cannot count on
    // one value per row.
    if (!elements) return values;
    // `first` is an index in the array, which need not start with the wanted records: from 4 on,
    // three records end at 6.
    const int32_t last = elements->first + records.Count() - 1;
    values.reserve(records.Count());
    // Numbers are taken in one go, as far as they are given. The loop below carries on where they
    // stop: after two numbers from 4 on, it begins at 6.
    for (const double number : NumbersOfElements(elements->array, elements->first, last))
        values.emplace_back(number);
    for (int32_t index = elements->first + static_cast<int32_t>(values.size()); index <= last; ++index) {
        const std::optional<tsHostElement> element = tsHostElement::Of(elements->array, index);
        // An element that cannot be had still takes up a place, so that later values stay with
        // their rows.
        values.emplace_back(element ? element->NewValue() : std::make_unique<VEmpty>());
    }
    if (place >= 0 && place < std::ssize(values))
        values[place] = sheet.GetCellValueCopy({cells.left, cells.top + place});
    return values;
}

// The content has no data of its own to copy, since its answers depend on the position. A copy is
// a plain empty cell, and the stream gets the same.
std::unique_ptr<tsCellData> tsLinkedContent::Clone() const {
    return std::make_unique<tsCellEmpty>();
}

void tsLinkedContent::WriteToStream(VStream& stream) const {
    tsCellEmpty().WriteToStream(stream);
}

ValueKind tsLinkedContent::GetValueKind(tsTessera& sheet, tsCellPosition position) {
    const LinkedCell cell(sheet, position);
    // The kind comes from the column's type without an element being read, so it does not depend
    // on the record.
    return cell ? KindOfValues(cell->GetHostType(sheet)) : ValueKind::kEmpty;
}

std::unique_ptr<VValue> tsLinkedContent::GetValueCopy(tsTessera& sheet, tsCellPosition position) {
    const std::optional<tsHostElement> element = LinkedCell(sheet, position).FindElement();
    return element ? element->NewValue() : std::make_unique<VEmpty>();
}

std::unique_ptr<VValue> tsLinkedContent::GetContentValue(tsTessera& sheet, tsCellPosition position) {
    const std::optional<tsHostElement> element = LinkedCell(sheet, position).FindElement();
    if (!element) return std::make_unique<VEmpty>();
    std::unique_ptr<VValue> value = element->NewValue();
    // Only a real number can be a time in disguise, so other kinds are spared the second
    // conversion. A real that is not shown as a time is returned as it was stored.
    if (value->GetKind() != ValueKind::kReal) return value;
    // Methods give times as numbers, and these show as such.
    std::unique_ptr<VValue> shown = element->NewShownValue();
    return shown->GetKind() == ValueKind::kHour ? std::move(shown) : std::move(value);
}

std::optional<double> tsLinkedContent::GetNumber(tsTessera& sheet, tsCellPosition position) {
    const std::optional<tsHostElement> element = LinkedCell(sheet, position).FindElement();
    return element ? element->GetNumber() : std::nullopt;
}

std::optional<VText> tsLinkedContent::GetEditText(tsTessera& sheet, tsCellPosition position) {
    const std::optional<tsHostElement> element = LinkedCell(sheet, position).FindElement();
    // No element gives no text at all, which differs from the empty text that a blank element may
    // have.
    return element ? std::optional(TextToEdit(*element->NewShownValue())) : std::nullopt;
}

VText tsLinkedContent::GetDisplayText(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style) {
    const std::optional<tsHostElement> element = LinkedCell(sheet, position).FindElement();
    return element ? Formatted(*element->NewShownValue(), sheet, element->ApplicableFormats(style.formats))
                   : VText();
}

bool tsLinkedContent::StoreValue(tsTessera& sheet, tsCellPosition position, std::unique_ptr<VValue> value) {
    const LinkedCell cell(sheet, position);
    // Null stands for clearing, and goes to the column as an empty value.
    if (!value) value = std::make_unique<VEmpty>();
    // Changes are signalled only after the column has taken the value; a failed store returns
    // false without a signal.
    if (!cell || !cell->SetValue(cell.Context(), cell.Record(), *value)) return false;
    gEngine->SignalChanges();
    return true;
}

void tsLinkedContent::Draw(const tsCellDrawing& drawing) {
    const LinkedCell cell(drawing.sheet, drawing.position);
    if (!cell) return;
    // Names need no element, so the host is not asked for a value. Record 3 is shown as the name
    // of the source with 3 between the host's index marks.
    if (drawing.show_names) {
        const std::wstring index =
            gHostSyntax.index_open + std::to_wstring(cell.Record()) + gHostSyntax.index_close;
        return drawing.sheet.DrawCellText(drawing, VText(cell->GetSourceName().ToWide() + index));
    }
    const std::optional<tsHostElement> element = cell.FindElement(drawing.pane);
    if (!element) return;
    const std::unique_ptr<VValue> value = element->NewShownValue();
    tsCellStyle style = drawing.style;
    style.formats = element->ApplicableFormats(style.formats);
    // A control is drawn for a blank value too, with an empty text, whereas a cell without a
    // control then draws nothing.
    if (const auto& control = cell->GetColumnControl()) {
        // This stays in force for a blank value, for which `Formatted` finds no sign.
        tsSignClass sign = tsSignClass::kPositive;
        const VText text = Formatted(*value, drawing.sheet, style.formats, &sign);
        style.font.text_color = TextColorsFor(style.font, sign);
        control->DrawCell(drawing.WithStyle(style), text, value->GetBoolean());
    } else if (!IsBlank(value.get())) {
        drawing.sheet.DrawCellText(drawing.WithStyle(style), *value);
    }
}

int32_t tsLinkedContent::GetOptimalSize(Axis axis, tsTessera& sheet, tsCellPosition position,
                                        const tsCellStyle& style, VPainter& painter) {
    // Only the width depends on the host's element here; the height is left to the base class.
    if (axis == Axis::kColumns) return ContentWidth(sheet, position, style, painter);
    return tsCellData::GetOptimalSize(axis, sheet, position, style, painter);
}

// Lets a caller ask for a value without knowing whether the cell is linked; the result belongs to
// the caller.
std::unique_ptr<VValue> GetPlainValue(tsTessera& sheet, tsCellPosition cell) {
    return sheet.IsLinkedCell(cell) ? sheet.GetCellContentValue(cell) : sheet.GetCellValueCopy(cell);
}
