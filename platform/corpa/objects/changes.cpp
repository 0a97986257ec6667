/*
 * Gathers what must follow a change of the model's rows, and does that work when the outermost
 * bracket closes, or before the commit if there was no bracket. Follower_c sorts changes into the
 * sets at the top: components to run, formulas, concrete, plates, deleted connections. followUp
 * then takes one kind of work per round until nothing is left, as a later step may note work of an
 * earlier kind again. Apart from that, stamps and the search tree are marked, so that shapes and
 * boxes that have changed can be told from those that haven't. The sets and flags are the one path
 * between noting and running, so what a step clears too early is lost.
 */
#include "corpa/objects/changes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/awaited_parts.h"
#include "corpa/objects/bolted_where.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/common_concrete.h"
#include "corpa/objects/concrete_ends.h"
#include "corpa/objects/concrete_under_floors.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/cuts_with_floors.h"
#include "corpa/objects/ended_warnings.h"
#include "corpa/objects/equations.h"
#include "corpa/objects/floors.h"
#include "corpa/objects/links_at_columns.h"
#include "corpa/objects/loads_on_parts.h"
#include "corpa/objects/misfits.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/next_in_line.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/objects/parted_rows.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/pieces_at_faces.h"
#include "corpa/objects/place.h"
#include "corpa/objects/precedents.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/tapered_profiles.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/what_lies_on.h"
#include "corpa/records/common_part.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/store/as.h"
#include "corpa/store/body.h"
#include "corpa/store/defining_points.h"
#include "corpa/store/former_rows.h"
#include "fundora/log.h"
#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "tables/numbered.h"
#include "voluma/errors_of_change.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

constexpr int MostRuns = 10;  // of one component after one change

// Counters instead of flags, as these scopes nest: an inner one that ends must not switch off what
// an outer one still asks for.
int brackets = 0, quiet = 0, runningLater = 0;
// The first keeps Settle and BeforeCommit from starting the work again from within itself. The
// second keeps what formulas write from marking formulas anew.
bool running = false, applying = false;
std::set<int> waiting;      // components to run
std::set<int> changed;      // those of them that are to run for their own values
std::set<int> ofMovedEnds;  // and those that wait for nothing but an end of one of their parts
bool isEndMoving = false;
int following = 0;                                    // the one that runs for its inputs
std::set<int> besideCuts;                             // those that have been marked as another one cuts their part elsewhere
Ids_t unlucky;                                        // those to run once more
std::set<int> rejoined;                               // parts that have other connections than before
std::set<int> besideMoved;                            // connections of braces that keep clear of a beam which has followed a change
bool isLoosePartGone = false;                         // it may have stood where a connection has its own
bool isCastGone = false;                              // some concrete was deleted
std::set<int> cast;                                   // concrete that is new, opened or has moved: anchors may not reach into it
std::map<int, bool> notched;                          // steel that a user has cut otherwise; true: a former cut has moved or is gone
std::set<int> laid;                                   // plates that are new, have moved or are gone: posts and end plates heed them
std::vector<db_joint_c_tag> gone;                     // connections that were deleted: their neighbours may have room again
std::set<int> formulas;                               // equations to evaluate
std::unordered_map<int, int> runs;                    // after the change that is followed
std::map<int, tables::Scattered_c<uint64_t>> stamps;  // by database and object; 0: changed since, or never asked for
uint64_t lastStamp = 0, outdated = 0;

// Components in unlucky, rejoined parts, unplaced bolts and noted loads don't count here. Whoever
// needs them asks for them separately, as BeforeCommit and the loop in followUp do.
bool hasWork() {
    return !waiting.empty() || !formulas.empty() || HasNotedShapes() || HasNotedEnds() || !besideMoved.empty() || !gone.empty() ||
           !cast.empty() || isCastGone || !notched.empty() || !laid.empty() || HasNotedFaces() || HasNotedCarriers() ||
           HasNotedFloorsThatCut();
}

// Formulas and deleted connections stay, as do the components in unlucky. A reload clears formulas
// and deleted connections itself.
void dropWork() {  // that follows what is taken back
    waiting.clear();
    besideMoved.clear();
    cast.clear();
    isCastGone = false;
    notched.clear();
    laid.clear();
    ForgetFaces();
    ForgetCarriers();
    ForgetLoaded();
    ForgetFloorsThatCut();
}

// What an administrative change leaves alone: a component need not run because its part got a number.
class BodyHash_c : public store::FieldVisitor_i {
public:
    size_t hash = 0;

private:
    // The names are exempt at the top level only. Within a nested struct a field called "name" or
    // "number" counts like any other, as depth is above 0 there.
    bool Counts(std::string_view name) const {
        static constexpr std::string_view administrative[] = {"assembly",     "phase",     "lot",        "label",          "name",
                                                              "group",        "finish",    "partNumber", "assemblyNumber", "number",
                                                              "castUnitType", "pourPhase", "twin",       "topFace",        "status"};
        return depth > 0 || std::ranges::find(administrative, name) == std::end(administrative);
    }
    // The former hash goes into each step, so the order counts: the same two numbers in exchanged
    // places give another result.
    void Mix(size_t value) { hash ^= value + 0x9e3779b97f4a7c15 + (hash << 6) + (hash >> 2); }
    template <class T>
    void Take(std::string_view name, const T& value) {
        if (Counts(name)) Mix(std::hash<T>()(value));
    }
    void Value(std::string_view name, bool& v) override { Take(name, v); }
    void Value(std::string_view name, int32_t& v) override { Take(name, v); }
    void Value(std::string_view name, uint32_t& v) override { Take(name, v); }
    void Value(std::string_view name, int64_t& v) override { Take(name, v); }
    void Value(std::string_view name, std::string& v) override { Take(name, v); }
    void Numbers(std::string_view name, double* v, size_t n) override {
        for (size_t i = 0; i < n; ++i) Take(name, v[i]);
    }
    void NumberList(std::string_view name, std::vector<double>& v) override { Numbers(name, v.data(), v.size()); }
    void Reference(std::string_view name, int32_t& id) override { Take(name, id); }
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        for (const int id : ids) Take(name, id);
    }
    void Places(std::string_view name, Vector_c* p, size_t n, bool) override {
        for (size_t i = 0; i < n; ++i) Numbers(name, &p[i].x, 3);
    }
    void Frame(std::string_view name, geoTransformation_t& system) override { Numbers(name, &system.toGlobal.r[0][0], 12); }
    bool BeginStruct(std::string_view name) override {
        if (!Counts(name)) return false;
        ++depth;
        return true;
    }
    void EndStruct() override { --depth; }

    int depth = 0;
};

size_t bodyOf(const store::Record_s& record) {
    BodyHash_c hash;
    const_cast<store::Record_s&>(record).Visit(hash);  // this visitor only reads
    return hash.hash;
}

// They differ in nothing but their name, number, phase, lot or assembly: numbering and the phases of a whole model leave all solids.
bool sameShape(const store::Record_s& before, const store::Record_s& after) {
    const auto administration = [](const db_object_s& object) { return std::tie(object.assembly, object.phase, object.lot, object.label); };
    const auto ofPart = [](const db_part_s& part) {
        const db_number_s& number = part.number;
        return std::tie(part.name, number.prefix, number.number, number.family, number.familyNumber);
    };
    const auto *object = CommonPart(&before), *changed = CommonPart(&after);
    const auto *part = store::As<db_part_s>(before), *changedPart = store::As<db_part_s>(after);
    // The two negations turn the pointers into truth values, so this refuses a pair of which one
    // is a part and the other isn't.
    if (!object || !changed || !part != !changedPart) return false;
    // If none of these fields differs, then something else in the record must, as the caller has
    // already sorted out identical records. The dearer comparison of bodies can be left out.
    if (administration(*object) == administration(*changed) && (!part || ofPart(*part) == ofPart(*changedPart))) return false;
    // The order matters: the first four are fields of any object, the last two of parts only.
    // Whatever is added for all objects has to stand before "name", and ofAny must grow with it.
    static constexpr std::string_view names[]{"assembly", "phase", "lot", "label", "name", "number"};
    constexpr size_t ofAny = 4;
    return store::SameBody(before, after, std::span(names).first(part ? std::size(names) : ofAny));
}

// Objects that take their shape from this record, besides the one it stands for.
Ids_t shapedBy(const store::Record_s& record) {
    if (record.type == DB_POINT) return db().Referrers(record.id);             // first, as there are so many
    if (record.type == DB_RASTER) return db().Referrers(record.id, DB_PLANE);  // each line reaches as far as the others lie
    return TiedTo(record, shaping);
}

// When a member of a truss goes, or its connection, those that were cut along it may reach the chord again.
void markCutInTruss(const store::Object_s& gone) {
    // Only a connection with the truss attribute goes on from here. Of the others on its main
    // part, those are run again that have the attribute too and own at least one cut, be it a
    // plane or a part that cuts.
    const auto* joint = gone.Attribute(TrussAttribute) ? dynamic_cast<const db_joint_c_tag*>(gone.record.get()) : nullptr;
    const store::Store_c& model = store::Db(store::DB_MODEL);
    const auto cuts = [&](int id) { return model.Find(id)->type == DB_CUT || model.Find(id)->type == DB_ANTIMATERIAL; };
    for (const int beside : joint ? model.Referrers(joint->main, DB_JOINT) : Ids_t())
        if (model.Find(beside)->Attribute(TrussAttribute) && std::ranges::any_of(model.Children(beside), cuts)) MarkForRun(beside);
}

void noteRejoined(const store::Record_s& component) {
    const Ids_t parts = TiedTo(component, Role_e::Joins);
    rejoined.insert(parts.begin(), parts.end());
}

// Both main parts go in, that of this connection and that of each base plate beside it, as the
// crowding of either may have ended.
void noteFeetBeside(const db_joint_c_tag& joint) {
    for (const int id : BasePlatesBeside(joint)) rejoined.insert({joint.main, read<db_joint_c_tag>(id)->main});
}

class Follower_c : public store::StoreListener_i {
public:
    // The order of the tests decides what still happens. Stamps are marked for any database and
    // any reason, formulas even while Quiet_c stands, and the rest only for a change of the model
    // that the journal runs as an ordinary one.
    void OnChange(const store::Change_s& change) override {
        const store::Record_s* before = change.before ? change.before->record.get() : nullptr;
        const store::Record_s* after = change.after ? change.after->record.get() : nullptr;
        if (before == after) return;  // only attributes or the header
        const bool isReshaped = !before || !after || !sameShape(*before, *after);
        if (isReshaped) MarkShaped(change, before, after);

        // Referrers may give equations that are tied to this object in another way, so the list of
        // what they use is asked as well.
        if (change.db == store::DB_MODEL && change.kind == store::Change_s::Updated && !applying)
            for (const int id : store::Db(change.db).Referrers(change.id, DB_EQUATION))
                if (const auto* equation = store::Db(change.db).Get<db_equation_s>(id); equation && has(equation->used, change.id))
                    formulas.insert(id);
        if (change.db != store::DB_MODEL || quiet || store::Db(store::DB_MODEL).Journal().Running() != store::Reason_e::Change) return;
        if (!isReshaped) return;
        NoteShape(change);
        // This is narrower than isReshaped. If only the finish changes, sameShape says no, as
        // finish isn't among its fields, and the shape is noted. But finish is administrative for
        // the hash, so the bodies are equal and no component runs.
        const bool hasNewBody = change.kind != store::Change_s::Updated || !objects::SameBody(*before, *after);
        if (hasNewBody) NoteFaces(change);
        if (hasNewBody) NoteCast(change);
        if (hasNewBody) NoteCarrier(change);
        if (hasNewBody) NoteLoaded(change);
        if (hasNewBody) NoteFloorThatCuts(change);
        if (IsComponentType(change.type)) {
            if (change.kind == store::Change_s::Deleted) {
                // It must leave the waiting set, since it can't run any more. Its neighbours are
                // found through the former row, and a copy of that row is kept in gone for
                // followUp.
                DropRun(change.id);
                noteRejoined(*before);
                markCutInTruss(*change.before);
                if (const auto* joint = dynamic_cast<const db_joint_c_tag*>(before)) gone.push_back(*joint);
            }
            if (change.kind == store::Change_s::Updated && hasNewBody) {
                MarkForRun(change.id);
                // This tells followUp that the component runs for its own values, not for its
                // inputs, so that it doesn't count as following.
                changed.insert(change.id);
            }
            return;
        }
        if (change.kind != store::Change_s::Updated || !(change.type == DB_PART || change.type == DB_POINT || change.type == DB_PLANE))
            return;
        // The flag holds just for the calls within MarkUsers. MarkForRun reads it to tell
        // components that wait for a moved end from those with another reason to run.
        isEndMoving = change.type == DB_POINT;
        if (hasNewBody) MarkUsers(change.id);
        isEndMoving = false;
    }
    void BeforeCommit() override {  // changes that were made without a bracket
        // The bracket opens and closes at once, and its end does the work. Without the test of
        // running, a commit made during that work would start it a second time.
        if (!brackets && !running && (hasWork() || !rejoined.empty() || HasUnplacedBolts() || HasNotedLoaded())) ChangeBracket last;
        ForgetShapes();
    }
    // Whatever was noted speaks of rows that have been replaced, so it is dropped and not worked
    // off. The revision has to rise here by hand, as clearing the stamps tells nobody that they no
    // longer hold.
    void OnReload() override {
        stamps.clear();
        ++outdated;
        solids::GetQueryInterface()->DropSolids();
        solids::ClearErrors();
        dropWork();
        ForgetFollowed();
        ofMovedEnds.clear();
        rejoined.clear();
        gone.clear();
        ForgetUnplacedBolts();
        formulas.clear();
        ForgetShapes();
        ForgetConcreteAround();
        ForgetRows();
        ForgetCrampedLinks();
        ForgetFrames();
        srchClearSearchTree(1);
        for (const store::Store_c& model = store::Db(store::DB_MODEL); const int id : model.Ids())
            if (!store::IsDefiningPoint(model, id)) srchMarkChanged(1, id);  // half of a model, and they have no box
    }

private:
    static void NoteCast(const store::Change_s& change) {
        const store::Store_c& model = store::Db(store::DB_MODEL);
        const auto add = [&model](int id) {
            const auto* const part = model.Get<db_part_s>(id);
            if (part && isConcretePart(*part)) cast.insert(id);
            // Plates that a running component makes are left out. Otherwise its own end plates
            // would mark connections to run again.
            if (part && isPlate(*part) && !RunningComponent()) laid.insert(id);
        };
        // A part without a father was made by no component.
        const bool isGone = change.kind == store::Change_s::Deleted && change.type == DB_PART && !change.before->father;
        if (isGone && isPlate(*store::As<db_part_s>(*change.before->record))) laid.insert(change.id);
        isLoosePartGone |= isGone && !RunningComponent();
        if (isGone && isConcretePart(*store::As<db_part_s>(*change.before->record))) isCastGone = true;
        const bool isOfUser = !RunningComponent() && !(change.after ? change.after : change.before)->father;
        // Takes either kind of cut, a plane or a part that cuts, and finds what it opens. Steel
        // counts only if a user has made the cut. Concrete counts whoever made it, but not for a
        // plane.
        const auto addOpened = [&](const store::Record_s& cut) {
            const auto* const plane = store::As<db_cut_s>(cut);
            const int opened = plane ? plane->part : store::As<db_part_s>(cut)->part;
            const auto* const part = model.Get<db_part_s>(opened);
            if (!part) return;
            // Once true it stays true: an inserted cut adds false, a moved or deleted one true. A
            // part with one new and one deleted cut is thus still asked whether its bolts have
            // their steel back.
            if (!isConcretePart(*part) && isOfUser)
                notched[opened] |= change.kind != store::Change_s::Inserted;
            else if (isConcretePart(*part) && !plane)
                cast.insert(opened);
        };
        if (change.type == DB_PART) add(change.id);
        if (change.type == DB_ANTIMATERIAL || change.type == DB_CUT || change.type == DB_FITTING)
            addOpened(*(change.after ? change.after : change.before)->record);
        if (change.type == DB_POINT && change.kind == store::Change_s::Updated) {
            // A moved point changes no row of the part itself, so the parts that use it have to be
            // looked up, and likewise the cuts whose openings move with it.
            std::ranges::for_each(model.Referrers(change.id, DB_PART), add);
            for (const int id : model.Referrers(change.id, DB_ANTIMATERIAL)) addOpened(*model.Find(id)->record);
        }
    }
    void MarkShaped(const store::Change_s& change, const store::Record_s* before, const store::Record_s* after) {
        Mark(change.db, change.id);
        // Items name their shape by its number in the profile and not by a reference, so they are
        // searched for. An item that cuts another part changes that one too.
        if (change.type == DB_SHAPE && change.kind == store::Change_s::Updated)
            for (const int item : ItemsOf(change.id)) {
                Mark(store::DB_MODEL, item);
                if (const int cut = store::Db(store::DB_MODEL).Get<db_part_s>(item)->part) Mark(store::DB_MODEL, cut);
            }
        Ids_t shaped;
        // Former and present ties both count: a cut that has gone over from one part to another
        // changes the two of them.
        if (before) shaped = shapedBy(*before);
        if (after && !(before && change.type == DB_POINT))  // that tells nothing of them itself
            for (const int id : shapedBy(*after)) addOnce(shaped, id);
        // The list grows while it is walked, hence the index and the size that is asked anew each
        // time. addOnce keeps objects that shape each other from going round for ever.
        for (size_t i = 0; i < shaped.size(); ++i) {  // and on: a point moves a cut part, and that one cuts its father
            const store::Object_s* row = store::Db(change.db).Find(shaped[i]);
            if (shaped[i]) Mark(change.db, shaped[i]);
            // A point reached on the way is marked but not followed, or the change would spread to
            // whatever else uses that point.
            if (!row || row->type == DB_POINT) continue;
            for (const int id : shapedBy(*row->record)) addOnce(shaped, id);
        }
    }
    void Mark(int database, int id) {
        // The revision rises only if a stamp had been given out since the last change. Ten changes
        // of an object that nobody asks about in between raise it once at most.
        if (uint64_t* const stamp = stamps[database].Find(id); stamp && std::exchange(*stamp, 0)) ++outdated;
        if (database != store::DB_MODEL) return;
        srchMarkChanged(1, id);
        for (const int weld : store::Db(store::DB_MODEL).Referrers(id, DB_WELDING))
            srchMarkChanged(1, weld);  // it lies where its parts meet
    }
};

class ComparedFollower_c : public store::StoreListener_i {  // a partner's next version has the same numbers for other shapes
    void OnReload() override {
        stamps.erase(store::DB_COMPARE);
        ++outdated;
    }
};

// The points of parts, bolts and components: nearly half of a model, and nobody sees or picks them.
bool definesAnother(const store::Object_s& row) {
    const auto* point = store::As<db_point_s>(row.record.get());
    return point && point->kind != 1 && point->kind != 2;
}

bool giveBox(int id, int& kind, geometry::Extrema_c& box) {
    // The search tree may ask while another database is the current one, but its boxes are those
    // of the model.
    const store::DbGuard guard(store::DB_MODEL);
    const store::Object_s* row = find(id);
    if (!row || !row->flags || definesAnother(*row)) return false;
    kind = int(row->flags);
    if (!Model_i::Get()->GetExtrema(id, 3, box)) return false;
    PartAxes_s axes;
    // Only straight parts with fittings go on from here. For the others the box of the solid is
    // the answer.
    const db_part_s* part = row->type == DB_PART && !db().Referrers(id, DB_FITTING).empty() ? read<db_part_s>(id) : nullptr;
    if (!part || isPlate(*part) || isItem(*part) || isPolybeam(*part) || !PlacePart(*part, axes)) return true;
    // Copies, as ReachToFittings changes the axes in place and the difference is needed below.
    const Vector_c start = axes.frame.start, end = axes.frame.end;
    ReachToFittings(id, axes);
    for (const Vector_c& by : {axes.frame.start - start, axes.frame.end - end}) {
        if (geometry::Length(by) < PointTolerance) continue;
        // The box is widened by a copy of itself that is moved along with the end, and it never
        // shrinks. One from 0 to 1000 whose start reaches 50 further takes in -50 and 950, and so
        // goes from -50 to 1000.
        const geometry::Extrema_c whole = box;
        box.Add(whole.min + by);
        box.Add(whole.max + by);
    }
    return true;
}

bool endNearEachOther(int moved, int other) {
    constexpr double node = 1000;
    const auto *one = read<db_part_s>(moved), *two = read<db_part_s>(other);
    if (!one || !two) return false;
    std::vector<Vector_c> places{pointAt(one->start), pointAt(one->end)};
    // The former ends of the moved part count as well: a connection that it has just left is still
    // one beside it.
    if (const auto* before = EndsBefore(moved)) places.insert(places.end(), before->begin(), before->end());
    return std::ranges::any_of(places, [&](const Vector_c& p) {
        return std::min(geometry::Distance(p, pointAt(two->start)), geometry::Distance(p, pointAt(two->end))) < node;
    });
}

const db_joint_c_tag* trussJoint(int id) { return find(id) && find(id)->Attribute(TrussAttribute) ? read<db_joint_c_tag>(id) : nullptr; }

Ids_t besideInTruss(int component) {  // at the same node
    Ids_t found;
    const auto* joint = trussJoint(component);
    for (const int beside : joint ? db().Referrers(joint->main, DB_JOINT) : Ids_t()) {
        // Those that wait already are left out, so a caller gets only neighbours that wouldn't run
        // anyway.
        const auto* other = beside == component || waiting.contains(beside) ? nullptr : trussJoint(beside);
        const auto isNear = [&](int moved) {
            return std::ranges::any_of(other->secondaries, [moved](int one) { return endNearEachOther(moved, one); });
        };
        if (other && std::ranges::any_of(joint->secondaries, isNear)) found.push_back(beside);
    }
    return found;
}

void markInTrusses() {
    // Walks over a copy, since marking puts new components into the set.
    for (const int id : Ids_t(waiting.begin(), waiting.end())) MarkBesideInTruss(id);
}

// Inputs before users: a component whose input another waiting one makes, stays behind it.
int nextToRun() {
    for (const int id : waiting) {
        const store::Object_s* row = find(id);
        // One that is gone has nothing to wait for. It is handed out at once, so that the loop
        // gets rid of it.
        if (!row) return id;
        const bool ready = std::ranges::none_of(TiedTo(*row->record, Role_e::Joins), [&](int input) {
            const store::Object_s* made = find(input);
            // An input without a maker, or one whose maker doesn't wait, holds nothing up. What
            // the component has made itself doesn't count either, or it would wait for itself.
            return made && made->father != id && waiting.contains(made->father);
        });
        if (ready) return id;
    }
    return *waiting.begin();  // they wait for each other
}

using Plane_t = std::array<Vector_c, 3>;
using Planes_t = std::map<int, std::vector<Plane_t>>;  // by the part that they cut

Planes_t planesOf(int component) {
    Planes_t planes;
    for (const int id : db().Children(component))
        if (const auto* const cut = read<db_cut_s>(id)) planes[cut->part].push_back(cut->p);
    return planes;
}

// Filled just before a component runs, as its run may replace the planes. markWhereCut compares
// them with those it finds afterwards.
Planes_t cutBefore;  // by the one that runs

void markWhereCut(int component) {
    constexpr double near = 600;
    const auto* const joint = read<db_joint_c_tag>(component);
    if (!joint) return;
    const auto normalOf = [](const Plane_t& p) { return geometry::Normalised(geometry::Cross(p[1] - p[0], p[2] - p[0])); };
    // Planes are the same if they point the same way and lie less than 1 apart along the normal.
    // Their corners may have slid within the plane, as that cuts nothing else.
    const auto isSame = [&](const Plane_t& a, const Plane_t& b) {
        return geometry::Distance(normalOf(a), normalOf(b)) < 1e-4 && std::abs(geometry::Dot(b[0] - a[0], normalOf(a))) < 1;
    };
    Planes_t now = planesOf(component), before = cutBefore;
    Ids_t parts = joint->secondaries;
    parts.push_back(joint->main);
    for (const int part : parts) {
        const std::vector<Plane_t>&was = before[part], &is = now[part];
        if (std::ranges::equal(was, is, isSame)) continue;
        for (const int id : db().Referrers(part, DB_JOINT)) {
            const Vector_c place = read<db_joint_c_tag>(id)->frame[0];
            const auto beyond = [&](const Plane_t& plane) { return geometry::Dot(place - plane[0], normalOf(plane)); };
            const auto isNear = [&](const Plane_t& plane) { return std::abs(beyond(plane)) < near; };
            bool isBeside = std::ranges::any_of(was, isNear) || std::ranges::any_of(is, isNear);
            // A cut may have jumped over a connection without being near it at either time. At 700
            // on one side before and 650 on the other now, both are beyond 600, but the product is
            // negative, so it counts.
            for (size_t i = 0; i < std::min(was.size(), is.size()); ++i) isBeside |= beyond(was[i]) * beyond(is[i]) < 0;
            // Once per followUp for each connection, or two that cut the same part in turn would
            // keep marking each other.
            if (id != component && isBeside && besideCuts.insert(id).second) MarkForRun(id);
        }
    }
}

bool isBuiltBeside(int other, const db_joint_c_tag& joint) {
    constexpr double reach = 1000;  // of a gusset
    const store::Store_c& model = store::Db(store::DB_MODEL);
    const auto& beside = *model.Get<db_joint_c_tag>(other);
    const bool isBuilt = !beside.secondaries.empty() && !model.Children(other).empty();
    // Besides its own place, the connection is looked for where it would be had it gone along with
    // either end of its main part. If the start has moved by 3000, the place 3000 further on is
    // searched as well.
    std::vector<Vector_c> places{joint.frame[0]};
    const auto* const main = read<db_part_s>(joint.main);
    if (const auto* const before = main ? EndsBefore(joint.main) : nullptr)  // one that is gone has stayed where its column was
        for (const auto& [was, end] : {std::pair(before->front(), main->start), std::pair(before->back(), main->end)})
            places.push_back(joint.frame[0] + pointAt(end) - was);
    return other != joint.id && isBuilt &&
           std::ranges::any_of(places, [&](const Vector_c& place) { return geometry::Distance(beside.frame[0], place) < reach; });
}

// The first secondary part speaks for the whole connection. One with none is not of a brace.
bool isOfBrace(const db_joint_c_tag& joint) {
    return !joint.secondaries.empty() && read<db_part_s>(joint.secondaries[0]) && LeansAgainst(joint.secondaries[0], joint.main);
}

// Gussets keep clear of a beam that lies elsewhere now, is deeper, new or gone.
void noteBracesBeside(const db_joint_c_tag& joint) {
    // A brace's own connection stops here, so that braces don't push each other round and round.
    // Those found go into besideMoved and not into waiting, so they run when nothing else waits
    // and the beam has its final place.
    if (joint.secondaries.empty() || !read<db_part_s>(joint.main) || isOfBrace(joint)) return;
    for (const int id : db().Referrers(joint.main, DB_JOINT))
        if (isBuiltBeside(id, joint) && !trussJoint(id) && isOfBrace(*db().Get<db_joint_c_tag>(id))) besideMoved.insert(id);
}

// A chord ends where the shortest of its fittings cuts it: where a new connection has made it longer, those beside it cut it anew.
void noteShorterEnds(const db_joint_c_tag& joint) {
    constexpr double parallel = 0.999, same = 1, near = 100;
    const auto normalOf = [](const Plane_t& p) { return geometry::Normalised(geometry::Cross(p[1] - p[0], p[2] - p[0])); };
    const std::vector<Plane_t> own = planesOf(joint.id)[joint.main];
    const auto isBeside = [&](const Plane_t& plane) {
        return std::ranges::any_of(own, [&](const Plane_t& end) {
            // Only planes that face the same way and lie between 1 and 100 apart count. With the
            // own end at 0, a plane at 40 is an older end of the chord, one at 0.5 is the same
            // end, and one at 150 belongs to something else.
            const double apart = std::abs(geometry::Dot(plane[0] - end[0], normalOf(end)));
            return geometry::Dot(normalOf(plane), normalOf(end)) > parallel && apart > same && apart < near;
        });
    };
    for (const int id : own.empty() ? Ids_t() : db().Referrers(joint.main, DB_JOINT))
        if (id != joint.id && trussJoint(id) && std::ranges::any_of(planesOf(id)[joint.main], isBeside)) besideMoved.insert(id);
}

// Does the gusset of another brace at its node still lie where that was? This one keeps clear of it in vain.
bool isBesideWaitingBrace(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    if (!joint || !isOfBrace(*joint) || trussJoint(component)) return false;
    return std::ranges::any_of(db().Referrers(joint->main, DB_JOINT), [joint](int id) {
        const auto* const other = waiting.contains(id) ? read<db_joint_c_tag>(id) : nullptr;
        // The other one must have the same main part, since a search for connections also finds
        // those in which that part is a secondary one.
        return other && other->main == joint->main && isOfBrace(*other) && endNearEachOther(joint->secondaries[0], other->secondaries[0]);
    });
}

// Does the connection at the other end of a member still cut it where that was? Then there is nothing here to be joined, or too little of
// it to tell its section.
bool isCutAway(int component) {
    constexpr int asCut = 0;
    constexpr double seen = 350;  // on both sides of its middle
    const geometry::SystemScope global{geoTransformation_t()};
    const auto* const joint = read<db_joint_c_tag>(component);
    const auto isToRun = [&](int id) { return id != component && waiting.contains(id); };
    return joint && std::ranges::any_of(joint->secondaries, [&](int id) {
               const db_part_s* const part = read<db_part_s>(id);
               // If nothing else waits on this member, then its solid is as it will stay, and
               // waiting longer would bring nothing.
               if (!part || std::ranges::none_of(db().Referrers(id, DB_JOINT), isToRun)) return false;
               geometry::Extrema_c box;
               // No box means that nothing of the solid is left, so it counts as cut away.
               if (!Model_i::Get()->GetExtrema(id, asCut, box)) return true;
               const Vector_c start = pointAt(part->start), end = pointAt(part->end), x = geometry::Normalised(end - start);
               const Vector_c size = (box.max - box.min) * 0.5, aside = (box.min + box.max) * 0.5 - (start + end) * 0.5;
               // Half the length of the box along the member, from which the shift of its middle
               // is taken. Of a member from 0 to 6000 along an axis, with only 0 to 3200 left,
               // half is 1600 and the shift 1400, so 200 is seen beyond the middle. That is under
               // 350.
               const double half = std::abs(x.x) * size.x + std::abs(x.y) * size.y + std::abs(x.z) * size.z;
               // The share of the length is for short members. One of 500 that is whole shows 250
               // on each side, which 350 would call cut away, but its limit is 200.
               return half - std::abs(geometry::Dot(aside, x)) < std::min(seen, 0.4 * geometry::Distance(start, end));
           });
}

// Whose bolts have lost their steel to the cuts of a user, or may have got it back
Ids_t connectionsAtCuts(const std::map<int, bool>& cut) {
    Ids_t found;
    for (const auto& [part, mayBeWhole] : cut)
        for (const int id : db().Referrers(part, DB_JOINT)) {
            const bool wasSound = read<db_joint_c_tag>(id)->status == 0;
            // The last comparison holds in two cases: a sound connection has lost steel, or one
            // that wasn't sound has lost none. The second can come about only if a former cut has
            // moved or gone. Those that have run in this change have judged that already.
            if (!runs.contains(id) && (wasSound || mayBeWhole) && HasLostSteel(id) == wasSound) addOnce(found, id);
        }
    return found;
}

bool hasFailed(int component) { return find(component) && Model_i::Get()->GetJointStatus(component) == ComponentFailed; }

// A member that gets longer or shorter far from a connection leaves that as it is, whatever has come beside it since it was made.
bool isUntouched(int component) {
    constexpr double reach = 2000, aside = 0.01;
    const auto* const joint = read<db_joint_c_tag>(component);
    if (!joint || joint->status || joint->joint_no <= 0 || joint->definition || db().Children(component).empty()) return false;
    Ids_t parts = joint->secondaries;
    parts.push_back(joint->main);
    // Without a known former place of at least one part nothing can be said about what has moved,
    // so the component runs.
    if (std::ranges::none_of(parts, [](int id) { return EndsBefore(id) != nullptr; })) return false;
    return std::ranges::all_of(parts, [&](int id) {
        const auto* const part = read<db_part_s>(id);
        const auto* const before = part ? EndsBefore(id) : nullptr;
        // A part whose ends haven't moved is no obstacle, as long as it still exists.
        if (!before) return part != nullptr;
        std::string first, second;  // of a section that changes along the part
        // With a section that changes along its length, a new length alters the section at the
        // connection too, however far off the end is.
        if (!DivideProfile(part->profile, 0.5, first, second) || first != second) return false;
        if (isPlate(*part) || isPolybeam(*part) || part->radius != 0 || part->cambering != 0) return false;
        const std::array now{pointAt(part->start), pointAt(part->end)};
        // Takes the end that differs for the moved one. If both have moved, the first is taken,
        // and the test for a fixed other end below then fails.
        const size_t moved = before->front() == now.front() ? 1 : 0;
        const Vector_c &was = (*before)[moved], &fixed = now[1 - moved], x = geometry::Normalised(was - fixed), by = now[moved] - was;
        const double place = geometry::Dot(joint->frame[0] - fixed, x);
        // Both the old and the new end must lie beyond the connection as seen from the fixed end,
        // and over 2000 from it. With the connection at 0, an end that goes from 6000 to 7000
        // leaves it alone, but one that goes to 1500 doesn't.
        const auto isFar = [&](const Vector_c& end) {
            return geometry::Distance(end, joint->frame[0]) > reach && geometry::Dot(end - fixed, x) > place;
        };
        return (*before)[1 - moved] == fixed && isFar(was) && isFar(now[moved]) && geometry::Length(by - x * geometry::Dot(by, x)) < aside;
    });
}

void followWithoutComponents() {
    running = true;
    // Components stay in waiting and are run by a later Settle. Here only the cuts, details and
    // bars go along, so that the model holds together until then.
    CutWithNotedFloors();
    while (HasNotedShapes() || HasNotedEnds()) HasNotedEnds() ? MoveDetails() : MoveCutsAndBars();
    ForgetShapes();
    running = false;
}

// Connections that warn judge themselves anew when another one on their parts has run, or is gone: what they warn of may have ended.
class Warning_c {
public:
    // Called before and after a run as well as for a deleted connection, as a run may change which
    // parts are joined.
    void NoteChanged(int component) {
        if (const store::Object_s* const row = find(component)) NoteChanged(*row->record);
    }
    void NoteChanged(const store::Record_s& component) {
        constexpr int several = 0;
        // Remembers who has changed each part. If that was a single component, it needn't be asked
        // again about its own work. With two different ones the entry becomes 0, which is no
        // component's number, so both are asked.
        for (const int part : TiedTo(component, Role_e::Joins))
            if (const auto [entry, isFirst] = changedOn.try_emplace(part, component.id); !isFirst && entry->second != component.id)
                entry->second = several;
    }
    bool MarkForRun() {  // each once in a change. False: there are none
        for (const auto& [part, changed] : std::exchange(changedOn, {}))
            for (const int id : db().Referrers(part, DB_JOINT))
                if (id != changed && WarnsOfWhatItMet(id) && judged.insert(id).second) objects::MarkForRun(id);
        return !waiting.empty();
    }

private:
    std::map<int, int> changedOn;  // by part: the one that has changed
    std::set<int> judged;
};

void followUp() {
    running = true;
    runs.clear();
    size_t done = 0, work = 0;
    std::set<int> besideWaiting;
    Warning_c warning;
    besideCuts.clear();
    Ids_t again;
    // The order within the condition matters: warnings are asked only when no other work is left.
    // A second try for the unlucky needs more than one run, since with a single one nothing has
    // changed that could help it.
    while (hasWork() || (done > 1 && !unlucky.empty()) || warning.MarkForRun()) {
        // Formulas come first in each round, as their results may mark components that would
        // otherwise run with old values.
        if (!formulas.empty()) {
            applying = true;
            if (!Apply(std::exchange(formulas, {}))) logText(2, "Warning: formulas that depend on each other keep their values\n");
            applying = false;
            continue;
        }
        if (HasNotedFloorsThatCut()) {
            CutWithNotedFloors();
            continue;
        }
        if (HasNotedCarriers()) {
            KeepLying();
            continue;
        }
        if (HasNotedEnds()) {
            MoveDetails();
            // Parts have moved to other nodes by now, so the neighbours in a truss can be found
            // only after MoveDetails.
            markInTrusses();
            continue;
        }
        // From here on most steps wait until no component is left to run. What they read, such as
        // solids, bolts and faces, is still changing before that.
        if (waiting.empty() && (HasNotedShapes() || HasNotedEnds())) {
            MoveCutsAndBars();
            continue;
        }
        if (!gone.empty()) {
            // The list is taken out first, since the steps below may lead to further deletions
            // that need a round of their own.
            for (const db_joint_c_tag& joint : std::exchange(gone, {})) {
                noteBracesBeside(joint);
                noteFeetBeside(joint);
                RunHeadsBeside(joint);
                warning.NoteChanged(joint);
            }
            continue;
        }
        if (waiting.empty() && !besideMoved.empty()) {
            for (const int id : std::exchange(besideMoved, {})) MarkForRun(id);
            continue;
        }
        // The flag is read and reset only if nothing waits, as the second operand isn't evaluated
        // otherwise. It therefore isn't lost while components still run.
        if (waiting.empty() && std::exchange(isCastGone, false)) {
            for (const int id : BasePlatesThatLost()) MarkForRun(id);
            continue;
        }
        if (waiting.empty() && !cast.empty()) {
            const std::set<int> concrete = std::exchange(cast, {});
            EndConcreteAtSides(concrete);
            EndConcreteUnderFloors(concrete);
            if (HasNotedEnds()) MoveDetails();  // of beams that have gone aside with their columns
            for (const int part : concrete) {
                EndGirdersAtFace(part);
                for (const int id : BasePlatesToReach(part)) MarkForRun(id);
            }
            std::ranges::for_each(concrete, NoteFollowed);
            continue;
        }
        if (waiting.empty() && !notched.empty()) {
            for (const int id : connectionsAtCuts(std::exchange(notched, {}))) MarkForRun(id);
            continue;
        }
        if (waiting.empty() && !laid.empty()) {
            for (const int id : ConnectionsUnder(std::exchange(laid, {}))) MarkForRun(id);
            continue;
        }
        if (waiting.empty() && HasNotedFaces()) {
            FollowFaces();
            continue;
        }
        if (waiting.empty()) {
            // Kept until the next such round: the run below looks into it to see that this is
            // already the second try.
            again = std::exchange(unlucky, {});
            for (const int id : again) MarkForRun(id);
            continue;
        }
        // Work done so far and the sum of that and what waits. The sum grows when a run marks
        // others, so the share that is done may fall.
        if (CancellableChange_c::IsCancelled(work, work + waiting.size())) {
            dropWork();
            continue;
        }
        if (!ofMovedEnds.empty()) {  // first of all: the others make room only for those that stand
            for (const int id : std::exchange(ofMovedEnds, {})) {
                // These are judged before any component runs, while the former ends are still
                // known and nothing has been made anew. One that is untouched leaves both sets, or
                // it would come back through besideMoved.
                if (!isUntouched(id)) continue;
                waiting.erase(id);
                besideMoved.erase(id);
            }
            continue;
        }
        ++done;
        const int id = nextToRun();
        waiting.erase(id);
        besideMoved.erase(id);
        // The eleventh turn is no longer run but reported. This ends chains in which components
        // keep marking each other, and it also bounds repeated tries of the unlucky. One that no
        // longer exists is passed over without a report.
        if (++runs[id] > MostRuns) {
            const auto* const component = find(id) ? dynamic_cast<const db_component_fields_s*>(find(id)->record.get()) : nullptr;
            if (component)
                Model_i::Get()->ReportFailedComponent({id, component->name, "Each run changes its parts anew, so it was stopped."});
            continue;
        }
        // Components whose own values have changed run with following at 0, so the steps below
        // that mark neighbours are left out for them.
        following = changed.erase(id) ? 0 : id;
        // Planes, end faces and the number of kinds have to be taken before the run, as they are
        // what its result is compared with.
        cutBefore = planesOf(id);
        NoteEndFaces(id);
        const size_t kinds = CountKindsInSeries();
        // Only in the first round: while again holds components, a member that is still cut away
        // isn't put off once more.
        if (following && again.empty() && isCutAway(id)) addOnce(unlucky, id);
        // Asked before the run, as long as the others still wait, and granted once per component.
        // It then runs again through besideMoved, when those gussets have their new places.
        const bool isTooEarly = following && isBesideWaitingBrace(id) && besideWaiting.insert(id).second;
        const bool hadFailed = hasFailed(id) || has(again, id);  // perhaps in an earlier step of the same change
        warning.NoteChanged(id);
        if (Model_i::Get()->RunComponent(id) && hadFailed) ForgetFailure(id);
        warning.NoteChanged(id);
        // The run may have deleted the component, hence the search for it.
        if (following && find(id)) markWhereCut(id);
        if (following) NoteBracesBeside(id);
        if (const auto* const joint = following ? read<db_joint_c_tag>(id) : nullptr) RunHeadsBeside(*joint);
        if (isTooEarly) besideMoved.insert(id);
        constexpr size_t ofFirst = 20;  // of its kind: so much longer than the others it takes
        // If a run has brought a new kind into the series, it counts as 20 steps, otherwise as 1,
        // so that the progress shown doesn't stand still at the first of each kind.
        work += CountKindsInSeries() > kinds ? ofFirst : 1;
        following = 0;
    }
    // Those left over ran alone, so there was no second try for them.
    unlucky.clear();
    // The rest needs the parts in their final places, so it comes after the loop. The running flag
    // stays up until the end, so that changes made here don't start the work again.
    PlaceBolts();
    ForgetEndedCrowding({rejoined.begin(), rejoined.end()});
    rejoined.clear();
    if (std::exchange(isLoosePartGone, false)) ForgetEndedCrowding();
    changed.clear();
    MoveLoadsAlong();
    ForgetShapes();
    ForgetCarriers();
    EndSeries();
    running = false;
}

}  // namespace

void FollowChanges() {
    // Static, as the store calls the listeners long after this function has returned.
    static Follower_c follower;
    store::Db(store::DB_MODEL).AddListener(&follower);
    static ComparedFollower_c comparedFollower;
    store::Db(store::DB_COMPARE).AddListener(&comparedFollower);
    srchSetBoxProvider(1, giveBox);
}

uint64_t GeometryStamp(int id) {
    if (!db().Find(id)) return 0;
    // While former rows are read, the stamp is built from their number and the id and isn't
    // stored. With number 3 and id 7 it is 3 in the upper half and 7 in the lower, so the present
    // stamps stay as they are.
    if (const uint64_t former = store::FormerRows_c::Number()) return former << 32 | uint32_t(id);
    uint64_t& stamp = stamps[store::CurrentDb()][id];
    // Given out only when asked for. Mark sets it back to 0, so the next caller gets a new number,
    // while two calls without a change in between get the same one.
    if (!stamp) stamp = ++lastStamp;
    return stamp;
}

uint64_t GeometryRevision() { return outdated; }

Ids_t ItemsOf(int shape) {
    const store::Store_c& model = store::Db(store::DB_MODEL);
    // An item's profile holds the number of its shape as text, so the search compares strings and
    // goes through all rows of the three types.
    const std::string profile = std::to_string(shape);
    Ids_t items;
    for (const int type : {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL})
        for (const int id : model.Ids(type))
            if (const db_part_s* part = model.Get<db_part_s>(id); part && isItem(*part) && part->profile == profile) items.push_back(id);
    return items;
}

void OpenBracket() {
    if (!brackets++) solids::BeginChange();
}

void CloseBracket() {
    if (brackets == 1) {
        // Runs while the count is still 1. A bracket that opens and closes during this work goes
        // from 2 back to 1 and doesn't settle anything itself.
        Settle();
        solids::EndChange();
    }
    --brackets;
}

void Settle() {
    // Called from within the work it does nothing, as the loop that is running picks up whatever
    // was noted.
    if (!running) runningLater ? followWithoutComponents() : followUp();
}

void MarkForRun(int component) {
    // A component that changes its own parts doesn't mark itself, or each run would ask for the
    // next.
    if (!find(component) || RunningComponent() == component) return;
    // A moved end is the reason only if the component wasn't waiting before. Any other reason
    // takes it out of ofMovedEnds for good, so isUntouched can't spare it.
    const bool isNew = waiting.insert(component).second;
    if (!isEndMoving)
        ofMovedEnds.erase(component);
    else if (isNew)
        ofMovedEnds.insert(component);
}

void MarkFailed(const Ids_t& components) {
    for (const int id : components)
        if (hasFailed(id)) MarkForRun(id);
}

void RunAgain(int component) {
    // The second try comes from followUp and only after more than one run. The neighbours go in
    // too, except those that are waiting already.
    for (const int id : besideInTruss(component)) addOnce(unlucky, id);  // which may have run before it had its new place
    addOnce(unlucky, component);
}

void DropRun(int component) { waiting.erase(component); }

bool IsToRun(int component) { return waiting.contains(component); }

void MarkNeighbours(int component) {
    // Marks nothing to run. The parts go into rejoined, and followUp uses them at its end to drop
    // warnings of crowding that have ended.
    if (const store::Object_s* row = find(component)) noteRejoined(*row->record);
    if (const auto* const joint = read<db_joint_c_tag>(component)) noteFeetBeside(*joint);
}

void MarkBeside(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    for (const int id : joint ? store::Db(store::DB_MODEL).Referrers(joint->main, DB_JOINT) : Ids_t())
        if (isBuiltBeside(id, *joint)) MarkForRun(id);
}

void NoteBracesBeside(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    if (!joint) return;
    noteBracesBeside(*joint);
    // For a component that follows its inputs this is left out, as markWhereCut has already
    // compared its cuts with the former ones.
    if (!following) noteShorterEnds(*joint);
}

bool FollowsInputs(int component) { return component == following; }

void MarkWhereCut(int component) {
    // Only the component that is following has its former planes in cutBefore. For any other the
    // comparison would be with foreign planes.
    if (FollowsInputs(component)) markWhereCut(component);
}

void MarkBesideInTruss(int component) {
    for (const int id : besideInTruss(component)) MarkForRun(id);
}

void MarkUsers(int input) {
    const store::Store_c& model = store::Db(store::DB_MODEL);
    for (const int type : {DB_JOINT, DB_MACRO})
        for (const int id : model.Referrers(input, type)) MarkForRun(id);
    MarkAwaiting(input);
    // A point is seldom an input itself, so the search goes on to what uses it: a moved point
    // leads to its part, and that to the connections of the part. Components are left out here, as
    // the loop above has marked them.
    if (const store::Object_s* row = model.Find(input); row && row->type == DB_POINT)
        for (const int owner : model.Referrers(input))
            if (!IsComponentType(model.Find(owner)->type)) MarkUsers(owner);
}

// Compares hashes that leave out the administrative fields, so two records with different numbers
// or phases still have the same body.
bool SameBody(const store::Record_s& a, const store::Record_s& b) { return bodyOf(a) == bodyOf(b); }

// Raises the count without opening a bracket, so brackets that close inside don't settle. Its own
// end doesn't either: what was noted waits for the next bracket or the commit.
Postponed_c::Postponed_c() { ++brackets; }
Postponed_c::~Postponed_c() { --brackets; }

RunLater_c::RunLater_c() { ++runningLater; }
RunLater_c::~RunLater_c() {
    --runningLater;
    // If another RunLater_c still stands, this moves only cuts and bars. With the last one gone,
    // the components that were put off run now.
    if (!brackets) Settle();
}

Quiet_c::Quiet_c() { ++quiet; }
Quiet_c::~Quiet_c() { --quiet; }

}  // namespace model::objects

namespace model {

ChangeBracket::ChangeBracket() { objects::OpenBracket(); }
// The follow-up work happens in this destructor if the bracket is the outermost one, so what it
// changes can be read only after the scope has ended.
ChangeBracket::~ChangeBracket() { objects::CloseBracket(); }

}  // namespace model
