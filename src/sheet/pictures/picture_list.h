#pragma once

#include <memory>
#include <vector>

#include "core/may_run_host.h"
#include "model/cells/sheet_change.h"
#include "sheet/pictures/picture.h"
#include "views/windows/cursor_id.h"

namespace oldpack {
class VClic;
class VRegion;
class VScrolledView;
}  // namespace oldpack

enum class tsPictureLayer : bool { kInFront, kBehindCells };
/// Whether a key moves the pictures. Such moves in a row are one undo step: there are dozens while the key is
/// held, and they would push all others out of the history.
enum class tsNudge : bool { kNo, kYes };
/// Whether selected pictures show their handles.
enum class tsShowHandles : bool { kNo, kYes };

/// Reads what `tsPictureList::WriteToStream` has written. Throws `tsLanguageError` for a newer version or
/// damaged data.
[[nodiscard]] std::vector<std::unique_ptr<tsPicture>> ReadPictures(VStream& stream);

/// The floating pictures of a sheet, from the lowest to the topmost. They are numbered from 1.
///
/// Adding, deleting and moving mark the sheet as changed. What is done to the selected ones can be undone.
class tsPictureList {
public:
    explicit tsPictureList(tsTessera& sheet) : sheet_(sheet) {}

    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(pictures_.size()); }
    [[nodiscard]] bool IsEmpty() const { return pictures_.empty(); }
    /// The picture with the number; null when there is none.
    [[nodiscard]] tsPicture* GetPicture(int32_t number) const;
    /// Puts a picture on top of all others, and answers its number.
    int32_t Append(std::unique_ptr<tsPicture> picture);
    /// Adds a picture that is fetched from `source`, and answers its number.
    int32_t AddPicture(tsCellPosition anchor, std::unique_ptr<VEngineObject> source,
                       tsAsker chooser = tsAsker::kProgram);
    /// Adds a given picture, and answers its number.
    int32_t AddPictureFromData(tsCellPosition anchor, std::unique_ptr<VImageData> data);
    /// Where a person's next picture goes: to the current cell or, while there is none, into view.
    [[nodiscard]] tsCellPosition GetPlaceForNew() const;
    /// Puts a person's new picture on top of all others, as an undo step.
    void AppendWithUndo(std::unique_ptr<tsPicture> picture);
    /// Deletes a picture. False when there is none with this number.
    bool DeletePicture(int32_t number);
    /// The picture's number; 0 if it is not in the list.
    [[nodiscard]] int32_t GetNumber(const tsPicture& picture) const;
    /// Takes a picture out of the list; null when there is none with this number.
    [[nodiscard]] std::unique_ptr<tsPicture> Take(int32_t number);
    /// Adds a picture under the number, or under the next one after the last.
    void Insert(int32_t number, std::unique_ptr<tsPicture> picture);
    /// Deletes all pictures, and leaves the sheet unmarked.
    void Clear() { pictures_.clear(); }

    /// Takes over the pictures of a document. Their sources have yet to be asked.
    void Adopt(std::vector<std::unique_ptr<tsPicture>> pictures) { pictures_ = std::move(pictures); }
    void WriteToStream(VStream& stream) const;

    // The selection

    [[nodiscard]] std::vector<tsPicture*> GetSelected() const;
    [[nodiscard]] int32_t CountSelected() const { return static_cast<int32_t>(GetSelected().size()); }
    // A locked picture is not selected.

    /// Selects the picture alone, or none for null. True when that changes anything.
    bool SelectOnly(tsPicture* picture);
    void SelectAll();
    /// Deletes the selected pictures. The anchor of the first one becomes the selected cell.
    void DeleteSelected();
    /// Moves the selected pictures by zoomed pixels.
    void MoveSelected(VPoint distance, tsNudge nudge = tsNudge::kNo);

    // Following the sheet and the host

    /// Moves the pictures that are anchored in these lines, which are about to go, to the line beside them.
    void LeaveLines(const tsLineSpan& lines);
    /// Moves pictures along with the cells to which they are anchored.
    void Follow(const tsSheetChange& change);
    /// See `tsPicture::ExtendExtent`.
    void ExtendExtent(tsCellPosition& last, const tsRange* limit) const;
    /// Calls `tsPicture::RefreshFromSource` for each picture.
    void RefreshFromSources(tsFetchedSize size = tsFetchedSize::kNatural);
    /// Has all pictures keep what they show, without their sources. Can be undone.
    void DetachSources();
    /// Whether a picture that follows its source is locked.
    [[nodiscard]] bool HasLockedSource() const;

    // Drawing and the mouse. Points and rectangles are in the coordinates of the sheet's content.

    /// Draws the pictures of a layer that meet `bounds` and, unless it is null, `region`.
    void DrawPictures(VPainter& painter, const VRect& bounds, const VRegion* region, tsPictureLayer layer,
                      tsShowHandles handles, Zoom zoom) const;
    /// The cursor over a picture that the mouse may change; `otherwise` at any other point.
    [[nodiscard]] CursorID GetCursor(VPoint point, CursorID otherwise) const;
    /// Selects, moves or resizes pictures. False when the click is left to the cells.
    MAY_RUN_HOST bool Click(VScrolledView& view, const VClic& click);

private:
    struct Hit;

    [[nodiscard]] Hit HitTest(VPoint point) const;
    MAY_RUN_HOST void TakeSelectionFromCells();
    void BeginResize(VScrolledView& view, const VClic& click, const Hit& hit);
    void BeginMove(VScrolledView& view, const VClic& click);

    tsTessera& sheet_;
    std::vector<std::unique_ptr<tsPicture>> pictures_;
    /// Whether the cells are being deselected in favour of the pictures, which therefore stay selected.
    bool taking_selection_ = false;
};
