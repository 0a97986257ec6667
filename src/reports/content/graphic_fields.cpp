/*
 * Draws the graphic fields of templates: either the built-in picture of a bar or what a plug-in
 * creates for the field's name. tplDrawGraphicField reads place and size, chooses between the two
 * and lets the graphics go into the open segment or, for HTML, into one of its own, which is then
 * painted in a temporary world, rasterised and written as a PNG. Text is measured and drawn
 * through the shared template drawer, so its current font matters throughout.
 */
#include "reports/content/graphic_fields.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <optional>

#include "base/kit/groups.h"
#include "base/options/opt_options.h"
#include "corpa/inquire/bar_picture.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "lineara/lineara.h"
#include "pixela/raster.h"
#include "plana/drawer.h"
#include "plana/drawings.h"
#include "plana/kit_painter.h"
#include "plana/presentation_model.h"
#include "reports/content/template_drawer.h"
#include "reports/content/tpl_handler.h"
#include "reports/content/value_format.h"

using namespace Wenta;

namespace {

grprPresentationPluginCaller_c* plugins = nullptr;

bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

struct Field_s {
    double x, y, width, height;
    std::string name;
};

// The scale applies to the fallback values too: at scale 2 a field without a width becomes 100
// wide. The origin is added as it comes, unscaled.
Field_s ReadFieldGeometry(DtElement& element, double scale, const DtOrigin_s& origin) {
    const auto value = TplMake<DtValue>();
    const auto number = [&](const char* key, double otherwise) {
        double read = otherwise;
        return (element.GetValue(key, value.get()) == 0 && value->GetDouble(&read) == 0 ? read : otherwise) * scale;
    };
    Field_s field{origin.x + number("x", 0), origin.y + number("y", 0), number("width", 50), number("height", 10), {}};
    if (const char* name; element.GetValue(DT_NAME, value.get()) == 0 && value->GetText(&name) == 0) field.name = name;
    return field;
}

// --- The picture of the model

class Font_c {
public:
    // The attempt to set the text decides the kind of font: if kit_dxg_settext answers 0 the name
    // is treated as a stroke font, otherwise Set and LengthOf use the other pair of drawer calls.
    Font_c(const std::string& name, double height, int colour)
        : name(name), height(height), colour(colour), isStroke(kit_dxg_settext(name.c_str(), 0, 1, 0, 0, height, 0) == 0) {}

    void Set() const {
        if (isStroke)
            GetTemplateDrawer().SetGraphicText(name.c_str(), colour, 1, 0, 0, height, 0);
        else
            GetTemplateDrawer().SetText(name.c_str(), 0, height, colour, 0);
    }
    // The drawer receives only the text here, so Set must have been called for this font before
    // the length means anything.
    double LengthOf(const std::string& text) const {
        return isStroke ? GetTemplateDrawer().TextLength(text.c_str()) : GetTemplateDrawer().TextLength2(text.c_str());
    }

private:
    // A reference, so the string passed to the constructor must outlive the font.
    const std::string& name;
    double height;
    int colour;
    bool isStroke;
};

// Looks for the largest text height at which the picture fits the field, then centres it and draws
// bars, other lines and texts in that order. An empty source or a field without extent draws
// nothing.
void tplDrawGraphicFieldPicture(std::pair<int, int> object, const Field_s& field, tplPictureSettings_s settings,
                                const std::string& fontName, double fontSize, int colour) {
    const model::BarPicture_c source(object.first, object.second);
    if (source.IsEmpty() || std::abs(field.width) <= 0.001 || std::abs(field.height) <= 0.001) return;
    // Empty at first because the text callbacks below refer to it; it has to be filled before the
    // first call of at, which is where they are used.
    std::optional<Font_c> font;
    model::PictureTexts_s texts{.widthOf = [&](const std::string& text) { return font->LengthOf(text); },
                                .lengthOf =
                                    [](double length) {
                                        tplValueFormatter_s formatter;
                                        formatter.value = length;
                                        std::string text;
                                        formatter.Format("Length", "", text);
                                        return text;
                                    },
                                .isAngleFramed = isOn("QZ_REBAR_PULLOUT_ANGLE_TEXT_FRAME"),
                                .isAngleUnderlined = isOn("QZ_REBAR_PULLOUT_ANGLE_TEXT_UNDERLINE")};
    const auto at = [&](double scale) {
        std::ranges::fill(settings.scale, scale);
        return source.Draw(settings, texts);
    };
    const auto sizeOf = [](const model::Picture_s& picture) {
        return tplSize_s{picture.box.max.x - picture.box.min.x, picture.box.max.y - picture.box.min.y};
    };
    // Taken now, because at overwrites every entry of settings.scale with the scale it tries.
    const double wantedScale = settings.scale[0];
    model::Picture_s picture;
    constexpr double smallest = 0.5, step = 0.85;
    // Each round makes the text 0.85 times as high and fits the scale anew. From a height of 2 the
    // rounds use 2, 1.7, 1.445, about 1.23 and about 1.04; the next would fall below half of the
    // first, so the last picture is taken even if it is still too large.
    for (double textHeight = fontSize;; textHeight *= step) {  // long figures, as of feet and inches
        font.emplace(fontName, textHeight, colour);
        font->Set();
        texts.height = textHeight;
        const auto measure = [&](double tried) { return sizeOf(at(tried)); };
        // The fitting returns only a scale, so the picture is made once more at that scale.
        picture = at(tplFitPictureScale(wantedScale, {field.width, field.height}, measure));
        const auto [width, height] = sizeOf(picture);
        const bool canShrink = textHeight * step > smallest * fontSize;  // not where a template has 0
        if (!canShrink || (width <= field.width && height <= field.height)) break;
    }
    const auto [width, height] = sizeOf(picture);
    // Subtracting the box minimum allows for pictures that do not start at zero. With a field from
    // 10 to 60 and a picture from -5 to 25, dx is 10 + 10 + 5 = 25, so it lands from 20 to 50 with
    // 10 free on each side.
    const double dx = field.x + (field.width - width) / 2 - picture.box.min.x,
                 dy = field.y + (field.height - height) / 2 - picture.box.min.y;

    DtDrawerInterface& drawer = GetTemplateDrawer();
    drawer.SetColour(colour);
    drawer.SetLineType(1);
    // Two passes put the thin lines over the thick bars and change the line width only once
    // between them.
    for (const bool isBar : {true, false}) {
        constexpr int thick = 3, thin = 1;
        drawer.SetLineWidth(isBar ? thick : thin);
        for (const model::Picture_s::Stroke_s& stroke : picture.strokes) {
            if (stroke.isBar != isBar) continue;
            drawer.MoveTo(stroke.from.x + dx, stroke.from.y + dy);
            drawer.ArcTo(stroke.to.x + dx, stroke.to.y + dy, stroke.arc);
        }
    }
    font->Set();
    for (const model::Picture_s::Text_s& text : picture.texts)
        drawer.Text(text.position.x + dx, text.position.y + dy, text.angle, text.text.c_str());
}

// Hands the plug-in the field's outline as a closed frame and adds the group it returns. Without a
// registered caller only a message is logged, and a null group adds nothing.
void drawPluginField(int object, const Field_s& field) {
    if (!plugins) return logPrintf(1, "Calling plugin %s without plug-in interface\n", field.name.c_str());
    logPrintf(1, "Calling plugin %s\n", field.name.c_str());
    grprDrawState state;
    grprDrawState_Init(state);
    grprGraphicalSegment_ci frame(object, 153, 1, 1, state);
    const Vector_c corners[] = {{field.x, field.y, 0},
                                {field.x + field.width, field.y, 0},
                                {field.x + field.width, field.y + field.height, 0},
                                {field.x, field.y + field.height, 0}};
    // The remainder joins the last corner to the first, which closes the frame.
    for (int i = 0; i < 4; ++i) frame.Add(new grprLineSegmentPrimitive_ci(corners[i], corners[(i + 1) % 4]));
    if (auto group = plugins->CreateFieldGraphics(object, field.name.c_str(), frame))
        grprPresentationModelHelper_ci::AddGroup(group.release());
}

// --- Files for web pages

constexpr int reduction = 3;  // drawn larger by this factor, then averaged

bool tplWritePicture(ripoutput_s* output, const std::string& file) {
    constexpr int png = 25;
    ras_image_s* const whole = rip_getrasimage(output);
    if (!whole) return false;
    const int width = ras_getwidth(whole), height = ras_getheight(whole);
    // At least one pixel each way, so that a very narrow image does not round down to zero.
    ras_image_s* const picture =
        ras_create(std::max(width / reduction, 1), std::max(height / reduction, 1), ras_getdepth(whole), ras_getflags(whole));
    bool isWritten = picture && ras_scale_avgc(picture, whole, 0, 0, width, height) == 0 && ras_write(picture, file.c_str(), png) == 0;
    if (picture) ras_destroy(picture);
    // The big picture is the image before reduction. Its writing is attempted even if the small
    // one failed, and its own failure also makes the result false.
    if (isOn("QZ_CREATE_ALSO_BIG_HTML_REPORT_PICTURES")) isWritten &= ras_write(whole, tplBigPictureName(file).c_str(), png) == 0;
    ras_destroy(whole);
    return isWritten;
}

// Works out the image size, draws the world into it and writes the file. For a field of 50 by 10
// and a pixel width of 200 alone, the raster is 600 by 120 and the picture 200 by 40; with neither
// given it is 591 by 119, reduced to 197 by 39.
bool tplRenderWorldToPicture(dxkworld_s* world, const Field_s& field, int pixelWidth, int pixelHeight, const std::string& file) {
    constexpr int resolution = reduction * 100;  // dots per inch
    const auto pixels = [](double length) { return 1 + int(resolution * length / 25.4); };
    const bool hasWidth = pixelWidth > 0, hasHeight = pixelHeight > 0;  // one alone keeps the field's proportions
    const int width = hasWidth    ? reduction * pixelWidth
                      : hasHeight ? int(std::lround(reduction * pixelHeight * field.width / field.height))
                                  : pixels(field.width);
    const int height = hasHeight  ? reduction * pixelHeight
                       : hasWidth ? int(std::lround(reduction * pixelWidth * field.height / field.width))
                                  : pixels(field.height);
    ripoutput_s* const output = rip_createoutput(1, 1, 1, width, height, resolution);
    ntoutput_s* const page = output ? rip_getntoutput(output) : nullptr;
    if (!page) return false;
    nt_setlinewidthscale(page, 0.9);
    for (const int white : {1, 153}) nt_setcolor_rgb(page, 1, white, 0, 0, 0);  // the usual inks on a dark screen
    nt_startdocument(page);
    nt_startpage(page);
    if (ntwindow_s* window = nt_createwindow(page, "rip", 0, 0, field.width, field.height)) {
        // Half a unit more on each side keeps lines that lie on the field's edge from being cut in
        // half.
        nt_connectworldarea(window, world, field.x - 0.5, field.y - 0.5, field.x + field.width + 0.5, field.y + field.height + 0.5);
        nt_drawwindow(window);
        nt_deletewindow(window);
    }
    nt_endpage(page);
    nt_enddocument(page);
    // Has to come after the document has ended and before the output that holds the image is
    // deleted.
    const bool isWritten = tplWritePicture(output, file);
    rip_deleteoutput(output);
    return isWritten;
}

// Paints the graphics into a world made just for this and removes it afterwards. The world that
// was current is noted before the new one is created, so that it can be made current again.
bool tplMakeFieldPicture(const grprPrimitive_c& graphics, const Field_s& field, int pixelWidth, int pixelHeight, const std::string& file) {
    dxkworld_s *const before = dxw_getcurrentworld(), *const world = dxw_createworld("GraphicFieldWorld");
    if (!world) return false;
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    const bool isBlack = isOn("QZ_BLACK_DRAWING_BACKGROUND");
    dxw_setcurrentworld(world);
    dxg_setvisiblerange(-1, -1);
    grprPaint(graphics);
    if (isBlack) plana.BeginPictureColours();
    const bool isMade = tplRenderWorldToPicture(world, field, pixelWidth, pixelHeight, file);
    if (isBlack) plana.EndPictureColours();
    // Done while the temporary world is still the current one; after the switch back it would no
    // longer be aimed at that world.
    dxs_deletesegment_all(0);
    dxw_setcurrentworld(before);
    dxw_deleteworld(world);
    return isMade;
}

}  // namespace

// Only the pointer is kept, so the caller object must outlive its use here; null turns plug-in
// fields off.
void SetPresentationPluginCaller(grprPresentationPluginCaller_c* caller) { plugins = caller; }

// Finds a scale at which the measured size fits, with at most ten measurements in both loops
// together. The first loop halves until the size fits, the second enlarges again. If nothing fits
// in ten tries, the result is the starting scale divided by 512 and may still be too large.
double tplFitPictureScale(double scale, tplSize_s field, const std::function<tplSize_s(double)>& measure) {
    int tries = 0;
    tplSize_s size;
    // The share by which the last measured size could still grow in its tighter direction. The
    // lower bound prevents a division by zero for an empty size.
    const auto room = [&] { return std::min(field.width / std::max(size.width, 1e-9), field.height / std::max(size.height, 1e-9)) - 1; };
    // Doubled first because the loop starts by halving, so the first measurement is made at the
    // scale that was asked for.
    for (scale *= 2;;) {
        scale /= 2;
        size = measure(scale);
        if (++tries == 10 || (size.width <= field.width && size.height <= field.height)) break;
    }
    const auto isTight = [](double left) { return left > 0 && left < 1; };
    double more = room();
    // Sizes need not grow in proportion to the scale, so each candidate is measured. A height of 8
    // in a field of 10 leaves room for 0.25; if growing by that gives exactly 10, it is refused,
    // more is halved to 0.125, and a height of 9 is accepted.
    for (double candidate = (more + 1) * scale; tries < 10; ++tries, candidate = (more + 1) * scale) {
        size = measure(candidate);
        if (size.width < field.width && size.height < field.height) {
            scale = candidate;
            more = room();
            // Less than one unit left in either direction is close enough to stop early.
            if (isTight(field.height - size.height) || isTight(field.width - size.width)) break;
        } else {
            more /= 2;
        }
    }
    return scale;
}

// With folder "out", id 12 gives "out/12.png", and with sub 3 "out/12_3.png"; sub 0 leaves no
// trace in the name.
bool tplPictureFileName(int id, int sub, const std::string& folder, std::string& file) {
    file = folder + '/' + std::to_string(id) + (sub ? '_' + std::to_string(sub) : "") + ".png";
    return true;
}

// The addition goes before the extension, "12.png" becoming "12_big.png"; without a point it goes
// at the end.
std::string tplBigPictureName(const std::string& file) {
    const size_t point = std::min(file.rfind('.'), file.size());
    return file.substr(0, point) + "_big" + file.substr(point);
}

void tplDrawGraphicField(tplHandler_c& handler, DtElement& element, double scale, const DtOrigin_s& origin) {
    const std::pair<int, int> object = handler.GetRelationTable().IdsOfKey(origin.key);
    const Field_s field = ReadFieldGeometry(element, scale, origin);
    const bool isFile = handler.m_OutputKind == tplOutputHtml;
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    // The exchange returns the former state, which the last line puts back, so a return added in
    // between would have to do so too.
    const int before = plana.ExchangePresentationState(-1);

    grprPresentationModelHelper_ci ofFile;  // else into the segment that is open
    if (isFile) ofFile.OpenSegment(1, 1, 1, 0);
    // Values below 1 count as not given. Plug-in fields leave both at -1, so their pictures get
    // their pixels from the field's size.
    int imageWidth = -1, imageHeight = -1;
    if (field.name.empty() || field.name == "PULLOUT" || field.name == "CONTENTTYPE") {
        tplPictureSettings_s settings;
        std::string font = "romsim";
        double fontSize = 2;
        int colour = 1;
        // The field is already scaled by ReadFieldGeometry, whereas the font size is read unscaled
        // and is multiplied here.
        if (tplReadPictureSettings(&element, settings, font, fontSize, colour, imageWidth, imageHeight))
            tplDrawGraphicFieldPicture(object, field, settings, font, fontSize * scale, colour);
    } else {
        drawPluginField(object.first, field);
    }
    if (isFile) {
        const auto graphics = ofFile.GetCreatedSegment();
        std::string file;
        tplPictureFileName(object.first, object.second, handler.m_PictureFolder, file);
        std::error_code error;
        // The form with an error code does not throw when there is no such file, which is the
        // normal case for a first report.
        std::filesystem::remove(file, error);  // of an earlier report: what has no picture now shows none
        if (graphics && !graphics->m_Children.empty()) tplMakeFieldPicture(*graphics, field, imageWidth, imageHeight, file);
    }
    plana.ExchangePresentationState(before);
}
