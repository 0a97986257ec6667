#pragma once

// Helpers on rows of the view table: what has changed, the corners of the work area, and writing back.

#include <string>
#include <vector>

#include "corpa/records/service_records.h"
#include "view/table/appl_view.h"

bool applViewGeometryDiffers(const applView_t& old, const applView_t& now);        // plane, depths, work area, texts, filter
bool applViewDisplayFlagsDiffer(const applView_t& old, const applView_t& now);     // which kinds of objects are shown
bool applViewRepresentationDiffers(const applView_t& old, const applView_t& now);  // and in which form
bool applViewSystemsDiffer(const geoTransformation_t&, const geoTransformation_t&);
applViewOpenData_t applCompareViewRecords(const applView_t& old, const applView_t& now);

bool applUpdateViewRow(const applView_t&);
bool applUpdateViewRowAndRedraw(const applView_t&);
bool applDeleteViewRowByKey(int row);
bool applPassViewRowToModel(const applView_t&);  // writes it without any effect on what is shown
std::vector<applView_t> applReadAllViewRows();
void applClearPourDisplayFlags();  // no view shows concrete as it is poured any more

void applOrderViewCorners(applView_t&);            // the first corner gets the smaller coordinates
void applUpdateViewCornersFromDepth(applView_t&);  // the work area gets the depths of the view

void applLoadViewRepresentation(const char* name);  // an object representation file, for all views
bool applReadColorFile();                           // the user's own colours from qz_colors.clr; false without the file
