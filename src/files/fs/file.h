#pragma once

#include <cstdint>
#include <functional>

#include "files/fs/file_errors.h"
#include "files/fs/path.h"

namespace oldpack {

class VFileStream;

/// A file on disk of up to 2 GB, with a kind and a creator. Failures of the system are also recorded
/// on the file's error stack.
///
/// A file whose kind is given takes the extension that the file-kind table has for it, in place of one in
/// its path that the table knows, unless Extension::kKeep says otherwise. A file of kind 0 keeps its
/// extension and takes its kind from it.
class VFile : public VPath {
public:
    enum class Extension { kOfKind, kKeep };

    enum class Access {
        kBest,  ///< The first that works of kShared, kReadWrite, kWrite and kRead.
        kRead,
        kWrite,
        kReadWrite,
        kShared,  ///< Reading and writing, while others may write too.
    };

    enum class IfExists { kFail, kReplace };
    enum class Stamp { kLastWrite, kCreation, kLastAccess };

    struct DateTime {
        int32_t year = 0, month = 0, day = 0;
        int32_t hours = 0, minutes = 0, seconds = 0;
        /// The system's 64-bit file time.
        uint64_t file_time = 0;
    };

    struct DiskSpace {
        uint64_t free_bytes = 0;
        uint64_t total_bytes = 0;
    };

    explicit VFile(std::wstring_view path, OSType type = 0, OSType creator = 0,
                   Extension extension = Extension::kOfKind);
    VFile(const VPath& folder, std::wstring_view name, OSType type = 0, OSType creator = 0,
          Extension extension = Extension::kOfKind);
    /// The copy of an open file is closed.
    VFile(const VFile& other);
    ~VFile() override;

    // Name and kind.

    [[nodiscard]] bool IsFolder() const override { return false; }
    [[nodiscard]] std::wstring GetExtension() const override;
    /// Adds only an extension that came with the path, not one that the kind supplies.
    [[nodiscard]] std::wstring GetNameWithExtension() const;
    [[nodiscard]] bool KeepsExtension() const;
    /// A kind of the file-kind table; 0 when unknown.
    [[nodiscard]] OSType GetType() const { return type_; }
    [[nodiscard]] OSType GetCreator() const { return creator_; }
    [[nodiscard]] bool IsTypeFlagged() const;

    // Opening and closing.

    /// The file must exist.
    VError Open(Access access);
    /// Flushes what was written. The file ends up closed whatever the result.
    VError Close(bool report_not_open = false);
    [[nodiscard]] bool IsOpen() const { return state_ >= State::kOpenForReading; }
    [[nodiscard]] bool IsOpenForWriting() const { return state_ >= State::kOpenForWriting; }

    // Reading and writing.

    /// `count` becomes the number of bytes read; fewer than asked for give kErrorEndOfStream.
    VError Read(void* buffer, uint32_t& count);
    VError ReadAt(void* buffer, uint32_t& count, uint32_t position);
    VError ReadBlockAt(void* buffer, uint32_t count, uint32_t position);
    VError Write(const void* data, uint32_t count);
    VError WriteAt(const void* data, uint32_t count, uint32_t position);
    VError Flush();

    /// -1 when the file is not open.
    [[nodiscard]] int32_t GetPosition() const;
    VError SetPosition(uint32_t position);
    VError MovePosition(int32_t delta);
    /// Counts what an attached stream has yet to write. -1 for a file that is missing or too large.
    int32_t GetSize();
    /// Keeps the position.
    VError SetSize(uint32_t size);

    // The file as a whole.

    /// Makes the file empty and leaves it open for reading and writing. To replace a file without
    /// risking its contents, use ReplaceFileContents.
    VError Create(IfExists if_exists);
    /// Create, with a resource fork without resources as the contents.
    VError CreateResourceFile(IfExists if_exists, bool keep_open);
    VError Delete();
    /// `name` is the whole new name, extension included, in the same folder.
    VError Rename(std::wstring_view name);

    enum class CopyTarget { kNew, kReplace, kExisting };
    /// Leaves the destination closed.
    VError CopyData(VFile& destination, CopyTarget target);
    /// CopyData to a file of this kind and creator.
    VError CopyTo(std::wstring_view path, CopyTarget target);
    VError CopyFrom(VFile& source, IfExists if_exists);

    /// The file's dates in the local time zone. All fields are zero on failure.
    [[nodiscard]] DateTime GetCreationDate() const;
    [[nodiscard]] DateTime GetModificationDate() const;
    /// The file's date in UTC. All fields are zero on failure.
    [[nodiscard]] DateTime GetTimeStamp(Stamp stamp) const;
    /// The space of the volume that holds the file.
    VError GetVolumeSpace(DiskSpace& space);

    // Shell links.

    bool IsAlias();
    /// The file or folder at the end of a chain of links, or the link itself if it cannot be followed.
    /// Null when this file or the target is missing.
    std::unique_ptr<VPath> ResolveAlias();
    /// Writes this file as a link to the target.
    VError MakeAlias(const VFile& target);

    // Collaborators.

    /// A stream that writes the file attaches itself, and detaches with null. One at a time.
    VError AttachStream(VFileStream* stream);
    [[nodiscard]] VFileStream* GetAttachedStream() const { return stream_; }
    /// Asked to confirm the file each time it is closed after writing; a refusal makes Close fail.
    void SetCompanion(std::function<bool()> confirm) { companion_ = std::move(confirm); }
    [[nodiscard]] const VFileErrorStack& GetErrors() const { return errors_; }

private:
    void SetPathText(std::wstring_view path) override;
    /// `disposition` is that of CreateFileW.
    VError OpenHandle(Access access, uint32_t disposition);
    VError Seek(int64_t distance, uint32_t origin);
    /// Records the system's last failure and answers its code, which is never kNoError.
    VError ReportLastError();

    OSType type_;
    OSType creator_;
    Extension extension_rule_;
    /// With its dot, as it came with the path. Without a value, the kind supplies it.
    std::optional<std::wstring> extension_;
    void* handle_ = nullptr;
    VFileStream* stream_ = nullptr;
    std::function<bool()> companion_;
    VFileErrorStack errors_;
};

}  // namespace oldpack
