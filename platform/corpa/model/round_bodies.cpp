/*
 * Finds the directions that a part's own shape suggests, turns round holes, round cutters and the
 * facets of round parts to them, and builds one solid for each direction. solidsToCompare runs
 * this chain: it describes the body, collects the bodies that cut it or are added, derives the
 * leads from them or from the contour, then turns and builds. When nothing suggests a direction,
 * the body keeps its own axis and up vector. axisOfRevolution uses the same search the other way
 * round: a round body without any lead looks alike from all sides. Chord settings are global, so
 * they are set to the usual ones while solids are built for comparison.
 */
#include "corpa/model/round_bodies.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/compare.h"
#include "corpa/model/rows.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/solid_source.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "voluma/chords.h"
#include "voluma/facets.h"
#include "voluma/query_interface.h"

namespace model {

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;
using solids::Body_s, solids::Cut_s;

namespace {

constexpr size_t mostLeads = 12;  // each takes a solid with all cuts
// For a unit vector this is the sine of the angle to the axis, about 0.06 degrees.
constexpr double leaning = 1e-3;  // what leans less against an axis tells no direction around it

struct Lead_s {              // what the shape suggests
    Vector_c along, across;  // `across` counts for round bodies that run along
};

struct Cutter_s {  // or what has been added
    // Holds only as long as no cut is inserted or erased before it.
    size_t at;     // among the cuts
    Body_s body;
};

bool isRoundHole(const Cut_s& cut) { return cut.kind == Cut_s::Hole && cut.round && cut.slotX == 0 && cut.slotY == 0; }

// Needs a path of at least two points, which callers check first. Of a bent part it is the
// direction of the first stretch.
Vector_c axisOf(const Body_s& body) { return Normalised(body.path[1].p - body.path[0].p); }
// The axis must have length 1. What runs along it leaves a zero vector, so callers test the length
// before they rely on the direction.
Vector_c squareTo(const Vector_c& axis, const Vector_c& v) { return v - axis * Dot(v, axis); }

std::vector<Cutter_s> cuttersOf(const Body_s& body) {
    constexpr unsigned mode = solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts;
    const solids::SolidMode simple(mode);
    std::vector<Cutter_s> cutters;
    for (size_t i = 0; i < body.cuts.size(); ++i) {
        const Cut_s& cut = body.cuts[i];
        Cutter_s cutter{i, {}};
        // A source that can't be described, or has fewer than two points and so no axis, is left
        // out. The others stay in the order of the cuts, which leadsOfCutPlate needs.
        if ((cut.kind == Cut_s::Subtract || cut.kind == Cut_s::Add) && objects::DescribeBody(cut.source, cutter.body, mode) &&
            cutter.body.path.size() > 1)
            cutters.push_back(std::move(cutter));
    }
    return cutters;
}

// The chords of its circle begin where the bolts were picked. False: they lie as the shape suggests.
bool turnHole(Cut_s& hole, const Lead_s& lead) {
    const Vector_c axis = Normalised(hole.p[1] - hole.p[0]), along = squareTo(axis, lead.along);
    // A hole drilled along the lead leaves nothing of it square to the axis, so `across` takes
    // over.
    const Vector_c toward = Normalised(Length(along) > leaning ? along : squareTo(axis, lead.across)),
                   before = Normalised(squareTo(axis, hole.p[2] - hole.p[0]));
    // The smaller of cosine and sine is 0 at 0, 90 and 180 degrees, so those turns change nothing.
    // At 45 degrees both are 0.707 and the hole is turned.
    if (std::min(std::abs(Dot(before, toward)), Length(Cross(before, toward))) < 1e-6) return false;  // a circle has four equal quarters
    hole.p[2] = hole.p[0] + toward * 100;
    return true;
}

// Marks don't depend on how fine somebody wants to see tubes.
class UsualChords_c {
public:
    // The member `before` is initialised ahead of this body, so it still gets the settings that
    // were in force.
    UsualChords_c() { solids::SetChords({}); }
    ~UsualChords_c() { solids::SetChords(before); }
    UsualChords_c(const UsualChords_c&) = delete;
    UsualChords_c& operator=(const UsualChords_c&) = delete;
    // If so, a solid built earlier has the same facets as one built now and needn't be built
    // again.
    bool WereInUse() const { return before == solids::Chords_s(); }

private:
    const solids::Chords_s before = solids::GetChords();
};

// Of a plate that has been cut to its shape. Its round openings don't count: their chords change what is left of a side.
std::vector<Lead_s> leadsOfCutPlate(Body_s body, const std::vector<Cutter_s>& openings, const solids::Solid_t& asBuilt) {
    // From the back, so that the remaining indices stay right: with openings at 1 and 3, erasing 1
    // first would move the other to 2.
    for (size_t i = openings.size(); i-- > 0;) body.cuts.erase(body.cuts.begin() + static_cast<ptrdiff_t>(openings[i].at));
    const auto shapes = [](const Cut_s& cut) { return cut.kind != Cut_s::Hole && cut.kind != Cut_s::Chamfer; };
    const bool isShaped = std::ranges::any_of(body.cuts, shapes);
    // With no opening taken out, the body is the one that was built already. An unshaped plate
    // gives no solid and no leads, and leadsOf then goes by the contour.
    const solids::Solid_t solid = !isShaped ? nullptr : openings.empty() ? asBuilt : solids::Build(body);
    std::vector<Lead_s> leads;
    if (!solid) return leads;
    for (const geoMatrix4x3_t& place : suggestedPlaces(*solid)) {
        const Vector_c along{place.r[0][0], place.r[0][1], place.r[0][2]};
        // The cross product is also zero for opposite directions, so a side and the one facing it
        // give one lead.
        const auto isParallel = [&](const Lead_s& lead) { return Length(Cross(lead.along, along)) < 1e-6; };
        if (std::ranges::none_of(leads, isParallel)) leads.push_back({along, {place.r[2][0], place.r[2][1], place.r[2][2]}});
    }
    // Cleared rather than cut short: the first twelve would be an arbitrary choice, while an empty
    // list sends leadsOf to the contour.
    if (leads.size() > mostLeads) leads.clear();  // a disc
    return leads;
}

// The longest sides of plates and legs of polybeams, else the part's axis.
std::vector<Lead_s> leadsOf(const db_part_s& part, const Body_s& body, const std::vector<Cutter_s>& openings,
                            const solids::Solid_t& asBuilt) {
    const bool isPlate = objects::isPlate(part);
    // From here on there are at least three points, so even an open contour has the two sides that
    // the cross product below takes.
    if (part.contour.size() < 3) return {{axisOf(body), body.up}};
    if (isPlate)
        if (std::vector<Lead_s> leads = leadsOfCutPlate(body, openings, asBuilt); !leads.empty()) return leads;
    std::vector<Vector_c> sides;
    // A plate's contour is closed, so its side 0 runs from the last point to the first. The legs
    // of a polybeam are open and begin at 1.
    for (size_t i = isPlate ? 0 : 1; i < part.contour.size(); ++i)
        sides.push_back(part.contour[i].p - part.contour[i ? i - 1 : part.contour.size() - 1].p);
    // For a polybeam this is square to its first two legs. If they lie in one line it is zero, and
    // the up vector is used instead.
    const Vector_c across = isPlate ? axisOf(body) : Cross(sides[0], sides[1]);
    const double longest = Length(std::ranges::max(sides, {}, Length));
    std::vector<Lead_s> leads;
    for (const Vector_c& side : sides) {
        const Vector_c along = Normalised(side);
        const auto isParallel = [&](const Lead_s& lead) { return Length(Cross(lead.along, along)) < 1e-6; };
        // A plate of 300 x 200 has two sides longer than 299.9, but they are parallel and give one
        // lead. One of 200 x 200 gives two.
        if (Length(side) > longest - 0.1 && std::ranges::none_of(leads, isParallel))
            leads.push_back({along, Length(across) > leaning ? across : body.up});
    }
    return leads;
}

// Where the facets of a round part may lie: by its bends, else by what cuts it.
std::vector<Lead_s> leadsAround(const Body_s& body, const std::vector<Cutter_s>& cutters) {
    const Vector_c axis = axisOf(body);
    std::vector<Vector_c> directions = solids::BendDirections(body);
    // Bends settle the matter alone; cuts are looked at only for a part without any.
    if (directions.empty()) {
        for (const Cut_s& cut : body.cuts) {
            // The normal of the cutting plane, from its three points.
            if (cut.kind == Cut_s::Plane || cut.kind == Cut_s::Fitting)
                directions.push_back(Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0])));
            if (cut.kind != Cut_s::Hole) continue;
            // A hole across the axis points the way by its drilling direction, one along the axis
            // by the side of the axis on which it lies. A hole within 0.1 of the axis tells
            // nothing.
            const Vector_c drill = Normalised(cut.p[1] - cut.p[0]), aside = squareTo(axis, cut.p[0] - body.path[0].p);
            const bool isInFlange = Length(squareTo(axis, drill)) < leaning;
            if (!isInFlange || Length(aside) > 0.1) directions.push_back(isInFlange ? Normalised(aside) : drill);
        }
        for (const auto& [at, cutter] : cutters) {
            // A cutter that runs along the axis has no useful direction of its own: a round one
            // counts by where it lies, another by its up vector.
            const bool isBeside = Length(squareTo(axis, axisOf(cutter))) < leaning;
            directions.push_back(!isBeside                 ? axisOf(cutter)
                                 : solids::IsRound(cutter) ? Normalised(squareTo(axis, cutter.path[0].p - body.path[0].p))
                                                           : cutter.up);
        }
    }
    std::vector<Lead_s> leads;
    for (const Vector_c& direction : directions) {
        const Vector_c across = Normalised(squareTo(axis, direction));
        const auto isSame = [&](const Lead_s& lead) {  // a circle has four equal quarters
            return std::min(std::abs(Dot(lead.across, across)), Length(Cross(lead.across, across))) < 1e-6;
        };
        // A square end cut has its normal along the axis and drops out here, while a mitre of 45
        // degrees leaves 0.707 and gives a lead. So a tube with square ends has none.
        if (Length(squareTo(axis, direction)) > leaning && std::ranges::none_of(leads, isSame)) leads.push_back({axis, across});
    }
    return leads;
}

}  // namespace

bool isRoundProfile(const std::string& profile) {
    constexpr int bar = 6, tube = 7, hollow = 21;
    const int type = GetProfileSize(profile).type;
    return type == bar || type == tube || type == hollow;
}

bool hasRoundBody(int id) {
    const auto isRound = [](int one) {
        const auto* part = recordOf<db_part_s>(db().Find(one));
        return part && isRoundProfile(part->profile);
    };
    return isRound(id) || std::ranges::any_of(db().Referrers(id), [&](int other) {
               const int type = db().Find(other)->type;
               return (type == DB_ANTIMATERIAL || type == DB_ADDMATERIAL || type == DB_WELD_CUT) && isRound(other);
           });
}

bool hasHoles(int id) { return !db().Referrers(id, DB_SCREW).empty(); }

std::optional<Axis_s> axisOfRevolution(int id) {
    const auto* part = recordOf<db_part_s>(db().Find(id));
    Body_s body;
    // The order matters: the body is filled by DescribeBody, and only then may its path be read.
    const bool isStraight = part && isRoundProfile(part->profile) && objects::DescribeBody(id, body, solids::GetSolidMode()) &&
                            body.path.size() == 2 && body.radius == 0 && body.cambering == 0;
    const auto hasCorners = [](const Cut_s& cut) { return cut.kind == Cut_s::Chamfer || (cut.kind == Cut_s::Hole && !isRoundHole(cut)); };
    // A round hole along the middle gives no lead and is allowed. The path has been checked before
    // leadsAround takes its axis.
    if (!isStraight || !solids::IsRound(body) || !leadsAround(body, cuttersOf(body)).empty() || std::ranges::any_of(body.cuts, hasCorners))
        return {};
    return Axis_s{body.path[0].p, body.path[1].p};
}

std::vector<solids::Solid_t> solidsToCompare(int id, const solids::Solid_t& asBuilt) {
    const auto* part = db().Get<db_part_s>(id);
    Body_s body;
    if (!hasRoundBody(id) && !hasHoles(id)) return {asBuilt};
    if (!objects::DescribeBody(id, body, solids::GetSolidMode()) || body.path.size() < 2) return {asBuilt};
    // Slots alone don't matter in a part without round bodies, as turnHole is used for round holes
    // only.
    if (!hasRoundBody(id) && std::ranges::none_of(body.cuts, isRoundHole)) return {asBuilt};
    std::vector<Cutter_s> cutters = cuttersOf(body);
    const UsualChords_c chords;
    const bool isRound = solids::IsRound(body);
    std::vector<Lead_s> leads;
    // Must come before the next erasure, since flat cutters also suggest directions, though only
    // round ones are turned.
    if (isRound) leads = leadsAround(body, cutters);
    if (leads.size() > mostLeads) leads.clear();  // a tube with holes all round is compared as it was drawn
    std::erase_if(cutters, [](const Cutter_s& cutter) { return !solids::IsRound(cutter.body); });
    // Must come after the erasure: leadsOfCutPlate takes out whatever it is given, and flat
    // cutters belong to the plate's shape.
    if (!isRound) leads = leadsOf(*part, body, cutters, asBuilt);
    if (leads.empty()) leads.push_back({axisOf(body), body.up});  // as it is

    std::vector<solids::Solid_t> result;
    for (const Lead_s& lead : leads) {
        const auto& [along, across] = lead;
        Body_s turned = body;
        // If other chords were in use, the solid as built has other facets, so even an unturned
        // body is built anew.
        bool isOther = !chords.WereInUse();
        for (Cut_s& cut : turned.cuts)
            if (isRoundHole(cut) && turnHole(cut, lead)) isOther = true;
        if (isRound && solids::TurnFacets(turned, across)) isOther = true;
        for (const auto& [at, given] : cutters) {
            // A copy, because the next lead starts again from the cutter as given.
            Body_s cutter = given;
            const Vector_c toward = squareTo(axisOf(cutter), along);
            solids::TurnFacets(cutter, Length(toward) > leaning ? toward : across);
            turned.cuts[at].body = solids::Build(cutter);  // coarser than it cuts: few facets are compared soon
            isOther = true;
        }
        // Leads that change nothing would all give the same solid, so it goes in once.
        if (!isOther && std::ranges::count(result, asBuilt)) continue;
        result.push_back(isOther ? solids::Build(turned) : asBuilt);
        // One failed build or omitted cut gives up all the leads, so that the result is never a
        // mixture of complete and incomplete solids.
        if (!result.back() || result.back()->flags & solids::SolidCutLeftOut) return {asBuilt};
    }
    return result;
}

}  // namespace model
