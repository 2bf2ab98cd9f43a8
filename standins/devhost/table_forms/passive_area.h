#pragma once

#include "abi/design_record.h"
#include "devhost/table_forms/table_form.h"

namespace devhost {

/// The host's end of an area that takes no input.
class PassiveArea {
public:
    enum class Use { kDesign, kOutput, kPrinting };

    /// For the table's current record. Throws when the plug-in makes no area. The port has to outlive this
    /// object.
    PassiveArea(Host& host, Use use, const TableForm& form, mac::Port port, HostRect bounds);
    PassiveArea(const PassiveArea&) = delete;
    PassiveArea& operator=(const PassiveArea&) = delete;
    ~PassiveArea();

    [[nodiscard]] uint32_t Reference() const { return reference_; }
    /// Sets the area's place, from the next event on.
    void SetBounds(HostRect bounds) { bounds_ = bounds; }
    /// Answers the event as the area left it. `port` is current meanwhile, by default the area's own.
    EventRecord Send(AreaEvent code, void* message = nullptr, mac::Port port = nullptr);

    // Draws what the form editor shows in the area's place.
    void DrawDesign(HDC dc);
    /// Has the plug-in let the designer change the block.
    void EditProperties(std::vector<uint8_t>& stored_data);

private:
    [[nodiscard]] AreaDesignRecord MakeRecord(std::vector<uint8_t>& stored_data) const;

    Host& host_;
    Use use_;
    TableForm form_;
    mac::Port port_;
    HostRect bounds_;
    uint32_t reference_ = 0;
};

}  // namespace devhost
