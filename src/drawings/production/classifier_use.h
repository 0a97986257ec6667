#pragma once

// Object-level settings (classifier.h) on their way between attribute files, dialogs, drawings and views.

#include "drawings/production/classifier.h"

class drDrawing_c;
struct gr_attr_dialog_t;

// --- With the files of drawing properties. Without a file of its own a setting "standard" gets a row for each attribute file that is
// called "filter_standard_" and the name of a filter. False only for a damaged file, which changes nothing.
bool gratLoadAppliedClassifier(const std::string& name, const std::string& suffix, gratClassifierDialogData_c&);
bool gratLoadClassifierForAttributes(const std::string& name, int kind);
bool gratLoadDialogClassifierFile(const char* dialog, const std::string& file, bool& hasFile);  // "standard.gd", into the dialog's rows
bool gratSaveClassifierFile(const gr_attr_dialog_t&, const std::string& name);                  // what its classifier dialog shows
gratRows_t gratDefaultRows(const std::string& name, int kind);

// --- With the dialogs of drawing properties: kept when they are applied, shown anew when they open
void gratTakeClassifierDialogRows(const char* dialog);
void gratFillClassifierDialogRows(const char* dialog);

// --- With drawings. The current one is meant, by its kind (drawings::DrawingKind_e); views by their world.
bool gratApplyClassifierRowsToDrawing(int drawingKind, const gratRows_t&);
bool gratApplyClassifierRowsToView(int view, const gratRows_t&);
const gratRows_t& gratGetAppliedClassifierRows(int drawingKind);
bool gratReadDrawingClassifierRows(int drawingKind, gratRows_t&);  // false: it has none
bool gratApplyViewClassifier(int view);                            // the applied rows of views
bool gratLoadCurrentDrawingClassifier(int drawingKind);            // into the dialog's rows. Whether there are any
bool gratLoadViewClassifier(int view);
// The filters and the object-level settings that are saved under a name, into a drawing and the current one. False: it has not all of them.
bool gratSetDrawingFiltersAndClassifier(const std::string& name, drDrawing_c&);
bool gratConfirmClassifierChange(int drawingKind);  // asks, because the drawing is made anew; not for general arrangements

// --- What the drawings made next get besides: files with or without their ending
struct gratExtraRow_s {
    int code;
    std::string filter, settings;
};
void gratAddRowForNextDrawings(gratExtraRow_s);
void gratForgetRowsForNextDrawings();
void gratSetDefaultsForNextDrawings(const std::string& setting);  // also the default rows of this setting; empty: no more
// For a drawing under construction, before it gets its content. isWanted: its settings say that it has object-level settings.
void gratApplyToNewDrawing(int drawingKind, bool isWanted);
