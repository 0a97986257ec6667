#include "plana/making/cut_faces.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "plana/making/features.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_bits.h"

namespace drawings {

namespace {

bool isOfBuilding(const drView_s& view) {
    const bool isFlat = view.view_type == GR_V_MODEL || (view.view_type == GR_V_GRABBED && !(view.placement & DR_VIEW_OBLIQUE));
    return isFlat && !view.part_id && view.curve.empty();
}

}  // namespace

bool hasCutPlane(const drView_s& view) { return isSection(view) || view.placement & DR_VIEW_OF_SECTION; }

bool isCutFaceShown(const drView_s& view, const drPart_s& part) {
    if (hasCutPlane(view)) return true;
    if (part.kind != GR_K_PART || !isOfBuilding(view)) return false;
    const std::string& hatch = part.section_hatch.value.hatch_name;
    if (hatch == "None") return false;
    if (hatch == "Automatic" && hatchOfMaterial(part.model) == std::string_view("steel")) return false;  // thinner than its lines
    geometry::Extrema_c box;
    if (!extentIn(view, part.model, box) || box.max.z < view.box.max.z + 1 || box.min.z > view.box.max.z - 1) return false;
    const Vector_c size = box.max - box.min;
    const bool isLyingInPlane = 2 * size.z < std::min(size.x, size.y);  // as a floor in its plan: its hatch would cover all the rest
    return !isLyingInPlane;
}

const char* hatchOfMaterial(int object) {
    const auto* part = model().Get<db_part_s>(object);
    int type = 1;
    if (part) catalogs::MaterialCatalog_i::Get()->GetMaterialType(part->material, type);
    const bool isInsulation = type == 6 && state().modelLibrary && state().modelLibrary->IsConcrete(object);  // a leaf that isn't poured
    return isInsulation ? "insulation" : type == 2 ? "concrete" : type == 5 ? "wood" : "steel";
}

}  // namespace drawings
