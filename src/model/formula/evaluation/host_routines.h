#pragma once

// The routines that read the host's data or run its code, as far as the sheet allows that.

#include "model/formula/evaluation/call.h"

tsOperand EvalField(tsCall& call);
tsOperand EvalInterprocessVariable(tsCall& call);
tsOperand EvalProcessVariable(tsCall& call);
tsOperand EvalHostMethod(tsCall& call);
/// Has the host run the command with its arguments written out as literals.
tsOperand EvalHostCommand(tsCall& call);
/// EVALUATE: has the host run a text as a statement.
tsOperand EvalHostText(tsCall& call);
