/*
 * Makes random lines of script out of templates, and sets the variables that these lines name.
 * MakeEdit chooses a template and hands it to FillIn, which goes through it character by character
 * and has MakeFor put a new random choice in place of each mark. The names that marks can give
 * come from two tables, one of single values and one of arrays. SetEditVariables has to run before
 * the scripts do, as it gives values to the copies and odd values that they name.
 */
#include "robustness/random_edits.h"

#include "devhost/services/pictures.h"
#include "robustness/extreme_arguments.h"
#include "robustness/scripted_area.h"
#include "support/test_host.h"

namespace {

/// Cells are bound to copies of these, since writing to such a cell may change its variable's kind.
constexpr std::string_view kVariables[] = {"bound",   "picture",  "no_picture", "odd_picture",  "unset",
                                           "no_text", "odd_text", "infinity",   "not_a_number", "odd_date",
                                           "no_date", "odd_time", "some_bytes", "list",         "list{2}"};
// Edits link these under their own names and not as copies, so that a later `list = [7]` changes
// the data below the link.
constexpr std::string_view kArrays[] = {"list", "words", "odd_numbers", "no_items", "dates", "pictures"};

// A mark is replaced wherever it stands, even inside a number or a text: `13#` becomes a command
// from 131 to 135, `#0` a width from 10 to 50, and `Name#` one of five names, so that a formula
// has a chance to meet a name given before. Each mark is drawn by itself, so the two halves of an
// edit may go to different cells. In the plain literals `\n` parts the commands of one edit; a raw
// literal would keep it as two characters.
constexpr std::string_view kEdits[] = {
    // Values.
    "SetCellReal $s # # #",
    "SetCellReal $s # # $not_a_number \n SetCellReal $s # # $infinity",
    R"(SetCellText $s # # "word")",
    "SetCellText $s # # $no_text \n SetCellText $s # # $odd_text",
    "SetCellDate $s # # $no_date \n SetCellDateTime $s # # $odd_date $odd_time",
    "SetCellTime $s # # $odd_time \n SetCellBoolean $s # # ?",
    "SetCellPicture $s # # $picture",
    "SetCellPicture $s # # $no_picture \n SetCellPicture $s # # $odd_picture",
    "ArrayToCells $s ? # # ? $&",
    "FieldToCells $s ? # # ? 1 1 # \n FieldToCells $s 0 # # ? 1 1 7",
    R"script(SetCellFormula $s # # "=^+SUM($A$1:^)")script",
    R"(SetCellFormula $s # # "=%")",
    R"(SetCellFormula $s # # "=[Products]Photo")",
    R"(SetCellFormula $s # # "=Name#")",
    // What is bound to the host.
    R"(SetCellVariable $s # # "%")",
    "SetCellField $s # # 1 #",
    "SetCellField $s # # 1 7 \n SetCellField $s # # 1 8",
    R"(LinkArrays $s ["&" "&"])",
    R"(InsertArrayColumns $s # # ["&"])",
    R"(LinkFields $s 1 [1 1] [# 7] ["" ""])",
    R"(InsertFieldColumns $s # # 1 [1] [#] [""])",
    "RemoveLinkedColumns $s # 1",
    "list = [1 2 3 4 5 6] \n RefreshLinkedRange $s",
    "list = [7] \n RefreshLinkedRange $s",
    "words = [\"one\" \"two\"]",
    R"(SetCellControl $s # # # "%" "Meddle" "Title")",
    R"(SetCellControl $s # # # "&" "Meddle" "")",
    R"(SetCellControl $s # # 0 "" "" "")",
    // Floating pictures.
    "SetCurrentCell $s # # \n id = AddPicture $s $picture $no_text 0 0",
    R"(id = AddPicture $s $no_picture "%" 0 0)",
    R"(id = AddPicture $s $odd_picture "" ? 7)",
    "SetPictureProperty $s 1 ? #",
    "RemovePicture $s 1",
    // Looks and names.
    "SetCellAttribute $s # # 20 1#",
    "SetRangeAttribute $s ~ 22 ?",
    "SetBorderLines $s 63 # 0 \n ApplyBorders $s ~",
    "SetColumnsWidth $s # 5 #0",
    R"(SetRowTitle $s # "Title#")",
    R"(SetCellName $s # # "Name#" ?)",
    // Recalculation: automatic or not, and now.
    "RunAreaCommand $s $AutoRecalc",
    "RunAreaCommand $s $Recalculate",
    // Moving and removing.
    "InsertRows $s # 1",
    "InsertColumns $s # 1",
    "DeleteRows $s # 1",
    "DeleteColumns $s # 1",
    "InsertCells $s # # 1 ?",
    "DeleteCells $s # # 1 3",
    "SortByKey $s 1 1 # 5 1 1 ?",
    "SortByColumn $s # 3",
    R"(ReplaceAll $s "o" "oo" ? 0)",
    "SelectRange $s ~ 0 \n ClearSelection $s ? ? ? ?",
    "SelectRange $s ~ 0 \n cells = SelectionToBlob $s \n SelectCell $s # # 0 \n BlobToSelection $s $cells 1 "
    "? ? ?",
    "SelectRange $s ~ 0 \n RunAreaCommand $s $ConvertToValues",
    "SelectRange $s ~ 0 \n RunAreaCommand $s $FillDown",
    "SelectCell $s # # 0 \n SelectCell $s # # 1 \n RunAreaCommand $s $MoveCells",
    // Commands of the menus, by tens.
    "SelectRange $s ~ 0 \n RunAreaCommand $s 13#",
    "SelectRange $s ~ 0 \n RunAreaCommand $s 15#",
    "SelectRange $s ~ 0 \n RunAreaCommand $s 18#",
    "SelectRange $s ~ 0 \n RunAreaCommand $s 20#",
    "SelectRange $s ~ 0 \n RunAreaCommand $s 23#",
};

std::string MakeFor(Case& current, char mark) {
    const auto line = [&] { return 1 + current.Below(kEditedLines); };
    switch (mark) {
        case '#': return std::to_string(line());
        case '?': return std::to_string(current.Below(2));
        // `the_list{2}` is the second element of the copy `the_list`.
        case '%': return "the_" + std::string(current.OneOf(kVariables));
        case '&': return std::string(current.OneOf(kArrays));
        case '^': return {static_cast<char>('A' + line() - 1), static_cast<char>('0' + line())};
        case '~': {
            const size_t left = line(), top = line(), right = left + current.Below(3);
            return std::to_string(left) + ' ' + std::to_string(top) + ' ' + std::to_string(right) + ' ' +
                   std::to_string(top + current.Below(3));
        }
        default: return std::string(1, mark);
    }
}

}  // namespace

void SetEditVariables() {
    using devhost::Value;
    const auto set = [](std::wstring_view name, Value value) {
        ScriptedArea::Variable(name) = std::move(value);
    };
    // Three bytes are too few for a picture of a known format, yet they are stored as one and as a
    // blob.
    const Bytes junk = {1, 2, 3};
    // Comes first, as `odd_date` and `picture` are read below but not set here. What this function
    // sets itself then replaces any earlier value.
    SetArgumentVariables();
    set(L"no_text", Value::Text(L""));
    set(L"no_date", Value::Date({}));
    set(L"odd_time", Value::Time(INT32_MIN));
    set(L"some_bytes", Value::Blob(junk));
    set(L"no_picture", Value::Picture({}));
    set(L"odd_picture", Value::Picture(TestHost().Get<devhost::Pictures>().New(junk)));
    set(L"no_items", Value::TextArray({}));
    const auto set_array = [&](std::wstring_view name, HostKind kind, const wchar_t* one,
                               const wchar_t* other) {
        set(name, Value::Array(kind, {ScriptedArea::Variable(one), ScriptedArea::Variable(other)}));
    };
    // An array takes the values that its variables have now, so these two lines must follow those
    // that set `no_date` and `no_picture`.
    set_array(L"dates", HostKind::kDateArray, L"no_date", L"odd_date");
    set_array(L"pictures", HostKind::kPictureArray, L"no_picture", L"picture");
    // Comes last, so that the copies get the final values. A name that ends in a brace is an
    // element of an array and is left out, since it comes with the copy of the whole array.
    for (const std::string_view variable : kVariables) {
        const std::wstring name(variable.begin(), variable.end());
        if (!name.ends_with(L'}')) set(L"the_" + name, ScriptedArea::Variable(name));
    }
}

std::string MakeEdit(Case& current) {
    return FillIn(current, current.OneOf(kEdits));
}

// What replaces a mark is not searched for marks again, and a template has no way to keep a mark
// as it is. `SetCellReal $s # # #` may become `SetCellReal $s 2 5 1`; the other characters, such
// as those of `$s`, pass unchanged.
std::string FillIn(Case& current, std::string_view script) {
    std::string filled;
    for (const char character : script) filled += MakeFor(current, character);
    return filled;
}
