/*
 * Writes a text listing of what a sheet's formulas read, followed by its volatile cells. The
 * references are spread over the index, the resting formulas and the alike ones, so all three are
 * merged into one index before anything is printed.
 */
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "views/grid/a1_notation.h"

namespace {

using Dependency = tsDependentIndex::Dependency;

std::wstring LineOf(const Dependency& dependency) {
    std::wstring line = L'\t' + MakeCellName(dependency.read.TopLeft());
    if (dependency.is_range) line += L':' + MakeCellName(dependency.read.BottomRight());
    return line + L'\n';
}

}  // namespace

void tsDependencyManager::DumpDependencies(VString& text) const {
    // A copy takes the additions, so that resting formulas appear in the listing without being
    // woken.
    tsDependentIndex all = index_;
    resting_.VisitFrom(Rest(), [&](const Rest& rest) {
        all.Add(rest.position, rest.formula->GetCode());
        return true;
    });
    alike_.ForEach(
        [&](tsCellPosition position, const tsEncodedFormula& formula) { all.Add(position, formula); });

    // The formulas that read single cells come before those that read only ranges.
    std::wstring cell_readers;
    std::wstring range_readers;
    std::wstring* section = nullptr;
    tsCellPosition dependent;
    for (const Dependency& dependency : all.ListDependencies()) {
        // A heading is written whenever the dependent changes, so lines share one only where they
        // come in a row.
        if (!section || dependency.dependent != dependent) {
            dependent = dependency.dependent;
            // The first dependency of a cell picks the section for all its lines.
            section = dependency.is_range ? &range_readers : &cell_readers;
            *section += L"________________________\n" + MakeCellName(dependent) + L'\n';
        }
        *section += LineOf(dependency);
    }
    text.AppendString(L"Cells dependencies:\n" + cell_readers + range_readers);

    if (!HasVolatileCells()) return;
    text.AppendString(L"\nVolatile cells: " + std::to_wstring(volatile_cells_.all.size()) + L'\n');
    for (const tsCellPosition cell : volatile_cells_.all)
        text.AppendString(L'\t' + MakeCellName(cell) + L'\n');
}
