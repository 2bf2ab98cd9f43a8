#pragma once

#include "views/commands/command_id.h"
#include "views/frames/notice.h"

namespace oldpack {

class VObject;

/// The host-form dialog that a dialog area belongs to.
class IAreaDialog {
public:
    /// Runs a command of the area's bars or keys, then refreshes the form.
    virtual bool DoAreaCommand(VObject* sender, CommandID command, VNoticeArgument argument) = 0;

protected:
    ~IAreaDialog() = default;
};

}  // namespace oldpack
