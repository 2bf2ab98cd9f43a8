#pragma once

/// What clang's thread safety analysis takes for a lock, and names in its errors. There is none.
struct [[clang::capability("mark")]] HostMark;
extern const HostMark MAY_RUN_HOST;

/// Marks a function during which the host may run a method of its program. Such a method may change or close
/// the sheet, and release what the caller holds. In `area` and `sheet`, the compiler has whoever calls such a
/// function marked, too, but it does not look into constructors, destructors and `catch` blocks. Elsewhere,
/// behind a `std::function`, and where a base class of the framework declares it, a function without the mark
/// may run the host as well.
#define MAY_RUN_HOST __attribute__((requires_shared_capability(MAY_RUN_HOST)))
