#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "abi/drags.h"
#include "abi/service_record.h"
#include "abi/win32.h"

namespace devhost {

class Host;
class ServiceTable;

/// An object of a form that can be dragged from and dropped on. Points are on the screen.
class DragSite {
public:
    virtual ~DragSite() = default;

    [[nodiscard]] virtual HWND Window() const = 0;
    /// The object's place, in the coordinates of its window.
    [[nodiscard]] virtual RECT Bounds() const = 0;
    /// The name of the object's variable.
    [[nodiscard]] virtual std::wstring Name() const = 0;
    /// The reference of the object's area; 0 for an object of the host's own.
    [[nodiscard]] virtual uint32_t AreaReference() const { return 0; }

    /// Puts the data on the drag's pasteboard.
    virtual void Begin(void* drag) = 0;
    [[nodiscard]] virtual bool Accepts(const HostDropRecord& record) = 0;
    virtual void Track(HostTrackingRecord record) = 0;
    virtual void Drop(const HostDropRecord& record) = 0;
};

/// The host's drag manager. It describes the ends of a drag by a pointer to the object's variable, the
/// window's process and, as the object, the area's reference.
///
/// A drag's pasteboard stays until the next drag begins.
class Drags {
public:
    /// Leads a drag from its start by calls of `MoveTo`, and answers whether it ends in a drop.
    using Hand = std::function<bool(POINT start)>;

    explicit Drags(Host& host) : host_(host) {}
    void AddServices(ServiceTable& services);

    /// The site takes part for as long as it lives.
    void Add(const std::shared_ptr<DragSite>& site);

    /// Runs a whole drag, and answers whether it was dropped on something.
    bool Run(const std::shared_ptr<DragSite>& source, uint32_t actions, POINT start);
    /// Moves the drag to a point, which begins it at the first call. Answers whether a drop there is welcome.
    bool MoveTo(POINT point);

    /// Leads drags in place of the mouse, for tests.
    Hand hand;

private:
    struct Drag {
        std::weak_ptr<DragSite> source = {};
        std::weak_ptr<DragSite> target = {};
        std::vector<std::wstring> signatures = {};
        bool has_begun = false;
    };

    bool FollowMouse(POINT start);
    void Begin();
    void Leave();
    void Track(DragSite& site, int16_t state) const;
    void DescribeDestination(const DragSite& site);
    [[nodiscard]] int16_t NumberOf(const DragSite& site) const;
    [[nodiscard]] std::shared_ptr<DragSite> FindSite(const std::function<bool(const DragSite&)>& is_it) const;
    [[nodiscard]] std::shared_ptr<DragSite> FindArea(int64_t reference) const;
    [[nodiscard]] bool IsWelcomeIn(uint32_t area) const;
    void StartFromArea(ServiceRecord& record);

    Host& host_;
    std::vector<std::weak_ptr<DragSite>> sites_;
    std::optional<Drag> drag_;
    /// What the host tells of the running drag, or of the last one.
    HostDropRecord record_;
    int64_t count_ = 0;
};

}  // namespace devhost
