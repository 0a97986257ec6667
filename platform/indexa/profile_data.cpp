// Dimensions, properties and outlines of a profile text.

#include <algorithm>
#include <array>
#include <cmath>

#include "indexa/multi_section.h"
#include "indexa/state.h"

namespace catalogs {

namespace {

// With an area in mm² and a length of 1000 mm this gives kilograms per metre: 1000 mm² * 1000 *
// 7850e-9 = 7.85.
constexpr double steel = 7850e-9;  // kg/mm³

// Turns whatever a property holds into a double: true becomes 1, false 0, and text goes through
// expression::Number.
double asNumber(const Value_t& value) {
    return std::visit(
        [](const auto& v) -> double {
            // This must be if constexpr: the lambda is compiled once for each alternative, and a
            // plain if would also compile the last return for a string, which has no conversion to
            // double.
            if constexpr (std::is_same_v<std::decay_t<decltype(v)>, std::string>)
                return expression::Number(v);
            else
                return v;
        },
        value);
}

// The symbols of a family for one cross section.
class SectionSymbols_c : public expression::Names_i {
public:
    // Only a reference and a pointer are kept, so the profile and its section must outlive this
    // object.
    SectionSymbols_c(const Resolved_s& profile, const pdbCrossSection_c* section, double place)
        : profile(profile), section(section), place(place) {}
    // The first match wins, in this order: the place, what the profile text gave, the defaults of
    // the definition, then the properties of the family. A symbol named x is therefore hidden by
    // the place along the part.
    std::optional<expression::Value_t> Get(const std::string& name) override {
        if (name == "x") return place;
        for (const auto& [symbol, value] : profile.symbols)
            if (symbol == name) return value;
        // Reached only when the profile text gave no value for the symbol, so these are the
        // defaults.
        if (profile.definition)
            for (const ClbSymbol_s& symbol : profile.definition->item.symbols)
                if (symbol.symbol == name) return symbol.value;
        // A section brings its own family, since the sections of one item may differ in type;
        // without a section the family of the whole profile applies.
        const Family_s* family = section ? FindFamily(section->type, section->subType) : profile.family;
        if (!family) return {};
        for (const FamilyProperty_s& property : family->properties)
            if (property.symbol == name) {
                // Formulas use the short symbol, but a section stores its values under the
                // property's name, so the lookup changes key here. What isn't stored gets the
                // family's default.
                const Value_t* value = section ? section->Find(property.name) : nullptr;
                return value ? asNumber(*value) : property.value;
            }
        // An empty result means the name is unknown, which differs from a known name with the
        // value 0.
        return {};
    }

private:
    const Resolved_s& profile;
    const pdbCrossSection_c* section;
    double place;
};

// Builds the outline from numbered points: the thousands give the loop, so 1002 belongs to loop 1
// and 2001 to loop 2. An unknown id gives an empty outline, which the callers read as failure.
Outlines_t userCrossSection(int id) {
    const auto& all = TheState().content.crossSections;
    const auto found = all.find(id);
    if (found == all.end()) return {};
    std::map<int, std::vector<CrossSectionPoint>> loops;
    for (const CrossSectionPoint& point : found->second->Points()) loops[point.number / 1000].push_back(point);
    Outlines_t outline;
    for (auto& [number, points] : loops) {
        // The corners are joined in this order, so they are sorted by number and don't depend on
        // how Points() lists them. The map has already put the loops in order.
        std::ranges::sort(points, {}, &CrossSectionPoint::number);
        outline.emplace_back();
        for (const CrossSectionPoint& point : points) {
            OutlinePoint_s p;
            // The point's x and y become y and z, because x of an outline runs along the part and
            // is filled in by GetCrossSections.
            p.y = point.x;
            p.z = point.y;
            p.chamfer = point.chamfer * 10;
            p.chamfer1 = point.chamferX;
            p.chamfer2 = point.chamferY;
            // Only chamfer 2 has a radius, taken from its x size.
            p.radius = point.chamfer == 2 ? point.chamferX : 0;
            outline.back().push_back(p);
        }
    }
    return CleanOutline(outline) ? outline : Outlines_t();
}

// Builds the outline of a definition whose coordinates are formulas, each evaluated with the
// symbols of the profile.
Outlines_t definedOutline(const Definition_s& definition, SectionSymbols_c& symbols) {
    const auto value = [&](const std::string& formula) {
        // An empty formula counts as 0, and angles are in degrees. A formula that can't be parsed
        // gives 0 as well, so the outline may still be built; CleanOutline below decides whether
        // it can be used.
        const auto parsed = expression::Expression_c::Parse(formula.empty() ? "0" : formula, nullptr, expression::Degrees);
        return parsed ? expression::Number(parsed->Evaluate(&symbols)) : 0;
    };
    Outlines_t outline;
    for (const auto& contour : definition.item.contours) {
        outline.emplace_back();
        for (const ClbPoint_s& point : contour) {
            OutlinePoint_s p;
            p.y = value(point.y);
            p.z = value(point.z);
            p.chamfer = point.chamfer * 10;
            p.chamfer1 = value(point.chamferX);
            p.chamfer2 = value(point.chamferY);
            // chamfer1 has just been evaluated and serves as the radius, so this line must stay
            // after it.
            p.radius = point.chamfer == 2 ? p.chamfer1 : 0;
            outline.back().push_back(p);
        }
    }
    return CleanOutline(outline) ? outline : Outlines_t();
}

Outlines_t sketchOutline(const std::string& name, std::span<const ProfileValue_s> values) {
    Outlines_t outline;
    SketchSource_i* sketches = TheState().sketches;
    // The order of the tests matters: the source may be null, GetOutlines has to fill the outline,
    // and only then can CleanOutline work on it. The first failure gives an empty outline.
    return sketches && sketches->GetOutlines(name, values, outline) && CleanOutline(outline) ? outline : Outlines_t();
}

// Picks the way to an outline by the kind of profile. Sketches and items of several sections come
// first, then definitions, user sections and families; an empty outline means there is none.
Outlines_t sectionOutline(const Resolved_s& profile, const pdbCrossSection_c* section, double place) {
    SectionSymbols_c symbols(profile, section, place);
    if (profile.kind == Resolved_s::Sketch) {
        std::vector<ProfileValue_s> values;
        for (const auto& [name, value] : profile.symbols) values.push_back({name, value});
        // The definition is used without a test, so a profile of the kind Sketch must have one.
        return sketchOutline(profile.definition->name, values);
    }
    if (profile.kind == Resolved_s::MultiSection && section) {
        // The number comes from the section's position in the item's vector: the third element
        // lies 2 from the start and gets 3. The pointer must therefore point into this very vector
        // and not at a copy.
        const int number = int(section - profile.item->sections.data()) + 1;
        // For these items the subType of a section is the id of a sketch definition. With no such
        // id the outline stays empty.
        const auto centred = [&](int which) {
            Outlines_t outline;
            for (const auto& [name, definition] : TheState().content.definitions)
                if (definition->id == profile.item->sections[size_t(which) - 1].subType)
                    outline = sketchOutline(name, SketchValues(*profile.item, which, profile.symbols));
            CentreOutline(outline);
            return outline;
        };
        Outlines_t outline = centred(number);
        // The first section is the one the others are placed against, so it is made again,
        // centred, for each later one.
        if (number > 1) PlaceOutline(*profile.item, number, profile.symbols, centred(1), outline);
        return outline;
    }
    if (profile.definition) return definedOutline(*profile.definition, symbols);
    if (section && section->type == pdbUserCrossSection) return userCrossSection(section->subType);
    const Family_s* family = section ? FindFamily(section->type, section->subType) : profile.family;
    return family ? family->shape.Evaluate(symbols) : Outlines_t();
}

// The remainder picks sub types by their last three digits: for type 6, 6002 gives 2 and counts,
// 6001 gives 1 and doesn't. A null family gives false, so callers need no test.
bool changesAlongPart(const Family_s* family) {  // has properties for both ends
    return family && ((family->type == 1 && (family->subType == 1004 || family->subType == 1005)) || family->subType == 8003 ||
                      ((family->type == 6 || family->type == 7 || family->type == 21) && family->subType % 1000 > 1));
}

// The outline between two cross sections, corner by corner; the nearer one when they differ in form.
Outlines_t between(const Outlines_t& a, const Outlines_t& b, double share) {
    bool alike = a.size() == b.size();
    for (size_t i = 0; alike && i < a.size(); ++i) alike = a[i].size() == b[i].size();
    // Exactly halfway, the second outline is taken.
    if (!alike) return share < 0.5 ? a : b;
    // Starting from a copy of the first outline keeps its kind of chamfer, which can't be mixed
    // like a size.
    Outlines_t result = a;
    for (size_t i = 0; i < a.size(); ++i)
        for (size_t k = 0; k < a[i].size(); ++k) {
            const auto mix = [&](double OutlinePoint_s::*member) {
                // With 100 and 200 and a share of 0.25 this gives 75 + 50 = 125.
                result[i][k].*member = a[i][k].*member * (1 - share) + b[i][k].*member * share;
            };
            for (const auto member :
                 {&OutlinePoint_s::y, &OutlinePoint_s::z, &OutlinePoint_s::chamfer1, &OutlinePoint_s::chamfer2, &OutlinePoint_s::radius})
                mix(member);
        }
    return result;
}

// Makes the outline at a place along the part. Without an item the place enters only through the
// symbol x; with one, the neighbouring sections are mixed. Returns false when the outline is
// empty.
bool outlineAt(const Resolved_s& profile, double place, Outlines_t& outline) {
    if (!profile.item) {
        outline = sectionOutline(profile, nullptr, place);
        return !outline.empty();
    }
    // Pointers are sorted and not the sections, because sectionOutline finds a section's number
    // from its address in the item.
    std::vector<const pdbCrossSection_c*> sections;  // along the part
    for (const pdbCrossSection_c& section : profile.item->sections) sections.push_back(&section);
    // Stable, so sections with the same coordinate keep the item's order, and the last of them is
    // the one used from that place on.
    std::ranges::stable_sort(sections, {}, &pdbCrossSection_c::coordinate);
    size_t after = 0;
    while (after < sections.size() && sections[after]->coordinate <= place) ++after;
    // A place ahead of the first section uses the first. The next line reads sections[before], so
    // an item must have at least one section.
    const size_t before = after ? after - 1 : 0;
    outline = sectionOutline(profile, sections[before], place);
    // Mixing needs a section on either side; before the first and beyond the last the outline
    // stays constant. For sections at 0.2 and 0.6, the place 0.3 gives a share of 0.1 / 0.4 =
    // 0.25.
    if (after && after < sections.size()) {
        const double from = sections[before]->coordinate, to = sections[after]->coordinate;
        if (place > from && to > from)
            outline = between(outline, sectionOutline(profile, sections[after], place), (place - from) / (to - from));
    }
    return !outline.empty();
}

// Values and outlines that are asked for again and again.
template <class Value>
class Cache_c {
public:
    template <class Make>
    const Value& Get(const std::string& key, Make make) {
        // Everything is dropped when the state's revision has moved on, since the same key may
        // then mean other sizes, or when more than 4096 entries have piled up. A reference
        // returned earlier dies with this, so callers copy what they need.
        if (revision != TheState().revision || values.size() > 4096) {
            values.clear();
            revision = TheState().revision;
        }
        const auto found = values.find(key);
        // C++17 evaluates make() before values[key], so an exception from it leaves no empty entry
        // behind.
        return found != values.end() ? found->second : values[key] = make();
    }

private:
    uint64_t revision = 0;
    std::unordered_map<std::string, Value> values;
};

// The key uses std::to_string, which writes six decimals, so places that differ only beyond these
// share one entry. A failed outline is cached too, as default values, and analysisValue sorts it
// out by its area.
SectionValues_s sectionValues(const Resolved_s& profile, double place) {
    static Cache_c<SectionValues_s> cache;
    return cache.Get(profile.normal + '@' + std::to_string(place), [&] {
        Outlines_t outline;
        return outlineAt(profile, place, outline) ? ComputeSectionValues(outline) : SectionValues_s();
    });
}

AreaValues_s areaValues(const Resolved_s& profile, double place) {
    static Cache_c<AreaValues_s> cache;
    return cache.Get(profile.normal + '@' + std::to_string(place), [&] {
        Outlines_t outline;
        return outlineAt(profile, place, outline) ? ComputeArea(outline) : AreaValues_s();
    });
}

// Without an item, cross section 2 is the far end at 1 and any other number is the start.
double placeOf(const Resolved_s& profile, int crossSection) {
    if (profile.item) return profile.item->GetCoordinate(crossSection);
    return crossSection == 2 ? 1 : 0;
}

// Cross sections count from 1. Outside the range, or without an item, the result is null, which
// callers take as "use the profile's family". The pointer lives only as long as the profile's
// item.
const pdbCrossSection_c* sectionOf(const Resolved_s& profile, int crossSection) {
    if (!profile.item || crossSection < 1 || crossSection > profile.item->GetCrossSectionCount()) return nullptr;
    return &profile.item->sections[size_t(crossSection) - 1];
}

// By the formulas for thin-walled sections; hollow and solid ones hardly warp.
double warping(const Resolved_s& profile, const pdbCrossSection_c* section, const SectionValues_s& values) {
    SectionSymbols_c symbols(profile, section, 0);
    const auto number = [&](const char* name) {
        const auto value = symbols.Get(name);
        // A symbol the section doesn't know counts as 0.
        return value ? expression::Number(*value) : 0;
    };
    // The sizes run between the middle lines of the plates: h = 200 with t = 10 gives 190, and b =
    // 100 with s = 8 gives 96.
    const double h = number("h") - number("t"), b = number("b") - number("s") / 2, t = number("t"), s = number("s");
    // With momentY = 1e6 and h = 200 this gives 1e6 * 40000 / 4 = 1e10.
    if (profile.type == 1 && (profile.subType == 1001 || profile.subType == 1002)) return values.momentY * h * h / 4;
    // Needs both reduced sizes to be positive, otherwise the result is 0. With b = 100, h = 200, t
    // = s = 10 the last fraction is 7000 / 8000 = 0.875.
    if ((profile.subType == 4001 || profile.subType == 9001) && h > 0 && b > 0)
        return b * b * b * h * h * t / 12 * (3 * b * t + 2 * h * s) / (6 * b * t + h * s);
    return 0;
}

std::optional<double> analysisValue(const Resolved_s& profile, int crossSection, std::string_view property) {
    const SectionValues_s v = sectionValues(profile, placeOf(profile, crossSection));
    // No outline or no area: there is no value at all, so the caller reports failure and not
    // zeros.
    if (v.area <= 0) return {};
    if (property == "CROSS_SECTION_AREA") return v.area;
    if (property == "MOMENT_OF_INERTIA_X") return v.momentX;
    if (property == "MOMENT_OF_INERTIA_Y") return v.momentY;
    if (property == "TORSION_CONSTANT") return v.torsion;
    if (property == "WARPING_CONSTANT") return warping(profile, sectionOf(profile, crossSection), v);
    if (property == "SECTION_MODULUS_X") return v.modulusX;
    if (property == "SECTION_MODULUS_Y") return v.modulusY;
    if (property == "PLASTIC_MODULUS_X") return v.plasticX;
    if (property == "PLASTIC_MODULUS_Y") return v.plasticY;
    if (property == "RADIUS_OF_GYRATION_X") return v.radiusX;
    if (property == "RADIUS_OF_GYRATION_Y") return v.radiusY;
    // Weight of one metre as if made of steel, whatever the part's material: 2000 mm² gives 15.7
    // kg.
    if (property == "WEIGHT_PER_UNIT_LENGTH") return v.area * 1000 * steel;
    // Surface of one metre in mm², the perimeter times 1000 mm.
    if (property == "COVER_AREA") return v.perimeter * 1000;
    return {};
}

// Looks for a value in order of authority: what the section stores, the family's property, a
// symbol given for a definition, and last what can be computed from the outline. Thus a stored
// weight wins over the calculated one.
std::optional<Value_t> propertyValue(const std::string& text, const std::string& property, int crossSection) {
    const auto profile = Resolve(text);
    if (!profile) return {};
    const pdbCrossSection_c* section = sectionOf(*profile, crossSection);
    // An item must have the section asked for. Other profiles know only section 1, and section 2
    // if their family has sizes for both ends.
    if (profile->item ? !section : crossSection != 1 && !(crossSection == 2 && changesAlongPart(profile->family))) return {};
    if (section)
        if (const Value_t* value = section->Find(property)) return *value;
    const Family_s* family = section ? FindFamily(section->type, section->subType) : profile->family;
    if (const FamilyProperty_s* known = family ? family->Find(property) : nullptr) {
        SectionSymbols_c symbols(*profile, section, 0);
        // Dereferencing is allowed because Get searches the same family and must find the symbol
        // there, if not earlier among the values of the profile.
        return expression::Number(*symbols.Get(known->symbol));
    }
    for (const auto& [symbol, value] : profile->symbols)
        if (profile->definition && symbol == property) return value;
    if (const auto value = analysisValue(*profile, crossSection, property)) return *value;
    return {};
}

// Shared by whole-number queries: text and fractions are refused, not rounded, so 9.5 fails while
// 10.0 gives 10 and true gives 1. On failure out keeps its value.
template <class T>
bool takeNumber(const std::optional<Value_t>& value, T& out) {
    if (!value || std::holds_alternative<std::string>(*value)) return false;
    const double number = asNumber(*value);
    if (number != std::floor(number)) return false;
    out = T(number);
    return true;
}

}  // namespace

bool HasRoomForWalls(const Resolved_s& profile) {
    const auto hasRoom = [&](const pdbCrossSection_c* section) {
        const Family_s* const family = section ? FindFamily(section->type, section->subType) : profile.family;
        constexpr int sheets[] = {5, 51, 52};  // their names may leave out the width
        // Profiles without a family pass, as there is no shape to test. The others are tested at
        // both ends, since the place may enter the shape's sizes.
        return !family || std::ranges::find(sheets, family->type) != std::end(sheets) ||
               std::ranges::all_of(std::array{0.0, 1.0}, [&](double place) {
                   SectionSymbols_c symbols(profile, section, place);
                   return family->shape.HasRoomForWalls(symbols);
               });
    };
    // Each section of an item has to pass; one that fails is enough for false.
    return profile.item ? std::ranges::all_of(profile.item->sections, [&](const auto& section) { return hasRoom(&section); })
                        : hasRoom(nullptr);
}

bool ProfileManager_i::GetCrossSections(const std::string& text, double place, int accuracy, double length, Outlines_t& outline) {
    const auto profile = Resolve(text);
    // Written as a negated range so that NaN, which fails both comparisons, is refused too.
    if (!profile || !(place >= 0 && place <= 1)) return false;
    static Cache_c<Outlines_t> cache;
    const Outlines_t& found = cache.Get(profile->normal + '@' + std::to_string(place) + '/' + std::to_string(accuracy), [&] {
        Outlines_t made;
        if (!outlineAt(*profile, place, made)) return Outlines_t();
        if (profile->kind != Resolved_s::MultiSection) CentreOutline(made);  // its sections stand where they were placed
        // Accuracy 0 keeps the chamfers. Any other number replaces them, with 0.01 when positive
        // and 0.1 when negative.
        return accuracy ? WithoutChamfers(made, accuracy > 0 ? 0.01 : 0.1) : made;
    });
    if (found.empty()) return false;
    // The cached outline is copied before x is set, because the length isn't part of the key and
    // another call may bring a different one.
    outline = found;
    // Place 0.5 with a length of 6000 gives x = 3000; with no positive length x is the place
    // itself, 0.5.
    for (auto& loop : outline)
        for (OutlinePoint_s& p : loop) p.x = place * (length > 0 ? length : 1);
    return true;
}

bool ProfileManager_i::GetCrossSectionLocations(const std::string& text, std::vector<double>& places) {
    const auto profile = Resolve(text);
    if (!profile) return false;
    places.clear();
    if (profile->item)
        for (const pdbCrossSection_c& section : profile->item->sections) places.push_back(section.coordinate);
    std::ranges::sort(places);
    // A single section says nothing about change, so its own coordinate is replaced: by 0 and 1 if
    // the family has two ends, else by 0.
    if (places.size() < 2) places = changesAlongPart(profile->family) ? std::vector<double>{0, 1} : std::vector<double>{0};
    return true;
}

// Any end but 0 means the far one. A text that can't be resolved gives 0.
double ProfileManager_i::GetCrossSectionArea(const std::string& text, int end) {
    const auto profile = Resolve(text);
    return profile ? areaValues(*profile, end ? 1 : 0).area : 0;
}

// Fills the numbered fields from the first cross section at the start of the part. On an unknown
// profile it returns false before data is reset.
bool ProfileManager_i::GetProfileData(const std::string& text, ProfileData_s& data) {
    const auto profile = Resolve(text);
    if (!profile) return false;
    const pdbCrossSection_c* section = sectionOf(*profile, 1);
    SectionSymbols_c symbols(*profile, section, 0);
    const auto number = [&](const char* property) -> double {
        const Family_s* family = section ? FindFamily(section->type, section->subType) : profile->family;
        const FamilyProperty_s* known = family ? family->Find(property) : nullptr;
        return known ? expression::Number(*symbols.Get(known->symbol)) : 0;
    };
    // Families name similar sizes differently, so the names are tried in order and the first one
    // that isn't 0 wins. A size of 0 therefore counts as absent.
    const auto first = [&](std::initializer_list<const char*> properties) -> double {
        for (const char* property : properties)
            if (const double value = number(property); value != 0) return value;
        return 0;
    };

    data = {};
    data.type = profile->type;
    double* v = data.v;
    v[0] = 1000;
    if (profile->type == 5 || profile->type == 51 || profile->type == 52) {
        v[1] = number("HEIGHT");
        v[2] = number("WIDTH");
    } else {
        v[1] = first({"HEIGHT", "HEIGHT_1", "DIAMETER", "DIAMETER_1", "MAJOR_AXIS_LENGTH_1"});
        v[2] = first({"WIDTH", "WIDTH_1", "FLANGE_WIDTH_1", "DIAMETER", "DIAMETER_1", "MINOR_AXIS_LENGTH_1"});
        if (profile->subType == 8001) v[2] = v[1];
        v[4] = first({"FLANGE_THICKNESS", "FLANGE_THICKNESS_1", "PLATE_THICKNESS"});
        v[3] = first({"WEB_THICKNESS", "FLANGE_THICKNESS_1", "PLATE_THICKNESS"});
        v[5] = first({"ROUNDING_RADIUS_1", "ROUNDING_RADIUS"});
        if (changesAlongPart(profile->family)) {
            // The sizes of the far end; a family that changes only one of them gets the other from
            // the start.
            v[6] = first({"HEIGHT_2", "DIAMETER_2", "MAJOR_AXIS_LENGTH_2", "HEIGHT"});
            v[7] = first({"WIDTH_2", "DIAMETER_2", "MINOR_AXIS_LENGTH_2", "WIDTH", "FLANGE_WIDTH_1"});
        }
        v[8] = number("ROUNDING_RADIUS_2");
        v[9] = number("FLANGE_THICKNESS_2");
        v[10] = number("FLANGE_SLOPE");
    }
    const AreaValues_s values = areaValues(*profile, 0);
    if (!v[1] && !v[2]) {  // user-defined sections have extents only
        Outlines_t outline;
        geometry::Extrema_c box;
        // Only the first loop is measured, at the start of the part. A true result means that it
        // exists.
        if (GetCrossSections(text, 0, 1, 1, outline))
            for (const OutlinePoint_s& p : outline[0]) box.Add(Vector_c{0, p.y, p.z});
        if (!box.IsEmpty()) {
            v[1] = box.max.z - box.min.z;
            v[2] = box.max.y - box.min.y;
        }
    }
    const auto measured = [&](const char* property, double calculated) {  // by the mill, if somebody has typed it
        const Value_t* found = section ? section->Find(property) : nullptr;
        const double value = found ? asNumber(*found) : 0;
        // A stored value is kept within a factor of ten of the calculated one. With 15.7
        // calculated, 15 stays, while 15000 is replaced, and so is the 0 of a missing value, which
        // is below 1.57.
        const bool isOfOtherUnits =
            calculated > 0 && (value < calculated / 10 || value > calculated * 10);  // as files of others may have it
        return isOfOtherUnits ? calculated : value;
    };
    v[11] = values.area;
    // From mm² to m² for each metre: a perimeter of 1000 mm gives 1.
    v[12] = measured("COVER_AREA", values.perimeter * 1000) / 1e6;
    v[13] = measured("WEIGHT_PER_UNIT_LENGTH", values.area * 1000 * steel);
    return true;
}

bool ProfileManager_i::GetProfileProperty(const std::string& text, const std::string& property, double& value, int crossSection) {
    const auto found = propertyValue(text, property, crossSection);
    // Text is refused, but a bool passes and is given as 1 or 0.
    if (!found || std::holds_alternative<std::string>(*found)) return false;
    value = asNumber(*found);
    return true;
}

bool ProfileManager_i::GetProfileProperty(const std::string& text, const std::string& property, int& value, int crossSection) {
    return takeNumber(propertyValue(text, property, crossSection), value);
}

bool ProfileManager_i::GetProfileProperty(const std::string& text, const std::string& property, bool& value, int crossSection) {
    const auto found = propertyValue(text, property, crossSection);
    // Only a real bool counts here; the number 1 isn't accepted as true.
    if (!found || !std::holds_alternative<bool>(*found)) return false;
    value = std::get<bool>(*found);
    return true;
}

bool ProfileManager_i::GetProfileProperty(const std::string& text, const std::string& property, std::string& value, int crossSection) {
    const auto found = propertyValue(text, property, crossSection);
    if (!found || !std::holds_alternative<std::string>(*found)) return false;
    value = std::get<std::string>(*found);
    return true;
}

// The kind selects the list: 0 for sizes, 1 for computed values, 2 for properties defined by the
// user. Another kind gives an empty list and still true.
bool ProfileManager_i::GetProfileProperties(int kind, const std::string& text, int crossSection, std::vector<pdbProfileParameter_t>& list) {
    const auto profile = Resolve(text);
    if (!profile) return false;
    std::vector<pdbProfileParameter_t> found;
    const auto add = [&](const std::string& name, const std::string& label, const std::string& symbol, int quantity) {
        const auto value = propertyValue(text, name, crossSection);
        // For items, a user's property without a value is listed with 0 and no text; elsewhere it
        // is left out.
        const bool mayBeEmpty = kind == 2 && profile->item;  // what the user defined waits for its value
        if (!value && !mayBeEmpty) return;
        pdbProfileParameter_t parameter{name, label, symbol, quantity, 0, {}};
        if (const std::string* words = value ? std::get_if<std::string>(&*value) : nullptr)
            parameter.text = *words;
        else if (value)
            parameter.value = asNumber(*value);
        found.push_back(parameter);
    };
    const pdbCrossSection_c* section = sectionOf(*profile, crossSection);
    const Family_s* family = section ? FindFamily(section->type, section->subType) : profile->family;
    if (kind == 0) {
        if (family)
            for (const FamilyProperty_s& property : family->properties) {
                const PropertyInfo_s* info = FindPropertyInfo(property.name);
                add(property.name, info ? info->label : property.name, property.symbol, info ? info->kind : 10);
            }
        if (profile->definition)
            for (const ClbSymbol_s& symbol : profile->definition->item.symbols)
                add(symbol.symbol, symbol.label, symbol.symbol, symbol.quantityType);
    } else if (kind == 1) {
        for (const char* name : {"CROSS_SECTION_AREA", "MOMENT_OF_INERTIA_X", "MOMENT_OF_INERTIA_Y", "TORSION_CONSTANT", "WARPING_CONSTANT",
                                 "SECTION_MODULUS_X", "SECTION_MODULUS_Y", "PLASTIC_MODULUS_X", "PLASTIC_MODULUS_Y", "RADIUS_OF_GYRATION_X",
                                 "RADIUS_OF_GYRATION_Y", "WEIGHT_PER_UNIT_LENGTH", "COVER_AREA"})
            if (const PropertyInfo_s* info = FindPropertyInfo(name)) add(name, info->label, "", info->kind);
    } else if (kind == 2) {
        // Sorts a copy, so the order in the state stays as it is.
        std::vector<PropertyDefinition> definitions = TheState().content.properties;
        std::ranges::sort(definitions, [](const PropertyDefinition& a, const PropertyDefinition& b) {
            return a.orderNumber != b.orderNumber ? a.orderNumber < b.orderNumber : tools::NaturalLess(a.name, b.name);
        });
        // A profileType of -1 stands for all types.
        for (const PropertyDefinition& d : definitions)
            if (d.profileType == -1 || d.profileType == profile->type) add(d.name, d.label, d.symbol, d.quantityType);
    }
    // The caller's list is replaced only here, so it is unchanged after a false result.
    list = std::move(found);
    return true;
}

// Gives the values a new profile starts with. Definitions are found by id and use their symbols'
// values; if no id matches, the family decides, and without one the list stays untouched.
bool ProfileManager_i::GetDefaultProperties(int type, int subType, std::vector<pdbProfileParameter_t>& list) {
    const Family_s* family = FindFamily(type, subType);
    if (type == pdbDefinedProfile) {
        for (const auto& [name, definition] : TheState().content.definitions) {
            if (definition->id != subType) continue;
            list.clear();
            for (const ClbSymbol_s& symbol : definition->item.symbols)
                list.push_back({symbol.symbol, symbol.label, symbol.symbol, symbol.quantityType, symbol.value, {}});
            return true;
        }
    }
    if (!family) return false;
    list.clear();
    for (const FamilyProperty_s& property : family->properties) {
        const PropertyInfo_s* info = FindPropertyInfo(property.name);
        list.push_back(
            {property.name, info ? info->label : property.name, property.symbol, info ? info->kind : 10, ValueOfNewProfile(property), {}});
    }
    return true;
}

// Families come from the fixed table, user sections and definitions from the current state, so the
// list for those two types changes with the catalog. An unknown type gives an empty list.
std::vector<SubType_s> ProfileManager_i::GetSubTypes(int type) {
    std::vector<SubType_s> found;
    for (const Family_s& family : Families())
        if (family.type == type) found.push_back({family.subType, family.label, std::to_string(family.subType), LabelText(family.label)});
    if (type == pdbUserCrossSection)
        for (const auto& [id, section] : TheState().content.crossSections)
            found.push_back({id, section->GetName(), section->GetName(), section->GetName()});
    if (type == pdbDefinedProfile)
        for (const auto& [name, definition] : TheState().content.definitions) found.push_back({definition->id, name, name, name});
    return found;
}

std::string ProfileManager_i::GetSubTypeBitmap(int type, int subType) {
    if (type == pdbUserCrossSection) return "prtyp_user_defined";
    if (type == pdbDefinedProfile) return "prtyp_component";
    // The name follows from the number, 8001 giving prtyp_8001, but only for a known family;
    // otherwise it is empty.
    return FindFamily(type, subType) ? "prtyp_" + std::to_string(subType) : "";
}

std::string ProfileManager_i::GetSubTypeDescription(int type, int subType) {
    // Searches the same list as the one shown for the type, so user sections and definitions are
    // described by their names.
    for (const SubType_s& entry : GetSubTypes(type))
        if (entry.id == subType) return entry.text;
    return "";
}

}  // namespace catalogs
