#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "abi/database.h"
#include "abi/forms.h"
#include "devhost/forms/form_design.h"

namespace devhost {

/// An object of a form: its design and what it holds now.
struct FormObject : ObjectDesign {
    struct Element {
        std::wstring text = {};
        double number = 0;
        HostField field = {};  ///< In a list of fields.
    };

    static constexpr int32_t kMixed = 2;

    explicit FormObject(const ObjectDesign& design);

    /// Sets the number, and shows it in an edit box or a label.
    void SetNumber(double value_to_set);
    /// Takes a text that the user typed, and the number that it spells.
    void SetTyped(std::wstring typed);
    /// Holds a typed number to the limits, and shows the last one in place of what is none.
    void ApplyLimits();
    /// Makes the array grow as far as needed. An index below 1 changes nothing.
    void SetElement(int64_t index, Element element);
    /// An empty element outside the array.
    [[nodiscard]] Element ElementAt(int64_t index) const;
    [[nodiscard]] std::vector<std::wstring> ElementTexts() const;
    [[nodiscard]] bool HasElements() const;
    /// Whether the two are different radio buttons of one group.
    [[nodiscard]] bool IsRadioBeside(const FormObject& other) const;
    /// Whether the two are different lists of one group.
    [[nodiscard]] bool IsListBeside(const FormObject& other) const;
    /// Whether the form itself shows it, and no control.
    [[nodiscard]] bool IsDrawn() const { return kind == ObjectKind::kArea || kind == ObjectKind::kPicture; }

    /// What an edit box or a label shows; the title of the other kinds.
    std::wstring text;
    /// The state of a box, the selected element of an array, or the number in an edit box.
    double number;
    /// Whether an edit box is for numbers: the last one stays until another can be read.
    bool shows_number = false;
    DateRecord date = {};
    std::optional<double> minimum;
    std::optional<double> maximum;
    std::wstring format;
    std::vector<Element> elements;
    std::vector<uint8_t> picture;
    bool enabled = true;
    bool visible = true;
    bool three_state = false;
    /// Serves an area, whose reference it keeps here.
    FormAreaProc area_procedure = nullptr;
    uint32_t area_reference = 0;
    /// Draws a picture of one of the host's own forms. It is dropped before the form's window closes.
    std::function<void(HDC)> draw;
};

/// Case does not matter, and each "@" in the pattern stands for any run of characters.
[[nodiscard]] bool MatchesName(std::wstring_view name, std::wstring_view pattern);

}  // namespace devhost
