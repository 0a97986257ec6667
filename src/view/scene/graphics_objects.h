#pragma once

// A drawer puts one model object into the 3-D views through a graphics object, which lives as long as the drawer runs:
//
//   glNewObject, glTakeOverCompiledParts; for the layer types still missing graphics_primitives.h; glAddObjectRow, glAddObjectToLayerIndex
//
// The scene tables keep the result. Answers are 1 when done, 0 when not, unless said otherwise.

#include <array>
#include <memory>
#include <vector>

struct GlLayerRow;
struct ObjectRow;

struct glPart_t {  // names a part of a graphics object
    int SubId = 0, SubSubId = 0;
    int LayerType = 1;  // glLayerType_e (scene_tables.h)
};

struct glCompiledPart_t {
    int SubId, SubSubId, GlId;
    GlLayerRow* layer;
    bool isRecorded;  // it has its object row
};

struct glObject_t {
    int Id = 0, SubId = 0, SubSubId = 0;  // 0: all of it
    int ObjectType = 0;
    unsigned Flags = 0;
    int ViewNum = 0, GlWorld = 0;
    std::array<GlLayerRow*, 10> layers{};  // those that were asked for
    std::vector<glCompiledPart_t> parts;   // by SubId, SubSubId, layer type

    struct Replaced_s {  // a part that was thrown away to be built again, and the other views that showed it
        GlLayerRow* layer;
        int SubId;
        std::vector<int> views;
    };
    std::vector<Replaced_s> replaced;

    glObject_t() = default;
    glObject_t(const glObject_t&) = delete;
    ~glObject_t();  // parts that were never recorded leave the kit
};

// The layers of the mask are made when they are missing. Null: there is no world, or the kit refuses.
std::unique_ptr<glObject_t> glNewObject(int id, int subId, int subSubId, int objectType, unsigned flags, int view, int layerMask);

// The layer types on which the object is there already, and still good for its flags; what is not is deleted. rows: how many parts.
int glTakeOverCompiledParts(glObject_t&, int* rows = nullptr);
int glRecompileObjectSubPart(glObject_t&);  // the same for all parts with its SubSubId

GlLayerRow* glSelectLayerOfType(const glObject_t&, int layerType);  // for materials and symbols; null: it wasn't asked for
const glCompiledPart_t* glFindPart(const glObject_t&, glPart_t);    // these two: valid until the next part is made
const glCompiledPart_t* glEnsurePart(glObject_t&, glPart_t);        // an empty compiled object when it is missing
void glAppendPart(glObject_t&, glPart_t, int glId);                 // one that the caller made in the kit; shown selected when it is so
int glNextSubSubId(const glObject_t&, int subId);                   // at least 1
bool glGetFirstPartSubId(const glObject_t&, int& subId);
bool glIsAuxiliaryPart(const glObject_t&, int index);  // SubId -1: recorded, never shown

int glAddObjectRow(glObject_t&);  // compiles and records the new parts. The layer type of the last one; 0 when that failed
int glAddObjectToLayerIndex(glObject_t&, int view);
int glAttachObjectPart(glObject_t&, int view, glPart_t);
int glDetachObjectFromLayerIndexes(const glObject_t&, int view);

// ---- By identifier, in the layers of a view and the shared ones. 0 as subId, view or layerType: all

int glDetachObject(int id, int subId, int objectType, int view, int layerType = 0);                     // from this view; it stays compiled
int glDeleteObjectFromWorlds(int id, int subId, int objectType, int view, int layerType = 0);           // how many parts
int glDeleteObjectParts(int id, int subId, int subSubId, int objectType, int view, int layerType = 0);  // exactly these; objectType 0: any
bool glIsObjectShown(int id, int subId, int subSubId, int objectType, int view);
bool glIsAnythingShown(int id, int view);
void glInvalidateObject(int id);  // it is built again when it is next drawn
// In this view alone, where it stays so until drVisibilityStatusClear or drVisibilityStatusForget. Whether anything of it is a shadow now.
bool glShowAsShadow(int id, int view, bool on);

int glDeleteGlObjectRow(GlLayerRow&, ObjectRow);  // with its kit object
int glDeleteAllObjects();                         // model objects and grid labels, from all views; how many
int glDeleteFlaggedObjectsOfView(int view);       // what was shown to be picked
int glRemoveClosedModelRows();                    // windows that outlive their model show nothing of it; 0: there is no world

void glSetSolidEdgesMode(bool onlyEdges);
bool glGetSolidEdgesMode();
int glReadSolidEdgesOption();
