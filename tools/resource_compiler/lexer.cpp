/*
 * Splits source text into punctuation and values for the parser. Peek skips whatever lies between
 * tokens, and Take and TakeValue go through it before they consume anything. The unread rest of
 * the source and the current line are the whole state, and the source must outlive the lexer,
 * which holds just a view of it. Quoted text is converted from UTF-8 to Mac Roman, one byte per
 * character, and errors are thrown with the current location.
 */
#include "resource_compiler/lexer.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <optional>

#include "abi/win32.h"

namespace resource_compiler {
namespace {

constexpr UINT kMacRomanCodePage = 10000;
constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
// The two lists run in parallel: "r" is at index 3 here, and index 3 below is the carriage return.
// Change them together.
constexpr std::string_view kEscapeLetters = "\\\"'rnt0";
constexpr char kEscapedCharacters[] = "\\\"'\r\n\t\0";

std::optional<std::string> ToMacRoman(std::string_view utf8) {
    // The Windows conversions treat a length of zero as an error, so empty text is answered here.
    if (utf8.empty()) return std::string();
    const int size = static_cast<int>(utf8.size());
    // UTF-8 never yields more UTF-16 units than it has bytes, so this size is enough.
    std::wstring wide(size, 0);
    const int length =
        ::MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, utf8.data(), size, wide.data(), size);
    std::string mac(length, 0);
    BOOL lossy = FALSE;
    // Best fit is off, so a character that Mac Roman lacks sets the lossy flag instead of turning
    // into a similar one. Invalid UTF-8 leaves a length of 0, which makes this call fail too.
    const int converted = ::WideCharToMultiByte(kMacRomanCodePage, WC_NO_BEST_FIT_CHARS, wide.data(), length,
                                                mac.data(), length, nullptr, &lossy);
    return converted == 0 || lossy ? std::nullopt : std::optional(mac);
}

std::optional<int64_t> ParseNumber(std::string_view text) {
    const bool hexadecimal = text.starts_with("0x");
    if (hexadecimal) text.remove_prefix(2);
    int64_t number = 0;
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, number, hexadecimal ? 16 : 10);
    // The whole text has to be used up, so "12ab" is refused, as is a number too large for 64
    // bits.
    return result.ec == std::errc() && result.ptr == end ? std::optional(number) : std::nullopt;
}

// The bar belongs to a word so that joined flags such as "a|b" arrive as one value. The minus sign
// allows negative numbers.
bool IsBareCharacter(char character) {
    return std::isalnum(static_cast<unsigned char>(character)) || character == '_' || character == '-' ||
           character == '|';
}

}  // namespace

Lexer::Lexer(std::string_view source, std::string file) : rest_(source), where_{std::move(file), 1} {
    if (rest_.starts_with(kByteOrderMark)) rest_.remove_prefix(kByteOrderMark.size());
    // Peek uses the zero character to report the end, so one inside the source would silently cut
    // it short.
    if (rest_.find(kEnd) != std::string_view::npos) Fail("this is not a text file");
}

// A line end is not skipped but returned, because it ends a statement.
char Lexer::Peek() {
    while (!rest_.empty()) {
        const char next = rest_.front();
        if (next == ' ' || next == '\t' || next == '\r') {
            rest_.remove_prefix(1);
        } else if (next == '#') {
            // The line end after a comment stays in place, so it still ends the statement and is
            // counted by Take.
            rest_.remove_prefix(std::min(rest_.find('\n'), rest_.size()));
        } else if (rest_.starts_with("\\\n") || rest_.starts_with("\\\r\n")) {
            rest_.remove_prefix(rest_.find('\n') + 1);
            ++where_.line;
        } else {
            return next;
        }
    }
    return kEnd;
}

bool Lexer::Take(char token) {
    if (Peek() != token) return false;
    rest_.remove_prefix(1);
    if (token == '\n') ++where_.line;
    return true;
}

Value Lexer::TakeValue() {
    if (Peek() == '"') {
        // Texts joined by a plus sign become one value: "ab" + "cd" gives abcd.
        Value text{Value::Kind::kText, 0, TakeQuoted('"'), where_};
        while (Take('+')) text.text += TakeQuoted('"');
        return text;
    }
    if (Peek() == '\'') {
        const std::string characters = TakeQuoted('\'');
        if (characters.size() != sizeof(OSType)) Fail("a code has four characters");
        OSType code = 0;
        // The cast keeps characters above 0x7F from being sign-extended over the bytes already
        // collected. The code 'STR ' becomes 0x53545220.
        for (char character : characters) code = code << 8 | static_cast<uint8_t>(character);
        return {Value::Kind::kCode, code, {}, where_};
    }
    const std::string_view text = TakeBareText();
    // The text is not empty here, as TakeBareText would have failed. Anything that starts with a
    // digit, a minus sign or a bar must parse as a number.
    if (std::isalpha(text.front()) || text.front() == '_')
        return {Value::Kind::kWord, 0, std::string(text), where_};
    const std::optional<int64_t> number = ParseNumber(text);
    if (!number) Fail(std::string(text) + " is not a number");
    return {Value::Kind::kNumber, *number, {}, where_};
}

std::string Lexer::TakeQuoted(char quote) {
    if (!Take(quote)) Fail("expected a text");
    // Reads the source directly instead of through Peek, so spaces and "#" inside quotes are kept.
    // A text cannot run past the end of its line.
    const auto take_character = [&] {
        if (rest_.empty() || rest_.front() == '\n') Fail("the closing quote is missing");
        const char character = rest_.front();
        rest_.remove_prefix(1);
        return character;
    };
    std::string text;
    // The loop tests the raw character for the closing quote, and escapes are resolved in the
    // body, so an escaped quote does not end the text.
    for (char character = take_character(); character != quote; character = take_character()) {
        if (character == '\\') {
            const size_t escape = kEscapeLetters.find(take_character());
            if (escape == std::string_view::npos) Fail("unknown escape");
            character = kEscapedCharacters[escape];
        }
        text += character;
    }
    std::optional<std::string> mac = ToMacRoman(text);
    if (!mac) Fail("the text has a character that Mac Roman lacks");
    return std::move(*mac);
}

// Does not skip spaces itself: TakeValue has called Peek just before. The result is a view into
// the source.
std::string_view Lexer::TakeBareText() {
    const std::string_view text(rest_.begin(), std::ranges::find_if_not(rest_, IsBareCharacter));
    if (text.empty()) Fail("expected a value");
    rest_.remove_prefix(text.size());
    return text;
}

}  // namespace resource_compiler
