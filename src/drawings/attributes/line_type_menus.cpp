/*
 * Fills the menus of line types and arrows by walking through a dialog and picking option menus by
 * the ending of their names. The value behind a line type is a number: 0 for none, 1 to 7 for
 * those built in, and its own id for one from the collection. Arrow values are translated in a
 * separate pass, which does nothing if no arrow types are listed.
 */
#include "drawings/attributes/line_type_menus.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "drawings/attributes/arrow_types.h"
#include "plana/classes/values.h"

namespace {

bool isOfLineTypes(const std::string& field) {
    // This has to be asked first, because "leader_line_type" ends in "line_type" too.
    if (field.ends_with("leader_line_type")) return false;  // of marks: how many there are
    return field.ends_with("linetype") || field.ends_with("line_type") || field.ends_with("LineType") || field.ends_with("Linetype");
}

void fill(const std::string& field, bool hasNone) {
    std::vector<std::string> names;
    std::vector<int> types;
    for (const char* label :
         {"albl_Solid", "albl_Dashed", "albl_Long_dashes", "albl_Dash_dot", "albl_Dotted", "albl_Short_dashes", "albl_Dashes_far_apart"}) {
        names.push_back(diaGetLabelText(label));
        // The number comes from the position: solid is 1, dashed 2, dashes far apart 7. Another
        // order of the labels would change what stored numbers mean.
        types.push_back(int(types.size()) + 1);
    }
    if (hasNone) {
        names.insert(names.begin(), diaGetLabelText("albl_None"));
        types.insert(types.begin(), 0);
    }
    // Records with id 0 or an id that is already in the menu are passed over. One with id 3
    // doesn't replace the long dashes, and of two with the same id the first stays.
    for (const drLineType_s& type : expLineTypeCollection_c::GetInstance()->Records())
        if (type.id && !std::ranges::count(types, type.id)) {
            names.push_back(type.name);
            types.push_back(type.id);
        }
    // Taken only when the names are complete, since adding another could move the strings and
    // leave these pointers dangling.
    std::vector<const char*> labels;
    for (const std::string& name : names) labels.push_back(name.c_str());
    diaSetOptionMenuInts(field.c_str(), labels.data(), types.data(), int(types.size()));
}

bool isOfArrows(const std::string& field) {
    return field.ends_with("arrow_type") || field.ends_with("ArrowType") || field.ends_with("arrow_shape");
}

template <class Visitor>
void visitMenus(int object, const Visitor& visit) {
    for (int child = kit_dao_findobject(object, nullptr, nullptr, 3); child; child = kit_dao_findobject(object, nullptr, nullptr, child)) {
        std::string type, name;
        dao_getobjecttype(child, &type);
        dao_getobjectname(child, &name);
        if (type == "optionmenu")
            visit(child, name);
        else if (type != "table")
            visitMenus(child, visit);
    }
}

}  // namespace

void FillLineTypeOptionMenus(int dialog) {
    visitMenus(dialog, [](int menu, const std::string& name) {
        // Whether there is a "none" is read from the menu's own buttons before fill gives it new
        // entries.
        if (isOfLineTypes(name)) fill(name, kit_dao_findobject(menu, "optionbutton", "none", 3) != 0);
        if (isOfArrows(name)) FillArrowTypeOptionMenu(name.c_str());
    });
}

void TranslateArrowTypeFields(int dialog) {
    if (GetArrowTypeLists().listed.empty()) return;
    visitMenus(dialog, [](int, const std::string& name) {
        if (isOfArrows(name)) TranslateArrowTypeField(name.c_str());
    });
}
