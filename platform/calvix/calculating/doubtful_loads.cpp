// Loads that stand on nothing, count twice, or go where nobody looks for them.

#include "calvix/calculating/warnings.h"

#include <cmath>
#include <map>
#include <numeric>
#include <set>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/load.h"
#include "fundora/text.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"

namespace analysis {

// Reads the three sums from the model's report values. A value that the model doesn't give, or
// gives as something other than a double, leaves its axis at 0, so the caller can't tell a missing
// value from a load without force.
Vector_c resultantOf(int load) {
    Vector_c sum;
    // Each name goes with a pointer to the coordinate that it fills, so one loop body does for all
    // three.
    for (const auto& [name, axis] : {std::pair("RESULTANT_X", &Vector_c::x), {"RESULTANT_Y", &Vector_c::y}, {"RESULTANT_Z", &Vector_c::z}})
        if (model::store::Value_t value; state().model->GetReportValue(load, name, value))
            if (const double* number = std::get_if<double>(&value)) sum.*axis = *number;
    return sum;
}

// For the middle of a sentence, like 'load id: 12 of the group "Snow"'. Where the load or its
// group isn't in the database, the number alone remains.
std::string nameOf(int load) {
    const auto* const record = db().Get<db_load_s>(load);
    const auto* const group = record ? db().Get<db_loadgroup_s>(record->loadGroup) : nullptr;
    return "load id: " + std::to_string(load) + (group ? " of the group \"" + group->name + '"' : "");
}

void tellOfFarLoads(AnalysisModel_i& model, const std::vector<Load_s>& pieces) {
    for (const Load_s& surface : pieces)
        if (surface.kind == LOAD_SURFACE && surface.away > 0)
            warn(model, "the " + nameOf(surface.load) + " lies " + lengthText(surface.away) +
                            " above or below the parts that carry it. If it isn't theirs, move it to where it belongs");
}

// One message for each load and not for each part, as the advice is about the load.
void tellOfPassedBeams(AnalysisModel_i& model, const std::vector<Load_s>& pieces) {
    for (const Load_s& surface : pieces)
        if (!surface.passed.empty())
            warn(model, "these parts lie under the " + nameOf(surface.load) +
                            ", and get nothing of it, for it goes to those on which they end:" + listOf(surface.passed) +
                            ". If they carry the floor, the roof or the wall, give the load another \"Primary axis direction\" on its tab "
                            "\"Load panel\", or name the parts that carry it on the tab \"Distribution\"");
}

// Snow lies on a rooflight, too, but nobody walks where a stair comes up.
void tellOfOpenings(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    // Told once for each load with all its slabs, even if a slab has several such openings.
    constexpr double onSlab = 1000, smallest = 1e6;
    for (const Load_s& surface : pieces) {
        if (surface.kind != LOAD_SURFACE || std::abs(geometry::NormalOf(surface.polygon).z) < 0.7) continue;
        std::set<int> slabs;
        for (const Area_s& area : frame.areas)
            for (const Opening_s& opening : area.openings) {
                // A recess isn't an opening: in a slab of 200, one that is 150 deep is left out
                // and one of 190 goes through. Small holes don't count either, for hardly any load
                // falls on them.
                const bool isThrough =
                    opening.depth > 0.9 * area.thickness && geometry::Length(geometry::AreaVector(opening.corners)) > smallest;
                // The mean of the corners stands for the whole opening. It has to lie within the
                // load in plan and within 1000 of the height of its first corner, so that a load
                // on one storey isn't told of openings in another. An opening that the load only
                // touches with its rim isn't told.
                const Vector_c middle = std::accumulate(opening.corners.begin(), opening.corners.end(), Vector_c()) /
                                        static_cast<double>(opening.corners.size());
                if (isThrough && std::abs(middle.z - surface.polygon[0].z) < onSlab && geometry::IsInPlan(middle, surface.polygon))
                    slabs.insert(area.part);
            }
        if (!slabs.empty())
            warn(model, "the " + nameOf(surface.load) +
                            " counts in the openings of these slabs, too:" + listOf({slabs.begin(), slabs.end()}) +
                            ". If nothing lies there, draw it beside them, or give it to the slabs as \"Loads on the whole area\" in their "
                            "analysis properties");
    }
}

// For these two kinds of pieces `object` is the part itself, and goes into the list as it is; for
// LOAD_BAR it is a place in frame.bars. Mixing them up would name wrong parts.
void tellOfPartsBelowSlabs(AnalysisModel_i& model, const std::vector<Load_s>& pieces) {
    Ids_t carrying, spanned;
    for (const Load_s& piece : pieces) {
        if (piece.kind == LOAD_OF_SLAB_ABOVE) carrying.push_back(piece.object);
        if (piece.kind == LOAD_SPANNED) spanned.push_back(piece.object);
    }
    if (!carrying.empty())
        warn(model, "the slab above these parts doesn't touch them, and yet they carry it, for they may be its joists:" + listOf(carrying) +
                        ". If they only brace the frame, exclude their names in the slab's analysis properties: its loads go \"To all but "
                        "parts named\"");
    if (!spanned.empty())
        warn(model, "the slab above these parts doesn't touch them, and goes over them to the next ones. They get nothing of its load:" +
                        listOf(spanned) + ". If they carry it, move them up to it");
}

void tellOfWalls(AnalysisModel_i& model, const std::vector<Load_s>& pieces) {
    std::set<int> walls, hanging;
    // Adds forces as vectors, and their length is taken only at the end: 3000 N sideways and 4000
    // N down in one group are told as 5.00 kN, and forces against each other cancel.
    std::map<int, Vector_c> byGroup;
    for (const Load_s& piece : pieces) {
        if (piece.kind == LOAD_HANGING) hanging.insert(piece.object);
        // Hanging walls are noted before this line; from here on only those on the ground count,
        // so the sums hold nothing of the others. Walls and sums fill together, and the brackets
        // in the message are never empty when there is a wall.
        if (piece.kind != LOAD_GROUND) continue;
        walls.insert(piece.object);
        byGroup[piece.group] += piece.force;
    }
    std::string sums;
    for (const auto& [group, force] : byGroup) {
        // A group that isn't in the database still gets its sum, only without a name.
        const auto* record = db().Get<db_loadgroup_s>(group);
        sums += (sums.empty() ? "" : ", ") + tools::FormatText("%.2f kN", geometry::Length(force) / 1000) +
                (record ? " of the group \"" + record->name + '"' : "");
    }
    if (!walls.empty())
        warn(model, "these walls stand on the ground. They take their weight and what rests on them there, and no reaction holds it (" +
                        sums + "):" + listOf({walls.begin(), walls.end()}) + ". If one of them hangs on columns, bolt or weld it to these");
    if (!hanging.empty())
        warn(model, "these walls hang on the columns beside them, which carry their weight and what rests on them:" +
                        listOf({hanging.begin(), hanging.end()}));
}

// Loads that stand on nothing and a weight that counts twice don't stop the calculation, but the user has to know.
void tellOfLoads(AnalysisModel_i& model, int weightGroup) {
    // Stays false for loads that were drawn later and for those carried in part: only a load that
    // nothing carries brings up the dialog.
    bool isAnyLeftOut = false;
    std::string later;
    for (const LostLoad_s& load : model.GetLostLoads()) {
        const std::string name = nameOf(load.id);
        const auto kilonewtons = [](double newtons) { return tools::FormatText("%.2f", newtons / 1000); };
        // Asked first, for such a load isn't in the analysis model, and how much of it is carried
        // says nothing. These are gathered for one message, since one command adds them all.
        if (load.isOutside) {
            later += (later.empty() ? " the " : ", the ") + name;
            continue;
        }
        // Something is carried, but not the whole: 7500 of 10000 N reads "7.50 of 10.00 kN".
        if (load.carried > 0) {
            warn(model, "the parts carry " + kilonewtons(load.carried) + " of " + kilonewtons(load.whole) + " kN of the " + name);
            continue;
        }
        isAnyLeftOut = true;
        warn(model, "no part carries the " + name);
    }
    if (!later.empty())
        warn(model, "these loads act on the analysis model, and aren't in it, for they were drawn later:" + later +
                        ". Select them, and add them with \"Add selected\"");
    constexpr int distributionFailure = 4054;
    // After the loop, so that many lost loads bring one dialog, while each has its own warning.
    // Without callbacks only the warnings remain.
    if (isAnyLeftOut && callbacks()) callbacks()->ShowErrorDialog(distributionFailure, "", 0);
    // The combinations are told from here, so whoever calls tellOfLoads needn't call this as well,
    // or the user gets the same warnings twice.
    tellOfCombinations(model);
    // 0 means that there is no such group.
    if (!weightGroup) warn(model, "the model has no group of dead loads; the weight of the parts counts once in each combination");
}

}  // namespace analysis
