/*
 * Puts bent parts together again from what has come back for them: straight pieces, or a polybeam
 * for a curved beam and the reverse. The earlier parts, and what was sent of them, give the shapes
 * to look for; lines that fill such a shape are its pieces. MakeWhole then inserts a copy of the
 * earlier part at the new place and deletes the pieces. JoinPieces tries the shapes unmoved first
 * and moved ones after that. Both joins change `parts`, so whatever was gathered from it must
 * forget pieces that are used up.
 */
#include "exchange/next_file/bent_parts.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/rules.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/member_axis.h"
#include "exchange/next_file/comparer.h"
#include "exchange/next_file/comparison.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/current_system.h"
#include "geometry/geo_distance.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

namespace {

bool isInMiddle(const db_part_s& part) { return part.place.plane == 0 && part.place.depth == 0; }  // of its line

// Takes the first, a middle and the last point of the middle line. There is none when the part has
// no arc, its line has fewer than three points, or no arc goes through these.
std::optional<solids::Arc_s> middleArcOf(int part) {
    solids::Arc_s arc;
    if (!model::objects::ArcOf(*Db().Get<db_part_s>(part))) return std::nullopt;
    const Line_t line = model::objects::MiddleLineOf(part);
    return line.size() > 2 && solids::ArcThrough(line.front(), line[line.size() / 2], line.back(), arc) ? std::optional(arc) : std::nullopt;
}

// Each piece of a bent part is one of these lines, or several where others meet it, when all have moved `by`; empty: some are not there.
Ids_t findPieces(const std::vector<Ends_s>& pieces, const std::map<int, Line_t>& lines, const Vector_c& by) {
    // Either way round, and each end may be at the cut or the uncut point, as files differ in
    // which of them they have.
    const auto isOne = [&by](const Ends_s& piece, const Line_t& line) {
        const auto ends = [&](size_t end, const Vector_c& p) {
            return geometry::Distance(piece.at[end] + by, p) < samePiece || geometry::Distance(piece.uncut[end] + by, p) < samePiece;
        };
        return (ends(0, line[0]) && ends(1, line[1])) || (ends(0, line[1]) && ends(1, line[0]));
    };
    Ids_t found;
    for (const Ends_s& piece : pieces) {
        const auto one = std::ranges::find_if(lines, [&](const auto& line) { return isOne(piece, line.second); });
        if (one != lines.end()) {
            found.push_back(one->first);
            continue;
        }
        const Piece_t at{piece.at[0] + by, piece.at[1] + by};
        // Shorter lines must fill the piece by their lengths: 2500 and 3500 fill one of 6000,
        // while 2500 alone leaves 3500 missing. Overlapping lines make this negative and fail as
        // well.
        double missing = geometry::Distance(at[0], at[1]);
        for (const auto& [id, line] : lines)
            if (liesOn(at, line)) {
                found.push_back(id);
                missing -= geometry::Distance(line[0], line[1]);
            }
        // One piece that is not filled makes the whole search fail, so that a part is never joined
        // from some of its legs.
        if (std::abs(missing) > samePiece) return {};
    }
    return found;
}

std::vector<Ends_s> endsOf(const std::vector<Piece_t>& pieces) {
    std::vector<Ends_s> ends;
    for (const auto& [start, end] : pieces) ends.push_back({{start, end}, {}, {start, end}, {}});
    return ends;
}

Vector_c sinceSent(int part, const SentBent_s& sent) {
    const Vector_c since = startOf(part) - sent.start;
    // A difference below this counts as none, so that a part which stayed where it was is not
    // shifted by what rounding left in the sent numbers.
    constexpr double rounding = 0.05;
    return geometry::Length(since) < rounding ? Vector_c() : since;
}

}  // namespace

// Tests the points of the line only, which is enough for a straight one. An empty line would pass,
// which is why JoinPieces keeps those out of its map.
bool liesOn(const Piece_t& piece, const Line_t& line) {
    return std::ranges::all_of(line, [&](const Vector_c& p) { return geo_point_near_segment(piece[0], piece[1], p, samePiece); });
}

std::optional<SentBent_s> sentBentFrom(const Words_t& words) {
    if (words.size() <= axis || words[axis] != bentSign) return std::nullopt;
    std::vector<Vector_c> points;
    const auto number = [&words](size_t at) { return std::strtod(words[at].c_str(), nullptr); };
    const auto isNumber = [&words](size_t at) {
        return at < words.size() && words[at].find_first_not_of("-.0123456789") == std::string::npos;
    };
    // Points follow the sign as triples, until one whose third word is missing or no plain number.
    // The first is the part's start, then come two for each piece: 15 numbers are a start and two
    // pieces.
    for (size_t i = axis + 1; isNumber(i + 2); i += 3) points.emplace_back(number(i), number(i + 1), number(i + 2));
    if (points.size() < 3) return std::nullopt;
    SentBent_s sent{points[0], {}, words[Profile]};
    // A last point without a partner is dropped.
    for (size_t i = 1; i + 1 < points.size(); i += 2) sent.pieces.push_back({points[i], points[i + 1]});
    return sent;
}

std::vector<Ends_s> straightPiecesOf(const db_part_s& part) {
    std::vector<Ends_s> pieces;
    // Pieces without ends are left out, so callers may read both ends of each, but there can be
    // fewer than qzStraightPieces gives.
    for (const db_part_s& piece : qzStraightPieces(part))
        if (Ends_s ends = endsOf(piece); !ends.at.empty()) pieces.push_back(std::move(ends));
    return pieces;
}

// The first corner of a contour with at least two, else the start point, else the origin when
// there is no such point. sinceSent compares this with the start that was sent, so both must mean
// the same point.
Vector_c startOf(int part) {
    const db_part_s& record = *Db().Get<db_part_s>(part);
    const auto* const point = Db().Get<db_point_s>(record.start);
    return record.contour.size() > 1 ? record.contour.front().p : point ? point->p : Vector_c();
}

bool isBentAs(int part, const std::vector<Piece_t>& pieces) {
    const std::vector<Ends_s> own = straightPiecesOf(*Db().Get<db_part_s>(part));
    if (own.empty() || pieces.empty()) return false;
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < samePiece; };
    const auto isOne = [&](const Ends_s& ends, const Piece_t& piece) {
        return std::ranges::equal(ends.at, piece, isNear) || std::ranges::equal(ends.uncut, piece, isNear);
    };
    // Compares piece by piece in order and direction, and the number of pieces must agree too.
    if (std::ranges::equal(own, pieces, isOne)) return true;
    const Line_t line = model::objects::MiddleLineOf(part);  // an arc, in other pieces
    const auto isOnLine = [&line](const Vector_c& p) {
        for (size_t i = 1; i < line.size(); ++i)
            if (geo_point_near_segment(line[i - 1], line[i], p, samePiece)) return true;
        return false;
    };
    // The outer ends must agree and each piece must start on the line. Where a piece ends the next
    // one starts, so the ends between need no test.
    return isNear(line.front(), pieces.front()[0]) && isNear(line.back(), pieces.back()[1]) &&
           std::ranges::all_of(pieces, [&](const Piece_t& piece) { return isOnLine(piece[0]); });
}

// As the last of our exports has told it that he may have had; else the last of all.
std::optional<SentBent_s> Comparer_c::SentWith(const std::string& profile, int bent) const {
    const auto last = sent.find(bent);
    if (last == sent.end()) return std::nullopt;
    // Earlier states count only when the last one had another profile; the first with the wanted
    // profile is taken.
    if (const auto states = sentBefore.find(bent); last->second[Profile] != profile && states != sentBefore.end())
        for (const Words_t& words : states->second | std::views::values)
            if (words[Profile] == profile) return sentBentFrom(words);
    return sentBentFrom(last->second);
}

// A curved beam may come back as a polybeam through a point of its arc.
void Comparer_c::JoinArcs() {
    // Lasts to the end of the method, so that old arcs, new arcs and the inserted parts are all
    // measured in one system.
    const geometry::SystemScope global{geoTransformation_t()};
    const auto isPolybeam = [](int id) { return !Db().Get<db_part_s>(id)->contour.empty(); };
    std::map<int, solids::Arc_s> arcs;
    for (const int id : before)
        if (const auto arc = middleArcOf(id)) arcs.emplace(id, *arc);
    // All candidates are gathered before any is joined, as MakeWhole deletes parts and changes
    // `parts`.
    std::vector<Way_s> ways;
    for (const int part : arcs.empty() ? Ids_t() : parts) {
        const auto now = middleArcOf(part);
        for (const auto& [id, was] : arcs) {
            // Only a polybeam and a curved beam can be a pair here; two of the same kind need no
            // joining.
            if (!now || isPolybeam(id) == isPolybeam(part)) continue;
            // The difference in direction is scaled by the radius: at 5000 a difference of 0.0001
            // counts as 0.5 and passes, 0.0003 as 1.5 and does not.
            const bool isSame = std::abs(now->radius - was.radius) < 1 && std::abs(now->half - was.half) < 1 &&
                                geometry::Distance(now->out, was.out) * was.radius < 1;
            if (const double length = geometry::Distance(now->middle, was.middle); isSame && length < mostMoved)
                ways.push_back({length, part, id});
        }
    }
    for (const auto& [part, id] : nearest(std::move(ways))) {
        Bent_s bent{id, {}, std::nullopt};
        solids::Arc_s was = arcs.at(id);
        const std::optional<SentBent_s> told = SentWith(word(Db().Get<db_part_s>(part)->profile), id);
        // The way is then measured from the sent arc, and `since` tells MakeWhole to take off what
        // our part has moved in the meantime.
        if (told && isInMiddle(*Db().Get<db_part_s>(part))) {  // where that ran when it was sent
            const std::vector<Piece_t>& pieces = told->pieces;
            if (solids::ArcThrough(pieces.front()[0], pieces[pieces.size() / 2][0], pieces.back()[1], was))
                bent.since = sinceSent(id, *told);
        }
        MakeWhole(bent, {part}, middleArcOf(part)->middle - was.middle);
    }
}

// Files that know no bent parts have them in straight pieces. When all of these are there, they are that part again, also if it has moved.
void Comparer_c::JoinPieces() {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Bent_s> bent = FindBent();
    if (bent.empty()) return;
    std::map<int, Line_t> lines;
    for (const int id : parts)
        if (Line_t line = endsOf(id).at; !line.empty()) lines.emplace(id, std::move(line));
    std::set<int> joined;
    // Tells whether the part is joined now, also when an earlier shape of it has done so. Used
    // pieces leave `lines` because MakeWhole has deleted them, and no other part may claim them.
    const auto join = [&](const Bent_s& one, const Vector_c& by) {
        const Ids_t found = joined.contains(one.part) ? Ids_t() : findPieces(one.pieces, lines, by);
        if (found.empty() || !MakeWhole(one, found, by)) return joined.contains(one.part);
        for (const int piece : found) lines.erase(piece);
        return joined.insert(one.part).second;
    };
    // Those that have stayed go first, or a moved neighbour could take their pieces.
    for (const Bent_s& one : bent) join(one, {});
    for (const Bent_s& one : bent) {
        if (joined.contains(one.part) || !one.mayMove || JoinMoved(one, lines, join)) continue;
        const auto isThere = [&lines](const Ends_s& piece) { return !findPieces({piece}, lines, {}).empty(); };
        if (std::ranges::any_of(one.pieces, isThere)) inOtherPieces.push_back(one.part);
    }
    // A part can have several shapes: one may have put it on this list before a later one joined
    // it.
    std::erase_if(inOtherPieces, [&joined](int id) { return joined.contains(id); });
    sortOnce(inOtherPieces);
}

bool Comparer_c::JoinMoved(const Bent_s& bent, const std::map<int, Line_t>& lines, const Join_t& join) const {
    // Each line end near the first bend suggests a way, and no way at all is tried too. Ways and
    // profile names are copied out before the first join, since that erases from `lines` and
    // deletes parts.
    std::vector<Vector_c> ways{{}};
    std::set<std::string> profiles;
    const auto isOfIt = [&bent](const std::string& profile) { return bent.profile.empty() || bent.profile == word(profile); };
    for (const auto& [part, line] : lines)
        for (const Vector_c& p : line)
            if (const Vector_c by = p - bent.pieces[0].uncut[1]; geometry::Length(by) < mostMoved) {  // at the first bend
                const std::string& profile = Db().Get<db_part_s>(part)->profile;
                profiles.insert(profile);
                if (isOfIt(profile)) ways.push_back(by);
            }
    // The shortest way that fits wins, so a part in a row of equal ones is found in the nearest
    // place.
    std::ranges::sort(ways, {}, [](const Vector_c& by) { return geometry::Length(by); });
    const auto fits = [&](const Bent_s& some) { return std::ranges::any_of(ways, [&](const Vector_c& by) { return join(some, by); }); };
    db_part_s other = *Db().Get<db_part_s>(bent.part);
    // Works on a copy of the record, whose straight pieces are reckoned anew for the profile. The
    // zero `since` keeps MakeWhole from correcting for the section a second time.
    const auto fitsWith = [&](const std::string& profile) {  // with its legs, the middles of which lie elsewhere then
        if (profile == std::exchange(other.profile, profile)) return false;
        const Bent_s its{bent.part, straightPiecesOf(other), Vector_c()};
        return hasAxesAlone ? join(its, {}) : fits(its);
    };
    if (hasAxesAlone && tellsProfiles && std::ranges::any_of(profiles, fitsWith)) return true;  // where it is here
    return fits(bent) || (!hasAxesAlone && std::ranges::any_of(profiles, fitsWith));
}

// As the file may have them. Analysis models, and files that have axes alone, have other lines than the middles of their sections: those of
// the profile that it had in such a file, whichever of ours he has had.
std::vector<Bent_s> Comparer_c::FindBent() const {
    // The order counts, as JoinPieces takes the first shape that fits: the analysis member, what
    // was sent last, earlier states, then the part as it is now.
    std::vector<Bent_s> bent, withOtherProfile;
    const bool isByProfile = hasAxesAlone && tellsProfiles;
    for (const int id : before) {
        std::vector<Ends_s> pieces = straightPiecesOf(*Db().Get<db_part_s>(id));
        if (pieces.empty()) continue;
        const auto asSent = [id](const SentBent_s& one, bool mayMove, const std::string& profile = "") {
            return Bent_s{id, endsOf(one.pieces), sinceSent(id, one), mayMove, profile};
        };
        const auto member = bentMembers.find(id);
        const auto words = sent.find(id);
        const std::optional<SentBent_s> last = words == sent.end() ? std::nullopt : sentBentFrom(words->second);
        if (member != bentMembers.end()) bent.push_back(asSent(member->second, true));
        if (last) bent.push_back(asSent(*last, hasAxesAlone, isByProfile ? last->profile : ""));
        // The last shape once more, without asking for its profile when it is moved. These go to
        // the end of the list, so that shapes with a known profile have the first choice.
        if (last && isByProfile) withOtherProfile.push_back(asSent(*last, true));
        if (const auto states = sentBefore.find(id); states != sentBefore.end())
            for (const Words_t& state : states->second | std::views::values)
                if (const std::optional<SentBent_s> one = sentBentFrom(state)) bent.push_back(asSent(*one, isByProfile, one->profile));
        // Has no `since`, as it is measured from where the part is now.
        if (member == bentMembers.end() && !(last && hasAxesAlone)) bent.push_back({id, std::move(pieces), std::nullopt});
    }
    std::ranges::move(withOtherProfile, std::back_inserter(bent));
    return bent;
}

// The earlier part is the pattern, and what the file tells comes from the first piece. On false
// the pieces and `parts` are as before, so the caller can try another shape.
bool Comparer_c::MakeWhole(const Bent_s& bent, const Ids_t& pieces, const Vector_c& by) {
    const int earlier = bent.part;
    const db_part_s& first = *Db().Get<db_part_s>(pieces[0]);
    db_part_s whole = *Db().Get<db_part_s>(earlier);
    const std::vector<db_part_s> own = qzStraightPieces(whole);
    const auto profileOf = [](int piece) -> const std::string& { return Db().Get<db_part_s>(piece)->profile; };
    // Profiles that agree piece by piece leave the part's own. Otherwise all pieces must share
    // one, which the whole gets: two of P2 make it P2, but P1 with P2 is refused.
    if (tellsProfiles && !std::ranges::equal(pieces, own, {}, profileOf, &db_part_s::profile)) {
        if (std::ranges::any_of(pieces, [&](int piece) { return profileOf(piece) != first.profile; })) return false;
        whole.profile = first.profile;
    }
    if (tells(UntoldOf(pieces[0]), noGrade)) whole.material = first.material;
    whole.name = first.name;
    whole.group = first.group;
    Vector_c moved = by;
    // `by` counts from the place that was sent. If the file moved it by 30 and ours has moved by
    // 100 since, the copy goes by -70 from where ours is now.
    if (bent.since)
        moved -= *bent.since;
    else if (!hasAxesAlone && !isInMiddle(first))  // the middle of its section lies elsewhere when a higher one has its top at the line
        moved -= endsOf(qzStraightPieces(whole).front()).uncut[0] - endsOf(own.front()).uncut[0];
    for (db_corner_s& corner : whole.contour) corner.p += moved;
    const Line_t line = models().GetReferenceLine(earlier);
    const int made = model::objects::InsertPart(whole, line.front() + moved, line.back() + moved);
    // Pieces are deleted only after the whole is there, so a failed insertion loses nothing.
    if (!made) return false;
    std::erase_if(parts, [&pieces](int id) { return std::ranges::count(pieces, id) > 0; });
    parts.push_back(made);
    madeWhole.insert(made);
    for (const int piece : pieces) models().DeleteObject(piece);
    return true;
}

}  // namespace next_file
