/*
 * Packs an ordinary real into the word as its inverted bits, keeps other values as owned objects,
 * and unpacks either for views and copies.
 */
#include "model/cells/held_value.h"

#include <cmath>

tsHeldValue::tsHeldValue(std::unique_ptr<VValue> value) {
    if (value && value->GetKind() == ValueKind::kReal && !value->IsNull()) {
        *this = tsHeldValue(value->GetReal());
    } else {
        word_ = std::bit_cast<uint64_t>(value.release());
    }
}

// 1.0 is 3FF0000000000000 in hex and is held as C00FFFFFFFFFFFFF, above the address limit. A NaN
// could fall below it and pass for a pointer, so it gets an object.
tsHeldValue::tsHeldValue(double number)
    : word_(std::isnan(number) ? std::bit_cast<uint64_t, VValue*>(new VReal(number))
                               : ~std::bit_cast<uint64_t>(number)) {}

ValueKind tsHeldValue::GetKind() const {
    if (IsInPlace()) return ValueKind::kReal;
    return Object() ? Object()->GetKind() : ValueKind::kEmpty;
}

tsHeldValue::View tsHeldValue::GetView() const {
    View view;
    view.object_ = Object();
    if (IsInPlace()) view.real_.emplace(*GetReal());
    return view;
}

std::unique_ptr<VValue> tsHeldValue::GetCopy() const {
    if (IsInPlace()) return std::make_unique<VReal>(*GetReal());
    return Object() ? Object()->Clone() : nullptr;
}
