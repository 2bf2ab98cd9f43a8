/*
 * Turns the program's words into a CommandLine, refusing combinations outside the usage forms.
 */
#include "devhost/command_line.h"

#include "abi/win32.h"

namespace devhost {

std::optional<CommandLine> CommandLine::Parse(std::span<const std::wstring> arguments) {
    CommandLine line;
    for (size_t index = 0; index < arguments.size(); ++index) {
        if (arguments[index] == L"--window") {
            line.window = true;
            continue;
        }
        // A bare word is the document; an option redirects `path` and takes the word after it.
        std::optional<std::wstring>* path = &line.document;
        if (const std::wstring& option = arguments[index]; option.starts_with(L"--")) {
            if (option != L"--script" && option != L"--screenshot") return std::nullopt;
            path = option == L"--script" ? &line.script : &line.screenshot;
            ++index;
        }
        // Fails when an option ends the line without its value, or when the same slot is given
        // twice.
        if (index == arguments.size() || path->has_value()) return std::nullopt;
        *path = arguments[index];
    }
    if ((line.document && !line.HasArea()) || (line.window && line.screenshot)) return std::nullopt;
    return line;
}

std::vector<std::wstring> ProgramArguments() {
    int count = 0;
    wchar_t** words = ::CommandLineToArgvW(::GetCommandLineW(), &count);
    // The first word is the program's name; the texts are copied before their block is freed.
    std::vector<std::wstring> arguments(words + 1, words + count);
    ::LocalFree(words);
    return arguments;
}

}  // namespace devhost
