/*
 * Lets a user rearrange toolbars, make, rename, write and read toolbars of their own, and give
 * keys to commands. RestoreToolbars must run before the dialog opens, because it notes the shipped
 * entries that the tree and the reset button depend on. Changes to entries take one path: a
 * button's callback hands a change to ChangeItems, which edits a list of names, lets Arrange bring
 * the toolbar in line, stores the result and rebuilds the tree. The rows of the tree get new
 * numbers with each rebuild, and `rows` leads from a number back to toolbar and entry. The
 * callbacks ask the dialog for its selection instead of remembering it.
 */
#include <algorithm>
#include <map>
#include <set>
#include <sstream>

#include "fenestra/builtin.h"
#include "fenestra/dialogs.h"
#include "fenestra/inside/actions.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/lists.h"
#include "fenestra/menus.h"
#include "fenestra/questions.h"
#include "fenestra/services.h"
#include "fundora/file.h"
#include "fundora/text_order.h"
#include "os/text.h"

// The dialog "Customize toolbars": all commands with their keys on the left, the toolbars with their entries on the right. What a user
// changes holds at once, and is kept with the places of the toolbars.

namespace fenestra {
namespace {

constexpr char dialogName[] = "ToolbarEditor", commandList[] = "ToolFunctions", categoryMenu[] = "ToolCategory",
               filterText[] = "ToolFilter", keysText[] = "ToolAccelerator", toolTree[] = "ToolTree", ownPrefix[] = "UserToolbar";
// An empty text would read back as nothing kept, and the shipped entries would return. "-" makes a
// list with one name, for which Arrange finds neither entry nor action, so the movable entries go.
constexpr char separator[] = "|", nothing[] = "-";  // the latter is kept for a toolbar without entries

using Items_t = std::vector<std::string>;  // the names of a toolbar's entries, "|" between groups

struct Row_s {  // of the tree
    std::string toolbar;
    int item = -1;  // -1: the toolbar itself
};
// By row number, from 1. ShowToolbars clears and refills it, which ends the life of pointers and
// references into it.
std::map<int, Row_s> rows;
// Filled by RestoreToolbars before kept changes are applied. A described toolbar missing here
// doesn't appear in the tree.
std::map<std::string, Items_t, std::less<>> shipped;  // how the described toolbars came

Object_s* MainFrame() { return FindFrame("main_frame"); }
Object_s* FindToolbar(const std::string& name) { return SearchObject(Root(), "toolbar", name); }
bool IsOwn(const std::string& toolbar) { return toolbar.starts_with(ownPrefix); }

// The object's own label wins, then that of its action, then its name. The result can still be
// empty for an object without a name, which Categories takes into account.
std::string LabelOf(const Object_s& object) {
    const Object_s* action = ActionOf(object);
    const std::string label = ShownLabel((object.Text("LABEL").empty() && action ? *action : object).Text("LABEL"));
    return label.empty() ? object.Name() : label;
}

// The system reads toggles and lists by name, and gives some buttons work of their own: those stay.
bool IsMovable(const Object_s& entry) {
    // The lists hold names alone, and Arrange can make a button again only from the action of the
    // same name. A button "Copy" with ACTION "Copy" may therefore go and come back; a button
    // "Grid" with ACTION "ToggleGrid" has to stay.
    return entry.Is("separator") || (entry.Is("toolbutton") && entry.Text("ACTION") == entry.Name() && ActionOf(entry));
}

Items_t ItemsOf(const Object_s& toolbar) {
    Items_t items;
    for (const Object_s* entry : toolbar.children) items.push_back(entry->Is("separator") ? separator : entry->Name());
    return items;
}

// Makes the toolbar follow the list while keeping the entries it already has. With the entries A,
// |, B and a fixed F, the list B, |, X gives B, |, F when there is no action X: B and the
// separator are moved, X is skipped, A is removed and F goes behind.
void Arrange(Object_s& toolbar, const Items_t& items) {
    // A copy, because moving entries changes the toolbar's own children during the loop.
    std::vector<Object_s*> old = toolbar.children;
    for (const std::string& item : items) {
        // Separators are matched by kind, since the list has the same sign for each of them.
        const auto isItem = [&](const Object_s* entry) { return entry->Is("separator") ? item == separator : entry->Name() == item; };
        if (const auto found = std::ranges::find_if(old, isItem); found != old.end()) {
            Object_s* entry = *found;
            // A used entry leaves the list, so that two separators in the items take two different
            // objects.
            old.erase(found);
            MoveObject(*entry, toolbar);
        } else if (item == separator) {
            AddObject(toolbar, "separator", "");
        } else if (SearchRoot("action", item)) {
            // The action gets the name of the button, which keeps the new button movable.
            SetAttribute(AddObject(toolbar, "toolbutton", item), "ACTION", item);
        }
    }
    // What the items didn't name: movable entries are removed, fixed ones put at the end, so even
    // a faulty list can't lose them.
    for (Object_s* entry : old) IsMovable(*entry) ? RemoveObject(*entry) : MoveObject(*entry, toolbar);
    // One notice after the last step, so that listeners see the finished order.
    NotifyObject(Change_e::Changed, toolbar.id, nullptr);
}

// --- What is kept

class Store_c {  // the same for both editors
public:
    // Gives back the branch that held before, also when a function is left early.
    ~Store_c() { das_setregistrybranch(before.c_str()); }
    // Needs a living Store_c, whose constructor has chosen the empty branch. The text is copied at
    // once, since the next read may reuse its buffer. A missing value and an empty one both give
    // "".
    static std::string Read(const std::string& section, const char* name) {
        const char* text = "";
        das_getregistryvalue(section.c_str(), name, 4, &text, "");
        return text ? text : "";
    }
    // A refusal is not reported: without a registry root the change holds for this run only.
    static void Write(const std::string& section, const char* name, const std::string& text) {
        das_setregistryvalue(section.c_str(), name, 4, text.c_str());
    }

private:
    // Kept as a string, because the buffer behind the answer changes with the next change of
    // branch.
    const std::string before = das_setregistrybranch("");
};

constexpr char section[] = "ToolbarEditor";  // "Toolbars": the names of the user's own, "Keys": Copy=Ctrl+C,…

// An empty list gives no items, and a comma at the end adds none. Between two commas there is an
// empty item.
Items_t Split(const std::string& list) {
    Items_t items;
    for (size_t at = 0; at < list.size();) {
        const size_t end = std::min(list.find(',', at), list.size());
        items.push_back(list.substr(at, end - at));
        at = end + 1;
    }
    return items;
}

Items_t SplitKeys(const std::string& list) {  // "Copy=Ctrl+,,Move=M": a comma may be a key, too
    Items_t all;
    size_t from = 0;
    for (size_t at = list.find(','); at != list.npos; at = list.find(',', at + 1)) {
        const size_t next = list.find_first_of(",=", at + 1);
        // A comma separates only if a name and then "=" follow it. In "Copy=Ctrl+,,Move=M" the
        // first comma is followed directly by another and is skipped; the second is followed by
        // "Move=" and ends the first part, "Copy=Ctrl+,".
        if (next == list.npos || next == at + 1 || list[next] != '=') continue;
        all.push_back(list.substr(from, at - from));
        from = at + 1;
    }
    if (!list.empty()) all.push_back(list.substr(from));
    return all;
}

std::string Join(const Items_t& items) {
    std::string list;
    for (const std::string& item : items) list += (list.empty() ? "" : ",") + item;
    return list;
}

void Keep(const Object_s& toolbar) {
    const Store_c store;
    const std::string own = std::string(section) + '\\' + toolbar.Name();
    const std::string items = Join(ItemsOf(toolbar));
    // Read from the toolbar after Arrange, so skipped names and fixed entries are stored as they
    // really stand.
    store.Write(own, "Items", items.empty() ? nothing : items);
    // Described toolbars have their label from the description; only the user's own need it
    // stored.
    if (IsOwn(toolbar.Name())) store.Write(own, "Label", toolbar.Text("LABEL"));
}

// RestoreToolbars makes only the toolbars named in this list, so it must be written anew after
// adding or deleting one.
void KeepListOfOwn() {
    Items_t names;
    for (const Object_s* toolbar : MainFrame()->children)
        if (toolbar->Is("toolbar") && IsOwn(toolbar->Name())) names.push_back(toolbar->Name());
    const Store_c store;
    store.Write(section, "Toolbars", Join(names));
}

void KeepKeys(const std::string& action, const std::string& keys) {
    const Store_c store;
    Items_t all = SplitKeys(store.Read(section, "Keys"));
    // The "=" belongs to the comparison: "Copy=" drops the old entry of Copy but leaves
    // "CopyAll=F5" alone.
    std::erase_if(all, [&](const std::string& each) { return each.starts_with(action + '='); });
    // Empty keys are stored as well, as "Copy=". At the next start this clears the keys that the
    // description gives the command.
    all.push_back(action + '=' + keys);
    store.Write(section, "Keys", Join(all));
}

// --- What is shown

void CollectActions(const Object_s& menu, std::set<const Object_s*>& actions) {
    for (const Object_s* entry : menu.children) {
        if (const Object_s* action = ActionOf(*entry)) actions.insert(action);
        CollectActions(*entry, actions);
    }
}

std::vector<const Object_s*> Categories() {  // the menus of the main menu
    std::vector<const Object_s*> menus;
    if (const Object_s* menu = SearchRoot("menu", MainFrame()->Text("MENU")))
        for (const Object_s* entry : menu->children)
            if (!entry->children.empty() && !LabelOf(*entry).empty()) menus.push_back(entry);
    return menus;
}

void ShowCategories() {
    std::vector<std::string> labels{ShownLabel("albl_All_commands")};
    for (const Object_s* menu : Categories()) labels.push_back(LabelOf(*menu));
    std::vector<const char*> texts;
    std::vector<int> values;
    // The pointers lead into `labels`, which must not grow from here on. The value 0 stands for
    // all commands, and n for the menu at n - 1 in Categories.
    for (const std::string& label : labels) {
        texts.push_back(label.c_str());
        values.push_back(int(values.size()));
    }
    dad_setoptionmenulistint(categoryMenu, nullptr, texts.data(), values.data(), int(values.size()));
}

void ShowCommands() {
    int32_t category = 0;
    char wanted[128] = "";
    dad_getfieldvalue(categoryMenu, &category);
    dad_getfieldvalue(filterText, wanted);
    std::set<const Object_s*> within;
    const auto menus = Categories();
    // A number beyond the present menus collects nothing, which leaves the list empty.
    if (category > 0 && size_t(category) <= menus.size()) CollectActions(*menus[size_t(category) - 1], within);

    std::vector<std::pair<std::string, int>> commands;
    for (const Object_s* action : Root().children) {
        // Commands without a label of their own aren't offered.
        if (!action->Is("action") || action->Text("LABEL").empty() || (category > 0 && !within.contains(action))) continue;
        const std::string label = LabelOf(*action);
        // Upper and lower case count as equal. An empty filter is found in every label and so lets
        // them all through.
        if (os::ToLower(label).find(os::ToLower(wanted)) != std::string::npos) commands.emplace_back(label, action->id);
    }
    std::ranges::sort(commands, [](const auto& a, const auto& b) { return tools::NaturalLess(a.first, b.first); });
    // Taken only after sorting, which moves the strings and would upset earlier pointers. The keys
    // are object ids, from which SelectedCommands finds the actions again.
    std::vector<const char*> texts;
    std::vector<int> keys;
    for (const auto& [label, id] : commands) {
        texts.push_back(label.c_str());
        keys.push_back(id);
    }
    dad_listclearitems(commandList);
    if (!keys.empty()) dad_listsetitems(commandList, texts.data(), keys.data(), int(keys.size()));
}

std::vector<const Object_s*> SelectedCommands() {
    std::vector<int> keys;
    dad_listgetselecteditems(commandList, &keys);
    std::vector<const Object_s*> actions;
    for (const int key : keys)
        if (const Object_s* action = FindObject(key)) actions.push_back(action);
    return actions;
}

// Null without a selection, for an unknown row and for a toolbar that is gone. Callers may
// therefore use FindToolbar for the row's toolbar directly. The pointer holds until ShowToolbars
// runs again.
const Row_s* SelectedRow() {
    int parent = 0, row = 0, position = 0;
    std::string text;
    if (dad_treegetrowselected(toolTree, &parent, &row, &position, &text) != FNK_ERROR_OK) return nullptr;
    const auto found = rows.find(row);
    return found == rows.end() || !FindToolbar(found->second.toolbar) ? nullptr : &found->second;
}

void EnableButtons() {
    const Row_s* row = SelectedRow();
    const Object_s* toolbar = row ? FindToolbar(row->toolbar) : nullptr;
    // The position is checked against the present entries, since the toolbar may have changed
    // after the tree was filled.
    const bool isEntry = toolbar && row->item >= 0 && size_t(row->item) < toolbar->children.size();
    const bool isMovable = isEntry && IsMovable(*toolbar->children[size_t(row->item)]);
    const auto enable = [](const char* button, int32_t on) { dad_setfieldattribute(button, 0, &on); };
    enable("add", toolbar && !SelectedCommands().empty());
    enable("separator", isEntry);
    enable("remove", isMovable);
    enable("up", isEntry && row->item > 0);
    // With three entries the last one is 2, and 2 + 1 is not below 3: it can't go further down.
    enable("down", isEntry && size_t(row->item) + 1 < toolbar->children.size());
    enable("delete", toolbar && IsOwn(row->toolbar));
    // Resetting is offered only while the entries differ from the shipped ones.
    enable("reset", toolbar && shipped.contains(row->toolbar) && shipped.find(row->toolbar)->second != ItemsOf(*toolbar));
    enable(keysText, SelectedCommands().size() == 1);
}

// `selected` must not refer into `rows`, which is emptied before the comparison. A row that
// matches nothing, such as the default one, leaves the tree without a selection.
void ShowToolbars(const Row_s& selected) {
    dad_treedeleterow(toolTree, FNK_TREE_TOP, FNK_ALL, FNK_ALL_ROWS, 0);
    rows.clear();
    // Counting starts at 1, so 0 can mean that no row was chosen. A first toolbar with two entries
    // takes the rows 1 to 3, the next one begins at 4.
    int next = 0, chosen = 0;
    const auto add = [&](int parent, const std::string& text, const Row_s& row) {
        rows[++next] = row;
        dad_treeinsertrow(toolTree, parent, next, 0, text.c_str());
        if (row.toolbar == selected.toolbar && row.item == selected.item) chosen = next;
        return next;
    };
    for (const Object_s* toolbar : MainFrame()->children) {
        // Leaves out toolbars that RestoreToolbars passed over, such as those without a label.
        if (!toolbar->Is("toolbar") || (!IsOwn(toolbar->Name()) && !shipped.contains(toolbar->Name()))) continue;
        const int parent = add(FNK_TREE_TOP, LabelOf(*toolbar), {toolbar->Name()});
        dad_treesetrowchecked(toolTree, 0, parent, FNK_BY_KEY, toolbar->Switch("VISIBLE", true) ? FNK_TREE_CHECKED : FNK_TREE_UNCHECKED);
        for (size_t i = 0; i < toolbar->children.size(); ++i) {
            const Object_s& entry = *toolbar->children[i];
            add(parent, entry.Is("separator") ? "\u2014" : LabelOf(entry), {toolbar->Name(), int(i)});
        }
    }
    if (chosen) dad_treesetrowselected(toolTree, 0, chosen, FNK_BY_KEY, 1);
    EnableButtons();
}

// --- Handing on: a file has a line for each toolbar, its label, a tab and its entries

constexpr char toolbarFiles[] = "*.toolbars|*.toolbars||";

void TellOfFile(const char* label, const char* path) {
    const std::string text = ShownLabel(label) + '\n' + path;
    dad_displayconfirmdialog(ShownLabel("albl_Customize_toolbars").c_str(), "main_frame", "warning", text.c_str(), "albl__OK");
}

int WriteToolbars(const char* path) {
    std::string text;
    // A line looks like "My toolbar", a tab, then "Copy,|,Paste". Described toolbars are not
    // written.
    for (const Object_s* toolbar : MainFrame()->children)
        if (toolbar->Is("toolbar") && IsOwn(toolbar->Name())) text += LabelOf(*toolbar) + '\t' + Join(ItemsOf(*toolbar)) + '\n';
    if (!tools::SaveFile(path, text)) TellOfFile("albl_Toolbars_not_written", path);
    return 0;
}

Object_s& AddOwnToolbar(const std::string& label) {
    int number = 1;
    while (FindToolbar(ownPrefix + std::to_string(number))) ++number;
    Object_s& toolbar = AddObject(*MainFrame(), "toolbar", ownPrefix + std::to_string(number));
    SetAttribute(toolbar, "LABEL", label.empty() ? ShownLabel("albl_My_toolbar") + ' ' + std::to_string(number) : label);
    SetSwitch(toolbar, "VISIBLE", true);
    return toolbar;
}

int ReadToolbars(const char* path) {  // in place of the user's own of the same label
    // A file that can't be read counts as empty and ends in the same message as one without
    // toolbars.
    std::istringstream lines(tools::LoadFile(path).value_or(""));
    std::string last;
    for (std::string line; std::getline(lines, line);) {
        const size_t tab = line.find('\t');
        // Lines without a tab or without a label are skipped.
        if (tab == std::string::npos || tab == 0) continue;
        const std::string label = line.substr(0, tab);
        const auto isSame = [&](const Object_s* one) { return one->Is("toolbar") && IsOwn(one->Name()) && LabelOf(*one) == label; };
        // Searched anew for each line, so a second line with the same label replaces the entries
        // of the first.
        const auto known = std::ranges::find_if(MainFrame()->children, isSame);
        Object_s& toolbar = known == MainFrame()->children.end() ? AddOwnToolbar(label) : **known;
        Arrange(toolbar, Split(line.substr(tab + 1)));  // without the commands that this version doesn't have
        Keep(toolbar);
        last = toolbar.Name();
    }
    // Still empty when no line was usable; otherwise it names the toolbar to select in the tree.
    if (last.empty()) {
        TellOfFile("albl_No_toolbars_in_file", path);
        return 0;
    }
    KeepListOfOwn();
    ShowToolbars({last});
    return 0;
}

// The change gets the items and the position of the selected one, -1 for the toolbar itself; it answers which is selected then.
template <class Change>
int ChangeItems(Change change) {
    const Row_s* selected = SelectedRow();
    if (!selected) return 0;
    // A copy, because ShowToolbars empties the map that the selected row lies in.
    Row_s row = *selected;
    Object_s& toolbar = *FindToolbar(row.toolbar);
    Items_t items = ItemsOf(toolbar);
    // The change works on the list of names only; the toolbar itself follows in Arrange.
    row.item = change(items, row.item);
    Arrange(toolbar, items);
    Keep(toolbar);
    ShowToolbars(row);
    return 0;
}

int MoveItem(int by) {
    return ChangeItems([=](Items_t& items, int at) {
        // The toolbar itself, at -1, and moves past either end leave the order alone. In A, B, C,
        // moving 0 by 1 gives B, A, C and selects 1, so the selection follows the entry.
        if (at < 0 || at + by < 0 || at + by >= int(items.size())) return at;
        std::swap(items[size_t(at)], items[size_t(at + by)]);
        return at + by;
    });
}

}  // namespace

// Makes the user's toolbars first, so that the loop below can fill them like the others. The
// shipped entries are noted before kept ones replace them, and the keys come last.
void RestoreToolbars(Object_s& frame) {
    const Store_c store;
    for (const std::string& name : Split(store.Read(section, "Toolbars")))
        if (IsOwn(name) && !FindToolbar(name))
            SetAttribute(AddObject(frame, "toolbar", name), "LABEL", store.Read(std::string(section) + '\\' + name, "Label"));
    for (Object_s* toolbar : std::vector(frame.children)) {
        if (!toolbar->Is("toolbar") || toolbar->Text("LABEL").empty()) continue;  // the pages of components are made anew each time
        // The first record stays: a second call, after changes by the user, doesn't take those for
        // the shipped state.
        if (!IsOwn(toolbar->Name())) shipped.try_emplace(toolbar->Name(), ItemsOf(*toolbar));
        const Items_t items = Split(store.Read(std::string(section) + '\\' + toolbar->Name(), "Items"));
        // Nothing kept leaves the toolbar as described. A toolbar emptied by the user has "-" here
        // and is emptied again.
        if (!items.empty()) Arrange(*toolbar, items);
    }
    for (const std::string& each : SplitKeys(store.Read(section, "Keys")))
        if (const size_t end = each.find('='); end != each.npos)
            if (Object_s* action = SearchRoot("action", each.substr(0, end))) SetAttribute(*action, "ACCELERATOR", each.substr(end + 1));
}

}  // namespace fenestra

using namespace fenestra;

int dam_edittoolbars() {
    if (!MainFrame() || dad_displaydialog(dialogName, dialogName, nullptr) != FNK_ERROR_OK) return 0;
    const int32_t areLarge = SearchRoot("globals", "globals")->Switch("LARGEICONS", false);
    dad_setfieldvalue("large_icons", &areLarge);
    // The categories come before the commands, which read the chosen category from that field.
    // ShowToolbars comes last, because it sets the buttons by what is selected.
    ShowCategories();
    ShowCommands();
    ShowToolbars({});
    return 0;
}

int DaToolCategoryCB() {
    ShowCommands();
    EnableButtons();
    return 0;
}

int DaToolFilterCB() {
    ShowCommands();
    EnableButtons();
    return 0;
}

int DaToolTreeCB() {
    EnableButtons();
    return 0;
}

int DaToolFunctionListCB() {
    const auto commands = SelectedCommands();
    // The field stays empty unless exactly one command is selected, since keys belong to a single
    // command.
    dad_setfieldvalue(keysText, commands.size() == 1 ? commands[0]->Text("ACCELERATOR").c_str() : "");
    EnableButtons();
    return 0;
}

int DaToolAcceleratorCB() {
    const auto commands = SelectedCommands();
    char typed[64] = "";
    dad_getfieldvalue(keysText, typed);
    const std::string keys = typed;
    if (commands.size() != 1) return 0;
    Object_s& action = *FindObject(commands[0]->id);
    // Puts the command's present keys back into the field, so that it doesn't show keys that don't
    // hold.
    const auto refuse = [&](const std::string& why) {
        dad_displayconfirmdialog(ShownLabel("albl_Customize_toolbars").c_str(), "main_frame", "warning", why.c_str(), "albl__OK");
        dad_setfieldvalue(keysText, FindObject(action.id)->Text("ACCELERATOR").c_str());
        return 0;
    };
    // Empty keys pass both tests and take the keys away from the command.
    if (!keys.empty() && !AreKeys(keys)) return refuse(ShownLabel("albl_These_are_no_keys"));
    // The command itself is left out, so entering its own keys again is accepted. Nothing has been
    // changed yet when another command turns out to have them.
    for (const Object_s* other : Root().children)
        if (!keys.empty() && other->Is("action") && other != &action && other->Text("ACCELERATOR") == keys)
            return refuse(ShownLabel("albl_These_keys_belong_to") + ' ' + LabelOf(*other));
    SetAttribute(action, "ACCELERATOR", keys);
    KeepKeys(action.Name(), keys);
    return 0;
}

int DaToolAddCB() {
    return ChangeItems([](Items_t& items, int at) {
        for (const Object_s* action : SelectedCommands())
            if (!std::ranges::count(items, action->Name())) {
                // Each new entry goes behind the last one. With A, B and 0 selected, adding X and
                // Y gives A, X, Y, B and selects 2. With the toolbar itself selected they go to
                // the end.
                at = at < 0 ? int(items.size()) : at + 1;
                items.insert(items.begin() + at, action->Name());
            }
        return at;
    });
}

int DaToolFunctionActivateCB() { return DaToolAddCB(); }

int DaToolRemoveCB() {
    return ChangeItems([](Items_t& items, int at) {
        if (at >= 0 && at < int(items.size())) items.erase(items.begin() + at);
        // Selects the entry that moved up. After removing the last of three, 2 becomes 1; after
        // removing the only one it becomes -1, the toolbar itself.
        return std::min(at, int(items.size()) - 1);
    });
}

int DaToolTreeActivateCB() { return 0; }  // a double click opens the toolbar's row

int DaToolAddSeparatorCB() {
    return ChangeItems([](Items_t& items, int at) {
        // Behind the selected entry; for the toolbar itself, at -1, this is the front.
        items.insert(items.begin() + at + 1, separator);
        return at + 1;
    });
}

int DaToolUpCB() { return MoveItem(-1); }
int DaToolDownCB() { return MoveItem(1); }

int DaToolNewCB() {
    const Object_s& toolbar = AddOwnToolbar("");
    Keep(toolbar);
    KeepListOfOwn();
    ShowToolbars({toolbar.Name()});
    return 0;
}

int DaToolDeleteCB() {
    const Row_s* row = SelectedRow();
    if (!row || !IsOwn(row->toolbar)) return 0;
    RemoveObject(*FindToolbar(row->toolbar));
    // The entries of the deleted toolbar stay in the registry, but without its name in the list
    // they aren't used. A new toolbar that takes over the number overwrites them.
    KeepListOfOwn();
    ShowToolbars({});
    return 0;
}

int DaToolResetCB() {
    const Row_s* row = SelectedRow();
    if (!row || !shipped.contains(row->toolbar)) return 0;
    // A copy, so the record of the shipped entries stays untouched. They are then stored like a
    // change by the user, and -1 selects the toolbar.
    const Items_t items = shipped.find(row->toolbar)->second;
    return ChangeItems([&](Items_t& now, int) {
        now = items;
        return -1;
    });
}

int DaToolWriteCB() {
    dad_setfileselectionparameters("", toolbarFiles, "toolbars");
    dad_displayfileselectionbox(ShownLabel("albl_Write_toolbars").c_str(), WriteToolbars);
    return 0;
}

int DaToolReadCB() {
    dad_setfileselectionparameters("", toolbarFiles, "toolbars");
    dad_displayfileselectionbox(ShownLabel("albl_Read_toolbars").c_str(), ReadToolbars);
    return 0;
}

int DaToolTreeEditCB(const char*, const char*, int row) {  // the user's own toolbars can be renamed
    const auto found = rows.find(row);
    std::string text;
    // Entries and described toolbars refuse a new name; only the rows of the user's own toolbars
    // pass.
    if (found == rows.end() || found->second.item >= 0 || !IsOwn(found->second.toolbar)) return FNK_ERROR_REFUSED;
    if (dad_treegetrow(toolTree, 0, row, FNK_BY_KEY, &text) != FNK_ERROR_OK || text.empty()) return FNK_ERROR_REFUSED;
    Object_s& toolbar = *FindToolbar(found->second.toolbar);
    // Only the label changes. The name stays, and with it the place in the registry, so the list
    // of the user's own toolbars needn't be written again.
    SetAttribute(toolbar, "LABEL", text);
    Keep(toolbar);
    return 0;
}

int DaToolVisibleCB(const char*, const char*, int row) {
    int state = 0;
    const auto found = rows.find(row);
    if (found == rows.end() || dad_treegetrowchecked(toolTree, 0, row, FNK_BY_KEY, &state) != FNK_ERROR_OK) return 0;
    // Nothing is stored here: Keep writes entries and labels, not whether a toolbar is shown.
    dam_settoolbarvisible(found->second.toolbar.c_str(), state == FNK_TREE_CHECKED);
    return 0;
}

int DaToolTipsCB() { return 0; }  // buttons always tell their names

int DaToolLargeIconsCB() {
    int32_t areLarge = 0;
    dad_getfieldvalue("large_icons", &areLarge);
    // dam_edittoolbars reads this switch again to set the field when the dialog next opens.
    SetSwitch(*SearchRoot("globals", "globals"), "LARGEICONS", areLarge);
    return 0;
}

// Nothing is left to store on closing, since the changes to entries, labels and keys were written
// as they were made.
int DaToolCloseCB() {
    dad_deletedialog(dialogName);
    return 0;
}
