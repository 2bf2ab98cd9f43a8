// Strings in resource files.

#include <algorithm>

#include "files/resources/resource_file.h"
#include "values/strings/byte_string.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

// Reads and writes strings as text, single-string and string-list resources, found by id or by
// name. A name is turned into an id first, and the setters for single strings and list items share
// ReadString. The append forms load into a temporary text, so that the present text survives, and
// then add it. Writing hands finished bytes to WriteResource, which replaces a resource or adds
// one.
constexpr OSType kTextResource = FourCC("TEXT");
/// As an index into a string list, asks for the single string with that id.
constexpr int16_t kSingleString = 0;

// A given name takes precedence over the id, which is then ignored.
int16_t ResolveID(VResourceFile_base& file, OSType type, int16_t id, const VString* name) {
    return name ? file.GetResourceIDForName(type, VStringView(*name)) : id;
}

VError ReadString(VString& target, VResourceFile_base& file, OSType type, int16_t id, int16_t index,
                  const VString* name) {
    id = ResolveID(file, type, id, name);
    // A name that is not found leaves the target empty but not null, and the missing id doubles as
    // the error. Lookups by id alone do not take this path.
    if (name && id == kNoResourceID) {
        target.Clear();
        return kNoResourceID;
    }
    target.FromString(file.GetString(id, index));
    return kNoError;
}

bool Overwrite(VResourceFile_rw& file, VResourceHandle resource, std::span<const uint8_t> data) {
    // A refused size ends the work before any byte of the old resource is overwritten.
    if (!file.SetResourceSize(resource, static_cast<int32_t>(data.size()))) return false;
    std::ranges::copy(data, static_cast<uint8_t*>(file.LockResource(resource)));
    file.UnlockResource(resource);
    file.WriteResource(resource);
    return true;
}

int16_t WriteResource(VResourceFile_rw& file, OSType type, int16_t id, const VString* name,
                      std::span<const uint8_t> data) {
    const int16_t existing_id = ResolveID(file, type, id, name);
    if (const VResourceHandle resource = file.GetResource(type, existing_id)) {
        return Overwrite(file, resource, data) ? existing_id : kNoResourceID;
    }
    // A new resource gets the caller's id, not the resolved one, which stands for "not found" when
    // the name is unknown.
    return file.AddResource(type, id, name ? name->ToWide() : L"", data);
}

}  // namespace

void VString::FromTextResource(VResourceFile_base& file, int16_t id, const VString* name) {
    Clear();
    // The resource stays locked while FromBytes reads from it.
    const VLockedResource resource(file, kTextResource, ResolveID(file, kTextResource, id, name));
    FromBytes({reinterpret_cast<const char*>(resource.Bytes().data()), resource.Bytes().size()},
              CharSet::kMac);
}

VError VString::FromStrResource(VResourceFile_base& file, int16_t id, const VString* name) {
    return ReadString(*this, file, kStringResource, id, kSingleString, name);
}

VError VString::FromStringListItem(VResourceFile_base& file, int16_t list_id, int32_t index,
                                   const VString* name) {
    // Index 0 would ask for a single string instead of an item of the list.
    return ReadString(*this, file, kStringListResource, list_id, static_cast<int16_t>(index), name);
}

VError VString::AppendStrResource(VResourceFile_base& file, int16_t id, const VString* name) {
    VText text;
    const VError error = text.FromStrResource(file, id, name);
    // After a failed lookup by name the temporary is empty, so nothing is added and only the error
    // tells.
    AppendString(text);
    return error;
}

VError VString::AppendStringListItem(VResourceFile_base& file, int16_t list_id, int32_t index,
                                     const VString* name) {
    VText text;
    const VError error = text.FromStringListItem(file, list_id, index, name);
    AppendString(text);
    return error;
}

int16_t VString::ToTextResource(VResourceFile_rw& file, int16_t id, const VString* name) const {
    const std::string bytes = ToBytes(CharSet::kMac);
    return WriteResource(file, kTextResource, id, name,
                         {reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

int16_t VString::ToStrResource(VResourceFile_rw& file, int16_t id, const VString* name) const {
    const VMacStr<kMaxPStringLength> text = *this;
    // The length byte is stored in front but the closing zero is not, so "abc" takes 4 bytes. The
    // fixed string has already cut the text to what one length byte can count.
    return WriteResource(file, kStringResource, id, name, {text.GetPString(), text.View().size() + 1});
}

}  // namespace oldpack
