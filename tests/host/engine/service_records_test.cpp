// The records of the services that run most, as bytes.

#include <array>

#include "abi/database.h"
#include "core/framework.h"
#include "host/engine/engine.h"
#include "host/engine/engine_report.h"
#include "host/engine/selection_request.h"
#include "support/literal_record.h"
#include "support/test_host.h"
#include "values/numbers.h"
#include "values/strings/text.h"

namespace {

constexpr HostField kField = {.table = 2, .field = 3};

// Reads up to the first null character, so the text at this byte offset must be terminated.
std::wstring TextAt(const void* record, size_t offset) {
    return static_cast<const wchar_t*>(
        static_cast<const void*>(static_cast<const uint8_t*>(record) + offset));
}

// Table and field stand as 16-bit numbers at the start of the record, and the answers are read
// from fixed offsets near its end. Each spy plays the host by writing such an answer.
TEST(ServiceRecords, TableServicesNameTheirFieldInFront) {
    const auto number_at = [](const ServiceRecord& record, size_t offset) {
        return FieldAt<int16_t>(&record, offset);
    };
    const ServiceSpy describe(Service::kDescribeField,
                              [](ServiceRecord& record) { PutAt<int64_t>(&record, 0x114, 30); });
    EXPECT_EQ(gEngine->GetFieldType(kField), HostKind::kBlob);
    EXPECT_EQ(number_at(describe.Calls()[0], 0x000), 2);
    EXPECT_EQ(number_at(describe.Calls()[0], 0x002), 3);

    const ServiceSpy count(Service::kCountRecordsInSelection,
                           [](ServiceRecord& record) { PutAt<int64_t>(&record, 0x114, 70000); });
    // 70000 does not fit in 16 bits, so a narrower read of the answer would show.
    EXPECT_EQ(*gEngine->CountRecordsInSelection(2), 70000);
    EXPECT_EQ(number_at(count.Calls()[0], 0x000), 2);

    const ServiceSpy selected(Service::kGetSelectedRecordNumber,
                              [](ServiceRecord& record) { PutAt<int64_t>(&record, 0x114, 4); });
    // The host counts selected records from 0 and the engine from 1: an answer of 4 is read as 5,
    // and going to 5 below sends 4.
    EXPECT_EQ(*gEngine->GetSelectedRecordNumber(2), 5);
    const ServiceSpy go(Service::kGotoSelectedRecord,
                        [](ServiceRecord& record) { PutAt<int16_t>(&record, 0x112, 9); });
    // The host's error word comes back unchanged as the result.
    EXPECT_EQ(gEngine->GotoSelectedRecord(2, 5), 9);
    EXPECT_EQ(number_at(go.Calls()[0], 0x000), 2);
    EXPECT_EQ(FieldAt<int32_t>(&go.Calls()[0], 0x004), 4);
}

TEST(ServiceRecords, TextsTravelAsTheHostsOwn) {
    const HostLeakCheck leaks;
    // Made beforehand so that the spy can hand out a real host text. The engine's result takes
    // over its characters and words, so disposing of that result releases this one too.
    const HostText own = devhost::NewText(L"Total");
    std::wstring given;
    const WideServiceSpy make(Service::kNewHostText, [&](WideServiceRecord& record) {
        // Copied during the call, as the pointer in the record refers to the caller's characters.
        given = FieldAt<const wchar_t*>(&record, 0x552);
        // The answer is a length, a pointer to the characters and the host's two words, in
        // consecutive places from 0x400 on.
        PutAt<int32_t>(&record, 0x400, 5);
        PutAt<const wchar_t*>(&record, 0x404, own.chars);
        PutAt<uint32_t>(&record, 0x40C, own.host_words[0]);
        PutAt<uint32_t>(&record, 0x410, own.host_words[1]);
    });
    const HostText text = *gEngine->NewHostText(L"a\u20AC");
    EXPECT_EQ(given, L"a\u20AC");
    VText read;
    VEngine::HostTextToString(text, read);
    EXPECT_EQ(read, L"Total");
    gEngine->DisposeHostText(text);
}

TEST(ServiceRecords, VariablesTravelAsValues) {
    const WideServiceSpy get(Service::kGetProcessVariable, [](WideServiceRecord& record) {
        // The record holds a pointer to the value, not the value itself. Its first byte tells the
        // kind and the data starts at offset 2: here 9 with a 32-bit number, and 1 with a double
        // in the handler below.
        auto* value = FieldAt<uint8_t*>(&record, 0x552);
        value[0] = 9;
        PutAt<int32_t>(value, 2, -70000);
    });
    EXPECT_EQ(gEngine->GetVariableValue(L"Total")->GetLong(), -70000);
    EXPECT_EQ(TextAt(&get.Calls()[0], 0x000), L"Total");

    const WideServiceSpy set(Service::kSetInterprocessVariable, [](WideServiceRecord& record) {
        const auto* value = FieldAt<const uint8_t*>(&record, 0x552);
        EXPECT_EQ(value[0], 1);
        EXPECT_EQ(FieldAt<double>(value, 2), 2.5);
    });
    EXPECT_TRUE(gEngine->SetVariable(VReal(2.5), L"<>Total"));
    // The prefix has chosen the interprocess service and is not part of the name that is sent.
    EXPECT_EQ(TextAt(&set.Calls()[0], 0x000), L"Total");
    EXPECT_EQ(FieldAt<uint8_t>(&set.Calls()[0], 0x5EE), 1);
}

TEST(ServiceRecords, FieldValuesTravelByTheirType) {
    const ServiceSpy describe(Service::kDescribeField,
                              [](ServiceRecord& record) { PutAt<int64_t>(&record, 0x114, 1); });
    const WideServiceSpy get(Service::kGetFieldValue, [](WideServiceRecord& record) {
        // The 11 in this record makes the value a time, whatever the describing service answers,
        // and 3600 is then taken from the place for times.
        PutAt<int64_t>(&record, 0x55C, 11);
        PutAt<int32_t>(&record, 0x58C, 3600);
    });
    const WideServiceSpy set(Service::kSetFieldValue, [](WideServiceRecord&) {});
    const std::unique_ptr<VValue> time = gEngine->GetFieldValue(kField);
    EXPECT_EQ(time->GetKind(), ValueKind::kHour);
    EXPECT_EQ(time->GetHour(), 3600);
    EXPECT_TRUE(gEngine->SetFieldValue(VReal(2.5), kField));
    EXPECT_EQ(FieldAt<double>(&set.Calls()[0], 0x57C), 2.5);
    // Reading and writing name the field at the same two offsets, table first.
    for (const WideServiceRecord& record : {get.Calls()[0], set.Calls()[0]}) {
        EXPECT_EQ(FieldAt<int16_t>(&record, 0x448), 2);
        EXPECT_EQ(FieldAt<int16_t>(&record, 0x44A), 3);
    }
}

TEST(ServiceRecords, ASelectionComesAsOneBlock) {
    const HostLeakCheck leaks;
    const WideServiceSpy host(Service::kSelectionToArrays, [](WideServiceRecord& record) {
        // The request begins with the first record, 4, and the number of records, 2. Then come the
        // main table 5, the count of fields 1, and the pair of table 2 and field 3.
        const auto* request = FieldAt<const uint8_t*>(&record, 0x552);
        EXPECT_EQ(FieldAt<int32_t>(request, 0), 4);
        EXPECT_EQ(FieldAt<int32_t>(request, 4), 2);
        const std::array<int16_t, 4> fields = {5, 1, 2, 3};
        EXPECT_EQ((FieldAt<std::array<int16_t, 4>>(request, 8)), fields);

        // Element 0 is part of the block but not of the count, so three numbers make an array of
        // two and element 2 is 12.
        const std::array<int32_t, 3> numbers = {0, 11, 12};
        LiteralRecord answer =
            LiteralRecord(16).Put<int16_t>(0, 1).Put<uint16_t>(2, 16).Put<int32_t>(4, 2).Put(
                8, mac::NewHandleFromData(numbers.data(), sizeof numbers));
        // The answer goes where the request pointer was. The engine must release both this handle
        // and the one inside it, or the leak check fails.
        PutAt(&record, 0x552, mac::NewHandleFromData(answer.Data(), 16));
    });
    VSelectionToArrayRequest request(5);
    request.AddField(kField);
    const std::optional<VHostArraySet> arrays = request.Execute(4, 2);
    ASSERT_TRUE(arrays);
    ASSERT_EQ(VEngine::GetArraySize(*arrays->GetArray(1)), 2);
    EXPECT_EQ(VEngine::GetArrayElementLong(*arrays->GetArray(1), 2), 12);
}

TEST(ServiceRecords, AReportAnswersItsText) {
    const HostLeakCheck leaks;
    const ServiceSpy add(Service::kNewReport,
                         [](ServiceRecord& record) { PutAt<int64_t>(&record, 0x10A, 77); });
    const ServiceSpy field(Service::kAddReportField, [](ServiceRecord&) {});
    const ServiceSpy data(Service::kGetReportData, [](ServiceRecord& record) {
        // Four bytes without a terminator, so the length comes from the handle. The last byte is
        // Mac Roman and must be converted.
        PutAt(&record, 0x114, mac::NewHandleFromData("ID;\x8E", 4));
    });
    const ServiceSpy dispose(Service::kDisposeReport, [](ServiceRecord&) {});
    VText text;
    {
        VEngineReport report(2);
        EXPECT_TRUE(report.AddField(kField, true, false));
        EXPECT_TRUE(report.GetReportData(text));
    }
    EXPECT_EQ(text, L"ID;\u00E9");
    EXPECT_EQ(FieldAt<int16_t>(&add.Calls()[0], 0x000), 2);
    EXPECT_EQ(FieldAt<int16_t>(&field.Calls()[0], 0x002), 3);
    EXPECT_EQ(FieldAt<uint8_t>(&field.Calls()[0], 0x008), 1);
    for (const ServiceSpy* call : {&field, &data, &dispose})
        EXPECT_EQ(FieldAt<int64_t>(&call->Calls()[0], 0x10A), 77);
}

}  // namespace
