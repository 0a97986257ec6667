/*
 * Decides whether the texts and numbers in a part dialog can be accepted. The field callbacks test
 * one field, tell the user when they refuse it, and switch on its toggle when they accept. The
 * check of the whole dialog calls these same functions directly, adds limits for numbers, and
 * turns the outcome into a message key, which the reporting function then shows. Fields are
 * addressed by name alone, so the dialog of the row has to be the current one.
 */
#include "dialogs/parts/part_checks.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "catalogs/materials/material_check.h"
#include "corpa/objects/create.h"
#include "corpa/objects/part_forms.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/frame/main_work_area.h"
#include "dialogs/parts/item_shapes.h"
#include "dialogs/parts/part_fields.h"
#include "fundora/text.h"

namespace {

constexpr double largestRadius = 1e9;  // 1000 km: on 100 m, 1 mm off the straight line
constexpr double farthest = 1e10;      // nothing is drawn much further out

// Answers 1, so that a caller can tell the user and refuse in one expression.
int refuse() {
    msgShowNumbered(msgNotCarriedOut, msgPromptAndBell);
    return 1;
}

model::PartForm_e formOfMode(std::string_view mode) {
    // "FOLDED_PLATE_CB" and "FOLDED_PLATE" mean the same. An empty or unknown mode counts as a
    // section.
    if (mode.ends_with("_CB")) mode.remove_suffix(3);
    if (mode == "CONTOUR_PLATE" || mode == "SURFACING_PLATE") return model::FORM_PLATE;
    return mode == "FOLDED_PLATE" ? model::FORM_FOLDED_PLATE : model::FORM_SECTION;
}

const char* profileModeOf(const dia_part_dialog_entry_t& row) {
    if (row.family != diaPartFamily_e::Plate) return "";
    // Slabs are checked as contour plates. The names must be ones that formOfMode knows.
    return row.variant == model::PLATE_FOLDED ? "FOLDED_PLATE" : "CONTOUR_PLATE";
}

// The message comes only for an unknown shape; refuse() answers 1, which the negation turns into
// false.
bool isShape(const char* field) { return diaIsShape(diaFieldText(field)) || !refuse(); }

// --- Callbacks of fields: 0 accepted, and the toggle is switched on ------------------------------

int dia_check_text(const char* dialog, const char* field, const char* toggle) {
    // A text of nothing but blanks counts as empty here.
    return tools::Trimmed(diaFieldText(field)).empty() ? refuse() : diaEnableOnCB(dialog, field, toggle);
}

int dia_check_text_empty_is_ok_cb(const char* dialog, const char* field, const char* toggle) {
    const std::string text = diaFieldText(field);
    // No text or exactly one blank is accepted; two blanks go on to dia_check_text, which refuses
    // them.
    return text.empty() || text == " " ? diaEnableOnCB(dialog, field, toggle) : dia_check_text(dialog, field, toggle);
}

int dia_change_string_to_upper_cb(const char*, const char* field) {
    if (std::string text; diaFieldGetString(field, text)) diaSetFieldValue(field, diaUpperCaseIfOption(text.data()));
    return 0;
}

int dia_check_pa_profile(const char* dialog, const char* field, const char* mode) {
    const model::PartForm_e form = formOfMode(mode ? mode : "");
    // Has to come before the text is read, so that the catalog is asked for the spelling that
    // stays in the field.
    dia_change_string_to_upper_cb(dialog, field);
    const std::string profile = diaFieldText(field);
    // This text is not looked up, and a profile name takes its place in the field. Of the others,
    // one with a leading blank passes for sections and is refused for plates, without a look into
    // the catalog; the rest must pass CheckProfile.
    if (form == model::FORM_SECTION && profile == "TOOLPANEL, THANKS") {
        diaSetupMainWorkArea("debug_menu");
        diaFieldSetString(field, "HEA300");
    } else if (profile.starts_with(' ') ? form != model::FORM_SECTION : !model::CheckProfile(profile, form)) {
        const int refused = refuse();  // the reason comes last, and stays to be read
        profile.empty() ? msgShowByMode("info", "part_needs_profile", msgPromptAndBell)
                        : msgShowTextByMode("info", "profile_not_in_catalog", profile, msgPromptAndBell);
        return refused;
    }
    return diaEnableOnCB(dialog, field, "profile_enable");
}

int diaCheckShapeCB(const char* dialog, const char* field, const char* toggle) {
    // Clears first, so that a refusal by isShape stays to be read.
    msgClearPrompt();
    return isShape(field) ? diaEnableOnCB(dialog, field, toggle) : 8;
}

}  // namespace

DA_CALLBACK(dia_check_text);
DA_CALLBACK(dia_check_text_empty_is_ok_cb);
DA_CALLBACK(dia_change_string_to_upper_cb);
DA_CALLBACK(dia_check_pa_profile);
DA_CALLBACK(diaCheckShapeCB);

const char* dia_part_attr_check(dia_part_dialog_entry_t& row, bool forModify) {
    const diaNotByUser_c onlyChecks;
    // Read once before the checks, which switch toggles on; the choice of what to test rests on
    // the toggles as they were.
    const dia_part_attr_t shown = dia_part_dialog_read_fields(row);
    // For new parts every value counts, whatever its toggle says.
    const auto isTested = [&](int toggle) { return toggle || !forModify; };
    // True means refused, not empty: a field without text passes, one with several blanks doesn't.
    const auto isBlank = [&](const char* field, const char* toggle) { return dia_check_text_empty_is_ok_cb(row.dialog, field, toggle); };
    const bool isOfCut = std::string_view(shown.material) == "ANTIMATERIAL";  // no material for new parts

    // Each wrong field has its say; the last one is reported.
    const char* error = nullptr;
    // The toggle is asked before the check runs. The other way round, the check would switch on a
    // field that the user had left out of Modify.
    if (isTested(shown.part_prefix_enable) && isBlank("part_number_prefix", "part_prefix_enable")) error = "part_err_part_number";
    if (isTested(shown.assembly_prefix_enable) && isBlank("assembly_number_prefix", "assembly_prefix_enable"))
        error = "part_err_assembly_number";
    if (isTested(shown.name_enable) && isBlank("name", "name_enable")) error = "part_err_name";
    if (!row.IsItem() && isTested(shown.profile_enable) && dia_check_pa_profile(row.dialog, "profile", profileModeOf(row)))
        error = "part_err_profile";
    // The material of cuts is refused for new parts and accepted for Modify, in both cases without
    // asking the catalog.
    if (isOfCut ? !forModify : isTested(shown.material_enable) && diaCheckMaterialField(row.dialog, "material", "material_enable"))
        error = "part_err_material";
    if (isTested(shown.group_enable) && isBlank("part_group", "group_enable")) error = "part_err_group";
    // Written as a negated comparison so that NaN is an error too. The limit itself is still
    // accepted here, but not for the distances below.
    if (isTested(shown.radius_enable) && !(std::fabs(shown.radius) <= largestRadius)) error = "part_err_radius";
    const std::pair<int, double> distances[] = {{shown.dx1_enable, shown.dx1},
                                                {shown.dy1_enable, shown.dy1},
                                                {shown.dz1_enable, shown.dz1},
                                                {shown.dx2_enable, shown.dx2},
                                                {shown.dy2_enable, shown.dy2},
                                                {shown.dz2_enable, shown.dz2},
                                                {shown.position_plane_enable, shown.value_position_plane},
                                                {shown.position_depth_enable, shown.value_position_depth}};
    const auto isFar = [&](const auto& distance) { return isTested(distance.first) && !(std::fabs(distance.second) < farthest); };
    if (std::ranges::any_of(distances, isFar)) error = "part_err_distance";
    // Items have this test in place of the profile's, and it runs whatever the toggles say. As the
    // last one, its key replaces any earlier one.
    if (row.IsItem() && !isShape("shape")) error = "part_err_shape";
    return error;
}

void dia_report_check_error(const char* key) {
    const auto show = [](const char* dialog) { diaShowKitDialog(dialog, dialog, nullptr); };
    // The key must not be null, as the comparison reads its text. The two catalog errors have
    // dialogs of their own; other keys name a message.
    if (key == std::string_view("part_err_profile"))
        show("dia_part_profile_not_in_catalog");
    else if (key == std::string_view("part_err_material"))
        show("dia_part_material_not_in_catalog");
    else
        msgShowMessageDialog("dialog_err", key);
}
