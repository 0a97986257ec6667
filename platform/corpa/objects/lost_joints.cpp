#include "corpa/objects/lost_joints.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <ranges>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/former_members.h"
#include "corpa/objects/left_alone.h"
#include "corpa/objects/misfits.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/place.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/seams.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/store/as.h"
#include "corpa/store/referrers.h"
#include "geometry/current_system.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

using Pair_t = std::pair<int, int>;
using Pairs_t = std::set<Pair_t>;

constexpr const char* outsideAttribute = "__anchors_out";  // of a connection: how many it has had so from the beginning
constexpr int32_t byChange = -1;                           // or that
constexpr const char* farSide = "anchors_leave_concrete";

struct Found_s {
    Pairs_t pairs;
    std::set<int> bolts, onPartedAnchors;
};
Found_s& found() { return perModel<Found_s>(); }

// ---- Joints

// Which that connection, weld or bolt group joins. `isBuilt`: one that failed before may still have had its pieces
void addPairs(const store::Object_s* row, Pairs_t& pairs, bool isBuilt = false) {
    if (!row) return;
    const auto add = [&pairs](int a, int b) {
        if (a && b && a != b) pairs.insert(std::minmax(a, b));
    };
    if (const auto* joint = store::As<db_joint_c_tag>(row->record.get())) {
        if (isBuilt || joint->status != ComponentFailed)
            for (const int part : joint->secondaries) add(joint->main, part);
    } else if (const auto* weld = row->father ? nullptr : store::As<db_weld_s>(row->record.get())) {
        add(weld->main, weld->secondary);
    } else if (const auto* bolts = row->father ? nullptr : store::As<db_bolt_s>(row->record.get())) {
        for (size_t i = 1; i < bolts->parts.size(); ++i) add(bolts->parts[0], bolts->parts[i]);
    }
}

constexpr int32_t connectors[] = {DB_SCREW, DB_WELDING};
bool isConnector(int type) { return std::ranges::count(connectors, type) > 0; }

bool joinsAsBefore(const store::Change_s& change) {  // as most connections do that a grid takes along
    if (!change.before || !change.after) return false;
    const auto* const was = store::As<db_joint_c_tag>(change.before->record.get());
    const auto* const is = store::As<db_joint_c_tag>(change.after->record.get());
    return was && is && is->status != ComponentFailed && was->main == is->main && was->secondaries == is->secondaries;
}

bool holds(int joint) {
    return std::ranges::any_of(db().Children(joint), [](int id) { return isConnector(typeOf(id)); });
}

bool areJoined(const Pair_t& pair) {
    return std::ranges::any_of(db().Referrers(pair.first), [&pair](int id) {
        if (const auto* joint = read<db_joint_c_tag>(id)) {
            const bool joinsBoth = (joint->main == pair.first || has(joint->secondaries, pair.first)) &&
                                   (joint->main == pair.second || has(joint->secondaries, pair.second));
            return joinsBoth && holds(id);
        }
        if (const auto* weld = read<db_weld_s>(id)) return weld->main == pair.second || weld->secondary == pair.second;
        const auto* bolts = read<db_bolt_s>(id);
        return bolts && has(bolts->parts, pair.second);
    });
}

// Whoever takes a joint away leaves the parts as they are.
class Reshaped_c {
public:
    explicit Reshaped_c(std::span<const store::Change_s> changes) {
        for (const store::Change_s& change : changes)
            if (change.db == store::DB_MODEL && change.kind == store::Change_s::Updated &&
                (change.type == DB_POINT || change.type == DB_PART) && change.before->record != change.after->record)
                changed.emplace(change.id, &change);
    }
    bool Has(int id) const {
        const auto* const part = read<db_part_s>(id);
        const auto own = changed.find(id);
        return part && (changed.contains(part->start) || changed.contains(part->end) ||
                        (own != changed.end() && !SameBody(*own->second->before->record, *own->second->after->record)));
    }

private:
    std::unordered_map<int, const store::Change_s*> changed;  // points and parts
};

bool isThere(int part) { return typeOf(part) == DB_PART; }

// ---- Bolts

double lengthInConcrete(const Ids_t& near, const Vector_c& from, const Vector_c& to) {
    double all = 0;
    for (const int id : near) {
        std::vector<Vector_c> faces;
        double inside = 0;
        solids::IntersectLine(solids::GetQueryInterface()->sol_create(id), from, to, faces, &inside);
        all += inside;
    }
    return all;
}

// How many of them end in the open, though they go into concrete: out of its far side
int32_t anchorsOutOfConcrete(int group) {
    constexpr double end = 10, least = 20;
    const db_bolt_s& bolts = *read<db_bolt_s>(group);
    if (!AreAnchors(bolts)) return 0;
    const geometry::SystemScope global{geoTransformation_t()};
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(group);
    if (!solid) return 0;
    Ids_t near = Model_i::Get()->ObjectsInBox(solid->box);
    std::erase_if(near, [](int id) { return typeOf(id) != DB_PART || !isConcretePart(*read<db_part_s>(id)); });
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolts).toGlobal, {0, 0, 1});
    const std::vector<Vector_c> points = near.empty() ? std::vector<Vector_c>() : BoltPoints(bolts);
    return int32_t(std::ranges::count_if(points, [&](const Vector_c& at) {
        const auto along = [&](const Vector_c& p) { return geometry::Dot(p - at, axis); };
        const auto [low, high] = std::ranges::minmax(solid->vertices | std::views::transform(along));
        const Vector_c tip = at + axis * (-low > high ? low : high), back = geometry::Normalised(at - tip);
        return lengthInConcrete(near, at, tip) > least && lengthInConcrete(near, tip, tip + back * end) < 1;
    }));
}

bool haveParted(const std::vector<Vector_c>& before, const std::vector<Vector_c>& now) {
    constexpr double play = 1;
    if (before.size() != now.size()) return true;
    for (size_t i = 1; i < now.size(); ++i)
        if (std::abs(geometry::Distance(before[i], before[0]) - geometry::Distance(now[i], now[0])) > play) return true;
    return false;
}

// Around the first one of the group, as it lies in the model
std::vector<Vector_c> patternOf(const db_bolt_s& bolts, const std::unordered_map<int, Vector_c>& points) {
    const auto at = [&points](int id) {
        const auto then = points.find(id);
        return then == points.end() ? pointAt(id) : then->second;
    };
    const Vector_c x = geometry::Normalised(at(bolts.end) - at(bolts.start)), y = geometry::Normalised(geometry::Cross(bolts.up, x));
    std::vector<Vector_c> pattern;
    for (const Vector_c& p : bolts.positions) pattern.push_back(x * (p.x - bolts.positions[0].x) + y * (p.y - bolts.positions[0].y));
    return pattern;
}

// As with a column that was turned by 90 degrees where they stand in a rectangle
bool haveTurned(std::vector<Vector_c> before, std::vector<Vector_c> now) {
    constexpr double play = 1;
    for (std::vector<Vector_c>* const points : {&before, &now}) {
        Vector_c middle;
        for (const Vector_c& p : *points) middle += p / double(points->size());
        for (Vector_c& p : *points) p -= middle;
    }
    return std::ranges::any_of(now, [&](const Vector_c& p) {
        return std::ranges::none_of(before, [&](const Vector_c& was) { return geometry::Distance(p, was) < play; });
    });
}

bool isConcreteChanged(const std::vector<Vector_c>& anchors, const Ids_t& changed) {  // that holds them: it was turned, too
    geometry::Extrema_c box;
    for (const Vector_c& p : anchors) box.Add(p);
    box.Grow(100);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(box),
                               [&](int id) { return typeOf(id) == DB_PART && isConcretePart(*read<db_part_s>(id)) && has(changed, id); });
}

// Of columns with another profile or that were turned, of stairs that get steeper. Who changes the connection itself knows what it makes.
void notePartedAnchors(std::span<const store::Change_s> changes) {
    std::unordered_set<int> standing;
    std::unordered_map<int, std::vector<Vector_c>> turned;
    std::unordered_map<int, Vector_c> pointsBefore;
    for (const store::Change_s& change : changes)
        if (const auto* const point = change.before ? store::As<db_point_s>(change.before->record.get()) : nullptr)
            pointsBefore.emplace(change.id, point->p);
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL || change.type != DB_SCREW || change.kind != store::Change_s::Updated) continue;
        const auto* const was = store::As<db_bolt_s>(change.before->record.get());
        const auto* const is = store::As<db_bolt_s>(change.after->record.get());
        const auto* const joint = read<db_joint_c_tag>(change.after->father);
        if (!was || !is || !joint || !AreAnchors(*is)) continue;
        if (haveParted(was->positions, is->positions))
            standing.insert(joint->main);
        else if (haveTurned(patternOf(*was, pointsBefore), patternOf(*is, {})))
            turned.emplace(joint->main, BoltPoints(*is));
    }
    if (standing.empty() && turned.empty()) return;
    const Ids_t changed = MembersChangedBy(changes);
    for (const int id : changed) {
        const auto anchors = turned.find(id);
        if (standing.contains(id) || (anchors != turned.end() && !isConcreteChanged(anchors->second, changed)))
            found().onPartedAnchors.insert(id);
    }
}

// Where a bolt group or a weld holds this part: its bolts, with the steel that they need around them, or the other part
geometry::Extrema_c placeOn(int part, int connector) {
    constexpr double edge = 2;  // in diameters of the hole, from its middle
    geometry::Extrema_c place;
    if (const auto* const bolts = read<db_bolt_s>(connector)) {
        for (const Vector_c& at : BoltPoints(*bolts)) place.Add(at);
        place.Grow(edge * bolts->hole + CutLengthOf(*bolts));
    } else if (const auto* const weld = read<db_weld_s>(connector)) {
        Model_i::Get()->GetExtrema(weld->main == part ? weld->secondary : weld->main, GlobalBox, place);
    }
    return place;
}

// Of thousands of cuts most are at the other end of their part.
bool reaches(int cut, const geometry::Extrema_c& place) {
    if (place.IsEmpty()) return false;
    if (const auto* const plane = read<db_cut_s>(cut)) {
        const Vector_c away = geometry::Normalised(geometry::Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]));
        const Vector_c farthest{away.x > 0 ? place.max.x : place.min.x, away.y > 0 ? place.max.y : place.min.y,
                                away.z > 0 ? place.max.z : place.min.z};
        return geometry::Dot(farthest - plane->p[0], away) > 0;
    }
    geometry::Extrema_c opening;
    return Model_i::Get()->GetExtrema(cut, GlobalBox, opening) && opening.Overlaps(place);
}

class BoltWatch_c : public store::StoreListener_i {
public:
    void OnChange(const store::Change_s& change) override {
        if (change.db != store::DB_MODEL || store::Db(store::DB_MODEL).Journal().Running() != store::Reason_e::Change) return;
        const int running = RunningComponent();
        if (running) lastRuns[running] = ++moment;
        if (change.type == DB_JOINT && change.kind == store::Change_s::Inserted) made.insert(change.id);
        if (change.type == DB_SCREW && change.after) placed.insert(change.after->father);
        if (change.type == DB_JOINT && change.after) placed.insert(change.id);  // moved as it is: its bolts have only other points
        if (change.type != DB_CUT && change.type != DB_FITTING && change.type != DB_ANTIMATERIAL) return;
        if (change.before && change.after && change.before->record == change.after->record) return;
        const store::Object_s& row = *(change.after ? change.after : change.before);
        const store::Record_s& record = *row.record;
        const auto* const plane = store::As<db_cut_s>(record);
        const auto* const opening = store::As<db_part_s>(record);
        if (const int part = plane ? plane->part : opening ? opening->part : 0)
            cuts[part].push_back({++moment, row.father ? row.father : running, change.id});
    }
    void BeforeCommit() override {
        std::unordered_set<int> judged;
        while (!cuts.empty()) JudgeWhatWasCut(judged);  // also by those that are built anew then
        lastRuns.clear();
        for (const int id : std::exchange(placed, {}))
            if (typeOf(id) == DB_JOINT) judgeAnchors(id, made.contains(id));
        made.clear();
    }
    void OnReload() override {
        placed.clear();
        made.clear();
        cuts.clear();
        lastRuns.clear();
    }

private:
    struct Cut_s {
        uint64_t moment = 0;
        int by = 0, id = 0;
    };
    void JudgeWhatWasCut(std::unordered_set<int>& judged) {
        const auto changed = std::exchange(cuts, {});
        const auto ran = std::exchange(lastRuns, {});
        for (const auto& [part, all] : changed)
            for (const int id : store::ReferrersOf(db(), part, connectors)) {
                if (!find(id)) continue;  // its connection has been built anew
                const int owner = find(id)->father;
                const auto run = ran.find(owner);
                const bool warns = owner && Model_i::Get()->GetJointStatus(owner) != 0;  // which may end
                std::optional<geometry::Extrema_c> place;
                const auto concerns = [&](const Cut_s& cut) {
                    if ((owner && cut.by == owner) || (run != ran.end() && run->second >= cut.moment)) return false;
                    if (!warns && !place) place = placeOn(part, id);
                    return warns || reaches(cut.id, *place);
                };
                if (judged.contains(owner ? owner : id) || std::ranges::none_of(all, concerns)) continue;
                judged.insert(owner ? owner : id);
                if (!owner && typeOf(id) == DB_SCREW && faultOf(id)) found().bolts.insert(id);
                const auto isByAnother = [&](const Cut_s& cut) { return cut.by && concerns(cut); };
                if (owner && typeOf(owner) == DB_JOINT) judge(owner, std::ranges::any_of(all, isByAnother));
            }
    }
    static const char* faultOf(int connector) {
        if (const auto* const weld = read<db_weld_s>(connector)) return JoinsNothing(*weld) ? "weld_holds_one_part" : nullptr;
        return FaultSincePlaced(connector);
    }
    static int32_t notedOutside(int joint) {
        const store::Value_t* const noted = find(joint)->Attribute(outsideAttribute);
        const auto* const count = noted ? std::get_if<int32_t>(noted) : nullptr;  // a file may hold anything there
        return count ? *count : 0;
    }
    // Had the other connection been there first, its bolts would lie elsewhere.
    static bool isBuiltAnew(int joint) {
        if (Model_i::Get()->GetJointStatus(joint) != 0 || HasOwnValues(joint)) return false;
        store::SavePoint_c whole(db().Journal());
        if (Model_i::Get()->RunComponent(joint) && Model_i::Get()->GetJointStatus(joint) == 0) {
            whole.Keep();
            return true;
        }
        ForgetFailure(joint);  // which stays as it was
        return false;
    }
    static void judge(int joint, bool isCutByAnother) {
        const char* fault = nullptr;
        for (const int id : db().Children(joint))
            if (!fault && isConnector(typeOf(id))) fault = faultOf(id);
        if (fault && isCutByAnother && isBuiltAnew(joint)) return;
        if (!fault && notedOutside(joint) == byChange) fault = farSide;
        WarnOfBolts(joint, fault);
    }

    static void judgeAnchors(int joint, bool isNew) {
        int32_t out = 0;
        for (const int id : db().Children(joint))
            if (typeOf(id) == DB_SCREW) out += anchorsOutOfConcrete(id);
        const int32_t known = notedOutside(joint);
        if (!out && !known) return;
        const int32_t now = isNew || (known >= 0 && out <= known) ? out : out ? byChange : 0;
        if (now != known) db().SetAttribute(joint, outsideAttribute, now ? std::optional<store::Value_t>(now) : std::nullopt);
        if (now == byChange) WarnOfBolts(joint, farSide, known == byChange);
    }

    uint64_t moment = 0;
    std::unordered_set<int> made, placed;              // connections that are new; that have new bolts, or bolts elsewhere
    std::unordered_map<int, std::vector<Cut_s>> cuts;  // by their part
    std::unordered_map<int, uint64_t> lastRuns;        // by component
};

}  // namespace

void WatchBolts() {
    static BoltWatch_c watch;
    store::Db(store::DB_MODEL).AddListener(&watch);
}

void NoteLostJoints(std::span<const store::Change_s> changes) {
    notePartedAnchors(changes);
    NoteLeftAlone(changes);
    Pairs_t before, after;
    std::unordered_set<int> robbed;  // connections without some of their bolts or welds
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL) continue;
        if ((change.type == DB_JOINT || isConnector(change.type)) && !joinsAsBefore(change)) {
            addPairs(change.before, before);
            addPairs(change.after, after);
        }
        if (isConnector(change.type) && change.kind == store::Change_s::Deleted) robbed.insert(change.before->father);
    }
    for (const store::Change_s& change : changes)
        if (change.type == DB_JOINT && robbed.contains(change.id)) addPairs(change.before, before, true);
    for (const int id : robbed)
        if (typeOf(id) == DB_JOINT && !holds(id)) addPairs(find(id), before, true);
    std::unordered_set<int> joinedAnew;  // elsewhere, or to another piece
    for (const Pair_t& pair : after)
        if (!before.contains(pair)) joinedAnew.insert({pair.first, pair.second});
    std::erase_if(before, [&](const Pair_t& pair) {
        return !isThere(pair.first) || !isThere(pair.second) || joinedAnew.contains(pair.first) || joinedAnew.contains(pair.second) ||
               areJoined(pair);
    });
    if (before.empty()) return;
    const Reshaped_c reshaped(changes);
    std::ranges::copy_if(before, std::inserter(found().pairs, found().pairs.end()),
                         [&](const Pair_t& pair) { return reshaped.Has(pair.first) || reshaped.Has(pair.second); });
}

bool HaveLostJoint(int a, int b) { return found().pairs.contains(std::minmax(a, b)); }
bool HasLostJoints() { return !found().pairs.empty() || !found().bolts.empty() || !found().onPartedAnchors.empty() || IsAnyLeftAlone(); }

LostJoints_s TakeLostJoints() {
    const Found_s all = std::exchange(found(), {});
    LostJoints_s lost;
    lost.leftAlone = TakeLeftAlone();
    lost.onPartedAnchors.assign(all.onPartedAnchors.begin(), all.onPartedAnchors.end());
    std::ranges::copy_if(all.pairs, std::back_inserter(lost.pairs),
                         [](const Pair_t& pair) { return isThere(pair.first) && isThere(pair.second) && !areJoined(pair); });
    for (const int group : all.bolts)
        if (const auto* bolts = read<db_bolt_s>(group)) lost.ofBolts.push_back(bolts->parts);
    return lost;
}

}  // namespace model::objects
