/*
 * Creates nodes and links in the current analysis model, and moves the selected nodes onto one
 * point. Points are turned into global coordinates before the model gets them. Creating works on
 * the current model, while merging takes the model that the selected nodes belong to. Merging
 * first collects all moves and asks its question, and starts to change the model only afterwards.
 */
#include "analysis/manager/node_commands.h"

#include <algorithm>

#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/selection/selection_table.h"

namespace {

using Move_t = std::pair<int, Vector_c>;  // a node, and by how much

analysis::AnalysisModel_i* commonModel(const Ids_t& nodes) {  // null: none, or more than one
    int model = 0;
    for (const int id : nodes) {
        coAnalysisNode_c node;
        // The first node sets the model and the later ones must agree with it. An id that cannot
        // be read as a node also ends the search.
        if (!node.Select(id) || (model && model != node.GetModelId())) return nullptr;
        model = node.GetModelId();
    }
    analysis::ModelSet_i* const all = analysis::Analysis_i::Get()->GetModelSet();
    return all && model ? all->Get(model) : nullptr;
}

// False: the user keeps the axes. Bars whose axes would turn are to be freed; that is asked once.
bool mayMove(analysis::AnalysisModel_i& model, const Move_t& move, bool& isAnswered, Ids_t& freed) {
    const auto& [node, by] = move;
    for (const int bar : model.GetNodeBars(node)) {
        int ends[2] = {};
        const Ids_t members = model.GetMembers(bar);
        const bool isEnd = std::ranges::any_of(
            members, [&](int member) { return model.GetMemberNodes(member, ends[0], ends[1]) && (ends[0] == node || ends[1] == node); });
        // A bar already in freed is passed over, so one that runs between two selected nodes is
        // listed once.
        if (!isEnd || model.CanMoveBarEnd(bar, node, by) || std::ranges::count(freed, bar)) continue;
        AnalysisBar_c axis;
        if (!model.GetBar(bar, axis) || !axis.flag) continue;  // the node lies within the bar
        // isAnswered belongs to the caller, so one consent holds for the remaining bars and nodes.
        // Cancelling ends the whole merge while the model is still untouched.
        if (!isAnswered && analysisAsk("albl_ADMoveErrorCheckKeepAxis", {"albl_ADSetKeepAxisNo", "albl__Cancel"}, "warning") != 1)
            return false;
        isAnswered = true;
        freed.push_back(bar);
    }
    return true;
}

}  // namespace

Ids_t analysisSelectedNodes() {
    Ids_t nodes;
    // Other kinds of objects are left out, and an id that occurs twice keeps its first place.
    for (const int id : selt_get_selected_ids())
        if (models().GetObjectType(id) == DB_ANALYSIS_NODE && !std::ranges::count(nodes, id)) nodes.push_back(id);
    return nodes;
}

int analysisCreateNode(const Vector_c& point) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // Each step runs only if the one before succeeded, so 1 means that the node exists and the
    // model was updated.
    return model && model->CreateNode(geometry::ToGlobal(point)) && model->Update();
}

int analysisCreateNodeLink(const Vector_c& start, const Vector_c& end) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    return model && model->CreateNodeLink(geometry::ToGlobal(start), geometry::ToGlobal(end)) && model->Update();
}

int analysisMergeNodesToNode(const Vector_c& point) {
    const Vector_c target = geometry::ToGlobal(point);
    const Ids_t nodes = analysisSelectedNodes();
    analysis::AnalysisModel_i* const model = commonModel(nodes);
    if (!model) return nodes.empty() ? 0 : 1;

    constexpr double least = 0.1;
    std::vector<Move_t> moves;
    Ids_t freed;
    bool isAnswered = false;
    for (const int id : nodes) {
        Vector_c at;
        if (!model->GetNodePosition(id, at)) return 0;
        // Nodes that are practically there already stay out, and with them any question about
        // their bars: at a distance of 0.05 a node is left alone, at 0.1 it moves.
        if (const Move_t move{id, target - at}; geometry::Length(move.second) >= least) {
            if (!mayMove(*model, move, isAnswered, freed)) return 0;
            moves.push_back(move);
        }
    }
    // These bars cannot follow the move with their axes kept, so they must be freed before the
    // nodes move.
    for (const int bar : freed)
        if (!model->SetBarKeepAxis(bar, false)) return 0;

    model->MoveNodes(moves);
    model->Update();
    return 1;
}
