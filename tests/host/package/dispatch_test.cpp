/*
 * Plays the host's part for VPackage: events and signals go in through DispatchCall, and a logging
 * package writes down what reaches it and its areas. In the log a letter with a number is an area
 * and the event it received, '-' marks a shutdown and '~' a destruction, so one string shows the
 * order of the calls as well. Areas are named A, B and so on in the order of their creation. Tests
 * keep the reference that Send answers and pass it along with later events, as a host would.
 */
#include <gtest/gtest.h>

#include "abi/mac_layer/ports.h"
#include "core/framework.h"
#include "host/package/package.h"

namespace {

// The selector under which DispatchCall expects AreaParameters. Other numbers, such as the 2 used
// below, end in DoCommand.
constexpr int32_t kAreaKind = 1;

/// Writes down what it is asked, and what its areas receive.
class LoggingPackage : public VPackage {
public:
    class Area : public IAreaObject {
    public:
        // Registers itself while it is being built, so the reference is valid as soon as the
        // object exists. The role can be read back from it with RoleOfReference.
        Area(LoggingPackage& package, AreaRole role, char name)
            : package_(package), name_(name), reference_(package.RegisterObject(role, *this)) {}
        // Unregistering here means that no reference can lead to a destroyed area.
        ~Area() override {
            package_.log += {'~', name_, ' '};
            package_.UnregisterObject(reference_);
        }

        void HandleAreaEvent(AreaParameters& parameters) override {
            EXPECT_EQ(*parameters.reference, reference_);
            package_.log += name_ + std::to_string(static_cast<int>(parameters.event->what)) + ' ';
            // A change of the window's focus reaches all areas of a form and says nothing about
            // the keyboard, so it must leave has_focus_ as it is.
            const bool is_told = parameters.event->message != kWindowFocusChange;
            if (AreaEventOf(*parameters.event) == AreaEvent::kTakeFocus && is_told) has_focus_ = true;
            if (AreaEventOf(*parameters.event) == AreaEvent::kGiveUpFocus && is_told) has_focus_ = false;
        }
        void Shutdown() override { package_.log += {'-', name_, ' '}; }
        uint32_t GetAreaReference() const override { return reference_; }
        VWindow* GetWindow() const override { return package_.window; }
        // The answer comes from the package, so a test can make its areas refuse to close and
        // later agree.
        bool HasClosed() const override { return package_.areas_agree_to_close; }
        bool HasFocus() const override { return has_focus_; }
        bool IsTypedIn() const override { return package_.is_typed_in; }

    private:
        LoggingPackage& package_;
        char name_;
        uint32_t reference_;
        bool has_focus_ = false;
    };

    // VPackage writes its answer into the record, so even the default has to be a temporary object
    // that can be written to.
    explicit LoggingPackage(StartupRecord&& startup = {}) : VPackage(startup) {}

    /// Answers the area's reference as the host would keep it.
    uint32_t Send(AreaEvent code, uint32_t reference = 0, int64_t message = 0, uint16_t modifiers = 0) {
        EventRecord event = MakeAreaEvent(code);
        // The meaning depends on the event: the address of a creation record, kWindowFocusChange,
        // or 0 for nothing.
        event.message = event.when = message;
        event.modifiers = modifiers;
        // Points to the local copy of the reference. A creation event writes the new reference
        // there, which is how it gets into the answer.
        AreaParameters parameters = {&event, nullptr, nullptr, &reference};
        DispatchCall(kAreaKind, &parameters, nullptr);
        return reference;
    }
    // An initialize event makes a form area only if it has no message and its modifiers are 1.
    uint32_t OpenFormArea() { return Send(AreaEvent::kInitialize, 0, 0, 1); }
    void Signal(Selector selector, void* parameters, void* result = nullptr) {
        DispatchCall(static_cast<int32_t>(selector), parameters, result);
    }
    // Empties the log as well, so each check sees only what happened since the last one.
    std::string TakeLog() { return std::exchange(log, {}); }

    std::string log;
    bool areas_agree_to_close = true;
    bool is_typed_in = false;
    VWindow* window = nullptr;

private:
    NewArea Make(AreaRole role, AreaParameters& parameters) {
        auto area = std::make_unique<Area>(*this, role, next_name_++);
        *parameters.reference = area->GetAreaReference();
        return area;
    }
    NewArea DoCreatePlugIn(int32_t, AreaParameters& given) override { return Make(AreaRole::kForm, given); }
    NewArea DoCreateDesignPlugIn(int32_t, AreaParameters& given) override {
        return Make(AreaRole::kDesign, given);
    }
    NewArea DoCreateOutputPlugIn(int32_t, AreaParameters& given) override {
        return Make(AreaRole::kOutput, given);
    }
    NewArea DoCreatePrintingPlugIn(int32_t, AreaParameters& given) override {
        return Make(AreaRole::kPrinting, given);
    }

    void DoCommand(int32_t selector, void* port, void*) override {
        log += "command" + std::to_string(selector) + ' ';
        // Leaves another port behind on purpose, so that a test can see whether the package
        // restores the caller's.
        mac::SetPort(static_cast<mac::Port>(port));
    }
    void DidCloseAreas(int32_t count) override { log += "closed" + std::to_string(count) + ' '; }
    void PrepareHostData(HostDataRecord, int64_t) override { log += "prepare "; }
    void AcceptHostData(HostDataRecord, int64_t word) override {
        log += "accept" + std::to_string(word) + ' ';
    }

    char next_name_ = 'A';
};

TEST(Package, AnswersTheInterfaceVersion) {
    constexpr uint32_t kUntouched = 7;
    struct Package : VPackage {
        using VPackage::VPackage;
        void DoCommand(int32_t, void*, void*) override {}
    };
    // Version, revision and expected answer. Below 0x600 the record is left alone. At 0x1170 and
    // 0x1200 the revision decides as well: 0x1200 gets 0x660 with revision 2 but 0xF0031200 with
    // revision 3. The versions 0x11FF and 0x1210 get the newer answers even with revision 0.
    const std::tuple<int16_t, uint16_t, uint32_t> cases[] = {
        {0x5FF, 0, kUntouched},  {0x600, 9, 0x660},  {0x1170, 0xF001, 0x660}, {0x1170, 2, 0xF0021170},
        {0x11FF, 0, 0xF0021170}, {0x1200, 2, 0x660}, {0x1200, 3, 0xF0031200}, {0x1210, 0, 0xF0031200},
    };
    for (const auto& [version, revision, answer] : cases) {
        StartupRecord startup = {
            .interface_version = version, .revision = revision, .supported_version = kUntouched};
        const Package package(startup);
        EXPECT_EQ(uint32_t{startup.supported_version}, answer) << version;
    }
}

TEST(Package, RunsACommandInsideTheLayersContext) {
    LoggingPackage package;
    EXPECT_EQ(package.GetName(), L"Tessera");
    const mac::Port before = mac::GetPort();
    const mac::Port other = mac::NewDevicePort(mac::GetPortDC(before));
    package.DispatchCall(2, other, nullptr);
    EXPECT_EQ(package.TakeLog(), "command2 ");
    // The command has switched to the other port, so equality here means that DispatchCall put the
    // old one back.
    EXPECT_EQ(mac::GetPort(), before);
    mac::DisposePort(other);
}

TEST(Package, TheCreationEventChoosesTheObject) {
    AreaCreationRecord plain, enterable = {.is_enterable = 1},
                              printed = {.is_enterable = 1, .is_printing = 1};
    // For kInitialize the modifiers choose between form, output and printing, but modifiers of 1
    // together with a message give an output area. For kCreate only the record counts: printing
    // goes before enterable, and enterable before output.
    const std::tuple<AreaEvent, AreaCreationRecord*, uint16_t, AreaRole> cases[] = {
        {AreaEvent::kInitialize, nullptr, 1, AreaRole::kForm},
        {AreaEvent::kInitialize, nullptr, 0, AreaRole::kOutput},
        {AreaEvent::kInitialize, nullptr, 0xFFFF, AreaRole::kPrinting},
        {AreaEvent::kInitialize, &enterable, 1, AreaRole::kOutput},
        {AreaEvent::kCreate, &enterable, 0, AreaRole::kForm},
        {AreaEvent::kCreate, &plain, 1, AreaRole::kOutput},
        {AreaEvent::kCreate, &printed, 0, AreaRole::kPrinting},
        {AreaEvent::kDesignOpen, nullptr, 0, AreaRole::kDesign},
    };
    LoggingPackage package;
    for (const auto& [code, creation, mode, role] : cases) {
        SCOPED_TRACE(static_cast<int>(role));
        const uint32_t reference = package.Send(code, 0, AddressParam(creation), mode);
        EXPECT_EQ(RoleOfReference(reference), role);
        EXPECT_NE(package.FindObject(reference), nullptr);
        package.Send(AreaEvent::kClose, reference);
        // Closing must free the reference too, not just the object.
        EXPECT_EQ(package.FindObject(reference), nullptr);
    }
}

TEST(Package, ADesignObjectLivesForOneEvent) {
    LoggingPackage package;
    const uint32_t reference = package.Send(AreaEvent::kDesignEditProperties);
    package.Send(AreaEvent::kUpdate, reference);
    // The object is shut down and destroyed within the event that created it. The update that
    // follows uses a dead reference and must pass without a trace.
    EXPECT_EQ(package.TakeLog(), "A600 -A ~A ");
}

TEST(Package, TheFocusFollowsTheMouse) {
    LoggingPackage package;
    const uint32_t a = package.OpenFormArea();
    const uint32_t b = package.OpenFormArea();
    package.TakeLog();

    package.Send(AreaEvent::kTakeFocus, a);
    package.Send(AreaEvent::kMouseDown, b);
    package.Send(AreaEvent::kMouseDown, b);
    // The first click in B takes the focus from A (22), gives it to B (21) and only then arrives
    // (1). The second click finds the focus in place and arrives alone.
    EXPECT_EQ(package.TakeLog(), "A21 A22 B21 B1 B1 ");

    // All areas of a form hear of its window, but one has the keyboard.
    package.Send(AreaEvent::kGiveUpFocus, b, kWindowFocusChange);
    package.Send(AreaEvent::kTakeFocus, a, kWindowFocusChange);
    // Both areas hear the event, but no focus is moved on their behalf, so B stays the current
    // area.
    EXPECT_EQ(package.TakeLog(), "B22 A21 ");
    EXPECT_EQ(package.GetCurrentArea(), package.FindObject(b));

    // Somebody who types in B means none of these.
    package.is_typed_in = true;
    package.Send(AreaEvent::kMouseWheel, a);
    package.Send(AreaEvent::kShowOrHide, b);
    // While B is typed in, the wheel over A and the change of B arrive alone. An added 21 or 22
    // would interrupt the typing.
    EXPECT_EQ(package.TakeLog(), "A39 B71 ");
    package.is_typed_in = false;
    package.Send(AreaEvent::kMouseWheel, a);
    package.Send(AreaEvent::kShowOrHide, a);
    // Now the wheel moves the focus to A first. Then A gives it up before it hears of its showing
    // or hiding, which leaves no current area.
    EXPECT_EQ(package.TakeLog(), "B22 A21 A39 A22 A71 ");
    EXPECT_EQ(package.GetCurrentArea(), nullptr);
    for (uint32_t area : {a, b}) package.Send(AreaEvent::kClose, area);
}

TEST(Package, AFormAreaMayRefuseToClose) {
    LoggingPackage package;
    const uint32_t area = package.OpenFormArea();
    package.Send(AreaEvent::kTakeFocus, area);
    package.areas_agree_to_close = false;
    package.Send(AreaEvent::kClose, area);
    package.areas_agree_to_close = true;
    package.Send(AreaEvent::kClose, area);
    // The first 17 is refused and leaves the area alive with its reference. The second one is
    // followed by shutdown and destruction, in that order.
    EXPECT_EQ(package.TakeLog(), "A16 A21 A17 A17 -A ~A ");
    EXPECT_EQ(package.GetCurrentArea(), nullptr);
}

TEST(Package, FindsTheFormAreaInTheWindowOfAnotherObject) {
    LoggingPackage package;
    const uint32_t form_area = package.OpenFormArea();
    const uint32_t design = package.Send(AreaEvent::kDesignOpen);
    // Both objects answer a null window here. Two nulls do not count as the same window.
    EXPECT_EQ(package.FindFormAreaForObject(design), nullptr);
    // Only compared.
    package.window = ParamAddress<VWindow>(16);
    EXPECT_EQ(package.FindFormAreaForObject(design), package.FindObject(form_area));
    for (const uint32_t area : {form_area, design}) package.Send(AreaEvent::kClose, area);
}

TEST(Package, OffScreenAreasHearOnlyTheCloseSignal) {
    LoggingPackage package;
    // There is no owner in the test: the package deletes these areas at the signal, so the pointer
    // must not be used after that.
    const auto* area = new LoggingPackage::Area(package, AreaRole::kOffScreen, 'X');
    new LoggingPackage::Area(package, AreaRole::kOffScreen, 'Y');
    package.Send(AreaEvent::kClose, area->GetAreaReference());
    package.Signal(Selector::kCloseSignal, ParamAddress<void>(2));
    // Neither a close event nor a signal with another number touches off-screen areas.
    EXPECT_EQ(package.TakeLog(), "");
    package.Signal(Selector::kCloseSignal, ParamAddress<void>(kCloseAllAreas));
    package.Signal(Selector::kCloseSignal, ParamAddress<void>(kCloseAllAreas));
    // Each area is shut down and destroyed before the next one, and the count follows at the end.
    // The second signal finds no areas and does not report a count of 0.
    EXPECT_EQ(package.TakeLog(), "-X ~X -Y ~Y closed2 ");
}

TEST(Package, ExchangesHostData) {
    LoggingPackage package;
    HostDataRecord record = {1, 2, 3};
    int64_t word = 4;
    package.Signal(Selector::kPrepareHostData, &record, &word);
    // One signal leads to both calls, and the word behind the result pointer is handed to the
    // second.
    EXPECT_EQ(package.TakeLog(), "prepare accept4 ");
    package.Signal(Selector::kProvideHostData, &record, &word);
    // The logging package offers no data of its own, so the old 4 and the old value must be
    // overwritten with zeros and not left for the host to read.
    EXPECT_EQ(uint32_t{record.value}, 0u);
    EXPECT_EQ(word, 0);
}

}  // namespace
