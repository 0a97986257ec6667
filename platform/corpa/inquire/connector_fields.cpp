// Bolts with their nuts, washers, holes and studs; welds.
#include <algorithm>
#include <cmath>

#include "corpa/inquire/content_value.h"
#include "corpa/inquire/fields.h"
#include "corpa/inquire/figures.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/seams.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "indexa/bolts.h"

namespace model::inquire {

using namespace objects;

namespace {

Model_i& model() { return *Model_i::Get(); }

// ---- Bolts

const db_bolt_s& bolt(const Asked_s& asked) { return as<db_bolt_s>(asked); }

// The first stack alone decides, so a record with several stacks is measured by that one. Without
// stacks the grip is 0, and the sizes are then looked up for 0.
double grip(const Asked_s& asked) {
    const std::vector<BoltStack_s>& stacks = StacksOf(asked.id);
    return stacks.empty() ? 0 : stacks[0].Grip();
}

const BoltSizes_s& sizes(const Asked_s& asked) { return SizesOf(bolt(asked), grip(asked)); }

// A record without positions still counts as one bolt. The totals of nuts and washers multiply by
// this and would otherwise drop to 0.
int count(const Asked_s& asked) { return int(std::max<size_t>(bolt(asked).positions.size(), 1)); }
// The lowest bit marks a record that makes holes without bolts. Its WEIGHT is 0, and fullName()
// spares it the question mark.
bool holesOnly(const db_bolt_s& record) { return record.structure & 1; }

::catalogs::Assembly_s catalogRow(const db_bolt_s& record) {
    ::catalogs::Assembly_s row;
    // An answer of 1 counts as found. In other cases the row is emptied again, so callers see
    // empty texts and not something half filled.
    if (::catalogs::BoltCatalog_i::Get()->GetAssembly(row, record.standard, false) != 1) row = {};
    return row;
}

// A number outside the list gives no value, whereas a listed one whose catalog text is empty gives
// an empty text.
Answer_t textItem(const Asked_s& asked, int item) {  // 1 to 4 the item's types, 7 standard, 8 material, 9 grade, 11 type of bolt
    const ::catalogs::Assembly_s row = catalogRow(bolt(asked));
    switch (item) {
        case 1: return std::string(row.screw);
        case 2: return std::string(row.nut1);
        case 3: return std::string(row.washer1);
        case 4: return std::string(row.washer2);
        case 7: return bolt(asked).standard;
        case 8: return std::string(row.material);
        case 9: return std::string(row.grade);
        // The assembly's own designation goes first. If the catalog has none, or no row at all,
        // the standard stored with the bolt stands in.
        case 11: return std::string(row.ass_din[0] ? row.ass_din : bolt(asked).standard.c_str());
        default: return std::nullopt;
    }
}
// With Item 0 the number comes from the query, as for TEXT: `arg` 3 gives the first washer, and
// `arg` 0 matches no case and gives no value.
template <int Item>
Answer_t textItem(const Asked_s& asked) {
    return textItem(asked, Item ? Item : asked.arg);
}

// Between the holes and the edges of the parts, across and along their axes.
Answer_t edgeDistance(const Asked_s& asked, bool least) {
    double edge = 0, end = 0;
    int part = 0;
    // A part of 0 means that nothing was measured, and then there is no value rather than a
    // distance of 0. With an edge of 40 and an end of 35, EDGE_DISTANCE gives 40 and
    // EDGE_DISTANCE_MIN 35.
    model().mnc_check_screw_edge_distances(asked.id, 0, edge, end, part);
    return part ? Answer_t(least ? std::min(edge, end) : edge) : std::nullopt;
}

Ids_t assembliesOf(const db_bolt_s& record) {
    Ids_t assemblies;
    for (const int part : record.parts) addOnce(assemblies, model().GetAssemblyOf(part));
    return assemblies;
}

std::string fullName(const Asked_s& asked, const BoltSizes_s& of) {  // "M20*60 8.8", in inches 3/4"*2"1/2; "?": the catalog has none
    const std::string inches = InchSizeOf(bolt(asked).size), grade = catalogRow(bolt(asked)).grade;
    // An empty inch designation chooses the metric form, where %g leaves out needless zeros: 20.0
    // becomes 20, and 22.5 stays as it is.
    const std::string size = inches.empty() ? tools::FormatText("M%g*%g", bolt(asked).size, of.length)
                                            : inches + '*' + conversion::create_value_text(1, of.length, 16, true);
    // A row without a name means that the catalog has no such screw. Holes without bolts need
    // none, so they don't get the mark. A missing M20 of 60 reads "M20*60 8.8 ?".
    const bool isMade = of.screwRow.name[0] || holesOnly(bolt(asked));
    return size + (grade.empty() ? "" : " " + grade) + (isMade ? "" : " ?");
}

// The weight of one screw. Without a row, a diameter of 20 and a length of 73 with the head make
// 314.16 * 73 * 7.85e-6, about 0.18 kg; the factor is the density of steel in kg per cubic
// millimetre.
double weight(const ::catalogs::Screw_s& row, double diameter, double length) {  // of the catalog, else a plain steel bar
    return row.name[0] ? row.weight : M_PI / 4 * diameter * diameter * length * 7.85e-6;
}

// Slots of 10 and 4 give 10 as the larger and 4 as the smaller. If one of them is 0, the other is
// given for both, so a hole that is long in one direction doesn't report a smaller slot of 0.
Answer_t slot(const Asked_s& asked, bool larger) {
    const double x = bolt(asked).slotX, y = bolt(asked).slotY;
    return larger ? std::max(x, y) : x > 0 && y > 0 ? std::min(x, y) : std::max(x, y);
}

Answer_t site(const Asked_s& asked) { return std::string(bolt(asked).assemblyType ? "Workshop" : "Site"); }

// The entries are plain function pointers, so the lambdas can't capture anything and have to
// return Answer_t exactly. That is why those that yield a number or a text spell the type out.
// WEIGHT is for one bolt, and NUMBER tells how many there are.
constexpr Field_s boltFields[] = {
    {"TEXT", textItem<0>},
    {"STANDARD", textItem<7>},
    {"MATERIAL", textItem<8>},
    {"GRADE", textItem<9>},
    {"TYPE", textItem<11>},
    {"TYPE1", textItem<1>},
    {"TYPE2", textItem<2>},
    {"TYPE3", textItem<3>},
    {"TYPE4", textItem<4>},
    {"FINISH", [](const Asked_s& a) -> Answer_t { return fromText(catalogRow(bolt(a)).surf_finish); }},
    {"NAME",
     [](const Asked_s& a) -> Answer_t {
         // If the name has to be put together, the screw's row is nameless, so it ends with a
         // question mark unless the record has holes only.
         const BoltSizes_s& of = sizes(a);
         return of.screwRow.name[0] ? std::string(of.screwRow.name) : fullName(a, of);
     }},
    {"NAME_SHORT",
     [](const Asked_s& a) -> Answer_t {
         const std::string name = catalogRow(bolt(a)).short_name;
         return name.empty() ? bolt(a).standard : name;
     }},
    {"NAME_FULL", [](const Asked_s& a) -> Answer_t { return fullName(a, sizes(a)); }},
    {"SCREW_TYPE", textItem<1>},
    {"DIAMETER", field<&db_bolt_s::size>},
    {"LENGTH", [](const Asked_s& a) -> Answer_t { return sizes(a).length; }},
    {"LENGTH_GROSS", [](const Asked_s& a) -> Answer_t { return sizes(a).length; }},
    {"EXTRA_LENGTH", field<&db_bolt_s::extraLength>},
    {"HEAD_DIAMETER", [](const Asked_s& a) -> Answer_t { return sizes(a).headWidth; }},
    {"THICKNESS", [](const Asked_s& a) -> Answer_t { return sizes(a).head; }},
    {"EDGE_DISTANCE", [](const Asked_s& a) { return edgeDistance(a, false); }},
    {"EDGE_DISTANCE_MIN", [](const Asked_s& a) { return edgeDistance(a, true); }},
    {"MATERIAL_LENGTH", [](const Asked_s& a) -> Answer_t { return grip(a); }},
    {"NPARTS", [](const Asked_s& a) -> Answer_t { return int32_t(bolt(a).parts.size()); }},
    {"NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(count(a)); }},
    {"WEIGHT",
     [](const Asked_s& a) -> Answer_t {
         // The head is added for the plain bar that replaces a screw without a row; with a row,
         // weight() uses neither diameter nor length.
         const BoltSizes_s& of = sizes(a);
         return holesOnly(bolt(a)) ? 0 : weight(of.screwRow, bolt(a).size, of.length + of.head);
     }},
    {"PROFILE", [](const Asked_s& a) -> Answer_t { return "D" + std::to_string(int(std::lround(bolt(a).size))); }},
    {"SITE_WORKSHOP", site},
    {"THREAD_IN_MATERIAL", field<&db_bolt_s::threadIn>},
    {"LONG_HOLE_X", field<&db_bolt_s::slotX>},
    {"LONG_HOLE_Y", field<&db_bolt_s::slotY>},
    {"LONGHOLE_MAX", [](const Asked_s& a) { return slot(a, true); }},
    {"LONGHOLE_MIN", [](const Asked_s& a) { return slot(a, false); }},
    {"CONNECTED_PARTS", [](const Asked_s& a) -> Answer_t { return Positions(bolt(a).parts); }},
    {"CONNECTED_ASSEMBLIES", [](const Asked_s& a) -> Answer_t { return Positions(assembliesOf(bolt(a))); }},
    {"MAIN_PART", [](const Asked_s& a) -> Answer_t { return related(bolt(a).parts.empty() ? 0 : bolt(a).parts[0]); }},
    {"SECONDARY",
     [](const Asked_s& a) -> Answer_t {  // `arg` from 1
         // Index 0 is the main part, so counting starts behind it: with parts 7, 8 and 9, `arg` 1
         // gives 8, 2 gives 9, and 3 is past the end. Out of range becomes 0, which related()
         // turns into no value.
         return related(a.arg > 0 && size_t(a.arg) < bolt(a).parts.size() ? bolt(a).parts[a.arg] : 0);
     }},
    {"ASSEMBLY", [](const Asked_s& a) -> Answer_t { return related(bolt(a).parts.empty() ? 0 : model().GetAssemblyOf(bolt(a).parts[0])); }},
};

// ---- Nuts and washers. `arg` chooses one: 0 the first that is there; nuts 2 1, washers 5 4 3

struct Item_s {
    ::catalogs::Screw_s row;
    double thickness = 0, width = 0;  // 0: the bolts have none there
};

Item_s nut(const Asked_s& asked) {
    const BoltSizes_s& of = sizes(asked);
    // `arg` 1 takes the second nut, and so does 0 when the first has no thickness. If the second
    // has none either, its thickness still shows that there is no nut. Other numbers take the
    // first.
    const int which = asked.arg == 1 || (asked.arg == 0 && of.nut[0] <= 0) ? 1 : 0;
    return {of.nutRow[which], of.nut[which], of.nutWidth};
}

Item_s washer(const Asked_s& asked) {
    const BoltSizes_s& of = sizes(asked);
    // The numbers run against the index: 5 is index 0, 4 is 1 and 3 is 2.
    int which = asked.arg >= 3 && asked.arg <= 5 ? 5 - asked.arg : 0;
    // Goes on to the first washer with a thickness. The limit keeps the index within the three
    // places, so without a washer the last, empty one is returned.
    if (asked.arg == 0)
        while (which < 2 && of.washer[which] <= 0) ++which;
    return {of.washerRow[which], of.washer[which], of.washerWidth};
}

// The function that picks the item is a template argument. Nuts and washers thus share one set of
// fields, and each field still fits Get_t, which has no room for a further parameter.
template <Item_s (*Of)(const Asked_s&)>
struct ItemFields {
    static Answer_t name(const Asked_s& asked) { return fromText(Of(asked).row.name); }
    static Answer_t type(const Asked_s& asked) { return fromText(Of(asked).row.standard); }
    static Answer_t inner(const Asked_s& asked) {
        const Item_s item = Of(asked);
        // Without a positive figure in the catalog the bore is taken as wide as the bolt, with no
        // clearance.
        return item.row.p3 > 0 ? double(item.row.p3) : bolt(asked).size;
    }
    static Answer_t outer(const Asked_s& asked) { return Of(asked).width; }
    static Answer_t thickness(const Asked_s& asked) {
        const Item_s item = Of(asked);
        return item.row.p2 > 0 ? double(item.row.p2) : item.thickness;
    }
    static Answer_t weight(const Asked_s& asked) {
        const Item_s item = Of(asked);
        // Without a row the item is weighed as a flat steel ring, a nut too: 37 wide and 3 thick
        // on a bolt of 20 gives pi / 4 * (1369 - 400) * 3 * 7.85e-6, about 0.018 kg.
        return item.row.name[0] ? double(item.row.weight)
                                : M_PI / 4 * (item.width * item.width - bolt(asked).size * bolt(asked).size) * item.thickness * 7.85e-6;
    }
};
using Nut = ItemFields<nut>;
using Washer = ItemFields<washer>;

// `n` has to be the length of the array, 2 for nuts and 3 for washers. A thickness of 0 marks an
// empty place.
int present(const double* thickness, int n) {
    return int(std::count_if(thickness, thickness + n, [](double one) { return one > 0; }));
}

// NUMBER covers all positions, while names, dimensions and weight are those of the one nut that
// `arg` chooses.
constexpr Field_s nutFields[] = {
    {"NUMBER",
     [](const Asked_s& a) -> Answer_t {
         const BoltSizes_s& of = sizes(a);
         // `rod` is added per position, before the multiplication: 4 positions with one nut each
         // and a `rod` of 1 make 4 * (1 + 1) = 8.
         return int32_t(count(a) * (present(of.nut, 2) + of.rod));
     }},
    {"NAME", Nut::name},
    {"NAME_SHORT", Nut::type},
    {"TYPE", Nut::type},
    {"DIAMETER", field<&db_bolt_s::size>},
    {"INNER_DIAMETER", Nut::inner},
    {"OUTER_DIAMETER", Nut::outer},
    {"THICKNESS", Nut::thickness},
    {"WEIGHT", Nut::weight},
};

// Three places are counted here instead of two: 4 positions with two washers each give 8.
constexpr Field_s washerFields[] = {
    {"NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(count(a) * present(sizes(a).washer, 3)); }},
    {"NAME", Washer::name},
    {"NAME_SHORT", Washer::type},
    {"TYPE", Washer::type},
    {"DIAMETER", field<&db_bolt_s::size>},
    {"INNER_DIAMETER", Washer::inner},
    {"OUTER_DIAMETER", Washer::outer},
    {"THICKNESS", Washer::thickness},
    {"WEIGHT", Washer::weight},
};

// ---- Holes

double holeDiameter(const db_bolt_s& record) { return record.hole > 0 ? record.hole : record.size; }

bool isOversized(const db_bolt_s& record) { return record.slotType == 1; }  // wider all round, by slotX

// For a hole of 22 with slotX 10 and slotY 0, DIAMETER is 22, DIAMETER_X 32 and DIAMETER_Y 22. If
// it is oversized by a slotX of 4, all three are 26, DIAMETER on condition that `slots` is set.
// Without a stored hole the bolt's size serves, and the tolerance is 0.
constexpr Field_s holeFields[] = {
    {"DIAMETER",
     [](const Asked_s& a) -> Answer_t { return holeDiameter(bolt(a)) + (isOversized(bolt(a)) && bolt(a).slots ? bolt(a).slotX : 0); }},
    {"HOLE_DIAMETER_X", [](const Asked_s& a) -> Answer_t { return holeDiameter(bolt(a)); }},
    {"DIAMETER_X", [](const Asked_s& a) -> Answer_t { return holeDiameter(bolt(a)) + bolt(a).slotX; }},
    {"DIAMETER_Y",
     [](const Asked_s& a) -> Answer_t { return holeDiameter(bolt(a)) + (isOversized(bolt(a)) ? bolt(a).slotX : bolt(a).slotY); }},
    {"HOLE_TOLERANCE", [](const Asked_s& a) -> Answer_t { return holeDiameter(bolt(a)) - bolt(a).size; }},
};

// ---- Studs

constexpr Field_s studFields[] = {
    {"HEAD_THICKNESS", [](const Asked_s& a) -> Answer_t { return sizes(a).head; }},
};

// ---- Welds

const db_weld_s& weld(const Asked_s& asked) { return as<db_weld_s>(asked); }

double runLength(const db_weld_s& weld, int seam) {
    // The drawn line needs at least two points and an existing second seam. Otherwise
    // WeldedLengthOf() decides, as it does for the first seam.
    const bool isOfBoth = seam == 2 && weld.polygon.size() > 1 && HasSeam(weld, 2);  // both are as long as the line that was drawn
    if (!isOfBoth) return WeldedLengthOf(weld, seam);
    double length = 0;
    for (size_t i = 1; i < weld.polygon.size(); ++i) length += geometry::Distance(weld.polygon[i - 1], weld.polygon[i]);
    return length;
}

double seamLength(const Asked_s& asked, int seam) {  // as long as given, else where the parts meet
    // Seams are numbered from 1 as in the field names, the array from 0, so `seam` has to be 1 or
    // 2.
    const db_seam_s& of = weld(asked).seams[seam - 1];
    return of.length > 0 ? of.length : runLength(weld(asked), seam);
}

double weldedLength(const Asked_s& asked, int seam) {  // without the gaps of an intermittent one
    const db_seam_s& of = weld(asked).seams[seam - 1];
    // The order of the cases matters. A given number of stitches settles the length without
    // looking at the run: 5 of 50 make 250.
    if (of.length > 0 && of.increments > 0) return of.increments * of.length;
    if (of.length > 0 && of.pitch <= 0) return of.length;
    const double run = runLength(weld(asked), seam);
    // Without a stitch length, or with a pitch no longer than the stitch, there are no gaps and
    // the whole run is welded.
    if (run <= 0 || of.length <= 0 || of.pitch <= of.length) return run;
    // One stitch, and one more for each full pitch that still fits: a run of 1000 with 50 at every
    // 200 gives 950 / 200 + 1 = 5.75, so 5 stitches or 250. The 1e-9 keeps an exact 6 from being
    // rounded down to 5. A run shorter than a stitch counts as one full stitch.
    return std::max(std::floor((run - of.length) / of.pitch + 1 + 1e-9), 1.0) * of.length;
}

// As drawn. Else fillets are triangles, and others fill what their preparation leaves open.
double sectionArea(const Asked_s& asked, int number) {
    const db_seam_s& seam = weld(asked).seams[number - 1];
    // The weld's own section goes before the computed one even if no size is given, so this has to
    // stand before the check of the size.
    if (const double own = OwnSectionAreaOf(weld(asked), number); own > 0) return own;
    if (seam.size <= 0) return 0;
    // 10 is the fillet in weldType(). A seam with neither angle nor root opening has no groove to
    // fill and is taken as a triangle, too.
    const bool isTriangle = seam.type == 10 || (seam.angle <= 0 && seam.rootOpening <= 0);
    // Legs of 6 and 8 give 24. Without a second size the legs are equal, so 6 gives 18.
    if (isTriangle) return seam.size * (seam.size2 > 0 ? seam.size2 : seam.size) / 2;
    const bool isOneSided = seam.type == 4 || seam.type == 6 || seam.type == 9;  // only one of the two edges is bevelled
    const double angle = std::max(seam.angle, 0.0) * M_PI / 180;
    // The angle is the whole opening, so a V has half of it on each side. With a size of 10, a V
    // of 60 degrees gives 100 * tan(30) = 57.7, and a single bevel of 45 degrees 100 / 2 = 50. A
    // root opening of 2 adds 20 to either.
    return seam.size * seam.size * (isOneSided ? std::tan(angle) / 2 : std::tan(angle / 2)) + seam.size * seam.rootOpening;
}

// Both seams are taken together and weighted by length, not by section, so a thick seam counts no
// more than a thin one.
Vector_c weldCentre(const Asked_s& asked) {
    Vector_c moment;
    double length = 0;
    for (int seam = 1; seam <= 2; ++seam)
        for (const WeldCrossSection_s& run : WeldedSeamOf(weld(asked), seam))
            for (size_t i = 1; i < run.path.size(); ++i) {
                const double leg = geometry::Distance(run.path[i - 1], run.path[i]);
                // Each leg counts at its middle: legs of 100 and 300 with their middles at 50 and
                // 250 give (5000 + 75000) / 400 = 200.
                moment += (run.path[i - 1] + run.path[i]) * (leg / 2);
                length += leg;
            }
    // Without a length there is nothing to divide by, and the origin is returned.
    return length > 0 ? moment / length : Vector_c{};
}

template <int Seam, auto Member>
Answer_t seam(const Asked_s& asked) {
    return ToValue(weld(asked).seams[Seam - 1].*Member);
}

// 0 means not set and shows as blank, so an unnumbered weld doesn't appear as number 0.
std::string text(int code) { return code ? std::to_string(code) : std::string(); }

// By the order of the choices in the dialog; the first is none.
template <size_t N>
std::string word(int code, const char* const (&words)[N]) {
    // A code beyond the list is shown as its number and so stays visible: contour 2 gives
    // "Convex", 7 gives "7".
    return code >= 0 && code < int(N) ? words[code] : std::to_string(code);
}
// The index in these lists is the code stored with the weld. New words belong at the end, for one
// put in between would rename the choice in welds that are already stored.
constexpr const char* contours[] = {"", "Flush", "Convex", "Concave"};
constexpr const char* finishes[] = {"", "Grind", "Machine", "Chip", "Finished weld", "Smooth transition"};
constexpr const char* electrodes[] = {"", "35", "42", "50", "E60XX", "E70XX", "E80XX", "E90XX"};
constexpr const char* processes[] = {"", "SMAW", "SAW", "GMAW", "FCAW", "ESW", "EGW"};
constexpr const char* inspections[] = {"", "A", "B", "C", "D", "E"};

template <int Seam>
Answer_t contour(const Asked_s& asked) {
    return word(weld(asked).seams[Seam - 1].contour, contours);
}
template <int Seam>
Answer_t finish(const Asked_s& asked) {
    return word(weld(asked).seams[Seam - 1].finish, finishes);
}
Answer_t electrode(const Asked_s& asked) { return word(weld(asked).electrodeClass, electrodes); }

std::string weldType(int type) {  // by the order of the types in the dialog
    // sectionArea() relies on the same numbers: 4, 6 and 9 are bevelled on one edge, and 10 is the
    // fillet. A change of the order here has to be made there, too.
    static constexpr const char* names[] = {"None",
                                            "Edge flange",
                                            "Square groove",
                                            "Bevel groove, single V butt",
                                            "Bevel groove, single bevel butt",
                                            "Single V butt with broad root face",
                                            "Single bevel butt with broad root face",
                                            "U groove",
                                            "J groove",
                                            "Bevel backing",
                                            "Fillet",
                                            "Plug",
                                            "Spot",
                                            "Seam",
                                            "Slot",
                                            "Flare bevel groove",
                                            "Flare V groove",
                                            "Corner flange",
                                            "Partial penetration, single bevel butt and fillet",
                                            "Partial penetration, square groove and fillet",
                                            "Melt-through",
                                            "Steep flanked bevel groove, single V butt",
                                            "Steep flanked bevel groove, single bevel butt",
                                            "Edge",
                                            "ISO surfacing",
                                            "Fold joint",
                                            "Inclined joint"};
    return type >= 0 && type < int(std::size(names)) ? names[type] : std::to_string(type);
}
template <int Seam>
Answer_t type(const Asked_s& asked) {
    return weldType(weld(asked).seams[Seam - 1].type);
}

template <double Vector_c::*Axis>
Answer_t position(const Asked_s& asked) {
    return weldCentre(asked).*Axis;
}
template <double Vector_c::*Axis>
Answer_t direction(const Asked_s& asked) {
    return weld(asked).direction.*Axis;
}

Answer_t intermittence(const Asked_s& asked) {
    static constexpr const char* names[] = {"Continuous", "Chain intermittent", "Staggered intermittent"};
    const int kind = weld(asked).seams[0].intermittent;
    // A kind outside the three gives an empty text, not its number as word() would.
    return std::string(kind >= 0 && kind < 3 ? names[kind] : "");
}

template <Name Attribute>
Answer_t weldCode(const Asked_s& asked) {  // kept as an attribute
    const store::Object_s* row = find(asked.id);
    const Value_t* value = row ? row->Attribute(Attribute.text) : nullptr;
    // A missing row or attribute answers 0, so a list gets a code in either case and not an empty
    // field.
    return value ? *value : Value_t(0);
}

template <Name Attribute>
Answer_t weldText(const Asked_s& asked) {  // the same; empty without it
    std::string text;
    model().GetAttribute(asked.id, Attribute.text, text);
    return text;
}

// ABOVE is the first seam, BELOW the second. For stitches of 50 at every 200 on a run of 1000,
// WELD_LENGTH1 gives the 50 that was entered and WELD_ACTUAL_LENGTH1 the welded 250. The volume
// multiplies each seam's section by its welded length before adding, as the two seams may differ.
constexpr Field_s weldFields[] = {
    {"LENGTH", [](const Asked_s& a) -> Answer_t { return weldedLength(a, 1) + weldedLength(a, 2); }},
    {"TYPE1", type<1>},
    {"TYPE2", type<2>},
    {"FILLTYPE1", contour<1>},
    {"FILLTYPE2", contour<2>},
    {"SIZE1", seam<1, &db_seam_s::size>},
    {"SIZE2", seam<2, &db_seam_s::size>},
    {"FINISH1", finish<1>},
    {"FINISH2", finish<2>},
    {"ANGLE1", seam<1, &db_seam_s::angle>},
    {"ANGLE2", seam<2, &db_seam_s::angle>},
    {"TEXT", field<&db_weld_s::reference>},
    {"WELD_NUMBER", [](const Asked_s& a) -> Answer_t { return text(weld(a).number); }},
    {"ASSEMBLYTYPE", [](const Asked_s& a) -> Answer_t { return std::string(weld(a).shop ? "Workshop" : "Site"); }},
    {"ROOT_FACE_THICKNESS", seam<1, &db_seam_s::rootFace>},
    {"WELD_ROOT_FACE_THICKNESS2", seam<2, &db_seam_s::rootFace>},
    {"WELD_EFFECTIVE_THROAT", seam<1, &db_seam_s::throat>},
    {"WELD_EFFECTIVE_THROAT2", seam<2, &db_seam_s::throat>},
    {"WELD_ROOT_OPENING", seam<1, &db_seam_s::rootOpening>},
    {"WELD_ROOT_OPENING2", seam<2, &db_seam_s::rootOpening>},
    {"FATHER_CODE", [](const Asked_s& a) -> Answer_t { return PositionText(weld(a).main); }},
    {"FATHER_NUMBER", [](const Asked_s& a) -> Answer_t { return std::to_string(weld(a).main); }},
    {"NUMBER", [](const Asked_s&) -> Answer_t { return 1; }},
    {"WELD_SIZE_PREFIX_ABOVE", seam<1, &db_seam_s::prefix>},
    {"WELD_ABOVE_SIZE_PREFIX", seam<1, &db_seam_s::prefix>},
    {"WELD_SIZE_PREFIX_BELOW", seam<2, &db_seam_s::prefix>},
    {"WELD_BELOW_SIZE_PREFIX", seam<2, &db_seam_s::prefix>},
    {"WELD_GRADE", electrode},
    {"WELD_ELECTRODE_CLASSIFICATION", electrode},
    {"WELD_ELECTRODE", field<&db_weld_s::electrodeStrength>},
    {"WELD_ELECTRODE_STRENGTH", field<&db_weld_s::electrodeStrength>},
    {"WELD_ELECTRODE_COEFFICIENT", field<&db_weld_s::electrodeCoefficient>},
    {"WELD_PROCESS_TYPE", [](const Asked_s& a) -> Answer_t { return word(weld(a).process, processes); }},
    {"WELD_NDT_INSPECTION", [](const Asked_s& a) -> Answer_t { return word(weld(a).inspection, inspections); }},
    {"WELD_LOGICAL_WELD", [](const Asked_s& a) -> Answer_t { return text(weld(a).logical); }},
    {"WELD_LENGTH1", [](const Asked_s& a) -> Answer_t { return seamLength(a, 1); }},
    {"WELD_LENGTH2", [](const Asked_s& a) -> Answer_t { return seamLength(a, 2); }},
    {"WELD_ACTUAL_LENGTH1", [](const Asked_s& a) -> Answer_t { return weldedLength(a, 1); }},
    {"WELD_ACTUAL_LENGTH2", [](const Asked_s& a) -> Answer_t { return weldedLength(a, 2); }},
    {"WELD_CROSSSECTION_AREA1", [](const Asked_s& a) -> Answer_t { return sectionArea(a, 1); }},
    {"WELD_CROSSSECTION_AREA2", [](const Asked_s& a) -> Answer_t { return sectionArea(a, 2); }},
    {"WELD_VOLUME",
     [](const Asked_s& a) -> Answer_t { return sectionArea(a, 1) * weldedLength(a, 1) + sectionArea(a, 2) * weldedLength(a, 2); }},
    {"WELD_INCREMENT_AMOUNT1", seam<1, &db_seam_s::increments>},
    {"WELD_INCREMENT_AMOUNT2", seam<2, &db_seam_s::increments>},
    {"WELD_POSITION_X", position<&Vector_c::x>},
    {"WELD_POSITION_Y", position<&Vector_c::y>},
    {"WELD_POSITION_Z", position<&Vector_c::z>},
    {"COG_X", position<&Vector_c::x>},
    {"COG_Y", position<&Vector_c::y>},
    {"COG_Z", position<&Vector_c::z>},
    {"WELD_DIRECTION_X", direction<&Vector_c::x>},
    {"WELD_DIRECTION_Y", direction<&Vector_c::y>},
    {"WELD_DIRECTION_Z", direction<&Vector_c::z>},
    {"WELD_PERIOD1", seam<1, &db_seam_s::pitch>},
    {"WELD_PERIOD2", seam<2, &db_seam_s::pitch>},
    {"WELD_EDGE_AROUND", [](const Asked_s& a) -> Answer_t { return std::string(weld(a).around ? "Around" : "Edge"); }},
    {"WELD_STITCH", intermittence},
    {"WELD_STITCH2", intermittence},
    {"WELD_INTERMITTENT", intermittence},
    {"WELD_INTERMITTENT2", intermittence},
    {"WELD_INTERMITTENT_TYPE", intermittence},
    {"PRIMARY", [](const Asked_s& a) -> Answer_t { return related(weld(a).main); }},
    {"SECONDARY", [](const Asked_s& a) -> Answer_t { return related(weld(a).secondary); }},
    {"WELD_STANDARD", weldText<"weld_standard">},
    {"WELD_NUMBER_PREFIX", weldText<"weld_number_prefix">},
    {"WELD_ERRORLIST", weldText<"weld_errorlist">},
    {"WELD_POSITION", [](const Asked_s& a) { return GetContentValue("ASSEMBLY", model().GetAssemblyOf(weld(a).main), "POSITION_CODE"); }},
    {"WELD_PLACEMENT", weldCode<"weld_placement">},
    {"WELD_PREPARATION", weldCode<"weld_preparation">},
    {"CONNECTED_PARTS",
     [](const Asked_s& a) -> Answer_t {
         return Positions({weld(a).main, weld(a).secondary});
     }},
};

// The contents below keep spans of these arrays, not copies, so the arrays have to live as long as
// the program.
constexpr std::string_view boltNames[] = {"BOLT_", "SCREW_"}, nutNames[] = {"NUT_"}, washerNames[] = {"WASHER_"},
                           holeNames[] = {"SCREW_HOLE_", "HOLE_"}, studNames[] = {"STUD_"}, weldNames[] = {"WELD_"};

}  // namespace

// The contents are built on the first call and live to the end of the program, so the returned
// span stays valid. Nuts, washers, holes and studs pass on to the bolts what they don't know: a
// stud has a single field of its own, and its LENGTH comes from the bolt's table.
std::span<const Content_s* const> ConnectorContents() {
    // The type tested here has to be the one that the table's functions cast to, for as()
    // dereferences without a check. Nuts, washers, holes and studs test for the bolt's record as
    // well, so the record alone can't tell these contents apart.
    static const Content_s bolts = {"BOLT", boltFields, nullptr, nullptr, boltNames, is<db_bolt_s>};
    static const Content_s nuts = {"NUT", nutFields, nullptr, &bolts, nutNames, is<db_bolt_s>};
    static const Content_s washers = {"WASHER", washerFields, nullptr, &bolts, washerNames, is<db_bolt_s>};
    static const Content_s holes = {"HOLE", holeFields, nullptr, &bolts, holeNames, is<db_bolt_s>};
    static const Content_s studs = {"STUD", studFields, nullptr, &bolts, studNames, is<db_bolt_s>};
    static const Content_s welds = {"WELD", weldFields, nullptr, nullptr, weldNames, is<db_weld_s>};
    static const Content_s* const all[] = {&bolts, &nuts, &washers, &holes, &studs, &welds};
    return all;
}

}  // namespace model::inquire
