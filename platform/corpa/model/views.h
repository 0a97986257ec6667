#pragma once

// Views and windows are rows of the model. A change of a row tells the application before the call returns.

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "corpa/records/iterator.h"
#include "corpa/records/service_records.h"
#include "geometry/plain.h"

class ras_image_s;

namespace model {

struct GridViewRequest_s {    // how many views along the grid lines of each direction, their names and settings
    int x = 3, y = 3, z = 3;  // 0 none, 1 the first line, 2 the last one, 3 all
    std::string xPrefix, yPrefix, zPrefix;
    std::string xAttributes, yAttributes, zAttributes;  // attribute files of the view dialog
};

struct UndeformedRequest_s {  // what an undeformed view straightens
    int object = 0;           // 0: whatever lies in the plane
    Vector_c p[3];            // origin, x point, plane point; global
};

class ModelViews_i {
public:
    bool ReadView(int id, applView_t&);
    bool InsertView(applView_t&);  // fills the identifier
    bool UpdateView(const applView_t&);
    bool DeleteView(int id);
    bool UpdateViewQuietly(const applView_t&);  // without the callback
    db::Table_c<applView_t> ListModelViews();
    db::Table_c<db_applwindow_s> Windows(int view);
    bool InsertWindow(db_applwindow_s&);
    bool DeleteWindow(int id);
    std::vector<int> GetViewIds();                              // row identifiers
    int SetViewUpdateSwitch(int on);                            // 0 holds the callbacks back for good; answers the previous value
    bool NeedsViewReload(const std::function<void()>& reload);  // views came from a read-in or an autosave: calls it, answers true
    bool SetViewRepresentation(int world, const std::string&);
    bool IsViewTypeChangeAllowed() { return true; }

    int CreateViewHandle(const geometry::Extrema_c&);  // from 1; one is current
    bool SelectViewHandle(int);
    void ReleaseViewHandle(int);

    // What a view draws: a plane and, where wanted, a presentation state. 0 when the plane is none.
    int CreateDrawContext(const double plane[11], int state = 0);
    bool SelectDrawContext(int);
    void ReleaseDrawContext(int);
    int GetContextState(int);

    // A presentation state shows some objects in another shape. Kinds: 1 unfolded, 2 undeformed, 3 imaginary.
    int GetPresentationState();  // 0 none
    bool SetPresentationState(int);
    int GetPresentationKind(int);
    bool ToPresentation(std::span<Vector_c>);  // moves points to where an undeformed view shows them; else false, unchanged
    int CreatePresentationState();             // lives as long as a draw context uses it
    bool AddUndeformed(int state, const UndeformedRequest_s&);
    bool AddUnfolded(int state, int part);
    int GetImaginaryState(int component);
    void KeepPresentationState(int);                              // hands it over to its contexts
    int GetShownShape(int state, int part);                       // shape handle of a part in a state; 0 as built
    bool GetUndeformedRequest(int object, UndeformedRequest_s&);  // false: the object is not deformed
    bool MakeUndeformedRequest(const Vector_c p[3], UndeformedRequest_s&);

    bool CreateGridViews(int grid, const GridViewRequest_s&);
    void EndDrawing();
    bool ComputeHiddenLines(std::span<const int> objects);  // exact outlines, kept; stops when the user cancels
    int GetDisplayMode();                                   // 1 ordinary, 3 comparison or plan
    bool GetLoadLimits(double out[20]);
    void SetLoadLimits(const double in[20]);
};

}  // namespace model
