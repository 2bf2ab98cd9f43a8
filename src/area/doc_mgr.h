#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "area/record_mark.h"
#include "core/framework.h"
#include "core/may_run_host.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "host/plugin_strings.h"
#include "model/language_error.h"

class tsPlugIn;
class tsTessera;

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

    MAY_RUN_HOST void LoadDocument() override;
    /// Stores the sheet in its field, over what it was read from or over nothing. Else, as when another form
    /// has stored its own sheet of the record since, a person is asked, unless this sheet has not been
    /// changed. A changed sheet that the field does not get can be saved in a file, and so can one whose
    /// record a program has left.
    MAY_RUN_HOST void StoreDocument() override;
    bool HasUnreadableDocument() const override { return content_ == Content::kUnreadable; }
    void NoteCopy(std::span<const uint8_t> bytes) override {
        if (record_) record_->NoteCopy(bytes);
    }

private:
    /// What the host has told of the field in the current record.
    enum class Content { kUnknown, kUnreadable, kNothing, kSheet, kOlderSheet };
    enum class Outcome { kStored, kNotNeeded, kRefused };

    [[nodiscard]] HostField FieldOfRecord() const { return {GetTable(), GetField()}; }
    [[nodiscard]] bool MustStore(const tsTessera& sheet) const;
    MAY_RUN_HOST Outcome TryToStore(tsTessera& sheet);
    void StoreInRecord(tsTessera& sheet);
    /// The other forms whose sheets were read from what the field holds now.
    [[nodiscard]] std::vector<uint32_t> FormsOfSameSheet() const;
    /// Tells other forms of the copy that this one has stored without a change. They would take it for a
    /// newer sheet.
    void NoteCopyIn(const std::vector<uint32_t>& forms) const;
    [[nodiscard]] bool MayOverwrite(const tsTessera& sheet);
    /// Offers to save the sheet in a file, unless it is unchanged.
    MAY_RUN_HOST void KeepInFile(tsTessera& sheet);
    MAY_RUN_HOST void Report(TSLanguageErrorKind error) const;

    tsPlugIn* area_;
    Content content_ = Content::kUnknown;
    uint64_t loaded_count_ = 0;  ///< The sheet's count of changes when it was loaded.
    /// The record that the sheet belongs to, if there was one.
    std::optional<tsRecordMark> record_;
};
