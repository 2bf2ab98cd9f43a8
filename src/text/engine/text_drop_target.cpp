#include "text/engine/text_drop_target.h"

#include "core/scope_exit.h"

namespace oldpack {
namespace {

/// The bytes before the text's terminator, which a block need not have.
std::string_view TextIn(const void* data, size_t size, DroppedTextKind kind) {
    const auto* bytes = static_cast<const char*>(data);
    if (kind != DroppedTextKind::kUtf16) return {bytes, ::strnlen(bytes, size)};
    return {bytes, ::wcsnlen(static_cast<const wchar_t*>(data), size / sizeof(wchar_t)) * sizeof(wchar_t)};
}

class IMyDropTarget final : public IDropTarget {
public:
    IMyDropTarget(ComPtr<IDropTarget> wrapped, HWND window, ITextHostListener& listener)
        : wrapped_(std::move(wrapped)), window_(window), listener_(listener) {}

    HRESULT STDMETHODCALLTYPE QueryInterface(REFIID id, void** face) override {
        *face = id == IID_IUnknown || id == IID_IDropTarget ? this : nullptr;
        if (!*face) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }

    ULONG STDMETHODCALLTYPE AddRef() override { return ++references_; }

    ULONG STDMETHODCALLTYPE Release() override {
        const ULONG left = --references_;
        if (left == 0) delete this;
        return left;
    }

    HRESULT STDMETHODCALLTYPE DragEnter(IDataObject* data, DWORD keys, POINTL point, DWORD* effect) override {
        if (IsFromElsewhere()) *effect = DROPEFFECT_COPY;
        return entered_ = wrapped_->DragEnter(data, keys, point, effect);
    }

    HRESULT STDMETHODCALLTYPE DragOver(DWORD keys, POINTL point, DWORD* effect) override {
        if (IsFromElsewhere()) *effect = DROPEFFECT_COPY;
        return wrapped_->DragOver(keys, point, effect);
    }

    HRESULT STDMETHODCALLTYPE DragLeave() override { return entered_ == S_OK ? wrapped_->DragLeave() : S_OK; }

    HRESULT STDMETHODCALLTYPE Drop(IDataObject* data, DWORD keys, POINTL point, DWORD* effect) override {
        if (IsFromElsewhere()) {
            *effect = DROPEFFECT_COPY;
            if (OfferText(*data, {point.x, point.y})) return DragLeave();
        }
        return wrapped_->Drop(data, keys, point, effect);
    }

private:
    [[nodiscard]] bool IsFromElsewhere() const { return ::GetFocus() != window_; }

    /// Offers the richest form that the data has.
    bool OfferText(IDataObject& data, POINT point) {
        static const UINT rtf_format = ::RegisterClipboardFormatW(L"Rich Text Format");
        const std::pair<UINT, DroppedTextKind> forms[] = {{rtf_format, DroppedTextKind::kRtf},
                                                          {CF_UNICODETEXT, DroppedTextKind::kUtf16},
                                                          {CF_TEXT, DroppedTextKind::kAnsi}};
        ::ScreenToClient(window_, &point);
        for (const auto& [format, kind] : forms) {
            FORMATETC wanted = {static_cast<CLIPFORMAT>(format), nullptr, DVASPECT_CONTENT, -1,
                                TYMED_HGLOBAL};
            STGMEDIUM medium = {};
            if (FAILED(data.GetData(&wanted, &medium))) continue;

            const void* block = medium.tymed == TYMED_HGLOBAL ? ::GlobalLock(medium.hGlobal) : nullptr;
            const ScopeExit release([&] {
                if (block) ::GlobalUnlock(medium.hGlobal);
                ::ReleaseStgMedium(&medium);
            });
            return block && listener_.TextDropped(TextIn(block, ::GlobalSize(medium.hGlobal), kind), kind,
                                                  {point.x, point.y});
        }
        return false;
    }

    ComPtr<IDropTarget> wrapped_;
    HWND window_;
    ITextHostListener& listener_;
    ULONG references_ = 1;
    HRESULT entered_ = S_FALSE;
};

}  // namespace

ComPtr<IDropTarget> MakeTextDropTarget(ComPtr<IDropTarget> wrapped, HWND window,
                                       ITextHostListener& listener) {
    return ComPtr<IDropTarget>(new IMyDropTarget(std::move(wrapped), window, listener));
}

}  // namespace oldpack
