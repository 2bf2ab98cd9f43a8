// The lines of text that a drawing has, read back from a metafile of it.
#pragma once

#include <numeric>
#include <string>
#include <vector>

#include "abi/win32.h"

// Records a drawing in an enhanced metafile in memory and reads its text back. `LinesDrawn` lets
// `draw` paint into the metafile, closes it and goes through its records in the order of drawing.
// The callback carries the last move and the alignment mode from record to record, because a text
// record alone does not tell whether its own point counts.
struct DrawnLine {
    std::wstring text;
    POINT place;    ///< Where it starts, in the device's pixels.
    int32_t width;  ///< In the same.
};

/// `draw` gets a device context that measures like `reference`.
template <typename Draw>
std::vector<DrawnLine> LinesDrawn(HDC reference, Draw draw) {
    struct Reader {
        static int CALLBACK Read(HDC, HANDLETABLE*, const ENHMETARECORD* record, int, LPARAM reader) {
            auto& [lines, position, follows] = *reinterpret_cast<Reader*>(reader);
            if (record->iType == EMR_MOVETOEX) {
                const POINTL to = reinterpret_cast<const EMRMOVETOEX*>(record)->ptl;
                position = {to.x, to.y};
            } else if (record->iType == EMR_SETTEXTALIGN) {
                // Under TA_UPDATECP text starts at the current position and the point given with
                // it is ignored.
                follows = reinterpret_cast<const EMRSETTEXTALIGN*>(record)->iMode & TA_UPDATECP;
            } else if (record->iType == EMR_EXTTEXTOUTW) {
                const auto* bytes = reinterpret_cast<const char*>(record);
                const EMRTEXT& text = reinterpret_cast<const EMREXTTEXTOUTW*>(record)->emrtext;
                // Both offsets in `emrtext` count from the start of the whole record, not from
                // `emrtext` itself.
                const auto* steps = reinterpret_cast<const int32_t*>(bytes + text.offDx);
                const POINT given = {text.ptlReference.x, text.ptlReference.y};
                // The width is the sum of the characters' advances: 7, 7 and 5 make 19.
                lines.push_back(
                    {std::wstring(reinterpret_cast<const wchar_t*>(bytes + text.offString), text.nChars),
                     follows ? position : given, std::accumulate(steps, steps + text.nChars, 0)});
            }
            // Zero would end the enumeration here.
            return 1;
        }

        std::vector<DrawnLine> lines;
        POINT position = {};
        bool follows = false;
    };
    const HDC dc = ::CreateEnhMetaFileW(reference, nullptr, nullptr, nullptr);
    draw(dc);
    const HENHMETAFILE file = ::CloseEnhMetaFile(dc);
    Reader reader;
    ::EnumEnhMetaFile(nullptr, file, Reader::Read, &reader, nullptr);
    ::DeleteEnhMetaFile(file);
    return std::move(reader.lines);
}
