#pragma once

#include <string>

// The objects of the open drawing: kind, identifier, a point of the sheet where a click meets the object, and its text. Empty without one.
std::string applGetDrawingObjects();
