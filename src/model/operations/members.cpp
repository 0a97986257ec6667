/*
 * Splits and combines members, selects what made them, and shows added material and distant
 * objects. The commands check type, locks or ownership first and leave the geometry to the model
 * library. They answer with an identifier, a count or a flag, and 0 when refused, mostly after
 * telling the user why. Combining runs through the validator, then by the type of the first member
 * to parts or bars, which have different rules about components.
 */
#include "model/operations/members.h"

#include <algorithm>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "corpa/model/checks.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/questions/questions.h"
#include "fundora/directory.h"
#include "indexa/profile_manager.h"
#include "model/components/component_editor.h"
#include "model/components/validation_answers.h"
#include "model/lifecycle/command_validator.h"
#include "model/operations/clash_logs.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/draw_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/world/current_world.h"

namespace {

// Codes for cmdCheckEditableObjects(), which also gets those that the validator returns.
enum Refusal_e { UnsupportedBars = 4, BarOfComponent = 5 };

bool isOfType(int id, int type) { return models().dbGetObjectType(id) == type; }

int refuseType() {
    diaPrintStatusMessage(diaGetLabelText("albl_Wrong_object_type_selected"), nullptr);
    return 0;
}

bool changesAlong(int part) {
    const auto* record = model::store::Db().Get<db_part_s>(part);
    std::vector<double> places;
    // A profile with more than one cross-section location varies along the part. A missing record
    // or catalog counts as constant.
    return record && profiles() && profiles()->GetCrossSectionLocations(record->profile, places) && places.size() > 1;
}

bool mayCombine(int a, int b) {  // the user decides about parts that differ
    constexpr const char* questions[] = {"albl_parts_have_different_profile", "albl_parts_have_gap", "albl_parts_on_different_axis"};
    const int difference = models().CheckCombine(a, b);
    // 0 combines without a question, and 1 to 3 choose the question, so 2 asks about the gap. From
    // 4 on the pair is refused without asking.
    return difference == 0 || (difference < 4 && diaConfirmOkCancel(questions[difference - 1]));
}

// The next run of a component makes its own parts again, beside the whole one or in place of it.
bool areOfOneComponent(const Ids_t& parts) {
    // An object that is its own father belongs to no component and gives 0. Free parts therefore
    // match each other, while a free part and one made by a component don't.
    const auto fatherOf = [](int id) { return models().GetFather(id) == id ? 0 : models().GetFather(id); };
    return std::ranges::all_of(parts, [&](int part) { return fatherOf(part) == fatherOf(parts[0]); });
}

int combineParts(const Ids_t& parts) {
    if (!areOfOneComponent(parts) && !jointIsCustomComponentEditorOpen()) {
        msgShowByMode("idle", "combine_part_of_component", msgPromptAndBell);
        return 0;
    }
    int whole = parts[0];
    // Each result is the left side of the next pair: for 10, 11 and 12, whatever comes of 10 and
    // 11 is then combined with 12. A 0 ends the chain.
    for (size_t i = 1; whole && i < parts.size(); ++i) whole = mayCombine(whole, parts[i]) ? models().Combine(whole, parts[i]) : 0;
    return whole;
}

int combineBars(const Ids_t& bars) {
    for (const int id : bars)
        if (models().GetFather(id) != id && !jointIsCustomComponentEditorOpen()) {
            cmdCheckEditableObjects(BarOfComponent);
            return 0;
        }
    int whole = bars[0];
    for (size_t i = 1; whole && i < bars.size(); ++i) whole = models().CombineRebars(whole, bars[i]);
    if (!whole) cmdCheckEditableObjects(UnsupportedBars);
    return whole;
}

}  // namespace

int SplitMember(int part, const Vector_c& point) {
    if (!isOfType(part, DB_PART)) return refuseType();
    if (productmodel::RefuseLocked(part)) return 0;
    const int made = models().Split(part, point);
    // The taper is looked at only after the split has failed, to explain the refusal. Tapered
    // members that can be split aren't stopped.
    if (!made && changesAlong(part)) {
        msgShowByMode("idle", "split_tapered_member", msgPromptAndBell);
        return 0;
    }
    const auto hasBody = [](int piece) { return models().GetMass(piece).volume > 0; };  // its end may be cut off up to there
    return made && hasBody(part) && hasBody(made) ? made : 0;
}

int SplitPolygonPlate(int plate, const std::vector<Vector_c>& line) {
    return isOfType(plate, DB_PART) || isOfType(plate, DB_SURFACING) ? models().SplitByPolygon(plate, line) : refuseType();
}

int SplitRebar(int bars, const Vector_c& start, const Vector_c& end) {
    return isOfType(bars, DB_REBAR) ? models().SplitRebar(bars, start, end) : refuseType();
}

int CombineMembers(const Ids_t& members) {
    int code = 0;
    // Runs before the count is tested, so the validator's reason is reported even for a single
    // member or none.
    if (!int_command_validator_Validate(funCommandValidator_c::COMBINE, members, code)) {
        cmdCheckEditableObjects(code);
        return 0;
    }
    if (members.size() < 2) return 0;
    if (isOfType(members[0], DB_PART)) return combineParts(members);
    return isOfType(members[0], DB_REBAR) ? combineBars(members) : 0;
}

int SelectParents(const Ids_t& objects) {
    selt_unselect_all();
    int selected = 0;
    for (const int id : objects) {
        const int father = models().GetFather(id);
        // An object that is its own father has nothing above it and is skipped, but a component in
        // that position is selected itself.
        const bool isComponent = IsComponentType(models().dbGetObjectType(id));  // a click gives it in place of what it has made
        if (father && (father != id || isComponent))
            selected += selt_select_object(SELT_ADD, father, 0, sel_get_object_select_type(father));
    }
    // Told once at the end, and also when no parent was found, because the former selection is
    // gone by then.
    sel_notify_listeners();
    return selected;
}

int ShowAddedMaterial(const Ids_t& parts) {
    const int view = wrld_get_current_world();
    int isDrawn = 0;
    for (const int part : parts)
        for (const int added : models().GetChildren(part, DB_ADDMATERIAL)) {
            // The visibility status is set before plotting, so that material hidden earlier counts
            // as shown when it is drawn.
            drVisibilityStatusObjectShown(view, added, 0);
            isDrawn |= io_plot_object_in_view_now(view, added, 0);
        }
    return isDrawn;
}

int FindDistantObjects() {
    const std::string list = tool_create_full_filename(db_get_project_directory_name(), "distantobjectidlist");
    if (!models().WriteDistantObjects(list)) {
        msgShowByMode("info", "no_distant_objects_found", msgPrompt);
        return 0;
    }
    DisplayTextFile(list, true);
    return 1;
}
