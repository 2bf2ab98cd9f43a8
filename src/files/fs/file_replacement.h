#pragma once

#include <functional>

#include "core/errors.h"

namespace oldpack {

class VFile;
class VStream;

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
