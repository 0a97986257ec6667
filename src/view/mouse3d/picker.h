#pragma once

// The picker answers what lies under the pointer to the listeners of the mouse manager. Global millimetres.

#include <memory>
#include <optional>
#include <vector>

#include "view/selection/snap_records.h"

struct GlWindowRow;

struct glPickerData {               // a mouse event
    Vector_c point, direction, up;  // of the pointer's ray
    int view = 0;                   // 0: no event
    int projection = 0;
    int x = 0, y = 0, width = 0, height = 0;  // pixels
    double tolerance = 0;                     // millimetres, or in perspective radians

    bool operator==(const glPickerData&) const;  // within 0.0001
};
std::optional<glPickerData> glBuildPickerData(const GlWindowRow&);  // none: the pointer isn't there

struct glPickRequest_t {  // how many listeners want each
    int NearestObject = 0, AllObjects = 0, NearestLine = 0, AllLines = 0, NearestFace = 0, AllFaces = 0, SnapPoints = 0;

    glPickRequest_t& operator+=(const glPickRequest_t&);
    bool IsEmpty() const { return NearestObject + AllObjects + NearestLine + AllLines + NearestFace + AllFaces + SnapPoints < 1; }
};

struct glPickerRow_t {  // the best line or the best face of an object or piece
    int id = 0, sub = 0, type = 0, layerIndex = 0;
    bool isFace = false;
    double distance = 0, depth = 0;
    Vector_c point;  // on the ray
    Vector_c normal;
    Vector_c vertices[3];  // two of a line
    int transparency = 0;
};
using glPickerRows_t = std::vector<glPickerRow_t>;  // the nearest first

struct glSnapPoints_t {
    int index = 0;  // of the current one, modulo their number
    std::vector<glSnapPoint_t> points;
};

class glPicker_c {
public:
    virtual ~glPicker_c() = default;
    virtual void SetPickData(const glPickerData&) = 0;  // these two make the results invalid
    virtual void SetRequest(const glPickRequest_t&) = 0;
    virtual void SetSnapIndex(int) = 0;
    virtual bool ResetSnapOverride() = 0;
    virtual bool Pick() = 0;  // whether the kit has looked

    // Null: not valid, not asked for, or there is no nearest one.
    virtual const glSnapPoints_t* GetSnapPoints() const = 0;
    virtual const glPickerRow_t* GetNearestObjectHit() const = 0;
    virtual const glPickerRows_t* GetObjectHits() const = 0;
    virtual const glPickerRow_t* GetNearestLineHit() const = 0;
    virtual const glPickerRows_t* GetLineHits() const = 0;
    virtual const glPickerRow_t* GetNearestFaceHit() const = 0;
    virtual const glPickerRows_t* GetFaceHits() const = 0;
};
std::unique_ptr<glPicker_c> glCreatePicker();
