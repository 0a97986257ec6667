// Which objects of a drawing the mouse moves, and by which handles.

#include <algorithm>
#include <type_traits>

#include "drawings/interactive/base_point_handles.h"
#include "drawings/interactive/dimension_handles.h"
#include "drawings/interactive/handle_restrictors.h"
#include "drawings/interactive/interactive_detail_mark.h"
#include "drawings/interactive/interactive_view.h"
#include "drawings/interactive/leader_line_handles.h"
#include "drawings/interactive/line_end_handles.h"
#include "drawings/interactive/mouse_operation.h"
#include "drawings/interactive/object_handles.h"
#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// With parts, the rows can carry other ids than the object asked for, such as those of its leader
// lines.
drSelection_t handlesOf(int id, bool withParts) { return grseSelectionInfo_c::FromObject(id, withParts).Items(); }

// Decides in the unrestricted move whether the base points come along. A weld mark stands by
// itself without a weld, a text without an associated object; marks never do.
bool standsByItself(const drObject_c& object) {
    if (const auto* weld = dynamic_cast<const grclaWeldMark_c*>(&object)) return !weld->GetWeldId();
    return object.GetType() == GR_O_TEXT && !plana().GetAssociatedObject(object.GetId());
}

// Such a rectangle is moved as a whole, whatever handles of it are selected.
bool carriesSomething(const drObject_c& graphic) { return !grdbRelation_c::GetIDsOfChildren(graphic.GetId(), GR_O_FOREIGN_OBJECT).empty(); }

// --- With handles

class grcmdMoveObjects_ci final : public grcmdMouseOperation_ci {
    // Read once when the operation is built, before the objects are visited. It spares a query for
    // each object in the usual case.
    const bool hasHandles = !grseSelectionInfo_c::FromSubObjects().Items().empty();  // selected; mostly whole objects are dragged
    // Hides the function of the same name outside the class; without the :: it would call itself.
    // An empty answer leads to the move handle in most visits.
    drSelection_t handlesOf(int id, bool withParts) const { return hasHandles ? ::handlesOf(id, withParts) : drSelection_t(); }

public:
    using grcmdMouseOperation_ci::grcmdMouseOperation_ci;
    // Kinds that aren't in this list are not written, even if they were shown moving.
    bool Finish() override {
        ModifyThoseOf({GR_O_GRAPHIC_OBJECT, GR_O_SECTION_MARK, GR_O_DETAIL_MARK, GR_O_GRID_LINE, GR_O_WELD, GR_O_TEXT, GR_O_MARK,
                       GR_O_DRAWING_VIEWS, GR_O_DIMENSION});
        return false;
    }

private:
    // Selected handles of the object itself are added one by one. If only its parts have some, it
    // takes part without a handle and stays where it is. With neither, it gets the move handle and
    // goes as a whole.
    bool AddObject(std::unique_ptr<gruiObject_c> object) {
        if (!Add(std::move(object))) return false;
        const int id = Last().GetDrawingObject()->GetId();
        const drSelection_t handles = handlesOf(id, false);
        for (const drSelected_s& handle : handles) AddHandle(handle.sub);
        if (handles.empty() && handlesOf(id, true).empty()) AddHandle(gruiMoveHandle);
        return true;
    }

    // The middle of a line bends it; with another handle it stays as it is.
    bool Visit(drLine_c* line) override {
        // With one handle or none the usual way applies, so a middle selected alone does bend the
        // line. With handles 1 and 3 selected, only 1 is added.
        const drSelection_t handles = handlesOf(line->GetId(), false);
        if (handles.size() < 2) return AddObject(gruiLine_ci::Create(Take(line)));
        if (!Add(gruiLine_ci::Create(Take(line)))) return false;
        constexpr int middle = 3;
        for (const drSelected_s& handle : handles)
            if (handle.sub != middle) AddHandle(handle.sub);
        return true;
    }
    bool Visit(drRectangle_c* rectangle) override {
        // Asked before Take hands the rectangle over. If it carries something, selected corners
        // are ignored and only the move handle is added.
        const bool isFixed = carriesSomething(*rectangle);
        return isFixed ? AddWithMoveHandle(gruiDefaultFixedObject_ci::Create(Take(rectangle)))
                       : AddObject(gruiRectangle_ci::Create(Take(rectangle)));
    }
    bool VisitFile(drForeignGraphic_c* file) {  // slow to draw: only a pull at its frame draws it anew
        // Shared by the four kinds of files below. Without a selected handle the file moves as a
        // fixed object; with one, its frame is changed.
        const bool isPulled = !handlesOf(file->GetId(), false).empty();
        return isPulled ? AddObject(gruiFileFrame_ci::Create(Take(file)))
                        : AddWithMoveHandle(gruiDefaultFixedObject_ci::Create(Take(file)));
    }
    bool Visit(grclaTextFile_c* file) override { return VisitFile(file); }
    bool Visit(grclaEmbeddedObject_c* file) override { return VisitFile(file); }
    bool Visit(grclaLink_c* link) override { return VisitFile(link); }
    bool Visit(grclaDrawingLink_c* link) override { return VisitFile(link); }
    bool Visit(drPolygon_c* polygon) override { return AddObject(gruiPolygon_ci::Create(Take(polygon))); }
    bool Visit(drPolyline_c* polyline) override { return AddObject(gruiPolyline_ci::Create(Take(polyline))); }
    bool Visit(grclaCloud_c* cloud) override { return AddObject(gruiCloud_ci::Create(Take(cloud))); }
    bool Visit(grclaArc_c* arc) override {  // its ends stay on its circle
        Vector_c start, middle, end;
        // The points and the centre are read before the arc goes over to its interactive object,
        // because the restrictors are made only afterwards. The middle handle gets none, so it can
        // change the radius.
        arc->GetArcPoints(start, middle, end);
        const Vector_c centre = arc->GetCoordinateSystem().origin;
        const drSelection_t handles = handlesOf(arc->GetId(), false);
        if (!Add(gruiArc_ci::Create(Take(arc)))) return false;
        constexpr int ofMiddle = 3;
        for (const drSelected_s& handle : handles)
            AddHandle(handle.sub, 0, handle.sub == ofMiddle ? nullptr : grcmdPointToArcRestrictor_ci::Create(start, end, centre));
        // Evaluated after the handles have been added: an arc without selected ones moves as a
        // whole.
        return !handles.empty() || AddHandle(gruiMoveHandle);
    }
    bool Visit(grclaCircle_c* circle) override { return AddObject(gruiCircle_ci::Create(Take(circle))); }

    bool Visit(drAngleDimension_c* d) override { return AddObject(gruiAngleDimension_ci::Create(Take(d))); }
    bool Visit(drRadiusDimension_c* d) override { return AddObject(gruiRadiusDimension_ci::Create(Take(d))); }
    bool Visit(drCurvedDimensionOrthogonal_c* d) override { return AddObject(gruiCurvedDimensionOrthogonal_ci::Create(Take(d))); }
    bool Visit(drCurvedDimensionRadial_c* d) override { return AddObject(gruiCurvedDimensionRadial_ci::Create(Take(d))); }
    bool Visit(drStraightDimension_c* d) override {
        // Needed below, when the dimension has already been taken over.
        const int set = d->GetSet();
        if (!Add(gruiDimensionBase_ci::Create(Take(d)))) return false;
        const int id = Last().GetDrawingObject()->GetId();
        const drSelection_t handles = handlesOf(id, false);
        for (const drSelected_s& handle : handles) AddHandle(handle.sub);
        // Collecting a set brings in all its dimensions. If a handle is selected anywhere in the
        // set, those without one must stay; otherwise a pull at one dimension would move its
        // neighbours too.
        if (handles.empty() && handlesOf(id, true).empty() && handlesOf(set, true).empty()) AddHandle(gruiMoveHandle);
        return true;
    }

    bool Visit(grclaGridLine_c* line) override { return AddObject(gruiGridLine_ci::Create(Take(line))); }
    bool Visit(grclaSectionMark_c* mark) override {  // the end whose label is nearer to the mouse
        // Relies on the view that Initialize sets around each visit. The extensions are added in
        // the projection, and only then are the labels converted to the sheet, where the mouse
        // started.
        const Vector_c start = plana().ProjectPoint(mark->GetSectionStart()), end = plana().ProjectPoint(mark->GetSectionEnd());
        const Vector_c along = geometry::Normalised(end - start);
        const auto distance = [&](const Vector_c& label) {
            return geometry::Distance(plana().GroupToSheet(label), {StartPoint().x, StartPoint().y, 0});
        };
        // With labels at (-5, 0) and (105, 0) on the sheet and a press at (90, 0), the distances
        // are 95 and 15, so the end is pulled. At equal distance it is the start. Selected handles
        // play no part.
        const bool isEnd = distance(end + along * mark->GetEndExtension()) < distance(start - along * mark->GetStartExtension());
        return Add(gruiSectionMark_ci::Create(Take(mark))) && AddHandle(isEnd ? gruiMoveHandle : 10001);
    }
    bool Visit(grclaDetailMark_c* mark) override { return AddObject(gruiDetailMark_ci::Create(Take(mark))); }
    bool Visit(grclaView_c* view) override {
        if (!Add(gruiView_ci::Create(Take(view)))) return false;
        const int id = Last().GetDrawingObject()->GetId();
        // The number of the handle contains the world it lives in: 1210 gives 210 / 100, that is
        // 2. Numbers below 1100 give 0 or less and are passed over, since AddHandle would take 0
        // for the usual world.
        for (const drSelected_s& handle : handlesOf(id, false))
            if (const int world = (handle.sub - 1000) / 100; world > 0) AddHandle(handle.sub, 0, nullptr, world);
        // Depends on what is selected, not on what was added above: a view whose selected handles
        // were all passed over gets no move handle.
        if (handlesOf(id, true).empty()) AddHandle(gruiMoveHandle);
        return true;
    }

    // Marks, texts and weld marks
    bool AddLabelled(std::unique_ptr<grclaHasLeaderLineContainer_c> object, std::unique_ptr<gruiHandleRestrictor_c> ofBasePoint) {
        constexpr int alongLine = 4;
        // Such an object can only slide along the line through its first two placing points. These
        // are read before the object is handed over, and its other selected handles are ignored.
        const bool slides = object->GetPlacingKind() == alongLine;
        const Vector_c a = object->GetPlacingPoint(0), b = object->GetPlacingPoint(1);
        if (!Add(gruiHasLeaderLineContainer_ci::Create(std::move(object)))) return false;
        const drObject_c& drawn = *Last().GetDrawingObject();
        if (slides) {
            Vector_c at;
            static_cast<const grclaPlaceable_c&>(drawn).GetPosition(at);
            // Starts at the present position, so the restrictor knows where on the line the object
            // stands.
            AddHandle(gruiMoveHandle, 0, grcmdPointToLineRestrictor_ci::Create(a, b, at));
            return true;
        }
        // Rows come from the object and its leader lines. A point of a leader line is added with
        // the id of the line as identifier and its number as tag, the form in which the
        // interactive object looks it up. For the base point the code goes into the tag. Other
        // handles are identifiers without a tag.
        drSelection_t handles = handlesOf(drawn.GetId(), true);
        // Highest id first, and within one id the highest number first, so 10002 comes before
        // 10001 and before the points of a line. MouseMove goes through the handles in the order
        // in which they are added here.
        std::ranges::sort(handles, [](const drSelected_s& x, const drSelected_s& y) { return x.id != y.id ? x.id > y.id : x.sub > y.sub; });
        for (const drSelected_s& handle : handles)
            if (handle.sub == gruiBasePointHandle)
                AddHandle(handle.id, handle.sub, std::move(ofBasePoint));
            else if (handle.type == GR_O_LEADERLINE)
                AddHandle(handle.id, handle.sub);
            else
                AddHandle(handle.sub);
        // Nothing selected on the object or its lines: it moves as a whole, and the beginnings of
        // its lines follow.
        if (handles.empty()) AddHandle(gruiMoveHandle);
        return true;
    }
    bool Visit(grclaMark_c* mark) override {
        constexpr int ofReinforcement = 4;
        // The restrictor is made from the mark while the visit still owns it, and holds the base
        // point to the object of the model that the mark belongs to.
        auto restrictor = plana().GetMarkKind(mark->GetId()) == ofReinforcement ? grcmdPointToRebarRestrictor_ci::Create(mark)
                                                                                : grcmdPointToModelObjectRestrictor_ci::Create(*mark);
        return AddLabelled(Take(mark), std::move(restrictor));
    }
    bool Visit(grclaWeldMark_c* mark) override {
        // Without a weld there is nothing in the model to hold the base point to, and it moves
        // freely.
        auto restrictor = mark->GetWeldId() ? grcmdPointToModelObjectRestrictor_ci::Create(*mark) : nullptr;
        return AddLabelled(Take(mark), std::move(restrictor));
    }
    bool Visit(grclaText_c* text) override {
        const bool isLevel = text->IsLevelMark();
        // A level mark without selected handles is moved as a plain object, without the treatment
        // of leader lines. With handles it goes on below, but its base point is left free.
        if (isLevel && handlesOf(text->GetId(), true).empty()) return AddObject(gruiDefaultObject_ci::Create(Take(text)));
        const bool isTied = !isLevel && plana().GetAssociatedObject(text->GetId());
        auto restrictor = isTied ? grcmdPointToModelObjectRestrictor_ci::Create(*text) : nullptr;
        return AddLabelled(Take(text), std::move(restrictor));
    }
    // The cast picks the visit for texts. Without it, the call would find this same function again
    // and never end. The same goes for the three below.
    bool Visit(grclaSymbol_c* symbol) override { return Visit(static_cast<grclaText_c*>(symbol)); }
    bool Visit(grclaRevisionMark_c* mark) override { return Visit(static_cast<grclaText_c*>(mark)); }
    bool Visit(grclaTextMark_c* mark) override { return Visit(static_cast<grclaText_c*>(mark)); }
    bool Visit(grclaNoteGroup_c* note) override { return Visit(static_cast<grclaText_c*>(note)); }
};

// --- As a whole

class grcmdMoveObjectsUnrestricted_ci : public grcmdMouseOperation_ci {
public:
    // isCopy is passed on to the interactive objects, and it shuts out the kinds that aren't
    // copied.
    explicit grcmdMoveObjectsUnrestricted_ci(const Vector_c& start, bool isCopy = false) : grcmdMouseOperation_ci(start), isCopy(isCopy) {}
    // Calls Modify for graphic objects only; nothing else is written here.
    bool Finish() override {
        ModifyThoseOf({GR_O_GRAPHIC_OBJECT});
        return true;
    }

protected:
    // Take keeps the type of the object, so Create gets it as what it was visited as. The object
    // always gets the move handle; selected handles are not looked at.
    template <class T>
    bool Place(T* object) {
        return AddWithMoveHandle(gruiDefaultObject_ci::Create(Take(object), isCopy));
    }

private:
    bool Visit(drLine_c* line) override { return Place(line); }
    bool Visit(grclaArc_c* arc) override { return Place(arc); }
    bool Visit(grclaCircle_c* circle) override { return Place(circle); }
    bool Visit(grclaCloud_c* cloud) override { return Place(cloud); }
    bool Visit(drPolygon_c* polygon) override { return Place(polygon); }
    bool Visit(drPolyline_c* polyline) override { return Place(polyline); }
    // The same distinction as in the move with handles: a rectangle that carries something goes
    // the way of the files.
    bool Visit(drRectangle_c* rectangle) override {
        if (!carriesSomething(*rectangle)) return Place(rectangle);
        return PlaceFile(rectangle);
    }
    template <class T>
    bool PlaceFile(T* file) {
        return AddWithMoveHandle(gruiDefaultFixedObject_ci::Create(Take(file), isCopy));
    }
    bool Visit(grclaTextFile_c* file) override { return PlaceFile(file); }
    bool Visit(grclaEmbeddedObject_c* file) override { return PlaceFile(file); }
    bool Visit(grclaLink_c* link) override { return PlaceFile(link); }
    bool Visit(grclaDrawingLink_c* link) override { return PlaceFile(link); }

    // These pass their own type on and not that of a text, which PlaceLabelled relies on to tell
    // plain texts from the rest.
    bool Visit(grclaText_c* text) override { return PlaceLabelled(text); }
    bool Visit(grclaSymbol_c* symbol) override { return PlaceLabelled(symbol); }
    bool Visit(grclaRevisionMark_c* mark) override { return PlaceLabelled(mark); }
    bool Visit(grclaTextMark_c* mark) override { return PlaceLabelled(mark); }
    bool Visit(grclaNoteGroup_c* note) override { return PlaceLabelled(note); }
    bool Visit(grclaWeldMark_c* mark) override { return PlaceLabelled(mark); }

    // When copying, the test comes before Take. The mark is then never taken over, Initialize
    // destroys it, and no copy of it is shown. Dimensions and views do the same.
    bool Visit(grclaMark_c* mark) override { return !isCopy && PlaceLabelled(mark); }
    bool Visit(drAngleDimension_c* d) override { return !isCopy && AddWithMoveHandle(gruiAngleDimension_ci::Create(Take(d))); }
    bool Visit(drRadiusDimension_c* d) override { return !isCopy && AddWithMoveHandle(gruiRadiusDimension_ci::Create(Take(d))); }
    bool Visit(drCurvedDimensionOrthogonal_c* d) override {
        return !isCopy && AddWithMoveHandle(gruiCurvedDimensionOrthogonal_ci::Create(Take(d)));
    }
    bool Visit(drCurvedDimensionRadial_c* d) override {
        return !isCopy && AddWithMoveHandle(gruiCurvedDimensionRadial_ci::Create(Take(d)));
    }
    bool Visit(drStraightDimension_c* d) override { return !isCopy && AddWithMoveHandle(gruiDimensionBase_ci::Create(Take(d))); }
    bool Visit(grclaView_c* view) override {
        // A view with a selected handle is left out, even though this operation moves everything
        // else as a whole.
        return !isCopy && handlesOf(view->GetId(), false).empty() && AddWithMoveHandle(gruiView_ci::Create(Take(view)));
    }

    // What stands by itself takes everything along. Marks, notes and welds of the model go on pointing to their object.
    template <class T>
    bool PlaceLabelled(T* object) {
        // Holds for plain texts only. For symbols, revision marks, text marks and note groups the
        // test isn't even compiled.
        if constexpr (std::is_same_v<T, grclaText_c>)
            if (object->IsLevelMark()) return AddWithMoveHandle(gruiLevelMarkWithBasePoints_ci::Create(Take(object), isCopy));
        // Here the base points move by the same distance as the object. Otherwise, the last line
        // gives it the leader line object, whose move handle shifts the text and the beginnings of
        // the lines and leaves the base point in place.
        if (isCopy || standsByItself(*object)) return AddWithMoveHandle(gruiDefaultObjectWithBasePoints_ci::Create(Take(object), isCopy));
        return AddWithMoveHandle(gruiHasLeaderLineContainer_ci::Create(Take(object)));
    }

    // Set after the base class is built. That is early enough, because visits begin only with
    // Initialize.
    const bool isCopy;
};

// Shows copies moving along with the mouse. It uses the visits of the unrestricted move with
// isCopy set, and its Finish stores nothing, so making the copies is left to whoever runs the
// drag.
class grcmdCopyObjects_ci final : public grcmdMoveObjectsUnrestricted_ci {
public:
    explicit grcmdCopyObjects_ci(const Vector_c& start) : grcmdMoveObjectsUnrestricted_ci(start, true) {}
    bool Finish() override { return false; }
};

// Initialize is called on the finished object, because the visits it leads to are virtual and
// belong to the concrete class.
template <class Operation>
std::unique_ptr<grcmdMouseOperation_ci> make(grcmdObjects_t objects, const Vector_c& start) {
    auto operation = std::make_unique<Operation>(start);
    operation->Initialize(std::move(objects));
    return operation;
}

}  // namespace

// Objects that no visit takes over are destroyed on the way; the operation is returned even if
// none is left.
std::unique_ptr<grcmdMouseOperation_ci> grcmdCreateMoveObjects(grcmdObjects_t objects, const Vector_c& start) {
    return make<grcmdMoveObjects_ci>(std::move(objects), start);
}

std::unique_ptr<grcmdMouseOperation_ci> grcmdCreateMoveObjectsUnrestricted(grcmdObjects_t objects, const Vector_c& start) {
    return make<grcmdMoveObjectsUnrestricted_ci>(std::move(objects), start);
}

std::unique_ptr<grcmdMouseOperation_ci> grcmdCreateCopyObjects(grcmdObjects_t objects, const Vector_c& start) {
    auto operation = make<grcmdCopyObjects_ci>(std::move(objects), start);
    // Draws the copies at once. The other two operations first draw their objects when the mouse
    // moves.
    operation->Redraw();
    return operation;
}
