#pragma once

// Sets of grid lines in 3-D views, with a label at each end that stays inside the window. Metres.
// Answers are 0 when done, 1 when refused or without such a set or line.

#include <string>

#include "view/kit/dzx_types.h"

struct glGridEnd_t {
    DxPoint_s point;
    std::string label;
    double dx = 0, dy = 0;  // pixels
    bool isShown = true;    // false: it stays at the end of the line, in sight or not
};

int glGridCreate(int glWorld, int characterSet);  // the set; 0: none
int glGridDelete(int grid);
int glGridAttach(int grid, int scene, int sceneContext);  // 2 without such a set
int glGridDetach(int grid, int scene, int sceneContext);
int glGridSetFont(int grid, int scene, int sceneContext, const std::string& face, int size, dzxColour_s text, dzxColour_s background);
int glGridSetLineColour(int grid, int scene, int sceneContext, int state, int width, dzxColour_s);

int glGridAddLabel(int grid, const glGridEnd_t& start, const glGridEnd_t& end);  // the line; 0: none
int glGridDeleteLabel(int grid, int line);
int glGridSetLabelState(int grid, int line, int state);                    // 0 normal, 1 pointed at, 2 selected
int glGridUpdateLabels(int glWorld, int glWindow, int width, int height);  // for a picture of that size; 0, 0: for the window

// ---- Picking

int glGridFindPicked(int glWorld, int layer, int objectOrInstance, int& grid, int& line);  // by its dashes or a label. 3: none
