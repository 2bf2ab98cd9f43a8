#pragma once

#include <optional>
#include <span>

#include "abi/host_value.h"
#include "core/framework.h"
#include "core/may_run_host.h"
#include "core/value.h"
#include "host/plugin_strings.h"
#include "model/cells/range.h"

class tsTessera;

/// Whether a cell holds a picture of its own or of the host.
[[nodiscard]] bool IsPicture(ValueKind kind);

/// Whether the host would make what is meant of a text, and not a 0 of "abc" or a 2 of "2.5".
[[nodiscard]] bool SpellsValueOfKind(const VString& text, ValueKind kind);

/// Whether a variable is an array, a BLOB, a pointer or the like. No person means to replace such a variable,
/// nor could Undo bring it back.
[[nodiscard]] bool IsShownByNoCell(HostValue& variable);
/// Whether the cell is bound to a variable that no cell shows: see `IsShownByNoCell`.
[[nodiscard]] bool HasUnseenData(const tsTessera& sheet, tsCellPosition cell);

/// Whether clearing the host's data behind a cell would leave none. A field's number, date or boolean stays
/// one, and where a variable or an array keeps nothing else, a zero counts as none.
[[nodiscard]] MAY_RUN_HOST bool CanBeEmptied(tsTessera& sheet, tsCellPosition cell);

/// Why nobody can type over what the cell shows: it is a control, or data that the host keeps read-only.
/// Nothing if a person can, and `kEntryNotTaken` when the host does not tell. That is no lock, which would
/// swallow the first keys of an entry.
[[nodiscard]] MAY_RUN_HOST std::optional<tsMessage> WhyNotReplace(tsTessera& sheet, tsCellPosition cell);

/// Whether a person's entry may go to the host's data behind a cell. It may not when the field, variable or
/// array would make another value of it, as it makes 0 of "abc" and no date of a number, or when the elements
/// of the array are too short for a text or lack its characters. An empty text clears the value, and a cell
/// that is not tied to the host takes anything.
[[nodiscard]] MAY_RUN_HOST bool IsFitForHost(tsTessera& sheet, tsCellPosition cell, const VValue& entry);

/// A record is pasted over whole or not at all, or it would be of two things at once. So a person is told of
/// the cells, if there are any, whose data in the host cannot become what is pasted there. A program's
/// command goes on without them, and fails.
[[nodiscard]] MAY_RUN_HOST bool MayPasteOver(tsTessera& sheet, std::span<const tsRange> unfit_cells);
