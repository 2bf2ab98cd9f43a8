#include <vector>

#include "model/formula/code/recent_formulas.h"
#include "model/formula/formula_cell.h"
#include "model/language_error.h"
#include "model/stored_data.h"
#include "values/streams/stream.h"
#include "values/value.h"

namespace {

constexpr int16_t kVersionWithResult = 2;
constexpr int16_t kVersionWithVolatileCount = 3;
constexpr int16_t kCurrentVersion = 3;

/// Kept apart from those that were compiled: a document may hold another program for the same tokens.
tsRecentFormulas gReadFormulas;

/// Lets formulas share their code as they did before they were stored.
tsEncodedFormula Shared(const tsEncodedFormula& code) {
    if (tsEncodedFormula known = gReadFormulas.Find(code.TokenWords()); known == code) return known;
    gReadFormulas.Remember(code);
    return code;
}

/// A formula that cannot be read is an error of its cell alone.
tsEncodedFormula ReadCode(VStream& stream, tsFormulaError& error) {
    const int32_t size = stream.GetLong();
    if (size <= 0) return {};
    if (!stream.Require(size)) throw tsLanguageError(kErrorDamagedData);

    std::vector<uint8_t> bytes(size);
    stream.GetBlock(bytes.data(), size);
    const std::optional<tsEncodedFormula> code = tsEncodedFormula::FromStoredBlock(bytes, stream.NeedsSwap());
    if (!code) error = tsFormulaError::kUnexpectedToken;
    return code ? Shared(*code) : tsEncodedFormula();
}

uint32_t CountVolatileTokens(const tsEncodedFormula& code) {
    uint32_t count = 0;
    for (const tsToken token : code.Tokens()) count += IsVolatileToken(token.Code());
    return count;
}

}  // namespace

tsCellFormula::tsCellFormula(tsCellPosition position, VStream& stream) : tsCellFormula() {
    const int16_t version = ReadVersion(stream, kCurrentVersion);
    const uint32_t unresolved_count = stream.GetUnsignedLong();
    uint32_t volatile_count = version >= kVersionWithVolatileCount ? stream.GetUnsignedLong() : 0;
    auto error = static_cast<tsFormulaError>(stream.GetUnsignedLong());
    const bool in_error = error != tsFormulaError::kNone;

    if (in_error || version >= kVersionWithResult) SetResult(stream.GetValue());
    const ValueKind kind = GetResult().GetKind();
    if (kind == ValueKind::kEmpty) SetResult({});
    // Older documents hold whole numbers, which only a recalculation would turn into the reals that they are
    // now.
    if (kind == ValueKind::kWord || kind == ValueKind::kLong)
        SetResult(tsHeldValue(GetResult().GetView()->GetReal()));
    if (!in_error || version >= kVersionWithResult) code_ = ReadCode(stream, error);
    CheckStream(stream);
    if (version < kVersionWithVolatileCount) volatile_count = CountVolatileTokens(code_);
    SetTokenCounts(unresolved_count, volatile_count);

    if (error == tsFormulaError::kNone) return;
    if (GetResult() || code_ || !in_error) {
        KeepSyntaxError(error, GetResult() ? KeptText() : GetFormulaText(position));
    } else {
        SetTokenCounts(0, 0);
    }
}

void tsCellFormula::WriteToStream(VStream& stream) const {
    stream.PutLong(static_cast<int32_t>(kFormulaCellCode));
    stream.PutWord(kCurrentVersion);
    stream.PutLong(static_cast<int32_t>(GetExtras().unresolved_count));
    stream.PutLong(static_cast<int32_t>(GetExtras().volatile_count));
    stream.PutLong(static_cast<int32_t>(GetSyntaxError()));

    // A host method may answer a kind that no stream gives back; that result is computed again.
    const tsHeldValue& result = GetResult();
    if (result && !WillTryAgain() && IsStorableKind(result.GetKind())) {
        WriteValue(*result.GetView(), stream);
    } else {
        stream.PutValue(VEmpty());
    }

    const std::vector<uint8_t> block = code_.ToStoredBlock(stream.NeedsSwap());
    stream.PutLong(static_cast<int32_t>(block.size()));
    stream.PutBlock(block);
}
