#pragma once

namespace model::objects {

// Plates, cleats and stiffeners that came with a file, or were drawn by hand, may stand where a connection has just made its own. It takes
// those in place of its own that are of their size, and leaves them their thickness, grade and name. True: it has, and is to run again.
bool TakeLyingThere(int connection);

bool StandsInLoosePart(int connection);  // nearly all of a plate or cleat is there twice: that of another size was not taken

}  // namespace model::objects
