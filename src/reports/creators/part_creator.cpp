/*
 * Lists the parts under a row according to its content: the members of an assembly or cast unit,
 * the drawn part, the parts that a connection joins or a load acts on, and those of a task or
 * hierarchy node.
 */
#include "reports/creators/part_creator.h"

#include "base/model_library.h"
#include "calvix/analysis.h"

tplPartCreator_c::tplPartCreator_c() : tplObjectCreator_c(tplContent_e::Part, "PART", DB_PART) {}

// Contents that aren't named give no rows; a part below a part repeats itself.
int tplPartCreator_c::CreateChildObjects(const tplRecord_s& parent, tplContent_e content) {
    using enum tplContent_e;
    switch (content) {
        case Assembly:
        case SimilarAssembly: return AddAssemblyMembers(parent);
        case CastUnit:
        case SimilarCastUnit: return AddCastUnitMembers(parent);
        case Drawing: return AddDrawingObject(parent);
        case Joint: return AddObjects(models().GetConnection(parent.id).parts, parent.id);
        case Part: return AddItself(parent);
        case HierarchicObject: return AddHierarchicObjectMembers(parent);
        case Task: return AddTaskObjects(parent);
        case Load: return AddObjects(analysis::Analysis_i::Get()->GetLoadParts(parent.id), parent.id);
        default: return 0;
    }
}
