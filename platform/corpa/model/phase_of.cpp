/*
 * Works out the phase of a row from the rows it hangs on. PhaseIn first asks bearerOf for a row to
 * follow and starts again from that one, so a splice leads to its bars and these to their part.
 * Without a bearer, LeaderIn finds the assembly through assemblyWith, and the phase stored with
 * its main object counts.
 */
#include "corpa/model/phase_of.h"

#include <algorithm>

#include "corpa/model/rows.h"
#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"

namespace model {

namespace {

// Parts of 7 and 7 give 7, of 7 and 9 give 0. An id that is no part counts as assembly 0, so it
// spoils the 7 of the others.
int assemblyOfAll(const store::Store_c& model, const Ids_t& parts) {  // 0: they are of several
    const auto assemblyOf = [&](int id) {
        const auto* part = model.Get<db_part_s>(id);
        return part ? part->assembly : 0;
    };
    const int assembly = parts.empty() ? 0 : assemblyOf(parts.front());
    return std::ranges::all_of(parts, [&](int part) { return assemblyOf(part) == assembly; }) ? assembly : 0;
}

int assemblyWith(const store::Store_c& model, const store::Object_s& row) {
    if (const auto* weld = recordOf<db_weld_s>(&row)) return assemblyOfAll(model, {weld->main, weld->secondary});
    if (const auto* bolts = recordOf<db_bolt_s>(&row)) return assemblyOfAll(model, bolts->parts);
    const auto* object = recordOf<db_object_s>(&row);
    const bool isPiece = object && (row.type == DB_PART || row.type == DB_SURFACING);  // bars may come by themselves
    return row.type == DB_ASSEMBLY ? row.id : isPiece ? object->assembly : 0;
}

int bearerOf(const store::Store_c& model, const store::Object_s& row) {  // in whose phase it is; 0: in one of its own
    if (const auto* bars = recordOf<db_rebar_s>(&row)) {
        const auto* part = model.Get<db_part_s>(bars->part);
        // Compared with the phase stored in the part, not with that of its assembly: bars and part
        // both at 2 under a main part at 5 answer 5, while bars at 3 stay at 3.
        return part && part->phase == bars->phase ? part->id : 0;  // else the user has put them there
    }
    if (const auto* splice = recordOf<db_splice_s>(&row)) return model.Get<db_rebar_s>(splice->first) ? splice->first : 0;
    const auto* pour = recordOf<db_pour_s>(&row);
    if (!pour || pour->parts.empty()) return 0;
    const auto phaseOf = [&](int part) { return model.Find(part) ? PhaseIn(model, *model.Find(part)) : 0; };
    const int first = phaseOf(pour->parts[0]);
    // One part without a phase, or in another one, and the pour goes by its own.
    return first && std::ranges::all_of(pour->parts, [&](int part) { return phaseOf(part) == first; }) ? pour->parts[0] : 0;
}

}  // namespace

int LeaderIn(const store::Store_c& model, const store::Object_s& row) {
    const auto* assembly = model.Get<db_assembly_s>(assemblyWith(model, row));
    // If the main object is gone, the row leads itself.
    return assembly && model.Find(assembly->mainObject) ? assembly->mainObject : row.id;
}

int PhaseIn(const store::Store_c& model, const store::Object_s& row) {
    if (const int bearer = bearerOf(model, row)) return PhaseIn(model, *model.Find(bearer));
    const auto* leader = recordOf<db_object_s>(model.Find(LeaderIn(model, row)));
    return leader ? leader->phase : 0;
}

}  // namespace model
