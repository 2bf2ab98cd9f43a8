#pragma once

#include <memory>
#include <string>

#include "core/may_run_host.h"
#include "core/value.h"
#include "sheet/content/written_cells.h"
#include "sheet/links/record_finder.h"
#include "sheet/sheet_types.h"

enum class tsHostEntry : uint8_t {
    kPersons,   ///< What a person enters, and also what a program pastes or puts back.
    kPrograms,  ///< A program may mean to have a value converted, or its variable become of another kind.
};

/// Passes a value, or none, on to what the host has behind a linked or bound cell, and records that. False
/// when the host does not take it, of which `StHostRefusals` hears too, unless there was nothing to clear.
///
/// A command that writes into several cells gives its own `finder`, so that each value gets into the record
/// that stood in the cell's row when the command began. A person then hears which value was not taken.
MAY_RUN_HOST bool StoreInHost(StWrittenCells& written, tsCellPosition cell, std::unique_ptr<VValue> value,
                              tsMakeCurrent make_current, tsRecordFinder* finder = nullptr,
                              tsHostEntry entry = tsHostEntry::kPersons);

/// What the host would hold if somebody entered this into a linked or bound cell. Null if it would not take
/// it.
[[nodiscard]] MAY_RUN_HOST std::unique_ptr<VValue> AsHeldByHost(tsTessera& sheet, tsCellPosition cell,
                                                                std::unique_ptr<VValue> entry);

/// "B3: 5", to tell a person what was not stored, and where it belonged. Without a cell, "5" alone.
[[nodiscard]] std::wstring DescribeValue(tsCellPosition cell, const VValue* value);
