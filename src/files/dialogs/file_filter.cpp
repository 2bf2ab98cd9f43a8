#include "files/dialogs/file_filter.h"

#include <algorithm>

#include "core/byte_reader.h"
#include "core/is_one_of.h"
#include "files/resources/resource_file.h"

namespace oldpack {
namespace {

constexpr size_t kLongestName = 63;
constexpr size_t kLongestExtraText = 80;
constexpr size_t kTextFieldSize = 32;

// Bits of the first byte of 'FGET' and 'FPUT'.
constexpr uint8_t kAnyKindBit = 0x02;
constexpr uint8_t kKeepLinksBit = 0x10;
constexpr uint8_t kMultipleSelectionBit = 0x80;
constexpr uint8_t kForcedBit = 0x20;
constexpr uint8_t kStoredOpenBits = 0x6D;
constexpr uint8_t kStoredSaveBits = 0x05;

/// An 'FGET' entry of this main type does not offer its further types.
constexpr OSType kGroupType = FourCC("grip");

}  // namespace

VFileFilter::VFileFilter(std::wstring_view name, OSType kind, OSType creator)
    : name_(name.substr(0, kLongestName)), main_kind_(kind) {
    if (kind != 0) AddType(kind, creator);
}

void VFileFilter::AddType(OSType kind, OSType creator) {
    if (!gFileKinds.IsKnownKind(kind)) return;
    if (main_kind_ == 0) main_kind_ = kind;
    if (kind == kAnyFileKind) return;
    kinds_.push_back(kind);
    creators_.push_back(creator);
}

bool VFileFilter::HasKind(OSType kind) const {
    return IsOneOf(kind, kinds_);
}

VFileDialogFilter::~VFileDialogFilter() {
    for (OSType kind : temporary_kinds_) gFileKinds.RemoveFileKind(kind);
}

void VFileDialogFilter::SetExtraTexts(std::wstring_view first, std::wstring_view second) {
    options_.extra_button = first.substr(0, kLongestExtraText);
    options_.second_extra_text = second.substr(0, kLongestExtraText);
}

const VFileFilter* VFileDialogFilter::GetFilter(int32_t entry) const {
    return entry >= 1 && entry <= std::ssize(filters_) ? &filters_[entry - 1] : nullptr;
}

OSType VFileDialogFilter::GetChosenMainKind() const {
    const VFileFilter* filter = GetChosenFilter();
    return filter ? filter->GetMainKind() : 0;
}

OSType VFileDialogFilter::GetChosenKind() const {
    const VFileFilter* filter = GetChosenFilter();
    return filter ? filter->GetFirstKind() : 0;
}

OSType VFileDialogFilter::GetChosenCreator() const {
    const VFileFilter* filter = GetChosenFilter();
    return filter && !filter->GetCreators().empty() ? filter->GetCreators().front() : 0;
}

void VFileDialogFilter::SelectFilterForKind(OSType kind) {
    if (const VFileFilter* chosen = GetChosenFilter(); chosen && chosen->HasKind(kind)) return;
    enum Fit { kNone, kAmongOthers, kFirst, kAlone };
    const auto fit_of = [&](const VFileFilter& filter) {
        if (!filter.HasKind(kind)) return kNone;
        return filter.GetKinds().size() == 1 ? kAlone : filter.GetFirstKind() == kind ? kFirst : kAmongOthers;
    };
    const auto best = std::ranges::max_element(filters_, {}, fit_of);
    chosen_entry_ = best == filters_.end() || fit_of(*best) == kNone ? 0 : best - filters_.begin() + 1;
}

bool VFileDialogFilter::IsKindAccepted(OSType kind) const {
    return options_.accepts_any_kind || IsOneOf(kind, accepted_kinds_);
}

VFileDialogFilter::ResourceHeader VFileDialogFilter::ReadHeader(VResourceFile_base& file, VByteReader& reader,
                                                                Force force) {
    const uint8_t flags = reader.U8();
    reader.Skip(1);
    const std::array<uint16_t, 2> words = {reader.U16(), reader.U16()};
    const std::span<const uint8_t> title = reader.Bytes(kTextFieldSize);
    const int16_t default_entry = reader.I16();
    const int16_t entry_count = reader.I16();
    if (!reader.Ok()) return {};

    options_.accepts_any_kind = (flags & kAnyKindBit) != 0;
    options_.forced = force == Force::kYes;
    if (options_.forced) options_.stored_open_flags |= kForcedBit;
    options_.resource_words = words;
    options_.title = file.ResolveStringRef(title);
    options_.default_entry = default_entry < 0 || default_entry > entry_count ? 1 : default_entry;
    return {flags, entry_count};
}

OSType VFileDialogFilter::GetOrAddKind(OSType type, TypeMeaning meaning) {
    if (meaning == TypeMeaning::kKind) return type;
    const bool is_mac_type = meaning == TypeMeaning::kMacType;
    const OSType known = is_mac_type ? gFileKinds.GetKindForMacType(type)
                                     : gFileKinds.GetKindForExtension(NormalizeExtension(type));
    if (known != 0) return known;
    return temporary_kinds_.emplace_back(is_mac_type ? gFileKinds.AddKindForMacType(type)
                                                     : gFileKinds.AddKindForExtension(type));
}

VGetFileDialogFilter::VGetFileDialogFilter(VResourceFile_base& file, int16_t id, Force force) {
    const VLockedResource resource(file, kResourceType, id);
    VByteReader reader(resource.Bytes(), ByteOrder::kNative);
    const auto [flags, entry_count] = ReadHeader(file, reader, force);
    Options().stored_open_flags |= flags & kStoredOpenBits;
    Options().keep_links = (flags & kKeepLinksBit) != 0;
    Options().multiple_selection = (flags & kMultipleSelectionBit) != 0;

    for (int16_t entry = 0; entry < entry_count; ++entry) {
        const std::span<const uint8_t> name = reader.Bytes(kTextFieldSize);
        const OSType main_type = reader.U32();
        VByteReader further_types = reader.Section(reader.U16() * sizeof(OSType));
        if (!reader.Ok()) return;

        VFileFilter filter(file.ResolveStringRef(name), main_type);
        while (main_type != kGroupType && !further_types.AtEnd()) {
            const OSType type = further_types.U32();
            filter.AddType(gFileKinds.IsKnownKind(type) ? type : GetOrAddKind(type, TypeMeaning::kMacType));
        }
        AddFilter(std::move(filter));
    }
}

VGetFileDialogFilter::VGetFileDialogFilter(std::span<const NamedType> entries, TypeMeaning meaning) {
    for (const NamedType& entry : entries) {
        AddFilter(VFileFilter(entry.name, GetOrAddKind(entry.type, meaning)));
    }
}

VPutFileDialogFilter::VPutFileDialogFilter(VResourceFile_base& file, int16_t id, Force force) {
    const VLockedResource resource(file, kResourceType, id);
    VByteReader reader(resource.Bytes(), ByteOrder::kNative);
    const auto [flags, entry_count] = ReadHeader(file, reader, force);
    if (reader.Ok()) Options().stored_save_flags = flags & kStoredSaveBits;

    for (int16_t entry = 0; entry < entry_count; ++entry) {
        const std::span<const uint8_t> name = reader.Bytes(kTextFieldSize);
        const OSType main_kind = reader.U32();
        const OSType type = reader.U32();
        const OSType creator = reader.U32();
        if (!reader.Ok()) return;

        VFileFilter filter(file.ResolveStringRef(name), type, creator);
        if (main_kind != 0) filter.SetMainKind(main_kind);
        AddFilter(std::move(filter));
    }
}

VPutFileDialogFilter::VPutFileDialogFilter(std::span<const NamedType> entries, TypeMeaning meaning,
                                           OSType creator) {
    for (const NamedType& entry : entries) {
        AddFilter(VFileFilter(entry.name, GetOrAddKind(entry.type, meaning), creator));
    }
}

}  // namespace oldpack
