// The lists of a document that styles refer to by id.
#pragma once

#include <map>

#include "model/styles/cell_style.h"
#include "model/styles/text_list.h"

class tsFontNameList : public tsTextList {
public:
    tsFontNameList()
        : tsTextList(
              {.first_id = 1, .longest_text = 60, .stored_words = 62, .case_mode = CaseMode::kIgnore}) {}

    /// The id of the font that the system knows by this number, which is added when missing.
    uint16_t GetIdForMacFont(uint16_t font_number);

    bool RemoveById(uint16_t id) override;
    void DeleteAll() override;

private:
    std::map<uint16_t, uint16_t> ids_of_mac_fonts_;
};

/// The document's own formats. They may differ in case only: 0 M are millions, and 0 m are metres.
class tsCustomFormatList : public tsTextList {
public:
    tsCustomFormatList()
        : tsTextList({.first_id = kFirstCustomFormat,
                      .longest_text = 40,
                      .stored_words = 42,
                      .case_mode = CaseMode::kSensitive}) {}
};

class tsInputFilterList : public tsTextList {
public:
    tsInputFilterList()
        : tsTextList(
              {.first_id = 1, .longest_text = 30, .stored_words = 62, .case_mode = CaseMode::kSensitive}) {}
};

/// Named styles. A new one sets nothing.
class tsStyleSheetList : public tsTextList {
public:
    tsStyleSheetList()
        : tsTextList(
              {.first_id = 1, .longest_text = 40, .stored_words = 42, .case_mode = CaseMode::kIgnore}) {}

    /// The style with that id, or null.
    [[nodiscard]] const tsCellStyle* GetStyle(uint16_t id) const;
    /// Sets the style with that id. Does nothing for an unknown one.
    void SetStyle(uint16_t id, const tsCellStyle& style);

    bool RemoveById(uint16_t id) override;
    void DeleteAll() override;

private:
    bool HasSameDetails(uint16_t id, const tsTextList& other) const override;
    void CopyDetails(uint16_t id, const tsTextList& other) override;
    void ReadDetails(uint16_t id, VStream& stream) override;
    void WriteDetails(uint16_t id, VStream& stream) const override;

    std::map<uint16_t, tsCellStyle> styles_;  ///< Of the entries that were given one.
};
