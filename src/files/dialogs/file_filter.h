#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "files/fs/file_kind_table.h"

namespace oldpack {

class VByteReader;
class VFolder;

/// One entry of a file dialog's type list: a name and the kinds of file that it stands for.
class VFileFilter {
public:
    VFileFilter() = default;
    /// The name keeps 63 characters.
    explicit VFileFilter(std::wstring_view name, OSType kind = 0, OSType creator = 0);

    /// Ignores a kind that the file-kind table does not know. Without a main kind, it becomes that too.
    /// kAnyFileKind is never listed: an entry without kinds stands for all files.
    void AddType(OSType kind, OSType creator = 0);

    [[nodiscard]] const std::wstring& GetName() const { return name_; }
    /// What a dialog reports when this entry is chosen; it need not be among the kinds.
    [[nodiscard]] OSType GetMainKind() const { return main_kind_; }
    void SetMainKind(OSType kind) { main_kind_ = kind; }
    [[nodiscard]] const std::vector<OSType>& GetKinds() const { return kinds_; }
    [[nodiscard]] OSType GetFirstKind() const { return kinds_.empty() ? 0 : kinds_.front(); }
    /// The creator codes, one for each kind.
    [[nodiscard]] const std::vector<OSType>& GetCreators() const { return creators_; }
    [[nodiscard]] bool HasKind(OSType kind) const;

private:
    std::wstring name_;
    OSType main_kind_ = 0;
    std::vector<OSType> kinds_;
    std::vector<OSType> creators_;
};

/// What a caller may set for a file dialog, beside its type list.
struct VFileDialogOptions {
    /// The dialog's title, which is also the prompt of the folder dialog. Empty for the system's.
    std::wstring title;
    /// The name that the open dialog proposes.
    std::wstring default_name;
    /// The label of an extra button, which cancels the dialog; empty for none.
    std::wstring extra_button;
    /// The folder in which the dialog starts, which stays the caller's. Null for the system's choice.
    const VFolder* initial_folder = nullptr;
    /// The entry shown first, from 1.
    int16_t default_entry = 1;
    bool accepts_any_kind = false;
    /// A chosen shell link is answered itself, in place of its target.
    bool keep_links = false;
    bool multiple_selection = false;

    // The options from here on are kept for callers; the dialogs don't use them.

    std::wstring prompt;
    std::wstring second_extra_text;
    /// Two numbers of the resource that mean something to its reader alone.
    std::array<uint16_t, 2> resource_words = {UINT16_MAX, UINT16_MAX};
    /// The bits of the first byte of an 'FGET', and of an 'FPUT', for which there is no option above, in
    /// their places.
    uint8_t stored_open_flags = 0;
    uint8_t stored_save_flags = 0x04;
    /// Whether the resource was read with `Force::kYes`, which also sets bit 5 of `stored_open_flags`.
    bool forced = false;
};

/// Everything that a file dialog shows, and what the user chose in it. Entries count from 1.
class VFileDialogFilter {
public:
    /// What the type of an entry made from a name and a type stands for.
    enum class TypeMeaning { kMacType, kExtension, kKind };

    enum class Force : bool { kNo, kYes };

    struct NamedType {
        std::wstring name;
        OSType type;
    };

    VFileDialogFilter() = default;
    /// Takes the kinds that this filter has made up out of the file-kind table.
    virtual ~VFileDialogFilter();
    VFileDialogFilter(const VFileDialogFilter&) = delete;
    VFileDialogFilter& operator=(const VFileDialogFilter&) = delete;

    [[nodiscard]] VFileDialogOptions& Options() { return options_; }
    [[nodiscard]] const VFileDialogOptions& Options() const { return options_; }

    /// The label of the extra button, and the second extra text. Each keeps 80 characters.
    void SetExtraTexts(std::wstring_view first, std::wstring_view second);

    void AddFilter(VFileFilter filter) { filters_.push_back(std::move(filter)); }
    [[nodiscard]] const std::vector<VFileFilter>& GetFilters() const { return filters_; }
    /// Null outside the list.
    [[nodiscard]] const VFileFilter* GetFilter(int32_t entry) const;

    /// The entry chosen, or the default one until then. Without such an entry, its kinds and its creator are
    /// 0.
    [[nodiscard]] int32_t GetChosenEntry() const {
        return chosen_entry_ ? chosen_entry_ : options_.default_entry;
    }
    [[nodiscard]] const VFileFilter* GetChosenFilter() const { return GetFilter(GetChosenEntry()); }
    [[nodiscard]] OSType GetChosenMainKind() const;
    [[nodiscard]] OSType GetChosenKind() const;
    [[nodiscard]] OSType GetChosenCreator() const;
    void SetChosenEntry(int32_t entry) { chosen_entry_ = entry; }
    /// Chooses the entry that stands for the kind most exclusively, unless the chosen one lists it.
    void SelectFilterForKind(OSType kind);

    /// Whether the dialog was closed with the extra button.
    [[nodiscard]] bool GetExtraButtonResult() const { return extra_button_result_; }
    void SetExtraButtonResult(bool pressed) { extra_button_result_ = pressed; }

    void AddAcceptedKind(OSType kind) { accepted_kinds_.push_back(kind); }
    [[nodiscard]] bool IsKindAccepted(OSType kind) const;
    [[nodiscard]] bool HasAcceptedKinds() const {
        return options_.accepts_any_kind || !accepted_kinds_.empty();
    }

protected:
    struct ResourceHeader {
        uint8_t flags;
        int16_t entry_count;
    };

    /// Reads the part that 'FGET' and 'FPUT' share into the options.
    ResourceHeader ReadHeader(VResourceFile_base& file, VByteReader& reader, Force force);
    /// The table's kind for the type, or one made up for the life of this object.
    OSType GetOrAddKind(OSType type, TypeMeaning meaning);

private:
    VFileDialogOptions options_;
    std::vector<VFileFilter> filters_;
    std::vector<OSType> accepted_kinds_;
    std::vector<OSType> temporary_kinds_;
    int32_t chosen_entry_ = 0;
    bool extra_button_result_ = false;
};

/// The type list of the open dialog.
class VGetFileDialogFilter : public VFileDialogFilter {
public:
    static constexpr OSType kResourceType = FourCC("FGET");

    /// A missing resource gives no entries, and a damaged one those before the damage.
    VGetFileDialogFilter(VResourceFile_base& file, int16_t id, Force force = Force::kNo);
    /// The type kAnyFileKind makes an entry for all files.
    VGetFileDialogFilter(std::span<const NamedType> entries, TypeMeaning meaning);
};

/// The type list of the save dialog.
class VPutFileDialogFilter : public VFileDialogFilter {
public:
    static constexpr OSType kResourceType = FourCC("FPUT");

    VPutFileDialogFilter(VResourceFile_base& file, int16_t id, Force force = Force::kNo);
    VPutFileDialogFilter(std::span<const NamedType> entries, TypeMeaning meaning, OSType creator);
};

}  // namespace oldpack
