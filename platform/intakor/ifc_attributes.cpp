/*
 * Gathers what an IFC file says about its products apart from their shape: property sets, units,
 * materials, colours and owner history. The constructor walks the relations once and indexes them
 * by object id, so it has to finish before any lookup. RowOf then builds the row of one product
 * from these maps, while ColourOf picks the colour for one of its shape items. Property sets and
 * owners are converted on first use and remembered, and rows refer to sets by their index in
 * content.sets. Lengths come out in millimetres; areas, volumes and masses in square metres, cubic
 * metres and kilograms.
 */
#include "intakor/ifc_attributes.h"

#include <algorithm>
#include <cmath>

#include "fundora/text.h"

namespace Intakor {

using step::Entity_s, step::Value_s;

namespace {

constexpr size_t mostSetsOfType = 100, longestName = 100;
// Depth alone would not be enough: a property that contains itself twice doubles the work at each
// level, about a million calls after 20 levels. So mostInSet also limits the entries read for one
// set, nested ones included.
constexpr int deepest = 20, mostInSet = 10'000;  // properties in properties; a file may make them contain themselves

// Nested lists are flattened by the recursion, so ((1, 2), 3) reads "1, 2, 3". The number comes
// last because it is the fallback for a value that has neither list, text nor enum.
std::string textOf(const Value_s& value) {  // as one line for whatever it holds
    if (!value.List().empty()) {
        std::string all;
        for (const Value_s& one : value.List()) all += (all.empty() ? "" : ", ") + textOf(one);
        return all;
    }
    if (!value.Text().empty() || value.IsNull()) return value.Text();
    if (!value.Enum().empty()) return std::string(value.Enum());
    return tools::ShortestNumber(value.Real());
}

std::string textsOf(const Value_s& value) {
    std::string all;
    for (const Value_s& one : value.List()) all += (all.empty() ? "" : ", ") + one.Text();
    return all;
}

}  // namespace

IfcAttributes_c::IfcAttributes_c(const step::File_c& file, Content_s& content) : file(file), content(content) {
    // The key is the unit's kind, such as LENGTHUNIT, and the value its factor to SI. An entry
    // without an enum in second place is left out, and emplace keeps the first unit if a kind
    // occurs twice.
    for (const int id : file.OfType("IFCUNITASSIGNMENT"))
        if (const auto all = file.Take(id))
            for (const Value_s& one : (*all)[0].List())
                if (const auto unit = file.Take(one.Reference()); unit && (*unit)[1].Enum().size())
                    units.emplace(std::string((*unit)[1].Enum()), factorOf(one.Reference()));

    const auto eachOf = [&](const char* relation, const auto& use) {  // …, RelatedObjects, Relating…
        for (const int id : file.OfType(relation))
            if (const auto rel = file.Take(id))
                for (const Value_s& one : (*rel)[4].List()) use(one.Reference(), (*rel)[5].Reference());
    };
    // This runs before the types are read, so that an object's own sets stand before those it gets
    // from its type.
    eachOf("IFCRELDEFINESBYPROPERTIES", [&](int object, int set) { setsOf[object].push_back(set); });
    std::map<int, std::vector<int>> setsOfType;
    eachOf("IFCRELDEFINESBYTYPE", [&](int object, int type) {
        // Many objects share a type, so its entity is read at the first one and the list of its
        // sets is reused for the others. A type that can't be read keeps an empty list.
        const auto [found, isNew] = setsOfType.try_emplace(type);
        if (const auto e = isNew ? file.Take(type) : std::nullopt)
            for (const Value_s& set : (*e)[5].List())
                if (found->second.size() < mostSetsOfType) found->second.push_back(set.Reference());
        // The type's id is stored negated as a placeholder, because the material relations are not
        // read yet. Only the first type of an object counts; a second one adds neither sets nor a
        // material.
        const bool isFirst = materialOf.try_emplace(object, -type).second;  // looked up below
        if (isFirst) setsOf[object].insert(setsOf[object].end(), found->second.begin(), found->second.end());
    });
    std::map<int, int> ownMaterial;
    eachOf("IFCRELASSOCIATESMATERIAL", [&](int object, int material) { ownMaterial[object] = material; });
    // Turns each placeholder into the material of the type: -material is the type's id again. With
    // object 7 of type 40 and material 90 given to 40, the entry goes from -40 to 90. A type
    // without a material leaves 0.
    for (auto& [object, material] : materialOf) material = ownMaterial.contains(-material) ? ownMaterial[-material] : 0;
    // Has to come after the types are resolved, since a material given to the object itself
    // replaces the one from its type.
    for (const auto& [object, material] : ownMaterial) materialOf[object] = material;

    // Styled items without a shape item are passed over here; the ones that give a material its
    // look are reached through the material in the next loop. The first usable colour of an item
    // stays, as emplace doesn't overwrite.
    for (const int id : file.OfType("IFCSTYLEDITEM"))
        if (const auto item = file.Take(id); item && (*item)[0].Reference())
            for (const Value_s& style : (*item)[1].List())
                if (const auto colour = styleOf(style, 0)) styles.emplace((*item)[0].Reference(), *colour);
    // Goes from the material definition through its representations to their styled items and the
    // styles of these. The result is keyed by the material's id, and again the first colour found
    // stays.
    for (const int id : file.OfType("IFCMATERIALDEFINITIONREPRESENTATION"))  // …, Representations, RepresentedMaterial
        if (const auto e = file.Take(id))
            for (const Value_s& one : (*e)[2].List())
                if (const auto representation = file.Take(one.Reference()))
                    for (const Value_s& each : (*representation)[3].List())
                        if (const auto item = file.Take(each.Reference()))
                            for (const Value_s& style : (*item)[1].List())
                                if (const auto colour = styleOf(style, 0)) materialStyles.emplace((*e)[3].Reference(), *colour);
}

// A kind that the file doesn't assign gets 1, so its values are taken as being in SI units
// already.
double IfcAttributes_c::GetUnit(const std::string& kind) const {
    const auto found = units.find(kind);
    return found == units.end() ? 1 : found->second;
}

// Gives the number by which a value in this unit is multiplied to get SI. Whatever can't be read
// or isn't known gives 1, so callers can multiply without a check.
double IfcAttributes_c::factorOf(int id) const {
    const auto unit = file.Take(id);
    if (!unit) return 1;
    if (unit->type == "IFCSIUNIT") {  // Dimensions, UnitType, Prefix, Name
        static const std::map<std::string_view, double> prefixes{{"EXA", 1e18},  {"PETA", 1e15},  {"TERA", 1e12},   {"GIGA", 1e9},
                                                                 {"MEGA", 1e6},  {"KILO", 1e3},   {"HECTO", 1e2},   {"DECA", 10},
                                                                 {"DECI", 1e-1}, {"CENTI", 1e-2}, {"MILLI", 1e-3},  {"MICRO", 1e-6},
                                                                 {"NANO", 1e-9}, {"PICO", 1e-12}, {"FEMTO", 1e-15}, {"ATTO", 1e-18}};
        const auto prefix = prefixes.find((*unit)[2].Enum());
        const double factor = prefix == prefixes.end() ? 1 : prefix->second;
        const std::string_view name = (*unit)[3].Enum();
        // The prefix belongs to the metre, so it is squared or cubed with it: CENTI and
        // SQUARE_METRE give 0.01 * 0.01 = 0.0001. Mass is counted in kilograms, hence KILO and
        // GRAM give 1000 / 1000 = 1.
        return name == "GRAM"           ? factor / 1000
               : name == "SQUARE_METRE" ? factor * factor
               : name == "CUBIC_METRE"  ? factor * factor * factor
                                        : factor;
    }
    if (unit->type.starts_with("IFCCONVERSIONBASEDUNIT"))  // Dimensions, UnitType, Name, ConversionFactor
        if (const auto measure = file.Take((*unit)[3].Reference()); measure && (*measure)[1].Reference() != id) {
            const auto of = file.Take((*measure)[1].Reference());
            // An inch given as 25.4 of a MILLI METRE becomes 25.4 * 0.001 = 0.0254. The recursion
            // is entered for an SI unit only, which doesn't recurse further, so units that refer
            // to each other can't loop.
            const double factor = (*measure)[0].Real() * (of && of->type == "IFCSIUNIT" ? factorOf((*measure)[1].Reference()) : 1);
            // Zero, negative, infinite and NaN factors are refused here, as they would spoil every
            // value multiplied by them; the unit then counts as 1.
            if (factor > 0 && std::isfinite(factor)) return factor;
        }
    return 1;
}

// Chooses the kind of result by the type name written around the value. The order of the branches
// matters: the general test for names ending in MEASURE would also catch lengths, volumes, masses,
// areas and counts, so it has to stay behind them.
Intaka::IFC2X3PropertySingleValue IfcAttributes_c::single(const Value_s& value, int unit) const {
    Intaka::IFC2X3PropertySingleValue result;
    const std::string_view type = value.Typed();
    const auto measure = [&](int kind, const char* name, double factor) {
        result.type = kind;
        // A unit given with the property itself goes before the one the file assigns to this kind.
        result.real = value.Real() * factor * (unit ? factorOf(unit) : GetUnit(name));
    };
    if (type == "IFCBOOLEAN" || type == "IFCLOGICAL") {
        result.type = 2;
        // Whatever isn't T becomes 0, including the third state U of a logical.
        result.integer = value.Enum() == "T";
    } else if (type == "IFCINTEGER" || type == "IFCCOUNTMEASURE") {
        result.type = 3;
        result.integer = value.Int();
    } else if (type.ends_with("LENGTHMEASURE")) {
        // The ending also covers variants such as IFCPOSITIVELENGTHMEASURE. The factor leads to
        // metres and 1000 on to millimetres: 2500 in a file in millimetres gives 2500 * 1000 *
        // 0.001 = 2500, and 2.5 in a file in metres gives 2500 too.
        measure(5, "LENGTHUNIT", 1000);
    } else if (type == "IFCVOLUMEMEASURE") {
        measure(6, "VOLUMEUNIT", 1);
    } else if (type == "IFCMASSMEASURE") {
        measure(7, "MASSUNIT", 1);
    } else if (type == "IFCAREAMEASURE") {
        measure(8, "AREAUNIT", 1);
    } else if (type == "IFCTIMESTAMP") {
        result.type = 10;
        result.integer = value.Int();
    } else if (type == "IFCREAL" || type.ends_with("MEASURE") || (type.empty() && value.GetKind() == Value_s::Number)) {
        result.type = 4;
        result.real = value.Real();
        // Angles go to radians by the unit and then to degrees, so 1.5708 in a file without an
        // angle unit becomes about 90.
        if (type == "IFCPLANEANGLEMEASURE") result.real *= GetUnit("PLANEANGLEUNIT") * 180 / M_PI;
        // This type ends in MEASURE like the numbers but holds text, so the kind set above is
        // replaced.
        if (type == "IFCDESCRIPTIVEMEASURE") {
            result.type = 1;
            result.text = value.Text();
        }
    } else {
        result.text = textOf(value);
    }
    return result;
}

// Converts a list of properties or quantities and calls itself for the complex ones. Entries that
// can't be read, have an unhandled type or lie beyond the limits are dropped, and the rest of the
// list is still read. The caller has to set leftInSet first, because the count runs on through all
// nested calls.
Intaka::IFC2X3PropertySet IfcAttributes_c::properties(std::span<const Value_s> list, int depth) const {
    Intaka::IFC2X3PropertySet set;
    for (const Value_s& one : list) {
        const auto entity = file.Take(one.Reference());
        if (!entity || depth > deepest || --leftInSet < 0) continue;
        const Entity_s& e = *entity;
        Intaka::IFC2X3Property property;
        property.name = e[0].Text();
        const std::string_view type = e.type;
        if (type == "IFCPROPERTYSINGLEVALUE") {
            if (e[2].IsNull()) continue;
            property.single = single(e[2], e[3].Reference());
        } else if (type == "IFCCOMPLEXPROPERTY" || type == "IFCPHYSICALCOMPLEXQUANTITY") {
            // The two types hold their parts in different places: a complex property has its usage
            // name at 2 and its parts at 3, a complex quantity has its parts at 2 and the
            // describing text at 3.
            const int parts = type == "IFCCOMPLEXPROPERTY" ? 3 : 2;
            property.complex = {e[parts == 3 ? 2 : 3].Text(),
                                std::make_shared<const Intaka::IFC2X3PropertySet>(properties(e[parts].List(), depth + 1))};
        } else if (type == "IFCPROPERTYENUMERATEDVALUE" || type == "IFCPROPERTYLISTVALUE") {
            property.single.text = textOf(e[2]);
        } else if (type == "IFCPROPERTYBOUNDEDVALUE") {  // upper, lower
            // The upper bound is stored first, so the two are swapped to read from low to high, as
            // in "1 – 5".
            property.single.text = textOf(e[3]) + " – " + textOf(e[2]);
        } else if (type.starts_with("IFCQUANTITY")) {  // Name, Description, Unit, Value
            // Cuts off "IFCQUANTITY", which has 11 letters, so IFCQUANTITYAREA leaves AREA. The
            // codes have to agree with those that single() gives for the same kinds of value.
            const std::string_view kind = type.substr(11);
            const int code = kind == "LENGTH"   ? 5
                             : kind == "AREA"   ? 8
                             : kind == "VOLUME" ? 6
                             : kind == "WEIGHT" ? 7
                             : kind == "COUNT"  ? 3
                                                : 4;
            const char* unit = kind == "LENGTH" ? "LENGTHUNIT" : kind == "AREA" ? "AREAUNIT" : kind == "VOLUME" ? "VOLUMEUNIT" : "MASSUNIT";
            // Counts and plain numbers have codes below 5 and are not scaled, so the MASSUNIT that
            // the line above falls back to is used for weights only. Otherwise the quantity's own
            // unit goes before the file's.
            const double factor = code < 5 ? 1 : e[2].Reference() ? factorOf(e[2].Reference()) : GetUnit(unit);
            property.single.type = code;
            property.single.integer = e[3].Int();
            property.single.real = e[3].Real() * factor * (code == 5 ? 1000 : 1);
        } else {
            continue;
        }
        set.properties.push_back(std::move(property));
    }
    return set;
}

// Gives the index of the set in content.sets, or -1 if it is of another type, can't be read or has
// no properties left. A set shared by many products is stored once. Since rows keep these indexes,
// sets may be appended but not moved or removed.
int IfcAttributes_c::setOf(int id) {
    // The -1 is entered before anything is read, so a set that turns out unusable is not converted
    // again for the next product.
    const auto [found, isNew] = known.try_emplace(id, -1);
    if (!isNew) return found->second;
    const auto e = file.Take(id);
    if (!e || (e->type != "IFCPROPERTYSET" && e->type != "IFCELEMENTQUANTITY")) return -1;
    leftInSet = mostInSet;
    // A property set lists its properties at 4; an element quantity has its method of measurement
    // there and the quantities at 5.
    CustomSet_s set{(*e)[2].Text(), properties((*e)[e->type == "IFCPROPERTYSET" ? 4 : 5].List(), 0)};
    if (set.set.properties.empty()) return -1;
    content.sets.push_back(std::move(set));
    return found->second = static_cast<int>(content.sets.size()) - 1;
}

// Returns a copy, which matters because RowOf writes the product's name into it while the
// remembered owner serves other products with the same history. Without a readable history the
// fields keep their defaults.
Product_s IfcAttributes_c::ownerOf(int id) {
    const auto [found, isNew] = owners.try_emplace(id);
    const auto history = isNew && id ? file.Take(id) : std::nullopt;
    if (!history) return found->second;
    Product_s& owner = found->second;
    const Entity_s& h = *history;  // user, application, state, change, modified, by, with, created
    if (const auto user = file.Take(h[0].Reference())) {
        const auto roles = [&](const Value_s& list) {
            std::string all;
            for (const Value_s& one : list.List())
                if (const auto role = file.Take(one.Reference()))
                    all += (all.empty() ? "" : ", ") + ((*role)[1].IsNull() ? std::string((*role)[0].Enum()) : (*role)[1].Text());
            return all;
        };
        if (const auto p = file.Take((*user)[0].Reference()))
            owner.person = {(*p)[1].Text(), (*p)[2].Text(), textsOf((*p)[3]), roles((*p)[6])};
        if (const auto o = file.Take((*user)[1].Reference())) owner.organisation = {(*o)[1].Text(), (*o)[2].Text(), roles((*o)[3])};
    }
    if (const auto a = file.Take(h[1].Reference())) owner.application = {(*a)[1].Text(), (*a)[2].Text(), (*a)[3].Text()};
    // The position in the list is the number stored, so the names must keep their order: LOCKED
    // gives 2 as the state, ADDED gives 2 as the change.
    const auto place = [](std::string_view name, std::initializer_list<std::string_view> names, int missing) {
        const auto at = std::ranges::find(names, name);
        return at == names.end() ? missing : static_cast<int>(at - names.begin());
    };
    owner.history.state = place(h[2].Enum(), {"READWRITE", "READONLY", "LOCKED", "READWRITELOCKED", "READONLYLOCKED"}, 0);
    // NOTDEFINED gives 5, while an absent or unknown action gives 4, just behind the four names
    // listed.
    owner.history.changeAction = place(h[3].Enum(), {"NOCHANGE", "MODIFIED", "ADDED", "DELETED"}, h[3].Enum() == "NOTDEFINED" ? 5 : 4);
    // Left untouched when the file has no date, so that a missing date isn't stored as the number
    // 0.
    if (!h[4].IsNull()) owner.history.lastModifiedDate = h[4].Int();
    owner.history.creationDate = h[7].Int();
    return owner;
}

std::optional<Rgba_t> IfcAttributes_c::materialColour(int material) const {
    const auto found = materialStyles.find(material);
    if (found == materialStyles.end()) return std::nullopt;
    return Rgba_t{found->second.red, found->second.green, found->second.blue, found->second.alpha};
}

// Fills row.material for single materials, lists, constituents and profiles, and row.layers for
// layer sets. Any other type leaves the row as it was.
void IfcAttributes_c::addMaterial(int id, Row_s& row) const {
    const auto entity = file.Take(id);
    if (!entity) return;
    const Entity_s& e = *entity;
    const auto nameOf = [&](int material) {
        const auto m = file.Take(material);
        return m ? (*m)[0].Text() : std::string();
    };
    // With member -1 the entries are the materials themselves; otherwise each entry is an entity
    // that refers to its material at that place. All names are joined, but the colour is the first
    // one that a material has.
    const auto join = [&](const Value_s& list, int member) {  // names of the materials that a list's entries have
        Material_s all;
        for (const Value_s& one : list.List()) {
            const auto entry = member < 0 ? std::nullopt : file.Take(one.Reference());
            const int material = member < 0 ? one.Reference() : entry ? (*entry)[member].Reference() : 0;
            all.name += (all.name.empty() ? "" : ", ") + nameOf(material);
            if (!all.colour) all.colour = materialColour(material);
        }
        return all;
    };
    const std::string_view type = e.type;
    if (type == "IFCMATERIAL") row.material = {e[0].Text(), materialColour(id)};
    if (type == "IFCMATERIALLIST") row.material = join(e[0], -1);
    if (type == "IFCMATERIALCONSTITUENTSET") row.material = join(e[2], 2);
    if (type == "IFCMATERIALPROFILESET") row.material = join(e[2], 2);
    if (type == "IFCMATERIALPROFILESETUSAGE")
        if (const auto set = file.Take(e[0].Reference()); set && set->type == "IFCMATERIALPROFILESET") addMaterial(e[0].Reference(), row);
    const bool isUsage = type == "IFCMATERIALLAYERSETUSAGE";
    if (!isUsage && type != "IFCMATERIALLAYERSET") return;
    // A usage leads to its layer set, while a plain layer set is used directly and keeps the
    // default direction, sense and offset.
    const auto set = isUsage ? file.Take(e[0].Reference()) : entity;  // layers, name
    if (!set) return;
    MaterialLayerSetUsage_s usage;
    usage.name = (*set)[1].Text();
    if (isUsage) {
        const std::string_view axis = e[1].Enum();
        usage.direction = axis == "AXIS2" ? 2 : axis == "AXIS3" ? 3 : 1;
        usage.sense = e[2].Enum() == "NEGATIVE" ? 1 : 2;
        usage.offset = e[3].Real() * GetUnit("LENGTHUNIT") * 1000;
    }
    for (const Value_s& one : (*set)[0].List()) {
        const auto layer = file.Take(one.Reference());  // material, thickness, ventilated
        // Layers after the sixteenth are dropped, and so are those that can't be read, which don't
        // count towards the 16.
        if (!layer || usage.layers.size() == 16) continue;
        const int material = (*layer)[0].Reference();
        const std::string_view ventilated = (*layer)[2].Enum();
        // Thickness goes to millimetres like the offset: 0.2 in a file in metres gives 200. For
        // ventilation 2 is yes, 1 is no, and 0 covers unknown or not given.
        usage.layers.push_back({(*layer)[1].Real() * GetUnit("LENGTHUNIT") * 1000,
                                ventilated == "T"   ? 2
                                : ventilated == "F" ? 1
                                                    : 0,
                                nameOf(material), materialColour(material)});
    }
    row.layers = std::move(usage);
}

// Takes the id beside the entity because the relations are keyed by it. It isn't const, as it may
// add to content.sets and to the remembered sets and owners.
Row_s IfcAttributes_c::RowOf(int id, const Entity_s& e) {
    Row_s row;
    row.product = ownerOf(e[1].Reference());
    row.product->name = e[2].Text();
    row.product->description = e[3].Text();
    row.product->objectType = e[4].Text();
    if (const auto sets = setsOf.find(id); sets != setsOf.end())
        for (const int one : sets->second)
            if (const int set = setOf(one); set >= 0) row.sets.push_back(set);
    if (const auto material = materialOf.find(id); material != materialOf.end()) addMaterial(material->second, row);
    return row;
}

// Accepts a surface style directly or wrapped in a style assignment. An assignment is opened at
// depth 0 only, so assignments that contain each other end after one step.
std::optional<Colour_s> IfcAttributes_c::styleOf(const Value_s& style, int depth) const {
    const auto entity = file.Take(style.Reference());
    if (!entity) return std::nullopt;
    const Entity_s& e = *entity;
    if (e.type == "IFCPRESENTATIONSTYLEASSIGNMENT" && depth == 0)
        for (const Value_s& one : e[0].List())
            if (const auto colour = styleOf(one, depth + 1)) return colour;
    if (e.type != "IFCSURFACESTYLE") return std::nullopt;  // Name, Side, Styles
    // The first entry with an RGB colour decides; entries without one are passed over.
    for (const Value_s& one : e[2].List()) {
        const auto shading = file.Take(one.Reference());
        if (!shading || !shading->type.starts_with("IFCSURFACESTYLE")) continue;
        const auto rgb = file.Take((*shading)[0].Reference());  // Name, Red, Green, Blue
        if (!rgb || rgb->type != "IFCCOLOURRGB") continue;
        // Clamping comes before the conversion because a value outside 0 to 1 would not fit into a
        // byte. 0.5 gives 127.5, rounded to 128. The file holds transparency, so alpha is its
        // complement: 0.25 gives 0.75 * 255, rounded to 191.
        const auto byte = [](double part) { return static_cast<uint8_t>(std::lround(std::clamp(part, 0.0, 1.0) * 255)); };
        return Colour_s{byte((*rgb)[1].Real()), byte((*rgb)[2].Real()), byte((*rgb)[3].Real()), byte(1 - (*shading)[1].Real()),
                        e[1].Enum() == "BOTH"};
    }
    return std::nullopt;
}

// Looks from the most specific to the most general: the style of the item, the style of the
// product's material, then the first coloured material within a list or layer set. isFound must
// point to a bool, as it is written in each case; if it ends as false, the colour returned is just
// the default.
Colour_s IfcAttributes_c::ColourOf(int item, int product, bool* isFound) const {
    *isFound = true;
    if (const auto style = styles.find(item); style != styles.end()) return style->second;
    if (const auto material = materialOf.find(product); material != materialOf.end()) {
        if (const auto style = materialStyles.find(material->second); style != materialStyles.end()) return style->second;
        // The row is a scratch one: addMaterial already knows how to walk lists, profiles and
        // layers, and only the colours it finds are used.
        Row_s row;
        addMaterial(material->second, row);
        std::optional<Rgba_t> rgba = row.material ? row.material->colour : std::nullopt;
        if (row.layers)
            for (const MaterialLayer_s& layer : row.layers->layers)
                if (!rgba) rgba = layer.colour;
        // Rgba_t carries four channels, so the flag for both sides that styleOf sets keeps its
        // default on this path.
        if (rgba) return {(*rgba)[0], (*rgba)[1], (*rgba)[2], (*rgba)[3]};
    }
    *isFound = false;
    return Colour_s();
}

// Turns an upper-case type name into its mixed-case spelling, so IFCWALLSTANDARDCASE becomes
// IfcWallStandardCase from Ifc, Wall, Standard and Case. A name with a part not in the list gets a
// simpler spelling. A new type needs its words added here.
const std::string& IfcName(std::string_view upper) {
    // The words that names of products are made of, the longer ones first where one begins with another.
    static constexpr std::string_view words[] = {
        "Ifc",        "Reinforcing", "Reinforced",     "Reinforcement", "Distribution", "Structural",
        "Standard",   "Elemented",   "Element",        "Electrical",    "Electric",     "Evaporative",
        "Evaporator", "Condenser",   "Communications", "Compressor",    "Component",    "Cooling",
        "Cooled",     "Controller",  "Control",        "Conversion",    "Connection",   "Construction",
        "Covering",   "Column",      "Curtain",        "Curve",         "Coil",         "Chimney",
        "Chiller",    "Chamber",     "Chamfer",        "Cable",         "Carrier",      "Segment",
        "Case",       "Civil",       "Course",         "Civil",         "Building",     "Burner",
        "Boiler",     "Beam",        "Bearing",        "Bridge",        "Board",        "Bar",
        "Actuator",   "Action",      "Activity",       "Air",           "Alarm",        "Annotation",
        "Anchor",     "Appliance",   "Assembly",       "Audio",         "Visual",       "Terminal",
        "Box",        "To",          "Heat",           "Recovery",      "Damper",       "Discrete",
        "Accessory",  "Door",        "Duct",           "Fitting",       "Silencer",     "Edge",
        "Energy",     "Engine",      "Equipment",      "External",      "Spatial",      "Exchanger",
        "Fan",        "Fastener",    "Feature",        "Addition",      "Subtraction",  "Filter",
        "Fire",       "Suppression", "Flight",         "Flow",          "Instrument",   "Meter",
        "Moving",     "Storage",     "Device",         "Treatment",     "Footing",      "Furnishing",
        "Furniture",  "Generator",   "Geographic",     "Geotechnical",  "Grid",         "Group",
        "Humidifier", "Interceptor", "Junction",       "Kerb",          "Lamp",         "Light",
        "Fixture",    "Linear",      "Mechanical",     "Medical",       "Member",       "Mesh",
        "Motor",      "Navigation",  "Opening",        "Outlet",        "Part",         "Pavement",
        "Pile",       "Pipe",        "Planar",         "Plate",         "Point",        "Port",
        "Project",    "Projection",  "Protective",     "Tripping",      "Unit",         "Proxy",
        "Pump",       "Railing",     "Railway",        "Rail",          "Ramp",         "Reaction",
        "Road",       "Rounded",     "Roof",           "Sanitary",      "Sensor",       "Shading",
        "Sign",       "Signal",      "Site",           "Slab",          "Solar",        "Space",
        "Heater",     "Stack",       "Stair",          "Storey",        "Surface",      "Switching",
        "System",     "Tank",        "Tendon",         "Conduit",       "Track",        "Transformer",
        "Transport",  "Tube",        "Bundle",         "Unitary",       "Valve",        "Vibration",
        "Isolator",   "Virtual",     "Voiding",        "Wall",          "Waste",        "Window",
        "Zone",       "Facility",    "Common",         "Marine",        "Earthworks",   "Fill",
        "Cut",        "Product",     "Object",         "Vehicle",       "Varying",      "Item",
        "Panel",      "Time"};
    // Each thread has its own map, so no lock is needed. The returned reference points into it and
    // stays valid while the map grows, but not beyond the end of the thread.
    static thread_local std::map<std::string, std::string, std::less<>> names;
    if (const auto found = names.find(upper); found != names.end()) return found->second;

    // The fewest words that the name is made of
    const size_t n = std::min(upper.size(), longestName);
    // cost[i] is the fewest words that make up the first i letters, and last[i] the final one of
    // them. 1000 marks a position that no words reach; real costs stay far below it, as each word
    // takes at least one letter.
    std::vector<int> cost(n + 1, 1000);
    std::vector<std::string_view> last(n + 1);
    cost[0] = 0;
    for (size_t at = 0; at < n; ++at)
        for (const std::string_view word : words)
            if (cost[at] < 1000 && tools::AsciiUpper(word) == upper.substr(at, word.size()) && cost[at] + 1 < cost[at + word.size()]) {
                cost[at + word.size()] = cost[at] + 1;
                last[at + word.size()] = word;
            }
    std::string name;
    if (cost[n] < 1000) {
        // Walks back from the end by the length of each last word, which is why the words are put
        // in front. An empty name skips the loop and stays empty.
        for (size_t at = n; at; at -= last[at].size()) name = std::string(last[at]) + name;
    } else {  // an unknown word behind "Ifc"
        for (size_t i = 0; i < n; ++i)
            name += i == 0 || i == 3 ? upper[i] : static_cast<char>(upper[i] >= 'A' && upper[i] <= 'Z' ? upper[i] + 32 : upper[i]);
    }
    return names.emplace(upper, std::move(name)).first->second;
}

}  // namespace Intakor
