#pragma once

// Objects of the open drawing, for property dialogs.

#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "plana/classes/object.h"

std::unique_ptr<drObject_c> grGetValidDrawingObject(int id, int view);  // null: there is none, or no longer

using grDrawingObjects_t = std::map<int, std::unique_ptr<drObject_c>>;                  // by identifier
void grCollectDrawingObjects(std::span<const int> ids, grDrawingObjects_t&);            // adds the valid ones, but none of type 10
void grCollectSetValues(const grDrawingObjects_t&, std::vector<drObject_c*>& objects);  // appends; they stay the set's

void grCopyTextToBuffer(char (&buffer)[4096], std::string_view text);  // a longer text is cut between two letters
