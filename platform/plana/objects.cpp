// Drawing objects: from records to handles and back, questions about them.

#include <algorithm>

#include "corpa/model/model.h"
#include "corpa/records/types.h"
#include "plana/copies.h"
#include "plana/drawing_links.h"
#include "plana/making/cut_views.h"
#include "plana/making/hand_places.h"
#include "plana/making/levels.h"
#include "plana/making/tied_notes.h"
#include "plana/making/tied_shapes.h"
#include "plana/object_fields.h"
#include "plana/part_records.h"
#include "plana/state.h"

using model::store::Record_s;

// Handles -----------------------------------------------------------------------------------------------------------------------------

int drObject_c::GetViewId() const {
    const int* view = drawings::viewField(const_cast<Record_s&>(*record));
    return view ? *view : 0;
}

// Changes the record of this handle only; the drawing learns of it with Insert or Modify. False
// for kinds that stand in no view.
bool drObject_c::SetView(int world) {
    int* view = drawings::viewField(*record);
    if (view) *view = world;
    return view;
}

// 2 asks for hiding in the view, 3 for hiding in the whole drawing, 1 for what a filter or the
// view's limits have hidden; another number asks for any of these bits. Kinds without the field
// are not hidden at all.
bool drObject_c::IsHidden(int how) const {
    const uint32_t* hidden = drawings::hiddenField(const_cast<Record_s&>(*record));
    if (!hidden) return false;
    switch (how) {
        case 2: return *hidden & DR_HIDDEN_IN_VIEW;
        case 3: return *hidden & DR_HIDDEN_IN_DRAWING;
        case 1: return *hidden & (DR_HIDDEN_FILTER | DR_HIDDEN_OUTSIDE);
        default: return *hidden != 0;
    }
}

bool drObject_c::Select() { return Select(GetId()); }

bool drObject_c::Select(int id) {
    drawings::DrawingDb_c* db = drawings::owner(id);
    // Read into a clone, which has the right struct already, so that a failed read leaves the
    // handle with the record that it had.
    const auto fresh = record->Clone();
    if (!db || !db->store.Read(id, *fresh) || !fresh->id) return false;
    record = fresh;
    return true;
}

bool drObject_c::IsValid() const {
    const drawings::DrawingDb_c* db = drawings::owner(GetId());
    // The type must agree, too, not just the id. Find is followed without a check, here and below,
    // so owner has to answer only a drawing that has the id.
    return db && db->store.Find(GetId())->type == GetType();
}

bool drObject_c::Insert() {
    drawings::DrawingDb_c* db = drawings::state().current;
    // New objects go into the current drawing alone. From here on the record has its id, which the
    // steps below need.
    if (!db || !db->Insert(*record)) return false;
    if (auto* plugin = db->store.Get<drPlugin_s>(drawings::currentPlugin())) {  // it is making this
        // The list grows in a copy that is then handed to Update, so that the store takes the
        // change as its own. Deleting the plug-in object later takes these children along.
        drPlugin_s owner = *plugin;
        owner.children.push_back(GetId());
        db->store.Update(owner);
    }
    if (GetType() == GR_O_TEXT) {
        drawings::tieLevel(GetId());
        drawings::tieNote(GetId());
    }
    if (GetType() == GR_O_GRAPHIC_OBJECT) drawings::tieShape(GetId());
    // Comes after the ties, so that who hears of the new object finds them made.
    drawings::all().PostEvent(drawings::all().GetUpdateCode(GetType()), 0, GetId(), GetViewId(), GetType());
    return true;
}

namespace {

// Who moves a mark keeps it there. Others go where they may stand from now on.
void followPlaces(const drObject_c& before, drObject_c& now) {
    const auto* was = dynamic_cast<const grclaPlaceableAlongGeometry_c*>(&before);
    const auto* mark = dynamic_cast<const grclaPlaceableAlongGeometry_c*>(&now);
    Vector_c from, to;
    // No place to compare: one of them is no placeable mark, or has no position.
    if (!was || !mark || !was->GetPosition(from) || !mark->GetPosition(to)) return;
    // A new position counts as set by hand, even if the placing attributes were changed in the
    // same step; the mark is not placed anew then.
    if (!(from == to)) return drawings::keepHandPlace(now.GetId(), true);
    // The position is the same here. Only other placing attributes are a reason to look for a new
    // place, and neither a fixed mark nor one that was placed by hand is touched for them.
    const bool mayStandElsewhere = !(was->GetPlacingAttributes().Record() == mark->GetPlacingAttributes().Record());
    if (!mayStandElsewhere || mark->IsFixed() || drawings::hasHandPlace(now.GetId())) return;
    drawings::placeAnew({now.GetId()}, now.GetViewId());
    // The mark was placed anew in the drawing, after this handle had written its record. Without
    // taking over the stored one, the next Modify would write the old place back.
    now.Record().Assign(drawings::all().GetObjectById(now.GetId())->Record());
}

}  // namespace

bool drObject_c::Modify() {
    const bool isMark = GetType() == GR_O_MARK || GetType() == GR_O_WELD;
    // Read before WriteRecord replaces it: followPlaces has to compare the old position and
    // placing attributes with the new ones. The same goes for the old area of a detail mark below.
    // If nothing could be read, the step that needs it is left out.
    const std::unique_ptr<drObject_c> mark = isMark ? drawings::all().GetObjectById(GetId()) : nullptr;
    drDetailMark_s before;
    const bool isDetail = GetType() == GR_O_DETAIL_MARK && drawings::all().ReadRecord(GetId(), before);
    // An unchanged record answers true as well, so the steps below run for it, too. False means
    // that no open drawing has the object, that its drawing is read-only, or that the store
    // refused the record.
    if (!drawings::all().WriteRecord(*record)) return false;
    if (isDetail) drawings::showMarkedArea(before, static_cast<const drDetailMark_s&>(*record));
    if (GetType() == GR_O_TEXT) {
        drawings::tieLevel(GetId());
        drawings::tieNote(GetId());
    }
    // The handle may belong to a drawing that is open but not current; its shapes are not tied
    // here.
    if (GetType() == GR_O_GRAPHIC_OBJECT && drawings::owner(GetId()) == drawings::state().current) drawings::tieShape(GetId());
    if (mark) followPlaces(*mark, *this);
    return true;
}

bool drObject_c::Delete() { return drawings::all().DeleteObjectById(GetId()); }

// From a record to its class ------------------------------------------------------------------------------------------------------------

namespace drawings {

namespace {

template <class T>
std::unique_ptr<drObject_c> make(const std::shared_ptr<Record_s>& record) {
    auto object = std::make_unique<T>();
    // The handle gets the contents in a record of its own, so changes to it don't reach the
    // drawing before Modify.
    object->Record().Assign(*record);
    // Graphics that show a foreign object keep it in a second record that refers to them. It is
    // fetched here, as the graphic's own record doesn't hold it; if there is none, the handle
    // stays without.
    if constexpr (std::is_base_of_v<drForeignGraphic_c, T>) {
        drForeignObject_s inside;
        if (all().GetForeignObject(record->id, inside)) object->SetForeignObject(inside);
    }
    return object;
}

class SheetObject_c : public drRecordObject_c<SheetObject_c, drSheet_s> {  // callers have drSheet_c
public:
    SheetObject_c() = default;
};

using Maker_t = std::unique_ptr<drObject_c> (*)(const std::shared_ptr<Record_s>&);

// Answers the function that makes the right handle, or null for a record that has no class.
// Structs that serve several classes are told apart first, by their own kind, category or shape;
// for the others the type code is enough. A new class needs its line here, else GetObjectById
// can't answer it.
Maker_t makerOf(const Record_s& record) {
    const auto part = [](int kind) -> Maker_t {
        switch (kind) {
            case GR_K_JOINT: return make<grclaJoint_c>;
            case GR_K_BOLT: return make<grclaBolt_c>;
            case GR_K_WELD: return make<grclaWeld_c>;
            case GR_K_REBAR: return make<drRebar_c>;
            case GR_K_REFERENCE: return make<grclaReferenceModel_c>;
            case GR_K_SURFACING: return make<grclaSurfacing_c>;
            case GR_K_CHAMFER: return make<grclaChamfer_c>;
            case GR_K_POUR_BREAK:
            case GR_K_POUR: return make<grclaPourBreak_c>;
            // Kinds that are not listed become plain parts, not null.
            default: return make<grclaPart_c>;
        }
    };
    const auto text = [](const drText_s& t) -> Maker_t {
        switch (t.category) {
            case GR_T_REVISION_MARK: return make<grclaRevisionMark_c>;
            case GR_T_SYMBOL: return make<grclaSymbol_c>;
            // A note that knows a model object is a mark of it, one without is just text.
            case GR_T_NOTE: return t.model ? make<grclaTextMark_c> : make<grclaText_c>;
            default: return make<grclaText_c>;
        }
    };
    const auto dimension = [](const drDimension_s& d) -> Maker_t {
        switch (d.main_type) {
            case 3: return make<drAngleDimension_c>;
            case 4: return make<drRadiusDimension_c>;
            case 5: return d.radial ? make<drCurvedDimensionRadial_c> : make<drCurvedDimensionOrthogonal_c>;
            // Only 3, 4 and 5 are singled out; main types 1 and 2, for example, both end here.
            default: return make<drStraightDimension_c>;
        }
    };
    const auto set = [](const drDimensionSet_s& s) -> Maker_t {
        // A set doesn't know its own kind, so the first member that can be read as a dimension
        // decides for all. With members 31 (gone) and 32 (main type 4), 32 makes it a set of
        // radius dimensions. An empty set counts as type 1 and becomes a straight one, so case 5
        // is reached only with a member at hand.
        const drDimension_s* first = nullptr;
        for (const int member : s.members)
            if (const DrawingDb_c* db = owner(member); db && !first) first = db->store.Get<drDimension_s>(member);
        switch (first ? first->main_type : 1) {
            case 3: return make<grclaAngleDimensionSet_c>;
            case 4: return make<grclaRadiusDimensionSet_c>;
            case 5: return first->radial ? make<grclaCurvedDimensionSetRadial_c> : make<grclaCurvedDimensionSetOrthogonal_c>;
            default: return make<grclaStraightDimensionSet_c>;
        }
    };
    const auto graphic = [](int shape) -> Maker_t {
        switch (shape) {
            case GR_S_LINE: return make<drLine_c>;
            case GR_S_CIRCLE: return make<grclaCircle_c>;
            case GR_S_RECTANGLE: return make<drRectangle_c>;
            case GR_S_POLYGON: return make<drPolygon_c>;
            case GR_S_POLYLINE: return make<drPolyline_c>;
            case GR_S_ARC: return make<grclaArc_c>;
            case GR_S_LINK: return make<grclaLink_c>;
            case GR_S_TEXT_FILE: return make<grclaTextFile_c>;
            case GR_S_DWG: return make<grclaEmbeddedObject_c>;
            case GR_S_DRAWING_LINK: return make<grclaDrawingLink_c>;
            case GR_S_CLOUD: return make<grclaCloud_c>;
            // Unlike an unknown part, an unknown shape gives no handle at all.
            default: return nullptr;
        }
    };
    if (const auto* p = dynamic_cast<const drPart_s*>(&record)) return part(p->kind);
    if (const auto* t = dynamic_cast<const drText_s*>(&record)) return text(*t);
    if (const auto* d = dynamic_cast<const drDimension_s*>(&record)) return dimension(*d);
    if (const auto* s = dynamic_cast<const drDimensionSet_s*>(&record)) return set(*s);
    if (const auto* g = dynamic_cast<const drGraphic_s*>(&record)) return graphic(g->shape);
    switch (record.type) {
        case GR_O_MARK: return make<grclaMark_c>;
        case GR_O_WELD: return make<grclaWeldMark_c>;
        case GR_O_LEADERLINE: return make<drLeaderLine_c>;
        case GR_O_DRAWING_VIEWS: return make<grclaView_c>;
        case GR_O_DRAWING: return make<drDrawing_c>;
        case GR_O_SHEET: return make<SheetObject_c>;
        case GR_O_SECTION_MARK: return make<grclaSectionMark_c>;
        case GR_O_DETAIL_MARK: return make<grclaDetailMark_c>;
        case GR_O_GRID: return make<grclaGrid_c>;
        case GR_O_GRID_LINE: return make<grclaGridLine_c>;
        case GR_O_DIMENSION_LINK: return make<grclaDimensionLink_c>;
        case GR_O_VIEW_FILTER: return make<grclaFilter_c>;
        case GR_O_PLUGIN: return make<grclaPlugin_c>;
        default: return nullptr;
    }
}

std::shared_ptr<Record_s> recordOf(int id) {  // a copy in its own struct
    DrawingDb_c* db = owner(id);
    if (!db) return nullptr;
    // Read fills a struct that must exist before, so the stored type code makes it first. Null if
    // the type has no struct or the read fails.
    const auto record = model::store::MakeRecord(db->store.Find(id)->type);
    return record && db->store.Read(id, *record) ? record : nullptr;
}

template <class T>
std::unique_ptr<T> get(int id, int view) {
    // Id 0 asks for a new object. It is in no drawing until it is inserted, and only here does the
    // view matter: a stored object keeps its own.
    if (id == 0) {
        auto fresh = std::make_unique<T>();
        if (view) fresh->SetView(view);
        return fresh;
    }
    std::unique_ptr<drObject_c> stored = all().GetObjectById(id);
    // Ownership passes on only if the class fits. Otherwise stored keeps the object and frees it,
    // and the caller gets null: asking for a mark with the id of a text answers nothing, not a
    // wrong handle.
    T* wanted = dynamic_cast<T*>(stored.get());
    if (wanted) stored.release();
    return std::unique_ptr<T>(wanted);
}

}  // namespace

int& currentPlugin() {
    // One for the whole program. It is handed out by reference, so that SetCurrentPluginObject can
    // exchange it while Insert reads it.
    static int plugin = 0;
    return plugin;
}

std::unique_ptr<drObject_c> DrawingObjects_i::GetObjectById(int id, int view) {
    // Without an id there is no type to go by; a new text is what callers get.
    if (id == 0) return get<grclaText_c>(0, view);
    const std::shared_ptr<Record_s> record = recordOf(id);
    const Maker_t maker = record ? makerOf(*record) : nullptr;
    return maker ? maker(record) : nullptr;
}

// Three ways, in this order: the id of the view, the world that it shows, or neither, which makes
// a new view. The attribute file counts for the new one only.
std::unique_ptr<grclaView_c> DrawingObjects_i::GetViewObject(int viewId, int view, const char* attributeFile) {
    if (viewId) return get<grclaView_c>(viewId, 0);
    if (view) {
        const int id = GetIdentifierOfWorld(view);
        return id ? get<grclaView_c>(id, 0) : nullptr;
    }
    auto fresh = std::make_unique<grclaView_c>();
    if (attributeFile && *attributeFile) callbacks().ApplyViewAttributeFile(attributeFile, *fresh);
    return fresh;
}

// Each getter answers a new object for id 0, and null if the object is gone or of another class.
#define GET(Class, Name) \
    std::unique_ptr<Class> DrawingObjects_i::Get##Name(int id, int view) { return get<Class>(id, view); }
GET(grclaText_c, Text)
GET(grclaMark_c, Mark)
GET(grclaWeldMark_c, WeldMark)
GET(grclaWeld_c, WeldObject)
GET(grclaSymbol_c, Symbol)
GET(grclaPart_c, Part)
GET(drRebar_c, Rebar)
GET(grclaGrid_c, Grid)
GET(grclaGridLine_c, GridLine)
GET(grclaDetailMark_c, DetailMark)
GET(grclaSectionMark_c, SectionMark)
GET(drStraightDimension_c, StraightDimension)
GET(grclaStraightDimensionSet_c, StraightDimensionSet)
GET(drLine_c, Line)
GET(grclaArc_c, Arc)
GET(grclaCircle_c, Circle)
GET(drRectangle_c, Rectangle)
GET(drPolygon_c, Polygon)
GET(drPolyline_c, Polyline)
GET(grclaCloud_c, Cloud)
#undef GET

namespace {

template <class Base, class Fresh>
std::unique_ptr<Base> getAny(int id, int view) {  // Base has several classes
    // Base can't say which of its classes a new object should have, so Fresh does. A stored object
    // may be of any class under Base.
    if (id == 0) return get<Fresh>(0, view);
    std::unique_ptr<drObject_c> stored = all().GetObjectById(id);
    Base* wanted = dynamic_cast<Base*>(stored.get());
    if (wanted) stored.release();
    return std::unique_ptr<Base>(wanted);
}

}  // namespace

std::unique_ptr<drDimensionBase_c> DrawingObjects_i::GetDimension(int id, int view) {
    return getAny<drDimensionBase_c, drStraightDimension_c>(id, view);
}
std::unique_ptr<grclaDimensionSetBase_c> DrawingObjects_i::GetDimensionSet(int id, int view) {
    return getAny<grclaDimensionSetBase_c, grclaStraightDimensionSet_c>(id, view);
}

std::unique_ptr<grclaPlugin_c> DrawingObjects_i::GetPlugin(int id, int view, std::vector<grclaPluginInput_c>* inputs) {
    auto plugin = get<grclaPlugin_c>(id, view);
    if (!plugin || !inputs) return plugin;
    // The inputs go in opposite directions. Of a stored plug-in object they are added to the
    // caller's list, behind what it holds already; a new one takes its inputs from that list.
    if (id)
        for (const drPluginInput_s& input : plugin->Fields().inputs) inputs->emplace_back(input);
    else
        for (const grclaPluginInput_c& input : *inputs) plugin->AddInput(input);
    return plugin;
}

std::unique_ptr<drDrawing_c> DrawingObjects_i::GetDrawing(int id, int) {
    auto drawing = std::make_unique<drDrawing_c>();
    // -1 asks for an empty handle with no drawing behind it, 0 for the current drawing.
    if (id == -1) return drawing;
    const auto properties = [&](const DrawingDb_c& db) { return drawing->Fields().Assign(db.Properties()); };
    // Open drawings answer from memory first, so a file is read only for one that isn't open.
    for (const auto& db : state().open)
        if (id ? db->drawing == id : db.get() == state().current) {
            properties(*db);
            return drawing;
        }
    db_drawing_c_tag entry;
    if (id == 0 || !all().ReadDrawingEntry(id, entry)) return nullptr;
    // This store lasts no longer than the call. It is loaded just to carry the properties over
    // into the handle, and doesn't become one of the open drawings.
    DrawingDb_c stored(entry.key, id, OPEN_READ_ONLY);
    if (!stored.store.Load(drawingsFolder() + entry.file)) return nullptr;
    properties(stored);
    return drawing;
}

// Questions ---------------------------------------------------------------------------------------------------------------------------

Ids_t DrawingObjects_i::GetObjectIds(int type) { return state().current ? state().current->store.Ids(type) : Ids_t(); }

// Without a current drawing the list is empty, which callers can't tell from a view with nothing
// in it.
Ids_t DrawingObjects_i::GetObjectIds(int type, int view) { return state().current ? state().current->IdsIn(view, type) : Ids_t(); }

int DrawingObjects_i::GetObjectType(int id) {
    const DrawingDb_c* db = owner(id);
    return db ? db->store.Find(id)->type : 0;
}

int DrawingObjects_i::GetViewOfObject(int id, int, int) {
    const DrawingDb_c* db = owner(id);
    if (!db) return 0;
    const Record_s& record = *db->store.Find(id)->record;
    // Leader lines and foreign objects have no view field. They stand where their owner stands, so
    // the question goes on to it: a leader line of mark 40 answers the view of 40.
    if (const auto* leader = dynamic_cast<const drLeaderLine_s*>(&record)) return GetViewOfObject(leader->owner);
    if (const auto* foreign = dynamic_cast<const drForeignObject_s*>(&record)) return GetViewOfObject(foreign->graphic);
    return viewOf(record);
}

bool DrawingObjects_i::IsValidObject(int id) { return owner(id); }

int DrawingObjects_i::GetModelObject(int id, int) {
    const DrawingDb_c* db = owner(id);
    // An id that no open drawing has is taken for one of the model and comes back as it is, if the
    // model knows it. Callers may thus pass either sort of id; drawings are asked first.
    if (!db) return model().Find(id) ? id : 0;
    const Record_s& record = *db->store.Find(id)->record;
    if (const auto* part = dynamic_cast<const drPart_s*>(&record)) return part->model;
    if (const auto* mark = dynamic_cast<const drMark_s*>(&record)) return mark->model;
    if (const auto* text = dynamic_cast<const drText_s*>(&record)) return text->model;
    // A weld mark calls its model object weld, while the other structs here call theirs model.
    if (const auto* weld = dynamic_cast<const drWeldMark_s*>(&record)) return weld->weld;
    if (const auto* grid = dynamic_cast<const drGrid_s*>(&record)) return grid->model;
    return 0;
}

int DrawingObjects_i::GetModelObjectKind(int id) {
    if (const DrawingDb_c* db = owner(id)) {
        const auto* part = db->store.Get<drPart_s>(id);
        // Parts hold the kind themselves. For a mark, text or grid the same question is put again
        // with its model object, which then ends at the model's row below.
        return part ? part->kind : GetModelObjectKind(GetModelObject(id));
    }
    const model::store::Object_s* row = model().Find(id);
    if (!row) return 0;
    switch (row->type) {
        case DB_FOREIGN_OBJECT:
        case DB_REFERENCE_MODEL:
        case DB_REFERENCE_MODEL_OBJECT:
        case DB_EXTERNAL_OBJECT: return GR_K_REFERENCE;
        case DB_MACRO:
        case DB_COMPONENT: return GR_K_JOINT;
        default: return row->type;  // the kinds are type codes of the model
    }
}

int DrawingObjects_i::GetDrawingObjectOf(int modelObject, int view) {
    return state().current ? state().current->Shown(modelObject, view) : 0;
}

// What is asked depends on the code: DB_DRAWING gives the object of a drawing's entry and needs no
// model library, 45 the assembly of the object, 129 the objects of that assembly. Other codes go
// on to the library unchanged.
Ids_t DrawingObjects_i::GetModelRelations(int object, int code) {
    const auto* entry = model().Get<db_drawing_c_tag>(object);
    if (code == DB_DRAWING) return entry && entry->object ? Ids_t{entry->object} : Ids_t();
    if (!state().modelLibrary) return {};
    const int assembly = state().modelLibrary->GetAssemblyOf(object);
    if (code == 45) return assembly ? Ids_t{assembly} : Ids_t();
    if (code == 129) return state().modelLibrary->GetAssemblyService()->GetAssemblyObjects(assembly);
    return state().modelLibrary->GetRelated(object, code);
}

int DrawingObjects_i::GetOwner(int leaderLine) {
    const DrawingDb_c* db = owner(leaderLine);
    const auto* line = db ? db->store.Get<drLeaderLine_s>(leaderLine) : nullptr;
    return line ? line->owner : 0;
}

int DrawingObjects_i::GetDimensionSetOf(int dimension) {
    const DrawingDb_c* db = owner(dimension);
    const auto* found = db ? db->store.Get<drDimension_s>(dimension) : nullptr;
    return found ? found->set : 0;
}

Ids_t DrawingObjects_i::GetMembers(int set) {
    const DrawingDb_c* db = owner(set);
    const auto* found = db ? db->store.Get<drDimensionSet_s>(set) : nullptr;
    return found ? found->members : Ids_t();
}

int DrawingObjects_i::GetAssociatedObject(int id) {
    const DrawingDb_c* db = owner(id);
    if (!db) return 0;
    if (const auto* text = db->store.Get<drText_s>(id)) return text->associated;
    if (const auto* mark = db->store.Get<drMark_s>(id)) return mark->part;
    return 0;
}

Ids_t DrawingObjects_i::GetRelatedObjects(int id) {
    const DrawingDb_c* db = owner(id);
    if (!db) return {};
    // Finds only records that refer to the drawing object itself. Dimensions and texts may refer
    // to the model object instead, so for a part they are searched one by one, and only in its own
    // view, as the same model object may be shown in others.
    Ids_t related = db->store.Referrers(id);
    if (const auto* part = db->store.Get<drPart_s>(id)) {  // dimensions and notes know the model object
        for (const int dimension : db->store.Ids(GR_O_DIMENSION))
            if (const auto* d = db->store.Get<drDimension_s>(dimension);
                d && d->view == part->view && std::ranges::find(d->objects, part->model) != d->objects.end())
                related.push_back(dimension);
        for (const int text : db->store.Ids(GR_O_TEXT))
            if (const auto* t = db->store.Get<drText_s>(text); t && t->view == part->view && t->model == part->model)
                related.push_back(text);
    }
    std::ranges::sort(related);
    // An object may have been found both ways. Equal ids must be neighbours for unique, hence the
    // sorting before: 7, 5, 7 becomes 5, 7, 7 and then 5, 7.
    related.erase(std::ranges::unique(related).begin(), related.end());
    return related;
}

// Records -----------------------------------------------------------------------------------------------------------------------------

bool DrawingObjects_i::ReadRecord(int id, Record_s& record) {
    const DrawingDb_c* db = owner(id);
    return db && db->store.Read(id, record);
}

bool DrawingObjects_i::WriteRecord(const Record_s& record) {
    DrawingDb_c* db = owner(record.id);
    if (!db || db->mode == OPEN_READ_ONLY) return false;
    const uint64_t before = db->store.Revision();
    if (!db->store.Update(record)) return false;
    // Nobody needs to hear of a write that changed nothing, but it is a success all the same. The
    // revision has to be taken before Update for this.
    if (db->store.Revision() == before) return true;                                      // as it was
    const bool quiet = record.type == GR_O_DRAWING_VIEWS || record.type == GR_O_DRAWING;  // writers post what these need themselves
    all().PostEvent(quiet ? static_cast<int>(GR_E_PROPERTIES) : all().GetUpdateCode(record.type), 0, record.id, viewOf(record),
                    record.type);
    return true;
}

// Looks in the current drawing only, as GetDrawingObjectOf does. The caller's record is filled
// with how that view shows the model object.
bool DrawingObjects_i::ReadPartRecord(int modelObject, int view, drPart_s& part) {
    return ReadRecord(GetDrawingObjectOf(modelObject, view), part);
}

namespace {

int foreignOf(int graphic) {
    const DrawingDb_c* db = owner(graphic);
    const Ids_t children = db ? db->store.Referrers(graphic, GR_O_FOREIGN_OBJECT) : Ids_t();
    // One foreign object for each graphic is reckoned with; of several, the first answers.
    return children.empty() ? 0 : children.front();
}

}  // namespace

bool DrawingObjects_i::GetForeignObject(int graphic, drForeignObject_s& object) {
    const int id = foreignOf(graphic);
    if (!id || !ReadRecord(id, object)) return false;
    followDrawing(*owner(id), object);
    return true;
}

bool DrawingObjects_i::SetForeignObject(int graphic, const drForeignObject_s& object) {
    DrawingDb_c* db = owner(graphic);
    if (!db) return false;
    drForeignObject_s written = object;
    // The caller's graphic and id are replaced, so a foreign object that was read from one graphic
    // can be given to another. The id decides what follows: the one that the graphic has already
    // is updated, and 0 leads to an insert.
    written.graphic = graphic;
    written.id = foreignOf(graphic);
    const bool done = written.id ? db->store.Update(written) : db->Insert(written) != 0;
    if (done) tieToDrawing(*db, written);
    // The event names the graphic, not the foreign object, which has no view of its own.
    if (done) all().PostEvent(GR_E_REBUILD, 0, graphic, GetViewOfObject(graphic), GR_O_GRAPHIC_OBJECT);
    return done;
}

// Walking -----------------------------------------------------------------------------------------------------------------------------

namespace {

// A walk goes through a list of ids made when it was opened. What is inserted later doesn't turn
// up in it, and what is deleted meanwhile is passed over.
struct Walk_s {
    Ids_t ids;
    size_t next = 0;
};
std::map<int, Walk_s> walks;
// Raised before use, so the first cursor is 1. Numbers of closed walks are not given out again,
// and an old cursor thus doesn't run on in somebody else's walk.
int lastWalk = 0;

// Decides what a walk over GR_O_SELECTABLE meets. Leader lines, sheets and the drawing record
// itself, for example, are not among them.
bool isSelectable(int type) {
    switch (type) {
        case GR_O_DRAWING_PART:
        case GR_O_DRAWING_PART_WELD:
        case GR_O_MARK:
        case GR_O_TEXT:
        case GR_O_GRID_LINE:
        case GR_O_GRID:
        case GR_O_GRAPHIC_OBJECT:
        case GR_O_WELD:
        case GR_O_DIMENSION:
        case GR_O_DIM_SET:
        case GR_O_SECTION_MARK:
        case GR_O_DETAIL_MARK:
        case GR_O_DRAWING_VIEWS:
        case GR_O_PLUGIN: return true;
        default: return false;
    }
}

bool matches(const Record_s& record, std::string_view index, int key) {
    if (index == "gr_dim_set_idx") {
        const auto* dimension = dynamic_cast<const drDimension_s*>(&record);
        return dimension && dimension->set == key;
    }
    if (index == "gr_grid_line_father_id") {
        const auto* line = dynamic_cast<const drGridLine_s*>(&record);
        return line && line->grid == key;
    }
    if (index == "gr_filter_id_idx") {
        const auto* filter = dynamic_cast<const drViewFilter_s*>(&record);
        return filter && filter->owner == key;
    }
    // Any other index name means the view; a record without one answers 0 and so matches key 0.
    return viewOf(record) == key;
}

}  // namespace

int DrawingObjects_i::OpenObjectIterator(int type, const char* index, int key) {
    Walk_s walk;
    if (const DrawingDb_c* db = state().current) {
        // Both collective types ask the store for type 0, which stands for all; for
        // GR_O_SELECTABLE the list is thinned out right after. Without an index, key has no
        // effect.
        walk.ids = db->store.Ids(type == GR_O_SELECTABLE || type == GR_O_OBJECT_TYPES ? 0 : type);
        std::erase_if(walk.ids, [&](int id) {
            const model::store::Object_s& row = *db->store.Find(id);
            return (type == GR_O_SELECTABLE && !isSelectable(row.type)) || (index && !matches(*row.record, index, key));
        });
    }
    // A cursor is given even without a current drawing; its walk is just empty. The entry stays
    // until CloseObjectIterator, also when the walk has come to its end.
    walks[++lastWalk] = std::move(walk);
    return lastWalk;
}

bool DrawingObjects_i::NextRecord(int cursor, Record_s& record) {
    const auto walk = walks.find(cursor);
    if (walk == walks.end()) return false;
    // The position moves on before the read, so an object that can't be read any more is skipped
    // once and doesn't hold up the walk.
    while (walk->second.next < walk->second.ids.size())
        if (ReadRecord(walk->second.ids[walk->second.next++], record)) return true;
    return false;
}

bool DrawingObjects_i::NextObject(int cursor, int& id, int& type) {
    const auto walk = walks.find(cursor);
    if (walk == walks.end()) return false;
    while (walk->second.next < walk->second.ids.size()) {
        id = walk->second.ids[walk->second.next++];
        // Type 0 means that the object is gone by now. If the last ones are gone, the answer is
        // false, but id and type have been overwritten.
        type = GetObjectType(id);
        if (type) return true;
    }
    return false;
}

void DrawingObjects_i::CloseObjectIterator(int cursor) { walks.erase(cursor); }

// Visits parts of the type GR_O_DRAWING_PART only, not GR_O_DRAWING_PART_WELD. Each one is looked
// up when its turn comes, so a visit that deletes a later part does no harm to the loop.
void eachPartRecord(const std::function<void(const drPart_s&)>& visit) {
    const DrawingDb_c* db = state().current;
    for (const int id : db ? db->store.Ids(GR_O_DRAWING_PART) : Ids_t())
        if (const auto* part = db->store.Get<drPart_s>(id)) visit(*part);
}

// Plug-in objects -----------------------------------------------------------------------------------------------------------------------

bool DrawingObjects_i::GetPluginRecord(int id, drPlugin_s& plugin) { return ReadRecord(id, plugin); }
// Answers the one before, so that callers can put it back afterwards: setting 12 answers 0, and
// setting 0 again ends it. All that is inserted between the two becomes a child of 12.
int DrawingObjects_i::SetCurrentPluginObject(int id) { return std::exchange(currentPlugin(), id); }

// Deleting ----------------------------------------------------------------------------------------------------------------------------

bool DrawingObjects_i::DeleteObjectById(int id) {
    DrawingDb_c* db = owner(id);
    if (!db || db->mode == OPEN_READ_ONLY) return false;
    // Held here as well as in the store, since its type is still asked after Erase.
    const auto record = db->store.Find(id)->record;
    if (record->type == GR_O_PLUGIN) {
        // Has to come before the loop, while the children are still there to be counted.
        callbacks().CountPluginObjects(id);
        for (const int child : static_cast<const drPlugin_s&>(*record).children) DeleteObjectById(child);
    }
    // Members go first, each through this same method. Forgetting the last one leaves the set with
    // an empty list, which deletes the set from within.
    if (const auto* set = dynamic_cast<const drDimensionSet_s*>(record.get()))
        for (const int member : set->members) DeleteObjectById(member);
    else
        for (const int piece : {0, -1}) callbacks().UnselectObject(id, piece);  // -1 all its pieces; while it can still be asked for
    // Views take their world along; the record is the only one here that tells which it is.
    if (const auto* view = dynamic_cast<const drView_s*>(record.get())) RemoveWorld(view->world);
    // Take set 20 with members 21 and 22: deleting 22 has deleted 20 already, so Erase finds
    // nothing. That is a success, as the object is gone; it is a failure only if it can still be
    // found.
    if (!db->store.Erase(id)) return !db->store.Find(id);  // a set goes with its last member
    erasePresentation(*db, id);

    // What has no meaning without it goes, too; lists forget it.
    for (const int other : db->store.Referrers(id)) {
        const auto reader = db->store.Find(other)->record;
        // A mark goes with its part. If a mark refers to something else that is deleted, it stays
        // and just loses the reference, unless hangsOn counts its type.
        const bool dependent = hangsOn(reader->type) || reader->type == GR_O_DIMENSION_LINK ||
                               (reader->type == GR_O_MARK && record->type == GR_O_DRAWING_PART);
        if (dependent) {
            DeleteObjectById(other);
            continue;
        }
        // The references are changed in a clone that Update then takes, so the stored record isn't
        // altered behind the store's back. Deleting 7 turns each 7 in it into 0 and leaves other
        // ids as they are.
        const auto changed = reader->Clone();
        model::store::MapReferences(*changed, [id](int reference) { return reference == id ? 0 : reference; });
        const auto* set = dynamic_cast<const drDimensionSet_s*>(changed.get());
        if (set && set->members.empty())
            DeleteObjectById(other);
        else
            db->store.Update(*changed);
        if (set) all().PostEvent(GR_E_REBUILD, 0, other, set->view, GR_O_DIM_SET);  // the first of equal dimensions stands for the others
    }
    return true;
}

// Rows and texts of other owners --------------------------------------------------------------------------------------------------------

Ids_t DrawingObjects_i::GetAttachedRows(int ownerId, int table) {
    const DrawingDb_c* db = owner(ownerId);
    return db ? db->store.Referrers(ownerId, table) : Ids_t();
}

bool DrawingObjects_i::GetObjectStringProperty(int id, const char* name, std::string& text) {
    const DrawingDb_c* db = state().current;
    // Id 100 stands for the properties of the current drawing, whatever id their record has in the
    // store.
    const model::store::Object_s* row = db ? db->store.Find(id == 100 ? db->PropertiesId() : id) : nullptr;
    const model::store::Value_t* value = row ? row->Attribute(name) : nullptr;
    // A number under this name counts as not there, and text keeps what it held.
    if (!value || !std::holds_alternative<std::string>(*value)) return false;
    text = std::get<std::string>(*value);
    return true;
}

// An empty text is handed on as no value at all instead of a value that is empty.
void DrawingObjects_i::SetObjectStringProperty(int id, const char* name, const std::string& text) {
    DrawingDb_c* db = state().current;
    if (db)
        db->store.SetAttribute(id == 100 ? db->PropertiesId() : id, name,
                               text.empty() ? std::nullopt : std::optional<model::store::Value_t>(text));
}

}  // namespace drawings

std::vector<int> grdbRelation_c::GetIDsOfChildren(int id, int relation) {
    const drawings::DrawingDb_c* db = drawings::owner(id);
    std::vector<int> children = db ? db->store.Referrers(id, relation) : std::vector<int>();
    // Relation 0 asks for children of every type. Members that a set lists but that don't refer
    // back to it are added, each id once.
    if (db && (relation == 0 || relation == GR_O_DIMENSION))
        for (const int member : drawings::all().GetMembers(id))
            if (std::ranges::find(children, member) == children.end()) children.push_back(member);
    std::ranges::sort(children);
    return children;
}

std::vector<int> grdbRelation_c::GetIDsOfFathers(int id, int relation) {
    const drawings::DrawingDb_c* db = drawings::owner(id);
    if (!db) return {};
    // The other direction: what this record itself refers to. With a relation only fathers of that
    // type stay, and a reference to something that is gone has type 0 and drops out; with 0
    // nothing is left out.
    std::vector<int> fathers = model::store::ReferencesOf(*db->store.Find(id)->record);
    std::erase_if(fathers, [&](int father) { return relation && drawings::all().GetObjectType(father) != relation; });
    return fathers;
}
