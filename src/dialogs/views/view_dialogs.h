#pragma once

int diaShowNamedViewsDialog();
int diaApplyRepresentationToView(const char* representation, int view);  // a file without ".rep"; empty: none
int diaRefreshViewLists();                                               // of the dialog with the named views. 0
int diaDisplayViewDialog(const char* dialog);
int diaShowViewPropertiesDialog();
int diaShowCreateViewDialog();
int diaShowWorkFloorDialog();
int diaShowGridViewsDialog();
