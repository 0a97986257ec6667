/*
 * Owns the records of the reinforcement dialogs, binds their members to dialog fields, and answers
 * questions about grades, sizes and radii from the catalog. Lists of members come from .inc files,
 * which are included once for the field bindings and once for the record layouts, so both stay in
 * step. Dialogs have one record for what is applied and another for what is being edited;
 * diaRebarRecordOfDialog picks between them. The functions at the end turn list texts into values
 * and look up bars.
 */
#include "dialogs/reinforcement/rebar_attributes.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"

namespace {

dia_rebar_attr_t roundGroup() {  // its bars are bent by their shape
    dia_rebar_attr_t values;
    // Makes the text "0": the digit and then the zero that ends it.
    values.bending_radius[0] = '0';
    values.bending_radius[1] = 0;
    return values;
}

// Copies the fields into storage that lasts until the program ends, since the initializer list is
// gone after the call while the returned pointer is kept in use. Members without a field name are
// dropped first, as they would end the list too early.
const da_field_t* boundTo(std::initializer_list<da_field_t> all) {  // the first field without a name ends them
    static std::vector<std::vector<da_field_t>> kept;
    std::vector<da_field_t> fields;
    std::ranges::copy_if(all, std::back_inserter(fields), [](const da_field_t& field) { return field.name != nullptr; });
    fields.push_back({});
    // When the outer vector grows, the inner ones are moved and keep their buffers, so pointers
    // handed out earlier stay valid.
    return kept.emplace_back(std::move(fields)).data();
}

// NUMBER and TEXT lead to whatever INTEGER means at the place of use. Defining INTEGER anew before
// an include is therefore enough to change what all three produce; the size of a text is not
// needed here.
#define NUMBER INTEGER
#define TEXT(member, size, field, value) INTEGER(member, field, value)

#define INTEGER(member, field, value) DA_FIELD(dia_rebar_attr_t, field, member),
const da_field_t* rebarFields() {
    return boundTo({
#include "dialogs/reinforcement/rebar_fields.inc"
    });
}
#undef INTEGER

#define INTEGER(member, field, value) DA_FIELD(dia_rebar_mesh_attr_t, field, member),
const da_field_t* meshFields() {
    return boundTo({
#include "dialogs/reinforcement/mesh_fields.inc"
    });
}
#undef INTEGER

#define INTEGER(member, field, value) DA_FIELD(dia_rebar_strand_pattern_t, field, member),
// The columns of the unbonding table belong to a record of their own, so they are bound by hand
// after those from the list.
const da_field_t* strandFields() {
    using Row = dia_unbonding_table_t;
    return boundTo({
#include "dialogs/reinforcement/strand_fields.inc"
        DA_FIELD(Row, "ColStrandLocations", ColStrandLocations), DA_FIELD(Row, "ColFromStart", ColFromStart),
        DA_FIELD(Row, "ColMiddleToStart", ColMiddleToStart), DA_FIELD(Row, "ColMiddleToEnd", ColMiddleToEnd),
        DA_FIELD(Row, "ColFromEnd", ColFromEnd)});
}
#undef INTEGER

#define INTEGER(member, field, value) DA_FIELD(dia_rebar_splice_attr_t, field, member),
const da_field_t* spliceFields() {
    return boundTo({
#include "dialogs/reinforcement/splice_fields.inc"
    });
}
#undef INTEGER

}  // namespace

DA_RECORD(dia_rebar_attr_t);
DA_RECORD(dia_rebar_mesh_attr_t);
DA_RECORD(dia_rebar_strand_pattern_t);
DA_RECORD(dia_unbonding_table_t);
DA_RECORD(dia_rebar_splice_attr_t);
DA_DIALOG(rebar_attrib, rebarFields());
DA_DIALOG(rebar_mesh_attrib, meshFields());
DA_DIALOG(rebar_mesh_catalog, meshFields());
DA_DIALOG(rebar_strand_pattern_attr, strandFields());
DA_DIALOG(rebar_splice_attr, spliceFields());

#define INTEGER(member, field, value) GR_FIELD(dia_rebar_attr_t, member),
// Unlike the bindings, the layout also takes members without a dialog field. The array is static
// because the result refers to it after the return. The other layouts work the same way.
gr_resource_t diaRebarLayout() {
    static constexpr gr_resource_field_t fields[] = {
#include "dialogs/reinforcement/rebar_fields.inc"
    };
    return {"dia_rebar_attr_t", fields};
}
#undef INTEGER

#define INTEGER(member, field, value) GR_FIELD(dia_rebar_mesh_attr_t, member),
gr_resource_t diaRebarMeshLayout() {
    static constexpr gr_resource_field_t fields[] = {
#include "dialogs/reinforcement/mesh_fields.inc"
    };
    return {"dia_rebar_mesh_attr_t", fields};
}
#undef INTEGER

#define INTEGER(member, field, value) GR_FIELD(dia_rebar_strand_pattern_t, member),
gr_resource_t diaStrandPatternLayout() {
    static constexpr gr_resource_field_t fields[] = {
#include "dialogs/reinforcement/strand_fields.inc"
    };
    return {"dia_rebar_strand_pattern_t", fields};
}
#undef INTEGER

#define INTEGER(member, field, value) GR_FIELD(dia_rebar_splice_attr_t, member),
gr_resource_t diaRebarSpliceLayout() {
    static constexpr gr_resource_field_t fields[] = {
#include "dialogs/reinforcement/splice_fields.inc"
    };
    return {"dia_rebar_splice_attr_t", fields};
}
#undef INTEGER

// A static inside the function is built on first use, so other files can ask for the record during
// their own start-up. Callers get a reference, and what they change is changed for all.
dia_rebar_attr_t& diaGetSingleRebarAttributes() {
    static dia_rebar_attr_t values;
    return values;
}
dia_rebar_attr_t& diaGetRebarGroupAttributes() {
    static dia_rebar_attr_t values;
    return values;
}
// Curves and circles start with a radius of "0"; each has its own copy, so a change to one does
// not reach the other.
dia_rebar_attr_t& diaGetRebarCurveAttributes() {
    static dia_rebar_attr_t values = roundGroup();
    return values;
}
dia_rebar_attr_t& diaGetRebarCircleAttributes() {
    static dia_rebar_attr_t values = roundGroup();
    return values;
}
dia_rebar_mesh_attr_t& diaGetRebarMeshAttributes() {
    static dia_rebar_mesh_attr_t values;
    return values;
}
dia_rebar_strand_pattern_t& diaGetStrandPatternAttributes() {
    static dia_rebar_strand_pattern_t values;
    return values;
}
diaUnbonding_t& diaGetStrandUnbonding() {
    static diaUnbonding_t rows;
    return rows;
}
// The variable serves only to make the registration run at start-up. The callback empties the rows
// and leaves the container itself in place.
[[maybe_unused]] static const bool isForgotten = diaForgetWithModel([] { diaGetStrandUnbonding().clear(); });

dia_rebar_splice_attr_t& diaGetRebarSpliceAttributes() {
    static dia_rebar_splice_attr_t values;
    return values;
}

// The first request for a name creates its record with default values. Map entries don't move when
// others are added, so a reference may be held on to.
dia_rebar_attr_t& diaGetRebarDialogRecord(std::string_view dialog) {
    static std::map<std::string, dia_rebar_attr_t, std::less<>> values;
    return values[std::string(dialog)];
}
dia_rebar_mesh_attr_t& diaGetRebarMeshDialogRecord() {
    static dia_rebar_mesh_attr_t values;
    return values;
}
dia_rebar_strand_pattern_t& diaGetStrandPatternDialogRecord() {
    static dia_rebar_strand_pattern_t values;
    return values;
}
dia_rebar_splice_attr_t& diaGetRebarSpliceDialogRecord() {
    static dia_rebar_splice_attr_t values;
    return values;
}

// Gives the record being edited while the dialog is displayed, otherwise the applied one. The
// result has lost its type, so the caller must cast it to the type that belongs to this dialog
// name; an unknown name gives null.
void* diaRebarRecordOfDialog(std::string_view dialog) {
    const auto either = [&](auto& open, auto& applied) -> void* { return diaIsDialogDisplayed(std::string(dialog)) ? &open : &applied; };
    if (dialog == "single_rebar") return either(diaGetRebarDialogRecord(dialog), diaGetSingleRebarAttributes());
    if (dialog == "rebar_group") return either(diaGetRebarDialogRecord(dialog), diaGetRebarGroupAttributes());
    if (dialog == "rebar_curve") return either(diaGetRebarDialogRecord(dialog), diaGetRebarCurveAttributes());
    if (dialog == "rebar_circle") return either(diaGetRebarDialogRecord(dialog), diaGetRebarCircleAttributes());
    if (dialog == "rebar_mesh") return either(diaGetRebarMeshDialogRecord(), diaGetRebarMeshAttributes());
    if (dialog == "rebar_strand_pattern") return either(diaGetStrandPatternDialogRecord(), diaGetStrandPatternAttributes());
    if (dialog == "rebar_splice") return either(diaGetRebarSpliceDialogRecord(), diaGetRebarSpliceAttributes());
    return nullptr;
}

// Distances read before a parse failed are thrown away, so an empty result covers both a bad list
// and an empty one.
std::vector<double> diaRebarDistances(const std::string& list) {
    std::vector<double> distances;
    if (!models().ParseList(list, distances)) distances.clear();
    return distances;
}

// Expands counts into single items: "3*8 10" gives 8, 8, 8, 10. Words with two stars or nothing
// after the star are skipped, and a count that is no number counts as 0. The limit keeps a huge
// count from filling the memory.
std::vector<std::string> diaRebarExpandRepeatList(const std::string& list) {
    constexpr int most = 10000;  // wires of a mesh
    std::vector<std::string> items;
    std::istringstream words(list);
    for (std::string word; words >> word;) {
        const size_t star = word.find('*');
        if (star == std::string::npos)
            items.push_back(word);
        else if (word.find('*', star + 1) == std::string::npos && star + 1 < word.size())
            items.insert(items.end(), std::clamp(std::atoi(word.c_str()), 0, most), word.substr(star + 1));
    }
    return items;
}

bool diaIsRebarInCatalog(const std::string& grade, const std::string& size) {
    catalogs::RebarCatalog_i* const catalog = catalogs::GetRebarCatalog();
    return catalog && catalog->Find(grade, size);
}

// Finds the radius to use after a change of grade or size, but only if the present one is a single
// value that agrees with the catalog for the former bar. A radius typed by hand thus gives an
// empty result and can be left alone.
std::optional<double> diaBendingRadiusFor(const diaBar_t& now, const diaBar_t& before, const std::vector<double>& radii) {
    constexpr int mainBar = 1;
    constexpr double thickestStirrup = 13;
    catalogs::RebarCatalog_i* const catalog = catalogs::GetRebarCatalog();
    const catalogs::Rebar_s* const old = catalog && radii.size() == 1 ? catalog->Find(before.first, before.second, 0, radii[0]) : nullptr;
    if (!old || std::abs(old->bendingRadius - radii[0]) >= 0.01) return {};
    // The new bar is sought with the usage of the old one, but above 13 as a main bar: a 12 keeps
    // the usage, a 16 does not. No such bar, or one without a radius, gives an empty result.
    const catalogs::Rebar_s* bar = catalog->Find(now.first, now.second, old->usage);
    if (bar && bar->nominalDiameter > thickestStirrup) bar = catalog->Find(now.first, now.second, mainBar);
    return bar && bar->bendingRadius > 0 ? std::optional(bar->bendingRadius) : std::nullopt;
}

bool diaGetStandardHook(const std::string& grade, const std::string& size, const std::string& bendingRadii, int shape,
                        double (&values)[3]) {
    catalogs::RebarCatalog_i* const catalog = catalogs::GetRebarCatalog();
    if (!catalog) return false;
    const std::vector<double> radii = diaRebarDistances(bendingRadii);
    // Several bars may share grade and size, so the first radius helps to choose; 0 is passed when
    // the list has none.
    const catalogs::Rebar_s* const bar = catalog->Find(grade, size, 0, radii.empty() ? 0 : radii[0]);
    return bar && catalog->GetHookValues(shape, *bar, values);
}
