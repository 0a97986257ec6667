/*
 * Shows pop marks, contours and contacts of a part as temporary polylines. The public functions
 * turn coordinates on a face into points of the part with NcPointOnPart, and draw then takes these
 * through toGlobal and ToLocal before it adds the line.
 */
#include "fabrication/nc/nc_preview.h"

#include "base/options/opt_options.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/temporary_graphics.h"

namespace {

constexpr int markColour = 2, lineColour = 7, contourColour = 4;
constexpr double pinLength = 20, crossSize = 1;

void draw(const ncPart_t& part, std::vector<Vector_c> points, int colour) {  // in the part's system
    for (Vector_c& p : points) p = geometry::ToLocal(geometry::TransformPoint(part.system.toGlobal, p));
    dglTemporaryAddPolyline(points, colour);
}

}  // namespace

void NcDrawMark(const ncPart_t& part, const ncPopMark_t& mark) {
    const bool isWeb = mark.face == 'v' || mark.face == 'h';
    const double way = mark.face == 'v' || mark.face == 'o' ? 1 : -1;
    // The pin stands square to its face: along z for 'v' and 'h', along y for other faces, and in
    // the negative direction unless the face is 'v' or 'o'. So 'h' gives {0, 0, -1}.
    const Vector_c foot = NcPointOnPart(part, mark.face, mark.at), out = Vector_c{0, isWeb ? 0 : way, isWeb ? way : 0};
    const Vector_c x = Vector_c{1, 0, 0} * crossSize, y = Vector_c{0, isWeb ? 1.0 : 0.0, isWeb ? 0.0 : 1.0} * crossSize;
    draw(part, {foot, foot + out * pinLength}, markColour);
    draw(part, {foot - x, foot + x}, markColour);
    draw(part, {foot - y, foot + y}, markColour);
}

void NcDrawCut(const ncPart_t& part, char face, std::vector<Vector_c> section, const std::vector<ncContourPoint_t>& contour) {
    if (!optOptions_c::Get().GetBool("QZ_DRAW_CNC_CUTS")) return;
    std::vector<Vector_c> written;
    for (const ncContourPoint_t& p : contour) written.push_back(NcPointOnPart(part, face, {p.x, p.y, 0}));
    // Repeating the first point closes the section, and an empty one has no front to repeat.
    if (!section.empty()) section.push_back(section.front());
    for (Vector_c& p : section) p = NcPointOnPart(part, face, p);
    draw(part, std::move(section), lineColour);
    draw(part, std::move(written), contourColour);
}

void NcDrawContact(const ncPart_t& part, const ncContact_t& contact) {
    std::vector<Vector_c> points;
    for (const Vector_c& p : contact.line) points.push_back(NcPointOnPart(part, contact.face, p));
    draw(part, std::move(points), lineColour);
}
