#include "devhost/language/expression.h"

#include <algorithm>
#include <charconv>
#include <cwctype>

#include "abi/host_array.h"
#include "devhost/database/database.h"
#include "devhost/database/values.h"
#include "devhost/formats/date_time_format.h"
#include "devhost/formats/display_format.h"
#include "devhost/host.h"
#include "devhost/language/language.h"
#include "devhost/services/variables.h"

namespace devhost {
namespace {

constexpr int kMaxNesting = 64;

struct StatementError {};

void Require(bool condition) {
    if (!condition) throw StatementError();
}

struct Comparison {
    std::wstring_view symbol;
    bool less, equal, greater;
};

constexpr Comparison kComparisons[] = {
    {L"<=", true, true, false}, {L">=", false, true, true}, {L"<", true, false, false},
    {L">", false, false, true}, {L"=", false, true, false}, {L"#", true, false, true},
};

bool IsNameCharacter(wchar_t character) {
    return std::iswalnum(character) || character == L'_' || character == L' ';
}

/// Evaluates while it reads. Without `runs` it touches no data and checks no types.
class Interpreter {
public:
    Interpreter(std::wstring_view text, Host& host, bool runs) : rest_(text), host_(host), runs_(runs) {}

    std::optional<Value> Statement() {
        try {
            Value value = Assignment() ? Value() : Expression();
            Require(Peek() == 0);
            return value;
        } catch (const StatementError&) {
            return std::nullopt;
        }
    }

private:
    struct Name {
        std::wstring_view text;
        Variables::Scope scope;
    };

    wchar_t Peek() {
        TakeWhile([](wchar_t character) { return character <= L' '; });
        return rest_.empty() ? 0 : rest_.front();
    }

    bool Accept(std::wstring_view symbol) {
        if (Peek() == 0 || !rest_.starts_with(symbol)) return false;
        rest_.remove_prefix(symbol.size());
        return true;
    }

    std::wstring_view TakeWhile(bool (*wanted)(wchar_t)) {
        const std::wstring_view taken(rest_.begin(), std::find_if_not(rest_.begin(), rest_.end(), wanted));
        rest_.remove_prefix(taken.size());
        return taken;
    }

    /// The text up to the mark, which is taken too.
    std::wstring_view TakeUpTo(wchar_t mark) {
        const std::wstring_view taken = rest_.substr(0, rest_.find(mark));
        Require(taken.size() < rest_.size());
        rest_.remove_prefix(taken.size() + 1);
        return taken;
    }

    /// A name, which may hold spaces.
    std::wstring_view TakeWords() {
        const std::wstring_view words = TakeWhile(IsNameCharacter);
        return words.substr(0, words.find_last_not_of(L' ') + 1);
    }

    Name TakeName() {
        const bool is_interprocess = Accept(L"<>") || Accept(L"\u25CA");
        return {TakeWords(), is_interprocess ? Variables::Scope::kInterprocess : Variables::Scope::kProcess};
    }

    /// A field's reference, of which the opening bracket has been taken.
    HostField TakeField() {
        std::wstring reference = L'[' + std::wstring(TakeUpTo(L']')) + L']';
        reference += TakeWords();
        const HostField field = host_.Get<Database>().FindReference(reference);
        Require(field.IsSet() || !runs_);
        return field;
    }

    Table& TableOf(HostField field) { return *host_.Get<Database>().FindTable(field.table); }

    /// False, with nothing read, when the statement is no assignment.
    bool Assignment() {
        const std::wstring_view start = rest_;
        const std::optional<HostField> field = Accept(L"[") ? std::optional(TakeField()) : std::nullopt;
        const Name name = field ? Name() : TakeName();
        if ((!field && name.text.empty()) || !Accept(L":=")) {
            rest_ = start;
            return false;
        }
        Value value = Expression();
        if (!runs_) return true;
        if (field) {
            Require(TableOf(*field).Set(field->field, std::move(value)));
        } else {
            host_.Get<Variables>().Set(name.text, std::move(value), name.scope);
        }
        return true;
    }

    Value Expression() {
        Value left = Sum();
        for (const Comparison& comparison : kComparisons) {
            if (!Accept(comparison.symbol)) continue;
            const Value right = Sum();
            Require(left.Kind() == right.Kind() || (IsText(left) && IsText(right)) ||
                    (IsNumber(left) && IsNumber(right)) || !runs_);
            const std::weak_ordering order = Compare(left, right);
            return Value::Boolean(order < 0   ? comparison.less
                                  : order > 0 ? comparison.greater
                                              : comparison.equal);
        }
        return left;
    }

    Value Sum() {
        for (Value left = Product();;) {
            if (Accept(L"+")) {
                const Value right = Product();
                left = IsText(left) && IsText(right) ? Value::Text(left.AsText() + right.AsText())
                                                     : Value::Real(Number(left) + Number(right));
            } else if (Accept(L"-")) {
                left = Value::Real(Number(left) - Number(Product()));
            } else {
                return left;
            }
        }
    }

    Value Product() {
        for (Value left = Operand();;) {
            if (Accept(L"*")) {
                left = Value::Real(Number(left) * Number(Operand()));
            } else if (Accept(L"/")) {
                const double divisor = Number(Operand());
                Require(divisor != 0 || !runs_);
                left = Value::Real(divisor != 0 ? Number(left) / divisor : 0);
            } else {
                return left;
            }
        }
    }

    double Number(const Value& value) const {
        Require(IsNumber(value) || !runs_);
        return value.AsReal();
    }

    Value Operand() {
        Require(++nesting_ <= kMaxNesting);
        Value value = Accept(L"-") ? Value::Real(-Number(Operand())) : Primary();
        --nesting_;
        return value;
    }

    Value Primary() {
        if (Accept(L"(")) return Enclosed(L")");
        if (Accept(L"\"")) return TextConstant();
        if (Accept(L"!")) return DateConstant();
        if (Accept(L"?")) return TimeOf(TakeUpTo(L'?'));
        if (Accept(L"[")) {
            const HostField field = TakeField();
            return runs_ ? TableOf(field).Get(field.field) : Value();
        }
        return std::iswdigit(Peek()) ? NumberConstant() : Named();
    }

    Value Enclosed(std::wstring_view closing) {
        Value value = Expression();
        Require(Accept(closing));
        return value;
    }

    /// Digits with colons are a time.
    Value NumberConstant() {
        if (rest_.substr(std::min(rest_.find_first_not_of(L"0123456789"), rest_.size())).starts_with(L':')) {
            return TimeOf(
                TakeWhile([](wchar_t character) { return character == L':' || std::iswdigit(character); }));
        }
        std::string ascii = Encode(rest_, Encoding::kAnsi);
        std::ranges::replace(ascii, UserNumberMarks().decimal_point, '.');
        double number = 0;
        const auto read = std::from_chars(ascii.data(), ascii.data() + ascii.size(), number);
        Require(read.ec == std::errc());
        rest_.remove_prefix(read.ptr - ascii.data());
        return Value::Real(number);
    }

    Value TextConstant() {
        constexpr std::wstring_view kEscapeLetters = L"trn";
        constexpr std::wstring_view kEscaped = L"\t\r\n";
        std::wstring text;
        for (; !rest_.starts_with(L'"'); rest_.remove_prefix(1)) {
            const bool is_escape = rest_.starts_with(L'\\');
            if (is_escape) rest_.remove_prefix(1);
            Require(!rest_.empty());
            const size_t letter = is_escape ? kEscapeLetters.find(rest_.front()) : std::wstring_view::npos;
            text += letter != std::wstring_view::npos ? kEscaped[letter] : rest_.front();
        }
        rest_.remove_prefix(1);
        return Value::Text(text);
    }

    Value DateConstant() {
        const auto date = ParseDate(Encode(TakeUpTo(L'!'), Encoding::kAnsi), UserDateStyle());
        Require(date.has_value());
        return Value::Date(*date);
    }

    static Value TimeOf(std::wstring_view text) {
        const std::optional<int32_t> seconds = ParseTime(Encode(text, Encoding::kAnsi), UserDateStyle());
        Require(seconds.has_value());
        return Value::Time(*seconds);
    }

    Value Named() {
        const Name name = TakeName();
        Require(!name.text.empty());
        if (Accept(L"{")) {
            const Value index = Enclosed(L"}");
            return runs_ ? Defined(Variable(name).Element(index.AsLong())) : Value();
        }

        std::vector<Value> arguments;
        if (Accept(L"(")) {
            do {
                arguments.push_back(Expression());
            } while (Accept(L";"));
            Require(Accept(L")"));
        }
        if (!runs_) return {};
        for (const Methods* methods : {&host_.Get<Language>().Commands(), &host_.Get<Methods>()}) {
            if (const int32_t number = methods->NumberOf(name.text)) return methods->Run(number, arguments);
        }
        Require(arguments.empty() && !IsHostArray(Variable(name).Kind()));
        return Defined(Variable(name));
    }

    const Value& Variable(const Name& name) {
        const Value* variable = host_.Get<Variables>().Find(name.text, name.scope);
        Require(variable != nullptr);
        return *variable;
    }

    static Value Defined(Value value) {
        Require(value.Kind() != HostKind::kUndefined);
        return value;
    }

    std::wstring_view rest_;
    Host& host_;
    bool runs_;
    int nesting_ = 0;
};

}  // namespace

std::optional<Value> RunStatement(std::wstring_view text, Host& host) {
    if (!IsStatement(text, host)) return std::nullopt;
    return Interpreter(text, host, /*runs=*/true).Statement();
}

bool IsStatement(std::wstring_view text, Host& host) {
    return Interpreter(text, host, /*runs=*/false).Statement().has_value();
}

}  // namespace devhost
