// What gets no mark though the settings want some: by options, or because another view has a better place for it.

#include "plana/making/marks/wanted.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>
#include <vector>

#include "corpa/objects/bolts.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "os/text.h"
#include "plana/firm_options.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/trees/tree.h"
#include "plana/view_map.h"

namespace drawings {

// What the options leave without marks
bool isOmitted(int object, const drView_s& view) {
    if (const auto* bolts = model().Get<db_bolt_s>(object)) {
        const std::string omitted = option("QZ_OMITTED_BOLT_ASSEMBLY_TYPE");
        const bool areShown =
            bolts->parts.size() > 1 && all().GetDrawingObjectOf(object, view.world);  // their holes alone have to be drilled
        const std::string type = option("QZ_OMITTED_BOLT_TYPE"),
                          diameter = option(isPlan(view) ? "QZ_GA_OMITTED_DIAMETER_TYPE" : "QZ_OMITTED_DIAMETER_TYPE");
        if (areShown && ((!type.empty() && os::CompareNoCase(bolts->standard, type) == 0) ||
                         (!diameter.empty() && std::abs(std::atof(diameter.c_str()) - bolts->size) < 0.01)))
            return true;
        const bool withHidden = isTurnedOn(isPlan(view) ? "QZ_BOLT_MARK_IS_ALWAYS_VISIBLE_IN_GA" : "QZ_BOLT_MARK_IS_ALWAYS_VISIBLE");
        if (areShown && !withHidden && !isSeenIn(view, object)) return true;
        std::string own;  // "Site", "Workshop"
        return !omitted.empty() && areShown && all().GetReportProperty("BOLT_SITE_WORKSHOP", object, own) &&
               os::CompareNoCase(own, omitted) == 0;
    }
    return isPlan(view) && boolOption("QZ_OMIT_MARKS_OF_HIDDEN_PARTS_IN_GA_DRAWINGS") && model().Get<db_part_s>(object) &&
           !isSeenIn(view, object);
}

// Leaves of a wall that the view sees one behind the other: marks would all point to one spot.
bool isAmongLeaves(int part, const drView_s& view) {
    geometry::Extrema_c own;
    if (!view.part_id || !isConcrete(part) || !extentIn(view.system, part, own)) return false;
    const auto holdsMiddle = [](const geometry::Extrema_c& box, const geometry::Extrema_c& of) {
        const Vector_c middle = (of.min + of.max) / 2;
        return middle.x > box.min.x && middle.x < box.max.x && middle.y > box.min.y && middle.y < box.max.y;
    };
    return std::ranges::any_of(partsIn(view), [&](int other) {
        geometry::Extrema_c box;
        return other != part && isConcrete(other) && extentIn(view.system, other, box) && holdsMiddle(own, box) && holdsMiddle(box, own);
    });
}

bool goThroughNothing(const db_bolt_s& bolts) {
    const auto isAlone = [](const model::objects::BoltStack_s& stack) { return stack.parts == 0; };
    return !model::objects::SizesOf(bolts, 0).stud && std::ranges::all_of(model::objects::StacksOf(bolts.id), isAlone);
}

bool isBestViewOfLeaf(const drView_s& view, const drPart_s& part) {
    return isBestView(view, [&part](const drView_s& other) {
        const bool isMarked = std::ranges::count(partsIn(other), part.model) && wantsMark(markSetFor(other, part), part, other);
        return !isMarked ? unseen : isAmongLeaves(part.model, other) ? 0 : 10;
    });
}

// The view looks at the treated face, or else along it: seen through the part, the treatment would seem to lie on the other side.
bool isBestViewOfTreatment(const drView_s& view, int treatment) {
    const std::vector<model::objects::TreatedArea_s> areas = model::objects::TreatedAreas(*model().Get<db_surface_s>(treatment));
    return isBestView(view, [&](const drView_s& other) {
        drPart_s shown;
        if (!all().ReadPartRecord(treatment, other.world, shown) || !wantsMark(markSetFor(other, shown), shown, other)) return unseen;
        const geoTransformation_t system = systemOf(other.system);
        double facing = -1;
        for (const auto& area : areas) facing = std::max(facing, geometry::TransformDirection(system.toLocal, area.outward).z);
        return 10 * facing;
    });
}

}  // namespace drawings
