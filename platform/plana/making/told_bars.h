#pragma once

// How the bars of a mark were bent when the drawing last told it. The mark may stay while they change: the bender, who has the sheet alone,
// needs a sign.

namespace drawings {

void noteBars(int mark);
bool areBentOtherwise(int mark);  // than noted. Drawings of earlier releases know nothing of it: no

}  // namespace drawings
