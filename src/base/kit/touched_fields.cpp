/*
 * Remembers for each dialog which object or tool it shows and what the user has touched in it, so
 * that Modify can give others just that. Filling a dialog starts its record, edits add to it, and
 * a running Modify asks for the touched fields and switches the remaining check boxes off until it
 * ends. What was given is marked as taken, and the next edit then begins a new collection. After a
 * commit, dialogs that can be read again are filled anew, and what was typed is put back.
 */
#include "base/kit/touched_fields.h"

#include <algorithm>
#include <deque>
#include <set>
#include <string_view>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/enter_key.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "corpa/store/store.h"
#include "fenestra/field_values.h"

namespace {

using Values_t = std::map<std::string, fenestra::FieldValue_t>;

// Several dialogs may show the same object or tool; IsBeside finds them, and most flags are set
// for all of them together. An edit stays in touched when it is taken and moves to taken with the
// next edit.
struct Shown_s {
    int object = 0;
    std::string tool{};  // whose values it shows in place of an object
    diaTicks_t ticks{};  // as they were when the fields were filled
    diaTouched_t touched{}, taken{};
    bool isTouched = false;  // here or in another dialog that shows it, such as that of its user-defined attributes
    bool isTaken = false;
    bool isOpenedOn = false;    // the object, and not filled by "Get", which is for giving all of it to others
    bool isForOthers = false;   // the last Modify, and not for the object
    bool isAhead = false;       // others got from it what the object hasn't
    bool awaitsCommit = false;  // of what others got
    diaReadAgain_t readAgain{};
    int database = 0;   // of the object: elsewhere others have its identifier
    Values_t values{};  // of the fields, as they were filled or last given

    bool IsBeside(const Shown_s& other) const { return object == other.object && tool == other.tool; }
};

std::map<std::string, Shown_s> shownObjects;  // by dialog
// A count and not a flag, because the scopes may be nested.
int notByUser = 0;                            // scopes that are alive
std::string touchedTool;                      // whose Modify runs: the dialog of its user-defined attributes may never have been open
std::string modifying;                        // the dialog whose Modify runs
std::pair<std::string, const diaTouched_t*> givenFrom;  // the dialog whose Modify gives no more than this

std::string currentDialog() {
    const char* const dialog = kit_dad_getcurrentdialog();
    return dialog ? dialog : "";
}

// Part of the name is enough: "more_enable_2" counts too.
bool isOfUserAttributes(std::string_view toggle) {  // these have check boxes of their own
    return std::ranges::any_of(std::to_array<std::string_view>({"more_enable", "MoreEnable", "dia_more", "UserDefined", "user_attr"}),
                               [=](std::string_view word) { return toggle.find(word) != toggle.npos; });
}

diaTicks_t ticksOf(const std::string& dialog) {
    diaTicks_t ticks;
    if (dialog.empty()) return ticks;
    int32_t isOn = 0;
    // A check box that can't be read gets no entry, which differs from one that is off.
    for (const std::string& toggle : diaCheckBoxesBesideFields(dialog.c_str(), dialog.c_str()))
        if (!isOfUserAttributes(toggle) && diaGetFieldValue(toggle.c_str(), &isOn)) ticks[toggle] = isOn;
    return ticks;
}

// With objects 7 and 9 of one type, 7 is one of several; alone, or beside objects of other types,
// it isn't.
bool isOneOfSeveral(int id, std::span<const int> objects) {  // of its type
    const int type = models().dbGetObjectType(id);
    const auto isLike = [=](int other) { return other != id && models().dbGetObjectType(other) == type; };
    return std::ranges::count(objects, id) && std::ranges::any_of(objects, isLike);
}

bool isTouchedTool(const std::string& dialog) {
    const auto found = shownObjects.find(dialog);
    return found != shownObjects.end() && !found->second.tool.empty() && found->second.isTouched;
}

// --- Dialogs that stay open

Values_t valuesIn(const std::string& dialog) {
    const diaCurrentDialogScope_c scope{dialog.c_str()};
    return scope ? fenestra::ReadFields() : Values_t();
}

// The dialog has to be current and already filled again; the values from before the filling come
// as the last argument.
void keepTyped(const std::string& dialog, Shown_s& shown, const Values_t& before) {  // with all ticks
    const std::vector<std::string> ticks = diaCheckBoxesBesideFields(dialog.c_str(), dialog.c_str());
    // Read before anything is written back, so that the record holds the filled values and a typed
    // one still counts as typed at the next filling.
    Values_t values = fenestra::ReadFields();
    for (const auto& [field, value] : before) {
        // A value that differs from the noted one was typed. Noted 5, typed 7, filled with 6: 7 is
        // written back. Noted 5 and still 5, filled with 6: 6 stays. Check boxes are written back
        // in either case.
        const auto given = shown.values.find(field);
        if (given == shown.values.end() || given->second != value || std::ranges::count(ticks, field)) fenestra::WriteField(field, value);
    }
    shown.values = std::move(values);
}

void showAgain(const std::vector<std::string>& dialogs) {
    // The values of all the dialogs are saved before the first is filled, since filling one may
    // overwrite another. Dialogs of another database or no longer displayed are passed over.
    std::vector<std::pair<std::string, Values_t>> open;
    for (const std::string& dialog : dialogs)
        if (shownObjects[dialog].database == models().GetCurrentDatabase() && diaIsDialogDisplayed(dialog))
            open.emplace_back(dialog, valuesIn(dialog));
    // While this lives, a filling that reports its object or touches fields leaves the records as
    // they are; otherwise they would be started anew and the touched fields lost.
    const diaNotByUser_c onlyShown;
    for (const auto& [dialog, before] : open)  // one may fill another, such as that of its user-defined attributes
        if (const diaCurrentDialogScope_c scope{dialog.c_str()}) shownObjects[dialog].readAgain();
    // A second pass, as a later filling could undo what was put back in an earlier dialog.
    for (const auto& [dialog, before] : open) {
        if (const diaCurrentDialogScope_c scope{dialog.c_str()}) keepTyped(dialog, shownObjects[dialog], before);
        shownObjects[dialog].isAhead = false;
    }
}

bool givesToOthers(const Shown_s& shown) {  // the Modify that runs, and the next selected ones may get the same
    const auto running = shownObjects.find(modifying);
    return running != shownObjects.end() && running->second.isForOthers && running->second.IsBeside(shown);
}

// Runs at each commit. Passed over are the dialogs whose values others have just got, those that
// can't be read again, and those of the Modify that is still running for others.
int showObjectsAgain() {
    std::vector<std::string> dialogs;
    for (auto& [dialog, shown] : shownObjects) {
        // The exchange stands first so that the mark is used up by this commit whatever the other
        // conditions say; the next commit may fill the dialog again.
        if (std::exchange(shown.awaitsCommit, false) || !shown.readAgain || dialog == modifying || givesToOthers(shown)) continue;
        // In taken only the check boxes are looked up, so it doesn't matter that merge leaves out
        // the fields of one that is already there.
        if (shown.isAhead && shown.isTaken) shown.taken.merge(std::exchange(shown.touched, {}));  // it isn't shown any more
        dialogs.push_back(dialog);
    }
    showAgain(dialogs);
    return 0;
}

}  // namespace

void diaNoteShownObject(int id, diaReadAgain_t readAgain) {
    const std::string dialog = currentDialog();
    // No object, no ticks; the next object of a tool is -1 and does get them.
    diaNoteShownObject(dialog, id, id ? ticksOf(dialog) : diaTicks_t(), std::move(readAgain));
}

void diaNoteShownObject(const std::string& dialog, int id, const diaTicks_t& ticks, diaReadAgain_t readAgain) {
    if (notByUser) return;
    // The static variable makes the first dialog that can be read again register the listener,
    // once for the process.
    if (readAgain) [[maybe_unused]]
        static const bool isListening = (models().AddCommitListener(showObjectsAgain), true);
    const bool isOfTool = id == diaNextObject;
    // Replaces the whole record, so touched and taken fields and their flags start empty.
    shownObjects[dialog] = {.object = isOfTool ? 0 : id,
                            .tool = isOfTool ? dialog : "",
                            .ticks = ticks,
                            .isOpenedOn = diaEnterModifies_c::IsMeant(),
                            .readAgain = std::move(readAgain),
                            .database = models().GetCurrentDatabase()};
    // The fields must have been filled by now, as this reading is what later tells typed values
    // from filled ones.
    if (Shown_s& shown = shownObjects[dialog]; shown.readAgain) shown.values = valuesIn(dialog);
}

void diaNoteTicks(const std::string& dialog, const diaTicks_t& ticks) {
    if (const auto found = shownObjects.find(dialog); found != shownObjects.end()) found->second.ticks = ticks;
}

// Makes a record if the dialog has none. The shared tool name is what IsBeside goes by, so edits
// in one dialog count for the other.
void diaNoteOpenedFrom(const std::string& dialog, const std::string& caller) {
    if (diaIsOfTool(caller)) shownObjects[dialog].tool = caller;
}

bool diaIsOfTool(const std::string& dialog) {
    const auto found = shownObjects.find(dialog);
    return found != shownObjects.end() && !found->second.tool.empty();
}

// Only marks; the touched fields stay until the next edit, so a second Modify can give them again.
void diaNoteAppliedFields(const std::string& dialog) {
    const auto found = shownObjects.find(dialog);
    if (found == shownObjects.end() || (found->second.tool.empty() && !found->second.isOpenedOn)) return;
    const Shown_s taken = found->second;
    for (auto& [name, shown] : shownObjects) shown.isTaken |= shown.IsBeside(taken);
}

void diaNoteTakenFields(const std::string& dialog) {
    diaNoteAppliedFields(dialog);
    const auto found = shownObjects.find(dialog);
    if (found == shownObjects.end()) return;
    const bool areOthers = found->second.isForOthers;
    std::vector<std::string> ahead;
    for (auto& [name, shown] : shownObjects) {
        // The dialog itself is always included; others beside it only when other objects got the
        // values or they were ahead themselves.
        if (name != dialog && !(found->second.IsBeside(shown) && (areOthers || shown.isAhead))) continue;
        // What stands there now has been given, so it no longer counts as typed.
        if (shown.readAgain) shown.values = valuesIn(name);
        // The object has now got values itself, so a dialog that was ahead of it can show it
        // again.
        if (shown.isAhead && !areOthers && shown.readAgain) ahead.push_back(name);
        shown.isAhead |= areOthers;
        // With changes still open, the commit to come is that of the given values, and must not
        // fill the dialog with those of the object.
        shown.awaitsCommit = areOthers && model::store::Db().Journal().HasOpenChanges();
    }
    showAgain(ahead);
}

diaNotByUser_c::diaNotByUser_c() { ++notByUser; }
diaNotByUser_c::~diaNotByUser_c() { --notByUser; }

// The former name is kept and put back, so that one Modify may run within another.
diaModifyRuns_c::diaModifyRuns_c(std::string dialog) : before(std::exchange(modifying, std::move(dialog))) {}
diaModifyRuns_c::~diaModifyRuns_c() { modifying = before; }

void diaNoteTouchedField(const std::string& dialog, const std::string& toggle, const std::string& field) {
    const auto found = shownObjects.find(dialog);
    if (notByUser || found == shownObjects.end() || (!found->second.object && found->second.tool.empty())) return;
    for (auto& [name, shown] : shownObjects) {
        if (!shown.IsBeside(found->second)) continue;
        // The first edit after a taking starts afresh in all dialogs beside this one. Colour
        // touched and taken, then height touched: the next Modify gives only the height.
        if (std::exchange(shown.isTaken, false)) shown.taken.merge(std::exchange(shown.touched, {}));
        shown.isTouched = true;
    }
    // The field goes to its own dialog only, whereas isTouched has been set for the others too.
    found->second.touched[toggle].insert(field);
}

// No value means no restriction: the ticks decide. An empty collection, in contrast, means that
// nothing is to be given.
std::optional<diaTouched_t> diaOnlyTouched(const std::string& dialog, const diaTicks_t& now, std::span<const int> objects) {
    const auto found = shownObjects.find(dialog);
    if (found != shownObjects.end() && !objects.empty())
        found->second.isForOthers = found->second.isOpenedOn && found->second.object && !std::ranges::count(objects, found->second.object);
    // A dialog without a record counts as a tool of its own with nothing touched. While the Modify
    // of a touched tool runs, it therefore gives nothing.
    const Shown_s shown = found != shownObjects.end() ? found->second : Shown_s{.tool = dialog};
    const bool isOfTool = !shown.tool.empty() || (!touchedTool.empty() && shown.object);
    if (objects.empty() || !(shown.isTouched || (!touchedTool.empty() && isOfTool))) return {};
    // A check box whose state has changed since the filling, without an edit that explains it, was
    // set by hand. That is a choice of the user's, so the restriction is dropped.
    const auto isTickedByUser = [&](const auto& tick) {
        const auto before = shown.ticks.find(tick.first);
        return before != shown.ticks.end() && before->second != tick.second && !shown.touched.contains(tick.first) &&
               !shown.taken.contains(tick.first);
    };
    if (std::ranges::any_of(now, isTickedByUser)) return {};
    // An object that is modified alone gets everything ticked, unless others got values from its
    // dialog before.
    return isOfTool || shown.isForOthers || shown.isAhead || isOneOfSeveral(shown.object, objects) ? std::optional(shown.touched)
                                                                                                   : std::nullopt;
}

bool diaIsTouched(const diaTouched_t& touched, const std::string& toggle, const std::string& field) {
    const auto found = touched.find(toggle);
    // An empty field name stands for everything beside the check box.
    return found != touched.end() && (found->second.contains("") || found->second.contains(field));
}

diaWithoutUntouched_c::diaWithoutUntouched_c(std::span<const int> objects)
    : dialog(currentDialog()), runs(dialog), given(diaOnlyTouched(dialog, ticksOf(dialog), objects)) {
    // Set only after the touched fields were worked out, so it affects the dialogs asked during
    // this Modify and not this one.
    if (isTouchedTool(dialog)) touchedTool = dialog;
    if (!given) return;
    // Points into this object, so the destructor has to take it back.
    givenFrom = {dialog, &*given};
    constexpr int32_t none = 0;
    // Code that goes by the ticks then passes over the untouched fields. Only boxes that really
    // were switched off are noted for switching on again.
    for (const auto& [toggle, isOn] : ticksOf(dialog))
        if (isOn && !given->contains(toggle) && diaSetFieldValue(toggle.c_str(), &none)) off[toggle] = isOn;
}

diaWithoutUntouched_c::~diaWithoutUntouched_c() {
    if (touchedTool == dialog) touchedTool.clear();
    // Another scope may have put its own collection there meanwhile; that one is left alone.
    if (given && givenFrom.second == &*given) givenFrom = {};
    // Modify may have closed the dialog, and then there are no ticks to put back.
    const diaCurrentDialogScope_c isDisplayed{dialog.c_str()};
    if (!isDisplayed) return;
    for (const auto& [toggle, isOn] : off) diaSetFieldValue(toggle.c_str(), &isOn);
}

bool diaIsKept(const std::string& dialog, const std::string& field) {
    if (!givenFrom.second || givenFrom.first != dialog) return false;
    const int object = kit_dao_findobject(diaFindDialogObject(dialog.c_str()), nullptr, field.c_str(), 2);
    std::string toggle;  // that its callback switches on
    // One check box can stand for several fields. If it has a and b and only a was touched, b is
    // kept and a is given; a field whose check box isn't given at all answers false.
    return dao_getattributes(object, {{"CALLBACKPARAMETER", &toggle}}) == FNK_ERROR_OK && givenFrom.second->contains(toggle) &&
           !diaIsTouched(*givenFrom.second, toggle, field);
}

void diaTellOfUntouched() {
    diaNoteTakenFields(currentDialog());
    const std::string text = msgGetText("info", "others_keep_untouched_fields"), told = diaUnreadInfo();
    // Added to an unread message so as not to displace it, and not a second time if it is already
    // there.
    if (told.find(text) == told.npos) msgShowInfoRaw(told.empty() ? text : told + ' ' + text);
}

std::vector<std::string> diaCheckBoxesBesideFields(const char* dialog, const char* object) {
    // A dialog that isn't displayed is looked up by its name under object 1 instead.
    const int displayed = diaFindDialogObject(dialog), top = displayed ? displayed : kit_dao_findobject(1, nullptr, dialog, 2);
    const bool isWhole = std::string_view(dialog) == object;
    std::vector<std::string> found;
    // Goes through the tree level by level. The step of the loop removes the front, so each
    // continue moves on to the next object as well.
    for (std::deque<int> rest{isWhole ? top : kit_dao_findobject(top, nullptr, object, 2)}; !rest.empty(); rest.pop_front()) {
        const int next = rest.front();
        std::string type, name, label;
        // A column is left out with everything in it.
        if (!next || dao_getobjecttype(next, &type) != FNK_ERROR_OK || type == "column") continue;
        if (type == "checkbutton") {
            dao_getobjectname(next, &name);
            // A check box with a label is passed over; one whose label can't be read counts as
            // having none.
            if (dao_getattributes(next, {{"LABEL", &label}}) != FNK_ERROR_OK || label.empty()) found.push_back(name);
            continue;
        }
        // Only direct children are queued, so that no object gets in from two levels.
        for (int child = kit_dao_findobject(next, nullptr, nullptr, 3); child; child = kit_dao_findobject(next, nullptr, nullptr, child))
            if (dao_getobjectparent(child) == next) rest.push_back(child);
    }
    return found;
}
