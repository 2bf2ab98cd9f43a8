/*
 * Makes a folder for one test under the system's temporary folder and deletes it with the object.
 * The overloads of `Write` end in the one for text, which, like `Read`, works in binary, so that
 * line ends stay as they are.
 */
#include "support/scratch_folder.h"

#include <algorithm>
#include <fstream>

#include "abi/win32.h"
#include "resource_compiler/compiler.h"

namespace fs = std::filesystem;

ScratchFolder::ScratchFolder() {
    static int count = 0;
    // The process number keeps test programs that run at the same time apart, the count the
    // folders within one, as in "tessera-test-4120-2".
    const std::wstring name =
        L"tessera-test-" + std::to_wstring(::GetCurrentProcessId()) + L"-" + std::to_wstring(++count);
    path_ = (fs::temp_directory_path() / name).wstring() + L'\\';
    // Process numbers come round again, so an earlier run may have left a folder of this name.
    std::error_code ignored;
    fs::remove_all(path_, ignored);
    fs::create_directory(path_);
}

ScratchFolder::~ScratchFolder() {
    std::error_code ignored;
    // Windows does not remove a folder that is a process's current one, so leave it first. Errors
    // are dropped, since an exception out of a destructor ends the program.
    fs::current_path(outer_current_folder_, ignored);
    fs::remove_all(path_, ignored);
}

std::wstring ScratchFolder::Write(std::wstring_view name, std::string_view contents) const {
    const fs::path path = Path(name);
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary).write(contents.data(), std::ssize(contents));
    return path;
}

std::wstring ScratchFolder::Write(std::wstring_view name, std::span<const uint8_t> contents) const {
    return Write(name, std::string(contents.begin(), contents.end()));
}

std::wstring ScratchFolder::WriteResources(std::wstring_view name, std::string_view source) const {
    return Write(name, CompileResources(source));
}

std::string ScratchFolder::Read(std::wstring_view name) const {
    std::ifstream file(fs::path(Path(name)), std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

std::vector<std::wstring> ScratchFolder::Names() const {
    std::vector<std::wstring> names;
    for (const fs::directory_entry& entry : fs::directory_iterator(path_))
        names.push_back(entry.path().filename());
    // The iterator promises no order.
    std::ranges::sort(names);
    return names;
}

std::vector<uint8_t> CompileResources(std::string_view source) {
    const std::string name = "test.rsrc";
    // The reader answers with `source` whatever name it is asked for; "test.rsrc" is no file on
    // the disk.
    return resource_compiler::Compile({&name, 1}, [&](const std::string&) { return std::string(source); });
}
