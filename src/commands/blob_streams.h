// BLOB arguments and results as streams.
#pragma once

#include <functional>

#include "commands/area_locker.h"
#include "core/errors.h"
#include "core/memory/memory_manager.h"

/// Gives `read` a closed stream over the argument's bytes. Raises `kErrorNotADocument` for a BLOB without a
/// handle.
void ReadBlobArgument(const tsCommandCall& call, int argument, const tsAreaLocker& sheet,
                      const std::function<void(VStream&)>& read);

/// Makes what `write` puts into a closed stream, which it opens and closes, the command's result, and answers
/// it. Raises `kErrorCommandFailed` when it answers an error.
VOwnedHandle ReturnWrittenBlob(tsCommandCall& call, const tsAreaLocker& sheet,
                               const std::function<VError(VStream&)>& write);

/// Runs `action`, and raises the language errors that it throws through the sheet.
void RaisingThroughSheet(const tsAreaLocker& sheet, const std::function<void()>& action);
