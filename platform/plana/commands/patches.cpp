// Patches: areas in the colour of the background, which cover what lies under them.

#include <cmath>

#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

std::unique_ptr<drObject_c> insertPatch(int view, const std::vector<Vector_c>& corners) {
    constexpr int background = 150;
    auto patch = drawings::Drawings_i::Get()->GetPolygon(0, view);
    patch->SetPolygon(grclaPolygon_c(corners));
    drHatch_s cover;
    cover.hatch_name = "hardware_SOLID";
    cover.hatch_color = background;
    patch->SetHatch(cover);
    patch->SetColour(background);
    return patch->Insert() ? std::move(patch) : nullptr;
}

}  // namespace

// A rectangle with these opposite corners.
std::unique_ptr<drObject_c> drawings::DrawingCommands_i::CreatePatch(int view, const Vector_c& a, const Vector_c& b) {
    if (std::abs(a.x - b.x) < 0.01 || std::abs(a.y - b.y) < 0.01) return nullptr;
    return insertPatch(view, {a, {b.x, a.y, a.z}, {b.x, b.y, a.z}, {a.x, b.y, a.z}});
}

// A strip that is a millimetre wide on paper.
std::unique_ptr<drObject_c> grclaView_c::CreateLinePatch(const Vector_c& a, const Vector_c& b) {
    const Vector_c along = geometry::Normalised(b - a);
    if (geometry::Length(along) < 0.5) return nullptr;
    const Vector_c across = Vector_c{-along.y, along.x, 0} * (0.5 * drawings::Drawings_i::Get()->GetViewScale(GetWorld()));
    return insertPatch(GetWorld(), {a - across, b - across, b + across, a + across});
}
