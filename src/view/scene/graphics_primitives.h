#pragma once

// Geometry for graphics objects, and symbols. Millimetres, global. A part is made when it is missing, unless said otherwise.
// Answers are 1 when done, 0 when not.

#include <array>
#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"
#include "view/scene/graphics_objects.h"

struct DxMesh_s;

enum glLineStyle_e { GL_STYLE_SOLID = 1, GL_STYLE_DASHED, GL_STYLE_LONG_DASHED, GL_STYLE_DASH_DOT, GL_STYLE_SPARSE };

using glLoop_t = std::vector<Vector_c>;  // of a plane polygon. The first is its outline, the others holes that run the other way round
using glSegment_t = std::array<Vector_c, 2>;
using glTriangle_t = std::array<Vector_c, 3>;

// Broken lines get a nearly invisible solid copy, the part (SubId, -1), so that their gaps can be picked.
int glAddLineToObject(glObject_t&, glPart_t, const Vector_c& a, const Vector_c& b, int style);
int glAddPolylineToObject(glObject_t&, glPart_t, std::span<const Vector_c>, int style);
// Kinds: 0 and 4 always drawn; 1 and 2 only where the faces meet at an angle; 3 never.
int glAddEdgeToObject(glObject_t&, glPart_t, const Vector_c& a, const Vector_c& b, const Vector_c& normal1, const Vector_c& normal2,
                      int kind);
int glAddTriangleFanToObject(glObject_t&, glPart_t, std::span<const Vector_c>, const Vector_c& normal);
int glAddMeshToObject(glObject_t&, glPart_t, std::span<const glLoop_t>);
int glAddCompiledShapeToObject(glObject_t&, glPart_t, const DxMesh_s&);  // metres

// The stick that stands for a part when that is too thin to be seen. The part must exist; it gets the material.
int glAddLodstickToObject(glObject_t&, glPart_t, std::span<const Vector_c>, double radius, int material);
int glAddLodstickLineToObject(glObject_t&, glPart_t, const Vector_c& a, const Vector_c& b, double radius, int material);

int glSetPartMaterial(glObject_t&, glPart_t, int material);  // these two: of existing parts of layer types 1 and 2
int glGetPartMaterial(const glObject_t&, glPart_t, int& material);
bool glHasVisiblePart(int id, int objectType, int view);  // shown, and not all transparent

// ---- Reinforcing bars

struct glBarRecord_t {  // metres
    Vector_c start, end;
    double radius = 0;  // drawers give the bar's diameter
    struct Sphere_s {   // a bend
        Vector_c centre;
        double radius;
    };
    std::vector<Sphere_s> spheres;
};
void glSetBarAxis(glBarRecord_t&, const Vector_c& start, const Vector_c& end, double radius);  // what is no number becomes 0
int glAddBarSphere(glBarRecord_t&, double radius, const Vector_c& centre);                     // what is no number is refused
int glAddReinforcementToObject(glObject_t&, glPart_t, const glBarRecord_t&, int material);     // layer types 256 and 512

// ---- Symbols: in layer types 4 and 8 flat pictures in pixels, in 16 and 32 bodies

struct SymbolTemplateRow {
    int Type = 0, SubType = 0, Key = 0;
    GlLayerRow* layer = nullptr;
    int symbol = 0;  // 0: the layer holds none
};
SymbolTemplateRow glNewSymbol(int type, int subType, int key, GlLayerRow&);
int glAddSymbolTemplate(const SymbolTemplateRow&);                            // to be found again; an older one of that key stays
int glFindSymbolTemplate(int type, int subType, int key, const GlLayerRow&);  // the symbol; 0 none
int glSetSymbolMaterial(const SymbolTemplateRow&, int material);
int glAddSymbolLines(const SymbolTemplateRow&, std::span<const glSegment_t>);
int glAddSymbolStyledSegments(const SymbolTemplateRow&, std::span<const glSegment_t>, int style);
int glAddSymbolStyledPolyline(const SymbolTemplateRow&, std::span<const Vector_c>, int style);
int glAddSymbolObjectLines(const SymbolTemplateRow&, std::span<const float> metres);  // six for each line; bodies only
int glAddSymbolTriangles(const SymbolTemplateRow&, std::span<const glTriangle_t>);
int glAddSymbolMesh(const SymbolTemplateRow&, std::span<const glLoop_t>);  // bodies only

struct glPlacement_t {  // the rotation and the scale are for bodies
    Vector_c point;
    Vector_c axis{0, 0, 1};
    double degrees = 0;
    Vector_c scale{1, 1, 1};
};
int glAddSymbolInstanceToObject(glObject_t&, glPart_t, int symbol, const glPlacement_t&);  // layer types 8 and 32; recorded at once

// ---- Texts

int glAddTextObject(glObject_t&, int subId, int layerType, const std::string& text, const Vector_c& at, double orientationX,
                    double orientationY, double size, const std::array<float, 4>& rgba);

struct glGridLabel_t {
    Vector_c start, end;
    std::string startText, endText;
};
int glAddGridLineLabel(glObject_t&, int line, const glGridLabel_t&, bool labelsShown, bool highlighted, bool ofWorkPlane);
const std::string& glGetFontPath();

// ---- Lines for temporary graphics: pairs of points in metres, as the kit takes them

void glAppendSegment(std::vector<Vector_c>& list, const Vector_c& a, const Vector_c& b);
void glAppendPolylineSegments(std::vector<Vector_c>& list, std::span<const Vector_c>);
void glAppendStyledSegments(std::vector<Vector_c>& list, std::span<const Vector_c> pairs, int style);  // all but style 1 are dashed

void glSetGlobalTransformationMode(bool on);  // on: the points of lines are given in the current coordinate system
