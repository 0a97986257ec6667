#pragma once

// Marks, texts and weld marks with their leader lines. Handles: gruiMoveHandle the text, which takes the beginnings of its lines along;
// 10001 the text by itself; 10002 what it points to. Of a leader line the identifier is that of the line and the tag its handle: from 1 the
// points, behind them the middles of its pieces, where a new point comes in.

#include "drawings/interactive/interactive_object.h"
#include "plana/classes.h"

constexpr int gruiTextAloneHandle = 10001, gruiBasePointHandle = 10002;

struct gruiHasLeaderLineContainer_ci {  // takes the object over; null without one
    // Marks and texts stay where they are dragged to, if the user's options say so.
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaHasLeaderLineContainer_c>);
    static std::unique_ptr<gruiObject_c> CreateUninitialised(std::unique_ptr<grclaHasLeaderLineContainer_c>);  // that is not stored yet
};
