#pragma once

namespace devhost {

class Host;

/// From now on a person answers what the host is asked: alerts, requests, colours, formulas, fields, queries,
/// sorts, reports, spelling and the plug-in's dialogs. The person also sees help tags.
void AskPerson(Host& host);

}  // namespace devhost
