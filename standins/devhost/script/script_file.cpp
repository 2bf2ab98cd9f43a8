#include "devhost/script/script_file.h"

#include <io.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <stdexcept>

#include "abi/win32.h"
#include "devhost/encoding.h"

namespace devhost {
namespace {

constexpr size_t kBlockSize = 64 * 1024;

void Write(DWORD stream, std::string_view bytes) {
    DWORD written = 0;
    while (!bytes.empty() && ::WriteFile(::GetStdHandle(stream), bytes.data(),
                                         static_cast<DWORD>(bytes.size()), &written, nullptr)) {
        bytes.remove_prefix(written);
    }
}

/// Output is written in blocks, and before every report, so that the two streams stay in order.
class Console final : public ScriptListener {
public:
    explicit Console(std::string name) : name_(std::move(name)) {}
    ~Console() override { Flush(); }

    void Print(std::string_view line) override {
        output_.append(line).push_back('\n');
        if (output_.size() >= kBlockSize) Flush();
    }
    void LanguageError(int line, int code, std::string_view text) override {
        Report(line, "error " + std::to_string(code) + ": ", text);
    }
    void Alert(int line, std::string_view text) override { Report(line, "alert: ", text); }
    void Mistake(int line, std::string_view text) override { Report(line, "", text); }

private:
    void Flush() {
        Write(STD_OUTPUT_HANDLE, output_);
        output_.clear();
    }

    void Report(int line, const std::string& label, std::string_view text) {
        Flush();
        std::string report = name_ + ":" + std::to_string(line) + ": " + label + std::string(text) + "\n";
        std::ranges::replace(report, '\r', ' ');
        Write(STD_ERROR_HANDLE, report);
    }

    std::string name_;
    std::string output_;
};

std::string ReadWhole(const std::wstring& path) {
    const auto close = [](FILE* open) { std::fclose(open); };
    const std::unique_ptr<FILE, decltype(close)> file(::_wfopen(path.c_str(), L"rb"));
    // A file is read in one go, and a pipe in growing blocks.
    const int64_t known_size = file ? std::max<int64_t>(::_filelengthi64(::_fileno(file.get())), 0) : 0;
    std::string bytes;
    while (file && !std::feof(file.get()) && !std::ferror(file.get())) {
        const size_t start = bytes.size();
        bytes.resize(std::max<size_t>(known_size, 2 * start) + kBlockSize);
        bytes.resize(start + std::fread(&bytes[start], 1, bytes.size() - start, file.get()));
    }
    if (!file || std::ferror(file.get()))
        throw std::runtime_error("cannot read " + Encode(path, Encoding::kUtf8));
    return bytes;
}

}  // namespace

ScriptOutcome RunScriptFile(Host& host, const std::wstring& path) {
    return RunScriptOnConsole(host, ReadWhole(path), Encode(path, Encoding::kUtf8));
}

ScriptOutcome RunScriptOnConsole(Host& host, std::string_view script, std::string name) {
    Console console(std::move(name));
    return RunScript(host, script, console);
}

}  // namespace devhost
