// Sets of straight dimensions; grids with theirs.

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/records/grid.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "mensura/chains.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/text_store.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

void takeLook(drDimension_s& d, const drDimensionSettings_s& s) {
    d.sub_type.Take(s.dim_type), d.line_colour.Take(s.dim_line_colour), d.text_colour.Take(s.dim_text_colour), d.frame.Take(s.dim_frame);
    d.precision.Take(s.dim_precision), d.format.Take(s.dim_format), d.text_on_line.Take(s.dim_text_on_line);
    d.arrow_shape.Take(s.dim_arrow_shape), d.units.Take(s.dim_units), d.text_height.Take(s.dim_text_height);
    d.arrow_height.Take(s.dim_arrow_height), d.arrow_width.Take(s.dim_arrow_width), d.font.Take(s.FontName);
    d.spacing = s.DimensionLinesSpacing, d.triangle = s.TriangleBaseLength;
    d.grouping = s.UseDigitGrouping, d.short_extension = s.ShortExtensionLine == 1, d.short_extension2 = s.ShortExtensionLine == 2;
    d.exaggeration = s.Exaggeration, d.exaggeration_direction = s.ExaggerationDirection, d.exaggeration_origin = s.ExaggerationOrigin;
    d.exaggeration_width = s.ExaggerationWidth, d.exaggeration_position = s.ExaggerationPosition;
    d.exaggeration_height = s.ExaggerationHeight;
}

drDimension_s patternOf(const drDimensionSettings_s& s) {
    drDimension_s d;
    takeLook(d, s);
    d.placing = s.placing;
    return d;
}

void tie(drDimension_s& d) {
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    const std::vector<Feature_s> features = view ? featuresIn(*view) : std::vector<Feature_s>();
    d.bases.clear();
    d.objects.clear();
    for (const Vector_c& p : d.points) {
        const Feature_s feature = nearestOf(features, p);
        d.bases.push_back({p, feature.word});
        d.objects.push_back(feature.object);
    }
}

// The line counts from a point that is as far out as the farthest one, and at the first one along the line: zero of running dimensions.
void placeLine(const drDimensionSet_s& set) {
    std::vector<drDimension_s> members;
    for (const int id : set.members)
        if (drDimension_s d; all().ReadRecord(id, d) && !d.points.empty()) members.push_back(d);
    if (members.empty() || members.front().main_type > 2) return;
    const Vector_c up = members.front().direction, along{up.y, -up.x, 0};
    double farthest = -1e300;
    for (const drDimension_s& d : members)
        for (const Vector_c& p : d.points) farthest = std::max(farthest, Dot(p, up));
    const Vector_c reference = along * Dot(members.front().points[0], along) + up * farthest;
    for (drDimension_s& d : members) {
        d.reference = reference;
        if (DrawingDb_c* db = owner(d.id)) db->store.Update(d);
    }
}

// What a chain beyond the parts measures comes nearer to their border on paper, or goes away from it: the line stays where it was.
void keepLinesClear(const drView_s& view, const ViewMap_c& before) {
    if (!view.part_id || !state().modelLibrary) return;
    geometry::Extrema_c parts;
    for (const int part : partsIn(view))
        if (geometry::Extrema_c own; extentIn(view.system, part, own)) parts.Add(own);
    if (parts.IsEmpty()) return;
    const ViewMap_c now(view);
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d) || d.main_type > 2) continue;
        const auto along = [&d](const ViewMap_c& map, const Vector_c& p) {
            return Dot(map.ToPaper(p), geometry::Normalised(map.VectorToPaper(d.direction)));
        };
        const auto border = [&](const ViewMap_c& map) { return std::max(along(map, parts.min), along(map, parts.max)); };
        const double beyond = along(before, d.reference) + d.distance - border(before);
        if (beyond < 0) continue;  // it stands beside what it measures
        d.distance = border(now) + beyond - along(now, d.reference);
        state().current->store.Update(d);
    }
}

// The points keep their order; the line runs `distance` beyond the farthest of them.
int straightSet(int world, std::vector<Vector_c> points, const Vector_c& direction, double distance, const drDimension_s& pattern) {
    const drView_s* view = state().current ? state().current->View(world) : nullptr;
    const std::vector<Feature_s> features = view ? featuresIn(*view) : std::vector<Feature_s>();
    std::vector<Feature_s> tied;
    for (const Vector_c& p : points) {
        const Feature_s feature = nearestOf(features, p);
        tied.push_back(feature.object ? feature : Feature_s{0, 0, p});
    }
    return keepSet(tiedSet(world, tied, direction, distance, pattern));
}

namespace {
constexpr const char* keptName = "__made by hand";
}
int keepSet(int set) {
    if (set) state().current->store.SetAttribute(set, keptName, 1);
    return set;
}
bool isSetKept(int set) {
    const model::store::Object_s* row = state().current->store.Find(set);
    return row && row->Attribute(keptName);
}

int tiedSet(int world, const std::vector<Feature_s>& points, const Vector_c& direction, double distance, const drDimension_s& pattern) {
    if (points.size() < 2 || geometry::Length(direction) < 1e-9) return 0;
    const Vector_c up = geometry::Normalised(direction);
    drDimensionSet_s set;
    set.view = world;
    set.sub_type = pattern.sub_type;
    if (!state().current || !state().current->Insert(set)) return 0;
    const bool running = pattern.sub_type == 2;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        drDimension_s d = pattern;
        d.id = 0, d.state = 0;
        visitTexts(d, [](int& text) { text = all().CopyText(text); });
        d.view = world;
        d.set = set.id;
        const Feature_s &from = points[running ? 0 : i], &to = points[i + 1];
        d.points = {from.point, to.point};
        d.bases = {{from.point, from.word}, {to.point, to.word}};
        d.objects = {from.object, to.object};
        d.direction = up;
        d.distance = distance;
        if (!state().current->Insert(d)) continue;
        set.members.push_back(d.id);
    }
    state().current->store.Update(set);
    placeLine(set);
    for (const int id : set.members) all().PostEvent(GR_E_REBUILD, 0, id, world, GR_O_DIMENSION);
    return set.id;
}

// Grids
// -------------------------------------------------------------------------------------------------------------------------------------------

namespace {

// From left to right, or upwards, as long as the view is there. None: the plane doesn't stand upright in the view.
std::optional<std::array<Vector_c, 2>> lineOf(const db_plane_s& plane, const geoTransformation_t& system, const drBox_s& box) {
    const Vector_c normal = geometry::TransformDirection(
        system.toLocal, geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0])));
    if (!plane.visible || !plane.grid || std::abs(normal.z) > 0.01) return {};
    const Vector_c on = geometry::TransformPoint(system.toLocal, plane.p[0]),
                   along = geometry::Normalised(Vector_c{-normal.y, normal.x, 0});
    double from = -1e9, to = 1e9;
    const auto limit = [&](double start, double direction, double low, double high) {
        if (std::abs(direction) < 1e-9) return start >= low - 1e-6 && start <= high + 1e-6;
        const double a = (low - start) / direction, b = (high - start) / direction;
        from = std::max(from, std::min(a, b)), to = std::min(to, std::max(a, b));
        return from < to;
    };
    if (!limit(on.x, along.x, box.min.x, box.max.x) || !limit(on.y, along.y, box.min.y, box.max.y)) return {};
    const bool forward = std::abs(along.x) > std::abs(along.y) ? along.x > 0 : along.y > 0;
    const Vector_c a{on.x + along.x * from, on.y + along.y * from, 0}, b{on.x + along.x * to, on.y + along.y * to, 0};
    return forward ? std::array{a, b} : std::array{b, a};
}

std::string gridKey(int viewId) { return "grids of view " + std::to_string(viewId); }

}  // namespace

std::string gridLinesText(const drCoordinateSystem_s& system, const drBox_s& box) {
    std::string text;
    for (const int id : model().Ids(DB_PLANE)) {
        const auto* plane = model().Get<db_plane_s>(id);
        const auto line = plane ? lineOf(*plane, systemOf(system), box) : std::nullopt;
        if (!line) continue;
        text += plane->name;
        for (const Vector_c& p : *line) text += ' ' + std::to_string(std::llround(p.x * 10)) + ' ' + std::to_string(std::llround(p.y * 10));
        text += '\n';
    }
    return text;
}

void followGrids(int viewId, const drDrawing_s& d) {
    const drView_s view = *state().current->ViewById(viewId);
    const model::store::Value_t before = state().current->store.Meta(gridKey(viewId));
    if (!std::holds_alternative<std::string>(before) || std::get<std::string>(before) == gridLinesText(view.system, view.box)) return;
    std::vector<Vector_c> starts;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world))
        if (drGridLine_s line; all().ReadRecord(id, line))
            starts.insert(starts.end(), line.points.begin(), line.points.end()), all().DeleteObjectById(id);
    for (const int id : all().GetObjectIds(GR_O_GRID, view.world)) all().DeleteObjectById(id);
    const auto isAtGrid = [&](const Vector_c& p) { return std::ranges::count(starts, p) > 0; };
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
        if (drDimension_s dimension; all().ReadRecord(id, dimension) && std::ranges::all_of(dimension.points, isAtGrid))
            all().DeleteObjectById(id);
    addGrids(viewId, d);
}

void addGrids(int viewId, const drDrawing_s& d) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || !d.grid.grid_on) return;
    const drView_s view = *found;
    const drGridSet_s& s = view.grid.value;
    const geoTransformation_t system = systemOf(view.system);
    const drDimension_s pattern = patternOf(d.dimensions);
    const double step = std::clamp(pattern.spacing / 2, 5.0, 20.0);
    const bool isPlan = view.view_type != GR_V_BOLT;
    const int chains = isPlan ? groupChains(d) : 0;  // of groups, nearer to the view
    const bool each = isPlan && d.object_dimensioning.GridLineDims, overall = isPlan && d.object_dimensioning.GridLineOverallDims;
    const double room = overall ? (chains + 2.6) * step : chains || each ? (chains + each + 0.6) * step : 0;  // labels stand beyond them
    state().current->store.SetMeta(gridKey(viewId), gridLinesText(view.system, view.box));
    for (const int gridId : model().Ids(DB_RASTER)) {
        drGrid_s grid;
        grid.view = view.world;
        grid.model = gridId;
        grid.FontName.Take(s.FontName), grid.line_type.Take(s.line_type), grid.line_colour.Take(s.line_colour);
        grid.text_colour.Take(s.text_colour), grid.text_frame.Take(s.text_frame), grid.text_height.Take(s.text_height);
        grid.offset.Take(s.offset), grid.places.Take(s.places + 64), grid.presentation.Take(s.presentation);
        std::vector<drGridLine_s> lines;
        for (const int planeId : model().Ids(DB_PLANE)) {
            const auto* plane = model().Get<db_plane_s>(planeId);
            const auto ends = plane && plane->grid == gridId ? lineOf(*plane, system, view.box) : std::nullopt;
            if (!ends) continue;
            const Vector_c along = (*ends)[1] - (*ends)[0];
            drGridLine_s line;
            line.view = view.world;
            line.model = planeId;
            line.text = plane->name;
            line.points = *ends;
            line.FontName.Take(s.FontName), line.line_type.Take(s.line_type), line.line_colour.Take(s.line_colour);
            line.text_colour.Take(s.text_colour), line.text_frame.Take(s.text_frame), line.text_height.Take(s.text_height);
            line.presentation.Take(s.presentation);
            const bool level =
                std::abs(along.x) > std::abs(along.y);  // labels at the left and right ends, else at the lower and upper ones
            const int start = s.places & (level ? 2 : 1), end = s.places & (level ? 8 : 4);
            line.places.Take(64 + (start ? 16 : 0) + (end ? 32 : 0));
            const int sides = level ? d.object_dimensioning.GridLineVPositioning : d.object_dimensioning.GridLineHPositioning;
            line.offset.Take(std::max(s.offset, sides != 1 || chains ? room : 0));
            line.offset2.Take(std::max(s.offset, sides || chains ? room : 0));
            lines.push_back(line);
        }
        if (lines.empty() || !state().current->Insert(grid)) continue;
        using Ends_t = std::array<std::vector<Vector_c>, 2>;  // where the lines start, and where they end
        Ends_t upright, level;
        for (drGridLine_s& line : lines) {
            line.grid = grid.id;
            state().current->Insert(line);
            const Vector_c along = line.points[1] - line.points[0];
            for (size_t end = 0; end < 2; ++end) (std::abs(along.y) > std::abs(along.x) ? upright : level)[end].push_back(line.points[end]);
        }
        const auto dimension = [&](const std::vector<Vector_c>& points, const Vector_c& direction, const Vector_c& along) {
            const std::vector<Vector_c> sorted = dimensioning::SortedAlong(points, along);
            if (sorted.size() < 2) return;
            std::vector<Feature_s> free;
            for (const Vector_c& p : sorted) free.push_back({0, 0, p});
            if (each) tiedSet(view.world, free, direction, (chains + 1) * step, pattern);
            if (overall && sorted.size() > 2) tiedSet(view.world, {free.front(), free.back()}, direction, (chains + 2) * step, pattern);
        };
        const auto bothWays = [&](const Ends_t& ends, const Vector_c& usual, const Vector_c& along, int positioning) {
            if (positioning != 1) dimension(ends[0], usual, along);
            if (positioning) dimension(ends[1], -usual, along);
        };
        bothWays(upright, {0, -1, 0}, {1, 0, 0}, d.object_dimensioning.GridLineHPositioning);
        bothWays(level, {-1, 0, 0}, {0, 1, 0}, d.object_dimensioning.GridLineVPositioning);
    }
}

}  // namespace drawings
