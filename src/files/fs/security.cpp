#include "files/fs/security.h"

#include "files/fs/win32_support.h"

namespace oldpack {
namespace {

/// For the name of a user or of a domain, with its terminator.
constexpr DWORD kNameCapacity = 257;

WELL_KNOWN_SID_TYPE ToSidType(WellKnownAccount account) {
    switch (account) {
        case WellKnownAccount::kEveryone: return WinWorldSid;
        case WellKnownAccount::kUsers: return WinBuiltinUsersSid;
        case WellKnownAccount::kCreatorOwner: return WinCreatorOwnerSid;
        case WellKnownAccount::kCreatorGroup: return WinCreatorGroupSid;
        case WellKnownAccount::kGuests: return WinBuiltinGuestsSid;
        default: return WinNullSid;
    }
}

VSid Trimmed(VSid sid, bool filled) {
    sid.resize(filled ? ::GetLengthSid(sid.data()) : 0);
    return sid;
}

VKernelHandle OpenImpersonationToken() {
    if (!::ImpersonateSelf(SecurityImpersonation)) return nullptr;
    HANDLE token = nullptr;
    ::OpenThreadToken(::GetCurrentThread(), TOKEN_QUERY | TOKEN_DUPLICATE, TRUE, &token);
    ::RevertToSelf();
    return VKernelHandle(token);
}

}  // namespace

VSid GetWellKnownSid(WellKnownAccount account) {
    DWORD size = SECURITY_MAX_SID_SIZE;
    VSid sid(size);
    const bool made = ::CreateWellKnownSid(ToSidType(account), nullptr, sid.data(), &size);
    return Trimmed(std::move(sid), made);
}

VSid GetAccountSid(const wchar_t* account, const wchar_t* system) {
    DWORD size = SECURITY_MAX_SID_SIZE;
    VSid sid(size);
    wchar_t domain[kNameCapacity];
    DWORD domain_capacity = kNameCapacity;
    SID_NAME_USE use;
    const bool found =
        ::LookupAccountNameW(system, account, sid.data(), &size, domain, &domain_capacity, &use);
    return Trimmed(std::move(sid), found);
}

VSid GetCurrentUserSid() {
    wchar_t name[kNameCapacity];
    DWORD capacity = kNameCapacity;
    return ::GetUserNameW(name, &capacity) ? GetAccountSid(name) : VSid();
}

bool MayWriteTo(const std::wstring& path) {
    constexpr DWORD kParts =
        OWNER_SECURITY_INFORMATION | GROUP_SECURITY_INFORMATION | DACL_SECURITY_INFORMATION;
    DWORD size = 0;
    ::GetFileSecurityW(path.c_str(), kParts, nullptr, 0, &size);
    std::vector<uint8_t> descriptor(size);
    const VKernelHandle token = OpenImpersonationToken();
    if (!token || !::GetFileSecurityW(path.c_str(), kParts, descriptor.data(), size, &size)) return false;

    GENERIC_MAPPING mapping = {0, FILE_GENERIC_WRITE, 0, 0};
    PRIVILEGE_SET privileges;
    DWORD privileges_size = sizeof privileges;
    DWORD granted_access = 0;
    BOOL granted = FALSE;
    return ::AccessCheck(descriptor.data(), token.get(), FILE_WRITE_DATA | FILE_APPEND_DATA, &mapping,
                         &privileges, &privileges_size, &granted_access, &granted) &&
           granted;
}

bool VAccessControlList::Add(std::vector<Entry>& entries, Entry entry) {
    if (entry.sid.empty() || !::IsValidSid(entry.sid.data())) return false;
    acl_size_ += offsetof(ACCESS_ALLOWED_ACE, SidStart) + ::GetLengthSid(entry.sid.data());
    entries.push_back(std::move(entry));
    return true;
}

ACL* VAccessControlList::BuildAcl() {
    if (denied_.empty() && allowed_.empty()) return nullptr;
    acl_.assign(acl_size_, 0);
    auto* acl = reinterpret_cast<ACL*>(acl_.data());
    ::InitializeAcl(acl, acl_size_, ACL_REVISION_DS);
    for (Entry& entry : denied_)
        ::AddAccessDeniedAceEx(acl, ACL_REVISION_DS, entry.ace_flags, entry.access, entry.sid.data());
    for (Entry& entry : allowed_)
        ::AddAccessAllowedAceEx(acl, ACL_REVISION_DS, entry.ace_flags, entry.access, entry.sid.data());
    return acl;
}

VSecurityAttributes::VSecurityAttributes(ACL* dacl) {
    ::InitializeSecurityDescriptor(&descriptor_, SECURITY_DESCRIPTOR_REVISION);
    SetOwner(GetCurrentUserSid());
    SetDacl(dacl);
}

bool VSecurityAttributes::SetOwner(VSid sid) {
    if (sid.empty()) return false;
    owner_ = std::move(sid);
    return ::SetSecurityDescriptorOwner(&descriptor_, owner_.data(), FALSE);
}

bool VSecurityAttributes::SetGroup(VSid sid) {
    if (sid.empty()) return false;
    group_ = std::move(sid);
    return ::SetSecurityDescriptorGroup(&descriptor_, group_.data(), FALSE);
}

}  // namespace oldpack
