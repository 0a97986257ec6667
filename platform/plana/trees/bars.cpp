// Reinforcement as lines: bars one by one, the ends with their symbols; meshes as grids or as a field with its diagonal.

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "fundora/common.h"
#include "geometry/vector_math.h"
#include "os/text.h"
#include "plana/making/clip.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/trees/tree.h"
#include "plana/visible_bars.h"

namespace drawings {

namespace {

// 0 none, 1 slash, 2 dot, 3 circle, 4 arrow
int arrowOf(int symbol) {
    // Numbers outside 0 to 4 get shape 3, the same as the slash, so a symbol 7 is drawn like a
    // symbol 1, while a 4 gives shape 1.
    constexpr int shapes[] = {0, 3, 4, 5, 1};
    return symbol >= 0 && symbol < 5 ? shapes[symbol] : 3;
}

// Draws the bars of one part into a tree that it borrows. It keeps references to the tree and the
// view, so both must outlive it, and it reads the options once, when it is made. The view has to
// stay declared before the field that asks whether it cuts, as that one is initialised from it.
class BarDrawer_c {
public:
    BarDrawer_c(Tree_c& tree, const drView_s& view) : tree(tree), view(view), system(systemOf(view.system)) {}

    // Works in the system of the view and goes leg by leg along the centre line. What the legs
    // look like decides at the end between a dot for a bar seen end on, symbols at its ends, or
    // nothing further for an outline.
    void Draw(const reinforcement::Bar_s& bar, bool asLine, int startSymbol, int endSymbol) {
        std::vector<Vector_c> line;
        for (const Vector_c& p : reinforcement::CentreLine(bar)) line.push_back(geometry::TransformPoint(system.toLocal, p));
        if (line.size() < 2) return;
        // Half the diameter on paper, but no less than 0.4, so that thin bars stay visible: a bar
        // of 10 at a scale of 50 would come to 0.1 and is drawn with 0.4.
        const double radius = std::max(bar.diameter / 2 / view.scale, 0.4);
        bool endOn = true, isSeen = false;
        for (size_t i = 1; i < line.size(); ++i) {
            // Where the view cuts, a leg counts with the piece inside the box. If no leg has such
            // a piece, the bar gets neither a dot nor end symbols.
            const auto piece = isCut ? within(view.box, line[i - 1], line[i]) : std::pair(line[i - 1], line[i]);
            if (!piece) continue;
            const auto& [from, to] = *piece;
            isSeen = true;
            const Vector_c way = to - from;
            const double seen = std::hypot(way.x, way.y);
            // One piece that is seen at least as long as the bar is thick settles that the bar
            // isn't seen end on.
            endOn &= seen < bar.diameter;
            // Without a length in the plane of the view there is no direction to go sideways from,
            // and the next line would divide by zero.
            if (seen < 1e-6) continue;
            // The perpendicular has the length of the piece and is scaled to half the diameter:
            // for a piece of (100, 0) and a diameter of 20 it is (0, 100) * 0.1, that is (0, 10).
            const Vector_c side = asLine ? Vector_c{} : Vector_c{-way.y, way.x, 0} * (bar.diameter / 2 / seen);
            drawOutsideGaps(tree, view, from + side, to + side);
            if (!asLine) drawOutsideGaps(tree, view, from - side, to - side);
        }
        if (!isSeen) return;
        if (endOn) {
            tree.Arrow(4, tree.map.ToPaper(line.front()), {1, 0, 0}, 2 * radius, 2 * radius);
        } else if (asLine) {
            // A tip is tested as a piece without length. An end that was cut away gets no symbol,
            // though the rest of its bar is drawn up to the edge of the box.
            if (!isCut || within(view.box, line[0], line[0])) End(line[0], line[1], startSymbol);
            if (!isCut || within(view.box, line.back(), line.back())) End(line.back(), line[line.size() - 2], endSymbol);
        }
    }

    // Replaces a mesh by the rectangle around its bars, taken parallel to the axes of the view,
    // with one diagonal. The corners run from the lower left one counter-clockwise.
    void Field(const std::vector<reinforcement::Bar_s>& bars, int symbol, double size) {
        geometry::Extrema_c box;
        for (const auto& bar : bars)
            for (const Vector_c& p : bar.points) box.Add(geometry::TransformPoint(system.toLocal, p));
        if (box.IsEmpty()) return;
        const Vector_c a = box.min, b{box.max.x, box.min.y, 0}, c = box.max, d{box.min.x, box.max.y, 0};
        const auto diagonal = boolOption("QZ_DRAW_MESH_OUTLINE_SYMBOL_FROM_BOTTOM_LEFT_TO_TOP_RIGHT") ? std::pair(a, c) : std::pair(d, b);
        for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, d), std::pair(d, a), diagonal})
            drawOutsideGaps(tree, view, {from.x, from.y, 0}, {to.x, to.y, 0});
        const Vector_c from = tree.map.ToPaper(diagonal.first), to = tree.map.ToPaper(diagonal.second);
        // The symbol stands at the middle of the diagonal and points along it as it runs on paper,
        // three times as large as the size in the properties.
        if (symbol > 0 && size > 0) tree.Arrow(arrowOf(symbol), (from + to) / 2, geometry::Normalised(to - from), 3 * size, 3 * size);
    }

private:
    // Points the symbol along the last leg, from the point before the tip to the tip. A leg that
    // shrinks to nothing on paper has no direction and gets no symbol.
    void End(const Vector_c& tip, const Vector_c& before, int symbol) {
        const Vector_c to = tree.map.ToPaper(tip), way = to - tree.map.ToPaper(before);
        if (geometry::Length(way) < 1e-6) return;
        const int shape = arrowOf(symbol);
        const Vector_c out = geometry::Normalised(way);
        constexpr int slash = 3;  // turned round it would look the same
        // Reversed, a slash is turned by a quarter and the other shapes by a half: for a bar that
        // ends to the right, (1, 0) becomes (0, 1) or (-1, 0).
        tree.Arrow(shape, to, !isReversed ? out : shape == slash ? Vector_c{-out.y, out.x, 0} : -out, endSize, endSize);
    }

    Tree_c& tree;
    const drView_s& view;
    const geoTransformation_t system;
    const bool isCut = cutsOut(view);
    const bool isReversed = os::CompareNoCase(option("QZ_REBAR_REVERSE_END_SYMBOLS"), "TRUE") == 0;
    const double endSize = std::max(1.5, state().options ? state().options->GetDouble("QZ_REBAR_END_SYMBOL_MIN_SIZE") : 0);
};

}  // namespace

// False is answered before anything has been drawn, so the caller is free to show the part in
// another way. True also stands for a part that is hidden on purpose and leaves nothing in the
// tree.
bool drawBars(Tree_c& tree, const drPart_s& part, const drView_s& view) {
    const auto* record = model().Get<db_rebar_s>(part.model);
    if (!record) return false;
    const drBars_s& bars = part.bars;
    const drMesh_s& mesh = part.mesh;
    const bool isMesh = model::objects::IsMesh(*record);
    const std::optional<double> place = part.custom1 ? std::optional(part.t1) : std::nullopt;
    const std::optional<double> crossPlace = part.custom2 ? std::optional(part.t2) : std::nullopt;
    // In a mesh a direction that is switched off with 0 counts as a choice, too; in a group only
    // the values above ALL_BARS do.
    const bool some =
        isMesh ? mesh.visibility_longitudinal != ALL_BARS || mesh.visibility_crossing != ALL_BARS : bars.visibility_in_groups > ALL_BARS;
    const bool asLine = (isMesh ? mesh.representation : bars.representation) == 0;
    // Outlines of the complete group, without a place of their own, aren't drawn here.
    if (!asLine && !some && !place && !crossPlace && !(isMesh && mesh.representation == 4)) return false;

    const model::objects::Bars_s all = model::objects::MakeBars(*record);
    BarDrawer_c drawer(tree, view);
    if (!isMesh) {
        if (!bars.visibility) return true;
        tree.Pen(bars.line_colour, std::max(bars.line_type, 1));
        // Both ends are judged apart, so a bar with one hook can carry two different symbols.
        const int start = record->startHook.shape ? bars.hooked_symbol : bars.straight_symbol,
                  end = record->endHook.shape ? bars.hooked_symbol : bars.straight_symbol;
        for (const size_t i : DrawnOf(all.longitudinal, view, bars.visibility_in_groups, place))
            drawer.Draw(all.longitudinal[i], asLine, start, end);
        return true;
    }
    if (!mesh.visibility) return true;
    tree.Pen(mesh.line_colour, std::max(mesh.line_type, 1));
    if (mesh.representation == 4) {
        drawer.Field(all.longitudinal, mesh.symbol_number, mesh.symbol_size);
        return true;
    }
    // Wires pass symbol 0, which stands for none, so their ends stay bare even when they are drawn
    // as single lines.
    if (mesh.visibility_longitudinal)
        for (const size_t i : DrawnOf(all.longitudinal, view, mesh.visibility_longitudinal, place))
            drawer.Draw(all.longitudinal[i], asLine, 0, 0);
    if (mesh.visibility_crossing)
        for (const size_t i : DrawnOf(all.cross, view, mesh.visibility_crossing, crossPlace)) drawer.Draw(all.cross[i], asLine, 0, 0);
    return true;
}

// Two lines beside the strand, and a ring around one that is seen end on: there also in front of the section or behind it, so that it is
// known among its neighbours.
void drawSleeves(Tree_c& tree, const drPart_s& part, const drView_s& view) {
    const auto* strands = model().Get<db_rebar_s>(part.model);
    const drBars_s& bars = part.bars;
    // Only strands that list unbonded lengths have something to show here.
    if (!strands || strands->kind != REBAR_STRAND || strands->unbonding.empty() || !bars.visibility) return;
    const model::objects::Bars_s all = model::objects::MakeBars(*strands);
    const geoTransformation_t system = systemOf(view.system);
    constexpr double beside = 0.5;  // on paper
    tree.Pen(bars.line_colour);
    std::vector<Vector_c> rings;
    for (size_t i = 0; i < all.longitudinal.size(); ++i) {
        const reinforcement::Bar_s& bar = all.longitudinal[i];
        // The flag stands in the condition of the loop, so a strand that is bonded throughout is
        // passed over without looking at its legs.
        for (size_t leg = 1; all.debonded[i] && leg < bar.points.size(); ++leg) {
            const Vector_c a = geometry::TransformPoint(system.toLocal, bar.points[leg - 1]),
                           b = geometry::TransformPoint(system.toLocal, bar.points[leg]);
            // In the units of the model: with a diameter of 12 at a scale of 20 it is 6 + 0.5 * 20
            // = 16, which is 0.8 on paper.
            const double seen = std::hypot(b.x - a.x, b.y - a.y), radius = bar.diameter / 2 + beside * view.scale;
            if (seen < bar.diameter) {
                const Vector_c centre = tree.map.ToPaper({a.x, a.y, 0});
                // Strands that lie behind each other, or several legs of one, fall on the same
                // spot of the paper and share a ring.
                if (std::ranges::none_of(rings, [&](const Vector_c& ring) { return geometry::Distance(ring, centre) < beside; })) {
                    rings.push_back(centre);
                    tree.Circle(centre, radius / view.scale);
                }
                continue;
            }
            const auto piece = cutsOut(view) ? within(view.box, a, b) : std::pair(a, b);
            if (!piece) continue;
            const Vector_c side = Vector_c{a.y - b.y, b.x - a.x, 0} * (radius / seen);
            for (const Vector_c& by : {side, -side}) drawOutsideGaps(tree, view, piece->first + by, piece->second + by);
        }
    }
}

}  // namespace drawings
