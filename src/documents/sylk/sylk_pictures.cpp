/*
 * Finds out from the producer's name how its pictures are numbered, and turns a picture's number
 * into a number format and a date-time format. `PictureNumberingOf` has to come first, as its
 * result decides how `SetFormatsOfPicture` reads the number.
 */
#include "documents/sylk/sylk_pictures.h"

#include <algorithm>

#include "core/is_between.h"
#include "host/plugin_strings.h"
#include "values/strings/text.h"

namespace sylk {
namespace {

constexpr int16_t kProducerList = 12276;

/// By the producers of that list, whose names are its odd items.
using enum PictureNumbering;
constexpr PictureNumbering kNumberings[] = {kUnknown, kCommon, kCommon, kUnknown,
                                            kUnknown, kOwn,    kOwn,    kUnknown};

// A row covers the pictures above the previous row's `last` up to its own: 7 falls in the row of
// 12, and 20 in that of 22. The rows must ascend, and the final one catches all larger numbers, so
// the search finds a row for any picture.
struct Pictures {
    int32_t last;
    uint16_t numeric;
    uint16_t date_time;
};
constexpr Pictures kCommonPictures[] = {
    {0, 0, 0},  {1, 1, 0},   {2, 3, 0},   {3, 6, 0},   {4, 3, 0},         {12, 12, 0}, {18, 0, 0},
    {19, 0, 4}, {22, 0, 5},  {24, 0, 21}, {25, 0, 18}, {26, 0, 17},       {27, 0, 14}, {29, 0, 17},
    {30, 0, 0}, {31, 0, 17}, {32, 0, 11}, {35, 0, 12}, {INT32_MAX, 0, 0},
};

}  // namespace

PictureNumbering PictureNumberingOf(std::string_view producer) {
    VText name;
    name.FromBytes(producer, CharSet::kAnsi);
    // Goes through the items 15, 13 and so on down to 1. An empty name is compared with none of
    // them and stays unknown.
    for (int number = std::size(kNumberings); number >= 1 && !name.IsEmpty(); --number) {
        if (name.CompareText(PlugInString(kProducerList, static_cast<int16_t>(2 * number - 1))) == 0)
            return kNumberings[number - 1];
    }
    return kUnknown;
}

void SetFormatsOfPicture(tsStyleFormats& formats, int32_t picture, PictureNumbering numbering) {
    if (numbering == kCommon) {
        const Pictures& pictures = *std::ranges::lower_bound(kCommonPictures, picture, {}, &Pictures::last);
        formats.numeric = pictures.numeric;
        formats.date_time = pictures.date_time;
    } else if (numbering == kOwn) {
        // Picture 18 is number format 18, and picture 19 is date-time format 1. The kind that the
        // picture does not name is set to none.
        const int32_t date_time = picture - kLastNumberPicture;
        formats.numeric = picture <= kLastNumberPicture ? picture : kNoFormat;
        formats.date_time = IsBetween(date_time, 1, int32_t{kFormatLastTime}) ? date_time : kNoFormat;
    }
}

}  // namespace sylk
