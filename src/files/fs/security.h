#pragma once

#include <string>
#include <vector>

#include "abi/win32.h"

namespace oldpack {

/// The bytes of a security identifier; empty for none.
using VSid = std::vector<uint8_t>;

enum class WellKnownAccount { kNobody, kEveryone, kUsers, kCreatorOwner, kCreatorGroup, kGuests };

VSid GetWellKnownSid(WellKnownAccount account);
/// Without a system, the account is looked up on this one.
VSid GetAccountSid(const wchar_t* account, const wchar_t* system = nullptr);
VSid GetCurrentUserSid();

/// Whether the access list of the item at a Win32 path lets this thread write and append data.
bool MayWriteTo(const std::wstring& path);

/// Collects access entries and builds an access-control list of them.
class VAccessControlList {
public:
    /// False, and no change, for an identifier that is not valid.
    bool AddAllowed(VSid sid, DWORD access, DWORD ace_flags = 0) {
        return Add(allowed_, {std::move(sid), access, ace_flags});
    }
    bool AddDenied(VSid sid, DWORD access, DWORD ace_flags = 0) {
        return Add(denied_, {std::move(sid), access, ace_flags});
    }

    /// The denied entries, then the allowed ones. Valid until the next call; null without entries.
    ACL* BuildAcl();

private:
    struct Entry {
        VSid sid;
        DWORD access;
        DWORD ace_flags;
    };

    bool Add(std::vector<Entry>& entries, Entry entry);

    std::vector<Entry> denied_;
    std::vector<Entry> allowed_;
    DWORD acl_size_ = sizeof(ACL);
    std::vector<uint8_t> acl_;
};

/// A security descriptor whose owner is at first the current user. Its lists must outlive it.
class VSecurityAttributes {
public:
    explicit VSecurityAttributes(ACL* dacl = nullptr);
    VSecurityAttributes(const VSecurityAttributes&) = delete;
    VSecurityAttributes& operator=(const VSecurityAttributes&) = delete;

    void SetDacl(ACL* acl) { ::SetSecurityDescriptorDacl(&descriptor_, TRUE, acl, FALSE); }
    void SetSacl(ACL* acl) { ::SetSecurityDescriptorSacl(&descriptor_, TRUE, acl, FALSE); }
    /// False, and no change, for an empty identifier.
    bool SetOwner(VSid sid);
    bool SetGroup(VSid sid);

    [[nodiscard]] SECURITY_DESCRIPTOR* GetDescriptor() { return &descriptor_; }
    [[nodiscard]] SECURITY_ATTRIBUTES GetAttributes() {
        return {sizeof(SECURITY_ATTRIBUTES), &descriptor_, FALSE};
    }

private:
    SECURITY_DESCRIPTOR descriptor_;
    VSid owner_;
    VSid group_;
};

}  // namespace oldpack
