#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "abi/mac_layer/memory.h"
#include "core/memory/memory_manager.h"
#include "core/value.h"
#include "host/engine/engine_types.h"
#include "values/strings/text.h"

namespace oldpack {

/// One piece of host data, a field or an expression that the host has compiled, with the formats in which
/// it is shown. An object that is neither is empty.
class VEngineObject : public VObject {
public:
    VEngineObject() = default;
    /// Empty when the host cannot compile the text.
    explicit VEngineObject(const VStringView& expression);
    explicit VEngineObject(HostField field, FieldNumbering numbering = FieldNumbering::kStored);
    /// `is_swapped` says that the expression was compiled on a machine of the other byte order.
    VEngineObject(mac::OwnedHandle compiled_expression, bool is_swapped);
    /// Reads the stored form. Anything else gives an empty object.
    explicit VEngineObject(std::span<const uint8_t> stored);
    explicit VEngineObject(VStream& stream);

    /// A record in the other byte order switches the stream's order for good.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;
    /// No handle on failure.
    [[nodiscard]] VOwnedHandle SaveToNewHandle() const;

    /// Booleans, dates, times and whatever has a format come as text. Null for an empty object, and when
    /// the host fails.
    [[nodiscard]] std::unique_ptr<VValue> GetValue() const;
    /// Has the host run the expression for its effect.
    void Execute() const;

    [[nodiscard]] HostField GetField() const { return field_; }
    /// Null for a field, and for an empty object.
    [[nodiscard]] mac::OwnedHandle CopyExpression() const;
    /// `SetField` and `SetExpression` replace what the object stood for. The formats stay.
    void SetField(HostField field);
    void SetExpression(mac::OwnedHandle compiled_expression);
    /// "[Table]Field" or the host's text of the expression, as of the last UpdateText.
    [[nodiscard]] const std::wstring& GetText() const { return text_; }
    void UpdateText();

    [[nodiscard]] const VString& GetFormat() const { return format_; }
    void SetFormat(const VStringView& format) { format_.FromString(format.View()); }

    // Dates and times have numbered formats. 0 is the default, whose name is empty.
    [[nodiscard]] int32_t GetDateFormat() const { return date_format_; }
    void SetDateFormat(int32_t format) { date_format_ = format; }
    [[nodiscard]] std::wstring GetDateFormatName() const;
    [[nodiscard]] int32_t GetTimeFormat() const { return time_format_; }
    void SetTimeFormat(int32_t format) { time_format_ = format; }
    [[nodiscard]] std::wstring GetTimeFormatName() const;

private:
    void Reset();
    void ReadFormatNumbers(VStream& stream, OSType tag);
    void ReadExpression(VStream& stream);
    [[nodiscard]] std::unique_ptr<VValue> Evaluate() const;
    [[nodiscard]] std::unique_ptr<VValue> Formatted(std::unique_ptr<VValue> value) const;

    HostField field_;
    std::wstring text_;
    mac::OwnedHandle expression_;
    VStr<255> format_;
    int32_t time_format_ = 0;
    int32_t date_format_ = 0;
};

}  // namespace oldpack
