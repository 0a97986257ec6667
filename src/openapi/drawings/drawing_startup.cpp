/*
 * Connects the drawing side with the model, the drawing list, the selection and the .NET events
 * when the program starts. Changes in the model's drawing list go to the list dialog, the history
 * and .NET in that order, while other model events are forwarded to the drawings; a notifier
 * brings news the other way. The order of the calls in grInitDrawings matters, as listeners are
 * added around the start of the list and the plug-ins are loaded last.
 */
#include "openapi/drawings/drawing_startup.h"

#include "base/messages/message.h"
#include "base/messages/message_log.h"
#include "commands/kit/kit_drawer.h"
#include "commands/menu/idle_actions.h"
#include "corpa/model/model.h"
#include "corpa/store/record.h"
#include "dialogs/frame/status_bar.h"
#include "drawings/editor/command_groups.h"
#include "drawings/editor/snapshot_preview.h"
#include "drawings/output/output_dialogs.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/properties/object_dialogs.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "openapi/drawings/drawing_events.h"
#include "openapi/drawings/plugins/presentation_plugins.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "view/selection/selection_table.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

void grSelectionChangedCB(int type, int id, int sub, int event) {
    // Event 1 adds to the selection and other events take away: selecting two objects and dropping
    // one counts 1, 1, -1.
    gr_update_command_dependence(type, id, sub, event == 1);
    if (!sub) diaUpdateSelectedCount(event == 1 ? 1 : -1, 0);  // pieces are counted when the command has ended
}

void noteInHistory(const db_drawing_c_tag* now, const db_drawing_c_tag* before) {
    constexpr int drawingHistory = 4;
    // A null entry and one whose exists is off both count as absent. Absent before and there now
    // is "made", the reverse "deleted"; there both times is noted just when the key differs, so
    // other changes leave no line.
    const bool isThere = now && now->exists, wasThere = before && before->exists;
    const auto note = [](const char* event, const std::string& drawing, const std::string& other = {}) {
        std::string text = msgGetText("drawing_history", event);
        size_t position = 0;
        // Both calls share position, so the drawing has to be put in before the other name.
        msgPutArgument(text, position, drawing);
        msgPutArgument(text, position, other);
        diaMessageLogPrintf(drawingHistory, "%s\n", text.c_str());
    };
    if (isThere && !wasThere) note("made", now->key);
    if (!isThere && wasThere) note("deleted", before->key);
    if (isThere && wasThere && now->key != before->key) note("renamed", before->key, now->key);
}

void grRegisterModelCallbacks() {
    model::Model_i& models = *model::Model_i::Get();
    models.SetDrawingListHandler([](const model::store::Record_s* now, const model::store::Record_s* old) {
        // A record of another kind, like a null one, becomes null here, and the three receivers
        // below take null as no drawing.
        const auto *entry = dynamic_cast<const db_drawing_c_tag*>(now), *before = dynamic_cast<const db_drawing_c_tag*>(old);
        const int isShown = gr_drawing_list_update_drawing(entry, before);
        noteInHistory(entry, before);
        dotGrRaiseDrawingChange(entry && entry->exists, before && before->exists);
        // The model gets the list dialog's answer; history and events have no say in it.
        return isShown;
    });
    models.SetDrawingForwarder([](int event, int id, int type) { plana().ModelEvent(event, id, type); });
}

}  // namespace

void grInitDrawings() {
    if (grseUISelector_c* selector = grseUISelector_ci::Instance())
        selector->SetDoubleClickCallback(gr_display_object_attr_on_double_click);
    selt_add_change_listener(grSelectionChangedCB);
    plana().NotifyDrawingDatabaseRestored();
    plana().PrepareDrawingSide();
    plana().FinishDrawingSide();
    plana().SetModelNotifier([](int, int type) {
        // Runs for each notice, whereas views are recounted just when the type is that of drawing
        // views.
        acmdNoticeEffect();
        if (type == GR_O_DRAWING_VIEWS) gr_count_drawing_views();
    });
    gr_drawing_list_add_selection_listener(gr_drawing_snapshot_show_selected);  // before the list's own
    gr_drawing_list_start();
    // Added after gr_drawing_list_start, so that .NET hears of a selection when the list has dealt
    // with it.
    gr_drawing_list_add_selection_listener([] { dotGrRaiseListSelectionChanged(); });
    dotGrRegisterDrawingEvents();
    // The handler set in here raises .NET drawing changes, so it follows
    // dotGrRegisterDrawingEvents.
    grRegisterModelCallbacks();
    plana().SetPresentationDrawer(&KitDrawerInstance());
    // Comes last, so that plug-ins load with the callbacks and the presentation drawer in place.
    grprLoadPresentationPluginManager();
}
