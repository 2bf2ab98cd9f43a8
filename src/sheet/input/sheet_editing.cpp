#include "sheet/tessera.h"

// TODO: edit in place and in the entry bar.
bool tsTessera::IsEditing() const {
    return false;
}

void tsTessera::EndEditing(tsEditEnd) {}

void tsTessera::UpdateEntryBar() {}
