#pragma once

// Drawings as a whole: the list, the one in the editor, printing, values by name.

#include "openapi/drawings/object_handler.h"

struct dotGrDrawingRecord {
    int32_t id, gap;
    char key[64];         // told, as the next ones that say so
    int32_t modelObject;  // that it documents
    char reserved[68];
    double width, height;                         // of the sheet
    int32_t created[3], modified[3], plotted[3];  // told: day, month, year
    int32_t drawingType;                          // see "openapi/drawings/type_conversions.h"
    char name[200], titles[3][200];
    char attributeFile[80];                            // a saved file of the drawing's dialog, for new and changed drawings
    char mark[80];                                     // told: "[P1]"
    int32_t isMaster, isUpToDate, isLocked, isFrozen;  // the second is told
    int32_t changeState;                               // told
    int32_t query, result;
    int32_t sheetNumber;
    char layoutName[84];
    int32_t layoutValue1;
    double layoutWidth, layoutHeight;
    int32_t layoutFlag, layoutValue2, layoutValue3, gap2;
};
static_assert(offsetof(dotGrDrawingRecord, created) == 160 && offsetof(dotGrDrawingRecord, name) == 200);
static_assert(offsetof(dotGrDrawingRecord, query) == 1180 && offsetof(dotGrDrawingRecord, layoutWidth) == 1280);
static_assert(sizeof(dotGrDrawingRecord) == 1312);

enum dotGrDrawingRequest_e : int32_t {  // besides dotGrRequest_e
    DOT_GR_READ_ENTRY = 4,              // as select, without the paper: does not open the drawing
    DOT_GR_LOAD_ATTRIBUTES = 50,        // tells what the attribute file says
    DOT_GR_COMMIT = 100,
    DOT_GR_PLACE_VIEWS = 101,
    DOT_GR_LOAD_LAYOUT = 102,
    DOT_GR_CHECK_PART_TYPE = 104,  // may this object have a drawing of the type?
};
enum dotGrDrawingResult_e : int32_t { DOT_GR_IS_OPEN = 201, DOT_GR_ANOTHER_IS_OPEN = 202 };

struct dotGrDrawingCommandRecord {
    int32_t value1, value2;
    int32_t query, result;  // result 5: another drawing is open
};
enum dotGrDrawingCommand_e : int32_t {
    DOT_GR_OPEN_FIRST = 103,    // value 1: the drawing; only while none is open
    DOT_GR_OPEN = 201,          // value 2, in the place of the open one, whose unsaved changes are lost
    DOT_GR_CLOSE = 202,         // value 1: 0 without saving, 1 saves and leaves it open, 2 with saving
    DOT_GR_CURRENT = 203,       // value 2: the open one
    DOT_GR_CURRENT_TYPE = 204,  // value 2: its type, -1 none
    DOT_GR_IS_MODEL_OPEN = 250,
};

struct dotGrPrintRecord {
    int32_t drawing, gap;
    char device[60];    // by its name in the printer catalog: "PDF, A3", "DXF file"
    int32_t scaleType;  // 0 to the paper, 1 by the scale
    double scale;
    int32_t onSeveralSheets;
    int16_t copies, gap2;
    int32_t orientation;  // 0 as it fits, 1 landscape, 2 portrait
    int32_t area;
    char file[1024];  // empty: to the printer
    int32_t result;   // 4 the editor is busy, 5 the drawing is open
    int32_t gap3;
};
static_assert(offsetof(dotGrPrintRecord, copies) == 84 && offsetof(dotGrPrintRecord, result) == 1120);

struct dotGrUserPropertyRecord {
    dotIdentifier_t object;
    int32_t mode;  // 1 write, else read
    int32_t result;
    char name[24];
    int32_t type;  // 0 integer, 1 double, 2 text
    int32_t integer;
    double number;
    char text[88];  // 81 are used
};
static_assert(offsetof(dotGrUserPropertyRecord, name) == 80 && offsetof(dotGrUserPropertyRecord, text) == 120);

struct dotGrAutomationRecord {
    int32_t reserved;
    char wizardFile[1024];
    int32_t query;  // 300
    dotClientId_t client;
    int32_t result;  // 3 it did not start, 4 a drawing is open
};
static_assert(sizeof(dotGrAutomationRecord) == 1044);

VG_EXPORT uint32_t dotGrExportDrawingHandler(dotGrDrawingRecord*);                         // the result; 1 for a null record
VG_EXPORT uint32_t dotGrExportDrawingHandlerHandler(dotGrDrawingCommandRecord*);           // 1 done, 0 not
VG_EXPORT uint32_t dotGrExportPrintDrawing(dotGrPrintRecord*);                             // 1 done
VG_EXPORT uint32_t dotGrExportUserPropertyHandler(dotGrUserPropertyRecord*);               // of a drawing object. 1 done
VG_EXPORT uint32_t dotGrExportModelDatabaseUserPropertyHandler(dotGrUserPropertyRecord*);  // of a drawing in the list. 1 done
VG_EXPORT uint32_t dotGrExportAutomationHandler(dotGrAutomationRecord*);  // a wizard, for the list of integers: model objects
