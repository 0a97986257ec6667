/*
 * Turns lost objects into text, appends such text to a log in the model's folder, and decides
 * which object the user is told about. tellLost climbs from a lost piece to the connection that
 * went with it, so that he reads of the connection and not of its pieces. Values that a user has
 * set on a piece himself are what makes the piece worth telling when its connection lives on.
 */
#include "corpa/model/lost_work.h"

#include <sstream>

#include "corpa/model/dump.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/own_values.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace model {

std::string writtenInFull(const store::Object_s& lost) {  // nothing vanishes unseen
    std::ostringstream text;
    text << lost.guid.Text() << " " << TypeName(lost.type) << " " << lost.id << "\n";
    // References are written as plain ids, which match the id in the first line of another
    // object's entry.
    for (const std::string& line : fieldsAsText(*lost.record, [](int other) { return std::to_string(other); }))
        text << "  " << line << "\n";
    if (lost.attributes)
        lost.attributes->Each([&](const std::string& name, const store::Attributes_t::Held_t& value) {
            std::visit([&](const auto& held) { text << "  " << name << " = " << held << "\n"; }, value);
        });
    return text.str();
}

// Nothing to write counts as kept. On false the caller must not replace anything, since the only
// trace of the old state would be missing.
bool keepConflicts(const std::string& conflicts) {
    if (conflicts.empty()) return true;
    const std::string path = tool_create_full_filename(tool_get_dir_from_filename(state().path), "conflict.log");
    ToolFilePtr log = tool_open(path, "a");
    // Closing counts, too: buffered text may reach the disk only then, so a full disk can show up
    // this late.
    if (const bool isKept = log && tool_fwrite(conflicts, log.get()); tool_close(log) && isKept) return true;
    printError("Error: %s cannot be written\n", path.c_str());
    return false;
}

bool isPieceOfComponent(const store::Object_s& row) {
    const store::Object_s* const father = db().Find(row.father);
    return father && IsComponentType(father->type);
}

bool hasOwnValues(const store::Object_s& piece) { return !objects::OwnFields(piece.attributes.get()).empty(); }

namespace {

bool goesWithAPart(const store::Object_s& lost) {  // which stands for its points and its assembly
    const auto* point = recordOf<db_point_s>(&lost);
    const auto* assembly = recordOf<db_assembly_s>(&lost);
    return (point && point->kind != 1) || (assembly && assembly->mainObject);
}

}  // namespace

void tellLost(Conflict_s::What_e what, const store::Object_s& lost, const GoneWith_t& goneWith, std::vector<Conflict_s>& conflicts) {
    // A piece without values of its own is dropped at once, even if its connection is gone: the
    // connection is reported when it is passed in itself.
    if (goesWithAPart(lost) || (lost.father && !hasOwnValues(lost))) return;
    const store::Object_s* told = &lost;
    while (told->father) {
        const store::Object_s* const father = goneWith(*told);
        // The father lives and has made the piece anew, so there is a loss only if the piece had
        // values of its own. Where goneWith answers the object itself, the climb ends and that
        // object is told.
        if (!father && !hasOwnValues(*told)) return;
        if (!father || father == told) break;
        told = father;
    }
    conflicts.push_back(LostConflict(what, *told));
}

}  // namespace model
