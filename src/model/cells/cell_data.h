#pragma once

#include <memory>
#include <optional>

#include "core/may_run_host.h"
#include "graphics/geometry/rect.h"
#include "model/cells/sheet_change.h"
#include "model/styles/style_object.h"
#include "values/strings/text.h"
#include "views/grid/cell.h"

namespace oldpack {
class VPainter;
}
class tsTessera;
struct HostValue;

/// The codes with which the stored forms of cells begin.
inline constexpr OSType kValueCellCode = FourCC("VVAL");
inline constexpr OSType kEmptyCellCode = FourCC("EMPT");
inline constexpr OSType kFormulaCellCode = FourCC("FORM");
inline constexpr OSType kVariableCellCode = FourCC("VARO");
inline constexpr OSType kFieldCellCode = FourCC("FILD");

/// Numbers one pass of recalculation; a cell acts at most once for each.
using tsCalcStamp = uint64_t;

/// Who has entered a content since the document was opened, as far as that counts for Undo. It outlasts the
/// turn of whoever has (`tsTurn`).
enum class tsAuthor : uint8_t {
    kOther,  ///< The host's program, or it has come with the document.
    kPerson,
    /// A program, in the place of something that a person had entered. What it puts there next counts as the
    /// same content, so that Undo still finds what the person had entered.
    kOverPerson,
};

/// Everything that a cell needs to draw itself.
struct tsCellDrawing {
    tsTessera& sheet;
    VPainter& painter;
    tsCellPosition position;
    const tsCellStyle& style;  ///< Complete.
    VRect rect;
    VView* pane = nullptr;    ///< Null on paper and in pictures.
    bool even_row = true;     ///< Chooses between the colours of a pair.
    bool show_names = false;  ///< Bound cells show what they are bound to.
    bool zoomed = true;       ///< The font follows the sheet's zoom.
    /// The part of the sheet that shows, where it does not show whole. What lies beside it is not drawn: on
    /// paper and in pictures, what is only clipped could still be read in the file.
    std::optional<VRect> part = std::nullopt;

    [[nodiscard]] tsCellDrawing WithStyle(const tsCellStyle& other) const {
        return {sheet, painter, position, other, rect, pane, even_row, show_names, zoomed, part};
    }
    [[nodiscard]] bool Shows(VRect drawn) const { return !part || !drawn.Intersect(*part).IsEmpty(); }
};

/// What a sheet keeps at an occupied position. A cell does not know its place: the sheet passes it.
class tsCellData : public VCell {
public:
    /// A cell of the same kind, content and style.
    [[nodiscard]] virtual std::unique_ptr<tsCellData> Clone() const = 0;

    // The kind.

    [[nodiscard]] virtual bool IsEmpty() const { return false; }
    [[nodiscard]] virtual bool IsValue() const { return false; }
    [[nodiscard]] virtual bool IsFormula() const { return false; }
    [[nodiscard]] virtual bool IsVariable() const { return false; }
    [[nodiscard]] virtual bool IsField() const { return false; }
    /// A bound cell, or one of the linked list.
    [[nodiscard]] virtual bool ShowsHostData() const { return false; }
    [[nodiscard]] virtual bool IsReadOnly() const { return false; }
    [[nodiscard]] virtual bool HasCellControl(const VCellView& /*grid*/) const { return false; }
    /// Whether the cell holds anything. False for one that carries only a style.
    [[nodiscard]] bool IsFilled(const VCellView& grid) const { return !IsEmpty() || HasCellControl(grid); }
    /// Whether the cell holds anything or has a style. Another one only stands for what Undo brings back: see
    /// `tsAuthor::kOverPerson`.
    [[nodiscard]] bool IsUsed(const VCellView& grid) const { return IsFilled(grid) || style_object_; }

    // The content. Asking may compute a formula, or call the host, which may delete the cell: look it up
    // again afterwards.

    [[nodiscard]] MAY_RUN_HOST virtual ValueKind GetValueKind(tsTessera&, tsCellPosition) {
        return ValueKind::kEmpty;
    }
    /// A copy of the value; null when the cell has none.
    [[nodiscard]] MAY_RUN_HOST virtual std::unique_ptr<VValue> GetValueCopy(tsTessera&, tsCellPosition) {
        return nullptr;
    }
    [[nodiscard]] MAY_RUN_HOST virtual std::optional<double> GetNumber(tsTessera&, tsCellPosition) {
        return std::nullopt;
    }
    /// The real that the cell holds at this moment, if any. This computes nothing and calls nobody.
    [[nodiscard]] virtual std::optional<double> PeekNumber() const { return std::nullopt; }
    /// What the user would type to get this content: the text of a formula, else the value.
    [[nodiscard]] MAY_RUN_HOST virtual std::unique_ptr<VValue> GetContentValue(tsTessera& sheet,
                                                                               tsCellPosition position);
    /// The text that is offered for editing; nothing when there is none.
    [[nodiscard]] virtual std::optional<VText> GetEditText(tsTessera&, tsCellPosition) {
        return std::nullopt;
    }
    /// The value under the formats of the cell's complete style.
    [[nodiscard]] MAY_RUN_HOST virtual VText GetDisplayText(tsTessera&, tsCellPosition, const tsCellStyle&) {
        return {};
    }
    /// Puts the value into the record, which stays as it is when the cell has none.
    virtual void GetHostValue(tsTessera&, HostValue& /*out*/) {}

    /// For content that `ShowsHostData`: passes a value, or none, on to the host. False when that is not
    /// allowed.
    MAY_RUN_HOST virtual bool StoreValue(tsTessera&, tsCellPosition, std::unique_ptr<VValue>) {
        return false;
    }

    /// Writes the kind's code, then what the kind's stream constructor reads. The style is not part of it.
    virtual void WriteToStream(VStream& stream) const = 0;

    // Drawing.

    virtual void Draw(const tsCellDrawing&) {}
    /// The width (`Axis::kColumns`) or height that the content needs, without zoom. Changes the painter's
    /// font.
    [[nodiscard]] MAY_RUN_HOST virtual int32_t GetOptimalSize(Axis axis, tsTessera& sheet,
                                                              tsCellPosition position,
                                                              const tsCellStyle& style, VPainter& painter);

    // Following changes.

    /// Something that the cell reads has changed.
    virtual void Recalculate(tsTessera&, tsCellPosition, tsCalcStamp) {}
    /// Called once the grid has moved its cells, with the cell's new position: for every stored cell when
    /// lines come or go, else for those that have moved or read others that have.
    virtual void Follow(tsTessera&, tsCellPosition, const tsSheetChange&) {}

    // For the history.

    /// Tells the content from others that cells have had. A copy is the same content, until somebody enters
    /// that; and so is all that a program writes one after the other in the place of a person's work.
    [[nodiscard]] uint32_t GetContentNumber() const { return content_number_; }
    void SetContentNumber(uint32_t number) { content_number_ = number; }
    /// The highest content number so far.
    [[nodiscard]] static uint32_t GetLastContentNumber() { return last_content_number_; }
    [[nodiscard]] tsAuthor GetAuthor() const { return author_; }
    void SetEnteredBy(tsAuthor author) {
        author_ = author;
        content_number_ = ++last_content_number_;
    }

    // Style and lifetime.

    /// The cell's own style, or null.
    [[nodiscard]] const tsStyleRef& GetStyleObject() const { return style_object_; }
    void SetStyleObject(tsStyleRef object) { style_object_ = std::move(object); }

    [[nodiscard]] bool IsDisposable() const override {
        return IsEmpty() && !style_object_ && !HasAttachedViews();
    }

protected:
    tsCellData() : content_number_(++last_content_number_) {}
    tsCellData(const tsCellData& other)
        : VCell(other),
          author_(other.author_),
          content_number_(other.content_number_),
          style_object_(other.style_object_) {}

private:
    static inline uint32_t last_content_number_ = 0;

    // The author and the number lie in what the base leaves of its last word.
    tsAuthor author_ = tsAuthor::kOther;
    uint32_t content_number_;
    tsStyleRef style_object_;
};

/// The style that the cell has of its own. Null without one, and for no cell.
[[nodiscard]] inline tsStyleObject* OwnStyleOf(const VCell* cell) {
    return cell ? static_cast<const tsCellData*>(cell)->GetStyleObject().Get() : nullptr;
}
