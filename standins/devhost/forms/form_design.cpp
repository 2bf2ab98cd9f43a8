/*
 * Reads the text description of a form into a `FormDesign`, one line at a time. `ParseFormDesign`
 * looks at a line's first word and either sets the form's size and title, changes the current
 * page, or has `ReadObject` build an object for that page. The small readers share the line's
 * stream and each take what they need from it, so the order of the calls is the order of the
 * syntax. They report mistakes as std::invalid_argument, which `ParseFormDesign` turns into an
 * error with the line number.
 */
#include "devhost/forms/form_design.h"

#include <iomanip>
#include <map>
#include <sstream>
#include <stdexcept>

#include "devhost/encoding.h"

namespace devhost {
namespace {

const std::map<std::string, ObjectKind> kKinds = {
    {"label", ObjectKind::kLabel},     {"group", ObjectKind::kGroup}, {"edit", ObjectKind::kEdit},
    {"button", ObjectKind::kButton},   {"check", ObjectKind::kCheck}, {"radio", ObjectKind::kRadio},
    {"popup", ObjectKind::kPopUp},     {"list", ObjectKind::kList},   {"tabs", ObjectKind::kTabs},
    {"picture", ObjectKind::kPicture}, {"area", ObjectKind::kArea},   {"value", ObjectKind::kValue}};

using Verb = ObjectAction::Verb;
const std::map<std::string, Verb> kVerbs = {{"sets", Verb::kSets},       {"toggles", Verb::kToggles},
                                            {"indexes", Verb::kIndexes}, {"opens", Verb::kOpens},
                                            {"adds", Verb::kAdds},       {"removes", Verb::kRemoves}};

// `ReadOption` looks here first, so a new flag needs only a row, with a word that no other option
// uses.
const std::map<std::string, bool ObjectDesign::*> kFlags = {
    {"default", &ObjectDesign::is_default},     {"accept", &ObjectDesign::accepts},
    {"cancel", &ObjectDesign::cancels},         {"fallback", &ObjectDesign::is_fallback},
    {"multiline", &ObjectDesign::is_multiline}, {"readonly", &ObjectDesign::is_read_only},
    {"pages", &ObjectDesign::turns_pages},      {"stretch", &ObjectDesign::stretches}};

// A number too large for `T` fails like a missing one: 40000 is refused as an int16_t.
template <typename T>
T Read(std::istream& line) {
    T value = {};
    if (!(line >> value)) throw std::invalid_argument("something is missing");
    return value;
}

/// Empty unless a quoted text follows.
std::wstring ReadTitle(std::istream& line) {
    // Looking ahead without taking the character leaves an unquoted word for the next reader.
    std::string title;
    if ((line >> std::ws).peek() == '"') line >> std::quoted(title);
    return Decode(title, Encoding::kUtf8);
}

std::wstring ReadName(std::istream& line) {
    return Decode(Read<std::string>(line), Encoding::kUtf8);
}

ObjectAction ReadAction(Verb verb, std::istream& line) {
    ObjectAction action = {verb, ReadName(line)};
    // The words after the verb depend on it: a target and a number for these two, a target and a
    // source for `kAdds`, and a target alone for the rest.
    if (verb == Verb::kSets || verb == Verb::kToggles) action.number = Read<int32_t>(line);
    if (verb == Verb::kAdds) action.source = ReadName(line);
    return action;
}

void ReadOption(const std::string& option, std::istream& line, ObjectDesign& object) {
    if (const auto flag = kFlags.find(option); flag != kFlags.end()) {
        object.*flag->second = true;
    } else if (option == "value") {
        object.value = Read<int32_t>(line);
    } else if (option == "in") {
        object.group = ReadName(line);
    } else if (option == "enters") {
        object.entering_button = ReadName(line);
    } else if (option == "items") {
        // Takes quoted texts until something else follows: after `items "One" "Two" accept`,
        // `accept` is left for the next option. An empty text also ends the items.
        for (std::wstring item; !(item = ReadTitle(line)).empty();) object.items.push_back(item);
    } else if (const auto verb = kVerbs.find(option); verb != kVerbs.end()) {
        object.actions.push_back(ReadAction(verb->second, line));
    } else {
        throw std::invalid_argument("unknown option " + option);
    }
}

ObjectDesign ReadObject(const std::string& kind, std::istream& line, int16_t page) {
    // Checked here because `at` would throw std::out_of_range, which `ParseFormDesign` does not
    // catch.
    if (!kKinds.contains(kind)) throw std::invalid_argument("unknown kind " + kind);
    ObjectDesign object;
    object.kind = kKinds.at(kind);
    object.page = page;
    // A dash keeps the place of the name for an object without one.
    if (const auto name = Read<std::string>(line); name != "-") object.name = Decode(name, Encoding::kUtf8);
    // What does not show has no bounds, title or options to read.
    if (object.kind == ObjectKind::kValue) return object;
    object.bounds.left = Read<int16_t>(line);
    object.bounds.top = Read<int16_t>(line);
    // The file gives a width and a height: left 10 and width 100 make right 110. The left and top
    // edges must be read before them.
    object.bounds.right = static_cast<int16_t>(object.bounds.left + Read<int16_t>(line));
    object.bounds.bottom = static_cast<int16_t>(object.bounds.top + Read<int16_t>(line));
    object.title = ReadTitle(line);
    for (std::string option; line >> option;) ReadOption(option, line, object);
    return object;
}

}  // namespace

FormDesign ParseFormDesign(std::string_view source) {
    FormDesign design;
    std::istringstream lines{std::string(source)};
    // A page line holds for the objects after it, until the next one.
    int16_t page = ObjectDesign::kEveryPage;
    int number = 1;
    // The count goes up in the loop's header, so lines skipped with `continue` are numbered too.
    for (std::string text; std::getline(lines, text); ++number) try {
            std::istringstream line(text);
            std::string word;
            if (!(line >> word) || word.starts_with('#')) continue;
            if (word == "form") {
                // Braces evaluate from left to right, so the width is read before the height.
                design.size = {Read<int16_t>(line), Read<int16_t>(line)};
                design.title = ReadTitle(line);
            } else if (word == "page") {
                page = Read<int16_t>(line);
            } else {
                design.objects.push_back(ReadObject(word, line, page));
            }
        } catch (const std::invalid_argument& mistake) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + mistake.what());
        }
    return design;
}

}  // namespace devhost
