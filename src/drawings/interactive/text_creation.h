#pragma once

#include <vector>

#include "geometry/plain.h"

struct InputItem_c {  // a picked point
    Vector_c m_Point;
    int m_ObjectId = 0;  // the drawing object that was picked with it
};

// Texts, symbols, level marks, revision marks and notes. Phase 0 makes the object or moves it, 1 places it for good, 2 cancels it.
bool gr_create_text_with_leaderline(int kind, int phase, int view, const std::vector<InputItem_c>& inputs);
