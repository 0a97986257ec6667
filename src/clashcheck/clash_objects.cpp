/*
 * Turns the user's selection into the lists that a clash check works on, and writes the engine's
 * share as surfaces in metres. expClashCheckCollect unfolds components and assemblies down to
 * their members and sorts these into the engine's map and the program's own list, with reference
 * models apart. expClashCheckWriteInput then builds a mesh for the objects in the map, names the
 * groups that need no test and hands the reference models on.
 */
#include "clashcheck/clash_objects.h"

#include <algorithm>
#include <unordered_set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/inquire/content_value.h"
#include "corpa/records/types.h"
#include "fundora/cancel.h"
#include "geometry/vector_math.h"
#include "plana/types.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "voluma/query_interface.h"

namespace {

constexpr int inComponent = 100;  // added to most selection types

// Parts and surface treatments land in both lists, bolts and bars only in ours, pours only in
// engine. The seen ids keep an object from being listed twice when it is selected by itself and
// within an assembly, and they end the recursion if members refer back.
class Collector_c {
public:
    void Add(int id) {
        const int type = sel_get_object_select_type(id);
        if (!seen.insert(id).second) return;
        // A type of inComponent + SEL_PART is treated like SEL_PART, while SEL_POUR is compared
        // before the remainder is taken.
        switch (type == SEL_POUR ? type : type % inComponent) {
            case SEL_PART:
            case SEL_SURFACE: objects.engine.emplace(id, clashSelected); [[fallthrough]];
            case SEL_BOLTS:
            case SEL_REBAR: objects.ours.push_back(id); break;
            case SEL_POUR: objects.engine.emplace(id, clashPour); break;
            case SEL_JOINT:
            case SEL_MACRO:  // one inside another, or in an assembly
                for (const int member : models().GetChildren(id)) Add(member);
                break;
            case SEL_ASSEMBLY:  // with its bolts
                for (const int member : model::GetListedMembers(id)) Add(member);
                break;
            default: break;
        }
    }

    clashObjects_s objects;

private:
    std::unordered_set<int> seen;
};

}  // namespace

bool clashObjects_s::NeedsEngine() const {
    // Selected parts are in engine too, but by themselves they don't need it, as the program tests
    // them against each other.
    return !references.empty() || std::ranges::any_of(engine, [](const auto& object) { return object.second == clashPour; });
}

clashObjects_s expClashCheckCollect() {
    Collector_c collector;
    drSelection_t selected;
    selt_get_selected_list(selected);
    for (const drSelected_s& row : selected) {
        if (cncl_cancel_pressed()) break;
        if (row.type == SEL_REFERENCE)
            collector.objects.references.push_back(row);
        else if (row.type < GR_O_TEXT)
            collector.Add(row.id);
    }
    // A member of a local variable isn't moved on return by itself; without std::move the lists
    // would be copied.
    return std::move(collector.objects);
}

bool expClashCheckBuildGeometry(GeometryObjectLib::CGeometryContainer& container, int id) {
    constexpr unsigned clashMode = solids::ModeUsual | solids::ModeClashBolts;
    constexpr double shortest = 0.1, metres = 0.001;
    const solids::SolidMode mode(clashMode);
    const int accuracy = optOptions_c::Get().GetBool("QZ_USE_EXACT_SOLID_FOR_CLASH_CHECK") ? -1 : 0;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id, accuracy);
    if (!solid) return false;
    // True with an empty container: the object has a body but adds no faces of its own.
    if (solid->flags & solids::SolidInPour) return true;  // the pour stands for it

    // The ends of very short edges become one corner, the same for all faces that meet there, so that the surface stays closed.
    std::vector<int> corners(solid->vertices.size());
    for (size_t i = 0; i < corners.size(); ++i) corners[i] = static_cast<int>(i);
    for (const solids::Edge_s& edge : solid->edges) {
        const auto [first, second] = std::minmax(edge.a, edge.b);
        // Both ends must still be their own corner, so a vertex moves at most once and by no more
        // than 0.1. If edge 4-7 is 0.05 long, corners[7] becomes 4, and loops through 7 use the
        // point of 4.
        if (corners[first] == first && corners[second] == second &&
            geometry::Distance(solid->vertices[first], solid->vertices[second]) <= shortest)
            corners[second] = first;
    }
    for (const solids::Face_s& face : solid->faces) {
        GeometryObjectLib::CGeometryFace& outline = container.AddFace();
        for (int i = 0; i < face.loopCount; ++i) {
            // The first loop is the outline of the face, later ones are its holes. A coordinate of
            // 2500 becomes 2.5.
            GeometryObjectLib::CGeometryLoop& loop = i ? outline.AddHole() : outline;
            for (const int vertex : solid->loops[face.firstLoop + i].vertices) loop.AddVertex(solid->vertices[corners[vertex]] * metres);
            loop.Close(false);
        }
    }
    return true;
}

void expClashCheckWriteInput(ClashCheckInputWriter& writer, const clashObjects_s& objects, clashReferenceIds_t& ids, bool betweenReferences,
                             bool insideReferences) {
    // A pair given here is one that the engine leaves out. After these two it still tests pours
    // against each other and selected objects against reference models.
    writer.AddPair(clashPour, clashSelected);
    writer.AddPair(clashSelected, clashSelected);  // the program tests these itself
    for (const auto& [id, group] : objects.engine) {
        GeometryObjectLib::CGeometryContainer surface;
        if (expClashCheckBuildGeometry(surface, id)) writer.AddMesh(id, group, surface);
    }
    if (!objects.references.empty()) expClashCheckWriteReferences(writer, objects.references, ids, betweenReferences, insideReferences);
}
