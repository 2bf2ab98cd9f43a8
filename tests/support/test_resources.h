#pragma once

#include <string>

#include "files/resources/mem_res_file.h"

namespace oldpack {

/// A resource file in memory, compiled from a source in the syntax of docs/resources.md.
class TestResources : private VOwnedHandle, public VMemResFile {
public:
    explicit TestResources(const std::string& source = {});

    /// Cuts a resource short, as in a damaged file.
    void Truncate(OSType type, int16_t id, int32_t size);
};

}  // namespace oldpack
