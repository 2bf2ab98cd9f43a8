#pragma once

#include "core/framework.h"
#include "core/object.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/strings/text.h"

/// What a document says about itself: who wrote it, about what, and when.
class tsDocInfo : public VObject {
public:
    tsDocInfo() { Reset(); }
    tsDocInfo(const tsDocInfo& other) : VObject(), fields_(other.fields_) {}
    tsDocInfo& operator=(const tsDocInfo& other) {
        fields_ = other.fields_;
        return *this;
    }

    /// Empties the texts, and makes now the moment of creation and of modification.
    void Reset();
    /// Makes now the moment of modification.
    void Touch();

    /// Changes nothing when the block is of an unknown version or cannot be read. Answers the error.
    VError ReadFromStream(VStream& stream);
    /// Answers the error.
    VError WriteToStream(VStream& stream) const;

    [[nodiscard]] const VText& GetTitle() const { return fields_.title; }
    [[nodiscard]] const VText& GetSubject() const { return fields_.subject; }
    [[nodiscard]] const VText& GetAuthor() const { return fields_.author; }
    [[nodiscard]] const VText& GetCompany() const { return fields_.company; }
    [[nodiscard]] const VText& GetNote() const { return fields_.note; }
    [[nodiscard]] const VDate& GetCreationDate() const { return fields_.creation_date; }
    [[nodiscard]] const VHour& GetCreationTime() const { return fields_.creation_time; }
    [[nodiscard]] const VDate& GetModificationDate() const { return fields_.modification_date; }
    [[nodiscard]] const VHour& GetModificationTime() const { return fields_.modification_time; }

    void SetTitle(const VStringView& text) { fields_.title.FromString(text.View()); }
    void SetSubject(const VStringView& text) { fields_.subject.FromString(text.View()); }
    void SetAuthor(const VStringView& text) { fields_.author.FromString(text.View()); }
    void SetCompany(const VStringView& text) { fields_.company.FromString(text.View()); }
    void SetNote(const VStringView& text) { fields_.note.FromString(text.View()); }
    void SetCreationDate(const VDate& date) { fields_.creation_date = date; }
    void SetModificationDate(const VDate& date) { fields_.modification_date = date; }
    void SetModificationTime(const VHour& time) { fields_.modification_time = time; }

private:
    struct Fields {
        VText title, subject, author, company, note;
        VDate creation_date;
        VHour creation_time;
        VDate modification_date;
        VHour modification_time;
    };

    Fields fields_;
};
