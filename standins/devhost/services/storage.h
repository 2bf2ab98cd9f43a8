#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "devhost/encoding.h"

namespace devhost {

class ServiceTable;

/// The data that the host keeps for a plug-in for the length of a run: blocks by name, whatever their
/// kind, and blocks by index and argument.
class Storage {
public:
    using Bytes = std::vector<uint8_t>;

    void AddServices(ServiceTable& services);

    [[nodiscard]] std::map<std::wstring, Bytes, NameOrder>& NamedBlocks() { return named_; }

private:
    std::map<std::wstring, Bytes, NameOrder> named_;
    std::map<std::pair<int64_t, int64_t>, Bytes> indexed_;
};

}  // namespace devhost
