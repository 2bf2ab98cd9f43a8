// The plug-in's own document format, as it lies in files, templates, BLOBs and fields.
#pragma once

#include "abi/four_cc.h"
#include "core/framework.h"

namespace oldpack {
class VStream;
}
class tsTessera;

inline constexpr uint32_t kDocumentVersion = 9;

/// What the first four bytes of a document say, in either byte order.
enum class tsDocumentMagic { kUnknown, kNative, kLegacy };
[[nodiscard]] tsDocumentMagic ClassifyMagic(OSType magic);

/// Writes the sheet at the open stream's position, with what is being typed, and stamps it as modified now.
/// Positions in a document count from the stream's start. The stream keeps any error.
void WriteDocument(tsTessera& sheet, VStream& stream);

/// Replaces the sheet's document by the one at the open stream's position, and answers its version. Throws
/// `tsLanguageError`, with the sheet untouched, for data that is not whole and sound.
uint32_t ReadDocument(tsTessera& sheet, VStream& stream);

/// The version of the native document at the open stream's position, which stays. Throws what `ReadDocument`
/// would throw before it touches the sheet.
uint32_t CheckDocumentStart(VStream& stream);
