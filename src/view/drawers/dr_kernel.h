#pragma once

// Lines, texts and symbols of 2-D model views. Points are in the current coordinate system, and reach the kit as the current view
// displays them. Drawing answers what the kit answers: 0 when done.

#include <span>
#include <string>

#include "geometry/plain.h"

int ndr_init_fonts();                                         // of texts in model views; 0 when the main one can't be loaded
int ndr_load_font(int slot, const char* family, int pixels);  // 1 loaded

bool drGetDisplaySystem(int world, geoTransformation_t&);  // false, and untouched, without such a view
Vector_c drToDisplay(const Vector_c&);                     // unchanged without a view

int drSetColour(int colour);         // 1
void drSetSystemColour(int colour);  // of marks and symbols: the kit's colours from 21 on

int ndr_move_to(const Vector_c&);
int ndr_draw_to(const Vector_c&);
int ndr_polyline(std::span<const Vector_c>, int lineType);  // at height 0; the kit gets 1 for 0, 3 for 2 and 4 for 3. How many points

// Texts keep their size on the screen.
int ndr_text_at(const Vector_c&, double radians, const std::string& text);  // in the font that was selected last
void ndr_select_view_font();
void ndr_draw_text(double x, double y, double degrees, const std::string& text);

// One value, or four as "5 (10, 20, 30)"; empty for other counts. Negative decimals: two. With a format for four values each result is the
// format of the next value, so the later places in it have their per cent signs doubled.
std::string ndr_format_values(std::span<const double> values, int decimals, const char* format);
void ndr_draw_value_text(double x, double y, double degrees, std::span<const double> values, int decimals, const char* format = nullptr);

// Of the system's library. Mode 0: sizes in the model, 1: in millimetres on the screen. 1 when drawn.
int ndr_draw_symbol(int number, const Vector_c&, int mode, double width, double height, double angle = 0, double slant = 0);

// Texts that are as large as the model says, at points as they are displayed. Null texts are empty.
int ndr_set_text_attributes(const char* font, int colour, int lineWidth, int, double height, double widthFactor, double slant);
int ndr_draw_text_cb(double x, double y, double angle, const char* text);
double ndr_text_length(const char* text);
