#include "corpa/inquire/pour_shares.h"

#include <algorithm>
#include <map>

#include "corpa/inquire/mesh_sheets.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/hull.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace model::inquire {

using namespace objects;

namespace {

const db_part_s* castInPlace(const db_rebar_s& bars) {
    constexpr int inPlace = 1;
    const db_part_s* const part = read<db_part_s>(bars.part);
    return part && part->castUnitType == inPlace ? part : nullptr;
}

std::string pourAt(const db_part_s& part, const Vector_c& p) {
    const auto* const pour = read<db_pour_s>(Model_i::Get()->GetPourAt(part.id, geometry::ToLocal(p)));
    return pour && !pour->number.empty() ? pour->number : part.pourPhase ? std::to_string(part.pourPhase) : std::string();
}

std::vector<BreakPlane_s> breaksThrough(int part) {
    Ids_t breaks;
    for (const int pour : db().Referrers(part, DB_POUR_OBJECT))
        for (const int id : read<db_pour_s>(pour)->breaks)
            if (read<db_pour_break_s>(id)) addOnce(breaks, id);
    std::vector<BreakPlane_s> planes;
    for (const int id : breaks) planes.push_back(PlaneOf(*read<db_pour_break_s>(id)));
    return planes;
}

std::map<std::string, double> lengthsInPours(const db_part_s& part, const reinforcement::Bar_s& wire,
                                             const std::vector<BreakPlane_s>& breaks) {
    std::map<std::string, double> lengths;
    double sum = 0;
    for (size_t i = 1; i < wire.points.size(); ++i) {
        const Vector_c &a = wire.points[i - 1], &b = wire.points[i];
        const double length = geometry::Distance(a, b);
        std::vector<double> ends{0, 1};
        for (const BreakPlane_s& plane : breaks) {
            const double from = geometry::Dot(a - plane.on, plane.normal), to = geometry::Dot(b - plane.on, plane.normal);
            if ((from > 0) != (to > 0)) ends.push_back(from / (from - to));
        }
        std::ranges::sort(ends);
        for (size_t end = 1; end < ends.size(); ++end) {
            const double from = ends[end - 1], to = ends[end];
            if (to > from) lengths[pourAt(part, a + (b - a) * ((from + to) / 2))] += (to - from) * length;
        }
        sum += length;
    }
    for (auto& [pour, length] : lengths) length *= reinforcement::Length(wire) / sum;  // as bent
    return lengths;
}

}  // namespace

std::string PourOfBar(const db_rebar_s& group, const reinforcement::Bar_s& bar) {
    const db_part_s* const part = castInPlace(group);
    geometry::Extrema_c box;
    for (const Vector_c& point : bar.points) box.Add(point);
    return part ? pourAt(*part, (box.min + box.max) / 2) : std::string();
}

std::vector<PourShare_s> SharesOfMesh(const db_rebar_s& mesh) {
    const auto [length, width] = MeshSize(mesh);
    const db_part_s* const part = castInPlace(mesh);
    const std::vector<BreakPlane_s> breaks = part ? breaksThrough(part->id) : std::vector<BreakPlane_s>();
    const Bars_s made = MakeBars(mesh);
    std::map<std::string, PourShare_s> shares;
    double sum = 0;
    for (const auto& [wires, longest] : {std::pair(&made.longitudinal, &PourShare_s::length), std::pair(&made.cross, &PourShare_s::width)})
        for (const reinforcement::Bar_s& wire : *wires) {
            if (breaks.empty()) break;
            for (const auto& [pour, own] : lengthsInPours(*part, wire, breaks)) {
                const double steel = own * wire.diameter * wire.diameter;
                PourShare_s& share = shares.try_emplace(pour, pour, 0).first->second;
                share.share += steel;
                share.*longest = std::max(share.*longest, own);
                sum += steel;
            }
        }
    if (shares.size() < 2)
        return {{made.longitudinal.empty() ? "" : PourOfBar(mesh, made.longitudinal[made.longitudinal.size() / 2]), 1, length, width}};
    std::vector<PourShare_s> all;
    for (const auto& [pour, share] : shares) all.push_back({pour, share.share / sum, share.length, share.width});
    return all;
}

}  // namespace model::inquire
