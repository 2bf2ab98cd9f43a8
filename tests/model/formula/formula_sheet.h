#pragma once

#include <cstring>
#include <initializer_list>
#include <string>

#include "model/formula/formula_cell.h"
#include "support/test_sheet.h"

/// A value in a form that shows its kind: 2.5, long 7, long8 7, time 60, 2000-1-31, true, 'abc', empty.
[[nodiscard]] std::string Describe(const VValue& value);

/// A sheet, as the tests of formulas look at it.
class FormulaSheet : public TestSheet {
public:
    struct Cell : tsCellPosition {
        Cell(const char* name) : tsCellPosition(At(std::wstring(name, name + std::strlen(name)))) {}
        Cell(tsCellPosition position) : tsCellPosition(position) {}
        Cell(int32_t column, int32_t row) : tsCellPosition{column, row} {}
    };

    /// As the user would type it.
    void Set(Cell cell, const std::wstring& text) const;
    /// As it is.
    void Put(Cell cell, const VValue& value) const;

    /// Described; "#" and the error's name for a formula in error: #wrong-kind.
    std::string Value(Cell cell) const;
    [[nodiscard]] std::string Values(std::initializer_list<Cell> cells) const;
    /// The value of a formula that is entered far from the other cells.
    [[nodiscard]] std::string Eval(const std::wstring& formula) const;

    [[nodiscard]] tsCellFormula& Formula(Cell cell) const { return *AsFormula((*this)->GetCellData(cell)); }
    [[nodiscard]] bool HasResult(Cell cell) const {
        return static_cast<bool>(Formula(cell).GetOutcome().value);
    }
    [[nodiscard]] std::wstring Text(Cell cell) const;

    void Insert(const tsLineSpan& lines) const;
    void Delete(const tsLineSpan& lines) const;
    /// The two blocks must not overlap.
    void Move(const tsBlockMove& move) const;
};

class FormulaTest : public testing::Test {
protected:
    void ExpectValues(std::initializer_list<std::pair<const wchar_t*, const char*>> cases) const {
        for (const auto& [formula, value] : cases) EXPECT_EQ(sheet_.Eval(formula), value) << formula;
    }

    FormulaSheet sheet_;
};
