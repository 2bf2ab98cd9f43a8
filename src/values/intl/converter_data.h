#pragma once

#include <cstdint>

#include "abi/text_services.h"
#include "core/object.h"
#include "core/ref_countable.h"
#include "values/intl/byte_codec.h"
#include "values/intl/char_set.h"

namespace oldpack {

/// The conversion tables that the host lent for one script group. They go back with the last reference.
class VIntlConverterData : public VObject, public IRefCountable {
public:
    VIntlConverterData(int32_t script_group, const ConversionTables& tables);
    ~VIntlConverterData() override;

    /// 2 for the scripts that take two bytes for some characters.
    [[nodiscard]] uint16_t GetMaxCharSize() const { return mac_.GetMaxCharSize(); }
    /// `set` is `kMac` or `kAnsi`.
    [[nodiscard]] const VByteCodec& GetCodec(CharSet set) const {
        return set == CharSet::kMac ? mac_ : ansi_;
    }

private:
    int32_t script_group_;
    VByteCodec mac_;
    VByteCodec ansi_;
};

}  // namespace oldpack
