#pragma once

#include "presenter_qt/kit.h"

namespace presenter {

// A 2-D world or a 3-D view, with its scroll bars. The kit counts in the pixels of the device, so pictures are sharp on dense screens.
class WorkArea_c : public QWidget {
public:
    explicit WorkArea_c(const Object_s& area);  // a work area, or a subframe that a view draws in
    void Update(const Changes_s&);
    void ReportSize();

private:
    class Canvas_c;
    const int area;
    Canvas_c* canvas;
    int cursorKind = -1;
    QScrollBar* bars[2];  // horizontal, vertical
};

}  // namespace presenter
