/*
 * Reads reference models again, shows them as they are now, and tells the user about files that
 * are missing, changed or unreadable. The commands that read differ just in the ids they gather;
 * one shared routine then loads and redraws them, calls the registered listeners once and puts the
 * collected faults into a single dialog. The commands that merely tell build a list of file names
 * and stay silent when it is empty.
 */
#include "model/operations/reference_models.h"

#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "dialogs/referencemodels/insertion.h"
#include "view/drawers/representation_cache.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/plot_buffer.h"
#include "view/scene/graphics_objects.h"

void diaRedrawReferenceModel(int id) {
    glInvalidateObject(id);
    drVisibilityStatusAskFor(id);  // who switches it on, or reads it again, wants to see it
    io_replot_object(id);
    for (const int inside : models().GetReferenceObjects(id)) drForgetRepresentation(inside);
}

namespace {

// Built at the first call, so a listener can be registered while other files still initialise
// their statics.
std::vector<std::function<void()>>& listeners() {
    static std::vector<std::function<void()>> listeners;
    return listeners;
}

void refresh(const Ids_t& ids) {
    std::string faults;
    for (const int id : ids) {
        std::string fault;
        rmReferenceObjectAggregate_c object;
        // An id that is no reference model, or is gone by now, is passed over without a fault.
        if (!object.Select(id)) continue;
        const bool isRead = diaLoadReferenceModel(id, &fault);
        if (!isRead && fault.empty()) break;  // cancelled: the others go on showing what they did
        // A file that failed is still redrawn below, and the loop goes on. Two failures give one
        // text of two lines, each with file name and reason.
        if (!isRead) faults += (faults.empty() ? "" : "\n") + object.GetFileName() + ": " + fault;
        diaRedrawReferenceModel(id);
    }
    PlotBufferFlush();
    // This runs once per refresh, also after a cancel or with no ids. A listener must not register
    // another one from here, as that could move the vector under this loop.
    for (const auto& listener : listeners()) listener();
    if (!faults.empty()) msgShowMessage1Dialog("dialog_err", "reference_models_not_read", faults, msgWarning);
}

std::string inLines(const std::vector<std::string>& files) {
    std::string lines;
    for (const std::string& file : files) lines += (lines.empty() ? "" : "\n") + file;
    return lines;
}

void tellChanged(const char* text, const std::vector<std::string>& files) {
    if (!files.empty()) msgShowMessageDialogWithArgument("Reference models", "info", text, inLines(files), msgMessage);
}

}  // namespace

// Nothing takes a listener out again, so whatever it captures has to live as long as the program
// calls it.
void cmdAddReferenceListener(std::function<void()> listener) { listeners().push_back(std::move(listener)); }

void cmdTellMissingReferenceFiles() {
    const std::string missing = inLines(model::GetMissingReferenceFiles());
    if (!missing.empty()) msgShowMessage1Dialog("dialog_err", "reference_models_not_read", missing, msgMessage);  // the model is open
}

void cmdTellChangedReferenceFiles() { tellChanged("reference_models_changed_since_save", model::GetReferenceFilesChangedSinceSave()); }

void cmdReadReplacedReferenceFiles() {
    static bool isReading = false;  // its progress dialog takes input
    // A second call during the reading returns here, before it takes the faults, which are left
    // for a later call.
    if (isReading || !models().IsModelOpen()) return;
    const std::string faults = inLines(model::TakeFaultsOfReferences());
    if (!faults.empty()) msgShowMessage1Dialog("dialog_err", "reference_models_not_read", faults, msgCaution);
    const Ids_t replaced = model::GetReplacedReferences();
    if (replaced.empty()) return;
    isReading = true;
    refresh(replaced);
    isReading = false;
    // Asked after the reading: a model that is still outdated, because the user cancelled or its
    // file failed, is not named as read anew.
    const Ids_t outdated = model::GetOutdatedReferences();
    std::vector<std::string> files;
    for (const int id : replaced)
        if (rmReferenceObjectAggregate_c object; !std::ranges::count(outdated, id) && object.Select(id))
            files.push_back(object.GetFileName());
    tellChanged("reference_models_read_anew", files);
}

int cmdRefreshAllReferenceModels() {
    refresh(models().GetReferenceModels());
    return 1;
}

bool cmdRefreshReferenceModels(const Ids_t& ids) {
    Ids_t named = models().GetReferenceModels();
    // The ids keep the order of the model's own list, and ids that are no reference models drop
    // out.
    std::erase_if(named, [&](int id) { return std::ranges::find(ids, id) == ids.end(); });
    refresh(named);
    return !named.empty();
}
