/*
 * Maps a document's kind to the routine that reads or writes it. `GuessDocumentKind` finds a kind
 * from the first four bytes and puts the stream back, so that the chosen reader starts at the same
 * position. Reading accepts more kinds than writing does, and a kind without a routine throws
 * `kErrorBadDocumentKind`.
 */
#include "documents/document_stream.h"

#include <array>

#include "core/is_one_of.h"
#include "documents/html/html_export.h"
#include "documents/legacy/legacy_document.h"
#include "documents/native/native_document.h"
#include "documents/report/report_import.h"
#include "documents/sylk/sylk_export.h"
#include "documents/sylk/sylk_import.h"
#include "documents/text/plain_text.h"
#include "model/host_refusals.h"
#include "model/language_error.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

using namespace document_kind;

namespace {

constexpr std::array kNativeKinds{kDocument, FourCC("SSET"), FourCC("TESK"), FourCC("KSET"), FourCC("OTS7")};
constexpr std::array kTemplateKinds{kTemplate, FourCC("TEKM")};
constexpr OSType kWindowsText = FourCC("WTXT");
constexpr OSType kMacText = FourCC("MTXT");

}  // namespace

// Template kinds are left out, so `OpenDocumentFile` does not make a template's file the
// document's own.
bool document_kind::IsNativeDocument(OSType kind) {
    return IsOneOf(kind, kNativeKinds);
}

OSType GuessDocumentKind(VStream& stream) {
    const uint32_t start = stream.GetPosition();
    const OSType first = stream.GetUnsignedLong();
    stream.SetPosition(start);
    // Only three of the four bytes count here: "ID;P" and "ID;N" both give `kSylk`. Other bytes
    // are returned as they are and may be no known kind, which `ReadDocumentOfKind` then refuses.
    return std::string_view(reinterpret_cast<const char*>(&first), sizeof first).starts_with("ID;") ? kSylk
                                                                                                    : first;
}

void ReadDocumentOfKind(tsTessera& sheet, VStream& stream, OSType kind) {
    if (IsNativeDocument(kind) || IsOneOf(kind, kTemplateKinds)) {
        ReadDocument(sheet, stream);
        return;
    }
    if (kind == kLegacy || ClassifyMagic(kind) == tsDocumentMagic::kLegacy)
        return ReadLegacyDocument(sheet, stream);
    switch (kind) {
        case kSylk: return ImportSylk(sheet, stream);
        case kText:
        case kWindowsText: return ImportText(sheet, stream, CharSet::kAnsi);
        case kMacText: return ImportText(sheet, stream, CharSet::kMac);
        case kReport: return ImportReportFile(sheet, stream);
        default: throw tsLanguageError(kErrorBadDocumentKind);
    }
}

bool ReadStoredDocument(tsTessera& sheet, VStream& stream) {
    // A native document counts as older only when its version is below `kDocumentVersion`, a
    // legacy one whatever its version.
    if (ClassifyMagic(GuessDocumentKind(stream)) != tsDocumentMagic::kLegacy)
        return ReadDocument(sheet, stream) < kDocumentVersion;
    ReadLegacyDocument(sheet, stream);
    return true;
}

bool WriteDocumentOfKind(tsTessera& sheet, VStream& stream, OSType kind, tsExportScope scope) {
    // An export has values alone, and is incomplete without those that the host refuses. A document has the
    // links to them.
    const StUnreadData unread;
    if (kind == kDocument || kind == kTemplate) return WriteDocument(sheet, stream), true;
    // A list whose records the host has not counted has no rows yet.
    sheet.Links().RefreshIfDue();
    bool is_whole = true;
    switch (kind) {
        case kText: is_whole = ExportText(sheet, stream, scope); break;
        case kSylk: is_whole = ExportSylk(sheet, stream, scope); break;
        case kHtml: WriteHtml(sheet, stream, scope); break;
        default: throw tsLanguageError(kErrorBadDocumentKind);
    }
    // Refusals are known only once the export has run, so the stream already has the incomplete
    // output when this fails.
    RequireDirectly(!unread.Any(), kErrorCommandFailed);
    return is_whole;
}
