// Whether an object is still the piece for which the drawing was made, as the numbering compares them.

#include "plana/digests/digest.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "corpa/model/likeness.h"
#include "geometry/current_system.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

bool isOfForm(int object, const Source_s& form) {
    const geometry::SystemScope global{geoTransformation_t()};
    return form.filter == model::ShapeText(object);
}

std::string restOf(const std::vector<Source_s>& sources) { return std::to_string(shapeOf(sources, Sizes_e::Apart)) + ' '; }

}  // namespace

// It could have the mark that the drawing was made for. Drawings of earlier releases don't tell.
bool isOfItsForm(int object, const Digest_s& digest) {
    const auto form = std::ranges::find(digest.sources, FORM, &Source_s::kind);
    return form == digest.sources.end() || isOfForm(object, *form);
}

bool isShownByAnother(int object, const Digest_s& digest) {
    const auto form = std::ranges::find(digest.sources, FORM, &Source_s::kind);
    return form != digest.sources.end() && form->object != object;
}

// What the numbering tells apart is something else for the workshop, also where the picture is the same.
bool areFormsAsTheyWere(int documented, const std::vector<Source_s>& sources) {
    return std::ranges::all_of(sources, [documented](const Source_s& source) {
        const int object = documented ? documented : source.object;
        return source.kind != FORM || !model().Find(object) || isOfForm(object, source);
    });
}

void addSizes(std::vector<Source_s>& sources, int documented) {
    const auto isOfIt = [](const Source_s& source) { return source.kind < 0 || (source.object && source.filter.empty()); };
    const geometry::SystemScope global{geoTransformation_t()};
    const auto system = std::ranges::all_of(sources, isOfIt) ? ownSystem(documented) : std::nullopt;
    const std::string sizes = system ? model::SizesText(documented, systemOf(*system).toLocal) : std::string();
    if (sizes.empty()) return;
    Source_s own;
    own.kind = SIZES;
    own.object = documented;
    own.filter = restOf(sources) + sizes;
    sources.push_back(own);
}

// Lengths that differ from those on the sheet by less than the tolerance of the numbering make no other piece.
bool areSizesAsTheyWere(int documented, const std::vector<Source_s>& sources) {
    const auto own = std::ranges::find(sources, SIZES, &Source_s::kind);
    if (own == sources.end() || own->object != documented || !model().Find(documented)) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::string rest = restOf(sources);
    const auto system = own->filter.starts_with(rest) ? ownSystem(documented) : std::nullopt;
    return system && model::HasSizes(documented, systemOf(*system).toLocal, own->filter.substr(rest.size()));
}

}  // namespace drawings
