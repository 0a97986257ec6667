#pragma once

// How far a drawing is that is being made for a user who waits. He may cancel: then it isn't stored.

namespace drawings {

class MakingProgress_c {  // while it lives: which share of the progress bar the drawing fills, in per cent
public:
    MakingProgress_c(int from, int to);
    ~MakingProgress_c();
    MakingProgress_c(const MakingProgress_c&) = delete;
    MakingProgress_c& operator=(const MakingProgress_c&) = delete;
};

enum class Making_e { Objects, Marks, Room, Lines };  // in this order
void tellMaking(Making_e, double done);                // from 0 to 1
bool isMakingCancelled();                              // cheap enough for each turn of a loop; false where no such drawing is being made

}  // namespace drawings
