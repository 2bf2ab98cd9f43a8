#pragma once

#include <map>
#include <span>

#include "model/revision.h"
#include "model/styles/style_object.h"

/// The styles of whole rows or columns, by their number.
class tsStyleIDList {
public:
    [[nodiscard]] const std::map<int32_t, tsStyleRef>& GetEntries() const { return objects_; }
    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(objects_.size()); }
    [[nodiscard]] uint64_t GetRevision() const { return revision_.Get(); }
    /// The style with that id, or null.
    [[nodiscard]] tsStyleObject* GetStyleObject(int32_t id) const;

    /// Gives the id that style. Does nothing without an object.
    void SetObject(int32_t id, tsStyleRef object);
    /// Lays `style` over the id's entry and then clears the attributes of `mask`; an entry that sets nothing
    /// goes. An id without an entry takes the style as it is.
    void SetStyle(int32_t id, const tsCellStyle& style, uint32_t mask);
    /// Calls `SetStyle` for the ids from 1 to `count`, which share equal styles.
    void SetStyleForAll(const tsCellStyle& style, uint32_t mask, int32_t count);

    /// Removes `count` ids from `first` on. The others stay as they are.
    void RemoveIds(int32_t first, int32_t count);
    void DeleteAll() { *this = {}; }

    /// Follows a reordering of the ids from `first_id` on. `old_places[i]` counts from 1 and has become i
    /// + 1.
    void Permute(std::span<const int32_t> old_places, int32_t first_id = 1);

private:
    void SetStyle(int32_t id, const tsCellStyle& style, uint32_t mask, tsStyleSharer& sharer);

    std::map<int32_t, tsStyleRef> objects_;
    tsRevision revision_;
};
