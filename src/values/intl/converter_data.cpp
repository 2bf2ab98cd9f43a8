/*
 * Wraps the borrowed tables of a script group in one codec for Mac and one for ANSI, and hands
 * them back on destruction.
 */
#include "values/intl/converter_data.h"

#include "values/host_services.h"

namespace oldpack {
namespace {

VByteCodec MakeCodec(bool packed, const uint8_t* to_uni, const uint8_t* from_uni) {
    return packed ? VByteCodec::FromPackedTables(to_uni, from_uni)
                  : VByteCodec::FromRecordTables(to_uni, from_uni);
}

}  // namespace

VIntlConverterData::VIntlConverterData(int32_t script_group, const ConversionTables& tables)
    : script_group_(script_group),
      mac_(MakeCodec(tables.packed, tables.mac_to_uni, tables.uni_to_mac)),
      ansi_(MakeCodec(tables.packed, tables.ansi_to_uni, tables.uni_to_ansi)) {}

VIntlConverterData::~VIntlConverterData() {
    // The codecs point into these tables, so no reference to a codec may be used after this.
    ReturnConversionTables(script_group_);
}

}  // namespace oldpack
