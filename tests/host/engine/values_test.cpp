/*
 * Sends plug-in values into host records and reads them back, checking kinds, contents and who
 * owns the handles. Most tests go through Converted, which lets the engine fill a record of a
 * chosen kind, and then through NewValueFromHostValue for the way back. The limits of the formats
 * are checked on the way, such as cut texts, element 0 of arrays and sizes that disagree with a
 * handle. The last test is about the text code that the engine answers after it has set a text.
 * Changes to the simulated host last as long as the local object that makes them, so its scope
 * matters.
 */
#include <gtest/gtest.h>

#include "abi/host_array.h"
#include "core/framework.h"
#include "devhost/services/pictures.h"
#include "devhost/value.h"
#include "host/engine/engine.h"
#include "support/test_host.h"
#include "values/arrays/image_array.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"
#include "values/blob.h"
#include "values/date.h"
#include "values/hour.h"

namespace {

using devhost::Value;
using Texts = std::vector<std::wstring>;

// Items does not yield element 0 of a host array, so the result lines up with the texts that were
// put in.
Texts TextsOf(const Value& array) {
    Texts texts;
    for (const Value& item : array.Items()) texts.push_back(item.AsText());
    return texts;
}

// The kind is set before the engine sees the record and acts as the wish for a conversion. With
// the default kUndefined the value picks the kind itself, so a VWord becomes kInteger.
Value Converted(const VValue& value, HostKind kind = HostKind::kUndefined) {
    Value converted = Value::Adopt(HostValue(kind));
    gEngine->ValueToHostValue(value, converted.Record());
    return converted;
}

// As a member of the fixture, the check is made before the body of a test and goes after it, when
// the locals of the body have already released their handles.
class HostValues : public testing::Test {
    HostLeakCheck leaks_;
};

TEST_F(HostValues, SingleValuesKeepKindAndDatumThroughTheHost) {
    const VBoolean flag(true);
    const VWord word(-7);
    const VLong number(-70000);
    const VReal real(2.5);
    const VHour time(3661);
    const VDate date({31, 12, 2026});
    const VText text(L"Gr\u00FC\u00DFe \u4E16");
    // Pointers to the base class let one loop serve all classes without slicing the values.
    const std::pair<const VValue*, HostKind> cases[] = {
        {&flag, HostKind::kBoolean},     {&word, HostKind::kInteger}, {&number, HostKind::kLong},
        {&real, HostKind::kReal},        {&time, HostKind::kTime},    {&date, HostKind::kDate},
        {&text, HostKind::kUnicodeText},
    };
    for (const auto& [value, kind] : cases) {
        SCOPED_TRACE(static_cast<int>(kind));
        Value host_value = Converted(*value);
        EXPECT_EQ(host_value.Kind(), kind);
        const auto back = gEngine->NewValueFromHostValue(host_value.Record());
        ASSERT_TRUE(back);
        EXPECT_EQ(back->GetKind(), value->GetKind());
        EXPECT_EQ(back->CompareTo(*value, CaseMode::kSensitive), 0);
    }
}

TEST_F(HostValues, ARecordKeepsItsKindAndTheValueIsConverted) {
    EXPECT_EQ(Converted(VText(L"12.5"), HostKind::kReal).AsReal(), 12.5);
    // The fraction is dropped towards zero: -2.9 becomes -2, not -3.
    EXPECT_EQ(Converted(VReal(-2.9), HostKind::kLong).AsLong(), -2);
    EXPECT_EQ(Converted(VLong(42), HostKind::kText).AsText(), L"42");
    // A kString record holds at most 255 characters, so the last 45 of the 300 are lost without an
    // error.
    EXPECT_EQ(Converted(VText(std::wstring(300, L'\u00E9')), HostKind::kString).AsText(),
              std::wstring(255, L'\u00E9'));
    // A kText record is cut as well, here from 40000 characters to 31999.
    EXPECT_EQ(Converted(VText(std::wstring(40000, L'x')), HostKind::kText).AsText().size(), 31999u);
}

TEST_F(HostValues, TypedParametersLeaveAnUndefinedRecordAlone) {
    // Must live until the conversion is done. Without typed parameters the same text would turn
    // the undefined record into kUnicodeText.
    const RestartedPlugIn typed({.has_typed_parameters = true});
    EXPECT_EQ(Converted(VText(L"x")).Kind(), HostKind::kUndefined);
}

TEST_F(HostValues, NumberArraysStartWithAZeroElement) {
    VArrayReal reals;
    reals.SetReals(std::array{1.5, -2.9, 70000.0});
    reals.SetCurrentElement(2);

    Value same = Converted(reals);
    // Three reals and element 0 make four elements of 8 bytes, which is 32.
    ASSERT_EQ(mac::GetHandleSize(same.Record().array.elements), 32u);
    EXPECT_EQ(same.Element(0).AsReal(), 0);
    EXPECT_EQ(same.Element(3).AsReal(), 70000);
    // Each element is converted like a single value, so the second one, -2.9, arrives as -2.
    EXPECT_EQ(Converted(reals, HostKind::kLongArray).Element(2).AsLong(), -2);

    const auto back = gEngine->NewValueFromHostValue(same.Record());
    const auto& array = dynamic_cast<const VArrayReal&>(*back);
    EXPECT_TRUE(std::ranges::equal(array.Elements(), reals.Elements()));
    // The current element travels in the record too and must not fall back to a default.
    EXPECT_EQ(array.GetCurrentElement(), 2);
}

TEST_F(HostValues, BooleanArraysAreBitsFromTheLeastSignificant) {
    VArrayBoolean flags(9);
    for (int32_t index : {1, 7, 9}) flags.FromBoolean(true, index);
    Value bits = Converted(flags);
    ASSERT_EQ(mac::GetHandleSize(bits.Record().array.elements), 2u);
    // Flag n is bit n, and bit 0 belongs to element 0. Flags 1, 7 and 9 give 2 + 128 + 512 = 642.
    // Ten bits are needed for nine flags, hence one word of two bytes.
    EXPECT_EQ(LoadHostElement<uint16_t>(bits.Record().array, 0), 0b10'1000'0010);
    const auto back = gEngine->NewValueFromHostValue(bits.Record());
    EXPECT_TRUE(std::ranges::equal(dynamic_cast<VArrayBoolean&>(*back).Elements(), flags.Elements()));
}

TEST_F(HostValues, TextArraysOfEveryKindAreReplacedAndReadBack) {
    for (HostKind kind : {HostKind::kTextArray, HostKind::kStringArray, HostKind::kUnicodeTextArray}) {
        SCOPED_TRACE(static_cast<int>(kind));
        for (HostOwnership ownership : {HostOwnership::kBorrow, HostOwnership::kTake}) {
            // Starts with more texts than the array will get, so that an old fourth element left
            // behind would show up in TextsOf.
            Value array = Converted(VArrayString{L"one", L"two", L"three", L"four"}, kind);
            gEngine->ValueToHostValue(VArrayString{L"\u00E4", L"", L"c"}, array.Record());
            EXPECT_EQ(TextsOf(array), (Texts{L"\u00E4", L"", L"c"}));

            const auto back = gEngine->NewValueFromHostValue(array.Record(), ownership);
            EXPECT_EQ(dynamic_cast<VArrayString&>(*back).GetText(1), L"\u00E4");
            // Taking moves the texts out of the host's array, so its element 3 reads as empty
            // afterwards. An array of kStringArray keeps its texts even then.
            const bool is_emptied = ownership == HostOwnership::kTake && kind != HostKind::kStringArray;
            EXPECT_EQ(array.Element(3).AsText(), is_emptied ? L"" : L"c");
        }
    }
    // Even a text of one character takes up this much in a kStringArray.
    EXPECT_EQ(
        mac::GetHandleSize(Converted(VArrayString{L"a"}, HostKind::kStringArray).Record().array.elements),
        514u);
}

TEST_F(HostValues, PicturesAreDuplicatedUnlessTaken) {
    auto& pictures = TestHost().Get<devhost::Pictures>();
    const auto before = pictures.Count();
    {
        // The second element is an undefined value, which must come back as a null image and not
        // as a picture.
        Value array = Value::Array(HostKind::kPictureArray, {Value::Picture(gEngine->NewPicture()), Value()});
        const auto copies = gEngine->NewValueFromHostValue(array.Record());
        // The picture in the array and its copy make two.
        EXPECT_EQ(pictures.Count(), before + 2);
        const auto taken = gEngine->NewValueFromHostValue(array.Record(), HostOwnership::kTake);
        // Taking hands over the array's own picture, so the count stays at two. A copy would make
        // it three.
        EXPECT_EQ(pictures.Count(), before + 2);
        EXPECT_NE(dynamic_cast<VArrayImage&>(*taken).GetImagePtr(1), nullptr);
        EXPECT_EQ(dynamic_cast<VArrayImage&>(*taken).GetImagePtr(2), nullptr);
    }
    // The block has ended, so the array and both values have let go of their pictures, and none
    // was released twice.
    EXPECT_EQ(pictures.Count(), before);
}

TEST_F(HostValues, BlobsNeverReachBeyondTheirHandle) {
    const std::vector<uint8_t> bytes = {1, 2, 3};
    Value blob = Value::Blob(bytes);
    // The record now claims 1000 bytes while its handle holds 3. The handle sets the limit.
    blob.Record().blob.size = 1000;
    EXPECT_EQ(dynamic_cast<VBlob&>(*gEngine->NewValueFromHostValue(blob.Record())).GetSize(), 3u);

    WideServiceRecord answer;
    answer.main.param1 = static_cast<int64_t>(HostKind::kBlob);
    // The blob stays the owner of this handle. It is used for three answers and again below, so
    // reading an answer must not dispose of it.
    answer.main.data_handle = blob.Record().blob.handle;
    // The smaller of the stated size and the handle's size counts: 2 gives 2 bytes, 9 gives only
    // 3.
    for (const auto& [size, expected] : {std::pair{kWholeHandle, 3u}, {2, 2u}, {9, 3u}}) {
        answer.main.data_size = size;
        EXPECT_EQ(dynamic_cast<VBlob&>(*gEngine->NewValueFromFieldAnswer(answer)).GetSize(), expected);
    }

    // A size of 0 gives no value at all, not an empty blob, although the handle still holds bytes.
    blob.Record().blob.size = 0;
    EXPECT_EQ(gEngine->NewValueFromHostValue(blob.Record()), nullptr);
}

TEST_F(HostValues, OnlyNewerHostsPassOnTheirTextCode) {
    Value result = Value::Text(L"old");
    // The engine gets the address of the text inside the record, so what it sets can be read
    // through the value.
    void* const parameters[] = {&result.Record().text};
    // Neighbouring versions on both sides of the border: the text arrives with either, but the
    // code only from 4384 on.
    for (const auto& [version, code] : {std::pair{4383, kTextCodeUnknown}, {4384, kTextCodeUnicode1}}) {
        SCOPED_TRACE(version);
        const RestartedPlugIn host({.version = static_cast<uint16_t>(version)});
        EXPECT_EQ(*gEngine->SetTextResult(std::to_wstring(version), parameters), code);
        EXPECT_EQ(result.AsText(), std::to_wstring(version));
    }
    // The spy puts a code of its own into the answer. SetTextParameter passes it on, while
    // SetTextResult still answers kTextCodeUnknown.
    const WideServiceSpy other_code(Service::kSetHostText,
                                    [](auto& record) { record.main.param1 = FourCC("TEXT"); });
    EXPECT_EQ(*gEngine->SetTextParameter(L"", parameters, 0), FourCC("TEXT"));
    EXPECT_EQ(*gEngine->SetTextResult(L"", parameters), kTextCodeUnknown);
}

}  // namespace
