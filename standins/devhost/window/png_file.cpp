#include "devhost/window/png_file.h"

#include <stdexcept>

// clang-format off
#include <objidl.h>
#include <gdiplus.h>
// clang-format on

#include "devhost/encoding.h"

namespace devhost {

void SaveAsPng(HBITMAP bitmap, const std::wstring& path) {
    constexpr CLSID kPngEncoder = {
        0x557CF406, 0x1A04, 0x11D3, {0x9A, 0x73, 0x00, 0x00, 0xF8, 0x1E, 0xF3, 0x2E}};
    const Gdiplus::GdiplusStartupInput input;
    ULONG_PTR token = 0;
    Gdiplus::Status status = Gdiplus::GdiplusStartup(&token, &input, nullptr);
    if (status == Gdiplus::Ok) {
        status = Gdiplus::Bitmap(bitmap, nullptr).Save(path.c_str(), &kPngEncoder, nullptr);
        Gdiplus::GdiplusShutdown(token);
    }
    if (status != Gdiplus::Ok) throw std::runtime_error("cannot write " + Encode(path, Encoding::kUtf8));
}

}  // namespace devhost
