#include "views/menus/menu_marks.h"

#include <memory>
#include <utility>

#include "files/resources/resource_file.h"
#include "graphics/shapes/icon.h"

namespace oldpack {
namespace {

std::unique_ptr<VIcon> gCheckPicture;
std::unique_ptr<VIcon> gBulletPicture;
std::unique_ptr<VIcon> gMixedPicture;
HBITMAP gMixedBitmap = nullptr;

VIcon* Loaded(std::unique_ptr<VIcon>& picture, std::wstring_view name) {
    if (!picture) picture = std::make_unique<VIcon>(gResourceChainFile, name);
    return picture.get();
}

}  // namespace

VIcon* GetMarkPicture(MenuMark mark) {
    switch (mark) {
        case MenuMark::kChecked: return Loaded(gCheckPicture, L"WinCheck");
        case MenuMark::kBullet: return Loaded(gBulletPicture, L"WinBullet");
        case MenuMark::kMixed: return Loaded(gMixedPicture, L"WinMixed");
        default: return nullptr;
    }
}

HBITMAP GetMixedMarkBitmap() {
    // A short dash; each row is two bytes, and clear bits are ink.
    static constexpr uint8_t kRows[][2] = {{0xFF, 0xFF}, {0xFF, 0xFF}, {0xFF, 0xFF}, {0xFF, 0xFF},
                                           {0xFF, 0xFF}, {0xE0, 0xFF}, {0xE0, 0xFF}};
    constexpr int kWidth = 8;
    if (!gMixedBitmap) gMixedBitmap = ::CreateBitmap(kWidth, std::size(kRows), 1, 1, kRows);
    return gMixedBitmap;
}

void ReleaseMenuMarks() {
    gCheckPicture.reset();
    gBulletPicture.reset();
    gMixedPicture.reset();
    if (gMixedBitmap) ::DeleteObject(std::exchange(gMixedBitmap, nullptr));
}

}  // namespace oldpack
