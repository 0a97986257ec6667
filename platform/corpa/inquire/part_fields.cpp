/*
 * Answers questions put by name, such as LENGTH or WEIGHT_NET, about parts, assemblies and cast
 * units. Three constant tables pair names with functions that take an Asked_s and return an
 * Answer_t, where nullopt means there is no answer. The content objects near the end join each
 * table with a function for names outside it; that function tries Figure or hands the question to
 * the content of another kind. Part, assembly and cast unit share the helpers for sizes, weights,
 * areas and volumes, most of which work on a list of ids, so a part is asked as a list of one.
 * PositionCode works apart from the tables: it reads the grid planes from the database and names
 * the place of a box by them.
 */
#include <cmath>

#include "corpa/inquire/fields.h"
#include "corpa/inquire/figures.h"
#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "corpa/model/position_index.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"
#include "corpa/records/rebar.h"
#include "corpa/records/sketch.h"
#include "fundora/common.h"
#include "fundora/text.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "indexa/bolts.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "voluma/query_interface.h"

namespace model::inquire {

using namespace objects;

namespace {

Model_i& model() { return *Model_i::Get(); }
const db_part_s& part(const Asked_s& asked) { return as<db_part_s>(asked); }
const db_assembly_s& assembly(const Asked_s& asked) { return as<db_assembly_s>(asked); }

// ---- Names

std::string rounded(double value, int most) {
    std::string text = tools::FormatText("%.*f", most, value);
    // Zeros are stripped only when there is a point. With most at 0 the text 100 has none and
    // would otherwise shrink to 1.
    if (text.find('.') != text.npos) text.erase(text.find_last_not_of("0") + 1);
    // 12.00 has become "12." by now, so the bare point has to go as well.
    if (text.ends_with('.')) text.pop_back();
    return text;
}

// Dimensions inside a profile name with at most so many decimals, unless that tells of another size: a sheet of 1.25 is not one of 1.3.
std::string withDecimals(const std::string& text, int most) {
    // Copies the text run by run and rewrites a number only where a fraction follows. With one
    // decimal 12.504 becomes 12.5, since the difference of 0.004 is within a thousandth of the
    // value. 1.25 stays as written, because 0.05 is far more than 0.00125.
    std::string result;
    for (size_t i = 0; i < text.size();) {
        // The end of the run of digits that begins at i, or i itself when no digit stands there.
        const size_t digits = std::min(text.find_first_not_of("0123456789", i), text.size());
        // Takes at least one character, so a letter or a star is copied too and the loop moves on.
        result.append(text, i, std::max<size_t>(digits - i, 1));
        // A point counts as decimal only with a digit on both sides of it; any other point is
        // copied like a letter.
        const bool fraction =
            digits > i && digits + 1 < text.size() && text[digits] == '.' && std::isdigit(static_cast<unsigned char>(text[digits + 1]));
        i = std::max(digits, i + 1);
        if (!fraction) continue;
        const size_t end = std::min(text.find_first_not_of("0123456789", digits + 1), text.size());
        // The whole digits are already in the result, so this steps back to the first of them. If
        // the result is nothing but digits, npos + 1 wraps round to 0, which is the right start.
        const size_t start = result.find_last_not_of("0123456789") + 1;
        const std::string written = result.substr(start) + text.substr(digits, end - digits);
        const double value = std::atof(written.c_str());
        const std::string number = rounded(value, most);
        // Replaces the whole digits together with the fraction, because rounding may change them:
        // 9.999 with two decimals becomes 10.
        result = result.substr(0, start) + (std::abs(std::atof(number.c_str()) - value) <= value / 1000 ? number : written);
        i = end;
    }
    return result;
}

// The points join the box after they are turned into the given system, so its extents run along
// the plate's own axes and not along the global ones.
geometry::Extrema_c boxOfOutline(const db_part_s& plate, const geoTransformation_t& system) {  // with its corners as they are cut
    std::vector<geometry::Corner_s> corners;
    for (const db_corner_s& corner : plate.contour) corners.push_back({corner.p, corner.chamfer, corner.x, corner.y});
    geometry::Extrema_c box;
    for (const geometry::ChamferedPoint_s& point : geometry::ApplyChamfers(corners, true, 0.001))
        box.Add(geometry::TransformPoint(system.toLocal, point.p));
    return box;
}

// Sides of a contour plate in its plane, the longer one first. Net: when all cuts are made; else as fittings and cuts with lines leave it.
std::pair<double, double> sidesOf(int id, const db_part_s& plate, int kind = USUAL) {
    // Decides whether an object that refers to the plate can change the sides asked for.
    // DB_ANTIMATERIAL counts for NET alone.
    const auto isCutting = [kind](int other) {
        const int type = typeOf(other);
        return type == DB_CUT || type == DB_FITTING || (kind == NET && type == DB_ANTIMATERIAL);
    };
    PlateFrame_s frame;
    // Without a frame both sides are 0, so a caller that divides by a side has to test it first,
    // as partWeight does.
    if (!LayPlate(plate, frame)) return {};
    const geoTransformation_t system = geometry::CoordinateSystem(frame.origin, frame.x, frame.y);
    geometry::Extrema_c box = boxOfOutline(plate, system);
    // A solid is made only when something cuts the plate; otherwise the outline already gives the
    // sides.
    if (std::ranges::any_of(db().Referrers(id), isCutting)) {
        // The mode is not an argument of sol_create, so it has to be set up before that call.
        const solids::SolidMode mode(kind == NET ? solids::ModeUsual : ModeToLength | solids::ModeCornerChamfers);
        if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id, 0)) {
            // The outline's box is thrown away only once there is a solid. If none can be made,
            // the sides of the uncut outline are the answer.
            box = {};
            for (const Vector_c& p : solid->vertices) box.Add(geometry::TransformPoint(system.toLocal, p));
        }
    }
    // z is left out, since across the plane of the plate lies its thickness.
    const double a = box.max.x - box.min.x, b = box.max.y - box.min.y;
    return {std::max(a, b), std::min(a, b)};
}

std::string profileName(const Asked_s& asked) {
    std::string name = part(asked).profile;
    // For an item the profile text holds the number of a shape in the library database. A number
    // without a shape there gives an empty name.
    if (isItem(part(asked))) {
        const auto* shape = store::Db(store::DB_LIBRARY).Get<db_shape_s>(std::atoi(name.c_str()));
        return shape ? shape->name : "";
    }
    ::catalogs::ProfileManager_i* const profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    // Negative decimals mean that the name stays as written. Names the library knows are never
    // shortened, and without a profile manager no name counts as known.
    if (asked.options.decimals >= 0 && !(profiles && profiles->IsLibraryProfile(name))) name = withDecimals(name, asked.options.decimals);
    // A name that has a star already is left alone. PL10 on a plate with a shorter side of 200
    // becomes PL10*200.
    if (asked.options.designation && isPlate(part(asked)) && name.find('*') == std::string::npos) {  // by thickness and width
        // Two decimals are both the default and the upper limit for the width, whatever the
        // options ask for.
        const int decimals = asked.options.decimals < 0 ? 2 : std::min(asked.options.decimals, 2);
        // Rounding to thousandths comes before printing. Widths of 99.99499999 and 99.99500001
        // would print as 99.99 and 100 with two decimals; rounded first, both are the same number
        // and give the same text.
        const double width =
            std::round(sidesOf(asked.id, part(asked)).second * 1000) / 1000;  // equal plates are called the same, however they lie
        name += "*" + rounded(width, decimals);
    }
    return name;
}

std::string profileType(const db_part_s& record) {  // letters of the NC standard. An item has none: its profile is the number of its shape
    if (isItem(record)) return {};
    // Plates share this letter with section types 5, 51 and 52 below. assemblyWeight picks its
    // plates by the letter, so it counts those sections with them.
    if (isPlate(record)) return "B";
    switch (GetProfileSize(record.profile).type) {
        case 1: return "I";
        case 2: return "L";
        case 4:
        case 9: return "U";
        case 5:
        case 51:
        case 52: return "B";
        case 6: return "RU";
        case 7: return "RO";
        case 8: return "M";
        case 10: return "T";
        case 16: return "C";
        default: return "SO";
    }
}

Answer_t profileAttribute(const Asked_s& asked) {
    ::catalogs::ProfileManager_i* profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    // Takes what follows the first point of the question. If there is none, npos + 1 is 0 and the
    // whole name is used.
    const std::string name(asked.name.substr(asked.name.find('.') + 1));
    if (!profiles || isItem(part(asked))) return std::nullopt;
    // The catalog is asked once for each type of value, and the first type it answers decides the
    // type of the answer: number, then whole number, then text.
    if (double number = 0; profiles->GetProfileProperty(part(asked).profile, name, number)) return number;
    if (int whole = 0; profiles->GetProfileProperty(part(asked).profile, name, whole)) return int32_t(whole);
    if (std::string text; profiles->GetProfileProperty(part(asked).profile, name, text)) return text;
    return std::nullopt;
}

Answer_t materialAttribute(const Asked_s& asked) {
    auto* materials = ::catalogs::MaterialCatalog_i::Get();
    const std::string name(asked.name.substr(asked.name.find('.') + 1)), &material = part(asked).material;
    // Works like profileAttribute with one more step for flags, which are answered as one of two
    // fixed texts.
    if (double number = 0; materials->GetProperty(material, name, number)) return number;
    if (int whole = 0; materials->GetProperty(material, name, whole)) return int32_t(whole);
    if (bool flag = false; materials->GetProperty(material, name, flag)) return std::string(flag ? "albl_Yes" : "albl_No");
    if (std::string text; materials->GetProperty(material, name, text)) return text;
    return std::nullopt;
}

std::string materialType(const std::string& material) {
    // The place in the list is the catalog's type number, so the order must not change. concreteOf
    // relies on the same numbering when it takes 2 for concrete. Type 0, a number beyond the list
    // and a failed lookup give an empty text.
    static constexpr const char* names[] = {"", "STEEL", "CONCRETE", "REBAR", "MESH", "TIMBER", "MISCELLANEOUS"};
    int type = 0;
    return ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(material, type) && type > 0 && type < int(std::size(names)) ? names[type]
                                                                                                                             : "";
}

// ---- Sizes

Answer_t sectionValue(const Asked_s& asked, int which) {
    ::catalogs::ProfileManager_i* profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    ::catalogs::ProfileData_s data;
    // Items are refused before the lookup, because their profile text is a shape number and not
    // the name of a section.
    if (!profiles || isItem(part(asked)) || !profiles->GetProfileData(part(asked).profile, data)) return std::nullopt;
    // The index is not checked. The callers use 1 for the height, 2 for the flange width, 3 for
    // the web thickness, 4 for the upper flange and 9 for the lower one.
    return data.v[which];
}

Answer_t upperFlange(const Asked_s& asked) { return sectionValue(asked, 4); }
Answer_t lowerFlange(const Asked_s& asked) {
    // A lower flange of zero means that the section gives no separate value, so the upper
    // thickness serves for both.
    const Answer_t second = sectionValue(asked, 9);
    return second && std::get<double>(*second) > 0 ? second : sectionValue(asked, 4);
}
Answer_t flangeWidth(const Asked_s& asked) { return sectionValue(asked, 2); }

Answer_t length(const Asked_s& asked, unsigned mode) {
    // For a plate the mode only chooses between net and usual sides, and the length is the longer
    // side.
    if (isPlate(part(asked))) return sidesOf(asked.id, part(asked), mode == solids::ModeUsual ? NET : USUAL).first;
    // For polybeams and curved parts the model gives the length, and the mode has no influence on
    // it.
    if (isPolybeam(part(asked)) || part(asked).radius != 0) return model().GetLength(asked.id);
    return Along(asked.id, mode);
}
Answer_t usualLength(const Asked_s& asked) { return length(asked, ModeToLength); }

// The axis is a pointer to a member, so one function serves height (y) and width (z). Both are
// measured in the object's own system; if Extent finds nothing, there is no answer.
Answer_t across(const Asked_s& asked, double Vector_c::*axis) {  // of what has no section
    geometry::Extrema_c box;
    return Extent({asked.id}, SystemOf(asked.id), box) ? Answer_t((box.max - box.min).*axis) : std::nullopt;
}

Answer_t webHeight(const Asked_s& asked) {
    const Answer_t height = sectionValue(asked, 1), top = upperFlange(asked), bottom = lowerFlange(asked);
    // Testing the height is enough, since the three values come from the same lookup and are
    // missing together. A height of 300 with flanges of 15 leaves 270.
    return height ? Answer_t(std::get<double>(*height) - std::get<double>(*top) - std::get<double>(*bottom)) : std::nullopt;
}

Answer_t endAngle(const Asked_s& asked, int which) {
    // The first two angles are END1 and END2 about Z, the next two the same ends about Y. The box
    // is filled by the call but not used here.
    double box[6], angle[4];
    // A failed call answers 0.0 and not nullopt. endCode depends on this, as it unpacks the angles
    // without a test.
    return model().GetEndAngles(asked.id, box, angle) ? Answer_t(angle[which]) : Answer_t(0.0);
}
// Fixes the index at compile time, so that the result has the signature the table needs.
template <int Which>
Answer_t endAngle(const Asked_s& asked) {
    return endAngle(asked, Which);
}

Answer_t twist(const Asked_s& asked) {  // from the start to the end
    // Inside this function the local name hides the helper part().
    const db_part_s* part = read<db_part_s>(asked.id);
    return part ? Answer_t(part->warping2 - part->warping1) : std::nullopt;
}

Answer_t endCode(const Asked_s& asked, int end) {  // 0 square, 1 skew in the web, 2 in the flange, 3 both
    // end is 0 or 1. The angle in the web is found at end, the one in the flange at 2 + end; up to
    // 0.01 either way counts as square.
    const bool web = std::abs(std::get<double>(*endAngle(asked, end))) > 0.01,
               flange = std::abs(std::get<double>(*endAngle(asked, 2 + end))) > 0.01;
    // A square web with a skewed flange gives 0 + 2 * 1 = 2.
    return int32_t(web + 2 * flange);
}

template <int End, int Axis, bool InWorkPlane>
Answer_t endPoint(const Asked_s& asked) {
    // End 0 is the start of the part and 1 its end. The template arguments are constants, so each
    // table entry is a function of its own.
    Vector_c p = pointAt(End ? part(asked).end : part(asked).start);
    if (InWorkPlane) p = geometry::ToLocal(p);
    return Axis == 0 ? p.x : Axis == 1 ? p.y : p.z;
}

Answer_t height(const Asked_s& asked) {
    if (isItem(part(asked))) return across(asked, &Vector_c::y);
    // The height of a plate is its shorter side in the plane. It is measured the USUAL way,
    // whereas LENGTH_NET measures the sides as NET.
    return isPlate(part(asked)) ? sidesOf(asked.id, part(asked)).second : GetProfileSize(part(asked).profile).height;
}
Answer_t width(const Asked_s& asked) {
    if (isItem(part(asked))) return across(asked, &Vector_c::z);
    // A plate lies with its thickness across, so that is its width; its two sides are already
    // given as length and height.
    return isPlate(part(asked)) ? GetProfileSize(part(asked).profile).Thickness() : GetProfileSize(part(asked).profile).width;
}

// ---- Weights and areas. `arg` may name the kind: 0 usual, 1 net, 2 gross and further ones

template <class Value>
double surfacing(int id, Value value) {  // of the treatments on a part
    // Calls value with the id of each surfacing that refers to the part. A part without treatment
    // gives 0.
    double sum = 0;
    for (const int treatment : db().Referrers(id, DB_SURFACING)) sum += value(treatment);
    return sum;
}

double partWeight(const Asked_s& asked, int kind) {
    // Kinds 4 and 6 multiply a weight per metre by a length. That fails for items, plates and
    // sections that change along the part, so these are weighed directly.
    if ((kind == 4 || kind == 6) && (isItem(part(asked)) || isPlate(part(asked)) || ChangesAlong(part(asked))))
        return Weight({asked.id}, USUAL);
    // Spreads the weight over the longer side: 50 on a side of 2500 gives 50 / 2500 * 1000 = 20
    // per metre. A side of 0 gives 0 and avoids the division.
    if (kind == 5 && isPlate(part(asked))) {  // its profile has no width
        const double side = sidesOf(asked.id, part(asked)).first;
        return side > 0 ? Weight({asked.id}, USUAL) / side * 1000 : 0;
    }
    switch (kind) {
        // Plates and items have left by now. Kinds 4 and 6 differ only in the length: here it is
        // the raw one, for 6 the usual one.
        case 4: return WeightPerMetre(part(asked)) * std::get<double>(*length(asked, solids::ModeRaw)) / 1000;
        case 5: return isItem(part(asked)) ? 0 : WeightPerMetre(part(asked));
        case 6: return WeightPerMetre(part(asked)) * std::get<double>(*usualLength(asked)) / 1000;
        case 11: return surfacing(asked.id, TreatmentWeight);
        // A kind that is not known here, which may come from asked.arg, is weighed as USUAL.
        default: return Weight({asked.id}, kind == NET || kind == GROSS ? kind : int(USUAL));
    }
}
// A negative Kind leaves the choice to asked.arg, as for WEIGHT; with a fixed kind the argument is
// ignored. The templates for area and volume follow the same rule.
template <int Kind>
Answer_t weight(const Asked_s& asked) {
    return partWeight(asked, Kind < 0 ? asked.arg : Kind);
}

double areaOf(const Ids_t& parts, int kind) {
    // The plan area is asked for the parts together, not summed up part by part.
    if (kind == 3) return PlanArea(parts);
    double sum = 0;
    if (kind == 11)
        for (const int id : parts) sum += surfacing(id, TreatedArea);
    // For kind 11 the treated areas are the answer; other kinds beside net and gross fall back to
    // USUAL.
    return kind == 11 ? sum : OuterArea(parts, kind == NET || kind == GROSS ? kind : int(USUAL));
}
double volumeOf(const Ids_t& parts, int kind) {
    // For kind 11 the treatments themselves are measured as bodies, each with its net volume, and
    // not the parts they lie on.
    double sum = 0;
    if (kind == 11)
        for (const int id : parts) sum += surfacing(id, [](int treatment) { return Volume({treatment}, NET); });
    return kind == 11 ? sum : Volume(parts, kind == NET || kind == GROSS ? kind : int(USUAL));
}
template <int Kind>
Answer_t area(const Asked_s& asked) {
    return areaOf({asked.id}, Kind < 0 ? asked.arg : Kind);
}
template <int Kind>
Answer_t volume(const Asked_s& asked) {
    return volumeOf({asked.id}, Kind < 0 ? asked.arg : Kind);
}

// ---- Relations

int mainPart(int id) { return model().GetMainPart(model().GetAssemblyOf(id)); }

Ids_t connectedTo(int id) {
    // Collects the parts that share a bolt group or a weld with this one. The part itself is left
    // out, and a neighbour that is both bolted and welded appears once.
    Ids_t parts;
    for (const Ids_t& connectors : {model().GetBolts(id), model().GetWelds(id)})
        for (const int connector : connectors)
            for (const int other : model().GetConnection(connector).parts)
                if (other != id) addOnce(parts, other);
    return parts;
}

Answer_t hasHoles(const Asked_s& asked) {  // studs are welded on
    // Looks at bolt groups alone, so an opening made by a cut does not count. One group that is
    // not of a stud standard is enough for 1.
    return int32_t(std::ranges::any_of(model().GetBolts(asked.id), [](int group) {
        return !::catalogs::BoltCatalog_i::Get()->IsStudStandard(read<db_bolt_s>(group)->standard);
    }));
}

Answer_t drawingOf(const Asked_s& asked) {
    // If several drawings are linked, the first one is the answer; if there is none, 0 is passed
    // on.
    const Ids_t drawings = model().GetRelated(asked.id, DB_DRAWING_LINK);
    return related(drawings.empty() ? 0 : drawings.front());
}

// A name that ends in a point, such as "PROFILE.", stands for a family of names, and its function
// reads the rest from asked.name. The lambdas capture nothing; what they need comes in the
// Asked_s.
constexpr Field_s partFields[] = {
    {"NAME", field<&db_part_s::name>},
    {"PROFILE", [](const Asked_s& a) -> Answer_t { return profileName(a); }},
    {"PROFILE_TYPE", [](const Asked_s& a) -> Answer_t { return fromText(profileType(part(a))); }},
    {"PROFILE.", profileAttribute},
    {"MATERIAL", field<&db_part_s::material>},
    {"MATERIAL_TYPE", [](const Asked_s& a) -> Answer_t { return materialType(part(a).material); }},
    {"MATERIAL.", materialAttribute},
    {"FINISH", field<&db_part_s::finish>},
    {"CLASS", field<&db_part_s::group>},
    {"CLASS_ATTR", field<&db_part_s::group>},
    {"COLOR", [](const Asked_s& a) -> Answer_t { return int32_t(std::atoi(part(a).group.c_str())); }},
    {"TRANSPARENCY", [](const Asked_s&) -> Answer_t { return 0; }},
    {"PART_POS", [](const Asked_s& a) -> Answer_t { return PositionText(a.id); }},
    {"PREFIX", [](const Asked_s& a) -> Answer_t { return part(a).partNumber.prefix; }},
    {"SERIAL_NUMBER", [](const Asked_s& a) -> Answer_t { return SerialNumber(a.id); }},
    {"PART_START_NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(part(a).partNumber.start); }},
    {"ASSEMBLY_START_NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(part(a).assemblyNumber.start); }},
    {"ASSEMBLY_DEFAULT_PREFIX", [](const Asked_s& a) -> Answer_t { return fromText(part(a).assemblyNumber.prefix); }},
    {"MAIN_PART_POS", [](const Asked_s& a) -> Answer_t { return fromText(PositionText(mainPart(a.id))); }},

    {"LENGTH", usualLength},
    {"LENGTH_NET", [](const Asked_s& a) { return length(a, solids::ModeUsual); }},
    {"LENGTH_GROSS", usualLength},  // a fitting or a cut with a line moves an end, so the bar it is made of is as long as that
    {"HEIGHT", height},
    {"WIDTH", width},
    {"AREA", area<-1>},
    {"AREA_NET", area<NET>},
    {"AREA_GROSS", area<GROSS>},
    {"AREA_PLAN", area<3>},
    {"AREA_NET_SOLID", [](const Asked_s& a) -> Answer_t { return Area({a.id}, NET); }},
    {"SURFACING_AREA", area<11>},
    {"WEIGHT", weight<-1>},
    {"WEIGHT_NET", weight<NET>},
    {"WEIGHT_GROSS", weight<GROSS>},
    {"WEIGHT_M", weight<5>},
    {"PROFILE_WEIGHT", weight<4>},
    {"PROFILE_WEIGHT_NET", weight<6>},
    {"SURFACING_WEIGHT", weight<11>},
    {"VOLUME", volume<-1>},
    {"VOLUME_NET", volume<NET>},
    {"VOLUME_GROSS", volume<GROSS>},
    {"SURFACING_VOLUME", volume<11>},

    {"WEB_LENGTH", usualLength},
    {"WEB_HEIGHT", webHeight},
    {"WEB_WIDTH", webHeight},
    {"WEB_THICKNESS", [](const Asked_s& a) { return sectionValue(a, 3); }},
    {"FLANGE_LENGTH_U", usualLength},
    {"FLANGE_LENGTH_B", usualLength},
    {"FLANGE_THICKNESS_U", upperFlange},
    {"FLANGE_THICKNESS_B", lowerFlange},
    {"FLANGE_WIDTH_U", flangeWidth},
    {"FLANGE_WIDTH_B", flangeWidth},
    {"END1_ANGLE_Z", endAngle<0>},
    {"END2_ANGLE_Z", endAngle<1>},
    {"END1_ANGLE_Y", endAngle<2>},
    {"END2_ANGLE_Y", endAngle<3>},
    {"TWIST", twist},
    {"END1_CODE", [](const Asked_s& a) { return endCode(a, 0); }},
    {"END2_CODE", [](const Asked_s& a) { return endCode(a, 1); }},
    {"END1_SKEW", [](const Asked_s& a) -> Answer_t { return int32_t(std::get<int32_t>(*endCode(a, 0)) != 0); }},
    {"END2_SKEW", [](const Asked_s& a) -> Answer_t { return int32_t(std::get<int32_t>(*endCode(a, 1)) != 0); }},
    {"START_X", endPoint<0, 0, false>},
    {"START_Y", endPoint<0, 1, false>},
    {"START_Z", endPoint<0, 2, false>},
    {"END_X", endPoint<1, 0, false>},
    {"END_Y", endPoint<1, 1, false>},
    {"END_Z", endPoint<1, 2, false>},
    {"START_X_IN_WORK_PLANE", endPoint<0, 0, true>},
    {"START_Y_IN_WORK_PLANE", endPoint<0, 1, true>},
    {"START_Z_IN_WORK_PLANE", endPoint<0, 2, true>},
    {"END_X_IN_WORK_PLANE", endPoint<1, 0, true>},
    {"END_Y_IN_WORK_PLANE", endPoint<1, 1, true>},
    {"END_Z_IN_WORK_PLANE", endPoint<1, 2, true>},
    {"RADIUS",
     [](const Asked_s& a) -> Answer_t {
         // A radius of 0 is answered with nullopt and not with the number 0. RadiusOf works it
         // out, while CURVED_SEGMENTS and CURVED_DIR test the stored radius itself.
         const double radius = RadiusOf(part(a));
         return radius != 0 ? Answer_t(radius) : std::nullopt;
     }},
    {"CURVED_SEGMENTS",
     [](const Asked_s& a) -> Answer_t { return part(a).radius != 0 ? Answer_t(int32_t(part(a).segments)) : std::nullopt; }},
    {"CURVED_DIR", [](const Asked_s& a) -> Answer_t { return part(a).radius != 0 ? Answer_t(int32_t(part(a).curvePlane)) : std::nullopt; }},
    {"IS_POLYBEAM", [](const Asked_s& a) -> Answer_t { return int32_t(isPolybeam(part(a))); }},
    {"IS_ITEM", [](const Asked_s& a) -> Answer_t { return int32_t(isItem(part(a))); }},
    {"POUR_PHASE", field<&db_part_s::pourPhase>},

    {"MAINPART", [](const Asked_s& a) -> Answer_t { return related(mainPart(a.id)); }},
    {"ASSEMBLY", [](const Asked_s& a) -> Answer_t { return related(model().GetAssemblyOf(a.id)); }},
    {"CAST_UNIT", [](const Asked_s& a) -> Answer_t { return related(model().IsInCastUnit(a.id) ? model().GetAssemblyOf(a.id) : 0); }},
    {"DRAWING", drawingOf},
    {"CONNECTED_PARTS", [](const Asked_s& a) -> Answer_t { return Positions(connectedTo(a.id)); }},
    {"HAS_HOLES", hasHoles},
    {"HAS_CONNECTIONS", [](const Asked_s& a) -> Answer_t { return int32_t(!model().GetComponents(a.id).empty()); }},
};

// ---- Assemblies and cast units

Ids_t membersOf(int id, bool everything = false) {  // parts, or all that has a body
    Ids_t members = model().GetAssemblyService()->GetAssemblyObjectsAll(id);
    // The test names what is removed: assemblies when everything is wanted, otherwise whatever is
    // not a part. Reinforcement is therefore in the list only with everything set.
    std::erase_if(members, [&](int member) { return everything ? typeOf(member) == DB_ASSEMBLY : typeOf(member) != DB_PART; });
    return members;
}

Ids_t concreteOf(int id) {  // not the insulation of a sandwich panel, which is modelled as a panel, too
    Ids_t members = membersOf(id);
    std::erase_if(members, [](int member) {
        const db_part_s& part = *read<db_part_s>(member);
        constexpr int concrete = 2;
        // Starts as concrete, so a part whose lookup leaves the type untouched is kept if
        // isConcretePart accepts it.
        int type = concrete;
        ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(part.material, type);
        // Both tests are needed: insulation passes as a concrete part by its shape and is told
        // apart by its material.
        return !isConcretePart(part) || type != concrete;
    });
    return members;
}

geoTransformation_t systemOverAll(int id, const db_part_s* main) {  // a bent part is measured as its drawing shows it
    const geoTransformation_t own = SystemOf(id);
    // With no main part, or one that is not a polybeam, the object's own system is used.
    if (!main || !isPolybeam(*main)) return own;
    Vector_c x = geometry::TransformDirection(own.toGlobal, {1, 0, 0}), y = geometry::TransformDirection(own.toGlobal, {0, 1, 0});
    Vector_c z = geometry::Cross(x, y);
    // The axes are passed from call to call, so the order counts: first the chord, then the
    // longest leg, and the level test last, on the z that results.
    LayOnChord(*main, x, y, z);
    LayOnLongestLeg(*main, x, y, z);
    if (IsReadLevel(*main, z)) {
        // Sets y upright and takes x from the cross product, which keeps the axes right-handed: z
        // = (0, -1, 0) gives x = (1, 0, 0).
        y = {0, 0, 1};
        x = geometry::Cross(y, z);
    }
    // The origin may be anywhere, because extent uses only the difference between the corners of
    // the box.
    return geometry::CoordinateSystem({}, x, y);
}

template <int Axis>
Answer_t extent(int id, const Ids_t& objects) {  // along the main part; plates and what is bent are as long as their longest side
    geometry::Extrema_c box;
    PlateFrame_s frame;
    // An id that is not an assembly is its own main part. main can be null, which the tests below
    // allow for.
    const db_part_s* main = read<db_part_s>(typeOf(id) == DB_ASSEMBLY ? model().GetMainPart(id) : id);
    // LayPlate runs only for a plate, so isOnPlate also tells that the frame is filled.
    const bool isOnPlate = main && isPlate(*main) && LayPlate(*main, frame);
    if (!Extent(objects, isOnPlate ? geometry::CoordinateSystem(frame.origin, frame.x, frame.y) : systemOverAll(id, main), box))
        return std::nullopt;
    Vector_c size = box.max - box.min;
    // The longer side in the plane becomes the length. The thickness in z takes no part, even if
    // other members make the box deeper that way.
    if (isOnPlate && size.x < size.y) std::swap(size.x, size.y);
    // A reference and not a copy, so that the swap below changes size itself. 300, 2000, 400
    // becomes 2000, 300, 400: the old x takes the place of the longest side.
    double& longest = size.y > size.z ? size.y : size.z;
    if (main && isPolybeam(*main) && size.x < longest) std::swap(size.x, longest);
    return Axis == 0 ? size.x : Axis == 1 ? size.y : size.z;
}
// This template and the two after it take their axes from the same main part and differ in what
// they measure: parts, everything but assemblies, or concrete alone.
template <int Axis>
Answer_t extent(const Asked_s& asked) {
    return extent<Axis>(asked.id, membersOf(asked.id));
}
template <int Axis>
Answer_t extentTotal(const Asked_s& asked) {
    return extent<Axis>(asked.id, membersOf(asked.id, true));
}
template <int Axis>
Answer_t extentConcrete(const Asked_s& asked) {
    return extent<Axis>(asked.id, concreteOf(asked.id));
}

template <int Kind>
Answer_t assemblyWeight(const Asked_s& asked) {
    const int kind = Kind < 0 ? asked.arg : Kind;
    Ids_t parts = membersOf(asked.id);
    // Kind 3 selects plates here, whereas for areaOf it means the plan area. What is left is
    // weighed as USUAL.
    if (kind == 3) std::erase_if(parts, [](int id) { return profileType(*read<db_part_s>(id)) != "B"; });  // of the plates
    return Weight(parts, kind == NET || kind == GROSS ? kind : int(USUAL));
}
template <int Kind>
Answer_t assemblyArea(const Asked_s& asked) {
    return areaOf(membersOf(asked.id), Kind < 0 ? asked.arg : Kind);
}
template <int Kind>
Answer_t assemblyVolume(const Asked_s& asked) {
    return volumeOf(membersOf(asked.id), Kind < 0 ? asked.arg : Kind);
}

double rebarWeight(int id) {
    // Asks each reinforcement object for its total weight. One without an answer, or whose answer
    // is not a double, adds nothing.
    double weight = 0;
    for (const int member : membersOf(id, true))
        if (typeOf(member) == DB_REBAR)
            if (Value_t value; model().GetReportValue(member, "TOTAL_WEIGHT", value) && std::holds_alternative<double>(value))
                weight += std::get<double>(value);
    return weight;
}

// Without an options instance, levels are not told.
bool tellsLevels() { return options::Instance() && options::Instance()->GetBool("QZ_ASSEMBLY_POSITION_CODE_3D"); }

std::string positionCode(int id, bool vertical) {
    geometry::Extrema_c box;
    // No system is given for the box, as PositionCode compares its corners with the points of the
    // grid planes. If there is no extent, the code is empty.
    return Extent(membersOf(id), {}, box) ? PositionCode(box, vertical) : std::string();
}

Answer_t numberInPhase(const Asked_s& asked) {  // equal assemblies in the phase
    Position_s at;
    // Once the assembly has a position, asked.arg is the phase in which its equals are counted.
    // Without one it counts just itself: 1 if its main object is in that phase, otherwise 0.
    if (model().GetPosition(asked.id, at)) return int32_t(countAt(at, asked.arg));
    return int32_t(model().GetPhaseOfObject(assembly(asked).mainObject) == asked.arg);  // nobody knows its equals yet
}

// ASSEMBLY_NAME has to stay the second entry, because CAST_UNIT_NAME reaches it as
// assemblyFields[1]. In extent, axis 0 is the length, 1 the height and 2 the width.
constexpr Field_s assemblyFields[] = {
    {"ASSEMBLY_POS", [](const Asked_s& a) -> Answer_t { return PositionText(a.id); }},
    {"ASSEMBLY_NAME",
     [](const Asked_s& a) -> Answer_t {
         // The main part lends its name only when the assembly has none. Some text is returned in
         // either case, be it empty, and CAST_UNIT_NAME relies on that when it unpacks the answer.
         const db_part_s* main = read<db_part_s>(assembly(a).mainObject);
         return assembly(a).name.empty() && main ? main->name : assembly(a).name;
     }},
    {"PREFIX", [](const Asked_s& a) -> Answer_t { return seriesOf(a.id).prefix; }},
    {"SERIAL_NUMBER", [](const Asked_s& a) -> Answer_t { return SerialNumber(a.id); }},
    {"ASSEMBLY_START_NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(seriesOf(a.id).start); }},
    {"LENGTH", extent<0>},
    {"LENGTH_GROSS", extent<0>},
    {"WIDTH", extent<2>},
    {"HEIGHT", extent<1>},
    {"AREA", assemblyArea<-1>},
    {"AREA_PLAN", assemblyArea<3>},
    {"WEIGHT", assemblyWeight<-1>},
    {"WEIGHT_NET", assemblyWeight<NET>},
    {"WEIGHT_GROSS", assemblyWeight<GROSS>},
    {"PLWEIGHT", assemblyWeight<3>},
    {"SUPPLEMENT_PART_WEIGHT",
     [](const Asked_s& a) -> Answer_t { return Weight(membersOf(a.id), USUAL) - Weight({assembly(a).mainObject}, USUAL); }},
    {"VOLUME", assemblyVolume<-1>},
    {"VOLUME_NET", assemblyVolume<NET>},
    {"VOLUME_GROSS", assemblyVolume<GROSS>},
    {"MATERIAL",
     [](const Asked_s& a) -> Answer_t {
         const db_part_s* main = read<db_part_s>(assembly(a).mainObject);
         return main ? Answer_t(main->material) : std::nullopt;
     }},
    {"MATERIAL_TYPE",
     [](const Asked_s& a) -> Answer_t {
         const db_part_s* main = read<db_part_s>(assembly(a).mainObject);
         return main ? Answer_t(materialType(main->material)) : std::nullopt;
     }},
    {"POSITION_CODE", [](const Asked_s& a) -> Answer_t { return positionCode(a.id, a.arg || tellsLevels()); }},
    {"HIERARCHY_LEVEL", [](const Asked_s& a) -> Answer_t { return int32_t(model().GetAssemblyService()->GetLevel(a.id)); }},
    {"NUMBER_IN_PHASE", numberInPhase},
    {"MAINPART", [](const Asked_s& a) -> Answer_t { return related(assembly(a).mainObject); }},
    {"ASSEMBLY", [](const Asked_s& a) -> Answer_t { return related(assembly(a).parent); }},
    {"CAST_UNIT", [](const Asked_s& a) -> Answer_t { return related(assembly(a).parent); }},
    {"DRAWING", drawingOf},
};

// Holds what is asked of cast units beyond the assembly's names. The suffixes choose what is
// measured: ONLY_PARTS the parts, TOTAL also reinforcement and other bodies, ONLY_CONCRETE_PARTS
// what concreteOf keeps.
constexpr Field_s castUnitFields[] = {
    {"CAST_UNIT_POS", [](const Asked_s& a) -> Answer_t { return PositionText(a.id); }},
    {"CAST_UNIT_NAME", [](const Asked_s& a) -> Answer_t { return *assemblyFields[1].get(a); }},
    {"CAST_UNIT_TYPE",
     [](const Asked_s& a) -> Answer_t { return std::string(assembly(a).kind == ASSEMBLY_IN_SITU ? "Cast in place" : "Precast"); }},
    {"CAST_UNIT_VERTICAL_POSITION_CODE", [](const Asked_s& a) -> Answer_t { return positionCode(a.id, true); }},
    {"WEIGHT_ONLY_CONCRETE_PARTS", [](const Asked_s& a) -> Answer_t { return Weight(concreteOf(a.id), USUAL); }},
    {"WEIGHT_NET_ONLY_CONCRETE_PARTS", [](const Asked_s& a) -> Answer_t { return Weight(concreteOf(a.id), NET); }},
    {"REBAR_WEIGHT", [](const Asked_s& a) -> Answer_t { return rebarWeight(a.id); }},
    {"VOLUME_ONLY_CONCRETE_PARTS", [](const Asked_s& a) -> Answer_t { return Volume(concreteOf(a.id), USUAL); }},
    {"VOLUME_NET_ONLY_CONCRETE_PARTS", [](const Asked_s& a) -> Answer_t { return Volume(concreteOf(a.id), NET); }},
    {"CAST_UNIT_LENGTH_ONLY_PARTS", extent<0>},
    {"CAST_UNIT_LENGTH_TOTAL", extentTotal<0>},
    {"CAST_UNIT_LENGTH_ONLY_CONCRETE_PARTS", extentConcrete<0>},
    {"CAST_UNIT_WIDTH_ONLY_PARTS", extent<2>},
    {"CAST_UNIT_WIDTH_TOTAL", extentTotal<2>},
    {"CAST_UNIT_WIDTH_ONLY_CONCRETE_PARTS", extentConcrete<2>},
    {"CAST_UNIT_HEIGHT_ONLY_PARTS", extent<1>},
    {"CAST_UNIT_HEIGHT_TOTAL", extentTotal<1>},
    {"CAST_UNIT_HEIGHT_ONLY_CONCRETE_PARTS", extentConcrete<1>},
    {"CONNECTED_PARTS",
     [](const Asked_s& a) -> Answer_t {
         // Gathers neighbours outside the cast unit. Joints between its own members are left out,
         // and a part that touches several members is listed once.
         Ids_t connected;
         const Ids_t members = membersOf(a.id);
         for (const int member : members)
             for (const int other : connectedTo(member))
                 if (!has(members, other)) addOnce(connected, other);
         return Positions(connected);
     }},
};

// What an assembly is asked of a part, the part's assembly answers.
Answer_t otherOfPart(const Asked_s& asked) {
    // A figure of the part itself comes first, even for a name that the assembly could answer too.
    if (const Answer_t figure = found(Figure(asked.name, {asked.id}, SystemOf(asked.id)))) return figure;
    // Lets through only names that clearly mean the assembly. Without this, PLWEIGHT asked of a
    // part would bring the weight of the plates in its whole assembly.
    if (!asked.name.starts_with("ASSEMBLY_") && asked.name != "CAST_UNIT_POS" && asked.name != "NUMBER_IN_PHASE") return std::nullopt;
    const int owner = model().GetAssemblyOf(asked.id);
    const db_assembly_s* record = read<db_assembly_s>(owner);
    // The question goes on with the id and record of the owner but the same name, argument and
    // options. CastUnitContent refers to AssemblyContent, so the names of both are within reach.
    return record ? Ask(CastUnitContent(), {owner, *record, asked.name, asked.arg, asked.options}) : std::nullopt;
}

// Takes the figure over the member parts together, in the system of the assembly and not of each
// part.
Answer_t otherOfAssembly(const Asked_s& asked) { return found(Figure(asked.name, membersOf(asked.id), SystemOf(asked.id))); }

Answer_t otherOfCastUnit(const Asked_s& asked) {  // "CAST_UNIT_WEIGHT" is the assembly's
    constexpr std::string_view prefix = "CAST_UNIT_";
    if (!asked.name.starts_with(prefix)) return std::nullopt;
    // Only the name is changed. The question goes to the assembly's content and not back to the
    // cast unit's, so it cannot go round in a circle.
    return Ask(AssemblyContent(), {asked.id, asked.record, asked.name.substr(prefix.size()), asked.arg, asked.options});
}

constexpr std::string_view partNames[] = {"PART_"}, assemblyNames[] = {"ASSEMBLY_"}, castUnitNames[] = {"CAST_UNIT_"};

}  // namespace

const Content_s& PartContent() {
    // Built on the first call and kept until the program ends, so callers may hold on to the
    // reference. The same goes for the two below.
    static const Content_s content = {"PART", partFields, otherOfPart, nullptr, partNames, is<db_part_s>};
    return content;
}
const Content_s& AssemblyContent() {
    static const Content_s content = {"ASSEMBLY", assemblyFields, otherOfAssembly, nullptr, assemblyNames, is<db_assembly_s>};
    return content;
}
const Content_s& CastUnitContent() {
    // Calling AssemblyContent() here builds that content first, so the pointer is valid whichever
    // of them is asked for first.
    static const Content_s content = {"CAST_UNIT", castUnitFields, otherOfCastUnit, &AssemblyContent(), castUnitNames, is<db_assembly_s>};
    return content;
}

// How far a place lies outside of the outermost lines of a grid, which go on beyond their building
static double outsideOf(int grid, const Vector_c& at) {
    // The limits start the wrong way round, so an axis without a usable plane keeps low above high
    // and is passed over at the end.
    double low[2] = {HUGE_VAL, HUGE_VAL}, high[2] = {-HUGE_VAL, -HUGE_VAL};
    Vector_c across[2];
    for (const int id : db().Referrers(grid, DB_PLANE)) {
        const db_plane_s* plane = read<db_plane_s>(id);
        // Planes without a name do not count as grid lines, and the third axis is skipped, since
        // only the distance in plan matters.
        if (plane->name.empty() || plane->axis > 1) continue;
        Vector_c& normal = across[plane->axis];
        // The first plane of an axis sets the normal for the others. With a normal of its own, a
        // plane defined the other way round would change the sign of its distance.
        if (normal == Vector_c()) normal = geometry::Normalised(geometry::Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]));
        const double away = geometry::Dot(plane->p[0] - at, normal);
        low[plane->axis] = std::min(low[plane->axis], away);
        high[plane->axis] = std::max(high[plane->axis], away);
    }
    // Lines at 0 and 10000 with a place at 12000 give -12000 and -2000, so the place is
    // max(-12000, 2000, 0) = 2000 outside. At 4000 they give -4000 and 6000, and the result is 0.
    double outside[2] = {};
    for (const int axis : {0, 1})
        if (low[axis] <= high[axis]) outside[axis] = std::max({low[axis], -high[axis], 0.0});
    return std::hypot(outside[0], outside[1]);
}

std::string PositionCode(const geometry::Extrema_c& box, bool vertical) {
    // An empty box has no corners to compare, so it gets no code.
    if (box.IsEmpty()) return {};
    std::string code;
    Ids_t grids = db().Ids(DB_RASTER);
    // The nearest grid goes first, measured from the middle of the box. Distances are rounded to
    // whole units and the sort is stable, so grids that are equally near, such as two that both
    // enclose the box, keep their order from the database.
    if (grids.size() > 1)  // each building has its own
        std::ranges::stable_sort(grids, {}, [&box](int grid) { return std::round(outsideOf(grid, (box.min + box.max) / 2)); });
    for (const int grid : grids) {
        // For each axis, the name of the plane nearest to the low corner of the box and of the one
        // nearest to the high corner.
        std::string near[3][2];
        double away[3][2] = {{HUGE_VAL, HUGE_VAL}, {HUGE_VAL, HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};
        for (const int id : db().Referrers(grid, DB_PLANE)) {
            const db_plane_s* plane = read<db_plane_s>(id);
            if (plane->name.empty()) continue;
            const Vector_c normal = geometry::Normalised(geometry::Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]));
            for (int end = 0; end < 2; ++end) {
                const Vector_c& corner = end ? box.max : box.min;
                // The sign is dropped, so unlike in outsideOf each plane can use its own normal.
                const double distance = std::abs(geometry::Dot(corner - plane->p[0], normal));
                // Of two planes equally far away, the one read first stays.
                if (distance < away[plane->axis][end]) {
                    away[plane->axis][end] = distance;
                    near[plane->axis][end] = plane->name;
                }
            }
        }
        for (int axis = 0; axis < (vertical ? 3 : 2); ++axis) {
            // Corners nearest to A and C on one axis and both to 1 on the next give A-C/1. An axis
            // without named planes has two empty names, which are equal, so it adds neither text
            // nor slash.
            const std::string text = near[axis][0] == near[axis][1] ? near[axis][0] : near[axis][0] + "-" + near[axis][1];
            if (!text.empty()) code += (code.empty() ? "" : "/") + text;
        }
        // The first grid that yields a code settles it. A grid without named planes is passed over
        // and the next nearest is tried.
        if (!code.empty()) break;
    }
    return code;
}

}  // namespace model::inquire
