#pragma once

// The record of everything that 3-D views have handed to the rendering kit: which kit handle belongs to which model object, view and layer.
// There is one world. Rows stay where they are until they are deleted, so a pointer to one may be kept that long.

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "corpa/records/types.h"
#include "geometry/plain.h"
#include "tables/numbered.h"

enum glLayerType_e {  // bits. Of each pair the first is shared by all views, the second belongs to one
    GL_LAYER_OBJECTS = 1,
    GL_LAYER_VIEW_OBJECTS = 2,
    GL_LAYER_SYMBOLS = 4,
    GL_LAYER_VIEW_SYMBOLS = 8,
    GL_LAYER_LIBRARY = 16,
    GL_LAYER_VIEW_LIBRARY = 32,
    GL_LAYER_CONTAINERS = 64,
    GL_LAYER_VIEW_CONTAINERS = 128,
    GL_LAYER_REBARS = 256,
    GL_LAYER_VIEW_REBARS = 512,
};
inline bool glIsSharedLayerType(int type) { return type & 0x155; }
inline bool glIsObjectLayerType(int type) { return type == 1 || type == 2; }
inline bool glIsSymbolLayerType(int type) { return type == 4 || type == 8; }
inline bool glIsLibraryLayerType(int type) { return type == 16 || type == 32; }
inline bool glIsContainerLayerType(int type) { return type == 64 || type == 128; }
inline bool glIsRebarLayerType(int type) { return type == 256 || type == 512; }
inline bool glIsGridLabelType(int objectType) { return objectType == SEL_GRID || objectType == SEL_GRID_INSIDE; }

struct GlWindowRow {
    int ViewNum = 0, ViewRow = 0;                       // ViewRow: identifier of its row in the view table
    int GlWindow = 0, GlView = 0, GlDeviceContext = 0;  // GlDeviceContext: a renderer of the world's device
    int GlInteractor = 0;                               // the world's
    int GlScene = 0, GlSceneContext = 0;                // every window has its own
    int GlPresentationType = 0;                         // 0 to 4
    Vector_c Centre;                                    // of rotation
    int Height = 0, Width = 0;                          // pixels
    int AxisCamera = 0;                                 // draws the world's axes in a corner
    int WorkAreaBox = 0, Grid = 0, WorkPlaneGrid = 0;   // a graphics container and two sets of grid lines
};

struct ObjectRow {
    int Id = 0, SubId = 0, SubSubId = 0;
    int GlId = 0;        // the kit's object or instance
    unsigned Flags = 0;  // how it was drawn; 0: it must be built again; top bit: only shown to be picked
    int ObjectType = 0;
    int OwnMaterial = 0;                 // of a bar that its view shows as a shadow; 0: it is none
    int NextGlId = 0, PreviousGlId = 0;  // the rows beside it of the same Id, by SubId and SubSubId; 0: none
};

constexpr int GL_SHADOWS = 1 << 16;  // with an object type: the index of such objects that one window shows as shadows, others as they are

struct GlLayerIndexRow {  // through it one window shows the objects of one type of one layer
    int GlLayerIndexId = 0, GlLayer = 0, GlWindow = 0, ViewNum = 0, ObjectType = 0;
    int GlStateblock = 0, GlPresentationType = 0;
    tables::Numbers_c objects;  // GlId
};

struct glTextStyle_t {
    int size = 0;
    std::array<float, 4> colour{};
    auto operator<=>(const glTextStyle_t&) const = default;
};

struct GlLayerRow {
    int GlLayer = 0, GlLayerType = 0, ViewNum = 0;  // ViewNum 0: shared
    int GlStateblock = 0;
    std::array<int, 5> GlPres{}, GlShadowPres{};  // the same for shadows; only of model objects

    struct RowsOfId_s {
        int first = 0, last = 0;  // GlId
        int latest = 0;           // the one inserted last: what is drawn anew comes in order, between the rows that are there
    };
    tables::Numbered_c<ObjectRow> objects;                   // by GlId. Both are changed by the operations below only
    tables::Scattered_c<RowsOfId_s> rowsOfId;                // most layers have nothing of an object
    std::map<std::pair<int, int>, GlLayerIndexRow> indexes;  // by ViewNum, ObjectType
    std::map<std::array<int, 4>, int> materials;             // by RGBIndex, AttributeIndex, TextureId, flags
    std::map<int, std::pair<int, int>> outlineMaterials;     // derived from a material
    std::map<std::array<int, 3>, int> symbols;               // templates, by Type, SubType, third key
    std::map<glTextStyle_t, int> fonts;                      // of its texts
};

struct TextureRow {
    int TextureId = 0, GlTexture = 0;
};

struct GridLineRow {  // the label of one grid line in one view
    int Grid = 0, Line = 0, ViewNum = 0;
    int GlGrid = 0, GlLabel = 0;
};

struct WindowZoomRow {
    double Scale = 0;
    Vector_c Location, Direction, Up;
};

struct GlWorldRow {
    int WorldId = 0, GlWorld = 0;
    int GlRenderer = 0, GlInteractor = 0, GlResourceManager = 0;  // GlRenderer: the kit's device
    int AxisArrowLayer = 0, AxisLetterLayer = 0, AxisPresentation = 0, AxisScene = 0, AxisSceneContext = 0;
    std::shared_ptr<void> Picking;  // belongs to the picking code

    std::map<int, GlWindowRow> windows;                   // by ViewNum
    std::map<std::pair<int, int>, GlLayerRow> layers;     // by GlLayerType, ViewNum
    std::map<int, std::vector<GlLayerRow*>> layersOf;     // by view, of those that somebody has asked for
    std::map<std::string, TextureRow> textures;           // by file name
    std::map<std::array<int, 3>, GridLineRow> gridLines;  // by ViewNum, Grid, Line
    std::map<std::pair<int, int>, WindowZoomRow> zooms;   // by ViewNum and 1 the one before, 2 the current one
};

GlWorldRow* glGetCurrentWorld();  // null: there is none. Then all that follows answers null, 0 or nothing
void glSetCurrentWorld(std::unique_ptr<GlWorldRow>);
int glGetCurrentGlWorld();  // its kit context

// ---- Finding rows; null: none

GlWindowRow* glSelectWindowRow(int view);
GlWindowRow* glSelectWindowRowByGlWindow(int glWindow);
GlWindowRow* glSelectWindowRowByGlView(int glView);
std::vector<int> glListWindowViewNums();

GlLayerRow* glSelectLayerRow(int layerType, int view);  // the view doesn't count for shared types
GlLayerRow* glSelectLayerRowByGlLayer(int glLayer);
std::vector<GlLayerRow*> glListLayers();
const std::vector<GlLayerRow*>& glListLayersOfView(int view);  // with the shared ones; 0: all. Valid until a layer comes or goes

GlLayerIndexRow* glSelectLayerIndexRow(GlLayerRow&, int view, int objectType);
// Of a hit. Layers without indexes report minus their handle: the row is then made from the layer's, valid until the next call.
const GlLayerIndexRow* glSelectLayerIndexRow(int glLayerIndex);

ObjectRow* glSelectObjectRow(GlLayerRow&, int id, int subId, int subSubId);
ObjectRow* glSelectObjectRowByGlId(GlLayerRow&, int glId);
std::vector<ObjectRow> glListObjectRows(const GlLayerRow&, int id, int subId = 0);  // subId 0: all of the object
const ObjectRow* glFirstObjectRow(const GlLayerRow&, int id);                       // by SubId, SubSubId; these two copy nothing
const ObjectRow* glNextObjectRow(const GlLayerRow&, const ObjectRow&);              // null after the last one of its Id

const GridLineRow* glSelectGridLineRow(int grid, int line, int view);
const GridLineRow* glSelectGridLineRowByLabel(int glGrid, int glLabel);
bool glHasGridLineLabel(int grid, int view);

// ---- Inserting: a key that is there already is logged and refused

GlWindowRow* glInsertWindowRow(const GlWindowRow&);
GlLayerRow* glInsertLayerRow(GlLayerRow);
GlLayerIndexRow* glInsertLayerIndexRow(GlLayerRow&, const GlLayerIndexRow&);
bool glInsertObjectRow(GlLayerRow&, const ObjectRow&);
bool glInsertGridLineRow(const GridLineRow&);

// ---- Invalidating: the objects are built again when they are next drawn

int glInvalidateSharedLayerObjects(int view);  // 0: of all views
int glRefreshWindowsOfCurrentWorld();

// ---- Deleting, with what the kit holds. View 0: of all views

void glDeleteObjectRow(GlLayerRow&, int glId);  // the row alone, also from the layer's indexes
int glDeleteLayerIndexesOfWindow(int view);
int glDeleteLayersOfWorld(int view);
int glDeleteFlaggedObjects(int view);
int glDeleteSymbolTemplate(int type, int subType, int key, int view);
int glDeleteTextures();
int glDeleteGridLinesOfWindow(int view);  // how many
int glDeleteAllGridLines();
int glDeleteGridLines(int grid, int line, int view);                       // line 0: all
int glDeleteGridLineLabels(int grid, int line, int objectType, int view);  // nothing unless the type is one of grid labels
void glSetGridLineHighlight(int grid, int state);                          // 0, 100 or 101
