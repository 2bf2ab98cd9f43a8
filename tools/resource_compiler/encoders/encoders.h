#pragma once

#include "core/byte_writer.h"
#include "resource_compiler/statement.h"

namespace resource_compiler {

/// The size of a field that holds a short text or a reference to one.
inline constexpr size_t kTextFieldSize = 32;

/// The data of one resource, big-endian.
class Output : public oldpack::VByteWriter {
public:
    /// A counted string, padded with zeros to a field of `size` bytes.
    void CountedField(const Value& text, size_t size) {
        const std::string& characters = text.Text(size - 1);
        CountedString(characters);
        Zeros(size - 1 - characters.size());
    }
};

/// Writes the data that a `resource` statement describes.
using Encoder = void (*)(const Statement& resource, Output& output);

/// The type's encoder; EncodePlainData for a type without one of its own.
Encoder GetEncoder(OSType type);

// plain_data.cpp
void EncodePlainData(const Statement& resource, Output& output);

// strings.cpp
void EncodeString(const Statement& resource, Output& output);
void EncodeStringList(const Statement& resource, Output& output);

// images.cpp
void EncodeColorIcon(const Statement& resource, Output& output);
void EncodeCursor(const Statement& resource, Output& output);
void EncodeIconWithMask(const Statement& resource, Output& output);
void EncodePatterns(const Statement& resource, Output& output);

// palette.cpp
void EncodePalette(const Statement& resource, Output& output);

// commands.cpp
void EncodeCommandList(const Statement& resource, Output& output);
void EncodeShortcuts(const Statement& resource, Output& output);
void EncodeMenu(const Statement& resource, Output& output);

// bars.cpp
void EncodeMenuBar(const Statement& resource, Output& output);
void EncodeMenuToolBar(const Statement& resource, Output& output);
void EncodeDock(const Statement& resource, Output& output);
void EncodeBar(const Statement& resource, Output& output);
void EncodeButton(const Statement& resource, Output& output);
void EncodeCheckBox(const Statement& resource, Output& output);
void EncodeTextBox(const Statement& resource, Output& output);
void EncodeMenuButton(const Statement& resource, Output& output);
void EncodeChooser(const Statement& resource, Output& output);
void EncodeIconControl(const Statement& resource, Output& output);
void EncodeKeyListener(const Statement& resource, Output& output);
void EncodeEditBox(const Statement& resource, Output& output);
void EncodeDropDown(const Statement& resource, Output& output);

// file_kinds.cpp
void EncodeFileKinds(const Statement& resource, Output& output);
void EncodeOpenDialogTypes(const Statement& resource, Output& output);
void EncodeSaveDialogTypes(const Statement& resource, Output& output);

}  // namespace resource_compiler
