#pragma once

// The views: every window that shows the model, and every view of the drawing editor. Their rows (applView_t) stand in the model; for a
// view that is shown, the view map (view_map.h) holds what belongs to its display. A view is told by its number, also called its world:
//
//   1 to 9   model views          negative   a stored view that is not shown: minus its row identifier
//   from 10  views of drawings    0          no view
//
// Questions about a view that has no row answer 0 or false and leave the outputs as they are. Reading the same view again is cheap.

#include <string>
#include <string_view>
#include <vector>

#include "corpa/records/service_records.h"

struct dxkgroup_s;

inline bool applIsModelViewIndex(int view) { return view < 10; }
inline bool applIsDrawingViewIndex(int view) { return view >= 10; }
inline bool applViewHasName(const applView_t& row) { return !row.name.empty() && row.name[0] != '('; }  // others are temporary views

int applGetViewRowId(int view);
bool applGetViewRecord(applView_t& row, int view);
const applView_t* applFindViewRecord(int view);  // the same without a copy: null, or valid until a view changes
inline bool applViewExists(int view, applView_t& row) { return applGetViewRecord(row, view); }
bool applIsViewOpen(int view);
int applGetViewType(int view);          // 0 drawn through the 2-D kit, 1 through the 3-D kit, -1 no such view
std::string applGetViewName(int view);  // at most 62 bytes
bool applViewNameExists(const std::string& name);

struct applViewPlane_t {
    int flag = 0;  // 0: the rest is without meaning
    double values[2]{};
    Vector_c points[3];
};

bool applGetViewFlags(int view, unsigned& flags);  // which kinds of objects are shown, also those inside components
bool applGetViewTransformation(int view, geoTransformation_t&);
bool applGetViewDisplayTransformation(int view, geoTransformation_t&);
bool applGetViewCamera(int view, Vector_c& first, Vector_c& second);  // corners of the work area
bool applGetViewRange(int view, double& up, double& down);            // depth on both sides of the view plane
bool applGetViewPlaneData(int view, applViewPlane_t&);                // in the current coordinate system
bool applGetViewWindowGeometry(int view, int (&placement)[4]);        // x, y, width, height; false unless the view was at least 10 x 10
applViewPlane_t applCopyViewPlaneData(const applView_t&);             // in global coordinates

// Each changes the row in the model, which then redraws what it must. False: there is no such view.
bool applSetViewDisplayed(int view, int displayed);
bool applSetViewTransformation(int view, const geoTransformation_t&);
bool applSetViewDisplayTransformation(int view, const geoTransformation_t&);
bool applSetViewCamera(int view, const Vector_c& first, const Vector_c& second);
bool applSetViewRange(int view, double up, double down);
bool applSetViewPlaneData(int view, const applViewPlane_t&, unsigned mode);  // in the current system; mode bits 0x80 and 0x10000000

// Names and numbers
std::string applGetViewWindowName(int view);  // "View_07"; empty for views below 1
// Of a window "View_07…", or the view of the drawing at a point of the editor's window. 0 for other names and for null.
int applGetViewNumberFromName(const char* name, double x = 0, double y = 0);
int applGetFreeModelViewNumber();                     // 0: all nine are open
int applFindFreeViewNumber(int lowest, int highest);  // -1: none
std::vector<int> applGetOpenViewIds();                // ascending
int applGetCurrentView();                             // applSetCurrentView (application_view.h) also changes what the kits draw into
void applSetCurrentViewNumber(int view);

// What the libraries keep for an open view
bool applGetViewDrawingData(int view, int& data);
bool applSetViewDrawingData(int view, int data);
int applGetViewModelContext(int view);
void applRebuildSegmentGroupCache();                             // after views were opened or closed
int applGetDrawingViewForSegmentGroup(const dxkgroup_s* group);  // handle of the drawing library; 0 unless the cache has the group

int applClearViewRecordCache();  // rows were changed behind its back: the next read goes to the model. 1

// Switches; each answers the value before.
int applSetViewTriggerEnabled(int);           // 0: changed rows don't change what is shown
int applSetDeleteViewRowsOnClose(int);        // 1: no closed view stays in the model
int applSetDeleteTemporaryViewsOnClose(int);  // 0: temporary ones stay, too
