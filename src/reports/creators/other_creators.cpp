/*
 * Decides which reinforcement, welds, connections, cuts, loads, reference objects and the like
 * stand under a report row. Kinds that differ just in data share one creator: it looks up the
 * parent's content in the kinds table, calls the matching base helper, and filters the objects by
 * type and an optional function. Pieces of reinforcement, comments, histories, tasks, hierarchies
 * and look-alikes have classes of their own, which override the same few methods.
 * CreateChildObjects goes down from a parent row; GetParentObjectId goes up from an object to the
 * row above it. tplCreateOtherCreator picks the class by keyword, and the table-driven creators
 * keep a reference to their table entry.
 */
#include "reports/creators/other_creators.h"

#include <algorithm>
#include <map>
#include <unordered_map>

#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/history/history.h"
#include "corpa/inquire/content_value.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/crud.h"
#include "corpa/records/schedule.h"
#include "corpa/store/store.h"
#include "intakor/reference_file.h"
#include "reports/content/objects/tpl_others.h"
#include "reports/content/relation_table.h"
#include "reports/creators/assembly_creators.h"
#include "reports/creators/shown_objects.h"

using enum tplContent_e;

namespace {

// CreateChildObjects turns each value into one call. Members gives nothing of a cast unit and
// AnyMembers takes either kind, so a content that stands under both, but is to be told apart,
// needs one nesting for each.
enum Below_e {  // what stands under a row
    Itself,
    Members,          // of a steel assembly
    CastUnitMembers,  // of a cast unit
    AnyMembers,
    DrawnObject,
    ShownInDrawing,  // in the one that is open
    OfPart,          // what hangs on it
    OfTask,
    OfGroup,  // loads of a load group
    OfReferenceModel,
    OfReferenceAssembly,
};

// Without isAlsoFound the nesting works downwards only: GetParentObjectId returns 0 for that
// parent. A weld is listed under its part, but doesn't lead a part row to it.
struct Nesting_s {
    tplContent_e parent;
    Below_e below;
    bool isAlsoFound = false;  // the parent's row finds itself through the object: a selected bar lists its part
};

// The first of types becomes m_Type, which is used to fetch related objects, so a kind whose
// objects are found that way needs the right one in front. IsAcceptedObject takes the whole list.
// Where several keywords share a database type, accepts tells their objects apart.
struct Kind_s {
    const char* keyword;
    tplContent_e content;
    std::vector<int> types;
    std::vector<Nesting_s> nestings;
    bool (*accepts)(int id) = nullptr;
    const char* name = nullptr;  // of the content type, when it isn't the keyword
};

// These three split the DB_REBAR objects so that each falls to exactly one keyword. A mesh is
// known by the start of its class name, a strand by the full name, and whatever is left counts as
// a bar, including any class added later.
bool isMesh(int id) { return models().GetClassName(id).starts_with("CoRebar.Mesh"); }
bool isStrand(int id) { return models().GetClassName(id) == "CoRebar.Strand"; }
bool isBar(int id) { return !isMesh(id) && !isStrand(id); }
bool isGridPlane(int id) { return models().GetSubType(id) == 3; }

// A reference model and the objects in it share one database type. The model itself is the one
// without an owner.
bool isReferenceModel(int id) { return !models().GetOwner(DB_FOREIGN_OBJECT, id); }

using Members_t = std::unordered_map<int, Ids_t>;  // by the piece of the file that they stand under

// Groups by the parent's index in the file, not by a model identifier. If objects 11 and 12 come
// from pieces 4 and 5, and both have piece 2 as parent, members[2] becomes {11, 12}. Objects with
// a negative index are left out, as they have no piece to look up.
Members_t membersIn(int referenceModel, const Intakor::ReferenceFile& file) {  // of the pieces that are objects of the model
    Members_t members;
    for (const int id : models().GetReferenceObjects(referenceModel))
        if (const int foreign = model::GetForeignObject(id); foreign >= 0) members[file.GetObject(foreign).parent].push_back(id);
    return members;
}

// An assembly is known by its piece having children in the file. If the file isn't found the
// answer is false, and the object can then pass as a plain reference object.
bool isReferenceAssembly(int id) {
    const int own = model::GetForeignObject(id);
    const auto file = isReferenceModel(id) ? nullptr : Intakor::ReferenceFile::Find(own);
    return file && !file->GetChildren(own).empty();
}

// The model must have content for this to hold. Without it a negative index alone doesn't count as
// gone, and the object stays listed.
bool isGoneFromFile(int id) {  // a later version of the file lacks it
    const int model = models().GetOwner(DB_FOREIGN_OBJECT, id);
    return model && models().GetContent(model) && model::GetForeignObject(id) < 0;
}

// What the other tests leave, so one object is never listed both as a reference object and as a
// reference assembly.
bool isReferenceObject(int id) { return !isReferenceModel(id) && !isReferenceAssembly(id) && !isGoneFromFile(id); }

// The keyword finds the entry and the parent's content finds the nesting; the first match wins in
// both, so a second nesting for the same parent would have no effect. A parent that isn't named
// gets no rows. JOINT and CONNECTION list the same objects, and both carry the name CONNECTION.
const Kind_s kinds[] = {
    {"REBAR", Rebar, {DB_REBAR}, {{CastUnit, CastUnitMembers, true}, {Part, OfPart, true}, {Rebar, Itself}, {Task, OfTask}}, isBar},
    {"MESH", Mesh, {DB_REBAR}, {{CastUnit, CastUnitMembers, true}, {Part, OfPart, true}, {Mesh, Itself}, {Task, OfTask}}, isMesh},
    {"STRAND", Strand, {DB_REBAR}, {{CastUnit, CastUnitMembers, true}, {Part, OfPart, true}, {Strand, Itself}, {Task, OfTask}}, isStrand},
    {"WELD", Weld, {DB_WELDING}, {{Assembly, AnyMembers}, {Part, OfPart}, {Weld, Itself}, {Task, OfTask}}},
    {"JOINT", Joint, {DB_JOINT}, {{Joint, Itself}, {Part, OfPart}}, nullptr, "CONNECTION"},
    {"CONNECTION", Joint, {DB_JOINT}, {{Joint, Itself}, {Part, OfPart}}},
    {"SURFACING",
     Surfacing,
     {DB_SURFACING},
     {{Assembly, Members}, {CastUnit, CastUnitMembers}, {Drawing, DrawnObject}, {Part, OfPart, true}, {Surfacing, Itself}}},
    {"CHAMFER",
     Chamfer,
     {DB_CHAMFER},
     {{Assembly, Members}, {CastUnit, CastUnitMembers}, {Drawing, DrawnObject}, {Part, OfPart, true}, {Chamfer, Itself}}},
    {"ANTIMATERIAL",
     Antimaterial,
     {DB_ANTIMATERIAL},
     {{Assembly, Members, true},
      {SimilarAssembly, Members},
      {CastUnit, CastUnitMembers, true},
      {SimilarCastUnit, CastUnitMembers},
      {Drawing, DrawnObject},
      {Part, OfPart},
      {Antimaterial, Itself}}},
    {"GRIDPLANE", GridPlane, {DB_PLANE}, {{GridPlane, Itself}}, isGridPlane},
    {"GRID", Grid, {DB_RASTER}, {{Grid, Itself}}},
    {"LOADGROUP", LoadGroup, {DB_LOADGROUP}, {{Part, OfPart}}},
    {"LOAD",
     Load,
     {DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD},
     {{Part, OfPart}, {Load, Itself}, {LoadGroup, OfGroup}}},
    {"POUR_OBJECT", PourObject, {DB_POUR_OBJECT}, {{CastUnit, CastUnitMembers, true}, {Task, OfTask}, {PourObject, Itself}}},
    {"POUR_BREAK", PourBreak, {DB_POUR_BREAK}, {{PourBreak, Itself}}},
    {"REFERENCE_MODEL", ReferenceModel, {DB_FOREIGN_OBJECT}, {{Drawing, ShownInDrawing}, {ReferenceModel, Itself}}, isReferenceModel},
    {"REFERENCE_OBJECT",
     ReferenceObject,
     {DB_FOREIGN_OBJECT},
     {{Drawing, ShownInDrawing},
      {ReferenceModel, OfReferenceModel},
      {ReferenceAssembly, OfReferenceAssembly},
      {ReferenceObject, Itself},
      {Task, OfTask}},
     isReferenceObject},
    {"REFERENCE_ASSEMBLY",
     ReferenceAssembly,
     {DB_FOREIGN_OBJECT},
     {{Drawing, ShownInDrawing},
      {ReferenceModel, OfReferenceModel},
      {ReferenceAssembly, OfReferenceAssembly},
      {ReferenceObject, Itself},
      {Task, OfTask}},
     isReferenceAssembly},
};

class tplKindCreator_c : public tplObjectCreator_c {
public:
    // Reads the argument and not m_Kind, because the base is constructed before the members. The
    // entry must outlive the creator, as only a reference is kept.
    explicit tplKindCreator_c(const Kind_s& kind)
        : tplObjectCreator_c(kind.content, kind.name ? kind.name : kind.keyword, kind.types.front()), m_Kind(kind) {}

    // The helpers take the candidates, and IsAcceptedObject sorts out those of another kind.
    // Itself, for example, hands over the parent's own record, so a REBAR row below a REBAR row
    // repeats the bar.
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e content) override {
        const auto nesting = std::ranges::find(m_Kind.nestings, content, &Nesting_s::parent);
        if (nesting == m_Kind.nestings.end()) return 0;
        switch (nesting->below) {
            case Itself: return AddItself(parent);
            case Members: return AddAssemblyMembers(parent);
            case CastUnitMembers: return AddCastUnitMembers(parent);
            case AnyMembers: return AddMembers(parent);
            case DrawnObject: return AddDrawingObject(parent);
            // The parent drawing serves only as the row's parent here; the objects come from the
            // drawing that is open.
            case ShownInDrawing: return AddObjects(tplGetShownObjects(0), parent.id);
            case OfTask: return AddTaskObjects(parent);
            case OfGroup: return AddObjects(models().GetLoadsOfGroup(parent.id), parent.id);
            case OfReferenceModel: return AddObjects(models().GetReferenceObjects(parent.id), parent.id);
            case OfReferenceAssembly: return AddObjects(MembersOfReference(parent.id), parent.id);
            case OfPart: return AddObjects(ObjectsOfPart(parent.id), parent.id);
        }
        return 0;
    }

    // Goes up in two steps: from the record to an object of this kind, then from that to its part.
    // If the Part row asks, that is the answer; an assembly or cast unit row gets the assembly of
    // the part.
    int GetParentObjectId(const tplRecord_s& record, tplContent_e parent) override {
        const auto nesting = std::ranges::find(m_Kind.nestings, parent, &Nesting_s::parent);
        const int own = nesting != m_Kind.nestings.end() && nesting->isAlsoFound ? FindOwn(record) : 0;
        if (!own) return 0;
        // A pour object is tied to parts by relation and not by a father, so its first related
        // part stands for all of them.
        const int part = m_Content == PourObject ? firstOf(models().GetRelated(own, DB_PART)) : models().GetFatherOfType(m_Type, own);
        if (parent == Part) return part;
        // Answers only if the sort of assembly fits the row. For a part in a cast unit, a CastUnit
        // parent compares true with true and gets the assembly; an Assembly parent compares true
        // with false and gets 0.
        return models().IsInCastUnit(part) == (parent == CastUnit) ? models().GetAssemblyOf(part) : 0;
    }

protected:
    // Checks the type first, so that accepts is asked only about objects of the listed types; the
    // reference tests, for instance, read the object as a DB_FOREIGN_OBJECT.
    bool IsAcceptedObject(const tplRecord_s& record) override {
        return std::ranges::count(m_Kind.types, record.type) && (!m_Kind.accepts || m_Kind.accepts(record.id));
    }

    // Reinforcement rows get a second chance: a record that isn't theirs is offered to the
    // creators below, and the first one that leads to an accepted object in scope decides. At most
    // one object is listed for the record. AddRow is enough there, since acceptance has just been
    // checked.
    int AddObject(const tplRecord_s& record, int parent) override {
        if (m_Type != DB_REBAR || IsAcceptedObject(record)) return tplObjectCreator_c::AddObject(record, parent);
        for (const auto& child : m_Children)  // the reinforcement that a row below leads up to
            if (const auto other = tplReadRecord(child->GetParentObjectId(record, m_Content));
                other && IsInScope(other->id) && IsAcceptedObject(*other))
                return AddRow(*other, parent);
        return 0;
    }

    // The base lists what is a member itself; the second call adds what is only tied to the member
    // parts, such as cuts and chamfers. It adds nothing if the main part is concrete.
    int AddAssemblyMembers(const tplRecord_s& assembly) override {
        return tplObjectCreator_c::AddAssemblyMembers(assembly) + AddWhatHangsOnMembers(assembly, false);
    }
    // The same for a main part of concrete; this is how the cuts and treatments of its parts come
    // under a cast unit row.
    int AddCastUnitMembers(const tplRecord_s& assembly) override {
        return tplObjectCreator_c::AddCastUnitMembers(assembly) + AddWhatHangsOnMembers(assembly, true);
    }

    // Not filtered by accepts: a MESH row gets the identifiers of bars and strands too, and
    // IsAcceptedObject has to turn them down later. For LOAD it joins the objects of five types,
    // in the order of the table.
    std::vector<int> GetAllObjects() override {
        std::vector<int> all;
        for (const int type : m_Kind.types) std::ranges::copy(productmodel::Structural().ObjectIds(type), std::back_inserter(all));
        return all;
    }

private:
    // The whole model is grouped at the first request and then kept, so that a large file isn't
    // walked again for each row. The returned reference stays valid while rows are added, because
    // std::map doesn't move its entries when others come in.
    const Ids_t& MembersOfReference(int id) {
        static const Ids_t none;
        const int own = model::GetForeignObject(id), referenceModel = models().GetOwner(DB_FOREIGN_OBJECT, id);
        const auto file = Intakor::ReferenceFile::Find(own);
        if (!file) return none;
        if (!m_References.contains(referenceModel)) m_References.emplace(referenceModel, membersIn(referenceModel, *file));
        const Members_t& members = m_References[referenceModel];
        const auto found = members.find(own);
        return found == members.end() ? none : found->second;
    }

    static int firstOf(const Ids_t& ids) { return ids.empty() ? 0 : ids.front(); }

    // Lets a record from further down the tree stand in: each creator below is asked for the
    // object one level up, which may in turn ask those below it. The first accepted answer wins,
    // and 0 means that none leads here.
    int FindOwn(const tplRecord_s& record) {
        if (IsAcceptedObject(record)) return record.id;
        for (const auto& child : m_Children)
            if (const auto own = tplReadRecord(child->GetParentObjectId(record, m_Content)); own && IsAcceptedObject(*own)) return own->id;
        return 0;
    }

    // May return objects that are listed already or, for a group, the same one repeatedly: loads
    // in groups 7, 7 and 9 give {7, 7, 9}. It relies on AddObject listing an object once under
    // each parent.
    Ids_t ObjectsOfPart(int part) const {
        if (m_Content == Load) return analysis::Analysis_i::Get()->GetPartLoads(part);
        if (m_Content == LoadGroup) {
            Ids_t groups;
            for (const int load : analysis::Analysis_i::Get()->GetPartLoads(part)) groups.push_back(models().GetLoadGroup(load));
            return groups;  // each is listed once
        }
        if (m_Content == Joint) return models().GetComponents(part);
        Ids_t ids = models().GetRelated(part, m_Type);
        // A weld is related to both parts that it joins. Keeping it only under the first one
        // prevents a second row, and a double sum, under the other.
        if (m_Content == Weld) std::erase_if(ids, [part](int weld) { return models().GetConnection(weld).parts[0] != part; });
        return ids;
    }

    // The main part decides whether the assembly is a cast unit, so just one of the two callers
    // gets past this test. Rows hang on the assembly and not on the member: an object tied to two
    // of its parts is listed once.
    int AddWhatHangsOnMembers(const tplRecord_s& assembly, bool isCastUnit) {  // which are no members themselves
        if (assembly.type != DB_ASSEMBLY || models().IsConcrete(models().GetMainPart(assembly.id)) != isCastUnit) return 0;
        int count = 0;
        for (const int member : model::GetListedMembers(assembly.id))
            if (models().dbGetObjectType(member) == DB_PART) count += AddObjects(ObjectsOfPart(member), assembly.id);
        return count;
    }

    const Kind_s& m_Kind;
    // Isn't refreshed while the creator lives, so it suits one run over an unchanged model.
    std::map<int, Members_t> m_References;  // of each reference model, once asked for
};

// --- Single bars and strands, meshes by their pours

struct PieceKind_s {
    // Here whole is the content of the row that lists the undivided object; below such a row the
    // pieces are those of that one object.
    const char* keyword;
    tplContent_e content, whole;
    bool (*accepts)(int id);
    const char *table, *count;  // the value that tells how many there are
};
constexpr PieceKind_s pieceKinds[] = {{"SINGLE_REBAR", SingleRebar, Rebar, isBar, "REBAR", "NUMBER"},
                                      {"SINGLE_STRAND", SingleStrand, Strand, isStrand, "STRAND", "NUMBER"},
                                      {"MESH_IN_POUR", MeshInPour, Mesh, isMesh, "MESH_IN_POUR", "COUNT"}};

// One DB_REBAR record gives many rows, told apart by a number from 1. AddObject is overridden for
// this, so each way in, from a part, a task or the whole itself, ends in the same split.
class tplPieceCreator_c : public tplObjectCreator_c {
public:
    explicit tplPieceCreator_c(const PieceKind_s& kind) : tplObjectCreator_c(kind.content, kind.keyword, DB_REBAR), m_Kind(kind) {}

    int CreateChildObjects(const tplRecord_s& parent, tplContent_e content) override {
        if (content == Part) return AddObjects(models().GetRebars(parent.id), parent.id);
        return content == m_Kind.whole ? AddItself(parent) : content == Task ? AddTaskObjects(parent) : 0;
    }
    // Answers from the record alone and doesn't ask the creators below. A cast unit gets an answer
    // only if the part is in one; other parents get 0.
    int GetParentObjectId(const tplRecord_s& record, tplContent_e parent) override {  // a selected group lists its part
        if (!IsAcceptedObject(record)) return 0;
        const int part = models().GetFatherOfType(DB_REBAR, record.id);
        return parent == Part ? part : parent == CastUnit && models().IsInCastUnit(part) ? models().GetAssemblyOf(part) : 0;
    }

protected:
    bool IsAcceptedObject(const tplRecord_s& record) override { return record.type == DB_REBAR && m_Kind.accepts(record.id); }
    int AddObject(const tplRecord_s& whole, int parent) override {
        if (!IsAcceptedObject(whole)) return 0;
        int count = 0;
        // The count comes from the same value that reports show, not from the geometry. A NUMBER
        // of 3 gives the pieces 1, 2 and 3; a missing value counts as 0 and gives no row.
        const int pieces = tplTypedValueToInt(model::GetContentValue(m_Kind.table, whole.id, m_Kind.count).value_or(0));
        for (int piece = 1; piece <= pieces; ++piece) count += AddSubRow(whole.id, piece, parent, MakeRow(whole.id, piece, parent));
        return count;
    }

private:
    // Bars and strands share a row class and differ by the name passed on; only the mesh has its
    // own.
    std::unique_ptr<tplObject_c> MakeRow(int whole, int piece, int parent) const {
        if (m_Content == MeshInPour) return std::make_unique<tplMeshInPour_c>(whole, piece, parent);
        return std::make_unique<tplSingleBar_c>(whole, piece, parent, m_Name);
    }

    const PieceKind_s& m_Kind;
};

// --- Rows without objects of their own

class tplCommentCreator_c : public tplObjectCreator_c {  // one under each parent
public:
    tplCommentCreator_c() : tplObjectCreator_c(Comment, "COMMENT", 0) {}
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override { return AddComment(parent.id); }

protected:
    // At the top there is one, however many objects are listed.
    std::vector<int> GetAllObjects() override {
        // The row is added here as a side effect, and the empty list leaves nothing to go through
        // afterwards.
        AddComment(0);
        return std::vector<int>();
    }
    std::vector<int> GetSelectedObjects() override { return GetAllObjects(); }
    int AddObject(const tplRecord_s&, int) override { return AddComment(0); }

private:
    // A parent of 0 is turned into -1, the mark for a comment at the top. There is no object
    // behind the row, so its identifier and piece number are both 0.
    int AddComment(int parent) { return AddSubRow(0, 0, parent ? parent : -1, std::make_unique<tplComment_c>(0, 0)); }
};

class tplHistoryCreator_c : public tplObjectCreator_c {
public:
    tplHistoryCreator_c() : tplObjectCreator_c(History, "HISTORY", 0) {}
    // Only these four contents have a history listed; MESH and STRAND rows, though also
    // reinforcement, get none. The history is looked up by the parent's GUID and must be loaded
    // before its entries are counted. Entries are numbered from 1, and that number serves as the
    // row's identifier.
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e content) override {
        if (content != Drawing && content != Joint && content != Part && content != Rebar) return 0;
        libhistory::HistoryData_c history(models().GetGuidText(parent.id));
        libhistory::HistoryManager_c::GetInstance()->Load(history);
        int count = 0;
        for (int entry = 1; entry <= history.GetItemCount(); ++entry)
            count += AddSubRow(entry, 0, parent.id, std::make_unique<tplHistory_c>(entry, parent.id));
        return count;
    }

protected:
    // An entry means nothing without its owner, so at the top of a template no rows come out,
    // whatever the source.
    std::vector<int> GetAllObjects() override { return {}; }
    int AddObject(const tplRecord_s&, int) override { return 0; }
};

// --- Trees

class tplTaskCreator_c : public tplObjectCreator_c {
public:
    tplTaskCreator_c() : tplObjectCreator_c(Task, "TASK", DB_TASK) {}
    // A summary row repeats the task itself. Otherwise the tasks among its objects come first,
    // then its subtasks, each of which goes on to the rows below.
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e content) override {
        if (content != Task) return 0;
        if (m_IsSummary) return AddItself(parent);
        int count = AddTaskObjects(parent);
        // Referrers gives tasks that point to this one in any way; the parent field picks out the
        // subtasks.
        for (const int id : model::store::Db().Referrers(parent.id, DB_TASK))
            if (const auto* task = model::store::Db().Get<db_task_s>(id); task && task->parent == parent.id)
                count += AddObjectById(id, parent.id);
        return count;
    }
};

class tplHierarchicObjectCreator_c : public tplObjectCreator_c {  // below another such row: the next level
public:
    tplHierarchicObjectCreator_c() : tplObjectCreator_c(HierarchicObject, "HIERARCHIC_OBJECT", DB_HIERARCHIC_OBJECT) {}

    // Under a part stand the nodes that hold it. Under a node stand its child nodes, then the
    // nodes among its members; a summary row repeats the node itself.
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e content) override {
        if (content == Part) return AddObjects(NodesOf(parent.id), parent.id);
        if (content != HierarchicObject) return 0;
        return m_IsSummary ? AddRow(parent, parent.id) : AddObjects(NodesBelow(parent.id), parent.id) + AddHierarchicObjectMembers(parent);
    }
    // A node leads to the node above it, any other object to the first node that holds it. An
    // object in several nodes therefore comes up under just one when found this way.
    int GetParentObjectId(const tplRecord_s& record, tplContent_e parent) override {
        if (parent != HierarchicObject) return 0;
        if (const auto* node = model::store::Db().Get<db_hierarchic_s>(record.id)) return node->parent;
        const Ids_t nodes = NodesOf(record.id);
        return nodes.empty() ? 0 : nodes.front();
    }

private:
    static Ids_t NodesOf(int object) { return models().GetRelated(object, DB_HIERARCHIC_OBJECT); }
    static Ids_t NodesBelow(int node) {
        Ids_t ids = model::store::Db().Referrers(node, DB_HIERARCHIC_OBJECT);
        std::erase_if(ids, [node](int id) { return model::store::Db().Get<db_hierarchic_s>(id)->parent != node; });
        return ids;
    }
};

// --- Alike

Ids_t alike(int id) {  // with the same position number, itself among them
    model::Position_s position;
    return models().GetPosition(id, position) ? models().ObjectsAtPosition(position) : Ids_t();
}

// Outer is the content of the row whose look-alikes are listed; under a row of its own Content the
// assembly just repeats itself.
template <tplContent_e Content, tplContent_e Outer, bool Concrete>
class tplSimilarAssemblyCreator_c : public tplAssemblyCreatorBase_c {
public:
    tplSimilarAssemblyCreator_c() : tplAssemblyCreatorBase_c(Content, Concrete ? "SIMILAR_CAST_UNIT" : "SIMILAR_ASSEMBLY") {}
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e content) override {
        return content == Outer ? AddObjects(alike(parent.id), parent.id) : content == Content ? AddItself(parent) : 0;
    }

protected:
    // Objects at the same position are taken as they come, so this keeps cast units out of the
    // steel rows and the other way round, and drops assemblies whose main part is a surfacing.
    bool IsAcceptedAssembly(int assembly, int) override {
        const int main = models().GetMainPart(assembly);
        return models().dbGetObjectType(main) != DB_SURFACING && models().IsConcrete(main) == Concrete;
    }
};

// Below a part row it lists all parts at that position, the part itself included; below another
// such row, only that row's part.
class tplSimilarPartCreator_c : public tplObjectCreator_c {
public:
    tplSimilarPartCreator_c() : tplObjectCreator_c(SimilarPart, "SIMILAR_PART", DB_PART) {}
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e content) override {
        return content == Part ? AddObjects(alike(parent.id), parent.id) : content == SimilarPart ? AddItself(parent) : 0;
    }
    int GetParentObjectId(const tplRecord_s& record, tplContent_e parent) override { return GetAssemblyOrCastUnitId(record, parent); }
};

}  // namespace

// Keywords must match exactly, in upper case. The tables are searched first, so a keyword entered
// there would hide a class named further down.
std::unique_ptr<tplObjectCreator_c> tplCreateOtherCreator(std::string_view keyword) {
    if (const auto kind = std::ranges::find(kinds, keyword, &Kind_s::keyword); kind != std::end(kinds))
        return std::make_unique<tplKindCreator_c>(*kind);
    if (const auto kind = std::ranges::find(pieceKinds, keyword, &PieceKind_s::keyword); kind != std::end(pieceKinds))
        return std::make_unique<tplPieceCreator_c>(*kind);
    if (keyword == "COMMENT") return std::make_unique<tplCommentCreator_c>();
    if (keyword == "HISTORY") return std::make_unique<tplHistoryCreator_c>();
    if (keyword == "TASK") return std::make_unique<tplTaskCreator_c>();
    if (keyword == "HIERARCHIC_OBJECT") return std::make_unique<tplHierarchicObjectCreator_c>();
    if (keyword == "SIMILAR_ASSEMBLY") return std::make_unique<tplSimilarAssemblyCreator_c<SimilarAssembly, Assembly, false>>();
    if (keyword == "SIMILAR_CAST_UNIT") return std::make_unique<tplSimilarAssemblyCreator_c<SimilarCastUnit, CastUnit, true>>();
    if (keyword == "SIMILAR_PART") return std::make_unique<tplSimilarPartCreator_c>();
    return nullptr;
}
