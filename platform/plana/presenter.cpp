// Brings what changed to the drawer, and whole drawings into snapshots.

#include <algorithm>
#include <fstream>
#include <map>

#include "geometry/vector_math.h"
#include "lineara/worlds.h"
#include "plana/drawer.h"
#include "plana/list.h"
#include "plana/making/shapes.h"
#include "plana/object_fields.h"
#include "plana/presentation_factory.h"
#include "plana/presentation_file.h"
#include "plana/preview.h"
#include "plana/state.h"
#include "plana/trees/signs.h"
#include "plana/trees/tree.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

class drObjectView_ci : public grprView_ci {  // the tree of one object; it is drawn in the segment group of the object's view
public:
    drObjectView_ci(int id, int view, Vector_c origin) : grprView_ci(id, origin, {}, 1), view(view) {}
    bool Accept(grprConstPrimitiveVisitor_c& visitor) const override {
        // The drawer calls this later, outside redraw, or at any rate without knowing the view, so
        // the tree selects its view itself.
        const ViewScope scope(view);
        bool drawn = true;
        // The &= doesn't stop at a failure: the remaining children are still drawn, and the result
        // tells whether all of them succeeded.
        for (const auto& child : m_Children) drawn &= child->Accept(visitor);
        return drawn;
    }

private:
    int view;
};

// A view answers with its own world and not through viewOf. The result 0 means that there is
// nowhere to draw; redraw then leaves the object out.
int worldOf(const model::store::Record_s& record) {
    const auto* view = dynamic_cast<const drView_s*>(&record);
    return view ? view->world : record.type == GR_O_SHEET ? 10 : viewOf(record);
}

int orderOf(int type) {  // what others refer to comes first
    switch (type) {
        case GR_O_SHEET: return -1;
        case GR_O_DRAWING_VIEWS: return 0;
        case GR_O_DRAWING_PART:
        case GR_O_DRAWING_PART_WELD: return 1;
        case GR_O_DIMENSION:
        case GR_O_DIM_SET: return 2;
        case GR_O_MARK:
        case GR_O_WELD: return 3;
        case GR_O_TEXT: return 4;
        default: return 5;
    }
}

std::vector<int> ordered(const Store_c& store, std::vector<int> ids) {
    // Stable, so ids of equal rank keep the order they came in. A text 3, a mark 7 and a view 9
    // come out as 9, 7, 3; ids without a row go last.
    std::ranges::stable_sort(ids, {}, [&](int id) {
        const model::store::Object_s* row = store.Find(id);
        return row ? orderOf(row->type) : 9;
    });
    return ids;
}

// The part whose centre line makes way for the figures of dimensions, and its bars
std::vector<int> interruptedIn(int world) {
    const drView_s* view = state().current->View(world);
    const std::vector<int> parts = view && view->part_id ? partsIn(*view) : std::vector<int>();
    if (parts.empty()) return {};
    std::vector<int> interrupted = all().GetObjectIds(GR_O_DRAWING_PART, world);
    // Keeps the bars and the parts that show the first model part of the view; other parts needn't
    // be drawn again when a dimension changes.
    std::erase_if(interrupted, [&](int id) {
        const auto* part = state().current->store.Get<drPart_s>(id);
        return !part || (part->kind != GR_K_REBAR && part->model != parts.front());
    });
    return interrupted;
}

bool& framesShown() {
    static bool shown = true;
    return shown;
}

}  // namespace

bool viewFramesShown() { return framesShown(); }
void DrawingGraphics_i::ShowViewFrames(bool on) {
    // The exchange stores the new value and yields the old one, so a repeated call ends here
    // without posting events.
    if (std::exchange(framesShown(), on) == on) return;
    if (!on && state().current && areLinesCutShort(*state().current)) all().DisplayChanged();  // on paper they aren't missing
    for (const int id : all().GetViews()) all().PostEvent(GR_E_VIEW_FRAME, 0, id, all().GetWorldOfView(id), GR_O_DRAWING_VIEWS);
}

void erasePresentation(DrawingDb_c& db, int id) {
    grprDrawer_c* drawer = state().drawer;
    if (!drawer || db.mode == OPEN_WITHOUT_PRESENTATION) return;
    // The world comes from the note made when drawing, not from the record: the object may be
    // deleted by now or stand in another view.
    const auto drawn = db.drawn.find(id);
    if (drawn == db.drawn.end()) return;
    // The drawing need not be the current one, so it becomes current while its view is removed.
    // The inner braces end the scope before the former drawing returns.
    DrawingDb_c* before = std::exchange(state().current, &db);
    {
        const ViewScope scope(drawn->second);
        drawer->RemoveView(id);
    }
    state().current = before;
    db.drawn.erase(drawn);
}

// Works in two passes: first it widens the ids to everything whose picture depends on them, then
// it erases and builds those objects anew. Collecting in a set keeps an object from being drawn
// twice when several ids lead to it.
void redraw(const std::set<int>& ids) {
    DrawingDb_c* db = state().current;
    grprDrawer_c* drawer = state().drawer;
    if (!db || !drawer || db->mode == OPEN_WITHOUT_PRESENTATION) return;
    forgetChain();
    forgetFigures();
    std::set<int> objects;
    std::set<int> dimensioned;  // views
    for (int id : ids) {        // leader lines and files are drawn with what carries them, sets with their dimensions
        const model::store::Object_s* row = db->store.Find(id);
        if (!row) {
            // A deleted row no longer tells its type, so its view is treated as if a dimension had
            // gone. The world has to be read before erasePresentation drops the entry.
            if (const auto drawn = db->drawn.find(id); drawn != db->drawn.end()) dimensioned.insert(drawn->second);
            erasePresentation(*db, id);
            continue;
        }
        if (const auto* dimension = dynamic_cast<const drDimension_s*>(row->record.get())) dimensioned.insert(dimension->view);
        // From here id is the carrier's, and that is what gets inserted below; the leader line
        // itself isn't drawn on its own.
        if (const auto* leader = dynamic_cast<const drLeaderLine_s*>(row->record.get())) id = leader->owner;
        if (const auto* foreign = dynamic_cast<const drForeignObject_s*>(row->record.get())) id = foreign->graphic;
        if (const auto* set = dynamic_cast<const drDimensionSet_s*>(row->record.get()))
            objects.insert(set->members.begin(), set->members.end());
        if (const auto* grid = dynamic_cast<const drGrid_s*>(row->record.get()))
            for (const int line : db->store.Referrers(grid->id, GR_O_GRID_LINE)) objects.insert(line);
        objects.insert(id);
    }
    // Figures of dimensions interrupt centre lines, so a changed or removed dimension also alters
    // parts that nobody touched.
    for (const int world : dimensioned)
        for (const int id : interruptedIn(world)) objects.insert(id);
    for (const int id : ordered(db->store, {objects.begin(), objects.end()})) {
        const std::unique_ptr<drObject_c> object = all().GetObjectById(id);
        // Erased before the checks that follow, so an object that has vanished, has no world or
        // yields no tree also loses its old picture.
        erasePresentation(*db, id);
        if (!object) continue;
        const int world = worldOf(object->Record());
        if (!world) continue;
        const auto* moved = dynamic_cast<const drView_s*>(&object->Record());  // perhaps taken back
        // Contents of a view are drawn in its segment group; moving the group's origin carries
        // them along without drawing them again.
        if (const auto group = db->groups.find(world); moved && group != db->groups.end())
            dxw_setsegmentgroup_origin(group->second, moved->origin.x, moved->origin.y);
        const ViewScope scope(world);
        std::unique_ptr<grprPrimitiveGroup_c> tree = scope ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr;
        if (!tree) continue;
        auto* view = new drObjectView_ci(id, world, mapOf(world).Origin());
        view->Add(std::move(tree));
        drawer->AddView(view);
        // Noted only for what really reached the drawer; erasePresentation finds both the picture
        // and its world through this entry.
        db->drawn[id] = world;
    }
}

void DrawingCommands_i::DrawObject(drObject_c& object) {
    if (object.GetId()) redraw({object.GetId()});
}

}  // namespace drawings

// Any earlier preview goes first, so a false result leaves none on the screen.
bool drPreview_c::Show(const drObject_c& object, std::vector<drLeaderLine_s> leaderLines) {
    using namespace drawings;
    Hide();
    DrawingDb_c* db = owner(object.GetId());
    grprDrawer_c* drawer = state().drawer;
    world = worldOf(object.Record());
    const ViewScope scope(world);
    if (!db || !drawer || !scope) return false;
    // The given leader lines stand in for those in hand just while the tree is built; the second
    // swap puts the former ones back, also when no tree results.
    std::swap(leaderLinesInHand(), leaderLines);
    std::unique_ptr<grprPrimitiveGroup_c> tree = grprGraphicalPresentationFactory_ci::CreatePresentation(object);
    std::swap(leaderLinesInHand(), leaderLines);
    if (!tree) return false;
    // A copy of object 42 is drawn under -42 and stands beside the original. Otherwise the key is
    // 42, and the preview replaces the object's own picture.
    const int key = isCopy ? -object.GetId() : object.GetId();
    erasePresentation(*db, key);
    auto* view = new drObjectView_ci(key, world, mapOf(world).Origin());
    view->Add(std::move(tree));
    drawer->AddView(view);
    drawer->RedrawView(key, true);
    db->drawn[key] = world;
    shown = key;
    return true;
}

bool drPreview_c::Move(const Vector_c& onPaper) {
    using namespace drawings;
    const ViewScope scope(world);
    grprDrawer_c* drawer = state().drawer;
    grprView_ci* view = shown && drawer && scope ? drawer->FindView(shown, false) : nullptr;
    if (!view) return false;
    // The offset counts from the view's origin, not from the last position: moves by 10 and then
    // by 15 end at 15, not 25.
    view->SetOrigin(mapOf(world).Origin() + onPaper);
    return drawer->RedrawView(shown, true);
}

void drPreview_c::Hide() {
    using namespace drawings;
    // The owner is looked up by the object's id, hence the abs for copies; the picture is erased
    // under the signed key. An object previewed under its own id stays undrawn until it is drawn
    // again.
    if (DrawingDb_c* db = owner(std::abs(shown)); shown && db) erasePresentation(*db, shown);
    shown = 0;
}

namespace drawings {

// Snapshots ---------------------------------------------------------------------------------------------------------------------------

namespace {

// Follows the first child down to a segment and takes its pick id. The result is 0 when that path
// ends without one, and partsIn then skips the tree.
int pickedObject(const grprPrimitive_c& tree) {
    const auto* group = dynamic_cast<const grprGraphicalPrimitiveGroup_ci*>(&tree);
    if (const auto* segment = dynamic_cast<const grprGraphicalSegment_ci*>(&tree)) return segment->m_PickId;
    return group && !group->m_Children.empty() ? pickedObject(*group->m_Children.front()) : 0;
}

std::map<int, std::unique_ptr<grprPrimitive_c>> partsIn(const std::string& snapshot) {  // their hidden lines take the time
    std::map<int, std::unique_ptr<grprPrimitive_c>> parts;
    std::ifstream in(snapshot, std::ios::binary);
    grprBinarySerializer_c file(static_cast<std::istream&>(in));
    if (!in || !file.DeserializeHeader().version) return parts;
    // Reading ends at the first null, so a damaged file still gives the trees before the fault.
    // Trees of other objects are kept too; writeSnapshot picks out the parts.
    while (auto tree = file.Deserialize())
        if (const int id = pickedObject(*tree)) parts[id] = std::move(tree);
    return parts;
}

}  // namespace

bool writeSnapshot(DrawingDb_c& db, const std::string& path, const std::string& snapshotBefore) {
    if (path.empty()) return false;
    // Read completely before writing starts, so the earlier snapshot may be the very file that is
    // replaced.
    const auto drawn = snapshotBefore.empty() ? std::map<int, std::unique_ptr<grprPrimitive_c>>() : partsIn(snapshotBefore);
    DrawingDb_c* before = std::exchange(state().current, &db);
    forgetChain();
    forgetFigures();
    computeCutShort(db);
    const bool frames = std::exchange(framesShown(), false);  // they help in the editor and belong on no paper
    const bool written = grprWriteFile(path, [&](grprBinarySerializer_c& file) {
        const drSheet_s sheet = sheetOf(db);
        grprBinaryHeader_s header;
        header.width = sheet.width;
        header.height = sheet.height;
        header.drawingName = db.name;
        if (!file.SerializeHeader(header)) return false;
        for (const int id : ordered(db.store, db.store.Ids())) {
            const std::unique_ptr<drObject_c> object = all().GetObjectById(id);
            // An earlier tree is taken over unchanged, so the caller may name a snapshot only if
            // its parts are still as they were. It was placed on the sheet when first written and
            // must not go through grprPlace again.
            if (const auto same = drawn.find(id); same != drawn.end() && object && object->GetType() == GR_O_DRAWING_PART) {
                if (!file.Serialize(*same->second)) return false;
                continue;
            }
            const auto tree = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr;
            // One yes gives up the whole snapshot, and the file that was there stays.
            if (areLinesCutShort(db)) return false;
            if (!tree) continue;
            // On the screen the origin sits in drObjectView_ci; a file has no such view, so the
            // tree itself is moved.
            grprPlace(*tree, mapOf(worldOf(object->Record())).Origin(), 1, false);
            if (!file.Serialize(*tree)) return false;
        }
        return true;
    });
    // Reached after a failed write as well, so the editor gets back its frames and its current
    // drawing either way.
    framesShown() = frames;
    state().current = before;
    return written;
}

bool DrawingDatabase_i::WritePresentationData(const std::string& file) { return state().current && writeSnapshot(*state().current, file); }

}  // namespace drawings
