#pragma once

#include <gtest/gtest.h>

#include "devhost/forms/forms.h"
#include "support/test_host.h"

/// Fails when a dialog opens unannounced, does not open, or cannot be used as announced.
class DialogTest : public testing::Test {
protected:
    DialogTest() { forms_.TakeReports(); }
    ~DialogTest() override {
        forms_.GiveUpExpected();
        EXPECT_EQ(forms_.TakeReports(), std::vector<std::wstring>());
    }

    devhost::Visit& Expect(std::wstring form_name) { return forms_.Expect(std::move(form_name)); }

    devhost::Forms& forms_ = TestHost().Get<devhost::Forms>();
};

/// Actions for `Visit::Then`.
inline auto ShowsText(std::wstring object, std::wstring text) {
    return [=](devhost::Form& form) { EXPECT_EQ(form.At(object).text, text); };
}

inline auto ShowsValue(std::wstring object, double value) {
    return [=](devhost::Form& form) { EXPECT_EQ(form.At(object).number, value) << object; };
}

inline auto IsDisabled(std::wstring object) {
    return [=](devhost::Form& form) { EXPECT_FALSE(form.At(object).enabled) << object; };
}
