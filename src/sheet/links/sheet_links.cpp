#include "sheet/tessera.h"

// TODO: give the sheet its linked range.
tsCellData* tsTessera::GetLinkedContent(tsCellPosition) const {
    return nullptr;
}

tsRange tsTessera::GetLinkedExtent() const {
    return {};
}
