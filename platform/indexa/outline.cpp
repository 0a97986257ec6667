/*
 * Turns the formulas of a profile section into closed loops of points in the y-z plane, the first
 * being the outer contour and the rest its holes. The Shape_c constructor parses the texts once;
 * LoopsFor then evaluates them for one set of symbols and leaves the loops raw. Evaluate passes
 * these through CleanOutline, while HasRoomForWalls inspects the raw loops, since cleaning hides
 * what it looks for. Rounded corners stay as chamfer data on sharp corner points until
 * WithoutChamfers resolves them, so area and crossing tests see the sharp polygon, but OutlineBox
 * measures the rounded one.
 */
#include "indexa/outline.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "fundora/text.h"
#include "geometry/corner_chamfer.h"

namespace catalogs {

using expression::Expression_c;

namespace {

constexpr double pi = std::numbers::pi;
constexpr double same = 1e-6;  // mm

// Gives at least one part, an empty one for empty text. "max(a,b),c" splits at ',' into "max(a,b)"
// and "c".
std::vector<std::string> split(const std::string& text, char separator) {  // parentheses hold together
    std::vector<std::string> parts(1);
    int depth = 0;
    for (const char c : text) {
        depth += c == '(' ? 1 : c == ')' ? -1 : 0;
        if (c == separator && !depth)
            parts.emplace_back();
        else
            parts.back() += c;
    }
    return parts;
}

Expression_c parse(const std::string& formula) {
    std::string error;
    if (const auto result = Expression_c::Parse(formula, &error, expression::Degrees)) return *result;
    throw std::invalid_argument("\"" + formula + "\": " + error);
}

// Symbols of the caller and those that the section defines itself.
class Symbols_c : public expression::Names_i {
public:
    explicit Symbols_c(expression::Names_i& given) : given(given) {}
    std::optional<expression::Value_t> Get(const std::string& name) override {
        // Own definitions are searched first, so they hide a symbol of the same name from the
        // caller.
        for (const auto& [known, value] : own)
            if (known == name) return value;
        return given.Get(name);
    }
    std::vector<std::pair<std::string, double>> own;

private:
    // Held by reference, so the caller's names must outlive this object.
    expression::Names_i& given;
};

struct Point_s {
    double y, z;
};
Point_s operator-(Point_s a, Point_s b) { return {a.y - b.y, a.z - b.z}; }
// Positive when b points counter-clockwise from a, with y to the right and z up. The turn, side
// and area tests below rest on this sign.
double cross(Point_s a, Point_s b) { return a.y * b.z - a.z * b.y; }
double length(Point_s a) { return std::hypot(a.y, a.z); }
Point_s at(const OutlinePoint_s& p) { return {p.y, p.z}; }

OutlinePoint_s corner(double y, double z, double radius = 0) {
    OutlinePoint_s p;
    p.y = y;
    p.z = z;
    // A radius of zero, or a negative one, leaves the corner sharp.
    if (radius > same) {
        p.chamfer = 20;
        p.chamfer1 = p.radius = radius;
    }
    return p;
}

// A bent sheet around its middle line: down one side and back on the other.
std::vector<OutlinePoint_s> strip(const std::vector<Point_s>& line, double thickness, double radius) {
    std::vector<OutlinePoint_s> left, right;
    if (line.size() < 2 || thickness <= 0) return {};
    for (size_t i = 0; i < line.size(); ++i) {
        const auto direction = [&](size_t from) {
            const Point_s d = line[from + 1] - line[from];
            const double l = length(d);
            return l > same ? Point_s{d.y / l, d.z / l} : Point_s{};
        };
        // An end point has only one segment, which serves as both directions, so the sheet is cut
        // square there.
        const Point_s in = direction(i ? i - 1 : 0), out = direction(i + 1 < line.size() ? i : i - 1);
        // One plus the cosine of the bend: 2 where the line runs on straight, 1 at a right angle,
        // near 0 where it turns back.
        const double turn = cross(in, out), straight = 1 + in.y * out.y + in.z * out.z;
        // The mitre length divides by this value and would shoot far out as it nears zero.
        if (straight < 0.01) return {};  // folded back onto itself
        // the mitre: both offset lines meet at this multiple of the sum of their normals
        const double half = thickness / 2 / straight;
        // Points to the left of the direction of travel. With thickness 10, going along +y and
        // then +z gives straight = 1, half = 5 and a mitre of (-5, 5), which is 5 from both
        // segments.
        const Point_s mitre{-(in.z + out.z) * half, (in.y + out.y) * half};
        // Both arcs of a bend share one centre, so the outer radius is larger by the thickness: 5
        // inside and 10 thick make 15 outside. With no inner radius both corners stay sharp.
        const double inside = std::fabs(turn) > same ? radius : 0, outside = inside > 0 ? radius + thickness : 0;
        // A counter-clockwise turn has its inner side on the left, a clockwise one on the right.
        left.push_back(corner(line[i].y + mitre.y, line[i].z + mitre.z, turn > 0 ? inside : outside));
        right.push_back(corner(line[i].y - mitre.y, line[i].z - mitre.z, turn > 0 ? outside : inside));
    }
    // The right side is appended backwards so that the loop closes around the sheet.
    left.insert(left.end(), right.rbegin(), right.rend());
    return left;
}

std::vector<OutlinePoint_s> ellipse(double width, double height, double y, double z) {
    // A negative size gives no points, a zero size a single one. HasRoomForWalls tells these
    // apart: a hole that has just closed is fine, one beyond that is not.
    if (width < -same || height < -same) return {};
    if (width <= same || height <= same) return {corner(y, z)};
    const double a = width / 2, b = height / 2;
    // A circle is a square whose four corners are rounded by the full radius, so it keeps its
    // exact form until chords are wanted.
    if (std::fabs(a - b) < same)
        return {corner(y - a, z - a, a), corner(y + a, z - a, a), corner(y + a, z + a, a), corner(y - a, z + a, a)};
    std::vector<OutlinePoint_s> points;
    // 48 points, one every 7.5 degrees, marked as lying on a curve.
    for (int i = 0; i < 48; ++i) {
        OutlinePoint_s p = corner(y + a * std::cos(i * pi / 24), z + b * std::sin(i * pi / 24));
        p.kind = 1;
        points.push_back(p);
    }
    return points;
}

// Shoelace sum: positive for a counter-clockwise loop, negative for a clockwise one.
double area(const std::vector<OutlinePoint_s>& loop) {
    double twice = 0;
    for (size_t i = 0; i < loop.size(); ++i) twice += cross(at(loop[i]), at(loop[(i + 1) % loop.size()]));
    return twice / 2;
}

bool crosses(const std::vector<OutlinePoint_s>& loop) {
    const size_t n = loop.size();
    const auto side = [](Point_s a, Point_s b, Point_s p) {
        // The cross product is the distance of p from the line times the length of ab, so the
        // limit grows with that length. A point this close counts as on the line, and mere
        // touching is no crossing.
        const double d = cross(b - a, p - a);
        return std::fabs(d) < same * std::max(1.0, length(b - a)) ? 0 : d > 0 ? 1 : -1;
    };
    for (size_t i = 0; i < n; ++i)
        for (size_t j = i + 2; j < n; ++j) {
            // The first and the last edge share a corner, as neighbours do.
            if (!i && j + 1 == n) continue;
            const Point_s a = at(loop[i]), b = at(loop[i + 1]), c = at(loop[j]), d = at(loop[(j + 1) % n]);
            if (side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0) return true;
        }
    return false;
}

// Some place lies inside of it twice, as where one flange stands in the other.
bool coversTwice(const std::vector<OutlinePoint_s>& loop) {
    std::vector<double> levels;
    for (const OutlinePoint_s& p : loop) levels.push_back(p.z);
    std::ranges::sort(levels);
    for (size_t i = 1; i < levels.size(); ++i) {
        // Takes a horizontal cut midway between neighbouring corner heights, so no corner lies on
        // the cut and each edge either passes it or not. Bands too thin to matter are skipped.
        if (levels[i] - levels[i - 1] < 1e-3) continue;
        const double level = (levels[i] + levels[i - 1]) / 2;
        std::vector<std::pair<double, int>> edges;  // from left to right, and whether they rise
        for (size_t k = 0; k < loop.size(); ++k) {
            const Point_s a = at(loop[k]), b = at(loop[(k + 1) % loop.size()]);
            if ((a.z < level) != (b.z < level)) edges.emplace_back(a.y + (b.y - a.y) * (level - a.z) / (b.z - a.z), a.z < level ? -1 : 1);
        }
        std::ranges::sort(edges);
        int depth = 0;
        for (size_t k = 0; k < edges.size(); ++k) {
            // Summing the directions from the left gives how often the loop winds around the
            // stretch up to the next edge. A simple contour gives 1 or -1 inside, depending on its
            // direction; overlapping flanges give 2 or -2.
            depth += edges[k].second;
            if (std::abs(depth) > 1 && k + 1 < edges.size() && edges[k + 1].first - edges[k].first > 1e-3) return true;
        }
    }
    return false;
}

}  // namespace

// Loops are separated by '|', corners by ';' and values by ','. Empty loop text throws as well,
// because its one empty corner has too few values, so a shape built here has at least one loop.
Shape_c::Shape_c(const std::string& definitionTexts, const std::string& loopTexts) {
    if (!tools::Trimmed(definitionTexts).empty())
        for (const std::string& text : split(definitionTexts, ',')) {
            // Only the first '=' separates the name; later ones belong to the formula.
            const size_t sign = text.find('=');
            if (sign == std::string::npos) throw std::invalid_argument("a definition without '='");
            definitions.emplace_back(tools::Trimmed(text.substr(0, sign)), parse(text.substr(sign + 1)));
        }
    for (const std::string& loopText : split(loopTexts, '|')) {
        Loop_s loop;
        std::string text(tools::Trimmed(loopText));
        const auto takeSizes = [&](const std::string& sizes) {
            for (const std::string& size : split(sizes, ',')) loop.sizes.push_back(parse(size));
        };
        if (text.starts_with("ellipse ")) {
            loop.kind = Loop_s::Ellipse;
            takeSizes(text.substr(8));
            if (loop.sizes.size() != 4) throw std::invalid_argument("an ellipse takes four sizes");
        } else {
            if (text.starts_with("strip ")) {
                const size_t colon = text.find(':');
                if (colon == std::string::npos) throw std::invalid_argument("a strip without its points");
                loop.kind = Loop_s::Strip;
                takeSizes(text.substr(6, colon - 6));
                if (loop.sizes.size() != 2) throw std::invalid_argument("a strip takes two sizes");
                text = text.substr(colon + 1);
            }
            for (const std::string& point : split(text, ';')) {
                const std::vector<std::string> parts = split(point, ',');
                if (parts.size() != 2 && parts.size() != 3) throw std::invalid_argument("a corner takes two or three values");
                Corner_s c{parse(parts[0]), parse(parts[1]), {}};
                if (parts.size() == 3) c.radius = parse(parts[2]);
                loop.corners.push_back(std::move(c));
            }
        }
        loops.push_back(std::move(loop));
    }
}

Outlines_t Shape_c::LoopsFor(expression::Names_i& given) const {
    Symbols_c symbols(given);
    const auto value = [&](const Expression_c& e) { return expression::Number(e.Evaluate(&symbols)); };
    // Evaluated in the order written, so a definition can use those before it.
    for (const auto& [name, formula] : definitions) symbols.own.emplace_back(name, value(formula));
    Outlines_t result;
    for (const Loop_s& loop : loops) {
        std::vector<OutlinePoint_s> points;
        if (loop.kind == Loop_s::Ellipse) {
            // Width and height come first, then y and z of the centre.
            points = ellipse(value(loop.sizes[0]), value(loop.sizes[1]), value(loop.sizes[2]), value(loop.sizes[3]));
        } else if (loop.kind == Loop_s::Strip) {
            std::vector<Point_s> line;
            for (const Corner_s& c : loop.corners) line.push_back({value(c.y), value(c.z)});
            points = strip(line, value(loop.sizes[0]), value(loop.sizes[1]));
        } else {
            for (const Corner_s& c : loop.corners) points.push_back(corner(value(c.y), value(c.z), c.radius ? value(*c.radius) : 0));
        }
        result.push_back(std::move(points));
    }
    return result;
}

Outlines_t Shape_c::Evaluate(expression::Names_i& given) const {
    Outlines_t result = LoopsFor(given);
    return CleanOutline(result) ? result : Outlines_t();
}

// Works on the raw loops because CleanOutline would turn an inverted hole the right way round and
// drop an empty one. Only a copy of the outer loop is cleaned.
bool Shape_c::HasRoomForWalls(expression::Names_i& given) const {
    const Outlines_t made = LoopsFor(given);
    Outlines_t outer{made[0]};
    if (!CleanOutline(outer) || coversTwice(outer[0])) return false;
    const auto height = given.Get("h");
    const geometry::Extrema_c box = OutlineBox(outer);
    // Checked only if the caller knows "h"; 0.1 is leeway.
    if (height && box.max.z - box.min.z > expression::Number(*height) + 0.1) return false;  // a flange thicker than the whole
    // Walls that pass the middle turn the hole between them inside out.
    const auto isTurned = [&](const auto& hole) {
        // Expects a hole to be written in the same direction as the outer loop, from the matching
        // corner. In a width of 100, walls of 10 leave a first edge from 10 to 90, walls of 60 one
        // from 60 to 40, which points backwards. If both directions invert, the area keeps its
        // sign and only this edge tells; if just one does, the area changes sign.
        const Point_s a = at(made[0][1]) - at(made[0][0]), b = at(hole[1]) - at(hole[0]);
        return a.y * b.y + a.z * b.z < 0 || area(made[0]) * area(hole) < 0;
    };
    return std::all_of(made.begin() + 1, made.end(),
                       [&](const auto& hole) { return hole.size() == 1 || (!hole.empty() && !isTurned(hole)); });
}

bool CleanOutline(Outlines_t& outline) {
    for (auto& loop : outline) {
        // Formulas may divide by zero; such points would spoil every later comparison.
        std::erase_if(loop, [](const OutlinePoint_s& p) { return !std::isfinite(p.y) || !std::isfinite(p.z); });
        // Removing a point gives its neighbours new edges, so passes repeat until one removes
        // nothing.
        for (bool changed = true; changed && loop.size() > 2;) {
            changed = false;
            for (size_t i = 0; i < loop.size() && loop.size() > 2; ++i) {
                const OutlinePoint_s &before = loop[(i + loop.size() - 1) % loop.size()], &p = loop[i],
                                     &after = loop[(i + 1) % loop.size()];
                const Point_s in = at(p) - at(before), out = at(after) - at(p);
                const double spread = std::max(length(in), length(out));
                // Of two doubled points the later goes: the earlier is kept although its outgoing
                // edge has no length. Otherwise the cross product over the longer edge must exceed
                // the tolerance, which also removes a tip where the line runs straight back.
                if (length(in) > same && (length(out) <= same || std::fabs(cross(in, out)) > same * spread)) continue;
                // Stepping back makes the loop look next at the point that moved into this place;
                // at 0 the unsigned index wraps and ++ brings it back to 0.
                loop.erase(loop.begin() + long(i--));
                changed = true;
            }
        }
    }
    // Only the outer loop can fail the outline. The loops have been thinned by then, so a caller
    // should not use them after false.
    if (outline.empty() || outline[0].size() < 3 || std::fabs(area(outline[0])) < 1e-3 || crosses(outline[0])) return false;
    for (size_t i = 0; i < outline.size(); ++i) {
        auto& loop = outline[i];
        // A hole without area is dropped and the section becomes solid there.
        if (i && (loop.size() < 3 || std::fabs(area(loop)) < 1e-3)) {
            outline.erase(outline.begin() + long(i--));
            continue;
        }
        if ((area(loop) > 0) != (i == 0)) std::ranges::reverse(loop);
    }
    return true;
}

geometry::Extrema_c OutlineBox(const Outlines_t& outline) {
    geometry::Extrema_c box;
    // Rounding can pull the extents in at slanted corners, so it is resolved first. Holes are left
    // out, and the outline must have a first loop.
    const Outlines_t plain = WithoutChamfers({outline[0]}, 0.01);
    for (const OutlinePoint_s& p : plain[0]) box.Add(Vector_c{0, p.y, p.z});
    return box;
}

void CentreOutline(Outlines_t& outline) {
    if (outline.empty()) return;
    const geometry::Extrema_c box = OutlineBox(outline);
    const double y = (box.min.y + box.max.y) / 2, z = (box.min.z + box.max.z) / 2;
    // Holes move by the same offset as the outer loop, which keeps the walls as they are.
    for (auto& loop : outline)
        for (OutlinePoint_s& p : loop) {
            p.y -= y;
            p.z -= z;
        }
}

Outlines_t WithoutChamfers(const Outlines_t& outline, double tolerance, int circle) {
    Outlines_t result;
    for (const auto& loop : outline) {
        std::vector<geometry::Corner_s> corners;
        for (const OutlinePoint_s& p : loop) {
            // Any other chamfer code is treated as a sharp corner.
            const int chamfer = p.chamfer == 10   ? geometry::CornerLine
                                : p.chamfer == 20 ? geometry::CornerRounding
                                : p.chamfer == 30 ? geometry::CornerArcPoint
                                                  : geometry::CornerSharp;
            corners.push_back({{0, p.y, p.z}, chamfer, p.chamfer1, p.chamfer2});
        }
        result.emplace_back();
        for (const geometry::ChamferedPoint_s& made : geometry::ApplyChamfers(corners, true, tolerance, circle)) {
            OutlinePoint_s p;
            // The geometry works with x = 0, so x is taken from the corner that each new point
            // came from.
            p.x = loop[size_t(made.corner)].x;
            p.y = made.p.y;
            p.z = made.p.z;
            // A point counts as on a curve if rounding made it, or if it was marked so before and
            // had no chamfer, as the points of an ellipse.
            p.kind = made.curve || (!loop[size_t(made.corner)].chamfer && loop[size_t(made.corner)].kind);
            result.back().push_back(p);
        }
    }
    return result;
}

}  // namespace catalogs
