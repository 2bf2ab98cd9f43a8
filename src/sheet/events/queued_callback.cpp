/*
 * Lends the stored arguments to the host's method as bare pointers, in order.
 */
#include "sheet/events/queued_callback.h"

void tsCallback::Run() {
    std::vector<const VValue*> arguments;
    for (const std::unique_ptr<VValue>& value : arguments_) arguments.push_back(value.get());
    std::ignore = method_.CallFunctionWithList(arguments);
}
