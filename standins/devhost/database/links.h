#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <variant>

#include "abi/database.h"
#include "abi/service_record.h"
#include "devhost/services/variables.h"

namespace devhost {

class Database;
class Host;

/// The links from variables, fields and selections to the objects of plug-in areas. Changes are never
/// reported from within a service: they wait for Notify.
class Links {
public:
    explicit Links(Host& host);
    void AddServices(ServiceTable& services);

    /// Reports, once for each area, the links whose data have changed since they were last reported.
    /// Call it when the host regains control: after a statement, after an event.
    void Notify();

    /// For finding leaks.
    [[nodiscard]] size_t Count() const { return links_.size(); }

private:
    struct VariableSource {
        std::wstring name;
        Variables::Scope scope;
    };
    struct SelectionSource {
        int16_t table;
    };
    using Source = std::variant<VariableSource, HostField, SelectionSource>;

    struct Link {
        Source source;
        LinkCallback callback;
        uint64_t reported_state;
    };
    /// The area and the link's id.
    using Key = std::pair<uint32_t, uint32_t>;

    void Add(const ServiceRecord& record, Source source);
    /// A number that differs when the source's data do.
    [[nodiscard]] uint64_t StateOf(const Source& source) const;
    /// Whether there was a change to forget.
    bool ForgetChange(Link& link) const;

    Variables& variables_;
    Database& database_;
    std::map<Key, Link> links_;
};

}  // namespace devhost
