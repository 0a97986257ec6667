// Bars, members, areas, nodes and links of an analysis model.

#include <algorithm>
#include <cmath>
#include <set>

#include "calvix/changes.h"
#include "calvix/plates.h"
#include "calvix/state.h"
#include "calvix/turning_feet.h"
#include "corpa/model/model.h"
#include "fundora/common.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace analysis {

// Answers queries about the computed frame of an analysis model and writes edits back to the
// database records behind it. A query starts at Data_s::Frame(), which rebuilds the frame when the
// source revision has moved, then turns an id into an index and reads the lists. Inside the frame,
// bars, members, nodes, areas and links refer to one another by index, while callers mostly deal
// in ids. Edits change copies of part, node or link records and store them, and the next Frame()
// call picks them up. References into the frame last only until such a rebuild, so take what is
// needed before storing anything.
const Frame_s& AnalysisModel_i::Data_s::Frame() {
    if (frameRevision != sourcesRevision()) {
        // Numbers are calculated once, while the list is still empty and the model has a record,
        // and are then reused by later rebuilds.
        if (numbers.empty() && record.id) numbers = calculatedNumbers(Folder());
        frame = buildFrame(Read(), numbers);
        // The index per part is derived from the frame, so it has to go whenever the frame is
        // replaced; OfPart() fills it again on demand.
        ofParts.clear();
        frameRevision = sourcesRevision();
    }
    return frame;
}

namespace {

// Sorting pairs of number and id orders by number first and by id where numbers are equal. Objects
// with ids 10, 11, 12 and numbers 3, 1, 2 come out as 11, 12, 10.
template <class List>
Ids_t idsOf(const List& list) {  // in the order of their numbers
    std::vector<std::pair<int, int>> numbered;
    for (const auto& object : list) numbered.emplace_back(object.number, object.id);
    std::ranges::sort(numbered);
    Ids_t ids;
    for (const auto& [number, id] : numbered) ids.push_back(id);
    return ids;
}

// A lookup of an unknown id yields a negative index, which becomes a null pointer here. Callers
// with an id from outside test the result; those that dereference at once use an index taken from
// the frame itself.
template <class T>
const T* at(const std::vector<T>& list, int index) {
    return index < 0 || index >= static_cast<int>(list.size()) ? nullptr : &list[static_cast<size_t>(index)];
}

}  // namespace

// Life of what is computed
// ------------------------------------------------------------------------------------------------------------------------------

bool AnalysisModel_i::Update() {
    if (!GetId()) return false;
    // Called for its effect: the frame is brought up to date before the warnings are counted and
    // reported.
    data->Frame();
    call(state().callbacks.warningCount, GetId(), GetWarningCount());
    return true;
}
// Sets both revisions to the largest 64-bit value, which the running revision is not expected to
// equal, so the next Frame() call builds anew. The numbers are not cleared, so the rebuilt frame
// keeps them.
bool AnalysisModel_i::Rebuild() {
    data->frameRevision = data->loadsRevision = ~uint64_t(0);
    return Update();
}
// Empties the frames of all models in the state, not just one. The revisions must be reset along
// with them, or Frame() would take the empty frame for a current one.
void Analysis_i::ReleaseCurrentModelData() {
    for (const auto& [id, model] : state().models) {
        model->data->frame = {};
        model->data->frameRevision = model->data->loadsRevision = ~uint64_t(0);
    }
}

bool AnalysisModel_i::PrepareDrawing(int) { return GetId() && !data->Frame().members.empty(); }
std::vector<MemberDrawing_s> AnalysisModel_i::GetMemberDrawing() {
    const Frame_s& frame = data->Frame();
    std::vector<MemberDrawing_s> drawing;
    // Without options the kinds are told apart, the same as when the option is on.
    const bool tellsKinds = !state().options || state().options->GetBool("QZ_AD_MEMBER_TYPE_VISUALIZATION");
    for (const Member_s& member : frame.members) {
        MemberDrawing_s d;
        d.number = member.number;
        // Kind 2 is left for bars with part 0, and only while kinds are told apart; everything
        // else is drawn as kind 1.
        d.kind = !tellsKinds || at(frame.bars, member.bar)->part ? 1 : 2;
        for (int end = 0; end < 2; ++end) {
            const Node_s& node = *at(frame.nodes, member.node[end]);
            d.nodes[end] = node.number;
            d.points[end] = node.at;
            for (size_t i = 0; i < 6; ++i) {
                // Release codes above 2 are drawn like 2, so 0, 1 and 2 pass unchanged and 5
                // becomes 2.
                d.release[end][i] = std::min(member.release[end].code[i], 2);
                // Support codes are shifted up by one to keep them apart from -1, which marks a
                // node without support: code 0 is passed on as 1.
                d.support[end][i] = node.supported ? node.support.code[i] + 1 : -1;
            }
        }
        drawing.push_back(d);
    }
    return drawing;
}

// Lists
// ------------------------------------------------------------------------------------------------------------------------------------------------

Ids_t AnalysisModel_i::GetBars(int part) {
    Ids_t ids = idsOf(data->Frame().bars);
    // Part 0 means no filter. Reading data->frame directly is fine here because the Frame() call
    // above has just refreshed it.
    if (part)
        std::erase_if(ids, [&](int id) {
            const Bar_s& bar = *at(data->frame.bars, data->frame.Bar(id));
            // A bar can stand for two parts, so it is listed for its twin as well as for its own
            // part.
            return bar.part != part && bar.twin != part;
        });
    return ids;
}
Ids_t AnalysisModel_i::GetAreas(int part) {
    Ids_t ids = idsOf(data->Frame().areas);
    if (part) std::erase_if(ids, [&](int id) { return at(data->frame.areas, data->frame.Area(id))->part != part; });
    return ids;
}
// Bar 0 asks for the members of all bars. An unknown bar gives a negative index that no member
// carries, so the result is empty rather than complete.
Ids_t AnalysisModel_i::GetMembers(int bar) {
    Ids_t ids = idsOf(data->Frame().members);
    const int index = data->frame.Bar(bar);
    if (bar) std::erase_if(ids, [&](int id) { return at(data->frame.members, data->frame.Member(id))->bar != index; });
    return ids;
}
Ids_t AnalysisModel_i::GetNodes() { return idsOf(data->Frame().nodes); }
// Unlike the other lists, links come in the order in which the frame holds them, not sorted by
// number.
Ids_t AnalysisModel_i::GetNodeLinks() {
    Ids_t ids;
    for (const Link_s& link : data->Frame().links) ids.push_back(link.id);
    return ids;
}

Ids_t AnalysisModel_i::GetFeetThatHoldTheTwist() {
    const Frame_s& frame = data->Frame();
    Ids_t ids;
    // The feet come as indices into the node list, so they are turned into ids before they leave.
    for (const int foot : feetThatHoldTheTwist(frame)) ids.push_back(frame.nodes[static_cast<size_t>(foot)].id);
    return ids;
}
Ids_t AnalysisModel_i::GetDiaphragms() {
    Ids_t ids;
    for (const HeldNodes_s& held : diaphragmsOf(data->Frame())) ids.push_back(held.area);
    return ids;
}
// Describes the diaphragm of one area: the box around its corners, the nodes it holds and the
// parts of the bars that meet there. It fails, leaving the output untouched, when the area is not
// among the diaphragms found.
bool AnalysisModel_i::GetDiaphragm(int id, Diaphragm_s& diaphragm) {
    const Frame_s& frame = data->Frame();
    const std::vector<HeldNodes_s> all = diaphragmsOf(frame, id);
    const auto held = std::ranges::find(all, id, &HeldNodes_s::area);
    if (held == all.end()) return false;
    geometry::Extrema_c box;
    diaphragm = {};
    for (const Vector_c& corner : at(frame.areas, frame.Area(id))->corners) box.Add(corner);
    diaphragm.a = box.min;
    diaphragm.b = box.max;
    std::set<int> parts;
    for (const int node : held->nodes) {
        diaphragm.nodes.push_back(at(frame.nodes, node)->id);
        for (const int bar : at(frame.nodes, node)->bars) parts.insert(at(frame.bars, bar)->part);
    }
    // Bars without a part carry 0, which is no part id. The set has already removed duplicates and
    // put the rest in ascending order.
    parts.erase(0);
    // The first held node serves as master, so its id appears both here and at the head of the
    // node list.
    diaphragm.master = diaphragm.nodes.front();
    diaphragm.parts.assign(parts.begin(), parts.end());
    return true;
}

// Single objects
// ------------------------------------------------------------------------------------------------------------------------------------------

bool AnalysisModel_i::GetMember(int id, AnalysisMember_c& member) {
    const Frame_s& frame = data->Frame();
    const Member_s* found = at(frame.members, frame.Member(id));
    if (!found) return false;
    const Bar_s& bar = *at(frame.bars, found->bar);
    const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
    // The output is reset only once the member is known to exist; a failed call leaves the
    // caller's object as it was.
    member = {};
    member.id = id;
    member.label = {"", found->number};
    AnalysisMemberEnd_t* const ends[] = {&member.start, &member.end};
    for (int i = 0; i < 2; ++i) {
        ends[i]->point = at(frame.nodes, found->node[i])->at;
        ends[i]->release = found->release[i];
        // Both ends get the same section because it belongs to the bar, not to the member.
        ends[i]->section = sectionOf(bar);
    }
    // Design values come from the stored part rather than from the frame, which is why
    // ModifyMember() can change them without a rebuild.
    if (part) member.design = part->designValues;
    return true;
}

// Fills the output from the frame and the stored part, then adds the bar's members through
// GetMember(). An unknown id returns false before anything is written. If the stored part cannot
// be found, the type falls back to 8 and the flag stays false.
bool AnalysisModel_i::GetBar(int id, AnalysisBar_c& bar) {
    const Frame_s& frame = data->Frame();
    const Bar_s* found = at(frame.bars, frame.Bar(id));
    if (!found) return false;
    const auto* part = db().Get<db_analysis_part_s>(found->analysisPart);
    bar = {};
    bar.id = id;
    bar.label = {"", found->number};
    bar.type = part ? part->analysisType : 8;
    bar.a = found->a;
    bar.b = found->b;
    bar.c = found->up;
    bar.direction = geometry::Normalised(found->b - found->a);
    bar.flag = part && keepsAxis(data->Read(), *part);
    bar.text = sectionOf(*found);
    // Places are fractions of the bar length, while positions are whole millimetres from the
    // start. On a bar of 6000 mm, a node at place 0.25 is reported at 1500.
    for (const auto& [place, node] : found->nodes)
        bar.positions.push_back({at(frame.nodes, node)->id, static_cast<int>(std::lround(place * found->Length()))});
    for (const int index : found->members) GetMember(frame.members[static_cast<size_t>(index)].id, bar.members.emplace_back());
    return true;
}

// Builds the outline as one position and one edge per node, in the order of the area's nodes, and
// adds to each edge the support stored for it.
bool AnalysisModel_i::GetArea(int id, AnalysisArea_c& area) {
    const Frame_s& frame = data->Frame();
    const Area_s* found = at(frame.areas, frame.Area(id));
    if (!found) return false;
    const auto* part = db().Get<db_analysis_part_s>(found->analysisPart);
    area = {};
    area.id = id;
    area.label = {"", found->number};
    area.thickness = found->thickness;
    for (size_t i = 0; i < found->nodes.size(); ++i) {
        // The remainder closes the outline: with four nodes, edge 3 runs from node 3 to node 4 %
        // 4, which is node 0.
        const auto position = [&](size_t n) { return AnalysisPosition_t{at(frame.nodes, found->nodes[n % found->nodes.size()])->id, 0}; };
        area.outline.positions.push_back(position(i));
        AnalysisEdge_c edge;
        edge.nodes = {position(i), position(i + 1)};
        // An edge support is stored under i = 0 and j = index of the edge, the same key that
        // SetEdge() writes. Edges without such an entry keep the default support.
        for (const db_analysis_offset_s& own : part ? part->areaEdges : std::vector<db_analysis_offset_s>())
            if (own.i == 0 && own.j == static_cast<int>(i) && own.hasSupport) edge.support = own.support;
        area.outline.edges.push_back(edge);
    }
    return true;
}

std::string AnalysisModel_i::GetBarMaterial(int, int bar) {
    const Frame_s& frame = data->Frame();
    const Bar_s* found = at(frame.bars, frame.Bar(bar));
    const auto* part = found ? db().Get<db_analysis_part_s>(found->analysisPart) : nullptr;
    return part ? materialOf(*part) : std::string();
}
std::string AnalysisModel_i::GetAreaMaterial(int, int area) {
    const Frame_s& frame = data->Frame();
    const Area_s* found = at(frame.areas, frame.Area(area));
    const auto* part = found ? db().Get<db_analysis_part_s>(found->analysisPart) : nullptr;
    return part ? materialOf(*part) : std::string();
}
// Goes from the member to its bar and lets GetBarMaterial() do the rest, so a member always
// reports the material of its bar. An unknown member gives an empty string.
std::string AnalysisModel_i::GetMemberMaterial(int part, int member) {
    const Frame_s& frame = data->Frame();
    const Member_s* found = at(frame.members, frame.Member(member));
    return found ? GetBarMaterial(part, at(frame.bars, found->bar)->id) : std::string();
}
// Both texts are written only on success. GetBarText() relies on this: it ignores the result and
// returns its still empty string when the bar or its stored part is missing.
bool AnalysisModel_i::GetBarTexts(int bar, std::string& profile, std::string& material) {
    const Frame_s& frame = data->Frame();
    const Bar_s* found = at(frame.bars, frame.Bar(bar));
    const auto* part = found ? db().Get<db_analysis_part_s>(found->analysisPart) : nullptr;
    if (!part) return false;
    profile = sectionOf(*found);
    material = materialOf(*part);
    return true;
}
std::string AnalysisModel_i::GetBarText(int, int bar) {
    std::string profile, material;
    GetBarTexts(bar, profile, material);
    return profile;
}
std::string AnalysisModel_i::GetMemberText(int part, int member) {
    const Frame_s& frame = data->Frame();
    const Member_s* found = at(frame.members, frame.Member(member));
    return found ? GetBarText(part, at(frame.bars, found->bar)->id) : std::string();
}

// Nodes
// -------------------------------------------------------------------------------------------------------------------------------------------------

bool AnalysisModel_i::GetNodePosition(int id, Vector_c& p) {
    const Frame_s& frame = data->Frame();
    const Node_s* node = at(frame.nodes, frame.Node(id));
    // The point stays untouched when the id is unknown, so callers have to look at the result
    // before using it.
    if (node) p = node->at;
    return node;
}
int AnalysisModel_i::GetNodeNumber(int id) {
    const Frame_s& frame = data->Frame();
    const Node_s* node = at(frame.nodes, frame.Node(id));
    return node ? node->number : 0;
}
Ids_t AnalysisModel_i::GetNodeBars(int id) {
    const Frame_s& frame = data->Frame();
    Ids_t ids;
    if (const Node_s* node = at(frame.nodes, frame.Node(id)))
        for (const int bar : node->bars) ids.push_back(at(frame.bars, bar)->id);
    return ids;
}
// Collects the parts of all bars and areas at the node, ascending and without duplicates. Only a
// bar's own part counts here, not its twin, whereas OfPart() lists a node under both.
Ids_t AnalysisModel_i::GetNodeParts(int id) {
    const Frame_s& frame = data->Frame();
    std::set<int> parts;
    if (const Node_s* node = at(frame.nodes, frame.Node(id))) {
        for (const int bar : node->bars) parts.insert(at(frame.bars, bar)->part);
        for (const int area : node->areas) parts.insert(at(frame.areas, area)->part);
    }
    parts.erase(0);
    return {parts.begin(), parts.end()};
}

// Returns 0 both for an unknown member and for one whose bar has no part, so the two cases cannot
// be told apart by the result.
int AnalysisModel_i::GetMemberPart(int id) {
    const Frame_s& frame = data->Frame();
    const Member_s* member = at(frame.members, frame.Member(id));
    return member ? at(frame.bars, member->bar)->part : 0;
}
std::vector<Vector_c> AnalysisModel_i::GetMemberPoints(int id) {
    const Frame_s& frame = data->Frame();
    const Member_s* member = at(frame.members, frame.Member(id));
    if (!member) return {};
    return {at(frame.nodes, member->node[0])->at, at(frame.nodes, member->node[1])->at};
}
// Looks up the members and nodes of one part in an index made in a single pass over the frame, so
// asking for many parts does not walk all lists each time. The returned reference holds until the
// frame is rebuilt, since Frame() clears the index.
const AnalysisModel_i::Data_s::OfPart_s& AnalysisModel_i::Data_s::OfPart(int part) {
    const Frame_s& now = Frame();
    if (ofParts.empty()) {
        for (const Member_s& member : now.members) {
            const Bar_s& bar = *at(now.bars, member.bar);
            ofParts[bar.part].members.push_back(member.id);
            // A member of a twin bar is listed under both parts, in line with GetBars().
            if (bar.twin) ofParts[bar.twin].members.push_back(member.id);
        }
        for (const Node_s& node : now.nodes) {
            const auto add = [&](int of) {
                // Nodes are visited one after the other, so if this node is already in the part's
                // list it must be the last entry. With two bars of part 12 at node 5, the second
                // call finds 5 at the back and adds nothing.
                if (Ids_t& nodes = ofParts[of].nodes; nodes.empty() || nodes.back() != node.id) nodes.push_back(node.id);
            };
            for (const int index : node.bars) {
                const Bar_s& bar = *at(now.bars, index);
                add(bar.part);
                if (bar.twin) add(bar.twin);
            }
            for (const int area : node.areas) add(at(now.areas, area)->part);
        }
    }
    // A shared empty entry lets an unknown part be answered by reference too, without adding it to
    // the index.
    static const OfPart_s none;
    const auto found = ofParts.find(part);
    return found == ofParts.end() ? none : found->second;
}
Ids_t AnalysisModel_i::GetPartMembers(int part) { return data->OfPart(part).members; }
Ids_t AnalysisModel_i::GetPartNodes(int part) { return data->OfPart(part).nodes; }
// The two ids are written only when the member exists; they follow the member's direction, start
// node first.
bool AnalysisModel_i::GetMemberNodes(int id, int& a, int& b) {
    const Frame_s& frame = data->Frame();
    const Member_s* member = at(frame.members, frame.Member(id));
    if (member) {
        a = at(frame.nodes, member->node[0])->id;
        b = at(frame.nodes, member->node[1])->id;
    }
    return member;
}
// Searches all members from the front, so the first one wins if a number occurs twice; 0 means
// that none has it.
int AnalysisModel_i::GetMemberIdOfNumber(int number) {
    for (const Member_s& member : data->Frame().members)
        if (member.number == number) return member.id;
    return 0;
}

// Stamps the node with this model and marks it as the user's before it is stored. Returns the new
// id, or 0 when the model has no id or storing fails.
int AnalysisModel_i::InsertNode(coAnalysisNode_c& node) {
    if (!GetId()) return 0;
    node.Record().analysisModel = GetId();
    node.SetUserNode(true);
    return node.Insert() ? node.GetId() : 0;
}
bool AnalysisModel_i::ModifyNode(coAnalysisNode_c& node) {
    if (node.GetModelId() != GetId()) return false;
    return node.GetId() ? node.Modify() : node.Insert();  // a computed one becomes the user's
}
namespace {

// Returns the entry for point i with j = 0, and adds one when there is none. The reference points
// into the list and is good only until the list next changes size.
db_analysis_offset_s& ownOffsetOf(std::vector<db_analysis_offset_s>& list, int i) {
    const auto found = std::ranges::find_if(list, [i](const db_analysis_offset_s& o) { return o.i == i && o.j == 0; });
    if (found != list.end()) return *found;
    list.emplace_back().i = i;
    return list.back();
}
// Returns the position of a node index within the area's outline, or -1 when there is no area or
// the node is not one of its nodes. The empty iterator is never compared, as the test for the area
// comes first.
int cornerAt(const Area_s* area, int node) {
    const auto corner = area ? std::ranges::find(area->nodes, node) : std::vector<int>::const_iterator();
    return area && corner != area->nodes.end() ? static_cast<int>(corner - area->nodes.begin()) : -1;
}

constexpr int allDirections = 7;  // of an offset

// Points that the part holds itself are moved directly; for others the shift is added to the
// offset kept for that point. A bar made by InsertBar() has two own points, so points 0 and 1
// change their coordinates, and repeated moves of any point add up.
void moveBarPoint(db_analysis_part_s& part, int point, const Vector_c& by) {
    if (point < std::ssize(part.ownBars)) return void(part.ownBars[static_cast<size_t>(point)] += by);
    db_analysis_offset_s& offset = ownOffsetOf(part.barNodes, point);
    offset.type = allDirections;
    offset.a += by;
}
// The same choice for areas: a part with an outline of its own has the corner itself moved, any
// other part collects the shift in its corner offset.
void moveCorner(db_analysis_part_s& part, int corner, const Vector_c& by) {
    if (!part.ownAreas.empty()) return void(part.ownAreas.front()[static_cast<size_t>(corner)] += by);
    db_analysis_offset_s& offset = ownOffsetOf(part.areaNodes, corner);
    offset.type = allDirections;
    offset.a += by;
}

// Two positions less than 1 apart count as the same place. The exception lets a node that is being
// moved look for others without finding itself.
int ownNodeAt(int model, const Vector_c& p, int except = 0) {  // that a user has made; 0 none
    for (const int id : db().Referrers(model, DB_ANALYSIS_NODE))
        if (const auto* node = db().Get<db_analysis_node_s>(id); node && id != except && geometry::Distance(node->position, p) < 1)
            return id;
    return 0;
}

}  // namespace

bool AnalysisModel_i::CreateNode(const Vector_c& p) {
    if (ownNodeAt(GetId(), p)) return false;
    coAnalysisNode_c node;
    node.SetPosition(p);
    return InsertNode(node);
}

namespace {

// Returns an id that a link can refer to. A node that exists only in the frame is copied by
// SelectNode() and stored by ModifyNode(), so use the returned id rather than the one passed in; 0
// means failure.
int storedNode(AnalysisModel_i& model, int id) {  // links refer to these
    if (db().Get<db_analysis_node_s>(id)) return id;
    coAnalysisNode_c node;
    return model.SelectNode(id, node) && model.ModifyNode(node) ? node.GetId() : 0;
}

}  // namespace

int AnalysisModel_i::CreateNodeLink(const Vector_c& a, const Vector_c& b) {
    // Ends closer than 1 could resolve to the same node, since ownNodeAt() uses that same
    // distance, and such a link would join a node to itself.
    if (!GetId() || geometry::Distance(a, b) < 1) return 0;
    for (const Vector_c& p : {a, b})
        if (!ownNodeAt(GetId(), p) && !CreateNode(p)) return 0;
    // CreateNode() tells only whether it succeeded, so the ids are looked up by position again,
    // for nodes found and nodes just made alike.
    return CreateNodeLink(ownNodeAt(GetId(), a), ownNodeAt(GetId(), b));
}

namespace {

// Shifts a stored node. If it lands within 1 of another user node, the moved one survives and
// takes over that node's links, and its support if it has none itself.
void moveOwnNode(int id, const Vector_c& by) {
    db_analysis_node_s node = *db().Get<db_analysis_node_s>(id);
    node.position += by;
    // The frame consists of points in space, not directions, so they have to travel with the node
    // for its axes to stay as they are.
    for (Vector_c& p : node.frame) p += by;
    if (const int other = ownNodeAt(node.analysisModel, node.position, id)) {
        const db_analysis_node_s gone = *db().Get<db_analysis_node_s>(other);
        if (gone.supported && !node.supported) {
            node.supported = true;
            node.support = gone.support;
            node.frame = gone.frame;
        }
        for (const int link : db().Referrers(other, DB_ANALYSIS_NODELINK)) {
            db_analysis_nodelink_s changed = *db().Get<db_analysis_nodelink_s>(link);
            (changed.a == other ? changed.a : changed.b) = id;
            // A link between the two nodes now has both ends on the survivor and is erased. With
            // node 7 moved onto 9, a link 7-9 becomes 7-7 and goes, while a link 9-12 becomes 7-12
            // and is kept.
            changed.a == changed.b ? db().Erase(link) : db().Update(changed);
        }
        // Comes after the links have been redirected, so that none of them still refers to the
        // node being erased.
        db().Erase(other);
    }
    // Runs after the erasure so that the absorbed node, too, drops out of the merged list.
    std::erase_if(node.merged, [](int merged) { return !db().Find(merged); });
    db().Update(node);
}

}  // namespace

bool AnalysisModel_i::MoveNodes(const std::vector<std::pair<int, Vector_c>>& nodes) {
    const Frame_s before = data->Frame();  // while they move, others would join them
    // Holds one working copy per part, keyed by id, so that several moves of the same part add up
    // and the part is stored once.
    std::map<int, db_analysis_part_s> changed;
    const auto partOf = [&changed](int id) -> db_analysis_part_s* {
        const auto* const stored = db().Get<db_analysis_part_s>(id);
        // An existing copy is kept by try_emplace. Moving both ends of a bar thus edits one copy
        // twice, instead of the second move starting from the stored state again.
        return stored ? &changed.try_emplace(id, *stored).first->second : nullptr;
    };
    for (const auto& [id, by] : nodes) {
        const int index = before.Node(id);
        if (index < 0) continue;
        for (const int each : before.nodes[static_cast<size_t>(index)].bars) {
            const Bar_s& bar = before.bars[static_cast<size_t>(each)];
            // Only the first and last node of a bar are its ends. A node somewhere along the bar
            // gives -1 and does not move the bar.
            const int end = bar.nodes.front().second == index ? 0 : bar.nodes.back().second == index ? 1 : -1;
            // Points are counted through all segments of the part, with neighbouring segments
            // sharing one: the far end of segment 2 is point 3, as is the near end of segment 3.
            if (db_analysis_part_s* const part = end < 0 ? nullptr : partOf(bar.analysisPart)) moveBarPoint(*part, bar.segment + end, by);
        }
        for (const int each : before.nodes[static_cast<size_t>(index)].areas) {
            const Area_s& area = before.areas[static_cast<size_t>(each)];
            if (db_analysis_part_s* const part = partOf(area.analysisPart)) moveCorner(*part, cornerAt(&area, index), by);
        }
    }
    for (const auto& [id, part] : changed) db().Update(part);
    // Nodes with a record of their own are moved as well; those that exist only in the frame
    // follow from the parts stored above. A node can need both.
    for (const auto& [id, by] : nodes)
        if (db().Get<db_analysis_node_s>(id)) moveOwnNode(id, by);
    return !nodes.empty();
}

Ids_t AnalysisModel_i::GetMergedNodes(int node) {
    const auto* found = db().Get<db_analysis_node_s>(node);
    Ids_t merged = found ? found->merged : Ids_t();
    // Ids of nodes erased in the meantime are left out of the answer only; the stored list is not
    // changed here.
    std::erase_if(merged, [](int id) { return !db().Get<db_analysis_node_s>(id); });
    return merged;
}
// Replaces the list of merged nodes. An unchanged list returns false without storing. Ids that are
// unknown, belong to another model or name the node itself are dropped silently.
bool AnalysisModel_i::SetMergedNodes(int node, const Ids_t& merged) {
    const auto* found = db().Get<db_analysis_node_s>(node);
    if (!found || found->analysisModel != GetId() || found->merged == merged) return false;
    db_analysis_node_s changed = *found;
    changed.merged.clear();
    for (const int id : merged)
        if (const auto* other = db().Get<db_analysis_node_s>(id); other && id != node && other->analysisModel == GetId())
            changed.merged.push_back(id);
    return db().Update(changed);
}
int AnalysisModel_i::CreateNodeLink(int a, int b) {
    coAnalysisNodeLink_c link;
    const int first = storedNode(*this, a), second = storedNode(*this, b);
    if (!first || !second || !link.SetNodes(first, second)) return 0;
    link.Record().analysisModel = GetId();
    link.SetUserLink(true);
    return link.Insert() ? link.GetId() : 0;
}
bool AnalysisModel_i::ModifyNodeLink(coAnalysisNodeLink_c& link) {
    int a = 0, b = 0;
    // A link of another model is refused before its ends are touched, because storedNode() may add
    // nodes to the database.
    if (link.GetModelId() != GetId() || !link.GetNodes(a, b)) return false;
    a = storedNode(*this, a);
    b = storedNode(*this, b);
    if (!a || !b || !link.SetNodes(a, b)) return false;
    return link.GetId() ? link.Modify() : link.Insert();
}

// Loads a stored node, or else fills a record from the computed node of that id so that it can be
// shown or stored. A stored node counts only if it belongs to this model, though it has been
// loaded into the argument either way.
bool AnalysisModel_i::SelectNode(int id, coAnalysisNode_c& node) {
    if (node.Select(id)) return node.GetModelId() == GetId();
    // Frame positions are passed on unchanged under the default transformation, whatever system is
    // current for the caller.
    const geometry::SystemScope global{geoTransformation_t()};
    const Frame_s& frame = data->Frame();
    const Node_s* found = at(frame.nodes, frame.Node(id));
    if (!found) return false;
    db_analysis_node_s record;
    record.analysisModel = GetId();
    record.nodeLabel.number = found->number;
    record.position = found->at;
    record.supported = found->supported;
    record.support = found->support;
    // The support's axes are stored as three points: the node and the tips of its x and y
    // directions. A node at (5, 0, 0) with x = (1, 0, 0) has (6, 0, 0) as its second point.
    // Without an x direction the record keeps its default frame.
    if (found->supported && geometry::Length(found->x) > 0) record.frame = {found->at, found->at + found->x, found->at + found->y};
    if (!found->supported) record.support.code.fill(1);
    return node.InitFromRecord(record);
}
bool AnalysisModel_i::SelectNodeLink(int id, coAnalysisNodeLink_c& link) {
    if (link.Select(id)) return link.GetModelId() == GetId();
    const Frame_s& frame = data->Frame();
    const auto found = std::ranges::find(frame.links, id, &Link_s::id);
    if (found == frame.links.end()) return false;
    const Node_s &a = *at(frame.nodes, found->node[0]), &b = *at(frame.nodes, found->node[1]);
    db_analysis_nodelink_s record;
    record.analysisModel = GetId();
    record.a = a.id;
    record.b = b.id;
    // A computed link is given the parts of all bars that meet at either end, without duplicates
    // and without 0.
    std::set<int> parts;
    for (const Node_s* node : {&a, &b})
        for (const int bar : node->bars) parts.insert(at(frame.bars, bar)->part);
    parts.erase(0);
    record.parts.assign(parts.begin(), parts.end());
    return link.InitFromRecord(record);
}

// By hand: bars and areas of a part of their own
// ---------------------------------------------------------------------------------------------------------------

int AnalysisModel_i::InsertBar(const AnalysisBar_c& bar) {
    if (!GetId() || geometry::Distance(bar.a, bar.b) < 1) return 0;
    db_analysis_part_s part;
    part.analysisModel = GetId();
    part.analysisType = bar.type;
    part.ownBars = {bar.a, bar.b};
    // The section and start release come from the first member, the end release from the last one.
    // Releases of members in between are not carried over, and the bar's text serves as profile
    // when no section is given.
    if (!bar.members.empty()) {
        part.profile = bar.members.front().start.section;
        part.start.connection = bar.members.front().start.release;
    }
    if (!bar.members.empty()) part.end.connection = bar.members.back().end.release;
    if (part.profile.empty()) part.profile = bar.text;
    const int made = db().Insert(part);
    // Storing the part makes the frame stale, so this call rebuilds it, and the new bar is found
    // through its part. The result is a bar id, not the id of the stored part; 0 means that the
    // frame has no bar for it.
    for (const Bar_s& computed : data->Frame().bars)
        if (computed.analysisPart == made) return computed.id;
    return 0;
}

// Stores the area as a part with one outline of its own. Positions whose node is unknown are
// skipped, so the outline may have fewer corners than were given.
int AnalysisModel_i::InsertArea(const AnalysisArea_c& area) {
    std::vector<Vector_c> corners;
    for (const AnalysisPosition_t& position : area.outline.positions)
        if (Vector_c p; GetNodePosition(position.node, p)) corners.push_back(p);
    if (!GetId()) return 0;  // corners may follow one by one
    db_analysis_part_s part;
    part.analysisModel = GetId();
    part.ownAreas = {corners};
    const int made = db().Insert(part);
    for (const Area_s& computed : data->Frame().areas)
        if (computed.analysisPart == made) return computed.id;
    return 0;
}

// Erases only parts that stand on their own, without a model part behind them. The id must be that
// of an object computed from the part; the id of the stored part itself is refused.
bool AnalysisModel_i::DeleteInserted(int id) {
    const auto* part = db().Get<db_analysis_part_s>(data->PartOf(id));
    return part && !part->part && part->id != id && db().Erase(part->id);
}

namespace {

// Applies the change to a copy of the stored part and writes it back as a whole. Returns false
// when the part is missing or the update fails.
template <class Change>
bool changePart(int id, Change change) {
    const auto* found = db().Get<db_analysis_part_s>(id);
    if (!found) return false;
    db_analysis_part_s part = *found;
    change(part);
    return db().Update(part);
}

}  // namespace

// Changes the releases, section and design values of one member by editing the stored part of its
// bar. Releases go to the bar's ends or to the list of inner releases, depending on where the
// member lies. A new section applies to the whole part, since a single member has none of its own.
bool AnalysisModel_i::ModifyMember(const AnalysisMember_c& member) {
    const Frame_s& frame = data->Frame();
    const Member_s* found = at(frame.members, frame.Member(member.id));
    if (!found) return false;
    const Member_s before = *found;
    const Bar_s& bar = *at(frame.bars, found->bar);
    const auto* stored = db().Get<db_analysis_part_s>(bar.analysisPart);
    const std::string section = sectionOf(bar);
    // An empty name or the present section counts as no wish, so a change at one end is enough and
    // the other end may repeat the old name.
    const auto isOther = [&](const std::string& name) { return !name.empty() && name != section; };
    const std::string wanted = isOther(member.start.section) ? member.start.section : member.end.section;
    CrossSection_s known;
    // A part has one profile, so two different new names cannot both be met and nothing is
    // changed.
    if (isOther(member.start.section) && isOther(member.end.section) && member.start.section != member.end.section) return false;
    if (isOther(wanted) && !GetCrossSection(wanted, known)) return false;
    const int segment = bar.segment;
    // Needed to tell the end of the whole part from an end between two of its segments.
    const bool isLastBar = std::ranges::none_of(
        frame.bars, [&](const Bar_s& other) { return other.analysisPart == bar.analysisPart && other.segment > segment; });
    const bool isTruss = stored && stored->analysisType == ANALYSIS_TRUSS;
    const size_t index = static_cast<size_t>(frame.Member(member.id));
    const bool isDone = changePart(bar.analysisPart, [&](db_analysis_part_s& part) {
        const auto release = [&](int end, double place, const Restraint_s& given) {
            if (given == before.release[end]) return;
            // Only the very start of the first segment and the very end of the last one are the
            // part's own connections. A member running from 0.25 to 0.5 has both of its releases
            // stored as inner ones, at places 0.25 and 0.5.
            if (!end && !segment && place == 0) return void(part.start.connection = given);
            if (end && isLastBar && place == 1) return void(part.end.connection = given);
            // The old entry for the same segment, end and place is removed first, so each spot
            // keeps a single release. Places are compared with a tolerance because they are
            // computed fractions.
            std::erase_if(part.innerReleases, [&](const db_member_release_s& inner) {
                return inner.segment == segment && inner.end == end && std::abs(inner.place - place) < 1e-6;
            });
            part.innerReleases.push_back({segment, place, end, given});
        };
        release(0, before.from, member.start.release);
        release(1, before.to, member.end.release);
        if (isOther(wanted)) part.profile = oneOfTwins(wanted);
        for (const auto& [id, value] : member.design) part.designValues[id] = value;
    });
    // The cached frame can be patched because only releases changed in it. A new section or a
    // truss takes the normal way, with a rebuild at the next Frame() call.
    if (isDone && !isTruss && !isOther(wanted)) {  // nothing else has changed: thousands of members are changed one after the other
        data->frame.members[index].release[0] = member.start.release;
        data->frame.members[index].release[1] = member.end.release;
        // Must be read after the part has been stored: the store moves the revision, and an
        // earlier value would leave the patched frame marked as stale.
        data->frameRevision = sourcesRevision();
    }
    return isDone;
}

bool AnalysisModel_i::InsertBarNode(int id, const AnalysisPosition_t& position) {  // `value`: millimetres from its start, or 0: at the node
    const Frame_s& frame = data->Frame();
    const Bar_s* bar = at(frame.bars, frame.Bar(id));
    double place = position.value;
    // With a value of 0 the node is projected onto the bar's axis, so it need not lie exactly on
    // it.
    if (Vector_c p; bar && !position.value && GetNodePosition(position.node, p))
        place = geometry::Dot(p - bar->a, geometry::Normalised(bar->b - bar->a));
    // Both ends are excluded, since nodes stand there already. On a bar of 6000 the place 1500
    // passes and becomes the fraction 0.25 below, while 0 and 6000 are refused.
    if (!bar || place <= 0 || place >= bar->Length()) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    return CreateNode(bar->At(place / bar->Length()));
}
// Appends the position as the last corner of an outline made by hand, which is how an area can be
// built up corner by corner. Only the outer outline, hole -1, can be extended.
bool AnalysisModel_i::InsertAreaNode(int area, int hole, const AnalysisPosition_t& position) {
    Vector_c p;
    const Frame_s& frame = data->Frame();
    const Area_s* found = at(frame.areas, frame.Area(area));
    const auto* part = found ? db().Get<db_analysis_part_s>(found->analysisPart) : nullptr;
    if (!part || hole != -1 || part->ownAreas.empty() || !GetNodePosition(position.node, p)) return false;
    return changePart(found->analysisPart, [&p](db_analysis_part_s& changed) { changed.ownAreas.front().push_back(p); });
}
bool AnalysisModel_i::InsertInnerNode(int area, const AnalysisPosition_t& position) {
    Vector_c p;
    return data->Frame().Area(area) >= 0 && GetNodePosition(position.node, p);  // stands there already
}
bool AnalysisModel_i::InsertEdgeNode(int area, int hole, int edge, const AnalysisPosition_t& position) {
    Vector_c p;
    const Frame_s& frame = data->Frame();
    const Area_s* found = at(frame.areas, frame.Area(area));
    const auto* part = found ? db().Get<db_analysis_part_s>(found->analysisPart) : nullptr;
    if (!part || hole != -1 || part->ownAreas.empty() || edge < 0 || edge >= static_cast<int>(found->corners.size()) ||
        !GetNodePosition(position.node, p))
        return false;
    return changePart(found->analysisPart, [&](db_analysis_part_s& changed) {
        // The new corner goes right behind the edge's first corner. With four corners, edge 1 puts
        // it at index 2, and edge 3 puts it at index 4, at the end, between the last corner and
        // the first.
        changed.ownAreas.front().insert(changed.ownAreas.front().begin() + edge + 1, p);
    });
}
bool AnalysisModel_i::SetEdge(int area, int hole, int edge, const AnalysisEdge_c& value) {
    const Frame_s& frame = data->Frame();
    const Area_s* found = at(frame.areas, frame.Area(area));
    if (!found || hole != -1 || edge < 0 || edge >= static_cast<int>(found->corners.size())) return false;
    return changePart(found->analysisPart, [&](db_analysis_part_s& part) {
        // An edge may already have an entry because of an offset. That entry is reused, so its
        // offset survives and only the support is replaced.
        const auto known = std::ranges::find_if(part.areaEdges, [edge](const auto& own) { return own.i == 0 && own.j == edge; });
        db_analysis_offset_s& own = known == part.areaEdges.end() ? part.areaEdges.emplace_back() : *known;
        own.i = 0;
        own.j = edge;
        own.hasSupport = true;
        own.support = value.support;
    });
}

// Moving ends
// ---------------------------------------------------------------------------------------------------------------------------------------------

namespace {

// Finds the bar and tells which of its ends the node is: 0 for the start, 1 for the far end.
// Returns null if either id is unknown or the node is not at an end; the end is then of no use to
// the caller.
const Bar_s* barWithEnd(const Frame_s& frame, int bar, int node, int& end) {
    const Bar_s* found = at(frame.bars, frame.Bar(bar));
    const int index = frame.Node(node);
    if (!found || found->nodes.empty() || index < 0) return nullptr;
    end = found->nodes.front().second == index ? 0 : found->nodes.back().second == index ? 1 : -1;
    return end < 0 ? nullptr : found;
}

}  // namespace

bool AnalysisModel_i::CanMoveBarEnd(int bar, int node, const Vector_c& by) {
    int end = 0;
    const Bar_s* found = barWithEnd(data->Frame(), bar, node, end);
    // The moved end has to stay more than 1 away from the other. Written as a negated comparison,
    // the test also refuses a distance that is not a number.
    if (!found || !(geometry::Distance((end ? found->b : found->a) + by, end ? found->a : found->b) > 1)) return false;
    const auto* part = db().Get<db_analysis_part_s>(found->analysisPart);
    const Vector_c along = geometry::Normalised(found->b - found->a);
    // A bar that keeps its axis may only become longer or shorter, so the part of the shift across
    // the axis must stay below 0.1. For a bar along x, (50, 0.05, 0) is allowed and (50, 2, 0) is
    // not.
    return !part || !keepsAxis(data->Read(), *part) || geometry::Length(by - along * geometry::Dot(by, along)) < 0.1;
}
bool AnalysisModel_i::SetBarKeepAxis(int bar, bool keep) {
    const Bar_s* found = at(data->Frame().bars, data->frame.Bar(bar));
    return found && changePart(found->analysisPart, [keep](db_analysis_part_s& part) { part.keepAxis = keep; });
}

// Offsets of nodes and edges, as the part's dialogs keep them
// --------------------------------------------------------------------------------------------------

namespace {

using Offsets_t = std::vector<db_analysis_offset_s> db_analysis_part_s::*;

// The member pointer selects which of the part's lists is searched. The result points into the
// stored part, so copy what is needed before changing that part.
const db_analysis_offset_s* offsetOf(int analysisPart, Offsets_t list, int i, int j) {
    const auto* part = db().Get<db_analysis_part_s>(analysisPart);
    if (!part) return nullptr;
    const auto found = std::ranges::find_if(part->*list, [i, j](const db_analysis_offset_s& o) { return o.i == i && o.j == j; });
    return found == (part->*list).end() ? nullptr : &*found;
}

// Edits one entry on a copy that starts from the known entry or from defaults. If the change
// reports no difference, nothing is stored and the result is false, so repeating a value causes no
// rebuild.
template <class Change>
bool changeOffset(int analysisPart, Offsets_t list, int i, int j, Change change) {  // true when it is another one now
    db_analysis_offset_s offset;
    if (const auto* known = offsetOf(analysisPart, list, i, j)) offset = *known;
    offset.i = i;
    offset.j = j;
    if (!change(offset)) return false;
    return changePart(analysisPart, [&](db_analysis_part_s& part) {
        // The entry is replaced by erasing and appending, so it moves to the end of the list;
        // entries are found by i and j, not by position.
        std::erase_if(part.*list, [i, j](const db_analysis_offset_s& o) { return o.i == i && o.j == j; });
        (part.*list).push_back(offset);
    });
}

// Tells whether the value differed, which is what changeOffset() needs to decide about storing.
template <class T>
bool assign(T& to, const T& from) {
    if (to == from) return false;
    to = from;
    return true;
}

}  // namespace

// Makes the four accessors for one list of node offsets, always with j = 0. Reading an offset
// returns true when the part is known, even if no offset is kept and the result is a zero vector.
#define NODE_OFFSETS(Name, list)                                                                                             \
    int AnalysisModel_i::Get##Name##OffsetType(int part, int i) {                                                            \
        const auto* o = offsetOf(FindPart(part), &db_analysis_part_s::list, i, 0);                                           \
        return o ? o->type : 0;                                                                                              \
    }                                                                                                                        \
    bool AnalysisModel_i::Set##Name##OffsetType(int part, int i, int type) {                                                 \
        return changeOffset(FindPart(part), &db_analysis_part_s::list, i, 0, [&](auto& o) { return assign(o.type, type); }); \
    }                                                                                                                        \
    bool AnalysisModel_i::Get##Name##Offset(int part, int i, Vector_c& offset) {                                             \
        const auto* o = offsetOf(FindPart(part), &db_analysis_part_s::list, i, 0);                                           \
        offset = o ? o->a : Vector_c();                                                                                      \
        return FindPart(part);                                                                                               \
    }                                                                                                                        \
    bool AnalysisModel_i::Set##Name##Offset(int part, int i, const Vector_c& offset) {                                       \
        return changeOffset(FindPart(part), &db_analysis_part_s::list, i, 0, [&](auto& o) { return assign(o.a, offset); });  \
    }
// These are the lists to which moveBarPoint() and moveCorner() add, so a node moved by hand shows
// up here as an offset.
NODE_OFFSETS(BarNode, barNodes)
NODE_OFFSETS(AreaNode, areaNodes)
#undef NODE_OFFSETS

int AnalysisModel_i::GetAreaEdgeOffsetType(int part, int i, int j) {
    const auto* o = offsetOf(FindPart(part), &db_analysis_part_s::areaEdges, i, j);
    return o ? o->type : 0;
}
bool AnalysisModel_i::SetAreaEdgeOffsetType(int part, int i, int j, int type) {
    return changeOffset(FindPart(part), &db_analysis_part_s::areaEdges, i, j, [type](auto& o) { return assign(o.type, type); });
}
bool AnalysisModel_i::SetAreaEdgeOffset(int part, int i, int j, const Vector_c& offset) {
    // The single | is needed: with || the second assignment would be skipped as soon as the first
    // reported a change, and the far end would keep its old offset.
    return changeOffset(FindPart(part), &db_analysis_part_s::areaEdges, i, j,
                        [&](auto& o) { return assign(o.a, offset) | assign(o.b, offset); });
}
bool AnalysisModel_i::GetAreaEdgeOffsets(int part, int i, int j, bool& equal, Vector_c& a, Vector_c& b) {
    const auto* o = offsetOf(FindPart(part), &db_analysis_part_s::areaEdges, i, j);
    a = o ? o->a : Vector_c();
    b = o ? o->b : Vector_c();
    // Also true when the edge has no entry, since both offsets are then the same default.
    equal = a == b;
    return FindPart(part);
}
bool AnalysisModel_i::GetEdgeSupport(int part, int i, int j, Restraint_s& support) {
    const auto* o = offsetOf(FindPart(part), &db_analysis_part_s::areaEdges, i, j);
    // Without a stored support the caller's value is left alone, so a default set beforehand
    // survives.
    if (o && o->hasSupport) support = o->support;
    return o && o->hasSupport;
}
bool AnalysisModel_i::SetEdgeSupport(int part, int i, int j, const Restraint_s& support) {
    // Both assignments must run, hence | once more: a first support sets the flag and the value
    // together.
    return changeOffset(FindPart(part), &db_analysis_part_s::areaEdges, i, j,
                        [&](auto& o) { return assign(o.hasSupport, true) | assign(o.support, support); });
}

// Neighbours
// ------------------------------------------------------------------------------------------------------------------------------------------------

std::vector<std::string> AnalysisModel_i::GetPartConnections(int part) {  // positions of the parts that it meets
    // Two parts meet when they share a node. GetNodeParts() has already left out 0, and the set
    // keeps a part that is met at several nodes from being listed twice.
    std::set<int> others;
    for (const int node : GetPartNodes(part))
        for (const int other : GetNodeParts(node))
            if (other != part) others.insert(other);
    std::vector<std::string> texts;
    for (const int other : others) texts.push_back(std::to_string(other));
    return texts;
}
// Merges three sources into one entry per other part: nodes shared with its bars, links that lead
// to it, and the connections stored for the pair. A pair can thus appear as wanted without being
// joined, or joined without being wanted.
std::vector<FoundConnection_s> AnalysisModel_i::GetConnections(int part) {
    const Frame_s& frame = data->Frame();
    std::map<int, FoundConnection_s> found;
    // The result may hold 0 and the asked part itself; both are sorted out once, in the last loop.
    const auto partsAt = [&](int node) {
        std::set<int> parts;
        for (const int bar : at(frame.nodes, node)->bars) parts.insert(at(frame.bars, bar)->part);
        return parts;
    };
    for (const Bar_s& bar : frame.bars)
        if (bar.part == part)
            for (const auto& [place, node] : bar.nodes)
                for (const int other : partsAt(node)) found[other].isJoined = true;
    for (const Link_s& link : frame.links) {
        // Both directions are tried, as a link may have the asked part at either end.
        const std::set<int> ends[] = {partsAt(link.node[0]), partsAt(link.node[1])};
        for (const bool end : {false, true})
            if (ends[end].contains(part))
                for (const int other : ends[!end]) found[other].isJoined = found[other].isLinked = true;
    }
    // Taken by value because the entry is turned round below, which must not alter the model data.
    for (PartConnection_s wanted : data->Read().connections) {
        if (wanted.a != part && wanted.b != part) continue;
        // Turns the connection round so that side a is always the asked part, exchanging PIN_1 and
        // PIN_2 as well. Asked for part 5, an entry with a = 3, b = 5 and PIN_1 on side a becomes
        // a = 5, b = 3 with PIN_2 on side b.
        if (wanted.a != part) {
            std::swap(wanted.a, wanted.b);
            std::swap(wanted.linkageA, wanted.linkageB);
            for (int* const linkage : {&wanted.linkageA, &wanted.linkageB})
                *linkage = *linkage == LINKAGE_PIN_1 ? LINKAGE_PIN_2 : *linkage == LINKAGE_PIN_2 ? LINKAGE_PIN_1 : *linkage;
        }
        found[wanted.b].wanted = wanted;
    }
    std::vector<FoundConnection_s> connections;
    for (auto& [other, connection] : found)
        if (other && other != part && db().Find(other)) {
            connection.other = other;
            connections.push_back(connection);
        }
    return connections;
}
// Asks the model for the twin, or reports none when no model is open. The kind is 1 with a twin
// and 0 without, and both distances are set to 0.
bool AnalysisModel_i::GetTwin(int part, int& other, int& kind, double& a, double& b) {
    other = state().model ? state().model->GetTwin(part) : 0;
    kind = other != 0;
    a = b = 0;
    return other;
}
bool AnalysisModel_i::SelectObjects(const Ids_t& ids) { return !ids.empty(); }  // no result view is open that could show them

}  // namespace analysis
