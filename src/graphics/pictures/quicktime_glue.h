// The way to the QuickTime media services, which convert pictures of other formats. This system has none:
// their version is 0, and whatever needs them answers that nothing was done.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "abi/four_cc.h"
#include "abi/mac_layer/memory.h"
#include "core/errors.h"

namespace oldpack {

class VFile;

inline constexpr VError kErrorMediaFile = -43;
inline constexpr VError kErrorMediaMemory = -108;
inline constexpr VError kErrorMediaCancelled = -8967;

[[nodiscard]] uint32_t QTGetVersion();
/// Forgets the progress texts.
void QTShutDown();

// The media services' handles.

using MediaHandle = struct OpaqueMediaHandle*;

void QTDisposeHandle(MediaHandle handle);
struct MediaHandleDisposer {
    void operator()(MediaHandle handle) const { QTDisposeHandle(handle); }
};
using OwnedMediaHandle = std::unique_ptr<OpaqueMediaHandle, MediaHandleDisposer>;

[[nodiscard]] OwnedMediaHandle QTNewHandle(uint32_t size);
[[nodiscard]] OwnedMediaHandle QTDuplicateHandle(MediaHandle handle);
[[nodiscard]] uint32_t QTGetHandleSize(MediaHandle handle);
[[nodiscard]] uint8_t* QTLockHandle(MediaHandle handle);
void QTUnlockHandle(MediaHandle handle);

[[nodiscard]] OwnedMediaHandle QTNewHandleFromBytes(std::span<const uint8_t> bytes);
[[nodiscard]] std::vector<uint8_t> QTCopyOfBytes(MediaHandle handle);
/// Both take a PICT picture from the one kind of handle to the other. Its header is big-endian in a media
/// handle, and native in the emulation layer's.
[[nodiscard]] OwnedMediaHandle QTToMediaHandle(mac::Handle picture);
[[nodiscard]] mac::OwnedHandle QTFromMediaHandle(OwnedMediaHandle picture);

// Importing and exporting.

/// A component that imports or exports a format.
struct VQT_IEComponentInfo {
    OSType type = 0;
    OSType subtype = 0;
    std::wstring name;
    std::wstring information;
    OSType file_type = 0;
    OSType creator = 0;
    OSType extension = 0;
};

[[nodiscard]] std::vector<VQT_IEComponentInfo> QTListComponents(OSType kind);
/// Lets the user choose a file that can be imported.
[[nodiscard]] std::unique_ptr<VFile> QTChooseFile();
/// The file's picture as PICT; null, with or without an error, when it is not read.
[[nodiscard]] mac::OwnedHandle QTImportFile(VFile& file, VError& error);
/// A PICT picture made from an image of that type.
[[nodiscard]] OwnedMediaHandle QTConvertPicture(std::span<const uint8_t> image, OSType type, VError& error);
VError QTExportPicture(mac::Handle picture, VFile& destination, const VQT_IEComponentInfo& exporter);

// Converting files.

struct QTConversionRequest {
    OSType codec = 0;
    uint32_t codec_value = 0;
    uint32_t quality = 0;
};

struct QTConversionOptions {
    bool show_progress = false;
    /// Afterwards, the destination keeps only the JPEG data of its picture, and takes the extension ".jpg".
    bool extract_jpeg = false;
};

/// The nearest of the levels 0, 256, 512, 768, 1023 and 1024 that is not above the quality.
[[nodiscard]] uint32_t QTSnapQuality(uint32_t quality);

/// The destination may be the source. `kErrorMediaFile` when nothing was converted, when it cannot be read
/// or written, and when it has no JPEG data to extract; it is then unchanged.
VError QTConvertPictureFile(VFile& source, VFile& destination, QTConversionRequest request,
                            QTConversionOptions options);
VError QTConvertToJPEG(VFile& source, VFile& destination, uint32_t quality, bool show_progress);

// The progress dialog.

enum class QTProgressPhase { kOpen, kUpdate, kClose };
enum class QTProgressMessage : int16_t { kCompressing = 1, kDecompressing, kConverting, kExtracting };

/// In place of the text from the resource file.
void QTSetProgressText(QTProgressMessage message, std::wstring_view text);
/// `done` runs from 0 to 65535. When the user cancels, the dialog closes and the answer is
/// `kErrorMediaCancelled`.
VError QTProgress(QTProgressPhase phase, uint16_t done, QTProgressMessage message);

}  // namespace oldpack
