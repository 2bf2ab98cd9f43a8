/*
 * Remembers which pictures are anchored within a span of lines, and gives them those anchors back
 * after they were pushed to the line beside the span. Remember must run while the anchors are
 * still in place, and Restore once the lines are there again.
 */
#include "sheet/pictures/picture_anchors.h"

#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"

void tsPictureAnchors::Remember(const tsTessera& sheet, const tsLineSpan& lines) {
    lines_ = lines;
    anchors_.clear();
    for (int32_t number = 1; number <= sheet.Pictures().GetCount(); ++number) {
        tsPicture* picture = sheet.Pictures().GetPicture(number);
        const int32_t line = picture->Settings().anchor[lines.axis];
        if (line >= lines.first && line <= lines.Last()) anchors_.push_back({picture, line});
    }
}

void tsPictureAnchors::Shift(int32_t distance) {
    lines_.first += distance;
    for (Anchor& anchor : anchors_) anchor.line += distance;
}

void tsPictureAnchors::Restore(tsTessera& sheet, int32_t distance) const {
    if (anchors_.empty()) return;
    const bool were_last = lines_.Last() + distance == sheet.Lines(lines_.axis).GetCount();
    const int32_t beside = were_last && lines_.first > 1 ? lines_.first - 1 : MovedBound(lines_.Last(), 1);
    for (const auto& [picture, line] : anchors_) {
        if (!picture) continue;
        int32_t& anchor = picture->Settings().anchor[lines_.axis];
        // A picture anchored anywhere else by now has been moved and keeps its place.
        if (anchor == beside + distance) anchor = line + distance;
    }
    sheet.RequestRedraw();
}
