#pragma once

// The list of drawings, and drawings as a whole: finding, opening, saving, closing, their state.
//
// A stored drawing is never overwritten: saving writes a new file and then names it in the list entry. An open drawing lives in a store of
// its own; identifiers are unique across the model and all drawings.
//
// Kind code: 1 single part, 2 assembly, 3 general arrangement, 7 multi, 8 and 9 cast unit. Editor type (dialogs): 0 none, 1 general
// arrangement, 2 single part, 3 assembly, 4 multi, 5 and 6 cast unit. Functions say which of the two they mean.
// Name key: letter, blanks, mark in brackets: "W [P1]", "A [A/1 - 2]" (sheet 2), "G   [3]". At most 79 bytes.

#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"
#include "plana/startup.h"
#include "plana/types.h"

struct db_drawing_c_tag;
struct DrawingOpenFeedback_i;

struct drExtents_s {
    double x0 = 0, y0 = 0, width = 0, height = 0, scale = 1;
};

namespace drawings {

struct DrawingLink_s {  // a view of one drawing that another one shows
    int source = 0, target = 0;
    int states = 0;
};

struct DrawingEditorSettings_s {
    bool createSnapshot = true;  // with each save
};

int ToEditorType(int kind);  // 0 for no kind

enum EditorMode_e { EDITOR_MODEL = 1, EDITOR_DRAWING = 2, EDITOR_PLAN = 3 };  // what the main window edits; the last: an imported plan

class DrawingDatabase_i : public DrawingStartup_i {
public:
    // Access to the model: "Model", "Model2" (the source of cloning) or an open drawing becomes current. Nests. False: do nothing, and do
    // not leave. Prefer DatabaseScope.
    bool EnterDatabase(const char* name);
    void LeaveDatabase();
    std::string GetCurrentDatabaseName();

    // The current drawing
    int GetActiveDrawingId();          // its list entry; 0: none is open
    bool gr_get_drawing_visibility();  // one is open and shown in the editor
    std::string GetDrawingDatabaseName();
    void SetDrawingDatabaseName(const std::string& nameKey);  // makes that drawing current for naming and lookups; empty: none
    std::string GetDatabaseNameOfDrawing(int drawing);

    // Working databases: put the current one aside, start an empty one, drop it, bring the saved one back.
    bool SaveDrawingDatabaseHandle(int& handle);
    bool NewDrawingDatabase();
    void CloseDrawingDatabase();
    void RestoreDrawingDatabaseHandle(int handle);

    // Open and close. Mode 0: for the editor; 4: in the background; 3: the same, read only; 5: without presentations.
    bool OpenDrawing(int drawing, int mode, DrawingOpenFeedback_i* = nullptr);
    // "save", "freeze" (saves and freezes), "no" or "do_not_save". False leaves everything open. isSaveReported: the model server hears of
    // the save.
    bool CloseDrawing(const std::string& action, bool isSaveReported = false);
    void CloseBackgroundDrawing();
    void AfterBackgroundOpen();                  // after each attempt, also a failed one
    bool SaveDrawing(int drawing, int how = 1);  // 1: as the user saves, with snapshot, date and revision flag; 0: quietly
    void FinishPendingEdits(int = 0);
    void FlushEdits();
    bool HasUnsavedChanges();                    // the editor's drawing
    bool ReserveDrawing(int drawing, int mode);  // 1 open, 2 save; for models that several users share
    bool DeleteDrawing(int drawing);

    // The list
    int FindDrawing(const std::string& nameKey);  // 0 none
    Ids_t GetAllDrawingIds();                     // ascending
    bool ReadDrawingEntry(int drawing, db_drawing_c_tag&);
    bool ReadDrawingEntry(const std::string& nameKey, db_drawing_c_tag&);
    bool WriteDrawingEntry(const db_drawing_c_tag&);
    void NotePlotted(int drawing);           // today; no step to undo
    unsigned GetDrawingStatus(int drawing);  // DrawingStatus_e
    unsigned GetDrawingStatus(const db_drawing_c_tag&);
    bool IsOfItsPiece(int drawing);                // which may lie turned over now, so that the views need an update
    void SetDrawingLocks(int drawing, int flags);  // 1 locked, 2 frozen
    void SetDrawingIssued(int drawing, bool);
    bool IsDrawingFrozen(int drawing);
    bool IsDrawingEditable(const std::string& nameKey);  // may this user change drawings of the name?
    int GetDrawingKind(int drawing);
    int GetDrawingKind(const std::string& nameKey);
    int GetOpenDrawingType();  // editor type, 0 none
    std::string GetDrawingTitle(int drawing);
    std::string GetDrawingMark(const std::string& nameKey);                            // what stands in the brackets
    bool HasPreview(const std::string& nameKey, const std::string& modelFolder = {});  // of the open model when empty
    std::string GetPreviewFile(const std::string& nameKey, const std::string& modelFolder = {});
    std::string GetSnapshotName(int drawing);
    bool GetPaperSize(int drawing, double& width, double& height);
    bool GetDrawingExtents(drExtents_s&);            // of the open drawing
    std::vector<std::string> GetViewsBeyondSheet();  // names of those in it that are cut off on paper
    void ReRegisterDrawing(int drawing, const std::string& nameKey, int kind);
    void SetSheetNumber(int drawing, int);

    // Drawings and the model. Kind 0: by the object's type.
    int GetModelObjectOfDrawing(int drawing);
    int GetDrawingOfObject(int object, int kind = 0);
    std::string GetDrawingNameOfObject(int object, int kind = 0, int sheet = 1);
    Ids_t GetModelObjects(int drawing);                                      // all that it shows
    std::vector<DrawingLink_s> GetDrawingLinks(int drawing, int direction);  // 0 from it, 1 to it

    // The editor. State 0 while a background call runs, 1 editing.
    int GetEditorMode();  // EditorMode_e
    void SetEditorMode(int);
    int ExchangeEditorState(int);
    DrawingEditorSettings_s& EditorSettings();
    void EnterEditor();
    void LeaveEditor();
    void PrepareEditor();
    void AfterLoad();
    int AfterOpen();                       // the drawing, for the check of its templates
    void NotifyDrawingRestored();          // a background drawing was left, the one before is current again
    void NotifyDrawingDatabaseRestored();  // the same after RestoreDrawingDatabaseHandle

    // For developers and tests. Types 254 to 325.
    bool RepairInvalidStrings();
    bool WritePresentationData(const std::string& file);
    int GetRowCount(int type);  // -1: no such table
    std::string GetTableName(int type);
    std::string GetTypeName(int type);  // code less 251
    void ReportDatabase();
    std::vector<Vector_c> GetZeroPoints(const std::vector<Vector_c>&);
    bool GetContainerDrawings(int view, int& container, int (&drawings)[2]);
};

}  // namespace drawings
