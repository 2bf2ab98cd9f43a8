#pragma once

// The topics that keep nothing in the host.

namespace devhost {

class ServiceTable;

/// Making, changing and releasing host texts and host values.
void AddValueServices(ServiceTable& services);

/// The operations on memory handles.
void AddHandleServices(ServiceTable& services);

/// Making and comparing pointers to variables.
void AddPointerServices(ServiceTable& services);

/// The formatters of dates, times, numbers and texts, and the reading of times and two-digit years.
void AddFormatServices(ServiceTable& services);

/// The keywords of the host's language and its comparison of texts.
void AddKeywordServices(ServiceTable& services);

/// The services whose meaning a host keeps to itself. This one accepts them and answers zeros.
void AddSingleServices(ServiceTable& services);

}  // namespace devhost
