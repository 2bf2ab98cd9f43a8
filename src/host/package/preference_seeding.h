#pragma once

#include <string_view>

namespace oldpack {

class VResourceFile_base;
class VResourceFile_rw;

/// Copies the 'XPRF' resource of that name, and the resources that it lists, from `source` into
/// `preferences`, unless those hold a list with the same stamp already. Nothing else is touched.
void SeedPreferences(VResourceFile_base& source, VResourceFile_rw& preferences, std::wstring_view name);

}  // namespace oldpack
