/*
 * Builds the one-line text that tells a part or assembly apart from others in a browser row. The
 * grids are fetched once in the constructor and reused by each call, so a grid changed later shows
 * up only through a new object.
 */
#include "catalogs/browser/row_names.h"

#include <cmath>

#include "base/model_library.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/conversion.h"
#include "geometry/current_system.h"
#include "plana/drawings.h"

diaRowNames_c::diaRowNames_c() : grids(model::objects::AllGrids()) {}

std::string diaRowNames_c::Of(int object) const {
    const model::store::Store_c& store = model::store::Db();
    const db_assembly_s* const assembly = store.Get<db_assembly_s>(object);
    // An assembly is described by its main part: profile, axis and numbering come from there,
    // while its own name wins unless empty.
    const db_part_s* const part = store.Get<db_part_s>(assembly ? assembly->mainObject : object);
    if (!part) return "";
    constexpr int ofAssembly = 1, ofPart = 2;
    std::string text;
    // Empty words are skipped together with their separator, so a missing name leaves no double
    // blank.
    const auto add = [&text](const std::string& word, const char* separator) {
        if (!word.empty()) text += (text.empty() ? "" : separator) + word;
    };
    if (models().IsNumbered(part->id)) add(drawings::Drawings_i::Get()->GetPositionText(part->id, assembly ? ofAssembly : ofPart), " ");
    add(assembly && !assembly->name.empty() ? assembly->name : part->name, " ");
    if (!models().IsItem(part->id)) add(models().ProfileToCurrent(part->profile), " ");

    const std::vector<Vector_c> axis = models().GetAxisPoints(part->id);
    if (axis.empty()) return text;
    const Vector_c start = geometry::ToGlobal(axis.front());  // wherever the work plane is
    const auto [x, y] = model::objects::CrossingAt(grids, start);
    if (!x.empty() || !y.empty()) add(y + '/' + x, ", ");
    // Rounded before either branch, so imperial text starts from a whole number too.
    const double height = std::round(start.z);
    const bool isImperial = conversion::get_use_imperial_units();
    add(isImperial ? conversion::auto_create_value_text(1, height, 0, 0) : std::to_string(std::lround(height)), ", ");
    return text;
}
