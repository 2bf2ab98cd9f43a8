#include "values/intl/intl_root.h"

#include "abi/mac_layer/scripts.h"
#include "values/host_services.h"
#include "values/intl/converter_data.h"

namespace oldpack {

VIntlManagerRoot* gIntlRoot = nullptr;

namespace {

/// Belongs to the root.
VIntlMgr* gDefaultManager = nullptr;

}  // namespace

VIntlManagerRoot::VIntlManagerRoot(int32_t language)
    : double_byte_system_((mac::GetScriptFlags(mac::GetSystemScript()) & mac::kScriptIsSingleByte) == 0) {
    gIntlRoot = this;
    gDefaultManager = AddManager(kUserLanguage, language, kEnglishLanguage).Get();
}

VIntlManagerRoot::~VIntlManagerRoot() {
    gDefaultManager = nullptr;
    gIntlRoot = nullptr;
}

void VIntlManagerRoot::Activate() {
    keyboard_.LoadSettings();
    SetCurrent(kUserLanguage);
}

VRef<VIntlMgr> VIntlManagerRoot::GetConverter(int32_t language) {
    const VRef<VIntlMgr> manager = FindConverter(language);
    return manager ? manager : AddManager(language, language, gDefaultManager->GetLCID());
}

VRef<VIntlMgr> VIntlManagerRoot::FindConverter(int32_t language) const {
    const auto entry = managers_.find(language);
    return entry == managers_.end() ? nullptr : entry->second;
}

VRef<VIntlMgr> VIntlManagerRoot::AddManager(int32_t key, int32_t language, int32_t fallback_language) {
    const VRef<VIntlMgr> manager = MakeRef<VIntlMgr>();
    if (manager->Init(language) == kErrorIntlTableMissing) manager->Init(fallback_language);
    return managers_[key] = manager;
}

VRef<VIntlConverterData> VIntlManagerRoot::GetConverterData(int32_t script_group) {
    if (script_group < 0 || script_group >= kScriptGroupCount) return nullptr;
    VRef<VIntlConverterData>& data = converter_data_[script_group];
    if (!data) {
        if (const std::optional<ConversionTables> tables = BorrowConversionTables(script_group)) {
            data = MakeRef<VIntlConverterData>(script_group, *tables);
        }
    }
    return data;
}

void VIntlManagerRoot::SetDefault(int32_t language) {
    gDefaultManager = GetConverter(language).Get();
}

void VIntlManagerRoot::SetCurrent(int32_t language) {
    current_ = GetConverter(language);
    keyboard_.SetLanguage(language);
}

void InitIntl(int32_t language) {
    if (!gIntlRoot) gIntlRoot = new VIntlManagerRoot(language);
}

void DeinitIntl() {
    delete gIntlRoot;
}

VIntlMgr& GetDefaultIntlMgr() {
    if (gDefaultManager) return *gDefaultManager;
    static VIntlMgr without_tables;
    return without_tables;
}

VRef<VIntlMgr> GetIntlConverter(int32_t language) {
    return gIntlRoot ? gIntlRoot->GetConverter(language) : nullptr;
}

VRef<VIntlMgr> GetCurrentIntlMgr() {
    return gIntlRoot ? gIntlRoot->GetCurrent() : nullptr;
}

bool IsComplexScriptLanguage(int32_t language) {
    return gIntlRoot && gIntlRoot->GetConverter(language)->IsComplexScript();
}

bool IsRightToLeftLanguage(int32_t language) {
    return gIntlRoot && gIntlRoot->GetConverter(language)->IsRightToLeft();
}

bool IsDoubleByteLanguage(int32_t language) {
    return gIntlRoot && gIntlRoot->GetConverter(language)->IsDoubleByte();
}

}  // namespace oldpack
