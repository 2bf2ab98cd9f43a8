#pragma once

#include <cstdint>
#include <functional>
#include <utility>

namespace oldpack {

/// For a scope: what the dialogs that run in it are about, as a number that changes when that is replaced. A
/// method or another process of the host may do so while a dialog is open. What a person has chosen there was
/// not meant for the new one, so the dialog then ends as if cancelled.
class StDialogSubject {
public:
    explicit StDialogSubject(std::function<uint32_t()> number)
        : number_(std::move(number)), outer_(std::exchange(innermost_, this)) {}
    StDialogSubject(const StDialogSubject&) = delete;
    StDialogSubject& operator=(const StDialogSubject&) = delete;
    ~StDialogSubject() { innermost_ = outer_; }

    /// 0 where there is none.
    [[nodiscard]] static uint32_t GetNumber() { return innermost_ ? innermost_->number_() : 0; }

private:
    static inline StDialogSubject* innermost_ = nullptr;

    std::function<uint32_t()> number_;
    StDialogSubject* outer_;
};

}  // namespace oldpack
