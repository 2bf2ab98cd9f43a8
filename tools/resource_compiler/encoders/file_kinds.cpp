/*
 * Writes a table of file kinds and the type lists of the open and save dialogs. Both dialog
 * encoders loop over the result of EncodeDialogHeader, so the header is written once, before the
 * first entry. Fields are read in the order in which they are written, apart from the extension of
 * a kind, which is read first.
 */
#include "resource_compiler/encoders/encoders.h"

namespace resource_compiler {
namespace {

constexpr Symbol kFlagged = {"flagged", 0x80};
constexpr Symbol kAnyKind = {"any_kind", 0x02};
constexpr Symbol kKeepLinks = {"keep_links", 0x10};
constexpr Symbol kMultipleSelection = {"multiple_selection", 0x80};

/// Writes what both type lists begin with, and answers their entries.
auto EncodeDialogHeader(const Statement& resource, std::initializer_list<Symbol> flags, Output& output) {
    // The entries are gathered first because the header holds their count and limits the default
    // by it. The header takes 1 + 1 + 4 + 32 + 2 + 2 = 42 bytes.
    const auto entries = resource.Block("entry");
    output.U8(resource.Field("flags", 0).Flags(flags));
    output.U8(0);
    output.U32(UINT32_MAX);  // Two words that the dialogs do not use.
    output.CountedField(resource.TextField("title"), kTextFieldSize);
    // With three entries, 0 to 3 is accepted. A list without entries has to give default=0, since
    // the fallback of 1 lies outside 0 to 0.
    output.U16(resource.Field("default", 1).Number(0, std::ssize(entries)));
    output.U16(entries.size());
    return entries;
}

}  // namespace

void EncodeFileKinds(const Statement& resource, Output& output) {
    const auto kinds = resource.Block("kind");
    output.U16(kinds.size());
    for (const Statement& kind : kinds) {
        // At most four characters, padded below to exactly four bytes: "TXT" is followed by one
        // zero. The limit keeps the subtraction from wrapping.
        const std::string& extension = kind.Field("extension").Text(sizeof(OSType));
        output.U32(kind.Argument(0).U32());
        output.U32(kind.Field("mac_type", 0).U32());
        output.Chars(extension);
        output.Zeros(sizeof(OSType) - extension.size());
        output.U8(kind.Field("flags", 0).Flags({kFlagged}));
        output.U8(0);
    }
}

void EncodeOpenDialogTypes(const Statement& resource, Output& output) {
    for (const Statement& entry :
         EncodeDialogHeader(resource, {kAnyKind, kKeepLinks, kMultipleSelection}, output)) {
        constexpr size_t kFirstFurtherKind = 2;
        output.CountedField(entry.Argument(0), kTextFieldSize);
        output.U32(entry.Argument(1).U32());
        // Reading arguments 0 and 1 above has already failed if either is missing, so this cannot
        // go below zero. An entry with four arguments gets a count of 2, followed by arguments 2
        // and 3.
        output.U16(entry.CountArguments() - kFirstFurtherKind);
        for (size_t i = kFirstFurtherKind; i < entry.CountArguments(); ++i)
            output.U32(entry.Argument(i).U32());
    }
}

void EncodeSaveDialogTypes(const Statement& resource, Output& output) {
    for (const Statement& entry : EncodeDialogHeader(resource, {kAnyKind}, output)) {
        output.CountedField(entry.Argument(0), kTextFieldSize);
        output.U32(entry.Field("main_kind", 0).U32());
        output.U32(entry.Argument(1).U32());
        output.U32(entry.Field("creator", 0).U32());
    }
}

}  // namespace resource_compiler
