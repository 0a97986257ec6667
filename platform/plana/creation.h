#pragma once

// Making drawings, updating them, cloning.
//
// One drawing is made in this order: CanHaveDrawing, BeginCreationScope, GetDrawingName, SetDrawingDatabaseName, BeginCreation, OpenTables,
// settings, BeginEventScope with SetEventMode(269, 55, 8), CreateDrawing, FinishContent, PlaceContent, StoreDrawing, EndEventScope,
// EndCreation, CloseTables, EndCreationScope. All is built in a working database; nothing reaches the list before StoreDrawing.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "plana/records/small.h"

class grclaView_c;
struct DrawingCloningFeedback_i;
struct drDrawing_s;

struct DrawingCloningOptions {  // 0 ignore, 1 clone, 2 create anew (dimensions and other marks only)
    int dimensions = 1, texts = 1, levelMarks = 1, symbols = 1, revisionMarks = 1, drawingWelds = 1, modellingWelds = 1, otherMarks = 1;
    int graphicObjects = 1, textFiles = 1, dwgFiles = 1, hyperlinks = 1;
    int source = 1;  // 1 the model, 2 the template model
};

class DrawingCloner_i {  // each operation answers how many drawings were made
public:
    virtual ~DrawingCloner_i() = default;
    virtual int CloneForSelection(const DrawingCloningOptions&, int pattern, DrawingCloningFeedback_i*) = 0;
    virtual int CopyToNewSheet(const DrawingCloningOptions&, int drawing, DrawingCloningFeedback_i*) = 0;
    virtual int CloneForObjects(const DrawingCloningOptions&, const std::vector<int>&, int kind, int pattern,
                                DrawingCloningFeedback_i*) = 0;
    virtual bool OpenTemplateModel(const std::string& folder) = 0;  // its drawings are database "Model2"
    virtual void CloseTemplateModel() = 0;
    virtual bool NeedsNumbering() = 0;
};

class drMultiDrawing_c {
public:
    virtual ~drMultiDrawing_c() = default;
    virtual int Fill(const char* mode) = 0;  // "by_parts", "by_assemblies" (also with "_use_layout"), "by_drawings"; how many were made
};

namespace drawings {

class DrawingCreation_i {
public:
    bool CanCreate(int kind);
    bool CanHaveDrawing(int kind, int object);
    void BeginCreationScope();  // keeps current database, view and name; nests
    void EndCreationScope();
    bool GetDrawingName(int kind, int object, int sheet, std::string& nameKey);  // false: longer than 79 bytes
    void BeginCreation();
    void EndCreation();
    void CleanUpAfterDrawing();
    void SetBatchMode(int on, int recreate);  // no repainting and no questions in between
    void OpenTables(int = 1);
    void CloseTables();
    int PrepareObject(int object, int kind, const void* set);  // bits: 1 problems, 2 impossible
    bool CreateDrawing(const std::string& name, int object, int kind, const std::string& text, const std::string (&titles)[4]);
    bool NeedsPostCreation(int kind, const void* set, int object);
    bool PostCreation(bool recreate);
    void FinishContent();
    void PlaceContent();
    int StoreDrawing(const std::string& name, int object, int kind, int flags, const std::string (&texts)[4], int sheet);  // 0: refused

    std::string CreateGADrawing(const std::string (&texts)[4]);  // "G   [n]" with the next free number
    void PrepareGAView(grclaView_c&);
    bool AddModelViews(const std::vector<int>& views, grclaView_c& pattern);
    std::string GetViewName(int modelView);
    int CompareNames(const char*, const char*);  // without case, digits by value
    std::unique_ptr<drMultiDrawing_c> CreateMultiDrawing(const void* set);
    int ExchangeCreationMode(int);  // 1 while a wizard runs
    int GetCreationMode();
    bool ExchangeDefaultClassifiers(bool);
    void AfterWizard();
    bool IsNumberingUpToDate(const std::vector<int>& objects);
    bool IsNumberingUpToDate(int drawing);

    void BeginUpdateRun();
    void EndUpdateRun();
    void BeginDrawingUpdate(int);
    void EndDrawingUpdate(int);
    bool NeedsRecreation(unsigned status, int drawing);
    bool UpdateDrawing(int drawing, int kind, int& keepRequest);
    bool RefreshDrawing(int drawing, bool partsOnly);
    bool GetCreationData(int drawing, drCreationData_s&);  // false: its object is not in the model
    std::vector<int> GetRelatedDrawings(int drawing);      // whose views it shows; update them first
    int GetDrawingsSinceAutosave();
    void ResetAutosaveCount();

    std::unique_ptr<DrawingCloner_i> GetCloner(const std::string& logFile);
    // Into another drawing, or for a model object. Answers the drawing made, 0 none.
    int CloneDrawing(int source, int target, const DrawingCloningOptions&, DrawingCloningFeedback_i*);

    // The current drawing gets other settings. Views, objects and marks that have their own keep them.
    enum Modify_e {
        MODIFY_LOOK = 1,
        MODIFY_SCALE = 2,         // of the views that have the drawing's
        MODIFY_LAYOUT = 4,        // sheet, scale and places
        MODIFY_DIMENSIONS = 8,    // made anew
        MODIFY_VIEWS = 16,        // of its object, made anew, with all that stands in them
        MODIFY_SINGLE_PARTS = 32  // the same of the views that show each part of an assembly apart
    };
    bool ModifyDrawing(const drDrawing_s&, unsigned what);
    void SetListHiddenObjects(bool);
    bool GetListHiddenObjects();

    int ConvertDrawings(const std::vector<int>&);  // for a model saved under another name
    void MarkNotConverted();
    bool IsReadyForSaveAs();
    bool ConversionResult();
};

}  // namespace drawings
