/*
 * Turns picked points into section views, detail views and their marks in the active drawing. A
 * creating function builds a view with newView and a mark with stored attributes, gives both their
 * geometry, and hands them to the library last, so that nothing is inserted when one of them could
 * not be made. A new view begins with the stored view attributes and is then fitted to the view it
 * is taken from, in its scale and, on general arrangements, in what it shows.
 */
#include "drawings/editor/view_creation.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <optional>
#include <span>
#include <utility>

#include "base/options/opt_options.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/detail_attributes.h"
#include "drawings/properties/stored_attributes.h"
#include "drawings/properties/views/view_attributes.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

enum class Kind_e { Section, Detail };

// Null when the library gives no view. When the attributes cannot be copied, the view comes back
// as the library made it, without the limit on its scale.
std::unique_ptr<grclaView_c> newView(int cutFrom, Kind_e kind) {
    auto view = plana().GetViewObject(0, 0);
    const auto set = std::make_unique<gr_view_at_t>();
    if (!view || !gr_copy_view_attrib(set.get())) return view;
    const bool isArrangement = plana().GetDrawingKind(plana().GetActiveDrawingId()) == drawings::KIND_GENERAL;
    // In drawings of other kinds the source is null here and the stored settings stay as they are.
    if (const auto source = isArrangement ? plana().GetViewObject(0, cutFrom) : nullptr) {
        gr_view_take_marks(*set, *source);  // the usual ones are for workshops: each bolt and weld
        gr_view_take_grid(*set, *source);
        if (kind == Kind_e::Section) gr_view_take_visibility_of_bars(*set, *source);  // details are large enough for them
    }
    // Has to come before the scales are compared, because it is what gives the view its own scale.
    gr_view_attrib_to_view(*view, set.get(), 0, 0);
    // Scales are divisors, so a smaller number draws larger. With 50 stored and a source at 20 the
    // view gets 20; with a source at 100 it keeps 50. A source without a positive scale is passed
    // over.
    if (const auto source = plana().GetViewObject(0, cutFrom); source && source->Fields().scale > 0)  // never smaller than what it shows
        view->Fields().scale = std::min(view->Fields().scale, source->Fields().scale);
    return view;
}

// Lets null through, so that callers test the mark once, after this call.
template <class Mark>
std::unique_ptr<Mark> withStoredAttributes(std::unique_ptr<Mark> mark) {
    if (mark) gr_stored_attributes_to_record(mark->GetType(), 0, "", mark->Fields());
    return mark;
}

std::unique_ptr<grclaDetailMark_c> newDetailMark(const Vector_c& centre, const Vector_c& boundary, const Vector_c& label, int view) {
    auto mark = withStoredAttributes(plana().GetDetailMark(0, view));
    if (!mark) return nullptr;
    mark->SetReferencePoint(label);
    mark->SetShape(gratIsDetailBoundaryRectangle());
    // The shape is read back from the mark, so that the boundary fits the shape it really has: 1
    // is a box, all else a circle.
    mark->GetShape() == 1 ? mark->SetBoxBoundary(centre, boundary) : mark->SetCircleBoundary(centre, boundary);
    return mark;
}

// The foot of p on the line through start and end, which may lie beyond either end. From (0,0) to
// (10,0) with p at (3,4), `length` is the square 100 and the product 30, which gives (3,0). Empty
// when both ends are the same point, as there would be a division by zero.
std::optional<Vector_c> onLine(const Vector_c& start, const Vector_c& end, const Vector_c& p) {
    const Vector_c along = end - start;
    const double length = geometry::Dot(along, along);
    if (!(length > 0)) return {};
    return start + along * (geometry::Dot(p - start, along) / length);
}

// From where to where a section reaches. Both corners on one side of it: then from its line to the one that is farther away.
std::pair<Vector_c, Vector_c> reachOf(const Vector_c& start, const Vector_c& end, const Vector_c& depth1, const Vector_c& depth2) {
    // A cut from (0,0) to (10,0) with corners (2,5) and (8,3) has offsets of 5 and 3 to the same
    // side. The answer is then (8,0), the foot of the second corner, and (2,5), the farther
    // corner.
    const auto foot1 = onLine(start, end, depth1), foot2 = onLine(start, end, depth2);
    if (!foot1 || !foot2) return {depth2, depth1};
    const Vector_c off1{depth1.x - foot1->x, depth1.y - foot1->y, 0}, off2{depth2.x - foot2->x, depth2.y - foot2->y, 0};
    const double lengths = geometry::Length(off1) * geometry::Length(off2);
    constexpr double sameDirection = 2e-6;
    // The quotient is the cosine between the offsets, near 1 on the same side and near -1 on
    // opposite ones. Corners on opposite sides, or one lying on the line itself, are kept as
    // picked, the second one first.
    if (!(lengths > 0) || std::abs(geometry::Dot(off1, off2) / lengths - 1) > sameDirection) return {depth2, depth1};
    return {depth2 - off2, geometry::Length(off2) > geometry::Length(off1) ? depth2 : depth1};
}

std::unique_ptr<grclaView_c> newSection(const Vector_c& from, const Vector_c& to, const Vector_c& place, int cutFrom) {
    auto view = newView(cutFrom, Kind_e::Section);
    if (!view) return nullptr;
    // The corners go in unsorted: min is where the reach begins and may have the larger
    // coordinates.
    view->Fields().box.min = from;
    view->Fields().box.max = to;
    view->SetOrigin(place);
    return view;
}

// Details are large. A section through a whole building at their scale would cover the sheet.
void leaveRoomOnSheet(grclaView_c& section, double length, int cutFrom) {
    constexpr double most = 0.4;  // of the width of the sheet
    const int drawing = plana().GetActiveDrawingId();
    // Without a source, which is the case in all but general arrangements, the section keeps the
    // scale it has from newView.
    const auto source = plana().GetDrawingKind(drawing) == drawings::KIND_GENERAL ? plana().GetViewObject(0, cutFrom) : nullptr;
    double width = 0, height = 0;
    if (!source || !plana().GetPaperSize(drawing, width, height) || width <= 0) return;
    double& scale = section.Fields().scale;
    constexpr std::array<double, 7> usual{20, 25, 50, 75, 100, 150, 200};  // there are rulers for these on a building site
    constexpr std::array<double, 10> inInches{12, 16, 24, 32, 48, 64, 96, 128, 192, 384};
    const bool isInInches = optOptions_c::Get().GetBool("QZ_IMPERIAL");
    // The lists must rise, since the first scale that fits ends the changes. On a sheet 841 wide
    // the most is 336.4. A section 30000 long at 10, from a source at 200, goes through 20, 25, 50
    // and 75 (400 wide) and stops at 100 (300 wide).
    for (const double next : isInInches ? std::span<const double>(inInches) : usual)
        if (length / scale > most * width && next > scale && next < source->Fields().scale) scale = next;
    // No usual scale below that of the source was enough, so the section takes the source's own,
    // even if it is still too wide at that. The maximum keeps it from getting larger on paper.
    if (length / scale > most * width) scale = std::max(scale, source->Fields().scale);
}

bool isAlongSomething(const Vector_c& way, int view) {
    drSelection_t parts, gridLines;
    for (const int id : plana().GetObjectIds(GR_O_DRAWING_PART, view)) parts.push_back({id, 0, GR_O_DRAWING_PART});
    for (const int id : plana().GetObjectIds(GR_O_GRID_LINE, view)) gridLines.push_back({id, 0, GR_O_GRID_LINE});
    const drawings::ViewScope scope(view);
    const auto isParallel = [&](const drSnapLine_s& line) {
        constexpr double same = 0.002;  // 0.1 degrees
        const Vector_c other = line.end - line.start;
        // The cross product is both lengths times the sine of the angle, so this compares angles
        // without a division. Lines that run the opposite way count as parallel, and one without
        // length does not, because 0 is not less than 0.
        return std::abs(way.x * other.y - way.y * other.x) < same * std::hypot(way.x, way.y) * std::hypot(other.x, other.y);
    };
    // Reference lines of the parts are asked for only when no grid line is parallel.
    return std::ranges::any_of(plana().SnapGridLines(gridLines), isParallel) ||
           std::ranges::any_of(plana().SnapReferenceLines(parts, drawings::DrawingGraphics_i::ALL_PARTS), isParallel);
}

}  // namespace

Vector_c gr_square_cut_end(const Vector_c& start, const Vector_c& end, int view) {
    const Vector_c way = end - start;
    const double across = std::min(std::abs(way.x), std::abs(way.y)), length = std::max(std::abs(way.x), std::abs(way.y));
    // The first is the tangent of 5 degrees. A cut from (0,0) to (100,5) is within it, as 5 is
    // below 8.75, and ends at (100,0). One to (100,10) stays as it is.
    constexpr double nearly = 0.0875, square = 1e-6;  // 5 degrees
    // The first test also catches a cut without length. The search through parts and grid lines
    // comes last, so that it runs just for cuts that would otherwise be turned.
    if (across <= square * length || across > nearly * length || isAlongSomething(way, view)) return end;
    // The longer component and z stay as picked; the short one is taken from the start.
    return std::abs(way.x) > std::abs(way.y) ? Vector_c{end.x, start.y, end.z} : Vector_c{start.x, end.y, end.z};
}

int gr_create_cut_view(const Vector_c& start, const Vector_c& end, const Vector_c& depth1, const Vector_c& depth2, const Vector_c& place,
                       int view) {
    const auto [from, to] = reachOf(start, end, depth1, depth2);
    const auto section = newSection(from, to, place, view);
    const auto mark = withStoredAttributes(plana().GetSectionMark(0, view));
    if (!section || !mark) return 0;
    // Must come before the insertion, which gets the section with its final scale.
    leaveRoomOnSheet(*section, geometry::Distance(start, end), view);
    mark->SetLabelText("");  // each has a letter of its own
    mark->SetSectionStart(start);
    mark->SetSectionEnd(end);
    // The answer is the view's world, not merely a yes.
    return plana().InsertSectionView(*section, *mark) ? section->GetWorld() : 0;
}

int gr_create_curved_cut_view(const Vector_c& start, const Vector_c& middle, const Vector_c& end, const Vector_c& depth1,
                              const Vector_c& depth2, const Vector_c& place, int view) {
    // The depth points are used as picked here, since reachOf measures from a straight line.
    const auto section = newSection(depth1, depth2, place, view);
    const auto mark = withStoredAttributes(plana().GetSectionMark(0, view));
    if (!section || !mark) return 0;
    // Two chords stand for the arc and are a little shorter: for a half circle of radius 1000 with
    // its middle halfway they make about 2828 instead of 3142.
    leaveRoomOnSheet(*section, geometry::Distance(start, middle) + geometry::Distance(middle, end), view);
    mark->SetLabelText("");
    mark->SetSectionStart(start);
    mark->SetSectionEnd(end);
    mark->SetSectionMiddle(middle);
    mark->Fields().has_middle = true;
    return plana().InsertSectionView(*section, *mark);
}

int gr_create_detail_mark(const Vector_c& centre, const Vector_c& boundary, const Vector_c& label, int view) {
    const auto mark = newDetailMark(centre, boundary, label, view);
    return mark && mark->Insert();
}

int gr_create_detail_mark_and_view(const Vector_c& centre, const Vector_c& boundary, const Vector_c& label, const Vector_c& place,
                                   int view) {
    const auto detail = newView(view, Kind_e::Detail);
    const auto mark = newDetailMark(centre, boundary, label, view);
    if (mark) mark->SetText("");  // it is named like the view; one alone as its properties say
    return detail && mark && gr_insert_detail_mark_and_view(place, *detail, *mark);
}

int gr_insert_detail_mark_and_view(const Vector_c& place, grclaView_c& view, grclaDetailMark_c& mark) {
    // The view comes first, because the mark is inserted with the world of that view. If the view
    // fails, no mark is inserted.
    return plana().CreateDetailView(place, view, mark) && plana().InsertDetailMark(mark, view.GetWorld());
}

int gr_create_view_from_view(const Vector_c& corner1, const Vector_c& corner2, const Vector_c& place, int view) {
    // This mark just carries the picked area to the library and is not inserted here.
    const auto area = plana().GetDetailMark(0, view);
    const auto made = newView(view, Kind_e::Detail);
    if (!plana().GetIdentifierOfWorld(view) || !area || !made) return 0;
    area->SetBoxBoundary(corner1, corner2);
    return plana().CreateViewFromArea(place, *made, *area) ? made->GetWorld() : 0;
}
