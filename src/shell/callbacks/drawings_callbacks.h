/*
 * Connects the drawing library to the modules that read attribute files, filter objects, draw
 * templates, show messages and keep the selection. Almost every override is a single call that
 * passes its arguments on; the few others adapt flags, supply a fixed argument or choose between
 * two functions. The class has no data members, yet several operations depend on state elsewhere,
 * such as the current world, the open cursors and the filters kept by PassesFilter. The order of
 * calls therefore matters for these.
 */
#pragma once

// What the drawing library asks of the system. Each operation leads to the module that serves it.

#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "dialogs/options/drawing_frames.h"
#include "drawings/editor/drawing_commands.h"
#include "drawings/editor/drawing_window.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/properties/drawing_attributes.h"
#include "drawings/properties/stored_attributes.h"
#include "drawings/properties/views/view_attributes.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "openapi/drawings/plugins/plugin_operations.h"
#include "plana/callbacks.h"
#include "reports/content/content_attributes.h"
#include "reports/content/drawing_templates.h"
#include "reports/content/object_attributes.h"
#include "reports/content/template_cache.h"
#include "reports/content/template_files.h"
#include "view/selection/selection_table.h"
#include "view/table/appl_view.h"
#include "view/world/current_world.h"

class DrawingsCB_c final : public drawings::DrawingsCB_i {
    using Text_t = const std::string&;

public:
    // Attributes of new objects
    int FillStoredAttributes(int type, int kind, Text_t file, model::store::Record_s& record) override {
        return gr_stored_attributes_to_record(type, kind, file, record);
    }
    // The set comes as an untyped pointer and nothing on the way here checks it, so the caller
    // must pass a set that fits the kind.
    int PutDrawingAttributesToObject(drDrawing_c& drawing, const void* set, int kind) override {
        return gr_drawing_attributes_to_object(drawing, set, kind);
    }
    int PutGeneralDrawingAttributesToObject(drDrawing_c& drawing, const void* set) override {
        return gr_gdrawing_attributes_to_object(drawing, set);
    }
    bool GetFramesOfNewDrawings(drFrames_s& frames) override { return diaGetStandardDrawingFrames(frames); }
    int PutViewAttributes(grclaView_c& view, const void* set, int storeStyle, int withPlace) override {
        return gr_view_attrib_to_view(view, set, storeStyle, withPlace);
    }
    int ApplyViewAttributeFile(Text_t file, grclaView_c& view) override { return gr_view_file_to_view(file, view); }
    int ApplyViewFileOfDrawing(Text_t file, grclaView_c& view) override { return gr_view_file_of_drawing_to_view(file, view); }
    int ApplyObjectLevelSettingsFile(Text_t file, int viewId) override { return gr_object_level_file_to_view(file, viewId); }
    std::string GetViewDimensioningPlugins(Text_t file) override { return gr_view_file_dimensioning_plugins(file); }
    int LoadIncludedSinglePartAttributes(drDrawing_c& drawing, Text_t file) override {
        return gr_included_single_part_file_to_drawing(drawing, file);
    }
    int ApplyDimensionAttributeFile(Text_t file, drDimensionBase_c& dimension, grclaDimensionSetBase_c* set) override {
        return gr_dimension_file_to_dimension(file, dimension, set);
    }

    // Filters and values
    std::string GetDrawingFilterText(Text_t file, Text_t extension, Text_t dialogType, int* found) override {
        // The reader wants a bool, while the interface has a pointer to int that may be null. The
        // flag is therefore read into a local first and handed over as 1 or 0 only if the caller
        // asked for it.
        bool isFound = false;
        std::string rules = gratReadFilterText(file, extension, dialogType, isFound);
        if (found) *found = isFound;
        return rules;
    }
    std::string GetAppliedFilterText(int kind, int partType) override { return gratGetAppliedFilterTextForDrawing(kind, partType); }
    // Filters made from rule texts are kept for later calls, eight at most: a ninth text pushes
    // out the one unused for longest. Rules that cannot be turned into a filter let the object
    // pass with 1 and are not kept, so they are tried again at the next call. The store has no
    // lock, so calls must not overlap on different threads.
    int PassesFilter(Text_t rules, int object) override;
    int GetObjectAttribute(Text_t name, int object, std::string& text, int& integer, double& real, int& type) override {
        return tplGetObjectAttribute(name, object, text, integer, real, type, 3);
    }

    // Templates of the sheet, and those in marks. The library's names tell them the other way round.
    int CreateTemplateOutput(Text_t name, int drawing) override { return CreateDrawingTemplate(name, drawing); }
    int DeleteTemplateOutput(Text_t name) override { return DeleteDrawingTemplate(name); }
    // The value returned is the number of rows of the template.
    int GetTemplateOutputValue(Text_t name) override { return GetDrawingTemplateRowCount(name); }
    int GetTemplateRowSize(Text_t name, double& width, double& height, double scale, int run) override {
        return MeasureDrawingTemplate(name, width, height, scale, run);
    }
    int DrawTemplateOutput(Text_t name, double x, double y, double scale, int run, int flag) override {
        // The interface names no world, so the output goes to the one that is current now. The
        // caller has to make the right world current before drawing.
        return DrawDrawingTemplate(name, kit_daw_getcurrentworld(), x, y, scale, run, flag);
    }
    int CreateDrawingTemplateOutput(Text_t name, int run) override { return CreateMarkTemplate(name, run); }
    int DeleteDrawingTemplateOutput(Text_t name) override { return DeleteMarkTemplate(name); }
    int PlaceTemplateOutput(Text_t name, int object, double a, double x, double y, double b, int flag) override {
        return DrawMarkTemplate(name, object, a, x, y, b, flag);
    }
    // Looks up no field: it only turns the given value into text.
    int GetTemplateFieldValue(double value, std::string& text, Text_t quantity, Text_t unit, int decimals, Text_t accuracy) override {
        return FormatTemplateValue(value, text, quantity, unit, decimals, accuracy);
    }
    // Turns the answer of the function below round: 0 for missing becomes 1 for existing, and any
    // other number becomes 0.
    int TemplateFileExists(Text_t name, int kind) override { return !::TemplateFileMissing(name, kind); }
    // The leading :: is essential. Without it the name would mean this member, which would then
    // call itself without end.
    int TemplateFileMissing(Text_t name, int kind) override { return ::TemplateFileMissing(name, kind); }
    int GetTemplateInfo(Text_t name, std::string (&texts)[3], int& number) override { return GetContentAttributeInfo(name, texts, number); }
    int ReleaseTemplateBitmaps() override { return tplReleaseTemplateBitmaps(); }

    // Texts and messages
    std::string GetLabelString(const char* key) override { return kit_das_getstring(key); }
    std::string GetText(Text_t group, Text_t key) override { return msgGetText(group, key); }
    void ShowByMode(Text_t group, Text_t key, int mode) override { msgShowByMode(group, key, mode); }
    void ShowMessageDialog(Text_t group, Text_t key) override { msgShowMessageDialog(group, key); }

    // Worlds and windows
    int DispatchViewMessage(int code, int origin, int object, int view, void* data) override {
        return applDispatchViewMessage(code, origin, object, view, data);
    }
    int GetCurrentWorld() override { return wrld_get_current_world(); }
    // A world that is already current is not set again and counts as success. Otherwise the result
    // of the change is reduced to 1 or 0, so a return of 5 would arrive as 1.
    int SetCurrentWorld(int world) override { return world == wrld_get_current_world() || wrld_set_current_world(world); }
    int IsCurrentWorldDrawing() override { return gr_is_drawing_world_current(); }
    int RedrawDrawingWindow() override { return gr_redraw_drawing_window(); }

    // The selection
    grseUISelector_c* GetUISelector() override { return grseUISelector_ci::Instance(); }
    // The number returned is what the next two operations take: fetch with it, then close it with
    // CloseSelectionCursor.
    int OpenAllRecordsCursor() override { return selt_open_select_cursor(); }
    // Here the sub number comes before the type, the other way round than in FetchNextSelected of
    // the analysis callbacks.
    int FetchCursorObject(int cursor, int* id, int* sub, int* type) override { return gr_cursor_fetch_next(cursor, id, sub, type); }
    void CloseSelectionCursor(int cursor) override { sel_close_cursor(cursor); }
    int AddToSelection(int id, int sub, int type) override { return grseSelectObject({id, sub, type}); }
    // A negative sub number stands for the sub rows of the object together: -1 removes them all,
    // while 2 removes only row 2. The interface gives no type, so 0 is filled in.
    int UnselectObject(int id, int sub) override { return sub < 0 ? selt_remove_object_sub_rows(id) : grseUnselectObject({id, sub, 0}); }

    // The drawing list, drawing plug-ins, plot files
    int RefreshDrawingListDialog(const db_drawing_c_tag* now, const db_drawing_c_tag* old) override {
        return gr_drawing_list_update_drawing(now, old);
    }
    int GetDrawingListSelection(std::vector<int>& drawings) override { return gr_get_selected_drawings(drawings); }
    int UpdatePluginObjects(int id) override { return grpluUpdatePluginObjects(id); }
    // Despite its name this is no plain query: it runs what the drawing plug-ins do when an object
    // is deleted, so do not call it just to learn a number.
    int CountPluginObjects(int id) override { return grpluOnDeletePluginObject(id); }
    int UpdatePluginObjectsNow() override {
        // The notification gives no result to pass on, so the 1 that follows says only that it was
        // sent.
        grpluNotifyType2PluginObjects();
        return 1;
    }
    // The second and the last argument are fixed here; the library chooses only the drawing and
    // receives the name in file.
    int FindPlotFileName(int drawing, std::string& file) override { return gr_plot_file_name_cb(drawing, {}, file, true); }
};
