#include "sheet/undo/host_records.h"

#include "sheet/editing/edit_gate.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sources/cell_linked.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

tsHostState StateBehind(tsTessera& sheet, tsCellPosition cell) {
    if (sheet.IsLinkedCell(cell)) return tsLinkedContent::GetHostState(sheet, cell);
    const auto* bound = dynamic_cast<const tsCellLinked*>(sheet.GetCellData(cell));
    return bound ? bound->GetHostState(sheet) : tsHostState();
}

bool HasValue(tsTessera& sheet, tsCellPosition cell) {
    const std::unique_ptr<VValue> value = sheet.GetCellValueCopy(cell);
    const auto* text = dynamic_cast<const VString*>(value.get());
    return value && value->GetKind() != ValueKind::kEmpty && !(text && text->IsEmpty());
}

}  // namespace

std::string GetHostOwner(tsTessera& sheet, tsCellPosition cell) {
    return StateBehind(sheet, cell).owner;
}

bool StoreInHost(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> value,
                 tsMakeCurrent make_current) {
    tsUndoMgr& undo = sheet.UndoMgr();
    const StUnreadData unread;
    auto record = undo.IsRecording() ? std::make_unique<tsUndoHostValue>(sheet, cell, make_current) : nullptr;
    // Reading the old value may have run a method of the host, which can replace the content.
    tsCellData* content = sheet.GetContent(cell);
    const bool is_entry = value != nullptr;
    // Undo could not bring back what the host does not give now. A person's entry is told, and can be made
    // again; a program keeps its own data.
    const bool must_be_undoable = !is_entry || GetAsker(sheet) == tsAsker::kPerson;
    if (must_be_undoable && record && unread.Any()) {
        StHostRefusals::Note();
        return false;
    }
    if (!content || !content->StoreValue(sheet, cell, std::move(value))) {
        if (is_entry || (!sheet.IsCommandRunning() && HasValue(sheet, cell))) StHostRefusals::Note();
        return false;
    }
    if (record && record->NoteStored(sheet)) undo.Add(std::move(record));
    undo.NoteChange(tsAspect::kContents, tsRange::OfCell(cell));
    return true;
}

tsUndoHostValue::tsUndoHostValue(tsTessera& sheet, tsCellPosition cell, tsMakeCurrent make_current)
    : tsUndo(tsUndoAction::kCellValue), cell_(cell), make_current_(make_current) {
    tsHostState state = StateBehind(sheet, cell);
    owner_ = std::move(state.owner);
    name_ = std::move(state.name);
    values_[kBefore] = std::move(state.value);
}

bool tsUndoHostValue::NoteStored(tsTessera& sheet) {
    tsHostState state = StateBehind(sheet, cell_);
    if (owner_.empty() || state.owner != owner_) return false;
    held_ = kAfter;
    description_ = std::move(state.description);
    values_[kAfter] = std::move(state.value);
    return true;
}

bool tsUndoHostValue::IsOwn(const tsHostState& state) const {
    return name_.empty() ? state.owner == owner_ : state.name == name_;
}

tsCellPosition tsUndoHostValue::FindCell(tsTessera& sheet) const {
    if (name_.empty() || IsOwn(StateBehind(sheet, cell_))) return cell_;
    return tsLinkedContent::FindHostState(sheet, cell_.column, description_, values_[held_].get())
        .value_or(cell_);
}

void tsUndoHostValue::MoveTo(tsTessera& sheet, Side side) {
    const tsCellPosition cell = FindCell(sheet);
    const tsHostState state = StateBehind(sheet, cell);
    awaits_record_ = !IsOwn(state);
    if (awaits_record_ || BytesOf(state.value.get()) != BytesOf(values_[held_].get()))
        return StHostRefusals::Note();
    // A step that was refused one way has nothing to do on the way back.
    if (held_ == side) return;

    if (make_current_ == tsMakeCurrent::kYes)
        sheet.SetCurrentCell(cell, ScrollIntoView::kYes, RedrawMode::kInvalidate);
    std::unique_ptr<VValue> value = values_[side] ? values_[side]->Clone() : nullptr;
    if (!sheet.SetCellValue(cell, std::move(value), tsEntry::kRaw)) return StHostRefusals::Note();
    // The host makes 0 of an empty number, and has to hold that when the step runs the other way.
    if (tsHostState stored = StateBehind(sheet, cell); IsOwn(stored)) {
        description_ = std::move(stored.description);
        values_[side] = std::move(stored.value);
    }
    held_ = side;
    sheet.RequestRedraw();
}
