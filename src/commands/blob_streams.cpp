/*
 * Carries bytes between the host's BLOBs and the streams that callers read and write, and turns
 * thrown language errors into errors of the sheet.
 */
#include "commands/blob_streams.h"

#include "core/memory/host_handle_locker.h"
#include "host/engine/engine.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

void ReadBlobArgument(const tsCommandCall& call, int argument, const tsAreaLocker& sheet,
                      const std::function<void(VStream&)>& read) {
    const HostHandle blob = call.Blob(argument);
    // No handle is an error, but a BLOB of 0 bytes is not: `read` then gets an empty stream.
    sheet.Require(blob != nullptr, kErrorNotADocument);
    // A copy: reading may run a method of the host, which can change the variable.
    std::vector<uint8_t> bytes(std::max(gEngine->GetHandleSize(blob), 0));
    if (!bytes.empty()) {
        const StHandleLocker lock(blob);
        sheet.Require(lock.Data() != nullptr, kErrorCommandFailed);
        std::memcpy(bytes.data(), lock.Data(), bytes.size());
    }
    VPtrStream stream(bytes);
    read(stream);
}

VOwnedHandle ReturnWrittenBlob(tsCommandCall& call, const tsAreaLocker& sheet,
                               const std::function<VError(VStream&)>& write) {
    VOwnedHandle bytes;
    VHandleStream stream(bytes);
    sheet.Require(write(stream) == kNoError, kErrorCommandFailed);
    // Reached only when `write` succeeded, so a failed write sets no result.
    call.ReturnBlob(VHandleLock(bytes.Get()).Bytes());
    return bytes;
}

void RaisingThroughSheet(const tsAreaLocker& sheet, const std::function<void()>& action) {
    try {
        action();
    } catch (const tsLanguageError& error) {
        // Comes before the raise, which leaves the function: the action may have changed the sheet
        // before it failed.
        sheet.Refresh();
        sheet->RaiseError(error.Kind());
    }
}
