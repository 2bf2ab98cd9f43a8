#pragma once

#include "abi/win32.h"

namespace oldpack {

class VIcon;

/// The code of a picture or, in a menu with native marks, of a character.
enum class MenuMark {
    kNone = 0,
    kChecked = 48,
    kBullet = 49,
    kMixed = 50,
    kCheckCharacter = 18,
    kMixedCharacter = '-'
};

/// The picture for owner-drawn entries, loaded on first use; null for `kNone` and the characters.
[[nodiscard]] VIcon* GetMarkPicture(MenuMark mark);

/// What native entries show in place of the check mark when they are mixed.
[[nodiscard]] HBITMAP GetMixedMarkBitmap();

void ReleaseMenuMarks();

}  // namespace oldpack
