#pragma once

// Segments: the pieces of a picture that are shown, hidden, picked, moved and deleted as a whole. At most one is open for drawing.

struct dxksegment_s;

dxksegment_s* dxs_beginsegment(int layer, int segmentClass, int pickId);  // in the current group; null while another is open
dxksegment_s* ziv_s_begsegm(int layer, int segmentClass);                 // pick id 0
int dxs_endsegment();
int ziv_s_endsegm();                    // the same
int dxs_extendsegment(dxksegment_s*);   // opens it again for more primitives
dxksegment_s* dxw_getcurrentsegment();  // the open one, or null

int dxs_deletesegment(dxksegment_s*, int erase);  // always deletes; erase 0 leaves noting the area to the caller

int dxs_setsegmentvisibility(dxksegment_s*, int visible, int redraw);  // the area is noted when the state changes, whatever redraw says
int ziv_s_setvis(dxksegment_s*, int visible);
int dxs_setsegmentdetectability(dxksegment_s*, int detectable);  // 0: never picked
int dxs_setcurrentsegmentpickid(int pickId);  // of the primitives that follow in the open segment; the segment keeps its own
int dxs_getsegmentpickid(dxksegment_s*);      // these answer the value, 0 for null
int dxs_getsegmentclass(dxksegment_s*);
int dxs_getsegmentlayer(dxksegment_s*);
int dxs_movesegment(dxksegment_s*, double dx, double dy);  // notes the new place; the caller notes the old one before

// The box in world coordinates, without line widths. A segment without graphics answers 1 and leaves the outputs as they are.
int ziv_s_inqsegmexteme(dxksegment_s*, double* x0, double* y0, double* x1, double* y1);
int dxs_getsegmentboundingbox(dxksegment_s*, double* x0, double* y0, double* x1, double* y1);
int dxs_getsegmentgeometry(dxksegment_s*, int, double* x0, double* y0, double* x1, double* y1);

// Looks of the whole segment
int dxs_setsegmenthilite(dxksegment_s*, int on);
int ziv_s_sethpar(dxksegment_s*, int mode, int width, int, int, int, int, int,
                  int);                // 1 normal, 2 half-tone, else highlighted; width -1: 3
int dxs_getrtextcolor(dxksegment_s*);  // colour index of its system-font texts; -1 when it has none
int dxs_setrtextcolor(dxksegment_s*, int colour);
