// Choosing the reader or the writer for a kind of document. Streams are open; all throw `tsLanguageError`.
#pragma once

#include "abi/four_cc.h"
#include "core/framework.h"
#include "documents/exported_ranges.h"

namespace oldpack {
class VStream;
}

namespace document_kind {

inline constexpr OSType kDocument = FourCC("TESS");
inline constexpr OSType kTemplate = FourCC("TESM");
inline constexpr OSType kText = FourCC("TEXT");
inline constexpr OSType kSylk = FourCC("SYLK");
/// A page for browsers, which is only written.
inline constexpr OSType kHtml = FourCC("HTML");
// Kinds that are only read.
inline constexpr OSType kLegacy = FourCC("CALC");
inline constexpr OSType kReport = FourCC("ORRP");
/// For opening: the file's own kind or, without one, what its first bytes say.
inline constexpr OSType kUnknown = FourCC("????");

/// Whether a file of this kind can be the document's own, which Save writes.
[[nodiscard]] bool IsNativeDocument(OSType kind);

}  // namespace document_kind

/// What the bytes at the stream's position, which stays, say about their kind.
[[nodiscard]] OSType GuessDocumentKind(VStream& stream);

/// Replaces the sheet's document. The sheet is touched only once the kind and the first bytes are accepted.
void ReadDocumentOfKind(tsTessera& sheet, VStream& stream, OSType kind);

/// Replaces the sheet's document by a native or a legacy one, as a BLOB or a field holds it. Answers whether
/// that was of an older format than the one that is written.
bool ReadStoredDocument(tsTessera& sheet, VStream& stream);

/// Writes the sheet's document. The stream keeps any error of its own. A native document is always whole.
/// False when the kind has no place for some letters, which are question marks then.
bool WriteDocumentOfKind(tsTessera& sheet, VStream& stream, OSType kind, tsExportScope scope);
