#include "model/components/editor_surroundings.h"

#include <cmath>

#include "base/kit/fenestra_interface.h"
#include "fundora/search_tree.h"

void editorEnableOtherActions(bool on, bool withFiles) {
    const auto enable = [on](const char* action) { on ? kit_dam_enableaction(action) : kit_dam_disableaction(action); };
    for (const char* action : {"EditLibraryConnection", "acmd_save_model", "acmdDisplaySaveModelAsDialog", "SketchParametricCrossSection",
                               "OpenProfileEditorFromMenu"})
        enable(action);
    for (const char* action : {"FileOpen", "FileNew"})
        if (withFiles) enable(action);
}

Vector_c editorPlaceBesideModel() {
    constexpr double gap = 100'000;
    const int before = srchGetCurrentSearchTree();
    srchSetCurrentSearchTree(1);
    geometry::Extrema_c box;
    const bool isAny = gettreeminmax(box);
    srchSetCurrentSearchTree(before);
    return isAny ? Vector_c{0, std::floor((box.min.y - gap) / gap) * gap, 0} : Vector_c{};
}
