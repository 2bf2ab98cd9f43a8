// resource_compiler OUTPUT.rsr SOURCE...

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "abi/win32.h"
#include "resource_compiler/compiler.h"

namespace {

constexpr int kUsageStatus = 2;

std::vector<std::filesystem::path> GetArguments() {
    int count = 0;
    // The wide command line keeps characters that the narrow code page cannot hold. The first word
    // is the program itself and is left out.
    wchar_t** words = ::CommandLineToArgvW(::GetCommandLineW(), &count);
    std::vector<std::filesystem::path> arguments(words + 1, words + count);
    ::LocalFree(words);
    return arguments;
}

std::optional<std::string> ReadSource(const std::string& path) {
    // The path holds UTF-8 bytes. Passing them as a u8string makes the library decode them as such
    // and not in the narrow system encoding.
    std::ifstream file(std::filesystem::path(std::u8string(path.begin(), path.end())), std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

void WriteOutput(const std::filesystem::path& path, const std::vector<uint8_t>& bytes) {
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    // Closing flushes the remaining bytes, so a late write error is seen by the check below. The
    // destructor would drop it.
    file.close();
    if (!file) throw std::runtime_error("error: cannot write " + path.string());
}

}  // namespace

int main() {
    const std::vector<std::filesystem::path> arguments = GetArguments();
    if (arguments.size() < 2) {
        std::fputs("usage: resource_compiler OUTPUT.rsr SOURCE...\n", stderr);
        return kUsageStatus;
    }
    try {
        std::vector<std::string> sources;
        for (const std::filesystem::path& source : std::span(arguments).subspan(1)) {
            const std::u8string path = source.u8string();
            sources.emplace_back(path.begin(), path.end());
        }
        // Compile runs before WriteOutput opens the file, so an error in a source leaves an
        // earlier output as it was.
        WriteOutput(arguments.front(), resource_compiler::Compile(sources, ReadSource));
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return EXIT_FAILURE;
    }
}
