/*
 * Makes the random steps of a simulated person, and of the programs that work beside them, as
 * script text with flags about what the step may do. MakeScene writes the opening script and
 * remembers whether the sheet is in a form and which cell has a control; the steps from Make
 * depend on both, so the scene comes first. Make draws a kind of step by weight and leaves it to
 * one of the methods, which build on shared pieces for selections, texts and program edits. Two
 * counters run through the whole case and keep typed texts and host data distinguishable. Drags,
 * clocks and the number of undos are handed back as data beside the script.
 */
#include "robustness/persons_step.h"

#include <algorithm>

#include "abi/event_record.h"
#include "abi/services.h"
#include "sheet/area_command.h"

namespace {

// The person's columns end just before the one that is set aside for the program.
constexpr int32_t kColumns = PersonsSteps::kProgramsColumn - 1;
constexpr int32_t kRows = 12;

// Where the window shows the headers and the cells that are dragged over.
constexpr LONG kRowHeaders = 5;
constexpr LONG kColumnHeaders = 145;
constexpr LONG kRightEdge = 480;
constexpr LONG kTop = 130;
// Drag draws its heights from 130 up to 399 and its x from 0 up to 479; both upper edges are
// excluded.
constexpr LONG kBottom = 400;

/// The commands that change cells, and that people choose most.
constexpr int32_t kEdits[] = {
    area_command::kConvertToValues, area_command::kPasteSpecial, area_command::kMoveCells,
    area_command::kReplace,         area_command::kSort,         area_command::kSortAscending,
    area_command::kSortDescending,  area_command::kFillDown,     area_command::kFillRight,
    area_command::kDeleteCells,     area_command::kInsertCells,  area_command::kInsertColumns,
    area_command::kInsertRows,      area_command::kHideColumns,  area_command::kHideRows,
    area_command::kLockCells,       area_command::kImportFields, area_command::kLinkCells,
    area_command::kClearValues,     area_command::kClearAll,     area_command::kClearSpecial,
};

}  // namespace

// A column and then a row with a blank between them, the order in which the script's commands take
// a cell.
std::string PersonsSteps::Cell() {
    return Line(kColumns) + " " + Line(kRows);
}

// Script lines that end any editing and then select something. There is no line break at the end,
// so callers add their own before the next command.
std::string PersonsSteps::Selection() {
    // A sheet may open its editor wherever a person arrives, and only a person ends it by moving on.
    const std::string start = "EndEditing $area\n";
    switch (current_.Below(9)) {
        case 0: return start + "SelectRows $area 1 " + Line(kRows) + " 0";
        case 1: return start + "SelectColumns $area " + Line(3) + " 3 0";
        case 2: return start + "SelectAll $area 0";
        case 3: return start + "SelectCell $area " + Cell() + " 0\nSelectCell $area " + Cell() + " 1";
        case 4:
        case 5: return start + "SelectCell $area " + Cell() + " 0";
        // A block and the cell that it would be moved to.
        case 6:
            return start + "SelectRange $area 1 1 " + Line(3) + " " + Line(4) + " 0\nSelectCell $area " +
                   Cell() + " 1";
        default: {
            const size_t left = current_.Below(kColumns) + 1;
            const size_t top = current_.Below(kRows) + 1;
            // The block is up to 3 columns wide and 4 rows high, cut off at the sheet's last
            // column and row: from row 11, a draw of 3 more would give 14 and is held at 12.
            return start + "SelectRange $area " + std::to_string(left) + " " + std::to_string(top) + " " +
                   std::to_string(std::min<size_t>(left + current_.Below(3), kColumns)) + " " +
                   std::to_string(std::min<size_t>(top + current_.Below(4), kRows)) + " 0";
        }
    }
}

std::string PersonsSteps::NewText() {
    // Each text takes a new number, so that a text found in a cell can be traced to the entry that
    // it came from. For 12 the forms are 7700012, '7700012, ="t12x" and t12x.
    const std::string number = std::to_string(++typed_);
    switch (current_.Below(5)) {
        case 0: return std::to_string(7'700'000 + typed_);
        case 4: return "'" + std::to_string(7'700'000 + typed_);
        // The quotes stay escaped in the script, because the text is put inside a quoted argument
        // there.
        case 1: return "=\\\"t" + number + "x\\\"";
        default: return "t" + number + "x";
    }
}

std::string PersonsSteps::Arrays() {
    std::string script;
    // The loop below runs up to and including `size`, so the arrays have 1 to 5 elements and are
    // not empty. The three share one length.
    const size_t size = current_.Below(5);
    for (const char* name : {"ka", "kb", "kc"}) {
        script += std::string(name) + " = [";
        for (size_t element = 0; element <= size; ++element)
            script +=
                "\"" + std::string(name) + std::to_string(changes_) + "_" + std::to_string(element) + "\" ";
        script += "]\n";
    }
    // Raised after the three arrays, so that they carry the same number and the next call's
    // elements differ: "ka0_0" is followed by "ka1_0".
    ++changes_;
    return script + "RefreshLinkedRange $area";
}

// As many programs do when a cell has changed, when the person has come to another one, or for each key.
std::string PersonsSteps::Method() {
    // One time in four the method answers event 6 and writes into the program's column, outside
    // the person's own columns.
    if (current_.OneIn(4))
        return "method Answer $sheet\nSetCellText $sheet " + std::to_string(kProgramsColumn) + " " +
               Line(kRows) + " \"key\"\nend\nSetEventMethod $area 6 \"Answer\"\n";
    // The method hears of an Undo as well, and would write there again.
    const std::string once = "SetEventMethod $sheet 9 \"\"\nSetEventMethod $sheet 8 \"\"\n";
    // All the answers are built before one is chosen, so each call uses up the same draws
    // whichever is taken. Those that start with `once` first remove the handlers of events 8 and
    // 9, so that their own change does not call the method again.
    const std::string answers[] = {
        once + "SetCellText $sheet " + Cell() + " \"noted\"",
        once + "SetCellText $sheet $column $row \"corrected\"",
        "SetCellAttribute $sheet $column $row 33 255",
        "SetRowsHeight $sheet $row $row 30",
        "x = GotoRecord \"Products\" " + Line(3),
        "x = AddRecord \"Products\" \"logged\" 1 2",
        "RefreshLinkedRange $sheet",
        once + "InsertRows $sheet " + Line(kRows) + " 1",
        once + "DeleteRows $sheet $row 1",
        once + "DeleteCells $sheet $column $row 1 3",
        once + "InsertCells $sheet $column $row 1 1",
        once + "SortByKey $sheet 1 1 " + std::to_string(kColumns) + " " + std::to_string(kRows) + " 1 " +
            Line(kColumns) + " 1",
        once + "SetCellText $sheet $column $row \"\"",
        once + "SetAreaOption $sheet 20 1\nSortByColumn $sheet " + Line(kColumns) + " 2",
        "x = FindRecords \"Products\" \"\"",
        once + "SetCellVariable $sheet " + Cell() + " \"p\"",
        once + "SelectRange $sheet 1 1 2 2 0\nPasteIntoSelection $sheet 1 1 1 1",
    };
    // The parameters give the answers their $sheet, $column and $row. The text ends with a line
    // break, since MakeScene appends another command to it.
    return "method Answer $sheet $event $keys $column $row\n" + current_.OneOf(answers) +
           "\nend\nSetEventMethod $area " + (current_.OneIn(3) ? "8" : "9") + " \"Answer\"\n";
}

// Writes 1 into a block of 4 columns and 10 rows, row by row: cell 5 is column 2, row 2. Other
// contents of the block are overwritten.
std::string PersonsSteps::FillBlock() {
    std::string script;
    for (int32_t cell = 0; cell < 40; ++cell)
        script +=
            "SetCellReal $area " + std::to_string(1 + cell % 4) + " " + std::to_string(1 + cell / 4) + " 1\n";
    return script;
}

PersonsStep PersonsSteps::MakeScene() {
    // Drawn from two columns fewer than the sheet has for the person, which leaves room for the
    // two linked columns inserted here.
    const std::string column = Line(kColumns - 2);
    const std::string row = Line(5);
    // Kept for the later steps: GoOn, PasteText, LookAway, ChangeHostData and Meddle choose
    // differently in a form.
    is_form_ = current_.OneIn(4);
    std::string script = is_form_ ? "x = GotoRecord \"Products\" 1\narea = OpenForm\n" : "";
    // Option 39 is off while the scene is built and on again at its very end, so that the setup is
    // no step that a person could undo. The sheet gets one column more than the person uses.
    script += "SetAreaOption $area 39 0\nSetAreaOption $area 37 0\nSetSheetProperty $area 0 " +
              std::to_string(kProgramsColumn) + "\nSetSheetProperty $area 1 " + std::to_string(kRows) +
              "\np = \"p\"\n" + Arrays() + "\n";
    switch (current_.Below(3)) {
        case 0: script += "InsertArrayColumns $area " + column + " " + row + " [\"ka\" \"kb\"]\n"; break;
        case 1:
            script += "InsertFieldColumns $area " + column + " " + row + " 1 [1 1] [1 2] [\"\" \"\"]\n";
            break;
        default: break;
    }
    if (current_.OneIn(3)) script += "SetCellVariable $area " + Cell() + " \"p\"\n";
    if (current_.OneIn(3)) script += "SetCellField $area " + Cell() + " 1 1\n";
    if (current_.OneIn(3)) {
        // GoOn clicks this cell later. Without a control it stays empty, and GoOn leaves that
        // choice out.
        control_ = Cell();
        script +=
            "SetCellControl $area " + control_ + (current_.OneIn(2) ? " 4" : " 5") + " \"kb\" \"\" \"\"\n";
    }
    // Locked, with hidden contents, with a spell check, or keeping entries as text.
    for (const char* attribute : {"0", "1", "2", "32"}) {
        // Each attribute has its own draw and its own cell, so a scene may have none of them or
        // several, also on one cell.
        if (current_.OneIn(3)) script += "SetCellAttribute $area " + Cell() + " " + attribute + " 1\n";
    }
    // What opens the editor, breaks the line, stays in an editor, and follows Enter.
    const int32_t options[][2] = {{6, 7}, {6, 31}, {8, 1}, {9, 0}, {15, 1}, {15, 2}, {19, 1}, {20, 1}};
    if (current_.OneIn(2)) {
        const auto& [option, value] = current_.OneOf(options);
        script += "SetAreaOption $area " + std::to_string(option) + " " + std::to_string(value) + "\n";
    }
    if (current_.OneIn(3)) script += "SetRangeAttribute $area " + Cell() + " 7 12 0 1\n";
    if (current_.OneIn(3)) script += "SelectRows $area " + Line(3) + " 3 0\nRunAreaCommand $area 181\n";
    if (current_.OneIn(3)) script += "SelectColumns $area " + Line(2) + " 2 0\nRunAreaCommand $area 179\n";
    // A form gets no method.
    const std::string method = !is_form_ && current_.OneIn(3) ? Method() : "";
    std::optional<tsCellPosition> clock;
    if (current_.OneIn(3)) {
        clock = {kProgramsColumn, 1 + static_cast<int32_t>(current_.Below(kRows))};
        // A mere comment in the script, for whoever reads it. The cell itself is handed over in
        // `clock`.
        script += "# a clock in row " + std::to_string(clock->row) + "\n";
    }
    // The drop of entries is read off the method's text: GotoRecord, AddRecord and FindRecords
    // contain "Record", and such a method may leave the record that an entry belongs to.
    return {.script = script + method + "SetAreaOption $area 39 1",
            .is_hosts = true,
            .sets_method = !method.empty(),
            .clock = clock,
            .drops_entries = method.find("Record") != std::string::npos};
}

// One edit by a program, which may come in the middle of a person's entry. It does not end the
// editing first, unlike the steps that begin with Selection.
std::string PersonsSteps::Meddle() {
    // Half the time the edit hits the very cell where the person is. The script looks that cell up
    // at run time, with the GetCurrentCell put in front below.
    const std::string cell = current_.OneIn(2) ? "$column $row" : Cell();
    const std::string edits[] = {
        "SetCellAttribute $area " + Cell() + " 0 " + std::to_string(current_.Below(2)),
        "SetCellName $area " + cell + " \"Name" + Line(3) + "\" 0",
        "SetCellFormula $area " + cell + " \"=1+2\"",
        "SetRowsHeight $area $row $row 0",
        "SetColumnsWidth $area $column $column 0",
        "SetSheetProperty $area 0 " + std::to_string(kColumns - 1 + current_.Below(3)),
        "SetSheetProperty $area 1 " + std::to_string(kRows - 2 + current_.Below(5)),
        "SetAreaOption $area 0 " + std::to_string(7 + current_.Below(3)),
        "SetAreaOption $area 20 1\nSortByColumn $area " + Line(kColumns) + " " +
            std::to_string(2 + current_.Below(2)),
        "InsertArrayColumns $area " + Line(kColumns) + " " + Line(5) + " [\"kc\"]",
        "InsertFieldColumns $area " + Line(kColumns) + " " + Line(5) + " 1 [1] [2] [\"\"]",
        "InsertRows $area " + Line(kRows) + " 1",
        "DeleteRows $area " + Line(kRows) + " 1",
        "DeleteColumns $area " + Line(kColumns) + " 1",
        "DeleteCells $area " + cell + " 1 3",
        "InsertColumns $area " + Line(kColumns) + " 1",
        "InsertCells $area " + cell + " 1 " + std::to_string(current_.Below(2)),
        "SetCurrentCell $area " + Cell(),
        "MoveCurrentCell $area " + std::to_string(current_.Below(4)),
        "SplitPaneColumn $area 1 200 0",
        "SortByKey $area 1 1 " + std::to_string(kColumns) + " " + std::to_string(kRows) + " 1 " +
            Line(kColumns) + " 0",
        "RemoveLinkedColumns $area " + Line(kColumns) + " 1",
        "ReplaceAll $area \"t\" \"T\" 0 0",
        "SplitPaneRow $area 1 60 0\nFreezePanes $area " + std::to_string(current_.Below(2)),
        "UnfreezePanes $area",
        "SetCellVariable $area " + cell + " \"p\"",
        "SetCellField $area " + cell + " 1 " + Line(2),
        "LinkArrays $area [\"kc\"]",
        FillBlock(),
        "SelectRange $area 1 1 2 3 0\nblock = SelectionToBlob $area\nSelectCell $area " + Cell() +
            " 0\nBlobToSelection $area $block 1 1 1 1",
        // No step of Undo.
        "SetAreaOption $area 39 0\nInsertRows $area " + Line(kRows) + " 1\nSetAreaOption $area 39 1",
        "SetAreaOption $area 39 0\nInsertColumns $area " + Line(kColumns) + " 1\nSetAreaOption $area 39 1",
        "SetAreaOption $area 39 0\nInsertCells $area " + Cell() + " 1 1\nSetAreaOption $area 39 1",
        "SetAreaOption $area 39 0\nSortByKey $area 1 1 " + std::to_string(kColumns) + " " +
            std::to_string(kRows) + " 1 " + Line(kColumns) + " 0\nSetAreaOption $area 39 1",
        "saved = DocumentToBlob $area\nBlobToDocument $area $saved",
        // To another record and back, or another window on the same table.
        is_form_ ? "TurnForm 2\nTurnForm 1"
                 : "x = OpenForm\nTurnForm " + Line(3) + "\nTypeText \"elsewhere\\r\"\nCloseForm",
    };
    // The line break at the end lets Type go on with the rest of the entry directly after it.
    return "GetCurrentCell $area $column $row\n" + current_.OneOf(edits) + "\n";
}

// One time in four, has a host service refused while the script runs. The last line sets the same
// service back to 0, so that the refusal does not reach into the next step.
std::string PersonsSteps::Refused(const std::string& script) {
    if (!current_.OneIn(4)) return script;
    using enum Service;
    constexpr Service kServices[] = {
        kGetProcessVariable, kSetProcessVariable,
        kDescribeField,      kGotoSelectedRecord,
        kGetFieldValue,      kCountRecordsInSelection,
        kSetFieldValue,      kIsTableReadOnly,
        kGetTableState,      kGetSelectedRecordNumber,
        kGetTableAccessMode, kIsTableIdle,
        kSelectionToArrays,  kLinkVariable,
        kLinkField,          kLinkTable,
        kSaveRecord,         kNewHostText,
        kPutScrapData,       kGetScrapData,
    };
    const std::string service = std::to_string(static_cast<int>(current_.OneOf(kServices)));
    return "RefuseService " + service + " " + Line(8) + "\n" + script + "\nRefuseService " + service + " 0";
}

// Types into a known cell. Column, row and the text's number are drawn here and handed back with
// the script, so that the caller can look for the entry.
PersonsStep PersonsSteps::Type() {
    const int32_t column = 1 + static_cast<int32_t>(current_.Below(kColumns));
    const int32_t row = 1 + static_cast<int32_t>(current_.Below(kRows));
    // An entry is not always finished before the next step.
    const char* const ends[] = {"\\r", "\\t", ""};
    std::string text = NewText();
    // Taken before a disturbed entry raises the counter again, so it names the first part of the
    // text.
    const int typed = typed_;
    const bool is_disturbed = current_.OneIn(4);
    // The added text closes the first TypeText and opens a second one, whose closing quote comes
    // from the line below. With 7 it reads: TypeText "t7x", then the edit, then TypeText
    // "&\"t8x\"". After a formula, the second part continues it.
    if (is_disturbed) text += "\"\n" + Meddle() + "TypeText \"&\\\"t" + std::to_string(++typed_) + "x\\\"";
    return {.script = "EndEditing $area\nSelectCell $area " + std::to_string(column) + " " +
                      std::to_string(row) + " 0\n" +
                      Refused("TypeText \"" + text + current_.OneOf(ends) + "\""),
            .is_hosts = is_disturbed,
            .moves_cells = true,
            .typed = typed,
            .column = column,
            .row = row};
}

PersonsStep PersonsSteps::ChooseCommand() {
    // One time in four the command meets things as the last step left them, perhaps with an editor
    // open. A selection would end the editing first.
    const std::string selection = current_.OneIn(4) ? "" : Selection() + "\n";
    // Half of the draws come from the short list, so that the commands that change cells are not
    // lost among the many others.
    const int32_t command = current_.OneIn(2) ? current_.OneOf(kEdits) : current_.OneOf(commands_);
    return {.script = selection + Refused("Choose " + std::to_string(command)),
            .answers_dialogs = !current_.OneIn(4),
            .edits_entry = selection.empty() && command <= command_id::kSelectAll};
}

// Keys for selected cells, not for an editor, since the selection before them ends the editing.
// Paste is listed twice and so comes two times in nine.
PersonsStep PersonsSteps::PressKey() {
    // Backspace, Delete, and Ctrl with X, C, V, D, R and Z.
    const char* const keys[] = {"8",      "46",     "88 256", "67 256", "86 256",
                                "86 256", "68 256", "82 256", "90 256"};
    return {Selection() + "\n" + Refused(std::string("PressKey ") + current_.OneOf(keys))};
}

// Goes on from wherever the last step ended, with no EndEditing in front. A click or key may
// therefore land in an open editor, which the flags tell the caller.
PersonsStep PersonsSteps::GoOn() {
    // The keys of a text and of a walk through the cells, also with Ctrl, then Ctrl with A, V, X, Y and Z,
    // Page Up and Down, Ctrl with = and F2.
    const char* const keys[] = {"8",      "46",     "27",     "13", "13 256", "9",       "9 512",  "35",
                                "36",     "37",     "37 256", "38", "39",     "40 512",  "65 256", "86 256",
                                "88 256", "89 256", "90 256", "33", "34",     "187 256", "113"};
    const std::string click = "ClickCell " + Cell();
    // Typing into the cell with the control gets a branch of its own, as random clicks would
    // seldom hit it.
    if (!control_.empty() && current_.OneIn(3))
        return {.script = "ClickCell " + control_ + "\n" +
                          Refused("TypeText \"" + NewText() + (current_.OneIn(2) ? "\\r\"" : "\"")),
                .edits_entry = true};
    switch (current_.Below(7)) {
        case 0: return {Refused(click)};
        // Pointing at a cell for a formula.
        case 5:
            // Gives a formula from two cells that are pointed at: "=", a click, "&", another
            // click, then Enter. The clicks are meant for the formula and not for moving away.
            return {.script = "TypeText \"=\"\n" + click + "\nTypeText \"&\"\nClickCell " + Cell() +
                              "\nPressKey 13",
                    .edits_entry = true};
        case 1: return {Refused(click + (current_.OneIn(2) ? " 256" : " 512"))};
        // Into a text that is there.
        case 2:
            // The second click goes to the same cell, where the first one has already arrived.
            return {.script = click + "\n" + click + "\nTypeText \"" + NewText() + "\"",
                    .edits_if_staying = true};
        // Into the entry bar or onto a title below it, which lie higher in a form, or onto another bar.
        case 3: {
            const char* const heights[] = {" 82", " 102", " 130", " 150"};
            return {.script = "ClickAt " + Line(460) + current_.OneOf(heights), .edits_entry = true};
        }
        case 4: return {.script = "TypeText \"" + NewText() + "\\r\"", .edits_entry = true};
        default:
            // Just one draw in seven gets here, as the numbers 0 to 5 have their own cases.
            return {.script = Refused(std::string("PressKey ") + current_.OneOf(keys)), .edits_entry = true};
    }
}

// Makes a path of points for the mouse. The script holds a comment that repeats them in readable
// form, while the movement itself is in `path` and `modifiers`. Four of seven drags have no
// modifier.
PersonsStep PersonsSteps::Drag() {
    const uint16_t modifiers[] = {0, 0, 0, 0, kEventShiftKey, kEventCommandKey, kEventControlKey};
    PersonsStep step{.script = "# drag", .edits_if_staying = true, .modifiers = current_.OneOf(modifiers)};
    // From the headers of the columns or of the rows, or from a cell.
    const size_t start = current_.Below(4);
    // One to three points, of which the first is where the drag starts; a path of one point goes
    // nowhere.
    for (size_t more = 1 + current_.Below(3); more > 0; --more) {
        const bool is_start = step.path.empty();
        // Just the first point is held at a header: with 0 its x is 5, with 1 its y is 145. With 2
        // or 3 it may lie anywhere in the area, as the later points do.
        const auto x = static_cast<LONG>(is_start && start == 0 ? kRowHeaders : current_.Below(kRightEdge));
        const auto y = static_cast<LONG>(is_start && start == 1 ? kColumnHeaders
                                                                : kTop + current_.Below(kBottom - kTop));
        step.path.push_back({x, y});
        step.script += " " + std::to_string(x) + "," + std::to_string(y);
    }
    step.script += " with " + std::to_string(step.modifiers);
    return step;
}

// Pastes one to five texts, with a tab or a return between them, so that they spread over columns
// and rows in an irregular shape.
PersonsStep PersonsSteps::PasteText() {
    std::string text = NewText();
    for (size_t more = current_.Below(5); more > 0; --more)
        text += (current_.OneIn(2) ? "\\t" : "\\r") + NewText();
    // Copied in another sheet, and not in another program.
    if (!is_form_ && current_.OneIn(3))
        return {"x = OpenForm\nTypeText \"" + text +
                "\\r\"\nSelectRange $x 1 1 2 3 0\nPressKey 67 256\nCloseForm\n" + Selection() +
                "\nPressKey 86 256"};
    return {Selection() + "\nSetClipboardText \"" + text + "\"\nPressKey 86 256"};
}

// Leaves the cells for a moment without finishing an entry first, so that an open editor has to
// cope with the loss of focus, a scroll or a turned page.
PersonsStep PersonsSteps::LookAway() {
    const char* const ways[] = {"LeaveArea", "SwitchAway", "TurnPage", "ScrollArea $area 1 30 2",
                                "ClickCell 1 1"};
    const char* const ways_from_form[] = {
        "TurnForm 2\nTurnForm 1", "TurnForm 0\nTurnForm 1",
        "CloseForm\nx = GotoRecord \"Products\" 1\narea = OpenForm\nSetAreaOption $area 37 0"};
    // In a form, half the draws turn to another record and back, or close the form and open it
    // anew. The last way stores the new area in `area`, so that later steps address the open form,
    // and repeats the scene's setting of option 37.
    return {is_form_ && current_.OneIn(2) ? current_.OneOf(ways_from_form) : current_.OneOf(ways)};
}

PersonsStep PersonsSteps::ChangeHostData() {
    // A program leaves the record of an open form current.
    switch (is_form_ ? 3 + current_.Below(2) : current_.Below(7)) {
        // Shares its counter with the arrays, so each added record gets a name of its own, such as
        // "r5".
        case 0: return {"x = AddRecord \"Products\" \"r" + std::to_string(++changes_) + "\" 1 2", true};
        case 1:
            return {"x = GotoRecord \"Products\" " + Line(3) +
                        "\nx = DeleteRecord \"Products\"\nRefreshLinkedRange $area",
                    true};
        case 2: return {"x = GotoRecord \"Products\" " + Line(3), true};
        case 3: return {Arrays(), true};
        case 6: {
            // Searches for the empty text, for "t" or for "e" change which records are selected,
            // and the refresh then brings the linked range in line with them.
            const char* const texts[] = {"", "t", "e"};
            return {std::string("x = FindRecords \"Products\" \"") + current_.OneOf(texts) +
                        "\"\nRefreshLinkedRange $area",
                    true};
        }
        default: return {.script = Meddle(), .is_hosts = true, .moves_cells = true};
    }
}

// The weights add up to 23: typing 4, keys 2, pasting 1, looking away 1, going on 2, dragging 3,
// host data 3, undoing 1, and 6 for commands, which take the numbers 14 to 19.
PersonsStep PersonsSteps::Make() {
    switch (current_.Below(23)) {
        case 0:
        case 1:
        case 2:
        case 3: return Type();
        case 4:
        case 5: return PressKey();
        case 6: return PasteText();
        case 7: return LookAway();
        case 12:
        case 13: return GoOn();
        case 20:
        case 21:
        case 22: return Drag();

        case 8:
        case 9:
        case 10: return ChangeHostData();
        case 11:
            // The script just ends the editing and refreshes the links. How many steps to undo, 1
            // to 6, is handed to the caller.
            return {.script = "EndEditing $area\nRefreshLinkedRange $area",
                    .undone = 1 + static_cast<int>(current_.Below(6))};
        default: return ChooseCommand();
    }
}
