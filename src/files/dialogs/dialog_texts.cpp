/*
 * Converts between the filter's file kinds and the texts of the system's dialogs. Extensions come
 * from the file-kind table by way of ExtensionOf, and each caller decides what a missing one
 * means: a wildcard in patterns and proposed names, nothing at all in a finished path. On the way
 * back, the dialog's buffer is split into paths, and a name's extension is turned into a kind,
 * which may add an entry to that table.
 */
#include "files/dialogs/dialog_texts.h"

#include <algorithm>

#include "files/dialogs/file_filter.h"
#include "files/fs/file.h"
#include "files/fs/path_text.h"
#include "values/intl/intl_manager.h"
#include "values/strings/whole_characters.h"

namespace oldpack {
namespace {

constexpr std::wstring_view kAnyName = L"*";
constexpr std::wstring_view kAnyExtension = L".*";

/// The extension of a kind, with its dot. Empty when the kind has none, as one made up for a Mac type.
std::wstring ExtensionOf(OSType kind) {
    const VExtensionCode code = gFileKinds.GetExtensionForKind(kind);
    const std::wstring text = GetExtensionText(code);
    return text.empty() || code == kAnyFileKind || text.front() <= L' ' ? std::wstring() : L'.' + text;
}

std::wstring ExtensionOrAny(OSType kind) {
    const std::wstring extension = ExtensionOf(kind);
    return extension.empty() ? std::wstring(kAnyExtension) : extension;
}

std::wstring LowerCase(std::wstring text) {
    GetDefaultIntlMgr().ToLowerText(text, CaseTable::kAlternate);
    return text;
}

// Kinds without an extension are left out, so two kinds may give "*.txt;*.csv" or just "*.txt". If
// none has one, the pattern is "*.*".
std::wstring PatternOf(std::span<const OSType> kinds) {
    std::wstring pattern;
    for (OSType kind : kinds) {
        const std::wstring extension = ExtensionOf(kind);
        if (!extension.empty())
            pattern.append(pattern.empty() ? L"" : L";").append(kAnyName).append(extension);
    }
    return pattern.empty() ? std::wstring(kAnyName).append(kAnyExtension) : LowerCase(pattern);
}

std::wstring BuildTypeList(const VFileDialogFilter& filter, size_t most_kinds) {
    std::wstring list;
    for (const VFileFilter& entry : filter.GetFilters()) {
        const std::span<const OSType> kinds = entry.GetKinds();
        const std::wstring pattern = PatternOf(kinds.first(std::min(kinds.size(), most_kinds)));
        // The zeros are added as single characters, since a string literal would end at its first
        // zero. One entry gives "Text (*.txt)", a zero, "*.txt" and a zero.
        list += entry.GetName() + L" (" + pattern + L")" + L'\0' + pattern + L'\0';
    }
    // The last zero ends the whole list. An empty list stays empty, so that the dialog gets null
    // instead of a list.
    return list.empty() ? list : list + L'\0';
}

std::wstring_view WithoutExtension(std::wstring_view name) {
    return name.substr(0, name.size() - GetExtensionFromPath(name).size());
}

std::wstring NameOrAny(std::wstring_view name) {
    return std::wstring(name.empty() ? kAnyName : name);
}

}  // namespace

std::wstring BuildOpenTypeList(const VFileDialogFilter& filter) {
    return BuildTypeList(filter, SIZE_MAX);
}

std::wstring BuildSaveTypeList(const VFileDialogFilter& filter) {
    return BuildTypeList(filter, 1);
}

std::wstring FileNameFromTitle(std::wstring_view title) {
    constexpr std::wstring_view kForbidden = L"\\/:*?\"<>|";
    constexpr size_t kMostUnits = 64;
    size_t end = std::min(title.size(), kMostUnits);
    // A character takes at most two units, so one step back is enough: if units 64 and 65 belong
    // together, 63 remain.
    if (IsInsideCharacter(title, end)) --end;
    std::wstring name(title.substr(0, end));
    std::ranges::replace_if(
        name, [&](wchar_t unit) { return unit < L' ' || kForbidden.find(unit) != kForbidden.npos; }, L'-');
    return name;
}

// The extension is added and never replaces another, as a dot may belong to the title: for ".txt",
// "v1.2" becomes "v1.2.txt".
std::wstring ProposeSaveName(std::wstring_view name, OSType kind) {
    const std::wstring extension = ExtensionOrAny(kind);
    return IsSameFileName(GetExtensionFromPath(name), extension) ? std::wstring(name)
                                                                 : NameOrAny(name) + extension;
}

// Here the old extension does give way, unlike in ProposeSaveName: "a.csv" becomes "a.txt".
std::wstring ChangeNameExtension(std::wstring_view name, OSType kind) {
    return NameOrAny(WithoutExtension(name)) + LowerCase(ExtensionOrAny(kind));
}

// A matching extension is taken off and put back in the table's spelling. A different one stays,
// so "a.b" becomes "a.b.txt". For a kind without an extension the path is unchanged.
std::wstring CompleteSavePath(std::wstring_view path, OSType kind) {
    const std::wstring extension = ExtensionOf(kind);
    return std::wstring(IsSameFileName(GetExtensionFromPath(path), extension) ? WithoutExtension(path)
                                                                              : path) +
           extension;
}

std::vector<std::wstring> SplitOpenSelection(std::wstring_view buffer, size_t name_offset) {
    const auto text_at = [&](size_t offset) {
        // An offset past the end gives an empty text, which ends the loop below; without the limit
        // `substr` would throw.
        const std::wstring_view rest = buffer.substr(std::min(offset, buffer.size()));
        return std::wstring(rest.substr(0, rest.find(L'\0')));
    };
    const std::wstring first = text_at(0);
    // In a single path the name lies within the first text: "C:\a\b.txt" has its name at 5 and a
    // length of 10. With several names the first text is only the folder: "C:\a" has length 4, and
    // the names begin at 5, behind the zero.
    if (name_offset <= first.size()) return {first};

    std::vector<std::wstring> paths;
    // Each step passes a name and its zero: from 5, "x.txt" leads to 11. The empty text after the
    // last name ends the list.
    for (std::wstring name = text_at(name_offset); !name.empty();
         name = text_at(name_offset += name.size() + 1)) {
        // The system gives a link's target, and a name that was typed, as a path of its own.
        const std::wstring in_folder = WithTrailingSeparator(first) + name;
        paths.push_back(VFile(in_folder).Exists() ? in_folder : name);
    }
    return paths;
}

OSType GetKindFromFileName(std::wstring_view name) {
    const VExtensionCode extension = GetNameExtension(name);
    // The dot does not count: ".html" still fits into the code, ".xhtml" does not.
    if (extension == 0 || GetExtensionFromPath(name).size() - 1 > sizeof extension) return 0;
    const OSType kind = gFileKinds.GetKindForExtension(extension);
    return kind != 0 ? kind : gFileKinds.AddKindForExtension(extension);
}

}  // namespace oldpack
