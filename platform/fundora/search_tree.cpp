/*
 * Answers which objects' boxes meet a given box, with one Tree_c per tree number. Each tree keeps
 * its boxes in a table by id and, over them, an R-tree whose leaves are only the ids. Changes are
 * marked and wait: a search or a question for the extents first runs Update, which asks the tree's
 * provider, if it has one, for the new boxes. Inserting and searching work on the current tree,
 * and a single to-local matrix serves all trees. An id must be in the table, with its old box, for
 * as long as the R-tree holds it.
 */
#include "fundora/search_tree.h"

#include <algorithm>
#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "tables/numbered.h"

namespace {

namespace bg = boost::geometry;
using Point_t = bg::model::point<double, 3, bg::cs::cartesian>;
using Box_t = bg::model::box<Point_t>;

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
    // One NaN makes the sum NaN, and so do infinities of opposite sign. Sides from minus to plus
    // the largest double only drive it to minus infinity, which passes; toBox cuts them
    // afterwards.
    const double sum = e.min.x + e.min.y + e.min.z + e.max.x + e.max.y + e.max.z;
    return !std::isnan(sum) && e.min.x <= e.max.x && e.min.y <= e.max.y && e.min.z <= e.max.z;
}

struct Object_s {
    Box_t box;
    int kind = 0;
};
using Objects_t = tables::Scattered_c<Object_s>;

struct BoxOf_s {  // of a leaf of the tree, which is but the number of its object
    using result_type = const Box_t&;
    const Objects_t* objects = nullptr;
    result_type operator()(int id) const { return objects->Find(id)->box; }
};

class Tree_c {
public:
    // Were its size known to the compiler, each leaf would have room for boxes, and take 15 times the memory of its numbers.
    using Boxes_t = bg::index::rtree<int, bg::index::dynamic_rstar, BoxOf_s>;

    std::function<bool(int, int&, geometry::Extrema_c&)> provider;
    std::vector<int> changed;  // their boxes are asked for before the next search. Some stand there more than once

    Tree_c() = default;
    Tree_c(const Tree_c&) = delete;  // leaves look their boxes up in here

    const Objects_t& Objects() const { return objects; }
    const Boxes_t& Boxes() const { return boxes; }

    bool Remove(int id) {
        if (!objects.Contains(id)) return false;
        // The R-tree finds a leaf by its box, so the table must give it up last.
        boxes.remove(id);
        objects.Erase(id);
        return true;
    }
    // With an unsound box the id ends up without any, as the old one is already gone.
    bool Insert(int id, int kind, const geometry::Extrema_c& extrema) {
        Remove(id);
        if (!isSound(extrema)) return false;
        objects[id] = {toBox(extrema), kind};
        boxes.insert(id);
        return true;
    }
    void Clear() {
        boxes.clear();
        objects.Clear();
        changed.clear();
    }
    void MarkChanged(int id) {
        if (!changed.empty() && changed.back() == id) return;
        // A full list first sheds repeats, so it grows with the number of different ids, not of
        // marks: 1000 different ones get room for 2016, while many marks of few ids stay in the
        // room they have.
        if (changed.size() == changed.capacity()) {
            DropRepeated();
            changed.reserve(2 * changed.size() + 16);
        }
        changed.push_back(id);
    }
    void Update() {
        if (changed.empty() || !provider) return;
        DropRepeated();  // ascending, as they lie in memory
        struct Moved_s {
            int id;
            bool isThere;
            Object_s now;
        };
        std::vector<Moved_s> moved;
        const bool isFirst = objects.Size() == 0;  // a whole model: those need not wait until the tree has let go of their old boxes
        // The list is emptied before the provider runs, so marks it may set wait for the next
        // search and don't disturb this loop.
        for (const int id : std::exchange(changed, {})) {
            int kind = 0;
            geometry::Extrema_c extrema;
            const bool isThere = provider(id, kind, extrema) && isSound(extrema);
            const Box_t box = toBox(extrema);
            Object_s* known = objects.Find(id);
            if (known && isThere && isSame(known->box, box))
                known->kind = kind;  // most changes move nothing
            else if (isFirst && isThere)
                objects[id] = {box, kind};
            else if (known || isThere)
                moved.push_back({id, isThere, {box, kind}});
        }
        constexpr size_t packedForOneInserted = 16;  // in the same time; and packing gives the better tree
        // With 1600 objects, 100 moved ones (1600, not more) are exchanged one by one; 101 (1616)
        // rebuild the whole tree.
        const bool isPacked = isFirst || moved.size() * packedForOneInserted > objects.Size();
        if (isPacked) boxes.clear();
        for (const auto& [id, isThere, now] : moved) {
            if (!isPacked) Remove(id);
            if (isThere)
                objects[id] = now;
            else
                objects.Erase(id);
            if (isThere && !isPacked) boxes.insert(id);
        }
        if (isPacked) Pack();
    }

private:
    // For 3 7 9 4 3 only the tail 4 3 is sorted; the merge gives 3 3 4 7 9, and 3 4 7 9 remain.
    void DropRepeated() {
        const auto rest = std::ranges::is_sorted_until(changed);  // the first ones were sorted the last time
        std::sort(rest, changed.end());
        std::inplace_merge(changed.begin(), rest, changed.end());
        changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    }
    void Pack() {
        std::vector<int> ids;
        ids.reserve(objects.Size());
        objects.Each([&](int id, const Object_s&) { ids.push_back(id); });
        objects.Trim();
        boxes = Boxes_t(ids, inNode, BoxOf_s{&objects});
    }

    Objects_t objects;
    const bg::index::dynamic_rstar inNode{16};
    Boxes_t boxes{inNode, BoxOf_s{&objects}};
};

// A std::map leaves its trees where they are in memory, which they need, as each R-tree points to
// the table beside it.
std::map<int, Tree_c>& trees() {
    static std::map<int, Tree_c> all = [] {
        std::map<int, Tree_c> first;
        first[1];  // the model's is always there
        return first;
    }();
    return all;
}
int currentTree = 1;
Tree_c& current() { return trees()[currentTree]; }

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

bool srchFindBox(int tree, int id, geometry::Extrema_c& box) {
    const Tree_c& boxes = trees()[tree];
    const Object_s* const object = boxes.changed.empty() ? boxes.Objects().Find(id) : nullptr;
    if (object) box = toExtrema(object->box);
    return object;
}

bool insert_new_leaf(int id, int kind, const geometry::Extrema_c& box) {
    // The given box settles the id; a mark left behind would let the next Update replace it with
    // the provider's.
    std::erase(current().changed, id);
    return current().Insert(id, kind, box);
}

SearchCursor_t srchStartSearch(int kindMask, const geometry::Extrema_c& box) {
    SearchCursor_t hits;
    Tree_c& tree = current();
    tree.Update();
    if (!isSound(box)) return hits;
    const geometry::Extrema_c wanted = toExtrema(toBox(box));
    // A box turned by 45 degrees needs a larger one around it: a side of 2 becomes about 2.83. The
    // R-tree thus finds too many, and each hit is tested again in the local system.
    const Box_t global = isTurned ? toBox(geometry::TransformBox(geometry::Inverse(toLocal), wanted)) : toBox(wanted);
    for (auto leaf = tree.Boxes().qbegin(bg::index::intersects(global)); leaf != tree.Boxes().qend(); ++leaf) {
        const Object_s& object = *tree.Objects().Find(*leaf);
        // Mask 6 takes kinds 2 and 4 but not 8. An object of kind 0 is found only with 0 or -1.
        if (kindMask != 0 && kindMask != -1 && !(object.kind & kindMask)) continue;
        if (!isTurned || geometry::TransformBox(toLocal, toExtrema(object.box)).Overlaps(wanted)) hits.ids.push_back(*leaf);
    }
    std::ranges::sort(hits.ids);
    return hits;
}

// An object deleted since the search still comes out, so callers must check each id.
int nextleaf(SearchCursor_t& cursor) { return cursor.next < cursor.ids.size() ? cursor.ids[cursor.next++] : 0; }
void srchStopSearch(SearchCursor_t& cursor) { cursor = {}; }

bool srchGetObjectsFromSearchTree(const geometry::Extrema_c& box, std::vector<int>& ids, int kindMask) {
    ids = srchStartSearch(kindMask, box).ids;
    return !ids.empty();
}

bool gettreeminmax(geometry::Extrema_c& extents) {
    current().Update();
    extents = {};
    if (current().Boxes().empty()) return false;
    extents = toExtrema(current().Boxes().bounds());
    return true;
}

void srch_calculate_tree_minmax() { current().Update(); }

bool srch_set_search_tree_transformation(std::span<const double, 12> columns) {
    geoMatrix4x3_t matrix;
    // Values run down the columns: columns[3] is r[0][1], the first row of the second column.
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row) matrix.r[row][column] = columns[3 * column + row];
    matrix.t = {columns[9], columns[10], columns[11]};
    toLocal = matrix;
    isTurned = !(matrix == geoMatrix4x3_t{});
    return true;
}

bool srchUpdateSearchTreeAfterCompactingCB(const IdMap_t& map) {
    Tree_c& tree = trees()[1];
    tree.Update();
    std::vector<std::pair<int, Object_s>> before;
    tree.Objects().Each([&](int id, const Object_s& object) { before.emplace_back(id, object); });
    // Emptied before anything goes back: with 5 to 4 and 4 to 3, renumbering in place could
    // overwrite a box not yet moved. What the map refuses is dropped.
    tree.Clear();
    for (const auto& [id, object] : before)
        if (int to = id; map(id, to, "search tree")) tree.Insert(to, object.kind, toExtrema(object.box));
    return true;
}
