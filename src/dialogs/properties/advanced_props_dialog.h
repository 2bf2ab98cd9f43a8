#pragma once

#include <functional>

#include "core/framework.h"
#include "documents/option_groups.h"
#include "forms/dialog/dial_orbis.h"

namespace oldpack {
class VPlugInProperties;
}
class tsStreamWriter;

/// Lets the form's designer choose an area's options, a page for each group, and gives the properties object
/// the new option block.
///
/// Each option has a value object, "cb" and its number, and only these are read. The dialog sets the radio
/// buttons, check boxes and pop-ups that show them; the form carries the designer's choices back.
class tsAdvancedPropsDialog : public VDialOrbis {
public:
    explicit tsAdvancedPropsDialog(VPlugInProperties& properties);

protected:
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ApplyDialog() override;

private:
    using BlockWriter = std::function<void(VStream&, tsStreamWriter&)>;

    /// Takes the options from a block. False unless all groups are there, whole and in order.
    bool ReadProperties(VStream& stream);
    bool ReadGroup(VStream& stream, const tsOptionGroup& group);
    void WriteProperties(VStream& stream, tsStreamWriter& blocks) const;
    /// Stores a new block. One that cannot be written is reported, and leaves the old one in force.
    bool StoreBlock(OSType tag, const BlockWriter& write_contents);
    void DeleteBlock();

    void SetDefaults(int16_t page);
    void SetDefaultHeaderSizes();
    void SetOption(tsDisplayOption option, int32_t value);
    /// The list's items without duplicates.
    void GetListItems(Name list, VArrayString& items) const;

    VPlugInProperties& properties_;
};
