#pragma once

#include "abi/win32.h"

namespace devhost {

class Host;

/// While it lives, nobody is there to answer the dialogs of Windows: each is cancelled as soon as it shows,
/// and reported like the plug-in's own.
class AbsentPerson {
public:
    explicit AbsentPerson(Host& host);
    AbsentPerson(const AbsentPerson&) = delete;
    AbsentPerson& operator=(const AbsentPerson&) = delete;
    ~AbsentPerson();

private:
    UINT_PTR timer_;
};

}  // namespace devhost
