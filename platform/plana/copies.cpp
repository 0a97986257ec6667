/*
 * Copies drawing objects in two steps: Add gathers an object with what belongs to it, and Insert
 * clones the gathered ones, then goes over the copies again to turn their references from
 * originals to copies. The map from original to copy joins the two runs and answers Of. The other
 * functions take over single views, name them after what they show, and keep link rows in the
 * model.
 */
#include "plana/copies.h"

#include <algorithm>

#include "corpa/records/types.h"
#include "plana/making/notes.h"
#include "plana/object_fields.h"

using model::store::Record_s;

namespace drawings {

bool hangsOn(int type) {
    return type == GR_O_LEADERLINE || type == GR_O_FOREIGN_OBJECT || type == GR_O_GRID_LINE || type == GR_O_VIEW_FILTER;
}

// The object is known before others are followed, which ends the recursion where objects lead back
// to each other. One that is missing, known or refused by `takes` brings nothing along.
void Copies_c::Add(int id) {
    const model::store::Object_s* row = from.store.Find(id);
    if (!row || known.contains(id) || (takes && !takes(*row->record))) return;
    // A dimension gives way to its set, whose member loop brings it back. Dimension 7 of set 5:
    // Add(7) calls Add(5), which stores 5 and calls Add(7) again, now going through as the set is
    // known.
    if (row->type == GR_O_DIMENSION) {
        const int set = from.store.Get<drDimension_s>(id)->set;
        if (set && !known.contains(set)) return Add(set);
    }
    wanted.push_back(id);
    known.insert(id);
    for (const int other : from.store.Referrers(id))
        if (hangsOn(from.store.Find(other)->type)) Add(other);
    if (const auto* set = from.store.Get<drDimensionSet_s>(id))
        for (const int member : std::vector(set->members)) Add(member);
    if (const auto* plugin = from.store.Get<drPlugin_s>(id))
        for (const int child : std::vector(plugin->children)) Add(child);
    // Objects name their view by its world number, child views name their parent by identifier,
    // hence the two searches.
    if (const auto* view = from.store.Get<drView_s>(id)) {
        const int world = view->world;
        for (const int other : from.store.Ids())
            if (viewOf(*from.store.Find(other)->record) == world) Add(other);
        for (const int child : from.store.Ids(GR_O_DRAWING_VIEWS))
            if (from.ViewById(child)->parent == id) Add(child);
    }
}

bool Copies_c::Insert(const std::function<void(Record_s&)>& change) { return Insert(false, change); }
bool Copies_c::InsertAsTheyAre() { return Insert(true, {}); }

bool Copies_c::Insert(bool keepsIds, const std::function<void(Record_s&)>& change) {
    // Links wait until now because both ends must have been gathered; a link with one end is left
    // out.
    for (const int id : from.store.Ids(GR_O_DIMENSION_LINK)) {
        const auto* link = from.store.Get<drDimensionLink_s>(id);
        if (known.contains(link->first) && known.contains(link->second)) Add(id);
    }
    // Copied views get world numbers above all in the target, from 11 up: with 14 as the highest
    // there, two views become 15 and 16.
    std::map<int, int> worlds;
    int highest = 10;
    for (const int id : to.store.Ids(GR_O_DRAWING_VIEWS)) highest = std::max(highest, to.ViewById(id)->world);
    for (const int id : wanted)
        if (const drView_s* view = from.ViewById(id)) worlds[view->world] = ++highest;
    for (const int id : wanted) {
        const std::shared_ptr<Record_s> copy = from.store.Find(id)->record->Clone();
        copy->state = 0;
        if (!keepsIds) copy->id = 0;
        if (auto* view = dynamic_cast<drView_s*>(copy.get())) view->world = worlds[view->world];
        if (int* view = viewField(*copy); view && worlds.contains(*view)) *view = worlds[*view];
        if (auto* plugin = dynamic_cast<drPlugin_s*>(copy.get()))
            for (drPluginInput_s& input : plugin->inputs)
                if (worlds.contains(input.view)) input.view = worlds[input.view];
        visitTexts(*copy, [this](int& text) { text = shareText(from, text, to); });
        if (change) change(*copy);
        if (keepsIds ? !to.store.Reserve(id) || !to.store.Insert(*copy) : !to.Insert(*copy)) return false;
        ids[id] = copy->id;
    }
    // A second run, since an object may refer to one cloned after it and `ids` is complete only
    // now.
    for (const auto& [id, made] : ids) {
        const std::shared_ptr<Record_s> copy = to.store.Find(made)->record->Clone();
        // Reference 40 copied as 95 becomes 95. Without a copy it stays 40 within the same drawing
        // and becomes 0 in another.
        model::store::MapReferences(*copy, [this](int reference) {
            const int own = Of(reference);
            return own ? own : &from == &to ? reference : 0;
        });
        if (auto* plugin = dynamic_cast<drPlugin_s*>(copy.get()))
            for (drPluginInput_s& input : plugin->inputs)
                if (const int own = Of(input.object)) input.object = own;
        to.store.Update(*copy);
        // Attributes belong to the row, not to the record, so cloning the record didn't bring
        // them.
        if (const auto& attributes = from.store.Find(id)->attributes) to.store.SetAttributes(made, *attributes);
        if (from.ViewById(id)) copyNotes(from, id, to, made, [this](int object) { return Of(object); });
    }
    return true;
}

int takeView(DrawingDb_c& from, int view, DrawingDb_c& to, uint32_t placement) {
    Copies_c copies(from, to);
    copies.Add(view);
    const int father = from.drawing;
    // Runs for child views too, so they get the same father drawing and placement bits.
    const bool done = copies.Insert([&](Record_s& record) {
        if (auto* copy = dynamic_cast<drView_s*>(&record)) {
            copy->father_drawing = father;
            copy->placement |= placement;
        }
    });
    return done ? copies.Of(view) : 0;
}

namespace {
constexpr const char* sourceName = "__named after source";

std::string markOfSource(const drView_s& view) {
    constexpr int assemblyPosition = 1, partPosition = 2;
    const model::store::Object_s* const piece = model().Find(view.part_id);  // the source may show an equal one by now
    if (piece) return all().GetPositionText(view.part_id, piece->type == DB_PART ? partPosition : assemblyPosition);
    db_drawing_c_tag source;
    return all().ReadDrawingEntry(view.father_drawing, source) && !source.object ? source.name : std::string();
}
}  // namespace

void nameAfterSource(DrawingDb_c& db, int view) {
    drView_s named = *db.ViewById(view);
    const std::string mark = markOfSource(named);
    if (mark.empty() || mark == named.name) return;
    named.name = mark;
    db.store.Update(named);
    db.store.SetAttribute(view, sourceName, mark);
}

// A view follows only while its name equals the one that nameAfterSource stored with it. Given
// "B/1" and renamed to "Front", it differs and stays.
void followSourceNames(DrawingDb_c& db) {
    for (const int view : all().GetViews()) {
        const auto* given = std::get_if<std::string>(db.store.Find(view)->Attribute(sourceName));
        if (given && *given == db.ViewById(view)->name) nameAfterSource(db, view);
    }
}

// Source, target and view make a link unique; `how` isn't compared, so a second call leaves the
// first kind standing.
void linkViews(int source, int target, int view, int how) {
    if (how == LINK_COPIED && isTurnedOff("QZ_CREATE_CONNECTION_WHEN_COPYING_DRAWING_VIEWS")) return;
    for (const int id : model().Referrers(target, DB_DRAWING_LINK)) {
        const auto* known = model().Get<db_drawing_link_s>(id);
        if (known->source == source && known->target == target && known->view == view) return;
    }
    db_drawing_link_s row;
    row.source = source;
    row.target = target;
    row.view = view;
    row.states = how;
    model().Insert(row);
}

void unlinkView(int source, int target, int view) {
    for (const int id : model().Referrers(target, DB_DRAWING_LINK))
        if (const auto* link = model().Get<db_drawing_link_s>(id); link->source == source && link->target == target && link->view == view)
            model().Erase(id);
}

}  // namespace drawings
