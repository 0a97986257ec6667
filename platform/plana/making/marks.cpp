// Marks of parts, bolts, connections and bars, and where they find room.

#include <algorithm>
#include <array>
#include <cmath>
#include <iomanip>
#include <iterator>
#include <map>
#include <numbers>
#include <numeric>
#include <set>
#include <sstream>
#include <tuple>

#include "corpa/model/model.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "os/text.h"
#include "plana/cast_units.h"
#include "plana/commands/helpers.h"
#include "plana/contents.h"
#include "plana/cut_off.h"
#include "plana/drawer.h"
#include "plana/firm_options.h"
#include "plana/making/alike.h"
#include "plana/making/along_arc.h"
#include "plana/making/bearer.h"
#include "plana/making/clip.h"
#include "plana/making/curve.h"
#include "plana/making/cut_faces.h"
#include "plana/making/equal_marks.h"
#include "plana/making/family.h"
#include "plana/making/features.h"
#include "plana/making/hand_places.h"
#include "plana/making/joints.h"
#include "plana/making/loose_pieces.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/openings.h"
#include "plana/making/plan_detail.h"
#include "plana/making/plan_room.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/sheet.h"
#include "plana/making/taper.h"
#include "plana/making/told_pieces.h"
#include "plana/making/unfolded.h"
#include "plana/making/untangle.h"
#include "plana/making_progress.h"
#include "plana/mark_words.h"
#include "plana/presentation_factory.h"
#include "plana/state.h"
#include "plana/trees/signs.h"
#include "plana/trees/tree.h"
#include "plana/view_map.h"
#include "plana/visible_bars.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

constexpr char usualDistance[] = "CC_MAX";

enum Bars_e { SINGLE_BARS, SPREAD_BARS, CATALOG_MESH };
Bars_e barsOf(int object) {
    const auto* bars = model().Get<db_rebar_s>(object);
    if (!bars) return SINGLE_BARS;
    if (model::objects::IsMesh(*bars)) return bars->catalogName.empty() ? SINGLE_BARS : CATALOG_MESH;
    constexpr int spiral = 5;  // whose turns are spread
    const bool isSpread = bars->kind != REBAR_STRAND && (bars->form == spiral || model::objects::MakeBars(*bars).longitudinal.size() > 1);
    return isSpread ? SPREAD_BARS : SINGLE_BARS;
}

struct Subject_s {  // what the usual words depend on
    bool isStud = false, isInInches = false, isCambered = false, isTwisted = false;
    bool isNamedByNumber = false;  // #4, not 12 mm
    Bars_e bars = SINGLE_BARS;
};

Subject_s subjectOf(int object) {  // 0: any
    const bool isImperial = boolOption("QZ_IMPERIAL");
    const auto* bolts = model().Get<db_bolt_s>(object);
    const auto* bars = model().Get<db_rebar_s>(object);
    const auto* part = model().Get<db_part_s>(object);
    return {.isStud = isStud(object),
            .isInInches = bolts ? !model::objects::InchSizeOf(bolts->size).empty() : isImperial,
            .isCambered = part && !camberOf(object, {}).empty(),
            .isTwisted = part && part->warping1 != part->warping2,
            .isNamedByNumber = bars ? bars->size.starts_with('#') : isImperial,
            .bars = barsOf(object)};
}

// When the settings have none
std::string contentOf(int kind, bool ofObject, bool ofHoles, const Subject_s& subject, const drFont_s& font) {
    drMarkElement_s e;
    if (!font.FontName.empty()) e.font = font.FontName;
    if (font.text_colour > 0) e.colour = font.text_colour;
    if (font.height > 0) e.height = font.height;
    std::vector<drMarkElement_s> elements;
    const auto add = [&](int code, const char* name, const char* text = "") {
        e.kind = code;
        e.name = name;
        e.text = text;
        elements.push_back(e);
    };
    switch (kind) {
        case 1:
            if (!ofHoles && subject.isStud) {
                add(16, "BOLT_NUMBER");
                add(1, "", (' ' + callbacks().GetLabelString("albl_studs") + " Ø").c_str());
                add(16, "BOLT_DIAMETER");
                add(1, "", "x");
                add(16, "LENGTH");
                break;
            }
            if (!ofHoles) {
                add(16, "BOLT_NUMBER");
                add(1, "", subject.isInInches ? "Ø" : option("QZ_BOLT_MARK_DIAMETER_PREFIX", "M").c_str());  // 6 3/4" would be one figure
                add(16, "BOLT_DIAMETER");
            }
            if (!ofHoles && ofObject) add(1, "", ", ");
            if (ofHoles || ofObject) add(16, "HOLES_IN_VIEW");
            break;
        case 2: add(16, "CONNECTION_CODE"); break;
        case 4:
            add(16, "NUMBER");
            if (subject.bars == CATALOG_MESH) {
                add(1, "", " ");
                add(16, "CATALOG_NAME");
            } else {
                add(1, "", subject.isNamedByNumber ? "-" : " Ø");  // 21-#4
                add(16, "SIZE");
            }
            add(1, "", " ");
            add(16, "REBAR_POS");
            if (subject.bars == SPREAD_BARS) {
                add(1, "", subject.isNamedByNumber ? beforeDistanceInInches : beforeDistance);
                add(16, usualDistance);
            }
            add(16, "LAYER_OF_BARS");
            break;
        case 7: add(16, "SURFACING_NAME"); break;
        default:
            if (ofObject) {
                add(23, "PART_POS");
                add(1, "", " ");
                add(16, "PROFILE");
            } else {
                add(22, "ASSEMBLY_POS");  // what is written on the piece that the site gets
            }
            if (ofObject && subject.isCambered) {
                // the view shows it straight
                add(1, "", (", " + callbacks().GetLabelString("albl_camber") + ' ').c_str());
                add(27, "");
            }
            if (ofObject && subject.isTwisted) {
                add(1, "", (", " + callbacks().GetLabelString("albl_Twist") + ' ').c_str());
                add(16, "TWIST");
                add(1, "", "°");
            }
    }
    return all().BuildMarkContent(elements);
}

}  // namespace

std::string DrawingTexts_i::GetUsualMarkContent(drUsualMark_e mark, bool ofArrangement, const drFont_s& font) {
    constexpr int kinds[] = {0, 1, 2, 4, 4, 7};
    Subject_s any = subjectOf(0);
    any.bars = mark == DR_USUAL_MESH_MARK ? CATALOG_MESH : SPREAD_BARS;
    return contentOf(kinds[mark], !ofArrangement, false, any, font);
}

namespace {

Rect_s rectOf(const geometry::Extrema_c& box) { return {box.min.x, box.min.y, box.max.x, box.max.y}; }

Rect_s inside(const drView_s& view) {  // marks stand in the frame or near it
    const drBox_s paper = ViewMap_c(view).PaperBox();
    return Rect_s{paper.min.x, paper.min.y, paper.max.x, paper.max.y}.Grown(100);
}

void eachPiece(int id, const std::function<void(const grprPrimitive_c&)>& take) {
    const auto object = all().GetObjectById(id);
    if (const auto tree = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr)
        grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) { take(piece); });
}

Vector_c onBars(int bars, const drView_s& view, const Vector_c& near) {  // on the nearest long edge of those that are drawn
    std::vector<std::pair<Vector_c, Vector_c>> edges;
    drPart_s part;
    for (const std::vector<Vector_c>& line :
         !Curve_c(view) && all().ReadPartRecord(bars, view.world, part) ? DrawnOfSome(part, view) : std::vector<std::vector<Vector_c>>())
        for (size_t i = 1; i < line.size(); ++i) edges.emplace_back(line[i - 1], line[i]);
    const solids::Solid_t solid = edges.empty() && state().solids ? Curve_c(view).Flat(state().solids->sol_create(bars)) : nullptr;
    const geoTransformation_t system = systemOf(view.system);
    const auto vertex = [&](int i) { return geometry::TransformPoint(system.toLocal, solid->vertices[size_t(i)]); };
    for (const solids::Edge_s& edge : solid ? solid->edges : std::vector<solids::Edge_s>())
        edges.emplace_back(vertex(edge.a), vertex(edge.b));
    Vector_c best = near;
    double highest = -1e300;
    for (auto [a, b] : edges) {
        if (cutsOut(view)) {
            const auto piece = within(view.box, a, b);
            if (!piece) continue;
            std::tie(a, b) = *piece;
        }
        const double length = std::hypot(b.x - a.x, b.y - a.y),
                     along = length < 1 ? 0.5 : ((near.x - a.x) * (b.x - a.x) + (near.y - a.y) * (b.y - a.y)) / (length * length);
        const Vector_c at = a + (b - a) * std::clamp(along, 0.1, 0.9);
        const double score = length - 2 * std::hypot(at.x - near.x, at.y - near.y);
        if (score > highest) {
            highest = score;
            best = at;
        }
    }
    return best;
}

// A mark in the middle of a large slab would stand on its bars: it points to a place from where it finds room beyond the border.
constexpr double farthestBorder = 60;  // on paper

Vector_c nearBorder(const std::vector<Feature_s>& features, bool hasCorners, double along, const Vector_c& middle, double inside) {
    Vector_c from{features[0].point.x, features[2].point.y, 0}, to = features[2].point;
    std::vector<Vector_c> outline;
    for (const Feature_s& f : features)
        if (hasCorners && f.word >= FIRST_PLATE_CORNER && f.word < FIRST_BOLT) outline.push_back(f.point);
    double highest = -1e300;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()];
        if (a.y + b.y > highest && !(a == b)) {
            highest = a.y + b.y;
            from = a.x < b.x ? a : b;
            to = a.x < b.x ? b : a;
        }
    }
    const Vector_c on = from + (to - from) * along;
    return on + geometry::Normalised(middle - on) * inside;
}

// Groups of bars that lie one over the other in the view would all be marked at one spot: each gets its own along them. In a wide field of
// concrete that is near the border, from where its leader line is short.
Vector_c placeOfBars(int bars, const drView_s& view, Vector_c low, Vector_c high) {
    for (const auto axis : {&Vector_c::x, &Vector_c::y})
        if (cutsOut(view)) {  // the rest of them isn't there to point to
            low.*axis = std::clamp(low.*axis, view.box.min.*axis, view.box.max.*axis);
            high.*axis = std::clamp(high.*axis, view.box.min.*axis, view.box.max.*axis);
        }
    const Vector_c size = high - low, middle = (low + high) / 2;
    const auto* record = model().Get<db_rebar_s>(bars);
    constexpr double shortest = 40, nearBorder = 25;  // on paper
    geometry::Extrema_c part;
    if (!record || std::max(size.x, size.y) < shortest * view.scale || !extentIn(view.system, record->part, part)) return middle;
    const double besides = 4 * view.scale;
    size_t before = 0;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* other = state().current->store.Get<drPart_s>(id);
        geometry::Extrema_c box;
        if (!other || other->kind != GR_K_REBAR || other->model >= bars || !extentIn(view.system, other->model, box)) continue;
        const Vector_c away = (box.min + box.max) / 2 - middle;
        before += std::abs(away.x) < size.x / 8 + besides && std::abs(away.y) < size.y / 8 + besides;
    }
    constexpr std::array places{0.5, 0.3, 0.7, 0.4, 0.6, 0.2, 0.8};  // not at the ends, where marks would make the view longer
    const Vector_c along = low + size * places[before % places.size()];
    const Vector_c at = size.x > size.y ? Vector_c{along.x, middle.y, 0} : Vector_c{middle.x, along.y, 0};
    const double inside = 8 * view.scale;
    const std::array<std::pair<double, Vector_c>, 4> sides{{{part.max.y - high.y, {along.x, high.y - inside, 0}},
                                                            {low.y - part.min.y, {along.x, low.y + inside, 0}},
                                                            {low.x - part.min.x, {low.x + inside, along.y, 0}},
                                                            {part.max.x - high.x, {high.x - inside, along.y, 0}}}};
    const double border = std::min({part.max.x - at.x, at.x - part.min.x, part.max.y - at.y, at.y - part.min.y});
    return border < nearBorder * view.scale
               ? at
               : std::ranges::min(sides, {}, [](const auto& side) { return std::round(side.first / 100); }).second;
}

// Out of an opening: to the middle of the widest strip beside it.
Vector_c onMaterial(int part, const drView_s& view, const Vector_c& at) {
    geometry::Extrema_c whole;
    const std::vector<Cut_s> cuts = openingsOf(part, view.system);
    const auto isOpen = [&](const Vector_c& p) {
        return std::ranges::any_of(cuts, [&](const Cut_s& cut) {
            return cut.edgeOn >= 3 && cut.name.starts_with('c') && p.x > cut.box.min.x && p.x < cut.box.max.x && p.y > cut.box.min.y &&
                   p.y < cut.box.max.y;
        });
    };
    if (!isOpen(at) || !extentIn(view.system, part, whole)) return at;
    for (const auto axis : {&Vector_c::x, &Vector_c::y})
        if (cutsOut(view)) {
            whole.min.*axis = std::max(whole.min.*axis, view.box.min.*axis);
            whole.max.*axis = std::min(whole.max.*axis, view.box.max.*axis);
        }
    Vector_c best = at;
    double widest = 0;
    for (const Cut_s& cut : cuts)
        for (const auto axis : {&Vector_c::x, &Vector_c::y})
            for (const auto& [from, to] : {std::pair(whole.min.*axis, cut.box.min.*axis), std::pair(cut.box.max.*axis, whole.max.*axis)}) {
                Vector_c p = at;
                p.*axis = (from + to) / 2;
                if (to - from > widest && !isOpen(p)) {
                    widest = to - from;
                    best = p;
                }
            }
    return best;
}

bool isPlan(const drView_s& view) { return !view.part_id && view.view_type != GR_V_BOLT; }

// In the view of an object, marks stand outside of its parts and between the lines.
Obstacles_s obstaclesIn(const drView_s& view, int except, Taken_s& taken) {
    Obstacles_s in{taken.texts, {}, {}};
    const ViewMap_c map(view);
    const Protection_c protection;
    std::vector<int> parts, bodies;  // with what covers them
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* part = state().current->store.Get<drPart_s>(id)) {
            if (part->kind == GR_K_PART) parts.push_back(part->model);
            if (part->kind == GR_K_PART || part->kind == GR_K_SURFACING || part->kind == GR_K_REBAR ||
                (part->kind == GR_K_BOLT && isStud(part->model)))
                bodies.push_back(part->model);
        }
    const auto onPaper = [&map](const geometry::Extrema_c& box) {
        geometry::Extrema_c paper;
        paper.Add(map.ToPaper(box.min));
        paper.Add(map.ToPaper(box.max));
        return rectOf(paper).Grown(1);
    };
    const bool isOnParts = !protection.Holds(DR_PROTECT_PARTS, DR_COVER_TEXT);
    for (const int part : bodies)
        if (geometry::Extrema_c own; extentIn(view, part, own)) {
            for (const auto axis : {&Vector_c::x, &Vector_c::y}) {  // neighbours go on beyond the view
                own.min.*axis = std::max(own.min.*axis, view.box.min.*axis);
                own.max.*axis = std::min(own.max.*axis, view.box.max.*axis);
            }
            if (!isOnParts)
                in.bodies.push_back(onPaper(own));
            else if (protection.Holds(DR_PROTECT_CORNERS, DR_COVER_TEXT))
                for (const Vector_c& corner : {own.min, Vector_c{own.max.x, own.min.y, 0}, own.max, Vector_c{own.min.x, own.max.y, 0}})
                    in.bodies.push_back(onPaper({corner, corner}));
        }
    if (isOnParts && protection.Holds(DR_PROTECT_HOLES, DR_COVER_TEXT))
        for (const Holes_s& holes : holesOf(parts, view.system)) in.bodies.push_back(onPaper(holes.box));
    if (!protection.Holds(DR_PROTECT_DIMENSION_LINES, DR_COVER_TEXT) && protection.Holds(DR_PROTECT_DIMENSION_ENDS, DR_COVER_TEXT))
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
            eachPiece(id, [&](const grprPrimitive_c& piece) {
                const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
                for (const Vector_c& end : line ? std::vector{line->m_Start, line->m_End} : std::vector<Vector_c>())
                    in.bodies.push_back(Rect_s{end.x, end.y, end.x, end.y}.Grown(1));
            });
    const auto keepOff = [&](int id) {
        Taken_s::Drawn_s& drawn = taken.drawn[id];
        if (const auto& record = state().current->store.Find(id)->record; drawn.record != record) {
            drawn = {record, {}};
            eachPiece(id, [&drawn](const grprPrimitive_c& piece) {
                if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece))
                    drawn.lines.push_back({line->m_Start, line->m_End});
            });
        }
        std::ranges::copy(drawn.lines, std::back_inserter(in.lines));
    };
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) keepOff(id);
    const std::pair<int, drProtected_e> lines[] = {{GR_O_DIMENSION, DR_PROTECT_DIMENSION_LINES},
                                                   {GR_O_MARK, DR_PROTECT_TEXTS},
                                                   {GR_O_WELD, DR_PROTECT_WELD_ARROWS},
                                                   {GR_O_SECTION_MARK, DR_PROTECT_SECTION_LINES}};
    for (const auto& [type, what] : lines)
        for (const int id : protection.Holds(what, DR_COVER_TEXT) ? all().GetObjectIds(type, view.world) : Ids_t())
            if (id != except) keepOff(id);
    return in;
}

}  // namespace

int markKindOf(int modelKind) {
    switch (modelKind) {
        case GR_K_PART: return 0;
        case GR_K_BOLT: return 1;
        case GR_K_JOINT: return 2;
        case GR_K_REBAR: return 4;
        case GR_K_SURFACING: return 7;
        default: return -1;
    }
}

drMarkSet_s markSetFor(const drView_s& view, const drPart_s& part) {
    OwnSettings_e type = isNeighbour(part) ? OWN_NEIGHBOUR_MARK : OWN_PART_MARK;
    drOwn<drMarkSet_s> drView_s::*set = isNeighbour(part) ? &drView_s::neighbour_mark : &drView_s::part_mark;
    switch (part.kind) {
        case GR_K_BOLT:
            type = OWN_BOLT_MARK;
            set = &drView_s::bolt_mark;
            break;
        case GR_K_JOINT:
            type = OWN_JOINT_MARK;
            set = &drView_s::connection_mark;
            break;
        case GR_K_REBAR:
            type = isNeighbour(part) ? OWN_NEIGHBOUR_REBAR_MARK : OWN_REBAR_MARK;
            set = isNeighbour(part) ? &drView_s::neighbour_rebar_mark : &drView_s::rebar_mark;
            break;
        case GR_K_SURFACING:
            type = OWN_SURFACING_MARK;
            set = &drView_s::surfacing_mark;
            break;
        default: break;
    }
    drView_s own;
    return (viewFor(type, part.model, view, own).*set).value;
}

std::vector<Rect_s> textsOf(int id) {
    std::vector<Rect_s> texts;
    eachPiece(id, [&](const grprPrimitive_c& piece) {
        if (dynamic_cast<const grprTextPrimitive_ci*>(&piece) || dynamic_cast<const grprSymbolPrimitive_ci*>(&piece))
            texts.push_back(rectOf(grprGetExtrema(piece)).Grown(0.5));
    });
    return texts;
}

Protection_c::Protection_c() {
    const DrawingDb_c* db = state().current;
    if (const auto* d = db ? db->store.Get<drDrawing_s>(db->PropertiesId()) : nullptr) switches = d->protection;
    all = std::ranges::count(switches, 0) == std::ssize(switches);
}

bool Protection_c::KeepsDimensionsOffParts() const {
    return !all && (Holds(DR_PROTECT_PARTS, DR_COVER_DIMENSION_END) || Holds(DR_PROTECT_PARTS, DR_COVER_DIMENSION_LINE) ||
                    Holds(DR_PROTECT_PARTS, DR_COVER_DIMENSION_TEXT));
}

bool Protection_c::HoldsTexts(int type, drCover_e from) const {
    switch (type) {
        case GR_O_DIMENSION: return Holds(DR_PROTECT_DIMENSION_TEXTS, from);
        case GR_O_WELD: return Holds(DR_PROTECT_WELD_TEXTS, from);
        case GR_O_SECTION_MARK: return Holds(DR_PROTECT_SECTION_TEXTS, from);
        default: return Holds(DR_PROTECT_TEXTS, from);
    }
}

std::vector<Rect_s> takenIn(int world, int except, drCover_e from, bool withMarks, bool withDimensions) {
    std::vector<Rect_s> taken;
    const Protection_c protection;
    std::vector<int> types{GR_O_TEXT, GR_O_DIMENSION, GR_O_GRID_LINE, GR_O_SECTION_MARK, GR_O_DETAIL_MARK};
    if (withMarks) types.insert(types.end(), {GR_O_MARK, GR_O_WELD});
    if (!withDimensions) std::erase(types, GR_O_DIMENSION);
    if (from == DR_COVER_DIMENSION_LINE || from == DR_COVER_DIMENSION_END) std::erase(types, GR_O_SECTION_MARK);  // these make way
    const bool areSymbolsFree = !isTurnedOn("QZ_PROTECT_SYMBOLS");
    const auto isInWay = [&](int id) {
        const auto* text = areSymbolsFree ? state().current->store.Get<drText_s>(id) : nullptr;
        return id != except && (!text || text->category != GR_T_SYMBOL);
    };
    for (const int type : types)
        for (const int id : protection.HoldsTexts(type, from) ? all().GetObjectIds(type, world) : Ids_t())
            if (isInWay(id)) std::ranges::copy(textsOf(id), std::back_inserter(taken));
    if (const drView_s* view = state().current->View(world)) std::ranges::copy(signsIn(*view), std::back_inserter(taken));
    return taken;
}

bool isConcrete(int part) { return state().modelLibrary && state().modelLibrary->IsConcrete(part); }

namespace {

bool isInFrame(const Vector_c& p, const drView_s& view) {
    return p.x >= view.box.min.x && p.x <= view.box.max.x && p.y >= view.box.min.y && p.y <= view.box.max.y;
}

std::vector<Vector_c> holesThere(int bolts, const drView_s& view) {  // in the parts that the view of an object shows
    const auto* record = view.part_id ? model().Get<db_bolt_s>(bolts) : nullptr;
    std::vector<int> parts = record ? partsIn(view) : std::vector<int>();
    std::erase_if(parts, [&](int part) { return !std::ranges::count(record->parts, part); });
    std::vector<Vector_c> centres;
    for (const Holes_s& holes : parts.empty() ? std::vector<Holes_s>() : holesOf(parts, view.system))
        if (holes.bolts == bolts)
            for (const Feature_s& hole : holes.centres) centres.push_back(hole.point);
    if (std::ranges::any_of(centres, [&](const Vector_c& hole) { return isInFrame(hole, view); }))  // a detail may show some of them
        std::erase_if(centres, [&](const Vector_c& hole) { return !isInFrame(hole, view); });
    return centres;
}

// A slope may reach into the depth of a view by its edge alone: that shows at the end from where its line comes nearest.
std::optional<Vector_c> nearestToDepth(const drView_s& view, const std::vector<Vector_c>& line) {
    const auto shown = line.size() == 2 ? within(frameOf(view), line.front(), line.back()) : std::nullopt;
    if (!shown || std::abs(shown->first.z - shown->second.z) < 1) return {};
    const auto away = [&view](const Vector_c& p) { return std::max(view.box.min.z - p.z, p.z - view.box.max.z); };
    return away(shown->first) < away(shown->second) ? shown->first : shown->second;
}

// Details, and plans of a part of the building, cut off what stands out of them: a mark points to the piece that is there.
std::optional<Vector_c> middleOfPiece(int part, const drView_s& view) {  // none: all of it is
    geometry::Extrema_c own, room = view.box;
    room.Grow(1);
    if (!model().Get<db_part_s>(part) || Curve_c(view) || !extentIn(view, part, own) || !own.Overlaps(room)) return {};
    const bool isCut = own.min.x < room.min.x || own.min.y < room.min.y || own.max.x > room.max.x || own.max.y > room.max.y;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        own.min.*axis = std::max(own.min.*axis, view.box.min.*axis);
        own.max.*axis = std::min(own.max.*axis, view.box.max.*axis);
    }
    const Vector_c middle = (own.min + own.max) / 2;
    const geometry::SystemScope scope(systemOf(view.system));
    if (state().modelLibrary->IsContourPlate(part)) {
        const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(part);
        // A flight of stairs that a plan cuts
        if (geometry::Extrema_c shown; isFromAbove(view) && std::abs(normalOfOutline(corners).z) < 0.01 && extentBetween(view, part, shown))
            if (const Vector_c at = (shown.min + shown.max) / 2; std::hypot(at.x - middle.x, at.y - middle.y) > 1)
                return Vector_c{at.x, at.y, 0};
        if (!isCut) return {};
        std::vector<Vector_c> outline;
        for (const db_corner_s& corner : corners) outline.push_back(corner.p);
        bool isOn = false;
        for (size_t i = 0, before = outline.size() - 1; i < outline.size(); before = i++) {
            const Vector_c &a = outline[before], &b = outline[i];
            if ((a.y > middle.y) != (b.y > middle.y) && middle.x < a.x + (b.x - a.x) * (middle.y - a.y) / (b.y - a.y)) isOn = !isOn;
        }
        if (!outline.empty()) outline.push_back(outline.front());
        return isOn ? middle : middleWithin(frameOf(view), outline).value_or(middle);
    }
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    const Vector_c way = line.empty() ? Vector_c() : line.back() - line.front();
    const double along = std::hypot(way.x, way.y), straight = 0.001 * along;
    if (!isCut && std::min(along, std::abs(way.z)) < 1) return {};  // what rises through the depth of the view shows a piece, too
    auto on = middleWithin(view.box, line);
    if (!on) on = nearestToDepth(view, line);
    if (!on) on = middleWithin(frameOf(view), line);
    if (!on) return middle;
    // The line may run along an edge of the part, whose middle is that of its box.
    return Vector_c{std::abs(way.x) <= straight ? middle.x : on->x, std::abs(way.y) <= straight ? middle.y : on->y, 0};
}

Vector_c middleOfLongestLeg(int part, const drView_s& view, const std::vector<Vector_c>& line) {  // as it is seen
    size_t longest = 0;
    const auto length = [&line](size_t leg) { return std::hypot(line[leg].x - line[leg - 1].x, line[leg].y - line[leg - 1].y); };
    for (size_t i = 1; i < line.size(); ++i)
        if (!longest || length(i) > length(longest)) longest = i;
    return longest ? middleOfLeg(part, view, line[longest - 1], line[longest]) : line.front();
}

// In a plan the middle of a footing lies under what it carries: its mark points to a corner.
std::optional<Vector_c> cornerOfFooting(int object, const drView_s& view, const Vector_c& middle) {
    const auto* part = view.part_id ? nullptr : model().Get<db_part_s>(object);
    const geoTransformation_t system = systemOf(view.system);
    const bool isFromAbove = std::abs(geometry::TransformDirection(system.toLocal, {0, 0, 1}).z) > 0.99;
    if (!part || !isAnyFooting(familyOf(*part)) || !isFromAbove || !state().solids) return {};
    const solids::Solid_t solid = state().solids->sol_create(object);
    if (!solid || solid->vertices.empty()) return {};
    std::vector<Vector_c> corners;
    for (const Vector_c& p : solid->vertices) corners.push_back(geometry::TransformPoint(system.toLocal, p));
    const Vector_c corner = std::ranges::max(corners, {}, [](const Vector_c& p) { return p.x + p.y; });
    return middle + (corner - middle) * 0.75;
}

// A section may cut a floor or a wall beside the middle of the box around it.
std::optional<Vector_c> besideWhatIsSeen(int part, const drView_s& view, const Vector_c& at) {  // none: it is there
    const bool mayTurn = state().modelLibrary->IsContourPlate(part) || state().modelLibrary->IsPolybeam(part);
    const solids::Solid_t solid = mayTurn && !isFromAbove(view) && state().solids ? state().solids->sol_create(part) : nullptr;
    geometry::Extrema_c own;
    if (!solid || !extentIn(view, part, own)) return {};
    const double from = std::max(own.min.z, view.box.min.z), to = std::min(own.max.z, view.box.max.z);
    const geometry::SystemScope scope(systemOf(view.system));
    std::vector<Vector_c> crossings;
    double inside = 0;
    solids::IntersectLine(solid, {at.x, at.y, from - 1}, {at.x, at.y, to + 1}, crossings, &inside);
    if (to <= from || inside > 0) return {};
    const double z = (from + to) / 2;
    const Vector_c plane[3] = {{0, 0, z}, {1, 0, z}, {0, 1, z}};
    std::optional<Vector_c> found;
    double widest = 0;
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(solid, plane).polygons) {
        geometry::Extrema_c box;
        for (const solids::SectionLoop_s& loop : polygon.loops)
            for (const Vector_c& p : loop.points) box.Add(p);
        for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
            box.min.*axis = std::max(box.min.*axis, view.box.min.*axis);
            box.max.*axis = std::min(box.max.*axis, view.box.max.*axis);
        }
        const double width = std::min(box.max.x - box.min.x, box.max.y - box.min.y) > 0 ? box.max.x - box.min.x : 0;
        if (width <= widest) continue;
        widest = width;
        found = (box.min + box.max) / 2;
    }
    return found;
}

}  // namespace

namespace {

// The middle of a plate that goes round a corner may lie beside it: then the widest strip there
Vector_c intoOutline(const std::vector<Vector_c>& outline, const Vector_c& at) {
    Vector_c best = at;
    double widest = 0;
    for (const auto& [axis, other] : {std::pair(&Vector_c::x, &Vector_c::y), std::pair(&Vector_c::y, &Vector_c::x)}) {
        std::vector<double> edges;  // along the axis
        for (size_t i = 0; i < outline.size(); ++i) {
            const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()];
            if ((a.*other > at.*other) != (b.*other > at.*other))
                edges.push_back(a.*axis + (b.*axis - a.*axis) * (at.*other - a.*other) / (b.*other - a.*other));
        }
        std::ranges::sort(edges);
        for (size_t i = 0; i + 1 < edges.size(); i += 2) {
            if (at.*axis >= edges[i] && at.*axis <= edges[i + 1]) return at;
            if (edges[i + 1] - edges[i] <= widest) continue;
            widest = edges[i + 1] - edges[i];
            best = at;
            best.*axis = (edges[i] + edges[i + 1]) / 2;
        }
    }
    return best;
}

}  // namespace

// In the middle of a part, inside a plate whatever its shape, at the first bolt.
std::optional<Vector_c> markedPoint(int object, const drView_s& view) {
    const auto connection = placeOfConnection(object, view);
    const std::vector<Feature_s> features = connection ? std::vector{Feature_s{object, CENTRE, *connection}} : featuresOf(object, view);
    if (features.empty()) return {};
    Vector_c at = features.front().point;
    const bool isCurved(Curve_c{view});
    if (const std::vector<Vector_c> holes = isCurved ? std::vector<Vector_c>() : holesThere(object, view); !holes.empty())  // the uppermost
        at = std::ranges::max(holes, {}, [](const Vector_c& hole) { return hole.y + hole.x / 1000; });
    if (features.front().word == FIRST_BOLT && !isInFrame(at, view)) {
        const auto seen = std::ranges::find_if(features, [&](const Feature_s& bolt) { return isInFrame(bolt.point, view); });
        if (seen != features.end()) at = seen->point;
    }
    if (features.front().word == 1) at = (features[0].point + features[2].point) / 2;
    std::vector<Vector_c> corners;
    for (const Feature_s& f : features)
        if (f.word > 10 && f.word < 1000) corners.push_back(f.point);
    if (!corners.empty()) at = intoOutline(corners, std::accumulate(corners.begin(), corners.end(), Vector_c()) / double(corners.size()));
    const std::optional<Vector_c> piece = middleOfPiece(object, view);
    if (piece) at = *piece;
    if (const Vector_c size = features.size() < 4 ? Vector_c() : features[2].point - features[0].point;
        view.part_id && !piece && std::min(size.x, size.y) / 2 > farthestBorder * view.scale)
        at = nearBorder(features, !corners.empty(), 0.6, at, 8 * view.scale);
    if (view.part_id && model().Get<db_part_s>(object) && features.size() >= 4) {
        const bool slender = features[2].point.x - features[0].point.x > 4 * (features[2].point.y - features[0].point.y);
        const bool isLeaf = !isCurved && std::ranges::count_if(partsIn(view), isConcrete) > 1 && isConcrete(object);
        if (slender && corners.empty() && !isLeaf && !piece)  // the edge of a leaf is also its neighbour's
            at.y = features[0].point.y;                       // its middle may be an opening
        else
            at = onMaterial(object, view, at);
        if (const auto height = isCurved || !taperOf(object, view.system) ? std::nullopt : heightAt(object, view.system, at.x))
            at.y = std::clamp(at.y, height->first, height->second);
    }
    if (!view.part_id && !isCurved && !piece && features.size() >= 4 && model().Get<db_part_s>(object) && isConcrete(object))
        at = onMaterial(object, view, at) + besideDoors(object, view);
    if (view.part_id && !isCurved && model().Get<db_part_s>(object) && features.size() >= 4)
        for (const Holes_s& holes : holesOf({object}, view.system))  // there it would point to nothing
            for (const Feature_s& hole : holes.centres)
                if (std::hypot(hole.point.x - at.x, hole.point.y - at.y) < holes.diameter)
                    at.y += 1.1 * holes.diameter * (at.y > (features[0].point.y + features[2].point.y) / 2 ? -1 : 1);
    if (model().Find(object)->type == DB_REBAR && view.part_id && features.size() >= 4)
        at = placeOfBars(object, view, features[0].point, features[2].point);
    if (model().Find(object)->type == DB_REBAR) at = onBars(object, view, at);
    const bool isArc = isAlongArc(object), isBent = !isFlat(object) && (isArc || state().modelLibrary->IsPolybeam(object));
    if (!isCurved && !piece && isBent) {  // the middle of its box may be beside it
        const geometry::SystemScope scope(systemOf(view.system));
        const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(object);
        if (!line.empty()) at = isArc ? line[line.size() / 3] : middleOfLongestLeg(object, view, line);
    }
    if (const auto corner = piece ? std::nullopt : cornerOfFooting(object, view, at)) at = *corner;
    if (const auto seen = view.part_id || isCurved ? std::nullopt : besideWhatIsSeen(object, view, at)) at = *seen;
    for (const drGap_s& gap : view.cuts_x)
        if (at.x > gap.from && at.x < gap.to) at.x = gap.to + view.cut_min_dist / 8;
    for (const drGap_s& gap : view.cuts_y)
        if (at.y > gap.from && at.y < gap.to) at.y = gap.to + view.cut_min_dist / 8;
    at.z = 0;
    return at;
}

std::set<int> numbersIn(const model::store::Value_t& list) {
    std::istringstream numbers(std::get_if<std::string>(&list) ? std::get<std::string>(list) : std::string());
    return {std::istream_iterator<int>(numbers), {}};
}

std::string markText(const drMark_s& mark) { return plainText(mark.content, {mark.model, mark.view, 0, {}}); }

namespace {
bool drawnIn(int object, const drView_s& view) { return all().GetDrawingObjectOf(object, view.world) != 0; }
}  // namespace

int bearerOfMark(int assembly, const drView_s& view) {
    model::Model_i* library = state().modelLibrary;
    const int main = library->GetMainPart(assembly);
    if (!main || drawnIn(main, view)) return main;
    const auto lengthOf = [&view](int id) {
        geometry::Extrema_c box;
        return model().Get<db_part_s>(id) && drawnIn(id, view) && extentIn(view.system, id, box) ? geometry::Length(box.max - box.min) : 0;
    };
    std::vector<int> members = library->GetAssemblyService()->GetAssemblyObjectsAll(assembly);
    std::ranges::sort(members);
    return members.empty() ? 0 : std::ranges::max(members, {}, lengthOf);
}

namespace {

bool isMain(const drPart_s& part) {
    model::Model_i* library = state().modelLibrary;
    return library && library->GetMainPart(library->GetAssemblyOf(part.model)) == part.model;
}

bool standsForMain(const drPart_s& part, const drView_s& view) {
    model::Model_i* library = state().modelLibrary;
    const int assembly = view.part_id || part.kind != GR_K_PART || !library ? 0 : library->GetAssemblyOf(part.model);
    const int main = assembly ? library->GetMainPart(assembly) : 0;
    if (!main || main == part.model || drawnIn(main, view) || isFitting(part.model, main, view.system)) return false;
    return bearerOfMark(assembly, view) == part.model;
}

enum Role_e { MAIN, SECONDARY, MAIN_BELOW, SECONDARY_BELOW };  // the last two in sub-assemblies
Role_e roleOf(const drPart_s& part, const drView_s& view) {
    const bool isBelow = part.kind == GR_K_PART && !part.neighbour && isOfSubAssembly(view, part.model);
    return isMain(part) || standsForMain(part, view) ? (isBelow ? MAIN_BELOW : MAIN) : isBelow ? SECONDARY_BELOW : SECONDARY;
}

bool isInPlane(int part, const drView_s& view) {  // or nearly so
    const geometry::SystemScope inView(systemOf(view.system));
    const std::vector<Vector_c> axis = state().modelLibrary->GetAxisPoints(part);
    const Vector_c along = axis.size() < 2 ? Vector_c() : geometry::Normalised(axis.back() - axis.front());
    const double limit = doubleOption("QZ_OMIT_MARKS_OF_PARTS_OUT_OF_VIEW_PLANE_LIMIT_ANGLE", 10);
    return std::abs(along.z) <= std::sin(std::clamp(limit, 0.0, 90.0) * std::numbers::pi / 180) + 1e-9;
}

bool isFor(const drMarkSet_s& set, const drPart_s& part, const drView_s& view) {
    const bool areBoltsChosen = set.for_main || set.for_sec;  // views of cast units were saved with neither, and mark them all
    if (part.kind == GR_K_BOLT && !part.neighbour && areBoltsChosen) return doBoltsHoldMain(part.model) ? set.for_main : set.for_sec;
    if (part.kind != GR_K_PART || !state().modelLibrary) return true;
    const int roles[] = {set.for_main, set.for_sec, set.ForSubassMain, set.ForSubassSecondary};
    return roles[roleOf(part, view)] && (set.out_of_plane || isInPlane(part.model, view));
}
bool wantsMark(const drMarkSet_s& set, const drPart_s& part, const drView_s& view) { return set.create && isFor(set, part, view); }

// What was added to the usual words tells of groups; a single bar has no distance.
std::string withoutDistance(const std::string& content) {
    std::vector<drMarkElement_s> elements;
    all().ParseMarkContent(content, 1, elements);
    const auto distance = std::ranges::find(elements, usualDistance, &drMarkElement_s::name);
    if (distance == elements.end() || distance == elements.begin() || std::prev(distance)->text != beforeDistance) return content;
    elements.erase(std::prev(distance), std::next(distance));
    return all().BuildMarkContent(elements);
}

drFont_s fontOf(const drMarkSet_s& set) { return {set.FontName, set.text_colour, set.height}; }

int contentFor(const drMarkSet_s& set, const drPart_s& part, int kind, const drView_s& view, bool ofHoles) {  // text store
    const Role_e role = part.kind == GR_K_PART && kind != 1 ? roleOf(part, view) : MAIN;                      // only parts have others
    constexpr size_t ofMeshes = 3;
    const bool isMesh = part.kind == GR_K_REBAR && all().GetRebarGroupKind(part.model) >= 6;
    const int own = set.content[isMesh ? ofMeshes : size_t(role)], asSecondary = role == SECONDARY_BELOW ? set.content[1] : 0,
              content = own           ? own
                        : asSecondary ? asSecondary
                                      : set.content[0];
    if (content && part.kind == GR_K_REBAR && barsOf(part.model) == SINGLE_BARS)
        return all().StoreText(0, withoutDistance(all().GetStoredText(content)));
    return content ? all().CopyText(content)
                   : all().StoreText(0, contentOf(kind, view.part_id != 0, ofHoles, subjectOf(part.model), fontOf(set)));
}

// What the options leave without marks
bool isOmitted(int object, const drView_s& view) {
    if (const auto* bolts = model().Get<db_bolt_s>(object)) {
        const std::string omitted = option("QZ_OMITTED_BOLT_ASSEMBLY_TYPE");
        const bool areShown =
            bolts->parts.size() > 1 && all().GetDrawingObjectOf(object, view.world);  // their holes alone have to be drilled
        const std::string type = option("QZ_OMITTED_BOLT_TYPE"),
                          diameter = option(isPlan(view) ? "QZ_GA_OMITTED_DIAMETER_TYPE" : "QZ_OMITTED_DIAMETER_TYPE");
        if (areShown && ((!type.empty() && os::CompareNoCase(bolts->standard, type) == 0) ||
                         (!diameter.empty() && std::abs(std::atof(diameter.c_str()) - bolts->size) < 0.01)))
            return true;
        const bool withHidden = isTurnedOn(isPlan(view) ? "QZ_BOLT_MARK_IS_ALWAYS_VISIBLE_IN_GA" : "QZ_BOLT_MARK_IS_ALWAYS_VISIBLE");
        if (areShown && !withHidden && !isSeenIn(view, object)) return true;
        std::string own;  // "Site", "Workshop"
        return !omitted.empty() && areShown && all().GetReportProperty("BOLT_SITE_WORKSHOP", object, own) &&
               os::CompareNoCase(own, omitted) == 0;
    }
    return isPlan(view) && boolOption("QZ_OMIT_MARKS_OF_HIDDEN_PARTS_IN_GA_DRAWINGS") && model().Get<db_part_s>(object) &&
           !isSeenIn(view, object);
}

// Leaves of a wall that the view sees one behind the other: marks would all point to one spot.
bool isAmongLeaves(int part, const drView_s& view) {
    geometry::Extrema_c own;
    if (!view.part_id || !isConcrete(part) || !extentIn(view.system, part, own)) return false;
    const auto holdsMiddle = [](const geometry::Extrema_c& box, const geometry::Extrema_c& of) {
        const Vector_c middle = (of.min + of.max) / 2;
        return middle.x > box.min.x && middle.x < box.max.x && middle.y > box.min.y && middle.y < box.max.y;
    };
    return std::ranges::any_of(partsIn(view), [&](int other) {
        geometry::Extrema_c box;
        return other != part && isConcrete(other) && extentIn(view.system, other, box) && holdsMiddle(own, box) && holdsMiddle(box, own);
    });
}

// A wall of the storey below that reaches a little into a section: its mark would read as that of the floor on it.
bool showsOnlyASliver(int part, const drView_s& view) {
    constexpr double thin = 2;  // on paper
    geometry::Extrema_c own;
    if (view.part_id || !view.curve.empty() || isFromAbove(view) || !model().Get<db_part_s>(part) || !extentIn(view, part, own))
        return false;
    return std::ranges::any_of(std::array{&Vector_c::x, &Vector_c::y}, [&](const auto axis) {
        const double shown = std::min(own.max.*axis, view.box.max.*axis) - std::max(own.min.*axis, view.box.min.*axis);
        return shown < thin * view.scale && shown < (own.max.*axis - own.min.*axis) / 2;
    });
}

// Bars of walls, columns and beams below a floor: the plan from below shows them in the open.
bool isUnderFloor(int bars, const drView_s& view) {
    const auto* record = model().Get<db_rebar_s>(bars);
    geometry::Extrema_c own;
    const geoTransformation_t system = systemOf(view.system);
    const bool looksDown = geometry::TransformDirection(system.toGlobal, {0, 0, 1}).z > 0.99;
    if (!record || !isPlan(view) || !looksDown || !extentIn(view.system, record->part, own)) return false;
    const Vector_c middle = (own.min + own.max) / 2;
    return std::ranges::any_of(partsIn(view), [&](int floor) {
        geometry::Extrema_c box;
        if (floor == record->part || !isConcrete(floor) || !state().modelLibrary->IsContourPlate(floor)) return false;
        if (!extentIn(view.system, floor, box) || box.min.z < middle.z || box.min.z > view.box.max.z) return false;
        const solids::Solid_t solid = plainSolid(floor);
        const geometry::SystemScope scope(system);
        std::vector<Vector_c> crossings;
        solids::IntersectLine(solid, {middle.x, middle.y, box.min.z - 1}, {middle.x, middle.y, box.max.z + 1}, crossings);
        return !crossings.empty();
    });
}

// In a plan: walls and columns of the storey below stand right under those of this one, which is all that it shows there.
class WallsBelow_c {
public:
    explicit WallsBelow_c(const drView_s& view) {
        if (!isPlan(view) || geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 0, 1}).z < 0.99) return;
        if (const std::vector<GridPlace_s> levels = gridPlaces(view.system, &Vector_c::z); !levels.empty()) lowest = levels.front().at;
        for (const int part : partsIn(view)) {
            geometry::Extrema_c box;
            const bool isPost = isColumn(part);
            if ((isPost || isWall(part)) && extentIn(view.system, part, box)) (isPost ? columns : walls)[part] = box;
        }
    }
    bool Has(int part) const {
        const auto isBelow = [part](const std::map<int, geometry::Extrema_c>& all, auto covers) {
            const auto own = all.find(part);
            return own != all.end() && std::ranges::any_of(all, [&](const auto& other) { return covers(other.second, own->second); });
        };
        const auto column = columns.find(part);
        return isBelow(walls, Covers) || (column != columns.end() && hasOwnPlan(column->second) && isBelow(columns, StandsOn));
    }

private:
    static bool isColumn(int id) {
        return model().Get<db_part_s>(id) && familyOf(id) != Family_e::PadFooting && state().modelLibrary->IsColumn(id);
    }
    static bool isWall(int id) {  // also drawn as an outline
        if (!isConcrete(id) || !state().modelLibrary->IsContourPlate(id)) return isConcrete(id) && familyOf(id) == Family_e::Wall;
        const auto normal = normalOf(id, {{}, {1, 0, 0}, {0, 1, 0}});
        return normal && std::abs(normal->z) < 0.01;
    }
    bool hasOwnPlan(const geometry::Extrema_c& column) const {  // else it is a pedestal, or spliced above the floor
        constexpr double floor = 250, shortest = 1000;
        return (column.min.z + column.max.z) / 2 > lowest && column.max.z < floor && column.max.z - column.min.z > shortest;
    }
    static bool StandsOn(const geometry::Extrema_c& above, const geometry::Extrema_c& below) {  // which may be wider
        constexpr double same = 1;
        const Vector_c a = (above.min + above.max) / 2, b = (below.min + below.max) / 2;
        const auto holds = [](const geometry::Extrema_c& box, const Vector_c& p) {
            return p.x > box.min.x && p.x < box.max.x && p.y > box.min.y && p.y < box.max.y;
        };
        return above.min.z > below.max.z - same && holds(above, b) && holds(below, a);
    }
    static bool Covers(const geometry::Extrema_c& above, const geometry::Extrema_c& below) {
        constexpr double same = 1, thick = 1000;
        if (above.min.z < below.max.z - same) return false;
        const Vector_c low = below.min - above.min, high = above.max - below.max, size = above.max - above.min;
        const bool isWithin = std::min({low.x, low.y, high.x, high.y}) > -same;
        const bool isAlike = std::max({low.x, low.y, high.x, high.y}) < same;
        return isWithin && (isAlike || std::min(size.x, size.y) < thick);  // else it runs round a room, or askew
    }
    std::map<int, geometry::Extrema_c> walls, columns;
    double lowest = 0;  // level with a plan
};

// In the crowded plan of a large building, what is smaller than its text gets no mark: views of parts of the building have room for it.
bool isSmallerThanText(int object, const drView_s& view) {
    constexpr double text = 3;  // on paper
    geometry::Extrema_c box;
    if (!model().Get<db_part_s>(object) || !extentIn(view.system, object, box)) return false;
    const Vector_c size = box.max - box.min;
    return std::max({size.x, size.y, size.z}) < text * view.scale;
}

bool goThroughNothing(const db_bolt_s& bolts) {
    const auto isAlone = [](const model::objects::BoltStack_s& stack) { return stack.parts == 0; };
    return !model::objects::SizesOf(bolts, 0).stud && std::ranges::all_of(model::objects::StacksOf(bolts.id), isAlone);
}

bool isBestViewOfLeaf(const drView_s& view, const drPart_s& part) {  // another one shows them side by side
    return isBestView(view, [&part](const drView_s& other) {
        const bool isMarked = std::ranges::count(partsIn(other), part.model) && wantsMark(markSetFor(other, part), part, other);
        return !isMarked ? unseen : isAmongLeaves(part.model, other) ? 0 : 10;
    });
}

// The view looks at the treated face, or else along it: seen through the part, the treatment would seem to lie on the other side.
bool isBestViewOfTreatment(const drView_s& view, int treatment) {
    const std::vector<model::objects::TreatedArea_s> areas = model::objects::TreatedAreas(*model().Get<db_surface_s>(treatment));
    return isBestView(view, [&](const drView_s& other) {
        drPart_s shown;
        if (!all().ReadPartRecord(treatment, other.world, shown) || !wantsMark(markSetFor(other, shown), shown, other)) return unseen;
        const geoTransformation_t system = systemOf(other.system);
        double facing = -1;
        for (const auto& area : areas) facing = std::max(facing, geometry::TransformDirection(system.toLocal, area.outward).z);
        return 10 * facing;
    });
}

std::string knownMarks(int viewId) { return keyOf(Note_e::Marks, viewId); }

int insertMark(const drView_s& view, int partId, const drMarkSet_s& set, int kind, int bolts) {  // without leader lines and a place
    drPart_s part;
    if (!all().ReadRecord(partId, part)) return 0;
    drMark_s mark;
    mark.view = view.world;
    mark.model = bolts ? bolts : part.model;
    mark.part = partId;
    mark.kind = kind;
    mark.set.Take(set);
    mark.content = contentFor(set, part, kind, view, bolts != 0);
    if (!mark.content) return 0;
    mark.shown = markText(mark);

    const auto at = markedPoint(mark, view);
    if (!at) return 0;
    mark.base = {*at, 0};
    mark.position = beside(view, *at);
    if (!state().current->Insert(mark)) return 0;
    notePiece(mark.id);
    return mark.id;
}

void place(int mark, const drView_s& view, Taken_s& taken) {
    leadToMarked(mark);
    placeFreely(mark, taken);
    tieMark(mark);
    all().PostEvent(GR_E_REBUILD, 0, mark, view.world, GR_O_MARK);
}
}  // namespace

int addMark(const drView_s& view, int partId, const drMarkSet_s& set, int kind, Taken_s& taken, int bolts) {
    const int mark = insertMark(view, partId, set, kind, bolts);
    if (mark) place(mark, view, taken);
    return mark;
}

Vector_c beside(const drView_s& view, const Vector_c& p) {
    const ViewMap_c map(view);
    return map.FromPaper(map.ToPaper(p) + Vector_c{5, 5, 0});
}

namespace {
Along_e placeAlong(const drMark_s& mark) {
    constexpr int ofPart = 0, ofNeighbour = 3;  // the others have no axis
    const bool hasAxis = mark.kind == ofPart || mark.kind == ofNeighbour;
    const int place = hasAxis ? mark.set.value.place.desired_location : 0;
    return place > 0 && place <= static_cast<int>(Along_e::End) ? static_cast<Along_e>(place) : Along_e::Anywhere;
}
}  // namespace

namespace {

constexpr auto besideLeg = "__beside leg";  // of a mark: to which the user has moved it

std::vector<Vector_c> linesOfWalls(const drMark_s& mark, const drView_s& view) {  // that were drawn in one go, in a plan
    const bool areWalls = state().modelLibrary->IsPolybeam(mark.model) && isConcrete(mark.model) && !isFlat(mark.model);
    if (!isPlan(view) || !isFromAbove(view) || !areWalls || Curve_c(view) || middleOfPiece(mark.model, view)) return {};
    const geometry::SystemScope scope(systemOf(view.system));
    std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(mark.model);
    for (Vector_c& p : line) p.z = 0;
    return line;
}

}  // namespace

std::optional<Vector_c> markedPoint(const drMark_s& mark, const drView_s& view) {
    auto start = featureAt(mark.model, WORK_START, view), end = featureAt(mark.model, WORK_END, view);
    const Along_e place = placeAlong(mark);
    if ((mark.set.value.use_part_end || place != Along_e::Anywhere) && start && end) {
        if (const auto shown = middleOfPiece(mark.model, view) ? within(frameOf(view), *start, *end) : std::nullopt) {
            const bool isOnlyEndSeen = !isInFrame(*start, view) && isInFrame(*end, view);
            start = isOnlyEndSeen ? shown->second : shown->first;
            end = isOnlyEndSeen ? shown->first : shown->second;
        }
        const Vector_c along{end->x - start->x, end->y - start->y, 0};
        const double length = geometry::Length(along);
        const double inside = std::min(0.25, 5 * view.scale / length);  // just inside the end of the part
        const double at = place == Along_e::Middle ? 0.5 : place == Along_e::End ? 1 - inside : inside;
        if (length > 1) return Vector_c{start->x, start->y, 0} + along * at;
    }
    constexpr int ofBolts = 1;
    const std::vector<Vector_c> holes =
        mark.id && mark.kind == ofBolts && !Curve_c(view) ? holesThere(mark.model, view) : std::vector<Vector_c>();
    if (holes.size() > 1)  // the nearest one: else its leader line would cross the part
        return std::ranges::min(holes, {},
                                [&](const Vector_c& hole) { return std::hypot(hole.x - mark.position.x, hole.y - mark.position.y); });
    const auto stored = mark.id ? state().current->store.Find(mark.id) : nullptr;
    if (const model::store::Value_t* leg = stored ? stored->Attribute(besideLeg) : nullptr; leg && std::holds_alternative<double>(*leg)) {
        const std::vector<Vector_c> line = linesOfWalls(mark, view);
        for (size_t i = 1; i < line.size(); ++i)
            if (double(i) == std::get<double>(*leg)) return middleOfLeg(mark.model, view, line[i - 1], line[i]);
    }
    return markedPoint(mark.model, view);
}

void pointToNearestWall(int id) {
    drMark_s mark;
    const drView_s* view = all().ReadRecord(id, mark) ? state().current->View(mark.view) : nullptr;
    const std::vector<Vector_c> line = view ? linesOfWalls(mark, *view) : std::vector<Vector_c>();
    size_t nearest = 0;
    double least = 0;
    for (size_t i = 1; i < line.size(); ++i) {
        const Vector_c run = line[i] - line[i - 1];
        const double square = geometry::Dot(run, run);
        if (square < 1) continue;
        const double along = std::clamp(geometry::Dot(mark.position - line[i - 1], run) / square, 0.0, 1.0);
        const double away = geometry::Distance(line[i - 1] + run * along, mark.position);
        if (nearest && away >= least) continue;
        least = away;
        nearest = i;
    }
    if (!nearest) return;
    state().current->store.SetAttribute(id, besideLeg, double(nearest));
    tieMark(id);
}

void tieMark(drMark_s& mark, const Vector_c& to) {
    DrawingDb_c& db = *state().current;
    mark.base.point = to;
    db.store.Update(mark);
    const drView_s* view = state().current->View(mark.view);
    const std::vector<int> lines = db.store.Referrers(mark.id, GR_O_LEADERLINE);
    for (size_t i = 0; i < lines.size(); ++i) {
        drLeaderLine_s line;
        if (!all().ReadRecord(lines[i], line) || line.points.empty()) continue;
        std::optional<Vector_c> tip = to;
        if (i > 0 && !mark.merged.empty()) {  // it points to another one of those that the mark stands for
            drMark_s other = mark;
            if (lines.size() == mark.merged.size() + 1) other.model = mark.merged[i - 1];
            tip = view && other.model != mark.model ? markedPoint(other, *view) : std::nullopt;
        }
        line.points.front() = line.start.point = mark.position;
        if (tip) {
            line.points.back() = *tip;
            line.end = {*tip, 0};
        }
        db.store.Update(line);
    }
    all().PostEvent(GR_E_REBUILD, 0, mark.id, mark.view, GR_O_MARK);
}

void tieMark(int id) {
    drMark_s mark;
    const drView_s* view = all().ReadRecord(id, mark) ? state().current->View(mark.view) : nullptr;
    const auto now = view ? markedPoint(mark, *view) : std::nullopt;
    if (now && geometry::Distance(*now, mark.base.point) > 1e-6) tieMark(mark, *now);
}

void addLeader(int owner, const Vector_c& from, const Vector_c& to) {
    drLeaderLine_s line;
    line.owner = owner;
    line.points = {from, to};
    line.start = {from, 0};
    line.end = {to, 0};
    state().current->Insert(line);
}

namespace {
bool isAtOnePlace(const drMark_s& mark, const drView_s& view) {  // what it stands for: also parts one behind the other
    return std::ranges::all_of(mark.merged, [&](int object) {
        drMark_s other = mark;
        other.model = object;
        const auto at = markedPoint(other, view);
        return at && std::hypot(at->x - mark.base.point.x, at->y - mark.base.point.y) < view.scale;
    });
}
}  // namespace

namespace {

// Where nothing has all that is wanted: the nearest room in the quarters that are allowed.
std::optional<Vector_c> findRoomInQuarters(double width, double height, const Vector_c& tip, const Rect_s& inside,
                                           const std::vector<Rect_s>& taken, const Allowed_s& allowed) {
    const double away = allowed.from * std::numbers::sqrt2 / 2;  // along both axes
    std::optional<Vector_c> best;
    double nearest = 0;
    for (const double up : {1, -1})
        for (const double side : {1, -1}) {
            if (!allowed.HasQuarter(side, up)) continue;
            Rect_s room = inside;
            (side > 0 ? room.x0 : room.x1) = tip.x + side * away;
            (up > 0 ? room.y0 : room.y1) = tip.y + up * away;
            const Vector_c wanted{side > 0 ? room.x0 : room.x1 - width, up > 0 ? room.y0 : room.y1 - height, 0};
            const std::optional<Vector_c> free = findRoom(width, height, wanted, room, taken, allowed.to);
            const Vector_c found = free.value_or(wanted);
            const double distance = free ? geometry::Distance(found, wanted) : HUGE_VAL;  // the last resort
            if (best && distance >= nearest) continue;
            best = found;
            nearest = distance;
        }
    return best;
}

// What a text keeps to that is set into a drawing: the sheet, without its tables and other views.
void keepToSheet(Allowed_s& allowed, const drView_s& view) {
    const Arrangement_s arrangement = arrangementOfViews();
    const auto fromView = [&view](const Rect_s& r) {
        return Rect_s{r.x0 - view.origin.x, r.y0 - view.origin.y, r.x1 - view.origin.x, r.y1 - view.origin.y};
    };
    allowed.sheet = fromView({0, 0, arrangement.sheet.width, arrangement.sheet.height});
    for (const PlacedTable_s& table : tablesOn(arrangement.sheet))
        if (!(table.flags & GR_TABLE_TRANSPARENT)) allowed.kept.push_back(fromView(table.place));
    for (const auto& [id, place] : arrangement.places)
        if (id != view.id) allowed.kept.push_back(fromView(place));
}

// In a plan, marks that have no room across a part that runs upwards are written along it. What the user turns stays.
constexpr const char* turnedWithPart = "__turned with part";

bool isTurnedWithPart(const drMark_s& mark) {
    const auto* turned = std::get_if<double>(state().current->store.Find(mark.id)->Attribute(turnedWithPart));
    return turned && mark.angle != 0 && std::abs(*turned - mark.angle) < 1e-6;
}

// A part that runs upwards and is long enough for a text along it
bool hasRoomAlong(int part, const drView_s& view, double width) {
    constexpr double slender = 4;
    const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
    const Vector_c way = start && end ? *end - *start : Vector_c();
    geometry::Extrema_c box;
    if (state().modelLibrary->IsContourPlate(part))  // a floor between joists, or a plank of one
        return extentIn(view, part, box) && box.max.y - box.min.y > width * view.scale;
    if (std::abs(way.x) > 0.001 * std::abs(way.y) || std::abs(way.y) < width * view.scale || !extentIn(view, part, box)) return false;
    return box.max.y - box.min.y > slender * (box.max.x - box.min.x);
}

// Two purlins at a ridge, say: a text along one of them tells both.
bool areSideBySide(const drMark_s& mark, const drView_s& view, double width) {
    constexpr double apart = 6;  // on paper
    const auto isBeside = [&](int object) {
        drMark_s other = mark;
        other.model = object;
        const auto at = markedPoint(other, view);
        return at && std::hypot(at->x - mark.base.point.x, at->y - mark.base.point.y) < apart * view.scale &&
               hasRoomAlong(object, view, width);
    };
    return mark.merged.size() == 1 && isBeside(mark.merged.front()) && hasRoomAlong(mark.model, view, width);
}

Rect_s turnedShape(double width, double height, double angle) {  // around its lower left corner
    Rect_s shape;
    const Vector_c along{std::cos(angle), std::sin(angle), 0}, up{-along.y, along.x, 0};
    for (const Vector_c& corner : {along * width, along * width + up * height, up * height})
        shape = shape.With({corner.x, corner.y, corner.x, corner.y});
    return shape;
}

bool isLargerThan(double onPaper, int part, const drView_s& view) {
    geometry::Extrema_c box;
    return extentIn(view, part, box) && std::max(box.max.x - box.min.x, box.max.y - box.min.y) > onPaper * view.scale;
}

bool runsLikeText(int part, const drView_s& view) {
    const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
    return start && end && std::abs(end->y - start->y) < 0.001 * std::abs(end->x - start->x);
}

// Around its position, as it is read. A line that runs between two words of a mark doesn't hide them.
std::vector<Rect_s> wordsOf(const drMark_s& mark, const Vector_c& at) {
    constexpr int withoutFrame = 1;
    std::vector<Rect_s> words;
    if (mark.set.value.frame_type > withoutFrame || (mark.angle != 0 && !isTurnedWithPart(mark))) return words;
    eachPiece(mark.id, [&](const grprPrimitive_c& piece) {
        const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece);
        if (!text || text->m_Text.empty()) return;
        const auto box = grprGetExtrema(piece);
        const Vector_c low = box.min - at, high = box.max - at;
        const Rect_s whole = mark.angle == 0 ? Rect_s{low.x, low.y, high.x, high.y} : Rect_s{low.y, -high.x, high.y, -low.x};
        const double letter = whole.Width() / double(text->m_Text.size());
        size_t end = 0;
        for (size_t from = 0; (from = text->m_Text.find_first_not_of(' ', end)) != std::string::npos;) {
            end = std::min(text->m_Text.find(' ', from), text->m_Text.size());
            words.push_back({whole.x0 + double(from) * letter, whole.y0, whole.x0 + double(end) * letter, whole.y1});
        }
    });
    return words;
}

struct InPlan_s {  // a mark, or a text that points to something
    const drView_s& view;
    const drMark_s* mark;  // null: something else
    Vector_c tip;          // on paper, as all of it
    Rect_s shape;
    std::optional<Rect_s> turned;  // its shape when it is written upwards, where it may be
    double width, leader, margin;
    Vector_c at{};  // where it stands so far
};
struct PlanPlace_s {
    std::optional<Vector_c> at;
    bool isBeside = false, isTurned = false;
};

// Other texts stand between it and its part: without a leader line it belongs to nothing.
bool isApart(const Vector_c& at, const Rect_s& text, int part, const drView_s& view) {
    geometry::Extrema_c box;
    if (!extentIn(view, part, box)) return false;
    const ViewMap_c map(view);
    const Vector_c a = map.ToPaper(box.min), b = map.ToPaper(box.max);
    const Rect_s body{std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    const double row = 1.5 * std::min(text.Width(), text.Height());
    return !body.Grown(row).Touches({at.x + text.x0, at.y + text.y0, at.x + text.x1, at.y + text.y1});
}

PlanPlace_s placeInPlan(const InPlan_s& own, const PlanRoom_c& room, const std::vector<Rect_s>& texts, Allowed_s allowed) {
    constexpr double readable = 20;  // among many leader lines; else it stays at its part
    const drMark_s* mark = own.mark;
    const Rect_s shape = own.shape.Grown(own.margin);
    const auto beside = [&](const Rect_s& as) { return room.Beside(mark->model, as.Grown(own.margin), allowed); };
    const auto around = [&](const Allowed_s& where) { return room.Around(own.tip, shape, own.leader, where); };
    const bool mayStay = mark && mark->kind != 1 && isAtOnePlace(*mark, own.view);
    if (const auto at = mayStay ? beside(own.shape) : std::nullopt) return {at, true};
    const bool mayTurn = mayStay && own.turned && hasRoomAlong(mark->model, own.view, own.width);
    if (const auto at = mayTurn ? beside(*own.turned) : std::nullopt) return {at, true, true};

    const bool ofBars = mark && model().Get<db_rebar_s>(mark->model);  // which lie close together, and have no face to write on
    Allowed_s near = allowed;
    near.to = std::min(near.to, std::max(near.from, readable));
    if (mark && !mayStay && !ofBars && own.turned && areSideBySide(*mark, own.view, own.width)) {
        if (const auto at = around(near)) return {at};
        if (const auto at = beside(*own.turned)) return {at, true, true};
    }
    const bool staysNear = mayStay && !ofBars;
    if (const auto at = around(staysNear ? near : allowed)) return {at};
    if (ofBars) {
        const auto at =
            findRoom(shape.Width(), shape.Height(), own.tip + Vector_c{shape.x0, shape.y0, 0}, inside(own.view), texts, allowed.to);
        if (at) return {*at - Vector_c{shape.x0, shape.y0, 0}};
    }
    constexpr double farther = 45;
    const auto outside = [&](double from, double to) -> std::optional<Vector_c> {
        constexpr double right = 60, higher = 30;
        const drBox_s box = ViewMap_c(own.view).PaperBox();
        for (const double beyond : {0.0, higher}) {  // the sheet gets no higher by it, unless they would lie on each other
            Allowed_s far = allowed;
            far.from = beyond > 0 ? allowed.from : from;
            far.to = std::min(allowed.to, to);
            far.sheet = {box.min.x - beyond, box.min.y - beyond, box.max.x + right, box.max.y + beyond};
            if (const auto at = around(far)) return at;
        }
        return {};
    };
    if (mayStay && isConcrete(mark->model))  // marks of footings are long
        if (const auto at = outside(staysNear ? near.to : allowed.to, farther)) return {at};
    if (!mayStay) return {};
    const bool isFloor = isFromAbove(own.view) && state().modelLibrary->IsContourPlate(mark->model);
    constexpr double edge = 2;
    geometry::Extrema_c floor;
    const bool isNarrow =
        isFloor && extentIn(own.view, mark->model, floor) && floor.max.x - floor.min.x < (own.width + 2 * edge) * own.view.scale;
    const bool isTurned = mayTurn && (!isFloor || isNarrow);  // across the joists below it, not along them
    const Rect_s &text = isTurned ? *own.turned : own.shape, place = isFloor ? text.Grown(own.margin) : text;
    const bool hasWords = !isFloor && (isTurned || runsLikeText(mark->model, own.view));
    std::vector<Rect_s> words = hasWords ? wordsOf(*mark, own.at) : std::vector<Rect_s>();
    for (Rect_s& word : words)
        if (isTurned) word = {-word.y1, word.x0, -word.y0, word.x1};
    const auto across = room.Across(mark->model, place, words.empty() ? std::vector{place} : words, own.margin, allowed);
    if (words.empty()) words = {text};
    // In a detail the parts around it may be so large that it has no side where no other one would seem to be meant.
    const bool isEnclosed = !across && (isFloor ? isNarrow : isLargerThan(1, mark->model, own.view));
    const bool isLost = across && !isFloor && isApart(*across, text, mark->model, own.view);
    if (isEnclosed || isLost || (across && ((isNarrow && !isTurned) || room.CoversMuch(*across, words)))) {
        Allowed_s far = allowed;
        far.from = std::max(allowed.from, near.to);
        far.to = std::min(allowed.to, farther);
        if (const auto at = around(far)) return {at};
        far.from = allowed.from;
        if (const auto at = room.AroundOverFew(own.tip, shape, own.leader, far)) return {at};
        if (const auto at = hasWords ? std::nullopt : outside(farther, allowed.to)) return {at};  // along its part it is read as its own
    }
    const Vector_c onIt = isFloor ? own.tip - Vector_c{(text.x0 + text.x1) / 2, (text.y0 + text.y1) / 2, 0} : own.tip;
    const Vector_c at = across.value_or(onIt);
    if (isFloor)  // narrower than its mark, as one of several covers side by side: each has a row of its own
        for (const int row : {0, -1, 1, -2, 2}) {
            const Vector_c there = at + Vector_c{0, row * 1.2 * text.Height(), 0};
            const Rect_s own{there.x + text.x0, there.y + text.y0, there.x + text.x1, there.y + text.y1};
            if (std::ranges::none_of(texts, [&own](const Rect_s& other) { return other.Touches(own); }))
                return {there, true, isTurned && across};
        }
    return {at, true, isTurned && across};  // less than a dot
}

}  // namespace

bool placeFreely(int id, Taken_s& taken) {
    const std::unique_ptr<drObject_c> object = all().GetObjectById(id);
    auto* placed = dynamic_cast<grclaHasLeaderLineContainer_c*>(object.get());
    const drView_s* view = placed ? state().current->View(placed->GetViewId()) : nullptr;
    Vector_c position;
    if (!placed || !placed->GetPosition(position)) return false;
    const ViewMap_c map = view ? ViewMap_c(*view) : ViewMap_c();
    double width = 0, height = 0;
    const auto* mark = dynamic_cast<const drMark_s*>(&object->Record());
    all().GetFrameSize(*object, mark ? mark->set.value.frame_type : 1, width, height);
    const auto* weld = dynamic_cast<const drWeldMark_s*>(&object->Record());
    const auto* text = placed->GetLeaderLineContainer().Count() ? dynamic_cast<const drText_s*>(&object->Record()) : nullptr;
    const bool wasTurned = mark && view && !placed->IsFixed() && isTurnedWithPart(*mark);
    double angle = wasTurned ? 0 : mark ? mark->angle : text ? text->angle : 0;
    Rect_s shape = weld ? shapeOf(*weld) : turnedShape(width, height, angle);
    const drPlacing_s placing = placed->GetPlacingAttributes().Record();
    constexpr double farthest = 100;  // where the settings set no limit
    const double margin = placing.margin;
    Allowed_s allowed;
    allowed.from = std::max(allowed.from, placing.min);
    allowed.to = std::max({placing.max_search > 0 ? placing.max_search : farthest, 10.0, allowed.from});
    allowed.quarters = unsigned(placing.quarters);
    if (mark) allowed.along = placeAlong(*mark);
    if (text && view && !placed->IsFixed()) keepToSheet(allowed, *view);
    Vector_c wanted = map.ToPaper(position);
    if (constexpr double shortest = 5; text && !placed->IsFixed() && geometry::Distance(wanted, map.ToPaper(text->first)) < shortest)
        wanted += Vector_c{2 * shortest, 2 * shortest, 0};  // otherwise nobody sees its leader line
    Vector_c found = wanted;
    bool isBeside = false;
    std::optional<Segment_s> leaderLine;  // in a plan
    if (!placed->IsFixed()) {
        std::optional<Vector_c> place;
        const bool hasTip = view && (mark || weld || text);
        const Vector_c tip = !hasTip ? Vector_c() : map.ToPaper(mark ? mark->base.point : weld ? weld->base.point : text->first);
        const double leader = weld ? 0 : height / 2;
        if (hasTip && isPlan(*view)) {
            if (!taken.plan) taken.plan = std::make_shared<PlanRoom_c>(*view, taken.texts);
            constexpr double upright = std::numbers::pi / 2;
            const Rect_s turned = turnedShape(width, height, upright);
            const InPlan_s own{*view, mark, tip, shape, angle == 0 ? std::optional(turned) : std::nullopt, width, leader, margin, wanted};
            const PlanPlace_s inPlan = placeInPlan(own, *taken.plan, taken.texts, allowed);
            place = inPlan.at;
            isBeside = inPlan.isBeside;
            if (inPlan.isTurned) {
                shape = turned;
                angle = upright;
            }
            if (place && !isBeside) leaderLine = {tip, {place->x + (place->x > tip.x ? shape.x0 : shape.x1), place->y + leader, 0}};
        } else if (hasTip) {
            place = findRoomAround(tip, shape.Grown(margin), leader, obstaclesIn(*view, id, taken), allowed);
        }
        if (!place) {
            const Vector_c corner{shape.x0 - margin, shape.y0 - margin, 0};
            const double widthAround = shape.Width() + 2 * margin, heightAround = shape.Height() + 2 * margin;
            std::vector<Rect_s> others = taken.texts;
            others.insert(others.end(), allowed.kept.begin(), allowed.kept.end());
            const Rect_s room = allowed.sheet ? *allowed.sheet : view ? inside(*view) : Rect_s{0, 0, 1e4, 1e4};
            place = hasTip && !allowed.IsAnyQuarter() ? findRoomInQuarters(widthAround, heightAround, tip, room, others, allowed)
                                                      : findRoom(widthAround, heightAround, wanted + corner, room, others, allowed.to);
            if (place) *place -= corner;
        }
        found = place.value_or(wanted);
    }
    const bool moved = geometry::Distance(found, map.ToPaper(position)) > 1e-6;
    const Rect_s own{found.x + shape.x0, found.y + shape.y0, found.x + shape.x1, found.y + shape.y1};
    taken.texts.push_back(own);
    taken.drawn.erase(id);
    if (taken.plan) taken.plan->Add(own);
    if (leaderLine) taken.plan->AddLeader(*leaderLine);
    const bool isTurned = mark && angle != mark->angle;
    if (!moved && !isBeside && !isTurned) return false;
    const Vector_c to = map.FromPaper(found);
    const Vector_c ends[] = {placed->GetPlacingPoint(0), placed->GetPlacingPoint(1), placed->GetPlacingPoint(2)};
    placed->SetPosition(to);
    for (int i = 0; text && i < 3; ++i) placed->SetPlacingPoint(i, ends[i]);  // it goes on pointing there
    if (auto* record = dynamic_cast<drMark_s*>(&object->Record())) {
        if (isBeside) record->beside = record->position;  // as it was stored: to the last digit
        record->angle = angle;
        if (isTurned) state().current->store.SetAttribute(id, turnedWithPart, angle);
    }
    for (int i = 0; i < placed->GetLeaderLineContainer().Count(); ++i) {
        const auto line = placed->GetLeaderLineContainer().Get(i);
        std::vector<Vector_c> points = line->GetPoints();
        if (points.empty()) continue;
        points.front() = to;
        line->SetPoints(points);
        line->Modify();
    }
    const bool isKept = hasHandPlace(id);
    const bool isDone = placed->Modify();
    keepHandPlace(id, isKept);
    return isDone;
}

namespace {

void placeInTurn(const std::vector<int>& marks, int view) {
    Taken_s taken{takenIn(view, 0, DR_COVER_TEXT, false), {}};
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, view))
            if (std::ranges::find(marks, id) == marks.end()) std::ranges::copy(textsOf(id), std::back_inserter(taken.texts));
    for (const int id : marks) placeFreely(id, taken);
}

}  // namespace

void placeMerged(const std::set<int>& merged) {
    std::map<int, std::vector<int>> byView;
    for (const int id : merged) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        const auto* weld = state().current->store.Get<drWeldMark_s>(id);
        if (mark || weld) byView[mark ? mark->view : weld->view].push_back(id);
    }
    for (const auto& [view, marks] : byView) placeInTurn(marks, view);
}

namespace {

std::map<int, std::vector<Rect_s>> textsOfMarks(const std::vector<int>& marks, double overlap) {
    constexpr size_t most = 300;  // in a plant each stands on something
    std::map<int, std::vector<Rect_s>> texts;
    for (const int id : marks.size() <= most ? marks : std::vector<int>())
        if (state().current->store.Get<drMark_s>(id))
            for (const Rect_s& text : textsOf(id)) texts[id].push_back(text.Grown(-overlap / 2));
    return texts;
}

// A small floor has to bear its mark, while those of the beams around it may stand outside.
void letFloorsChooseFirst(const std::vector<int>& marks, const drView_s& view) {
    const std::map<int, std::vector<Rect_s>> texts = isFromAbove(view) ? textsOfMarks(marks, 0.2) : std::map<int, std::vector<Rect_s>>();
    for (const auto& [id, own] : texts) {
        if (!state().modelLibrary->IsContourPlate(state().current->store.Get<drMark_s>(id)->model)) continue;
        std::vector<int> inTurn{id};
        for (const auto& [other, its] : texts) {
            const auto isOnIt = [&own](const Rect_s& text) {
                return std::ranges::any_of(own, [&text](const Rect_s& one) { return one.Touches(text); });
            };
            if (other != id && std::ranges::any_of(its, isOnIt)) inTurn.push_back(other);
        }
        if (inTurn.size() > 1) placeInTurn(inTurn, view.world);
    }
}

// What was led away from its part before the others had their place may lie on one of them now, or its leader line.
std::set<int> ledOntoOthers(const std::vector<int>& marks) {
    const std::map<int, std::vector<Rect_s>> texts = textsOfMarks(marks, 1.4);
    std::set<int> found;
    for (const auto& [id, own] : texts) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        if (mark->position == mark->beside) continue;
        std::vector<Segment_s> lines;
        eachPiece(id, [&lines](const grprPrimitive_c& piece) {
            if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece)) lines.push_back({line->m_Start, line->m_End});
        });
        const auto isUnder = [&](const Rect_s& its) {
            return std::ranges::any_of(own, [&its](const Rect_s& text) { return its.Touches(text); }) ||
                   std::ranges::any_of(lines, [&its](const Segment_s& line) { return its.IsCrossedBy(line.a, line.b); });
        };
        const auto isOnOne = [&](const auto& other) {
            return other.first != id && !found.contains(other.first) && std::ranges::any_of(other.second, isUnder);
        };
        if (std::ranges::any_of(texts, isOnOne)) found.insert(id);
    }
    return found;
}

void settle(const std::vector<int>& marks, const drView_s& view) {
    letFloorsChooseFirst(marks, view);
    const std::set<int> covering = ledOntoOthers(marks);
    std::vector<drMark_s> before(covering.size());
    std::ranges::transform(covering, before.begin(), [](int id) { return *state().current->store.Get<drMark_s>(id); });
    placeMerged(covering);
    for (drMark_s& was : before) {
        const auto* now = state().current->store.Get<drMark_s>(was.id);
        if (now->position == now->beside) tieMark(was, was.base.point);  // there is no better place to lead it to
    }
    untangle(marks, view);
}

}  // namespace

void placeMarksAnew(const drView_s& view, const drView_s& before, const std::set<int>& own) {
    Taken_s taken{takenIn(view.world, 0, DR_COVER_TEXT, false), {}};
    const ViewMap_c was(before), is(view);
    for (const int id : marksIn(view.id)) {
        if (own.contains(id)) continue;
        const auto* mark = state().current->store.Get<drMark_s>(id);
        const Vector_c tip = mark ? mark->base.point : state().current->store.Get<drWeldMark_s>(id)->base.point;
        const Vector_c by = is.ToPaper(tip) - was.ToPaper(tip);
        moveObject(id, {[&](const Vector_c& p) { return is.FromPaper(was.ToPaper(p) + by); }});
        std::ranges::copy(textsOf(id), std::back_inserter(taken.texts));
    }
    size_t placed = 0;
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, view.world)) {
            if (!own.contains(id)) continue;
            if (isMakingCancelled()) return;
            placeFreely(id, taken);
            tellMaking(Making_e::Room, double(++placed) / double(own.size()));
        }
    settle({own.begin(), own.end()}, view);
}

namespace {

std::string ownPlacesKey(int viewId) { return keyOf(Note_e::MarkPlaces, viewId); }

std::optional<Vector_c> positionOf(const DrawingDb_c& db, int id) {
    if (const auto* mark = db.store.Get<drMark_s>(id)) return mark->position;
    if (const auto* weld = db.store.Get<drWeldMark_s>(id)) return weld->position;
    return {};
}

}  // namespace

std::set<int> marksIn(int viewId) {
    std::set<int> marks;
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, all().GetWorldOfView(viewId))) marks.insert(id);
    return marks;
}

size_t marksThatCover(const drView_s& view) {
    constexpr size_t most = 300;  // the plan of a plant chooses its sheet by their number
    const Ids_t marks = all().GetObjectIds(GR_O_MARK, view.world);
    if (!isPlan(view) || view.view_type != GR_V_MODEL || marks.empty() || marks.size() > most) return 0;
    const PlanRoom_c room(view, takenIn(view.world, 0, DR_COVER_TEXT, false));
    return size_t(std::ranges::count_if(marks, [&room](int id) {
        return std::ranges::any_of(textsOf(id), [&room](const Rect_s& text) { return !room.IsFree(text.Grown(-0.8)); });
    }));
}

size_t coveredFigures(const drView_s& view) {
    PlanRoom_c lines(view, std::vector<int>());
    for (const int type : {GR_O_DIMENSION, GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, view.world)) lines.AddPicture(id);
    return size_t(std::ranges::count_if(all().GetObjectIds(GR_O_DIMENSION, view.world), [&lines](int id) {
        return std::ranges::any_of(textsOf(id), [&lines](const Rect_s& figure) { return !lines.IsFree(figure.Grown(-0.5)); });
    }));
}

std::set<int> ownPlaces(int viewId) {
    const DrawingDb_c& db = *state().current;
    const model::store::Value_t noted = db.store.Meta(ownPlacesKey(viewId), std::string());
    std::istringstream in(std::get_if<std::string>(&noted) ? std::get<std::string>(noted) : std::string());
    std::set<int> own;
    int id = 0;
    for (Vector_c at; in >> id >> at.x >> at.y;)
        if (const auto now = positionOf(db, id); now && std::hypot(now->x - at.x, now->y - at.y) < 0.01) own.insert(id);
    return own;
}

std::set<int> freeMarks(const drView_s& view) {
    std::set<int> free = view.part_id ? ownPlaces(view.id) : marksIn(view.id);
    std::erase_if(free, hasHandPlace);
    return free;
}

void noteOwnPlaces(int viewId, const std::set<int>& marks) {
    const drView_s* view = state().current->ViewById(viewId);
    if (!view || !view->part_id) return;
    std::ostringstream out;
    out << std::fixed << std::setprecision(3);
    for (const int id : marks)
        if (const auto at = positionOf(*state().current, id)) out << id << ' ' << at->x << ' ' << at->y << ' ';
    state().current->store.SetMeta(ownPlacesKey(viewId), out.str());
}

namespace {
std::set<int> groupedWithoutMark() {  // the mark of their dimension line stands for their own
    const auto* d = state().current->store.Get<drDrawing_s>(state().current->PropertiesId());
    const bool isTold = d && d->dimensioning.DisplayTags && d->dimensioning.DontDisplayMarksForGroupedItems;
    return isTold ? toldByGroupingMarks() : std::set<int>();
}
}  // namespace

void leaveToGroupingMarks(int viewId) {
    const std::set<int> grouped = groupedWithoutMark();
    for (const int id : grouped.empty() ? Ids_t() : all().GetObjectIds(GR_O_MARK, all().GetWorldOfView(viewId)))
        if (const auto* mark = state().current->store.Get<drMark_s>(id); mark && grouped.contains(mark->model)) all().DeleteObjectById(id);
}

void forgetMarks(int viewId) {
    for (const std::string& key : {knownMarks(viewId), knownWelds(viewId)}) state().current->store.SetMeta(key, std::nullopt);
}

void takeAsMarked(int viewId, const std::set<int>& objects) {
    std::string known;
    for (const int object : objects) known += std::to_string(object) + ' ';
    for (const std::string& key : {knownMarks(viewId), knownWelds(viewId)}) state().current->store.SetMeta(key, known);
}

void forget(Note_e note, const std::set<int>& objects) {
    for (const int view : objects.empty() ? std::vector<int>() : all().GetViews()) {
        const model::store::Value_t before = state().current->store.Meta(keyOf(note, view));
        std::string known;
        for (const int object : numbersIn(before))
            if (!objects.contains(object)) known += std::to_string(object) + ' ';
        if (std::holds_alternative<std::string>(before)) state().current->store.SetMeta(keyOf(note, view), known);
    }
}

void deleteMarksOf(const std::set<int>& objects, int viewId) {
    const int world = all().GetWorldOfView(viewId);
    leaveMerged(world, [&](int marked) { return objects.contains(marked); });
    for (const int id : all().GetObjectIds(GR_O_MARK, world))
        if (objects.contains(all().GetModelObject(id))) all().DeleteObjectById(id);
    forget(Note_e::Marks, objects);
}

std::set<int> unmarkedElsewhere(Note_e note, int viewId, const std::function<bool(int, const drView_s&)>& wantsMark) {
    std::set<int> unmarked;
    for (const int id : all().GetViews())
        if (const drView_s* found = id == viewId ? nullptr : state().current->ViewById(id); found && found->view_type != GR_V_3D) {
            const drView_s other = *found;
            for (const int object : numbersIn(state().current->store.Meta(keyOf(note, id))))
                if (!unmarked.contains(object) && wantsMark(object, other)) unmarked.insert(object);
        }
    return unmarked;
}

namespace {

constexpr const char* leavesOutMarks = "__leaves out marks";  // of a view: those of small parts

void leaveOut(const std::set<int>& objects, const drView_s& view) {  // as if they had never been seen there
    if (objects.empty()) return;
    Store_c& store = state().current->store;
    std::string known;
    for (const int object : numbersIn(store.Meta(knownMarks(view.id))))
        if (!objects.contains(object)) known += std::to_string(object) + ' ';
    store.SetMeta(knownMarks(view.id), known);
    if (!isOverview(view)) store.SetAttribute(view.id, leavesOutMarks, int32_t(1));
}

}  // namespace

void leaveOutMarks(const drView_s& view, std::set<int>& marks) {
    if (view.part_id || marks.empty() || (!isOverview(view) && !isCrowded(view, marksIn(view.id).size()))) return;
    std::set<int> objects;
    std::erase_if(marks, [&](int id) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        if (!mark || (!isOverview(view) && !isSmallerThanText(mark->model, view))) return false;
        objects.insert(mark->model);
        objects.insert(mark->merged.begin(), mark->merged.end());
        all().DeleteObjectById(id);
        return true;
    });
    leaveOut(objects, view);
}

namespace {
bool doesLeaveOutMarks(int view) { return state().current->store.Find(view)->Attribute(leavesOutMarks) != nullptr; }
}  // namespace

std::vector<std::string> ViewsWithoutSmallMarks() {
    std::vector<std::string> names;
    for (const int id : state().current ? all().GetViews() : std::vector<int>())
        if (doesLeaveOutMarks(id)) names.push_back(state().current->ViewById(id)->name);
    return names;
}

void markWhatWasLeftOut(const drView_s& view) {
    if (!doesLeaveOutMarks(view.id)) return;
    state().current->store.SetAttribute(view.id, leavesOutMarks, std::nullopt);
    markView(view.id, true);
}

namespace {
// In plans and elevations: where another part of an assembly now bears its mark, that one takes it over.
void passToNewBearers(const drView_s& view) {
    Store_c& store = state().current->store;
    std::set<int> known = numbersIn(store.Meta(knownMarks(view.id)));
    const std::vector<int> marks = all().GetObjectIds(GR_O_MARK, view.world);
    for (const int id : marks) known.insert(all().GetModelObject(id));
    std::vector<int> passed;
    for (const int id : marks) {
        drMark_s mark;
        drPart_s bearer;
        const auto* part = all().ReadRecord(id, mark) ? store.Get<drPart_s>(mark.part) : nullptr;
        constexpr int ofParts = 0;
        if (!part || mark.kind != ofParts || !mark.merged.empty() || part->kind != GR_K_PART || isMain(*part)) continue;
        const int object = bearerOfMark(state().modelLibrary->GetAssemblyOf(part->model), view);
        if (!object || known.contains(object) || !all().ReadPartRecord(object, view.world, bearer) ||
            wantsMark(markSetFor(view, *part), *part, view) || !wantsMark(markSetFor(view, bearer), bearer, view))
            continue;
        known.insert(object);
        mark.model = object;
        mark.part = bearer.id;
        store.Update(mark);
        tieMark(id);
        if (!mark.fixed && !hasHandPlace(id)) passed.push_back(id);
    }
    placeAnew(passed, view.world);
}

bool isHiddenByOthers(const drPart_s& part, const drView_s& view, const WallsBelow_c& wallsBelow) {
    return isUnderFloor(part.model, view) || wallsBelow.Has(part.model) || showsOnlyASliver(part.model, view);
}

// What others have come to hide since it was marked. Who asks for a mark there keeps it.
void unmarkHidden(const drView_s& view, const WallsBelow_c& wallsBelow) {
    std::set<int> hidden;
    for (const int object : numbersIn(state().current->store.Meta(knownMarks(view.id))))
        if (drPart_s part; all().ReadPartRecord(object, view.world, part) && isHiddenByOthers(part, view, wallsBelow))
            hidden.insert(object);
    if (!hidden.empty()) deleteMarksOf(hidden, view.id);
}
}  // namespace

void markView(int viewId, bool onlyNew, bool isAsked) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->view_type == GR_V_3D) return;
    const drView_s view = *found;
    if (!isAsked && isOverview(view) && marksIn(viewId).empty()) return;
    const WallsBelow_c wallsBelow(view);
    if (onlyNew && !view.part_id && state().modelLibrary) {
        passToNewBearers(view);
        unmarkHidden(view, wallsBelow);
    }
    followConnections(view);
    Taken_s taken{takenIn(view.world), {}};
    model::Model_i* library = state().modelLibrary;
    Store_c& store = state().current->store;
    std::set<int> marked, markedHere;
    for (const int id : all().GetObjectIds(GR_O_MARK))
        if (const auto* mark = store.Get<drMark_s>(id))
            for (std::set<int>* objects : {&marked, mark->view == view.world ? &markedHere : &marked}) {
                objects->insert(mark->model);
                objects->insert(mark->merged.begin(), mark->merged.end());
            }
    // What was there the last time and has no mark now has lost it by the user's will.
    const std::string key = knownMarks(viewId);
    const model::store::Value_t last = store.Meta(key);
    const std::set<int> known = onlyNew ? numbersIn(last) : std::set<int>();
    const auto isUnwantedIn = [&](int object, const drView_s& other) {
        drPart_s part;
        if (marked.contains(object) || !store.Read(partOfMark(object, other.world), part)) return false;
        if (part.model != object) {
            part.model = object;
            part.kind = GR_K_BOLT;
        }
        return wantsMark(markSetFor(other, part), part, other);
    };
    const std::set<int> unwanted =
        onlyNew && std::holds_alternative<std::string>(last) ? unmarkedElsewhere(Note_e::Marks, viewId, isUnwantedIn) : std::set<int>();
    const auto* d = store.Get<drDrawing_s>(state().current->PropertiesId());
    const bool anchorPlan = library && !view.part_id && d && d->views.IsAnchorPlanDrawing;  // columns in the plan, bolts in the large views
    const auto anchored = anchorPlan ? columnsOnAnchors(view) : std::map<int, Feature_s>();
    const std::set<int> grouped = groupedWithoutMark();
    const bool tellsBars = view.part_id && isSection(view);  // which of them lies where: that is what it was cut for
    std::set<std::string> told;
    const auto isToldInFront = [&](int bars) {  // by equal ones that the section shows at the same place; or it shows none of these
        geometry::Extrema_c box;
        std::string position;
        if (!tellsBars || !model().Get<db_rebar_s>(bars) || !extentIn(view.system, bars, box)) return false;
        if (!box.Overlaps(view.box)) return true;
        all().GetReportProperty("REBAR_POS", bars, position);
        for (const double edge : {box.min.x, box.min.y, box.max.x, box.max.y}) position += ' ' + std::to_string(std::lround(edge));
        return !told.insert(position).second;
    };
    const bool isReadAlone = view.placement & DR_VIEW_DETAIL || (!view.part_id && cutsOut(view));  // with marks of its own
    std::string seen;
    const auto isWanted = [&](int object, const drMarkSet_s& set) {
        if (grouped.contains(object) || (set.create && isOmitted(object, view))) return false;
        const bool isToldAgain = set.in_all_views || isReadAlone || (tellsBars && model().Get<db_rebar_s>(object));
        if (!isToldAgain && !markedHere.contains(object) &&
            (marked.contains(object) || (!known.contains(object) && unwanted.contains(object))))
            return false;  // as long as the other view shows it
        if (set.create || known.contains(object) || markedHere.contains(object)) seen += std::to_string(object) + ' ';
        return set.create && !known.contains(object) && markedHere.insert(object).second;
    };

    EqualMarks_c equal;
    constexpr int ofParts = 0;
    std::set<int> single = view.part_id ? std::set<int>() : freeMarks(view);
    std::map<int, std::vector<Rect_s>> places;                      // of those
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world))  // new ones join them
        if (const auto* mark = store.Get<drMark_s>(id); mark && mark->kind == ofParts && (!mark->merged.empty() || !view.part_id)) {
            equal.Add(id, mark->set.value);
            if (!mark->merged.empty()) single.erase(id);
            if (single.contains(id)) places[id] = textsOf(id);
        }
    std::vector<int> made;
    const auto make = [&](int part, const drMarkSet_s& set, int kind, int bolts) {
        const int mark = insertMark(view, part, set, kind, bolts);
        if (!mark) return;
        made.push_back(mark);
        equal.Add(mark, set);
    };
    const auto holesWithMark = view.part_id && !Curve_c(view) ? holesOf(partsIn(view), view.system) : std::vector<Holes_s>();
    for (const Holes_s& holes : holesWithMark) {
        drPart_s group;
        group.kind = GR_K_BOLT;
        group.model = holes.bolts;
        const drMarkSet_s set = markSetFor(view, group);
        if (!set.in_all_views && !isBestViewOfHoles(view, holes.bolts)) continue;
        if (!isFor(set, group, view) || !isWanted(holes.bolts, set)) continue;
        const db_bolt_s bolts = *model().Get<db_bolt_s>(holes.bolts);
        drPart_s part;
        if (bolts.parts.size() > 1 && !(bolts.structure & 1) && all().ReadPartRecord(holes.bolts, view.world, part))  // bolted in the shop
            make(part.id, set, 1, 0);
        else if (std::ranges::any_of(bolts.parts, [&](int holed) { return all().ReadPartRecord(holed, view.world, part); }))
            make(part.id, set, 1, holes.bolts);
    }
    struct Wanted_s {
        int id, kind, object;
        drMarkSet_s set;
    };
    std::vector<Wanted_s> wanted;
    for (const int id : all().GetObjectIds(0, view.world)) {
        drPart_s part;
        if (isMakingCancelled()) return;
        if (!all().ReadRecord(id, part) || part.hidden || std::ranges::count(holesWithMark, part.model, &Holes_s::bolts)) continue;
        const int kind = markKindOf(part.kind);
        if (kind < 0) continue;
        const bool isColumn = anchorPlan && (anchored.contains(part.model) || library->IsColumn(part.model));
        if (anchorPlan && (view.view_type == GR_V_BOLT ? part.kind != GR_K_BOLT : !isColumn)) continue;
        drMarkSet_s set = markSetFor(view, part);
        if (isAsked && part.kind == GR_K_PART && !isNeighbour(part)) set.create = 1;
        const bool isOtherPost = anchored.contains(part.model) && !isMain(part);  // of a frame that stands on several plates
        if (!isOtherPost && !isFor(set, part, view)) continue;
        if (const auto* bolts = model().Get<db_bolt_s>(part.model); bolts && !isAsked && goThroughNothing(*bolts)) continue;
        const bool isLeaf = part.kind == GR_K_PART && !part.neighbour && !set.in_all_views && isAmongLeaves(part.model, view);
        if (isLeaf && set.create && !isAsked && !isBestViewOfLeaf(view, part)) continue;
        const bool isTreatment = view.part_id && part.kind == GR_K_SURFACING && !set.in_all_views && model().Get<db_surface_s>(part.model);
        if (isTreatment && set.create && !isAsked && !isBestViewOfTreatment(view, part.model)) continue;
        const bool isHidden = set.create && isHiddenByOthers(part, view, wallsBelow);
        if (isHidden && !isAsked) continue;
        const size_t seenBefore = seen.size();
        const bool isNew = isWanted(part.model, set);
        if (isHidden) seen.resize(seenBefore);
        if (isNew && !isToldInFront(part.model))
            wanted.push_back({id, isNeighbour(part) && part.kind == GR_K_PART ? 3 : kind, part.model, set});
    }
    std::set<int> tooSmall;
    const bool mayLeaveOut = !isAsked && !view.part_id && isCrowded(view, marksIn(viewId).size() + wanted.size());
    for (const Wanted_s& one : wanted) {
        if (mayLeaveOut && isSmallerThanText(one.object, view))
            tooSmall.insert(one.object);
        else
            make(one.id, one.set, one.kind, 0);
    }
    const std::set<int> merged = equal.MergeNew(made, single);
    for (const auto& [mark, texts] : places)
        for (const Rect_s& place : store.Find(mark) ? std::vector<Rect_s>() : texts)
            std::erase_if(taken.texts, [own = place.Grown(0.1)](const Rect_s& text) { return own.Holds(text); });
    for (const int mark : merged)
        if (!std::ranges::count(made, mark)) leadToMarked(mark);  // to the new ones, too
    for (size_t i = 0; i < made.size() && !isMakingCancelled(); ++i) {
        if (store.Find(made[i])) place(made[i], view, taken);
        tellMaking(Making_e::Marks, double(i) / double(made.size()));
    }
    settle(made, view);
    store.SetMeta(key, seen);
    leaveOut(tooSmall, view);
    markWelds(viewId, onlyNew);
}

bool isWritten(const drMark_s& mark, const drMarkSet_s& set, const drView_s& view) {
    const auto* part = state().current->store.Get<drPart_s>(mark.part);
    if (mark.set.follow || !part) return false;
    constexpr int ofBolts = 1;
    const int usual = contentFor(set, *part, mark.kind, view, mark.kind == ofBolts && part->kind != GR_K_BOLT);
    all().ReleaseText(usual);  // equal ones have the same identifier
    return mark.content != usual && !std::ranges::count(set.content, mark.content);
}

namespace {

// The usual words for such an object, whatever it was like when they were written
bool areUsualWords(const std::string& content, int kind, bool ofObject, bool ofHoles, const drFont_s& font) {
    for (const bool one : {false, true})  // each kind of mark depends on two of these at most
        for (const bool other : {false, true})
            for (const Bars_e bars : {SINGLE_BARS, SPREAD_BARS, CATALOG_MESH}) {
                const Subject_s was{
                    .isStud = one, .isInInches = other, .isCambered = one, .isTwisted = other, .isNamedByNumber = one, .bars = bars};
                if (content == contentOf(kind, ofObject, ofHoles, was, font)) return true;
            }
    return false;
}

}  // namespace

void followSubjects(const drView_s& view) {
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world)) {
        drMark_s mark;
        const auto* part = all().ReadRecord(id, mark) ? state().current->store.Get<drPart_s>(mark.part) : nullptr;
        const std::string content = part ? all().GetStoredText(mark.content) : std::string();
        std::vector<drMarkElement_s> elements;
        if (!all().ParseMarkContent(content, 1, elements) || elements.empty()) continue;
        const drFont_s font{elements.front().font, elements.front().colour, elements.front().height};
        const bool ofObject = view.part_id != 0, ofHoles = mark.kind == 1 && part->kind != GR_K_BOLT;
        const std::string now = contentOf(mark.kind, ofObject, ofHoles, subjectOf(mark.model), font);
        if (content == now || !areUsualWords(content, mark.kind, ofObject, ofHoles, font)) continue;
        const drMarkSet_s set = markSetFor(view, *part);
        if (std::ranges::any_of(set.content, [](int own) { return own != 0; })) continue;
        mark.content = all().StoreText(mark.content, now);
        state().current->store.Update(mark);
    }
}

void passOnToMarks(const drView_s& before, const drView_s& now) {
    Store_c& store = state().current->store;
    EqualMarks_c equal;
    std::set<int> toPlace;
    drSelection_t single;
    std::set<int> free = freeMarks(now);
    for (const int id : all().GetObjectIds(GR_O_MARK, now.world)) {
        drMark_s mark;
        const auto* part = all().ReadRecord(id, mark) ? store.Get<drPart_s>(mark.part) : nullptr;
        if (!part) continue;
        drPart_s marked = *part;
        const bool ofHoles = mark.kind == 1 && part->kind != GR_K_BOLT;
        if (ofHoles) {
            marked.kind = GR_K_BOLT;
            marked.model = mark.model;
        }
        const drMarkSet_s was = markSetFor(before, marked), set = markSetFor(now, marked);
        if (was == set) continue;
        if (wantsMark(was, marked, now) && !wantsMark(set, marked, now)) {
            all().DeleteObjectById(id);
            continue;
        }
        mark.set.Take(set);
        if ((was.content != set.content || !(fontOf(was) == fontOf(set))) && !isWritten(mark, was, now)) {
            mark.content = contentFor(set, *part, mark.kind, now, ofHoles);
            mark.shown = markText(mark);
        }
        store.Update(mark);
        const bool isElsewhere = was.place.desired_location != set.place.desired_location;
        if (was.use_part_end != set.use_part_end || isElsewhere) tieMark(id);
        if (isElsewhere || (was.placing != set.placing && free.contains(id))) toPlace.insert(id);
        all().PostEvent(GR_E_REBUILD, 0, id, now.world, GR_O_MARK);
        const bool isMerged = EqualMarks_c::AreMerged(set, mark.kind);
        if (isMerged && (!EqualMarks_c::AreMerged(was, mark.kind) || was.merge_dir != set.merge_dir)) equal.Add(id, set);
        if (!isMerged && EqualMarks_c::AreMerged(was, mark.kind) && !mark.merged.empty()) single.push_back({.id = id, .type = GR_O_MARK});
    }
    toPlace.merge(equal.Merge());
    if (!single.empty()) all().SplitMarks(single);
    const drWeldMarks_s& welds = now.weld_marks.value;
    for (const int id : all().GetObjectIds(GR_O_WELD, now.world)) {
        const auto* weld = model().Get<db_weld_s>(all().GetModelObject(id));
        drWeldMark_s mark;
        if (!weld || !all().ReadRecord(id, mark) || before.weld_marks == now.weld_marks) continue;
        if (!welds.create || std::max(weld->seams[0].size, weld->seams[1].size) < welds.min_filter) {
            all().DeleteObjectById(id);
            continue;
        }
        takeLook(mark, welds);
        store.Update(mark);
        if (before.weld_marks.value.placing != welds.placing && free.contains(id)) toPlace.insert(id);
        all().PostEvent(GR_E_REBUILD, 0, id, now.world, GR_O_WELD);
    }
    placeMerged(toPlace);
    free.merge(toPlace);

    // What gets marks by these settings is as if it were seen for the first time.
    constexpr auto which = [](const drWeldMarks_s& s) { return std::tie(s.create, s.min_filter, s.Subassembly, s.in_all_views); };
    if (which(before.weld_marks.value) != which(welds)) store.SetMeta(knownWelds(now.id), std::nullopt);
    std::set<int> wanted;
    for (const int object : numbersIn(store.Meta(knownMarks(now.id)))) {
        drPart_s part;
        if (!all().ReadPartRecord(object, now.world, part)) {
            part.model = object;
            part.kind = all().GetModelObjectKind(object);
        }
        const drMarkSet_s was = markSetFor(before, part), set = markSetFor(now, part);
        const bool isNew = wantsMark(set, part, now) && (!wantsMark(was, part, now) || (set.in_all_views && !was.in_all_views));
        if (isNew) wanted.insert(object);
    }
    forget(Note_e::Marks, wanted);
    const std::set<int> known = marksIn(now.id);
    markView(now.id, true);
    std::ranges::set_difference(marksIn(now.id), known, std::inserter(free, free.end()));
    noteOwnPlaces(now.id, free);
}

}  // namespace drawings
