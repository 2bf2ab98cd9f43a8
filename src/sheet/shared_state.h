#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/framework.h"
#include "graphics/geometry/point.h"
#include "model/cells/range.h"
#include "model/language_error.h"
#include "sheet/host_event.h"

class tsSheetOwner;
class tsTessera;

/// The options of the package as a whole, and the defaults of new areas. They last for one run.
struct tsPackageOptions {
    static constexpr int32_t kUnset = -1;
    static constexpr size_t kPropertyCount = 40;

    // Whether templates are stored in the host, and read from it. Both count only where the host offers to
    // store data.
    bool save_templates_in_host = true;
    bool read_templates_from_host = true;

    int32_t default_columns = kUnset;
    int32_t default_rows = kUnset;
    uint16_t default_area_width = 150;
    uint16_t default_area_height = 100;
    /// Whether to ask before a document of an older format is written back into its field.
    bool ask_before_converting = true;
    /// The area properties that a new sheet applies, by their numbers.
    std::array<std::optional<uint32_t>, kPropertyCount> default_properties = {};
};

/// Texts that persons have entered, or were to get back, and that are nowhere now. Whatever has led to that
/// tells them in the end: Undo, or the area's event.
///
/// **A word whose cell or control goes while somebody types it goes on here**, and in no other cell. Like any
/// entry, it ends by a key that does not type and by what else they do, and also after a pause. Only then are
/// they told, so that they get the whole word back, and the alert does not get the rest of it.
class tsLostEntries {
public:
    /// Begins a word with what has been typed of it so far.
    void BeginWord(std::wstring_view text);
    [[nodiscard]] bool IsWordOpen() const { return word_.has_value(); }
    /// Adds a character to the open word.
    void TypeOn(wchar_t character);
    /// Takes the last character off the open word.
    void Erase();
    /// Ends the open word, if there is one. False if nothing of it has to be given back.
    bool EndWord();
    /// The same for what ends an entry in this area. Nobody types in one that is off screen.
    bool EndWordFrom(uint32_t area);
    /// Call this in events that are no keys: ends the open word once there has been none for a while.
    void EndWordAfterPause();

    /// Adds a text, which was for `cell` if that is one.
    void Note(std::wstring_view text, tsCellPosition cell = kNoCell) {
        if (!text.empty()) entries_.emplace_back(cell, text);
    }
    [[nodiscard]] size_t GetCount() const { return entries_.size(); }
    /// Whether there is an entry for a cell from number `first` on.
    [[nodiscard]] bool HasForCells(size_t first) const {
        return std::any_of(entries_.begin() + std::min(first, entries_.size()), entries_.end(),
                           [](const auto& entry) { return entry.first.IsCell(); });
    }
    /// Drops the entries for cells from number `first` up to `end`, which nobody need hear of any more.
    void Forget(size_t first, size_t end = SIZE_MAX) {
        const auto last = entries_.begin() + std::min(end, entries_.size());
        entries_.erase(std::remove_if(entries_.begin() + std::min(first, entries_.size()), last,
                                      [](const auto& entry) { return entry.first.IsCell(); }),
                       last);
    }
    /// Takes all entries out but an open word, as one text like that of copied cells: in rows, with tabs
    /// between the cells of a row.
    [[nodiscard]] std::wstring Take();

private:
    struct Word {
        std::wstring text;
        std::optional<std::chrono::steady_clock::time_point> pause_start;
    };

    std::optional<Word> word_;
    std::vector<std::pair<tsCellPosition, std::wstring>> entries_;
};

/// What all sheets and language commands share. The package owns the one instance.
class tsSharedState {
public:
    static constexpr int32_t kEventCount = 16;

    struct LastError {
        TSLanguageErrorKind code = kErrorNone;
        uint32_t area = 0;  ///< 0 for none.
    };

    tsSharedState();
    tsSharedState(const tsSharedState&) = delete;
    tsSharedState& operator=(const tsSharedState&) = delete;
    ~tsSharedState();

    /// The shared state of the running plug-in.
    [[nodiscard]] static tsSharedState& Get() { return *instance_; }

    // Areas. Each answers null when there is none.

    [[nodiscard]] static tsSheetOwner* FindArea(uint32_t reference);
    [[nodiscard]] static tsTessera* FindSheet(uint32_t reference);
    /// The sheet of the area whose object in a form is called `name`: in the reader's own form, or else the
    /// oldest.
    [[nodiscard]] static tsTessera* FindSheetByName(const VStringView& name, const tsTessera& reader);

    // Options and defaults.

    [[nodiscard]] tsPackageOptions& Options() { return options_; }
    /// The columns and rows of a new sheet; nothing until both numbers have been set.
    [[nodiscard]] std::optional<tsCellPosition> GetDefaultGridSize() const;
    /// The width and height of a new area, in pixels.
    [[nodiscard]] VExtent GetDefaultAreaSize() const;
    /// The title of a new area: "Untitled" with the next number.
    std::wstring MakeNewAreaTitle();

    // Errors of language commands.

    [[nodiscard]] LastError& GetLastError() { return last_error_; }
    [[nodiscard]] VEngineCallback* GetErrorCallback() const { return error_callback_.get(); }
    void SetErrorCallback(std::unique_ptr<VEngineCallback> callback) {
        error_callback_ = std::move(callback);
    }

    // The host methods registered for all areas. A method of a sheet's own comes before them.

    [[nodiscard]] tsCallbackTable& EventMethods() { return event_methods_; }
    [[nodiscard]] tsCallbackTable& CommandMethods() { return command_methods_; }

    /// What persons have entered and would lose.
    [[nodiscard]] tsLostEntries& LostEntries() { return lost_entries_; }

    // Documents of older formats in fields.

    /// Whether to ask before a document is converted. False once that has been settled for good, in this run
    /// or an earlier one.
    [[nodiscard]] bool MustAskBeforeConverting();
    /// Settles the question for good.
    void RememberToConvert();

private:
    static inline tsSharedState* instance_ = nullptr;

    tsPackageOptions options_;
    uint16_t title_counter_ = 0;
    tsLostEntries lost_entries_;
    LastError last_error_;
    std::unique_ptr<VEngineCallback> error_callback_;
    tsCallbackTable event_methods_;
    tsCallbackTable command_methods_;
};
