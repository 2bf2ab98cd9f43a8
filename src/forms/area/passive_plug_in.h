#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>

#include "host/package/area_object.h"
#include "views/frames/frame.h"

namespace oldpack {

class VPlugInDocMgr;

/// What the areas of the form editor, of lists and of printed forms share: a plain frame without bars, focus
/// or input.
class VPassivePlugIn : public VFrame, public IAreaObject {
public:
    ~VPassivePlugIn() override;

    /// Leaves the host's port current.
    void HandleAreaEvent(AreaParameters& parameters) final;
    void Shutdown() override { VFrame::Shutdown(); }
    void Dispose() final;
    [[nodiscard]] uint32_t GetAreaReference() const final { return reference_; }
    [[nodiscard]] VWindow* GetWindow() const override { return nullptr; }
    /// Places the frame in the host's window.
    void SetPosition(int32_t left, int32_t top, RedrawMode mode) override;

    /// Makes and binds the manager on first use.
    VPlugInDocMgr& EnsureDocMgr();

protected:
    /// What is known of the area's object in the form, as far as that decides about the document's field.
    struct Place {
        int16_t table = 0;
        bool is_interprocess = false;
    };

    VPassivePlugIn(int32_t kind, AreaRole role, const AreaParameters& parameters, Place place);
    /// For a list or a printed form. Writes its reference for the host.
    VPassivePlugIn(int32_t kind, AreaRole role, AreaParameters& parameters);

    virtual void RouteEvent(AreaParameters& parameters) = 0;
    [[nodiscard]] virtual std::unique_ptr<VPlugInDocMgr> CreateDocMgr();
    /// `data` is what the form editor stored with the area.
    virtual void InitContent(std::span<const uint8_t> /*data*/) {}
    virtual void WillClose() {}

    /// Handles the events of an area that shows a record's document, all but its drawing.
    void HandleRecordEvent(EventRecord& event);
    void FollowHostBounds(const HostRect& bounds, RedrawMode mode);
    /// Hands the host a picture of that size, for a rectangle of a port that is recording.
    static void RecordForHost(mac::Port port, const HostRect& bounds, VExtent size,
                              const std::function<void(VPainter&)>& draw);

    std::wstring kind_name_;
    std::wstring object_name_;
    Place place_;

private:
    void Open(LookKind look, std::span<const uint8_t> data);

    uint32_t reference_;
    std::unique_ptr<VPlugInDocMgr> doc_mgr_;
    /// A host method may close the area during one of its events.
    int32_t running_events_ = 0;
    bool disposed_ = false;
};

}  // namespace oldpack
