#pragma once

#include "core/may_run_host.h"

class tsTessera;

/// Replaces every formula, every bound cell and the linked range by constants, as one undo step.
MAY_RUN_HOST void ConvertToValues(tsTessera& sheet);
