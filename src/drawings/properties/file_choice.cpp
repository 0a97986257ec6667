// What the dialogs of files and links in a drawing offer: files on the disk, and the drawings of the model.

#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_fields.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/production/drawing_list.h"

namespace {

constexpr char nameField[] = "identifier", drawingsMenu[] = "drawings_menu";

// Ticks the box only when the name was set. Null or an empty choice leaves both fields as they
// are, and the answer is 0 either way.
int take(const char* chosen) {
    if (chosen && *chosen && diaFieldSetString(nameField, chosen)) diaFieldSetInt("identifier_en", 1);
    return 0;
}

int grBrowseFileCB(const char* dialog, const char* button, const char* types) {
    const diaCurrentDialogScope_c scope{dialog};
    return diaBrowseFile(button, (std::string(nameField) + ",,albl_File,," + (types ? types : "")).c_str(), nullptr, take);
}

int grChooseLinkedDrawingCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    char key[256] = "";
    return diaGetFieldValue(drawingsMenu, key) ? take(key) : 0;
}

int offerDrawings(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    gr_drawing_list_t drawings;
    gr_get_all_drawings(drawings);
    std::vector<std::string> texts;
    // All texts are in place before labels takes their pointers, because a growing vector could
    // move them.
    for (const gr_drawing_list_table_t& drawing : drawings) texts.push_back(drawing.key + std::string("  ") + drawing.name);
    // The blank first entry stands for no choice, as take ignores "". It shifts the rest by one:
    // drawing 0 is entry 1.
    std::vector<const char*> labels{""}, values{""};
    for (size_t i = 0; i < texts.size(); ++i) {
        labels.push_back(texts[i].c_str());
        values.push_back(drawings[i].key);
    }
    diaSetOptionMenuStrings(drawingsMenu, labels.data(), values.data(), static_cast<int>(labels.size()));
    return 1;
}

// The hook is added as a side effect of setting up this constant, and for this one dialog.
const bool isHooked = grAddDialogHooks({.pDisplayCB = offerDrawings}, {"link_drawing_dial"});

}  // namespace

DA_CALLBACK(grBrowseFileCB);
DA_CALLBACK(grChooseLinkedDrawingCB);
