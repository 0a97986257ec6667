/*
 * Takes numbering from the menu commands down to the library's numberer and then informs the
 * drawings and the user. The ways in meet in numRunNumbering, which asks the change manager, takes
 * the database lock, saves first if the settings say so, and lets the numberer run under a cancel
 * dialog. A finished run hands the lock on, either to the results dialog or straight to the
 * writing of results. The callers then commit the changes and call numTellDrawings. Two flags
 * carry state across calls into other code: whether the save before a run is going on, and the
 * change manager's answer.
 */
#include "model/numbering/number_objects.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_log.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "corpa/model/awaited_numbers.h"
#include "dialogs/model/model_server.h"
#include "dialogs/numbering/numbering_attributes.h"
#include "dialogs/numbering/numbering_results_dialog.h"
#include "dialogs/numbering/numbering_settings.h"
#include "dialogs/questions/save_comment.h"
#include "drawings/production/drawing_cloning.h"
#include "drawings/production/drawing_creation.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "fundora/text_order.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/warnings.h"
#include "model/numbering/numbering_check.h"
#include "model/numbering/numbering_results.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "shell/views/model_views.h"
#include "view/libio/draw_views.h"
#include "voluma/query_interface.h"

namespace {

drawings::Drawings_i& theDrawings() { return *drawings::Drawings_i::Get(); }

// True just while the save that precedes a run is going on. Code that runs within that save can
// ask for it through numIsSavingBeforeNumbering.
bool isSavingBefore = false;
// Written through numSetChangeManagementNumberingFlag. 1 lets the run go on, and
// isAllowedByChangeManager puts it back to 1 once it has read the answer.
int changeManagement = 1;

bool isFull(const char* kind) { return kind && std::string_view(kind) == "full"; }

class NumbererFeedback_c final : public numbering::NumbererFeedback_i {
    void Message(const std::string& text) override {
        if (text.empty())
            msgClearStatusPart(2);
        else
            msgShowByMode("info", text, msgPrompt);
    }
    bool IsCancelled() override { return cncl_cancel_pressed(); }
};

// --- Questions before a run

bool mayRenumberAll() {
    // The question comes up when renumber is 0 and the model has a state other than 0. Without
    // numbers there is nothing to lose, so it is skipped. Closing the dialog gives 0 and counts as
    // a no.
    const numbering::Settings_s settings = numGetSettings();
    const bool hasNumbers = settings.state != 0;
    return settings.renumber != 0 || !hasNumbers ||
           cmdAskWarning("albl_Confirm_renumbering", diaGetLabelText("albl_RenumberAllIsSelected__DoYouWantToContinue_"), "albl__Yes",
                         "albl__No") == 1;
}

bool isAllowedByChangeManager() {
    optOptions_c& options = optOptions_c::Get();
    if (models().IsPerUser() || options.GetBool("QZ_DISABLE_DOTNET_FEATURES") || !options.GetBool("QZ_CHANGE_MANAGEMENT_ENABLED"))
        return true;
    // Set to 1 first, so that an earlier answer can't refuse this run. It is refused when the call
    // returns true and the flag has become 0; when the call returns false, numbering goes on
    // whatever the flag says.
    changeManagement = 1;
    const bool isAllowed = !RunChangeManager("OnChangeManagementNumbering") || changeManagement != 0;
    changeManagement = 1;
    if (!isAllowed) msgShowByMode("message", "Change_Manager_canceled_numbering", msgPrompt);
    return isAllowed;
}

// --- The run

bool saveBefore(numbering::DatabaseHelper_i& database, const std::shared_ptr<numbering::Lock_s>& lock) {
    // Without a lock, or with a database that can't save, the run ends here. The user gets a
    // message if the database reports that it is locked.
    if (!lock || !database.CanSave()) {
        if (database.IsLocked()) msgShowMessage1Dialog("dialog_err", "database_locked", {}, msgError);
        return false;
    }
    isSavingBefore = true;
    const int isSaved = cmdSaveModelDefault();
    isSavingBefore = false;
    return isSaved;
}

bool numNumberWithCancelDialog(const std::shared_ptr<numbering::Lock_s>& lock, numbering::Settings_s& settings,
                               std::span<const int> objects) {
    if (optOptions_c::Get().GetBool("QZ_CLEAR_SOLID_BUFFER_BEFORE_NUMBERING")) solids::GetQueryInterface()->DropSolids();
    const auto numberer = models().CreateNumberer(grdlNumberingProgress);
    NumbererFeedback_c feedback;
    cncl_display_cancel_dialog(1, "albl_Press_button_to_cancel_numbering", {}, {}, {}, 1);
    const bool isDone = numberer->Run(settings, objects, lock, &feedback, diaLockedModelRetryCallback);
    // The cancel dialog goes away before the results dialog or any message of the run comes up.
    cncl_delete_cancel_dialog();
    if (isDone) dia_keep_numbering_rules();
    // With a save to follow, the results dialog gets the lock and the run is finished from there.
    // Without one, or with the option set, the results are written at once under the same lock.
    if (isDone && settings.saveAfter && !optOptions_c::Get().GetBool("QZ_DISABLE_CANCEL_DIALOG_FOR_SAVE_NUMBERING_SAVE")) {
        applReloadViews();
        dia_show_numbering_results(lock);
    } else if (isDone) {
        numWriteNumberingResults(lock, settings.saveAfter);
    }
    // Also after a run that was cancelled or failed, since the numberer's state holds the reason.
    numShowRunMessages(*numberer);
    return isDone;
}

// Strikes out the marks that have a drawing which still fits and those for which no drawing is
// wanted. If none is left, nothing is told.
void tellMarksWithoutDrawing(std::vector<drawings::drNewMark_s> marks) {
    std::erase_if(marks, [](const drawings::drNewMark_s& mark) {
        const int drawing = theDrawings().FindDrawing(mark.name);  // that of another object leaves this name with its next update
        const bool hasOne = drawing && !(theDrawings().GetDrawingStatus(drawing) & drawings::STATUS_MARK_CHANGED);
        return hasOne || !gr_is_drawing_wanted(mark.object, mark.kind);
    });
    if (marks.empty()) return;
    std::ranges::sort(marks, tools::NaturalOrder_s(), &drawings::drNewMark_s::name);
    std::vector<std::string> names;
    std::string all;
    for (const drawings::drNewMark_s& mark : marks) {
        all += (names.empty() ? "" : ", ") + mark.name;
        names.push_back(mark.name);
    }
    constexpr int inFileAlone = 0;  // the message panel has what the status bar shows
    // When the short list leaves nothing out, the full one goes to the file alone; when it does,
    // the log of commands gets all the marks.
    const std::string shown = msgShortList(names);
    logPrintf(shown == all ? inFileAlone : logOfCommands, "New marks without a drawing: %s\n", all.c_str());
    msgShowInfoText("numbering", "marks_without_drawing", shown);
}

}  // namespace

void numTellDrawings() {
    const grDrawingListHold_c hold;
    // The marks are collected first, because cloning works on them. They are looked up last, so
    // that a drawing that cloning has just made can be found for its mark.
    std::vector<drawings::drNewMark_s> marks = drawings::FollowNumbers();
    const int cloned = numGetSettings().automaticCloning ? gr_automatic_clone_update(marks) : 0;
    theDrawings().AfterNumbering();
    models().AfterNumbering();
    if (cloned) msgShowInfoText("drawing", "n_drawings_created", std::to_string(cloned));
    tellMarksWithoutDrawing(std::move(marks));
}

numbering::Settings_s numGetSettings() {
    numbering::Settings_s settings;
    dia_get_numbering_settings(settings);
    settings.freeAttributes = numGetFreeAttributes();
    return settings;
}

int numPerformNumbering(const char* kind) {
    if (models().GetPrivilege(901, "PerformNumbering") != 4) {
        msgShowWarningDialog("insufficient_privileges_for_numbering_settings", "dialog_err", "insufficient_numbering_privileges");
        return 0;
    }
    if (mayRenumberAll()) {
        const bool isCommentWanted = optOptions_c::Get().GetBool("QZ_SAVE_WITH_COMMENT") && dia_numbering_save_on();
        if (isCommentWanted && cmdNeedsSaveComment()) {
            diaAskSaveCommentBeforeNumbering(isFull(kind));  // its dialog numbers the model
        } else {
            numNumberModel(isFull(kind));
        }
    }
    // Called even when the user declined to renumber; without the privilege the function has
    // already returned above.
    models().EndNumbering();
    return 0;
}

void numNumberModel(bool isFull) {
    // An empty list stands for the whole model: numRunNumbering sets objectsGiven by whether there
    // are any objects.
    numRunNumbering(isFull, {});
    models().CommitChanges();
    numTellDrawings();
}

static int numberChosen(Ids_t objects, const char* kind) {
    if (numModelNumberingState2()) {  // a drawing waits for whole assemblies
        // Each object brings in its assembly and all members of it; one without an assembly stands
        // for itself. The set drops repeats, so two parts chosen from one assembly bring that
        // assembly in once.
        std::set<int> all;
        for (const int id : objects) {
            const int assembly = models().GetAssemblyOf(id);
            all.insert(assembly ? assembly : id);
            if (!assembly) continue;
            const Ids_t members = models().GetAssemblyService()->GetAssemblyObjectsAll(assembly);
            all.insert(members.begin(), members.end());
        }
        objects.assign(all.begin(), all.end());
    }
    numNumberObjects(objects, isFull(kind));
    return 0;
}

int numNumberSelected(const char* kind) { return numberChosen(mopGetSelectedObjects(), kind); }

int numNumberObjects(Ids_t objects, bool isFull) {
    objects = models().ChooseForNumbering(objects, isFull);
    // Runs over a copy, because appending to objects within the loop can move its storage and
    // would break the iteration.
    for (const int id : Ids_t(objects))  // an assembly is known by the marks of its parts
        if (models().dbGetObjectType(id) == DB_ASSEMBLY)
            std::ranges::copy_if(models().GetAssemblyService()->GetAssemblyObjectsAll(id), std::back_inserter(objects),
                                 [](int member) { return models().IsNotNumbered(member); });
    // The appended parts haven't passed the library's choice yet, so the longer list goes through
    // it again before the changed objects are added. If nothing is left, the user is told to
    // select something and no run starts.
    objects = model::WithChangedOfTheirMarks(models().ChooseForNumbering(objects, isFull));
    if (objects.empty()) {
        msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell);
    } else {
        numRunNumbering(isFull, objects);
        if (optOptions_c::Get().GetBool("QZ_REDRAW_VIEWS_AFTER_SELECTED_NUMBERING")) io_redraw_all_views_flags(0x102, 0x102);
        models().CommitChanges();
    }
    models().EndNumbering();
    // Drawings are told after EndNumbering, and just when there was something to number. The count
    // returned is that of the objects chosen, whatever became of the run.
    if (!objects.empty()) numTellDrawings();
    return static_cast<int>(objects.size());
}

// Asks before it locks: a no from the change manager or to the upgrade question ends the call
// before the database is touched here. The upgrade question is left out when a save comes first.
// Returns 1 when the numberer has finished, and 0 when the run was refused, couldn't save or
// wasn't done.
int numRunNumbering(int full, std::span<const int> objects) {
    if (!isAllowedByChangeManager()) return 0;
    numbering::Settings_s settings = numGetSettings();
    if (!settings.saveBefore && !numMayUpgradeDatabase()) return 0;
    msgShowNumbered(msgNumbering, msgPrompt);
    dia_close_numbering_results();  // of the run before, with its lock

    const std::shared_ptr<numbering::DatabaseHelper_i> database = models().GetNumberingDatabase();
    const std::shared_ptr<numbering::Lock_s> lock = database->Lock(diaLockedModelRetryCallback);
    if (settings.saveBefore) {
        if (!saveBefore(*database, lock)) return 0;
        // Read again, since the settings may be different after the save. The fields below have to
        // be set after this, or they would be overwritten.
        settings = numGetSettings();
    }
    settings.full = full;
    settings.objectsGiven = !objects.empty();
    // renumber 0 stands for numbering everything anew, which doesn't fit a run on given objects,
    // so the model's own state takes its place.
    if (settings.objectsGiven && settings.renumber == 0) settings.renumber = settings.state;
    return numNumberWithCancelDialog(lock, settings, objects);
}

int numNumberingCancelled() {
    const int dropped = theDrawings().NumberingCancelled();
    models().EndNumbering();
    return dropped;
}

bool numModelNumberingState1() { return models().IsMarkedForNumbering(); }
bool numModelNumberingState2() { return models().AreAssembliesMarked(); }
int numIsSavingBeforeNumbering() { return isSavingBefore; }
void numSetChangeManagementNumberingFlag(int word) { changeManagement = word; }

// --- Menus and the dialogs that ask for numbering

static int numberAsChosen() {
    // A ticked box numbers what has changed in the whole model. Otherwise the selection is joined
    // with the marked objects, so that a waiting command gets the numbers it needs. The empty kind
    // is not "full", so unchanged objects aren't forced in.
    if (numIsModifiedNumberingChecked()) return numPerformNumbering("");
    Ids_t objects = mopGetSelectedObjects();
    std::ranges::copy(model::GetMarkedForNumbering(), std::back_inserter(objects));  // whatever is selected by now
    return numberChosen(std::move(objects), "");
}

// The dialog closes.
static int cancelNumbering() {
    numNumberingCancelled();
    return 0;
}

static int numberForDrawings() {
    const int check = numGetFullNumberingCheck();
    if (check == 1) return numPerformNumbering("full");
    // 0 is an unticked box and -1 a closed dialog; both go on to number what has changed. Any
    // other value does nothing.
    if (check != 0 && check != -1) return 0;
    const bool isMarked = numModelNumberingState1() || numModelNumberingState2();
    // The selection is used when a waiting command has marked objects and the option is set as
    // well; if either is missing, the whole model is numbered.
    return isMarked && optOptions_c::Get().GetBool("QZ_USE_NUMBER_SELECTED_FOR_DRAWING_CREATION_AND_UPDATE") ? numNumberSelected("")
                                                                                                             : numPerformNumbering("");
}

DA_CALLBACK_AS(acmd_numbering, numberAsChosen);
DA_CALLBACK_AS(acmd_numbering_cancelled, cancelNumbering);
DA_CALLBACK_AS(acmd_partnumbers_all, numPerformNumbering);
DA_CALLBACK_AS(acmd_partnumbers_all_activ, numberForDrawings);
DA_CALLBACK_AS(acmd_partnumbers_selected, numNumberSelected);
DA_CALLBACK_AS(acmd_display_partnumbers_set_options, dia_open_numbering_settings);
