/*
 * Writes a resource line by line, where the keyword of a line says how its arguments are stored.
 * EncodePlainData walks the lines and EncodeValue writes one argument, so "u8 1 2 3" gives three
 * bytes.
 */
#include "resource_compiler/encoders/encoders.h"

namespace resource_compiler {
namespace {

constexpr size_t kMaxRun = 1 << 20;
constexpr size_t kMaxFieldSize = 256;

void EncodeValue(const Statement& line, const Value& value, Output& output) {
    const std::string& form = line.Keyword();
    if (form == "u8") return output.U8(value.U8());
    if (form == "u16") return output.U16(value.U16());
    if (form == "u32") return output.U32(value.U32());
    if (form == "zeros") return output.Zeros(value.Number(0, kMaxRun));
    if (form == "text") return output.Chars(value.Text(kMaxRun));
    if (form != "string") line.Fail("expected u8, u16, u32, zeros, text or string");
    // With a size, the string fills a fixed field. Other forms never look at the size field, so
    // there it stays marked as unused.
    if (const Value* size = line.FindField("size"))
        return output.CountedField(value, size->Number(1, kMaxFieldSize));
    output.CountedString(value.Text());
}

}  // namespace

void EncodePlainData(const Statement& resource, Output& output) {
    for (const Statement& line : resource.Block()) {
        size_t index = 0;
        // The body runs at least once, so a line without arguments fails in Argument instead of
        // writing nothing.
        do {
            EncodeValue(line, line.Argument(index), output);
        } while (++index < line.CountArguments());
    }
}

}  // namespace resource_compiler
