/*
 * Rebuilds a part from the text of an NC file and answers whether a point of it is steel, air or
 * unknown. The constructor reads the header, derives walls and section corners from it, then adds
 * outlines and holes to the walls, collecting sample places on the way. A query goes through the
 * saw cuts, the roundings and then each wall, for which Place turns bar coordinates into face
 * coordinates and Back reverses that. Malformed blocks throw instead of being skipped.
 */
#include "support/nc_reader.h"

#include <cctype>
#include <sstream>
#include <stdexcept>

#include "geometry/vector_math.h"

using geometry::Dot;

namespace {

double tangent(double degrees) { return std::tan(degrees * M_PI / 180); }

NcLine_s parse(const std::string& text) {
    if (text.size() < 5 || !text.starts_with("  ")) throw std::runtime_error(text);
    NcLine_s line{text[2], {}, {}};
    for (const char* at = text.c_str() + 3; *at;) {
        if (std::isspace(static_cast<unsigned char>(*at))) {
            ++at;
            continue;
        }
        char* end = nullptr;
        line.values.push_back(std::strtod(at, &end));
        if (end == at) throw std::runtime_error(text);
        line.marks += std::isalpha(static_cast<unsigned char>(*end)) ? *end++ : ' ';
        at = end;
    }
    // Exactly eight entries, missing ones being 0 or blank, so AddOutline and AddHole may index
    // without checks.
    line.values.resize(8);
    line.marks.resize(8, ' ');
    return line;
}

// The way round the arc from a to b; a positive radius turns left.
std::vector<Vector_c> arcBetween(const Vector_c& a, const Vector_c& b, double radius) {
    std::vector<Vector_c> points;
    const Vector_c chord = b - a;
    // The radius is raised to at least half the chord, which keeps the root below from going
    // negative and the arcsine in range.
    const double half = geometry::Length(chord) / 2, r = std::max(std::abs(radius), half), side = radius > 0 ? 1 : -1;
    // The centre lies on the chord's perpendicular, to the left for a positive radius. From (10,0)
    // to (0,10) with radius 10, the midpoint (5,5) moves by (-5,-5) to (0,0), and the turn is 90
    // degrees.
    const Vector_c centre = (a + b) / 2 + Vector_c{-chord.y, chord.x, 0} * (side * std::sqrt(r * r - half * half) / half / 2);
    const double from = std::atan2(a.y - centre.y, a.x - centre.x), turn = 2 * std::asin(half / r) * side;
    constexpr int steps = 24;
    // Gives the 23 points in between; a and b themselves are left out.
    for (int i = 1; i < steps; ++i)
        points.push_back(centre + Vector_c{std::cos(from + turn * i / steps), std::sin(from + turn * i / steps), 0} * r);
    return points;
}

}  // namespace

MachinedPart_c::MachinedPart_c(const std::string& file) {
    std::istringstream stream(file);
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    // 27 lines make sure that the header fields and the first line after them exist. The last line
    // "EN" also stops the inner block loop below, as it doesn't begin with a blank.
    if (lines.size() < 27 || lines.front() != "ST" || lines.back() != "EN") throw std::runtime_error("not a whole file");
    const auto field = [&](size_t i) { return lines[1 + i].size() > 2 ? lines[1 + i].substr(2) : std::string(); };
    name = field(0).substr(1);
    piece = field(4);
    quantity = std::stoi(field(6));
    profile = field(7);
    code = field(8)[0];
    double* const sizes[] = {&length, &height, &width, &flange, &web, &radius, &weight};
    for (size_t i = 0; i < 7; ++i) *sizes[i] = std::stod(field(9 + i));
    for (size_t i = 0; i < 4; ++i) saw[i] = std::stod(field(17 + i));
    // Walls and corners are computed from the code and sizes just read, and the blocks below need
    // the walls to attach to.
    AddWalls();
    corners = Corners();

    for (size_t i = 26; i + 1 < lines.size();) {
        const std::string block = lines[i++];
        std::vector<NcLine_s> content;
        for (; lines[i].starts_with(' '); ++i)
            if (block == "AK" || block == "IK" || block == "BO") content.push_back(parse(lines[i]));
        if (block == "BO")
            for (const NcLine_s& line : content) AddHole(line);
        else if (!content.empty())
            AddOutline(content, block == "AK");
    }
    for (const Wall_s& wall : walls)
        for (const double along : {0.1, 0.3, 0.5, 0.7, 0.9})
            for (const double across : {0.2, 0.8})  // without an outline all of it stays
                if (wall.outlines.empty())
                    places.push_back(wall.Back({length * along, (wall.IsWeb() ? height : width) * across, wall.Thickness() / 2}));
}

// The radius and bevels between two points are taken from the first of them. A bevel has its
// angles in values 3 and 5 and its depths in 4 and 6.
void MachinedPart_c::AddOutline(const std::vector<NcLine_s>& points, bool isOuter) {
    std::vector<Edge_s> outline;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        const std::vector<double>&from = points[i].values, &to = points[i + 1].values;
        Edge_s edge{{from[0], from[1], 0}, {to[0], to[1], 0}, {from[3], from[5]}, {from[4], from[6]}};
        if (from[2] != 0)
            for (const Vector_c& p : arcBetween(edge.a, edge.b, from[2])) {
                // An arc becomes short straight edges that each keep the bevel; edge.a moves on,
                // so what remains at the end is the last piece to b.
                outline.push_back(edge);
                outline.back().b = edge.a = p;
            }
        // Repeated points would give edges without a direction, so they are dropped.
        if (geometry::Distance(edge.a, edge.b) > 0.001) outline.push_back(edge);
    }
    if (outline.size() < 3 || geometry::Distance(outline.front().a, outline.back().b) > 0.02)
        throw std::runtime_error("an outline isn't closed");
    for (Wall_s& wall : walls)
        if (wall.face == points[0].face) {
            const double across = code == 'B' || wall.IsWeb() ? height : width;
            for (const NcLine_s& point : points)
                if (const double x = point.values[0], y = point.values[1]; std::min(x, y) < 0 || x > length || y > across)
                    throw std::runtime_error(std::string("an outline leaves the bar on face ") + wall.face);
            // The middle of each edge, at half the wall's thickness, becomes a place to probe.
            for (const Edge_s& edge : outline) places.push_back(wall.Back((edge.a + edge.b) / 2 + Vector_c{0, 0, wall.Thickness() / 2}));
            (isOuter ? wall.outlines : wall.openings).push_back(std::move(outline));
            return;
        }
    throw std::runtime_error("an outline of a face that the profile doesn't have");
}

void MachinedPart_c::AddHole(const NcLine_s& line) {
    if (line.marks[1] == 'm' || line.marks[1] == 's') return;  // marks and countersinks go through nothing
    const std::vector<double>& v = line.values;
    const bool isSlot = line.marks[3] == 'l';
    const double angle = isSlot ? v[6] * M_PI / 180 : 0;
    // Both vectors stay zero for a round hole. A slot with length 30, width 0 and angle 90 gets
    // along = (0,30) and across = 0.
    const Vector_c at{v[0], v[1], 0}, along = Vector_c{std::cos(angle), std::sin(angle), 0} * (isSlot ? v[4] : 0),
                                      across = Vector_c{-std::sin(angle), std::cos(angle), 0} * (isSlot ? v[5] : 0);
    for (Wall_s& wall : walls)
        if (wall.face == line.face) {
            wall.holes.push_back({at, along, across, v[2] / 2});
            places.push_back(wall.Back(at + Vector_c{0, 0, wall.Thickness() / 2}));
            return;
        }
    throw std::runtime_error("a hole in a face that the profile doesn't have");
}

// Each wall spans from its inner to its outer height. Where outside is less than inside, as for
// "u" with flange to 0, the outer side faces down and Place flips the direction.
void MachinedPart_c::AddWalls() {
    const auto add = [&](char face, double inside, double outside) { walls.push_back({face, inside, outside, {}, {}, {}}); };
    switch (code) {
        case 'I':
            add('v', (width - web) / 2, (width + web) / 2);
            add('o', height - flange, height);
            add('u', flange, 0);
            break;
        case 'U':
            add('v', 0, web);
            add('o', height - flange, height);
            add('u', flange, 0);
            break;
        case 'L':
            add('v', 0, web);
            add('u', flange, 0);
            break;
        case 'T':
            add('v', 0, flange);
            add('o', (height - web) / 2, (height + web) / 2);
            break;
        case 'M':
            add('v', width - web, width);
            add('h', web, 0);
            add('o', height - flange, height);
            add('u', flange, 0);
            break;
        default: add('v', 0, web);
    }
}

// With a flange of 14, a point at y = 4 in wall "u" has height (4 - 14) * -1 = 10 over the inner
// side; Back returns 14 - 10 = 4.
Vector_c MachinedPart_c::Wall_s::Place(const Vector_c& p) const {
    const double up = outside > inside ? 1 : -1;
    return IsWeb() ? Vector_c{p.x, p.y, (p.z - inside) * up} : Vector_c{p.x, p.z, (p.y - inside) * up};
}

Vector_c MachinedPart_c::Wall_s::Back(const Vector_c& place) const {
    const double height = inside + (outside > inside ? place.z : -place.z);
    return IsWeb() ? Vector_c{place.x, place.y, height} : Vector_c{place.x, height, place.y};
}

MachinedPart_c::Matter_e MachinedPart_c::Wall_s::At(const Vector_c& p) const {
    const auto isWithin = [&](const std::vector<Edge_s>& outline) {
        // Even-odd rule: each edge crossed to the right of p flips the result. Level edges fail
        // the first comparison, so the division never meets a zero.
        bool result = false;
        for (const Edge_s& e : outline)
            if ((e.a.y > p.y) != (e.b.y > p.y) && p.x < e.a.x + (e.b.x - e.a.x) * (p.y - e.a.y) / (e.b.y - e.a.y)) result = !result;
        return result;
    };
    // A bevel takes steel away beside its edge: above its depth when the angle is positive, else below. At a corner it may run on.
    bool isAtCorner = false;
    const auto isBevelledOff = [&](const Edge_s& e) {
        if (e.angle[0] == 0 && e.angle[1] == 0) return false;
        const Vector_c way = geometry::Normalised(e.b - e.a), from{p.x - e.a.x, p.y - e.a.y, 0};
        // Zero or less beside the edge, positive by the distance past either end.
        const double along = Dot(from, way), beyond = std::max(-along, along - geometry::Distance(e.a, e.b));
        const double aside = std::abs(way.x * from.y - way.y * from.x);
        for (const int i : {0, 1}) {
            // The width removed at this height: 45 degrees from depth 4 takes 6 at height 10. On
            // the other side of the depth it is negative and nothing goes.
            const double off = e.angle[i] != 0 ? (p.z - e.depth[i]) * tangent(e.angle[i]) : 0;
            if (aside >= off) continue;
            if (beyond <= 0) return true;
            // Noted as a side effect and read after the searches below; a search that stops early
            // has found a bevel and leads to AIR anyway.
            isAtCorner |= beyond < 3 * off;
        }
        return false;
    };
    // Measures from the nearest point of the rectangle that along and across span. For a slot of
    // 30 with radius 11, a point 40 along is 10 from its end and so drilled. A zero side adds
    // nothing, which avoids dividing by zero.
    const auto isDrilled = [&](const Hole_s& hole) {
        const Vector_c from = Vector_c{p.x, p.y, 0} - hole.at;
        const auto clamped = [&](const Vector_c& side) {
            const double size = Dot(side, side);
            return size > 0 ? side * std::clamp(Dot(from, side) / size, 0.0, 1.0) : Vector_c();
        };
        return geometry::Length(from - clamped(hole.along) - clamped(hole.across)) < hole.radius;
    };
    const auto hasBevel = [&](const std::vector<Edge_s>& outline) { return std::ranges::any_of(outline, isBevelledOff); };
    if (!(outlines.empty() || std::ranges::any_of(outlines, isWithin)) || std::ranges::any_of(openings, isWithin) ||
        std::ranges::any_of(outlines, hasBevel) || std::ranges::any_of(openings, hasBevel) || std::ranges::any_of(holes, isDrilled))
        return AIR;
    return isAtCorner ? UNKNOWN : STEEL;
}

// Points of the section outline at x = 0, from which DepthBehindSaw finds where a slanted cut
// begins. Rounded corners are sampled every 5 degrees, as a sharp corner would move that
// beginning.
std::vector<Vector_c> MachinedPart_c::Corners() const {
    if (code == 'L') {
        std::vector<Vector_c> corners{{0, 0, 0}, {0, height, 0}, {0, 0, width}};
        const double toe = radius / 2;  // of rolled angles
        for (int degrees = 0; degrees <= 90; degrees += 5) {
            const double c = toe * (1 - std::cos(degrees * M_PI / 180)), s = toe * (1 - std::sin(degrees * M_PI / 180));
            corners.push_back({0, height - c, web - s});
            corners.push_back({0, flange - c, width - s});
        }
        return corners;
    }
    if (code == 'T')
        return {
            {0, 0, 0}, {0, height, 0}, {0, 0, flange}, {0, height, flange}, {0, (height - web) / 2, width}, {0, (height + web) / 2, width}};
    std::vector<Vector_c> corners;
    const double r = code == 'M' ? radius : 0;
    for (const bool isHigh : {false, true})
        for (const bool isDeep : {false, true})
            for (int degrees = 0; degrees <= 90; degrees += 5) {
                const double y = r * (1 - std::cos(degrees * M_PI / 180)), z = r * (1 - std::sin(degrees * M_PI / 180));
                corners.push_back({0, isHigh ? height - y : y, isDeep ? width - z : z});
            }
    return corners;
}

// Both cuts go through the whole section, where its longest side begins and ends.
double MachinedPart_c::DepthBehindSaw(const Vector_c& p) const {
    // How far the cut shifts along x at this point of the section, from the web angle over y and
    // the flange angle over z.
    const auto lean = [&](int end, const Vector_c& at) { return tangent(saw[end]) * at.y + tangent(saw[end + 2]) * at.z; };
    double least[2] = {1e9, 1e9};
    for (const Vector_c& corner : corners)
        for (const int end : {0, 1}) least[end] = std::min(least[end], lean(end, corner));
    // Negative where the saw took the steel away, measured along x. With 45 degrees at the start
    // and height 100, lean runs from 0 to 100, so at y = 100 steel begins at x = 100; with -45
    // degrees it begins there at y = 0.
    return std::min(p.x - lean(0, p) + least[0], length - p.x - lean(1, p) + least[1]);
}

bool MachinedPart_c::IsInRounding(const Vector_c& p) const {
    if (radius <= 0) return false;
    const double r = radius + 0.5;
    const auto isNear = [&](double value, double from, double to) { return value > from - 0.5 && value < to + 0.5; };
    const bool besideFlange = isNear(p.y, flange, flange + r) || isNear(height - p.y, flange, flange + r);
    switch (code) {
        case 'I': return besideFlange && isNear(std::abs(p.z - width / 2), web / 2, web / 2 + r);
        case 'U':
            return (besideFlange && isNear(p.z, web, web + r)) || isNear(std::min(p.y, height - p.y), flange - 6, flange + 4);  // or sloped
        case 'L':
            return (isNear(p.y, flange, flange + r) && isNear(p.z, web, web + r)) || (p.y > height - r && p.z > web - r) ||
                   (p.z > width - r && p.y > flange - r);
        case 'M': return std::min(p.y, height - p.y) < r && std::min(p.z, width - p.z) < r;
        default: return false;
    }
}

// The order decides: beyond the ends or saw cuts is AIR, then a rounding is UNKNOWN even where a
// hole passes through it.
MachinedPart_c::Matter_e MachinedPart_c::At(const Vector_c& p) const {
    if (p.x < 0 || p.x > length) return AIR;
    if (DepthBehindSaw(p) < 0) return AIR;
    if (IsInRounding(p)) return UNKNOWN;
    Matter_e found = AIR;
    for (const Wall_s& wall : walls) {
        const Vector_c place = wall.Place(p);
        const double across = wall.IsWeb() ? height : width;
        if (place.z < 0 || place.z > wall.Thickness() || place.y < 0 || place.y > across) continue;
        const Matter_e here = wall.At(place);
        // Walls overlap, as the web spans the full height through the flanges. Air in one of them
        // wins over steel in another, and UNKNOWN is kept over STEEL.
        if (here == AIR) return AIR;
        if (found != UNKNOWN) found = here;
    }
    return found;
}
