#pragma once

#include <vector>

#include "text/controls/input_filter.h"

namespace oldpack {

/// A filter that a pattern describes, such as `&9(###) ###-####`:
///
///     #          an editable place
///     !c         c is the placeholder of the places that follow
///     &c or ~c   c is their class: 9 digits, A capitals, a letters, @ letters and digits, "a-f;x" a list
///                After ~ they take letters of either case, as capitals.
///
/// Every other character stands for itself. A pattern without places filters a text of any length.
class VCompositeInputFilter : public VInputFilter {
public:
    /// Only the first 254 characters of the pattern count.
    explicit VCompositeInputFilter(std::wstring_view pattern);

    /// The template, with the characters of `text` at its editable places where they are accepted.
    [[nodiscard]] std::wstring FormatText(std::wstring_view text) const;
    /// The characters that stand at editable places.
    [[nodiscard]] std::wstring ExtractText(std::wstring_view formatted) const;

    [[nodiscard]] bool IsCharAccepted(wchar_t& character, int32_t place) const override;
    [[nodiscard]] std::wstring_view GetTemplate() const override { return template_; }
    [[nodiscard]] wchar_t GetPlaceholder(int32_t place) const override;
    [[nodiscard]] int32_t NextEditablePosition(int32_t place) const override;
    [[nodiscard]] int32_t PreviousEditablePosition(int32_t place) const override;

private:
    /// The characters from `first` to `last`, both included.
    struct VCharRange {
        wchar_t first;
        wchar_t last;
    };
    using CharClass = std::vector<VCharRange>;

    /// Editable places that are alike, from `first` to `last`.
    struct Run {
        int32_t first;
        int32_t last;
        wchar_t placeholder;
        CharClass accepted;
        bool upper_case;
    };

    void Parse(std::wstring_view pattern);
    /// Reads the class with which `rest` begins, and takes it off there.
    static void ParseClass(std::wstring_view& rest, CharClass& accepted);
    /// Reads what follows a quote, up to the next one, and takes it off `rest`.
    [[nodiscard]] static CharClass ParseRangeList(std::wstring_view& rest);
    /// The first run that ends at or after the place, or null.
    [[nodiscard]] const Run* FindRunFrom(int32_t place) const;
    [[nodiscard]] bool IsEditable(int32_t place) const;

    std::vector<Run> runs_;
    std::wstring template_;
};

}  // namespace oldpack
