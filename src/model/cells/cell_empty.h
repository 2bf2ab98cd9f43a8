#pragma once

#include "model/cells/cell_data.h"

/// A cell without content, which is there to carry a style or a cell control.
class tsCellEmpty : public tsCellData {
public:
    explicit tsCellEmpty(tsStyleRef style = nullptr) { SetStyleObject(std::move(style)); }
    /// Reads what follows the kind's code. Throws `tsLanguageError`.
    explicit tsCellEmpty(VStream& stream);

    std::unique_ptr<tsCellData> Clone() const override { return std::make_unique<tsCellEmpty>(*this); }
    bool IsEmpty() const override { return true; }
    /// False also for a cell that stands for what the history knows: see `tsAuthor::kOverPerson`.
    bool IsDisposable() const override {
        return GetAuthor() != tsAuthor::kOverPerson && tsCellData::IsDisposable();
    }
    void WriteToStream(VStream& stream) const override;
};
