#pragma once

// The small types in the signatures of VEngine.

#include <array>
#include <cstdint>
#include <string_view>

#include "abi/database.h"
#include "abi/four_cc.h"
#include "abi/mac_layer/memory.h"

namespace oldpack {

class VNativeEvent;

enum class VariableScope : int16_t {
    kLocal = 0,  ///< Out of the plug-in's reach.
    kProcess = 1,
    kInterprocess = 2,
    kFromName = 10,  ///< The prefix of the name decides.
};

struct ScopedName {
    VariableScope scope;
    std::wstring_view name;
};

/// Resolves kFromName by the prefix of `name` (a lozenge or "<>" interprocess, "$" local, none process)
/// and removes that prefix. Any other scope comes back with the whole name.
[[nodiscard]] ScopedName ParseVariableScope(std::wstring_view name, VariableScope scope);

/// The host's status variables, by their item in the string list that names them.
enum class StatusVariable : int16_t {
    kSuccess = 1,
    kDocument = 4,
    kSheetStatus = 8,
};

/// Whether a conversion leaves a host value's handles, texts and pictures alone or uses them up.
enum class HostOwnership { kBorrow, kTake };

/// Which of its two forms a service about tables and fields takes. The difference is the host's.
enum class HostVariant : bool { kPlain, kAlternate };

/// Which way round a pair of table and field numbers is given, for a host that shows numbers of its own.
enum class FieldNumbering : bool { kStored, kDisplayed };

struct FieldLink {
    HostField target;
    int32_t value = 0;
};

/// A field as the host finds it by its id.
struct IdentifiedField {
    HostField field;
    int32_t value = 0;
};

/// What the host needs to report a change of its data to one object of an area.
struct HostLink {
    uint32_t area;
    uint32_t id;  ///< Tells the area's links apart.
    int32_t process;
    LinkCallback callback;
};

/// A native event that the host has lent, with the word under which it wants it back.
struct NativeEventLoan {
    VNativeEvent* event = nullptr;
    void* word = nullptr;
};

struct HostBar {
    bool shown;
    int16_t height;
};

struct PictBytes {
    mac::OwnedHandle handle;
    uint32_t size = 0;
};

struct DefaultCentury {
    int32_t pivot;  ///< Two-digit years below it fall in the next century; 0 for today's century.
    int32_t base;   ///< 19 for 1900.
};

struct RequestOptions {
    std::wstring_view accept_label = {};  ///< Empty for the host's own.
    std::wstring_view cancel_label = {};
    bool offer_value = false;  ///< Start with the value instead of an empty answer.
};

struct PrintJobAnswer {
    bool granted;
    bool same_process;
};

/// What a drag starts with. The host gives `argument` and `mode` their meaning.
struct DragStart {
    int32_t x;
    int32_t y;
    int64_t argument;
    int32_t mode;
};

using DragAnswer = std::array<uint8_t, 212>;

struct USIDAnswer {
    void* handle;
    int32_t number;
    int16_t word;
    int64_t value;
};

/// The two forms of services -443 and -444.
enum class ServiceForm : OSType {
    kFirst = FourCC("FRM1"),
    kSecond = FourCC("FRM2"),
};

#pragma pack(push, 2)

/// The record of service -106. Its fields mean something to the host only.
struct Record106 {
    uint32_t ignored;
    uint32_t word4;
    uint8_t kind;
    uint8_t byte9;
    uint16_t word10;
    uint16_t word12;
    uint32_t word14;
    uint16_t word18;
    uint32_t word20;
};
static_assert(sizeof(Record106) == 24);

#pragma pack(pop)

}  // namespace oldpack
