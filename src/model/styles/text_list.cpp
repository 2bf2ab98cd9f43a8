/*
 * Maps 16-bit ids to texts in id order, and finds, adds, merges, reads and writes them. Texts pass
 * through Cut on their way in from callers and streams, so lookups in GetOrAdd compare what would
 * be stored. Changes advance the shared revision, and the virtual detail hooks run beside the text
 * when entries are merged, read or written.
 */
#include "model/styles/text_list.h"

#include <algorithm>

#include "model/language_error.h"
#include "model/stored_data.h"
#include "model/styles/cell_style.h"
#include "values/streams/stream.h"

namespace {
constexpr int16_t kVersion = 1;
}

const VText* tsTextList::FindById(uint16_t id) const {
    const auto found = entries_.find(id);
    return found == entries_.end() ? nullptr : &found->second;
}

// An exact match wins even behind an earlier similar one, so the loop only remembers the first
// similar id and goes on.
std::optional<uint16_t> tsTextList::FindByText(const VStringView& text) const {
    std::optional<uint16_t> alike;
    for (const auto& [id, held] : entries_) {
        if (held == text.View()) return id;
        if (!alike && held.CompareText(text) == 0) alike = id;
    }
    return alike;
}

int32_t tsTextList::GetPositionOfId(uint16_t id) const {
    const auto found = entries_.find(id);
    return found == entries_.end() ? 0 : static_cast<int32_t>(std::distance(entries_.begin(), found)) + 1;
}

uint16_t tsTextList::GetIdAt(int32_t position) const {
    if (position < 1 || position > GetCount()) return 0;
    return std::next(entries_.begin(), position - 1)->first;
}

// Two long texts that agree up to the longest length share one entry, as the comparison uses the
// cut text.
uint16_t tsTextList::GetOrAdd(const VStringView& text) {
    VText cut = Cut(text);
    // Filters and formats may well end in "@", which is no wildcard here.
    const auto is_same = [&](const VText& held) {
        return layout_.case_mode == CaseMode::kSensitive ? held == cut : held.CompareTextNoWildcard(cut) == 0;
    };
    for (const auto& [id, held] : entries_) {
        if (is_same(held)) return id;
    }
    return entries_.emplace(TakeNextId(), std::move(cut)).first->first;
}

void tsTextList::TakeBack(const tsTextList& former, const tsTextList& left,
                          const std::set<uint16_t>& needed) {
    // Insert keeps what is there, so an id in both states has the text of `former`; ids only in
    // `left` are added as candidates for removal.
    std::map<uint16_t, VText> changed = former.entries_;
    changed.insert(left.entries_.begin(), left.entries_.end());
    for (const auto& [id, text] : changed) {
        const VText* present = FindById(id);
        const VText* then = left.FindById(id);
        // When either pointer is null, they are equal only if both are: an entry missing from
        // `left` and still missing counts as untouched, and comes back if `former` had it.
        const bool is_as_left =
            present && then ? *present == then->View() && HasSameDetails(id, left) : present == then;
        if (!is_as_left) continue;
        if (former.FindById(id)) {
            revision_.Advance();
            entries_.insert_or_assign(id, text);
            CopyDetails(id, former);
        } else if (!needed.contains(id)) {
            RemoveById(id);
        }
    }
}

void tsTextList::SetText(uint16_t id, const VStringView& text) {
    // The revision advances even when the id is unknown.
    revision_.Advance();
    if (const auto found = entries_.find(id); found != entries_.end()) found->second = Cut(text);
}

bool tsTextList::RemoveById(uint16_t id) {
    revision_.Advance();
    return entries_.erase(id) != 0;
}

void tsTextList::Read(VStream& stream) {
    ReadVersion(stream, kVersion);
    next_id_ = stream.GetUnsignedWord();
    // The size given is that of an entry without details: with 32 stored words, 2 * (1 + 32) = 66
    // bytes.
    for (int32_t left = ReadCount(stream, sizeof(uint16_t) * (1 + layout_.stored_words)); left > 0; --left) {
        ReadEntry(stream);
    }
}

void tsTextList::Write(VStream& stream) const {
    stream.PutWord(kVersion);
    stream.PutWord(next_id_);
    stream.PutLong(GetCount());
    for (const auto& [id, text] : entries_) WriteEntry(id, stream);
}

uint16_t tsTextList::ReadEntry(VStream& stream) {
    revision_.Advance();
    const uint16_t id = stream.GetUnsignedWord();
    std::wstring words(layout_.stored_words, 0);
    stream.GetWords(words.data(), layout_.stored_words);
    CheckStream(stream);
    // The first word is the length. A length beyond the buffer is clamped by substr, and an id
    // read twice keeps the later text.
    entries_.insert_or_assign(id, Cut(std::wstring_view(words).substr(1, words[0])));
    ReadDetails(id, stream);
    return id;
}

void tsTextList::WriteEntry(uint16_t id, VStream& stream) const {
    const VText& text = entries_.at(id);
    // With 5 stored words, "ab" becomes 2, 'a', 'b', 0, 0.
    std::wstring words = static_cast<wchar_t>(text.GetLength()) + text.ToWide();
    words.resize(layout_.stored_words);
    stream.PutWord(id);
    stream.PutWords(words.data(), layout_.stored_words);
    WriteDetails(id, stream);
}

VText tsTextList::Cut(std::wstring_view text) const {
    return VText(text.substr(0, layout_.longest_text));
}

// The counter may come from a document, or run out: only then is an id skipped or given again.
uint16_t tsTextList::TakeNextId() {
    revision_.Advance();
    // The 16-bit counter wraps to 0 after 65535, and ids below the first one, reserved or in use
    // are passed over. The bound on tries ends the search when no id is free.
    for (int32_t tried = 0; tried <= kIdNotSet; ++tried) {
        const uint16_t id = next_id_++;
        if (id >= layout_.first_id && id < kFirstReservedId && !entries_.contains(id)) return id;
    }
    throw tsLanguageError(kErrorOutOfMemory);
}
