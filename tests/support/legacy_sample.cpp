/*
 * Builds a complete document of the chunked format in memory, for a given version and byte order.
 * The constructor of `SampleWriter` does all the writing, chunk by chunk, and `LegacySample` then
 * takes the bytes. Several bodies depend on the version, which changes the size of their records,
 * so offsets and lengths written as numbers have to be kept in step with the fields around them.
 */
#include "support/legacy_sample.h"

#include <functional>

#include "abi/four_cc.h"
#include "core/byte_writer.h"
#include "core/framework.h"

namespace {

class SampleWriter : public VByteWriter {
public:
    SampleWriter(uint16_t version, ByteOrder order, const std::string& last_text)
        : VByteWriter(order), version_(version), last_text_(last_text) {
        U32(FourCC("Obss"));
        U32(0);
        Chunk(FourCC("REC "), [&] { Settings(); });
        Chunk(FourCC("MIDC"), [&] { Words({2, 0, 1, 150, 256, 10}); });
        Chunk(FourCC("MIDL"), [&] { Words({1, 0, 2, 30}); });
        Chunk(FourCC("SEL "), [&] { Words({1, 0, 1, 1, 3, 3}); });
        Chunk(FourCC("PARA"), [&] { Words({1, 0, 0, 0, 5, 4}); });
        Chunk(FourCC("OARA"));
        Cells();
        Styles();
        Chunk(FourCC("NAM#"), [&] { Chars("\4rate\5Total"); });
        Chunk(FourCC("NAME"), [&] { Words({1, 0, 0, 1, 0}); });
        Chunk(FourCC("LINK"), [&] { Zeros(3); });
        Chunk(FourCC("CRNM"), [&] { Words({3, 0, 5, 0xFFFF, 1, 5, 2, 0xFFFF, 5, 3, 5}); });
        Drawings();
        // The six chunks share a tag, and only the fifth is given text.
        for (int place = 1; place <= 6; ++place)
            Chunk(FourCC("HDR "), [&] { Chars(place == 5 ? "Page #p" : ""); });
        if (version >= 5) Chunk(FourCC("OUTP"), [&] { Words({1, 0, 0, 0, 2, 2}); });
        Chunk(FourCC("PREF"), [&] { PageSetup(); });
    }

private:
    // The length is written as zero and patched once the body is there. It counts the body alone,
    // without tag and length, and nothing is padded: the three zeros of LINK give 3, and the next
    // tag follows at once.
    void Chunk(
        OSType tag, const std::function<void()>& write_body = [] {}) {
        U32(tag);
        U32(0);
        const size_t start = Size();
        write_body();
        Patch(start - 4, static_cast<uint32_t>(Size() - start));
    }

    // Negative numbers wrap: -1 is written as 0xFFFF.
    void Words(std::initializer_list<int> words) {
        for (const int word : words) U16(static_cast<uint16_t>(word));
    }

    void TextAttributes(int size, uint8_t face, uint32_t color) {
        Words({-1, size});
        U8(face);
        U8(0);
        U32(color);
        // The record takes 10 bytes before version 15 and 14 from then on.
        if (version_ >= 15) U32(0x00EEEEEE);
    }

    void Settings() {
        const size_t start = Size();
        // Fills with zeros up to an offset in the body. Offsets must rise, as a target already
        // passed would wrap round to a huge size. Each text record before an offset moves it by 4
        // from version 15 on: 296 becomes 300, 308 becomes 316.
        const auto at = [&](size_t before_15, size_t from_15) {
            Zeros(start + (version_ < 15 ? before_15 : from_15) - Size());
        };
        U16(version_);
        at(62, 62), Words({21, 44}), TextAttributes(9, 1, 0);
        at(216, 220), Words({2, 1});
        at(296, 300), TextAttributes(11, 0, 0), U8(0x0F);
        at(308, 316), Words({60, 15}), U8(4 | 16);
        at(320, 328), U32(0), U32(0x0000FF), U32(0x00FF00);
        at(436, 444), Words({1, 2, 3, 4});
        at(468, 476), TextAttributes(8, 2, 0);
        at(615, 627), U8(0);
        // The body has 630 bytes in either form; the longer text records shorten the tail from 14
        // zeros to 2.
        at(630, 630);
    }

    void Cells() {
        constexpr uint32_t kFormula = 0x80000000;
        Chunk(FourCC("STR#"), [&] {
            for (const std::string& text : {std::string("12"), std::string("7"), last_text_})
                CountedString(text);
            // The 12 counts what follows it: one letter, two words and seven characters.
            U8(12), U8('c');
            Words({0, 0});
            Chars("C\4rate*");
        });
        Chunk(FourCC("DATA"), [&] {
            // A text takes a length byte and its characters, so "12" is at 0, "7" at 3 and
            // `last_text_` at 5. The formula comes after that, at 10 if the last text has four
            // characters.
            const auto behind_texts = static_cast<uint32_t>(6 + last_text_.size());
            const uint32_t entries[][3] = {{0, 0, 0},    {1, 0, 3},          {8189, 255, 5},
                                           {8190, 0, 5}, {2, 0, 0xFFFFFFFF}, {0, 1, kFormula | behind_texts}};
            version_ >= 10 ? U32(std::size(entries)) : U16(std::size(entries));
            Zeros(2);
            for (const auto& [row, column, reference] : entries)
                U16(row), U16(column), Zeros(2), U32(reference), Zeros(8);
        });
    }

    void Styles() {
        Chunk(FourCC("FMT "), [&] {
            Words({2, 0});
            for (const int format : {41, 22})
                TextAttributes(14, 1, 0x800000), U8(2), U8(format), Words({0x8000, 0});
        });
        Chunk(FourCC("FMTR"), [&] { Words({3, 0, 0, 1, 1, 2, 1, 9, 0, 9000, 1, 2, 0, 0, 1, 1, 3}); });
        // Octal escapes take up to three digits. Written in full, the lengths 1 and 3 do not
        // swallow the "0" behind them.
        Chunk(FourCC("FMT#"), [&] { U16(2), Chars("\0010\0030.0"); });
    }

    void Drawings() {
        // Both objects take 24 bytes, or 28 from version 9 on.
        const size_t spare = version_ >= 9 ? 4 : 0;
        Chunk(FourCC("OBJS"), [&] {
            Words({2, 0});
            Words({4, 2, 6, 4}), U8(0), U8(7), Zeros(4), U32(0x10000), U32(0x20000), Zeros(2 + spare);
            Words({1, 1, 3, 3}), U8(0), U8(0), U32(0x0000FF), Words({9, 2}), Zeros(6 + spare);
        });
        // The first word is the size of the whole body, itself included: five words and three
        // characters make 13.
        Chunk(FourCC("PICT"), [&] { Words({13, 0, 0, 36, 72}), Chars("\x11\x01\xFF"); });
    }

    void PageSetup() {
        Zeros(8), Words({0, 0, 700, 500}), Words({-10, -20, 730, 540});
        Zeros(74), U16(2), Zeros(14), U16(80);
    }

    const uint16_t version_;
    const std::string last_text_;
};

}  // namespace

std::vector<uint8_t> LegacySample(uint16_t version, ByteOrder order, const std::string& last_text) {
    return SampleWriter(version, order, last_text).Take();
}
