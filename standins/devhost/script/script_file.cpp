/*
 * Feeds a script file to RunScript in blocks of whole lines and writes what the script says to the
 * standard streams. LineReader answers with views into its one buffer, so an answer is used up
 * before the next is asked for. Console gathers printed lines for standard output and sends
 * reports to standard error. A second console, which holds nothing back, stays in the ScriptState
 * for methods called after the script.
 */
#include "devhost/script/script_file.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <stdexcept>
#include <vector>

#include "abi/win32.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/person/absent_person.h"
#include "devhost/script/script_state.h"

namespace devhost {
namespace {

constexpr size_t kBlockSize = 64 * 1024;

// WriteFile may take fewer bytes than it is given, so the loop drops what has been written and
// offers the rest. A failed call ends it.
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
    // With a block size of 0 the test in Print holds after every line, which makes the console a
    // live one.
    Console(std::string name, size_t block_size) : name_(std::move(name)), block_size_(block_size) {}
    ~Console() override { Flush(); }

    void Print(std::string_view line) override {
        output_.append(line).push_back('\n');
        if (output_.size() >= block_size_) Flush();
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
        // On a terminal a carriage return would go back to the start of the line and let the rest
        // overwrite it.
        std::ranges::replace(report, '\r', ' ');
        Write(STD_ERROR_HANDLE, report);
    }

    std::string name_;
    size_t block_size_;
    std::string output_;
};

/// Reads a file through one buffer, which grows only for a line that is longer.
class LineReader {
public:
    explicit LineReader(const std::wstring& path) : path_(path), file_(::_wfopen(path.c_str(), L"rb")) {
        if (!file_) Fail();
    }

    /// The next lines of the file, as a ScriptSource answers them.
    std::string_view NextLines() {
        size_t size = unfinished_line_.size();
        // The unfinished line lies in this same buffer, so it moves to the front before fread
        // writes over it. This is what ends the life of the previous answer.
        std::ranges::copy(unfinished_line_, buffer_.begin());
        while (true) {
            size += std::fread(&buffer_[size], 1, buffer_.size() - size, file_.get());
            if (std::ferror(file_.get())) Fail();
            const std::string_view bytes(buffer_.data(), size);
            // Past the error check, fread comes up short only at the end of the file. A file that
            // just fills the buffer needs one more call, which reads 0 bytes.
            const bool is_last = size < buffer_.size();
            // Without a line break rfind gives npos, and adding 1 wraps it to 0: no whole line
            // yet. At the end of the file the last line needs no break.
            const size_t end = is_last ? size : bytes.rfind('\n') + 1;
            if (is_last || end > 0) {
                unfinished_line_ = bytes.substr(end);
                return bytes.substr(0, end);
            }
            buffer_.resize(2 * size);
        }
    }

private:
    struct Closer {
        void operator()(FILE* file) const { std::fclose(file); }
    };

    [[noreturn]] void Fail() const {
        throw std::runtime_error("cannot read " + Encode(path_, Encoding::kUtf8));
    }

    std::wstring path_;
    std::unique_ptr<FILE, Closer> file_;
    std::vector<char> buffer_ = std::vector<char>(kBlockSize);
    /// What follows the last answer in the buffer.
    std::string_view unfinished_line_;
};

}  // namespace

ScriptOutcome RunScriptFile(Host& host, const std::wstring& path) {
    // Opened first, so that a missing file throws before the host's state changes.
    LineReader reader(path);
    const std::string name = Encode(path, Encoding::kUtf8);
    host.Get<ScriptState>().idle_listener = NewLiveConsole(name);
    Console console(name, kBlockSize);
    const AbsentPerson nobody(host);
    return RunScript(
        host, [&] { return reader.NextLines(); }, console);
}

std::unique_ptr<ScriptListener> NewLiveConsole(std::string name) {
    return std::make_unique<Console>(std::move(name), 0);
}

}  // namespace devhost
