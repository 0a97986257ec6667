/*
 * Tells the user about parts whose solids fail, in two ways. A listener on the model store
 * examines the parts touched by a small commit and names those that cuts have left empty. The
 * notice function reports errors gathered by the solid library, as a message for new ones and once
 * in a dialog that lists all. The two keep no common state, but both read the library's error
 * list.
 */
#include "dialogs/questions/solid_errors.h"

#include <algorithm>
#include <set>
#include <span>
#include <string>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/changes.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "voluma/query_interface.h"

namespace {

// Compares texts of the form "12: reason" with those of the previous call. The remembered set is
// replaced, not extended, so an error that was gone in one call and returns in a later one is told
// again.
std::set<std::string> tellNewErrors() {  // answers all
    static std::set<std::string> told;
    std::set<std::string> errors;
    for (const solids::SolidError_s& error : solids::GetErrors())
        if (models().dbGetObjectType(error.object)) errors.insert(std::to_string(error.object) + ": " + error.text);  // else it is deleted
    std::string news;
    // Once the message has 200 bytes or more, the next new error adds "; …" and the rest are left
    // out. They still count as told.
    for (const std::string& error : errors)
        if (!told.contains(error) && !news.ends_with("…")) news += news.empty() ? error : news.size() < 200 ? "; " + error : "; …";
    if (!news.empty()) msgShowTextByMode("error", "solid_is_incomplete", news, msgPrompt);
    return told = errors;
}

// Collects the parts that depend on the object directly, and those reached through a cut. When the
// end point of a cut moves, the point leads to the cut and the cut to its part.
void addShaped(int id, std::set<int>& parts) {
    const auto isCut = [](int type) { return type == DB_ANTIMATERIAL || type == DB_WELD_CUT; };
    for (const int user : models().Dependants(id)) {
        const int type = models().dbGetObjectType(user);
        if (type == DB_PART) parts.insert(user);
        if (isCut(type))  // moved by its end
            for (const int cut : models().Dependants(user))
                if (models().dbGetObjectType(cut) == DB_PART) parts.insert(cut);
    }
}

class CutAwayWatcher_c : public model::store::StoreListener_i {
    void OnCommit(std::span<const model::store::Change_s> changes, model::store::Reason_e reason) override {
        constexpr size_t byHand = 100;  // more would take a while, as nobody may look at them now
        if (reason != model::store::Reason_e::Commit || changes.size() > byHand) return;
        std::set<int> parts;
        for (const model::store::Change_s& change : changes) {
            // A change that leaves the body the same, such as a new name, can't cut anything away.
            // A new object has no state before and is always examined.
            const bool isOnlyNamed =
                change.before && change.after && model::objects::SameBody(*change.before->record, *change.after->record);
            if (change.db != model::store::DB_MODEL || !change.after || isOnlyNamed) continue;
            if (change.type == DB_PART) parts.insert(change.id);
            addShaped(change.id, parts);
        }
        // A few changes can still reach many parts, and each would need its solid built, so the
        // limit applies here again.
        if (parts.size() > byHand) return;
        std::string names;
        for (const int id : parts)
            if (isCutAway(id)) names += (names.empty() ? "" : ", ") + nameOf(id);
        if (!names.empty()) msgShowTextByMode("error", "nothing_is_left_of_part", names, msgPromptAndBell);
    }

    // A part counts when its solid can't be created and the library gives exactly this reason;
    // other failures are left to the notice below.
    static bool isCutAway(int part) {
        if (solids::GetQueryInterface()->sol_create(part)) return false;
        return std::ranges::any_of(solids::GetErrors(), [part](const solids::SolidError_s& error) {
            return error.object == part && error.text == solids::NothingIsLeft;
        });
    }
    static std::string nameOf(int part) {
        db_part_s record;
        return models().ReadObjectRecord(part, DB_PART, record) && !record.name.empty() ? record.name : std::to_string(part);
    }
};

}  // namespace

void diaWatchForPartsCutAway() {
    // Static, because the store is given a pointer that must stay valid after this function
    // returns.
    static CutAwayWatcher_c watcher;
    model::store::Db().AddListener(&watcher);
}

int diaShowSolidErrorNotice(int count) {
    if (count < 1) return 0;
    const std::set<std::string> errors = tellNewErrors();
    static bool hasRun = false;
    // The order matters: without errors the one showing isn't used up, but with the option off it
    // is, so switching the option on later brings no dialog in this session.
    if (errors.empty() || std::exchange(hasRun, true) || !optOptions_c::Get().GetBool("QZ_ENABLE_SOLID_ERROR_DIALOG")) return 0;

    constexpr const char* dialog = "solid_messages";
    const diaCurrentDialogScope_c restored;
    diaDisplayKitDialog(dialog, "diaSolidMessages", nullptr);
    if (!diaSetCurrentDialog(dialog)) return 0;
    // The dialog gets every current error, including those the message had cut short or told
    // before.
    for (const std::string& error : errors) dad_textadd("errors", (error + '\n').c_str());
    kit_daf_refreshframe(dialog);
    return 1;
}
