#pragma once

// Making drawings from what is selected in the model, and the dialogs for it.

int CreateDrawingsForSelection(int kind);  // 1 single part, 2 assembly, 9 cast unit
int CreateMultiDrawing(const char* mode);  // not 0 when one was made
bool CopySelectedDrawingsToNewSheets();
int gr_show_drawing_list_dialog();  // raises the open one. 0
int diaShowAutoDrawingsDialog();
int diaShowGADrawingDialog();
int diaGADrawingNotifyViewChange(const struct applView_t& view, int change);  // 0 removed, 1 added, 2 renamed
