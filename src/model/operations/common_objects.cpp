/*
 * Gathers what the user picks for one model object, creates that object and then puts the
 * follow-up questions and warnings about it. The calls go in order: select a type, begin, add
 * objects and points, create. They share one current object and a flag that opens input at the
 * beginning and shuts it at the first refused pick, so that later picks and the creation fail
 * until input begins anew. For pour breaks the picked concrete and points are kept as well,
 * because the depth direction is worked out from them.
 */
#include "model/operations/common_objects.h"

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "components/editor/distance_dialogs.h"
#include "corpa/objects/break_planes.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/types.h"
#include "dialogs/object/rebar_warnings.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/copy_move/placement_checks.h"
#include "model/operations/object_creation.h"
#include "model/operations/splice_laps.h"
#include "model/operations/xbc_object.h"
#include "view/world/world_views.h"

namespace {

xbcObject_c current;
bool takesInput = false;  // until a pick is refused

struct Joint_s {  // that is being drawn
    int concrete = 0;
    std::vector<Vector_c> line;
} joint;

// Stores the outcome and hands it on, so that one refused pick closes input for those that follow.
bool take(bool isAccepted) { return takesInput = isAccepted; }

// Opens the plane by its number and changes that record. It stays as it is when it cannot be
// opened or the dialog has no values to give.
void takePlaneValues(int id) {
    dia_plane_dialog_save_t values;
    const std::unique_ptr<coPlane_c> plane(model::GetCoCreatorInterface()->OpenPlane(id));
    if (!plane || !diaGetPlaneDialogValues(&values)) return;
    plane->Record().name = values.name;
    plane->Record().magnetic = values.magnetic;
    plane->Modify();
}

void applyUserAttributes(const coCommonObject_c& object) {
    const auto* const plane = dynamic_cast<const coPlane_c*>(&object);
    if (dynamic_cast<const rmReferenceObjectAggregate_c*>(&object)) ApplyCommonObjectDialog(object.GetId(), SEL_REFERENCE);
    if (object.GetType() == DB_SURFACING) ApplyCommonObjectDialog(object.GetId(), SEL_SURFACE);
    if (object.GetType() == DB_REBAR) ApplyCommonObjectDialog(object.GetId(), SEL_REBAR);
    if (plane && plane->IsGridPlane()) ApplyCommonObjectDialog(object.GetId(), SEL_PLANE);
    if (plane && !plane->IsGridPlane()) takePlaneValues(object.GetId());
}

// A pour break goes as the view lies: upright from a plan. On the side of a tank or column a level line parts one lift from the next.
Vector_c depthOfJoint(int view, const geoTransformation_t& plane) {
    const auto toLocal = [](const Vector_c& global) { return geometry::TransformDirection(geometry::Current().toLocal, global); };
    const Vector_c ofPlane = toLocal(geometry::TransformDirection(plane.toGlobal, {0, 0, 1}));
    geoTransformation_t shown;
    // A joint can be judged by its line only when exactly two points are known. With one point,
    // three or more, or no view transformation, the normal of the view plane serves.
    if (joint.line.size() != 2 || !wrld_get_view_display_transformation(view, shown)) return ofPlane;
    const Vector_c look = toLocal(geometry::TransformDirection(shown.toGlobal, {0, 0, 1}));
    if (!model::objects::PartsLifts(joint.concrete, joint.line[0], joint.line[1], look)) return ofPlane;
    // Square to the line and level, so the break runs into the concrete. With the work plane in
    // the global axes, a line along (1, 0, 0) gives (0, -1, 0).
    return geometry::Normalised(geometry::Cross(joint.line[1] - joint.line[0], toLocal({0, 0, 1})));
}

bool addPoints(const std::vector<Vector_c>& points, int view) {
    // Points may come one at a time, so they are gathered over several calls. After the first the
    // depth follows the view plane; the second completes a line, and the direction is worked out
    // again before the object gets the point.
    joint.line.insert(joint.line.end(), points.begin(), points.end());
    geoTransformation_t plane;
    if (auto* const pourBreak = dynamic_cast<coPourBreak_c*>(current.GetModelObject());
        pourBreak && wrld_get_view_transformation(view, plane))
        pourBreak->SetDepthDirection(depthOfJoint(view, plane));
    return current.AddPointInput(points);
}

bool addObjects(const Ids_t& objects, int sub = 0) {
    // The first object counts as the concrete, and the points gathered before it are dropped. An
    // empty list leaves 0.
    joint = {objects.empty() ? 0 : objects[0], {}};
    return current.AddObjectInput(objects, sub);
}

void divideConcrete(int pourBreak) {
    // The pours must be brought up to date first, since the next line reads what the break is
    // related to.
    models().UpdatePours(pourBreak);
    if (models().GetRelated(pourBreak, DB_POUR_OBJECT).empty()) msgShowByMode("info", "pour_break_divides_nothing", msgPromptAndBell);
}

}  // namespace

bool commonObjectSelect(const char* command) {
    // Shut until BeginCommonObjectInput, so that no pick for the former type reaches the new one.
    takesInput = false;
    return current.SetObjectType(command);
}

std::string commonObjectTypeName() { return current.GetTypeName(); }
int commonObjectInputCount() { return current.GetInputStepCount(); }
bool commonObjectInputStep(int i, int& kind, std::vector<int>& types) { return current.GetInputTypeList(i, kind, types); }

void BeginCommonObjectInput() {
    current.Renew();
    takesInput = current.HasObject();
}

bool AddCommonObjectObjectInput(int object, int sub) { return takesInput && take(addObjects({object}, sub)); }
bool AddCommonObjectObjectListInput(const Ids_t& objects) { return takesInput && take(addObjects(objects)); }
bool AddCommonObjectPointInput(const Vector_c& point, int view) { return takesInput && take(addPoints({point}, view)); }
bool AddCommonObjectPointListInput(const std::vector<Vector_c>& points, int view) { return takesInput && take(addPoints(points, view)); }

int CreateCommonObject() {
    const int created = takesInput ? current.CreateObject() : 0;
    // Whatever the outcome, a second creation needs a new beginning.
    takesInput = false;
    if (!created) return 0;
    const int objects[] = {created};
    // No clash check will find a load that was drawn twice.
    int answer = 0;
    // When the answer is CMD_DELETE_DUPLICATES or above, the caller gets 0 as for a refusal, and
    // the attributes and warnings below are skipped.
    if (dynamic_cast<const coLoad_c*>(current.GetModelObject()) && cmdCheckDuplicates(objects, CMD_CREATING, &answer) &&
        answer >= CMD_DELETE_DUPLICATES)
        return 0;
    applyUserAttributes(*current.GetModelObject());
    if (models().dbGetObjectType(created) == DB_REBAR && !models().IsRebarValid(created)) dia_warn_invalid_rebar_geometry();
    if (const auto* const bars = dynamic_cast<const coRebar_c*>(current.GetModelObject())) {
        diaTellWideBends(*bars);
        diaTellTightBends(*bars);
        diaTellWideBendsOfLinks(*bars);
        diaTellLostBars(*bars);
        diaTellLongBars(*bars);
        diaTellRingsWithoutLap(*bars);
    }
    if (models().dbGetObjectType(created) == DB_REBAR) cmdTellMisplacedBars(created);
    if (const auto* const splice = dynamic_cast<const coRebarSplice_c*>(current.GetModelObject())) {
        mopLapBars(created);
        diaTellShortLap(*splice);
    }
    if (models().dbGetObjectType(created) == DB_POUR_BREAK) divideConcrete(created);
    cmdAskExpandForObjects(objects, cmdGetPlacementFlags(objects));
    return created;
}
