#pragma once

#include "abi/win32.h"

namespace oldpack {

class VIcon;

enum class MenuMark { kNone, kChecked, kMixed };

/// The picture for owner-drawn entries, loaded on first use; null for `kNone`.
[[nodiscard]] VIcon* GetMarkPicture(MenuMark mark);

/// What native entries show in place of the check mark when they are mixed.
[[nodiscard]] HBITMAP GetMixedMarkBitmap();

void ReleaseMenuMarks();

}  // namespace oldpack
