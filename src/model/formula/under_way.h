#pragma once

#include <cstdint>
#include <set>
#include <vector>

/// A formula that is being computed, or a linked column that its method is filling. It lies within all that
/// began before it and has not ended.
///
/// A method of the host may read what waits for it, and finds nothing there yet. Whatever is made of that
/// hangs on it: it is good enough for those that wait as well, and is made again once one of them has ended.
class tsUnderWay {
public:
    /// Of those that something hangs on, in the order in which they have begun.
    using Numbers = std::vector<uint64_t>;

    tsUnderWay() = default;
    /// A copy has not begun.
    tsUnderWay(const tsUnderWay&) {}
    ~tsUnderWay() { End(); }
    tsUnderWay& operator=(const tsUnderWay&) = delete;

    void Begin();
    void End();

    /// Itself left out.
    [[nodiscard]] Numbers HangsOn() const;

    /// The innermost one reads this too early.
    void NoteReading() const;
    /// It reads something that hangs on these, if on any.
    static void NoteReading(const Numbers& numbers);
    /// Whether what hangs on them need not be made again yet. It is so less often once that has been done
    /// many times for the outermost one: methods that all read each other would run in every order.
    [[nodiscard]] static bool IsGoodEnough(const Numbers& numbers);

private:
    /// Those that have not ended.
    void Add(const Numbers& numbers);

    static inline uint64_t last_number_ = 0;
    static inline tsUnderWay* innermost_ = nullptr;
    static inline std::set<uint64_t> read_early_;
    static inline int32_t times_made_again_ = 0;

    uint64_t number_ = 0;  ///< 0 before it begins, and once it has ended.
    Numbers hangs_on_;
    tsUnderWay* outer_ = nullptr;
};
