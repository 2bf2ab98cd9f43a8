#include "sheet/links/sources/linked_data.h"

#include <algorithm>
#include <chrono>
#include <cwctype>
#include <map>
#include <optional>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

#include "host/engine/engine.h"
#include "host/engine/host_moment.h"
#include "host/engine/incoming_call.h"
#include "model/formula/own_changes.h"
#include "sheet/events/language_errors.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/variable_name.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

namespace {

std::unordered_map<uint32_t, tsLinkedData*> gLinks;

/// The host ignores the case of a name.
bool IsSameVariable(const tsVariableName& one, const tsVariableName& other) {
    return one.scope == other.scope &&
           std::ranges::equal(one.WithoutIndex().bare.View(), other.WithoutIndex().bare.View(), {},
                              std::towupper, std::towupper);
}

/// The rounds in which formulas have had the host run something and nobody else has done anything.
int32_t gRounds = 0;
std::map<uint32_t, std::set<uint32_t>> gWaitingReports;  // The links that have changed, by area.

std::chrono::steady_clock::time_point gLastReport;

void NoteReport() {
    gLastReport = std::chrono::steady_clock::now();
}

/// Whether reports have to wait. Methods that come to an end have done so after the free rounds.
bool MustWait() {
    constexpr int32_t kFreeRounds = 50;
    constexpr std::chrono::milliseconds kPause{500};
    return gRounds > kFreeRounds && std::chrono::steady_clock::now() - gLastReport < kPause;
}

uint32_t NewLinkId() {
    static uint32_t last = 0;
    do ++last;
    while (last == 0 || gLinks.contains(last));
    return last;
}

}  // namespace

void tsLinkedData::Link(tsTessera& sheet) {
    Unlink();
    const HostLink link{sheet.GetAreaReference(), NewLinkId(), gEngine->GetCurrentProcess(),
                        LinkedDataCallback};
    if (!RegisterLink(link)) return;
    sheet_ = &sheet;
    area_ = link.area;
    id_ = link.id;
    gLinks[id_] = this;
}

void tsLinkedData::Unlink() {
    if (id_ == 0) return;
    gLinks.erase(id_);
    sheet_ = nullptr;
    gEngine->Unlink(area_, std::exchange(id_, 0));
}

void tsLinkedData::NoteRound() {
    ++gRounds;
}

void tsLinkedData::ClearLinkChange() const {
    // The host does not tell it from what a program has changed before, in the same method.
    if (id_ == 0 || (sheet_->GetArea() && sheet_->GetArea()->IsBusy() && !StOwnChanges::AreUnderWay()))
        return;
    gEngine->ClearLinkChange(area_, id_);
}

void tsLinkedData::ReportChange() const {
    if (id_ != 0) gWaitingReports[area_].insert(id_);
}

bool tsLinkedData::AreListed(int16_t table) {
    return std::ranges::any_of(gLinks, [&](const auto& link) { return link.second->Lists(table); });
}

void tsLinkedData::ReportChangesOfLists(int16_t table) {
    for (const auto& [id, link] : gLinks) {
        if (link->Lists(table)) link->ReportChange();
    }
}

void tsLinkedData::ReportChangesOfRelations() {
    for (const auto& [id, link] : gLinks) {
        if (link->ShowsRelatedRecords()) link->ReportChange();
    }
}

void tsLinkedData::ReportChangeToOthers(const tsVariableName& variable) const {
    for (const auto& [id, link] : gLinks) {
        const tsVariableName* shown = link != this ? link->GetShownVariable() : nullptr;
        if (shown && IsSameVariable(*shown, variable)) link->ReportChange();
    }
}

void tsLinkedData::HearAllReports() {
    gRounds = 0;
    std::vector<uint32_t> areas;
    for (const auto& [area, links] : gWaitingReports) areas.push_back(area);
    // One by one: a method that hears of the first may ask for the others, and a failure drops none of them.
    // What they give rise to waits for the next time.
    for (const uint32_t area : areas) {
        const auto report = gWaitingReports.extract(area);
        if (report.empty()) continue;
        const std::vector<uint32_t> ids(report.mapped().begin(), report.mapped().end());
        Hear(area, ids.data(), static_cast<int32_t>(ids.size()));
    }
}

void tsLinkedData::HearDueReports() {
    if (gWaitingReports.empty() || MustWait()) return;
    const int32_t rounds = gRounds;
    HearAllReports();
    gRounds = rounds;
    // Afterwards, as slow methods would leave the host no rest.
    NoteReport();
}

void tsLinkedData::LinkedDataCallback(uint32_t area, const uint32_t* link_ids, int32_t count) {
    BeginHostMoment();
    const auto take = [&]() MAY_RUN_HOST {
        if (!MustWait()) {
            NoteReport();
            return Hear(area, link_ids, count);
        }
        for (int32_t index = count; index > 0 && link_ids && link_ids[index - 1] != 0; --index)
            gWaitingReports[area].insert(link_ids[index - 1]);
    };
    Attempt([&] { AlertingOfErrors(take); });
}

void tsLinkedData::Hear(uint32_t area, const uint32_t* link_ids, int32_t count) {
    tsTessera* sheet = nullptr;
    for (int32_t index = count; index > 0 && link_ids;) {
        const uint32_t id = link_ids[--index];
        if (id == 0) return;
        const auto found = gLinks.find(id);
        if (found == gLinks.end() || found->second->area_ != area) continue;
        if (found->second->IsShown()) sheet = found->second->sheet_;
        found->second->HostDataChanged(*found->second->sheet_);
    }
    if (!sheet) return;
    // Counting the records may run a method of the host, which may close the area.
    std::optional<VPlugIn::Use> in_use;
    if (tsSheetOwner* owner = sheet->GetArea()) in_use.emplace(*owner);
    sheet->Links().HostChangesReported();
}
