#pragma once

#include <cstddef>

namespace address_checks {

/// Reports an access to bytes that may not be touched, once for each place in the code.
void CheckRead(const void* data, size_t size);
void CheckWrite(const void* data, size_t size);
/// For a block that was released already, or never was one.
void ReportWrongRelease(const void* data);

/// Forgets the marks of functions that left the stack between these addresses without returning.
void ForgetStack(const void* from, const void* base);

[[nodiscard]] int CountReports();

}  // namespace address_checks
