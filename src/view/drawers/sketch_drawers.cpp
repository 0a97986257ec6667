/*
 * Draws the outline and the items of a sketch, and the handles of objects. Each redraw first takes
 * the old picture away and then asks the model for the present figures. A registered observer
 * turns changes of single items into redraws in the current sketch. The switch isOn stops the
 * drawing but not the erasing, so a sketch redrawn while it is off disappears.
 */
#include "view/drawers/sketch_drawers.h"

#include <memory>

#include "base/model_library.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/grafo/sketch_items.h"
#include "view/libio/draw_views.h"
#include "view/selection/selection_table.h"
#include "view/space/co_view_space.h"

namespace {

bool isOn = true;
// The observer is removed by this name, so GetName has to answer with the same one.
constexpr const char* observerName = "SketchDrawer";

void drawItem(const model::SketchFigure_s& item) {
    if (!isOn || item.isHidden) return;
    coViewSpace_c space;
    drDrawSketchItem(item, space);
}

class drGRAFOSketchItemDrawer_c : public SketchObserver_i {
public:
    std::string GetName() const override { return observerName; }
    void OnItemAdded(coSketchItem_c& item) override { drDrawSketchItemById(item.GetId(), models().GetCurrentSketch()); }
    void OnItemChanged(coSketchItem_c& item) override { OnItemAdded(item); }
    void OnItemRemoved(coSketchItem_c& item) override {
        selt_unselect_object(item.GetId(), 0);
        io_unplot_object(item.GetId());
        // Not only the item goes: without it the outline may no longer be closed, so the whole
        // sketch is drawn again.
        drDrawSketchWithItems(models().GetCurrentSketch());
    }
};

// Tries the record types in turn. Items, loads and pour breaks answer at once; the points of
// rebars are collected and those of a contour added. Axis points serve only when nothing was
// collected.
std::vector<Vector_c> handlesOf(int id) {
    std::vector<Vector_c> corners;
    if (models().dbGetObjectType(id) != DB_PART) {  // as most are
        if (db_sketch_item_s item; drReadRecord(id, item)) return item.points;
        if (db_load_s load; drReadRecord(id, load)) return load.points;
        if (db_pour_break_s between; drReadRecord(id, between))  // the ends of the line by which it was made
            return between.vertices.size() == 4 ? std::vector{between.vertices[0], between.vertices[1]} : std::vector<Vector_c>();
        if (db_rebar_s bars; drReadRecord(id, bars))
            for (const db_polygon_s& polygon : bars.polygons) corners.insert(corners.end(), polygon.points.begin(), polygon.points.end());
    }
    for (const db_corner_s& corner : models().GetContour(id, false)) corners.push_back(corner.p);
    return corners.empty() ? models().GetAxisPoints(id) : corners;
}

}  // namespace

bool drIsSketchDrawingOn() { return isOn; }
void drSetSketchDrawingOn(bool on) { isOn = on; }

void drDrawSketch(int sketch) {
    if (!sketch) return;
    io_unplot_object(sketch);
    if (!isOn) return;
    coViewSpace_c space;
    space.PushGlobalCoordinateSystem();
    space.DeleteSegment(sketch, 0);
    space.CreateObjectSegment(sketch, 94);
    space.SetColor(1);
    space.SetLineType(1);
    space.SetLineWidth(2);
    for (const std::vector<Vector_c>& outline : model::GetSketchOutlines(sketch)) drDrawPolyline(space, outline);
    space.SetLineWidth(0);
    space.CloseSegment();
}

void drDrawSketchItems(int sketch) {
    for (const model::SketchFigure_s& item : model::GetSketchFigures(sketch)) {
        // Hidden items are erased too, though drawItem then draws nothing for them.
        io_unplot_object(item.id);
        drawItem(item);
    }
}

void drDrawSketchWithItems(int sketch) {
    drDrawSketch(sketch);
    drDrawSketchItems(sketch);
}

void drDrawSketchItemById(int id, int sketch) {
    io_unplot_object(id);
    for (const model::SketchFigure_s& item : model::GetSketchFigures(sketch, id)) drawItem(item);
}

void drRegisterSketchDrawer() { models().Sketches().AddObserver(std::make_shared<drGRAFOSketchItemDrawer_c>()); }
void drUnregisterSketchDrawer() { models().Sketches().RemoveObserver(observerName); }

void drDrawPolyline(coViewSpace_c& space, std::span<const Vector_c> points) {
    for (size_t i = 1; i < points.size(); ++i) {
        space.MoveTo(points[i - 1]);
        space.LineTo(points[i]);
    }
}

// Without a record the answer is 0 and nothing is drawn; otherwise && turns the answer of
// DrawHandles into 0 or 1.
int drDrawObjectHandles(int id) {
    db_object_s object;
    return drReadRecord(id, object) &&
           coViewSpace_c().DrawHandles(id, models().GetHandleNumber(id, 1), object.selectType, handlesOf(id), 0);
}

// Takes the number of handles from the points the object has now, not from those it had when they
// were drawn.
int drEraseObjectHandles(int id) {
    db_object_s object;
    return drReadRecord(id, object) &&
           coViewSpace_c().EraseHandles(id, models().GetHandleNumber(id, 1), object.selectType, static_cast<int>(handlesOf(id).size()));
}
