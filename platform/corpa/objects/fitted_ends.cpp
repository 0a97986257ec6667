/*
 * Cuts the ends of parts to suit the parts they run into, by writing fitting planes and, on tubes,
 * cutters into the model. The fitter first gathers the boxes of the raw solids, the tips of the
 * parts and the mitres among them, and the later steps work from that state. Fit makes the mitres,
 * then takes the remaining ends one at a time: Meet finds what the axis runs into, and FitOne
 * chooses a flat cut or a saddle. The planes are written by FitAnew, which also clears older
 * fittings on that side.
 */
#include "corpa/objects/fitted_ends.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/access.h"
#include "corpa/objects/corners.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/solid_source.h"
#include "geometry/current_system.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"
#include "voluma/facets.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

solids::Solid_t uncut(int id) {
    const solids::SolidMode mode(solids::ModeRaw);
    return solids::GetQueryInterface()->sol_create(id);
}

// along must have unit length: Outward takes away the share of the vector that runs along the
// axis, and the dot product is that share only for a unit vector. A point on the axis itself has
// no outward direction.
struct RoundLeg_s {  // of a tube or a round bar
    Vector_c start, along;
    double radius;
    Vector_c Outward(const Vector_c& from) const { return Normalised(from - start - along * Dot(from - start, along)); }
};

// Where its surface lies: the solid has a few flat faces there, and these lean as they happen to be drawn.
std::optional<RoundLeg_s> roundLegAt(int id, const Vector_c& at) {
    const db_part_s* part = read<db_part_s>(id);
    solids::Body_s body;
    if (!isRoundProfile(part->profile) || !DescribeBody(id, body, solids::ModeRaw) || !solids::IsRound(body)) return {};
    const double radius = GetProfileSize(part->profile).height / 2;
    std::optional<RoundLeg_s> nearest;
    // With a radius of 50 a point up to 50.5 from the axis still belongs to a leg. The limit
    // shrinks with each leg accepted, so on a bent path the nearest one remains.
    double least = radius * 1.01;
    for (size_t i = 1; i < body.path.size(); ++i) {
        const Vector_c &from = body.path[i - 1].p, &to = body.path[i].p, along = Normalised(to - from);
        // Clamping keeps the nearest point on this leg, so that a point past a bend is not
        // credited to the leg's endless extension.
        const double place = std::clamp(Dot(at - from, along), 0.0, Distance(from, to)), distance = Distance(at, from + along * place);
        if (distance > least) continue;
        least = distance;
        nearest = RoundLeg_s{from, along, radius};
    }
    return nearest;
}

// Of any section, where it is no wider than the round one. What is so narrow that nobody sees the curve is sawn.
bool isSaddled(int id, const RoundLeg_s& leg, const Vector_c& inward) {
    constexpr double shallowest = 1;
    const db_part_s& part = *read<db_part_s>(id);
    if (isRoundProfile(part.profile)) return GetProfileSize(part.profile).height / 2 < leg.radius + PointTolerance;
    const solids::Solid_t solid = uncut(id);
    const Vector_c aside = Normalised(Cross(leg.along, inward));
    double widest = 0;
    for (const Vector_c& corner : solid ? solid->vertices : std::vector<Vector_c>())
        widest = std::max(widest, std::abs(Dot(corner - leg.start, aside)));
    if (widest > leg.radius + PointTolerance) return false;
    // How deep the curve is over that half width: with a radius of 50, a half width of 10 gives 50
    // - 48.99 = 1.01 and a saddle, 9 gives 0.82 and a flat cut. The max keeps the root real where
    // widest exceeds the radius within the tolerance. Without a solid widest stays 0, so there is
    // no saddle.
    return leg.radius - std::sqrt(std::max(leg.radius * leg.radius - widest * widest, 0.0)) > shallowest;
}

struct End_s {
    int part = 0;
    Vector_c at, inward;
    double reach = 0;            // how far what it is fitted to may lie from it
    const Tip_s* tip = nullptr;  // none: it is bent
};

// entry is where the axis, perhaps shifted for a corner, hit the solid; on is the end's own point
// moved squarely onto the plane of that face. The two differ wherever the axis strikes at a slant.
struct Meeting_s {
    int into = 0;  // 0: the end meets nothing
    double distance = 0;
    Vector_c normal, on, entry;     // of the face that the axis meets first, with a point of its plane
    const Tip_s* corner = nullptr;  // where the other part ends here, too
};

class Fitter_c {
public:
    explicit Fitter_c(const Ids_t& parts) : parts(parts), index(BoxesOf(parts)) {
        std::vector<Tip_s> all;
        for (const int id : solidParts) {
            tips[id] = TipsOf(id);
            std::ranges::copy(tips[id], std::back_inserter(all));
        }
        mitres = MitresAmong(all);
        // This has to wait until the tips of all parts are known. An end whose mitre is dropped
        // here is handled in Fit like any other.
        std::erase_if(mitres, [this](const Mitre_s& mitre) { return IsOnAnother(mitre); });
    }

    int Fit() {
        for (const Mitre_s& mitre : mitres)
            for (const size_t i : {0, 1}) EndAt(mitre.tips[i].part, mitre.at, mitre.TowardsPart(i));
        // Backwards, so that the later of two parts is cut. With 7 before 9 in the list, 9 is
        // fitted to 7 first and the pair (9, 7) is stored; at 7's turn Meet skips 9 because of it.
        for (const int id : std::views::reverse(parts)) {
            const db_part_s* part = read<db_part_s>(id);
            PartAxes_s axes;
            if (!part || isPlate(*part) || !PlacePart(*part, axes)) continue;
            for (const bool isEnd : {false, true})
                if (!MitreOf(id, isEnd)) FitOne(EndOf(id, isEnd, axes.frame));
        }
        return int(made.size());
    }

private:
    // A place that the index answers is a position in solidParts, so both lists must grow
    // together. This runs while index is being initialised, hence solidParts has to be declared
    // before it.
    std::vector<geometry::Extrema_c> BoxesOf(const Ids_t& ids) {
        std::vector<geometry::Extrema_c> boxes;
        for (const int id : ids)
            if (const solids::Solid_t one = uncut(id)) {
                solidParts.push_back(id);
                boxes.push_back(one->box);
            }
        return boxes;
    }

    End_s EndOf(int id, bool isEnd, const solids::PartFrame_s& frame) {
        const std::vector<Tip_s>& own = tips[id];
        if (const auto tip = std::ranges::find(own, isEnd, &Tip_s::isEnd); tip != own.end())
            return {id, tip->at, tip->inward, tip->length / 2, &*tip};
        // frame.x runs from start to end and is turned round at the end to point inwards. Half the
        // length as reach keeps the search on this end's half of the part.
        return {id, isEnd ? frame.end : frame.start, isEnd ? -frame.x : frame.x, Distance(frame.start, frame.end) / 2};
    }

    const Mitre_s* MitreOf(int id, bool isEnd) const {
        const auto isIt = [&](const Tip_s& tip) { return tip.part == id && tip.isEnd == isEnd; };
        const auto found = std::ranges::find_if(mitres, [&](const Mitre_s& mitre) { return std::ranges::any_of(mitre.tips, isIt); });
        return found == mitres.end() ? nullptr : &*found;
    }

    // What had fitted this end before goes, or the shorter of both would hold. Others may bevel it to a point.
    int FitAnew(int part, const std::array<Vector_c, 3>& plane) {
        db_cut_s cut;
        cut.type = DB_FITTING;
        cut.part = part;
        cut.p = plane;
        const int fitting = Insert(cut);
        const Vector_c out = fitting ? OutOf(*read<db_cut_s>(fitting)) : Vector_c();
        for (const int id : db().Referrers(part, DB_FITTING)) {
            const db_cut_s& other = *read<db_cut_s>(id);
            // What stays: fittings of this run, those with a father, and those that face
            // elsewhere. 0.7 is the cosine of about 45 degrees, so the fitting at the opposite end
            // of a straight part is kept.
            if (id == fitting || has(made, id) || find(id)->father || Dot(OutOf(other), out) < 0.7) continue;
            for (const int saddle : SaddlesAt(part, other)) Erase(saddle);
            Erase(id);
        }
        addOnce(made, fitting);
        return fitting;
    }

    int EndAt(int part, const Vector_c& at, const Vector_c& towardsPart) {
        // Any direction within the plane would do for x. World z yields one unless towardsPart is
        // nearly upright, where the cross product would almost vanish; then world y is used.
        const Vector_c x = Normalised(Cross(std::abs(towardsPart.z) > 0.9 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1}, towardsPart));
        return FitAnew(part, {at, at + x * 1000, at - Cross(towardsPart, x) * 1000});  // the positive side goes away
    }

    Meeting_s Meet(const End_s& end) {
        Meeting_s nearest;
        geometry::Extrema_c line;
        for (const Vector_c& p : {end.at + end.inward * end.reach, end.at - end.inward * end.reach}) line.Add(p);
        for (const uint32_t place : index.Find(line)) {
            const int other = solidParts[place];
            if (other == end.part || fitted.contains({other, end.part})) continue;
            const Tip_s* corner = nullptr;
            for (const Tip_s& tip : tips[other])
                if (end.tip && CornerOf(*end.tip, tip)) corner = &tip;
            if (corner && GivesWay(*corner, *end.tip)) continue;
            const auto meeting = MeetPart(end, other, corner);
            // A part that goes on past the end beats one that merely ends there, whatever the
            // distances: a chord at 40 replaces a brace at 5, and that brace cannot replace the
            // chord. Within the same kind the nearer wins, and the first one found must lie within
            // reach.
            const bool isNearer = meeting && meeting->distance < (nearest.into ? nearest.distance : end.reach);
            const bool goesOn = meeting && !corner && nearest.corner;  // on a chord braces are fitted to that, not to each other
            const bool endsOnly = corner && nearest.into && !nearest.corner;
            if (goesOn || (isNearer && !endsOnly)) nearest = *meeting;
        }
        return nearest;
    }

    static std::optional<Meeting_s> MeetPart(const End_s& end, int other, const Tip_s* corner) {
        const Vector_c from = corner ? end.at + corner->inward * (corner->length / 2) : end.at;  // there it has its sides alone
        const solids::Solid_t solid = uncut(other);
        std::vector<Vector_c> points;
        if (!solids::IntersectLine(solid, from + end.inward * end.reach, from - end.inward * end.reach, points) || points.empty())
            return {};
        // The line starts inside the end's own part, so the first point is the face met first.
        // before is positive where the end passes that face and negative where it stops short.
        // With a thickness of 100 the end may lack up to 100 or overshoot by up to 200; a corner
        // that is not short has no such limit.
        const double thickness = Distance(points.front(), points.back()), before = Dot(points.front() - from, end.inward);
        const bool reachesIt = corner && !CornerOf(*end.tip, *corner)->IsShort();
        if (!reachesIt && (before < -thickness || before > 2 * thickness)) return {};  // the part ends short of it, or goes on behind it
        const auto [face, second] = solids::FacesAt(solid, points.front());
        if (!face) return {};
        // With a normal of (1, 0, 0), a face distance of 200 and the end at x 230, this steps back
        // 30 to x 200 and leaves y and z alone.
        const Vector_c on = end.at + face->normal * (face->distance - Dot(face->normal, end.at));
        return Meeting_s{other, std::abs(before), face->normal, on, points.front(), corner};
    }

    // Braces that meet on a chord are fitted to that.
    bool IsOnAnother(const Mitre_s& mitre) {
        const Tip_s& tip = mitre.tips[0];
        const End_s end{tip.part, tip.at, tip.inward, tip.length / 2, &tip};
        geometry::Extrema_c place;
        place.Add(mitre.at);
        return std::ranges::any_of(index.Find(place), [&](uint32_t at) {
            const int other = solidParts[at];
            const bool endsHere = std::ranges::any_of(tips[other], [&tip](const Tip_s& its) { return CornerOf(tip, its).has_value(); });
            return other != tip.part && !endsHere && MeetPart(end, other, nullptr);
        });
    }

    void FitOne(const End_s& end) {
        constexpr double alongPart = 0.17;  // within 10 degrees a cut would split it
        const Meeting_s meeting = Meet(end);
        if (!meeting.into) return;
        const std::optional<RoundLeg_s> leg = roundLegAt(meeting.into, meeting.entry);
        const bool isOnRound = leg && std::abs(Dot(meeting.normal, leg->along)) < 0.01;  // else it ends at the other's end
        if (std::abs(isOnRound ? Length(Cross(leg->along, end.inward)) : Dot(meeting.normal, end.inward)) < alongPart) return;
        // Stored only after the tests above: an end that stays uncut must not keep the other part
        // from being fitted to this one.
        fitted.emplace(end.part, meeting.into);

        Ids_t others{meeting.into};
        // The comparison serves as index: if the part that was met is tip 0, true picks tip 1, its
        // mitre partner. A saddle is then cut by both.
        if (const Mitre_s* mitre = meeting.corner ? MitreOf(meeting.into, meeting.corner->isEnd) : nullptr)
            others.push_back(mitre->tips[mitre->tips[0].part == meeting.into].part);
        else if (meeting.corner)
            GoOnOver(*meeting.corner, *end.tip);
        if (isOnRound)
            FitToRound(end, others, *leg, meeting.entry);
        else
            EndAt(end.part, meeting.on, meeting.normal);
    }

    void GoOnOver(const Tip_s& tip, const Tip_s& other) {  // to its far side
        const Corner_s corner = *CornerOf(tip, other);
        // Square to the other part's axis, so that the new end runs parallel to that part even
        // where the two meet at a slant.
        const Vector_c across = Normalised(tip.inward - other.inward * Dot(tip.inward, other.inward));
        const Vector_c end = corner.at + tip.inward * corner.far;
        geometry::Extrema_c between;
        for (const Vector_c& p : {tip.at, end}) between.Add(p);
        const auto isThird = [&](int id) { return typeOf(id) == DB_PART && id != tip.part && id != other.part; };
        const bool isFree = std::ranges::none_of(Model_i::Get()->ObjectsInBox(between), isThird);  // else the next one begins there
        if (isFree && !CornerOf(other, tip)->IsShort() && corner.end > corner.far + 1) EndAt(tip.part, end, across);
    }

    void FitToRound(const End_s& end, const Ids_t& others, const RoundLeg_s& leg, const Vector_c& entry) {
        const bool isCutRound = isSaddled(end.part, leg, end.inward);
        // A saddled end first runs on to a plane through the tube's axis, and the cutters below
        // shape it. Otherwise the plane touches the tube on the side of entry, one radius from the
        // axis.
        const Vector_c normal = isCutRound ? Normalised(end.inward - leg.along * Dot(end.inward, leg.along)) : leg.Outward(entry),
                       at = isCutRound ? leg.start : leg.start + normal * leg.radius;
        const int fitting = FitAnew(end.part, {at, at + leg.along * 1000, at - Cross(normal, leg.along) * 1000});
        for (const int other : fitting&& isCutRound ? others : Ids_t()) {
            const int cutter = Model_i::Get()->CutPartWithPart(end.part, other, DB_ANTIMATERIAL);
            if (others.size() == 1) EndBehind(cutter, end);
        }
    }

    // A tube that ends level with the one that it saddles would leave a sliver there.
    void EndBehind(int cutter, const End_s& end) {
        constexpr double behind = 10;
        for (const int id : PlanesOf(cutter)) {
            // This is a copy, so the shift counts only after Update. The three points move by the
            // same amount, which keeps the plane's direction. A plane that has the end on its
            // outer side is left where it is.
            db_cut_s plane = *read<db_cut_s>(id);
            const Vector_c out = OutOf(plane);
            if (Dot(out, plane.p[0] - end.at) < 0) continue;
            for (Vector_c& p : plane.p) p += out * behind;
            db().Update(plane);
        }
    }

    const Ids_t& parts;
    Ids_t solidParts;
    const geoBoxIndex_c index;  // of these
    std::map<int, std::vector<Tip_s>> tips;
    std::vector<Mitre_s> mitres;
    std::set<std::pair<int, int>> fitted;
    Ids_t made;
};

}  // namespace

int FitToEachOther(const Ids_t& parts) {
    ChangeBracket bracket;
    // Has to stand before the fitter is made, since its constructor already reads boxes and tips,
    // and the planes are to be global.
    const geometry::SystemScope global{geoTransformation_t()};
    return Fitter_c(parts).Fit();
}

}  // namespace model::objects
