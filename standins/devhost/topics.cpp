// Everything the host offers. A topic comes after those whose services its values need when they are
// destroyed: pictures before variables, for one.

#include "devhost/database/database.h"
#include "devhost/database/links.h"
#include "devhost/database/reports.h"
#include "devhost/database/sort.h"
#include "devhost/drags/drags.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/language/language.h"
#include "devhost/pasteboards/pasteboards.h"
#include "devhost/script/script_state.h"
#include "devhost/services/alerts.h"
#include "devhost/services/areas.h"
#include "devhost/services/code_pages.h"
#include "devhost/services/cursors.h"
#include "devhost/services/design_resources.h"
#include "devhost/services/event_queues.h"
#include "devhost/services/folders.h"
#include "devhost/services/methods.h"
#include "devhost/services/native_events.h"
#include "devhost/services/pictures.h"
#include "devhost/services/printing.h"
#include "devhost/services/processes.h"
#include "devhost/services/stateless.h"
#include "devhost/services/storage.h"
#include "devhost/services/variables.h"
#include "devhost/services/windows.h"
#include "devhost/spelling/spelling.h"

namespace devhost {

// The first six calls put their services straight into the table and get nothing else to work
// with, so they depend on no topic and can stand ahead of them.
void Host::AddTopics() {
    AddValueServices(services_);
    AddHandleServices(services_);
    AddPointerServices(services_);
    AddFormatServices(services_);
    AddKeywordServices(services_);
    AddSingleServices(services_);

    AddTopic<CodePages>();
    AddTopic<Folders>();
    AddTopic<DesignResources>();
    AddTopic<Alerts>();
    AddTopic<Processes>();
    // A picture value frees its picture by running kDisposePicture on the current host, even from
    // a destructor. Whatever keeps such values, as Variables can, therefore has to go while this
    // topic still answers.
    AddTopic<Pictures>();
    AddTopic<Printing>();
    AddTopic<Windows>();
    AddTopic<Cursors>();
    AddTopic<NativeEvents>();
    AddTopic<EventQueues>();
    AddTopic<Areas>();
    AddTopic<Storage>();
    AddTopic<Variables>();
    // Takes the Variables topic itself, so it can only follow the line that adds it. Pulled up
    // among the service calls at the top, it would ask for a topic that the host does not have
    // yet.
    AddArraySortService(services_, Get<Variables>());
    AddTopic<Methods>();
    AddTopic<Database>();
    AddTopic<Links>();
    AddTopic<Reports>();
    AddTopic<Language>();
    AddTopic<Pasteboards>();
    AddTopic<Drags>();
    AddTopic<Spelling>();
    AddTopic<Forms>();
    AddTopic<ScriptState>();
}

}  // namespace devhost
