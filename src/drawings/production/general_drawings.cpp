/*
 * Makes a general arrangement drawing of model views and gathers texts about what it could not
 * show as asked. gr_make_general_drawing() creates the drawing, adds the views in groups with
 * equal filters, stores it and then fills the variables of this file. The other functions turn
 * these, or a search of the model, into messages, so they are called after it. Notes on marks and
 * dimensions pile up over several drawings until they are taken, while the scale note and
 * showsBasesAlone belong to the last one.
 */
#include "drawings/production/general_drawings.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <utility>

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "corpa/records/service_records.h"
#include "dialogs/object/user_attributes.h"
#include "drawings/production/classifier_use.h"
#include "drawings/production/drawing_notes.h"
#include "drawings/properties/drawing_attributes.h"
#include "fundora/log.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/cut_off.h"
#include "plana/drawings.h"
#include "plana/making_progress.h"
#include "plana/other_scale.h"
#include "plana/records.h"
#include "plana/scopes.h"
#include "plana/view_filters.h"
#include "view/selection/filters/view_filters.h"
#include "view/table/e3_view.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The Z axis of the model looks at the viewer.
bool isPlan(int view) {
    applView_t row;
    if (!models().ReadObjectRecord(view, DB_VIEW, row)) return false;
    // Both the view system and the display system have to pass, so a plan that is displayed turned
    // over or tilted does not count.
    for (const geoTransformation_t* system : {&row.view_system, &row.display_system}) {
        // The difference of two transformed points drops the shift and leaves the direction. A
        // turn about Z keeps (0, 0, 1); a view from below gives (0, 0, -1), at distance 2. The
        // tolerance of 0.01 allows about half a degree.
        const Vector_c up = geometry::TransformPoint(system->toLocal, {0, 0, 1}) - geometry::TransformPoint(system->toLocal, {});
        if (geometry::Distance(up, {0, 0, 1}) > 0.01) return false;
    }
    return true;
}

// A plan of anchor bolts shows one view, from above.
bool mayShow(const std::vector<int>& views) {
    // The order of the tests matters: views[0] is read only when there is exactly one view.
    const char* message = views.empty()       ? "cannot_create_empty_anchor_bolt_plan_drawing"
                          : views.size() > 1  ? "anchor_bolt_plan_too_many_views"
                          : !isPlan(views[0]) ? "anchor_bolt_plan_not_xy_plane_view"
                                              : nullptr;
    if (message) msgShowMessageDialog("drawing", message);
    return !message;
}

// Either all names or only the first, never a cut text. Two names of 30 characters make 62 with
// the separator and stay; three make 94, so the first stands alone. Without views the result is
// empty and front() is not reached.
std::string namesOf(const std::vector<int>& views) {
    constexpr size_t longest = 80;  // as in the dialog; more could not be read in the title block
    std::string names;
    for (const int view : views) names += (names.empty() ? "" : ", ") + plana().GetViewName(view);
    return names.size() > longest ? plana().GetViewName(views.front()) : names;
}

std::string filterOfModelView(int view) {
    std::string rules;
    return sel_get_view_filter_text_for_drawing(view, rules) ? rules : std::string();
}

// Each filter is put in parentheses and the two are joined with "&&": "A or B" and "C" become "(A
// or B) and (C)". Without the parentheses the joint could bind to B alone. If one has no enabled
// rows, the text of the other is returned unchanged.
std::string forWhatPassesBoth(const std::string& one, const std::string& other) {
    ObjectGroupRules_t both;
    for (const std::string* text : {&one, &other}) {
        ObjectGroupRules_t rows = sel_rules_from_text(*text);
        // Disabled rows go first, so that the parentheses and the joint land on rows that take
        // effect.
        std::erase_if(rows, [](const ObjectGroupRule_s& row) { return !row.isEnabled; });
        if (rows.empty()) return text == &one ? other : one;
        ++rows.front().openParentheses;
        ++rows.back().closeParentheses;
        rows.back().joint = "&&";
        both.insert(both.end(), rows.begin(), rows.end());
    }
    return sel_rules_to_text(both);
}

// Each shows what the filter of the model view lets through, and that of the drawing.
bool addModelViews(const std::vector<int>& views) {
    // Only neighbours with the same filter are added together, which keeps the order of the views.
    // Filters X, X, Y, X give three calls with two, one and one view.
    for (auto first = views.begin(), next = first; first != views.end(); first = next) {
        const std::string rules = filterOfModelView(*first);
        next = std::find_if(first + 1, views.end(), [&](int view) { return filterOfModelView(view) != rules; });
        grclaView_c pattern;
        plana().PrepareGAView(pattern);
        const std::string ofDrawing = drawings::filterOf(pattern, false), own = forWhatPassesBoth(ofDrawing, rules);
        // The pattern is touched only if the view filter adds something; otherwise it keeps the
        // filter settings it was prepared with.
        if (own != ofDrawing) {
            drawings::setFilter(pattern, false, own);
            drawings::setFollowsFilter(pattern, false, false);
        }
        // Views added before the failure are not taken back; the caller then does not store the
        // drawing.
        if (!plana().AddModelViews({first, next}, pattern)) return false;
    }
    return true;
}

// Emptied at the start of every drawing, so a failed one does not repeat the note of the one
// before.
std::string takenInstead;
bool showsBasesAlone = false;                         // the drawing that was made last, an anchor plan
std::string withoutSmallMarks, withoutAllDimensions;  // views

// The position is carried from one argument to the next, so they fill the text in their order.
std::string textWith(const char* id, const std::vector<std::string>& arguments) {
    std::string text = msgGetText("drawing", id);
    size_t at = 0;
    for (const std::string& argument : arguments) msgPutArgument(text, at, argument);
    return text;
}

std::string logged(const char* id, const std::vector<std::string>& arguments) {
    const std::string text = textWith(id, arguments);
    // Passed as an argument and not as the format, since a view name may contain a percent sign.
    logPrintf(1, "%s\n", text.c_str());
    return text;
}

// Scales are compared as denominators, so a larger number is a smaller picture. With 50 asked for,
// a view at 100 is reported; one at 50.04 is within the margin of 1.001.
std::string scaleInstead(const drDrawing_s& d) {  // of the first view that has another one
    // A chosen scale, or a layout with size_searching_mode set, rules out a proposal for a larger
    // one, and the text then only says that the scale is smaller than asked.
    const bool canGrow = !d.views.main_scale_chosen && !d.layout.size_searching_mode;
    for (const int id : plana().GetViews())
        if (grclaView_c view; view.Select(id) && view.GetKind() == GR_V_MODEL && view.GetScale() > 1.001 * d.views.main_scale) {
            const auto larger = canGrow ? drawings::LargerScaleWithSheet(d.views.main_scale) : std::nullopt;
            const std::string scale = plana().FormatScale(view.GetScale());
            const std::string text = !larger ? textWith("smaller_than_asked", {scale})
                                     : *larger > d.views.main_scale
                                         ? textWith("smaller_than_possible", {scale, plana().FormatScale(*larger)})
                                         : textWith("smaller_than_usual", {scale});
            // The remark on marks is added only if part marks were wanted and the drawing has none
            // at all.
            const bool hasMarks = !d.part_mark.create || !plana().GetObjectIds(GR_O_MARK).empty();
            return hasMarks ? text : text + ' ' + msgGetText("drawing", "no_room_for_marks");
        }
    return {};
}

}  // namespace

std::string gr_scale_taken_instead() { return takenInstead; }

// Counts the parts above the highest named plan of the model. It answers only if that plan is
// among the given views; if a higher plan exists that was not chosen, nothing is said.
std::string gr_left_out_above(const std::vector<int>& views) {
    if (showsBasesAlone) return {};
    std::vector<applView_t> plans = applReadAllViewRows();
    std::erase_if(plans, [](const applView_t& row) { return row.name.empty() || !isPlan(row.id); });
    const auto heightOf = [](const applView_t& plan) { return plan.view_system.toGlobal.t.z; };
    const auto highest = std::ranges::max_element(plans, {}, heightOf);
    if (highest == plans.end() || !std::ranges::count(views, highest->id) || highest->depth_up + highest->depth_down <= 0) return {};
    constexpr double endless = 1e7;
    geometry::Extrema_c above;
    // The search begins 1 above what the plan shows: at height 6000 with 500 shown, from 6501
    // upwards, within the outline of the plan.
    above.min = {highest->box_min.x, highest->box_min.y, heightOf(*highest) + drawings::HeightShownBy(*highest) + 1};
    above.max = {highest->box_max.x, highest->box_max.y, endless};
    if (above.IsEmpty()) return {};
    const std::vector<int> objects = models().ObjectsInBox(above);
    // The box can also return objects of other types, which are not counted.
    const auto parts = std::ranges::count_if(objects, [](int id) { return models().dbGetObjectType(id) == DB_PART; });
    if (!parts) return {};
    return logged("parts_above_plan", {highest->name, std::to_string(parts)});
}

// Looks for main parts in the gap between each chosen plan and the next higher one, and tells
// those that no other chosen view reaches.
std::string gr_left_out_between(const std::vector<int>& views) {
    if (showsBasesAlone) return {};
    std::vector<applView_t> plans = applReadAllViewRows(), others = plans;
    std::erase_if(plans, [](const applView_t& row) { return row.name.empty() || !isPlan(row.id); });
    // The chosen views that are no plans, such as elevations; they may show a part that both plans
    // miss.
    std::erase_if(others, [&views](const applView_t& row) { return isPlan(row.id) || !std::ranges::count(views, row.id); });
    const auto heightOf = [](const applView_t& plan) { return plan.view_system.toGlobal.t.z; };
    std::ranges::stable_sort(plans, {}, heightOf);
    std::string told;
    for (const applView_t& lower : plans) {
        // Plans no more than 1 apart count as the same level. Of 3000, 3000.5 and 6000 the first
        // gets 6000 as its upper one; the sorting makes the first match the nearest.
        const auto isAbove = [&](const applView_t& plan) { return heightOf(plan) > heightOf(lower) + 1; };
        const auto upper = std::ranges::find_if(plans, isAbove);
        // Only the lower plan has to be chosen; the upper one may be any named plan of the model.
        if (upper == plans.end() || !std::ranges::count(views, lower.id)) continue;
        geometry::Extrema_c between;
        // A plan at 3000 showing 500 upwards and one at 6000 reaching 500 down leave 3500 to 5500.
        // If the two ranges meet, the box is empty and the pair is skipped.
        between.min = {lower.box_min.x, lower.box_min.y, heightOf(lower) + drawings::HeightShownBy(lower)};
        between.max = {lower.box_max.x, lower.box_max.y, heightOf(*upper) - upper->depth_down};
        if (between.IsEmpty()) continue;
        std::set<std::string> marks;
        int count = 0;
        for (const int id : models().ObjectsInBox(between)) {
            geometry::Extrema_c box;
            // Only the main part stands for its assembly, so an assembly is counted once. A part
            // that reaches out of the gap above or below is not counted.
            const bool isMain = models().dbGetObjectType(id) == DB_PART && models().GetMainPart(models().GetAssemblyOf(id)) == id;
            if (!isMain || !models().GetExtrema(id, 3, box) || box.min.z < between.min.z || box.max.z > between.max.z) continue;
            const auto isIn = [&box](const applView_t& elevation) {
                // The box is turned into the system of the view, where z is the depth. Only the
                // depth is compared, not the width or height of the view.
                const geometry::Extrema_c own = geometry::TransformBox(elevation.view_system.toLocal, box);
                return own.max.z > -elevation.depth_down && own.min.z < elevation.depth_up;
            };
            if (std::ranges::any_of(others, isIn) || drawings::ShowsWithItsRafter(lower, id)) continue;
            ++count;
            marks.insert(plana().GetPositionText(id, 1));
        }
        if (!count) continue;
        std::string parts = std::to_string(count);
        constexpr size_t most = 5;
        // The set holds each mark once, so seven parts can read "7 (B1, B2)". With more than five
        // marks, or one that is empty, only the number is told.
        if (marks.size() <= most && !marks.contains("")) {
            parts += " (";
            for (const std::string& mark : marks) parts += (parts.ends_with('(') ? "" : ", ") + mark;
            parts += ')';
        }
        told += (told.empty() ? "" : " ") + logged("parts_between_plans", {lower.name, upper->name, parts});
    }
    return told;
}

std::string gr_left_out_beside() {
    std::string names;
    for (const std::string& view : drawings::TakePartsLeftOut()) names += (names.empty() ? "" : ", ") + view;
    return names.empty() ? std::string() : logged("parts_beside_views", {names});
}

std::string gr_left_out_marks() {
    // Taken and emptied in one step, so a second call returns nothing until another drawing adds
    // names.
    const std::string names = std::exchange(withoutSmallMarks, {});
    return names.empty() ? std::string() : logged("no_room_for_small_marks", {names});
}

std::string gr_left_out_dimensions() {
    const std::string names = std::exchange(withoutAllDimensions, {});
    return names.empty() ? std::string() : logged("no_room_for_dimensions", {names});
}

// Returns the id of the stored drawing, or 0. The scopes stand first and so last until the end,
// while the views of the new drawing are still being asked for.
int gr_make_general_drawing(const std::vector<int>& views) {
    const drawings::CreationScope scope;
    const drawings::TableScope tables;
    grStoredDrawingTexts_t stored = gr_stored_drawing_texts(drawings::KIND_GENERAL);
    // The names of the views serve as the first text only if none was stored.
    if (stored.texts[0].empty()) stored.texts[0] = namesOf(views);
    // Comes before the creation, so that the new drawing is made with these settings.
    gratApplyToNewDrawing(drawings::KIND_GENERAL, stored.hasObjectSettings);
    const std::string name = plana().CreateGADrawing(stored.texts);
    const std::unique_ptr<drDrawing_c> properties = plana().GetDrawing();
    showsBasesAlone = properties && properties->Fields().views.IsAnchorPlanDrawing;
    int drawing = 0;
    takenInstead.clear();
    const grDrawingNotesScope_c notes;
    // An empty name means that no drawing was created. Only an anchor plan has to pass mayShow(),
    // which tells the user what is wrong.
    if (!name.empty() && (!showsBasesAlone || mayShow(views))) {
        if (addModelViews(views)) drawing = plana().StoreDrawing(name, 0, drawings::KIND_GENERAL, 0, stored.texts, 1);
        // A cancelled drawing is no failure and is not logged.
        if (!drawing && !drawings::isMakingCancelled()) logPrintf(2, "Failed to store drawing to model.\n");
        if (drawing) uda_apply_to_new_drawing(drawing);
        if (drawing) grNoteViewsBeyondSheet(drawing);
        if (drawing && properties) takenInstead = scaleInstead(properties->Fields());
        const auto add = [](std::string& names, const std::vector<std::string>& views) {
            for (const std::string& view : views) names += (names.empty() ? "" : ", ") + view;
        };
        // Added to what earlier drawings left, so one message can cover a whole series.
        if (drawing) add(withoutSmallMarks, drawings::ViewsWithoutSmallMarks());
        if (drawing) add(withoutAllDimensions, drawings::ViewsWithoutAllDimensions());
    }
    return drawing;
}
