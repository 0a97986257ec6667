#include "corpa/inquire/mesh_sheets.h"

#include <algorithm>
#include <array>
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

struct Piece_s {
    double length, width;
    size_t mesh;
};

// Where sheets begin and end along a line. The last one is cut.
std::vector<Span_s> laid(const Span_s& line, double size, double lap) {
    std::vector<Span_s> all{{line.from, std::min(line.from + size, line.to)}};
    while (all.back().to < line.to - tolerance) {
        const double from = all.back().to - lap;
        all.push_back({from, std::min(from + size, line.to)});
    }
    return all;
}

double lapOf(const std::vector<double>& spaces, double size) { return spaces.empty() ? 0 : std::clamp(2 * spaces.front(), 0.0, size / 2); }

// The ranges of x that a polygon has somewhere in a strip of y.
std::vector<Span_s> rangesIn(const std::vector<Vector_c>& polygon, const Span_s& strip) {
    std::vector<double> levels{strip.from, strip.to};
    for (const Vector_c& p : polygon)
        if (p.y > strip.from && p.y < strip.to) levels.push_back(p.y);
    std::ranges::sort(levels);
    std::vector<Span_s> ranges;
    for (size_t i = 1; i < levels.size(); ++i) {
        const double low = levels[i - 1], high = levels[i], middle = (low + high) / 2;
        if (high - low < 1e-6) continue;
        std::vector<std::array<double, 3>> sides;  // x of an edge at the middle, and its least and greatest between the levels
        for (size_t k = 0; k < polygon.size(); ++k) {
            const Vector_c &a = polygon[k], &b = polygon[(k + 1) % polygon.size()];
            if ((a.y > middle) == (b.y > middle)) continue;
            const auto at = [&](double y) { return a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y); };
            sides.push_back({at(middle), std::min(at(low), at(high)), std::max(at(low), at(high))});
        }
        std::ranges::sort(sides);
        for (size_t k = 1; k < sides.size(); k += 2) ranges.push_back({sides[k - 1][1], sides[k][2]});
    }
    std::ranges::sort(ranges, {}, &Span_s::from);
    std::vector<Span_s> joined;
    for (const Span_s& range : ranges)
        if (!joined.empty() && range.from <= joined.back().to + tolerance)
            joined.back().to = std::max(joined.back().to, range.to);
        else
            joined.push_back(range);
    return joined;
}

std::vector<Vector_c> flatOutline(const db_rebar_s& mesh) {  // x along its longitudinal bars
    const objects::Bars_s made = mesh.kind == REBAR_MESH_POLYGON ? objects::MakeBars(mesh) : objects::Bars_s();
    if (!made.longitudinal.empty()) {
        std::vector<Vector_c> outline = objects::MeshOutline(mesh);
        const std::vector<Vector_c>& bar = made.longitudinal.front().points;
        const Vector_c x = geometry::Normalised(bar.back() - bar.front()), y = geometry::Cross(geometry::NormalOf(outline), x);
        for (Vector_c& p : outline) p = {geometry::Dot(p, x), geometry::Dot(p, y), 0};
        return outline;
    }
    const auto [length, width] = MeshSize(mesh);
    return {{0, 0, 0}, {length, 0, 0}, {length, width, 0}, {0, width, 0}};
}

bool isAlikeBothWays(const db_rebar_s& mesh, const ::catalogs::Mesh_s& sheet) {
    const bool hasSpaces = !mesh.spacings.empty() && !mesh.crossSpacings.empty();
    return sheet.longDiameter == sheet.crossDiameter && hasSpaces && std::abs(mesh.spacings[0] - mesh.crossSpacings[0]) < tolerance;
}

std::vector<Piece_s> piecesOf(const db_rebar_s& mesh, const ::catalogs::Mesh_s& sheet, size_t index) {
    const std::vector<Vector_c> outline = flatOutline(mesh);
    if (outline.empty()) return {};
    const auto [lowest, highest] = std::ranges::minmax(outline, {}, &Vector_c::y);
    const auto [first, last] = std::ranges::minmax(outline, {}, &Vector_c::x);
    const double length = last.x - first.x, width = highest.y - lowest.y;
    const auto isWhole = [&sheet](double along, double across) {
        return along <= sheet.length + tolerance && across <= sheet.width + tolerance;
    };
    if (!isWhole(length, width) && isWhole(width, length) && isAlikeBothWays(mesh, sheet)) return {{width, length, index}};
    std::vector<Piece_s> pieces;
    for (const Span_s& strip : laid({lowest.y, highest.y}, sheet.width, lapOf(mesh.spacings, sheet.width)))
        for (const Span_s& range : rangesIn(outline, strip))
            for (const Span_s& piece : laid(range, sheet.length, lapOf(mesh.crossSpacings, sheet.length)))
                pieces.push_back({piece.Length(), strip.Length(), index});
    return pieces;
}

class Offcuts_c {
public:
    void Keep(double width, double length) {
        if (width > tolerance && length > tolerance) ++sizes[{std::round(width), std::round(length)}];
    }
    bool Cut(const Piece_s& piece) {  // from the smallest one that is large enough
        auto best = sizes.end();
        for (auto size = sizes.lower_bound({piece.width - tolerance, 0}); size != sizes.end(); ++size)
            if (size->first.second >= piece.length - tolerance && (best == sizes.end() || areaOf(size->first) < areaOf(best->first)))
                best = size;
        if (best == sizes.end()) return false;
        const Size_t from = best->first;
        if (--best->second == 0) sizes.erase(best);
        KeepRest(piece, from.first, from.second);
        return true;
    }
    void KeepRest(const Piece_s& piece, double width, double length) {  // one cut goes right across, so that the larger rest stays whole
        const double besides = width - piece.width, behind = length - piece.length;
        const bool isLongerBehind = behind * width > besides * length;
        Keep(isLongerBehind ? width : piece.width, behind);
        Keep(besides, isLongerBehind ? piece.length : length);
    }

private:
    using Size_t = std::pair<double, double>;  // width, length
    static double areaOf(const Size_t& size) { return size.first * size.second; }
    std::map<Size_t, int> sizes;
};

}  // namespace

std::pair<double, double> MeshSize(const db_rebar_s& mesh) {
    if (mesh.kind == REBAR_MESH_RECTANGLE && mesh.length > 0 && mesh.width > 0) return {mesh.length, mesh.width};
    const objects::Bars_s made = objects::MakeBars(mesh);
    const auto longest = [](const std::vector<reinforcement::Bar_s>& all) {
        double most = 0;
        for (const reinforcement::Bar_s& bar : all) most = std::max(most, reinforcement::Length(bar));
        return most;
    };
    return {longest(made.longitudinal), longest(made.cross)};
}

const ::catalogs::Mesh_s* SheetOf(const db_rebar_s& mesh) {
    ::catalogs::MeshCatalog_i* catalog = ::catalogs::GetMeshCatalog();
    const ::catalogs::Mesh_s* sheet = catalog ? catalog->Find(mesh.grade, mesh.catalogName) : nullptr;
    return sheet && sheet->length > 0 && sheet->width > 0 ? sheet : nullptr;
}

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
        std::ranges::stable_sort(all, std::greater(),
                                 [](const Piece_s& p) { return std::pair(std::round(p.width), std::round(p.length)); });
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
