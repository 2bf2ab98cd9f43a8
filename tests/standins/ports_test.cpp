#include <gtest/gtest.h>

#include <vector>

#include "abi/mac_layer/pack_bits.h"
#include "abi/mac_layer/windows.h"

namespace mac {
namespace {

using Bytes = std::vector<uint8_t>;

Bytes Packed(const Bytes& bytes) {
    Bytes packed(PackedSizeLimit(bytes.size()));
    packed.resize(PackBits(bytes.data(), bytes.size(), packed.data()));
    return packed;
}

TEST(PackBits, CodesRunsAndLiteralsAndRefusesDamage) {
    const Bytes packed = Packed({7, 7, 7, 7, 1, 2, 2});
    EXPECT_EQ(packed, (Bytes{0xFD, 7, 2, 1, 2, 2}));
    Bytes out(8);
    EXPECT_FALSE(UnpackBits(packed.data(), packed.size(), out.data(), 8));
    EXPECT_FALSE(UnpackBits(packed.data(), packed.size(), out.data(), 3));
    EXPECT_FALSE(UnpackBits(packed.data(), packed.size() - 1, out.data(), 7));

    for (const size_t run : {1, 2, 3, 127, 128, 129, 1000}) {
        SCOPED_TRACE(run);
        Bytes row(1000);
        for (size_t index = 0; index < row.size(); ++index) row[index] = static_cast<uint8_t>(index / run);
        const Bytes coded = Packed(row);
        Bytes decoded(row.size());
        EXPECT_TRUE(UnpackBits(coded.data(), coded.size(), decoded.data(), decoded.size()));
        EXPECT_EQ(decoded, row);
    }
}

TEST(Windows, AWindowIsPlacedFoundUpdatedAndDisposedThroughItsPort) {
    int owner = 0;
    const Port port = NewWindow({-500, -500, -400, -400}, WindowVariant::kFloating, true, true, &owner);
    const HWND window = GetPortWindow(port);
    MoveWindowContent(port, 200, 100);
    SizeWindowContent(port, 180, 60);
    SetPort(port);
    EXPECT_EQ(LocalToGlobal({5, 6}).v, 105);
    EXPECT_EQ(GlobalToLocal({105, 206}).h, 6);
    EXPECT_EQ(GetWindowReference(FindWindowAt({159, 379}).window), &owner);
    EXPECT_EQ(FindWindowAt({159, 379}).part, WindowPart::kContent);
    EXPECT_TRUE(GetWindowTraits(port).has_close_box);

    const RECT damaged = {10, 10, 20, 30};
    ::ValidateRect(window, nullptr);
    ::InvalidateRect(window, &damaged, FALSE);
    BeginUpdate(port);
    RECT clip;
    ::GetClipBox(GetPortDC(port), &clip);
    EXPECT_TRUE(::EqualRect(&clip, &damaged));
    EndUpdate(port);
    EXPECT_FALSE(::GetUpdateRect(window, nullptr, FALSE));
    EXPECT_TRUE(::PtVisible(GetPortDC(port), 50, 50));

    DisposePort(port);
    EXPECT_FALSE(::IsWindow(window));
    EXPECT_EQ(GetPort(), GetDefaultPort());
    EXPECT_EQ(GetPortDC(port), nullptr);
}

}  // namespace
}  // namespace mac
