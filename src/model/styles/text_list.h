#pragma once

#include <map>
#include <optional>
#include <set>

#include "core/framework.h"
#include "model/revision.h"
#include "values/strings/text.h"

/// A document's list of texts that styles refer to by a 16-bit id. Ids are given in rising order, and that of
/// a removed entry is not given again.
class tsTextList {
public:
    /// The longest text that programs and people enter. A document may hold longer ones.
    static constexpr int32_t kLongestEntered = 40;

    virtual ~tsTextList() = default;

    [[nodiscard]] const std::map<uint16_t, VText>& GetEntries() const { return entries_; }
    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(entries_.size()); }
    [[nodiscard]] uint64_t GetRevision() const { return revision_.Get(); }
    [[nodiscard]] size_t GetLongestText() const { return layout_.longest_text; }

    /// The text with that id, or null.
    [[nodiscard]] const VText* FindById(uint16_t id) const;
    /// The entry with that very text, or else the first one like it: case is ignored, and a final "@" stands
    /// for any ending.
    [[nodiscard]] std::optional<uint16_t> FindByText(const VStringView& text) const;
    /// Positions count from 1, in the order of the ids. Both answer 0 for none.
    [[nodiscard]] int32_t GetPositionOfId(uint16_t id) const;
    [[nodiscard]] uint16_t GetIdAt(int32_t position) const;

    /// The id of the text, cut to the list's longest; it is added when missing. Throws `tsLanguageError` when
    /// every id is taken.
    uint16_t GetOrAdd(const VStringView& text);
    /// Gives the entries that are still as in `left` back what `former` had for them. Both are earlier states
    /// of this list. Those that `former` lacks go, unless they are `needed`.
    void TakeBack(const tsTextList& former, const tsTextList& left, const std::set<uint16_t>& needed);
    /// Replaces the text with that id. Does nothing for an unknown one.
    void SetText(uint16_t id, const VStringView& text);
    /// Removes the text with that id, and answers whether there was one.
    virtual bool RemoveById(uint16_t id);
    /// Removes all texts, and leaves the next id as it is.
    virtual void DeleteAll() {
        revision_.Advance();
        entries_.clear();
    }

    /// Adds the stored entries and takes the stored next id. Throws `tsLanguageError`.
    void Read(VStream& stream);
    void Write(VStream& stream) const;
    /// Read and write a single entry. Reading answers its id, and throws `tsLanguageError`; writing needs an
    /// id that exists.
    uint16_t ReadEntry(VStream& stream);
    void WriteEntry(uint16_t id, VStream& stream) const;

protected:
    struct Layout {
        uint16_t first_id;
        uint16_t longest_text;
        uint16_t stored_words;  ///< A length word, the characters, and zeros up to this size.
        CaseMode case_mode;     ///< Whether texts that differ in case are two entries.
    };

    explicit tsTextList(Layout layout) : layout_(layout), next_id_(layout.first_id) {}
    tsTextList(const tsTextList&) = default;
    tsTextList& operator=(const tsTextList&) = default;

    tsRevision revision_;

private:
    /// What a list has beside the text of each entry.
    [[nodiscard]] virtual bool HasSameDetails(uint16_t /*id*/, const tsTextList& /*other*/) const {
        return true;
    }
    virtual void CopyDetails(uint16_t /*id*/, const tsTextList& /*other*/) {}
    virtual void ReadDetails(uint16_t /*id*/, VStream&) {}
    virtual void WriteDetails(uint16_t /*id*/, VStream&) const {}

    [[nodiscard]] VText Cut(std::wstring_view text) const;
    uint16_t TakeNextId();

    Layout layout_;
    uint16_t next_id_;
    std::map<uint16_t, VText> entries_;
};
