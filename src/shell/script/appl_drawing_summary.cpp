/*
 * Lists the objects of the open drawing as a text table, with one line for each object that has a
 * point to click on. It has a picture of each object made, walks through its primitives for a
 * point and the text, and converts the point to the sheet while the scope of the object's view is
 * still open.
 */
#include "shell/script/appl_drawing_summary.h"

#include <cmath>
#include <optional>

#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/presentation.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

struct Place_s {  // in the coordinates of the view's group
    std::optional<Vector_c> at, ofText;
    double length = 0;
    std::string text;
};

// The middle of the longest straight line, and the first letter or symbol.
void look(const grprPrimitive_c& primitive, Place_s& best) {
    if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&primitive)) {
        best.text += best.text.empty() ? text->m_Text : ' ' + text->m_Text;
        // Half the height to the right and up leads from the text's position into its first
        // letter: height 5 at 10, 20 gives 12.5, 22.5.
        if (!best.ofText) best.ofText = text->m_Position + Vector_c{text->m_Height / 2, text->m_Height / 2, 0};
    } else if (const auto* symbol = dynamic_cast<const grprSymbolPrimitive_ci*>(&primitive)) {
        if (!best.ofText) best.ofText = symbol->m_Position;
    } else if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&primitive)) {
        const double length = std::hypot(line->m_End.x - line->m_Start.x, line->m_End.y - line->m_Start.y);
        // Of equally long lines the first one stays, and a line without length gives no point.
        if (length > best.length) {
            best.length = length;
            best.at = (line->m_Start + line->m_End) * 0.5;
        }
    } else if (const auto* path = dynamic_cast<const grprPathPrimitive_ci*>(&primitive)) {
        for (const auto& piece : path->m_Segments) look(*piece, best);
    } else if (const auto* arc = dynamic_cast<const grprArcSegmentPrimitive_ci*>(&primitive)) {
        // Arcs and circles leave the length at 0, so a line found later still replaces their
        // point.
        if (!best.at) best.at = arc->m_Start;
    } else if (const auto* circle = dynamic_cast<const grprCirclePrimitive_ci*>(&primitive)) {
        if (!best.at) best.at = circle->m_Centre + Vector_c{circle->m_Radius, 0, 0};
    } else if (const auto* group = dynamic_cast<const grprChildren_c*>(&primitive)) {
        for (const auto& child : group->m_Children) look(*child, best);
    }
}

}  // namespace

std::string applGetDrawingObjects() {
    if (!plana().gr_get_drawing_visibility()) return {};
    std::string all = "Kind                    Id      x      y  Text\n";
    for (const int id : plana().GetObjectIds(0)) {
        const auto object = plana().GetObjectById(id);
        const int type = object ? object->GetType() : 0;
        if (type < GR_O_TEXT || type == GR_O_SHEET || type == GR_O_DRAWING) continue;
        const int view = type == GR_O_DRAWING_VIEWS ? plana().GetWorldOfView(id) : object->GetViewId();
        const drawings::ViewScope scope(view);
        const auto picture = scope ? plana().CreatePresentation(*object) : nullptr;
        Place_s place;
        if (picture) look(*picture, place);
        // Marks and texts prefer the point of their text even if a line was found; other objects
        // use it only when there is nothing else.
        if (place.ofText && (!place.at || type == GR_O_MARK || type == GR_O_TEXT)) place.at = place.ofText;  // not its leader line
        if (!place.at) continue;
        const Vector_c at = plana().GroupToSheet(*place.at);
        const std::string kind = plana().GetTypeName(type - GR_O_MODEL_VIEW).substr(std::string_view("GR_O_").size());
        all += tools::FormatText("%-18s %7d %6.1f %6.1f  %s\n", kind.c_str(), id, at.x, at.y, place.text.c_str());
    }
    return all;
}
