/*
 * Cuts bars and mesh wires where they cross pour breaks or faces of concrete, and picks from the
 * stretches the pour for which the steel has to be in place. Concrete_c gathers the parts and
 * joints around the bars once, then gives each stretch its length, level and pour; firstPourOf
 * chooses among them. For a single bar that choice is the answer. A mesh is divided into pieces by
 * the joints its sheets cannot span, each piece gets one pour, and the steel of the wires is added
 * up by pour into shares.
 */
#include "corpa/inquire/pour_shares.h"

#include <algorithm>
#include <map>

#include "corpa/inquire/mesh_sheets.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/pour_pieces.h"
#include "corpa/objects/rules.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "fundora/text_order.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/reinforcement.h"
#include "voluma/query_interface.h"

namespace model::inquire {

using namespace objects;

namespace {

constexpr int castInPlace = 1;

// Null for bars without a part as well as for every other cast unit type; both public functions
// then answer with an empty pour.
const db_part_s* partOf(const db_rebar_s& bars) {
    const db_part_s* const part = read<db_part_s>(bars.part);
    return part && part->castUnitType == castInPlace ? part : nullptr;
}

// The number of a pour object wins. Without one, or with a blank number, the phase of the part
// stands in, and phase 0 leaves the text empty.
std::string pourAt(const db_part_s& part, const Vector_c& p) {
    const auto* const pour = read<db_pour_s>(Model_i::Get()->GetPourAt(part.id, geometry::ToLocal(p)));
    return pour && !pour->number.empty() ? pour->number : part.pourPhase ? std::to_string(part.pourPhase) : std::string();
}

std::vector<BreakPlane_s> jointsThrough(const std::vector<const db_part_s*>& parts) {
    // A break that several pours refer to is taken once, so that its plane adds one cut and one
    // entry in Sides_t.
    Ids_t breaks;
    for (const db_part_s* const part : parts)
        for (const int pour : db().Referrers(part->id, DB_POUR_OBJECT))
            for (const int id : read<db_pour_s>(pour)->breaks)
                if (read<db_pour_break_s>(id)) addOnce(breaks, id);
    std::vector<BreakPlane_s> planes;
    for (const int id : breaks) planes.push_back(PlaneOf(*read<db_pour_break_s>(id)));
    return planes;
}

struct Stretch_s {  // of a bar, between two joints or faces of concrete
    Vector_c middle;
    double length = 0;
    double level = 0;  // of its lower end. Where the bar goes through upright joints it stays the same, whatever its fall
    std::string pour;
    int phase = 0;
};

// The concrete in which bars of a part may lie: its own, and what they reach as starters do.
class Concrete_c {
public:
    // Neighbours are looked up when the box around the bars sticks out of the part's own box;
    // testing its two extreme corners is enough for that. Bars wholly inside keep a single part
    // and need no solids.
    Concrete_c(const db_part_s& part, const std::vector<reinforcement::Bar_s>& all) : parts{&part} {
        geometry::Extrema_c bars;
        for (const reinforcement::Bar_s& bar : all)
            for (const Vector_c& point : bar.points) bars.Add(point);
        geometry::Extrema_c own;
        if (Model_i::Get()->GetExtrema(part.id, 3, own) && !(own.Contains(bars.min) && own.Contains(bars.max)))
            for (const int id : Model_i::Get()->ObjectsInBox(bars)) {
                const db_part_s* const other = id == part.id ? nullptr : read<db_part_s>(id);
                if (other && isConcretePart(*other) && other->castUnitType == castInPlace) parts.push_back(other);
            }
        joints = jointsThrough(parts);
        // One solid for each part and in the same order, because partAt uses an index found in one
        // list to read the other.
        if (parts.size() > 1)
            for (const db_part_s* const one : parts) solids.push_back(solids::GetQueryInterface()->sol_create(one->id));
    }

    const std::vector<BreakPlane_s>& Joints() const { return joints; }

    std::vector<Stretch_s> StretchesOf(const reinforcement::Bar_s& bar) const {
        std::vector<Stretch_s> stretches;
        double level = bar.points.empty() ? 0 : bar.points[0].z;
        for (size_t i = 1; i < bar.points.size(); ++i) {
            const Vector_c &a = bar.points[i - 1], way = bar.points[i] - a;
            // A leg counts as rising or falling if its height is more than half its length: 600
            // over a length of 1000 changes the level, 400 does not. Flat legs leave it as it was,
            // so pours side by side along a sloping bar are not ordered by height.
            const double length = geometry::Length(way), rise = std::abs(way.z) > length / 2 ? way.z : 0;
            const std::vector<double> ends = endsBetween(a, bar.points[i]);
            for (size_t end = 1; end < ends.size(); ++end) {
                const double from = ends[end - 1], to = ends[end];
                if (to <= from) continue;
                const Vector_c middle = a + way * ((from + to) / 2);
                const db_part_s& part = partAt(middle);
                // The lower end is where a stretch begins on a rising leg and where it ends on a
                // falling one: a leg from level 3000 down to 0, cut at half, gives 1500 for its
                // first stretch and 0 for its second.
                stretches.push_back(
                    {middle, (to - from) * length, level + rise * (rise > 0 ? from : to), pourAt(part, middle), part.pourPhase});
            }
            level += rise;
        }
        return stretches;
    }

private:
    std::vector<double> endsBetween(const Vector_c& a, const Vector_c& b) const {  // from 0 to 1
        std::vector<double> ends{0, 1};
        for (const BreakPlane_s& plane : joints) {
            const double from = geometry::Dot(a - plane.on, plane.normal), to = geometry::Dot(b - plane.on, plane.normal);
            // With distances of 300 and -700 from the plane the cut lies at 300 / 1000 = 0.3. The
            // two are on different sides here, so the divisor cannot be zero.
            if ((from > 0) != (to > 0)) ends.push_back(from / (from - to));
        }
        const geometry::SystemScope global{geoTransformation_t()};
        std::vector<Vector_c> met;
        for (const solids::Solid_t& solid : solids) {
            solids::IntersectLine(solid, a, b, met);
            // A hit beyond b is pulled back to 1, where it makes an empty span and no stretch.
            for (const Vector_c& p : met) ends.push_back(std::clamp(geometry::Distance(a, p) / geometry::Distance(a, b), 0., 1.));
        }
        // Cuts arrive by plane and then by solid, while StretchesOf pairs neighbours and needs
        // them ascending. Equal cuts do no harm, as it skips empty spans.
        std::ranges::sort(ends);
        return ends;
    }

    // The first match wins, so the own part takes precedence where solids overlap. It is also the
    // fallback for points outside all of them and when there are no solids. An empty solid is
    // passed over but keeps its place, so the index still fits parts.
    const db_part_s& partAt(const Vector_c& p) const {
        const auto around = std::ranges::find_if(solids, [&](const solids::Solid_t& solid) {
            return solid && HasInside({{solid}, {}}, p);
        });
        return *parts[around == solids.end() ? 0 : size_t(around - solids.begin())];
    }

    std::vector<const db_part_s*> parts;  // its own first
    std::vector<solids::Solid_t> solids;  // of each, if there are several
    std::vector<BreakPlane_s> joints;
};

bool isCastBefore(const Stretch_s& a, const Stretch_s& b) {
    constexpr double sameLevel = 1;
    // Stretches without a pour come last. After the phase the level decides, and the pour number
    // does so for levels at most 1 apart: 0 and 3000 go by height, 0 and 0.5 by number.
    if (a.pour.empty() || b.pour.empty()) return !a.pour.empty();
    if (a.phase != b.phase) return a.phase < b.phase;
    return std::abs(a.level - b.level) > sameLevel ? a.level < b.level : tools::NaturalLess(a.pour, b.pour);
}

// Steel has to be there before the first of the concrete around it is cast. To touch that is not enough.
std::string firstPourOf(const std::vector<Stretch_s>& stretches, double diameter) {
    // Lengths are added up by pour before any is judged. A bar of diameter 16 with 10 in pour "1"
    // and 2000 in pour "2" belongs to "2", since 10 does not exceed 16. A sole pour is taken
    // however short the bar is in it.
    std::map<std::string, double> lengths;
    for (const Stretch_s& one : stretches) lengths[one.pour] += one.length;
    const Stretch_s* first = nullptr;
    for (const Stretch_s& one : stretches)
        if ((lengths[one.pour] > diameter || lengths.size() == 1) && (!first || isCastBefore(one, *first))) first = &one;
    return first ? first->pour : std::string();
}

// Sheets that are long enough stand through a joint as bars do; larger meshes are laid in several, and end there.
std::vector<BreakPlane_s> jointsBetweenSheets(const db_rebar_s& mesh, const std::vector<reinforcement::Bar_s>& wires,
                                              std::vector<BreakPlane_s> joints) {
    constexpr double usual = 6000;
    const ::catalogs::Mesh_s* const sheet = SheetOf(mesh);
    const double longest = sheet ? std::max(sheet->length, sheet->width) : usual;
    // What counts is how far the wires extend across the joint: with sheets of 6000, a mesh that
    // extends 5000 loses the joint and stays whole, one of 9000 keeps it and is divided there.
    std::erase_if(joints, [&](const BreakPlane_s& joint) {
        double low = 1e300, high = -1e300;
        for (const reinforcement::Bar_s& wire : wires)
            for (const Vector_c& point : wire.points) {
                low = std::min(low, geometry::Dot(point, joint.normal));
                high = std::max(high, geometry::Dot(point, joint.normal));
            }
        return high - low <= longest;
    });
    return joints;
}

using Sides_t = std::vector<bool>;  // on which side of each joint
// A point on the plane counts as the false side, as in endsBetween. Without joints the key is
// empty and the whole mesh is one piece.
Sides_t sidesOf(const Vector_c& p, const std::vector<BreakPlane_s>& joints) {
    Sides_t sides;
    for (const BreakPlane_s& joint : joints) sides.push_back(geometry::Dot(p - joint.on, joint.normal) > 0);
    return sides;
}

}  // namespace

std::string PourOfBar(const db_rebar_s& group, const reinforcement::Bar_s& bar) {
    const db_part_s* const part = partOf(group);
    return part ? firstPourOf(Concrete_c(*part, {bar}).StretchesOf(bar), bar.diameter) : std::string();
}

std::vector<PourShare_s> SharesOfMesh(const db_rebar_s& mesh) {
    const auto [length, width] = MeshSize(mesh);
    const db_part_s* const part = partOf(mesh);
    if (!part) return {{"", 1, length, width}};
    const Bars_s made = MakeBars(mesh);
    std::vector<reinforcement::Bar_s> wires = made.longitudinal;
    // Longitudinal wires stay in front: further down the index alone tells them from cross wires.
    wires.insert(wires.end(), made.cross.begin(), made.cross.end());
    const Concrete_c concrete(*part, wires);
    const std::vector<BreakPlane_s> joints = jointsBetweenSheets(mesh, wires, concrete.Joints());
    std::vector<std::vector<Stretch_s>> stretches;  // of each wire
    // Stretches of different wires on the same side of all remaining joints form one piece. These
    // joints are among the planes that cut the wires, so the middle of a stretch speaks for all of
    // it.
    std::map<Sides_t, std::vector<Stretch_s>> pieces;
    for (const reinforcement::Bar_s& wire : wires)
        for (const Stretch_s& one : stretches.emplace_back(concrete.StretchesOf(wire))) pieces[sidesOf(one.middle, joints)].push_back(one);
    std::map<Sides_t, std::string> pours;
    // One pour for the entire piece, even if some stretches of it lie in a later one. Without
    // wires there are no pieces, and wires[0] is not touched.
    for (const auto& [sides, piece] : pieces) pours[sides] = firstPourOf(piece, wires[0].diameter);

    std::map<std::string, PourShare_s> shares;
    double sum = 0;
    for (size_t i = 0; i < wires.size(); ++i) {
        std::map<std::string, double> lengths;
        double sharp = 0;  // as if the wire had sharp corners
        for (const Stretch_s& one : stretches[i]) {
            lengths[pours[sidesOf(one.middle, joints)]] += one.length;
            sharp += one.length;
        }
        double PourShare_s::*const longest = i < made.longitudinal.size() ? &PourShare_s::length : &PourShare_s::width;
        for (const auto& [pour, sharpLength] : lengths) {
            // Scales the stretches to the real length of the wire: 1200 and 800 of a sharp 2000
            // become 1170 and 780 if it measures 1950. Length times diameter squared stands for
            // the volume, as constant factors cancel out in the division by sum.
            const double own = sharpLength * reinforcement::Length(wires[i]) / sharp, steel = own * wires[i].diameter * wires[i].diameter;
            // Begins at 0, because the default share of 1 would be counted on top of the steel.
            PourShare_s& share = shares.try_emplace(pour, pour, 0).first->second;
            share.share += steel;
            share.*longest = std::max(share.*longest, own);
            sum += steel;
        }
    }
    // With a single pour the size is that of the mesh itself, not the longest wire measured above.
    if (shares.size() < 2) return {{shares.empty() ? "" : shares.begin()->first, 1, length, width}};
    std::vector<PourShare_s> all;
    for (const auto& [pour, share] : shares) all.push_back({pour, share.share / sum, share.length, share.width});
    return all;
}

}  // namespace model::inquire
