/*
 * Highlights the face under the pointer while the user picks, and remembers it for the caller.
 * glAutoShowStart sets what to search for and installs two callbacks: each move looks for a face
 * along the line of sight and redraws the highlight when the face or the window changes.
 * glTakePickedPlane hands the face over and has to come before glPlaneEndCB, which forgets it.
 */
#include "view/windows/current_face.h"

#include <algorithm>
#include <utility>

#include "base/model_library.h"
#include "geometry/current_system.h"
#include "view/drawers/visibility_status.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/kit_calls.h"
#include "view/scene/materials.h"
#include "view/scene/polygon_meshes.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"
#include "view/windows/view_camera.h"
#include "view/world/segment_hash.h"

namespace {

constexpr int faceType = 92, withHoles = 1, withCuts = 2;

// currentFace is what a pick would take; shown below is what is drawn. They can differ: a face
// whose drawing fails is current all the same.
int currentFace = 0, searchMode = 0;

struct Shown_s {
    int face = 0, view = 0;
} shown;

void glRemoveFaceHighlight() {
    // The record is emptied at once, so a second call finds no face to delete.
    const auto [face, view] = std::exchange(shown, {});
    if (face) glDeleteObjectParts(-face, 0, 0, faceType, view, GL_LAYER_OBJECTS);
    if (const GlWindowRow* window = glSelectWindowRow(view)) glSetCursorLines(*window, {});
}

// Kinds 1, 6, 8 and 10 get one colour, 2 and 9 the other; for the rest the answer is 0 and no
// material is fetched.
int materialOf(const glObject_t& object, int faceKind) {
    const bool isRed = faceKind == 1 || faceKind == 6 || faceKind == 8 || faceKind == 10;
    if (!isRed && faceKind != 2 && faceKind != 9) return 0;
    return glGetLayerTypeMaterial(glSelectLayerOfType(object, GL_LAYER_OBJECTS), 1, isRed ? glColour_t{9, 5, 5} : glColour_t{5, 9, 9}, 1, 2,
                                  2);
}

int glDrawFacePolygon(const GlWindowRow& window, int face, const model::FacePolygon_s& polygon) {
    glRemoveFaceHighlight();
    currentFace = face;
    // Faces are numbered apart from objects, so their rows have the negative identifier.
    const auto object = polygon.points.size() > 2 ? glNewObject(-face, 0, 0, faceType, 1, window.ViewNum, GL_LAYER_OBJECTS) : nullptr;
    if (!object) return 0;
    // Noted before the rest is drawn, so that glRemoveFaceHighlight also clears up after a mesh or
    // row that failed.
    shown = {face, window.ViewNum};

    glLoop_t outline;
    for (const Vector_c& point : polygon.points) outline.push_back(geometry::ToGlobal(point));
    const Vector_c lift = glTriangulateMesh({&outline, 1}).normal;  // a millimetre off the face
    for (Vector_c& point : outline) point += lift;
    std::vector<Vector_c> lines;
    glAppendPolylineSegments(lines, outline);
    // The polyline is open; this joins the last point to the first.
    glAppendSegment(lines, outline.back(), outline.front());
    glSetCursorLines(window, lines);

    const bool isFilled = glAddMeshToObject(*object, {}, {&outline, 1});  // the kit draws both sides
    glSetPartMaterial(*object, {}, materialOf(*object, polygon.kind));
    return isFilled && glAddObjectRow(*object) && glAddObjectToLayerIndex(*object, window.ViewNum);
}

}  // namespace

void glAutoShowStart(const char* mode) {
    const std::string_view name = mode ? mode : "";
    const bool wantsBoth = name == "PickFaceWithHolesAndCuts";
    // The two bits combine: holes and cuts together give 3, while "PickFace", null and unknown
    // names give 0.
    searchMode = (wantsBoth || name == "PickFaceWithHoles" ? withHoles : 0) | (wantsBoth || name == "PickFaceWithCuts" ? withCuts : 0);
    currentFace = 0;
    glRemoveFaceHighlight();
    models().ResetFaceTracking();
    glSetClipPlaneCursorMoveCallback(glPlaneMoveCB);
    glSetClipPlaneCursorEndCallback(glPlaneEndCB);
}

void glAutoShowEnd() { glPlaneEndCB(true); }

bool glTakePickedPlane(int& face) {
    face = std::exchange(currentFace, 0);
    // This empties shown too, so the next move over the same face counts as new and makes it
    // current again.
    glRemoveFaceHighlight();
    return true;
}

// Without a 3-D window row the view is taken as 2-D and the segment hash decides. In 3-D an object
// that is merely a shadow doesn't count. Pours are asked for only when the part itself isn't
// drawn.
bool glShowsFacesOf(int part, int view) {
    const auto isDrawn = [view, is3d = glSelectWindowRow(view) != nullptr](int id) {
        if (!is3d) return wrld_segment_hash_find(id, 0) != nullptr;
        return glIsObjectShown(id, 0, 0, sel_get_object_select_type(id), view) && !drVisibilityStatusIsShadow(view, id);
    };
    return isDrawn(part) || std::ranges::any_of(models().GetRelated(part, DB_POUR_OBJECT), isDrawn);
}

int glPlaneMoveCB(const GlWindowRow& window, const Vector_c& point) {
    const auto camera = glGetCamera(window);
    if (!camera) return 0;
    // In perspective the line of sight runs from the eye through the point; otherwise it is the
    // same all over the window.
    const Vector_c way = camera->projection == GL_PERSPECTIVE ? geometry::Normalised(point - camera->eye) : camera->direction;
    model::FacePolygon_s polygon;
    const auto isShown = [&](int part) { return glShowsFacesOf(part, window.ViewNum); };
    const int face =
        models().FindFace(geometry::ToLocal(point - way * 100), geometry::DirectionToLocal(way * 1000), searchMode, isShown, polygon);
    if (!face) {
        currentFace = 0;
        glRemoveFaceHighlight();
    } else if (face != shown.face || window.ViewNum != shown.view) {
        glDrawFacePolygon(window, face, polygon);
    }
    return 1;
}

int glPlaneEndCB(bool isFinal) {
    glRemoveFaceHighlight();
    currentFace = 0;
    // When not final, the callbacks and the search mode stay, and picking can go on.
    if (isFinal) {
        glSetClipPlaneCursorMoveCallback(nullptr);
        glSetClipPlaneCursorEndCallback(nullptr);
        searchMode = 0;
    } else if (models().IsFaceTracking()) {
        models().ResetFaceTracking();
    }
    return 1;
}

int glShowPlaneThroughPoints(int view, const Vector_c (&points)[4]) {
    const GlWindowRow* window = glSelectWindowRow(view);
    model::FacePolygon_s polygon;
    const int face = window ? models().FindFaceThrough(points, polygon) : 0;
    // Drawing also makes the face current, so glTakePickedPlane answers it afterwards.
    return face && glDrawFacePolygon(*window, face, polygon);
}

bool glUpdatePlaneIdAfterCompacting(const IdMap_t& translate) {
    // Without a current face there is nothing to translate, which counts as success.
    return !currentFace || translate(currentFace, currentFace, "dglUpdatePlaneIdAfterCompactingCB");
}
