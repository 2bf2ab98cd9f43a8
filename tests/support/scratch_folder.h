#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// A new folder for one test, removed with all that it holds. Names are relative to it. The test ends in the
/// current folder that it began in, which a file dialog changes.
class ScratchFolder {
public:
    ScratchFolder();
    ~ScratchFolder();
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;

    /// Without a name, the folder's own path, which ends with a backslash.
    [[nodiscard]] std::wstring Path(std::wstring_view name = {}) const { return path_ + std::wstring(name); }

    /// Writes a file, for which it creates the folders on the way, and answers the file's path.
    std::wstring Write(std::wstring_view name, std::string_view contents = {}) const;
    std::wstring Write(std::wstring_view name, std::span<const uint8_t> contents) const;
    /// Compiles a source of the resource compiler.
    std::wstring WriteResources(std::wstring_view name, std::string_view source) const;

    [[nodiscard]] std::string Read(std::wstring_view name) const;
    /// What the folder holds at its top level, sorted.
    [[nodiscard]] std::vector<std::wstring> Names() const;

private:
    std::wstring path_;
    std::filesystem::path outer_current_folder_ = std::filesystem::current_path();
};

/// The resource file that a source of the resource compiler describes.
std::vector<uint8_t> CompileResources(std::string_view source);
