#pragma once

// Reference models, and what their files tell of the objects in them, for .NET code.

#include "openapi/model/object_records.h"

struct dotReferenceModel_t {
    dotObjectHead_t head;
    Vector_c position;
    char file[255], texts[3][64];
    char gap;
    double scale;
    int32_t isVisible, gap2;
};
static_assert(sizeof(dotReferenceModel_t) == 656);

struct dotReferenceModelRefresh_t {
    dotIdentifier_t object;
    int32_t mode;       // 0 begins, 1 goes on, 2 does it
    int32_t textCount;  // of this call
    char refreshText[64], mainText[2048], texts[10][2048];
    int32_t isRefreshed;
};
static_assert(sizeof(dotReferenceModelRefresh_t) == 22676);

struct dotReferenceModelObject_t {
    dotObjectHead_t head;
    int32_t referenceModel;  // that holds it
    char reserved[68];
    int32_t identity[2];  // by which the model knows it: an object, or a reference model and the number of a piece
    char guid[64];
};
static_assert(sizeof(dotReferenceModelObject_t) == 312);

struct dotReferenceModelObjectAttribute_t {
    int32_t gap, referenceModel;
    int32_t piece;  // its number in the file; 0: the model itself
    char reserved[64];
    int32_t guard;  // 0
    int32_t type;   // Intaka::AttributeType_t
    char reserved2[3100];
    char product[3][256];  // name, description, object type
    Vector_c location, firstDirection, secondDirection;
    char profile[256];
    double values[9];  // as many as the type has: millimetres, and slopes in radians
};
static_assert(sizeof(dotReferenceModelObjectAttribute_t) == 4352);

VG_EXPORT int dotExportCreateReferenceModel(dotReferenceModel_t*);
VG_EXPORT int dotExportModifyReferenceModel(dotReferenceModel_t*);  // the texts stay
VG_EXPORT int dotExportSelectReferenceModel(dotReferenceModel_t*);
VG_EXPORT int dotExportRefreshReferenceModel(dotReferenceModelRefresh_t*);
VG_EXPORT int dotExportSelectReferenceModelObject(dotReferenceModelObject_t*);
VG_EXPORT int dotExportCreateReferenceModelObjectAttributeEnumerator(dotReferenceModelObjectAttribute_t*);  // fills the type
VG_EXPORT int dotExportCreateReferenceModelObjectAttribute(dotReferenceModelObjectAttribute_t*);            // 0 also when it has no shape
