/*
 * Turns what the host passes for a new area into a name, a look and a span; the span points into
 * the record's own block, which must outlive it.
 */
#include "forms/area/area_creation.h"

#include "files/resources/resource_file.h"
#include "host/engine/engine.h"
#include "host/package/package.h"
#include "values/strings/text.h"

namespace oldpack {

std::wstring NameOfAreaKind(int32_t kind) {
    const auto list = static_cast<int16_t>(gPackage->GetResourceID());
    const std::wstring marked_name = gPackage->GetResourceFile().GetString(list, static_cast<int16_t>(kind));
    // The test is needed because substr(1) throws on an empty string.
    return marked_name.empty() ? marked_name : marked_name.substr(1, kMaxAreaNameLength);
}

std::wstring ReadObjectName(const AreaParameters& parameters) {
    VStr<kMaxAreaNameLength> text;
    if (parameters.name) VEngine::HostTextToString(*parameters.name, text);
    return text.ToWide();
}

LookKind LookOf(const AreaCreationRecord& record) {
    constexpr int16_t kVersionWithLook = 1542;
    // Looks count from 1 in the record: a stored 3 becomes the LookKind with value 2.
    return record.version >= kVersionWithLook ? static_cast<LookKind>(record.look - 1) : kStandardAreaLook;
}

std::span<const uint8_t> DataOf(const AreaCreationRecord& record) {
    if (!record.data || record.data_size < 0) return {};
    return {static_cast<const uint8_t*>(record.data), static_cast<size_t>(record.data_size)};
}

}  // namespace oldpack
