#pragma once

int diaShowNamedViewsDialog();
int diaApplyRepresentationToView(const char* representation, int view);  // a file without ".rep"; empty: none
int diaRefreshViewLists();                                               // of the dialog with the named views. 0
int diaDisplayViewDialog(const char* dialog);
int diaShowViewPropertiesDialog();
int diaShowCreateViewDialog();
int diaShowWorkFloorDialog();
int diaShowGridViewsDialog();
int dia_create_view_create_cb(const char* dialog);          // a new view from the view settings. 0
int diaCopyViewAttributesToCurrent();                       // after a set was loaded
bool diaViewRefreshRepresentationMenu(const char* chosen);  // false: the view dialog is not displayed
