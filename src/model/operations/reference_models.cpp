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

void refresh(const Ids_t& ids) {
    std::string faults;
    for (const int id : ids) {
        std::string fault;
        rmReferenceObjectAggregate_c object;
        if (!object.Select(id)) continue;
        const bool isRead = diaLoadReferenceModel(id, &fault);
        if (!isRead && fault.empty()) break;  // cancelled: the others go on showing what they did
        if (!isRead) faults += (faults.empty() ? "" : "\n") + object.GetFileName() + ": " + fault;
        diaRedrawReferenceModel(id);
    }
    PlotBufferFlush();
    if (!faults.empty()) msgShowMessage1Dialog("dialog_err", "reference_models_not_read", faults, msgWarning);
}

}  // namespace

void cmdTellMissingReferenceFiles() {
    std::string missing;
    for (const std::string& file : model::GetMissingReferenceFiles()) missing += (missing.empty() ? "" : "\n") + file;
    if (!missing.empty()) msgShowMessage1Dialog("dialog_err", "reference_models_not_read", missing, msgMessage);  // the model is open
}

int cmdRefreshAllReferenceModels() {
    refresh(models().GetReferenceModels());
    return 1;
}

bool cmdRefreshReferenceModels(const Ids_t& ids) {
    Ids_t named = models().GetReferenceModels();
    std::erase_if(named, [&](int id) { return std::ranges::find(ids, id) == ids.end(); });
    refresh(named);
    return !named.empty();
}
