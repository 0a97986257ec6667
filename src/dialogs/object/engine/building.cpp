/*
 * Turns the attributes of the current dialog object into kit objects: boards for its rows and tab
 * pages, then the controls on them. od_build_object_kit_dialog makes a whole dialog,
 * od_build_object_pages_into fills a container of the caller, and both end in buildFields, which
 * finds the board of a field by its tab number. Definitions measure in units of their own, which
 * across and down scale to pixels, while pictures and some fixed sizes are in pixels from the
 * start. Handles and some sizes are written back into the attributes, so building changes the
 * current object.
 */
#include "dialogs/object/engine/building.h"

#include <algorithm>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/process/appl_resources.h"
#include "components/master/applications.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/records.h"
#include "fundora/directory.h"

namespace {

using Boards_t = std::map<int, int>;  // of the kit, by tab number

// 27 units make 20 pixels and the division drops the fraction: 100 units give 2000 / 27 = 74. A
// value already in pixels must not pass through here, or it shrinks again.
int across(int units) { return units * 20 / 27; }
// 6 units make 5 pixels: 28 units give 140 / 6 = 23.
int down(int units) { return units * 5 / 6; }

std::string bitmapOf(const std::string& label) {  // empty: it is a text
    // find answers npos, the largest size_t, for a missing ending, so the minimum picks the one
    // that is there. "arrow.xbm" gives "arrow".
    const size_t ending = std::min(label.find(".xbm"), label.find(".bmp"));
    return ending == label.npos ? "" : label.substr(0, ending);
}

// --- Pages

int addBoard(int parent, const std::string& name, int width, int height) {
    return dao_createobject(parent, "bulletinboard", name.c_str(), 4, {{"WIDTH", width}, {"HEIGHT", height}});
}

int addRow(int parent, const std::string& suffix, int width, int height) {
    return addBoard(dao_createobject(parent, "row", ("row" + suffix).c_str(), 4, {}), "bulletinboard" + suffix, width, height);
}

Boards_t buildPages(int parent) {
    const std::vector<od_attribute_s*> all = od_attributes();
    const auto isUsed = [&](int row) { return std::ranges::count(all, row, &od_attribute_s::tab); };
    // The map puts the tabs in the order of their numbers, whatever the order of the definitions,
    // and emplace keeps the first of two pages with the same number.
    std::map<int, const od_attribute_s*> pages;
    for (const od_attribute_s* page : all)
        if (page->value_type == OD_TAB_PAGE && page->tab > 0 && page->tab < 1000 && od_count_tab_fields(1, page->tab))
            pages.emplace(page->tab, page);

    // The first row above spans all fields of sub-dialog 1, so its width comes in units and is
    // scaled; the 370, 33 and 25 below are pixels already.
    int width = 0;
    od_sub_dialog_extent(1, &width, nullptr);
    Boards_t boards;
    if (isUsed(OD_ROW_ABOVE)) boards[OD_ROW_ABOVE] = addRow(parent, "_1", across(width), 33);
    if (isUsed(OD_SECOND_ROW_ABOVE)) boards[OD_SECOND_ROW_ABOVE] = addRow(parent, "_2", 370, 33);
    if (!pages.empty()) {
        const int window = dao_createobject(dao_createobject(parent, "row", "row_tab", 4, {}), "tabbedwindow", "tw", 4, {});
        for (int count = 0; const auto& [tab, page] : pages) {
            // The board inside the item is named by its position, but filed under its tab number:
            // tabs 3 and 7 get boards "1" and "2" under the keys 3 and 7.
            const int item = dao_createobject(window, "tabbeditem", page->name.c_str(), 4, {{"LABEL", page->label}});
            boards[tab] = addBoard(item, std::to_string(++count), across(page->width), down(page->height));
        }
    }
    if (isUsed(OD_ROW_BELOW)) boards[OD_ROW_BELOW] = addRow(parent, "_3", 370, 25);
    return boards;
}

// --- Fields

int addControl(int board, const char* kind, const od_attribute_s& field, std::initializer_list<da_attr> attributes) {
    const int control = dao_createobject(board, kind, field.name.c_str(), 4,
                                         {{"X", across(field.x)},
                                          {"Y", down(field.y)},
                                          {"WIDTH", across(field.width)},
                                          {"HEIGHT", down(field.height)},
                                          {"FONT", "SMALLVARIABLE"}});
    // The caller's attributes are set after the common ones and so replace them, which addMenu
    // needs for its own Y and HEIGHT.
    kit_dao_setattributes(control, attributes);
    return control;
}

// Makes a label that stands alone, or the prompt of another field. A prompt begins labelWidth
// units left of its field and adds "_lb" to the name, so that it differs from the name of the
// control.
int addPrompt(int board, od_attribute_s& field) {
    const bool standsAlone = field.value_type == OD_LABEL;
    const std::string name = standsAlone ? field.name : field.name + "_lb", bitmap = bitmapOf(field.label);
    const int label =
        dao_createobject(board, "textlabel", name.c_str(), 4, {{"X", across(field.x - (standsAlone ? 0 : field.labelWidth))}});
    if (bitmap.empty()) {
        // The 24 units taken off leave room for the toggle that buildField puts before the field.
        // With x 200 and labelWidth 150 the prompt starts at across(50) = 37 and is across(126) =
        // 93 wide, so it ends at 130, just where the toggle starts: across(176) = 130.
        const int width = across(standsAlone ? field.width : field.labelWidth - 24);
        kit_dao_setattributes(
            label,
            {{"LABEL", field.label}, {"ALIGNX", "LEFT"}, {"Y", 2 + down(field.y)}, {"WIDTH", width}, {"HEIGHT", down(field.height) - 2}});
    } else {
        dau_loadbitmap(bitmap.c_str(), bitmap.find("_line") == bitmap.npos ? "dialog" : "frame");
        // The size of the picture in pixels, with 5 added, replaces the field's own, which is why
        // the next call passes it on unscaled. If the picture can't be measured, the old numbers
        // stay.
        od_bitmap_size(bitmap, &field.width, &field.height, true);
        kit_dao_setattributes(label, {{"BITMAP", bitmap}, {"Y", down(field.y)}, {"WIDTH", field.width}, {"HEIGHT", field.height}});
    }
    return label;
}

int addText(int board, const od_attribute_s& field, da_handler_t onChange) {
    const bool isText = field.value_type == OD_STRING;
    // Numbers are typed into a char field too, with 20 as its length; only strings bring their own
    // length and callback parameter.
    const int text = addControl(board, "text", field,
                                {{"TYPE", "char"},
                                 {"LENGTH", isText ? field.textLength : 20},
                                 {"PCALLBACK", onChange},
                                 {"CALLBACKPARAMETER", isText ? field.fieldCallback.parameter : ""}});
    // Counts on the date units standing together in the enumeration: a unit inserted between these
    // two would get the date picker as well.
    if (field.value_type == OD_INTEGER && field.unitKind >= OD_UNIT_DATE && field.unitKind <= OD_UNIT_DATE_TIME_MIN)
        kit_dao_setattributes(text, {{"DATEPICKER", "TRUE"}});
    if (const auto& [function, parameter] = field.formatCallback; function)
        kit_dao_setattributes(text, {{"PFORMATCALLBACK", function}, {"FORMATCALLBACKPARAMETER", parameter}});
    return text;
}

// Shows the label as a picture if it names one, otherwise as text. The category matters only for
// loading the picture.
void setFace(int object, const std::string& label, const char* category) {
    const std::string bitmap = bitmapOf(label);
    if (!bitmap.empty()) dau_loadbitmap(bitmap.c_str(), category);
    kit_dao_setattributes(object, {{bitmap.empty() ? "LABEL" : "BITMAP", bitmap.empty() ? label : bitmap}});
}

int addMenu(int board, od_attribute_s& field, da_handler_t onChange) {
    int pictureHeight = 0;
    // The picture of the first option sets the height for the whole menu: 32 pixels give 40, while
    // 16 would give 24 and are raised to 28. Without a picture the height stays 0 and the result
    // is 28 again.
    if (!field.options.empty()) od_bitmap_size(bitmapOf(field.options[0].label), nullptr, &pictureHeight, false);
    field.height = std::max(28, pictureHeight + 8);
    // field.height is in pixels by now, so HEIGHT is given again here to replace the value that
    // addControl has scaled.
    const int menu = addControl(board, "optionmenu", field,
                                {{"TYPE", field.value_type == OD_OPTION ? "int" : "char"},
                                 {"LENGTH", 128},
                                 {"Y", down(field.y) - 2},
                                 {"HEIGHT", field.height},
                                 {"PCALLBACK", onChange},
                                 {"CALLBACKPARAMETER", field.fieldCallback.parameter}});
    for (int index = 0; const od_option_s& option : field.options) {
        const std::string name = "omb_" + field.name + '_' + std::to_string(index);
        const da_attr value =
            field.value_type == OD_STRING_OPTION ? da_attr{"VALUESTRING", option.text} : da_attr{"VALUEINT", option.value};
        setFace(dao_createobject(menu, "optionbutton", name.c_str(), 4, {value}), option.label, "optionbutton");
        // DEFAULT refers to a button by name, so it is set after that button has been made. A
        // defaultOption outside the list leaves the menu without one.
        if (index++ == field.defaultOption) kit_dao_setattributes(menu, {{"DEFAULT", name}});
    }
    return menu;
}

int addButton(int board, const od_attribute_s& field) {
    const auto& [function, parameter] = field.fieldCallback;
    const int button =
        addControl(board, "pushbutton", field, {{"CLASS", "USER"}, {"PCALLBACK", function}, {"CALLBACKPARAMETER", parameter}});
    setFace(button, field.label, "dialog");
    return button;
}

void buildField(int board, od_attribute_s& field, da_handler_t onChange) {
    const od_value_type_e type = field.value_type;
    if (type == OD_TAB_PAGE) return;
    // A push button carries its label on its own face and gets no prompt. For a plain label this
    // handle stays; the other kinds replace it with that of their control below.
    if (type != OD_PUSHBUTTON && !field.label.empty()) field.kitObject = addPrompt(board, field);
    if (type == OD_INTEGER || type == OD_FLOAT || type == OD_STRING) field.kitObject = addText(board, field, onChange);
    if (od_is_menu_type(type)) field.kitObject = addMenu(board, field, onChange);
    if (type == OD_PUSHBUTTON) field.kitObject = addButton(board, field);
    if (type == OD_TOGGLE)  // its prompt says it already, and there is no room beside the box
        field.kitObject =
            addControl(board, "checkbutton", field, {{"LABEL", ""}, {"TYPE", "int"}, {"PCALLBACK", onChange}, {"CALLBACKPARAMETER", ""}});
    // The box goes into the 24 units that addPrompt keeps free before the field, moved by toggleDx
    // and toggleDy. Its 17 by 20 are pixels and aren't scaled.
    if (field.OwnsToggle())
        field.kitObject = dao_createobject(board, "checkbutton", field.toggleName.c_str(), 4,
                                           {{"LABEL", ""},
                                            {"TYPE", "int"},
                                            {"X", across(field.x - 24 + field.toggleDx)},
                                            {"Y", down(field.y + field.toggleDy)},
                                            {"WIDTH", 17},
                                            {"HEIGHT", 20},
                                            {"FONT", "SMALLVARIABLE"}});
}

void buildFields(int subDialog, const Boards_t& boards, da_handler_t onChange) {
    // Has to live through the whole loop, because the pictures are loaded while the fields are
    // being built.
    const odResourceScope_c pictures;
    // A field whose tab has no board is passed over silently, for example one on a page that
    // buildPages left out because its number is 1000.
    for (od_attribute_s* field : od_attributes(subDialog))
        if (const auto board = boards.find(field->tab); board != boards.end()) buildField(board->second, *field, onChange);
}

// A name that already contains a slash or backslash counts as a path and is returned unchanged.
std::string inFolder(const std::string& folder, const std::string& name) {
    if (name.find_first_of("/\\") != name.npos) return name;
    return folder + (folder.ends_with('/') || folder.ends_with('\\') ? "" : "/") + name;
}

}  // namespace

int od_build_object_kit_dialog(const std::string& name, int subDialog) {
    od_object_s* object = od_current_object();
    // Comes before the test for a current object, so an existing dialog is reported with 1 even
    // when no object is current.
    if (od_created_kit_dialog(name) > 0) return 1;
    if (!object) return 0;
    // The dialog is 20 units larger than the fields reach: a right edge at 250 gives across(270) =
    // 200 pixels.
    int width = 0, height = 0;
    od_sub_dialog_extent(subDialog, &width, &height);
    const int dialog = dao_createobject(1, "dialog", name.c_str(), 4,
                                        {{"TITLE", "Title"},
                                         {"PARENT", "main_frame"},
                                         {"X", 111},
                                         {"Y", 166},
                                         {"WIDTH", across(width + 20)},
                                         {"HEIGHT", down(height + 20)}});
    if (!dialog) return 0;
    // The default topic is stored in the object itself, so the help button finds it later. Under
    // other names the text stays empty and no HELPURL is set.
    if (object->helpText.empty())
        object->helpText = name == "pour_object_1" ? "mod_pour_objects" : name == "pour_break_1" ? "mod_pour_breaks" : "";
    if (!object->helpText.empty()) kit_dao_setattributes(dialog, {{"HELPURL", object->helpText}});

    const int container = dao_createobject(dialog, "maincontainer", "main_container", 4, {});
    const Boards_t boards =
        subDialog == 1
            ? buildPages(container)
            : Boards_t{{subDialog == 2 ? OD_BOLT_BOARD : OD_WELD_BOARD, addRow(container, "", across(width + 15), down(height + 15))}};
    buildFields(subDialog, boards, da_bind<od_field_changed_cb>);
    object->kitHandle = dialog;
    od_remember_kit_dialog(name, dialog);
    return 1;
}

// Makes no dialog and remembers no name; the caller's container becomes the object's kitHandle,
// and changes are reported to the caller's handler.
void od_build_object_pages_into(int container, da_handler_t onChange) {
    if (!od_current_object()) return;
    buildFields(1, buildPages(container), onChange);
    od_current_object()->kitHandle = container;
}

int od_sub_dialog_extent(int subDialog, int* width, int* height) {
    int right = 0, bottom = 0;
    for (const od_attribute_s* field : od_attributes(subDialog)) {
        // Such a label holds pixels, so it is turned back into units before it is compared: 100
        // pixels across become 135 units, and across(135) is 100 again; 50 down become 60.
        const bool isInPixels = field->value_type == OD_LABEL && field->label.find(".xbm") != std::string::npos;
        right = std::max(right, field->x + (isInPixels ? field->width * 27 / 20 : field->width));
        bottom = std::max(bottom, field->y + (isInPixels ? field->height * 6 / 5 : field->height));
    }
    if (width) *width = right;
    if (height) *height = bottom;
    // Asks about the whole object, not the sub-dialog: the answer can be 1 while the sub-dialog
    // has no fields and both edges are 0.
    return od_current_object() && !od_current_object()->attributes.empty();
}

bool od_bitmap_size(const std::string& name, int* width, int* height, bool withMargin) {
    int pixelsAcross = 0, pixelsDown = 0;
    const int bitmap = dau_loadbitmap(name.c_str(), "dialog");  // from the resource libraries, or the folders of FNK_BMPPATH
    // On failure the outputs aren't touched, so callers set them beforehand, as addMenu does with
    // its 0.
    if (!bitmap || dao_getattributes(bitmap, {{"WIDTH", &pixelsAcross}, {"HEIGHT", &pixelsDown}}) != FNK_ERROR_OK) return false;
    if (width) *width = pixelsAcross + (withMargin ? 5 : 0);
    if (height) *height = pixelsDown + (withMargin ? 5 : 0);
    return true;
}

odResourceScope_c::odResourceScope_c() {
    const od_object_s* object = od_current_object();
    // Other object dialogs use no application pictures. A current object must have its
    // objectDialog set, as it is read without a test.
    if (!object || (object->objectDialog->name != "joint" && object->objectDialog->name != "macro")) return;
    std::string program;
    if (!jntmGetApplicationName(object->number, program)) return;
    const std::string library = inFolder(optOptions_c::Get().GetString("QZ_APPLICATIONS"), program + "_resources");
    // With "C:/apps" as the folder and "stair" as the program, the folder
    // "C:/apps/stair_resources" must exist before "C:/apps/stair_resources.dll" is tried.
    if (tool_exist_directory(library)) isSet = grSetResourceDLL((library + ".dll").c_str());  // it need not have one
}

odResourceScope_c::~odResourceScope_c() {
    // Resets only what this scope has set itself; after an early return or a failed load there is
    // nothing to undo.
    if (isSet) grResetResourceDLL();
}
