// Moving a sheet's document to and from files.
#pragma once

#include <memory>

#include "core/framework.h"
#include "documents/document_stream.h"
#include "files/fs/file.h"
#include "model/language_error.h"

class tsTessera;

enum class tsOpenAs : bool { kDocument, kTemplate };

/// Replaces the sheet's document by the file's. A native document's file, unless it is opened as a
/// template, becomes the document's file. Throws `tsLanguageError`, with the sheet and its file as they were.
/// False when the sheet does not hold the document in the end: the user has cancelled, or a method of the
/// host has opened another one.
bool OpenDocumentFile(tsTessera& sheet, std::unique_ptr<VFile> file, OSType kind, tsOpenAs open_as);

/// Writes the sheet in a kind of file. The old file stays whole unless all of the new one is written. Throws
/// `tsLanguageError`: `kErrorLettersLost` when it is, but the kind has no place for some letters.
void WriteDocumentFile(tsTessera& sheet, VFile& file, OSType kind,
                       tsExportScope scope = tsExportScope::kWholeSheet);

/// Makes a file that has just been read or written the document's own, and the sheet unmodified.
void AdoptDocumentFile(tsTessera& sheet, std::unique_ptr<VFile> file);

/// Whether somebody else has written the document's own file since.
[[nodiscard]] bool HasNewerFile(const tsTessera& sheet);
