#pragma once

#include "corpa/records/object.h"

namespace model::objects {

// Plates, cleats and stiffeners that came with a file, or were drawn by hand, may stand where a connection has just made its own. It takes
// those in place of its own that are of their size, and leaves them their thickness, grade and name. True: it has, and is to run again.
bool TakeLyingThere(int connection);

// While it lives, these go where a connection that runs has the same ones: a file has brought what the other firm's connections made there.
class PiecesOfFile_c {
public:
    explicit PiecesOfFile_c(const Ids_t& parts);
    ~PiecesOfFile_c();
    PiecesOfFile_c(const PiecesOfFile_c&) = delete;
    PiecesOfFile_c& operator=(const PiecesOfFile_c&) = delete;
};
void DropPiecesOfFile(int connection);

// Nearly all of a plate or cleat is there twice: that of another size was not taken. Or one was made for a column of another size.
bool StandsInLoosePart(int connection);

}  // namespace model::objects
