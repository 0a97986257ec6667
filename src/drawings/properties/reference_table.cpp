/*
 * Lists reference models in a table and shows or hides what the views draw of them. Filling and
 * switching both start from partsByModel, so a row stands for the parts of its model in the views
 * at hand. Hooks fill the table when a dialog or the panel is shown, and a listener does so when
 * the view selection changes. The model id is the row key throughout, and one columns object
 * serves all dialogs.
 */
#include "drawings/properties/reference_table.h"

// The reference models that the views of a drawing show, listed where their look is set: there the user shows and hides them.

#include <algorithm>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/referencemodels/reference_columns.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/selection/selection_info.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

namespace {

constexpr char tableName[] = "tableReferenceObjects";
enum Visibility_e { SHOWN = 1, HIDDEN = 2 };

using Row_t = dia_reference_visibility_table_t;
diaReferenceColumns_c columns;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
bool isOfViews(std::string_view dialog) { return dialog == "view_dial" || dialog == "vrefobj_dial"; }

// With a view dialog and no view selected the list is empty: the table then gets no rows, and a
// visibility choice reaches nothing.
Ids_t viewsOf(const char* dialog) {  // the selected ones, or all of the drawing
    if (!isOfViews(dialog)) return plana().GetViews();
    Ids_t views;
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        if (item.type == GR_O_DRAWING_VIEWS) views.push_back(item.id);
    return views;
}

std::map<int, drSelection_t> partsByModel(const char* dialog) {  // what the views draw of each reference model
    std::map<int, drSelection_t> parts;
    // A model drawn as part 101 in one view and 102 in another ends up as one entry with both
    // parts.
    for (const int view : viewsOf(dialog))
        for (const int id : plana().GetObjectIds(GR_O_DRAWING_PART, plana().GetWorldOfView(view)))
            if (plana().GetModelObjectKind(id) == GR_K_REFERENCE) parts[plana().GetModelObject(id)].push_back({id, 0, GR_O_DRAWING_PART});
    return parts;
}

bool isHidden(const drSelected_s& part) {
    const auto object = plana().GetObjectById(part.id);
    return object && object->IsHidden(0);
}

int tableIn(const char* dialog) { return diaFindKitObject(diaFindDialogObject(dialog), tableName); }

int fill(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !tableIn(dialog)) return 0;
    diaCommonTableControl_ci table(tableName, dao_getobjectparent(tableIn(dialog)));
    columns.ShowTitles(table, dialog);
    for (const auto& [model, parts] : partsByModel(dialog)) {
        Row_t row;
        // A model without a readable row or a name gets no line, so its parts can't be switched on
        // its own row.
        if (!columns.ReadRow(model, row) || !*row.NameColumn) continue;
        // HIDDEN needs all parts hidden: with one of three still visible the row says SHOWN. The
        // list isn't empty, because partsByModel makes an entry only when it adds a part.
        row.VisibilityColumn = std::ranges::all_of(parts, isHidden) ? HIDDEN : SHOWN;
        table.InsertRow(model, 0, &row);
    }
    columns.Sort(tableName);
    return 0;
}

int fillForRow(gr_attr_dialog_t* row) { return fill(row->pDialogName); }
void selectionChanged(int type, int, int, int) {
    if (type == GR_O_DRAWING_VIEWS) fill("view_dial");
}
void fillPanel(grPanel_s& panel) {
    // The static registers the listener once, at the first showing, however often the panel is
    // shown after that.
    [[maybe_unused]] static const bool isListening = selt_add_change_listener(selectionChanged);
    fill(panel.owner);
}
// Exists for what its initialiser does; the panel step is added only if the dialog hook reports
// success.
[[maybe_unused]] const bool areHooked = grAddDialogHooks({.pDisplayCB = fillForRow}, {"gr_vreference_object_attrib"}) &&
                                        grAddPanelSteps({.show = fillPanel}, {"PanelReferenceObject"});

int grVReferenceObjectListSortCB(const char* dialog, const char*, int, int* column) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !column) return FNK_ERROR_REFUSED;
    columns.SortBy(*column, tableName);
    return 0;
}

// What was chosen for one row counts for the selected rows, too.
int grVReferenceObjectListVisibilityCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope) return 0;
    int position = -1;
    Row_t edited;
    for (const char* attribute : {"CURRENTFORMATROW", "CURRENTROW"})
        if (position == -1) dao_getattributes(tableIn(dialog), {{attribute, &position}});
    if (!diaTableGetRowAt(tableName, position, &edited)) return 0;
    std::vector<int> chosen, positions;
    diaTableGetSelection(tableName, chosen, positions);
    // The edited row may lie outside the selection: with 5 and 8 selected and 3 edited, all three
    // are switched.
    if (!std::ranges::count(chosen, edited.IdColumn)) chosen.push_back(edited.IdColumn);
    const bool isShown = edited.VisibilityColumn == SHOWN;
    for (const auto& [model, parts] : partsByModel(dialog)) {
        // Read first, so that writing the row back changes only its visibility.
        Row_t row;
        if (!std::ranges::count(chosen, model) || !diaTableGetRowSelector(tableName, model, &row)) continue;
        isShown ? plana().ShowInView(parts) : plana().HideInView(parts);
        row.VisibilityColumn = edited.VisibilityColumn;
        diaTableSetRow(tableName, model, FNK_BY_KEY, &row);
    }
    for (const int id : viewsOf(dialog))  // what it hid or leaves to be seen
        if (const auto view = plana().GetViewObject(id, 0)) view->RequestUpdate(0);
    plana().Update();
    return 0;
}

}  // namespace

DA_CALLBACK(grVReferenceObjectListSortCB);
DA_CALLBACK(grVReferenceObjectListVisibilityCB);

std::span<const da_field_t> gr_reference_table_columns() {
    const da_field_t* const first = diaReferenceColumnFields();
    // The fields end with an entry without a name, which the span leaves out.
    const da_field_t* last = first;
    while (last->name) ++last;
    return {first, last};
}
