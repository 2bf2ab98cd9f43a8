#pragma once

#include <string>
#include <string_view>

#include "text/text_types.h"

namespace oldpack {

/// A text that has fallen on an editor.
class VFrameTextEditDropInfo {
public:
    VFrameTextEditDropInfo(std::string_view bytes, DroppedTextKind kind, int32_t position)
        : bytes_(bytes), kind_(kind), position_(position) {}

    [[nodiscard]] std::string_view GetData() const { return bytes_; }
    [[nodiscard]] DroppedTextKind GetKind() const { return kind_; }
    /// The character nearest to where the text fell.
    [[nodiscard]] int32_t GetPosition() const { return position_; }
    /// The text without its styles.
    [[nodiscard]] std::wstring GetText() const;

private:
    std::string bytes_;
    DroppedTextKind kind_;
    int32_t position_;
};

}  // namespace oldpack
