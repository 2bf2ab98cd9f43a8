#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "abi/four_cc.h"

namespace oldpack {

class VDockView;
class VResourceFile_base;
class VResourceFile_rw;

/// An area's own copy of its bars, commands, keys and menus, in the form that `VMemResFile` reads. The
/// user's arrangement of the bars is written into it.
using VInterfaceBlock = std::vector<uint8_t>;

/// Where the interface block of one area is kept from run to run. Any of the files may be null.
class VInterfaceStore {
public:
    static constexpr OSType kDialogBlockType = FourCC("DOCK");

    struct Place {
        VResourceFile_base* file;
        std::wstring name;
    };

    OSType type;
    /// The id of the plug-in's 'XPRF' resource, which lists the block's resources and gives its version.
    int16_t id;
    std::wstring area_name;
    /// Where `Load` looks for a stored block, in this order.
    std::vector<Place> places;
    /// Where `Load` keeps a newly built block, under the area's name.
    VResourceFile_rw* cache;

    /// The first stored block or, when there is none or it is of another version, a new one.
    [[nodiscard]] VInterfaceBlock Load() const;
    void Store(VResourceFile_rw* file, std::wstring_view name, const VInterfaceBlock& block) const;
};

/// Writes the order, places and visibility of the dock view's bars into the block.
void RecordBarLayout(const VDockView& dock, VInterfaceBlock& block);

}  // namespace oldpack
