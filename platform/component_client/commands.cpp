/*
 * Turns requests of a component into commands of the system, called by name, and brings their
 * answers into plain types. If the component is mirrored, model points go through Seen on the way
 * out and, by the same function, on the way back, so that the caller works in its own view. Planes
 * need more care, because mirroring also reverses their normal. The parts in straight and
 * continued are special: some questions about them are answered from what is remembered here. Most
 * failures show as 0, an empty result or no value.
 */
#include "component_client/commands.h"

#include <cmath>
#include <utility>

#include "component_client/command_records.h"
#include "geometry/vector_math.h"

namespace component {

namespace {

// Makes a text field of the fixed size that a command takes. Callers keep it in a variable, since
// AsArray passes the storage itself and not a value.
template <size_t N>
std::array<char, N> textOf(std::string_view text) {
    std::array<char, N> field;
    PutText(field, text);
    return field;
}

// N is the size of the field that the command fills. It starts zeroed, so a command that writes
// nothing yields an empty text.
template <size_t N>
std::string askText(Application_c& application, std::string_view command) {
    std::array<char, N> field{};
    application.Call(command, AsArray(field));
    return std::string(TextIn(field));
}

// The count comes from the other side and isn't taken at its word: with room for 100 points, 120
// gives 100 and -1 gives none.
std::span<const Vector_c> firstOf(std::span<const Vector_c> points, int count) {
    return points.first(size_t(std::clamp(count, 0, int(points.size()))));
}

ucmd_connection_t connectionOf(std::span<const int> parts) {
    ucmd_connection_t connection;
    connection.Set(connection.count, parts.size());
    for (size_t i = 0; i < parts.size(); ++i) connection.Set(connection.parts[i], parts[i]);
    return connection;
}

}  // namespace

std::vector<Vector_c> Commands_c::Seen(std::span<const Vector_c> points) const {
    std::vector<Vector_c> seen(points.begin(), points.end());
    for (Vector_c& p : seen) p = Seen(p);
    return seen;
}

// Mirroring turns the normal of three points round, and exchanging the last two turns it back.
// With y reversed, the origin, (1, 0, 0) and (0, 1, 0) become the origin, (1, 0, 0) and (0, -1,
// 0), whose normal is -z; in the exchanged order it is +z again.
std::array<Vector_c, 3> Commands_c::SeenPlane(const std::array<Vector_c, 3>& plane) const {
    const std::array seen{Seen(plane[0]), Seen(plane[1]), Seen(plane[2])};
    return isMirrored ? std::array{seen[0], seen[2], seen[1]} : seen;
}

// The plane is kept as the system gives it, without Seen, so that GoToPlane can return to exactly
// this one.
Commands_c::Plane_t Commands_c::CurrentPlane() {
    Plane_t plane;
    application.Call("ucmd_xc_current_plane", AsReference(plane));
    return plane;
}

void Commands_c::GoToPlane(Plane_t plane) { application.Call("ucmd_xc_goto_plane", AsReference(plane)); }

bool Commands_c::SetPlane(Vector_c origin, Vector_c xPoint, Vector_c planePoint) {
    // Starts as failed, so that a call without an answer isn't taken for success.
    int failed = 1;
    origin = Seen(origin);
    xPoint = Seen(xPoint);
    // Uses the origin that has already gone through Seen, so the order of these lines matters.
    // With the origin at 0 and y reversed, (0, 1000, 0) becomes (0, -1000, 0) and, taken to the
    // other side of the origin, (0, 1000, 0) again.
    planePoint = isMirrored ? origin * 2 - Seen(planePoint) : planePoint;  // so that z is seen as it is
    application.Call("ucmd_ebene", AsReference(origin), AsReference(xPoint), AsReference(planePoint), AsReference(failed));
    return !failed;
}

// The remembered ends are returned without Seen, being in the component's view already. Part 0
// goes to the system even if nothing is remembered under another number.
std::vector<Vector_c> Commands_c::CenterLine(int part) {
    if (part == straight.part && part) return {straight.start, straight.end};
    if (part == continued.part && part) return {continued.start, continued.end};
    std::array<Vector_c, 100> points;
    int count = 0;
    application.Call("ucmdGetPartCenterLine", part, 0, AsReference(count), AsArray(points));
    return Seen(firstOf(points, count));
}

std::optional<std::array<Vector_c, 3>> Commands_c::CoordinateSystem(int part) {
    // The same form as the system's answer: the origin, a point along the part and one to the
    // side, here 1000 away along up.
    if (part == straight.part && part) return std::array{straight.start, straight.end, straight.start + straight.up * 1000};
    std::array<Vector_c, 4> points;
    if (!application.Call("ucmd_select_coordsys", part, AsReference(points))) return std::nullopt;
    return std::array{Seen(points[0]), Seen(points[1]), Seen(points[2])};
}

// Pierces two parts that meet at a joint as if they were one. What lies within 60 of the joint is
// left out or avoided, so that neither the end faces nor the splice count.
std::vector<Vector_c> Commands_c::PiercingContinued(const Vector_c& a, const Vector_c& b) {
    using namespace geometry;
    constexpr double ofSplice = 60, along = 0.7;
    // Emptied for the time of this method, because PiercingPoints would otherwise send the
    // question about both.part back here without end. It is restored before the return.
    const Continued_s both = std::exchange(continued, {});
    const Vector_c x = Normalised(both.end - both.start), way = Normalised(b - a);
    // Distance from the joint along the parts: negative on the side of both.part, positive on that
    // of both.next.
    const auto beyondJoint = [&](const Vector_c& p) { return Dot(p - both.joint, x); };
    std::vector<Vector_c> points;
    // The line runs within about 45 degrees of the parts' direction and can meet both, so both are
    // asked.
    if (std::abs(Dot(way, x)) > along) {
        points = PiercingPoints(both.part, a, b);
        for (const Vector_c& p : PiercingPoints(both.next, a, b)) points.push_back(p);
        std::erase_if(points, [&](const Vector_c& p) { return std::abs(beyondJoint(p)) < ofSplice; });
    } else {  // between the two there may be the plates of their splice: they are as beside these
        const double place = beyondJoint(a + way * Dot(both.joint - a, way));
        // Moves the line away from the joint to a distance of at least 60, on the side where it
        // is. At a place of 20 the shift is 40, at -20 it is -40, and at 200 it is 0. The points
        // found are moved back by the same amount.
        const Vector_c beside = x * (std::copysign(std::max(std::abs(place), ofSplice), place) - place);
        points = PiercingPoints(std::signbit(place) ? both.part : both.next, a + beside, b + beside);
        for (Vector_c& p : points) p -= beside;
    }
    continued = both;
    return points;
}

// The count starts at 0, so a call that fails gives no points.
std::vector<Vector_c> Commands_c::PiercingPoints(int part, Vector_c a, Vector_c b) {
    if (part == continued.part && part) return PiercingContinued(a, b);
    std::array<Vector_c, 32> points;
    int count = 0;
    double length = 0;
    a = Seen(a);
    b = Seen(b);
    application.Call("ucmd_durchstosz", part, AsReference(a), AsReference(b), AsReference(count), AsReference(length), AsArray(points));
    return Seen(firstOf(points, count));
}

std::pair<Vector_c, Vector_c> Commands_c::Extrema(int id, Body_e body) {
    Vector_c low, high;
    int unused = 0;
    application.Call(body == AsCut ? "ucmd_extrema" : "ucmd_approx_extrema", id, AsReference(low.x), AsReference(high.x),
                     AsReference(low.y), AsReference(high.y), AsReference(low.z), AsReference(high.z), AsReference(unused));
    // Mirroring reverses y alone, so low and high may change places there, while x and z stay. A
    // range of 100 to 300 becomes -100 to -300 and is put in order as -300 to -100.
    const Vector_c one = Seen(low), other = Seen(high);
    return {{low.x, std::min(one.y, other.y), low.z}, {high.x, std::max(one.y, other.y), high.z}};
}

std::vector<int> Commands_c::JoinedParts(int part, int exceptBy, int beside, bool alsoByHand) {
    qz_list_t joined;
    // With beside 0 the part itself is passed in its place.
    application.Call("ucmd_get_joined_parts", part, exceptBy, beside ? beside : part, int(alsoByHand), AsReference(joined));
    return {joined.Items().begin(), joined.Items().end()};
}

// A property that the system doesn't give can't be told from one that is 0.
double Commands_c::Value(int id, std::string_view property) {
    auto name = textOf<80>(property);
    double value = 0;
    return application.Call("ucmd_get_object_value_double", id, AsArray(name), AsReference(value)) ? value : 0;
}

std::string Commands_c::Name(int part) {
    qz_part_t record;
    return application.Call("ucmd_select_part", part, AsReference(record)) ? std::string(record.Get(record.name)) : "";
}

// Measures the outline of the profile's cross section at the place: the extent in z comes first,
// that in y second. Corners from -150 to 150 in y and -300 to 300 in z give 600 and 300. A profile
// with fewer than two listed places, or an outline of fewer than three corners, gives no size.
std::optional<SectionSize_s> Commands_c::SizeAt(int part, double place) {
    constexpr double lengthOfPart = 1000;
    constexpr int cornersAsDrawn = 0, outerOutline = 0;
    qz_part_t record;
    if (!application.Call("ucmd_select_part", part, AsReference(record))) return {};
    auto profile = textOf<128>(record.Get(record.profile));
    std::array<double, 256> places;
    int count = 0, outlines = 0;
    if (!application.Call("ucmdGetProfileCrossSectionLocations", AsArray(profile), AsReference(count), AsArray(places)) || count < 2)
        return {};
    std::array<qz_section_point_t, 256> corners;
    if (!application.Call("ucmdGetProfileCrossSectionPoints", AsArray(profile), place, cornersAsDrawn, lengthOfPart, outerOutline,
                          AsReference(outlines), AsReference(count), AsArray(corners)) ||
        count < 3)
        return {};
    Vector_c low = corners[0].Get(corners[0].point), high = low;
    // The count may exceed the array, so it is limited to the corners there is room for.
    for (const qz_section_point_t& corner : std::span(corners).first(std::min<size_t>(size_t(count), corners.size()))) {
        const Vector_c p = corner.Get(corner.point);
        low = {0, std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {0, std::max(high.y, p.y), std::max(high.z, p.z)};
    }
    return SectionSize_s{high.z - low.z, high.y - low.y};
}

std::optional<double> Commands_c::Attribute(int id, std::string_view attribute) {
    auto name = textOf<20>(attribute);
    qz_attribute_t found;
    const bool isGiven = application.Call("ucmd_get_attribute_value", AsArray(name), id, AsReference(found));
    const double number = found.Get(found.number);
    // The call can succeed for an attribute that holds one of the two markers for unset; that
    // counts as not given.
    return isGiven && number != UnsetDouble && number != UnsetInteger ? std::optional(number) : std::nullopt;
}

std::string Commands_c::AttributeText(int id, std::string_view attribute) {
    auto name = textOf<20>(attribute);
    qz_attribute_t found;
    return application.Call("ucmd_get_attribute_value", AsArray(name), id, AsReference(found)) ? std::string(found.Get(found.text)) : "";
}

bool Commands_c::WorksInInches() { return application.Call("ucmd_imperial_unit_used", 0); }
std::string Commands_c::DefaultMaterial() { return askText<20>(application, "ucmd_get_joint_material"); }
std::string Commands_c::DefaultBoltStandard() { return askText<80>(application, "ucmd_get_jointbolt_standard"); }
std::string Commands_c::PlateName() { return askText<60>(application, "ucmd_get_plate_name"); }

// Asks for length 0 and looks only at whether an item is found; the record itself is dropped.
bool Commands_c::HasBolts(std::string_view standard, double size) {
    auto name = textOf<26>(standard);
    qz_screw_item_t shortest;
    return application.Call("ucmd_get_screw_item_from_screwdb", AsReference(shortest), size, AsArray(name), 0.0);
}

int Commands_c::CreateBeam(ucmd_part_record_t& part, Vector_c start, Vector_c end) {
    Vector_c unused;
    start = Seen(start);
    end = Seen(end);
    return application.Call("ucmd_create_beam", AsReference(part), AsReference(start), AsReference(end), AsReference(unused), 0);
}

// More than 100 corners are refused with 0 before the system is asked.
int Commands_c::CreateContourPlate(ucmd_part_record_t& part, std::span<const Vector_c> corners) {
    std::array<Vector_c, 100> points;
    if (corners.size() > points.size()) return 0;
    std::ranges::copy(Seen(corners), points.begin());
    return application.Call("ucmd_create_contour_plate", AsReference(part), int(corners.size()), AsArray(points));
}

// The radius goes in twice, once for each of the two measures of a chamfer. The corners are those
// of the whole plate, at most 100.
bool Commands_c::RoundCorner(int plate, int number, double radius, std::span<const Vector_c> corners) {
    constexpr int rounding = 2;
    std::array<Vector_c, 100> points;
    if (corners.size() > points.size()) return false;
    std::ranges::copy(Seen(corners), points.begin());
    return application.Call("ucmd_chamfer_polygon_vertex", plate, number, rounding, radius, radius, int(corners.size()), AsArray(points));
}

// Lower answers of the command count as no clash.
bool Commands_c::Clash(int a, int b) {
    constexpr int overlapping = 3;  // or one within the other
    return application.Call("ucmd_clash_checking", a, b) >= overlapping;
}

// The side of the plane's positive z is cut away, so a normal turned round by mirroring would
// remove the wrong end. SeenPlane prevents that.
int Commands_c::CreateFitting(int part, std::array<Vector_c, 3> plane) {
    plane = SeenPlane(plane);
    return application.Call("ucmd_create_fitting", part, AsArray(plane));
}

int Commands_c::CreatePlaneCut(int part, std::array<Vector_c, 3> plane) {
    plane = SeenPlane(plane);
    return application.Call("ucmd_create_line_cut", part, AsArray(plane));
}

int Commands_c::CreatePartCut(int part, int cutter) {
    constexpr int cutPart = 11;
    return application.Call("ucmd_create_part_cut", part, cutter, cutPart);
}

// The order counts: the main part is first in the connection, the secondary one second.
int Commands_c::CreateWeld(ucmd_weld_record_t& weld, int main, int secondary) {
    ucmd_connection_t connection = connectionOf(std::array{main, secondary});
    return application.Call("ucmd_create_welding", AsReference(weld), AsReference(connection));
}

int Commands_c::CreateBolts(ucmd_part_record_t& bolts, std::span<const int> parts, Vector_c start, Vector_c end) {
    ucmd_connection_t connection = connectionOf(parts);
    // The corners are changed in the caller's record itself, so when mirrored it holds the
    // system's view after the call.
    for (int i = 0; isMirrored && i < bolts.Get(bolts.cornerCount); ++i)
        bolts.Set(bolts.corner[size_t(i)], Seen(bolts.Get(bolts.corner[size_t(i)])));
    start = Seen(start);
    end = Seen(end);
    return application.Call("ucmd_create_bolt", AsReference(bolts), AsReference(connection), AsReference(start), AsReference(end));
}

void Commands_c::SetOnlyCutting(bool isOn) { application.Call("ucmd_set_current_temporary_keeped_object_status", int(isOn)); }

void Commands_c::Delete(int id) {
    int status = 0;
    application.Call("ucmd_delobj", id, AsReference(status));
}

std::string Commands_c::WhyNot() { return askText<256>(application, "ucmd_get_refusal"); }

int Commands_c::AddInfoText(std::string_view line) {
    auto text = textOf<256>(line);
    return application.Call("ucmd_add_info_text", AsArray(text));
}

void Commands_c::Tell(std::string_view message) {
    constexpr int promptPart = 2;
    auto group = textOf<132>("joint"), key = textOf<132>(message);
    application.Call("ucmd_display_message_by_text", AsArray(group), AsArray(key), promptPart);
}

void Commands_c::Tell(std::string_view message, std::string_view value) {
    auto group = textOf<132>("joint"), key = textOf<132>(message), inserted = textOf<132>(value);
    application.Call("ucmd_display_message_with_value", AsArray(group), AsArray(key), AsArray(inserted));
}

// Shows the message, with the value if there is one, and then sets the status of the joint to a
// warning.
void Commands_c::Warn(std::string_view message, std::string_view value) {
    constexpr int warning = 1;
    value.empty() ? Tell(message) : Tell(message, value);
    application.Call("ucmd_set_joint_status", warning);
}

}  // namespace component
