// Views of drawings, made from picked points. The last one is the place of the new view; it may be picked in any view.

#include <array>
#include <cmath>
#include <span>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "commands/drawing/drawing_change.h"
#include "commands/drawing/object_kinds.h"
#include "commands/model/picks.h"
#include "drawings/editor/view_creation.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "plana/records/view.h"

namespace {

constexpr int sheet = 10;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

Vector_c pointOnSheet(Picks_c& picks, int input) {  // points are picked in the coordinates of the view of the first one
    Vector_c point = picks.Point(input);
    const int view = picks.View(1);
    if (picks.AreThere() && view != sheet) plana().ConvertPoint(view, sheet, point);
    return point;
}

void unselectViews() {
    drSelection_t views;
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        if (item.type == GR_O_DRAWING_VIEWS) views.push_back(item);
    if (!views.empty()) grseUnselectItems(views);
}

int acmd_create_view_from_model(acmd_context_t* context, void*, const char* parameter) {
    enum { WholeModel = 1, WorkArea = 2 };
    const int mode = std::string_view(parameter ? parameter : "") == "by_workarea" ? WorkArea : WholeModel;
    Picks_c picks(context);
    const int view = picks.View(1);
    return acmd_gr_change(picks, [&] { return plana().CreateViewFromModel(view, mode, {}, {}); });
}

int acmd_create_view_from_model_by_area(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const Vector_c from = picks.Point(1), to = picks.Point(2);
    return acmd_gr_change(picks, [&] { return plana().CreateViewFromModel(view, 0, from, to); });
}

int acmd_create_view_from_view(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const Vector_c from = picks.Point(1), to = picks.Point(2), place = pointOnSheet(picks, 3);
    return acmd_gr_change(picks, [&] { return gr_create_view_from_view(from, to, place, view); });
}

// Begun between two views, a cut belongs to the one that it crosses. Its line are the first two points; all come into that view.
int viewCutBy(Picks_c& picks, std::span<Vector_c> points) {
    const int view = picks.View(1);
    if (!picks.AreThere()) return view;
    const auto viewAt = [view](Vector_c point) {
        plana().ConvertPoint(view, sheet, point);
        return plana().GetViewAtPoint(point.x, point.y);
    };
    const int crossed = viewAt((points[0] + points[1]) / 2);
    if (crossed == sheet || crossed == view || viewAt(points[0]) != sheet) return view;
    for (Vector_c& point : points) plana().ConvertPoint(view, crossed, point);
    return crossed;
}

// To which side of the line from `cut[0]` to `cut[1]` one looks: to where the box from `cut[2]` to `cut[3]` reaches farther.
// A corner that was meant to lie on the line goes there: then the other one tells.
bool looksLeft(std::span<Vector_c, 4> cut) {
    const Vector_c along = geometry::Normalised({cut[1].x - cut[0].x, cut[1].y - cut[0].y, 0}), left{-along.y, along.x, 0};
    const double first = geometry::Dot(cut[2] - cut[0], left), second = geometry::Dot(cut[3] - cut[0], left);
    constexpr double near = 0.1;  // of the depth: one points so without snapping
    if (std::abs(first) < near * std::abs(second)) cut[2] -= left * first;
    if (std::abs(second) < near * std::abs(first)) cut[3] -= left * second;
    return (std::abs(second) > std::abs(first) ? second : first) > 0;
}

int acmd_create_cut_view(acmd_context_t* context) {
    Picks_c picks(context);
    std::array line{picks.Point(1), picks.Point(2), picks.Point(3), picks.Point(4)};
    const Vector_c place = pointOnSheet(picks, 5);
    const int view = viewCutBy(picks, line);
    int world = 0;
    const int isMade = acmd_gr_change(picks, [&] {
        // The cut looks the same way, whichever end of it was picked first.
        if (!looksLeft(line)) std::swap(line[0], line[1]);
        world = gr_create_cut_view(line[0], line[1], line[2], line[3], place, view);
        if (world) unselectViews();
        return world;
    });
    if (isMade) grseRestoreSelection({{plana().GetIdentifierOfWorld(world), 0, GR_O_DRAWING_VIEWS}}, true);
    return isMade;
}

// The same for an arc: does most of the box lie to the left of the way along it?
bool looksLeft(const Vector_c& start, const Vector_c& middle, const Vector_c& end, const Vector_c& depth1, const Vector_c& depth2) {
    const Vector_c a = middle - start, b = end - start;
    const double turn = a.x * b.y - a.y * b.x, square = a.x * a.x + a.y * a.y, other = b.x * b.x + b.y * b.y;
    if (std::abs(turn) < 1e-9 * other) return true;  // no arc
    const Vector_c toCentre{(b.y * square - a.y * other) / (2 * turn), (a.x * other - b.x * square) / (2 * turn), 0},
        centre = start + toCentre;
    const auto outside = [&](const Vector_c& p) { return std::hypot(p.x - centre.x, p.y - centre.y) - geometry::Length(toCentre); };
    return (outside(depth1) + outside(depth2) < 0) == (turn > 0);
}

int acmdCreateCurvedCutView(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    Vector_c start = picks.Point(1), end = picks.Point(3);
    const Vector_c middle = picks.Point(2);
    const Vector_c depth1 = picks.Point(4), depth2 = picks.Point(5), place = pointOnSheet(picks, 6);
    if (!looksLeft(start, middle, end, depth1, depth2)) std::swap(start, end);
    return acmd_gr_change(picks, [&] { return gr_create_curved_cut_view(start, middle, end, depth1, depth2, place, view); });
}

int acmd_create_cut_arrows(acmd_context_t* context) {
    Picks_c picks(context);
    Vector_c line[] = {picks.Point(1), picks.Point(2)};
    const int view = viewCutBy(picks, line);
    return acmd_gr_change(picks, [&] { return plana().CreateSectionArrows(view, line[0], line[1]); });
}

int acmd_grCreateDetailView(acmd_context_t* context, void*, const char* parameter) {
    const bool withView = std::string_view(parameter ? parameter : "") == "View";
    Picks_c picks(context);
    const int view = picks.View(1);
    const Vector_c centre = picks.Point(1), boundary = picks.Point(2), label = picks.Point(3);
    const Vector_c place = withView ? pointOnSheet(picks, 4) : Vector_c();
    return acmd_gr_change(picks, [&] {
        return withView ? gr_create_detail_mark_and_view(centre, boundary, label, place, view)
                        : gr_create_detail_mark(centre, boundary, label, view);
    });
}

template <int Direction>
int alignViews(acmd_context_t* context) {
    if (context) acmd_gr_two_point_operation(*context, Direction);
    return 0;
}

// It leaves the open drawing now. The other one gets it when this one is saved: Undo and "Do not save" leave both as they were.
bool moveView(const drSelected_s& item, int target, bool& stop) {
    drView_s view;
    if (!plana().ReadRecord(item.id, view) || !plana().MoveViewToDrawing(view, target, stop)) return false;
    view.placement |= DR_VIEW_MOVED_AWAY;
    plana().WriteRecord(view);
    grseUnselectItems({item});
    plana().DeleteObjectById(item.id);
    return true;
}

int acmdMoveSelectedViewToDrawing() {
    const int current = plana().GetActiveDrawingId();
    std::vector<int> targets;
    gr_get_selected_drawings(targets);
    if (targets.size() == 1 && targets[0] != current) {
        bool stop = false, isMoved = false;
        for (const drSelected_s& item : grseSelectionInfo_c().Items()) {
            if (item.type == GR_O_DRAWING_VIEWS) isMoved |= moveView(item, targets[0], stop);
            if (stop) break;
        }
        if (isMoved)
            msgShowInfoText("drawing", "views_moved", plana().GetDatabaseNameOfDrawing(targets[0]));
        else
            msgShowByMode("drawing", stop ? "target_of_view_not_opened" : "select_a_view_first", msgPromptAndBell);
        if (!stop) plana().Update();
    } else {
        msgShowByMode("drawing", "select_only_one_drawing_to_move_the_view", msgPrompt);
    }
    kit_dad_deletedialog("gr_MoveViewToDrawing");
    return 0;
}

}  // namespace

DA_CALLBACK(acmd_create_view_from_model);
DA_CALLBACK(acmd_create_view_from_model_by_area);
DA_CALLBACK(acmd_create_view_from_view);
DA_CALLBACK(acmd_create_cut_view);
DA_CALLBACK(acmdCreateCurvedCutView);
DA_CALLBACK(acmd_create_cut_arrows);
DA_CALLBACK(acmd_grCreateDetailView);
DA_CALLBACK_AS(acmd_grAlignViewHorizontal, alignViews<0>);
DA_CALLBACK_AS(acmd_grAlignViewVertical, alignViews<1>);
DA_CALLBACK(acmdMoveSelectedViewToDrawing);
