/*
 * Keeps the presentation of drawn views by world and id, and draws, highlights and erases them
 * through the visitors of m_World. The map owns the views: what is added stays until it is
 * replaced or removed, and it is erased from the screen before it is destroyed. Most calls work on
 * the current world, so callers select that first. Copies of whole worlds are built from clones,
 * and the measuring calls at the end leave the stored views alone.
 */
#include "commands/kit/kit_drawer.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "base/kit/groups.h"
#include "commands/kit/bounding_box.h"
#include "fundora/log.h"
#include "geometry/geo_matrix.h"
#include "plana/drawings.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Of a view: a point on each axis, those of y and z at the distance of 1000.
geoFrame4 frameOf(int world) {
    applView_t view;
    wrld_get_view_record(world, view);
    const geoMatrix4x3_t& toGlobal = view.view_system.toGlobal;
    const Vector_c x = geoMatrixAxis(toGlobal, 0);
    Vector_c z = geometry::Cross(x, geoMatrixAxis(toGlobal, 1));
    geoSetLength(z, 1000);
    // Built from z and x rather than taken from the view, so it is perpendicular to both even if
    // the stored axes aren't quite.
    Vector_c y = geometry::Cross(z, x);
    geoSetLength(y, 1000);
    return {toGlobal.t, toGlobal.t + x, toGlobal.t + y, toGlobal.t + z};
}

// Where the pieces of a shortened view meet: all their sides but the outermost.
std::vector<double> innerOf(std::set<double> sides) {
    // The guard also keeps the iterators below valid: with fewer than two sides they would cross
    // or leave the set.
    if (sides.size() <= 2) return {};
    // Pieces from 0 to 100 and from 150 to 300 give the sides 0, 100, 150, 300, of which 100 and
    // 150 remain. A side that two pieces share counts once.
    return {std::next(sides.begin()), std::prev(sides.end())};
}

}  // namespace

KitDrawer_ci& KitDrawerInstance() {
    // Made at the first call and destroyed at the end of the program; by then the views must have
    // been removed, as the destructor asserts.
    static KitDrawer_ci drawer;
    return drawer;
}

KitDrawer_ci::~KitDrawer_ci() { qzAssert(m_GroupsInView.empty(), "m_GroupsInView.empty()"); }

const KitDrawer_ci::Views_t& KitDrawer_ci::CurrentViews() const {
    // An unknown world gets this shared empty map, so that mere reading adds no entry for it.
    static const Views_t none;
    const auto world = m_GroupsInView.find(wrld_get_current_world());
    return world == m_GroupsInView.end() ? none : world->second;
}

// --- Copies of whole worlds

grprView_ci* KitDrawer_ci::CreateCurrentView() {
    const int world = wrld_get_current_world();
    Vector_c origin;
    dxw_getsegmentgroup_origin(dxw_getcurrentsegmentgroup(), &origin.x, &origin.y);
    const double scale = plana().GetViewScale(world);
    // The reciprocal of the scale is passed: 0.1 becomes 10. A scale near 0 counts as 1, which
    // avoids dividing by zero.
    auto view = std::make_unique<grprView_ci>(world, origin, frameOf(world), 1 / (std::abs(scale) < 0.0001 ? 1.0 : scale));

    std::set<double> x, y;
    for (const drRect_s& piece : plana().GetViewRectangles(world)) {
        x.insert({piece.min.x, piece.max.x});
        y.insert({piece.min.y, piece.max.y});
    }
    view->m_SplitX = innerOf(std::move(x));
    view->m_SplitY = innerOf(std::move(y));
    if (const auto shown = plana().GetViewObject(plana().GetIdentifierOfWorld(world), world)) view->m_Shift = shown->GetRecord().cut_length;

    // Clones keep the copy independent of later changes to the stored views. The caller owns the
    // result.
    for (const auto& [id, object] : CurrentViews()) view->Add(object->Clone());
    return view.release();
}

std::vector<std::shared_ptr<const grprView_ci>> KitDrawer_ci::CreateViewsOfAllWorlds() {
    std::vector<std::shared_ptr<const grprView_ci>> views;
    for (const auto& [world, objects] : m_GroupsInView) {
        // CreateCurrentView reads the current world, so each world has to be made current before
        // its copy is built.
        const drawings::ViewScope scope(world);
        views.emplace_back(CreateCurrentView());
    }
    return views;
}

// --- What the drawing library hands over

grprView_ci* KitDrawer_ci::FindView(int id, bool allWorlds) {
    const auto find = [id](const Views_t& views) {
        const auto found = views.find(id);
        return found == views.end() ? nullptr : found->second.get();
    };
    if (!allWorlds) return find(CurrentViews());
    // Goes from the back, so if several worlds hold the id, the last of them wins. The pointer
    // still belongs to the map and ends with the entry.
    for (auto world = m_GroupsInView.rbegin(); world != m_GroupsInView.rend(); ++world)
        if (grprView_ci* view = find(world->second)) return view;
    return nullptr;
}

std::vector<grprView_ci*> KitDrawer_ci::GetViewsInCurrentWorld() {
    std::vector<grprView_ci*> views;
    for (const auto& [id, view] : CurrentViews()) views.push_back(view.get());
    return views;
}

bool KitDrawer_ci::AddView(grprView_ci* view) {
    // Must precede the lookup below, which creates missing entries for the world and the id.
    if (!view) return false;
    std::unique_ptr<grprView_ci>& place = m_GroupsInView[wrld_get_current_world()][view->GetId()];
    // The old view with this id is erased while it still exists; the reset below destroys it.
    if (place) place->Accept(m_World.GetUnplotVisitor());
    view->Accept(m_World.GetDrawVisitor());  // kept also when a part of it can't be drawn, for the rest must be erased one day
    // The same view may be added again to redraw it. Resetting to the pointer already held would
    // delete it and leave the map pointing at freed memory.
    if (place.get() != view) place.reset(view);
    return false;
}

bool KitDrawer_ci::RedrawView(int id, bool highlighted) {
    const grprView_ci* view = FindView(id, false);
    if (!view) return false;
    const bool isErased = view->Accept(m_World.GetUnplotVisitor());
    // Drawing stands first in the condition, so it happens even if erasing failed; true needs
    // both.
    return view->Accept(highlighted ? m_World.GetHighLightVisitor() : m_World.GetDrawVisitor()) && isErased;
}

bool KitDrawer_ci::RemoveView(int id) {
    auto world = m_GroupsInView.find(wrld_get_current_world());
    if (world == m_GroupsInView.end() || !world->second.contains(id))  // its world may be gone already: a view that was taken back
        world = std::ranges::find_if(m_GroupsInView, [id](const auto& each) { return each.second.contains(id); });
    if (world == m_GroupsInView.end()) return false;
    // The view leaves the map even if this fails, and the failure is only reported.
    const bool isErased = world->second.at(id)->Accept(m_World.GetUnplotVisitor());
    world->second.erase(id);
    // An empty world must not stay: it would yield an empty copy in CreateViewsOfAllWorlds and
    // trip the assertion of the destructor.
    if (world->second.empty()) m_GroupsInView.erase(world);
    return isErased;
}

bool KitDrawer_ci::RemoveViewsOfCurrentWorld() {
    bool isErased = true;
    // &= doesn't stop at a failure, so the remaining views are erased too. With no views the
    // result is true.
    for (const auto& [id, view] : CurrentViews()) isErased &= view->Accept(m_World.GetUnplotVisitor());
    m_GroupsInView.erase(wrld_get_current_world());
    return isErased;
}

// --- Measuring

double KitDrawer_ci::GetTextLength(const grprTextPrimitive_ci& text) {
    const char* font = text.m_Font.c_str();
    // Stroke fonts are measured by other calls than the rest. Either way font and size are set
    // first, because the length calls take only the text.
    if (kit_is_stroke_font(text.m_Font)) {
        kit_dxg_settext(font, 0, 1, 0, text.m_Width, text.m_Height, 0.0);
        return kit_calls::dxg_gettextlength(text.m_Text.c_str());
    }
    kit_dxr_settext_font(font);
    kit_dxr_settext_size(text.m_Width, text.m_Height);
    return kit_dxr_gettextlength(text.m_Text.c_str());
}

bool KitDrawer_ci::GetSymbolSize(const grprSymbolPrimitive_ci& symbol, double& width, double& height) {
    dxksegment_s* open = kit_dxw_getcurrentsegment();
    // The symbol is measured in a segment of its own, so one that is open has to be closed first
    // and is continued at the end.
    if (open) kit_dxs_endsegment();
    dxksegment_s* segment = kit_dxs_beginsegment(0, 0, 0);
    // Hidden before the symbol is put in, so that measuring doesn't show on the screen.
    kit_dxs_setsegmentvisibility(segment, 0, 0);
    kit_calls::dxg_setsymbollibrary(symbol.m_Library.c_str());
    kit_dxg_symbol(symbol.m_Number, 0, 0, 0, symbol.m_Values[0], symbol.m_Values[1], 0, symbol.m_Values[3]);
    kit_dxs_endsegment();
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    // Read after the segment is closed and before it is deleted. Sides at -5 and 15 give a width
    // of 20.
    dxs_getsegmentgeometry(segment, 0, &x0, &y0, &x1, &y1);
    kit_dxs_deletesegment(segment, 0);
    if (open) kit_dxs_extendsegment(open);
    width = x1 - x0;
    height = y1 - y0;
    return true;
}

geometry::Extrema_c KitDrawer_ci::GetBoundingBox(const grprPrimitive_c& primitive) {
    geometry::Extrema_c box;
    // The calculator holds a reference to the box, so Accept fills it directly; a primitive
    // without points leaves it as constructed.
    AxisAlignedBoundingBoxCalculator_c calculator(box);
    primitive.Accept(calculator);
    return box;
}
