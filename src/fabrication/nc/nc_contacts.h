#pragma once

// Where another part touches the faces of a part: for the marks that show the workshop where it belongs.

#include <functional>
#include <string>
#include <vector>

#include "fabrication/nc/nc_faces.h"

struct ncContact_t {
    char face = 'v', reference = 's';
    std::vector<Vector_c> line;  // its edges that touch, in one piece; x and y as the part file measures them. Closed: the last point again
};

std::vector<ncContact_t> NcContacts(const ncPart_t&, int other);
std::optional<ncFace_t> NcContactFace(const ncPart_t&, char letter);     // behind a web that is worked on from the front only: the front
Vector_c NcPointOnPart(const ncPart_t&, char face, const Vector_c& at);  // in the part's system, from x and y of its file

// Parts that hang together with this one by any chain of welds, without itself. First come those that it carries.
struct ncWeldedPart_t {
    int part = 0;
    bool isCarried = false;  // reached over a weld whose main part it is
};
std::vector<ncWeldedPart_t> NcWeldedParts(int part);

template <class Rule_t>
int NcNumberOfRules(const std::vector<Rule_t>& rules, std::string (*textOf)(const Rule_t&)) {  // another one for other rules, never 0
    std::string text;
    for (const Rule_t& rule : rules) text += textOf(rule) + "\n";
    return int(std::hash<std::string>()(text) & 0x7fffffff) | 1;
}
