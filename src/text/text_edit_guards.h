#pragma once

#include "text/frame_text_edit.h"

namespace oldpack {

/// Holds one option of an editor on or off for a scope. The editor may be null.
class StTextOption {
public:
    StTextOption(VFrameTextEdit* editor, TextOptions option, bool on)
        : editor_(editor), option_(option), was_on_(editor && editor->GetOption(option)) {
        if (editor_) editor_->SetOption(option_, on);
    }
    StTextOption(const StTextOption&) = delete;
    StTextOption& operator=(const StTextOption&) = delete;
    ~StTextOption() {
        if (editor_) editor_->SetOption(option_, was_on_);
    }

private:
    VFrameTextEdit* editor_;
    TextOptions option_;
    bool was_on_;
};

/// Keeps an editor from drawing for a scope.
class VNoDrawFrameTextEdit {
public:
    explicit VNoDrawFrameTextEdit(VFrameTextEdit* editor)
        : suspended_(editor, text_option::kRedrawSuspended, true) {}

private:
    StTextOption suspended_;
};

/// Keeps an editor from following its caret for a scope.
class VNoAutoScrollFrameTextEdit {
public:
    explicit VNoAutoScrollFrameTextEdit(VFrameTextEdit* editor)
        : vertical_(editor, text_option::kAutoScrollVertically, false),
          horizontal_(editor, text_option::kAutoScrollHorizontally, false) {}

private:
    StTextOption vertical_;
    StTextOption horizontal_;
};

}  // namespace oldpack
