/*
 * Turns one drawing object into a tree of primitives, or into the symbols by which it is pulled.
 * The type code of the object picks a builder from a table that Register can extend; if the record
 * of the object names a stored text, a plug-in may replace the tree so made. Handles take another
 * path: handlesOf works out codes and places on paper from the class of the object, and
 * CreateHandles wraps each in a segment that can be picked.
 */
#include "plana/presentation_factory.h"

#include <map>

#include "geometry/vector_math.h"
#include "plana/callbacks.h"
#include "plana/commands/path.h"
#include "plana/drawer.h"
#include "plana/state.h"
#include "plana/trees/tree.h"

namespace {

// The table is made at the first call, so Register also works from the constructors of static
// objects in other files, whatever their order.
std::map<int, grprGraphicalPresentationFactory_ci::Builder_t>& builders() {
    using namespace drawings;
    static std::map<int, grprGraphicalPresentationFactory_ci::Builder_t> all{{GR_O_GRAPHIC_OBJECT, drawGraphic},
                                                                             {GR_O_TEXT, drawText},
                                                                             {GR_O_MARK, drawMark},
                                                                             {GR_O_WELD, drawWeldMark},
                                                                             {GR_O_DIMENSION, drawDimension},
                                                                             {GR_O_GRID_LINE, drawGridLine},
                                                                             {GR_O_SECTION_MARK, drawSectionMark},
                                                                             {GR_O_DETAIL_MARK, drawDetailMark},
                                                                             {GR_O_DRAWING_VIEWS, drawView},
                                                                             {GR_O_DRAWING_PART, drawModelObject},
                                                                             {GR_O_DRAWING_PART_WELD, drawModelObject},
                                                                             {GR_O_SHEET, drawSheet}};
    return all;
}

// Gives the number of a stored text, 0 for none. A weld with no presentation set on the part
// itself takes the one in its weld settings; a set one goes first, for welds too.
int presentationText(const model::store::Record_s& record) {        // of the text store: a presentation that a plug-in makes
    if (const auto* part = dynamic_cast<const drPart_s*>(&record))  // welds follow the settings of their own
        return part->kind == GR_K_WELD && !part->presentation ? part->weld.value.presentation : part->presentation.value;
    if (const auto* text = dynamic_cast<const drText_s*>(&record)) return text->presentation;
    if (const auto* graphic = dynamic_cast<const drGraphic_s*>(&record)) return graphic->presentation;
    if (const auto* mark = dynamic_cast<const drMark_s*>(&record)) return mark->set.value.presentation;
    if (const auto* weld = dynamic_cast<const drWeldMark_s*>(&record)) return weld->presentation;
    if (const auto* line = dynamic_cast<const drGridLine_s*>(&record)) return line->presentation;
    return 0;
}

// The handles of an object: code and place. P coordinates.
std::vector<std::pair<int, Vector_c>> handlesOf(const drObject_c& object) {
    const drawings::ViewMap_c map = drawings::mapOf(drawings::all().GetViewOfObject(object.GetId()));
    std::vector<std::pair<int, Vector_c>> handles;
    // Maps to paper. Points that are on paper already must go into the list directly, as for
    // dimensions and section marks, or they would be mapped twice.
    const auto add = [&](int code, const Vector_c& m) { handles.emplace_back(code, map.ToPaper(m)); };
    // Codes 1 to n are the vertices, those after n the edges, each named by the vertex it starts
    // from. Four points give 1 to 4 and, closed, 5 to 8; open, the edge back to the first point is
    // left out and 7 is the last.
    const auto polygon = [&](const std::vector<drVertex_s>& v, bool closed) {
        const int n = static_cast<int>(v.size());
        for (int i = 0; i < n; ++i) add(i + 1, v[i].point);
        for (int i = 0; i + !closed < n; ++i) {
            const Vector_c &a = v[i].point, &b = v[(i + 1) % n].point;  // the handle lies on the edge, also on one that is bent
            // The middle of the chord is moved to its left by chord times bulge. From (0,0) to
            // (10,0) with bulge 0.5 the handle comes to (5,5), the top of a half circle.
            add(n + i + 1, {(a.x + b.x) / 2 - (b.y - a.y) * v[i].bulge, (a.y + b.y) / 2 + (b.x - a.x) * v[i].bulge, 0});
        }
    };
    // Takes four corners in order around the frame: 1 to 4 are the corners, 5 to 8 the middles of
    // the sides that start at them.
    const auto frame = [&](const std::vector<Vector_c>& c) {
        for (int i = 0; i < 4; ++i) add(i + 1, c[i]);
        for (int i = 0; i < 4; ++i) add(i + 5, {(c[i].x + c[(i + 1) % 4].x) / 2, (c[i].y + c[(i + 1) % 4].y) / 2, 0});
    };
    if (auto* arc = dynamic_cast<const grclaArc_c*>(&object)) {
        Vector_c a, middle, b;
        if (arc->GetArcPoints(a, middle, b)) {
            add(1, a);
            add(2, b);
            add(3, middle);
        }
    } else if (auto* circle = dynamic_cast<const grclaCircle_c*>(&object)) {
        const Vector_c c = circle->GetCentre();
        add(1, c);
        add(2, {c.x + circle->GetRadius(), c.y, 0});
    } else if (auto* rectangle = dynamic_cast<const drRectangle_c*>(&object)) {
        frame(rectangle->GetCorners());
    } else if (dynamic_cast<const drForeignGraphic_c*>(&object)) {
        // The corners of the box go in counter-clockwise from the lower left. This branch must
        // stay before the one for drGraphic_s, which would take the same record and give a handle
        // to each point.
        geometry::Extrema_c box;
        for (const drVertex_s& v : static_cast<const drGraphic_s&>(object.Record()).points) box.Add(v.point);
        frame({box.min, {box.max.x, box.min.y, 0}, box.max, {box.min.x, box.max.y, 0}});
    } else if (const auto* graphic = dynamic_cast<const drGraphic_s*>(&object.Record())) {
        if (graphic->shape == GR_S_CLOUD)
            polygon(drawings::outlineOf(*graphic), true);
        else
            polygon(graphic->points, graphic->shape == GR_S_POLYGON);
    } else if (auto* dimension = dynamic_cast<const drStraightDimension_c*>(&object)) {
        const Vector_c start = map.ToPaper(dimension->GetStartPoint()), end = map.ToPaper(dimension->GetEndPoint());
        const Vector_c along = geometry::Normalised(end - start);
        handles.emplace_back(1, start - along * dimension->GetEndReach(1));
        handles.emplace_back(2, end + along * dimension->GetEndReach(2));
        add(10003, dimension->GetAnchorPoint());
    } else if (auto* marked = dynamic_cast<const grclaHasLeaderLineContainer_c*>(&object)) {
        Vector_c at;
        // With leader lines the handle sits at the base point, without them at the position of the
        // object, if it has one.
        if (!grdbRelation_c::GetIDsOfChildren(object.GetId(), GR_O_LEADERLINE).empty())
            add(10002, marked->GetBasePoint().point);
        else if (marked->GetPosition(at))
            add(10000, at);
    } else if (auto* leader = dynamic_cast<const drLeaderLine_c*>(&object)) {
        std::vector<drVertex_s> v;
        for (const Vector_c& p : leader->GetPoints()) v.push_back({p, 0});
        polygon(v, false);
        const size_t n = v.size();
        const auto isInTheWay = [&](const std::pair<int, Vector_c>& handle) {  // of picks of the text, at which the line begins
            constexpr double shortest = 15;
            // For a vertex the subtraction wraps round to a huge number, which fails the test
            // against n. With three points, code 4 gives piece 0 and code 5 piece 1, while code 2
            // wraps.
            const size_t piece = static_cast<size_t>(handle.first) - n - 1;
            return handle.first == 1 ||
                   (piece < n && geometry::Distance(map.ToPaper(v[piece].point), map.ToPaper(v[piece + 1].point)) < shortest);
        };
        std::erase_if(handles, isInTheWay);
    } else if (auto* line = dynamic_cast<const grclaGridLine_c*>(&object)) {
        if (drawings::all().GetGridSelectionLevel() == GR_O_GRID) return handles;  // a whole grid can't be pulled
        const auto points = grgrGridLinePointsCalculator_c::CreateNewInstance(*line);
        add(1, points->GetStartHandlePoint());
        add(2, points->GetEndHandlePoint());
        add(3, points->GetLineStart());
        add(4, points->GetLineEnd());
    } else if (auto* section = dynamic_cast<const grclaSectionMark_c*>(&object)) {
        const Vector_c start = map.ToPaper(section->GetSectionStart()), end = map.ToPaper(section->GetSectionEnd());
        const Vector_c along = geometry::Normalised(end - start);
        // The end comes before the start here: 10000 is the end, 10001 the start, each moved
        // outwards from its point by an extension measured on paper.
        handles.emplace_back(10000, end + along * section->GetEndExtension());
        handles.emplace_back(10001, start - along * section->GetStartExtension());
    }
    return handles;
}

}  // namespace

void grprGraphicalPresentationFactory_ci::Register(int type, Builder_t builder) { builders()[type] = std::move(builder); }

std::unique_ptr<grprPrimitiveGroup_c> grprGraphicalPresentationFactory_ci::CreatePresentation(const drObject_c& object) {
    const auto builder = builders().find(object.GetType());
    // An object with identifier 0 is not asked whether it is hidden, so one that isn't inserted
    // yet can be shown.
    if (builder == builders().end() || (object.GetId() && object.IsHidden(0))) return nullptr;
    std::unique_ptr<grprPrimitiveGroup_c> tree = builder->second(object);
    grprPresentationPluginCaller_c* plugins = drawings::state().plugins;
    const int text = tree && plugins ? presentationText(object.Record()) : 0;
    if (!text) return tree;
    // The plug-in is handed the ordinary tree by reference, so that tree is still there to return
    // when the answer is null.
    auto own = plugins->CreatePresentation(object, drawings::all().GetStoredText(text).c_str(), *tree);
    return own ? std::move(own) : std::move(tree);
}

std::unique_ptr<grprPrimitiveGroup_c> grprGraphicalPresentationFactory_ci::CreateHandles(const drObject_c& object) {
    auto all = std::make_unique<grprGraphicalPrimitiveGroup_ci>();
    for (const auto& [code, at] : handlesOf(object)) {
        auto handle = std::make_unique<grprGraphicalSegment_ci>(object.GetId(), uint8_t(152), int16_t(1), uint8_t(1), grprDrawState{},
                                                                int16_t(drawings::LEVEL_HANDLE), static_cast<int16_t>(object.GetType()));
        // Identifier and class of the segment lead a pick to the object, this code to the handle
        // on it.
        handle->m_Extra = code;
        handle->Add(new grprSymbolPrimitive_ci("bramix", 37, at, 4, 4, 0, 0));
        all->Add(std::move(handle));
    }
    return all->m_Children.empty() ? nullptr : std::move(all);
}

std::unique_ptr<grprPrimitiveGroup_c> drawings::DrawingGraphics_i::CreatePresentation(drObject_c& object) {
    return grprGraphicalPresentationFactory_ci::CreatePresentation(object);
}
