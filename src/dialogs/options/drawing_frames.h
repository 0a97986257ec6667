#pragma once

// How drawings are plotted: the two frames and the fold marks of the sheet, and the layer of each kind of content.

#include "base/attributes/attribute_resources.h"

struct drFrames_s;

struct dia_drframe_dialog_t {
    int drframe1_en = 1, drframe2_en = 0, fold_en = 0;
    double x1 = 5, y1 = 5, x2 = 5, y2 = 5;  // margins: left, bottom, right, top
    int pen = 156;
    double x1_2 = 0, y1_2 = 0, x2_2 = 0, y2_2 = 0;
    int pen_2 = 156;
    double fold_width = 0, fold_height = 0;
    int fold_pen = 0;
};
dia_drframe_dialog_t* diaGetDrawingFrameRecord();
gr_resource_t diaDrawingFrameLayout();
bool diaApplyDrawingFrames();                   // hands them to the drawing library
bool diaGetStandardDrawingFrames(drFrames_s&);  // those saved as "standard" in the model's or the firm's folder. False: there are none

struct dia_layer_dialog_t {
    int layer_enable = 1, layer_view = 11, layer_sheet = 10, layer_text = 7, layer_dim = 2, layer_part_vis = 5, layer_part_unvis = 4;
    int layer_mark = 3, layer_line = 1, layer_cut = 6, layer_grid = 8, layer_weld = 9;
};
dia_layer_dialog_t* diaGetLayerRecord();
gr_resource_t diaLayerLayout();
