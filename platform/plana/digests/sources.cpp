// What the views, marks and dimensions of a drawing show.

#include "plana/digests/digest.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/likeness.h"
#include "corpa/model/model.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/reference.h"
#include "geometry/current_system.h"
#include "plana/digests/answers.h"
#include "plana/making/curve.h"
#include "plana/making/making.h"
#include "plana/making/plan_detail.h"
#include "plana/making/plan_levels.h"
#include "plana/state.h"
#include "plana/trees/signs.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

// Being negative, it fails the test kind >= 0 by which digestOf recognises the sources that show
// the model.
constexpr int REFERENCES = -8;  // what the files of reference models show in the area: each of them, and its digest

// Writes pairs of id and digest, each followed by a space: reference 12 with digest 987 gives "12
// 987 ". A digest of 0 adds no pair. areReferencesAsTheyWere reads the pairs back in this order,
// so the two must change together.
std::string referencesText(const Source_s& source) {  // also of those that have nothing there yet
    constexpr int shown = 1;
    // areReferencesAsTheyWere sets the same default system before it asks for digests. If the two
    // differed, references that did not change could look changed.
    const geometry::SystemScope global{geoTransformation_t()};
    std::string text;
    for (const int id : state().modelLibrary->GetReferenceModels()) {
        if (model().Get<db_reference_s>(id)->display != shown || !callbacks().PassesFilter(source.filter, id)) continue;
        const uint64_t digest = model::GetReferenceDigest(id, systemOf(source.system), source.box);
        if (digest) text += std::to_string(id) + ' ' + std::to_string(digest) + ' ';
    }
    return text;
}

}  // namespace

// A file may change under its name. One that is out of reach tells nothing.
bool areReferencesAsTheyWere(const std::vector<Source_s>& sources) {
    // The stored digests were taken in this system too, see referencesText.
    const geometry::SystemScope global{geoTransformation_t()};
    for (const Source_s& source : sources) {
        // Sources of other kinds get an empty stream, so the loop below does not run for them.
        std::istringstream in(source.kind == REFERENCES ? source.filter : "");
        uint64_t known = 0;
        // Reads pairs until the text ends. With "12 987 " a digest of 988 now gives false, while
        // 0, or a reference that is no longer in the model, is passed over.
        for (int id = 0; in >> id >> known;)
            if (const uint64_t now =
                    model().Get<db_reference_s>(id) ? model::GetReferenceDigest(id, systemOf(source.system), source.box) : 0;
                now && now != known)
                return false;
    }
    return true;
}

// Gathers the sources from the views first, then from the documented objects and the marks, and
// adds those that depend on what was found before. The records and the shape are computed at the
// end from the complete list.
Digest_s digestOf(DrawingDb_c& db, const db_drawing_c_tag& entry) {
    Digest_s digest;
    digest.quantity = entry.object ? quantityOf(entry) : 0;
    // The queries through all() are to see this drawing while its sources are gathered. The
    // drawing that was current is put back further down, before the sizes and the two sums are
    // worked out.
    DrawingDb_c* before = std::exchange(state().current, &db);
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS)) {
        const drView_s& view = *db.ViewById(id);
        Source_s source;
        // A view of one object is told by that object, and by its neighbours in the filter. A view
        // of the model is told by its system, box and filter instead.
        if (view.part_id) {
            source.object = view.part_id;
            source.kind = model().Get<db_part_s>(view.part_id) ? KIND_SINGLE_PART : KIND_ASSEMBLY;
            // A set, so that the text does not depend on the order of the parts or on how often
            // one is drawn: neighbours 7, 5, 7 give "5 7 ".
            std::set<int> neighbours;
            for (const int part : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
                if (const auto* drawn = db.store.Get<drPart_s>(part); drawn && drawn->neighbour) neighbours.insert(drawn->model);
            for (const int neighbour : neighbours) source.filter += std::to_string(neighbour) + ' ';
        } else {
            source.system = view.system;
            source.box = followsArea(view) ? view.restriction : Curve_c(view).Around(view);
            source.filter = all().GetStoredText(view.filter);
            // A reference into the vector: it has to be filled before the next source is added,
            // which may move the elements.
            Source_s& grid = digest.sources.emplace_back();  // as far as the view shows something else
            grid.kind = GRIDS;
            grid.system = view.system;
            grid.box = view.box;
        }
        // Several views with the same content add it once.
        if (!std::ranges::count(digest.sources, source)) digest.sources.push_back(source);
        // Views of an object count as having no grid plane, so they add neither PLANE nor LABEL.
        if (const int plane = view.part_id ? 0 : gridPlaneOf(view)) {
            Source_s& place = digest.sources.emplace_back();
            place.kind = PLANE;
            place.filter = std::to_string(plane);
            // The copy is taken before push_back, which may move the element that place refers to.
            // It keeps the number of the plane and differs in its kind.
            if (Source_s label = place; !labelInName(view).empty()) {
                label.kind = LABEL;
                digest.sources.push_back(label);
            }
        }
        // The copy keeps system and box, which areReferencesAsTheyWere needs to ask for the
        // digests again. The pairs replace the filter of the view, and without a pair no source is
        // added.
        if (Source_s references = source; !view.part_id) {
            references.kind = REFERENCES;
            references.filter = referencesText(source);
            if (!references.filter.empty()) digest.sources.push_back(references);
        }
        if (followsArea(view) && !cutsOut(view) && isFromAbove(view) && db.Properties().views.IsAnchorPlanDrawing) {
            Source_s& bases = digest.sources.emplace_back(source);
            bases.kind = BASES;
        }
        // The grid is asked only for views that follow the area and do not cut out; an empty
        // answer adds nothing.
        if (const std::string ends = followsArea(view) && !cutsOut(view) ? linesOfGridIn(view.system) : ""; !ends.empty()) {
            Source_s growth = source;
            growth.kind = GROWTH;
            // The line break parts the ends of the grid lines from the filter of the view.
            growth.filter = ends + '\n' + source.filter;
            digest.sources.push_back(growth);
        }
        const auto isLevel = [](int id) { return all().IsLevelMark(id); };
        // What follows concerns views of an object only.
        if (!view.part_id) continue;
        Source_s levels, grid;
        levels.object = grid.object = view.part_id;
        levels.kind = LEVELS;
        grid.kind = GRIDS;
        grid.system = view.system;
        grid.box = view.box;
        // Other views of the same object may have added the levels already, since this source
        // holds nothing of the view itself.
        if (std::ranges::any_of(all().GetObjectIds(GR_O_TEXT, view.world), isLevel) && !std::ranges::count(digest.sources, levels))
            digest.sources.push_back(levels);
        if (!all().GetObjectIds(GR_O_GRID_LINE, view.world).empty()) digest.sources.push_back(grid);
        // A direction with the smaller x gives "x", otherwise "y": (0, 1) gives "x", (1, 0) gives
        // "y", and so does (1, 1). There are two entries at most, however many dimensions there
        // are.
        std::set<std::string> axes;  // along which something is measured from the grid
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
            if (const auto* d = db.store.Get<drDimension_s>(id);
                std::ranges::any_of(d->objects, [](int object) { return model().Get<db_plane_s>(object); }))
                axes.insert(std::abs(d->direction.x) < std::abs(d->direction.y) ? "x" : "y");
        // Without a system of its own the view adds neither NORTH nor DISTANCES.
        const auto system = inOwnSystem(view);
        if (system && hasNorthMark(view)) {
            Source_s& north = digest.sources.emplace_back();
            north.object = view.part_id;
            north.kind = NORTH;
            north.system = *system;
        }
        // The source pushed as GRIDS above was a copy, so this one can be used again. It keeps
        // object and box; system and filter change below, with one source for each axis.
        grid.kind = DISTANCES;
        for (const std::string& axis : axes)
            if (system) {
                grid.system = *system;
                grid.filter = axis;
                digest.sources.push_back(grid);
            }
    }
    // A set, so an object shown in several views gets one FORM.
    std::set<int> documented;
    if (typeDrawnBy(entry.kind)) {
        documented.insert(entry.object);
    } else {
        for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS)) documented.insert(db.ViewById(id)->part_id);
    }
    for (const int object : documented) {
        // Views of the model bring in a part_id of 0, and an object may have been deleted; what
        // the model does not hold has no form.
        if (!model().Find(object)) continue;
        Source_s& form = digest.sources.emplace_back();
        form.kind = FORM;
        form.object = object;
        form.filter = model::ShapeText(object);
    }
    Source_s names;
    names.kind = ATTRIBUTES;
    // Sorted and without duplicates, so neither the order nor the number of the marks changes the
    // text.
    std::set<std::string> found;
    bool areBoltsTold = false;
    for (const int id : db.store.Ids(GR_O_MARK)) {
        const drMark_s& mark = *db.store.Get<drMark_s>(id);
        // Remembered for NO_HOLES below: one mark of a bolt is enough.
        areBoltsTold |= model().Get<db_bolt_s>(mark.model) != nullptr;
        Source_s connection;
        connection.object = mark.model;
        connection.kind = KIND_SINGLE_PART;
        if (model().Get<db_joint_c_tag>(mark.model)) digest.sources.push_back(connection);
        std::vector<drMarkElement_s> elements;
        // Names with a space are left out of what is taken from the elements, because the space
        // separates the names in the filter.
        all().ParseMarkContent(all().GetStoredText(mark.content), 0, elements);
        for (const drMarkElement_s& e : elements)
            if (e.kind > 1 && !e.name.empty() && e.name.find(' ') == std::string::npos) found.insert(e.name);
    }
    for (const std::string& name : found) names.filter += name + ' ';
    if (!found.empty()) digest.sources.push_back(names);
    // Tells the sources that come from views of the model: they have a kind of 0 or more and no
    // object.
    const auto isOfModel = [](const Source_s& source) { return source.kind >= 0 && !source.object; };
    if ((found.contains("ASSEMBLY_POS") || found.contains("CAST_UNIT_POS")) && std::ranges::any_of(digest.sources, isOfModel)) {
        Source_s marks;
        marks.kind = MARKS;
        marks.filter = atMainParts;
        digest.sources.push_back(marks);
    }
    // 0 means that no view has been met yet. Views with 5, 2 and 4 leave 2.
    double dot = 0;  // of the most detailed view of the model
    bool areHolesShown = false;
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
        if (const drView_s& view = *db.ViewById(id); !view.part_id) {
            areHolesShown |= (solidModeIn(view) & solids::ModeBoltHoles) != 0;
            dot = dot > 0 ? std::min(dot, dotIn(view)) : dotIn(view);
        }
    // One view that shows bolt holes is enough to leave this source out.
    if (std::ranges::any_of(digest.sources, isOfModel) && !areHolesShown) {
        Source_s holes;
        holes.kind = NO_HOLES;
        // Both branches become a double, so the text has six decimals: "0.000000" when bolts are
        // told, "2.500000" for a dot of 2.5.
        holes.filter = std::to_string(areBoltsTold ? 0 : dot);
        digest.sources.push_back(holes);
    }
    state().current = before;
    // Cast units are left out here although typeDrawnBy gives them a type.
    if (typeDrawnBy(entry.kind) && entry.kind != KIND_CAST_UNIT) addSizes(digest.sources, entry.object);
    // Both sums cover the list as it stands, so a source added after this point would be missing
    // from them.
    digest.records = recordsOf(digest.sources);
    digest.shape = shapeOf(digest.sources);
    return digest;
}

}  // namespace drawings
