#pragma once

// Small structs that operations of the library take and answer.

#include <string>
#include <vector>

#include "geometry/plain.h"

struct drSize_s {
    double width = 0, height = 0;
};
struct drSnapLine_s {
    Vector_c start, end;
    double bulge = 0;  // height over HALF the chord, positive left
    int id = 0, flags = 0;
};
struct drSnapPoint_s {
    Vector_c point;
    int id = 0;
};
struct drFrames_s {  // 0 and 1: frames of the sheet; 2: fold marks
    int enable[10]{};
    double x1[10]{}, y1[10]{}, x2[10]{}, y2[10]{};
    int pen[10]{};
};
struct drViewport_s {
    int id = 0, world = 0;
    int flags = 0;  // 1 or 0x100 keep the view on the sheet
    double scale = 1;
};
struct drCreationData_s {  // what a drawing was made from
    int kind = 0, object = 0, sheet = 1;
    std::string file;
    std::vector<std::string> texts;  // of the wizard
};
struct drMeasure_s {
    int kind = 0, value = 0;
    Vector_c points[4];
};

struct lmgLayer_t {
    int LayerId = 0, Colour = 0, LineType = 0;
    double Thickness = 0;
    std::string LayerName;
};
struct lmgLayerRule_t {
    int RuleId = 0, ParentId = -6;  // -6: a top rule
    int ObjectType = 0, LayerId = 0;
    std::string Filter, Name, LayerName;
};
