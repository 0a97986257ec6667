#pragma once

bool diaCentreFrame(const char* frame, const char* over);  // null: over the screen, or the left one of two
