#pragma once

#include "model/styles/document_lists.h"
#include "sheet/editing/search.h"

struct tsDocumentStyles;

/// What the user has entered in the find and replace dialogs. It belongs to no document: the ids in its two
/// styles are those of its own lists.
struct tsSearchSettings {
    tsSearchSettings();

    /// The settings of the running plug-in, which all sheets share.
    [[nodiscard]] static tsSearchSettings& Stored();
    static void ClearStored();

    /// These settings, moved to a document's lists of fonts and formats, to which the texts that they lack
    /// are added.
    [[nodiscard]] tsSearchSettings WithListsOf(const tsDocumentStyles& document) const;

    /// Call this after a change of the style to look for. What nobody has chosen for the replacement follows,
    /// and so stays as it is in the cells.
    void FollowSearchedStyle(const tsCellStyle& before);

    /// Whether there is a text or a criterion to look for.
    [[nodiscard]] bool IsUsable() const;
    [[nodiscard]] tsSearch MakeSearch(const tsDocumentStyles& document) const;
    /// Adds the replacement's font and formats to the document's lists.
    [[nodiscard]] tsReplacement MakeReplacement(tsTessera& sheet) const;

    tsSearchText text;
    tsSearchStyle style;
    tsReplacement replacement;
    tsFontNameList fonts;
    tsCustomFormatList formats;
    /// Whether either dialog, and the replace dialog, has been through.
    bool has_search = false;
    bool has_replacement = false;

private:
    /// A style of these settings with the ids of other lists, which are given the texts that they lack.
    [[nodiscard]] tsCellStyle Translate(tsCellStyle own, tsFontNameList& other_fonts,
                                        tsCustomFormatList& other_formats) const;
};
