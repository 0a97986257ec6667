#pragma once

// Drawing into 2-D views. The kit takes the coordinates of the world; the functions here take those of the current group, leave out what
// is no number or lies beyond 1e11, and choose between the two sorts of fonts. Everything else is called as it is, by "kit_" and the name
// of the graphics kit's function, so that it can be redirected.

#include <string>
#include <string_view>

#include "base/kit/kit_function_caller.h"
#include "lineara/primitives.h"
#include "lineara/segments.h"
#include "lineara/text.h"
#include "lineara/worlds.h"

// All answer what the kit answers, and 0 for what is left out.
int kit_dxg_move_world(double x, double y);  // to the origin of the world from a place that is none
int kit_dxg_line_world(double x, double y);
int kit_dxg_arc_world(double x, double y, double arc);                             // nothing when it ends within 0.01 of the last move
int kit_dxg_fill_world(int count, const double* x, const double* y, double* arc);  // nothing when one of the points is left out
int kit_dxg_symbol_world(int symbol, double x, double y, int mode, double width, double height, double angle,
                         double slant);  // -1 for a place that is none

// The next texts. A name that is none of the stroke fonts, or is empty, is a font of the machine: QZ_TEXT_HEIGHT_FACTOR enlarges it, and
// only a negative width factor changes its width.
int kit_dxg_settext_world(const char* font, int colour, int lineWidth, int, double height, double widthFactor, double slant);
int kit_dxg_text_world(double x, double y, double angle, const char* text);
double kit_dxg_gettextlength(const char* text);
int kit_dxa_text_world(double x, double y, double angle, const char* text);  // in the kit's attribute fonts

struct kitFont_t {
    std::string name;
    double height, widthFactor;
    bool isOfMachine;
};
kitFont_t kit_resolve_font(const char* font, double height, double widthFactor);
bool kit_is_stroke_font(std::string_view name);
double kit_text_height_factor();

inline constinit kitFunctionCaller_c kit_dxg_point = dxg_point;
inline constinit kitFunctionCaller_c kit_dxg_circle = dxg_circle;
inline constinit kitFunctionCaller_c kit_dxg_move = dxg_move;
inline constinit kitFunctionCaller_c kit_dxg_line = dxg_line;
inline constinit kitFunctionCaller_c kit_dxg_arc = dxg_arc;
inline constinit kitFunctionCaller_c kit_dxg_fill = dxg_fill;
inline constinit kitFunctionCaller_c kit_dxg_symbol = dxg_symbol;
inline constinit kitFunctionCaller_c kit_dxg_unsetsymbollibrary = dxg_unsetsymbollibrary;
inline constinit kitFunctionCaller_c kit_dxg_bitmap = dxg_bitmap;

inline constinit kitFunctionCaller_c kit_dxg_setcolor = dxg_setcolor;
inline constinit kitFunctionCaller_c kit_dxg_setlinewidth = dxg_setlinewidth;
inline constinit kitFunctionCaller_c kit_dxg_setlinetype = dxg_setlinetype;
inline constinit kitFunctionCaller_c kit_ziv_g_setlt = ziv_g_setlt;
inline constinit kitFunctionCaller_c kit_dxg_setsoftlinetype = dxg_setsoftlinetype;
inline constinit kitFunctionCaller_c kit_ziv_g_setfill = ziv_g_setfill;

inline constinit kitFunctionCaller_c kit_dxg_settext = dxg_settext;
inline constinit kitFunctionCaller_c kit_dxg_text = dxg_text;
inline constinit kitFunctionCaller_c kit_dxr_settext = dxr_settext;
inline constinit kitFunctionCaller_c kit_dxr_settext_font = dxr_settext_font;
inline constinit kitFunctionCaller_c kit_dxr_settext_size = dxr_settext_size;
inline constinit kitFunctionCaller_c kit_dxr_text = dxr_text;
inline constinit kitFunctionCaller_c kit_dxr_gettextlength = dxr_gettextlength;

inline constinit kitFunctionCaller_c kit_dxw_translateworldtogroup = dxw_translateworldtogroup;
inline constinit kitFunctionCaller_c kit_dxw_translategrouptoworld = dxw_translategrouptoworld;
inline constinit kitFunctionCaller_c kit_dxw_invalidateworld_area = dxw_invalidateworld_area;

inline constinit kitFunctionCaller_c kit_dxs_beginsegment = dxs_beginsegment;
inline constinit kitFunctionCaller_c kit_dxs_endsegment = dxs_endsegment;
inline constinit kitFunctionCaller_c kit_dxs_extendsegment = dxs_extendsegment;
inline constinit kitFunctionCaller_c kit_dxw_getcurrentsegment = dxw_getcurrentsegment;
inline constinit kitFunctionCaller_c kit_dxs_deletesegment = dxs_deletesegment;
inline constinit kitFunctionCaller_c kit_dxs_setsegmentvisibility = dxs_setsegmentvisibility;
inline constinit kitFunctionCaller_c kit_ziv_s_inqsegmexteme = ziv_s_inqsegmexteme;

namespace kit_calls {
inline constinit kitFunctionCaller_c dxg_gettextlength = ::dxg_gettextlength;
inline constinit kitFunctionCaller_c dxg_setsymbollibrary = ::dxg_setsymbollibrary;  // of symbol_libraries.h
}  // namespace kit_calls
