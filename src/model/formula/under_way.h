#pragma once

#include <cstdint>
#include <forward_list>
#include <set>
#include <utility>

/// A formula that is being computed, or a linked column that its method is filling. It lies within all that
/// began before it and has not ended.
///
/// A method of the host may read what waits for it, and finds nothing there yet. Whatever is made of that
/// hangs on it: it is good enough for those that wait as well, and is made again once one of them has ended.
///
/// Only a formula that others wait for because they refer to it does not hang on these. They are made of its
/// result, so its method finds no value in them whenever it runs.
///
/// Each formula begins and ends, but hardly one is ever read too early. So that is all in line, and small.
class tsUnderWay {
public:
    /// The numbers of those that something hangs on, in the order in which they have begun. Nearly always
    /// there are none.
    using Numbers = std::forward_list<uint64_t>;

    tsUnderWay() = default;
    tsUnderWay(const tsUnderWay&) = delete;
    ~tsUnderWay() { End(); }
    tsUnderWay& operator=(const tsUnderWay&) = delete;

    /// `awaiting` is a formula that refers to this one, if it is computed for that.
    void Begin(const tsUnderWay* awaiting = nullptr) {
        number_ = ++last_number_;
        first_awaiting_ = awaiting ? awaiting->first_awaiting_ : number_;
        if (awaiting) {
            first_asking_ = awaiting->first_asking_;
            last_asking_ = awaiting->last_asking_;
        } else if (innermost_) {
            first_asking_ = innermost_->first_awaiting_;
            last_asking_ = innermost_->number_;
        }
        outer_ = std::exchange(innermost_, this);
    }
    void End() {
        if (number_ == 0) return;
        if (innermost_ == this && read_early_.empty()) {
            innermost_ = outer_;
        } else {
            EndAmongOthers();
        }
        if (!innermost_) times_made_again_ = 0;
        number_ = 0;
    }

    [[nodiscard]] const Numbers& HangsOn() const { return hangs_on_; }
    /// Whether this is made of the result of the innermost one, or is that itself.
    [[nodiscard]] bool RefersToInnermost() const { return innermost_ && innermost_->IsAwaitedBy(number_); }
    /// Whether this is computed for a method of `other`, or of what that refers to.
    [[nodiscard]] bool IsAskedForBy(const tsUnderWay& other) const {
        return other.number_ >= first_asking_ && other.number_ <= last_asking_;
    }

    /// The innermost one reads this too early.
    void NoteReading() const;
    /// The innermost one reads something that hangs on these, if on any.
    static void NoteReading(const Numbers& numbers) {
        if (innermost_ && !numbers.empty()) innermost_->Add(numbers);
    }
    /// Whether what hangs on these need not be made again yet. It is so less often once that has been done
    /// many times for the outermost one: methods that all read each other would run in every order.
    [[nodiscard]] static bool IsGoodEnough(const Numbers& numbers);

private:
    /// Whether the one with that number waits for this one, or is it.
    [[nodiscard]] bool IsAwaitedBy(uint64_t number) const {
        return number >= first_awaiting_ && number <= number_;
    }
    /// Adds those of the numbers that have not ended.
    void Add(const Numbers& numbers);
    /// Ends this one while newer ones may go on, or something may hang on it.
    void EndAmongOthers();

    static inline uint64_t last_number_ = 0;
    static inline tsUnderWay* innermost_ = nullptr;
    static inline std::set<uint64_t> read_early_;
    static inline int32_t times_made_again_ = 0;

    uint64_t number_ = 0;          ///< 0 before it begins, and once it has ended.
    uint64_t first_awaiting_ = 0;  ///< From this one on, each refers to the next, up to itself.
    /// From the first to the last of these, each refers to the next, and a method of the last has asked for
    /// this one. 0 without any.
    uint64_t first_asking_ = 0;
    uint64_t last_asking_ = 0;
    Numbers hangs_on_;
    tsUnderWay* outer_ = nullptr;
};
