#include "fabrication/nc/nc_holes.h"

#include <cmath>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/store/store.h"
#include "fabrication/nc/nc_log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "voluma/query_interface.h"

using geometry::Distance, geometry::Dot, geometry::Length;

struct ncBoltHoles_c::Hole_s {
    char face, reference;
    double x, y, diameter;
    bool isMark = false, isSlotted = false;
    double width = 0, height = 0, angle = 0;  // of a slot: how much longer it is along the angle and across it
    int bolt = 0;
};

namespace {

constexpr double reachOfHoles = 100;  // from a bolt's place, as the solids are cut

char referenceOf(int plane) { return plane == 1 ? 'u' : plane == 2 ? 'o' : 's'; }

double rounded(double diameter) {
    double step = optOptions_c::Get().GetDouble("QZ_CNC_HOLE_DIAMETER_ROUNDING");
    if (step <= 0) step = 0.00001;
    return std::floor(diameter / step + 0.5) * step;
}

// The faces that a hole along y or z is drilled from: one for each wall of the profile that it goes through.
std::string facesOf(const ncPart_t& part, const Vector_c& axis, const std::vector<Vector_c>& crossings) {
    const char code = part.code[0];
    const bool isHollow = part.code == "RO" || code == 'M' || code == 'C', isAcross = std::abs(axis.z) > std::abs(axis.y);
    if (isAcross && !isHollow) return "v";
    if (!isAcross && code == 'L') return "u";
    if (!isAcross && (code == 'T' || code == 'B' || part.code == "RU")) return "o";
    const auto place = isAcross ? &Vector_c::z : &Vector_c::y;
    const double middle = (part.box.min.*place + part.box.max.*place) / 2;
    bool isAbove = false, isBelow = false;
    for (size_t i = 0; i + 1 < crossings.size(); i += 2)
        ((crossings[i].*place + crossings[i + 1].*place) / 2 > middle ? isAbove : isBelow) = true;
    return std::string(isAbove ? isAcross ? "v" : "o" : "") + (isBelow ? isAcross ? "h" : "u" : "");
}

// Where the holes of a bolt group are in a part that was laid flat: each is a ring of faces named after the group.
std::vector<std::pair<Vector_c, Vector_c>> flatHoles(const ncPart_t& part, int bolt) {  // centre and axis
    const int shape = models().MakeUnfolded(part.id), before = solids::GetSelectedShape();
    models().SelectShape(shape);
    const solids::SolidMode mode(solids::ModeUsual);
    const solids::Solid_t solid = solids::Transform(solids::GetQueryInterface()->sol_create(part.id, -1), part.system.toLocal);
    models().SelectShape(before);
    models().ReleaseShape(shape);
    std::vector<std::pair<Vector_c, Vector_c>> holes;
    if (!solid) return holes;
    std::vector<std::set<int>> rings;
    for (const solids::Face_s& face : solid->faces) {
        if (face.name != "h" + std::to_string(bolt)) continue;
        std::set<int> ring;
        for (int i = 0; i < face.loopCount; ++i)
            for (const int vertex : solid->loops[size_t(face.firstLoop + i)].vertices) ring.insert(vertex);
        for (size_t i = 0; i < rings.size();) {
            if (std::ranges::none_of(rings[i], [&](int vertex) { return ring.contains(vertex); })) {
                ++i;
                continue;
            }
            ring.merge(rings[i]);
            rings.erase(rings.begin() + ptrdiff_t(i));
        }
        rings.push_back(std::move(ring));
    }
    for (const std::set<int>& ring : rings) {
        geometry::Extrema_c box;
        for (const int vertex : ring) box.Add(solid->vertices[size_t(vertex)]);
        const Vector_c size = box.max - box.min;
        // Along its axis the ring has corners on its two rims only.
        const auto isAxis = [&](auto place) {
            return std::ranges::all_of(ring, [&](int vertex) {
                const double at = solid->vertices[size_t(vertex)].*place;
                return at - box.min.*place < 0.02 || box.max.*place - at < 0.02;
            });
        };
        if (Length(size) < 0.1) continue;
        holes.emplace_back((box.min + box.max) / 2, isAxis(&Vector_c::z)   ? Vector_c{0, 0, 1}
                                                    : isAxis(&Vector_c::y) ? Vector_c{0, 1, 0}
                                                                           : Vector_c{1, 0, 0});
    }
    return holes;
}

}  // namespace

void ncBoltHoles_c::Collect(const ncPart_t& part, bool includeStuds) {
    lines.clear(), records.clear();
    const db_part_s* record = model::store::Db().Get<db_part_s>(part.id);
    const geometry::SystemScope scope{geoTransformation_t()};
    for (const int id : models().GetBolts(part.id)) {
        const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(id);
        if (!bolt) continue;
        const bool isStud = catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt->standard);
        if (isStud && !includeStuds) continue;
        const geoMatrix4x3_t group = model::objects::BoltSystem(*bolt).toGlobal;
        const auto direction = [&](const Vector_c& d) {
            return geometry::TransformDirection(part.system.toLocal, geometry::TransformDirection(group, d));
        };
        const Vector_c groupAxis = direction({0, 0, 1}), along = direction({1, 0, 0});
        const double reach = std::max({bolt->cutLength, bolt->perfLength, reachOfHoles});

        std::vector<std::pair<Vector_c, Vector_c>> places;
        if (part.isUnfolded)
            places = flatHoles(part, id);
        else
            for (const Vector_c& at : model::objects::BoltPoints(*bolt))
                places.emplace_back(geometry::TransformPoint(part.system.toLocal, at), groupAxis);

        model::Hole_s hole;
        models().GetHole(id, part.id, hole);
        double diameter = hole.diameter > 0.1 ? hole.diameter : bolt->hole;
        const bool isOversized = hole.slotted && bolt->slotType == 1, isSlotted = hole.slotted && !isOversized;
        if (isOversized) diameter += bolt->slotX;
        const bool isTurned = models().AreSlotSizesSwapped(id, part.id);

        for (const auto& [at, axis] : places) {
            std::vector<Vector_c> crossings;
            solids::IntersectLine(part.solid, at - axis * reach, at + axis * reach, crossings);
            if (crossings.size() < 2 && !isStud) continue;  // it misses this part
            if (std::max(std::abs(axis.y), std::abs(axis.z)) < 0.9998) {
                NcLogFault(tools::FormatText("a hole of bolt %d is not square to a face and is missing", id));
                continue;
            }
            for (const char face : isStud ? std::string(std::abs(axis.z) > 0.5 ? "v" : "o") : facesOf(part, axis, crossings)) {
                const bool isWeb = face == 'v' || face == 'h';
                Hole_s one{face,
                           referenceOf(record ? record->place.plane : 0),
                           at.x - part.box.min.x,
                           isWeb ? at.y - part.box.min.y : at.z - part.box.min.z,
                           rounded(diameter),
                           isStud,
                           isSlotted};
                if (isSlotted) {
                    if (part.isUnfolded) {
                        NcLogFault(tools::FormatText("slots of bolt %d are missing on the unfolded part", id));
                        break;
                    }
                    one.width = isTurned ? bolt->slotY : bolt->slotX;
                    one.height = isTurned ? bolt->slotX : bolt->slotY;
                    one.angle = std::atan2(isWeb ? along.y : along.z, along.x) * 180 / M_PI;
                }
                AddHoleLine(one);
            }
        }
    }
}

void ncBoltHoles_c::AddHoleLine(const Hole_s& hole) {
    const auto clean = [](double value) { return std::abs(value) < 0.001 ? 0 : NcRound(value, 5); };
    if (hole.isMark) {
        records.push_back({hole.face, hole.x, hole.y, 20});
        lines.push_back(tools::FormatText("  %c  %9.2f%c %9.2fm %9.2f\n", hole.face, clean(hole.x), hole.reference, clean(hole.y), 0.0));
        return;
    }
    if (!hole.isSlotted) {
        records.push_back({hole.face, hole.x, hole.y, hole.diameter, hole.bolt, hole.diameter});
        lines.push_back(
            tools::FormatText("  %c  %9.2f%c %9.2f  %9.2f\n", hole.face, clean(hole.x), hole.reference, clean(hole.y), hole.diameter));
        return;
    }
    // A slot is told from the centre of its lowest corner: it reaches on by width along the angle and by height across it. The angle is
    // brought to 0 up to 90 degrees.
    double angle = std::fmod(std::fmod(NcRound(hole.angle, 4), 180) + 180, 180), width = hole.width, height = hole.height;
    if (angle >= 90) angle -= 90, std::swap(width, height);
    const double c = std::cos(angle * M_PI / 180), s = std::sin(angle * M_PI / 180);
    const double x = hole.x - (c * width - s * height) / 2, y = hole.y - (s * width + c * height) / 2;
    records.push_back({hole.face, x, y, width + hole.diameter, hole.bolt, hole.diameter});
    lines.push_back(tools::FormatText("  %c  %9.2f%c %9.2f  %9.2f %9.2fl %9.2f %9.2f %9.2f\n", hole.face, clean(x), hole.reference,
                                      clean(y), hole.diameter, 0.0, width, height, angle));
}

bool ncBoltHoles_c::AddHoles(const std::vector<Vector_c>& places, double radius, char face, char reference) {
    for (const Vector_c& p : places)
        lines.push_back(tools::FormatText("  %c  %9.2f%c %9.2f  %9.2f\n", face, p.x, reference, p.y, radius * 2));
    return !places.empty();
}

void ncBoltHoles_c::AddMark(char face, char reference, double x, double y) {
    Hole_s mark{face, reference, x, y, 0, true};
    AddHoleLine(mark);
}

std::string ncBoltHoles_c::Write() const {
    std::vector<std::string> sorted = lines;
    std::ranges::sort(sorted);
    std::string text;
    char face = 0;
    for (const std::string& line : sorted) {
        if (line[2] != face) text += "BO\n";
        face = line[2];
        text += line;
    }
    return text;
}
