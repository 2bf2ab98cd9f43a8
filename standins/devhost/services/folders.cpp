/*
 * Makes a temporary folder for the run, deletes it at the end, and answers the services that ask
 * for paths. An answer goes into a buffer that the caller gives or into the record's name field,
 * and a path that does not fit is refused in both. The path of the database file is only put
 * together from its folder, while the preferences folder is created when it is set.
 */
#include "devhost/services/folders.h"

#include <filesystem>

#include "devhost/encoding.h"
#include "devhost/service_table.h"

namespace devhost {
namespace {

namespace fs = std::filesystem;

// Appending an empty path adds a separator only where none ends the path, so "a\b" and "a\b\" both
// give "a\b\".
std::wstring WithBackslash(const fs::path& folder) {
    return (folder / "").native();
}

std::wstring MakeRunFolder() {
    const std::wstring stem = L"devhost-" + std::to_wstring(::GetCurrentProcessId()) + L"-";
    for (int attempt = 1;; ++attempt) {
        const fs::path folder = fs::temp_directory_path() / (stem + std::to_wstring(attempt));
        // The answer is false for a folder that already exists, perhaps left by an earlier process
        // with the same id, and the next number is tried. Other errors throw and so end the loop.
        if (fs::create_directory(folder)) return WithBackslash(folder);
    }
}

/// The buffer is in the third parameter and its size in the fourth.
void AnswerInBuffer(ServiceRecord& record, const std::string& path) {
    // The size counts the closing zero: a path of 9 characters needs a buffer of at least 10.
    char* buffer = ParamAddress<char>(record.param3);
    if (!buffer || std::ssize(path) >= record.param4) {
        record.error = kServiceFailed;
        return;
    }
    buffer[path.copy(buffer, path.size())] = '\0';
}

/// A path that the name field cannot hold is refused: cut or respelled, it would name another item.
void AnswerInName(ServiceRecord& record, const std::wstring& path) {
    const CountedText255 counted = ToCounted(path);
    record.name = FailUnless(Decode(counted) == path, record) ? counted : CountedText255{};
}

void DescribeFile(ServiceRecord& record, const std::wstring& path) {
    // The record carries the addresses of both values out of this call, so they are static.
    static constexpr int16_t kFound = 1;
    static uint8_t attributes[36] = {};
    AnswerInName(record, path);
    record.handle = attributes;
    record.param1 = AddressParam(&kFound);
    if (record.param3) AnswerInBuffer(record, Encode(path, Encoding::kMacRoman));
}

}  // namespace

Folders::Folders() : run_folder_(MakeRunFolder()), database_folder_(WithBackslash(fs::current_path())) {
    SetPreferencesFolder(run_folder_ + L"Preferences\\");
}

Folders::~Folders() {
    // With an error code the removal does not throw out of the destructor.
    std::error_code ignored;
    fs::remove_all(run_folder_, ignored);
}

void Folders::AddServices(ServiceTable& services) {
    services.Add(Service::kGetPreferencesFolder, [this](ServiceRecord& record) {
        AnswerInBuffer(record, Encode(PreferencesFolder(), Encoding::kAnsi));
    });
    for (Service service : {Service::kGetHostFilePath, Service::kGetHostFilePathAlt}) {
        services.Add(service, [this](ServiceRecord& record) { AnswerInName(record, DatabaseFile()); });
    }
    services.Add(Service::kGetHostFolderPath,
                 [this](ServiceRecord& record) { AnswerInName(record, run_folder_); });
    services.Add(Service::kGetFolderOfKind,
                 [this](ServiceRecord& record) { AnswerInName(record, database_folder_); });
    services.Add(Service::kDescribeHostFile,
                 [this](ServiceRecord& record) { DescribeFile(record, DatabaseFile()); });
}

void Folders::SetPreferencesFolder(std::wstring folder) {
    // Makes one level only, so the parent must exist. If this throws, the former folder stays in
    // force.
    fs::create_directory(folder);
    preferences_folder_ = std::move(folder);
}

std::wstring Folders::DatabaseFile() const {
    return database_folder_ + L"DevHost.db";
}

}  // namespace devhost
