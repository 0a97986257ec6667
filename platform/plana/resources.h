#pragma once

// Layouts, attribute files, hatches, filters, layers: what drawings are made from.

#include <memory>
#include <string>
#include <vector>

#include "plana/classes/values.h"
#include "plana/records/layout.h"
#include "plana/records/small.h"
#include "plana/records/view.h"

class drLayout_c;  // an open layout

struct drNamedFile_s {
    std::string name, path;
};
struct drClassicViews_s {  // creation of views as old settings have it
    int front = 0, top = 0, back = 0, bottom = 0, cuts = 0, end = 0, three_d = 0;
    std::string labels[4];  // front, back, top, bottom
    std::string file_3d;
};
struct drDimensioningRule_s {  // who can dimension the objects of a view
    std::string extension, name;
};
class drRuleRegistry_c {
public:
    const std::vector<drDimensioningRule_s>& Rules() const { return rules; }
    void Add(drDimensioningRule_s rule) { rules.push_back(std::move(rule)); }

private:
    std::vector<drDimensioningRule_s> rules{{"", "albl_General"}};
};
struct drObjectGroupRule_s {  // a row of the dimensioning table of general arrangement drawings
    std::string group = "standard";
    int creation = 3;  // 1 from left to right, 2 upwards, 3 both
    int x = 0, y = 0;  // 1: above the view, right of it
    std::string tag;
    friend bool operator==(const drObjectGroupRule_s&, const drObjectGroupRule_s&) = default;
};

class lmgLayerStore_c {  // layers of drawing exports and the rules that fill them. Names are unique
public:
    virtual ~lmgLayerStore_c() = default;
    virtual bool LoadFile(const std::string& path) = 0;  // in place of what there is; false leaves it
    virtual bool SaveFile(const std::string& path) = 0;
    virtual bool Insert(lmgLayer_t&) = 0;  // fills the identifier
    virtual bool Update(const lmgLayer_t&) = 0;
    virtual bool Get(int id, lmgLayer_t&) = 0;
    virtual bool DeleteLayer(int id) = 0;  // with its rules
    virtual bool Insert(lmgLayerRule_t&) = 0;
    virtual bool Update(const lmgLayerRule_t&) = 0;
    virtual bool Get(int id, lmgLayerRule_t&) = 0;
    virtual bool DeleteRule(int id) = 0;
    virtual int OpenCursor(int type) = 0;  // 225 layers, 226 rules
    virtual bool Next(int cursor, lmgLayer_t&) = 0;
    virtual bool Next(int cursor, lmgLayerRule_t&) = 0;
    virtual void CloseCursor(int cursor) = 0;
    virtual bool BeginEdit() = 0;
    virtual bool CancelEdit() = 0;  // takes back everything since BeginEdit
    virtual bool EndEdit() = 0;
};

class drSheet_c {  // the paper of the open drawing; changes reach it with Modify
public:
    virtual ~drSheet_c() = default;
    virtual bool GetSize(double& width, double& height) = 0;
    virtual bool SetSize(double width, double height) = 0;
    virtual void GetWindowPlacement(int (&)[14]) = 0;
    virtual bool Modify() = 0;
};

namespace drawings {

class DrawingResources_i {
public:
    // Layouts. Null: none; a name that is no plain file name opens nothing. Results are 1 done, 0 not.
    drLayout_c* GetCurrentLayout();
    int SetCurrentLayout(drLayout_c*);
    int CloseCurrentLayout();
    drLayout_c* CreateLayout(const char* name);
    drLayout_c* OpenLayout(const char* name);
    int DeleteLayout(const char* name);  // 0 for layouts outside the model folder
    int SaveLayout(drLayout_c*);
    bool IsLayoutModified(drLayout_c*);
    std::string GetLayoutName(drLayout_c*);
    drLayout_c* CopyLayout(drLayout_c*, const char* name);
    std::vector<std::string> ListLayouts();
    std::vector<gr_layout_sheet_t> ListSheets(drLayout_c*);
    std::vector<gr_layout_table_t> ListTables(drLayout_c*, int sheet = 0);  // 0 all
    std::vector<gr_layout_size_t> ListFixedSizes(drLayout_c*);
    int GetCalculatedSize(drLayout_c*, gr_layout_size_t&);
    int InsertFixedSize(drLayout_c*, gr_layout_size_t&);  // fills the identifier
    int InsertCalculatedSize(drLayout_c*, gr_layout_size_t&);
    int InsertSheet(drLayout_c*, gr_layout_sheet_t&);
    int InsertTable(drLayout_c*, gr_layout_table_t&);
    int DeleteSize(drLayout_c*, int identifier);
    int DeleteSheet(drLayout_c*, int identifier);  // with its tables
    int DeleteTable(drLayout_c*, int identifier);
    int ModifySize(drLayout_c*, const gr_layout_size_t&);
    int ModifySheet(drLayout_c*, const gr_layout_sheet_t&);
    int ModifyTable(drLayout_c*, const gr_layout_table_t&);

    // Attribute files. Mode "r": the first hit in the folder of the model, project, firm and system, empty when there is none; "w": the
    // place in the model's folder, which is made. Folder null: "attributes". Names that lead out of the folder are refused.
    std::string FindAttributeFile(const std::string& name, const char* folder, const char* mode);
    std::string FindAttributeFile(const std::string& name, const char* folder, const char* mode, const std::string& modelFolder);
    std::string GetLastAttributeFileName();
    std::vector<drNamedFile_s> GetMarkTemplates();
    bool GetSymbolFiles(std::vector<std::string>&);

    // Hatches: a few are built in and go by code, patterns by name.
    std::vector<std::string> GetHatchNames();
    std::string GetHatchName(int code);
    void DrawBuiltInHatch(int code, const Vector_c (&corners)[4], int colour);
    void DrawHatchSample(int index, const Vector_c (&corners)[4], int colour, double angle, double sx, double sy, double);

    // Tables of rules as texts
    std::vector<grclaDrawingViewCreationRow_ci> ParseViewRows(const std::string&);
    std::string FormatViewRows(const std::vector<grclaDrawingViewCreationRow_ci>&);
    std::string FormatClassicViews(const drClassicViews_s&);
    void SplitClassicViews(const std::string&, drClassicViews_s&);
    std::vector<grclaViewSetDimensioningRow_c> ParseDimensioningRules(const std::string&);
    std::string FormatDimensioningRules(const std::vector<grclaViewSetDimensioningRow_c>&);
    drRuleRegistry_c& DimensioningRules();
    std::vector<drObjectGroupRule_s> ParseObjectGroupRules(const std::string&);
    std::string FormatObjectGroupRules(const std::vector<drObjectGroupRule_s>&);

    // Settings for single objects of a view; view 0: of the drawing
    void ClearClassifier(int view = 0);
    bool AddClassifierRow(int view, int type, const std::string& filter, const std::string& attributes);
    bool GetClassifierRows(int view, std::vector<int>& types, std::vector<std::string>& filters, std::vector<std::string>& files);
    int GetClassifierId();
    std::string GetClassifierText(int view = 0);

    // Filters: identifiers of the text store
    int StoreFilter(int previous, const std::string& ruleTable);
    std::string GetFilterText(int);
    bool GetCachedFilter(const std::string& file, int type, std::string&);
    void CacheFilter(const std::string& file, int type, const std::string&);

    std::unique_ptr<lmgLayerStore_c> CreateLayerStore();
    std::unique_ptr<drSheet_c> GetSheet();
    std::vector<std::string> GetPlacedTemplates();  // of the current layout's tables
    bool GetTemplateName(int table, std::string&);
    bool SetDrawingFrames(const drFrames_s&);
};

}  // namespace drawings
