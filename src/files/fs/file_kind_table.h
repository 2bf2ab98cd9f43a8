#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "abi/four_cc.h"

namespace oldpack {

class VResourceFile_base;

/// Stands for any kind, Mac type or extension, and maps to itself.
inline constexpr OSType kAnyFileKind = FourCC("????");

/// Up to four characters of a file name's extension in capitals, without the dot, packed like a
/// four-character code with 0 in the unused places.
using VExtensionCode = uint32_t;

/// Drops trailing spaces and a leading dot, and turns letters into capitals.
VExtensionCode NormalizeExtension(uint32_t characters);
/// The code of what follows the name's last dot; 0 when that is nothing or more than five characters.
VExtensionCode GetNameExtension(std::wstring_view file_name);
/// The characters, without a dot.
std::wstring GetExtensionText(VExtensionCode extension);

/// Links the framework's file kinds to Mac file types and to Windows extensions. Where rows share a
/// value, the first counts; a query without a row answers 0.
class VFileKindTable {
public:
    /// Replaces the rows with those of the file's 'FMAP' resources and a last one for kAnyFileKind.
    void Load(VResourceFile_base& resources);
    void Clear() { rows_.clear(); }

    [[nodiscard]] bool IsKnownKind(OSType kind) const;
    [[nodiscard]] bool GetKindFlag(OSType kind) const;
    [[nodiscard]] VExtensionCode GetExtensionForKind(OSType kind) const;
    [[nodiscard]] OSType GetMacTypeForKind(OSType kind) const;
    [[nodiscard]] OSType GetKindForExtension(VExtensionCode extension) const;
    /// `flag` picks between two rows of one Mac type. Many kinds share 'TEXT', so there the extension of
    /// `file_name`, if one is given, decides.
    [[nodiscard]] OSType GetKindForMacType(OSType mac_type, bool flag = false,
                                           std::optional<std::wstring_view> file_name = {}) const;

    /// Answers the kind's row, counted from 1. A kind that is known already stays as it is.
    int32_t AddFileKind(OSType kind, VExtensionCode extension, OSType mac_type);
    /// `AddKindForMacType` and `AddKindForExtension` make up a new kind and answer it.
    OSType AddKindForMacType(OSType mac_type);
    OSType AddKindForExtension(VExtensionCode extension);
    void RemoveFileKind(OSType kind);

private:
    struct Row {
        OSType kind;
        OSType mac_type;
        VExtensionCode extension;
        bool flag = false;
    };

    const Row* Find(OSType Row::*column, OSType value) const;
    OSType Translate(OSType Row::*from, OSType value, OSType Row::*to) const;
    OSType MakeUpKind() const;

    std::vector<Row> rows_;
};

/// Loaded from the plug-in's resources at start-up.
inline VFileKindTable gFileKinds;

}  // namespace oldpack
