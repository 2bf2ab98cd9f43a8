#pragma once

#include "model/formula/evaluation/call.h"

/// The routine of an operator, a function or a call into the host; for any other token, one without `run`.
[[nodiscard]] tsRoutine RoutineOf(TSFormulaToken code);
