/*
 * Fills the result table from a tree of creators that mirrors the rows of the template.
 * BuildCreatorTree makes the tree, SetResultTable must follow, and then CreateObjects turns the
 * source into ids and adds them at the root. Control goes down: AddObject chooses the object,
 * AddRow inserts it and asks the child creators for theirs, which take it as parent. It also goes
 * up: through GetParentObjectId the children tell which object above a record belongs in a row.
 * The number of inserted rows is handed back.
 */
#include "reports/creators/object_creator.h"

#include <algorithm>
#include <iterator>

#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/crud.h"
#include "fundora/cancel.h"
#include "model/operations/selected_objects.h"
#include "reports/content/objects/tpl_drawing.h"
#include "reports/content/relation_table.h"
#include "reports/creators/creator_factory.h"
#include "reports/creators/shown_objects.h"

namespace {

bool isCastUnit(const tplRecord_s& assembly) { return models().IsConcrete(models().GetMainPart(assembly.id)); }

bool isConnector(int id) {
    const int type = models().dbGetObjectType(id);
    return type == DB_SCREW || type == DB_WELDING || type == DB_JOINT;
}

// Empty unless the part is the main one of its assembly, so a selected end plate doesn't bring in
// its beam.
Ids_t fittingsOf(int part) {  // what is welded to the main part of an assembly
    const int assembly = models().GetAssemblyOf(part);
    Ids_t fittings = assembly && models().GetMainPart(assembly) == part ? model::GetListedMembers(assembly) : Ids_t();
    std::erase_if(fittings, [part](int id) { return id == part || models().dbGetObjectType(id) != DB_PART; });
    return fittings;
}

Ids_t objectsOf(const std::unordered_set<int>& phases) {
    return models().CreatePhaseHandler()->Objects(std::vector(phases.begin(), phases.end()), false);
}

}  // namespace

std::optional<tplRecord_s> tplReadRecord(int id) {
    const int type = models().dbGetObjectType(id);
    if (!type) return {};
    // For an assembly this is the one above it, for other objects the one they are in. An object
    // that is its own assembly gets 0, so no record names itself as its parent.
    const int assembly = type == DB_ASSEMBLY ? models().GetAssemblyService()->GetParentAssembly(id) : models().GetAssemblyOf(id);
    return tplRecord_s{type, id, assembly == id ? 0 : assembly};
}

std::string tplGetRowContentType(Wenta::DtComponent& row) {
    const tplValueHolder value = Wenta::TplMake<Wenta::DtValue>();
    const char* text = "";
    row.GetValue(Wenta::DT_CONTENT, value.get());
    value->GetText(&text);
    return text;
}

// --- A run

void tplObjectCreator_c::BuildCreatorTree(Wenta::DtComponent& row) {
    m_Row = row.GetId();
    for (Wenta::DtComponent* below = row.GetFirstChild(); below; below = row.GetNextChild()) {
        const std::string contentType = tplGetRowContentType(*below);
        auto child = below->GetKind() == Wenta::DT_ROW ? tplCreateObjectCreator(contentType, m_Drawing) : nullptr;
        // A row without a creator is skipped together with the rows below it.
        if (!child) continue;
        // The creator was chosen by how the type begins, so PART and PART_SUMMARY give the same
        // class and this flag tells them apart.
        child->m_IsSummary = contentType.find("SUMMARY") != contentType.npos;
        child->BuildCreatorTree(*below);
        m_Children.push_back(std::move(child));
    }
}

void tplObjectCreator_c::SetResultTable(tplRelationTable_c& table) {
    m_Table = &table;
    for (const auto& child : m_Children) child->SetResultTable(table);
}

int tplObjectCreator_c::CreateObjects(int drawing, std::span<const int> list) {
    switch (m_Source) {
        case tplSourceSelected: return AddUntilCancelled(GetSelectedObjects());
        case tplSourceDrawing: return CreateDrawingObjects(drawing);
        case tplSourceList: return drawing ? AddObjects(list, 0) : AddUntilCancelled(list);
        default: return AddUntilCancelled(GetAllObjects());  // the others would only lead to these
    }
}

// A list that the user cancels is dropped. The tables of a sheet are not: who cancels the next sheets gets this one whole.
int tplObjectCreator_c::AddUntilCancelled(std::span<const int> ids) {
    int count = 0;
    for (const int id : ids) {
        if (cncl_cancel_pressed()) break;
        count += AddObjectById(id, 0);
    }
    return count;
}

std::vector<int> tplObjectCreator_c::GetSelectedObjects() {
    Ids_t objects = mopGetSelectedObjects();  // each once: a second time it would stand for its parent
    std::erase_if(objects, productmodel::IsBesideModel);
    std::unordered_set<int> selected(objects.begin(), objects.end());
    const auto addNew = [&](const Ids_t& ids) {
        std::ranges::copy_if(ids, std::back_inserter(objects), [&](int id) { return selected.insert(id).second; });
    };
    addNew(mopGetSelectedContent());
    const auto isListed = [&](int id) { return models().dbGetObjectType(id) == m_Type; };
    constexpr int onParts[] = {DB_SCREW, DB_WELDING, DB_REBAR, DB_SURFACING, DB_JOINT, DB_POUR_OBJECT};
    // An object of the listed type that was selected itself ends the search here: two beams and a
    // bolt group selected give that group, not the other bolts of the beams.
    if (std::ranges::find(onParts, m_Type) == std::end(onParts) || std::ranges::any_of(objects, isListed)) return objects;
    // Only parts are selected: what is on them is meant, but for what holds them to parts of another phase, in which it is listed. Who
    // lists whole phases gets bars that were put into another one there, too.
    Ids_t parts = objects;
    std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) != DB_PART; });
    std::unordered_set<int> phases;
    // Taken before fittings join the parts, so these are the phases of the selected parts.
    for (const int id : parts) phases.insert(models().GetPhaseOfObject(id));
    // The count is fixed first, so fittings aren't searched for fittings of their own, and an
    // index stays good while the vector grows.
    if (m_Type == DB_SCREW)  // a beam is bolted by its end plates
        for (size_t i = 0, count = parts.size(); i < count; ++i) std::ranges::copy(fittingsOf(parts[i]), std::back_inserter(parts));
    const bool areWholePhases = m_Type == DB_REBAR && std::ranges::all_of(objectsOf(phases), [&](int id) { return selected.contains(id); });
    for (const int id : parts) {
        Ids_t on = m_Type == DB_SCREW   ? models().GetBolts(id)
                   : m_Type == DB_JOINT ? models().GetComponents(id)
                                        : models().GetRelated(id, m_Type);
        // With parts of phase 1, a bolt group of phase 2 is dropped in any case, but a bar of
        // phase 2 only if everything in phase 1 is selected. With parts of both phases selected,
        // both stay. Something that joins two of the parts turns up twice, and addNew takes it
        // once.
        std::erase_if(on,
                      [&](int one) { return (isConnector(one) || areWholePhases) && !phases.contains(models().GetPhaseOfObject(one)); });
        addNew(on);
    }
    return objects;
}
std::vector<int> tplObjectCreator_c::GetAllObjects() { return productmodel::Structural().ObjectIds(m_Type); }

// The drawing itself and its revisions are tried first, whatever this creator lists; AddObject
// decides what fits. A new drawing gets a record filled by hand, not one read by its id.
int tplObjectCreator_c::CreateDrawingObjects(int drawing) {
    int count = m_Context == tplNewDrawing ? AddObject({DB_DRAWING, tplNewDrawing, 0}, 0) : AddObjectById(m_Context, 0);
    db_revision_c_tag revision;
    for (int number = 1, last = m_Context > 0 ? models().GetLastRevision(m_Context) : 0; number <= last; ++number)
        if (models().GetRevision(m_Context, number, revision)) count += AddObjectById(revision.id, m_Context);
    if (drawing) return count + AddObjects(CollectDrawingObjects(drawing), 0);

    const int owner = tplGetDrawnObject(m_Context);
    // What the drawing shows is added by itself when it is an assembly. If it comes again in the
    // list below, its row is found and not inserted twice.
    if (models().dbGetObjectType(owner) == DB_ASSEMBLY) count += AddObjectById(owner, 0);
    for (const int id : CollectDrawingObjects(0)) {
        count += AddObjectById(id, 0);
        if (m_Content == tplContent_e::PourObject) count += AddObjects(models().GetRelated(id, DB_POUR_OBJECT), 0);
    }
    return count;
}

// --- Listing

std::unique_ptr<tplObject_c> tplObjectCreator_c::CreateContentObject(int id, int parent) { return tplCreateContent(m_Name, id, parent); }

int tplObjectCreator_c::AddRow(const tplRecord_s& record, int parent) {
    // The key is object, parent and template row, so an object may stand under two parents but
    // once under each. A repeat adds no rows below it either.
    if (m_Table->FindRow(record.id, parent, m_Row)) return 0;
    // The rows below follow once this one is in; if the insert fails they are left out. With three
    // of them the result is 4.
    return m_Table->InsertRow(record.id, parent, m_Row, CreateContentObject(record.id, parent)) ? 1 + AddChildRows(record) : 0;
}

int tplObjectCreator_c::AddChildRows(const tplRecord_s& record) {
    int count = 0;
    for (const auto& child : m_Children) count += child->CreateChildObjects(record, m_Content);
    return count;
}

int tplObjectCreator_c::AddSubRow(int id, int sub, int parent, std::unique_ptr<tplObject_c> object) {
    return m_Table->InsertSubRow(id, sub, parent, 0, m_Row, std::move(object));
}

int tplObjectCreator_c::AddObject(const tplRecord_s& record, int parent) {
    if (!IsAcceptedObject(record)) return 0;
    // The first time, the object gets its own row. If it comes again, the rows below are asked
    // what stands above it, and the first such object that is in scope and accepted is listed
    // instead; if that has its row too, the result is 0.
    if (!m_Table->FindRow(record.id, parent, m_Row)) return AddRow(record, parent);
    for (const auto& child : m_Children)
        if (const auto other = tplReadRecord(child->GetParentObjectId(record, m_Content));
            other && IsInScope(other->id) && IsAcceptedObject(*other))
            return AddRow(*other, parent);
    return 0;
}

int tplObjectCreator_c::AddObjectById(int id, int parent) {
    const auto record = tplReadRecord(id);
    return record ? AddObject(*record, parent) : 0;
}

int tplObjectCreator_c::AddObjects(std::span<const int> ids, int parent) {
    int count = 0;
    for (const int id : ids) count += AddObjectById(id, parent);
    return count;
}

// --- What stands under a parent

int tplObjectCreator_c::AddMembers(const tplRecord_s& assembly) {
    return assembly.type == DB_ASSEMBLY ? AddObjects(model::GetListedMembers(assembly.id), assembly.id) : 0;
}
// This and the next method split assemblies by the material of the main part: of a concrete one
// this adds nothing and the next adds the members, of a steel one the other way round.
int tplObjectCreator_c::AddAssemblyMembers(const tplRecord_s& assembly) { return isCastUnit(assembly) ? 0 : AddMembers(assembly); }
int tplObjectCreator_c::AddCastUnitMembers(const tplRecord_s& assembly) { return isCastUnit(assembly) ? AddMembers(assembly) : 0; }

int tplObjectCreator_c::AddHierarchicObjectMembers(const tplRecord_s& node) {
    return AddObjects(model::GetListedMembers(node.id), node.id);
}
int tplObjectCreator_c::AddTaskObjects(const tplRecord_s& task) {
    return AddObjects(models().CreateTaskService()->ObjectsOf(task.id), task.id);
}
int tplObjectCreator_c::AddRelatedObjects(const tplRecord_s& parent) {
    return AddObjects(models().GetRelated(parent.id, DB_PART), parent.id);
}

int tplObjectCreator_c::AddDrawingObject(const tplRecord_s& drawing) { return AddObjectById(tplGetDrawnObject(drawing.id), drawing.id); }

// --- What stands above an object

int tplObjectCreator_c::FindAssembly(const tplRecord_s& record, bool concrete) {
    const auto fits = [&](const tplRecord_s& one) { return IsAcceptedObject(one) && models().IsConcrete(one.id) == concrete; };
    // An object that fits by itself ends the search, even if its assembly is 0; one found through
    // a child counts only if it has an assembly.
    if (fits(record)) return record.assembly;
    for (const auto& child : m_Children)
        if (const auto own = tplReadRecord(child->GetParentObjectId(record, m_Content)); own && fits(*own) && own->assembly)
            return own->assembly;
    return 0;
}

int tplObjectCreator_c::GetAssemblyOrCastUnitId(const tplRecord_s& record, tplContent_e parent) {
    return parent == tplContent_e::Assembly ? GetAssemblyId(record) : parent == tplContent_e::CastUnit ? GetCastUnitId(record) : 0;
}

bool tplObjectCreator_c::IsInScope(int id) {
    if (m_Source != tplSourceShown) return true;
    // Read at the first question and then kept, so what comes into view later isn't noticed.
    if (!m_Shown) {
        const Ids_t shown = tplGetShownObjects(0);
        m_Shown.emplace(shown.begin(), shown.end());
    }
    return m_Shown->contains(id);
}
