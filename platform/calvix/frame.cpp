#include "calvix/frame.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <optional>
#include <ranges>
#include <set>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

#include "calvix/bodies.h"
#include "calvix/connectivity.h"
#include "calvix/joint_releases.h"
#include "calvix/plates.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/objects/part_forms.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "fundora/common.h"
#include "fundora/conversion.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "geometry/geo_box_index.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"
#include "indexa/profile_manager.h"

using geometry::Distance;
using geometry::Dot;

namespace analysis {

std::string lengthText(double mm) { return conversion::Format("%.0f", mm) + (conversion::get_use_imperial_units() ? "" : " mm"); }

std::string listOf(const Ids_t& parts) {
    constexpr size_t most = 20;
    std::string list;
    for (size_t i = 0; i < std::min(parts.size(), most); ++i) list += ' ' + std::to_string(parts[i]);
    return list + (parts.size() > most ? " and " + std::to_string(parts.size() - most) + " others" : "");
}

double Bar_s::Length() const { return Distance(a, b); }
Vector_c Bar_s::At(double place) const { return a + (b - a) * place; }

geometry::Extrema_c boxOf(const Bar_s& bar) {
    geometry::Extrema_c box;
    box.Add(bar.a);
    box.Add(bar.b);
    box.Grow(std::max(bar.reach, 0.0));
    return box;
}

geoBoxIndex_c boxesOf(const std::vector<Bar_s>& bars) {
    std::vector<geometry::Extrema_c> boxes;
    for (const Bar_s& bar : bars) boxes.push_back(boxOf(bar));
    return geoBoxIndex_c(std::move(boxes));
}

void placePoint(const db_analysis_part_s& part, Vector_c& p) {
    constexpr double Vector_c::*coordinates[] = {&Vector_c::x, &Vector_c::y, &Vector_c::z};
    p += part.axisOffset;
    for (size_t i = 0; i < 3; ++i)
        if (part.axisModifiers[i].code) p.*coordinates[i] = part.axisModifiers[i].coordinate;
}

Vector_c upOf(const Link_s& link, const Frame_s& frame) {
    const Vector_c along =
        geometry::Normalised(frame.nodes[static_cast<size_t>(link.node[1])].at - frame.nodes[static_cast<size_t>(link.node[0])].at);
    const Vector_c up = geometry::Cross(along, link.localY);
    return geometry::Length(up) > 1e-3 ? geometry::Normalised(up) : std::abs(along.z) > 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1};
}

double nearestPlaces(const Bar_s& s, const Bar_s& t, double& onS, double& onT) {
    const Vector_c u = s.b - s.a, v = t.b - t.a, w = s.a - t.a;
    const double a = geometry::Dot(u, u), b = geometry::Dot(u, v), c = geometry::Dot(v, v), d = geometry::Dot(u, w),
                 e = geometry::Dot(v, w), det = a * c - b * b;
    onS = det > 1e-9 * a * c ? std::clamp((b * e - c * d) / det, 0.0, 1.0) : 0;
    onT = std::clamp((b * onS + e) / c, 0.0, 1.0);
    onS = std::clamp((b * onT - d) / a, 0.0, 1.0);
    return geometry::Distance(s.At(onS), t.At(onT));
}

std::vector<Vector_c> lineOf(int part, bool isNeutral) {
    constexpr double chord = 1, tube = 50;  // a tube that is bent to a small radius stays a corner
    const std::vector<Vector_c> line = isNeutral ? state().model->GetCenterLine(part) : state().model->GetReferenceLine(part);
    const auto* record = db().Get<db_part_s>(part);
    if (!record || record->contour.size() < 3 || record->contour.size() != line.size()) return line;
    const auto isRound = [](int chamfer) {
        return chamfer == geometry::CornerRounding || chamfer == geometry::CornerHollow || chamfer == geometry::CornerArcPoint;
    };
    std::vector<geometry::Corner_s> corners;
    for (size_t i = 0; i < line.size(); ++i) {
        const db_corner_s& corner = record->contour[i];
        corners.push_back({line[i], isRound(corner.chamfer) ? corner.chamfer : geometry::CornerSharp, corner.x, corner.y});
    }
    const auto bend = [&corners] { return geometry::ApplyChamfers(corners, false, chord); };
    std::vector<double> cut(corners.size(), 1e300);  // how far from its corner a bend passes
    for (const geometry::ChamferedPoint_s& point : bend()) {
        double& nearest = cut[static_cast<size_t>(point.corner)];
        nearest = std::min(nearest, Distance(point.p, line[static_cast<size_t>(point.corner)]));
    }
    for (size_t i = 0; i < corners.size(); ++i)
        if (corners[i].chamfer != geometry::CornerArcPoint && cut[i] < tube) corners[i].chamfer = geometry::CornerSharp;
    std::vector<Vector_c> bent;
    for (const geometry::ChamferedPoint_s& point : bend()) bent.push_back(point.p);
    return bent;
}

std::vector<Vector_c> axisOf(const db_analysis_model_s& model, const db_analysis_part_s& part) {
    model::Model_i& library = *state().model;
    if (part.physicalFrozen && part.frozenAxis.size() > 1) return part.frozenAxis;
    const int location = model.memberAxisLocation;
    const bool isNeutral = location == NEUTRAL_AXIS || location == ECCENTRIC_AXIS || (location != REFERENCE_AXIS && part.memberAxis == 1);
    return lineOf(part.part, isNeutral && !library.IsContourPlate(part.part));
}

std::vector<Vector_c> axisOf(const db_analysis_part_s& part) {
    const auto* model = db().Get<db_analysis_model_s>(part.analysisModel);
    return axisOf(model ? *model : db_analysis_model_s(), part);
}

void placeAxis(const db_analysis_part_s& part, std::vector<Vector_c>& axis) {
    const Vector_c first = geometry::Normalised(axis[1] - axis[0]), last = geometry::Normalised(axis.back() - axis[axis.size() - 2]);
    if (const auto* physical = part.longitudinalMode == 1 ? db().Get<db_part_s>(part.part) : nullptr) {
        axis.front() += first * physical->place.d1[0];
        axis.back() += last * physical->place.d2[0];
    }
    axis.front() -= first * part.longitudinalOffset[0];
    axis.back() += last * part.longitudinalOffset[1];
    for (Vector_c& p : axis) placePoint(part, p);
    for (const db_analysis_offset_s& node : part.barNodes)
        if (node.i >= 0 && node.i < std::ssize(axis)) axis[static_cast<size_t>(node.i)] += ownOffset(node.type, node.a);
}

Vector_c ownOffset(int type, const Vector_c& offset) { return {type & 1 ? offset.x : 0, type & 2 ? offset.y : 0, type & 4 ? offset.z : 0}; }

constexpr int asTheModel = 2;  // of `keepAxis`

bool keepsAxis(const db_analysis_model_s& model, const db_analysis_part_s& part) {
    constexpr int yes = 1, secondary = 99;
    return model.memberAxisLocation == ECCENTRIC_AXIS || part.keepAxis == yes ||
           (part.keepAxis == asTheModel && part.analysisClass == secondary && model.secondaryKeepAxis);
}

std::string profileOf(const db_analysis_part_s& part) {
    const auto* physical = db().Get<db_part_s>(part.part);
    return !part.profile.empty() || !physical ? part.profile : physical->profile;
}

std::string materialOf(const db_analysis_part_s& part) {
    const auto* physical = db().Get<db_part_s>(part.part);
    return !part.material.empty() || !physical ? part.material : physical->material;
}

std::string sectionOf(const Bar_s& bar) {
    const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
    if (!part) return {};
    return bar.twin ? profileOf(*part) + "[TWIN13-" + std::to_string(bar.gap) + ']' : profileOf(*part);
}

std::string oneOfTwins(const std::string& section) {
    const size_t mark = section.find("[TWIN");
    return mark ? section.substr(0, mark) : section;
}

double placeOnPart(const Bar_s& bar, double place) { return (bar.before + place * bar.Length()) / std::max(bar.whole, bar.Length()); }

double sectionPlaceOf(const Bar_s& bar, const Member_s& member) { return placeOnPart(bar, (member.from + member.to) / 2); }

namespace {

constexpr double packing = 20;  // parts that lie no farther apart touch
constexpr double merged = 10;   // nodes of one bar that lie nearer are one, unless the model says more

enum class Kind_e { BAR, MEMBER, AREA };

// Identifiers follow from the analysis part, so that results find their objects again. Members have 1 to 255, bars 256 to 510, areas 511.
// What finds no place there gets one below.
class Identifiers_c {
public:
    int Of(int analysisPart, Kind_e kind, int index) {  // from 0
        const int first = kind == Kind_e::MEMBER ? 1 : kind == Kind_e::BAR ? 256 : 511, most = kind == Kind_e::AREA ? 1 : 255;
        if (const int id = 0x40000000 + (analysisPart & 0x1FFFFF) * 512 + first + index; index < most && taken.insert(id).second) return id;
        uint64_t hash = 1469598103934665603u;
        for (const int value : {analysisPart, static_cast<int>(kind), index}) hash = (hash ^ static_cast<uint64_t>(value)) * 1099511628211u;
        int id = 0x10000000 + static_cast<int>((hash >> 20) % 0x0E000000);
        while (!taken.insert(id).second) ++id;
        return id;
    }

private:
    std::unordered_set<int> taken;
};

class Builder_c {
public:
    Builder_c(const db_analysis_model_s& model, std::map<int, int>& numbers)
        : model(model), numbers(numbers), joins(model), least(std::max(merged, model.mergeDistance)) {}

    Frame_s Build() {
        const geometry::SystemScope global{geoTransformation_t()};
        for (const int id : db().Referrers(model.id, DB_ANALYSIS_PART))
            if (const auto* part = db().Get<db_analysis_part_s>(id)) AddPart(*part);
        extendThroughGussets(frame);
        for (const Bar_s& bar : frame.bars) bodies.push_back(bodyOf(bar));
        ExtendToChords();
        Connect();
        AddOwnNodes();
        Divide();
        Support();
        TellOfFallingParts();
        TellOfColumns();
        TellOfFeetWithoutSupport();
        TellOfFeetInTheAir();
        TellOfEndsOnWalls();
        TellOfLooseNodes();
        TellOfLooseEnds();
        TellOfMovedBars();
        Number();
        TellOfShortPieces();
        return std::move(frame);
    }

private:
    // Parts -------------------------------------------------------------------------------------------------------------------------------

    void AddPart(const db_analysis_part_s& part) {
        model::Model_i& library = *state().model;
        for (size_t i = 0; i + 1 < part.ownBars.size(); i += 2)
            AddBar(part, part.ownBars[i], part.ownBars[i + 1], geometry::Length(part.ownUp) > 0.5 ? part.ownUp : Vector_c{0, 0, 1},
                   static_cast<int>(i / 2));
        for (const std::vector<Vector_c>& corners : part.ownAreas) AddArea(part, corners, 0);
        if (!part.part || !db().Find(part.part) || part.analysisType == ANALYSIS_IGNORED) return;
        if (library.IsPlate(part.part) || library.IsContourPlate(part.part)) {
            std::vector<Vector_c> corners;
            if (part.physicalFrozen && part.frozenAxis.size() > 2)
                corners = part.frozenAxis;
            else if (library.IsContourPlate(part.part))
                for (const db_corner_s& corner : library.GetContour(part.part, false)) corners.push_back(corner.p);
            const model::ProfileSize_s& size = model::GetProfileSize(profileOf(part));
            if (corners.size() > 2) return AddArea(part, corners, size.Thickness());
        }
        constexpr int wall = 3;
        if (part.analysisClass == wall) return AddWall(part);
        std::vector<Vector_c> axis = axisOf(model, part);
        if (axis.size() < 2) {
            frame.warnings.push_back("part " + std::to_string(part.part) + " has no axis");
            return;
        }
        Vector_c p[3];
        Vector_c up{0, 0, 1};
        if (library.GetCoordinateSystem(part.part, p)) up = geometry::Normalised(p[2] - p[0]);
        const db_analysis_part_s* const twin = TwinOf(part);
        if (twin && twin->id < part.id) return;  // which has taken it
        double apart = 0;
        if (twin) {
            const std::vector<Vector_c> beside = AxisBeside(axis, *twin);
            apart = Distance(axis[0], beside[0]);
            for (size_t i = 0; i < 2; ++i) axis[i] = (axis[i] + beside[i]) / 2;
        }
        placeAxis(part, axis);
        const size_t first = frame.bars.size();
        Vector_c before = geometry::Normalised(axis[1] - axis[0]);
        up = up - before * Dot(up, before);
        const std::vector<Vector_c> middle = lineOf(part.part, true);
        for (size_t i = 0; i + 1 < axis.size(); ++i) {
            const Vector_c along = geometry::Normalised(axis[i + 1] - axis[i]);
            if (const double bend = 1 + Dot(before, along); bend > 1e-6)  // the section turns with the part, and not about its axis
                up = up - (before + along) * (Dot(up, along) / bend);
            const size_t known = frame.bars.size();
            AddBar(part, axis[i], axis[i + 1], up, static_cast<int>(i));
            if (frame.bars.size() > known && middle.size() == axis.size() && !part.physicalFrozen) {
                const Vector_c beside = middle[i] - axis[i];
                frame.bars.back().toMiddle = beside - along * Dot(beside, along);
            }
            if (geometry::Length(along) > 0.5) before = along;
        }
        for (size_t i = first; twin && i < frame.bars.size(); ++i) {
            Bar_s& bar = frame.bars[i];
            bar.twin = twin->part;
            bar.gap = GapOf(part.part, twin->part);
            if (bar.reach >= 0) bar.reach += apart / 2;
        }
        double length = 0;
        for (size_t i = first; i < frame.bars.size(); ++i) {
            frame.bars[i].before = length;
            length += frame.bars[i].Length();
        }
        for (size_t i = first; i < frame.bars.size(); ++i) frame.bars[i].whole = length;
        constexpr double bend = 0.87;  // 30 degrees
        for (size_t i = first; i + 1 < frame.bars.size(); ++i) {
            Bar_s &bar = frame.bars[i], &next = frame.bars[i + 1];
            bar.runsOn[1] = next.runsOn[0] = Dot(geometry::Normalised(bar.b - bar.a), geometry::Normalised(next.b - next.a)) > bend;
        }
    }

    // The other one of two equal profiles side by side, where the model takes them as one member
    const db_analysis_part_s* TwinOf(const db_analysis_part_s& part) const {
        const auto* one = model.twinProfiles ? db().Get<db_part_s>(part.part) : nullptr;
        const auto* other = one ? db().Get<db_part_s>(one->twin) : nullptr;
        if (!other || other->twin != one->id || other->profile != one->profile || other->material != one->material) return nullptr;
        for (const int id : db().Referrers(other->id, DB_ANALYSIS_PART))
            if (const auto* twin = db().Get<db_analysis_part_s>(id);
                twin && twin->part == other->id && twin->analysisModel == model.id && twin->analysisType != ANALYSIS_IGNORED)
                return AreBeside(part, *twin) ? twin : nullptr;
        return nullptr;
    }
    std::vector<Vector_c> AxisBeside(const std::vector<Vector_c>& axis, const db_analysis_part_s& twin) const {  // it may run the other way
        std::vector<Vector_c> other = axisOf(model, twin);
        if (other.size() == 2 && Dot(axis[1] - axis[0], other[1] - other[0]) < 0) std::swap(other[0], other[1]);
        return other;
    }
    bool AreBeside(const db_analysis_part_s& part, const db_analysis_part_s& twin) const {  // somebody may have moved one of them
        const std::vector<Vector_c> axis = axisOf(model, part);
        if (axis.size() != 2) return false;
        const std::vector<Vector_c> other = AxisBeside(axis, twin);
        const model::ProfileSize_s& size = model::GetProfileSize(profileOf(part));
        return other.size() == 2 && Distance(axis[1] - axis[0], other[1] - other[0]) < 1 &&
               Distance(axis[0], other[0]) < size.height + size.width + GapOf(part.part, twin.part) + 1;
    }
    static int GapOf(int part, int twin) {
        db_part_s record;
        model::TwinSettings_s settings;
        if (!model::ReadTwinProfile(part, record, settings) && !model::ReadTwinProfile(twin, record, settings)) return 0;
        return static_cast<int>(std::lround(std::max(std::abs(settings.dx), std::abs(settings.dy))));
    }

    void AddWall(const db_analysis_part_s& part) {  // between the bottom and the top of its middle
        const std::vector<Vector_c> middle = lineOf(part.part, true);
        Vector_c p[3];
        if (middle.size() < 2 || !state().model->GetCoordinateSystem(part.part, p)) return;
        const model::ProfileSize_s& size = model::GetProfileSize(profileOf(part));
        const Vector_c up = geometry::Normalised(p[2] - p[0]) * (size.height / 2);
        std::vector<Vector_c> corners;
        for (const Vector_c& at : middle) corners.push_back(at - up);
        for (size_t i = middle.size(); i-- > 0;) corners.push_back(middle[i] + up);
        AddArea(part, corners, size.width);
    }

    void AddBar(const db_analysis_part_s& part, const Vector_c& a, const Vector_c& b, const Vector_c& up, int segment) {
        if (Distance(a, b) < 1) return;
        Bar_s bar;
        bar.id = ids.Of(part.id, Kind_e::BAR, segment);
        bar.analysisPart = part.id;
        bar.part = part.part;
        bar.segment = segment;
        bar.a = a;
        bar.b = b;
        const Vector_c along = geometry::Normalised(b - a), across = up - along * Dot(up, along);
        const Vector_c other = std::abs(along.z) > 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1};
        bar.up = geometry::Length(across) > 1e-3 ? geometry::Normalised(across) : geometry::Normalised(other - along * Dot(other, along));
        bar.reach = part.connectivityTolerance < 0 ? -1 : std::ranges::max(sizeOf(profileOf(part))) / 2 + part.connectivityTolerance;
        bar.keepsAxis = keepsAxis(model, part);
        bar.mayStay = !bar.keepsAxis && part.keepAxis == asTheModel;
        bar.isExact = model.exactConnectivity;
        bar.merge = least;
        if (const PriorityRule_s* rule = joins.PriorityOf(part.part)) {
            bar.priority = rule->priority;
            bar.merge = std::max(least, rule->mergeDistance);
            if (rule->keepAxis >= 0) {
                bar.keepsAxis = rule->keepAxis != 0;
                bar.mayStay = false;
            }
            if (rule->exactConnectivity >= 0) bar.isExact = rule->exactConnectivity != 0;
        }
        if (bar.reach < 0 && bar.part) lonely.insert(bar.part);
        frame.bars.push_back(std::move(bar));
    }

    // What a bar cuts that stands in the area: its profile, as deep as it goes into it
    static Opening_s HoleOf(const db_part_s& cutter, const Area_s& area) {
        Opening_s hole;
        const std::vector<Vector_c> axis = state().model->GetCenterLine(cutter.id);
        const Vector_c normal = geometry::NormalOf(area.corners);
        Vector_c p[3];
        catalogs::Outlines_t outlines;
        if (!state().profiles || axis.size() != 2 || std::abs(Dot(geometry::Normalised(axis[1] - axis[0]), normal)) < 0.99 ||
            !state().model->GetCoordinateSystem(cutter.id, p) ||
            !state().profiles->GetProfileManager()->GetCrossSections(cutter.profile, 0, -1, 1000, outlines) || outlines.empty())
            return hole;
        const auto [from, to] = std::minmax({Dot(axis[0] - area.corners[0], normal), Dot(axis[1] - area.corners[0], normal)});
        hole.depth = std::min(to, area.thickness / 2) - std::max(from, -area.thickness / 2);
        const catalogs::SectionValues_s section = catalogs::ComputeSectionValues(outlines);
        const Vector_c z = geometry::Normalised(p[2] - p[0]), y = geometry::Cross(z, geometry::Normalised(axis[1] - axis[0]));
        for (const catalogs::OutlinePoint_s& at : outlines.front())
            hole.corners.push_back(axis[0] + y * (at.y - section.centreY) + z * (at.z - section.centreZ));
        return hole;
    }

    void AddArea(const db_analysis_part_s& part, const std::vector<Vector_c>& corners, double thickness) {
        Area_s area;
        area.id = ids.Of(part.id, Kind_e::AREA, areasOf[part.id]++);
        area.analysisPart = part.id;
        area.part = part.part;
        area.corners = corners;
        area.thickness = thickness;
        for (Vector_c& corner : area.corners) placePoint(part, corner);
        const auto move = [&](int corner, const Vector_c& by) {
            if (corner >= 0 && !corners.empty()) area.corners[static_cast<size_t>(corner) % corners.size()] += by;
        };
        for (const db_analysis_offset_s& node : part.areaNodes) move(node.i, ownOffset(node.type, node.a));
        for (const db_analysis_offset_s& edge : part.areaEdges)
            if (edge.i == 0) {
                move(edge.j, ownOffset(edge.type, edge.a));
                move(edge.j + 1, ownOffset(edge.type, edge.b));
            }
        for (const int id : part.part ? db().Referrers(part.part, DB_ANTIMATERIAL) : Ids_t()) {
            const auto* cutter = db().Get<db_part_s>(id);
            if (!cutter || cutter->part != part.part) continue;
            if (cutter->contour.size() < 3) {
                if (Opening_s hole = HoleOf(*cutter, area); hole.depth > 0) area.openings.push_back(std::move(hole));
                continue;
            }
            Opening_s& opening = area.openings.emplace_back(Opening_s{{}, model::GetProfileSize(cutter->profile).Thickness()});
            for (const db_corner_s& corner : cutter->contour) opening.corners.push_back(corner.p);
        }
        frame.areas.push_back(std::move(area));
    }

    // Columns, posts and braces that stop at the face of a beam reach its axis, so that neither bends the line of the other one.
    void ExtendToChords() {
        const std::vector<Bar_s> before = frame.bars;
        const geoBoxIndex_c boxes = BoxesWithBodies();
        constexpr double flat = 0.3, inLine = 5;
        for (size_t own = 0; own < before.size(); ++own) {
            Bar_s& bar = frame.bars[own];
            const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
            if (SteepnessOf(bar) < flat || bar.reach < 0 || bar.isExact || bar.keepsAxis || !part || isMoved(*part)) continue;
            for (const bool isLast : {false, true}) {
                if (!(isLast ? bar.IsLast() : bar.IsFirst())) continue;
                Vector_c& end = isLast ? bar.b : bar.a;
                const Vector_c out = geometry::Normalised(isLast ? bar.b - bar.a : bar.a - bar.b);
                const auto moveTo = [&](const Vector_c& place) {
                    const bool hasEndOfPart = bar.IsLast();
                    end = place;
                    if (hasEndOfPart) bar.whole = std::min(bar.whole, bar.before + bar.Length());
                };
                const auto isColumnBesideLine = [&](uint32_t i) {  // its own line, and the end is in its middle
                    const Bar_s& column = before[i];
                    return column.part != bar.part && IsUpright(column) && !IsUpright(bar) && geometry::Length(column.toMiddle) > inLine &&
                           !AreApart(bar.part, column.part) &&
                           geometry::DistanceToSegment(end, column.a + column.toMiddle, column.b + column.toMiddle) < inLine;
                };
                const std::vector<uint32_t> here = boxes.FindAround(end, inLine);
                if (const auto column = std::ranges::find_if(here, isColumnBesideLine); column != here.end()) {
                    moveTo(end - before[*column].toMiddle);
                    continue;
                }
                const auto isSteeperOne = [&](uint32_t i) {  // which has the end on its axis already
                    return before[i].part != bar.part && StaysFor(bar, before[i]) &&
                           geometry::DistanceToSegment(end, before[i].a, before[i].b) < inLine;
                };
                const auto goesOn = [&](uint32_t i) {  // from a splice below or above the beam
                    const Bar_s& next = before[i];
                    const auto [from, to] = std::minmax({Dot(next.a - end, out), Dot(next.b - end, out)});
                    return next.part != bar.part && to - from > 0.999 * next.Length() && std::abs(from) <= packing && to > bar.reach &&
                           geometry::DistanceToSegment(end, next.a, next.b) < bar.reach;
                };
                if (std::ranges::any_of(here, isSteeperOne) || std::ranges::any_of(boxes.FindAround(end, packing), goesOn)) continue;
                const auto isOtherHalf = [&](uint32_t i) {  // of a Λ or V: drawn to the middle of a beam, both go to one place of its line
                    const Bar_s& other = before[i];
                    return other.part != bar.part && SteepnessOf(other) >= flat && !StaysFor(other, bar) &&
                           std::min(Distance(end, other.a), Distance(end, other.b)) < inLine;
                };
                const bool hasOtherHalf = std::ranges::any_of(here, isOtherHalf);
                const Body_s drawnOut = bodies[own].DrawnOut(isLast, bar.reach);
                double least = 1e300;
                Vector_c onNearest;
                for (const uint32_t i : boxes.FindAround(end, bar.reach + packing)) {
                    const Bar_s& chord = before[i];
                    if (chord.part == bar.part || chord.reach < 0 || SteepnessOf(chord) >= flat || AreApart(bar.part, chord.part)) continue;
                    if (gapBetween(drawnOut, bodies[i]) > packing) continue;
                    const double depth = chord.reach + geometry::Length(chord.toMiddle);
                    Vector_c onChord = chord.At(geometry::PlaceOnSegment(end, chord.a, chord.b));
                    if (hasOtherHalf) {
                        const Vector_c aside = geometry::Normalised(geometry::Cross(out, chord.b - chord.a));
                        if (Distance(end, onChord) > depth || std::abs(Dot(onChord - end, aside)) > inLine) continue;
                    } else {
                        Bar_s drawn = bar;
                        drawn.a = end;
                        drawn.b = end + out * (depth / std::max(SteepnessOf(bar), flat) + bar.reach + 1);
                        double onDrawn = 0, place = 0;
                        if (nearestPlaces(drawn, chord, onDrawn, place) > inLine) continue;
                        onChord = drawn.At(onDrawn);
                    }
                    if (Distance(end, onChord) >= least) continue;
                    least = Distance(end, onChord);
                    onNearest = onChord;
                }
                if (least < 1e300) moveTo(onNearest);
            }
        }
    }

    // Nodes
    // ------------------------------------------------------------------------------------------------------------------------------------

    // Parts that must not be joined have nodes of their own, even in the same place.
    bool AreApart(int part, int other) {
        const Join_s join = joins.Of(part, other);
        return join.status == CONNECTION_NEVER ||
               (part != other && join.status != CONNECTION_ALWAYS && (lonely.contains(part) || lonely.contains(other)));
    }
    bool Takes(int node, int part) {
        return !part || std::ranges::none_of(partsAt[static_cast<size_t>(node)], [&](int other) { return AreApart(part, other); });
    }
    void Take(int node, int part) {
        Ids_t& parts = partsAt[static_cast<size_t>(node)];
        if (part && !std::ranges::count(parts, part)) parts.push_back(part);
    }

    static uint64_t cellOf(const Vector_c& p, int x = 0, int y = 0, int z = 0) {  // or of a neighbour
        const auto cell = [](double value, int step) { return static_cast<int64_t>(std::floor(value / merged)) + step; };
        return static_cast<uint64_t>(cell(p.x, x) * 73856093 ^ cell(p.y, y) * 19349663 ^ cell(p.z, z) * 83492791);
    }
    int NodeAt(const Vector_c& p, int part = 0) {
        for (int x = -1; x <= 1; ++x)
            for (int y = -1; y <= 1; ++y)
                for (int z = -1; z <= 1; ++z)
                    if (const auto [from, to] = cells.equal_range(cellOf(p, x, y, z)); from != to)
                        for (auto i = from; i != to; ++i)
                            if (Distance(frame.nodes[static_cast<size_t>(i->second)].at, p) < 1 && Takes(i->second, part)) {
                                Take(i->second, part);
                                return i->second;
                            }
        const int made = static_cast<int>(frame.nodes.size());
        frame.nodes.emplace_back().at = p;
        partsAt.emplace_back();
        Take(made, part);
        cells.emplace(cellOf(p), made);
        return made;
    }

    int NodeOn(Bar_s& bar, double place) {  // one that is near serves as well
        const double near = std::min(bar.merge / bar.Length(), 0.45);
        for (const auto& [at, node] : bar.nodes)
            if (std::abs(at - place) < near) return node;
        const int node = NodeAt(PlaceInFrame(bar, place), bar.part);
        bar.nodes.emplace_back(place, node);
        return node;
    }

    // Where a place of a bar lies in the calculation. A bar whose ends have gone to the nodes of others goes with them as a whole.
    Vector_c PlaceInFrame(const Bar_s& bar, double place) const {
        const Vector_c own = bar.At(place);
        if (bar.keepsAxis || bar.nodes.empty()) return own;
        const auto [first, last] = std::ranges::minmax(bar.nodes);
        if (first.first != 0 || last.first != 1) return own;  // its ends have not met others yet
        const Vector_c &a = frame.nodes[static_cast<size_t>(first.second)].at, &b = frame.nodes[static_cast<size_t>(last.second)].at;
        const double opposite = geometry::PlaceOnSegment(own, a, b);
        const Vector_c at = a + (b - a) * (opposite > 0 && opposite < 1 ? opposite : place);
        return Distance(at, own) < 0.1 ? own : at;
    }

    struct End_s {
        int bar, end;  // 0 start, 1 end
    };
    struct Crossing_s {  // of bars that keep their axes
        int bar[2];
        double place[2];
        bool hinges[2];
        bool slides = false;  // along the first one
    };

    // An end counts as such within the depth of the other bar.
    static int EndOf(const Bar_s& bar, double place, double near) {
        const double from = place * bar.Length(), to = (1 - place) * bar.Length();
        return std::min(from, to) > near ? -1 : from <= to ? 0 : 1;
    }
    // Within which length another one meets the end of a bar: as far as its profile reaches. But what lies across on a short bracket would
    // get a much longer lever there.
    static double NearEnd(const Bar_s& bar, double onBar, const Bar_s& other, double onOther) {
        const double usual = std::max(other.reach, 0.0) + 1;
        if (bar.part == other.part || SteepnessOf(bar) > 0.2 || SteepnessOf(other) > 0.2) return usual;
        if (std::abs(Dot(geometry::Normalised(bar.b - bar.a), geometry::Normalised(other.b - other.a))) > 0.3) return usual;
        const auto halfHeight = [](const Bar_s& of) {
            const Body_s body = bodyOf(of);
            return std::abs(body.axes[1].z) * body.half[1] + std::abs(body.axes[2].z) * body.half[2];
        };
        const double above = (other.At(onOther) + other.toMiddle - bar.At(onBar) - bar.toMiddle).z;
        return above > 0.9 * (halfHeight(bar) + halfHeight(other)) ? std::min(usual, std::max(bar.Length() / 20, merged)) : usual;
    }
    Crossing_s CrossingOf(int i, int j, double onS, double onT, const Join_s& join) const {
        const Bar_s &s = frame.bars[static_cast<size_t>(i)], &t = frame.bars[static_cast<size_t>(j)];
        const int endS = EndOf(s, onS, NearEnd(s, onS, t, onT)), endT = EndOf(t, onT, NearEnd(t, onT, s, onS));
        return {{i, j}, {endS < 0 ? onS : endS, endT < 0 ? onT : endT}, {join.hinges[0], join.hinges[1]}};
    }

    struct Host_s {  // a bar that an end meets between that bar's own ends
        double distance;
        int bar;
        double place;
    };
    struct Beside_s {  // an end of a beam on the side of a column, or of that column: it stays, whatever else ends there
        End_s end;
        Vector_c at;  // of a beam: where it passes the column's axis
    };
    struct Neighbours_s {  // joined only when one of them would fall
        Crossing_s crossing;
        double gap;
        bool runAlong = false;
    };
    struct Meetings_s {
        std::vector<std::array<std::optional<Host_s>, 2>> hosts;  // the nearest one of each end of each bar
        std::vector<Beside_s> besides;
        std::vector<End_s> laden;                     // another beam lies on them
        std::vector<std::pair<End_s, End_s>> joints;  // ends that meet each other
        std::vector<Crossing_s> crossings;
        std::vector<Neighbours_s> neighbours;
        std::set<std::pair<int, int>> met;  // of the pairs of parts that are wanted
    };
    using Ends_t = std::vector<std::array<int, 2>>;  // the node at each end of each bar; -1: none yet
    static int& nodeAt(Ends_t& ends, const End_s& end) { return ends[static_cast<size_t>(end.bar)][static_cast<size_t>(end.end)]; }

    void Connect() {
        Meetings_s found = FindMeetings();
        for (const End_s& end : found.laden) laden.emplace(end.bar, end.end);
        AddDistantPairs(found.met, found.crossings);
        HangOnNeighbours(found);
        Ends_t ends(frame.bars.size(), {-1, -1});
        StandOnHosts(found, ends);
        JoinEnds(found.joints, ChordsOf(found), ends);
        for (size_t i = 0; i < ends.size(); ++i)
            for (size_t end = 0; end < 2; ++end) {
                Bar_s& bar = frame.bars[i];
                int& node = ends[i][end];
                if (node < 0) node = NodeAt(end ? bar.b : bar.a, bar.part);
                std::erase_if(bar.nodes, [&](const auto& on) { return on.second == node; });
                bar.nodes.emplace_back(static_cast<double>(end), node);
            }
        Straighten();
        for (const Crossing_s& crossing : found.crossings) Link(crossing);
        for (Area_s& area : frame.areas)
            for (const Vector_c& corner : area.corners) area.nodes.push_back(NodeAt(corner));
    }

    static geometry::Extrema_c WholeBoxOf(const Bar_s& bar) {  // round its axis and its middle
        geometry::Extrema_c box = boxOf(bar);
        box.Add(boxOf(BesideAxis(bar)));
        return box;
    }
    geoBoxIndex_c BoxesWithBodies() const {
        std::vector<geometry::Extrema_c> all;
        for (const Bar_s& bar : frame.bars) all.push_back(WholeBoxOf(bar));
        return geoBoxIndex_c(std::move(all));
    }
    Meetings_s FindMeetings() {
        const std::vector<Bar_s>& bars = frame.bars;
        Meetings_s found;
        found.hosts.resize(bars.size());
        std::vector<size_t> order(bars.size()), turnOf(bars.size());
        for (size_t i = 0; i < order.size(); ++i) order[i] = i;
        std::ranges::sort(order, {}, [&bars](size_t i) { return std::min(bars[i].a.x, bars[i].b.x) - bars[i].reach; });
        for (size_t turn = 0; turn < order.size(); ++turn) turnOf[order[turn]] = turn;
        const geoBoxIndex_c boxes = BoxesWithBodies();
        std::vector<Contact_s> contacts;
        for (const size_t index : order) {
            geometry::Extrema_c around = WholeBoxOf(bars[index]);
            around.Grow(joins.Distance() + packing);
            std::vector<size_t> turns;
            for (const uint32_t other : boxes.Find(around))
                if (turnOf[other] > turnOf[index]) turns.push_back(turnOf[other]);
            std::ranges::sort(turns);
            for (const size_t turn : turns)
                if (const auto contact = ContactOf(std::min(index, order[turn]), std::max(index, order[turn])))
                    contacts.push_back(*contact);
        }
        Sift(contacts);
        for (const Contact_s& contact : contacts) Meet(contact, found);
        return found;
    }

    static Bar_s BesideAxis(Bar_s bar) {  // along the middle of the part
        bar.a += bar.toMiddle;
        bar.b += bar.toMiddle;
        return bar;
    }

    // Parts hold each other where they touch, where something connects them, and where the end of one points at the other. What passes at
    // a distance is a neighbour.
    struct Contact_s {
        std::array<size_t, 2> bar;
        std::array<double, 2> place;
        double distance;  // of their axes
        Join_s join;
        bool touches = true;           // or is connected, or wanted
        std::array<bool, 2> points{};  // its end at the other one
        bool isApart = false;          // no more than a neighbour
    };
    std::optional<Contact_s> ContactOf(size_t i, size_t j) {
        const Bar_s &s = frame.bars[i], &t = frame.bars[j];
        double onS = 0, onT = 0;
        const double distance = nearestPlaces(s, t, onS, onT), depth = std::max(s.reach, 0.0) + std::max(t.reach, 0.0);
        const double beside = geometry::Length(s.toMiddle) + geometry::Length(t.toMiddle);
        if (distance > depth + beside + joins.Distance() + packing) return {};
        if (AreOfOnePart(i, j) ? distance > 1 : IsNearerBeside(i, j, distance) || IsNearerBeside(j, i, distance)) return {};
        Contact_s contact{{i, j}, {onS, onT}, distance, joins.Of(s.part, t.part)};
        const Join_s& join = contact.join;
        if (s.part == t.part) return distance <= depth + 1 ? std::optional(contact) : std::nullopt;
        if (AreApart(s.part, t.part) || ((s.isExact || t.isExact) && distance > join.distance + 1)) return {};
        const double most = packing + allowanceOf(s) + allowanceOf(t) + join.distance;
        contact.touches = gapBetween(bodies[i], bodies[j]) <= most;
        double besideS = 0, besideT = 0;
        const bool isNear = std::min(distance, nearestPlaces(BesideAxis(s), BesideAxis(t), besideS, besideT)) <= depth + join.distance + 1;
        if (!isNear) return contact.touches ? std::optional(contact) : std::nullopt;
        contact.touches = contact.touches || IsAskedFor(join) || areTied(s.part, t.part);
        if (contact.touches) return contact;
        for (const size_t k : {0u, 1u})
            if (const int end = EndOf(contact, k); end >= 0)
                contact.points[k] = gapBetween(bodies[contact.bar[k]].DrawnOut(end, std::max(frame.bars[contact.bar[k]].reach, 0.0)),
                                               bodies[contact.bar[1 - k]]) <= most;
        return contact;
    }
    static bool IsAskedFor(const Join_s& join) { return join.status == CONNECTION_ALWAYS || join.isMerged || join.isLinked; }
    int EndOf(const Contact_s& contact, size_t k) const {
        const Bar_s &bar = frame.bars[contact.bar[k]], &other = frame.bars[contact.bar[1 - k]];
        const int end = EndOf(bar, contact.place[k], NearEnd(bar, contact.place[k], other, contact.place[1 - k]));
        return end >= 0 && frame.bars[contact.bar[k]].runsOn[static_cast<size_t>(end)] ? -1 : end;
    }

    void Sift(std::vector<Contact_s>& contacts) const {
        std::vector<std::vector<size_t>> of(frame.bars.size());  // by bar
        for (size_t i = 0; i < contacts.size(); ++i)
            for (const size_t bar : contacts[i].bar) of[bar].push_back(i);
        const auto hasArrived = [&](const Contact_s& contact, size_t k) {  // its end touches one that may hold it
            const Bar_s& bar = frame.bars[contact.bar[k]];
            return std::ranges::any_of(of[contact.bar[k]], [&](size_t i) {
                const Contact_s& other = contacts[i];
                const size_t n = other.bar[1] == contact.bar[k];
                const Bar_s& holder = frame.bars[other.bar[1 - n]];
                return other.touches && holder.part != bar.part && EndOf(other, n) == EndOf(contact, k) &&
                       (holder.reach >= bar.reach || StaysFor(bar, holder));
            });
        };
        for (Contact_s& contact : contacts)
            contact.isApart =
                !contact.touches && !(contact.points[0] && !hasArrived(contact, 0)) && !(contact.points[1] && !hasArrived(contact, 1));
        const auto meetsNearer = [&](const Contact_s& contact, size_t k, size_t third) {  // its end the third one
            return std::ranges::any_of(of[contact.bar[k]], [&](size_t i) {
                const Contact_s& other = contacts[i];
                const size_t n = other.bar[1] == contact.bar[k];
                return !other.isApart && other.bar[1 - n] == third && EndOf(other, n) == EndOf(contact, k) &&
                       other.distance + merged < contact.distance;
            });
        };
        const auto isJoinedByAnother = [&](const Contact_s& contact) {  // as a girder and a brace by the column at which both end
            return EndOf(contact, 0) >= 0 && EndOf(contact, 1) >= 0 && !IsAskedFor(contact.join) &&
                   std::ranges::any_of(of[contact.bar[0]], [&](size_t i) {
                       const size_t third = contacts[i].bar[contacts[i].bar[0] == contact.bar[0]];
                       return third != contact.bar[1] && meetsNearer(contact, 0, third) && meetsNearer(contact, 1, third);
                   });
        };
        // A brace that begins in the axis of a beam, at their column, only leaves the beam's top beside that.
        const auto leavesNode = [&](const Contact_s& contact) {
            const Bar_s &s = frame.bars[contact.bar[0]], &t = frame.bars[contact.bar[1]];
            constexpr double level = 0.2, least = 0.34;
            const auto [flat, steep] = std::minmax({SteepnessOf(s), SteepnessOf(t)});
            if (flat > level || steep < least || IsUpright(s) || IsUpright(t) || IsAskedFor(contact.join) || areTied(s.part, t.part))
                return false;
            const double sine = geometry::Length(geometry::Cross(geometry::Normalised(s.b - s.a), geometry::Normalised(t.b - t.a))),
                         near = (std::max(s.reach, 0.0) + std::max(t.reach, 0.0)) / sine;
            const auto touchesWithEnd = [&](size_t k, size_t column) {
                const Bar_s& bar = frame.bars[contact.bar[k]];
                const int end = contact.place[k] > 0.5;
                return geometry::Distance(bar.At(contact.place[k]), end ? bar.b : bar.a) < near &&
                       std::ranges::any_of(of[contact.bar[k]], [&](size_t i) {
                           const Contact_s& other = contacts[i];
                           const size_t n = other.bar[1] == contact.bar[k];
                           return !other.isApart && other.bar[1 - n] == column && EndOf(other, n) == end;
                       });
            };
            return std::ranges::any_of(of[contact.bar[0]], [&](size_t i) {
                const size_t column = contacts[i].bar[contacts[i].bar[0] == contact.bar[0]];
                return IsUpright(frame.bars[column]) && touchesWithEnd(0, column) && touchesWithEnd(1, column);
            });
        };
        std::map<size_t, std::set<size_t>> besideAxis;  // column → those below or on it
        for (const Contact_s& contact : contacts)
            if (!contact.isApart && IsStep(contact))
                for (const size_t k : {0u, 1u}) besideAxis[contact.bar[k]].insert(contact.bar[1 - k]);
        const auto isAtStep = [&](const Contact_s& contact) {  // and ends nearer to the other column: by both it would clamp them together
            const size_t k = besideAxis.contains(contact.bar[0]), column = contact.bar[1 - k], guest = contact.bar[k];
            const auto found = besideAxis.find(column);
            const int end = EndOf(contact, k);
            if (found == besideAxis.end() || besideAxis.contains(guest) || end < 0 || IsAskedFor(contact.join)) return false;
            const Vector_c at = end ? frame.bars[guest].b : frame.bars[guest].a;
            const auto away = [&](size_t bar) { return std::hypot(frame.bars[bar].a.x - at.x, frame.bars[bar].a.y - at.y); };
            return std::ranges::any_of(of[guest], [&](size_t i) {
                const Contact_s& other = contacts[i];
                const size_t third = other.bar[other.bar[0] == guest];
                return !other.isApart && found->second.contains(third) &&
                       std::pair(std::round(away(third)), third) < std::pair(std::round(away(column)), column);
            });
        };
        std::set<size_t> twice;
        const auto leaveOut = [&](const auto& isTwice) {
            std::vector<size_t> found;
            for (size_t i = 0; i < contacts.size(); ++i)
                if (!contacts[i].isApart && isTwice(contacts[i])) found.push_back(i);
            for (const size_t i : found) contacts[i].isApart = true;
            twice.insert(found.begin(), found.end());
        };
        leaveOut([&](const Contact_s& contact) { return leavesNode(contact) || isAtStep(contact); });
        leaveOut([&](const Contact_s& contact) {  // by others that are still there
            return isJoinedByAnother(contact) || (contact.touches && IsHeldBeside(contact, contacts, of));
        });
        for (const size_t i : std::views::reverse(twice)) contacts.erase(contacts.begin() + static_cast<std::ptrdiff_t>(i));
    }
    // A beam that lies on a girder beside its column, or ends at it there, is held by the girder: by both it would clamp them together.
    bool IsHeldBeside(const Contact_s& contact, const std::vector<Contact_s>& contacts, const std::vector<std::vector<size_t>>& of) const {
        const size_t k = IsUpright(frame.bars[contact.bar[0]]), column = contact.bar[1 - k], beam = contact.bar[k];
        if (!IsUpright(frame.bars[column]) || IsUpright(frame.bars[beam]) || IsAskedFor(contact.join)) return false;
        const auto aside = [this](const Contact_s& at) {
            const Vector_c between = frame.bars[at.bar[0]].At(at.place[0]) - frame.bars[at.bar[1]].At(at.place[1]);
            return std::hypot(between.x, between.y);
        };
        const auto holds = [&](size_t girder) {  // the column it
            return std::ranges::any_of(of[girder], [&](size_t i) {
                const Contact_s& other = contacts[i];
                return !other.isApart && (other.bar[0] == column || other.bar[1] == column) && aside(other) + merged < aside(contact);
            });
        };
        const bool isHeld = std::ranges::any_of(of[beam], [&](size_t i) {
            const Contact_s& other = contacts[i];
            const size_t n = other.bar[0] == beam, girder = other.bar[n];
            const Bar_s &s = frame.bars[other.bar[0]], &t = frame.bars[other.bar[1]];
            if (other.isApart || !other.touches || s.part == t.part || IsUpright(frame.bars[girder])) return false;
            const bool endsThere = EndOf(other, 1 - n) >= 0 && EndOf(other, n) < 0;
            const auto heightOf = [&](size_t k) {
                return (frame.bars[other.bar[k]].At(other.place[k]) + frame.bars[other.bar[k]].toMiddle).z;
            };
            const bool liesThere = heightOf(1 - n) > heightOf(n) && !AreAskew(s, t) && LieOnEachOther(s, t, other.place[0], other.place[1]);
            return (endsThere || liesThere) && holds(girder);
        });
        return isHeld && !areTied(frame.bars[beam].part, frame.bars[column].part);
    }

    void Meet(const Contact_s& contact, Meetings_s& found) {
        const auto [i, j] = contact.bar;
        auto [onS, onT] = contact.place;
        const double distance = contact.distance;
        const Join_s& join = contact.join;
        const double gap = std::max(0.0, gapBetween(bodies[i], bodies[j]));
        const Bar_s &s = frame.bars[i], &t = frame.bars[j];
        const int numberS = static_cast<int>(i), numberT = static_cast<int>(j);
        const double depth = std::max(s.reach, 0.0) + std::max(t.reach, 0.0);
        if (join.status == CONNECTION_ALWAYS) found.met.insert(std::minmax(s.part, t.part));

        if (const std::optional<std::array<double, 2>> lap = s.part == t.part || join.isMerged ? std::nullopt : LapOf(s, t, depth)) {
            const bool isNeighbour = join.status != CONNECTION_ALWAYS && (StandBeside(s, t, *lap) || contact.isApart);
            for (const double place : *lap) {
                Crossing_s crossing = CrossingOf(numberS, numberT, place, geometry::PlaceOnSegment(s.At(place), t.a, t.b), join);
                crossing.slides = place == lap->back();  // else both would carry as one profile of their whole height
                if (isNeighbour)
                    found.neighbours.push_back({crossing, gap, true});
                else
                    found.crossings.push_back(crossing);
            }
            return;
        }

        if (contact.isApart) {
            found.neighbours.push_back({CrossingOf(numberS, numberT, onS, onT, join), gap});
            return;
        }
        const bool isBeyondLimit = model.rigidLinkLimit > 0 && distance > model.rigidLinkLimit;
        const bool isOnSide = !join.isMerged && IsOnSideOfColumn(s, t, onS, onT);
        int endS = EndOf(s, onS, NearEnd(s, onS, t, onT)), endT = EndOf(t, onT, NearEnd(t, onT, s, onS));
        const bool isBrace = AreAskew(s, t) && (s.At(onS).z < t.At(onT).z ? endS : endT) >= 0;  // under a rafter, which it would only twist
        const bool isOnTop = !join.isMerged && !isBrace && LieOnEachOther(s, t, onS, onT);
        const bool isLinked = join.isLinked || isOnSide || isOnTop || IsStep(contact) || (!join.isMerged && isBeyondLimit);
        const auto passBend = [](const Bar_s& bar, int& end, double& place) {  // it is no end: others stand there
            if (end < 0 || !bar.runsOn[end]) return;
            place = end;
            end = -1;
        };
        if (s.part != t.part) {
            passBend(s, endS, onS);
            passBend(t, endT, onT);
        }
        const bool isGap = endS >= 0 && endT >= 0 && HasSupportAt(s, endS) && HasSupportAt(t, endT) && distance > merged;
        if (isGap && join.status != CONNECTION_ALWAYS) return;  // as between two halves of a building
        if (const bool isFirstBelow = s.At(onS).z < t.At(onT).z; isOnTop && (isFirstBelow ? endS : endT) >= 0)
            found.laden.push_back(isFirstBelow ? End_s{numberS, endS} : End_s{numberT, endT});
        if (isOnSide) {
            const bool isBeamFirst = !IsUpright(s);
            const Bar_s &beam = isBeamFirst ? s : t, &column = isBeamFirst ? t : s;
            const End_s ofBeam = isBeamFirst ? End_s{numberS, endS} : End_s{numberT, endT},
                        ofColumn = isBeamFirst ? End_s{numberT, endT} : End_s{numberS, endS};
            const Vector_c along = geometry::Normalised(beam.b - beam.a), onAxis = column.At(isBeamFirst ? onT : onS);
            if (ofBeam.end >= 0) found.besides.push_back({ofBeam, beam.a + along * Dot(onAxis - beam.a, along)});
            if (ofColumn.end >= 0) found.besides.push_back({ofColumn, ofColumn.end ? column.b : column.a});
        }
        const auto stand = [&](size_t guest, int end, const Host_s& host) {
            std::optional<Host_s>& nearest = found.hosts[guest][static_cast<size_t>(end)];
            if (!nearest || distance < nearest->distance) nearest = host;
        };
        const bool isUnasked = s.part != t.part && !IsAskedFor(join);
        if (isUnasked && endS < 0 && endT < 0) {
            found.crossings.push_back(CrossingOf(numberS, numberT, onS, onT, join));
            TellOfCrossing(i, j);
        } else if (isLinked || (endS < 0 && endT < 0))
            found.crossings.push_back(CrossingOf(numberS, numberT, onS, onT, join));
        else if (endS >= 0 && endT >= 0)
            found.joints.push_back({{numberS, endS}, {numberT, endT}});
        else if (endS >= 0)
            stand(i, endS, {distance, numberT, onT});
        else
            stand(j, endT, {distance, numberS, onS});
    }
    // A brace that goes through a beam or column carries it there, whether somebody meant that or not.
    void TellOfCrossing(size_t i, size_t j) {
        const Bar_s &s = frame.bars[i], &t = frame.bars[j];
        constexpr double touching = 10, square = 0.17, least = 0.34, most = 0.94;  // 20 and 70 degrees
        const auto leans = [](const Bar_s& bar) {
            const double rise = std::abs(geometry::Normalised(bar.b - bar.a).z);
            return rise > least && rise < most;
        };
        const Vector_c plane = geometry::Normalised(geometry::Cross(s.b - s.a, t.b - t.a));
        if (leans(s) == leans(t) || std::abs(plane.z) > square || gapBetween(bodies[i], bodies[j]) > -touching || areTied(s.part, t.part))
            return;
        const Bar_s &brace = leans(s) ? s : t, &other = leans(s) ? t : s;
        frame.warnings.push_back(
            "the part " + std::to_string(brace.part) + " goes through the part " + std::to_string(other.part) +
            " without a connection: the calculation joins them there. If nothing holds them, select both and use \"Disconnect two parts\"");
    }
    static bool AreAskew(const Bar_s& s, const Bar_s& t) {
        const double cosine = std::abs(Dot(geometry::Normalised(s.b - s.a), geometry::Normalised(t.b - t.a)));
        return cosine > 0.3 && cosine < 0.95;
    }
    // A beam on top of another would be bent down to its axis, and lose the lever of what pushes it sideways. What meets the other one
    // within its depth has none, wherever the line of that is.
    static bool LieOnEachOther(const Bar_s& s, const Bar_s& t, double onS, double onT) {
        const Vector_c between = t.At(onT) - s.At(onS), way = geometry::Normalised(between);
        if (std::abs(way.z) < 0.98) return false;
        double depth = 0;
        for (const Bar_s* bar : {&s, &t}) {
            const auto* part = db().Get<db_analysis_part_s>(bar->analysisPart);
            if (!part || IsHingedAtItsEnds(*part) || std::abs(geometry::Normalised(bar->b - bar->a).z) > 0.2) return false;
            const auto [height, width] = sizeOf(profileOf(*part));
            depth += std::abs(Dot(bar->up, way)) > 0.7 ? height / 2 : width / 2;
        }
        return std::min(Dot(between, way), Dot(between + t.toMiddle - s.toMiddle, way)) > 0.9 * depth;
    }
    // A column on another, beside its axis: in one node both would lean, and lose the moment of what comes down.
    bool IsStep(const Contact_s& contact) const {
        const Bar_s &s = frame.bars[contact.bar[0]], &t = frame.bars[contact.bar[1]];
        if (s.part == t.part || contact.join.isMerged || SteepnessOf(s) < 0.9998 || SteepnessOf(t) < 0.9998) return false;
        const auto isBelow = [](const Bar_s& one, const Bar_s& other) { return std::max(one.a.z, one.b.z) < (other.a.z + other.b.z) / 2; };
        return (isBelow(s, t) || isBelow(t, s)) && std::hypot(s.a.x - t.a.x, s.a.y - t.a.y) > merged;
    }
    // A beam that runs past the side of a column and is fixed there, not with its end. Moved to the column's axis, it would lose the lever
    // with which it bends the column.
    static bool IsOnSideOfColumn(const Bar_s& s, const Bar_s& t, double onS, double onT) {
        const bool isColumnFirst = IsUpright(s);
        const Bar_s &column = isColumnFirst ? s : t, &beam = isColumnFirst ? t : s;
        const auto* part = db().Get<db_analysis_part_s>(beam.analysisPart);
        if (!part || !beam.mayStay || !IsUpright(column) || SteepnessOf(beam) > 0.2 || IsHingedAtItsEnds(*part)) return false;
        const Vector_c along = geometry::Normalised(beam.b - beam.a);
        const Vector_c between = isColumnFirst ? t.At(onT) - s.At(onS) : s.At(onS) - t.At(onT);
        const Vector_c ofBodies = between + beam.toMiddle - column.toMiddle, way = geometry::Normalised({-along.y, along.x, 0});
        const double depth = bodyOf(column).HalfAlong(way) + bodyOf(beam).HalfAlong(way);
        return depth > 0 && std::abs(Dot(ofBodies, way)) > 0.9 * depth;
    }
    static bool HasSupportAt(const Bar_s& bar, int end) {
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        return part && (end ? bar.IsLast() && part->end.kind == 1 : bar.IsFirst() && part->start.kind == 1);
    }
    // From where to where on the first one two bars run along each other and touch; they are joined at both ends of that.
    static std::optional<std::array<double, 2>> LapOf(const Bar_s& s, const Bar_s& t, double depth) {
        const Vector_c along = geometry::Normalised(s.b - s.a);
        if (std::abs(Dot(along, geometry::Normalised(t.b - t.a))) < 0.9998) return {};
        const auto [from, to] = std::minmax({Dot(t.a - s.a, along), Dot(t.b - s.a, along)});
        const double first = std::max(from, 0.0), last = std::min(to, s.Length());
        if (last - first <= depth) return {};
        return std::array{first / s.Length(), last / s.Length()};
    }
    // Columns side by side, and parts that have supports of their own, each bring their loads to the ground.
    static bool StandBeside(const Bar_s& s, const Bar_s& t, const std::array<double, 2>& lap) {
        const auto *one = db().Get<db_analysis_part_s>(s.analysisPart), *other = db().Get<db_analysis_part_s>(t.analysisPart);
        if (!one || !other || (lap[1] - lap[0]) * s.Length() < 0.8 * std::min(s.Length(), t.Length())) return false;
        constexpr int column = 1;
        return (one->analysisClass == column && other->analysisClass == column) || (HasSupport(*one) && HasSupport(*other));
    }
    static bool HasSupport(const db_analysis_part_s& part) { return part.start.kind || part.end.kind; }

    // What would fall, as a post without footing beside a column, or a monorail whose hangers aren't drawn, is fixed to what is nearest.
    void HangOnNeighbours(Meetings_s& found) {
        if (found.neighbours.empty()) return;
        std::vector<size_t> next(frame.bars.size());  // towards the bar that stands for all that are joined
        std::iota(next.begin(), next.end(), size_t(0));
        const auto groupOf = [&next](int bar) {
            size_t i = static_cast<size_t>(bar);
            while (next[i] != i) i = next[i] = next[next[i]];
            return i;
        };
        for (size_t i = 0; i < found.hosts.size(); ++i)
            for (const std::optional<Host_s>& host : found.hosts[i])
                if (host) next[groupOf(static_cast<int>(i))] = groupOf(host->bar);
        for (const auto& [one, two] : found.joints) next[groupOf(one.bar)] = groupOf(two.bar);
        for (const Crossing_s& crossing : found.crossings) next[groupOf(crossing.bar[0])] = groupOf(crossing.bar[1]);

        std::set<size_t> held;
        for (size_t i = 0; i < frame.bars.size(); ++i)
            if (const auto* part = db().Get<db_analysis_part_s>(frame.bars[i].analysisPart); part && HasSupport(*part))
                held.insert(groupOf(static_cast<int>(i)));
        const geoBoxIndex_c boxes = boxesOf(frame.bars);
        for (const int id : db().Referrers(model.id, DB_ANALYSIS_NODE))
            if (const auto* own = db().Get<db_analysis_node_s>(id); own && own->supported)
                for (const uint32_t i : boxes.FindAround(own->position, merged)) held.insert(groupOf(static_cast<int>(i)));
        const auto fallingOf = [&](const Neighbours_s& pair) -> std::optional<size_t> {  // which of the two
            const bool first = held.contains(groupOf(pair.crossing.bar[0])), second = held.contains(groupOf(pair.crossing.bar[1]));
            return first == second ? std::nullopt : std::optional<size_t>(first);
        };
        std::map<int, double> nearest;  // by bar
        for (const Neighbours_s& pair : found.neighbours)
            if (const auto falling = fallingOf(pair)) {
                double& gap = nearest.try_emplace(pair.crossing.bar[*falling], pair.gap).first->second;
                gap = std::min(gap, pair.gap);
            }
        std::set<int> hanging;
        for (const Neighbours_s& pair : found.neighbours) {
            const auto falling = fallingOf(pair);
            if (falling && pair.gap <= nearest[pair.crossing.bar[*falling]] + packing &&
                (pair.runAlong || HangsAt(pair.crossing, *falling))) {
                found.crossings.push_back(pair.crossing);
                if (pair.gap > packing) hanging.insert(frame.bars[static_cast<size_t>(pair.crossing.bar[*falling])].part);
            } else if (!pair.runAlong)
                passing.push_back(pair);
        }
        if (hanging.empty()) return;
        frame.warnings.push_back("these parts touch nothing that holds them, and are fixed to what is nearest:" +
                                 listOf({hanging.begin(), hanging.end()}));
    }
    // By its ends to all that is there, between them only to what it lies below or on
    bool HangsAt(const Crossing_s& crossing, size_t which) const {
        const double place = crossing.place[which];
        if (place == 0 || place == 1) return true;
        std::array<Bar_s, 2> bars;
        for (const size_t k : {0u, 1u}) bars[k] = BesideAxis(frame.bars[static_cast<size_t>(crossing.bar[k])]);
        constexpr double upright = 0.98;
        return std::abs(geometry::Normalised(bars[1].At(crossing.place[1]) - bars[0].At(crossing.place[0])).z) > upright;
    }
    bool AreOfOnePart(size_t i, size_t j) const {
        return j < frame.bars.size() && frame.bars[i].analysisPart == frame.bars[j].analysisPart;
    }
    // Of a bent part only the piece that comes nearest is met.
    bool IsNearerBeside(size_t bar, size_t piece, double distance) const {
        const auto isNearer = [&](size_t other) {
            double onBar = 0, onOther = 0;
            return AreOfOnePart(piece, other) && nearestPlaces(frame.bars[bar], frame.bars[other], onBar, onOther) < distance - 0.5;
        };
        return isNearer(piece + 1) || (piece > 0 && isNearer(piece - 1));
    }

    void StandOnHosts(const Meetings_s& found, Ends_t& ends) {
        for (size_t i = 0; i < ends.size(); ++i)
            for (size_t end = 0; end < 2; ++end)
                if (const std::optional<Host_s>& host = found.hosts[i][end])
                    ends[i][end] = NodeOn(frame.bars[static_cast<size_t>(host->bar)], host->place);
        for (const auto& [end, at] : found.besides)
            if (int& node = nodeAt(ends, end); node < 0) node = NodeAt(at, frame.bars[static_cast<size_t>(end.bar)].part);
        for (bool again = true; again;) {  // who meets such an end shares its node
            again = false;
            for (const auto& [one, two] : found.joints) {
                int &a = nodeAt(ends, one), &b = nodeAt(ends, two);
                if ((a < 0) == (b < 0)) continue;
                (a < 0 ? a : b) = std::max(a, b);
                again = true;
            }
        }
    }

    // Bars one above the other, with a diagonal between them, and posts or more diagonals that stand on each of them between its ends
    std::set<int> ChordsOf(const Meetings_s& found) const {
        std::vector<std::array<std::vector<int>, 2>> met(frame.bars.size());  // at the ends of each bar
        for (const auto& [one, two] : found.joints) {
            met[static_cast<size_t>(one.bar)][static_cast<size_t>(one.end)].push_back(two.bar);
            met[static_cast<size_t>(two.bar)][static_cast<size_t>(two.end)].push_back(one.bar);
        }
        struct Truss_s {
            bool hasDiagonal = false;
            std::array<bool, 2> carries{};
        };
        std::map<std::pair<int, int>, Truss_s> trusses;
        const auto wayOf = [this](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            return geometry::Normalised(bar.b - bar.a);
        };
        const auto areChords = [&](int web, int one, int other) {
            const Vector_c along = wayOf(one), aside = geometry::Normalised({-along.y, along.x, 0});
            constexpr double sloping = 0.35, parallel = 0.94, inPlane = 0.05;
            return one != other && std::abs(along.z) < sloping && std::abs(Dot(along, wayOf(other))) > parallel &&
                   std::abs(Dot(aside, wayOf(web))) < inPlane && std::abs(Dot(along, wayOf(web))) < parallel;
        };
        for (size_t web = 0; web < frame.bars.size(); ++web) {
            const auto& hosts = found.hosts[web];
            for (const size_t end : {0u, 1u})
                if (hosts[end]) met[web][end] = {hosts[end]->bar};
            for (const int one : met[web][0])
                for (const int other : met[web][1]) {
                    if (!areChords(static_cast<int>(web), one, other)) continue;
                    Truss_s& truss = trusses[std::minmax(one, other)];
                    truss.hasDiagonal = truss.hasDiagonal || !IsUpright(frame.bars[web]);
                    for (const size_t end : {0u, 1u})
                        if (hosts[end]) truss.carries[hosts[end]->bar == std::max(one, other)] = true;
                }
        }
        std::set<int> chords;
        for (const auto& [pair, truss] : trusses)
            if (truss.hasDiagonal && truss.carries[0] && truss.carries[1]) chords.insert({pair.first, pair.second});
        return chords;
    }
    // Where the ends meet that go to the one that stays: there, but a truss isn't made deeper or less deep by the heads of its columns.
    Vector_c PlaceOfJoint(const End_s& kept, const std::vector<End_s>& all, const std::set<int>& chords) const {
        const Bar_s& stays = frame.bars[static_cast<size_t>(kept.bar)];
        const Vector_c at = kept.end ? stays.b : stays.a, along = geometry::Normalised(stays.b - stays.a);
        const auto chord = std::ranges::find_if(all, [&chords](const End_s& end) { return chords.contains(end.bar); });
        if (chord == all.end() || !IsUpright(stays) || HasSupportAt(stays, kept.end)) return at;
        const Bar_s& bar = frame.bars[static_cast<size_t>(chord->bar)];
        return at + along * Dot((chord->end ? bar.b : bar.a) - at, along);
    }

    void JoinEnds(const std::vector<std::pair<End_s, End_s>>& joints, const std::set<int>& chords, Ends_t& ends) {
        std::vector<std::vector<size_t>> jointsOf(2 * ends.size());  // by bar and end
        const auto place = [](const End_s& end) { return 2 * static_cast<size_t>(end.bar) + static_cast<size_t>(end.end); };
        for (size_t i = 0; i < joints.size(); ++i)
            for (const End_s& end : {joints[i].first, joints[i].second}) jointsOf[place(end)].push_back(i);
        for (const auto& [one, two] : joints) {
            if (nodeAt(ends, one) >= 0) continue;
            const Bar_s &s = frame.bars[static_cast<size_t>(one.bar)], &t = frame.bars[static_cast<size_t>(two.bar)];
            End_s kept = StaysFor(s, t) ? two : one;
            std::vector<End_s> all{one, two};
            std::set<size_t> known{place(one), place(two)};
            for (size_t i = 0; i < all.size(); ++i)
                for (const size_t joint : jointsOf[place(all[i])])
                    for (const End_s& end : {joints[joint].first, joints[joint].second})
                        if (nodeAt(ends, end) < 0 && known.insert(place(end)).second) all.push_back(end);
            for (const End_s& end : all)  // a column, whichever of its beams came first
                if (IsUpright(frame.bars[static_cast<size_t>(end.bar)]) && !IsUpright(frame.bars[static_cast<size_t>(kept.bar)]) &&
                    StaysFor(frame.bars[static_cast<size_t>(kept.bar)], frame.bars[static_cast<size_t>(end.bar)]))
                    kept = end;
            const Bar_s& stays = frame.bars[static_cast<size_t>(kept.bar)];
            const int node = NodeAt(PlaceOfJoint(kept, all, chords), stays.part);
            Take(node, s.part);
            Take(node, t.part);
            for (const End_s& end : all) nodeAt(ends, end) = node;
        }
    }
    static double SteepnessOf(const Bar_s& bar) { return std::abs((bar.b - bar.a).z) / bar.Length(); }
    static bool IsUpright(const Bar_s& bar) { return SteepnessOf(bar) > 0.9; }
    static bool StaysFor(const Bar_s& s, const Bar_s& t) {  // the second one, where the end of the first goes to it
        return s.priority != t.priority ? t.priority > s.priority : SteepnessOf(t) > SteepnessOf(s) + 0.1;
    }

    struct Splice_s {  // two bars that go on as one line
        int node;
        std::array<End_s, 2> ends;
    };
    std::vector<Splice_s> FindSplices(const std::vector<int>& barOf) const {
        std::vector<std::vector<End_s>> at(frame.nodes.size());
        for (size_t i = 0; i < frame.bars.size(); ++i)
            for (const auto& [place, node] : frame.bars[i].nodes)
                if (place == 0 || place == 1) at[static_cast<size_t>(node)].push_back({static_cast<int>(i), place == 1});
        const auto wayInto = [this](const End_s& end) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(end.bar)];
            return geometry::Normalised(end.end ? bar.a - bar.b : bar.b - bar.a);
        };
        const auto runsOn = [this](const End_s& end) { return frame.bars[static_cast<size_t>(end.bar)].runsOn[end.end]; };
        const auto isHeld = [this](const End_s& end) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(end.bar)];
            return bar.keepsAxis || HasSupportAt(bar, end.end);
        };
        std::vector<Splice_s> splices;
        for (size_t node = 0; node < at.size(); ++node) {
            const std::vector<End_s>& here = at[node];
            if (barOf[node] >= 0 || here.size() < 2 || std::ranges::any_of(here, isHeld)) continue;
            std::vector<Splice_s> found;
            for (size_t i = 0; i < here.size(); ++i)
                for (size_t j = i + 1; j < here.size(); ++j)
                    if (Dot(wayInto(here[i]), wayInto(here[j])) < -0.9998 && !runsOn(here[i]))
                        found.push_back({static_cast<int>(node), {here[i], here[j]}});
            const auto staysForIt = [&](const End_s& end) {
                return StaysFor(frame.bars[static_cast<size_t>(found[0].ends[0].bar)], frame.bars[static_cast<size_t>(end.bar)]);
            };
            if (found.size() == 1 && std::ranges::none_of(here, staysForIt)) splices.push_back(found[0]);
        }
        return splices;
    }
    // How far the node at the end of a bar lies from there
    Vector_c MovedAt(const End_s& end) const {
        const Bar_s& bar = frame.bars[static_cast<size_t>(end.bar)];
        const auto [first, last] = std::ranges::minmax(bar.nodes);
        return frame.nodes[static_cast<size_t>((end.end ? last : first).second)].at - (end.end ? bar.b : bar.a);
    }
    struct Bend_s {  // a node where a bent part runs on
        int node;
        End_s from, to;  // the ends of the run
        Vector_c own;
        double place;  // on the run, from 0 to 1
    };
    std::vector<Bend_s> FindBends(const std::vector<int>& barOf) const {
        std::vector<Bend_s> bends;
        const std::vector<Bar_s>& bars = frame.bars;
        for (size_t first = 0, last = 0; first < bars.size(); first = ++last) {
            double length = bars[first].Length();
            while (bars[last].runsOn[1]) length += bars[++last].Length();
            double before = 0;
            for (size_t i = first; i < last; ++i) {
                before += bars[i].Length();
                const int node = std::ranges::max(bars[i].nodes).second;
                if (!bars[i].keepsAxis && barOf[static_cast<size_t>(node)] < 0)
                    bends.push_back({node, {static_cast<int>(first), 0}, {static_cast<int>(last), 1}, bars[i].b, before / length});
            }
        }
        return bends;
    }
    // A bent part whose ends have gone to the nodes of others goes with them as a whole, too, and keeps its form.
    Vector_c PlaceInFrame(const Bend_s& bend) const {
        return bend.own + MovedAt(bend.from) * (1 - bend.place) + MovedAt(bend.to) * bend.place;
    }

    // A girder that was split lies as the whole one did.
    Vector_c PlaceInFrame(const Splice_s& splice) const {
        std::array<Vector_c, 2> far;
        for (size_t i = 0; i < 2; ++i) {
            const auto [first, last] = std::ranges::minmax(frame.bars[static_cast<size_t>(splice.ends[i].bar)].nodes);
            far[i] = frame.nodes[static_cast<size_t>((splice.ends[i].end ? first : last).second)].at;
        }
        const Bar_s &bar = frame.bars[static_cast<size_t>(splice.ends[0].bar)], &next = frame.bars[static_cast<size_t>(splice.ends[1].bar)];
        const Vector_c own = splice.ends[0].end ? bar.b : bar.a;
        if (const double length = bar.Length(), whole = length + next.Length(); bar.IsBent() && next.IsBent()) {  // halves of an arch
            const End_s beyond[] = {{splice.ends[0].bar, !splice.ends[0].end}, {splice.ends[1].bar, !splice.ends[1].end}};
            return own + MovedAt(beyond[0]) * (1 - length / whole) + MovedAt(beyond[1]) * (length / whole);
        }
        const double opposite = geometry::PlaceOnSegment(own, far[0], far[1]);
        const Vector_c at = far[0] + (far[1] - far[0]) * opposite;
        return opposite <= 0 || opposite >= 1 || Distance(at, own) < 0.1 ? own : at;
    }

    // The nodes between the ends of a bar were made on its own axis.
    void Straighten() {
        std::vector<int> barOf(frame.nodes.size(), -1);  // on whose line a node has to lie
        std::vector<std::array<size_t, 2>> others;       // a bar and one of its nodes, which lies on another's line, too
        for (size_t i = 0; i < frame.bars.size(); ++i)
            for (size_t n = 0; n < frame.bars[i].nodes.size(); ++n) {
                const auto& [place, node] = frame.bars[i].nodes[n];
                if (frame.bars[i].keepsAxis || place == 0 || place == 1) continue;
                int& bar = barOf[static_cast<size_t>(node)];
                if (bar < 0)
                    bar = static_cast<int>(i);
                else
                    others.push_back({i, n});
            }
        const std::vector<Splice_s> splices = FindSplices(barOf);
        const std::vector<Bend_s> bends = FindBends(barOf);
        std::vector<Vector_c> before;
        for (const Node_s& node : frame.nodes) before.push_back(node.at);
        double most = 0;  // no line goes farther than the ends of others: in a ring they would lead each other away
        for (size_t i = 0; i < frame.bars.size(); ++i)
            for (const int end : {0, 1}) most = std::max(most, geometry::Length(MovedAt({static_cast<int>(i), end})));
        const auto follow = [&](int node, const Vector_c& at) {
            if (Distance(at, frame.nodes[static_cast<size_t>(node)].at) < 0.1 || Distance(at, before[static_cast<size_t>(node)]) > most + 1)
                return false;
            MoveNode(node, at);
            return true;
        };
        constexpr int mostRounds = 100;  // beams rest on beams that rest on beams; some in a ring
        bool isMoved = true;
        for (int round = 0; isMoved && round < mostRounds; ++round) {
            isMoved = false;
            for (size_t i = 0; i < frame.bars.size(); ++i)
                for (const auto& [place, node] : frame.bars[i].nodes) {
                    if (place == 0 || place == 1 || barOf[static_cast<size_t>(node)] != static_cast<int>(i)) continue;
                    isMoved |= follow(node, PlaceInFrame(frame.bars[i], place));
                }
            for (const Bend_s& bend : bends) isMoved |= follow(bend.node, PlaceInFrame(bend));
            for (const Splice_s& splice : splices) isMoved |= follow(splice.node, PlaceInFrame(splice));
        }
        for (const auto& [i, n] : others) {
            const auto [place, node] = frame.bars[i].nodes[n];
            const Vector_c at = PlaceInFrame(frame.bars[i], place);
            if (Distance(at, frame.nodes[static_cast<size_t>(node)].at) < 1) continue;
            const int own = NodeAt(at, frame.bars[i].part);
            frame.bars[i].nodes[n].second = own;
            frame.links.push_back({0, {node, own}, 0});
        }
    }
    void MoveNode(int node, const Vector_c& at) {
        frame.nodes[static_cast<size_t>(node)].at = at;
        cells.emplace(cellOf(at), node);
    }

    void Link(const Crossing_s& crossing) {
        const int a = NodeOn(frame.bars[static_cast<size_t>(crossing.bar[0])], crossing.place[0]);
        const int b = NodeOn(frame.bars[static_cast<size_t>(crossing.bar[1])], crossing.place[1]);
        if (Distance(frame.nodes[static_cast<size_t>(a)].at, frame.nodes[static_cast<size_t>(b)].at) < 1) {  // no room for a link
            if (a != b) frame.links.push_back({0, {a, b}, 0});
            if (!crossing.hinges[0] && !crossing.hinges[1]) return;
            const auto isEnd = [](double place) { return place == 0 || place == 1; };  // who runs on would break there
            const bool isAtFirst = isEnd(crossing.place[0]) && (crossing.hinges[0] || !isEnd(crossing.place[1]));
            hinges.insert(isAtFirst ? std::pair(crossing.bar[0], a) : std::pair(crossing.bar[1], b));
            return;
        }
        const bool isRigid = !crossing.hinges[0] && !crossing.hinges[1] && !crossing.slides;
        if (isRigid && !rigidLinks.emplace(std::min(a, b), std::max(a, b)).second) return;  // two beams meet on top of a third
        Link_s& link = frame.links.emplace_back(Link_s{0, {a, b}, 0});
        for (size_t end = 0; end < 2; ++end)
            if (crossing.hinges[end]) link.release[end].code = {0, 0, 0, 0, 1, 1};
        if (!crossing.slides) return;
        const Bar_s& along = frame.bars[static_cast<size_t>(crossing.bar[0])];
        link.localY = geometry::Normalised(along.b - along.a);
        link.release[1].code[1] = 1;
    }

    // Parts that a user has connected although they lie apart
    void AddDistantPairs(const std::set<std::pair<int, int>>& met, std::vector<Crossing_s>& crossings) {
        std::multimap<int, int> barsOf;
        if (!joins.Wanted().empty())
            for (size_t i = 0; i < frame.bars.size(); ++i) barsOf.emplace(frame.bars[i].part, static_cast<int>(i));
        for (const auto& pair : joins.Wanted()) {
            if (met.contains(pair)) continue;
            double least = 0;
            std::optional<Crossing_s> best;
            const auto [from, to] = barsOf.equal_range(pair.first);
            for (auto i = from; i != to; ++i) {
                const auto [first, last] = barsOf.equal_range(pair.second);
                for (auto j = first; j != last; ++j) {
                    double onS = 0, onT = 0;
                    const double distance =
                        nearestPlaces(frame.bars[static_cast<size_t>(i->second)], frame.bars[static_cast<size_t>(j->second)], onS, onT);
                    if (best && distance >= least) continue;
                    least = distance;
                    best = CrossingOf(i->second, j->second, onS, onT, joins.Of(pair.first, pair.second));
                }
            }
            if (best) crossings.push_back(*best);
        }
    }

    void AddOwnNodes() {
        std::map<int, int> byRecord;
        const geoBoxIndex_c boxes = boxesOf(frame.bars);
        for (const int id : db().Referrers(model.id, DB_ANALYSIS_NODE)) {
            const auto* own = db().Get<db_analysis_node_s>(id);
            if (!own) continue;
            int node = -1;
            for (const uint32_t i : boxes.FindAround(own->position, merged)) {  // on a bar it divides it
                Bar_s& bar = frame.bars[i];
                const double place = geometry::PlaceOnSegment(own->position, bar.a, bar.b);
                const bool isOnBar =
                    Distance(bar.At(place), own->position) < merged || Distance(PlaceInFrame(bar, place), own->position) < merged;
                if (node < 0 && isOnBar) node = NodeOn(bar, place);
            }
            if (node < 0) node = NodeAt(own->position);
            Node_s& made = frame.nodes[static_cast<size_t>(node)];
            made.record = id;
            if (own->supported) {
                made.supported = true;
                made.support = own->support;
                if (own->frame.size() == 3) {
                    made.x = own->frame[1] - own->frame[0];
                    made.y = own->frame[2] - own->frame[0];
                }
            }
            byRecord[id] = node;
        }
        for (const int id : db().Referrers(model.id, DB_ANALYSIS_NODELINK)) {
            const auto* own = db().Get<db_analysis_nodelink_s>(id);
            if (!own || !byRecord.contains(own->a) || !byRecord.contains(own->b)) continue;
            const int a = byRecord[own->a], b = byRecord[own->b];
            std::erase_if(frame.links, [a, b](const Link_s& link) {  // the computed one, whose place it takes
                return !link.record && ((link.node[0] == a && link.node[1] == b) || (link.node[0] == b && link.node[1] == a));
            });
            if (a == b) continue;
            Link_s& link = frame.links.emplace_back(Link_s{id, {a, b}, id});
            link.localY = own->localY;
            if (own->hasReleases) {
                link.release[0] = own->releaseA;
                link.release[1] = own->releaseB;
            }
        }
        MergeNodes(byRecord);
    }

    // What met at the merged nodes meets at the one that stays.
    void MergeNodes(const std::map<int, int>& byRecord) {
        std::map<int, int> into;
        for (const auto& [id, node] : byRecord)
            for (const int gone : db().Get<db_analysis_node_s>(id)->merged)
                if (const auto found = byRecord.find(gone); found != byRecord.end() && found->second != node) into[found->second] = node;
        if (into.empty()) return;
        const auto change = [&into](int& node) {
            for (size_t steps = 0; steps <= into.size(); ++steps)  // a chain, or in error a ring
                if (const auto found = into.find(node); found != into.end()) node = found->second;
        };
        for (const auto& [gone, stays] : into) {
            int node = stays;
            change(node);
            Node_s &from = frame.nodes[static_cast<size_t>(gone)], &to = frame.nodes[static_cast<size_t>(node)];
            if (from.supported && !to.supported) {
                to.supported = true;
                to.support = from.support;
                to.x = from.x;
                to.y = from.y;
            }
            from.supported = false;
        }
        for (Bar_s& bar : frame.bars)
            for (auto& [place, node] : bar.nodes) change(node);
        for (Area_s& area : frame.areas)
            for (int& node : area.nodes) change(node);
        for (Link_s& link : frame.links) {
            change(link.node[0]);
            change(link.node[1]);
        }
        std::erase_if(frame.links, [](const Link_s& link) { return link.node[0] == link.node[1]; });
        std::set<std::pair<int, int>> moved;
        for (auto [bar, node] : hinges) {
            change(node);
            moved.emplace(bar, node);
        }
        hinges = std::move(moved);
    }

    // Members
    // ------------------------------------------------------------------------------------------------------------------------------------

    static bool IsHingedAtItsEnds(const db_analysis_part_s& part) {  // and goes through at nodes between, or these could move across it
        return part.analysisType == ANALYSIS_TRUSS || part.analysisType == ANALYSIS_TENSION || part.analysisType == ANALYSIS_COMPRESSION;
    }

    static bool IsHinged(const db_end_condition_s& end) {
        const auto& code = (end.kind == 1 ? end.support : end.connection).code;
        return code[4] != 0 && code[5] != 0;
    }

    void Split(Bar_s& bar, const db_analysis_part_s& part) {  // as its properties ask
        const double whole = std::max(bar.whole, bar.Length());
        const auto splitAt = [&](double distance) {  // from the start of the part
            if (const double onBar = distance - bar.before; onBar > 0 && onBar < bar.Length()) NodeOn(bar, onBar / bar.Length());
        };
        // Each member has the section of its middle. What is hinged or goes slack stays whole: nothing would hold the nodes between.
        constexpr int ofTapered = 7, ofBowing = 3;  // axial forces push on what bows, too
        const bool isTapered = !IsHingedAtItsEnds(part) && changesAlong(profileOf(part));
        const bool mayBow = model.analysisMethod == P_DELTA && !(IsHinged(part.start) && IsHinged(part.end)) && !IsHingedAtItsEnds(part);
        const int count = std::max({std::min(part.splitCount, 100), isTapered ? ofTapered : 0, mayBow ? ofBowing : 0});
        for (int i = 1; i <= count; ++i) splitAt(whole * i / (count + 1.0));
        for (const double distance : part.splitDistances) splitAt(distance);
    }

    // A connection that releases nothing, as each one does at first, leaves the part as its own properties say.
    Restraint_s ReleaseOf(const db_analysis_part_s& part, size_t end) {
        const auto found = frame.jointReleases.find(part.part);
        const bool isByJoint = found != frame.jointReleases.end() && found->second[end] != Restraint_s();
        return isByJoint ? found->second[end] : (end ? part.end : part.start).connection;
    }
    void AskConnections() {
        if (!model.releaseByJoint) return;
        std::map<int, std::array<const Bar_s*, 2>> ends;  // part → its first and its last bar
        for (const Bar_s& bar : frame.bars)
            if (const auto [of, isNew] = ends.try_emplace(bar.part, std::array{&bar, &bar}); !isNew) of->second[1] = &bar;
        ends.erase(0);
        for (const auto& [part, bars] : ends) frame.jointReleases[part] = releasesByConnections(part, bars[0]->a, bars[1]->b);
    }

    // Where neighbours have been merged into one node nothing lies between them: the pieces beside take what lay there.
    // Answers from where to where each node had its places.
    static std::vector<std::pair<double, double>> CloseGaps(Bar_s& bar) {
        std::vector<std::pair<double, double>> places;
        int before = -1;
        for (const auto& [place, node] : bar.nodes) {
            if (node != before) places.emplace_back(place, place);
            places.back().second = place;
            before = node;
        }
        const auto gone = std::ranges::unique(bar.nodes, {}, &std::pair<double, int>::second);
        bar.nodes.erase(gone.begin(), gone.end());
        if (bar.nodes.size() > 1) bar.nodes.back().first = places.back().second;
        return places;
    }

    void Divide() {
        AskConnections();
        std::vector<int> barsAt(frame.nodes.size());
        for (const Bar_s& bar : frame.bars)
            for (const auto& [place, node] : bar.nodes) ++barsAt[static_cast<size_t>(node)];
        const auto isTip = [&](int bar, int end, int node) {  // that hangs on nothing, and only carries: no hinge holds what lies on it
            return laden.contains({bar, end}) && node < std::ssize(barsAt) && barsAt[static_cast<size_t>(node)] == 1;
        };
        std::map<int, int> count;  // members of an analysis part
        for (size_t i = 0; i < frame.bars.size(); ++i) {
            Bar_s& bar = frame.bars[i];
            const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
            if (part) Split(bar, *part);
            std::ranges::sort(bar.nodes);
            const std::vector<std::pair<double, double>> places = CloseGaps(bar);
            for (size_t n = 0; n + 1 < bar.nodes.size(); ++n) {
                Member_s member;
                member.id = ids.Of(bar.analysisPart, Kind_e::MEMBER, count[bar.analysisPart]++);
                member.bar = static_cast<int>(i);
                member.from = bar.nodes[n].first;
                member.to = bar.nodes[n + 1].first;
                member.node[0] = bar.nodes[n].second;
                member.node[1] = bar.nodes[n + 1].second;
                const int index = static_cast<int>(i);
                if (part && bar.IsFirst() && n == 0 && !isTip(index, 0, member.node[0])) member.release[0] = ReleaseOf(*part, 0);
                if (part && bar.IsLast() && n + 2 == bar.nodes.size() && !isTip(index, 1, member.node[1]))
                    member.release[1] = ReleaseOf(*part, 1);
                for (const db_member_release_s& inner : part ? part->innerReleases : std::vector<db_member_release_s>())
                    if (const auto& [from, to] = places[inner.end ? n + 1 : n]; inner.segment == bar.segment &&
                                                                                (from - inner.place) * bar.Length() < merged &&
                                                                                (inner.place - to) * bar.Length() < merged)
                        member.release[inner.end ? 1 : 0] = inner.release;
                if (part && IsHingedAtItsEnds(*part))
                    for (const size_t end : {0u, 1u})  // of the part
                        if (end ? bar.IsLast() && n + 2 == bar.nodes.size() : bar.IsFirst() && n == 0)
                            member.release[end].code[4] = member.release[end].code[5] = 1;
                for (size_t end = 0; end < 2; ++end)
                    if (hinges.contains({static_cast<int>(i), member.node[end]}))
                        for (const size_t direction : {4u, 5u})
                            if (member.release[end].code[direction] == 0) member.release[end].code[direction] = 1;
                bar.members.push_back(static_cast<int>(frame.members.size()));
                frame.members.push_back(member);
            }
            for (const auto& [place, node] : bar.nodes) frame.nodes[static_cast<size_t>(node)].bars.push_back(static_cast<int>(i));
        }
        for (size_t i = 0; i < frame.areas.size(); ++i)
            for (const int node : frame.areas[i].nodes) frame.nodes[static_cast<size_t>(node)].areas.push_back(static_cast<int>(i));
    }

    void Support() {
        struct Foot_s {
            const Bar_s* bar;
            const db_end_condition_s* condition;
            int node;
        };
        std::vector<Foot_s> feet;
        for (const Bar_s& bar : frame.bars) {
            const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
            if (!part || bar.nodes.empty()) continue;
            if (bar.IsFirst() && part->start.kind == 1) feet.push_back({&bar, &part->start, bar.nodes.front().second});
            if (bar.IsLast() && part->end.kind == 1) feet.push_back({&bar, &part->end, bar.nodes.back().second});
        }
        // From the ground upwards: who clamps the feet of all columns doesn't mean their splices. What holds a column only sideways is
        // meant.
        std::ranges::stable_sort(feet, {}, [this](const Foot_s& foot) { return frame.nodes[static_cast<size_t>(foot.node)].at.z; });
        std::set<int> goingOn;
        for (const auto& [bar, condition, node] : feet) {
            Node_s& at = frame.nodes[static_cast<size_t>(node)];
            if (at.supported) continue;
            const auto& code = condition->support.code;
            const bool isFoot = std::all_of(code.begin(), code.begin() + 3, [](int direction) { return direction == 0; });
            if (isFoot && IsUpright(*bar) && GoesOnToTheGround(*bar, node)) {
                goingOn.insert(bar->part);
                continue;
            }
            at.supported = true;
            at.support = condition->support;
            at.x = condition->x;
            at.y = condition->y;
        }
        if (!goingOn.empty())
            frame.warnings.push_back("these columns stand on others, and their supports there are left out:" +
                                     listOf({goingOn.begin(), goingOn.end()}));
        for (const Area_s& area : frame.areas)
            if (const auto* part = db().Get<db_analysis_part_s>(area.analysisPart))
                for (const db_analysis_offset_s& edge : part->areaEdges)
                    if (edge.hasSupport && edge.i == 0 && edge.j >= 0 && edge.j < std::ssize(area.corners)) SupportEdge(area, edge);
    }
    // Whether other columns go on below its foot as far as to a support
    bool GoesOnToTheGround(const Bar_s& column, int foot) const {
        const auto below = [this](int bar, int node) {  // where it ends below the node, else -1
            const Bar_s& of = frame.bars[static_cast<size_t>(bar)];
            const int low = (of.a.z < of.b.z ? of.nodes.front() : of.nodes.back()).second;
            return IsUpright(of) && frame.nodes[static_cast<size_t>(low)].at.z < frame.nodes[static_cast<size_t>(node)].at.z - 1 ? low : -1;
        };
        for (int node = foot; node >= 0;) {
            const Node_s& at = frame.nodes[static_cast<size_t>(node)];
            if (node != foot && at.supported) return true;
            int next = -1;
            for (const int bar : at.bars)
                if (&frame.bars[static_cast<size_t>(bar)] != &column) next = std::max(next, below(bar, node));
            node = next;
        }
        return false;
    }
    void TellOfFallingParts() {  // from which no way leads to a support
        std::vector<int> next(frame.nodes.size());
        std::iota(next.begin(), next.end(), 0);
        const auto groupOf = [&next](int node) {
            while (next[static_cast<size_t>(node)] != node)
                node = next[static_cast<size_t>(node)] = next[static_cast<size_t>(next[static_cast<size_t>(node)])];
            return node;
        };
        const auto join = [&](const auto& nodes) {
            for (const int node : nodes) next[static_cast<size_t>(groupOf(node))] = groupOf(*std::begin(nodes));
        };
        for (const Bar_s& bar : frame.bars) join(bar.nodes | std::views::values);
        for (const Area_s& area : frame.areas) join(area.nodes);
        for (const Link_s& link : frame.links) join(link.node);
        for (const HeldNodes_s& held : diaphragmsOf(frame)) join(held.nodes);
        std::set<int> held, falling;
        for (int node = 0; node < std::ssize(frame.nodes); ++node)
            if (frame.nodes[static_cast<size_t>(node)].supported) held.insert(groupOf(node));
        for (const Bar_s& bar : frame.bars)
            if (bar.part && !bar.nodes.empty() && !held.contains(groupOf(bar.nodes.front().second))) falling.insert(bar.part);
        if (held.empty() || falling.empty()) return;
        frame.warnings.push_back("nothing holds these parts:" + listOf({falling.begin(), falling.end()}) +
                                 ". Select one and the part that should hold it, and use \"Connect two parts\"");
    }
    // The lowest node of an upright bar at which a beam holds it, if the bar ends that close below its axis; -1: none
    int BeamAtFootOf(const Bar_s& bar, double below) const {
        const bool startIsLow = bar.a.z < bar.b.z;
        for (size_t i = 1; i < bar.nodes.size(); ++i) {
            const auto& [place, node] = bar.nodes[startIsLow ? i : bar.nodes.size() - 1 - i];
            const double above = (startIsLow ? place : 1 - place) * bar.Length();
            const auto isBeamThere = [&](int other) {
                const Bar_s& beam = frame.bars[static_cast<size_t>(other)];
                return std::abs((beam.b - beam.a).z) < 0.3 * beam.Length() && above < 2 * beam.reach + below;
            };
            if (std::ranges::any_of(frame.nodes[static_cast<size_t>(node)].bars, isBeamThere)) return node;
        }
        return -1;
    }
    // The node at the lower end. Where only a short stub hangs below a beam, as that of a post which ends flush with it, the beam's
    int FootOf(const Bar_s& bar) const {
        const int foot = (bar.a.z < bar.b.z ? bar.nodes.front() : bar.nodes.back()).second;
        const Node_s& at = frame.nodes[static_cast<size_t>(foot)];
        if (!IsUpright(bar) || at.supported || at.bars.size() > 1 || !at.areas.empty()) return foot;
        constexpr double flush = 50;
        const int beam = BeamAtFootOf(bar, flush);
        return beam < 0 ? foot : beam;
    }
    static bool StandsOnNothing(const Bar_s& bar, const Node_s& foot) {
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        constexpr int column = 1;
        return part && part->analysisClass == column && foot.bars.size() == 1 && foot.areas.empty();
    }
    // What was decided by hand, or by models of before, may no longer fit what stands below.
    void TellOfColumns() {
        std::set<int> linked;
        for (const Link_s& link : frame.links) linked.insert(link.node, link.node + 2);
        const auto goesDown = [this](int bar, const Node_s& from) {  // steeply, from there
            const Bar_s& of = frame.bars[static_cast<size_t>(bar)];
            constexpr double least = 500;
            return std::min(of.a.z, of.b.z) < from.at.z - least && std::abs((of.b - of.a).z) > 0.7 * of.Length();
        };
        const auto isHeldBelow = [&](int bar, int node) {  // a beam that runs on through the node
            const auto& nodes = frame.bars[static_cast<size_t>(bar)].nodes;
            return nodes.front().second != node && nodes.back().second != node && std::ranges::any_of(nodes, [&](const auto& on) {
                       const Node_s& at = frame.nodes[static_cast<size_t>(on.second)];
                       return std::ranges::any_of(at.bars, [&](int other) { return goesDown(other, at); });
                   });
        };
        constexpr int column = 1;
        for (const Bar_s& bar : frame.bars) {
            const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
            if (!part || part->analysisClass != column || bar.nodes.empty()) continue;
            const bool startIsLow = bar.a.z < bar.b.z;
            if (!(startIsLow ? bar.IsFirst() : bar.IsLast())) continue;
            const int index = FootOf(bar);
            const Node_s& foot = frame.nodes[static_cast<size_t>(index)];
            const std::string height = " at the height " + conversion::Format("%.0f", foot.at.z);
            if (!foot.supported && StandsOnNothing(bar, foot) && !linked.contains(index))
                frame.warnings.push_back("the column " + std::to_string(bar.part) + " stands on nothing" + height);
            const auto below = std::ranges::find_if(foot.bars, [&](int other) {
                return frame.bars[static_cast<size_t>(other)].analysisPart != bar.analysisPart &&
                       (goesDown(other, foot) || isHeldBelow(other, index));
            });
            if (foot.supported && !foot.record && below != foot.bars.end())
                frame.warnings.push_back("the column " + std::to_string(bar.part) + " stands on the ground" + height +
                                         ", though the part " + std::to_string(frame.bars[static_cast<size_t>(*below)].part) +
                                         " is below it");
        }
    }

    // What rises from the height of the supports beside it, as a ramp or a stair, and has neither a support there nor a part below it
    void TellOfFeetWithoutSupport() {
        std::set<int> linked, unheld, onBeams;
        for (const Link_s& link : frame.links) linked.insert(link.node, link.node + 2);
        std::vector<Vector_c> supports;
        for (const Node_s& node : frame.nodes)
            if (node.supported) supports.push_back(node.at);
        if (supports.empty()) return;  // who calculates is told
        constexpr double step = 500, leastRise = 0.05;
        const auto isAnyAt = [this](int node, const auto& isSuch) {  // isSuch(passes, slope away from there)
            return std::ranges::any_of(frame.nodes[static_cast<size_t>(node)].bars, [&](int i) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                const bool isStart = bar.nodes.front().second == node, isEnd = bar.nodes.back().second == node;
                const bool runsOn = (isStart && !bar.IsFirst()) || (isEnd && !bar.IsLast());
                return isSuch((!isStart && !isEnd) || runsOn, (isStart ? bar.b - bar.a : bar.a - bar.b).z / bar.Length());
            });
        };
        const auto isHeldFromBelow = [&](int node) {
            return isAnyAt(node, [](bool passes, double slope) { return !passes && slope < -leastRise; });
        };
        const auto isOnBeam = [&](int node) { return isAnyAt(node, [](bool passes, double) { return passes; }); };
        const auto isOfTruss = [&](int node) {
            return isAnyAt(node, [](bool passes, double slope) { return !passes && slope > 0.2 && slope < 0.95; });
        };
        const auto isAsLowAsSupports = [&](const Vector_c& foot) {
            const auto aside = [&foot](const Vector_c& at) { return std::hypot(at.x - foot.x, at.y - foot.y); };
            return std::ranges::min_element(supports, {}, aside)->z > foot.z - step;
        };
        for (const Bar_s& bar : frame.bars) {
            if (!bar.part || bar.nodes.empty() || std::abs((bar.b - bar.a).z) < leastRise * bar.Length()) continue;
            const bool startIsLow = bar.a.z < bar.b.z;
            const int index = FootOf(bar);
            const Node_s& foot = frame.nodes[static_cast<size_t>(index)];
            if (!(startIsLow ? bar.IsFirst() : bar.IsLast()) || foot.supported || linked.contains(index)) continue;
            if (StandsOnNothing(bar, foot)) continue;  // which is told
            if (isHeldFromBelow(index) || !isAsLowAsSupports(foot.at)) continue;
            if (!isOnBeam(index))
                unheld.insert(bar.part);
            else if (IsUpright(bar) && !isOfTruss(index))
                onBeams.insert(bar.part);
        }
        if (!onBeams.empty())
            frame.warnings.push_back(
                "these columns stand on beams that are as low as the supports beside them:" + listOf({onBeams.begin(), onBeams.end()}) +
                ". If the ground is there, take \"Support pinned\" for their feet");
        if (!unheld.empty())
            frame.warnings.push_back("these parts begin as low as the supports beside them, and nothing holds their lower ends:" +
                                     listOf({unheld.begin(), unheld.end()}) +
                                     ". If they stand on the ground, take \"Support pinned\" for these ends");
    }

    double GroundLevel() const {  // the lowest support, or +0 where others stand there beside a cellar
        double lowest = 1e300;
        bool isAtZero = false;
        for (const Node_s& node : frame.nodes) {
            if (!node.supported || node.bars.empty()) continue;
            lowest = std::min(lowest, node.at.z);
            isAtZero = isAtZero || std::abs(node.at.z) < 500;
        }
        return isAtZero ? std::max(lowest, 0.0) : lowest;
    }
    // Above the ground, with nothing drawn below them, the library takes feet for supports, as there may be a hill. A post that ends a
    // little below a beam rather hangs there, also when it isn't a storey higher.
    void TellOfFeetInTheAir() {
        constexpr double storey = 1500, step = 500, stub = 300, next = 100;
        const double ground = GroundLevel();
        std::set<int> high;
        for (const Bar_s& bar : frame.bars) {
            const bool startIsLow = bar.a.z < bar.b.z;
            const Vector_c& foot = startIsLow ? bar.a : bar.b;
            if (!bar.part || bar.nodes.empty() || foot.z < ground + step || !(startIsLow ? bar.IsFirst() : bar.IsLast())) continue;
            if (foot.z < ground + storey && (!IsUpright(bar) || BeamAtFootOf(bar, stub) < 0)) continue;
            if (!frame.nodes[static_cast<size_t>(FootOf(bar))].supported || !Analysis_i::Get()->IsGroundFound(bar.analysisPart)) continue;
            geometry::Extrema_c below;
            below.Add(foot - Vector_c{50, 50, next});
            below.Add(foot + Vector_c{50, 50, -5});
            const auto isThere = [&](int id) { return id != bar.part && db().Get<db_part_s>(id); };  // a base plate means ground, too
            if (std::ranges::none_of(state().model->ObjectsInBox(below), isThere)) high.insert(bar.part);
        }
        if (!high.empty())
            frame.warnings.push_back("these columns have supports above the ground, with nothing below them:" +
                                     listOf({high.begin(), high.end()}) + ". If no ground is there, take \"Connected\" for their feet");
    }

    void TellOfEndsOnWalls() {
        std::set<int> linked;
        for (const Link_s& link : frame.links) linked.insert(link.node, link.node + 2);
        const auto isWallAt = [](const Area_s& area, const Vector_c& p) {
            if (area.corners.empty()) return false;  // programs give them one by one
            constexpr double joint = 50;
            const double near = area.thickness / 2 + joint;
            const Vector_c normal = geometry::NormalOf(area.corners);
            geometry::Extrema_c box;
            for (const Vector_c& corner : area.corners) box.Add(corner);
            box.Grow(near);
            return std::abs(normal.z) < 0.3 && std::abs(Dot(p - area.corners[0], normal)) < near && box.Contains(p);
        };
        const auto isHeldAt = [this](int node) {  // by a post or a brace below it, or by a beam that runs on there
            std::set<int> ending;
            return std::ranges::any_of(frame.nodes[static_cast<size_t>(node)].bars, [&](int i) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                const bool isStart = bar.nodes.front().second == node, isEnd = bar.nodes.back().second == node;
                const Vector_c way = isStart ? bar.b - bar.a : bar.a - bar.b;
                return (!isStart && !isEnd) || way.z < -0.6 * bar.Length() || !ending.insert(bar.analysisPart).second;
            });
        };
        for (const Bar_s& bar : frame.bars) {
            if (bar.nodes.empty()) continue;
            for (const int index : {bar.nodes.front().second, bar.nodes.back().second}) {
                const Node_s& end = frame.nodes[static_cast<size_t>(index)];
                if (end.supported || linked.contains(index) || isHeldAt(index)) continue;
                const auto wall = std::ranges::find_if(frame.areas, [&](const Area_s& area) { return isWallAt(area, end.at); });
                if (wall == frame.areas.end()) continue;
                frame.warnings.push_back("the part " + std::to_string(bar.part) + " ends on the wall " + std::to_string(wall->part) +
                                         ", and walls hold nothing in the calculation. Take \"Support pinned\" for that end");
            }
        }
    }

    void SupportEdge(const Area_s& area, const db_analysis_offset_s& edge) {  // all nodes that lie on it
        const size_t corner = static_cast<size_t>(edge.j);
        const Vector_c &a = area.corners[corner], &b = area.corners[(corner + 1) % area.corners.size()];
        for (Node_s& node : frame.nodes)
            if (!node.supported && geometry::DistanceToSegment(node.at, a, b) < least) {
                node.supported = true;
                node.support = edge.support;
            }
    }

    void TellOfLooseNodes() {  // they were stored, and what they held has moved: their supports hold nothing
        std::vector<bool> isHeld(frame.nodes.size());
        for (const Link_s& link : frame.links)
            for (const int node : link.node) isHeld[static_cast<size_t>(node)] = true;
        for (size_t i = 0; i < frame.nodes.size(); ++i) {
            const Node_s& node = frame.nodes[i];
            if (!node.record || isHeld[i] || !node.bars.empty() || !node.areas.empty()) continue;
            const auto told = [](double mm) { return conversion::Format("%.0f", mm); };
            frame.warnings.push_back("no member meets the node at " + told(node.at.x) + ", " + told(node.at.y) + ", " + told(node.at.z));
        }
    }

    void TellOfLooseEnds() {  // which nearly meet another part
        std::set<int> linked, told;
        for (const Link_s& link : frame.links) linked.insert(link.node, link.node + 2);
        for (const Neighbours_s& pair : passing)
            for (const size_t k : {0u, 1u}) {
                const Bar_s &bar = frame.bars[static_cast<size_t>(pair.crossing.bar[k])],
                            &other = frame.bars[static_cast<size_t>(pair.crossing.bar[1 - k])];
                const double place = pair.crossing.place[k];
                if ((place != 0 && place != 1) || bar.nodes.empty()) continue;
                const int index = (place == 0 ? bar.nodes.front() : bar.nodes.back()).second;
                const Node_s& end = frame.nodes[static_cast<size_t>(index)];
                if (end.supported || end.bars.size() > 1 || !end.areas.empty() || linked.contains(index) || !told.insert(index).second)
                    continue;
                frame.warnings.push_back("the part " + std::to_string(bar.part) + " ends " + lengthText(pair.gap) + " beside the part " +
                                         std::to_string(other.part) +
                                         ", and they are not joined. If one holds the other, select both and use \"Connect two parts\"");
            }
    }

    // Ends go to the nodes of what they meet. Where one goes farther aside than the other the bar lies askew. Where both go the same way
    // what rests on it has lost its lever.
    void TellOfMovedBars() {
        constexpr double unseen = 150;
        for (const Bar_s& bar : frame.bars) {
            if (bar.keepsAxis || bar.nodes.size() < 2) continue;
            const auto movedAt = [&](const std::pair<double, int>& on) {
                const Vector_c moved = frame.nodes[static_cast<size_t>(on.second)].at - bar.At(on.first),
                               along = geometry::Normalised(bar.b - bar.a);
                return moved - along * Dot(moved, along);
            };
            const double aside = Distance(movedAt(bar.nodes.front()), movedAt(bar.nodes.back()));
            if (aside > unseen)
                frame.warnings.push_back("the part " + std::to_string(bar.part) +
                                         " lies askew in the calculation: one of its ends was moved " + lengthText(aside) +
                                         " aside to meet others");
            const auto lostLeverAt = [&](const std::pair<double, int>& on) {  // of forces that go down
                const Vector_c moved = movedAt(on);
                return std::hypot(moved.x, moved.y);
            };
            const double lost = std::min(lostLeverAt(bar.nodes.front()), lostLeverAt(bar.nodes.back()));
            if (aside <= unseen && lost > unseen)
                frame.warnings.push_back("the part " + std::to_string(bar.part) + " was moved " + lengthText(lost) +
                                         " aside to meet others, and the calculation leaves out the moment that this distance gives. "
                                         "To count it, take \"Yes\" for \"Keep axis position\" in the part's analysis properties");
        }
    }

    // What makes a calculation inexact: members and links that are much shorter than others, and nodes that nearly meet
    void TellOfShortPieces() {
        const auto limit = [](const char* option) { return state().options ? state().options->GetDouble(option) : 0; };
        const auto tell = [this](const std::string& what, double length) {
            frame.warnings.push_back(what + " only " + lengthText(length));
        };
        if (const double least = limit("QZ_AD_SHORT_MEMBER_WARNING_LIMIT"); least > 0)
            for (const Member_s& member : frame.members)
                if (const double length = (member.to - member.from) * frame.bars[static_cast<size_t>(member.bar)].Length(); length < least)
                    tell("the length of member " + std::to_string(member.number) + " is", length);
        const auto apart = [this](int a, int b) {
            return Distance(frame.nodes[static_cast<size_t>(a)].at, frame.nodes[static_cast<size_t>(b)].at);
        };
        const auto between = [this](int a, int b) {
            return " nodes " + std::to_string(frame.nodes[static_cast<size_t>(a)].number) + " and " +
                   std::to_string(frame.nodes[static_cast<size_t>(b)].number);
        };
        if (const double least = limit("QZ_AD_SHORT_RIGIDLINK_WARNING_LIMIT"); least > 0)
            for (const Link_s& link : frame.links)
                if (const double length = apart(link.node[0], link.node[1]); length < least)
                    tell("the length of the link between" + between(link.node[0], link.node[1]) + " is", length);
        const double least = limit("QZ_AD_NEAR_NODES_WARNING_LIMIT");
        std::vector<int> nodes(least > 0 ? frame.nodes.size() : 0);
        std::iota(nodes.begin(), nodes.end(), 0);
        std::ranges::sort(nodes, {}, [this](int node) { return frame.nodes[static_cast<size_t>(node)].at.x; });
        for (size_t i = 0; i < nodes.size(); ++i)
            for (size_t j = i + 1; j < nodes.size(); ++j) {
                const Node_s &a = frame.nodes[static_cast<size_t>(nodes[i])], &b = frame.nodes[static_cast<size_t>(nodes[j])];
                if (b.at.x - a.at.x >= least) break;
                const bool areUsed = !a.bars.empty() && !b.bars.empty();  // others have been merged into these
                if (const double distance = apart(nodes[i], nodes[j]); areUsed && distance < least)
                    tell("the distance of" + between(nodes[i], nodes[j]) + " is", distance);
            }
    }

    // Nodes are known by their place, the others by their part.
    // ----------------------------------------------------------------------------------

    void Number() {
        std::map<int, int> taken;
        for (size_t i = 0; i < frame.nodes.size(); ++i) {
            Node_s& node = frame.nodes[i];
            uint64_t hash = 1469598103934665603u;
            for (const double coordinate : {node.at.x, node.at.y, node.at.z})
                hash = (hash ^ static_cast<uint64_t>(std::llround(coordinate))) * 1099511628211u;
            node.id = 0x20000000 + static_cast<int>((hash >> 20) & 0x1FFFFFFF);
            if (node.record) node.id = node.record;
            while (taken.contains(node.id)) ++node.id;
            taken[node.id] = static_cast<int>(i);
        }
        int linkId = 0x1F000000;
        for (Link_s& link : frame.links)
            if (!link.id) link.id = ++linkId;
        // First come the numbers that a user wants, then those given before.
        const auto number = [&](auto& list, auto firstOf) {
            std::set<int> known;
            const auto give = [&](auto& object, int next) {
                while (known.contains(next)) ++next;
                known.insert(numbers[object.id] = object.number = next);
            };
            for (size_t i = 0; i < list.size(); ++i) {
                frame.index[list[i].id] = static_cast<int>(i);
                if (const int first = firstOf(list[i]); first > 0) give(list[i], first);
            }
            for (auto& object : list)
                if (const auto before = numbers.find(object.id);
                    !object.number && before != numbers.end() && known.insert(before->second).second)
                    object.number = before->second;
            int next = 1;
            for (auto& object : list)
                if (!object.number) {
                    give(object, next);
                    next = object.number;
                }
        };
        const auto wanted = [](int analysisPart, int db_analysis_part_s::*first) {
            const auto* part = db().Get<db_analysis_part_s>(analysisPart);
            return part ? part->*first : 0;
        };
        const auto partOf = [this](const Member_s& member) { return frame.bars[static_cast<size_t>(member.bar)].analysisPart; };
        if (state().options && state().options->GetBool("QZ_AD_NODE_NUMBER_BY_Z")) NumberNodesUpwards();
        number(frame.nodes, [](const Node_s&) { return 0; });
        number(frame.members, [&](const Member_s& member) { return wanted(partOf(member), &db_analysis_part_s::memberStart); });
        number(frame.bars, [&](const Bar_s& bar) { return wanted(bar.analysisPart, &db_analysis_part_s::barStart); });
        number(frame.areas, [&](const Area_s& area) { return wanted(area.analysisPart, &db_analysis_part_s::areaStart); });
    }

    void NumberNodesUpwards() {  // anew each time
        std::vector<Node_s*> nodes;
        for (Node_s& node : frame.nodes) nodes.push_back(&node);
        std::ranges::sort(nodes, {}, [](const Node_s* node) {
            return std::tuple(std::lround(node->at.z), std::lround(node->at.y), std::lround(node->at.x), node->id);
        });
        for (size_t i = 0; i < nodes.size(); ++i) numbers[nodes[i]->id] = nodes[i]->number = static_cast<int>(i) + 1;
    }

    const db_analysis_model_s& model;
    std::map<int, int>& numbers;
    Joins_c joins;
    const double least;  // distance between the nodes of a bar
    Frame_s frame;
    std::vector<Body_s> bodies;         // of its bars
    std::vector<Neighbours_s> passing;  // that are not joined
    Identifiers_c ids;
    std::map<int, int> areasOf;                // analysis part → how many
    std::set<int> lonely;                      // parts that are joined to no others
    std::vector<Ids_t> partsAt;                // by node
    std::set<std::pair<int, int>> hinges;      // a bar and its node
    std::set<std::pair<int, int>> rigidLinks;  // nodes, the lesser first
    std::set<std::pair<int, int>> laden;       // a bar and its end, on which another lies
    std::unordered_multimap<uint64_t, int> cells;
};

}  // namespace

Frame_s buildFrame(const db_analysis_model_s& model, std::map<int, int>& numbers) {
    if (!state().model) return {};
    return Builder_c(model, numbers).Build();
}

}  // namespace analysis
