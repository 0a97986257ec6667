/*
 * Translates between objects of the model and the type codes of .NET code, and carries identity,
 * corners and points between records and the model. dotGetDotType looks up the model's type in the
 * table `kinds` and, where that isn't enough, lets a function of the row inspect the object. Parts
 * take their own way: partTypeOf derives a geometry class, and dotReadPartCode turns it and the
 * part code into type, form and material. The remaining functions are helpers for the code that
 * serves the records of single kinds.
 */
#include "openapi/model/object_records.h"

#include "corpa/objects/co_object.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/reference.h"
#include "corpa/store/store.h"
#include "geometry/vector_math.h"

namespace {

using Kind_t = int (*)(const dotIdentifier_t&);

// `type` is needed in rows with `ask`, too: dotGetDotTypeOfKind answers it without having an
// object, while dotGetDotType prefers the answer of `ask`.
struct KindRow_s {
    int modelType;
    int32_t type;          // without a look at the object
    Kind_t ask = nullptr;  // where its kind alone doesn't tell; 0: none
};

template <class R>
const R* recordOf(int id) {
    return model::store::Db().Get<R>(id);
}

int partTypeOf(int id, dotObjectType_t& out) {  // asked for each object of a list, so without a copy of it
    const auto* part = recordOf<db_part_s>(id);
    if (!part) return 0;
    // The last digit of the kind outweighs the contour: 5 gives class 5 and 2 gives class 3,
    // however many points there are. Otherwise more than one contour point makes class 2. Kind 82
    // thus has class 3 and is read as a concrete contour plate.
    const int units = part->kind % 10, geometryClass = units == 5 ? 5 : units == 2 ? 3 : part->contour.size() > 1 ? 2 : 0;
    return dotReadPartCode(geometryClass, part->kind, out) ? out.type : 0;
}

int connectionType(const dotIdentifier_t& object) {
    const auto* joint = recordOf<db_joint_c_tag>(object.id);
    if (!joint) return 0;
    if (models().IsSeam(joint->name)) return DOT_SEAM;
    // A joint is a detail if it has no secondaries or if the first of them is a point; the others
    // aren't looked at. Seams are told by name before this.
    const bool isDetail = joint->secondaries.empty() || model::store::Db().Get<db_point_s>(joint->secondaries.front());
    return isDetail ? DOT_DETAIL : DOT_CONNECTION;
}

// A macro without a record, or one that isn't a custom component with a placing mode above 0,
// counts as an ordinary component.
int componentType(const dotIdentifier_t& object) {
    const auto* macro = recordOf<db_macro_c_tag>(object.id);
    return macro && models().IsCustomComponent(*macro) && models().GetPlacingMode(macro->name) > 0 ? DOT_CUSTOM_PART : DOT_COMPONENT;
}

int boltType(const dotIdentifier_t& object) {
    // Indexed by the shape, so the order matters: 0 list, 1 array, 2 circle. Another shape gives
    // 0, and dotGetDotType then fails.
    constexpr int types[] = {DOT_BOLT_LIST, DOT_BOLT_ARRAY, DOT_BOLT_CIRCLE};
    const auto* bolts = recordOf<db_bolt_s>(object.id);
    return bolts && bolts->shape >= 0 && bolts->shape < 3 ? types[bolts->shape] : 0;
}

int weldType(const dotIdentifier_t& object) {
    const auto* weld = recordOf<db_weld_s>(object.id);
    return weld && !weld->polygon.empty() ? DOT_POLYGON_WELD : DOT_WELD;
}

int planeType(const dotIdentifier_t& object) {
    return models().GetRelatedCount(object.id, DB_RASTER) > 0 ? DOT_GRID_PLANE : DOT_CONTROL_PLANE;
}

// Meshes are recognised by the beginning of their class name, the others by the whole name. An
// unknown name gives 0, so such an object has no type.
int rebarType(const dotIdentifier_t& object) {
    const std::string name = models().GetClassName(object.id);
    if (name.starts_with("CoRebar.Mesh")) return DOT_REBAR_MESH;
    constexpr std::pair<std::string_view, int> types[] = {{"CoRebar.Single", DOT_SINGLE_REBAR},
                                                          {"CoRebar.Group", DOT_REBAR_GROUP},
                                                          {"CoRebar.Strand", DOT_REBAR_STRAND},
                                                          {"CoRebar.Curve", DOT_CURVED_REBAR_GROUP},
                                                          {"CoRebar.Circle", DOT_CIRCLE_REBAR_GROUP}};
    const auto found = std::ranges::find(types, name, &std::pair<std::string_view, int>::first);
    return found == std::end(types) ? 0 : found->second;
}

// `second` tells an object inside the model from the model itself, so the same id can give either
// type.
int referenceType(const dotIdentifier_t& object) {
    const auto* reference = recordOf<db_reference_s>(object.id);
    return reference && reference->kind == 2 && object.second < 1 ? DOT_REFERENCE_MODEL : DOT_REFERENCE_MODEL_OBJECT;
}

int referenceModelType(const dotIdentifier_t& object) { return object.second < 1 ? DOT_REFERENCE_MODEL : DOT_REFERENCE_MODEL_OBJECT; }

// A model type may stand here once, since rowOf takes the first match. DB_PART has no `ask`
// because that could return just a type, while parts need form and material as well; dotGetDotType
// handles them itself.
constexpr KindRow_s kinds[] = {
    {DB_POINT, DOT_CONTROL_POINT},
    {DB_PART, DOT_BEAM},
    {DB_JOINT, DOT_CONNECTION, connectionType},
    {DB_MACRO, DOT_COMPONENT, componentType},
    {DB_RASTER, DOT_GRID},
    {DB_FITTING, DOT_FITTING},
    {DB_SCREW, DOT_BOLT_ARRAY, boltType},
    {DB_ANTIMATERIAL, DOT_BOOLEAN_PART},
    {DB_CUT, DOT_CUT_PLANE},
    {DB_WELDING, DOT_WELD, weldType},
    {DB_ASSEMBLY, DOT_ASSEMBLY},
    {DB_LINE, DOT_CONTROL_LINE},
    {DB_PLANE, DOT_CONTROL_PLANE, planeType},
    {DB_ADDMATERIAL, DOT_BOOLEAN_PART},
    {DB_CIRCLE, DOT_CONTROL_CIRCLE},
    {DB_REBAR, DOT_REBAR_GROUP, rebarType},
    {DB_FOREIGN_OBJECT, DOT_REFERENCE_MODEL_OBJECT, referenceType},
    {DB_POINT_LOAD, DOT_POINT_LOAD},
    {DB_LINE_LOAD, DOT_LINE_LOAD},
    {DB_AREA_LOAD, DOT_AREA_LOAD},
    {DB_UNIFORM_LOAD, DOT_UNIFORM_LOAD},
    {DB_LOADGROUP, DOT_LOAD_GROUP},
    {DB_TEMPERATURE_LOAD, DOT_TEMPERATURE_LOAD},
    {DB_SURFACING, DOT_SURFACE_TREATMENT},
    {DB_REBAR_SPLICE, DOT_REBAR_SPLICE},
    {DB_CHAMFER, DOT_EDGE_CHAMFER},
    {DB_TASK, DOT_TASK},
    {DB_DEPENDENCY, DOT_TASK_DEPENDENCY},
    {DB_WORKTYPE, DOT_TASK_WORKTYPE},
    {DB_HIERARCHIC_DEFINITION, DOT_HIERARCHIC_DEFINITION},
    {DB_HIERARCHIC_OBJECT, DOT_HIERARCHIC_OBJECT},
    {DB_POUR_BREAK, DOT_POUR_BREAK},
    {DB_POUR_OBJECT, DOT_POUR_OBJECT},
    {DB_REFERENCE_MODEL, DOT_REFERENCE_MODEL, referenceModelType},
    {DB_REFERENCE_MODEL_OBJECT, DOT_REFERENCE_MODEL_OBJECT},
    {DB_EXTERNAL_OBJECT, DOT_EXTERNAL_OBJECT},
};

const KindRow_s* rowOf(int modelType) {
    const auto found = std::ranges::find(kinds, modelType, &KindRow_s::modelType);
    return found == std::end(kinds) ? nullptr : found;
}

}  // namespace

bool dotGetDotType(const dotIdentifier_t& object, dotObjectType_t& out) {
    if (object.id < 11) return false;
    const KindRow_s* row = rowOf(models().dbGetObjectType(object.id));
    if (!row) return false;
    // The result is gathered here and copied to `out` at the end, so that failing leaves `out`
    // alone.
    dotObjectType_t found{row->ask ? row->ask(object) : row->type, 0, 0, 0};
    if (row->modelType == DB_PART && !partTypeOf(object.id, found)) return false;
    // Here a 0 from partTypeOf is no failure: the object keeps its type, and partType stays 0.
    if (row->type == DOT_BOOLEAN_PART) {
        dotObjectType_t part{};
        found.partType = partTypeOf(object.id, part);
    }
    if (!found.type) return false;
    out = found;
    return true;
}

// With `second` 0, an identifier of a reference model gives the model, not an object inside it.
bool dotGetDotTypeOfIdentifier(int id, dotObjectType_t& out) { return dotGetDotType({id, 0, {}}, out); }

int dotGetDotTypeOfKind(int modelType) {
    const KindRow_s* row = rowOf(modelType);
    return row ? row->type : 0;
}

// Splits the code into tens and units: 74 is 70 and 4, which with class 2 makes a concrete
// polybeam of form 1. `out` is written by `is` alone, so it stays as it was when the answer is
// false.
bool dotReadPartCode(int geometryClass, int partCode, dotObjectType_t& out) {
    const int units = partCode % 10, tens = partCode - units;
    const auto is = [&](int type, int form, bool isConcrete) {
        out = {type, form, 0, isConcrete};
        return true;
    };
    // Comes before the other classes because tens of 80 mean a concrete plate with any class from
    // 0 to 5. Class 3 with other tens is a plate that isn't concrete.
    if (geometryClass == 3 || (tens == 80 && geometryClass >= 0 && geometryClass <= 5))
        return tens == 80 ? is(DOT_CONTOUR_PLATE, 2, true) : is(DOT_CONTOUR_PLATE, 1, false);
    if (geometryClass == 5) return is(DOT_BREP, 0, false);
    // Below this line a polybeam has 4 as its units; with other units its tens don't count, except
    // the 80 handled above.
    if (geometryClass == 2 && units != 4) return is(DOT_POLYBEAM, 0, false);
    const bool isPolybeam = geometryClass == 2;
    if (!isPolybeam && geometryClass != 0 && geometryClass != 1 && geometryClass != 4) return false;
    const int type = isPolybeam ? DOT_POLYBEAM : DOT_BEAM;
    switch (tens) {
        case 0:
        case 60: return is(type, 0, tens == 60);
        case 10:
        case 50: return is(type, isPolybeam ? 3 : 4, tens == 50);
        case 30: return !isPolybeam && is(type, 3, true);
        case 40: return is(type, 2, true);
        case 70: return is(type, 1, true);
        default: return false;
    }
}

// The way back from dotReadPartCode for the combinations that have a fixed code: a concrete plate
// gives 82, a beam of form 4 gives 50 in concrete and 10 otherwise. Polybeams of forms 1 and 2,
// and beams of form 1, get their code whatever isConcrete says.
int dotMakePartCode(int partType, int form, bool isConcrete) {
    if (partType == DOT_CONTOUR_PLATE) return isConcrete ? 82 : -1;
    if (partType == DOT_POLYBEAM) return form == 1 ? 74 : form == 2 ? 44 : -1;
    if (partType != DOT_BEAM) return -1;
    if (form == 1) return 70;
    if (form == 4) return isConcrete ? 50 : 10;
    return isConcrete && form == 2 ? 40 : isConcrete && form == 3 ? 30 : -1;
}

// A missing attribute and a value of 0 both mean unlocked. When it is locked, the reason is passed
// to dotSuspect, so callers need only stop.
bool dotIsObjectLocked(int id) {
    int isLocked = 0;
    if (!models().GetAttribute(id, "OBJECT_LOCKED", isLocked) || !isLocked) return false;
    dotSuspect("the object is locked");
    return true;
}

// `before` is read in the initialiser, ahead of the new label. The destructor puts it back even if
// the record had no label, so nested scopes have to end in reverse order, as local variables do.
dotSetObjectLabel::dotSetObjectLabel(const dotObjectHead_t& head) : before(models().GetObjectLabel()) {
    if (const std::string label = dotRead(head.label); !label.empty()) models().SetObjectLabel(label);
}

dotSetObjectLabel::~dotSetObjectLabel() { models().SetObjectLabel(before); }

bool dotRefreshGuid(dotIdentifier_t& object) {
    const std::string guid = models().GetGuidText(object.id);
    if (!guid.empty()) dotWrite(object.guid, guid);
    return !guid.empty();
}

void dotReadHead(const coCommonObject_c& from, dotIdentifier_t& object) {
    object.id = from.GetId();
    dotWrite(object.guid, from.GetGuid());
}

// A type that is already given isn't checked against the object; if none can be found, it stays 0.
void dotFindType(dotObjectHead_t& head) {
    if (dotObjectType_t type{}; !head.type && dotGetDotType(head.object, type)) head.type = type.type;
}

std::vector<db_corner_s> dotReadCorners(const dotContour_t& contour, const std::vector<db_corner_s>& now, bool isClosed) {
    constexpr double sameCorner = 0.1;
    constexpr size_t most = dotPointColumns_t::capacity;
    std::vector<db_corner_s> corners;
    const std::vector<Vector_c> points = dotReadPoints(contour.nPoints, contour.points);
    for (size_t i = 0; i < points.size(); ++i) {
        // Compares with the previous point of the record, even if that one was skipped itself: 0,
        // 0.06 and 0.12 along a line leave just the first. The index runs over the record's
        // points, so chamfers stay with theirs.
        if (i > 0 && geometry::Distance(points[i - 1], points[i]) < sameCorner) continue;
        db_corner_s& corner = corners.emplace_back();
        corner.p = points[i];
        corner.chamfer = contour.chamfer[i];
        corner.x = contour.x[i];
        corner.y = contour.y[i];
        if (isClosed) {
            corner.dz1 = contour.dz1[i];
            corner.dz2 = contour.dz2[i];
        }
    }
    // A full record may be the beginning of a longer contour. With 120 corners stored and 99
    // given, the last 21 are taken over from `now`; a record that isn't full replaces the whole
    // contour.
    if (contour.nPoints >= int(most) && now.size() > most) corners.insert(corners.end(), now.begin() + most, now.end());
    // Drops a last corner that repeats the first. This has to follow the step above, since the
    // last corner may come from `now`.
    if (isClosed && corners.size() > 1 && geometry::Distance(corners.front().p, corners.back().p) < sameCorner) corners.pop_back();
    return corners;
}

bool dotReadSystem(const Vector_c& origin, const Vector_c& x, const Vector_c& toPlane, geoTransformation_t& out) {
    // The cross product vanishes when the directions are parallel or one of them is zero; `out` is
    // then untouched.
    if (geometry::Length(geometry::Cross(x, toPlane)) < 1e-6) return false;
    const Vector_c along = geometry::Normalised(x);
    // Takes from toPlane its share along x, which needs x at unit length. For x (2, 0, 0) and
    // toPlane (1, 1, 0), the share is (1, 0, 0), and (0, 1, 0) remains as the y axis.
    out = geometry::CoordinateSystem(origin, along, geometry::Normalised(toPlane - along * geometry::Dot(toPlane, along)));
    return true;
}

std::vector<Vector_c> dotReadPoints(int count, const dotPointColumns_t& columns) {
    // The count comes from outside: a negative one gives no points, and one above the capacity is
    // cut to it.
    std::vector<Vector_c> points(std::clamp<int>(count, 0, dotPointColumns_t::capacity));
    for (size_t i = 0; i < points.size(); ++i) points[i] = columns.Get(i);
    return points;
}

// Points beyond the capacity are left out, and places behind the returned count keep their old
// content, so readers have to go by the count.
int dotWritePoints(std::span<const Vector_c> points, dotPointColumns_t& columns) {
    const size_t count = std::min(points.size(), dotPointColumns_t::capacity);
    for (size_t i = 0; i < count; ++i) columns.Set(i, points[i]);
    return int(count);
}
