/*
 * Carries out menu commands of the drawing editor: adding, placing and renumbering views, marking
 * and dimensioning selected parts, renumbering and repairing drawings, and switching what is
 * displayed. Most commands gather ids from the selection or the drawing, change the objects
 * through the shared drawings interface and report in the status line. Commands that change
 * records across drawings commit at the end, and the others leave that to their surroundings.
 * Renumbering goes through the objects in order, so that new numbers follow the old sequence.
 */
#include "drawings/editor/menu_commands.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "dialogs/questions/question.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/output/former_prints.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "model/operations/check_options.h"
#include "plana/cast_units.h"
#include "plana/drawings.h"
#include "plana/making/details.h"
#include "plana/records/list_entry.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

void tell(const char* label) { diaPrintStatusMessage(diaGetLabelText(label), nullptr); }

// Keeps the order of the selection and takes just the ids whose type is in the list. An empty
// result is left to the callers to deal with.
std::vector<int> selectedOf(std::initializer_list<int> types) {
    std::vector<int> ids;
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        if (std::ranges::count(types, item.type)) ids.push_back(item.id);
    return ids;
}
std::vector<int> selectedParts() { return selectedOf({GR_O_DRAWING_PART, GR_O_DRAWING_PART_WELD}); }

}  // namespace

// --- Views

namespace {

// A long part is shortened in other views, and in this one as long as it is.
void fitOnSheet(int viewId) {
    const drFrame_s frame = plana().GetViewFrame(viewId);
    const auto view = plana().GetViewObject(viewId, 0);
    const auto sheet = plana().GetSheet();
    double width = 0, height = 0;
    if (!view || !sheet || !sheet->GetSize(width, height)) return;
    constexpr double share = 0.5;  // of the sheet
    // The smallest scale at which the frame takes up half the sheet in its tighter direction. At
    // scale 10 a frame 840 wide and 100 high on a sheet of 420 by 297 is twice too wide: 10 * 2 /
    // 0.5 = 40.
    const double least = view->Fields().scale * std::max(frame.width / width, frame.height / height) / share;
    constexpr int usual[] = {5, 10, 15, 20, 25, 30, 40, 50, 75, 100, 150, 200, 250, 500};
    const auto scale = std::ranges::find_if(usual, [least](int s) { return s >= least; });
    // least * share is the scale at which the view would just fill the sheet. If the present scale
    // reaches that, here 20, the view fits already and stays as it is. It also stays if even the
    // largest usual scale is too small.
    if (least * share <= view->Fields().scale || scale == std::end(usual)) return;
    view->SetScale(*scale);
    view->Modify();
    plana().PlaceView(view->GetWorld());
}

}  // namespace

int gr_add_named_view(const char* name) {
    const int drawing = plana().GetActiveDrawingId();
    const int kind = plana().GetDrawingKind(drawing);
    const auto views = std::make_unique<gr_view_at_t>();
    gr_copy_view_attrib(views.get());
    // With 0 as the mark for "not yet found", the first view that has a scale supplies it. On a
    // drawing without views 0 is passed on.
    views->view_scale = 0;  // the sheet may have asked for another than the settings name: that of the views beside it
    for (const int id : plana().GetViews())
        if (const auto view = plana().GetViewObject(id, 0); view && !views->view_scale) views->view_scale = view->Fields().scale;
    int made = 0;
    const bool isMade = plana().AddNamedView(name, drawing, nullptr, views.get(), kind, 0, nullptr, made);  // as the drawing itself is set
    if (isMade && std::string_view(name) == "3d") fitOnSheet(made);
    return isMade;
}

int gr_place_selected_views() {
    bool hasRoom = true;
    // &= does not stop at the first view without room, so the remaining ones are still placed and
    // the message comes once.
    for (const int view : selectedOf({GR_O_DRAWING_VIEWS})) hasRoom &= plana().PlaceView(plana().GetWorldOfView(view));
    if (!hasRoom) msgShowInfo("info", "no_room_for_views");
    return 1;
}

namespace {

// A name that was given by the count, from whatever letter or number the drawing begins with, counts on; the user's own stays.
std::string renumbered(const std::string& name, int before, int now) {
    // Counts as a number only if the whole name is one and it does not lie below the old group.
    // The distance to the group is kept: "5" with group 2 becoming 3 turns into "6".
    if (int number = 0;
        std::from_chars(name.data(), name.data() + name.size(), number).ptr == name.data() + name.size() && number >= before)
        return std::to_string(number + now - before);
    // The same for letters: a name equal to the text of group before + 2 becomes the text of now +
    // 2. A name that matches none of the 26 is the user's own.
    for (int first = 0; first < 26; ++first)
        if (plana().GetCutGroupText(before + first) == name) return plana().GetCutGroupText(now + first);
    return name;
}

// The pointer to member says which text field of the mark to change. Marks are found by the id of
// their view and not by their letter, so two views can swap letters in one pass without mixing up
// their marks.
template <class Mark>
void renumberMarks(int view, std::string Mark::*name, int before, int now) {
    for (const int id : plana().GetObjectIds(Mark().type)) {
        Mark mark;
        if (!plana().ReadRecord(id, mark) || mark.made_view != view) continue;
        mark.*name = renumbered(mark.*name, before, now);
        plana().WriteRecord(mark);
    }
}

template <class Mark>
bool isMarked(int view) {
    return std::ranges::any_of(plana().GetObjectIds(Mark().type), [view](int id) {
        Mark mark;
        return plana().ReadRecord(id, mark) && mark.made_view == view;
    });
}

}  // namespace

// Sections and details are counted each, in the order of their views. Copies of one are called like it. Views from other drawings keep
// their letters: the marks stand there.
int gr_renumber_section_views() {
    int sections = 0, details = 0;
    // From kind and old group to the new group. Sections and details have separate entries, as the
    // same group number can occur in both.
    std::map<std::pair<bool, int>, int> counted;
    for (const int id : plana().GetViews()) {
        const auto view = plana().GetViewObject(id, 0);
        const int before = view ? view->GetCutGroup() : 0;
        if (!before || view->Fields().father_drawing) continue;
        const bool isSection = view->IsSectionView();
        // Both are references: setting them updates the counter of the kind and the map entry. An
        // old group met for the first time gets an entry of 0, which means not yet counted.
        int &last = isSection ? sections : details, &now = counted[{isSection, before}];
        // A view with a mark of its own gets a new group, while an unmarked copy takes over the
        // one given last to its old group. Sections of groups 3, 3 and 5, the second without
        // marks, thus get the first, the first and the second group that nextCut hands out.
        if (!now || isMarked<drSectionMark_s>(id) || isMarked<drDetailMark_s>(id))
            now = last = drawings::nextCut(isSection ? GR_V_SECTION : GR_V_GRABBED, last);
        if (now == before) continue;
        logPrintf(1, "%d Changed cut group from %s to %s\n", view->GetWorld(), plana().GetCutGroupText(before).c_str(),
                  plana().GetCutGroupText(now).c_str());
        view->SetCutGroup(now);
        view->SetName(renumbered(view->GetName(), before, now));
        view->Modify();
        // Both kinds of mark are tried, since either may point to this view.
        renumberMarks(id, &drSectionMark_s::label_text, before, now);
        renumberMarks(id, &drDetailMark_s::text, before, now);
    }
    return 1;
}

// --- Parts

int gr_create_marks_for_selected(const char* parameter) {
    const std::vector<int> parts = selectedParts();
    if (parts.empty()) {
        tell("albl_No_parts_selected");
        return 0;
    }
    plana().CreateMarks(parts, parameter);
    return 0;
}

namespace {

int countAsAdditional(const std::vector<int>& parts, bool on) {
    int count = 0;
    for (const int id : parts) {
        const auto part = plana().GetPart(id);
        // Passes over parts that are not neighbours and those already in the wanted state, so
        // neither adds to the count.
        if (!part || !part->Fields().neighbour || drawings::isAdditional(part->Fields()) == on) continue;
        grseUnselectObject({id, 0, GR_O_DRAWING_PART});  // it is counted as what it was
        count += drawings::SetAdditional(part->Fields().model, on);
    }
    plana().Update();
    // Nothing changed, either because nothing was selected or because no part was suitable. The
    // message says which parts the command works on.
    if (!count) tell(on ? "albl_Select_neighbour_parts" : "albl_No_additional_cast_units");
    return count;
}

}  // namespace

int gr_insert_additional_cast_unit() { return countAsAdditional(selectedOf({GR_O_DRAWING_PART}), true); }
int gr_remove_additional_cast_unit(const char* which) {
    // The null check has to come first, as a string_view must not be made from a null pointer.
    const bool isAll = which && std::string_view(which) == "all";
    return countAsAdditional(isAll ? plana().GetObjectIds(GR_O_DRAWING_PART) : selectedOf({GR_O_DRAWING_PART}), false);
}

int gr_part_to_grid_dimensioning(int directions) {
    const std::vector<int> parts = selectedParts();
    if (parts.empty()) {
        tell("albl_No_parts_selected");
        return 0;
    }
    const bool isDone = plana().DimensionPartsToGrid(parts, directions);
    // The display is updated whether or not the dimensions could be made.
    plana().Update();
    return isDone;
}

// --- The list of drawings

int gr_renumber_ga_drawings(int kind) {
    const drawings::DatabaseScope model("Model");
    if (!model) return 0;
    // Renumbering gives many drawings a new key, so it is refused before anything is read if the
    // model is shared.
    if (models().IsMultiUser()) {
        tell("albl_Cannot_renumber_drawings_in_multiuser_mode");
        return 0;
    }
    struct Numbered_s {
        db_drawing_c_tag entry;
        int number;
    };
    // Has the same name as the namespace. Before :: only namespaces and types are looked up, so
    // drawings::KIND_MULTI still means the constant.
    std::vector<Numbered_s> drawings;
    for (const int id : plana().GetAllDrawingIds()) {
        db_drawing_c_tag entry;
        if (!plana().ReadDrawingEntry(id, entry) || entry.kind != kind) continue;
        // The number is what follows the last bracket of the key, and atoi stops at the closing
        // one. A key without a bracket is left out and keeps its name.
        if (const size_t at = entry.key.rfind('['); at != std::string::npos)
            drawings.push_back({entry, std::atoi(entry.key.c_str() + at + 1)});
    }
    // Stable, so that drawings with equal numbers stay in the order in which they were listed.
    std::ranges::stable_sort(drawings, {}, &Numbered_s::number);
    const std::string prefix = kind == drawings::KIND_MULTI ? "M   [" : "G   [";
    std::set<std::string> changed;                                // keys that had, or have now, another drawing
    // Numbers 2, 5 and 6 become 1, 2 and 3: the first gives up 2 before the second takes it. Going
    // from large to small would run into keys still in use.
    for (int number = 1; const Numbered_s& drawing : drawings) {  // a smaller number is free by then
        const std::string key = prefix + std::to_string(number++) + ']';
        if (key == drawing.entry.key) continue;
        plana().ReRegisterDrawing(drawing.entry.id, key, kind);
        changed.insert({drawing.entry.key, key});
    }
    if (changed.empty()) {
        tell("albl_No_GA_drawings_needed_renumbering");
        return 0;
    }
    models().CommitChanges();
    // Only the folder of this file name is used. changed holds both old and new keys, because
    // prints under either may show a drawing that now has another name.
    const std::string print = plotdip_make_plot_file_name(drawings.front().entry.id, *changed.begin(), false, true);
    const std::string putAside = plotPutAside(tool_get_dir_from_filename(print), changed);
    const std::string text = diaGetLabelText("albl_GA_drawings_were_renumbered");
    diaPrintStatusMessage((putAside.empty() ? text : text + ". " + putAside).c_str(), nullptr);
    return 1;
}

int gr_repair_drawing_links() {
    if (plana().GetEditorMode() != drawings::EDITOR_MODEL) {
        msgClearPrompt();
        msgShowInfoLabel("albl_Drawing_link_repair_tool_not_for_drawing");
        return 0;
    }
    const Ids_t drawings = plana().GetAllDrawingIds();
    // First all links of all drawings are removed, and only then are they built again, so the
    // second pass meets no old ones. Both passes use the list of ids read at the start.
    for (const int drawing : drawings)
        for (const int link : plana().GetLinkedObjects(drawing)) plana().RemoveLink(link);
    // The links are rebuilt in drawing mode. The mode is set back before the commit, since the
    // command is allowed from model mode only.
    gr_set_editor_mode(drawings::EDITOR_DRAWING);
    for (const int drawing : drawings) plana().RepairLinks(drawing);
    gr_set_editor_mode(drawings::EDITOR_MODEL);
    models().CommitChanges();

    diaQuestion_c told;
    told.SetTitle("albl_Drawing_link_repairing_tool");
    told.SetMessage("albl_Drawing_links_are_recreated");
    told.SetSecondText("main_frame");
    told.SetThirdText("win_message");
    told.SetButton1("albl__OK", 1);
    told.Ask();
    return 1;
}

bool gr_repair_invalid_strings() {
    logPrintf(1, "Repairing invalid character strings in drawing...\n");
    const bool hasChanged = plana().RepairInvalidStrings();
    logPrintf(1, hasChanged ? "Invalid character strings found and fixed!\n" : "No invalid character strings found in database.\n");
    tell("albl_Repairing_complete__See_log_file_for_results_");
    return hasChanged;
}

// --- Switches

bool gr_check_option_changed(const char* toggle) {
    int isOn = 0;
    if (!diaGetCheckValue(toggle, &isOn)) return false;
    if (std::string_view(toggle) == "crossing_selection") grseUISelector_ci::Instance()->SetCrossingSelection(isOn);
    ShowCheckOptionStatus(toggle, isOn);
    return false;
}

namespace {

// The method is a template argument, which makes each instance a plain function of its own that
// can serve as a callback. A null item switches nothing and still gives 1.
template <void (drVisualisation_c::*Toggle)()>
int toggle(const char* item) {
    if (item) (plana().Visualisation().*Toggle)();
    return 1;
}

}  // namespace

DA_CALLBACK_AS(acmdToggleVisualizeAnchorSymbols, toggle<&drVisualisation_c::ToggleAnchorSymbols>);
DA_CALLBACK_AS(acmdToggleVisualizeObjectsLeaderLinePoints, toggle<&drVisualisation_c::ToggleLeaderLinePoints>);
DA_CALLBACK_AS(acmdToggleVisualizeBasePoints, toggle<&drVisualisation_c::ToggleBasePoints>);
DA_CALLBACK_AS(acmdToggleVisualizeSymbols, toggle<&drVisualisation_c::ToggleSymbols>);
