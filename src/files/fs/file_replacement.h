#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/errors.h"

namespace oldpack {

class VFile;
class VStream;

/// A new file beside its target, for those who write to a path. It is deleted again unless it takes the
/// target's place.
class VFileReplacement {
public:
    explicit VFileReplacement(const VFile& target);
    ~VFileReplacement();

    /// Makes the new file. The errors are those of `ReplaceFileContents`.
    VError Create();
    [[nodiscard]] VFile& File() { return *file_; }
    /// After an error the target is as it was.
    VError TakeTargetsPlace();

private:
    std::wstring target_path_;
    std::unique_ptr<VFile> file_;
    bool replaces_ = false;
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
