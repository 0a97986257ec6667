/*
 * Selects, inserts, changes and deletes nodes and the links between them. Inserting and modifying
 * need a model and go through dotAdServeModel. Selecting and deleting go through dotAdServe,
 * because selectIn looks for the model itself and deleting works on stored objects. After a change
 * the record is given the identifier that is valid from then on, and callers must go on with that
 * one.
 */
#include "openapi/analysis/node_exports.h"

#include "geometry/vector_math.h"

namespace {

using Model_t = analysis::AnalysisModel_i;

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

// A stored object is found whatever model is named. Of computed ones the model makes the difference.
template <class Object>
bool selectIn(const dotAdHead_t& head, Object& object, bool (Model_t::*select)(int, Object&)) {
    const int id = head.object.id;
    if (id <= 0) return false;
    if (object.Select(id)) return true;
    // If the named model exists its answer is final, and no other model is searched.
    if (Model_t* const named = dotAdGetAnalysisModel(head.modelName)) return (named->*select)(id, object);
    Ids_t models = library().GetModelSet()->GetIds();
    // The active model is put in front so that it wins when several models know the identifier. It
    // is met again later in the list, which only repeats a failed search.
    models.insert(models.begin(), library().GetActiveModel());
    return std::ranges::any_of(models, [&](int model) {
        Model_t* const found = library().GetModelSet()->Get(model);
        return found && (found->*select)(id, object);
    });
}

// --- Nodes

void read(const dotAdNodeRecord& r, coAnalysisNode_c& node) {
    // Both axis points must differ from the origin. A record with an empty frame, as selectNode
    // writes it for a node that has none, thus leaves the frame of the node as it was.
    const bool hasFrame = geometry::Distance(r.frame[0], r.frame[1]) > 0 && geometry::Distance(r.frame[0], r.frame[2]) > 0;
    if (hasFrame) node.SetFrame(r.frame);
    node.SetLabel({dotRead(r.label.prefix), r.label.number});
    node.SetPosition(r.position);
    node.SetSupport(dotAdRead(r.support));
    node.SetUserNode(r.isInserted);
    node.SetSupported(r.isSupported);
}

int selectNode(dotAdNodeRecord& r) {
    coAnalysisNode_c node;
    if (!selectIn(r.head, node, &Model_t::SelectNode)) return 0;
    if (!node.GetFrame(r.frame)) std::ranges::fill(r.frame, Vector_c());
    AnalysisLabel_c label;
    Restraint_s support;
    node.GetLabel(label);
    node.GetPosition(r.position);
    node.GetSupport(support);
    // A label without text gets the number that the model gives to the node. If the model is not
    // found, the number of the label stays.
    if (Model_t* const model = library().GetModelSet()->Get(node.GetModelId()); model && !label.Text())
        label.number = model->GetNodeNumber(r.head.object.id);
    dotWrite(r.label.prefix, label.text);
    r.label.number = label.number;
    dotAdWrite(r.support, support);
    r.isInserted = node.IsUserNode();
    r.isSupported = node.IsSupported();
    return 1;
}

// Asked before a node is inserted or modified, so that a position which fails it never reaches the
// model.
bool isPlace(const Vector_c& p) {
    const double coordinates[] = {p.x, p.y, p.z};
    return dotAreNumbers(coordinates);
}

int insertNode(Model_t& model, dotAdNodeRecord& r) {
    coAnalysisNode_c node;
    read(r, node);
    const int id = isPlace(r.position) ? model.InsertNode(node) : 0;
    if (id) r.head.object = {id, 0, {}};
    return id != 0;
}

// The node is selected first and then overwritten from the record, so what read does not set, such
// as a frame that is missing in the record, is kept.
int modifyNode(Model_t& model, dotAdNodeRecord& r) {
    coAnalysisNode_c node;
    if (!isPlace(r.position) || !model.SelectNode(r.head.object.id, node)) return 0;
    read(r, node);
    if (!model.ModifyNode(node)) return 0;
    // Taken from the node after ModifyNode, since the identifier in the record may be that of a
    // computed node.
    r.head.object = {node.GetId(), 0, {}};
    return 1;
}

// Select finds only stored nodes here, as no model is searched. The flag is asked of the node
// itself and not of the record.
int deleteNode(dotAdNodeRecord& r) {
    coAnalysisNode_c node;
    return node.Select(r.head.object.id) && node.IsUserNode() && node.Delete();
}

// --- Links

void write(int id, const coAnalysisNodeLink_c& link, dotAdNodeLinkRecord& r) {
    // The identifier is passed in separately because a computed link has none of its own: its
    // GetId is 0, which is also how isStored is told.
    if (!link.GetFrame(r.frame)) std::ranges::fill(r.frame, Vector_c());
    int a = 0, b = 0;
    Restraint_s start, end;
    bool isByUser = false;
    link.GetNodes(a, b);
    link.GetReleases(start, end, isByUser);
    r.head.object = {id, 0, {}};
    r.start = {a, 0, {}};
    r.end = {b, 0, {}};
    dotAdWrite(r.startRelease, start);
    dotAdWrite(r.endRelease, end);
    r.isStored = link.GetId() != 0;
    r.isInserted = link.IsUserLink();
    r.hasUserReleases = link.Record().hasReleases;
    r.partCount = dotAdWriteList(link.GetRelated(), r.parts);
}

int selectLink(dotAdNodeLinkRecord& r) {
    coAnalysisNodeLink_c link;
    if (!selectIn(r.head, link, &Model_t::SelectNodeLink)) return 0;
    write(r.head.object.id, link, r);
    return 1;
}

// Only the two nodes are read from the record. Frame, releases and parts are overwritten with
// those of the new link, so other releases need a modify afterwards.
int insertLink(Model_t& model, dotAdNodeLinkRecord& r) {
    coAnalysisNodeLink_c link;
    const int id = model.CreateNodeLink(r.start.id, r.end.id);
    if (!id || !model.SelectNodeLink(id, link)) return 0;
    write(id, link, r);
    return 1;
}

int modifyLink(Model_t& model, dotAdNodeLinkRecord& r) {
    coAnalysisNodeLink_c link;
    if (!model.SelectNodeLink(r.head.object.id, link)) return 0;
    if (geometry::Distance(r.frame[0], r.frame[1]) > 0) link.SetFrame(r.frame);
    link.SetReleases(dotAdRead(r.startRelease), dotAdRead(r.endRelease), r.hasUserReleases);
    link.SetUserLink(r.isInserted);
    // SetNodes can refuse the two nodes, and ModifyNodeLink is then not called. The identifier for
    // the record is read only after both have succeeded.
    if (!link.SetNodes(r.start.id, r.end.id) || !model.ModifyNodeLink(link)) return 0;
    write(link.GetId(), link, r);
    return 1;
}

int deleteLink(dotAdNodeLinkRecord& r) {
    coAnalysisNodeLink_c link;
    return r.isInserted && link.Select(r.head.object.id) && link.Delete();
}

}  // namespace

int DotAnalysisExportSelectAnalysisNode(dotAdNodeRecord* record) { return dotAdServe(selectNode, record); }
int DotAnalysisExportInsertAnalysisNode(dotAdNodeRecord* record) { return dotAdServeModel(insertNode, record); }
int DotAnalysisExportModifyAnalysisNode(dotAdNodeRecord* record) { return dotAdServeModel(modifyNode, record); }
int DotAnalysisExportDeleteAnalysisNode(dotAdNodeRecord* record) { return dotAdServe(deleteNode, record); }
int DotAnalysisExportSelectAnalysisNodeLink(dotAdNodeLinkRecord* record) { return dotAdServe(selectLink, record); }
int DotAnalysisExportInsertAnalysisNodeLink(dotAdNodeLinkRecord* record) { return dotAdServeModel(insertLink, record); }
int DotAnalysisExportModifyAnalysisNodeLink(dotAdNodeLinkRecord* record) { return dotAdServeModel(modifyLink, record); }
int DotAnalysisExportDeleteAnalysisNodeLink(dotAdNodeLinkRecord* record) { return dotAdServe(deleteLink, record); }
