/*
 * Builds an analysis model from the selected parts and reworks its members before they are
 * written. The straight pieces of a part become members that refer back to it, with nodes and
 * offsets in the current plane. Splitting cuts members where nodes of others lie on them;
 * combining does the opposite, but keeps the swallowed members as numbered segments without nodes.
 * The search for loose parts changes nothing: it groups members by shared nodes and nearness, and
 * needs both nodes of every member, so it has to run before any segments are combined.
 */
#include "exchange/fem/fem_preparation.h"

#include <array>
#include <cstdio>
#include <tuple>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/progress.h"
#include "components/commands/environment_queries.h"
#include "components/commands/object_queries.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/parameters.h"
#include "exchange/fem/fem_geometry.h"
#include "fundora/heap.h"
#include "geometry/current_system.h"
#include "geometry/geo_box_index.h"
#include "geometry/geo_distance.h"
#include "geometry/vector_math.h"
#include "model/operations/selected_objects.h"

using geometry::Distance;

namespace {

// How far a node may be off the axis to lie on it, and the length up to which no piece is cut off.
constexpr double nearLine = 0.1, nearEnd = 1;

bool isInInches() { return optOptions_c::Get().GetBool("QZ_IMPERIAL_INPUT"); }

// Sections are stored under this name, so whoever needs their sizes must turn it back first, as
// fem_split_members does.
std::string shownProfile(const std::string& profile) {
    if (!isInInches()) return profile;
    std::array<char, 256> name{};
    component::PutText(name, profile);
    ucmdFormatParametricProfileNameToImperial(64, name);
    return name.data();
}

std::string positionOf(int part, int kind) {
    std::array<char, 256> text{};
    ucmd_get_object_position_number(part, kind, 0, text);
    return text.data();
}

// The position code that a point of the section stands for
int codeOf(int third) { return third == 0 ? FEM_LEFT : third == 2 ? FEM_RIGHT : FEM_MIDDLE; }

void addMember(const db_part_s& part, const std::string& profile, const qzMemberAxis_s& axis, fem_database_c& fem) {
    tools::PrepareHeap();
    fem_member_t member;
    member.section = fem.SectionOf(shownProfile(profile));
    member.material = fem.MaterialOf(part.material);
    // The nodes lie at the axis less its offset; the offset is kept with the member, the same at
    // both ends.
    const Vector_c start = geometry::ToLocal(axis.start - axis.Offset()), end = geometry::ToLocal(axis.end - axis.Offset());
    member.nodes = {fem.NodeAt(start), fem.NodeAt(end)};
    member.length = Distance(start, end);
    member.orientationNode = fem.nodes.Insert({fem.NextFreeId(), start + geometry::DirectionToLocal(axis.y) * 1000}).id;
    if (std::abs(axis.offsetY) > 0.0001 || std::abs(axis.offsetZ) > 0.0001) {
        member.offsetKind = FEM_LOCAL_OFFSETS;
        member.offsets.fill({0, axis.offsetY, axis.offsetZ});
    }
    member.plane = codeOf(axis.row);
    member.depth = codeOf(axis.column);
    member.name = part.name;
    // All the pieces of a part carry its id, by which they are later recognised as belonging
    // together.
    member.part = part.id;
    member.partSeries = positionOf(part.id, 2);
    member.assemblySeries = positionOf(part.id, 1);
    member.id = member.number = fem.NextFreeId();
    fem.members.Insert(std::move(member));
}

// Of a piece of it. Its middle stays where it is.
void giveSection(fem_member_t& member, const std::string& whole, const std::string& profile, fem_database_c& fem) {
    const model::ProfileSize_s size = model::GetProfileSize(whole), own = model::GetProfileSize(profile);
    // A section placed by its edge has its middle half its size from there. Where a height of 400
    // becomes 300 with FEM_LEFT, the middle would move by 50, which the offset makes up for. With
    // FEM_MIDDLE there is nothing to do.
    const auto shift = [](int code, double less) { return code == FEM_LEFT ? less / 2 : code == FEM_RIGHT ? -less / 2 : 0; };
    const Vector_c by{0, shift(member.plane, size.height - own.height), shift(member.depth, size.width - own.width)};
    member.section = fem.SectionOf(shownProfile(profile));
    if (by == Vector_c()) return;
    member.offsetKind = FEM_LOCAL_OFFSETS;
    // Added to the offsets that the member already has.
    for (Vector_c& offset : member.offsets) offset += by;
}

// Nodes at the ends of members, without duplicates. Orientation nodes stay out, or they would
// split members that happen to pass through them.
std::vector<int> nodesInUse(const fem_database_c& fem) {
    std::vector<int> ids;
    for (const fem_member_t& member : fem.members) ids.insert(ids.end(), member.nodes.begin(), member.nodes.end());
    std::ranges::sort(ids);
    ids.erase(std::ranges::unique(ids).begin(), ids.end());
    std::erase_if(ids, [&](int id) { return !fem.nodes.Find(id); });
    return ids;
}

}  // namespace

// Adds to `shapes` without resetting it, so the caller sets its first value. Items count there,
// and so does concrete without a straight axis.
int fem_prepare_export(int macro, fem_database_c& fem, int& shapes) {
    Ids_t selected = mopGetSelectedForFrame();
    std::ranges::sort(selected);
    Progress_c progress("albl_Exporting_parts", selected.size());
    for (const int id : selected) {
        // Cancelled: the result is 0, though members gathered so far remain in the model.
        if (!progress.Next()) return 0;
        db_part_s part;
        std::vector<std::pair<qzMemberAxis_s, std::string>> pieces;  // with their profiles
        {
            // Parts are read and their axes found in global coordinates. The scope ends before
            // addMember, which converts to the plane of the caller.
            const geometry::SystemScope global{geoTransformation_t()};
            if (models().dbGetObjectType(id) != DB_PART || !models().ReadObjectRecord(id, DB_PART, part)) continue;
            if (model::objects::isItem(part)) {
                ++shapes;
                continue;
            }
            qzEachStraightPiece(part, [&](const db_part_s& piece) {
                if (qzMemberAxis_s axis; qzFindMemberAxis(piece, axis)) pieces.emplace_back(axis, piece.profile);
            });
        }
        if (pieces.empty() && models().IsConcrete(id)) ++shapes;  // a floor; nobody misses a gusset in a frame
        for (const auto& [axis, profile] : pieces) addMember(part, profile, axis, fem);
    }
    if (qzIntParameter("split_members", macro, 0)) fem_split_members(fem);
    return int(fem.members.size());
}

int fem_split_members(fem_database_c& fem) {
    std::puts("Splitting members...");
    // Gathered once: splitting adds no nodes, it merely uses those that exist.
    const std::vector<int> ids = nodesInUse(fem);
    std::vector<Vector_c> points;
    for (const int id : ids) points.push_back(fem.nodes.Find(id)->p);
    const geoBoxIndex_c index(points);
    int made = 0;
    // The count is taken beforehand, so that pieces added on the way aren't visited: they have
    // been cut at all their nodes already.
    for (size_t i = 0, count = fem.members.size(); i < count; ++i) {
        // A copy, from which further pieces take the original end node after the member itself has
        // been shortened.
        const fem_member_t whole = fem.members[i];
        const fem_node_t *start = fem_member_end_node(fem, whole, 0), *end = fem_member_end_node(fem, whole, 1);
        if (!start || !end) continue;
        const Vector_c a = start->p, b = end->p;
        // A quick choice by box; the exact distance to the axis is tested below.
        geometry::Extrema_c box;
        box.Add(a);
        box.Add(b);
        box.Grow(nearLine);
        std::vector<std::pair<double, int>> between;  // distances from the start
        for (const uint32_t found : index.Find(box))
            if (const Vector_c& p = points[found]; Distance(p, b) > nearEnd && geo_point_near_segment(a, b, p, nearLine))
                between.emplace_back(Distance(a, p), ids[found]);
        std::ranges::sort(between);
        std::vector<int> pieces{whole.id};
        std::vector<double> lengths;
        double last = 0;
        for (const auto& [distance, node] : between) {
            // Skips nodes within 1 of the start or of the last cut. On a member of 6000 with nodes
            // at 2000, 2000.5 and 4000, the second is skipped and three pieces of 2000 result.
            if (distance - last <= nearEnd) continue;
            lengths.push_back(distance - std::exchange(last, distance));
            fem_member_t next = whole;
            next.id = next.number = fem.NextFreeId();
            next.nodes[0] = node;
            // The piece before ends where the new one starts.
            fem.members.Find(pieces.back())->nodes[1] = node;
            std::printf("Split: Member #%d, splitted member #%d\n", pieces.back(), next.id);
            pieces.push_back(fem.members.Insert(next).id);
            ++made;
        }
        const fem_name_t* const section = fem.sections.Find(whole.section);
        if (pieces.size() == 1 || !section) continue;
        lengths.push_back(Distance(a, b) - last);
        const std::string profile = isInInches() ? models().ProfileToInternal(section->name) : section->name;
        // A section may change along the member, so a piece can get a profile of its own,
        // according to its length and position.
        const std::vector<std::string> profiles = qzProfilesOfPieces(profile, lengths);
        for (size_t k = 0; k < pieces.size(); ++k)
            if (profiles[k] != profile) giveSection(*fem.members.Find(pieces[k]), profile, profiles[k], fem);
    }
    // Lengths are renewed after all the cuts; without any they are still right.
    for (fem_member_t& member : fem.members)
        if (const auto* start = fem_member_end_node(fem, member, 0), *end = fem_member_end_node(fem, member, 1); made && start && end)
            member.length = Distance(start->p, end->p);
    // Sections that giveSection has replaced may have no member left.
    fem.DropUnusedSections();
    std::printf("Splitting members done. %d members splitted.\n", made);
    return made;
}

namespace {

// Sets of ids that can be merged. Each id points towards another of its set, and the one that
// points to itself stands for the whole set.
class Groups_c {
public:
    int Of(int one) {
        while (next.try_emplace(one, one).first->second != one) one = next[one] = next[next[one]];
        return one;
    }
    void Join(int a, int b) { next[Of(a)] = Of(b); }

private:
    std::unordered_map<int, int> next;  // towards the one that stands for all that are joined
};

}  // namespace

// Finds parts that don't belong to the main frames: members without any neighbour, and smaller
// frames that neither stand on the ground nor are the main one of their structure. Heights are
// those of the current plane.
Ids_t fem_loose_parts(const fem_database_c& fem) {
    constexpr double beside = 500;
    Groups_c frames, structures;  // of nodes that members join, and of frames that stand beside each other
    std::vector<geometry::Extrema_c> boxes;
    for (const fem_member_t& member : fem.members) {
        frames.Join(member.nodes[0], member.nodes[1]);
        geometry::Extrema_c& box = boxes.emplace_back();
        for (const int node : member.nodes) box.Add(fem.nodes.Find(node)->p);
    }
    // The boxes are in the order of the members, so an index found is also the place of a member.
    const geoBoxIndex_c index(boxes);
    struct Frame_s {
        int members = 0;
        geometry::Extrema_c box{};
    };
    std::unordered_map<int, Frame_s> all;
    // A second pass, since the frames are known for certain once all the members have been joined.
    for (size_t i = 0; const fem_member_t& member : fem.members) {
        Frame_s& frame = all[frames.Of(member.nodes[0])];
        ++frame.members;
        frame.box.Add(boxes[i].min);
        frame.box.Add(boxes[i++].max);
        for (const int node : member.nodes)
            for (const uint32_t other : index.FindAround(fem.nodes.Find(node)->p, beside)) {
                const std::array<int, 2>& nodes = (fem.members.begin() + other)->nodes;
                // Another frame's member passes within 500 of this node, so both frames belong to
                // one structure, even though they share no node.
                if (frames.Of(nodes[0]) != frames.Of(node) &&
                    geo_point_near_segment(fem.nodes.Find(nodes[0])->p, fem.nodes.Find(nodes[1])->p, fem.nodes.Find(node)->p, beside))
                    structures.Join(frames.Of(nodes[0]), frames.Of(node));
            }
    }
    std::unordered_map<int, std::pair<bool, double>> grounds;  // of each structure; single members, as footings below it, don't count
    for (const auto& [id, frame] : all) {
        // Ordered so that frames of several members win over single ones, whatever their height: a
        // footing at -1200 is (true, -1200) and a frame at 0 is (false, 0), so the ground is 0. If
        // there are just single members, the lowest counts.
        const std::pair lowest(frame.members == 1, frame.box.min.z);
        std::pair<bool, double>& ground = grounds.try_emplace(structures.Of(id), lowest).first->second;
        ground = std::min(ground, lowest);
    }
    // Starts less than 500 above the ground of its structure and is itself more than 500 high.
    const auto stands = [&](int id) {  // a row of rails or purlins does not
        const geometry::Extrema_c& box = all[id].box;
        return box.min.z < grounds[structures.Of(id)].second + beside && box.max.z - box.min.z > beside;
    };
    // Standing frames come first, then those with more members. The lower id settles ties, so that
    // the result doesn't depend on the order of the map.
    const auto rank = [&](int id) { return std::tuple(stands(id), all[id].members, -id); };
    std::unordered_map<int, int> mains;  // that which the others of its structure should meet
    for (const auto& [id, frame] : all)
        if (int& main = mains.try_emplace(structures.Of(id), id).first->second; rank(id) > rank(main)) main = id;
    Ids_t loose;
    for (const fem_member_t& member : fem.members) {
        const int id = frames.Of(member.nodes[0]);
        // The sole member of a model isn't loose.
        const bool isAlone = all[id].members == 1 && fem.members.size() > 1;
        if (isAlone || (mains[structures.Of(id)] != id && !stands(id))) loose.push_back(member.part);
    }
    // A part may appear with several of its members.
    std::ranges::sort(loose);
    loose.erase(std::ranges::unique(loose).begin(), loose.end());
    return loose;
}

// Makes chains of members that continue each other. The first one of a chain reaches to its far
// end; the others stay in the table with their nodes cleared and share its number, with `segment`
// counting from 1.
int fem_combine_segmented_members(fem_database_c& fem, bool acrossSections) {
    std::puts("Combining segmented members...");
    std::unordered_map<int, std::vector<std::pair<int, int>>> ends;  // node → members and which of their ends
    std::unordered_map<int, std::vector<int>> chains;                // by their first member
    for (const fem_member_t& member : fem.members)
        for (const int end : {0, 1}) ends[member.nodes[end]].emplace_back(member.id, end);
    const auto isTapered = [&fem](const fem_member_t& member) {
        const fem_name_t* const section = fem.sections.Find(member.section);
        return section && gdGeometryDataProvider_c(0, 0).GetData(section->name).geometry.data.words[3];
    };
    const auto isAlike = [&](const fem_member_t& a, const fem_member_t& b) {
        // Tapered members of equal section go together only within one part. With acrossSections,
        // neither section, material nor part matters, but offsets and position codes still do.
        return (acrossSections || (a.section == b.section && a.material == b.material && (a.part == b.part || !isTapered(a)))) &&
               a.offsetKind == b.offsetKind && a.depth == b.depth && a.plane == b.plane && Distance(a.offsets[0], b.offsets[0]) < 0.1 &&
               Distance(a.offsets[1], b.offsets[1]) < 0.1;
    };
    int combined = 0;
    for (fem_member_t& first : fem.members) {
        // Members that were swallowed have node 0 and are passed over.
        while (first.nodes[1]) {
            std::vector<std::pair<int, int>>& here = ends[first.nodes[1]];
            if (here.size() != 2) break;  // others come together there
            const auto [id, end] = here[0].first == first.id ? here[1] : here[0];
            fem_member_t& next = *fem.members.Find(id);
            // The other member has to start here, not end here, and must not be the first one
            // itself, as in a closed ring.
            if (end != 0 || id == first.id || next.segment > 1 || !isAlike(first, next) || !fem_members_combinable(fem, first, next, 1e11))
                break;
            std::vector<int>& chain = chains[first.id];
            if (chain.empty()) chain = {first.id};
            // The next member may already head a chain, which moves over as a whole: where B has
            // taken C, A gets A, B, C with the segments 1, 2, 3.
            const auto own = chains.extract(id);
            for (const int member : own ? own.mapped() : std::vector{id}) chains[first.id].push_back(member);
            int segment = 0;
            for (const int member : chains[first.id]) {
                fem.members.Find(member)->number = first.number;
                fem.members.Find(member)->segment = ++segment;
            }
            // Nothing ends at this node any more, and at the far node the first member takes the
            // place of the swallowed one. Without that, the count of two and the next search there
            // would be wrong.
            here.clear();
            std::ranges::replace(ends[next.nodes[1]], std::pair(id, 1), std::pair(first.id, 1));
            // With 1→2 and 2→3, the first becomes 1→3 and the second 0→0.
            first.nodes[1] = std::exchange(next.nodes, {})[1];
            std::printf("Combined members: %d and %d\n", first.id, id);
            ++combined;
        }
    }
    std::printf("Combining segmented members done. %d members combined.\n", combined);
    return combined;
}
