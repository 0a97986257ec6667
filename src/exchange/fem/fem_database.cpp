/*
 * Hands out identifiers, and finds or makes nodes, sections and materials for a model that is
 * built up step by step. Nodes are found through a hash of grid cells, names through maps; both
 * know just what came in through these methods, not rows inserted into the tables directly.
 */
#include "exchange/fem/fem_database.h"

#include <cmath>
#include <unordered_set>

namespace {

constexpr double tolerance = 0.0001, cell = 1.0 + 1e-3;  // so that whole millimetres seldom lie at the edge of one

// Different cells may share a key, so NodeAt still compares the coordinates.
uint64_t keyOf(double x, double y, double z) {
    uint64_t key = 0;
    for (const double value : {x, y, z}) {
        key = (key ^ uint64_t(int64_t(std::floor(value / cell)))) * 0x9e3779b97f4a7c15;
        key ^= key >> 29;
    }
    return key;
}

int idOf(const std::string& name, fem_table_c<fem_name_t>& table, std::unordered_map<std::string, int>& ids, fem_database_c& fem) {
    const auto [known, isNew] = ids.try_emplace(name, 0);
    if (isNew) known->second = table.Insert({fem.NextFreeId(), name}).id;
    return known->second;
}

}  // namespace

int fem_database_c::NextFreeId() {
    // One range of numbers for all four tables; nextId also covers those given out whose row is
    // not inserted yet.
    const int free = std::max({nextId, members.Largest() + 1, nodes.Largest() + 1, sections.Largest() + 1, materials.Largest() + 1});
    nextId = free + 1;
    return free;
}

int fem_database_c::NodeAt(const Vector_c& p) {
    const auto isHere = [&](const Vector_c& q) {
        return std::abs(p.x - q.x) < tolerance && std::abs(p.y - q.y) < tolerance && std::abs(p.z - q.z) < tolerance;
    };
    const auto isAtEdge = [](double value) { return std::floor((value - tolerance) / cell) != std::floor((value + tolerance) / cell); };
    // One bit for each direction in which the tolerance crosses the edge of a cell: x = 1001
    // touches cells 999 and 1000, so corners 0 and 1 are searched if y and z are clear of edges.
    // Corner 0 is searched in any case.
    const int edges = isAtEdge(p.x) | isAtEdge(p.y) << 1 | isAtEdge(p.z) << 2;
    for (int corner = 0; corner < 8; ++corner) {  // a neighbour may lie in the next cell
        if (corner & ~edges) continue;
        const auto shift = [corner](int bit) { return corner & bit ? tolerance : -tolerance; };
        for (auto [known, last] = nodesByPlace.equal_range(keyOf(p.x + shift(1), p.y + shift(2), p.z + shift(4))); known != last; ++known)
            if (isHere(nodes.Find(known->second)->p)) return known->second;
    }
    const int id = nodes.Insert({NextFreeId(), p}).id;
    nodesByPlace.emplace(keyOf(p.x, p.y, p.z), id);
    return id;
}

int fem_database_c::SectionOf(const std::string& name) { return idOf(name, sections, sectionsByName, *this); }
int fem_database_c::MaterialOf(const std::string& name) { return idOf(name, materials, materialsByName, *this); }

void fem_database_c::DropUnusedSections() {
    std::unordered_set<int> used;
    for (const fem_member_t& member : members) used.insert(member.section);
    std::vector<bool> isUnused;
    for (const fem_name_t& section : sections) isUnused.push_back(!used.contains(section.id));
    sections.Remove(isUnused);
    // Else SectionOf would hand out the identifier of a removed row.
    std::erase_if(sectionsByName, [&](const auto& known) { return !used.contains(known.second); });
}
