#pragma once

#include <optional>

#include "core/object.h"
#include "views/frames/notice.h"

namespace oldpack {

/// A notification on its way to another host process, and then its reply.
class VMessage : public VObject {
public:
    VMessage(VObject* sender, int32_t code, VNoticeArgument data)
        : sender_(sender), code_(code), data_(data) {}

    [[nodiscard]] VObject* GetSender() const { return sender_; }
    [[nodiscard]] int32_t GetCode() const { return code_; }
    [[nodiscard]] VNoticeArgument GetData() const { return data_; }

    void SetReply(bool reply) { reply_ = reply; }
    [[nodiscard]] bool IsDone() const { return reply_.has_value(); }
    /// False until it is done.
    [[nodiscard]] bool GetReply() const { return reply_.value_or(false); }

private:
    VObject* sender_;
    int32_t code_;
    VNoticeArgument data_;
    std::optional<bool> reply_;
};

}  // namespace oldpack
