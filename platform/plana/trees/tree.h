#pragma once

// Makes the tree of one drawing object: pens, lines, areas and texts in the coordinates of the paper (P). For the library's own sources.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "plana/classes.h"
#include "plana/making/room.h"
#include "plana/presentation.h"
#include "plana/view_map.h"

namespace drawings {

enum Level_e {  // among hits the higher one wins
    LEVEL_SHEET = -1,
    LEVEL_PART = 0,
    LEVEL_GRID = 1,
    LEVEL_GRAPHIC = 2,
    LEVEL_MARK = 3,
    LEVEL_DIMENSION = 4,
    LEVEL_HANDLE = 10,
};

using Tree_t = std::unique_ptr<grprPrimitiveGroup_c>;

class Tree_c {
public:
    Tree_c(const drObject_c&, int level);

    const ViewMap_c map;  // of the object's view

    void Pen(int colour, int lineType = 1, int width = 1);
    void Line(const Vector_c& a, const Vector_c& b);
    void InterruptLinesAt(std::vector<Rect_s> texts) { interrupted = std::move(texts); }  // from now on; none: no more
    void Arc(const Vector_c& a, const Vector_c& b, double bulge);
    void Circle(const Vector_c& centre, double radius);
    void Strip(const std::vector<Vector_c>& points, bool closed = false);
    void Outline(const std::vector<drVertex_s>&, bool closed);
    // Loops of corners; the first one is the outline. Nothing is drawn for a state of style 0.
    void Area(const std::vector<std::vector<drVertex_s>>& loops, const grprDrawState&);
    void Solid(const std::vector<Vector_c>& corners, int colour);
    void Text(const std::string& text, const drFont_c&, const Vector_c& lowerLeft, double angle);
    void Symbol(const std::string& library, int number, const Vector_c& at, double size, double angle = 0);  // size < 0: upside down
    void Add(std::unique_ptr<grprPrimitive_c> tree) {
        segment->Add(std::move(tree));
        group = nullptr;
    }
    void AddWith(std::unique_ptr<grprGraphicalSegment_ci> piece,
                 const std::function<void()>& draw) {  // what `draw` adds belongs to the piece
        segment.swap(piece);
        group = nullptr;
        draw();
        segment.swap(piece);
        Add(std::move(piece));
    }

    // Arrow shapes: 0 none, 1 open, 2 filled, 3 slash, 4 dot, 5 circle, 6 double open. The tip lies at `tip`, the arrow points along
    // `direction`.
    void Arrow(int shape, const Vector_c& tip, const Vector_c& direction, double length, double width);

    Tree_t Finish();  // null when nothing was drawn

private:
    grprGraphicalPrimitiveGroup_ci& Group();
    std::unique_ptr<grprGraphicalSegment_ci> segment;
    grprGraphicalPrimitiveGroup_ci* group = nullptr;
    int colour = 155, lineType = 1, lineWidth = 1;
    std::vector<Rect_s> interrupted;
};

void drawDxf(Tree_c&, const drForeignObject_s&, const drBox_s& frame);  // a file, or why it cannot be shown

// Frames around texts. Types: 0, 1 none, 2 rectangle, 3 rounded, 4 circle, 5 hexagon, 6 diamond, 7 underline, 8 triangle.
struct Frame_s {
    std::vector<drVertex_s> outline;  // closed unless it is an underline
    bool closed = true;
};
Frame_s frameAround(int type, double width, double height);  // of a text whose lower left corner is (0, 0)
Vector_c frameSize(int type, double width, double height);

double widthOf(const std::string& text, const drFont_c&);  // on paper
std::string angleText(const drDimension_s&, double degrees);

std::vector<drLeaderLine_s>& leaderLinesInHand();  // those that the user drags: they are drawn as they stand here
std::vector<drLeaderLine_s> leaderLinesOf(int owner);

// Builders, one for each type of objects
Tree_t drawGraphic(const drObject_c&);
Tree_t drawText(const drObject_c&);
Tree_t drawMark(const drObject_c&);
Tree_t drawWeldMark(const drObject_c&);
Tree_t drawDimension(const drObject_c&);
void forgetChain();  // whose figures the next dimension may share: options have changed, or the drawing is closed
Tree_t drawGridLine(const drObject_c&);
Tree_t drawSectionMark(const drObject_c&);
Tree_t drawDetailMark(const drObject_c&);
Tree_t drawView(const drObject_c&);
Tree_t drawModelObject(const drObject_c&);
// The user may cancel the hidden lines of a view: it shows all edges until they are computed after all.
class DrawingDb_c;
bool areLinesCutShort(const DrawingDb_c&);
void computeCutShort(const DrawingDb_c&);    // when its parts are drawn next
void computeLines(const drView_s&);  // now, as the user is waiting anyway
bool isSeenIn(const drView_s&, int object);  // of the model: others in the view don't hide all of it
Tree_t drawSheet(const drObject_c&);
// Pieces of them
bool drawBars(Tree_c&, const drPart_s&, const drView_s&);                              // false: they show as the bodies that they are
void drawSleeves(Tree_c&, const drPart_s&, const drView_s&);                           // of strands, where they have no bond
void drawOutsideGaps(Tree_c&, const drView_s&, const Vector_c& a, const Vector_c& b);  // of a shortened view
using LeaderBegin_t = std::function<Vector_c(const Vector_c& next)>;                   // of a line by its next point, on paper
void drawLeaderLines(Tree_c&, const drObject_c& owner, int colour, const drArrow_s&, const LeaderBegin_t&);

}  // namespace drawings
