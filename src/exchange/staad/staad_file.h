#pragma once

#include <numbers>

constexpr int staadFormat = 17;  // of the files with names
constexpr int staadAngle = 2;    // the profile type whose axes are principal ones there
constexpr double staadAngleTurn = 0.75 * std::numbers::pi;
