#pragma once

// How the host calls a plug-in.

#include <cstddef>
#include <cstdint>

#include "abi/service_record.h"

/// The host's own selectors. Selectors from 0 up are the plug-in's area kinds and commands.
enum class Selector : int32_t {
    kStart = -1,
    kStop = -2,
    kHostSignal = -3,   ///< The parameter is the signal's value, not an address.
    kCloseSignal = -4,  ///< The parameter is a value, too: see `kCloseAllAreas`.
    kStartServer = -200,
    kProcessStart = -201,
    kProcessEnd = -202,
    kProvideHostData = -205,
    kAcceptHostData = -206,
    kPrepareHostData = -207,
    kStopServer = -220,
};

/// The value of Selector::kCloseSignal at which the off-screen areas are closed.
constexpr uint32_t kCloseAllAreas = 1;

#pragma pack(push, 2)

/// The parameter record of the first call.
struct StartupRecord {
    int16_t interface_version = 0;
    uint16_t revision = 0;  ///< The low 12 bits count.
    uint8_t reserved[8] = {};
    MainServiceEntry main_entry = nullptr;
    uint32_t supported_version = 0;  ///< The plug-in's answer.
    WideServiceEntry wide_entry = nullptr;
    uint32_t plug_in_reference = 0;
};
static_assert(offsetof(StartupRecord, main_entry) == 12 && offsetof(StartupRecord, supported_version) == 20);
static_assert(offsetof(StartupRecord, wide_entry) == 24 && offsetof(StartupRecord, plug_in_reference) == 32);

/// The parameter record of the three host-data selectors, whose extra word points to a 64-bit word.
struct HostDataRecord {
    uint32_t index;
    uint16_t argument;
    uint32_t value;
};
static_assert(sizeof(HostDataRecord) == 10);

#pragma pack(pop)

/// A plug-in's entry point. The host keeps `*data` for the plug-in from call to call; it is null before
/// the first. For a command, `parameters` is an array of pointers to its arguments and `result` the
/// address of its 64-bit result slot.
using PlugInEntry = void (*)(int32_t selector, void* parameters, void** data, void* result);

constexpr char kPlugInEntryName[] = "OrbisPackex";
