#pragma once

// What marks, texts and labels say, laid out in lines. For the library's own sources.

#include <string>
#include <vector>

#include "plana/trees/content_pictures.h"
#include "plana/trees/tree.h"

namespace drawings {

struct Piece_s {
    std::string text;
    drFont_c font;
    int symbol = -1;  // in the library that `text` names
    Vector_c at;      // lower left corner, in the block
    double width = 0;
    ContentPicture_s picture{};  // in place of the text
};

struct Block_s {  // lines of text, laid out around (0, 0) as their lower left corner
    std::vector<Piece_s> pieces;
    struct Inner_s {
        Frame_s frame;
        Vector_c at;
        int colour;
    };
    std::vector<Inner_s> frames;  // around elements inside a line
    double width = 0, height = 0;
    int lines = 0;
};

Vector_c turned(const Vector_c&, double angle);
Block_s layOut(const std::vector<std::vector<drMarkElement_s>>& lines, int object = 0, int world = 0);
void draw(Tree_c&, const Block_s&, const Vector_c& at, double angle, int frameType, int frameColour);

}  // namespace drawings
