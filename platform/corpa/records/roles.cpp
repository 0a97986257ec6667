/*
 * Answers what a record is to the objects its fields refer to, from a table of types, field and
 * role. At the first question typeOf sorts the rows by type number, and each type keeps its own
 * rows and the union of their roles. The field "assembly" is answered before any search, as it has
 * no row. Lists registered by other libraries stand in a set of their own, which ListsObjects and
 * HasLists consult but RoleOf and RolesOf do not.
 */
#include "corpa/records/roles.h"

#include <algorithm>
#include <array>
#include <set>
#include <utility>
#include <vector>

#include "corpa/records/types.h"

namespace model {

namespace {

using enum Role_e;

struct Row_s {
    std::vector<int> types;
    std::string_view field;
    Roles_c role;
};

// A pair of type and field belongs in one row only: find takes the first match, while the roles of
// the type would gather both. The vectors are filled at program start and typeOf reads the table
// just once, so the first question must come after that.
const Row_s rows[] = {
    {{DB_ASSEMBLY}, "mainObject", Knows},  // it gets another one
    {{DB_ASSEMBLY}, "parent", IsUnder},

    {{DB_PART}, "part", Knows},  // it has none
    {{DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_FITTING, DB_CUT, DB_CHAMFER, DB_SURFACING}, "part", LivesOn},
    {{DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_SCREW}, "start", StandsAt},
    {{DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_SCREW}, "end", StandsAt},
    {{DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT}, "twin", BelongsTo},
    {{DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT}, "deformingAxis", IsUnder},

    {{DB_SCREW}, "parts", Bolts},
    {{DB_WELDING}, "main", Joins},
    {{DB_WELDING}, "secondary", Joins},
    {{DB_WELDING}, "logical", BelongsTo},
    {{DB_REBAR}, "part", LiesIn},
    {{DB_REBAR_SPLICE}, "first", Joins},
    {{DB_REBAR_SPLICE}, "second", Joins},
    {{DB_POUR_OBJECT}, "parts", Contains},
    {{DB_POUR_OBJECT}, "breaks", Lists},

    {{DB_JOINT, DB_MACRO}, "main", Joins},
    {{DB_JOINT, DB_MACRO}, "secondaries", Joins},
    {{DB_JOINT, DB_MACRO, DB_COMPONENT}, "values", Joins},  // of an input
    {{DB_JOINT, DB_MACRO}, "definition", Knows},
    {{DB_DISTANCE}, "object", IsAbout},
    {{DB_DISTANCE}, "plane", IsAbout},
    {{DB_EQUATION}, "object", IsAbout},
    {{DB_EQUATION}, "used", Knows},

    {{DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD}, "part", LiesIn},
    {{DB_TEMPERATURE_LOAD}, "part", {LiesIn, IsAbout}},  // without it, it would warm whatever lies there
    {{DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD}, "loadGroup", Knows},

    {{DB_PLANE}, "grid", LivesOn},
    {{DB_SKETCH_ITEM, DB_SKETCH_LINE}, "sketch", LivesOn},
    {{DB_SKETCH_ITEM, DB_SKETCH_LINE}, "items", IsAbout},
    {{DB_FOREIGN_OBJECT}, "model", IsAbout},
    {{DB_FOREIGN_OBJECT}, "parent", IsUnder},

    {{DB_TASK, DB_HIERARCHIC_DEFINITION, DB_HIERARCHIC_OBJECT}, "objects", Lists},
    {{DB_TASK}, "workType", Knows},
    {{DB_TASK}, "parent", IsUnder},
    {{DB_DEPENDENCY}, "first", IsAbout},
    {{DB_DEPENDENCY}, "second", IsAbout},
    {{DB_HIERARCHIC_DEFINITION, DB_HIERARCHIC_OBJECT}, "parent", IsAbout},
    {{DB_HIERARCHIC_DEFINITION, DB_HIERARCHIC_OBJECT}, "definition", IsAbout},
    {{DB_REVISION}, "drawing", Knows},
};

// All have an assembly.
constexpr std::string_view ofAll = "assembly";
constexpr Roles_c toAssembly = BelongsTo;

struct Type_s {  // its few rows
    std::vector<const Row_s*> rows;
    // Knows is the answer for fields without a row and BelongsTo that for "assembly", so each type
    // starts with both.
    Roles_c roles{Knows, BelongsTo};
};

const Type_s& typeOf(int type) {
    static const auto types = [] {
        std::array<Type_s, 256> all;
        for (const Row_s& row : rows)
            for (const int one : row.types) {
                // A type number outside 0 to 255 throws here, which lets the next line index
                // without a check. The pointer stays valid because rows is a constant array that
                // lasts as long as the program.
                all.at(static_cast<size_t>(one)).rows.push_back(&row);
                all[static_cast<size_t>(one)].roles.Add(row.role);
            }
        return all;
    }();
    // Zero, negative numbers and those above 255 share entry 0, which has just the two starting
    // roles as long as no row names type 0. Type 300, for example, gets Knows and BelongsTo.
    return types[type > 0 && static_cast<size_t>(type) < types.size() ? static_cast<size_t>(type) : 0];
}

// Made at the first call, so that other libraries can register from their own static initializers.
// The set has no lock: registration must be over before several threads ask.
std::set<std::pair<int, std::string_view>>& listsOfOthers() {
    static std::set<std::pair<int, std::string_view>> lists;
    return lists;
}

const Row_s* find(int type, std::string_view field) {
    for (const Row_s* row : typeOf(type).rows)
        if (row->field == field) return row;
    return nullptr;
}

}  // namespace

// Tells a field whose row says Knows from one that has no row; RoleOf gives the same answer for
// both.
bool HasRole(int type, std::string_view field) { return field == ofAll || find(type, field); }

Roles_c RoleOf(int type, std::string_view field) {
    if (field == ofAll) return toAssembly;
    const Row_s* row = find(type, field);
    return row ? row->role : Knows;
}

Roles_c RolesOf(int type) { return typeOf(type).roles; }

bool ListsObjects(int type, std::string_view field) { return RoleOf(type, field).Has(Lists) || listsOfOthers().contains({type, field}); }
// A registered list adds nothing to RolesOf, so the set is searched as well, for the type with
// whatever field.
bool HasLists(int type) {
    return RolesOf(type).Has(Lists) || std::ranges::any_of(listsOfOthers(), [type](const auto& list) { return list.first == type; });
}
// The set keeps the view and not the characters. Registering the same pair again changes nothing.
void RegisterList(int type, std::string_view field) { listsOfOthers().emplace(type, field); }

}  // namespace model
