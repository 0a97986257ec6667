// What an analysis model is made of: analysis parts with their bars and areas, nodes, and links between nodes.

#include <algorithm>

#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "calvix/analysis.h"
#include "corpa/objects/co_part.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "reports/inquiry/kind_reports.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// Quantity codes for untFormatUnitValue and io_inquire_unit_suffix, used beside IO_LENGTH and
// IO_AREA.
enum Quantity_e { MomentOfInertia = 40, Strength = 122 };

std::string text(const char* key) { return diaGetLabelText(key); }
std::string textOf(const AnalysisLabel_c& label) { return label.Text().value_or(""); }
// Starts with a space because it is appended directly to the text of withId.
std::string numbered(const AnalysisLabel_c& label) { return ' ' + text("albl_Number_") + ' ' + textOf(label); }
std::string withId(const char* key, int id) { return text(key) + ' ' + text("albl_Id_") + ' ' + std::to_string(id); }

// Null when there is no model set. Callers pass the result on unchecked, so functions that take a
// model pointer have to cope with null.
analysis::AnalysisModel_i* modelOf(int id) {
    analysis::ModelSet_i* const models = analysis::Analysis_i::Get()->GetModelSet();
    return models ? models->Get(id) : nullptr;
}

// Nodes that the model has made have numbers only, those that were inserted by hand labels of their own.
std::string nodeLabel(int id, analysis::AnalysisModel_i* model) {
    const int number = model ? model->GetNodeNumber(id) : 0;
    coAnalysisNode_c node;
    AnalysisLabel_c label;
    // The node's own label wins. The type is checked first because the id may belong to something
    // else, and a label without text falls through to the number.
    if (models().dbGetObjectType(id) == DB_ANALYSIS_NODE && node.Select(id) && node.GetLabel(label) && label.Text()) return *label.Text();
    // Number 0 stands for none and gives an empty text, also when there is no model.
    return number ? std::to_string(number) : "";
}
std::string node(int id, analysis::AnalysisModel_i* model) {
    return "Id: " + std::to_string(id) + " (" + text("albl_Number_") + ' ' + nodeLabel(id, model) + ')';
}

void addPart(int id, io_inquire_lines_t& lines) {
    coPart_c part;
    // The id is written even if the part can't be selected; only its descriptive text is then
    // missing.
    lines.push_back(io_inquire_pad_label(text("albl_Part")) + std::to_string(id) + (part.Select(id) ? ' ' + part.GetText() : ""));
}

void addType(bool isUsers, io_inquire_lines_t& lines) {
    io_inquire_add_labelled_text(lines, "albl_Type", text(isUsers ? "albl_User_defined" : "albl_Automatic"));
    // The empty line sets the type apart from what the caller adds next.
    lines.emplace_back();
}

// --- Bars

io_inquire_lines_t sectionLines(const char* key, const std::string& name, const std::string& extra, analysis::AnalysisModel_i& model) {
    CrossSection_s section;
    // An unknown section yields an error line instead of stopping the report, so the other members
    // are still listed.
    if (!model.GetCrossSection(name, section)) return {text(key) + ' ' + name + " *** ERROR section not found"};
    // `extra` is the model's own text for the bar or member. It is left out when it only repeats
    // the section name.
    std::string line = text(key) + ": " + name + (extra == name ? "" : ' ' + extra);
    // The first row fixes the tuple type for the rows after it, hence the cast of IO_LENGTH to
    // int; without it the other quantities would not fit.
    for (const auto& [tag, value, quantity] : {std::tuple(" H = ", section.height, int(IO_LENGTH)),
                                               {" B = ", section.width, IO_LENGTH},
                                               {" A = ", section.area, IO_AREA},
                                               {" Iyy = ", section.Iy, MomentOfInertia},
                                               {" Izz = ", section.Iz, MomentOfInertia}})
        line += tag + untFormatUnitValue(quantity, value, 0) + io_inquire_unit_suffix(quantity, false);
    std::string pieces;
    vamSubSection_t piece;
    // The number of pieces isn't known beforehand: the loop asks for index 0, 1, 2 and so on until
    // the model has no more.
    for (int i = 0; model.GetSubSection(section.id, i, piece); ++i) pieces += (i ? ", " : "") + piece.name;
    if (pieces.empty() || pieces == name) return {line};  // it is one piece
    return {line, "    " + text("albl_ad_Sub_sections") + ": " + pieces};
}

void addMember(int part, const AnalysisMember_c& member, int start, int end, analysis::AnalysisModel_i* model, bool withSections,
               io_inquire_lines_t& lines) {
    lines.push_back("    " + withId("albl_ad_Member", member.id) + numbered(member.label) + ' ' + text("albl_ad_Nodes") + ' ' +
                    node(start, model) + ' ' + node(end, model));
    // Sections are skipped when addBar has already written one for the whole bar, and they can't
    // be looked up without a model.
    if (!withSections || !model) return;
    const auto add = [&](const char* key, const std::string& name) {
        for (const std::string& line : sectionLines(key, name, model->GetMemberText(part, member.id), *model))
            lines.push_back("        " + line);
    };
    // A member with the same section at both ends gets one entry, a tapered one gets a start and
    // an end entry.
    if (member.start.section == member.end.section) return add("albl_Cross_section", member.start.section);
    add("albl_Start_cross_section", member.start.section);
    add("albl_End_cross_section", member.end.section);
}

// Writes the bar's heading, then its section if a single one runs through the bar, then its
// members. Otherwise each member tells its own sections.
void addBar(int part, const AnalysisBar_c& bar, analysis::AnalysisModel_i* model, io_inquire_lines_t& lines) {
    lines.push_back(withId("albl_Bar", bar.id) + numbered(bar.label));
    // The first member's start section is the candidate that both ends of each member are compared
    // with. A bar without members has no candidate, so isOne is false.
    const std::string common = bar.members.empty() ? "" : bar.members[0].start.section;
    const bool isOne = model && !common.empty() && std::ranges::all_of(bar.members, [&](const AnalysisMember_c& member) {
                           return member.start.section == common && member.end.section == common;
                       });
    if (isOne)
        for (const std::string& line : sectionLines("albl_Cross_section", common, model->GetBarText(part, bar.id), *model))
            lines.push_back(line);
    const size_t members = bar.members.size(), positions = bar.positions.size();
    // Members lie between consecutive positions, so three members need four positions. The loop
    // reads positions[i + 1] and would run past the end if this did not hold.
    if (positions != members + 1) return lines.push_back(tools::FormatText("*** ERROR: %zu positions, %zu members", positions, members));
    // Passing !isOne keeps a section that was written for the bar from being repeated under each
    // member.
    for (size_t i = 0; i < members; ++i)
        addMember(part, bar.members[i], bar.positions[i].node, bar.positions[i + 1].node, model, !isOne, lines);
}

// --- Areas

void addContour(const AnalysisAreaContour_t& contour, bool isHole, analysis::AnalysisModel_i* model, io_inquire_lines_t& lines) {
    lines.push_back(text(isHole ? "albl_ad_Area_hole" : "albl_Area") + ": ");
    const size_t positions = contour.positions.size(), edges = contour.edges.size();
    // A contour is closed, so unlike a bar it has as many edges as positions.
    if (positions != edges) return lines.push_back(tools::FormatText("*** ERROR: %zu positions, %zu edges", positions, edges));
    for (size_t i = 0; i < edges; ++i) {
        lines.push_back("    " + text("albl_Edge") + ": " + text("albl_ad_Nodes") + ' ' + node(contour.positions[i].node, model) + ' ' +
                        node(contour.positions[(i + 1) % positions].node, model));
        // Split nodes are listed under the edge on which they lie, in the order in which the edge
        // holds them.
        for (const AnalysisPosition_t& split : contour.edges[i].nodes)
            lines.push_back("        " + text("albl_ad_Split_node") + ' ' + node(split.node, model));
    }
}

void addArea(const AnalysisArea_c& area, analysis::AnalysisModel_i* model, io_inquire_lines_t& lines) {
    const auto addNode = [&](const char* key, int id) { lines.push_back(text(key) + ": " + node(id, model)); };
    lines.push_back(withId("albl_Area", area.id) + numbered(area.label));
    addContour(area.outline, false, model, lines);
    lines.emplace_back();
    for (const AnalysisAreaContour_t& hole : area.holes) {
        addContour(hole, true, model, lines);
        lines.emplace_back();
    }
    for (const AnalysisPosition_t& inner : area.inner) addNode("albl_ad_Inner_node", inner.node);
    if (!area.inner.empty()) lines.emplace_back();
    // The diaphragm is written only if there is a master node and at least one slave node.
    if (!area.master || area.slaves.empty()) return;
    addNode("albl_ad_Rigid_diaphragm_master_node", area.master);
    for (const int slave : area.slaves) addNode("albl_ad_Slave_node", slave);
    lines.emplace_back();
}

// --- What the active analysis model tells of a part

void addDesignParameter(int part, const char* heading, int group, int index, io_inquire_lines_t& lines) {
    std::vector<std::pair<int, double>> values;
    std::string name;
    if (!analysisInquireDesignParameter(part, group, index, values, name) || values.empty()) return;
    // A name that comes back from the inquiry is itself a label key and replaces the default
    // heading.
    lines.push_back(text(name.empty() ? heading : name.c_str()));
    for (const auto& [id, value] : values) {
        AnalysisMember_c member;
        // The ids belong to the reported model, so the members are looked up there. A member that
        // isn't found still gets its value, with no label before it.
        const bool isKnown = analysisGetReportedModel()->GetMember(id, member);
        lines.push_back(io_inquire_pad_label("  " + (isKnown ? textOf(member.label) : "") + io_inquire_unit_suffix(IO_LENGTH)) +
                        untFormatUnitValue(IO_LENGTH, value, 0));
    }
}

void addCompositeBeam(const analysisInquiry_s& beam, io_inquire_lines_t& lines) {
    const db_composite_s& slab = beam.composite;
    // The span is the diagonal of the box around the beam's positions, which for a straight beam
    // is the distance between its ends. Without positions it is 0.
    geometry::Extrema_c ends;
    for (const Vector_c& position : beam.positions) ends.Add(position);
    const double span = ends.IsEmpty() ? 0 : geometry::Distance(ends.min, ends.max);
    // Mode 0 takes the typed width, other modes a fraction of the span: a span of 6000 and a
    // divisor of 8 give 750. A divisor that isn't positive gives 0 instead of a division by zero.
    const auto width = [&](int mode, double typed) { return mode == 0 ? typed : slab.divisor > 0 ? span / slab.divisor : 0; };
    Material_s concrete;
    analysisGetReportedModel()->GetMaterial(slab.material, concrete);

    lines.push_back(text("albl_CompositeBeam"));
    const auto add = [&](const char* key, int quantity, double value) {
        lines.push_back(io_inquire_pad_label("  " + text(key) + io_inquire_unit_suffix(quantity)) + untFormatUnitValue(quantity, value, 0));
    };
    // The effective width is the sum of both sides, each with its own mode: 750 on the left and
    // 500 typed on the right make 1250.
    add("albl_ADCompositeEffWidth", IO_LENGTH, width(slab.leftMode, slab.leftWidth) + width(slab.rightMode, slab.rightWidth));
    lines.push_back(io_inquire_pad_label("  " + text("albl_ADCompositeSlabMaterial")) + slab.material);
    add("albl_ADCompositeSlabThickness", IO_LENGTH, slab.slabThickness);
    constexpr double newtonPerSquareMillimetre = 1e6;
    // One N/mm² is 1e6 pascals, so a strength of 30 is handed to the formatter as 30000000.
    add("albl_ADCompositeConcreteStrength", Strength, concrete.strength * newtonPerSquareMillimetre);
}

// Tells what analysisInquirePart knows of the part. `own` is the model that the analysis part
// belongs to; it is needed for the twin data only and may be null.
void addActiveModel(int part, analysis::AnalysisModel_i* own, io_inquire_lines_t& lines) {
    analysisInquiry_s found;
    if (!analysisInquirePart(part, found)) return;
    lines.emplace_back();
    io_inquire_add_labelled_text(lines, "albl_Analysis_model", found.model);
    std::string nodes;
    for (const int id : found.nodes) nodes += std::to_string(id) + ' ';
    io_inquire_add_labelled_text(lines, "albl_ADNodeIds", nodes);
    // nodes and positions run in parallel: entry i of one belongs to entry i of the other, so
    // nodes must not be the shorter.
    for (size_t i = 0; i < found.positions.size(); ++i)
        io_inquire_add_coordinates_line(lines, text("albl_Global_coordinates") + ' ' + std::to_string(found.nodes[i]), true,
                                        found.positions[i], IO_LABEL_WIDTH, false);
    lines.emplace_back();
    // The rows are in the order of the report. Group and index pick the parameter, and the heading
    // is used when the inquiry returns no name.
    for (const auto& [heading, group, index] : {std::tuple("albl_DesignPar_Ly_Desc", 0, 4),
                                                {"albl_DesignPar_Lz_Desc", 0, 5},
                                                {"albl_DesignPar_Lx_Desc", 0, 3},
                                                {"albl_DesignPar_Unl_Desc", 1, 8},
                                                {"albl_DesignPar_Unb_Desc", 1, 6},
                                                {"albl_DesignPar_Unt_Desc", 1, 7}})
        addDesignParameter(part, heading, group, index, lines);
    if (found.composite.on) addCompositeBeam(found, lines);
    int twin = 0, kind = 0;
    double a = 0, b = 0;
    // A twin id of 0 means that there is none, even if the call succeeds.
    if (own && own->GetTwin(part, twin, kind, a, b) && twin)
        lines.insert(lines.end(), {"", tools::FormatText(diaGetLabelText("albl_ad_Twin_data"), twin, "")});
}

}  // namespace

void io_inquire_analysis_node(int id, io_inquire_lines_t& lines) {
    coAnalysisNode_c found;
    if (!found.Select(id)) return;
    lines.insert(lines.end(), {text("albl_analysis_node"), ""});
    addType(found.IsUserNode(), lines);
    // The position is written before the model is looked up, so it appears even for a node whose
    // model can't be found.
    Vector_c position;
    found.GetPosition(position);
    io_inquire_add_coordinates_line(lines, text("albl_analysis_node_position"), true, position, IO_LABEL_WIDTH, false);
    lines.emplace_back();
    analysis::AnalysisModel_i* const model = modelOf(found.GetModelId());
    io_inquire_add_labelled_text(lines, "albl_Number_", nodeLabel(id, model));
    // The parts at the node are known only to the model, so the report ends here without one.
    if (!model) return;
    lines.emplace_back();
    for (const int part : model->GetNodeParts(id)) {
        // The inquiry has a side effect: the parts at the node are added to the user's selection,
        // and what was selected stays so.
        selt_select_object(SELT_ADD, part, 0, sel_get_object_select_type(part));
        addPart(part, lines);
    }
}

void io_inquire_analysis_node_link(int id, io_inquire_lines_t& lines) {
    coAnalysisNodeLink_c link;
    if (!link.Select(id)) return;
    lines.insert(lines.end(), {text("albl_analysis_rigid_link"), ""});
    addType(link.IsUserLink(), lines);
    int ends[2] = {};
    link.GetNodes(ends[0], ends[1]);
    // Both ends get the same line. If the model is missing, nodeLabel still finds labels that the
    // nodes carry themselves.
    for (const int end : ends)
        io_inquire_add_labelled_text(
            lines, "albl_analysis_node",
            std::to_string(end) + " (" + text("albl_Number_") + ' ' + nodeLabel(end, modelOf(link.GetModelId())) + ')');
    lines.emplace_back();
    // The parts come from the link itself, so they are listed without a model too.
    for (const int part : link.GetRelated()) addPart(part, lines);
}

void io_inquire_analysis_part(int id, io_inquire_lines_t& lines) {
    coAnalysisPart_c found;
    if (!found.Select(id)) return;
    // The model files its bars, areas and connections under the physical part, so that id and not
    // `id` is used from here on.
    const int part = found.GetPhysicalPart();
    analysis::AnalysisModel_i* const model = modelOf(found.GetModelId());
    lines.insert(lines.end(), {text("albl_analysis_part"), ""});
    addPart(part, lines);
    lines.emplace_back();
    // Comes before the check for a model because it makes its own inquiry and can have something
    // to tell without one.
    addActiveModel(part, model, lines);
    lines.emplace_back();
    if (!model) return;
    for (const int barId : model->GetBars(part))
        if (AnalysisBar_c bar; model->GetBar(barId, bar)) {
            addBar(part, bar, model, lines);
            lines.emplace_back();
        }
    for (const int areaId : model->GetAreas(part))
        if (AnalysisArea_c area; model->GetArea(areaId, area)) {
            addArea(area, model, lines);
            lines.emplace_back();
        }
    const std::vector<std::string> connections = model->GetPartConnections(part);
    // The heading is written only if there are connections to follow it.
    if (!connections.empty()) lines.emplace_back("Connections");
    lines.insert(lines.end(), connections.begin(), connections.end());
}
