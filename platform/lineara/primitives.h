#pragma once

// The pen and what it draws: into the open segment, or into the overlay of the current world when none is open. Coordinates are world
// coordinates; those beyond 1e11 and not-a-number are refused.

struct ras_image_s;

int dxg_move(double x, double y);
int dxg_line(double x, double y);
int dxg_arc(double x, double y, double arc);  // arc: height / chord. 0.5 is a half circle, positive bulges to the right of the way
int dxg_point();
int dxg_circle(double radius);  // around the pen's position; an outline, never filled
int ziv_g_circ(double radius);

// A closed polygon in the current fill, even-odd. arc[i] belongs to the edge that ends at vertex i; null: all straight.
int dxg_fill(int count, double* x, double* y, double* arc);

// Values out of range are kept and drawn as the default.
int dxg_setcolor(int colour);
int dxg_setlinewidth(int width);  // 1: one pixel, or 0.1 mm in print
int dxg_setlinetype(int type);    // 0, 1 continuous, 2 dashed, 3 long dashes, 4 dash-dot, 5 dotted, 6 short, 7 sparse dashes, 254 soft
int ziv_g_setlt(int type);
int dxg_setfill(int colour, int style);  // 0 outline only, 1 solid, 2 bricks, 3 half-tone, 4 diagonal lines, 5 chess
int ziv_g_setfill(int colour, int style);

// Soft line types: used while the line type is 254. Pattern in millimetres: positive dash, negative gap, 0 dot.
int dxg_setsoftlinetype(int type, double scale, int, double);
int dxg_definesoftlinetype(int type, const char* name, int count, const double* pattern);

// Primitives that follow show while from <= V <= upTo, V = 100 * width of the window's area / width of its original area. Outputs
// take V = 0. (largest double, 0) and (-1, -1) mean always. A new segment starts with the range set last.
int dxg_setvisiblerange(double upTo, double from);

// Symbols by number from a library `<name>.sym`, found in the folders of GRK_SYMBOLPATH; a name with a folder is tried as it is first.
int dxg_setsymbollibrary(const char* name);    // when it is missing or broken the one before stays current
int dxg_unsetsymbollibrary(const char* name);  // the next use reads the file again; symbols already drawn keep their look
int dxg_existsymbol(int number);               // 1 yes, 0 no

// Height before width! Mode 0: sizes in world units; 1: millimetres on the screen or paper, whatever the zoom. -1 without such a symbol.
int dxg_symbol(int number, double x, double y, int mode, double height, double width, double angle, double slant);

// Lower left corner in coordinates of the GROUP. The raster is asked for by name when painted; without one a crossed box is drawn.
int dxg_bitmap(double x, double y, int, double width, double height, char* name);
int dxa_setacquirebitmapcallback(ras_image_s* (*)(const char* name));
int dxa_setreleasebitmapcallback(int (*)(const char* name));
