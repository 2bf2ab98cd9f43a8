#pragma once

#include "devhost/drags/drags.h"

namespace devhost {

/// A list of texts in a window of its own. Dragging an element puts its text on the pasteboard and into the
/// variable `List`. A drop from elsewhere calls a method, whose answer joins the list.
class DragList final : public DragSite, public std::enable_shared_from_this<DragList> {
public:
    /// `frame` is on the screen. The method gets the source's area reference.
    DragList(Host& host, HWND owner, RECT frame, const std::vector<std::wstring>& elements,
             std::wstring method);
    DragList(const DragList&) = delete;
    DragList& operator=(const DragList&) = delete;
    ~DragList() override;

    [[nodiscard]] HWND Window() const override { return list_; }
    [[nodiscard]] RECT Bounds() const override;
    [[nodiscard]] std::wstring Name() const override { return L"List"; }
    void Begin(void* drag) override;
    [[nodiscard]] bool Accepts(const HostDropRecord& record) override { return record.source_object != 0; }
    void Track(HostTrackingRecord) override {}
    void Drop(const HostDropRecord& record) override;

private:
    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    void Append(std::wstring text);
    void Press(LPARAM point);

    Host& host_;
    std::wstring method_;
    std::vector<std::wstring> elements_;
    HWND list_;
    WNDPROC standard_procedure_;
};

}  // namespace devhost
