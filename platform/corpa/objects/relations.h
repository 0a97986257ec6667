#pragma once

// What belongs to what. A relation is a reference field of a record or the father of its row; lists come from the store's index.

#include <span>
#include <utility>

#include "corpa/records/object.h"

namespace model {

struct Connection_s {
    Ids_t parts;  // [0] the main part ("bolted to"), then the others
};

enum Relation_e {                // what GetRelated can be asked for beside types
    MEMBERS_OF_ASSEMBLY = 43,    // of the assembly of a part
    OBJECTS_OF_DEFINITION = 86,  // of a hierarchic definition, with those of all its nodes
    OBJECTS_OF_NODE = 87,        // of a hierarchic object
    INPUT_POINTS = 1007,         // of a component
};

class ObjectRelations_i {
public:
    int GetOwner(int type, int id);  // the object it hangs on; for a component, the one that created it. 0 none
    int GetFatherOfType(int type, int id) { return GetOwner(type, id); }
    int GetFather(int id, int* kind = nullptr);       // component that created it, and that component's type; none: itself
    int GetTopFather(int id);                         // the outermost one; the object itself when it has none
    Ids_t GetChildren(int id, int type = 0);          // what a component created, what hangs on a part, planes of a grid
    Ids_t WithMembers(std::span<const int> objects);  // each once: these, then what components among them have made, at any depth

    // `code`: a Relation_e, or a type: objects of it that refer to `id` or that `id` refers to. Welds of a weld: of its logical weld.
    Ids_t GetRelated(int id, int code);
    int GetRelatedCount(int id, int code);

    Connection_s GetConnection(int id, int type = 0);
    Ids_t GetBolts(int part);
    Ids_t GetWelds(int part);
    Ids_t GetRebars(int part);
    Ids_t GetComponents(int part, int* asMain = nullptr);  // components that have it as input; how many have it as main part
    Ids_t GetAttachedObjects(int part,
                             bool all = false);   // cuts, fittings, chamfers, added material, treatments, bars; `all`: also from components
    Ids_t GetConnectedMasters(int id, int kind);  // components of the type (0 any) that use `id` as main part
    Ids_t GetMasterConnections(int id, int kind);   // parts that are main in connections where `id` is secondary
    std::pair<int, int> GetPointOwners(int point);  // object that the point defines, and that object's component
    int GetTwin(int part);

    Ids_t Dependants(int id);  // what has to be drawn or made again after a change of `id`; nearest first, without `id`
    bool HasDependants(int id);
    int DeletionOrder(int a, int b);  // above 0: a has to go first; below 0: b

    bool GroupObjects(const Ids_t&);  // locks them together: one shared group number
    bool ReleaseGroup(const Ids_t&);
};

}  // namespace model
