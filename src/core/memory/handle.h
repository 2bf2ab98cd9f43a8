#pragma once

namespace oldpack {

/// Names one movable block of a VMemoryMgr; null is no handle. It is never dereferenced: the bytes are
/// reached by locking it. Not to be confused with `mac::Handle`, which is what the host gives and takes.
using VHandle = struct VOpaqueHandle*;

}  // namespace oldpack
