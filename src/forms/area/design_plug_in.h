#pragma once

#include "forms/area/passive_plug_in.h"

namespace oldpack {

/// What the host's form editor shows in an area's place: the icon of the area's kind, and a label that tells
/// whether its document has a field. Also lets the designer choose the area's properties.
class VDesignPlugIn : public VPassivePlugIn {
public:
    /// What is known of the document's field. From 1 on, the numbers are items of the list of label texts.
    enum class FieldStatus : int16_t {
        kTakesNoField = 0,
        kBound = 1,
        // The field is there, but of another type.
        kNeitherType = 2,
        kNotPicture = 3,
        kNotBlob = 4,
        // There is no such field.
        kNoField = 5,
        kNoPictureField = 6,
        kNoBlobField = 7,
    };

    /// Writes the object's reference for the host if the area stays open. For any other event, the object
    /// lives only as long as the event.
    VDesignPlugIn(int32_t kind, AreaParameters& parameters);
    ~VDesignPlugIn() override;

    void Draw(VPainter& painter) override;
    [[nodiscard]] VWindow* GetWindow() const override { return window_.get(); }

    [[nodiscard]] FieldStatus GetFieldStatus();
    [[nodiscard]] virtual std::wstring ComposeLabel(VResourceFile_base& file, FieldStatus status);

protected:
    void RouteEvent(AreaParameters& parameters) override;

    virtual void SetAreaData(std::span<const uint8_t> data);
    /// Leaves a block in the record for the host to keep, and then to hand back for release.
    virtual void EditProperties(AreaCreationRecord& record);

private:
    [[nodiscard]] static Place PlaceOf(const EventRecord& event);
    [[nodiscard]] std::span<const uint8_t> GivenData(const EventRecord& event);
    void JoinWindow(const EventRecord& event);
    void OnEditProperties(EventRecord& event);
    void ReleaseData(void* block);
    void DrawForHost(mac::Port port, HDC dc, AreaParameters& parameters);

    VOwnedFrame<VWindow> window_;
};

}  // namespace oldpack
