// Cross sections and materials, from the catalogs and from the open programming interface.

#include "calvix/sections.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "calvix/frame.h"
#include "calvix/state.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "indexa/materials.h"
#include "indexa/profile_items.h"
#include "indexa/profile_manager.h"

namespace analysis {

namespace {

// Numbers the names of sections and materials and finds the values that the analysis needs of
// them. A section is looked for among the model's own in the database first, then as twins, which
// are one profile taken twice, then in the catalog. There sectionAt computes the values from the
// outline and lets plausible typed ones replace them. The functions for skew bending, webs, areas
// and sizes follow similar steps, and those of the model translate between numbers and names.
// Numbers begin with 1, 0 stands for none, and they hold only within one process.
class Names_c {  // numbers for names, kept for the life of the process
public:
    int Number(const std::string& name) {
        // A known name keeps its number and a new one gets the next: A, B, A give 1, 2, 1. Nothing
        // is taken out, since that would shift the numbers after it.
        const auto found = std::ranges::find(names, name);
        if (found == names.end()) {
            names.push_back(name);
            return static_cast<int>(names.size());
        }
        return static_cast<int>(found - names.begin()) + 1;
    }
    std::string Name(int number) const {
        // Numbers never given out, 0 among them, have the empty name, which callers take as
        // unknown.
        return number < 1 || number > static_cast<int>(names.size()) ? "" : names[static_cast<size_t>(number - 1)];
    }
    size_t Count() const { return names.size(); }

private:
    std::vector<std::string> names;
};
// Counted apart from the sections: material 1 and section 1 have nothing to do with each other.
Names_c& materials() {
    static Names_c names;
    return names;
}

Names_c& sections() {
    static Names_c names;
    return names;
}

// Null as long as the state has no profiles, so callers test it before use.
catalogs::ProfileManager_i* profiles() { return state().profiles ? state().profiles->GetProfileManager() : nullptr; }

using S = CrossSection_s;
// The order is that of `values` in the database's record. areaOf takes index 0 from there and
// sizeOf 10 and 11, so a change of order here has to be made there too.
constexpr double S::*values[14] = {&S::area, &S::Ax,   &S::Ay,   &S::Ix,     &S::Iy,    &S::Iz, &S::Wy,
                                   &S::Wz,   &S::Wply, &S::Wplz, &S::height, &S::width, &S::cy, &S::cz};

// The record stays the database's; of several with the same name the first counts.
const db_analysis_section_s* ownSection(const std::string& name) {
    for (const int id : db().Ids(DB_ANALYSIS_SECTION))
        if (const auto* own = db().Get<db_analysis_section_s>(id); own && own->name == name) return own;
    return nullptr;
}

}  // namespace

bool AnalysisModel_i::GetMaterial(const std::string& name, Material_s& material) {
    catalogs::MaterialCatalog_i* catalog = catalogs::MaterialCatalog_i::Get();
    int type = 0;
    // Leaves `material` as it was if the catalog doesn't know the name.
    if (!catalog->GetMaterialType(name, type)) return false;
    material = {};
    material.id = materials().Number(name);
    // Types other than 1, 2 and 5 are passed on as 0.
    material.type = type == 1 || type == 2 || type == 5 ? type : 0;
    material.density = catalog->GetDensity(name);
    catalog->GetProperty(name, "MODULUS_OF_ELASTICITY", material.e);
    catalog->GetProperty(name, "POISSONS_RATIO", material.poisson);
    catalog->GetProperty(name, "THERMAL_DILATATION", material.thermal);
    // The first strength that isn't zero stands: with FY absent and FCK 30 it is 30, and FMK isn't
    // asked for.
    for (const char* strength : {"FY", "FCK", "FMK"})
        if (material.strength == 0) catalog->GetProperty(name, strength, material.strength);
    return true;
}

std::string AnalysisModel_i::GetMaterialName(int id) { return materials().Name(id); }

bool changesAlong(const std::string& section) {
    const std::string profile = oneOfTwins(section);
    std::vector<double> places;
    // Own sections and profiles with fewer than two places are the same all along.
    if (!profiles() || ownSection(profile) || !profiles()->GetCrossSectionLocations(profile, places) || places.size() < 2) return false;
    catalogs::Outlines_t start, end;  // many profiles of a family that may be tapered are not
    // With more than two places, or an outline that can't be had, the section is taken as changing
    // without comparing its ends.
    if (places.size() > 2 || !profiles()->GetCrossSections(profile, 0, -1, 1, start) ||
        !profiles()->GetCrossSections(profile, 1, -1, 1, end))
        return true;
    const auto isSame = [](const catalogs::OutlinePoint_s& a, const catalogs::OutlinePoint_s& b) {
        return std::abs(a.y - b.y) < 0.01 && std::abs(a.z - b.z) < 0.01;
    };
    // Another number of outlines or points is a difference too; points that are off by less than
    // 0.01 are not.
    return !std::ranges::equal(start, end, [&](const auto& a, const auto& b) { return std::ranges::equal(a, b, isSame); });
}

bool AnalysisModel_i::GetCrossSection(const std::string& name, CrossSection_s& s) { return sectionAt(name, 0, s); }

namespace {
// What somebody has typed in the catalog, as by the mill, comes before what the outline gives.
class Typed_c {
public:
    explicit Typed_c(const std::string& profile) : item(profiles() ? profiles()->GetProfileByName(profile) : nullptr) {}

    double Or(const char* property, double calculated) const {  // files of others may have other units
        // An item with several sections has no single value that would fit each place, so only one
        // with a single section is asked.
        const catalogs::Value_t* const typed = item && item->sections.size() == 1 ? item->sections[0].Find(property) : nullptr;
        const double* const number = typed ? std::get_if<double>(typed) : nullptr;
        const int* const whole = typed ? std::get_if<int>(typed) : nullptr;
        const double value = number ? *number : whole ? *whole : 0;
        // Typed values count between a tenth and ten times the calculated one. For 5380 mm², 5400
        // is taken, but 53.8, typed in cm², is not. A missing value is 0 here and falls out the
        // same way.
        return value > calculated / 10 && value < calculated * 10 ? value : calculated;
    }

private:
    std::unique_ptr<pdbProfileItem_c> item;
};
}  // namespace

// `place` runs from 0 to 1 along the member and doesn't matter for own sections. The number is
// given even if the answer is false.
bool sectionAt(const std::string& name, double place, CrossSection_s& s) {
    s = {};
    s.id = sections().Number(name);
    if (const auto* own = ownSection(name)) {
        for (size_t i = 0; i < std::size(values); ++i) s.*values[i] = own->values[i];
        return true;
    }
    if (const std::string one = oneOfTwins(name); one != name) {  // each bends by itself
        // The call for the single piece clears `s` and writes the number of that piece, so the
        // number of the twins is put back afterwards.
        const int id = s.id;
        if (!sectionAt(one, place, s)) return false;
        s.id = id;
        // Areas, moments of inertia and moduli double; height, width and centre stay those of one
        // piece.
        for (double S::*value : {&S::area, &S::Ax, &S::Ay, &S::Ix, &S::Iy, &S::Iz, &S::Wy, &S::Wz, &S::Wply, &S::Wplz}) s.*value *= 2;
        return true;
    }
    catalogs::Outlines_t outlines;
    catalogs::ProfileManager_i* catalog = profiles();
    if (!catalog || !catalog->GetCrossSections(name, place, -1, 1000, outlines) || outlines.empty()) return false;
    const catalogs::SectionValues_s v = catalogs::ComputeSectionValues(outlines);
    // Written this way round it turns away NaN as well as zero.
    if (!(v.area > 0)) return false;
    double low[2] = {1e300, 1e300}, high[2] = {-1e300, -1e300};
    for (const catalogs::OutlinePoint_s& p : outlines.front()) {
        low[0] = std::min(low[0], p.y);
        high[0] = std::max(high[0], p.y);
        low[1] = std::min(low[1], p.z);
        high[1] = std::max(high[1], p.z);
    }
    // y is the strong axis of a standing profile: across it, horizontal. Shear areas: what carries in each direction, about 5/6 of it for
    // solids
    s.area = v.area;
    s.height = high[1] - low[1];
    s.width = high[0] - low[0];
    const double fullness = v.area / std::max(s.height * s.width, 1e-9);
    s.Ax = v.area;
    // Fullness is the share of the surrounding rectangle: 1 for a flat bar and 0.785 for a round
    // one, which get 5/6. An I-profile of 300 by 300 with 11,000 mm² has 0.12 and gets half.
    s.Ay = fullness > 0.7 ? v.area * 5 / 6 : v.area / 2;
    s.Ix = v.torsion;
    // The catalog's x is y here and its y is z, as also in the table of properties below.
    s.Iy = v.momentX;
    s.Iz = v.momentY;
    s.Wy = v.modulusX;
    s.Wz = v.modulusY;
    s.Wply = v.plasticX;
    s.Wplz = v.plasticY;
    s.cy = v.centreY;
    s.cz = v.centreZ;
    constexpr std::pair<const char*, double S::*> properties[] = {
        {"CROSS_SECTION_AREA", &S::area}, {"TORSION_CONSTANT", &S::Ix},  {"MOMENT_OF_INERTIA_X", &S::Iy}, {"MOMENT_OF_INERTIA_Y", &S::Iz},
        {"SECTION_MODULUS_X", &S::Wy},    {"SECTION_MODULUS_Y", &S::Wz}, {"PLASTIC_MODULUS_X", &S::Wply}, {"PLASTIC_MODULUS_Y", &S::Wplz}};
    const Typed_c typed(name);
    // Comes after the calculation because Or measures the typed values against it. Ax and Ay
    // aren't in the table and stay as the outline gave them.
    for (const auto& [property, of] : properties) s.*of = typed.Or(property, s.*of);
    return true;
}

SkewSection_s skewSectionAt(const std::string& section, double place) {
    SkewSection_s skew;
    catalogs::Outlines_t outlines;  // of twins one would bend to the left, the other to the right
    if (ownSection(section) || oneOfTwins(section) != section || !profiles() ||
        !profiles()->GetCrossSections(section, place, -1, 1000, outlines) || outlines.empty())
        return skew;
    const catalogs::SectionValues_s v = catalogs::ComputeSectionValues(outlines);
    // A remainder of rounding isn't skew: with moments of 2e6 and 1e6 a product up to 1000 counts
    // as none. Product 0 then sends bendingStress the simple way.
    if (std::abs(v.product) <= 1e-3 * std::min(v.momentX, v.momentY)) return skew;
    skew.product = v.product;
    // Measured from the centre of area, where bending gives no stress; the formula in
    // bendingStress relies on that.
    for (const catalogs::OutlinePoint_s& p : outlines.front()) skew.corners.push_back({p.y - v.centreY, p.z - v.centreZ});
    return skew;
}

double bendingStress(const CrossSection_s& s, const SkewSection_s& skew, double aboutY, double aboutZ) {
    // Adds the greatest stresses of both directions, as if they met in one corner: 1e7 Nmm over
    // 1e5 mm³ and 1e6 over 2e4 give 100 + 50 = 150 N/mm².
    if (skew.product == 0) return std::abs(aboutY) / s.Wy + std::abs(aboutZ) / s.Wz;
    double most = 0;
    // With a product of inertia each moment bends about both axes. Stress changes linearly over
    // the section, so its extreme is in a corner, and the corners are enough. Without the product
    // this would be aboutY · z / Iy − aboutZ · y / Iz.
    for (const auto& [y, z] : skew.corners)
        most = std::max(most, std::abs((aboutY * s.Iz + aboutZ * skew.product) * z - (aboutZ * s.Iy + aboutY * skew.product) * y));
    return most / (s.Iy * s.Iz - skew.product * skew.product);
}

Web_s webAt(const std::string& section, const CrossSection_s& s) {
    constexpr int iProfile = 1, channel = 4, rolledC = 9, rectangularTube = 8;
    const std::string one = oneOfTwins(section);
    catalogs::ProfileData_s data;
    // `s` has to be the section of the same name, with twins already doubled. Iy is a divisor
    // below, so without it there is no web.
    if (ownSection(section) || !profiles() || !profiles()->GetProfileData(one, data) || !(s.Iy > 0)) return {};
    const bool isChannel = data.type == channel || data.type == rolledC;
    if (data.type == rectangularTube) {  // its walls share the force by their lengths
        // 6000 mm² at 200 by 100 give 20 for each millimetre of side: 4000 for the upright walls
        // and 2000 for the level ones.
        const double share = s.area / (s.height + s.width);
        return {share * s.height, 1 - data.v[4] * s.Wy / s.Iy, 1, share * s.width};
    }
    if (data.type != iProfile && !isChannel) return {};
    const double count = one == section ? 1 : 2, width = data.v[2], web = data.v[3], upper = data.v[4], radius = data.v[5];
    // A lower flange of zero thickness means that it is like the upper one.
    const double lower = data.v[9] > 0 ? data.v[9] : upper, thinner = std::min(upper, lower);
    const double straight = (s.height - upper - lower) * web;
    // Takes the flanges off the area of one piece and gives back the strip where web and roundings
    // run into the flange. For 5400 mm², height 300, flanges 150 by 10, web 7 and radius 15 it is
    // 5400 − 3000 + 37 · 10 = 2770, more than the straight 280 · 7 = 1960. Without a radius the
    // straight part counts.
    const double rounded = radius > 0 ? s.area / count - width * (upper + lower) + (web + (isChannel ? 1 : 2) * radius) * thinner : 0;
    // Wy / Iy is one over the distance to the outermost fibre, so the second value is the bending
    // stress at the web's edge as a share of the greatest: with 150 mm and a flange of 10 it is
    // 0.93.
    return {count * std::max(straight, rounded), 1 - thinner * s.Wy / s.Iy, isChannel ? 1.0 : 0.0};
}

double areaOf(const std::string& section) {
    const std::string one = oneOfTwins(section);
    const auto* own = ownSection(section);
    // An own section under the full name is already whole; one found under the name of the single
    // piece counts twice.
    if (own || (own = ownSection(one))) return own->values[0] * (own->name == section ? 1 : 2);
    if (!profiles()) return 0;
    constexpr double steel = 7.85e-3;  // kg/m of a square millimetre
    const double area = profiles()->GetCrossSectionArea(one, 0);
    // A typed weight goes before the area of the outline: 5000 mm² would weigh 39.25 kg/m, and a
    // typed 39.3 makes it 5006 mm².
    return Typed_c(one).Or("WEIGHT_PER_UNIT_LENGTH", area * steel) / steel * (one == section ? 1 : 2);
}

std::array<double, 2> sizeOf(const std::string& section) {
    // One of the two sizes is enough for the catalog's answer to count. If neither it nor an own
    // section knows the name, both are 0.
    if (const model::ProfileSize_s& size = model::GetProfileSize(section); size.height > 0 || size.width > 0)
        return {size.height, size.width};
    const auto* own = ownSection(section);
    constexpr size_t height = 10, width = 11;
    return own ? std::array{own->values[height], own->values[width]} : std::array<double, 2>();
}

std::string AnalysisModel_i::GetCrossSectionName(int id) { return sections().Name(id); }

Ids_t AnalysisModel_i::GetCrossSections() {
    std::vector<int> ids;
    for (const int id : db().Ids(DB_ANALYSIS_SECTION)) ids.push_back(sections().Number(db().Get<db_analysis_section_s>(id)->name));
    for (const int id : GetAnalysisParts()) {
        const auto* part = db().Get<db_analysis_part_s>(id);
        const auto* physical = part ? db().Get<db_part_s>(part->part) : nullptr;
        // A profile set on the analysis part goes before that of the physical part.
        const std::string name = part && !part->profile.empty() ? part->profile : physical ? physical->profile : "";
        if (!name.empty()) ids.push_back(sections().Number(name));
    }
    // Sorted first, because unique drops only equal neighbours.
    std::ranges::sort(ids);
    ids.erase(std::ranges::unique(ids).begin(), ids.end());
    return ids;
}

int AnalysisModel_i::InsertCrossSection(const vamCrossSection_c& section, int) {
    if (section.name.empty()) return 0;
    db_analysis_section_s row;
    // The copy brings the id along, so a known name is updated and a new one, with id 0, inserted.
    // The answer is the number of the name, not the id of the record; 0 means that it failed.
    if (const auto* known = ownSection(section.name)) row = *known;
    row.name = section.name;
    row.values = section.values;
    row.flag = section.flag;
    row.parts = section.parts;
    return (row.id ? db().Update(row) : db().Insert(row) != 0) ? sections().Number(section.name) : 0;
}

bool AnalysisModel_i::DeleteCrossSection(int id) {
    // Only own sections can be deleted, those of the catalog give false. The name keeps its
    // number.
    const auto* own = ownSection(sections().Name(id));
    return own && db().Erase(own->id);
}

// A profile of the catalog is one piece, twins are two.
int AnalysisModel_i::GetSubSectionCount(int section) {
    const auto* own = ownSection(sections().Name(section));
    const std::string name = sections().Name(section);
    return own ? static_cast<int>(own->parts.size()) : name.empty() ? 0 : oneOfTwins(name) != name ? 2 : 1;
}

bool AnalysisModel_i::GetSubSection(int section, int i, vamSubSection_t& sub) {
    // Unknown numbers end here too, since their count is 0.
    if (i < 0 || i >= GetSubSectionCount(section)) return false;
    const std::string name = sections().Name(section);
    if (const auto* own = ownSection(name)) {
        sub = own->parts[static_cast<size_t>(i)];
        return true;
    }
    sub = {};
    sub.name = oneOfTwins(name);
    catalogs::Outlines_t outlines;
    // If the catalog has no outline, the piece still has its name and the answer is true.
    if (catalogs::ProfileManager_i* catalog = profiles(); catalog && catalog->GetCrossSections(sub.name, 0, -1, 1000, outlines))
        for (const catalogs::OutlinePoint_s& p : outlines.empty() ? catalogs::Outlines_t::value_type() : outlines.front())
            sub.outline.push_back({0, p.y, p.z});
    return true;
}

int AnalysisModel_i::GetMaterialId(const std::string& name) { return name.empty() ? 0 : materials().Number(name); }

Ids_t AnalysisModel_i::GetSectionMaterials(const std::string& name) {  // with which it is used
    Ids_t ids;
    for (const int id : GetAnalysisParts()) {
        const auto* part = db().Get<db_analysis_part_s>(id);
        const auto* physical = part ? db().Get<db_part_s>(part->part) : nullptr;
        // Both profile and material of the analysis part go before those of the physical part;
        // without a physical part it is passed over.
        if (!physical || (part->profile.empty() ? physical->profile : part->profile) != name) continue;
        const int material = materials().Number(part->material.empty() ? physical->material : part->material);
        if (!std::ranges::count(ids, material)) ids.push_back(material);
    }
    return ids;
}

std::string Analysis_i::GetNextSection(const std::string& name, bool smaller) {
    catalogs::ProfileManager_i* catalog = profiles();
    if (!catalog) return {};
    const auto series = [](const std::string& profile) {  // "HEA300" is of the series "HEA"
        size_t end = profile.find_first_of("0123456789");
        // A name without digits is a series of its own, because substr then takes all of it.
        return profile.substr(0, end);
    };
    const double area = catalog->GetCrossSectionArea(name, 0);
    std::string next;
    // Begins beyond every possible answer, so that the first fitting profile is taken and later
    // ones only if they are nearer.
    double nextArea = smaller ? 0 : 1e300;
    for (const auto& [profile, kind] : catalog->ListProfiles(0)) {
        if (series(profile) != series(name)) continue;
        const double other = catalog->GetCrossSectionArea(profile, 0);
        // The margin keeps out the profile itself and others of equal area. From area 20, with 40
        // and 30 listed in this order, 40 is taken first and then gives way to 30. At the end of a
        // series the name stays empty.
        const bool better = smaller ? other < area - 1e-6 && other > nextArea : other > area + 1e-6 && other < nextArea;
        if (better) {
            next = profile;
            nextArea = other;
        }
    }
    return next;
}

}  // namespace analysis
