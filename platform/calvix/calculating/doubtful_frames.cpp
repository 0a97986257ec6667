// Frames that can be calculated, and stand otherwise than it seems.

#include "calvix/calculating/warnings.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "calvix/plates.h"
#include "calvix/result_store.h"

using nlohmann::json;

namespace analysis {

// A floor that keeps the distances of its nodes lets no beam between them grow: right by the assumption, and seldom meant.
void tellOfHeatedFloors(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    const auto isHeated = [](const Load_s& load) { return load.kind == LOAD_TEMPERATURE && load.change != 0; };
    // Without any change of temperature the walk through diaphragms, loads and nodes is spared.
    if (std::ranges::none_of(pieces, isHeated)) return;
    std::set<int> pressing;
    for (const int id : model.GetDiaphragms()) {
        Diaphragm_s floor;
        if (!model.GetDiaphragm(id, floor)) continue;
        // The second of the pair is a place in frame.nodes, while the diaphragm knows its nodes by
        // id. The master is asked for separately, so it counts even where the list doesn't name
        // it.
        const auto isHeld = [&](const std::pair<double, int>& on) {
            const int node = frame.nodes[static_cast<size_t>(on.second)].id;
            return node == floor.master || std::ranges::count(floor.nodes, node) > 0;
        };
        for (const Load_s& load : pieces)
            if (isHeated(load))
                if (const Bar_s& bar = frame.bars[static_cast<size_t>(load.object)];
                    bar.nodes.size() > 1 && std::ranges::count_if(bar.nodes, isHeld) > 1)
                    pressing.insert(bar.part);
    }
    if (!pressing.empty())
        warn(model,
             "these parts get warmer or colder between nodes that a rigid diaphragm keeps apart, and press or pull as if they "
             "couldn't change their length at all:" +
                 listOf({pressing.begin(), pressing.end()}) +
                 ". Where the floor grows with them, calculate the temperature without the diaphragm");
}

// Frames that only the torsion of a beam holds, or hardly anything else, can be calculated, and fall over.
void tellOfFarNodes(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results) {
    // Measures the frame by the nodes that have bars; a loose node far away would make the box,
    // and with it the limits below, too large.
    geometry::Extrema_c box;
    for (const Node_s& node : frame.nodes)
        if (!node.bars.empty()) box.Add(node.at);
    if (box.IsEmpty()) return;
    const Vector_c size = box.max - box.min;
    constexpr double most = 0.05, flat = 1000;
    // A frame lower than 1000 has no height to lean over, so its width in plan takes that place.
    const double width = std::max(size.x, size.y), height = size.z < flat ? width : size.z;
    std::optional<Row_s> farthest;
    // Starts at the limit itself and rises with each row that exceeds it more, so the worst row
    // stays, by its share of the limit and not by its length.
    double times = 1;
    results.ForEach([&](const Row_s& row) {
        // Counts on the three values for x, y and z following each other: 0, 1 and 2 are moves,
        // and anything else is another kind of result.
        const int axis = row.valueType - VALUE_MOVED_X;
        if (axis < 0 || axis > 2 || frame.Node(row.object) < 0) return;
        // Sideways 5 % of the height, up and down 5 % of the larger of width and height. A frame
        // of 10000 by 6000 and 4000 high may move 200 sideways and 500 down. A node that goes 600
        // aside is at 3 times its limit and stays the farthest, though another sinks by 1200,
        // which is 2.4 times. A limit of 0, as a single short column has sideways, is passed over.
        const double limit = most * (axis == 2 ? std::max(width, size.z) : height);
        if (limit > 0 && std::abs(row.value) > times * limit) {
            times = std::abs(row.value) / limit;
            farthest = row;
        }
    });
    if (!farthest) return;
    const std::string text = "NODE$" + std::to_string(farthest->object) + " moves " + lengthText(std::abs(farthest->value)) + " along " +
                             "xyz"[farthest->valueType - VALUE_MOVED_X] + " in the LOAD$" + std::to_string(farthest->loadCase) +
                             ". Hardly anything holds the frame there: its forces and utilisations mean nothing until it has bracing, "
                             "stiff joints or supports";
    warn(model, withLoads(withNodes(text, frame), model));
}

// By loads that go down: what comes from aside goes from the floor straight into the braces of walls.
void tellOfRelievedParts(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results, const std::vector<Load_s>& pieces) {
    // A group counts only if all its pieces do. One piece that pushes sideways or brings a
    // temperature puts it among the others as well, and these are taken out after the loop, so the
    // order of the pieces doesn't matter.
    std::set<int> groups, others;
    for (const Load_s& piece : pieces) {
        // Up to 1 % may go aside: 100 N with 10000 N. The sign of z isn't asked, so a group that
        // lifts passes, too, and so does a piece without any force.
        const bool goesDown = std::hypot(piece.force.x, piece.force.y) <= 0.01 * std::abs(piece.force.z);
        (goesDown && piece.kind != LOAD_TEMPERATURE ? groups : others).insert(piece.group);
    }
    for (const int group : others) groups.erase(group);
    if (const Ids_t parts = partsRelieved(frame, results, groups); !parts.empty())
        warn(model, "a rigid diaphragm takes the axial forces that diagonals bring to these parts, and their results lack them:" +
                        listOf(parts) + ". To see them, take \"Slab - shell\" for the slab over them");
}

void tellOfNewParts(AnalysisModel_i& model) {
    const Ids_t later = model.GetLaterParts();
    if (!later.empty()) warn(model, "these parts touch the analysis model, and aren't in it, for they were drawn later:" + listOf(later));
}

void tellOfCrammedParts(AnalysisModel_i& model, const json& input, const std::vector<Row_s>& rows) {
    // By member, as the rows name their objects; only the message needs the part. The sides come
    // in metres and the steel in square millimetres, hence 0.04e6 for 4 %: 0.3 by 0.5 gives 6000.
    std::map<int, double> most;  // the code allows no more steel
    // Input without concrete gives an empty array here, and no limits.
    for (const json& part : input.value("concrete", json::array()))
        most[part.at("members").at(0)] = 0.04e6 * part.at("height").get<double>() * part.at("width").get<double>();
    Ids_t crammed;
    for (const Row_s& row : rows)
        if (row.valueType == VALUE_REINFORCEMENT && row.value > most[row.object]) crammed.push_back(model.GetMemberPart(row.object));
    if (!crammed.empty()) warn(model, "these concrete parts are too small, for they need more than 4 % reinforcement:" + listOf(crammed));
}

}  // namespace analysis
