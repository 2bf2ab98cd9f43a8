#include "maclayer/system_resources.h"

namespace mac {

std::vector<SystemResource> MakeSystemResources() {
    // TODO: add the case and character-class tables.
    return {};
}

}  // namespace mac
