#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace oldpack {

struct VDirectoryEntry {
    std::wstring name;
    bool is_folder = false;
    bool is_hidden = false;
    /// A junction or a symbolic link.
    bool is_redirected = false;
};

/// The raw entries of a folder, but for "." and "..". A folder that cannot be read has none.
class VDirectoryReader {
public:
    explicit VDirectoryReader(std::wstring_view folder);
    ~VDirectoryReader();
    VDirectoryReader(const VDirectoryReader&) = delete;
    VDirectoryReader& operator=(const VDirectoryReader&) = delete;

    std::optional<VDirectoryEntry> Next();

private:
    std::optional<VDirectoryEntry> ReadEntry();

    /// Emptied once the search has started.
    std::wstring pattern_;
    void* search_ = nullptr;
};

}  // namespace oldpack
