/*
 * Lets the template engine draw with the drawing library: its calls for lines, arcs, fills, texts,
 * bitmaps and symbols are handed on to static functions of grprPresentationModelHelper_ci, which
 * work on the segment that is open. Fonts are set twice, since the graphics kit measures the texts
 * and the library draws them. The adapter has no fields, so one object can serve each run; whoever
 * uses it has to open a segment first.
 */
#include "reports/content/template_drawer.h"

#include "base/kit/groups.h"
#include "fundora/log.h"
#include "lineara/lineara.h"
#include "plana/presentation_model.h"

namespace {

// The overrides are private, so the engine reaches them through the interface alone.
class DefaultFormuloGrafoDrawer_c : public Wenta::DtDrawerInterface {
    using To = grprPresentationModelHelper_ci;

    int MoveTo(double x, double y) override { return To::MoveTo(x, y); }
    int LineTo(double x, double y) override { return To::LineTo(x, y); }
    // An arc of 0 is a straight line and goes to LineTo, so ArcTo never gets a flat one.
    int ArcTo(double x, double y, double arc) override { return arc == 0 ? To::LineTo(x, y) : To::ArcTo(x, y, arc); }
    int Circle(double radius) override { return To::Circle(radius); }
    int FillPolygon(int count, const double* x, const double* y, const double* arcs) override { return To::Fill(count, x, y, arcs); }
    int SetFill(int colour, int style) override { return To::SetFill(colour, style); }
    int SetColour(int colour) override { return To::SetColor(colour); }
    int SetLineWidth(int width) override { return To::SetLineWidth(width); }
    int SetLineType(int type) override { return To::SetLineType(type); }

    // The graphics kit measures, so it has to know the font as well.
    int SetGraphicText(const char* font, int colour, int lineWidth, int spare, double width, double height, double slant) override {
        // Both calls get the same values; if they differed, the measured length wouldn't fit the
        // drawn text.
        kit_dxg_settext(font, colour, lineWidth, spare, width, height, slant);
        return To::SetGText(font, colour, lineWidth, spare, width, height, slant);
    }
    int SetText(const char* font, double width, double height, int colour, int style) override {
        kit_dxr_settext(font, width, height, colour, style);
        return To::SetText(font, width, height, colour, style);
    }
    // Each way of measuring belongs to its own way of setting the font: this one to
    // SetGraphicText, TextLength2 to SetText. The font has to be set before its length is asked
    // for.
    double TextLength(const char* text) override { return kit_calls::dxg_gettextlength(text); }
    double TextLength2(const char* text) override { return kit_dxr_gettextlength(text); }
    int Text(double x, double y, double angle, const char* text) override { return To::Text(x, y, angle, text); }
    // The two kinds of text differ in font setting and measuring; the drawing call is the same.
    int Text2(double x, double y, double angle, const char* text) override { return To::Text(x, y, angle, text); }

    int Bitmap(double x, double y, int spare, double width, double height, const char* file) override {
        return To::Bitmap(x, y, spare, width, height, file);
    }
    int Symbol(int number, double x, double y, int colour, double height, double width, double angle, double spare) override {
        return To::Symbol(number, x, y, colour, height, width, angle, spare);
    }

    int IsReady() override { return 1; }
    int HasOwnFonts() override { return 0; }
    int Reserved(int) override { return 0; }
};

}  // namespace

Wenta::DtDrawerInterface& GetTemplateDrawer() {
    // Made at the first call and kept until the program ends, so callers may hold the reference
    // but don't own the object.
    static DefaultFormuloGrafoDrawer_c drawer;
    // Expects that the kit has no segment open at this moment. qzRunReportTemplate therefore
    // fetches the drawer before it opens its own segment.
    qzAssert(!kit_dxw_getcurrentsegment(), "Grafo::dxw_getcurrentsegment() == nullptr");
    return drawer;
}
