#include "lumora/octree.h"

#include "tables/numbered.h"

namespace lumora {

namespace {

constexpr size_t mostItems = 32;  // in a cube, before it is divided
constexpr double largest = 2e9;   // edge of the outermost cube: holds all that is usable
constexpr double smallest = 0.01;

struct Item_s {
    int key;
    Box_t box;
};

struct Cube_s {
    DxPoint_s centre;
    double edge;
    Cube_s* parent;
    Box_t reach;  // of everything within; never shrinks while the cube stands
    std::vector<Item_s> items;
    std::unique_ptr<Cube_s> parts[8];
    bool isDivided = false;
    size_t count = 0;  // here and in the parts
};

double sizeOf(const Box_t& b) { return std::max({b.max.x - b.min.x, b.max.y - b.min.y, b.max.z - b.min.z}); }

}  // namespace

struct Octree_c::Tree_s {
    Cube_s root{{}, largest, nullptr, {}, {}, {}, false, 0};
    tables::Numbered_c<Cube_s*> places;

    static bool fitsPart(const Cube_s& cube, const Box_t& box) { return cube.edge > smallest && sizeOf(box) <= cube.edge / 2; }

    Cube_s* part(Cube_s& cube, const Box_t& box) {
        const DxPoint_s p = (box.min + box.max) / 2;
        const int which = (p.x > cube.centre.x) + 2 * (p.y > cube.centre.y) + 4 * (p.z > cube.centre.z);
        if (!cube.parts[which]) {
            const double step = cube.edge / 4;
            const DxPoint_s centre = cube.centre + DxPoint_s{which & 1 ? step : -step, which & 2 ? step : -step, which & 4 ? step : -step};
            cube.parts[which].reset(new Cube_s{centre, cube.edge / 2, &cube, {}, {}, {}, false, 0});
        }
        return cube.parts[which].get();
    }

    void insert(Cube_s* cube, const Item_s& item) {
        for (;; cube = part(*cube, item.box)) {
            cube->reach.Add(item.box);
            ++cube->count;
            if (!cube->isDivided || !fitsPart(*cube, item.box)) break;
        }
        cube->items.push_back(item);
        places[item.key] = cube;
        if (cube->isDivided || cube->items.size() <= mostItems) return;
        cube->isDivided = true;
        const std::vector<Item_s> all = std::exchange(cube->items, {});
        for (const Item_s& i : all)
            if (fitsPart(*cube, i.box))
                insert(part(*cube, i.box), i);
            else
                cube->items.push_back(i);
    }

    void remove(int key) {
        Cube_s** const found = places.Find(key);
        if (!found) return;
        Cube_s* cube = *found;
        places.Erase(key);
        // From the back: many may lie at one point, and the latest are the first to move on.
        *std::find_if(cube->items.rbegin(), cube->items.rend(), [key](const Item_s& i) { return i.key == key; }) = cube->items.back();
        cube->items.pop_back();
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
            if (volume.Touches(i.box)) found.push_back(i.key);
        for (const auto& p : cube.parts)
            if (p) find(*p, volume, found);
    }
};

Octree_c::Octree_c() : tree(std::make_unique<Tree_s>()) {}
Octree_c::~Octree_c() = default;

void Octree_c::Insert(int key, const Box_t& box) {
    tree->remove(key);
    if (!box.IsEmpty()) tree->insert(&tree->root, {key, box});
}

void Octree_c::Remove(int key) { tree->remove(key); }

std::vector<int> Octree_c::Find(const Volume_s& volume) const {
    std::vector<int> found;
    Tree_s::find(tree->root, volume, found);
    return found;
}

}  // namespace lumora
