// Marks of parts, bolts, connections and bars, and where they find room.

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/contents.h"
#include "plana/drawer.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/presentation_factory.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

std::string contentOf(int kind) {  // when the settings have none
    drMarkElement_s e;
    std::vector<drMarkElement_s> elements;
    const auto add = [&](int code, const char* name, const char* text = "") {
        e.kind = code, e.name = name, e.text = text;
        elements.push_back(e);
    };
    switch (kind) {
        case 1: add(16, "BOLT_NUMBER"), add(1, "", "M"), add(16, "BOLT_DIAMETER"); break;
        case 2: add(16, "CONNECTION_CODE"); break;
        case 4: add(16, "NUMBER"), add(1, "", " "), add(16, "SIZE"), add(1, "", " "), add(16, "REBAR_POS"); break;
        case 7: add(16, "SURFACING_NAME"); break;
        default: add(23, "PART_POS");
    }
    return all().BuildMarkContent(elements);
}

Rect_s rectOf(const geometry::Extrema_c& box) { return {box.min.x, box.min.y, box.max.x, box.max.y}; }

Rect_s inside(const drView_s& view) {  // marks stand in the frame or near it
    const drBox_s paper = ViewMap_c(view).PaperBox();
    return Rect_s{paper.min.x, paper.min.y, paper.max.x, paper.max.y}.Grown(100);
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

const drMarkSet_s& markSetFor(const drView_s& view, const drPart_s& part) {
    switch (part.kind) {
        case GR_K_BOLT: return view.bolt_mark.value;
        case GR_K_JOINT: return view.connection_mark.value;
        case GR_K_REBAR: return part.neighbour ? view.neighbour_rebar_mark.value : view.rebar_mark.value;
        case GR_K_SURFACING: return view.surfacing_mark.value;
        default: return part.neighbour ? view.neighbour_mark.value : view.part_mark.value;
    }
}

std::vector<Rect_s> takenIn(int world, int except) {
    std::vector<Rect_s> taken;
    for (const int type : {GR_O_MARK, GR_O_TEXT, GR_O_WELD, GR_O_DIMENSION, GR_O_GRID_LINE})
        for (const int id : all().GetObjectIds(type, world)) {
            const auto object = id == except ? nullptr : all().GetObjectById(id);
            const auto tree = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr;
            if (!tree) continue;
            grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
                if (dynamic_cast<const grprTextPrimitive_ci*>(&piece) || dynamic_cast<const grprSymbolPrimitive_ci*>(&piece))
                    taken.push_back(rectOf(grprGetExtrema(piece)).Grown(0.5));
            });
        }
    return taken;
}

// In the middle of a part, inside a plate whatever its shape, at the first bolt.
std::optional<Vector_c> markedPoint(int object, const drView_s& view) {
    const std::vector<Feature_s> features = featuresOf(object, view);
    if (features.empty()) return {};
    Vector_c at = features.front().point;
    if (features.front().word == 1) at = (features[0].point + features[2].point) / 2;
    Vector_c sum;
    int corners = 0;
    for (const Feature_s& f : features)
        if (f.word > 10 && f.word < 1000) sum += f.point, ++corners;
    if (corners) at = sum / corners;
    at.z = 0;
    return at;
}

std::string markText(const drMark_s& mark) { return plainText(mark.content, {mark.model, mark.view, 0, {}}); }

int addMark(const drView_s& view, int partId, const drMarkSet_s& set, int kind, std::vector<Rect_s>& taken) {
    drPart_s part;
    if (!all().ReadRecord(partId, part)) return 0;
    drMark_s mark;
    mark.view = view.world;
    mark.model = part.model;
    mark.part = partId;
    mark.kind = kind;
    mark.set.Take(set);
    model::Model_i* library = state().modelLibrary;
    const bool main = library && library->GetMainPart(library->GetAssemblyOf(part.model)) == part.model;
    const int content = set.content[main ? 0 : 1] ? set.content[main ? 0 : 1] : set.content[0];
    mark.content = content ? all().CopyText(content) : all().StoreText(0, contentOf(kind));
    if (!mark.content) return 0;
    mark.shown = markText(mark);

    const auto at = markedPoint(part.model, view);
    if (!at) return 0;
    mark.base = {*at, 0};
    mark.position = beside(view, *at);
    if (!state().current->Insert(mark)) return 0;
    addLeader(mark.id, mark.position, *at);
    placeFreely(mark.id, taken);
    all().PostEvent(GR_E_REBUILD, 0, mark.id, view.world, GR_O_MARK);
    return mark.id;
}

Vector_c beside(const drView_s& view, const Vector_c& p) {
    const ViewMap_c map(view);
    return map.FromPaper(map.ToPaper(p) + Vector_c{5, 5, 0});
}

void addLeader(int owner, const Vector_c& from, const Vector_c& to) {
    drLeaderLine_s line;
    line.owner = owner;
    line.points = {from, to};
    line.start = {from, 0}, line.end = {to, 0};
    state().current->Insert(line);
}

bool placeFreely(int id, std::vector<Rect_s>& taken) {
    const std::unique_ptr<drObject_c> object = all().GetObjectById(id);
    auto* placed = dynamic_cast<grclaHasLeaderLineContainer_c*>(object.get());
    const drView_s* view = placed ? state().current->View(placed->GetViewId()) : nullptr;
    Vector_c position;
    if (!placed || !placed->GetPosition(position)) return false;
    const ViewMap_c map = view ? ViewMap_c(*view) : ViewMap_c();
    double width = 0, height = 0;
    const auto* mark = dynamic_cast<const drMark_s*>(&object->Record());
    all().GetFrameSize(*object, mark ? mark->set.value.frame_type : 1, width, height);
    const grclaPlacingAttributes_c attributes = placed->GetPlacingAttributes();
    const double margin = attributes.distances.margin;
    const Vector_c wanted = map.ToPaper(position);
    bool moved = false;
    Vector_c found = wanted;
    if (!placed->IsFixed()) {
        const Rect_s room = view ? inside(*view) : Rect_s{0, 0, 1e4, 1e4};
        const auto place = findRoom(width + 2 * margin, height + 2 * margin, wanted - Vector_c{margin, margin, 0}, room, taken,
                                    std::max(attributes.distances.search, 10.0));
        if (place) found = *place + Vector_c{margin, margin, 0};
        moved = place && geometry::Distance(found, wanted) > 1e-6;
    }
    taken.push_back({found.x, found.y, found.x + width, found.y + height});
    if (!moved) return false;
    const Vector_c to = map.FromPaper(found);
    placed->SetPosition(to);
    for (int i = 0; i < placed->GetLeaderLineContainer().Count(); ++i) {
        const auto line = placed->GetLeaderLineContainer().Get(i);
        std::vector<Vector_c> points = line->GetPoints();
        if (points.empty()) continue;
        points.front() = to;
        line->SetPoints(points);
        line->Modify();
    }
    return placed->Modify();
}

void markView(int viewId) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->view_type == GR_V_3D) return;
    const drView_s view = *found;
    std::vector<Rect_s> taken = takenIn(view.world);
    model::Model_i* library = state().modelLibrary;
    for (const int id : all().GetObjectIds(0, view.world)) {
        drPart_s part;
        if (!all().ReadRecord(id, part) || part.hidden) continue;
        const int kind = markKindOf(part.kind);
        const drMarkSet_s& set = markSetFor(view, part);
        if (kind < 0 || !set.create) continue;
        if (part.kind == GR_K_PART && library) {
            const bool main = library->GetMainPart(library->GetAssemblyOf(part.model)) == part.model;
            if (!(main ? set.for_main : set.for_sec)) continue;
        }
        if (!set.in_all_views) {  // one view shows it
            const std::vector<int> marks = all().GetObjectIds(GR_O_MARK);
            if (std::ranges::any_of(marks, [&](int mark) { return all().GetModelObject(mark) == part.model; })) continue;
        }
        addMark(view, id, set, part.neighbour ? 3 : kind, taken);
    }
    markWelds(viewId);
}

}  // namespace drawings
