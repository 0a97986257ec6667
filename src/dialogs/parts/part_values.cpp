/*
 * Carries values between a part dialog and a part record, in both directions. Small writers each
 * copy one group of values whose toggles are on; the functions for existing parts combine them by
 * family, and newPart uses the same writers on a copy of the applied values with all toggles on.
 * The profile is written after the other values and may be refused without undoing them. Side
 * offsets differ between dialog and record by what beyondSize finds: reading subtracts it, and
 * placeSides adds it once position and profile are in place.
 */
#include "dialogs/parts/part_values.h"

#include <algorithm>
#include <cmath>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "corpa/model/model.h"
#include "dialogs/parts/concrete_parts.h"
#include "dialogs/parts/item_shapes.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "indexa/catalogs.h"

namespace {

using enum diaPartFamily_e;
using tools::Trimmed;

// The order is that of the indexes in the cover array, so a name that moves reads and writes
// another side.
enum Cover_e { Right, Left, Bottom, Top, End, Start };  // of db_part_s::cover

std::string_view shortClass(std::string_view text) {  // six characters
    size_t size = 0;
    // Counts UTF-8 characters: bytes of the form 10xxxxxx continue one and are not counted, so the
    // cut falls before the first byte of the seventh.
    for (int characters = 0; size < text.size(); ++size)
        if ((text[size] & 0xC0) != 0x80 && ++characters > 6) break;
    text = text.substr(0, size);
    // "ABCDE FG" is first cut to "ABCDE " and then loses its blank. For text of blanks alone, npos
    // + 1 is 0 and the result is empty. The view points into the argument, which must live as long
    // as it.
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

// Beams, columns and items are steel or concrete ones by their material.
int kindForMaterial(int kind, const std::string& material) {
    // Pairs of the tens of steel and concrete kinds. The last digit survives the change: kind 2
    // with a material of type 2 becomes 62, and kind 52 with type 1 becomes 12. Other material
    // types leave the kind alone.
    constexpr std::pair<int, int> families[] = {{0, 60}, {10, 50}, {100, 110}};
    int type = 0;
    catalogs::MaterialCatalog_i::Get()->GetMaterialType(material, type);
    const int units = kind % 10;
    for (const auto& [steel, concrete] : families) {
        if (kind - units == steel && type == 2) return concrete + units;
        if (kind - units == concrete && (type == 1 || type == 5 || type == 6)) return steel + units;
    }
    return kind;
}

// A text that is longer than its field keeps its end as long as the user leaves its beginning.
template <size_t size>
void writeText(std::string& own, const char (&field)[size], bool trims = false) {
    // Compares what the field could show of the old text with what it holds now. In a field of 8
    // bytes "ABCDEFGHIJ" shows as "ABCDEFG"; if that comes back, the full text stays, and
    // otherwise the field replaces all of it.
    if (tools::CutUtf8(own, size - 1) != field) own = trims ? Trimmed(field) : field;
}

// Compares in the short form that the dialog shows, so a longer class in the record doesn't count
// as changed.
bool changesClass(const dia_part_attr_t& v, const db_part_s& part) { return v.group_enable && shortClass(part.group) != v.part_group; }

void writeIdentity(const dia_part_attr_t& v, db_part_s& part) {
    if (v.part_prefix_enable) writeText(part.partNumber.prefix, v.part_number_prefix, true);
    if (v.part_number_enable) part.partNumber.start = v.part_number_start_no;
    if (v.assembly_prefix_enable) writeText(part.assemblyNumber.prefix, v.assembly_number_prefix, true);
    if (v.assembly_number_enable) part.assemblyNumber.start = v.assembly_number_start_no;
    if (v.name_enable) writeText(part.name, v.name);
    if (v.material_enable) part.material = v.material;
    if (v.finish_enable) writeText(part.finish, v.finish);
    if (changesClass(v, part)) part.group = Trimmed(v.part_group);
}

bool writeProfile(const dia_part_attr_t& v, db_part_s& part, bool keepsType) {
    if (!v.profile_enable) return true;
    const std::string profile(Trimmed(v.profile));
    const model::PartForm_e form = model::GetPartForm(part);
    if (!model::CheckProfile(profile, form)) return false;
    // A part whose profile has left the catalog takes any other.
    const int ownType = keepsType && form != model::FORM_ITEM ? model::GetProfileSize(part.profile).type : 0;
    // The type is 0, and the test is skipped, when the dialog lets the type change or the part is
    // an item. A refused profile leaves the old one in place.
    if (ownType && ownType != model::GetProfileSize(profile).type) return false;
    part.profile = profile;
    return true;
}

// How much farther a section reaches to its line than half of its profile's size, from which places count: that leaves out ledges and lips.
struct Beyond_s {
    double plane = 0, depth = 0;
};
Beyond_s beyondSize(const db_part_s& part) {
    const db_place_s& place = part.place;
    const bool isSection = model::GetPartForm(part) == model::FORM_SECTION && !part.twin;
    // With both codes 0 the section is centred on its line and nothing has to be corrected, so the
    // outline isn't fetched.
    if (!isSection || (place.plane == 0 && place.depth == 0)) return {};
    // The rotation counts quarter turns and its offset is in degrees: 1 and 15 make 105 degrees.
    const double angle = (place.rotation * 90 + place.rotationOffset) * M_PI / 180, c = std::cos(angle), s = std::sin(angle);
    geometry::Extrema_c reach;  // along the plane, and out of it
    for (const Vector_c& p : model::Model_i::Get()->GetProfileOutline(part.profile).outer)
        reach.Add(Vector_c{p.x * c - p.y * s, p.x * s + p.y * c, 0});
    if (reach.IsEmpty()) return {};
    const model::ProfileSize_s& size = model::GetProfileSize(part.profile);
    const auto beyond = [](int code, double low, double high, double extent) {
        constexpr double least = 0.5;
        // Code 1 looks at the low side, other codes but 0 at the high one. With an extent of 400
        // and an outline that reaches down to -260, 260 - 200 = 60 lies beyond. Less than half a
        // unit counts as nothing, so rounding in the outline doesn't shift a part.
        const double more = (code == 1 ? -low : high) - extent / 2;
        return code == 0 || more < least ? 0 : more;
    };
    // Extent of the turned rectangle of height and width. For height 400 and width 300 it is 400
    // along the plane and 300 in depth without rotation, and the other way round after a quarter
    // turn.
    return {beyond(place.plane, reach.min.x, reach.max.x, std::abs(size.height * c) + std::abs(size.width * s)),
            beyond(place.depth, reach.min.y, reach.max.y, std::abs(size.height * s) + std::abs(size.width * c))};
}

// The side that a user has put beside the line stays there, whatever profile the part gets.
void placeSides(const dia_part_attr_t& v, const db_part_s& before, db_part_s& part) {
    const Beyond_s was = beyondSize(before), is = beyondSize(part);
    // If the old profile reached 60 beyond and the new one 20, an offset of 60 becomes 60 + 20 -
    // 60 = 20. With the toggle on, the offset has just come from the dialog, which leaves the
    // reach out, so only the new 20 is added.
    part.place.planeOffset += is.plane - (v.position_plane_enable ? 0 : was.plane);
    part.place.depthOffset += is.depth - (v.position_depth_enable ? 0 : was.depth);
}

void writePositions(const dia_part_attr_t& v, db_place_s& place) {
    // One toggle governs both the code and its offset, and placeSides relies on that to know where
    // the offset came from.
    if (v.position_plane_enable) {
        place.plane = v.position_plane;
        place.planeOffset = v.value_position_plane;
    }
    if (v.rotation_enable) {
        place.rotation = v.rotation;
        place.rotationOffset = v.value_rotation;
    }
    if (v.position_depth_enable) {
        place.depth = v.position_depth;
        place.depthOffset = v.value_position_depth;
    }
}

// Kept apart from the side offsets because dx1 and dx2 are levels in the dialogs of upright parts
// and must not land in the record there.
void writeAxialOffsets(const dia_part_attr_t& v, db_place_s& place) {
    if (v.dx1_enable) place.d1[0] = v.dx1;
    if (v.dx2_enable) place.d2[0] = v.dx2;
}

void writeSideOffsets(const dia_part_attr_t& v, db_place_s& place) {
    if (v.dy1_enable) place.d1[1] = v.dy1;
    if (v.dz1_enable) place.d1[2] = v.dz1;
    if (v.dy2_enable) place.d2[1] = v.dy2;
    if (v.dz2_enable) place.d2[2] = v.dz2;
}

bool changesCurve(const dia_part_attr_t& v, const db_part_s& part) {  // segments that follow the radius are shown as their present number
    double radius = 0;
    int plane = 0, segments = 0;
    model::Model_i::Get()->GetCurve(part.id, radius, plane, segments);
    // Exact comparison is enough, since the dialog was filled from the same GetCurve. Without this
    // test, applying an untouched dialog would store the shown number of segments as a fixed one.
    return std::tie(radius, plane, segments) != std::tie(v.radius, v.beam_curve, v.no_of_segments);
}

void writeCurve(const dia_part_attr_t& v, db_part_s& part) {
    if (!v.radius_enable) return;
    part.radius = v.radius;
    // The toggle of the radius covers the plane and the segments too, but a part with a contour
    // keeps its own curve plane.
    if (part.contour.empty()) part.curvePlane = v.beam_curve;
    part.segments = std::clamp(v.no_of_segments, 0, model::Model_i::Get()->GetMaxSegments());
}

void writeDeformations(const dia_part_attr_t& v, db_part_s& part) {
    if (v.warping_angle1_enable) part.warping1 = v.WarpingAngle1;
    if (v.warping_angle2_enable) part.warping2 = v.WarpingAngle2;
    if (v.shortening_enable) part.shortening = v.Shortening;
    if (v.cambering_enable) part.cambering = v.Cambering;
    if (v.cut_part_by_father_cuts_enable) part.cutByFatherCuts = v.CutPartByFatherCuts;
}

void writeCovers(const dia_part_attr_t& v, db_part_s& part) {
    if (v.cover_thickness_start_enable) part.cover[Start] = v.CoverThicknessStart;
    if (v.cover_thickness_end_enable) part.cover[End] = v.CoverThicknessEnd;
    if (v.cover_thickness_top_enable) part.cover[Top] = v.CoverThicknessTop;
    if (v.cover_thickness_bottom_enable) part.cover[Bottom] = v.CoverThicknessBottom;
    if (v.cover_thickness_left_enable) part.cover[Left] = v.CoverThicknessLeft;
    if (v.cover_thickness_right_enable) part.cover[Right] = v.CoverThicknessRight;
}

void writeCasting(const dia_part_attr_t& v, db_part_s& part) {
    if (v.checkbutton_cast_unit_type) part.castUnitType = v.optionmenu_cast_unit_type;
    if (v.checkbutton_pour_phase) part.pourPhase = v.pour_phase;
}

void writeShared(const dia_part_attr_t& v, db_part_s& part) {  // by beams and columns
    writeIdentity(v, part);
    // Needs the material that writeIdentity has just stored, so it can't move up.
    if (v.material_enable) part.kind = kindForMaterial(part.kind, part.material);
    writeSideOffsets(v, part.place);
    writePositions(v, part.place);
    writeDeformations(v, part);
    writeCovers(v, part);
    writeCasting(v, part);
}

db_part_s newPart(const dia_part_dialog_entry_t& row) {
    // A copy, so that turning on all toggles doesn't touch those of the applied values.
    dia_part_attr_t all = row.values;
    dia_part_attr_set_all_enables(all, 1);
    db_part_s part;
    part.kind = row.type;
    part.profile = all.profile;
    writeIdentity(all, part);
    writePositions(all, part.place);
    // Concrete parts take prefix and start number from the concrete settings, in place of those
    // that writeIdentity has written.
    if (row.IsNumberedAsConcrete()) {
        tools::CopyUtf8(all.part_number_prefix, dia_concrete_part_prefix());
        part.partNumber = {all.part_number_prefix, dia_concrete_part_start_number()};
    }
    // The same record serves as before and after: with all toggles on, placeSides ignores the old
    // reach and only adds the new one.
    if (row.family != Plate && row.family != TwinProfile) placeSides(all, part, part);
    // Columns and orthogonal beams are left out because their dx1 and dx2 are levels, which
    // newUprightPart hands out separately. Twins get no side offsets or curve below, as those
    // fields hold their settings.
    if (row.family == Beam || row.family == TwinProfile) writeAxialOffsets(all, part.place);
    if (row.family == Beam) {
        writeSideOffsets(all, part.place);
        writeCurve(all, part);
    }
    if (row.family == Beam || row.family == Column) writeDeformations(all, part);
    if (row.family == Beam || row.family == Column || row.family == Plate) {
        writeCovers(all, part);
        writeCasting(all, part);
    }
    return part;
}

bool newUprightPart(const dia_part_dialog_entry_t& row, db_part_s& part, double& bottom, double& top) {
    part = newPart(row);
    bottom = row.values.dx1;
    top = row.values.dx2;
    // The top must be more than 10 above the bottom: 0 and 11 pass, 0 and 10 don't. The record and
    // both levels are filled in either case.
    if (bottom < top - 10) return true;
    msgShowByMode("info", "levels_make_no_part", msgPromptAndBell);
    return false;
}

}  // namespace

// --- Parts that exist ----------------------------------------------------------------------------

void dia_part_attr_from_part(const db_part_s& part, dia_part_attr_t& v) {
    tools::CopyUtf8(v.part_number_prefix, part.partNumber.prefix);
    tools::CopyUtf8(v.assembly_number_prefix, part.assemblyNumber.prefix);
    v.part_number_start_no = part.partNumber.start;
    v.assembly_number_start_no = part.assemblyNumber.start;
    tools::CopyUtf8(v.name, part.name);
    // An item's record names its profile, while its dialog shows the shape;
    // dia_new_part_from_object_name converts the other way.
    if (model::GetPartForm(part) == model::FORM_ITEM) {
        tools::CopyUtf8(v.profile, dia_shape_from_profile(part.profile));
        qzAssert(*v.profile, "!BrepName.empty()");
    } else {
        tools::CopyUtf8(v.profile, part.profile);
    }
    tools::CopyUtf8(v.material, part.material);
    tools::CopyUtf8(v.finish, part.finish);
    tools::CopyUtf8(v.part_group, shortClass(part.group));

    const db_place_s& place = part.place;
    const Beyond_s beyond = beyondSize(part);
    v.dx1 = place.d1[0];
    v.dy1 = place.d1[1];
    v.dz1 = place.d1[2];
    v.dx2 = place.d2[0];
    v.dy2 = place.d2[1];
    v.dz2 = place.d2[2];
    v.position_plane = place.plane;
    // Takes off the reach that placeSides adds, so a part set flush beside its line shows 0 here
    // and not the size of its ledge.
    v.value_position_plane = place.planeOffset - beyond.plane;
    v.rotation = place.rotation;
    v.value_rotation = place.rotationOffset;
    v.position_depth = place.depth;
    v.value_position_depth = place.depthOffset - beyond.depth;
    // Cleared first, so that no curve of a part shown earlier remains if GetCurve sets nothing.
    v.beam_curve = v.no_of_segments = 0;
    v.radius = 0;
    model::Model_i::Get()->GetCurve(part.id, v.radius, v.beam_curve, v.no_of_segments);

    v.WarpingAngle1 = part.warping1;
    v.WarpingAngle2 = part.warping2;
    v.Shortening = part.shortening;
    v.Cambering = part.cambering;
    v.CoverThicknessStart = part.cover[Start];
    v.CoverThicknessEnd = part.cover[End];
    v.CoverThicknessTop = part.cover[Top];
    v.CoverThicknessBottom = part.cover[Bottom];
    v.CoverThicknessLeft = part.cover[Left];
    v.CoverThicknessRight = part.cover[Right];
    v.CutPartByFatherCuts = part.cutByFatherCuts;
    v.optionmenu_cast_unit_type = part.castUnitType;
    v.pour_phase = part.pourPhase;
    dia_part_attr_set_all_enables(v, diaGetDialogEnableState());
}

bool dia_part_attr_to_part(const dia_part_attr_t& v, db_part_s& part) {
    // Asked before writeShared, which replaces the class and with it the basis of the comparison.
    const bool hasNewClass = changesClass(v, part);
    // placeSides needs the old profile, position and rotation, all of which may change below.
    const db_part_s before = part;
    writeShared(v, part);
    if (hasNewClass) part.group = shortClass(Trimmed(v.part_group));
    writeAxialOffsets(v, part.place);
    // Only sections without a contour take a curve from the dialog.
    if (part.contour.empty() && model::GetPartForm(part) == model::FORM_SECTION && changesCurve(v, part)) writeCurve(v, part);
    // Comes after the other values, so these are in the record even when the answer is false.
    const bool isFitting = writeProfile(v, part, true);
    placeSides(v, before, part);
    return isFitting;
}

bool dia_column_attr_to_part(const dia_part_attr_t& v, db_part_s& part) {
    const db_part_s before = part;
    writeShared(v, part);
    // Unlike a beam, a column may change to a profile of another type. Its levels in dx1 and dx2
    // are left to the caller.
    const bool isFitting = writeProfile(v, part, false);
    placeSides(v, before, part);
    return isFitting;
}

bool dia_twin_attr_to_part(const dia_part_attr_t& v, db_part_s& part) {
    writeIdentity(v, part);
    writePositions(v, part.place);
    writeAxialOffsets(v, part.place);
    // Keeps only the offset along the part. The dialog's dy1 and dy2 are settings of the twin and
    // never offsets, so any sideways ones in the record are cleared.
    part.place.d1 = {part.place.d1[0], 0, 0};
    part.place.d2 = {part.place.d2[0], 0, 0};
    return writeProfile(v, part, false);
}

// --- New parts -----------------------------------------------------------------------------------

bool dia_new_part_from_object_name(const char* objectDialog, db_part_s& part) {
    const dia_part_dialog_entry_t* row = dia_part_dialog_by_object_name(Beam, objectDialog);
    if (!row) return false;
    part = newPart(*row);
    // An item's dialog holds the name of a shape where others have a profile, so the finished
    // record is converted and its kind raised by 5.
    if (row->IsItem()) {
        part.kind += 5;
        part.profile = dia_shape_to_profile(part.profile);
    }
    return true;
}

bool dia_construct_curved_part_by_settings(db_part_s& part, const Vector_c& start, const Vector_c& between, const Vector_c& end) {
    dia_new_part_from_object_name("beam", part);
    if (model::Model_i::Get()->MakeCurve(part, start, between, end)) return true;
    msgShowByMode("info", "radius_not_calculated", msgPromptAndBell);
    return false;
}

bool dia_new_column_from_object_name(const char* objectDialog, db_part_s& part, double& bottom, double& top) {
    const dia_part_dialog_entry_t* row = dia_part_dialog_by_object_name(Column, objectDialog);
    if (!row) return false;
    const bool isLongEnough = newUprightPart(*row, part, bottom, top);
    // Cuts the class to six characters, also when the levels were refused, since writeIdentity has
    // stored it at full length.
    part.group = shortClass(row->values.part_group);
    return isLongEnough;
}

bool dia_new_crosssection_part(db_part_s& part, double& bottom, double& top) {
    return newUprightPart(*dia_find_part_dialog("crosssection_attrib"), part, bottom, top);
}

void dia_new_twin_member(db_part_s& part) { part = newPart(*dia_find_part_dialog("diagon_attrib")); }

model::TwinSettings_s dia_twin_profile_values() {
    const dia_part_attr_t& v = dia_find_part_dialog("diagon_attrib")->values;
    return {v.dy1, v.dy2, v.beam_curve};
}

bool dia_new_plate_from_object_name(const char* objectDialog, db_part_s& part) {
    // A null or empty name finds no dialog here and gives false, so there is no default plate.
    const dia_part_dialog_entry_t* row = objectDialog && *objectDialog ? dia_part_dialog_by_object_name(Plate, objectDialog) : nullptr;
    if (row) dia_new_plate_from_variant(row->variant, part);
    return row;
}

void dia_new_plate_from_variant(int variant, db_part_s& part) {
    const bool isFolded = variant == model::PLATE_FOLDED;
    part = newPart(dia_plate_dialog_by_variant(variant));
    // The last digit that dia_part_dialog_of later reads to find the dialog again: 3 for folded
    // plates, 2 for the others.
    part.kind += isFolded ? 3 : 2;
    part.place.rotation = 0;
    part.place.rotationOffset = 0;
    // Plates other than folded ones take only their depth from the dialog; the position in the
    // plane is fixed.
    if (!isFolded) {
        part.place.plane = 1;
        part.place.planeOffset = 0;
    }
}

void dia_new_cut_part(db_part_s& part) {
    // Starts from an empty record, so nothing that the caller had in it survives, and no dialog
    // has a say in these values.
    part = {};
    part.type = DB_ANTIMATERIAL;
    part.kind = 2;
    part.partNumber.prefix = "0";
    part.name = "CUTPART";
    part.profile = "PL200";
    part.material = "ANTIMATERIAL";
    part.group = "999999999";
}
