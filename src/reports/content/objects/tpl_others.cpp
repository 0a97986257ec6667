/*
 * Supplies the fields in which reinforcement, welds, connections, surface treatments, loads, pours
 * and reference models differ from their tables in the model library. Small handlers are grouped
 * into rows, and ownFields joins the groups for each content type; tplGetOwnFields hands them to
 * the table object, whose Lookup tries them before the table. The classes at the end decide in
 * code instead, as they speak of a piece of something: one bar of a group, one history entry, the
 * share of a mesh in a pour. Handlers keep nothing between questions and read the model anew.
 */
#include "reports/content/objects/tpl_others.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "analysis/loads/load_types.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/inquire/content_value.h"
#include "corpa/inquire/figures.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/surfacing/surfacing_patterns.h"
#include "fundora/text.h"
#include "intakor/reference_file.h"
#include "plana/visible_bars.h"
#include "reports/inquiry/reference_attributes.h"
#include "view/drawers/reference_edges.h"
#include "view/world/current_world.h"

namespace {

using Q = const tplQuestion_s&;

// Listed to hide a name: Lookup returns a listed field's answer at once, so neither the table nor
// the common values get a turn.
tplAnswer_t none(Q) { return {}; }
// Does what Lookup would do by itself. It is listed where a prefix row would otherwise catch the
// name, as "DIM_*" would "DIM_R_ALL".
tplAnswer_t ofTable(Q q) { return model::GetContentValue(q.object.GetContentType(), q.id, q.name); }
// Reads the identifier of a neighbour from the object's own table. Without one it is 0, for which
// tplAskContent has no value. `index` picks one where the table lists several.
int related(Q q, std::string_view name, int index = 0) {
    return tplTypedValueToInt(model::GetContentValue(q.object.GetContentType(), q.id, name, index).value_or(0));
}
// A literal cannot be a template argument, but a reference to a constant at namespace scope can.
// So partOf<carrier> is a plain function without captures and fits into a row, and the names it
// takes must stay such constants.
template <const char* const& Name>
tplAnswer_t partOf(Q q) {
    return tplAskContent("PART", related(q, Name), q.rest);
}
constexpr const char *carrier = "PART", *primary = "PRIMARY", *secondary = "SECONDARY";

tplAnswer_t castUnitOfCarrier(Q q) {
    const int part = related(q, carrier);
    // A carrier outside a cast unit gives no value, rather than the values of its assembly under
    // the wrong name.
    return models().IsInCastUnit(part) ? tplAskContent("CAST_UNIT", models().GetAssemblyOf(part), q.rest) : std::nullopt;
}

// --- Reinforcement

bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

tplAnswer_t measure(Q q) {  // DIM_A, MAX_DIM_B, ANG_S
    // The last argument of GetContentValue carries two things: 0 is the whole group and a positive
    // number one bar, both by the user's rules, while -1 - bar asks for the built-in shapes. For
    // the whole group that is -1. Meshes and strands get the built-in ones here whatever the
    // option says.
    constexpr int builtIn = -1;
    const bool byRules = isOn("QZ_USE_USER_DEFINED_REBARSHAPERULES") && std::string_view("REBAR") == q.object.GetContentType();
    return model::GetContentValue("REBAR", q.id, q.name, byRules ? 0 : builtIn);
}

tplAnswer_t visibleBars(Q q) {  // in marks those that their view shows
    const std::optional<int> shown = drawings::CountVisibleBars(q.id, wrld_get_current_world());
    // A count of 0 is an answer too. Just when there is no count does the full number of bars
    // stand in.
    return shown ? tplAnswer_t(*shown) : q.object.Answer("NUMBER");
}

// The rules of a country may count bends in their own way. `name` is the quantity's name in the table, `bar` 0 the whole group.
tplAnswer_t lengthOrWeight(int id, std::string_view name, int bar = 0) {
    // Templates spell one quantity in several ways; the second of each pair is its name among the
    // rules, so "MAX_LENGTH" and "LENGTH_MAX" both read "RULE_DIM_L_MAX", and the three plain
    // weights read the same one.
    constexpr std::pair<std::string_view, std::string_view> quantities[] = {
        {"LENGTH", "DIM_L"},          {"MAX_LENGTH", "DIM_L_MAX"},  {"LENGTH_MAX", "DIM_L_MAX"},  {"MIN_LENGTH", "DIM_L_MIN"},
        {"LENGTH_MIN", "DIM_L_MIN"},  {"MAX_WEIGHT", "WEIGHT_MAX"}, {"WEIGHT_MAX", "WEIGHT_MAX"}, {"MIN_WEIGHT", "WEIGHT_MIN"},
        {"WEIGHT_MIN", "WEIGHT_MIN"}, {"WEIGHT", "WEIGHT"},         {"WEIGHT_NET", "WEIGHT"},     {"WEIGHT_GROSS", "WEIGHT"}};
    // Both options have to be on. Otherwise the name goes to the table as it was asked.
    if (!isOn("QZ_USE_USER_DEFINED_REBARSHAPERULES") || !isOn("QZ_USE_USER_DEFINED_REBAR_LENGTH_AND_WEIGHT"))
        return model::GetContentValue("REBAR", id, name, bar);
    // The result is used without a test for the end, so `name` must be in the list above. The rows
    // in `bars` and the calls for "LENGTH" and "WEIGHT" keep to that; a new row needs a new pair.
    const auto quantity = std::ranges::find(quantities, name, [](const auto& one) { return one.first; });
    return model::GetContentValue("REBAR", id, "RULE_" + std::string(quantity->second), bar);
}
// The form that fits into a row: it asks for the whole group.
tplAnswer_t lengthOrWeight(Q q) { return lengthOrWeight(q.id, q.name); }

// Of the bars for which this one stands in a list, where they change in even steps
double weightOfSeries(int group, int bar) {
    const int bars = tplTypedValueToInt(model::GetContentValue("REBAR", group, "NUMBER").value_or(0));
    double sum = 0;
    // Bars count from 1, and a series begins with the bar that stands for it, so earlier ones need
    // no look. If bars 4, 5 and 6 have 4 as their SERIES_FIRST, bar 4 gets the weight of the
    // three.
    for (int one = bar; one <= bars; ++one)
        if (tplTypedValueToInt(model::GetContentValue("REBAR", group, "SERIES_FIRST", one).value_or(0)) == bar)
            sum += tplTypedValueToDouble(lengthOrWeight(group, "WEIGHT", one).value_or(0));
    return sum;
}

tplAnswer_t nameAndMark(Q q) {  // "STIRRUP Rebar (R/12)"
    const tplAnswer_t name = model::GetContentValue("REBAR", q.id, "NAME");
    // A group without a name keeps the blank in front of its description.
    return tplTypedValueToString(name.value_or("")) + ' ' + models().GetDescription(q.id);
}

// --- Surface treatments

// A Flemish bond lays long and short tiles by turns, other patterns one kind.
struct Tiles_s {
    explicit Tiles_s(const db_surface_s& surface) : pattern(diaReadSurfacingPattern(surface.pattern)) {
        constexpr int tiles = 3;
        // For other treatments `widths` stays empty and `together` 0, which the functions below
        // take as "no tiles".
        if (surface.treatment != tiles) return;
        // The order fixes the numbers: where both are given, the length is TILE_1 and the width
        // TILE_2. One that is missing or zero is left out, and a pattern with one kind has just
        // TILE_1.
        for (const char* key : {"tile_length", "tile_width"})
            if (const double width = Value(key); width > 0) {
                widths.push_back(width);
                together += width + Value("joint_width");
            }
        // Both kinds share a height, so the sum of widths is multiplied once. Tiles of 200 and 100
        // by 60 with joints of 10: (210 + 110) * 70 = 22400.
        together *= Value("tile_height") + Value("joint_width");
    }
    // A property that the pattern lacks counts as 0.
    double Value(std::string_view key) const {
        const auto property = std::ranges::find(pattern.properties, key, &diaPatternProperty_s::key);
        return property == pattern.properties.end() ? 0.0 : property->value;
    }

    const diaSurfacingPattern_s pattern;
    std::vector<double> widths;
    double together = 0;  // area of one tile of each kind, with its joints
};

tplAnswer_t tile(Q q) {  // "TILE_1.WIDTH"
    const auto* surface = model::store::Db().Get<db_surface_s>(q.id);
    if (!surface) return {};
    const Tiles_s tiles(*surface);
    // The character after "TILE_" is the number: '1' gives index 0. The rows let just 1 and 2
    // through, so position 5 exists.
    const auto kind = size_t(q.name[5] - '1');
    if (kind >= tiles.widths.size()) return {};
    if (q.rest == "WIDTH") return tiles.widths[kind];
    if (q.rest == "HEIGHT") return tiles.Value("tile_height");
    if (q.rest == "THICKNESS") return surface->thickness;
    // Three colours of eight bits in one number, the first on top: 0xFF8000 gives "255 128 0".
    const int colour = int(tiles.Value("tile_color"));
    if (q.rest == "COLOR") return tools::FormatText("%d %d %d", colour >> 16 & 255, colour >> 8 & 255, colour & 255);
    // Ends unknown names, and keeps a pattern without area out of the division below.
    if (q.rest != "NUMBER" || tiles.together <= 0) return {};
    // `together` holds one tile of each kind, so this is the number of each kind, not of both. An
    // area of 2250000 over 22400 is 100.4 and gives 101. The small subtraction keeps an exact 100
    // with a rounding error from becoming 101.
    return int(std::ceil(tplTypedValueToDouble(model::GetContentValue("SURFACING", q.id, "AREA").value_or(0)) / tiles.together - 1e-6));
}

tplAnswer_t numberOfTileTypes(Q q) {
    const auto* surface = model::store::Db().Get<db_surface_s>(q.id);
    // Gives 0 both without a surface and for treatments other than tiles.
    return surface ? int(Tiles_s(*surface).widths.size()) : 0;
}

// Of tiles alone, or of the mortar between them
tplAnswer_t volumeOfTiles(Q q) {
    const auto* surface = model::store::Db().Get<db_surface_s>(q.id);
    if (!surface) return {};
    const Tiles_s tiles(*surface);
    // A surface that has no tiles has a volume of 0, both of tiles and of mortar; one that is not
    // found has no value.
    if (tiles.together <= 0) return 0.0;
    double share = 0;
    // The share of the face that the tiles cover: with 200 and 100 by 60 it is 18000 / 22400,
    // about 0.80, and the mortar gets the other 0.20 of the volume.
    for (const double width : tiles.widths) share += width * tiles.Value("tile_height") / tiles.together;
    const double volume = tplTypedValueToDouble(model::GetContentValue("SURFACING", q.id, "VOLUME").value_or(0));
    return volume * (q.name == "MORTAR_VOLUME" ? 1 - share : share);
}

// --- Loads

tplAnswer_t loadTypeName(Q q) {
    // Two content types share this handler: a load group keeps the number of its type in
    // TYPENUMBER, a load that of its group in GROUP_TYPE.
    const bool isGroup = q.name == "TYPENAME";
    const tplAnswer_t type = model::GetContentValue(q.object.GetContentType(), q.id, isGroup ? "TYPENUMBER" : "GROUP_TYPE");
    return type ? tplAnswer_t(loadmLoadTypeName(tplTypedValueToInt(*type))) : std::nullopt;
}

// --- Connections

tplAnswer_t description(Q q) {
    tplAnswer_t text = ofTable(q);
    // Line breaks become blanks, so the text stays on one line; a value that is not a text passes
    // unchanged.
    if (text)
        if (auto* lines = std::get_if<std::string>(&*text)) std::ranges::replace(*lines, '\n', ' ');
    return text;
}

tplAnswer_t secondaryPart(Q q) {  // "SECONDARY_2.PROFILE"
    const std::string_view head = q.name.substr(0, q.name.find('.'));
    // Templates count from 1 and the table from 0: "SECONDARY_2.PROFILE" reads index 1 and asks
    // that part for "PROFILE".
    return tplAskContent("PART", related(q, secondary, tools::ReadInteger(head.substr(head.find('_') + 1)).value_or(0) - 1), q.rest);
}

// --- Reference models, and the objects in them

tplAnswer_t referenceName(Q q) {
    // An object within a reference file answers with its own name there. Otherwise the identifier
    // is taken for the model itself, which answers with the name of its file, without folders.
    if (const auto file = Intakor::ReferenceFile::Find(model::GetForeignObject(q.id)))
        return file->GetObject(model::GetForeignObject(q.id)).name;
    const auto file = models().GetContent(q.id);
    return file ? tplAnswer_t(std::filesystem::path(file->GetPath()).filename().string()) : std::nullopt;
}
geometry::Extrema_c boxOfReference(int id) {  // by its points, as its model may be turned
    const auto shape = model::GetReferenceShape(id);
    // Without a shape there are no points to measure, and the stored box has to do.
    if (!shape) return model::GetReferenceBox(id);
    geometry::Extrema_c box;
    // Lines count as well as points, so what consists of lines alone gets a box too.
    for (const std::vector<float>* const points : {&shape->points, &shape->lines})
        for (const Vector_c& p : drPlacePoints(*shape, *points, {})) box.Add(p);
    return box;
}
tplAnswer_t referenceBox(Q q) {  // BOUNDING_BOX_MIN_X
    const geometry::Extrema_c box = boxOfReference(q.id);
    // The last letter gives the axis: 'X' is 0, 'Y' 1, 'Z' 2. The prefix row lets other endings
    // in, so the range is checked before it is used.
    const int axis = q.name.back() - 'X';
    if (box.IsEmpty() || axis < 0 || axis > 2) return {};
    // Indexes from x on, which relies on x, y and z lying one after another in the vector.
    // "BOUNDING_BOX_MAX_Y" reads box.max at 1.
    return (&(q.name.find("_MIN_") != q.name.npos ? box.min : box.max).x)[axis];
}
tplAnswer_t ofFile(Q q) {  // "EXTERNAL.Set.Pressure_class", as an inquiry names it: templates have no blanks in names
    std::map<std::string, std::string> labels;
    io_reference_get_attributes(q.id, 0, false, &labels);
    const auto found = std::ranges::find_if(labels, [&](const auto& entry) {
        // An underscore in the template also matches a blank in the file, so "Set.Pressure_class"
        // finds "Set.Pressure class". Otherwise the texts must be equal, in length and case too.
        return std::ranges::equal(entry.first, q.rest, [](char a, char b) { return a == b || (a == ' ' && b == '_'); });
    });
    if (found == labels.end()) return {};
    // Just a text with exactly one point is tried as a number: "12.5" becomes a double, while "12"
    // and "1.2.3" stay texts, and so does what ReadNumber cannot read.
    const bool isReal = std::ranges::count(found->second, '.') == 1;
    const std::optional<double> real = isReal ? tools::ReadNumber(found->second) : std::nullopt;
    return real ? tplAnswer_t(*real) : tplAnswer_t(found->second);
}

// --- The tables

using Rows_t = tplFields_c::Rows_t;

const std::unordered_map<std::string_view, tplFields_c>& ownFields() {
    // These groups are joined in `all` below. Where two groups of a type list the same name, the
    // one given first prevails.
    static const Rows_t modelObject{
        {"USERDEFINED.*", tplField::UserDefined}, {"OBJECT_LOCKED", tplField::AttributeText}, {"OWNER", tplField::History}};
    // Two names in templates for the same hierarchy.
    static const Rows_t buildingArea{{"LOGICAL_BUILDING_AREA.*", tplField::BuildingArea},
                                     {"LOCATION_BREAKDOWN_STRUCTURE.*", tplField::BuildingArea}};
    // A prefix matches from the start of a name, so "DIM_*" does not cover "MAX_DIM_A", which
    // needs a row of its own.
    static const Rows_t reinforcement{{"MODEL_TOTAL", none},
                                      {"OBJECT_TYPE", none},
                                      {"OBJECT_DESCRIPTION", nameAndMark},
                                      {"NUMBER_VISIBLE", visibleBars},
                                      {"PART.*", partOf<carrier>},
                                      {"DIM_R_ALL", ofTable},
                                      {"BENDS", measure},
                                      {"DIM_*", measure},
                                      {"MAX_DIM_*", measure},
                                      {"MIN_DIM_*", measure},
                                      {"ANG_*", measure}};
    static const Rows_t bars{{"LENGTH", lengthOrWeight},     {"MAX_LENGTH", lengthOrWeight}, {"LENGTH_MAX", lengthOrWeight},
                             {"MIN_LENGTH", lengthOrWeight}, {"LENGTH_MIN", lengthOrWeight}, {"MAX_WEIGHT", lengthOrWeight},
                             {"WEIGHT_MAX", lengthOrWeight}, {"MIN_WEIGHT", lengthOrWeight}, {"WEIGHT_MIN", lengthOrWeight},
                             {"WEIGHT", lengthOrWeight},     {"WEIGHT_NET", lengthOrWeight}, {"WEIGHT_GROSS", lengthOrWeight}};
    static const Rows_t meshes{{"PCS", none}};
    static const Rows_t welds{{"PRIMARY.*", partOf<primary>}, {"SECONDARY.*", partOf<secondary>}};
    // Older and newer names are led to one by asking the object again: "CONNECTION_" has 11
    // characters, so "CONNECTION_SEC1_POS" becomes "JOINT_SEC1_POS", and the four characters after
    // "JOINT_" make that "POS_SEC1". The new names must not match the row they came from, or this
    // would not end.
    static const Rows_t connections{{"DESCRIPTION", description},
                                    {"PRIMARY.*", partOf<primary>},
                                    {"SECONDARY_*", secondaryPart},
                                    {"CONNECTION_*", [](Q q) { return q.object.Answer("JOINT_" + std::string(q.name.substr(11))); }},
                                    {"JOINT_PRIM_POS", [](Q q) { return q.object.Answer("POS_PRIM"); }},
                                    {"JOINT_SEC*", [](Q q) { return q.object.Answer("POS_" + std::string(q.name.substr(6, 4))); }}};
    static const Rows_t surfaces{{"CAST_UNIT.*", castUnitOfCarrier},
                                 {"PART.*", partOf<carrier>},
                                 {"TILE_1.*", tile},
                                 {"TILE_2.*", tile},
                                 {"TILE_VOLUME", volumeOfTiles},
                                 {"MORTAR_VOLUME", volumeOfTiles},
                                 {"NUMBER_OF_TILE_TYPES", numberOfTileTypes}};
    static const Rows_t loads{{"GROUP_TYPENAME", loadTypeName}}, loadGroups{{"TYPENAME", loadTypeName}};
    // The star without a point also takes in "TOP_LEVEL_UNFORMATTED", which Level answers with the
    // plain number.
    static const Rows_t pours{{"TOP_LEVEL*", tplField::Level}, {"BOTTOM_LEVEL*", tplField::Level}};
    static const Rows_t referenceAssemblies{
        {"ASSEMBLY_POSITION_CODE", [](Q q) -> tplAnswer_t { return model::inquire::PositionCode(model::GetReferenceBox(q.id)); }}};
    static const Rows_t references{{"CONTENTTYPE", [](Q q) -> tplAnswer_t { return std::string(q.object.GetContentType()); }},
                                   {"ID", [](Q q) -> tplAnswer_t { return q.id; }},
                                   {"NUMBER", [](Q) -> tplAnswer_t { return 1; }},
                                   {"NAME", referenceName},
                                   {"BOUNDING_BOX_*", referenceBox},
                                   {"EXTERNAL.*", ofFile},
                                   {"OBJECT_TYPES.*", tplField::ObjectType}};
    // Built at the first question. A type that is not listed gets the usual fields from
    // tplGetOwnFields.
    static const std::unordered_map<std::string_view, tplFields_c> all{
        {"REFERENCE_MODEL", {modelObject, buildingArea, references}},
        {"REFERENCE_OBJECT", {modelObject, buildingArea, references}},
        {"REFERENCE_ASSEMBLY", {modelObject, buildingArea, references, referenceAssemblies}},
        {"REBAR", {modelObject, buildingArea, reinforcement, bars}},
        {"MESH", {modelObject, buildingArea, reinforcement, meshes}},
        {"STRAND", {modelObject, buildingArea, reinforcement}},
        {"WELD", {modelObject, welds}},
        {"CONNECTION", {modelObject, connections}},
        {"SURFACING", {modelObject, surfaces}},
        {"LOAD", {modelObject, loads}},
        {"LOADGROUP", {modelObject, loadGroups}},
        {"POUR_OBJECT", {modelObject, buildingArea, pours}},
        {"POUR_BREAK", {modelObject, buildingArea}},
    };
    return all;
}

}  // namespace

// The reference stays good for the whole run, as both tables are static. An unlisted type still
// answers "USERDEFINED.*".
const tplFields_c& tplGetOwnFields(std::string_view contentType) {
    static const tplFields_c usual{{"USERDEFINED.*", tplField::UserDefined}};
    const auto found = ownFields().find(contentType);
    return found == ownFields().end() ? usual : found->second;
}

tplAnswer_t tplAntimaterial_c::Answer(std::string_view name) {
    // These four names give 0, so such an object adds nothing to a sum of weights; everything else
    // is answered as for a part.
    const bool isWeight = name == "WEIGHT" || name == "WEIGHT_GROSS" || name == "WEIGHT_M" || name == "WEIGHT_NET";
    return isWeight ? tplAnswer_t(0.0) : tplPart_c::Answer(name);
}

tplAnswer_t tplHistory_c::Answer(std::string_view name) {
    if (name == "ID") return GetId();
    // The identifier is the number of the entry, from 1, and the parent is the object whose
    // history it is. Entries are read from 0, hence the subtraction.
    const tplAnswer_t value = model::GetHistoryEntryValue(GetParentId(), GetId() - 1, name);
    return value ? value : GetCommonValue(name);
}

tplAnswer_t tplSingleBar_c::Answer(std::string_view name) {
    const bool isStrand = std::string_view(GetContentType()) == "SINGLE_STRAND";
    const char* group = isStrand ? "STRAND" : "REBAR";
    const std::string route = std::string(group) + '.';
    // "REBAR.NUMBER" leaves the single bar and asks its whole group, whereas "NUMBER" below is 1.
    if (name.starts_with(route)) return tplAskContent(group, GetId(), name.substr(route.size()));
    if (name == "SUB_ID") return m_Bar;
    if (name == "NUMBER") return 1;
    if (name == "ID" || name == "SHAPE" || name == "OBJECT_DESCRIPTION") return tplAskContent(group, GetId(), name);
    if (isStrand) {
        if (name == "STRAND_UNBONDED") return model::GetContentValue("STRAND", GetId(), name, m_Bar);
        if (name.starts_with("STRAND_DEBOND_LEN_")) return model::GetContentValue("STRAND", GetId(), name, m_Bar);
    }
    if (name == "LENGTH" || name == "WEIGHT")
        return isStrand ? model::GetContentValue("REBAR", GetId(), name, m_Bar) : lengthOrWeight(GetId(), name, m_Bar);
    if (name == "SERIES_WEIGHT") {
        // A count of 1 gives the bar's own weight, a larger one the sum over its series, and one
        // below 1 gives 0. Without a count the bar is taken to stand for itself.
        const int bars = tplTypedValueToInt(model::GetContentValue("REBAR", GetId(), "SERIES", m_Bar).value_or(1));
        return bars == 1 ? lengthOrWeight(GetId(), "WEIGHT", m_Bar) : bars < 1 ? 0.0 : weightOfSeries(GetId(), m_Bar);
    }
    const bool isMeasure = name.starts_with("DIM_") || name.starts_with("ANG_") || name == "BENDS";
    const bool isOfBar = isMeasure || name == "BAR_POS" || name == "SERIES" || name == "POUR" || name == "LENGTH_GROSS" ||
                         name == "DIAMETER_ACTUAL" || name == "DIAMETER_NOMINAL" || name == "SHAPE_INTERNAL";
    const bool withoutRules = isMeasure && !isOn("QZ_USE_USER_DEFINED_REBARSHAPERULES");
    // Built-in shapes are asked for with -1 - bar, so bar 3 becomes -4, in line with the -1 that
    // `measure` uses for a whole group. Names not listed above are not looked for in the group's
    // table, as its values would not be those of one bar.
    return isOfBar ? model::GetContentValue("REBAR", GetId(), name, withoutRules ? -1 - m_Bar : m_Bar) : GetCommonValue(name);
}

std::unique_ptr<tplObject_c> tplSingleBar_c::OfPiece(int piece) {
    const bool isBar = std::string_view(GetContentType()) == "SINGLE_REBAR";
    // Where the bar's mark equals that of its group, the first bar of another group with this mark
    // can tell its sizes. Otherwise, and for strands, null says that the bar has sizes of its own.
    const bool isLikeAllOfItsGroup = isBar && Answer("BAR_POS") == model::GetContentValue("REBAR", GetId(), "POS");
    return isLikeAllOfItsGroup ? std::make_unique<tplSingleBar_c>(piece, 1, 0, GetContentType()) : nullptr;
}

tplAnswer_t tplMeshInPour_c::Answer(std::string_view name) {
    // What the table knows for this pour comes first; the rest is answered by the mesh as a whole.
    const tplAnswer_t own = model::GetContentValue(GetContentType(), GetId(), name, m_Pour);
    return own ? own : tplAskContent("MESH", GetId(), name);
}
