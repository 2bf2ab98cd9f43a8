/*
 * Turns a token sequence into a postfix program in one pass. Operands go to the program as they
 * are read, while operators wait on a stack until one that binds no tighter, or the end of the
 * expression, completes them. Each parenthesis or argument list opens a scope that hides the
 * operands and operators of the enclosing ones. Entries are offsets into the token words, mixed
 * with count markers and jumps. Errors travel as exceptions inside the parser and become an error
 * code in `BuildProgram`.
 */
#include "model/formula/syntax/parser.h"

#include <algorithm>
#include <memory_resource>

namespace {

using enum TSFormulaToken;

enum class Precedence : uint8_t { kEndOfExpression, kComparison, kAdditive, kMultiplicative, kTightest };

// Relies on the numeric order of the token codes, so a code added or moved there can change how
// operators bind. What falls in none of the ranges binds tightest.
Precedence PrecedenceOf(TSFormulaToken code) {
    if (code <= kLessEqual) return Precedence::kComparison;
    if (code <= kBar) return Precedence::kAdditive;
    if (code >= kTimes && code <= kAmpersand) return Precedence::kMultiplicative;
    return Precedence::kTightest;
}

bool IsPrefixOnly(TSFormulaToken code) {
    return code >= kTilde;
}

bool MayBePrefix(TSFormulaToken code) {
    return code == kPlus || code == kMinus || IsPrefixOnly(code);
}

[[noreturn]] void Fail(tsFormulaError error) {
    throw tsSyntaxError{error};
}

/// An operator-precedence parser that emits as it reduces. Nesting lives in `scopes_`, not on the call stack.
class Parser {
public:
    // Reading starts at the second token. The sequence must finish with `kEnd`, since nothing else
    // stops the reading.
    explicit Parser(std::span<const tsFormulaWord> tokens)
        : words_(tokens.data()), token_(tsToken(words_).Next()) {
        program_.reserve(tokens.size() + 1);
    }

    std::vector<tsProgramEntry> Parse() {
        // The formula itself is the outermost scope. Its end empties the stack and so ends the
        // loop; `kEnd` within an inner scope is an error.
        OpenScope(ScopeKind::kFormula);
        while (!scopes_.empty()) ReadToken();
        program_.push_back(kProgramEnd);
        return std::move(program_);
    }

private:
    enum class ScopeKind : uint8_t { kFormula, kParentheses, kArguments };

    /// An expression being read. What lies below its two bases belongs to the enclosing ones.
    struct Scope {
        // `operand_base` moves up with each finished argument, so that `OperandCount` sees just
        // the operands of the current one.
        ScopeKind kind;
        size_t operand_base;
        size_t operator_base;
        tsProgramEntry call;
        int32_t argument_count = 0;
    };

    struct PendingOperator {
        tsToken token;
        Precedence precedence;
        // Whether an operand stood before the operator, which makes it binary rather than a
        // prefix.
        bool has_left;
    };

    // The token's offset in words. `EmitCall` gets back to the token by adding it to `words_`.
    [[nodiscard]] tsProgramEntry EntryOf(tsToken token) const {
        return static_cast<tsProgramEntry>(token.Words() - words_);
    }
    [[nodiscard]] size_t OperandCount() const { return operands_.size() - scopes_.back().operand_base; }
    [[nodiscard]] bool HasOperator() const { return operators_.size() > scopes_.back().operator_base; }

    bool Accept(TSFormulaToken code) {
        if (token_.Code() != code) return false;
        token_ = token_.Next();
        return true;
    }

    void OpenScope(ScopeKind kind, tsProgramEntry call = 0) {
        scopes_.push_back({kind, operands_.size(), operators_.size(), call});
    }

    void ReadToken() {
        const tsToken token = token_;
        const TSFormulaToken code = token.Code();
        // Moved on before the token is handled, because `ReadOperand` looks at the token behind
        // it.
        token_ = token.Next();
        if (code == kPercent) return ReadPercent(token);
        if (IsOperatorToken(code)) return ReadOperator(token);
        if (code == kOpenParen || IsCallToken(code) || IsValueToken(code)) return ReadOperand(token);
        EndExpression(code);
    }

    void ReadOperand(tsToken token) {
        if (after_operand_) Fail(tsFormulaError::kOperatorExpected);
        if (token.Code() == kOpenParen) return OpenScope(ScopeKind::kParentheses);

        // An unknown name is a value by itself but a call when a parenthesis follows.
        const bool is_unknown_call = token.Code() == kUnknownName && token_.Code() == kOpenParen;
        if (IsValueToken(token.Code()) && !is_unknown_call) {
            operands_.push_back(program_.size());
            program_.push_back(EntryOf(token));
        } else if (Accept(kOpenParen) && !Accept(kCloseParen)) {
            return OpenScope(ScopeKind::kArguments, EntryOf(token));
        } else {
            // Reached both by a call without parentheses and by one with "()", whose two tokens
            // the condition above has taken.
            EmitCall(EntryOf(token), 0);
        }
        after_operand_ = true;
    }

    void ReadPercent(tsToken token) {
        if (OperandCount() == 0) Fail(tsFormulaError::kLeftOperandMissing);
        // Applied at once to the last operand, without waiting on the stack, so in 2^3% the
        // percent sign belongs to the 3.
        Emit(EntryOf(token), 1);
        after_operand_ = true;
    }

    // The precedence of equals completes the earlier operator first: 2^3^2 is (2^3)^2, or 64. In
    // 2*-3+4 the minus is raised to the level of the "*", so the "+" completes both and the result
    // is -2. In -2^2 the minus stays loose and gives -4.
    void ReadOperator(tsToken token) {
        PendingOperator pending{token, PrecedenceOf(token.Code()), after_operand_};
        if (pending.has_left || !MayBePrefix(token.Code())) {
            ReduceDownTo(pending.precedence);
        } else if (HasOperator()) {
            // A prefix begins the right operand of the operator before it: it completes nothing, and takes
            // in no more than that operator would.
            pending.precedence = std::max(pending.precedence, operators_.back().precedence);
        }
        operators_.push_back(pending);
        after_operand_ = false;
    }

    void ReduceDownTo(Precedence precedence) {
        for (; HasOperator() && operators_.back().precedence >= precedence; operators_.pop_back()) {
            const PendingOperator& pending = operators_.back();
            // Misuse shows up here, when the operator is completed: "+" alone lacks its operand,
            // "2+" is incomplete, "2~3" has a prefix between two operands, and "*3" lacks its left
            // one.
            if (OperandCount() == 0) Fail(tsFormulaError::kOperandMissing);
            if (pending.has_left) {
                if (OperandCount() == 1) Fail(tsFormulaError::kIncomplete);
                if (IsPrefixOnly(pending.token.Code())) Fail(tsFormulaError::kMisplacedPrefix);
                // Dropping the right operand's start joins it to the left one, whose start now
                // covers both and the operator emitted below.
                operands_.pop_back();
            } else if (!MayBePrefix(pending.token.Code())) {
                Fail(tsFormulaError::kLeftOperandMissing);
            }
            Emit(EntryOf(pending.token), pending.has_left ? 2 : 1);
        }
    }

    static bool Ends(ScopeKind kind, TSFormulaToken code) {
        if (kind == ScopeKind::kFormula) return code == kEnd;
        return code == kCloseParen || (code == kSeparator && kind == ScopeKind::kArguments);
    }

    void EndExpression(TSFormulaToken code) {
        Scope& scope = scopes_.back();
        if (!Ends(scope.kind, code)) Fail(tsFormulaError::kUnexpectedToken);
        // The lowest precedence completes every operator of this scope; the scope's base protects
        // those outside it.
        ReduceDownTo(Precedence::kEndOfExpression);
        if (OperandCount() == 0) Fail(tsFormulaError::kTooFewValues);
        if (OperandCount() > 1) Fail(tsFormulaError::kTooManyValues);

        ++scope.argument_count;
        // Hides the finished argument from the count of the next one. It remains on the stack for
        // `EmitCall`.
        ++scope.operand_base;
        after_operand_ = code != kSeparator;
        if (code == kSeparator) return;
        if (scope.kind == ScopeKind::kArguments) EmitCall(scope.call, scope.argument_count);
        // With the scope gone, its result counts as one operand of the enclosing scope.
        scopes_.pop_back();
    }

    void Emit(tsProgramEntry token, int32_t argument_count) {
        program_.push_back(MarkerOfCount(argument_count));
        program_.push_back(token);
    }

    /// Makes one operand of the call and its arguments, which are the last operands.
    void EmitCall(tsProgramEntry call, int32_t argument_count) {
        if (FunctionOf(tsToken(words_ + call).Code()) == tsFunction::kIf) return EmitIf(call, argument_count);
        // A count that has no marker of its own could be taken for something else in the program,
        // so it is refused.
        if (!IsCountMarker(MarkerOfCount(argument_count))) Fail(tsFormulaError::kTooManyValues);

        // Without arguments there is no operand to grow into the result, so one is started here.
        if (argument_count == 0) operands_.push_back(program_.size());
        if (argument_count > 1) ReverseOperands(argument_count);
        Emit(call, argument_count);
    }

    /// Puts the last `count` operands in the opposite order, each still in its own, and joins them.
    void ReverseOperands(int32_t count) {
        auto end = program_.end();
        for (;; operands_.pop_back()) {
            // Each operand is reversed by itself, then all of them together: a1 a2 b1 c1 c2
            // becomes a2 a1 b1 c2 c1 and then c1 c2 b1 a1 a2. The loop leaves before the last
            // `pop_back`, so one start remains for the whole. Jump distances within an operand are
            // relative and survive the move.
            const auto start = program_.begin() + operands_.back();
            std::reverse(start, end);
            end = start;
            if (--count == 0) break;
        }
        std::reverse(end, program_.end());
    }

    void EmitIf(tsProgramEntry call, int32_t argument_count) {
        constexpr int32_t kIfArguments = 3;
        constexpr size_t kJumpEntries = 2;
        if (argument_count < kIfArguments) Fail(tsFormulaError::kTooFewValues);
        if (argument_count > kIfArguments) Fail(tsFormulaError::kTooManyValues);

        // Only the last operand can be cut off the end of the program, so the else part has to be
        // taken before the then part. The condition stays.
        const std::vector<tsProgramEntry> else_part = TakeOperand();
        const std::vector<tsProgramEntry> then_part = TakeOperand();
        Emit(call, 1);
        // The order is condition, IF, distance, else part, jump, distance, then part. With an else
        // part of 3 entries the first distance is 1 + 3 + 2 = 6, counted from its own entry to the
        // first one of the then part.
        EmitSkipped(else_part, kJumpEntries);
        program_.push_back(kProgramJump);
        EmitSkipped(then_part, 0);
    }

    std::vector<tsProgramEntry> TakeOperand() {
        std::vector<tsProgramEntry> entries(program_.begin() + operands_.back(), program_.end());
        program_.resize(operands_.back());
        operands_.pop_back();
        return entries;
    }

    /// Emits `part` behind the distance that skips it and `extra` more entries.
    void EmitSkipped(const std::vector<tsProgramEntry>& part, size_t extra) {
        program_.push_back(static_cast<tsProgramEntry>(1 + part.size() + extra));
        program_.insert(program_.end(), part.begin(), part.end());
    }

    const tsFormulaWord* words_;
    tsToken token_;
    bool after_operand_ = false;
    std::vector<tsProgramEntry> program_;

    // The stacks of an ordinary formula fit in here, and take nothing from the heap.
    std::byte room_[1024];
    // Must be declared after its room and before the stacks that use it, so that it outlives them.
    // When the room is used up it takes more from the heap.
    std::pmr::monotonic_buffer_resource memory_{room_, sizeof room_};
    /// Where each begins in the program; it ends where the next begins.
    std::pmr::vector<size_t> operands_{&memory_};
    std::pmr::vector<PendingOperator> operators_{&memory_};
    std::pmr::vector<Scope> scopes_{&memory_};
};

}  // namespace

// Catches syntax errors only; a failed allocation, for one, passes through to the caller.
tsParsedFormula BuildProgram(std::span<const tsFormulaWord> tokens) {
    try {
        return {.program = Parser(tokens).Parse()};
    } catch (const tsSyntaxError& error) {
        return {.error = error.code};
    }
}
