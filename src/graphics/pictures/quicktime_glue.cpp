/*
 * Stands in for the media services with answers that nothing was done, and adds helpers for
 * handles and progress. New handles are null and locking gives null, so the copying helpers come
 * out empty through their ordinary checks. The progress functions work without the services and
 * share one table of replacement texts.
 */
#include "graphics/pictures/quicktime_glue.h"

#include <algorithm>
#include <map>

#include "abi/mac_layer/progress.h"
#include "core/memory/handle_bytes.h"
#include "files/fs/file.h"
#include "files/resources/mac_res_file.h"
#include "graphics/pictures/pict_bytes.h"
#include "host/engine/engine.h"
#include "values/intl/intl_manager.h"

namespace oldpack {
namespace {

constexpr int16_t kProgressTextList = 9004;

std::map<QTProgressMessage, std::wstring> gProgressTexts;

// A text set by `QTSetProgressText` wins over the resource file, where the message's number is the
// string's index: `kExtracting` reads string 4. With neither, the text is empty.
CountedText255 ProgressText(QTProgressMessage message) {
    std::wstring text;
    if (const auto stored = gProgressTexts.find(message); stored != gProgressTexts.end()) {
        text = stored->second;
    } else if (VMacResFile* file = gEngine->GetResFile()) {
        text = file->GetString(kProgressTextList, static_cast<int16_t>(message));
    }
    CountedText255 counted = {};
    counted.Assign(GetDefaultIntlMgr().UniToMac(text));
    return counted;
}

}  // namespace

// What the media services would do.

uint32_t QTGetVersion() {
    return 0;
}

OwnedMediaHandle QTNewHandle(uint32_t) {
    return nullptr;
}

OwnedMediaHandle QTDuplicateHandle(MediaHandle) {
    return nullptr;
}

void QTDisposeHandle(MediaHandle) {}

uint32_t QTGetHandleSize(MediaHandle) {
    return 0;
}

uint8_t* QTLockHandle(MediaHandle) {
    return nullptr;
}

void QTUnlockHandle(MediaHandle) {}

std::vector<VQT_IEComponentInfo> QTListComponents(OSType) {
    return {};
}

std::unique_ptr<VFile> QTChooseFile() {
    return nullptr;
}

mac::OwnedHandle QTImportFile(VFile&, VError& error) {
    // No error is reported, so a caller has to test the handle to learn that nothing was imported.
    error = kNoError;
    return nullptr;
}

OwnedMediaHandle QTConvertPicture(std::span<const uint8_t>, OSType, VError& error) {
    error = kNoError;
    return nullptr;
}

VError QTExportPicture(mac::Handle picture, VFile&, const VQT_IEComponentInfo&) {
    // The handle is made only to tell the two errors apart. `QTNewHandle` gives null here, so the
    // answer is `kErrorMediaMemory`.
    return QTToMediaHandle(picture) ? kErrorNotSupported : kErrorMediaMemory;
}

// What needs no media services.

void QTShutDown() {
    mac::CloseProgressDialog();
    gProgressTexts.clear();
}

OwnedMediaHandle QTNewHandleFromBytes(std::span<const uint8_t> bytes) {
    OwnedMediaHandle handle = QTNewHandle(static_cast<uint32_t>(bytes.size()));
    uint8_t* data = QTLockHandle(handle.get());
    // Returning early needs no cleanup, since `handle` disposes of itself.
    if (!data) return nullptr;
    std::ranges::copy(bytes, data);
    QTUnlockHandle(handle.get());
    return handle;
}

std::vector<uint8_t> QTCopyOfBytes(MediaHandle handle) {
    const uint8_t* data = QTLockHandle(handle);
    if (!data) return {};
    std::vector<uint8_t> bytes(data, data + QTGetHandleSize(handle));
    QTUnlockHandle(handle);
    return bytes;
}

OwnedMediaHandle QTToMediaHandle(mac::Handle picture) {
    if (!picture) return nullptr;
    std::vector<uint8_t> bytes = CopyOfBytes(picture);
    // Swaps the copy, so the caller's picture keeps its native header.
    SwapPictHeader(bytes);
    return QTNewHandleFromBytes(bytes);
}

// Takes the media handle over, and disposes of it on return whether or not the new handle could be
// made.
mac::OwnedHandle QTFromMediaHandle(OwnedMediaHandle picture) {
    if (!picture) return nullptr;
    std::vector<uint8_t> bytes = QTCopyOfBytes(picture.get());
    SwapPictHeader(bytes);
    return NewLayerHandle(bytes);
}

void QTSetProgressText(QTProgressMessage message, std::wstring_view text) {
    gProgressTexts[message] = text;
}

VError QTProgress(QTProgressPhase phase, uint16_t done, QTProgressMessage message) {
    if (phase == QTProgressPhase::kOpen) mac::OpenProgressDialog(ProgressText(message));
    const bool closing = phase == QTProgressPhase::kClose;
    // Opening also shows the first value, and closing never asks about cancelling. The division
    // must be in `double`: 32767 gives just under 0.5, where whole numbers would give 0.
    const bool cancelled = !closing && !mac::UpdateProgressDialog(done / double{UINT16_MAX});
    if (closing || cancelled) mac::CloseProgressDialog();
    return cancelled ? kErrorMediaCancelled : kNoError;
}

}  // namespace oldpack
