#include "fundora/search_tree.h"

#include <algorithm>
#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>
#include <cmath>
#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"

namespace {

namespace bg = boost::geometry;
using Point_t = bg::model::point<double, 3, bg::cs::cartesian>;
using Box_t = bg::model::box<Point_t>;
using Leaf_t = std::pair<Box_t, int>;

// Sides "as far as it gets" come as the largest numbers there are; those would overflow when boxes are measured.
Box_t toBox(const geometry::Extrema_c& e) {
    const auto cut = [](double value) { return std::clamp(value, -1e15, 1e15); };
    return {{cut(e.min.x), cut(e.min.y), cut(e.min.z)}, {cut(e.max.x), cut(e.max.y), cut(e.max.z)}};
}
geometry::Extrema_c toExtrema(const Box_t& box) {
    const auto &a = box.min_corner(), &b = box.max_corner();
    return {{a.get<0>(), a.get<1>(), a.get<2>()}, {b.get<0>(), b.get<1>(), b.get<2>()}};
}

bool isSame(const Box_t& a, const Box_t& b) {
    const geometry::Extrema_c one = toExtrema(a), other = toExtrema(b);
    return one.min == other.min && one.max == other.max;
}

bool isSound(const geometry::Extrema_c& e) {
    const double sum = e.min.x + e.min.y + e.min.z + e.max.x + e.max.y + e.max.z;
    return !std::isnan(sum) && e.min.x <= e.max.x && e.min.y <= e.max.y && e.min.z <= e.max.z;
}

struct Tree_s {
    struct Object_s {
        Box_t box;
        int kind;
    };
    bg::index::rtree<Leaf_t, bg::index::rstar<16>> boxes;
    std::unordered_map<int, Object_s> objects;
    std::function<bool(int, int&, geometry::Extrema_c&)> provider;
    std::vector<int> changed;  // their boxes are asked for before the next search. Some stand there more than once

    bool Remove(int id) {
        const auto known = objects.find(id);
        if (known == objects.end()) return false;
        boxes.remove(Leaf_t(known->second.box, id));
        objects.erase(known);
        return true;
    }
    bool Insert(int id, int kind, const geometry::Extrema_c& extrema) {
        Remove(id);
        if (!isSound(extrema)) return false;
        const Box_t box = toBox(extrema);
        objects[id] = {box, kind};
        boxes.insert(Leaf_t(box, id));
        return true;
    }
    void Clear() {
        boxes.clear();
        objects.clear();
        changed.clear();
    }
    void MarkChanged(int id) {
        if (!changed.empty() && changed.back() == id) return;
        if (changed.size() == changed.capacity()) {
            DropRepeated();
            changed.reserve(2 * changed.size() + 16);
        }
        changed.push_back(id);
    }
    void DropRepeated() {
        if (!std::ranges::is_sorted(changed)) std::ranges::sort(changed);
        changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    }
    void Pack() {
        std::vector<Leaf_t> leaves;
        leaves.reserve(objects.size());
        for (const auto& [id, object] : objects) leaves.emplace_back(object.box, id);
        boxes = decltype(boxes)(leaves);
    }
    void Update() {
        if (changed.empty() || !provider) return;
        DropRepeated();  // ascending, as they lie in memory
        const std::vector<int> ids = std::exchange(changed, {});
        std::vector<Leaf_t> gone, come;
        for (const int id : ids) {
            int kind = 0;
            geometry::Extrema_c extrema;
            const bool isThere = provider(id, kind, extrema) && isSound(extrema);
            const Box_t box = toBox(extrema);
            if (const auto known = objects.find(id); known != objects.end()) {
                known->second.kind = kind;
                if (isThere && isSame(known->second.box, box)) continue;  // most changes move nothing
                gone.emplace_back(known->second.box, id);
                objects.erase(known);
            }
            if (!isThere) continue;
            objects[id] = {box, kind};
            come.emplace_back(box, id);
        }
        constexpr size_t packedForOneInserted = 16;  // in the same time; and packing gives the better tree
        if ((gone.size() + come.size()) * packedForOneInserted > objects.size()) return Pack();
        boxes.remove(gone.begin(), gone.end());
        boxes.insert(come.begin(), come.end());
    }
};

std::map<int, Tree_s>& trees() {
    static std::map<int, Tree_s> all = [] {
        std::map<int, Tree_s> first;
        first[1];  // the model's is always there
        return first;
    }();
    return all;
}
int currentTree = 1;
Tree_s& current() { return trees()[currentTree]; }

geoMatrix4x3_t toLocal;
bool isTurned = false;

}  // namespace

bool srchCreateSearchTree(int tree) {
    if (!(tree > 0)) return false;
    trees().try_emplace(tree);
    return true;
}

bool srchDeleteSearchTree(int tree) {
    if (tree == 1 || trees().erase(tree) == 0) return false;
    if (tree == currentTree) currentTree = 1;
    return true;
}

bool srchSetCurrentSearchTree(int tree) {
    if (!trees().contains(tree)) return false;
    currentTree = tree;
    return true;
}

int srchGetCurrentSearchTree() { return currentTree; }

bool srchClearSearchTree(int tree) {
    const auto found = trees().find(tree);
    if (found == trees().end()) return false;
    found->second.Clear();
    return true;
}

void srchSetBoxProvider(int tree, std::function<bool(int id, int& kind, geometry::Extrema_c&)> provider) {
    trees()[tree].provider = std::move(provider);
}
void srchMarkChanged(int tree, int id) { trees()[tree].MarkChanged(id); }

bool insert_new_leaf(int id, int kind, const geometry::Extrema_c& box) {
    std::erase(current().changed, id);
    return current().Insert(id, kind, box);
}

SearchCursor_t srchStartSearch(int kindMask, const geometry::Extrema_c& box) {
    SearchCursor_t hits;
    Tree_s& tree = current();
    tree.Update();
    if (!isSound(box)) return hits;
    const geometry::Extrema_c wanted = toExtrema(toBox(box));
    const Box_t global = isTurned ? toBox(geometry::TransformBox(geometry::Inverse(toLocal), wanted)) : toBox(wanted);
    for (auto leaf = tree.boxes.qbegin(bg::index::intersects(global)); leaf != tree.boxes.qend(); ++leaf) {
        if (kindMask != 0 && kindMask != -1 && !(tree.objects[leaf->second].kind & kindMask)) continue;
        if (!isTurned || geometry::TransformBox(toLocal, toExtrema(leaf->first)).Overlaps(wanted)) hits.ids.push_back(leaf->second);
    }
    std::ranges::sort(hits.ids);
    return hits;
}

int nextleaf(SearchCursor_t& cursor) { return cursor.next < cursor.ids.size() ? cursor.ids[cursor.next++] : 0; }
void srchStopSearch(SearchCursor_t& cursor) { cursor = {}; }

bool srchGetObjectsFromSearchTree(const geometry::Extrema_c& box, std::vector<int>& ids, int kindMask) {
    ids = srchStartSearch(kindMask, box).ids;
    return !ids.empty();
}

bool gettreeminmax(geometry::Extrema_c& extents) {
    current().Update();
    extents = {};
    if (current().boxes.empty()) return false;
    extents = toExtrema(current().boxes.bounds());
    return true;
}

void srch_calculate_tree_minmax() { current().Update(); }

bool srch_set_search_tree_transformation(std::span<const double, 12> columns) {
    geoMatrix4x3_t matrix;
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row) matrix.r[row][column] = columns[3 * column + row];
    matrix.t = {columns[9], columns[10], columns[11]};
    toLocal = matrix;
    isTurned = !(matrix == geoMatrix4x3_t{});
    return true;
}

bool srchUpdateSearchTreeAfterCompactingCB(const IdMap_t& map) {
    Tree_s& tree = trees()[1];
    tree.Update();
    const auto before = std::exchange(tree.objects, {});
    tree.boxes.clear();
    for (const auto& [id, object] : before)
        if (int to = id; map(id, to, "search tree")) tree.Insert(to, object.kind, toExtrema(object.box));
    return true;
}
