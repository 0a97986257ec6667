// Changes to the selected and picked objects of a drawing, and small tools of the drawing editor.

#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "commands/dialog_picks.h"
#include "commands/drawing/drawing_change.h"
#include "commands/drawing/object_kinds.h"
#include "commands/model/command_dialogs.h"
#include "commands/model/picks.h"
#include "dialogs/frame/status_bar.h"
#include "drawings/editor/alignment.h"
#include "drawings/editor/copy_move_dialogs.h"
#include "drawings/production/master_drawings.h"
#include "drawings/properties/rebar_location.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/process.h"
#include "model/operations/inquiry.h"
#include "openapi/drawings/plugins/drawing_plugins.h"
#include "openapi/plugins/plugin_dialogs.h"
#include "os/path.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

void updateAfter(int isDone) {
    if (isDone) plana().Update();
}

// Dividing -----------------------------------------------------------------------------------------------------------------------------

int32_t divideCount = 7;  // as last accepted

int acmd_grDivideCB() {
    if (kit_dad_displaydialog("grDivide", "gr_divide", nullptr) != FNK_ERROR_OK || kit_dad_setcurrentdialog("grDivide") != FNK_ERROR_OK)
        return 0;
    // Goes to the current dialog, which is why the dialog is made current above; if that fails, no
    // field is touched.
    kit_dad_setfieldvalue("divide_number", &divideCount);
    kit_dad_selectfield("divide_number");
    return 0;
}

// False when the field can't be read or holds less than 2, the smallest number of parts.
// divideCount then keeps the last accepted value, which the dialog shows next time.
bool readDivideCount() {
    int32_t count = 0;
    if (kit_dad_getfieldvalue("divide_number", &count) != FNK_ERROR_OK) return false;
    if (count < 2) {
        msgShowMessageDialog("dialog_err", "too_few_parts");
        return false;
    }
    divideCount = count;
    return true;
}

int acmd_grDivideApplyPCB() {
    // Apply only stores the number. A refused one has been reported by then, so the answer isn't
    // needed.
    readDivideCount();
    return 0;
}

int acmd_grDivideOKPCB() {
    if (!readDivideCount()) return int(FNK_ERROR_REFUSED);  // the dialog stays
    // Lasts until the function returns and so covers the update as well.
    const grseHighlightPause_c pause;
    updateAfter(plana().DivideSelected(divideCount));
    return 0;
}

// Splitting, trimming, copying, moving -------------------------------------------------------------------------------------------------

int acmd_grSplitObject(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const Vector_c point = picks.Point(1);
    return acmd_gr_change(picks, [&] { return plana().SplitObject(view, point); });
}

int acmd_grTrimObject(acmd_context_t* context) {
    Picks_c picks(context);
    // Pick 1 holds the cutting edges, possibly several; pick 2 gives the object to trim and the
    // point on it. This doesn't go through acmd_gr_change because pick 1 has to survive the
    // command.
    const Ids_t cutters = picks.Objects(1);
    const int object = picks.Object(2);
    const Vector_c point = picks.Point(2);
    if (!picks.AreThere()) {
        picks.Clear();
        return 0;
    }
    acmd_context_truncate(*context, 2);  // the next object is cut at the same edges
    // Read before the trimming, as acmdTellOfIdleCommand needs the state from before it when
    // nothing was trimmed.
    const int told = acmdToldSoFar();
    const grseHighlightPause_c pause;
    if (plana().TrimObject(object, point, cutters))
        plana().Update();
    else
        acmdTellOfIdleCommand(told);
    return 0;
}

template <auto Change>
void changeByTwoPoints(Picks_c& picks, acmd_context_t* context, bool keepsFirst) {
    // Copied into locals because the picks are cleared or cut back before the change uses them.
    const int view = picks.View(1), secondView = picks.View(2);
    const Vector_c from = picks.Point(1), to = picks.Point(2);
    if (!picks.AreThere()) {
        picks.Clear();
        return;
    }
    // Copying many times keeps pick 1, so each further point makes another copy from the same base
    // point. In the other cases the next copy or move starts with two new picks.
    keepsFirst ? static_cast<void>(acmd_context_truncate(*context, 2)) : picks.Clear();
    drSelection_t objects;
    grseGetSelectedItems(objects);
    const int told = acmdToldSoFar();
    const grseHighlightPause_c pause;
    // What a failed copy or move did halfway is taken back, and the user is told instead of the
    // drawing being updated.
    const bool isDone = acmd_gr_try([&] { return (plana().*Change)(objects, from, view, to, secondView); });
    isDone ? plana().Update() : acmdTellOfIdleCommand(told);
}

template <bool ManyTimes>
int copyByTwoPoints(acmd_context_t* context) {
    Picks_c picks(context);
    changeByTwoPoints<&drawings::Drawings_i::CopyObjects>(picks, context, ManyTimes);
    return 0;
}

int acmd_gr_move_objects_by_two_points(acmd_context_t* context) {
    Picks_c picks(context);
    changeByTwoPoints<&drawings::Drawings_i::MoveObjects>(picks, context, false);
    return 0;
}

int showForPicks(const char* dialog) {
    // Without a dialog the command is neither tied to it nor sent on. The tie has to come after
    // the display, because the dialog is looked up by name.
    if (!grDisplayCopyMoveDialog(dialog)) return 0;
    acmdEndCommandWithDialog(dialog);
    kit_das_settransitioncase("DIALOG_VISIBLE");
    return 0;
}

int acmd_grDisplayCopyMirrorDialog() { return showForPicks("grCopyMirror"); }
int acmd_grDisplayCopyRotateDialog() { return showForPicks("grCopyRotate"); }
int acmd_grDisplayMoveMirrorDialog() { return showForPicks("grMoveMirror"); }
int acmd_grDisplayMoveRotateDialog() { return showForPicks("grMoveRotate"); }

int acmd_grUpdateCopyMoveMirrorDialog(acmd_context_t* context, void*, const char* mode) {
    Picks_c picks(context);
    const int view = picks.View(1), secondView = picks.View(2);
    const Vector_c from = picks.Point(1), to = picks.Point(2);
    // Mirroring needs two points, each with its own view, as the picks may lie in different ones.
    return picks.Do([&] { gr_move_copy_rotate_mirror(from, view, &to, secondView, mode); });
}

int acmd_grUpdateCopyMoveRotateDialog(acmd_context_t* context, void*, const char* mode) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const Vector_c centre = picks.Point(1);
    // Turning needs only a centre; null and 0 stand in the places of the second point and its
    // view.
    return picks.Do([&] { gr_move_copy_rotate_mirror(centre, view, nullptr, 0, mode); });
}

// Objects of the model behind those of the drawing -------------------------------------------------------------------------------------

int acmd_grInquireObject(acmd_context_t* context) {
    int id;
    // False doesn't have to mean that nothing was picked: with several objects id is the first,
    // which is shown together with a message saying so.
    const bool isOne = acmd_context_get_object(context, 1, id);
    // An object with a counterpart in the model is inquired there, one without brings a message,
    // and id 0 does neither. The picks are cleared in each case.
    if (const int object = id ? plana().GetModelObject(id) : 0) {
        // The model's database is opened for the inquiry alone; the scope ends with this
        // statement.
        if (const drawings::DatabaseScope model("Model"); model) InquireObject(object, 0);
        if (!isOne) msgShowNumbered(msgFirstOfSeveralShown, msgPrompt);
    } else if (id) {
        msgShowByMode("drawing", "stands_for_nothing_in_the_model", msgPromptAndBell);
    }
    Picks_c(context).Clear();
    return 0;
}

int acmdSelectPickedDrawingPart(acmd_context_t* context, void*, const char* type) {
    Ids_t ids;
    acmd_context_get_objects(context, 1, ids);
    // The list is tested for being empty before front() is used. Only the first object is looked
    // at, and a null type counts as one that doesn't fit.
    const bool isRebar = std::string_view(type ? type : "") == "DB_REBAR" && !ids.empty() &&
                         plana().GetModelObjectKind(plana().GetModelObject(ids.front())) == GR_K_REBAR;
    Picks_c(context).Clear();
    if (!isRebar) {
        kit_das_settransitioncase("DIFFERENT_OBJECT_TYPE");
        return 0;
    }
    // The earlier selection goes first, so that the picked part is the only one selected.
    selt_unselect_all();
    selt_select_object(SELT_ADD, ids.front(), 0, GR_O_DRAWING_PART);
    diaSetSelectedCountStatus(0);
    return 0;
}

int acmdCustomizeRebarLocationInGroup(acmd_context_t* context, void*, const char* command) {
    Vector_c point;
    const bool isPicked = acmd_context_get_point(context, 1, point);
    Picks_c(context).Clear();
    // Runs with a picked point, or for REFRESH without one. Any other command without a pick does
    // nothing but clear the picks.
    if (isPicked || std::string_view(command ? command : "") == "REFRESH") updateAfter(gr_customize_rebar_location(point, command));
    return 0;
}

template <bool AsAssembly, bool ForView>
int selectForFilter(acmd_context_t* context) {
    // The context may be null, and then there is no pick to take objects from.
    if (context) acmd_gr_model_objects_of_pick(AsAssembly, *context, ForView);
    return 0;
}

// Plug-ins and tools -------------------------------------------------------------------------------------------------------------------

int acmdCreateDrawingPlugin(acmd_context_t*, void*, const char* plugin) {
    std::string dialog;
    // Without a parameter, or when no plug-in has that name, nothing is loaded or run. On success
    // dialog holds the name under which the values are kept.
    if (!plugin || !grpluGetPluginName(plugin, dialog)) return 0;
    // Comes before the run, so that the plug-in finds the values of its dialog loaded.
    dotdiaLoadPluginDialogValues(dialog.c_str());
    grpluRunPlugin(plugin);
    return 0;
}

int acmdDisplayDrawingPluginDialog(acmd_context_t*, void*, const char* plugin) {
    acmd_display_command_dialog("ail_create_drawing_plugin", plugin);
    return 0;
}

int acmdExplodeSelectedDrawingPlugins() {
    bool isExploded = false;
    for (const drSelected_s& item : grseSelectionInfo_c().Items()) {
        if (item.type == GR_O_PLUGIN) {
            grseClearSelection();
            // Once true it stays true, so one plug-in that can't be exploded doesn't prevent the
            // update for the others. The call is made for each plug-in, as |= doesn't stop early.
            isExploded |= grpluExplodePluginObject(item.id);
        } else {
            msgShowByMode("idle", "ExplodeDrawingPlugins", msgPromptAndBell);
        }
    }
    if (isExploded) grseClearSelection();
    updateAfter(isExploded);
    return 0;
}

int acmdMasterDrawingCatalog() {
    gr_open_master_drawing_catalog();
    return 0;
}

// Another program aligns the selected nodes.
int acmdRunAlignmentMacro(const char* method) {
    struct Method_s {
        std::string_view name, argument;
    };
    static constexpr Method_s methods[] = {{"AlignBottom", "ALIGNMENTMETHOD=BOTTOM"},
                                           {"AlignCenter", "ALIGNMENTMETHOD=CENTER"},
                                           {"AlignLeft", "ALIGNMENTMETHOD=LEFT"},
                                           {"AlignMiddle", "ALIGNMENTMETHOD=MIDDLE"},
                                           {"AlignRight", "ALIGNMENTMETHOD=RIGHT"},
                                           {"AlignTop", "ALIGNMENTMETHOD=TOP"},
                                           {"EqualHorizontalDistance", "ALIGNMENTMETHOD=HORIZONTAL"},
                                           {"EqualVerticalDistance", "ALIGNMENTMETHOD=VERTICAL"}};
    // Stays empty for a method that isn't in the table. "AlignTop" gives "ALIGNMENTMETHOD=TOP" for
    // the program, while gr_align_selected below gets "AlignTop" itself.
    std::string_view argument;
    for (const Method_s& known : methods)
        if (method && known.name == method) argument = known.argument;
    const std::string program = optOptions_c::Get().GetString("QZBIN") + "\\applications\\Vorsk\\Drawings\\NodeAlignment.exe";
    // When the program isn't there, the selection is aligned in this process, and the drawing is
    // updated only if that changed something.
    if (method && !os::FindPath(program)) {  // a firm may have its own
        const grseHighlightPause_c pause;
        updateAfter(gr_align_selected(method));
        return 0;
    }
    tools::StartProgram(program, argument);
    return 0;
}

}  // namespace

DA_CALLBACK(acmd_grDivideCB);
DA_CALLBACK(acmd_grDivideApplyPCB);
DA_CALLBACK(acmd_grDivideOKPCB);
DA_CALLBACK(acmd_grSplitObject);
DA_CALLBACK(acmd_grTrimObject);
// Both picks are dropped after a copy here; the variant below keeps the first for more copies.
DA_CALLBACK_AS(acmd_gr_copy_objects_by_two_points, copyByTwoPoints<false>);
DA_CALLBACK_AS(acmd_gr_copy_objects_by_two_points_many_times, copyByTwoPoints<true>);
DA_CALLBACK(acmd_gr_move_objects_by_two_points);
DA_CALLBACK(acmd_grDisplayCopyMirrorDialog);
DA_CALLBACK(acmd_grDisplayCopyRotateDialog);
DA_CALLBACK(acmd_grDisplayMoveMirrorDialog);
DA_CALLBACK(acmd_grDisplayMoveRotateDialog);
DA_CALLBACK(acmd_grUpdateCopyMoveMirrorDialog);
DA_CALLBACK(acmd_grUpdateCopyMoveRotateDialog);
DA_CALLBACK(acmd_grInquireObject);
DA_CALLBACK(acmdSelectPickedDrawingPart);
DA_CALLBACK(acmdCustomizeRebarLocationInGroup);
DA_CALLBACK(acmdCreateDrawingPlugin);
DA_CALLBACK(acmdDisplayDrawingPluginDialog);
DA_CALLBACK(acmdExplodeSelectedDrawingPlugins);
DA_CALLBACK(acmdMasterDrawingCatalog);
DA_CALLBACK(acmdRunAlignmentMacro);

// The parts behind the picks become the value of a filter: in its dialog, or in the one of a view.
#define SELECT_FOR_FILTER(name, ...) DA_CALLBACK_AS(name, selectForFilter<__VA_ARGS__>)
// The flags are AsAssembly and ForView, in this order: the Assembly names set the first, the Panel
// names the second.
SELECT_FOR_FILTER(acmdSelectObjectForDrawingFilter, false, false);
SELECT_FOR_FILTER(acmdSelectAssemblyForDrawingFilter, true, false);
SELECT_FOR_FILTER(acmdSelectObjectForDrawingFilterPanel, false, true);
SELECT_FOR_FILTER(acmdSelectAssemblyForDrawingFilterPanel, true, true);
