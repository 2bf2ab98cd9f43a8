/*
 * Moves the editable texts between the document's information and the dialog through one table of
 * getters and setters, used in both directions. The creation and modification moments are only
 * shown. Confirming fills a copy of the information, stores it whole and then marks the sheet as
 * modified.
 */
#include "dialogs/documents/doc_info_dialog.h"

#include "sheet/content/sheet_document.h"
#include "sheet/tessera.h"

namespace {

constexpr int16_t kDateFormat = 7;
constexpr int16_t kTimeFormat = 2;

// Ties a dialog object to the getter and setter of one text, so that loading and storing cannot
// cover different sets of texts.
struct TextObject {
    std::string_view name;
    const VText& (tsDocInfo::*get)() const;
    void (tsDocInfo::*set)(const VStringView&);
};

constexpr TextObject kTextObjects[] = {
    {"vTitle", &tsDocInfo::GetTitle, &tsDocInfo::SetTitle},
    {"vSubject", &tsDocInfo::GetSubject, &tsDocInfo::SetSubject},
    {"vAuthor", &tsDocInfo::GetAuthor, &tsDocInfo::SetAuthor},
    {"vCompany", &tsDocInfo::GetCompany, &tsDocInfo::SetCompany},
    {"vNote", &tsDocInfo::GetNote, &tsDocInfo::SetNote},
};

VText MomentText(const VDate& date, const VHour& time) {
    VText text;
    text.AppendDate(date, kDateFormat);
    text += L" ";
    text.AppendHour(time, kTimeFormat);
    return text;
}

}  // namespace

tsDocInfoDialog::tsDocInfoDialog(tsTessera& sheet) : VDialOrbis(nullptr, "TSDocInfo"), sheet_(sheet) {}

bool tsDocInfoDialog::PrepareDialog() {
    const tsDocInfo& info = sheet_.Document().info;
    // As long texts, so that confirming never cuts what a program has stored.
    for (const TextObject& object : kTextObjects) SetObjectLongText(object.name, (info.*object.get)());
    SetObjectText("vCreated", MomentText(info.GetCreationDate(), info.GetCreationTime()));
    SetObjectText("vModified", MomentText(info.GetModificationDate(), info.GetModificationTime()));
    return true;
}

void tsDocInfoDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name != "bOK") return;
    // Starting from the stored information keeps whatever no table row sets.
    tsDocInfo info = sheet_.Document().info;
    for (const TextObject& object : kTextObjects) (info.*object.set)(GetObjectLongText(object.name));
    sheet_.Document().info = info;
    // This happens on each confirmation, even when no text was changed.
    sheet_.SetModified();
}
