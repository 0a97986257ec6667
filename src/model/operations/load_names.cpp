/*
 * Names a load by the message text for its kind, followed by the name of its group in parentheses.
 */
#include "model/operations/load_names.h"

#include "base/messages/message.h"
#include "corpa/records/load.h"
#include "corpa/store/store.h"

std::string mopNameOfLoad(const db_load_s& load) {
    // A type that isn't listed counts as an area load.
    const std::string kind = msgGetText("info", load.type == DB_LINE_LOAD          ? "grid_line_load"
                                                : load.type == DB_POINT_LOAD       ? "grid_point_load"
                                                : load.type == DB_TEMPERATURE_LOAD ? "temperature_load"
                                                                                   : "grid_area_load");
    const auto* const group = model::store::Db().Get<db_loadgroup_s>(load.loadGroup);
    // If the store has no such group, the kind alone is the name.
    return group ? kind + " (" + group->name + ')' : kind;
}
