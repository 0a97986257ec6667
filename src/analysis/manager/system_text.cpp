/*
 * Turns an analysis model into one text of tables, with cells parted by tabs and rows ended by
 * line breaks. The head comes first, then the nodes, the members, the sections and materials that
 * those members use, and last the links and diaphragms. Where a heading names a unit, the values
 * below it are divided by the factor of that same quantity, so the two must change together. An
 * item that the model can't deliver is passed over without a message.
 */
#include "analysis/manager/system_text.h"

#include <algorithm>
#include <array>
#include <set>

#include "analysis/manager/result_units.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "calvix/analysis.h"
#include "corpa/records/part.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

namespace {

constexpr int inertia = 40;  // a quantity of the unit settings

std::string label(const char* key) { return diaGetLabelText(key); }

// The first cell is known by its address, not its text, so an empty cell still gets its tab and
// later columns stay in place: {"a", "", "c"} gives a, two tabs, c.
std::string row(std::initializer_list<std::string> cells) {
    std::string text;
    for (const std::string& cell : cells) text += (&cell == cells.begin() ? "" : "\t") + cell;
    return text + '\n';
}
// The row before has already ended its line, so the leading line break leaves an empty line
// between two tables.
std::string title(const char* key, std::initializer_list<std::string> columns) { return '\n' + label(key) + '\n' + row(columns); }

std::string in(const char* key, int unit) { return label(key) + ", " + untGetUnitLabel(unit); }
// The factor says how many library units make one shown unit: 2500 with a factor of 1000 becomes
// 2.50. It must not be zero.
std::string shown(double ofLibrary, double factor) { return tools::FormatText("%.2f", ofLibrary / factor); }

// "x, y, z 500.00 kN/m": the directions in which a support holds, or a hinge doesn't, with their springs
std::string directionsOf(const Restraint_s& restraint, int wanted) {
    // The order gives the numbers that the codes are compared with: heldBy asks for 0, FIXED, and
    // releasedBy for 1, FREE.
    enum Code_e { FIXED, FREE, SPRING, PARTIAL };
    constexpr const char* names[] = {"x", "y", "z", "albl_about_x", "albl_about_y", "albl_about_z"};
    std::string text;
    for (size_t i = 0; i < restraint.code.size(); ++i) {
        const int code = restraint.code[i];
        // Springs and partial releases are neither quite held nor quite free, so they are listed
        // whichever of the two is wanted.
        if (code != wanted && code != SPRING && code != PARTIAL) continue;
        text += (text.empty() ? "" : ", ") + label(names[i]);
        if (code == PARTIAL) text += ' ' + label("albl_Partial_release") + tools::FormatText(" %.2f", restraint.spring[i]);
        if (code != SPRING) continue;
        constexpr int spring = 112, turningSpring = 210;  // quantities of the unit settings, which count in N/m and Nm
        const int of = i < 3 ? spring : turningSpring;
        // The springs are in N/mm and Nmm, hence the extra 0.001 and 1000. With 1000 N/m to the
        // kN/m the divisor is 1, and 500 N/mm shows as 500.00; with 1000 Nm to the kNm it is
        // 1000000, and 5000000 Nmm shows as 5.00.
        const double unit = units::GetConversionFactor(untGetUnitSettings(), of) * (i < 3 ? 0.001 : 1000);
        text += ' ' + shown(restraint.spring[i], unit) + ' ' + untGetUnitLabel(of);
    }
    return text;
}
std::string heldBy(const Restraint_s& support) { return directionsOf(support, 0); }
std::string releasedBy(const Restraint_s& hinge) { return directionsOf(hinge, 1); }

// "; x: 0.00, 1.00, 0.00; y: -1.00, 0.00, 0.00" where its directions aren't the global ones
std::string turnOf(const coAnalysisNode_c& node) {
    // p[0] is the origin, and p[1] and p[2] lie from it along x and y. Only the directions count,
    // so both differences are brought to length 1.
    Vector_c p[3];
    if (!node.GetFrame(p)) return {};
    const Vector_c x = geometry::Normalised(p[1] - p[0]), y = geometry::Normalised(p[2] - p[0]);
    // The two deviations are added, and a sum below 0.001 passes for global. A quarter turn about
    // z moves each axis by 1.41, so the sum of 2.83 gets the directions written.
    if (geometry::Distance(x, {1, 0, 0}) + geometry::Distance(y, {0, 1, 0}) < 1e-3) return {};
    return tools::FormatText("; x: %.2f, %.2f, %.2f; y: %.2f, %.2f, %.2f", x.x, x.y, x.z, y.x, y.y, y.z);
}

std::string head(analysis::AnalysisModel_i& model) {
    constexpr const char* fields[] = {"albl_Job_name",         "albl_Client",   "albl_Job_number", "albl_Comment", "albl_Part_number",
                                      "albl_Reference_number", "albl_Engineer", nullptr,           "albl_Checker", nullptr,
                                      "albl_Approver",         nullptr};  // who, and when
    constexpr const char* methods[] = {"albl_First_order", "albl_P-delta", "albl_Non-linear"};
    std::string text = '\n' + label("albl_Static_system") + '\n' +
                       row({label("albl_Date"), tools::get_current_date_string(optOptions_c::Get().IsImperialDate())});
    std::array<std::string, 12> job;
    model.GetJob(job);
    // From index 6 on, a name is followed by its date, which has no field of its own and joins the
    // name's cell. The last field is null, so the test of fields[i] stops i = 11 before job[i + 1]
    // could reach past the end. A date without a name isn't shown.
    for (size_t i = 0; i < job.size(); ++i)
        if (fields[i] && !job[i].empty()) text += row({label(fields[i]), job[i] + (i > 5 && !job[i + 1].empty() ? ", " + job[i + 1] : "")});
    // Methods count from 1: 2 picks index 1, P-delta. A number outside 1 to 3 is shown as first
    // order.
    const int method = model.GetAnalysisMethod();
    return text + row({label("albl_Method"), label(methods[method >= 1 && method <= 3 ? method - 1 : 0])});
}

std::string nodesOf(analysis::AnalysisModel_i& model) {
    std::string text = title("albl_Nodes", {label("albl_Node"), label("albl_Position"), label("albl_Held_along_and_about")});
    const Ids_t holdingTwist = model.GetFeetThatHoldTheTwist();
    for (const int id : model.GetNodes()) {
        coAnalysisNode_c node;
        Vector_c at;
        if (!model.SelectNode(id, node) || !model.GetNodePosition(id, at)) continue;
        Restraint_s support;
        const bool isSupported = node.IsSupported() && node.GetSupport(support);
        // Index 5 is the turn about z, and 0 is FIXED. This must come after GetSupport has filled
        // the codes, and it shows in the row only if the node is supported.
        if (std::ranges::count(holdingTwist, id)) support.code[5] = 0;
        text += row({std::to_string(model.GetNodeNumber(id)), analysisPositionText(at), isSupported ? heldBy(support) + turnOf(node) : ""});
    }
    return text;
}

// Writes the members while it is built and gathers the names of their sections and materials on
// the way; Text then adds a table for each of the two sets. It keeps a reference to the model,
// which must outlive it.
class Members_c {
public:
    explicit Members_c(analysis::AnalysisModel_i& model) : model(model) {
        text = title("albl_Members", {label("albl_Member"), label("albl_Part"), label("albl_From_node"), label("albl_To_node"),
                                      label("albl_Profile"), label("albl_Its_z_axis"), label("albl_Material"),
                                      label("albl_Released_at_its_start"), label("albl_Released_at_its_end"), label("albl_Carries_only")});
        for (const int bar : model.GetBars())
            for (const int member : model.GetMembers(bar)) Add(bar, member);
    }
    std::string Text() const { return text + SectionsText() + MaterialsText(); }

private:
    // The type and the z axis come from the bar, while nodes, section and releases come from the
    // member. If one of the three reads fails, it returns before the sets are touched, so a member
    // without a row adds no section or material either.
    void Add(int ofBar, int id) {
        AnalysisBar_c bar;
        AnalysisMember_c member;
        int a = 0, b = 0;
        if (!model.GetBar(ofBar, bar) || !model.GetMember(id, member) || !model.GetMemberNodes(id, a, b)) return;
        // 0 means that no part belongs to the member: its name stays empty, but the material is
        // still asked for by the member's id.
        const int physical = model.GetMemberPart(id);
        db_part_s part;
        const std::string name = physical && models().ReadObjectRecord(physical, DB_PART, part) ? part.name : "",
                          material = model.GetMemberMaterial(physical, id);
        const char* const only = bar.type == ANALYSIS_TENSION       ? "albl_tension"
                                 : bar.type == ANALYSIS_COMPRESSION ? "albl_compression"
                                                                    : nullptr;
        sections.insert(member.start.section);
        materials.insert(material);
        text +=
            row({std::to_string(member.label.number), name, std::to_string(model.GetNodeNumber(a)), std::to_string(model.GetNodeNumber(b)),
                 member.start.section, tools::FormatText("%.3f, %.3f, %.3f", bar.c.x, bar.c.y, bar.c.z), material,
                 releasedBy(member.start.release), releasedBy(member.end.release), only ? label(only) : ""});
    }
    // A name that the model can't resolve stays in its member's row but gets none here. The
    // torsion constant shares the unit of the inertias.
    std::string SectionsText() const {
        std::string all = title("albl_Sections", {label("albl_Profile"), in("albl_Area", ANALYSIS_AREA), in("albl_Iy", inertia),
                                                  in("albl_Iz", inertia), in("albl_Torsion_constant", inertia)});
        const double unit = units::GetConversionFactor(untGetUnitSettings(), inertia), area = analysisResultFactor(ANALYSIS_AREA);
        for (const std::string& name : sections)
            if (CrossSection_s s; model.GetCrossSection(name, s))
                all += row({name, shown(s.area, area), shown(s.Iy, unit), shown(s.Iz, unit), shown(s.Ix, unit)});
        return all;
    }
    std::string MaterialsText() const {
        std::string all = title("albl_Materials", {label("albl_Material"), in("albl_Modulus_of_elasticity", ANALYSIS_STRESS),
                                                   in("albl_Strength", ANALYSIS_STRESS), label("albl_Poisson's_ratio")});
        const double stress = analysisResultFactor(ANALYSIS_STRESS);
        for (const std::string& name : materials)
            if (Material_s m; model.GetMaterial(name, m))
                all += row({name, shown(m.e, stress), shown(m.strength, stress), tools::FormatText("%.2f", m.poisson)});
        return all;
    }

    analysis::AnalysisModel_i& model;
    std::string text;
    // Sets, so that forty members of one profile lead to one row, and the rows come sorted by
    // name.
    std::set<std::string> sections, materials;
};

std::string linksOf(analysis::AnalysisModel_i& model) {
    std::string text;
    for (const int id : model.GetNodeLinks()) {
        coAnalysisNodeLink_c link;
        int a = 0, b = 0;
        if (!model.SelectNodeLink(id, link) || !link.GetNodes(a, b)) continue;
        Restraint_s start, end;
        bool isOfUser = false;
        link.GetReleases(start, end, isOfUser);
        text += row({std::to_string(model.GetNodeNumber(a)), std::to_string(model.GetNodeNumber(b)), releasedBy(start), releasedBy(end)});
    }
    // The heading is put in front only once there are rows, so a model without links gets no empty
    // table. The diaphragms below do the same.
    if (!text.empty())
        text = title("albl_Rigid_links", {label("albl_From_node"), label("albl_To_node"), label("albl_Released_at_its_start"),
                                          label("albl_Released_at_its_end")}) +
               text;
    std::string floors;
    for (const int id : model.GetDiaphragms()) {
        Diaphragm_s floor;
        if (!model.GetDiaphragm(id, floor)) continue;
        // The master leads the list and is left out of the loop, so it appears once even if the
        // floor's nodes contain it: master 4 with nodes 4, 7 and 9 gives "4, 7, 9".
        std::string nodes = std::to_string(model.GetNodeNumber(floor.master));
        for (const int node : floor.nodes)
            if (node != floor.master) nodes += ", " + std::to_string(model.GetNodeNumber(node));
        floors += nodes + '\n';
    }
    return floors.empty() ? text : text + title("albl_Rigid_diaphragms", {label("albl_Nodes")}) + floors;
}

}  // namespace

std::string analysisTextOfSystem(analysis::AnalysisModel_i& model) {
    return head(model) + nodesOf(model) + Members_c(model).Text() + linksOf(model);
}
