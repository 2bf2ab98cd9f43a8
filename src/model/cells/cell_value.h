#pragma once

#include "model/cells/cell_data.h"
#include "model/cells/held_value.h"

/// A cell that holds a constant.
class tsCellValue final : public tsCellData {
public:
    /// `value` may be null.
    explicit tsCellValue(std::unique_ptr<VValue> value) : value_(std::move(value)) {}
    explicit tsCellValue(double number) : value_(number) {}
    /// Reads what follows the kind's code. Throws `tsLanguageError`.
    explicit tsCellValue(VStream& stream);
    tsCellValue(const tsCellValue& other);

    /// The constant as it is stored, or null.
    [[nodiscard]] tsHeldValue::View GetValue() const { return value_.GetView(); }

    std::unique_ptr<tsCellData> Clone() const override { return std::make_unique<tsCellValue>(*this); }
    bool IsValue() const override { return true; }

    ValueKind GetValueKind(tsTessera&, tsCellPosition) override { return value_.GetKind(); }
    /// A text that reads as a number, date or boolean gets a leading apostrophe, unless the style forces
    /// text.
    std::unique_ptr<VValue> GetValueCopy(tsTessera& sheet, tsCellPosition position) override;
    /// The constant if it is a real; else none.
    std::optional<double> GetNumber(tsTessera&, tsCellPosition) override { return PeekNumber(); }
    std::optional<double> PeekNumber() const override { return value_.GetReal(); }
    std::optional<VText> GetEditText(tsTessera&, tsCellPosition) override;
    VText GetDisplayText(tsTessera& sheet, tsCellPosition, const tsCellStyle& style) override;
    void GetHostValue(tsTessera&, HostValue& out) override;
    void WriteToStream(VStream& stream) const override;
    void Draw(const tsCellDrawing& drawing) override;

private:
    tsHeldValue value_;
};

/// The constant as the cell holds it; none in any other cell. `GetValueCopy` hands out a text such as 007
/// with an apostrophe, which is no part of it.
[[nodiscard]] inline tsHeldValue::View ConstantIn(const tsCellData* cell) {
    return cell && cell->IsValue() ? static_cast<const tsCellValue*>(cell)->GetValue() : tsHeldValue::View();
}
