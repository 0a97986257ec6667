// Everything that is neither a part nor fastens or reinforces one.
#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "corpa/history/history.h"
#include "corpa/inquire/fields.h"
#include "corpa/inquire/figures.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "corpa/model/position_index.h"
#include "corpa/objects/access.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/field_access.h"
#include "corpa/objects/loaded_points.h"
#include "corpa/objects/lots.h"
#include "corpa/objects/place.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "corpa/records/schedule.h"
#include "corpa/records/service_records.h"
#include "fundora/conversion.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"
#include "indexa/catalogs.h"
#include "voluma/query_interface.h"

namespace model::inquire {

using namespace objects;

namespace {

// Answers questions put by field name about surfaces, chamfers, components, loads, tasks,
// drawings, pours and other objects, and about the project itself. A table pairs a name with a
// function from Asked_s to Answer_t; where names are open-ended, as with hierarchy levels, project
// user fields and history entries, a further function reads asked.name itself. OtherContents joins
// these tables and functions with name prefixes and a test of the record, while CommonContent
// holds the fields that do not depend on the kind of object. An empty optional stands for no
// answer. Between calls only constant lists and the component ids behind runningNumber are kept.
// The functions at the end turn numbering and history into answers, and the tables above use some
// of them too.
Model_i& model() { return *Model_i::Get(); }
// Shifts a UTC moment by the offset that holds at that very moment, so times in summer and winter
// both come out as local clock time. Zero means no time and stays zero; without that test it would
// turn into the bare offset.
int32_t wallClock(int64_t moment) { return moment ? int32_t(moment + tools::GetLocalTimeOffsetFromUTC(moment)) : 0; }

// ---- Surface treatments

const db_surface_s& surface(const Asked_s& asked) { return as<db_surface_s>(asked); }

// Two fields depend on this value besides the names below: TILE_VOLUME gives the net volume for it
// and 0 otherwise, and NUMBER_OF_TILE_TYPES gives 1 or 0. It has to stay the index of "Tile
// surface" in treatment().
constexpr int tileSurface = 3;
// The type is the index into the names, so their order is part of the data's meaning. 0 and
// numbers outside the list give an empty text: 3 gives "Tile surface", 5 gives "".
std::string treatment(int type) {
    static constexpr const char* names[] = {"", "Concrete finish", "Special mix", "Tile surface", "Steel finish"};
    return type > 0 && type < int(std::size(names)) ? names[type] : "";
}

// The box is taken in the system of the treated part, because in the model's axes a slanting part
// would give a box larger than the surface. With no extent there is no answer. The net and gross
// lengths use this function as well, so the three agree.
Answer_t treatedLength(const Asked_s& asked) {  // its longer side, as the part lies
    geometry::Extrema_c box;
    if (!Extent({asked.id}, SystemOf(surface(asked).part), box)) return std::nullopt;
    const Vector_c size = box.max - box.min;
    return std::max({size.x, size.y, size.z});
}

// The lambdas capture nothing, so a table can be constexpr and hold them as plain functions. What
// a function needs has to come through Asked_s. Fields that only copy a member of the record use
// field<> and need no function of their own.
constexpr Field_s surfaceFields[] = {
    {"NUMBER", [](const Asked_s&) -> Answer_t { return 1; }},
    {"NAME", field<&db_surface_s::name>},
    {"SURFACING_NAME", field<&db_surface_s::surfacingName>},
    {"CODE", field<&db_surface_s::code>},
    {"MATERIAL", field<&db_surface_s::material>},
    {"THICKNESS", field<&db_surface_s::thickness>},
    {"LENGTH", treatedLength},
    {"LENGTH_NET", treatedLength},
    {"LENGTH_GROSS", treatedLength},
    {"TYPE", [](const Asked_s& a) -> Answer_t { return treatment(surface(a).treatment); }},
    {"SURFACING_TYPE_NUMBER", field<&db_surface_s::treatment>},
    {"AREA", [](const Asked_s& a) -> Answer_t { return TreatedArea(a.id); }},
    {"VOLUME", [](const Asked_s& a) -> Answer_t { return Volume({a.id}, NET); }},
    {"WEIGHT", [](const Asked_s& a) -> Answer_t { return TreatmentWeight(a.id); }},
    {"TILE_VOLUME", [](const Asked_s& a) -> Answer_t { return surface(a).treatment == tileSurface ? Volume({a.id}, NET) : 0; }},
    {"MORTAR_VOLUME", [](const Asked_s&) -> Answer_t { return 0.0; }},  // patterns have no joints
    {"NUMBER_OF_TILE_TYPES", [](const Asked_s& a) -> Answer_t { return int32_t(surface(a).treatment == tileSurface); }},
    {"PART", [](const Asked_s& a) { return related(surface(a).part); }},
    {"CAST_UNIT",
     [](const Asked_s& a) { return related(model().IsInCastUnit(surface(a).part) ? model().GetAssemblyOf(surface(a).part) : 0); }},
};

// ---- Chamfers

constexpr Field_s chamferFields[] = {
    {"NAME", field<&db_chamfer_s::name>},
    {"TYPE", [](const Asked_s& a) -> Answer_t { return std::string(as<db_chamfer_s>(a).kind == 2 ? "Rounding" : "Line"); }},
    {"LENGTH", [](const Asked_s& a) -> Answer_t { return geometry::Distance(as<db_chamfer_s>(a).start, as<db_chamfer_s>(a).end); }},
    {"X_DIRECTION_WIDTH", field<&db_chamfer_s::x>},
    {"Y_DIRECTION_WIDTH", field<&db_chamfer_s::y>},
};

// ---- Components

const db_component_fields_s& component(const Asked_s& asked) { return as<db_component_fields_s>(asked); }

// Joints and macros share one count in the order of their ids. With joints 5 and 17 and macros 9
// and 20, component 17 has one smaller id in each list and gets 1 + 1 + 1 = 3.
int runningNumber(int id) {       // among the components
    static Ids_t joints, macros;  // a list asks for each of them
    static std::pair<int, uint64_t> state;
    // The lists are read again when the database or its revision changes. Both are compared
    // because two databases may stand at the same revision number, and the ids of one would then
    // be used for the other.
    if (const std::pair now(store::CurrentDb(), db().Revision()); now != state) {
        joints = db().Ids(DB_JOINT);
        macros = db().Ids(DB_MACRO);
        state = now;
    }
    // The binary search needs ids in ascending order. An id that is missing from a list still gets
    // the count of smaller ones there, which is what lets the two lists be added up.
    const auto before = [id](const Ids_t& ids) { return int(std::ranges::lower_bound(ids, id) - ids.begin()); };
    return before(joints) + before(macros) + 1;
}

// Points among the secondaries are left out before counting, so n counts the remaining objects. If
// the component holds a point, then 12 and 15, n = 1 gives 15. Past the end, or for a negative n,
// the result is 0, which the callers take as no object.
int secondary(const Asked_s& asked, int n) {  // from 0
    Ids_t parts;
    for (const int id : component(asked).secondaries)
        if (typeOf(id) != DB_POINT) parts.push_back(id);
    return n >= 0 && size_t(n) < parts.size() ? parts[n] : 0;
}
// The index is a template argument because the table takes functions of Asked_s alone: POS_SEC1 is
// N = 0 and POS_SEC5 is N = 4. A component with fewer secondaries answers with an empty text and
// not with no answer.
template <int N>
Answer_t secondaryPosition(const Asked_s& asked) {
    const int part = secondary(asked, N);
    return part ? PositionText(part) : std::string();
}

// A component without a name is called by its joint number as text. NAME and JOINT_KIND both come
// here, so a change of the fallback shows in both.
std::string componentName(const Asked_s& asked) {
    return component(asked).name.empty() ? std::to_string(component(asked).joint_no) : component(asked).name;
}

// Looks at the direct children: there must be at least one weld, and no part or screw. Children of
// other types do not count either way, and a component without children gives false, since there
// is no weld to be found.
bool hasWeldsAlone(int component) {  // whatever it may make elsewhere
    const Ids_t made = db().Children(component);
    const auto isHeldOtherwise = [](int id) { return typeOf(id) == DB_PART || typeOf(id) == DB_SCREW; };
    return std::ranges::any_of(made, [](int id) { return typeOf(id) == DB_WELDING; }) && std::ranges::none_of(made, isHeldOtherwise);
}

// JOINT_KIND differs from NAME only where hasWeldsAlone holds, and then reads "Weld". SECONDARY
// takes its index from arg, counted from 0 as in secondary(), while POS_SEC1 to POS_SEC5 have
// theirs fixed. The origin is the first vector of the component's frame.
constexpr Field_s connectionFields[] = {
    {"NUMBER", [](const Asked_s&) -> Answer_t { return 1; }},
    {"NAME", [](const Asked_s& a) -> Answer_t { return componentName(a); }},
    {"JOINT_KIND", [](const Asked_s& a) -> Answer_t { return hasWeldsAlone(a.id) ? "Weld" : componentName(a); }},
    {"JOINT_NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(component(a).joint_no); }},
    {"JOINT_RUNNING_NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(runningNumber(a.id)); }},
    {"JOINT_GROUP", [](const Asked_s& a) -> Answer_t { return int32_t(component(a).group); }},
    {"JOINT_CODE", [](const Asked_s& a) -> Answer_t { return component(a).code; }},
    {"JOINT_ERROR", [](const Asked_s& a) -> Answer_t { return int32_t(component(a).status); }},
    {"JOINT_REASON", [](const Asked_s& a) -> Answer_t { return objects::ReasonOfStatus(a.id); }},
    {"JOINT_DSTV",
     [](const Asked_s& a) -> Answer_t {
         std::string code;
         model().GetAttribute(a.id, "DSTV_CODE", code);
         return code;
     }},
    {"POS_PRIM", [](const Asked_s& a) -> Answer_t { return component(a).main ? PositionText(component(a).main) : std::string(); }},
    {"POS_SEC1", secondaryPosition<0>},
    {"POS_SEC2", secondaryPosition<1>},
    {"POS_SEC3", secondaryPosition<2>},
    {"POS_SEC4", secondaryPosition<3>},
    {"POS_SEC5", secondaryPosition<4>},
    {"DESCRIPTION", [](const Asked_s& a) { return fromText(component(a).description); }},
    {"PRIMARY", [](const Asked_s& a) { return related(component(a).main); }},
    {"SECONDARY", [](const Asked_s& a) { return related(secondary(a, a.arg)); }},
    {"ORIGIN_X", [](const Asked_s& a) -> Answer_t { return component(a).frame[0].x; }},
    {"ORIGIN_Y", [](const Asked_s& a) -> Answer_t { return component(a).frame[0].y; }},
    {"ORIGIN_Z", [](const Asked_s& a) -> Answer_t { return component(a).frame[0].z; }},
};

// ---- Loads

const db_load_s& load(const Asked_s& asked) { return as<db_load_s>(asked); }
// Null when the load's group cannot be read. The fields for the group's name and type test this
// and then give no answer, so that a load without a group differs from one whose group has an
// empty name.
const db_loadgroup_s* groupOf(const Asked_s& asked) { return read<db_loadgroup_s>(load(asked).loadGroup); }

// The default covers the temperature load and whatever else is not listed. A new type of load
// therefore needs its own case here, or it will be reported as a temperature load.
std::string loadType(int type) {
    switch (type) {
        case DB_POINT_LOAD: return "Point load";
        case DB_LINE_LOAD: return "Line load";
        case DB_AREA_LOAD: return "Area load";
        case DB_UNIFORM_LOAD: return "Uniform load";
        default: return "Temperature load";
    }
}

// The plain mean of the corners, not the centroid of the area between them. An empty list returns
// the sum as it started, which keeps the division by zero out.
Vector_c centreOf(const std::vector<Vector_c>& points) {
    Vector_c sum;
    for (const Vector_c& p : points) sum += p;
    return points.empty() ? sum : sum / double(points.size());
}

// The two belong together: the force is that of the whole load, and the place is the point where
// this one force can stand for the spread load. resultant() fills both in one pass because the
// place is weighted by the same pieces of force.
struct Resultant_s {
    Vector_c force, at;  // newtons, when forces are in newtons and lengths in millimetres. An uneven load acts nearer to its greater end
};
Resultant_s resultant(const db_load_s& of) {
    const std::vector<Vector_c> points = objects::LoadedPoints(of);
    // The mean of the corners is the place to fall back on. It remains for temperature loads,
    // which have no force, for roof-shaped loads, and where the forces cancel out.
    Resultant_s sum{{}, centreOf(points)};
    if (points.empty() || of.type == DB_TEMPERATURE_LOAD) return sum;
    // The magnitude of a point load is a force already, so nothing is multiplied by a length or an
    // area.
    if (of.type == DB_POINT_LOAD) return {of.magnitudes[0], points[0]};

    // The fourth magnitude serves the fourth corner and those beyond it: in a polygon of six
    // corners, corners 3, 4 and 5 take magnitude 3. Without the limit such a polygon would read
    // past what the load stores.
    const auto magnitude = [&of](size_t corner) { return of.magnitudes[std::min<size_t>(corner, 3)]; };
    Vector_c mean;
    for (size_t i = 0; i < points.size(); ++i) mean += magnitude(i);
    // Weights have to be plain numbers, but the magnitudes are vectors. They are therefore
    // measured along their common direction; the sum need not be divided by the count, as only its
    // direction is used.
    const Vector_c way = geometry::Normalised(mean);
    // Must be filled together with total, from the same pieces, since the place is the quotient of
    // the two.
    Vector_c moment;  // of what acts that way, by the places of the corners
    double total = 0;
    // Adds one piece. Its force is the mean magnitude of its corners times its size, and size may
    // be negative for a triangle that has to be taken away again.
    const auto add = [&](double size, std::initializer_list<size_t> corners) {  // a line or a triangle: all changes evenly in it
        const double n = double(corners.size());
        Vector_c all;
        for (const size_t i : corners) all += magnitude(i);
        sum.force += all * (size / n);
        total += geometry::Dot(all, way) * (size / n);
        // The exact integral of position times load when the load changes evenly over the piece. A
        // line has the divisor 2 * 3 = 6, a triangle 3 * 4 = 12. Over the corners these weights
        // add up to all / n times the size, which is just what total gained, so an even load lands
        // in the middle of the piece.
        for (const size_t i : corners) moment += points[i] * (geometry::Dot(all + magnitude(i), way) * size / (n * (n + 1)));
    };
    // Running evenly from the first magnitude to the second gives the same total as this shape on
    // a line: 0 at the ends and 4 in the middle over a length of 6 make 12 either way. So the
    // force needs no case of its own, only the place does.
    constexpr int roof = 1004;  // the first magnitude at both ends, the second in the middle
    if (of.type == DB_LINE_LOAD) {
        add(geometry::Distance(points[0], points[1]), {0, 1});
    } else {
        // The direction of the whole outline, against which the triangles are measured. It gives
        // their areas a sign.
        const Vector_c normal = geometry::Normalised(geometry::AreaVector(points));
        // Four magnitudes need not lie in one plane, and the result would then depend on which
        // diagonal cuts the quadrangle. It is cut both ways and each way counts half. Other
        // polygons are cut once, as a fan from corner 0.
        const size_t n = points.size(), ways = n == 4 ? 2 : 1;  // a quadrangle by both diagonals
        for (size_t first = 0; first < ways; ++first)
            for (size_t i = 1; i + 1 < n; ++i) {
                // A fan from the corner first. For a quadrangle this gives 0-1-2 and 0-2-3, then
                // 1-2-3 and 1-3-0; the remainder brings the last one back to corner 0.
                const size_t a = first, b = (first + i) % n, c = (first + i + 1) % n;
                const Vector_c area = geometry::AreaVector(std::array{points[a], points[b], points[c]});
                // In a hollow outline some triangles of the fan reach outside it. Their area
                // vector points against the normal, the product is negative, and so the excess is
                // subtracted. Taking lengths instead of this product would count it twice over.
                add(geometry::Dot(area, normal) / double(ways), {a, b, c});
            }
    }
    // A roof shape is alike on both sides of its middle, so the centre set at the start is right,
    // whereas the weights above would pull the place towards the second end. The limit on total
    // prevents a division by nearly nothing when the forces cancel.
    if (of.form != roof && std::abs(total) > 1e-9) sum.at = moment / total;
    return sum;
}

// Turns the vector without moving it, as a force is a direction and must not gain the part's
// origin. A load that no part carries has no such system and keeps its vector as it is.
Vector_c inOwnSystem(const db_load_s& of, const Vector_c& v) {  // of the part that carries it
    return of.part ? geometry::TransformDirection(SystemOf(of.part).toLocal, v) : v;
}

// The three resultants are the same force seen in different axes: as the load stores it, in the
// carrying part's system, and in the current system. The place is given as LoadedPoints has it,
// without such a change.
enum LoadVector_e { POSITION, RESULTANT, LOCAL_RESULTANT, CURRENT_RESULTANT, BOX, SPAN };
// Quantity and axis are template arguments, so that each combination is a plain function the table
// can hold. The resultant is worked out anew for every axis asked; nothing is kept from X for Y.
template <LoadVector_e What, double Vector_c::*Axis>
Answer_t loadVector(const Asked_s& asked) {
    const db_load_s& of = load(asked);
    switch (What) {
        case POSITION: return resultant(of).at.*Axis;
        case RESULTANT: return resultant(of).force.*Axis;
        case LOCAL_RESULTANT: return inOwnSystem(of, resultant(of).force).*Axis;
        case CURRENT_RESULTANT: return geometry::DirectionToLocal(resultant(of).force).*Axis;
        case BOX: return Vector_c{of.reach[0], of.reach[1], of.reach[2]}.*Axis;
        case SPAN: return of.primaryAxis.*Axis;
    }
    return std::nullopt;
}

// The main change is written even when it is 0, so the text is never empty; the other three appear
// only when they differ from 0.
std::string temperatures(const db_load_s& of) {  // "25 K", and what else there is: "0 K, side to side 10 K, elongation 3 mm"
    const bool isImperial = conversion::get_use_imperial_units();
    // These are differences of temperature, so degrees Fahrenheit need the factor 1.8 but not the
    // 32 added: 25 K becomes 45 °F. An elongation of 3 mm becomes 0.1181 in.
    const double perKelvin = isImperial ? 1.8 : 1, perMillimetre = isImperial ? 1 / 25.4 : 1;
    const char *const degrees = isImperial ? " °F" : " K", *const length = isImperial ? " in" : " mm";
    const auto text = [](const char* name, double value, const char* unit) { return name + tools::FormatText("%.4g", value) + unit; };
    // Taken apart by position: the order of the four names must follow that of the stored
    // temperatures, for the compiler would not notice if two were exchanged.
    const auto& [change, aside, across, elongation] = of.temperatures;
    return text("", change * perKelvin, degrees) + (aside != 0 ? text(", side to side ", aside * perKelvin, degrees) : "") +
           (across != 0 ? text(", top to bottom ", across * perKelvin, degrees) : "") +
           (elongation != 0 ? text(", elongation ", elongation * perMillimetre, length) : "");
}

// One group of x/y/z for each magnitude that the type of load uses, with the unit once at the end.
// Temperature loads go to temperatures(), as their values are not forces.
std::string magnitudes(const db_load_s& of) {  // "0/0/-5 0/0/-5 kN/m"
    constexpr double foot = 304.8, kip = 4448.22;
    struct Unit_s {
        // What one unit is worth in newtons, newtons per mm or newtons per mm², so values are
        // divided by it.
        double newtons;  // for each mm and mm² of what is spread
        const char* name;
    };
    // 1 N/mm equals 1 kN/m, hence the factor 1 for lines, and 1 kN/m² is 0.001 N/mm²: an area load
    // of -0.005 shows as -5 kN/m². In the imperial row each further foot divides once more, so 1
    // kip/ft is about 14.59 N/mm.
    constexpr Unit_s metric[] = {{1e3, " kN"}, {1, " kN/m"}, {1e-3, " kN/m²"}},
                     imperial[] = {{kip, " kip"}, {kip / foot, " kip/ft"}, {kip / foot / foot, " kip/ft²"}};
    // How many dimensions the load is spread over, which is also the index into both rows of
    // units. What is neither a point nor a line load counts as spread over an area, the uniform
    // load included.
    const size_t spread = of.type == DB_POINT_LOAD ? 0 : of.type == DB_LINE_LOAD ? 1 : 2;
    const Unit_s& unit = (conversion::get_use_imperial_units() ? imperial : metric)[spread];
    std::string text;
    if (of.type == DB_TEMPERATURE_LOAD) return temperatures(of);
    const bool isOne = of.type == DB_POINT_LOAD || of.type == DB_UNIFORM_LOAD;
    // A uniform load has one magnitude although it has an area. An area load shows one for each
    // corner, but at least 1 and at most 4; a polygon of six corners shows four, in keeping with
    // the way resultant() reads them.
    const size_t n = isOne ? 1 : of.type == DB_LINE_LOAD ? 2 : std::clamp<size_t>(objects::CornersOfLoad(of).size(), 1, 4);
    for (size_t i = 0; i < n; ++i) {
        char one[100];
        const auto inUnits = [&unit](double newtons) {
            // Compared in newtons, before the division, so that the limit is the same for all
            // units. A component of -1e-13 left by a rotation is written as 0 and not as -1e-16.
            constexpr double noise = 1e-9;  // of a turned load
            return std::abs(newtons) < noise ? 0 : newtons / unit.newtons;
        };
        const Vector_c& force = of.magnitudes[i];
        // The space is put before the second and later groups, so the unit, whose name starts with
        // a space, follows the last group directly.
        std::snprintf(one, sizeof one, "%s%.4g/%.4g/%.4g", i ? " " : "", inUnits(force.x), inUnits(force.y), inUnits(force.z));
        text += one;
    }
    return text + unit.name;
}

// Whole millimetres, or feet to two decimals: 3600 mm gives 3600 or 11.81. A load without points
// gives the unit alone.
std::string pointsOf(const db_load_s& of) {  // "0/0/3600 6000/0/3600 mm"
    constexpr double foot = 304.8;
    const bool isImperial = conversion::get_use_imperial_units();
    std::string text;
    for (const Vector_c& p : objects::LoadedPoints(of)) {
        char one[100];
        const auto rounded = [isImperial](double mm) {  // never -0
            // A value such as -0.3 mm rounds to negative zero, which would be printed with its
            // sign; adding 0.0 makes it plain zero. The rounding has to come first, with the same
            // number of decimals as the format, or the sign would come back when printing.
            return (isImperial ? std::round(mm / foot * 100) / 100 : std::round(mm)) + 0.0;
        };
        // Here the space comes after each group, and so also parts the last one from the unit.
        std::snprintf(one, sizeof one, isImperial ? "%.2f/%.2f/%.2f " : "%.0f/%.0f/%.0f ", rounded(p.x), rounded(p.y), rounded(p.z));
        text += one;
    }
    return text + (isImperial ? "ft" : "mm");
}

// GROUP and GROUP_ID give the same relation, so further fields of the group can be reached through
// either. The bounding box fields give the load's stored reach in the three directions, not the
// extent of the loaded points.
constexpr Field_s loadFields[] = {
    {"TYPENUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(load(a).type); }},
    {"TYPENAME", [](const Asked_s& a) -> Answer_t { return loadType(load(a).type); }},
    {"MAGNITUDEINFO", [](const Asked_s& a) -> Answer_t { return magnitudes(load(a)); }},
    {"LOADED_POINTS", [](const Asked_s& a) -> Answer_t { return pointsOf(load(a)); }},
    {"POSITION_X", loadVector<POSITION, &Vector_c::x>},
    {"POSITION_Y", loadVector<POSITION, &Vector_c::y>},
    {"POSITION_Z", loadVector<POSITION, &Vector_c::z>},
    {"RESULTANT_X", loadVector<RESULTANT, &Vector_c::x>},
    {"RESULTANT_Y", loadVector<RESULTANT, &Vector_c::y>},
    {"RESULTANT_Z", loadVector<RESULTANT, &Vector_c::z>},
    {"RESULTANT_LOCAL_X", loadVector<LOCAL_RESULTANT, &Vector_c::x>},
    {"RESULTANT_LOCAL_Y", loadVector<LOCAL_RESULTANT, &Vector_c::y>},
    {"RESULTANT_LOCAL_Z", loadVector<LOCAL_RESULTANT, &Vector_c::z>},
    {"RESULTANT_CURRENT_X", loadVector<CURRENT_RESULTANT, &Vector_c::x>},
    {"RESULTANT_CURRENT_Y", loadVector<CURRENT_RESULTANT, &Vector_c::y>},
    {"RESULTANT_CURRENT_Z", loadVector<CURRENT_RESULTANT, &Vector_c::z>},
    {"BOUNDING_BOX_X", loadVector<BOX, &Vector_c::x>},
    {"BOUNDING_BOX_Y", loadVector<BOX, &Vector_c::y>},
    {"BOUNDING_BOX_Z", loadVector<BOX, &Vector_c::z>},
    {"SPANNINGDIRECTION_X", loadVector<SPAN, &Vector_c::x>},
    {"SPANNINGDIRECTION_Y", loadVector<SPAN, &Vector_c::y>},
    {"SPANNINGDIRECTION_Z", loadVector<SPAN, &Vector_c::z>},
    {"GROUP_ID", [](const Asked_s& a) { return related(load(a).loadGroup); }},
    {"GROUP", [](const Asked_s& a) { return related(load(a).loadGroup); }},
    {"GROUP_NAME", [](const Asked_s& a) { return groupOf(a) ? Answer_t(groupOf(a)->name) : std::nullopt; }},
    {"GROUP_TYPE", [](const Asked_s& a) { return groupOf(a) ? Answer_t(int32_t(groupOf(a)->kind)) : std::nullopt; }},
    {"GROUP_TYPENAME", [](const Asked_s& a) { return groupOf(a) ? Answer_t(std::to_string(groupOf(a)->kind)) : std::nullopt; }},
    {"ATTACHEDPARTID", [](const Asked_s& a) { return related(load(a).part); }},
    {"FILTERINCLUDE", field<&db_load_s::filterMode>},
    {"FILTER", field<&db_load_s::filter>},
    {"SPANNING", field<&db_load_s::spanning>},
    {"AUTOPRIMARYWEIGHT", field<&db_load_s::automaticAxisWeight>},
    {"PRIMARYWEIGHT", field<&db_load_s::axisWeight>},
    {"DISPERSIONANGLE", field<&db_load_s::dispersionAngle>},
    {"CONTINUOUSBEAMMODE", field<&db_load_s::createFixedSupports>},
};

// TYPENAME gives the number of the kind as text, as GROUP_TYPENAME does for a load, so that the
// two can be compared.
constexpr Field_s loadGroupFields[] = {
    {"NAME", field<&db_loadgroup_s::name>},
    {"TYPENUMBER", field<&db_loadgroup_s::kind>},
    {"TYPENAME", [](const Asked_s& a) -> Answer_t { return std::to_string(as<db_loadgroup_s>(a).kind); }},
    {"DIRECTION",
     [](const Asked_s& a) -> Answer_t {
         static constexpr const char* names[] = {"", "x", "y", "z", "-x", "-y", "-z"};
         // 0 and numbers outside the list give an empty text, and 4 gives "-x". The comparison
         // needs a signed size: with an unsigned one, the test would mix the two kinds of integer.
         const int direction = as<db_loadgroup_s>(a).direction;
         return std::string(direction >= 0 && direction < std::ssize(names) ? names[direction] : "");
     }},
    {"COMPATIBLE", field<&db_loadgroup_s::compatible>},
    {"INCOMPATIBLE", field<&db_loadgroup_s::incompatible>},
    {"COLOR", field<&db_loadgroup_s::colour>},
};

// ---- Tasks and hierarchies

constexpr Field_s taskFields[] = {
    {"NAME", field<&db_task_s::name>},
    {"CONTRACTOR", field<&db_task_s::contractor>},
    {"TASKTYPE",
     [](const Asked_s& a) -> Answer_t {
         // A task may have no work type that can be read; then the field is an empty text.
         const db_worktype_s* type = read<db_worktype_s>(as<db_task_s>(a).workType);
         return type ? type->name : std::string();
     }},
    {"COMPLETENESS", field<&db_task_s::completeness>},
    {"PLANNED_STARTDATE", field<&db_task_s::plannedStart>},
    {"PLANNED_ENDDATE", field<&db_task_s::plannedEnd>},
    {"ACTUAL_STARTDATE", field<&db_task_s::actualStart>},
    {"ACTUAL_ENDDATE", field<&db_task_s::actualEnd>},
};

const db_hierarchic_s& node(const Asked_s& asked) { return as<db_hierarchic_s>(asked); }

// Never empty, since the node itself is in it, which is why callers may use front() and size() - 1
// without a test.
std::vector<const db_hierarchic_s*> pathTo(const db_hierarchic_s& of) {  // from the top down to the node
    std::vector<const db_hierarchic_s*> path = {&of};
    // The limit ends the climb if parents form a ring; without it the list would grow without end.
    // A deeper tree is cut off at its upper end, and the first node is then not the real root.
    while (path.size() < 100)
        if (const db_hierarchic_s* above = read<db_hierarchic_s>(path.back()->parent))
            path.push_back(above);
        else
            break;
    std::ranges::reverse(path);
    return path;
}

// The name of the definition record goes before the one stored in the node, so renaming a
// definition shows in its nodes. The stored name serves where no definition can be read.
std::string definitionName(const db_hierarchic_s& of) {
    const db_hierarchic_s* definition = read<db_hierarchic_s>(of.definition);
    return definition ? definition->name : of.kindName;
}

Answer_t levelName(const Asked_s& asked) {  // "LBS_FLOOR": name of the node at that level on the way up
    // STOREY and FLOOR look for the same level, and below a definition called "storey" is accepted
    // for it too, so either question finds either kind of node.
    static constexpr std::pair<std::string_view, std::string_view> levels[] = {
        {"PROJECT", "project"}, {"SITE", "site"},   {"BUILDING", "building"}, {"SECTION", "section"},
        {"STOREY", "floor"},    {"FLOOR", "floor"}, {"AREA", "area"}};
    // Both prefixes are four characters long, which substr(4) below relies on. A prefix of another
    // length would need its own cut.
    if (!asked.name.starts_with("LBA_") && !asked.name.starts_with("LBS_")) return std::nullopt;
    for (const auto& [name, level] : levels)
        if (asked.name.substr(4) == name)
            for (const db_hierarchic_s* one : pathTo(node(asked))) {
                // Compared in lower case because the definition's name may be written "Building"
                // or "BUILDING". The path runs from the top, so if two nodes have the same level,
                // the upper one answers.
                const std::string kind = tools::AsciiLower(definitionName(*one));
                if (kind == level || (level == "floor" && kind == "storey")) return one->name;
            }
    return std::nullopt;
}

// The top node decides for the whole tree, so that nodes at different depths give the same type.
// Its definition is asked first, and its own kind only if there is none.
std::string hierarchyType(const db_hierarchic_s& of) {
    const db_hierarchic_s* top = pathTo(of).front();
    const db_hierarchic_s* definition = read<db_hierarchic_s>(top->definition);
    const int kind = definition ? definition->kind : top->kind;
    return kind == 0 ? "Logical building area" : kind == 1 ? "Object type hierarchy" : "Custom hierarchy";
}

// The two level fields differ by one: HIERARCHY_LEVEL counts the steps below the top,
// LBS_HIERARCHY_LEVEL_NUMBER the nodes on the path. For a floor in a building in a site they give
// 2 and 3.
constexpr Field_s hierarchicFields[] = {
    {"NAME", field<&db_hierarchic_s::name>},
    {"HIERARCHY_TYPE", [](const Asked_s& a) -> Answer_t { return hierarchyType(node(a)); }},
    {"DEFINITION_NAME", [](const Asked_s& a) -> Answer_t { return definitionName(node(a)); }},
    {"ROOT_DEFINITION_NAME", [](const Asked_s& a) -> Answer_t { return definitionName(*pathTo(node(a)).front()); }},
    {"HIERARCHY_LEVEL", [](const Asked_s& a) -> Answer_t { return int32_t(pathTo(node(a)).size() - 1); }},
    {"LBS_HIERARCHY_LEVEL_NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(pathTo(node(a)).size()); }},
    {"LBS_HIERARCHY",
     [](const Asked_s& a) -> Answer_t {
         // Joined from the top down, such as "Site/Building A/Floor 2". The slash depends on
         // whether the text is still empty, so no slash leads the result.
         std::string text;
         for (const db_hierarchic_s* one : pathTo(node(a))) text += (text.empty() ? "" : "/") + one->name;
         return text;
     }},
};

// ---- Grids

constexpr Field_s gridFields[] = {
    {"COORDINATES_X", [](const Asked_s& a) -> Answer_t { return as<db_grid_s>(a).coordinates[0]; }},
    {"COORDINATES_Y", [](const Asked_s& a) -> Answer_t { return as<db_grid_s>(a).coordinates[1]; }},
    {"COORDINATES_Z", [](const Asked_s& a) -> Answer_t { return as<db_grid_s>(a).coordinates[2]; }},
};
constexpr Field_s planeFields[] = {
    {"NAME", field<&db_plane_s::name>},
    {"GRID", [](const Asked_s& a) { return related(as<db_plane_s>(a).grid); }},
};

// ---- Drawings. Their record belongs to the drawing library: its fields are read by name

PropertyValue_s drawingField(const Asked_s& asked, const std::string& name) {
    // The value is handed on whole because the callers differ in what they take from it: text,
    // number or integer. Whether ReadField succeeded is not passed on, so the caller gets what the
    // value then holds.
    PropertyValue_s value;
    ReadField(asked.record, name, 0, value);
    return value;
}
// The field's name is itself a template argument, which makes every instance a function without
// state that fits the table. The same holds for the number and the date below.
template <Name Field>
Answer_t drawingText(const Asked_s& asked) {
    return drawingField(asked, Field.text).text;
}
template <Name Field>
Answer_t drawingNumber(const Asked_s& asked) {
    return drawingField(asked, Field.text).number;
}
// The record keeps a date as three integers, read one by one as "created[0]", "created[1]" and
// "created[2]". A result of 0 seconds counts as no date, so a drawing that was not plotted need
// not show a false one.
template <Name Field>
Answer_t drawingDate(const Asked_s& asked) {  // day, month, year
    int parts[3];
    for (int i = 0; i < 3; ++i) parts[i] = drawingField(asked, Field.text + ("[" + std::to_string(i) + "]")).integer;
    const int64_t seconds = tools::DateAndTimeToSeconds(parts[0], parts[1], parts[2], 0, 0, 0);
    return seconds ? Answer_t(int32_t(seconds)) : std::nullopt;
}
// These titles are attributes of the drawing's object, not fields of its record, so drawingText
// cannot reach them. TITLE itself is the record's "name".
template <int N>
Answer_t drawingTitle(const Asked_s& asked) {
    std::string title;
    model().GetAttribute(asked.id, "__drawing title " + std::to_string(N), title);
    return title;
}

// The id of what the drawing shows, which may be an assembly or a single object. MAINPART
// therefore looks at its type first: for an assembly it gives the main part, otherwise the object
// as it is.
int documented(const Asked_s& asked) { return drawingField(asked, "object").integer; }

// IS_ISSUED tests one bit of "issue", as others may be set beside it. IS_LOCKED and IS_FROZEN
// compare one field with 1 and with 2, so they cannot both be 1.
constexpr Field_s drawingFields[] = {
    {"NAME", drawingText<"key">},
    {"NAME_BASE",
     [](const Asked_s& a) -> Answer_t {  // the mark in brackets, without the sheet
         const std::string key = drawingField(a, "key").text;
         // If there is no "]", the length comes out larger than the rest of the key, and substr
         // then takes everything up to the end. If there is no "[", the whole key is used.
         const size_t from = key.find('['), to = key.find_first_of("]", from);
         std::string name = from == std::string::npos ? key : key.substr(from + 1, to - from - 1);
         // Cut at the last " - ": "W [B.1 - 2]" becomes "B.1 - 2" and then "B.1". Searching from
         // the end keeps an earlier " - " that belongs to the mark.
         if (const size_t sheet = name.rfind(" - "); sheet != std::string::npos) name.erase(sheet);
         return name;
     }},
    {"TITLE", drawingText<"name">},
    {"TITLE1", drawingTitle<1>},
    {"TITLE2", drawingTitle<2>},
    {"TITLE3", drawingTitle<3>},
    {"TYPE",
     [](const Asked_s& a) -> Answer_t {
         // Kinds 8 and 9 share a letter, so they cannot be told apart by this field. Other kinds
         // have no answer rather than an empty text.
         switch (drawingField(a, "kind").integer) {
             case 1: return std::string("W");
             case 2: return std::string("A");
             case 3: return std::string("G");
             case 7: return std::string("M");
             case 8:
             case 9: return std::string("C");
             default: return std::nullopt;
         }
     }},
    {"DATE_CREATE", drawingDate<"created">},
    {"DATE_MODIFY", drawingDate<"modified">},
    {"DATE_PLOT", drawingDate<"plotted">},
    {"DATE_ISSUE",
     [](const Asked_s& a) -> Answer_t {
         // Unlike the other dates this is an attribute holding one number, so it needs no joining,
         // and whether it exists tells if there is a date.
         int date = 0;
         return model().GetAttribute(a.id, "__issued on", date) ? Answer_t(int32_t(date)) : std::nullopt;
     }},
    {"WIDTH", drawingNumber<"width">},
    {"HEIGHT", drawingNumber<"height">},
    {"SIZE",
     [](const Asked_s& a) -> Answer_t {
         // Both sides are rounded to whole units: 840.9 by 594 gives "841x594".
         char size[40];
         std::snprintf(size, sizeof size, "%.0fx%.0f", drawingField(a, "width").number, drawingField(a, "height").number);
         return std::string(size);
     }},
    {"PLOTFILE",
     [](const Asked_s& a) -> Answer_t {
         std::string file;
         callbacks().GetPlotFileName(a.id, drawingField(a, "key").text, file, false);
         return file;
     }},
    {"IS_ISSUED", [](const Asked_s& a) -> Answer_t { return int32_t((drawingField(a, "issue").integer & 0x40) != 0); }},
    {"IS_LOCKED", [](const Asked_s& a) -> Answer_t { return int32_t(drawingField(a, "lock").integer == 1); }},
    {"IS_FROZEN", [](const Asked_s& a) -> Answer_t { return int32_t(drawingField(a, "lock").integer == 2); }},
    {"LOCKED_BY",
     [](const Asked_s& a) -> Answer_t {
         std::string user;
         model().GetAttribute(a.id, "DrawingLockedByAcc", user);
         return user;
     }},
    {"MAINPART",
     [](const Asked_s& a) { return related(typeOf(documented(a)) == DB_ASSEMBLY ? model().GetMainPart(documented(a)) : documented(a)); }},
    {"ASSEMBLY", [](const Asked_s& a) { return related(model().GetAssemblyOf(documented(a))); }},
    {"REVISION",
     [](const Asked_s& a) -> Answer_t {  // the last one
         // Gives the revision as a related object, whose own fields can then be asked. If there is
         // none, there is no answer.
         db_revision_c_tag last;
         return model().GetRevision(a.id, model().GetLastRevision(a.id), last) ? related(last.id) : std::nullopt;
     }},
};

// ---- Revisions; `arg` 1 asks for the drawing's last one

db_revision_c_tag revision(const Asked_s& asked) {
    // Returned by value, because the last revision is read into a local variable that ends with
    // this function.
    const auto& own = as<db_revision_c_tag>(asked);
    db_revision_c_tag last;
    // Only for arg 1 is the drawing asked at all. If its last revision cannot be read, the record
    // that was asked about stands in, so the fields below have something to answer from.
    return asked.arg == 1 && model().GetRevision(own.drawing, model().GetLastRevision(own.drawing), last) ? last : own;
}
template <int N>
Answer_t revisionText(const Asked_s& asked) {
    return revision(asked).text[N];
}
template <int N>
Answer_t revisionDate(const Asked_s& asked) {
    return int32_t(revision(asked).date[N]);
}

// LAST and DRAWING read the record itself, since the drawing is the same whichever revision is
// meant; the others go through revision() and follow arg. Several names share a place: TEXT1 and
// DESCRIPTION are text 3, INFO1 and TEXT2 are 5, INFO2 and TEXT3 are 6. Moving one means moving
// its twin.
constexpr Field_s revisionFields[] = {
    {"LAST", [](const Asked_s& a) -> Answer_t { return int32_t(model().GetLastRevision(as<db_revision_c_tag>(a).drawing)); }},
    {"NUM", [](const Asked_s& a) -> Answer_t { return int32_t(revision(a).number); }},
    {"NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(revision(a).number); }},
    {"MARK", [](const Asked_s& a) -> Answer_t { return revision(a).mark; }},
    {"DATE", revisionDate<0>},
    {"DATE_CREATE", revisionDate<0>},
    {"DATE_CHECKED", revisionDate<1>},
    {"DATE_APPROVED", revisionDate<2>},
    {"CREATED_BY", revisionText<0>},
    {"CHECKED_BY", revisionText<1>},
    {"APPROVED_BY", revisionText<2>},
    {"TEXT1", revisionText<3>},
    {"DESCRIPTION", revisionText<3>},
    {"DELIVERY", revisionText<4>},
    {"INFO1", revisionText<5>},
    {"TEXT2", revisionText<5>},
    {"INFO2", revisionText<6>},
    {"TEXT3", revisionText<6>},
    {"DRAWING", [](const Asked_s& a) { return related(as<db_revision_c_tag>(a).drawing); }},
};

// ---- The project, whichever object asks

template <int N>
Answer_t projectText(const Asked_s&) {  // number of the text in the dialog
    // The dialog counts from 1 and the array from 0, so NAME, with N = 2, reads text[1]. N must be
    // at least 1.
    db_project_c_tag project;
    model().GetProject(project);
    return project.text[N - 1];
}

// None of these looks at the object that asks, so they work for an object of another kind too.
// Both orders of the words for the start and end dates are accepted and read the same text.
constexpr Field_s projectFields[] = {
    {"NUMBER", projectText<1>},
    {"NAME", projectText<2>},
    {"BUILDER", projectText<3>},
    {"OBJECT", projectText<4>},
    {"ADDRESS", projectText<5>},
    {"DESIGNER", projectText<6>},
    {"DATE_START", projectText<7>},
    {"START_DATE", projectText<7>},
    {"DATE_END", projectText<8>},
    {"END_DATE", projectText<8>},
    {"INFO1", projectText<9>},
    {"INFO2", projectText<10>},
    {"DESCRIPTION",
     [](const Asked_s&) -> Answer_t {
         db_project_c_tag project;
         model().GetProject(project);
         return project.description;
     }},
    {"MODEL", [](const Asked_s&) -> Answer_t { return model().GetModelName(); }},
    {"TIME", [](const Asked_s&) -> Answer_t { return tools::get_current_time_string(false); }},
    {"START_X", [](const Asked_s&) -> Answer_t { return 0.0; }},
    {"START_Y", [](const Asked_s&) -> Answer_t { return 0.0; }},
    {"START_Z", [](const Asked_s&) -> Answer_t { return 0.0; }},
    {"CURRENT_PHASE", [](const Asked_s&) -> Answer_t { return int32_t(model().GetCurrentPhase()); }},
};

Answer_t otherOfProject(const Asked_s& asked) {  // "USERFIELD_1"
    if (asked.name.find("USERFIELD_") == std::string_view::npos) return std::nullopt;
    std::string text;
    // From "USERFIELD_1", or the same with something before it, come the name "USERFIELD_1" and
    // the dialog's spelling "USER_FIELD_1". The second is made from the first, so their order in
    // this declaration matters.
    const std::string name(asked.name.substr(asked.name.find("USERFIELD_"))), ofDialog = "USER_FIELD_" + name.substr(name.find('_') + 1);
    // The first spelling that exists wins: "PROJECT_USERFIELD_1", then "USERFIELD_1", then
    // "USER_FIELD_1". An attribute under the first therefore hides the other two.
    for (const std::string& one : {"PROJECT_" + name, name, ofDialog})
        if (model().GetAttribute(model().GetModelObject(), one, text)) break;
    return text;
}

// ---- One entry of an object's history; `arg`: which, from 0

Answer_t otherOfHistory(const Asked_s& asked) { return HistoryEntry(asked.id, asked.arg, asked.name); }

// ---- Pours

const db_pour_s& pour(const Asked_s& asked) { return as<db_pour_s>(asked); }

Answer_t namesOfPoured(const Asked_s& asked) {  // "FOOTING, WALL": what touches is one pour, and nobody may have meant it
    // The set drops repeated names and sorts the rest, so the text does not depend on the order of
    // the parts: WALL, FOOTING, WALL gives "FOOTING, WALL". Parts that cannot be read are passed
    // over.
    std::set<std::string> names;
    for (const int part : pour(asked).parts)
        if (const auto* one = read<db_part_s>(part)) names.insert(one->name);
    std::string text;
    for (const std::string& name : names) text += (text.empty() ? "" : ", ") + name;
    return text;
}

constexpr Field_s pourFields[] = {
    {"NUMBER", [](const Asked_s&) -> Answer_t { return 1; }},
    {"POUR_NUMBER", field<&db_pour_s::number>},
    {"POUR_TYPE", field<&db_pour_s::kind>},
    {"POUR_PHASE", field<&db_pour_s::pourPhase>},
    {"PART_NAMES", namesOfPoured},
    {"MATERIAL", field<&db_pour_s::material>},
    {"MATERIAL_TYPE",
     [](const Asked_s& a) -> Answer_t {
         // A material that the catalog does not know gives no answer, so the initial 0 is not
         // mistaken for a type.
         int type = 0;
         return ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(pour(a).material, type) ? Answer_t(int32_t(type)) : std::nullopt;
     }},
    {"VOLUME", [](const Asked_s& a) -> Answer_t { return Volume({a.id}, NET); }},
    {"AREA", [](const Asked_s& a) -> Answer_t { return Area({a.id}, NET); }},
    {"WEIGHT", [](const Asked_s& a) -> Answer_t { return Volume({a.id}, NET) * 1e-9 * Density(pour(a).material, false, true); }},
    {"WEIGHT_NET", [](const Asked_s& a) -> Answer_t { return Volume({a.id}, NET) * 1e-9 * Density(pour(a).material, false, true); }},
    {"COG",
     [](const Asked_s& a) -> Answer_t {
         // The centre is worked out before the volume is tested, but it is given only if the
         // volume is above 0, because a pour without volume has no centre of gravity to speak of.
         const Vector_c centre = CentreOfGravity({a.id});
         char text[100];
         std::snprintf(text, sizeof text, "%.2f %.2f %.2f", centre.x, centre.y, centre.z);
         return Volume({a.id}, NET) > 0 ? Answer_t(std::string(text)) : std::nullopt;
     }},
};

constexpr Field_s pourBreakFields[] = {
    {"NUMBER", [](const Asked_s&) -> Answer_t { return 1; }},
    {"IS_POUR_BREAK_VALID",
     [](const Asked_s& a) -> Answer_t {                             // it divides some concrete
         // Pours that refer to the break are looked up, and those that list it among their breaks
         // are counted. Two or more give 1. If just one lists it, both sides of the break belong
         // to the same pour and the result is 0.
         const Ids_t pours = db().Referrers(a.id, DB_POUR_OBJECT);  // a ring with one joint is still one
         return int32_t(std::ranges::count_if(pours, [&](int id) { return has(read<db_pour_s>(id)->breaks, a.id); }) > 1);
     }},
};

// Serves pours and reference models for names their tables lack. Figure works on lists of objects,
// so the one that is asked about goes in as a list of one.
Answer_t figures(const Asked_s& asked) { return found(Figure(asked.name, {asked.id}, {})); }

// ---- Reference models

constexpr Field_s referenceFields[] = {
    {"NUMBER", [](const Asked_s&) -> Answer_t { return 1; }},
    {"NAME",
     [](const Asked_s& a) -> Answer_t {
         const std::string& file = as<db_reference_s>(a).file;
         // Either kind of slash ends the folder, so "models/site.ifc" gives "site.ifc". Without a
         // slash the search gives npos, and adding 1 wraps it to 0, which keeps the whole name.
         return file.substr(file.find_last_of("/\\") + 1);
     }},
    {"FILENAME", field<&db_reference_s::file>},
    {"TITLE", [](const Asked_s& a) -> Answer_t { return as<db_reference_s>(a).texts[0]; }},
    {"DESCRIPTION", [](const Asked_s& a) -> Answer_t { return as<db_reference_s>(a).texts[1]; }},
    {"LAYER", field<&db_reference_s::layer>},
    {"REVISION", field<&db_reference_s::revision>},
    {"SCALE", field<&db_reference_s::scale>},
    {"ROTATION", field<&db_reference_s::rotation>},
    {"MODEL", [](const Asked_s& a) { return related(as<db_reference_s>(a).model); }},
    {"ASSEMBLY", [](const Asked_s& a) { return related(as<db_reference_s>(a).parent); }},
};

// These stand outside the functions so that they last as long as the entries in OtherContents that
// refer to them.
constexpr std::string_view surfaceNames[] = {"SURFACING_"}, jointNames[] = {"CONNECTION_", "JOINT_"}, drawingNames[] = {"DRAWING_", "DR_"},
                           revisionNames[] = {"REVISION_", "REVISON_"}, projectNames[] = {"PROJECT_"};

}  // namespace

// The last item tells whether a record is of the entry's kind. Drawings compare the type number,
// as their record's structure is not known here. PROJECT and HISTORY have no such test, for they
// are asked through whichever object is at hand.
std::span<const Content_s* const> OtherContents() {
    static const Content_s all[] = {
        {"SURFACING", surfaceFields, nullptr, nullptr, surfaceNames, is<db_surface_s>},
        {"CHAMFER", chamferFields, nullptr, nullptr, {}, is<db_chamfer_s>},
        {"CONNECTION", connectionFields, nullptr, nullptr, jointNames, is<db_component_fields_s>},
        {"LOAD", loadFields, nullptr, nullptr, {}, is<db_load_s>},
        {"LOADGROUP", loadGroupFields, nullptr, nullptr, {}, is<db_loadgroup_s>},
        {"TASK", taskFields, nullptr, nullptr, {}, is<db_task_s>},
        {"HIERARCHIC_OBJECT", hierarchicFields, levelName, nullptr, {}, is<db_hierarchic_s>},
        {"GRID", gridFields, nullptr, nullptr, {}, is<db_grid_s>},
        {"GRIDPLANE", planeFields, nullptr, nullptr, {}, is<db_plane_s>},
        {"DRAWING", drawingFields, nullptr, nullptr, drawingNames, [](const store::Record_s& record) { return record.type == DB_DRAWING; }},
        {"REVISION", revisionFields, nullptr, nullptr, revisionNames, is<db_revision_c_tag>},
        {"POUR_OBJECT", pourFields, figures, nullptr, {}, is<db_pour_s>},
        {"POUR_BREAK", pourBreakFields, nullptr, nullptr, {}, is<db_pour_break_s>},
        {"REFERENCE_OBJECT", referenceFields, figures, nullptr, {}, is<db_reference_s>},
        {"PROJECT", projectFields, otherOfProject, nullptr, projectNames, nullptr},
        {"HISTORY", {}, otherOfHistory, nullptr, {}, nullptr},
    };
    // The span points into this list, and the list points at the entries, so both have to be
    // static; a local list would leave the caller with a dangling view. It is built once, at the
    // first call.
    static const std::vector<const Content_s*> addresses = [] {
        std::vector<const Content_s*> list;
        for (const Content_s& content : all) list.push_back(&content);
        return list;
    }();
    return addresses;
}

// ---- Common to all

namespace {

// The history is found by the object's GUID, not by its id. It is loaded anew for each call, so
// asking for CREATED and CREATED_BY loads it twice. Callers must look at the item count before
// they take an entry.
libhistory::HistoryData_c historyOf(int id) {
    libhistory::HistoryData_c data(model().GetGuidText(id));
    libhistory::HistoryManager_c::GetInstance()->Load(data);
    return data;
}

// Codes that are not listed give an empty text, so the field stays readable if the library records
// some other action.
std::string action(int code) {
    switch (code) {
        case libhistory::INSERTED: return "Created";
        case libhistory::UPDATED: return "Modified";
        case libhistory::DELETED: return "Deleted";
        case libhistory::SAVED: return "Saved";
        case libhistory::NUMBERED: return "Numbered";
        default: return {};
    }
}

// CREATED, CREATED_BY, MODIFIED_ACTION …: the first entry, the last change, the last entry of any kind.
Answer_t fromHistory(const Asked_s& asked) {
    const libhistory::HistoryData_c data = historyOf(asked.id);
    const int entries = data.GetItemCount();
    // Must come before the index is chosen: with no entries, the last one would be -1.
    if (!entries) return std::nullopt;
    // "CREATE" as a prefix covers CREATE, CREATED and CREATED_BY; what matches neither prefix is
    // TOUCHED. With four entries and the last change at 2, CREATED reads entry 0, MODIFIED 2 and
    // TOUCHED 3. An object that was not changed since gives its first entry for MODIFIED.
    const int entry = asked.name.starts_with("CREATE")     ? 0
                      : asked.name.starts_with("MODIFIED") ? data.GetModifyIndex().value_or(0)
                                                           : entries - 1;
    const libhistory::HistoryEntryItem_s& item = data[entry];
    // The ending chooses what is read from the entry, apart from the beginning, which chose the
    // entry. Without one of these endings the answer is the time.
    if (asked.name.ends_with("_BY")) return item.user;
    if (asked.name.ends_with("_ACTION")) return action(item.action);
    return wallClock(item.time);
}

Answer_t note(const Asked_s& asked) {  // the last one that was written
    const libhistory::HistoryData_c data = historyOf(asked.id);
    // Runs from the newest entry back to 0 and passes over empty texts, so a later save without a
    // comment does not hide an earlier one. With no entries the body is not entered.
    for (int i = data.GetItemCount(); i-- > 0;)
        if (const std::string& text = asked.name == "COMMENT" ? data[i].first : data[i].second; !text.empty()) return text;
    return std::nullopt;
}

int phaseOf(const Asked_s& asked) { return model().GetPhaseOfObject(asked.id); }

Answer_t phaseAttribute(const Asked_s& asked) {
    // What follows the first dot: "PHASE.NUMBER" gives "NUMBER". These two built-in names are
    // taken before the phase's own attributes, so an attribute of the same name cannot be reached.
    const std::string name(asked.name.substr(asked.name.find('.') + 1));
    if (name == "NUMBER") return int32_t(phaseOf(asked));
    if (name == "NAME") return model().GetPhaseName(phaseOf(asked));
    Value_t value;
    const int phase = phaseOf(asked);
    // The name is tried as written and then in lower case, since a field may be asked for in
    // capitals while the attribute was defined in small letters. The second search is made only if
    // the first fails.
    const bool isKnown = model().GetPhaseAttribute(phase, name, value) || model().GetPhaseAttribute(phase, tools::AsciiLower(name), value);
    return isKnown ? Answer_t(value) : std::nullopt;
}

Answer_t userAttribute(const Asked_s& asked) {
    const store::Object_s* row = find(asked.id);
    // Cuts at the last dot, while phaseAttribute cuts at the first, so of a longer name only the
    // final piece is looked up. A missing object and a missing attribute both end as no answer.
    const Value_t* value = row ? row->Attribute(asked.name.substr(asked.name.rfind('.') + 1)) : nullptr;
    return value ? Answer_t(*value) : std::nullopt;
}

Answer_t lotOf(const Asked_s& asked) { return int32_t(model().GetLotNumberOfObject(asked.id)); }

// The two names that end in a dot stand for open sets: their functions read the rest of the name
// themselves. PHASE and SYSTEM give the same number, and the history fields share one function
// that tells them apart by name.
constexpr Field_s commonFields[] = {
    {"ID", [](const Asked_s& a) -> Answer_t { return int32_t(a.id); }},
    {"GUID", [](const Asked_s& a) { return fromText(model().GetGuidText(a.id)); }},
    {"OBJECT_TYPE", [](const Asked_s& a) -> Answer_t { return model().GetClassName(a.id); }},
    {"OBJECT_DESCRIPTION", [](const Asked_s& a) -> Answer_t { return model().GetDescription(a.id); }},
    {"OBJECT_LOCKED",
     [](const Asked_s& a) -> Answer_t {
         // Two separate results: the call says whether the state is known, the variable what it
         // is. Only a known state is answered with "Yes" or "No".
         bool locked = false;
         return model().IsObjectLocked(a.id, locked) ? Answer_t(std::string(locked ? "Yes" : "No")) : std::nullopt;
     }},
    {"NUMBER", [](const Asked_s&) -> Answer_t { return 1; }},
    {"MODEL_TOTAL", [](const Asked_s& a) -> Answer_t { return int32_t(TotalLike(a.id)); }},
    {"PHASE", [](const Asked_s& a) -> Answer_t { return int32_t(phaseOf(a)); }},
    {"SYSTEM", [](const Asked_s& a) -> Answer_t { return int32_t(phaseOf(a)); }},
    {"PHASE.", phaseAttribute},
    {"LOT_NUMBER", lotOf},
    {"LOT_NAME",
     [](const Asked_s& a) -> Answer_t {
         // Goes from the object to its lot number, from the number to the lot's id, and from there
         // to the record. An object without a lot that can be read gets no name.
         const db_lot_c_tag* lot = read<db_lot_c_tag>(model().FindLot(model().GetLotNumberOfObject(a.id)));
         return lot ? Answer_t(lot->name) : std::nullopt;
     }},
    {"LOT_WEIGHT", [](const Asked_s& a) -> Answer_t { return WeightOfLot(model().FindLot(model().GetLotNumberOfObject(a.id))); }},
    {"LOT_MAX_WEIGHT",
     [](const Asked_s& a) -> Answer_t {
         const db_lot_c_tag* lot = read<db_lot_c_tag>(model().FindLot(model().GetLotNumberOfObject(a.id)));
         // A limit of 0 or less is taken as not set, so it is left unanswered instead of being
         // shown as a limit of nothing.
         return lot && lot->max_weight > 0 ? Answer_t(lot->max_weight) : std::nullopt;
     }},
    {"OWNER",
     [](const Asked_s& a) -> Answer_t {
         const store::Object_s* row = find(a.id);
         return row ? Answer_t(row->owner.Text()) : std::nullopt;
     }},
    {"CREATE", fromHistory},
    {"CREATED", fromHistory},
    {"CREATED_BY", fromHistory},
    {"MODIFIED", fromHistory},
    {"MODIFIED_BY", fromHistory},
    {"MODIFIED_ACTION", fromHistory},
    {"TOUCHED", fromHistory},
    {"TOUCHED_BY", fromHistory},
    {"TOUCHED_ACTION", fromHistory},
    {"COMMENT", note},
    {"REVISION_CODE", note},
    {"CONNECTION",
     [](const Asked_s& a) {
         const store::Object_s* row = find(a.id);
         // The father may be something other than a component, and then no connection is reported.
         // The row is tested first because an id that is not found gives null.
         return related(row && IsComponentType(typeOf(row->father)) ? row->father : 0);
     }},
    {"USERDEFINED.", userAttribute},
};

}  // namespace

const Content_s& CommonContent() {
    // Has neither a name nor a test of the record, as it is bound to no kind. Static, since the
    // caller receives a reference.
    static const Content_s content = {"", commonFields, nullptr, nullptr, {}, nullptr};
    return content;
}

// Entries count from 0. A negative index, one past the last entry or an unknown name gives no
// answer, so a caller can count upwards until the answers stop.
Answer_t HistoryEntry(int id, int entry, std::string_view name) {
    const libhistory::HistoryData_c data = historyOf(id);
    if (entry < 0 || entry >= data.GetItemCount()) return std::nullopt;
    const libhistory::HistoryEntryItem_s& item = data[entry];
    if (name == "TYPE") return action(item.action);
    if (name == "USER") return item.user;
    if (name == "TIME") return wallClock(item.time);
    if (name == "COMMENT") return fromText(item.first);
    if (name == "REVISION_CODE") return fromText(item.second);
    return std::nullopt;
}

// An object that can be numbered but has no number yet shows its series prefix with "(?)": prefix
// "B" gives "B(?)". One that takes no part in numbering gives an empty text, which Positions
// relies on to leave it out.
std::string PositionText(int id) {
    Position_s position;
    if (model().GetPosition(id, position)) return position.text;
    return positionOf(id) ? seriesOf(id).prefix + "(?)" : std::string();  // not numbered yet
}

// The series has a first number and the object a place in it counted from 1, so one has to be
// taken off: first 100 and place 3 give 102. An object without a number has no answer, unlike in
// PositionText.
Answer_t SerialNumber(int id) {
    Position_s position;
    return model().GetPosition(id, position) ? Answer_t(int32_t(position.first - 1 + position.second)) : std::nullopt;
}

// Objects with the same position are counted together. Without a number nothing can be known to be
// like it, so the object counts as 1, itself.
int TotalLike(int id) {
    Position_s position;
    return model().GetPosition(id, position) ? countAt(position) : 1;
}

// Keeps the order in which the positions first appear and drops repeats and empty texts: P1, P2,
// P1 gives "P1 P2". Objects not yet numbered that share a prefix also merge into one "(?)" text.
std::string Positions(const Ids_t& ids) {
    std::vector<std::string> texts;
    for (const int id : ids)
        if (const std::string text = PositionText(id); !text.empty() && std::ranges::find(texts, text) == texts.end())
            texts.push_back(text);
    std::string all;
    for (const std::string& text : texts) all += (all.empty() ? "" : " ") + text;
    return all;
}

}  // namespace model::inquire
