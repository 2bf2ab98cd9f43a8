#pragma once

namespace oldpack {

/// The host's spell-checking component, or null. It lives as long as the framework's services.
inline void* gSpellChecker = nullptr;

}  // namespace oldpack
