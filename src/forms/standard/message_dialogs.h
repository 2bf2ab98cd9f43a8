// The framework's plain forms for a question, an alert and a confirmation. The caller fills their objects.
#pragma once

#include "forms/dialog/dial_orbis.h"

namespace oldpack {

class VAskDialog : public VDialOrbis {
public:
    explicit VAskDialog(ICommandOwner* owner) : VDialOrbis(owner, "xp_Ask") {}
};

class VAlertDialog : public VDialOrbis {
public:
    explicit VAlertDialog(ICommandOwner* owner) : VDialOrbis(owner, "xp_Alert") {}
};

class VConfirmDialog : public VDialOrbis {
public:
    explicit VConfirmDialog(ICommandOwner* owner) : VDialOrbis(owner, "xp_Confirm") {}
};

}  // namespace oldpack
