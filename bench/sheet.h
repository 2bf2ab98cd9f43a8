#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "devhost/value.h"

namespace devhost {
class Host;
}

namespace bench {

class FormulaText;

/// A sheet as the host's programs see it: every member is one language command or a few.
class Sheet {
public:
    /// A new off-screen area, with room for `rows` rows and some more. It records no undo.
    Sheet(devhost::Host& host, int32_t rows);
    /// The same for the area of a window, which outlives this object.
    Sheet(devhost::Host& host, int32_t rows, uint32_t area);
    Sheet(const Sheet&) = delete;
    Sheet& operator=(const Sheet&) = delete;
    ~Sheet();

    void SetNumber(int32_t column, int32_t row, double number);
    void SetText(int32_t column, int32_t row, const FormulaText& text);
    void SetTime(int32_t column, int32_t row, int32_t seconds);
    void SetBoolean(int32_t column, int32_t row, bool value);
    void SetFormula(int32_t column, int32_t row, const FormulaText& formula);
    /// Binds the cell to a variable of the host.
    void SetVariable(int32_t column, int32_t row, std::wstring_view name);
    void SetName(int32_t column, int32_t row, std::wstring_view name);
    [[nodiscard]] double GetNumber(int32_t column, int32_t row);

    void SetColumnCount(int32_t columns);
    /// Sorts the rows of the block that begins at A1 by its first column.
    void SortRows(int32_t columns, int32_t rows);
    void InsertRow(int32_t before);
    void DeleteColumn(int32_t column);
    /// These move the cells to the right in the same row.
    void InsertCell(int32_t column, int32_t row);
    void DeleteCell(int32_t column, int32_t row);
    // These link a column, from the first on, to each field of the host's first table or each array.
    void LinkFields(const std::vector<int32_t>& fields);
    void LinkArrays(const std::vector<std::wstring_view>& names);
    /// Recalculation is automatic in a new sheet.
    void ToggleAutoRecalc();
    void RecordUndo();
    void RunAreaCommand(int32_t command);
    void Select(int32_t left, int32_t top, int32_t right, int32_t bottom);
    /// Takes these rows of the first column out of the selection, with one command.
    void Deselect(const std::vector<double>& rows);
    [[nodiscard]] bool IsSelected(int32_t column, int32_t row);
    /// The selected cells, with their styles and borders.
    [[nodiscard]] devhost::Value Copy();
    void Paste(const devhost::Value& cells);
    void PasteFromClipboard();
    void ScrollToRow(int32_t row);
    [[nodiscard]] int32_t GetTopRow();
    /// The area then holds the file open.
    void Save(const std::wstring& path);
    /// `format` is 1 for text, 2 for SYLK and 3 for HTML.
    void Export(const std::wstring& path, int32_t format);
    /// As a template, which leaves the file free for the next area.
    void OpenCopy(const std::wstring& path);
    void PrintToFile(const std::wstring& path);
    /// Returns when the preview's form has closed.
    void RunPrintPreview();

    /// Throws std::runtime_error unless the cell holds that number, and no command has failed.
    void Expect(int32_t column, int32_t row, double number);
    void ExpectTime(int32_t column, int32_t row, int32_t seconds);

private:
    /// A real comes back through `result`, and a whole number as the answer.
    template <int32_t number, typename... Arguments>
    int32_t Run(void* result, Arguments... arguments);
    void Prepare(int32_t rows);
    void Compare(int32_t column, int32_t row, double found, double number);

    devhost::Host& host_;
    uint32_t area_ = 0;
    bool owns_area_ = false;
};

}  // namespace bench
