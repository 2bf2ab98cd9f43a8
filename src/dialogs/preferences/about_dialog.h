/*
 * Ties the form TSAbout to a version text, filled in on opening.
 */
#pragma once

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"

/// Shows the plug-in's version.
class tsAboutDialog : public VDialOrbis {
public:
    tsAboutDialog() : VDialOrbis(nullptr, "TSAbout") {}

private:
    bool InitDialog() override;
};
