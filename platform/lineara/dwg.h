#pragma once

// Worlds in DXF files (release AC1024). The file is written beside its target and renamed when the document ends. DWG needs a converter:
// the environment variable LINEARA_DWG_CONVERTER names a program that turns its first argument, a DXF file, into its second.

struct dxkworld_s;
struct dxksegment_s;
struct dwgoutput_s;
struct dwgwindow_s;

dwgoutput_s* dwgdirect_createoutput(const char* path);  // null when its folder cannot be written
int dwgdirect_deleteoutput(dwgoutput_s*);
int dwgdirect_setversion(dwgoutput_s*, int version);  // 1
int dwgdirect_setformat(dwgoutput_s*, int format);    // 1 DXF, 0 DWG: refused without a converter
int dwgdirect_startdocument(dwgoutput_s*);
int dwgdirect_startpage(dwgoutput_s*);
int dwgdirect_endpage(dwgoutput_s*);
int dwgdirect_enddocument(dwgoutput_s*);

// The world area lands in the rectangle of the current space, lower left on lower left, scaled by the heights and clipped.
dwgwindow_s* dwgdirect_createwindow(dwgoutput_s*, const char* name, double x, double y, double width, double height);
int dwgdirect_deletewindow(dwgwindow_s*);
int dwgdirect_connectworldarea(dwgwindow_s*, dxkworld_s*, double x0, double y0, double x1, double y1);
int dwgdirect_turnwindow(dwgwindow_s*, double angle);  // with all that it draws, about its lower left corner; in radians
int dwgdirect_drawwindow(dwgwindow_s*);

// Definitions by name; a repeated one replaces the first. Layer "0" and the line types "Continuous" and "GRAFOLINE00" to "GRAFOLINE06"
// exist always. Characters that CAD files forbid become "_".
int dwgdirect_definelayer(dwgoutput_s*, const char* name, int colour, int, const char* lineType);
int dwgdirect_definelinetype(dwgoutput_s*, const char* name, const char* description, double length, int count, const double* elements);
int dwgdirect_definetextstyle(dwgoutput_s*, const char* name, const char* fontFile);
int dwgdirect_definerasterimage(dwgoutput_s*, const char* name, const char* file, int width, int height);

int dwgdirect_setlinetypescale(dwgoutput_s*, double scale);
int dwgdirect_setsoftlinetypemode(dwgoutput_s*, int mode);  // 1: soft line types as single dashes, 0: as one line in the named type
int dwgdirect_setinsunits(dwgoutput_s*, int units);         // 1 inches, 0 millimetres
int dwgdirect_setmeasurement(dwgoutput_s*, int metric);
int dwgdirect_setcodepage(dwgoutput_s*, int number);                               // 1 to 44; only the header tells it, texts are UTF-8
int dwgdirect_setcolor_index(dwgoutput_s*, int set, int index, int fileColour);    // both count only without a colour callback
int dwgdirect_setcolor_visibility(dwgoutput_s*, int set, int index, int visible);  // 0 no, 1 yes, 2 only that its solid areas hide
int dwgdirect_setfillmode(dwgoutput_s*, int mode);     // solid fills: 0 left out, 1 outline, 2 triangles, 3 hatches
int dwgdirect_setblockusage(dwgoutput_s*, int usage);  // 1: a symbol drawn more than once becomes a block
int dwgdirect_setdefaulttextstyle(dwgoutput_s*, const char* name);
int dwgdirect_settextsizefactor_height(dwgoutput_s*, double factor);
int dwgdirect_settextsizefactor_width(dwgoutput_s*, double factor);

// Callbacks tell how a primitive appears in the file; null takes one back. For each primitive they are asked in this order: line type (or
// soft line type), colour, line weight, layer name.
// Primitives: 1 line, 2 arc, 3 circle; 4 point, 5 solid fill, 6 stroke text, 7 system text, 8 symbol, 9 bitmap, 255 insert of a block,
// which have no line type.
using dwgLayerName_t = const char*(dxksegment_s*, int primitive);  // null: layer "0"
using dwgLineType_t = const char*(dwgoutput_s*, dxksegment_s*, int primitive, int lineType);
using dwgSoftLineType_t = const char*(dwgoutput_s*, dxksegment_s*, int primitive, int softType, double scale, int, double);
using dwgColour_t = int(dwgoutput_s*, dxksegment_s*, int primitive, int colour);  // -1: by layer
// Weights: hundredths of a millimetre; -1 by layer, -3 default.
using dwgLineWeight_t = int(dwgoutput_s*, dxksegment_s*, int primitive, int, int weight);
using dwgTextStyle_t = const char*(dwgoutput_s*, const char* font, double, double, double* heightFactor, double* widthFactor);
using dwgRasterImage_t = const char*(dwgoutput_s*, const char* name, double, double);  // null: the picture is left out
int dwgdirect_setlayernamecallback(dwgoutput_s*, dwgLayerName_t*);
int dwgdirect_setlinetypecallback(dwgoutput_s*, dwgLineType_t*);
int dwgdirect_setsoftlinetypecallback(dwgoutput_s*, dwgSoftLineType_t*);
int dwgdirect_settextstylecallback(dwgoutput_s*, dwgTextStyle_t*);
int dwgdirect_setlineweightcallback(dwgoutput_s*, dwgLineWeight_t*);
int dwgdirect_setcolorcallback(dwgoutput_s*, dwgColour_t*);
int dwgdirect_setrasterimageidcb(dwgoutput_s*, dwgRasterImage_t*);

// Paper space. The two pointers receive the layout's offset, 0 and 0.
int dwgdirect_addlayout(dwgoutput_s*, const char* name, double width, double height, double* offsetX, double* offsetY);
int dwgdirect_activatelayout(dwgoutput_s*, const char* name);
int dwgdirect_activatemodelspace(dwgoutput_s*);
// `angle`: by which the window was turned that stands in this rectangle of the model; the paper shows it upright.
int dwgdirect_addviewport(dwgoutput_s*, double paperX, double paperY, double paperWidth, double paperHeight, double modelX0, double modelY0,
                          double modelX1, double modelY1, double angle = 0);
