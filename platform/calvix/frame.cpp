/*
 * Works out the geometry and the texts that analysis models take from physical parts. An axis
 * starts in lineOf as the part's centre or reference line with its bends, axisOf chooses which of
 * them applies or takes a frozen one, and placeAxis then moves it by the offsets of the analysis
 * part. Other functions measure bars against each other, name parts for messages and settle
 * profile and material. buildFrame hands the whole model over to framing::Builder_c. Much of this
 * reads the database and the model in state().
 */
#include "calvix/frame.h"

#include <algorithm>
#include <cmath>

#include "calvix/framing/builder.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "fundora/conversion.h"
#include "geometry/corner_chamfer.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"

using geometry::Distance;

namespace analysis {

std::string lengthText(double mm) { return conversion::Format("%.0f", mm) + (conversion::get_use_imperial_units() ? "" : " mm"); }

std::string nameAndMarkOf(int part) {
    const auto* const record = db().Get<db_part_s>(part);
    if (!record) return {};
    model::store::Value_t value;
    const auto* const mark = state().model->GetReportValue(part, "PART_POS", value) ? std::get_if<std::string>(&value) : nullptr;
    return record->name + (mark && !mark->empty() ? ' ' + *mark : "");
}

std::string textOfPart(int part) {
    constexpr std::string_view unnumbered = "(?)";
    std::string name = nameAndMarkOf(part);
    // A mark that ends in "(?)" is cut off with the blank before it, so "BEAM B(?)" becomes
    // "BEAM". Without a blank rfind gives npos, which min turns into the size, and nothing is
    // erased.
    if (name.ends_with(unnumbered)) name.erase(std::min(name.rfind(' '), name.size()));
    return name + (name.empty() ? "id: " : " id: ") + std::to_string(part);
}

// A text that isn't empty starts with a blank, ready to follow other words. Of 23 parts the first
// 20 are named, followed by " and 3 others".
std::string listOf(const Ids_t& parts) {
    constexpr size_t most = 20;
    std::string list;
    for (size_t i = 0; i < std::min(parts.size(), most); ++i) list += (i ? ", " : " ") + textOfPart(parts[i]);
    return list + (parts.size() > most ? " and " + std::to_string(parts.size() - most) + " others" : "");
}

double Bar_s::Length() const { return Distance(a, b); }
Vector_c Bar_s::At(double place) const { return a + (b - a) * place; }

geometry::Extrema_c boxOf(const Bar_s& bar) {
    geometry::Extrema_c box;
    box.Add(bar.a);
    box.Add(bar.b);
    // A negative reach counts as 0, as it would otherwise shrink the box.
    box.Grow(std::max(bar.reach, 0.0));
    return box;
}

// Boxes keep the order of the bars, so position i in the index stands for bars[i].
geoBoxIndex_c boxesOf(const std::vector<Bar_s>& bars) {
    std::vector<geometry::Extrema_c> boxes;
    for (const Bar_s& bar : bars) boxes.push_back(boxOf(bar));
    return geoBoxIndex_c(std::move(boxes));
}

// Fixed coordinates are set after the offset and therefore win over it.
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
    // The cross product vanishes when localY is zero or runs along the link. Then X serves for
    // steep links and Z for the others, so that the result is never parallel to the link.
    return geometry::Length(up) > 1e-3 ? geometry::Normalised(up) : std::abs(along.z) > 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1};
}

// Both bars need a length, since a and c are divisors. For s from (0,0,0) to (10,0,0) and t from
// (4,3,0) to (4,9,0), onS is 0.4, onT is clamped from -0.5 to 0, and the distance is 3.
double nearestPlaces(const Bar_s& s, const Bar_s& t, double& onS, double& onT) {
    const Vector_c u = s.b - s.a, v = t.b - t.a, w = s.a - t.a;
    const double a = geometry::Dot(u, u), b = geometry::Dot(u, v), c = geometry::Dot(v, v), d = geometry::Dot(u, w),
                 e = geometry::Dot(v, w), det = a * c - b * b;
    // For nearly parallel bars det is close to 0, so the search starts at the beginning of s
    // instead.
    onS = det > 1e-9 * a * c ? std::clamp((b * e - c * d) / det, 0.0, 1.0) : 0;
    onT = std::clamp((b * onS + e) / c, 0.0, 1.0);
    // Clamping onT may have moved the point on t, so the place on s is worked out again from it.
    onS = std::clamp((b * onT - d) / a, 0.0, 1.0);
    return geometry::Distance(s.At(onS), t.At(onT));
}

std::vector<Vector_c> lineOf(int part, bool isNeutral) {
    constexpr double chord = 1, tube = 50;  // a tube that is bent to a small radius stays a corner
    const std::vector<Vector_c> line = isNeutral ? state().model->GetCenterLine(part) : state().model->GetReferenceLine(part);
    const auto* record = db().Get<db_part_s>(part);
    // Corners and line points are paired by index, which only holds while both counts agree.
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
    // A right-angled bend of radius 100 passes about 41 from its corner and turns sharp, while one
    // of radius 200 passes about 83 away and stays. Arc points are exempt, since they are judged
    // by no such distance.
    for (size_t i = 0; i < corners.size(); ++i)
        if (corners[i].chamfer != geometry::CornerArcPoint && cut[i] < tube) corners[i].chamfer = geometry::CornerSharp;
    std::vector<Vector_c> bent;
    for (const geometry::ChamferedPoint_s& point : bend()) bent.push_back(point.p);
    return bent;
}

std::vector<Vector_c> axisOf(const db_analysis_model_s& model, const db_analysis_part_s& part) {
    model::Model_i& library = *state().model;
    // A frozen axis wins over every setting of the model, provided it has at least two points.
    if (part.physicalFrozen && part.frozenAxis.size() > 1) return part.frozenAxis;
    const int location = model.memberAxisLocation;
    // The part's own memberAxis counts only when the model prescribes none of the three locations.
    // Contour plates use the reference line in any case.
    const bool isNeutral = location == NEUTRAL_AXIS || location == ECCENTRIC_AXIS || (location != REFERENCE_AXIS && part.memberAxis == 1);
    return lineOf(part.part, isNeutral && !library.IsContourPlate(part.part));
}

std::vector<Vector_c> axisOf(const db_analysis_part_s& part) {
    const auto* model = db().Get<db_analysis_model_s>(part.analysisModel);
    // A part whose model can't be found is treated by the default settings.
    return axisOf(model ? *model : db_analysis_model_s(), part);
}

// The axis needs at least two points and is changed in place.
void placeAxis(const db_analysis_part_s& part, std::vector<Vector_c>& axis) {
    // Both directions are taken before anything moves, so that shifting one end can't turn the
    // other.
    const Vector_c first = geometry::Normalised(axis[1] - axis[0]), last = geometry::Normalised(axis.back() - axis[axis.size() - 2]);
    if (const auto* physical = part.longitudinalMode == 1 ? db().Get<db_part_s>(part.part) : nullptr) {
        axis.front() += first * physical->place.d1[0];
        axis.back() += last * physical->place.d2[0];
    }
    // Positive offsets lengthen the axis at either end.
    axis.front() -= first * part.longitudinalOffset[0];
    axis.back() += last * part.longitudinalOffset[1];
    for (Vector_c& p : axis) placePoint(part, p);
    // Offsets of single nodes come last, on top of fixed coordinates too. Indices outside the axis
    // are skipped.
    for (const db_analysis_offset_s& node : part.barNodes)
        if (node.i >= 0 && node.i < std::ssize(axis)) axis[static_cast<size_t>(node.i)] += ownOffset(node.type, node.a);
}

// Each bit of type lets one coordinate through: 5 keeps x and z and drops y.
Vector_c ownOffset(int type, const Vector_c& offset) { return {type & 1 ? offset.x : 0, type & 2 ? offset.y : 0, type & 4 ? offset.z : 0}; }

bool keepsAxis(const db_analysis_model_s& model, const db_analysis_part_s& part) {
    constexpr int yes = 1, secondary = 99;
    // The model's secondaryKeepAxis reaches only parts of the secondary class that leave the
    // choice to the model.
    return model.memberAxisLocation == ECCENTRIC_AXIS || part.keepAxis == yes ||
           (part.keepAxis == asTheModel && part.analysisClass == secondary && model.secondaryKeepAxis);
}

// The analysis part's own entry goes first, and the physical part fills in only where it is empty.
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
    // Without the mark find gives npos, and substr then keeps the whole text.
    return mark ? section.substr(0, mark) : section;
}

// Turns a place on one bar into a place on the whole part: with 2000 before it, a length of 1000
// and a whole of 4000, 0.5 becomes 2500 / 4000 = 0.625. The max keeps a whole of 0 from becoming
// the divisor.
double placeOnPart(const Bar_s& bar, double place) { return (bar.before + place * bar.Length()) / std::max(bar.whole, bar.Length()); }

double sectionPlaceOf(const Bar_s& bar, const Member_s& member) { return placeOnPart(bar, (member.from + member.to) / 2); }

Frame_s buildFrame(const db_analysis_model_s& model, std::map<int, int>& numbers) {
    // Without an open model the frame is empty and numbers stays untouched.
    if (!state().model) return {};
    return framing::Builder_c(model, numbers).Build();
}

}  // namespace analysis
