// Moving a sheet's document to and from files.
#pragma once

#include <memory>

#include "core/framework.h"
#include "files/fs/file.h"

class tsTessera;

/// The kinds of file that a sheet is saved as.
namespace document_kind {

inline constexpr OSType kDocument = FourCC("TESS");
inline constexpr OSType kTemplate = FourCC("TESM");
inline constexpr OSType kText = FourCC("TEXT");
inline constexpr OSType kSylk = FourCC("SYLK");
inline constexpr OSType kHtml = FourCC("HTML");
/// For opening: the file's own kind or, without one, what its first bytes say.
inline constexpr OSType kUnknown = FourCC("????");

}  // namespace document_kind

enum class tsOpenAs : bool { kDocument, kTemplate };

/// Replaces the sheet's document by the file's. Unless it is opened as a template, or is one, the file
/// becomes the document's file. Throws `tsLanguageError`; the sheet is touched only once the file's kind,
/// magic and version are accepted, and a file that then proves damaged is not kept.
void OpenDocumentFile(tsTessera& sheet, std::unique_ptr<VFile> file, OSType kind, tsOpenAs open_as);

/// Writes the sheet in a kind of file. The old file stays whole unless all of the new one is written. Throws
/// `tsLanguageError`.
void WriteDocumentFile(tsTessera& sheet, VFile& file, OSType kind);

/// Makes a file that has just been read or written the document's own, and the sheet unmodified.
void AdoptDocumentFile(tsTessera& sheet, std::unique_ptr<VFile> file);
