#pragma once

#include <string>

#include "core/framework.h"
#include "values/strings/text.h"

/// Turns texts into the ANSI characters of an export, where other letters become question marks.
class tsAnsiText {
public:
    [[nodiscard]] std::string Encode(const VString& text);
    [[nodiscard]] bool HasLostLetters() const { return has_lost_letters_; }

private:
    bool has_lost_letters_ = false;
};
