// Another model into the open one.

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "calvix/model_set.h"
#include "corpa/inquire/figures.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/marks_of_copy.h"
#include "corpa/model/model.h"
#include "corpa/model/news.h"
#include "corpa/model/numbers_apart.h"
#include "corpa/model/other_models.h"
#include "corpa/model/saved_entries.h"
#include "corpa/objects/contacts.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/questions/error_dialogs.h"
#include "exchange/api/parts_of_copy.h"
#include "model/lifecycle/save_model.h"
#include "model/numbering/number_objects.h"
#include "plana/arrivals.h"
#include "plana/marks.h"
#include "sharing/conflict_list.h"
#include "sharing/other_model.h"
#include "sharing/sharing_commands.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// Brings another model into the open one and settles with the user what the two disagree on.
// importFrom does the work for both callbacks: it notes which objects exist, imports, asks about
// objects deleted on either side, deletes the unwanted ones and then commits and reports according
// to the result. What the user keeps against a deletion is gathered in `kept` and selected at the
// end. The order matters, as newcomers are found by comparing with the ids noted before the
// import. Without questions no deletion is proposed and nothing is selected.
int ask(const char* bitmap, const char* text, const char* button1, const char* button2 = nullptr, const char* title = "albl_Model_import") {
    return kit_dad_displayquestiondialog(diaGetLabelText(title), "main_frame", bitmap, diaGetLabelText(text), diaGetLabelText(button1),
                                         button2 ? diaGetLabelText(button2) : nullptr, nullptr, nullptr, nullptr, nullptr);
}

// Compares with what the store holds now, so objects deleted in between are not among the result.
// That is why importFrom calls it twice, before and after the unwanted ones are deleted.
Ids_t newObjects(const Ids_t& before) {
    const std::unordered_set<int> known(before.begin(), before.end());
    Ids_t objects = model::store::Db(model::store::DB_MODEL).Ids();
    std::erase_if(objects, [&](int id) { return known.contains(id); });
    return objects;
}

// Types without a phase are passed over. The ids must still be in the store, as Find is used
// without a test.
void lockAll(const Ids_t& objects) {  // so that nobody changes by mistake what others answer for
    for (const int id : objects)
        if (models().KindHasPhase(model::store::Db(model::store::DB_MODEL).Find(id)->type)) models().LockObject(id);
}

// Gives identification, place and remark, as in "B12, A/1 (changed)". The place is left out if the
// object has no extrema, the remark if it was not both deleted and changed.
std::string nameOf(int id, const char* changed) {  // who answers for it may want to know
    geometry::Extrema_c box;
    constexpr int globalBox = 3;
    const std::string place = models().GetExtrema(id, globalBox, box) ? model::inquire::PositionCode(box) : "",
                      name = models().GetIdentificationText(id) + (place.empty() ? "" : ", ") + place;
    return model::IsDeletedAndChanged(id) ? name + " (" + diaGetLabelText(changed) + ')' : name;
}

std::string namesOf(const Ids_t& objects, const char* changed) {  // few one by one, many by how many have a name
    constexpr size_t few = 6;
    const auto partOf = [](int id) { return model::store::Db(model::store::DB_MODEL).Get<db_part_s>(id); };
    const auto isContested = [&](int id) { return partOf(id) && model::IsDeletedAndChanged(id); };  // on which one has to decide
    // Contested parts are named one by one even in a long list, unless there are more than six of
    // them. With 10 objects, 2 of them contested, these 2 are named and the other 8 counted; with
    // 7 contested all 10 are counted.
    const bool areContestedFew = size_t(std::ranges::count_if(objects, isContested)) <= few;
    std::vector<std::string> names;
    std::map<std::string, int> counts;
    for (const int id : objects) {
        if (objects.size() <= few || (areContestedFew && isContested(id))) {
            names.push_back(nameOf(id, changed));
            continue;
        }
        const auto* const part = partOf(id);
        // A part goes by its own name, anything else, or a part without one, by its description.
        const std::string described = models().GetDescription(id), name = part && !part->name.empty() ? part->name : described;
        // Cut at the first " (", so that "Beam (1)" and "Beam (2)" count together as "2 Beam"; a
        // name without one stays whole. The remark is put on after the cut, which keeps changed
        // objects in a count of their own.
        ++counts[name.substr(0, name.find(" (")) +
                 (model::IsDeletedAndChanged(id) ? std::string(" (") + diaGetLabelText(changed) + ')' : "")];
    }
    std::string text = names.empty() ? "" : msgShortList(names);
    for (const auto& [name, count] : counts) text += (text.empty() ? "" : ", ") + std::to_string(count) + ' ' + name;
    return text;
}

// True only if there is something to delete and the user said yes. After any other answer the
// objects are added to `kept`, behind what is already there.
bool isToDelete(const Ids_t& objects, const char* question, const char* changed, Ids_t& kept) {
    std::string text = msgGetText("info", question);
    size_t position = 0;
    msgPutArgument(text, position, namesOf(objects, changed));
    const char* const title = "albl_Deleted_objects";  // scripts answer by titles, and this question doesn't come each time
    // An empty list is tested first, so that no question appears for it.
    if (objects.empty() || ask("win_question", text.c_str(), "albl__Yes", "albl__No", title) == 1) return !objects.empty();
    std::ranges::copy(objects, std::back_inserter(kept));
    return false;
}

void select(const Ids_t& objects) {
    selt_unselect_all();
    // Objects without a selection type are skipped, and listeners are told once, after the last
    // one.
    for (const int id : objects)
        if (const int type = sel_get_object_select_type(id)) selt_select_object(SELT_ADD, id, 0, type);
    sel_notify_listeners();
}

// Has to run while the objects are still in the store, as it looks up their joints there.
void tellWhatFallsWith(const Ids_t& deleted, const std::unordered_set<int>& came) {  // a beam that has come hangs on a column that goes
    const model::store::Store_c& objects = model::store::Db(model::store::DB_MODEL);
    const auto isDeleted = [&](int id) { return std::ranges::find(deleted, id) != deleted.end(); };
    std::vector<model::Conflict_s> fallen;
    for (const int id : deleted)
        for (const int joint : objects.Referrers(id, DB_JOINT))
            if (const Ids_t parts = models().GetConnection(joint).parts;
                came.contains(joint) && !isDeleted(joint) && !std::ranges::all_of(parts, isDeleted))
                fallen.push_back(model::LostConflict(model::Conflict_s::Fallen, *objects.Find(joint)));
    model::TellConflicts(fallen, {});
}

// An older copy of this model still has what was deleted here since. `kept`: what the user wants to keep.
Ids_t askAboutDeleted(Ids_t added, Ids_t& kept) {
    const model::store::Store_c& objects = model::store::Db(model::store::DB_MODEL);
    // Known by guid, since an object that comes back with the copy need not have the id it had
    // here.
    std::unordered_set<std::string> deleted;
    for (const int id : objects.Ids(DB_DELETED_TRACE)) deleted.insert(objects.Get<db_deleted_s>(id)->guid);
    // Filled before `added` shrinks: the test for pieces and tellWhatFallsWith need everything
    // that came, not just what is asked about.
    const std::unordered_set<int> came(added.begin(), added.end()),
        gone(model::ArrivalsGoneHere().begin(), model::ArrivalsGoneHere().end());
    std::erase_if(added, [&](int id) {
        const model::store::Object_s& row = *objects.Find(id);
        const bool isShown = row.type != DB_POINT && row.type != DB_ASSEMBLY && SelectType(*row.record, false),
                   isPiece = row.father && !came.contains(row.father);  // a connection that stands here has it again
        // What remains is shown to the user, is no piece of an object that stood here before, and
        // was deleted here, by its id among the gone arrivals or by its guid among the traces.
        return !isShown || isPiece || !(gone.contains(id) || deleted.contains(row.guid.Text()));
    });
    if (!isToDelete(added, "import_brings_deleted", "albl_changed_there_since", kept)) return {};
    std::erase_if(added, [&](int id) { return objects.Find(id)->father != 0; });  // goes with its connection, or stays with it
    tellWhatFallsWith(added, came);
    return added;
}

// Whoever got a copy may have deleted what is wrong, or only what he didn't need.
Ids_t askAboutDeletedThere(Ids_t& kept) {
    Ids_t deleted = model::DeletedInCopy();
    // These ids come from the comparison with the copy and may have no row here, hence the test
    // for null.
    std::erase_if(deleted, [](int id) {
        const model::store::Object_s* row = model::store::Db(model::store::DB_MODEL).Find(id);
        return !row || row->type == DB_POINT || row->type == DB_ASSEMBLY || !SelectType(*row->record, false);
    });
    // Each has deleted one of two in one place: with this one none would be left.
    const auto last = std::ranges::stable_partition(deleted, std::not_fn(model::IsLastOfTwo));
    const Ids_t lastOfTwo(last.begin(), last.end());
    deleted.erase(last.begin(), last.end());
    // Only told, not asked: these objects stay in any case and count as kept.
    if (!lastOfTwo.empty()) {
        msgShowMessageDialogWithArgument("Last of two dialog", "info", "import_last_of_two", namesOf(lastOfTwo, "albl_changed_here_since"),
                                         msgCaution);
        std::ranges::copy(lastOfTwo, std::back_inserter(kept));
    }
    return isToDelete(deleted, "import_lacks", "albl_changed_here_since", kept) ? deleted : Ids_t();
}

// Its office has taken in what was made here under other numbers, as these were taken there.
bool mayTakeNumbers(const std::string& numbers) {
    std::string text = msgGetText("info", "import_numbers_there");
    size_t position = 0;
    msgPutArgument(text, position, numbers);
    return ask("win_question", text.c_str(), "albl__Yes", "albl__No") == 1;
}

// Gives a label key if no reason is known, else the finished text with the reason put in.
std::string whyImpossible() {
    if (model::WhyNotImported().empty()) return "albl_It_is_not_possible_to_import";
    std::string text = msgGetText("info", "import_unreadable");
    size_t position = 0;
    msgPutArgument(text, position, model::WhyNotImported());
    return text;
}

void tellWhatHasCome(const shrOtherModel_c& other) {
    const model::News_s news = model::TakeNews();
    // If objects were only dragged along or other marks came, the count is 0 but it is not
    // nothing: the message then stands without an addition.
    const bool isNothing = news.Count() + news.dragged == 0 && news.otherMarks.empty();
    const std::string what = news.Count() ? shrCountsOf(news) : isNothing ? msgGetText("info", "model_imported_nothing") : "";
    msgShowInfoRaw(msgGetText("info", "model_imported") + (what.empty() ? "" : ' ' + what));
    other.Finish(model::Arrivals(), news);
}

void importFrom(const char* folder, bool isAsked) {
    // Results of ImportModel that importFrom answers; another value reaches the default branch and
    // is passed over without a message.
    enum { Done = 0, Impossible = 2, Identical = 3, VersionConflict = 5, Autosaved = 6 };
    unsigned problems = 0;
    // This and firstNew must be taken before ImportModel; afterwards old and new objects could not
    // be told apart.
    const Ids_t before = model::store::Db(model::store::DB_MODEL).Ids();
    const int firstNew = model::store::Db(model::store::DB_MODEL).PeekNextId();
    const shrOtherModel_c other(folder);
    // Without questions it gets no function to ask with. Neither this object nor `same` is used by
    // name below: they only have to live while the import runs.
    const model::NumbersQuestion_c question(isAsked ? model::NumbersQuestion_c::Ask_t(mayTakeNumbers) : nullptr);
    const model::SameParts_c same([folder](const model::store::Store_c& copy) { return qzFindSameParts(folder, copy); });
    // Optional so that it can be ended before the function returns, see the reset below.
    std::optional<model::CommitsAreNews_c> collecting(std::in_place, diaGetLabelText("albl_The_import"));
    int result = models().ImportModel(folder, {}, problems);
    // An impossible import is left out here, as it gets its own message below.
    if (problems & 0x100 && result != Impossible) diaShowDatabaseReadError(problems);  // of this model, not of a file that is none
    if (result == Done) other.TakeOptions();
    if (result == Done) other.TakeReferenceFiles();
    if (result == Done) other.FollowOwnSizes();
    if (result == Done) model::BuildFailed();  // there, for want of a profile that is here
    // An identical copy was read too: it may still lack objects, or bring marks and settings, so
    // those steps run for both results.
    const bool isRead = result == Done || result == Identical;
    Ids_t kept, unwanted = result == Done && isAsked ? askAboutDeleted(newObjects(before), kept) : Ids_t();
    if (isRead && isAsked) std::ranges::copy(askAboutDeletedThere(kept), std::back_inserter(unwanted));
    // Before DeleteObjects, after which the objects could no longer be looked up.
    model::objects::NoteContactsOf(unwanted);
    // Raised to Done even after Identical, because the deletion has changed the model and only
    // that branch commits. The marks below do the same.
    if (!unwanted.empty() && models().DeleteObjects(unwanted)) result = Done;
    if (isRead && model::SettleMarksOfCopy(numGetSettings(), other.NumbersBefore())) result = Done;
    // Asked anew, so that what has just been deleted is neither taken in nor locked.
    const Ids_t added = newObjects(before);
    drawings::NoteArrivals(added);
    if (isRead) drawings::FollowNumbersOfOthers();
    const bool haveSettingsCome = isRead && other.TakeSavedSettings();
    switch (result) {
        case Done:
            analysis::TakeIn(added);
            if (optOptions_c::Get().GetBool("QZ_MODEL_IMPORT_LOCK_OBJECTS")) lockAll(added);
            // Ids given out since the start of the import lie between these two: with a next id of
            // 501 before and 521 now, they begin at 501.
            drVisibilityStatusBrought(firstNew, model::store::Db(model::store::DB_MODEL).PeekNextId());
            models().CommitChanges();
            ReloadSiteTaskManager();
            dotRaiseEvent("OnModelLoad");
            PlotBufferFlush();
            RunChangeManager("OnModelImported");
            // Ends the collecting after the commit and before tellWhatHasCome takes the news.
            collecting.reset();
            tellWhatHasCome(other);
            break;
        case Impossible: ask("warning", whyImpossible().c_str(), "albl__OK"); break;
        case Identical:
            // The conflicts are told first in any case. "Identical" is said only if there were
            // none and no settings came either.
            if (!other.TellConflicts() && !haveSettingsCome) ask("win_message", "albl_Model_import_file_is_identical", "albl__OK");
            break;
        case VersionConflict: msgShowMessageDialog("dialog_err", "version_conflict"); break;
        case Autosaved: ask("win_message", "albl_It_is_not_possible_to_import_a_model_stored_with_autosave_", "albl__OK"); break;
        default: break;
    }
    // Whatever the result, the user sees in the view what he decided to keep.
    if (!kept.empty()) select(kept);
}

// Every step before importFrom can end the command with the model not yet imported into: a
// multi-user model, a refused warning, no folder, a folder of another model that the user
// declines, or a save that did not succeed.
int diaImportModelCB() {
    if (models().IsMultiUser()) {
        ask("warning", "albl_Multiuser_cannot_use_model_import_only_single", "albl__Cancel");
        return 0;
    }
    if (!models().HasRuntimeIds() && ask("warning", "albl_Multiuser_not_possible_if_import_model", "albl__OK", "albl__Cancel") != 1)
        return 0;
    char folder[1024] = "";
    const std::string start = optOptions_c::Get().GetString("QZ_RUNPATH");
    const char* const title = diaGetLabelText("albl_BrowseForTheModelFolder");
    if (kit_dad_directorybrowser(title, start.empty() ? nullptr : start.c_str(), folder, sizeof folder) != 1 || !*folder) return 0;
    // Empty for a copy of this model, which then needs no question.
    const std::string stranger = model::IsOfThisModel(folder) ? std::string() : msgGetText("info", "import_no_copy");
    if (!stranger.empty() && ask("win_question", stranger.c_str(), "albl__Yes", "albl__No") != 1) return 0;
    cmdMakeModelShareable();
    if (models().HasUnsavedChanges() && !cmdSaveModelDefault()) return 0;  // the way back, if the import is not what was wanted
    importFrom(folder, true);
    return 0;
}

// Does not choose a folder, check for multi-user or save first: this is up to the caller. Without
// a folder it only makes the model shareable.
int diaImportModelFileCB(const char* folder) {  // without questions
    cmdMakeModelShareable();
    if (folder) importFrom(folder, false);
    return 0;
}

}  // namespace

DA_CALLBACK(diaImportModelCB);
DA_CALLBACK(diaImportModelFileCB);
