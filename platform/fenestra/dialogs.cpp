#include "fenestra/dialogs.h"

#include <algorithm>
#include <utility>

#include "fenestra/inside/current.h"
#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/guests.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/rows.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/services.h"
#include "fundora/log.h"

using namespace fenestra;

namespace {

constexpr const char* switches[] = {"SENSITIVE", "VISIBLE", "EDITABLE"};  // the field attributes 0, 1, 2
int minMaxButtons = 0;

// The definition: what was described or made, never something displayed.
const Object_s* FindDefinition(std::string_view name) { return SearchRoot("dialog", name); }

fnk_error Display(const char* name, const char* definition, void* const* records, int count, Frame_s::Kind_e kind) {
    if (!name || !*name || !definition || count < 0 || (count && !records)) return FNK_ERROR_REFUSED;
    std::vector<char*> bound;
    for (int i = 0; i < count; ++i) bound.push_back(static_cast<char*>(records[i]));
    if (Object_s* dialog = FindDialog(name)) {  // displayed: raised, and its fields written again
        Object_s& frame = *dialog->parent;
        if (RefuseToGuest(&frame)) return FNK_ERROR_REFUSED;
        if (!bound.empty()) FrameState(&frame)->records = std::move(bound);
        FrameState(&frame)->isHidden = FrameState(&frame)->isIconic = false;
        MakeCurrentDialog(frame);
        CopyFromRecord(*dialog);
        NotifyFrame(FrameEvent_e::Raised, name);
        return FNK_ERROR_OK;
    }

    const Object_s* described = FindDefinition(definition);
    if (!described) {
        logPrintf(2, "Error: there is no description of the dialog %s\n", definition);
        return FNK_ERROR_REFUSED;
    }
    Object_s& frame = ShowFrame(name, kind);
    NoteOpened(frame);
    FrameState(&frame)->records = std::move(bound);
    if (!frame.Find("TITLE")) SetAttribute(frame, "TITLE", ShownLabel(described->Text(described->Find("TITLE") ? "TITLE" : "LABEL")));
    if (minMaxButtons) SetSwitch(frame, "MINMAXBUTTONS", true);
    Object_s& dialog = CopyObject(*described, frame);
    CopyFromRecord(dialog);
    MakeCurrentDialog(frame);
    NotifyFrame(FrameEvent_e::Shown, name);
    RunDialogCallback(name, dialog, "OPENCALLBACK");
    return FNK_ERROR_OK;
}

fnk_error SetFieldSwitch(Object_s* field, int number, const void* value) {
    if (!field || !value || number < 0 || number > 2) return FNK_ERROR_REFUSED;
    if (const bool on = *static_cast<const int32_t*>(value); field->Switch(switches[number], true) != on) {
        SetSwitch(*field, switches[number], on);
        NotifyValue(field->id);
    }
    return FNK_ERROR_OK;
}

// A text with MAXLINES scrolls: what doesn't fit goes from its beginning.
void DropOldestLines(std::string& text, int mostLines, size_t mostBytes) {
    size_t first = 0;
    auto lines = std::ranges::count(text, '\n') + !text.ends_with('\n');
    for (; lines > 1 && (lines > mostLines || text.size() - first > mostBytes); --lines) first = text.find('\n', first) + 1;
    text.erase(0, first);
}

// An option menu of the dialog, or one of the main frame's toolbars.
Object_s* FindMenu(const char* name) {
    Object_s* menu = FindField(name);
    if (!menu && name) menu = FindToolOption({}, name);
    return menu && menu->Is("optionmenu") ? menu : nullptr;
}

template <class Value>
fnk_error SetItems(const char* field, const char* const* bitmaps, const char* const* labels, const Value* values, int count) {
    constexpr bool isText = std::is_same_v<Value, const char*>;
    Object_s* menu = FindMenu(field);
    if (!menu || count < 0 || (count && (!labels || !values))) return FNK_ERROR_REFUSED;
    if (!menu->Find("TYPE")) SetAttribute(*menu, "TYPE", isText ? "char" : "int");
    ValueOf(*menu);  // its value is compared with the new items
    while (!menu->children.empty()) RemoveObject(*menu->children.back());
    for (int i = 0; i < count; ++i) {
        Object_s& item = AddObject(*menu, "optionbutton", "");
        item.attributes.push_back({"LABEL", labels[i] ? labels[i] : ""});
        if (bitmaps && bitmaps[i]) item.attributes.push_back({"BITMAP", bitmaps[i]});
        if constexpr (isText)
            item.attributes.push_back({"VALUESTRING", values[i] ? values[i] : ""});
        else
            item.attributes.push_back({"VALUEINT", values[i]});
    }
    ItemsChanged(*menu);
    return FNK_ERROR_OK;
}

}  // namespace

// --- Dialogs -------------------------------------------------------------------------------------

fnk_error dad_displaydialog(const char* dialog, const char* definition, void* record) {
    return Display(dialog, definition, &record, record ? 1 : 0, Frame_s::Dialog);
}
fnk_error dad_displaydialogrecords(const char* dialog, const char* definition, void* const* records, int count) {
    return Display(dialog, definition, records, count, Frame_s::Dialog);
}
fnk_error dad_displaydialogbar(const char* dialog, const char* definition, void* record) {
    return Display(dialog, definition, &record, record ? 1 : 0, Frame_s::Bar);
}

fnk_error dad_deletedialog(const char* dialog) { return dialog && FindDialog(dialog) ? DeleteFrame(dialog) : FNK_ERROR_REFUSED; }

int dad_getdialogstate(const char* dialog) {
    if (!dialog || !*dialog) return 1;
    return FindDialog(dialog) ? StateOfFrame(dialog) : 1;
}

fnk_error dad_setcurrentdialog(const char* dialog) {
    if (!dialog || !FindDialog(dialog)) return FNK_ERROR_REFUSED;
    AddressDialog(*FindFrame(dialog));
    return FNK_ERROR_OK;
}

const char* dad_getcurrentdialog() {
    static std::string name;
    const Object_s* frame = CurrentDialogFrame();
    if (!frame) return nullptr;
    name = frame->Name();
    return name.c_str();
}

const char* dad_getcurrentfield() {
    static std::string name;
    const Object_s* field = FindObject(FieldScope::Running());
    if (!field)
        if (const Frame_s* frame = FrameState(CurrentDialogFrame())) field = FindObject(frame->focus);
    if (!field) return nullptr;
    name = field->Name();
    return name.c_str();
}

// --- Values --------------------------------------------------------------------------------------

int dad_existfield(const char* field) { return FindField(field) != nullptr; }

int dad_getfieldsize(const char* name) {
    const Object_s* field = FindField(name);
    return field && (HoldsValue(*field) || field->Is("list")) ? ValueSize(*field) : 0;
}

fnk_error dad_getfieldvalue(const char* name, void* value) {
    Object_s* field = FindField(name);
    if (!field || !value) return FNK_ERROR_REFUSED;
    if (field->Is("list")) return ReadChosenItem(*field, value) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
    if (!HoldsValue(*field)) return FNK_ERROR_REFUSED;
    WriteMemory(ValueOf(*field).value, value, ValueSize(*field));
    return FNK_ERROR_OK;
}

fnk_error dad_setfieldvalue(const char* name, const void* value) {
    Object_s* field = FindField(name);
    if (!field || !value || !HoldsValue(*field)) return FNK_ERROR_REFUSED;
    return StoreValue(*field, ReadMemory(TypeOf(*field), value, 0)) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

fnk_error dad_getfieldvalues() {
    Object_s* dialog = CurrentDialog();
    if (!dialog) return FNK_ERROR_REFUSED;
    CopyToRecord(*dialog, false);
    return FNK_ERROR_OK;
}

fnk_error dad_setfieldvalues() {
    Object_s* dialog = CurrentDialog();
    if (!dialog) return FNK_ERROR_REFUSED;
    CopyFromRecord(*dialog);
    return FNK_ERROR_OK;
}

// --- Looks ---------------------------------------------------------------------------------------

fnk_error dad_getfieldattribute(const char* name, int number, void* value) {
    const Object_s* field = FindField(name);
    if (!field || !value || number < 0 || number > 2) return FNK_ERROR_REFUSED;
    *static_cast<int32_t*>(value) = field->Switch(switches[number], true);
    return FNK_ERROR_OK;
}

fnk_error dad_setfieldattribute(const char* name, int number, const void* value) { return SetFieldSwitch(FindField(name), number, value); }

fnk_error dad_setfieldgroupattribute(const char* group, int number, const void* value) {
    const Object_s* found = group ? SearchObject(Root(), "group", group) : nullptr;
    if (!found) return FNK_ERROR_REFUSED;
    fnk_error result = FNK_ERROR_OK;
    for (int i = 0; const da_value* item = found->Find("ITEMS", i); ++i)
        result = std::max(result, SetFieldSwitch(FindField(ToText(*item).c_str()), number, value));
    return result;
}

fnk_error dad_setfieldvisible(const char* field, int visible) {
    const int32_t value = visible != 0;
    return dad_setfieldattribute(field, 1, &value);
}

int dad_getfieldvisible(const char* name) {
    const Object_s* field = FindField(name);
    return field && field->Switch("VISIBLE", true);
}

fnk_error dad_selectfield(const char* name) {
    const Object_s* field = FindField(name);
    if (!field) return FNK_ERROR_REFUSED;
    const Object_s* frame = CurrentDialogFrame();
    FrameState(frame)->focus = field->id;
    NotifyFocus(frame->Name(), field->Name());
    return FNK_ERROR_OK;
}

fnk_error dad_labeltext(const char* name, const char* text) {
    Object_s* field = FindField(name);
    if (!field || !text) return FNK_ERROR_REFUSED;
    SetAttribute(*field, "LABEL", das_getstring(text));
    if (field->Is("textlabel")) StoreValue(*field, std::string(das_getstring(text)));
    return FNK_ERROR_OK;
}

fnk_error dad_setdefaultbutton(const char* name) {
    const Object_s* button = FindField(name);
    if (!button || !button->Is("pushbutton")) return FNK_ERROR_REFUSED;
    FrameState(CurrentDialogFrame())->defaultButton = button->Name();
    return FNK_ERROR_OK;
}

fnk_error dad_settabbeditem(const char* name) {
    const Object_s* item = FindField(name);
    if (!item || !item->Is("tabbeditem")) return FNK_ERROR_REFUSED;
    SetAttribute(*item->parent, "CURRENTITEM", item->Name());
    return FNK_ERROR_OK;
}

const char* dad_gettabbeditem(const char* name) {
    static std::string shown;
    Object_s* window = FindField(name);
    if (!window || !window->Is("tabbedwindow")) return nullptr;
    shown = window->Text("CURRENTITEM");
    if (const Object_s* first = SearchObject(*window, "tabbeditem", {}); shown.empty() && first) shown = first->Name();
    return shown.c_str();
}

fnk_error dad_setoptionmenulistint(const char* field, const char* const* bitmaps, const char* const* labels, const int* values, int count) {
    return SetItems(field, bitmaps, labels, values, count);
}
fnk_error dad_setoptionmenuliststring(const char* field, const char* const* bitmaps, const char* const* labels, const char* const* values,
                                      int count) {
    return SetItems(field, bitmaps, labels, values, count);
}

fnk_error dad_textadd(const char* name, const char* text) {
    Object_s* field = FindField(name);
    if (!field || !text || !field->Is("text") || TypeOf(*field) != Type_e::Text) return FNK_ERROR_REFUSED;
    std::string all = std::get<std::string>(ValueOf(*field).value) + text;
    if (const int most = field->Number("MAXLINES"); most > 0) DropOldestLines(all, most, ValueSize(*field) - 1);
    StoreValue(*field, std::move(all));
    return FNK_ERROR_OK;
}

fnk_error dad_textgetselection(const char* name, int* first, int* last) {
    Object_s* field = FindField(name);
    if (!field || !field->Is("text") || !first || !last) return FNK_ERROR_REFUSED;
    *first = ValueOf(*field).first;
    *last = ValueOf(*field).last;
    return FNK_ERROR_OK;
}

fnk_error dad_flush() {
    PumpObservers(0);
    return FNK_ERROR_OK;
}

fnk_error dau_setdlgminmaxbutton(int enabled) {
    minMaxButtons = enabled;
    return FNK_ERROR_OK;
}

void* dau_getdialoghandle(const char* dialog) {
    const Object_s* found = dialog ? FindDialog(dialog) : nullptr;
    return found ? reinterpret_cast<void*>(static_cast<intptr_t>(found->id)) : nullptr;
}
