#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "abi/service_record.h"
#include "devhost/encoding.h"
#include "devhost/value.h"

namespace devhost {

class Alerts;
class Host;
class ServiceTable;

/// The methods of the host's language, here C++ callables. They are numbered from 1 as they are defined.
class Methods {
public:
    /// A procedure answers an undefined value.
    using Body = std::function<Value(const std::vector<Value>& arguments)>;

    explicit Methods(Host& host);

    void AddServices(ServiceTable& services);

    /// A name that is defined again keeps its number.
    int32_t Define(std::wstring_view name, Body body);
    /// Forgets the method; its number is not used again.
    void Remove(std::wstring_view name);

    /// 0 for an unknown name, whose case does not matter.
    [[nodiscard]] int32_t NumberOf(std::wstring_view name) const;
    /// Empty for an unknown number.
    [[nodiscard]] std::wstring NameOf(int32_t number) const;
    /// Empty for an unknown number.
    [[nodiscard]] Body BodyOf(int32_t number) const;
    /// Undefined for an unknown number.
    Value Run(int32_t number, const std::vector<Value>& arguments) const;

private:
    struct Method {
        std::wstring name;
        Body body;
    };

    [[nodiscard]] const Method* Find(int32_t number) const;
    void RunWithBlock(ServiceRecord& record) const;

    Alerts& alerts_;
    std::vector<Method> methods_;
    /// Each name is reported once, as an event may call its method again and again.
    std::set<std::wstring, NameOrder> reported_missing_;
};

}  // namespace devhost
