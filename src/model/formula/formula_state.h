#pragma once

#include <cstdint>

/// What a formula in a sheet has to show, and so what happens when it is read, and when something that it
/// reads changes. Its *outcome* is its result or failure; its *readers* are the formulas that refer to it.
///
///     State     | What it means
///     ----------|------------------------------------------------------------------------------------
///     Fresh     | It has no outcome, but its readers may have one: it is new, or all is recalculated.
///     Computing | Its evaluation has begun, and perhaps waits for that of a formula that it reads.
///     Overtaken | Its outcome may be from before a change.
///     Settled   | Its outcome lasts until something that it reads changes.
///     Failing   | It has failed over something of which it is not told, like a name that is missing. Or it
///               | has a result that lacks data, which the host has refused: so has whoever reads that.
///     Dropped   | A change has taken its outcome, and then those of its readers.
///     Resting   | The same, and no search for the readers of a cell finds it any more.
///
///     State     | When it is read                   | When it is told of a change
///     ----------|-----------------------------------|------------------------------------------------
///     Fresh     | it is Computing                   | it is Dropped, and its readers are told
///     Computing | both fail in a `tsCircle`         | its readers are told, and it ends as Overtaken
///     Overtaken | it is Computing, a second time    | it is Dropped, and its readers are told
///     Settled   | it shows its outcome              | it is Dropped, and its readers are told
///     Failing   | it is Computing, once a request   | it is Dropped, and its readers are told
///     Dropped   | it is Computing                   | nobody else is told; among several, it is Resting
///     Resting   | it is Computing                   | (it is not told)
///
/// Computing ends as Settled, or as Failing when another try might fare better although nothing has changed.
/// If that try succeeds, the readers are told: a sum, for one, has passed over the failure. A failure over a
/// missing name counts as Settled while a request has found that the name is still missing
/// (`tsMissingNames`).
///
/// It ends as Overtaken when a method of the host has meanwhile changed something that the formula had
/// already read. Then it is computed again before anybody but that method sees it, a formula that waits for
/// it included. What comes out is good for that request, since the method may do the same each time: if it
/// has, the next request begins with telling the formula once more. `tsRepeats` tells how that ends.
///
/// A method may read what waits for it, and finds no value there. So it is, whatever the order, for a formula
/// that is made of the method's result: a total over its cell. Whoever else has an outcome from that is
/// Failing as well, but tries again once what it hangs on has ended (`tsUnderWay`). Where the method of
/// another formula or of a linked column has read the formula that waits for it, that formula is computed a
/// second time, with the first result in its place for any method but its own. If that changes it, and a
/// third time without it changes it back, the two are computed from each other, and this is a circle.
///
/// A formula whose cell is changed or moved while it is Computing is abandoned, and has no outcome. To
/// recalculate everything is to make Fresh whatever has an outcome.
///
/// Two cases are not in the table. A syntax error is Settled, and no change ends it: the formula has to be
/// compiled again. And a formula that had left something out (rule 2) is Resting as soon as it is told.
///
/// Three rules keep results from going stale. The checked build looks after each change whether some of the
/// sheet's formulas keep them: `tsDependencyManager::CheckNextFormulas`.
///
/// 1. **A dropped formula has no outcome**, so nobody reads it without computing it, and whoever has an
///    outcome has not got it from there. That is why it need not pass on a second change. What the sheet
///    remembers of columns (`tsColumnMemos`) is of Settled formulas only, and goes when they are dropped.
/// 2. **A search for a cell finds every formula that reads it**, but for the Resting. A formula may leave out
///    what lies deeper in its fixed ranges than its result depends on (`tsReadDepth`), until it is dropped.
/// 3. **What no search finds is on a list.** The next change drops each formula that has read the host or
///    another area since the last one. A formula that reads a cell by its name is listed under that cell.
///
/// Two things qualify them:
///
/// - A formula can have its outcome from one that has been dropped: it came into the sheet with a result, or
///   a method of the host changed something while it was Computing. So from then on, whatever was dropped
///   before counts as Fresh.
/// - While recalculation is not automatic, a change reaches only the *followers*, whose outcome is a failure
///   or depends on cell names. For the other readers, what was dropped is on the list of changed cells.
enum class tsFormulaState : uint8_t {
    kFresh,
    kComputing,
    kOvertaken,
    kSettled,
    kFailing,
    kDropped,
    kResting
};
