/*
 * Draws the primitives of drawings into the 3-D views and takes them away again. The outermost
 * graphical segment opens a figure; the lines, arcs and texts under it are brought from the paper
 * into the model and gathered there, and then one piece for each window view is made from it.
 * Pieces are noted under the address of their segment in a store that the draw and the unplot
 * visitor share. Unplotting looks the segment up there, deletes its pieces and forgets them, so it
 * must come while the segment still has that address.
 */
#include "view/dgl/presentation_world.h"

#include <map>
#include <optional>
#include <unordered_map>
#include <utility>

#include "fundora/log.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "view/containers/vector_fonts.h"
#include "view/dgl/figures.h"
#include "view/dgl/presentation_shapes.h"
#include "view/scene/materials.h"
#include "view/scene/scene_tables.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/world/current_world.h"

namespace {

constexpr int layerType = GL_LAYER_VIEW_LIBRARY;
constexpr int previewWorld = 10, firstView = 1;

struct Drawn_s {
    int id, type;
    int pieces = 0;  // each drawing of a segment is a piece of its own: many segments have the same identifier
    std::unordered_multimap<const grprGraphicalSegment_ci*, std::pair<int, int>> m_PrimitiveIdMap{};  // view and piece
};

class lumoraPresentationPrimitiveDrawVisitor_ci : public grprVisitorAdapter_c {
public:
    explicit lumoraPresentationPrimitiveDrawVisitor_ci(Drawn_s& drawn) : drawn(drawn) {}

    bool Visit(const grprPrimitive_c&) override { return false; }
    bool Visit(const grprPathPrimitive_ci& path) override { return dglVisitSegments(path, *this); }
    bool Visit(const grprSymbolPrimitive_ci& symbol) override { return dglVisitExploded(symbol, state, *this); }
    bool Visit(const grprGraphicalPrimitiveGroup_ci& group) override { return dglVisitChildren(group, state, *this); }
    bool Visit(const grprAreaPrimitive_ci& area) override {
        return !state || dglIsInvisibleColour(state->m_DrawState.colour) || dglVisitOutlines(area, *this);
    }

    bool Visit(const grprLineSegmentPrimitive_ci& line) override {
        const Vector_c a = Prepared(line.m_Start), b = Prepared(line.m_End);
        // Dashes are cut between points that are already in the model, not on paper.
        return AddLines(!state || state->m_LineType == 1 ? std::vector<glSegment_t>{{a, b}} : dglDashesOf(a, b, 10));
    }

    bool Visit(const grprArcSegmentPrimitive_ci& arc) override {
        // Each point of the arc is brought into the model by itself, so an arc that crosses a cut
        // of the view is pulled apart there. The line type is not looked at: arcs come out
        // unbroken.
        std::vector<Vector_c> points = dglPointsOfArc(arc);
        for (Vector_c& point : points) point = Prepared(point);
        return AddLines(dglSegmentsOf(points));
    }

    bool Visit(const grprCirclePrimitive_ci& circle) override {
        // The ends lie opposite each other, so two arcs of opposite sign close the circle. With
        // radius 5 about the origin they both run between (-5, 0) and (5, 0).
        const Vector_c left = circle.m_Centre - Vector_c{circle.m_Radius, 0, 0}, right = circle.m_Centre + Vector_c{circle.m_Radius, 0, 0};
        return Visit(grprArcSegmentPrimitive_ci(left, right, 0.5)) && Visit(grprArcSegmentPrimitive_ci(left, right, -0.5));
    }

    bool Visit(const grprTextPrimitive_ci& text) override {
        const auto [font, isNew] = fonts.try_emplace(text.m_Font);
        // A font is looked for once in the life of the visitor. If that fails, the empty entry
        // stays, and later texts in this font end at the check below without another attempt.
        if (isNew) font->second = glVectorFont_c::FromOutlines({.face = text.m_Font, .height = 25});
        if (!qzAssert(font->second && figure, "Result")) return false;
        const auto place = [&](double x, double y) {
            // A width of 0 means as wide as high. For height 3 and no width both directions are
            // multiplied by 4, and y is then raised by 3, so that y = -0.75 of the font lands on
            // the place of the text.
            const double width = text.m_Width > 0 ? text.m_Width : text.m_Height;
            return Prepared(dglPlaceInText(text, x * width / 0.75, y * text.m_Height / 0.75 + text.m_Height));
        };
        for (const auto& t : font->second->Triangles(text.m_Text))
            figure->triangles.push_back({place(t[0], t[1]), place(t[2], t[3]), place(t[4], t[5])});
        return true;
    }

    bool Visit(const grprGraphicalSegment_ci& segment) override {
        const int world = wrld_get_current_world();
        if (world == previewWorld) return true;
        // A segment inside another adds to the open figure and gets no pieces of its own, so the
        // store knows it only through the outer one.
        if (figure) return dglVisitChildren(segment, state, *this);

        const double before = scale;
        // Outside a view there is no scale yet. That of the current world holds for this segment
        // alone and is put back to 0 below, since the world may be another one next time.
        if (!scale) scale = drawings::Drawings_i::Get()->GetViewScale(world);
        figure.emplace();
        bool isDrawn = dglVisitChildren(segment, state, *this);
        for (const int shownIn : glListWindowViewNums()) isDrawn = Show(segment, shownIn);
        figure.reset();
        scale = before;
        return isDrawn;
    }

    bool Visit(const grprView_ci& next) override {
        const geometry::SystemScope system{geoTransformation_t()};
        geo_set_transformation_by_three_points(next.m_System.origin, next.m_System.xPoint, next.m_System.yPoint);
        // The display follows the system just set from the three points, so this has to come after
        // it.
        if (applSetViewDisplayTransformation(firstView, geometry::Current())) glResetWindowCamera(firstView);

        const auto* outer = std::exchange(view, &next);
        // An inverse scale of 0.02 makes 50 mm in the model of 1 mm on paper. Without a positive
        // one the scale becomes 0, and each segment then asks for that of the world.
        const double before = std::exchange(scale, next.m_InverseScale > 0 ? 1 / next.m_InverseScale : 0);
        for (const auto& child : next.m_Children) child->Accept(*this);
        view = outer;
        scale = before;
        return true;
    }

private:
    Vector_c Prepared(Vector_c point) const {  // from the paper into the model, where a shortened view has its full length
        point = point * scale;
        // The cuts are pairs of start and end in model millimetres. With the pair 1000 and 3000
        // and a gap of 100, a point at 1050 stays, while one at 1100 goes to 3000. The next pair
        // is compared with the place already lengthened, so pairs must be in ascending order; a
        // last entry without a partner is passed over.
        const auto lengthen = [&](double& place, const std::vector<double>& cuts) {
            const double gap = view->m_Shift * scale;
            for (size_t i = 0; i + 1 < cuts.size(); i += 2)
                if (place >= cuts[i] + gap - 0.0001) place += cuts[i + 1] - cuts[i] - gap;
        };
        if (view) {
            lengthen(point.x, view->m_SplitX);
            lengthen(point.y, view->m_SplitY);
        }
        return geometry::ToGlobal(point);
    }

    bool AddLines(const std::vector<glSegment_t>& lines) {
        // Lines have nowhere to go unless a segment is open.
        if (!figure) return false;
        figure->lines.insert(figure->lines.end(), lines.begin(), lines.end());
        return true;
    }

    bool Show(const grprGraphicalSegment_ci& segment, int shownIn) {
        const auto object = glNewObject(drawn.id, ++drawn.pieces, 0, drawn.type, 0, shownIn, layerType);
        if (!object) return false;
        // Noted before the figure is added, so that unplotting also reaches a piece whose figure
        // could not be completed.
        drawn.m_PrimitiveIdMap.emplace(&segment, std::pair{shownIn, drawn.pieces});
        const int white = glGetLayerTypeMaterial(glSelectLayerOfType(*object, layerType), 0, {10, 10, 10}, 1, 2, 8);
        return dglAddFigure(*object, figure->lines, figure->triangles, white);
    }

    struct Figure_s {
        std::vector<glSegment_t> lines;
        std::vector<glTriangle_t> triangles;
    };

    Drawn_s& drawn;
    std::optional<Figure_s> figure;                         // of the outermost segment that is being visited
    const grprGraphicalPrimitiveGroup_ci* state = nullptr;  // the innermost group
    const grprView_ci* view = nullptr;
    double scale = 0;  // millimetres in the model for one on paper; 0: that of the current world
    std::map<std::string, std::optional<glVectorFont_c>> fonts;
};

class lumoraPresentationPrimitiveUnplotVisitor_ci : public grprVisitorAdapter_c {
public:
    explicit lumoraPresentationPrimitiveUnplotVisitor_ci(Drawn_s& drawn) : drawn(drawn) {}

    bool Visit(const grprPrimitive_c&) override { return false; }
    bool Visit(const grprGraphicalPrimitiveGroup_ci& group) override { return VisitChildren(group); }
    bool Visit(const grprView_ci& view) override { return VisitChildren(view); }

    bool Visit(const grprGraphicalSegment_ci& segment) override {
        // A segment drawn twice with two views open has four entries here. A view without this
        // layer has nothing to delete, but its entry goes all the same.
        for (auto [entry, end] = drawn.m_PrimitiveIdMap.equal_range(&segment); entry != end; ++entry)
            if (GlLayerRow* layer = glSelectLayerRow(layerType, entry->second.first))
                dglDeleteFigure(*layer, drawn.id, entry->second.second, 0);
        drawn.m_PrimitiveIdMap.erase(&segment);
        return VisitChildren(segment);
    }

private:
    bool VisitChildren(const grprChildren_c& group) {
        for (const auto& child : group.m_Children) child->Accept(*this);
        return true;
    }

    Drawn_s& drawn;
};

}  // namespace

struct lumoraPresentationWorld_c::Inside_s {
    // Must stay the first member: both visitors keep a reference to it. For the same reason this
    // struct must not be copied or moved.
    Drawn_s drawn;
    lumoraPresentationPrimitiveDrawVisitor_ci draw{drawn};
    lumoraPresentationPrimitiveUnplotVisitor_ci unplot{drawn};
};

lumoraPresentationWorld_c& lumoraPresentationWorld_c::Get() {
    static lumoraPresentationWorld_c world(141242, 234234);
    return world;
}

// Piece numbers start at 1 in each world, so two worlds need different identifiers to keep their
// pieces apart.
lumoraPresentationWorld_c::lumoraPresentationWorld_c(int objectId, int objectType) : inside(new Inside_s{{objectId, objectType}}) {}
lumoraPresentationWorld_c::~lumoraPresentationWorld_c() { qzAssert(inside->drawn.m_PrimitiveIdMap.empty(), "m_PrimitiveIdMap.empty()"); }

grprConstPrimitiveVisitor_c& lumoraPresentationWorld_c::GetDrawVisitor() { return inside->draw; }
grprConstPrimitiveVisitor_c& lumoraPresentationWorld_c::GetUnplotVisitor() { return inside->unplot; }
