#pragma once

// Creating, showing, hiding and deleting views. A row with a view number is shown, so most of this works by changing rows: see
// view_changes.h.

#include <string>

#include "view/table/view_table.h"

int applCreateModelView(int view);  // 0: the first free number. The number used; 0: none is free; minus the number: it is in use
int applCreateModelViewAndRedraw(int view, int data);
bool applCreateViewRow(int view);                    // from the settings of the view dialog
void applInitViewCoordinateSystems(applView_t&);     // both become the horizontal one of the current plane
void applMakeViewNameUnique(applView_t&, int view);  // "(name)", a temporary one, when another row has the name

void applShowView(const applView_t&);
void applHideView(const applView_t&);
int applPostOpenView(int view);                 // opens its window anew with the next messages. 1
int applClearViewGraphics(int view, int keep);  // 1 when there was something to clear
int applSetCurrentView(int view);               // the kits and libraries then work for this view; 1, or 0 when it isn't open

int gr_delete_view(int view);      // closes it; its row stays as a stored view unless it is temporary. 1 when that was done
int applDeleteAllViews();          // how many were open
bool applDeleteViewRow(int view);  // only while closed views don't stay in the model

// "x y width height" of the view's window, empty when it is not shown; a maximised one leaves the text as it is. 1 when there was something
// to tell.
int applSaveViewWindowGeometry(int view, std::string& geometry);

void gr_attach_popupmenu(const char* menu, int drawingEditor);  // to the windows of all open views, or to the drawing editor's
