#pragma once

// What the thing that a mark names was like when the drawing last told it. The mark may stay while that changes: the bender and the site,
// who have the sheet alone, need a sign.

namespace drawings {

void notePiece(int mark);
bool isPieceOther(int mark);  // than noted. Drawings of earlier releases know nothing of it: no

}  // namespace drawings
