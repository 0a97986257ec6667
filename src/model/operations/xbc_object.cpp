/*
 * Leads a new object from its type name to its creation. SetObjectType makes it through Renew, the
 * two Add functions give it the picks that step() asks for, and CreateObject adds the dialog's
 * values and creates it. The member next carries the progress: creation needs it to equal the
 * number of steps, and after a refused pick it is -1, which blocks everything until Renew.
 */
#include "model/operations/xbc_object.h"

#include <algorithm>
#include <map>
#include <string_view>
#include <utility>

#include "analysis/loads/current_load_group.h"
#include "base/kit/dialog_kit_helpers.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/moved_bars.h"
#include "dialogs/object/object_types.h"
#include "dialogs/reinforcement/rebar_values.h"
#include "geometry/vector_math.h"
#include "view/libio/pick_kinds.h"

namespace {

// The map is built at the first call. Registrations run from the initialisers of other sources, in
// no fixed order between them, so a plain global might not exist yet when the first one comes.
std::map<std::pair<int, int>, xbcObject_c::Values_t>& dialogs() {  // filled while the library is loaded
    static std::map<std::pair<int, int>, xbcObject_c::Values_t> dialogs;
    return dialogs;
}

// A dialog for the exact kind goes before one registered with -1 for the whole type. Null means
// that no dialog is registered, and CreateObject then goes on without values.
xbcObject_c::Values_t dialogOf(const coCommonObject_c& object) {
    for (const int kind : {object.GetSubType(), -1})
        if (const auto found = dialogs().find({object.GetType(), kind}); found != dialogs().end()) return found->second;
    return nullptr;
}

// The load group that is chosen in the dialog counts while the user works in it. Else loads go to the current one.
void setLoadGroup(db_load_s& load) {
    constexpr std::pair<int, std::string_view> names[] = {{DB_POINT_LOAD, "diaLoadMPointLoad"},
                                                          {DB_LINE_LOAD, "diaLoadMLineLoad"},
                                                          {DB_AREA_LOAD, "diaLoadMAreaLoad"},
                                                          {DB_UNIFORM_LOAD, "diaLoadMDistributedLoad"},
                                                          {DB_TEMPERATURE_LOAD, "diaLoadMTemperatureLoad"}};
    char* current = diaSaveCurrentDialog();
    // Only the dialog of the load's own type counts: a line load that is created while
    // diaLoadMPointLoad is current still goes to the current group. The name is compared before
    // the pointer is given back.
    const bool isOwn = current && std::ranges::count(names, std::pair(load.type, std::string_view(current)));
    diaRestoreCurrentDialog(&current);
    // Group 0 leaves the load with the group it has.
    if (const int group = isOwn ? 0 : diaGetCurrentLoadGroup()) load.loadGroup = group;
}

}  // namespace

struct xbcObject_c::Step_s {
    int type, kind, number;  // of the object and its kind (-1 any other); the step
    int pick;
    // Steps that take points keep this single 0, and GetInputTypeList hands it out like any other
    // list.
    std::vector<int> types = {0};

    size_t PointCount() const { return pick == 1 ? 1 : pick == 2 ? 2 : pick == 12 ? 3 : 0; }  // 0: a list of any length
};

// Finds what step i asks for, or null when there is no such step. The answer depends on the
// object's present kind and on the picked sections, so it is looked up anew each time.
const xbcObject_c::Step_s* xbcObject_c::step(int i) const {
    enum { Point = 1, TwoPoints = 2, Polygon = 3, Object = 4, Polyline = 6, Plane = 7, ThreePoints = 12, ReferencePoint = 14 };
    static const std::vector<int> hosts = {DB_PART};
    static const std::vector<int> bound = {DB_SCREW,      DB_PART,       DB_SURFACING, DB_REBAR,     DB_CUT,          DB_LINE,
                                           DB_LOADM_LOAD, DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD,
                                           DB_PLANE};
    // The numbers of one kind must run from 0 without a gap, since GetInputStepCount stops at the
    // first one missing. A type should have rows either for its kinds or for -1, not both: a kind
    // with fewer steps would otherwise be continued by the rows of -1.
    static const Step_s steps[] = {
        {DB_POINT_LOAD, -1, 0, Point},
        {DB_LINE_LOAD, -1, 0, TwoPoints},
        {DB_AREA_LOAD, -1, 0, ThreePoints},
        {DB_UNIFORM_LOAD, -1, 0, Polygon},
        {DB_TEMPERATURE_LOAD, -1, 0, TwoPoints},
        {DB_REBAR, REBAR_SINGLE, 0, Object, hosts},
        {DB_REBAR, REBAR_SINGLE, 1, Polyline},
        {DB_REBAR, REBAR_GROUP, 0, Object, hosts},
        {DB_REBAR, REBAR_GROUP, 1, Polyline},
        {DB_REBAR, REBAR_GROUP, 2, TwoPoints},  // along which the bars stand
        {DB_REBAR, REBAR_STRAND, 0, Object, hosts},
        {DB_REBAR, REBAR_STRAND, 1, Polyline},  // a point for each strand
        {DB_REBAR, REBAR_STRAND, 2, TwoPoints},
        {DB_REBAR, REBAR_CURVE, 0, Object, hosts},
        {DB_REBAR, REBAR_CURVE, 1, ThreePoints},  // of the arc that the bars are
        {DB_REBAR, REBAR_CURVE, 2, TwoPoints},
        {DB_REBAR, REBAR_CIRCLE, 0, Object, hosts},
        {DB_REBAR, REBAR_CIRCLE, 1, ThreePoints},
        {DB_REBAR, REBAR_CIRCLE, 2, TwoPoints},
        {DB_REBAR, REBAR_MESH_RECTANGLE, 0, Object, hosts},
        {DB_REBAR, REBAR_MESH_RECTANGLE, 1, TwoPoints},
        {DB_REBAR, REBAR_MESH_POLYGON, 0, Object, hosts},
        {DB_REBAR, REBAR_MESH_POLYGON, 1, Polygon},
        {DB_REBAR, REBAR_MESH_POLYGON, 2, TwoPoints},  // the direction of the longitudinal bars
        {DB_REBAR, REBAR_MESH_BENT, 0, Object, hosts},
        {DB_REBAR, REBAR_MESH_BENT, 1, Polyline},
        {DB_REBAR, REBAR_MESH_BENT, 2, TwoPoints},
        {DB_REBAR_SPLICE, -1, 0, Object, {DB_REBAR}},
        {DB_REBAR_SPLICE, -1, 1, Object, {DB_REBAR}},
        {DB_PLANE, -1, 0, ThreePoints},
        {DB_CHAMFER, -1, 0, Object, hosts},
        {DB_CHAMFER, -1, 1, TwoPoints},  // the ends of the edge
        {DB_SURFACING, 0, 0, Plane, {IO_FACE}},
        {DB_SURFACING, 1, 0, Object, hosts},  // all of its faces
        {DB_SURFACING, 2, 0, Object, hosts},
        {DB_SURFACING, 2, 1, Polygon},
        {DB_POUR_BREAK, -1, 0, Object, {DB_PART, DB_POUR_OBJECT}},  // whichever the view shows
        {DB_POUR_BREAK, -1, 1, TwoPoints},
        {DB_DISTANCE, -1, 0, Plane, {DB_PLANE}},
        {DB_DISTANCE, -1, 1, ReferencePoint, bound},
        {DB_FOREIGN_OBJECT, -1, 0, Point},
    };
    const auto find = [&](int kind) {
        return std::ranges::find_if(
            steps, [&](const Step_s& one) { return one.type == object->GetType() && one.kind == kind && one.number == i; });
    };
    if (!object) return nullptr;
    static const Step_s section{DB_REBAR, -1, 0, Polyline};
    // Several sections replace the table from step 1 on, while step 0 is still looked up there.
    // With 3 sections, steps 1 to 3 each ask for a polyline and step 4 is null, which makes 4
    // steps in all.
    if (const int sections = diaGetPickedRebarSections(*object); sections > 1 && i > 0) return i <= sections ? &section : nullptr;
    auto found = find(object->GetSubType());
    if (found == std::end(steps)) found = find(-1);
    return found == std::end(steps) ? nullptr : &*found;
}

// True if the pair is new; false if an earlier function was replaced.
bool xbcObject_c::RegisterDialog(int type, int kind, Values_t values) { return dialogs().insert_or_assign({type, kind}, values).second; }

// The name is stored first because Renew reads it, and is cleared again if no object came of it.
bool xbcObject_c::SetObjectType(const char* name) {
    typeName = name ? name : "";
    Renew();
    if (!object) typeName.clear();
    return object != nullptr;
}

// Frees the former object and takes ownership of the new one. Without this call the picks and the
// progress of the last object would remain.
void xbcObject_c::Renew() {
    const model::objects::Class_s* const made = typeName.empty() ? nullptr : diaGetObjectTypeHandle(typeName.c_str());
    object.reset(made ? made->make() : nullptr);
    next = 0;
    points.clear();
}

int xbcObject_c::GetInputStepCount() const {
    int count = 0;
    while (step(count)) ++count;
    return count;
}

// When there is no such step, kind and types keep what the caller had in them.
bool xbcObject_c::GetInputTypeList(int i, int& kind, std::vector<int>& types) const {
    const Step_s* const asked = step(i);
    if (!asked) return false;
    kind = asked->pick;
    types = asked->types;
    return true;
}

// No row has the number -1, so after a refusal step(next) is null and further picks are turned
// away.
bool xbcObject_c::accept(bool isTaken) {
    next = isTaken ? next + 1 : -1;
    points.clear();
    return isTaken;
}

// A pick after the last step is turned away here without touching next, so the finished object can
// still be created.
bool xbcObject_c::AddObjectInput(const Ids_t& ids, int sub) {
    if (!step(next)) return false;
    object->SetSubObject(sub);
    return accept(object->SetInput(next, ids));
}

bool xbcObject_c::AddPointInput(const std::vector<Vector_c>& picked) {
    const Step_s* const asked = step(next);
    if (!asked) return false;
    points.insert(points.end(), picked.begin(), picked.end());
    // A line load needs 2 points: the first alone returns true and next stays, the second
    // completes the step. For a list PointCount is 0, so one call ends it, and the picks A, B, C,
    // C become A, B, C.
    if (points.size() < asked->PointCount()) return true;
    // A line that was ended by its last point has that twice.
    if (!asked->PointCount() && points.size() > 2 && geometry::Distance(points.back(), points[points.size() - 2]) < 0.01) points.pop_back();
    // The points are taken out before SetInput gets them, so the next step begins with an empty
    // list.
    return accept(object->SetInput(next, std::exchange(points, {})));
}

// The dialog's values come first; the load group and the range and cover of bars are then set on
// the record that they have filled.
int xbcObject_c::CreateObject() {
    if (!object || next != GetInputStepCount()) return 0;
    const Values_t values = dialogOf(*object);
    if (values && !values(*object)) return 0;
    if (auto* const load = dynamic_cast<coLoad_c*>(object.get())) setLoadGroup(load->Record());
    if (auto* const bars = dynamic_cast<coRebar_c*>(object.get())) {
        model::objects::BeginWithRange(bars->Record());
        bars->CoverFromPicks();
        // Bars without any polyline would be an object without geometry, so nothing is created.
        if (bars->GetBarPolylines().empty()) return 0;
    }
    return object->CreateObject();
}

Ids_t xbcObject_c::GetTargets() const { return object ? object->GetTargets() : Ids_t(); }
