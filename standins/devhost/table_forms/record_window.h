#pragma once

#include "devhost/table_forms/table_form.h"
#include "devhost/window/area_window.h"

namespace devhost {

/// A table's form, running for the current record, which the plug-in may not move meanwhile. The record is
/// saved when the window leaves it, prints it or closes.
class RecordWindow {
public:
    RecordWindow(Host& host, TableForm form);
    ~RecordWindow();

    [[nodiscard]] AreaWindow& Window() { return window_; }
    [[nodiscard]] FormArea& OtherArea(size_t index) { return *other_areas_[index]; }
    /// Does nothing for a position outside the selection.
    void Goto(int32_t position);
    /// Makes an empty record and goes there.
    void AddRecord();

private:
    void SendToAreas(AreaEvent code);
    void Save();
    void Show(int32_t position);
    void AddMenu();
    void AddStep(const std::wstring& title, int32_t step);
    void AddPrinting(const std::wstring& title, std::function<void()> print);

    Host& host_;
    TableForm form_;
    Table& table_;
    AreaWindow window_;
    std::vector<std::unique_ptr<FormArea>> other_areas_;
};

}  // namespace devhost
