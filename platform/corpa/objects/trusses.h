#pragma once

// A node of a truss is one place: its diagonals and posts, the purlins on it and the bracing that ends there go equally far when a bay gets
// another width, whatever line is near.

#include <functional>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

class Trusses_c {
public:
    Trusses_c(const std::vector<Reach_s>& all, const Vector_c& direction);
    bool IsWeb(int part) const { return webs.contains(part); }  // a diagonal that ends at the chords of its truss
    bool IsChord(int part) const { return nodes.contains(part); }
    std::optional<double> WayOfNode(int chord, double at) const;  // none: there is no node
    // Of what ends there. `isWhole`: a chord that keeps its length, as that of a truss on a platform
    std::optional<double> WayOfEnd(const Vector_c& end, int self, const std::function<bool(int)>& isWhole) const;

private:
    struct Node_s {
        double at = 0, way = 0;
    };
    const Vector_c direction;
    std::unordered_set<int> webs;
    std::unordered_map<int, const Reach_s*> chords;
    std::unordered_map<int, std::vector<Node_s>> nodes;  // by their chord
};

}  // namespace model::objects
