/*
 * Holds one list of representation rows for the whole program and works out from it the colour and
 * transparency of an object. Rows are tried from first to last, and an object may meet several of
 * them before both answers are settled. The list is replaced in one place,
 * diaSetAppliedRepresentation, which also drops the answers and materials that came from the
 * former rows. Further functions tell whether some kind of change could matter to the present
 * rows, or pass commands on to the representation dialog while it is open.
 */
#include "groups/applied_representation.h"

#include <algorithm>
#include <filesystem>

#include "base/model_library.h"
#include "dialogs/framework/dialog_manager.h"
#include "groups/object_colors.h"
#include "groups/representation/representation_files.h"
#include "view/dgl/temporary_materials.h"
#include "view/drawers/representation_cache.h"
#include "view/selection/filters/filter_classes.h"

namespace {

using Row = dia_object_representation_table_t;

diaRepresentationRows_t applied;
std::string appliedName;

// Null means that there is no filter to test against; callers check for it, so such a row matches
// no object.
selPresentationFilter_c* filterOf(const Row& row) { return row.HasGroup() ? sel_get_presentation_filter(row.group) : nullptr; }

bool anyFilter(auto holds) {
    return std::ranges::any_of(applied, [&](const Row& row) { return filterOf(row) && holds(*filterOf(row)); });
}

bool isReferenceObject(int id) {
    const int type = models().dbGetObjectType(id);
    return type == DB_FOREIGN_OBJECT || type == DB_REFERENCE_MODEL_OBJECT || type == DB_EXTERNAL_OBJECT;
}

// What one more row of its groups means for an object. Each answers whether that is decided now.

bool takeColour(int id, int objectClass, const Row& row, bool wasDecided, diaRepresentationEntry_t& entry) {
    // This case and the next stand before the test of wasDecided. While the search goes on for the
    // transparency, a later matching row can therefore still replace a settled colour or open it
    // again.
    if (diaIsCustomColor(row.colour)) {
        entry.colour = 0;
        entry.red = row.red;
        entry.green = row.green;
        entry.blue = row.blue;
        return true;
    }
    // Answers false so that later rows get their turn; if none of them decides, the object stays
    // as it is.
    if (row.colour == diaColorAsIs) {
        entry.colour = diaColorAsIs;
        entry.red = entry.green = entry.blue = 0;
        return false;
    }
    if (wasDecided) return true;
    if (row.colour >= 0) {
        entry.colour = row.colour;
        return true;
    }
    const diaAutomaticColor_s automatic = diaComputeAutomaticColor(id, objectClass, row, isReferenceObject(id));
    entry.colour = automatic.index;
    entry.auxiliary = automatic.kind;
    return true;
}

bool takeTransparency(int id, const Row& row, bool wasDecided, diaRepresentationEntry_t& entry) {
    // As-is settles the matter for reference objects, but for others a later row may still give a
    // value.
    if (row.transparency == diaTransparencyAsIs) {
        entry.transparency = diaTransparencyAsIs;
        return isReferenceObject(id);
    }
    if (!wasDecided) entry.transparency = row.transparency;
    return true;
}

bool isDialogOpen() { return diaGetDialogManager() && diaGetDialogManager()->IsDialogOpen(diaRepresentationDialog); }
bool send(const char* command) { return isDialogOpen() && diaGetDialogManager()->SendCommand(diaRepresentationDialog, command); }
bool send(const char* command, const char* value) {
    return isDialogOpen() && value && diaGetDialogManager()->SendCommandValue(diaRepresentationDialog, command, value);
}

}  // namespace

// The entry is written only when a row matches. Suppose row 1 matches with the plain colour 5 and
// as-is transparency, and row 2 with colour 7 and transparency 50: an ordinary object ends with
// colour 5, transparency 50 and the group of row 2, the last match visited.
bool diaGetObjectRepresentation(int id, int objectClass, diaRepresentationEntry_t& entry) {
    selObjectCache_t properties;
    bool isMet = false, hasColour = false, hasTransparency = false;
    for (size_t i = 0; i < applied.size() && !(hasColour && hasTransparency); ++i) {
        selPresentationFilter_c* filter = filterOf(applied[i]);
        if (!filter || !filter->PassesFilter(id, properties)) continue;
        isMet = true;
        entry.group = applied[i].group;
        hasColour = takeColour(id, objectClass, applied[i], hasColour, entry);
        hasTransparency = takeTransparency(id, applied[i], hasTransparency, entry);
    }
    return isMet;
}

// ---- Applying

std::span<const Row> diaGetAppliedRepresentation() { return applied; }
const std::string& diaGetAppliedRepresentationName() { return appliedName; }

void diaSetAppliedRepresentation(diaRepresentationRows_t rows, const std::string& name) {
    applied = std::move(rows);
    appliedName = name;
    for (Row& row : applied) row.SetColour(row.colour);
    drResetRepresentationCache();
    dglClearAllTemporaryMaterials(1);  // else they would give objects the colours of before back one day
}

// Reads into a local list first, so a failed read cannot disturb the applied one. The name is the
// file name without folder and extension.
bool diaLoadRepresentationToApplied(const std::string& path) {
    diaRepresentationRows_t rows;
    if (!diaLoadRepresentationRows(path, rows)) return false;
    diaSetAppliedRepresentation(std::move(rows), std::filesystem::path(path).stem());
    return true;
}

bool diaApplySavedRepresentation(const char* path) {
    if (!path || !*path) return false;
    if (!isDialogOpen()) return diaLoadRepresentationToApplied(path);
    // The order matters: the dialog has to hold the file's rows before it can pass them on. The
    // first refused command ends the chain.
    return send("Read from file", path) && send("Read attributes to applied") && send("Update buttons sensitivity");
}

bool diaClearAppliedRepresentation() {
    diaSetAppliedRepresentation({}, "");
    return true;
}

// ---- What it depends on

bool diaAppliedRepresentationUsesName(const char* attribute) {
    if (!attribute) return false;
    // An attribute name left in a row that colours by something else does not count.
    const auto coloursByIt = [&](const Row& row) {
        return diaIsAttributeColor(row.colour) && std::string_view(row.attribute) == attribute;
    };
    return std::ranges::any_of(applied, coloursByIt) ||
           anyFilter([&](const selFilter_c& filter) { return filter.ExpressionContains(attribute); });
}

bool diaAppliedRepresentationHasFlaggedGroup() {
    return anyFilter([](const selFilter_c& filter) { return std::ranges::any_of(filter.GetRows(), &ObjectGroupRule_s::isEnabled); });
}

bool diaAppliedRepresentationHasAnalysisColors() { return std::ranges::any_of(applied, diaIsAnalysisColor, &Row::colour); }

// ---- The dialog

bool diaShowObjectRepresentationDialog() { return diaShowDialogByName(diaRepresentationDialog); }
bool diaInitializeObjectRepresentationDialog() { return send("Initialize dialog after display"); }
bool diaSetObjectRepresentationParent(const char* parent) { return send("SetParentName", parent); }
bool diaSaveRepresentationToFile(const std::string& path) { return send("Save to file", path.c_str()); }
void diaLoadUsedCustomColors() { send("LoadUsedCustomColors"); }

void diaSaveUsedCustomColors() {
    // The colours are forgotten only after a successful write, so a failed one loses nothing.
    if (diaWriteUsedCustomColors()) diaClearUsedCustomColors();
}
