#include "fabrication/nc/nc_holes.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/solid_source.h"
#include "corpa/store/store.h"
#include "fabrication/nc/nc_faces.h"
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
    double sink[2] = {};  // diameter and depth of a countersink on this face
};

namespace {

constexpr double mostSkew = 0.9;  // cosine to the face's normal; a drill can't follow a hole that leans more

char referenceOf(int plane) { return plane == 1 ? 'u' : plane == 2 ? 'o' : 's'; }

double rounded(double diameter) {
    double step = optOptions_c::Get().GetDouble("QZ_CNC_HOLE_DIAMETER_ROUNDING");
    if (step <= 0) step = 0.00001;
    return std::floor(diameter / step + 0.5) * step;
}

struct Place_s {  // of a hole in the part's system
    Vector_c at, axis, along;
    double width = 0, height = 0;  // of a slot: how much longer it is along and across
    std::optional<double> head;    // how far up the axis the bolt's head lies on this part
};
struct Drilling_s {
    char face;
    Vector_c at;     // in the middle of the wall
    double top = 0;  // how far up the axis the wall ends
};

char faceTowards(const Vector_c& axis) { return std::abs(axis.z) > std::abs(axis.y) ? (axis.z > 0 ? 'v' : 'h') : axis.y > 0 ? 'o' : 'u'; }

// The faces that a hole along y or z is drilled from: one for each wall of the profile that it goes through.
std::vector<Drilling_s> drillingsOf(const ncPart_t& part, const Place_s& place, const model::objects::HoleReach_s& reach, bool hasBack) {
    const geometry::Extrema_c& box = part.box;
    const Vector_c &at = place.at, &axis = place.axis;
    const double far = Distance(box.min, box.max) + Distance(at, (box.min + box.max) / 2);
    std::vector<Vector_c> crossings;
    solids::IntersectLine(part.solid, at - axis * far, at + axis * far, crossings);
    const char code = part.code[0];
    const bool isAcross = std::abs(axis.z) > std::abs(axis.y);
    const auto height = isAcross ? &Vector_c::z : &Vector_c::y;
    const double middle = (box.min.*height + box.max.*height) / 2;
    std::optional<Drilling_s> above, below, nearest;
    double least = 0;
    for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
        const double from = std::max(Dot(crossings[i] - at, axis), reach.low), to = std::min(Dot(crossings[i + 1] - at, axis), reach.high);
        if (to - from < 0.01) continue;  // the bolt doesn't get there
        const Vector_c wall = at + axis * ((from + to) / 2);
        // Above the web, material goes on below the flange. A hole that leans may pass the web between the flanges, too.
        const double top = std::max((at + axis * from).*height, (at + axis * to).*height);
        if (wall.*height > middle || top > box.max.*height - 0.1) {
            if (!above || wall.*height > above->at.*height) above = {isAcross ? 'v' : 'o', wall, to};
        } else if (!below || wall.*height < below->at.*height) {
            below = {isAcross ? 'h' : 'u', wall, to};
        }
        const double off = std::max({from, -to, 0.0});
        if (!nearest || off < least) {
            nearest = {'v', wall, to};
            least = off;
        }
    }
    std::vector<Drilling_s> found;
    if (!nearest) return found;
    const bool isOneSided = isAcross ? !hasBack : code == 'L' || code == 'T' || code == 'B' || part.code == "RU";
    if (isOneSided) {
        nearest->face = isAcross ? 'v' : code == 'L' ? 'u' : 'o';
        found.push_back(*nearest);
    } else {
        if (above) found.push_back(*above);
        if (below) found.push_back(*below);
    }
    return found;
}

// Where they come to lie on a part that is bent later; all in the model's system. A bolt may go through several of its legs.
std::vector<Place_s> laidFlat(const ncPart_t& part, const std::vector<Place_s>& places, double diameter, double reach) {
    std::vector<solids::Cut_s> holes;
    for (const Place_s& place : places) {
        solids::Cut_s& hole = holes.emplace_back();
        hole.kind = solids::Cut_s::Hole;
        hole.source = int(holes.size()) - 1;
        hole.size = diameter;
        hole.slotX = place.width;
        hole.slotY = place.height;
        hole.p[0] = place.at - place.axis * reach;
        hole.p[1] = place.at + place.axis * reach;
        hole.p[2] = hole.p[0] + place.along;
    }
    std::vector<Place_s> flat;
    for (const solids::Cut_s& hole : model::objects::HolesOnFlatPart(part.id, std::move(holes))) {
        Place_s& place = flat.emplace_back(places[size_t(hole.source)]);
        place.at = (hole.p[0] + hole.p[1]) / 2;
        place.axis = geometry::Normalised(hole.p[1] - hole.p[0]);
        place.along = geometry::Normalised(hole.p[2] - hole.p[0]);
    }
    return flat;
}

// Cosine between a hole and the surface that it goes through. The flanges of a tapered part lie aslant, and so do the holes square to them.
double straightnessOf(const ncPart_t& part, const Vector_c& axis) {
    double straight = std::max(std::abs(axis.y), std::abs(axis.z));
    if (!part.isTapered) return straight;
    for (const solids::Face_s& one : part.solid->faces)
        if (!one.name.starts_with('c')) straight = std::max(straight, std::abs(Dot(one.normal, axis)));
    return straight;
}

// What the holes of one bolt group have in common.
struct Group_s {
    const db_bolt_s& bolt;
    const bool isStud;
    model::Hole_s hole;
    double diameter = 0;
    bool isSlotted = false, isSunk = false;  // isSunk: by the machine, which can't sink a slot
    const bool hasBack;                      // the part has another wall behind its front, which is drilled from there

    Group_s(const ncPart_t& part, const db_bolt_s& bolt, bool isStud)
        : bolt(bolt), isStud(isStud), hasBack(part.profile.IsTube() || (part.code != "B" && NcFace(part, 'h'))) {
        models().GetHole(bolt.id, part.id, hole);
        const bool isOversized = hole.slotted && bolt.slotType == 1;
        isSlotted = hole.slotted && !isOversized;
        isSunk = hole.countersunk && !isSlotted;
        diameter = (hole.diameter > 0.1 ? hole.diameter : bolt.hole) + (isOversized ? bolt.slotX : 0);
    }

    std::vector<Place_s> Places(const ncPart_t& part) const {
        const geoMatrix4x3_t group = model::objects::BoltSystem(bolt).toGlobal;
        const Vector_c axis = geometry::TransformDirection(group, {0, 0, 1}), along = geometry::TransformDirection(group, {1, 0, 0});
        const bool isTurned = models().AreSlotSizesSwapped(bolt.id, part.id);
        const double width = isTurned ? bolt.slotY : bolt.slotX, height = isTurned ? bolt.slotX : bolt.slotY;
        const std::vector<Vector_c> heads = hole.countersunk ? model::objects::HeadsOn(bolt, part.id) : std::vector<Vector_c>();
        std::vector<Place_s> places;
        for (const Vector_c& at : model::objects::BoltPoints(bolt)) {
            Place_s& place = places.emplace_back(Place_s{at, axis, along, width, height, {}});
            for (const Vector_c& head : heads)
                if (Length(geometry::Cross(head - at, axis)) < 0.01) place.head = Dot(head - at, axis);
        }
        constexpr double footOfStud = 1;
        if (part.isUnfolded || part.isBentLater)
            places = laidFlat(part, places, diameter, isStud ? footOfStud : model::objects::CutLengthOf(bolt));
        for (Place_s& place : places) {
            place.at = geometry::TransformPoint(part.system.toLocal, place.at);
            place.axis = geometry::TransformDirection(part.system.toLocal, place.axis);
            place.along = geometry::TransformDirection(part.system.toLocal, place.along);
        }
        return places;
    }

    enum Rim_e { IN_MATERIAL, ON_AN_EDGE, OUTSIDE };
    Rim_e RimOf(const ncPart_t& part, const Place_s& place) const {
        constexpr int directions = 12;
        const Vector_c across = geometry::Cross(place.axis, place.along);
        const double longer = isSlotted ? place.width / 2 : 0, wider = isSlotted ? place.height / 2 : 0;
        int inside = 0;
        for (int i = 0; i < directions; ++i) {
            const double c = std::cos((i + 0.5) * 2 * M_PI / directions), s = std::sin((i + 0.5) * 2 * M_PI / directions);
            Place_s rim = place;
            rim.at += place.along * (std::copysign(longer, c) + c * (diameter / 2 - 0.2)) +
                      across * (std::copysign(wider, s) + s * (diameter / 2 - 0.2));
            inside += !Drillings(part, rim).empty();
        }
        return inside == directions ? IN_MATERIAL : inside ? ON_AN_EDGE : OUTSIDE;
    }

    std::vector<Drilling_s> Drillings(const ncPart_t& part, const Place_s& place) const {
        const char face = faceTowards(place.axis);
        if (isStud) return {{face == 'u' && !NcFace(part, 'u') ? 'o' : face, place.at}};
        return drillingsOf(part, place, model::objects::ReachOfHole(bolt, part.solid, place.at, place.axis), hasBack);
    }
};

// Of two connections that nearly lie in one place. Where they do, both have one hole.
void tellOverlaps(std::vector<ncHoleRecord_t> holes) {
    std::erase_if(holes,
                  [](const ncHoleRecord_t& hole) { return hole.diameter <= 0 || hole.size != hole.diameter; });  // marks, slots, sinks
    if (holes.empty()) return;
    std::ranges::sort(holes, {}, [](const ncHoleRecord_t& hole) { return std::pair(hole.face, hole.x); });
    const double largest = std::ranges::max(holes, {}, &ncHoleRecord_t::size).size;
    std::set<std::pair<int, int>> told;
    for (auto a = holes.begin(); a != holes.end(); ++a)
        for (auto b = a + 1; b != holes.end() && b->face == a->face && b->x - a->x < largest; ++b) {
            const bool isFree = a->bolt == b->bolt || std::hypot(b->x - a->x, b->y - a->y) >= (a->size + b->size) / 2;
            if (!isFree && told.insert(std::minmax(a->bolt, b->bolt)).second)
                NcLogFault(tools::FormatText("holes of the bolts %d and %d run into each other", std::min(a->bolt, b->bolt),
                                             std::max(a->bolt, b->bolt)));
        }
}

}  // namespace

void ncBoltHoles_c::Collect(const ncPart_t& part, bool includeStuds) {
    lines.clear();
    records.clear();
    const geometry::SystemScope scope{geoTransformation_t()};
    for (const int id : models().GetBolts(part.id)) {
        const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(id);
        if (!bolt) continue;
        const bool isStud = catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt->standard);
        if (!isStud || includeStuds) CollectGroup(part, *bolt, isStud);
    }
    tellOverlaps(records);
}

void ncBoltHoles_c::CollectGroup(const ncPart_t& part, const db_bolt_s& bolt, bool isStud) {
    const Group_s group(part, bolt, isStud);
    const db_part_s* record = model::store::Db().Get<db_part_s>(part.id);
    const char reference = referenceOf(record ? record->place.plane : 0);
    // Holes that lean a little: where they are in the middle of the wall, or in the plane of their group
    const bool isAtMiddle = optOptions_c::Get().GetBool("QZ_BOLTS_PERPENDICULAR_TO_PART_PLANE_IN_NC");
    const std::vector<Place_s> places = group.Places(part);
    bool isSunk = false;
    double skew = 0, aside = 0;  // the latter: of one end of a hole from where it would be
    for (const Place_s& place : places) {
        const std::vector<Drilling_s> drillings = group.Drillings(part, place);
        if (!isStud && group.RimOf(part, place) == Group_s::ON_AN_EDGE)
            NcLogFault(tools::FormatText(
                drillings.empty() ? "a hole of bolt %d lies on an edge and is missing" : "a hole of bolt %d breaks through an edge",
                bolt.id));
        if (drillings.empty()) continue;  // it misses this part
        const double straight = straightnessOf(part, place.axis);
        if (!isStud && straight < mostSkew) {
            NcLogFault(tools::FormatText("a hole of bolt %d is not square to a face and is missing", bolt.id));
            continue;
        }
        const double angle = std::acos(std::min(straight, 1.0));
        skew = std::max(skew, angle * 180 / M_PI);
        const char headFace = group.isSunk && place.head ? faceTowards(place.axis) : ' ';
        for (const auto& [face, middle, top] : drillings) {
            const bool isUnderHead = place.head && std::abs(top - *place.head) < 1;
            aside = std::max(aside, std::abs(top - Dot(middle - place.at, place.axis)) * std::tan(angle));
            const Vector_c at = (isAtMiddle ? middle : place.at) - part.box.min;
            const bool isWeb = face == 'v' || face == 'h';
            Hole_s one{face, reference, at.x, isWeb ? at.y : at.z, rounded(group.diameter), isStud, group.isSlotted};
            one.bolt = bolt.id;
            if (isUnderHead && face == headFace) {
                std::ranges::copy(group.hole.countersink, one.sink);
                isSunk = true;
            }
            if (group.isSlotted) {
                one.width = place.width;
                one.height = place.height;
                one.angle = std::atan2(isWeb ? place.along.y : place.along.z, place.along.x) * 180 / M_PI;
            }
            AddHoleLine(one);
            if (isUnderHead && face == 'v' && headFace == 'h' && drillings.size() == 1) {  // a single wall, from behind
                one.face = 'h';
                one.diameter = 0;
                isSunk = true;
                std::ranges::copy(group.hole.countersink, one.sink);
                AddHoleLine(one);
            }
        }
    }
    if (group.hole.countersunk && !isSunk && !places.empty())
        NcLogFault(tools::FormatText("the countersinks of bolt %d lie %s and are missing", bolt.id,
                                     group.isSlotted ? "in slots" : "where no machine reaches"));
    constexpr double drawnTogether = 3, play = 0.25;  // degrees, and millimetres: as on a roof that falls a little, in a thin flange
    if (skew > 1 && (skew > drawnTogether || aside > play))
        NcLogFault(tools::FormatText("the holes of bolt %d are skew by %.1f degrees, but drilled square to the face", bolt.id, skew));
}

void ncBoltHoles_c::AddHoleLine(const Hole_s& hole) {
    WriteHole(hole);
    if (std::ranges::count(lines, lines.back()) < 2) return;  // else two bolt groups lie in one place
    lines.pop_back();
    records.pop_back();
}

void ncBoltHoles_c::WriteHole(const Hole_s& hole) {
    const auto clean = [](double value) { return std::abs(value) < 0.001 ? 0 : NcRound(value, 5); };
    if (hole.isMark) {
        records.push_back({hole.face, hole.x, hole.y, 20});
        lines.push_back(tools::FormatText("  %c  %9.2f%c %9.2fm %9.2f\n", hole.face, clean(hole.x), hole.reference, clean(hole.y), 0.0));
        return;
    }
    if (hole.sink[0] > 0) {
        records.push_back({hole.face, hole.x, hole.y, hole.sink[0], hole.bolt, hole.diameter});
        constexpr double angle = 90;
        std::string line = tools::FormatText("  %c  %9.2f%c %9.2fs %9.2f %9.2f  %9.2f %9.2f %9.2f\n", hole.face, clean(hole.x),
                                             hole.reference, clean(hole.y), hole.sink[0], hole.sink[1], 0.0, 0.0, angle);
        if (hole.diameter > 0)
            line += tools::FormatText("  %c  %9.2f%c %9.2f  %9.2f %9.2f\n", hole.face, clean(hole.x), hole.reference, clean(hole.y),
                                      hole.diameter, 0.0);
        lines.push_back(std::move(line));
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
    if (angle >= 90) {
        angle -= 90;
        std::swap(width, height);
    }
    const double c = std::cos(angle * M_PI / 180), s = std::sin(angle * M_PI / 180);
    const double x = hole.x - (c * width - s * height) / 2, y = hole.y - (s * width + c * height) / 2;
    records.push_back({hole.face, x, y, width + hole.diameter, hole.bolt, hole.diameter});
    lines.push_back(tools::FormatText("  %c  %9.2f%c %9.2f  %9.2f %9.2fl %9.2f %9.2f %9.2f\n", hole.face, clean(x), hole.reference,
                                      clean(y), hole.diameter, 0.0, width, height, angle));
}

bool ncBoltHoles_c::AddHoles(const std::vector<Vector_c>& places, double radius, char face, char reference) {
    for (const Vector_c& p : places) AddHoleLine({face, reference, p.x, p.y, radius * 2});  // no stamp goes over it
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
