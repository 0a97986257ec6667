#pragma once

// What the user does in the drawing editor. Points are M coordinates of the view.
//
// A new object takes the stored attributes of its dialog. `int` answers the new object, 0 when refused; `bool` whether it was done.
// Commands post their events but don't paint: end with Update().

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "plana/classes.h"
#include "plana/records/small.h"
#include "plana/selection.h"

struct drAssociativityRule_s {  // which planes of the model the points of a dimension follow
    struct Plane_s {
        int kind = 0;
        std::string label;
    } first, second;
    std::vector<std::array<int, 3>> fits;
    int value1 = 0, value2 = 0;
};

class grclaDimensionCreator_c {
public:
    bool LoadAttributes(const std::string& file, drDimensionBase_c&, grclaDimensionSetBase_c*);
    // Each answers the new set, not null when made.
    std::unique_ptr<grclaDimensionSetBase_c> CreateStraight(int view, const std::vector<Vector_c>&, const Vector_c& direction,
                                                            double distance, const std::string& file, const drDimension_s* pattern,
                                                            bool flag);
    std::unique_ptr<grclaDimensionSetBase_c> CreateAngle(int view, const std::array<Vector_c, 3>&, double distance,
                                                         const std::string& file);
    std::unique_ptr<grclaDimensionSetBase_c> CreateRadius(int view, const std::array<Vector_c, 3>& arc, double distance,
                                                          const std::string& file);
    std::unique_ptr<grclaDimensionSetBase_c> CreateCurved(int view, const std::array<Vector_c, 3>& arc, const std::vector<Vector_c>&,
                                                          double distance, const std::string& file, bool radial);
    bool DeleteSet(int id);
};

namespace drawings {

class DrawingCommands_i {
public:
    // Graphics
    int CreateLine(int view, const Vector_c&, const Vector_c&);
    int CreatePolyline(int view, const std::vector<Vector_c>&);
    int CreatePolygon(int view, const std::vector<Vector_c>&);
    int CreateCloud(int view, const std::vector<Vector_c>&);
    int CreateRectangle(int view, const Vector_c&, const Vector_c&, const char* parameter);
    int CreateArc(int view, const Vector_c& from, const Vector_c& to, const Vector_c& centre);  // counter-clockwise
    int CreateCircle(int view, const Vector_c& centre, const Vector_c& passing);
    void DrawObject(drObject_c&);                                                           // shows it now, without waiting for the queue
    grclaPolygon_c GetCloudOutline(int view, const std::vector<Vector_c>&, double& bulge);  // and of the arcs along it
    // These are not inserted yet. Size 0: computed.
    std::unique_ptr<grclaTextFile_c> CreateTextFile(grclaView_c&, const Vector_c&, const std::string& file, const drSize_s&, int scaling);
    std::unique_ptr<grclaDrawingLink_c> CreateDrawingLink(grclaView_c&, const Vector_c&, int drawing, const std::string& extraInfo,
                                                          const drSize_s&, int scaling);
    std::unique_ptr<grclaEmbeddedObject_c> CreateEmbeddedObject(grclaView_c&, const Vector_c&, const std::string& file, double sx,
                                                                double sy);
    std::unique_ptr<grclaLink_c> CreateLinkObject(grclaView_c&, const Vector_c&, const std::string& address, const std::string& text,
                                                  double width, double height, int type);
    int GetPointCount(const char* kind);  // that "asc", "dwg", "link", "link_drawing" … need

    // Dimensions. Kinds "x" "y" "xy" "free" "ortho" "parallel" "curved" "curved_radial" "radius" "angle"; the set is answered.
    int CreateDimension(int view, const std::vector<Vector_c>&, const char* kind);
    void PrepareDimensionPoints(int view, std::vector<Vector_c>&);  // the last one becomes the place of the line, the others are sorted
    int CreateAngleDimension(int view, const std::array<Vector_c, 4>&, const char* kind);
    int CreateRadiusDimension(int view, const std::array<Vector_c, 4>&, const char* kind);
    void SetDimensionArc(const Vector_c&, const Vector_c&, const Vector_c&);  // for the next curved ones
    int CreateCurvedDimension(int view, const std::vector<Vector_c>&, const char* kind);
    bool CreateGridDimensions(int view);
    bool IsCurveValid(const Vector_c&, const Vector_c&, const Vector_c&);
    bool AddDimensionPoint(int view, const Vector_c&);  // these work on the selected sets
    bool RemoveDimensionPoint(int view, const Vector_c&, int dimension);
    bool SetDimensionZeroPoint(int view, const Vector_c&);
    void SetDimensionDirection(const Vector_c&, const Vector_c&);  // equal points: none
    bool FlipDimension(int id);
    bool FlipDimensionSet(int id, int* reason);  // reason 1: its group cannot be flipped
    bool LinkDimensions();
    bool UnlinkDimensions();
    bool CombineDimensions();
    int JoinDimensionSets(const std::vector<int>&);                         // the surviving set
    void PreviewDimension(const char* kind, const std::vector<Vector_c>&);  // into the open segment
    std::unique_ptr<grclaDimensionCreator_c> GetDimensionCreator();
    std::unique_ptr<drObject_c> CreateDimensionLink(int first, int second);  // not inserted yet
    void RedimensionDrawing(int = 0);
    bool DimensionPartsToGrid(const std::vector<int>&, int directions);  // 1 x, 2 y, 7 both

    // Marks, texts, levels
    bool CreateMarks(const std::vector<int>& parts, const char* parameter);
    bool CreateAllMarks();
    bool UpdateMarks(int kinds = 7);
    bool UpdateSelectedMarks();
    bool UpdateMarksInDrawings(const std::vector<int>&);
    bool UpdateDrawingWelds();
    bool MergeMarks(const drSelection_t&);
    bool SplitMarks(const drSelection_t&);
    int CreateWeldMark(int view, const std::vector<Vector_c>&);  // the first point lies on the weld
    bool RefreshWeldMark(int id);
    bool RefreshWeldMarks(int view);
    bool GetLevelValues(const Vector_c&, int object, int view, double& level, double& second);  // false unless the view looks horizontally
    bool RemoveChangeSymbol(int id);
    int RemoveAllChangeSymbols(int type);  // 254 notes, 264 marks, 0 both; how many
    bool RemoveDimensionPointCloud(int id, const Vector_c&);
    int RemoveAllDimensionPointClouds();

    // Views. Places are points of the sheet.
    int CreateViewFromModel(int view, int mode, const Vector_c&, const Vector_c&);  // 0 area, 1 whole model, 2 work area
    // The view object then tells its world. Before, its box holds two points of the mark's view: the section reaches from one to the
    // other. A box as made: as deep as the drawing's settings say. Marks along an arc are refused.
    bool InsertSectionView(grclaView_c&, grclaSectionMark_c&);
    bool CreateDetailView(const Vector_c& place, grclaView_c&, grclaDetailMark_c&);
    bool InsertDetailMark(grclaDetailMark_c&, int detailView);
    bool CreateViewFromArea(const Vector_c& place, grclaView_c&, grclaDetailMark_c& area);
    bool CreateSectionArrows(int view, const Vector_c&, const Vector_c&);
    bool AddNamedView(const char* name, int drawing, const void* drawingSet, const void* viewSet, int kind, int bound,
                      const Vector_c* place,
                      int& viewId);  // "front" "back" "down" "up" "3d"; place null: the next free spot
    bool AlignViews(int view1, const Vector_c&, int view2, const Vector_c&, int direction);  // moves view 1; 0 horizontally, 1 vertically
    bool PlaceViews();
    bool PlaceView(int view);
    bool RotateViews(const std::vector<int>& viewIds, double degrees);
    bool MoveViewToDrawing(drView_s&, int drawing, bool& stop);  // stop: the target cannot be opened
    bool IncludeViews(const char*);
    void RefreshLinks(int);

    // Editing
    bool MoveObjects(const drSelection_t&, const Vector_c& from, int fromView, const Vector_c& to, int toView);
    bool CopyObjects(const drSelection_t&, const Vector_c& from, int fromView, const Vector_c& to, int toView);
    // Ends of drags with the mouse: in the drawing editor a resizing one moves whole objects, a rotating one copies them.
    bool MoveDragged(const Vector_c& from, const Vector_c& to, int view, const drSelection_t&);  // sub above 0: handles
    bool ResizeDragged(const Vector_c& from, const Vector_c& to, int view, const drSelection_t&);
    bool RotateDragged(const Vector_c& from, const Vector_c& to, int view, const drSelection_t&);
    bool MirrorSelected(int mode, const Vector_c& origin, double degrees);  // 1 move, 2 copy; the origin lies on the sheet
    bool RotateSelected(int mode, const Vector_c& origin, double degrees, int copies);
    bool HasCopyable();  // in the selection
    bool HasMovable();
    bool HasDividable();
    bool HasSplittable();
    bool DivideSelected(int parts);
    bool SplitObject(int view, const Vector_c&);
    bool TrimObject(int id, const Vector_c&, const std::vector<int>& cutters);
    std::unique_ptr<drObject_c> CreatePatch(int view, const Vector_c&, const Vector_c&);
    bool DeleteObjects(const drSelection_t&);
    bool FreePlace(bool again, const drSelection_t&);
    bool HideInView(const drSelection_t&);  // false: its kind cannot be hidden
    bool ShowInView(const drSelection_t&);
    bool HideInDrawing(const drSelection_t&);
    bool ShowInDrawing(const drSelection_t&);

    // Associativity
    void SetAssociativity(bool upperLeft, bool lowerRight, bool zero);
    void RefreshAssociativity();
    bool SetAssociativityRules(int view, const drAssociativityRule_s&);
    bool DeleteAssociativityRules(int view);
    std::vector<drAssociativityRule_s> GetAssociativityRules(int view);
    // P coordinates; unchanged when there is no geometry
    Vector_c NearestPointOnMarked(int mark, const Vector_c&);
    Vector_c NearestPointOnAssociated(int text, const Vector_c&);
    bool NearestPointOnRebar(int mark, int view, Vector_c&);
    std::vector<Vector_c> GetWeldLine(int weld);  // of the model, in the working view: M
    Vector_c GetPlacingPoint(int object, int view, const Vector_c&);

    bool RepairLinks(int drawing);
    std::vector<int> GetLinkedObjects(int drawing);
    bool RemoveLink(int);
    std::string GetCutGroupText(int group);  // 1 → "A" … 26 → "Z", 27 → "AA"
};

}  // namespace drawings
