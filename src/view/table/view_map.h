#pragma once

// The view map: what belongs to the display of each view, by view number. For the sources of views and windows only.
// An entry stays when its view is closed but still has a row; a view is on show when its entry is open.

#include <map>
#include <string>

#include "geometry/plain.h"
#include "lineara/kept.h"

struct dxkgroup_s;
struct wrldSegmentHash_t;

struct applViewEntry_t {
    int row = 0;             // identifier of the row that is shown, 0 none
    std::string windowName;  // empty until somebody asks for it
    bool open = false;
    int drawingView = 0;  // handles of the drawing library
    int drawingData = 0;
    int modelView = 0;  // handles of the model library
    int modelContext = 0;
    wrldSegmentHash_t* segmentHash = nullptr;  // of 2-D views
    lineara::Kept_c<dxkgroup_s> segmentGroup;  // of the 2-D kit
    Vector_c origin;                           // of that group
};

std::map<int, applViewEntry_t>& applViewMap();

struct applViewSwitches_s {  // set by the functions at the end of view_table.h
    int trigger = 1, deleteRows = 0, deleteTemporary = 1;
};
applViewSwitches_s& applViewSwitches();
