// Which columns stand on anchors.

#include "plana/making/bases/bases.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

namespace {

// A column may lean, and be welded of plates.
bool standsUp(int part) {
    if (state().modelLibrary->IsColumn(part)) return true;
    geometry::Extrema_c box;
    if (!extentIn({{}, {1, 0, 0}, {0, 1, 0}}, part, box)) return false;
    const Vector_c size = box.max - box.min;
    // Higher than the diagonal of its box in plan: one that is 3000 high and covers 2000 by 300
    // stands up, as the diagonal is about 2022.
    return size.z > std::hypot(size.x, size.y);
}

// The axis may point either way, but may deviate by no more than about 2.5 degrees. A reference
// line with more than two points never passes.
bool areAlong(const Vector_c& bolts, int column) {  // as those of a plate that is square to a leaning column
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(column);
    return line.size() == 2 && std::abs(Dot(geometry::Normalised(line[1] - line[0]), bolts)) > 0.999;
}

bool isAtUpperEnd(int part, const Vector_c& at) {
    constexpr double level = 1;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() < 2) return false;
    const bool isAtStart = geometry::Distance(line.front(), at) < geometry::Distance(line.back(), at);
    // The end counts as the upper one unless it lies lower than the start by `level` or more. So a
    // level beam has its start as the lower and its end as the upper base, and the two stay apart.
    return isAtStart != (line.back().z > line.front().z - level);
}

// Struts, rakers and stringers of stairs stand on the floor with their lower end, however flat they lie, and beams lie on their bearing
// plates. What is bolted to other steel there is a rafter on its column.
bool standsOnFoot(int part, int group, const Vector_c& at) {
    constexpr double leastSlope = 0.17;  // 10 degrees
    model::Model_i* library = state().modelLibrary;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = library->GetReferenceLine(part);
    if (line.size() < 2) return false;
    const bool isAtStart = geometry::Distance(line.front(), at) < geometry::Distance(line.back(), at);
    // The slope is that of the leg at the foot, so a bent stringer is judged by where it begins
    // and not by its whole length.
    const Vector_c &foot = isAtStart ? line.front() : line.back(), &next = isAtStart ? line[1] : line[line.size() - 2];
    const auto isOwn = [&](int held) { return library->IsConcrete(held) || library->GetAssemblyOf(held) == library->GetAssemblyOf(part); };
    if (!std::ranges::all_of(model().Get<db_bolt_s>(group)->parts, isOwn)) return false;
    const bool isSteelBar = !library->IsConcrete(part) && !library->IsPlate(part) && !library->IsContourPlate(part);
    // The height of a unit vector is the sine of its slope, and it is negative where the part goes
    // down from here, so an upper end fails the first test. Flat steel bars pass only if concrete
    // is found under this one group.
    return geometry::Normalised(next - foot).z > leastSlope || (isSteelBar && concreteUnder({part, {group}}).concrete);
}

bool standsOnSteel(int column, const db_bolt_s& bolts) {  // as a post on a beam: nobody casts its bolts in. Loose plates are no steelwork
    model::Model_i* library = state().modelLibrary;
    const int own = library->GetAssemblyOf(column);
    return std::ranges::any_of(bolts.parts, [&](int held) {
        const int assembly = library->GetAssemblyOf(held), main = library->GetMainPart(assembly);
        return assembly != own && main && !library->IsConcrete(main) && !library->IsPlate(main) && !library->IsContourPlate(main);
    });
}

// The main part of its assembly, unless that is a frame or a stair whose other posts have plates of their own
int columnOn(int plate, int group, const Vector_c& at) {
    constexpr double beside = 50;
    const drCoordinateSystem_s global{{}, {1, 0, 0}, {0, 1, 0}};
    model::Model_i* library = state().modelLibrary;
    const int assembly = library->GetAssemblyOf(plate), main = library->GetMainPart(assembly);
    geometry::Extrema_c place;
    // The main part may be 0, which the caller skips, or the plate itself. There is nothing to
    // choose then.
    if (!main || main == plate || !extentIn(global, plate, place)) return main;
    place.Grow(beside);
    const auto standsThere = [&](int part) {
        geometry::Extrema_c own;
        return extentIn(global, part, own) && own.Overlaps(place);
    };
    // The main part goes first if it is near the plate. Only when it stands elsewhere is another
    // post of the assembly sought.
    if (standsThere(main)) return main;
    for (const int part : objectsOf(KIND_ASSEMBLY, assembly))
        if (model().Get<db_part_s>(part) && !library->IsPlate(part) && !library->IsContourPlate(part) && standsThere(part) &&
            (standsUp(part) || standsOnFoot(part, group, at)))
            return part;
    // No post is near the plate: the caller still judges whether the main part stands here.
    return main;
}

}  // namespace

NamedFilter_c::NamedFilter_c(const char* optionName) {
    int found = 0;
    if (const std::string name = option(optionName); !name.empty())
        rules = callbacks().GetDrawingFilterText(name, ".vf", "diaDrawingViewObjectGroup", &found);
    // An option that is empty, or names a filter that isn't found or has no rules, leaves the
    // filter off.
    isOn = found && !rules.empty();
}

// A filter that is on decides alone, and `otherwise` counts for nothing: it can take what the
// model would refuse and refuse what it would take.
bool NamedFilter_c::Takes(int object, bool otherwise) const { return isOn ? callbacks().PassesFilter(rules, object) != 0 : otherwise; }

// Goes from each bolt group through the parts it holds to their columns, and gathers the groups by
// column and end. The list is ordered by column, the lower base before the upper one. One group
// can belong to several bases.
std::vector<Base_s> basesAmong(const std::vector<int>& objects) {
    const NamedFilter_c columns("QZ_ANCHOR_BOLT_PLAN_COLUMN_FILTER"), anchors("QZ_ANCHOR_BOLT_PLAN_BOLT_FILTER");
    std::map<std::pair<int, bool>, Base_s> bases;  // by column
    for (const int id : objects) {
        const auto* bolts = model().Get<db_bolt_s>(id);
        if (!bolts || !anchors.Takes(id, true)) continue;
        const std::vector<Vector_c> places = model::objects::BoltPoints(*bolts);
        // Below, the first place stands for the whole group.
        if (places.empty()) continue;
        const Vector_c axis = geometry::TransformDirection(model::objects::BoltSystem(*bolts).toGlobal, {0, 0, 1});
        // Up to about 8 degrees off the vertical. Other groups count only if they run along their
        // column.
        const bool areUpright = std::abs(axis.z) > 0.99;
        for (const int part : bolts->parts) {
            const int column = columnOn(part, id, places.front());
            if (!column || !(areUpright || areAlong(axis, column))) continue;
            const bool isColumn = (standsUp(column) && !standsOnSteel(column, *bolts)) || standsOnFoot(column, id, places.front());
            if (!columns.Takes(column, isColumn)) continue;
            // What stands up has one base, whichever end its bolts are at; only struts, beams and
            // the like are told apart by their ends.
            const bool isUpper = !standsUp(column) && isAtUpperEnd(column, places.front());
            Base_s& base = bases[{column, isUpper}];
            base.column = column;
            base.isUpper = isUpper;
            // A plate and the column welded to it can both be held by the group, and both lead
            // here.
            if (!std::ranges::count(base.bolts, id)) base.bolts.push_back(id);
        }
    }
    std::vector<Base_s> list;
    for (const auto& [place, base] : bases) list.push_back(base);
    return list;
}

// The view lists its own records; the search needs the objects of the model behind them.
std::vector<Base_s> basesIn(const drView_s& view) {
    std::vector<int> objects;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) objects.push_back(all().GetModelObject(id));
    return basesAmong(objects);
}

}  // namespace drawings
