/*
 * Moves values between the weld dialog's structure and a weld in the model, in both directions.
 * Reading copies a weld's record and its attribute codes into the structure; modifying reads the
 * record again, changes what the toggles allow, writes it back and then stores the codes. New
 * welds take the same path through setProperties and setCodes, but from a copy of the applied
 * values with the toggles turned on. Records are read and written in the global system, while
 * positions are meant in the work plane, so the system in force matters at each step.
 */
#include "dialogs/parts/weld_attributes.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/model_library.h"
#include "dialogs/parts/weld_seams.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace {

std::optional<db_weld_s> readWeld(int id) {  // in the global system, so that what stays is not rounded on the way
    const geometry::SystemScope global{geoTransformation_t()};
    db_weld_s weld;
    return models().dbGetObjectType(id) == DB_WELDING && models().ReadObjectRecord(id, DB_WELDING, weld) ? std::optional(weld)
                                                                                                         : std::nullopt;
}

// The record's direction is global, so it is turned into the current system before its nearest
// axis is sought. Call it outside a global SystemScope, or the answer means global axes.
int positionOf(const db_weld_s& weld) { return dia_welding_vector_to_position(geometry::DirectionToLocal(weld.direction)); }

// Changes the record in memory and leaves direction, codes and the model to the callers. The
// values are not const because the seam wrappers hold a changeable reference to them.
void setProperties(welding_attr_t& values, db_weld_s& weld) {
    coWeld_c seams;  // without parts, which saves looking for where the seams run
    seams.Record().seams = weld.seams;
    // The wrapper gets the weld's own seam to fall back on, so a property whose toggle is off
    // keeps its value.
    seams.SetSeam(1, std::make_shared<WeldDialogAboveSeamProperties_c>(seams.GetSeam(1), values));
    seams.SetSeam(2, std::make_shared<WeldDialogBelowSeamProperties_c>(seams.GetSeam(2), values));
    weld.seams = seams.Record().seams;

    // The first seam is the one that dia_welding_read_weld shows, so an unchanged value leaves
    // both seams as they are.
    if (values.w_Shape_enable && values.w_Shape != weld.seams[0].intermittent)
        weld.seams[0].intermittent = weld.seams[1].intermittent = values.w_Shape;
    // The stored reference goes through a buffer of the field's size before it is compared.
    // Otherwise a reference too long for the field would count as changed and be replaced by its
    // shortened form.
    char shownReference[sizeof values.w_ReferenceText];
    tools::CopyUtf8(shownReference, weld.reference);
    if (values.w_ReferenceText_enable && std::string_view(shownReference) != values.w_ReferenceText)
        weld.reference = values.w_ReferenceText;
    // What is welded on site leaves the workshop in pieces.
    const int before = weld.shop;
    if (values.w_WorkshopWeld_enable) weld.shop = values.w_WorkshopWeld;
    // A site weld gets 0 here whatever the dialog says, and a shop weld gets the low byte of the
    // value. With this toggle off, the setting follows the shop flag, but just when that flag has
    // changed.
    if (values.w_ConnectAssemblies_enable)
        weld.connectAssemblies = weld.shop ? values.w_ConnectAssemblies & 0xff : 0;
    else if (weld.shop != before)
        weld.connectAssemblies = weld.shop;
    if (values.w_AroundWeld_enable) weld.around = values.w_AroundWeld;
    if (values.w_ElectrodeClass_enable) weld.electrodeClass = values.w_ElectrodeClass;
    if (values.w_ElectrodeStrength_enable) weld.electrodeStrength = values.w_ElectrodeStrength;
    if (values.w_ElectrodeCoefficient_enable) weld.electrodeCoefficient = values.w_ElectrodeCoefficient;
    if (values.w_NDTInspection_enable) weld.inspection = values.w_NDTInspection;
    if (values.w_WeldingProcessType_enable) weld.process = values.w_WeldingProcessType;
}

// Needs the id of a weld that is already in the model, since the codes are attributes and not part
// of the record.
void setCodes(const welding_attr_t& values, int weld) {
    if (values.w_Placement_enable) dia_welding_store_code(weld, weldPlacement, values.w_Placement);
    if (values.w_Preparation_enable) dia_welding_store_code(weld, weldPreparation, values.w_Preparation);
    if (values.w_DimType_enable) dia_welding_store_code(weld, weldDimensionType, values.w_DimType);
}

// Works on a copy, so the toggles of the shared applied values stay as the user left them.
welding_attr_t allApplied() {
    welding_attr_t values = dia_welding_get_applied_attr();
    dia_welding_set_all_enables(values, 1);
    return values;
}

// Takes a temporary wrapper, whose setters write straight into the dialog's values. No getter is
// called, which is why the callers may pass a null seam.
void copySeam(const db_seam_s& seam, coWeldSeam_i&& to) {
    to.SetType(seam.type).SetContour(seam.contour).SetFinish(seam.finish).SetSizePrefix(seam.prefix).SetSize(seam.size);
    to.SetAngle(seam.angle).SetLength(seam.length).SetPitch(seam.pitch).SetIncrements(seam.increments);
    to.SetRootOpening(seam.rootOpening).SetRootFace(seam.rootFace).SetEffectiveThroat(seam.throat);
}

// Fills in the length along the polygon when neither seam has one of its own. Points (0,0,0),
// (300,0,0) and (300,400,0) give 300 + 400 = 700; a single point gives 0. A seam without size or
// type keeps 0.
void showPolygonLength(const db_weld_s& weld, welding_attr_t& values) {
    if (values.w_Length != 0 || values.w_Length2 != 0) return;
    double length = 0;
    for (size_t i = 1; i < weld.polygon.size(); ++i) length += geometry::Distance(weld.polygon[i - 1], weld.polygon[i]);
    if (values.w_Size > 0 && values.w_Type) values.w_Length = length;
    if (values.w_Size2 > 0 && values.w_Type2) values.w_Length2 = length;
}

}  // namespace

// The one shared instance, zero at first. Callers get a reference, so what they write applies to
// the welds made next.
welding_attr_t& dia_welding_get_applied_attr() {
    static welding_attr_t applied{};
    return applied;
}

gr_resource_t diaWeldDialogLayout() {
    // VALUE and TOGGLE expand alike here, so values and toggles both become fields, in the order
    // of the include file.
    static constexpr gr_resource_field_t fields[] = {
#define VALUE(member, field) GR_FIELD(welding_attr_t, member),
#define TOGGLE VALUE
#include "dialogs/parts/weld_attr_fields.inc"
#undef VALUE
#undef TOGGLE
    };
    return {"welding_attr_t", fields};
}

// VALUE expands to nothing, so the same field list touches the toggles alone.
void dia_welding_set_all_enables(welding_attr_t& values, int value) {
#define VALUE(member, field)
#define TOGGLE(member, field) values.member = value;
#include "dialogs/parts/weld_attr_fields.inc"
#undef VALUE
#undef TOGGLE
}

// One negative number among them is enough for the error; 0 passes. The toggles are not looked at,
// so a negative value counts even when it would not be applied.
const char* dia_welding_check_attr(const welding_attr_t& w) {
    const double least = std::min({w.w_Size, w.w_Size2, w.w_Length, w.w_Length2, w.w_Pitch, w.w_Pitch2, w.w_Angle, w.w_Angle2, w.w_RootFace,
                                   w.w_RootFace2, w.w_RootOpening, w.w_RootOpening2, w.w_EffectiveThroat, w.w_EffectiveThroat2});
    return least < 0 || std::min(w.w_Increments, w.w_Increments2) < 0 ? "weld_err_negative" : nullptr;
}

// Codes 0 and 6 both give -z. A code outside 0 to 6 is reported by the assertion and answered with
// a default vector, so the table is not read past its ends.
Vector_c dia_welding_position_to_vector(int code) {
    constexpr Vector_c directions[] = {{0, 0, -1000}, {1000, 0, 0}, {-1000, 0, 0}, {0, 1000, 0},
                                       {0, -1000, 0}, {0, 0, 1000}, {0, 0, -1000}};
    const bool isKnown = code >= 0 && code < std::ssize(directions);
    qzAssert(isKnown, "Invalid welding position value.");
    return isKnown ? directions[code] : Vector_c();
}

// The longest component wins, and on a tie x goes before y and y before z: (3, -3, 1) gives 1. The
// result is 1 to 6, so a weld made with code 0 reads back as 6. A null vector gives 2.
int dia_welding_vector_to_position(const Vector_c& v) {
    if (std::abs(v.x) >= std::max(std::abs(v.y), std::abs(v.z))) return v.x > 0 ? 1 : 2;
    if (std::abs(v.y) >= std::abs(v.z)) return v.y > 0 ? 3 : 4;
    return v.z > 0 ? 5 : 6;
}

void dia_welding_store_code(int weld, const char* name, int code) {
    // An unchanged code causes no write to the model.
    if (code == dia_welding_stored_code(weld, name)) return;
    if (code)
        models().SetAttribute(weld, name, code);
    else
        models().RemoveAttribute(weld, name);
}

// A missing attribute reads as 0, which matches how dia_welding_store_code removes the attribute
// for 0.
int dia_welding_stored_code(int weld, const char* name) {
    int code = 0;
    return models().GetAttribute(weld, name, code) ? code : 0;
}

void dia_welding_apply_to_new_weld(db_weld_s& weld) {
    welding_attr_t values = allApplied();
    setProperties(values, weld);
    // The vector is stored as it is, whereas dia_welding_modify_weld turns it to global because
    // its record was read that way.
    weld.direction = dia_welding_position_to_vector(values.w_Position);
}

void dia_welding_apply_codes_to_new_weld(int weld) { setCodes(allApplied(), weld); }

// When the weld can't be read, both the values and isPolygon stay untouched.
bool dia_welding_read_weld(int id, welding_attr_t& values, bool& isPolygon) {
    const std::optional<db_weld_s> weld = readWeld(id);
    if (!weld) return false;
    copySeam(weld->seams[0], WeldDialogAboveSeamProperties_c(nullptr, values));
    copySeam(weld->seams[1], WeldDialogBelowSeamProperties_c(nullptr, values));
    tools::CopyUtf8(values.w_ReferenceText, weld->reference);
    values.w_Shape = weld->seams[0].intermittent;
    values.w_WorkshopWeld = weld->shop;
    values.w_AroundWeld = weld->around;
    values.w_ConnectAssemblies = weld->connectAssemblies;
    values.w_ElectrodeClass = weld->electrodeClass;
    values.w_ElectrodeStrength = weld->electrodeStrength;
    values.w_ElectrodeCoefficient = weld->electrodeCoefficient;
    values.w_WeldingProcessType = weld->process;
    values.w_NDTInspection = weld->inspection;
    values.w_Position = positionOf(*weld);
    values.w_Placement = dia_welding_stored_code(id, weldPlacement);
    values.w_Preparation = dia_welding_stored_code(id, weldPreparation);
    values.w_DimType = dia_welding_stored_code(id, weldDimensionType);
    isPolygon = !weld->polygon.empty();
    // Has to follow copySeam, since it looks at the lengths, sizes and types copied there.
    if (isPolygon) showPolygonLength(*weld, values);
    return true;
}

bool dia_welding_modify_weld(int id, welding_attr_t values) {
    std::optional<db_weld_s> weld = readWeld(id);
    if (!weld) return false;
    setProperties(values, *weld);
    // readWeld has already left its global scope here, so both conversions use the work plane.
    if (values.w_Position_enable && values.w_Position != positionOf(*weld))  // an oblique direction stays while its nearest axis does
        weld->direction = geometry::DirectionToGlobal(dia_welding_position_to_vector(values.w_Position));
    // The record holds global coordinates, so it must be written in the global system too. The
    // scope ends with this statement, and the codes are stored just when the model has taken the
    // record.
    if (const geometry::SystemScope global{geoTransformation_t()}; !models().db_update_Interface(*weld)) return false;
    setCodes(values, id);
    return true;
}
