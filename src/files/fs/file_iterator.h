#pragma once

#include "files/fs/directory_reader.h"
#include "files/fs/folder.h"

namespace oldpack {

/// Lists the items directly inside a folder as VFile and VFolder objects, in the file system's order.
///
///     for (auto item = items.First(); item; item = items.Next()) ...
class VFileIterator : public VObject {
public:
    /// With a `kind` that the file-kind table knows, other files are left out.
    VFileIterator(const VFolder& folder, VListOptions options, OSType kind = 0);

    /// Starts the listing, or starts it again. Null at its end, as Next.
    std::unique_ptr<VPath> First();
    std::unique_ptr<VPath> Next();
    /// The number of items answered since First.
    [[nodiscard]] uint32_t GetPosition() const { return count_; }
    /// True before First too.
    [[nodiscard]] bool IsDone() const { return !reader_; }

    /// The kinds of file to list; none, or kAnyFileKind among them, lists all.
    void SetFilter(std::vector<OSType> kinds) { kinds_ = std::move(kinds); }

private:
    std::unique_ptr<VPath> MakeItem(const VDirectoryEntry& entry) const;
    bool PassesFilter(const VPath& item) const;

    std::wstring folder_;
    VListOptions options_;
    std::vector<OSType> kinds_;
    std::optional<VDirectoryReader> reader_;
    uint32_t count_ = 0;
};

}  // namespace oldpack
