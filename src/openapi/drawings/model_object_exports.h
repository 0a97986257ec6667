#pragma once

// How a drawing shows the objects of the model. They come with its views: programs change their looks, hide them or take them out of the
// drawing. What has not been changed goes on following the settings of the view.

#include "openapi/drawings/blocks.h"

struct dotGrLines_t {
    int32_t type, colour;  // type: 0 to 7
};
struct dotGrObjectHatch_t {
    dotGrHatch_t hatch;
    int32_t isAutomatic, gap;  // its scale
};

enum dotGrPartSwitches_e : uint32_t {
    DOT_GR_HIDDEN_LINES = 1,
    DOT_GR_OWN_HIDDEN_LINES = 2,
    DOT_GR_CENTRE_LINE = 4,
    DOT_GR_REFERENCE_LINE = 8,
    DOT_GR_INNER_CONTOURS = 0x10,
    DOT_GR_CONNECTING_SIDE_MARK = 0x20,
    DOT_GR_NORTH_MARK = 0x40,
    DOT_GR_POP_MARKS = 0x80,
    DOT_GR_EDGE_CHAMFERS = 0x100,
};

struct dotGrPartAttributes_t {
    char file[80];  // only for the export that reads one, here and below
    int32_t drawAs, gap;
    double overhang;    // of the centre line
    uint32_t switches;  // other bits stay as they are
    dotGrLines_t visible, hidden, reference;
    int32_t gap2;
    dotGrObjectHatch_t hatch, sectionHatch;
};
struct dotGrWeldAttributes_t {
    char file[80];
    int32_t presentation, colour;
};
struct dotGrSurfacingAttributes_t {
    char file[80];
    int32_t drawAs;
    uint32_t switches;  // 1 pattern, 2 hidden lines, 4 own hidden lines
    dotGrLines_t visible, hidden;
};
struct dotGrBoltAttributes_t {
    char file[80];
    int32_t drawAs, colour;
    uint32_t switches;  // 1 hole, 2 axis: in the symbol
};
struct dotGrEdgeChamferAttributes_t {
    char file[80];
    dotGrLines_t lines;
};
struct dotGrPourBreakAttributes_t {
    char file[80];
    dotGrLines_t visible, hidden;
    int32_t hiddenLines;
};
struct dotGrReferenceModelAttributes_t {
    char file[80];
    int32_t colour, lineType;
};
static_assert(sizeof(dotGrPartAttributes_t) == 384 && offsetof(dotGrPartAttributes_t, sectionHatch) == 256);
static_assert(sizeof(dotGrSurfacingAttributes_t) == 104 && sizeof(dotGrPourBreakAttributes_t) == 100);

struct dotGrModelObjectHead_t {
    dotGrRecord_t head;
    int32_t model;  // told
};
template <class Attributes>
struct dotGrModelObject_t {
    dotGrRecord_t head;
    dotIdentifier_t model;
    dotGrVisibility_t visibility;
    Attributes attributes;
};
static_assert(sizeof(dotGrModelObjectHead_t) == 244 && offsetof(dotGrModelObject_t<dotGrPartAttributes_t>, attributes) == 320);

VG_EXPORT uint32_t dotGrExportPartHandler(dotGrModelObject_t<dotGrPartAttributes_t>*);
VG_EXPORT uint32_t dotGrExportWeldHandler(dotGrModelObject_t<dotGrWeldAttributes_t>*);
VG_EXPORT uint32_t dotGrExportSurfacingHandler(dotGrModelObject_t<dotGrSurfacingAttributes_t>*);
VG_EXPORT uint32_t dotGrExportBoltHandler(dotGrModelObject_t<dotGrBoltAttributes_t>*);
VG_EXPORT uint32_t dotGrExportEdgeChamferHandler(dotGrModelObject_t<dotGrEdgeChamferAttributes_t>*);
VG_EXPORT uint32_t dotGrExportPourBreakHandler(dotGrModelObject_t<dotGrPourBreakAttributes_t>*);
VG_EXPORT uint32_t dotGrExportReferenceModelHandler(dotGrModelObject_t<dotGrReferenceModelAttributes_t>*);
VG_EXPORT uint32_t dotGrExportWeldMarkHandler(dotGrModelObjectHead_t*);  // these two are only told and deleted
VG_EXPORT uint32_t dotGrExportConnectionHandler(dotGrModelObjectHead_t*);

// Saved files of the dialogs. 1: read.
VG_EXPORT uint32_t dotGrExportPartAttributesHandler(dotGrPartAttributes_t*);
VG_EXPORT uint32_t dotGrExportSurfacingAttributesHandler(dotGrSurfacingAttributes_t*);
VG_EXPORT uint32_t dotGrExportBoltAttributesHandler(dotGrBoltAttributes_t*);
VG_EXPORT uint32_t dotGrExportEdgeChamferAttributesHandler(dotGrEdgeChamferAttributes_t*);
// 0: read.
VG_EXPORT uint32_t dotGrExportWeldAttributesHandler(dotGrWeldAttributes_t*);
VG_EXPORT uint32_t dotGrExportPourBreakAttributesHandler(dotGrPourBreakAttributes_t*);
VG_EXPORT uint32_t dotGrExportReferenceModelAttributesHandler(dotGrReferenceModelAttributes_t*);

template <class Record>
void dotGrFillModelObjectHeader(Record& out, const drObject_c& object, int model) {
    dotGrFillObjectIdentifiers(out.head, object);
    out.model.id = model;
    out.visibility = dotGrReadVisibility(object);
}
