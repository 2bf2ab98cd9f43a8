#include "devhost/service_table.h"
#include "devhost/services/stateless.h"

namespace devhost {

void AddSingleServices(ServiceTable& services) {
    using enum Service;
    for (Service service : {kQueryUSID,
                            kGetShownFormPage,
                            kSingle107,
                            kSingle108,
                            kSingle142,
                            kSingle147,
                            kSingle148,
                            kSingle149,
                            kSingle150,
                            kSingle151,
                            kSingle152,
                            kSingle181,
                            kSingle183,
                            kSingle255,
                            kSingle400,
                            kSingle426,
                            kSingle432,
                            kSingle443,
                            kSingle444,
                            kSingle106,
                            kTable1,
                            kTable3,
                            kTable4,
                            kTable43,
                            kTable44,
                            kField36,
                            kField412,
                            kField413,
                            kVariable514,
                            kRequest165,
                            kRequest184,
                            kRequest441,
                            kDesignResource415,
                            kGetHostBar,
                            kSetHostBar,
                            kGetHostMode,
                            kGetMessageTarget,
                            kGetNextEvent,
                            kGetKeyboardSettings,
                            kRegisterKeyboardSettings,
                            kGetKeyboardSettingsData,
                            kReleaseKeyboardSettingsData}) {
        services.Add(service, [](ServiceRecord& record) { record = {}; });
    }
    for (Service service : {kSingle402, kSingle403, kSingle663, kPasteboard658, kPasteboard659, kPicture668,
                            kGetKeyboardState}) {
        services.AddWide(service, [](WideServiceRecord& record) { record = {}; });
    }
}

}  // namespace devhost
