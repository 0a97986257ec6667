/*
 * Keeps the content of drawable layers and serves it through numbered interfaces: model objects,
 * bars and bolts in one class, library objects with placed instances in another, flat symbols in a
 * third. Interface calls change tables of objects, looks and states, and report the affected box
 * through Changed, while Find, Get, IndexesOf and LookOf read the same tables for drawing. Each
 * layer keeps its octree, its index members and its objects in step, so a change of geometry or
 * place has to reach all three. Old boxes are reported before a change and new ones after it.
 * Calls that change something return 0 on success and a nonzero code when refused.
 */
#include "lumora/layers.h"

#include <cmath>
#include <numbers>

#include "lumora/kit.h"

namespace lumora {

// Returns the look stored for exactly this style, material and state, adding it if need be. A new
// one starts as a copy of what Find gives, so a first change to state 5 keeps the colours of state
// 0. From then on the two are separate: later changes to state 0 no longer reach state 5.
Look_s& Looks_c::Make(int style, int material, int state) {
    // The material comes first in the key, though it is the second parameter here and in Find;
    // both must build the key in the same order.
    const std::array<int, 3> key{material, style, state};
    if (const auto found = looks.find(key); found != looks.end()) return found->second;
    const Look_s* before = Find(style, material, state);
    // The right side is evaluated before looks[key] adds the entry, so the copy is taken from the
    // table as Find saw it.
    return looks[key] = before ? *before : Look_s{};
}

// Falls back from a state without a look of its own to state 0 of the same style and material.
// Null means that neither exists, and callers then use a default Look_s.
const Look_s* Looks_c::Find(int style, int material, int state) const {
    auto found = looks.find({material, style, state});
    if (found == looks.end() && state != 0) found = looks.find({material, style, 0});
    return found == looks.end() ? nullptr : &found->second;
}

// Gives the look to draw with, as a copy, so that the highlight never gets into the table. State
// 100 without a look of its own gives the look of state 0 with isHighlighted set; state 99 gives
// it without.
Look_s Looks_c::See(int style, int material, int state) const {
    const Look_s* found = Find(style, material, state);
    Look_s look = found ? *found : Look_s{};
    look.isHighlighted = state >= 100;
    return look;
}

// An unknown set and an object that is not listed both count as state 0. SetObjectStates relies on
// this: it erases an entry instead of storing 0.
int Looks_c::StateOf(int stateSet, int object) const {
    const auto set = stateSets.find(stateSet);
    if (set == stateSets.end()) return 0;
    const int* found = set->second.Find(object);
    return found ? *found : 0;
}

namespace {

// The operations on styles, states and materials, for each of the interfaces that have them. Owner: hasObject(int) for states,
// materialOf(int) for materials, redraw(int) and redrawUsers(int) of the two, and the looks.
template <class Interface, class Owner>
class LooksOf_c : public Interface {
public:
    // Only the reference is stored, so the interfaces can be constructed inside their owner before
    // the tables declared after them.
    explicit LooksOf_c(Owner& o) : owner(o) {}

    int CreateStyle(int* style, const char*, int) override {
        // Numbers are counted up and not reused after a deletion, so an old number cannot come to
        // mean a newer style.
        owner.looks.styles.insert(*style = ++owner.looks.styleCount);
        return 0;
    }
    int DeleteStyle(int style) override { return owner.looks.styles.erase(style) ? changed() : 1; }
    int CreateStateSet(int* stateSet) override {
        // The subscript alone creates the empty set; without it SetObjectStates and GetObjectState
        // would refuse the new number.
        owner.looks.stateSets[*stateSet = ++owner.looks.stateSetCount];
        return 0;
    }
    // Goes on after an unknown object: the others still get the state, and the result is 1 if at
    // least one was unknown. Only objects whose state really differs are redrawn.
    int SetObjectStates(int stateSet, int count, const int* objects, int state) override {
        const auto set = owner.looks.stateSets.find(stateSet);
        if (set == owner.looks.stateSets.end()) return 1;
        int failed = 0;
        // A negative count becomes an empty list.
        for (const int object : DxSpan<const int>(objects, std::max(count, 0)))
            if (!owner.hasObject(object)) {
                failed = 1;
            } else if (owner.looks.StateOf(stateSet, object) != state) {
                // State 0 is kept as no entry, so a set holds just the objects that differ from
                // the normal state. The casts give both branches the same type.
                state == 0 ? void(set->second.Erase(object)) : void(set->second[object] = state);
                owner.redraw(object);
            }
        return failed;
    }
    int GetObjectState(int stateSet, int object, int* state) override {
        if (!owner.looks.stateSets.contains(stateSet) || !owner.hasObject(object)) return 1;
        *state = owner.looks.StateOf(stateSet, object);
        return 0;
    }
    // In the library layer the number is that of a library object, not of an instance, whereas the
    // state calls take instances. redrawUsers covers the difference: it redraws the object itself
    // or all instances that show it.
    int SetObjectMaterial(int object, int material) override {
        int* place = owner.materialOf(object);
        if (!place || !owner.looks.materials.contains(material)) return 1;
        // From here on a change to this material's look causes a redraw, see set. This is noted
        // even if the object already had the material.
        owner.looks.usedMaterials.insert(material);
        if (std::exchange(*place, material) != material) owner.redrawUsers(object);
        return 0;
    }
    int GetObjectMaterial(int object, int* material) override {
        const int* place = owner.materialOf(object);
        if (!place) return 1;
        *material = *place;
        return 0;
    }
    int CreateMaterial(int* material, const char*, int) override {
        owner.looks.materials.insert(*material = ++owner.looks.materialCount);
        return 0;
    }
    int SetColourA(int style, int material, int state, DxColour_s c) override { return set(style, material, state, &Look_s::a, c); }
    int GetColourA(int style, int material, int state, DxColour_s* c) override { return get(style, material, state, &Look_s::a, c); }
    int SetColourB(int style, int material, int state, DxColour_s c) override { return set(style, material, state, &Look_s::b, c); }
    int GetColourB(int style, int material, int state, DxColour_s* c) override { return get(style, material, state, &Look_s::b, c); }
    int SetMode(int style, int material, int state, int mode) override {
        // Exactly one of the four bits must be given; a combination such as 3 is refused, and so
        // is 0.
        return mode == 1 || mode == 2 || mode == 4 || mode == 8 ? set(style, material, state, &Look_s::mode, mode) : 1;
    }
    int SetSwitch(int style, int material, int state, char which, bool on) override {
        if (which < 'A' || which > 'H' || !owner.looks.materials.contains(material)) return 1;
        uint8_t& switches = owner.looks.Make(style, material, state).switches;
        // 'A' is bit 0 and 'H' is bit 7, so 'C' gives 1 << 2 = 4.
        const uint8_t bit = uint8_t(1 << (which - 'A'));
        switches = on ? switches | bit : switches & ~bit;
        return 0;  // none of them is seen
    }
    // Reads back the switch 'H' only. As the value has eight bits, the shift by 7 leaves 0 or 1:
    // 0x81 gives 1, 0x7F gives 0.
    int GetMaterialFlag(int style, int material, int state, int* flag) override {
        uint8_t switches;
        if (get(style, material, state, &Look_s::switches, &switches) != 0) return 1;
        *flag = switches >> 7;
        return 0;
    }

protected:
    // Reports the whole layer, without a box, because a style or look may apply to objects
    // anywhere in it. Returns 0 so that callers can return it directly.
    int changed() {
        owner.Changed();
        return 0;
    }
    // Writes one field of a look, chosen by a pointer to member, for an existing material and
    // style. The entry is made even if the value turns out to be the same.
    template <class T>
    int set(int style, int material, int state, T Look_s::*part, T value) {
        if (!owner.looks.materials.contains(material) || !owner.looks.styles.contains(style)) return 1;
        // exchange stores the new value and returns the old one, so storing and comparing take a
        // single lookup.
        const bool isNew = std::exchange(owner.looks.Make(style, material, state).*part, value) != value;
        // A look of a material that no object was given yet cannot change the picture. This keeps
        // the setting up of many materials from causing redraws.
        return isNew && owner.looks.usedMaterials.contains(material) ? changed() : 0;
    }
    // The counterpart of set. A state without a look reads as state 0, and without that as the
    // default, so a value comes back even if nothing was ever set; only an unknown material or
    // style fails.
    template <class T>
    int get(int style, int material, int state, T Look_s::*part, T* value) {
        if (!owner.looks.materials.contains(material) || !owner.looks.styles.contains(style)) return 1;
        const Look_s* look = owner.looks.Find(style, material, state);
        *value = (look ? *look : Look_s{}).*part;
        return 0;
    }
    Owner& owner;
};

// Model objects, bars and bolts.
class ObjectLayer_c final : public Layer_c {
public:
    ObjectLayer_c(Context_s& c, int h, int k) : Layer_c(c, h, k) {
        // Layers of kind 5 have no calls to make indexes, so their single one must exist before
        // create attaches the first bar to it.
        if (kind == 5) indexes[ownIndex];
    }

    // Kind 7 answers to two numbers: 4 for building objects and 7 for its own interface. Kinds 4
    // and 5 answer only to their own number.
    IDxInterface* GetInterface(int asked) override {
        if (asked == 4 && (kind == 4 || kind == 7)) return &objectsInterface;
        if (asked == 5 && kind == 5) return &barsInterface;
        return asked == 7 && kind == 7 ? &boltsInterface : nullptr;
    }

    // The tree holds every object that was given geometry, attached or not, so a result may have
    // an empty IndexesOf.
    std::vector<int> Find(const Volume_s& volume, const Pixels_s&) const override { return tree.Find(volume); }
    std::vector<int> All() const override {
        std::vector<int> all;
        all.reserve(objects.Size());
        objects.Each([&](int object, const Object_s& content) {
            // An object exists from CreateObject on, but has nothing to show until its geometry is
            // set.
            if (content.geometry) all.push_back(object);
        });
        return all;
    }
    Item_s Get(int object, const Pixels_s&) const override {
        const Object_s* found = objects.Find(object);
        if (!found || !found->geometry) return {};
        // The placement stays empty because the geometry is stored where it lies in the model;
        // only library instances need one.
        return {found->geometry, {}, found->geometry.box, found->material};
    }
    // The span looks into a shared list in indexLists. Lists are neither changed nor removed
    // there, so it stays valid when the object is attached elsewhere or deleted.
    DxSpan<const int> IndexesOf(int object) const override {
        const Object_s* found = objects.Find(object);
        if (!found || !found->indexes) return {};
        return *found->indexes;
    }
    std::vector<int> Indexes() const override {
        std::vector<int> all;
        for (const auto& [index, content] : indexes) all.push_back(index);
        return all;
    }
    Box_t IndexBox(int index) override {
        // The members must all exist in objects, because the result of Find is not tested. remove
        // keeps this true by taking an object out of its indexes before erasing it.
        return indexes[index].Box([this](int object) { return objects.Find(object)->geometry.box; });
    }
    Look_s LookOf(int object, int style, int stateSet) const override {
        const Object_s* found = objects.Find(object);
        return found ? looks.See(style, found->material, looks.StateOf(stateSet, object)) : Look_s{};
    }
    int FirstStyle() const override { return looks.styles.empty() ? 0 : *looks.styles.begin(); }

    bool hasObject(int object) const { return objects.Contains(object); }
    // The object must exist; callers test that first.
    void redraw(int object) { redraw(*objects.Find(object)); }
    // An object here is shown only by itself, so it is its own single user.
    void redrawUsers(int object) { redraw(object); }
    int* materialOf(int object) {
        Object_s* found = objects.Find(object);
        return found ? &found->material : nullptr;
    }
    Looks_c looks;

private:
    using Indexes_t = std::vector<int>;
    struct Object_s {
        Geometry_s geometry;
        const Indexes_t* indexes = nullptr;  // one list for all objects that lie in the same ones; null: none
        int material = 0;
    };

    struct Named_s {
        int object;  // numbers are not given again: a deleted one is not found
        DxPoint_s place;
    };

    // An object in no index is not shown, so there is nothing to report. Callers must therefore
    // redraw before they take an object out of its last index and after they put it into its
    // first.
    void redraw(const Object_s& o) {
        if (o.indexes) Changed(o.geometry.box);
    }

    // Makes the geometry of a named object again at another place by shifting centre and box; the
    // shape is passed on as it is. If the first one was named at x = 1 and the new place is x = 4,
    // all shifts by 3, and a box from 0 to 2 becomes 3 to 5.
    Geometry_s moved(const Named_s& named, const DxPoint_s& place) const {  // none: it is gone
        const Object_s* first = objects.Find(named.object);
        if (!first || !first->geometry) return {};
        const Geometry_s& like = first->geometry;
        const DxPoint_s by = place - named.place;
        return {like.centre + by, {like.box.min + by, like.box.max + by}, like.shape};
    }

    // Bars go straight into the layer's own index; objects of the other kinds stay in none until
    // AttachObject.
    int create() {
        objects[++lastObject];
        if (kind == 5) attach(ownIndex, lastObject);
        return lastObject;
    }

    // The index and the object must exist and the object must not be in the index yet, or its
    // number would be listed twice. AttachObject asks isIn first.
    void attach(int index, int object) {
        indexes[index].Add(object);
        Object_s& o = objects[object];
        // Works on a copy, since the old list may belong to other objects too.
        Indexes_t now = o.indexes ? *o.indexes : Indexes_t();
        now.push_back(index);
        // insert returns the equal list if there is one and otherwise the new one. The address can
        // be kept because the elements of a std::set do not move.
        o.indexes = &*indexLists.insert(std::move(now)).first;
        redraw(o);
    }

    // Changes the object's side only. The caller has to take it out of the index's members, or
    // drop the index altogether as DeleteIndex does. The object must be in at least one index.
    void leave(int index, int object) {
        Object_s& o = objects[object];
        Indexes_t now = *o.indexes;
        std::erase(now, index);
        // Null stands for no index, not an empty list, because redraw and isIn test the pointer.
        o.indexes = now.empty() ? nullptr : &*indexLists.insert(std::move(now)).first;
    }

    bool isIn(int index, int object) const {
        const Object_s* o = objects.Find(object);
        return o && o->indexes && std::ranges::count(*o->indexes, index);
    }

    // Searches instead of using the subscript, which would create an index for an unknown number.
    Members_c* contentOf(int index) {
        const auto found = indexes.find(index);
        return found == indexes.end() ? nullptr : &found->second;
    }

    // Replaces the geometry of an existing object and brings the tree and the indexes in line with
    // its new box. Redrawing on both sides of the change clears the old place and draws the new
    // one.
    void setGeometry(int object, Geometry_s geometry) {
        Object_s& o = objects[object];
        redraw(o);
        o.geometry = std::move(geometry);
        tree.Insert(object, o.geometry.box);
        for (const int index : IndexesOf(object)) indexes[index].Moved(object);
        redraw(o);
    }

    // Takes the object out of everything that refers to it by number, and out of objects last,
    // since redraw and IndexesOf still need its entry. Names in shapes and bars may remain: moved
    // finds that the object is gone.
    int remove(int object) {
        const Object_s* found = objects.Find(object);
        if (!found) return 1;
        redraw(*found);
        for (const int index : IndexesOf(object)) indexes[index].Remove(object);
        for (auto& [set, states] : looks.stateSets) states.Erase(object);
        tree.Remove(object);
        builders.erase(object);
        objects.Erase(object);
        return 0;
    }

    struct ObjectsInterface_c final : LooksOf_c<IDxLayerInterfaceBramixObjects, ObjectLayer_c> {
        using LooksOf_c::LooksOf_c;
        int Version() override { return 4; }
        int CreateIndex(int* index) override {
            *index = ++owner.context.lastIndex;
            owner.indexes[*index];
            owner.context.indexes[*index] = std::make_unique<Index_c>(owner, *index);
            return 0;
        }
        int DeleteIndex(int index) override {
            const Members_c* content = owner.contentOf(index);
            if (!content) return 1;
            for (const int object : content->All()) {
                // Must come before leave: an object without any index left is no longer reported
                // by redraw.
                owner.redraw(object);
                owner.leave(index, object);
            }
            // Dropping the whole member list at once replaces a Remove for each object.
            owner.indexes.erase(index);
            owner.context.indexes.erase(index);
            return 0;
        }
        int AttachObject(int index, int object) override {
            if (!owner.contentOf(index) || !owner.hasObject(object)) return 1;
            // Attaching twice is no error and changes nothing.
            if (!owner.isIn(index, object)) owner.attach(index, object);
            return 0;
        }
        int DetachObject(int index, int object) override {
            // Also covers an unknown index or object, as isIn is false for both.
            if (!owner.isIn(index, object)) return 1;
            owner.redraw(object);
            owner.leave(index, object);
            owner.indexes[index].Remove(object);
            return 0;
        }
        int CreateObject(int* object) override {
            *object = owner.create();
            return 0;
        }
        int AddTriangle(int object, const DxPoint_s p[3], const DxPoint_s n[3]) override {
            return add(object, [&](Builder_c& b) { return b.Triangle(p, n); });
        }
        int AddEdge(int object, DxPoint_s a, DxPoint_s b, DxPoint_s n1, DxPoint_s n2) override {
            return add(object, [&](Builder_c& builder) { return builder.Line(Line_s::Edge, a, b, n1, n2); });
        }
        int AddCreaseEdge(int object, DxPoint_s a, DxPoint_s b, DxPoint_s n1, DxPoint_s n2) override {
            return add(object, [&](Builder_c& builder) { return builder.Line(Line_s::Crease, a, b, n1, n2); });
        }
        int AddLine(int object, DxPoint_s a, DxPoint_s b) override {
            return add(object, [&](Builder_c& builder) { return builder.Line(Line_s::Plain, a, b); });
        }
        // Takes the points in pairs, one straight piece for each pair: a count of 5 gives pieces
        // 0-1 and 2-3 and leaves the last point out.
        int AddTubes(int object, int count, const DxPoint_s* points, double radius) override {
            int failed = 0;
            for (int i = 1; i < count; i += 2)
                failed |= add(object, [&](Builder_c& b) { return b.Stick(points[i - 1], points[i], radius); });
            return failed;
        }
        int Compile(int object) override {
            if (!owner.hasObject(object)) return 1;
            // extract takes the builder out of the table, so later additions start from nothing
            // and the next Compile replaces the geometry. With nothing waiting, the old geometry
            // stays and the call succeeds.
            if (auto builder = owner.builders.extract(object)) owner.setGeometry(object, builder.mapped().Finish(true));
            return 0;
        }
        // Builds even if part of the mesh was refused. The error of adding is returned in
        // preference to that of building.
        int CreateCompiledObject(int object, const DxMesh_s& mesh) override {
            const int failed = add(object, [&](Builder_c& b) { return b.Mesh(mesh); });
            const int notBuilt = Compile(object);  // what is good of it
            return failed ? failed : notBuilt;
        }
        int DeleteObject(int object) override { return owner.remove(object); }

        // Remembers an object under a key so that TakeOverShape can copy it to other places. The
        // same key given again points to the newer object.
        int NameShape(int object, const DxShape_s& shape) override {
            if (!owner.hasObject(object) || !IsUsable(shape.place)) return 1;
            // Names of deleted objects are swept out only when the table has grown well beyond the
            // number of objects, so not each call pays for a full pass. With 500 objects the sweep
            // starts above 2000 names.
            if (owner.shapes.size() > 2 * owner.objects.Size() + 1000)
                std::erase_if(owner.shapes, [&](const auto& named) { return !owner.hasObject(named.second.object); });
            owner.shapes.insert_or_assign(shape.key, Named_s{object, shape.place});
            return 0;
        }
        // A result of 10 means that nothing was taken over and the object is unchanged. On success
        // the name still refers to the first object, so once that is deleted the key is of no more
        // use, even if copies live on.
        int TakeOverShape(int object, const DxShape_s& shape) override {
            const auto named = owner.shapes.find(shape.key);
            if (named == owner.shapes.end() || !owner.hasObject(object) || !IsUsable(shape.place)) return 10;
            auto geometry = owner.moved(named->second, shape.place);
            if (!geometry) {
                // The named object is gone or has no geometry, so the entry cannot serve and is
                // dropped.
                owner.shapes.erase(named);
                return 10;
            }
            owner.setGeometry(object, std::move(geometry));
            return 0;
        }

        template <class Add>
        int add(int object, Add&& addTo) {
            if (!owner.hasObject(object)) return 1;
            // The subscript starts a builder with the first piece. What is added waits there,
            // unseen, until Compile.
            return addTo(owner.builders[object]) ? 0 : 10;
        }
    } objectsInterface{*this};

    struct BarsInterface_c final : LooksOf_c<IDxLayerInterfaceBramixRebar, ObjectLayer_c> {
        using LooksOf_c::LooksOf_c;
        int Version() override { return 5; }
        // Bars of the same form are built once: a later one takes over the geometry of the first,
        // shifted to its own start. The object number is given out only when geometry exists, so a
        // refused bar leaves no empty object behind.
        int CreateBar(int* object, int, double radius, int count, const DxPoint_s* points, const double* bendRadii) override {
            if (count < 2 || !std::all_of(points, points + count, IsUsable)) return 10;
            constexpr double cell = 1e-8;
            // The key is made of whole numbers of cells, since floating values that differ by tiny
            // rounding errors would not compare equal. A radius of 0.008 becomes 800000.
            std::vector<int64_t> form{std::llround(radius / cell)};
            for (int i = 0; i < count; ++i) {
                // Relative to the first point, so that the same bar elsewhere gives the same key.
                // A direction is part of the key: a turned bar counts as another form.
                const DxPoint_s p = points[i] - points[0];
                for (const double value : {p.x, p.y, p.z, bendRadii ? bendRadii[i] : 0}) form.push_back(std::llround(value / cell));
            }
            // The same sweep as in NameShape.
            if (owner.bars.size() > 2 * owner.objects.Size() + 1000)
                std::erase_if(owner.bars, [&](const auto& bar) { return !owner.hasObject(bar.second.object); });
            const auto like = owner.bars.find(form);
            // Geometry stays empty if the form is new or its first bar was deleted; both cases go
            // on to build it.
            if (Geometry_s geometry = like == owner.bars.end() ? Geometry_s() : owner.moved(like->second, points[0])) {
                *object = owner.create();
                owner.setGeometry(*object, std::move(geometry));
                return 0;
            }
            Builder_c builder;
            if (!builder.Tube(BentAxis(count, points, bendRadii), radius)) return 10;
            *object = owner.create();
            owner.setGeometry(*object, builder.Finish(true));
            // Replaces an entry whose bar is gone, so the next equal bar can copy this one.
            owner.bars.insert_or_assign(std::move(form), Named_s{*object, points[0]});
            return 0;
        }
        int DeleteObject(int object) override { return owner.remove(object); }
    } barsInterface{*this};

    struct BoltsInterface_c final : LooksOf_c<IDxLayerInterfaceBramixBolt, ObjectLayer_c> {
        using LooksOf_c::LooksOf_c;
        int Version() override { return 7; }
    } boltsInterface{*this};

    // By object number. Bars and bolts are entries like the others.
    tables::Numbered_c<Object_s> objects;
    // Holds each list of indexes once. Objects point into it, so an element must not be erased
    // while an object may still use it.
    std::set<Indexes_t> indexLists;
    std::unordered_map<int, Builder_c> builders;  // of objects that wait to be compiled
    std::map<std::array<uint64_t, 3>, Named_s> shapes;
    std::map<std::vector<int64_t>, Named_s> bars;  // by their points and radii, seen from the first point
    // Each index's members; this must agree with the lists that the objects point to.
    std::map<int, Members_c> indexes;
    Octree_c tree;
    int lastObject = 0;
};

// Library objects are shown by their instances. All of them lie in the one index -layer, as symbols do.
class LibraryLayer_c final : public Layer_c {
public:
    LibraryLayer_c(Context_s& c, int h, int k) : Layer_c(c, h, k) {}
    IDxInterface* GetInterface(int asked) override { return asked == 2 ? &libraryInterface : nullptr; }

    std::vector<int> Find(const Volume_s& volume, const Pixels_s&) const override { return tree.Find(volume); }
    std::vector<int> Indexes() const override { return {-handle}; }
    std::vector<int> All() const override { return members.All(); }
    Item_s Get(int instance, const Pixels_s&) const override {
        const Instance_s* found = instances.Find(instance);
        if (!found) return {};
        // The object is there as long as the instance is, because DeleteObject deletes the
        // instances first.
        const Object_s& object = objects.at(found->object);
        return {object.geometry, found->place, found->box, object.material};
    }
    // The bool becomes the length: one index for a known instance, none for an unknown one.
    DxSpan<const int> IndexesOf(int instance) const override { return {&ownIndex, size_t(instances.Contains(instance))}; }
    Box_t IndexBox(int) override {
        return members.Box([this](int instance) { return instances.Find(instance)->box; });
    }
    Look_s LookOf(int instance, int style, int stateSet) const override {
        const Instance_s* found = instances.Find(instance);
        return !found ? Look_s{} : looks.See(style, objects.at(found->object).material, looks.StateOf(stateSet, instance));
    }
    int FirstStyle() const override { return looks.styles.empty() ? 0 : *looks.styles.begin(); }

    // States belong to instances, so this asks for an instance number. materialOf and redrawUsers
    // take object numbers, which are counted separately.
    bool hasObject(int instance) const { return instances.Contains(instance); }
    void redraw(int instance) { Changed(instances.Find(instance)->box); }
    void redrawUsers(int object) {
        objects.at(object).instances.Each([&](int instance) { redraw(instance); });
    }
    int* materialOf(int object) {
        const auto found = objects.find(object);
        return found == objects.end() ? nullptr : &found->second.material;
    }
    Looks_c looks;

private:
    struct Object_s {
        Builder_c builder;    // keeps all that was added: adding goes on at any time
        Geometry_s geometry;  // made when an instance needs it
        int material = 0;
        tables::Numbers_c instances;
    };
    struct Instance_s {
        int object;
        DxPoint_s position, axis{0, 0, 1}, scale{1, 1, 1};
        double degrees = 0;
        Placement_s place;
        Box_t box;
    };

    // Works out matrix, geometry and box of an instance anew. To be called after each change of
    // its position, axis, angle, scale or object and after a change of the object's geometry; the
    // instance must already be in instances and members.
    void placeInstance(int handleOfInstance) {
        Instance_s& i = *instances.Find(handleOfInstance);
        const double angle = i.degrees * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
        const DxPoint_s a = geometry::Normalised(i.axis);
        // Rotation about the unit axis a by the angle. For axis z and 90 degrees, c is 0 and s is
        // 1, so the rows are 0 -1 0, 1 0 0 and 0 0 1, and x turns into y.
        const double r[3][3] = {{c + a.x * a.x * (1 - c), a.x * a.y * (1 - c) - a.z * s, a.x * a.z * (1 - c) + a.y * s},
                                {a.y * a.x * (1 - c) + a.z * s, c + a.y * a.y * (1 - c), a.y * a.z * (1 - c) - a.x * s},
                                {a.z * a.x * (1 - c) - a.y * s, a.z * a.y * (1 - c) + a.x * s, c + a.z * a.z * (1 - c)}};
        const double scale[3] = {i.scale.x, i.scale.y, i.scale.z};
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column) i.place.matrix.r[row][column] = r[row][column] * scale[column];
        i.place.matrix.t = i.position;
        i.place.isIdentity = false;
        Object_s& object = objects.at(i.object);
        // Finish runs on a copy of the builder, so the original can take further triangles.
        // Instances placed later find the geometry ready.
        if (!object.geometry) object.geometry = Builder_c(object.builder).Finish();
        // Reports the old box and empties it in one step; otherwise the corners below would only
        // enlarge it.
        Changed(std::exchange(i.box, {}));
        // A turned box needs all eight corners, as the two extreme ones may no longer be extreme.
        // The result encloses the object, though not always tightly. Without geometry it stays
        // empty.
        for (int corner = 0; corner < 8 && object.geometry; ++corner) i.box.Add(i.place(CornerOf(object.geometry.box, corner)));
        tree.Insert(handleOfInstance, i.box);
        members.Moved(handleOfInstance);
        Changed(i.box);
    }

    struct LibraryInterface_c final : LooksOf_c<IDxLayerInterfaceObjectLibrary, LibraryLayer_c> {
        using LooksOf_c::LooksOf_c;
        int Version() override { return 2; }
        int CreateObject(int* object) override {
            owner.objects[*object = ++owner.lastObject];
            return 0;
        }
        int DeleteObject(int object) override {
            if (!owner.objects.contains(object)) return 1;
            // Goes through a copy of the numbers, because DeleteInstance erases from the object's
            // own list.
            tables::Numbers_c(owner.objects[object].instances).Each([&](int instance) { DeleteInstance(instance); });
            owner.objects.erase(object);
            return 0;
        }
        // Adds to what the object already has instead of replacing it. Nine floats make a
        // triangle. Refused triangles are left out, the rest are kept, and the result is then 10.
        int SetTriangles(int object, int count, const float* xyz9) override {
            return add(object, [&](Builder_c& b) {
                bool good = true;
                for (int i = 0; i < count; ++i, xyz9 += 9) {
                    const DxPoint_s p[]{{xyz9[0], xyz9[1], xyz9[2]}, {xyz9[3], xyz9[4], xyz9[5]}, {xyz9[6], xyz9[7], xyz9[8]}};
                    // The call stands before && so that it is made even after a refused triangle.
                    good = b.Triangle(p, nullptr) && good;
                }
                return good;
            });
        }
        int SetTexturedTriangles(int object, int count, const float* v) override {
            return add(object, [&](Builder_c& b) {
                bool good = true;
                for (int i = 0; i < count; ++i, v += 15) {
                    const DxPoint_s p[]{{v[0], v[1], v[2]}, {v[5], v[6], v[7]}, {v[10], v[11], v[12]}};
                    // Each corner takes five floats, x, y, z, u, v, so the texture coordinates are
                    // at 3, 8 and 13 and the place after each.
                    const float uv[]{v[3], v[4], v[8], v[9], v[13], v[14]};
                    good = b.Triangle(p, nullptr, uv) && good;
                }
                return good;
            });
        }
        int SetLines(int object, int count, const float* v) override {
            return add(object, [&](Builder_c& b) {
                bool good = true;
                for (int i = 0; i < count; ++i, v += 6) good = b.Line(Line_s::Plain, {v[0], v[1], v[2]}, {v[3], v[4], v[5]}) && good;
                return good;
            });
        }
        int CreateInstance(int object, int* instance) override {
            if (!owner.objects.contains(object)) return 1;
            // The other fields keep their defaults: no rotation, scale 1 and axis z.
            owner.instances[*instance = ++owner.lastInstance].object = object;
            owner.objects[object].instances.Insert(*instance);
            owner.members.Add(*instance);
            // Comes last, since placeInstance looks the instance up in instances and tells members
            // about it.
            return placed(*instance);
        }
        int DeleteInstance(int instance) override {
            if (!owner.hasObject(instance)) return 1;
            // Needs the box, so it comes before the instance is erased; the next line likewise
            // still reads its object.
            owner.redraw(instance);
            owner.objects[owner.instances[instance].object].instances.Erase(instance);
            owner.instances.Erase(instance);
            owner.members.Remove(instance);
            owner.tree.Remove(instance);
            for (auto& [set, states] : owner.looks.stateSets) states.Erase(instance);
            return 0;
        }
        int GetInstanceObject(int instance, int* object) override {
            if (!owner.hasObject(instance)) return 1;
            *object = owner.instances.Find(instance)->object;
            return 0;
        }
        int SetInstanceObject(int instance, int object) override {
            if (!owner.hasObject(instance) || !owner.objects.contains(object)) return 1;
            int& shown = owner.instances.Find(instance)->object;
            owner.objects[shown].instances.Erase(instance);
            // shown refers to the field in the instance: the line above used the old object, and
            // the assignment here switches to the new one. Placing it afterwards reports both the
            // old box and the new one.
            owner.objects[shown = object].instances.Insert(instance);
            return placed(instance);
        }
        int SetInstancePosition(int instance, DxPoint_s p) override { return place(instance, &Instance_s::position, p); }
        int SetInstanceRotation(int instance, const float axis[3], float degrees) override {
            const DxPoint_s a{axis[0], axis[1], axis[2]};
            // An axis of length 0 has no direction and could not be normalised.
            if (!IsUsable(a) || geometry::Length(a) == 0 || !std::isfinite(degrees)) return 10;
            // Only stores the angle; place then sets the axis, so both take effect in one
            // placement. An unknown instance is refused there.
            if (owner.hasObject(instance)) owner.instances.Find(instance)->degrees = degrees;
            return place(instance, &Instance_s::axis, a);
        }
        int SetInstanceScale(int instance, const float s[3]) override { return place(instance, &Instance_s::scale, {s[0], s[1], s[2]}); }
        int SetTexture(int style, int material, int state, int texture) override {
            return set(style, material, state, &Look_s::texture, texture);
        }

        int placed(int instance) {
            owner.placeInstance(instance);
            return 0;
        }
        // Common to position, axis and scale. The value is tested before it is stored, so a
        // refused one leaves the instance as it was.
        int place(int instance, DxPoint_s Instance_s::*part, DxPoint_s value) {
            if (!owner.hasObject(instance)) return 1;
            if (!IsUsable(value)) return 10;
            owner.instances.Find(instance)->*part = value;
            return placed(instance);
        }
        // Adds to an object that may already be shown. Its geometry is dropped, the first instance
        // placed rebuilds it and the others share it; without instances this waits for the first
        // one. It also happens after a refusal, since part may have been added.
        template <class Add>
        int add(int object, Add&& addTo) {
            const auto found = owner.objects.find(object);
            if (found == owner.objects.end()) return 1;
            const bool good = addTo(found->second.builder);
            found->second.geometry = {};
            found->second.instances.Each([&](int instance) { owner.placeInstance(instance); });
            return good ? 0 : 10;
        }
    } libraryInterface{*this};

    std::unordered_map<int, Object_s> objects;
    tables::Numbered_c<Instance_s> instances;
    Members_c members;
    Octree_c tree;
    int lastObject = 0, lastInstance = 0;
};

// Implements its interface itself instead of through LooksOf_c, because symbols have one look for
// each material, without styles or states.
class SymbolLayer_c final : public Layer_c, IDxLayerInterfaceSymbolLibrary {
public:
    using Layer_c::Layer_c;
    IDxInterface* GetInterface(int asked) override { return asked == 3 ? static_cast<IDxLayerInterfaceSymbolLibrary*>(this) : nullptr; }
    int Version() override { return 3; }

    // Only their points are indexed: a picture may reach into the volume from outside.
    std::vector<int> Find(const Volume_s& volume, const Pixels_s& pixels) const override {
        // Without the pixel size of a view, the reach of a picture cannot be turned into a
        // distance, so nothing is found. The volume is widened by the longest reach of all
        // symbols, so even the largest picture whose point lies outside is not missed.
        return pixels ? tree.Find(pixels->Widened(volume, longestReach)) : std::vector<int>();
    }
    std::vector<int> Indexes() const override { return {-handle}; }
    std::vector<int> All() const override { return members.All(); }
    // The picture as geometry in the plane of the screen, at the depth of its point.
    Item_s Get(int instance, const Pixels_s& pixels) const override {
        const Instance_s* found = instances.Find(instance);
        DxPoint_s right, up;
        if (!found || !pixels) return {};
        // right and up are the steps in space that make one pixel at this depth.
        pixels->Step(found->position, &right, &up);
        if (right == DxPoint_s{}) return {};  // behind the eye
        const DxPoint_s at = found->position;
        const Symbol_s& symbol = symbols.at(found->symbol);
        // Limits how much space a pixel of the symbol may cover, so that it shrinks on the screen
        // from a certain distance on. With a largest pixel of 0.01 and a step of 0.02 it is drawn
        // at half size; at 0.1 it would be a tenth, below one eighth, and is left out. 0 means no
        // limit.
        if (const double pixel = std::hypot(right.x, right.y, right.z); symbol.largestPixel > 0 && pixel > symbol.largestPixel) {
            constexpr double leastShare = 0.125;  // nobody could read it
            if (symbol.largestPixel < leastShare * pixel) return {};
            right = right * (symbol.largestPixel / pixel);
            // up is scaled by the same factor as right, so the picture keeps its proportions.
            up = up * (symbol.largestPixel / pixel);
        }
        const auto point = [&](const double* xy) { return at + right * xy[0] + up * xy[1]; };
        Builder_c builder;
        for (size_t i = 0; i + 12 <= symbol.triangles.size(); i += 12) {  // x, y, u, v three times
            const double* v = &symbol.triangles[i];
            const DxPoint_s p[]{point(v), point(v + 4), point(v + 8)};
            const float uv[]{float(v[2]), float(v[3]), float(v[6]), float(v[7]), float(v[10]), float(v[11])};
            // The flag counts for the whole symbol: once a textured triangle was added, plain ones
            // are drawn with the u and v of 0 stored for them.
            builder.Triangle(p, nullptr, symbol.isTextured ? uv : nullptr);
        }
        for (size_t i = 0; i + 4 <= symbol.lines.size(); i += 4)
            builder.Line(Line_s::Plain, point(&symbol.lines[i]), point(&symbol.lines[i + 2]));
        // Built anew for each call and not kept, because it depends on the view.
        const Geometry_s geometry = builder.Finish();
        return {geometry, {}, geometry.box, symbol.material};
    }
    DxSpan<const int> IndexesOf(int instance) const override { return {&ownIndex, size_t(instances.Contains(instance))}; }
    Box_t IndexBox(int) override {
        Box_t box = members.Box([this](int instance) { return boxOf(instance); });
        // The points alone give a box without size if there is a single instance; scale is the
        // margin added around them.
        box.Grow(scale);
        return box;
    }
    // Style and state set are ignored. An unknown instance or a material without a look gives the
    // default look.
    Look_s LookOf(int instance, int, int) const override {
        const Instance_s* found = instances.Find(instance);
        const auto look = !found ? looks.end() : looks.find(symbols.at(found->symbol).material);
        return look == looks.end() ? Look_s{} : look->second;
    }

private:
    struct Symbol_s {
        std::vector<double> triangles, lines;
        bool isTextured = false;
        int material = 0;
        double reach = 0;         // pixels from its point
        double largestPixel = 0;  // metres
        tables::Numbers_c instances;
    };
    struct Instance_s {
        int symbol;
        DxPoint_s position;
    };

    Box_t boxOf(int instance) const {
        const DxPoint_s p = instances.Find(instance)->position;
        return {p, p};
    }
    // The box is just a point, so the reach in pixels is passed along to cover the picture around
    // it.
    void redraw(int instance) { Changed(boxOf(instance), symbols.at(instances.Find(instance)->symbol).reach); }

    // Applies a change to a symbol and then brings reach, used materials and picture up to date.
    // Additions to triangles or lines must go through here, or Find could miss the symbol near the
    // edge.
    template <class Change>
    int changeSymbol(int symbol, Change&& change) {
        const auto found = symbols.find(symbol);
        if (found == symbols.end()) return 1;
        Symbol_s& s = found->second;
        change(s);
        // Triangles take four numbers a corner, lines two a point; the first two are x and y. A
        // corner at (3, 4) gives a reach of 5. The old reach is kept as the minimum, so the redraw
        // below also covers the former picture.
        for (size_t i = 0; i < s.triangles.size(); i += 4) s.reach = std::max(s.reach, std::hypot(s.triangles[i], s.triangles[i + 1]));
        for (size_t i = 0; i < s.lines.size(); i += 2) s.reach = std::max(s.reach, std::hypot(s.lines[i], s.lines[i + 1]));
        // The limit keeps a single far corner from widening every search without bound.
        s.reach = std::min(s.reach, 1e5);
        longestReach = std::max(longestReach, s.reach);
        usedMaterials.insert(s.material);
        s.instances.Each([&](int instance) { redraw(instance); });
        return 0;
    }
    // Compares with a copy taken before, so that setting the same value again, or changing a
    // material no symbol uses, causes no redraw.
    template <class Change>
    int changeLook(int material, Change&& change) {
        const auto found = looks.find(material);
        if (found == looks.end()) return 1;
        const Look_s before = found->second;
        change(found->second);
        if (found->second != before && usedMaterials.contains(material)) Changed();
        return 0;
    }
    // Enters the instance at its current point and draws it there. If it was shown elsewhere, the
    // caller must redraw that place before changing the position.
    int place(int instance) {
        tree.Insert(instance, boxOf(instance));
        members.Moved(instance);
        redraw(instance);
        return 0;
    }

    int SetScale(double s) override {
        // Written as a negated range so that NaN is refused as well.
        if (!(s >= 0.01 && s <= 10)) return 1;
        scale = s;
        Changed();
        return 0;
    }
    int CreateSymbol(int* symbol) override {
        symbols[*symbol = ++lastObject];
        return 0;
    }
    int DeleteSymbol(int symbol) override {
        if (!symbols.contains(symbol)) return 1;
        // A copy again, as DeleteInstance erases from the symbol's own list.
        tables::Numbers_c(symbols[symbol].instances).Each([&](int instance) { DeleteInstance(instance); });
        symbols.erase(symbol);
        return 0;
    }
    int SetSymbolMaterial(int symbol, int material) override {
        return looks.contains(material) ? changeSymbol(symbol, [&](Symbol_s& s) { s.material = material; }) : 1;
    }
    int SetLargestPixel(int symbol, double metres) override {
        return changeSymbol(symbol, [&](Symbol_s& s) { s.largestPixel = metres; });
    }
    int GetSymbolMaterial(int symbol, int* material) override {
        const auto found = symbols.find(symbol);
        if (found == symbols.end()) return 1;
        *material = found->second.material;
        return 0;
    }
    int AddTriangles(int symbol, int count, const double* xy) override {
        return changeSymbol(symbol, [&](Symbol_s& s) {
            // Stored in the form of textured corners, with u and v as 0, so that one loop in Get
            // reads both kinds. Two triangles are six corners and become 24 numbers.
            for (int i = 0; i < 3 * count; ++i) s.triangles.insert(s.triangles.end(), {xy[2 * i], xy[2 * i + 1], 0.0, 0.0});
        });
    }
    int AddTexturedTriangles(int symbol, int count, const double* xyuv) override {
        return changeSymbol(symbol, [&](Symbol_s& s) {
            // Twelve numbers make a triangle. max keeps the end of the range from lying before its
            // start if count is negative.
            s.triangles.insert(s.triangles.end(), xyuv, xyuv + 12 * std::max(count, 0));
            s.isTextured = true;
        });
    }
    int AddLines(int symbol, int count, const double* xy) override {
        return changeSymbol(symbol, [&](Symbol_s& s) { s.lines.insert(s.lines.end(), xy, xy + 4 * std::max(count, 0)); });
    }
    int CreateInstance(int symbol, int* instance) override {
        if (!symbols.contains(symbol)) return 1;
        instances[*instance = ++lastInstance].symbol = symbol;
        symbols[symbol].instances.Insert(*instance);
        members.Add(*instance);
        // The instance starts at the default position and is moved by SetInstancePosition.
        return place(*instance);
    }
    int DeleteInstance(int instance) override {
        if (!instances.Contains(instance)) return 1;
        // Needs the position and the symbol's reach, so it comes before anything is erased.
        redraw(instance);
        symbols[instances[instance].symbol].instances.Erase(instance);
        instances.Erase(instance);
        members.Remove(instance);
        tree.Remove(instance);
        return 0;
    }
    int GetInstanceSymbol(int instance, int* symbol) override {
        const Instance_s* found = instances.Find(instance);
        if (!found) return 1;
        *symbol = found->symbol;
        return 0;
    }
    int SetInstanceSymbol(int instance, int symbol) override {
        if (!instances.Contains(instance) || !symbols.contains(symbol)) return 1;
        // Redrawn before and after, because the two symbols may reach differently far. The tree
        // needs no update, since the point stays the same.
        redraw(instance);
        int& shown = instances.Find(instance)->symbol;
        symbols[shown].instances.Erase(instance);
        symbols[shown = symbol].instances.Insert(instance);
        redraw(instance);
        return 0;
    }
    int SetInstancePosition(int instance, DxPoint_s p) override {
        if (!IsUsable(p)) return 10;
        if (!instances.Contains(instance)) return 1;
        redraw(instance);
        instances[instance].position = p;
        return place(instance);
    }
    int GetInstancePosition(int instance, DxPoint_s* p) override {
        const Instance_s* found = instances.Find(instance);
        if (!found) return 1;
        *p = found->position;
        return 0;
    }
    int CreateMaterial(int* material, const char*, int) override {
        looks[*material = ++lastMaterial];
        return 0;
    }
    int SetColour(int material, DxColour_s c) override {
        // Both colours are kept equal here, which is why GetColour can return a alone.
        return changeLook(material, [&](Look_s& look) { look.a = look.b = c; });
    }
    int GetColour(int material, DxColour_s* c) override {
        const auto found = looks.find(material);
        if (found == looks.end()) return 1;
        *c = found->second.a;
        return 0;
    }
    int SetMode(int material, int mode) override {
        if (mode != 1 && mode != 2 && mode != 4 && mode != 8) return 1;
        return changeLook(material, [&](Look_s& look) { look.mode = mode; });
    }
    int SetSwitch(int material, char which, bool on) override {
        if (which < 'A' || which > 'D') return 1;
        // 'A' is bit 0 and 'D' is bit 3, so 'D' gives 8. Unlike the switches in LooksOf_c, a
        // change here causes a redraw.
        const uint8_t bit = uint8_t(1 << (which - 'A'));
        return changeLook(material, [&](Look_s& look) { look.switches = on ? look.switches | bit : look.switches & ~bit; });
    }
    int SetTexture(int material, int texture) override {
        return changeLook(material, [&](Look_s& look) { look.texture = texture; });
    }

    std::unordered_map<int, Symbol_s> symbols;
    tables::Numbered_c<Instance_s> instances;
    Members_c members;
    Octree_c tree;
    // In pixels. It only grows, even when symbols are deleted, so a search may be wider than
    // needed but not too narrow.
    double longestReach = 0;
    // A material stays in here even when its last symbol changes or goes; at worst this causes a
    // needless redraw.
    std::set<int> usedMaterials;
    std::map<int, Look_s> looks;  // by material
    int lastObject = 0, lastInstance = 0, lastMaterial = 0;
    double scale = 1;
};

}  // namespace

// The kind decides the class and, through GetInterface, which interfaces the layer answers to. An
// unknown kind gives null, which the caller must test for.
std::unique_ptr<Layer_c> MakeLayer(Context_s& context, int handle, int kind) {
    if (kind == 2) return std::make_unique<LibraryLayer_c>(context, handle, kind);
    if (kind == 3) return std::make_unique<SymbolLayer_c>(context, handle, kind);
    if (kind == 4 || kind == 5 || kind == 7) return std::make_unique<ObjectLayer_c>(context, handle, kind);
    return nullptr;
}

}  // namespace lumora
