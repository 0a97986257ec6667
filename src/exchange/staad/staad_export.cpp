/*
 * Writes the members of an analysis model as a STAAD input text. The run hands over the database,
 * the output and a counter; the writer then puts out joints, incidences, properties, offsets and
 * constants in that order, with a title before them and FINISH behind. Lengths are in millimetres
 * and forces in kilonewtons, and the model's upright z axis becomes the upright y axis of STAAD.
 * Properties also collects the parts whose section can't be given exactly, and these decide the
 * warnings and the result at the end.
 */
#include <algorithm>
#include <cmath>
#include <memory>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "base/catalog_library.h"
#include "base/model_library.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/service_records.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_export_run.h"
#include "exchange/fem/fem_geometry.h"
#include "exchange/fem/fem_preparation.h"
#include "exchange/staad/staad_file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"
#include "misc/name_conversion.h"

using tools::FormatText;

namespace {

// The parameter "proftable" is an index into this array, so the order must stay as it is. An index
// outside it leaves the table's name out of the property block.
constexpr const char* tables[] = {"AUSTRALIAN", "CANADIAN", "EUROPEAN", "FRENCH", "INDIAN", "AMERICAN", "BRITISH", "GERMAN", "JAPANESE"};
constexpr int flat = 5, roundBar = 6, tube = 7, box = 8, otherTube = 21;  // types of profiles
constexpr char stars[] = "***************************************\n";

// A block without lines leaves nothing in the file, not even its title. Adding an empty line
// writes the title alone, which Constants makes use of.
class Block_c {  // gets its title with its first line
public:
    Block_c(OutputFile_c& text, const std::string& title) : text(text), title("\n*\n" + title + "\n") {}
    void operator+=(std::string_view line) {
        // The exchange empties the title while it is written, so later lines add nothing in its
        // place.
        text += std::exchange(title, {});
        text += line;
    }

private:
    OutputFile_c& text;
    std::string title;
};

// It keeps references to the database, the output and the counter, so it must not outlive them.
class Writer_c {
public:
    Writer_c(const fem_database_c& fem, int macro, OutputFile_c& text, int& left)
        : fem(fem),
          table(qzIntParameter("proftable", macro, -1)),
          bySizes(qzIntParameter("prefer_parametric_shapes", macro, 1) != 0),
          text(text),
          left(left) {
        qz_read_conversion_file(macro, staadFormat, profiles, "profile");
    }

    bool Write(const std::string& file) {  // false: some sections aren't those of the model
        db_project_c_tag project;
        // Only the first line of the project's text is taken, since a line break would end the
        // STAAD command and turn the rest into input. Without a break find gives npos and substr
        // takes the whole text.
        const std::string title = models().GetProject(project) ? project.text[1].substr(0, project.text[1].find('\n')) : "";
        // The unit line governs the numbers of all blocks below, hence the moduli in kN/mm².
        text += "STAAD SPACE " + title + "\n" + stars + "* START file: " + file + "\n" + stars + fem_project_lines("*") + stars +
                "*\nUNITS MMS KNS\n*\n";
        Joints();
        Incidences();
        Properties();
        Offsets();
        Constants();
        text += std::string("\n") + stars + "* END file: " + file + "\n" + stars + "FINISH\n";
        // Properties has filled both sets by now. They hold parts and not members, so a part with
        // several members is named once.
        qzWarnOf("tapered parts that are exported with the section of their start", {even.begin(), even.end()});
        qzWarnOf("parts whose sections no table of STAAD has: give their values there", {unknown.begin(), unknown.end()});
        return even.empty() && unknown.empty();
    }

private:
    void Joints() {
        text += "\n*\nJOINT COORDINATES\n*\n";
        // Nodes that no member has as an end are left out, such as those that only give an
        // orientation.
        std::unordered_set<int> used;
        for (const fem_member_t& member : fem.members) used.insert(member.nodes.begin(), member.nodes.end());
        // A point (1000, 2000, 3000) is written as 1000 3000 -2000. The test for zero keeps
        // "-0.000000" out of the file.
        for (const auto& [id, p] : fem.nodes)
            if (used.contains(id)) text += FormatText("%d  %f  %f  %f\n", id, p.x, p.z, p.y ? -p.y : 0);
    }

    // Null when the section isn't in the database or its size has type 0. The blocks then leave
    // the member's lines for sections out.
    const std::string* Profile(const fem_member_t& member) const {  // that the catalog knows
        const fem_name_t* const section = fem.sections.Find(member.section);
        return section && model::GetProfileSize(section->name).type ? &section->name : nullptr;
    }

    std::unique_ptr<mdbMaterialItem_i> MaterialOf(const fem_member_t& member) const {
        const fem_name_t* const material = fem.materials.Find(member.material);
        return material && materials() ? materials()->GetMaterialItem(material->name) : nullptr;
    }
    bool IsConcrete(const fem_member_t& member) const {
        constexpr int concrete = 2;
        const auto material = MaterialOf(member);
        return material && material->GetType() == concrete;
    }
    // Call it only for members that IsConcrete accepts, because the material is used without a
    // test for null. A modulus of 33000 becomes 33; one that is zero or negative is replaced by
    // 30.
    double ConcreteModulus(const fem_member_t& member) const {  // kN/mm²
        const double modulus = MaterialOf(member)->GetModulusOfElasticity() / 1000;
        return modulus > 0 ? modulus : 30;
    }

    void Incidences() {
        Block_c lines(text, "MEMBER INCIDENCE\n*");
        for (const fem_member_t& member : fem.members) {
            // Later segments are passed over without counting as left out. The blocks below make
            // the same test, so they don't name a member that was skipped here.
            if (member.segment > 1) continue;
            if (Profile(member) && fem_member_end_node(fem, member, 0) && fem_member_end_node(fem, member, 1))
                lines += FormatText("%d %d %d\n", member.id, member.nodes[0], member.nodes[1]);
            else
                ++left;
        }
    }

    void Properties() {
        const bool isNamed = table >= 0 && table < std::ssize(tables);
        Block_c lines(text, std::string("MEMBER PROPERTIES") + (isNamed ? " " : "") + (isNamed ? tables[table] : "") + "\n*");
        for (const fem_member_t& member : fem.members)
            if (const std::string* profile = member.segment > 1 ? nullptr : Profile(member)) {
                // The reference stays valid while the map grows, as an unordered_map doesn't move
                // its elements.
                const Property_s& property = Property(*profile);
                lines += std::to_string(member.id) + " " + property.text + "\n";
                if (property.isEven) even.insert(member.part);
                if (property.isUnknown) unknown.insert(member.part);
            }
    }

    // No table has sections of plates. Empty: it is none
    static std::string WeldedSection(const std::string& profile) {
        // The sizes go out as height at start, web, height at end, then width and thickness of a
        // flange. Height 500, web 10, flanges 200 by 15 give "TAPERED 500 10 500 200 15", each
        // with six decimals.
        constexpr int iShape = 1, rolled = 1001;
        int type = 0, subType = 0;
        // The colons are needed: in this class the plain name means the conversion table.
        if (!::profiles()->GetProfileTypeAndSubType(profile, 1, type, subType) || type != iShape || subType == rolled) return {};
        // Takes the first of the names that has a positive value, so one call serves both a
        // section of constant height and a tapered one. Zero means that none has.
        const auto size = [&profile](std::initializer_list<const char*> names) {
            double value = 0;
            for (const char* name : names)
                if (::profiles()->GetProfileProperty(profile, name, value) && value > 0) return value;
            return 0.0;
        };
        const double start = size({"HEIGHT", "HEIGHT_1"}), end = size({"HEIGHT", "HEIGHT_2"}), web = size({"WEB_THICKNESS"});
        const double width = size({"WIDTH", "FLANGE_WIDTH_1"}), flange = size({"FLANGE_THICKNESS", "FLANGE_THICKNESS_1"});
        const double lowerWidth = size({"FLANGE_WIDTH_2"}), lowerFlange = size({"FLANGE_THICKNESS_2"});
        if (start <= 0 || end <= 0 || web <= 0 || width <= 0 || flange <= 0) return {};
        std::string text = "TAPERED";
        // The sizes of the second flange are zero when the profile has none, and then drop out of
        // the text. The others were tested above.
        for (const double value : {start, web, end, width, flange, lowerWidth, lowerFlange})
            if (value > 0) text += FormatText(" %f", value);
        return text;
    }

    struct Property_s {
        std::string text;
        bool isEven = false;     // though it tapers
        bool isUnknown = false;  // a name that no table has
    };
    const Property_s& Property(const std::string& profile) {  // many members have the same one
        // The entry is made empty and filled only when it is new, so each profile is looked up in
        // the catalog once.
        const auto [known, isNew] = properties.try_emplace(profile);
        if (isNew) known->second = PropertyOf(profile);
        return known->second;
    }

    // The first description that fits wins: by sizes, then as a welded section, then by name.
    // Round tubes of the first type are written by sizes even when the option is off.
    Property_s PropertyOf(const std::string& profile) {
        const auto [type, height, width] = model::GetProfileSize(profile);
        const auto& sizes = gdGeometryDataProvider_c(0, 0).GetData(profile).geometry.data.values;
        // Each size has a value at the start and one at the end; a difference of more than 0.01
        // makes the section tapered. The descriptions by sizes use the start only, which is why
        // they pass this on for the warning.
        const bool isTapered = std::ranges::any_of(sizes, [](const auto& size) { return std::abs(size[0] - size[1]) > 0.01; });
        const double wall = sizes[2][0];
        if (bySizes && type == box) return {FormatText("TABLE ST TUBE DT %f WT %f TH %f", height, width, wall), isTapered};
        if (type == tube || (bySizes && type == otherTube))
            return {FormatText("TABLE ST PIPE OD %f ID %f", height, height - 2 * wall), isTapered};
        if (bySizes && type == roundBar) return {FormatText("PRI YD %f", height), isTapered};
        if (bySizes && type == flat) return {FormatText("PRI YD %f ZD %f", height, width), isTapered};
        // A name in the user's file goes before the welded description, and it also counts as
        // known, so it raises no warning.
        const bool isGiven = std::ranges::count(profiles.pairs, profile, &qz_conversion_table_t::Pair_s::program);
        // Both heights are in this text, so the taper isn't lost and isEven stays false.
        if (const std::string welded = isGiven ? "" : WeldedSection(profile); !welded.empty()) return {welded};
        std::string name = profile;
        const bool isConverted = qz_convert_name(name, profiles);
        if (!isConverted && name.find(' ') != name.npos) name = models().ConvertProfileName(name);  // 12 1/4" has blanks, 311.15 has none
        const bool isKnown = isGiven || ::profiles()->IsLibraryProfile(profile);
        return {"TABLE ST " + name.substr(0, name.find(' ')), false, !isKnown};
    }

    void Offsets() {  // from the joints to the middle of the section
        Block_c lines(text, "MEMBER OFFSETS\n*");
        for (const fem_member_t& member : fem.members) {
            if (member.segment > 1 || !Profile(member)) continue;
            const std::array<Vector_c, 2> offsets = fem_member_eccentricities(fem, member);
            for (const int end : {0, 1})
                if (const Vector_c& d = offsets[end]; geometry::Length(d) > 0.001)
                    lines += FormatText("%d %s %f %f %f\n", member.id, end ? "END" : "START", d.x, d.z, 0 - d.y);
        }
    }

    void Constants() {
        // Without concrete, one pair of lines in the title serves all members. With any concrete,
        // each member gets its own pair, steel ones too.
        const bool isAnyConcrete = std::ranges::any_of(fem.members, [this](const fem_member_t& member) { return IsConcrete(member); });
        Block_c lines(text, std::string("CONSTANTS\n*") + (isAnyConcrete ? "" : "\nE 210 ALL\nDENSITY STEEL ALL"));
        // Brings out the title, which holds the constants for all members, even if no line follows
        // it.
        if (std::ranges::any_of(fem.members, [this](const fem_member_t& member) { return Profile(member); })) lines += "";
        for (const fem_member_t& member : fem.members)
            if (isAnyConcrete && member.segment <= 1 && Profile(member))
                lines += IsConcrete(member)
                             ? FormatText("E %f MEMB  %d\nDENSITY CONCRETE MEMB  %d\n", ConcreteModulus(member), member.id, member.id)
                             : FormatText("E 210 MEMB  %d\nDENSITY STEEL MEMB  %d\n", member.id, member.id);
        for (const fem_member_t& member : fem.members) {
            geoTransformation_t system;
            if (member.segment > 1 || !fem_member_system(fem, member, system)) continue;
            const Vector_c start = fem.nodes.Find(member.nodes[0])->p, end = fem.nodes.Find(member.nodes[1])->p,
                           height = geometry::TransformDirection(system.toGlobal, {0, 1, 0});
            const auto along = [&](double beta) { return geometry::Dot(height, fem_height_direction(start, end, beta)); };
            // The angle comes from the parts of the member's height along the directions for 0 and
            // 90 degrees. A height that lies along the second one gives atan2(1, 0), which is 90
            // degrees.
            double beta = std::atan2(along(std::numbers::pi / 2), along(0));
            // STAAD turns an angle by its principal axes, which stand 135 degrees off. The
            // remainder brings the result back between -180 and 180: -90 becomes -225 and then
            // 135.
            if (const std::string* profile = Profile(member); profile && model::GetProfileSize(*profile).type == staadAngle)
                beta = std::remainder(beta - staadAngleTurn, 2 * std::numbers::pi);
            const double degrees = beta * 180 / std::numbers::pi;
            if (std::abs(degrees) > 0.01) lines += FormatText("BETA %f MEMB  %d\n", degrees, member.id);
        }
    }

    const fem_database_c& fem;
    const int table;
    const bool bySizes;
    OutputFile_c& text;
    int& left;
    qz_conversion_table_t profiles;
    std::unordered_map<std::string, Property_s> properties;
    std::set<int> even, unknown;  // parts
};

}  // namespace

int staad_export(int macro) {
    return fem_run_export(macro, [macro](fem_database_c& fem, const std::string& file, OutputFile_c& out, int& left) {
        // Must come before the writer, which skips every segment behind the first.
        if (qzIntParameter("combine_segmented", macro, 0)) fem_combine_segmented_members(fem, false);  // its members have one section each
        return Writer_c(fem, macro, out, left).Write(file);
    });
}
