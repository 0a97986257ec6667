#pragma once

// The road from the drawing library back into the application, which derives its callback object from DrawingsCB_i, registers it with
// drawings::Register and overrides what it serves; each body here is the answer without an application.
//
// Called on the user-interface thread, from inside a call into the library. A callback may read drawings and change the object that it was
// given, nothing else. Attribute sets are opaque here: the library hands on what it was given, null is the stored set.
// Where nothing else is said, 1 is done, 0 not.

#include <functional>
#include <string>
#include <vector>

#include "corpa/store/record.h"
#include "fundora/common.h"
#include "plana/selection.h"

struct drFrames_s;
struct db_drawing_c_tag;
class drDimensionBase_c;
class drDrawing_c;
class grclaDimensionSetBase_c;
class grclaView_c;

class grseUISelector_c {  // turns clicks in a drawing window into a selection
public:
    virtual ~grseUISelector_c() = default;
    virtual bool SetCrossingSelection(bool) = 0;
    virtual bool GetCrossingSelection() = 0;
    virtual bool SelectAtPoint(int view, const double (&point)[2], bool doubleClick, bool add, bool toggle, bool keep, double tolerance,
                               bool alt) = 0;
    virtual bool SelectInArea(int view, const double (&corners)[6], bool add, bool toggle, double tolerance, bool alt) = 0;
    virtual bool SetDoubleClickCallback(std::function<void(int id, int sub, int type, double x, double y)>) = 0;
    virtual bool SetAfterPickCallback(std::function<void(const drSelection_t&)>) = 0;
    virtual bool EnableSelection(bool) = 0;  // answers the previous value
    virtual bool IsSelectionEnabled() = 0;
};

class lblDrawer_c {  // collects the text of a part label
public:
    virtual ~lblDrawer_c() = default;
    virtual double DrawLabelText(const char*, int, int, int, int, int, int, int, int, int) { return 0; }  // never called
    virtual bool AddLabelItem(const char* name, int object, int, int, int, int kind, int) = 0;            // true: a text was added
    virtual double DrawLabelSymbol(const char*, int, int, int, int, int, int, int, int) { return 0; }     // never called
};

struct DrawingOpenFeedback_i : common::MessageFeedback_i, common::ProcessControl_i {
    virtual void ShowMessage(const std::string& key) = 0;
    virtual void ShowMessage(const std::string& key, const std::string& argument) = 0;
    virtual void WorldLost() = 0;  // the world of the drawing's window is gone
    void Message(const std::string& key) override { ShowMessage(key); }
};

struct DrawingCloningFeedback_i : common::MessageFeedback_i, common::ProcessControl_i, common::ProgressFeedback_i {
    virtual void ShowMessage(const std::string& key) = 0;
    virtual void Begin() = 0;
    virtual void End() = 0;
    void Message(const std::string& key) override { ShowMessage(key); }
};

struct DrawingsStatusBarFeedback_i : common::MessageFeedback_i {
    virtual void Clear() = 0;
};

namespace drawings {

class DrawingsCB_i {
public:
    virtual ~DrawingsCB_i() = default;

    // Attributes of new objects. An empty file name: what the dialog of the kind holds; else the saved set of that name. `kind` as
    // GetModelObjectKind and its like answer it, of dimensions the main type.
    virtual int FillStoredAttributes(int /*type*/, int /*kind*/, const std::string& /*file*/, model::store::Record_s&) { return 0; }
    virtual int PutDrawingAttributesToObject(drDrawing_c&, const void* /*set*/, int /*kind*/) { return 0; }
    virtual int PutGeneralDrawingAttributesToObject(drDrawing_c&, const void* /*set*/) { return 0; }
    virtual bool GetFramesOfNewDrawings(drFrames_s&) { return false; }  // false: they have none
    virtual int PutViewAttributes(grclaView_c&, const void* /*set*/, int /*storeStyle*/, int /*withPlace*/) { return 0; }
    virtual int ApplyViewAttributeFile(const std::string& /*file*/, grclaView_c&) { return 0; }
    virtual int ApplyViewFileOfDrawing(const std::string& /*file*/, grclaView_c&) { return 0; }  // that its list of views names
    virtual int ApplyObjectLevelSettingsFile(const std::string& /*file*/, int /*viewId*/) { return 0; }
    virtual std::string GetViewDimensioningPlugins(const std::string& /*file*/) { return {}; }
    virtual int LoadIncludedSinglePartAttributes(drDrawing_c&, const std::string& /*file*/) { return 0; }
    virtual int ApplyDimensionAttributeFile(const std::string& /*file*/, drDimensionBase_c&, grclaDimensionSetBase_c*) { return 0; }

    // Filters: a rule table is a text
    virtual std::string GetDrawingFilterText(const std::string& /*file*/, const std::string& /*extension*/,
                                             const std::string& /*dialogType*/, int* found) {
        if (found) *found = 0;
        return {};
    }
    virtual std::string GetAppliedFilterText(int /*kind*/, int /*partType*/) { return {}; }
    virtual int PassesFilter(const std::string& /*ruleTable*/, int /*object*/) { return 1; }

    // Values that the library does not compute itself
    virtual int GetObjectAttribute(const std::string& /*name*/, int /*object*/, std::string&, int&, double&, int& /*type*/) { return 0; }

    // Tables of the sheet: templates filled from a drawing, -1 one that has not been stored yet. `run`: identifier of the view, 0 the
    // sheet.
    virtual int CreateTemplateOutput(const std::string& /*name*/, int /*drawing*/) { return 0; }
    virtual int DeleteTemplateOutput(const std::string& /*name*/) { return 0; }
    virtual int GetTemplateOutputValue(const std::string& /*name*/) { return 0; }  // number of rows
    virtual int GetTemplateRowSize(const std::string& /*name*/, double& /*width*/, double& /*height*/, double /*scale*/, int /*run*/) {
        return 0;
    }
    virtual int DrawTemplateOutput(const std::string& /*name*/, double /*x*/, double /*y*/, double /*scale*/, int /*run*/, int /*flag*/) {
        return 0;
    }

    // Templates in marks: create, draw, delete one at a time.
    virtual int CreateDrawingTemplateOutput(const std::string& /*name*/, int /*run*/) { return 0; }
    virtual int DeleteDrawingTemplateOutput(const std::string& /*name*/) { return 0; }
    virtual int PlaceTemplateOutput(const std::string& /*name*/, int /*object*/, double, double /*x*/, double /*y*/, double, int /*flag*/) {
        return 0;
    }

    virtual int GetTemplateFieldValue(double, std::string&, const std::string& /*quantity*/, const std::string& /*unit*/, int /*decimals*/,
                                      const std::string& /*accuracy*/) {
        return 0;
    }
    virtual int TemplateFileExists(const std::string& /*name*/, int /*kind*/) { return 0; }
    virtual int TemplateFileMissing(const std::string& /*name*/, int /*kind*/) { return 0; }
    virtual int GetTemplateInfo(const std::string& /*name*/, std::string (&)[3], int&) { return 0; }
    virtual int ReleaseTemplateBitmaps() { return 0; }

    // Texts in drawings, and problems; none is shown in silent mode.
    virtual std::string GetLabelString(const char* key) { return key ? key : ""; }
    virtual std::string GetText(const std::string& /*group*/, const std::string& key) { return key; }
    virtual void ShowByMode(const std::string& /*group*/, const std::string& /*key*/, int /*mode*/) {}
    virtual void ShowMessageDialog(const std::string& /*group*/, const std::string& /*key*/) {}

    // Worlds and windows
    virtual int DispatchViewMessage(int /*code*/, int /*origin*/, int /*object*/, int /*view*/, void* /*data*/) { return 0; }
    virtual int GetCurrentWorld() { return 0; }
    virtual int SetCurrentWorld(int) { return 0; }
    virtual int IsCurrentWorldDrawing() { return 0; }
    virtual int RedrawDrawingWindow() { return 0; }

    // The selection of the user
    virtual grseUISelector_c* GetUISelector() { return nullptr; }
    virtual int OpenAllRecordsCursor() { return 0; }  // over the selected objects; 0 none
    virtual int FetchCursorObject(int /*cursor*/, int* /*id*/, int* /*sub*/, int* /*type*/) { return 0; }  // 0 at the end
    virtual void CloseSelectionCursor(int) {}
    virtual int AddToSelection(int /*id*/, int /*sub*/, int /*type*/) { return 0; }
    virtual int UnselectObject(int /*id*/, int /*sub*/) { return 0; }

    // The drawing list
    virtual int RefreshDrawingListDialog(const db_drawing_c_tag* /*now*/, const db_drawing_c_tag* /*old*/) { return 0; }
    virtual int GetDrawingListSelection(std::vector<int>&) { return 0; }

    // Plug-in objects
    virtual int UpdatePluginObjects(int /*id*/) { return 0; }
    virtual int CountPluginObjects(int /*id*/) { return 0; }  // counts nothing: notice that the object is about to be deleted
    virtual int UpdatePluginObjectsNow() { return 0; }        // parts have changed

    virtual int FindPlotFileName(int /*drawing*/, std::string&) { return 0; }
};

DrawingsCB_i& callbacks();  // the registered object, else a neutral one

}  // namespace drawings
