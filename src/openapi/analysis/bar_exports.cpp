/*
 * Copies bars, areas, edges and nodes between .NET records and an analysis model. Most exports
 * pass a local function to dotAdServeModel, which finds the model first; the function then picks
 * the object by the ids and kinds in the head and answers 0 when there is none. Edges and nodes
 * are reached through the bar or area they belong to. Inserting a bar or area writes its new id to
 * the head, and that id is needed to add nodes to it afterwards.
 */
#include "openapi/analysis/bar_exports.h"

#include "openapi/analysis/object_enumerator.h"

namespace {

using Model_t = analysis::AnalysisModel_i;

void writeLabel(const AnalysisLabel_c& from, dotAdLabel_t& to) {
    dotWrite(to.prefix, from.text);
    to.number = from.number;
}

// Both structures are cleared first, so nothing the caller left in them remains where the model
// fills in nothing. The type is copied last because it repeats what was just filled in.
void writeMaterial(Model_t& model, const std::string& name, auto& r) {
    r.material = {};
    r.designCode = {};
    dotAdFillMaterialRecord(model, name, r.material);
    dotAdGetMaterialDesignCode(model, name, r.designCode);
    r.materialType = r.material.type;
}

int selectBar(Model_t& model, dotAdBarRecord& r) {
    AnalysisBar_c bar;
    if (!model.GetBar(r.head.object.id, bar)) return 0;
    r.type = bar.type;
    r.value1 = bar.value1;
    std::string profile, material;
    model.GetBarTexts(bar.id, profile, material);
    dotWrite(r.profile, profile);
    dotWrite(r.materialName, material);
    dotWrite(r.text, bar.text);
    r.value = bar.value;
    r.direction = bar.direction;
    r.keepsAxis = bar.flag;
    r.start = bar.a;
    r.end = bar.b;
    r.up = bar.c;
    r.value2 = bar.d;
    r.value3 = bar.e;
    writeLabel(bar.label, r.label);
    // The owner id in the head takes part in this lookup, so the material structure depends on
    // what the caller put there, while materialName above comes from the bar id alone.
    writeMaterial(model, model.GetBarMaterial(r.head.owner.id, bar.id), r);
    return 1;
}

int insertBar(Model_t& model, dotAdBarRecord& r) {
    AnalysisBar_c bar;
    // A type of 0 keeps the type a new AnalysisBar_c starts with.
    if (r.type) bar.type = r.type;
    bar.value1 = r.value1;
    bar.value = r.value;
    bar.direction = r.direction;
    bar.flag = r.keepsAxis;
    bar.text = dotRead(r.text);
    bar.a = r.start;
    bar.b = r.end;
    bar.c = r.up;
    bar.d = r.value2;
    bar.e = r.value3;
    bar.label = {dotRead(r.label.prefix), r.label.number};
    const double ends[] = {bar.a.x, bar.a.y, bar.a.z, bar.b.x, bar.b.y, bar.b.z};
    // If the six end coordinates don't pass dotAreNumbers, the id stays 0 and nothing is inserted.
    const int id = dotAreNumbers(ends) ? model.InsertBar(bar) : 0;
    if (!id) return 0;
    // Set before the material step, which can still answer 0 when the bar is already in the model.
    r.head.object = {id, 0, {}};
    coAnalysisPart_c part;  // that holds it alone
    // Without a material name the work is done. Otherwise the part with the largest id is taken
    // for the one just made: with parts 3, 7 and the new 8, part 8 gets the material. This relies
    // on new parts getting the largest id.
    return !*r.materialName ||
           (part.Select(std::ranges::max(model.GetAnalysisParts())) && part.SetMaterial(dotRead(r.materialName)) && model.ModifyPart(part));
}

int selectArea(Model_t& model, dotAdAreaRecord& r) {
    AnalysisArea_c area;
    if (!model.GetArea(r.head.object.id, area)) return 0;
    r.areaKind = area.kind;
    r.thickness = area.thickness;
    writeLabel(area.label, r.label);
    // dotAdWriteList answers the full number of entries, and here it is capped at what fits: 120
    // slaves give 99 entries and a count of 99.
    r.slaveCount = std::min<int>(dotAdWriteList(area.slaves, r.slaves), dotAdListSize);
    r.master = {area.master, 0, {}};
    writeMaterial(model, model.GetAreaMaterial(r.head.owner.id, area.id), r);
    return 1;
}

int insertArea(Model_t& model, dotAdAreaRecord& r) {
    AnalysisArea_c area;
    area.kind = r.areaKind;
    area.thickness = r.thickness;
    area.master = r.master.id;
    area.label = {dotRead(r.label.prefix), r.label.number};
    dotAdReadList(area.slaves, r.slaves, r.slaveCount);
    const int id = model.InsertArea(area);
    // On failure the head keeps what the caller passed.
    if (id) r.head.object = {id, 0, {}};
    return id != 0;
}

// Null for an index outside the list, negative ones included, so numbers from a record can be
// passed in unchecked. The pointer leads into the list and must not outlive it.
template <class T>
const T* at(const std::vector<T>& list, int i) {
    return i < 0 || i >= std::ssize(list) ? nullptr : &list[i];
}

// Here -1 means the outline, as it does in the calls of SetEdge, InsertAreaNode and
// InsertEdgeNode; from 0 on it is the position of a hole.
const AnalysisAreaContour_t* contourOf(const AnalysisArea_c& area, int hole) { return hole == -1 ? &area.outline : at(area.holes, hole); }

int selectEdge(Model_t& model, dotAdEdgeRecord& r) {
    AnalysisArea_c area;
    const bool isHole = r.head.kind == DOT_AD_HOLE_EDGE;
    if (!model.GetArea(r.head.owner.id, area) || (!isHole && r.head.kind != DOT_AD_OUTLINE_EDGE)) return 0;
    // Uses at for holes, so a hole edge with an owner2 of -1 finds nothing, where contourOf would
    // give the outline.
    const AnalysisAreaContour_t* const contour = isHole ? at(area.holes, r.head.owner2.id) : &area.outline;
    const AnalysisEdge_c* const edge = contour ? at(contour->edges, r.head.object.id) : nullptr;
    if (!edge) return 0;
    dotAdWrite(r.support, edge->support);
    r.angle = edge->angle;
    return 1;
}

// Support and angle are passed together, so a caller who wants to change one has to supply the
// current value of the other, as selectEdge gives it.
int modifyEdge(Model_t& model, dotAdEdgeRecord& r) {
    AnalysisEdge_c edge;
    edge.support = dotAdRead(r.support);
    edge.angle = r.angle;
    return model.SetEdge(r.head.owner.id, r.head.kind == DOT_AD_HOLE_EDGE ? r.head.owner2.id : -1, r.head.object.id, edge);
}

// --- Nodes of bars and areas. With a kind come two numbers that tell which object is meant.

std::vector<AnalysisPosition_t> nodesOf(Model_t& model, int kind, int area, int other) {
    // For bars, outlines and inner nodes, other is the id of the bar or area itself and area is
    // not used. For holes and edges, area is the id and other a position within it.
    AnalysisBar_c bar;
    if (kind == DOT_AD_BAR_NODE) return model.GetBar(other, bar) ? bar.positions : std::vector<AnalysisPosition_t>();
    const bool isWhole = kind == DOT_AD_OUTLINE_NODE || kind == DOT_AD_INNER_NODE;
    AnalysisArea_c found;
    // Negative numbers are turned away here because a hole of -1 would make contourOf answer the
    // outline.
    if (!model.GetArea(isWhole ? other : area, found) || other < 0) return {};
    if (kind == DOT_AD_INNER_NODE) return found.inner;
    // For an edge of a hole, one number holds both positions: 2005 is edge 5 of hole 2. This works
    // for edge positions up to 999.
    const int hole = kind == DOT_AD_HOLE_NODE ? other : kind == DOT_AD_HOLE_EDGE_NODE ? other / 1000 : -1;
    const AnalysisAreaContour_t* const contour = contourOf(found, hole);
    if (!contour) return {};
    if (isWhole || kind == DOT_AD_HOLE_NODE) return contour->positions;
    const AnalysisEdge_c* const edge = at(contour->edges, kind == DOT_AD_EDGE_NODE ? other : other % 1000);
    return edge ? edge->nodes : std::vector<AnalysisPosition_t>();
}

int selectPosition(Model_t& model, dotAdPositionRecord& r) {
    // Without this check nodesOf would treat an unknown kind as an edge of the outline.
    if (r.head.kind < DOT_AD_BAR_NODE || r.head.kind > DOT_AD_HOLE_EDGE_NODE) return 0;
    for (const AnalysisPosition_t& position : nodesOf(model, r.head.kind, r.head.owner.id, r.head.owner2.id))
        if (position.node == r.head.object.id) {
            // The first match wins, so a node that occurs twice in the list is told with the value
            // of its first place.
            r.node = {position.node, 0, {}};
            r.value = position.value;
            return 1;
        }
    return 0;
}

int insertPosition(Model_t& model, dotAdPositionRecord& r) {
    const AnalysisPosition_t position{r.head.object.id, r.value};
    const int area = r.head.owner.id, other = r.head.owner2.id;
    // Reads owner and owner2 as nodesOf does, including the packed number: 3012 goes to edge 12 of
    // hole 3. The two must change together, or nodes would be inserted in one place and looked for
    // in another.
    switch (r.head.kind) {
        case DOT_AD_BAR_NODE: return model.InsertBarNode(other, position);
        case DOT_AD_OUTLINE_NODE: return model.InsertAreaNode(other, -1, position);
        case DOT_AD_INNER_NODE: return model.InsertInnerNode(other, position);
        case DOT_AD_HOLE_NODE: return model.InsertAreaNode(area, other, position);
        case DOT_AD_EDGE_NODE: return model.InsertEdgeNode(area, -1, other, position);
        case DOT_AD_HOLE_EDGE_NODE: return model.InsertEdgeNode(area, other / 1000, other % 1000, position);
        default: return 0;
    }
}

}  // namespace

// Takes the kind and the two numbers as selectPosition does, so a listed id can be selected with
// the same filters. Bars work too, with their id as the second number.
Ids_t dotAdListAreaNodes(Model_t& model, int kind, int first, int second) {
    Ids_t ids;
    for (const AnalysisPosition_t& position : nodesOf(model, kind, first, second)) ids.push_back(position.node);
    return ids;
}

int DotAnalysisExportSelectAnalysisBar(dotAdBarRecord* record) { return dotAdServeModel(selectBar, record); }
int DotAnalysisExportInsertAnalysisBar(dotAdBarRecord* record) { return dotAdServeModel(insertBar, record); }
int DotAnalysisExportModifyAnalysisBar(dotAdBarRecord* record) {
    // Needs no model to refuse, so it goes through dotAdServe.
    return dotAdServe([](auto&) { return dotRefuse("bars and areas follow their parts"); }, record);
}

int DotAnalysisExportDeleteAnalysisBar(dotAdBarRecord* record) {
    return dotAdServeModel([](Model_t& model, dotAdBarRecord& r) { return model.DeleteInserted(r.head.object.id); }, record);
}

int DotAnalysisExportSelectAnalysisArea(dotAdAreaRecord* record) { return dotAdServeModel(selectArea, record); }
int DotAnalysisExportInsertAnalysisArea(dotAdAreaRecord* record) { return dotAdServeModel(insertArea, record); }
int DotAnalysisExportModifyAnalysisArea(dotAdAreaRecord* record) {
    return dotAdServe([](auto&) { return dotRefuse("bars and areas follow their parts"); }, record);
}

int DotAnalysisExportDeleteAnalysisArea(dotAdAreaRecord* record) {
    return dotAdServeModel([](Model_t& model, dotAdAreaRecord& r) { return model.DeleteInserted(r.head.object.id); }, record);
}

int DotAnalysisExportSelectAnalysisEdge(dotAdEdgeRecord* record) { return dotAdServeModel(selectEdge, record); }
int DotAnalysisExportModifyAnalysisEdge(dotAdEdgeRecord* record) { return dotAdServeModel(modifyEdge, record); }
int DotAnalysisExportSelectAnalysisPosition(dotAdPositionRecord* record) { return dotAdServeModel(selectPosition, record); }
int DotAnalysisExportInsertAnalysisPosition(dotAdPositionRecord* record) { return dotAdServeModel(insertPosition, record); }

int DotAnalysisExportSelectAnalysisFace(dotAdHead_t* record) {
    return dotAdServe([](dotAdHead_t& head) { return dotAdGetAnalysisModel(head.modelName) != nullptr; }, record);
}

int DotAnalysisExportSelectAnalysisVolume(dotAdHead_t* record) {
    return dotAdServe([](dotAdHead_t& head) { return *head.modelName != '\0'; }, record);
}

// Answers as for faces, so the model has to exist here, while for a volume a name is enough.
int DotAnalysisExportSelectAnalysisVolumeItem(dotAdHead_t* record) { return DotAnalysisExportSelectAnalysisFace(record); }
