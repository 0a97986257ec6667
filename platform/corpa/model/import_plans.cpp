/*
 * Keeps plans, which are states of another model saved as files beside the open one, and lets
 * their differences be accepted, rejected or ignored object by object. Import writes such a file,
 * Open loads it into the comparison database, and from there Accept carries objects over into the
 * model, while Reject and Ignore note a mark under the object's GUID in the plan's record. What
 * still awaits a decision is found by openDifference, on which Count, Accept, AcceptAll and
 * RejectAll build. A plan has to be selected or created before Import, and marks can be set
 * between Open and Close.
 */
#include "corpa/model/import_plans.h"

#include <algorithm>
#include <bit>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "corpa/model/callbacks.h"
#include "corpa/model/events.h"
#include "corpa/model/exchange.h"
#include "corpa/model/lock.h"
#include "corpa/model/merge.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/model/transfer.h"
#include "corpa/records/service_records.h"
#include "fundora/directory.h"

namespace model {

namespace {

// These marks lie above the two nibbles of flags that are read from difference(), so GetStatus can
// join both in one number.
constexpr unsigned ignored = 0x100, hidden = 0x200;

// ImportPlan fills the selected plan, while marks are read from and written to the open one; 0
// stands for none.
struct Plans_s {
    int selected = 0, open = 0, created = 0;       // created: has no file of its own yet
    std::map<std::string, store::Value_t> before;  // the decisions, when it was opened
};
Plans_s& plans() { return perModel<Plans_s>(); }

const db_plan_s* planOf(int id) { return db().Get<db_plan_s>(id); }
// The path follows from the plan's name and the folder of the model, not from the file field of
// the record.
std::string planFile(const std::string& name) { return tool_create_full_filename(tool_get_dir_from_filename(state().path), name + ".db3"); }

std::string guidOfShown(int object) {  // in the plan, else in the model
    for (const auto number : {store::DB_COMPARE, store::DB_MODEL})
        if (const store::Object_s* row = db(number).Find(object)) return row->guid.Text();
    return {};
}

// 0 means undecided. It is also the answer when no plan is open or the noted value is not an
// int32_t.
unsigned markOf(const std::string& guid) {
    const db_plan_s* plan = planOf(plans().open);
    if (!plan) return 0;
    const auto found = plan->values.find(guid);
    const auto* mark = found == plan->values.end() ? nullptr : std::get_if<int32_t>(&found->second);
    return mark ? static_cast<unsigned>(*mark) : 0;
}

// A mark of 0 removes the entry instead of storing a zero. Fails when no plan is open or the
// object is in neither database.
bool setMark(int object, unsigned mark) {
    const db_plan_s* record = planOf(plans().open);
    const std::string guid = guidOfShown(object);
    if (!record || guid.empty()) return false;
    db_plan_s plan = *record;
    if (mark)
        plan.values[guid] = static_cast<int32_t>(mark);
    else
        plan.values.erase(guid);
    return db().Update(plan);
}

// An assembly, a cut or a bolt neither comes nor goes without the part that it names, when that one is rejected, ignored or stays.
bool followsWhatStays(int database, int id) {
    const store::Store_c &own = db(database), &other = db(database == store::DB_COMPARE ? store::DB_MODEL : store::DB_COMPARE);
    // A named object that has a counterpart in the other database holds nothing back. One without
    // a counterpart does, as soon as it carries a mark or its flags are exactly DELETED with
    // CHANGED in the upper nibble.
    return std::ranges::any_of(referencesIn(own, id), [&](int named) {
        const store::Object_s* row = own.Find(named);
        return row && !other.Find(row->guid) && (markOf(row->guid.Text()) || difference(named) == (DELETED | CHANGED << 4));
    });
}

// So that nobody gets his own work back as that of others, or is asked twice, when both exchange their models again.
void noteTaken() {
    // The commit is kept under the stamp after the current one: at stamp 41 the key ends in 42.
    if (const std::string commit = lastCommitThere(); !commit.empty())
        db().SetAttribute(plans().open, takenNote + std::to_string(currentStamp() + 1), commit);
}
void noteSettled() {
    const db_plan_s* plan = planOf(plans().open);
    // One ignored object keeps the plan from being noted as settled; rejected ones do not.
    const auto isIgnored = [](const auto& decision) { return decision.second == store::Value_t(static_cast<int32_t>(ignored)); };
    if (const std::string commit = lastCommitThere(); plan && !commit.empty() && std::ranges::none_of(plan->values, isIgnored))
        db().SetAttribute(plans().open, settledNote, commit);
}

bool isDecided(const store::Guid_s& guid) { return markOf(guid.Text()) != 0; }

// Every object with a difference: those of the plan, then those that are only in the model.
struct Open_s {
    int database, id;
    unsigned what;
};
std::optional<Open_s> openDifference(int database, int id) {
    // The lookup below goes through store::Db(), the current database, so the guard has to come
    // first.
    const store::DbGuard guard(database);
    const store::Object_s* row = store::Db().Find(id);
    if (!row || isOwnBusiness(row->type) || row->type == DB_POINT) return std::nullopt;
    const unsigned what = difference(id);
    // DELETED in the low nibble counts from either database, other differences from the plan's
    // side alone, so a changed object that both hold is listed once. On that side, EQUAL or an
    // upper DELETED leaves nothing to decide.
    const bool counts = what & DELETED || (database == store::DB_COMPARE && !(what & (EQUAL | DELETED << 4)));
    if (!counts || markOf(row->guid.Text()) || followsWhatStays(database, id)) return std::nullopt;
    return Open_s{database, id, what};
}

std::vector<Open_s> openDifferences() {
    std::vector<Open_s> all;
    for (const int database : {store::DB_COMPARE, store::DB_MODEL})
        for (const int id : db(database).Ids())
            if (const auto one = openDifference(database, id)) all.push_back(*one);
    return all;
}

// The table has three columns for each low flag. A low nibble of 2 with CHANGED above it gives row
// 1, column 1 and so actions[4]. One low bit must be set, as countr_zero of 0 would give row 32.
int actionFor(unsigned what, const PlanActions_t& actions) {
    const int row = std::countr_zero(what & 0xf), column = what >> 4 & NEW ? 0 : what >> 4 & CHANGED ? 1 : 2;
    return actions[3 * row + column];
}

// Action 3 deletes and fits objects of the model; the others except 0 take over and fit objects of
// the plan. A pairing that does not fit changes nothing and gives false.
bool apply(const Open_s& one, const PlanActions_t& actions) {
    const int action = actionFor(one.what, actions);
    if (action == 0) return false;
    if (action == 3) {
        const store::DbGuard guard(store::DB_MODEL);
        return one.database == store::DB_MODEL && Model_i::Get()->DeleteObject(one.id);
    }
    return one.database == store::DB_COMPARE && takeOver({one.id}, isDecided);
}

// A new state of an object is to be decided anew.
db_plan_s withoutOldDecisions(db_plan_s plan, const store::Store_c& last, const store::Store_c& next) {
    // A decision stays when both states hold the object with the same content, or neither holds
    // it. It goes when just one of them has the object or the content differs, so a rejected
    // object that comes again unchanged stays rejected.
    std::erase_if(plan.values, [&](const auto& decision) {
        const store::Guid_s guid = store::Guid_s::Parse(decision.first);
        const store::Object_s *before = last.Find(guid), *after = next.Find(guid);
        return !before != !after || (before && !sameContent(last, *before, next, *after));
    });
    return plan;
}

}  // namespace

// ---- Comparison

bool ModelExchange_i::LoadComparison(const std::string& path) {
    // A folder stands for the database in it; another path is taken as the database itself.
    const std::string database = tool_exist_directory(path) ? databaseIn(path) : path;
    if (!loadComparison(database)) return false;
    callbacks().SetComparisonDisplay(1);
    return true;
}

void ModelExchange_i::CloseComparison() {
    if (db(store::DB_COMPARE).Count() == 0) return;
    // The current database is changed before the clearing, or later lookups would go to an emptied
    // store.
    if (store::CurrentDb() == store::DB_COMPARE) store::SelectDb(store::DB_MODEL);
    db(store::DB_COMPARE).Clear();
    callbacks().SetComparisonDisplay(0);
}

unsigned ModelExchange_i::GetChangeFlags(int id) { return Plans().GetStatus(id); }
bool ModelExchange_i::IsKnownObject(int id) { return store::Db().Find(id); }

// Objects are paired by GUID, not by id, and a changed pair counts once. If a holds A and B, and b
// holds a changed B and C, the result is 3: A is missing, B differs, C is new.
int ModelExchange_i::CompareDatabases(int a, int b) {
    const store::Store_c &one = db(a), &other = db(b);
    int different = 0;
    for (const int id : one.Ids()) {
        const store::Object_s *row = one.Find(id), *twin = other.Find(row->guid);
        different += !twin || !sameContent(one, *row, other, *twin);
    }
    for (const int id : other.Ids()) different += !one.Find(other.Find(id)->guid);
    return different;
}

// ---- Plans

PlanService_c& ModelExchange_i::Plans() {
    static PlanService_c service;
    return service;
}

// A type of 0 matches plans of every kind, and the result 0 means that there is none.
int PlanService_c::Find(const std::string& name, int type) {
    for (const int id : db().Ids(DB_PLAN))
        if (const db_plan_s* plan = planOf(id); plan && plan->name == name && (type == 0 || plan->kind == type)) return id;
    return 0;
}

int PlanService_c::Create(const std::string& name, int type) {
    // The name becomes a file name, so it must be valid as one, and no plan of whatever kind may
    // bear it yet. The file itself comes later, from ImportPlan or from Close(true).
    if (!tool_is_valid_filename(name + ".db3") || Find(name)) return 0;
    db_plan_s plan;
    plan.name = name;
    plan.file = name + ".db3";
    plan.kind = type;
    return plans().created = plans().selected = db().Insert(plan);
}

bool PlanService_c::Select(int plan) {
    if (plan && !planOf(plan)) return false;
    plans().selected = plan;
    return true;
}

bool PlanService_c::Import(const std::string& modelPath) { return ImportPlan(modelPath, {}); }

bool ImportPlan(const std::string& modelPath, const std::function<void(store::Store_c&)>& adapt) {
    const db_plan_s* plan = planOf(plans().selected);
    store::Store_c other;
    if (!plan || !other.Load(modelPath)) return false;
    if (adapt) adapt(other);
    const std::string file = planFile(plan->name);
    db_plan_s next = *plan;
    // The last state must be read before Save replaces the same file. If it can't be loaded, the
    // decisions stay as they are.
    if (store::Store_c last; !plan->values.empty() && last.Load(file)) next = withoutOldDecisions(next, last, other);
    if (hooks().sessionItem) hooks().sessionItem(file);
    // The plan gets a real file now, so Close(true) must not write an empty store over it.
    if (plans().created == plans().selected) plans().created = 0;
    // The record follows the file: when saving fails, the decisions are not touched.
    return other.Save(file) && db().Update(next);
}

bool PlanService_c::Open(int id) {
    const db_plan_s* plan = planOf(id);
    if (!plan || !Model_i::Get()->LoadComparison(planFile(plan->name))) return false;
    plans().selected = plans().open = id;
    // Close(false) goes back to this copy.
    plans().before = plan->values;
    return true;
}

int PlanService_c::Execute(int plan) { return Open(plan); }
void PlanService_c::End(int) { Close(false); }

bool PlanService_c::Close(bool save) {
    const db_plan_s* plan = planOf(plans().open);  // none when Undo took it back meanwhile
    if (!plans().open) {                           // one that was just created gets its file, with nothing in it
        plan = planOf(plans().selected);
        // For a plan other than the one just created nothing needs writing, and the answer is
        // true. With save false the evaluation stops before the exchange, so the plan still counts
        // as created.
        return save && plan && (plans().selected != std::exchange(plans().created, 0) || store::Store_c().Save(planFile(plan->name)));
    }
    if (plan && !save) {  // what was accepted is in the model, what was rejected or ignored is open again
        db_plan_s undecided = *plan;
        // Going back may open differences again, so a settled note would no longer hold.
        if (undecided.values != plans().before) db().SetAttribute(undecided.id, settledNote, std::nullopt);
        undecided.values = plans().before;
        db().Update(undecided);
    }
    const bool isDone = plan || !save;  // its file is as it was: the decisions lie in the model
    // CloseComparison returns at once for an empty comparison, before its own call of this
    // callback, so the display is switched off here.
    if (db(store::DB_COMPARE).Count() == 0) callbacks().SetComparisonDisplay(0);
    plans().open = 0;
    Model_i::Get()->CloseComparison();
    return isDone;
}

int PlanService_c::Count(const PlanActions_t& actions) {
    return static_cast<int>(std::ranges::count_if(openDifferences(), [&](const Open_s& one) { return actionFor(one.what, actions) != 0; }));
}

bool PlanService_c::Accept(int object, const PlanActions_t& actions) {
    std::optional<Open_s> one = openDifference(store::DB_COMPARE, object);
    // An object of the model itself is tried only while the model is the current database.
    if (!one && store::CurrentDb() == store::DB_MODEL) one = openDifference(store::DB_MODEL, object);
    if (!one || !model::apply(*one, actions)) return false;
    noteTaken();
    return true;
}

int PlanService_c::AcceptAll(const PlanActions_t& actions) {
    store::SavePoint_c whole(db().Journal());
    bool isAllDone = true;
    Ids_t incoming;  // together, so that new objects find each other
    int done = 0;
    for (const Open_s& one : openDifferences()) {
        const int action = actionFor(one.what, actions);
        // A difference that the actions skip keeps the plan unsettled, unless it is a DELETED one.
        isAllDone &= action != 0 || one.what & DELETED;
        if (one.database == store::DB_COMPARE && (action == 1 || action == 2))
            incoming.push_back(one.id);
        else
            done += apply(one, actions);
    }
    // When this fails, the function leaves before Keep, so the deletions made in the loop are not
    // confirmed either.
    if (!takeOver(incoming, isDecided)) return 0;
    whole.Keep();
    noteTaken();
    if (isAllDone) noteSettled();
    return done + static_cast<int>(incoming.size());
}

bool PlanService_c::Reject(int object) { return setMark(object, hidden); }

int PlanService_c::RejectAll() {
    const db_plan_s* record = planOf(plans().open);
    if (!record) return 0;
    db_plan_s plan = *record;
    // Objects decided before are not in this list, so an ignored one stays ignored. All marks go
    // into one copy and are written by a single Update.
    const std::vector<Open_s> all = openDifferences();
    for (const Open_s& one : all) plan.values[db(one.database).Find(one.id)->guid.Text()] = static_cast<int32_t>(hidden);
    return db().Update(plan) ? static_cast<int>(all.size()) : 0;
}

bool PlanService_c::Ignore(int object) { return setMark(object, ignored); }
bool PlanService_c::Unignore(int object) { return setMark(object, 0); }

// A rejected object with the flags 0x21 gives 0x221.
unsigned PlanService_c::GetStatus(int object) { return difference(object) | markOf(guidOfShown(object)); }

int PlanService_c::GetOpenPlan() const { return plans().open; }

}  // namespace model
