#pragma once

// The revisions of the drawings that are selected in the drawing list: each has a number, a mark, and who made, checked and approved it.

#include "base/attributes/attribute_resources.h"

struct dia_rev_handl_t {
    char revh_mark[80]{};
    int revh_date1 = 0, revh_date2 = 0, revh_date3 = 0;  // seconds of the wall clock
    char revh_text1[160]{}, revh_text2[160]{}, revh_text3[160]{};
    char revh_number[80] = " ";  // a blank: a new one
    int revh_mark_enable = 1, revh_text1_enable = 1, revh_text2_enable = 1, revh_text3_enable = 1;
    char revh_text4[160]{}, revh_text5[160]{}, revh_text6[160]{}, revh_text7[160]{}, extra5[80]{};
    int revh_text4_enable = 1, revh_text5_enable = 1, revh_text6_enable = 1, revh_text7_enable = 1, extra5_enable = 0;
    char aInFile[81]{}, aOutFile[81]{};
};
dia_rev_handl_t* dia_revision_record();
gr_resource_t diaRevisionLayout();

// Dates are typed and shown as texts, in the current dialog.
void diaShowRevisionDate(const char* field, int date);
int diaReadRevisionDate(const char* field);  // 0: none
