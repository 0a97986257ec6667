// Two versions of a reference model's file, for the panel: what is new, changed, gone or equal gets a colour.

#include <algorithm>
#include <array>

#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "dialogs/referencemodels/reference_dialog.h"
#include "dialogs/referencemodels/reference_model_services.h"
#include "model/operations/reference_models.h"

namespace {

// Common end of starting and stopping a comparison: on failure a message names the file and
// nothing is redrawn.
void show(int model, const std::string& file, bool isDone) {
    if (!isDone) return msgShowMessage1Dialog("dialog_err", "reference_models_not_read", file, msgWarning);
    diaRedrawReferenceModel(model);
    models().RefreshReferenceViews();
}

// Mode 1 starts a comparison with the file, mode 0 ends it.
void apply(int model, int mode, const std::string& file) { show(model, file, models().SetComparison(model, mode, file)); }

class rmuiReferenceModelsComparisonHandler_ci : public rmuiReferenceModelsComparisonHandler_c {
public:
    void CompareFileVersions(const std::vector<std::string>& files, const std::vector<int>& ids, std::array<char, 4> options) override {
        bool areUsable = true;
        // No early exit here: &= has every file checked, so two bad ones are both reported.
        for (const std::string& file : files) areUsable &= dia_check_reference_file(file.c_str()) != 0;  // each tells its own fault
        if (!areUsable || files.size() != 2 || ids.size() != 1) return;
        // The path is expanded before the lookup, and the given model must be among the users of
        // the file.
        const auto isUsed = [&](const std::string& file) {
            const Ids_t users = models().GetReferenceModelsOf(diaExpandReferenceFile(file));
            return std::ranges::find(users, ids[0]) != users.end();
        };
        // Exactly one file must belong to the model. If both or neither do, there is no telling
        // which is the partner.
        if (isUsed(files[0]) == isUsed(files[1])) return;
        // The partner is the file that the model doesn't use: if it uses files[0], index 1 is
        // taken.
        const std::string partner = diaExpandReferenceFile(files[isUsed(files[0]) ? 1 : 0]);
        const bool wanted[4]{options[0] != 0, options[1] != 0, options[2] != 0, options[3] != 0};
        show(ids[0], partner, models().CreateReferenceService()->Compare(ids[0], partner, wanted));
    }
    void StopComparison() override {
        // Models without a compared file give an empty name and are skipped.
        for (const int model : models().GetReferenceModels())  // also one that was there when the model was opened
            if (const std::string file = model::GetComparedFile(model); !file.empty()) apply(model, 0, file);
    }
    void CompareWithFile(int id, const std::string& name) override {
        if (!dia_check_reference_file(name.c_str())) return;
        const std::string file = diaExpandReferenceFile(name);
        // A file with exactly one reference model as its user is sent with mode 0; with none or
        // several, mode 1 follows.
        if (models().GetReferenceModelsOf(file).size() == 1) return apply(id, 0, file);
        apply(id, 1, file);
    }
};

}  // namespace

std::unique_ptr<rmuiReferenceModelsComparisonHandler_c> rmuiCreateComparisonHandler() {
    return std::make_unique<rmuiReferenceModelsComparisonHandler_ci>();
}
