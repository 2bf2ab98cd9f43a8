#pragma once

#include "core/ref_countable.h"
#include "model/styles/cell_style.h"

/// A style that many cells, rows or columns share. It never changes: a changed style is a new object.
class tsStyleObject final : public IRefCountable {
public:
    explicit tsStyleObject(const tsCellStyle& style) : style_(style) {}

    [[nodiscard]] const tsCellStyle& GetStyle() const { return style_; }

private:
    const tsCellStyle style_;
};

using tsStyleRef = VRef<tsStyleObject>;

/// Hands out the same object for as long as it is asked for the same style.
class tsStyleSharer {
public:
    explicit tsStyleSharer(tsStyleRef first = nullptr) : last_(std::move(first)) {}

    [[nodiscard]] tsStyleRef ObjectFor(const tsCellStyle& style) {
        if (!last_ || last_->GetStyle() != style) last_ = MakeRef<tsStyleObject>(style);
        return last_;
    }

private:
    tsStyleRef last_;
};
