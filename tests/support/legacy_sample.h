// Documents of the older, chunked format, of which the product has no writer.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/byte_order.h"

/// In B1 `=$A$1*rate`, which is 84. It has an entry in every chunk; `legacy_document_test.cpp` lists them.
/// `last_text` is in IV8190.
[[nodiscard]] std::vector<uint8_t> LegacySample(uint16_t version, oldpack::ByteOrder order,
                                                const std::string& last_text = "caf\x8E");
