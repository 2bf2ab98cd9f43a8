#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "abi/event_record.h"

namespace devhost {

class ServiceTable;

/// Whoever answers the host's alerts and small dialogs: a window, a script or a test. A question without
/// a function is cancelled at once, so nothing blocks.
struct User {
    std::function<void(const std::wstring& message)> alert;
    std::function<bool(const std::wstring& question)> confirm;
    std::function<std::optional<std::wstring>(const std::wstring& question, const std::wstring& offered)>
        request;
    std::function<std::optional<std::wstring>(const std::wstring& formula, int16_t table)> edit_formula;
    std::function<std::optional<uint32_t>(uint32_t color)> choose_color;
    /// An empty text hides the tip. `frame` is in window coordinates.
    std::function<void(const std::wstring& text, HostRect frame)> show_tip;
    std::function<void(const std::wstring& address)> open_url;
};

/// The host's alerts and small dialogs.
class Alerts {
public:
    void AddServices(ServiceTable& services);

    [[nodiscard]] User& GetUser() { return user_; }
    void Alert(std::wstring text);
    /// The texts of the alerts and questions since the last call.
    std::vector<std::wstring> TakeShown() { return std::exchange(shown_, {}); }
    [[nodiscard]] bool HasShown() const { return !shown_.empty(); }

private:
    void AddMessageServices(ServiceTable& services);
    void AddEditorServices(ServiceTable& services);
    std::wstring Show(std::wstring text);

    User user_;
    std::vector<std::wstring> shown_;
};

}  // namespace devhost
