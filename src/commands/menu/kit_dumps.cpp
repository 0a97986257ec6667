/*
 * Walks the object tree of the dialog kit and writes it as text: paths of menu entries,
 * definitions of dialogs, resources that cannot be found; a further dump lists the classes of an
 * object dialog. The walks go through forEachChild, which visits the direct children of one
 * parent, and the recursive functions call it again for each child, so a parent's line comes
 * before those beneath it. Files opened here close themselves through File_t, while the menu list
 * writes to a file that stays with its caller. Numbers become names through two tables at the end.
 */
#include "commands/menu/kit_dumps.h"

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/object/class_dump.h"
#include "fundora/text.h"
#include "os/path.h"
#include "testing/object_search.h"

namespace {

// The object under which menus, dialogs and actions are looked up.
constexpr int root = 1;

// unique_ptr does not call its deleter for null, so a file that failed to open needs no special
// care on return.
struct CloseFile_s {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using File_t = std::unique_ptr<std::FILE, CloseFile_s>;

// Objects of the kit -------------------------------------------------------------------------------------------------------------------

template <class Function_t>
void forEachChild(int parent, const char* cls, Function_t function) {
    // Each search goes on from the child found last, until 0 ends it. Objects with another parent
    // are skipped; otherwise a recursive caller could meet a nested object once for every level
    // above it.
    for (int child = kit_dao_findobject(parent, cls, nullptr, 0); child; child = kit_dao_findobject(parent, cls, nullptr, child))
        if (dao_getobjectparent(child) == parent) function(child);
}

// Starts out empty, and the callers take an empty value for an attribute that is not set.
std::string attribute(int object, const char* name) {
    std::string value;
    dao_getattributes(object, {{name, &value}});
    return value;
}
std::string nameOf(int object) {
    std::string name;
    dao_getobjectname(object, &name);
    return name;
}
std::string classOf(int object) {
    std::string cls;
    dao_getobjecttype(object, &cls);
    return cls;
}
std::string translated(const std::string& label) { return label.empty() ? label : diaGetLabelText(label.c_str()); }

std::vector<std::string> optionValues(int optionMenu, const char* name) {
    std::vector<std::string> values;
    forEachChild(optionMenu, "optionbutton", [&](int button) { values.push_back(attribute(button, name)); });
    return values;
}

// {"1", "2", "4"} becomes "1;2;4", and an empty list an empty text.
std::string joined(const std::vector<std::string>& texts) {
    std::string all;
    for (const std::string& text : texts) all += (all.empty() ? "" : ";") + text;
    return all;
}

// Menus --------------------------------------------------------------------------------------------------------------------------------

// An entry goes by the label of its action when it has none of its own.
std::string labelOfEntry(int entry) {
    if (const std::string label = attribute(entry, "LABEL"); !label.empty()) return translated(label);
    const std::string action = attribute(entry, "ACTION");
    // An entry that names no action is looked up under its own name. When no such action exists
    // either, the label is empty and listEntries writes no line for it.
    const int object = kit_dao_findobject(root, "action", (action.empty() ? nameOf(entry) : action).c_str(), 0);
    return object ? translated(attribute(object, "LABEL")) : "";
}

// The path grows with each level: "File" is written with an empty path, then its child "Open" gets
// the path "File -> " and is written as "File -> Open". An entry without a label has no line of
// its own, but its children are still visited.
void listEntries(std::FILE* file, int parent, const std::string& path) {
    forEachChild(parent, nullptr, [&](int entry) {
        const std::string cls = classOf(entry);
        // Leaves out objects of other classes together with all that lies beneath them.
        if (cls != "mainoption" && cls != "suboption" && cls != "checkoption") return;
        const std::string label = labelOfEntry(entry);
        if (!label.empty()) std::fprintf(file, "%s%s\n", path.c_str(), label.c_str());
        listEntries(file, entry, path + label + " -> ");
    });
}

// Dialogs ------------------------------------------------------------------------------------------------------------------------------

void writeWidgets(std::FILE* file, int parent) {
    // Widgets that get no line are still descended into, so that fields nested in them are found.
    forEachChild(parent, nullptr, [&](int widget) {
        const std::string cls = classOf(widget), member = attribute(widget, "MEMBER"), type = attribute(widget, "TYPE");
        if (!member.empty() && (cls == "checkbutton" || cls == "text" || cls == "optionmenu")) {
            // What does not apply to a class stays an empty column, which keeps the later columns
            // in place. A text field "name" of type char and length 20, called w_name and labelled
            // "Name", without a format callback, gives "WIDGET name,char,20,text,,,,w_name #
            // Name".
            const std::string length = cls == "text" && type == "char" ? attribute(widget, "LENGTH") : "";
            const std::string values = cls == "optionmenu" ? joined(optionValues(widget, "VALUEINT")) : "";
            const std::string label = translated(attribute(widget, "LABEL"));
            std::fprintf(file, "WIDGET %s,%s,%s,%s,%s,%s,%s,%s%s\n", member.c_str(), type.c_str(), length.c_str(), cls.c_str(),
                         values.c_str(), "", attribute(widget, "FORMATCALLBACK").c_str(), nameOf(widget).c_str(),
                         label.empty() ? "" : (" # " + label).c_str());
        }
        writeWidgets(file, widget);
    });
}

// What a widget lacks: its bitmap, or the translation of its label.
std::string missingResource(int widget) {
    // A bitmap takes precedence: the label of a widget that has one is not examined.
    if (const std::string bitmap = attribute(widget, "BITMAP"); !bitmap.empty())
        return dau_loadbitmap(bitmap.c_str(), nullptr) ? "" : "bitmap:" + bitmap + " (bitmap not found)";
    const std::string label = attribute(widget, "LABEL");
    // A label that comes back unchanged counts as untranslated. An empty one and "UNDEF" have
    // nothing to translate.
    return label.empty() || label == "UNDEF" || translated(label) != label ? "" : "label:" + label + " (translation not found)";
}

void checkResources(std::FILE* file, const std::string& dialog, int parent) {
    // The buttons of an option menu are reported together with the name of their menu. This is
    // found out from the parent on each level, so it holds for direct children only.
    const bool isOptionMenu = classOf(parent) == "optionmenu";
    const std::string menu = isOptionMenu ? " optionmenu:" + nameOf(parent) : "";
    forEachChild(parent, nullptr, [&](int widget) {
        if (const std::string missing = missingResource(widget); !missing.empty())
            std::fprintf(file, "dialog:%s%s name:%s type:%s %s\n", dialog.c_str(), menu.c_str(), nameOf(widget).c_str(),
                         classOf(widget).c_str(), missing.c_str());
        checkResources(file, dialog, widget);
    });
}

// The lower bound is tested first and the size is cast to int, so a negative index cannot turn
// into a large unsigned one. Numbers outside the table stay readable: 6 in a table of six names
// gives "UNKNOWN_6".
std::string nameAt(std::span<const char* const> names, int index) {
    return index >= 0 && index < static_cast<int>(names.size()) ? names[index] : tools::FormatText("UNKNOWN_%d", index);
}

}  // namespace

void acmd_test_list_menu_items(std::FILE* file) {
    const std::string line(65, '-');
    forEachChild(root, "menu", [&](int menu) {
        // A menu without a name gets no heading, yet its entries are listed.
        if (const std::string name = nameOf(menu); !name.empty())
            std::fprintf(file, "%s\n%s\n%s\n", line.c_str(), name.c_str(), line.c_str());
        listEntries(file, menu, "");
    });
}

void acmd_test_dump_dialog_defs() {
    forEachChild(root, "dialog", [&](int dialog) {
        const std::string name = nameOf(dialog);
        std::printf("Found dialog: %s\n", name.c_str());
        const File_t file(os::Fopen(name + ".adef", "w"));
        // Leaves this dialog only; the walk goes on with the next one.
        if (!file) return;
        std::fprintf(file.get(), "BEGIN_DIALOG\nNAME %s\nTITLE %s\nSTRUCT %s\nPARENT %s\n\n", name.c_str(),
                     translated(attribute(dialog, "TITLE")).c_str(), attribute(dialog, "STRUCT").c_str(),
                     attribute(dialog, "PARENT").c_str());
        writeWidgets(file.get(), dialog);
        std::fprintf(file.get(), "END_DIALOG\n");
    });
}

void acmd_test_find_missing_resources(const char* path) {
    const File_t file(os::Fopen(path, "w"));
    if (file) forEachChild(root, "dialog", [&](int dialog) { checkResources(file.get(), nameOf(dialog), dialog); });
}

void acmd_test_dump_class_objects(const char* dialog, const char* path) {
    const File_t file(os::Fopen(path, "w"));
    if (!file) return;
    // Inputs are written as kind:type and joined by semicolons, so that they fill a single column
    // however many there are.
    for (const od_class_info_t& info : od_list_classes(dialog)) {
        std::vector<std::string> inputs;
        for (const auto& [kind, type] : info.inputs) inputs.push_back(acmd_macro_input_kind_name(kind) + ':' + qztGetObjectTypeName(type));
        std::fprintf(file.get(), "%s,%d,\"%s\",%s,%d,%s,\"%s\",\"%s\"\n", info.name.c_str(), info.number, info.component.c_str(),
                     acmd_joint_input_type_name(info.inputType).c_str(), info.repeatCount, joined(inputs).c_str(), info.dialog.c_str(),
                     info.attributeFile.c_str());
    }
}

std::string acmd_macro_input_kind_name(int kind) {
    // The position in the table is the number, here 0 to 15, so a name inserted in between would
    // shift all that follow. -1 lies outside the table and is handled before the lookup.
    static constexpr const char* names[] = {"NOTHING",      "ONE_POINT", "TWO_POINTS",      "POLYGON",       "OBJECT",  "OBJECT_SEQUENCE",
                                            "N_POINTS",     "1STPLANE",  "2NDPLANE",        "3RDPLANE",      "FITTING", "POSITION_POINT",
                                            "THREE_POINTS", "ERROR",     "REFERENCE_POINT", "CREATE_NO_PICK"};
    return kind == -1 ? "NULL_COMMAND" : nameAt(names, kind);
}

std::string acmd_joint_input_type_name(int type) {
    // Found by position as well, 0 to 5; -1 has no name of its own here and gives "UNKNOWN_-1".
    static constexpr const char* names[] = {"NONE",         "JOINT_ONE_SEC", "JOINT_MANY_SECS",
                                            "JOINT_DETAIL", "SEAM_DETAIL",   "DETAIL_WITHOUT_POINT"};
    return nameAt(names, type);
}
