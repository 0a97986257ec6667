/*
 * Creates, modifies and reads parts through flat records, and reads their lines, coordinate
 * systems, extents and dialog defaults. One record carries the points, the other everything else.
 * Creating and modifying first write profile, geometry and attributes into the record of a part
 * object in memory, and only then does Insert or Modify hand it to the model; a refusal before
 * that just drops the object. Creating and selecting end in writeRecords, which fills both records
 * from the part. Reasons for a refusal go through dotRefuse, while dotNotice reports what doesn't
 * stop the work.
 */
#include "openapi/model/part_exports.h"

#include <cstdio>
#include <memory>

#include "base/process/appl_single_byte.h"
#include "base/tools/dstring.h"
#include "catalogs/materials/material_common.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/part_forms.h"
#include "dialogs/parts/item_shapes.h"
#include "dialogs/parts/part_values.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

namespace {

// An unknown type gives an empty string and not null, because newPart reads the first character
// and passes the name on.
const char* classNameOf(int partType) {
    switch (partType) {
        case DOT_BEAM: return "co_part";
        case DOT_POLYBEAM: return "co_polybeam";
        case DOT_CONTOUR_PLATE: return "co_polygon_plate";
        case DOT_BREP: return "co_brep_part";
        default: return "";
    }
}

// Tells whether a part is described by a list of corners or by two end points. placeByRecord and
// writePoints both ask it, so reading and writing agree on what the contour record holds. Besides
// geometry class 2, the last digit of the part code decides: 12 and 24 count, 13 doesn't.
bool hasCorners(const coPart_c& part) {
    return part.GetGeometryClass() == 2 || part.GetPartCode() % 10 == 2 || part.GetPartCode() % 10 == 4;
}

bool isItem(const coPart_c& part) { return part.GetGeometryClass() == 5; }  // it has a shape of the catalog in place of a profile

std::string profileOf(const dotPart_t& record, const coPart_c& part) {
    // A profile of nothing but blanks keeps its blanks, so it isn't taken for an empty one, which
    // stands for no profile given. The reference binds to one of the two strings, both of which
    // live until the return.
    const std::string given = dotRead(record.profile), trimmed(tools::Trimmed(given)), &profile = trimmed.empty() ? given : trimmed;
    // For an item the name of a shape becomes the profile text that the part stores;
    // writeAttributes turns it back. A text that is no shape passes unchanged and is left to
    // isKnownProfile.
    if (isItem(part)) return diaIsShape(profile) ? dia_shape_to_profile(profile) : profile;
    return applIsSingleByteLanguage() ? std::string(DString_c(profile).Upper().String()) : profile;
}

bool isKnownProfile(const coPart_c& part) {
    // The profile is read from the part and not from the caller's record, so it has to be stored
    // there before this is called.
    const std::string& profile = part.Record().profile;
    if (isItem(part) ? !dia_shape_from_profile(profile).empty() : model::CheckProfile(profile, model::GetPartForm(part.Record())))
        return true;
    logPrintf(1, "Unknown profile %s\n", profile.c_str());
    return dotRefuse((isItem(part) ? "the catalog has no shape " : "the catalog has no such profile for a part of this kind: ") +
                     dotQuoted(profile));
}

void noticeMaterial(const dotPart_t& record) {
    const std::string material = dotRead(record.material);
    // Nothing is said if no material is given or there is no catalog to ask. An unknown material
    // is a notice only and doesn't stop the part.
    if (std::string known; !material.empty() && diaMaterials() && !diaMaterials()->FindMaterialName(material, known))
        dotNotice("the catalog has no material " + dotQuoted(material) + ", so the weight may be wrong");
}

void noticeDouble(int id) {  // what a component makes again takes the place of what it has made before
    Ids_t same, there;
    if (models().GetFather(id) == id && models().FindDuplicates(std::span<const int>(&id, 1), 0, same, there))
        dotNotice("an equal part stands there already: " + std::to_string(there[0]));
}

// --- From records to the part ------------------------------------------------------------------------------

bool isSound(const db_corner_s& corner) {
    const double values[] = {corner.p.x, corner.p.y, corner.p.z, corner.x, corner.y, corner.dz1, corner.dz2};
    // Kinds of chamfer run from 0 to 7. One corner that fails makes placeByRecord refuse the whole
    // contour.
    return dotAreNumbers(values) && corner.chamfer >= 0 && corner.chamfer <= 7;
}

bool placeByRecord(const dotContour_t& contour, coPart_c& part) {
    if (!hasCorners(part)) {
        const std::vector<Vector_c> points = dotReadPoints(contour.nPoints, contour.points);
        if (points.size() < 2) return dotRefuse("it takes two points");
        // Six doubles are the first two points; points after them are ignored.
        if (!dotAreNumbers({&points[0].x, 6})) return dotRefuse("a coordinate is no number");
        return part.SetPoints(points[0], points[1]) || dotRefuse("it has no length");
    }
    const bool isPlate = part.GetGeometryClass() == 3;
    const std::vector<db_corner_s> corners = dotReadCorners(contour, part.Record().contour, isPlate);
    if (corners.size() < 2) return dotRefuse("it has less than two corners that lie apart");
    if (!std::ranges::all_of(corners, isSound)) return dotRefuse("a coordinate is no number, or a kind of corner isn't known");
    std::vector<Vector_c> points;
    for (const db_corner_s& corner : corners) points.push_back(corner.p);
    // Only plates need an outline that encloses an area. The direction is an output that the call
    // demands and nothing here uses.
    if (bool isClockwise; isPlate && !models().CheckContour(points, isClockwise))
        return dotRefuse("its corners enclose no area, or its edges cross");
    // The corners are stored only after all checks, so a refused contour leaves the part's own as
    // it was.
    part.Record().contour = corners;
    return true;
}

bool setPlace(const dotPart_t& record, db_place_s& place, bool isPlate) {
    // The second argument is the number of codes, not the highest one: isCode(2, 3) holds,
    // isCode(3, 3) doesn't.
    const auto isCode = [](int value, int codes) { return value >= 0 && value < codes; };
    // Rotation isn't stored for a plate, so its offset is checked as 0 and its code is passed
    // over; whatever stands there can't cause a refusal.
    const double offsets[] = {record.planeOffset, record.depthOffset, isPlate ? 0 : record.rotationOffset};
    if (!isCode(record.plane, 3) || !isCode(record.depth, 3) || !(isPlate || isCode(record.rotation, 4)) || !dotAreNumbers(offsets))
        return dotRefuse(
            "its position on the plane (0 to 2), rotation (0 to 3) or position in depth (0 to 2) is none, or an offset no number");
    place.plane = record.plane;
    place.planeOffset = record.planeOffset;
    place.depth = record.depth;
    place.depthOffset = record.depthOffset;
    if (!isPlate) {
        place.rotation = record.rotation;
        place.rotationOffset = record.rotationOffset;
    }
    return true;
}

bool setAttributes(const dotPart_t& record, db_part_s& part, bool isPlate, bool isConcrete) {
    const double shape[] = {record.warping1, record.warping2, record.cambering, record.shortening};
    // Six doubles from startOffset.x on take in endOffset too, so these two fields must stay next
    // to each other in dotPart_t. The place may already be written when this refuses; both callers
    // then return without Insert or Modify.
    if (!setPlace(record, part.place, isPlate) || !dotAreNumbers(shape) || !dotAreNumbers({&record.startOffset.x, 6}))
        return dotRefuse("its warping, cambering, shortening or an offset of its ends is no number");
    dotReadInto(part.partNumber.prefix, record.partPrefix);
    dotReadInto(part.assemblyNumber.prefix, record.assemblyPrefix);
    part.partNumber.start = record.partStartNumber;
    part.assemblyNumber.start = record.assemblyStartNumber;
    part.warping1 = record.warping1;
    part.warping2 = record.warping2;
    part.cambering = record.cambering;
    part.shortening = record.shortening;
    part.place.d1 = {record.startOffset.x, record.startOffset.y, record.startOffset.z};
    part.place.d2 = {record.endOffset.x, record.endOffset.y, record.endOffset.z};
    dotReadInto(part.name, record.name);
    dotReadInto(part.group, record.group);
    dotReadInto(part.finish, record.finish);
    // Parts that aren't concrete end here, so their castUnitType may hold any value.
    if (!isConcrete) return true;
    if (record.castUnitType != 0 && record.castUnitType != 1) {
        logText(1, "Erroneous value for Cast Unit Type encountered.\n");
        return dotRefuse("its type of cast unit is neither 0 nor 1");
    }
    part.castUnitType = record.castUnitType;
    if (record.castUnitType == 1) part.pourPhase = record.pourPhase;
    return true;
}

// --- From the part to records ------------------------------------------------------------------------------

void writeAttributes(const coPart_c& from, dotPart_t& record) {
    const db_part_s& part = from.Record();
    dotReadHead(from, record.head.object);
    record.plane = part.place.plane;
    record.planeOffset = part.place.planeOffset;
    record.depth = part.place.depth;
    record.depthOffset = part.place.depthOffset;
    record.rotation = part.place.rotation;
    record.rotationOffset = part.place.rotationOffset;
    record.warping1 = part.warping1;
    record.warping2 = part.warping2;
    record.cambering = part.cambering;
    record.shortening = part.shortening;
    record.startOffset = {part.place.d1[0], part.place.d1[1], part.place.d1[2]};
    record.endOffset = {part.place.d2[0], part.place.d2[1], part.place.d2[2]};
    // If the part code can't be translated, type and form keep what the caller had in them. For a
    // contour plate the bool is added to 1: 1 for a plate, 2 for a concrete slab.
    if (dotObjectType_t type; dotReadPartCode(from.GetGeometryClass(), part.kind, type)) {
        record.head.type = type.type;
        record.form = type.type == DOT_CONTOUR_PLATE ? 1 + from.IsConcrete() : type.form;
    }
    dotWrite(record.profile, isItem(from) ? dia_shape_from_profile(part.profile) : part.profile);
    dotWrite(record.material, part.material);
    dotWrite(record.partPrefix, part.partNumber.prefix);
    dotWrite(record.assemblyPrefix, part.assemblyNumber.prefix);
    record.partStartNumber = part.partNumber.start;
    record.assemblyStartNumber = part.assemblyNumber.start;
    dotWrite(record.name, part.name);
    dotWrite(record.group, part.group);
    dotWrite(record.finish, part.finish);
    record.radius = part.radius;
    // For other objects the record's cast unit type and pour phase stay untouched, and the pour
    // phase is written just for type 1.
    if (from.IsConcrete() && part.type == DB_PART) {
        record.castUnitType = part.castUnitType;
        if (part.castUnitType == 1) record.pourPhase = part.pourPhase;
    }
}

bool writePoints(const coPart_c& part, dotContour_t& contour) {
    if (!hasCorners(part)) {
        Vector_c ends[2];
        part.GetPoints(ends[0], ends[1]);
        contour.nPoints = dotWritePoints(ends, contour.points);
        return true;
    }
    contour.nPoints = 0;
    for (const db_corner_s& corner : part.GetContour()) {
        // The columns have a fixed capacity; writing stops there, and nPoints tells how many
        // corners were written.
        if (contour.nPoints == dotPointColumns_t::capacity) break;
        const int i = contour.nPoints++;
        contour.points.Set(i, corner.p);
        contour.chamfer[i] = corner.chamfer;
        contour.x[i] = corner.x;
        contour.y[i] = corner.y;
        contour.dz1[i] = corner.dz1;
        contour.dz2[i] = corner.dz2;
    }
    return contour.nPoints > 0;
}

int writeRecords(const coPart_c& part, dotContour_t& contour, dotPart_t& record) {
    writeAttributes(part, record);
    return writePoints(part, contour);
}

// --- Dialogs -----------------------------------------------------------------------------------------------

const char* dialogOf(int partType, int form, bool isConcrete) {
    // Plates have a dialog by material alone, whatever their form. For beams and polybeams the
    // form decides: a polybeam shares the dialogs of forms 0 to 2 but gets null for 3 and 4, and
    // null makes readDialog fail.
    if (partType == DOT_CONTOUR_PLATE) return isConcrete ? "concrete_slab" : "contourplate";
    if (!qzAssert(partType == DOT_BEAM || partType == DOT_POLYBEAM, "!\"Converter not implemented for all types, implement as needed.\""))
        return nullptr;
    switch (form) {
        case 0: return isConcrete ? "concrete_beam" : "beam";
        case 1: return "concrete_panel";
        case 2: return "strip_footing";
        case 3: return partType == DOT_BEAM ? "pad_footing" : nullptr;
        case 4: return partType != DOT_BEAM ? nullptr : isConcrete ? "concrete_column" : "column";
        default: return nullptr;
    }
}

bool readDialog(int partType, int form, bool isConcrete, db_part_s& part) {
    const char* dialog = dialogOf(partType, form, isConcrete);
    double bottom = 0, top = 0;
    // The three readers are tried in turn until one accepts the dialog, and a null name calls none
    // of them. The column reader needs places for its levels, which are dropped here;
    // dotExportSelectColumnAppliedLevels is the one that returns them.
    return dialog && (dia_new_part_from_object_name(dialog, part) || dia_new_column_from_object_name(dialog, part, bottom, top) ||
                      dia_new_plate_from_object_name(dialog, part));
}

// --- Operations --------------------------------------------------------------------------------------------

std::unique_ptr<coPart_c> newPart(int partType) {
    const char* name = classNameOf(partType);
    if (!*name) std::printf("Error, the part type has to be POLYBEAM, BEAM, CONTOURPLATE or BREP\n");
    std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateByName(name));
    auto* part = dynamic_cast<coPart_c*>(object.get());
    // Ownership passes to the pointer of the derived type. Without the release both pointers would
    // delete the same object; if the cast fails, object keeps what was made and deletes it.
    if (part) object.release();
    return std::unique_ptr<coPart_c>(part);
}

int createPart(dotContour_t& contour, dotPart_t& record) {
    const std::unique_ptr<coPart_c> part = newPart(record.head.type);
    if (!part) return dotRefuse("it makes parts of type 1, 2, 3 and 52");
    const dotSetObjectLabel label(record.head);
    db_part_s& data = part->Record();
    dotReadInto(data.material, record.material);
    const bool isConcrete = part->IsConcrete();
    // A negative code means that type, form and material make no known kind; the new part then
    // keeps the kind it came with.
    if (const int code = dotMakePartCode(record.head.type, record.form, isConcrete); code >= 0) data.kind = code;
    data.profile = profileOf(record, *part);
    // The dialog is asked only if the profile is still empty. A negative form is read as 0, the
    // plain beam, and of all the dialog's values just the profile is used.
    if (db_part_s usual; data.profile.empty() && readDialog(record.head.type, std::max(record.form, 0), isConcrete, usual)) {
        data.profile = usual.profile;
        dotNotice("no profile is given, so it gets that of the dialog, " + dotQuoted(usual.profile));
    }
    const bool isPlate = part->GetGeometryClass() == 3;
    // The steps stop at the first refusal. placeByRecord must come before the radius is checked
    // below, since that check measures the distance between the ends.
    if (!isKnownProfile(*part) || !placeByRecord(contour, *part) || !setAttributes(record, data, isPlate, part->IsConcrete())) return 0;

    if (record.head.type == DOT_BEAM && record.radius != 0) {
        Vector_c ends[2];
        part->GetPoints(ends[0], ends[1]);
        // A chord can't be longer than the diameter: with ends 1000 apart a radius of 500 or -500
        // passes and 499 is refused. The negated comparison also refuses a radius that is no
        // number, as every comparison with NaN is false.
        if (!(std::abs(record.radius) * 2 >= geometry::Distance(ends[0], ends[1])))
            return dotRefuse("no arc of this radius joins its ends");
        data.radius = record.radius;
    }

    const int kept = models().GetKeepStatus();
    const bool isKept = data.group == "BlOpCl";  // it only cuts: no part that the component had before becomes this one
    if (isKept) models().SetKeepStatus(1);
    const bool isInserted = part->Insert();
    // The former status is put back before the result of Insert is looked at, so a failed
    // insertion doesn't leave it changed.
    if (isKept) models().SetKeepStatus(kept);
    if (!isInserted) return 0;
    if (data.material.empty())
        dotNotice("no material is given, so the weight may be wrong");
    else
        noticeMaterial(record);
    noticeDouble(part->Record().id);
    return writeRecords(*part, contour, record);
}

std::unique_ptr<coPart_c> openPart(int id) {
    // Ids below 11 are not looked up and give null, as does an object that is no part. Ownership
    // moves as in newPart.
    std::unique_ptr<coCommonObject_c> object(id < 11 ? nullptr : model::GetCoCreatorInterface()->CreateFromObject(id));
    auto* part = dynamic_cast<coPart_c*>(object.get());
    if (part) object.release();
    return std::unique_ptr<coPart_c>(part);
}

int modifyPart(dotContour_t& contour, dotPart_t& record) {
    const int id = record.head.object.id;
    if (dotIsObjectLocked(id)) return dotRefuse("the part is locked");
    const std::unique_ptr<coPart_c> part = openPart(id);
    if (!part) return dotRefuse("there is no such part");
    db_part_s& data = part->Record();
    // A beam or an item needs both its points even if only an attribute is to change, because
    // placeByRecord refuses fewer than two.
    if (!placeByRecord(contour, *part)) return 0;
    // The given profile is compared after the same conversion as at creation, so where names are
    // put in upper case a difference in case alone is no change. Only a changed profile is looked
    // up, which lets a part be modified although the catalog lacks its present one.
    if (const std::string profile = profileOf(record, *part); !profile.empty() && profile != data.profile) {
        data.profile = profile;
        if (!qzAssert(isKnownProfile(*part), "The profile of a modified part is known")) return 0;
    }
    if (*record.material) dotReadInto(data.material, record.material);
    if (!setAttributes(record, data, part->GetGeometryClass() == 3, part->IsConcrete())) return 0;
    noticeMaterial(record);
    // Only a beam that is already curved gets another radius. A 0 in the record leaves the curve
    // as it is, and a straight beam stays straight.
    if (data.radius != 0 && record.radius != 0 && dotAreNumbers({&record.radius, 1})) data.radius = record.radius;
    return dotChangeInTurn([&part] { return part->Modify(); });
}

int selectPart(dotContour_t& contour, dotPart_t& record) {
    const std::unique_ptr<coPart_c> part = openPart(record.head.object.id);
    return part ? writeRecords(*part, contour, record) : dotRefuse("there is no such part");
}

int getPartLine(dotPartLine_t& line) {
    if (line.kind != 0 && line.kind != 1) return 0;
    // For a polybeam's centre line withCuts plays no part.
    const std::vector<Vector_c> points = line.kind == 1                 ? models().GetReferenceLine(line.id, line.withCuts)
                                         : models().IsPolybeam(line.id) ? model::objects::MiddleLineOf(line.id)  // along its arcs
                                                                        : models().GetCenterLine(line.id, line.withCuts);
    // A line is given whole or not at all: one with more points than the record holds fails, and
    // points and count stay as they were.
    if (points.empty() || points.size() > std::size(line.points)) return 0;
    std::ranges::copy(points, line.points);
    line.count = int(points.size());
    return 1;
}

// Turns three points into an origin and two axes, the reverse of what the manipulations do: origin
// (10, 0, 0) and x point (11, 0, 0) give the axis (1, 0, 0). The axes keep the length that the
// points give them. If nothing was found, the outputs aren't written.
int giveSystem(bool isFound, const Vector_c p[3], Vector_c& origin, Vector_c& x, Vector_c& y) {
    if (isFound) {
        origin = p[0];
        x = p[1] - p[0];
        y = p[2] - p[0];
    }
    return isFound;
}

}  // namespace

int dotExportCreatePart(dotContour_t* contour, dotPart_t* part) { return dotServeModel(createPart, contour, part); }
int dotExportModifyPart(dotContour_t* contour, dotPart_t* part) { return dotServeModel(modifyPart, contour, part); }
int dotExportSelectPart(dotContour_t* contour, dotPart_t* part) { return dotServeModel(selectPart, contour, part); }
int dotExportGetPartLine(dotPartLine_t* line) { return dotServeModel(getPartLine, line); }

int dotExportGetPartCoordinateSystem(int id, Vector_c* origin, Vector_c* x, Vector_c* y) {
    const auto get = [&](auto&... out) {
        Vector_c p[3];
        // The first argument fills p, and the second passes only its address, so giveSystem reads
        // the filled points whatever the order in which arguments are evaluated.
        return giveSystem(models().GetCoordinateSystem(id, p), p, out...);
    };
    return dotServeModel(get, origin, x, y);
}

int dotExportGetPolybeamCoordinateSystem(int id, int leg, int option, Vector_c* origin, Vector_c* x, Vector_c* y) {
    const auto get = [&](auto&... out) {
        Vector_c p[3];
        return giveSystem(models().GetSegmentSystem(id, leg, option, p), p, out...);
    };
    return dotServeModel(get, origin, x, y);
}

int dotExportGetPartExtrema(int id, Vector_c* min, Vector_c* max) {
    const auto get = [&](Vector_c& low, Vector_c& high) {
        geometry::Extrema_c box;
        // The outputs are written only after success, so a failure leaves the caller's vectors
        // alone.
        if (!models().GetExtrema(id, 0, box)) return 0;
        low = box.min;
        high = box.max;
        return 1;
    };
    return dotServeModel(get, min, max);
}

int dotExportSelectPartAppliedAttributes(dotPart_t* record, int isConcrete) {
    const auto select = [&](dotPart_t& out) {
        const std::unique_ptr<coPart_c> part = newPart(out.head.type);
        // The dialog's values are read into a copy of the new part's record and go back into the
        // part only if a dialog was read. The part itself is never inserted.
        db_part_s values = part ? part->Record() : db_part_s();
        if (!part || !readDialog(out.head.type, out.form, isConcrete == 1, values)) return 0;
        part->Record() = values;
        // writeAttributes may replace type and form with those it derives from the part code, so
        // the requested ones are saved and put back.
        const int form = out.form, type = out.head.type;
        writeAttributes(*part, out);
        out.form = form;
        out.head.type = type;
        return 1;
    };
    return dotServe(select, record);
}

int dotExportSelectColumnAppliedLevels(int form, int isConcrete, double* bottom, double* top) {
    const auto select = [&](double& low, double& high) {
        db_part_s column;
        // Only a pad footing (3) and a column (4) have levels here. DOT_BEAM is passed since
        // dialogOf knows these two forms for beams alone.
        const char* dialog = form == 3 || form == 4 ? dialogOf(DOT_BEAM, form, isConcrete == 1) : nullptr;
        double levels[2] = {};
        if (!dialog || !dia_new_column_from_object_name(dialog, column, levels[0], levels[1])) return 0;
        low = levels[0];
        high = levels[1];
        return 1;
    };
    return dotServe(select, bottom, top);
}
