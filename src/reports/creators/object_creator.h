#pragma once

// Creators list the objects of a template's rows. Each row gets one, in a tree like that of the rows; the top one takes the objects of its
// source, and each listed object is handed to the creators below, which list what stands under it. They only read the model.
// Counts are the rows added, with those below.

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_set>
#include <vector>

#include "wenta/template.h"

class tplObject_c;
class tplRelationTable_c;

enum tplSource_e {
    tplSourceAll = 0,  // as any other value
    tplSourceSelected = 1,
    tplSourceDrawing = 2,
    tplSourceList = 3,
    tplSourceShown = 5,  // all, but a parent that is found through its child must be shown in the current drawing
};

enum class tplContent_e {
    Antimaterial,
    Assembly,
    Bolt,
    CastUnit,
    Comment,
    Drawing,
    Header,
    Hole,
    Joint,
    Mesh,
    Nut,
    Part,
    Rebar = 13,
    ReferenceModel,
    ReferenceObject,
    ReferenceAssembly,
    Revision,
    SimilarAssembly,
    SimilarCastUnit,
    SimilarPart,
    Strand,
    Stud,
    Surfacing,
    Project,
    Washer,
    Weld,
    AnalysisModel,
    AnalysisModelPart,
    Chamfer,
    Grid,
    GridPlane,
    HierarchicObject,
    SingleRebar,
    SingleStrand,
    MeshInPour,
    History,
    Task,
    Load,
    LoadGroup,
    LoadCombination,
    PourObject,
    PourBreak,
};

constexpr int tplNewDrawing = -1;  // the current drawing before it is stored: in place of its identifier

struct tplRecord_s {
    int type, id;
    int assembly;  // that it belongs to; of an assembly the one above. 0 none
};
std::optional<tplRecord_s> tplReadRecord(int id);

std::string tplGetRowContentType(Wenta::DtComponent& row);

class tplObjectCreator_c {
public:
    tplObjectCreator_c(tplContent_e content, const char* name, int objectType) : m_Content(content), m_Name(name), m_Type(objectType) {}
    virtual ~tplObjectCreator_c() = default;

    // A run, in this order
    void SetDrawing(int drawing) { m_Drawing = drawing; }  // in which the template stands
    void BuildCreatorTree(Wenta::DtComponent& row);
    void SetResultTable(tplRelationTable_c&);
    void SetSource(int source, int context) {
        m_Source = source;
        m_Context = context;
    }
    int CreateObjects(int drawing, std::span<const int> list);

    virtual int CreateChildObjects(const tplRecord_s& parent, tplContent_e parentContent) = 0;       // what stands under such a row
    virtual int GetParentObjectId(const tplRecord_s&, tplContent_e /*parentContent*/) { return 0; }  // the other way round
    virtual bool SetAssemblyLevel(int) { return false; }

protected:
    bool ListsDrawing() const { return m_Source == tplSourceDrawing; }
    virtual bool IsAcceptedObject(const tplRecord_s& record) { return record.type == m_Type; }
    virtual std::unique_ptr<tplObject_c> CreateContentObject(int id, int parent);  // by the name of the content type; null: not listed
    virtual int AddObject(const tplRecord_s&, int parent);                         // once under each parent
    int AddObjectById(int id, int parent);
    int AddObjects(std::span<const int> ids, int parent);

    int AddRow(const tplRecord_s&, int parent);  // whatever it is, unless it is listed; then the rows below it
    int AddChildRows(const tplRecord_s&);
    int AddSubRow(int id, int sub, int parent, std::unique_ptr<tplObject_c>);  // a piece without a record; nothing stands below it

    // What stands under a parent, as far as it is accepted
    int AddItself(const tplRecord_s& parent) { return AddObject(parent, parent.id); }
    virtual int AddAssemblyMembers(const tplRecord_s& assembly);  // nothing of a cast unit
    virtual int AddCastUnitMembers(const tplRecord_s& assembly);
    int AddMembers(const tplRecord_s& assembly);  // of either kind: parts, bolts, welds, bars, sub-assemblies
    int AddHierarchicObjectMembers(const tplRecord_s&);
    int AddRelatedObjects(const tplRecord_s& parent);
    int AddTaskObjects(const tplRecord_s& task);
    int AddDrawingObject(const tplRecord_s& drawing);  // the one that it is a drawing of

    virtual std::vector<int> GetSelectedObjects();  // by the user, with what the components and assemblies among them hold
    virtual std::vector<int> GetAllObjects();       // that a report of the whole model lists

    virtual int GetAssemblyId(const tplRecord_s& record) { return FindAssembly(record, false); }
    virtual int GetCastUnitId(const tplRecord_s& record) { return FindAssembly(record, true); }
    int GetAssemblyOrCastUnitId(const tplRecord_s&, tplContent_e parentContent);
    bool IsInScope(int id);

    const tplContent_e m_Content;
    const char* const m_Name;
    const int m_Type;  // of the objects that it lists
    std::vector<std::unique_ptr<tplObjectCreator_c>> m_Children;
    bool m_IsSummary = false;
    int m_Drawing = 0;

private:
    int CreateDrawingObjects(int drawing);
    int AddUntilCancelled(std::span<const int> ids);
    int FindAssembly(const tplRecord_s&, bool concrete);

    tplRelationTable_c* m_Table = nullptr;
    int m_Row = 0, m_Source = tplSourceAll, m_Context = 0;
    std::optional<std::unordered_set<int>> m_Shown;  // in the current drawing, once asked for
};
