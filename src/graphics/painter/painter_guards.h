// Scope guards for the painter's paired calls.
#pragma once

#include "graphics/painter/painter.h"

namespace oldpack {

// Ties paired painter calls to a scope: a guard's constructor makes a change and its destructor
// takes it back, so a return in the middle still restores the painter. The base holds the painter
// by reference, so the painter must outlive the guard. Guards in one scope are undone in reverse
// order of their declaration.
class PainterGuard {
public:
    PainterGuard(const PainterGuard&) = delete;
    PainterGuard& operator=(const PainterGuard&) = delete;

protected:
    explicit PainterGuard(VPainter& painter) : painter_(painter) {}
    ~PainterGuard() = default;

    VPainter& painter_;
};

class StOrigin : PainterGuard {
public:
    StOrigin(VPainter& painter, int32_t dx, int32_t dy) : PainterGuard(painter) {
        painter.PushOrigin(dx, dy);
    }
    StOrigin(VPainter& painter, VPoint step) : StOrigin(painter, step.x, step.y) {}
    ~StOrigin() { painter_.PopOrigin(); }
};

/// Puts the clip back; given a rectangle, narrows it to that meanwhile.
class StClip : PainterGuard {
public:
    explicit StClip(VPainter& painter) : PainterGuard(painter) { painter.SaveClip(); }
    // Delegating means the object counts as constructed once the clip is saved, so the destructor
    // restores it even if narrowing throws.
    StClip(VPainter& painter, const VRect& rect) : StClip(painter) {
        painter.SetClipRect(rect, ClipMode::kIntersect);
    }
    ~StClip() { painter_.RestoreClip(); }
};

class StPenMode : PainterGuard {
public:
    // The setter returns the mode it replaces, which is what the destructor puts back.
    StPenMode(VPainter& painter, PenMode mode) : PainterGuard(painter), previous_(painter.SetPenMode(mode)) {}
    ~StPenMode() { painter_.SetPenMode(previous_); }

private:
    PenMode previous_;
};

class StLook : PainterGuard {
public:
    StLook(VPainter& painter, LookKind kind) : PainterGuard(painter), previous_(painter.SetLook(kind)) {}
    ~StLook() { painter_.SetLook(previous_); }

private:
    LookKind previous_;
};

/// Around code that draws on the painter's device context by itself.
class StNativeDrawing : PainterGuard {
public:
    explicit StNativeDrawing(VPainter& painter, HDC dc = nullptr) : PainterGuard(painter) {
        painter.BeginDrawing(dc);
    }
    ~StNativeDrawing() { painter_.EndDrawing(); }
};

}  // namespace oldpack
