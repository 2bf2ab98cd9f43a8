#pragma once

#include "devhost/pasteboards/pasteboard.h"

namespace devhost {

/// The clipboard of Windows. Every type travels unchanged in a format of the host's own; texts and pictures
/// are also given to, and taken from, other programs in the standard formats.
class WindowsClipboard : public Pasteboard {
public:
    bool Clear() override;
    bool Put(const std::wstring& type, std::span<const uint8_t> data) override;
    [[nodiscard]] std::optional<Bytes> Get(const std::wstring& type) const override;
    [[nodiscard]] std::vector<std::wstring> Types() const override;
};

}  // namespace devhost
