#pragma once

// Scenes are lists of layers; a scene context is one presentation of a scene, so that two views show the same one differently.

#include "lumora/types.h"

struct IDxSight {                                                   // what is about to be drawn, or the volume of a pick
    virtual bool Touches(DxPoint_s low, DxPoint_s high) const = 0;  // a box
    virtual double Pixel(DxPoint_s at) const = 0;                   // metres; 0 for picks, where nothing is too small

protected:
    ~IDxSight() = default;
};

struct IDxScene : IDxObject {
protected:
    ~IDxScene() = default;
};

struct IDxSceneContext : IDxObject {
protected:
    ~IDxSceneContext() = default;
};

struct IDxSceneInterfacePresentation : IDxInterface {  // kind 1
    // Index 0 is the whole layer; a layer index without a value of its own takes the layer's. New: visible, first style, first state set.
    virtual int SetStyle(int layer, int index, int style) = 0;
    virtual int GetStyle(int layer, int index, int* style) = 0;
    virtual int SetStateSet(int layer, int index, int stateSet) = 0;
    virtual int GetStateSet(int layer, int index, int* stateSet) = 0;
    virtual int SetVisibility(int layer, int index, bool visible) = 0;
    virtual int GetVisibility(int layer, int index, bool* visible) = 0;
    virtual int GetIndexCount(int layer, int* count) = 0;
    virtual int GetIndex(int layer, int i, int* index) = 0;

    virtual int AddLight(int* light) = 0;
    virtual int RemoveLight(int) = 0;
    virtual int GetLights(int* lights, int room, int* count) = 0;
    virtual int SetAmbient(DxColour_s) = 0;
    virtual int SetLightKind(int light, int kind) = 0;  // 1 point light, 2 directional
    virtual int SetLightColour(int light, DxColour_s) = 0;
    virtual int SetLightPosition(int light, const float position[3]) = 0;
    virtual int SetLightDirection(int light, const float direction[3]) = 0;  // towards the light

    virtual int SetClipPlanes(DxSpan<const DxPlane_s>) = 0;  // at most 6, else the old ones stay. They cut the picture, and picks too
};
