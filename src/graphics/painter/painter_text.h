#pragma once

#include <string>
#include <string_view>

namespace oldpack {

class VString;

/// A text argument of a painter: any string, seen as UTF-16 for the length of one call. Only byte strings
/// are copied.
class PainterText {
public:
    PainterText(const VString& text);
    PainterText(std::wstring_view text) : view_(text) {}
    PainterText(const std::wstring& text) : view_(text) {}
    PainterText(const wchar_t* text) : view_(text) {}
    PainterText(const PainterText&) = delete;
    PainterText& operator=(const PainterText&) = delete;

    std::wstring_view View() const { return view_; }

private:
    std::wstring converted_;
    std::wstring_view view_;
};

}  // namespace oldpack
