#pragma once

#include <initializer_list>
#include <memory>
#include <optional>
#include <span>

#include "abi/four_cc.h"
#include "core/memory/memory_manager.h"
#include "host/engine/answer.h"
#include "values/strings/text.h"

namespace oldpack {

class VImageData;

inline constexpr OSType kUnicodeTextFlavor = FourCC("utxt");
inline constexpr OSType kTextFlavor = FourCC("TEXT");
inline constexpr OSType kPictureFlavor = FourCC("PICT");

/// A pasteboard: the same data in several flavours, each named by a text or a four-character code.
class VScrap {
public:
    virtual ~VScrap() = default;

    /// Notes which of the registered flavours are there, and answers how many.
    virtual int32_t UpdateAvailableFlavors() = 0;

    [[nodiscard]] virtual VAnswer<bool> HasFlavorNamed(const VStringView& name) = 0;
    [[nodiscard]] virtual uint32_t GetDataSizeNamed(const VStringView& name) = 0;
    /// A copy; no handle when the flavour is missing.
    [[nodiscard]] virtual VOwnedHandle GetDataNamed(const VStringView& name) = 0;
    virtual bool PutDataNamed(const VStringView& name, std::span<const uint8_t> data) = 0;

    [[nodiscard]] VAnswer<bool> HasFlavor(OSType flavor) { return HasFlavorNamed(NameOf(flavor)); }
    /// The first of the flavours that is there, or 0. The answer is a refusal when the host refuses one of
    /// them, for which a later flavour is no substitute.
    [[nodiscard]] VAnswer<OSType> FindFlavor(std::initializer_list<OSType> flavors);
    [[nodiscard]] uint32_t GetDataSize(OSType flavor) { return GetDataSizeNamed(NameOf(flavor)); }
    [[nodiscard]] VOwnedHandle GetData(OSType flavor) { return GetDataNamed(NameOf(flavor)); }
    bool PutData(OSType flavor, std::span<const uint8_t> data) { return PutDataNamed(NameOf(flavor), data); }
    bool PutHandle(OSType flavor, VHandle data);

    /// Puts the text as UTF-16 and as Mac text, of which reading prefers the first. False unless both were
    /// put.
    bool PutText(const VString& text);
    /// The text as a `VText` or a `VMacText`, after the flavour that is there; null when neither is, or when
    /// it is refused.
    [[nodiscard]] std::unique_ptr<VString> NewText();
    [[nodiscard]] std::optional<VText> GetText();

    /// Puts the picture as a 'PICT'. False when nothing was put, as for a picture of the host.
    virtual bool PutPicture(const VImageData& picture);
    /// Null when there is none.
    [[nodiscard]] virtual std::unique_ptr<VImageData> GetPicture() = 0;

private:
    [[nodiscard]] static VText NameOf(OSType flavor);
};

}  // namespace oldpack
