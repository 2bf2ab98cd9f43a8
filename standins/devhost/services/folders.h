#pragma once

#include <string>

namespace devhost {

class ServiceTable;

/// Where the host keeps its files. Every path of a folder ends with a backslash.
class Folders {
public:
    /// Makes a temporary folder for this run, which goes with all it holds when the run ends.
    Folders();
    Folders(const Folders&) = delete;
    Folders& operator=(const Folders&) = delete;
    ~Folders();

    void AddServices(ServiceTable& services);

    [[nodiscard]] const std::wstring& RunFolder() const { return run_folder_; }
    /// At first inside the run's folder. Another is made if it is missing.
    [[nodiscard]] const std::wstring& PreferencesFolder() const { return preferences_folder_; }
    void SetPreferencesFolder(std::wstring folder);

    /// The folder of the database, where relative paths of documents start and templates are kept.
    /// At first the current folder.
    [[nodiscard]] const std::wstring& DatabaseFolder() const { return database_folder_; }
    void SetDatabaseFolder(std::wstring folder) { database_folder_ = std::move(folder); }
    /// The database lives in memory: no such file exists.
    [[nodiscard]] std::wstring DatabaseFile() const;

private:
    std::wstring run_folder_;
    std::wstring preferences_folder_;
    std::wstring database_folder_;
};

}  // namespace devhost
