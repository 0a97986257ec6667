// What the reference-model panel has the system do: show and hide, read again, delete, select.

#include <set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/types.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/referencemodels/reference_model_services.h"
#include "fenestra/questions.h"
#include "model/components/validation_answers.h"
#include "model/operations/delete_objects.h"
#include "model/operations/reference_models.h"
#include "view/selection/selection_table.h"

namespace {

// Display states as the object stores them. The panel speaks of 1 and 0 instead, and the methods
// below translate.
constexpr int shown = 1, hidden = 3;

void redrawAndCommit(int id) {
    diaRedrawReferenceModel(id);
    models().CommitChanges();
}

class rmuiReferenceModelsVisibilityHandler_ci : public rmuiReferenceModelsVisibilityHandler_c {
public:
    // The panel's 0 becomes 3 and its 1 stays 1. An unknown state, a missing object or one already
    // in that state ends the call before either callback, so the two come as a pair. The second is
    // called even if the change couldn't be stored, which lets the caller undo what it did in the
    // first.
    void SetVisibility(int id, const int& state, std::function<void()> before, std::function<void()> after) override {
        rmReferenceObjectAggregate_c object;
        const int code = state == 1 ? shown : hidden;
        if ((state != 0 && state != 1) || !object.Select(id) || object.GetDisplayState() == code) return;
        if (before) before();
        if (object.SetDisplayState(code) && object.Modify()) redrawAndCommit(id);
        if (after) after();
    }
    void SetNamedVisibilities(const std::vector<rmuiVisibilityEntry_s>& entries) override {
        const auto service = models().CreateReferenceService();
        // Several entries may belong to one model. The set has it redrawn and committed once,
        // after all its states are set; entries that SetState refuses add nothing.
        std::set<int> changed;
        for (const rmuiVisibilityEntry_s& entry : entries)
            if (service->SetState(entry.id, entry.name, entry.state)) changed.insert(entry.id);
        for (const int id : changed) redrawAndCommit(id);
    }
    std::vector<std::pair<int, int>> GetVisibilities() override {
        std::vector<std::pair<int, int>> states;
        for (const int id : models().GetReferenceModels())
            if (rmReferenceObjectAggregate_c object; object.Select(id)) {
                const int code = object.GetDisplayState();
                // Models in another display state are left out, as the panel has just two values.
                // The comparison gives 1 for shown and 0 for hidden.
                if (code == shown || code == hidden) states.emplace_back(id, code == shown);
            }
        return states;
    }
};

class rmuiReferenceModelCommandHandler_ci : public rmuiReferenceModelCommandHandler_c {
public:
    int RefreshAllReferenceModels() override { return cmdRefreshAllReferenceModels(); }
    bool RefreshReferenceModels(const std::vector<int>& ids) override { return cmdRefreshReferenceModels(ids); }

    int DeleteObjects(const std::vector<int>& ids, bool validate) override {
        drSelection_t rows;
        for (const int id : ids) rows.push_back({id, 0, SEL_REFERENCE});
        if (rows.empty()) return 0;  // else the view's clip planes would be meant
        // The leading colons are needed: without them the name would mean this method.
        const DeleteResult result = ::DeleteObjects(std::move(rows), !validate);
        // Only a real deletion is committed. When nothing went, the refusal is passed on for the
        // user to be told.
        if (result.count)
            models().CommitChanges();
        else
            cmdCheckEditableObjects(result.refusal);
        return result.count;
    }

    // Makes the selected reference models match the list and touches only the differences: with 1
    // and 2 selected and 2 and 3 wanted, 3 is added, 1 is dropped and 2 stays. Other kinds of
    // objects keep their selection, and identifiers that aren't reference models are ignored.
    void SelectReferenceModels(const std::vector<int>& ids) override {
        const std::set<int> wanted(ids.begin(), ids.end());
        for (const int id : models().GetReferenceModels()) {
            const bool isSelected = selt_is_object_selected(id, 0, 0);
            if (wanted.contains(id) && !isSelected) selt_select_object(SELT_ADD, id, 0, SEL_REFERENCE);
            if (!wanted.contains(id) && isSelected) selt_unselect_object(id, 0);
        }
        // Listeners are told once, after the last change, so they don't see a half-made selection.
        sel_notify_listeners();
        diaSetSelectedCountStatus(0);
    }

    // Has no end of its own: the caller must follow it with HideBusyIndicator.
    void ShowBusyIndicator() override { dad_displayprogressmarquee("", "main_frame", diaGetLabelText("albl_Processing___")); }
    void HideBusyIndicator() override { dad_deleteprogressdialog(); }
};

}  // namespace

std::unique_ptr<rmuiReferenceModelsVisibilityHandler_c> rmuiCreateVisibilityHandler() {
    return std::make_unique<rmuiReferenceModelsVisibilityHandler_ci>();
}
std::unique_ptr<rmuiReferenceModelCommandHandler_c> rmuiCreateCommandHandler() {
    return std::make_unique<rmuiReferenceModelCommandHandler_ci>();
}
