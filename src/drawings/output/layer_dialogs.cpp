// Editing the layers of exported drawings and the rules that fill them: a tree of rules, each with its layer below it.

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_dstring.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/popup_menu_control.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/controls/tree_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/questions.h"
#include "drawings/output/export_layers.h"
#include "drawings/output/output_dialogs.h"
#include "drawings/output/plot_devices.h"
#include "fundora/text.h"
#include "groups/object_group_files.h"
#include "plana/drawings.h"

// Lets the user edit the layers of a drawing export and the tree of rules that gives objects their
// layer. The tree dialog reads a set from an .ldb file into the shared variable edited, and
// changes reach the disk only when the set is saved. Its helper dialogs work on copies: the one
// for a rule and the one for choosing a layer send their result back as a command, while the one
// for modifying layers replaces the list in edited and asks for a new tree. Menu and button
// callbacks do no work themselves but send commands to the dialogs. Rows of the tree are numbered
// from rule ids, which is how a selected row leads back to its rule.
struct dia_layer_dialog_t {
    char optMnuLayerFile[80] = "standard", txtFldLayerFile[80] = "";
};
struct dia_layer_manager_rules_t {
    char txtFldRuleName[60] = "", optMnuSelectFilter[80] = "";
};
struct dia_layer_properties_t {  // a row of the table
    int32_t id;
    // The stored name, not the displayed one: diaFormatLayerNameFCB translates it for display, and
    // the comparison of rows does the same.
    char colName[256];
    int32_t colColor, colLinetype;
    double colLineThickness;
};

namespace {

constexpr const char *layersDialog = "diaDrawingExportLayers", *ruleDialog = "diaLayerManagerRule", *modifyDialog = "diaModifyLayers",
                     *selectDialog = "diaSelectLayer", *ruleTree = "treeLayerControl", *layerTable = "tableLayerProperties",
                     *popup = "layer_tree_rule_popup", *fileMenu = "optMnuLayerFile";

// Shared by all dialogs here. Load replaces it as a whole, so a Place_s found earlier is worthless
// afterwards.
lmgLayerSet_s edited;  // of the open dialog; nothing is stored before it is saved

// An empty name gives an empty path, which Save treats as a failure. The name comes without its
// extension: "standard" is looked up as "standard.ldb".
std::string fileOf(const std::string& name, const char* mode) {
    return name.empty() ? "" : drawings::Drawings_i::Get()->FindAttributeFile(name + ".ldb", nullptr, mode);
}

// --- Rules in their tree

struct Place_s {
    // Points into the vectors of the tree, so a place holds only until a rule is added to or
    // erased from them. Look it up again for each command.
    lmgRuleTree_t* level = nullptr;  // null: there is no such rule
    size_t index = 0;
    const lmgRule_s* parent = nullptr;
    // Needs a level that is not null; callers check that first.
    lmgRule_s& Node() const { return (*level)[index]; }
};

// Searches depth first, a rule before its refinements, and stops at the first match. The parent
// stays null for rules of the top level.
Place_s placeOf(lmgRuleTree_t& level, int rule, const lmgRule_s* parent = nullptr) {
    for (size_t i = 0; i < level.size(); ++i) {
        if (level[i].rule.RuleId == rule) return {&level, i, parent};
        if (const Place_s inside = placeOf(level[i].refinements, rule, &level[i]); inside.level) return inside;
    }
    return {};
}

// Covers all depths, because ids are unique across the tree and not just within a level. An empty
// tree gives 0.
int highestRule(const lmgRuleTree_t& level) {
    int highest = 0;
    for (const lmgRule_s& node : level) highest = std::max({highest, node.rule.RuleId, highestRule(node.refinements)});
    return highest;
}

// A layer counts as used even if only a refinement deep in the tree refers to it.
bool isLayerUsed(const lmgRuleTree_t& level, int layer) {
    return std::ranges::any_of(level, [&](const lmgRule_s& n) { return n.rule.LayerId == layer || isLayerUsed(n.refinements, layer); });
}

// Looks in the shared set, so layers just added in the modify dialog are unknown here until it is
// confirmed. An unknown id gives an empty name.
std::string nameOfLayer(int id) {
    const auto found = std::ranges::find(edited.layers, id, &lmgLayer_t::LayerId);
    return found == edited.layers.end() ? "" : lmgLayerNameShown(*found);
}

bool canBeRefined(int type) { return (type >= LMG_PART && type <= LMG_REBAR) || (type >= LMG_PART_MARK && type <= 17); }

// Decides what the menu shows, and the commands that add, edit, delete or move a rule check it
// again before they act.
struct Offers_s {
    bool addInside = false, isOwn = false, up = false, down = false;  // own rules can be edited, deleted and have others beside them
};

// With siblings A, B and one of type LMG_OTHER, B can go up but not down, since the last one keeps
// its place, and the last one cannot move at all. The place must exist.
Offers_s offersFor(const Place_s& place) {
    const int type = place.Node().rule.ObjectType, above = place.parent ? place.parent->rule.ObjectType : 0;
    const auto isLast = [](const lmgRule_s& node) { return node.rule.ObjectType == LMG_OTHER; };  // these keep their place at the end
    Offers_s offers;
    offers.up = place.index > 0 && !isLast(place.Node());
    // The size is compared first, as the last condition reads the next sibling.
    offers.down = place.index + 1 < place.level->size() && !isLast(place.Node()) && !isLast((*place.level)[place.index + 1]);
    offers.isOwn = canBeRefined(type) && (canBeRefined(above) || above == LMG_REFERENCE_MODEL);
    // Offered only while there are no refinements yet. Once there is one, further rules are added
    // beside it.
    offers.addInside =
        canBeRefined(type) && place.Node().refinements.empty() && (offers.isOwn || above == LMG_MODEL_OBJECT || above == LMG_MARK);
    return offers;
}

// Callbacks answer 0 for success and 8 for failure, whereas the dialog manager answers true or
// false.
int send(const char* dialog, const char* command) { return diaGetDialogManager()->SendCommand(dialog, command) ? 0 : 8; }

int sendValue(const char* dialog, const char* command, const std::string& value) {
    return diaGetDialogManager()->SendCommandValue(dialog, command, value.c_str()) ? 0 : 8;
}

// Entries of the tree's menu
int diaAddLayerRuleCB(const char* parameter) { return sendValue(layersDialog, "ADD_RULE", parameter ? parameter : ""); }
int diaEditLayerRuleCB() { return send(layersDialog, "EDIT_RULE"); }
int diaDeleteLayerRuleCB() { return send(layersDialog, "DELETE_RULE"); }
int diaMoveLayerRuleUpCB() { return send(layersDialog, "MOVE_RULE_UP"); }
int diaMoveLayerRuleDownCB() { return send(layersDialog, "MOVE_RULE_DOWN"); }
int diaSelectLayerCB() { return send(layersDialog, "SELECT_LAYER"); }

// --- The tree

class diaDrawingExportLayers_ci : public diaCommonDialog_ci {
public:
    // Load comes last: it reads the chosen file from the menu and fills the tree, so both have to
    // be there.
    diaDrawingExportLayers_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        Display(&record);
        tree = std::make_unique<diaCommonTreeControl_ci>(ruleTree, m_FrameObject);
        FillAttributeFileOptionMenu(fileMenu, ".ldb");
        Load();
    }
    bool OnCommand(const DString_c& command) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommandData(const DString_c& command, void* data) override;

private:
    std::string ChosenFile() const {
        std::string name;
        diaFieldGetString(fileMenu, name);
        return name;
    }
    // Drops whatever was changed in the set and not saved.
    bool Load() {
        for (const char* helper : {ruleDialog, modifyDialog, selectDialog}) diaCloseDialogByName(helper);  // they hold the set that goes
        edited = lmgReadLayerSet(fileOf(ChosenFile(), "r"));
        return Refresh();
    }
    // Fails for an empty name, for a path that cannot be found and for a file that cannot be
    // written; the user sees the same message each time.
    bool Save(const std::string& name) {
        const std::string path = fileOf(name, "w");
        const bool isSaved = !path.empty() && lmgWriteLayerSet(edited, path);
        if (!isSaved) ShowMessageByKey("export", "layers_not_saved", true);
        ClearAttributeFileCache();  // menus list it from now on
        return isSaved;
    }
    // Answers 0 if nothing is selected. Otherwise half the number, rounded down, is the rule's id,
    // and an odd number means the row of its layer.
    int SelectedRow() const {
        int parent = 0, row = 0, position = 0;
        DString_c text;
        return tree->GetSelectedRow(&parent, &row, &position, text) ? row : 0;
    }
    // Builds the whole tree anew, which loses the selection, so callers pass the row to select
    // again. Row numbers come from ids and not from positions, hence they still fit after a move.
    // 0 selects nothing.
    bool Refresh(int row = 0) {
        tree->Clear();
        Fill(edited.rules, 0);
        return !row || tree->SelectRow(row);
    }
    void Fill(const lmgRuleTree_t& level, int parent) {
        for (const auto& [rule, refinements] : level) {
            // Rule 3 gets row 6 and its layer row 7. Both lead back to rule 3 when halved, and no
            // two rules share a row as long as their ids differ.
            const int row = 2 * rule.RuleId;
            tree->InsertRow(parent, row, 0, diaGetLabelText(rule.Name.c_str()), "profile_rule");
            Fill(refinements, row);
            tree->InsertRow(row, row + 1, 0, nameOfLayer(rule.LayerId).c_str(), "layers");
        }
    }
    bool FillPopup(const Place_s& place, bool isLayer);
    bool AddRule(const Place_s& place, bool isInside);
    bool Move(const Place_s& place, int by);

    dia_layer_dialog_t record;
    std::unique_ptr<diaCommonTreeControl_ci> tree;
};

// The menu is emptied and filled for the row at hand each time, so it holds just the entries that
// fit this rule or layer.
bool diaDrawingExportLayers_ci::FillPopup(const Place_s& place, bool isLayer) {
    diaCommonPopupMenuControl_ci menu(popup);
    menu.Clear();
    // Label, name and parameter are set before AddItem, which adds the entry they belong to.
    const auto add = [&](bool isOffered, const char* label, const char* name, const char* parameter, da_handler_t callback,
                         const char* called) {
        if (!isOffered) return;
        menu.SetItemLabelKey(label);
        menu.SetItemName(name);
        menu.SetCallbackParameter(parameter);
        menu.AddItem(callback, called);
    };
    if (isLayer) {
        add(true, "albl_Select_layer", "subOptSelectLayer", "", da_bind<diaSelectLayerCB>, "diaSelectLayerCB");
    } else {
        const Offers_s offers = offersFor(place);
        // The parameter "Next" or "This" comes back through diaAddLayerRuleCB as the value of
        // ADD_RULE, where OnCommandValue tells a rule inside from one beside.
        add(offers.addInside, "albl_Add_next_level_rule", "subOptAddNextLevelRule", "Next", da_bind<diaAddLayerRuleCB>,
            "diaAddLayerRuleCB");
        add(offers.isOwn, "albl_Add_rule", "subOptAddThisLevelRule", "This", da_bind<diaAddLayerRuleCB>, "diaAddLayerRuleCB");
        add(offers.isOwn, "albl_Edit_rule", "subOptEditRule", "", da_bind<diaEditLayerRuleCB>, "diaEditLayerRuleCB");
        add(offers.isOwn, "albl_Delete_rule", "subOptDeleteRule", "", da_bind<diaDeleteLayerRuleCB>, "diaDeleteLayerRuleCB");
        // Only if there are entries both above and below it.
        if ((offers.addInside || offers.isOwn) && (offers.up || offers.down)) menu.AddSeparator();
        add(offers.up, "albl_Move_up", "subOptMoveRuleUp", "", da_bind<diaMoveLayerRuleUpCB>, "diaMoveLayerRuleUpCB");
        add(offers.down, "albl_Move_down", "subOptMoveRuleDown", "", da_bind<diaMoveLayerRuleDownCB>, "diaMoveLayerRuleDownCB");
    }
    return tree->SetPopupMenu(popup);
}

// Takes the rule by value and passes a pointer to that copy, so the receiver has to copy it before
// this returns. The dialog must be open before it can be sent anything.
bool editRule(lmgLayerRule_t rule, const char* command = "SET_RULE_DATA") {  // in its own dialog, which sends it back
    return diaGetDialogManager()->ShowDialogByName(ruleDialog) && diaGetDialogManager()->SendCommandData(ruleDialog, command, &rule);
}

// The new rule starts as a copy of the one at the place and so keeps its object type and layer;
// id, name and filter are its own. It enters the set at once, and the rule dialog takes it out
// again if it is cancelled.
bool diaDrawingExportLayers_ci::AddRule(const Place_s& place, bool isInside) {
    lmgLayerRule_t rule = place.Node().rule;
    // Has to come before the new id is given: until then RuleId is still that of the rule it goes
    // into. A rule beside keeps the parent it was copied with.
    if (isInside) rule.ParentId = rule.RuleId;
    // With 7 as the highest id the new rule becomes 8, with rows 16 and 17.
    rule.RuleId = highestRule(edited.rules) + 1;
    rule.Filter.clear();
    rule.Name = diaGetLabelText("albl_New_layer_rule");
    lmgRuleTree_t& level = isInside ? place.Node().refinements : *place.level;
    // Beside the rule at index 1 it goes to index 2. The insertion can move the nodes of the
    // level, so the place is not used after it.
    level.insert(level.begin() + static_cast<ptrdiff_t>(isInside ? 0 : place.index + 1), {rule, {}});
    return editRule(rule, "NEW_RULE_DATA");  // the tree shows it when it is confirmed
}

// Expects -1 or 1. Whole nodes are swapped, so a rule takes its refinements along.
bool diaDrawingExportLayers_ci::Move(const Place_s& place, int by) {
    const Offers_s offers = offersFor(place);
    if (by < 0 ? !offers.up : !offers.down) return false;
    // Taken before the swap, because afterwards the place refers to the neighbour.
    const int row = 2 * place.Node().rule.RuleId;
    // For -1 the cast gives the largest size_t and the sum wraps around: index 2 becomes 1. The
    // offers have made sure that the neighbour exists.
    std::swap(place.Node(), (*place.level)[place.index + static_cast<size_t>(by)]);
    return Refresh(row);
}

// Commands for the whole set come first, as they need no selection. Those further down act on the
// rule of the selected row.
bool diaDrawingExportLayers_ci::OnCommand(const DString_c& command) {
    if (command == "LOAD_LAYER_FILE") return Load();
    if (command == "SAVE_LAYER_FILE") return Save(ChosenFile());
    // Sent by the modify dialog, whose changes can alter the layer names in the tree.
    if (command == "REFRESH_TREE") return Refresh();
    if (command == "SAVE_LAYER_FILE_AS") {
        std::string name;
        diaFieldGetString("txtFldLayerFile", name);
        if (!Save(name)) return false;
        // The list is filled again before the name is chosen, so that the new file is among its
        // entries.
        FillAttributeFileOptionMenu(fileMenu, ".ldb");
        diaFieldSetString(fileMenu, name.c_str());
        diaGetDialogManager()->SendCommand("diaExportDrawings", "REFRESH");
        return true;
    }
    if (command == "MODIFY_LAYERS") return diaGetDialogManager()->ShowDialog(modifyDialog, "diaLayerProperties");
    if (command == "COMMAND_OK") {
        if (!Save(ChosenFile())) return false;
        diaGetDialogManager()->SendCommand("diaExportDrawings", "REFRESH");
        return true;
    }
    const int row = SelectedRow();
    const Place_s place = placeOf(edited.rules, row / 2);
    // Without a selected rule the remaining commands are left to the base class.
    if (!place.level) return diaCommonDialog_ci::OnCommand(command);
    if (command == "SELECT_POPUP_MENU") return FillPopup(place, row % 2);
    if (command == "EDIT_RULE") return offersFor(place).isOwn && editRule(place.Node().rule);
    if (command == "MOVE_RULE_UP") return Move(place, -1);
    if (command == "MOVE_RULE_DOWN") return Move(place, 1);
    if (command == "DELETE_RULE") {
        if (!offersFor(place).isOwn) return false;
        // Its refinements go with it.
        place.level->erase(place.level->begin() + static_cast<ptrdiff_t>(place.index));
        return Refresh();
    }
    // The dialog is told the present layer of the rule, so that it opens with that row selected.
    if (command == "SELECT_LAYER")
        return diaGetDialogManager()->ShowDialog(selectDialog, "diaLayerProperties") &&
               diaGetDialogManager()->SendCommandValue(selectDialog, "SELECT_LAYER", std::to_string(place.Node().rule.LayerId).c_str());
    return diaCommonDialog_ci::OnCommand(command);
}

// Handles commands that carry a value: a file to load, where to add a rule, or the id of a chosen
// layer.
bool diaDrawingExportLayers_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "SELECT_POPUP_MENU") return OnCommand(command);
    if (command == "LOAD_LAYER_FILE") {
        // The field functions are not told a dialog, and this command can arrive while another one
        // is current.
        const diaCurrentDialogScope_c scope{layersDialog};
        if (ChosenFile() == value.String()) return true;  // perhaps with changes that are not saved yet
        return diaFieldSetString(fileMenu, value.String()) && Load();
    }
    const int row = SelectedRow();
    const Place_s place = placeOf(edited.rules, row / 2);
    if (command == "ADD_RULE" && place.level) {
        const Offers_s offers = offersFor(place);
        return value == "Next" ? offers.addInside && AddRule(place, true) : value == "This" && offers.isOwn && AddRule(place, false);
    }
    // Goes to the rule whose row is selected at that moment. The same row is selected again, be it
    // the rule's or the layer's.
    if (command == "SET_LAYER" && place.level) {
        place.Node().rule.LayerId = value.ToInt();
        return Refresh(row);
    }
    return diaCommonDialog_ci::OnCommandValue(command, value);
}

// For both commands the data must point to an lmgLayerRule_t. The rule is found by its id and not
// by the selection, since a new one has no row yet when its dialog opens.
bool diaDrawingExportLayers_ci::OnCommandData(const DString_c& command, void* data) {
    if (command != "SET_RULE_DATA" && command != "DELETE_RULE") return diaCommonDialog_ci::OnCommandData(command, data);
    const lmgLayerRule_t& rule = *static_cast<const lmgLayerRule_t*>(data);
    const Place_s place = placeOf(edited.rules, rule.RuleId);
    if (!place.level) return false;
    if (command == "DELETE_RULE") {
        place.level->erase(place.level->begin() + static_cast<ptrdiff_t>(place.index));
        return true;
    }
    // Replaces the rule alone; the refinements in the node stay.
    place.Node().rule = rule;
    return Refresh(2 * rule.RuleId);
}

// --- One rule

class diaLayerRule_ci : public diaCommonDialog_ci {
public:
    diaLayerRule_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) { Display(&record); }

    // Can arrive while the dialog still shows another rule, which it then replaces.
    bool OnCommandData(const DString_c& command, void* data) override {
        if (command != "SET_RULE_DATA" && command != "NEW_RULE_DATA") return diaCommonDialog_ci::OnCommandData(command, data);
        if (isNew) diaGetDialogManager()->SendCommandData(layersDialog, "DELETE_RULE", &rule);  // nobody has confirmed that one
        rule = *static_cast<const lmgLayerRule_t*>(data);
        isNew = command == "NEW_RULE_DATA";
        std::vector<std::string> names;
        for (const char* extension : {".SObjGrp", ".ObjGroup", ".msf"}) diaListAttributeFiles(extension, false, "", names);
        // The empty first entry lets a rule go without a filter. The others point into the strings
        // of names, which must stay unchanged until the menu has been set.
        std::vector<const char*> labels{""};
        for (const std::string& name : names)
            if (!name.empty()) labels.push_back(name.c_str());
        diaSetOptionMenuStrings("optMnuSelectFilter", labels.data(), labels.data(), static_cast<int>(labels.size()));
        return diaFieldSetString("txtFldRuleName", diaGetLabelText(rule.Name.c_str())) &&
               diaFieldSetString("optMnuSelectFilter", rule.Filter.c_str());
    }
    bool OnCommand(const DString_c& command) override {
        // An edited rule needs no undoing, as only the copy here was changed. A new one already
        // stands in the set and is removed.
        if (command == "COMMAND_CANCEL") {
            if (isNew) diaGetDialogManager()->SendCommandData(layersDialog, "DELETE_RULE", &rule);
            return true;
        }
        if (command != "COMMAND_OK") return diaCommonDialog_ci::OnCommand(command);
        diaFieldGetString("txtFldRuleName", rule.Name);
        diaFieldGetString("optMnuSelectFilter", rule.Filter);
        // From here on the rule is confirmed; if this stayed true, the next rule sent to this
        // dialog would delete it.
        isNew = false;
        return diaGetDialogManager()->SendCommandData(layersDialog, "SET_RULE_DATA", &rule);
    }

private:
    dia_layer_manager_rules_t record;
    // A copy, which reaches the set only with COMMAND_OK.
    lmgLayerRule_t rule;
    bool isNew = false;
};

// --- The layers

using Row_t = dia_layer_properties_t;

// The name is an array and cannot be initialised from a string, so it is copied in afterwards.
Row_t rowOf(const lmgLayer_t& layer) {
    Row_t row{layer.LayerId, "", layer.Colour, layer.LineType, layer.Thickness};
    tools::CopyUtf8(row.colName, layer.LayerName);
    return row;
}

// The columns stand in order of precedence, the one pressed last in front. Both layer dialogs use
// it, and it outlives them, so a dialog opens in the order used last.
struct Sorting_s {
    std::vector<std::string> columns{"colName", "colColor", "colLinetype", "colLineThickness"};
    bool isDescending = false;
} sorting;

// Goes through the columns until one differs, so later ones only settle ties. Names are compared
// as displayed. A descending order turns the result around for all columns, ties included.
int compareRows(const void* first, const void* second, int, int) {
    const Row_t &a = *static_cast<const Row_t*>(first), &b = *static_cast<const Row_t*>(second);
    // Thicknesses 0.5 and 0.2 give 1, whereas their difference converted to int would give 0 and
    // make them equal.
    const auto sign = [](double difference) { return difference < 0 ? -1 : difference > 0; };
    int order = 0;
    for (const std::string& column : sorting.columns) {
        if (column == "colName") order = DString_c(diaGetLabelText(a.colName)).CompareNatural(diaGetLabelText(b.colName));
        if (column == "colColor") order = sign(a.colColor - b.colColor);
        if (column == "colLinetype") order = sign(a.colLinetype - b.colLinetype);
        if (column == "colLineThickness") order = sign(a.colLineThickness - b.colLineThickness);
        if (order) break;
    }
    return sorting.isDescending ? -order : order;
}

class diaLayerCommon_ci : public diaCommonDialog_ci {
public:
    // Both layer dialogs share one definition, and each names the buttons it has no use for. The
    // rows go in first and are then sorted together.
    diaLayerCommon_ci(const DString_c& name, const DString_c& definition, const char* title, std::initializer_list<const char*> hidden)
        : diaCommonDialog_ci(name, definition) {
        Display(nullptr);
        m_Title = diaGetLabelText(title);
        UpdateFrameTitle();
        for (const char* field : hidden) diaFieldSetAttribute1(field, false);
        for (const lmgLayer_t& layer : edited.layers) Show(layer);
        diaTableSortKeepSelection(layerTable, compareRows);
    }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command != "SORT_TABLE") return diaCommonDialog_ci::OnCommandValue(command, value);
        const auto pressed = std::ranges::find(sorting.columns, value.String());
        if (pressed == sorting.columns.end()) return false;
        // Only the column already in front, pressed again, changes direction; any other starts
        // ascending. This must precede the rotation, which changes what the iterator points to.
        sorting.isDescending = pressed == sorting.columns.begin() && !sorting.isDescending;
        // Pressing colLinetype in the initial order gives colLinetype, colName, colColor,
        // colLineThickness: the others keep their order.
        std::rotate(sorting.columns.begin(), pressed, pressed + 1);
        return diaTableSortKeepSelection(layerTable, compareRows);
    }

protected:
    // The layer's id is the key of its row, so Selected returns layer ids.
    static bool Show(const lmgLayer_t& layer) {
        const Row_t row = rowOf(layer);
        return diaTableInsertRow(layerTable, layer.LayerId, 0, &row);
    }
    static std::vector<int> Selected() {
        std::vector<int> rows, positions;
        diaTableGetSelection(layerTable, rows, positions);
        return rows;
    }
};

class diaLayerModify_ci : public diaLayerCommon_ci {
public:
    diaLayerModify_ci(const DString_c& name, const DString_c& definition)
        : diaLayerCommon_ci(name, definition, "albl_Modify_layers", {"butApply"}), layers(edited.layers) {}

    // On COMMAND_OK the table is read into the copy, and the shared set takes it over only if the
    // names pass. The file is not written here but when the tree dialog saves.
    bool OnCommand(const DString_c& command) override {
        if (command == "ADD_LAYER") return Add();
        if (command == "DELETE_LAYERS") return Delete();
        if (command != "COMMAND_OK") return diaCommonDialog_ci::OnCommand(command);
        std::vector<std::string> names;
        for (lmgLayer_t& layer : layers) {
            Row_t row{};
            if (!diaTableGetRowSelector(layerTable, layer.LayerId, &row)) continue;
            // Colours are brought into the range from 1 to 255: 0 becomes 1 and 300 becomes 255.
            layer = {layer.LayerId, std::clamp<int>(row.colColor, 1, 255), row.colLinetype, row.colLineThickness, row.colName};
            // Compared as displayed and in lower case, so "Walls" and "walls" count as the same
            // name.
            names.push_back(tools::AsciiLower(lmgLayerNameShown(layer)));
        }
        std::ranges::sort(names);
        // Sorting puts equal names side by side and an empty one in front, so looking at
        // neighbours and at the first is enough.
        if (std::ranges::adjacent_find(names) != names.end() || (!names.empty() && names[0].empty())) {
            ShowMessageByKey("export", "layer_names", true);
            return false;
        }
        edited.layers = layers;
        return diaGetDialogManager()->SendCommand(layersDialog, "REFRESH_TREE");
    }

private:
    // Takes the lowest free number: with 1 and 3 in use the new layer gets 2. Names typed into the
    // table since are not seen here, but COMMAND_OK compares them.
    bool Add() {
        const auto isTaken = [&](const std::string& name) {
            return std::ranges::any_of(layers, [&](const lmgLayer_t& l) { return lmgLayerNameShown(l) == name; });
        };
        const std::string start = std::string(diaGetLabelText("albl_Layer_name")) + ' ';
        int number = 1, id = 50;
        while (isTaken(start + std::to_string(number))) ++number;
        // Ids of added layers start at 50: if the highest is 12 the new one is 50, if it is 62 the
        // new one is 63.
        for (const lmgLayer_t& layer : layers) id = std::max(id, layer.LayerId + 1);
        layers.push_back({id, 7, 1, 0, start + std::to_string(number)});
        return Show(layers.back());
    }
    // Layers that a rule refers to stay and are named in one message at the end; the others leave
    // both the copy and the table. The shared set keeps them until COMMAND_OK.
    bool Delete() {
        std::string kept;
        for (const int id : Selected()) {
            if (isLayerUsed(edited.rules, id)) {
                kept += (kept.empty() ? "" : ", ") + nameOfLayer(id);
                continue;
            }
            std::erase_if(layers, [id](const lmgLayer_t& layer) { return layer.LayerId == id; });
            diaTableDeleteRow(layerTable, id);
        }
        if (!kept.empty())
            diaShowWarningMessage("layers_kept", "albl_All_layers_not_deleted",
                                  (std::string(diaGetLabelText("albl_These_layers_not_deleted_")) + ' ' + kept).c_str(), "win_message");
        return true;
    }

    std::vector<lmgLayer_t> layers;  // as they will be
};

class diaLayerSelect_ci : public diaLayerCommon_ci {
public:
    diaLayerSelect_ci(const DString_c& name, const DString_c& definition)
        : diaLayerCommon_ci(name, definition, "albl_Select_layer", {"butAddLayer", "butDeleteLayers"}) {}

    // A rule has one layer, so nothing is sent unless exactly one row is selected. OK, apply and
    // choosing a row all send the same command to the tree dialog.
    bool OnCommand(const DString_c& command) override {
        const std::vector<int> rows = Selected();
        if (command == "SELECTION_CHANGED") {
            for (const char* button : {"butOk", "butApply"}) diaFieldSetAttribute0(button, rows.size() == 1);
            return true;
        }
        if (command != "COMMAND_OK" && command != "COMMAND_APPLY" && command != "LAYER_SELECTED")
            return diaCommonDialog_ci::OnCommand(command);
        return rows.size() == 1 && sendValue(layersDialog, "SET_LAYER", std::to_string(rows[0])) == 0;
    }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command != "SELECT_LAYER") return diaLayerCommon_ci::OnCommandValue(command, value);
        // Clears the selection first, as a second selected row would disable the buttons.
        diaTableSelectRow(layerTable, FNK_ALL, FNK_ALL_ROWS, 0, false);
        return diaTableSelectRow(layerTable, value.ToInt(), FNK_BY_KEY, 0, true);
    }
};

// --- Callbacks

int diaLoadLayerFileBCB() { return send(layersDialog, "LOAD_LAYER_FILE"); }
int diaSaveLayerFileBCB() { return send(layersDialog, "SAVE_LAYER_FILE"); }
int diaSaveLayerFileAsBCB() { return send(layersDialog, "SAVE_LAYER_FILE_AS"); }
int diaModifyLayersBCB() { return send(layersDialog, "MODIFY_LAYERS"); }
// These take the name of the dialog, because two dialogs are built from the same definition and
// use the same callbacks.
int diaAddLayerBCB(const char* dialog) { return send(dialog, "ADD_LAYER"); }
int diaDeleteLayersBCB(const char* dialog) { return send(dialog, "DELETE_LAYERS"); }
int diaLayerSelectedACB(const char* dialog) { return send(dialog, "LAYER_SELECTED"); }
int diaLayerTableSelectionCB(const char* dialog) { return send(dialog, "SELECTION_CHANGED"); }

// The column arrives as an object id, and its name is what the sorting knows it by. Without a
// column or a name the answer is 8.
int diaSortLayerTableSCB(const char* dialog, const char*, int, const int* column) {
    DString_c name;
    return column && diaGetObjectName(name, *column) ? sendValue(dialog, "SORT_TABLE", name.String()) : 8;
}

// Changes only what is displayed; values of other types, and null, go back as they are.
const char* diaFormatLayerNameFCB(const char*, const char*, int type, const char* value) {
    return type == 1 && value ? diaGetLabelText(value) : value;
}

// The member's name also becomes the name of the field, so renaming a member changes which field
// it belongs to.
#define LAYER_FIELD(record, member) DA_FIELD(record, #member, member)
// The empty entry ends the list, as in the two below.
constexpr da_field_t layerFields[] = {
    LAYER_FIELD(dia_layer_dialog_t, optMnuLayerFile), LAYER_FIELD(dia_layer_dialog_t, txtFldLayerFile), {}};
constexpr da_field_t ruleFields[] = {
    LAYER_FIELD(dia_layer_manager_rules_t, txtFldRuleName), LAYER_FIELD(dia_layer_manager_rules_t, optMnuSelectFilter), {}};
constexpr da_field_t tableFields[] = {
    LAYER_FIELD(Row_t, colName), LAYER_FIELD(Row_t, colColor), LAYER_FIELD(Row_t, colLinetype), LAYER_FIELD(Row_t, colLineThickness), {}};

}  // namespace

DA_RECORD(dia_layer_dialog_t);
DA_RECORD(dia_layer_manager_rules_t);
DA_RECORD(dia_layer_properties_t);
DA_DIALOG(diaDrawingExportLayers, layerFields);
DA_DIALOG(diaLayerManagerRule, ruleFields);
// Used by both the modify and the select dialog, which is why there are four factories but three
// definitions.
DA_DIALOG(diaLayerProperties, tableFields);
DIA_FACTORY(diaDrawingExportLayers_ci);
DIA_FACTORY(diaLayerRule_ci);
DIA_FACTORY(diaLayerModify_ci);
DIA_FACTORY(diaLayerSelect_ci);
DA_CALLBACK(diaLoadLayerFileBCB);
DA_CALLBACK(diaSaveLayerFileBCB);
DA_CALLBACK(diaSaveLayerFileAsBCB);
DA_CALLBACK(diaModifyLayersBCB);
DA_CALLBACK(diaSelectLayerCB);
// The same function under a second name.
DA_CALLBACK_AS(diaSelectLayerACB, diaSelectLayerCB);
DA_CALLBACK(diaAddLayerBCB);
DA_CALLBACK(diaDeleteLayersBCB);
DA_CALLBACK(diaLayerSelectedACB);
DA_CALLBACK(diaLayerTableSelectionCB);
DA_CALLBACK(diaSortLayerTableSCB);
DA_CALLBACK(diaFormatLayerNameFCB);

// Passes on the dialog manager's own answer, not the 0 or 8 that the callbacks give.
int diaShowDrawingExportLayers() { return diaGetDialogManager()->ShowDialogByName(layersDialog); }
