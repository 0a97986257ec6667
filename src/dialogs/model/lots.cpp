/*
 * Runs two dialogs on the lots of the model: one creates, changes and deletes lots, the other
 * fills a chosen lot with the selected assemblies. Their fields live in the shared records edited
 * and filled, which diaFieldGetValues and diaFieldSetValues exchange with the kit. Filling goes
 * through assignSelection to apply, directly when the weight fits, else by way of waiting and the
 * confirmation dialog. Listeners on lots, selection and commits keep lists and weights current
 * while the dialogs are shown.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <limits>
#include <memory>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/progress.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/lots.h"
#include "corpa/records/assembly.h"
#include "corpa/records/crud.h"
#include "corpa/records/service_records.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/model/model_dialogs.h"
#include "fenestra/drive.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

// A maxWeight of 0 means no limit. When a lot is modified, name and weight are taken from here
// only where their switch is on; otherwise the stored value stays.
struct dia_lot_attrib_t {
    int32_t number = 0;
    char name[88] = {};
    double maxWeight = 0;
    int32_t numberEnabled = 1, nameEnabled = 1, maxWeightEnabled = 1;
};
struct dia_lotting_t {
    char lot[88] = {};  // as the list has it
    double weight = 0;
    int32_t count = 0;
    double maxWeight = 0, newWeight = 0;  // new: with the selected assemblies
    int32_t newCount = 0;
    double free = 0, newFree = 0;
    int32_t added = 0;
};

namespace {

using Lot_t = db_lot_c_tag;
using model::objects::Outermost;
using model::objects::WeightInLot;
using model::objects::WeightOfLot;

constexpr char moving[] = "albl_Moving_to_the_lot";
constexpr char lotDialog[] = "lot_attrib", fillDialog[] = "lotting", confirmation[] = "lotting_confirm", list[] = "lot_list";

constexpr da_field_t lotFields[] = {DA_FIELD(dia_lot_attrib_t, "lot_number", number),
                                    DA_FIELD(dia_lot_attrib_t, "lot_name", name),
                                    DA_FIELD(dia_lot_attrib_t, "lot_max_weight", maxWeight),
                                    DA_FIELD(dia_lot_attrib_t, "lot_number_en", numberEnabled),
                                    DA_FIELD(dia_lot_attrib_t, "lot_name_en", nameEnabled),
                                    DA_FIELD(dia_lot_attrib_t, "lot_max_weight_en", maxWeightEnabled),
                                    {}};
constexpr da_field_t fillFields[] = {DA_FIELD(dia_lotting_t, "current_lot", lot),
                                     DA_FIELD(dia_lotting_t, "lot_weight", weight),
                                     DA_FIELD(dia_lotting_t, "no_of_ass", count),
                                     DA_FIELD(dia_lotting_t, "max_weight", maxWeight),
                                     DA_FIELD(dia_lotting_t, "new_weight", newWeight),
                                     DA_FIELD(dia_lotting_t, "new_no_of_ass", newCount),
                                     DA_FIELD(dia_lotting_t, "free", free),
                                     DA_FIELD(dia_lotting_t, "new_free", newFree),
                                     DA_FIELD(dia_lotting_t, "new_diff", added),
                                     {}};
DA_RECORD(dia_lot_attrib_t);
DA_RECORD(dia_lotting_t);
DA_DIALOG(lot_attrib, lotFields);
DA_DIALOG(lotting, fillFields);

dia_lot_attrib_t edited;
dia_lotting_t filled;
int chosenLot = 0;  // the number of the one that is being filled
// A lot number kept from one model could match an unrelated lot in the next. The records are
// assigned to, not replaced, because the dialogs are given their addresses.
[[maybe_unused]] const bool areForgotten = diaForgetWithModel([] {
    edited = {};
    filled = {};
    chosenLot = 0;
});

// The lot here is an id, whereas chosenLot is a number that readLot has to look up first.
struct Assignment_s {
    int lot = 0;
    Ids_t assemblies;
} waiting;  // for the user's confirmation

productmodel::DbStructCrud_i& records() {
    static const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    return *crud;
}

// Numbers of 0 or less aren't looked up, so "nothing selected" and "no such lot" both come out as
// false. Use the lot's other members only after true.
bool readLot(int number, Lot_t& lot) {
    lot.id = number > 0 ? models().FindLot(number) : 0;
    return lot.id && records().Read(lot);
}

// 0, as dialogs offer it: none
double limitOf(double maxWeight) { return maxWeight > 0 ? maxWeight : std::numeric_limits<double>::infinity(); }
// Infinity for a lot without a limit lets tests such as weight > limitOf(lot) do without a case of
// their own.
double limitOf(const Lot_t& lot) { return limitOf(lot.max_weight); }
// For display, so no limit gives 0 here, not infinity. An overloaded lot gives a negative value:
// limit 100 and weight 120 leave -20.
double roomIn(const Lot_t& lot, double weight) { return lot.max_weight > 0 ? lot.max_weight - weight : 0; }

// Returns 0 so that a callback, or a function returning bool, can show the message and leave in
// one statement.
int refuse(const char* message) {
    msgShowByMode("info", message, msgPromptAndBell);
    return 0;
}

// --- The list of lots, in both dialogs. The key of an entry is the lot's number.

std::string textOf(const Lot_t& lot) { return tools::FormatText("%2d ", lot.number) + lot.name; }

void showUnits() {
    constexpr int weight = 102, most = 5;
    for (int i = 1; i <= most; ++i) diaFieldSetLabelText(("Unitlabel_102_" + std::to_string(i)).c_str(), untGetUnitLabel(weight).c_str());
}

void fillList() {
    std::vector<std::pair<std::string, int>> lots;
    for (const Lot_t& lot : models().Lots()) lots.emplace_back(textOf(lot), lot.number);
    // The order is that of the texts. Their numbers are padded to two places, so " 9" comes before
    // "10" and numbers up to 99 keep their numeric order.
    std::ranges::sort(lots);
    kit_dad_listclearitems(list);
    for (const auto& [text, number] : lots) {
        const char* const shown = text.c_str();
        kit_dad_listinsertitems(list, &shown, &number, 1, 0);
    }
}

void tellTooHeavyLots() {  // by changes of what is in them
    std::string names;
    for (const Lot_t& lot : models().Lots())
        if (WeightOfLot(lot.id) > limitOf(lot)) names += (names.empty() ? "" : ", ") + std::to_string(lot.number) + ' ' + lot.name;
    if (!names.empty()) msgShowInfoText("info", "lots_too_heavy", names);
}

int selectedLot() {
    const std::vector<int> numbers = diaListGetSelectedItemVector(list);
    return numbers.empty() ? 0 : numbers[0];
}

// --- Filling a lot

Ids_t selectedAssemblies() {  // of a part, also one that a component has made, the outermost
    Ids_t assemblies;
    for (const int object : mopGetSelectedForAssemblies()) {
        // A selected assembly stands for itself, another object for its top assembly. An object
        // without one yields 0 and is left out.
        const bool isAssembly = models().dbGetObjectType(object) == DB_ASSEMBLY;
        if (const int assembly = isAssembly ? object : models().GetAssemblyService()->GetTopAssembly(object))
            assemblies.push_back(assembly);
    }
    return Outermost(assemblies);
}

bool showSelection() {  // what the lot would weigh. Is a part in another one?
    // The field calls name no dialog, so this one has to be current while they run.
    const diaCurrentDialogScope_c scope{fillDialog};
    Lot_t lot;
    if (!scope || !readLot(chosenLot, lot)) return false;
    bool isInOtherLot = false;
    Ids_t assemblies = models().LotAssemblies(lot.id);
    for (const int assembly : selectedAssemblies()) {
        const int number = models().GetLotNumberOfObject(assembly);
        // Number 0, an assembly in no lot, doesn't count as being in another one.
        isInOtherLot |= number && number != lot.number;
        assemblies.push_back(assembly);
    }
    // Reckoned as if the selection were already in the lot; nothing is stored. A lot with 4
    // outermost assemblies and 2 separate new ones selected shows 6, and 2 added.
    filled.newWeight = WeightInLot(lot.id, assemblies);
    filled.newCount = static_cast<int>(Outermost(assemblies).size());
    filled.newFree = roomIn(lot, filled.newWeight);
    filled.added = filled.newCount - filled.count;
    diaFieldSetValues();
    return isInOtherLot;
}

void onSelection() {  // who chooses a lot has still selected what went into the last one
    static bool isTold = false;
    // The exchange returns the earlier state while storing the new one. The message line is
    // cleared only if this function had filled it, so messages of others stay.
    const bool wasTold = std::exchange(isTold, showSelection());
    if (isTold)
        msgShowByMode("info", "selected_part_belongs_to_another_lot", msgInfo);
    else if (wasTold)
        msgClearInfo();
}

void showChosenLot() {  // and its parts in the views
    sel_unhighlight_singles();
    Lot_t lot;
    if (!readLot(chosenLot, lot)) {
        // The lot may have been deleted, or its creation undone, since it was chosen. Dropping the
        // number keeps a later lot with the same number from being taken for it.
        chosenLot = 0;
        filled = {};
        return void(diaFieldSetValues());
    }
    std::snprintf(filled.lot, sizeof filled.lot, "%s", textOf(lot).c_str());
    const Ids_t assemblies = models().LotAssemblies(lot.id);
    for (const int assembly : assemblies)
        for (const int part : models().GetAssemblyService()->GetAssemblyObjectsAll(assembly))
            sel_highlight_single_object(part, 0, sel_get_object_select_type(part));
    filled.maxWeight = lot.max_weight;
    // The "new" values start equal to the present ones, as if nothing were selected. showSelection
    // overwrites them at the end and needs filled.count from here for its difference.
    filled.weight = filled.newWeight = WeightOfLot(lot.id);
    filled.free = filled.newFree = roomIn(lot, filled.weight);
    filled.count = filled.newCount = static_cast<int>(Outermost(assemblies).size());
    filled.added = 0;
    diaFieldSetValues();
    showSelection();
}

bool moveToLot(int id, int lot) {  // with those in it that were in its old lot
    db_assembly_s assembly, inner;
    assembly.id = id;
    if (!records().Read(assembly)) return false;
    // The old lot decides which inner assemblies follow. If A and its inner B are in one lot and
    // inner C in another, moving A takes B along and leaves C. An inner one that a deeper call has
    // already moved no longer has the old lot and is passed over.
    const int before = std::exchange(assembly.lot, lot);
    bool isStored = records().Update(assembly);
    Ids_t inside;
    if (before && before != lot) models().GetAssemblyService()->GetSubAssemblies(id, inside);
    for (const int below : inside)
        if (inner.id = below; records().Read(inner) && inner.lot == before) isStored &= moveToLot(below, lot);
    return isStored;
}

// Lots that are filled one after the other: a full one is followed by a new one like it.
class LotsInTurn_c {
public:
    // Takes a lot's id and starts from what is already in that lot, so the first assembly may
    // already open a new one.
    explicit LotsInTurn_c(int first) : weight(WeightOfLot(first)) {
        lot.id = first;
        records().Read(lot);
    }
    int LotFor(int assembly) {  // 0: it can't be created
        const double more = WeightInLot(lot.id, {assembly});
        // With a limit of 100 and 80 in the lot, an assembly of 30 makes 110: a new lot is opened
        // and starts with 30. An empty lot takes whatever comes, so no lot is left empty for one
        // too heavy assembly. Earlier lots aren't tried again, even if a later, lighter assembly
        // would fit.
        if (weight > 0 && weight + more > limitOf(lot)) {
            Lot_t next;
            // One above the highest number in use. The maximum needs at least one lot, which the
            // one being filled provides.
            next.number = 1 + std::ranges::max(models().Lots(), {}, &Lot_t::number).number;
            next.name = lot.name;
            next.max_weight = lot.max_weight;
            // On failure lot and weight keep their values, so the next assembly can still go into
            // the present lot if it fits.
            if (!records().Insert(next)) return 0;
            lot = next;
            weight = 0;
        }
        weight += more;
        return lot.id;
    }

private:
    Lot_t lot;
    double weight;
};

bool apply(const Assignment_s& assignment, bool withMoreLots = false) {
    bool isDone = true;
    LotsInTurn_c lots(assignment.lot);
    Progress_c progress(moving, assignment.assemblies.size());
    // Cancelling undoes every move since this point, and the lots created on the way, and leaves
    // before the commit.
    int before = models().CreateSavepoint();
    for (const int id : assignment.assemblies) {
        if (!progress.Next()) {
            models().RollbackToSavepoint(before);
            models().DeleteSavepoint(before);
            return refuse("operation_canceled");
        }
        const int lot = withMoreLots ? lots.LotFor(id) : assignment.lot;
        // A failed assembly doesn't stop the run: the others are still moved and committed, and
        // the user is told afterwards. Lot 0, from a failed creation, is not passed on to
        // moveToLot.
        isDone &= lot && moveToLot(id, lot);
    }
    models().DeleteSavepoint(before);
    if (!isDone) refuse("lotting_some_assemblies_not_assigned");
    records().Commit();
    if (const diaCurrentDialogScope_c scope{fillDialog}) showChosenLot();
    return isDone;
}

bool assignSelection() {  // false also while the user is asked
    Lot_t lot;
    if (!readLot(chosenLot, lot)) return false;
    Ids_t all = models().LotAssemblies(lot.id);
    const std::unordered_set<int> present(all.begin(), all.end());
    bool isAnyTooHeavy = false;
    Assignment_s assignment{lot.id, {}};
    const Ids_t selected = selectedAssemblies();
    // Refused only if something is selected that belongs to no assembly. With nothing selected at
    // all the function passes quietly, which lets OK close the dialog.
    if (selected.empty() && selt_has_rows()) return refuse("lotting_needs_assemblies");
    Progress_c progress(moving, selected.size());
    for (const int assembly : selected) {
        // Up to here assemblies are just weighed, so cancelling has nothing to take back.
        if (!progress.Next()) return refuse("operation_canceled");
        if (present.contains(assembly)) continue;
        // Tested alone against the limit: such an assembly would fit no lot of this kind, not even
        // an empty one. It is left out, and the rest go on.
        if (WeightInLot(lot.id, {assembly}) > limitOf(lot))
            isAnyTooHeavy = true;
        else
            assignment.assemblies.push_back(assembly);
    }
    std::ranges::copy(assignment.assemblies, std::back_inserter(all));
    if (isAnyTooHeavy) refuse("lotting_too_heavy_assembly");
    if (assignment.assemblies.empty()) return !isAnyTooHeavy;
    // The whole content is weighed, old and new. With a limit of 100, 60 in the lot and new ones
    // of 30 and 20, each fits alone but the sum is 110, so the assignment waits for an answer.
    if (WeightInLot(lot.id, all) <= limitOf(lot)) return apply(assignment);
    waiting = std::move(assignment);
    diaDisplayKitDialog(confirmation, confirmation, nullptr);
    return false;
}

// --- Both dialogs follow the model and the selection

int onLots(int, int) {
    // Both dialogs call their list by the same name, so each has to be made current before it is
    // filled.
    for (const char* dialog : {lotDialog, fillDialog})
        if (const diaCurrentDialogScope_c scope{dialog}) {
            fillList();
            if (dialog == fillDialog) showChosenLot();
        }
    return 1;
}

int onCommit() {  // also after an undo: assemblies have come and gone, or weigh more. Once for all that a command has committed
    static bool isWaiting = false;
    // The flag is set only if the dialog is displayed, as the exchange comes second; otherwise it
    // would stay set with nothing posted to clear it. Three commits in a row post one update. By
    // the time that runs the dialog may be gone, hence the scope test.
    if (diaIsDialogDisplayed(fillDialog) && !std::exchange(isWaiting, true))
        fenestra::drive::Post([] {
            isWaiting = false;
            if (const diaCurrentDialogScope_c scope{fillDialog}) showChosenLot();
        });
    return 0;
}

bool listens = false;
void listen(bool on) {
    // Registered at the first call and not removed again; onCommit tests for the dialog itself.
    // The other listeners come and go with the switch below.
    [[maybe_unused]] static const bool hearsCommits = (models().AddCommitListener(onCommit), true);
    // Both dialogs turn the same switch, so opening the second must not add the listeners twice.
    if (std::exchange(listens, on) == on) return;
    on ? PlotBufferAddListener(DB_LOT, onLots) : PlotBufferRemoveListener(DB_LOT, onLots);
    on ? sel_add_listener(onSelection) : sel_remove_listener(onSelection);
}

void stopUnlessShown(const char* other) {
    // Called by the dialog that closes, with the name of the other, which may still need the
    // listeners.
    if (!diaIsDialogDisplayed(other)) listen(false);
}

// --- Callbacks

void showLot(int number) {
    Lot_t lot;
    if (!readLot(number, lot)) return;
    edited.number = lot.number;
    std::snprintf(edited.name, sizeof edited.name, "%s", lot.name.c_str());
    edited.maxWeight = lot.max_weight;
    diaFieldSetValues();
    // Captures the number instead of the record, so showing it again reads the lot afresh.
    diaNoteShownObject(lot.id, [number] { showLot(number); });
}

int dia_lot_list_cb() {
    showLot(selectedLot());
    return 0;
}

int dia_lot_attrib_insert_cb() {
    diaFieldGetValues();
    Lot_t lot;
    // The number must be at least 1 and not in use, because it is the key of the list and of
    // readLot.
    if (edited.number < 1 || models().FindLot(edited.number)) return refuse("lotting_cannot_be_created");
    lot.number = edited.number;
    lot.name = edited.name;
    lot.max_weight = edited.maxWeight;
    if (records().Insert(lot)) {
        records().Commit();
        fillList();
        showLot(lot.number);
    }
    return 0;
}

int dia_lot_attrib_modify_cb() {
    const diaModifyRuns_c runs(lotDialog);
    diaFieldGetValues();
    Lot_t lot;
    // The lot is the one whose number stands in the field, not the one selected in the list; the
    // number itself can't be changed here.
    if (!readLot(edited.number, lot)) return 0;
    const std::string name = edited.nameEnabled ? edited.name : lot.name;
    const double limit = edited.maxWeightEnabled ? edited.maxWeight : lot.max_weight;
    // A difference of up to 0.1 in the limit counts as none: 1000.05 in the field for a stored
    // 1000 writes nothing if the name is the same.
    if (name == lot.name && std::abs(limit - lot.max_weight) <= 0.1) return 0;
    // The new limit must hold what is already in the lot. A limit of 0 passes, as it becomes
    // infinity.
    if (WeightOfLot(lot.id) > limitOf(limit)) return refuse("lot_cannot_be_modified");
    lot.name = name;
    lot.max_weight = limit;
    if (records().Update(lot)) {
        records().Commit();
        fillList();
        diaNoteTakenFields(lotDialog);
    }
    return 0;
}

int dia_lot_attrib_delete_cb() {
    Lot_t lot;
    // Deletes the lot selected in the list, whatever number stands in the field, and only when no
    // assembly is left in it.
    if (!readLot(selectedLot(), lot)) return 0;
    if (!models().LotAssemblies(lot.id).empty()) return refuse("lotting_cannot_be_deleted");
    if (!records().Delete(lot)) return 0;
    edited.number = 0;
    edited.name[0] = 0;
    edited.maxWeight = 0;
    diaFieldSetValues();
    records().Commit();
    fillList();
    return 0;
}

int dia_lot_attrib_apply_cb() {
    diaFieldGetValues();
    return 0;
}

int dia_lot_attrib_ok_cb() {
    // Read before the dialog goes, so that edited has the fields' contents for the next opening.
    // No lot is created or changed by OK.
    diaFieldGetValues();
    diaDeleteKitDialog(lotDialog);
    stopUnlessShown(fillDialog);
    return 0;
}

int dia_lotting_list_cb() {
    chosenLot = selectedLot();
    showChosenLot();
    return 0;
}

int dia_lotting_apply_cb() {
    if (!chosenLot || !selt_has_rows()) return refuse("lotting_needs_assemblies");
    assignSelection();
    return 0;
}

int dia_lotting_cancel_cb() {
    sel_unhighlight_singles();
    stopUnlessShown(lotDialog);
    return 0;
}

int dia_lotting_ok_cb() {
    assignSelection();
    // If the confirmation has come up, this dialog must stay: the answer makes it current again
    // and shows the result in it. Otherwise it closes, also after a refusal, with the same
    // clean-up as cancel.
    if (!diaIsDialogDisplayed(confirmation)) {
        diaDeleteKitDialog(fillDialog);
        dia_lotting_cancel_cb();
    }
    return 0;
}

int dia_lotting_confirm_cb(const char*, const char*, const char* answer) {
    // Emptied at once, so an assignment can be carried out one time at most. "yes" puts all of it
    // into the lot despite the limit, "more" spreads it over new lots, and any other answer drops
    // it.
    const Assignment_s assignment = std::exchange(waiting, {});
    diaDeleteKitDialog(confirmation);
    diaSetCurrentDialog(fillDialog);
    const std::string_view chosen = answer ? answer : "";
    if (chosen == "yes") apply(assignment);
    if (chosen == "more" && apply(assignment, true)) selt_replace({});  // else OK would take them out of the other lots again
    return 0;
}

}  // namespace

int diaDisplayLotDialog() {
    listen(true);
    if (diaShowKitDialog(lotDialog, lotDialog, &edited)) {
        showUnits();
        fillList();
        tellTooHeavyLots();
    }
    return 0;
}

int diaDisplayLottingDialog() {
    listen(true);
    selt_unselect_all();
    if (!diaShowKitDialog(fillDialog, fillDialog, &filled)) return 0;
    showUnits();
    fillList();
    // All these fields are results, not input. The closing entry of the array has no name and is
    // skipped.
    for (const da_field_t& field : fillFields)
        if (field.name) diaFieldSetAttribute0(field.name, false);
    showChosenLot();
    tellTooHeavyLots();
    return 0;
}

DA_CALLBACK(dia_lot_list_cb);
DA_CALLBACK(dia_lot_attrib_insert_cb);
DA_CALLBACK(dia_lot_attrib_modify_cb);
DA_CALLBACK(dia_lot_attrib_delete_cb);
DA_CALLBACK(dia_lot_attrib_apply_cb);
DA_CALLBACK(dia_lot_attrib_ok_cb);
DA_CALLBACK_AS(dia_lot_lotting_cb, diaDisplayLottingDialog);
DA_CALLBACK(dia_lotting_list_cb);
DA_CALLBACK(dia_lotting_apply_cb);
DA_CALLBACK(dia_lotting_ok_cb);
DA_CALLBACK(dia_lotting_cancel_cb);
DA_CALLBACK(dia_lotting_confirm_cb);
