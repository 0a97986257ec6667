/*
 * Draws the active analysis model into the views as lines, crosses, symbols and numbers, and takes
 * such graphics away again. A full drawing first clears everything, then goes through the members,
 * the node numbers and the diaphragms, each part subject to the user's options. Clearing removes
 * all analysis markers at once, so a member graph goes with them and is forgotten. Single marks,
 * an axis line or the node picked from a list, are added to what is there, and two flags keep
 * track of such highlights.
 */
#include "analysis/manager/model_display.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>

#include "analysis/dialogs/selection_sync.h"
#include "analysis/manager/member_graph.h"
#include "analysis/manager/model_manager.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "calvix/model.h"
#include "fundora/cancel.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "view/dgl/analysis_markers.h"

namespace {

bool isHighlightShown = false, isListNodeShown = false;

// To whole numbers, halves upwards: 2.5 gives 3 and -2.5 gives -2. Lines, crosses and symbols all
// use the rounded ends, so they meet exactly.
Vector_c snapped(const Vector_c& p) { return {std::floor(p.x + 0.5), std::floor(p.y + 0.5), std::floor(p.z + 0.5)}; }

// The symbol that stands for all six directions. Nodes: -1 none, 1 plain, 2 clamped, 3 only its place is fixed, 4 anything else.
int supportKind(const std::array<int, 6>& codes) {
    // A negative first code alone says that there is no support; the other five aren't looked at.
    if (codes[0] < 0) return -1;
    const auto are = [&](size_t from, size_t to, int code) {
        // The end is reckoned from the first element because index 6 would lie outside the array.
        return std::all_of(&codes[from], &codes[0] + to, [code](int c) { return c == code; });
    };
    constexpr int fixed = 1, free = 2;
    if (are(0, 6, free)) return -1;
    // The order matters, as 4 takes whatever is left: 1,1,1,2,2,2 gives 3, but 1,1,1,1,2,2 gives
    // 4.
    return are(0, 6, fixed) ? 2 : are(0, 3, fixed) && are(3, 6, free) ? 3 : 4;
}

// Ends of members: 0 held on all sides, 1 it may turn, 2 anything else
int releaseKind(const std::array<int, 6>& codes) {
    // Negative codes count as held here.
    if (std::ranges::all_of(codes, [](int code) { return code <= 0; })) return 0;
    // The code at index 3 plays no part: 0,0,0,0,1,1 and 0,0,0,1,1,1 both give 1, while
    // 0,0,0,0,1,0 gives 2.
    return codes[0] == 0 && codes[1] == 0 && codes[2] == 0 && codes[4] == 1 && codes[5] == 1 ? 1 : 2;
}

// Straight pieces of about 800 mm, at least 8 and at most 50. Answers its middle.
Vector_c drawArc(const MemberDrawing_s& member, const Vector_c& a, const Vector_c& b, int& counter) {
    constexpr double weight = 30;
    const double radius = std::abs(member.radius), chord = geometry::Distance(a, b);
    // From the chord, so the arc is at most a half circle. The clamp keeps the arcsine defined
    // where rounding makes the chord longer than the diameter.
    const double angle = 2 * std::asin(std::clamp(chord / (2 * radius), 0.0, 1.0));
    const Vector_c along = geometry::Normalised(b - a), normal = geometry::Normalised(member.normal);
    // The sign of the radius chooses the side of the chord on which the centre lies.
    const Vector_c towards = geometry::Cross(normal, along) * (member.radius > 0 ? 1 : -1);  // the centre
    const Vector_c centre = (a + b) / 2 + towards * (radius * std::cos(angle / 2));
    const auto at = [&](double place) {
        // From minus half the angle at the start to plus half at the end, so 0.5 is the crown of
        // the arc.
        const double turn = (place - 0.5) * angle;
        return centre - towards * (radius * std::cos(turn)) + along * (radius * std::sin(turn));
    };
    // Radius 10000 over a quarter circle is 15708 long and gives 20 pieces; radius 5000 over 60
    // degrees would need 7 and gets 8.
    const int pieces = std::clamp(static_cast<int>(std::ceil(radius * angle / 800)), 8, 50);
    Vector_c last = a;
    for (int i = 1; i <= pieces; ++i) {
        // The last piece ends in the given point itself, so rounding leaves no gap to the node.
        const Vector_c next = i == pieces ? b : at(static_cast<double>(i) / pieces);
        dglDrawAnalysisLine(last, next, member.kind, weight, counter);
        last = next;
    }
    return at(0.5);
}

// Nodes without a position are skipped; without one for the master nothing is drawn.
void drawDiaphragm(analysis::AnalysisModel_i& model, const Diaphragm_s& diaphragm, int& counter) {  // from its master node
    constexpr int colour = 2;
    constexpr double weight = 10;
    Vector_c master, other;
    if (!model.GetNodePosition(diaphragm.master, master)) return;
    for (const int node : diaphragm.nodes)
        if (node != diaphragm.master && model.GetNodePosition(node, other)) dglDrawAnalysisLine(master, other, colour, weight, counter);
}

}  // namespace

bool analysisIsHighlightShown() { return isHighlightShown; }
void analysisSetHighlightShown(bool on) { isHighlightShown = on; }

int analysisRefreshDisplay() {
    dglRemoveAnalysisMarkers();
    analysisForgetMemberGraph();
    return 1;
}

void analysisRedrawDisplayedModels() { analysisRefreshDisplay(); }

void analysisDrawAxisLine(const Vector_c& at, const Vector_c& direction) {
    // Written as a negation so that a length that is not a number is turned away as well.
    if (!(geometry::Length(direction) > 0.01)) return;
    int counter = 0;
    dglDrawAnalysisLine(at - direction * 1000, at + direction * 1000, 2, 50, counter);
    isHighlightShown = false;
}

void analysisDrawModel() {
    optOptions_c& options = optOptions_c::Get();
    const bool withSupports = options.GetBool("QZ_AD_SUPPORT_VISUALIZATION"),
               withMembers = options.GetBool("QZ_AD_MEMBER_NUMBER_VISUALIZATION"),
               withNodes = options.GetBool("QZ_AD_NODE_NUMBER_VISUALIZATION");
    analysisRefreshDisplay();
    isHighlightShown = false;
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return;
    const std::vector<MemberDrawing_s> members = model->GetMemberDrawing();
    // Opened only after the return above, so every way on from here reaches the call that closes
    // it.
    cncl_display_cancel_dialog(1000, "albl_AnalysisProgressModelDrawing", {}, {}, "albl_AnalysisProgressModelDrawing");
    int counter = 0;
    std::map<int, Vector_c> nodes;
    for (size_t i = 0; i < members.size(); ++i) {
        // Progress and cancelling are looked at for every hundredth member only: of 250 members,
        // number 200 reports 80.
        if (i % 100 == 0) {
            cncl_set_progress_pos(1, static_cast<int>(i * 100 / members.size()));
            if (cncl_cancel_pressed()) break;
        }
        const MemberDrawing_s& member = members[i];
        const Vector_c ends[] = {snapped(member.points[0]), snapped(member.points[1])};
        for (size_t end = 0; end < 2; ++end) {
            // Keeps the first position of a node, so a node shared by several members gets its
            // number once.
            nodes.emplace(member.nodes[end], ends[end]);
            dglDrawAnalysisCross(ends[end], 40, counter);
            if (withSupports) dglDrawNodeSupport(ends[end], supportKind(member.support[end]), counter);
        }
        Vector_c middle = (ends[0] + ends[1]) / 2;
        // A smaller radius means a straight member, which also keeps the arc from dividing by
        // zero. Release symbols are drawn for straight members only.
        if (std::abs(member.radius) >= 0.001) {
            middle = drawArc(member, ends[0], ends[1], counter);
        } else {
            dglDrawAnalysisLine(ends[0], ends[1], member.kind, 30, counter);
            if (withSupports) dglDrawBarSupports(ends[0], ends[1], releaseKind(member.release[0]), releaseKind(member.release[1]), counter);
        }
        if (withMembers && member.number) dglDrawAnalysisText(std::to_string(member.number), middle + Vector_c{100, 100, 100}, 7, counter);
    }
    int drawn = 0;
    if (withNodes)
        for (const auto& [number, at] : nodes) {
            if (drawn++ % 20 == 0 && cncl_cancel_pressed()) break;
            dglDrawAnalysisText(std::to_string(number), at + Vector_c{60, 60, 60}, 3, counter);
        }
    if (options.GetBool("QZ_AD_RIGID_DIAPHRAGM_VISUALIZATION"))
        for (const int id : model->GetDiaphragms())
            if (Diaphragm_s diaphragm; model->GetDiaphragm(id, diaphragm)) drawDiaphragm(*model, diaphragm, counter);
    cncl_delete_cancel_dialog();
}

int analysisShowListNode(const char* line) {
    if (isListNodeShown) analysisRefreshDisplay();
    isListNodeShown = false;
    constexpr std::string_view mark = "NodeId: ";
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // A null line becomes an empty text, in which the mark isn't found, so the call ends after
    // hiding the last node.
    const std::string text = line ? line : "";
    const size_t place = text.find(mark);
    Vector_c at;
    if (!model || place == text.npos) return 1;
    // Reads up to the first character that is no digit, so text after the number does no harm;
    // without a number it gives 0.
    const int node = std::atoi(text.c_str() + place + mark.size());
    if (!model->GetNodePosition(node, at)) return 1;
    adSelectObjectIds(model->GetNodeParts(node));
    int counter = 0;
    dglDrawAnalysisCross(at, 300, counter);
    isListNodeShown = isHighlightShown = true;
    constexpr int length = 10;
    std::string coordinates;
    for (const double value : {at.x, at.y, at.z}) coordinates += untFormatUnitValue(length, value, 0) + ' ';
    msgShowInfoText("info", "node_coordinates", coordinates + untGetUnitLabel(length));
    return 1;
}
