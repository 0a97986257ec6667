/*
 * Fills the fields of a part dialog from the record of an existing part, either by an id, which
 * also picks the dialog, or from the selection into a given dialog. Both ways meet in
 * showInFields, which lays the part's values over those in the fields, lets twin and upright
 * families replace some of them, and writes the fields only when no check has failed. For upright
 * parts levels take the place of the end offsets, so the system of levels has to be current while
 * the points are read.
 */
#include "dialogs/parts/part_reading.h"

#include <cmath>
#include <tuple>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/parts/part_fields.h"
#include "dialogs/parts/part_values.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/selection/selection_table.h"

namespace {

using enum diaPartFamily_e;

std::pair<Vector_c, Vector_c> endsOf(const db_part_s& part) {
    Vector_c points[3];
    models().GetPoints(part.id, points);
    return {points[0], points[1]};
}

// Of the lower and the upper end, in the current system
std::pair<double, double> levelsBetween(const Vector_c& start, const Vector_c& end, const db_place_s& place) {
    // A part from z 3000 down to 0 with end offsets 100 and 50 gives 3000 - 100 = 2900 and 0 - 50
    // = -50. The pair keeps the order of start and end, so here the first level is the higher one.
    const int upwards = end.z < start.z ? -1 : 1;  // offsets run along the part, levels upwards
    return {start.z + upwards * place.d1[0], end.z + upwards * place.d2[0]};
}

void readUpright(db_part_s part, diaPartFamily_e family, dia_part_attr_t& values) {
    const geometry::SystemScope levels(dia_system_of_levels(family));
    auto [start, end] = endsOf(part);
    // Only the local copy is reversed, so the dialog gets the lower level first while the part in
    // the model keeps its direction.
    if (family == CrossSection && end.z < start.z) {
        dia_reverse_part(part);
        std::swap(start, end);
    }
    dia_part_attr_from_part(part, values);
    // Has to come last, because dia_part_attr_from_part has just put the offsets along the part
    // into dx1 and dx2.
    std::tie(values.dx1, values.dx2) = levelsBetween(start, end, part.place);
}

bool readTwinProfile(int id, dia_part_attr_t& values) {
    db_part_s part;
    model::TwinSettings_s settings;
    if (!model::IsFirstTwin(id)) {
        msgShowNumbered(msgSelectFirstOfTwin, msgPromptAndBell);
        return false;
    }
    if (!model::ReadTwinProfile(id, part, settings)) {
        msgShowNumbered(msgNotATwinProfile, msgPromptAndBell);
        return false;
    }
    dia_part_attr_from_part(part, values);
    // In the twin dialog these three fields carry the twin's settings; dia_twin_profile_values
    // hands them back in the same order.
    values.dy1 = settings.dx;
    values.dy2 = settings.dy;
    values.beam_curve = settings.arrangement;
    return true;
}

// The part as this dialog shows it. False, with a message, when the dialog is not for it.
bool showInFields(dia_part_dialog_entry_t& row, const db_part_s& part) {
    dia_part_attr_t values = dia_part_dialog_read_fields(row);
    dia_part_attr_from_part(part, values);
    if (row.family == TwinProfile && !readTwinProfile(part.id, values)) return false;
    if (row.family == CrossSection && !dia_check_part_is_vertical(part)) return false;
    if (row.family == Column || row.family == CrossSection) readUpright(part, row.family, values);
    dia_part_dialog_write_fields(row, values);
    dia_part_dialog_set_kind_fields(part);
    // Keeps the id and not the record, so a later call reads the part afresh and does nothing if
    // that fails. The row is held by reference and must outlive the callback.
    diaNoteShownObject(part.id, [&row, id = part.id] {
        if (const std::optional<db_part_s> now = dia_read_part(id)) showInFields(row, *now);
    });
    return true;
}

}  // namespace

std::optional<db_part_s> dia_read_part(int id) {
    db_part_s part;
    if (!models().ReadObjectRecord(id, models().dbGetObjectType(id), part)) return {};
    return part;
}

geoTransformation_t dia_system_of_levels(diaPartFamily_e family) {
    return family == CrossSection ? geometry::Current() : geoTransformation_t();
}

std::pair<double, double> dia_levels_of_column(const db_part_s& part) {
    const geometry::SystemScope levels(dia_system_of_levels(Column));
    const auto [start, end] = endsOf(part);
    return levelsBetween(start, end, part.place);
}

void dia_reverse_part(db_part_s& part) {
    db_place_s& place = part.place;
    std::swap(part.start, part.end);
    std::swap(place.d1, place.d2);
    part.up = -part.up;  // left stays left; front and behind change places
    // The ends have been swapped already. From d1 {10, 5, 3} and d2 {20, 0, 0} come d1 {-20, 0, 0}
    // and d2 {-10, 5, -3}; the sideways axis 1 keeps its sign.
    for (const int axis : {0, 2}) {
        place.d1[axis] *= -1;
        place.d2[axis] *= -1;
    }
    // Depth 0 is mirrored by the sign of its offset; 1 and 2 change places (3 - 1 = 2) and keep
    // theirs.
    if (place.depth == 0)
        place.depthOffset = -place.depthOffset;
    else if (place.depth == 1 || place.depth == 2)
        place.depth = 3 - place.depth;
    else
        logPrintf(1, "internal error: unknown position depth %d \n", place.depth);
}

bool dia_check_part_is_vertical(const db_part_s& part) {
    const auto [start, end] = endsOf(part);
    return (std::abs(end.x - start.x) <= 1.0 && std::abs(end.y - start.y) <= 1.0) || !msgShowNumbered(msgPartNotVertical, msgPromptAndBell);
}

dia_part_dialog_entry_t& dia_part_dialog_of(const db_part_s& part) {
    // With a contour of three or more points, kind 82 gives a slab, 3 a folded plate and 2 a
    // contour plate, while a last digit of 4 means a beam. The tens are tested before the 3, so 83
    // is a slab as well.
    const int units = part.kind % 10;
    if (part.contour.empty() && models().IsColumn(part.id)) return dia_part_dialog_by_type(Column, part.kind);
    if (part.contour.size() < 3 || units == 4) return dia_part_dialog_by_type(Beam, part.kind);
    return dia_plate_dialog_by_variant(part.kind / 10 == 8 ? model::PLATE_SLAB : units == 3 ? model::PLATE_FOLDED : model::PLATE_CONTOUR);
}

bool dia_set_part_dialog_from_part(int id, const char* caller) {
    const std::optional<db_part_s> part = dia_read_part(id);
    if (!part) return false;
    dia_part_dialog_entry_t& row = dia_part_dialog_of(*part);
    // A null caller is replaced first, since a string_view must not be made from null.
    const bool isShown = std::string_view(caller ? caller : "") != "object_attr";
    if (isShown && !(dia_display_part_dialog(row) && showInFields(row, *part))) return false;
    if (od_select_object_dialog(row.objectDialog)) {
        od_applied_attr_to_dial_attr(1, od_current_object_dialog());
        od_update_user_attribute_dialog(row.objectDialog);
        if (isShown) od_load_dialog_values(nullptr, "");
    }
    return true;
}

void dia_part_dialog_get_from_selection(dia_part_dialog_entry_t& row) {
    const Ids_t selected = selt_get_selected_ids();
    if (selected.empty()) return;
    std::optional<db_part_s> part;
    // Ids that can't be read as parts are passed over, so the message below comes only when the
    // whole selection holds none.
    for (size_t i = 0; i < selected.size() && !part; ++i) part = dia_read_part(selected[i]);
    if (!part) msgShowNumbered(row.family == TwinProfile ? msgSelectFirstOfTwin : msgNotAPart, msgPromptAndBell);
    if (!part || !showInFields(row, *part)) return;
    if (const diaObjectDialogScope_c scope{row.objectDialog}) {
        od_update_user_attribute_dialog(row.objectDialog, part->id);
        od_set_toggles_to_applied_and_dial_attr(1, diaGetDialogEnableState());
    }
}
