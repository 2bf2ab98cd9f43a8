// For trials whose steps are kept, so that a fault can be shown with as few of them as it takes.
#pragma once

#include <cstddef>
#include <string>
#include <utility>
#include <vector>

/// What is wrong after the last step, and with no step before it.
template <typename Trial, typename Step>
std::string Replay(Trial& trial, std::vector<Step> steps) {
    for (Step& step : steps) {
        const std::string fault = trial.Take(step);
        if (!fault.empty()) return &step == &steps.back() ? fault : "";
    }
    return {};
}

/// Takes the shorter steps if there is still a fault when `replay` has made them.
template <typename Step, typename Run>
void KeepIfFaulty(const std::vector<Step>& shorter, std::vector<Step>& steps, std::string& fault,
                  const Run& replay) {
    std::string still = replay(shorter);
    if (still.empty()) return;
    steps = shorter;
    fault = std::move(still);
}

/// Leaves out what it can between the first steps, which are kept, and the last one.
template <typename Step, typename Run>
void LeaveOutSteps(std::vector<Step>& steps, std::string& fault, size_t kept, const Run& replay) {
    for (size_t index = steps.size() - 1; index-- > kept;) {
        std::vector<Step> shorter = steps;
        shorter.erase(shorter.begin() + static_cast<ptrdiff_t>(index));
        KeepIfFaulty(shorter, steps, fault, replay);
    }
}
