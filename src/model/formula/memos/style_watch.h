#pragma once

#include "model/sheet_access.h"

/// Notices changes of a document's styles, of which no cell is told.
class tsStyleWatch {
public:
    explicit tsStyleWatch(tsTessera& sheet) : sheet_(sheet) {}

    /// Whether the styles have changed since the last call.
    [[nodiscard]] bool HaveChanged() {
        const tsDocumentStyles& styles = sheet_access::GetStyles(sheet_);
        if (revision_ == styles.GetFormatRevision() && default_cell_ == styles.default_cell) return false;
        revision_ = styles.GetFormatRevision();
        default_cell_ = styles.default_cell;
        return true;
    }

private:
    tsTessera& sheet_;
    uint64_t revision_ = 0;
    tsCellStyle default_cell_;
};
