#pragma once

// Three things that are all called "context":
//   work plane     which coordinate system commands use; handle 1 is the global one
//   editing context  into which component new objects go; 0 is the model
//   active editor object  the open cross-section sketch or the edited component

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"

namespace model {

struct WorkPlane_s {
    Vector_c p[3];  // origin, x point, plane point; global
};
struct FacePolygon_s {
    int kind = 0;  // 1 outline, 2 with holes or cuts
    int part = 0;
    std::vector<Vector_c> points;
    std::vector<std::vector<Vector_c>> holes;
};

class ModelPlanes_i {
public:
    int GetWorkPlane();
    bool SetWorkPlane(int);
    int CreateWorkPlane(const WorkPlane_s&);  // 0 when the points lie on a line
    void ReleaseWorkPlane(int);
    int GetBasePlane(int editorObject, bool& created);  // the plane in which an editor's objects are stored; the caller releases a new one
    geoTransformation_t GetPlaneTransformation(int plane);  // the global system for an unknown plane
    void ResetWorkPlanes(const std::string& views = "all");

    int GetEditContext();
    int SetEditContext(int component);  // the previous one
    int GetActiveEditorObject();        // 0 none

    // User coordinate systems of views: where numeric snapping counts from. Kept for the session.
    bool SetUcsOrigin(const Vector_c&, int view);
    bool SetUcsByPoints(const Vector_c& origin, const Vector_c& x, int view);
    bool ToggleUcs(int view);  // between the system that was set and the work plane
    bool ResetUcs(int view);
    bool SetUcsCursor(int view, const Vector_c&);  // false: there is nothing to draw
    bool SetUcsTwoPointCursor(int view, const Vector_c&);
    bool ToSnapSystem(std::span<Vector_c>);  // false, unchanged: no system is active
    int GetSnapContext();
    void SetCursorView(int view);
    int EndCursorFeedback();

    // The face of the nearest solid on a ray, among the parts that are shown; without `isShown` among all. Mode 0 outline, 1 with holes,
    // 2 with cuts, 3 both. A face handle, 0 none.
    int FindFace(const Vector_c& from, const Vector_c& direction, int mode, const std::function<bool(int part)>& isShown, FacePolygon_s&);
    int FindFaceThrough(const Vector_c p[4], FacePolygon_s&);
    void ResetFaceTracking();
    bool IsFaceTracking();
    bool GetShownFace(int face, FacePolygon_s&);  // one that was found; false: unknown
    bool RemoveShownFace(int face);
};

class BasePlaneScope {  // makes the base plane of an editor object current; false when there is none
public:
    explicit BasePlaneScope(int editorObject);
    ~BasePlaneScope();
    BasePlaneScope(const BasePlaneScope&) = delete;
    BasePlaneScope& operator=(const BasePlaneScope&) = delete;
    explicit operator bool() const { return set; }

private:
    geoTransformation_t before;
    int plane = 0, previous = 0;
    bool created = false, set = false;
};

}  // namespace model
