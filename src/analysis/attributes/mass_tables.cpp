// Load groups that count as masses, the seismic parameters, and the response spectrum.

#include <algorithm>
#include <set>
#include <string_view>
#include <utility>

#include "analysis/attributes/model_attributes_dialog.h"
#include "analysis/loads/load_groups.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/tools/unit_settings.h"
#include "calvix/model.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "fundora/text.h"

namespace {

// Rows pass through the table functions as raw memory, so the order and types of the members have
// to match the columns.
struct Row_s {  // of the table of modal masses; that of seismic ones ends before the direction
    char name[128];
    double factor;
    int direction;
};

constexpr const char *seismicTable = "SeismicMassLoadGroupTable", *modalTable = "ModalAnalysisMassLoadGroupTable";
const char* tableOf(bool modal) { return modal ? modalTable : seismicTable; }
const char* listOf(bool modal) { return modal ? "ModalLoadGroupList" : "LoadGroupList"; }

// Table and list complement each other: a group is offered only while it has no row. This has to
// run after each change of the table, because it reads the table to see what is left.
void refillList(bool modal) {  // the groups that are not in the table
    std::vector<const char*> texts;
    std::vector<int> ids;
    const std::vector<loadmGroup_s> groups = loadmListGroups();
    const std::vector<analysisMass_s> masses = analysisReadMasses(modal);
    for (const loadmGroup_s& group : groups)
        if (!std::ranges::count(masses, group.id, &analysisMass_s::group)) {
            ids.push_back(group.id);
            // The texts point into groups, which lives until the list has been filled.
            texts.push_back(group.name.c_str());
        }
    kit_dad_listclearitems(listOf(modal));
    if (!ids.empty()) kit_dad_listinsertitems(listOf(modal), texts.data(), ids.data(), static_cast<int>(ids.size()), 0);
}

// The name is looked up afresh and mass.name is ignored, so callers may leave it blank. A group
// that no longer exists gets no row. The group's id becomes the key of the row.
bool insert(bool modal, const analysisMass_s& mass) {
    const std::vector<loadmGroup_s> groups = loadmListGroups();
    const auto group = std::ranges::find(groups, mass.group, &loadmGroup_s::id);
    if (group == groups.end()) return false;
    Row_s row{"", mass.factor, mass.direction};
    tools::CopyUtf8(row.name, group->name);
    return diaTableInsertRowAt(tableOf(modal), mass.group, &row);
}

// Names the fields to show for a seismic type. Most types extend one of two base sets; 4 and 7
// have sets of their own. Type 0 and others without a case get the usual set.
std::set<std::string_view> parametersOf(int type) {
    const std::set<std::string_view> usual{"SeismicZone",    "SeismicRwX",     "SeismicRwY",        "SeismicCTValue",
                                           "SeismicPeriodX", "SeismicPeriodY", "SeismicInclAccLoad"};
    const std::set<std::string_view> mapped{"SeismicRwX",     "SeismicRwY",         "SeismicCTValue",   "SeismicPeriodX",
                                            "SeismicPeriodY", "SeismicInclAccLoad", "SeismicSiteClass", "SeismicTL",
                                            "SeismicK",       "SeismicFA",          "SeismicFV"};
    // Takes the base set by value, so that adding names leaves the original alone.
    const auto with = [](std::set<std::string_view> names, std::initializer_list<std::string_view> more) {
        names.insert(more);
        return names;
    };
    switch (type) {
        case 1: return with(usual, {"SeismicSoilProfileType", "SeismicNAFactor", "SeismicNVFactor"});
        case 2: return with(usual, {"SeismicSoilFactor"});
        case 4:
            return {"SeismicZone", "SeismicPeriodX", "SeismicPeriodY", "SeismicInclAccLoad", "SeismicRF",
                    "SeismicSS",   "SeismicST",      "SeismicDM",      "SeismicDT"};
        case 5:
        case 6: return with(usual, {"SeismicSDS", "SeismicSD1", "SeismicS1", "SeismicSiteClass"});
        case 7: return {"SeismicZone", "SeismicNormalCoValue", "SeismicTCValue"};
        case 9: return with(mapped, {"SeismicS1", "SeismicSS"});
        case 10: return with(mapped, {"SeismicZIP"});
        case 11: return with(mapped, {"SeismicLatitude", "SeismicLongitude"});
        default: return usual;
    }
}

// Every field that parametersOf can name. UpdateSeismicFields walks through this list to show or
// hide them, so a new name there has to be added here too, or its visibility is never set.
constexpr const char* parameters[] = {"SeismicInclAccLoad",
                                      "SeismicRwX",
                                      "SeismicRwY",
                                      "SeismicSoilProfileType",
                                      "SeismicSoilFactor",
                                      "SeismicCTValue",
                                      "SeismicRF",
                                      "SeismicSS",
                                      "SeismicNormalCoValue",
                                      "SeismicTCValue",
                                      "SeismicNAFactor",
                                      "SeismicNVFactor",
                                      "SeismicSDS",
                                      "SeismicSD1",
                                      "SeismicS1",
                                      "SeismicSiteClass",
                                      "SeismicST",
                                      "SeismicDM",
                                      "SeismicDT",
                                      "SeismicPeriodX",
                                      "SeismicPeriodY",
                                      "SeismicZIP",
                                      "SeismicLatitude",
                                      "SeismicLongitude",
                                      "SeismicTL",
                                      "SeismicK",
                                      "SeismicFA",
                                      "SeismicFV",
                                      "SeismicZone"};

constexpr int lengthUnit = 10;
bool isImperial() { return untGetUnitSettings().IsImperialInput(lengthUnit); }

}  // namespace

// Collects the keys of the rows, which are group ids, and fetches each row by its key. The result
// follows the order of the table.
std::vector<analysisMass_s> analysisReadMasses(bool modal) {
    std::vector<analysisMass_s> masses;
    std::vector<int> groups;
    kit_dad_listgetitems(tableOf(modal), &groups);
    // The row starts with direction 1 because the seismic table doesn't fill that member; only the
    // modal table's direction is used.
    for (const int group : groups)
        if (Row_s row{"", 1, 1}; diaTableGetRowSelector(tableOf(modal), group, &row))
            masses.push_back({group, row.name, row.factor, modal ? row.direction : 1});
    return masses;
}

// Writes the tables of both dialogs back to themselves after the load groups have changed. Factors
// and directions stay, names are renewed, and groups that are gone drop out. A dialog that can't
// be made current is skipped.
void analysisRefreshMasses() {
    for (const char* const dialog : {analysisNewDialog, analysisEditDialog})
        if (const diaCurrentDialogScope_c scope{dialog})
            for (const bool modal : {false, true}) analysisSetMasses(modal, analysisReadMasses(modal));
}

void analysisSetMasses(bool modal, const std::vector<analysisMass_s>& masses) {
    diaTableDeleteAllRows(tableOf(modal));
    for (const analysisMass_s& mass : masses) insert(modal, mass);
    // The list comes last, as it is worked out from the rows just inserted.
    refillList(modal);
}

// New rows start with factor 1 and direction 1. The selection is copied before the list is
// refilled, which clears its items.
bool analysisAddSelectedMasses(bool modal) {
    const std::vector<int> groups = diaListGetSelectedItemVector(listOf(modal));
    for (const int group : groups) insert(modal, {group, "", 1, 1});
    if (!groups.empty()) refillList(modal);
    return true;
}

bool analysisRemoveSelectedMasses(bool modal) {
    // Having nothing selected isn't an error; the table and the list are left as they are.
    if (diaListGetSelectedItemVector(tableOf(modal)).empty()) return true;
    diaTableDeleteSelectedRows(tableOf(modal));
    refillList(modal);
    return true;
}

// Replaces the target table by the masses of the other one. The source keeps its rows, and rows
// that were only in the target are lost.
bool analysisCopyMasses(bool toModal) {
    std::vector<analysisMass_s> masses = analysisReadMasses(!toModal);
    for (analysisMass_s& mass : masses) mass.direction = 1;
    analysisSetMasses(toModal, masses);
    return true;
}

void diaAnalysisModelAttributesBase_ci::FillMassTables(analysis::AnalysisModel_i& model) {
    // Turns the model's parallel lists into masses. The shorter of groups and factors sets the
    // number: 3 groups with 2 factors give 2 rows.
    const auto fill = [](bool modal, const std::vector<int>& groups, const std::vector<double>& factors,
                         const std::vector<int>& directions) {
        std::vector<analysisMass_s> masses;
        for (size_t i = 0; i < std::min(groups.size(), factors.size()); ++i)
            masses.push_back({groups[i], "", factors[i], i < directions.size() ? directions[i] : 0});
        analysisSetMasses(modal, masses);
    };
    Seismic_s seismic;
    Modal_s modal;
    model.GetSeismic(seismic);
    model.GetModal(modal);
    // The seismic table has no column for a direction, hence the empty list.
    fill(false, seismic.groups, seismic.factors, {});
    fill(true, modal.groups, modal.factors, modal.directions);
    UpdateSeismicFields();
}

// Sets what can be seen and edited from the record's seismic type, so the record has to be up to
// date before the call.
void diaAnalysisModelAttributesBase_ci::UpdateSeismicFields() {
    constexpr int responseSpectrum = 8, asce = 4;
    const int type = record.SeismicType;
    // Type 0 greys out the masses, and further down the parameters, but leaves the parameters
    // visible.
    diaSetFieldAttributeFlag("SeismicMasses", diaFieldSensitive, type != 0);
    diaSetFieldAttributeFlag("ResponseSpectrum", diaFieldVisible, type == responseSpectrum);
    diaSetFieldAttributeFlag("SeismicParameters", diaFieldVisible, type != responseSpectrum);
    if (type == responseSpectrum) {
        for (const char* field : {"TextASCEf1", "TextASCEf2"})
            diaSetFieldAttributeFlag(field, diaFieldSensitive, record.Combination == asce);
        // The single parameters lie in a group that is hidden now, so their own flags needn't be
        // touched. They are set when another type is chosen.
        return ShowSpectrumColumnLabel(record.Spectrum);
    }
    diaSetFieldAttributeFlag("SeismicParameters", diaFieldSensitive, type != 0);
    const std::set<std::string_view> visible = parametersOf(type);
    // Each field is set, not just the visible ones, so that those of the previous type disappear.
    // Going from type 2 to 5 hides SeismicSoilFactor and shows SeismicSDS, among others.
    for (const char* parameter : parameters) diaSetFieldAttributeFlag(parameter, diaFieldVisible, visible.contains(parameter));
}

// Feet in a metre for imperial input, otherwise 1. The same factor suits displacements and
// accelerations, because the seconds don't change.
double analysisSpectrumUnit() { return isImperial() ? 3.28084 : 1; }

// Kind 1 is an acceleration, anything else a displacement. Only the heading changes here; the
// numbers in the cells aren't converted. Before CreateSpectrumTable has run there is no column to
// label.
void diaAnalysisModelAttributesBase_ci::ShowSpectrumColumnLabel(int kind) {
    if (!spectrumTable) return;
    const bool isAcceleration = kind == 1;
    const char* const unit = isAcceleration ? isImperial() ? "albl_Units_ft_Per_s2" : "albl_Units_m_Per_s2"
                             : isImperial() ? "albl_Units_ft"
                                            : "albl_Units_m";
    const std::string label = diaGetLabelText(isAcceleration ? "albl_Acceleration" : "albl_Displacement");
    spectrumTable->SetColumnLabel("columnAcceleration", (label + " (" + std::string(tools::Trimmed(diaGetLabelText(unit))) + ')').c_str());
}

void diaAnalysisModelAttributesBase_ci::CreateSpectrumTable() {
    // The table is built once. Later calls return here, which keeps what the user has typed since.
    if (spectrumTable) return;
    // There are at least 20 rows and at least 5 spare ones for new points: 10 points give 20 rows,
    // 18 points give 23.
    const size_t points = std::min(spectrum.periods.size(), spectrum.values.size()), rows = std::max<size_t>(20, points + 5);
    spectrumTable = std::make_unique<diaSpectrumTableControl_ci>("SpectrumTable", m_FrameObject);
    // All rows have to exist before the texts are set, since SetTexts only changes a row that is
    // already there.
    for (size_t i = 0; i < rows; ++i) spectrumTable->AddRow();
    for (size_t i = 0; i < points; ++i) spectrumTable->SetTexts(i, diaCellText(spectrum.periods[i]), diaCellText(spectrum.values[i]));
}

// Rebuilds the points from the rows alone, so it has to run after CreateSpectrumTable: without
// rows, no points remain.
void diaAnalysisModelAttributesBase_ci::ApplySpectrumTable() {
    // Moves the old points out and leaves both lists empty for the new ones. The old ones are
    // still needed to recover exact numbers.
    const std::vector<double> periods = std::exchange(spectrum.periods, {}), values = std::exchange(spectrum.values, {});
    const size_t points = std::min(periods.size(), values.size());
    size_t next = 0;  // point whose row may follow
    dia_spectrum_table_t row;
    for (int i = 1; diaTableGetRowAt("SpectrumTable", i, &row); ++i) {
        // A point needs both numbers; blank and half-filled rows are passed over.
        if (!*row.first || !*row.second) continue;
        // The search starts behind the last match, so equal-looking points are matched in their
        // order. If the first of three points was edited, its row finds no match and next stays 0;
        // the second row then matches point 1 and the third point 2.
        size_t same = next;  // the table rounds: what nobody has changed stays as it was
        while (same < points && (row.first != diaCellText(periods[same]) || row.second != diaCellText(values[same]))) ++same;
        // Both numbers have to match for the exact ones to be kept. A period of 0.12345 shows as
        // "0.123"; if only its value is edited, the period is read from the text too and becomes
        // 0.123.
        spectrum.periods.push_back(same < points ? periods[same] : diaCellNumber(row.first));
        spectrum.values.push_back(same < points ? values[same] : diaCellNumber(row.second));
        if (same < points) next = same + 1;
    }
}
