#pragma once

#include <array>
#include <cstdint>
#include <string_view>

/// The code pages that the languages of one script share. 0 means that there is none.
struct ScriptInfo {
    uint32_t windows_code_page;
    uint32_t mac_code_page;
    std::string_view name;
};

inline constexpr int32_t kScriptGroupCount = 17;
inline constexpr int32_t kWesternScriptGroup = 0;

/// By group number, with which the plug-in asks the host for conversion tables.
inline constexpr std::array<ScriptInfo, kScriptGroupCount> kScriptGroups = {{
    {1252, 10000, "us-european"},
    {932, 932, "japanese"},
    {950, 10002, "chinese traditional"},
    {936, 10008, "chinese simplified"},
    {949, 10003, "korean"},
    {1256, 10004, "arabic"},
    {1255, 10005, "hebrew"},
    {1253, 10006, "greek"},
    {1251, 10007, "cyrillic"},
    {1250, 10029, "eastern european"},
    {1250, 10082, "croatian"},
    {1252, 10079, "icelandic"},
    {0, 0, "farsi"},
    {1250, 10010, "romanian"},
    {874, 10021, "thai"},
    {1258, 0, "vietnamese"},
    {1254, 10081, "turkish"},
}};
