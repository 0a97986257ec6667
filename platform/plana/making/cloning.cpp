// Drawings made after the pattern of others, and drawings of views from several ones.

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <optional>
#include <set>

#include "corpa/model/model.h"
#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "geometry/vector_math.h"
#include "os/path.h"
#include "os/text.h"
#include "plana/commands/helpers.h"
#include "plana/copies.h"
#include "plana/firm_options.h"
#include "plana/list.h"
#include "plana/making/cut_views.h"
#include "plana/making/equal_marks.h"
#include "plana/making/features.h"
#include "plana/making/left_places.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/roles.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/sheet.h"
#include "plana/making/single_parts.h"
#include "plana/making/tied_notes.h"
#include "plana/outdated.h"
#include "plana/view_map.h"
#include "plana/work_on.h"
#include "tables/memora.h"

using model::store::Record_s;

namespace drawings {

namespace {

// The numbers are written as digits into the note of a clone by toldHow, so they must keep their
// meaning for clones that are already stored.
enum Option_e { OPTION_IGNORE = 0, OPTION_CLONE = 1, OPTION_CREATE = 2 };
constexpr int TEMPLATE_MODEL = 2;  // DrawingCloningOptions::source

// A clone remembers what it took from its pattern, an Option_e for each of these: made anew, it takes the same.
constexpr const char* howNote = "__cloned how";
// The place in this list is the place in the note. Another order would misread the notes of
// existing clones; a longer or shorter list makes takeAsBefore pass over them, as their length no
// longer fits.
constexpr int DrawingCloningOptions::*contents[] = {
    &DrawingCloningOptions::dimensions,     &DrawingCloningOptions::texts,         &DrawingCloningOptions::levelMarks,
    &DrawingCloningOptions::symbols,        &DrawingCloningOptions::revisionMarks, &DrawingCloningOptions::drawingWelds,
    &DrawingCloningOptions::modellingWelds, &DrawingCloningOptions::otherMarks,    &DrawingCloningOptions::graphicObjects,
    &DrawingCloningOptions::textFiles,      &DrawingCloningOptions::dwgFiles,      &DrawingCloningOptions::hyperlinks};

// One digit for each content, clamped to 0 to 2 so that the length stays fixed: dimensions cloned,
// texts ignored and level marks created begin with "102".
std::string toldHow(const DrawingCloningOptions& options) {
    std::string how;
    for (const auto content : contents) how += char('0' + std::clamp<int>(options.*content, OPTION_IGNORE, OPTION_CREATE));
    return how;
}
// The options stay as the caller gave them if there is no note, if it isn't a string or if its
// length differs from the list of contents.
void takeAsBefore(int drawing, DrawingCloningOptions& options) {
    PropertyValue_t note;
    if (!all().GetModelUserProperty(drawing, howNote, note)) return;
    const std::string* how = std::get_if<std::string>(&note);
    for (size_t i = 0; how && how->size() == std::size(contents) && i < how->size(); ++i) options.*contents[i] = (*how)[i] - '0';
}

std::vector<Member_s> objectsIn(const drCoordinateSystem_s& system, int kind, int object) {
    std::vector<Member_s> objects;
    std::vector<int> ids = objectsOf(kind, object);
    // Goes over a copy, because the loop appends to ids itself.
    for (const int part : std::vector(ids))  // dimensions are tied to bolts, too
        for (const int bolts : state().modelLibrary->GetBolts(part))
            if (!std::ranges::count(ids, bolts)) ids.push_back(bolts);
    for (const int id : ids) {
        geometry::Extrema_c box;
        // An object without an extent stays in the list, with the origin as its middle.
        const Vector_c middle = extentIn(system, id, box) ? (box.min + box.max) / 2 : Vector_c();
        objects.push_back({id, model().Find(id)->type, lookOf(model().Find(id)->record.get()), middle});
    }
    return objects;
}

// Those of another model have no solids here, only the points by which they were placed.
std::vector<Member_s> objectsOfTemplate(const model::store::Store_c& store, const drCoordinateSystem_s& system, int object,
                                        const DrawingDb_c& drawing) {
    const auto* assembly = store.Get<db_assembly_s>(object);
    const int main = assembly ? assembly->mainObject : object;
    std::vector<Member_s> objects;
    for (const int id : shownObjects(drawing)) {
        // The drawing may show ids that the store of the template model doesn't hold.
        if (!store.Find(id)) continue;
        objects.push_back(memberByPoints(store, id, systemOf(system)));
        // Brings the main object to the front, whatever the order in which the drawing shows its
        // objects.
        if (id == main) std::swap(objects.front(), objects.back());
    }
    return objects;
}

// In which the object lies as those of the pattern do: a girder may have been drawn from its side or from above.
drCoordinateSystem_s systemLike(const std::vector<Member_s>& pattern, int kind, int object, const drViews_s& settings) {
    const drCoordinateSystem_s front = frontSystem(object, settings), main = mainSystem(object, settings);
    if (front == main) return main;
    // Adds up, for the pieces of the pattern, how far the nearest own object of the same type
    // lies. A type that the object lacks adds 1e6 in either system, so it doesn't sway the choice.
    // Sums of 40 for main and 900 for front choose main; equal sums keep front.
    const auto farOff = [&](const drCoordinateSystem_s& system) {
        const std::vector<Member_s> own = objectsIn(system, kind, object);
        double sum = 0;
        for (const Member_s& piece : pattern) {
            double nearest = 1e6;
            for (const Member_s& one : own)
                if (one.type == piece.type) nearest = std::min(nearest, geometry::Distance(one.middle, piece.middle));
            sum += nearest;
        }
        return sum;
    };
    return farOff(main) < farOff(front) ? main : front;
}

// Whether a record is copied. What belongs to none of the options, such as views and parts, is.
// OPTION_CREATE answers no just as OPTION_IGNORE does: new dimensions and marks are made by
// Complete, and copies would stand beside them.
bool wanted(const Record_s& record, const DrawingCloningOptions& o) {
    int option = OPTION_CLONE;
    if (const auto* text = dynamic_cast<const drText_s*>(&record)) {
        // Indexed by the category of the text. Both ends hold o.texts, so a category out of range
        // counts as plain text: 7 is clamped to 4.
        const int options[] = {o.texts, o.levelMarks, o.revisionMarks, o.symbols, o.texts};
        option = options[std::clamp(text->category, 0, 4)];
    } else if (const auto* weld = dynamic_cast<const drWeldMark_s*>(&record)) {
        // A mark that refers to a weld of the model follows another option than one drawn by hand.
        option = weld->weld ? o.modellingWelds : o.drawingWelds;
    } else if (const auto* graphic = dynamic_cast<const drGraphic_s*>(&record)) {
        option = graphic->shape == GR_S_TEXT_FILE ? o.textFiles
                 : graphic->shape == GR_S_DWG     ? o.dwgFiles
                 : graphic->shape == GR_S_LINK    ? o.hyperlinks
                                                  : o.graphicObjects;
    } else if (record.type == GR_O_MARK) {
        option = o.otherMarks;
    } else if (record.type == GR_O_DIMENSION || record.type == GR_O_DIM_SET) {
        option = o.dimensions;
    }
    return option == OPTION_CLONE;
}

// Left out here because Make brings these over itself: it updates the records of drawing and sheet
// that the new drawing already has, and passes texts through shareText.
bool isContent(int type) { return type != GR_O_DRAWING && type != GR_O_SHEET && type != drStoredText_s().type; }

// What the pattern shows, for other objects. Answers what had no counterpart.
std::vector<int> cloneContent(Copies_c& copies, DrawingDb_c& from, DrawingDb_c& to, const std::map<int, int>& roles,
                              const geoTransformation_t& was, const geoTransformation_t& is) {
    std::set<int> lost;
    // Puts the counterpart in place of the object, or 0 if there is none. The checks further down
    // recognise by this 0 what was lost. An id that was 0 before isn't reported.
    const auto role = [&](int32_t& object) {
        if (!object) return;
        const auto found = roles.find(object);
        if (found == roles.end()) lost.insert(object);
        object = found == roles.end() ? 0 : found->second;
    };
    // Keeps the place relative to the object. With parallel axes, a point at x 1200 of an object
    // whose origin is at 1000 lies 200 from it, and comes to 5200 for one at 5000.
    const auto place = [&](Vector_c& p) { p = geometry::TransformPoint(is.toGlobal, geometry::TransformPoint(was.toLocal, p)); };

    for (const int id : from.store.Ids())
        if (!hangsOn(from.store.Find(id)->type)) copies.Add(id);
    std::vector<int> orphans;
    copies.Insert([&](Record_s& record) {
        visitModelObjects(record, role);
        if (auto* view = dynamic_cast<drView_s*>(&record)) {
            // Origin and axis points are all three places in the model, so they go through the
            // same change; that moves and turns the system together with the object.
            for (drCoordinateSystem_s* system : {&view->system, &view->display_system}) {
                place(system->origin);
                place(system->xPoint);
                place(system->yPoint);
            }
        } else if (auto* mark = dynamic_cast<drMark_s*>(&record)) {
            mark->shown.clear();
        } else if (auto* dimension = dynamic_cast<drDimension_s*>(&record)) {
            dimension->clouds.clear();
        }
    });
    // Unlike role, this changes nothing and reports nothing as lost.
    const auto roleOf = [&roles](int object) { return roles.contains(object) ? roles.at(object) : 0; };
    for (const auto& [original, copy] : copies.All()) {
        passNotes(to.store, copy, roleOf);
        drWeldMark_s weld;  // one of several equal ones may be there
        // The mark's own weld has no counterpart, but an equal one may: of 7, 8 and 9 the mark
        // takes 7 and keeps 8 and 9 as its equals. This has to come before the search for orphans,
        // which would delete the mark for its lost weld.
        std::vector<int> others = to.store.Read(copy, weld) && !weld.weld ? equalWelds(copy) : std::vector<int>();
        if (others.empty()) continue;
        weld.weld = others.front();
        others.erase(others.begin());
        to.store.Update(weld);
        setEqualWelds(copy, others);
    }
    for (const int view : all().GetViews()) leaveMerged(to.ViewById(view)->world, [](int object) { return !object; });
    // A set of points, so that one with the same word in two neighbouring dimensions counts once.
    std::map<int, std::set<std::pair<int, int>>> broken;  // sets of dimensions, and what they have lost
    for (const auto& [original, copy] : copies.All()) {
        if (!to.store.Find(copy)) continue;  // a leader line to what is missing
        const Record_s& record = *to.store.Find(copy)->record;
        const auto* part = dynamic_cast<const drPart_s*>(&record);
        const auto* mark = dynamic_cast<const drMark_s*>(&record);
        const auto* dimension = dynamic_cast<const drDimension_s*>(&record);
        const auto* before = dimension ? from.store.Get<drDimension_s>(original) : nullptr;
        const auto *weld = dynamic_cast<const drWeldMark_s*>(&record), *weldBefore = from.store.Get<drWeldMark_s>(original);
        const bool lostWeld = weld && weldBefore && weldBefore->weld && !weld->weld;  // else it would be one drawn by hand
        const auto *note = dynamic_cast<const drText_s*>(&record), *noteBefore = from.store.Get<drText_s>(original);
        const bool lostNoted = note && noteBefore && note->content && noteBefore->model && !note->model;
        // Compares the number of zeros, since a point may have been without an object in the
        // pattern already. Objects 12, 0, 15 that became 31, 0, 0 have lost one; 31, 0, 33 have
        // lost none.
        const bool lostPoint = before && std::ranges::count(before->objects, 0) != std::ranges::count(dimension->objects, 0);
        for (size_t i = 0; lostPoint && i < std::min(dimension->objects.size(), dimension->bases.size()); ++i)
            if (!dimension->objects[i] && before->objects[i]) {
                broken[dimension->set].insert({0, dimension->bases[i].word});
                // Told while the dimension still exists; it may be deleted below.
                noteLostPoint(all().GetIdentifierOfWorld(dimension->view), *dimension, i);
            }
        const auto *view = dynamic_cast<const drView_s*>(&record), *viewBefore = from.store.Get<drView_s>(original);
        const bool lostObject = view && viewBefore && viewBefore->part_id && !view->part_id;
        // Deleting waits until the loop is over: records are still being read here, and mendChain
        // may yet save the dimensions of a chain.
        if (lostObject || (part && !part->model) || (mark && !mark->model) || lostWeld || lostNoted || lostPoint) orphans.push_back(copy);
    }
    // A chain that could be mended keeps its dimensions, so they are struck from the orphans
    // before these are deleted.
    for (const auto& [set, points] : broken)
        if (mendChain(set, points)) std::erase_if(orphans, [id = set](int copy) { return all().GetDimensionSetOf(copy) == id; });
    for (const int id : orphans) all().DeleteObjectById(id);
    // Some copies have been deleted by now, so each is looked up before its original is read.
    for (const auto& [original, copy] : copies.All()) {
        const auto* text = to.store.Find(copy) ? from.store.Get<drText_s>(original) : nullptr;
        const drView_s* before = text ? from.View(text->view) : nullptr;
        if (text && text->category != GR_T_LEVEL_MARK)
            passTie(copy, roleOf);
        else if (before && from.drawing)  // templates have no solids here
            passLevel(copy, *text, *before);
    }
    // In ascending order, each object once however many records refer to it.
    return {lost.begin(), lost.end()};
}

// The objects of the model that have a mark, with those merged into one and the equal welds that
// share one. Make asks before and after followModel, and the difference is what has lost its mark.
std::set<int> whatIsMarked() {
    const Store_c& store = state().current->store;
    std::set<int> marked;
    for (const int id : all().GetObjectIds(GR_O_MARK))
        if (const auto* mark = store.Get<drMark_s>(id)) {
            marked.insert(mark->model);
            marked.insert(mark->merged.begin(), mark->merged.end());
        }
    for (const int id : all().GetObjectIds(GR_O_WELD)) {
        marked.insert(all().GetModelObject(id));
        for (const int weld : equalWelds(id)) marked.insert(weld);
    }
    return marked;
}

// What is in the first but not in the second: 1, 2, 5 without 2, 3 leaves 1, 5. Both must be
// sorted alike, as std::set is.
template <class Set>
Set without(const Set& all, const Set& some) {
    Set rest;
    std::ranges::set_difference(all, some, std::inserter(rest, rest.end()));
    return rest;
}

// The drawing that is cloned, open for the length of a scope.
class Pattern_c {
public:
    // A drawing of this model is opened through WorkOn_c and becomes the current one; one of a
    // template model is loaded into a database of its own and the current one stays. Whatever
    // fails on the way leaves content null, and Make gives up on that.
    Pattern_c(int drawing, bool isTemplate) {
        if (!isTemplate) {
            work.emplace(drawing);
            if (*work && all().ReadDrawingEntry(drawing, entry)) content = state().current;
            return;
        }
        // Holds for the rest of the constructor, so that the entry is looked up in the template
        // model while the cloning that follows works in the user's own. The file name is joined to
        // the template folder below, hence staysInside comes first.
        const DatabaseScope templates("Model2");
        if (!templates || !all().ReadDrawingEntry(drawing, entry) || !staysInside(entry.file)) return;
        own = std::make_unique<DrawingDb_c>(entry.key, 0, OPEN_WITHOUT_PRESENTATION);
        if (own->store.Load(state().templateFolder + "/drawings/" + entry.file) && own->PropertiesId()) content = own.get();
    }
    // The pattern stays open as long as this object lives. Make therefore closes its tables and
    // its creation scope before it returns.
    ~Pattern_c() {
        if (work) work->Leave(true);
    }
    Pattern_c(const Pattern_c&) = delete;
    Pattern_c& operator=(const Pattern_c&) = delete;

    bool IsTemplate() const { return own != nullptr; }
    // A template has no solids to work out a system from, so the one stored in its front view of
    // the object is taken. Without such a view it is a default system.
    drCoordinateSystem_s System() const {
        if (!IsTemplate()) return frontSystem(entry.object, content->Properties().views);
        for (const int id : content->store.Ids(GR_O_DRAWING_VIEWS))
            if (const drView_s& view = *content->ViewById(id); view.view_type == GR_V_FRONT && view.part_id == entry.object)
                return view.system;
        return {};
    }

    db_drawing_c_tag entry;
    DrawingDb_c* content = nullptr;  // null: it can't be read

private:
    std::optional<WorkOn_c> work;
    std::unique_ptr<DrawingDb_c> own;
};

// Assemblies and connections stand for their parts, and parts for their assembly.
std::vector<int> selectedFor(int kind) {
    std::vector<int> objects, selected;
    std::set<int> seen;
    for (const drSelected_s& s : selection()) selected.push_back(s.id);
    if (state().modelLibrary && kind == KIND_SINGLE_PART) selected = state().modelLibrary->WithMembers(selected);
    // Passes over what can't have a drawing of this kind and what has come before; the order of
    // the selection stays.
    const auto add = [&](int id) {
        if (all().CanHaveDrawing(kind, id) && seen.insert(id).second) objects.push_back(id);
    };
    // Three selected parts of one assembly give that assembly once. For single parts it goes the
    // other way, and an assembly is replaced by its objects. Without a model library the ids are
    // taken as they are.
    for (const int id : selected)
        if (!state().modelLibrary)
            add(id);
        else if (kind != KIND_SINGLE_PART)
            add(state().modelLibrary->GetAssemblyOf(id));
        else if (model().Get<db_assembly_s>(id))
            std::ranges::for_each(state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(id), add);
        else
            add(id);
    return objects;
}

// Make produces one drawing; the other cloning methods choose objects, names and sheets for it.
// What the pattern measures is kept between the calls of Make, so that a run over many objects
// works it out once.
class Cloner_c : public DrawingCloner_i {
public:
    explicit Cloner_c(const std::string& logFile)
        : log(os::PathForWriting(tool_create_full_filename(db_get_project_directory_name(), logFile)), std::ios::app) {}

    int CloneForSelection(const DrawingCloningOptions& options, int pattern, DrawingCloningFeedback_i* feedback) override {
        int kind = 0;
        // The number of the pattern belongs to the model it comes from. The scope ends with this
        // statement, before the selection is read. If it can't be opened, the kind stays 0.
        if (const DatabaseScope database(options.source == TEMPLATE_MODEL ? "Model2" : "Model"); database)
            kind = all().GetDrawingKind(pattern);
        return CloneForObjects(options, selectedFor(kind), kind, pattern, feedback);
    }
    int CopyToNewSheet(const DrawingCloningOptions& options, int drawing, DrawingCloningFeedback_i* feedback) override {
        db_drawing_c_tag entry;
        if (!all().ReadDrawingEntry(drawing, entry)) return 0;
        std::string name;
        int sheet = entry.sheet;
        // Takes the first free sheet after that of the pattern: from sheet 1, with 2 and 3 taken,
        // it is 4. The loop also ends when no name can be formed; Make asks for the same name and
        // then returns 0.
        do ++sheet;
        while (all().GetDrawingName(entry.kind, entry.object, sheet, name) && all().FindDrawing(name));
        return Make(options, drawing, entry.object, entry.kind, sheet, feedback) != 0;
    }
    int CloneForObjects(const DrawingCloningOptions& options, const std::vector<int>& objects, int kind, int pattern,
                        DrawingCloningFeedback_i* feedback) override {
        int made = 0;
        bool isAnyEdited = false;
        std::set<std::string> names;  // one for all of a position
        // Forgets what an earlier run measured, as the pattern may have changed since.
        measuredBy = 0;
        if (feedback) feedback->Begin();
        for (size_t i = 0; i < objects.size(); ++i) {
            // Tells 0, 33 and 66 for three objects. An answer other than zero stops the run; the
            // clones made so far stay and are counted.
            if (feedback && feedback->SetProgress(static_cast<int>(i * 100 / objects.size()))) break;
            const bool assembly = kind != KIND_SINGLE_PART && state().modelLibrary;
            const int object = assembly ? state().modelLibrary->GetAssemblyOf(objects[i]) : objects[i];
            std::string name;
            // Objects of equal position get the same drawing name, so the first of them is cloned
            // and the others are passed over.
            if (!all().CanHaveDrawing(kind, object) || !all().GetDrawingName(kind, object, 1, name) || !names.insert(name).second) continue;
            if (const int known = all().FindDrawing(name)) {
                // With a template the two numbers come from different models, and being equal
                // means nothing.
                const bool isPattern = known == pattern && options.source != TEMPLATE_MODEL;
                const bool isEdited = all().GetDrawingStatus(known) & (STATUS_EDITED | STATUS_LOCKED | STATUS_FROZEN) ||
                                      std::ranges::count(state().open, known, &DrawingDb_c::drawing);  // in the editor
                isAnyEdited |= isEdited && !isPattern;
                if (isPattern || isEdited) continue;  // somebody's work stays
            }
            // Stays set as long as the cloner lives; NeedsNumbering answers it afterwards.
            numbering |= !all().IsNumberingUpToDate(std::vector{object});
            made += Make(options, pattern, object, kind, 1, feedback) != 0;
        }
        if (feedback) feedback->End();
        if (feedback && isAnyEdited) feedback->ShowMessage("edited_drawings_are_kept");
        return made;
    }
    bool OpenTemplateModel(const std::string& folder) override {
        State_s& s = state();
        std::error_code error;
        // Loads again if the folder differs or the file has been written since. If its time can't
        // be read, it doesn't match and the file is loaded anew.
        if (s.templates && s.templateFolder == folder && s.templateSaved == std::filesystem::last_write_time(s.templateFile, error))
            return true;
        CloseTemplateModel();
        for (const auto& file : std::filesystem::directory_iterator(folder, error)) {
            if (file.path().extension() != ".db1") continue;
            // Read before the file is loaded: if it is written meanwhile, the times differ at the
            // next call and it is loaded again.
            const auto saved = file.last_write_time(error);
            auto store = std::make_unique<Store_c>();
            if (!store->Load(file.path())) continue;
            dbv_createdatabase("Model2");
            s.templates = std::move(store);
            s.templateFolder = folder;
            s.templateFile = file.path();
            s.templateSaved = saved;
            return true;
        }
        // The template model that was open before is closed by now, too.
        return false;
    }
    void CloseTemplateModel() override {
        state().templates.reset();
        state().templateFolder.clear();
    }
    bool NeedsNumbering() override { return numbering; }

    // Makes one drawing and answers its number, or 0. The content of the pattern is copied with
    // its objects exchanged, the copy follows the model, Complete adds what is missing, and then
    // it is stored. Options come by value because they are changed here.
    int Make(DrawingCloningOptions options, int pattern, int object, int kind, int sheet, DrawingCloningFeedback_i*) {
        std::string name;
        // Taken before the firm's option below changes anything: the clone remembers what was
        // asked for, and the firm's option is applied afresh when it is made again.
        const std::string how = toldHow(options);
        const bool areMarksAnew = os::CompareNoCase(option("QZ_RECREATE_MARKS_IN_INTELLIGENT_CLONING"), "TRUE") == 0;
        if (areMarksAnew && options.otherMarks == OPTION_CLONE) options.otherMarks = OPTION_CREATE;
        const Pattern_c source(pattern, options.source == TEMPLATE_MODEL);
        const db_drawing_c_tag& entry = source.entry;
        // Leaves before the creation scope is begun, so there is nothing to close. A template
        // drawing without an object has nothing that could be matched and is refused.
        if (!source.content || !all().GetDrawingName(kind, object, sheet, name) || (source.IsTemplate() && !entry.object)) return 0;
        DrawingDb_c& from = *source.content;
        // Must come before the creation scope, while the pattern is still the current drawing. A
        // template isn't measured.
        if (AddsDimensions(options) && !source.IsTemplate() && measuredBy != pattern) {
            measured = whatIsMeasured(from.Properties());
            measuredBy = pattern;
        }
        all().BeginCreationScope();
        all().OpenTables();
        DrawingDb_c& to = *state().current;
        drDrawing_s d = from.Properties();
        // The properties come from the pattern, but the id must be that of the record in the new
        // drawing, since Update writes by it. The same holds for the sheet below.
        d.id = to.PropertiesId();
        d.object = object;
        d.kind = kind;
        d.sheet = sheet;
        // The numbers of the texts refer to the store of the pattern and are exchanged for those
        // in the new one.
        visitTexts(d, [&](int& text) { text = shareText(from, text, to); });
        to.store.Update(d);
        drSheet_s paper = sheetOf(from);
        paper.id = sheetOf(to).id;
        to.store.Update(paper);
        takeFrames(from, to);

        const drCoordinateSystem_s was = entry.object ? source.System() : drCoordinateSystem_s();
        const std::vector<Member_s> pieces = !entry.object         ? std::vector<Member_s>()
                                             : source.IsTemplate() ? objectsOfTemplate(*state().templates, was, entry.object, from)
                                                                   : objectsIn(was, kind, entry.object);
        const drCoordinateSystem_s is = object ? systemLike(pieces, kind, object, d.views) : drCoordinateSystem_s();
        // A drawing without an object shows the same objects again, so each stands for itself.
        std::map<int, int> roles =
            !entry.object ? SameObjects(entry.objects) : matchMembers(entry.object, pieces, object, objectsIn(is, kind, object));
        if (entry.object == object && !source.IsTemplate()) KeepOthers(from, roles);
        Copies_c copies(from, to, [&options](const Record_s& record) { return isContent(record.type) && wanted(record, options); });
        for (const int lost : cloneContent(copies, from, to, roles, systemOf(was), systemOf(is)))
            log << name << ": nothing stands for object " << lost << " of " << entry.key << '\n';
        for (const int view : all().GetViews()) tieToOwnCuts(*to.ViewById(view));
        // This and the marks are noted before followModel, which may take away what no longer
        // shows in a view; Lost_s is the difference from what is left afterwards.
        const Along_t told = whatIsTold();
        const std::set<int> marked = whatIsMarked();
        if (object != entry.object || source.IsTemplate()) followTheirThings(from, copies, roles, !source.IsTemplate());
        const Arrangement_s arrangement = object && isArrangedByHand() ? arrangementOfViews() : Arrangement_s();
        followModel();
        for (const auto& [original, its] : roles)  // views of single parts that the user has deleted
            if (const auto had = from.store.Meta(neededViews(original)); std::holds_alternative<std::string>(had))
                to.store.SetMeta(neededViews(its), had);
        if (object && (object != entry.object || source.IsTemplate())) TakeOwnGrids(d);
        to.store.Journal().Commit();
        for (const int id : all().GetObjectIds(GR_O_MARK))  // signs and clouds tell what changed in a drawing, and this one is new
            if (drMark_s one; all().ReadRecord(id, one) && one.changed) {
                one.changed = false;
                to.store.Update(one);
            }
        // The copies came without clouds, so those found here have arisen since, when the drawing
        // followed the model.
        for (const int id : all().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s one; all().ReadRecord(id, one) && !one.clouds.empty()) {
                one.clouds.clear();
                to.store.Update(one);
            }
        removePlaceSigns();
        // Puts the features that were measured in the pattern under the ids of the new objects.
        // What has no counterpart is dropped.
        Measured_t byPattern;
        for (const auto& [what, features] : measured)
            if (const auto role = roles.find(what.first); role != roles.end()) byPattern[{role->second, what.second}] = features;
        const Lost_s lost{without(told, whatIsTold()), without(marked, whatIsMarked())};
        Complete(d, roles, options, from.store.Meta(neededViews(entry.object)), source.IsTemplate() ? nullptr : &byPattern, lost,
                 arrangement);
        // Comes after Complete, which may still add and arrange views.
        for (const int id : all().GetViews()) notePlaces(*to.ViewById(id));
        const Store_c& models = source.IsTemplate() ? *state().templates : model();
        // If the drawing of the pattern bears the name of its object, the clone takes that of its
        // own object; else the name is copied. A template's object has to be looked up in the
        // template model.
        const bool isNamedAfter = object && isNamedAfterObject(models, pattern, entry.name);
        const std::string texts[4] = {isNamedAfter ? nameOfObject(model(), object) : entry.name, d.titles[0], d.titles[1], d.titles[2]};
        const int made = all().StoreDrawing(name, object, kind, entry.flags, texts, sheet);
        all().CloseTables();
        all().EndCreationScope();
        if (made) {
            db_drawing_c_tag clone = *model().Get<db_drawing_c_tag>(made);
            setChange(clone, CHANGE_CLONED);
            model().Update(clone);
        }
        // A drawing that was made anew from itself gets no note of where it came from.
        if (made && made != pattern) {
            // A number means nothing outside its model, so a template is remembered by its key,
            // together with its folder.
            model().SetAttribute(made, "__cloned from",
                                 source.IsTemplate() ? model::store::Value_t(entry.key) : model::store::Value_t(pattern));
            if (source.IsTemplate()) model().SetAttribute(made, "__cloned in", state().templateFolder);
            model().SetAttribute(made, howNote, how);
        }
        log << name << (made ? ": cloned from " : ": could not be cloned from ") << entry.key << '\n';
        return made;
    }

private:
    static std::map<int, int> SameObjects(const Ids_t& objects) {
        std::map<int, int> roles;
        for (const int id : objects) roles[id] = id;
        return roles;
    }

    // Adding goes with cloned dimensions. If they are to be created, Complete dimensions the views
    // entirely and there is nothing to add to.
    static bool AddsDimensions(const DrawingCloningOptions& options) {
        return options.dimensions == OPTION_CLONE && boolOption("QZ_INTELLIGENT_CLONING_ADD_DIMENSIONS");
    }

    // A further sheet of the same object also shows its neighbours and lines of the grid.
    static void KeepOthers(const DrawingDb_c& from, std::map<int, int>& roles) {
        for (const int id : from.store.Ids())
            visitModelObjects(*from.store.Find(id)->record->Clone(), [&roles](const int32_t& object) {
                if (model().Find(object)) roles.try_emplace(object, object);
            });
    }

    // The clone stands between other lines of the grid than its pattern.
    static void TakeOwnGrids(const drDrawing_s& d) {
        Store_c& store = state().current->store;
        for (const int view : all().GetViews()) {
            const std::string lines = keyOf(Note_e::Grids, view), planes = keyOf(Note_e::GridLines, view);
            // Planes are noted but not one line is left in the view, so the lines were deleted
            // there. They stay away, because followGrids isn't called for this view.
            const bool areDeleted =
                !numbersIn(store.Meta(planes)).empty() && all().GetObjectIds(GR_O_GRID_LINE, all().GetWorldOfView(view)).empty();
            if (!std::holds_alternative<std::string>(store.Meta(lines)) || areDeleted) {
                store.SetMeta(lines, std::nullopt);
                continue;
            }
            store.SetMeta(lines, std::string("anew"));
            store.SetMeta(planes, std::nullopt);
            followGrids(view, d);
        }
    }

    struct Lost_s {  // what lies in another section than in the pattern: it is told there
        Along_t told;
        std::set<int> marked;
    };

    // What the pattern's objects have no likes of gets dimensions, marks and views, as the options want it.
    static void Complete(const drDrawing_s& d, const std::map<int, int>& roles, const DrawingCloningOptions& options,
                         const model::store::Value_t& needed, const Measured_t* byPattern, const Lost_s& lost,
                         const Arrangement_s& arrangement) {
        // Objects that have a like in the pattern. They count as dealt with, and the steps below
        // look for what the others still need.
        std::set<int> familiar;
        for (const auto& [original, object] : roles) familiar.insert(object);
        for (const int view : all().GetViews())  // what is called there after the pattern's objects
            state().current->store.SetMeta(keyOf(Note_e::Chains, view), std::nullopt);
        const bool addsDimensions = AddsDimensions(options);
        const Measured_t here = addsDimensions && byPattern ? whatIsMeasured(d) : Measured_t();
        takeAsDimensioned(d, familiar, here, addsDimensions ? byPattern : &here, addsDimensions ? lost.told : Along_t());
        const bool addsMarks = options.otherMarks == OPTION_CLONE && boolOption("QZ_CREATE_MISSING_MARKS_IN_INTELLIGENT_CLONING");
        // Objects whose marks were lost while the drawing followed the model are not taken as
        // marked, so that markView can give them a new one.
        for (const int view : all().GetViews()) takeAsMarked(view, addsMarks ? without(familiar, lost.marked) : familiar);
        if (d.object) state().current->store.SetMeta(neededViews(d.object), needed);
        // Before the loop, so that the views it adds are dimensioned and marked with the rest.
        bool hasMoreViews = d.object && addsDimensions && !addMissingViews(d).empty();
        for (const int view : all().GetViews()) {
            // The two cases exclude each other, since AddsDimensions asks for cloned dimensions:
            // either the view is dimensioned entirely, or it gets what is new.
            if (options.dimensions == OPTION_CREATE || addsDimensions)
                dimensionView(view, d, addsDimensions ? DIMENSION_NEW : DIMENSION_ALL);
            if (options.otherMarks == OPTION_CREATE || addsMarks) markView(view, addsMarks);
            if (d.object) freeCoveredMarks(all().GetWorldOfView(view));
        }
        if (addsDimensions) hasMoreViews |= !addSinglePartViews(d).empty();
        // An arrangement by hand is kept and room is made within it. Otherwise the views are
        // arranged anew, but just when some were added, they lack room or they lie on tables.
        if (!arrangement.places.empty())
            makeRoom(d, arrangement, hasMoreViews);
        else if (d.object && (hasMoreViews || !viewsHaveRoom() || !areViewsClearOfTables()))
            arrangeViews(d, true);
    }

    std::ofstream log;
    bool numbering = false;
    int measuredBy = 0;  // the pattern
    Measured_t measured;
};

}  // namespace

std::unique_ptr<DrawingCloner_i> DrawingCreation_i::GetCloner(const std::string& logFile) { return std::make_unique<Cloner_c>(logFile); }

// The target is either a drawing, which is made again for its object and sheet with the options it
// remembers, or an object of the model, which gets its first sheet. The kind comes from the source
// in both cases.
int DrawingCreation_i::CloneDrawing(int source, int target, const DrawingCloningOptions& options, DrawingCloningFeedback_i* feedback) {
    db_drawing_c_tag from, to;
    // The database is chosen for this statement alone: the target below is looked up in the user's
    // own model.
    if (const DatabaseScope database(options.source == TEMPLATE_MODEL ? "Model2" : "Model");
        !database || !all().ReadDrawingEntry(source, from))
        return 0;
    const bool known = all().ReadDrawingEntry(target, to);
    DrawingCloningOptions wanted = options;
    if (known) takeAsBefore(target, wanted);
    return Cloner_c("drawing_cloning.log").Make(wanted, source, known ? to.object : target, from.kind, known ? to.sheet : 1, feedback);
}

// Several drawings in one
// -------------------------------------------------------------------------------------------------------------------------

namespace {

std::string marksOf(const std::vector<int>& drawings) {  // as a title
    constexpr size_t longest = 40;
    std::string marks;
    for (const int drawing : drawings) {
        db_drawing_c_tag entry;
        if (!all().ReadDrawingEntry(drawing, entry)) continue;
        const std::string mark = all().GetDrawingMark(entry.key);
        // Separators aren't counted: 38 characters and a mark of 3 exceed the 40, and ", ..."
        // takes its place. The first mark is taken whole, however long it is.
        if (!marks.empty() && marks.size() + mark.size() > longest) return marks + ", ...";
        marks += (marks.empty() ? "" : ", ") + mark;
    }
    return marks;
}

class MultiDrawing_c : public drMultiDrawing_c {
public:
    // Collects the views of several drawings on one new sheet. With the layout kept, the source
    // sheets lie side by side; otherwise PlaceContent arranges the views.
    int Fill(const char* modeText) override {
        const std::string mode = modeText ? modeText : "";
        const bool byParts = mode.find("by_parts") != std::string::npos, byAssemblies = mode.find("by_assemblies") != std::string::npos;
        const bool useLayout = mode.ends_with("_use_layout");
        std::vector<int> sources;
        if (byParts || byAssemblies) {
            const int kind = byParts ? KIND_SINGLE_PART : KIND_ASSEMBLY;
            for (const int object : selectedFor(kind)) {
                const int drawing = all().GetDrawingOfObject(object, kind);
                // A drawing that serves several of the selected objects is taken once.
                if (drawing && !std::ranges::count(sources, drawing)) sources.push_back(drawing);
            }
        } else {
            callbacks().GetDrawingListSelection(sources);
        }
        if (sources.empty()) return 0;
        all().BeginCreationScope();
        std::string name;
        // Counts up to the first number whose name is free; the loop has no other work.
        for (int number = 1; all().GetDrawingName(KIND_MULTI, 0, number, name) && all().FindDrawing(name); ++number) {
        }
        all().OpenTables();
        // Held from here on, because WorkOn_c makes each source the current drawing in turn.
        DrawingDb_c& to = *state().current;
        const std::string none[4];
        std::vector<std::pair<int, int>> links;  // drawing and its view
        bool done = all().CreateDrawing(name, 0, KIND_MULTI, "", none);
        drDrawing_s d = to.Properties();
        if (d.name.empty()) {
            d.name = marksOf(sources);
            to.store.Update(d);
        }
        const std::string texts[] = {d.name, d.titles[0], d.titles[1], d.titles[2]};
        double right = 0;
        for (const int drawing : sources) {
            WorkOn_c work(drawing);
            if (!work) continue;
            DrawingDb_c& from = *state().current;
            const double width = sheetOf(from).width;
            for (const int view : all().GetViews()) {
                // A view that has a parent is left out, as is one that can't be taken over.
                const int copy = from.ViewById(view)->parent ? 0 : takeView(from, view, to, 0);
                if (!copy) continue;
                links.emplace_back(drawing, view);
                drView_s placed = *to.ViewById(copy);
                if (placed.name.empty()) placed.name = viewTitle(KIND_MULTI);
                if (useLayout) {
                    // Shifted by the widths of the sheets before it: after one of 420 the views
                    // move by 420. With a second of 594 the new sheet becomes at least 1014 wide.
                    placed.origin.x += right;
                    placed.placement |= DR_VIEW_KEEPS_PLACE;  // as on their own sheet, side by side
                }
                to.store.Update(placed);
                // Neither the source nor the title for this kind of drawing gave a name.
                if (placed.name.empty()) nameAfterSource(to, copy);
            }
            // Also for a sheet that contributed no view, so that its place stays empty.
            right += width;
            work.Leave(true);
        }
        if (useLayout) {
            drSheet_s sheet = sheetOf(to);
            sheet.width = std::max(sheet.width, right);
            to.store.Update(sheet);
        } else {
            all().PlaceContent();
        }
        const int made = done ? all().StoreDrawing(name, 0, KIND_MULTI, 0, texts, 1) : 0;
        all().CloseTables();
        all().EndCreationScope();
        // The links need the number of the stored drawing, so they wait until it exists; without
        // it none are made.
        for (const auto& [drawing, view] : links)
            if (made) linkViews(drawing, made, view, LINK_COPIED);
        return made != 0;
    }
};

}  // namespace

std::unique_ptr<drMultiDrawing_c> DrawingCreation_i::CreateMultiDrawing(const void*) { return std::make_unique<MultiDrawing_c>(); }

}  // namespace drawings
