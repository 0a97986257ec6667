/*
 * Works out how many stock sheets reinforcement meshes use up, and also a mesh's size, its area
 * and the number of separate pieces that openings leave of it. For the sheet count a mesh is
 * flattened to an outline with holes, divided into strips and then into pieces that fit its
 * catalog sheet; the pieces of all meshes with the same sheet are then cut from a common stock of
 * offcuts. Outlines and holes are measured band by band, in bands of y where their sides run
 * straight through. Counting the separate pieces works on the bars themselves instead.
 */
#include "corpa/inquire/mesh_sheets.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "geometry/polygons.h"
#include "indexa/reinforcement.h"

namespace model {

namespace {

constexpr double tolerance = 0.5;  // mm: offcuts and pieces of one size differ by the noise of geometry

struct Span_s {
    double from, to;
    double Length() const { return to - from; }
};

// A rectangle to be cut from a sheet, its length along the sheet's length. The last field is the
// position in the list given to CountSheets, not an object id.
struct Piece_s {
    double length, width;
    size_t mesh;
};

// Where sheets begin and end along a line. The last one is cut.
std::vector<Span_s> laid(const Span_s& line, double size, double lap) {
    // The first span is there even if the line is shorter than a sheet, so the result is never
    // empty. A line from 0 to 12000 with size 5000 and lap 300 gives 0-5000, 4700-9700 and
    // 9400-12000.
    std::vector<Span_s> all{{line.from, std::min(line.from + size, line.to)}};
    // A remainder of up to 0.5 mm gets no sheet of its own. The loop ends because the lap is at
    // most half the size, so a full span moves the end on by at least the other half.
    while (all.back().to < line.to - tolerance) {
        const double from = all.back().to - lap;
        all.push_back({from, std::min(from + size, line.to)});
    }
    return all;
}

// Twice the first spacing, limited to half the sheet, since with a lap as long as the sheet laid
// would never get to the end. Without spacings the sheets just meet.
double lapOf(const std::vector<double>& spaces, double size) { return spaces.empty() ? 0 : std::clamp(2 * spaces.front(), 0.0, size / 2); }

struct Form_s {  // x along the longitudinal bars
    std::vector<Vector_c> outline;
    std::vector<std::vector<Vector_c>> holes;
};

struct Band_s {  // of y, in which no side begins or ends
    double low, high;
};

// Splits the strip at the corners of outline and holes that lie inside it. Within a band a side is
// then a plain straight line, so its extremes in x are at the band's lower and upper edge.
std::vector<Band_s> bandsOf(const Form_s& form, const Span_s& strip) {
    std::vector<double> levels{strip.from, strip.to};
    const auto add = [&](const std::vector<Vector_c>& polygon) {
        for (const Vector_c& p : polygon)
            if (p.y > strip.from && p.y < strip.to) levels.push_back(p.y);
    };
    add(form.outline);
    for (const std::vector<Vector_c>& hole : form.holes) add(hole);
    std::ranges::sort(levels);
    std::vector<Band_s> bands;
    // Corners at the same height give equal levels, and the empty bands between them are dropped
    // here.
    for (size_t i = 1; i < levels.size(); ++i)
        if (levels[i] - levels[i - 1] >= 1e-6) bands.push_back({levels[i - 1], levels[i]});
    return bands;
}

struct Crossing_s {  // of a polygon with a band: x at half its height, and the least and greatest there
    double middle, least, greatest;
};

// The result is sorted by x and has an even number of entries, as the polygon is closed. Callers
// rely on this and take them in pairs, entering at one and leaving at the next.
std::vector<Crossing_s> crossingsOf(const std::vector<Vector_c>& polygon, const Band_s& band) {
    const double middle = (band.low + band.high) / 2;
    std::vector<Crossing_s> sides;
    for (size_t k = 0; k < polygon.size(); ++k) {
        const Vector_c &a = polygon[k], &b = polygon[(k + 1) % polygon.size()];
        // Sides that don't pass the middle are skipped, horizontal ones among them, so the
        // division by b.y - a.y below is never by zero.
        if ((a.y > middle) == (b.y > middle)) continue;
        const auto at = [&](double y) { return a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y); };
        // A side from (0, 0) to (100, 200) in the band from 0 to 100 gives middle 25, least 0 and
        // greatest 50.
        sides.push_back({at(middle), std::min(at(band.low), at(band.high)), std::max(at(band.low), at(band.high))});
    }
    std::ranges::sort(sides, {}, &Crossing_s::middle);
    return sides;
}

// A hole inside a range splits it: 0-10 without 3-5 leaves 0-3 and 5-10. One that merely touches a
// range leaves it as it is, and one that covers it removes it.
void takeOut(std::vector<Span_s>& ranges, const Span_s& hole) {
    std::vector<Span_s> left;
    for (const Span_s& range : ranges) {
        if (hole.to <= range.from || hole.from >= range.to) {
            left.push_back(range);
            continue;
        }
        if (hole.from > range.from) left.push_back({range.from, hole.from});
        if (hole.to < range.to) left.push_back({hole.to, range.to});
    }
    ranges = std::move(left);
}

// The ranges of x that the mesh has somewhere in a strip of y.
std::vector<Span_s> rangesIn(const Form_s& form, const Span_s& strip) {
    std::vector<Span_s> ranges;
    for (const Band_s& band : bandsOf(form, strip)) {
        std::vector<Span_s> here;
        const std::vector<Crossing_s> sides = crossingsOf(form.outline, band);
        // Taken at its widest, because the rectangular pieces must cover slanting sides over the
        // full height of the band.
        for (size_t k = 1; k < sides.size(); k += 2) here.push_back({sides[k - 1].least, sides[k].greatest});
        for (const std::vector<Vector_c>& hole : form.holes) {
            const std::vector<Crossing_s> edges = crossingsOf(hole, band);
            // A hole is taken at its narrowest, the part that is open over the full height of the
            // band. Where its slanting sides overlap in x nothing is left to take out.
            for (size_t k = 1; k < edges.size(); k += 2)
                if (edges[k].least > edges[k - 1].greatest) takeOut(here, {edges[k - 1].greatest, edges[k].least});
        }
        ranges.insert(ranges.end(), here.begin(), here.end());
    }
    // Uniting the bands means that an opening saves material only where it is open in all bands of
    // the strip. Joining needs the ranges sorted by their start.
    std::ranges::sort(ranges, {}, &Span_s::from);
    std::vector<Span_s> joined;
    for (const Span_s& range : ranges)
        if (!joined.empty() && range.from <= joined.back().to + tolerance)
            joined.back().to = std::max(joined.back().to, range.to);
        else
            joined.push_back(range);
    return joined;
}

// Brings outline and holes into one flat system. A polygon mesh with bars takes its axes from its
// first longitudinal bar and the normal of its outline; any other keeps the axes that came with
// its holes and gets a rectangle from 0, 0 with the size of the mesh. The outline is thus never
// empty, which piecesOf and MeshArea need for their minmax.
Form_s formOf(const db_rebar_s& mesh) {
    Form_s form;
    objects::MeshHoles_s cut = objects::MeshHoles(mesh);
    const objects::Bars_s made = mesh.kind == REBAR_MESH_POLYGON ? objects::MakeBars(mesh) : objects::Bars_s();
    if (!made.longitudinal.empty()) {
        form.outline = objects::MeshOutline(mesh);
        const std::vector<Vector_c>& bar = made.longitudinal.front().points;
        cut.origin = {};
        cut.x = geometry::Normalised(bar.back() - bar.front());
        cut.y = geometry::Cross(geometry::NormalOf(form.outline), cut.x);
    }
    // Holds the axes by reference and must come after they are replaced above, so that outline and
    // holes are measured from the same origin.
    const auto flat = [&cut](const Vector_c& p) {
        return Vector_c{geometry::Dot(p - cut.origin, cut.x), geometry::Dot(p - cut.origin, cut.y), 0};
    };
    for (Vector_c& p : form.outline) p = flat(p);
    if (form.outline.empty()) {
        const auto [length, width] = MeshSize(mesh);
        form.outline = {{0, 0, 0}, {length, 0, 0}, {length, width, 0}, {0, width, 0}};
    }
    for (std::vector<Vector_c>& hole : cut.holes) {
        for (Vector_c& p : hole) p = flat(p);
        form.holes.push_back(std::move(hole));
    }
    return form;
}

// Tells whether a sheet may be turned by a quarter without changing the reinforcement: equal
// diameters and equal first spacings. If either spacing is unknown it may not.
bool isAlikeBothWays(const db_rebar_s& mesh, const ::catalogs::Mesh_s& sheet) {
    const bool hasSpaces = !mesh.spacings.empty() && !mesh.crossSpacings.empty();
    return sheet.longDiameter == sheet.crossDiameter && hasSpaces && std::abs(mesh.spacings[0] - mesh.crossSpacings[0]) < tolerance;
}

std::vector<Piece_s> piecesOf(const db_rebar_s& mesh, const ::catalogs::Mesh_s& sheet, size_t index) {
    const Form_s form = formOf(mesh);
    const std::vector<Vector_c>& outline = form.outline;
    const auto [lowest, highest] = std::ranges::minmax(outline, {}, &Vector_c::y);
    const auto [first, last] = std::ranges::minmax(outline, {}, &Vector_c::x);
    const double length = last.x - first.x, width = highest.y - lowest.y;
    const auto isWhole = [&sheet](double along, double across) {
        return along <= sheet.length + tolerance && across <= sheet.width + tolerance;
    };
    // A mesh of 2000 by 5000 doesn't fit a sheet of 6000 by 2400 as it lies, but turned it does,
    // and becomes one piece of length 5000 and width 2000 instead of several lapped ones.
    if (!isWhole(length, width) && isWhole(width, length) && isAlikeBothWays(mesh, sheet)) return {{width, length, index}};
    std::vector<Piece_s> pieces;
    const std::vector<Span_s> strips = laid({lowest.y, highest.y}, sheet.width, lapOf(mesh.spacings, sheet.width));
    for (size_t i = 0; i < strips.size(); ++i) {
        // The ranges are looked up without the lap zone, yet the piece below keeps the full width
        // of the strip, lap included.
        Span_s covered = strips[i];  // beyond an opening there is nothing to lap with: the next strip begins there
        if (!form.holes.empty() && i + 1 < strips.size()) covered.to = strips[i + 1].from;
        for (const Span_s& range : rangesIn(form, covered))
            for (const Span_s& piece : laid(range, sheet.length, lapOf(mesh.crossSpacings, sheet.length)))
                pieces.push_back({piece.Length(), strips[i].Length(), index});
    }
    return pieces;
}

// The stock of rests from sheets of one type, counted by size. Sizes are rounded to whole mm so
// that equal rests share an entry. Pieces are not turned to fit.
class Offcuts_c {
public:
    // Slivers and the zero or slightly negative rests of a piece that fills its sheet are dropped
    // here, so KeepRest needn't check.
    void Keep(double width, double length) {
        if (width > tolerance && length > tolerance) ++sizes[{std::round(width), std::round(length)}];
    }
    bool Cut(const Piece_s& piece) {  // from the smallest one that is large enough
        auto best = sizes.end();
        // The map is ordered by width first, so the search can start at the first one wide enough;
        // lengths still have to be compared one by one.
        for (auto size = sizes.lower_bound({piece.width - tolerance, 0}); size != sizes.end(); ++size)
            if (size->first.second >= piece.length - tolerance && (best == sizes.end() || areaOf(size->first) < areaOf(best->first)))
                best = size;
        if (best == sizes.end()) return false;
        // Copied because erasing the entry would destroy the key, and KeepRest needs the size
        // afterwards.
        const Size_t from = best->first;
        if (--best->second == 0) sizes.erase(best);
        KeepRest(piece, from.first, from.second);
        return true;
    }
    void KeepRest(const Piece_s& piece, double width, double length) {  // one cut goes right across, so that the larger rest stays whole
        const double besides = width - piece.width, behind = length - piece.length;
        // From 2400 by 6000, a piece of 2000 by 4000 leaves 400 beside and 2000 behind. Behind is
        // larger, 2400 x 2000 against 400 x 6000, so the rests kept are 2400 by 2000 and 400 by
        // 4000.
        const bool isLongerBehind = behind * width > besides * length;
        Keep(isLongerBehind ? width : piece.width, behind);
        Keep(besides, isLongerBehind ? piece.length : length);
    }

private:
    using Size_t = std::pair<double, double>;  // width, length
    static double areaOf(const Size_t& size) { return size.first * size.second; }
    std::map<Size_t, int> sizes;
};

struct Wire_s {  // of a flat mesh: along x where it is longitudinal, else along y
    double at;
    Span_s span;
};

struct Wires_s {
    std::vector<Wire_s> longitudinal, cross;
};

// Reduces straight bars to a position across and a span along, with the directions of the first
// bar each way as axes. If either way has no bars both lists stay empty, so testing one is enough.
Wires_s wiresOf(const objects::Bars_s& made) {
    Wires_s wires;
    if (made.longitudinal.empty() || made.cross.empty()) return wires;
    const auto wayOf = [](const reinforcement::Bar_s& bar) { return geometry::Normalised(bar.points.back() - bar.points.front()); };
    const Vector_c x = wayOf(made.longitudinal.front()), y = wayOf(made.cross.front());
    const auto add = [](std::vector<Wire_s>& list, const std::vector<reinforcement::Bar_s>& bars, const Vector_c& along,
                        const Vector_c& across) {
        for (const reinforcement::Bar_s& bar : bars) {
            const auto [from, to] = std::minmax({geometry::Dot(bar.points.front(), along), geometry::Dot(bar.points.back(), along)});
            list.push_back({geometry::Dot(bar.points.front(), across), {from, to}});
        }
    };
    add(wires.longitudinal, made.longitudinal, x, y);
    add(wires.cross, made.cross, y, x);
    return wires;
}

// From the least start to the greatest end over all wires, gaps of openings included. The list
// must not be empty.
double extentOf(const std::vector<Wire_s>& wires) {
    const double from = std::ranges::min(wires, {}, [](const Wire_s& wire) { return wire.span.from; }).span.from;
    return std::ranges::max(wires, {}, [](const Wire_s& wire) { return wire.span.to; }).span.to - from;
}

bool isCutByOpenings(const db_rebar_s& mesh) { return mesh.kind != REBAR_MESH_BENT && !objects::MeshHoles(mesh).holes.empty(); }

}  // namespace

// Collects longitudinal bars that are connected through cross bars, directly or by way of others.
// An opening across the whole width leaves two such groups and gives 2. A bar that meets no cross
// bar is no piece, but the result is at least 1.
int CountMeshPieces(const db_rebar_s& mesh) {
    if (!isCutByOpenings(mesh)) return 1;
    const auto [longitudinal, cross] = wiresOf(objects::MakeBars(mesh));
    // A crossing counts if the wire reaches that position. It is asked both ways, since either of
    // the two may end before the other.
    const auto has = [](const Wire_s& wire, double at) { return wire.span.from <= at + tolerance && wire.span.to >= at - tolerance; };
    std::vector<bool> areSeen(longitudinal.size());
    int pieces = 0;
    for (size_t first = 0; first < longitudinal.size(); ++first) {
        if (areSeen[first]) continue;
        areSeen[first] = true;
        std::vector<size_t> piece{first};
        bool isWelded = false;
        // The list grows while it is walked, so this goes by index and asks for the size anew,
        // until no further bar is found.
        for (size_t i = 0; i < piece.size(); ++i)
            for (const Wire_s& over : cross) {
                if (!has(longitudinal[piece[i]], over.at) || !has(over, longitudinal[piece[i]].at)) continue;
                isWelded = true;
                for (size_t next = 0; next < longitudinal.size(); ++next) {
                    if (areSeen[next] || !has(longitudinal[next], over.at) || !has(over, longitudinal[next].at)) continue;
                    areSeen[next] = true;
                    piece.push_back(next);
                }
            }
        pieces += isWelded;
    }
    return std::max(pieces, 1);
}

// Length and width, from the first source that applies: the stored values of a rectangle, the
// overall extent of the bars where openings cut them, else the longest bar each way. The longest
// bar of a cut mesh could be a mere fragment of its length.
std::pair<double, double> MeshSize(const db_rebar_s& mesh) {
    if (mesh.kind == REBAR_MESH_RECTANGLE && mesh.length > 0 && mesh.width > 0) return {mesh.length, mesh.width};
    const objects::Bars_s made = objects::MakeBars(mesh);
    if (const Wires_s left = isCutByOpenings(mesh) ? wiresOf(made) : Wires_s(); !left.cross.empty())
        return {extentOf(left.longitudinal), extentOf(left.cross)};
    const auto longest = [](const std::vector<reinforcement::Bar_s>& all) {
        double most = 0;
        for (const reinforcement::Bar_s& bar : all) most = std::max(most, reinforcement::Length(bar));
        return most;
    };
    return {longest(made.longitudinal), longest(made.cross)};
}

// The length at half a band's height times its height is exact for slanting sides. A triangle with
// legs of 4000 and 3000 is one band: 2000 x 3000 = 6,000,000 mm2. Laps and offcuts play no part.
double MeshArea(const db_rebar_s& mesh) {
    const Form_s form = formOf(mesh);
    const auto [lowest, highest] = std::ranges::minmax(form.outline, {}, &Vector_c::y);
    double area = 0;
    for (const Band_s& band : bandsOf(form, {lowest.y, highest.y})) {
        std::vector<Span_s> ranges;
        const auto each = [&band](const std::vector<Vector_c>& polygon, const auto& take) {
            const std::vector<Crossing_s> sides = crossingsOf(polygon, band);
            for (size_t k = 1; k < sides.size(); k += 2) take(Span_s{sides[k - 1].middle, sides[k].middle});
        };
        each(form.outline, [&](const Span_s& range) { ranges.push_back(range); });
        // Holes come after the outline, because takeOut can only shorten ranges that are already
        // there.
        for (const std::vector<Vector_c>& hole : form.holes) each(hole, [&](const Span_s& range) { takeOut(ranges, range); });
        for (const Span_s& range : ranges) area += range.Length() * (band.high - band.low);
    }
    return area;
}

// Null without a catalog, without an entry, or if the entry lacks a length or width. The sizes
// must be positive for laid to advance.
const ::catalogs::Mesh_s* SheetOf(const db_rebar_s& mesh) {
    ::catalogs::MeshCatalog_i* catalog = ::catalogs::GetMeshCatalog();
    const ::catalogs::Mesh_s* sheet = catalog ? catalog->Find(mesh.grade, mesh.catalogName) : nullptr;
    return sheet && sheet->length > 0 && sheet->width > 0 ? sheet : nullptr;
}

// One count per mesh, in the order given. A new sheet is charged to the mesh whose piece opens it:
// two meshes of 3000 by 2400 from sheets of 6000 by 2400 give 1 and 0. The sum is therefore what
// counts for the whole list, and a mesh without a sheet has 0.
std::vector<int> CountSheets(const Ids_t& meshes) {
    std::map<const ::catalogs::Mesh_s*, std::vector<Piece_s>> pieces;
    for (size_t i = 0; i < meshes.size(); ++i) {
        const auto* mesh = objects::read<db_rebar_s>(meshes[i]);
        const ::catalogs::Mesh_s* sheet = mesh ? SheetOf(*mesh) : nullptr;
        if (!sheet) continue;
        const std::vector<Piece_s> own = piecesOf(*mesh, *sheet, i);
        pieces[sheet].insert(pieces[sheet].end(), own.begin(), own.end());
    }
    std::vector<int> counts(meshes.size());
    for (auto& [sheet, all] : pieces) {
        // Widest first, then longest, so that small pieces find the offcuts of large ones.
        // Rounding keeps noise from deciding the order, and the stable sort leaves equal pieces in
        // the order of the meshes.
        std::ranges::stable_sort(all, std::greater(),
                                 [](const Piece_s& p) { return std::pair(std::round(p.width), std::round(p.length)); });
        // Begun anew for each sheet type, as an offcut of one can't serve for another.
        Offcuts_c offcuts;
        for (const Piece_s& piece : all) {
            if (offcuts.Cut(piece)) continue;
            ++counts[piece.mesh];
            offcuts.KeepRest(piece, sheet->width, sheet->length);
        }
    }
    return counts;
}

}  // namespace model
