#pragma once

#include <span>
#include <vector>

#include "files/fs/file_errors.h"
#include "files/fs/path.h"

namespace oldpack {

/// What a listing of a folder includes. Names that begin with a dot are always left out.
struct VListOptions {
    bool folders = true;
    bool files = true;
    bool hidden = false;
    /// A shell link is replaced by its target.
    bool resolve_links = false;
};

/// A folder on disk. Its path string always ends with a separator.
class VFolder : public VPath {
public:
    enum class Special { kDocuments, kCommonStartUp, kApplicationData };
    enum class IfExists { kFail, kReplace };
    enum class Depth { kTopLevel, kRecursive };
    enum class Items { kAll, kFiles, kFolders };

    struct ListedFile {
        std::wstring full_path;
        /// The way by which the listing came to the file, which differs where it followed a link.
        std::wstring located_path;
    };

    explicit VFolder(std::wstring_view path = {});
    VFolder(const VPath& parent, std::wstring_view name);
    explicit VFolder(Special folder);
    VFolder(const VFolder& other) : VPath(other) {}

    /// Creates every folder of the path that is missing. Null on failure.
    static std::unique_ptr<VFolder> CreatePath(std::wstring_view path);

    [[nodiscard]] bool IsFolder() const override { return true; }
    /// Absolute, and without a trailing separator unless it is a root. Empty for a missing folder.
    [[nodiscard]] std::wstring GetFullPath() const override;
    /// Keeps the remembered state.
    void SetPath(std::wstring_view path) { SetPathText(path); }

    /// Only an empty folder can be replaced.
    VError Create(IfExists if_exists);
    /// The folder must be empty.
    VError Delete();
    /// Stops at the first failure. Spares names that begin with a dot, and never reaches through a link.
    VError DeleteContents(Depth depth);
    VError DeleteAll(bool contents_only = false);
    VError Rename(std::wstring_view name);
    /// False for a missing folder and for a root.
    bool IsEmpty();

    // The process's current folder.

    static std::unique_ptr<VFolder> GetCurrentFolder();
    VError MakeCurrent();
    /// MakeCurrent, remembering the former folder for RestoreCurrent.
    VError MakeCurrentSaving();
    VError RestoreCurrent();
    VError SetToCurrent();

    // Listings; see also VFileIterator. The recursive ones give the host time and visit no folder twice.

    /// Full paths of files, hidden ones and the targets of links included. A `start` path is listed in place
    /// of this folder.
    [[nodiscard]] std::vector<std::wstring> ListFiles(Depth depth,
                                                      std::optional<std::wstring_view> start = {}) const;
    [[nodiscard]] std::vector<ListedFile> ListFilesWithPaths(VListOptions options, Depth depth) const;
    /// Folder names followed by a separator and file names without their extension, hidden ones included.
    /// With `kinds`, only files of those kinds.
    [[nodiscard]] std::vector<std::wstring> ListNames(
        Items items, std::optional<std::span<const OSType>> kinds = {}) const;

private:
    void SetPathText(std::wstring_view path) override;

    std::optional<std::wstring> saved_current_;
};

}  // namespace oldpack
