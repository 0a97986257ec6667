#include "fenestra/drive.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/inside/actions.h"
#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/hooks.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/pointer.h"
#include "fenestra/inside/rows.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/inside/workarea_state.h"
#include "fenestra/lists.h"
#include "fenestra/menus.h"
#include "fenestra/refusals.h"
#include "os/input.h"

namespace fenestra::drive {
namespace {

enum Reason_e { Ok = 0, User = 0, Apply = 1, Help = 2, Cancel = 3 };

bool CanBeReached(const Object_s& object) {  // neither hidden nor greyed, and nothing around it
    for (const Object_s* above = &object; above; above = above->parent)
        if (!above->Switch("VISIBLE", true) || !above->Switch("SENSITIVE", true) || !above->Switch("MANAGED", true)) return false;
    return true;
}

Object_s* Reach(std::string_view dialog, std::string_view field, std::string_view cls) {
    Object_s* shown = StateOfFrame(dialog) == 3 ? FindDialog(dialog) : nullptr;
    Object_s* found = shown ? FieldOf(*shown, field) : nullptr;
    return found && (cls.empty() || found->Is(cls)) && CanBeReached(*found) ? found : nullptr;
}

// The dialog of an event becomes the current one before its callback runs.
void Enter(const Object_s& field) {
    const Object_s* frame = FrameOf(field);
    MakeCurrentDialog(*frame);
    FrameState(frame)->focus = field.id;
}

// A callback of a field: dialog, field, number, parameter text.
intptr_t Fire(const Object_s& field, std::string_view attribute, intptr_t number, const std::string* text = nullptr) {
    const da_handler_t handler = FindHandler(field, attribute);
    if (!handler) return 0;
    const std::string dialog = FrameOf(field)->Name(), name = field.Name(), parameter = text ? *text : ParameterOf(field, attribute);
    const FieldScope scope(field.id);
    return da_call(handler, DA_FIELD, {Place(dialog), Place(name), number, Place(parameter)});
}

// After a user has changed a value: the callback may put the old one back.
void ValueChanged(Object_s& field, FieldValue_t old) {
    const int id = field.id;
    Field_s& state = ValueOf(field);
    state.isChanged = true;
    const auto number = std::get_if<int32_t>(&state.value);
    if (Fire(field, "CALLBACK", number ? *number : 0) != FNK_ERROR_REFUSED) return;
    if (Object_s* left = FindObject(id); left && left->state) StoreValue(*left, std::move(old));
}

void Record(const char* verb, std::vector<Value_t> arguments) { NotifyOperation({verb, std::move(arguments)}); }
void RecordMouse(const char* verb, std::vector<Value_t> arguments, int button, int keys) {  // the plain left button goes without saying
    if (button != 1 || keys) arguments.insert(arguments.end(), {int64_t{button}, int64_t{keys}});
    Record(verb, std::move(arguments));
}

std::string Own(std::string_view text) { return std::string(text); }

Reason_e ReasonOf(const Object_s& button) {
    const std::string cls = button.Text("CLASS");
    return cls == "APPLY" ? Apply : cls == "HELP" ? Help : cls == "CANCEL" ? Cancel : User;
}

void AskHelp(const Object_s& object) {
    std::string address;
    for (const Object_s* above = &object; above && address.empty(); above = above->parent) address = above->Text("HELPURL");
    const Object_s* frame = FrameOf(object);
    const std::string dialog = frame ? frame->Name() : "", name = object.Name();
    if (Hooks().help) Hooks().help("help", "", address.c_str(), dialog.c_str(), name.c_str(), "");
}

// Answers false when the dialog is to stay.
bool RunButton(Object_s& button) {
    const Reason_e reason = ReasonOf(button);
    // With AUTOCOPY FALSE a dialog checks its fields first, and decides by itself whether they reach its record.
    if (Object_s* dialog = DialogOf(button); reason != Cancel && dialog->Switch("AUTOCOPY", true)) CopyToRecord(*dialog, true);
    if (reason == Help && !FindHandler(button, "CALLBACK")) AskHelp(button);
    const int id = button.id;
    if (!button.Find("CALLBACK") && !button.Find("PCALLBACK") && (button.Find("ACTION") || button.Find("COMMAND")))
        StartEntry(button, std::string(FrameOf(button)->Name()), 0, true);
    if (!FindObject(id)) return false;  // what it started has closed the dialog
    return Fire(button, "CALLBACK", reason) == 0;
}

void CloseAfter(int frame, const std::string& name) {  // unless the handler has done it
    if (FindObject(frame)) DeleteFrame(name);
}

}  // namespace

// --- Dialogs -------------------------------------------------------------------------------------

bool PressButton(std::string_view dialog, std::string_view name) {
    Object_s* button = Reach(dialog, name, "pushbutton");
    if (!button) return false;
    Record("push", {Own(dialog), Own(name)});
    const int frame = FrameOf(*button)->id;
    const std::string cls = button->Text("CLASS"), frameName(dialog);
    Enter(*button);
    if (RunButton(*button) && (cls == "OK" || cls == "CANCEL")) CloseAfter(frame, frameName);
    return true;
}

bool SetCheck(std::string_view dialog, std::string_view name, bool on) {
    Object_s* field = Reach(dialog, name, "checkbutton");
    if (!field) return false;
    const FieldValue_t old = ValueOf(*field).value;
    if (old == FieldValue_t(static_cast<int32_t>(on))) return true;
    Record("set", {Own(dialog), Own(name), on});
    Enter(*field);
    StoreValue(*field, static_cast<int32_t>(on));
    ValueChanged(*field, old);
    return true;
}

bool IsWithinReach(std::string_view dialog, std::string_view name) { return Reach(dialog, name, {}); }

Typed_e TypeInto(std::string_view dialog, std::string_view name, std::string_view text) {
    Object_s* field = Reach(dialog, name, {});
    if (!field || !(field->Is("text") ? field->Switch("EDITABLE", true) : TakesAnyText(*field))) return Typed_e::Impossible;
    Enter(*field);
    const int id = field->id;
    const FieldValue_t old = ValueOf(*field).value;
    if (!TypeText(*field, text)) return Typed_e::Refused;                                        // what the user types then is the step
    Record("set", {Own(dialog), Own(name), field->Switch("PASSWORD", false) ? "" : Own(text)});  // macros and logs are read by others
    if ((field = FindObject(id))) ValueChanged(*field, old);
    return Typed_e::Taken;
}

bool Type(std::string_view dialog, std::string_view name, std::string_view text) {
    return TypeInto(dialog, name, text) != Typed_e::Impossible;
}

bool Choose(std::string_view dialog, std::string_view name, std::string_view text) {
    Object_s* menu = Reach(dialog, name, "optionmenu");
    const Object_s* item = menu ? FindItemByText(*menu, text) : nullptr;
    if (!item || !item->Switch("SENSITIVE", true)) return false;
    Record("set", {Own(dialog), Own(name), Own(text)});
    Enter(*menu);
    const FieldValue_t old = ValueOf(*menu).value;
    StoreValue(*menu, ItemValue(*menu, *item));
    ValueOf(*menu).item = item->id;  // two items may have the same value
    ValueChanged(*menu, old);
    return true;
}

bool DragScale(std::string_view dialog, std::string_view name, int position) {
    Object_s* scale = Reach(dialog, name, "scale");
    if (!scale) return false;
    Record("set", {Own(dialog), Own(name), static_cast<int64_t>(position)});
    Enter(*scale);
    const int id = scale->id;
    const FieldValue_t old = ValueOf(*scale).value;
    StoreValue(*scale, TypeOf(*scale) == Type_e::Double ? FieldValue_t(static_cast<double>(position)) : FieldValue_t(position));
    if (const da_handler_t handler = FindHandler(*scale, "DRAGCALLBACK")) {
        const std::string frame(dialog), field(name);
        const FieldScope scope(id);
        da_call(handler, DA_FIELD, {Place(frame), Place(field), position, position});
    }
    if ((scale = FindObject(id))) ValueChanged(*scale, old);
    return true;
}

bool ShowTab(std::string_view dialog, std::string_view name) {
    Object_s* item = Reach(dialog, name, "tabbeditem");
    if (!item) return false;
    Record("tab", {Own(dialog), Own(name)});
    Enter(*item);
    SetAttribute(*item->parent, "CURRENTITEM", item->Name());
    Fire(*item, "CALLBACK", 0);
    return true;
}

bool CloseFrame(std::string_view wanted) {
    const std::string name(wanted);
    if (Object_s* toolbar = SearchObject(Root(), "toolbar", name)) {
        if (!IsToolbarShown(*toolbar)) return false;
        Record("close", {name});
        SetSwitch(*toolbar, "VISIBLE", false);
        if (Hooks().toolbarDeleted) Hooks().toolbarDeleted(name.c_str());
        return true;
    }
    const Object_s* frame = FindFrame(name);
    if (StateOfFrame(name) != 3) return false;
    const int id = frame->id;
    const Frame_s::Kind_e kind = FrameState(frame)->kind;
    Record("close", {name});
    if (Hooks().frameDeleted && Hooks().frameDeleted(name.c_str()) == 1) return true;  // it stays
    if (!FindObject(id)) return true;
    if (kind == Frame_s::WorkArea) return daw_deleteworkarea(name.c_str()) == FNK_ERROR_OK;
    if (kind == Frame_s::Bar) {
        daf_hideframe(name.c_str());
        if (Hooks().toolbarDeleted) Hooks().toolbarDeleted(name.c_str());
        return true;
    }
    // The close box of a dialog is its cancel button.
    if (Object_s* dialog = FindDialog(name)) {
        Object_s* cancel = nullptr;
        ForEachBelow(*dialog, [&](Object_s& object) {
            if (!cancel && object.Is("pushbutton") && object.Text("CLASS") == "CANCEL") cancel = &object;
        });
        if (cancel) {
            Enter(*cancel);
            if (!RunButton(*cancel)) return true;
        }
    }
    CloseAfter(id, name);
    return true;
}

// --- Rows ----------------------------------------------------------------------------------------

namespace {

void ChooseRows(Object_s& field, const std::vector<int>& positions, int keys) {
    Rows_c& rows = RowsOf(field);
    if (!(keys & 12))
        for (const auto selection = rows.Selection(); const uint32_t slot : selection) rows.Select(rows.PositionOf(slot), false);
    for (const int position : positions) {
        const int first = keys & 4 && rows.current ? std::min(rows.current, position) : position;
        const int last = keys & 4 && rows.current ? std::max(rows.current, position) : position;
        for (int i = first; i <= last; ++i) {
            const bool wasSelected =
                keys & 8 && std::ranges::any_of(rows.Selection(), [&](uint32_t slot) { return rows.PositionOf(slot) == i; });
            rows.Select(i, !wasSelected);
        }
        rows.current = position;
    }
    NotifyValue(field.id);
}

bool HasRows(Object_s& field, const std::vector<int>& positions) {
    const int count = HoldsRows(field) ? RowsOf(field).Count() : 0;
    return std::ranges::all_of(positions, [=](int position) { return position > 0 && position <= count; });
}

Object_s* ReachRows(std::string_view dialog, std::string_view name, const std::vector<int>& positions) {
    Object_s* field = Reach(dialog, name, {});
    return field && HoldsRows(*field) && HasRows(*field, positions) ? field : nullptr;
}

// The tree with that row.
Object_s* ReachTree(std::string_view dialog, std::string_view name, int row) {
    Object_s* tree = Reach(dialog, name, "treecontrol");
    return tree && row && TreeOf(*tree).rows.contains(row) ? tree : nullptr;
}

std::string TreePath(const Tree_s& tree, int row) {
    std::string path;
    for (; row; row = tree.rows.at(row).parent) path = tree.rows.at(row).text + (path.empty() ? "" : "/") + path;
    return path;
}

void RecordTree(const Object_s& tree, const char* what, int row, std::string_view text = {}) {
    std::vector<Value_t> arguments{FrameOf(tree)->Name(), tree.Name(), std::string(what),
                                   TreePath(static_cast<const Tree_s&>(*tree.state), row)};
    if (!text.empty()) arguments.push_back(Own(text));
    Record("tree", std::move(arguments));
}

}  // namespace

bool SelectRows(std::string_view dialog, std::string_view name, std::vector<int> positions, int keys) {
    Object_s* field = ReachRows(dialog, name, positions);
    if (!field) return false;
    std::vector<Value_t> arguments{Own(dialog), Own(name)};
    for (const int position : positions) arguments.push_back(static_cast<int64_t>(position));
    Record("select", std::move(arguments));
    Enter(*field);
    ChooseRows(*field, positions, keys);
    Fire(*field, "CALLBACK", positions.empty() ? 0 : RowsOf(*field).Key(positions.back()));
    return true;
}

bool ActivateRow(std::string_view dialog, std::string_view name, int position) {
    if (Object_s* tree = ReachTree(dialog, name, position)) {
        RecordTree(*tree, "activate", position);
        Enter(*tree);
        TreeOf(*tree).selected = position;
        Fire(*tree, "ACTIVATECALLBACK", position);
        return true;
    }
    Object_s* field = ReachRows(dialog, name, {position});
    if (!field) return false;
    Record("activate", {Own(dialog), Own(name), static_cast<int64_t>(position)});
    Enter(*field);
    ChooseRows(*field, {position}, 0);
    Fire(*field, "ACTIVATECALLBACK", RowsOf(*field).Key(position));
    return true;
}

bool EditCell(std::string_view dialog, std::string_view name, int position, std::string_view columnName, std::string_view text) {
    Object_s* table = ReachRows(dialog, name, {position});
    Object_s* column = table ? FindColumn(*table, columnName) : nullptr;
    const auto place = column ? CellPlace(*table, *column) : std::nullopt;
    if (!place || !table->Switch("EDITABLE", true) || !CanBeReached(*column)) return false;
    const auto hasItems = [&] { return SearchObject(*column, "optionbutton", {}) != nullptr; };  // they may depend on the row
    if (!hasItems() && !column->Switch("EDITABLE", true)) return false;
    const int tableId = table->id, columnId = column->id, key = RowsOf(*table).Key(position);
    Record("cell", {Own(dialog), Own(name), static_cast<int64_t>(position), column->Name(), Own(text)});

    // A user goes to the row first.
    if (RowsOf(*table).current != position || RowsOf(*table).Selection().size() != 1) {
        Enter(*table);
        ChooseRows(*table, {position}, 0);
        Fire(*table, "CALLBACK", key);
        table = FindObject(tableId);
        column = FindObject(columnId);
        if (!table || !column || RowsOf(*table).Find(key) != position) return true;
    }
    Enter(*table);
    const FormattedRow formatted(*table, position);
    std::optional<FieldValue_t> value;
    if (const Object_s* item = FindItemByText(*column, text))
        value = ItemValue(*column, *item);
    else if (hasItems() && !column->Switch("EDITABLE", false))
        return false;
    else
        value = ParseTyped(*column, text);
    table = FindObject(tableId);
    column = FindObject(columnId);
    if (!value || !table || !column) return true;
    if (const auto* whole = std::get_if<std::string>(&*value); whole && whole->size() >= static_cast<size_t>(place->size)) return false;

    Rows_c& rows = RowsOf(*table);
    const std::string old(rows.Record(position), rows.RecordSize());
    WriteMemory(*value, rows.Record(position) + place->offset, place->size);
    NotifyValue(tableId);
    const std::string typed(text);
    intptr_t answer = Fire(*table, "EDITCALLBACK", key, &typed);
    if ((column = FindObject(columnId)) && answer != FNK_ERROR_REFUSED) answer = Fire(*column, "CALLBACK", key);
    if (answer != FNK_ERROR_REFUSED || !(table = FindObject(tableId))) return true;
    if (const int left = RowsOf(*table).Find(key)) {
        std::memcpy(RowsOf(*table).Record(left), old.data(), old.size());
        NotifyValue(tableId);
    }
    return true;
}

bool PressHeader(std::string_view dialog, std::string_view name, std::string_view columnName) {
    Object_s* table = Reach(dialog, name, "table");
    const Object_s* column = table ? FindColumn(*table, columnName) : nullptr;
    if (!column) return false;
    Record("header", {Own(dialog), Own(name), column->Name()});
    Enter(*table);
    const int object = column->id;
    if (const da_handler_t handler = FindHandler(*table, "SORTCALLBACK")) {
        const std::string frame(dialog), field(name);
        const FieldScope scope(table->id);
        da_call(handler, DA_FIELD, {Place(frame), Place(field), 1, Place(&object)});
    }
    return true;
}

bool SelectTreeRow(std::string_view dialog, std::string_view name, int row) {
    Object_s* tree = ReachTree(dialog, name, row);
    if (!tree) return false;
    RecordTree(*tree, "select", row);
    Enter(*tree);
    dad_treesetrowselected(tree->Name().c_str(), 0, row, FNK_BY_KEY, 1);
    Fire(*tree, "CALLBACK", row);
    return true;
}

bool OpenTreeRow(std::string_view dialog, std::string_view name, int row, bool open) {
    Object_s* tree = ReachTree(dialog, name, row);
    if (!tree) return false;
    RecordTree(*tree, open ? "open" : "shut", row);
    Enter(*tree);
    TreeOf(*tree).rows[row].isOpen = open;
    TreeOf(*tree).rows[row].opensLater &= !open;
    NotifyValue(tree->id);
    if (open) Fire(*tree, "OPENCALLBACK", row);
    return true;
}

bool CheckTreeRow(std::string_view dialog, std::string_view name, int row, bool on) {
    Object_s* tree = ReachTree(dialog, name, row);
    if (!tree) return false;
    RecordTree(*tree, on ? "check" : "uncheck", row);
    Enter(*tree);
    TreeOf(*tree).rows[row].checked = on ? FNK_TREE_CHECKED : FNK_TREE_UNCHECKED;
    NotifyValue(tree->id);
    Fire(*tree, "CHECKCALLBACK", row);
    return true;
}

bool EditTreeRow(std::string_view dialog, std::string_view name, int row, std::string_view text) {
    Object_s* tree = ReachTree(dialog, name, row);
    if (!tree || !tree->Switch("EDITABLE", false)) return false;
    RecordTree(*tree, "edit", row, text);
    Enter(*tree);
    const int id = tree->id;
    const std::string typed(text), old = std::exchange(TreeOf(*tree).rows[row].text, typed);
    NotifyValue(id);
    if (Fire(*tree, "EDITCALLBACK", row, &typed) != FNK_ERROR_REFUSED) return true;
    if ((tree = FindObject(id)) && TreeOf(*tree).rows.contains(row)) {
        TreeOf(*tree).rows[row].text = old;
        NotifyValue(id);
    }
    return true;
}

// --- Menus and toolbars --------------------------------------------------------------------------

namespace {

const std::string mainFrame = "main_frame";

bool StartMenuEntry(Object_s& entry, const std::string& frame, bool isRecorded = false) {
    if (!IsEntryEnabled(entry)) return false;
    int check = 0;
    if (entry.Is("checkoption")) {  // flips before its callback
        check = !CheckValue(entry);
        StoreCheckValue(entry, check);
    }
    StartEntry(entry, frame, check, isRecorded);
    return true;
}

bool IsMenuEntry(const Object_s& object) { return object.Is("mainoption") || object.Is("suboption") || object.Is("checkoption"); }

Object_s* FindEntry(Object_s& menu, std::string_view path) {
    for (Object_s* entry : menu.children) {
        if (!IsMenuEntry(*entry) || !entry->Switch("VISIBLE", true)) continue;
        std::string label = entry->Text("LABEL");
        if (const Object_s* action = label.empty() ? ActionOf(*entry) : nullptr) label = action->Text("LABEL");
        for (const std::string& text : {entry->Name(), label, ShownLabel(label)}) {
            if (text.empty() || !path.starts_with(text)) continue;
            if (path.size() == text.size()) return entry;
            if (path[text.size()] != '/' || !entry->Switch("SENSITIVE", true)) continue;
            if (Object_s* below = FindEntry(*entry, path.substr(text.size() + 1))) return below;
        }
    }
    return nullptr;
}

struct Popup_s {
    std::string menu, frame, field;  // of a dialog
} opened;

Object_s* FindMenuSwitch(std::string_view menu, std::string_view name) {
    for (const char* cls : {"menu", "popupmenu"})
        if (Object_s* found = SearchRoot(cls, menu)) return SearchObject(*found, "checkoption", name);
    return nullptr;
}

std::string PopupFor(const std::string& control, const std::string& place) {
    for (const std::string& name : {control, place})
        if (std::string menu = PopupOf(name); !name.empty() && !menu.empty()) return menu;
    const char* world = daw_getworkareaworld(place.c_str());
    return world ? PopupOf(world) : "";
}

}  // namespace

bool RunAction(std::string_view name) {
    Object_s* action = SearchRoot("action", name);
    return action && IsEntryEnabled(*action) && StartEntry(*action, mainFrame) == FNK_ERROR_OK;
}

bool PressToolButton(std::string_view toolbar, std::string_view name) {
    Object_s* bar = SearchObject(Root(), "toolbar", toolbar);
    Object_s* button = bar && IsToolbarShown(*bar) ? SearchObject(*bar, {}, name) : nullptr;
    if (!button || !(button->Is("toolbutton") || button->Is("checkoption"))) return false;
    if (Object_s* globals = SearchRoot("globals", "globals")) SetAttribute(*globals, "CURRENTTOOLBARNAME", std::string(toolbar));
    return StartMenuEntry(*button, std::string(bar->parent->Name()));
}

bool DoubleClickToolButton(std::string_view toolbar, std::string_view name) {
    Object_s* bar = SearchObject(Root(), "toolbar", toolbar);
    const Object_s* button = bar && IsToolbarShown(*bar) ? SearchObject(*bar, "toolbutton", name) : nullptr;
    if (!button || !IsEntryEnabled(*button)) return false;
    Record("toolproperties", {Own(toolbar), Own(name)});
    const std::string frame = bar->parent->Name(), barName(toolbar), buttonName(name);
    da_call(FindHandler(*bar, "ACTIVATECALLBACK"), DA_FIELD, {Place(frame), Place(barName), Place(buttonName), Place(buttonName)});
    return true;
}

bool SetToolOption(std::string_view frame, std::string_view name, std::string_view value) {
    if (Object_s* entry = FindMenuSwitch(frame, name))
        return CanBeReached(*entry) && (CheckValue(*entry) == (value == "1") || StartMenuEntry(*entry, mainFrame));
    Object_s* option = FindToolOption(frame, name);
    if (!option || !CanBeReached(*option)) return false;
    const std::string frameName(frame);
    if (option->Is("optionmenu")) {
        const Object_s* item = FindItemByText(*option, value);
        if (!item) return false;
        Record("option", {frameName, Own(name), Own(value)});
        const FieldValue_t old = ValueOf(*option).value;
        StoreValue(*option, ItemValue(*option, *item));
        ValueChanged(*option, old);
        return true;
    }
    if (option->Is("checkbutton")) return SetCheck(FrameOf(*option)->Name(), name, value == "1");
    if (CheckValue(*option) == (value == "1")) return true;
    return StartMenuEntry(*option, frameName);
}

bool ChooseMenu(std::string_view menu, std::string_view path) {
    Object_s* found = SearchRoot("menu", menu);
    Object_s* entry = found ? FindEntry(*found, path) : nullptr;
    return entry && StartMenuEntry(*entry, mainFrame);
}

std::vector<std::string> OpenPopup(std::string_view place, std::string_view field) { return OpenPopupAt(place, field, nullptr); }

bool ChoosePopup(std::string_view item) {
    const Popup_s popup = std::exchange(opened, {});
    Object_s* menu = FindPopup(popup.menu);
    Object_s* entry = menu ? FindEntry(*menu, item) : nullptr;
    if (!entry || !IsEntryEnabled(*entry)) return false;
    const bool isOfField = !popup.field.empty() && !entry->Is("checkoption");  // the entry alone doesn't tell what it is to work on
    if (isOfField) {
        Record("openpopup", {popup.frame, popup.field});
        Record("popup", {Own(item)});
    }
    return StartMenuEntry(*entry, popup.frame, isOfField);
}

// --- Mouse and keys ------------------------------------------------------------------------------

bool Click(std::string_view name, double x, double y, int button, int keys) {
    const std::string workarea(name);
    const WorkArea_s* shown = DisplayedWorkArea(workarea);
    if (!shown || shown->isExternal) return false;
    RecordMouse("pick", {workarea, x, y, 0.0}, button, keys);
    if (!MovePointer(workarea, {x, y}, keys) || !PressPointer(workarea, {x, y}, button, keys)) return false;
    ReleasePointer(workarea, {x, y}, button, keys);
    return true;
}

bool DoubleClick(std::string_view name, double x, double y, int button, int keys) {
    const std::string workarea(name);
    if (!Click(workarea, x, y, button, keys) || !PressPointer(workarea, {x, y}, button, keys, true)) return false;
    ReleasePointer(workarea, {x, y}, button, keys);
    return true;
}

bool Drag(std::string_view name, double x0, double y0, double x1, double y1, int button, int keys) {
    const std::string workarea(name);
    const WorkArea_s* shown = DisplayedWorkArea(workarea);
    if (!shown || shown->isExternal) return false;
    RecordMouse("drag", {workarea, x0, y0, x1, y1}, button, keys);
    if (!MovePointer(workarea, {x0, y0}, keys) || !PressPointer(workarea, {x0, y0}, button, keys) || !MovePointer(workarea, {x1, y1}, keys))
        return false;
    ReleasePointer(workarea, {x1, y1}, button, keys);
    return true;
}

bool Pick(std::string_view name, double x, double y, double z, int button, int keys) {
    const std::string workarea(name);
    const WorkArea_s* shown = DisplayedWorkArea(workarea);
    if (!shown) return false;
    if (!shown->isExternal) return Click(workarea, x, y, button, keys);
    if (!Hooks().pick) return false;
    RecordMouse("pick", {workarea, x, y, z}, button, keys);
    const HeldKeys held(keys);
    ActivateWorkArea(workarea);
    const double point[3] = {x, y, z};
    return Hooks().pick(workarea.c_str(), point, button, keys) == 0;
}

namespace {

enum { Enter_k = 13, Escape = 27, F1 = 112, F2 = 113 };

std::string KeyName(int key) {
    if ((key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9')) return std::string(1, static_cast<char>(key));
    if (key >= F1 && key < F1 + 12) return 'F' + std::to_string(key - F1 + 1);
    if (key > SignKeys + ' ' && key < SignKeys + 127) return std::string(1, static_cast<char>(key - SignKeys));
    switch (key) {
        case 8: return "Backspace";
        case 9: return "Tab";
        case Enter_k: return "Enter";
        case 32: return "Space";
        case 33: return "PageUp";
        case 34: return "PageDown";
        case 35: return "End";
        case 36: return "Home";
        case 37: return "Left";
        case 38: return "Up";
        case 39: return "Right";
        case 40: return "Down";
        case 45: return "Insert";
        case 46: return "Delete";
    }
    return {};
}

// Editors share keys: Delete belongs to the action that the menu of the main frame offers.
bool RunAccelerator(int key) {
    const std::string name = KeyName(key);
    if (name.empty()) return false;
    const bool isCharacter = key >= SignKeys || (key >= '0' && key <= '9');  // some keyboards want Shift for it
    const std::string keys = std::string(os::GetKeyState(17) ? "Ctrl+" : "") + (os::GetKeyState(18) ? "Alt+" : "") +
                             (os::GetKeyState(16) && !isCharacter ? "Shift+" : "") + name;
    const Object_s* frame = FindFrame(mainFrame);
    Object_s* menu = frame ? SearchRoot("menu", frame->Text("MENU")) : nullptr;
    std::string enabled;
    for (const Object_s* object : Root().children) {
        if (!object->Is("action") || object->Text("ACCELERATOR") != keys) continue;
        const std::string action(object->Name());
        const bool isEnabled = IsEntryEnabled(*object);
        if (menu && SearchObject(*menu, "suboption", action)) {
            if (!isEnabled) NotifyDisabledKey(action.c_str());
            return !isEnabled || RunAction(action);
        }
        if (isEnabled && enabled.empty()) enabled = action;
    }
    return !enabled.empty() && RunAction(enabled);
}

const Object_s* FocusedField() {
    const Frame_s* frame = FrameState(CurrentFrame());
    return frame && frame->kind != Frame_s::WorkArea ? FindObject(frame->focus) : nullptr;
}

}  // namespace

void HoldKey(int key, bool down) { os::SetKeyState(key, down); }

bool Key(int key, bool down) {
    os::SetKeyState(key, down);
    const char* active = dau_getactiveworkareaname();
    const Object_s* workarea = active ? FindWorkArea(active) : nullptr;
    IDawEventHandler* const view = workarea && CurrentFrame() == FrameOf(*workarea) ? EventHandlerOf(workarea->id) : nullptr;
    if (!down) {
        if (view) view->OnKeyUp(KitKeyFromVirtual(key));
        return true;
    }
    if (key == Escape) {
        if (FindDialog("progress_dialog")) return PressButton("progress_dialog", "progress_cancel");
        if (CancelDrag()) return true;
        if (const Object_s* frame = CurrentFrame(); frame && !IsCommandWaiting() && FrameState(frame)->kind == Frame_s::Dialog)
            return CloseFrame(std::string(frame->Name()));
        Record("key", {static_cast<int64_t>(key)});
        return CancelCommand() == FNK_ERROR_OK;
    }
    const Object_s* field = FocusedField();
    if (key == Enter_k)
        if (const Object_s* frame = CurrentFrame(); frame && !FrameState(frame)->defaultButton.empty())
            return PressButton(std::string(frame->Name()), std::string(FrameState(frame)->defaultButton));
    if (key == F1 && field) {
        AskHelp(*field);
        return true;
    }
    if (key == F2 && field) {  // a presenter begins to edit the selected row
        NotifyObject(Change_e::Changed, field->id, "EDITROW");
        return true;
    }
    const bool beginsPosition = key >= SignKeys || (key >= '0' && key <= '9');
    if (field && beginsPosition && IsCommandWaiting() && !field->Is("text") && !field->Find("KEYCALLBACK")) field = nullptr;
    const bool mayBeShortcut = os::GetKeyState(16) && field && !field->Find("KEYCALLBACK");  // Shift+P in a list of drawings
    const int character = key >= SignKeys && field && field->Find("KEYCALLBACK") ? key - SignKeys : key;
    if (field && field->Is("table") && !mayBeShortcut && character >= 32 && character < 127 && !os::GetKeyState(17) &&
        !os::GetKeyState(18)) {
        Fire(*field, "KEYCALLBACK", character);
        return true;
    }
    const bool isUndo = os::GetKeyState(17) && (key == 'Z' || key == 'Y');  // a presenter passes it on when nothing was typed
    const bool isForField = field && ((field->Is("text") && !isUndo) || (key >= SignKeys && !field->Is("pushbutton")));
    if (!isForField && RunAccelerator(key)) return true;
    if (view) view->OnKeyDown(KitKeyFromVirtual(key));
    return true;
}

}  // namespace fenestra::drive

std::vector<std::string> fenestra::OpenPopupAt(std::string_view wanted, std::string_view field, WorldPoint_s* clicked) {
    using namespace drive;
    const std::string place(wanted), control(field);
    opened = {};
    const WorkArea_s* workarea = DisplayedWorkArea(place);
    const Object_s* reached = workarea ? nullptr : Reach(place, control, {});
    if (!workarea && !reached) return {};
    if (workarea) ActivateWorkArea(place);  // its entries work on the active one
    if (reached) {
        Enter(*reached);
        opened.menu = reached->Text("POPUPMENU");
    }
    if (Hooks().popup) {
        double *x = clicked ? &clicked->x : nullptr, *y = clicked ? &clicked->y : nullptr;
        const char* world = daw_getworkareaworld(place.c_str());
        const Object_s* attached = FindPopup(opened.menu);
        fnk_popup_event_t event{FNK_EVENT_POPUP, workarea ? place.c_str() : nullptr, world, x, y, workarea ? nullptr : place.c_str(),
                                control.c_str(), attached ? attached->id : 0};
        const int id = reached ? reached->id : 0;
        Hooks().popup(&event);
        if (const Object_s* now = FindObject(id)) opened.menu = now->Text("POPUPMENU");  // the dialog may have chosen another
    }
    if (opened.menu.empty()) opened.menu = PopupFor(control, place);
    opened.frame = place;
    opened.field = control;
    const Object_s* menu = FindPopup(opened.menu);
    if (!menu) return {};
    std::vector<std::string> entries;
    for (const Object_s* entry : menu->children)
        if (IsMenuEntry(*entry) && entry->Switch("VISIBLE", true)) entries.push_back(entry->Name());
    NotifyObject(Change_e::Changed, menu->id, "OPENED");
    return entries;
}

bool fenestra::AreKeys(std::string_view text) {
    for (const std::string_view held : {"Ctrl+", "Alt+", "Shift+"})
        if (text.starts_with(held)) text.remove_prefix(held.size());
    for (int key = 1; key < SignKeys + 127; ++key)
        if (drive::KeyName(key) == text) return !text.empty();
    return false;
}
