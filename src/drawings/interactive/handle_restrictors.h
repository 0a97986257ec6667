#pragma once

// Where handles may go: along a line or an arc, or on what a mark points to. What they are given must outlive them.

#include "drawings/interactive/handle_point.h"

class grclaMark_c;

struct grcmdPointToLineRestrictor_ci {  // through c, parallel to a b
    static std::unique_ptr<gruiHandleRestrictor_c> Create(const Vector_c& a, const Vector_c& b, const Vector_c& c);
};
struct grcmdPointToArcRestrictor_ci {  // on its whole circle
    static std::unique_ptr<gruiHandleRestrictor_c> Create(const Vector_c& start, const Vector_c& end, const Vector_c& centre);
};
struct grcmdPointToModelObjectRestrictor_ci {  // of a mark, a text or a weld mark; without one the handle is free
    static std::unique_ptr<gruiHandleRestrictor_c> Create(const drObject_c&);
};
struct grcmdPointToRebarRestrictor_ci {  // where there is no bar, it stays on the mark's base point. Null without a mark
    static std::unique_ptr<gruiHandleRestrictor_c> Create(const grclaMark_c*);
};
