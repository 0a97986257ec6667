#pragma once

// Layers: geometry and how it looks. Kinds: 2 object library, 3 symbol library, 4 model objects, 5 reinforcement, 7 bolts (filled as 4).
//
// The look of an object is chosen by three things: the style (one way of drawing the layer, chosen for each view), its material, and its
// display state (0 normal, 100 selected, 101 and 102 pointed at, 2 to 7 and 58 to 64 fixed colours). A state that a material does not
// define looks like state 0.

#include <array>
#include <cstdint>

#include "lumora/types.h"

struct IDxLayer : IDxObject {
    virtual int Kind() = 0;  // also the kind of its interface

protected:
    ~IDxLayer() = default;
};

struct IDxIndex : IDxObject {  // a part of a layer that scene contexts show or hide
protected:
    ~IDxIndex() = default;
};

struct IDxIndexInterfaceOctree : IDxInterface {               // kind 1
    virtual int GetBox(DxPoint_s* low, DxPoint_s* high) = 0;  // 1 when empty
};

struct DxMesh_s {                                                              // metres. All but the points may be empty
    DxSpan<const float> points, normals, uv;                                   // 3, 3 and 2 for each vertex
    DxSpan<const int> triangles, strips, stripCounts, fans, fanCounts, lines;  // indices of vertices; lines are pairs
    DxPoint_s origin;                                                          // what the points are relative to
};

struct IDxLayerLooks : IDxInterface {  // styles, states and materials of model objects, bars, bolts and library objects
    virtual int CreateStyle(int* style, const char* file, int line) = 0;
    virtual int DeleteStyle(int) = 0;
    virtual int CreateStateSet(int* stateSet) = 0;
    virtual int SetObjectStates(int stateSet, int count, const int* objects, int state) = 0;  // of instances in an object library
    virtual int GetObjectState(int stateSet, int object, int* state) = 0;
    virtual int SetObjectMaterial(int object, int material) = 0;
    virtual int GetObjectMaterial(int object, int* material) = 0;

    virtual int CreateMaterial(int* material, const char* file, int line) = 0;
    virtual int SetColourA(int style, int material, int state, DxColour_s) = 0;  // faces, lit; the one colour of bars and library objects
    virtual int GetColourA(int style, int material, int state, DxColour_s*) = 0;
    virtual int SetColourB(int style, int material, int state, DxColour_s) = 0;  // edges and lines. An alpha below 0.02 is not drawn
    virtual int GetColourB(int style, int material, int state, DxColour_s*) = 0;
    virtual int SetMode(int style, int material, int state, int mode) = 0;               // line width in pixels: 1, 2, 4 or 8
    virtual int SetSwitch(int style, int material, int state, char which, bool on) = 0;  // 'A' to 'H', kept; H: two-sided faces
    virtual int GetMaterialFlag(int style, int material, int state, int* flag) = 0;      // switch H
};

struct DxShape_s {  // what an object looks like, and where it stands: as far as two places lie apart, so far do the objects
    std::array<uint64_t, 3> key{};
    DxPoint_s place;
};

struct IDxLayerInterfaceBramixObjects : IDxLayerLooks {  // kind 4
    virtual int CreateIndex(int* index) = 0;
    virtual int DeleteIndex(int) = 0;
    virtual int AttachObject(int index, int object) = 0;  // an object may lie in several indexes
    virtual int DetachObject(int index, int object) = 0;

    // An object is empty at first: add primitives and compile, or give it a mesh at once.
    virtual int CreateObject(int* object) = 0;
    virtual int AddTriangle(int object, const DxPoint_s points[3], const DxPoint_s normals[3]) = 0;
    virtual int AddEdge(int object, DxPoint_s a, DxPoint_s b, DxPoint_s normal1, DxPoint_s normal2) = 0;  // drawn always
    virtual int AddCreaseEdge(int object, DxPoint_s a, DxPoint_s b, DxPoint_s normal1,
                              DxPoint_s normal2) = 0;  // where the faces meet at an angle
    virtual int AddLine(int object, DxPoint_s a, DxPoint_s b) = 0;
    // Pairs of points: lines that are drawn instead of the faces where those are too thin to be seen. Real tubes only without anything
    // else.
    virtual int AddTubes(int object, int pointCount, const DxPoint_s* points, double radius) = 0;
    virtual int Compile(int object) = 0;  // without geometry: done, never drawn or hit
    virtual int CreateCompiledObject(int object, const DxMesh_s&) = 0;
    virtual int DeleteObject(int) = 0;

    virtual int NameShape(int object, const DxShape_s&) = 0;      // once it is compiled, other objects may take it over
    virtual int TakeOverShape(int object, const DxShape_s&) = 0;  // in place of building and compiling it. 10: nobody has it
};

struct IDxLayerInterfaceBramixRebar : IDxLayerLooks {  // kind 5
    virtual int CreateBar(int* object, int barId, double radius, int pointCount, const DxPoint_s* points, const double* bendRadii) = 0;
    virtual int DeleteObject(int) = 0;
};

struct IDxLayerInterfaceBramixBolt : IDxLayerLooks {};  // kind 7; the layer answers kind 4 too

struct IDxLayerInterfaceObjectLibrary : IDxLayerLooks {  // kind 2: geometry once, shown by many instances
    virtual int CreateObject(int* object) = 0;
    virtual int DeleteObject(int) = 0;                                       // with its instances
    virtual int SetTriangles(int object, int count, const float* xyz9) = 0;  // these append
    virtual int SetTexturedTriangles(int object, int count, const float* xyzuv15) = 0;
    virtual int SetLines(int object, int count, const float* xyz6) = 0;
    virtual int CreateInstance(int object, int* instance) = 0;
    virtual int DeleteInstance(int) = 0;
    virtual int GetInstanceObject(int instance, int* object) = 0;
    virtual int SetInstanceObject(int instance, int object) = 0;  // it stays where it is
    virtual int SetInstancePosition(int instance, DxPoint_s) = 0;
    virtual int SetInstanceRotation(int instance, const float axis[3], float degrees) = 0;
    virtual int SetInstanceScale(int instance, const float scale[3]) = 0;
    virtual int SetTexture(int style, int material, int state, int texture) = 0;  // of a resource manager; 0 none
};

struct IDxLayerInterfaceSymbolLibrary : IDxInterface {  // kind 3: pictures in pixels at points of the model, whatever the zoom. y up
    virtual int SetScale(double) = 0;                   // half size in metres of the box that an instance takes in the index
    virtual int CreateSymbol(int* symbol) = 0;
    virtual int DeleteSymbol(int) = 0;  // with its instances
    virtual int SetSymbolMaterial(int symbol, int material) = 0;
    virtual int GetSymbolMaterial(int symbol, int* material) = 0;
    virtual int SetLargestPixel(int symbol, double metres) = 0;  // seen from farther away it shrinks with the model; 0: never
    virtual int AddTriangles(int symbol, int count, const double* xy6) = 0;
    virtual int AddTexturedTriangles(int symbol, int count, const double* xyuv12) = 0;
    virtual int AddLines(int symbol, int count, const double* xy4) = 0;
    virtual int CreateInstance(int symbol, int* instance) = 0;
    virtual int DeleteInstance(int) = 0;
    virtual int GetInstanceSymbol(int instance, int* symbol) = 0;
    virtual int SetInstanceSymbol(int instance, int symbol) = 0;  // it stays where it is
    virtual int SetInstancePosition(int instance, DxPoint_s) = 0;
    virtual int GetInstancePosition(int instance, DxPoint_s*) = 0;
    virtual int CreateMaterial(int* material, const char* file, int line) = 0;
    virtual int SetColour(int material, DxColour_s) = 0;
    virtual int GetColour(int material, DxColour_s*) = 0;
    virtual int SetMode(int material, int mode) = 0;
    virtual int SetSwitch(int material, char which, bool on) = 0;  // 'A' to 'D', kept
    virtual int SetTexture(int material, int texture) = 0;
};
