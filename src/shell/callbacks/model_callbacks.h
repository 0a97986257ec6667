/*
 * Implements the callback interface of the model library, mostly by passing requests on to
 * functions of other modules. Much of the work is adapting arguments and results: a pointer and a
 * count become a span, some empty texts become null, and where a function's result is not used the
 * answer is a fixed 1 or true. The component and plug-in operations share the buffer behind
 * macroInputBuffer and the list behind macroParamListFree, so one call can fill what a later one
 * reads. A few operations do more, such as reading a component's record or sorting the selection.
 */
#pragma once

// What the model library asks of the system. Each operation leads to the module that serves it.

#include <algorithm>

#include "ambra/attributes.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/messages/status_message.h"
#include "base/plugins/plugin_manager.h"
#include "base/plugins/plugin_runs.h"
#include "catalogs/binding/grid_views.h"
#include "components/master/joint_master.h"
#include "components/master/macro_master.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/connections/connection_dialog.h"
#include "dialogs/object/connections/connection_transfer.h"
#include "dialogs/object/connections/connection_values.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/field_callbacks.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/rebar_warnings.h"
#include "drawings/editor/drawing_commands.h"
#include "drawings/output/plot_devices.h"
#include "groups/schedule_date.h"
#include "misc/objects/component_status.h"
#include "model/components/component_commands.h"
#include "model/components/component_editor.h"
#include "model/components/macro_input.h"
#include "model/operations/clash_check.h"
#include "model/operations/object_creation.h"
#include "openapi/plugins/dialog_events.h"
#include "openapi/plugins/external_design.h"
#include "plana/drawings.h"
#include "reports/content/object_attributes.h"
#include "reports/content/report_creation.h"
#include "reports/inquiry/reference_attributes.h"
#include "shell/views/view_changes.h"
#include "view/drawers/library_objects.h"
#include "view/libio/autosave.h"
#include "view/libio/draw_views.h"
#include "view/libio/highlight.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/drawing_snap.h"
#include "view/selection/filter_values.h"
#include "view/selection/filters/legacy_filters.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

// Has no data members: what lasts from one call to the next lies in the modules behind it. An
// unnamed parameter is there because the interface has it, and its value is ignored.
class ModelCB_c final : public model::ModelCB_i {
    using Text_t = const std::string&;
    using Value_t = model::store::Value_t;

public:
    // Redraw
    int PlotObject(int id, int type, bool boxKnown, const geometry::Extrema_c* box) override {
        // The box counts only when boxKnown is set. Otherwise null goes on even if the caller
        // passed a pointer, so a box that was not filled in is not read.
        return io_request_plot(id, type, boxKnown ? box : nullptr);
    }
    int UnplotObject(int id, int type) override { return io_request_unplot(id, type); }
    int UnplotObjectNow(int id) override { return io_unplot_object(id); }
    // Deleted objects leave the selection first, so that it no longer names them when the buffered
    // drawing is carried out.
    int FlushRedraw() override {
        selt_remove_deleted_objects();
        return PlotBufferFlush();
    }
    bool ShowsNumbers() override { return io_views_depend_on_numbers(); }
    int ExchangeRedrawQueueEnabled(int on) override { return PlotBufferSetEnabled(on); }
    int RedrawObjectsOfRecord(int id) override { return io_replot_object(id); }
    void RedrawObjects() override { io_redraw_model(); }
    int SetComparisonDisplay(int on) override { return io_set_comparison_display(on); }
    int DrawObject(const model::DrawnObject_s& object) override { return drDrawLibraryObject(object); }

    // Views
    int ViewRowChanged(const applView_t* old, const applView_t* now, int mode, int event) override {
        // Here the old row comes first, in WindowRowChanged the new one. Both pointers of a pair
        // have the same type, so the compiler would not notice a swap.
        return applViewTableTrigger(old, now, mode, event);
    }
    int WindowRowChanged(const db_applwindow_s* now, const db_applwindow_s* old) override { return applWindowRowChanged(now, old); }
    void InvalidateViewRecordCache() override { applClearViewRecordCache(); }
    int GetCurrentWorld() override { return wrld_get_current_world(); }
    int GetViewRecord(int world, applView_t& view) override { return wrld_get_view_record(world, view); }
    int GetViewTransformation(int world, geoTransformation_t& system) override { return applGetViewTransformation(world, system); }
    std::vector<int> GetOpenViewIds() override { return applGetOpenViewIds(); }
    int CreateGridPlaneViews(int direction, int grid, const model::GridViewRequest_s& request) override {
        return dia_create_grid_views(direction, grid, request);
    }

    // Components
    int ExecuteJoint(db_joint_c_tag& joint) override { return jts_execute_joint(joint); }
    int RunJointInModel(db_macro_c_tag& macro) override { return jts_build_macro(macro); }
    int ConstructJoint(db_joint_c_tag& joint, int) override {  // what the record has no place for goes into the parameter list
        // The dialog handle is looked up at each call. The list comes from the same function as in
        // MacroParamListFree, so a caller can read there afterwards what did not fit into the
        // record.
        return construct_joint(joint, dia_get_object_dialog_handle("joint"), &macroParamListFree());
    }
    int ApplyJointDialogToJoint(db_joint_c_tag& joint) override { return joint_applied_values_to_record(joint); }
    int ApplyEditorValuesToComponent(int id) override { return dia_apply_macro_attributes(id); }
    int ApplyCurrentPartDialog(int id) override { return dia_apply_surface_treatment_to_object(id); }
    int JointDialogValueToJoint(db_joint_c_tag& joint, Text_t name, int type, const Value_t& value, int) override {
        // The name moves to the front and the last parameter is dropped, while
        // JointDialogValueToModel passes its layer on. This operation works on the record it is
        // given, the other one goes by the id of an object.
        return joint_set_attribute_by_name(name, joint, type, value);
    }
    int JointDialogValueToModel(int id, Text_t name, int type, const Value_t& value, int layer) override {
        return dia_set_joint_attribute(name, id, type, value, layer);
    }
    int LoadObjectAttributes(model::store::Record_s& object, Text_t dialog) override { return ApplyCreationDialog(object, dialog); }
    int SelectJointDialogClass(int number) override { return jointSetComponentDialogClass(number); }
    int IsCustomComponentEditorOpen() override { return jointIsCustomComponentEditorOpen(); }
    int GetEditedCustomComponent() override { return jointGetEditedCustomComponentId(); }
    int GetEditedConnectionId() override { return jointGetKeptOldVersionInstance(); }
    int GetConnectionEditState() override { return jointGetEditedCustomComponentDefinition(); }
    int AddStateFlags(unsigned bits) override { return jointStatusAddBits(bits); }
    // Takes no bits, so a caller cannot take back a single flag with it, although AddStateFlags
    // can add them one at a time.
    int ClearStateFlags() override { return jointStatusReset(); }
    unsigned GetStateFlags() override { return jointStatusGet(); }
    std::string GetStateReason() override { return jointStatusReason(); }
    int AddStateWarning(Text_t key) override { return jointStatusWarn(key); }
    int RunDesignLink(int component, Text_t assembly, Text_t method, bool force) override {
        return RunComponentExternalDesign(component, assembly, method, force);
    }
    int RunDesignLinkQuery(int object, Text_t assembly, Text_t method, bool force) override {
        return RunObjectExternalDesign(object, assembly, method, force);
    }

    // The input of a component. Counts may come from outside: a negative one is none.
    macroInput_t& MacroInputBuffer() override { return macroInputBuffer(); }
    // The point operations below and RunPluginOrMacro work on the shared buffer. A caller
    // therefore clears it before gathering a new input, or points of the previous one may still be
    // in it.
    macroInput_t& MacroInputClear() override { return macroInputClear(); }
    int MacroInputCount(const macroInput_t& input) override { return macroInputCount(input); }
    int MacroInputGet(const macroInput_t& input, int i, macroInputRecord_t& record) override { return macroInputGet(input, i, record); }
    int MacroInputAddPoint(const Vector_c& point) override { return macroInputAddPoint(macroInputBuffer(), point); }
    // Adds to the shared buffer. With n = -1 or a null array the span is empty, so there is
    // nothing to add.
    int MacroInputAddPoints(int n, const Vector_c* points) override { return macroInputAddPoints(macroInputBuffer(), Span(points, n)); }
    // Unlike the point operations, this one writes to the input that the caller names. The two
    // arrays share n but are checked separately: with n = 3 and second null, first has 3 entries
    // and second has none.
    int MacroInputRecordSet(macroInput_t& input, int n, const int* first, const int* second, int kind) override {
        return macroInputRecordSet(input, Span(first, n), Span(second, n), kind);
    }
    // Returns a reference, not a copy. ConstructJoint and LoadPluginAttributeFile hand the list
    // from this same function to others to fill, so values needed for longer should be taken out
    // before those run.
    macroParamList_t& MacroParamListFree() override { return macroParamListFree(); }
    // A null list counts as empty, so a loop from 0 up to the count does not reach the getters.
    // The getters pass pointer and index on as they are and leave any check to the functions
    // behind them.
    int MacroParamListCount(const macroParamList_t* list) override { return list ? static_cast<int>(list->entries.size()) : 0; }
    const char* MacroParamName(const macroParamList_t* list, int i) override { return macroParamGetName(list, i); }
    const char* MacroParamString(const macroParamList_t* list, int i) override { return macroParamGetString(list, i); }
    double MacroParamDouble(const macroParamList_t* list, int i) override { return macroParamGetDouble(list, i); }
    int MacroParamInteger(const macroParamList_t* list, int i) override { return macroParamGetInt(list, i); }
    int MacroParamType(const macroParamList_t* list, int i) override { return macroParamGetType(list, i); }
    // The setters take a reference, so a list must exist, and they address an entry by its name
    // where the getters use an index.
    int MacroParamSetString(macroParamList_t& list, Text_t name, Text_t text) override { return macroParamListSetString(list, name, text); }
    int MacroParamSetDouble(macroParamList_t& list, Text_t name, double value) override {
        return macroParamListSetDouble(list, name, value);
    }
    int MacroParamSetInteger(macroParamList_t& list, Text_t name, int value) override { return macroParamListSetInt(list, name, value); }

    // Plug-ins
    int StartPlugin(Text_t name, const model::PluginArguments_s& arguments) override { return StartPluginByName(name, arguments); }
    int StartPendingPlugin() override { return StartCurrentPlugin(); }
    int RestoreCurrentPlugin() override { return DefinePluginInputCallback(); }
    bool ClearCurrentPlugin() override {
        // No result is looked at, so the true below says only that the call was made.
        ForgetPluginWithInput();
        return true;
    }
    // The input is whatever the shared buffer holds at this moment, so it has to be filled before
    // the call. The numbers before and after the name are ignored.
    int RunPluginOrMacro(int, Text_t name, int) override { return macroRunPluginOrMacro(macroInputBuffer(), name.c_str(), nullptr); }
    // The :: is needed: without it the name would find this member function, which would then call
    // itself without end.
    bool IsPluginName(Text_t name) override { return ::IsPluginName(name); }
    int GetPluginFlag(Text_t name) override { return GetPluginRecordFlag(name); }
    // Reads the component's record by its id and hands out the name in it if that is the name of a
    // plug-in. When no record can be read, or the component is something else, it returns false
    // and leaves the caller's string as it was.
    bool GetObjectPluginName(int id, std::string& name) override {
        db_macro_c_tag component;
        component.id = id;
        // What CreateDbStructCrud returns belongs to the caller. The unique_ptr deletes it on both
        // ways out, the early return included.
        const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
        // The order matters: after a failed read the name in the record means nothing, so it is
        // not tested.
        if (!records->Read(component) || !::IsPluginName(component.name)) return false;
        name = component.name;
        return true;
    }
    bool IsSimplePluginObject(int id) override {
        std::string name;
        // The name is tested only once it has been found. For an object that is not a plug-in the
        // local string stays empty and the answer is false.
        return GetObjectPluginName(id, name) && PluginNameIsSimple(name);
    }
    int LoadPluginAttributeFile(Text_t dialog, Text_t file, int) override {
        // The values go to the shared parameter list, where the MacroParam operations can read
        // them. The last parameter is ignored.
        return dotdiaLoadAttributeFileToStack(dialog, file, macroParamListFree());
    }

    // Selection
    bool SplitFilterValues(Text_t text, std::vector<std::string>& values, int removeQuotes) override {
        // The result is true for whatever text comes in, so a caller has to look into the vector
        // to see if there were values.
        sel_split_filter_values(text, values, removeQuotes);
        return true;
    }
    bool GetViewFilterText(const model::LegacyViewFilter_s& filter, std::string& rules) override {
        return sel_view_filter_text_from_model_record(filter, rules);
    }
    int GetObjectSelectType(int id) override { return sel_get_object_select_type(id); }
    int IsObjectSelected(int id, int sub, int flag) override { return selt_is_object_selected(id, sub, flag); }
    // Fills three parallel arrays: entry i of each belongs to the same selected row. They are
    // ordered by id, and the number returned is the length of each.
    int GetSelectionArrays(std::vector<int>& ids, std::vector<int>& subs, std::vector<int>& types) override {
        drSelection_t rows = sel_get_selected_rows();
        // Stable, so rows of one object keep their order among themselves. Rows with id and sub
        // (7, 2), (3, 1), (7, 1) give the ids 3, 7, 7 and the subs 1, 2, 1; a plain sort could
        // swap the two rows of object 7.
        std::ranges::stable_sort(rows, {}, &drSelected_s::id);
        // The vectors may still hold the entries of an earlier call. Without clearing, these would
        // stand before the new ones and the number returned would not match.
        ids.clear();
        subs.clear();
        types.clear();
        // The names are bound by the order of the members in drSelected_s, not by their names.
        // Changing that order would mix up the arrays, possibly without a compile error.
        for (const auto& [id, sub, type] : rows) {
            ids.push_back(id);
            subs.push_back(sub);
            types.push_back(type);
        }
        return static_cast<int>(rows.size());
    }
    int SelectObject(int mode, int id, int sub, int type) override { return selt_select_object(mode, id, sub, type); }
    int HighlightObjects(std::span<const int> ids, int on) override { return io_highlight_objects(ids, on, 1); }
    double GetSelectionVersion() override { return selt_get_pick_tolerance(); }
    int GetLastPickPoint(Vector_c& point) override { return selt_get_snap_pick_point(point); }

    // Values, reports, files
    bool AskRebarConversion() override { return diaAskRebarConversion(); }
    int CheckUserAttributeChange(int id, Text_t name) override {
        // The change is noted for the type of the object and not for the object itself; the id
        // serves only to find that type.
        od_note_changed_attribute(model::Model_i::Get()->dbGetObjectType(id), name);
        return 1;
    }
    int QueryEnvironmentAttribute(Text_t name) override {
        const environment::envAttributes_c* attributes = environment::Attributes();
        // Without an attributes object the answer is 0. Otherwise the bool becomes 1 or 0.
        return attributes && attributes->IsNumbering(name);
    }
    bool Get4DToolValue(int64_t& seconds) override { return diaGet4DCurrentDate(seconds); }
    int GetObjectAttribute(Text_t name, int id, std::string& text, int& integer, double& real, int& type) override {
        return tplGetObjectAttribute(name, id, text, integer, real, type, 3);
    }
    bool GetReferenceObjectAttributes(int id, int sub, std::map<std::string, std::string>* labels, bool units) override {
        // units and labels change places on the way, and the pointer goes on as it is, null
        // included.
        return io_reference_get_attributes(id, sub, units, labels);
    }
    int GetPlotFileName(int drawing, Text_t name, std::string& file, bool folder) override {
        return gr_plot_file_name_cb(drawing, name, file, folder);
    }
    int CollectClashObjects(std::span<const int> ids, int solidOptions, bool progress, bool allPairs,
                            std::vector<model::ClashRecord_s>& clashes) override {
        return ClashCheckObjectList(ids, solidOptions, progress, allPairs, clashes);
    }
    int CollectObjectsForOperation(int n, const int* ids, int solidOptions, bool progress) override {
        // Only there because the check needs a place for its records. They end with this call, and
        // the caller gets nothing but the number that ClashCheckObjectList returns.
        std::vector<model::ClashRecord_s> clashes;
        // Without a positive count and an array the check is not started at all and the result is
        // 0. Span alone would still start it, with an empty list.
        return n > 0 && ids ? ClashCheckObjectList(Span(ids, n), solidOptions, progress, true, clashes) : 0;
    }
    int AutoSaveModel() override { return io_autosave_requested(); }
    int SetNumberingNotUpToDate() override {
        qzSetReportNumberingNotUpToDate();
        // A fixed 1, as in LoadPlotDevices and several message operations, says that the call was
        // made and not how it went.
        return 1;
    }
    int LoadPlotDevices() override {
        prdb_load_db();
        return 1;
    }
    int CreateReport(int, Text_t form, Text_t file, Text_t scope, Text_t title1, Text_t title2, Text_t title3, bool quiet) override {
        return qzCreateReport(form, file, scope, title1, title2, title3, quiet);
    }
    int ShowReportInListDialog(Text_t file) override { return qzShowReportInListDialog(file.c_str()); }
    std::string FindAttributeFile(Text_t name, Text_t folder, int isToWrite) override {
        // An empty folder is passed as null, which means that none was named. isToWrite = 0 asks
        // for "r", and another value, such as 1, for "w".
        return drawings::Drawings_i::Get()->FindAttributeFile(name, folder.empty() ? nullptr : folder.c_str(), isToWrite ? "w" : "r");
    }

    // Texts and messages
    std::string GetLabelText(Text_t key) override { return kit_das_getstring(key.c_str()); }
    int GetMessageText(Text_t group, Text_t key, std::string& text) override {
        // The text is set whether or not there is a translation. The result tells the two cases
        // apart: 1 if one was found, 0 if the text is what msgGetText gives without one.
        text = msgGetText(group, key);
        return msgLookupTranslation(group, key) != nullptr;
    }
    int ShowInfo(Text_t group, Text_t key) override {
        msgShowInfo(group, key);
        return 1;
    }
    int ShowInfoText(Text_t group, Text_t key, Text_t argument) override {
        msgShowInfoText(group, key, argument);
        return 1;
    }
    int ShowPromptText(Text_t group, Text_t key, Text_t argument) override {
        msgShowPromptText(group, key, argument);
        return 1;
    }
    int ShowNumberedPrompt(int number) override {
        msgShowNumberedPrompt(number);
        return 1;
    }
    int ShowNumberedMessage(int number, int mode) override { return msgShowNumbered(number, mode); }
    int ShowTextByMode(Text_t group, Text_t key, Text_t argument, int mode) override {
        return msgShowTextByMode(group, key, argument, mode);
    }
    int ShowMessageByKey(Text_t group, Text_t key, int isError) override {
        // isError = 0 shows the text as msgInfo, and a nonzero value as msgPromptAndBell.
        return msgShowByMode(group, key, isError ? msgPromptAndBell : msgInfo);
    }
    int PrintStatusMessage(const char* prompt, const char* info) override { return diaPrintStatusMessage(prompt, info); }
    int ShowMessageDialog(Text_t group, Text_t key) override {
        msgShowMessageDialog(group, key);
        return 1;
    }
    int ShowMessage2Dialog(Text_t group, Text_t key, Text_t a, Text_t b, int kind) override {
        msgShowMessage2Dialog(group, key, a, b, kind);
        return 1;
    }
    int DisplayWarning(Text_t frame, Text_t group, Text_t key, Text_t a, Text_t b, int mode) override {
        // The arrays hold pointers into the caller's strings, so they are good for the length of
        // this call only.
        const char *ids[] = {key.c_str()}, *arguments[] = {a.c_str(), b.c_str()};
        // b is looked at first because the arguments go by position. An empty a with b = "x" gives
        // 2, so that "x" stays the second argument; a = "x" alone gives 1, and two empty texts
        // give 0.
        const int count = !b.empty() ? 2 : !a.empty() ? 1 : 0;
        // The 1 is the number of entries in ids and has to grow with that array. An empty group
        // goes on as null.
        return gr_display_the_warning(frame.c_str(), group.empty() ? nullptr : group.c_str(), 1, ids, count, arguments, mode);
    }

private:
    // Turns a pointer and a count from the interface into a span. A null pointer, or a count of 0
    // or less, gives length 0; without that test n = -1 would become a huge size_t and the span
    // would run far past the array. A positive n must not exceed the real length, which cannot be
    // seen from here.
    template <class T>
    static std::span<const T> Span(const T* values, int n) {
        return {values, values && n > 0 ? static_cast<size_t>(n) : 0};
    }
};
