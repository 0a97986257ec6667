#pragma once

#include <QCursor>

namespace presenter {

QCursor ViewCursor(int kind);  // 2 open and 3 closed hand, 4 and 5 ring, 6 diagonal cross, 7 and 8 cross; others the arrow

}  // namespace presenter
