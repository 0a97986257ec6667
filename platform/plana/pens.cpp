// Pens, segments and segment groups of the kit, colours, and the state that plots and exports change.

#include <array>

#include "geometry/vector_math.h"
#include "lineara/kept.h"
#include "lineara/lineara.h"
#include "plana/drawer.h"
#include "plana/making/making.h"
#include "plana/plan_zero.h"
#include "plana/presentation_factory.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// What the setters last passed on, kept so that they can answer the former value. The initial
// values also serve ResetPen, so a change here changes both the first state and the one it returns
// to.
struct Pen_s {
    int colour = 6, lineType = 1, width = 1, fillColour = 6, fill = 1;
};
Pen_s& pen() {
    static Pen_s pen;
    return pen;
}

// The layer stays in force for all later segments until BeginTemporaryGraphics sets another one.
// The map holds one segment for a key and sub key, which OpenSegment ensures by deleting first.
struct Temporary_s {
    int layer = 1000;
    std::map<std::pair<int, int>, lineara::Kept_c<dxksegment_s>> segments;  // by key and sub key
};
Temporary_s& temporary() {
    static Temporary_s state;
    return state;
}

}  // namespace

// The answer is the colour before the call, so a caller can put it back by passing it in again.
int DrawingGraphics_i::SetPenColour(int colour) {
    dxg_setcolor(colour);
    return std::exchange(pen().colour, colour);
}
int DrawingGraphics_i::SetPenLineType(int type) {
    // Types above 7 are set in two steps, 254 first and then the soft type: 9 gives
    // dxg_setlinetype(254) and soft type 9, while 7 is passed on as it is. The pen remembers the
    // type the caller gave, not 254, so passing the answer back takes the right branch again.
    if (type > 7) {
        dxg_setlinetype(254);
        dxg_setsoftlinetype(type, 1, 0, 0);
    } else {
        dxg_setlinetype(type);
    }
    return std::exchange(pen().lineType, type);
}
// The answer is the former mode alone; whoever wants the former fill colour back must know it
// himself.
int DrawingGraphics_i::SetPenFill(int colour, int mode) {
    dxg_setfill(colour, mode);
    pen().fillColour = colour;
    return std::exchange(pen().fill, mode);
}
void DrawingGraphics_i::SetPen(int colour, int type, int width) {
    SetPenColour(colour);
    SetPenLineType(type);
    dxg_setlinewidth(pen().width = width);
}
void DrawingGraphics_i::ResetPen() {
    // A fresh Pen_s carries the initial values. The setters are used, not an assignment to pen(),
    // so that the library and the remembered state change together.
    const Pen_s start;
    SetPen(start.colour, start.lineType, start.width);
    SetPenFill(start.fillColour, start.fill);
}

// Segments
// ------------------------------------------------------------------------------------------------------------------------------------

void DrawingGraphics_i::BeginTemporaryGraphics(int layer) { temporary().layer = layer; }

// On true a segment is open and CloseSegment must follow. On false nothing is open, and an earlier
// segment of the same key and sub key is gone all the same, because it is deleted first. The sub
// key becomes the pick id.
bool DrawingGraphics_i::OpenSegment(int key, int sub, int) {
    DeleteSegment(key, sub);
    dxksegment_s* segment = dxs_beginsegment(temporary().layer, all().GetObjectType(key), key);
    if (!segment) return false;
    temporary().segments[{key, sub}] = segment;
    dxs_setcurrentsegmentpickid(sub);
    return true;
}
void DrawingGraphics_i::CloseSegment() { dxs_endsegment(); }

bool DrawingGraphics_i::DeleteSegment(int key, int sub) {
    const auto found = temporary().segments.find({key, sub});
    if (found == temporary().segments.end()) return false;
    // The segment is taken from the entry before erase, which makes the iterator invalid. False
    // above tells that nothing was recorded under this pair, so a call for an unknown pair does no
    // harm.
    dxs_deletesegment(found->second.Get(), 1);
    temporary().segments.erase(found);
    return true;
}

// Empties the map without calling dxs_deletesegment here. After that DeleteSegment answers false
// for the old pairs and OpenSegment starts afresh.
void forgetSegments() { temporary().segments.clear(); }

namespace {

void showHighlighted(int id, bool on) {
    DrawingDb_c* db = owner(id);
    // The map leads from the id of an object to the view in which it was drawn. Without a database
    // the iterator is an empty one that must not be compared with end(), so the test below asks
    // for db first.
    const auto drawn = db ? db->drawn.find(id) : std::map<int, int>::iterator();
    if (!db || drawn == db->drawn.end()) return;
    const ViewScope scope(drawn->second);
    state().drawer->RedrawView(id, on);
}

}  // namespace

// The whole object in another colour, and a sign at each handle, in a segment of its own: a pick there answers the object and the handle.
bool DrawingObjects_i::HighlightObject(int id, int sub, int, bool on) {
    // Sub 0 means the object as a whole. With a handle given, the object isn't redrawn and just
    // the signs at the handles are renewed.
    if (state().drawer && !sub) showHighlighted(id, on);
    const std::unique_ptr<drObject_c> object = GetObjectById(id);
    const auto handles = object ? grprGraphicalPresentationFactory_ci::CreateHandles(*object) : nullptr;
    if (!handles) return false;
    // Without a drawer the answer still tells whether the object has handles, though nothing is
    // shown.
    if (!state().drawer) return true;
    // Leader lines follow their object as wholes, with sub 0, even if one handle of the object was
    // chosen. The calls come before the scope and the layer are set for this object, since each
    // call sets its own.
    for (const int line : grdbRelation_c::GetIDsOfChildren(id, GR_O_LEADERLINE)) HighlightObject(line, 0, GR_O_LEADERLINE, on);
    const ViewScope scope(GetViewOfObject(id));
    all().BeginTemporaryGraphics(1000);
    for (int i = 0; i < handles->GetChildCount(); ++i) {
        const auto* handle = dynamic_cast<grprGraphicalSegment_ci*>(handles->GetChild(i));
        // The code of a handle is the sub key of its segment, so switching off finds the segments
        // that switching on made. A child that is no segment counts as 0.
        const int code = handle ? handle->m_Extra : 0;
        if (!on) {
            all().DeleteSegment(id, code);
            continue;
        }
        const auto* symbol = handle ? dynamic_cast<grprSymbolPrimitive_ci*>(handle->GetChild(0)) : nullptr;
        // The symbol is tested first: OpenSegment leaves a segment open, and a handle without a
        // symbol would skip the CloseSegment below.
        if (!symbol || !all().OpenSegment(id, code)) continue;
        dxg_setsymbollibrary(symbol->m_Library.c_str());
        dxg_setcolor(handle->m_LineColour);
        const Vector_c at = GroupToSheet(symbol->m_Position);
        // The chosen handle gets symbol 36 in place of its own. With sub 0 this holds for a handle
        // whose code is 0.
        dxg_symbol(code == sub ? 36 : symbol->m_Number, at.x, at.y, 1, symbol->m_Values[0], symbol->m_Values[1], 0, 0);
        all().CloseSegment();
    }
    return true;
}

// Colours
// -------------------------------------------------------------------------------------------------------------------------------------
// Pens 153 to 165 are those of drawings. Grey and black-and-white drawings keep the pens and define their colours anew.

namespace {

// Both ends count, which makes 13 pens. The paper lies outside the range, so a change of mode
// leaves it alone.
constexpr int firstPen = 153, lastPen = 165, paper = 150;
// The order matters: SetColourMode takes the first and the last value as the limits of what it
// accepts.
enum ColourMode_e { BLACK_AND_WHITE = 1, GREY = 2, COLOUR = 3 };
int colourMode = COLOUR;

using Rgb_t = std::array<double, 3>;
Rgb_t colourOf(int index) {
    Rgb_t c{};
    dxw_getcolor(index, &c[0], &c[1], &c[2]);
    return c;
}
void define(int index, const Rgb_t& c) { dxw_definecolor_rgb(index, c[0], c[1], c[2]); }

// Entry 0 belongs to firstPen. The values are meaningful once COLOUR has been left for the first
// time, and both other modes are derived from them.
std::array<Rgb_t, lastPen - firstPen + 1> inColour;  // while the mode is another one
Rgb_t usualPaper;

}  // namespace

int DrawingGraphics_i::GetColourMode() { return colourMode; }
bool DrawingGraphics_i::IsBlackAndWhite() { return colourMode == BLACK_AND_WHITE; }

void DrawingGraphics_i::SetColourMode(int mode) {
    // Unknown modes are ignored, and so is the present one.
    if (mode < BLACK_AND_WHITE || mode > COLOUR || mode == colourMode) return;
    for (int i = firstPen; i <= lastPen; ++i) {
        Rgb_t& usual = inColour[static_cast<size_t>(i - firstPen)];
        // The library holds the usual colours just while the mode is COLOUR. Reading them on the
        // way from GREY to BLACK_AND_WHITE would store greys, and the colours could not come back.
        if (colourMode == COLOUR) usual = colourOf(i);
        // The weights add up to 1, so white stays white. A colour of 1, 0.5, 0 becomes 0.3 + 0.295
        // = 0.595 in all three parts; in black and white the result is 0 for all the pens.
        const double grey = mode == GREY ? 0.3 * usual[0] + 0.59 * usual[1] + 0.11 * usual[2] : 0;
        define(i, mode == COLOUR ? usual : Rgb_t{grey, grey, grey});
    }
    // Set after the loop, which still asks for the mode that is being left.
    colourMode = mode;
}
void DrawingGraphics_i::PrintGreyScale() { SetColourMode(GREY); }

// Must alternate with EndPictureColours: a second call in a row would read the white set by the
// first and keep it as the usual paper.
void DrawingGraphics_i::BeginPictureColours() {
    usualPaper = colourOf(paper);
    define(paper, {1, 1, 1});
}
void DrawingGraphics_i::EndPictureColours() { define(paper, usualPaper); }

// Answers the value before the call, 0 at first, so that a caller can restore it afterwards.
int DrawingGraphics_i::ExchangePresentationState(int value) {
    static int now = 0;
    return std::exchange(now, value);
}

drVisualisation_c& DrawingGraphics_i::Visualisation() {
    static drVisualisation_c helpers;
    return helpers;
}
drSymbolRecorder_c& DrawingGraphics_i::SymbolRecorder() {
    static drSymbolRecorder_c recorder;
    return recorder;
}

// Around plots and exports
// ----------------------------------------------------------------------------------------------------------------------

void DrawingGraphics_i::AfterSheets(int) { ziv_out_setuserlineclip(nullptr); }

std::optional<PlanZero_s> zeroOnSheet(int viewId) {
    const drView_s* found = state().current ? state().current->ViewById(viewId) : nullptr;
    if (!found) return {};
    const drView_s& view = *found;
    const geoTransformation_t system = systemOf(view.system);
    const Vector_c east = geometry::TransformDirection(system.toLocal, {1, 0, 0}),
                   up = geometry::TransformDirection(system.toLocal, {0, 0, 1});
    // The z axis of the model must still point up in the view; 0.9999 allows a tilt of about 0.8
    // degrees. Curved views and views with cuts have no single place for the zero, and in a
    // reflected one the angle alone would not describe the axes.
    const bool isPlan = !view.part_id && view.curve.empty() && view.cuts_x.empty() && view.cuts_y.empty() && up.z > 0.9999 &&
                        !(view.flags & DR_VIEW_REFLECTED);
    if (!isPlan) return {};
    const ViewMap_c map(view);
    // The angle of the model's x axis as the view shows it: a direction of (0, 1) gives a quarter
    // turn. Below, noise such as 1e-10 becomes exactly 0, so that a view which isn't turned reads
    // as such.
    const double angle = std::atan2(east.y, east.x);
    // The model's zero goes through the system of the view and its map; the origin of the map then
    // leads from the view to the sheet.
    return PlanZero_s{map.ToPaper(geometry::TransformPoint(system.toLocal, {})) + map.Origin(), std::abs(angle) < 1e-9 ? 0 : angle};
}

std::vector<drViewport_s> DrawingGraphics_i::GetViewports() {
    std::vector<drViewport_s> views;
    for (const int id : all().GetViews()) {
        const drView_s* view = state().current->ViewById(id);
        // Of the placement just these two bits are handed on, whatever else is set.
        views.push_back({id, view->world, static_cast<int>(view->placement & (DR_VIEW_INVISIBLE | DR_VIEW_SECTION)), view->scale});
    }
    return views;
}
// The location is 0, 0 in any case; the answer tells whether there is a current drawing.
bool DrawingGraphics_i::GetSheetLocation(double& x, double& y) {
    x = y = 0;
    return state().current;
}

// Behind marks and texts lines are left out
// -----------------------------------------------------------------------------------------------------

namespace {

// ClipLine searches this by halving, so it must stay sorted by the left side of the boxes.
std::vector<geometry::Extrema_c> covered;  // on the sheet, from left to right
// Tells ClipLine how far left of a line a box may begin and still reach it.
double widestCovered = 0;
bool clipOff = false;

// The same types are gathered in PrepareLineClip; the two lists must agree, or marks would be cut
// by their own boxes.
bool coversOthers(int type) { return type == GR_O_MARK || type == GR_O_TEXT || type == GR_O_WELD; }

}  // namespace

void DrawingGraphics_i::PrepareLineClip() {
    // The list is a snapshot: ClipLine goes by it until the next call, whatever happens to the
    // objects meanwhile.
    covered.clear();
    for (const int type : {GR_O_MARK, GR_O_TEXT, GR_O_WELD})
        for (const int id : all().GetObjectIds(type)) {
            const auto object = all().GetObjectById(id);
            const auto tree = object ? CreatePresentation(*object) : nullptr;
            if (!tree) continue;
            geometry::Extrema_c box;  // without leader lines
            for (int i = 0; i < tree->GetChildCount(); ++i) {
                const auto* segment = dynamic_cast<const grprGraphicalSegment_ci*>(tree->GetChild(i));
                // A negative class tells a leader line. Its box would cover much empty sheet
                // between the mark and what it points at. Children that are no segments count.
                if (!segment || segment->m_Class >= 0) box.Add(grprGetExtrema(*tree->GetChild(i)));
            }
            if (const auto* weld = dynamic_cast<const drWeldMark_s*>(&object->Record())) {  // its leader line is no piece of its own
                const Rect_s shape = shapeOf(*weld);
                const Vector_c at = mapOf(weld->view).ToPaper(weld->position);
                box = {at + Vector_c{shape.x0, shape.y0, 0}, at + Vector_c{shape.x1, shape.y1, 0}};
            }
            if (box.IsEmpty()) continue;
            // Up to here a box is relative to its view. ClipLine compares boxes of all views with
            // lines on the sheet, so the origin is added.
            const Vector_c origin = mapOf(object->GetViewId()).Origin();
            box.min += origin;
            box.max += origin;
            covered.push_back(box);
        }
    std::ranges::sort(covered, {}, [](const geometry::Extrema_c& box) { return box.min.x; });
    widestCovered = 0;
    for (const geometry::Extrema_c& box : covered) widestCovered = std::max(widestCovered, box.max.x - box.min.x);
}

void DrawingGraphics_i::SetLineClip(int off) { clipOff = off; }

// Only ends can be cut off, for the line stays one.
int DrawingGraphics_i::ClipLine(double* x0, double* y0, double* x1, double* y1, dxksegment_s* segment) {
    // Answers 1 if a box hides the whole line, else 0, with the ends moved in place where needed.
    // The class is taken without its sign, so leader lines of marks and texts stay whole too.
    if (clipOff || (segment && coversOthers(std::abs(dxs_getsegmentclass(segment))))) return 0;
    const auto leftOf = [](const geometry::Extrema_c& box) { return box.min.x; };
    // With the widest box 30 and a line from x 100 to 150, the boxes that begin between 70 and 150
    // are tried. One that begins at 69 ends at 99 at the latest and can't touch the line.
    const auto first = std::ranges::lower_bound(covered, std::min(*x0, *x1) - widestCovered, {}, leftOf);
    const auto last = std::ranges::upper_bound(covered, std::max(*x0, *x1), {}, leftOf);
    for (const geometry::Extrema_c& box : std::ranges::subrange(first, last)) {
        // Taken anew for each box, because an earlier one may have shortened the line.
        const double dx = *x1 - *x0, dy = *y1 - *y0;
        double from = 0, to = 1;  // the piece inside the box
        // Narrows the piece to what lies between two parallel sides. For a line from x 0 to 10 and
        // a box from 4 to 20, a is 0.4 and b is 2, which leaves 0.4 to 1. False means that nothing
        // is left.
        const auto within = [&](double start, double direction, double low, double high) {
            // A line parallel to the sides can't be divided by its direction: it lies between them
            // or misses the box. A line without length passes here twice and is hidden if it lies
            // inside.
            if (std::abs(direction) < 1e-12) return start > low && start < high;
            const double a = (low - start) / direction, b = (high - start) / direction;
            from = std::max(from, std::min(a, b));
            to = std::min(to, std::max(a, b));
            return from < to;
        };
        if (!within(*x0, dx, box.min.x, box.max.x) || !within(*y0, dy, box.min.y, box.max.y)) continue;
        if (from <= 0 && to >= 1) return 1;
        // The box covers a piece in the middle. Leaving it out would take two lines, so the line
        // stays as it is.
        if (from > 0 && to < 1) continue;
        const double ax = *x0, ay = *y0;
        // The start is hidden, so it moves to where the line leaves the box; otherwise the end
        // moves to where it enters. In the example above the end goes from 10 to 4.
        if (from <= 0) {
            *x0 = ax + to * dx;
            *y0 = ay + to * dy;
        } else {
            *x1 = ax + from * dx;
            *y1 = ay + from * dy;
        }
    }
    return 0;
}

// Switches of menus and developer commands
// --------------------------------------------------------------------------------------------------------

namespace {

int protectDrawing = 0;

}  // namespace

void DrawingGraphics_i::SetProtectDrawing(int value) { protectDrawing = value; }
int DrawingGraphics_i::GetProtectDrawing() { return protectDrawing; }
void DrawingGraphics_i::SetFreePlacing(bool on) { state().freePlacing = on; }
void DrawingGraphics_i::SetUsePartCuts(bool on) {
    // The display is told just when the value really changes, which spares a needless refresh.
    if (std::exchange(state().partCuts, on) != on) all().DisplayChanged();
}
void DrawingGraphics_i::PrintIntelligence() {}  // nothing of it here
void DrawingGraphics_i::RefreshIntelligence() {}

}  // namespace drawings
