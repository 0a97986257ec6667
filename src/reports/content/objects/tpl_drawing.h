#pragma once

#include "reports/content/objects/tpl_object.h"

class tplDrawing_c : public tplObject_c {
public:
    tplDrawing_c(int id, int parent) : tplObject_c(id, "DRAWING", parent) {}
    tplAnswer_t Answer(std::string_view name) override;
};

class tplRevision_c : public tplObject_c {
public:
    tplRevision_c(int id, int parent) : tplObject_c(id, "REVISION", parent) {}
    tplAnswer_t Answer(std::string_view name) override;
};

int tplGetDrawnObject(int drawing);                         // part or assembly, 0 none; also of the current drawing before it is stored
std::vector<std::string> tplGetDrawingScales(int drawing);  // of its views, at most five, each once: "1:10"
