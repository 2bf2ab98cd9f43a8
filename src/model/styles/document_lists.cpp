/*
 * Keeps a side table in step with each text list it extends: Mac font numbers mapped to font ids,
 * and cell styles kept by style sheet id. The base list owns ids and names, so removals clear the
 * side table as well as the entry.
 */
#include "model/styles/document_lists.h"

#include "host/system/system.h"

uint16_t tsFontNameList::GetIdForMacFont(uint16_t font_number) {
    uint16_t& id = ids_of_mac_fonts_[font_number];
    // The index operator inserts 0 for a number not met before. Ids start at 1, so 0 can only mean
    // "not looked up yet".
    if (id == 0) {
        VText name;
        VSystem::GetFontName(font_number, name, /*use_system_font=*/false);
        id = GetOrAdd(name);
    }
    return id;
}

bool tsFontNameList::RemoveById(uint16_t id) {
    // Numbers with the same font name share an id, so several may go. One left behind would keep
    // yielding the removed id.
    std::erase_if(ids_of_mac_fonts_, [id](const auto& font) { return font.second == id; });
    return tsTextList::RemoveById(id);
}

void tsFontNameList::DeleteAll() {
    ids_of_mac_fonts_.clear();
    tsTextList::DeleteAll();
}

const tsCellStyle* tsStyleSheetList::GetStyle(uint16_t id) const {
    static constexpr tsCellStyle kNothingSet;
    if (const auto found = styles_.find(id); found != styles_.end()) return &found->second;
    return FindById(id) ? &kNothingSet : nullptr;
}

void tsStyleSheetList::SetStyle(uint16_t id, const tsCellStyle& style) {
    revision_.Advance();
    if (FindById(id)) styles_[id] = style;
}

bool tsStyleSheetList::RemoveById(uint16_t id) {
    styles_.erase(id);
    return tsTextList::RemoveById(id);
}

void tsStyleSheetList::DeleteAll() {
    styles_.clear();
    tsTextList::DeleteAll();
}

bool tsStyleSheetList::HasSameDetails(uint16_t id, const tsTextList& other) const {
    // The id must be known to both lists, as `GetStyle` answers null otherwise.
    return *GetStyle(id) == *static_cast<const tsStyleSheetList&>(other).GetStyle(id);
}

void tsStyleSheetList::CopyDetails(uint16_t id, const tsTextList& other) {
    styles_[id] = *static_cast<const tsStyleSheetList&>(other).GetStyle(id);
}

void tsStyleSheetList::ReadDetails(uint16_t id, VStream& stream) {
    styles_[id] = ReadCellStyle(stream, tsStyleForm::kBare);
}

void tsStyleSheetList::WriteDetails(uint16_t id, VStream& stream) const {
    WriteCellStyle(*GetStyle(id), stream, tsStyleForm::kBare);
}
