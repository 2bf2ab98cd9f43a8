#pragma once

#include "core/framework.h"
#include "core/may_run_host.h"
#include "views/frames/weak_ref.h"

class tsTessera;

/// How every output of a sheet begins: a file, a BLOB or a page. Whoever is typing meanwhile goes on, and
/// until the end of the scope the cell holds what they have typed so far. Nobody hears of it.
///
/// Begin it before any `StCalcRequest`: formulas that read the cell get other results, and again afterwards.
class StOutput {
public:
    MAY_RUN_HOST explicit StOutput(tsTessera& sheet);
    StOutput(const StOutput&) = delete;
    StOutput& operator=(const StOutput&) = delete;
    ~StOutput();

private:
    VWeakRef<tsTessera> sheet_;  ///< Null unless this scope has put an entry in its place.
};
