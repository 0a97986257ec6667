/*
 * Tells whether an editor is open, switches the menu actions to match, and finds a place clear of
 * the model.
 */
#include "model/components/editor_surroundings.h"

#include <cmath>

#include "base/kit/fenestra_interface.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/sketch_editor.h"
#include "fundora/search_tree.h"
#include "model/components/component_editor.h"
#include "model/lifecycle/model_state.h"
#include "sharing/sharing_state.h"

namespace {

bool isCrossSectionDrawn() { return edobIsCrossSectionEditorActive() || diaProfileIsCrossSectionEditOpen(); }

}  // namespace

bool editorIsAnyOpen() { return isCrossSectionDrawn() || jointIsCustomComponentEditorOpen(); }

void editorUpdateOtherActions() {
    const bool isDrawing = isCrossSectionDrawn(), isFree = !editorIsAnyOpen();
    for (const char* action :
         {"EditLibraryConnection", "acmd_save_model", "acmdDisplaySaveModelAsDialog", "SaveAsModelTemplate", "OpenProfileEditorFromMenu"})
        kit_dam_setactionenabled(action, isFree && cmdAreModelMenusOn());
    kit_dam_setactionenabled("SketchParametricCrossSection", isFree);
    // An open component editor leaves these two on; only the drawing of a cross section turns them
    // off.
    for (const char* action : {"FileOpen", "FileNew"}) kit_dam_setactionenabled(action, !isDrawing);
    shrUpdateSharingCommands();
}

Vector_c editorPlaceBesideModel() {
    constexpr double gap = 100'000, reach = 1e10;
    const int before = srchGetCurrentSearchTree();
    srchSetCurrentSearchTree(1);
    geometry::Extrema_c box;
    const bool isAny = gettreeminmax(box);
    srchSetCurrentSearchTree(before);
    // Rounds down to a multiple of the gap, at least one gap below the lowest y: -250000 gives
    // -350000 / 100000 = -3.5, floored to -4, so y is -400000. An empty tree gives the origin.
    return isAny && box.min.y > -reach ? Vector_c{0, std::floor((box.min.y - gap) / gap) * gap, 0} : Vector_c{};
}
