/*
 * Turns those elements of marks that are no plain text into pictures with a known size. pictureOf
 * chooses between the bending shape of a bar, drawn from its strokes and texts, and a template
 * that is filled with the values of the object. Both ways end in finished, which moves the picture
 * so that its lower left corner is the origin, as the layout of blocks expects. Whatever can't be
 * made comes back without a primitive, and the caller then treats the element as text.
 */
#include "plana/trees/content_pictures.h"

#include <algorithm>
#include <bit>

#include "corpa/inquire/bar_picture.h"
#include "geometry/vector_math.h"
#include "plana/mark_words.h"
#include "plana/presentation_file.h"
#include "plana/presentation_model.h"
#include "plana/pullout.h"
#include "plana/state.h"
#include "plana/trees/tree.h"

namespace drawings {

namespace {

// Takes the tree over and measures it by the box that is handed in. A missing tree or an empty box
// gives the empty picture with width and height 0.
ContentPicture_s finished(std::unique_ptr<grprPrimitive_c> tree, const geometry::Extrema_c& box) {
    if (!tree || box.IsEmpty()) return {};
    grprPlace(*tree, {-box.min.x, -box.min.y, 0});
    return {std::move(tree), box.max.x - box.min.x, box.max.y - box.min.y};
}

// Translates the properties of the element into settings for the drawing of the bar, with scales
// that lead from the model straight to paper.
model::PictureSettings_s settingsOf(const drPullout_s& wanted, int world) {
    // At a view scale of 20 this is 0.05. The lower limit keeps a missing scale from dividing by
    // zero.
    const double inView = 1 / std::max(all().GetViewScale(world), 1e-3);
    const auto factor = [](double value) { return value > 0 ? value : 1; };
    // One common factor counts for both directions, two separate ones each for their own, and in
    // the other cases both are 1. Factors that are zero or negative count as 1.
    const double x = wanted.scaleType == PULLOUT_SCALED         ? factor(wanted.scale)
                     : wanted.scaleType == PULLOUT_SCALED_APART ? factor(wanted.scaleX)
                                                                : 1,
                 y = wanted.scaleType == PULLOUT_SCALED_APART ? factor(wanted.scaleY) : x;
    model::PictureSettings_s settings{.scale = {x * inView, y * inView, inView},
                                      .exaggeration = wanted.exaggeration,
                                      .endMark = wanted.endMarks,
                                      .dimensions = wanted.dimensions,
                                      .bendingRadius = wanted.bendingRadius,
                                      .bendingAngle = wanted.bendingAngle};
    settings.isUpright = wanted.side == PULLOUT_UPRIGHT;
    // Without a drawing or its view there is nothing to look along, and the setting keeps its
    // default.
    const drView_s* view = wanted.side == PULLOUT_AS_SEEN && state().current ? state().current->View(world) : nullptr;
    if (view) {
        const geoTransformation_t system = systemOf(view->system);
        settings.seenAlong = {geometry::TransformDirection(system.toGlobal, {1, 0, 0}),
                              geometry::TransformDirection(system.toGlobal, {0, 1, 0})};
    }
    return settings;
}

// An object that yields no bar shape gives an empty picture. The same font is used to measure the
// texts and to write them, so the places that were worked out for them hold.
ContentPicture_s drawBending(const drMarkElement_s& element, int object, int world) {
    const model::BarPicture_c source(object);
    if (source.IsEmpty()) return {};
    drFont_c font;
    font.SetName(element.font);
    font.SetHeight(element.height);
    font.SetColour(element.colour);
    drDimension_s whole;
    // Precision 1 stands for no decimals when the length is formatted.
    whole.precision = 1;
    const model::Picture_s picture = source.Draw(
        settingsOf(std::bit_cast<drPullout_s>(element.pullout), world),
        {.height = element.height,
         .widthOf = [&](const std::string& text) { return widthOf(text, font); },
         .lengthOf = [&](double length) { return boolOption("QZ_IMPERIAL") ? lengthText(length) : all().FormatDimension(whole, length); },
         .isAngleFramed = boolOption("QZ_REBAR_PULLOUT_ANGLE_TEXT_FRAME"),
         .isAngleUnderlined = boolOption("QZ_REBAR_PULLOUT_ANGLE_TEXT_UNDERLINE")});
    const auto colour = static_cast<uint8_t>(element.colour);
    auto tree = std::make_unique<grprGraphicalPrimitiveGroup_ci>(colour, int16_t(1), uint8_t(1), grprDrawState{});
    for (const model::Picture_s::Stroke_s& stroke : picture.strokes)
        if (stroke.arc == 0)
            tree->Add(new grprLineSegmentPrimitive_ci(stroke.from, stroke.to));
        else
            tree->Add(new grprArcSegmentPrimitive_ci(stroke.from, stroke.to, stroke.arc));
    for (const model::Picture_s::Text_s& text : picture.texts)
        tree->Add(new grprTextPrimitive_ci(text.text, element.font, text.position, text.angle, element.height, 0));
    return finished(std::move(tree), picture.box);
}

// The steps depend on each other: the output is created first, placed while the segment is open,
// taken out of the helper, and deleted at last under the same name. When it can't be created,
// there is nothing to delete.
ContentPicture_s fillTemplate(const std::string& name, int object, int world) {
    if (name.empty() || !callbacks().CreateDrawingTemplateOutput(name, world)) return {};
    grprPresentationModelHelper_ci helper;
    helper.OpenSegment(object, LEVEL_MARK, GR_O_MARK, 0);
    callbacks().PlaceTemplateOutput(name, object, 1, 0, 0, 1, 0);
    std::unique_ptr<grprGraphicalSegment_ci> tree = helper.GetCreatedSegment();
    // Deleted even if no segment came out, so that the next mark with this template starts afresh.
    callbacks().DeleteDrawingTemplateOutput(name);
    const geometry::Extrema_c box = tree ? grprGetExtrema(*tree) : geometry::Extrema_c();
    return finished(std::move(tree), box);
}

}  // namespace

// Object 0 stands for a text that belongs to nothing in the model, so it has neither a bar nor
// values to show.
ContentPicture_s pictureOf(const drMarkElement_s& element, int object, int world) {
    if (!object) return {};
    if (element.kind == bendingPicture) return drawBending(element, object, world);
    return element.kind == markTemplate ? fillTemplate(element.name, object, world) : ContentPicture_s();
}

}  // namespace drawings
