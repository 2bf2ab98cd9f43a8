/*
 * Translates between Windows paper codes and sizes in hundredths of a millimetre, using one table.
 * A code is looked up exactly, while a size can be matched within a tolerance, which may fail, or
 * to the nearest paper, which always gives a code.
 */
#include "graphics/print/paper_sizes.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

#include "abi/win32.h"

namespace oldpack {
namespace {

struct Paper {
    int16_t code;
    VExtent size;
};

// The order matters: several papers share a size, and all the searches take the first that fits. A
// letter size therefore gives `DMPAPER_LETTER`, not `DMPAPER_LETTERSMALL` or `DMPAPER_NOTE`.
constexpr Paper kPapers[] = {
    {DMPAPER_LETTER, {21590, 27940}},
    {DMPAPER_LETTERSMALL, {21590, 27940}},
    {DMPAPER_TABLOID, {27940, 43180}},
    {DMPAPER_LEDGER, {43180, 27940}},
    {DMPAPER_LEGAL, {21590, 35560}},
    {DMPAPER_STATEMENT, {13970, 21590}},
    {DMPAPER_EXECUTIVE, {18415, 26670}},
    {DMPAPER_A3, {29700, 42000}},
    {DMPAPER_A4, {21000, 29700}},
    {DMPAPER_A4SMALL, {21000, 29700}},
    {DMPAPER_A5, {14800, 21000}},
    {DMPAPER_B4, {25000, 35400}},
    {DMPAPER_B5, {18200, 25700}},
    {DMPAPER_FOLIO, {21590, 33020}},
    {DMPAPER_QUARTO, {21500, 27500}},
    {DMPAPER_10X14, {25400, 35560}},
    {DMPAPER_11X17, {27940, 43180}},
    {DMPAPER_NOTE, {21590, 27940}},
    {DMPAPER_ENV_9, {9840, 22540}},
    {DMPAPER_ENV_10, {10470, 24130}},
    {DMPAPER_ENV_11, {11430, 26350}},
    {DMPAPER_ENV_12, {12060, 27940}},
    {DMPAPER_ENV_14, {12700, 29210}},
    {DMPAPER_ENV_DL, {11000, 22000}},
    {DMPAPER_ENV_C5, {16000, 22900}},
    {DMPAPER_ENV_C3, {32400, 45800}},
    {DMPAPER_ENV_C4, {22900, 32400}},
    {DMPAPER_ENV_C6, {11400, 16200}},
    {DMPAPER_ENV_C65, {11400, 22900}},
    {DMPAPER_ENV_B4, {25000, 35300}},
    {DMPAPER_ENV_B5, {17600, 25000}},
    {DMPAPER_ENV_B6, {17600, 12500}},
    {DMPAPER_ENV_ITALY, {11000, 23000}},
    {DMPAPER_ENV_MONARCH, {9840, 19050}},
    {DMPAPER_ENV_PERSONAL, {9200, 16510}},
    {DMPAPER_FANFOLD_US, {37780, 27940}},
    {DMPAPER_FANFOLD_STD_GERMAN, {21590, 30480}},
    {DMPAPER_FANFOLD_LGL_GERMAN, {21590, 33020}},
    {DMPAPER_ISO_B4, {25000, 35300}},
    {DMPAPER_JAPANESE_POSTCARD, {10000, 14800}},
    {DMPAPER_9X11, {22860, 27940}},
    {DMPAPER_10X11, {25400, 27940}},
    {DMPAPER_15X11, {38100, 27940}},
    {DMPAPER_ENV_INVITE, {22000, 22000}},
    {DMPAPER_LETTER_EXTRA, {23550, 30480}},
    {DMPAPER_LEGAL_EXTRA, {23550, 38100}},
    {DMPAPER_TABLOID_EXTRA, {29690, 45720}},
    {DMPAPER_A4_EXTRA, {23540, 32230}},
    {DMPAPER_LETTER_TRANSVERSE, {21010, 27940}},
    {DMPAPER_A4_TRANSVERSE, {21000, 29700}},
    {DMPAPER_LETTER_EXTRA_TRANSVERSE, {23550, 30480}},
    {DMPAPER_A_PLUS, {22700, 35600}},
    {DMPAPER_B_PLUS, {30500, 48700}},
    {DMPAPER_LETTER_PLUS, {21590, 32230}},
    {DMPAPER_A4_PLUS, {21000, 33000}},
    {DMPAPER_A5_TRANSVERSE, {14800, 21000}},
    {DMPAPER_B5_TRANSVERSE, {18200, 25700}},
    {DMPAPER_A3_EXTRA, {32200, 44500}},
    {DMPAPER_A5_EXTRA, {17400, 23500}},
    {DMPAPER_B5_EXTRA, {20100, 27600}},
    {DMPAPER_A2, {42000, 59400}},
    {DMPAPER_A3_TRANSVERSE, {29700, 42000}},
    {DMPAPER_A3_EXTRA_TRANSVERSE, {32200, 44500}},
};

}  // namespace

std::optional<VExtent> PaperSizeForCode(int32_t code) {
    // Codes without an entry, such as `kCustomPaper` and `kNoPaper`, give no size.
    const Paper* paper = std::ranges::find(kPapers, code, &Paper::code);
    return paper != std::end(kPapers) ? std::optional(paper->size) : std::nullopt;
}

std::optional<int16_t> StandardPaperOfSize(VExtent size) {
    constexpr int32_t kLargestDifference = 60;
    const Paper* paper = std::ranges::find_if(kPapers, [size](const Paper& candidate) {
        // Both sides must be less than 0.6 mm off, so 21050 by 29650 is still A4. Sides aren't
        // exchanged: a landscape A4 of 29700 by 21000 finds nothing.
        return std::abs(candidate.size.width - size.width) < kLargestDifference &&
               std::abs(candidate.size.height - size.height) < kLargestDifference;
    });
    return paper != std::end(kPapers) ? std::optional(paper->code) : std::nullopt;
}

int16_t PaperCodeForSize(VExtent size) {
    constexpr int32_t kTenth = 10;
    // The table's sizes are all multiples of ten, so cutting the last digit lets 21596 by 27944
    // match letter paper exactly.
    const VExtent wanted = {size.width / kTenth * kTenth, size.height / kTenth * kTenth};
    const auto distance = [wanted](const Paper& paper) {
        const int64_t product =
            (int64_t{wanted.width} - paper.size.width) * (int64_t{wanted.height} - paper.size.height);
        // An exact match sorts first, because `false` is less than `true`. The product alone can't
        // tell, as it is 0 as soon as one side agrees: for 21000 by 33000, A4 would win over the
        // later `DMPAPER_A4_PLUS`, which fits exactly. Without an exact match, the smallest
        // product wins.
        return std::pair(paper.size != wanted, std::abs(product));
    };
    return std::ranges::min_element(kPapers, {}, distance)->code;
}

}  // namespace oldpack
