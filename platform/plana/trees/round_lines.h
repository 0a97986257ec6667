#pragma once

// A solid has chords in place of curves. Where a view sees a curved face edge-on, they are drawn as the circle or arc that they stand for:
// a machine that cuts along the lines of a DXF file makes no corners. For the library's own sources.

#include <vector>

#include "plana/making/shapes.h"
#include "plana/trees/tree.h"

namespace drawings {

class RoundLines_c {  // of one part; the current system is that of the view
public:
    RoundLines_c(int part, const drView_s&, const solids::Like_s&);
    bool Take(const Vector_c& a, const Vector_c& b);  // false: it is no whole chord of such a face
    void Draw(Tree_c&, const drView_s&);              // what was taken since the last time

private:
    struct Chord_s {
        Vector_c a, b, middle;
        size_t round = 0;
        bool isTaken = false;
    };
    void DrawRound(Tree_c&, const Round_s&, std::vector<const Chord_s*>) const;

    std::vector<Round_s> rounds;
    std::vector<Chord_s> chords;  // by the x of their middles
};

}  // namespace drawings
