#pragma once

#include <windows.h>

#include <vector>

namespace devhost {

/// Keeps the windows of this thread from input while a modal one shows, and not only its owner: what is typed
/// into another area would reach the wrong one.
class ModalScope {
public:
    explicit ModalScope(HWND spared);
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;
    ~ModalScope();

private:
    std::vector<HWND> disabled_;
};

}  // namespace devhost
