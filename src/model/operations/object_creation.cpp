/*
 * Gives objects the values of a dialog that is looked up by their kind in small tables. In one
 * function the record's type decides, helped by a dialog name for parts; in the other it is the
 * selection type.
 */
#include "model/operations/object_creation.h"

#include <algorithm>
#include <string_view>

#include "corpa/records/types.h"
#include "dialogs/object/object_dialogs.h"
#include "fundora/log.h"

int ApplyCreationDialog(model::store::Record_s& object, const std::string& dialog) {
    constexpr std::string_view ofParts[] = {
        "part",          "beam",          "beamortho",       "column",      "twinprofile",   "contourplate",
        "foldedplate",   "concrete_beam", "concrete_column", "pad_footing", "strip_footing", "concrete_panel",
        "concrete_slab", "item",          "concrete_item"};
    constexpr std::pair<int, const char*> others[] = {{DB_SURFACING, "surfacing"}, {DB_SCREW, "bolt"}, {DB_WELDING, "welding"}};
    const char* own = nullptr;
    // A part with a name outside the list falls back to "part"; "pad_footing" stays as it is. For
    // other types the name passed in has no effect.
    if (object.type == DB_PART) own = std::ranges::count(ofParts, std::string_view(dialog)) ? dialog.c_str() : "part";
    for (const auto& [type, ofType] : others)
        if (object.type == type) own = ofType;
    return qzAssert(own, "Unknown object type") && od_read_dialog_record(object.id, own);
}

void ApplyCommonObjectDialog(int id, int selectionType) {
    constexpr std::pair<int, const char*> dialogs[] = {{88, "reference"}, {87, "rebar"}, {92, "grid_plane"}, {96, "surfacing"}};
    // A selection type outside the table reads nothing.
    for (const auto& [type, dialog] : dialogs)
        if (type == selectionType) od_read_dialog_record(id, dialog);
}
