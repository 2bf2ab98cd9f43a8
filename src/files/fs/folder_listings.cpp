#include <set>

#include "core/is_one_of.h"
#include "files/fs/file.h"
#include "files/fs/file_iterator.h"
#include "files/fs/folder.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

void GiveHostTime() {
    if (gEngine) gEngine->Yield();
}

/// Walks down from a folder without entering any twice, so that a link to an ancestor ends.
class FolderWalk {
public:
    FolderWalk(VListOptions options, VFolder::Depth depth) : options_(options), depth_(depth) {}

    /// The files of each subfolder come in reverse order.
    std::vector<std::wstring> ListFiles(const VFolder& folder) {
        std::vector<std::wstring> paths;
        ForEachItem(folder, [&](const VPath& item) {
            if (item.IsFolder()) {
                const std::vector<std::wstring> inner = ListFiles(static_cast<const VFolder&>(item));
                paths.insert(paths.end(), inner.rbegin(), inner.rend());
            } else {
                paths.push_back(item.GetFullPath());
            }
            GiveHostTime();
        });
        return paths;
    }

    void ListWithPaths(const VFolder& folder, const std::wstring& prefix,
                       std::vector<VFolder::ListedFile>& files) {
        ForEachItem(folder, [&](const VPath& item) {
            if (item.IsFolder()) {
                ListWithPaths(static_cast<const VFolder&>(item), prefix + item.GetName() + L'\\', files);
                GiveHostTime();
                return;
            }
            const std::wstring located = prefix + static_cast<const VFile&>(item).GetNameWithExtension();
            files.push_back({item.GetFullPath(), IsRecursive() ? located : item.GetFullPath()});
        });
    }

private:
    bool IsRecursive() const { return depth_ == VFolder::Depth::kRecursive; }

    template <class Visit>
    void ForEachItem(const VFolder& folder, Visit visit) {
        if (!visited_.insert(folder.GetFullPath()).second) return;
        VFileIterator items(folder, options_);
        for (std::unique_ptr<VPath> item = items.First(); item; item = items.Next()) {
            if (!item->IsFolder() || IsRecursive()) visit(*item);
        }
    }

    VListOptions options_;
    VFolder::Depth depth_;
    std::set<std::wstring> visited_;
};

}  // namespace

std::vector<std::wstring> VFolder::ListFiles(Depth depth, std::optional<std::wstring_view> start) const {
    if (start && !start->empty() && IsOneOf(start->back(), std::wstring_view(L"/:"))) {
        // A drive keeps its colon.
        if (start->size() != 2 || start->back() != L':') start->remove_suffix(1);
    }
    return FolderWalk({.hidden = true, .resolve_links = true}, depth)
        .ListFiles(start ? VFolder(*start) : *this);
}

std::vector<VFolder::ListedFile> VFolder::ListFilesWithPaths(VListOptions options, Depth depth) const {
    std::vector<ListedFile> files;
    FolderWalk(options, depth).ListWithPaths(*this, VFolder(GetFullPath()).path_, files);
    return files;
}

std::vector<std::wstring> VFolder::ListNames(Items items,
                                             std::optional<std::span<const OSType>> kinds) const {
    std::vector<std::wstring> names;
    VFileIterator listing(
        *this, {.folders = items != Items::kFiles, .files = items != Items::kFolders, .hidden = true});
    for (std::unique_ptr<VPath> item = listing.First(); item; item = listing.Next()) {
        if (item->IsFolder()) {
            names.push_back(item->GetName() + L'\\');
        } else if (!kinds || IsOneOf(static_cast<VFile&>(*item).GetType(), *kinds)) {
            names.push_back(item->GetName());
        }
    }
    return names;
}

}  // namespace oldpack
