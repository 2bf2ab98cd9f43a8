/*
 * Finds out which linked variables, fields and selections have changed and tells the plug-in areas
 * that linked them. The services only maintain the map of links, where each link stores a number
 * for the state last reported. Notify computes the numbers afresh, collects the differing links of
 * an area and calls that area back once. It relies on the map being sorted by area and then by id.
 */
#include "devhost/database/links.h"

#include <functional>
#include <vector>

#include "abi/host_array.h"
#include "abi/mac_layer/memory.h"
#include "devhost/database/services.h"
#include "devhost/database/values.h"
#include "devhost/host.h"

namespace devhost {
namespace {

// The order of the mixed numbers counts, and the added 1 moves a zero state on even when a 0 is
// mixed in.
uint64_t Mix(uint64_t state, uint64_t number) {
    constexpr uint64_t kPrime = 0x100000001B3;
    return (state ^ number) * kPrime + 1;
}

uint64_t HashOfBytes(const void* bytes, size_t size) {
    return std::hash<std::string_view>()({static_cast<const char*>(bytes), size});
}

/// Variables are changed in place, by anybody, so only their contents tell of a change.
uint64_t HashOf(const Value& value) {
    const HostValue& record = value.Record();
    uint64_t hash = Mix(static_cast<uint64_t>(value.Kind()), value.Size());
    if (IsText(value)) return Mix(hash, std::hash<std::wstring>()(value.AsText()));
    if (!IsHostArray(value.Kind())) return Mix(hash, HashOfBytes(record.bytes, sizeof record.bytes));

    hash = Mix(hash, record.array.current);
    if (value.Kind() == HostKind::kTextArray || value.Kind() == HostKind::kUnicodeTextArray) {
        // These elements keep their texts outside the block, whose bytes would not show a text
        // edited in place; so the texts themselves are hashed, element 0 included.
        for (int32_t i = 0; i <= value.Size(); ++i) hash = Mix(hash, HashOf(value.Element(i)));
        return hash;
    }
    const mac::HandleLock elements(record.array.elements);
    return Mix(hash, HashOfBytes(elements.Data(), elements.Size()));
}

uint32_t AreaOf(const ServiceRecord& record) {
    return static_cast<uint32_t>(AddressParam(record.handle));
}

}  // namespace

Links::Links(Host& host) : variables_(host.Get<Variables>()), database_(host.Get<Database>()) {}

void Links::AddServices(ServiceTable& services) {
    services.Add(Service::kLinkVariable, [this](ServiceRecord& record) {
        Add(record, VariableSource{Decode(record.name), record.flag ? Variables::Scope::kInterprocess
                                                                    : Variables::Scope::kProcess});
    });
    services.Add(Service::kLinkField, [this](ServiceRecord& record) { Add(record, FieldOf(record)); });
    services.Add(Service::kLinkTable,
                 [this](ServiceRecord& record) { Add(record, SelectionSource{record.table}); });
    services.Add(Service::kUnlink, [this](ServiceRecord& record) {
        links_.erase({AreaOf(record), static_cast<uint32_t>(record.param1)});
    });
    services.Add(Service::kClearLinkChange, [this](ServiceRecord& record) {
        const auto found = links_.find({AreaOf(record), static_cast<uint32_t>(record.param1)});
        // Accepts the present state as reported, so that Notify stays silent about this change.
        if (found != links_.end()) ForgetChange(found->second);
    });
    // Notify finds changes by itself.
    for (Service service : {Service::kVariableChanged, Service::kFieldChanged, Service::kSignalChanges}) {
        services.Add(service, [](ServiceRecord&) {});
    }
}

void Links::Add(const ServiceRecord& record, Source source) {
    // Taken now, so that only changes made after linking are reported. Here param1 is the
    // call-back and param2 the link's id, whereas unlinking has the id in param1. An id already
    // linked in the area is replaced.
    const uint64_t state = StateOf(source);
    links_[{AreaOf(record), static_cast<uint32_t>(record.param2)}] = {
        std::move(source), reinterpret_cast<LinkCallback>(record.param1), state};
}

uint64_t Links::StateOf(const Source& source) const {
    if (const auto* variable = std::get_if<VariableSource>(&source)) {
        const Value* value = variables_.Find(variable->name, variable->scope);
        // A missing variable counts as an undefined one, so its creation with a value shows as a
        // change.
        return value ? HashOf(*value) : HashOf(Value());
    }
    if (const auto* field = std::get_if<HostField>(&source)) {
        if (!database_.FindField(*field)) return 0;
        const Table& table = *database_.FindTable(field->table);
        return Mix(Mix(Mix(0, table.SelectionRevision()), table.Position()),
                   table.FieldRevision(field->field));
    }
    const Table* table = database_.FindTable(std::get<SelectionSource>(source).table);
    return table ? table->SelectionRevision() : 0;
}

bool Links::ForgetChange(Link& link) const {
    const uint64_t state = StateOf(link.source);
    return std::exchange(link.reported_state, state) != state;
}

void Links::Notify() {
    // One area at a time, and afresh after each call: a call-back may link and unlink.
    for (auto link = links_.begin(); link != links_.end();) {
        const uint32_t area = link->first.first;
        // The call-back of the area's first link serves for all its changed links.
        const LinkCallback callback = link->second.callback;
        std::vector<uint32_t> changed;
        for (; link != links_.end() && link->first.first == area; ++link) {
            // The new state is stored before the call-back runs, so a change that the call-back
            // itself makes is still found later.
            if (ForgetChange(link->second)) changed.push_back(link->first.second);
        }
        if (changed.empty() || !callback) continue;
        callback(area, changed.data(), static_cast<int32_t>(changed.size()));
        // The call may have erased the link at the iterator, so the walk resumes by key past this
        // area.
        link = links_.upper_bound({area, UINT32_MAX});
    }
}

}  // namespace devhost
