#pragma once

// What packets that are being read in have done here, until the end of the read-in brings it together with this user's own work. Only for
// the sources of this folder.

#include <array>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/details_of_both.h"
#include "corpa/model/events.h"
#include "corpa/model/grids_of_both.h"
#include "corpa/model/news.h"
#include "corpa/records/object.h"

namespace model {

struct ReadIn_s {
    int mark = 0;
    std::string baseline;  // that the packet brings
    std::string writer;
    std::string imports;             // of copies, by the writer
    Ids_t going;                     // deleted by others, while other objects here still name them
    Ids_t torn;                      // came without what they cannot be without, as it was deleted here
    Ids_t released;                  // parts that came without their assembly
    std::map<int, Agreed_s> merged;  // of which something is as it was here: as they have come
    std::map<int, int> reborn;       // parts that have become material of another one: as that, and as they were, or 0
    Ids_t headless;                  // assemblies that came without their main part
    Ids_t unknown;                   // definitions and sketches in use here that others have deleted
    Ids_t renamed;                   // definitions, phases and lots with their objects, as one that came has their name or number
    std::map<int, Stamps_s> ours;    // of phases, lots and their objects that have only got another number here
    int currentPhase = 0;            // its row
    std::set<int> changed;           // by others
    std::set<int> contested;  // changed here, too, before theirs came, and components that made what one deleted and the other changed
    Sides_s sides;
    GridsHere_s grids;
    std::vector<Conflict_s> conflicts;
    Noticed_s noticed;
    std::set<int> goneHere;                    // what others have changed: to have it back as it was would take that away
    std::map<int, Agreed_s> goneAsOthersHave;  // what was deleted here, and has come or was deleted there, too
};
ReadIn_s& readIn();

// This user has changed a grid, or built in one that others have changed. That is brought together once, when all packets are in.
struct Waiting_s {
    std::optional<GridsHere_s> grids;
    std::string writer;                                 // who has changed a grid last
    std::set<int> toRun, newConnections;                // components
    std::map<int, int> states;                          // of connections that have come, as they were here; 0 of new ones
    std::map<int, std::array<Vector_c, 2>> endsBefore;  // of parts that were moved here
    bool isNextToCome = false;
};
Waiting_s& waiting();

}  // namespace model
