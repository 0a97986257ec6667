/*
 * Runs drawing dialogs whose former subdialogs are panels in one window, chosen and ticked in a
 * tree. SetupDialogsWithPanels replaces the rows of the dialog table, so that display, refresh,
 * load and save arrive here and are passed on to the panels, by the hooks of their former dialogs
 * and by steps registered per content. Panels are built at display, initialised when first needed
 * and dropped at close; most work skips those not initialised. Ticks decide what a Modify covers:
 * PrepareDialogPanelsForModify writes them into the attributes, and ModifyCheckedDialogPanels
 * remembers which were given.
 */
#include "drawings/panels/dialog_panels.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <map>
#include <set>
#include <string_view>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/field_listener.h"
#include "base/options/opt_options.h"
#include "dialogs/attributes/attribute_files.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/attributes/enable_fields.h"
#include "drawings/panels/panel_trees.h"
#include "drawings/properties/attribute_checks.h"
#include "fundora/log.h"

namespace {

constexpr char tree[] = "gratCastUnitDrawingAttributesMenuTree";
int rowOf(int node) { return node + 1; }  // the kit's rows begin with 1

// State of one dialog. Nodes and panels exist from display to close, so pointers to them must not
// be kept beyond that, while current outlives both. kind is a reference, so the table of panel
// dialogs has to outlive this.
struct Dialog_s {
    const grPanelDialog_s& kind;
    gr_attr_dialog_t standard;  // its row in the table without panels
    std::deque<grPanel_s> panels{};
    std::vector<grPanelNode_s> nodes{};
    int current = 0;        // also when it is shown the next time
    std::set<int> given{};  // nodes that the last Modify gave, and that the user hasn't touched since

    const grPanelNode_s* Node(int id) const {
        const auto node = std::ranges::find(nodes, id, &grPanelNode_s::id);
        return node == nodes.end() ? nullptr : &*node;
    }
    grPanel_s* Panel(std::string_view content) {
        const auto panel = std::ranges::find_if(panels, [=](const grPanel_s& each) { return content == each.node.content; });
        return panel == panels.end() ? nullptr : &*panel;
    }
    grPanel_s* CurrentPanel() { return Node(current) ? Panel(Node(current)->content) : nullptr; }
};

std::map<std::string, Dialog_s, std::less<>> dialogs;
// Copies of the rows before anything here replaced them; each setup starts again from these.
std::map<std::string, std::pair<gr_attr_dialog_t, std::string>> standardRows;  // with their layouts

Dialog_s* find(const char* dialog) {
    const auto found = dialog ? dialogs.find(dialog) : dialogs.end();
    return found == dialogs.end() ? nullptr : &found->second;
}

using Steps_t = std::vector<std::pair<std::string_view, grPanelSteps_s>>;
// A local static, as the steps are added by initialisers of other files: it is created at the
// first use, in whatever order these run.
Steps_t& allSteps() {  // filled before main
    static Steps_t steps;
    return steps;
}

// Runs the given step of each registration for this panel's content, in the order in which they
// were added. Several may share a content, and steps that are not set are skipped.
template <class Step, class... More>
void run(Step grPanelSteps_s::*step, grPanel_s& panel, const More&... more) {
    for (const auto& [content, steps] : allSteps())
        if (content == panel.node.content && steps.*step) (steps.*step)(panel, more...);
}

// The hook of the dialog that a panel stands for, as if that were displayed in the owner's window.
template <class Hook>
void runHook(Hook gr_attr_dialog_t::*hook, const grPanel_s& panel) {
    const gr_attr_dialog_t* own = panel.node.hasHooks ? panel.OwnRow() : nullptr;
    if (!own || !(own->*hook)) return;
    // The hook gets a copy: the owner's name leads it to the fields in the shared window, and the
    // stored set stands in as the current one. What it changes in the row itself is lost, but
    // changes to the attributes stay.
    gr_attr_dialog_t row = *own;
    row.pDialogName = panel.owner;
    row.pCurrentAttributes = own->pStoredAttributes;
    // Refresh and some other hooks take just a dialog name, the rest take the row.
    if constexpr (std::is_same_v<Hook, int (*)(const char*)>)
        (row.*hook)(panel.owner);
    else
        (row.*hook)(&row);
}

// The life of a panel. Its dialog is the current one.
// -----------------------------------------------------------------------------------------------------------

void refresh(grPanel_s& panel) {
    runHook(&gr_attr_dialog_t::pRefreshCB, panel);
    run(&grPanelSteps_s::refresh, panel);
}

void initialise(grPanel_s& panel) {
    if (panel.isInitialised) return;
    // Set before the hooks run, so that a hook or step that leads back here doesn't start it all
    // over.
    panel.isInitialised = true;
    // The menu is filled first, so the display hook and the steps find its files already there.
    if (const gr_attr_dialog_t* own = *panel.node.loadMenu ? panel.OwnRow() : nullptr)
        FillAttributeFileOptionMenu(panel.node.loadMenu, own->pFileExtension);
    runHook(&gr_attr_dialog_t::pDisplayCB, panel);
    run(&grPanelSteps_s::initialise, panel);
    refresh(panel);
}

// Brings the panel's values into its attribute set. The hook comes before the steps, so the steps
// have the last word.
void store(grPanel_s& panel) {
    runHook(&gr_attr_dialog_t::pApplyCB, panel);
    run(&grPanelSteps_s::store, panel);
}

std::string chosenFile(const grPanel_s& panel) {
    char name[256] = "";
    return *panel.node.loadMenu && diaGetFieldValue(panel.node.loadMenu, name) ? name : "";
}

// Panels without a dialog row of their own leave loading to their steps and count as loaded. For
// the others the file is read into the panel's set, and then the fields are shown again.
bool loadFile(grPanel_s& panel) {  // false: there is no such file
    const std::string name = chosenFile(panel);
    const gr_attr_dialog_t* own = panel.OwnRow();
    if (!name.empty() && !own) {
        run(&grPanelSteps_s::load, panel, name);
        return true;
    }
    if (name.empty()) return false;
    // The fields of the whole window are written again below, so what was typed in other panels is
    // read first and not lost.
    diaGetFieldValues();
    initialise(panel);
    // Other files are laid over the present values. "standard" starts from the delivered ones
    // instead, and so it also works without a file of that name.
    if (name == "standard") gr_begin_dialog_set(*own, panel.Set());  // what its file leaves out is as delivered
    if (!LoadAttributeFileInto(own->pDialogName, panel.Set(), name.c_str()) && name != "standard") return false;
    diaSetFieldValues();
    // Done after the fields are written, so that the menu names the file that was just read.
    diaSetFieldValue(panel.node.loadMenu, name.c_str());
    runHook(&gr_attr_dialog_t::pLoadCB, panel);
    refresh(panel);
    return true;
}

// A typed name goes before the one shown in the menu, and a name that diaIsSetNamed refuses ends
// the save without a file. Panels without a row of their own save by their steps.
void saveFile(grPanel_s& panel, const std::string& typed) {
    const gr_attr_dialog_t* own = panel.OwnRow();
    const std::string name = typed.empty() ? chosenFile(panel) : typed;
    if (!diaIsSetNamed(name)) return;
    if (!own) return run(&grPanelSteps_s::save, panel, name);
    initialise(panel);
    // Everything has to be in the set before gr_save_setting writes it: first the fields, then
    // what the hook and the store steps add.
    diaGetFieldValues();
    runHook(&gr_attr_dialog_t::pSaveCB, panel);
    run(&grPanelSteps_s::store, panel);
    const std::string file = SanitizeAttributeFileName(own->pFileExtension, name);
    const bool isSaved = gr_save_setting(*own, panel.Set(), file);
    diaSetFieldValues();
    // Refilled so that a new file appears, and then set to it. The menu shows names without the
    // extension, whose length is cut off the end.
    FillAttributeFileOptionMenu(panel.node.loadMenu, own->pFileExtension);
    diaSetFieldValue(panel.node.loadMenu, file.substr(0, file.size() - std::strlen(own->pFileExtension)).c_str());
    if (!isSaved) gr_tell_unsaved_attributes();
}

// The tree
// -------------------------------------------------------------------------------------------------------------------------------------------

void check(int node, bool isOn) {
    kit_dad_treesetrowchecked(tree, 0, rowOf(node), FNK_BY_KEY, isOn ? FNK_TREE_CHECKED : FNK_TREE_UNCHECKED);
}

// A row that isn't there counts as not ticked, and any state other than plainly unticked counts as
// ticked.
bool isChecked(int node) {
    int state = FNK_TREE_UNCHECKED;
    return kit_dad_treegetrowchecked(tree, 0, rowOf(node), FNK_BY_KEY, &state) == FNK_ERROR_OK && state != FNK_TREE_UNCHECKED;
}

// Ticks or clears a node and all below it. It counts as the user's own choice, so the nodes no
// longer pass as given by the last Modify. The parent links must not form a circle, or this
// wouldn't end.
void checkBranch(Dialog_s& dialog, int node, bool isOn) {
    dialog.given.erase(node);
    check(node, isOn);
    for (const grPanelNode_s& below : dialog.nodes)
        if (below.parent == node) checkBranch(dialog, below.id, isOn);
}

// Only leaves get a panel. This depends on which nodes are present: a group whose children were
// all left out is a leaf itself.
bool isLeaf(const Dialog_s& dialog, const grPanelNode_s& node) {
    return !std::ranges::count(dialog.nodes, node.id, &grPanelNode_s::parent);
}

std::string titleOf(const grPanelNode_s& node) {  // buttons have the same texts, and end in "..."
    const std::string text = diaGetLabelText(node.label);
    return text.substr(0, text.find("..."));
}

void insertTree(const Dialog_s& dialog) {
    kit_dad_treedeleterow(tree, FNK_TREE_TOP, FNK_ALL, FNK_ALL_ROWS, 0);
    for (const grPanelNode_s& node : dialog.nodes) {
        // A parent has to come before its children in nodes, as its row must exist when theirs are
        // put below it.
        kit_dad_treeinsertrow(tree, node.parent < 0 ? FNK_TREE_TOP : rowOf(node.parent), rowOf(node.id), 0, titleOf(node).c_str());
        check(node.id, false);
    }
    // A second pass, since a row has something to open only when its children are in.
    for (const grPanelNode_s& node : dialog.nodes) kit_dad_treesetrowopened(tree, 0, rowOf(node.id), FNK_BY_KEY, 1);
    // The node remembered from last time may be missing now; then the first row is selected.
    if (kit_dad_treesetrowselected(tree, 0, rowOf(dialog.current), FNK_BY_KEY, 1) != FNK_ERROR_OK)
        kit_dad_treesetrowselected(tree, 0, rowOf(0), FNK_BY_KEY, 1);
}

// Hides all the others and not just the one before, as a group without a panel may have been
// current in between. The panel is initialised while still hidden, so it appears with its values.
void showPanel(Dialog_s& dialog, grPanel_s& shown) {
    for (const grPanel_s& panel : dialog.panels)
        if (&panel != &shown) kit_dad_setfieldvisible(panel.node.content, 0);
    initialise(shown);
    kit_dad_setfieldvisible(shown.node.content, 1);
    run(&grPanelSteps_s::show, shown);
}

// Selecting the current node again does nothing. If the new node has no panel, or the same one,
// just the current node changes and the window stays as it is.
void showNode(Dialog_s& dialog, int id) {
    const grPanelNode_s* node = dialog.Node(id);
    if (!node || id == dialog.current) return;
    grPanel_s *before = dialog.CurrentPanel(), *after = dialog.Panel(node->content);
    if (before && before->isInitialised) run(&grPanelSteps_s::leave, *before);
    dialog.current = id;
    if (after && after != before) showPanel(dialog, *after);
}

std::vector<std::string> enableFields(const Dialog_s& dialog) {  // of all panels
    std::vector<std::string> fields;
    for (const grPanel_s& panel : dialog.panels)
        if (std::string_view(panel.node.content) != "PanelContentProtection")
            std::ranges::move(CollectEnableCheckButtons(dialog.kind.dialog, panel.node.content), std::back_inserter(fields));
    return fields;
}

// Goes through the children in order and remembers the last check box. An option menu may stand
// between box and button, but anything else clears it: box, menu, button finds the box, while box,
// label, button finds none. Each container starts without a box, so one outside it doesn't count.
std::string checkBoxOfButton(int object, std::string_view definition) {  // that opens the dialog with this description; "": it has none
    std::string before;
    for (int child = kit_dao_findobject(object, nullptr, nullptr, 3); child; child = kit_dao_findobject(object, nullptr, nullptr, child)) {
        std::string type, parameter;
        dao_getobjecttype(child, &type);
        if (type == "pushbutton" && dao_getattributes(child, {{"CALLBACKPARAMETER", &parameter}}) == FNK_ERROR_OK &&
            parameter == definition)
            return before;
        if (const std::string box = checkBoxOfButton(child, definition); !box.empty()) return box;
        if (type == "checkbutton")
            dao_getobjectname(child, &before);
        else if (type != "optionmenu")  // "[x] Yes  Edit..."
            before.clear();
    }
    return "";
}

// Hooks in the table of dialogs
// --------------------------------------------------------------------------------------------------------------------------

int displayed(gr_attr_dialog_t* row) {
    // The display hook of the owning dialog. It builds nodes and panels afresh from those contents
    // that the layout really has, then the tree, and lastly shows the panel that was current
    // before.
    Dialog_s* dialog = row ? find(row->pDialogName) : nullptr;
    if (!qzAssert(dialog, "!\"InitDialogPropertiesCB() called but dialog is not with panels\"")) return 0;
    if (dialog->standard.pDisplayCB) dialog->standard.pDisplayCB(row);
    dialog->nodes.clear();
    // Taken by value, as the id may be changed: if 4 and 5 are in use already, another 4 becomes
    // 6. Contents that are absent, empty or not wanted are left out.
    for (grPanelNode_s node : dialog->kind.nodes) {
        const int panel = diaFindKitObject(diaFindDialogObject(dialog->kind.dialog), node.content);
        if (!panel || !kit_dao_findobject(panel, nullptr, nullptr, 3) || !grIsPanelWanted(node)) continue;
        while (dialog->Node(node.id)) ++node.id;  // of another that is not always there
        dialog->nodes.push_back(node);
    }
    dialog->panels.clear();
    // Waits until all nodes are known, since a node is a leaf only if none of them has it as
    // parent.
    for (const grPanelNode_s& node : dialog->nodes)
        if (isLeaf(*dialog, node)) dialog->panels.push_back({dialog->kind.dialog, node});
    insertTree(*dialog);
    for (grPanel_s& panel : dialog->panels) {
        run(&grPanelSteps_s::open, panel);
        // Panels with hooks are initialised at once, the others when they are first shown. Load,
        // save and apply pass over those that are not initialised.
        if (panel.node.hasHooks) initialise(panel);
    }
    // The remembered node may have lost its panel since the last display, so the first node takes
    // its place.
    if (!dialog->CurrentPanel()) dialog->current = 0;
    if (grPanel_s* panel = dialog->CurrentPanel()) showPanel(*dialog, *panel);
    return 0;
}

// Always answers 0, so the hooks can return its result directly.
template <class Step>
int eachInitialised(const char* name, const Step& step) {
    Dialog_s* dialog = find(name);
    if (!qzAssert(dialog, "the dialog has panels")) return 0;
    for (grPanel_s& panel : dialog->panels)
        if (panel.isInitialised) step(panel);
    return 0;
}

// The dialog's own former hook runs first and the panels follow, as in loaded and beforeSave.
int refreshed(const char* name) {
    if (const Dialog_s* dialog = find(name); dialog && dialog->standard.pRefreshCB) dialog->standard.pRefreshCB(name);
    return eachInitialised(name, refresh);
}

int loaded(gr_attr_dialog_t* row) {
    if (const Dialog_s* dialog = find(row->pDialogName); dialog && dialog->standard.pLoadCB) dialog->standard.pLoadCB(row);
    return eachInitialised(row->pDialogName, [](const grPanel_s& panel) { runHook(&gr_attr_dialog_t::pLoadCB, panel); });
}

int beforeSave(gr_attr_dialog_t* row) {
    if (const Dialog_s* dialog = find(row->pDialogName); dialog && dialog->standard.pSaveCB) dialog->standard.pSaveCB(row);
    return eachInitialised(row->pDialogName, [](grPanel_s& panel) {
        runHook(&gr_attr_dialog_t::pSaveCB, panel);
        // The steps come after the hook, so values that only they know are in the set too before
        // the file is written.
        run(&grPanelSteps_s::store, panel);
    });
}

// True for a dialog two levels down: its parent is a panel of this kind, and that one's parent is
// the dialog with the panels.
bool isBelowPanel(const grPanelDialog_s& kind, const gr_attr_dialog_t& row) {  // of a dialog that is a panel now
    const gr_attr_dialog_t* between = FindAttributeDialog(row.pParentName);
    return between && std::string_view(between->pParentName) == kind.dialog &&
           std::ranges::count(kind.nodes, std::string_view(between->pDefinitionName), &grPanelNode_s::definition);
}

void captureStandardRows() {  // once, as they are built in
    // Later calls must not capture again, as the table then holds the rows that were put in here.
    if (!standardRows.empty()) return;
    for (const gr_attr_dialog_t& row : AttributeDialogs())
        if (std::ranges::any_of(grPanelDialogs(), [&](const grPanelDialog_s& kind) {
                return row.pDialogName == std::string_view(kind.dialog) || isBelowPanel(kind, row);
            }))
            standardRows.try_emplace(row.pDialogName, row, gr_get_dialog_layout_name(row.pDialogName));
}

// The dialog between the two is not open: it is a panel now, and its set is that inside the upper dialog's.
void adopt(const char* name, const char* owner) {
    // The row is a changed copy of the built-in one, so that repeated setups don't add up.
    const auto& [standard, layout] = standardRows.at(name);
    const gr_attr_dialog_t* between = FindAttributeDialog(standard.pParentName);
    gr_attr_dialog_t row = standard;
    row.pParentName = owner;
    // Keeps the set's distance from the start of the set above it, but counts from the stored one.
    // If that one's current set starts at 1000, this set lies at 1240 and the stored one starts at
    // 5000, the result is 5240.
    row.pStoredAttributes = static_cast<char*>(between->pStoredAttributes) +
                            (static_cast<char*>(standard.pStoredAttributes) - static_cast<char*>(between->pCurrentAttributes));
    // The row keeps a plain pointer to its extension. Strings in a static set stay where they are
    // and live on, and equal ones are shared between setups.
    static std::set<std::string> endings;  // each section mark has files of its own
    const std::string_view kind = name;
    if (kind.find("section_mark") != kind.npos)
        row.pFileExtension = endings.insert('.' + std::string(kind.substr(0, kind.rfind("_dial")))).first->c_str();
    AddAttributeDialog(row, layout.c_str());
}

// Callbacks
// -------------------------------------------------------------------------------------------------------------------------------------------

bool isOfSaveField() {
    // Loading and saving rewrite fields and may so set off the file menus' callbacks; those coming
    // from a save field are ignored.
    const char* field = dad_getcurrentfield();
    return field && std::string_view(field).ends_with("_save");
}

int gratDrawingAttributesMenuTreeCB(const char* name) {
    Dialog_s* dialog = find(name);
    const diaCurrentDialogScope_c scope{name};
    int row = 0;
    if (dialog && kit_dad_treegetrowselected(tree, nullptr, &row, nullptr, nullptr) == FNK_ERROR_OK) showNode(*dialog, row - rowOf(0));
    return 0;
}

int gratDrawingAttributesMenuTreeCheckboxCB(const char* name, const char*, int row) {
    Dialog_s* dialog = find(name);
    const diaCurrentDialogScope_c scope{name};
    const int node = row - rowOf(0);
    // A click makes the tick the user's own, so the next Modify won't clear it as given. On a
    // group, the new state also goes to everything below.
    if (dialog) dialog->given.erase(node);
    if (dialog && dialog->Node(node) && !isLeaf(*dialog, *dialog->Node(node))) checkBranch(*dialog, node, isChecked(node));
    return 0;
}

int gratDialogMainFilenameMenuChangedCB(const char* name) {
    const gr_attr_dialog_t* row = FindAttributeDialog(name);
    Dialog_s* dialog = find(name);
    const diaCurrentDialogScope_c scope{name};
    if (!row || !scope || isOfSaveField()) return 0;
    char file[256] = "NoName";
    diaGetFieldValue(row->pLoadMenuField, file);
    if (!LoadAttributeFileIntoDialog(name, file)) gr_tell_unread_setting(file);
    if (dialog) checkBranch(*dialog, 0, true);  // what a file says is wanted
    return 0;
}

int gratDrawingAttributesSubPanelFilenameChangedCB(const char* name, const char* field, const char* menu) {  // of the button beside it
    Dialog_s* dialog = find(name);
    const diaCurrentDialogScope_c scope{name};
    grPanel_s* panel = dialog && field ? dialog->CurrentPanel() : nullptr;
    // The menu named by the button goes before the field itself. Only the menu of the current
    // panel is accepted.
    const std::string_view chosen = menu && *menu ? menu : field ? field : "";
    if (!panel || isOfSaveField() || chosen != panel->node.loadMenu) return 0;
    if (loadFile(*panel)) {
        SelectDialogPanel(name, field);
        diaSetFieldValue(("new_" + std::string(chosen)).c_str(), "");  // Save means the shown one again
    } else {
        gr_tell_unread_setting(chosenFile(*panel));
    }
    return 0;
}

int gratDrawingAttributesSubPanelSaveCB(const char* name, const char* field, const char* nameField) {  // of a new file; none: the shown one
    Dialog_s* dialog = find(name);
    const diaCurrentDialogScope_c scope{name};
    char typed[256] = "";
    if (nameField && *nameField) diaGetFieldValue(nameField, typed);
    if (dialog && field && dialog->CurrentPanel()) saveFile(*dialog->CurrentPanel(), typed);
    // An emptied field makes the next Save go to the file shown in the menu.
    if (*typed) diaSetFieldValue(nameField, "");  // it is in the menu now
    return 0;
}

int gratSwitchPanelCheckboxOnChangeCB(const char* dialog, const char* field) {
    SelectDialogPanel(dialog, field);
    return 0;
}

int gratDrawingAttributesToggleAllCheckboxesCB(const char* name) {
    Dialog_s* dialog = find(name);
    if (!qzAssert(dialog, "!\"gratDrawingAttributesToggleAllCheckboxesCB() called but dialog is not with panels\"")) return 0;
    const diaCurrentDialogScope_c scope{name};
    // The tree follows the fields: SwitchEnableFields answers the new state, and the whole tree
    // takes it from the first node.
    checkBranch(*dialog, 0, SwitchEnableFields(name, enableFields(*dialog)));
    return 0;
}

int gratDialogWithPanelsApplyCB(const char* name) { return gr_apply_attr_cb(name); }

}  // namespace

DA_CALLBACK(gratDrawingAttributesMenuTreeCB);
DA_CALLBACK(gratDrawingAttributesMenuTreeCheckboxCB);
DA_CALLBACK(gratDialogMainFilenameMenuChangedCB);
DA_CALLBACK(gratDrawingAttributesSubPanelFilenameChangedCB);
DA_CALLBACK(gratDrawingAttributesSubPanelSaveCB);
DA_CALLBACK(gratSwitchEnableOnCB);
DA_CALLBACK(gratSwitchPanelCheckboxOnChangeCB);
DA_CALLBACK(gratDrawingAttributesToggleAllCheckboxesCB);
DA_CALLBACK(gratDialogWithPanelsApplyCB);

gr_attr_dialog_t* grPanel_s::OwnerRow() const { return FindAttributeDialog(owner); }

const gr_attr_dialog_t* grPanel_s::OwnRow() const {
    // Looked up at each call and not kept, as a setup replaces the rows. Panels without a
    // definition have none, and Set is then null.
    return *node.definition ? FindAttributeDialog(FindChildAttributeDialog(owner, node.definition)) : nullptr;
}

void* grPanel_s::Set() const {
    const gr_attr_dialog_t* own = OwnRow();
    return own ? own->pStoredAttributes : nullptr;
}

// The result lets a file register its steps by initialising a static. The contents are kept as
// views, so they have to be literals or live as long.
bool grAddPanelSteps(const grPanelSteps_s& steps, std::initializer_list<const char*> contents) {
    for (const char* content : contents) allSteps().emplace_back(content, steps);
    return true;
}

void SetupDialogsWithPanels() {
    captureStandardRows();
    diaFieldEnabledListener() = SelectDialogPanel;
    dialogs.clear();
    // Puts the built-in rows back first, so that turning the option on also undoes an earlier
    // setup with panels.
    for (const auto& [name, standard] : standardRows) AddAttributeDialog(standard.first, standard.second.c_str());
    if (optOptions_c::Get().GetBool("QZ_USE_OLD_DRAWING_CREATION_SETTINGS")) return;
    for (const grPanelDialog_s& kind : grPanelDialogs()) {
        const auto& [standard, layout] = standardRows.at(kind.dialog);
        dialogs.try_emplace(kind.dialog, Dialog_s{kind, standard});
        gr_attr_dialog_t row = standard;
        row.pDefinitionName = kind.definition;
        row.pRefreshCB = refreshed;
        row.pDisplayCB = displayed;
        row.pSaveCB = beforeSave;
        row.pLoadCB = loaded;
        AddAttributeDialog(row, layout.c_str());
        // Dialogs below a panel would have a parent that is never opened, so they are hung
        // directly below the owner.
        for (const auto& [name, below] : standardRows)
            if (isBelowPanel(kind, below.first)) adopt(name.c_str(), kind.dialog);
    }
}

bool IsDialogWithPanels(const char* dialog) { return find(dialog) != nullptr; }

grPanel_s* FindDialogPanel(const char* name, const char* content) {
    Dialog_s* dialog = find(name);
    return dialog ? dialog->Panel(content) : nullptr;
}

void SelectDialogPanel(const char* name, const char* field) {
    Dialog_s* dialog = find(name);
    const diaCurrentDialogScope_c scope{name};
    if (!dialog || !scope || !field) return;
    // Goes up from the field through its containers until one is a panel. Touching any field so
    // ticks its panel, and the tick becomes the user's own.
    for (int object = diaFindKitObject(diaFindDialogObject(name), field); object > 1; object = dao_getobjectparent(object)) {
        std::string container;
        dao_getobjectname(object, &container);
        if (const grPanel_s* panel = dialog->Panel(container)) {
            dialog->given.erase(panel->node.id);
            return check(panel->node.id, true);
        }
    }
}

int gratSwitchEnableOnCB(const char* dialog, const char* field, const char* enable) {
    SelectDialogPanel(dialog, field);
    return gr_switch_on_enable_field(dialog, field, enable);
}

void TakeFieldsAbove(const gr_attr_dialog_t& below) {
    const diaCurrentDialogScope_c scope{below.pParentName};
    // What is typed above goes into the attributes now, as ShowAppliedAbove later writes all
    // fields there again.
    if (scope && find(below.pParentName)) diaGetFieldValues();
}

void ShowAppliedAbove(const gr_attr_dialog_t& below) {
    const diaCurrentDialogScope_c scope{below.pParentName};
    if (!scope) return;
    if (Dialog_s* dialog = find(below.pParentName)) {
        diaSetFieldValues();
        for (const grPanelNode_s& node : dialog->nodes)
            if (*node.definition && std::string_view(node.definition) == below.pDefinitionName) {
                dialog->given.erase(node.id);
                check(node.id, true);
            }
    }
    // Done for dialogs without panels too, which have check boxes beside their buttons instead of
    // a tree.
    grTickButtonAbove(below.pParentName, below.pDefinitionName);
}

void grTickButtonAbove(const char* dialog, std::string_view parameter) {
    const int object = diaFindDialogObject(dialog);
    const std::string box = object ? checkBoxOfButton(object, parameter) : "";
    if (!box.empty()) diaEnableOnCB(dialog, nullptr, box.c_str());
}

void CloseDialogWithPanels(const char* name) {
    Dialog_s* dialog = find(name);
    if (!dialog) return;
    for (grPanel_s& panel : dialog->panels)
        if (panel.isInitialised) {
            // Runs for every initialised panel, shown or not, so leave and close steps must cope
            // with a panel that was left before.
            run(&grPanelSteps_s::leave, panel);
            run(&grPanelSteps_s::close, panel);
        }
    dialog->panels.clear();
    dialog->nodes.clear();
    dialog->given.clear();
}

void ApplyDialogPanels(const char* name) {
    if (!find(name)) return;
    eachInitialised(name, [](grPanel_s& panel) {
        store(panel);
        run(&grPanelSteps_s::apply, panel);
    });
}

// After a Modify of panels 2 and 5, ticking 7 clears 2 and 5, so that only 7 is given next.
// Without a new tick all stay, and the same Modify can be repeated.
bool UncheckGivenPanels(const char* name) {
    Dialog_s* dialog = find(name);
    if (!dialog) return false;
    const auto isGiven = [&](const grPanel_s& panel) { return dialog->given.contains(panel.node.id); };
    const auto isNew = [&](const grPanel_s& panel) { return !isGiven(panel) && isChecked(panel.node.id); };
    if (std::ranges::none_of(dialog->panels, isNew) || std::ranges::none_of(dialog->panels, isGiven)) return false;
    for (const int node : dialog->given) check(node, false);
    return true;
}

void PrepareDialogPanelsForModify(const char* name) {
    Dialog_s* dialog = find(name);
    if (!dialog) return;
    const gr_attr_dialog_t& row = *FindAttributeDialog(name);
    for (grPanel_s& panel : dialog->panels) {
        const bool isOn = isChecked(panel.node.id);
        // Written for unticked panels too, so that an enable field left on from before is switched
        // off.
        if (*panel.node.enable) gr_set_int_field_by_name(gr_get_dialog_layout_name(name), panel.node.enable, isOn, row.pCurrentAttributes);
        run(&grPanelSteps_s::enable, panel, isOn);
        if (isOn && panel.isInitialised) {
            store(panel);
            run(&grPanelSteps_s::apply, panel);
        }
    }
}

void ModifyCheckedDialogPanels(const char* name) {
    Dialog_s* dialog = find(name);
    if (!dialog) return;
    dialog->given.clear();
    for (grPanel_s& panel : dialog->panels) {
        if (!isChecked(panel.node.id)) continue;
        // Also panels that were never initialised are remembered, as their tick alone had them
        // given.
        dialog->given.insert(panel.node.id);
        if (panel.isInitialised) run(&grPanelSteps_s::modified, panel);
    }
}

void ShowDialogPanel(const char* name, const char* content) {
    Dialog_s* dialog = find(name);
    const diaCurrentDialogScope_c scope{name};
    if (!dialog || !scope) return;
    for (const grPanelNode_s& node : dialog->nodes) {
        // A group may have the same content as a leaf, so only the leaf is taken.
        if (std::string_view(content) != node.content || !isLeaf(*dialog, node)) continue;
        kit_dad_treesetrowselected(tree, 0, rowOf(node.id), FNK_BY_KEY, 1);
        return showNode(*dialog, node.id);
    }
}

const char* CheckDialogPanels(const char* name, bool onlyEnabled) {
    Dialog_s* dialog = find(name);
    if (!dialog) return nullptr;
    for (const grPanel_s& panel : dialog->panels) {
        const gr_attr_dialog_t* own = panel.OwnRow();
        // Panels are checked whether initialised or not. The first message ends the search, and
        // null means that nothing was found.
        if (!own || (onlyEnabled && !isChecked(panel.node.id))) continue;
        gr_attr_dialog_t row = *own;
        row.pCurrentAttributes = own->pStoredAttributes;
        if (const char* message = gr_check_dialog_attributes(row, onlyEnabled)) return message;
    }
    return nullptr;
}
