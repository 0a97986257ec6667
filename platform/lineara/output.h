#pragma once

// Worlds on pages: a raster, a printer or a file. In this order: document, page, window, connect, draw, delete window, end page, end
// document. Hidden things, overlays and highlights are left out.

#include <map>
#include <string>

struct dxkworld_s;
struct dxksegment_s;
struct ras_image_s;
struct ntoutput_s;
struct ntwindow_s;
struct ripoutput_s;

struct NtDevice_s {  // what the printer layer hands out as "device context"; released with delete
    std::string printer, port;
    double paperWidth = 210, paperHeight = 297;  // millimetres, after orientation
    int orientation = 1;                         // 1 portrait, 2 landscape
    int copies = 1;
    int resolution = 600;  // dots per inch
    bool colour = true;
    int scalePercent = 100;
    std::map<std::string, std::string> options{};  // of the printing system, as "sides"
};

// Rasters. The first three values are the background colour. Resolution: dots per inch, for widths and sizes in millimetres.
ripoutput_s* rip_createoutput(double red, double green, double blue, int width, int height, int resolution);
ntoutput_s* rip_getntoutput(ripoutput_s*);
ras_image_s* rip_getrasimage(ripoutput_s*);  // a copy, the caller's
int rip_deleteoutput(ripoutput_s*);

// Printers and files
ntoutput_s* nt_createoutput(NtDevice_s*);
int nt_deleteoutput(ntoutput_s*);
int nt_setdocumentname(ntoutput_s*, const char*);
int nt_setoutputfilename(ntoutput_s*, const char*);  // PDF; ".ps", ".eps" and ".svg" give those. Without a name it goes to the printer
int nt_startdocument(ntoutput_s*);
int nt_startpage(ntoutput_s*);
int nt_endpage(ntoutput_s*);
int nt_enddocument(ntoutput_s*);  // non-zero when writing or sending failed; no half-written file stays

// Printer: millimetres from the lower left corner of the paper. Raster: 2 x + width units are stretched over its width, and so in y.
ntwindow_s* nt_createwindow(ntoutput_s*, const char* name, double x, double y, double width, double height);
int nt_deletewindow(ntwindow_s*);
int nt_connectworldarea(ntwindow_s*, dxkworld_s*, double x0, double y0, double x1, double y1);
int nt_drawwindow(ntwindow_s*);

// Colours start as the kit's table, visible, each printed as itself with factor 1. `set` is always 1. Visible: 0 no, 1 yes, 2 only that
// its solid areas hide what lies below them, as those in the colour of the paper do.
int nt_setlinewidthscale(ntoutput_s*, double);
int nt_setcolor_rgb(ntoutput_s*, int set, int index, double red, double green, double blue);
int nt_setcolor_index(ntoutput_s*, int set, int index, int mapped);
int nt_setcolor_visibility(ntoutput_s*, int set, int index, int visible);
int nt_setcolor_linewidthfactor(ntoutput_s*, int set, int index, double factor);

// Asked for each straight piece in printed and DXF output: shortens the line in place and answers 0, or 1 when nothing is left.
int ziv_out_setuserlineclip(int (*)(double* x0, double* y0, double* x1, double* y1, dxksegment_s*));  // null takes it back
