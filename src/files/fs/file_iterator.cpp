/*
 * Walks one folder and hands out its items one at a time as path objects. Next pulls raw entries
 * from the directory reader until MakeItem accepts one. The reader marks a listing as running:
 * First creates it, and Next drops it at the end.
 */
#include "files/fs/file_iterator.h"

#include "core/is_one_of.h"
#include "files/fs/file.h"
#include "files/fs/file_kind_table.h"

namespace oldpack {

VFileIterator::VFileIterator(const VFolder& folder, VListOptions options, OSType kind)
    : folder_(folder.GetSystemPath()), options_(options) {
    // An unknown kind leaves the filter empty, so no file is filtered out.
    if (kind != 0 && gFileKinds.IsKnownKind(kind)) kinds_.push_back(kind);
}

std::unique_ptr<VPath> VFileIterator::First() {
    reader_.emplace(folder_);
    count_ = 0;
    return Next();
}

std::unique_ptr<VPath> VFileIterator::Next() {
    while (const std::optional<VDirectoryEntry> entry = reader_ ? reader_->Next() : std::nullopt) {
        if (std::unique_ptr<VPath> item = MakeItem(*entry)) {
            ++count_;
            return item;
        }
    }
    reader_.reset();
    return nullptr;
}

std::unique_ptr<VPath> VFileIterator::MakeItem(const VDirectoryEntry& entry) const {
    if (entry.name.starts_with(L'.') || (entry.is_hidden && !options_.hidden)) return nullptr;
    if (entry.is_folder) return options_.folders ? std::make_unique<VFolder>(folder_ + entry.name) : nullptr;
    if (!options_.files) return nullptr;

    auto file = std::make_unique<VFile>(folder_ + entry.name);
    // A link to a missing file resolves to null and is left out. The filter below judges the
    // target, not the link.
    std::unique_ptr<VPath> item =
        options_.resolve_links && file->IsAlias() ? file->ResolveAlias() : std::move(file);
    return item && PassesFilter(*item) ? std::move(item) : nullptr;
}

bool VFileIterator::PassesFilter(const VPath& item) const {
    const auto lists = [&](OSType kind) { return IsOneOf(kind, kinds_); };
    if (kinds_.empty() || lists(kAnyFileKind)) return true;
    // A filter without kAnyFileKind leaves out folders as well, even with options_.folders on.
    return !item.IsFolder() && lists(static_cast<const VFile&>(item).GetType());
}

}  // namespace oldpack
