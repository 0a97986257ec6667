#include "dialogs/parts/part_modify.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <unordered_set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "corpa/model/analysis_callbacks.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/kept_flange.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/other_objects.h"
#include "dialogs/parts/item_shapes.h"
#include "dialogs/parts/part_reading.h"
#include "dialogs/parts/part_values.h"
#include "dialogs/parts/tapered_parts.h"
#include "dialogs/questions/questions.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "view/selection/selection_table.h"

namespace {

using enum diaPartFamily_e;

struct Job_s {
    const dia_part_dialog_entry_t& row;
    dia_part_attr_t values;
    geoTransformation_t levels;           // their system; the records are in the global one
    std::vector<da_field_t> kept;         // that each part has its own value of
    int keptProfiles = 0;                 // of parts that can't have the new one
    int ofOtherKind = 0;                  // steel parts in a dialog for concrete, or the reverse, which keep profile and material
    int skipped = 0;                      // parts that the dialog is not for
    std::unordered_set<int> following{};  // second parts of twin profiles whose first is selected
};

Ids_t dia_collect_selected_parts() {  // each once, with those that are grouped with them
    Ids_t parts;
    std::unordered_set<int> seen;
    for (const int selected : selt_get_selected_ids()) {
        if (seen.contains(selected)) continue;
        for (const int id : models().MapSelection({selected}))
            if (seen.insert(id).second && dia_read_part(id)) parts.push_back(id);
    }
    return parts;
}

// A cast unit is precast or cast in place as a whole.
bool refusesPrecast(const Ids_t& parts) {
    const std::unordered_set<int> changing(parts.begin(), parts.end());
    std::unordered_set<int> units;
    for (const int id : parts) {
        const int unit = models().GetAssemblyOf(id);
        if (!units.insert(unit).second || models().GetAssemblyKind(unit) != model::ASSEMBLY_IN_SITU) continue;
        if (!std::ranges::all_of(models().GetCastUnitParts(unit), [&](int member) { return changing.contains(member); })) return true;
    }
    return false;
}

bool isRotated(const db_part_s& part) {
    return std::abs(part.place.rotationOffset) >= 0.1 && msgShowNumbered(msgPartIsRotated, msgPromptAndBell);
}

int familyOf(const db_part_s& part) { return part.kind / 10 * 10; }

// Footings, panels and slabs have their sections from their own dialogs, and these give none to other parts.
bool hasOwnSections(int family) { return family == 30 || family == 40 || family == 70 || family == 80; }

// Its material makes a steel part one of concrete, and the reverse, but only in a dialog of its own kind: a grade for all that is selected
// would make steel of the slabs of a frame.
dia_part_attr_t valuesFor(Job_s& job, const db_part_s& part) {
    dia_part_attr_t values = job.values;
    if (!job.kept.empty()) {
        dia_part_attr_t own = values;
        dia_part_attr_from_part(part, own);
        diaPutOwnValues(job.kept, &values, &own);
    }
    const std::string profile(tools::Trimmed(values.profile));
    const bool hasNewProfile = values.profile_enable && profile != part.profile;
    if (!hasNewProfile && !values.material_enable) return values;
    const int family = familyOf(part);
    const bool isSectionOfOthers = family != job.row.type && (hasOwnSections(family) || hasOwnSections(job.row.type)),
               isConcrete = models().IsConcrete(part.id), isOfOtherKind = isConcrete != job.row.IsOfConcrete();
    int material = 0;  // that of the dialog tells what its profile is for, also where the part keeps its own
    const bool hasMaterial = models().GetMaterialCatalog()->GetMaterialType(values.material, material),
               becomesOther = hasMaterial && (material == 2) != isConcrete,
               hasOtherSection =
                   hasNewProfile && (isSectionOfOthers || model::GetProfileSize(profile).type != model::GetProfileSize(part.profile).type);
    if (isOfOtherKind && (becomesOther || hasOtherSection)) {
        values.profile_enable = 0;
        if (becomesOther) values.material_enable = 0;
        ++job.ofOtherKind;
    } else if (hasNewProfile && isSectionOfOthers) {
        values.profile_enable = 0;
        ++job.keptProfiles;
    }
    return values;
}

// Each of the following answers false for a part that the dialog is not for, or can't change as asked. A locked one may still be unlocked,
// by its user-defined attributes.

// --- Beams, items and plates ---------------------------------------------------------------------

model::PartForm_e formOf(const dia_part_dialog_entry_t& row) {
    if (row.family != Plate) return row.IsItem() ? model::FORM_ITEM : model::FORM_SECTION;
    return row.variant == model::PLATE_FOLDED ? model::FORM_FOLDED_PLATE : model::FORM_PLATE;
}

bool modifyPart(Job_s& job, db_part_s& part) {
    dia_part_attr_t values = valuesFor(job, part);
    const model::PartForm_e form = model::GetPartForm(part);
    const bool isOtherForm = values.profile_enable && form != formOf(job.row);
    if (isOtherForm) values.profile_enable = 0;
    const int plane = part.place.plane;
    const db_part_s before = part;
    if (!dia_part_attr_to_part(values, part) || isOtherForm) ++job.keptProfiles;
    if (form == model::FORM_PLATE || form == model::FORM_FOLDED_PLATE) part.place.d1 = part.place.d2 = {};
    const bool isTurned = part.profile != before.profile || part.place.rotation != before.place.rotation;
    if (form == model::FORM_FOLDED_PLATE && isTurned) model::TurnFoldedPlate(part);
    model::objects::KeepFlange(before, part);
    if (form == model::FORM_PLATE) {  // its corners tell the rest
        part.place.plane = plane;
        part.place.planeOffset = 0;
        part.place.rotation = 0;
        part.place.rotationOffset = 0;
    }
    models().db_update_Interface(part);
    return true;
}

// --- Upright parts -------------------------------------------------------------------------------

Vector_c inLevels(const Job_s& job, const db_point_s& point) {
    const geometry::SystemScope levels(job.levels);
    return geometry::ToLocal(point.p);
}

void moveToLevel(const Job_s& job, db_point_s& point, double& offset, int upwards, double level) {
    const Vector_c now = inLevels(job, point);
    if (std::abs(level - now.z - upwards * offset) <= 1.0) return;
    const geometry::SystemScope levels(job.levels);
    point.p = geometry::ToGlobal({now.x, now.y, level});
    offset = 0;
}

bool modifyUpright(Job_s& job, db_part_s& part, bool keepsUpwards) {
    db_point_s start, end;
    if (!models().ReadObjectRecord(part.start, DB_POINT, start) || !models().ReadObjectRecord(part.end, DB_POINT, end)) return false;
    const int before = part.start;
    const auto turnUpwards = [&] {
        if (keepsUpwards && inLevels(job, end).z < inLevels(job, start).z) {
            dia_reverse_part(part);
            std::swap(start, end);
        }
    };
    turnUpwards();  // as Get shows it
    const bool runsDown = inLevels(job, end).z < inLevels(job, start).z;
    const int upwards = runsDown ? -1 : 1;  // offsets run along the part
    const dia_part_attr_t values = valuesFor(job, part);
    if (values.dx1_enable) moveToLevel(job, start, part.place.d1[0], upwards, values.dx1);
    if (values.dx2_enable) moveToLevel(job, end, part.place.d2[0], upwards, values.dx2);
    const bool arePlaces = geometry::Length(start.p) < 1e11 && geometry::Length(end.p) < 1e11;
    if (!arePlaces || geometry::Distance(start.p, end.p) < 1.0) {
        msgShowByMode("info", "levels_leave_no_length", msgPromptAndBell);
        return false;
    }

    if (!dia_column_attr_to_part(values, part)) ++job.keptProfiles;
    turnUpwards();
    if (!models().db_update_Interface(part)) return true;
    models().db_update_Interface(start);
    models().db_update_Interface(end);
    if (part.start != before) model::analysisCallbacks().PartTurned(part.id, {}, true);
    return true;
}

bool isStraightSection(const db_part_s& part) { return part.contour.empty() && model::GetPartForm(part) == model::FORM_SECTION; }

// A footing stands upright, too, and would be drawn out by the levels of columns, as they would be by its own.
bool isFor(const dia_part_dialog_entry_t& row, const db_part_s& part) {
    constexpr int column = 10, footing = 30, concreteColumn = 50;
    const int family = familyOf(part);
    if (!isStraightSection(part) || (row.type == footing) != (family == footing)) return false;
    return family == footing || family == column || family == concreteColumn || models().IsColumn(part.id);
}

bool modifyColumn(Job_s& job, db_part_s& part) {  // a beam among them would be set up on end by the levels
    if (isFor(job.row, part)) return modifyUpright(job, part, false);
    ++job.skipped;
    return false;
}

bool modifyCrossSection(Job_s& job, db_part_s& part) {
    if (const geometry::SystemScope workPlane(job.levels); !dia_check_part_is_vertical(part)) return false;
    return !isRotated(part) && isStraightSection(part) && modifyUpright(job, part, true);
}

// --- Twin profiles -------------------------------------------------------------------------------

bool modifyTwinProfile(Job_s& job, db_part_s& part) {
    const dia_part_attr_t values = valuesFor(job, part);
    if (!model::IsFirstTwin(part.id)) return part.twin;  // the second follows the first
    job.following.insert(part.twin);
    model::TwinSettings_s settings;
    if (!model::ReadTwinProfile(part.id, part, settings)) {
        msgShowNumbered(msgNotATwinProfile, msgPromptAndBell);
        return false;
    }
    if (isRotated(part)) return false;
    if (!dia_twin_attr_to_part(values, part)) ++job.keptProfiles;
    if (values.dy1_enable) settings.dx = values.dy1;
    if (values.dy2_enable) settings.dy = values.dy2;
    if (values.radius_enable) settings.arrangement = values.beam_curve;
    model::WriteTwinProfile(part, settings);
    return true;
}

}  // namespace

void dia_modify_selected_parts(const dia_part_dialog_entry_t& row, dia_part_attr_t values) {
    Ids_t parts = dia_collect_selected_parts();
    const auto isCut = [](int id) { return models().dbGetObjectType(id) == DB_ANTIMATERIAL; };
    if (!std::ranges::all_of(parts, isCut)) std::erase_if(parts, isCut);  // "Select all" takes the cuts of the parts, too
    if (parts.empty()) return void(msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell));
    if (values.checkbutton_cast_unit_type && values.optionmenu_cast_unit_type == 0 && refusesPrecast(parts)) {
        diaWarnCastUnitType();
        diaPrintStatusMessage(nullptr, diaGetLabelText("albl_Cast_unit_creation_failed"));
        return;
    }
    if (row.IsItem()) tools::CopyUtf8(values.profile, dia_shape_to_profile(values.profile));

    Job_s job{row, values, dia_system_of_levels(row.family), diaKeptFields(row.dialog, row.dialog)};
    const bool isOfCut = std::string_view(values.material) == "ANTIMATERIAL";
    const geometry::SystemScope global{geoTransformation_t()};
    const model::ChangeBracket bracket;
    Ids_t modified;
    size_t straightened = 0;
    std::map<std::string, db_part_s> tapered;  // one of each new profile
    for (size_t done = 0; const int id : parts) {
        if (model::CancellableChange_c::IsCancelled(++done, parts.size())) return;
        std::optional<db_part_s> part = dia_read_part(id);
        if (!part) continue;
        job.values.material_enable = values.material_enable && !(isOfCut && part->type == DB_PART);
        const auto modify = row.family == Column         ? modifyColumn
                            : row.family == CrossSection ? modifyCrossSection
                            : row.family == TwinProfile  ? modifyTwinProfile
                                                         : modifyPart;
        const bool wasCurved = part->radius != 0;
        const std::string profile = part->profile;
        if (!modify(job, *part)) continue;
        if (part->profile != profile && row.family != Column) tapered.emplace(part->profile, *part);
        modified.push_back(id);
        straightened += wasCurved && part->radius == 0;
    }
    diaTellOtherObjects(modified);
    for (const auto& [profile, part] : tapered) diaTellOfTaper(part);
    if (job.keptProfiles) msgShowTextByMode("info", "profile_does_not_suit_part", std::to_string(job.keptProfiles), msgPromptAndBell);
    if (straightened && straightened < modified.size())  // who straightens only curved parts means it
        msgShowWarning("curved_parts_are_straight", std::to_string(straightened));
    const auto isLeftOut = [&](int id) { return !model::IsFirstTwin(id) && !job.following.contains(id); };
    if (row.family == TwinProfile && std::ranges::any_of(parts, isLeftOut)) msgShowNumbered(msgSelectFirstOfTwin, msgPromptAndBell);
    if (job.ofOtherKind)
        msgShowTextByMode("info", row.IsOfConcrete() ? "steel_stays_steel" : "concrete_stays_concrete", std::to_string(job.ofOtherKind),
                          msgPromptAndBell);
    if (job.skipped) dia_tell_left_out(row.objectDialog, job.skipped);
    if (values.more_enable) uda_modify_objects_with_dialog(row.objectDialog, modified);
}

bool dia_is_for_part(const std::string& objectDialog, int id) {
    const dia_part_dialog_entry_t* const row =
        objectDialog.empty() ? nullptr : dia_part_dialog_by_object_name(Column, objectDialog.c_str());
    const std::optional<db_part_s> part = row ? dia_read_part(id) : std::nullopt;
    return !part || isFor(*row, *part);
}

void dia_tell_left_out(const std::string& objectDialog, int count) {
    const bool isForFootings = objectDialog == "pad_footing";
    msgShowTextByMode("info", isForFootings ? "parts_are_no_footings" : "parts_are_no_columns", std::to_string(count), msgPromptAndBell);
}

bool dia_turns_columns_over(const dia_part_dialog_entry_t& row, const dia_part_attr_t& values) {
    if (!values.dx1_enable && !values.dx2_enable) return false;
    if (values.dx1_enable && values.dx2_enable) return values.dx1 > values.dx2;
    return std::ranges::any_of(dia_collect_selected_parts(), [&](int id) {
        const std::optional<db_part_s> part = dia_read_part(id);
        if (!part || !isFor(row, *part)) return false;
        const auto [bottom, top] = dia_levels_of_column(*part);
        return bottom <= top && (values.dx1_enable ? values.dx1 > top : values.dx2 < bottom);
    });
}
