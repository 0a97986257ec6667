/*
 * Changes the label height and the shape of a detail mark record in place, keeping the dependent
 * tag texts and boundary point in step.
 */
#include "plana/classes/detail_shape.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/drawings.h"

void drSetLabelHeight(drDetailMark_s& mark, double height) {
    if (std::abs(mark.DetailMarkSymbolSize - height) < 0.01) return;
    mark.DetailMarkSymbolSize = height;
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    for (drContent_s& tag : mark.tags) {
        std::vector<drMarkElement_s> elements;
        library.ParseMarkContent(library.GetStoredText(tag.content), 0, elements);
        constexpr int ofLabel = 80;
        const auto isName = [](const drMarkElement_s& e) { return e.kind == ofLabel && e.name == "NAME"; };
        // Only tags that contain the name are rebuilt, but then all their elements take the new
        // height.
        if (std::ranges::none_of(elements, isName)) continue;
        for (drMarkElement_s& e : elements) e.height = height;
        tag.content = library.StoreText(tag.content, library.BuildMarkContent(elements));
    }
}

void drReshape(drDetailMark_s& mark, int shape) {
    if (shape == 1 && mark.shape != 1) {
        // The corner stays at the circle's radius: radius 10 gives half sides of 7.07. The way
        // back therefore needs no new boundary point.
        const double half = geometry::Distance(mark.centre, mark.boundary) / std::sqrt(2.0);
        mark.boundary = mark.centre + Vector_c{half, half, 0};
    }
    mark.shape = shape;
}
