/*
 * Fills a dialog with tables of reactions, displacements and members, for one load case or for the
 * extremes of the combinations, and writes the same results as text with tabs. Opening or
 * refreshing the dialog runs through fillCases, which settles the load case, hands it to the model
 * by chooseCase and then calls fill; a choice in the menu takes the same last two steps. The
 * functions share the record of the dialog, the model and parts shown in it, and the two sort
 * orders. Rows and report take their numbers from the same rowOf functions, so both are rounded
 * alike.
 */
#include "analysis/manager/result_view.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <limits>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <system_error>
#include <utility>

#include "analysis/design/analysis_toolbar.h"
#include "analysis/dialogs/selection_sync.h"
#include "analysis/dialogs/table_sorting.h"
#include "analysis/manager/analysis_results.h"
#include "analysis/manager/member_graph.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_table.h"
#include "analysis/manager/result_extremes.h"
#include "analysis/manager/result_units.h"
#include "analysis/manager/system_text.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/inquire/figures.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/part.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/date.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "view/selection/selection_table.h"

namespace {

// A load case is negative for a combination, positive for a load group and 0 for self-weight. This
// value is positive too, so a test of the sign alone would take it for a load group: nameOf asks
// for it first, and chooseCase excludes it by name.
constexpr int allCombinations = std::numeric_limits<int>::max();  // a load case: what counts of them

constexpr char dialog[] = "diaAnalysisResults", reactionTable[] = "tableReactions", nodeTable[] = "tableNodes",
               memberTable[] = "tableMembers";

// It outlives the dialog: a load case chosen before is taken up again when the dialog is next
// filled, provided the model still has it.
struct dia_analysis_results_t {
    int loadCase = 0;
    char upToDate[64] = "";
} record;
// Reactions and displacements share this type, and with it the columns, the comparison and the
// sort order. The numbers are already converted and rounded when they get here, so they can't be
// used to calculate in the library's units.
struct dia_analysis_six_t {  // of a node: forces and moments, or ways and turns
    int number;
    char place[64];
    double x, y, z, aboutX, aboutY, aboutZ;
    char loadCase[160];
};
struct dia_analysis_member_t {
    int number;
    char part[128];
    double axial, shearY, shearZ, torsion, bendingY, bendingZ, utility;
    char reinforcement[16];  // empty: none was calculated
    double movesX, movesY, movesZ;
    char governedBy[64];
    char loadCase[160];
    // rowOf leaves this one out of its list, so it starts empty. insertMember fills it for the
    // table, while the report keeps the grids of parts in a map of its own.
    char grid[64] = "";  // which of many equal parts it is
};

DA_RECORD(dia_analysis_results_t);
DA_RECORD(dia_analysis_six_t);
DA_RECORD(dia_analysis_member_t);
using Six_t = dia_analysis_six_t;
using Member_t = dia_analysis_member_t;
// These column names return in the headings below and in the maps of compareNodes and
// compareMembers. A column renamed here but not there would lose its heading, and would be sorted
// by number instead of by its value.
constexpr da_field_t fields[] = {DA_FIELD(dia_analysis_results_t, "optLoadCase", loadCase),
                                 DA_FIELD(dia_analysis_results_t, "upToDate", upToDate),
                                 DA_FIELD(Six_t, "colNode", number),
                                 DA_FIELD(Six_t, "colPlace", place),
                                 DA_FIELD(Six_t, "colX", x),
                                 DA_FIELD(Six_t, "colY", y),
                                 DA_FIELD(Six_t, "colZ", z),
                                 DA_FIELD(Six_t, "colAboutX", aboutX),
                                 DA_FIELD(Six_t, "colAboutY", aboutY),
                                 DA_FIELD(Six_t, "colAboutZ", aboutZ),
                                 DA_FIELD(Six_t, "colCase", loadCase),
                                 DA_FIELD(Member_t, "colMember", number),
                                 DA_FIELD(Member_t, "colPart", part),
                                 DA_FIELD(Member_t, "colGrid", grid),
                                 DA_FIELD(Member_t, "colAxial", axial),
                                 DA_FIELD(Member_t, "colShearY", shearY),
                                 DA_FIELD(Member_t, "colShearZ", shearZ),
                                 DA_FIELD(Member_t, "colTorsion", torsion),
                                 DA_FIELD(Member_t, "colBendingY", bendingY),
                                 DA_FIELD(Member_t, "colBendingZ", bendingZ),
                                 DA_FIELD(Member_t, "colUtility", utility),
                                 DA_FIELD(Member_t, "colReinforcement", reinforcement),
                                 DA_FIELD(Member_t, "colMovesX", movesX),
                                 DA_FIELD(Member_t, "colMovesY", movesY),
                                 DA_FIELD(Member_t, "colMovesZ", movesZ),
                                 DA_FIELD(Member_t, "colGovernedBy", governedBy),
                                 DA_FIELD(Member_t, "colMemberCase", loadCase),
                                 {}};
DA_DIALOG(diaAnalysisResults, fields);

// Set when the view is opened. While another model is current, filling, marking and saving do
// nothing, so that its identifiers aren't mixed up with the rows of this one.
int shownModel = 0;
// It limits the tables of the dialog. The report doesn't look at it and covers the whole model.
Ids_t shownParts;  // none: all

// A number that the model can't resolve is shown bare and without its sign, so an unknown
// combination -3 reads "3". Only 0 falls through to the label of self-weight.
std::string nameOf(analysis::AnalysisModel_i& model, int loadCase) {
    if (loadCase == allCombinations) return diaGetLabelText("albl_Greatest_of_all_combinations");
    if (LoadCombination_c combination; loadCase < 0 && model.GetCombination(-loadCase, combination)) return combination.name;
    if (LoadGroup_s group; loadCase > 0 && model.GetLoadGroup(loadCase, group)) return group.name;
    return loadCase ? std::to_string(std::abs(loadCase)) : diaGetLabelText("albl_Self_weight");
}

// The label stands without its unit, which is added when the heading is written. So the same label
// can be used in sentences, as in the sum of reactions and in the texts of extremes.
struct Heading_s {
    const char *column, *label;
    analysisResultUnit_e unit;
};
// The order counts. extremesOf and the sum take the label at the index of the value, and the
// report takes the first nine of memberHeadings, which leaves out the area of bars: a new heading
// for members must keep those nine together and in the order in which AddMember writes its values.
constexpr Heading_s reactionHeadings[] = {{"colX", "albl_Reaction_x", ANALYSIS_FORCE},
                                          {"colY", "albl_Reaction_y", ANALYSIS_FORCE},
                                          {"colZ", "albl_Reaction_z", ANALYSIS_FORCE},
                                          {"colAboutX", "albl_Reaction_moment_x", ANALYSIS_MOMENT},
                                          {"colAboutY", "albl_Reaction_moment_y", ANALYSIS_MOMENT},
                                          {"colAboutZ", "albl_Reaction_moment_z", ANALYSIS_MOMENT}},
                    nodeHeadings[] = {{"colX", "albl_Displacement_x", ANALYSIS_WAY},
                                      {"colY", "albl_Displacement_y", ANALYSIS_WAY},
                                      {"colZ", "albl_Displacement_z", ANALYSIS_WAY}},
                    memberHeadings[] = {{"colAxial", "albl_Axial_force_N", ANALYSIS_FORCE},
                                        {"colShearY", "albl_Shear_force_y", ANALYSIS_FORCE},
                                        {"colShearZ", "albl_Shear_force_z", ANALYSIS_FORCE},
                                        {"colTorsion", "albl_Torsion_moment_x", ANALYSIS_MOMENT},
                                        {"colBendingY", "albl_Bending_moment_y", ANALYSIS_MOMENT},
                                        {"colBendingZ", "albl_Bending_moment_z", ANALYSIS_MOMENT},
                                        {"colMovesX", "albl_Moves_x", ANALYSIS_WAY},
                                        {"colMovesY", "albl_Moves_y", ANALYSIS_WAY},
                                        {"colMovesZ", "albl_Moves_z", ANALYSIS_WAY},
                                        {"colReinforcement", "albl_Area_of_bars", ANALYSIS_AREA}};

// fill calls this for each table before any row goes in. The units are looked up each time, so
// headings and numbers agree even if the user has changed the units since the last filling.
void empty(const char* table, std::span<const Heading_s> headings) {
    diaCommonTableControl_ci control(table, diaFindDialogObject(dialog));
    for (const auto& [column, label, unit] : headings)
        control.SetColumnLabel(column, (diaGetLabelText(label) + (", " + untGetUnitLabel(unit))).c_str());
}

// --- Rows

double rounded(double shown, int decimals = 3) {  // what can't be read is no more than noise
    // The decimals of the settings are held between 0 and 3. With two of them 12.3456 becomes
    // 1234.56, then 1235, and is shown as 12.35.
    const double perStep = std::pow(10, std::clamp(decimals, 0, 3)), nearest = std::round(shown * perStep) / perStep;
    // A small negative number rounds to minus zero, which equals 0 but would be printed with its
    // sign. Here it is replaced by a plain 0.
    return nearest == 0 ? 0 : nearest;
}
double shownAs(analysisResultUnit_e unit, double ofLibrary) {
    // Other functions test this result for 0 to tell whether there is anything worth naming. What
    // counts as nothing therefore depends on the unit and the decimals that the user has chosen.
    return rounded(ofLibrary / analysisResultFactor(unit), untGetUnitSettings().GetDecimals(unit));
}

// For a reaction the six numbers are forces and moments, otherwise ways and turns. Turns have no
// unit in the settings and are shown times 1000: 0.0021 becomes 2.1. The text of the load case
// stays empty until insertRow writes it.
Six_t rowOf(const NodeResult_s& node, bool isReaction) {
    Six_t row{node.number, "", 0, 0, 0, 0, 0, 0, ""};
    tools::CopyUtf8(row.place, analysisPositionText(node.at));
    double* const shown[] = {&row.x, &row.y, &row.z, &row.aboutX, &row.aboutY, &row.aboutZ};
    for (size_t i = 0; i < 3; ++i) {
        *shown[i] = isReaction ? shownAs(ANALYSIS_FORCE, node.reaction[i]) : shownAs(ANALYSIS_WAY, node.moved[i]);
        *shown[i + 3] = isReaction ? shownAs(ANALYSIS_MOMENT, node.reaction[i + 3]) : rounded(node.moved[i + 3] * 1000);
    }
    return row;
}

// The order is that of reactionHeadings and of the arrays in the results, so that an index means
// the same axis in each of them.
std::array<double, 6> numbersOf(const Six_t& row) { return {row.x, row.y, row.z, row.aboutX, row.aboutY, row.aboutZ}; }

// A member that isn't used at all has no cause, whatever the library says of it. The labels for
// buckling are formats: each needs one place for a text, into which the length goes with its unit.
std::string causeOf(const MemberResult_s& member) {  // "buckling about z, 8900 mm"
    if (member.cause == MemberResult_s::UNKNOWN || member.utility == 0) return {};
    if (member.cause == MemberResult_s::STRESS) return diaGetLabelText("albl_By_stress");
    const char* const label = member.cause == MemberResult_s::BUCKLING_Y ? "albl_By_buckling_y" : "albl_By_buckling_z";
    return tools::FormatText(diaGetLabelText(label), analysisLengthText(member.bucklingLength, true).c_str());
}

// Makes a row of one member's result, whether it is of a single load case or put together from
// several by farthestOf. Grid and load case are left to the callers.
Member_t rowOf(const MemberResult_s& member, analysis::AnalysisModel_i& model) {
    Member_t row{member.number, "", 0, 0, 0, 0, 0, 0, rounded(member.utility), "", 0, 0, 0, "", ""};
    tools::CopyUtf8(row.governedBy, causeOf(member));
    constexpr int reinforcement = 24;
    // The area is asked for by part and not by load case, so it is the same in every row of that
    // part. If the model has none, the text stays empty, which differs from an area of 0.
    if (double area = 0; model.GetResultValue(reinforcement, member.part, area)) {
        const double unit = analysisResultFactor(ANALYSIS_AREA);
        // Rounded up to whole mm² before the conversion, so that rounding to the unit doesn't
        // start from less than was calculated. With a factor of 100, 412.3 becomes 413 and then
        // "4.13"; with a factor of 1 it is "413", without decimals.
        tools::CopyUtf8(row.reinforcement, tools::FormatText(unit > 10 ? "%.2f" : "%.0f", std::ceil(area) / unit));
    }
    if (db_part_s part; models().ReadObjectRecord(member.part, DB_PART, part))
        tools::CopyUtf8(row.part, part.name + ' ' + models().ProfileToCurrent(part.profile));
    else if (AnalysisMember_c own; model.GetMember(member.id, own))  // an imported one is of no part
        tools::CopyUtf8(row.part, own.start.section);
    double* const shown[] = {&row.axial, &row.shearY, &row.shearZ, &row.torsion, &row.bendingY, &row.bendingZ};
    // Takes the one that is farther from zero and keeps its sign: of least -80 and most 50 it
    // shows -80, of least -20 and most 50 it shows 50. If both are equally far, the positive one
    // is shown.
    for (size_t i = 0; i < 6; ++i)
        *shown[i] = shownAs(i < 3 ? ANALYSIS_FORCE : ANALYSIS_MOMENT, -member.least[i] > member.most[i] ? member.least[i] : member.most[i]);
    double* const ways[] = {&row.movesX, &row.movesY, &row.movesZ};
    for (size_t i = 0; i < 3; ++i) *ways[i] = shownAs(ANALYSIS_WAY, member.moved[i]);
    return row;
}

// The first of the counting cases decides for them all: negative means that combinations count. An
// empty list means no extremes, and must be tested before front() is called.
bool hasExtremes(analysis::AnalysisModel_i& model) {  // load groups by themselves, without their factors, have none
    const std::vector<int> cases = model.GetCountingCases();
    return !cases.empty() && cases.front() < 0;
}

// One row of the extremes of a node. The numbers are those of a single combination and do act
// together; the text tells for which of them the row is there.
struct Extreme_s {
    int loadCase = 0;
    Six_t row;
    std::string what;  // "greatest Fx, Fz; least My"
};

// A row for each combination that has the least or greatest of something, with all that acts together
template <size_t Count>
std::vector<Extreme_s> extremesOf(const std::array<analysisNodeExtreme_s, Count>& least,
                                  const std::array<analysisNodeExtreme_s, Count>& greatest, std::span<const Heading_s> headings,
                                  bool isReaction) {
    // If Fx and Fz are greatest in combination -1 and My is least in -3, this gives two rows: -1
    // with "greatest Fx, Fz" and -3 with "least My". There are at most as many rows as
    // combinations found, in the order in which they first turn up.
    std::vector<Extreme_s> extremes;
    for (const auto& [which, all] : {std::pair("albl_greatest", &greatest), {"albl_least", &least}})
        for (size_t i = 0; i < Count; ++i) {
            const auto& [loadCase, result] = (*all)[i];
            const Six_t row = rowOf(result, isReaction);
            // A value that would be shown as 0 is no extreme worth a row. And where least and
            // greatest come from the same combination, the row of the greatest already tells
            // everything, as it does when there is just one combination.
            const bool isNothing = numbersOf(row)[i] == 0, isOnlyOne = all == &least && loadCase == greatest[i].loadCase;
            if (isNothing || isOnlyOne) continue;
            // A combination met before keeps its row and gets only more text, for the results of
            // one node in one combination are the same whichever extreme led to them.
            auto found = std::ranges::find(extremes, loadCase, &Extreme_s::loadCase);
            if (found == extremes.end()) found = extremes.insert(found, {loadCase, row, ""});
            const std::string word = diaGetLabelText(which);
            // If the word is already there, the label is joined to it by a comma; otherwise the
            // word is written first, after a semicolon if something precedes it. This reads
            // rightly only because the outer loop finishes the greatest before it begins with the
            // least.
            const char* const before = found->what.empty() ? "" : found->what.find(word) == std::string::npos ? "; " : ", ";
            found->what += before + (*before == ',' ? "" : word + ' ') + diaGetLabelText(headings[i].label);
        }
    return extremes;
}

template <class Row>
void insertRow(const char* table, int key, Row row, const std::string& loadCase) {
    // The row is taken by value because its load case is written here. The callers can so pass
    // what rowOf returns, for nodes and members alike.
    tools::CopyUtf8(row.loadCase, loadCase);
    diaTableInsertRowAt(table, key, &row);
}

std::string placeOf(int part) {  // "1/A/+0-+3500"
    // The reference line is to be read in the global system, whatever system the user is working
    // in. Otherwise the place of a part would change with the current system. Part 0 adds no
    // points, and the box stays empty.
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c box;
    for (const Vector_c& p : part ? models().GetReferenceLine(part) : std::vector<Vector_c>()) box.Add(p);
    return model::inquire::PositionCode(box, true);
}
// The key is the identifier of the member. The selection in the table is turned back into parts by
// it, and analysisMarkResultsOf finds the rows by it, so it must not become a running number.
void insertMember(int key, const MemberResult_s& member, analysis::AnalysisModel_i& model, const std::string& loadCase) {
    Member_t row = rowOf(member, model);
    tools::CopyUtf8(row.grid, placeOf(member.part));
    insertRow(memberTable, key, row, loadCase);
}

// --- Order of the rows

template <class Row>
using Columns_t = std::map<std::string, double Row::*>;

// Negative if a comes first. A text column goes by its text, a known number by its size without
// the sign, and any other column by the number of the node or member. So -80 stands before 50: x
// is 80 and y is 50, which gives 0 - 1 = -1.
template <class Row>
int compare(const Row& a, const Row& b, const std::string& column, const Columns_t<Row>& numbers, const char* textColumn, const char* textA,
            const char* textB) {
    if (column == textColumn) return std::strcmp(textA, textB);
    const auto found = numbers.find(column);
    if (found == numbers.end()) return a.number - b.number;
    const double x = std::abs(a.*found->second), y = std::abs(b.*found->second);
    return (x < y) - (x > y);  // the greatest first, for they are looked for
}

// The first is shared by the reactions and the displacements. A click on a heading sorts just the
// table that was clicked; the other takes over the order when the tables are next filled.
diaTableSorting_s nodeSorting{"colNode", "", 1}, memberSorting{"colMember", "", 1};

// Columns that aren't in this map and aren't the text column, such as the place, are sorted by
// number of node.
int compareNodes(const void* a, const void* b, int positionA, int positionB) {
    static const Columns_t<Six_t> numbers{{"colX", &Six_t::x},           {"colY", &Six_t::y},           {"colZ", &Six_t::z},
                                          {"colAboutX", &Six_t::aboutX}, {"colAboutY", &Six_t::aboutY}, {"colAboutZ", &Six_t::aboutZ}};
    const auto &one = *static_cast<const Six_t*>(a), &other = *static_cast<const Six_t*>(b);
    const auto by = [&](const std::string& column) {
        return compare(one, other, column, numbers, "colCase", one.loadCase, other.loadCase);
    };
    return nodeSorting.Order(by, positionA, positionB);
}

// Among the texts only the part is compared. Reinforcement is a text in the row as well, so this
// column and those of grid, cause and load case go by the number of the member.
int compareMembers(const void* a, const void* b, int positionA, int positionB) {
    static const Columns_t<Member_t> numbers{{"colAxial", &Member_t::axial},       {"colShearY", &Member_t::shearY},
                                             {"colShearZ", &Member_t::shearZ},     {"colTorsion", &Member_t::torsion},
                                             {"colBendingY", &Member_t::bendingY}, {"colBendingZ", &Member_t::bendingZ},
                                             {"colUtility", &Member_t::utility},   {"colMovesX", &Member_t::movesX},
                                             {"colMovesY", &Member_t::movesY},     {"colMovesZ", &Member_t::movesZ}};
    const auto &one = *static_cast<const Member_t*>(a), &other = *static_cast<const Member_t*>(b);
    const auto by = [&](const std::string& column) { return compare(one, other, column, numbers, "colPart", one.part, other.part); };
    return memberSorting.Order(by, positionA, positionB);
}

// Filling puts rows in as they come, so a chosen order must be applied again afterwards. For the
// order by number upwards nothing is done: the rows stay as they were inserted.
void sortRows() {
    for (const char* const table : {reactionTable, nodeTable})
        if (nodeSorting.column != "colNode" || nodeSorting.direction < 0) diaTableSortKeepSelection(table, compareNodes);
    if (memberSorting.column != "colMember" || memberSorting.direction < 0) diaTableSortKeepSelection(memberTable, compareMembers);
}

int diaAnalysisResultsSortCB(const char*, const char* table, int, const int* column) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !table) return 0;
    // The table's name comes from outside, so its characters are compared and not its address.
    const bool isOfMembers = table == std::string_view(memberTable);
    (isOfMembers ? memberSorting : nodeSorting).Press(column);
    diaTableSortKeepSelection(table, isOfMembers ? compareMembers : compareNodes);
    return 0;
}

// Each axis can be farthest in another combination. Axes whose value would be shown as 0 are left
// out, so that they don't bring in a combination that doesn't matter. If none is left, the
// combination of the first axis is named.
std::string nameOf(analysis::AnalysisModel_i& model, const analysisWays_s& ways) {  // "Δx SLS2, Δz SLS4", or "Δ SLS2" where there is one
    constexpr const char* symbols[] = {"Δx", "Δy", "Δz", "φx", "φy", "φz"};
    std::string names;
    std::set<int> loadCases;
    for (size_t i = 0; i < ways.by.size(); ++i) {
        if ((i < 3 ? shownAs(ANALYSIS_WAY, ways.by[i]) : rounded(ways.by[i] * 1000)) == 0) continue;
        names += (names.empty() ? "" : ", ") + std::string(symbols[i]) + ' ' + nameOf(model, ways.loadCases[i]);
        loadCases.insert(ways.loadCases[i]);
    }
    return loadCases.size() > 1 ? names : "Δ " + nameOf(model, loadCases.empty() ? ways.loadCases[0] : *loadCases.begin());
}
// The displacements are named separately only if one of them comes from another combination than
// the one that uses the member most. A 0 means that there is none for that axis, and doesn't count
// as another.
std::string nameOf(analysis::AnalysisModel_i& model, const analysisMemberExtreme_s& member) {  // "ULS1; Δ SLS2"
    const std::string name = nameOf(model, member.loadCase);
    const auto isOther = [&member](int loadCase) { return loadCase && loadCase != member.loadCase; };
    return std::ranges::any_of(member.farthest.loadCases, isOther) ? name + "; " + nameOf(model, member.farthest) : name;
}

// The six values may come from different combinations, so the row gives bounds and not a shape
// that the structure takes at any one time. Number, place and support are those of the stored
// node.
NodeResult_s farthestOf(const analysisNodeExtremes_s& extremes) {
    NodeResult_s node = extremes.node;
    std::ranges::copy(extremes.farthest.by, node.moved.begin());
    return node;
}
// The forces remain those of the combination that uses the member most, and just the displacements
// are replaced. As many are copied as the result of a member holds.
MemberResult_s farthestOf(const analysisMemberExtreme_s& extreme) {
    MemberResult_s member = extreme.result;
    std::copy_n(extreme.farthest.by.begin(), member.moved.size(), member.moved.begin());
    return member;
}

bool fillExtremes(analysis::AnalysisModel_i& model, const std::set<int>& nodesOfParts, const std::set<int>& membersOfParts) {
    analysisExtremes_c extremes(model);
    // Nothing is inserted before all cases have been read. If the user cancels, the tables are
    // still empty, and fill can go on with a single load case.
    const bool isRead = analysisForEachResultCase(model, [&extremes](int loadCase, const auto& nodes, const auto& members) {
        extremes.Add(loadCase, nodes, members);
        return true;
    });
    if (!isRead) return false;
    // A node can have several rows of reactions here, so its identifier can't be their key. They
    // are numbered through instead, unlike in fill, where each node has one row.
    int key = 0;
    for (const auto& [number, node] : extremes.nodes) {
        const int id = number.second;
        if (!shownParts.empty() && !nodesOfParts.contains(id)) continue;
        insertRow(nodeTable, id, rowOf(farthestOf(node), false), nameOf(model, node.farthest));
        if (!node.node.supported) continue;
        for (const Extreme_s& extreme : extremesOf(node.leastReaction, node.greatestReaction, reactionHeadings, true))
            insertRow(reactionTable, ++key, extreme.row, nameOf(model, extreme.loadCase) + ": " + extreme.what);
    }
    for (const auto& [number, member] : extremes.members)
        if (shownParts.empty() || membersOfParts.contains(number.second))
            insertMember(number.second, farthestOf(member), model, nameOf(model, member));
    // The extremes belong to different combinations and don't act together, so their sum would
    // mean nothing. The text of an earlier load case must go, too.
    diaSetTextLabelText(dialog, "reaction_sum", "");
    sortRows();
    return true;
}

// Fills the whole dialog anew for the load case in the record. It does nothing if the dialog is
// closed or another model is current, so callers needn't test for that.
void fill() {
    const diaCurrentDialogScope_c scope{dialog};
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!scope || !model || model->GetId() != shownModel) return;
    empty(reactionTable, reactionHeadings);
    empty(nodeTable, nodeHeadings);
    empty(memberTable, memberHeadings);
    tools::CopyUtf8(record.upToDate, analysisResultStateText(*model));
    diaSetFieldValue("upToDate", record.upToDate);
    diaSetTextLabelText(dialog, "weight_note", analysisTextOfWeight(model).c_str());
    // The results are told by node and member, while the user chooses parts. The identifiers are
    // gathered once, so that each row needs just one lookup; the sets stay empty if all parts are
    // shown, and aren't asked then.
    std::set<int> nodesOfParts, membersOfParts;
    for (const int part : shownParts) {
        for (const int node : model->GetPartNodes(part)) nodesOfParts.insert(node);
        for (const int member : model->GetPartMembers(part)) membersOfParts.insert(member);
    }
    if (record.loadCase == allCombinations) {
        // False means that reading was cancelled. The first load case is shown instead, and the
        // menu is set to it, so that it doesn't name something the tables don't hold. The callers
        // come here only with results present, which front() needs.
        if (fillExtremes(*model, nodesOfParts, membersOfParts)) return;
        record.loadCase = model->GetResultCases().front();
        diaSetFieldValue("optLoadCase", &record.loadCase);
    }
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    model->GetResults(record.loadCase, nodes, members);
    const std::string name = nameOf(*model, record.loadCase);
    // Added up in the library's unit and rounded once for display, so that the rounding of many
    // supports doesn't add up. If parts were chosen, it is the sum of their nodes alone.
    std::array<double, 3> sum{};
    for (const NodeResult_s& node : nodes) {
        if (!shownParts.empty() && !nodesOfParts.contains(node.id)) continue;
        insertRow(nodeTable, node.id, rowOf(node, false), name);
        if (!node.supported) continue;
        insertRow(reactionTable, node.id, rowOf(node, true), name);
        for (size_t i = 0; i < sum.size(); ++i) sum[i] += node.reaction[i];
    }
    std::string total = std::string(diaGetLabelText("albl_Sum")) + ':';
    for (size_t i = 0; i < sum.size(); ++i)
        total +=
            std::string("  ") + diaGetLabelText(reactionHeadings[i].label) + ' ' + tools::ShortestNumber(shownAs(ANALYSIS_FORCE, sum[i]));
    // Of older results those are missing whose nodes have moved: the sum of the others would look like that of all.
    total = model->AreResultsUpToDate() ? total + ' ' + untGetUnitLabel(ANALYSIS_FORCE) : std::string();
    diaSetTextLabelText(dialog, "reaction_sum", total.c_str());
    for (const MemberResult_s& member : members) {
        if (!shownParts.empty() && !membersOfParts.contains(member.id)) continue;
        insertMember(member.id, member, *model, name);
    }
    sortRows();
}

void chooseCase(analysis::AnalysisModel_i& model) {  // the curves along parts are of the same
    // The model counts combinations upwards from 1, so -3 becomes 3, and load groups and
    // self-weight become 0. The name after the point is the model's own constant, not the one at
    // the top with the same name.
    model.SetCurrentCombination(record.loadCase == allCombinations ? model.allCombinations : std::max(-record.loadCase, 0));
    if (record.loadCase > 0 && record.loadCase != allCombinations) model.SetCurrentLoadGroup(record.loadCase);
    vamToolbarShowLoadCase();
    analysisRefreshMemberGraph();
}

// Offers the load cases that have results and keeps the user's choice if it is still among them.
// The menu is set first, then the model, then the tables, for each step reads the load case that
// the one before has settled.
void fillCases(analysis::AnalysisModel_i& model) {
    const diaCurrentDialogScope_c scope{dialog};
    std::vector<int> cases = model.GetResultCases();
    if (!scope || cases.empty()) return;
    // With a single counting case its own entry shows the same, so the entry for all is added from
    // two upwards. It goes to the end, where the choice of the first one looks for it.
    if (hasExtremes(model) && model.GetCountingCases().size() > 1) cases.push_back(allCombinations);
    std::vector<std::string> names;
    std::vector<const char*> labels;
    for (const int loadCase : cases) names.push_back(nameOf(model, loadCase));
    // A loop of its own, for the names must be complete before their addresses are taken: while
    // the vector grows, its strings may move, and the pointers would no longer be valid.
    for (const std::string& name : names) labels.push_back(name.c_str());
    diaSetOptionMenuInts("optLoadCase", labels.data(), cases.data(), static_cast<int>(cases.size()));
    const int first = cases.back() == allCombinations ? allCombinations : cases.front();  // what is looked for first
    if (!std::ranges::count(cases, record.loadCase)) record.loadCase = first;
    diaSetFieldValue("optLoadCase", &record.loadCase);
    chooseCase(model);
    fill();
}

// The value is read into the record, from which both following calls take it. The curves are
// switched before the tables are filled, which may take long for all combinations.
int diaAnalysisResultsCaseCB() {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !diaGetFieldValue("optLoadCase", &record.loadCase)) return 0;
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel()) chooseCase(*model);
    fill();
    return 0;
}

// --- All load cases as a text, with tabs between its columns, as spreadsheets read them

std::string markOf(int part) {
    model::Value_t value;
    // A value that isn't a text gives a null pointer and so an empty mark. The pointer leads into
    // the local value, which is why the text is copied on return.
    const auto* const mark = models().GetReportValue(part, "PART_POS", value) ? std::get_if<std::string>(&value) : nullptr;
    return mark ? *mark : std::string();
}

// Builds the texts in one pass over the load cases, since reading them is what takes time: the
// tables of each case and the extremes grow side by side. Text adds to strings kept in the object,
// so an object serves for one call.
class Report_c {
public:
    explicit Report_c(analysis::AnalysisModel_i& model) : model(model), extremes(model) {}
    struct Texts_s {
        std::string handedOut;  // combinations, footings, utilisation, displacements, the static system; empty: without combinations there
                                // is no such thing
        std::string all;        // the same, and each load case
    };
    std::optional<Texts_s> Text() {  // none: the user has cancelled
        // The headings must be there before the pass, because its rows are appended right behind
        // them. The three tables are kept apart and joined at the end, each with its load cases
        // one after the other.
        Begin(reactions, "albl_Reactions", ofNodes, reactionHeadings);
        Begin(displacements, "albl_Displacements", ofNodes, nodeHeadings);
        Begin(forces, "albl_Members", ofMembers, std::span(memberHeadings).first(9), {"albl_Utilisation", "albl_Governed_by"});
        const bool isRead = analysisForEachResultCase(model, [this](int loadCase, const auto& nodes, const auto& members) {
            const std::string name = nameOf(model, loadCase);
            extremes.Add(loadCase, nodes, members);
            AddNodes(reactions, name, nodes, reactionHeadings, true);
            AddNodes(displacements, name, nodes, nodeHeadings, false);
            for (const MemberResult_s& member : members) AddMember(forces, name, member);
            return true;
        });
        if (!isRead) return std::nullopt;
        optOptions_c& options = optOptions_c::Get();
        const std::string now = tools::get_current_date_time_string(options.IsImperialDate(), options.IsImperialTime());
        std::string text = model.GetName() + '\t' + analysisResultStateText(model) + '\t' + now + '\n';  // the file won't learn of changes
        text += std::string(diaGetLabelText("albl_Signs_of_results")) + '\n';
        if (const std::string weight = analysisTextOfWeight(&model); !weight.empty()) text += weight + '\n';
        const std::string system = analysisTextOfSystem(model);
        // Without combinations the first text is empty, by which the caller knows that there is no
        // summary to write. Otherwise the summary is what has been gathered so far, and the full
        // text repeats it before the tables of the load cases.
        if (!hasExtremes(model)) return Texts_s{"", text + system + reactions + displacements + forces};
        AddCombinations(text);
        AddExtremes(text);
        text += system;
        return Texts_s{text, text + reactions + displacements + forces};
    }

private:
    using Numbers_t = std::array<double, 6>;
    static constexpr const char *ofNodes[] = {"albl_Node", "albl_Position", "albl_Grid"},
                                *ofMembers[] = {"albl_Member", "albl_Part", "albl_Mark", "albl_Grid"};

    // The columns must match what Add writes: load case, number, texts, values, last. The first of
    // the columns is the heading of the number, so the three of ofNodes need two texts in Add, and
    // the four of ofMembers need three.
    static void Begin(std::string& text, const char* title, std::span<const char* const> columns, std::span<const Heading_s> headings,
                      std::initializer_list<const char*> last = {}) {
        text += std::string("\n") + diaGetLabelText(title) + '\n' + diaGetLabelText("albl_Load_case");
        for (const char* column : columns) text += std::string("\t") + diaGetLabelText(column);
        for (const Heading_s& heading : headings)
            text += std::string("\t") + diaGetLabelText(heading.label) + ", " + untGetUnitLabel(heading.unit);
        for (const char* column : last) text += std::string("\t") + diaGetLabelText(column);
        text += '\n';
    }
    static void Add(std::string& text, const std::string& name, int number, std::initializer_list<std::string> what,
                    std::span<const double> values, const std::string& last = "") {
        // Number 0 leaves its column empty but keeps the tab, so that the values of a sum stay
        // below their headings.
        text += name + '\t' + (number ? std::to_string(number) : "");
        for (const std::string& one : what) text += '\t' + one;
        for (const double value : values) text += '\t' + tools::FormatText("%.3f", value == 0 ? 0 : value);
        if (!last.empty()) text += '\t' + last;
        text += '\n';
    }

    void AddNodes(std::string& text, const std::string& name, const std::vector<NodeResult_s>& nodes, std::span<const Heading_s> headings,
                  bool isOfReactions) {
        Numbers_t sum{};
        for (const NodeResult_s& node : nodes) {
            if (isOfReactions && !node.supported) continue;
            const Six_t row = rowOf(node, isOfReactions);
            const Numbers_t values = numbersOf(row);
            // As many values as there are headings: six for reactions, three for displacements,
            // whose turns are left out.
            Add(text, name, node.number, {row.place, GridOf(node)}, std::span(values).first(headings.size()));
            // Unlike in the dialog, the rounded values are added, so that the sum agrees with the
            // lines above it when someone adds them up.
            for (size_t i = 0; i < 3; ++i) sum[i] += values[i];
        }
        if (isOfReactions && isUpToDate) Add(text, name, 0, {diaGetLabelText("albl_Sum"), ""}, std::span(sum).first(3));
    }

    template <size_t Count>
    void AddExtremesOfNode(std::string& text, const std::array<analysisNodeExtreme_s, Count>& least,
                           const std::array<analysisNodeExtreme_s, Count>& greatest, std::span<const Heading_s> headings,
                           bool isOfReactions) {
        for (const Extreme_s& extreme : extremesOf(least, greatest, headings, isOfReactions)) {
            const Numbers_t values = numbersOf(extreme.row);
            // All extremes here are of one node, so any of them serves to find its grid. Count is
            // 6 for reactions and 3 for ways, and cuts off the turns in the same manner as above.
            Add(text, nameOf(model, extreme.loadCase), extreme.row.number, {extreme.row.place, GridOf(greatest[0].result)},
                std::span(values).first(Count), extreme.what);
        }
    }

    // Lists each combination with its factors. Load groups among the result cases are passed over,
    // and so is a combination that the model can't give.
    void AddCombinations(std::string& text) {  // or nobody could check what follows
        text += std::string("\n") + diaGetLabelText("albl_Load_combinations") + '\n' + diaGetLabelText("albl_Load_case") + '\t' +
                diaGetLabelText("albl_Load_groups") + '\n';
        for (const int loadCase : model.GetResultCases())
            if (LoadCombination_c combination; loadCase < 0 && model.GetCombination(-loadCase, combination))
                text += combination.name + '\t' + analysisFactorsOf(model, combination) + '\n';
    }

    // What is handed out: it stands before all that it follows from.
    void AddExtremes(std::string& text) {
        Begin(text, "albl_Reactions_for_the_footings", ofNodes, reactionHeadings, {"albl_Extreme"});
        for (const auto& [number, node] : extremes.nodes)
            if (node.node.supported) AddExtremesOfNode(text, node.leastReaction, node.greatestReaction, reactionHeadings, true);
        std::map<int, analysisMemberExtreme_s> ofParts;  // what is greatest in any of its members, in the combination that uses it most
        for (const auto& [number, member] : extremes.members) {
            const MemberResult_s& result = member.result;
            // Members of one part share an entry. Those without a part get their own identifier,
            // made negative, as a key: under 0 they would all fall together, and as a positive
            // number one could be taken for a part.
            const auto [known, isNew] = ofParts.try_emplace(result.part ? result.part : -result.id, member);
            if (isNew) continue;
            analysisMemberExtreme_s& of = known->second;
            // Merged before the entry may be replaced by the member that is used more, and put
            // back afterwards. Otherwise the assignment would discard the displacements found in
            // the members before.
            analysisWays_s farthest = of.farthest;
            farthest.Add(member.farthest);
            if (result.utility > of.result.utility) of = member;
            of.farthest = farthest;
            if (member.loadCase != of.loadCase) continue;
            for (size_t i = 0; i < result.least.size(); ++i) {
                of.result.least[i] = std::min(of.result.least[i], result.least[i]);
                of.result.most[i] = std::max(of.result.most[i], result.most[i]);
            }
        }
        Begin(text, "albl_Utilisation_of_the_parts", ofMembers, std::span(memberHeadings).first(9),
              {"albl_Utilisation", "albl_Governed_by"});
        for (const auto& [part, member] : ofParts) AddMember(text, nameOf(model, member), farthestOf(member));
        Begin(text, "albl_Greatest_displacements", ofNodes, nodeHeadings, {"albl_Extreme"});
        for (const auto& [number, node] : extremes.nodes) AddExtremesOfNode(text, node.leastWay, node.greatestWay, nodeHeadings, false);
    }

    void AddMember(std::string& text, const std::string& name, const MemberResult_s& member) {
        // A part returns for each of its members and in each load case, so mark and grid are asked
        // of the model library just once and kept by part.
        const auto [known, isNew] = namesOfParts.try_emplace(member.part);
        Part_s& of = known->second;
        if (isNew) of = {markOf(member.part), placeOf(member.part)};
        const Member_t row = rowOf(member, model);
        // The utilisation is the tenth number, behind the nine that have headings with units, and
        // the cause is the last text. Both calls of Begin for members name these two columns in
        // that order.
        Add(text, name, member.number, {row.part, of.mark, of.grid},
            std::array{row.axial, row.shearY, row.shearZ, row.torsion, row.bendingY, row.bendingZ, row.movesX, row.movesY, row.movesZ,
                       row.utility},
            row.governedBy);
    }

    // A node that is at no crossing keeps an empty text, which is remembered as well, so it isn't
    // looked for again. The reference stays valid while others are added, for a map doesn't move
    // its entries.
    const std::string& GridOf(const NodeResult_s& node) {
        const auto [known, isNew] = gridOfNodes.try_emplace(node.id);
        if (!isNew) return known->second;
        const auto [x, y] = model::objects::CrossingAt(grids, node.at);
        if (!x.empty()) known->second = x + '/' + y;
        return known->second;
    }

    struct Part_s {  // which of many equal ones it is
        std::string mark, grid;
    };
    analysis::AnalysisModel_i& model;
    // It is initialised from the model, so it must stand behind it: members are set up in the
    // order in which they are declared.
    const bool isUpToDate = model.AreResultsUpToDate();  // else reactions are missing
    analysisExtremes_c extremes;
    std::map<int, Part_s> namesOfParts;
    // Read once for the whole report, for every node is looked up in them.
    const std::vector<std::vector<GridLine_s>> grids = model::objects::AllGrids();
    std::map<int, std::string> gridOfNodes;
    std::string reactions, displacements, forces;  // of each load case
};

int diaAnalysisResultsSaveCB() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model || model->GetId() != shownModel) return 0;
    const std::string path = model->GetFolder() + "/Results.txt", summary = model->GetFolder() + "/Summary.txt";
    const std::optional<Report_c::Texts_s> texts = Report_c(*model).Text();
    // Cancelled: the files of an earlier report are left as they are, since nothing has been
    // removed yet.
    if (!texts) return 0;
    std::error_code error;
    // The summary is written only where there are combinations. Without this, one from before
    // would stay beside new results that it doesn't fit. The error is not looked at, for mostly
    // there may be no such file.
    std::filesystem::remove(summary, error);  // it may be of before
    // The full results go first. If they can't be written, the user is told and the summary isn't
    // tried; an empty summary is skipped without a message.
    for (const auto& [file, text] : {std::pair(&path, &texts->all), {&summary, &texts->handedOut}})
        if (!text->empty() && !tools::SaveFile(*file, *text)) {
            msgShowMessage1Dialog("report", "not_written", *file, msgWarning);
            return 0;
        }
    qzShowReportFileInListDialog(path.c_str(), false);
    msgShowInfoText("report", "created", path);
    return 0;
}

// The keys of the chosen rows are identifiers of members, and several of them may lead to the same
// part. What was selected in the model before is replaced.
int diaAnalysisResultsMemberCB() {  // selects the parts
    const diaCurrentDialogScope_c scope{dialog};
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    std::vector<int> rows, positions;
    if (!scope || !model || !diaTableGetSelection(memberTable, rows, positions)) return 0;
    Ids_t parts;
    for (const int member : rows) parts.push_back(model->GetMemberPart(member));
    // It must stay off until the listeners have been told, and then gets back its earlier state,
    // not simply on. Otherwise the new selection would come back to the table and also mark the
    // other members of the same parts.
    const bool wasOn = adSetSelectionSynchronised(false);  // the rows stay as they were clicked
    selt_unselect_all();
    adSelectObjectIds(parts);
    sel_notify_listeners();
    adSetSelectionSynchronised(wasOn);
    return 0;
}

}  // namespace

DA_CALLBACK(diaAnalysisResultsCaseCB);
DA_CALLBACK(diaAnalysisResultsSaveCB);
DA_CALLBACK(diaAnalysisResultsMemberCB);
DA_CALLBACK(diaAnalysisResultsSortCB);

// The way back from a selection in the model to the rows of its members. Parts without members in
// this model mark nothing.
void analysisMarkResultsOf(const Ids_t& parts) {
    const diaCurrentDialogScope_c scope{dialog};
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!scope || !model || model->GetId() != shownModel) return;
    // The old marks go first, so an empty list of parts leaves no row selected.
    diaTableSelectRow(memberTable, FNK_ALL, FNK_ALL_ROWS, 0, false);
    for (const int part : parts)
        for (const int member : model->GetPartMembers(part)) diaTableSelectRow(memberTable, member, FNK_BY_KEY, 0, true);
}

// If nothing is selected, the list of parts is empty and therefore means all of them, even with
// selectedOnly. Without a model it returns false.
bool analysisShowResultView(analysis::AnalysisModel_i* model, bool selectedOnly) {
    return model && analysisShowResultsOfParts(*model, selectedOnly ? analysisSelectedPartIds() : Ids_t());
}

// The dialog must be open before it can be filled, and model and parts must be set before
// fillCases, because fill compares with them. Without results, or if the dialog doesn't open, it
// returns false and leaves both as they were.
bool analysisShowResultsOfParts(analysis::AnalysisModel_i& model, const Ids_t& parts) {
    if (model.GetResultCases().empty() || !diaShowKitDialog(dialog, dialog, &record)) return false;
    shownModel = model.GetId();
    shownParts = parts;
    fillCases(model);
    return true;
}

// Goes through fillCases and not just fill, since the load cases themselves may have changed. The
// chosen one is kept where it still exists.
void analysisRefreshResultView() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (model && model->GetId() == shownModel && diaIsDialogDisplayed(std::string(dialog))) fillCases(*model);
}

void analysisShowResultState(const std::string& state) {
    const diaCurrentDialogScope_c scope{dialog};
    // The record holds the text last shown, which fill writes too, so the field is set only when
    // the state has changed.
    if (!scope || state == record.upToDate) return;
    tools::CopyUtf8(record.upToDate, state);
    diaSetFieldValue("upToDate", record.upToDate);
}

// The graph is refreshed even if the dialog was no longer open.
void analysisCloseResultView() {
    if (diaIsDialogDisplayed(std::string(dialog))) diaDeleteKitDialog(dialog);
    constexpr bool staysIfQuick = false;
    analysisRefreshMemberGraph(staysIfQuick);
}
