#pragma once

#include <map>
#include <string>
#include <string_view>

#include "graphics/looks/look_types.h"
#include "graphics/shapes/icon.h"

namespace oldpack {

/// The icons of one look. Each is sought once, when it is first needed; a missing one is empty.
class LookIcons {
public:
    VIcon& Named(const std::wstring& name);
    /// For an arrow button or the drop-down button. A look with arrows of its own gives their names' ending.
    VIcon& Arrow(LookPart part, const std::wstring& ending = {});
    /// The mark of a check box or radio button: `family`, such as "WinCheck", with the state's ending.
    VIcon& Mark(std::wstring_view family, LookState state);

private:
    std::map<std::wstring, VIcon> icons_;
};

}  // namespace oldpack
