/*
 * Drags a view on the sheet and pulls the box, the plane or the curved strip that it shows.
 * Handles drive it: UpdateFromHandle either changes the origin kept here or alters the view object
 * directly, and drawing then works from that state. Outlines and handles appear in the views
 * chosen by ShownIn, with points taken from the view through global coordinates into the other
 * view and from there to the sheet. Storing is left to Modify, which also carries a moved plane or
 * strip over to the section mark.
 */
#include "drawings/interactive/interactive_view.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numeric>
#include <utility>
#include <vector>

#include "base/kit/groups.h"
#include "base/options/opt_options.h"
#include "drawings/interactive/handle_point.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "voluma/query_interface.h"
#include "voluma/unroll.h"

using geometry::Dot;
using geometry::Normalised;
using geometry::TransformDirection;
using geometry::TransformPoint;

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

// The first two number the segments kept under the view's id; its outlines use the negative world
// number instead, which stays apart from these as long as worlds are positive. depthHandle follows
// the corners 0 to 7.
constexpr int frameSegment = 1, contentSegment = 2, depthHandle = 8;
using Corners_t = std::array<Vector_c, 8>;  // bits of the index: maximum in x, y, z

geoTransformation_t systemOf(const grclaView_c& view) {
    const drCoordinateSystem_s s = view.GetCoordinateSystem();
    // The view gives points on its axes, not directions; normalising makes their distance from the
    // origin irrelevant, so lengths are not scaled.
    return geometry::CoordinateSystem(s.origin, Normalised(s.xPoint - s.origin), Normalised(s.yPoint - s.origin));
}

Vector_c convert(const Vector_c& p, const grclaView_c& from, const grclaView_c& to) {
    return TransformPoint(systemOf(to).toLocal, TransformPoint(systemOf(from).toGlobal, p));
}

drBox_s shownBox(const grclaView_c& view) {
    return isOn("QZ_VISUALIZE_VIEW_NEIGHBOUR_PART_EXTENSION") ? view.GetExtendedBox() : view.GetExtrema();
}

Corners_t cornersOf(const drBox_s& box) {
    Corners_t corners;
    // Corner 5 is binary 101: maximum in x, minimum in y, maximum in z.
    for (size_t k = 0; k < 8; ++k)
        corners[k] = {k & 1 ? box.max.x : box.min.x, k & 2 ? box.max.y : box.min.y, k & 4 ? box.max.z : box.min.z};
    return corners;
}

// The view in which a section or a detail was cut out.
int fatherOf(const grclaView_c& view) {
    if (view.GetParent()) return view.GetParent();
    // A mark knows its view by world, while callers compare ids, hence the conversion.
    for (const int id : plana().GetObjectIds(GR_O_SECTION_MARK))
        if (const auto mark = plana().GetSectionMark(id); mark && mark->Fields().made_view == view.GetId())
            return plana().GetIdentifierOfWorld(mark->GetViewId());
    for (const int id : plana().GetObjectIds(GR_O_DETAIL_MARK))
        if (const auto mark = plana().GetDetailMark(id); mark && mark->Fields().made_view == view.GetId())
            return plana().GetIdentifierOfWorld(mark->GetViewId());
    return 0;
}

std::unique_ptr<grclaSectionMark_c> markOf(const grclaView_c& section) {  // where it was cut
    for (const int id : plana().GetObjectIds(GR_O_SECTION_MARK))
        if (auto mark = plana().GetSectionMark(id); mark && mark->Fields().made_view == section.GetId() && !mark->Fields().drawing)
            return mark;
    return nullptr;
}

// What a curved section shows: a strip along an arc, seen from outside or inside. Global coordinates.
struct Strip_s {
    solids::Arc_s arc;
    Vector_c centre;
    double outwards = 1, half = 0;  // of the depth; angle of the arc to each side

    // Needs three curve points. If no arc passes through them, half stays 0 and the strip counts
    // as false.
    explicit Strip_s(const grclaView_c& view) {
        const std::vector<Vector_c> curve = view.GetCurvePoints();
        if (!solids::ArcThrough(curve[0], curve[1], curve[2], arc)) return;
        // 1 where the view's z axis points away from the centre, so that a positive depth enlarges
        // the radius; -1 where it points inwards.
        outwards = Dot(TransformDirection(systemOf(view).toGlobal, {0, 0, 1}), arc.out) > 0 ? 1 : -1;
        centre = arc.middle - arc.out * arc.radius;
        // arc.half is a length; divided by the radius it becomes an angle: 50 at radius 100 gives
        // 0.5.
        half = arc.half / arc.radius;
    }
    explicit operator bool() const { return half > 0; }
    // The angle counts from the middle of the arc. The radius stops at 0, or a depth beyond the
    // centre would come out on the far side: radius 100, outwards -1 and depth 150 give 0, not
    // -50.
    Vector_c At(double angle, double depth) const {
        const Vector_c way = arc.out * std::cos(angle) + arc.along * std::sin(angle);
        return centre + way * std::max(arc.radius + outwards * depth, 0.0);
    }
};
// Its handles: the inner and the outer corner of the strip, and three points of the arc.
constexpr int firstCorner = 0, secondCorner = 4, stripHandles[] = {firstCorner, secondCorner, 8, 11, 13};

struct Line_s {
    Vector_c a, b;

    // The variables from and to hold the fractions of the line still inside. With x from 0 to 10
    // and a maximum of 4, step 10 and room 4 lower the upper fraction to 0.4, and b ends at x 4.
    // On false both ends stay as they were.
    bool ClipTo(const Vector_c& min, const Vector_c& max) {  // false: nothing of it lies inside
        const Vector_c way = b - a, start = a;
        double from = 0, to = 1;
        const auto cut = [&](double step, double room) {  // as far as t * step <= room
            // Parallel to this side, the whole line is in or out; lying exactly on it counts as
            // in. A negative step turns the inequality round, so it raises the lower fraction
            // instead.
            if (step == 0) return room >= 0;
            (step > 0 ? to : from) = step > 0 ? std::min(to, room / step) : std::max(from, room / step);
            return from <= to;
        };
        for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
            if (!cut(way.*axis, max.*axis - start.*axis) || !cut(-(way.*axis), start.*axis - min.*axis)) return false;
        a = start + way * from;
        b = start + way * to;
        return true;
    }
};

struct Rectangle_s {  // on the sheet
    Vector_c min, max;

    bool Holds(const Vector_c& p) const { return p.x > min.x && p.x < max.x && p.y > min.y && p.y < max.y; }
};
Rectangle_s frameOf(const grclaView_c& view) {
    constexpr double air = 5;
    const drFrame_s frame = plana().GetViewFrame(view.GetId());
    return {{frame.origin.x - air, frame.origin.y - air, 0}, {frame.origin.x + frame.width + air, frame.origin.y + frame.height + air, 0}};
}

// Its picture follows the mouse by the origin of its group, and the pictures of the views that hang on it with it; nothing is drawn anew.
// It shows how far it reaches, and so do other views, with a handle at each corner of its box and one that moves its plane.
class View_c final : public virtual gruiView_c, public virtual gruiUpdateable_c {
public:
    // Members are initialised in the order of their declaration: view has to come before start,
    // which reads it, and start before origin.
    explicit View_c(std::unique_ptr<grclaView_c> given) : view(std::move(given)), start(view->GetOrigin()), origin(start) {
        if (!isOn("QZ_VISUALIZE_VIEW_CONTENT_WHEN_DRAGGING") || view->IsCurved()) return;
        for (const int part : plana().GetObjectIds(GR_O_DRAWING_PART, view->GetWorld()))
            if (auto solid = solids::GetQueryInterface()->sol_create(plana().GetModelObject(part))) content.push_back(std::move(solid));
    }

    drObject_c* GetDrawingObject() override { return view.get(); }
    bool Draw() override {
        Place(origin - start);
        for (const auto& shown : ShownIn()) ShowIn(*shown);
        if (!content.empty()) ShowContent();
        return true;
    }
    bool Erase() override {
        if (!content.empty()) {
            const drawings::ViewScope scope(view->GetWorld());
            plana().DeleteSegment(view->GetId(), contentSegment);
        }
        for (const auto& shown : ShownIn()) EraseIn(*shown);
        return true;
    }
    bool Restore() override {
        Place({});
        return Erase();
    }
    bool Modify() override {
        // Only a changed origin fixes the view; pulling its box does not.
        if (!(origin == start) && isOn("QZ_CHANGE_DRAGGED_VIEWS_TO_FIXED")) view->Fields().fixed = true;
        view->SetOrigin(origin);
        MoveMark();
        return view->Modify();
    }

    bool DrawHandles() override {
        DrawFrame();
        for (const auto& shown : ShownIn())
            if (ShowIn(*shown)) ForEachHandle(*shown, [](gruiHandlePoint_ci& handle) { handle.Draw(); });
        return true;
    }
    bool EraseHandles() override {
        {
            // The scope ends with this block, before the other views are entered.
            const drawings::ViewScope scope(view->GetWorld());
            plana().DeleteSegment(view->GetId(), frameSegment);
        }
        for (const auto& shown : ShownIn()) {
            EraseIn(*shown);
            // Also those outside the frame: the box may have changed since they were drawn inside
            // it.
            ForEachHandle(
                *shown, [](gruiHandlePoint_ci& handle) { handle.Erase(); }, true);
        }
        return true;
    }

    bool UpdateFromHandle(const gruiHandlePoint_c& handle) override {
        if (handle.GetIdentifier() == gruiMoveHandle) {
            origin = handle.GetPoint();
            return true;
        }
        const auto other = plana().GetViewObject(0, handle.GetWorld());
        if (!other) return false;
        // Undoes the numbering of ForEachHandle: world 3 and k 5 make 1305, and 305 % 100 is 5
        // again.
        const int k = (handle.GetIdentifier() - 1000) % 100;
        if (view->IsCurved()) {
            PullStrip(k, TransformPoint(systemOf(*other).toGlobal, handle.GetPoint()));
            return false;
        }
        const Vector_c to = convert(handle.GetPoint(), *other, *view);
        // to.z is the distance from the present plane, so another call with the handle at rest
        // adds nothing.
        k < depthHandle ? MoveCorner(k, to) : MovePlane(to.z);
        return false;
    }

    Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c& handle) const override {
        if (handle.GetIdentifier() == gruiMoveHandle) return point = origin;
        const auto other = plana().GetViewObject(0, handle.GetWorld());
        if (!other) return point = {};
        const size_t k = static_cast<size_t>(handle.GetIdentifier() - 1000) % 100;
        const drBox_s box = shownBox(*view);
        if (view->IsCurved()) {
            const Strip_s strip(*view);
            // Of the strip handles, 0 and 8 stand at the first end, 11 in the middle, 4 and 13 at
            // the last end. Below, 0 gets the least depth, 4 the greatest, and the others lie on
            // the arc.
            const double angle = k < 4 || k == 8 ? -strip.half : k == 11 ? 0 : strip.half;
            const double depth = k < 4 ? box.min.z : k < 8 ? box.max.z : 0;
            return point = TransformPoint(systemOf(*other).toLocal, strip.At(angle, depth));
        }
        const Vector_c middle = (box.min + box.max) / 2;
        // The plane's handle stands at z 0 of the view, in the middle of its box.
        return point = convert(k < depthHandle ? cornersOf(box)[k] : Vector_c{middle.x, middle.y, 0}, *view, *other);
    }

private:
    // The shift counts from the stored origin, not from the last position, so repeated calls do
    // not add up and an empty one puts the pictures back.
    void Place(const Vector_c& by) const {
        std::vector<int> moved{view->GetId()};
        // The list grows while it is walked, which reaches children of children; an index survives
        // the growth where an iterator would not.
        for (size_t i = 0; i < moved.size(); ++i) {
            const auto stored = plana().GetViewObject(moved[i], 0);
            if (!stored) continue;
            const drawings::ViewScope scope(stored->GetWorld());
            const Vector_c at = stored->GetOrigin() + by;
            if (scope) dxw_setsegmentgroup_origin(dxw_getcurrentsegmentgroup(), at.x, at.y);
            for (const int child : plana().GetChildViews(moved[i])) moved.push_back(child);
        }
    }

    void DrawFrame() const {
        const drawings::ViewScope scope(view->GetWorld());
        const drFrame_s frame = plana().GetViewFrame(view->GetId());
        const Vector_c& corner = frame.origin;
        plana().BeginTemporaryGraphics(1000);
        if (!plana().OpenSegment(view->GetId(), frameSegment)) return;
        dxs_setsegmentdetectability(kit_dxw_getcurrentsegment(), 0);  // a pick means the view
        plana().SetPen(166, 1, 2);
        kit_dxg_move(corner.x, corner.y);
        kit_dxg_line(corner.x, corner.y + frame.height);
        kit_dxg_line(corner.x + frame.width, corner.y + frame.height);
        kit_dxg_line(corner.x + frame.width, corner.y);
        kit_dxg_line(corner.x, corner.y);
        plana().CloseSegment();
    }

    // --- How far it reaches, in itself and in other views

    bool IsItself(const grclaView_c& shown) const { return shown.GetId() == view->GetId(); }

    std::vector<std::unique_ptr<grclaView_c>> ShownIn() const {
        std::vector<std::unique_ptr<grclaView_c>> shown;
        constexpr int invisible = DR_VIEW_SECTION | DR_VIEW_INVISIBLE;
        if (view->IsKind(invisible)) return shown;
        const bool isInOthers = isOn("QZ_VISUALIZE_VIEW_IN_ANOTHER_VIEWS"), isCurved = view->IsCurved();
        // -1 sets no limit to one father, while 0 from fatherOf means that none was found. The
        // marks are searched only where the answer is needed.
        const int father = isCurved || isOn("QZ_VISUALIZE_VIEW_IN_FATHER_VIEW_ONLY") ? fatherOf(*view) : -1;
        for (const int id : plana().GetViews(false)) {
            auto other = plana().GetViewObject(id, 0);
            if (!other) continue;
            // A curved view appears in itself and its father alone; a flat one in others only with
            // the option, and where its box reaches them.
            const bool isWanted = IsItself(*other) || (isCurved && id == father) ||
                                  (!isCurved && isInOthers && (father < 0 || id == father) && !other->ForbidsSectionViews() &&
                                   !other->IsKind(invisible) && Reaches(*other));
            if (isWanted) shown.push_back(std::move(other));
        }
        return shown;
    }

    // Compares the box around the converted corners, so a view at an angle may count as reaching a
    // little further than it does. Touching is not enough: 0 to 10 and 10 to 20 do not overlap.
    bool Reaches(const grclaView_c& other) const {
        geometry::Extrema_c box;
        for (const Vector_c& corner : cornersOf(shownBox(*view))) box.Add(convert(corner, *view, other));
        const drBox_s seen = other.GetExtrema();
        return box.min.x < seen.max.x && box.max.x > seen.min.x && box.min.y < seen.max.y && box.max.y > seen.min.y &&
               box.min.z < seen.max.z && box.max.z > seen.min.z;
    }

    using Lines_t = std::vector<std::vector<Vector_c>>;

    Lines_t BoxIn(const grclaView_c& shown) const {
        Corners_t corners = cornersOf(shownBox(*view));
        for (Vector_c& p : corners) p = convert(p, *view, shown);
        Lines_t edges;
        // An edge runs from the corner with the bit clear to the one with it set, so the twelve
        // edges come once each: corner 1 starts 1-3 and 1-5.
        for (size_t k = 0; k < 8; ++k)
            for (const size_t axis : {1, 2, 4})
                if (!(k & axis)) edges.push_back({corners[k], corners[k | axis]});
        return edges;
    }

    Lines_t ArcIn(const grclaView_c& father) const {  // of a curved view: its arc, and the strip along it
        const Strip_s strip(*view);
        if (!strip) return {};
        const drBox_s box = shownBox(*view);
        Lines_t lines;
        // The order matters below: lines[1] is the strip at min z, lines[2] at max z, and their
        // ends are joined.
        for (const double depth : {0.0, box.min.z, box.max.z}) {
            constexpr int pieces = 24;
            std::vector<Vector_c>& line = lines.emplace_back();
            // The angle runs evenly over 25 points: i 0 gives -half, 12 gives 0 and 24 gives half.
            for (int i = 0; i <= pieces; ++i)
                line.push_back(TransformPoint(systemOf(father).toLocal, strip.At(strip.half * (2.0 * i / pieces - 1), depth)));
        }
        lines.push_back({lines[1].front(), lines[2].front()});
        lines.push_back({lines[1].back(), lines[2].back()});
        return lines;
    }

    bool ShowIn(const grclaView_c& shown) const {
        const drawings::ViewScope scope(shown.GetWorld());
        const bool isItself = IsItself(shown);
        const Rectangle_s frame = frameOf(shown);
        // In itself a curved view is bounded by its flat box; only the father sees the arc.
        const Lines_t lines = view->IsCurved() && !isItself ? ArcIn(shown) : BoxIn(shown);
        // Its own outline has to travel with the dragged picture, hence the way from start.
        const auto onSheet = [&](const Vector_c& p) {
            return plana().GroupToSheet(plana().ProjectPoint(p)) + (isItself ? origin - start : Vector_c());
        };
        plana().BeginTemporaryGraphics(1000);
        if (!plana().OpenSegment(view->GetId(), -shown.GetWorld())) return false;
        dxs_setsegmentdetectability(kit_dxw_getcurrentsegment(), 0);
        plana().SetPen(190, 2, 1);
        for (const std::vector<Vector_c>& line : lines)
            for (size_t i = 1; i < line.size(); ++i) {
                const Vector_c a = onSheet(line[i - 1]), b = onSheet(line[i]);
                // z is dropped to match the frame, whose corners lie at 0; with any other depth
                // clipping could reject a visible line.
                Line_s onPaper{{a.x, a.y, 0}, {b.x, b.y, 0}};
                if (isItself || onPaper.ClipTo(frame.min, frame.max)) draw(onPaper);
            }
        plana().CloseSegment();
        return true;
    }
    static void draw(const Line_s& line) {
        kit_dxg_move(line.a.x, line.a.y);
        kit_dxg_line(line.b.x, line.b.y);
    }

    // What its box holds by now, while somebody pulls that: its picture stays as it was.
    void ShowContent() const {
        const drawings::ViewScope scope(view->GetWorld());
        const drBox_s box = shownBox(*view);
        const geoMatrix4x3_t toView = systemOf(*view).toLocal;
        const auto onSheet = [&](const Vector_c& p) { return plana().GroupToSheet(plana().ProjectPoint(p)) + (origin - start); };
        plana().BeginTemporaryGraphics(1000);
        if (!plana().OpenSegment(view->GetId(), contentSegment)) return;
        dxs_setsegmentdetectability(kit_dxw_getcurrentsegment(), 0);
        plana().SetPen(190, 1, 1);
        for (const solids::Solid_t& solid : content)
            for (const solids::Edge_s& edge : solid->edges) {
                const auto corner = [&](int vertex) { return TransformPoint(toView, solid->vertices[static_cast<size_t>(vertex)]); };
                // Clipped in the view's coordinates, in which box is given, and only then brought
                // to the sheet.
                Line_s line{corner(edge.a), corner(edge.b)};
                if (edge.type == solids::EdgeSharp && line.ClipTo(box.min, box.max)) draw({onSheet(line.a), onSheet(line.b)});
            }
        plana().CloseSegment();
    }

    void EraseIn(const grclaView_c& other) const {
        const drawings::ViewScope scope(other.GetWorld());
        plana().DeleteSegment(view->GetId(), -other.GetWorld());
    }

    template <class Act>
    void ForEachHandle(const grclaView_c& other, Act act, bool alsoOutside = false) {
        if (IsItself(other)) return;
        const auto normal = [](const grclaView_c& v) { return TransformDirection(systemOf(v).toGlobal, {0, 0, 1}); };
        // The plane can be pulled only where it is seen edge-on: the two normals must stand at
        // right angles, within about 0.1 degrees.
        const bool showsPlane = std::abs(Dot(normal(*view), normal(other))) < 0.002;
        const drawings::ViewScope scope(other.GetWorld());
        std::vector<int> handles(std::begin(stripHandles), std::end(stripHandles));
        if (!view->IsCurved()) {
            handles.resize(showsPlane ? depthHandle + 1 : depthHandle);
            std::iota(handles.begin(), handles.end(), 0);
        }
        for (const int k : handles) {
            const auto handle = gruiHandlePoint_ci::Create(this, (other.GetWorld() + 10) * 100 + k, 0, other.GetWorld());
            if (alsoOutside || frameOf(other).Holds(plana().GroupToSheet(plana().ProjectPoint(handle->GetPoint())))) act(*handle);
        }
    }

    // --- Its box

    void MoveCorner(int k, const Vector_c& to) {
        const drBox_s shown = shownBox(*view);
        drBox_s box = view->GetExtrema();
        // Handles stand on the shown box, but the view keeps the plain one. The margin is read at
        // minimum x and taken for every side: with 100, a maximum pulled to 600 becomes 500, and a
        // minimum pulled to -150 becomes -50.
        const double more = box.min.x - shown.min.x;  // neighbours may stand that far outside
        const auto move = [more](bool isMaximum, double& min, double& max, double at) {
            (isMaximum ? max : min) = isMaximum ? at - more : at + more;
        };
        move(k & 1, box.min.x, box.max.x, to.x);
        move(k & 2, box.min.y, box.max.y, to.y);
        move(k & 4, box.min.z, box.max.z, to.z);
        // A corner pulled onto or past its opposite changes nothing; the last proper box stays.
        if (box.max.x > box.min.x && box.max.y > box.min.y && box.max.z > box.min.z) {
            view->SetExtrema(box);
            view->SetSecondExtrema(box);
        }
    }

    void MovePlane(double by) {  // along its normal
        drCoordinateSystem_s system = view->GetCoordinateSystem(), display = view->GetDisplaySystem();
        const Vector_c shift = TransformDirection(systemOf(*view).toGlobal, {0, 0, by});
        // The axis points move with the origin; moving the origin alone would tilt the axes.
        for (drCoordinateSystem_s* s : {&system, &display})
            for (Vector_c* p : {&s->origin, &s->xPoint, &s->yPoint}) *p += shift;
        // Sums up all pulls, since MoveMark shifts the mark by the whole way.
        planeShift += shift;
        view->SetCoordinateSystem(system);
        view->SetDisplaySystem(display);
    }

    void PullStrip(int k, const Vector_c& to) {  // a corner tells where it ends and how deep it is, a point of the arc how wide that is
        const Strip_s strip(*view);
        const Vector_c way = to - strip.centre;
        const double angle = std::atan2(Dot(way, strip.arc.along), Dot(way, strip.arc.out));
        const double distance = std::hypot(Dot(way, strip.arc.along), Dot(way, strip.arc.out));
        double first = -strip.half, last = strip.half, radius = strip.arc.radius;
        drBox_s box = view->GetExtrema();
        if (k >= depthHandle) {
            // The end angles stay, so a larger radius also widens the strip: half 0.4 makes 40 at
            // radius 100 and 60 at 150.
            radius = distance;
        } else if (k < secondCorner) {
            first = angle;
            box.min.z = strip.outwards * (distance - radius);
        } else {
            last = angle;
            box.max.z = strip.outwards * (distance - radius);
        }
        const double middle = (first + last) / 2, half = (last - first) / 2;
        // Nothing has been written to the view so far, so a strip too narrow or turned inside out
        // leaves it unchanged.
        if (!strip || half * radius < 1 || box.max.z <= box.min.z) return;

        const auto at = [&](double a) { return strip.centre + (strip.arc.out * std::cos(a) + strip.arc.along * std::sin(a)) * radius; };
        const Vector_c along = strip.arc.along * std::cos(middle) - strip.arc.out * std::sin(middle);
        const drCoordinateSystem_s old = view->GetCoordinateSystem();
        const Vector_c up = Normalised(old.yPoint - old.origin);
        // The origin moves to the new middle but keeps its height relative to the curve.
        const Vector_c foot = at(middle) + up * Dot(old.origin - strip.arc.middle, up);
        const drCoordinateSystem_s system{foot, foot + along, foot + up};
        view->SetCurvePoints({at(first), at(middle), at(last)});
        view->SetCoordinateSystem(system);
        view->SetDisplaySystem(system);
        // The origin is in the middle, so the box is symmetric: ends at -0.3 and 0.5 give half
        // 0.4, and radius 100 makes that -40 to 40.
        box.min.x = -half * radius;
        box.max.x = half * radius;
        view->SetExtrema(box);
        view->SetSecondExtrema(box);
        isStripPulled = true;
    }

    void MoveMark() const {  // the cut is where its mark says
        const bool isMoved = isStripPulled || !(planeShift == Vector_c());
        // The marks are searched only if the cut has moved; without a mark or the view it stands
        // in there is nothing to adjust.
        const auto mark = isMoved ? markOf(*view) : nullptr;
        const auto father = mark ? plana().GetViewObject(0, mark->GetViewId()) : nullptr;
        if (!father) return;
        const geoTransformation_t system = systemOf(*father);
        if (isStripPulled) {
            const std::vector<Vector_c> curve = view->GetCurvePoints();
            mark->SetSectionStart(TransformPoint(system.toLocal, curve[0]));
            mark->SetSectionMiddle(TransformPoint(system.toLocal, curve[1]));
            mark->SetSectionEnd(TransformPoint(system.toLocal, curve[2]));
        } else {
            // Turned as a direction, because the shift is a way and not a place: the father's
            // origin must not enter it.
            const Vector_c by = TransformDirection(system.toLocal, planeShift);
            mark->SetSectionStart(mark->GetSectionStart() + by);
            mark->SetSectionEnd(mark->GetSectionEnd() + by);
        }
        mark->Modify();
    }

    const std::unique_ptr<grclaView_c> view;
    std::vector<solids::Solid_t> content;  // its parts, where the user wants to see them
    Vector_c planeShift;                   // global
    bool isStripPulled = false;
    const Vector_c start;
    Vector_c origin;  // on the sheet
};

}  // namespace

// Takes over the view; without one the answer is null, so the constructor may use its view
// unchecked.
std::unique_ptr<gruiView_c> gruiView_ci::Create(std::unique_ptr<grclaView_c> view) {
    return view ? std::make_unique<View_c>(std::move(view)) : nullptr;
}
