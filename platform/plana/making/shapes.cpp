#include "plana/making/shapes.h"
#include "plana/making/family.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <numbers>
#include <optional>
#include <set>

#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/bolts.h"
#include "corpa/records/connectors.h"
#include "fundora/text.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "plana/bolt_sizes.h"
#include "plana/making/along_arc.h"
#include "plana/making/clip.h"
#include "plana/making/cut_faces.h"
#include "plana/making/making.h"
#include "plana/making/ring.h"
#include "plana/making/round_walls.h"
#include "plana/making/sides.h"
#include "plana/making/unfolded.h"
#include "plana/mark_words.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"
#include "voluma/unroll.h"

namespace drawings {

namespace {

constexpr double same = 0.05;  // millimetres

solids::Solid_t solidOf(int part, unsigned mode) {
    if (!state().solids || !model().Get<db_part_s>(part)) return nullptr;
    const solids::SolidMode scope(mode | straightened(part));
    return state().solids->sol_create(part);
}

std::vector<Vector_c> verticesIn(const solids::Solid_c& solid, const geoTransformation_t& system) {
    std::vector<Vector_c> points;
    points.reserve(solid.vertices.size());
    for (const Vector_c& p : solid.vertices) points.push_back(geometry::TransformPoint(system.toLocal, p));
    return points;
}

std::string makerOf(const solids::Face_s& face) {  // "c1234" of "c1234_2"
    return face.name.substr(0, face.name.find_first_not_of("0123456789", 1));
}

std::array<Vector_c, 4> cornersOf(const geometry::Extrema_c& box) {
    return {{{box.min.x, box.min.y, 0}, {box.max.x, box.min.y, 0}, {box.min.x, box.max.y, 0}, {box.max.x, box.max.y, 0}}};
}

int wordOf(const std::string& cut, size_t index) {
    int number = 0;
    for (const char c : cut) number = (number * 31 + static_cast<unsigned char>(c)) % 2000003;
    return FIRST_CUT_CORNER + number * cornersOfACut + static_cast<int>(index);
}
constexpr size_t firstTurn = 900;  // corners end there
constexpr size_t roundTurn = 949;  // of all that is round

// Corners are counted from left to right, so they keep their words when the cut moves or grows.
std::vector<Feature_s> numbered(int part, const std::string& cut, std::vector<Vector_c> points) {
    const auto place = [](const Vector_c& p) { return std::pair(std::lround(p.x / same + 0.37), std::lround(p.y / same + 0.37)); };
    std::ranges::sort(points, {}, place);
    points.erase(std::ranges::unique(points, {}, place).begin(), points.end());
    points.resize(std::min(points.size(), firstTurn));
    std::vector<Feature_s> corners;
    for (const Vector_c& p : points) corners.push_back({part, wordOf(cut, corners.size()), {p.x, p.y, 0}});
    return corners;
}

// Of a plate that is folded in a press; 0: it is none, or was cut out flat.
double foldedThickness(int part, const drCoordinateSystem_s& view) {
    if (!state().modelLibrary->IsPlate(part)) return 0;
    const geometry::SystemScope scope(systemOf(view));
    const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(part);
    if (corners.size() < 3) return 0;
    const Vector_c along = geometry::Normalised(corners[1].p - corners[0].p);
    const model::ProfileSize_s& size = model::GetProfileSize(model().Get<db_part_s>(part)->profile);
    const double thickness = std::min(size.height, size.width);
    const Vector_c across = Vector_c{-along.y, along.x, 0} * (2 * thickness);
    geometry::Extrema_c box;
    if (!extentIn(view, part, box)) return 0;
    Vector_c leg = (corners[0].p + corners[1].p) / 2;
    leg.z = (box.min.z + box.max.z) / 2;
    std::vector<Vector_c> faces;
    solids::IntersectLine(plainSolid(part), leg - across, leg + across, faces);
    return faces.size() == 2 && std::abs(geometry::Distance(faces[0], faces[1]) - thickness) < 2 * same ? thickness : 0;
}

// Hand rails are bent in space: each view tells the corners of which it sees both legs in full length. Those that none shows so, as of a
// rail that winds upwards, are told by their places in all views.
bool showsCorner(const Vector_c& leg, const Vector_c& next) {
    constexpr double level = 1e-4;
    const Vector_c across = geometry::Cross(leg, next), normal = geometry::Normalised(across);
    if (geometry::Length(across) < level) return false;  // straight on
    const bool isAskew = std::max({std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)}) < 1 - level;
    return isAskew || (std::abs(leg.z) < level && std::abs(next.z) < level);
}
bool hasCornerIn(int part, const drCoordinateSystem_s& view) {
    if (isBentIn(part, view)) return true;
    if (isFlat(part) || state().modelLibrary->IsConcrete(part)) return false;
    const geometry::SystemScope scope(systemOf(view));
    const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(part);
    for (size_t i = 2; i < corners.size(); ++i)
        if (showsCorner(geometry::Normalised(corners[i - 1].p - corners[i - 2].p), geometry::Normalised(corners[i].p - corners[i - 1].p)))
            return true;
    return false;
}

bool isConcreteRing(int part) {  // as the outer walls of a building: no corner of it is an end
    const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(part);
    return corners.size() > 3 && state().modelLibrary->IsConcrete(part) && geometry::Distance(corners.front().p, corners.back().p) < same;
}

// Where the centre lines of its legs meet, rounded or not.
std::vector<Vector_c> kinksOf(int part, const drCoordinateSystem_s& view) {
    std::vector<Vector_c> kinks;
    model::Model_i* library = state().modelLibrary;
    if (isFlat(part) && boolOption("QZ_DRAW_BENDING_LINE_DIMENSIONS_IN_UNFOLDING"))
        for (const BendLine_s& bend : bendLinesOf(part, view)) kinks.push_back(bend.ends[0]);
    if (!library->IsPolybeam(part) || !hasCornerIn(part, view)) return kinks;
    const geometry::SystemScope scope(systemOf(view));
    const std::vector<db_corner_s> corners = library->GetContour(part);
    const std::vector<Vector_c> line = library->GetCenterLine(part);
    std::vector<std::pair<Vector_c, Vector_c>> legs;         // a place and the direction
    const double outside = foldedThickness(part, view) / 2;  // a press is set by the outer faces
    for (size_t i = 0, k = 0; i + 1 < corners.size(); ++i, ++k) {
        const Vector_c along = geometry::Normalised(corners[i + 1].p - corners[i].p);
        const auto isLeg = [&] { return geometry::Dot(geometry::Normalised(line[k + 1] - line[k]), along) > 1 - 1e-9; };
        while (k + 1 < line.size() && !isLeg()) ++k;  // over the pieces of a rounding
        if (k + 1 >= line.size()) return {};
        legs.emplace_back(line[k], along);
    }
    const bool isRing = isConcreteRing(part);
    for (size_t i = 0; i + !isRing < legs.size(); ++i) {
        const auto& [a, u] = legs[i];
        const auto& [b, v] = legs[(i + 1) % legs.size()];
        if (!showsCorner(u, v) || corners[(i + 1) % corners.size()].chamfer == geometry::CornerArcPoint) continue;
        const Vector_c normal = geometry::Cross(u, v);
        const Vector_c kink = a + u * (geometry::Dot(geometry::Cross(b - a, v), normal) / geometry::Dot(normal, normal));
        const double half = std::acos(std::clamp(-geometry::Dot(u, v), -1.0, 1.0)) / 2;  // between the legs
        kinks.push_back(kink + geometry::Normalised(u - v) * (outside / std::sin(half)));
    }
    return kinks;
}

}  // namespace

std::vector<Feature_s> legEndsOf(int part, const drCoordinateSystem_s& view) {
    const bool hasLegs = state().modelLibrary->IsPolybeam(part) && !isAlongArc(part);
    if (!hasLegs || state().modelLibrary->IsConcrete(part) || !hasCornerIn(part, view)) return {};
    const solids::Solid_t solid = plainSolid(part);
    const geometry::SystemScope scope(systemOf(view));
    const std::vector<Vector_c> line = state().modelLibrary->GetCenterLine(part);
    if (!solid || line.size() < 3) return {};
    const model::ProfileSize_s& size = model::GetProfileSize(model().Get<db_part_s>(part)->profile);
    const double folded = foldedThickness(part, view);  // a leg may be much shorter than the sheet is wide
    const double half = (folded > 0 ? folded : std::max(size.height, size.width)) / 2 + same;
    const std::vector<Vector_c> corners = verticesIn(*solid, systemOf(view));
    std::vector<Vector_c> ends;
    for (const auto& [end, before] : {std::pair(line.front(), line[1]), std::pair(line.back(), line[line.size() - 2])}) {
        const Vector_c out = geometry::Normalised(end - before), across{-out.y, out.x, 0};
        if (std::abs(out.z) > 1e-4) continue;
        double nearest = HUGE_VAL;  // it may be fitted or cut off
        for (const Vector_c& p : corners) {
            const double beyond = geometry::Dot(p - end, out);
            const bool isOnLeg = std::abs(geometry::Dot(p - end, across)) < half && geometry::Dot(p - before, out) > half;
            if (isOnLeg && std::abs(beyond) < std::abs(nearest)) nearest = beyond;
        }
        if (nearest < HUGE_VAL) ends.push_back(end + out * nearest);
    }
    return numbered(part, "leg", ends);
}

int firstCornerOf(int cut) { return wordOf("c" + std::to_string(cut), 0); }

int wordOfOther(int word, const std::map<int, int>& cuts) {
    if (word < FIRST_CUT_CORNER) return word;
    const int corner = (word - FIRST_CUT_CORNER) % cornersOfACut;
    const auto other = cuts.find(word - corner);
    return other == cuts.end() ? word : other->second + corner;
}

bool isBentIn(int part, const drCoordinateSystem_s& view) {
    if ((!state().modelLibrary->IsPolybeam(part) && !state().modelLibrary->IsCurvedBeam(part)) || isFlat(part)) return false;
    const geometry::SystemScope scope(systemOf(view));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    const auto [front, back] = std::ranges::minmax(line, {}, &Vector_c::z);
    return line.size() > 2 && back.z - front.z < same;
}

std::optional<Vector_c> normalOf(int plate, const drCoordinateSystem_s& view) {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto own = ownSystem(plate);
    geometry::Extrema_c box;
    if (!own || !extentIn(*own, plate, box)) return {};
    const Vector_c size = box.max - box.min;
    const std::array<std::pair<double, Vector_c>, 3> ways{{{size.x, {1, 0, 0}}, {size.y, {0, 1, 0}}, {size.z, {0, 0, 1}}}};
    const auto& [thickness, way] = *std::ranges::min_element(ways, {}, &std::pair<double, Vector_c>::first);
    if (std::ranges::count_if(ways, [&](const auto& other) { return other.first > 3 * thickness; }) < 2) return {};
    return geometry::TransformDirection(systemOf(view).toLocal, geometry::TransformDirection(systemOf(*own).toGlobal, way));
}

solids::Solid_t plainSolid(int part) { return solidOf(part, solids::ModeUsual & ~unsigned(solids::ModeBoltHoles)); }

std::optional<std::pair<double, double>> reachAt(int part, const drCoordinateSystem_s& view, const Vector_c& p, const Vector_c& up) {
    const solids::Solid_t solid = plainSolid(part);
    if (!solid) return {};
    const Vector_c across{up.y, -up.x, 0};
    std::optional<std::pair<double, double>> reach;
    for (const Vector_c& corner : verticesIn(*solid, systemOf(view))) {
        if (std::abs(geometry::Dot(corner - p, across)) > 2 * same) continue;
        const double at = geometry::Dot(corner, up);
        reach = reach ? std::pair(std::min(reach->first, at), std::max(reach->second, at)) : std::pair(at, at);
    }
    return reach;
}

namespace {

// Less than half a circle, from corner to corner: there is nothing to measure between these.
bool isShallowArc(const std::vector<Vector_c>& points, const std::vector<Vector_c>& corners) {
    if (corners.size() < 2) return false;
    const auto flat = [](const Vector_c& p) { return Vector_c{p.x, p.y, 0}; };
    const Vector_c a = flat(corners.front());
    const auto fromA = [&](const Vector_c& p) { return geometry::Distance(flat(p), a); };
    const Vector_c chord = flat(*std::ranges::max_element(corners, {}, fromA)) - a;
    const double length = geometry::Length(chord);
    return length > same && std::ranges::all_of(points, [&](const Vector_c& p) {
               return std::abs(geometry::Cross(chord, flat(p) - a).z) < 0.45 * length * length;
           });
}

// Of the faces of a cut: those that hang together are one, as in each wall of a tube.
std::vector<geometry::Extrema_c> piecesOf(const std::set<int>& faces, const std::vector<std::vector<int>>& pointsOf,
                                          const std::vector<Vector_c>& points) {
    std::vector<std::set<int>> pieces;  // of vertices that faces join
    for (const int face : faces) {
        std::set<int> joined(pointsOf[size_t(face)].begin(), pointsOf[size_t(face)].end());
        std::erase_if(pieces, [&joined](const std::set<int>& piece) {
            const bool isJoined = std::ranges::any_of(piece, [&joined](int vertex) { return joined.contains(vertex); });
            if (isJoined) joined.insert(piece.begin(), piece.end());
            return isJoined;
        });
        pieces.push_back(joined);
    }
    std::vector<geometry::Extrema_c> boxes(pieces.size());
    for (size_t i = 0; i < pieces.size(); ++i)
        for (const int vertex : pieces[i]) boxes[i].Add(points[size_t(vertex)]);
    return boxes;
}

// Where a round cutter crosses walls askew, each has its opening at another place. None: they lie behind one another.
std::vector<geometry::Extrema_c> openingsOf(std::vector<geometry::Extrema_c> openings) {
    const auto isAside = [&first = openings.front()](const geometry::Extrema_c& other) {
        constexpr double seen = 1;
        return std::max({std::abs(other.min.x - first.min.x), std::abs(other.max.x - first.max.x), std::abs(other.min.y - first.min.y),
                         std::abs(other.max.y - first.max.y)}) > seen;
    };
    if (std::ranges::none_of(openings, isAside)) return {};
    std::ranges::sort(openings, std::greater(), [](const geometry::Extrema_c& box) { return box.max.z; });
    return openings;
}

}  // namespace

bool Cut_s::LooksThrough() const {
    return !openings.empty() && std::ranges::all_of(openings, [](const geometry::Extrema_c& opening) {
        const Vector_c size = opening.max - opening.min;
        return size.z < std::min(size.x, size.y);
    });
}

std::vector<Cut_s> cutsOf(int part, const drCoordinateSystem_s& view) {
    const solids::Solid_t solid = plainSolid(part);
    if (!solid) return {};
    const geoTransformation_t system = systemOf(view);
    const std::vector<Vector_c> points = verticesIn(*solid, system);
    geometry::Extrema_c whole;
    for (const Vector_c& p : points) whole.Add(p);
    const bool plate = state().modelLibrary->IsContourPlate(part);
    const auto normalOf = [&](const solids::Face_s& face) { return geometry::TransformDirection(system.toLocal, face.normal); };
    const auto isOfProfile = [&](const solids::Face_s& face) { return !plate && face.name.starts_with('s'); };
    const auto cutOf = [&](const solids::Face_s& face) -> std::string {
        if (face.name.starts_with('c')) return makerOf(face);
        if (face.name.starts_with('s')) return plate ? "s" : "";
        const Vector_c n = normalOf(face);
        return plate || std::max({std::abs(n.x), std::abs(n.y), std::abs(n.z)}) > 1 - 1e-8 ? "" : makerOf(face);
    };

    std::vector<std::set<int>> facesAt(points.size());
    std::vector<std::vector<int>> pointsOf(solid->faces.size());
    for (const solids::Loop_s& loop : solid->loops)
        for (const int vertex : loop.vertices) {
            facesAt[vertex].insert(loop.face);
            pointsOf[loop.face].push_back(vertex);
        }
    std::map<std::string, std::set<int>> facesOfCuts;
    for (const solids::Face_s& face : solid->faces)
        if (const std::string cut = cutOf(face); !cut.empty()) facesOfCuts[cut].insert(face.index);

    std::vector<Cut_s> cuts;
    for (const auto& [name, faces] : facesOfCuts) {
        Cut_s& cut = cuts.emplace_back();
        cut.name = name;
        for (const int face : faces) {
            constexpr double level = 0.7;
            const double ahead = normalOf(solid->faces[face]).z;
            cut.edgeOn += std::abs(ahead) < 1e-3;
            cut.isOpenInFront |= ahead > level;
            cut.isOpenBehind |= ahead < -level;
            cut.isCurved |= solid->faces[face].surface != 0;
        }
        cut.pieces = piecesOf(faces, pointsOf, points);
        std::set<int> touched;
        for (const int face : faces) touched.insert(pointsOf[face].begin(), pointsOf[face].end());
        std::vector<Vector_c> corners;
        // Of a skewed end the view tells the edges that it sees in front: by one line for each surface on each side of the part.
        std::map<std::pair<int, int>, std::vector<Vector_c>> traces;
        for (const int i : touched) {
            int made = 0;
            std::set<int> surfaces;
            bool isInRounding = false;
            for (const int face : facesAt[i]) {
                made += !isOfProfile(solid->faces[face]);
                if (faces.contains(face)) isInRounding |= !surfaces.insert(solid->faces[face].surface).second && solid->faces[face].surface;
            }
            const Vector_c& p = points[i];
            cut.box.Add(p);
            if (isInRounding) continue;
            // Where the cut only passes through flanges and roots there is nothing to measure.
            const double away[] = {p.x - whole.min.x, whole.max.x - p.x, p.y - whole.min.y, whole.max.y - p.y};
            const int side = int(std::ranges::min_element(away) - away);
            if (made > 1) {
                corners.push_back(p);
            } else if (away[side] < same) {
                for (const int face : facesAt[i])
                    if (faces.contains(face))
                        traces[{solid->faces[face].surface ? solid->faces[face].surface : -1 - face, side}].push_back(p);
            }
        }
        for (const auto& [key, trace] : traces) {
            const double front = std::ranges::max(trace, {}, &Vector_c::z).z;
            std::ranges::copy_if(trace, std::back_inserter(corners), [&](const Vector_c& p) { return plate || p.z > front - same; });
        }
        const auto isEnd = [&](auto axis) {  // square to it, so what the part measures tells all
            const double low = cut.box.min.*axis, high = cut.box.max.*axis;
            return high - low < same && std::min(low - whole.min.*axis, whole.max.*axis - high) < same;
        };
        if (isEnd(&Vector_c::x) || isEnd(&Vector_c::y) || isEnd(&Vector_c::z)) {
            cuts.pop_back();
            continue;
        }
        const auto curved = std::ranges::count_if(faces, [&](int face) { return solid->faces[face].surface != 0; });
        if (curved == std::ssize(faces) || (curved && corners.empty())) {  // round, also with a flat end: how far it reaches
            const Vector_c &low = cut.box.min, &high = cut.box.max, middle = (low + high) / 2;
            std::vector<Vector_c> ofCut;
            for (const int i : touched) ofCut.push_back(points[size_t(i)]);
            if (!plate && curved == std::ssize(faces)) cut.openings = openingsOf(cut.pieces);
            if (!cut.openings.empty()) {
                corners.clear();
                for (const geometry::Extrema_c& opening : cut.openings) std::ranges::copy(cornersOf(opening), std::back_inserter(corners));
            } else if (cut.edgeOn != curved)
                std::ranges::copy(cornersOf(cut.box), std::back_inserter(corners));
            else if (!plate || !isShallowArc(ofCut, corners))  // the view looks along it
                corners.insert(corners.end(), {{low.x, middle.y, 0}, {high.x, middle.y, 0}, {middle.x, low.y, 0}, {middle.x, high.y, 0}});
        }
        cut.corners = numbered(part, name, corners);
    }
    if (std::vector<Vector_c> kinks = kinksOf(part, view); !kinks.empty()) {
        if (state().modelLibrary->IsConcrete(part)) {  // a mould is set by its faces
            std::vector<Vector_c> edges;
            for (size_t i = 0; i < points.size(); ++i)
                if (std::ranges::all_of(facesAt[i], [&](int face) { return isOfProfile(solid->faces[face]); })) edges.push_back(points[i]);
            if (numbered(part, "bend", edges).size() == 2 * kinks.size()) kinks = edges;  // else they are rounded
        }
        Cut_s& bend = cuts.emplace_back();
        bend.name = "bend";
        bend.edgeOn = 1;
        for (const Vector_c& p : kinks) bend.box.Add(p);
        bend.corners = numbered(part, isConcreteRing(part) ? "ring" : bend.name, kinks);
    }
    return cuts;
}

namespace {

// Whose faces stand across a direction at the corners of a part. Where two cuts meet, each has the corner, and one of them has made it.
class Makers_c {
public:
    Makers_c(int part, const drCoordinateSystem_s& view, const Vector_c& along) : solid(plainSolid(part)) {
        if (!solid) return;
        const geoTransformation_t system = systemOf(view);
        points = verticesIn(*solid, system);
        for (const solids::Face_s& face : solid->faces)
            isAcross.push_back(std::abs(geometry::Dot(geometry::TransformDirection(system.toLocal, face.normal), along)) > 0.01);
    }
    std::set<std::string> At(const Vector_c& corner) const {  // names of cuts
        std::set<std::string> makers;
        const auto isThere = [&](int vertex) { return isAt(points[vertex], corner); };
        for (const solids::Loop_s& loop : solid ? solid->loops : std::vector<solids::Loop_s>())
            if (const solids::Face_s& face = solid->faces[loop.face];
                isAcross[loop.face] && face.name.starts_with('c') && std::ranges::any_of(loop.vertices, isThere))
                makers.insert(makerOf(face));
        return makers;
    }
    static bool isAt(const Vector_c& a, const Vector_c& b) { return std::hypot(a.x - b.x, a.y - b.y) < 2 * same; }

private:
    solids::Solid_t solid;
    std::vector<Vector_c> points;
    std::vector<bool> isAcross;
};

}  // namespace

void tieToMakers(std::vector<Feature_s>& corners, const drView_s& view, const Vector_c& along) {
    std::map<int, std::vector<Cut_s>> cutsOfParts;
    for (Feature_s& corner : corners) {
        if (corner.word < FIRST_CUT_CORNER || !model().Get<db_part_s>(corner.object)) continue;
        const auto [entry, isNew] = cutsOfParts.try_emplace(corner.object);
        if (isNew) entry->second = cutsOf(corner.object, view.system);
        std::vector<std::pair<std::string, Feature_s>> there;
        for (const Cut_s& cut : entry->second)
            for (const Feature_s& other : cut.corners)
                if (cut.name.starts_with('c') && Makers_c::isAt(other.point, corner.point)) there.emplace_back(cut.name, other);
        const auto own = std::ranges::find(there, corner.word, [](const auto& cut) { return cut.second.word; });
        if (there.size() < 2 || own == there.end()) continue;
        const std::set<std::string> makers = Makers_c(corner.object, view.system, along).At(corner.point);
        const auto isMaker = [&makers](const auto& cut) { return makers.contains(cut.first); };
        const auto maker = std::ranges::find_if(there, isMaker);
        if (!isMaker(*own) && maker != there.end()) corner = maker->second;
    }
}

std::optional<Vector_c> madeCorner(int part, int word, const drView_s& view, const Vector_c& along) {
    const size_t index = size_t(word - FIRST_CUT_CORNER) % cornersOfACut;
    for (const Cut_s& cut : cutsOf(part, view.system)) {
        if (cut.corners.empty() || cut.corners.front().word != word - int(index) || !cut.name.starts_with('c')) continue;
        const Makers_c makers(part, view.system, along);
        std::vector<Feature_s> own = cut.corners;
        std::erase_if(own, [&](const Feature_s& f) {
            const std::set<std::string> there = makers.At(f.point);
            return !there.empty() && !there.contains(cut.name);
        });
        return index < own.size() ? std::optional(own[index].point) : std::nullopt;
    }
    return {};
}

bool isOnLowerSide(int part, const drCoordinateSystem_s& view, const Vector_c& corner) {
    const solids::Solid_t solid = plainSolid(part);
    geometry::Extrema_c box;
    if (!solid || !extentIn(view, part, box)) return false;
    const geometry::SystemScope scope(systemOf(view));
    const double z = (box.min.z + box.max.z) / 2;
    return std::ranges::any_of(std::array{-1.0, 1.0}, [&](double beside) {  // there the concrete begins: all steps lie on the upper side
        std::vector<Vector_c> crossings;
        const double x = corner.x + beside;
        return solids::IntersectLine(solid, {x, box.min.y - 1, z}, {x, box.max.y + 1, z}, crossings) && !crossings.empty() &&
               std::abs(crossings.front().y - corner.y) < 3;
    });
}

bool isSection(const drView_s& view) { return view.view_type == GR_V_SECTION || view.view_type == GR_V_MIDDLE_SECTION; }

bool isRoundAcross(const drView_s& view, int part, const Vector_c& toward) {
    const auto* record = model().Get<db_part_s>(part);
    if (isAlongArc(part)) return true;
    if (!record || !isRoundBar(part)) return false;
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> axis = state().modelLibrary->GetReferenceLine(part);
    constexpr double square = 0.01;
    return axis.size() > 1 && std::abs(geometry::Dot(geometry::Normalised(axis.back() - axis.front()), toward)) < square;
}

bool extentBetween(const drView_s& view, int object, geometry::Extrema_c& box) {
    constexpr double far = 1e7;
    drBox_s slice = view.box;
    slice.min.x = slice.min.y = -far;
    slice.max.x = slice.max.y = far;
    const geoTransformation_t system = systemOf(view.system);
    const int type = model().Find(object) ? model().Find(object)->type : 0;
    const solids::Solid_t solid = type == DB_PART || type == DB_REBAR ? state().solids->sol_create(object) : nullptr;
    for (const solids::Edge_s& edge : solid ? solid->edges : std::vector<solids::Edge_s>())
        if (const auto piece = within(slice, geometry::TransformPoint(system.toLocal, solid->vertices[size_t(edge.a)]),
                                      geometry::TransformPoint(system.toLocal, solid->vertices[size_t(edge.b)]))) {
            box.Add(piece->first);
            box.Add(piece->second);
        }
    return !box.IsEmpty();
}

void fitSection(drView_s& view, const std::vector<int>& objects, double margin) {
    if (!isSection(view) || !view.curve.empty() || objects.empty() || !state().modelLibrary->IsConcrete(objects.front())) return;
    geometry::Extrema_c seen;
    for (const int object : objects) extentBetween(view, object, seen);
    if (seen.IsEmpty()) return;
    seen.Grow(1 + margin);
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        if (std::abs(view.box.min.*axis - seen.min.*axis) > 0.5) view.box.min.*axis = seen.min.*axis;
        if (std::abs(view.box.max.*axis - seen.max.*axis) > 0.5) view.box.max.*axis = seen.max.*axis;
    }
    view.display_box = view.box;
}

namespace {

// The face of a round opening or notch that a section meets at a corner. Near its middle the corner is told as its rim, so that the figure
// is that of the elevation; farther away it's the end of a chord, which nobody measures.
struct RoundFace_s {
    std::optional<Vector_c> rim{};
    bool isChord = false;
};
RoundFace_s roundFaceAt(const Vector_c& corner, const solids::Face_s* face, const solids::Solid_c& solid,
                        const geoTransformation_t& system) {
    constexpr double nearMiddle = 0.1;  // of the radius
    const auto isOfSurface = [face](const solids::Face_s& other) {
        return other.surface == face->surface && makerOf(other) == makerOf(*face);
    };
    const auto depth = [&system](const solids::Face_s& f) { return std::abs(geometry::TransformDirection(system.toLocal, f.normal).z); };
    if (!face || !face->surface || !face->name.starts_with('c')) return {};
    if (std::ranges::none_of(solid.faces, [&](const auto& f) { return isOfSurface(f) && depth(f) > nearMiddle; }))
        return {};  // seen as it is
    if (depth(*face) > nearMiddle) return {.isChord = true};
    const Vector_c normal = geometry::TransformDirection(system.toLocal, face->normal);
    const auto axis = std::abs(normal.x) > std::abs(normal.y) ? &Vector_c::x : &Vector_c::y;
    if (std::abs(normal.*axis) < 1 - nearMiddle * nearMiddle) return {};
    geometry::Extrema_c reach;
    for (const solids::Loop_s& loop : solid.loops)
        for (const int vertex : isOfSurface(solid.faces[size_t(loop.face)]) ? loop.vertices : std::vector<int>())
            reach.Add(geometry::TransformPoint(system.toLocal, solid.vertices[size_t(vertex)]));
    Vector_c rim = corner;
    rim.*axis = normal.*axis < 0 ? reach.max.*axis : reach.min.*axis;
    return {.rim = rim};
}

}  // namespace

CutArea_s sectionOf(int part, const drView_s& view) {
    const solids::Solid_t solid = isSection(view) && view.curve.empty() ? plainSolid(part) : nullptr;
    if (!solid) return {};
    const geoTransformation_t system = systemOf(view.system);
    const geometry::SystemScope scope(system);
    const double z = view.box.max.z - behindCut;
    const Vector_c plane[3] = {{0, 0, z}, {1, 0, z}, {0, 1, z}};
    std::vector<Vector_c> corners, chords;
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(solid, plane).polygons)
        for (const solids::SectionLoop_s& loop : polygon.loops) {
            const auto isCurved = [](const solids::SectionEdge_s& edge) { return edge.face && edge.face->surface != 0; };
            if (std::ranges::all_of(loop.edges, isCurved)) {
                geometry::Extrema_c round;  // as a column or a core: nobody measures the corners that stand for its curve
                for (const Vector_c& p : loop.points) round.Add(p);
                std::ranges::copy(cornersOf(round), std::back_inserter(corners));
                continue;
            }
            for (size_t i = 0; i < loop.points.size(); ++i) {
                Vector_c corner = loop.points[i];
                for (const size_t edge : {i, (i + loop.edges.size() - 1) % loop.edges.size()}) {
                    const RoundFace_s round = roundFaceAt(corner, loop.edges[edge].face, *solid, system);
                    corner = round.rim.value_or(corner);
                    if (round.isChord) chords.push_back(corner);
                }
                corners.push_back(corner);
            }
        }
    if (corners.empty())  // one looks at a leg of a wall that goes round corners
        for (const geometry::Extrema_c& leg : facingLegsOf(part, view)) {
            const double shown = std::min(leg.max.x, view.box.max.x) - std::max(leg.min.x, view.box.min.x);
            if (corners.empty() && shown > (leg.max.x - leg.min.x) / 2) std::ranges::copy(cornersOf(leg), std::back_inserter(corners));
        }
    CutArea_s area{numbered(part, "section", corners), {}};
    for (const Feature_s& f : area.corners)
        if (std::ranges::any_of(chords, [&f](const Vector_c& p) { return std::hypot(p.x - f.point.x, p.y - f.point.y) < same; }))
            area.chords.insert(f.word);
    return area;
}

namespace {

struct Arc_s {
    Vector_c centre, middle;
    double radius = 0;
    bool isWhole = false;  // a circle
};

// Through points in any order; without its middle. None: they lie on a line or on more than one circle.
std::optional<Arc_s> circleThrough(const std::vector<Vector_c>& points) {
    if (points.size() < 3) return {};
    const Vector_c a = points.front();
    const Vector_c b = *std::ranges::max_element(points, {}, [&](const Vector_c& p) { return geometry::Distance(p, a); });
    const auto aside = [&](const Vector_c& p) { return std::abs(geometry::Cross(b - a, p - a).z); };
    const Vector_c c = *std::ranges::max_element(points, {}, aside);
    const double area = 2 * geometry::Cross(b - a, c - a).z;
    if (std::abs(area) < same) return {};
    const Vector_c u = b - a, v = c - a;
    const double uu = geometry::Dot(u, u), vv = geometry::Dot(v, v);
    Arc_s arc;
    arc.centre = a + Vector_c{(v.y * uu - u.y * vv) / area, (u.x * vv - v.x * uu) / area, 0};
    arc.radius = geometry::Distance(arc.centre, a);
    const auto isOnIt = [&arc](const Vector_c& p) {
        return std::abs(geometry::Distance(p, arc.centre) - arc.radius) <= std::max(0.1, arc.radius * 1e-3);
    };
    return std::ranges::all_of(points, isOnIt) ? std::optional(arc) : std::nullopt;
}

// The same, of a surface that other ones cross: there its facets have points inside of the circle.
std::optional<Arc_s> circleOf(const std::vector<Vector_c>& points) {
    if (const auto circle = circleThrough(points)) return circle;
    const auto isBetween = [](const Vector_c& p, const Vector_c& a, const Vector_c& b) {
        const double away = std::min(geometry::Distance(p, a), geometry::Distance(p, b));
        return away > same && std::abs(geometry::Distance(p, a) + geometry::Distance(p, b) - geometry::Distance(a, b)) < 1e-4;
    };
    std::vector<Vector_c> corners;
    for (const Vector_c& p : points) {
        const auto endsBesideIt = [&](const Vector_c& a) {
            return std::ranges::any_of(points, [&](const Vector_c& b) { return isBetween(p, a, b); });
        };
        if (std::ranges::none_of(points, endsBesideIt)) corners.push_back(p);
    }
    return corners.size() < points.size() ? circleThrough(corners) : std::nullopt;
}

std::optional<Arc_s> arcThrough(const std::vector<Vector_c>& points, std::optional<Arc_s> circle = {}) {
    if (!circle) circle = circleOf(points);
    if (!circle) return {};
    Arc_s& arc = *circle;
    std::vector<double> angles;
    for (const Vector_c& p : points) angles.push_back(std::atan2(p.y - arc.centre.y, p.x - arc.centre.x));
    std::ranges::sort(angles);
    double widest = angles.front() + 2 * std::numbers::pi - angles.back(), end = angles.back();  // where the arc is not
    for (size_t i = 1; i < angles.size(); ++i)
        if (angles[i] - angles[i - 1] > widest) {
            widest = angles[i] - angles[i - 1];
            end = angles[i - 1];
        }
    constexpr double facet = std::numbers::pi / 4 + 1e-6, upRight = std::numbers::pi / 4;
    arc.isWhole = widest < facet;
    const double middle = arc.isWhole ? upRight : end + widest / 2 + std::numbers::pi;
    arc.middle = arc.centre + Vector_c{std::cos(middle), std::sin(middle), 0} * arc.radius;
    return arc;
}

bool isUpright(int part, const geoTransformation_t& view) {  // it runs from below to above
    const geometry::SystemScope scope(view);
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    return line.size() > 1 && std::abs(line.back().y - line.front().y) > std::abs(line.back().x - line.front().x) + 1;
}

// Corners stand for the curves of a tube: only the normal tells exactly how its end leans. Leaves the lowest and the highest point.
void straighten(std::vector<Vector_c>& line, const Vector_c& normal) {
    const auto ends = std::ranges::minmax(line, {}, &Vector_c::y);
    const Vector_c middle = (ends.min + ends.max) / 2,
                   half{-normal.y / normal.x * (ends.max.y - ends.min.y) / 2, (ends.max.y - ends.min.y) / 2, 0};
    line = {middle - half, middle + half};
}

Turn_s skewedEnd(const std::vector<Vector_c>& line, const geometry::Extrema_c& whole, Turn_s::Leg_e from) {
    const auto byHeight = std::ranges::minmax(line, {}, &Vector_c::y);
    Vector_c low = byHeight.min, high = byHeight.max;
    const bool right = low.x + high.x > whole.min.x + whole.max.x, tipIsLow = (low.x > high.x) == right;
    const Vector_c tip = tipIsLow ? low : high, other = tipIsLow ? high : low;
    Turn_s turn;
    turn.from = from;
    turn.centre = tip;
    turn.points = {other, from == Turn_s::LENGTH ? Vector_c{other.x, tip.y, 0} : Vector_c{tip.x, other.y, 0}};
    if (geometry::Cross(turn.points[0] - tip, turn.points[1] - tip).z < 0) std::swap(turn.points[0], turn.points[1]);
    return turn;
}

struct Kink_s {  // of a bent part, where both legs lie in the plane of the view
    size_t corner = 0;
    std::optional<Vector_c> centre;  // of the arc on which it lies: then it is no corner
    Vector_c at, before, after;      // the last two of length 1, along its legs
    double half = 0, reach = 0;      // of the angle between them; half of the shorter leg
    double radius = 0;               // 0: it is not rounded
    Vector_c CentreOfRounding() const { return at + geometry::Normalised(before + after) * (radius / std::sin(half)); }
    std::vector<Vector_c> Between(const Vector_c& a, const Vector_c& b) const {  // counter-clockwise
        const bool isLeftTurn = geometry::Cross(a, b).z > 0;
        return {at + (isLeftTurn ? a : b) * reach, at + (isLeftTurn ? b : a) * reach};
    }
};

std::vector<Kink_s> kinksIn(const std::vector<db_corner_s>& corners) {
    std::vector<Kink_s> kinks;
    const auto arcAt = [&corners](size_t i) -> std::optional<solids::Arc_s> {
        solids::Arc_s arc;
        const bool isOnArc = i > 0 && i + 1 < corners.size() && corners[i].chamfer == geometry::CornerArcPoint;
        return isOnArc && solids::ArcThrough(corners[i - 1].p, corners[i].p, corners[i + 1].p, arc) ? std::optional(arc) : std::nullopt;
    };
    const auto legTo = [&](size_t i, size_t other) {  // an arc leaves its end along its tangent
        const auto arc = arcAt(other);
        const Vector_c chord = corners[other].p - corners[i].p;
        if (!arc) return geometry::Normalised({chord.x, chord.y, 0});
        const Vector_c tangent = geometry::Normalised(geometry::Cross(arc->up, corners[i].p - (arc->middle - arc->out * arc->radius)));
        return other > i ? tangent : tangent * -1.0;
    };
    constexpr size_t most = 49;  // that have words
    for (size_t i = 1; i + 1 < corners.size() && i < most; ++i) {
        const auto [low, high] = std::minmax({corners[i - 1].p.z, corners[i].p.z, corners[i + 1].p.z});
        if (high - low > same) continue;
        Kink_s kink;
        kink.corner = i;
        kink.at = {corners[i].p.x, corners[i].p.y, 0};
        const Vector_c before = Vector_c{corners[i - 1].p.x, corners[i - 1].p.y, 0} - kink.at,
                       after = Vector_c{corners[i + 1].p.x, corners[i + 1].p.y, 0} - kink.at;
        kink.before = legTo(i, i - 1);
        kink.after = legTo(i, i + 1);
        if (const auto arc = arcAt(i)) kink.centre = arc->middle - arc->out * arc->radius;
        kink.half = std::acos(std::clamp(geometry::Dot(kink.before, kink.after), -1.0, 1.0)) / 2;
        if (!kink.centre && (kink.half < 0.01 || kink.half > std::numbers::pi / 2 - 0.001)) continue;  // straight on, or back
        kink.reach = std::min(geometry::Length(before), geometry::Length(after)) / 2;
        if (corners[i].chamfer == 2) kink.radius = std::max(corners[i].x, 0.0);
        kinks.push_back(kink);
    }
    return kinks;
}

bool areOn(const Arc_s& arc, const std::vector<Vector_c>& points) {
    const double ofFacets = std::max(1.1, arc.radius * 1e-3);
    return std::ranges::all_of(
        points, [&](const Vector_c& p) { return std::abs(std::hypot(p.x - arc.centre.x, p.y - arc.centre.y) - arc.radius) < ofFacets; });
}

// The rounded corner of a plate, and what that of another one or a round part has cut out, have its radius, wherever the facets that stand
// for it begin and end: a small one may have no more than one.
std::optional<Arc_s> circleOfMaker(int part, const std::string& maker, const drCoordinateSystem_s& view,
                                   const std::vector<Vector_c>& points) {
    const int id = maker.starts_with('c') ? std::atoi(maker.c_str() + 1) : part;
    const auto* cutter = model().Get<db_part_s>(id);
    if (cutter && state().modelLibrary && state().modelLibrary->IsContourPlate(id)) {
        const geometry::SystemScope scope(systemOf(view));
        std::vector<db_corner_s> corners = state().modelLibrary->GetContour(id, false);
        if (corners.size() > 2) corners.insert(corners.end(), {db_corner_s(corners[0]), db_corner_s(corners[1])});
        for (const Kink_s& kink : kinksIn(corners)) {
            Arc_s arc;
            arc.centre = kink.CentreOfRounding();
            arc.radius = kink.radius;
            if (kink.radius > 0 && areOn(arc, points)) return arc;
        }
        return {};
    }
    const auto axis = cutter && model::isRoundProfile(cutter->profile) ? model::axisOfRevolution(id) : std::nullopt;
    if (!axis) return {};
    const geoTransformation_t system = systemOf(view);
    const Vector_c start = geometry::TransformPoint(system.toLocal, axis->start), end = geometry::TransformPoint(system.toLocal, axis->end);
    if (std::hypot(end.x - start.x, end.y - start.y) > same) return {};  // seen askew
    Arc_s arc;
    arc.centre = {start.x, start.y, 0};
    arc.radius = model::GetProfileSize(cutter->profile).height / 2;
    return areOn(arc, points) ? std::optional(arc) : std::nullopt;
}

// Each corner: the radius of its rounding, or else the angle between its legs.
std::vector<Turn_s> bendsOf(const std::vector<Kink_s>& kinks) {
    std::vector<Turn_s> turns;
    for (const Kink_s& kink : kinks) {
        Turn_s& turn = turns.emplace_back();
        turn.word = wordOf("bend", firstTurn + kink.corner);
        turn.centre = kink.centre ? Vector_c{kink.centre->x, kink.centre->y, 0} : kink.at;
        turn.points = kink.centre ? std::vector{kink.at} : kink.Between(kink.before, kink.after);
        if (kink.radius <= 0) continue;
        turn.centre = kink.CentreOfRounding();
        turn.points = {turn.centre - geometry::Normalised(kink.before + kink.after) * kink.radius};
    }
    return turns;
}

// Nobody sees on the sheet by how much a rounded corner is bent, unless it is square. Outside of the bend, as its radius stands inside.
std::vector<Turn_s> anglesOfRounded(const std::vector<Kink_s>& kinks) {
    std::vector<Turn_s> turns;
    for (const Kink_s& kink : kinks)
        if (kink.radius > 0 && std::abs(kink.half - std::numbers::pi / 4) > 0.001)
            turns.push_back({wordOf("bend", firstTurn + 50 + kink.corner), kink.at, kink.Between(-kink.before, kink.after), 1});
    return turns;
}

// A press is set by the inner radius of a plate, wherever its reference line runs.
void takeInnerRadii(std::vector<Turn_s>& bends, int part, const drCoordinateSystem_s& view) {
    const std::vector<std::string> folds = state().modelLibrary->GetUnfoldingLines(part, false);
    if (folds.size() != bends.size() || !foldedThickness(part, view)) return;
    for (size_t i = 0; i < bends.size(); ++i) {
        double radius = 0;
        const bool isKnown = std::sscanf(folds[i].c_str(), "%*f %*f %*f %*f %*f %lf", &radius) == 1 && radius > same;
        if (isKnown && !bends[i].IsAngle())
            bends[i].points = {bends[i].centre + geometry::Normalised(bends[i].points[0] - bends[i].centre) * radius};
    }
}

double heightOf(const std::vector<Vector_c>& points, const Vector_c& up) {
    double low = 1e300, high = -1e300;
    for (const Vector_c& p : points) {
        low = std::min(low, geometry::Dot(p, up));
        high = std::max(high, geometry::Dot(p, up));
    }
    return high - low;
}

// Rolled plates are told by their inside, too; all other parts by their reference line.
double innerRadius(int part, const drCoordinateSystem_s& view, const Arc_s& line) {
    double inner = line.radius;
    for (const Round_s& face : state().modelLibrary->IsPlate(part) ? roundsOf(part, view) : std::vector<Round_s>())
        if (geometry::Distance(face.centre, line.centre) < 1 && face.radius > line.radius / 2) inner = std::min(inner, face.radius);
    return inner;
}

// Where a face that is skewed both ways crosses the front of the part, or its back where it has no front that high.
std::vector<Vector_c> traceOf(const std::vector<Vector_c>& face, const Vector_c& across) {
    const auto depth = std::ranges::minmax(face, {}, &Vector_c::z);
    std::vector<Vector_c> longest;
    double most = 0;
    for (const double z : {depth.max.z, depth.min.z}) {
        std::vector<Vector_c> trace;
        std::ranges::copy_if(face, std::back_inserter(trace), [z](const Vector_c& p) { return std::abs(p.z - z) < same; });
        const double height = heightOf(trace, across);
        if (height < most + 1 && !longest.empty()) continue;
        most = height;
        longest = trace;
    }
    return longest;
}

// Of a bevelled plate, from its edge. None: no plate, or the view doesn't look along the bevel.
std::optional<Turn_s> bevelOf(int part, const drCoordinateSystem_s& view, const std::vector<Vector_c>& face, const Vector_c& middle) {
    const Vector_c normal = normalOf(part, view).value_or(Vector_c{0, 0, 1});
    if (std::abs(normal.z) > 0.01) return {};
    const Vector_c across{-normal.y, normal.x, 0};
    const auto away = [&](const Vector_c& p) { return std::abs(geometry::Dot(p - middle, across)); };
    const auto [inner, outer] = std::ranges::minmax(face, {}, away);
    const double depth = geometry::Dot(inner - outer, normal);
    if (std::min(std::abs(depth), away(outer) - away(inner)) < same) return {};
    Turn_s turn;
    turn.isBevel = true;
    turn.centre = outer;
    turn.points = {inner, outer + normal * depth};
    if (geometry::Cross(turn.points[0] - outer, turn.points[1] - outer).z < 0) std::swap(turn.points[0], turn.points[1]);
    return turn;
}

// By how much slots lean from the axes of the view, at the first one of each group.
void addSlopesOfSlots(std::vector<Turn_s>& turns, int part, const drCoordinateSystem_s& view) {
    const geometry::SystemScope scope(systemOf(view));
    for (const int id : state().modelLibrary->GetBolts(part)) {
        const auto* bolts = model().Get<db_bolt_s>(id);
        const std::vector<model::BoltPlace_s> places =
            bolts && isSlottedIn(*bolts, {part}) ? state().modelLibrary->GetBoltPositions(id) : std::vector<model::BoltPlace_s>();
        if (places.empty() || std::abs(geometry::Normalised(places.front().axis).z) < 0.999) continue;
        const bool isTurned = state().modelLibrary->AreSlotSizesSwapped(id, part);
        const Vector_c at{places.front().at.x, places.front().at.y, 0},
            along = geometry::Normalised({places.front().reference.x, places.front().reference.y, 0});
        Vector_c way = (bolts->slotX >= bolts->slotY) != isTurned ? along : Vector_c{-along.y, along.x, 0};
        constexpr double askew = 0.002;
        if (std::min(std::abs(way.x), std::abs(way.y)) < askew) continue;
        if (way.x < 0) way = -way;
        const Vector_c level = std::abs(way.x) > std::abs(way.y) ? Vector_c{1, 0, 0} : Vector_c{0, std::copysign(1.0, way.y), 0};
        const double leg = 1.5 * (std::max(bolts->slotX, bolts->slotY) + places.front().hole);
        Turn_s turn{wordOf('c' + std::to_string(id), firstTurn), at, {at + level * leg, at + way * leg}, 1};
        if (geometry::Cross(turn.points[0] - at, turn.points[1] - at).z < 0) std::swap(turn.points[0], turn.points[1]);
        turns.push_back(turn);
    }
}

// Both edges of a ring: their figures would stand on each other.
bool isOnOneLine(const Turn_s& a, const Turn_s& b) {
    return !a.isWhole && !b.isWhole && !a.IsAngle() && !b.IsAngle() && geometry::Distance(a.centre, b.centre) < 1 &&
           std::abs(geometry::Cross(geometry::Normalised(a.points[0] - a.centre), geometry::Normalised(b.points[0] - b.centre)).z) < 0.01;
}

Vector_c asideOnArc(const Arc_s& arc, const std::vector<Vector_c>& points) {  // half way from its middle to its end
    const Vector_c end = std::ranges::max(points, {}, [&arc](const Vector_c& p) { return geometry::Distance(p, arc.middle); });
    return arc.centre + geometry::Normalised((arc.middle + end) / 2 - arc.centre) * arc.radius;
}

// Behind the turn of the line by which it was drawn, on either side of it: both figures have room.
// `steepness`: how near both are to the middle.
void addFacesOfCurve(std::vector<Turn_s>& turns, const std::vector<Round_s>& rounds, const Vector_c& start, const Vector_c& end,
                     double steepness) {
    const Vector_c centre = turns.back().centre;
    const double line = geometry::Distance(centre, turns.back().points[0]);
    std::vector<double> radii;
    for (const Round_s& face : rounds)
        if (geometry::Distance(face.centre, centre) < 1 && face.radius > line / 2) {
            const double even = std::round(face.radius * 2) / 2;  // solids follow the arc by chords
            radii.push_back(std::abs(even - face.radius) < 0.2 ? even : face.radius);
        }
    if (radii.empty()) return;
    const auto [inner, outer] = std::ranges::minmax(radii);
    const Vector_c out = geometry::Normalised(turns.back().points[0] - centre);
    const auto towards = [&](const Vector_c& p) { return geometry::Normalised(out * steepness + geometry::Normalised(p - centre)); };
    turns.push_back({wordOf("bend", firstTurn + 1), centre, {centre + towards(start) * inner}, 1});
    turns.push_back({wordOf("bend", firstTurn + 2), centre, {centre + towards(end) * outer}, 1});
}

}  // namespace

bool isTurn(int word) { return word >= FIRST_CUT_CORNER && size_t((word - FIRST_CUT_CORNER) % cornersOfACut) >= firstTurn; }

RadiusOf_e radiusOf(int part, const Turn_s& turn) {
    if (!isAlongArc(part) || !state().modelLibrary->IsConcrete(part)) return RADIUS_OF_OTHERS;
    const int line = wordOf("bend", firstTurn);
    return turn.word == line ? RADIUS_OF_LINE : turn.word == line + 1 || turn.word == line + 2 ? RADIUS_OF_FACE : RADIUS_OF_OTHERS;
}

std::vector<Turn_s> turnsOf(int part, const drCoordinateSystem_s& view) {
    std::vector<Turn_s> turns;
    model::Model_i* library = state().modelLibrary;
    const geoTransformation_t system = systemOf(view);
    if (isAlongArc(part) && !isFlat(part)) {
        const geometry::SystemScope scope(system);
        std::vector<Vector_c> line = library->GetReferenceLine(part);
        const auto depth = std::ranges::minmax(line, {}, &Vector_c::z);
        if (!line.empty() && depth.max.z - depth.min.z < same) {
            for (Vector_c& p : line) p.z = 0;
            if (const auto arc = arcThrough(line)) {
                const double radius = innerRadius(part, view, *arc);
                const Vector_c out = geometry::Normalised(arc->middle - arc->centre);
                turns.push_back({wordOf("bend", firstTurn), arc->centre, {arc->centre + out * radius}, 1});
                const bool isUnderWall = familyOf(part) == Family_e::StripFooting;  // whose radii are told beside its own
                const double steepness = isUnderWall ? 1 : 2;
                if (library->IsConcrete(part)) addFacesOfCurve(turns, roundsOf(part, view), line.front(), line.back(), steepness);
            }
        }
    }
    if (library->IsPolybeam(part) && !isAlongArc(part) && !isFlat(part)) {
        const geometry::SystemScope scope(system);
        const std::vector<Kink_s> kinks = kinksIn(library->GetContour(part));
        std::vector<Turn_s> bends = bendsOf(kinks);
        takeInnerRadii(bends, part, view);
        std::ranges::copy(bends, std::back_inserter(turns));
        std::ranges::copy(anglesOfRounded(kinks), std::back_inserter(turns));
    }
    addSlopesOfSlots(turns, part, view);
    const solids::Solid_t solid = plainSolid(part);
    if (!solid) return turns;
    const std::vector<Vector_c> points = verticesIn(*solid, system);
    geometry::Extrema_c whole;
    for (const Vector_c& p : points) whole.Add(p);
    const bool plate = library->IsContourPlate(part);
    const Vector_c along = isUpright(part, system) ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0}, across{-along.y, along.x, 0};
    const auto lying = [&](const Vector_c& p) { return Vector_c{geometry::Dot(p, along), geometry::Dot(p, across), 0}; };
    const auto asSeen = [&](const Vector_c& p) { return along * p.x + across * p.y; };
    geometry::Extrema_c wholeLying;
    wholeLying.Add(lying(whole.min));
    wholeLying.Add(lying(whole.max));
    const Vector_c middle = (whole.min + whole.max) / 2;

    struct Surface_s {
        std::string maker;
        std::vector<Vector_c> points;
        bool edgeOn = true, isBevel = false;
        Vector_c normal;
    };
    std::map<std::pair<std::string, int>, Surface_s> surfaces;  // flat faces by their own index, below 0
    for (const solids::Loop_s& loop : solid->loops) {
        const solids::Face_s& face = solid->faces[loop.face];
        const Vector_c n = geometry::TransformDirection(system.toLocal, face.normal);
        const bool made = face.name.starts_with('c') || (plate && face.name.starts_with('s'));
        const bool skewed = !face.surface && !plate && !face.name.starts_with('s') && std::min(std::abs(n.x), std::abs(n.y)) > 0.002;
        const bool isBevel =
            !face.surface && face.name.starts_with('c') && (plate || model().Get<db_chamfer_s>(std::atoi(face.name.c_str() + 1)));
        if (!(face.surface ? made : skewed || isBevel)) continue;
        const std::string maker = face.name.starts_with('s') ? "s" : makerOf(face);
        Surface_s& surface = surfaces[{maker, face.surface ? face.surface : -1 - face.index}];
        surface.isBevel = isBevel;
        surface.normal = n;
        surface.maker = maker;
        surface.edgeOn &= std::abs(n.z) < 1e-3;
        for (const int vertex : loop.vertices) surface.points.push_back(points[vertex]);
    }
    // One that is skewed both ways ends the part also where notches leave the web alone of it. At a square end it is a corner cut off.
    const auto isEndOfPart = [&](const std::vector<Vector_c>& face) {
        const auto isAt = [&](const Vector_c& p, double end) { return std::abs(lying(p).x - end) < same; };
        const auto endsAt = [&](double end) {
            const auto isThere = [&](const Vector_c& p) { return isAt(p, end); };
            const auto isOther = [&](const Vector_c& p) { return isThere(p) && !std::ranges::count(face, p); };
            return std::ranges::any_of(face, isThere) && std::ranges::none_of(points, isOther);
        };
        return endsAt(wholeLying.min.x) || endsAt(wholeLying.max.x);
    };
    std::map<std::string, size_t> count;
    std::map<std::pair<std::string, long>, size_t> known;  // by radius, circles also by what made them
    for (auto& [key, surface] : surfaces) {
        const bool isCompound = !surface.edgeOn;
        if (isCompound && (key.second >= 0 || surface.isBevel)) continue;
        const double reach = heightOf(surface.points, across);
        const bool isNotchedEnd = isCompound && isEndOfPart(surface.points);
        if (isCompound) surface.points = traceOf(surface.points, across);
        for (Vector_c& p : surface.points) p.z = 0;
        if (surface.isBevel) {
            auto bevel = bevelOf(part, view, surface.points, middle);
            if (!bevel) continue;
            bevel->word = wordOf(surface.maker, firstTurn + count[surface.maker]++ % 49);
            turns.push_back(*bevel);
        } else if (key.second < 0) {
            // A bevel of a flange or a corner that is cut off is told by its lengths. The corners of tubes are rounded.
            const double height = wholeLying.max.y - wholeLying.min.y;
            if (!isNotchedEnd && (reach < 0.9 * height || heightOf(surface.points, across) < 0.5 * height)) continue;
            std::vector<Vector_c> line;
            std::ranges::transform(surface.points, std::back_inserter(line), lying);
            straighten(line, lying(surface.normal));
            const size_t number = count[surface.maker]++ % 25;
            for (const Turn_s::Leg_e from : {Turn_s::SQUARE, Turn_s::LENGTH}) {
                Turn_s& turn = turns.emplace_back(skewedEnd(line, wholeLying, from));
                turn.centre = asSeen(turn.centre);
                std::ranges::transform(turn.points, turn.points.begin(), asSeen);
                turn.word = wordOf(surface.maker, firstTurn + (from == Turn_s::SQUARE ? 50 : 75) + number);
                turn.isCompound = isCompound;
            }
        } else if (const auto arc = arcThrough(surface.points, circleOfMaker(part, surface.maker, view, surface.points))) {
            const std::string of = arc->isWhole ? surface.maker : "";  // equal corners of notches are told once
            const auto [seen, isNew] = known.try_emplace({of, std::lround(arc->radius * 10)}, turns.size());
            if (isNew) {
                Turn_s turn{wordOf(surface.maker, firstTurn + count[surface.maker]++ % 49), arc->centre, {arc->middle}, 1};
                turn.isWhole = arc->isWhole;
                if (std::ranges::any_of(turns, [&turn](const Turn_s& other) { return isOnOneLine(turn, other); }))
                    turn.points = {asideOnArc(*arc, surface.points)};
                turns.push_back(turn);
            } else {
                ++turns[seen->second].count;
            }
        }
    }
    return turns;
}

namespace {

struct Curved_s {
    std::string maker;  // as that of a cut, also of holes: their bolts have an identifier as well
    bool isHole = false, isEdgeOn = true;
    geometry::Extrema_c box;
    std::optional<Arc_s> circle;
};
using Surfaces_t = std::vector<Curved_s>;

// Where nothing has cut it, that of an equal part does, and a storey needs no solid for each of its columns.
solids::Like_s solidWithNames(int part, unsigned mode) {
    if (!state().solids || !model().Get<db_part_s>(part)) return {};
    const solids::SolidMode scope(mode | straightened(part));
    const solids::Like_s like = solids::FindLike(part);
    const auto isOfProfile = [](const solids::Face_s& face) { return !face.name.starts_with('c') && !face.name.starts_with('h'); };
    return like && std::ranges::all_of(like.solid->faces, isOfProfile) ? like : state().solids->sol_create(part);
}

Surfaces_t findCurvedSurfaces(const solids::Solid_c& solid, const drCoordinateSystem_s& view) {
    const geoTransformation_t system = systemOf(view);
    const std::vector<Vector_c> vertices = verticesIn(solid, system);
    std::map<std::pair<std::string, int>, std::pair<Curved_s, std::vector<Vector_c>>> surfaces;
    for (const solids::Loop_s& loop : solid.loops) {
        const solids::Face_s& face = solid.faces[size_t(loop.face)];
        if (!face.surface || face.name.empty()) continue;
        const std::string maker = face.name.starts_with('s') ? "s" : 'c' + makerOf(face).substr(1);
        auto& [surface, points] = surfaces[{maker, face.surface}];
        surface.maker = maker;
        surface.isHole = face.name.starts_with('h');
        surface.isEdgeOn &= std::abs(geometry::TransformDirection(system.toLocal, face.normal).z) < 1e-3;
        for (const int vertex : loop.vertices) points.push_back({vertices[size_t(vertex)].x, vertices[size_t(vertex)].y, 0});
    }
    Surfaces_t found;
    for (auto& [key, surface] : surfaces) {
        found.push_back(surface.first);
        for (const Vector_c& p : surface.second) found.back().box.Add(p);
        if (!found.back().isEdgeOn) continue;
        const auto ofCutter = circleOfMaker(0, surface.first.maker, view, surface.second);
        found.back().circle = ofCutter ? ofCutter : circleOf(surface.second);
    }
    return found;
}

void moveInView(Surfaces_t& surfaces, const Vector_c& by) {
    const Vector_c flat{by.x, by.y, 0};
    for (Curved_s& surface : surfaces) {
        surface.box.min += flat;
        surface.box.max += flat;
        if (surface.circle) surface.circle->centre += flat;
    }
}

// Kept: a dimension in the making asks at each move.
const Surfaces_t& curvedSurfacesOf(int part, const drCoordinateSystem_s& view, unsigned mode = solids::ModeUsual) {
    struct Known_s {
        uint64_t model = ~uint64_t(0);
        int shape = 0;
        unsigned mode = 0;
        drCoordinateSystem_s system;
        std::map<int, Surfaces_t> parts;
        std::map<solids::Solid_t, Surfaces_t> forms{};  // of solids that stand for equal parts
    };
    static Known_s known;
    const int shape = solids::GetSelectedShape();
    if (known.model != contentRevision() || known.shape != shape || known.mode != mode || !(known.system == view))
        known = {contentRevision(), shape, mode, view, {}};
    const auto [found, isNew] = known.parts.try_emplace(part);
    if (!isNew) return found->second;
    const auto [solid, by] = solidWithNames(part, mode);
    if (!solid || solid->object == part) return found->second = solid ? findCurvedSurfaces(*solid, view) : Surfaces_t();
    const auto [form, isFirst] = known.forms.try_emplace(solid);
    if (isFirst) form->second = findCurvedSurfaces(*solid, view);
    found->second = form->second;
    moveInView(found->second, geometry::TransformDirection(systemOf(view).toLocal, by));
    return found->second;
}

}  // namespace

bool isRound(int word) { return word >= FIRST_CUT_CORNER && size_t((word - FIRST_CUT_CORNER) % cornersOfACut) == roundTurn; }

std::vector<Round_s> roundsOf(int part, const drCoordinateSystem_s& view, unsigned solidMode) {
    std::vector<Round_s> rounds;
    std::map<std::string, int> count;
    for (const Curved_s& surface : curvedSurfacesOf(part, view, solidMode))
        if (const auto& circle = surface.circle)
            rounds.push_back({wordOf(surface.maker, roundTurn), count[surface.maker]++, circle->centre, circle->radius});
    return rounds;
}

std::vector<Feature_s> rimsOf(int part, const drCoordinateSystem_s& view) {
    std::vector<Feature_s> rims;
    std::map<std::string, size_t> count;
    for (const Curved_s& surface : curvedSurfacesOf(part, view)) {
        size_t& index = count[surface.maker];
        if (!surface.isHole || index + 4 > firstTurn) continue;
        const Vector_c &low = surface.box.min, &high = surface.box.max, middle = (low + high) / 2;
        const std::array<Vector_c, 4> sides{{{low.x, middle.y, 0}, {high.x, middle.y, 0}, {middle.x, low.y, 0}, {middle.x, high.y, 0}}};
        for (const Vector_c& p : surface.isEdgeOn ? sides : cornersOf(surface.box))
            rims.push_back({part, wordOf(surface.maker, index++), p});
    }
    return rims;
}

namespace {
using Rims_t = std::vector<std::vector<Vector_c>>;
// The walls of a part that one bolt goes through: from where to where, along the bolt.
std::vector<std::pair<double, double>> wallsAt(const model::BoltPlace_s& bolt, const Rims_t& rims) {
    const Vector_c axis = geometry::Normalised(bolt.axis);
    const double reach = (bolt.hole + std::hypot(bolt.slotX, bolt.slotY)) * 0.6;
    std::vector<std::pair<double, double>> pieces, walls;
    for (const std::vector<Vector_c>& rim : rims) {
        std::vector<double> along;
        for (const Vector_c& p : rim)
            if (geometry::Length(geometry::Cross(p - bolt.at, axis)) < reach) along.push_back(geometry::Dot(p - bolt.at, axis));
        if (along.size() == rim.size()) pieces.emplace_back(std::ranges::min(along), std::ranges::max(along));
    }
    std::ranges::sort(pieces);
    for (const auto& [from, to] : pieces)
        if (walls.empty() || from > walls.back().second + same)
            walls.emplace_back(from, to);
        else
            walls.back().second = std::max(walls.back().second, to);
    return walls;
}

// A hole that leans is drilled where it is in the middle of the wall, as NC files have it: of the one in front, or near its group.
Vector_c drilledAt(const model::BoltPlace_s& bolt, const Rims_t& rims) {
    const Vector_c axis = geometry::Normalised(bolt.axis);
    const auto walls = leansIn(axis) ? wallsAt(bolt, rims) : std::vector<std::pair<double, double>>();
    if (walls.empty()) return bolt.at;
    const auto middle = [](const std::pair<double, double>& wall) { return (wall.first + wall.second) / 2; };
    constexpr double edgeOn = 0.1;
    if (std::abs(axis.z) > edgeOn) return bolt.at + axis * middle(axis.z > 0 ? walls.back() : walls.front());
    const auto away = [&](const std::pair<double, double>& wall) { return std::abs(middle(wall)); };
    return bolt.at + axis * middle(*std::ranges::min_element(walls, {}, away));
}
}  // namespace

bool leansIn(const Vector_c& axis) {
    constexpr double square = 1e-5;
    const Vector_c way = geometry::Normalised(axis);
    return std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) < 1 - square &&
           boolOption("QZ_BOLTS_PERPENDICULAR_TO_PART_PLANE_IN_NC");
}

std::vector<Holes_s> holesOf(const std::vector<int>& parts, const drCoordinateSystem_s& view) {
    const geoTransformation_t system = systemOf(view);
    std::map<int, std::vector<Vector_c>> rims;    // by bolt group
    std::map<int, std::pair<int, Rims_t>> first;  // the same, of the first part that has it
    for (const int part : parts) {
        const solids::Solid_t solid = state().modelLibrary->GetBolts(part).empty() ? nullptr : solidOf(part, solids::ModeUsual);
        if (!solid) continue;
        for (const solids::Loop_s& loop : solid->loops)
            if (const std::string& name = solid->faces[loop.face].name; name.starts_with('h')) {
                const int bolts = std::atoi(name.c_str() + 1);
                std::vector<Vector_c> rim;
                for (const int vertex : loop.vertices) rim.push_back(geometry::TransformPoint(system.toLocal, solid->vertices[vertex]));
                std::ranges::copy(rim, std::back_inserter(rims[bolts]));
                if (auto& [owner, its] = first.try_emplace(bolts, part, Rims_t()).first->second; owner == part) its.push_back(rim);
            }
    }
    std::vector<Holes_s> groups;
    const geometry::SystemScope scope(system);
    for (const auto& [bolts, rim] : rims) {
        Holes_s holes;
        holes.bolts = bolts;
        for (const Vector_c& p : rim) holes.box.Add(p);
        int word = FIRST_BOLT - 1;
        for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(bolts)) {
            ++word;
            const Vector_c axis = geometry::Normalised(bolt.axis);
            const double reach = (bolt.hole + std::hypot(bolt.slotX, bolt.slotY)) * 0.6;
            if (std::ranges::none_of(rim, [&](const Vector_c& p) { return geometry::Length(geometry::Cross(p - bolt.at, axis)) < reach; }))
                continue;
            const Vector_c at = drilledAt(bolt, first.at(bolts).second);
            holes.centres.push_back({bolts, word, {at.x, at.y, 0}});
            holes.axis = axis;
            holes.facing = std::abs(axis.z);
            holes.diameter = bolt.hole;
        }
        if (!holes.centres.empty()) groups.push_back(holes);
    }
    return groups;
}

namespace {
// How many walls of the part one bolt goes through: two where it holds both flanges.
int countWalls(int part, int bolts) {
    const solids::Solid_t solid = solidOf(part, solids::ModeUsual);
    if (!solid) return 0;
    Rims_t rims;
    for (const solids::Loop_s& loop : solid->loops)
        if (const std::string& name = solid->faces[size_t(loop.face)].name; name.starts_with('h') && std::atoi(name.c_str() + 1) == bolts)
            for (std::vector<Vector_c>& rim = rims.emplace_back(); const int vertex : loop.vertices)
                rim.push_back(solid->vertices[size_t(vertex)]);
    const geometry::SystemScope global{geoTransformation_t()};
    size_t most = 0;
    for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(bolts)) most = std::max(most, wallsAt(bolt, rims).size());
    return int(most);
}
int wallsAt(int part, int bolts) {  // kept: the mark of the holes asks each time when another one looks for its place
    static std::pair<uint64_t, std::map<std::array<unsigned, 4>, int>> known;  // of one revision of the model
    if (known.first != model().Revision()) known = {model().Revision(), {}};
    const std::array key{unsigned(part), unsigned(bolts), unsigned(solids::GetSelectedShape()), unsigned(straightened(part))};
    const auto [found, isNew] = known.second.try_emplace(key, 0);
    if (isNew) found->second = countWalls(part, bolts);
    return found->second;
}
}  // namespace

namespace {
constexpr int oversized = 1;  // a type of slots
bool hasSlotsIn(const db_bolt_s& bolts, const std::vector<int>& parts) {
    for (size_t i = 0; i < bolts.parts.size() && i < 31; ++i)
        if ((bolts.slots >> i & 1) && std::ranges::count(parts, bolts.parts[i])) return true;
    return false;
}
}  // namespace

bool isSlottedIn(const db_bolt_s& bolts, const std::vector<int>& parts) {
    return bolts.slotType != oversized && bolts.slotX + bolts.slotY > 0 && hasSlotsIn(bolts, parts);
}

double widenedIn(const db_bolt_s& bolts, const std::vector<int>& parts) {
    return bolts.slotType == oversized && hasSlotsIn(bolts, parts) ? bolts.slotX : 0;
}

bool isStud(int bolts) {
    const auto* record = model().Get<db_bolt_s>(bolts);
    return record && state().bolts && state().bolts->IsStudStandard(record->standard);
}

std::vector<Holes_s> studsOf(const std::vector<int>& objects, const drCoordinateSystem_s& view) {
    std::vector<Holes_s> groups;
    const geometry::SystemScope scope(systemOf(view));
    for (const int object : objects) {
        if (!isStud(object)) continue;
        Holes_s studs;
        studs.bolts = object;
        for (const model::BoltPlace_s& stud : state().modelLibrary->GetBoltPositions(object)) {
            studs.centres.push_back({object, FIRST_BOLT + int(studs.centres.size()), {stud.at.x, stud.at.y, 0}});
            studs.box.Add(stud.at);
            studs.axis = geometry::Normalised(stud.axis);
            studs.diameter = stud.hole;
        }
        studs.facing = std::abs(studs.axis.z);
        if (!studs.centres.empty()) groups.push_back(studs);
    }
    return groups;
}

namespace {
const std::vector<Holes_s>& holesIn(const drView_s& view) {  // kept: each group and each part with holes asks for those of all views
    struct Known_s {
        uint64_t model = ~uint64_t(0);
        int shape = 0;
        std::vector<int> parts, studs;
        drCoordinateSystem_s system;
        std::vector<Holes_s> holes;
    };
    static std::map<int, Known_s> views;  // by identifier
    Known_s& known = views[view.id];
    const std::vector<int> parts = partsIn(view);
    std::vector<int> studs;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* shown = state().current->store.Get<drPart_s>(id);
            shown && shown->kind == GR_K_BOLT && !shown->neighbour && isStud(shown->model))
            studs.push_back(shown->model);
    const int shape = solids::GetSelectedShape();
    if (known.model == model().Revision() && known.shape == shape && known.parts == parts && known.studs == studs &&
        known.system == view.system)
        return known.holes;
    known = {model().Revision(), shape, parts, studs, view.system, holesOf(parts, view.system)};
    std::ranges::copy(studsOf(studs, view.system), std::back_inserter(known.holes));
    return known.holes;
}
}  // namespace

std::vector<Holes_s> holesAndStudsIn(const drView_s& view) { return holesIn(view); }

namespace {
constexpr double leastFacing = 0.1;  // of holes that a view shows from above more than from aside
}

std::vector<Sink_s> countersinksOf(int bolts, int part, const drCoordinateSystem_s& view) {
    std::vector<Sink_s> sinks;
    const auto* record = model().Get<db_bolt_s>(bolts);
    model::Hole_s hole;
    if (!record || !state().modelLibrary->GetHole(bolts, part, hole) || !hole.countersunk) return sinks;
    const geoTransformation_t system = systemOf(view);
    const geometry::SystemScope scope(system);
    const std::vector<model::BoltPlace_s> places = state().modelLibrary->GetBoltPositions(bolts);
    const Vector_c axis = places.empty() ? Vector_c() : geometry::Normalised(places.front().axis);
    if (std::abs(axis.z) < leastFacing) return sinks;
    const auto add = [&](const Vector_c& at) { sinks.push_back({{at.x, at.y, 0}, axis, hole.countersink[0]}); };
    if (isFlat(part)) {
        for (const model::BoltPlace_s& place : places) {  // one of its legs has the head
            const Vector_c way = geometry::Normalised(place.axis), head = place.at + way * place.front;
            std::vector<Vector_c> crossings;
            if (solids::IntersectLine(plainSolid(part), head - way, head + way, crossings)) add(head);
        }
        return sinks;
    }
    for (const Vector_c& head : model::objects::HeadsOn(*record, part)) add(geometry::TransformPoint(system.toLocal, head));
    return sinks;
}

namespace {
std::string sinkText(int bolts, const std::vector<int>& parts, const drCoordinateSystem_s& view) {
    for (const int part : parts)
        if (const std::vector<Sink_s> sinks = countersinksOf(bolts, part, view); !sinks.empty())
            return ", " + callbacks().GetLabelString(sinks.front().IsInFront() ? "albl_countersunk" : "albl_countersunk_from_behind") +
                   " Ø" + lengthText(std::round(sinks.front().diameter * 10) / 10) + "x90°";
    return {};
}

// Of the face through which a bolt enters the part, at any length of the bolt; nothing beside the part
std::optional<Vector_c> faceAt(int part, const model::BoltPlace_s& bolt) {
    const Vector_c way = geometry::Normalised(bolt.axis),
                   aside = geometry::Normalised(geometry::Cross(way, std::abs(way.x) < 0.7 ? Vector_c{1, 0, 0} : Vector_c{0, 1, 0}));
    constexpr double far = 1e4, beside = 0.5;
    const auto nearestTo = [&](const Vector_c& at) -> std::optional<Vector_c> {
        std::vector<Vector_c> crossings;
        solids::IntersectLine(plainSolid(part), at - way * far, at + way * far, crossings);
        const auto found = std::ranges::min_element(crossings, {}, [&](const Vector_c& p) { return geometry::Distance(p, at); });
        return found == crossings.end() ? std::nullopt : std::optional(*found);
    };
    const auto a = nearestTo(bolt.at);
    if (!a) return {};
    const auto b = nearestTo(*a + aside * beside), c = nearestTo(*a + geometry::Cross(way, aside) * beside);  // not on the other face
    if (!b || !c) return {};
    return geometry::Normalised(geometry::Cross(*b - *a, *c - *a));
}

// Nobody expects a drill that doesn't stand square on a straight bar or plate.
std::string slantText(const db_bolt_s& record, int bolts, const std::vector<int>& parts) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<model::BoltPlace_s> places = state().modelLibrary->GetBoltPositions(bolts);
    for (const int part : parts) {
        const auto* shape = model().Get<db_part_s>(part);
        Vector_c p[3];
        if (places.empty() || !shape || !shape->contour.empty() || !std::ranges::count(record.parts, part) ||
            !state().modelLibrary->GetCoordinateSystem(part, p))
            continue;
        const Vector_c way = geometry::Normalised(places.front().axis), axis = geometry::Normalised(p[1] - p[0]);
        const double along = geometry::Dot(way, axis);
        if (std::abs(along) >= 0.9) continue;
        const std::optional<Vector_c> face = faceAt(part, places.front());  // of a tapered beam, it leans against the axis
        const double lean = face ? geometry::Dot(*face, axis) * (geometry::Dot(*face, way) < 0 ? -1 : 1) : 0;
        const double slant = std::abs(std::asin(along) - std::asin(lean)) * 180 / std::numbers::pi;
        const double unseen = shape->radius != 0 ? 3 : 1;  // the solid of a rolled beam has flats
        if (slant > unseen) return ", " + callbacks().GetLabelString("albl_drilled_at") + tools::FormatText(" %.1f°", 90 - slant);
    }
    return {};
}

// Only the wall behind another one of the same part has them.
bool lieBehindAWall(const Holes_s& holes, const std::vector<int>& parts, const drCoordinateSystem_s& view) {
    if (holes.facing < 0.99) return false;
    const geometry::SystemScope scope(systemOf(view));
    const Vector_c& centre = holes.centres.front().point;
    constexpr double far = 1e5;
    return std::ranges::any_of(parts, [&](int part) {
        std::vector<Vector_c> crossings;
        const double top = holes.box.max.z + 0.1;
        return solids::IntersectLine(solidOf(part, solids::ModeUsual), {centre.x, centre.y, top}, {centre.x, centre.y, top + far},
                                     crossings);
    });
}
}  // namespace

std::string holeText(int bolts, int world) {
    const drView_s* view = state().current ? state().current->View(world) : nullptr;
    const auto* record = model().Get<db_bolt_s>(bolts);
    if (!view || !record || isStud(bolts)) return {};
    std::vector<int> parts = partsIn(*view);
    std::erase_if(parts, [&](int part) { return !std::ranges::count(record->parts, part); });
    const bool slotted = isSlottedIn(*record, parts);
    for (const Holes_s& holes : holesIn(*view)) {
        if (holes.bolts != bolts) continue;
        const int count = static_cast<int>(holes.centres.size());
        const bool isTwofold = std::ranges::any_of(parts, [bolts](int part) { return wallsAt(part, bolts) > 1; });
        const char* const side = isTwofold                                    ? "albl_on_both_sides"
                                 : lieBehindAWall(holes, parts, view->system) ? "albl_on_the_far_side"
                                                                              : nullptr;
        const std::string where =
            (side ? ' ' + callbacks().GetLabelString(side) : "") + slantText(*record, bolts, parts) + sinkText(bolts, parts, view->system);
        return std::to_string(count) + ' ' +
               (slotted ? slotSize(*record, holes.diameter) : "Ø" + lengthText(holes.diameter + widenedIn(*record, parts))) + where;
    }
    return {};
}

std::vector<int> partsIn(const drView_s& view) {
    std::vector<int> parts;
    if (!state().modelLibrary) return parts;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* part = state().current->store.Get<drPart_s>(id); part && !part->neighbour && part->kind == GR_K_PART)
            parts.push_back(part->model);
    const model::store::Object_s* row = model().Find(view.part_id);
    const int main = row && row->type == DB_ASSEMBLY ? state().modelLibrary->GetMainPart(view.part_id) : view.part_id;
    std::ranges::stable_partition(parts, [main](int part) { return part == main; });
    return parts;
}

bool isBestView(const drView_s& view, const std::function<double(const drView_s&)>& score) {
    int best = 0;
    double highest = unseen;
    for (const int id : all().GetViews()) {
        const drView_s* other = state().current->ViewById(id);
        if (!other || other->part_id != view.part_id || other->view_type == GR_V_3D) continue;
        if (!view.part_id && id != view.id) continue;                  // views of the model know nothing of each other
        if ((other->flags ^ view.flags) & DR_VIEW_UNFOLDED) continue;  // nor does a flat pattern of the bent part
        if (const double own = score(*other); own != unseen && (!best || own > highest + 1)) {
            best = id;
            highest = own;
        }
    }
    return best == view.id;
}

double scoreIn(const drView_s& view, const geometry::Extrema_c& box, double clearness) {
    if (cutsOut(view)) {
        geometry::Extrema_c room = view.box;
        room.Grow(same);
        if (!room.Contains(box.min) || !room.Contains(box.max)) return unseen;
    }
    const std::vector<int> parts = partsIn(view);
    const auto arch = parts.empty() ? std::nullopt : axisAt(parts.front(), view.system, (box.min + box.max) / 2, &Vector_c::z);
    return std::round(clearness) * 1e6 - ((arch ? arch->z : view.box.max.z) - box.max.z);  // the face in which it is lies low on its flank
}

bool isBestViewOfCut(const drView_s& view, int part, const std::string& cut) {
    return isBestView(view, [&](const drView_s& other) {
        const std::vector<Cut_s> cuts = cutsOf(part, other.system);
        const auto seen = std::ranges::find(cuts, cut, &Cut_s::name);
        return seen == cuts.end() ? unseen : scoreIn(other, seen->box, seen->edgeOn);
    });
}

double scoreOfHoles(const drView_s& view, int bolts) {
    for (const Holes_s& holes : holesIn(view))
        if (holes.bolts == bolts) return scoreIn(view, holes.box, holes.facing * 100);
    return unseen;
}

// A row of equal plates on a beam has one section. The holes of the others would show from their edge alone.
static bool areToldByEqualPlate(const drView_s& view, int bolts) {
    constexpr double edgeOn = 0.5, level = 1;
    const std::vector<Holes_s> shown = holesIn(view);
    const auto own = std::ranges::find(shown, bolts, &Holes_s::bolts);
    if (own == shown.end() || own->facing > edgeOn) return false;
    const std::vector<int> parts = partsIn(view);
    const auto plateOf = [&](int group) {  // its mark; of bolts in the main part none
        const std::vector<int> held = state().modelLibrary->GetConnection(group).parts;
        const auto plate = std::ranges::find_if(held, [&](int part) { return std::ranges::count(parts, part) != 0; });
        return plate == held.end() || std::ranges::count(held, parts.front()) ? std::string() : all().GetPositionText(*plate, 2);
    };
    const std::string plate = plateOf(bolts);
    return !plate.empty() && std::ranges::any_of(shown, [&](const Holes_s& other) {
        const bool isAsHigh = std::abs(other.box.min.y - own->box.min.y) < level && std::abs(other.box.max.y - own->box.max.y) < level;
        return other.bolts != bolts && isAsHigh && plateOf(other.bolts) == plate &&
               !isBestView(view, [&other](const drView_s& seen) { return scoreOfHoles(seen, other.bolts); });
    });
}

bool isBestViewOfHoles(const drView_s& view, int bolts) {
    return !hasFlatPattern(view) && isBestView(view, [bolts](const drView_s& other) { return scoreOfHoles(other, bolts); }) &&
           !areToldByEqualPlate(view, bolts);
}

void tieToOwnCuts(const drView_s& view) {
    const auto isCut = [](int word) { return word >= FIRST_CUT_CORNER; };
    const auto cornerOf = [](int word) { return (word - FIRST_CUT_CORNER) % cornersOfACut; };
    std::map<int, std::vector<Feature_s>> places;  // by part
    const auto placesOf = [&](int part) -> const std::vector<Feature_s>& {
        const auto [known, isNew] = places.try_emplace(part);
        if (isNew && model().Get<db_part_s>(part)) {
            known->second = featuresOf(part, view);
            for (const Turn_s& turn : turnsOf(part, view.system)) known->second.push_back({part, turn.word, turn.points.front()});
            for (const Round_s& round : roundsOf(part, view.system)) known->second.push_back({part, round.word, round.centre});
            std::ranges::copy(rimsOf(part, view.system), std::back_inserter(known->second));
        }
        return known->second;
    };
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        for (size_t i = 0; i < std::min(d.objects.size(), d.bases.size()); ++i) {
            if (!isCut(d.bases[i].word)) continue;
            std::vector<Feature_s> alike = placesOf(d.objects[i]);
            std::erase_if(alike, [&](const Feature_s& f) { return !isCut(f.word) || cornerOf(f.word) != cornerOf(d.bases[i].word); });
            if (std::ranges::count(alike, d.bases[i].word, &Feature_s::word)) continue;
            if (const Feature_s own = nearestOf(alike, i < d.points.size() ? d.points[i] : d.centre, 1e9); own.object)
                d.bases[i].word = own.word;
        }
        state().current->store.Update(d);
    }
}

}  // namespace drawings
