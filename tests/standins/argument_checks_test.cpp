#include "devhost/argument_checks.h"

#include "abi/mac_layer/windows.h"
#include "support/literal_record.h"
#include "support/test_host.h"

namespace {

template <typename Record>
class Arguments {
public:
    /// Whether the service may see the record with this field alone.
    template <typename T>
    static bool AreSound(Service service, size_t offset, T field) {
        Record record = {};
        PutAt(&record, offset, field);
        return devhost::FindBadArgument(service, record).empty();
    }
};
using Main = Arguments<ServiceRecord>;
using Wide = Arguments<WideServiceRecord>;

TEST(ArgumentChecks, TellWhatAHostWouldMisread) {
    const mac::Port window =
        mac::NewWindow({0, 0, 10, 10}, mac::WindowVariant::kPlainBox, false, false, nullptr);
    EXPECT_TRUE(Main::AreSound(Service::kRegisterWindow, 0x10A, window));
    EXPECT_FALSE(Main::AreSound(Service::kRegisterWindow, 0x10A, mac::GetPortWindow(window)));
    mac::DisposePort(window);
    EXPECT_FALSE(Main::AreSound(Service::kRegisterWindow, 0x10A, window));

    EXPECT_TRUE(Main::AreSound(Service::kGetObjectValue, 0x14A, std::to_array("vName")));
    EXPECT_FALSE(Main::AreSound(Service::kGetObjectValue, 0x14A, std::to_array("\5vName")));
    for (const Service service : {Service::kGiveFocus, Service::kLinkVariable, Service::kVariableChanged}) {
        SCOPED_TRACE(static_cast<int>(service));
        EXPECT_TRUE(Main::AreSound(service, 0x00A, std::to_array("\5vName")));
        EXPECT_FALSE(Main::AreSound(service, 0x00A, std::to_array("vName")));
    }

    const HostText text = devhost::NewText(L"abc");
    EXPECT_TRUE(Wide::AreSound(Service::kShowHelpTip, 0x400, text));
    devhost::DisposeText(text);
    EXPECT_FALSE(Wide::AreSound(Service::kShowHelpTip, 0x400, text));
    EXPECT_FALSE(Wide::AreSound(Service::kShowHelpTip, 0x400, HostText{3, L"abc", {}}));

    const HostValue value;
    EXPECT_TRUE(Wide::AreSound(Service::kDisposeHostValue, 0x430, &value));
    EXPECT_FALSE(Wide::AreSound(Service::kDisposeHostValue, 0x430, L"abc"));
    EXPECT_FALSE(Wide::AreSound(Service::kDisposeHostValue, 0x430, ParamAddress<void>(16)));
    EXPECT_FALSE(Wide::AreSound(Service::kDisposePicture, 0x428, &value));
}

}  // namespace
