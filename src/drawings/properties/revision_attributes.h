#pragma once

// The record of the revision dialog, as it stands in its attribute files.

#include <cstdint>

struct gr_txpl_at_t {           // how a mark or text finds its place
    int32_t text_placing_mode;  // 0 by itself, 1 where the user picks
    int32_t quarter_1, quarter_2, quarter_3, quarter_4;
    double text_freepl_min, TextFreeplaceMaxSearchDistance, text_freepl_margin;
    int32_t text_place_en, text_quarter_en, text_freepl_min_en, TextFreeplaceMaxSearchDistance_en, text_freepl_margin_en;
};

struct gr_revision_at_t {
    char in_file[81], out_file[81], text_io[80], font_name[44];
    int32_t type, text_type, mark_type, text_colour, frame_type, line_colour;
    double angle, height;
    int32_t arrow_type;
    double arrow_height, arrow_width;
    int32_t Alignment;
    int32_t text_enable, font_enable, text_type_enable, text_colour_enable, frame_enable, line_colour_enable, angle_enable, height_enable,
        text_place_enable;
    int32_t symbol_number, symbol_number_enable, symbol_select_enable, arrow_type_enable, arrow_height_enable, arrow_width_enable,
        Alignment_enable;
    gr_txpl_at_t txpl;
    char revh_mark[80];
    int32_t revh_date1, revh_date2, revh_date3;
    char revh_text1[80], revh_text2[80], revh_text3[80], revh_number[80];
    int32_t revh_mark_enable, revh_text1_enable, revh_text2_enable, revh_text3_enable;
    char revh_text4[80], revh_text5[80], revh_text6[80], revh_text7[80], extra5[80];
    int32_t revh_text4_enable, revh_text5_enable, revh_text6_enable, revh_text7_enable, extra5_enable;
};

void gr_copy_revision_attrib(gr_revision_at_t* attributes);  // as last applied in the dialog
