/*
 * Both scopes change state that the whole program shares, and put it back when they end. One keeps
 * the stored attributes of a drawing dialog, with its filters and object-level settings, and loads
 * those of a named file in their place. The other keeps the list of selected objects and selects
 * them again. Nested scopes for one dialog must end in reverse order, as each writes back what it
 * found.
 */
#include "drawings/production/setting_scope.h"

#include <cstring>

#include "base/attributes/attribute_files.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/production/classifier_use.h"
#include "drawings/production/drawing_filters.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

// --- Settings

struct grSettingScope_c::Kept_s {
    // Not owned; the destructor writes back through it.
    gr_attr_dialog_t* row;
    std::vector<char> set;
    bool hasBeside;  // filters and object-level settings
    gratRows_t objectSettings;
    // Indexed by GRAT_PART and GRAT_NEIGHBOR_PART, which must therefore be 0 and 1.
    gratFilterTexts_s filters[2];
};

bool grIsSetting(const char* dialog, const std::string& name) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    return row && !name.empty() &&
           (name == "standard" || !FindAttributeFileInFolders(SanitizeAttributeFileName(row->pFileExtension, name)).empty());
}

grSettingScope_c::grSettingScope_c(const char* dialog, const grSettingName_t& name) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    // With an unknown dialog kept stays null, and the destructor has nothing to do.
    if (!row) return;
    char* set = static_cast<char*>(row->pStoredAttributes);
    const bool hasBeside = std::string_view(dialog) != "mdraw_dial";
    // Copied before anything below changes the set. It is a copy of bytes, so the attributes must
    // be plain data.
    kept.reset(new Kept_s{row, {set, set + row->AttributesSize}, hasBeside, {}, {}});
    if (hasBeside) {
        gratClassifierDialogData_c& data = gratGetClassifierDialogDataByName(dialog);
        kept->objectSettings = data.GetAppliedRows();
        for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART})
            kept->filters[partType] = gratFilterTexts(gratFilterTypeOfDrawingDialog(dialog, partType));
        // The first call gives the old value and turns it off, the second sets it back: together
        // they only read it.
        const bool hasDefaults = drawings::Drawings_i::Get()->ExchangeDefaultClassifiers(false);
        drawings::Drawings_i::Get()->ExchangeDefaultClassifiers(hasDefaults);
        gratSetDefaultsForNextDrawings(!hasDefaults ? "" : name.empty() ? "standard" : name);
        if (!name.empty()) {
            gratLoadAppliedClassifier(name, row->pFileExtension, data);
            for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART}) {
                const int type = gratFilterTypeOfDrawingDialog(dialog, partType);
                gratFilterTexts(type).applied = gratReadFilterOfSetting(type, name + row->pFileExtension);
            }
        }
    }
    // Must come before the load, or it would overwrite what the file sets.
    if (name == "standard") gr_begin_dialog_set(*row, set);  // what its file leaves out is as delivered
    // For an empty name the attributes stay, but they are still restored at the end.
    if (!name.empty()) LoadAttributeFileInto(dialog, set, name.c_str());
}

grSettingScope_c::~grSettingScope_c() {
    if (!kept) return;
    std::memcpy(kept->row->pStoredAttributes, kept->set.data(), kept->set.size());
    if (!kept->hasBeside) return;
    const char* dialog = kept->row->pDialogName;
    gratSetDefaultsForNextDrawings("");
    gratGetClassifierDialogDataByName(dialog).SetAppliedRows(std::move(kept->objectSettings));
    for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART})
        gratFilterTexts(gratFilterTypeOfDrawingDialog(dialog, partType)) = kept->filters[partType];
}

// --- The selection

grSelectionScope_c::grSelectionScope_c() {
    const int cursor = selt_open_select_cursor();
    for (drSelected_s row; selt_fetch_row(cursor, &row.id, &row.sub, &row.type);) before.push_back(row);
    sel_close_cursor(cursor);
}

grSelectionScope_c::~grSelectionScope_c() {
    // Without this, what was selected during the scope would stay selected beside the old objects.
    selt_unselect_all();
    selt_add_list(before, true);
}
