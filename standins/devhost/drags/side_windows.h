#pragma once

#include <memory>
#include <string>
#include <vector>

#include "devhost/window/area_window.h"

namespace devhost {

class DragList;

/// What scripts can open beside the main window, to drag to and from. It is theirs for as long as it lives.
class SideWindows {
public:
    SideWindows(Host& host, AreaWindow& main);
    SideWindows(const SideWindows&) = delete;
    SideWindows& operator=(const SideWindows&) = delete;
    ~SideWindows();

    /// Answers the reference of the area, which is named `Second`. There is only one.
    uint32_t OpenArea();
    /// Replaces the list that is open.
    void OpenList(const std::vector<std::wstring>& elements, std::wstring method);
    /// Shows the main window, and those that are open. Any that open later show at once.
    void Show();

private:
    /// Narrows the main window, and answers a frame to the right of it.
    [[nodiscard]] RECT MakeRoom(LONG top, LONG height) const;
    void ShowOpenWindows();

    Host& host_;
    AreaWindow& main_;
    std::unique_ptr<AreaWindow> second_;
    std::shared_ptr<DragList> list_;
};

}  // namespace devhost
