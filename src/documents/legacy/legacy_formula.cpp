/*
 * Translates the postfix code of an older formula into the text of a formula of today. `Converter`
 * reads one opcode at a time: operands go onto a stack as text, while operators and functions take
 * their operands off it and push the combined text. Each stacked operand remembers its outermost
 * operator, because older documents rank operators differently, and parentheses are added where
 * the text would otherwise be read in another order. Damaged or unknown code leaves a piece that
 * cannot compile, so the formula never passes for a complete one.
 */
#include "documents/legacy/legacy_formula.h"

#include <algorithm>
#include <vector>

#include "core/byte_reader.h"
#include "core/extended_real.h"
#include "documents/legacy/legacy_records.h"
#include "host/plugin_strings.h"
#include "model/formula/syntax/formula_text.h"
#include "model/formula/syntax/name_tables.h"
#include "model/host_syntax.h"
#include "values/hour.h"
#include "values/numbers.h"

namespace legacy {
namespace {

using enum tsFunction;

/// Stands for an operand that the code lacks. No formula that has it compiles.
constexpr std::wstring_view kMissing = L"()";

/// How tightly the formulas of today bind.
enum class Level { kComparison, kAdditive, kMultiplicative, kPower, kOperand };

// Holds two rankings. `precedence` decides which operand needs parentheses by the older rules, and
// `level` tells which operators share a rank today and so could regroup when written side by side.
struct Operator {
    uint8_t opcode;
    wchar_t symbol;
    int precedence;  ///< In older documents, where 1 binds tightest.
    Level level;
    /// The operators of its level that a right operand may have without parentheses: a+(b-c) is a+b-c.
    std::wstring_view regroups = {};
};
// Division binds tighter than multiplication here, and minus tighter than plus, though each pair
// shares a level. That is why a*b divided by c is written as (a*b)/c.
constexpr Operator kOperators[] = {
    {'^', L'^', 1, Level::kPower},
    {'/', L'/', 2, Level::kMultiplicative},
    {'*', L'*', 3, Level::kMultiplicative, L"*/"},
    {'&', L'&', 3, Level::kMultiplicative, L"&"},
    {'\\', L'\\', 3, Level::kMultiplicative},
    {0xD6, kDivisionSign, 3, Level::kMultiplicative},
    {'-', L'-', 4, Level::kAdditive},
    {'+', L'+', 5, Level::kAdditive, L"+-"},
    {'|', L'|', 5, Level::kAdditive, L"|"},
    {'<', L'<', 6, Level::kComparison},
    {'=', L'=', 6, Level::kComparison},
    {'>', L'>', 6, Level::kComparison},
    {0xAD, kNotEqualSign, 6, Level::kComparison},
    {0xB2, kLessEqualSign, 6, Level::kComparison},
    {0xB3, kGreaterEqualSign, 6, Level::kComparison},
};

// Says where a function's arguments come from: the stack, one range that follows the opcode in the
// code, or a count byte and that many ranges after it.
enum class Arguments { kOperands, kOneRange, kCountedRanges };

struct Function {
    uint8_t opcode;
    tsFunction function;
    Arguments arguments = Arguments::kOperands;
};
// clang-format off
constexpr Function kFunctions[] = {
    {'#', kIf}, {'I', kIf}, {'$', kText}, {'.', kArea}, {'0', kSubstring}, {'1', kAnnuityPresent},
    {'2', kPresentValue}, {'3', kAnnuityFuture}, {'4', kFutureValue}, {'5', kPayment}, {'6', kAnnuityPeriods},
    {'7', kGrowthPeriods}, {'8', kAnnuityRate}, {'9', kGrowthRate}, {'?', kLength}, {'@', kTan}, {'D', kNow},
    {'E', kIsEmpty}, {'N', kCurrentTime}, {'R', kRandom}, {'T', kType}, {'X', kExp}, {'a', kAbs},
    {'e', kEvaluate}, {'l', kLn}, {'r', kRound}, {'x', kCos}, {'y', kSin}, {0xAA, kAtan}, {0xB4, kAsin},
    {0xB9, kPi}, {0xC3, kSqrt}, {0xC4, kAddToDate}, {0xC5, kAcos},
    {'A', kAverage, Arguments::kOneRange},   {0x81, kAverage, Arguments::kCountedRanges},
    {'M', kMax, Arguments::kOneRange},       {0xF7, kMax, Arguments::kCountedRanges},
    {'S', kSum, Arguments::kOneRange},       {0xA7, kSum, Arguments::kCountedRanges},
    {'m', kMin, Arguments::kOneRange},       {0xB5, kMin, Arguments::kCountedRanges},
    {0xD7, kVariance, Arguments::kOneRange}, {0xB6, kStandardDeviation, Arguments::kCountedRanges},
};
// clang-format on

enum Opcode : uint8_t {
    // The byte after this opcode is dropped, so that it is not taken for an opcode itself.
    kSkipByte = '!',
    kNothing = 'i',
    kPercentOf = '%',
    kNegate = 0xD0,
    kLogicalNot = 0xC2,
    kCallMethod = 0xA9,
    kCallLookUp = 'L',
    kReference = 'c',
    kBoolean = 'B',
    kName = 'C',
    kString = 's',
    kOtherString = 'z',
    kHostField = 'F',
    kDateLiteral = 'd',
    kTimeLiteral = 't',
    kNumberLiteral = 'n',
};

// A piece of formula text with what is needed to place it inside a larger one. Without an
// outermost operator it counts as a single operand, such as a literal, a call or something in
// parentheses.
struct Operand {
    std::wstring text;
    const Operator* outermost = nullptr;
    std::wstring chain = {};  ///< The operators of the outermost one's level that stand in no parentheses.

    [[nodiscard]] int Precedence() const { return outermost ? outermost->precedence : 0; }
    [[nodiscard]] Level GetLevel() const { return outermost ? outermost->level : Level::kOperand; }
    // Looks at the text, so it also finds the sign of a negated operand, which has no outermost
    // operator.
    [[nodiscard]] bool HasSign() const { return text.starts_with(L'-'); }
    // Drops the operator and the chain too, since nothing outside can regroup what stands in
    // parentheses.
    void Enclose() { *this = {L'(' + text + L')'}; }
};

// True when the operand's operator binds more loosely than the outer one, as a+b (5) does under
// `*` (3). Powers and divisions, ranked 1 and 2, also enclose an operand of their own rank, so a/b
// divided by c becomes (a/b)/c.
bool YieldsTo(const Operand& operand, const Operator& outer) {
    constexpr int kFirstThatChains = 3;
    return outer.precedence < operand.Precedence() ||
           (outer.precedence == operand.Precedence() && outer.precedence < kFirstThatChains);
}

bool NeedsParenthesesOnLeft(const Operand& left, const Operator& outer) {
    // A leading sign takes in a whole product or power.
    const bool minds_sign =
        outer.level >= Level::kMultiplicative && outer.symbol != L'*' && outer.symbol != L'/';
    // With -2 raised to 2, the text must be (-2)^2, which is 4; -2^2 would be -4. Products and
    // quotients are spared because the sign gives the same result either way.
    return YieldsTo(left, outer) || (left.HasSign() && minds_sign);
}

bool NeedsParenthesesOnRight(const Operand& right, const Operator& outer) {
    constexpr std::wstring_view kTakeNoSign = L"^&|";
    if (YieldsTo(right, outer) || (right.HasSign() && kTakeNoSign.find(outer.symbol) != kTakeNoSign.npos))
        return true;
    // Checks the whole chain, not just the outermost operator. In a+(b|c+d) the outermost `+`
    // alone could regroup, but the `|` in the chain keeps the parentheses. For a-(b-c) they stay
    // because minus regroups nothing.
    return right.GetLevel() == outer.level &&
           right.chain.find_first_not_of(outer.regroups) != right.chain.npos;
}

/// By the function's item in the list of names, which shows its arguments.
size_t CountLegacyArguments(tsFunction function) {
    // One opening parenthesis stands for the first argument and each semicolon for a further one,
    // so a usage like F(a;b;c) gives 1 + 2 = 3.
    const std::wstring usage = PlugInString(kFunctionNameList, static_cast<int16_t>(function));
    return usage.ends_with(L"()") ? 0 : std::ranges::count(usage, L'(') + std::ranges::count(usage, L';');
}

template <typename Row, size_t kCount>
const Row* FindOpcode(const Row (&table)[kCount], uint8_t opcode) {
    const Row* found = std::ranges::find(table, opcode, &Row::opcode);
    return found == std::end(table) ? nullptr : found;
}

// Serves a single formula, since both the reader and the stack are used up by `Convert`.
class Converter {
public:
    Converter(std::string_view code, ByteOrder order, tsCellPosition cell)
        : code_(code.data(), code.size(), order), options_{cell, tsSyntax::kLocal, {}} {}

    std::wstring Convert() {
        bool is_known = true;
        while (is_known && !code_.AtEnd()) is_known = Step(code_.U8());
        // What comes before an unknown code may well compute, and would pass for the whole formula.
        if (!is_known || !code_.Ok()) Push(std::wstring(kMissing));
        // Operands that are left over stay apart: 1 and 2 must not become 12.
        return L'=' + PopList(stack_.size());
    }

private:
    /// False for an unknown opcode.
    bool Step(uint8_t opcode) {
        // The two tables are searched before the switch, so an opcode added to one of them must
        // not appear in the other or among the cases below.
        if (const Operator* found = FindOpcode(kOperators, opcode)) {
            Combine(*found);
            return true;
        }
        if (const Function* found = FindOpcode(kFunctions, opcode)) {
            CallFunction(*found);
            return true;
        }
        switch (opcode) {
            case kSkipByte: code_.Skip(1); break;
            case kNothing: break;
            // The result is pushed as a single operand, so a+b has to be enclosed first to give
            // (a+b)%.
            case kPercentOf: Push(PopEnclosed() + L'%'); break;
            case kNegate: Push(L'-' + PopEnclosed()); break;
            case kLogicalNot: CallNot(); break;
            case kCallMethod: CallMethod(); break;
            case kCallLookUp: CallLookUp(); break;
            default: return PushOperand(opcode);
        }
        return true;
    }

    bool PushOperand(uint8_t opcode) {
        std::wstring text;
        switch (opcode) {
            case kReference: WriteCellReference(text, ReadLegacyCellRef(), options_); break;
            case kBoolean: text = TextOf(VBoolean(code_.U8() != 0)).ToWide(); break;
            case kName: text = ReadName(); break;
            case kString:
            // Returns at once because `PushString` has already pushed the result; the push below
            // would add an empty operand.
            case kOtherString: PushString(ReadPrefixedText()); return true;
            // The braces guarantee that the two numbers are read from left to right.
            case kHostField: WriteFieldReference(text, {code_.I16(), code_.I16()}); break;
            case kDateLiteral: WriteDateLiteral(text, ReadDate()); break;
            case kTimeLiteral:
                // Keeps the time within a day: 90000 seconds become 3600, an hour past midnight.
                WriteTimeLiteral(text, static_cast<int32_t>(code_.I64() % kSecondsPerDay));
                break;
            case kNumberLiteral: WriteNumberLiteral(text, ReadNumber(), tsSyntax::kLocal); break;
            default: return false;
        }
        Push(std::move(text));
        return true;
    }

    void Push(std::wstring text) { stack_.push_back({std::move(text)}); }

    /// A literal cannot hold both kinds of quotes, so a string with both is joined from several.
    void PushString(std::wstring_view string) {
        // Each pass takes the text up to the first quote of the second kind. For it's "x" the
        // first literal holds it's and the space, the next one holds "x", and a plus joins them.
        // The first pass always runs, so an empty string still gives a literal.
        for (bool is_first = true; is_first || !string.empty(); is_first = false) {
            const size_t one = string.find_first_of(L"'\"");
            const size_t other =
                one == string.npos ? one : string.find(string[one] == L'"' ? L'\'' : L'"', one);
            std::wstring literal;
            WriteStringLiteral(literal, string.substr(0, other));
            Push(std::move(literal));
            if (!is_first) Combine(*FindOpcode(kOperators, '+'));
            string.remove_prefix(std::min(other, string.size()));
        }
    }

    Operand Pop() {
        // An operator that lacks an operand gets the piece that cannot compile, rather than
        // reading past the empty stack.
        if (stack_.empty()) return {std::wstring(kMissing)};
        Operand top = std::move(stack_.back());
        stack_.pop_back();
        return top;
    }

    /// In parentheses unless it is a single operand.
    std::wstring PopEnclosed() {
        Operand top = Pop();
        if (top.outermost) top.Enclose();
        return top.text;
    }

    std::wstring PopList(size_t count) {
        std::wstring list;
        // The top of the stack is the last argument, so each further one goes in front: with a and
        // b stacked, b is taken first and then a; before it.
        for (size_t taken = 0; taken < count; ++taken) list.insert(0, Pop().text + (taken > 0 ? L";" : L""));
        return list;
    }

    void Combine(const Operator& outer) {
        // The right operand was pushed last, so it comes off first. For a, b, `+`, c, `*` the
        // multiplication finds a+b on its left, encloses it and yields (a+b)*c.
        Operand right = Pop();
        Operand left = Pop();
        if (NeedsParenthesesOnLeft(left, outer)) left.Enclose();
        if (NeedsParenthesesOnRight(right, outer)) right.Enclose();
        Operand whole{left.text + outer.symbol + right.text, &outer, {outer.symbol}};
        // Must follow the enclosing above: an operand in parentheses is no longer of this level,
        // so its operators stay out of the chain.
        for (const Operand* part : {&left, &right}) {
            if (part->GetLevel() == outer.level) whole.chain += part->chain;
        }
        stack_.push_back(std::move(whole));
    }

    void PushCall(std::wstring_view name, const std::wstring& arguments) {
        // A call without arguments is written as the bare name, without parentheses.
        Push(arguments.empty() ? std::wstring(name) : std::wstring(name) + L'(' + arguments + L')');
    }

    void CallFunction(const Function& called) {
        // Only the chosen branch runs, so bytes are taken from the code only for functions that
        // keep ranges or a count there.
        PushCall(GetFunctionName(called.function),
                 called.arguments == Arguments::kOperands   ? PopList(CountLegacyArguments(called.function))
                 : called.arguments == Arguments::kOneRange ? ReadRanges(1)
                                                            : ReadRanges(code_.U8()));
    }

    void CallNot() {
        constexpr int kFirstWithoutSpace = 4;
        const Operand top = Pop();
        // The space depends on the older precedence: a*b (3) and single operands get it, a-b (4)
        // and looser ones do not.
        PushCall(std::wstring(GetFunctionName(kNot)) + (top.Precedence() < kFirstWithoutSpace ? L" " : L""),
                 top.text);
    }

    void CallMethod() {
        // The name is read in a statement of its own because it stands before the count of
        // arguments in the code.
        const VText name = MacText(code_.CountedString());
        PushCall(name, PopList(code_.U8()));
    }

    void CallLookUp() {
        // The key comes from the stack, while the two ranges follow in the code; the key is
        // written first.
        const std::wstring key = Pop().text;
        PushCall(GetFunctionName(kLookup), key + L';' + ReadRanges(2));
    }

    std::wstring ReadPrefixedText() {
        constexpr char kInterprocessMark = '\xC6';
        const std::string_view bytes = code_.CountedString();
        if (!bytes.starts_with(kInterprocessMark)) return MacText(bytes).ToWide();
        // The mark byte itself is cut off and replaced by the prefix that the host uses today.
        return gHostSyntax.interprocess_prefix + MacText(bytes.substr(1)).ToWide();
    }

    /// An underscore parts the name of another area from that of its cell.
    std::wstring ReadName() {
        std::wstring name = ReadPrefixedText();
        // Only the first underscore is replaced: A_b_c becomes A.b_c.
        if (const size_t underscore = name.find(L'_'); underscore != name.npos) name[underscore] = L'.';
        return name;
    }

    DateRecord ReadDate() {
        constexpr int16_t kFirstYear = 1904;
        VDate date;
        date.SetFromSecondsSinceYear(code_.I64(), kFirstYear);
        return date.GetDate();
    }

    double ReadNumber() {
        VExtended80 number = {};
        std::ranges::copy(code_.Bytes(number.size()), number.begin());
        // The conversion takes the most significant byte first, so numbers from little-endian
        // documents are turned around.
        if (code_.Order() != ByteOrder::kBigEndian) std::ranges::reverse(number);
        return Extended80ToDouble(number);
    }

    tsRefPart ReadPart() {
        // The top bit marks a relative part. 0xFFFF gives a relative -1, as shifting left drops
        // the mark and shifting back restores the sign; 0x0004 gives 4 without the mark.
        constexpr uint16_t kRelativeBit = 0x8000;
        const uint16_t word = code_.U16();
        // The other fifteen bits are a signed number.
        const int32_t value = static_cast<int16_t>(word << 1) >> 1;
        // Absolute numbers count from 0 in the code but from 1 in the result, so a stored 4
        // becomes 5. Relative ones are distances and stay as they are.
        return word & kRelativeBit ? tsRefPart{value, tsRefMode::kRelative}
                                   : tsRefPart{value + 1, tsRefMode::kAbsolute};
    }

    tsTokenCellRef ReadLegacyCellRef() {
        // The code keeps the row before the column, but the result takes the column first, so the
        // row is read ahead.
        const tsRefPart row = ReadPart();
        return {ReadPart(), row};
    }

    std::wstring ReadRanges(int count) {
        std::wstring list;
        // The count comes from the document, so the loop also ends once the code runs out;
        // `Convert` then marks the formula as incomplete.
        for (; count > 0 && code_.Ok(); --count) {
            const tsTokenCellRef first = ReadLegacyCellRef();
            const tsTokenCellRef second = ReadLegacyCellRef();
            if (!list.empty()) list += L';';
            WriteCellReference(list, first, options_);
            // A range whose corners are equal is written as a single cell.
            if (second != first) WriteCellReference(list += L':', second, options_);
        }
        return list;
    }

    VByteReader code_;
    const tsTextOptions options_;
    // Texts of the finished parts, the latest on top. Sound code leaves exactly one at the end.
    std::vector<Operand> stack_;
};

}  // namespace

// Each formula gets a fresh converter, so no operands carry over from one to the next.
std::wstring ConvertLegacyFormula(std::string_view code, ByteOrder order, tsCellPosition cell) {
    return Converter(code, order, cell).Convert();
}

}  // namespace legacy
