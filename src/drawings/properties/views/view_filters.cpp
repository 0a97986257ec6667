/*
 * Gives views and drawings the rule texts that decide what is shown, with ofNeighbours choosing
 * between the two filters throughout. gr_view_set_filter changes one view object and leaves
 * storing to its caller; gr_view_filter_to_selected applies it to the selection, stores the views
 * and updates the drawing once. For the settings of a drawing, confirmChange first settles what
 * becomes of views with filters of their own.
 */
#include "drawings/properties/views/view_filters.h"

#include <algorithm>

#include "dialogs/questions/questions.h"
#include "drawings/selection/selection_info.h"
#include "fundora/log.h"
#include "plana/drawings.h"
#include "plana/view_filters.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

int depthOf(const grclaView_c& view) {  // how many views lie around it
    int depth = 0;
    // A view without a parent has depth 0, one inside it 1, the next 2. The limit of 100 ends the
    // loop should parents ever form a circle.
    for (int parent = view.GetParent(); parent && depth < 100; ++depth) {
        const auto above = plana().GetViewObject(parent, 0);
        parent = above ? above->GetParent() : 0;
    }
    return depth;
}

bool confirmChange(bool ofNeighbours) {
    constexpr int notAsked = DR_VIEW_KEY_PLAN | DR_VIEW_KEY_PLAN_CONTAINER | DR_VIEW_SINGLE_PART | DR_VIEW_SINGLE_PART_2;
    auto views = gr_drawing_views_in_order();
    // What remains are views with a filter of their own; if there are none, the change needs no
    // question.
    std::erase_if(views, [&](const auto& view) { return view->IsKind(notAsked) || drawings::followsFilter(view->Fields(), ofNeighbours); });
    if (views.empty()) return true;
    const int answer =
        diaAskWithButtonSet("albl_Confirm_Filter_Change", "albl_Confirm_Filter_Changed_Message", diaButtonsYesNoCancel, nullptr, "warning");
    if (answer == diaAnswerYes)
        for (const auto& view : views) {
            drawings::setFollowsFilter(*view, ofNeighbours, true);
            qzAssert(view->Modify(), "Updated");
        }
    // After No the drawing still gets its new filter and the views keep theirs; any other answer
    // but Yes stops the change.
    return answer == diaAnswerYes || answer == diaAnswerNo;
}

}  // namespace

std::vector<std::unique_ptr<grclaView_c>> gr_drawing_views_in_order() {
    std::vector<std::pair<int, std::unique_ptr<grclaView_c>>> found;
    for (const int id : plana().GetObjectIds(GR_O_DRAWING_VIEWS))
        if (auto view = plana().GetViewObject(id, 0); view && view->IsValid() && view->GetKind() != GR_V_CONTAINER) {
            const int depth = depthOf(*view);
            found.emplace_back(depth, std::move(view));
        }
    // Stable, so views of equal depth stay in the order of their ids as delivered.
    std::ranges::stable_sort(found, {}, [](const auto& each) { return each.first; });
    std::vector<std::unique_ptr<grclaView_c>> views;
    for (auto& each : found) views.push_back(std::move(each.second));
    return views;
}

bool gr_view_set_filter(const std::string& rules, bool ofNeighbours, bool onlyFollowing, grclaView_c& view) {
    // A text equal to the present one changes nothing, so a view that follows its drawing is not
    // detached by it.
    if ((onlyFollowing && !drawings::followsFilter(view.Fields(), ofNeighbours)) || drawings::filterOf(view, ofNeighbours) == rules)
        return false;
    drawings::setFilter(view, ofNeighbours, rules);
    if (!onlyFollowing) drawings::setFollowsFilter(view, ofNeighbours, false);
    return true;
}

bool gr_view_filter_to_selected(const std::string& rules, bool ofNeighbours) {
    bool isChanged = false;
    for (const drSelected_s& item : grseSelectionInfo_c().Items()) {
        const auto view = item.type == GR_O_DRAWING_VIEWS ? plana().GetViewObject(item.id, 0) : nullptr;
        if (view && gr_view_set_filter(rules, ofNeighbours, false, *view)) isChanged |= view->Modify();
    }
    if (isChanged) plana().Update();
    return isChanged;
}

bool gr_drawing_set_filter(const std::string& rules, bool ofNeighbours, drDrawing_s& drawing) {
    int& filter = ofNeighbours ? drawing.neighbour_filter : drawing.filter;
    // Equal rules are sorted out first, so the user is not asked about a change that is none.
    if (plana().GetFilterText(filter) == rules || !confirmChange(ofNeighbours)) return false;
    filter = plana().StoreFilter(0, rules);
    return true;
}
