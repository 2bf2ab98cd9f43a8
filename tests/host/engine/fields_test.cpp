/*
 * Works through the engine's access to tables, fields and records on a sample database: lookup by
 * name, menus and choosers, values with conversion, and raw data of blobs and pictures. Values go
 * to the current record and last only after SaveRecord. VRecordStream adds a stream over one
 * field, which collects what is written and stores it on closing. Spies replace or record single
 * host services where a test needs a failure, an odd answer or proof that no call was made.
 */
#include <gtest/gtest.h>

#include "core/framework.h"
#include "core/memory/handle_bytes.h"
#include "devhost/services/pictures.h"
#include "host/engine/engine.h"
#include "host/engine/record_stream.h"
#include "support/sample_database.h"
#include "values/blob.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/strings/text.h"
#include "views/menus/text_menu.h"

namespace {

using Sample = SampleDatabase;
using Bytes = std::vector<uint8_t>;

class HostFields : public testing::Test {
protected:
    // The records hold pictures of their own, so the database must be emptied before the count is
    // compared. The starting count is taken before database_ is built, because members are
    // initialised in the order of their declaration.
    void TearDown() override {
        database_->Clear();
        EXPECT_EQ(pictures_.Count(), picture_count_);
    }

    devhost::Pictures& pictures_ = TestHost().Get<devhost::Pictures>();
    size_t picture_count_ = pictures_.Count();
    HostLeakCheck leaks_;
    SampleDatabase database_;
};

TEST_F(HostFields, AreFoundByNameAndNamedByNumber) {
    // The lookup ignores case: the stored name is "[Suppliers]Opens".
    EXPECT_EQ(gEngine->FindFieldByName(L"[suppliers]opens"), Sample::kOpens);
    EXPECT_EQ(gEngine->FindTableByName(L"Suppliers"), Sample::kSuppliers);
    EXPECT_EQ(gEngine->GetFieldReference(Sample::kOpens), L"[Suppliers]Opens");
    EXPECT_EQ(gEngine->GetFieldType(Sample::kOpens), HostKind::kTime);
    EXPECT_TRUE(gEngine->IsFieldIndexed(Sample::kName));
    EXPECT_FALSE(gEngine->IsFieldIndexed(Sample::kPrice));

    // Table 2 exists but has no field 9. Each query answers with its own empty value instead of
    // failing.
    constexpr HostField kMissing = {2, 9};
    EXPECT_EQ(gEngine->FindFieldByName(L"[Suppliers]Closes"), HostField());
    EXPECT_EQ(gEngine->GetFieldReference(kMissing), L"");
    EXPECT_EQ(gEngine->GetFieldName(kMissing), L"");
    EXPECT_EQ(gEngine->GetFieldType(kMissing), std::nullopt);
    EXPECT_FALSE(gEngine->IsFieldVisible(kMissing));

    const ServiceSpy find(Service::kFindField);
    (void)gEngine->FindFieldByName(std::wstring(100, L'x'), HostVariant::kAlternate);
    // A name of 100 characters is cut to the 80 that are sent.
    EXPECT_EQ(find.Calls().at(0).name.View().size(), 80u);
    EXPECT_EQ(int64_t{find.Calls().at(0).param4}, 911);
}

TEST_F(HostFields, OnlyConversionsFromDisplayedNumbersFailWithTheFirstQuestion) {
    // The host answers yes and reports an error at once. Mapping to displayed numbers goes by the
    // answer and turns field 2 into 12, while mapping from them stops at the error.
    const ServiceSpy numbering(Service::kHasDisplayedNumbers, [](ServiceRecord& record) {
        record.param1 = 1;
        record.error = 1;
    });
    const ServiceSpy to(Service::kFieldToDisplayed, [](ServiceRecord& record) { record.field += 10; });
    HostField field = Sample::kPrice;
    EXPECT_TRUE(gEngine->MapFieldToDisplayed(field));
    EXPECT_EQ(field, (HostField{1, 12}));
    EXPECT_FALSE(gEngine->MapFieldFromDisplayed(field));
}

TEST_F(HostFields, TheMenuLeavesOutExcludedTypesAndTablesWithNothingElse) {
    database_->AddTable(L"Pictures", {{L"Image", HostKind::kPictureField}});
    database_->AddTable(L"Notes", {{.name = L"Secret", .attributes = kFieldInvisible}, {L"Body"}});
    // Products is table 1, Suppliers 2, Pictures 3 and Notes 4. Suppliers is not listable and
    // Pictures has nothing but an excluded field, so two submenus remain.
    database_->FindTable(Sample::kSuppliers)->settings.listable = false;
    constexpr HostKind kExcluded[] = {HostKind::kPictureField, HostKind::kBlob};

    const auto menu = gEngine->NewFieldMenu(nullptr, L"Fields", 0, kExcluded);
    ASSERT_EQ(menu->CountItems(), 2);
    EXPECT_EQ(menu->GetItem(1)->GetText(), L"Products");
    EXPECT_EQ(menu->GetItem(1)->PeekSubMenu()->CountItems(), 6);
    const VMenu& notes = *menu->GetItem(2)->PeekSubMenu();
    ASSERT_EQ(notes.CountItems(), 1);
    // The parameter packs the table into the high word and the field into the low word. Body is
    // still field 2, since the hidden field before it keeps its number.
    EXPECT_EQ(notes.GetItem(1)->GetParameter(), 4 * 65536 + 2);

    database_->Clear();
    // With no tables left there is no menu at all, so callers must expect null.
    EXPECT_EQ(gEngine->NewFieldMenu(nullptr, L"Fields", 0), nullptr);
}

TEST_F(HostFields, TheChooserIsConfinedOnlyToATableThatExists) {
    database_->user.choose_field = [](POINT, int16_t) { return Sample::kStock; };
    const ServiceSpy confined(Service::kChooseFieldOfTable);
    // The sample has tables 1 and 2, so 0 and 3 fall back to the unconfined chooser and the spy
    // sees one call.
    for (int16_t table : {0, 1, 3}) EXPECT_EQ(gEngine->ChooseFieldAt({5, 6}, table), Sample::kStock);
    EXPECT_EQ(confined.Calls().size(), 1u);
}

TEST_F(HostFields, AValueIsConvertedToTheFieldsType) {
    // The value member is a reference to a temporary. Brace initialisation of this aggregate keeps
    // those temporaries alive as long as the array; a constructor taking the reference would not.
    const struct {
        HostField field;
        const VValue& value;
        ValueKind kind;
        const wchar_t* text;
    } cases[] = {
        {Sample::kName, VLong(12), ValueKind::kString, L"12"},
        {Sample::kName, VText(L""), ValueKind::kString, L""},
        {Sample::kSupplierName, VText(L"\u03A9"), ValueKind::kString, L"\u03A9"},
        {Sample::kPrice, VText(L"2.5"), ValueKind::kReal, L"2.5"},
        {Sample::kStock, VReal(70000), ValueKind::kLong, L"70000"},
        {Sample::kSupplier, VReal(-2), ValueKind::kWord, L"-2"},
        {Sample::kAdded, VDate({31, 12, 2026}), ValueKind::kDate, L"12/31/2026"},
        {Sample::kOpens, VHour(3725), ValueKind::kHour, L"01:02:05"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.text);
        ASSERT_TRUE(gEngine->SetFieldValue(each.value, each.field));
        const auto read = gEngine->GetFieldValue(each.field);
        EXPECT_EQ(read->GetKind(), each.kind);
        EXPECT_EQ(TextOf(*read).View(), each.text);
    }

    // An empty value, a number for a blob field and a field that does not exist are refused before
    // the host is called.
    const WideServiceSpy set(Service::kSetFieldValue);
    EXPECT_FALSE(gEngine->SetFieldValue(VEmpty(), Sample::kName));
    EXPECT_FALSE(gEngine->SetFieldValue(VLong(1), Sample::kSheet));
    EXPECT_FALSE(gEngine->SetFieldValue(VLong(1), {1, 99}));
    EXPECT_TRUE(set.Calls().empty());
}

TEST_F(HostFields, AnEditLastsOnlyWhenTheRecordIsSaved) {
    // The edit of record 2 is dropped when the loop moves on, so its stock stays 3. Record 3 is
    // saved and counts as 99 in the sum.
    for (int32_t position : {2, 3}) {
        SCOPED_TRACE(position);
        ASSERT_EQ(gEngine->GotoSelectedRecord(Sample::kProducts, position), 0);
        EXPECT_EQ(*gEngine->GetSelectedRecordNumber(Sample::kProducts), position);
        ASSERT_TRUE(gEngine->SetFieldValue(VLong(99), Sample::kStock));
        if (position == 3) std::ignore = gEngine->SaveRecord(Sample::kProducts);
    }
    EXPECT_EQ(*gEngine->ComputeFieldValue(Sample::kStock, FieldAggregate::kSum), 12 + 3 + 99 + 140);
    // Going past the last record fails and also leaves no record selected, which shows as number
    // 0.
    EXPECT_NE(gEngine->GotoSelectedRecord(Sample::kProducts, 6), 0);
    EXPECT_EQ(*gEngine->GetSelectedRecordNumber(Sample::kProducts), 0);
}

TEST_F(HostFields, ABlobOfAnySizeArrivesWhole) {
    // The sizes cross the limits of a 16-bit count: 40000 is negative as a signed one, and 65536
    // has low bits of zero.
    for (size_t size : {1, 40000, 65536, 70000}) {
        SCOPED_TRACE(size);
        ASSERT_TRUE(gEngine->SetFieldValue(VBlob(Bytes(size, 7)), Sample::kSheet));
        EXPECT_EQ(static_cast<VBlob&>(*gEngine->GetFieldValue(Sample::kSheet)).GetSize(), size);
        EXPECT_EQ(gEngine->GetFieldData(Sample::kSheet), Bytes(size, 7));
    }
}

TEST_F(HostFields, ABlobArrivesWholeWithTheLowBitsOfItsSize) {
    for (size_t size : {65536, 70000}) {
        SCOPED_TRACE(size);
        const mac::OwnedHandle stored = NewLayerHandle(Bytes(size, 7));
        const WideServiceSpy get(Service::kGetFieldValue, [&](WideServiceRecord& record) {
            record.main.param1 = static_cast<int64_t>(HostKind::kBlob);
            record.main.data_handle = stored.get();
            // Here the host reports 65536 as 0 and 70000 as 4464, so the true size has to come
            // from the handle. That handle stays owned by the local variable and serves both
            // reads, which therefore may not dispose of it.
            record.main.data_size = static_cast<int16_t>(size);
        });
        EXPECT_EQ(static_cast<VBlob&>(*gEngine->GetFieldValue(Sample::kSheet)).GetSize(), size);
        EXPECT_EQ(gEngine->GetFieldData(Sample::kSheet), Bytes(size, 7));
    }
}

// Once the blob's handle has been passed on, the engine must not dispose of it, even when the host
// reports an error. The live count shows one handle more, and the test frees it through the
// recorded call.
TEST_F(HostFields, ABlobStaysTheHostsWhenTheHostFails) {
    const uint32_t handles = mac::CountLiveHandles();
    const WideServiceSpy set(Service::kSetFieldValue,
                             [](WideServiceRecord& record) { record.main.error = -1; });
    EXPECT_FALSE(gEngine->SetFieldValue(VBlob(Bytes(9, 7)), Sample::kSheet));
    ASSERT_EQ(mac::CountLiveHandles(), handles + 1);
    mac::DisposeHandle(set.Calls().at(0).main.data_handle);
}

TEST_F(HostFields, AStreamReadsBackWhatItStoredInABlobOrAPicture) {
    constexpr int32_t kCount = 100'000;
    for (HostField field : {Sample::kSheet, Sample::kPhoto}) {
        SCOPED_TRACE(field.field);
        VRecordStream writer(field);
        ASSERT_EQ(writer.OpenWriting(), kNoError);
        // SetSize asks for 500,000 bytes, but 400,000 are written, and the reader finds the
        // smaller number. The stored length follows the writing, not the size set in advance.
        EXPECT_EQ(writer.SetSize(kCount * 5), kNoError);
        for (int32_t i = 0; i < kCount; ++i) writer.PutLong(i);
        // Closing in the wrong mode gives an error but leaves the writer open, so the proper close
        // still succeeds.
        EXPECT_EQ(writer.CloseReading(), kErrorStreamNotReading);
        ASSERT_EQ(writer.CloseWriting(), kNoError);

        VRecordStream reader(field);
        ASSERT_EQ(reader.OpenReading(), kNoError);
        EXPECT_EQ(reader.GetSize(), kCount * 4u);
        reader.SetPosition(reader.GetSize() - 4);
        EXPECT_EQ(reader.GetLong(), kCount - 1);
        // This read lies past the end. Its error is kept and comes out on closing; afterwards the
        // same stream object cannot be opened again.
        reader.GetLong();
        EXPECT_EQ(reader.CloseReading(), kErrorEndOfStream);
        EXPECT_EQ(reader.OpenReading(), kErrorStreamAlreadyOpen);
    }
}

TEST_F(HostFields, AStreamReportsAFieldThatItCannotUse) {
    EXPECT_EQ(VRecordStream(Sample::kName).OpenReading(), kErrorFieldUnreadable);
    EXPECT_EQ(VRecordStream(Sample::kSheet).OpenReading(), kErrorFieldUnreadable);

    // With no current record there is nowhere to store the data. Opening and writing results are
    // not checked, as the failure is reported by CloseWriting.
    database_.Products().Goto(0);
    for (HostField field : {Sample::kName, Sample::kSheet, Sample::kPhoto}) {
        VRecordStream writer(field);
        writer.OpenWriting();
        writer.PutLong(1);
        EXPECT_EQ(writer.CloseWriting(), kErrorFieldNotStored);
    }
}

TEST_F(HostFields, AStreamThatFailedLeavesTheFieldAlone) {
    ASSERT_TRUE(gEngine->SetFieldData(Bytes{1, 2}, Sample::kSheet));
    VRecordStream writer(Sample::kSheet);
    writer.OpenWriting();
    // Four bytes from this position would pass the 32-bit limit. The failed write is remembered,
    // so CloseWriting returns the same error and does not replace the stored bytes 1 and 2.
    writer.SetPosition(UINT32_MAX - 1);
    EXPECT_EQ(writer.PutLong(1), kErrorStreamCannotGrow);
    EXPECT_EQ(writer.CloseWriting(), kErrorStreamCannotGrow);
    EXPECT_EQ(gEngine->GetFieldData(Sample::kSheet), (Bytes{1, 2}));
}

}  // namespace
