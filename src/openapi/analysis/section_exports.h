#pragma once

// Cross sections and materials. A section of its own is made of pieces: each InsertAnalysisSubSection adds one, and the next
// InsertAnalysisCrossSection takes them all.

#include "openapi/analysis/analysis_records.h"

struct dotAdMaterialRecord {
    dotAdHead_t head;
    char name[80];
    int32_t type;                                            // 1 steel, 2 concrete, 5 timber, 0 other
    double density, elasticity, poisson, thermal, strength;  // kg/m³, N/mm², -, 1/K, N/mm²
};
static_assert(sizeof(dotAdMaterialRecord) == 432);

struct dotAdCrossSectionRecord {
    dotAdHead_t head;
    char name[80];
    int32_t flag;
    // area, shear areas along x and y, moments of inertia about x, y and z, moduli about y and z, the same plastic, height, width, centre
    double values[14];
};
static_assert(sizeof(dotAdCrossSectionRecord) == 504);

struct dotAdSubSectionRecord {
    dotAdHead_t head;  // object: from 1 on, owner: the cross section
    int32_t type, zero;
    dotIdentifier_t material;
    int32_t gap;
    double values[19];
    int32_t flag;
    int32_t pointCount;
    dotPointColumns_t points;
};
static_assert(offsetof(dotAdSubSectionRecord, values) == 392 && offsetof(dotAdSubSectionRecord, points) == 552);

bool dotAdFillMaterialRecord(analysis::AnalysisModel_i&, const std::string& name, dotAdMaterialRecord&);
bool dotAdFillCrossSectionRecord(analysis::AnalysisModel_i&, const std::string& name, dotAdCrossSectionRecord&);

struct dotAdDesignCode_t {  // the one for a material
    char name[80];
    dotIdentifier_t code;
};
void dotAdGetMaterialDesignCode(analysis::AnalysisModel_i&, const std::string& material, dotAdDesignCode_t&);

VG_EXPORT int DotAnalysisExportSelectAnalysisCrossSection(dotAdCrossSectionRecord*);  // by name, else by identifier
VG_EXPORT int DotAnalysisExportInsertAnalysisCrossSection(dotAdCrossSectionRecord*);
VG_EXPORT int DotAnalysisExportDeleteAnalysisCrossSection(dotAdHead_t*);
VG_EXPORT int DotAnalysisExportSelectAnalysisSubSection(dotAdSubSectionRecord*);
VG_EXPORT int DotAnalysisExportInsertAnalysisSubSection(dotAdSubSectionRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisMaterial(dotAdMaterialRecord*);  // by name. Identifier 0: the model does not know it
