/*
 * Edits the items of cross-section sketches and offers the sketches of the library to the profile
 * catalogs. An edit reads the records of one sketch into a map, alters a copy of it and gives both
 * to Settle, which evaluates the dimensions, solves the constraints and turns the differences into
 * one step of the history. Redo then runs that step for the first time: this is what writes the
 * store and tells the observers, so that edits, undo and redo share one way. The database in use,
 * histories and planes go with the open model, while observers stay for the whole process.
 */
#include "corpa/model/sketches.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/model/transfer.h"
#include "corpa/objects/co_objects.h"
#include "geometry/vector_math.h"
#include "indexa/profile_items.h"
#include "indexa/profile_manager.h"

using model::SketchItems_t;

namespace {

// Reached through perModel, so closing the model puts a fresh one in its place: database 1 is in
// use again, and references got from History or Planes are dead.
struct Sketches_s {
    int database = 1;
    std::map<int, SketchHistory_c> histories;
    std::map<int, PositioningPlanes_c> planes;
};
Sketches_s& sketches() { return model::perModel<Sketches_s>(); }
model::store::Store_c& working() { return model::store::Db(sketches().database); }

std::vector<std::shared_ptr<SketchObserver_i>>& observers() {
    static std::vector<std::shared_ptr<SketchObserver_i>> all;
    return all;
}

// Gives copies: changing them does not touch the store. Unsound geometry goes in the first round,
// so that the second judges constraints by the geometry that is left.
SketchItems_t itemsOf(const model::store::Store_c& database, int sketch) {
    SketchItems_t items;
    for (const int id : database.Children(sketch))
        if (const auto* item = database.Get<db_sketch_item_s>(id)) items[id] = *item;
    // A damaged model may hold constraints of lines that are gone. Nobody here sees them, and they stay in the store.
    for (const bool isGeometry : {true, false})
        std::erase_if(items, [&](const auto& entry) {
            return model::isSketchGeometry(entry.second.kind) == isGeometry && !model::isSketchItemSound(entry.second, items);
        });
    return items;
}

// Decides what Settle writes. Numbers are compared exactly, so even the smallest shift by the
// solver is stored. A field added to the record must be compared here too, or an edit of that
// field alone would count as no change and be lost.
bool differs(const db_sketch_item_s& a, const db_sketch_item_s& b) {
    const auto samePlace = [](const Vector_c& p, const Vector_c& q) { return p.x == q.x && p.y == q.y && p.z == q.z; };
    return a.value != b.value || !std::ranges::equal(a.points, b.points, samePlace) || a.items != b.items || a.handles != b.handles ||
           a.kind != b.kind || a.name != b.name || a.label != b.label || a.formula != b.formula || a.visible != b.visible;
}

void removeItem(SketchItems_t& items, int id) {
    items.erase(id);
    std::erase_if(items, [&](const auto& entry) { return std::ranges::find(entry.second.items, id) != entry.second.items.end(); });
}

// The lowest free number, so gaps are filled: with D1 and D3 taken the result is D2.
std::string freeName(const SketchItems_t& items) {
    int number = 1;
    // Holds number by reference, so each round of the loop asks for the raised one.
    const auto taken = [&](const auto& entry) { return entry.second.name == "D" + std::to_string(number); };
    while (std::ranges::any_of(items, taken)) ++number;
    return "D" + std::to_string(number);
}

// Completes what the user leaves open: the measured value of a dimension and a name for it, the places of what is fixed.
bool complete(db_sketch_item_s& item, const SketchItems_t& items) {
    // Must come first: the lines below look up the items this one refers to, and at() throws for
    // one that is not there.
    if (!model::isSketchItemSound(item, items)) return false;
    if (item.kind == SKETCH_FIXED) item.points = items.at(item.items[0]).points;
    if (!model::isSketchDimension(item.kind)) return true;
    if (item.value == 0 && item.formula.empty()) item.value = model::measuredValue(item, items);
    if (item.name.empty()) item.name = freeName(items);
    return true;
}

// Create compares these words letter by letter, so "Line" finds nothing. A new kind needs a row
// here before Create can make it.
constexpr std::pair<const char*, int> kinds[] = {{"line", SKETCH_LINE},
                                                 {"parallel", SKETCH_PARALLEL},
                                                 {"perpendicular", SKETCH_PERPENDICULAR},
                                                 {"distance", SKETCH_DISTANCE},
                                                 {"horizontal distance", SKETCH_HORIZONTAL_DISTANCE},
                                                 {"vertical distance", SKETCH_VERTICAL_DISTANCE},
                                                 {"coincident", SKETCH_COINCIDENT},
                                                 {"fixed", SKETCH_FIXED},
                                                 {"horizontal", SKETCH_HORIZONTAL},
                                                 {"vertical", SKETCH_VERTICAL},
                                                 {"arc", SKETCH_ARC},
                                                 {"circle", SKETCH_CIRCLE},
                                                 {"radius", SKETCH_RADIUS},
                                                 {"angle", SKETCH_ANGLE},
                                                 {"position x", SKETCH_POSITION_X},
                                                 {"position y", SKETCH_POSITION_Y},
                                                 {"chamfer", SKETCH_CHAMFER}};

}  // namespace

SketchItems_t model::sketchItemsInWork(int sketch) { return sketch ? itemsOf(working(), sketch) : SketchItems_t(); }

// ---- Steps

void SketchHistory_c::Apply(const std::vector<Change_s>& changes, bool forth) {
    model::store::Store_c& database = working();
    for (const auto& [before, after] : changes) {
        // Going back swaps the two sides. Undoing an insertion thus has no now and erases the
        // item; undoing a removal has no old and inserts it again. Settle never records a change
        // with both sides null.
        const Item_t& old = forth ? before : after;
        const Item_t& now = forth ? after : before;
        coSketchItem_c item;
        // After a removal the observers still get the record as it last was.
        item.Record() = now ? *now : *old;
        if (!now)
            database.Erase(old->id);
        else if (database.Find(now->id))
            database.Update(*now);
        else
            database.Insert(item.Record(), sketch);
        // Goes through a copy of the list, so an observer may add or remove observers while it is
        // called. They are told after each single change, when later changes of the same step are
        // not in the store yet.
        for (const auto& observer : std::vector(observers()))
            !now ? observer->OnItemRemoved(item) : old ? observer->OnItemChanged(item) : observer->OnItemAdded(item);
    }
}

bool SketchHistory_c::Undo() {
    if (!CanUndo()) return false;
    // position counts the steps in force, so the last of them is at position - 1. With three
    // steps, undo takes back steps[2] and leaves position at 2, from where Redo runs steps[2]
    // again.
    Apply(steps[--position], false);
    return true;
}

bool SketchHistory_c::Redo() {
    if (!CanRedo()) return false;
    Apply(steps[position++], true);
    return true;
}

// Forgets the steps but leaves the items as they are. Both go together: a position above an empty
// list would let Undo read past its end.
void SketchHistory_c::Clear() {
    steps.clear();
    position = 0;
}

// held is the identifier of the item the user has just changed, which is passed to the solver; 0
// when there is none.
bool SketchService_c::Settle(int sketch, const Items_t& before, Items_t after, int held) {
    // Dimensions come first, since the solver needs the values their formulas yield. So far only
    // the copy has changed, so a refusal leaves store, history and observers untouched.
    if (!model::evaluateDimensions(after, {}) || !model::solveSketch(after, held)) return false;
    std::vector<SketchHistory_c::Change_s> changes;
    const auto copy = [](const db_sketch_item_s& item) { return std::make_shared<const db_sketch_item_s>(item); };
    for (const auto& [id, item] : before)
        if (!after.contains(id)) changes.push_back({copy(item), nullptr});
    // Goes through all items, not just the edited one, because the solver may have moved others.
    // They join the same step, so one undo puts everything back.
    for (const auto& [id, item] : after) {
        const auto old = before.find(id);
        if (old == before.end())
            changes.push_back({nullptr, copy(item)});
        else if (differs(old->second, item))
            changes.push_back({copy(old->second), copy(item)});
    }
    // An edit without effect succeeds but makes no step, and what was undone can still be redone.
    if (changes.empty()) return true;
    SketchHistory_c& history = History(sketch);
    // A new edit drops what was undone: of five steps with two taken back, three stay and the new
    // one becomes the fourth.
    history.steps.resize(history.position);
    history.steps.push_back(std::move(changes));
    return history.Redo();
}

// ---- Items

void SketchService_c::UseDatabase(int number) { sketches().database = number == 2 ? 2 : 1; }

// The item is a copy; changes to it reach the store through ItemChanged. One that belongs to
// another sketch counts as unknown.
std::shared_ptr<coSketchItem_c> SketchService_c::Find(int sketch, int id) {
    const auto* record = working().Get<db_sketch_item_s>(id);
    if (!record || working().Find(id)->father != sketch) return nullptr;
    auto item = std::make_shared<coSketchItem_c>();
    item->Record() = *record;
    return item;
}

int SketchService_c::GetItemType(int id) {
    const auto* item = working().Get<db_sketch_item_s>(id);
    return item ? item->kind : 0;
}

std::shared_ptr<coSketchItem_c> SketchService_c::Create(const std::string& kind) {
    const auto* found = std::ranges::find(kinds, kind, &std::pair<const char*, int>::first);
    if (found == std::end(kinds)) return nullptr;
    auto item = std::make_shared<coSketchItem_c>();
    item->Record().kind = found->second;
    return item;
}

// Works on a copy of the record, so after a refusal the caller's item is as it was, without
// identifier or measured value.
bool SketchService_c::Insert(coSketchItem_c& item, int sketch) {
    if (!working().Get<db_sketch_s>(sketch)) return false;
    const Items_t before = itemsOf(working(), sketch);
    db_sketch_item_s record = item.Record();
    if (!complete(record, before)) return false;
    // Needed before solving, as the map is keyed by it.
    record.id = working().NextId();
    record.sketch = sketch;
    Items_t after = before;
    after[record.id] = record;
    if (!Settle(sketch, before, std::move(after), 0)) return false;
    // Read back because the solver may have moved the item while fitting it in.
    item.Record() = *working().Get<db_sketch_item_s>(record.id);
    return true;
}

bool SketchService_c::Remove(coSketchItem_c& item, int sketch) {
    const Items_t before = itemsOf(working(), sketch);
    Items_t after = before;
    removeItem(after, item.Record().id);
    // The same size means that there was nothing to remove. Otherwise the item and the constraints
    // about it go in one step: a line with two constraints makes three changes, and one undo
    // brings back all three.
    return after.size() < before.size() && Settle(sketch, before, std::move(after), 0);
}

bool SketchService_c::ItemChanged(coSketchItem_c& item, int sketch) {
    const Items_t before = itemsOf(working(), sketch);
    Items_t after = before;
    const int id = item.Record().id;
    // Soundness is judged against the items as stored. Unlike Insert, nothing is completed here: a
    // dimension set to 0 is not replaced by its measured value.
    if (!before.contains(id) || !model::isSketchItemSound(item.Record(), before)) return false;
    after[id] = item.Record();
    if (!Settle(sketch, before, std::move(after), id)) return false;
    item.Record() = *working().Get<db_sketch_item_s>(id);
    return true;
}

// Looks through the whole database, so an item of another sketch goes to ItemChanged, which
// refuses it, and is not inserted a second time.
bool SketchService_c::Execute(coSketchItem_c& item, int sketch) {
    return working().Find(item.Record().id) ? ItemChanged(item, sketch) : Insert(item, sketch);
}

void SketchService_c::AddObserver(std::shared_ptr<SketchObserver_i> observer) {
    if (!observer) return;
    // The one replaced loses its place: the new one is called last.
    RemoveObserver(observer->GetName());
    observers().push_back(std::move(observer));
}

void SketchService_c::RemoveObserver(const std::string& name) {
    std::erase_if(observers(), [&](const auto& observer) { return observer->GetName() == name; });
}

// Made on first use. References into a map stay good when other sketches are added, so Settle and
// callers may hold on to them while the model is open.
SketchHistory_c& SketchService_c::History(int sketch) { return sketches().histories.try_emplace(sketch, sketch).first->second; }
PositioningPlanes_c& SketchService_c::Planes(int sketch) { return sketches().planes.try_emplace(sketch, sketch).first->second; }

// ---- Many items: all are of one sketch

template <class Image>
Ids_t SketchService_c::CopyOf(const Ids_t& ids, Image image) {  // with the constraints that are only about them
    // The first identifier decides the sketch. Others that are not in it are passed over, and one
    // given twice is still copied once.
    const model::store::Object_s* first = ids.empty() ? nullptr : working().Find(ids.front());
    if (!first) return {};
    const Items_t before = itemsOf(working(), first->father);
    Items_t after = before;
    std::map<int, int> copies;
    for (const bool geometry : {true, false})
        for (const auto& [id, item] : before) {
            const bool chosen = std::ranges::find(ids, id) != ids.end();
            const auto isCopied = [&](int other) { return copies.contains(other); };
            if (model::isSketchGeometry(item.kind) != geometry || (geometry ? !chosen : !std::ranges::all_of(item.items, isCopied)))
                continue;
            db_sketch_item_s copy = item;
            // Nothing is stored before Settle, so this relies on NextId giving another number at
            // each call.
            copy.id = copies[id] = working().NextId();
            // A fixed constraint keeps places of its own, see complete(). Left where they were,
            // they would tie the copy to the place of the original.
            if (geometry || item.kind == SKETCH_FIXED) std::ranges::transform(copy.points, copy.points.begin(), image);
            for (int& other : copy.items) other = copies[other];
            if (!copy.name.empty()) {
                copy.formula = copy.name;  // follows the original
                // Searches after, which holds the copies made so far; before would give the same
                // name twice. Copying D1 and D2 yields D3 with the formula D1 and D4 with the
                // formula D2.
                copy.name = freeName(after);
            }
            after[copy.id] = std::move(copy);
        }
    // Stays empty when the solver refuses. Otherwise it lists copied constraints too, in the order
    // of the originals' identifiers and not in that of ids.
    Ids_t made;
    if (!copies.empty() && Settle(first->father, before, std::move(after), 0))
        for (const auto& [id, copy] : copies) made.push_back(copy);
    return made;
}

template <class Image>
bool SketchService_c::Change(const Ids_t& ids, Image image) {
    const model::store::Object_s* first = ids.empty() ? nullptr : working().Find(ids.front());
    if (!first) return false;
    const int sketch = first->father;
    const Items_t before = itemsOf(working(), sketch);
    Items_t after = before;
    // Stricter than CopyOf: one identifier from elsewhere refuses the whole change. Constraints
    // are accepted but not moved themselves, and an item listed twice is moved twice.
    for (const int id : ids) {
        const auto found = after.find(id);
        if (found == after.end()) return false;
        if (model::isSketchGeometry(found->second.kind)) std::ranges::transform(found->second.points, found->second.points.begin(), image);
    }
    return Settle(sketch, before, std::move(after), ids.front());
}

Ids_t SketchService_c::Copy(const Ids_t& ids, const Vector_c& by) {
    return CopyOf(ids, [&](const Vector_c& p) { return p + by; });
}

bool SketchService_c::Move(const Ids_t& ids, const Vector_c& by) {
    return Change(ids, [&](const Vector_c& p) { return p + by; });
}

// Turns from x towards y: around (10, 0) by a right angle, (15, 0) has d = (5, 0), which becomes
// (0, 5), so the point lands on (10, 5).
bool SketchService_c::Rotate(const Ids_t& ids, const Vector_c& centre, double radians) {
    const double c = std::cos(radians), s = std::sin(radians);
    return Change(ids, [&](const Vector_c& p) {
        const Vector_c d = p - centre;
        return centre + Vector_c{c * d.x - s * d.y, s * d.x + c * d.y, 0};
    });
}

Ids_t SketchService_c::Mirror(const Ids_t& ids, const Vector_c& a, const Vector_c& b) {
    const Vector_c axis = geometry::Normalised({b.x - a.x, b.y - a.y, 0});
    // A normalised direction has length 1, so this catches a and b at the same place, which give
    // no axis.
    if (geometry::Length(axis) < 0.5) return {};
    // Twice the part along the axis less the whole keeps that part and reverses the one across.
    // With the x axis through the origin, (3, 4) gives (6, 0) - (3, 4) = (3, -4).
    return CopyOf(ids, [&](const Vector_c& p) { return a + axis * (2 * geometry::Dot(p - a, axis)) - (p - a); });
}

Ids_t PositioningPlanes_c::Get() const {
    Ids_t ids;
    for (const auto& [id, item] : itemsOf(working(), sketch))
        if (item.kind == SKETCH_POSITION_X || item.kind == SKETCH_POSITION_Y) ids.push_back(id);
    return ids;
}

bool PositioningPlanes_c::Create(int direction, double coordinate) {
    if (direction != SKETCH_POSITION_X && direction != SKETCH_POSITION_Y) return false;
    coSketchItem_c line;
    line.Record().kind = direction;
    // The coordinate stands in both x and y, so the point fits either direction: 250 gives (250,
    // 250, 0).
    line.Record().points = {{coordinate, coordinate, 0}};
    return model::Model_i::Get()->Sketches().Insert(line, sketch);
}

// ---- Stored sketches as cross sections of profiles

namespace model {

namespace {

int sketchNamed(const store::Store_c& database, const std::string& name) {
    for (const int id : database.Ids(DB_SKETCH))
        if (database.Get<db_sketch_s>(id)->name == name) return id;
    return 0;
}

// Answers from the library whatever UseDatabase has chosen. Values given for a profile change only
// a copy of the items, never the stored sketch.
class Source_c : public ::catalogs::SketchSource_i {
    bool GetOutlines(const std::string& name, std::span<const ::catalogs::ProfileValue_s> values,
                     ::catalogs::Outlines_t& outlines) override {
        SketchItems_t items = itemsOf(db(store::DB_LIBRARY), sketchNamed(db(store::DB_LIBRARY), name));
        std::map<std::string, double> given;
        for (const auto& value : values) given[value.name] = value.value;
        int drawnOuter = 0, outer = 0;
        // Has to run before the given values are applied: it notes which outline is the outer one
        // as drawn.
        sketchOutlines(items, &drawnOuter);
        if (!evaluateDimensions(items, given) || !solveSketch(items)) return false;
        outlines = sketchOutlines(items, &outer);
        // Values can turn a section inside out. A tube drawn 100 wide with a hole of 80 is refused
        // when the hole is given 120, as the other outline is then the outer one. outlines has
        // been filled by then, so callers must go by the result.
        const bool hasRoom = outlines.size() < 2 || (outer == drawnOuter && areSketchHolesInside(items));  // for its holes
        return !outlines.empty() && hasRoom;
    }
    bool GetParameters(const std::string& name, std::vector<pdbProfileParameter_t>& parameters) override {
        constexpr int length = 10, angle = 1;  // quantities
        const int id = sketchNamed(db(store::DB_LIBRARY), name);
        if (!id) return false;
        const std::vector<std::string>& wanted = db(store::DB_LIBRARY).Get<db_sketch_s>(id)->dimensions;
        std::vector<std::pair<size_t, pdbProfileParameter_t>> found;  // by place in the name
        for (const auto& [itemId, item] : itemsOf(db(store::DB_LIBRARY), id)) {
            // Equals wanted.size() for a name that is not listed. With "h" and "b" wanted, b gets
            // 1, h gets 0 and others get 2, which leaves them out. Without a list, visible
            // dimensions that have no formula are taken.
            const size_t place = static_cast<size_t>(std::ranges::find(wanted, item.name) - wanted.begin());
            if (!isSketchDimension(item.kind) || (wanted.empty() ? !item.visible || !item.formula.empty() : place == wanted.size()))
                continue;
            found.push_back({place, {item.name, item.label, item.name, item.kind == SKETCH_ANGLE ? angle : length, item.value, {}}});
        }
        // Without a list each place is 0; being stable, the sort then keeps the order of the
        // identifiers.
        std::ranges::stable_sort(found, {}, &std::pair<size_t, pdbProfileParameter_t>::first);
        parameters.clear();
        for (auto& [place, parameter] : found) parameters.push_back(std::move(parameter));
        return true;
    }
    bool FindSketch(const std::string& name, int& sketch, int& version) override {
        const int id = sketchNamed(db(store::DB_LIBRARY), name);
        if (!id) return false;
        sketch = id;
        version = Model_i::Get()->GetVersion(id);
        return true;
    }
};

}  // namespace

// The source is static because the catalogs are given its address.
void offerSketches() {
    static Source_c source;
    ::catalogs::SetSketchSource(&source);
}

// Brings the catalogs in line with the library: sections whose sketch is gone are removed first,
// then sketches with a free name are added. A name held by a profile that is not sketched is left
// alone, and a sketched one is replaced only when the library's revision differs from that of the
// last run.
void OfferStoredSketches() {
    static uint64_t offered = 0;
    ::catalogs::ProfileManager_i* const profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    const store::Store_c& library = store::Db(store::DB_LIBRARY);
    const Ids_t sketches = library.Ids(DB_SKETCH);
    const auto isStored = [&](const std::string& name) {
        return std::ranges::any_of(sketches, [&](int id) { return library.Get<db_sketch_s>(id)->name == name; });
    };
    if (!profiles) return;
    for (const auto& [name, kind] : profiles->ListProfiles(1))
        if (profiles->IsSketchedProfile(name) && !isStored(name)) profiles->RemoveCrossSection(name, false);
    for (const int id : sketches) {
        const std::string& name = library.Get<db_sketch_s>(id)->name;
        const bool isFree = profiles->IsNameFree(name);
        if (isFree || (library.Revision() != offered && profiles->IsSketchedProfile(name)))
            profiles->ReplaceCrossSectionWithSketch(id, name);
    }
    offered = library.Revision();
}

void openCatalogs(const std::string& modelFolder) {
    ::catalogs::OpenCatalogs(modelFolder);
    // Needs the opened catalogs. NotifySaved follows last, so that it comes after the changes made
    // by this call.
    OfferStoredSketches();
    if (auto* profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager()) profiles->NotifySaved();
}

// One service is enough for all models, as it has no data of its own.
SketchService_c& ModelDefinitions_i::Sketches() {
    static SketchService_c service;
    return service;
}

bool ModelDefinitions_i::CopySketchBetweenStores(int sketch, int from, int to) {
    const auto* original = from == to ? nullptr : db(from).Get<db_sketch_s>(sketch);
    if (!original || (to != store::DB_MODEL && to != store::DB_LIBRARY)) return false;
    // Kept only at the very end, so that erasing the old items and bringing in the new ones count
    // as one whole.
    store::SavePoint_c whole(db().Journal());
    db_sketch_s copy = *original;
    copy.id = sketchNamed(db(to), original->name);  // profiles know it by its identifier, which stays
    const Ids_t old = copy.id ? db(to).Children(copy.id) : Ids_t();
    for (auto id = old.rbegin(); id != old.rend(); ++id) db(to).Erase(*id);
    const int target = copy.id ? copy.id : db(to).Insert(copy);
    Transfer_s t{db(from), db(to), {}, [](int) { return 0; }, true, {}, {{sketch, target}}, {}, {}};
    if (!target || !db(to).Update(copy) || !transfer(t, db(from).Children(sketch))) return false;
    // FindSketch reports this number, so a profile made from the sketch can be told from its new
    // state.
    SetVersion(target, GetVersion(target) + 1);
    whole.Keep();
    return true;
}

}  // namespace model
