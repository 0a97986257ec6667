/*
 * Keeps keyed boxes in a tree of cubes and finds those that touch a volume. Insert only puts a box
 * into a waiting table; the next Find first moves the waiting boxes into cubes, all at once if the
 * tree is empty and one by one otherwise. A box goes down by its centre, so it may stick out of
 * its cube, and a search therefore goes by what each cube really reaches. Remove starts at the
 * cube that holds the key and counts down through its parents.
 */
#include "lumora/octree.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "tables/numbered.h"

namespace lumora {

namespace {

constexpr size_t mostItems = 32;  // in a cube, before it is divided
constexpr double largest = 2e9;   // edge of the outermost cube: holds all that is usable
constexpr double smallest = 0.01;

struct Item_s {  // its box, a little larger where that has no floats
    int key = 0;
    std::array<float, 3> min{}, max{};

    Item_s() = default;
    Item_s(int k, const Box_t& box) : key(k), min(rounded(box.min, -1)), max(rounded(box.max, 1)) {}
    Box_t Box() const { return {{min[0], min[1], min[2]}, {max[0], max[1], max[2]}}; }

private:
    static std::array<float, 3> rounded(const DxPoint_s& p, int outward) {
        const auto round = [outward](double value) {
            const float near = static_cast<float>(value);
            // As a float, 0.1 becomes about 0.1000000015. That will do for a maximum, but a
            // minimum steps down to about 0.0999999940, so that the kept box still covers the
            // given one.
            return (near - value) * outward >= 0 ? near : std::nextafter(near, outward * std::numeric_limits<float>::infinity());
        };
        return {round(p.x), round(p.y), round(p.z)};
    }
};

struct Cube_s {
    DxPoint_s centre;
    double edge;
    Cube_s* parent;
    Box_t reach;  // of everything within; never shrinks while the cube stands
    std::vector<Item_s> items;
    std::unique_ptr<Cube_s> parts[8];
    // Stays set until the cube is empty. While it is false there are no parts; once it is true,
    // items holds what partFor keeps here, which may be more than mostItems.
    bool isDivided = false;
    size_t count = 0;  // here and in the parts
};

double sizeOf(const Box_t& b) { return std::max({b.max.x - b.min.x, b.max.y - b.min.y, b.max.z - b.min.z}); }

}  // namespace

struct Octree_c::Tree_s {
    Cube_s root{{}, largest, nullptr, {}, {}, {}, false, 0};
    tables::Numbered_c<Cube_s*> places;
    // Boxes come in by the hundred thousand before anybody looks for one: they get their cubes then, all at once.
    tables::Numbered_c<Item_s> waiting;

    static constexpr int here = -1;
    static int partFor(const Cube_s& cube, const Box_t& box) {
        // A box of size 4 leaves a cube of edge 8 for one of its parts, one of size 5 stays. The
        // smallest edge ends the division when many boxes share a centre: after 38 halvings.
        if (cube.edge <= smallest || sizeOf(box) > cube.edge / 2) return here;
        const DxPoint_s p = (box.min + box.max) / 2;
        return (p.x > cube.centre.x) + 2 * (p.y > cube.centre.y) + 4 * (p.z > cube.centre.z);
    }

    static Cube_s& part(Cube_s& cube, int which) {
        if (!cube.parts[which]) {
            // A quarter of the edge leads from the centre of the cube to that of a part. The bits
            // of which are the sides: 5 is upper in x and z, lower in y.
            const double step = cube.edge / 4;
            const DxPoint_s centre = cube.centre + DxPoint_s{which & 1 ? step : -step, which & 2 ? step : -step, which & 4 ? step : -step};
            cube.parts[which].reset(new Cube_s{centre, cube.edge / 2, &cube, {}, {}, {}, false, 0});
        }
        return *cube.parts[which];
    }

    void insert(const Item_s& item) {
        const Box_t box = item.Box();
        Cube_s* cube = &root;
        for (int which = here;; cube = &part(*cube, which)) {
            // Each cube on the way counts the item and widens its reach, since find skips cubes by
            // these two.
            cube->reach.Add(box);
            ++cube->count;
            if (!cube->isDivided || (which = partFor(*cube, box)) == here) break;
        }
        cube->items.push_back(item);
        places[item.key] = cube;
        if (!cube->isDivided && cube->items.size() > mostItems) fill(*cube, std::exchange(cube->items, {}));
    }

    void fill(Cube_s& cube, std::vector<Item_s> items) {  // an empty one
        // Set, not added to: the cube must have neither items nor parts when it comes here.
        cube.count = items.size();
        for (const Item_s& item : items) cube.reach.Add(item.Box());
        cube.isDivided = items.size() > mostItems;
        std::vector<Item_s> ofParts[8];
        if (cube.isDivided) {
            const int first = partFor(cube, items.front().Box());
            const auto goesAlong = [&](const Item_s& item) { return partFor(cube, item.Box()) == first; };
            // A cluster that lies in one part goes down whole, level by level, without its items
            // being copied.
            if (first != here && std::ranges::all_of(items, goesAlong))
                ofParts[first] = std::exchange(items, {});
            else
                std::erase_if(items, [&](const Item_s& item) {
                    const int which = partFor(cube, item.Box());
                    if (which != here) ofParts[which].push_back(item);
                    return which != here;
                });
        }
        for (const Item_s& item : items) places[item.key] = &cube;
        items.shrink_to_fit();
        cube.items = std::move(items);
        for (int which = 0; which < 8; ++which)
            if (!ofParts[which].empty()) fill(part(cube, which), std::move(ofParts[which]));
    }

    void settle() {
        if (waiting.Size() == 0) return;
        std::vector<Item_s> items;
        items.reserve(waiting.Size());
        waiting.Each([&](int, const Item_s& item) { items.push_back(item); });
        waiting.Clear();
        std::ranges::sort(items, {}, &Item_s::key);
        if (root.count == 0)
            fill(root, std::move(items));
        else
            for (const Item_s& item : items) insert(item);
    }

    void remove(int key) {
        if (waiting.Erase(key)) return;
        // A key is either waiting or in a cube, never both, because Insert removes it before it
        // adds it.
        Cube_s** const found = places.Find(key);
        if (!found) return;
        Cube_s* cube = *found;
        places.Erase(key);
        // From the back: many may lie at one point, and the latest are the first to move on.
        *std::find_if(cube->items.rbegin(), cube->items.rend(), [key](const Item_s& i) { return i.key == key; }) = cube->items.back();
        cube->items.pop_back();
        // A cube whose count reaches 0 drops its parts, among them the one that the loop has just
        // left. This is also the only place where a reach becomes smaller.
        for (; cube; cube = cube->parent)
            if (--cube->count == 0) {  // starts afresh
                for (auto& p : cube->parts) p.reset();
                cube->isDivided = false;
                cube->reach = {};
            }
    }

    static void find(const Cube_s& cube, const Volume_s& volume, std::vector<int>& found) {
        if (cube.count == 0 || !volume.Touches(cube.reach)) return;
        for (const Item_s& i : cube.items)
            if (volume.Touches(i.Box())) found.push_back(i.key);
        for (const auto& p : cube.parts)
            if (p) find(*p, volume, found);
    }
};

Octree_c::Octree_c() : tree(std::make_unique<Tree_s>()) {}
Octree_c::~Octree_c() = default;

void Octree_c::Insert(int key, const Box_t& box) {
    tree->remove(key);
    if (!box.IsEmpty()) tree->waiting[key] = {key, box};
}

void Octree_c::Remove(int key) { tree->remove(key); }

std::vector<int> Octree_c::Find(const Volume_s& volume) const {
    // Changes the tree although Find is const, if boxes were inserted since the last search.
    tree->settle();
    std::vector<int> found;
    Tree_s::find(tree->root, volume, found);
    return found;
}

}  // namespace lumora
