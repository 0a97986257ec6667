/*
 * Stores, places, builds and explodes connections, details, seams and custom parts, and chooses
 * connections for parts that meet. Inserting stores a record with its inputs, PlaceComponent gives
 * it a frame, and RunComponent builds it between journal marks so that a failed build is rolled
 * back. Warnings travel through the state flags of the callbacks, which run clears before each
 * build; RunComponent turns them into a status and into notes on the row, which the later
 * functions read to clear or repeat a warning. ConnectAutomatically finds the meetings of parts,
 * chooses a component for each and inserts it, which also runs it.
 */
#include "corpa/objects/components.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <set>
#include <unordered_set>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/cantilevers.h"
#include "corpa/members/folded_plates.h"
#include "corpa/members/held.h"
#include "corpa/members/light_trusses.h"
#include "corpa/members/open_railings.h"
#include "corpa/members/railings.h"
#include "corpa/members/seats.h"
#include "corpa/members/trusses.h"
#include "corpa/members/welded_frames.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/hooks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/awaited_parts.h"
#include "corpa/objects/bolted_where.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connection_rules.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/ended_warnings.h"
#include "corpa/objects/floors.h"
#include "corpa/objects/joined_ends.h"
#include "corpa/objects/left_behind.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/lying_there.h"
#include "corpa/objects/mirrored.h"
#include "corpa/objects/misfits.h"
#include "corpa/objects/next_in_line.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/objects/other_materials.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/own_holes.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/place.h"
#include "corpa/objects/precedents.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/seams.h"
#include "corpa/objects/unheld.h"
#include "corpa/objects/what_lies_on.h"
#include "corpa/records/component_input.h"
#include "fundora/misc.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "voluma/frame.h"

using geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model {

using namespace objects;

namespace {

constexpr const char* reasonAttribute = "__reason";      // why it warns or failed, as the user has read it
constexpr const char* crowdedAttribute = "__crowded";    // what it warns of lies in a neighbour, and may end with that one
constexpr const char* loosenedAttribute = "__loosened";  // it only warns of its bolts, as its parts were cut after it was built
constexpr const char* heldAttribute = "__held";          // it failed as a part is locked, or it is locked itself
constexpr const char* lostAttribute = "__lost";          // it only warns that it has taken back what the user had changed
constexpr const char* usualAttribute = "__usual";        // which of their usual values our own components take: older ones keep theirs
// InsertComponent writes this number on a new connection with a joint_no between 1 and
// customOffset - 1. The functions here don't raise it on stored rows, so a larger number reaches
// new connections only.
constexpr int32_t usualValues = 81;
constexpr const char* mitreAttribute = "__mitre";          // of a splice: its members are cut along each other and welded
constexpr const char* overPostAttribute = "__over_post";   // the main part ends over the middle of the secondary one
constexpr const char* branchAttribute = "__branch";        // a pipe that leaves another one, and no brace
constexpr const char* portableAttribute = "__portable";    // the workshop welds its tubes, as a lorry can carry their whole frame
constexpr const char* onSiteAttribute = "__on_site";       // two pieces meet there that are too large for a lorry
constexpr const char* stringerAttribute = "__stringer";    // a post is welded on the stringer of a stair, as OnStringer_e tells
constexpr const char* lappedAttribute = "__lapped";        // it is welded as it lies there
constexpr const char* edgesAttribute = "__on_edges";       // and touches only the edges of flanges there
constexpr const char* thicknessAttribute = "__thickness";  // of plates that the user has made thicker, while it runs

// A rail at its open post, a folded step between its stringers, a post at the side of one, the hoop of a cage, the seat of a joist
bool liesAt(int main, int part) {
    // IsBar has to come first: it fills the axes that two of the lookups behind it read, and a
    // part that is no bar ends the expression there.
    PartAxes_s bar;
    const auto isMain = [main](const auto& one) { return one.first == main; };
    return IsBar(part, bar) &&
           (std::ranges::any_of(objects::OpenPostsAt(part, bar), isMain) || std::ranges::any_of(objects::BarsWhereItLies(part), isMain) ||
            objects::BeamBesideFoot(part, bar) == main || objects::IsSeatOf(part, main));
}

// Before it runs: a post that was welded at the web of a channel may now stand at the tips of its flanges.
void noteEdges(int connection) {
    // The row of the connection must exist. Only one that is lapped and has a single secondary
    // part can be on edges. The attribute is written when it is due or still there from before, so
    // that a connection to which none of this applies gets no change at all.
    const auto* const joint = read<db_joint_c_tag>(connection);
    const bool isLapped = joint && joint->secondaries.size() == 1 && find(connection)->Attribute(lappedAttribute);
    const bool isOnEdges = isLapped && objects::TouchesEdgesAlone(joint->secondaries[0], joint->main);
    if (isOnEdges || find(connection)->Attribute(edgesAttribute))
        db().SetAttribute(connection, edgesAttribute, isOnEdges ? std::optional<store::Value_t>(1) : std::nullopt);
}

// Null for an id without a row as well as for a record that is no component, so it is also the
// test for one. RunComponent asks anew at each step instead of keeping the pointer, as edits,
// rollbacks and erasing come between.
const db_component_fields_s* fieldsOf(int id) {
    const store::Object_s* row = find(id);
    return row ? dynamic_cast<const db_component_fields_s*>(row->record.get()) : nullptr;
}

// What is no joint is taken for a macro, so callers make sure first that the id is a component.
// The edit must suit both records; most here take the fields that the two have in common.
template <class Edit>
bool change(int id, Edit&& change) {  // of a connection or a macro
    if (read<db_joint_c_tag>(id)) return edit<db_joint_c_tag>(id, change);
    return edit<db_macro_c_tag>(id, change);
}

// Type 0 is a whole number, 1 a real one and anything else a text. Both kinds of numbers come in
// the same field of the entry, so a whole one is converted back here. No list gives no attributes.
std::vector<ComponentAttribute_s> toAttributes(const macroParamList_t* list) {
    std::vector<ComponentAttribute_s> attributes;
    if (!list) return attributes;
    for (const macroParam_t& entry : list->entries) {
        ComponentAttribute_s& one = attributes.emplace_back();
        one.name = entry.name;
        one.type = entry.type;
        one.value = entry.type == 0 ? Value_t(int32_t(entry.number)) : entry.type == 1 ? Value_t(entry.number) : Value_t(entry.text);
    }
    return attributes;
}

// Each type has its own value for unset. A zero is set, while a text without characters is not; so
// a text can't be stored as deliberately blank where this is asked.
bool isSet(const Value_t& value) {
    if (const auto* whole = std::get_if<int32_t>(&value)) return *whole != AttributeBlock_c::UnsetInteger;
    if (const auto* number = std::get_if<double>(&value)) return *number != AttributeBlock_c::UnsetDouble;
    return !std::get<std::string>(value).empty();
}

// ApplyFiles asks this for names that the attribute block has no place for. Such a line is then
// left out of the parameters, unless they already hold an entry of the same name.
bool isOfDialog(std::string_view name) {  // lines of a saved file that are no values of their own
    constexpr std::string_view names[] = {"saveas_file", "get_menu", "name_enable", "joint_name", "joint_code",    "joint_no",
                                          "group_no",    "zsuunta",  "zang1",       "zang2",      "bolt_or_hole",  "wash1",
                                          "wash2",       "wash3",    "nut1",        "nut2",       "bolt_or_hole2", "wash21",
                                          "wash22",      "wash23",   "nut21",       "nut22"};
    return std::ranges::count(names, name);
}

// All entries of the name go before one is added, so at most one is left. An unset value stops
// after that and thereby removes the parameter. The type is the index within Value_t, which must
// keep the order whole, real, text that toAttributes reads back.
void replaceParameter(macroParamList_t& list, const ComponentAttribute_s& one) {
    std::erase_if(list.entries, [&](const macroParam_t& entry) { return entry.name == one.name; });
    if (!isSet(one.value)) return;
    macroParam_t& entry = list.entries.emplace_back();
    entry.name = one.name;
    entry.type = int(one.value.index());
    if (const auto* whole = std::get_if<int32_t>(&one.value)) entry.number = *whole;
    if (const auto* real = std::get_if<double>(&one.value)) entry.number = *real;
    if (const auto* text = std::get_if<std::string>(&one.value)) entry.text = *text;
}

// A record from the dialog's values, and those that it has no place for. False: there is no current component.
bool construct(db_joint_c_tag& joint, int mode, macroParamList_t& others) {
    // The list is held by reference and copied only after ConstructJoint, so that the caller gets
    // what that call leaves in it. It is overwritten even when false is returned.
    const macroParamList_t& filled = callbacks().MacroParamListFree();
    const bool isMade = callbacks().ConstructJoint(joint, mode) > 0;
    others = filled;
    return isMade;
}

// Translates the kind of a pick into the kind that is stored with the input. Only kind 4 looks at
// the number of objects: three of them are stored as 4, a single one as 1. Kinds that aren't
// listed become 1 too.
int inputKind(const macroInputRecord_t& picked) {
    switch (picked.kind) {
        case 1:
        case 11:
        case 14: return 2;
        case 2: return 12;
        case 3: return 6;
        case 4: return picked.first.size() > 1 ? 4 : 1;
        case 5: return 5;
        case 6:
        case 12: return 3;
        default: return 1;
    }
}

// One attribute line of a saved file: joint_attributes.name value, texts in quotes.
bool parseLine(const std::string& line, ComponentAttribute_s& attribute) {
    int32_t whole = 0;
    double real = 0;
    std::string text;
    // A negative type means that the line holds no attribute. The value stays untouched then, and
    // ReadAttributesFile drops the line.
    attribute.type = tools::ParseAttributeLine(line, attribute.name, whole, real, text);
    if (attribute.type == 0) attribute.value = whole;
    if (attribute.type == 1) attribute.value = real;
    if (attribute.type == 2) attribute.value = text;
    return attribute.type >= 0;
}

bool isCancelled() { return callbacks().GetStateFlags() & 4; }  // the last run, by the user

// A program of the user's may design the component first: it reads and changes the values that the component is built with.
bool isSoundByDesign(int id) {
    enum { Warned = 2, Failed = 3, Refused = 4 };
    const std::string program = options::Instance() ? options::Instance()->GetString("QZ_DOT_EXCEL_PLUGIN") : "";
    // The last blank separates the two, so the first name may have blanks itself: "My Checks
    // Beam.Run" gives "My Checks" and "Beam.Run". Without a blank there is no program to ask, and
    // the component is built as it is.
    const size_t blank = program.rfind(' ');  // "Assembly Class.Method"
    if (blank == program.npos) return true;
    const int result = callbacks().RunDesignLink(id, program.substr(0, blank), program.substr(blank + 1), false);
    // Flag 1 makes RunComponent store a warning even if the component is then built without a
    // word. It survives as run has cleared the flags before this and not after. Results other than
    // these three let the build go on silently.
    if (result == Warned) callbacks().AddStateFlags(1);
    return result != Failed && result != Refused;
}

// Asked only while no flag is set, so that it doesn't add to what the component's own code has
// told. Each child is looked at, so several can add their warning; for one child the bolts that
// hold a single part come before those that leave one out.
void warnOfLooseParts(int component) {  // whoever has made what holds nothing
    for (const int id : db().Children(component)) {
        const db_weld_s* weld = read<db_weld_s>(id);
        if (HoldOnePart(id))
            callbacks().AddStateWarning("bolts_hold_one_part");
        else if (!PartsMissedBy(id).empty())
            callbacks().AddStateWarning("bolts_leave_part_out");
        if (weld && JoinsNothing(*weld)) callbacks().AddStateWarning("weld_holds_one_part");
    }
}

// Neighbours are looked at only if the component has no misfit of its own, so at most one of the
// two texts is set. In a series of equal components the answer is kept with the precedent, and the
// next ones take it without looking. One with values of its own is no longer equal and looks for
// itself.
Fit_s fitOf(int component, bool isAsMade) {
    const auto look = [component] {
        const char* const own = MisfitOf(component);
        return Fit_s{own, own ? nullptr : MisfitWithNeighbours(component)};
    };
    const RunInSeries_s* const run = isAsMade ? RunInSeries() : nullptr;
    if (!run) return look();
    std::optional<Fit_s>& known = run->precedent->fit;
    if (!known) known = look();
    return *known;
}

// The first secondary part decides, or the main part if there is none or it is no part, as with a
// point. 0 means that neither gives a phase, and InsertComponent then leaves the phase alone.
int phaseOfJoined(int main, const Ids_t& secondaries) {  // erected with what it fastens, whichever phase is the current one
    const int part = !secondaries.empty() && read<db_part_s>(secondaries.front()) ? secondaries.front() : main;
    return read<db_part_s>(part) ? Model_i::Get()->GetPhaseOfObject(part) : 0;
}

int run(int id) {  // what the component's own code reports; 0 and less: it failed
    callbacks().ClearStateFlags();
    if (!isSoundByDesign(id)) return 0;
    // The row is fetched only after the design program has run, since that may change the values
    // with which the component is to be built.
    const store::Object_s* row = find(id);
    const auto& fields = dynamic_cast<const db_component_fields_s&>(*row->record);
    if (fields.definition && Model_i::Get()->IsCustomComponent(id)) {
        Placement_s placement;
        Ids_t made;
        return Model_i::Get()->GetPlacement(id, fields.definition, placement) &&
               Model_i::Get()->ApplyDefinition(placement, fields.definition, id, made);
    }
    // The component's code gets a copy in the current coordinate system, while the stored record
    // stays in global coordinates. What the code changes in its copy therefore doesn't reach the
    // store by itself.
    const std::shared_ptr<store::Record_s> copy = row->record->Clone();
    productmodel::ToLocal(*copy);
    if (auto* joint = dynamic_cast<db_joint_c_tag*>(copy.get())) return callbacks().ExecuteJoint(*joint);
    return callbacks().RunJointInModel(static_cast<db_macro_c_tag&>(*copy));
}

}  // namespace

namespace objects {

namespace {

// ---- Custom components. Instances find their place by the same rules as their definition did, so its members fit them.

constexpr int connectionPlugin = 0x100, pluginFlags = connectionPlugin | 0x400;
// meetingPoint compares with these numbers: a type above AtFace leaves the point at the end of the
// secondary part.
enum Position_e { AtMiddle = 0, AtFace = 1 };  // of the main part; else where the secondary part ends

constexpr int customOffset = 1'000'000'000;  // numbers of custom components among the automatic connections

// ChangeComponentType gives components chosen by name the number -1, and plugins among them a
// flag. So -1 without a flag and 1'000'000'005 are the user's, while 146 is not, nor -1 with the
// flag of a plugin.
bool isOfUser(const db_component_fields_s& component) {
    return (component.joint_no < 0 || component.joint_no > customOffset) && !(component.classFlags & pluginFlags);
}

// Answers the fields of the definition in the library, or those of the component itself where it
// has none or the library doesn't know it. The reference may thus be to the argument, which must
// live as long as it is used.
const db_component_fields_s& settingsOf(const db_component_fields_s& component) {
    const store::Object_s* definition = component.definition ? store::Db(store::DB_LIBRARY).Find(component.definition) : nullptr;
    const auto* fields = definition ? dynamic_cast<const db_component_fields_s*>(definition->record.get()) : nullptr;
    return fields ? *fields : component;
}

// Only whole numbers count: a missing setting, an unset one and one of another type all give the
// value that the caller proposes.
int settingOf(const db_component_fields_s& component, const char* name, int otherwise) {
    const Value_t value = settingsOf(component).attributes.Get(name);
    const auto* number = std::get_if<int32_t>(&value);
    return number && *number != AttributeBlock_c::UnsetInteger ? *number : otherwise;
}

// z: as the user has set it, else along the height of the section, so that the component turns with the part.
bool hasOwnUp(const db_component_fields_s& component, const Vector_c& x) {
    // With x of length 1 the length of the cross product is the sine of the angle between up and
    // x. Below 0.01, about half a degree, up says nothing about the turn around x, and the height
    // of the section is taken instead.
    return component.attributes.Get("zdir_auto") == Value_t(0) && geometry::Length(geometry::Cross(Normalised(component.up), x)) > 0.01;
}
// A height that points down is reversed, so that the component stands alike whichever way round
// its part was drawn. The small limit keeps a level height, as of a part lying on its side, from
// changing over with rounding: z = -0.005 stays, z = -1 is turned.
Vector_c upOf(const db_component_fields_s& component, const Vector_c& x, const Vector_c& height) {
    return hasOwnUp(component, x) ? component.up : height.z < -0.01 ? -height : height;
}

// An instance without an up direction of its own stands as its definition was modelled, which may have had one.
double turnOf(const db_component_fields_s& component, const Vector_c& x) {
    // The angle is in radians, as PlaceComponent hands it to cos and sin. It is 0 without a
    // definition, without a noted turn, and where the instance has an up direction of its own,
    // which would otherwise be turned a second time.
    const store::Object_s* definition = component.definition ? store::Db(store::DB_LIBRARY).Find(component.definition) : nullptr;
    const Value_t* turn = definition && !hasOwnUp(component, x) ? definition->Attribute(definitionTurn) : nullptr;
    const auto* angle = turn ? std::get_if<double>(turn) : nullptr;
    return angle ? *angle : 0;
}

// Where a secondary part meets the main one, on its own axis.
Vector_c meetingPoint(const db_component_fields_s& component, const PartAxes_s& main, const Vector_c& end, const Vector_c& x) {
    const int type = settingsOf(component).positionType;
    // Its squared length, slope, is the squared sine of the angle between the two axes: 1 where
    // they are square to each other, 0.5 at 45 degrees. Below 0.01, less than some 6 degrees, they
    // hardly meet, and dividing by it would throw the point far away; so the end is taken.
    const Vector_c across = x - main.frame.x * Dot(x, main.frame.x);  // the way from the main part's axis, square to it
    const double slope = Dot(across, across);
    if (type > AtFace || slope < 0.01) return end;
    const Vector_c off = end - main.frame.start, square = off - main.frame.x * Dot(off, main.frame.x);
    // Goes back along the secondary axis to where it is nearest to the main one. With an end 150
    // from the main axis and 45 degrees between them, Dot(square, across) is 106 and divided by
    // 0.5 gives 212, which is 150 / sin 45.
    const Vector_c middle = end - x * (Dot(square, across) / slope);
    const Vector_c out = across / std::sqrt(slope);
    const double y = std::abs(Dot(out, main.frame.y)), z = std::abs(Dot(out, main.frame.z));
    // How far it is from the axis to the first face of the section's box, going square to the axis
    // in the direction out. The 1e9 stands for a pair of faces that this direction never reaches,
    // and avoids dividing by nearly zero. Height lies along y of the frame, width along z.
    const double face = std::min(y > 1e-6 ? main.height / 2 / y : 1e9, z > 1e-6 ? main.width / 2 / z : 1e9);
    // The face distance is measured square to the main axis, so it is divided by the sine to get
    // the way along x: 100 becomes 141 at 45 degrees.
    return type == AtFace ? middle + x * (face / std::sqrt(slope)) : middle;
}

// A picked point, at the place of the main part's section that the definition names.
Vector_c onSection(const db_component_fields_s& component, const PartAxes_s& main, const Vector_c& p, int sides) {
    // The settings -1, 0 and 1 stand for one edge, the middle and the other edge; 2, also used for
    // a missing setting, keeps the picked coordinate. With a height of 300, vertical 1 gives y =
    // 150; with a width of 200, horizontal 1 gives z = -100, as left is against z. A mirrored side
    // changes the sign. The place along the part stays as picked.
    constexpr int asPicked = 2;
    const int vertical = settingOf(component, "vertical_position", asPicked),
              horizontal = settingOf(component, "horizontal_position", asPicked);
    const Vector_c off = p - main.frame.start;
    const double up = sides & SECTION_HEIGHT ? -vertical : vertical, left = sides & SECTION_WIDTH ? -horizontal : horizontal;
    const double y = std::abs(vertical) < asPicked ? up * main.height / 2 : Dot(off, main.frame.y);
    const double z = std::abs(horizontal) < asPicked ? -left * main.width / 2 : Dot(off, main.frame.z);
    return main.frame.start + main.frame.x * Dot(off, main.frame.x) + main.frame.y * y + main.frame.z * z;
}

bool isAtPart(int id) { return read<db_part_s>(id) != nullptr; }

enum Base_e { Parts, Point, Line };  // that a connection, a detail or a seam stands on beside its main part
// A component of ours is judged by its number, a custom one by its name. ChangeComponentType
// compares the answers, so that a connection between parts doesn't become a detail at a point that
// nobody has picked.
Base_e baseOf(const db_joint_c_tag& joint) {
    Model_i& model = *Model_i::Get();
    if (!joint.definition) return model.GetDetailBaseNumber(joint.joint_no) > 0 ? Point : Parts;
    return model.IsSeam(joint.name) ? Line : model.GetMaxSecondaries(joint.name) > 0 ? Parts : Point;
}

}  // namespace

int DefinedPlace(const std::string& component, const char* name) {
    // An instance that is never stored, only there to carry the definition to settingsOf. If the
    // name isn't found, its own default fields answer. The detail type is a field and no
    // attribute, so it has to be asked for apart.
    db_joint_c_tag instance;
    instance.definition = Model_i::Get()->FindDefinition(component, DB_JOINT);
    return name == std::string_view("detail_type") ? settingsOf(instance).detailType : settingOf(instance, name, 0);
}

Vector_c OwnOffset(const db_component_fields_s& component) { return OwnOffset(component, 0); }
void PlaceComponent(db_component_fields_s& component) { PlaceComponent(component, 0); }

Vector_c OwnOffset(const db_component_fields_s& component, int sides) {
    // Two points make a seam, and its positions are exact unless the definition says otherwise;
    // then there is no offset. Neither is there one where secondary parts fix the place or the
    // main part can't be placed.
    const bool isSeam = component.points.size() == 2, isExact = isSeam && settingOf(component, "exact_positions", 1);
    const db_part_s* part = component.definition && isOfUser(component) && !isExact ? read<db_part_s>(component.main) : nullptr;
    PartAxes_s main;
    if (!part || (!isSeam && std::ranges::any_of(component.secondaries, isAtPart)) || !PlacePart(*part, main)) return {};
    const auto own = [&](const char* name) {
        const Value_t value = component.attributes.Get(name);
        const auto* offset = std::get_if<double>(&value);
        return offset && *offset != AttributeBlock_c::UnsetDouble ? *offset : 0;
    };
    // Vertical goes along y of the main part and horizontal against its z: 50 and 20 give y * 50 -
    // z * 20. A mirrored side reverses its own share only.
    return main.frame.y * (sides & SECTION_HEIGHT ? -own("vertical_offset") : own("vertical_offset")) -
           main.frame.z * (sides & SECTION_WIDTH ? -own("horizontal_offset") : own("horizontal_offset"));
}

void PlaceComponent(db_component_fields_s& component, int sides) {
    // Mirroring in one of the two directions reverses the sense of a turn about x, while mirroring
    // in both is a half turn and leaves it; hence the test for exactly one.
    const bool isCustom = isOfUser(component), turnsBack = !(sides & ALONG_Y) != !(sides & ALONG_Z);
    // The frame is stored as three points: the origin and one 1000 along each of x and y. near
    // needs to tell only the side of y, since its share along x is taken off. If nothing is left,
    // y comes from the global z axis, or from the global y axis where x is nearly upright and z
    // would fail as well.
    const auto set = [&](const Vector_c& origin, const Vector_c& x, const Vector_c& near) {
        const Vector_c across = near - x * Dot(near, x);
        Vector_c y = geometry::Length(across) > 1e-6
                         ? Normalised(across)
                         : Normalised(geometry::Cross(std::abs(x.z) > 0.9 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1}, x));
        if (const double turn = !isCustom ? 0 : turnsBack ? -turnOf(component, x) : turnOf(component, x); turn != 0)
            y = y * std::cos(turn) + geometry::Cross(x, y) * std::sin(turn);
        component.frame = {origin, origin + x * 1000, origin + y * 1000};
    };
    PartAxes_s main, secondary;
    const db_part_s* first = read<db_part_s>(component.main);
    const bool hasMain = first && PlacePart(*first, main);
    int other = 0;
    // The first secondary that is a part decides about the place; points among them are collected
    // below.
    for (const int id : component.secondaries)
        if (read<db_part_s>(id)) {
            other = id;
            break;
        }
    // A working copy: points that are objects of the model are added to it and onSection moves
    // them, but the record keeps what was picked. Otherwise each run would add the offsets once
    // more.
    std::vector<Vector_c> points = component.points;
    for (const int id : component.secondaries)
        if (const db_point_s* point = read<db_point_s>(id)) points.push_back(point->p);
    for (const db_input_s& input : component.inputs)
        for (const int id : input.values)
            if (const db_point_s* point = read<db_point_s>(id)) points.push_back(point->p);

    const bool isSeam = isCustom && component.points.size() == 2;
    if (hasMain && other && !isSeam && PlacePart(*read<db_part_s>(other), secondary)) {
        // Where the secondary part comes in, looking along it away from the main one.
        const Vector_c middle = (main.frame.start + main.frame.end) / 2;
        // The distance is to the main part itself and not to its endless axis, hence the clamp. A
        // secondary end beyond the end of the main part thus counts as farther away.
        const auto toMain = [&](const Vector_c& p) {
            const double t = std::clamp(Dot(p - main.frame.start, main.frame.x), 0.0, Distance(main.frame.start, main.frame.end));
            return Distance(p, main.frame.start + main.frame.x * t);
        };
        // Equal distances occur, as with a part that crosses the main one evenly or lies along it.
        // Then the end nearer to the middle of the main part is taken.
        const bool atStart = toMain(secondary.frame.start) != toMain(secondary.frame.end)
                                 ? toMain(secondary.frame.start) < toMain(secondary.frame.end)
                                 : Distance(secondary.frame.start, middle) < Distance(secondary.frame.end, middle);
        // x points from the end that meets the main part into the secondary one, whichever way
        // round that was drawn.
        const Vector_c end = atStart ? secondary.frame.start : secondary.frame.end, x = atStart ? secondary.frame.x : -secondary.frame.x;
        if (isCustom)
            set(meetingPoint(component, main, end, x), x, geometry::Cross(upOf(component, x, secondary.frame.y), x));
        else
            set(CrossingOf(secondary, main, std::max(main.height, main.width)).value_or(end), x,
                main.frame.x);  // or it passes the main part
    } else if (hasMain && isCustom && !points.empty()) {
        // Moving both points of an exact seam onto the section would lose where it was picked. All
        // other points go to the place that the definition names, plus the instance's own offset.
        const bool isExact = isSeam && settingOf(component, "exact_positions", 1);
        if (!isExact)
            for (Vector_c& point : points) point = onSection(component, main, point, sides) + OwnOffset(component, sides);
        const bool isAtEnd = Distance(points[0], main.frame.end) < Distance(points[0], main.frame.start);
        // Only where the definition has a detail type. A detail at the end of the main part then
        // looks back into it, as one at the start does, so that its members come to lie on the
        // part at either end.
        const Vector_c along = settingsOf(component).detailType && isAtEnd ? -main.frame.x : main.frame.x;  // from an end into the part
        // A seam may run along the height of the section. That height can't serve as up then, as
        // its cross product with x would vanish, so the next line takes the z axis of the section
        // instead.
        const Vector_c x = isSeam ? Normalised(points[1] - points[0]) : along;
        set(points[0], x, geometry::Cross(upOf(component, x, std::abs(Dot(x, main.frame.y)) < 0.99 ? main.frame.y : main.frame.z), x));
    } else if (hasMain) {
        set(points.empty() ? main.frame.start : points.front(), main.frame.x, main.frame.y);
    } else if (!points.empty()) {
        // A custom part at one point stands as the user has turned it: the values of its dialog turn it about x only.
        const Vector_c way = Normalised(points.size() > 1 ? points[1] - points[0]
                                        : isCustom        ? component.frame[1] - component.frame[0]
                                                          : Vector_c{1, 0, 0});
        // Two points at the same place give no direction, and the global x axis stands in. In the
        // same way an up direction along x is replaced by the global z axis for a custom
        // component.
        const Vector_c x = geometry::Length(way) > 0.5 ? way : Vector_c{1, 0, 0};
        const bool hasUp = !isCustom || geometry::Length(geometry::Cross(component.up, x)) > 1e-6;
        set(points[0], x, points.size() > 2 ? points[2] - points[0] : geometry::Cross(hasUp ? component.up : Vector_c{0, 0, 1}, x));
    }
}

// A custom part is moved and turned by the position values of its dialog, as a profile of its size would be.
void PlaceByValues(int id, db_component_fields_s& part) {
    const store::Object_s* row = find(id);
    const auto get = [&](const char* name) {
        const Value_t* value = row->Attribute(name);
        const auto* whole = value ? std::get_if<int32_t>(value) : nullptr;
        const auto* real = value ? std::get_if<double>(value) : nullptr;
        // The dialog's values come as whole or as real numbers, and a missing one counts as 0. The
        // six together therefore say whether the part is moved at all.
        return whole ? double(*whole) : real ? *real : 0.0;
    };
    const solids::Placement_s place{.plane = int(get("OnPlane")),
                                    .rotation = int(get("Rotation")),
                                    .depth = int(get("AtDepth")),
                                    .planeOffset = get("OnPlaneValue"),
                                    .rotationOffset = get("RotationValue"),
                                    .depthOffset = get("AtDepthValue")};
    const bool isMoved =
        place.plane || place.rotation || place.depth || place.planeOffset != 0 || place.rotationOffset != 0 || place.depthOffset != 0;
    const store::Object_s* definition = store::Db(store::DB_LIBRARY).Find(part.definition);
    const auto* defined = definition ? dynamic_cast<const db_component_fields_s*>(definition->record.get()) : nullptr;
    geometry::Extrema_c box;
    if (row->type != DB_MACRO || !isMoved || !defined || !Model_i::Get()->GetDefinitionExtrema(part.definition, box)) return;
    // The definition may have been modelled anywhere and turned. Only in its own system are the
    // extents along y and z the height and width of the profile that it stands for.
    box = geometry::TransformBox(SystemThrough(defined->frame.data()).toLocal, box);

    const auto& [origin, xPoint, planePoint] = part.frame;
    const Vector_c up = geometry::Cross(xPoint - origin, planePoint - origin);
    // Places a profile of the size of the box as solids::PlacePart would. With default values this
    // gives the system from which the part is moved, with those of the dialog the one to which it
    // goes.
    const auto systemOf = [&](const solids::Placement_s& one) {
        const solids::PartFrame_s frame =
            solids::PlacePart(origin, xPoint, Normalised(up), one, box.max.y - box.min.y, box.max.z - box.min.z);
        return geometry::CoordinateSystem(frame.start, frame.x, frame.y);
    };
    // Both systems are worked out before the loop, since origin, xPoint and planePoint refer to
    // the very points that it moves. Each point keeps its coordinates in the system while the
    // system goes from one place to the other; with equal systems nothing would move.
    const geoTransformation_t from = systemOf({}), to = systemOf(place);
    for (Vector_c& p : part.frame) p = geometry::TransformPoint(to.toGlobal, geometry::TransformPoint(from.toLocal, p));
}

// Two separate tries on a connection that is already built. Each has its own save point, and the
// block closes the first before the second begins, so a failure of the second leaves what the
// first has gained. The first keeps its state also when there were no cuts to leave; the second
// only when something was taken and the connection could be built with it.
static void takeLyingThere(int connection) {
    {
        store::SavePoint_c cuts(db().Journal());
        if (!LeaveCutsTo(connection) || Model_i::Get()->RunComponent(connection)) cuts.Keep();
    }
    store::SavePoint_c whole(db().Journal());
    if (TakeLyingThere(connection) && Model_i::Get()->RunComponent(connection)) whole.Keep();
}

// It ended over its last post. Another rail was drawn on from there since.
static void noteRailGoesOn(int rail) {
    for (const int id : db().Referrers(rail, DB_JOINT)) {
        const auto* const joint = read<db_joint_c_tag>(id);
        const store::Value_t* const over = find(id)->Attribute(overPostAttribute);
        // The first secondary can be read without a test, as InsertComponent writes this attribute
        // only for a connection with a single one. The rail has to be the main part, because the
        // note is about where that one ends.
        if (!over || *over != store::Value_t(int32_t(OVER_LAST_POST)) || joint->main != rail) continue;
        if (EndsOverPost(rail, joint->secondaries[0]) != GOES_ON_OVER_POST) continue;
        db().SetAttribute(id, overPostAttribute, store::Value_t(int32_t(GOES_ON_OVER_POST)));
        // Only marked and not run at once: the caller has just built another connection of the
        // same rail and is still going through its parts.
        MarkForRun(id);
    }
}

}  // namespace objects

// A guard for one build: the destructor ends the run however the scope is left. buildOnce makes a
// new one for each try, so a repeated build begins a run of its own.
ComponentRun::ComponentRun(int id) : id(id) { BeginRun(id); }
ComponentRun::~ComponentRun() { EndRun(id); }

// Answers 0 only where nothing was stored: a part is missing, there are more than 30 secondaries,
// or the insertion failed. A component that can't be built still gives its id, and callers ask
// HasFailed or its status. Of the caller's joint only the id, the main part and the secondaries
// are updated.
int ObjectComponents_i::InsertComponent(db_joint_c_tag& joint, int main, const Ids_t& secondaries, const std::vector<Vector_c>& points,
                                        const macroParamList_t* parameters) {
    if (!find(main) || secondaries.size() > 30 || !std::ranges::all_of(secondaries, [](int id) { return find(id) != nullptr; })) return 0;
    ChangeBracket bracket;
    db_joint_c_tag stored = joint;
    stored.id = 0;
    stored.main = main;
    stored.secondaries = secondaries;
    stored.points = points;
    // The points must be global before PlaceComponent compares them with the axes of stored parts.
    productmodel::ToGlobal(stored);
    PlaceComponent(stored);
    // Gives the record the values that its attribute block has a place for. The others need a row
    // to hang on and follow as attributes below, once there is an id.
    ApplyAttributes(stored, toAttributes(parameters));
    const int id = Insert(stored);
    if (!id) return 0;
    if (const int phase = phaseOfJoined(main, secondaries)) SetPhase(id, phase);
    for (const ComponentAttribute_s& attribute : toAttributes(parameters))
        if (AttributeBlock_c::PositionOf(attribute.name) < 0) Model_i::Get()->SetAttribute(id, attribute.name, attribute.value);
    if (stored.joint_no > 0 && stored.joint_no < objects::customOffset) db().SetAttribute(id, usualAttribute, store::Value_t(usualValues));
    constexpr int braceGusset = 11;     // chosen by hand
    const auto isWeb = [&](int part) {  // no member of a tower, but for a small one
        return IsOfTruss(main, part) && (!EndsAtLeaningColumn(part, main) || (stored.joint_no != braceGusset && IsTrestle(main, part)));
    };
    // Both tests can hold for the same parts. The one for webs at legs comes second, so its note
    // replaces this one.
    if (!secondaries.empty() && std::ranges::all_of(secondaries, isWeb)) db().SetAttribute(id, TrussAttribute, store::Value_t(WebsInTruss));
    PartAxes_s web;
    if (!secondaries.empty() && std::ranges::all_of(secondaries, [&](int part) { return IsBar(part, web) && IsWebAtLeg(part, web, main); }))
        db().SetAttribute(id, TrussAttribute, store::Value_t(WebsAtLegs));
    // Read only after both notes have been tried, since tubes of a truss are not judged by their
    // size together in the test below.
    const bool isOfTruss = find(id)->Attribute(TrussAttribute);
    const auto meetOnSite = [&](int part) {
        if (objects::IsSeatOf(part, main)) return false;  // no rail, however small
        return objects::ComeApart(main, part) ||
               (!isOfTruss && IsTube(part) && objects::AreTooLargeTogether(main, part) && !objects::AreOfPortableFrame(main, {part}));
    };
    if (std::ranges::any_of(secondaries, meetOnSite)) db().SetAttribute(id, onSiteAttribute, store::Value_t(1));
    if (objects::AreBranchesOfPipe(secondaries, main, stored.frame[0])) db().SetAttribute(id, branchAttribute, store::Value_t(1));
    if (objects::AreOfPortableFrame(main, secondaries)) db().SetAttribute(id, portableAttribute, store::Value_t(1));
    // A group is noted when the component comes from the rules. Only then may a mitre or a post on
    // a stringer become a welded joint; one that was picked by hand keeps what the user has
    // chosen.
    const bool isByRules = !stored.ruleGroup.empty();  // else the user has chosen plates
    if (const auto weld = isByRules && secondaries.size() == 1 ? objects::AreWeldedEndToEnd(main, secondaries[0]) : objects::NOT_WELDED)
        db().SetAttribute(id, mitreAttribute, store::Value_t(int32_t(weld)));
    if (const auto over = secondaries.size() == 1 ? objects::EndsOverPost(main, secondaries[0]) : objects::NOT_OVER_POST)
        db().SetAttribute(id, overPostAttribute, store::Value_t(int32_t(over)));
    if (const auto on = isByRules && secondaries.size() == 1 ? objects::StandsOnStringer(secondaries[0], main) : objects::NOT_ON_STRINGER)
        db().SetAttribute(id, stringerAttribute, store::Value_t(int32_t(on)));
    if (secondaries.size() == 1 && liesAt(main, secondaries[0])) db().SetAttribute(id, lappedAttribute, store::Value_t(1));
    objects::NoteFloor(id);
    joint.id = id;
    joint.main = main;
    joint.secondaries = secondaries;
    // The notes above are on the row before the build, where its code can find them. What follows
    // looks at other connections or erases them, and so waits until this one stands. A failed
    // connection takes nothing from its neighbours.
    if (RunComponent(id)) {
        objects::takeLyingThere(id);
        EraseOthersBetween(id);
        EraseReplacedBy(id);
        NoteBracesBeside(id);
        if (const auto* const made = read<db_joint_c_tag>(id)) RunHeadsBeside(*made);  // it may have left again
        for (const int rail : secondaries.size() == 1 ? Ids_t{main, secondaries[0]} : Ids_t()) objects::noteRailGoesOn(rail);
    }
    return id;
}

int ObjectComponents_i::InsertMacro(db_macro_c_tag& macro, const macroInput_t& input, const macroParamList_t* parameters) {
    ChangeBracket bracket;
    db_macro_c_tag stored = macro;
    stored.id = 0;
    stored.inputs.clear();
    for (const macroInputRecord_t& picked : input.records) {
        if (!std::ranges::all_of(picked.first, [](int id) { return find(id) != nullptr; })) return 0;
        const bool hasPieces = std::ranges::any_of(picked.second, [](int second) { return second != 0; });
        // Pieces that are all 0 are stored as none at all, so that an input without pieces looks
        // the same however it was picked.
        stored.inputs.push_back({inputKind(picked), picked.first, hasPieces ? picked.second : std::vector<int>()});
        // The first object that is no point becomes the main part, over all inputs in the order of
        // picking. With points alone there is none, and PlaceComponent goes by the points.
        for (const int id : picked.first)
            if (!stored.main && typeOf(id) != DB_POINT) stored.main = id;
    }
    productmodel::ToGlobal(stored);
    PlaceComponent(stored);
    store::SavePoint_c whole(db().Journal());
    const int id = Insert(stored);
    if (!id) return 0;
    ApplyAttributes(id, toAttributes(parameters));
    // Only a run that the user has cancelled is undone as a whole, with the inserted row. One that
    // fails by itself keeps the macro with its failed status, so that it can be changed and run
    // again.
    if (!RunComponent(id) && isCancelled()) return 0;  // as if it had never begun
    whole.Keep();
    macro.id = id;
    macro.inputs = stored.inputs;
    return id;
}

Vector_c ObjectComponents_i::GetDetailPoint(int id) {
    PartAxes_s axes;
    const db_part_s* part = read<db_part_s>(id);
    return part && PlacePart(*part, axes) ? geometry::ToLocal(axes.frame.start) : Vector_c{};
}

// Plates and bolts of a joint that can't be made any more tell who has lost his support. Mere welds tell nobody, and the cuts of what is
// welded would leave it shorter than equal parts.
static void EraseWeldsAlone(int component) {
    // The children are copied, as erasing them changes the list. The component must still exist.
    // Everything it has made goes, its cuts with the welds, but only if there is a weld and
    // neither a part nor a bolt; custom components are left as they are.
    const Ids_t made = db().Children(component);
    const auto isSeen = [](int id) { return typeOf(id) == DB_PART || typeOf(id) == DB_SCREW; };
    const auto isWeld = [](int id) { return typeOf(id) == DB_WELDING; };
    if (!fieldsOf(component)->definition && std::ranges::any_of(made, isWeld) && std::ranges::none_of(made, isSeen))
        for (const int id : made) Erase(id);
}

// On a connection that could not be made until its parts were moved. Who moves them one by one may only have been half way: where it can't
// be made again then, its pieces go.
constexpr const char* halfWayAttribute = "__halfWay";

// One that is built once more, with those of its parts that have stayed: it doesn't take the others back.
static int builtWithRest = 0;

// True means that the component was built, even if its status then tells of a failure by flag 2.
// The way is: note what was there, build, perhaps repeat in a better order, then either keep the
// result or roll back to the state before. Warnings, status and notes are settled at the end for
// both. It calls itself once where parts have left and the others can still be joined.
bool ObjectComponents_i::RunComponent(int id) {
    if (!fieldsOf(id)) return false;
    if (productmodel::RefuseLocked(id)) {
        // RunHeldBy looks for this note when the lock may have ended, and marks the component for
        // another run.
        db().SetAttribute(id, heldAttribute, 1);
        return false;
    }
    if (id == Model_i::Get()->GetEditedComponentId() || id == callbacks().GetEditedConnectionId()) return true;  // its editor builds it
    DropRun(id);
    // Called here for the old place and again near the end for the new one, as neighbours at both
    // may have to give way or may come back.
    MarkNeighbours(id);  // where it was
    const bool custom = fieldsOf(id)->definition && Model_i::Get()->IsCustomComponent(id);
    if (!custom && !ModelCB_i::IsRegistered()) return false;  // nobody is there to build it
    ChangeBracket bracket;
    const auto place = [id] {
        const Quiet_c quiet;  // its inputs may have moved
        const int sides = MirroredSides(db(), id);
        // Placed before each try, and once more after a failure. The mirrored sides are asked
        // first, since PlaceComponent needs them for the signs of offsets and turns. The position
        // values come second, as they move the frame that was just set.
        change(id, [&](db_component_fields_s& fields) {
            PlaceComponent(fields, sides);
            PlaceByValues(id, fields);
        });
    };
    // Asked before anything is built, as the component is still as its last run and the user have
    // left it. It decides whether an equal component may answer for this one, and whether pieces
    // may go after a failure.
    const bool isAsMade = !HasOwnValues(id);
    bool mayRepeat = true;
    // One complete try. The notes come before the run, which can read them; setting aside and
    // placing come before the search for a precedent, which can then compare the component where
    // it stands now. It may be called up to three times or more, so each step has to bear being
    // repeated after a rollback.
    const auto buildOnce = [&] {
        JoinPieces(id);
        const std::string own = OwnThicknesses(id);
        db().SetAttribute(id, thicknessAttribute, own.empty() ? std::nullopt : std::optional<store::Value_t>(own));
        NoteConcreteBelow(id);
        NoteSunk(id);
        NoteOtherMaterial(id);
        noteEdges(id);
        NoteFloorsUnderPost(id);
        NoteHead(id);
        if (FollowsInputs(id)) NoteOtherBelow(id);
        SetAside(id);
        place();
        EraseLeftBehindAt(id);
        LookForPrecedent(id, mayRepeat);
        ComponentRun scope(id);
        // The setting of the caller is put back after the run, whether that was built or not.
        const bool filter = Model_i::Get()->SetObjectFilter(true);
        const bool isBuilt = run(id) > 0 && !isCancelled();
        Model_i::Get()->SetObjectFilter(filter);
        return isBuilt;
    };
    // It has failed already and runs again only because its inputs have changed. The user knows of
    // it, so the failure isn't reported a second time.
    const bool isTold =
        fieldsOf(id)->status == ComponentFailed && FollowsInputs(id);  // when it failed; the user has changed something else
    const bool hasPieces = !db().Children(id).empty();
    if (FollowsInputs(id)) GoOverToNext(id);
    // Left out in the inner call for parts that have just been separated, which would otherwise be
    // collected again at once.
    if (id != builtWithRest) GatherParts(id);
    // The answer is dropped here on purpose: asking also forgets, so that the same question after
    // a failed build is about this component and no earlier one.
    TakeMissingMaker();
    // These and the next ones remember how the parts, their ends and cuts are before the build.
    // They have to be made before the journal marks and before any piece changes, as they are
    // compared with the result afterwards.
    const FormerPlaces_c formerPlaces(id);
    const LockedParts_c locked(id);
    JoinedEnds_c ends(id);
    const CutEnds_c cutEnds(id);
    const Ids_t gone = GoneWithParts(id);
    store::Journal_c& journal = db().Journal();
    const int whole = journal.Mark();
    StandInForDeleted(id);
    const int mark = journal.Mark();
    const auto build = [&] {  // as another one that is alike, unless that fails
        const int begin = journal.Mark();
        // The first try may follow a component that is alike. If the series shows afterwards that
        // this was not to be, the try is rolled back and built once more with mayRepeat off. If
        // the journal can't go back, the first result stands.
        const bool isBuilt = buildOnce(), isAlike = !RunInSeries() || RunInSeries()->mayRepeat == mayRepeat;
        const bool isBack = !isAlike && journal.RollbackTo(begin);
        journal.Release(begin);
        if (!isBack) return isBuilt;
        mayRepeat = false;
        ForgetRun(id);
        return buildOnce();
    };
    bool done = build();
    // Another order is tried only where the journal is logging, as the first result has to be
    // taken away completely before the second is built.
    const bool canRepeat = done && journal.IsLogging();
    if (const std::vector<Ids_t> order = canRepeat ? BetterOrder(id) : std::vector<Ids_t>(); !order.empty() && journal.RollbackTo(mark)) {
        ForgetRun(id);
        PutInOrder(id, order);
        done = build();
    }
    const bool isHeld = done && locked.RefuseReshaping();
    if (isHeld) {
        callbacks().AddStateWarning("part_is_locked");
        done = false;
    }
    // A build that costs the parts something at their ends counts as failed, though its code was
    // content. Setting done to false sends it into the rollback below.
    if (const char* loss = done && !isCancelled() ? ends.LossOf() : nullptr) {
        callbacks().AddStateWarning(loss);
        done = false;
    }
    const bool haveParted = !isCancelled() && ends.HaveParted(done);
    const bool joinsOthers = haveParted && ends.JoinsOthers();
    if (haveParted && !isTold) callbacks().AddStateWarning(joinsOthers ? "part_moved_away" : "parts_moved_apart");
    done = done && !haveParted;
    DropRun(id);
    if (done) {
        journal.Release(mark);
        journal.Release(whole);
        ends.AreJoined();
        ForgetPlaces(id);
        // The note is set when a connection that had failed and has no pieces can be built after
        // its parts were moved. While it follows its inputs with pieces in place the note stays;
        // any run that doesn't follow them removes it.
        if (!hasPieces || !FollowsInputs(id))
            db().SetAttribute(id, halfWayAttribute, isTold && !hasPieces ? std::optional<store::Value_t>(1) : std::nullopt);
        if (isTold) MarkBeside(id);
        if (FollowsInputs(id)) TakeOverBeside(id);
        KeepInPhaseOfAssemblies(id);
        DropRest(id);
        DeleteAgain(id);
        MarkWhereCut(id);
        NoteNewBolts(id);
        cutEnds.TakeHolesAlong();
    } else {
        // Pieces may go only if the user hasn't changed them and the failure wasn't for want of
        // someone to build them. The maker is asked for before the rollback.
        const bool mayLosePieces = isAsMade && !TakeMissingMaker();
        journal.RollbackTo(whole);
        journal.Release(mark);
        journal.Release(whole);
        ForgetRun(id);
        if (const store::Object_s* row = find(id)) {
            // Holds the record as it is after the rollback, because placing changes the stored
            // one. FollowFrame needs the earlier frame to take the restored pieces along to the
            // new place.
            const std::shared_ptr<const store::Record_s> before = row->record;
            place();
            FollowFrame(*before);
        }
        // Before any report, status or note, so that a cancelled run leaves the row with the
        // status that it had.
        if (isCancelled()) return false;
        const bool isOnTimber = find(id) && !fieldsOf(id)->definition && JoinsOtherMaterial(id);  // to which nobody welds its plates
        if (FollowsInputs(id) && mayLosePieces && find(id) && (isOnTimber || find(id)->Attribute(halfWayAttribute))) {
            for (const int piece : Ids_t(db().Children(id))) Erase(piece);
            db().SetAttribute(id, halfWayAttribute, std::nullopt);
        }
        formerPlaces.Remember();
        if (!haveParted || HasLetGo(id)) TakeLeftBehindAlong(id, gone);
        if (haveParted) ends.LetGo();
        if (FollowsInputs(id) && !isTold) MarkBeside(id);  // they keep clear of what ends there as it was drawn
        const std::string name = fieldsOf(id) ? fieldsOf(id)->name : std::string();
        const std::string reason = callbacks().GetStateReason();
        // As where its part stood apart, and has been moved into the other
        const bool isForOther = !HasLetGo(id) && !reason.empty() && reason != objects::ReasonOfStatus(id);
        // A known failure is told again if a lock is the cause now or if the reason is another one
        // than the row has noted. The row still holds the former reason here, as the new one is
        // written at the end.
        if (!isTold || isHeld || isForOther) Model_i::Get()->ReportFailedComponent({id, name, reason});
        if (joinsOthers) {
            ends.LeaveOthers();
            // The former value is kept, as the inner run can bring others to run in which the same
            // happens. The inner run writes status, reason and notes itself, hence the return
            // without the steps below.
            const int outer = std::exchange(builtWithRest, id);
            const bool isBuilt = RunComponent(id);
            builtWithRest = outer;
            if (isBuilt) MarkBeside(id);  // they kept clear of what has left
            return isBuilt;
        }
        if (mayLosePieces) EraseWeldsAlone(id);
    }
    // From here each check asks whether a flag is set already, so that the first warning is the
    // one that the user reads. NoteAnchorsBesideConcrete and HasLostConcrete stand first in their
    // conditions, so they are asked for a failed component as well.
    if (done && !callbacks().GetStateFlags()) warnOfLooseParts(id);
    if (NoteAnchorsBesideConcrete(id) && done && !callbacks().GetStateFlags()) callbacks().AddStateWarning("anchors_beside_concrete");
    if (HasLostConcrete(id) && done && !callbacks().GetStateFlags())
        callbacks().AddStateWarning(StandsInConcrete(id) ? "base_plate_in_concrete" : "base_plate_lost_concrete");
    if (done) DropPiecesOfFile(id);
    // Has to come before LeaveSeries, as fitOf reads and fills the answer that is kept with the
    // precedent of the series. A failed or already warning component isn't examined.
    const auto [misfit, ofNeighbours] = done && !callbacks().GetStateFlags() ? fitOf(id, isAsMade) : Fit_s{};
    if (misfit || ofNeighbours) callbacks().AddStateWarning(misfit ? misfit : ofNeighbours);
    LeaveSeries();
    if (ofNeighbours && !FollowsInputs(id)) MarkBesideInTruss(id);  // it may be theirs to give way
    db().SetAttribute(id, heldAttribute, isHeld ? std::optional<store::Value_t>(1) : std::nullopt);
    db().SetAttribute(id, loosenedAttribute, std::nullopt);
    db().SetAttribute(id, crowdedAttribute, ofNeighbours ? std::optional<store::Value_t>(1) : std::nullopt);
    MarkNeighbours(id);
    // isSound is taken before the warning of lost values is added, and so tells whether that is
    // the only one. TakeLostValues comes first in its condition, so that the record of lost values
    // is taken even after a failure.
    const bool isSound = !callbacks().GetStateFlags(), isLost = objects::TakeLostValues() && done && FollowsInputs(id);
    if (isLost) callbacks().AddStateWarning("own_values_lost");
    db().SetAttribute(id, lostAttribute, isLost && isSound ? std::optional<store::Value_t>(1) : std::nullopt);
    const unsigned flags = callbacks().GetStateFlags();
    // Flag 2 outranks flag 1, and a build that wasn't done outranks both. With flags 3 the status
    // is therefore failed.
    const int status = !done ? ComponentFailed : flags & 2 ? ComponentFailed : flags & 1 ? ComponentWarns : 0;
    const bool isWorse = status && fieldsOf(id) && fieldsOf(id)->status == 0;
    if (isWorse && status == ComponentWarns && (hasPieces || FollowsInputs(id))) ReportWorsened(id);
    if (isWorse && FollowsInputs(id) && !haveParted && !isLost)
        RunAgain(id);  // which would have nothing to lose any more, and tell nothing
    // Written only if it differs, so that a repeated run with the same outcome adds no change to
    // the record.
    if (fieldsOf(id) && fieldsOf(id)->status != status) change(id, [&](db_component_fields_s& fields) { fields.status = status; });
    const std::string told = status ? callbacks().GetStateReason() : std::string();
    // Parts that were known to have parted add no warning, and the flags hold no text then. The
    // reason noted earlier is read back, as the next line would otherwise erase it.
    const std::string reason = told.empty() && haveParted ? objects::ReasonOfStatus(id) : told;
    db().SetAttribute(id, reasonAttribute, reason.empty() ? std::nullopt : std::optional<store::Value_t>(reason));
    return done;
}

int ObjectComponents_i::GetCurrentComponent() { return RunningComponent(); }

bool ObjectComponents_i::ExplodeComponent(int id) {
    const store::Object_s* row = find(id);
    if (!row || !IsComponentType(row->type) || productmodel::RefuseLocked(id)) return false;
    ChangeBracket bracket;
    store::HeaderChange_s change;
    // The members go up one level: to the assembly or component that the exploded one belonged to,
    // or to none. The father has to be read before the row is erased.
    change.father = row->father;
    for (const int member : db().Children(id)) {
        const int type = typeOf(member);
        const bool isOwnRule = type == DB_PARAMETER || type == DB_EQUATION || type == DB_DISTANCE;
        if (isOwnRule && !row->father) {  // left alone it would be one of the model, and of all others
            db().Erase(member);
            continue;
        }
        db().SetHeader(member, change);
        // Members lose the notes of their run and of values changed by hand, as no component will
        // build them again. Erasing the component waits until the end, when they have another
        // father already.
        db().SetAttribute(member, runAttribute, {});
        ForgetOwnValues(member);
        ToArray(member);
    }
    db().SetAttribute(id, TrussAttribute, {});  // its members are still there: those beside them stay cut along them
    return Erase(id);
}

bool ObjectComponents_i::ChangeComponentType(int id, const std::string& to) {
    const db_joint_c_tag* stored = read<db_joint_c_tag>(id);
    if (!stored || productmodel::RefuseLocked(id)) return false;
    db_joint_c_tag joint = *stored;
    macroParamList_t others;
    // No name takes number, flags, definition and values from the current dialog. A positive
    // number means one of our own components, and any other text a definition or, failing that, a
    // plugin. The last two begin with cleared attributes, as the values of the former type needn't
    // mean the same.
    if (to.empty()) {
        db_joint_c_tag chosen;
        if (!construct(chosen, 0, others)) return false;
        joint.joint_no = chosen.joint_no;
        joint.name = chosen.name;
        joint.classFlags = chosen.classFlags;
        joint.definition = chosen.definition;
        joint.attributes = chosen.attributes;
    } else if (const int number = std::atoi(to.c_str()); number > 0 && std::to_string(number) == to) {
        // Reached only if the number reads back as the same text: "146" does, while "0146" and
        // "146a" are looked up as names.
        joint.joint_no = number;
        joint.name.clear();
        joint.classFlags &= ~pluginFlags;
        joint.definition = 0;
        joint.attributes.Clear();
    } else {
        joint.name = to;
        joint.definition = Model_i::Get()->FindDefinition(to);
        if (!joint.definition && !callbacks().IsPluginName(to)) return false;
        joint.joint_no = -1;
        joint.classFlags = (joint.classFlags & ~pluginFlags) | (joint.definition ? 0 : connectionPlugin);
        joint.attributes.Clear();
    }
    const auto isPlugin = [](const db_joint_c_tag& one) { return one.classFlags & pluginFlags; };
    // Plugins are left out of the comparison, on either side. For the others the stored inputs
    // must suit the new type, as no new ones are picked here.
    if (!isPlugin(joint) && !isPlugin(*stored) && baseOf(joint) != baseOf(*stored)) return false;
    ChangeBracket bracket;
    ForgetDeletions(id);
    // The steps depend on each other: the record first, then the values that have no place in it,
    // then the build. The parameters are filled only when the type came from the dialog.
    return db().Update(joint) && ApplyAttributes(id, toAttributes(&others)) && RunComponent(id);
}

// False only if the file can't be opened, and the caller's list is untouched then. Lines that are
// no attributes are skipped, so a file without any gives true and a list that is cleared.
bool ObjectComponents_i::ReadAttributesFile(const std::string& file, std::vector<ComponentAttribute_s>& attributes) {
    std::ifstream in(file);
    if (!in) return false;
    attributes.clear();
    for (std::string line; std::getline(in, line);)
        if (ComponentAttribute_s attribute; parseLine(line, attribute)) attributes.push_back(attribute);
    return true;
}

bool ObjectComponents_i::ApplyAttributes(int id, const std::vector<ComponentAttribute_s>& attributes) {
    if (!fieldsOf(id)) return false;
    ChangeBracket bracket;
    // What Set answers is ignored here, because names without a place in the block are stored as
    // attributes of the row right after. Their result counts through the &=, which goes on to the
    // next attribute after a failure.
    bool all = attributes.empty() || change(id, [&](db_component_fields_s& fields) {
                   for (const ComponentAttribute_s& one : attributes) fields.attributes.Set(one.name, one.value);
               });
    for (const ComponentAttribute_s& one : attributes)
        if (AttributeBlock_c::PositionOf(one.name) < 0) all &= Model_i::Get()->SetAttribute(id, one.name, one.value) > 0;
    return all;
}

// For a joint that isn't stored yet. A name that Set doesn't accept makes the answer false but
// doesn't stop the rest; the caller has to keep such values elsewhere, as ApplyFiles does in its
// parameters.
bool ObjectComponents_i::ApplyAttributes(db_joint_c_tag& joint, const std::vector<ComponentAttribute_s>& attributes) {
    bool all = true;
    for (const ComponentAttribute_s& one : attributes) all &= joint.attributes.Set(one.name, one.value);
    return all;
}

int ObjectComponents_i::GetJointStatus(int id) {
    const db_component_fields_s* component = fieldsOf(id);
    return component ? component->status : 0;
}

std::string objects::ReasonOfStatus(int id) {
    const store::Object_s* row = find(id);
    const Value_t* value = row ? row->Attribute(reasonAttribute) : nullptr;
    const auto* text = value ? std::get_if<std::string>(value) : nullptr;
    return text ? *text : std::string();
}

// Looks at the connections and other objects that refer to the part, at the part itself, which may
// be a component, and at its father. Those that a lock has stopped are marked, not run; a father
// that doesn't exist falls out with the test of its row.
void objects::RunHeldBy(int part) {
    Ids_t held = db().Referrers(part);
    if (const store::Object_s* row = find(part)) held.insert(held.end(), {part, row->father});  // locked itself, or has made the part
    for (const int id : held)
        if (const store::Object_s* row = find(id); row && row->Attribute(heldAttribute)) MarkForRun(id);
}

void objects::ForgetLoss(int component) {
    const store::Object_s* row = find(component);
    if (!row || !row->Attribute(lostAttribute)) return;
    // The status can go back to 0 without looking again: RunComponent sets this note only when the
    // lost values were all that it had to warn of.
    change(component, [](db_component_fields_s& fields) { fields.status = 0; });
    for (const char* note : {reasonAttribute, lostAttribute}) db().SetAttribute(component, note, {});
}

// The three notes stand for warnings that come from elsewhere: lost changes, bolts beside later
// cuts and a crowded neighbour. What is left is a warning from the component's own build.
bool objects::WarnsOfWhatItMet(int component) {
    const db_component_fields_s* const fields = fieldsOf(component);
    const auto has = [component](const char* note) { return find(component)->Attribute(note) != nullptr; };
    return fields && fields->status == ComponentWarns && !has(lostAttribute) && !has(loosenedAttribute) && !has(crowdedAttribute);
}

void objects::ForgetEndedCrowding(const Ids_t& parts) {
    const auto misfit = [](int id) {
        const std::shared_ptr<Precedent_s> alike = PrecedentAsItStands(id);
        if (!alike) return MisfitWithNeighbours(id);
        // The first text is null as a connection noted as crowded had no misfit of its own;
        // RunComponent looks at neighbours only then. The answer is kept for all that are alike.
        if (!alike->fit) alike->fit = {nullptr, MisfitWithNeighbours(id)};
        return alike->fit->withNeighbours;
    };
    std::unordered_set<int> seen;
    for (const int part : parts)
        for (const int id : db().Referrers(part, DB_JOINT)) {
            const store::Object_s* row = find(id);
            // The cheap tests come first and the search for a misfit last. Inserting into seen
            // comes before that search, so that a connection between two of the given parts is
            // examined once.
            if (!row || !row->Attribute(crowdedAttribute) || !seen.insert(id).second || misfit(id)) continue;
            change(id, [](db_component_fields_s& fields) { fields.status = 0; });
            db().SetAttribute(id, reasonAttribute, {});
            db().SetAttribute(id, crowdedAttribute, {});
        }
}

// Each crowded connection refers to its main part, so the main parts are enough for the other
// overload to find them all.
void objects::ForgetEndedCrowding() {
    Ids_t parts;
    for (const int id : db().Ids(DB_JOINT))
        if (find(id)->Attribute(crowdedAttribute)) parts.push_back(read<db_joint_c_tag>(id)->main);
    ForgetEndedCrowding(parts);
}

void objects::WarnOfBolts(int component, const char* fault, bool isKnown) {
    const db_component_fields_s* const fields = fieldsOf(component);
    // A new fault is noted only on a component with status 0, so it never covers another failure
    // or warning. Without a fault only a warning that was set here is taken back; any other stays.
    if (!fields || (fault ? fields->status != 0 : !find(component)->Attribute(loosenedAttribute))) return;
    std::optional<store::Value_t> reason, mark;
    if (fault) {
        // The flags serve only to turn the name of the fault into the text that the user reads.
        // They are cleared before and after, so this mustn't be called while a run still has flags
        // of its own to be read.
        callbacks().ClearStateFlags();
        callbacks().AddStateWarning(fault);
        reason = callbacks().GetStateReason();
        mark = 1;
        callbacks().ClearStateFlags();
        if (!isKnown) ReportWorsened(component);
    }
    change(component, [fault](db_component_fields_s& one) { one.status = fault ? ComponentWarns : 0; });
    db().SetAttribute(component, reasonAttribute, reason);
    db().SetAttribute(component, loosenedAttribute, mark);
}

bool ObjectComponents_i::IsConceptual(int id) {
    const db_component_fields_s* component = fieldsOf(id);
    return component && component->conceptual;
}

std::vector<ComponentAttribute_s> ObjectComponents_i::GetComponentAttributes(int id) {
    std::vector<ComponentAttribute_s> result;
    const db_component_fields_s* component = fieldsOf(id);
    if (!component) return result;
    // First the values that the block has a place for, as far as they are set, then the attributes
    // of the row. Reserved names are given too, but with false in their last field.
    if (!component->attributes.Empty())
        for (const std::string_view name : AttributeBlock_c::Names())
            if (const Value_t value = component->attributes.Get(name); isSet(value))
                result.push_back({std::string(name), {}, int(value.index()), value, true});
    for (const AttributeRow_s& row : Model_i::Get()->GetAttributes(id)) {
        const Value_t value = row.type == 0 ? Value_t(int32_t(row.number)) : row.type == 1 ? Value_t(row.number) : Value_t(row.text);
        result.push_back({row.name, {}, row.type, value, !Model_i::Get()->IsReservedName(row.name)});
    }
    return result;
}

RuleInfo_s ObjectComponents_i::GetRuleInfo(const db_joint_c_tag& joint) {  // "set/rule", as the automatic connection noted it
    // The first slash separates, so a rule may have slashes itself: "a/b/c" gives "a" and "b/c".
    // Without a slash the whole text is the set, and the rule stays blank.
    const size_t slash = joint.ruleGroup.find('/');
    return {joint.ruleGroup.substr(0, slash), slash == std::string::npos ? std::string() : joint.ruleGroup.substr(slash + 1),
            joint.joint_no, int(!joint.attributes.Empty())};
}

// Files are applied in their order, so a value in a later one replaces that of an earlier one. The
// names of those that can't be read are returned for one common message.
std::vector<std::string> objects::ApplyFiles(const std::vector<std::string>& files, db_joint_c_tag& joint, macroParamList_t& others) {
    std::vector<std::string> missing;
    for (const std::string& file : files) {
        std::vector<ComponentAttribute_s> attributes;
        const std::string path = callbacks().FindAttributeFile(file, {}, 0);
        if (!Model_i::Get()->ReadAttributesFile(path.empty() ? file : path, attributes)) {
            if (!file.starts_with("standard.")) missing.push_back(file);  // those need not exist
            continue;
        }
        Model_i::Get()->ApplyAttributes(joint, attributes);
        for (const ComponentAttribute_s& one : attributes) {
            const bool isGiven = std::ranges::count(others.entries, one.name, &macroParam_t::name);
            // InsertComponent applies these parameters over the joint. An entry that is already
            // there therefore has to take the value from the file, or the older one would win
            // again; a value without a place in the block has no other way to get there.
            if (isGiven || (AttributeBlock_c::PositionOf(one.name) < 0 && !isOfDialog(one.name))) replaceParameter(others, one);
        }
    }
    return missing;
}

namespace {

// What was made for parts that have changed since then: auto-connection makes another one.
void releaseFrom(int connection, const Ids_t& parts) {
    // A copy is shortened, as the record is changed only if somebody is left. With secondaries 5,
    // 6, 7 and the parts 6 and 7 the connection runs again for 5 alone; with all three given it is
    // erased.
    Ids_t others = read<db_joint_c_tag>(connection)->secondaries;
    std::erase_if(others, [&](int part) { return has(parts, part); });
    if (others.empty()) {
        Erase(connection);
        return;
    }
    change(connection, [&](db_component_fields_s& fields) { fields.secondaries = others; });
    MarkForRun(connection);
}

// Two girders have come to meet over a post, as where a bay was copied beside the old one, and each has a plate on the head of that. The
// other one, to which this one is to be spliced instead; 0: none
int girderBeyondPost(int connection, const Ids_t& parts) {
    const db_joint_c_tag& joint = *read<db_joint_c_tag>(connection);
    PartAxes_s girder, post, next;
    const bool isOnPost = joint.secondaries.size() == 1 && has(parts, joint.main) && IsBar(joint.main, girder) && !IsColumn(girder) &&
                          IsBar(joint.secondaries[0], post) && IsColumn(post);
    if (!isOnPost) return 0;
    const Vector_c& head = post.frame.start.z > post.frame.end.z ? post.frame.start : post.frame.end;
    // EndNear answers a reference to one of the two ends, so comparing addresses tells which one
    // it is. outward then points from the girder over the post, where the next one has to go on.
    const Vector_c outward = &EndNear(girder, head) == &girder.frame.end ? girder.frame.x : -girder.frame.x;
    for (const int id : Model_i::Get()->GetComponents(joint.secondaries[0])) {
        const auto* other = read<db_joint_c_tag>(id);
        // Only a connection on exactly the same post and with another main part counts, and only
        // one that holds. The other girder must be among the parts being connected, as this one
        // is.
        const bool isBeside = other && other->main != joint.main && other->secondaries == joint.secondaries && !objects::HasFailed(id);
        if (isBeside && has(parts, other->main) && IsBar(other->main, next) && !IsColumn(next) && GoesOnAs(girder, outward, next))
            return other->main;
    }
    return 0;
}

// Beams that have come to meet since each was connected: at a web they share their bolts. Answers those that are to be spliced.
std::vector<std::pair<int, int>> settleCrowded(const Ids_t& parts, Ids_t& made) {
    // Collected before anything is changed, since erasing and sharing alter the connections of the
    // parts. For the same reason each is looked up again in the loop: an earlier one may have
    // taken it away. Those with the user's own values stay as they are.
    Ids_t crowded;
    for (const int part : parts)
        for (const int id : db().Referrers(part, DB_JOINT))
            if (find(id)->Attribute(crowdedAttribute) && !objects::HasOwnValues(id)) addOnce(crowded, id);
    std::vector<std::pair<int, int>> unspliced;
    for (const int id : crowded) {
        if (const int next = find(id) ? girderBeyondPost(id, parts) : 0) {
            unspliced.emplace_back(read<db_joint_c_tag>(id)->main, next);
            Erase(id);
        } else if (const int shared = find(id) ? objects::TakeOpposite(id) : 0) {
            addOnce(made, shared);
        }
    }
    return unspliced;
}

void addSplices(const std::vector<std::pair<int, int>>& unspliced, std::vector<Meeting_s>& meetings) {
    for (const auto& [one, other] : unspliced) {
        // A meeting that was found with the two either way round is enough. Only otherwise is one
        // looked for, first with the second as main part and then with the first, and it is added
        // only if it is a splice of beams.
        const auto areThese = [&](const Meeting_s& meeting) {
            return (meeting.main == one && has(meeting.secondaries, other)) || (meeting.main == other && has(meeting.secondaries, one));
        };
        if (std::ranges::any_of(meetings, areThese)) continue;
        std::optional<Meeting_s> splice = objects::FindMeeting(other, {one});
        if (!splice) splice = objects::FindMeeting(one, {other});
        if (splice && splice->framing == objects::BEAM_SPLICE) meetings.push_back(*splice);
    }
}

bool areOnBothSides(const Ids_t& members, const Vector_c& of) {
    PartAxes_s first, last;
    const bool lap = members.size() == 2 && IsBar(members[0], first) && IsBar(members[1], last) && LapAt(of, first, last);
    if (lap) return false;  // each would have its bolts in the other
    // The way from the point to the middle of a member. Two whose ways point against each other
    // lie on opposite sides: (-3000, 0, 0) and (2000, 0, 0) give a negative product. All are
    // compared with the first one, which is enough to find a pair.
    const auto wayTo = [&](int id) {
        const db_part_s* member = read<db_part_s>(id);
        return (pointAt(member->start) + pointAt(member->end)) / 2 - of;
    };
    return std::ranges::any_of(members, [&](int id) { return Dot(wayTo(id), wayTo(members[0])) < 0; });
}

bool isAnchoredBy(int connection) {
    return std::ranges::any_of(db().Children(connection),
                               [](int id) { return typeOf(id) == DB_SCREW && objects::AreAnchors(*read<db_bolt_s>(id)); });
}

// Fin plates are hinges: what nothing else holds would turn about them.
bool hangsOnHinge(int part) {
    constexpr int finPlates = 146;
    const db_joint_c_tag* hinge = nullptr;
    // Tubes are left out by an empty list, which ends in false. For others a main part with
    // anchors is held by them, and failed connections hold nothing. Exactly one fin plate
    // connection has to remain, as a second connection or another kind would keep the part from
    // turning.
    for (const int id : IsTube(part) ? Ids_t() : db().Referrers(part, DB_JOINT)) {
        const auto& joint = *read<db_joint_c_tag>(id);
        if (joint.main == part && isAnchoredBy(id)) return false;
        if (!has(joint.secondaries, part) || objects::HasFailed(id)) continue;
        if (hinge || joint.joint_no != finPlates) return false;  // it is held at both ends, or otherwise
        hinge = &joint;
    }
    return hinge && IsCantilever(part, hinge->frame[0]);
}

bool areHeldTogether(int one, int other) {
    return std::ranges::any_of(Model_i::Get()->GetComponents(one), [&](int id) {
        // A failed connection gets no fields and so joins nothing. The two may have either role,
        // main or secondary, or both be secondaries of the same main part.
        const db_component_fields_s* const fields = HasFailed(id) ? nullptr : fieldsOf(id);
        const auto joins = [fields](int part) { return fields->main == part || has(fields->secondaries, part); };
        return fields && joins(one) && joins(other);
    });
}

// Such a one may look at its first part only, and end well without a word of the others.
bool isOfAnotherProgram(int connection) { return Model_i::Get()->GetApplicationNumber(fieldsOf(connection)->joint_no) != 0; }

}  // namespace

bool objects::TakesToo(int connection, const Ids_t& parts) {
    if (isOfAnotherProgram(connection)) return false;
    // Whatever doesn't reach Keep is undone, the added parts included. A success is not enough by
    // itself: RunComponent can separate parts that stand apart and build the rest, so each given
    // part must still be among the secondaries.
    store::SavePoint_c whole(db().Journal());
    change(connection, [&](db_component_fields_s& fields) {
        for (const int part : parts) addOnce(fields.secondaries, part);
    });
    NoteFloor(connection);
    const auto isTaken = [connection](int part) { return has(fieldsOf(connection)->secondaries, part); };
    if (!Model_i::Get()->RunComponent(connection) || !std::ranges::all_of(parts, isTaken)) {
        ForgetFailure(connection);  // which stays as it was
        return false;
    }
    takeLyingThere(connection);
    EraseReplacedBy(connection);
    NoteBracesBeside(connection);
    whole.Keep();
    return true;
}

objects::AutoConnected_s objects::ConnectAutomatically(const Ids_t& parts, const std::function<bool(int)>& maySupport) {
    AutoConnected_s result;
    std::set<std::string> missing;  // saved settings that the rules name
    Ids_t unwanted;                 // that the user leaves loose
    ChangeBracket bracket;
    Ids_t failed;
    const auto hasFailed = [](int id) { return Model_i::Get()->GetJointStatus(id) == ComponentFailed; };
    // Failed connections of these parts are tried again before new ones are looked for. Those that
    // a lock holds are left out, as RunHeldBy marks them when it ends. What stands after Settle
    // counts as made.
    for (const int part : parts)
        for (const int id : db().Referrers(part, DB_JOINT))
            if (hasFailed(id) && !find(id)->Attribute(heldAttribute)) addOnce(failed, id);
    objects::MarkFailed(failed);
    objects::Settle();
    std::ranges::copy_if(failed, std::back_inserter(result.made), [&](int id) { return find(id) && !hasFailed(id); });
    // Before the search for meetings, as this erases connections on a post whose girders are to be
    // spliced. addSplices then adds the splices that the search itself hasn't found.
    const std::vector<std::pair<int, int>> unspliced = settleCrowded(parts, result.made);
    const objects::PartedFrames_c frames;
    const objects::PlatesAtEnds_c plates(parts);
    std::vector<Meeting_s> meetings = FindMeetings(parts, maySupport);
    addSplices(unspliced, meetings);
    for (size_t done = 0; const Meeting_s& meeting : meetings) {
        if (CancellableChange_c::IsCancelled(++done, meetings.size())) return {};
        if (meeting.framing == UNFRAMED) continue;
        if (!meeting.leftOut.empty()) {
            for (const int id : meeting.leftOut) addOnce(result.crossed, id);
            continue;
        }
        const Choice_s choice = Choose(meeting);
        const Ids_t outdated = objects::OutdatedBetween(meeting);
        const auto isOfChoice = [&](int id) { return fieldsOf(id)->joint_no == choice.component && !HasLetGo(id); };
        // What joins these parts already is kept if there is no better choice, or if it is of the
        // chosen component and has not let go of a part. Otherwise the next line releases the
        // parts from it and a new one is made.
        if (!outdated.empty() && (!choice.component || std::ranges::any_of(outdated, isOfChoice))) {  // no other would be better
            for (const int id : outdated) addOnce(result.kept, id);
            continue;
        }
        for (const int id : outdated) releaseFrom(id, meeting.secondaries);
        if (!choice.component) {
            // Without a component the rules have either left the parts loose or found nothing for
            // them. Only the second is told in the result; the first serves to keep them out of
            // the list of unheld parts at the end.
            for (const int id : meeting.secondaries) addOnce(choice.set.empty() ? unwanted : result.unruled, id);
            continue;
        }
        db_joint_c_tag joint;
        macroParamList_t others;
        const bool isNumbered = choice.component > 0 && choice.component < objects::customOffset;  // the others go by their names
        const bool isKnown = callbacks().SelectJointDialogClass(choice.component) && construct(joint, 1, others);
        // A numbered component can be made with its default values even if its dialog isn't known.
        // One that goes by its name can't, as name and definition come from the dialog.
        if (!isKnown && !isNumbered) continue;
        if (isNumbered) joint.joint_no = choice.component;
        joint.ruleGroup = choice.set.empty() ? std::string() : choice.set + "/" + choice.node;
        size_t together = meeting.secondaries.size();
        if (choice.component > objects::customOffset) {
            int main = 0;
            std::vector<int> secondaries;  // those that it was defined for; further ones get a component of their own
            // The loop below then takes the secondaries in groups of this size: five of them with
            // a component for two give 2, 2 and 1.
            if (Model_i::Get()->GetInputKinds(joint.name, main, secondaries) && !secondaries.empty()) together = secondaries.size();
        }
        for (const std::string& file : objects::ApplyFiles(choice.files, joint, others)) missing.insert(file);
        const bool isDetail = joint.joint_no > 0 && Model_i::Get()->GetDetailBaseNumber(joint.joint_no) > 0;
        const std::vector<Vector_c> points = isDetail ? std::vector{meeting.at} : std::vector<Vector_c>();
        for (size_t i = 0; i < meeting.secondaries.size(); i += together) {
            const auto first = meeting.secondaries.begin() + std::ptrdiff_t(i);
            const Ids_t joined(first, first + std::ptrdiff_t(std::min(together, meeting.secondaries.size() - i)));
            for (const int id : Model_i::Get()->GetComponents(meeting.main))  // an earlier try
                if (objects::HasFailed(id) && fieldsOf(id)->main == meeting.main && fieldsOf(id)->secondaries == joined) Erase(id);
            // One on the other side of the same web may take this part too and share its bolts.
            // Only if that can't be built is a connection of its own inserted.
            if (const int shared = objects::ConnectionOpposite(meeting, joint.joint_no); shared && TakesToo(shared, {joined[0]})) {
                result.made.push_back(shared);
                continue;
            }
            const int id = Model_i::Get()->InsertComponent(joint, meeting.main, joined, points, &others);
            // Where several are joined at once and that fails, each is tried alone, as one member
            // that doesn't fit may have spoiled it for the others. Members on the same side are
            // kept together and stay failed.
            const bool maySpoilEachOther = IsTube(meeting.main) || areOnBothSides(joined, meeting.at);  // twins share their gusset
            if (id && joined.size() > 1 && objects::HasFailed(id) && maySpoilEachOther) {
                Erase(id);
                for (const int part : joined)
                    if (const int alone = Model_i::Get()->InsertComponent(joint, meeting.main, {part}, points, &others))
                        result.made.push_back(alone);
            } else if (id) {
                result.made.push_back(id);
            }
        }
    }
    // The test is true for a pair whose other part wasn't chosen, about which this search says
    // nothing, and for a pair that still meets. It is false only where both were looked at and no
    // meeting was found.
    objects::EraseSettled(failed, [&](int one, int other) {
        const auto isBetween = [&](const Meeting_s& meeting) {
            return (meeting.main == one && has(meeting.secondaries, other)) || (meeting.main == other && has(meeting.secondaries, one));
        };
        return !has(parts, other) || std::ranges::any_of(meetings, isBetween);
    });
    for (const int id : parts) objects::EraseOutOfReachOf(id);
    for (const Meeting_s& meeting : meetings)  // a post may hold by its head the bar that lies on it
        if (meeting.framing == UNFRAMED && !areHeldTogether(meeting.main, meeting.secondaries[0]))
            addOnce(result.unframed, meeting.secondaries[0]);
    std::ranges::copy_if(parts, std::back_inserter(result.tooLarge), objects::IsRailTooLarge);
    std::ranges::copy_if(parts, std::back_inserter(result.hinged), hangsOnHinge);
    const auto isSettled = [&](int id) {
        return has(unwanted, id) || has(result.unruled, id) || has(result.unframed, id) || has(result.crossed, id);
    };
    const std::unordered_set<int> chosen(parts.begin(), parts.end());
    // With a single part chosen, what maySupport allows can carry it as well. With several, only
    // the chosen ones count.
    const auto mayCarry = [&](int id) { return chosen.contains(id) || (parts.size() == 1 && maySupport && maySupport(id)); };
    result.unheld = objects::Unheld(parts, mayCarry);
    // The reason why a post holds none of the chords that are spliced over it is told with the post.
    const auto isToldByPost = [&](int id) {
        // Gathers the posts of failed connections whose main part is this one or one of its
        // holders. Then it asks once more with those posts taken out of what may carry: if the
        // part no longer counts as unheld, the posts were the only reason, and it isn't listed
        // itself.
        const Ids_t holders = objects::HoldersOf(id);
        Ids_t posts;
        for (const Ids_t& connections : {result.made, result.kept})
            for (const int one : connections)
                if (find(one) && objects::HasFailed(one) && (fieldsOf(one)->main == id || has(holders, fieldsOf(one)->main)))
                    for (const int post : fieldsOf(one)->secondaries) addOnce(posts, post);
        return !posts.empty() && objects::Unheld({id}, [&](int other) { return mayCarry(other) && !has(posts, other); }).empty();
    };
    std::erase_if(result.unheld, [&](int id) { return isSettled(id) || isToldByPost(id); });
    std::string names;
    for (const std::string& file : missing) names += "\n" + file;
    if (!missing.empty()) callbacks().DisplayWarning("Missing settings dialog", "info", "rule_settings_missing", names, {}, 3);
    return result;
}

Ids_t ObjectComponents_i::ConnectAutomatically(const Ids_t& parts) { return objects::ConnectAutomatically(parts).made; }

}  // namespace model
