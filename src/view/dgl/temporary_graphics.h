#pragma once

// Graphics in 3-D views that belong to no object. They stay until they are removed or the view is drawn anew. Points are in the current
// coordinate system; those that repeat their neighbour are left out. Answers tell whether something was drawn.

#include <array>
#include <functional>
#include <span>
#include <string>

#include "geometry/plain.h"

enum dglTemporaryType_e { DGL_TEMPORARY = 199, DGL_TEMPORARY_PICKABLE = 200 };  // beside SelectType_e

struct dglTemporaryLook_t {
    std::array<double, 3> colour{};  // 0 to 1
    double opacity = 1;              // of polygons
    int width = 1;                   // of lines: 1, 2 or 4
    int style = 1;                   // of lines: glLineStyle_e
    bool hasFlag8 = false;           // material switches of the kit; the second is for polygons
    bool hasFlag1 = false;
    bool isPickable = false;  // of lines
};

int dglNewTemporaryGraphicId();  // -11, -12 ...

// World 0 is the current one, below 0 all 3-D views.
using dglSegments_t = std::span<const std::array<Vector_c, 2>>;
bool dglDrawTemporaryLines(int id, int sub, dglSegments_t, const dglTemporaryLook_t&, int world);
bool dglDrawTemporaryPolyline(int id, int sub, std::span<const Vector_c>, const dglTemporaryLook_t&, int world);
bool dglDrawTemporaryPolygon(int id, int sub, std::span<const Vector_c>, const dglTemporaryLook_t&, int world);
bool dglDrawTemporaryText(int id, int sub, const Vector_c& a, const Vector_c& b, const std::string& text, const dglTemporaryLook_t&,
                          int world);  // midway between the points

// These answer the new identifier, of which the graphic is sub 1; 0: nothing was drawn.
int dglDrawTemporaryPolylineNewId(std::span<const Vector_c>, const dglTemporaryLook_t&, int world);
int dglDrawTemporaryPolygonNewId(std::span<const Vector_c>, const dglTemporaryLook_t&, int world);
int dglDrawTemporaryTextNewId(const Vector_c& at, const std::string& text, const dglTemporaryLook_t&, int world);

// For macros: in the current view, in a colour of the palette. 1 drawn
int dglTemporaryAddPolyline(std::span<const Vector_c>, int colour);
int dglTemporaryAddPolygonSurface(std::span<const Vector_c>, int colour, double opacity);
int dglTemporaryAddText(const Vector_c& at, const std::string& text, int colour);

bool dglRemoveTemporaryGraphic(int id, int sub);  // also what was shown with an object, such as its dimensions; false: there was none

// The lines of pickable graphics, global: of one of them, or with 0 of all.
void dglVisitTemporaryLines(int id, const std::function<void(int id, const Vector_c& start, const Vector_c& end)>&);

// ---- Markers in the current view; points are global. Each takes the next number of the caller's counter as its sub-identifier

bool dglDrawMarkerLine(const Vector_c& start, const Vector_c& end, int colour, double width, int& counter);
bool dglDrawMarkerCross(const Vector_c& centre, double size, int& counter);
bool dglDrawMarkerSymbol(const Vector_c& at, const std::string& file, int number, int& counter);
bool dglDrawMarkerText(const std::string& text, const Vector_c& at, int colour, int& counter);
