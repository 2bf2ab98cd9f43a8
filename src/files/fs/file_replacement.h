#pragma once

#include <functional>
#include <string>

#include "core/errors.h"

namespace oldpack {

class VFile;
class VStream;

/// An empty file in the place of an old one, for a program that writes to the path itself, perhaps long after
/// it was told to: a printer's spooler does. The old file comes back unless the new one is kept.
class VEmptiedFile {
public:
    explicit VEmptiedFile(std::wstring_view path);
    VEmptiedFile(const VEmptiedFile&) = delete;
    VEmptiedFile& operator=(const VEmptiedFile&) = delete;
    ~VEmptiedFile();

    /// The errors are those of `ReplaceFileContents`.
    VError Create();
    void Keep();
    /// Absolute, as the other program may run in another folder.
    [[nodiscard]] const std::wstring& GetPath() const { return path_; }

private:
    std::wstring path_;
    std::wstring old_file_;  ///< Where it waits; empty without one.
    bool discard_ = false;
};

/// Creates a file, or replaces its contents, without ever leaving it half written.
///
/// `write` gets an open stream over a new file beside the target. Only when it answers kNoError, and all
/// that it wrote has reached the disk, does that file take the target's place. After any failure, and
/// after an exception from `write`, the target is as it was. The target must be closed, and stays so.
///
/// Answers the first failure: that of `write` or of the stream, one of VFile::Create if the new file
/// cannot be made, or kErrorNotDeleted if the old one is read-only or in use.
VError ReplaceFileContents(VFile& target, const std::function<VError(VStream&)>& write);

}  // namespace oldpack
