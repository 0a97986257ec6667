// How high the ends of the main part lie. A drawing serves all pieces of its mark, so it tells that only when they all lie at one height.

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <sstream>

#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/levels.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/places.h"
#include "plana/making/shapes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

std::string levelsKey(int viewId) { return keyOf(Note_e::Levels, viewId); }

std::map<int, int> ownLevels(int viewId) {  // texts that were made here, and the corners of the main part that they tell
    const model::store::Value_t stored = state().current->store.Meta(levelsKey(viewId), std::string());
    std::istringstream in(std::get_if<std::string>(&stored) ? std::get<std::string>(stored) : std::string());
    std::map<int, int> corners;
    for (int text = 0, corner = 0; in >> text >> corner;) corners[text] = corner;
    return corners;
}

bool tellsHeights(const drView_s& view) {  // the first view from the side
    return isBestView(view, [](const drView_s& other) {
        double level = 0, second = 0;
        return !cutsOut(other) && all().GetLevelValues({}, 0, other.world, level, second) ? 0 : unseen;
    });
}

bool takeLevel(drText_s& text) {  // true: it is another one
    double level = 0, second = 0;
    if (!all().GetLevelValues(text.first, text.model, text.view, level, second)) return false;
    const bool isOther = !text.has_level || std::abs(level - text.level) > 0.01;
    text.level = level;
    text.level2 = second;
    text.has_level = true;
    return isOther;
}

constexpr const char* edgeName = "__edge";      // a Feature_s word; what the mark points to lies as high
constexpr const char* heightName = "__height";  // there, when it was tied
constexpr const char* sideName = "__side";      // and how far to the side that corner lay

// It tells the level of what its leader line points to. Older drawings have marks that had lost it when a place was found for them.
void takeEndOfLeader(drText_s& text) {
    const Ids_t lines = state().current->store.Referrers(text.id, GR_O_LEADERLINE);
    const auto* line = lines.empty() ? nullptr : state().current->store.Get<drLeaderLine_s>(lines.front());
    if (line && !line->points.empty()) text.first = line->points.back();
}

// A mark goes up and down with its edge, and sideways with the corner next to it.
void followEdge(drText_s& text, const drView_s& view) {
    const model::store::Object_s* row = state().current->store.Find(text.id);
    const auto *edge = row->Attribute(edgeName), *height = row->Attribute(heightName);
    const auto* word = edge ? std::get_if<int32_t>(edge) : nullptr;
    const auto* before = height ? std::get_if<double>(height) : nullptr;
    if (!word || !before || std::abs(*before - text.first.y) > 0.01) return tieLevel(text.id);  // the user has moved it since
    const auto now = featureAt(text.model, *word, view);
    if (!now) return;
    const auto* side = row->Attribute(sideName);
    const auto* corner = side ? std::get_if<double>(side) : nullptr;
    const Vector_c way{corner ? now->x - *corner : 0, now->y - text.first.y, 0};
    if (geometry::Length(way) < 0.01) return;
    for (Vector_c* p : {&text.first, &text.second, &text.third, &text.position}) *p += way;
    for (const int id : state().current->store.Referrers(text.id, GR_O_LEADERLINE))
        if (drLeaderLine_s line; all().ReadRecord(id, line)) {
            for (Vector_c& p : line.points) p += way;
            line.start.point += way;
            line.end.point += way;
            state().current->store.Update(line);
        }
    state().current->store.Update(text);
    state().current->store.SetAttribute(text.id, heightName, now->y);
    state().current->store.SetAttribute(text.id, sideName, now->x);
    all().PostEvent(GR_E_REBUILD, 0, text.id, view.world, GR_O_TEXT);
}

}  // namespace

namespace {

drText_s levelAt(const drView_s& view, const Feature_s& f) {
    drText_s text;
    text.view = view.world;
    text.category = GR_T_LEVEL_MARK;
    text.kind = 1;
    text.model = f.object;
    text.precision = 3;
    text.first = text.second = text.third = f.point;
    text.position = beside(view, f.point);
    takeLevel(text);
    return text;
}

bool insertLevel(const drView_s& view, drText_s& text, Taken_s* taken) {
    if (!state().current->Insert(text)) return false;
    addLeader(text.id, text.position, text.first);
    if (taken) placeFreely(text.id, *taken);
    all().PostEvent(GR_E_REBUILD, 0, text.id, view.world, GR_O_TEXT);
    return true;
}

}  // namespace

void markLevel(const drView_s& view, const Feature_s& f, const Vector_c& away) {
    for (const int id : all().GetObjectIds(GR_O_TEXT, view.world))
        if (const auto* text = state().current->store.Get<drText_s>(id); text->category == GR_T_LEVEL_MARK && text->model == f.object)
            return;
    drText_s text = levelAt(view, f);
    text.position = f.point + away * view.scale;
    if (insertLevel(view, text, nullptr)) tieLevel(text.id);
}

bool showsHeights(const drView_s& view) { return geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 1, 0}).z > 0.999; }

void tieLevel(int id) {
    DrawingDb_c* db = owner(id);  // maybe another one than the user works on
    drText_s text;
    const drView_s* view = db && db->store.Read(id, text) && text.category == GR_T_LEVEL_MARK ? db->View(text.view) : nullptr;
    if (view && !text.model && db == state().current) {  // a line of the drawing lay over the part where it was picked
        takePartBelow(text);
        if (text.model) db->store.Update(text);
    }
    if (!view || !text.model || !showsHeights(*view)) return;
    std::vector<Feature_s> edges = db == state().current ? featuresAt(*view, {text.first}) : featuresOf(text.model, *view);
    std::erase_if(edges, [&text](const Feature_s& f) { return f.object != text.model || std::abs(f.point.y - text.first.y) > 0.5; });
    Feature_s edge = nearestOf(edges, text.first, 1e9);
    if (!edge.object) edge = placeOn(text.model, text.first, *view);  // on the axis of a beam, say
    if (!edge.object) return;
    db->store.SetAttribute(id, edgeName, edge.word);
    db->store.SetAttribute(id, heightName, text.first.y);
    db->store.SetAttribute(id, sideName, edge.point.x);
}

int edgeOfLevel(int id) {
    const auto* edge = state().current->store.Find(id)->Attribute(edgeName);
    const auto* word = edge ? std::get_if<int32_t>(edge) : nullptr;
    return word ? *word : 0;
}

void takePartBelow(drText_s& copy) {
    const drView_s* view = state().current->View(copy.view);
    if (!view) return;
    std::vector<Feature_s> edges = featuresIn(*view);
    const std::vector<int> parts = partsAt(edges, copy.first);
    if (copy.model && std::ranges::count(parts, copy.model)) return;
    std::erase_if(edges,
                  [&](const Feature_s& f) { return std::abs(f.point.y - copy.first.y) > 0.5 || !std::ranges::count(parts, f.object); });
    const Feature_s edge = nearestOf(edges, copy.first, 1e9);
    if (!edge.object) return;
    copy.model = edge.object;
    if (copy.associated) copy.associated = all().GetDrawingObjectOf(copy.model, copy.view);
}

void tellLevels(int viewId, const drPartDimensioning_s& settings, bool onlyNew) {
    if (!onlyNew) {  // also where the settings want none any more
        for (const auto& [text, corner] : ownLevels(viewId)) all().DeleteObjectById(text);
        state().current->store.SetMeta(levelsKey(viewId), std::nullopt);
    }
    const drView_s view = *state().current->ViewById(viewId);
    const std::vector<int> parts = partsIn(view);
    const bool isSingle = model().Get<db_part_s>(view.part_id);
    if (!settings.create_elevation_dims || (isSingle && !boolOption("QZ_SINGLE_CREATE_ELEVATION_DIMENSIONS")) || parts.empty() ||
        (onlyNew && !ownLevels(viewId).empty()) || heightsOf(view.part_id).size() != 1 || !tellsHeights(view))
        return;
    constexpr int upperLeft = 4, upperRight = 3;
    Taken_s taken{takenIn(view.world), {}};
    std::string told;
    double last = std::numeric_limits<double>::infinity();
    for (const int corner : {upperLeft, upperRight}) {
        const auto at = featureAt(parts.front(), corner, view);
        if (!at) continue;
        drText_s text = levelAt(view, {parts.front(), corner, *at});
        if (std::abs(text.level - last) < 0.5 || !insertLevel(view, text, &taken)) continue;  // a level beam tells it once
        last = text.level;
        told += std::to_string(text.id) + ' ' + std::to_string(corner) + ' ';
    }
    state().current->store.SetMeta(levelsKey(viewId), told);
}

void followLevels(const drView_s& view) {
    Store_c& store = state().current->store;
    const std::map<int, int> own = ownLevels(view.id);
    const bool isOneHeight = own.empty() || heightsOf(view.part_id).size() == 1;
    for (const int id : all().GetObjectIds(GR_O_TEXT, view.world)) {
        drText_s text;
        if (!all().ReadRecord(id, text) || text.category != GR_T_LEVEL_MARK) continue;
        if (const auto ours = own.find(id); ours != own.end()) {
            if (!isOneHeight) {
                all().DeleteObjectById(id);
                continue;
            }
            if (const auto at = featureAt(text.model, ours->second, view); at && !(*at == text.first)) {
                text.first = *at;
                for (const int lineId : store.Referrers(id, GR_O_LEADERLINE))
                    if (drLeaderLine_s line; all().ReadRecord(lineId, line) && !line.points.empty()) {
                        line.points.back() = line.end.point = *at;
                        store.Update(line);
                    }
                store.Update(text);
            }
        } else {
            takeEndOfLeader(text);
            if (text.model) followEdge(text, view);
        }
        if (!takeLevel(text)) continue;
        store.Update(text);
        all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_TEXT);
    }
    if (!isOneHeight) store.SetMeta(levelsKey(view.id), std::nullopt);
}

}  // namespace drawings
