#pragma once

#include <map>
#include <set>
#include <string>

// The whole open model as texts: every field, attribute and header value of every row of all its databases, the values beside the rows,
// and what the program derives from them (box, volume, position …), so that a stale cache shows as well.
using Content_t = std::map<std::string, std::string>;  // "1 PART 117 profile", "\"HE300A\""

struct Omit_s {
    bool derived = false;
    bool blocks = false;   // of libraries: saved, but not undone
    bool looking = false;  // how views are turned and drawn, and where their windows stand: kept, but not always a step to undo
    bool screen = false;   // windows, temporary views, unused labels, deleted drawings, numbers of views: arranged anew when a model opens
};
Content_t contentOfModel(Omit_s);

std::string differences(const Content_t& before, const Content_t& after);  // the first ones, a line each; empty when there are none

// What no model may contain, such as a reference to nothing, an empty assembly, a coordinate that is no number. Empty: it is sound.
std::string flawOfModel(const std::set<int>& changed);
