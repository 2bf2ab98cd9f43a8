#include "commands/command_call.h"

#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"
#include "model/language_error.h"

VText tsCommandCall::Text(int argument, int32_t longest) const {
    VText text;
    VEngine::GetTextParameter(text, arguments_, argument - 1);
    if (text.GetLength() > longest) text.SetLength(longest);
    return text;
}

std::unique_ptr<VImageData> tsCommandCall::Picture(int argument) const {
    std::unique_ptr<VImageData> picture = gEngine->GetPictureParameter(arguments_, argument - 1);
    const bool is_given = Load<HostPicture>(arguments_[argument - 1]) != nullptr;
    if (is_given && !picture) throw tsLanguageError(kErrorCommandFailed);
    return picture;
}

void tsCommandCall::SetText(int argument, const VStringView& text) {
    if (gEngine->SetTextParameter(text, arguments_, argument - 1).IsRefused())
        throw tsLanguageError(kErrorCommandFailed);
}

void tsCommandCall::ReturnText(const VStringView& text) {
    if (gEngine->SetTextResult(text, static_cast<void* const*>(result_slot_)).IsRefused())
        throw tsLanguageError(kErrorCommandFailed);
}

void tsCommandCall::ReturnBlob(std::span<const uint8_t> bytes) {
    const HostHandle handle =
        bytes.size() <= INT32_MAX ? gEngine->NewHandle(static_cast<int32_t>(bytes.size())) : nullptr;
    if (!handle) throw tsLanguageError(kErrorCommandFailed);
    char* const storage = gEngine->LockHandle(handle);
    if (!storage) {
        gEngine->DisposeHandle(handle);
        throw tsLanguageError(kErrorCommandFailed);
    }
    std::copy(bytes.begin(), bytes.end(), storage);
    gEngine->UnlockHandle(handle);
    ReturnBlob(handle);
}

void tsCommandCall::ReturnPicture(const VImageData* picture) {
    HostPicture result = nullptr;
    gEngine->SetPictureResult(result, picture);
    if (!result) throw tsLanguageError(kErrorCommandFailed);
    Store(result_slot_, result);
}
