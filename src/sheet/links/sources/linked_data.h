#pragma once

#include <cstdint>

#include "core/framework.h"
#include "core/may_run_host.h"
#include "host/engine/engine_types.h"

class tsTessera;
struct tsVariableName;

/// An object of a sheet whose data the host can change. While it has a link, the host reports such changes.
class tsLinkedData {
public:
    /// A copy has no link.
    tsLinkedData(const tsLinkedData&) {}
    tsLinkedData& operator=(const tsLinkedData&) = delete;

    /// Replaces the link that the object may have. The sheet must outlive the link.
    void Link(tsTessera& sheet);
    void Unlink();

    /// The number under which the host knows the link: later links have higher ones. 0 without one.
    [[nodiscard]] uint32_t GetLinkId() const { return id_; }

    // A formula's method may change the host's data. The host reports that, and the formula is computed
    // again. So that this may go on without end while the window answers, reports wait a little after some
    // rounds.

    /// Call this at the end of an event in which formulas have had the host run something.
    static void NoteRound();
    /// Hears the reports that wait. Call this when somebody else does something, a person or the host's
    /// program.
    MAY_RUN_HOST static void HearAllReports();
    /// Hears the reports that have waited long enough, in idle time.
    MAY_RUN_HOST static void HearDueReports();

    /// Has the host forget that the sheet has gone to another record.
    void ClearLinkChange() const;
    /// Reports a change that the host tells late, or not at all. The sheet hears of it as of the host's own
    /// reports, with the next event.
    void ReportChange() const;
    /// Whether any sheet has a list of the table's records, or of one of its fields.
    [[nodiscard]] static bool AreListed(int16_t table);
    /// For what has been put into a record of the table: any list that then chooses or reads records has the
    /// host forget to report it. Not for a sheet that knows already.
    static void ReportChangesOfLists(int16_t table);
    /// For when a program may have had records belong to others. The host reports what changes in a field
    /// that a list shows, and not that the field is another record's by now.
    static void ReportChangesOfRelations();

protected:
    tsLinkedData() = default;
    ~tsLinkedData() { Unlink(); }

    /// For what this has put into the variable. The host reports it to others only once the program's method
    /// has ended, which may read them before.
    void ReportChangeToOthers(const tsVariableName& variable) const;

private:
    /// Tells the host what to watch. False when there is nothing.
    virtual bool RegisterLink(const HostLink& link) = 0;
    virtual void HostDataChanged(tsTessera& sheet) = 0;
    /// Whether the sheet shows what changes.
    [[nodiscard]] virtual bool IsShown() const { return true; }
    /// Whether this is a column that shows something for records of the table, or a field of it.
    [[nodiscard]] virtual bool Lists(int16_t /*table*/) const { return false; }
    /// Whether this is a column that shows what other records have that belong to those of its list.
    [[nodiscard]] virtual bool ShowsRelatedRecords() const { return false; }
    /// The variable that this shows, or of which it shows an element or a row. Null for none.
    [[nodiscard]] virtual const tsVariableName* GetShownVariable() const { return nullptr; }

    /// The host's way in.
    static void LinkedDataCallback(uint32_t area, const uint32_t* link_ids, int32_t count);
    MAY_RUN_HOST static void Hear(uint32_t area, const uint32_t* link_ids, int32_t count);

    tsTessera* sheet_ = nullptr;
    uint32_t area_ = 0;
    uint32_t id_ = 0;
};
