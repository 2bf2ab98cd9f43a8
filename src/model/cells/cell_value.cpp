/*
 * Implements a constant cell on top of a held value: views of it go to the code that formats,
 * draws, converts or saves, and copies go where the receiver needs its own. A cell without a value
 * yields no edit text, an empty display text and no drawing.
 */
#include "model/cells/cell_value.h"

#include "host/engine/engine.h"
#include "model/sheet_access.h"
#include "model/stored_data.h"
#include "model/styles/display_format.h"
#include "values/streams/stream.h"

namespace {
constexpr int16_t kVersion = 1;
constexpr OSType kNoValueCode = FourCC("NONE");
}  // namespace

tsCellValue::tsCellValue(VStream& stream) {
    ReadVersion(stream, kVersion);
    value_ = stream.GetValue();  // None for a kind that only later versions have.
    CheckStream(stream);
}

tsCellValue::tsCellValue(const tsCellValue& other) : tsCellData(other), value_(other.value_.GetCopy()) {}

std::unique_ptr<VValue> tsCellValue::GetValueCopy(tsTessera& sheet, tsCellPosition position) {
    if (value_.GetKind() != ValueKind::kString) return value_.GetCopy();

    // The kind check above guarantees an object behind the view, which the dereference and the
    // cast rely on.
    const tsHeldValue::View value = GetValue();
    const auto& text = static_cast<const VString&>(*value);
    if (!text.GuessValue() || sheet_access::GetCellStyle(sheet, position).formats.forced_text == tsFlag::kOn)
        return text.Clone();
    // The text 007 leaves as '007, while the stored constant stays 007.
    return std::make_unique<VText>(L'\'' + text.ToWide());
}

std::optional<VText> tsCellValue::GetEditText(tsTessera&, tsCellPosition) {
    if (!value_) return std::nullopt;
    return TextToEdit(*GetValue());
}

VText tsCellValue::GetDisplayText(tsTessera& sheet, tsCellPosition, const tsCellStyle& style) {
    VText text;
    if (value_) sheet_access::FormatValue(sheet, style.formats, *GetValue(), text);
    return text;
}

void tsCellValue::GetHostValue(tsTessera&, HostValue& out) {
    if (value_) gEngine->ValueToHostValue(*GetValue(), out);
}

void tsCellValue::WriteToStream(VStream& stream) const {
    stream.PutLong(kValueCellCode);
    stream.PutWord(kVersion);
    if (value_) {
        WriteValue(*GetValue(), stream);
    } else {
        // A cell without a value still writes a code, so the record has something where the reader
        // expects a value.
        stream.PutLong(kNoValueCode);
    }
}

void tsCellValue::Draw(const tsCellDrawing& drawing) {
    tsCellDrawing formatted = drawing;
    formatted.show_names = false;
    if (value_) sheet_access::DrawCellText(formatted, *GetValue());
}
