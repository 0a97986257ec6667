/*
 * Keeps analysis models in step with their records in the database: it creates, finds, copies,
 * renames, joins and deletes them, and finds the folders of their results. The record is what
 * lasts; state().models holds one object for each id that was asked for, made by Get when needed.
 * Such an object works on its own copy of the record, which Read refreshes when the database has
 * moved on, unless it has changes that Commit has not yet written. Copy builds on NewModel and
 * Insert and then clones the objects that refer to the model. Deleting leaves result folders on
 * the disk, which is why new folder names are checked against the disk too.
 */
#include "calvix/model_set.h"

#include <algorithm>
#include <filesystem>

#include "calvix/state.h"
#include "fundora/common.h"
#include "fundora/directory.h"

namespace fs = std::filesystem;

namespace analysis {

namespace {

std::string pathOf(const std::string& stored) {
    const std::string folder =
        stored.empty() || tool_is_valid_filename(stored) ? stored : "_";  // a model from elsewhere may name any place
    const fs::path model = db_get_project_directory_name();
    const fs::path earlier = model / "analysis" / folder;  // of models made before the folder got the name that new models give it
    // With an error code exists() does not throw; a folder that cannot be examined counts as
    // absent.
    std::error_code error;
    return (fs::exists(earlier, error) ? earlier : model / "Analysis" / folder).string();
}

// Model names become folder names. Two that would collide get a number, and so does one whose folder is there already: its results are
// those of a deleted model, which undo may bring back.
std::string freeFolder(const std::string& name) {
    std::string safe;
    for (const char c : name)
        safe += static_cast<unsigned char>(c) < 32 || std::string_view("/\\:*?\"<>|").find(c) != std::string_view::npos ? '_' : c;
    // A name of nothing but dots, such as "..", would lead to another directory and becomes "_..".
    // An empty name becomes "_".
    if (safe.empty() || safe.find_first_not_of('.') == std::string::npos) safe = '_' + safe;
    std::string folder = safe;
    for (int number = 2;; ++number) {
        std::error_code error;
        // Disk and records are both asked, since a model without results may have no folder yet.
        // "Hall/1" becomes "Hall_1", and if that is taken "Hall_1_2", then "Hall_1_3".
        const bool taken = fs::exists(pathOf(folder), error) || std::ranges::any_of(db().Ids(DB_ANALYSIS_MODEL), [&](int id) {
                               const auto* other = db().Get<db_analysis_model_s>(id);
                               return other && other->folder == folder;
                           });
        if (!taken) return folder;
        folder = safe + '_' + std::to_string(number);
    }
}

}  // namespace

// Loads the record again only if the database has changed since the last time. Unwritten changes
// keep the copy as it is, a model that was not inserted has no id to look up, and one whose record
// is gone keeps its last copy. The reference is to that copy, so a later Read may change what it
// shows.
const db_analysis_model_s& AnalysisModel_i::Data_s::Read() {
    if (!changed && record.id && revision != db().Revision()) {
        if (const auto* stored = db().Get<db_analysis_model_s>(record.id)) record = *stored;
        // HasPart and HasLoad search by halves and need lists that rise without duplicates. The
        // search for a neighbour that does not rise avoids sorting in the usual case; 4, 7, 7, 5
        // becomes 4, 5, 7.
        for (Ids_t* list : {&record.parts, &record.loads})  // a part that became another object has left its place
            if (std::ranges::adjacent_find(*list, std::ranges::greater_equal()) != list->end()) {
                std::ranges::sort(*list);
                list->erase(std::ranges::unique(*list).begin(), list->end());
            }
        revision = db().Revision();
    }
    return record;
}

// Numbers rise. A copy holds what was chosen for its original, whose number it keeps as this attribute.
static constexpr char chosenAttribute[] = "__chosen";
// Gives the original's number for a copy and the model's own for any other. Copy stores this
// result and not the number of its source, so if 10 is copied to 40 and 40 to 70, both copies hold
// 10.
static int chosenWith(int model) {
    const model::store::Object_s* const row = db().Find(model);
    const model::store::Value_t* const original = row ? row->Attribute(chosenAttribute) : nullptr;
    const int* const id = original ? std::get_if<int>(original) : nullptr;
    return id ? *id : model;
}
// For a copy, later means later than its original: with original 10 and copy 40, object 25 is
// later for both.
bool AnalysisModel_i::Data_s::IsLater(int id) { return id > chosenWith(Read().id); }

std::string AnalysisModel_i::Data_s::Folder() { return pathOf(Read().folder); }
// A trial has its results in a folder below, so that they do not replace those of the model.
ResultStore_c AnalysisModel_i::Data_s::Results() { return ResultStore_c(Folder() + (isTrial ? "/trial" : "")); }

// The state stored with the results goes before the one in the record, which serves only when the
// former is empty. It is read once and kept, even if empty, until resultsBelongTo is reset.
const std::string& AnalysisModel_i::Data_s::ResultsBelongTo() {
    static const std::string nothing;
    const ResultStore_c results = Results();
    if (!record.id || !results.Exists()) return nothing;
    if (!resultsBelongTo) resultsBelongTo = results.State();
    return resultsBelongTo->empty() ? Read().calculated : *resultsBelongTo;
}

AnalysisModel_i::AnalysisModel_i() : data(std::make_unique<Data_s>()) {}
// Stands here because unique_ptr can delete Data_s only where that type is complete.
AnalysisModel_i::~AnalysisModel_i() = default;

// Null while nothing is open, so callers must check it.
ModelSet_i* Analysis_i::GetModelSet() {
    static ModelSet_i set;
    return state().open ? &set : nullptr;
}

bool TellApart(int id, bool hasResults) {
    // Changes still held by the open object are written first. Otherwise the record copied below
    // would lack them, and a later Commit would put the old name back.
    if (const auto open = state().models.find(id); open != state().models.end()) open->second->Commit();
    const auto* stored = db().Get<db_analysis_model_s>(id);
    if (!stored || stored->defaults) return false;
    db_analysis_model_s record = *stored;
    // Compares the given field of the working copy, so each new name tried in the loop below is
    // seen here. Models that hold defaults do not count.
    const auto isTaken = [&](std::string db_analysis_model_s::*field) {
        return std::ranges::any_of(db().Ids(DB_ANALYSIS_MODEL), [&](int other) {
            const auto* model = db().Get<db_analysis_model_s>(other);
            return other != id && !model->defaults && model->*field == record.*field;
        });
    };
    // Each try starts from the stored name, so numbers do not pile up: "Hall" becomes "Hall (2)",
    // then "Hall (3)".
    for (int number = 2; isTaken(&db_analysis_model_s::name); ++number) record.name = stored->name + " (" + std::to_string(number) + ')';
    if (isTaken(&db_analysis_model_s::folder)) {
        record.folder = freeFolder(record.name);
        std::error_code error;
        const fs::path results = pathOf(stored->folder);
        // The folder stays beside its old place, in whichever of the two directories pathOf found
        // it, so pathOf finds it under the new name as well.
        if (hasResults) fs::rename(results, results.parent_path() / record.folder, error);  // there may be none
    }
    return (record.name != stored->name || record.folder != stored->folder) && db().Update(record);
}

// Merges an arrived model of defaults into the one that is here already. If there is no other, the
// arrival stays and takes that role.
static void joinPartDefaults(int id) {
    for (const int own : db().Ids(DB_ANALYSIS_MODEL)) {
        const auto* stored = db().Get<db_analysis_model_s>(own);
        if (own == id || !stored->defaults) continue;
        db_analysis_model_s joined = *stored;
        const Ids_t& parts = db().Get<db_analysis_model_s>(id)->parts;
        // Simply appended; Read sorts the list and drops duplicates when the model is next used.
        joined.parts.insert(joined.parts.end(), parts.begin(), parts.end());
        db().Update(joined);
        // These objects must refer to the remaining model before the arrived one is erased.
        for (const int user : db().Referrers(id, DB_ANALYSIS_PART)) {
            db_analysis_part_s part = *db().Get<db_analysis_part_s>(user);
            part.analysisModel = own;
            db().Update(part);
        }
        db().Erase(id);
        return;
    }
}

void TakeIn(std::span<const int> arrivals) {
    for (const int id : arrivals) {
        const auto* model = db().Get<db_analysis_model_s>(id);
        // Arrivals may be objects of any type; only analysis models matter here.
        if (!model) continue;
        if (model->defaults)
            joinPartDefaults(id);
        else
            TellApart(id, false);
    }
}

void DropEmptied(std::span<const int> arrivals) {
    for (const int id : arrivals)
        if (const auto* model = db().Get<db_analysis_model_s>(id); model && model->parts.empty() && model->loads.empty()) db().Erase(id);
}

// The model belongs to the caller and is not in the database until Insert. If the callback
// supplies no defaults, the record keeps its initial values.
std::unique_ptr<AnalysisModel_i> Analysis_i::NewModel() {
    std::unique_ptr<AnalysisModel_i> model(new AnalysisModel_i);
    if (GeometryDefaults_s defaults; call(state().callbacks.geometryDefaults, defaults)) {
        db_analysis_model_s& record = model->data->record;
        record.priorityRules = std::move(defaults.priorities);
        record.connectivityRules = std::move(defaults.rules);
        record.exactConnectivity = defaults.exactConnectivity;
        record.rigidLinkLimit = defaults.rigidLinkLimit;
        record.mergeDistance = defaults.mergeDistance;
    }
    return model;
}

int Analysis_i::GetActiveModel() { return call(state().callbacks.currentModel); }
bool Analysis_i::SetActiveModel(int id) { return call(state().callbacks.setCurrentModel, id); }

static bool isLoadModellingCode(int code) { return code >= 1 && code <= 9 && code != 3; }

int Analysis_i::GetLoadModellingCode() {  // until somebody chooses one for the model, it is that of the environment
    const int usual = state().options ? state().options->GetInt("QZ_ANALYSISCODE") : 0;
    // A usual code outside the permitted ones, such as 3 or 12, is replaced by 1. So is a stored
    // value that is not a whole number.
    const model::store::Value_t code = db().Meta("LoadModellingCode", isLoadModellingCode(usual) ? usual : 1);
    return std::holds_alternative<int>(code) ? std::get<int>(code) : 1;
}
bool Analysis_i::SetLoadModellingCode(int code) {
    if (!isLoadModellingCode(code)) return false;
    const model::store::UnloggedScope_c apart(db().Journal());  // it follows from a setting, which undo leaves as it is
    // Choosing the code already in force writes nothing; if none was stored, it goes on following
    // the environment.
    if (code != GetLoadModellingCode()) db().SetMeta("LoadModellingCode", code);
    return true;
}

// The model that holds defaults for parts is no model to the user and is left out.
Ids_t ModelSet_i::GetIds() {
    Ids_t ids = db().Ids(DB_ANALYSIS_MODEL);
    std::erase_if(ids, [](int id) {
        const auto* model = db().Get<db_analysis_model_s>(id);
        return !model || model->defaults;
    });
    return ids;
}

// The object belongs to state().models. The pointer holds until the model is deleted, or until a
// call here finds its record gone, as it may be after undo.
AnalysisModel_i* ModelSet_i::Get(int id) {
    const auto* record = db().Get<db_analysis_model_s>(id);
    if (!record) {
        state().models.erase(id);
        return nullptr;
    }
    std::unique_ptr<AnalysisModel_i>& model = state().models[id];
    if (!model) {
        model.reset(new AnalysisModel_i);
        model->data->record = *record;
    }
    return model.get();
}

AnalysisModel_i* ModelSet_i::GetPartDefaults(int) {
    for (const int id : db().Ids(DB_ANALYSIS_MODEL))
        if (const auto* model = db().Get<db_analysis_model_s>(id); model && model->defaults) return Get(id);
    db_analysis_model_s defaults;
    defaults.defaults = true;
    model::store::Journal_c& journal = db().Journal();  // the user has only looked at them: no step to undo
    // Asked before logging is suspended. If the user's step has open changes, a commit would close
    // it halfway, so only a journal without any is committed.
    const bool isAlone = journal.IsLogging() && !journal.HasOpenChanges();
    const model::store::UnloggedScope_c apart(journal);
    const int id = db().Insert(defaults);
    if (isAlone) journal.Commit();
    return Get(id);
}

// Goes through the objects and not the records, so names not yet written are found as well. 0
// means none.
int ModelSet_i::FindByName(const std::string& name) {
    for (const int id : GetIds())
        if (Get(id)->GetName() == name) return id;
    return 0;
}

// Takes the model over and returns 0 if it has no name, its name is in use or the database refuses
// it. In that case the model is destroyed.
int ModelSet_i::Insert(std::unique_ptr<AnalysisModel_i> model) {
    if (!model || model->GetName().empty() || FindByName(model->GetName())) return 0;
    db_analysis_model_s& record = model->data->record;
    record.folder = freeFolder(record.name);
    const int id = db().Insert(record);
    if (!id) return 0;
    // What was set before is in the database now, so Read may refresh the copy again.
    model->data->changed = false;
    AnalysisModel_i* inserted = (state().models[id] = std::move(model)).get();
    call(state().callbacks.modelCreated, inserted);
    return id;
}

bool ModelSet_i::Delete(int id) {
    if (!db().Get<db_analysis_model_s>(id)) return false;
    // All that refers to the model goes before the model itself, so that nothing is left naming an
    // erased record.
    for (const int type : {DB_ANALYSIS_PART, DB_ANALYSIS_NODE, DB_ANALYSIS_NODELINK})
        for (const int object : db().Referrers(id, type)) db().Erase(object);
    for (const int combination : db().Referrers(id, DB_LOAD_COMBINATION)) db().Erase(combination);
    db().Erase(id);
    state().models.erase(id);  // results stay on the disk: undo may bring the model back
    call(state().callbacks.modelDeleted, id);
    return true;
}

int ModelSet_i::Copy(int id) {
    AnalysisModel_i* source = Get(id);
    if (!source) return 0;
    auto copy = Analysis_i::Get()->NewModel();
    db_analysis_model_s& record = copy->data->record;
    // Read gives changes of the source that are not yet written, so the copy has them too.
    record = source->data->Read();
    // The copy starts as a new object that was never calculated; results are not copied.
    record.id = 0;
    record.state = 0;
    record.calculated.clear();
    for (int number = 2;; ++number) {
        record.name = source->GetName() + " (" + std::to_string(number) + ')';
        if (!FindByName(record.name)) break;
    }
    const int made = Insert(std::move(copy));
    if (!made) return 0;
    db().SetAttribute(made, chosenAttribute, chosenWith(id));
    // Old numbers and their new ones. The model's own pair comes first, so that cloned objects
    // refer to the copy. A reference not listed stays: with 10 to 40, an object that names 10 and
    // 3 then names 40 and 3.
    std::map<int, int> copies{{id, made}};
    const auto follow = [&copies](model::store::Record_s& fresh) {
        model::store::MapReferences(fresh, [&copies](int reference) {
            const auto found = copies.find(reference);
            return found == copies.end() ? reference : found->second;
        });
    };
    // Types are copied in the order in which they build on each other, so that most references
    // already find their new number.
    for (const int type : {static_cast<int>(DB_ANALYSIS_PART), static_cast<int>(DB_ANALYSIS_NODE), static_cast<int>(DB_ANALYSIS_NODELINK),
                           static_cast<int>(DB_LOAD_COMBINATION)})
        for (const int object : db().Referrers(id, type)) {
            const auto fresh = db().Find(object)->record->Clone();
            follow(*fresh);
            fresh->id = 0;
            copies[object] = db().Insert(*fresh);
            // Attributes stand beside the record, and cloning the record does not bring them
            // along.
            if (const auto& attributes = db().Find(object)->attributes) db().SetAttributes(copies[object], *attributes);
        }
    for (const int node : db().Referrers(made, DB_ANALYSIS_NODE)) {  // merged ones name others that were copied after them
        db_analysis_node_s fresh = *db().Get<db_analysis_node_s>(node);
        if (fresh.merged.empty()) continue;
        follow(fresh);
        db().Update(fresh);
    }
    return made;
}

// One model ---------------------------------------------------------------------------------------------------------------------------

int AnalysisModel_i::GetId() { return data->Read().id; }
std::string AnalysisModel_i::GetName() { return data->Read().name; }
std::string AnalysisModel_i::GetFolder() { return data->Folder(); }
const Ids_t& AnalysisModel_i::GetParts() { return data->Read().parts; }
const Ids_t& AnalysisModel_i::GetLoads() { return data->Read().loads; }
bool AnalysisModel_i::HasPart(int id) { return std::ranges::binary_search(GetParts(), id); }
bool AnalysisModel_i::HasLoad(int id) { return std::ranges::binary_search(GetLoads(), id); }

// The present name is accepted without a change, but an empty one is refused in any case.
bool AnalysisModel_i::SetName(const std::string& name) {
    if (name == GetName()) return !name.empty();
    ModelSet_i* set = Analysis_i::Get()->GetModelSet();
    if (name.empty() || (set && set->FindByName(name))) return false;
    data->Write().name = name;  // the folder keeps its own: undo may bring the old one back, and would not find the results
    return true;
}

// Writes the object's copy of the record. False if the model has no id or the database refuses;
// then changed stays set, so the changes are kept and can be written later.
bool AnalysisModel_i::Commit() {
    if (!GetId()) return false;
    if (!data->changed) return true;
    data->record.currentLoadGroup = GetCurrentLoadGroup();
    // A negative number is stored as 0.
    data->record.currentCombination = std::max(GetCurrentCombination(), 0);
    if (!db().Update(data->record)) return false;
    data->changed = false;
    call(state().callbacks.modelChanged, GetId());
    return true;
}

// Counts what is there without calling Frame(), which may compute the frame anew; GetWarnings does
// call it.
int AnalysisModel_i::GetWarningCount() { return static_cast<int>(data->frame.warnings.size() + data->runWarnings.size()); }

std::vector<std::string> AnalysisModel_i::GetWarnings() {
    std::vector<std::string> all = data->Frame().warnings;
    all.insert(all.end(), data->runWarnings.begin(), data->runWarnings.end());
    return all;
}

// Keeps the warnings of these two codes and passes over others. The text is added before the
// callback, so that the count told includes it.
void AnalysisModel_i::AddStatus(int code, const std::string& warning) {
    if (code != 801 && code != 802) return;
    data->runWarnings.push_back(warning);
    call(state().callbacks.warningCount, GetId(), GetWarningCount());
}

}  // namespace analysis
