/*
 * Writes formulas to bytes and reads them back, then does the same with bytes altered by hand, to
 * fix the stored form and the answer to damage. The fixture always works at C3, since relative
 * references are stored as distances from the formula's cell. Two kinds of failure are kept apart:
 * a bad program becomes an error of its cell, while a newer version or an impossible size is
 * thrown as a language error and ends the reading.
 */
#include <gtest/gtest.h>

#include <random>

#include "model/formula/formula_sheet.h"
#include "model/language_error.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace {

using Bytes = std::vector<uint8_t>;
constexpr tsCellPosition kC3{3, 3};
// Mixes relative and fixed references, a range, another sheet, a number, a text, a time, a date
// and nested calls, so one round trip covers each way of storing an operand.
constexpr const wchar_t* kEveryKindOfData =
    L"=IF(A$1>1.5;LENGTH('ab')+SUM($A1:B2);Other.B2:B3)+?1:00?+!1/2/2003!";

class FormulaStream : public FormulaTest {
protected:
    // Asking for the value first makes the result part of what is written. The length comes from
    // the position, which has to be taken before writing is closed.
    Bytes Written(const std::wstring& text, ByteOrder order = ByteOrder::kNative) {
        sheet_.Set(kC3, text);
        sheet_.Value(kC3);
        VHandleStream stream;
        stream.OpenWriting();
        stream.SetByteOrders(order);
        sheet_.Formula(kC3).WriteToStream(stream);
        Bytes bytes(stream.GetPosition());
        stream.CloseWriting();
        stream.OpenReading();
        stream.GetBlock(bytes.data(), static_cast<uint32_t>(bytes.size()));
        return bytes;
    }

    // The byte order must be set before anything is read. GetLong then skips the four-byte tag at
    // the start, which the constructor expects to be behind it.
    static std::unique_ptr<tsCellFormula> Read(const Bytes& bytes, ByteOrder order = ByteOrder::kNative) {
        VPtrStream stream(bytes);
        stream.OpenReading();
        stream.SetByteOrders(order);
        stream.GetLong();
        return std::make_unique<tsCellFormula>(kC3, stream);
    }

    static TSLanguageErrorKind ErrorOfReading(const Bytes& bytes) {
        try {
            Read(bytes);
            return kErrorNone;
        } catch (const tsLanguageError& error) {
            return error.Kind();
        }
    }
};

// The formula "=PI" without a result, in version 3.
const Bytes kStoredPi = {'M', 'R', 'O', 'F', 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,    0,
                         0,   0,   14,  0,   0, 0, 3, 0, 2, 0, 1, 0, 2, 3, 0, 0, 1, 0, 0x18, 0xFC};
constexpr size_t kVersionOffset = 4;
// The size takes four bytes, and the block follows at once: 22+4 = 26. In kStoredPi it says 14,
// which leads exactly to the end of its 40 bytes.
constexpr size_t kBlockSizeOffset = 22;
constexpr size_t kBlockOffset = 26;

TEST_F(FormulaStream, KeepsFormulaAndResultInBothByteOrders) {
    sheet_.Set("A1", L"2");
    for (const ByteOrder order : {ByteOrder::kNative, ByteOrder::kBigEndian}) {
        SCOPED_TRACE(static_cast<int>(order));
        const auto read = Read(Written(kEveryKindOfData, order), order);
        EXPECT_EQ(read->GetCode().ToStoredBlock(false), sheet_.Formula(kC3).GetCode().ToStoredBlock(false));
        ASSERT_TRUE(read->GetOutcome().value);
        EXPECT_EQ(Describe(*read->GetOutcome().value), sheet_.Value(kC3));
    }
    // A formula that cannot be parsed has to keep its text as typed, spaces included, along with
    // its error.
    const auto broken = Read(Written(L"=1+ ("));
    EXPECT_EQ(broken->GetSyntaxError(), tsFormulaError::kUnexpectedToken);
    EXPECT_EQ(broken->GetFormulaText(kC3).ToWide(), L"=1+ (");
}

TEST_F(FormulaStream, SwapsEachValueOfTheBlockAsAWhole) {
    const Bytes bytes = Written(L"=$A1*2", ByteOrder::kBigEndian);
    // Seen from C3, $A1 keeps column 1 and stores its row as 1-3 = -2, hence FF FF FF FE. The
    // number 2 is the eight bytes from 64 on. Swapping these two by words instead of as a whole
    // would put their halves in the wrong order.
    const Bytes block = {0, 14, 0, 5, 0, 1, 4, 7, 0, 0, 0, 1, 0xFF, 0xFF, 0xFF, 0xFE, 1,    2, 2, 12,   3,
                         4, 64, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1,    0,    8,    0xFF, 0xFD, 0, 7, 0xFC, 0x18};
    EXPECT_EQ(Bytes(bytes.end() - block.size(), bytes.end()), block);
}

TEST_F(FormulaStream, ReadsOlderVersionsAndRefusesNewerOnes) {
    Bytes bytes = kStoredPi;
    EXPECT_EQ(Read(bytes)->GetFormulaText(kC3).ToWide(), L"=PI");
    for (const uint8_t version : {2, 1}) {  // Without the volatile count, then without the result too.
        bytes[kVersionOffset] = version;
        bytes.erase(bytes.begin() + 10, bytes.begin() + 14);
        EXPECT_EQ(Read(bytes)->GetFormulaText(kC3).ToWide(), L"=PI");
    }
    bytes[kVersionOffset] = 4;
    EXPECT_EQ(ErrorOfReading(bytes), kErrorNewerVersion);

    // Version 2 has no volatile count, so that RANDOM is volatile must be found from the program
    // itself.
    Bytes random = Written(L"=RANDOM");
    random[kVersionOffset] = 2;
    random.erase(random.begin() + 10, random.begin() + 14);
    EXPECT_TRUE(Read(random)->IsVolatile());
}

TEST_F(FormulaStream, ReadsConstantsThatWereStoredAsCalls) {
    const std::pair<tsFunction, const char*> cases[] = {
        {tsFunction::kTrue, "true"}, {tsFunction::kFalse, "false"}, {tsFunction::kPi, "3.14159265359"}};
    for (const auto& [function, value] : cases) {
        Bytes bytes(kStoredPi.begin(), kStoredPi.begin() + kBlockOffset);
        const auto call = static_cast<int>(FunctionToken(function));
        // The header counts three program words and then come the call, the end token and the
        // program, which calls with no parameters. In kStoredPi the constant is a single token
        // instead. The words are appended with the low byte first.
        const int words[] = {3, 3, 1, call, 0, MarkerOfCount(0), 1, kProgramEnd};
        bytes[kBlockSizeOffset] = sizeof(tsFormulaWord) * std::size(words);
        for (const int word : words) {
            bytes.push_back(static_cast<uint8_t>(word));
            bytes.push_back(static_cast<uint8_t>(word >> 8));
        }
        sheet_->SetCell(kC3, Read(bytes));
        EXPECT_EQ(sheet_.Value(kC3), value);
    }
}

TEST_F(FormulaStream, SharesTheCodeOfFormulasWithTheSameProgram) {
    // One more word makes the block 16 bytes long and its program three words, while the tokens
    // stay those of "=PI".
    Bytes twice = kStoredPi;  // Takes its value twice, which is once too often.
    twice[kBlockSizeOffset] += 2;
    twice[kBlockOffset + 2] = 3;
    twice.insert(twice.begin() + kBlockOffset + 10, {1, 0});
    const auto odd = Read(twice);
    const auto first = Read(kStoredPi);
    const auto second = Read(kStoredPi);
    EXPECT_TRUE(first->GetCode().IsCopyOf(second->GetCode()));
    EXPECT_FALSE(first->GetCode().IsCopyOf(odd->GetCode()));

    // Reads the odd program once more before the same text is typed. The typed formula must get
    // the proper program, not the one stored with equal tokens.
    Read(twice);
    sheet_.Set(kC3, L"=PI");
    EXPECT_EQ(sheet_.Value(kC3), "3.14159265359");
}

// One formula is no reason to refuse the whole document.
TEST_F(FormulaStream, DamagedCodeIsAnErrorOfItsCell) {
    const std::pair<size_t, uint8_t> damages[] = {
        {kBlockOffset, 4},          // The counts disagree with the size.
        {kBlockOffset + 6, 3},      // A text that runs past the tokens.
        {kBlockOffset + 7, 0x7F},   // An unknown token.
        {kBlockOffset + 8, 1},      // No end token.
        {kBlockOffset + 10, 3},     // An entry past the tokens.
        {kBlockOffset + 12, 0x30},  // A jump in place of the end.
    };
    for (const auto& [offset, byte] : damages) {
        Bytes bytes = kStoredPi;
        bytes[offset] = byte;
        sheet_->SetCell(kC3, Read(bytes));
        EXPECT_EQ(sheet_.Formula(kC3).GetSyntaxError(), tsFormulaError::kUnexpectedToken) << offset;
    }
    Bytes endless = kStoredPi;
    // Sets the top byte of the size, which then claims over two billion bytes. Without a
    // believable size the end of the formula is unknown, so this error cannot be confined to the
    // cell.
    endless[kBlockSizeOffset + 3] = 0x7F;
    EXPECT_EQ(ErrorOfReading(endless), kErrorDamagedData);
}

TEST_F(FormulaStream, WhateverIsAcceptedCanBeShownComputedAndAdjusted) {
    const Bytes sound = Written(kEveryKindOfData);
    sheet_.Set("A1", L"2");
    // The fixed seed repeats the same 3000 damaged copies in each run. One to three bytes are
    // altered in each, by a random pattern or a single bit.
    std::mt19937 random(6);
    int32_t accepted = 0;
    for (int32_t round = 0; round < 3000; ++round) {
        Bytes bytes = sound;
        for (uint32_t flips = 1 + random() % 3; flips > 0; --flips) {
            bytes[random() % bytes.size()] ^=
                static_cast<uint8_t>(random() % 2 ? random() : 1 << random() % 8);
        }
        if (ErrorOfReading(bytes) != kErrorNone) continue;
        ++accepted;
        sheet_->SetCell(kC3, Read(bytes));
        // The stored result would otherwise be shown, and the altered program would never run.
        sheet_.Formula(kC3).ForgetResult();
        sheet_.Value(kC3);
        sheet_.Set("D3", sheet_.Formula(kC3).GetExportText(*sheet_, kC3).ToWide());
        sheet_.Insert({Axis::kRows, 9, 2});
        sheet_.Delete({Axis::kRows, 9, 2});
    }
    // Guards the test itself: if nearly every copy were refused, the steps above would hardly be
    // tried.
    EXPECT_GT(accepted, 300);
}

}  // namespace
