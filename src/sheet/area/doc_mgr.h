#pragma once

#include "core/framework.h"
#include "sheet/area/plug_in_doc_mgr.h"

/// The stored data of a sheet area.
class tsDocMgr : public VPlugInDocMgr {
public:
    static constexpr OSType kDataType = FourCC("TSDC");
    static constexpr int32_t kDataVersion = 0x10000;

    [[nodiscard]] OSType GetDataType() const override { return kDataType; }
    [[nodiscard]] int32_t GetDataVersion() const override { return kDataVersion; }
    // TODO: accept BLOB fields, and load and store the sheet's document.
};
