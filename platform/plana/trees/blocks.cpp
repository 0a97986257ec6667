/*
 * Arranges the elements of marks and texts in lines and draws the result. layOut measures
 * everything around (0, 0), without a tree, so a caller can learn the size of a block before it
 * decides where to put it. draw then turns and moves that block to its place on paper, with the
 * frames before the pieces. What a piece turns into was settled during the layout: a picture goes
 * before a symbol, and a symbol before plain text.
 */
#include "plana/trees/blocks.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "geometry/vector_math.h"
#include "plana/presentation_file.h"
#include "plana/state.h"

namespace drawings {

namespace {
constexpr double lineSpace = 1.5;  // of the height of the letters
}

// Counter-clockwise around the origin, with the angle in radians. Any height of the point is
// dropped.
Vector_c turned(const Vector_c& p, double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    return {c * p.x - s * p.y, s * p.x + c * p.y, 0};
}

// Starts with the last line at y = 0, so the lower left corner of the block stays at the origin
// however many lines there are.
Block_s layOut(const std::vector<std::vector<drMarkElement_s>>& lines, int object, int world) {
    Block_s block;
    double y = 0;
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) {  // from the lowest one up
        double x = 0, letters = 0, frameFrom = 0;
        int frame = 0, frameColour = 0;
        std::vector<ContentPicture_s> pictures;
        for (const drMarkElement_s& e : *line) {
            letters = std::max(letters, e.height);
            pictures.push_back(pictureOf(e, object, world));
        }
        // A line without elements, or with elements that have no height, still takes up room.
        if (letters == 0) letters = 2.5;
        double height = letters;
        for (const ContentPicture_s& picture : pictures) height = std::max(height, picture.height);
        for (const drMarkElement_s& e : *line) {
            if (e.kind == 5) {
                frame = e.frame_type;
                frameColour = e.colour;
                // A frame keeps 1 clear of what stands before it, and another 1 is added where it
                // closes. Its start and type belong to the line, so one that isn't closed in its
                // own line isn't drawn.
                frameFrom = x += 1;
                continue;
            }
            if (e.kind == 6) {
                if (frame) block.frames.push_back({frameAround(frame, x - frameFrom, height), {frameFrom, y, 0}, frameColour});
                x += 1;
                continue;
            }
            // The index comes from the address of the element, which works because the loop goes
            // by reference and there is one picture per element, the frame signs included.
            const ContentPicture_s& picture = pictures[size_t(&e - line->data())];
            Piece_s piece{e.text, {}, -1, {x, y, 0}, 0, picture};
            piece.font = drFont_c(drFont_s{e.font, e.colour, e.height});  // styles stand behind the name
            if (picture.drawn) {
                piece.width = picture.width + 1;
            } else if (const size_t sign = e.text.find('@'); e.kind == 3 && sign != std::string::npos) {
                // A text "name@12" means symbol 12 of the library "name", which takes a square as
                // wide as the letters are high.
                piece.symbol = std::atoi(e.text.c_str() + sign + 1);
                piece.text = e.text.substr(0, sign);
                piece.width = e.height;
            } else {
                constexpr int typed = 1, blank = 90;
                const bool isBlank = e.text == " " && (e.kind == typed || e.kind == blank);
                const double share = isBlank ? doubleOption("QZ_MARK_ELEMENT_SPACE_FACTOR", 0) : 0;  // of the letters' height
                piece.width = share > 0 ? share * e.height : widthOf(e.text, piece.font);
            }
            x += piece.width;
            block.pieces.push_back(std::move(piece));
        }
        block.width = std::max(block.width, x);
        // The space between lines is added after each of them and taken off again for the height
        // of the block: two lines of height 3 end with y = 9, and the block is 7.5 high.
        y += height + letters * (lineSpace - 1);
        block.height = y - letters * (lineSpace - 1);
        ++block.lines;
    }
    return block;
}

void draw(Tree_c& tree, const Block_s& block, const Vector_c& at, double angle, int frameType, int frameColour) {
    const auto place = [&](const Vector_c& p) { return at + turned(p, angle); };
    const auto drawFrame = [&](Frame_s frame, const Vector_c& shift, int colour) {
        for (drVertex_s& v : frame.outline) v.point = place(v.point + shift);
        tree.Pen(colour);
        tree.Outline(frame.outline, frame.closed);
    };
    drawFrame(frameAround(frameType, block.width, block.height), {}, frameColour);
    for (const auto& [frame, shift, colour] : block.frames) drawFrame(frame, shift, colour);
    for (const Piece_s& piece : block.pieces) {
        if (piece.picture.drawn) {
            // The laid out picture is shared and constant. Placing changes a primitive, so a copy
            // is moved, and the block can be drawn again.
            std::unique_ptr<grprPrimitive_c> picture = piece.picture.drawn->Clone();
            grprPlace(*picture, place(piece.at), 1, true, angle);
            tree.Add(std::move(picture));
        } else if (piece.symbol < 0) {
            tree.Text(piece.text, piece.font, place(piece.at), angle);
        } else {
            tree.Pen(piece.font.GetColour());
            // A symbol is placed by its middle, while a piece remembers its lower left corner.
            tree.Symbol(piece.text, piece.symbol, place(piece.at + Vector_c{piece.width / 2, piece.width / 2, 0}), piece.width, angle);
        }
    }
}

}  // namespace drawings
