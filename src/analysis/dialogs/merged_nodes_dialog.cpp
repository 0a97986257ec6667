// The nodes that have become one with a node of the analysis model.

#include <algorithm>

#include "analysis/manager/model_manager.h"
#include "analysis/manager/node_commands.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/objects/co_part.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/dialog_dispatch.h"
#include "geometry/vector_math.h"
#include "reports/inquiry/object_inquiry.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

constexpr char dialog_[] = "analysis_merged_nodes_dialog", list[] = "MergedNodes";

// Kept outside the class because textOf, a free function, compares against it. 0 means no node
// yet, which also keeps Merge insensitive.
int current = 0;  // node

// Goes from the node to its model through the model id stored on the node. The result is null when
// there is no set of models or the id can't be selected as a node, so callers test it first.
analysis::AnalysisModel_i* modelOf(int node) {
    coAnalysisNode_c object;
    analysis::ModelSet_i* const all = analysis::Analysis_i::Get()->GetModelSet();
    return all && object.Select(node) ? all->Get(object.GetModelId()) : nullptr;
}

Ids_t partsAt(int node) {
    analysis::AnalysisModel_i* const model = modelOf(node);
    return model ? model->GetNodeParts(node) : Ids_t();
}

// Builds the row text. A node 12 with parts 5 and 6, of which only 5 can be selected and has the
// text BEAM, gives "ID12 (BEAM ID5 - ID6)".
std::string textOf(int node) {  // and whether it lies where the current one does
    std::string parts;
    for (const int id : partsAt(node)) {
        coPart_c part;
        parts += (parts.empty() ? "" : " - ") + (part.Select(id) ? part.GetText() + ' ' : std::string()) + "ID" + std::to_string(id);
    }
    coAnalysisNode_c one, other;
    Vector_c a, b;
    // The current node is never marked as overlapping itself. Both positions must be readable, and
    // the limit is exclusive: a distance of 0.4 is marked, 1.0 is not.
    const bool isSame = node != current && one.Select(node) && other.Select(current) && one.GetPosition(a) && other.GetPosition(b) &&
                        geometry::Distance(a, b) < 1;
    return "ID" + std::to_string(node) + " (" + parts + ')' +
           (isSame ? std::string(" - ") + diaGetLabelText("albl_ad_overlapping_node") : "");
}

// The list control itself stores the pending set of nodes. Merge, UnMerge and Write all start from
// these ids, so each row must carry the id of its node.
Ids_t listed() {
    Ids_t ids;
    kit_dad_listgetitems(list, &ids);
    return ids;
}

void selectionChanged() { diaSendCommandToDialog(dialog_, "SelectionChanged", nullptr); }

class diaAnalysisMergedNodes_ci : public diaCommonDialog_ci {
public:
    diaAnalysisMergedNodes_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        current = 0;
        DisplayDirect();
        sel_add_listener(selectionChanged);
    }
    // Pairs with the listener added in the constructor; without it a change of selection would
    // still send commands to a dialog that is gone.
    ~diaAnalysisMergedNodes_ci() override { sel_remove_listener(selectionChanged); }
    // Refuses a null id or an object of another type before current changes, so the dialog stays
    // on the node it had.
    bool GetFromObject(const int* id) override {
        if (!id || models().GetObjectType(*id) != DB_ANALYSIS_NODE) return false;
        current = *id;
        analysis::AnalysisModel_i* const model = modelOf(current);
        Fill(model ? model->GetMergedNodes(current) : Ids_t());
        diaSetFrameTitle(m_Name, (std::string(diaGetLabelText("albl_Merged_nodes")) + " - " + textOf(current)).c_str());
        return true;
    }
    bool OnCommand(const DString_c& command) override;

private:
    void Fill(const Ids_t& nodes) {
        std::vector<std::string> texts;
        std::vector<const char*> shown;
        // All texts are complete before the first pointer is taken. Taking pointers in the same
        // loop would leave them dangling, since a growing vector moves its strings.
        for (const int id : nodes) texts.push_back(textOf(id));
        for (const std::string& text : texts) shown.push_back(text.c_str());
        kit_dad_listclearitems(list);
        // An empty set skips this call, and the list stays as cleared above.
        if (!nodes.empty()) kit_dad_listsetitems(list, shown.data(), nodes.data(), static_cast<int>(nodes.size()));
        UpdateButtons();
    }
    void UpdateButtons() {
        const Ids_t known = listed();
        const size_t selected = diaListGetSelectedItemVector(list).size();
        // Merge needs a selected node that would really add a row: neither the current node nor
        // one already listed. With 12 current and 15 listed, selecting 12 and 15 leaves the button
        // insensitive; adding 18 makes it sensitive.
        diaSetFieldAttributeFlag("Merge", diaFieldSensitive, current && std::ranges::any_of(analysisSelectedNodes(), [&](int id) {
                                                                 return id != current && !std::ranges::count(known, id);
                                                             }));
        diaSetFieldAttributeFlag("UnMerge", diaFieldSensitive, selected > 0);
        for (const char* button : {"Query", "Properties"}) diaSetFieldAttributeFlag(button, diaFieldSensitive, selected == 1);
    }
    // Changes the list only. The model learns of it in Write, on OK or Apply.
    void Merge() {
        Ids_t nodes = listed();
        for (const int id : analysisSelectedNodes())
            if (id != current && !std::ranges::count(nodes, id)) nodes.push_back(id);
        Fill(nodes);
    }
    void UnMerge() {
        Ids_t nodes = listed();
        for (const int id : diaListGetSelectedItemVector(list)) std::erase(nodes, id);
        Fill(nodes);
    }
    void Write() {
        analysis::AnalysisModel_i* const model = modelOf(current);
        // Hands over the whole list rather than the differences, so a row taken out by UnMerge is
        // simply absent here. If there is no model or it refuses the list, nothing is updated or
        // committed.
        if (!model || !model->SetMergedNodes(current, listed())) return;
        model->Update();
        models().CommitChanges();
    }
    // Replaces the user's selection in the view with the chosen nodes and the parts at them.
    void ShowSelected() {
        selt_unselect_all();
        for (const int node : diaListGetSelectedItemVector(list)) {
            selt_select_object(SELT_ADD, node, 0, sel_get_object_select_type(node));
            for (const int part : partsAt(node)) selt_select_object(SELT_ADD, part, 0, sel_get_object_select_type(part));
        }
        UpdateButtons();
    }
};

bool diaAnalysisMergedNodes_ci::OnCommand(const DString_c& command) {
    const std::vector<int> selected = diaListGetSelectedItemVector(list);
    // Stays 0 unless exactly one row is selected, which turns Query and Properties into no-ops
    // even if their command arrives while the buttons are insensitive.
    const int only = selected.size() == 1 ? selected.front() : 0;
    if (command == "COMMAND_OK" || command == "COMMAND_APPLY") {
        Write();
        // Apply keeps the dialog open, so the list is read again from the model and shows what it
        // now holds.
        if (command == "COMMAND_APPLY") GetFromObject(&current);
    } else if (command == list) {
        ShowSelected();
    } else if (command == "Merge") {
        Merge();
    } else if (command == "UnMerge") {
        UnMerge();
    } else if (command == "SelectionChanged") {
        UpdateButtons();
    } else if (command == "Query") {
        if (coAnalysisNode_c node; only && node.Select(only)) io_display_inquire_object_dialog(&node.Record(), 0);
    } else if (command == "Properties") {
        if (only) dia_set_dialog_from_object(only, 0, DB_ANALYSIS_NODE, "");
    } else {
        return diaCommonDialog_ci::OnCommand(command);
    }
    return true;
}

// Serves both registered callbacks, passing the command on under the name of the dialog that
// raised it.
int onCommand(const char* dialog, const char*, const char* command) {
    diaSendCommandToDialog(dialog, command, nullptr);
    return 1;
}

}  // namespace

DIA_FACTORY(diaAnalysisMergedNodes_ci);
DA_CALLBACK_AS(diaAnalysisMergedNodesCB, onCommand);
DA_CALLBACK_AS(diaAnalysisMergedNodesSCB, onCommand);
