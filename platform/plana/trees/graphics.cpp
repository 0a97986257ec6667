// Lines and areas drawn by hand, files and links.

#include <algorithm>
#include <cmath>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "geometry/vector_math.h"
#include "intakor/dxf.h"
#include "plana/arcs.h"
#include "plana/commands/path.h"
#include "plana/hatches.h"
#include "plana/list.h"
#include "plana/state.h"
#include "plana/trees/tree.h"

namespace drawings {

namespace {

// The vertices come in by value, so the record's own points stay in view coordinates. A view whose
// x axis runs left on paper turns every arc the other way round, so the bulges change sign with
// it; otherwise arcs would swell to the wrong side.
std::vector<drVertex_s> toPaper(const ViewMap_c& map, std::vector<drVertex_s> vertices) {
    const bool mirrored = map.VectorToPaper({1, 0, 0}).x < 0;
    for (drVertex_s& v : vertices) {
        v.point = map.ToPaper(v.point);
        if (mirrored) v.bulge = -v.bulge;
    }
    return vertices;
}

// The chord is a third of the box's shorter side but at least 2, capped by the cloud's own base,
// and the result never drops below 1. With base 10 a box of 12 by 30 gives 4 and one of 3 by 30
// gives 2; base 0.5 gives 1.
double chordOf(const drGraphic_s& cloud, const std::vector<drVertex_s>& onPaper) {  // around something small two arcs would read as circles
    constexpr double least = 2, ofSide = 3;
    geometry::Extrema_c box;
    for (const drVertex_s& corner : onPaper) box.Add(corner.point);
    const double shorter = std::min(box.max.x - box.min.x, box.max.y - box.min.y);
    return std::max(std::min(cloud.base, std::max(shorter / ofSide, least)), 1.0);
}

void drawArrows(Tree_c& tree, const drArrow_s& arrow, const std::vector<drVertex_s>& line) {
    if (line.size() < 2 || arrow.position == 0) return;
    const int shape = arrow.type ? arrow.type : 2;
    // Gives the direction pointing out of the line at either end. On an arc it is the derivative
    // (-sin, cos), turned by the sign of the sweep to follow the direction of travel, then negated
    // at the start. An arc from angle 0 with a positive sweep starts off towards (0, 1), so its
    // first arrow points to (0, -1).
    const auto tangent = [&](size_t from, size_t to, bool atEnd) {
        const double bulge = line[from].bulge;
        const Vector_c &a = line[from].point, &b = line[to].point;
        if (IsStraight(bulge)) return atEnd ? b - a : a - b;
        const Arc_s arc = ArcOf(a, b, bulge);
        const double angle = atEnd ? arc.start + arc.sweep : arc.start, turn = arc.sweep > 0 ? 1 : -1;
        const Vector_c along{-std::sin(angle) * turn, std::cos(angle) * turn, 0};
        return atEnd ? along : -along;
    };
    // Position is a pair of bits: 1 for the first vertex, 2 for the last, 3 for both.
    if (arrow.position & 1) tree.Arrow(shape, line.front().point, tangent(0, 1, false), arrow.width, arrow.height);
    if (arrow.position & 2)
        tree.Arrow(shape, line.back().point, tangent(line.size() - 2, line.size() - 1, true), arrow.width, arrow.height);
}

void drawMissing(Tree_c& tree, const drBox_s& frame, const std::string& name) {  // a crossed frame that tells what should be there
    tree.Line(frame.min, frame.max);
    tree.Line({frame.min.x, frame.max.y, 0}, {frame.max.x, frame.min.y, 0});
    drFont_c font;
    // Without a separator find_last_of returns npos, and adding 1 wraps to 0, so the whole name is
    // kept.
    tree.Text(name.substr(name.find_last_of("/\\") + 1), font, frame.min + Vector_c{1, 1, 0}, 0);
}

// The name is tried as it stands first, then inside the project directory. An empty result means
// not found, and callers must test for it.
std::string pathOf(const std::string& name) {
    if (tool_exist_file(name)) return name;
    const std::string inModel = tool_create_full_filename(db_get_project_directory_name(), name);
    return tool_exist_file(inModel) ? inModel : std::string();
}

// Shared by drawing and both measurements of text files, so that the room reserved matches the
// lines drawn.
constexpr double lineSpacing = 1.5;
constexpr int sheetWorld = 10;

void drawTextFile(Tree_c& tree, const drForeignObject_s& file, const drBox_s& frame) {
    const std::string path = pathOf(file.identifier);
    if (path.empty()) return drawMissing(tree, frame, file.identifier);
    const drFont_c font(drFont_s{file.text_font, file.text_color, file.text_height});
    double y = frame.max.y - file.text_height;
    for (const std::string& line : tool_read_lines(path)) {
        tree.Text(line, font, {frame.min.x, y, 0}, 0);
        y -= lineSpacing * file.text_height;
    }
}

// A missing file counts as 0, which leaves the caller's frame at its size for the crossed box. Ten
// lines of height 3 need 45.
double heightOfTextFile(const drForeignObject_s& file) {
    const std::string path = pathOf(file.identifier);
    return path.empty() ? 0 : double(tool_read_lines(path).size()) * lineSpacing * file.text_height;
}

struct DxfPiece_s {
    int colour;
    std::vector<Vector_c> points;
    std::string text;
    double height, angle;
};
// Box grows with each flattened point and is still in the drawing's own coordinates. It stays
// empty both for an unreadable file and for one without points, so callers test the box instead of
// the list.
std::vector<DxfPiece_s> readDxf(const std::string& path, geometry::Extrema_c& box) {  // seen from above; none: not readable
    const auto drawing = path.empty() ? std::nullopt : Intakor::DxfFile_c::Read(path);
    std::vector<DxfPiece_s> pieces;
    if (!drawing) return pieces;
    drawing->ForEach([&](const Intakor::DxfEntity_s&, int colour, const std::vector<Intakor::DxfShape_s>& shapes) {
        for (const Intakor::DxfShape_s& shape : shapes) {
            const geoMatrix4x3_t axes = Intakor::DxfAxes(shape.normal);
            DxfPiece_s piece{colour, {}, shape.text, shape.height, shape.angle};
            for (const Vector_c& p : shape.points) {
                Vector_c flat = geometry::TransformPoint(axes, p);
                flat.z = 0;
                box.Add(flat);
                piece.points.push_back(flat);
            }
            // Pieces are drawn as strips, so closed kinds repeat their first point to get the last
            // edge.
            if (shape.kind != Intakor::DxfShape_s::Polyline && shape.kind != Intakor::DxfShape_s::Text && !piece.points.empty())
                piece.points.push_back(piece.points.front());
            pieces.push_back(std::move(piece));
        }
        return true;
    });
    return pieces;
}

}  // namespace

void drawDxf(Tree_c& tree, const drForeignObject_s& file, const drBox_s& frame) {
    geometry::Extrema_c box;
    std::vector<DxfPiece_s> pieces = readDxf(pathOf(file.identifier), box);
    if (box.IsEmpty()) return drawMissing(tree, frame, file.identifier);
    const Vector_c size = box.max - box.min, room = frame.max - frame.min;
    double sx = file.scale_x, sy = file.scale_y;
    // Type 3 keeps the stored scales. A drawing of 200 by 100 in a frame of 100 by 100 gives 0.5
    // and 1: type 1 uses 0.5 for both, type 2 stretches each way separately. An extent of zero is
    // never divided by.
    if (file.scaling_type != 3) {  // to the frame: 1 keeps the proportions
        sx = size.x > 0 ? room.x / size.x : 1;
        sy = size.y > 0 ? room.y / size.y : sx;
        if (file.scaling_type <= 1) sx = sy = std::min(sx, sy);
    }
    const auto place = [&](const Vector_c& p) { return frame.min + Vector_c{(p.x - box.min.x) * sx, (p.y - box.min.y) * sy, 0}; };
    static constexpr int pens[] = {155, 2, 6, 3, 5, 4, 7, 153};  // of the first colours of such files; pen 1 is white
    for (DxfPiece_s& piece : pieces) {
        const bool isFirst = piece.colour >= 0 && piece.colour < int(std::size(pens));
        // Colours 0 to 7 go through the table, 8 to 149 are used as pen numbers directly, and the
        // rest, negative ones included, fall back to 155.
        tree.Pen(isFirst ? pens[piece.colour] : piece.colour > 0 && piece.colour < 150 ? piece.colour : 155);
        for (Vector_c& p : piece.points) p = place(p);
        if (piece.text.empty()) {
            tree.Strip(piece.points);
            continue;
        }
        drFont_c font;
        font.SetHeight(std::max(piece.height * sy, 0.1));
        if (!piece.points.empty()) tree.Text(piece.text, font, piece.points[0], piece.angle);
    }
}

drSize_s DrawingTexts_i::GetTextFileSize(const std::string& file, const drFont_c& font) {
    drSize_s size;
    const std::string path = pathOf(file);
    if (path.empty()) return size;
    for (const std::string& line : tool_read_lines(path)) {
        size.width = std::max(size.width, widthOf(line, font));
        size.height += lineSpacing * font.GetHeight();
    }
    return size;
}

// Measures by reading the whole drawing. One that can't be read, or has no points, still gets a
// size, and a scale of zero or less counts as 1.
drSize_s DrawingTexts_i::GetEmbeddedObjectSize(const std::string& file, double sx, double sy) {
    geometry::Extrema_c box;
    readDxf(pathOf(file), box);
    if (box.IsEmpty()) return {100, 100};
    return {(box.max.x - box.min.x) * (sx > 0 ? sx : 1), (box.max.y - box.min.y) * (sy > 0 ? sy : 1)};
}

Tree_t drawGraphic(const drObject_c& object) {
    const auto& g = static_cast<const drGraphic_s&>(object.Record());
    Tree_c tree(object, LEVEL_GRAPHIC);
    tree.Pen(g.color ? g.color : 155, std::max(g.linetype, 1));
    const std::vector<drVertex_s> points = toPaper(tree.map, g.points);
    // The cases below take the first and last point unchecked, so an empty list has to leave here.
    if (points.empty()) return nullptr;
    drHatch_s hatch = g.hatch;
    hatch.HatchAutomaticOrCustom = 0;  // it always has a scale of its own
    const grprDrawState fill = fillOf(hatch, {}, g.hatch_offset_x, g.hatch_offset_y);
    switch (g.shape) {
        case GR_S_LINE:
        case GR_S_ARC:
        case GR_S_POLYLINE:
            tree.Outline(points, false);
            drawArrows(tree, g.arrow, points);
            break;
        case GR_S_CIRCLE: {
            // The base is a diameter before the view scale: base 100 at scale 50 gives radius 1 on
            // paper.
            const double radius = g.base / 2 / all().GetViewScale(object.GetViewId());
            const Vector_c r{radius, 0, 0}, centre = points[0].point;
            // Two opposite points on the circle, each edge bulging by half its chord, make two
            // half circles that close into the filled disc.
            tree.Area({{{centre - r, -0.5}, {centre + r, -0.5}}}, fill);
            tree.Circle(centre, radius);
            break;
        }
        case GR_S_POLYGON:
        case GR_S_CLOUD: {
            // A cloud without height has no arcs and is drawn as a plain polygon. Fill and outline
            // share the same edge, so the fill follows the arcs.
            const bool hasArcs = g.shape == GR_S_CLOUD && g.height != 0;
            const std::vector<drVertex_s> edge = hasArcs ? arcsAlong(points, chordOf(g, points), std::abs(g.height)) : points;
            tree.Area({edge}, fill);
            tree.Outline(edge, true);
            break;
        }
        default: {  // a rectangle, perhaps with something in it
            // Only the first and last points count, as opposite corners in any order; the frame
            // sorts them out.
            const Vector_c a = points[0].point, b = points.back().point;
            drForeignObject_s file;
            const bool carries = all().GetForeignObject(object.GetId(), file);
            drBox_s frame;
            frame.min = {std::min(a.x, b.x), std::min(a.y, b.y), 0};
            frame.max = {std::max(a.x, b.x), std::max(a.y, b.y), 0};
            const bool isText = carries && file.file_type == 2;
            if (isText) {  // it may have got longer, and stays on the sheet
                // The top edge stays and the bottom moves down when the text needs more room; a
                // frame that is already tall enough doesn't shrink.
                frame.min.y = std::min(frame.min.y, frame.max.y - heightOfTextFile(file));
                const bool isOnSheet = g.view == sheetWorld && state().current && frame.max.y > 0;
                const double above = isOnSheet ? sheetOf(*state().current).height - frame.max.y : 0;
                // Lifts the frame by the part below zero, but no further than the room above it.
                // On a sheet 297 high, a top at 200 with 225 of text puts the bottom at -25, so
                // all moves up 25. The inner max keeps the upper bound from falling below the
                // lower one, which std::clamp doesn't allow.
                const double up = std::clamp(-frame.min.y, 0.0, std::max(above, 0.0));
                for (Vector_c* corner : {&frame.min, &frame.max}) corner->y += up;
            }
            // Read from the stored points, because the paper copy has its sign flipped in mirrored
            // views while the corners below are always listed in the same turning order.
            const double round = g.shape == GR_S_RECTANGLE ? -g.points.front().bulge : 0;  // outwards
            const std::vector<drVertex_s> corners{
                {frame.min, round}, {{frame.max.x, frame.min.y, 0}, round}, {frame.max, round}, {{frame.min.x, frame.max.y, 0}, round}};
            // The raw line type decides here, not the one raised to 1 for the pen: with 0, a
            // carried file is shown without border or fill.
            if (!carries || g.linetype > 0) {
                tree.Area({corners}, fill);
                tree.Outline(corners, true);
            }
            if (!carries) break;
            const drFont_c font(drFont_s{file.text_font, file.text_color, file.text_height});
            if (isText)
                drawTextFile(tree, file, frame);
            else if (file.file_type == 3)
                drawDxf(tree, file, frame);
            else
                tree.Text(file.extra_info.empty() ? file.identifier : file.extra_info, font, frame.min + Vector_c{1, 1, 0}, 0);
        }
    }
    return tree.Finish();
}

}  // namespace drawings
