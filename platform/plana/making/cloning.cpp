// Drawings made after the pattern of others, and drawings of views from several ones.

#include <algorithm>
#include <fstream>
#include <set>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "fundora/pending_call.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/copies.h"
#include "plana/list.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/view_map.h"
#include "plana/work_on.h"

using model::store::Record_s;

namespace drawings {

namespace {

enum Option_e { OPTION_IGNORE = 0, OPTION_CLONE = 1, OPTION_CREATE = 2 };

// Which object of the target plays the part of which one of the pattern: the main part, then those of the same kind and look at the same
// place, then those that are left, nearest first.
std::map<int, int> match(int kind, int pattern, int target, const drViews_s& settings) {
    struct Object_s {
        int id, type;
        std::string look;
        Vector_c middle;
        bool taken = false;
    };
    const auto list = [&](int object) {
        const drCoordinateSystem_s system = mainSystem(object, settings);
        std::vector<Object_s> objects;
        std::vector<int> ids = objectsOf(kind, object);
        for (const int part : std::vector(ids))  // dimensions are tied to bolts, too
            for (const int bolts : state().modelLibrary->GetBolts(part))
                if (!std::ranges::count(ids, bolts)) ids.push_back(bolts);
        for (const int id : ids) {
            geometry::Extrema_c box;
            const auto* part = model().Get<db_part_s>(id);
            const Vector_c middle = extentIn(system, id, box) ? (box.min + box.max) / 2 : Vector_c();
            objects.push_back({id, model().Find(id)->type, part ? part->name + '\n' + part->profile : "", middle});
        }
        return objects;
    };
    std::vector<Object_s> from = list(pattern), to = list(target);
    std::map<int, int> roles{{pattern, target}};
    if (!from.empty() && !to.empty()) {
        roles[from[0].id] = to[0].id;
        from[0].taken = to[0].taken = true;
    }
    for (const double tolerance : {1.0, 1e9})
        for (Object_s& f : from) {
            Object_s* best = nullptr;
            double least = tolerance;
            for (Object_s& t : to) {
                const double distance = geometry::Distance(f.middle, t.middle);
                if (!f.taken && !t.taken && t.type == f.type && t.look == f.look && distance <= least) least = distance, best = &t;
            }
            if (best) roles[f.id] = best->id, f.taken = best->taken = true;
        }
    return roles;
}

bool wanted(const Record_s& record, const DrawingCloningOptions& o) {
    int option = OPTION_CLONE;
    if (const auto* text = dynamic_cast<const drText_s*>(&record)) {
        const int options[] = {o.texts, o.levelMarks, o.revisionMarks, o.symbols, o.texts};
        option = options[std::clamp(text->category, 0, 4)];
    } else if (const auto* weld = dynamic_cast<const drWeldMark_s*>(&record)) {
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

bool isContent(int type) { return type != GR_O_DRAWING && type != GR_O_SHEET && type != drStoredText_s().type; }

// What the pattern shows, for other objects. Answers what had no counterpart.
std::vector<int> cloneContent(DrawingDb_c& from, DrawingDb_c& to, const std::map<int, int>& roles, int pattern, int target,
                              const DrawingCloningOptions& options) {
    const drViews_s& settings = from.Properties().views;
    std::set<int> lost;
    const auto role = [&](auto& object) {
        if (!object) return true;
        const auto found = roles.find(object);
        if (found == roles.end()) lost.insert(object);
        object = found == roles.end() ? 0 : found->second;
        return object != 0;
    };
    const geoTransformation_t was = pattern ? systemOf(mainSystem(pattern, settings)) : geoTransformation_t(),
                              is = target ? systemOf(mainSystem(target, settings)) : geoTransformation_t();
    const auto place = [&](Vector_c& p) { p = geometry::TransformPoint(is.toGlobal, geometry::TransformPoint(was.toLocal, p)); };

    Copies_c copies(from, to, [&options](const Record_s& record) { return isContent(record.type) && wanted(record, options); });
    for (const int id : from.store.Ids())
        if (!hangsOn(from.store.Find(id)->type)) copies.Add(id);
    std::vector<int> orphans;
    copies.Insert([&](Record_s& record) {
        if (auto* view = dynamic_cast<drView_s*>(&record)) {
            role(view->part_id);
            for (drCoordinateSystem_s* system : {&view->system, &view->display_system})
                place(system->origin), place(system->xPoint), place(system->yPoint);
        } else if (auto* part = dynamic_cast<drPart_s*>(&record)) {
            role(part->model);
        } else if (auto* mark = dynamic_cast<drMark_s*>(&record)) {
            role(mark->model);
            std::erase_if(mark->merged, [&](int& object) { return !role(object); });
            mark->shown.clear();
        } else if (auto* weld = dynamic_cast<drWeldMark_s*>(&record)) {
            role(weld->weld);
        } else if (auto* text = dynamic_cast<drText_s*>(&record)) {
            role(text->model);
        } else if (auto* dimension = dynamic_cast<drDimension_s*>(&record)) {
            for (int32_t& object : dimension->objects) role(object);
            dimension->clouds.clear();
        }
    });
    for (const auto& [original, copy] : copies.All()) {
        const Record_s& record = *to.store.Find(copy)->record;
        const auto* part = dynamic_cast<const drPart_s*>(&record);
        const auto* mark = dynamic_cast<const drMark_s*>(&record);
        const auto* dimension = dynamic_cast<const drDimension_s*>(&record);
        const auto* before = dimension ? from.store.Get<drDimension_s>(original) : nullptr;
        const bool lostPoint = before && std::ranges::count(before->objects, 0) != std::ranges::count(dimension->objects, 0);
        if ((part && !part->model) || (mark && !mark->model) || lostPoint) orphans.push_back(copy);
    }
    for (const int id : orphans) all().DeleteObjectById(id);
    return {lost.begin(), lost.end()};
}

class Cloner_c : public DrawingCloner_i {
public:
    explicit Cloner_c(const std::string& logFile)
        : log(tool_create_full_filename(db_get_project_directory_name(), logFile), std::ios::app) {}

    int CloneForSelection(const DrawingCloningOptions& options, int pattern, DrawingCloningFeedback_i* feedback) override {
        std::vector<int> objects;
        for (const drSelected_s& s : selection()) objects.push_back(s.id);
        return CloneForObjects(options, objects, all().GetDrawingKind(pattern), pattern, feedback);
    }
    int CopyToNewSheet(const DrawingCloningOptions& options, int drawing, DrawingCloningFeedback_i* feedback) override {
        db_drawing_c_tag entry;
        if (!all().ReadDrawingEntry(drawing, entry)) return 0;
        std::string name;
        int sheet = entry.sheet;
        do ++sheet;
        while (all().GetDrawingName(entry.kind, entry.object, sheet, name) && all().FindDrawing(name));
        return Make(options, drawing, entry.object, entry.kind, sheet, feedback) != 0;
    }
    int CloneForObjects(const DrawingCloningOptions& options, const std::vector<int>& objects, int kind, int pattern,
                        DrawingCloningFeedback_i* feedback) override {
        int made = 0;
        std::set<std::string> names;  // one for all of a position
        for (size_t i = 0; i < objects.size(); ++i) {
            if (feedback && feedback->IsCancelled()) break;
            const bool assembly = kind != KIND_SINGLE_PART && state().modelLibrary;
            const int object = assembly ? state().modelLibrary->GetAssemblyOf(objects[i]) : objects[i];
            std::string name;
            if (!all().CanHaveDrawing(kind, object) || !all().GetDrawingName(kind, object, 1, name) || !names.insert(name).second) continue;
            if (const int known = all().FindDrawing(name); known && (known == pattern || (lockOf(known) & LOCK_LOCKED))) continue;
            numbering |= !all().IsNumberingUpToDate(std::vector{object});
            made += Make(options, pattern, object, kind, 1, feedback) != 0;
        }
        return made;
    }
    bool OpenTemplateModel(const std::string&) override { return pendingCall("OpenTemplateModel"), false; }
    void CloseTemplateModel() override {}
    bool NeedsNumbering() override { return numbering; }

    int Make(const DrawingCloningOptions& options, int pattern, int object, int kind, int sheet, DrawingCloningFeedback_i*) {
        db_drawing_c_tag entry;
        std::string name;
        if (!all().ReadDrawingEntry(pattern, entry) || !all().GetDrawingName(kind, object, sheet, name)) return 0;
        WorkOn_c work(pattern);
        if (!work) return 0;
        DrawingDb_c& from = *state().current;
        all().BeginCreationScope();
        all().OpenTables();
        DrawingDb_c& to = *state().current;
        drDrawing_s d = from.Properties();
        d.id = to.PropertiesId();
        d.object = object, d.kind = kind, d.sheet = sheet;
        visitTexts(d, [&](int& text) { text = shareText(from, text, to); });
        to.store.Update(d);
        drSheet_s paper = sheetOf(from);
        paper.id = sheetOf(to).id;
        to.store.Update(paper);

        const std::map<int, int> roles = entry.object ? match(kind, entry.object, object, d.views) : SameObjects(entry.objects);
        for (const int lost : cloneContent(from, to, roles, entry.object, object, options))
            log << name << ": nothing stands for object " << lost << " of " << entry.key << '\n';
        followModel();
        for (const int view : all().GetViews()) {
            if (options.dimensions == OPTION_CREATE) dimensionView(view, d);
            if (options.otherMarks == OPTION_CREATE) markView(view);
        }
        const std::string texts[4] = {entry.name, d.titles[0], d.titles[1], d.titles[2]};
        const int made = all().StoreDrawing(name, object, kind, entry.flags, texts, sheet);
        all().CloseTables();
        all().EndCreationScope();
        work.Leave(true);
        if (made) changeEntryQuietly(made, [](db_drawing_c_tag& e) { setChange(e, CHANGE_CLONED); });
        log << name << (made ? ": cloned from " : ": could not be cloned from ") << entry.key << '\n';
        return made;
    }

private:
    static std::map<int, int> SameObjects(const Ids_t& objects) {
        std::map<int, int> roles;
        for (const int id : objects) roles[id] = id;
        return roles;
    }
    std::ofstream log;
    bool numbering = false;
};

}  // namespace

std::unique_ptr<DrawingCloner_i> DrawingCreation_i::GetCloner(const std::string& logFile) { return std::make_unique<Cloner_c>(logFile); }

int DrawingCreation_i::CloneDrawing(int source, int target, const DrawingCloningOptions& options, DrawingCloningFeedback_i* feedback) {
    db_drawing_c_tag from, to;
    if (!all().ReadDrawingEntry(source, from)) return 0;
    const bool known = all().ReadDrawingEntry(target, to);
    return Cloner_c("drawing_cloning.log").Make(options, source, known ? to.object : target, from.kind, known ? to.sheet : 1, feedback);
}

DrawingCloneBook_c& DrawingCreation_i::CloneBook() {
    static DrawingCloneBook_c book;
    return book;
}

// Several drawings in one
// -------------------------------------------------------------------------------------------------------------------------

namespace {

class MultiDrawing_c : public drMultiDrawing_c {
public:
    int Fill(const char* modeText) override {
        const std::string mode = modeText ? modeText : "";
        const bool byParts = mode.find("by_parts") != std::string::npos, byAssemblies = mode.find("by_assemblies") != std::string::npos;
        const bool useLayout = mode.ends_with("_use_layout");
        std::vector<int> sources;
        if (byParts || byAssemblies) {
            for (const drSelected_s& s : selection()) {
                const int object = byAssemblies && state().modelLibrary ? state().modelLibrary->GetAssemblyOf(s.id) : s.id;
                const int drawing = all().GetDrawingOfObject(object, byParts ? KIND_SINGLE_PART : KIND_ASSEMBLY);
                if (drawing && !std::ranges::count(sources, drawing)) sources.push_back(drawing);
            }
        } else {
            callbacks().GetDrawingListSelection(sources);
        }
        if (sources.empty()) return 0;
        all().BeginCreationScope();
        std::string name;
        for (int number = 1; all().GetDrawingName(KIND_MULTI, 0, number, name) && all().FindDrawing(name); ++number) {
        }
        all().OpenTables();
        DrawingDb_c& to = *state().current;
        const std::string texts[4];
        std::vector<std::pair<int, int>> links;  // drawing and its view
        bool done = all().CreateDrawing(name, 0, KIND_MULTI, "", texts);
        double right = 0;
        for (const int drawing : sources) {
            WorkOn_c work(drawing);
            if (!work) continue;
            DrawingDb_c& from = *state().current;
            const double width = sheetOf(from).width;
            for (const int view : all().GetViews()) {
                const int copy = from.ViewById(view)->parent ? 0 : takeView(from, view, to, 0);
                if (!copy) continue;
                links.emplace_back(drawing, view);
                drView_s placed = *to.ViewById(copy);
                if (useLayout) placed.origin.x += right, placed.placement |= DR_VIEW_KEEPS_PLACE;  // as on their own sheet, side by side
                to.store.Update(placed);
            }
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
        for (const auto& [drawing, view] : links)
            if (made) linkViews(drawing, made, view, LINK_COPIED);
        return made != 0;
    }
};

}  // namespace

std::unique_ptr<drMultiDrawing_c> DrawingCreation_i::CreateMultiDrawing(const void*) { return std::make_unique<MultiDrawing_c>(); }

}  // namespace drawings

// After numbering
// ---------------------------------------------------------------------------------------------------------------------------------

using drawings::all;

bool DrawingCloneBook_c::Begin(const std::vector<int>& ids) {
    sources.clear();
    for (const int id : ids) {
        db_drawing_c_tag entry;
        std::string name;
        if (!all().ReadDrawingEntry(id, entry) || !entry.object || !all().GetDrawingName(entry.kind, entry.object, entry.sheet, name))
            continue;
        if (name != entry.key && !all().FindDrawing(name)) sources[id] = name;
    }
    return !sources.empty();
}
bool DrawingCloneBook_c::TakesPart(int id, const std::string&, int& source) {
    source = sources.contains(id) ? id : 0;
    return source;
}
bool DrawingCloneBook_c::IsChanged(int id) { return all().GetDrawingStatus(id) & drawings::STATUS_PARTS_CHANGED; }
bool DrawingCloneBook_c::Accept(int id, int) { return sources.contains(id); }
bool DrawingCloneBook_c::Report(int, int, std::string& text) { return text.clear(), false; }
bool DrawingCloneBook_c::Test(int id) { return all().GetDrawingStatus(id) & drawings::STATUS_LOCKED; }
