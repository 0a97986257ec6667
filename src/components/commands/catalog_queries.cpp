/*
 * Answers questions about profiles, materials, bolts, studs and reinforcing bars from the
 * catalogs, and adds profiles and cross sections. A query looks its row up first and copies it
 * into the caller's record or buffer only when it was found, so 0 goes with outputs left as they
 * were. Texts and numbers that come in are checked or converted before a catalog sees them. The
 * profile catalog and the bar catalog may be absent, which is tested before use; the bolt and
 * material catalogs are taken to be there.
 */
#include "components/commands/catalog_queries.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_scan.h"
#include "catalogs/profiles/catalog_files.h"
#include "components/commands/library_access.h"
#include "components/rpc/command.h"
#include "corpa/objects/co_bolt.h"
#include "fundora/text.h"
#include "indexa/bolts.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "indexa/reinforcement.h"
#include "misc/construction/cross_sections.h"

using namespace component;

namespace {

catalogs::BoltCatalog_i& bolts() { return *catalogs::BoltCatalog_i::Get(); }
catalogs::MaterialCatalog_i& materials() { return *catalogs::MaterialCatalog_i::Get(); }

// The type is the place in the list, counted from 1: "I" gives 1, "PL" 5 and "T" 10. Other text is
// read as a number, so "12" gives 12, and what is neither gives 0. The order of the names is
// therefore part of the result and must not change.
int profileTypeOf(const std::string& name) {
    constexpr std::string_view names[] = {"I", "L", "Z", "U", "PL", "D", "PD", "P", "C", "T"};
    const auto found = std::ranges::find(names, name);
    return found != std::end(names) ? int(found - names) + 1 : tools::ReadInteger(name).value_or(0);
}

// Makes a catalog entry of one sent profile, or nothing if its type has no default properties or a
// dimension is unusable. The dimensions come without names: the catalog's default properties give
// the names, and the order links the two.
std::optional<catalogs::ProfileEntry_s> newProfile(const qz_new_profiles_t::Entry_s& sent) {
    catalogs::ProfileEntry_s entry{sent.Get(sent.name), profileTypeOf(sent.Get(sent.typeName)), sent.Get(sent.subType), {}};
    // A subtype of 0 stands for the first one that the type has.
    if (const auto subTypes = ucmdProfiles()->GetSubTypes(entry.type); !entry.subType && !subTypes.empty()) entry.subType = subTypes[0].id;
    std::vector<pdbProfileParameter_t> dimensions;
    if (!ucmdProfiles()->GetDefaultProperties(entry.type, entry.subType, dimensions)) return std::nullopt;
    for (size_t i = 0; i < std::min(dimensions.size(), sent.MostDimensions); ++i) {
        const double value = sent.Get(sent.dimensions[i]);
        // The first dimension must be above 0, while later ones may be 0. A negative value or one
        // that is no number refuses the whole profile.
        if (!ucmdIsValid(value) || value < 0 || (i == 0 && value == 0)) return std::nullopt;
        entry.values.emplace_back(dimensions[i].name, value);
    }
    return entry;
}

// The name is put into the key field of an empty row, which the catalog then completes. Here 0
// means found, unlike the calls that answer true.
std::optional<catalogs::Assembly_s> findAssembly(std::string_view name) {
    catalogs::Assembly_s assembly;
    PutText(assembly.ass_din, name);
    return bolts().GetAssemblyByName(assembly) == 0 ? std::optional(assembly) : std::nullopt;
}

// The default name sorts before all others. With both names the default, b != first is false, as a
// strict order for sorting requires: nothing may come before itself.
bool catCompareNamesDefaultFirst(const std::string& a, const std::string& b) {
    const std::string_view first = diaGetLabelText("albl_Default");
    return a == first || b == first ? b != first : tool_strcmp_natural(a.c_str(), b.c_str()) < 0;
}

int putRebar(const catalogs::Rebar_s& bar, qz_rebar_entry_t& out) {
    out.Set(out.grade, bar.grade);
    out.Set(out.size, bar.size);
    out.Set(out.usage, bar.usage);
    out.Set(out.nominalDiameter, bar.nominalDiameter);
    out.Set(out.actualDiameter, bar.actualDiameter);
    out.Set(out.weightPerMetre, bar.weightPerMetre);
    out.Set(out.area, bar.area);
    out.Set(out.bendingRadius, bar.bendingRadius);
    // Each hook's angle, radius and length go to the same index of three separate arrays.
    for (size_t i = 0; i < std::size(bar.hook); ++i) {
        out.Set(out.hookAngle[i], bar.hook[i].angle);
        out.Set(out.hookRadius[i], bar.hook[i].radius);
        out.Set(out.hookLength[i], bar.hook[i].length);
    }
    return 1;
}

}  // namespace

int ucmdGetProfileData(const char* profile, qz_profile_data_t& out) {
    catalogs::ProfileData_s data;
    if (!ucmdProfiles() || !ucmdProfiles()->GetProfileData(profile, data)) return 0;
    out.Set(out.type, data.type);
    for (size_t i = 0; i < std::size(data.v); ++i) out.Set(out.values[i], data.v[i]);
    return 1;
}

int ucmdGetProfileCrossSectionLocations(const char* profile, int& count, std::span<double> out) {
    std::vector<double> places;
    if (!ucmdProfiles() || !ucmdProfiles()->GetCrossSectionLocations(profile, places)) return 0;
    // Set only after the lookup succeeded, so a failure leaves the caller's count alone.
    count = ucmdCopyOut(places, out);
    return 1;
}

int ucmdGetProfileCrossSectionPoints(const char* profile, double place, int accuracy, double length, int outline, int& outlines, int& count,
                                     std::span<qz_section_point_t> out) {
    catalogs::Outlines_t all;
    if (!ucmdProfiles() || !ucmdIsValid(place) || !ucmdIsValid(length)) return 0;
    if (!ucmdProfiles()->GetCrossSections(profile, place, accuracy, length, all)) return 0;
    // A section without outlines is given one empty outline. Asking for outline 0 then succeeds
    // with outlines 1 and count 0, while outline 1 is refused.
    if (all.empty()) all.emplace_back();
    if (outline < 0 || outline >= std::ssize(all)) return 0;
    outlines = int(all.size());
    // Cut to the caller's room: an outline of 40 points and a buffer of 32 give count 32. The
    // number of outlines is always the full one, so the caller can ask for them one after another.
    count = int(std::min(all[outline].size(), out.size()));
    for (int i = 0; i < count; ++i) {
        const catalogs::OutlinePoint_s& p = all[outline][i];
        qz_section_point_t& to = out[i];
        to.Set(to.point, {p.x, p.y, p.z});
        to.Set(to.chamfer, p.chamfer);
        to.Set(to.kind, p.kind);
        to.Set(to.chamfer1, p.chamfer1);
        to.Set(to.chamfer2, p.chamfer2);
        to.Set(to.radius, p.radius);
        to.Set(to.angle, p.angle);
    }
    return 1;
}

int ucmd_get_profile_property_double(const char* profile, const char* property, double& value) {
    return ucmdProfiles() && ucmdProfiles()->GetProfileProperty(profile, property, value);
}

int ucmd_get_profile_property_int(const char* profile, const char* property, int& value) {
    return ucmdProfiles() && ucmdProfiles()->GetProfileProperty(profile, property, value);
}

int ucmd_get_profile_property_string(const char* profile, const char* property, std::span<char> out) {
    if (!ucmdProfiles()) return 0;
    std::string label;
    // The property is first tried as a yes or no, then as text. Both end as a label that
    // diaGetLabelText turns into what the user reads.
    if (bool flag = false; ucmdProfiles()->GetProfileProperty(profile, property, flag))
        label = flag ? "albl_Yes" : "albl_No";
    else if (!ucmdProfiles()->GetProfileProperty(profile, property, label))
        return 0;
    PutText(out, diaGetLabelText(label.c_str()));
    return 1;
}

int ucmdIsSketchedOrParametricProfileWithoutCaching(const char* profile) {
    return ucmdProfiles() && ucmdProfiles()->IsParametricProfileName(profile);
}

// The name is replaced in its own buffer, so it is copied into a string before the result is
// written. Without a profile catalog it stays as it came, but zero is set in any case.
void ucmd_normprof(std::span<char> profile, int& zero) {
    zero = 0;
    if (ucmdProfiles()) PutText(profile, ucmdProfiles()->ConvertProfileName(std::string(TextIn(profile))));
}

int ucmdEncodeProfileName(const char* profile, std::span<char> encoded) {
    PutText(encoded, profile);
    return 1;
}

// All entries are converted before the catalog gets any. If the third of five is refused, the
// first two aren't inserted either.
int ucmd_insert_profile(const qz_new_profiles_t& sent) {
    const int count = sent.Get(sent.count);
    if (!ucmdProfiles() || count < 0 || count > int(sent.MostEntries)) return 0;
    std::vector<catalogs::ProfileEntry_s> entries;
    for (int i = 0; i < count; ++i) {
        const std::optional<catalogs::ProfileEntry_s> entry = newProfile(sent.Get(sent.entries[i]));
        if (!entry) return 0;
        entries.push_back(*entry);
    }
    return ucmdProfiles()->InsertProfiles(entries);
}

int ucmd_insert_crossec(const char* name, const qz_points_t& outline) {
    // The points are checked first, so a polygon with a coordinate that is no number never gets to
    // the catalog.
    return ucmdAreValid(outline.Items()) && InsertCrossSectionFromPolygon(name, outline.Items());
}

int ucmd_save_profile_database(int, int kind) { return ucmdProfiles() && diaCatalogFileActionForKind2(ucmdProfiles(), kind); }

int ucmd_get_material_property_double(const char* material, const char* property, double& value) {
    return materials().GetProperty(material, property, value);
}

int ucmd_get_material_property_int(const char* material, const char* property, int& value) {
    return materials().GetProperty(material, property, value);
}

int ucmd_get_material_property_string(const char* material, const char* property, std::span<char> out) {
    std::string text;
    if (!materials().GetProperty(material, property, text)) return 0;
    PutText(out, text);
    return 1;
}

int ucmd_get_screw_ass_by_ass_standard(const char* standard, qz_screw_assembly_t& out) {
    const std::optional<catalogs::Assembly_s> row = findAssembly(standard);
    if (!row) return 0;
    out.Set(out.name, row->ass_din);
    size_t i = 0;
    // The order here fixes the places in the record: din is 0, screw 1, the nuts 2 and 3, the
    // washers 4 to 6.
    for (const char* text : {row->din, row->screw, row->nut1, row->nut2, row->washer1, row->washer2, row->washer3})
        out.Set(out.standards[i++], text);
    out.Set(out.material, row->material);
    out.Set(out.finish, row->surf_finish);
    out.Set(out.grade, row->grade);
    out.Set(out.shortName, row->short_name);
    out.Set(out.productGrade, row->prod_grade);
    return 1;
}

int ucmd_get_screw_item_from_screwdb(qz_screw_item_t& out, double size, const char* standard, double length) {
    catalogs::Screw_s row;
    if (!ucmdIsValid(size) || !ucmdIsValid(length) || !bolts().FindScrew(row, size, standard, length)) return 0;
    out.Set(out.name, row.name);
    out.Set(out.standard, row.standard);
    out.Set(out.type, row.type);
    out.Set(out.reserved, row.reserved);
    out.Set(out.diameter, row.diameter);
    out.Set(out.length, row.length);
    out.Set(out.weight, row.weight);
    size_t i = 0;
    // The six measures p1 to p6 land at 0 to 5.
    for (const float measure : {row.p1, row.p2, row.p3, row.p4, row.p5, row.p6}) out.Set(out.measures[i++], measure);
    return 1;
}

// Goes from the bolt group to the assembly of its standard, and from there to the assembly's screw
// standard. Without the group or the assembly the type is 0.
int ucmd_get_screw_type(int id) {
    const std::optional<db_bolt_s> bolt = ucmdRead<db_bolt_s>(id);
    const std::optional<catalogs::Assembly_s> assembly = bolt ? findAssembly(bolt->standard) : std::nullopt;
    if (!assembly) return 0;
    catalogs::Screw_s row;
    const bool isHolesOnly = coBolt_c::TestStructure(bolt->structure, 6);
    // FindScrew may give a longer screw than asked for, so its length is compared. With a group
    // length of 73 and a found row of 75 the difference of 2 is too much, and the type comes from
    // the search below.
    if (!isHolesOnly && bolts().FindScrew(row, bolt->size, assembly->screw, bolt->length) && std::abs(row.length - bolt->length) < 0.01)
        return row.type;
    // Also the way for groups with holes only, whose own length isn't used. The fixed length 10
    // serves just to find a row of this size and standard; its type is the answer.
    return bolts().FindScrew(row, bolt->size, assembly->screw, 10) ? row.type : 0;
}

int ucmdCheckIsStudStandard(const char* standard) { return bolts().IsStudStandard(standard); }

int ucmdGetJointStudStandard(std::span<char> out, int kind) {
    std::string standard;
    // The comparison decides which standard counts as the first, so one with the default name is
    // preferred.
    if (!bolts().GetStudStandard(standard, kind, catCompareNamesDefaultFirst)) return 0;
    PutText(out, standard);
    return 1;
}

int ucmdGetJointStudSize(const char* standard, double& size) { return bolts().GetStudSize(standard, size); }

int ucmdGetJointStudLength(const char* standard, double size, double& length) {
    // A size that is no number fails this comparison as well.
    return size > 0 && bolts().GetStudLength(standard, size, length);
}

int ucmdGetMarketSize(const char*, double&, int) { return 0; }  // the catalogs have no sizes that the trade keeps in stock

int ucmdGetRebarDbData(qz_rebar_entry_t& entry) {
    catalogs::RebarCatalog_i* catalog = catalogs::GetRebarCatalog();
    // The entry is both question and answer: grade, size and usage are read from it before
    // putRebar writes over it.
    const catalogs::Rebar_s* bar = catalog ? catalog->Find(entry.Get(entry.grade), entry.Get(entry.size), entry.Get(entry.usage)) : nullptr;
    return bar && putRebar(*bar, entry);
}

int ucmdGetAllRebarDbData(const int& index, qz_rebar_entry_t& out) {
    catalogs::RebarCatalog_i* catalog = catalogs::GetRebarCatalog();
    // The end of the list is the caller's signal to stop: with 200 bars, index 199 still gives one
    // and 200 answers 0.
    return catalog && index >= 0 && index < std::ssize(catalog->All()) && putRebar(catalog->All()[index], out);
}

RPC_COMMAND(ucmdGetProfileData);
RPC_COMMAND(ucmdGetProfileCrossSectionLocations);
RPC_COMMAND(ucmdGetProfileCrossSectionPoints);
RPC_COMMAND(ucmd_get_profile_property_double);
RPC_COMMAND(ucmd_get_profile_property_int);
RPC_COMMAND(ucmd_get_profile_property_string);
RPC_COMMAND(ucmdIsSketchedOrParametricProfileWithoutCaching);
RPC_COMMAND(ucmd_normprof);
RPC_COMMAND(ucmdEncodeProfileName);
RPC_COMMAND(ucmd_insert_profile);
RPC_COMMAND(ucmd_insert_crossec);
RPC_COMMAND(ucmd_save_profile_database);
RPC_COMMAND(ucmd_get_material_property_double);
RPC_COMMAND(ucmd_get_material_property_int);
RPC_COMMAND(ucmd_get_material_property_string);
RPC_COMMAND(ucmd_get_screw_ass_by_ass_standard);
RPC_COMMAND(ucmd_get_screw_item_from_screwdb);
RPC_COMMAND(ucmd_get_screw_type);
RPC_COMMAND(ucmdCheckIsStudStandard);
RPC_COMMAND(ucmdGetJointStudStandard);
RPC_COMMAND(ucmdGetJointStudSize);
RPC_COMMAND(ucmdGetJointStudLength);
RPC_COMMAND(ucmdGetMarketSize);
RPC_COMMAND(ucmdGetRebarDbData);
RPC_COMMAND(ucmdGetAllRebarDbData);
