/*
 * Compares the status of joints and macros before and after an operation and reports those that
 * have got worse. The map has to be taken before the operation and handed in after it; connections
 * made in between are not in it and stay unreported.
 */
#include "corpa/model/worsened.h"

#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"

namespace model {

std::map<int, int> statesOfConnections() {
    std::map<int, int> states;
    for (const int type : {DB_JOINT, DB_MACRO})
        for (const int id : db().Ids(type))
            if (const auto* const connection = recordOf<db_component_fields_s>(db().Find(id))) states.emplace(id, connection->status);
    return states;
}

bool tellWorsened(const std::map<int, int>& before) {
    bool any = false;
    for (const auto& [id, status] : before) {
        const auto* const connection = recordOf<db_component_fields_s>(db().Find(id));
        // A higher status is a worse one. Connections that are gone, or that belong to a father,
        // are passed over.
        if (!connection || connection->status <= status || db().Find(id)->father) continue;
        any = true;
        if (connection->status == ComponentWarns)
            objects::ReportWorsened(id);
        else
            Model_i::Get()->ReportFailedComponent({id, connection->name, objects::ReasonOfStatus(id)});
    }
    return any;
}

}  // namespace model
