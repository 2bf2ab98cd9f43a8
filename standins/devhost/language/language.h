#pragma once

#include <string>

#include "abi/service_record.h"
#include "devhost/services/methods.h"

namespace devhost {

class Host;
class ServiceTable;

/// The commands of the host's language, and the services that name commands and methods, and that compile
/// and run expressions (see expression.h).
class Language {
public:
    /// Starts with True, False, Uppercase, Lowercase, Length, String, Current date and Current time.
    explicit Language(Host& host);
    void AddServices(ServiceTable& services);

    /// The commands, which are numbered apart from the methods.
    [[nodiscard]] Methods& Commands() { return commands_; }

private:
    void DefineCommands();
    void AddExpressionServices(ServiceTable& services);
    /// Answers the value in the HostValue that `param1` points at.
    void Evaluate(const std::wstring& text, ServiceRecord& record);

    Host& host_;
    Methods commands_;
};

}  // namespace devhost
