/*
 * Maps row or column numbers to shared, unchanging style objects. A change never touches an object
 * but puts another in its place, so rows that share the old one keep their look. Ids without an
 * entry have no style, and no empty style is stored by `SetStyle`.
 */
#include "model/styles/style_id_list.h"

#include "model/cells/range.h"

tsStyleObject* tsStyleIDList::GetStyleObject(int32_t id) const {
    const auto found = objects_.find(id);
    return found == objects_.end() ? nullptr : found->second.Get();
}

void tsStyleIDList::SetObject(int32_t id, tsStyleRef object) {
    revision_.Advance();
    if (object) objects_[id] = std::move(object);
}

void tsStyleIDList::SetStyle(int32_t id, const tsCellStyle& style, uint32_t mask) {
    tsStyleSharer sharer;
    SetStyle(id, style, mask, sharer);
}

void tsStyleIDList::SetStyleForAll(const tsCellStyle& style, uint32_t mask, int32_t count) {
    tsStyleSharer sharer;
    for (int32_t done = 0; done < count; ++done) SetStyle(done + 1, style, mask, sharer);
}

void tsStyleIDList::SetStyle(int32_t id, const tsCellStyle& style, uint32_t mask, tsStyleSharer& sharer) {
    revision_.Advance();
    tsCellStyle merged = style;
    const tsStyleObject* old = GetStyleObject(id);
    if (old) {
        // The old style only fills what the new one leaves unset, so the new one wins.
        MergeCellStyle(merged, old->GetStyle());
        ClearCellStyleByMask(merged, mask);
    }
    if (CellStyleIsEmpty(merged)) {
        objects_.erase(id);
    } else if (!old || merged != old->GetStyle()) {
        objects_[id] = sharer.ObjectFor(merged);
    }
}

void tsStyleIDList::RemoveIds(int32_t first, int32_t count) {
    revision_.Advance();
    if (count > 0)
        objects_.erase(objects_.lower_bound(first), objects_.lower_bound(MovedBound(first, count)));
}

void tsStyleIDList::Permute(std::span<const int32_t> old_places, int32_t first_id) {
    revision_.Advance();
    if (objects_.empty()) return;
    // The copy keeps references to the objects, which the removal below would otherwise release.
    const tsStyleIDList before = *this;
    const auto count = static_cast<int32_t>(old_places.size());
    RemoveIds(first_id, count);
    for (int32_t i = 0; i < count; ++i) {
        // With `first_id` 5 and places {3, 1, 2}, id 5 takes the style of 7, 6 that of 5, and 7
        // that of 6. A place without a style stays removed.
        SetObject(first_id + i, tsStyleRef::Share(before.GetStyleObject(first_id + old_places[i] - 1)));
    }
}
