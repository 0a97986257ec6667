#include "dialogs/views/grid_followers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/message_log.h"
#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/records/crud.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/geo_box_index.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

using geometry::Distance, geometry::Dot, model::objects::BoxOf;

namespace {

constexpr double Least = 0.1;  // by which a part is longer or elsewhere

// --- Sizes

struct Member_s {
    std::string name;
    std::vector<Vector_c> corners;  // of a bar its ends
    std::string profile;            // walls have their height in it

    double MoreThan(const Member_s& before) const {
        const size_t count = corners.size() < 3 ? 1 : corners.size();
        for (size_t i = 0; i < count && corners.size() > 1 && corners.size() == before.corners.size(); ++i) {
            const size_t next = (i + 1) % corners.size();
            const double more = Distance(corners[i], corners[next]) - Distance(before.corners[i], before.corners[next]);
            if (std::abs(more) > Least) return more;
        }
        return profile == before.profile ? 0 : std::atof(profile.c_str()) - std::atof(before.profile.c_str());
    }
};
using Members_t = std::map<int, Member_s>;

Members_t membersNow() {  // without what connections make
    Members_t members;
    auto* const model = model::Model_i::Get();
    Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    std::ranges::sort(parts);
    for (const db_part_s& part : productmodel::Structural().Each<db_part_s>()) {
        if (model->GetFather(part.id) != part.id || !std::ranges::binary_search(parts, part.id)) continue;
        Member_s& member = members[part.id];
        member = {part.name, {}, part.profile};
        if (part.contour.size() < 3)
            member.corners = model->GetAxisPoints(part.id);
        else
            for (const db_corner_s& corner : part.contour) member.corners.push_back(corner.p);
    }
    return members;
}

double steepnessOf(const Member_s& bar) { return std::abs(geometry::Normalised(bar.corners[1] - bar.corners[0]).z); }
constexpr double level = 0.01, upright = 0.99;  // so steep

struct Opening_s {
    int cast = 0;  // out of which it is cut
    double low = 0, high = 0;
};
using Openings_t = std::map<int, Opening_s>;

Openings_t openingsNow() {  // without those of connections
    Openings_t openings;
    auto* const model = model::Model_i::Get();
    for (const int id : productmodel::Structural().ObjectIds(DB_ANTIMATERIAL)) {
        const auto* const cut = model::store::Db().Get<db_part_s>(id);
        if (!cut || model->GetFather(id) != id) continue;
        if (const geometry::Extrema_c box = BoxOf(id); !box.IsEmpty()) openings[id] = {cut->part, box.min.z, box.max.z};
    }
    return openings;
}

// --- Distances from lines

struct Line_s {
    int grid = 0;
    bool isMagnetic = false;
    Vector_c across;
    double at = 0;
};
using Lines_t = std::map<int, Line_s>;

Lines_t linesNow() {
    Lines_t lines;
    for (const db_plane_s& plane : productmodel::Structural().Each<db_plane_s>()) {
        Vector_c across = geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]));
        if (across.x + across.y + across.z < 0) across = -across;
        lines[plane.id] = {plane.grid, plane.magnetic != 0, across, Dot(plane.p[0], across)};
    }
    return lines;
}

struct Moved_s {
    double from, to;
    double Way() const { return to - from; }
};

struct Bays_s {  // in one direction of a grid
    int grid = 0;
    Vector_c across;
    std::vector<Moved_s> lines;                // in their order
    std::set<std::array<long, 4>> spans = {};  // which posts, diagonals and beams may divide evenly: the ends before and now

    void AddSpan(const Moved_s& a, const Moved_s& b) {
        const auto& [low, high] = std::minmax(a, b, [](const Moved_s& one, const Moved_s& other) { return one.from < other.from; });
        if (high.from - low.from > 1)
            spans.insert({std::lround(low.from), std::lround(high.from), std::lround(low.to), std::lround(high.to)});
    }

    bool AreStoreys() const { return std::abs(across.z) > 0.5; }

    const Moved_s* EndOfBay(double at) const {  // the line before it begins that bay. Null: it stands beside them all
        const auto next = std::ranges::upper_bound(lines, at, {}, &Moved_s::from);
        return next == lines.begin() || next == lines.end() ? nullptr : &*next;
    }

    // Are they no longer as far apart, nor share out what their bay has got wider?
    bool HaveParted(const Moved_s& a, const Moved_s& b) const {
        constexpr double least = 50;
        const Moved_s* const end = EndOfBay((a.from + b.from) / 2);
        if (!end) return false;
        const Moved_s& line = *std::prev(end);
        const double wider = end->Way() - line.Way(), share = wider * (b.from - a.from) / (end->from - line.from),
                     parted = b.Way() - a.Way();
        return std::min(std::abs(parted), std::abs(parted - share)) > std::max(std::abs(wider) / 3, least);
    }

    static double Gap(const Moved_s& line, double low, double high) { return std::max({low - line.from, line.from - high, 0.0}); }

    bool HaveMoved() const {
        return std::ranges::any_of(lines, [](const Moved_s& line) { return std::abs(line.Way()) > Least; });
    }

    bool IsFar(double low, double high) const {
        constexpr double farthest = 4000;
        return Gap(lines.front(), low, high) > farthest && Gap(lines.back(), low, high) > farthest &&
               (high < lines.front().from || low > lines.back().from);
    }

    static constexpr double Hanging = 600;  // what hangs below a floor goes with that

    bool Keep(double low, double high, double way) const {
        const auto gap = [&](const Moved_s& line) { return Gap(line, low, high); };
        const auto goesWith = [&](const Moved_s& line) { return std::abs(way - line.Way()) < 1; };
        const double nearest = std::ranges::min(lines | std::views::transform(gap));
        if (std::ranges::any_of(lines, [&](const Moved_s& line) { return gap(line) < nearest + 1 && goesWith(line); })) return true;
        const auto above = std::ranges::upper_bound(lines, (low + high) / 2, {}, &Moved_s::from);
        if (AreStoreys() && std::any_of(lines.begin(), above, goesWith)) return true;  // the next one below it may be of another house
        if (above == lines.begin() || above == lines.end()) return false;
        if (AreStoreys() && above->from - high < Hanging && goesWith(*above)) return true;
        constexpr double play = 5;
        return std::ranges::any_of(spans, [middle = (low + high) / 2, way](const std::array<long, 4>& span) {
            const auto [from, to, newFrom, newTo] = span;
            const double share = (middle - double(from)) / double(to - from);
            return share > 0 && share < 1 && std::abs(double(newFrom) + share * double(newTo - newFrom) - middle - way) < play;
        });
    }
};

std::vector<Bays_s> baysBetween(const Lines_t& before, const Lines_t& now) {
    std::vector<Bays_s> all;
    for (const auto& [id, line] : now) {
        const auto was = before.find(id);
        if (!line.isMagnetic || was == before.end() || Distance(was->second.across, line.across) > 1e-6) continue;
        const auto isSame = [&](const Bays_s& bays) { return bays.grid == line.grid && Distance(bays.across, line.across) < 1e-6; };
        auto bays = std::ranges::find_if(all, isSame);
        if (bays == all.end()) bays = all.insert(all.end(), {line.grid, line.across, {}});
        bays->lines.push_back({was->second.at, line.at});
    }
    for (Bays_s& bays : all) {
        std::ranges::sort(bays.lines, {}, &Moved_s::from);
        for (size_t i = 1; i < bays.lines.size(); ++i) bays.AddSpan(bays.lines[i - 1], bays.lines[i]);
    }
    return all;
}

bool hasTurned(const Member_s& was, const Member_s& now) {  // with the ramp on which it stands or lies
    constexpr double farther = 0.5;
    const auto by = [&](size_t i) { return now.corners[i] - was.corners[i]; };
    return was.corners.size() > 1 && (Distance(by(0), by(1)) > farther || Distance(by(0), by(was.corners.size() - 1)) > farther);
}

// Where several grids lie over each other, it may belong to any of them. What is far from all of them stays.
bool keepsItsDistance(const std::vector<Bays_s>& all, const Member_s& was, const Member_s& now) {
    if (hasTurned(was, now)) return true;
    for (const Bays_s& one : all) {
        if (one.AreStoreys() && !one.HaveMoved()) continue;  // in other bays purlins rise with their rafters
        const double way = Dot(now.corners[0] - was.corners[0], one.across);
        const auto [low, high] =
            std::ranges::minmax(was.corners | std::views::transform([&](const Vector_c& p) { return Dot(p, one.across); }));
        const auto isNear = [&](const Bays_s& bays) { return Distance(bays.across, one.across) < 1e-6 && !bays.IsFar(low, high); };
        const auto keepsIt = [&](const Bays_s& bays) { return isNear(bays) && bays.Keep(low, high, way); };
        if (std::ranges::any_of(all, isNear) && std::ranges::none_of(all, keepsIt)) return false;
    }
    return true;
}

// --- What the user reads

class Names_c {
public:
    explicit Names_c(const char* message) : message(message) {}

    bool Has(int id) const { return named.contains(id); }
    void Add(int id, const Member_s& member) {
        named.insert(id);
        all += (all.empty() ? "" : ", ") + member.name + ' ' + std::to_string(id);
        if (++count == most) first = all + ", …";
    }
    std::string Text() const {  // the log has them all
        if (!count) return "";
        if (count > most) logText(logOfCommands, textWith(all) + '\n');
        return ' ' + textWith(count > most ? first : all);
    }

private:
    std::string textWith(const std::string& names) const { return tools::FormatText(msgGetText("info", message).c_str(), names.c_str()); }

    static constexpr int most = 8;
    const char* message;
    std::set<int> named;
    int count = 0;
    std::string all, first;
};

struct Follower_s {
    int id = 0;
    const Member_s *was = nullptr, *now = nullptr;
};
using Followers_t = std::vector<Follower_s>;

struct Thing_s {
    Moved_s place;
    int id;
};

// How much the ramp rises on which a post stands square, or a plate lies. Of what is plumb or level, 0
double slopeUnder(const Member_s& member, const Vector_c& across) {
    constexpr double steepest = 0.32;
    const std::vector<Vector_c>& p = member.corners;
    const Vector_c up = p.size() == 2 ? p[1] - p[0] : p.size() > 2 ? geometry::Cross(p[1] - p[0], p[2] - p[0]) : Vector_c();
    return std::abs(Dot(up, across)) < steepest * std::abs(up.z) ? -Dot(up, across) / up.z : 0;
}

// Equal ones, in their order.
std::vector<std::vector<Thing_s>> rowsAcross(const Bays_s& bays, const Followers_t& members) {
    std::map<std::pair<std::string, std::vector<long>>, std::vector<Thing_s>> rows;  // by their shape, and their place across
    for (const auto& [id, was, now] : members) {
        const double at = Dot(was->corners[0], bays.across);
        std::vector<long> shape;
        for (const Vector_c& p : was->corners) {
            const Vector_c own = p - bays.across * at - Vector_c{0, 0, at * slopeUnder(*was, bays.across)};
            for (const double c : {own.x, own.y, own.z}) shape.push_back(std::lround(c));
        }
        rows[{was->profile, std::move(shape)}].push_back({{at, Dot(now->corners[0], bays.across)}, id});
    }
    std::vector<std::vector<Thing_s>> all;
    for (auto& [shape, row] : rows) {
        std::ranges::sort(row, {}, [](const Thing_s& one) { return one.place.from; });
        all.push_back(std::move(row));
    }
    return all;
}

// Posts of a railing divide evenly what is between the outermost ones, which stay beside their lines.
void addSpansOfRows(Bays_s& bays, const Followers_t& members) {
    if (bays.AreStoreys() || !bays.HaveMoved()) return;
    const auto bayOf = [&bays](const Thing_s& one) { return std::ranges::upper_bound(bays.lines, one.place.from, {}, &Moved_s::from); };
    const auto staysBesideLine = [&bays](const Thing_s& one) { return bays.Keep(one.place.from, one.place.from, one.place.Way()); };
    for (const std::vector<Thing_s>& row : rowsAcross(bays, members))
        for (size_t first = 0, next = 1; first < row.size(); first = next++) {
            while (next < row.size() && bayOf(row[next]) == bayOf(row[first])) ++next;
            if (next - first > 2 && staysBesideLine(row[first]) && staysBesideLine(row[next - 1]))
                bays.AddSpan(row[first].place, row[next - 1].place);
        }
}

// Equal things that took up to half of their bay.
std::set<int> drawnApart(const std::vector<Bays_s>& all, const Followers_t& members) {
    std::set<int> found;
    for (const Bays_s& bays : all) {
        if (bays.AreStoreys() || !bays.HaveMoved()) continue;
        for (const std::vector<Thing_s>& row : rowsAcross(bays, members))
            for (size_t i = 1; i < row.size(); ++i) {
                const Moved_s &a = row[i - 1].place, &b = row[i].place;
                const Moved_s* const end = bays.EndOfBay(a.from);
                if (!end || b.from > end->from - 1) continue;
                const double gap = b.from - a.from, width = end->from - std::prev(end)->from;
                if (gap > 1 && gap < width / 2 + 1 && bays.HaveParted(a, b)) found.insert({row[i - 1].id, row[i].id});
            }
    }
    return found;
}

struct Body_s {
    int id;
    geometry::Extrema_c was, is;
};

std::vector<Body_s> bodiesOf(const Members_t& before, const Members_t& members) {  // but for stairs and braces, which go their own ways
    std::vector<Body_s> bodies;
    for (const auto& [id, now] : members) {
        const auto was = before.find(id);
        const auto* const part = model::store::Db().Get<db_part_s>(id);
        if (was == before.end() || was->second.corners.empty() || now.corners.empty() || !part || model::objects::isPolybeam(*part))
            continue;
        if (now.corners.size() == 2 && steepnessOf(now) > level && steepnessOf(now) < upright) continue;
        const geometry::Extrema_c box = BoxOf(id);
        if (box.IsEmpty()) continue;
        geometry::Extrema_c from, to;
        for (const Vector_c& p : was->second.corners) from.Add(p);
        for (const Vector_c& p : now.corners) to.Add(p);
        bodies.push_back({id, {box.min + (from.min - to.min), box.max + (from.max - to.max)}, box});
    }
    return bodies;
}

// What stood close beside something else, but doesn't now, though it touches neither.
std::set<int> noLongerBeside(const std::vector<Bays_s>& all, const Members_t& before, const Members_t& members) {
    constexpr double touching = 2, beside = 250;
    const std::vector<Body_s> bodies = bodiesOf(before, members);
    std::vector<geometry::Extrema_c> boxes;
    for (const Body_s& one : bodies) boxes.push_back(one.was);
    const geoBoxIndex_c index(std::move(boxes));
    std::set<int> found;
    const auto overlap = [](const Vector_c& across, const geometry::Extrema_c& a, const geometry::Extrema_c& b) {
        constexpr double least = 5;
        return std::min(Dot(a.max - b.min, across), Dot(b.max - a.min, across)) > least;
    };
    for (const Bays_s& bays : all) {
        const Vector_c& across = bays.across;
        const bool isAlongAxis = std::max(across.x, across.y) > 1 - 1e-6;  // else boxes tell nothing
        if (!isAlongAxis || !bays.HaveMoved()) continue;
        for (const Body_s& one : bodies) {
            geometry::Extrema_c around = one.was;
            around.Grow(beside);
            for (const uint32_t i : index.Find(around)) {
                const Body_s& next = bodies[i];
                const Moved_s end{Dot(one.was.max, across), Dot(one.is.max, across)},
                    begin{Dot(next.was.min, across), Dot(next.is.min, across)};
                const double gap = begin.from - end.from;
                if (gap > touching && gap < beside && overlap({across.y, across.x, 0}, one.was, next.was) &&
                    overlap({0, 0, 1}, one.was, next.was) && bays.HaveParted(end, begin))
                    found.insert({one.id, next.id});
            }
        }
    }
    return found;
}

// What stands upright in one line, in its order: bars of a railing, and the posts between them.
std::vector<std::vector<Follower_s>> uprightsInLine(const Bays_s& bays, const Followers_t& members) {
    std::map<std::pair<long, long>, std::vector<Follower_s>> lines;  // by their place across
    for (const Follower_s& one : members) {
        if (one.now->corners.size() != 2 || steepnessOf(*one.now) < upright) continue;
        const Vector_c &foot = one.was->corners[0], own = foot - bays.across * Dot(foot, bays.across);
        lines[{std::lround(own.x), std::lround(own.y)}].push_back(one);
    }
    std::vector<std::vector<Follower_s>> all;
    for (auto& [place, line] : lines) {
        std::ranges::sort(line, {}, [&bays](const Follower_s& one) { return Dot(one.was->corners[0], bays.across); });
        all.push_back(std::move(line));
    }
    return all;
}

bool areAsHigh(const Follower_s& one, const Follower_s& other) {  // and not in another storey
    const auto [low, high] = std::ranges::minmax(one.was->corners, {}, &Vector_c::z);
    const auto [from, to] = std::ranges::minmax(other.was->corners, {}, &Vector_c::z);
    return low.z < to.z && from.z < high.z;
}

// Bars of railings that leave more room between them, or beside a post, than they did, and than a railing may have.
std::set<int> barsFartherApart(const std::vector<Bays_s>& all, const Followers_t& members) {
    constexpr double widest = 100, farthest = 200;  // clear; what was drawn farther apart are posts
    std::set<int> found;
    for (const Bays_s& bays : all) {
        if (bays.AreStoreys() || !bays.HaveMoved()) continue;
        const auto placeOf = [&bays](const Follower_s& one) {
            return Moved_s{Dot(one.was->corners[0], bays.across), Dot(one.now->corners[0], bays.across)};
        };
        const auto halfWidthOf = [&bays](const geometry::Extrema_c& box) {
            return Dot(box.max - box.min, {std::abs(bays.across.x), std::abs(bays.across.y), 0}) / 2;
        };
        for (const std::vector<Follower_s>& line : uprightsInLine(bays, members))
            for (auto one = line.begin(); one != line.end(); ++one) {
                const auto next = std::find_if(one + 1, line.end(), [&one](const Follower_s& other) { return areAsHigh(*one, other); });
                if (next == line.end()) continue;
                const Moved_s a = placeOf(*one), b = placeOf(*next);
                const double gap = b.from - a.from, wider = b.Way() - a.Way();
                if (gap > farthest || wider < 1 || gap + wider < widest) continue;
                const geometry::Extrema_c box = BoxOf(one->id), nextBox = BoxOf(next->id);
                if (box.IsEmpty() || nextBox.IsEmpty() || !model::objects::BelongsToRailing(next->id)) continue;
                const double half = halfWidthOf(box), nextHalf = halfWidthOf(nextBox);
                if (gap + wider - half - nextHalf <= widest) continue;
                if (half < nextHalf + 1) found.insert(one->id);  // and no post beside it
                if (nextHalf < half + 1) found.insert(next->id);
            }
    }
    return found;
}

// Walls of which some openings have gone with their floor, as doors do, and others have not, as windows of a cellar.
std::set<int> withOpeningsParted(const std::vector<Bays_s>& all, const Openings_t& before, const Openings_t& openings) {
    std::set<int> found;
    for (const Bays_s& levels : all) {
        if (!levels.AreStoreys() || !levels.HaveMoved()) continue;
        std::map<std::pair<int, const Moved_s*>, double> ways;  // of the first one of each wall and storey
        for (const auto& [id, now] : openings) {
            const auto was = before.find(id);
            if (was == before.end()) continue;
            const Moved_s* const ceiling = levels.EndOfBay(was->second.low);
            if (!ceiling || ceiling->from - was->second.high < Bays_s::Hanging) continue;
            const double way = now.low - was->second.low;
            const double ofFirst = ways.try_emplace({now.cast, ceiling}, way).first->second;
            if (std::abs(way - ofFirst) > 1) found.insert(now.cast);
        }
    }
    return found;
}

std::vector<Followers_t> rowsOf(const Followers_t& bars, bool areLevel) {  // equal ones side by side: of one floor, or on a slope
    std::map<std::pair<std::string, std::array<long, 5>>, Followers_t> rows;
    for (const Follower_s& bar : bars) {
        const Vector_c &from = bar.was->corners[0], x = geometry::Normalised(bar.was->corners[1] - from);
        if (std::abs(x.z) > 0.5) continue;
        rows[{bar.was->profile,
              {std::lround(x.x * 100), std::lround(x.y * 100), std::lround(x.z * 100), std::lround(Dot(from, x) / 10),
               areLevel ? std::lround(from.z / 10) : 0}}]
            .push_back(bar);
    }
    std::vector<Followers_t> all;
    for (auto& [kind, row] : rows) {
        const std::vector<Vector_c>& ends = row[0].was->corners;
        const Vector_c across = geometry::Normalised(geometry::Cross({0, 0, 1}, ends[1] - ends[0]));
        std::ranges::sort(row, {}, [&across](const Follower_s& bar) { return Dot(bar.was->corners[0], across); });
        all.push_back(std::move(row));
    }
    return all;
}

// Purlins or joists: the middle one of three that were evenly apart, and no longer are on a girder that stays as it was.
std::set<int> unevenNow(const std::vector<Bays_s>& all, const Members_t& before, const Members_t& members) {
    constexpr double even = 1, uneven = 5, carried = 700;
    Followers_t bars;
    std::vector<const Member_s*> girders;
    std::vector<geometry::Extrema_c> boxes;
    for (const auto& [id, now] : members) {
        const auto was = before.find(id);
        if (was == before.end() || now.corners.size() != 2 || was->second.corners.size() != 2) continue;
        bars.push_back({id, &was->second, &now});
        if (now.corners != was->second.corners) continue;
        girders.push_back(&now);
        for (geometry::Extrema_c& box = boxes.emplace_back(); const Vector_c& p : now.corners) box.Add(p);
    }
    const geoBoxIndex_c index(std::move(boxes));
    const auto areDivided = [&all](const Vector_c& a, const Vector_c& b) {  // by a line, where another bay begins
        return std::ranges::any_of(all, [&](const Bays_s& bays) {
            const auto [low, high] = std::minmax({Dot(a, bays.across), Dot(b, bays.across)});
            const auto isBetween = [low = low, high = high](const Moved_s& line) { return line.from > low + 1 && line.from < high - 1; };
            return bays.HaveMoved() && std::ranges::any_of(bays.lines, isBetween);
        });
    };
    const auto haveGirder = [&](const std::array<Follower_s, 3>& three) {
        geometry::Extrema_c around;
        for (const Vector_c& p : three[1].now->corners) around.Add(p);
        around.Grow(carried);
        return std::ranges::any_of(index.Find(around), [&](uint32_t i) {
            const auto carries = [&, girder = girders[i]](const Member_s* bar) {
                return bar != girder &&
                       geometry::DistanceOfSegments(girder->corners[0], girder->corners[1], bar->corners[0], bar->corners[1]) < carried;
            };
            return std::ranges::all_of(three, [&](const Follower_s& bar) { return carries(bar.was) && carries(bar.now); });
        });
    };
    const auto unevenness = [](const std::array<Follower_s, 3>& three, const Member_s* Follower_s::*when) {
        const auto at = [&](size_t i) { return (three[i].*when)->corners[0]; };
        return Distance(at(0) + at(2), at(1) * 2);
    };
    std::set<int> found;
    for (const bool areLevel : {true, false})
        for (const Followers_t& row : rowsOf(bars, areLevel))
            for (size_t i = 2; i < row.size(); ++i) {
                const std::array three{row[i - 2], row[i - 1], row[i]};
                if (unevenness(three, &Follower_s::was) < even && unevenness(three, &Follower_s::now) > uneven &&
                    !areDivided(three[0].was->corners[0], three[2].was->corners[0]) && haveGirder(three))
                    found.insert(three[1].id);
            }
    return found;
}

bool standsOn(const std::vector<Line_s>& lines, const Member_s& member) {
    constexpr double beside = 500;
    return std::ranges::any_of(lines, [&](const Line_s& line) {
        return std::ranges::all_of(member.corners, [&](const Vector_c& p) { return std::abs(Dot(p, line.across) - line.at) < beside; });
    });
}

std::string textOfDistances(const Members_t& before, const Members_t& members, const Openings_t& openings, const std::vector<Bays_s>& bays,
                            const Followers_t& whole) {
    Names_c elsewhere("grid_parts_elsewhere"), apart("grid_parts_drawn_apart"), sparse("grid_bars_farther_apart"),
        uneven("grid_parts_uneven"), withParted("grid_openings_parted");
    for (const auto& [id, was, now] : whole)
        if (!keepsItsDistance(bays, *was, *now)) elsewhere.Add(id, *now);
    std::set<int> parted = drawnApart(bays, whole);
    parted.merge(noLongerBeside(bays, before, members));
    for (const int id : parted) apart.Add(id, members.at(id));
    for (const int id : barsFartherApart(bays, whole))
        if (!apart.Has(id)) sparse.Add(id, members.at(id));
    for (const int id : unevenNow(bays, before, members))
        if (!apart.Has(id) && !elsewhere.Has(id)) uneven.Add(id, members.at(id));
    for (const int id : withOpeningsParted(bays, openings, openingsNow()))
        if (const auto wall = members.find(id); wall != members.end()) withParted.Add(id, wall->second);
    return elsewhere.Text() + apart.Text() + sparse.Text() + uneven.Text() + withParted.Text();
}

std::string textOf(const Members_t& before, const Openings_t& openings, std::vector<Bays_s> bays, const std::vector<Line_s>& gone,
                   const std::vector<Line_s>& come) {
    int moved = 0, longer = 0, shorter = 0;
    Names_c resized("grid_resized_parts"), without("grid_parts_without_line");
    Followers_t whole;  // those that keep their size
    const Members_t members = membersNow();
    for (const auto& [id, now] : members) {
        const auto found = before.find(id);
        if (found == before.end() || found->second.corners.empty() || now.corners.empty()) continue;
        const Member_s& was = found->second;
        const bool isWithoutLine = standsOn(gone, was);
        if (isWithoutLine) without.Add(id, now);
        const double more = now.MoreThan(was);
        if (std::abs(more) < Least) {
            moved += now.corners != was.corners;
            if (!isWithoutLine && !standsOn(come, now)) whole.push_back({id, &was, &now});
            continue;
        }
        ++(more > 0 ? longer : shorter);
        resized.Add(id, now);
        if (now.corners.size() == 2 && was.corners.size() == 2)
            for (Bays_s& one : bays) {
                const auto end = [&](size_t i) { return Moved_s{Dot(was.corners[i], one.across), Dot(now.corners[i], one.across)}; };
                one.AddSpan(end(0), end(1));
            }
    }
    const std::string withoutLine = without.Text();
    if (!(moved + longer + shorter)) return withoutLine.empty() ? withoutLine : withoutLine.substr(1);
    for (Bays_s& one : bays) addSpansOfRows(one, whole);
    return tools::FormatText(msgGetText("info", "grid_took_parts_along").c_str(), moved, longer, shorter) + resized.Text() +
           textOfDistances(before, members, openings, bays, whole) + withoutLine;
}

}  // namespace

std::function<std::string()> diaWatchGridFollowers(bool isToBeMagnetic) {
    const Lines_t lines = linesNow();
    const auto isMagnetic = [](const auto& line) { return line.second.isMagnetic; };
    if (!isToBeMagnetic && std::ranges::none_of(lines, isMagnetic)) return [] { return std::string(); };
    return [lines, members = membersNow(), openings = openingsNow()] {
        const Lines_t now = linesNow();
        const auto without = [](const Lines_t& some, const Lines_t& others) {
            std::vector<Line_s> found;
            for (const auto& [id, line] : some)
                if (line.grid && !others.contains(id)) found.push_back(line);
            return found;
        };
        return textOf(members, openings, baysBetween(lines, now), without(lines, now), without(now, lines));
    };
}
