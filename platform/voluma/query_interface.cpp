/*
 * Answers questions for the solid of an object from a cache and builds what is missing or stale. A
 * question passes through find, which handles objects beside a part shown as made, to findThere,
 * which looks for a current entry and otherwise has the source describe the body, builds it and
 * stores it with the states of the objects it came from. A source may ask for further solids while
 * it describes, so findThere runs nested. Mode word, selected shape, nearness scopes, cache and
 * errors share one static state. Until a source is set, solids come back null.
 */
#include "voluma/query_interface.h"

#include <unistd.h>

#include <algorithm>
#include <list>
#include <optional>
#include <set>
#include <unordered_map>
#include <utility>

#include "fundora/heap.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/errors_of_change.h"
#include "voluma/form.h"
#include "voluma/holes_near.h"
#include "voluma/straighten.h"
#include "voluma/unfold.h"
#include "voluma/unwrap.h"

namespace solids {

namespace {

// Whatever makes one answer differ from another has to be part of the key, or a question would get
// the solid of another mode, accuracy or shape. The place comes last, so a key written with five
// values has all its holes.
struct Key_s {
    int database, object;
    unsigned mode;
    int accuracy, shape;
    unsigned place = 0;  // around which it has its holes; 0: it has them all
    friend bool operator==(const Key_s&, const Key_s&) = default;
};
struct KeyHash_s {
    size_t operator()(const Key_s& k) const {
        size_t hash = 0;
        for (const unsigned value : {unsigned(k.database), unsigned(k.object), k.mode, unsigned(k.accuracy), unsigned(k.shape), k.place})
            hash = hash * 0x9E3779B97F4A7C15ull + value;
        return hash;
    }
};

using States_t = std::vector<std::pair<int, uint64_t>>;  // the object itself and those that shape it, with their state at that time

struct Entry_s {
    Key_s key;
    Solid_t solid;  // null: the object has none, which is worth remembering, too,
    Moved_s moved;  // or nobody has asked for more than its extents yet
    std::optional<Form_s> form{};
    // The amount by which this entry raised the total; drop takes the same amount off again, so it
    // must change together with the total.
    size_t bytes = 0;
    States_t madeFrom;
};

size_t sizeOf(const Solid_t& solid) {
    if (!solid) return sizeof(Entry_s);
    size_t bytes = sizeof(Solid_c) + sizeof(Entry_s) + solid->vertices.capacity() * sizeof(Vector_c) +
                   solid->faces.capacity() * sizeof(Face_s) + solid->loops.capacity() * sizeof(Loop_s) +
                   solid->edges.capacity() * sizeof(Edge_s);
    for (const Loop_s& loop : solid->loops) bytes += (loop.vertices.capacity() + loop.edges.capacity()) * sizeof(int);
    return bytes;
}

struct Shape_s {
    int part = 0;
    enum { Unfolded, Undeformed, AsMade } kind = Undeformed;
    bool neutralAxis = true;
    std::optional<Bow_c> bow{};  // of a part as it is made
};

// A sixteenth of the memory, held between 256 MB and 2 GB: 8 GB give 512 MB, 64 GB would give 4 GB
// and are cut to 2. When sysconf answers -1 it counts as 0, which leaves 256 MB.
size_t usualLimit() {  // all that a storey of a plant shows finds room where the machine has it
    const size_t memory = size_t(std::max(sysconf(_SC_PHYS_PAGES), 0L)) * size_t(std::max(sysconf(_SC_PAGESIZE), 0L));
    return std::clamp(memory / 16, size_t(256) << 20, size_t(2) << 30);
}

struct Nearness_s {
    std::function<bool(int)> hasMany;
    std::function<bool(const HoleReach_s&)> counts;
    unsigned place;
    std::vector<Key_s> made{};
};

struct State_s {
    SolidSource_i* source = nullptr;
    std::vector<Nearness_s> near;  // the last one holds
    unsigned lastPlace = 0, described = 0;
    std::list<Entry_s> entries;  // the last used one first
    std::unordered_map<Key_s, std::list<Entry_s>::iterator, KeyHash_s> byKey;
    Forms_c forms;
    struct KnownForm_s {
        Form_s form;
        States_t madeFrom;
    };
    std::unordered_map<Key_s, KnownForm_s, KeyHash_s> formOf, olderForms;  // a full one takes the place of the older ones
    CacheStatistics_s statistics{0, 0, usualLimit(), 0, 0, 0};
    std::set<int> building;  // objects on their way: a circle of cuts ends here
    // Only ever goes up. Whoever compares it before and after a description learns whether a
    // circle was cut somewhere inside.
    int circles = 0;
    std::vector<SolidError_s> errors;
    uint64_t errorRevision = 0, dropRevision = 0;
    std::unordered_map<int, Entry_s> failed;  // by object: the last of its solids that had an error
    int changes = 0;                          // that are going on
    std::set<int> notLogged;                  // errors of these objects
    std::unordered_map<int, Shape_s> shapes;
    int lastShape = 0, selected = 0;
    struct Beside_s {
        Solid_t there, moved;
    };
    std::unordered_map<Key_s, Beside_s, KeyHash_s> beside;  // parts that are shown as they are made
    unsigned mode = ModeUsual;
};
State_s& state() {
    static State_s instance;
    return instance;
}

// The key lives in the entry, so the map has to be cleared before the list. The iterator is dead
// afterwards.
void drop(std::list<Entry_s>::iterator entry) {
    State_s& s = state();
    s.statistics.bytes -= entry->bytes;
    s.byKey.erase(entry->key);
    s.entries.erase(entry);
    ++s.statistics.dropped;
}

void keepWithinLimit() {  // the last solid stays in any case
    State_s& s = state();
    while (s.statistics.bytes > s.statistics.limit && s.entries.size() > 1) drop(std::prev(s.entries.end()));
}

const Shape_s* selectedShape(int object) {
    const auto found = state().shapes.find(state().selected);
    return found != state().shapes.end() && found->second.part == object ? &found->second : nullptr;
}

// 0 unless a nearness scope is open, the object goes by its usual shape, holes are wanted at all
// and the scope says that it has many. Objects with few holes thus share their entries with
// questions from outside the scope.
unsigned placeOf(int object, int shape) {
    const State_s& s = state();
    return !s.near.empty() && !shape && s.mode & ModeBoltHoles && s.near.back().hasMany(object) ? s.near.back().place : 0;
}

// While the source describes, the place tells IsHoleWanted which holes to let through.
// Descriptions nest, so the place of the outer one is put back; an inner object with place 0 gets
// all its holes although the outer one doesn't.
bool describe(const Key_s& key, unsigned mode, Body_s& body, std::vector<int>& madeFrom) {
    State_s& s = state();
    const unsigned before = std::exchange(s.described, key.place);
    if (key.place) s.near.back().made.push_back(key);
    const bool isDescribed = s.source->Describe(key.object, mode, key.accuracy, key.shape, body, madeFrom);
    s.described = before;
    return isDescribed;
}

// Null while anything is being described: cuts have to meet their part where both are as built,
// not where the neighbour is shown.
const Bow_c* bowBeside(int object) {  // of another part, whose selected shape is the one as it is made
    const State_s& s = state();
    const auto found = s.building.empty() ? s.shapes.find(s.selected) : s.shapes.end();
    return found != s.shapes.end() && found->second.part != object && found->second.bow ? &*found->second.bow : nullptr;
}

// Adds the object itself and keeps each identifier once: 7, 3, 7 for object 5 become 3, 5, 7, each
// with its present state.
States_t statesOf(std::vector<int> madeFrom, int object) {
    madeFrom.push_back(object);
    std::ranges::sort(madeFrom);
    madeFrom.erase(std::unique(madeFrom.begin(), madeFrom.end()), madeFrom.end());
    States_t states;
    states.reserve(madeFrom.size());
    for (const int id : madeFrom) states.emplace_back(id, state().source->Modification(id));
    return states;
}

bool isCurrent(const States_t& madeFrom) {
    return std::ranges::all_of(madeFrom, [](const auto& made) { return state().source->Modification(made.first) == made.second; });
}

bool hasChanged(const Entry_s& entry) {  // taken as a bar, without its inside, a tube has the inverse of its state
    return std::ranges::any_of(entry.madeFrom, [](const auto& made) {
        const uint64_t now = state().source->Modification(made.first);
        return now != made.second && now != ~made.second;
    });
}

void forgetErrorOf(int object) {
    if (std::erase_if(state().errors, [&](const SolidError_s& e) { return e.object == object; })) ++state().errorRevision;
}

void logError(const SolidError_s& error) {
    logText(2, "Warning: solid of object " + std::to_string(error.object) + ": " + error.text + "\n");
}

// Keeps one error for each object. The same text again leaves list and revision alone; another
// text takes the place of the old one.
void note(int object, const std::string& text) {
    auto& errors = state().errors;
    if (std::ranges::any_of(errors, [&](const SolidError_s& e) { return e.object == object && e.text == text; })) return;
    forgetErrorOf(object);
    errors.push_back({object, text});
    ++state().errorRevision;
}

}  // namespace

// Each scope gets a number of its own, so entries made for one are not found by the next. The
// scopes form a stack and have to end in reverse order, since the destructor takes off the last
// one.
HolesNear_c::HolesNear_c(std::function<bool(int)> hasMany, std::function<bool(const HoleReach_s&)> counts) {
    state().near.push_back({std::move(hasMany), std::move(counts), ++state().lastPlace});
}
HolesNear_c::~HolesNear_c() {
    State_s& s = state();
    for (const Key_s& key : s.near.back().made) {  // nobody will look there again
        if (const auto entry = s.byKey.find(key); entry != s.byKey.end()) drop(entry->second);
        s.formOf.erase(key);
        s.olderForms.erase(key);
    }
    s.near.pop_back();
}

bool AreAllHolesWanted() { return !state().described; }
bool IsHoleWanted(const HoleReach_s& hole) { return AreAllHolesWanted() || state().near.back().counts(hole); }

unsigned GetSolidMode() { return state().mode; }
void SetSolidMode(unsigned mode) { state().mode = mode; }
const std::vector<SolidError_s>& GetErrors() { return state().errors; }
void ClearErrors() {
    state().errors.clear();
    ++state().errorRevision;
}
uint64_t ErrorRevision() { return state().errorRevision; }

// Runs over a copy, because sol_create adds to the list of errors and erases from it. Only objects
// where something behind the failure has changed are built again.
void LookAgainAtErrors() {
    for (const SolidError_s& error : std::vector(state().errors))
        if (const auto failed = state().failed.find(error.object); failed != state().failed.end() && hasChanged(failed->second))
            GetQueryInterface()->sol_create(error.object);
}

void BeginChange() { ++state().changes; }
// The second look comes while the change still counts as going on, so errors found by it are
// gathered in notLogged instead of being logged at once. Inner changes only count down; the
// outermost one logs what is still wrong with objects that still exist.
void EndChange() {
    State_s& s = state();
    if (s.changes == 1) LookAgainAtErrors();
    if (--s.changes) return;
    const std::set<int> objects = std::exchange(s.notLogged, {});
    for (const SolidError_s& error : s.errors)
        if (objects.contains(error.object) && s.source->Modification(error.object)) logError(error);
}

uint64_t DropRevision() { return state().dropRevision; }

Query_i* GetQueryInterface() {
    static Query_i instance;
    return &instance;
}

void Query_i::SetSolidSource(SolidSource_i* source) {
    state().source = source;
    DropSolids();
    ClearErrors();
    state().shapes.clear();
    state().selected = 0;
}

// Errors and shapes stay, but the record of failures goes, so HasError answers false until an
// object fails again. The counts of hits and built solids go on.
void Query_i::DropSolids() {
    State_s& s = state();
    ++s.dropRevision;
    s.statistics.dropped += s.entries.size();
    s.statistics.bytes = 0;
    s.byKey.clear();
    s.forms.Clear();
    s.formOf.clear();
    s.olderForms.clear();
    s.failed.clear();
    s.entries.clear();
    s.beside.clear();
}

CacheStatistics_s Query_i::Statistics() {
    CacheStatistics_s now = state().statistics;
    now.solids = state().entries.size();
    return now;
}

void Query_i::SetCacheLimit(size_t bytes) {
    state().statistics.limit = bytes;
    keepWithinLimit();
}

namespace {

// Like accepts a solid of the same form elsewhere, together with the shift to the object. Own
// wants it in its place and keeps it in the entry; OwnForOnce makes it there without keeping it.
enum class Place_e { Like, Own, OwnForOnce };

Like_s answerOf(Entry_s& entry, Place_e place) {
    if (!entry.moved) return {entry.solid, {}};
    if (place == Place_e::Like) return {entry.moved.like, entry.moved.by};
    if (place == Place_e::OwnForOnce) return {entry.moved.Make(entry.key.object), {}};
    // Reached only for an entry from the cache, since a fresh one made for Own never has a shift.
    // Emptying moved lets later questions take the solid directly, and the total grows by the
    // difference in size.
    const Solid_t solid = entry.solid = std::exchange(entry.moved, {}).Make(entry.key.object);
    const size_t before = std::exchange(entry.bytes, sizeOf(solid));
    state().statistics.bytes += entry.bytes - before;
    keepWithinLimit();  // the entry is the first one
    return {solid, {}};
}

Like_s findThere(int object, int accuracy, Place_e place, bool mayLackHoles = true) {
    State_s& s = state();
    if (!s.source || accuracy == -5) return {};
    const Shape_s* shape = selectedShape(object);
    // Only the selected part has the handle in its key. All other objects keep theirs at 0 and so
    // find their entries again whatever is selected.
    Key_s key{s.source->Database(), object, s.mode, accuracy, shape ? s.selected : 0};
    if (mayLackHoles) key.place = placeOf(object, key.shape);
    if (const auto found = s.byKey.find(key); found != s.byKey.end()) {
        const auto entry = found->second;
        if (isCurrent(entry->madeFrom)) {
            // Splicing moves the entry to the front without making the iterator in byKey invalid,
            // and puts it last in line for dropping.
            s.entries.splice(s.entries.begin(), s.entries, entry);
            ++s.statistics.hits;
            return answerOf(*entry, place);
        }
        drop(entry);
    }

    tools::PrepareHeap();
    if (!s.source->Modification(object)) return {};
    // The object is being described further up the stack, so it is asked for by something that
    // shapes it. The empty answer leaves that cut out and ends the recursion.
    if (!s.building.insert(object).second) {
        note(object, "is cut by itself in a circle");
        ++s.circles;
        return {};
    }
    Body_s body;
    std::vector<int> madeFrom;
    unsigned mode = s.mode;
    // The changed mode word goes to the source only. The key keeps the usual one, and its shape
    // handle keeps the results apart.
    if (shape && shape->kind == Shape_s::Undeformed) mode |= ModeUndeformed | ModeAsMade;
    if (shape && shape->kind == Shape_s::AsMade) mode = (mode & ~unsigned(ModeUndeformed)) | ModeAsMade;
    const int circles = s.circles;
    // Nested questions can add and drop entries here, so no iterator from before may be used after
    // this call.
    const bool described = describe(key, mode, body, madeFrom);
    s.building.erase(object);
    Entry_s entry;
    entry.key = key;
    std::string error;
    if (described) {
        body.object = object;
        body.accuracy = accuracy;
        if (shape && shape->kind == Shape_s::Unfolded && !Unfold(body, shape->neutralAxis)) error = "can't be unfolded";
        if (error.empty() && !(mode & ModeUnwrapped)) {
            entry.form = FormOf(body);
            if (place != Place_e::Own) entry.moved = s.forms.Find(body, *entry.form);
            if (!entry.moved) entry.solid = s.forms.Build(body, *entry.form, &error);
        } else if (error.empty()) {
            entry.solid = BuildUnwrapped(body, &error);
        }
        ++s.statistics.built;
        // A solid with only the near holes that fails is built again with all of them before
        // anything is noted, so errors come from complete solids only. The second call can't come
        // back here, as its place is 0.
        if (key.place) {
            if (!error.empty()) return findThere(object, accuracy, place, false);
        } else if (!error.empty()) {
            note(object, error);
            s.changes ? void(s.notLogged.insert(object)) : logError({object, error});
        } else if (const auto failed = s.failed.find(object); failed == s.failed.end() || hasChanged(failed->second)) {
            // Only a change ends an error: that the part builds without its cuts, or coarser, does not.
            forgetErrorOf(object);
            s.failed.erase(object);
        }
    }
    // With A cut by B and B cut by A, a question for A builds B without the cut by A. That B is
    // handed over but not stored; A is the outermost and is stored.
    if (s.circles != circles && !s.building.empty()) return answerOf(entry, place);  // lacks a cut that it has when it is asked for itself
    entry.madeFrom = statesOf(std::move(madeFrom), object);
    if (!error.empty()) s.failed[object].madeFrom = entry.madeFrom;
    entry.bytes = sizeOf(entry.solid);
    if (const auto found = s.byKey.find(key); found != s.byKey.end()) drop(found->second);  // made meanwhile by a cut part
    s.entries.push_front(std::move(entry));
    s.byKey[key] = s.entries.begin();
    s.statistics.bytes += s.entries.front().bytes;
    keepWithinLimit();
    return answerOf(s.entries.front(), place);
}

// The box is that of the like solid, so it has to be shifted first: 0 to 100 in x with a shift of
// 500 becomes 500 to 600.
geoMatrix4x3_t wayBeside(const Like_s& like, const Bow_c& bow) {
    geometry::Extrema_c box = like.solid->box;
    box.min += like.by;
    box.max += like.by;
    return bow.ToStraight(box);
}

Like_s find(int object, int accuracy, Place_e place) {
    const Bow_c* bow = bowBeside(object);
    if (!bow) return findThere(object, accuracy, place);
    State_s& s = state();
    const Key_s key{s.source ? s.source->Database() : 0, object, s.mode, accuracy, s.selected};
    // Must come after the bow and the key are taken, as both depend on the selected shape. From
    // here on the object is built as if none were selected.
    const AsBuilt_c asBuilt;
    const Like_s like = findThere(object, accuracy, Place_e::Own);
    if (!like) return {};
    constexpr size_t most = 1000;
    // Clearing has to come before the reference into the map is taken, or it would point to
    // nothing.
    if (s.beside.size() >= most) s.beside.clear();
    State_s::Beside_s& known = s.beside[key];
    // Another solid pointer means that the object was rebuilt or is seen with other holes; then
    // the transformed one is made anew.
    if (known.there != like.solid) known = {like.solid, Transform(like.solid, wayBeside(like, *bow))};
    return known.moved;
}

}  // namespace

Solid_t Query_i::sol_create(int object, int accuracy) { return find(object, accuracy, Place_e::Own).solid; }

Like_s FindLike(int object, int accuracy) { return find(object, accuracy, Place_e::Like); }
Solid_t MakeForOnce(int object) { return find(object, 0, Place_e::OwnForOnce).solid; }

Mass_s GetMass(const Like_s& like) {
    Mass_s mass = GetMass(like.solid);
    // The moment is taken about the origin, so a shift adds itself times the volume: volume 2
    // shifted by 10 in x adds 20. The volume stays.
    mass.moment += like.by * mass.volume;
    return mass;
}

bool GetObjectExtrema(int object, geometry::Extrema_c& box) {
    const auto [solid, by] = find(object, 0, Place_e::Like);
    if (!solid) return false;
    box = {};
    const geoTransformation_t system = geometry::Current();
    // Each vertex goes to the current system by itself. Turning a finished box instead would give
    // one that is too wide.
    for (const Vector_c& p : solid->vertices) box.Add(geometry::TransformPoint(system.toLocal, p + by));
    return !box.IsEmpty();
}

// Gets the form without building a solid: from a built entry, then from the two maps of known
// forms, and only then by a description. Empty for an unknown object, unwrapped mode or a part
// with a selected shape.
Form_s FormOfObject(int object, int accuracy) {
    State_s& s = state();
    if (!s.source || accuracy == -5 || s.mode & ModeUnwrapped || selectedShape(object) || !s.source->Modification(object)) return {};
    const Key_s key{s.source->Database(), object, s.mode, accuracy, 0, placeOf(object, 0)};
    if (const auto built = s.byKey.find(key); built != s.byKey.end())
        if (const Entry_s& entry = *built->second; entry.form && isCurrent(entry.madeFrom)) return *entry.form;
    for (const auto* forms : {&s.formOf, &s.olderForms})
        if (const auto known = forms->find(key); known != forms->end() && isCurrent(known->second.madeFrom)) return known->second.form;
    if (!s.building.insert(object).second) return {};
    Body_s body;
    std::vector<int> madeFrom;
    const int circles = s.circles;
    const bool described = describe(key, s.mode, body, madeFrom);
    s.building.erase(object);
    body.accuracy = accuracy;
    const Form_s form = described ? FormOf(body) : Form_s();
    // A body from a circle may lack a cut, so its form is answered but not remembered.
    if (s.circles != circles) return form;
    constexpr size_t most = 400'000;  // some 70 MB: what looks at a whole plant again and again finds all of it
    // Two generations bound the memory without any order of use: at 400'000 the current map
    // becomes the older one and the former older one goes. Lookups try both, so at most 800'000
    // forms are kept.
    if (s.formOf.size() >= most) s.olderForms = std::exchange(s.formOf, {});
    s.formOf[key] = {form, statesOf(std::move(madeFrom), object)};
    return form;
}

bool HasError(int object) { return state().failed.contains(object); }

std::vector<Vector_c> Query_i::sol_face_polygon(const Face_s* face) {
    std::vector<Vector_c> points;
    if (face)
        for (const int v : face->solid->loops[size_t(face->firstLoop)].vertices) points.push_back(face->solid->vertices[size_t(v)]);
    return points;
}

EdgeGeometry_s Query_i::sol_edge(const Edge_s* edge) {
    if (!edge) return {};
    const Solid_c& s = *edge->solid;
    return {s.vertices[size_t(edge->a)], s.vertices[size_t(edge->b)], s.faces[size_t(edge->left)].normal,
            s.faces[size_t(edge->right)].normal, edge->type};
}

// Shapes

namespace {
int addShape(const Shape_s& shape) {
    // Handles are never given out twice, so an old one can't name a later shape or match its
    // entries.
    state().shapes[++state().lastShape] = shape;
    return state().lastShape;
}
}  // namespace

int MakeUndeformed(int part) {
    SolidSource_i* source = state().source;
    return source && source->Modification(part) ? addShape({part, Shape_s::Undeformed, true}) : 0;
}

int MakeAsMade(int part) {
    SolidSource_i* source = state().source;
    Body_s body;
    std::vector<int> madeFrom;
    // The bow comes from the bare body, without cuts or holes. It is copied into the shape and
    // stays the same as long as the handle lives.
    if (!source || !source->Modification(part) || !source->Describe(part, ModeBody, 0, 0, body, madeFrom)) return 0;
    const Bow_c bow(body);
    return bow ? addShape({part, Shape_s::AsMade, true, bow}) : 0;
}

geoMatrix4x3_t WayBesideAsMade(int object) {
    // Has to be asked before AsBuilt_c takes the selection away, without which there is no bow.
    const Bow_c* bow = bowBeside(object);
    if (!bow) return {};
    const AsBuilt_c asBuilt;
    const Like_s like = findThere(object, 0, Place_e::Like);
    return like ? wayBeside(like, *bow) : geoMatrix4x3_t();
}

int MakeUnfolded(int part, bool neutralAxis) {
    SolidSource_i* source = state().source;
    Body_s body;
    std::vector<int> madeFrom;
    // The unfolded body is thrown away; this only finds out whether it works. findThere unfolds
    // again when the solid is asked for.
    if (!source || !source->Modification(part) || !source->Describe(part, state().mode, 0, 0, body, madeFrom) || !Unfold(body, neutralAxis))
        return 0;
    return addShape({part, Shape_s::Unfolded, neutralAxis});
}

bool SelectShape(int handle) {
    if (handle && !state().shapes.contains(handle)) return false;
    state().selected = handle;
    return true;
}

int GetSelectedShape() { return state().selected; }

void ReleaseShape(int handle) {
    State_s& s = state();
    s.shapes.erase(handle);
    if (s.selected == handle) s.selected = 0;
    std::erase_if(s.beside, [handle](const auto& entry) { return entry.first.shape == handle; });
    for (auto entry = s.entries.begin(); entry != s.entries.end();) {
        // Taken before drop, which destroys the entry. Handle 0 must not get there, since it is
        // the shape of all solids as built.
        const auto next = std::next(entry);
        if (handle && entry->key.shape == handle) drop(entry);
        entry = next;
    }
}

bool ExpandCutFaces(int part, int kind, const std::function<void(const Face_s&)>& visitor) {
    SolidSource_i* source = state().source;
    Body_s body;
    std::vector<int> madeFrom;
    if (!source || (kind != 2 && kind != 4) || !source->Describe(part, state().mode, 0, 0, body, madeFrom)) return false;
    const Solid_t solid = GetQueryInterface()->sol_create(part);
    if (!solid) return false;
    // Faces are found by name: a cut with source 12 looks for faces called c12. The set lets
    // several cuts of one source count once, so no face is visited twice.
    std::set<std::string> names;
    for (const Cut_s& cut : body.cuts)
        if ((cut.kind == Cut_s::Fitting) == (kind == 2)) names.insert("c" + std::to_string(cut.source));
    for (const Face_s& face : solid->faces)
        if (names.contains(face.name)) visitor(face);
    return true;
}

}  // namespace solids
