// The document's four lists: style sheets, fonts, custom formats and input filters.

#include "commands/area_locker.h"
#include "commands/array_arguments.h"
#include "commands/command_groups.h"
#include "commands/style_attributes.h"
#include "core/is_one_of.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr int32_t kLongestSought = 80;

/// What tells the lists apart.
struct ListKind {
    tsTextList& (*select)(tsDocumentStyles& styles);
    TSLanguageErrorKind unknown_id;
    uint16_t id_of_none = 0;
    int32_t longest_sought = kLongestSought;
    bool deleting_modifies = false;
};

template <auto member>
tsTextList& Select(tsDocumentStyles& styles) {
    return styles.*member;
}

constexpr ListKind kStyleSheets{.select = Select<&tsDocumentStyles::style_sheets>,
                                .unknown_id = kErrorNoSuchStyleSheet,
                                .id_of_none = kIdNotSet};
constexpr ListKind kFonts{.select = Select<&tsDocumentStyles::fonts>,
                          .unknown_id = kErrorNoSuchFont,
                          .longest_sought = 255,
                          .deleting_modifies = true};
constexpr ListKind kFormats{.select = Select<&tsDocumentStyles::custom_formats>,
                            .unknown_id = kErrorNoSuchFormat,
                            .deleting_modifies = true};
constexpr ListKind kFilters{.select = Select<&tsDocumentStyles::input_filters>,
                            .unknown_id = kErrorNoSuchFilter};

/// Argument 2, which programs pass as a signed integer.
uint16_t IdOf(const tsCommandCall& call) {
    return static_cast<uint16_t>(call.Integer(2));
}

/// The list, which has to hold the entry that argument 2 names.
tsTextList& ListWithEntry(const tsAreaLocker& sheet, const ListKind& kind, const tsCommandCall& call) {
    tsTextList& list = kind.select(sheet->Styles());
    sheet.Require(list.FindById(IdOf(call)) != nullptr, kind.unknown_id);
    return list;
}

template <const ListKind& kind>
void AddEntry(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    tsTextList& list = kind.select(sheet->Styles());
    call.ReturnLong(list.GetOrAdd(call.Text(2, kLongestSought)));
}

template <const ListKind& kind>
void DeleteEntry(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    ListWithEntry(sheet, kind, call).RemoveById(IdOf(call));
    if (kind.deleting_modifies) sheet->SetModified();
    if (&kind == &kStyleSheets) sheet->UpdateStyleSheetCommand();
    sheet->RequestRedraw();
}

template <const ListKind& kind>
void FindEntry(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsTextList& list = kind.select(sheet->Styles());
    call.ReturnLong(list.FindByText(call.Text(2, kind.longest_sought)).value_or(kind.id_of_none));
}

template <const ListKind& kind>
void SetEntryText(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    ListWithEntry(sheet, kind, call).SetText(IdOf(call), call.Text(3, tsTextList::kLongestEntered));
    sheet->RequestRedraw();
}

template <const ListKind& kind>
void GetEntryText(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnText(
        ListWithEntry(sheet, kind, call).FindById(IdOf(call))->View().substr(0, tsTextList::kLongestEntered));
}

template <const ListKind& kind>
void ListEntries(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    HostValue& id_array = CheckNumericArray(*sheet, call.Array(2));
    HostValue& text_array = CheckTextArray(*sheet, call.Array(3));
    std::vector<int32_t> ids;
    std::vector<VText> texts;
    for (const auto& [id, text] : kind.select(sheet->Styles()).GetEntries()) {
        ids.push_back(id);
        texts.push_back(text);
    }
    StoreLongs(ids, id_array);
    StoreTexts(texts, text_array);
}

/// Only style sheets can be had by their position.
void GetNoEntryAt(tsCommandCall& call) {
    call.ReturnLong(0);
}

void GetStyleSheetAt(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnLong(sheet->Styles().style_sheets.GetIdAt(call.Integer(2)));
}

void AddStyleSheet(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // Cut as it will be stored, or a long name would pass for a new one.
    const VText name = call.Text(2, tsTextList::kLongestEntered);
    RequireDirectly(!sheet->Styles().style_sheets.FindByText(name), kErrorStyleSheetExists);
    call.ReturnLong(sheet->GetOrAddStyleSheet(name));
}

void SetStyleSheetName(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    tsTextList& list = ListWithEntry(sheet, kStyleSheets, call);
    const VText name = call.Text(3, tsTextList::kLongestEntered);
    RequireDirectly(list.FindByText(name).value_or(IdOf(call)) == IdOf(call), kErrorStyleSheetExists);
    list.SetText(IdOf(call), name);
    sheet->UpdateStyleSheetCommand();
}

tsCellStyle StyleOf(const tsAreaLocker& sheet, uint16_t id) {
    const tsCellStyle* style = sheet->GetStyleSheetStyle(id);
    sheet.Require(style != nullptr, kErrorNoSuchStyleSheet);
    return *style;
}

void SetStyleSheetAttribute(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    tsCellStyle style = StyleOf(sheet, IdOf(call));
    SetStyleAttribute(*sheet, style, tsAttribute{call.Long(3)}, call.Long(4));
    sheet->SetStyleSheetStyle(IdOf(call), style);
    sheet.Refresh();
}

void GetStyleSheetAttribute(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnLong(GetStyleAttribute(*sheet, StyleOf(sheet, IdOf(call)), tsAttribute{call.Long(3)}));
}

}  // namespace

tsCommandGroup StyleListCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"AddStyleSheet", AddStyleSheet},
        {"DeleteStyleSheet", DeleteEntry<kStyleSheets>},
        {"FindStyleSheet", FindEntry<kStyleSheets>},
        {"GetStyleSheetAt", GetStyleSheetAt},
        {"SetStyleSheetName", SetStyleSheetName},
        {"GetStyleSheetName", GetEntryText<kStyleSheets>},
        {"ListStyleSheets", ListEntries<kStyleSheets>},
        {"SetStyleSheetAttribute", SetStyleSheetAttribute},
        {"GetStyleSheetAttribute", GetStyleSheetAttribute},
        {"AddFont", AddEntry<kFonts>},
        {"DeleteFont", DeleteEntry<kFonts>},
        {"FindFont", FindEntry<kFonts>},
        {"GetFontAt", GetNoEntryAt},
        {"GetFontName", GetEntryText<kFonts>},
        {"ListFonts", ListEntries<kFonts>},
        {"AddFormat", AddEntry<kFormats>},
        {"DeleteFormat", DeleteEntry<kFormats>},
        {"FindFormat", FindEntry<kFormats>},
        {"GetFormatAt", GetNoEntryAt},
        {"SetFormatText", SetEntryText<kFormats>},
        {"GetFormatText", GetEntryText<kFormats>},
        {"ListFormats", ListEntries<kFormats>},
        {"AddFilter", AddEntry<kFilters>},
        {"DeleteFilter", DeleteEntry<kFilters>},
        {"FindFilter", FindEntry<kFilters>},
        {"GetFilterAt", GetNoEntryAt},
        {"SetFilterText", SetEntryText<kFilters>},
        {"GetFilterText", GetEntryText<kFilters>},
        {"ListFilters", ListEntries<kFilters>},
    };
    return kHandlers;
}
