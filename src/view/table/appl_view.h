#pragma once

// Work on what a view shows waits as a message in the queue of the drawing library, which merges messages and delivers them later.

#include "corpa/records/service_records.h"

enum applViewMessage_e {
    APPL_OPEN_VIEW = 4,
    APPL_REDRAW_VIEW = 10,
    APPL_DELETE_WORLD = 17,
    APPL_UPDATE_REPRESENTATION = 20,
    APPL_RECREATE_CAMERA = 23,
};

enum applReach_e { APPL_REACH_SAME, APPL_REACH_LARGER, APPL_REACH_SMALLER };  // of work area and depth; the last one also: elsewhere

struct applViewOpenData_t {               // how much has to be done when a view is opened again; of two messages the union
    int full = 0;                         // everything, with the position of its window
    int keep = 1;                         // everything but that
    unsigned on = 0, off = 0;             // else only these kinds of objects appear and disappear
    applReach_e reach = APPL_REACH_SAME;  // and what lies where the view did not reach before appears, what it reaches no longer disappears
};

void applPostViewMessage(int message, int view, int origin = 0, const int* data = nullptr);  // not for APPL_OPEN_VIEW
void applPostOpenViewMessage(int view, const applViewOpenData_t& data = {});
int applDispatchViewMessage(int message, int origin, int object, int view, void* data);  // called by the queue

void applRedrawView(int view, const int* data);   // data not 0: in the presentation state that it has
void applPlotView(const applView_t&, int state);  // presentation state of the model; 0 none
void applDeleteViewWorld(int view);
void applSetViewSegmentGroupOrigin(double x, double y, double z, int view);
int applNotifyViewChanged();  // tells direct manipulation, unless a view is being opened. 1
