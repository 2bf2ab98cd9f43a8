#pragma once

#include "core/framework.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "model/language_error.h"

class tsPlugIn;

/// Loads an area's sheet from the field that it is bound to, and stores it there. Failures are reported like
/// those of language commands.
class tsDocMgr final : public VPlugInDocMgr {
public:
    static constexpr OSType kDataType = FourCC("TSDC");
    static constexpr int32_t kDataVersion = 0x10000;

    /// `area` is null for the areas of the form editor and of lists, which have no sheet.
    explicit tsDocMgr(tsPlugIn* area) : area_(area) {}

    OSType GetDataType() const override { return kDataType; }
    int32_t GetDataVersion() const override { return kDataVersion; }
    bool AcceptsBlobField() const override { return true; }

    void LoadDocument() override;
    /// Data that could not be read is overwritten only by a sheet that a person or a program has changed
    /// since.
    void StoreDocument() override;
    bool HasUnreadableDocument() const override { return stored_ == Stored::kUnreadable; }

private:
    enum class Stored { kCurrent, kOlderFormat, kUnreadable };

    void Report(TSLanguageErrorKind error) const;

    tsPlugIn* area_;
    Stored stored_ = Stored::kCurrent;
};
