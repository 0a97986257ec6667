/*
 * Checks the three databases for references and fathers that lead nowhere, repairs them on demand,
 * and turns a model into text and back. A check walks over all objects, notes one line for each
 * problem and removes what cannot be repaired only after the walk. Reading a dump parses
 * everything, then gives out identifiers, then builds the records, and only then touches the
 * store. The rest collects what went wrong in an operation: the Report functions fill lists of the
 * current model, reportOperation calls the registered function when there is something to tell,
 * and the Take functions hand the lists over and empty them.
 */
#include "corpa/model/diagnostics.h"

#include <algorithm>
#include <map>
#include <set>
#include <sstream>
#include <utility>

#include "corpa/history/history.h"
#include "corpa/model/drawing_list.h"
#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/loads_on_parts.h"
#include "corpa/objects/lost_joints.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/stretched.h"
#include "corpa/objects/ties.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/search_tree.h"
#include "voluma/query_interface.h"

namespace model {

namespace {

// A reference may lead from one database into another, so an object counts as missing only when
// none of these has it.
constexpr store::DbNumber_e databases[] = {store::DB_MODEL, store::DB_LIBRARY, store::DB_DRAWINGS};

bool exists(int id) {
    return std::ranges::any_of(databases, [&](auto number) { return db(number).Find(id) != nullptr; });
}

// 0 stands for no reference and is therefore not missing.
bool isMissing(int id) { return id && !exists(id); }

// References to objects that are nowhere: found, and where wanted taken out.
class Missing_c : public store::FieldVisitor_i {
public:
    // With `takeOut` the visitor changes the record that it visits: a single reference becomes 0,
    // a list loses the entry. Without it the record stays as it was.
    explicit Missing_c(bool takeOut) : takeOut(takeOut) {}
    std::vector<std::pair<std::string, int>> found;  // field, identifier

private:
    void Reference(std::string_view name, int32_t& id) override {
        if (!isMissing(id)) return;
        found.emplace_back(name, id);
        if (takeOut) id = 0;
    }
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        for (const int id : ids)
            if (isMissing(id)) found.emplace_back(name, id);
        // Only after the loop above, which could not note the identifiers any more once they are
        // erased.
        if (takeOut) std::erase_if(ids, isMissing);
    }
    bool takeOut;
};

// False, and it stays as it is: without them the object would be nothing that anybody can see or pick.
bool takeOutMissing(store::Store_c& database, const store::Record_s& original) {
    const std::shared_ptr<store::Record_s> copy = original.Clone();
    // Before the visitor runs: afterwards the record has no missing identifiers left by which
    // isMissing could tell what to erase.
    objects::EraseBesideReferences(*copy, isMissing);
    Missing_c missing(true);
    copy->Visit(missing);
    if (!objects::IsWhole(*copy, original)) return false;
    return database.Update(*copy);
}

// True also for an object that only hangs below a circle. With the fathers 5 -> 7 -> 9 -> 7, a
// start at 5 sees 5, 7 and 9 and meets 7 again. A father in another database ends the walk, since
// only this one is searched.
bool fathersRunInCircle(const store::Store_c& database, int id) {
    std::set<int> seen;
    for (const store::Object_s* row = database.Find(id); row && row->father; row = database.Find(row->father))
        if (!seen.insert(row->id).second) return true;
    return false;
}

// What has lost all that it was for. The parts of a connection without its main part stay, by themselves.
int removeHusks(const std::vector<std::pair<store::DbNumber_e, int>>& husks) {
    int removed = 0;
    const ChangeBracket bracket;
    for (const auto& [number, id] : husks) {
        const store::DbGuard guard(number);
        if (!db(number).Find(id)) continue;  // gone with another one
        // A component is exploded first, so that its parts stay; when that fails, or for any other
        // type, the object itself is erased. Either way a husk adds at most 1.
        removed += (IsComponentType(db(number).Find(id)->type) && Model_i::Get()->ExplodeComponent(id)) || objects::Erase(id);
    }
    return removed;
}

// One line for each problem. What is removed and what cannot be repaired is counted.
std::vector<std::string> findProblems(bool repair, int& removed, int& left) {
    dropLostFromDrawingList();
    std::vector<std::string> problems;
    std::vector<std::pair<store::DbNumber_e, int>> husks;
    removed = left = 0;
    for (const auto number : databases) {
        store::Store_c& database = db(number);
        // Nothing may be removed within this loop, because the row of each identifier is used
        // without asking whether it is still there.
        for (const int id : database.Ids()) {
            const store::Object_s* row = database.Find(id);
            const std::string name = std::string(TypeName(row->type)) + " " + std::to_string(id);
            const bool noFather = row->father && !exists(row->father), circle = !noFather && fathersRunInCircle(database, id);
            // Holds the record by itself, since the changes to the header and the record below may
            // put something else in place of the row.
            const std::shared_ptr<const store::Record_s> record = row->record;
            if (noFather) problems.push_back(name + ": its father " + std::to_string(row->father) + " is missing");
            if (circle) problems.push_back(name + ": its fathers run in a circle");
            if (repair && (noFather || circle)) {
                // Once one object of a circle is cut off, the others find no circle any more. With
                // 7 -> 9 -> 7 the object 7 goes to the top, and 9 keeps 7 as its father.
                store::HeaderChange_s header;
                header.father = 0;
                left += !database.SetHeader(id, header);
            }
            // Looks at a clone without changing it, so that the lines below can still name what
            // the repair takes out.
            Missing_c missing(false);
            record->Clone()->Visit(missing);
            // The order of the conditions matters: takeOutMissing writes to the database and may
            // run only for a repair with something to take out. A husk is an object for which it
            // failed.
            const bool isHusk = repair && !missing.found.empty() && !takeOutMissing(database, *record);
            if (isHusk) husks.emplace_back(number, id);
            for (const auto& [field, target] : missing.found)
                problems.push_back(name + ": " + field + " refers to the missing object " + std::to_string(target) +
                                   (isHusk ? ", and cannot do without it" : ""));
        }
    }
    removed = removeHusks(husks);
    // Husks that could neither be exploded nor erased count as not repaired.
    left += static_cast<int>(std::ranges::count_if(husks, [](const auto& husk) { return db(husk.first).Find(husk.second) != nullptr; }));
    return problems;
}

std::string inModelFolder(const std::string& file) { return tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), file); }

// What the current operation has to tell. It is kept for each model, while the function that is
// told and the switches below exist once for the whole program.
struct Reports_s {
    std::vector<FailedComponent_s> failed;
    Ids_t worsened, locked;
};
Reports_s& reports() { return perModel<Reports_s>(); }
std::function<void()>& operationReport() {
    static std::function<void()> report;
    return report;
}

struct Switches_s {
    std::map<std::string, int> checks{{"chkOptAllow3DPolybeams", 1}};
    int solidDebugType = 0, organisation = 0;
    bool printMessages = true;
    std::vector<std::pair<std::string, IdMapCallback_t>> compaction;
};
Switches_s& switches() {
    static Switches_s data;
    return data;
}
// Two names for one switch: what is set under one of them is read under the other.
std::string checkName(const std::string& check) { return check == "chkOptAllow3DPolybeamUnfolding" ? "chkOptAllow3DPolybeams" : check; }

// ---- Reading a dump

struct Dumped_s {
    // One object of a dump as it was read. The father and the fields stay text, because they may
    // name objects that come in later lines.
    int type = 0, id = 0;
    std::string father, owner;
    FieldTexts_t fields;
    store::Attributes_t attributes;
};

// A line is guid, type, field and value: "<guid> PART father = -" has its spaces at 36 and 41 and
// the equals sign after the one at 48, so the name is taken from 42 and the value from 51. On
// false `objects` may be half filled.
bool readDump(const std::string& text, std::map<std::string, Dumped_s>& objects) {
    if (!text.ends_with(dumpEnd)) return false;  // cut off
    std::istringstream lines(text.substr(0, text.size() - dumpEnd.size()));
    for (std::string line; std::getline(lines, line);) {
        const size_t type = line.find(' '), path = line.find(' ', type + 1), equals = line.find(" = ", path + 1);
        if (type != 36 || path == std::string::npos || equals == std::string::npos) return false;
        // Lines belong together by their guid, not by their position.
        Dumped_s& object = objects[line.substr(0, type)];
        object.type = TypeOfName(std::string_view(line).substr(type + 1, path - type - 1));
        const std::string name = line.substr(path + 1, equals - path - 1), value = line.substr(equals + 3);
        // Refuses types without a record here, so that ReadDump can use what MakeRecord gives
        // without asking again.
        if (!object.type || !store::MakeRecord(object.type)) return false;
        store::Value_t read;
        if (name == "father") {
            object.father = value;
        } else if (name == "owner") {
            const auto* owner = valueFromText(value, read) ? std::get_if<std::string>(&read) : nullptr;
            if (!owner) return false;
            object.owner = *owner;
        } else if (name.starts_with('@')) {
            if (!valueFromText(value, read)) return false;
            object.attributes.Set(name.substr(1), read);
        } else {
            object.fields[name] = value;
        }
    }
    return true;
}

}  // namespace

// ---- Checks

bool ModelDiagnostics_i::CheckDatabase(const char* argument, int& log, int& correction) {
    const std::string text = argument ? argument : "";
    // Only exactly "1" repairs, not "10"; CORRECT may stand anywhere in the text. Without an
    // argument it only checks.
    const bool repair = text == "1" || text.find("CORRECT") != std::string::npos;
    int removed = 0, left = 0;
    const std::vector<std::string> problems = findProblems(repair, removed, left);
    log = 3;
    correction = 0;
    if (problems.empty()) return true;

    std::string lines;
    if (removed)
        lines = removed == 1 ? "1 object had lost what it was for, and was removed.\n\n"
                             : std::to_string(removed) + " objects had lost what they were for, and were removed.\n\n";
    for (const std::string& problem : problems) lines += problem + "\n";
    log = tools::SaveFile(inModelFolder("check_database.log"), lines) ? 1 : 2;
    // Stays 0 for a mere check. A single problem that is left makes it 2, even if others were
    // repaired.
    if (repair) correction = left ? 2 : 1;
    return true;
}
int ModelDiagnostics_i::CountProblems(int, int, int) {
    int removed = 0, left = 0;
    // Counts lines, not objects: one with three missing references counts three times.
    return static_cast<int>(findProblems(false, removed, left).size());
}

bool ModelDiagnostics_i::WriteDump(const std::string& file) { return tools::SaveFile(inModelFolder(file), dumpOf(store::Db())); }

bool ModelDiagnostics_i::ReadDump() {
    const std::optional<std::string> text = tools::LoadFile(inModelFolder("model.dmp"));
    std::map<std::string, Dumped_s> objects;
    if (!text || !readDump(*text, objects)) return false;

    store::Store_c& database = store::Db();
    for (auto& [guid, object] : objects) {  // an object that is here keeps its identifier
        const store::Object_s* row = database.Find(store::Guid_s::Parse(guid));
        // With the same guid but another type the row here is not taken over, and the object gets
        // a new identifier.
        object.id = row && row->type == object.type ? row->id : database.NextId();
    }
    // The objects of the dump come first, as they have their identifiers already but may not be
    // stored yet. 0 when the guid is found nowhere.
    const auto idOf = [&](const std::string& guid) {
        if (const auto found = objects.find(guid); found != objects.end()) return found->second.id;
        for (const auto number : databases)  // definitions stand in the library
            if (const store::Object_s* row = db(number).Find(store::Guid_s::Parse(guid))) return row->id;
        return 0;
    };
    // All records are built before the first is stored, so a field that cannot be read ends this
    // with the database untouched.
    std::vector<std::shared_ptr<store::Record_s>> records;
    for (const auto& [guid, object] : objects) {
        const auto record = store::MakeRecord(object.type);
        if (!fieldsFromText(object.fields, idOf, *record)) return false;
        record->id = object.id;
        records.push_back(record);
    }

    // From here on the database changes. Keep confirms it all at the end; the returns in between
    // leave it unconfirmed.
    store::SavePoint_c whole(database.Journal());
    for (const auto& record : records) {
        const int id = record->id;  // an insertion under another one changes it
        // An insertion must get just the identifier planned for it, because references in the
        // other records carry it already.
        if (database.Find(id) ? !database.Update(*record) : database.Insert(*record) != id) return false;
    }
    const auto fatherOf = [&](const Dumped_s& object) { return object.father == "-" ? 0 : idOf(object.father); };
    // If A was above B and the dump has B above A, setting A below B first would close a circle.
    // So all that move are put at the top before the next loop gives them their fathers.
    for (const auto& [guid, object] : objects)  // one that is now below its child would halfway lie below itself
        if (database.Find(object.id)->father != fatherOf(object)) database.SetHeader(object.id, {.father = 0});
    for (const auto& [guid, object] : objects) {  // fathers may come after their children
        store::HeaderChange_s header;
        header.guid = store::Guid_s::Parse(guid);
        header.father = fatherOf(object);
        header.owner = object.owner;
        if (!database.SetHeader(object.id, header)) return false;
        database.SetAttributes(object.id, object.attributes);
    }
    whole.Keep();
    return true;
}

// ---- Identifiers never change

int ModelDiagnostics_i::AddCompactionCallback(const std::string& name, IdMapCallback_t callback, int) {
    switches().compaction.emplace_back(name, std::move(callback));
    return 1;
}
bool ModelDiagnostics_i::RemoveCompactionCallback(int, const std::string& name) {
    // Several entries may have the same name; all of them go.
    return std::erase_if(switches().compaction, [&](const auto& entry) { return entry.first == name; }) > 0;
}

int ModelDiagnostics_i::FindLargestIdBelow(int limit, bool library) {
    const Ids_t ids = db(library ? store::DB_LIBRARY : store::DB_MODEL).Ids();
    // Relies on ascending identifiers. Of 3, 8 and 12 a limit of 8 gives 3, since the limit itself
    // is excluded; a limit of 3 gives 0, and so does an empty database.
    const auto after = std::ranges::lower_bound(ids, limit);
    return after == ids.begin() ? 0 : *std::prev(after);
}

// ---- The debug menu

void ModelDiagnostics_i::PrintTables() { Model_i::Get()->LogModelInformation(); }
void ModelDiagnostics_i::DropSolids() {
    solids::GetQueryInterface()->DropSolids();
    for (const int id : db(store::DB_MODEL).Ids()) srchMarkChanged(1, id);  // where they reach has followed from their profiles
}
void ModelDiagnostics_i::PrintAdjacency(int id) {
    for (const int other : db().Referrers(id)) logPrintf(1, "%d is used by %d\n", id, other);
    for (const int other : Model_i::Get()->Dependants(id)) logPrintf(1, "%d follows %d\n", other, id);
}
void ModelDiagnostics_i::PrintUnfolding(int id) {
    for (const std::string& line : Model_i::Get()->GetUnfoldingLines(id, false)) logText(1, line);
}
bool ModelDiagnostics_i::ClearHistory() { return libhistory::HistoryManager_c::GetInstance()->Clear(); }
int ModelDiagnostics_i::SetTestOrganisation(int value) { return std::exchange(switches().organisation, value); }
ModelTest_i* ModelDiagnostics_i::GetModelTestInterface() {
    static ModelTest_i test;
    return &test;
}
void ModelDiagnostics_i::SetPrintMessages(bool on) { switches().printMessages = on; }
void ModelDiagnostics_i::SetSolidDebugType(int type) { switches().solidDebugType = type; }
int ModelDiagnostics_i::GetSolidDebugType() { return switches().solidDebugType; }
bool ModelDiagnostics_i::TestReadDifferences(int referenceModel) { return Model_i::Get()->CreateReferenceService()->Load(referenceModel); }
bool ModelDiagnostics_i::TestReadFullFile(int referenceModel) { return Model_i::Get()->CreateReferenceService()->Load(referenceModel); }

void ModelTest_i::Set(const std::string& check, int value) { switches().checks[checkName(check)] = value; }
int ModelTest_i::Get(const std::string& check) {
    const auto found = switches().checks.find(checkName(check));
    return found == switches().checks.end() ? 0 : found->second;
}
void ModelTest_i::PrintCacheStatistics() {
    const solids::CacheStatistics_s s = solids::GetQueryInterface()->Statistics();
    logPrintf(1, "Solids: %zu kept in %zu of %zu bytes, %llu found, %llu built, %llu dropped\n", s.solids, s.bytes, s.limit,
              static_cast<unsigned long long>(s.hits), static_cast<unsigned long long>(s.built),
              static_cast<unsigned long long>(s.dropped));
}
void ModelTest_i::DumpCacheStatistics() { PrintCacheStatistics(); }
void ModelTest_i::ClearCacheStatistics() { ClearCache(); }
void ModelTest_i::ClearCache() { solids::GetQueryInterface()->DropSolids(); }

// ---- Reports of operations

std::vector<FailedComponent_s> ModelDiagnostics_i::TakeFailedComponents() {
    std::vector<FailedComponent_s> failed = std::exchange(reports().failed, {});
    // An entry with the identifier 0 has no object to look for and stays.
    std::erase_if(failed, [](const FailedComponent_s& one) { return one.id && !db().Find(one.id); });  // another one has replaced it
    return failed;
}
Ids_t ModelDiagnostics_i::TakeModifiedLocked() {
    // Sent through ReportModifiedLocked, so that an object noted in both places is listed once.
    for (const int id : productmodel::TakeRefused()) ReportModifiedLocked(id);
    return std::exchange(reports().locked, {});
}
void ModelDiagnostics_i::ReportFailedComponent(const FailedComponent_s& component) {  // the first to tell knows most
    if (component.id && std::ranges::count(reports().failed, component.id, &FailedComponent_s::id)) return;
    reports().failed.push_back(component);
}
Ids_t objects::TakeWorsened() {
    Ids_t ids = std::exchange(reports().worsened, {});
    std::erase_if(ids, [](int id) { return Model_i::Get()->GetJointStatus(id) != ComponentWarns; });  // later steps have mended them
    return ids;
}
// As the first report of a component wins, an outdated one has to be dropped here before a newer
// one can be noted.
void objects::ForgetFailure(int component) {
    std::erase_if(reports().failed, [component](const auto& one) { return one.id == component; });
}
void objects::ReportWorsened(int component) {
    if (!std::ranges::count(reports().worsened, component)) reports().worsened.push_back(component);
}
void ModelDiagnostics_i::ReportModifiedLocked(int id) {
    if (std::ranges::find(reports().locked, id) == reports().locked.end()) reports().locked.push_back(id);
}
void ModelDiagnostics_i::SetOperationReport(std::function<void()> report) { operationReport() = std::move(report); }

// The results of the Take functions are thrown away on purpose: calling them is what empties their
// lists.
void forgetOperation() {
    reports() = {};
    productmodel::TakeRefused();
    objects::ForgetContacts();
    objects::TakeLostJoints();
    objects::TakeStretched();
    objects::TakeLeftLoads();
    objects::TakeChangedCuts();
}

void reportOperation() {
    if (!operationReport()) return objects::ForgetContacts();  // the rest belongs to whoever asks for it
    if (CancellableChange_c::IsCancelled()) return forgetOperation();
    // Must come before the condition below, which sees refused objects only once they are in the
    // list of locked ones.
    for (const int id : productmodel::TakeRefused()) Model_i::Get()->ReportModifiedLocked(id);
    // The function gets no arguments; it fetches the lists itself, and is not called for an
    // operation with nothing to tell.
    if (!reports().failed.empty() || !reports().worsened.empty() || !reports().locked.empty() || objects::AreContactsNoted() ||
        objects::HasLostJoints() || objects::IsAnyStretched() || objects::AreCutsChanged() || objects::IsAnyLoadLeft())
        operationReport()();
}

}  // namespace model
