#pragma once

#include <optional>

#include "model/styles/document_styles.h"

/// The style that some ranges had in common when last asked. The bars ask again after every key.
class tsCommonStyleMemo {
public:
    /// What the answer depends on, beside the cells' own styles.
    struct Question {
        VCellRangeList ranges;
        tsCellPosition grid_end;
        uint64_t format_revision;
        tsCellStyle default_style;

        friend bool operator==(const Question&, const Question&) = default;
    };

    /// The remembered answer if the question is the last one, else what `work_out` answers.
    template <typename Function>
    [[nodiscard]] tsCellStyle Answer(Question question, Function work_out) {
        if (question_ != question) {
            answer_ = work_out();
            question_ = std::move(question);
        }
        return answer_;
    }

    /// For when a cell's own style has come, gone or changed.
    void Forget() { question_.reset(); }

private:
    std::optional<Question> question_;
    tsCellStyle answer_;
};
