/*
 * Keeps one handler per look kind and leads callers to the one that the host's interface asks for.
 * `CreateLookHandlers` must run before a handler is fetched by kind, and references end with
 * `DeleteLookHandlers`.
 */
#include "graphics/looks/look_table.h"

#include <array>
#include <memory>

#include "graphics/looks/cop_look.h"
#include "graphics/looks/print_look.h"
#include "graphics/looks/theme.h"
#include "graphics/looks/themed_look.h"
#include "graphics/looks/windows_look.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

constexpr auto kFirstKind = static_cast<size_t>(LookKind::kMac);
constexpr auto kLastKind = static_cast<size_t>(LookKind::kPrint);

// Indexed by the kind's own number; slot 0 stays null, as the kinds start at 1.
std::array<std::unique_ptr<VLookHandler>, kLastKind + 1> gLookHandlers;

std::unique_ptr<VLookHandler> NewLookHandler(LookKind kind) {
    // Themes are checked once, at creation. Without them `kSystem` falls through to the Windows
    // look at the end.
    if (kind == LookKind::kSystem && SystemHasThemes()) return std::make_unique<VXPLookHandler>();
    if (kind == LookKind::kMac) return std::make_unique<VMacLookHandler>();
    if (kind == LookKind::kCop || kind == LookKind::kCop2) return std::make_unique<VCopLookHandler>();
    if (kind == LookKind::kPrint) return std::make_unique<VPrintLookHandler>();
    return std::make_unique<VWinLookHandler>();
}

}  // namespace

void CreateLookHandlers() {
    for (size_t kind = kFirstKind; kind <= kLastKind; ++kind) {
        gLookHandlers[kind] = NewLookHandler(static_cast<LookKind>(kind));
    }
}

void DeleteLookHandlers() {
    gLookHandlers = {};
}

VLookHandler& LookHandlerForKind(LookKind kind) {
    const bool known = kind >= LookKind::kMac && kind <= LookKind::kPrint;
    // Dereferences without a check, so the table must be filled.
    return *gLookHandlers[static_cast<size_t>(known ? kind : LookKind::kSystem)];
}

VLookHandler* GetCurrentLookHandler() {
    // All slots are filled and cleared together, so the first one tells for the whole table.
    if (!gLookHandlers[kFirstKind]) return nullptr;
    // Before there is an engine to ask, the system look serves.
    return &LookHandlerForKind(gEngine ? static_cast<LookKind>(gEngine->GetInterfaceLook())
                                       : LookKind::kSystem);
}

ColorRef GetLookColor(LookColor index) {
    // All looks agree on the fixed colours, which spares asking the host for its look.
    if (const ColorRef fixed = GetFixedLookColor(index); fixed != kUndefinedColor) return fixed;
    const VLookHandler* look = GetCurrentLookHandler();
    return look ? look->GetColor(index) : kUndefinedColor;
}

std::optional<LookFontInfo> GetLookFont(HDC dc, LookFont kind) {
    const VLookHandler* look = GetCurrentLookHandler();
    return look ? look->GetFont(dc, kind) : std::nullopt;
}

}  // namespace oldpack
