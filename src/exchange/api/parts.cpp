/*
 * Makes parts, cuts, chamfers and attributes in the model from what a file tells, and answers with
 * the id of what was made, or 0. For a beam or plate, partFrom fills the record, with defaults
 * from the options for what is missing; PhaseScope_c sets the phase while the model creates the
 * part, and tell notes what the file had left open. These notes are shared by all calls and last
 * until qzTellWithoutGrade reports and clears them, so whatever asks for them has to do so before.
 */
#include "exchange/api/parts.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/messages/message.h"
#include "base/model_library.h"
#include "component_client/command_records.h"
#include "components/commands/cut_commands.h"
#include "components/commands/model_changes.h"
#include "components/commands/object_queries.h"
#include "components/commands/part_record.h"
#include "components/commands/plate_commands.h"
#include "corpa/objects/access.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/parameters.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

using component::qz_attribute_t;
using geometry::Normalised;
using model::objects::isConcretePart;

namespace {

// Kept by part id, and filled in tell alone. Once the record has its defaults, it no longer shows
// whether the file gave a grade or a series.
std::unordered_set<int> withoutGrade, withoutSeries;  // parts
std::unordered_map<int, std::string> numbers;

db_part_s partFrom(const qz_part_attributes_t& attributes, const std::string& profile) {
    const auto series = [](const std::string& text, const char* usual) {
        // Only an empty text gets the default. One from qz_get_numbering_text is never empty, so
        // "\1" counts as a given series without prefix.
        return qzSeries(text.empty() ? qz_get_option_string(usual) : text);
    };
    db_part_s part;
    part.partNumber = series(attributes.partSeries, "QZ_STARTNO_PART_LOOSE");
    part.assemblyNumber = series(attributes.assemblySeries, "QZ_STARTNO_ASSEMBLY_LOOSE");
    // Reached only if the file tells no series and the option gave no prefix either. A series that
    // the file gives without a prefix is left as it is.
    if (db_part_s drawn;
        part.assemblyNumber.prefix.empty() && attributes.assemblySeries.empty() && dia_new_part_from_object_name("beam", drawn))
        part.assemblyNumber = drawn.assemblyNumber;  // a mark needs a prefix
    part.name = attributes.name;
    part.profile = profile;
    part.finish = attributes.finish;
    part.material = attributes.material.empty() ? qz_get_option_string("QZ_PART_MATERIAL") : attributes.material;
    part.group = std::to_string(attributes.group);
    part.place = attributes.place;
    part.radius = attributes.radius;
    part.curvePlane = attributes.curvePlane;
    part.segments = attributes.segments;
    ucmd_translate_part_name(part);
    return part;
}

// The family decides which dialog opens for a part.
int familyOf(const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    constexpr int steel = 0, concreteColumn = 50, concreteBeam = 60;
    if (!isConcretePart(part)) return steel;
    // Directions come in the current system, which may be tilted, so they are made global before z
    // tells what is upright. Half a degree of lean is allowed, about 26 mm over a height of 3000,
    // and because of abs a column may also run downwards.
    const bool isUpright = std::abs(Normalised(geometry::DirectionToGlobal(end - start)).z) > std::cos(0.5 * M_PI / 180);
    return isUpright ? concreteColumn : concreteBeam;
}

void makePhase(int number) {
    const std::vector<int> known = models().GetPhaseNumbers();
    // A phase that exists keeps its name; the steps below are for new ones.
    if (std::ranges::count(known, number)) return;
    const auto phases = models().CreatePhaseHandler();
    const int id = phases->Add();
    int refused = 0;
    phases->ChangeNumber(id, number, refused);
    phases->Rename(id, "Phase " + std::to_string(number));
}

class PhaseScope_c {  // new objects belong to the current phase
public:
    // Takes note of the current phase before anything changes it. With 0 or less the part goes
    // into that phase, and the destructor merely sets it again.
    explicit PhaseScope_c(int phase) : before(models().GetCurrentPhase()) {
        if (phase <= 0) return;
        // The phase has to exist before it can become the current one.
        makePhase(phase);
        models().SetCurrentPhase(phase);
    }
    ~PhaseScope_c() { models().SetCurrentPhase(before); }
    PhaseScope_c(const PhaseScope_c&) = delete;
    PhaseScope_c& operator=(const PhaseScope_c&) = delete;

private:
    int before;
};

// Hands `made` through, so that callers can return its answer directly. Names of profile and
// material are counted even if the part failed, but only parts that were made get into the notes,
// as 0 is no id.
int tell(int made, const char* what, const qz_part_attributes_t& attributes, const db_part_s& part, const std::string& profile) {
    qz_count_unknown_names(profile, part.material);
    if (made && attributes.material.empty()) withoutGrade.insert(made);
    if (made && !attributes.number.empty()) numbers.emplace(made, attributes.number);
    if (made && attributes.partSeries.empty()) withoutSeries.insert(made);
    if (!made) std::printf("  *** error creating %s: '%s'\n", what, profile.c_str());
    return made;
}

int tellCut(int made, const char* what, int part) {
    if (!made) std::printf("  *** error creating %s part: %d\n", what, part);
    return made;
}

// The kind tells which field holds the value: 2 for the text, 0 and 1 for the number, which holds
// any int exactly. get_attribute_value goes by the same kinds.
int setAttribute(std::string_view name, int object, int kind, double number, std::string_view text) {
    qz_attribute_t row;
    // The same cut as in get_attribute_value, so longer names are found again. Names that differ
    // only after the 19th character are one and the same attribute.
    row.Set(row.name, name.substr(0, 19));
    row.Set(row.owner, object);
    row.Set(row.kind, kind);
    row.Set(row.number, number);
    row.Set(row.text, text);
    return ucmd_insert_attribute(row);
}

}  // namespace

// "P\100" gives the prefix P and the start 100, "100" gives no prefix and 100, and "P\" starts at
// 1.
db_series_s qzSeries(std::string_view text) {
    const size_t slash = text.find('\\');
    const std::string prefix(slash == text.npos ? std::string_view() : text.substr(0, slash));
    const std::string start(slash == text.npos ? text : text.substr(slash + 1));
    return {prefix, start.empty() ? 1 : std::atoi(start.c_str())};
}

// Without rc_use_rc at 1 or more there is no plan, and the destructor does nothing.
qzPlan_c::qzPlan_c(int macro) : macro(macro), plan(qzIntParameter("rc_use_rc", macro, 0) >= 1 ? ucmd_start_plan(macro) : 0) {}
qzPlan_c::~qzPlan_c() {
    // The plan is executed when the object goes out of scope, so it has to outlive the calls that
    // belong to the plan. After a cancel it isn't executed.
    if (plan && !Progress_c::IsCancelled()) ucmd_execute_plan(macro);
}

int qz_beam(const qz_part_attributes_t& attributes, const std::string& profile, const Vector_c& start, const Vector_c& end) {
    const PhaseScope_c phase(attributes.phase);
    db_part_s part = partFrom(attributes, profile);
    part.kind = familyOf(part, start, end);
    return tell(models().CreateBeam(part, start, end), "beam", attributes, part, profile);
}

int qz_polybeam(const qz_part_attributes_t& attributes, const std::string& profile, std::span<const Vector_c> points) {
    if (points.size() < 2) return 0;
    // Two points are a plain beam. This comes before the phase is set, because qz_beam does that
    // itself.
    if (points.size() == 2) return qz_beam(attributes, profile, points[0], points[1]);
    const PhaseScope_c phase(attributes.phase);
    db_part_s part = partFrom(attributes, profile);
    // Only the first and last points decide whether a concrete part is a column; bends between
    // them don't count.
    part.kind = familyOf(part, points.front(), points.back());
    return tell(models().CreatePolybeam(part, {points.begin(), points.end()}), "beam", attributes, part, profile);
}

int qz_polygon_plate(const qz_part_attributes_t& attributes, double thickness, std::span<const Vector_c> points) {
    // Written as a negation so that NaN is refused as well, which `thickness <= 0` would let
    // through.
    if (!(thickness > 0) || points.size() < 3) return 0;
    const PhaseScope_c phase(attributes.phase);
    db_part_s part = partFrom(attributes, qz_format_plate_thickness(thickness));
    // A slab has the bare thickness as its profile. Others get the text of QZ_PLATE_NAME in front:
    // with "PL", 12.5 becomes PL12.5.
    const bool isSlab = isConcretePart(part);
    if (!isSlab) part.profile.insert(0, qz_get_option_string("QZ_PLATE_NAME"));
    const std::string profile = part.profile;
    const int made = models().CreatePlate(part, {points.begin(), points.end()}, isSlab ? model::PLATE_SLAB : model::PLATE_CONTOUR);
    return tell(made, isSlab ? "slab" : "contour plate", attributes, part, profile);
}

int qz_fitting(int part, const Vector_c& a, const Vector_c& b) {
    // The third point lies 1000 above the first, so the plane stands upright on the line from a to
    // b. These two have to differ in x or y, or all three points are on one line and give no
    // plane.
    const Vector_c plane[] = {a, b, {a.x, a.y, a.z + 1000}};
    return tellCut(ucmd_create_fitting(part, plane), "fitting on", part);
}

int qz_line_cut(int part, const Vector_c& a, const Vector_c& b) {
    const Vector_c plane[] = {a, b, {a.x, a.y, a.z + 1000}};
    return tellCut(ucmd_create_line_cut(part, plane), "line cut on", part);
}

int qz_cut(int cutter, int part) {
    // The order changes here: the cutter comes first in qz_cut, but second in the command.
    const int made = ucmd_create_part_cut(part, cutter, DB_ANTIMATERIAL);
    if (!made) std::printf("  *** error creating part cut between: %d %d\n", cutter, part);
    return made;
}

int qz_chamfer_vertex(int part, int vertex, int type, double x, double y, std::span<const Vector_c> points) {
    return tellCut(ucmd_chamfer_polygon_vertex(part, vertex, type, x, y, int(points.size()), points), "chamfer to", part);
}

int qz_set_attribute_int(std::string_view name, int object, int value) { return setAttribute(name, object, 0, value, {}); }
int qz_set_attribute_double(std::string_view name, int object, double value) { return setAttribute(name, object, 1, value, {}); }
int qz_set_attribute_string(std::string_view name, int object, std::string_view value) { return setAttribute(name, object, 2, 0, value); }

bool qzIsWithoutGrade(int part) { return withoutGrade.contains(part); }
bool qzIsWithoutSeries(int part) { return withoutSeries.contains(part); }

std::string qzNumberInFile(int part) {
    const auto known = numbers.find(part);
    return known == numbers.end() ? "" : known->second;
}

std::string qzTellWithoutGrade() {
    // Takes the set and leaves an empty one behind, so that the next import starts without the ids
    // of this one.
    const std::unordered_set<int> made = std::exchange(withoutGrade, {});
    withoutSeries.clear();
    numbers.clear();
    // Parts may have been deleted since they were made, for instance because their equals already
    // stood in the model. Only those still in the store count.
    const auto count = std::ranges::count_if(made, [](int id) { return model::store::Db().Find(id) != nullptr; });
    std::string text = msgGetText("info", "parts_imported_without_grade");
    size_t position = 0;
    // `position` carries on from one argument to the next, so the count has to be put in before
    // the grade.
    msgPutArgument(text, position, std::to_string(count));
    msgPutArgument(text, position, qz_get_option_string("QZ_PART_MATERIAL"));
    // The blank at the end lets the caller put another sentence behind it; with no such parts the
    // answer is empty.
    return count ? text + ' ' : "";
}
