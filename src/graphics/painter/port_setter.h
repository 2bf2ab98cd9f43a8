#pragma once

#include "abi/mac_layer/ports.h"

namespace oldpack {

/// Makes a port of the emulation layer current for a scope. A null port leaves the current one.
class StPortSetter {
public:
    explicit StPortSetter(mac::Port port) : saved_(mac::GetPort()) {
        mac::SetPort(port);
        dc_ = mac::GetPortDC(mac::GetPort());
    }
    StPortSetter(const StPortSetter&) = delete;
    StPortSetter& operator=(const StPortSetter&) = delete;
    ~StPortSetter() { mac::SetPort(saved_); }

    HDC GetDC() const { return dc_; }

private:
    mac::Port saved_;
    HDC dc_;
};

}  // namespace oldpack
