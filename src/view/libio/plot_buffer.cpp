/*
 * Requests to draw or erase pass the listeners, then wait in a map keyed by database and object,
 * where a later request changes the entry instead of adding one. PlotBufferFlush, or a new entry
 * that fills the map up to size, has drawQueued take out the whole map and carry it out. Queuing
 * needs PlotBufferInit first. With the queue off, or database 2 current, a request skips the map
 * and is done at once.
 */
#include "view/libio/plot_buffer.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/types.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "view/dgl/grouping_boxes.h"
#include "view/drawers/put_off.h"
#include "view/drawers/representation_cache.h"
#include "view/drawers/shown_change.h"
#include "view/libio/draw_views.h"
#include "view/libio/redraw_progress.h"
#include "view/selection/highlight_views.h"
#include "view/selection/selection_table.h"
#include "view/world/current_world.h"

namespace {

// What one entry still has to do. A plot after PB_UNPLOT makes PB_UNPLOT_PLOT, an unplot turns
// that back into PB_UNPLOT, and an unplot after PB_PLOT removes the entry.
enum PlotBufferState_e { PB_PLOT, PB_UNPLOT, PB_UNPLOT_PLOT };

struct PlotBufferEntry_t {
    PlotBufferState_e state;
    // From the latest plot request. It may linger after a change to PB_UNPLOT, where carryOut
    // doesn't read it.
    std::optional<geometry::Extrema_c> box;
};

using Key_t = std::pair<int, int>;  // number of the database, object
std::map<Key_t, PlotBufferEntry_t> queue;
bool isInitialized = false, isEnabled = true;
int size = 0;                                   // so many entries are carried out at once
std::unique_ptr<drChangesOfMany_c> unfinished;  // more is to come: then views look through what they have put off once, at the end

struct Registration_s {
    int type;
    PlotListener_t function;
    int count;
};
std::vector<Registration_s> listeners;  // the latest first

auto findListener(int type, PlotListener_t function) {
    return std::ranges::find_if(listeners, [&](const Registration_s& l) { return l.type == type && l.function == function; });
}

// The first listener that refuses ends the round, so those registered earlier aren't told. With
// nobody to hear the type, the request passes without drNoteShown.
bool listenersAgree(int kind, int id, int type) {
    const auto hears = [=](const Registration_s& listener) { return listener.type == 0 || listener.type == type; };
    if (std::ranges::none_of(listeners, hears)) return true;
    drNoteShown(id);  // by a dialog
    // Goes through a copy, since a listener may add or remove listeners while it runs, which would
    // invalidate the iteration.
    for (const Registration_s& listener : std::vector(listeners))
        if (hears(listener) && listener.function(kind, id) != 1) return false;
    return true;
}

bool isDeferred() { return isEnabled && models().GetCurrentDatabase() != 2; }

int plotNow(int id, const geometry::Extrema_c* box) {
    const geometry::SystemScope restored(geometry::Current());
    return io_plot_object(id, box) ? 1 : 0;
}

// For PB_UNPLOT_PLOT the answer is that of the plot alone; a failed erase counts only for
// PB_UNPLOT.
int carryOut(int id, const PlotBufferEntry_t& entry) {
    const int erased = entry.state == PB_PLOT ? 1 : io_unplot_object(id);
    return entry.state == PB_UNPLOT ? erased : plotNow(id, entry.box ? &*entry.box : nullptr);
}

int drawQueued() {
    if (!isEnabled || queue.empty()) return 1;
    const int world = wrld_get_current_world(), database = models().GetCurrentDatabase();
    int result = 1;
    const selDimensionsOfFew_c dimensions(selt_count_selected(true));
    // Requests made while drawing land in the emptied queue, so the map this loop walks through
    // doesn't change under it.
    const auto requests = std::exchange(queue, {});  // drawing may ask for more
    std::set<Key_t> referenceModels;
    std::vector<int> changed;
    const ioRedrawProgress_c progress(requests.size());
    const drChangesOfMany_c many(requests.size());
    for (const auto& [key, entry] : requests) {
        progress.Tell(changed.size());
        if (key.second < 0) continue;  // no object of the model
        models().SetCurrentDatabase(key.first);
        // The ids go to dglRedrawBoxesOfSelected without their database, so only those of the
        // database current at the start are kept.
        if (key.first == database) changed.push_back(key.second);
        const int whole = entry.state == PB_UNPLOT ? 0 : models().GetOwner(DB_FOREIGN_OBJECT, key.second);
        if (whole)
            referenceModels.insert({key.first, whole});  // which draws all its pieces, so once is enough
        else if (!carryOut(key.second, entry))
            result = 0;
    }
    // Pieces 11 and 12 of reference model 7 lead to one plot of 7 here. If 7 had a request of its
    // own, the loop above has dealt with it and it is passed over.
    for (const Key_t& key : referenceModels) {
        models().SetCurrentDatabase(key.first);
        if (!requests.contains(key) && !plotNow(key.second, nullptr)) result = 0;
    }
    // Has to come before the boxes are redrawn, as the ids in changed belong to this database.
    models().SetCurrentDatabase(database);
    dglRedrawBoxesOfSelected(changed);
    models().EndDrawing();
    if (world) wrld_set_current_world(world);
    return result;
}

// The answer 1 means that the request was taken, not that drawing succeeded. With a size of 3, the
// third new entry sets off the drawing of all three.
int flushWhenFull() {
    if (static_cast<int>(queue.size()) < size) return 1;
    // Made at the first full queue and kept over further ones, until PlotBufferFlush takes it.
    if (!unfinished) unfinished = std::make_unique<drChangesOfMany_c>(queue.size());
    drawQueued();
    return 1;
}

int queuePlot(int id, const geometry::Extrema_c* box) {
    if (!qzAssert(isInitialized, "s_PlotBufferInitialized")) return 0;
    const auto [found, isNew] = queue.try_emplace({models().GetCurrentDatabase(), id}, PB_PLOT);
    PlotBufferEntry_t& entry = found->second;
    if (entry.state == PB_UNPLOT) entry.state = PB_UNPLOT_PLOT;
    // The latest box wins, also when it is null: an older known box is then dropped.
    entry.box = box ? std::optional(*box) : std::nullopt;
    // A merged request doesn't make the queue longer, so only a new entry can fill it.
    return isNew ? flushWhenFull() : 1;
}

int queueUnplot(int id) {
    if (!qzAssert(isInitialized, "s_PlotBufferInitialized")) return 0;
    const auto [found, isNew] = queue.try_emplace({models().GetCurrentDatabase(), id}, PB_UNPLOT);
    if (isNew) return flushWhenFull();
    if (found->second.state == PB_PLOT)
        queue.erase(found);  // came and went without ever being drawn
    else
        found->second.state = PB_UNPLOT;
    return 1;
}

}  // namespace

int PlotBufferInit() {
    if (!qzAssert(!isInitialized, "s_PlotBufferInitialized == 0")) return 0;
    size = optOptions_c::Get().GetInt("QZ_PLOT_UNPLOT_BUFFER_SIZE");
    isEnabled = size > 0;
    isInitialized = true;
    return 1;
}

int PlotBufferFlush() {
    if (!qzAssert(isInitialized, "s_PlotBufferInitialized")) return 0;
    // Held until drawQueued has returned, so that the last round still belongs to the same change.
    // Emptying unfinished first lets a queue that fills up during this drawing start a new one.
    const auto before = std::exchange(unfinished, nullptr);
    return drawQueued();
}

// Logs the first 50 ids at most, but counts them all for the assertion. Nothing is drawn.
void PlotBufferClose() {
    int count = 0;
    for (const auto& [key, entry] : queue)
        if (count++ < 50) logPrintf(2, "Not expected in plot buffer: id %d\n", key.second);
    queue.clear();
    qzAssert(count == 0, "PlotBufferCount == 0");
}

int io_request_plot(int id, int type, const geometry::Extrema_c* box) {
    if (!listenersAgree(1, id, type)) return 0;
    return isDeferred() ? queuePlot(id, box) : plotNow(id, box);
}

int io_request_unplot(int id, int type) {
    if (!listenersAgree(0, id, type)) return 0;
    if (!(isDeferred() ? queueUnplot(id) : io_unplot_object(id))) return 0;
    // Done as soon as the erase is accepted, even if it still waits in the queue.
    drForgetRepresentation(id);
    return 1;
}

// The plot is requested even if a listener refused the erase, and the answer is 1 all the same.
// With nothing waiting for the object, the two requests merge into PB_UNPLOT_PLOT; if a PB_PLOT
// waits, the erase removes it and the plot enters it anew.
int io_replot_object(int id) {
    const int type = models().dbGetObjectType(id);
    if (!type) return 0;
    io_request_unplot(id, type);
    geometry::Extrema_c box;
    const bool isKnown = models().GetExtrema(id, 3, box);
    io_request_plot(id, type, isKnown ? &box : nullptr);
    return 1;
}

int io_replot_objects_of_type(int type) {
    for (const int id : productmodel::ShownObjectIds(type)) io_replot_object(id);
    return 1;
}

int PlotBufferIsEnabled() { return isEnabled; }

// Switching on draws nothing by itself: what waited goes with the next flush or full queue.
int PlotBufferSetEnabled(int on) {
    const int before = isEnabled;
    if (size > 0) isEnabled = on != 0;
    return before;
}

// A pair that is already there keeps its place in the order and only counts up. Added twice, it
// still listens after one removal.
int PlotBufferAddListener(int type, PlotListener_t function) {
    if (const auto found = findListener(type, function); found != listeners.end())
        ++found->count;
    else
        listeners.insert(listeners.begin(), {type, function, 1});
    return 1;
}

int PlotBufferRemoveListener(int type, PlotListener_t function) {
    const auto found = findListener(type, function);
    if (found == listeners.end()) return 0;
    if (--found->count == 0) listeners.erase(found);
    return 1;
}
