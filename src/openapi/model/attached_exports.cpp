/*
 * Creates, changes and reads what is attached to a part: parts that cut it or are added to it,
 * fittings and plane cuts, edge chamfers and surface treatments. Each export passes its record
 * through dotServeModel to one function of the unnamed namespace. Creating checks the record,
 * makes the object under a label taken from the head and writes the new identity back into that
 * head. Changing refuses locked objects, selects the stored one and overwrites its fields; for
 * chamfers and treatments the same function checks and fills the object in both cases. Reading
 * copies the stored fields into the caller's record.
 */
#include "openapi/model/attached_exports.h"

#include <cmath>
#include <cstdio>

#include "corpa/objects/co_creator.h"
#include "corpa/objects/fitting.h"
#include "dialogs/object/field_callbacks.h"
#include "dialogs/parts/product_finishes.h"
#include "dialogs/surfacing/surfacing_attributes.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace {

// Chamfers are held to this length both when they are written and when they are read: an edge of
// 1.5 passes, one of 1.4 does not.
constexpr double shortestEdge = 1.5;

bool isPart(int id) { return models().dbGetObjectType(id) == DB_PART; }
// The points are checked as one run of doubles, which holds only while Vector_c is exactly its
// three coordinates. The span must not be empty, as its first point is used for the address.
bool arePoints(std::span<const Vector_c> points) { return dotAreNumbers({&points[0].x, 3 * points.size()}); }
// The length of the cross product is twice the area of the triangle. Points at 0, 100 and 200 on
// one axis give 0 and are refused; (0,0,0), (100,0,0) and (0,100,0) give 10000. Coordinates that
// are no numbers fail before anything is calculated.
bool isPlane(std::span<const Vector_c, 3> p) {
    const bool is = arePoints(p) && geometry::Length(geometry::Cross(p[1] - p[0], p[2] - p[0])) > 1e-3;
    return is || dotRefuse("its points make no plane");
}

// --- Parts that cut others or are added to them ------------------------------------------------------------

bool isOperative(int partType) {
    // Components and custom parts are not accepted here, although they count as members of an
    // assembly.
    if (partType == DOT_BEAM || partType == DOT_POLYBEAM || partType == DOT_CONTOUR_PLATE || partType == DOT_BREP) return true;
    std::printf("Error in operative part type!");
    return false;
}

int createBoolean(dotBooleanPart_t& record) {
    if (record.operation != 1 && record.operation != 2) {
        std::printf("Error in type: must be either BOOLEAN_ADD or BOOLEAN_CUT!");
        return dotRefuse("its operation is neither to add (1) nor to cut (2)");
    }
    if (!isOperative(record.operative.type)) return dotRefuse("what cuts or is added is no part");
    const dotSetObjectLabel label(record.head);
    const int father = record.father.object.id, operative = record.operative.object.id;
    // The type tested above is only what the caller states; here the model itself must know the
    // operative object as a part, or nothing is cut and the result is 0.
    const int made =
        isPart(operative) ? models().CutPartWithPart(father, operative, record.operation == 1 ? DB_ADDMATERIAL : DB_ANTIMATERIAL) : 0;
    // The head takes the result even if it is 0, so after a failed cut it does not keep an earlier
    // identifier.
    record.head.object.id = made;
    if (!made) return 0;
    if (dotObjectType_t type{}; dotGetDotType(record.father.object, type)) record.father.type = type.type;
    dotRefreshGuid(record.head.object);
    return 1;
}

// Gives null unless the identifier belongs to a part that cuts or is added and that part can be
// selected. Callers therefore need only one test, and an ordinary part is never opened as a
// boolean one.
std::unique_ptr<coPart_c> openBoolean(int id) {
    const int type = models().dbGetObjectType(id);
    auto part = std::make_unique<coPart_c>();
    return (type == DB_ANTIMATERIAL || type == DB_ADDMATERIAL) && part->Select(id) ? std::move(part) : nullptr;
}

// Only the father can be changed. The operation and the operative part in the record are not read,
// so turning a cut into an addition has no effect here.
int modifyBoolean(dotBooleanPart_t& record) {
    const std::unique_ptr<coPart_c> part = openBoolean(record.head.object.id);
    const int father = record.father.object.id;
    if (!part || !isPart(father) || dotIsObjectLocked(record.head.object.id)) return 0;
    part->Record().part = father;
    return part->Modify();
}

int selectBoolean(dotBooleanPart_t& record) {
    const std::unique_ptr<coPart_c> part = openBoolean(record.head.object.id);
    dotObjectType_t type{};
    // The father's type is found before anything is written, so a failure leaves the caller's
    // record as it was.
    if (!part || !dotGetDotTypeOfIdentifier(part->Record().part, type)) return 0;
    record.father.object.id = part->Record().part;
    record.father.type = type.type;
    dotReadHead(*part, record.head.object);
    record.operation = part->GetType() == DB_ADDMATERIAL ? 1 : 2;
    return 1;
}

// --- Fittings and plane cuts -------------------------------------------------------------------------------

int createPlane(dotFittingOrCutPlane_t& record) {
    if (record.type != DOT_FITTING && record.type != DOT_CUT_PLANE) {
        std::printf("Error in type: must be either DOT_FITTING or DOT_CUTPLANE!");
        return dotRefuse("its type is neither that of a fitting (5) nor that of a cut (6)");
    }
    if (!isPlane(record.points)) return dotRefuse("its points make no plane");
    const dotSetObjectLabel label(record.head);
    const int father = record.father.id;
    // The type in the record chooses the kind of object: a fitting or a line cut, both made from
    // the same three points.
    record.head.object.id =
        record.type == DOT_FITTING ? models().CreateFitting(father, record.points) : models().CreateLineCut(father, record.points);
    if (!(record.head.object.id > 0)) return 0;
    dotRefreshGuid(record.head.object);
    return 1;
}

// What is stored decides the kind: the type and the father in the record are not read, so neither
// can be changed this way.
int modifyPlane(dotFittingOrCutPlane_t& record) {
    const int id = record.head.object.id;
    coFitting_c plane;
    if (dotIsObjectLocked(id) || !isPlane(record.points) || !plane.Select(id)) return 0;
    std::array<Vector_c, 3> points;
    // The points are made global for TurnFitting and local again for the stored object. A plane
    // cut makes the same round trip without being turned.
    std::ranges::transform(record.points, points.begin(), [](const Vector_c& p) { return geometry::ToGlobal(p); });
    if (plane.GetType() == DB_FITTING) model::objects::TurnFitting(plane.Record().part, points);
    std::ranges::transform(points, plane.Record().p.begin(), [](const Vector_c& p) { return geometry::ToLocal(p); });
    return plane.Modify();
}

// Fails only for an identifier that is not positive. If the type of the father cannot be found,
// the result is still true and fatherType keeps the value it had.
bool writeFather(int id, dotIdentifier_t& father, int32_t& fatherType) {
    if (id <= 0) return false;
    father.id = id;
    if (dotObjectType_t type{}; dotGetDotTypeOfIdentifier(id, type)) fatherType = type.type;
    return true;
}

int selectPlane(dotFittingOrCutPlane_t& record) {
    coFitting_c plane;
    if (!plane.Select(record.head.object.id) || !writeFather(plane.Record().part, record.father, record.fatherType)) return 0;
    std::ranges::copy(plane.Record().p, record.points);
    dotReadHead(plane, record.head.object);
    return 1;
}

// --- Chamfers along edges ----------------------------------------------------------------------------------

bool setChamfer(const dotEdgeChamfer_t& record, db_chamfer_s& chamfer) {
    const double sizes[] = {record.x, record.y, record.firstEndSize, record.secondEndSize};
    const Vector_c ends[] = {record.first, record.second};
    // All tests come before the first assignment, so a refused record leaves the chamfer
    // unchanged. The distance test is written as a negation so that a result that is no number
    // fails too.
    if (!dotAreNumbers(sizes) || !arePoints(ends) || !(geometry::Distance(ends[0], ends[1]) >= shortestEdge) || !isPart(record.father.id))
        return false;
    chamfer.part = record.father.id;
    chamfer.start = record.first;
    chamfer.end = record.second;
    chamfer.kind = record.type;
    chamfer.x = record.x;
    chamfer.y = record.y;
    chamfer.endType1 = record.firstEndType;
    chamfer.endType2 = record.secondEndType;
    chamfer.bevel = {record.firstEndSize, record.secondEndSize};
    dotReadInto(chamfer.name, record.name);
    return true;
}

int createChamfer(dotEdgeChamfer_t& record) {
    const dotSetObjectLabel label(record.head);
    coChamfer_c chamfer;
    if (!setChamfer(record, chamfer.Record()) || !chamfer.Insert())
        return dotRefuse("it lies along an edge of a part, and its father, its points or one of its values are none");
    // The head is read only after the insertion has worked; a refused chamfer leaves the caller's
    // record untouched.
    dotReadHead(chamfer, record.head.object);
    return 1;
}

int modifyChamfer(dotEdgeChamfer_t& record) {
    coChamfer_c chamfer;
    const int id = record.head.object.id;
    // The order matters: selecting loads the stored chamfer, setChamfer then overwrites only the
    // fields it knows, and the others go back as they were.
    return !dotIsObjectLocked(id) && chamfer.Select(id) && setChamfer(record, chamfer.Record()) && chamfer.Modify();
}

int selectChamfer(dotEdgeChamfer_t& record) {
    coChamfer_c handle;
    if (!handle.Select(record.head.object.id) || !writeFather(handle.Record().part, record.father, record.fatherType)) return 0;
    const db_chamfer_s& chamfer = handle.Record();
    dotReadHead(handle, record.head.object);
    record.first = chamfer.start;
    record.second = chamfer.end;
    // By now the head, the father and both points have been written. For an edge that is too short
    // the caller gets 0 with these filled in, and the remaining fields as they were.
    if (!(geometry::Distance(chamfer.start, chamfer.end) >= shortestEdge)) return 0;
    record.type = chamfer.kind;
    record.x = chamfer.x;
    record.y = chamfer.y;
    record.firstEndType = chamfer.endType1;
    record.secondEndType = chamfer.endType2;
    record.firstEndSize = chamfer.bevel[0];
    record.secondEndSize = chamfer.bevel[1];
    dotWrite(record.name, chamfer.name);
    return 1;
}

// --- Surface treatments ------------------------------------------------------------------------------------

// One of the list: as it stands there, or by its name alone, as it is told.
void takeFinish(const std::string& finish, db_surface_s& surface) {
    if (finish.empty() || (finish == surface.surfacingName && !surface.code.empty())) return;  // others may have the same name
    // The list depends on the treatment, so surface.treatment must be set before this function is
    // called.
    const std::vector<std::string> finishes = diaGetProductFinishes(surface.treatment);
    // A whole entry is preferred. Failing that, "Smooth" also finds the first entry that ends in "
    // - Smooth", such as "F1 - Smooth". If neither exists, the finish stays as it is.
    auto found = std::ranges::find(finishes, finish);
    if (found == finishes.end())
        found = std::ranges::find_if(finishes, [&](const std::string& one) { return one.ends_with(" - " + finish); });
    if (found != finishes.end()) diaSetSurfacingFinish(*found, surface);
}

bool setTreatment(const dotSurfaceTreatment_t& record, db_surface_s& surface) {
    const double sizes[] = {record.planeOffset, record.depthOffset, record.thickness};
    std::vector<db_corner_s> corners = dotReadCorners(record.polygon, surface.contour, true);
    std::vector<Vector_c> points;
    for (db_corner_s& corner : corners) {
        corner.dz1 = corner.dz2 = 0;  // those of plates
        // One bad corner refuses the whole treatment; chamfer codes run from 0 to 7.
        if (!dotAreNumbers({{corner.p.x, corner.p.y, corner.p.z, corner.x, corner.y}}) || corner.chamfer < 0 || corner.chamfer > 7)
            return false;
        points.push_back(corner.p);
    }
    if (!dotAreNumbers(sizes)) return false;
    // A stored treatment with fewer than three corners may be changed by a record without any
    // corners. It then keeps its kind and contour, and only the other fields change. In all other
    // cases the record must bring a contour that CheckContour accepts.
    const bool staysOnFaces = surface.id && surface.contour.size() < 3 && points.empty();
    if (!staysOnFaces) {
        // This is the last test. The assignments below are reached only by a record that has
        // passed them all; the direction reported here is not used.
        if (bool isClockwise; !models().CheckContour(points, isClockwise)) return false;
        surface.kind = 2;
        surface.contour = std::move(corners);
    }
    dotReadInto(surface.name, record.name);
    dotReadInto(surface.group, record.group);
    // Type 0 stands for the concrete finish. This must come before takeFinish, which looks the
    // name up among the finishes of this treatment.
    surface.treatment = record.type ? record.type : SurfacingConcreteFinish;
    takeFinish(dotRead(record.finish), surface);
    // An empty material keeps the one already in the surface instead of clearing it.
    if (const std::string material = dotRead(record.material); !material.empty()) surface.material = material;
    surface.plane = record.plane;
    surface.planeOffset = record.planeOffset;
    surface.depth = record.depth;
    surface.depthOffset = record.depthOffset;
    surface.colour = record.colour;
    // The thickness is kept to three decimals: 12.34567 becomes 12345.67, is rounded to 12346 and
    // stored as 12.346.
    surface.thickness = std::round(record.thickness * 1000) / 1000;
    surface.cutByFatherCuts = record.isCutByFatherCuts != 0;
    return true;
}

int createTreatment(dotSurfaceTreatment_t& record) {
    const dotSetObjectLabel label(record.head);
    db_surface_s surface;
    if (!isPart(record.father)) return dotRefuse("it lies on a part, and its father is none");
    if (!setTreatment(record, surface)) return dotRefuse("its corners enclose no area, or one of its values is no number or unknown code");
    const int id = isPart(record.father) ? models().CreateSurface(surface, record.father, {}) : 0;
    if (!id) return 0;
    dia_apply_surface_treatment_to_object(id);  // tiles lie as the user's next ones
    record.head.object.id = id;
    dotRefreshGuid(record.head.object);
    return 1;
}

int modifyTreatment(dotSurfaceTreatment_t& record) {
    const int id = record.head.object.id;
    coSurface_c surface;
    // The father in the record must be the part the treatment already lies on; a treatment cannot
    // be moved to another part this way.
    if (dotIsObjectLocked(id) || !surface.Select(id) || surface.Record().part != record.father) return 0;
    return setTreatment(record, surface.Record()) && surface.Modify();
}

int selectTreatment(dotSurfaceTreatment_t& record) {
    coSurface_c handle;
    if (!handle.Select(record.head.object.id)) return 0;
    dotReadHead(handle, record.head.object);
    const db_surface_s& surface = handle.Record();
    dotWrite(record.material, surface.material);
    dotWrite(record.name, surface.name);
    dotWrite(record.group, surface.group);
    dotWrite(record.finish, surface.surfacingName);
    record.plane = surface.plane;
    record.planeOffset = surface.planeOffset;
    record.depth = surface.depth;
    record.depthOffset = surface.depthOffset;
    record.type = surface.treatment;
    record.colour = surface.colour;
    record.thickness = surface.thickness;
    record.isCutByFatherCuts = surface.cutByFatherCuts;
    record.father = surface.part;
    dotContour_t& polygon = record.polygon;
    // A contour longer than the record's columns is cut off at their capacity. Entries behind
    // nPoints are not cleared, so readers must go by the count.
    polygon.nPoints = int32_t(std::min(surface.contour.size(), dotPointColumns_t::capacity));
    for (int i = 0; i < polygon.nPoints; ++i) {
        const db_corner_s& corner = surface.contour[i];
        polygon.points.Set(i, corner.p);
        polygon.chamfer[i] = corner.chamfer;
        polygon.x[i] = corner.x;
        polygon.y[i] = corner.y;
    }
    // Start and end are the first two corners, not the first and the last. With fewer than two
    // corners both keep what the caller had in them.
    if (polygon.nPoints > 1) {
        record.start = polygon.points.Get(0);
        record.end = polygon.points.Get(1);
    }
    return 1;
}

}  // namespace

int dotExportCreateBooleanPart(dotBooleanPart_t* part) { return dotServeModel(createBoolean, part); }
int dotExportModifyBooleanPart(dotBooleanPart_t* part) { return dotServeModel(modifyBoolean, part); }
int dotExportSelectBooleanPart(dotBooleanPart_t* part) { return dotServeModel(selectBoolean, part); }
int dotExportCreateFittingOrCutPlane(dotFittingOrCutPlane_t* plane) { return dotServeModel(createPlane, plane); }
int dotExportModifyFittingOrCutPlane(dotFittingOrCutPlane_t* plane) { return dotServeModel(modifyPlane, plane); }
int dotExportSelectFittingOrCutPlane(dotFittingOrCutPlane_t* plane) { return dotServeModel(selectPlane, plane); }
int dotExportCreateEdgeChamfer(dotEdgeChamfer_t* chamfer) { return dotServeModel(createChamfer, chamfer); }
int dotExportModifyEdgeChamfer(dotEdgeChamfer_t* chamfer) { return dotServeModel(modifyChamfer, chamfer); }
int dotExportSelectEdgeChamfer(dotEdgeChamfer_t* chamfer) { return dotServeModel(selectChamfer, chamfer); }
int dotExportCreateSurfaceTreatment(dotSurfaceTreatment_t* surface) { return dotServeModel(createTreatment, surface); }
int dotExportModifySurfaceTreatment(dotSurfaceTreatment_t* surface) { return dotServeModel(modifyTreatment, surface); }
int dotExportSelectSurfaceTreatment(dotSurfaceTreatment_t* surface) { return dotServeModel(selectTreatment, surface); }
