// Runs language commands through the entry point of the real DLL, written as the dev host's scripts.
#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <string>
#include <string_view>

#include "devhost/services/methods.h"
#include "devhost/services/variables.h"
#include "model/language_error.h"
#include "support/test_host.h"

/// A host of its own with the DLL started, and an off-screen area in `$s`.
class CommandTest : public testing::Test {
protected:
    struct Printed {
        std::string_view script;
        std::string_view output;
    };
    struct Refused {
        std::string_view script;
        int error;
    };

    CommandTest();

    /// What the script prints, its lines joined by "|". Any error fails the test.
    std::string Run(std::string_view script);
    /// The script's first language error; 0 for none.
    int ErrorOf(std::string_view script);

    /// Both run the scripts in their order.
    void ExpectOutputs(std::initializer_list<Printed> cases);
    void ExpectErrors(std::initializer_list<Refused> cases);

    devhost::Value& Variable(std::wstring_view name) { return host_.Get<devhost::Variables>().At(name); }
    /// A method may itself call `Run` and `ErrorOf`.
    void DefineMethod(std::wstring_view name, devhost::Methods::Body body) {
        host_.Get<devhost::Methods>().Define(name, std::move(body));
    }

    HostLeakCheck leaks_;
    devhost::Host host_;
};
