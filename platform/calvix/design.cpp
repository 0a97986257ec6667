/*
 * Turns an analysis frame into design input for the engine: material strengths, factors, buckling
 * lengths, deflection spans and reinforcement data, as JSON in metres and pascals. DesignValues_c
 * merges defaults with the settings of the model and of single parts. BucklingLengths_c indexes
 * the links and floors of one frame, then searches joint by joint for what holds a part,
 * separately about y and z. About collects those places, Of cuts the part into pieces between
 * them, and Beyond follows it past its ends. spansOf, staysOf and addDesign each build such an
 * object, whose caches hold for an unchanged frame.
 */
#include "calvix/design.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <set>

#include "calvix/state.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"

using nlohmann::json;

namespace analysis {

json vectorOf(const Vector_c& v) { return {v.x, v.y, v.z}; }
json metres(const Vector_c& p) { return vectorOf(p / 1000); }

namespace {

// Accepts both units: 355 stays 355, and 355e6 Pa becomes 355 as well. Whatever is 1e5 or more
// counts as pascals.
double inNewtonPerSquareMillimetre(double strength) {
    constexpr double leastInPascal = 1e5;  // below, it is N/mm², as in models of before
    return strength < leastInPascal ? strength : strength * 1e-6;
}

// Index 0 is about y and index 1 about z. For a skew profile both inertias hold the lesser
// principal one, so that a check about either axis meets the weak direction.
struct Buckling_s {  // about y and z
    std::array<double, 2> inertia{}, imperfection{};
    bool isSkew = false;  // it gives way between the two axes
};

// The curves of EN 1993-1-1, table 6.2. Hollow profiles count as cold formed, for nothing tells how they were made.
Buckling_s bucklingOf(const std::string& name, const CrossSection_s& section) {
    // If the name stands for a pair, the catalog is asked about one of the two. The product of
    // inertia of that one is doubled further down, to fit the section values, which are those of
    // the pair.
    const std::string profile = oneOfTwins(name);
    constexpr double a = 0.21, b = 0.34, c = 0.49, d = 0.76;
    enum Type_e { I_SHAPE = 1, ANGLE = 2, BOX = 11, WIDE_BOX = 13 };
    constexpr int rolledI = 1001, rolledAngle = 2001, skew[] = {ANGLE, 3, 15, 19, 20, 24, 25, 26};  // Z sections, folded edges, bulb flats
    // Curve c about both axes is what remains for a known profile that none of the branches below
    // picks out.
    Buckling_s result{{section.Iy, section.Iz}, {c, c}};
    catalogs::ProfileManager_i* const catalog = state().profiles ? state().profiles->GetProfileManager() : nullptr;
    int type = 0, subType = 0;
    // A profile that the catalog can't tell gets d, the curve with the greatest imperfection and
    // so the least resistance. It is not treated as skew.
    if (!catalog || !catalog->GetProfileTypeAndSubType(profile, 1, type, subType)) {
        result.imperfection = {d, d};
        return result;
    }
    if (type == I_SHAPE) {
        double thickness = 0;
        // Takes the greatest thickness that the catalog knows under these names. If it knows none,
        // thickness stays 0 and the branches for thin flanges apply.
        for (const char* name : {"FLANGE_THICKNESS", "FLANGE_THICKNESS_1", "FLANGE_THICKNESS_2"})
            if (double one = 0; catalog->GetProfileProperty(profile, name, one)) thickness = std::max(thickness, one);
        // Subtypes other than the rolled one count as welded. A rolled section 300 high and 150
        // wide is above 1.2 * 150 = 180, so with thin flanges it gets a about y and b about z. One
        // of 200 by 200 is below 240 and gets b and c.
        if (subType != rolledI)
            result.imperfection = thickness <= 40 ? std::array{b, c} : std::array{c, d};
        else if (section.height > 1.2 * section.width)
            result.imperfection = thickness <= 40 ? std::array{a, b} : thickness <= 100 ? std::array{b, c} : std::array{d, d};
        else
            result.imperfection = thickness <= 100 ? std::array{b, c} : std::array{d, d};
    } else if (subType == rolledAngle || type == BOX || type == WIDE_BOX) {
        result.imperfection = {b, b};
    }
    if (std::ranges::count(skew, type)) {
        catalogs::Outlines_t outlines;
        // Without outlines there is no product of inertia, so the profile keeps the inertias about
        // y and z and isSkew stays false.
        if (!catalog->GetCrossSections(profile, 0, -1, 1000, outlines)) return result;
        const double product = catalogs::ComputeSectionValues(outlines).product * (profile == name ? 1 : 2),
                     half = (section.Iy - section.Iz) / 2;
        // The lesser principal inertia, as on Mohr's circle: the mean less the radius. With Iy =
        // Iz = 100 and a product of 60 the radius is 60 and 40 remains, far less than about either
        // axis.
        result.inertia.fill((section.Iy + section.Iz) / 2 - std::hypot(half, product));
        result.isSkew = true;
    }
    return result;
}

}  // namespace

DesignValues_c::DesignValues_c(AnalysisModel_i& of) : model(of) {
    AnalysisEngines_i& library = *Analysis_i::Get();
    const std::string engine = model.GetEngine();
    for (const int cls : {STEEL, CONCRETE, TIMBER}) {
        // A code of 0 in the model means that none is chosen there, so the default of the engine
        // is taken.
        const int code = model.GetDesignCode(cls) ? model.GetDesignCode(cls) : library.GetDefaultDesignCode(engine, cls);
        const std::string name = library.GetDesignCodeName(engine, cls, code);
        for (const int id : library.GetDesignParameters(engine, name, 0, cls))
            if (Parameter_s parameter; library.GetParameterDescription(engine, name, id, parameter))
                parameters[{cls, id}] = parameter.defaultValue;
        // Has to follow the defaults, as the later assignment to the same class and id wins.
        for (const DesignFactor_s& changed : model.GetChangedParameters(cls)) parameters[{cls, changed.id}] = changed.value;
        // The library comes first and the model second, so that the model overrides. Factors that
        // are not positive are skipped, which leaves the earlier value in place.
        for (const DesignFactors_t& known : {library.GetDefaultFactors(engine, cls, code), model.GetDesignFactors(cls)})
            for (const DesignFactor_s& factor : known)
                if (factor.value > 0) factors[{cls, factor.id}] = factor.value;
    }
}

// An unknown factor is 1, so that a strength divided by it stays as it is.
double DesignValues_c::Factor(int cls, int id) const {
    const auto found = factors.find({cls, id});
    return found == factors.end() ? 1 : found->second;
}

// The part's own value comes before that of the model, but only if it is positive: 0 on a part
// means not set. The result is 0 if nobody knows the parameter, which is why callers test for more
// than 0.
double DesignValues_c::Of(const db_analysis_part_s& part, int cls, int parameter) const {
    if (const auto own = part.designValues.find(parameter); own != part.designValues.end() && own->second > 0) return own->second;
    const auto found = parameters.find({cls, parameter});
    return found == parameters.end() ? 0 : found->second;
}

// Asks the model once for each name. A negative e marks a material that wasn't found, so that the
// failure is remembered too. The pointer leads into the cache and is valid no longer than this
// object.
const Material_s* DesignValues_c::MaterialOf(const db_analysis_part_s& part) {
    const std::string name = materialOf(part);
    const auto [found, isNew] = materials.try_emplace(name);
    if (isNew && !model.GetMaterial(name, found->second)) found->second.e = -1;
    return found->second.e < 0 ? nullptr : &found->second;
}

// Every type but concrete and timber reads its strength from the steel parameters. A value typed
// there may be in either unit, while that of the material is taken as it stands.
double DesignValues_c::StrengthOf(const db_analysis_part_s& part, const Material_s& material) const {
    const double own = Of(part, material.type == CONCRETE || material.type == TIMBER ? material.type : STEEL, YIELD_STRENGTH);
    return own > 0 ? inNewtonPerSquareMillimetre(own) : material.strength;
}

// Buckling lengths
// ---------------------------------------------------------------------------------------------------------------------------------------

BucklingLengths_c::BucklingLengths_c(const Frame_s& of) : frame(of), floors(diaphragmsOf(of)) {
    // Entered both ways, so that a lookup from either node of a link finds the other.
    for (const Link_s& link : frame.links) {
        linked.emplace(link.node[0], link.node[1]);
        linked.emplace(link.node[1], link.node[0]);
    }
    for (const HeldNodes_s& floor : floors) {
        // floorsOf keeps the addresses of elements of floors, so floors must not grow or be
        // replaced after this.
        for (const int node : floor.nodes) floorsOf.emplace(node, &floor);
        for (const int member : membersAlong(frame, floor)) heldAlong.emplace(member, floor.normal);
    }
}

// A floor stops movement in its own plane. For a beam under a level slab the normal is vertical:
// about z the beam would give sideways, the product is 0 and the slab holds it. About y it would
// give up or down, the product is 1 and the slab doesn't.
bool BucklingLengths_c::IsHeldAlong(int member, bool isAboutZ) const {
    const auto floor = heldAlong.find(member);
    if (floor == heldAlong.end()) return false;
    const Vector_c way = WayOf(frame.bars[static_cast<size_t>(frame.members[static_cast<size_t>(member)].bar)], isAboutZ);
    return std::abs(geometry::Dot(way, floor->second)) < 0.3;
}

// The bars at the node and at those linked directly to it; links of links are not followed. A bar
// that has places at both nodes of a link is listed twice.
std::vector<int> BucklingLengths_c::BarsAt(int node) const {
    std::vector<int> bars = frame.nodes[static_cast<size_t>(node)].bars;
    const auto [from, to] = linked.equal_range(node);
    for (auto i = from; i != to; ++i) {
        const std::vector<int>& others = frame.nodes[static_cast<size_t>(i->second)].bars;
        bars.insert(bars.end(), others.begin(), others.end());
    }
    return bars;
}

// Goes one link far, as BarsAt does. Callers use it to tell a bar's other places from those that
// belong to the joint they start from.
bool BucklingLengths_c::AreOneJoint(int node, int other) const {
    const auto [from, to] = linked.equal_range(node);
    return node == other || std::any_of(from, to, [other](const auto& link) { return link.second == other; });
}

// Floors whose plane lies within about 45 degrees of the given direction, as these can hold a node
// that way.
std::vector<const HeldNodes_s*> BucklingLengths_c::FloorsAt(int node, const Vector_c& way) const {
    std::vector<const HeldNodes_s*> found;
    const auto [from, to] = floorsOf.equal_range(node);
    for (auto i = from; i != to; ++i)
        if (std::abs(geometry::Dot(i->second->normal, way)) < 0.7) found.push_back(i->second);
    return found;
}

namespace {

// Bars keep the order of frame.bars. Callers take the first and last as the ends of the part and
// add up lengths in between, so that order has to run along the part. No list is empty, which
// their front() and back() rely on.
std::map<int, std::vector<int>> barsOfParts(const Frame_s& frame) {  // of those with members
    std::map<int, std::vector<int>> parts;
    for (size_t i = 0; i < frame.bars.size(); ++i)
        if (!frame.bars[i].members.empty()) parts[frame.bars[i].analysisPart].push_back(static_cast<int>(i));
    return parts;
}

constexpr double oneJoint = 50;  // what meets a part within this length holds it in one place

// The sign is dropped, so a bar drawn the other way round is in line as well. The second argument
// has to be of length 1.
bool isInLine(const Bar_s& bar, const Vector_c& along) {
    constexpr double cosineOf20Degrees = 0.94;
    return std::abs(geometry::Dot(geometry::Normalised(bar.b - bar.a), along)) > cosineOf20Degrees;
}

}  // namespace

// A code of 1 means free, as in IsHinged. One displacement that isn't free is enough, in whatever
// direction.
bool BucklingLengths_c::IsSupported(int node) const {
    const Node_s& at = frame.nodes[static_cast<size_t>(node)];
    return at.supported && std::ranges::any_of(at.support.code.begin(), at.support.code.begin() + 3, [](int code) { return code != 1; });
}

// The coarse test: does anything meet the part here that could hold it at all? Whether that itself
// stays in place is for IsHeldBetween to find out. Both vectors have to be of length 1, and bars
// of the part itself don't count.
bool BucklingLengths_c::IsHeld(int node, const Vector_c& along, const Vector_c& way, int analysisPart) const {
    if (IsSupported(node) || !FloorsAt(node, way).empty()) return true;
    const bool isColumn = std::abs(along.z) > 0.9;  // braces lean more
    const auto isHeldAt = [&](int at) {
        return std::ranges::any_of(BarsAt(at), [&](int index) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(index)];
            if (bar.analysisPart == analysisPart || isInLine(bar, along)) return false;
            // A column isn't held by a beam that runs across the direction in which it would give.
            // For other parts the direction of the bar doesn't matter here.
            if (isColumn && std::abs(geometry::Dot(geometry::Normalised(bar.b - bar.a), way)) < 0.3) return false;
            return std::ranges::any_of(bar.nodes, [&](const auto& on) {  // else it only hangs there, as a bracket does
                // The bar needs a place outside this joint that is supported or where another bar
                // meets it. BarsAt counts the bar itself, hence more than 1.
                return !AreOneJoint(at, on.second) && (IsSupported(on.second) || BarsAt(on.second).size() > 1);
            });
        });
    };
    const auto isHeldBeside = [&](const auto& on) { return on.second != node && AreBeside(node, on.second) && isHeldAt(on.second); };
    const auto isHeldBy = [&](int index) {  // purlins hold a column also by the rafter on which they lie
        const Bar_s& beam = frame.bars[static_cast<size_t>(index)];
        return !isInLine(beam, along) && (std::ranges::any_of(beam.nodes, isHeldBeside) || HoldsEnd(index, node, way, analysisPart));
    };
    // The detour by the beams at the node is for columns: places on such a beam close by may be
    // held, or the beam holds the column by its bending.
    return isHeldAt(node) || (isColumn && std::ranges::any_of(BarsAt(node), isHeldBy));
}

// Between the first and the last place that hold a part, others do so only where they can't go with it: a secondary beam rests on its
// girder, and a rail between two columns that nothing braces holds neither.
bool BucklingLengths_c::IsHeldBetween(int node, const Bar_s& bar, const Vector_c& along, const Vector_c& way) const {
    if (IsSupported(node)) return true;
    // Applies where the part would give up or down. A bar with a reach of 200 is carried by one
    // that crosses it with a reach above 240.
    const bool isCarried = std::abs(way.z) > 0.7 && std::ranges::any_of(BarsAt(node), [&](int index) {  // by a deeper beam
                               const Bar_s& other = frame.bars[static_cast<size_t>(index)];
                               return other.analysisPart != bar.analysisPart && !isInLine(other, along) && other.reach > 1.2 * bar.reach;
                           });
    return isCarried || IsStayed(node, bar, along, way);
}

// Whether one comes from there, on floors and on bars that run the way in which the part would give, to a support, a brace, a wall, a
// stiff frame or a column that is much stiffer that way. What meets a bar on the way close beside these counts as well, else what it gives
// by its bending between places that are held so.
bool BucklingLengths_c::IsStayed(int start, const Bar_s& of, const Vector_c& along, const Vector_c& way, bool alsoByBending) const {
    // A search with a stack. seen keeps it from visiting a node twice and so from running in
    // circles. beside holds the nodes that were reached by being close, not by a bar on the way:
    // from these no second step of that kind is taken, else the search could creep along a bar
    // from one near place to the next.
    std::set<int> seen{start}, beside;
    for (std::vector<int> nodes{start}; !nodes.empty();) {
        const int node = nodes.back();
        nodes.pop_back();
        // The start is left out, as the callers test its support themselves and an area there
        // isn't meant to end the search.
        if (node != start && (IsSupported(node) || !frame.nodes[static_cast<size_t>(node)].areas.empty())) return true;
        // A floor is rigid in its plane, so all of its nodes are as good as reached once one of
        // them is.
        for (const HeldNodes_s* const floor : FloorsAt(node, way))
            for (const int next : floor->nodes)
                if (seen.insert(next).second) nodes.push_back(next);
        for (const int index : BarsAt(node)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(index)];
            const Vector_c run = geometry::Normalised(bar.b - bar.a);
            const double onWay = std::abs(geometry::Dot(run, way)), onPart = std::abs(geometry::Dot(run, along));
            // The part can't hold itself: its own bars would move along with it.
            if (bar.analysisPart == of.analysisPart) continue;
            if (node != start && IsProp(bar, node, of, way)) return true;
            // A bar across the way passes no force on by its length. Its places count only if they
            // are close to the node; the others are left to the test by bending at the end.
            if (onWay < 0.3) {
                for (const auto& [place, next] : bar.nodes)
                    if (!beside.contains(node) && AreBeside(node, next) && seen.insert(next).second) {
                        beside.insert(next);
                        nodes.push_back(next);
                    }
                continue;
            }
            const auto leadsOn = [&](const auto& on) {
                return !AreOneJoint(node, on.second) && (IsSupported(on.second) || BarsAt(on.second).size() > 1);
            };
            if (std::ranges::none_of(bar.nodes, leadsOn)) continue;
            // At this point the bar has a share in the way. If it also has one along the part it
            // is a brace: at 45 degrees both shares are 0.71. A beam at a right angle has 1 and 0;
            // it ends the search only if the way is level and it has no hinges, as in a stiff
            // frame.
            if (onPart > 0.3 || (std::abs(way.z) < 0.7 && IsStiff(bar))) return true;
            // A hinged strut or rail holds nothing by itself but hands the question on to its
            // other places.
            for (const auto& [place, next] : bar.nodes)
                if (seen.insert(next).second) nodes.push_back(next);
        }
    }
    // HoldOf calls this method with false. Without that the two would call each other without end.
    if (!alsoByBending) return false;
    // Bars that meet the part themselves are no help by their bending, for they lean on what they
    // would have to hold.
    const auto leansOnPart = [&](const Bar_s& bar) {
        return std::ranges::any_of(bar.nodes, [&](const auto& on) {
            return std::ranges::any_of(BarsAt(on.second),
                                       [&](int other) { return frame.bars[static_cast<size_t>(other)].analysisPart == of.analysisPart; });
        });
    };
    // The figure fits IsProp: the middle of a length L = 2a gives 6 EI / a³ = 48 EI / L³, and 20
    // times that is 960.
    constexpr double ofMiddle = 950;  // as much as a prop gives
    const double needed = ofMiddle * NeedOf(of, way);
    return std::ranges::any_of(seen, [&](int node) {
        return std::ranges::any_of(BarsAt(node), [&](int index) {
            return HoldOf(index, node, way) > needed && !leansOnPart(frame.bars[static_cast<size_t>(index)]);
        });
    });
}

bool BucklingLengths_c::AreBeside(int node, int other) const {
    constexpr double most = 500;
    return geometry::Distance(frame.nodes[static_cast<size_t>(node)].at, frame.nodes[static_cast<size_t>(other)].at) < most;
}

// To hold one end of a post takes π² EI / L³ of it, and as a rule there are several.
bool BucklingLengths_c::HoldsEnd(int index, int node, const Vector_c& way, int analysisPart) const {
    // π² is about 9.9, so 40 allows for some four posts that lean on the same bar.
    constexpr double ofEnd = 40;
    const std::vector<int>& here = frame.nodes[static_cast<size_t>(node)].bars;
    // Looks for the post among the bars of the node itself, without links. If it isn't there the
    // answer is no.
    const auto post = std::ranges::find(here, analysisPart, [this](int bar) { return frame.bars[static_cast<size_t>(bar)].analysisPart; });
    return post != here.end() && HoldOf(index, node, way) > ofEnd * NeedOf(frame.bars[static_cast<size_t>(*post)], way);
}

double BucklingLengths_c::NeedOf(const Bar_s& bar, const Vector_c& way) const {  // EI / L³, with E = 1
    // The greater of the two lengths counts, so that a short bar of a longer part doesn't seem to
    // need more than the whole does.
    return StiffnessOf(bar, way) / std::pow(std::max(bar.whole, bar.Length()), 3);
}

// What a bar that runs across that way gives there by its bending, with E = 1: between two places at which it is stayed, or beside them
double BucklingLengths_c::HoldOf(int index, int node, const Vector_c& way) const {
    const Bar_s& bar = frame.bars[static_cast<size_t>(index)];
    const Vector_c along = geometry::Normalised(bar.b - bar.a);
    const auto on = std::ranges::find(bar.nodes, node, &std::pair<double, int>::second);
    // Gives 0 for a bar that has no place at this very node or that doesn't run across the way.
    if (on == bar.nodes.end() || std::abs(geometry::Dot(along, way)) > 0.3) return 0;
    const auto rounded = [](double share) { return static_cast<int>(std::lround(10 * share)); };
    // The direction is rounded to tenths for the key, so directions that differ slightly share an
    // entry, filled for the first of them. This spares a search for each node that asks about the
    // same bar.
    const auto [known, isNew] = staysOfBars.try_emplace({index, rounded(way.x), rounded(way.y), rounded(way.z)});
    std::vector<double>& stays = known->second;
    // Stores where the bar is stayed, in mm from its start. The lower_bound below needs these in
    // ascending order, so bar.nodes has to be sorted by place.
    if (isNew)
        for (const auto& [place, at] : bar.nodes)
            if (IsSupported(at) || IsStayed(at, bar, along, way, false)) stays.push_back(place * bar.Length());
    // On fewer than two places the bar could turn away and gives nothing.
    if (stays.size() < 2) return 0;
    // Keeps the distances from becoming 0 where the node is at a stay itself. The result is then
    // very large, as it should be, and not a division by zero.
    constexpr double least = 1;
    const double at = on->first * bar.Length();
    const size_t next = static_cast<size_t>(std::ranges::lower_bound(stays, at) - stays.begin());
    const double stiffness = 3 * StiffnessOf(bar, way);
    if (next > 0 && next < stays.size()) {
        // A beam on two supports under a point load: 3 EI (a + b) / (a² b²). With a = b = L / 2
        // this is the known 48 EI / L³.
        const double a = std::max(at - stays[next - 1], least), b = std::max(stays[next] - at, least);
        return stiffness * (a + b) / (a * a * b * b);
    }
    // Outside the outermost stays the bar acts as an overhang c next to a span L, which gives 3 EI
    // / (c² (L + c)). The span is that of the two stays nearest to the node.
    const double beyond = std::max(next ? at - stays.back() : stays.front() - at, least),
                 span = next ? stays.back() - stays[stays.size() - 2] : stays[1] - stays[0];
    return stiffness / (beyond * beyond * (span + beyond));
}

double BucklingLengths_c::StiffnessOf(const Bar_s& bar, const Vector_c& way) const {  // mm⁴, against bending that way
    const auto [known, isNew] = sections.try_emplace(sectionOf(bar));
    if (isNew) sectionAt(known->first, 0, known->second);
    // The square of the cosine blends the two inertias: Iy if the way is that of up, Iz if square
    // to it, half of each at 45 degrees. The limit of 1 catches rounding.
    const double up = geometry::Dot(bar.up, way);
    return std::lerp(known->second.Iz, known->second.Iy, std::min(up * up, 1.0));
}

// In the middle of a length 2a a column gives 6 EI / a³. To hold one post there takes 4 π² EI / a³ of that post: 6.6 times as much. As a
// rule it has several to hold.
bool BucklingLengths_c::IsProp(const Bar_s& column, int node, const Bar_s& of, const Vector_c& way) const {
    // With 6.6 needed for each post, 20 is enough for about three of them.
    constexpr double muchStiffer = 20;
    // Both ends of the column have to stand on something other than this node, else it would go
    // along with what it should hold.
    const auto isHeldAt = [&](int end) { return end != node && (IsSupported(end) || BarsAt(end).size() > 1); };
    return isInLine(column, geometry::Normalised(of.b - of.a)) && !column.nodes.empty() && isHeldAt(column.nodes.front().second) &&
           isHeldAt(column.nodes.back().second) && StiffnessOf(column, way) > muchStiffer * StiffnessOf(of, way);
}

// Looks at both ends of every member, about y and about z; any code but 0 there rules the bar out.
// A bar without members passes.
bool BucklingLengths_c::IsStiff(const Bar_s& bar) const {  // it has no hinges
    return std::ranges::all_of(bar.members, [this](int member) {
        const auto& release = frame.members[static_cast<size_t>(member)].release;
        return std::ranges::all_of(release, [](const Restraint_s& end) { return end.code[4] == 0 && end.code[5] == 0; });
    });
}

// end is 0 for the start of the bar and 1 for its end, and the bar must have members. A support
// that is free in both codes 3 and 4 counts as a hinge about either axis.
bool BucklingLengths_c::IsHinged(const Bar_s& bar, int end, bool aboutZ) const {  // there, or where it stands
    const Member_s& member = frame.members[static_cast<size_t>(end ? bar.members.back() : bar.members.front())];
    const Node_s& node = frame.nodes[static_cast<size_t>(member.node[end])];
    const bool standsOnHinge = node.supported && node.support.code[3] == 1 && node.support.code[4] == 1;
    return member.release[end].code[aboutZ ? 5 : 4] == 1 || standsOnHinge;
}

// Whether a bar bends on past one of its places, as a chord does that is spliced there
bool BucklingLengths_c::GoesOn(int node, const Bar_s& bar, const Vector_c& out, const Vector_c& way) const {
    const bool isZ = std::abs(geometry::Dot(WayOf(bar, true), way)) > 0.7;
    const auto isForward = [&out](const Bar_s& one) { return geometry::Dot(one.b - one.a, out) > 0; };
    // True if the bar's last place on that side isn't this joint, so that it runs on.
    const auto passes = [&](const Bar_s& one, bool atEnd) {
        return !AreOneJoint((atEnd ? one.nodes.back() : one.nodes.front()).second, node);
    };
    if (passes(bar, isForward(bar))) return true;
    // If the bar ends here with a hinge it passes no bending on, whatever follows.
    if (IsHinged(bar, isForward(bar), isZ)) return false;
    const Vector_c& at = frame.nodes[static_cast<size_t>(node)].at;
    // Otherwise another part has to take over: in line, reaching at least 50 mm farther out, and
    // either running through the joint or fixed to it without a hinge.
    return std::ranges::any_of(BarsAt(node), [&](int index) {
        const Bar_s& next = frame.bars[static_cast<size_t>(index)];
        const bool isBehind = std::max(geometry::Dot(next.a - at, out), geometry::Dot(next.b - at, out)) < oneJoint;
        if (next.analysisPart == bar.analysisPart || next.members.empty() || !isInLine(next, out) || isBehind) return false;
        return passes(next, !isForward(next)) || !IsHinged(next, !isForward(next), isZ);
    });
}

// Where a bar ends anything holds it. Where it goes on it has to be held as between its ends.
bool BucklingLengths_c::IsHeldOn(const Bar_s& bar, int node, const Vector_c& out, const Vector_c& way) const {
    return IsHeld(node, out, way, bar.analysisPart) && (!GoesOn(node, bar, out, way) || IsHeldBetween(node, bar, out, way));
}

// Walks outward from a node, over parts that continue in line, up to a place that holds. If the
// first node is held, way stays 0. With isNext it takes at least one step and stops wherever
// anything meets the line; isSure then tells whether that really holds. isFree means that the line
// ended first, with way as the distance covered until then.
BucklingLengths_c::Beyond_s BucklingLengths_c::From(int node, const Vector_c& out, const Vector_c& way, const Bar_s& bar,
                                                    bool isNext) const {
    Beyond_s beyond;
    const Bar_s* current = &bar;
    const auto isThere = [&] { return isNext ? IsHeld(node, out, way, current->analysisPart) : IsHeldOn(*current, node, out, way); };
    // seen holds the parts already walked, so that a ring of bars in line can't keep the loop
    // going.
    for (std::set<int> seen{current->analysisPart}; (isNext && beyond.way == 0) || !isThere();) {
        const Bar_s* next = nullptr;
        for (const int index : BarsAt(node)) {
            const Bar_s& other = frame.bars[static_cast<size_t>(index)];
            const Vector_c& at = frame.nodes[static_cast<size_t>(node)].at;
            const bool isBehind = std::max(geometry::Dot(other.a - at, out), geometry::Dot(other.b - at, out)) < oneJoint;
            if (!next && isInLine(other, out) && !isBehind && !seen.contains(other.analysisPart)) next = &other;
        }
        if (!next) {
            beyond.isFree = true;
            return beyond;
        }
        // Has to change before the places are tested, for isThere looks at current and must leave
        // out the bars of the part now walked on.
        current = next;
        seen.insert(current->analysisPart);
        const bool isForward = geometry::Dot(next->b - next->a, out) > 0;
        // Counts in the direction of the walk. On a bar of 4000 drawn the other way the place 0.25
        // is at 3000.
        const auto placeOf = [&](const std::pair<double, int>& on) { return (isForward ? on.first : 1 - on.first) * next->Length(); };
        std::vector<std::pair<double, int>> ahead;
        for (const auto& on : next->nodes) ahead.emplace_back(placeOf(on), on.second);
        std::ranges::sort(ahead);
        const auto here = std::ranges::find(ahead, node, &std::pair<double, int>::second);
        // A node that is joined by a link may not be on the next bar itself; the bar is then
        // walked from its near end.
        const double from = here == ahead.end() ? 0 : here->first;
        double distance = 0;
        for (const auto& [place, at] : ahead) {
            if (place <= from) continue;
            distance = place - from;
            node = at;
            // Stops at the first place that holds. If none does, node is now the last place of
            // this bar and the walk goes on from there.
            if (isThere()) break;
        }
        // No place lies farther out, so the line ends here unheld.
        if (distance == 0) {
            beyond.isFree = true;
            return beyond;
        }
        beyond.way += distance;
    }
    beyond.node = node;
    beyond.isSure = !isNext || IsHeldOn(*current, node, out, way);
    return beyond;
}

// Needs at least one bar, in order along the part. Lengths are in mm, and a length of 0 means that
// the piece can't buckle about that axis.
BucklingLengths_c::Lengths_s BucklingLengths_c::Of(const std::vector<int>& bars) const {
    const Held_s held[] = {About(false, bars), About(true, bars)};
    Lengths_s lengths{{}, {held[0].all, held[1].all}};
    std::vector<Piece_s>& pieces = lengths.pieces;
    std::array<std::set<size_t>, 2> free;  // pieces that no floor holds all along
    double whole = 0;
    for (const int index : bars) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(index)];
        for (const int number : bar.members) {
            const Member_s& member = frame.members[static_cast<size_t>(number)];
            // from and to are shares of the bar, so this is the distance of the member's middle
            // from the start of the part, in the same measure as the places.
            const double middle = whole + (member.from + member.to) / 2 * bar.Length();
            const std::array piece{held[0].PieceAt(middle), held[1].PieceAt(middle)};
            // A new piece begins when the number about either axis changes. A beam held at its
            // ends about y, and also in the middle about z, gives two pieces with the same y
            // number and the full length about y in both.
            if (pieces.empty() || pieces.back().number != piece)
                pieces.push_back({.number = piece,
                                  .length = {held[0].LengthOf(piece[0]), held[1].LengthOf(piece[1])},
                                  .span = held[0].LengthOf(piece[0]),
                                  .isHeld = held[0].EndsOf(piece[0]),
                                  .members = {}});
            pieces.back().members.push_back(number);
            for (const size_t axis : {0u, 1u})
                if (!IsHeldAlong(number, axis == 1)) free[axis].insert(piece[axis]);
        }
        whole += bar.Length();
    }
    // A single member without a floor keeps the length of the whole stretch. The test is by
    // number, as several pieces may share one stretch about an axis. span stays as it was, since
    // deflection needs it.
    for (Piece_s& piece : pieces)
        for (const size_t axis : {0u, 1u})
            if (!free[axis].contains(piece.number[axis])) piece.length[axis] = 0;
    return lengths;
}

// Piece 0 lies before the first place and the last number after the last one. Places must be in
// ascending order; a point right on one belongs to the piece after it.
size_t BucklingLengths_c::Held_s::PieceAt(double place) const {
    return static_cast<size_t>(std::ranges::upper_bound(places, place, {}, &Place_s::at) - places.begin());
}

// With places at 0 and 4000 on a part of 5000, piece 1 is 4000 long and piece 2 counts 2 * 1000,
// as a cantilever does. With no place at all the whole length is doubled.
double BucklingLengths_c::Held_s::LengthOf(size_t piece) const {  // the first and the last one have a free end
    if (places.empty()) return 2 * (to - from);
    if (piece == 0) return 2 * (places.front().at - from);
    if (piece == places.size()) return 2 * (to - places.back().at);
    return places[piece].at - places[piece - 1].at;
}

// The direction in which a bar moves when it buckles: along up if it bends about y, sideways if
// about z.
Vector_c BucklingLengths_c::WayOf(const Bar_s& bar, bool isAboutZ) {
    return isAboutZ ? geometry::Cross(bar.up, geometry::Normalised(bar.b - bar.a)) : bar.up;
}

// Whether all that meets a beam there lies on it, as a purlin does on the tip of a cantilever
bool BucklingLengths_c::OnlyCarriesAt(int node, const Bar_s& beam, const Vector_c& way) const {
    // A support or a wall does more than lie on the beam.
    if (IsSupported(node) || !frame.nodes[static_cast<size_t>(node)].areas.empty()) return false;
    return std::ranges::all_of(BarsAt(node), [&](int index) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(index)];
        const bool isAcross = std::abs(geometry::Dot(geometry::Normalised(bar.b - bar.a), way)) < 0.3;
        const bool goesOn = isInLine(bar, geometry::Normalised(beam.b - beam.a));
        // On a beam with a reach of 300 a crossing bar has to stay below 240 to count as carried.
        // A tip that nothing else meets also passes.
        return bar.analysisPart == beam.analysisPart || (isAcross && !goesOn && bar.reach < 0.8 * beam.reach);
    });
}

// Returns two lists. places has the sure ones, from which lengths are taken, and may reach beyond
// the part where it continues. all has the doubtful ones too but stays within the part, as Beyond
// supplies what is outside.
BucklingLengths_c::Held_s BucklingLengths_c::About(bool isZ, const std::vector<int>& bars) const {
    const auto wayOf = [isZ](const Bar_s& bar) { return WayOf(bar, isZ); };
    const Bar_s &first = frame.bars[static_cast<size_t>(bars.front())], &last = frame.bars[static_cast<size_t>(bars.back())];
    // An arch gives as a whole: what leans against one of its pieces, as a hanger does, is no brace.
    const Vector_c chord = geometry::Normalised(last.b - first.a);
    const auto between = [&](int node, const Bar_s& bar) {
        // across is what remains of the way square to the chord. Below 0.3 the arch would give
        // mostly along its chord, and the bar is then treated as a straight one.
        const Vector_c way = wayOf(bar), across = way - chord * geometry::Dot(way, chord);
        const bool isArch = bar.IsBent() && geometry::Length(across) > 0.3;
        return isArch ? IsHeldBetween(node, bar, chord, geometry::Normalised(across))
                      : IsHeldBetween(node, bar, geometry::Normalised(bar.b - bar.a), way);
    };
    Held_s held;
    std::vector<Place_s>& ofAll = held.all;  // where anything meets it that may hold a beam
    double whole = 0;
    for (const int index : bars) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(index)];
        for (const auto& [place, node] : bar.nodes) {
            if (IsHeld(node, geometry::Normalised(bar.b - bar.a), wayOf(bar), bar.analysisPart))
                ofAll.push_back({whole + place * bar.Length(), node, between(node, bar)});
        }
        whole += bar.Length();
    }
    held.to = whole;
    // With no joint at one of its ends there is nowhere to walk on from, so the places on the part
    // itself have to do.
    if (first.nodes.empty() || last.nodes.empty()) {
        std::erase_if(ofAll, [](const Place_s& place) { return !place.isSure; });
        held.places = ofAll;
        return held;
    }
    // Each walk goes outward, hence the reversed direction at the start. Its way is 0 if the end
    // itself is held.
    Beyond_s start = From(first.nodes.front().second, geometry::Normalised(first.a - first.b), wayOf(first), first),
             end = From(last.nodes.back().second, geometry::Normalised(last.b - last.a), wayOf(last), last);
    std::vector<double> sure;
    for (const Place_s& place : ofAll)
        if (place.isSure) sure.push_back(place.at);
    const bool sags = std::abs(wayOf(first).z) > 0.7 && std::abs(wayOf(last).z) > 0.7;
    if (sags && !sure.empty() && std::ranges::max(sure) - std::ranges::min(sure) > oneJoint) {  // a girder on its columns may reach out
        // With columns at 0 and 6000 and a purlin on the tip at 7500, the tip is held at first
        // sight, but only by what it carries. It becomes free, its place is dropped, and the last
        // piece counts 2 * 1500 = 3000.
        start.isFree = start.isFree || (start.way == 0 && OnlyCarriesAt(first.nodes.front().second, first, wayOf(first)));
        end.isFree = end.isFree || (end.way == 0 && OnlyCarriesAt(last.nodes.back().second, last, wayOf(last)));
        std::erase_if(ofAll, [&](const Place_s& place) {
            return !place.isSure && ((start.isFree && place.at < oneJoint) || (end.isFree && place.at > whole - oneJoint));
        });
    } else if (IsHinged(first, 0, isZ) && IsHinged(last, 1, isZ)) {
        // What is hinged at both ends, as the posts of a truss, can't stand out freely: other parts hold it, or it would fall over.
        if (start.isFree) start = {0, first.nodes.front().second};
        if (end.isFree) end = {0, last.nodes.back().second};
    }
    // Where the line goes on past an end, the piece there gets longer by the way walked: held 1200
    // before the start, it begins at -1200. This is so for a free end as well.
    held.from = -start.way;
    held.to += end.way;
    if (!start.isFree) ofAll.push_back({held.from, start.node});
    if (!end.isFree) ofAll.push_back({held.to, end.node});
    if (ofAll.empty()) return held;
    std::ranges::stable_sort(ofAll, {}, &Place_s::at);
    // The outermost places count as holding in any case; doubt is reserved for those between them.
    ofAll.front().isSure = ofAll.back().isSure = true;
    std::vector<Place_s> all;
    // Places within 50 mm of each other become one. The sure ones go first, so that a doubtful
    // neighbour can't displace them, and places is copied before the doubtful ones are added.
    for (const bool isSure : {true, false}) {  // the others only where no sure one is near
        for (const Place_s& place : ofAll)
            if (place.isSure == isSure &&
                std::ranges::none_of(all, [&](const Place_s& other) { return std::abs(place.at - other.at) < oneJoint; }))
                all.push_back(place);
        if (isSure) held.places = all;
    }
    std::erase_if(all, [whole](const Place_s& place) { return place.at < -oneJoint || place.at > whole + oneJoint; });
    // The second pass appended its places at the end, so the order has to be restored.
    std::ranges::sort(all, {}, &Place_s::at);
    ofAll = std::move(all);
    return held;
}

// Index 0 runs outward from the start, with falling and mostly negative positions; index 1 runs
// outward from the end, with rising ones. Both are in mm from the start of the part.
std::array<std::vector<BucklingLengths_c::Place_s>, 2> BucklingLengths_c::Beyond(const std::vector<int>& bars, bool isZ) const {
    std::array<std::vector<Place_s>, 2> beyond;
    const Bar_s &first = frame.bars[static_cast<size_t>(bars.front())], &last = frame.bars[static_cast<size_t>(bars.back())];
    if (first.nodes.empty() || last.nodes.empty()) return beyond;
    double whole = 0;
    for (const int index : bars) whole += frame.bars[static_cast<size_t>(index)].Length();
    for (const bool isEnd : {false, true}) {
        const Bar_s& bar = isEnd ? last : first;
        const Vector_c out = geometry::Normalised(isEnd ? last.b - last.a : first.a - first.b);
        Place_s place = isEnd ? Place_s{whole, last.nodes.back().second} : Place_s{0, first.nodes.front().second};
        constexpr size_t enough = 12;  // farther away nothing counts
        // Ends at a free end, after twelve places, or at a node that was there before.
        for (std::set<int> seen; beyond[isEnd].size() < enough && seen.insert(place.node).second;) {
            const Beyond_s next = From(place.node, out, WayOf(bar, isZ), bar, true);
            if (next.isFree) break;
            place = {place.at + (isEnd ? next.way : -next.way), next.node, next.isSure};
            beyond[isEnd].push_back(place);
        }
    }
    return beyond;
}

json spansOf(const Frame_s& frame) {
    const std::map<int, std::vector<int>> parts = barsOfParts(frame);
    const BucklingLengths_c lengths(frame);
    json spans = json::array();
    for (const auto& [id, bars] : parts) {
        std::map<size_t, json> byNumber;
        for (const BucklingLengths_c::Piece_s& piece : lengths.Of(bars).pieces) {
            constexpr double stub = 500;  // so little beyond a column only follows the girder's turn there
            // Without a hold at either end there is no span to measure a deflection against.
            if (!piece.isHeld[0] && !piece.isHeld[1]) continue;
            // The length of a free end is already doubled, hence 2 * stub: an overhang of 400 has
            // a span of 800 and is left out.
            if (piece.isHeld[0] != piece.isHeld[1] && piece.span < 2 * stub) continue;
            const double most = piece.span / 1000 / AnalysisModel_i::spansPerDeflection;
            // Deflection is about y, so pieces that differ only in their z number are joined into
            // one span. The first of them sets the limits, the others add their members.
            json& span = byNumber.try_emplace(piece.number[0], json{{"members", json::array()}, {"held", piece.isHeld}, {"most", most}})
                             .first->second;
            for (const int member : piece.members) span["members"].push_back(frame.members[static_cast<size_t>(member)].id);
        }
        for (auto& [number, span] : byNumber) spans.push_back(std::move(span));
    }
    return spans;
}

// Whatever meets a part, it may be too soft to hold it, or lead nowhere; and a post may hold it by its bending. Only the engine can tell.
json staysOf(const Frame_s& frame, DesignValues_c& values) {
    const std::map<int, std::vector<int>> parts = barsOfParts(frame);
    const BucklingLengths_c lengths(frame);
    std::map<std::string, bool> skew;  // profiles: about each axis they buckle on the longer length
    const auto isSkew = [&skew](const std::string& profile) {
        const auto [known, isNew] = skew.try_emplace(profile);
        // A profile whose section can't be had stays false, and that is remembered too.
        if (CrossSection_s section; isNew && sectionAt(profile, 0, section)) known->second = bucklingOf(profile, section).isSkew;
        return known->second;
    };
    json stays = json::array();
    for (const auto& [id, bars] : parts) {
        const auto* const part = db().Get<db_analysis_part_s>(id);
        const Material_s* const material = part ? values.MaterialOf(*part) : nullptr;
        const auto bar = [&frame](int index) -> const Bar_s& { return frame.bars[static_cast<size_t>(index)]; };
        // The places are put on a straight line below, which a bent bar has not.
        if (!material || std::ranges::any_of(bars, [&](int index) { return bar(index).IsBent(); })) continue;
        const BucklingLengths_c::Lengths_s own = lengths.Of(bars);
        for (const bool isZ : {false, true}) {
            std::vector<BucklingLengths_c::Place_s> held = own.held[isZ];
            // A buckling length that the user typed leaves nothing to find out about this axis.
            if (values.Of(*part, material->type, isZ ? BUCKLING_LENGTH_Z : BUCKLING_LENGTH_Y) > 0) continue;
            const auto beyond = lengths.Beyond(bars, isZ);
            // Beyond lists the places before the start outward, so they are inserted in reverse to
            // keep held ascending.
            held.insert(held.begin(), beyond[0].rbegin(), beyond[0].rend());
            held.insert(held.end(), beyond[1].begin(), beyond[1].end());
            if (held.empty()) continue;
            held.front().isSure = held.back().isSure = true;
            // For these the doubtful places are dropped, so the engine gets none to judge.
            if (material->type != STEEL || isSkew(sectionOf(bar(bars.front()))))
                std::erase_if(held, [](const BucklingLengths_c::Place_s& place) { return !place.isSure; });
            // Two places are just the ends; a third is needed for there to be anything in between.
            if (held.size() < 3) continue;
            const Bar_s& first = bar(bars.front());
            const Vector_c along = geometry::Normalised(first.b - first.a);
            json line{{"axis", isZ ? 1 : 0}, {"way", vectorOf(BucklingLengths_c::WayOf(first, isZ))}, {"members", json::array()}};
            for (const BucklingLengths_c::Place_s& place : held) {
                const Node_s& node = frame.nodes[static_cast<size_t>(place.node)];
                line["at"].push_back(place.at / 1000);
                line["nodes"].push_back(node.id);
                line["sure"].push_back(place.isSure);
                // The arm leads from the node to the point of the part's axis at that place.
                // Places outside the part work too, as the line is simply extended.
                line["arms"].push_back(metres(first.keepsAxis ? first.a + along * place.at - node.at : Vector_c()));
                line["members"].push_back(json::array());  // up to there
            }
            double whole = 0;
            for (const int index : bars) {
                for (const int member : bar(index).members) {
                    const Member_s& piece = frame.members[static_cast<size_t>(member)];
                    const double middle = whole + (piece.from + piece.to) / 2 * bar(index).Length();
                    const auto end = std::ranges::upper_bound(held, middle, {}, &BucklingLengths_c::Place_s::at);
                    // The list at an index has the members between the place before it and its
                    // own, so the first list stays empty. Members outside all places, or held by a
                    // floor along their length, are left out.
                    if (end != held.begin() && end != held.end() && !lengths.IsHeldAlong(member, isZ))
                        line["members"][static_cast<size_t>(end - held.begin())].push_back(piece.id);
                }
                whole += bar(index).Length();
            }
            stays.push_back(std::move(line));
        }
    }
    return stays;
}

// For the engine
// ----------------------------------------------------------------------------------------------------------------------------------------

DesignNotes_s addDesign(const Frame_s& frame, DesignValues_c& values, json& input) {
    DesignNotes_s notes;
    const std::map<int, std::vector<int>> parts = barsOfParts(frame);
    const BucklingLengths_c lengths(frame);
    std::map<std::string, std::pair<CrossSection_s, Buckling_s>> sections;
    for (const auto& [id, bars] : parts) {
        const auto* const part = db().Get<db_analysis_part_s>(id);
        const Material_s* const material = part ? values.MaterialOf(*part) : nullptr;
        const int cls = material ? material->type : 0;
        if (cls == TIMBER) notes.hasTimber = true;
        // Timber is noted for the caller but gets no input here, and parts without a material are
        // passed over.
        if (cls != STEEL && cls != CONCRETE) continue;
        const std::string profile = sectionOf(frame.bars[static_cast<size_t>(bars.front())]);
        const auto [known, isNew] = sections.try_emplace(profile);
        auto& [section, buckling] = known->second;
        if (isNew && sectionAt(profile, 0, section)) {
            // Each value is reduced by itself: heights of 400 and 300 with widths of 150 and 200
            // give 300 by 150. This has to come before bucklingOf, which works with the reduced
            // values.
            if (CrossSection_s other; changesAlong(profile) && sectionAt(profile, 1, other))  // the lesser of both ends, to be safe
                for (double CrossSection_s::*value :
                     {&CrossSection_s::area, &CrossSection_s::Iy, &CrossSection_s::Iz, &CrossSection_s::height, &CrossSection_s::width})
                    section.*value = std::min(section.*value, other.*value);
            buckling = bucklingOf(profile, section);
        }
        const double strength = values.StrengthOf(*part, *material);
        // Written as a negation so that values that aren't numbers are skipped as well.
        if (!(section.area > 0 && strength > 0)) continue;
        std::vector<int> members;
        for (const int bar : bars)
            for (const int member : frame.bars[static_cast<size_t>(bar)].members)
                members.push_back(frame.members[static_cast<size_t>(member)].id);
        const std::array typed{values.Of(*part, cls, BUCKLING_LENGTH_Y), values.Of(*part, cls, BUCKLING_LENGTH_Z)};  // metres
        std::array length = typed;  // of its longest pieces
        struct Strut_s {
            std::array<double, 2> length;
            std::vector<int> members;
        };
        std::map<std::array<size_t, 2>, Strut_s> struts;
        for (BucklingLengths_c::Piece_s& piece : lengths.Of(bars).pieces) {
            for (size_t i = 0; i < 2; ++i) {
                // A typed length holds for the whole part. Its number is then set to 0, so that
                // the places about that axis no longer divide the part and pieces fall together in
                // struts.
                piece.length[i] = typed[i] > 0 ? typed[i] : piece.length[i] / 1000;
                length[i] = std::max(length[i], piece.length[i]);
                if (typed[i] > 0) piece.number[i] = 0;
            }
            // A skew profile gives way between the axes, so the longer of both lengths goes with
            // its least inertia.
            if (buckling.isSkew) piece.length.fill(std::max(piece.length[0], piece.length[1]));
            Strut_s& strut = struts.try_emplace(piece.number, Strut_s{piece.length, {}}).first->second;
            for (const int member : piece.members) strut.members.push_back(frame.members[static_cast<size_t>(member)].id);
        }
        if (cls == STEEL) {
            notes.hasSteel = true;
            // What takes tension only can't buckle. hasSteel is set before this, as the part still
            // is of steel.
            if (part->analysisType == ANALYSIS_TENSION) continue;
            for (const auto& [piece, strut] : struts)
                input["struts"].push_back({{"members", strut.members},
                                           {"length", strut.length},
                                           {"inertia", {buckling.inertia[0] * 1e-12, buckling.inertia[1] * 1e-12}},
                                           {"imperfection", buckling.imperfection},
                                           {"yield", strength * 1e6}});
            continue;
        }
        notes.hasConcrete = true;
        constexpr double usualCover = 30, toMiddleOfBars = 20;  // mm: stirrups of 10 and half a bar of 20
        enum Cover_e { RIGHT, LEFT, BOTTOM, TOP };
        const auto* const physical = db().Get<db_part_s>(part->part);
        // The greater cover of two opposite sides counts for both. With none given it is 30 + 20 =
        // 50 mm, thus 0.05 m.
        const auto edge = [&](Cover_e one, Cover_e other) {
            const double cover = physical ? std::max(physical->cover[one], physical->cover[other]) : 0;
            return ((cover > 0 ? cover : usualCover) + toMiddleOfBars) / 1000;
        };
        const std::array edges{edge(BOTTOM, TOP), edge(RIGHT, LEFT)};
        const double height = section.height / 1000, width = section.width / 1000;
        // Less than 99.5 % of the enclosing rectangle means another shape. The bars must also be
        // well away from the middle: at a height of 120 mm the limit is 48 mm, so an edge of 50 is
        // too much. Such parts are reported, not designed.
        if (section.area < 0.995 * section.height * section.width || edges[0] > 0.4 * height || edges[1] > 0.4 * width) {
            notes.withoutReinforcement.push_back(part->part);
            continue;
        }
        constexpr int column = 1;
        const double wanted = values.Of(*part, CONCRETE, BAR_STRENGTH),
                     fyk = wanted > 0 ? inNewtonPerSquareMillimetre(wanted) * 1e6 : 500e6;
        // Concrete gets one entry for all members of the part, with the longest length about each
        // axis, unlike steel with one for each strut.
        input["concrete"].push_back({{"members", members},
                                     {"height", height},
                                     {"width", width},
                                     {"edge", edges},
                                     {"length", length},
                                     {"fck", strength * 1e6},
                                     {"fcd", strength * 1e6 / values.Factor(CONCRETE)},
                                     {"fyk", fyk},
                                     {"fyd", fyk / values.Factor(CONCRETE, BAR_FACTOR)},
                                     {"isColumn", part->analysisClass == column}});
    }
    return notes;
}

}  // namespace analysis
