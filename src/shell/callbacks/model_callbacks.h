#pragma once

// What the model library asks of the system. Each operation leads to the module that serves it.

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "commands/kit/fenestra_interface.h"
#include "corpa/model/callbacks.h"
#include "dialogs/status_bar.h"
#include "shell/views/view_changes.h"
#include "shell/views/view_table.h"
#include "shell/windows/application_window.h"
#include "view/libio/draw_views.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/filter_values.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/space/view_state.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

class ModelCB_c final : public model::ModelCB_i {
    using Text_t = const std::string&;

public:
    // Redraw
    int PlotObject(int id, int type, bool boxKnown, const geometry::Extrema_c* box) override {
        return io_request_plot(id, type, boxKnown ? box : nullptr);
    }
    int UnplotObject(int id, int type) override { return io_request_unplot(id, type); }
    int UnplotObjectNow(int id) override { return io_unplot_object(id); }
    int FlushRedraw() override { return PlotBufferFlush(); }
    int ExchangeRedrawQueueEnabled(int on) override { return PlotBufferSetEnabled(on); }
    int RedrawObjectsOfRecord(int id) override { return io_replot_object(id); }
    void RedrawObjects() override { io_redraw_model(); }
    int SetComparisonDisplay(int on) override { return io_set_comparison_display(on); }

    // Views
    int ViewRowChanged(const applView_t* old, const applView_t* now, int mode, int event) override {
        return applViewTableTrigger(old, now, mode, event);
    }
    int WindowRowChanged(const db_applwindow_s* now, const db_applwindow_s* old) override { return applWindowRowChanged(now, old); }
    void InvalidateViewRecordCache() override { wrld_invalidate_view_record_cache(); }
    int GetCurrentWorld() override { return wrld_get_current_world(); }
    int GetViewRecord(int world, applView_t& view) override { return wrld_get_view_record(world, view); }
    int GetViewTransformation(int world, geoTransformation_t& system) override { return applGetViewTransformation(world, system); }
    std::vector<int> GetOpenViewIds() override { return applGetOpenViewIds(); }

    // Selection
    bool SplitFilterValues(Text_t text, std::vector<std::string>& values, int removeQuotes) override {
        return sel_split_filter_values(text, values, removeQuotes), true;
    }
    int GetObjectSelectType(int id) override { return sel_get_object_select_type(id); }
    int GetSelectionArrays(std::vector<int>& ids, std::vector<int>& subs, std::vector<int>& types) override {
        return selt_get_selected_arrays(ids, subs, types);
    }

    // Texts and messages
    std::string GetLabelText(Text_t key) override { return kit_das_getstring(key.c_str()); }
    int GetMessageText(Text_t group, Text_t key, std::string& text) override {
        text = msgGetText(group, key);
        return msgLookupTranslation(group, key) != nullptr;
    }
    int ShowInfo(Text_t group, Text_t key) override { return msgShowInfo(group, key), 1; }
    int ShowInfoText(Text_t group, Text_t key, Text_t argument) override { return msgShowInfoText(group, key, argument), 1; }
    int ShowPromptText(Text_t group, Text_t key, Text_t argument) override { return msgShowPromptText(group, key, argument), 1; }
    int ShowNumberedPrompt(int number) override { return msgShowNumberedPrompt(number), 1; }
    int ShowNumberedMessage(int number, int mode) override { return msgShowNumbered(number, mode); }
    int ShowTextByMode(Text_t group, Text_t key, Text_t argument, int mode) override {
        return msgShowTextByMode(group, key, argument, mode);
    }
    int ShowMessageByKey(Text_t group, Text_t key, int isError) override {
        return msgShowByMode(group, key, isError ? msgPromptAndBell : msgInfo);
    }
    int PrintStatusMessage(const char* prompt, const char* info) override { return diaPrintStatusMessage(prompt, info); }
    int ShowMessageDialog(Text_t group, Text_t key) override { return msgShowMessageDialog(group, key), 1; }
    int ShowMessage2Dialog(Text_t group, Text_t key, Text_t a, Text_t b, int kind) override {
        return msgShowMessage2Dialog(group, key, a, b, kind), 1;
    }
    int DisplayWarning(Text_t frame, Text_t group, Text_t key, Text_t a, Text_t b, int mode) override {
        const char *ids[] = {key.c_str()}, *arguments[] = {a.c_str(), b.c_str()};
        const int count = !b.empty() ? 2 : !a.empty() ? 1 : 0;
        return gr_display_the_warning(frame.c_str(), group.empty() ? nullptr : group.c_str(), 1, ids, count, arguments, mode);
    }
};
