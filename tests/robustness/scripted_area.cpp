/*
 * Drives one sheet area through the test host's script language, so that tests furnish, change and
 * question a sheet as a host's program would. The constructors set the variables that the scripts
 * go by, with $s for the area itself. Run demands that a script ends without an error, whereas Try
 * returns the first error and collects the alerts. Variables and alerts belong to the host and are
 * cleared by the destructor, so two areas should not overlap in time.
 */
#include "robustness/scripted_area.h"

#include "devhost/script/script.h"
#include "devhost/services/alerts.h"
#include "devhost/services/pictures.h"
#include "devhost/services/variables.h"
#include "documents/native/native_document.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/pict_data.h"
#include "support/script_names.h"
#include "support/test_host.h"

namespace {

/// With room for a split below the bars.
constexpr SIZE kSize = {480, 400};

// The order counts: the name Rate comes before the formula that uses it, and id is used over and
// over, so each Add stands right before the line that takes its result. The formula "=1+" is left
// incomplete to have a faulty one in the sheet.
constexpr std::string_view kFurniture = R"script(
    SetCellReal $s 1 1 2.5
    SetCellText $s 2 1 "text"
    SetCellDateTime $s 3 1 2026-12-31 3600
    SetCellName $s 1 1 "Rate" 0
    SetCellFormula $s 1 2 "=SUM(A1:B1)*Rate"
    SetCellFormula $s 2 2 "=IF($A$2>1;\"a\";!1/2/2026!)"
    SetCellFormula $s 3 2 "=1+"
    SetCellBoolean $s 1 3 1
    SetCellVariable $s 2 3 "bound"
    SetCellPicture $s 3 3 $picture
    id = AddStyleSheet $s "Named"
    SetCellAttribute $s 1 2 4 $id
    id = AddFormat $s "0.0"
    SetCellAttribute $s 1 1 7 $id
    SetRangeAttribute $s 2 1 3 90 33 1
    SetBorderLines $s 63 1 0
    ApplyBorders $s 1 1 2 2
    SetColumnTitle $s 2 "B"
    SetRowsHeight $s 2 2 30
    SelectRange $s 1 1 3 3 0
)script";

struct Transcript : devhost::ScriptListener {
    // The script runs to its end in the constructor, so a Transcript is complete once it exists.
    explicit Transcript(std::string_view script) { devhost::RunScript(TestHost(), script, *this); }

    void Print(std::string_view line) override { (printed += printed.empty() ? "" : "|") += line; }
    void LanguageError(int, int code, std::string_view) override { error = error ? error : code; }
    void Alert(int, std::string_view text) override { alerts += text; }
    void Mistake(int line, std::string_view text) override {
        ADD_FAILURE() << "line " << line << ": " << text;
    }

    std::string printed;
    int error = 0;
    std::string alerts;
};

}  // namespace

// The reference comes from the window, which therefore has to be made first.
ScriptedArea::ScriptedArea(devhost::AreaSetup setup)
    : window_(std::make_unique<SheetWindow>(std::move(setup), kSize)), reference_(window_->Reference()) {
    SetVariables();
}

ScriptedArea::ScriptedArea(OffScreen) : reference_(tsPlugIn::MakeOffScreen().GetAreaReference()) {
    SetVariables();
}

void ScriptedArea::SetVariables() const {
    static const Bytes pict = MakeSmallPict();
    NameNumbers(TestHost().Get<devhost::Variables>());
    Variable(L"s") = devhost::Value::Long(static_cast<int32_t>(reference_));
    Variable(L"picture") = devhost::Value::Picture(TestHost().Get<devhost::Pictures>().New(pict));
    Variable(L"bound") = devhost::Value::Real(7);
}

ScriptedArea::~ScriptedArea() {
    Close();
    window_.reset();
    TestHost().Get<devhost::Variables>().Clear();
    TestHost().Get<devhost::Alerts>().TakeShown();
}

void ScriptedArea::Close() {
    if (!IsOpen()) return;
    // An off-screen area has no window_, so the plug-in is disposed of directly.
    if (!window_) return tsPlugIn::Find(reference_)->Dispose();
    Sheet().SetModified(false);  // Or closing would ask where to save.
    window_->Area().Close(true);
}

int ScriptedArea::Try(std::string_view script) {
    const Transcript transcript(script);
    alerts_ += transcript.alerts;
    return transcript.error;
}

std::string ScriptedArea::Run(std::string_view script) {
    const Transcript transcript(script);
    EXPECT_EQ(transcript.error, 0) << script;
    return transcript.printed;
}

devhost::Value& ScriptedArea::Variable(std::wstring_view name) {
    return TestHost().Get<devhost::Variables>().At(name);
}

void ScriptedArea::Furnish() {
    Run(kFurniture);
}

void ScriptedArea::Draw() {
    if (!window_ || !IsOpen()) return;
    const HDC dc = ::CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = ::CreateBitmap(kSize.cx, kSize.cy, 1, 32, nullptr);
    ::SelectObject(dc, bitmap);
    const mac::Port port = mac::NewDevicePort(dc);
    window_->Send(AreaEvent::kIdle);
    // The area may have closed while it idled.
    if (IsOpen()) window_->Area().Send(MakeAreaEvent(AreaEvent::kUpdate), port);
    // From the port inwards: the port was made for the DC, and a bitmap cannot be deleted while a
    // DC has it selected.
    mac::DisposePort(port);
    ::DeleteDC(dc);
    ::DeleteObject(bitmap);
}

void ScriptedArea::ExpectWorking() {
    static const Bytes document = [] {
        const TestSheet sheet;
        sheet.Enter(L"A2", L"=A1*2");
        return Written([&](VStream& stream) { WriteDocument(*sheet, stream); });
    }();
    Variable(L"sound") = devhost::Value::Blob(document);
    // The sound document replaces what is there. In it A2 is A1*2, so 21 in A1 has to print 42,
    // which shows that loading, entering and calculating still work.
    EXPECT_EQ(Run("BlobToDocument $s $sound \n SetCellReal $s 1 1 21 \n print GetCellReal $s 1 2"), "42");
}

std::unique_ptr<VImageData> MakeSmallMetafile() {
    const VRect bounds(0, 0, 4, 4);
    VPictureRecorder recorder(nullptr, bounds, true);
    recorder.DrawLineBy(0, 0, 3, 3);
    return recorder.GetPictureData();
}

Bytes MakeSmallPict() {
    const Bytes stored =
        Written([](VStream& stream) { VPictData(*MakeSmallMetafile()).SaveToStream(stream); });
    // The four bytes in front are dropped, since the host is given the picture alone.
    return {stored.begin() + sizeof(uint32_t), stored.end()};
}
