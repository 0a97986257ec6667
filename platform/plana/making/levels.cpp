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
#include "plana/making/sloping_edges.h"
#include "plana/making/tied_notes.h"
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
constexpr const char* toldName = "__told";      // the height that the word tells: of a place far from all edges roughly
constexpr const char* sideName = "__side";      // and how far to the side that corner lay
constexpr const char* besideName = "__beside";  // on an edge that runs askew: the end that lies there, or -1 * the plane of the grid

template <class Value_t>
const Value_t* noted(int text, const char* name) {
    const model::store::Value_t* value = state().current->store.Find(text)->Attribute(name);
    return value ? std::get_if<Value_t>(value) : nullptr;
}

// It tells the level of what its leader line points to. Older drawings have marks that had lost it when a place was found for them.
void takeEndOfLeader(drText_s& text) {
    const Ids_t lines = state().current->store.Referrers(text.id, GR_O_LEADERLINE);
    const auto* line = lines.empty() ? nullptr : state().current->store.Get<drLeaderLine_s>(lines.front());
    if (line && !line->points.empty()) text.first = line->points.back();
}

constexpr double same = 0.5;

// What keeps a mark in its place along an edge that runs askew: the line of the grid on which it stands, or the next end of the part.
Feature_s besideOnSlope(const drText_s& text, const drView_s& view) {
    const std::vector<GridPlace_s> lines = gridPlaces(view.system, &Vector_c::x);
    const GridPlace_s* line = nearestOf(lines, text.first.x);
    const bool isOnLine = line && std::abs(line->at - text.first.x) < same;
    return isOnLine ? Feature_s{line->plane, GRID_LOW, {line->at, 0, 0}} : endBeside(text.model, text.first, view);
}

std::optional<Vector_c> placeAlongSlope(const drText_s& text, int word, const drView_s& view) {  // none: the part doesn't reach there
    const auto* beside = noted<int32_t>(text.id, besideName);
    const auto* side = noted<double>(text.id, sideName);
    if (!beside || !side) return {};
    const Feature_s at = *beside < 0 ? Feature_s{-*beside, GRID_LOW, {*side, 0, 0}} : Feature_s{text.model, *beside, {*side, 0, 0}};
    return alongSlope({text.model, word, text.first}, at, view);
}

// A mark goes up and down with its edge, and sideways with the corner next to it.
void followEdge(drText_s& text, const drView_s& view) {
    const auto* word = noted<int32_t>(text.id, edgeName);
    const auto* before = noted<double>(text.id, heightName);
    if (!word || !before || std::abs(*before - text.first.y) > 0.01) return tieLevel(text.id);  // the user has moved it since
    const bool isSloping = isOnSlope(*word);
    const auto now = isSloping ? placeAlongSlope(text, *word, view) : featureAt(text.model, *word, view);
    if (!now && isSloping && model().Find(text.model)) {
        lostIn(view).adrift.push_back(levelText(text));
        state().current->store.SetAttribute(text.id, edgeName, std::nullopt);  // it is told once
    }
    if (!now) return;
    const auto *told = noted<double>(text.id, toldName), *corner = noted<double>(text.id, sideName);
    const Vector_c way = isSloping ? *now - text.first : Vector_c{corner ? now->x - *corner : 0, now->y - (told ? *told : text.first.y), 0};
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
    if (isSloping) {
        tieLevel(text.id);
    } else {
        state().current->store.SetAttribute(text.id, heightName, text.first.y);
        state().current->store.SetAttribute(text.id, toldName, now->y);
        state().current->store.SetAttribute(text.id, sideName, now->x);
    }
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

std::string levelText(const drText_s& t) {
    if (t.has_hidden_number) return t.text + t.postfix;
    constexpr int metres = 3, feetAndInches = 4, sixteenths = 4;
    const int units = t.level_units ? t.level_units : boolOption("QZ_IMPERIAL") ? feetAndInches : metres;
    drDimension_s as;
    as.units = units;
    as.format = t.level_format;
    as.grouping = t.has_grouped_digits;
    as.precision = units == feetAndInches ? std::min(t.precision + 2, sixteenths) : std::clamp(t.precision, 0, 6) + 1;
    const std::string number = all().FormatDimension(as, t.level);
    return t.text + (t.has_plus && !number.starts_with('-') ? "+" : "") + number + t.postfix;
}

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
    const SlopePlace_s slope = placeOnSlope(text.model, text.first, upright, *view);
    const bool isSloping = slope.word && (edges.empty() || (slope.away < same && !nearestOf(edges, text.first).object));
    Feature_s edge = isSloping ? Feature_s{text.model, slope.word, text.first} : nearestOf(edges, text.first, 1e9);
    if (!edge.object) edge = asTold(placeOn(text.model, text.first, *view), *view);  // on the axis of a beam, say
    if (!edge.object) return;
    const Feature_s beside = isSloping ? besideOnSlope(text, *view) : edge;
    db->store.SetAttribute(id, edgeName, edge.word);
    db->store.SetAttribute(id, heightName, text.first.y);
    db->store.SetAttribute(id, toldName, edge.point.y);
    db->store.SetAttribute(id, sideName, beside.point.x);
    db->store.SetAttribute(id, besideName, int32_t(beside.object == text.model ? beside.word : -beside.object));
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
    const auto sloping = std::ranges::find_if(parts, [&](int part) {
        const SlopePlace_s slope = placeOnSlope(part, copy.first, upright, *view);
        return slope.word && slope.away < same;
    });
    const bool isSloping = sloping != parts.end() && !nearestOf(edges, copy.first).object;
    const Feature_s edge = isSloping ? Feature_s{*sloping, 0, copy.first} : nearestOf(edges, copy.first, 1e9);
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
