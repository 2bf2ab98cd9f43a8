#pragma once

#include <optional>
#include <string>
#include <vector>

#include "forms/dialog/dial_orbis.h"

namespace oldpack {

class VEngineObject;

/// Points an engine object at a field or a formula, and chooses its format. The object changes only on
/// acceptance.
class VEngineObjectDialog : public VDialOrbis {
public:
    VEngineObjectDialog(ICommandOwner* owner, VEngineObject& object);

private:
    /// A kind's value is the id of the string list of its formats.
    enum class FormatKind : int16_t { kText = 156, kNumber = 74, kDate = 73, kTime = 148, kBoolean = 450 };

    struct Format {
        FormatKind kind;
        int32_t number;  ///< Within its kind, from 1.
        std::wstring text;
    };

    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void DoDoubleClick(const VObjectName& name, int16_t page, VPoint where) override;
    void ApplyDialog() override;

    /// Nothing for a field that takes no format.
    [[nodiscard]] std::optional<FormatKind> GetKindOfField() const;
    [[nodiscard]] int32_t RowOfFormatText() const;
    void FillFormatList();
    void TakeField();
    /// A row outside the list stands for a format of the user's own.
    void TakeFormat(int32_t row);

    VEngineObject& object_;
    HostField field_;
    mac::OwnedHandle formula_;
    std::wstring format_;
    int32_t date_format_;
    int32_t time_format_;
    /// One for each row of the form's list.
    std::vector<Format> listed_;
};

/// Whether the user accepted.
bool RunEngineObjectDialog(VEngineObject& object);

}  // namespace oldpack
