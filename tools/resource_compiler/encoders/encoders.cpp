/*
 * Maps the four-character type of a resource to the function that writes its data. The caller
 * hands that function the resource statement and the Output to fill. Nothing is read or written
 * here, so the choice rests on the type alone.
 */
#include "resource_compiler/encoders/encoders.h"

namespace resource_compiler {

Encoder GetEncoder(OSType type) {
    // clang-format off
    switch (type) {
        // Codes are compared as whole values, so case and spaces count: "STR " with its space and
        // "STR#" lead to different encoders. As case labels, they must also be distinct constants.
        case FourCC("CURS"): return EncodeCursor;
        case FourCC("FGET"): return EncodeOpenDialogTypes;
        case FourCC("FMAP"): return EncodeFileKinds;
        case FourCC("FPUT"): return EncodeSaveDialogTypes;
        case FourCC("ICN#"): return EncodeIconWithMask;
        case FourCC("PAT#"): return EncodePatterns;
        case FourCC("STR "): return EncodeString;
        case FourCC("STR#"): return EncodeStringList;
        case FourCC("XBAR"): return EncodeBar;
        case FourCC("XBUT"): return EncodeButton;
        case FourCC("XCCH"): return EncodeChooser;
        case FourCC("XCHK"): return EncodeCheckBox;
        case FourCC("XCOM"): return EncodeCommandList;
        case FourCC("XDOK"): return EncodeDock;
        case FourCC("XDRP"): return EncodeDropDown;
        case FourCC("XEDT"): return EncodeEditBox;
        case FourCC("XICO"): return EncodeIconControl;
        case FourCC("XKEY"): return EncodeShortcuts;
        case FourCC("XKLI"): return EncodeKeyListener;
        case FourCC("XMBA"): return EncodeMenuToolBar;
        case FourCC("XMBR"): return EncodeMenuBar;
        case FourCC("XMBU"): return EncodeMenuButton;
        case FourCC("XMNU"): return EncodeMenu;
        case FourCC("XTXT"): return EncodeTextBox;
        case FourCC("cicn"): return EncodeColorIcon;
        case FourCC("pltt"): return EncodePalette;
        // A type that is not listed is no error. Its block is then read as plain lines such as u8
        // or text.
        default: return EncodePlainData;
    }
    // clang-format on
}

}  // namespace resource_compiler
