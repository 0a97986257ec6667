#pragma once

// Analysis parts: what an analysis model knows about one part of the building.

#include "openapi/analysis/section_exports.h"

struct dotAdEndCondition_t {
    int32_t isSupport, gap;  // else a connection
    dotAdRestraint_t connection, support;
    Vector_c x, y, z;  // of the support
    int32_t offsetType, gap2;
    Vector_c offset;  // x: along the part
};
static_assert(sizeof(dotAdEndCondition_t) == 256);

struct dotAdAxisModifier_t {
    int32_t code, gap;  // 0: the axis stays where it is
    double coordinate;
};

struct dotAdPartRecord {
    dotAdHead_t head;
    dotIdentifier_t part;  // of the building model
    char text[80];         // told by the model, as are isAnalysed, materialRecord and what stands in the sections beside their names
    int32_t isAnalysed;
    int32_t type, gap;  // 1 ignored, 2 truss, 4 tension only, 5 compression only, 8 beam …
    dotAdMaterialRecord materialRecord;
    dotAdCrossSectionRecord section, section2;
    Vector_c points[3];
    Vector_c vectorA;
    double valueB;
    Vector_c vectorB;
    int32_t analysisClass, builtUpMode;  // class: 1 column, 2 beam, 3 panel, 4 slab, 5 plate, 99 secondary
    char designGroup[80];
    int32_t isComposite, gap2;
    int32_t compositeKind;
    char compositeMaterial[80];
    int32_t gap3;
    double slabThickness;
    int32_t leftMode, gap4;
    double leftWidth;
    int32_t rightMode, gap5;
    double rightWidth, widthDivisor;
    int32_t loadSpanning, gap6;
    Vector_c primaryAxis;
    int32_t selfWeight;
    int32_t loadGroupCount, loadGroups[dotAdListSize];
    int32_t loadFactorCount;
    double loadFactors[dotAdListSize];
    int32_t fixedSupports, hasLoadPartNames;
    char loadPartNames[80];
    int32_t memberAxis;
    int32_t modifierX;
    double coordinateX;
    dotAdAxisModifier_t modifierY, modifierZ;
    Vector_c axisOffset;
    int32_t keepAxis, longitudinalOffset;
    dotAdEndCondition_t start, end;
    int32_t curvedMode;
    int32_t splitCount;  // nodes between the ends, at equal distances
    int32_t distanceCount, gap7;
    double splitDistances[dotAdListSize];  // of nodes from the start
    int32_t barStart, memberStart, elementType, gap8;
    double elementSizes[3];  // x, y, at holes
    double rotationXY;
    int32_t areaStart, valueC, isSimpleArea, gap9;
    double holeLimit;
    char diaphragmFilter[80];
    dotAdDesignCode_t designCode;
    int32_t hasMaterial, valueD;
    double connectivityTolerance;  // 0 connected, else not
};
static_assert(offsetof(dotAdPartRecord, section.name) == 1212 && offsetof(dotAdPartRecord, points) == 1912);
static_assert(offsetof(dotAdPartRecord, primaryAxis) == 2280 && offsetof(dotAdPartRecord, coordinateX) == 3600);
static_assert(offsetof(dotAdPartRecord, start) == 3672 && offsetof(dotAdPartRecord, elementSizes) == 5008);
static_assert(offsetof(dotAdPartRecord, designCode) == 5144 && sizeof(dotAdPartRecord) == 5312);

// By head.object, else by the part of the building. Among the part defaults Select makes them when there are none yet.
VG_EXPORT int DotAnalysisExportSelectAnalysisPart(dotAdPartRecord*);
VG_EXPORT int DotAnalysisExportInsertAnalysisPart(dotAdPartRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisPart(dotAdPartRecord*);
VG_EXPORT int DotAnalysisExportDeleteAnalysisPart(dotAdPartRecord*);
