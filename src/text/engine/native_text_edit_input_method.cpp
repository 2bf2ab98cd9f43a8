#include <cstring>

#include "text/engine/native_text_edit.h"
#include "views/input/input_context.h"

namespace oldpack {

void NativeTextEdit::EnableInputMethod(bool enable) {
    is_input_method_enabled_ = enable;
    if (GetWindow()) ::ImmAssociateContextEx(GetWindow(), nullptr, enable ? IACE_DEFAULT : 0);
}

void NativeTextEdit::CompleteComposition(bool silently) {
    const InputContext context(GetWindow());
    if (!context.IsOpen()) return;
    reports_composition_end_ = !silently;
    ::ImmNotifyIME(context.Get(), NI_COMPOSITIONSTR, CPS_COMPLETE, 0);
    reports_composition_end_ = true;
}

// Answers the size that the record needs, or 0 for one that is too small.
LRESULT NativeTextEdit::OfferReconversion(RECONVERTSTRING* record) {
    const TextRange selection = GetSelection();
    const std::wstring text = GetText(selection.IsEmpty() ? TextRange{} : selection);
    const size_t text_size = (text.size() + 1) * sizeof(wchar_t);
    const size_t size = sizeof(RECONVERTSTRING) + text_size;
    if (!record) return static_cast<LRESULT>(size);
    if (record->dwSize < size) return 0;

    const auto length = static_cast<DWORD>(text.size());
    *record = {
        .dwSize = record->dwSize,
        .dwVersion = 0,
        .dwStrLen = length,
        .dwStrOffset = sizeof(RECONVERTSTRING),
        .dwCompStrLen = selection.IsEmpty() ? 0 : length,
        .dwCompStrOffset = static_cast<DWORD>(selection.IsEmpty() ? selection.start * sizeof(wchar_t) : 0),
        .dwTargetStrLen = 0,
        .dwTargetStrOffset = 0};
    std::memcpy(record + 1, text.c_str(), text_size);

    // Around a caret, the input method chooses what it reconverts.
    const InputContext context(GetWindow());
    ::ImmSetCompositionStringW(context.Get(), SCS_QUERYRECONVERTSTRING, record, record->dwSize, nullptr, 0);
    if (selection.IsEmpty()) {
        const DWORD start = record->dwCompStrOffset / sizeof(wchar_t);
        SetSelection({static_cast<int32_t>(start), static_cast<int32_t>(start + record->dwCompStrLen)});
    }
    return static_cast<LRESULT>(size);
}

}  // namespace oldpack
