#pragma once

// Finding drawing objects; views and the conversion of points between them.
//
// A view is addressed by its world: 0 none, 1 to 9 model views, 10 the sheet, from 11 on views of the open drawing. `view` means that
// number, `viewId` the identifier of the view's record. M: millimetres of the model in the view's own system. P: millimetres on paper from
// the view's origin. S: on the sheet, P + origin. From M to P the scale divides, the gaps of shortened views fall out, reflected views are
// mirrored; zero stays zero. On the sheet all three are one. Records keep M.

#include <memory>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "plana/classes.h"
#include "plana/selection.h"

struct drFrame_s {
    Vector_c origin;
    double width = 0, height = 0;
};
struct drRect_s {
    Vector_c min, max;
};
struct drSegment_s {
    Vector_c start, end;
};

class grdbRelation_c {  // relation 0 any, else the type of the child
public:
    static std::vector<int> GetIDsOfChildren(int id, int relation);
    static std::vector<int> GetIDsOfFathers(int id, int relation);
};

namespace drawings {

class DrawingObjects_i {
public:
    // The view bracket: keeps the current view, segment group and pens, changes them, brings them back. Nests. Prefer ViewScope.
    void BeginActiveDrawingWork();
    bool SetWorkingView(int view);
    void EndActiveDrawingWork();
    int GetWorkingView();

    // Views
    int GetIdentifierOfWorld(int view);      // 0 for the sheet and unknown ones
    int GetWorldOfView(int viewId);          // 10 for 0
    int GetHighestWorld();                   // 0: no view
    int GetViewAtPoint(double x, double y);  // the topmost one whose frame holds the point of the sheet, else 10
    std::string GetDrawingWindowName();
    std::string GetDrawingWorldName();
    double GetViewScale(int view);                   // denominator; 1 for the sheet and unknown ones
    double GetDistanceFactor(int viewId, int view);  // from distances on paper to those of the view; either may be 0
    Vector_c GetViewReferencePoint(int view);        // its origin on the sheet
    drFrame_s GetViewFrame(int viewId);
    std::vector<drRect_s> GetViewRectangles(int view);   // visible pieces of a shortened view
    std::vector<drSegment_s> GetViewSegments(int view);  // lines of its frame
    Ids_t GetViews(bool ordered = true);                 // identifiers; ordered: parents before children
    Ids_t GetChildViews(int viewId);
    void RemoveWorld(int view);
    void ViewMoved(grclaView_c&, double dx, double dy, int = 1);  // what lies in it follows

    // Points. The first four in the working view.
    void PointToView(Vector_c&);    // M → P
    void PointFromView(Vector_c&);  // P → M
    Vector_c ProjectPoint(Vector_c p) {
        PointToView(p);
        return p;
    }
    Vector_c UnprojectPoint(Vector_c p) {
        PointFromView(p);
        return p;
    }
    void VectorToView(Vector_c&);     // direction and length alone: gaps don't matter
    Vector_c SheetToGroup(Vector_c);  // S → P
    Vector_c GroupToSheet(Vector_c);
    void ConvertPoint(int fromView, int toView, Vector_c&);  // M of one view → M of another, by way of the sheet
    Vector_c ToCorePoint(int view, Vector_c);                // of the programming interface: M along global axes → M
    Vector_c FromCorePoint(int view, Vector_c);

    // State that the application keeps for a view, model views as well
    int CreateViewData(int view);
    int CreateViewHandle(int view);
    bool SelectViewHandle(int);
    bool SelectViewData(int);
    void ReleaseViewData(int);
    void ReleaseViewHandle(int);
    void SetUpView(const geometry::Extrema_c& box, double depth, double scale);

    // Objects. (id, 0) and (id, view): the stored one, empty when there is none of the class. (0, view): a new one in that view.
    // (0, 0): a detached one that carries attributes. The handle belongs to the caller.
    std::unique_ptr<drObject_c> GetObjectById(int id, int view = 0);  // of any class; (0, view) a new text
    // (id, 0) by identifier; (0, view, null) by world; (0, 0, file or null) a new view, made from the attribute file.
    std::unique_ptr<grclaView_c> GetViewObject(int viewId, int view, const char* attributeFile = nullptr);
    std::unique_ptr<grclaText_c> GetText(int id, int view = 0);
    std::unique_ptr<grclaMark_c> GetMark(int id, int view = 0);
    std::unique_ptr<grclaWeldMark_c> GetWeldMark(int id, int view = 0);
    std::unique_ptr<grclaWeld_c> GetWeldObject(int id, int view = 0);
    std::unique_ptr<grclaSymbol_c> GetSymbol(int id, int view = 0);
    std::unique_ptr<grclaPart_c> GetPart(int id, int view = 0);
    std::unique_ptr<drRebar_c> GetRebar(int id, int view = 0);
    std::unique_ptr<grclaGrid_c> GetGrid(int id, int view = 0);
    std::unique_ptr<grclaGridLine_c> GetGridLine(int id, int view = 0);
    std::unique_ptr<grclaDetailMark_c> GetDetailMark(int id, int view = 0);
    std::unique_ptr<grclaSectionMark_c> GetSectionMark(int id, int view = 0);
    std::unique_ptr<drDimensionBase_c> GetDimension(int id, int view = 0);
    std::unique_ptr<drStraightDimension_c> GetStraightDimension(int id, int view = 0);
    std::unique_ptr<grclaDimensionSetBase_c> GetDimensionSet(int id, int view = 0);
    std::unique_ptr<grclaStraightDimensionSet_c> GetStraightDimensionSet(int id, int view = 0);
    std::unique_ptr<drLine_c> GetLine(int id, int view = 0);
    std::unique_ptr<grclaArc_c> GetArc(int id, int view = 0);
    std::unique_ptr<grclaCircle_c> GetCircle(int id, int view = 0);
    std::unique_ptr<drRectangle_c> GetRectangle(int id, int view = 0);
    std::unique_ptr<drPolygon_c> GetPolygon(int id, int view = 0);
    std::unique_ptr<drPolyline_c> GetPolyline(int id, int view = 0);
    std::unique_ptr<grclaCloud_c> GetCloud(int id, int view = 0);
    std::unique_ptr<grclaPlugin_c> GetPlugin(int id, int view, std::vector<grclaPluginInput_c>* inputs = nullptr);
    std::unique_ptr<drDrawing_c> GetDrawing(int id = 0, int view = 0);  // the current one, a stored one's properties, or new (-1)

    // Questions. Types: "plana/types.h".
    Ids_t GetObjectIds(int type);  // 0 all; ascending
    Ids_t GetObjectIds(int type, int view);
    int GetObjectType(int id);  // 0 unknown
    int GetViewOfObject(int id, int sub = 0, int type = 0);
    bool IsValidObject(int id);
    Ids_t GetModelRelations(int object, int code);  // 129 members of an assembly, 45 its assembly, 34 the object that a drawing documents
    int GetModelObject(int drawingObject, int type = 0);
    int GetModelObjectKind(int id);  // GrModelObjectKind_e, of a drawing or a model object
    int GetDrawingObjectOf(int modelObject, int view);
    int GetOwner(int leaderLine);
    int GetDimensionSetOf(int dimension);
    Ids_t GetMembers(int set);
    int GetAssociatedObject(int id);
    Ids_t GetRelatedObjects(int id);

    // Records ("plana/records.h"). A write that changes something posts the event of the type, as Modify does.
    bool ReadRecord(int id, model::store::Record_s&);
    bool WriteRecord(const model::store::Record_s&);
    bool ReadPartRecord(int modelObject, int view, drPart_s&);
    bool GetForeignObject(int graphic, drForeignObject_s&);  // false: it carries none
    bool SetForeignObject(int graphic, const drForeignObject_s&);

    // Walking over a snapshot: changes meanwhile do no harm. With an index only rows of that key, for views the world: "gr_dim_set_idx",
    // "gr_drawing_part_v_idx", "gr_grid_line_father_id", "gr_cut_cutworld_idx", "gr_detail_view_world_index", "gr_filter_id_idx".
    int OpenObjectIterator(int type, const char* index = nullptr, int key = 0);
    bool NextRecord(int cursor, model::store::Record_s&);  // passes over records of another struct
    bool NextObject(int cursor, int& id, int& type);       // of any
    void CloseObjectIterator(int cursor);

    bool GetPluginRecord(int id, drPlugin_s&);
    int SetCurrentPluginObject(int id);  // objects inserted from now on are its children; answers the previous one
    bool DeleteObjectById(int id);
    Ids_t GetAttachedRows(int owner, int table);
    bool GetObjectStringProperty(int id, const char* name, std::string&);        // id 100: the drawing
    void SetObjectStringProperty(int id, const char* name, const std::string&);  // empty removes

    // Selecting
    bool SelectDimensionSet(int);
    bool UnselectDimensionSet(int);
    int GetDimensionSelectionLevel();  // 256 single dimensions, 257 sets
    int GetGridSelectionLevel();       // 302 grid lines, 275 grids
    void SetSelectSwitches(const grseSelectSwitches_s&);
    bool HighlightObject(int id, int sub, int type, bool on);
    bool IsExcludedFromSelectAll(int id, int test);  // 1 hidden in its view, 2 in a hidden group of marks

    // Kinds
    int GetMarkKind(int id);                 // 0 part 1 bolt 2 joint 3 neighbour 4 reinforcement 7 surface treatment
    int GetTextKind(int id);                 // GrTextCategory_e
    int GetGraphicKind(int id);              // GrShape_e
    int GetRebarGroupKind(int modelObject);  // 1 to 5 bars, 6 to 8 meshes
    bool IsTextMark(int);
    bool IsMergedMark(int);
    bool IsGroupMark(int);
    bool IsLevelMark(int);
    bool IsNote(int);
    bool IsDimensionSetLinkable(const Ids_t&);
    bool AreDimensionSetsLinked(const Ids_t&);
    bool AreDimensionSetsParallel(const Ids_t&);
    bool CanCarryNote(int);
    bool IsViewRotatable(int);
};

}  // namespace drawings
