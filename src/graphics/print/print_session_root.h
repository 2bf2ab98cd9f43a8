#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/object.h"
#include "graphics/print/page_record.h"
#include "values/strings/string_view.h"

namespace oldpack {

/// The stored settings were sound, but held no record for this platform's printers: the defaults apply.
inline constexpr VError kErrorNoPrinterRecord = 300;
/// The bytes are no print settings: the defaults apply.
inline constexpr VError kErrorNotPrintSettingsBlock = 301;
/// The stored settings were sound, and have been adapted to this printer. The load succeeded.
inline constexpr VError kErrorPrintSettingsAdapted = 302;

/// Whether an answer of `LoadFromStream` means that the stored settings were sound.
[[nodiscard]] constexpr bool IsPrintSessionLoaded(VError error) {
    return error == kNoError || error == kErrorNoPrinterRecord || error == kErrorPrintSettingsAdapted;
}

/// The half of a print session that needs no printer: the page, what is wanted of the job, and their
/// stored form. Lengths are in hundredths of a millimetre: of the logical page, or where the name says so,
/// of the physical one.
class VPrintSession_Root : public VObject {
public:
    static constexpr OSType kTag = FourCC("XPRI");
    /// As the last page: to the end. As the page count: not counted.
    static constexpr int32_t kAllPages = -1;

    VPrintSession_Root(const VPrintSession_Root&) = delete;
    VPrintSession_Root& operator=(const VPrintSession_Root&) = delete;

    // ---- The host's print job: print_session_root.cpp ----

    /// `OpenSession` and `CloseSession` nest. Close only what did open; `StPrinterAccess` sees to that.
    bool OpenSession() { return OpenPrinterAccess(true); }
    void CloseSession() { ClosePrinterAccess(); }
    /// Without `take_job`, only makes sure that nobody holds the job.
    bool OpenPrinterAccess(bool take_job);
    void ClosePrinterAccess();

    // ---- The job ----

    [[nodiscard]] int32_t GetFirstPage() const { return job_.first_page; }
    [[nodiscard]] int32_t GetLastPage() const { return job_.last_page; }
    [[nodiscard]] int32_t GetPageCount() const { return job_.page_count; }
    [[nodiscard]] int32_t GetCopies() const { return job_.copies; }
    void SetFirstPage(int32_t page) { ChangeJob(job_.first_page, page); }
    void SetLastPage(int32_t page) { ChangeJob(job_.last_page, page); }
    void SetPageCount(int32_t count) { ChangeJob(job_.page_count, count); }
    virtual void SetCopies(int32_t copies) { ChangeJob(job_.copies, copies); }
    [[nodiscard]] const std::wstring& GetDocumentName() const { return document_name_; }
    /// Keeps 255 characters.
    void SetDocumentName(const VStringView& name);

    // ---- The page ----

    [[nodiscard]] const VPageRecord& GetPageRecord() const { return page_; }
    /// The printer takes the page over. Its own margins don't become narrower.
    void SetPageRecord(const VPageRecord& page);

    [[nodiscard]] int32_t GetPaperCode() const { return page_.paper_code; }
    [[nodiscard]] bool IsLandscape() const { return page_.landscape; }
    [[nodiscard]] int32_t GetScale() const { return page_.scale; }
    /// The logical page grows as the print shrinks. A scale outside 1 to 32767 is ignored.
    virtual void SetScale(int32_t percent);

    [[nodiscard]] VExtent GetPaperSize() const { return page_.paper; }
    [[nodiscard]] VExtent GetPrintableSize() const;
    [[nodiscard]] VPageMargins GetPrinterMargins() const { return page_.printer_margins; }
    [[nodiscard]] VPageMargins GetMargins() const { return page_.margins; }
    [[nodiscard]] VExtent GetPhysicalPaperSize() const { return ToPhysical(page_.paper); }
    [[nodiscard]] VExtent GetPhysicalPrintableSize() const { return ToPhysical(GetPrintableSize()); }
    [[nodiscard]] VPageMargins GetPhysicalPrinterMargins() const { return ToPhysical(page_.printer_margins); }
    [[nodiscard]] VPageMargins GetPhysicalMargins() const { return ToPhysical(page_.margins); }

    /// A custom paper, measured in pixels of the screen.
    void SetPaperSizeInPixels(VExtent size);
    void SetMargins(const VPageMargins& margins) { page_.margins = margins; }
    void SetPhysicalMargins(const VPageMargins& margins) { SetMargins(ToLogical(margins)); }
    [[nodiscard]] bool MarginsWithinPrinter() const;
    /// Raises each margin to the printer's.
    void ClampMargins();

    /// Brings the page and the printer in step, starting from the one that changed last.
    virtual void SyncWithPrinter();
    /// The printer's paper, with margins of the next multiple of 5 mm; all pages, once.
    virtual void ResetToDefaults();

    // ---- The stored form: print_session_stream.cpp ----

    /// Reads either byte order, up to the first tag that is none of its own. After any answer but `kNoError`
    /// and `kErrorPrintSettingsAdapted` the session has its defaults.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

protected:
    static constexpr OSType kWindowsRecordTag = FourCC("WPRI");

    struct JobSettings {
        int32_t first_page = 1;
        int32_t last_page = kAllPages;
        int32_t page_count = kAllPages;
        int32_t copies = 1;
    };

    VPrintSession_Root() = default;

    template <class Lengths>
    [[nodiscard]] Lengths ToPhysical(const Lengths& logical) const {
        return Rescaled(logical, page_.scale, kActualScale);
    }
    template <class Lengths>
    [[nodiscard]] Lengths ToLogical(const Lengths& physical) const {
        return Rescaled(physical, kActualScale, page_.scale);
    }

    /// Reads the block that follows `tag`; false for a tag that is unknown. Damage fails the stream.
    virtual bool ReadBlock(VStream& stream, OSType tag, int32_t version);
    virtual void WriteBlocks(VStream& stream) const;
    /// The next `length` bytes. Empty when the stream fails, as it does when it holds fewer.
    static std::vector<uint8_t> ReadRecordBytes(VStream& stream, int32_t length);
    /// Keeps a printer record that is of no use here, to be written back for as long as the page stays as
    /// stored.
    void KeepForeignRecord(OSType tag, std::vector<uint8_t> bytes);

    VPageRecord page_;
    JobSettings job_;
    /// The printer's record has changed since the page did, so the page follows it.
    bool from_printer_ = false;

private:
    void ChangeJob(int32_t& setting, int32_t value);
    /// Gives all settings but the margins their defaults.
    void ClearSettings();
    VError ReadBlocks(VStream& stream);

    std::wstring document_name_;
    uint32_t access_count_ = 0;
    VPageRecord stored_page_;
    bool stored_page_valid_ = false;
    std::map<OSType, std::vector<uint8_t>> foreign_records_;
};

/// Holds the host's print job for a scope, when the host grants it.
class StPrinterAccess {
public:
    explicit StPrinterAccess(VPrintSession_Root& session, bool take_job = true)
        : session_(session), open_(session.OpenPrinterAccess(take_job)) {}
    StPrinterAccess(const StPrinterAccess&) = delete;
    StPrinterAccess& operator=(const StPrinterAccess&) = delete;
    ~StPrinterAccess() {
        if (open_) session_.ClosePrinterAccess();
    }

    explicit operator bool() const { return open_; }

private:
    VPrintSession_Root& session_;
    bool open_;
};

}  // namespace oldpack
