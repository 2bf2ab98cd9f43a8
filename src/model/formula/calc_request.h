#pragma once

#include <cstdint>
#include <memory>

#include "model/cells/range.h"

class tsFetchedColumns;
class tsTessera;

/// Whether a formula will be told of every change in what its evaluation has read.
enum class tsInputs : bool { kUntracked, kTracked };

/// One request for the values of formulas, within which a formula that has failed or was overtaken by a
/// change is not tried again.
///
/// Every evaluation is a request. Code that reads many cells and changes none holds one around its loop:
/// otherwise each cell of a chain that hangs on a passing error would compute the whole chain again.
class StCalcRequest {
public:
    /// Joins the request that is under way, if there is one.
    StCalcRequest() : outermost_(current_ == 0) {
        if (!outermost_) return;
        TakeUpLateChanges();
        current_ = ++count_;
    }
    ~StCalcRequest() {
        if (!outermost_) return;
        current_ = 0;
        fetched_.reset();
    }
    StCalcRequest(const StCalcRequest&) = delete;
    StCalcRequest& operator=(const StCalcRequest&) = delete;

    /// Has the rest of the request that is under way, if any, count as another one.
    static void BeginNext() {
        if (current_ != 0) current_ = ++count_;
    }
    /// For a formula whose outcome is from before a change, but not to be replaced in this request: the next
    /// one begins with dropping it.
    static void NoteLateChange(tsTessera& sheet, tsCellPosition formula);
    [[nodiscard]] static bool HasLateChanges() { return has_late_changes_; }
    /// Drops the formulas of late changes, unless a request is under way. Comes before an outcome is read.
    static void TakeUpLateChanges() {
        if (has_late_changes_ && current_ == 0) DropLateFormulas();
    }

    /// A number that no other request has had; 0 while there is none.
    [[nodiscard]] static uint64_t Current() { return current_; }
    /// For `tsFetchedColumns`, which end with the request.
    [[nodiscard]] static std::shared_ptr<tsFetchedColumns>& Fetched() { return fetched_; }

private:
    static void DropLateFormulas();

    static inline bool has_late_changes_ = false;
    static inline uint64_t count_ = 0;
    static inline uint64_t current_ = 0;
    static inline std::shared_ptr<tsFetchedColumns> fetched_;

    bool outermost_;
};
