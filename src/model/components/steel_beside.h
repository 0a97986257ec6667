#pragma once

// What was drawn up to a member, such as the treads between the stringers of a stair, the gussets on a chord or the haunch of a rafter, may
// stand in it when that gets another profile or place, or in its connections, and may no longer touch what it is welded to. It is named
// then, and so is steel without the column under its middle. What stands in a drawn part is told of after each change: objects/contacts.h

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "corpa/records/object.h"
#include "voluma/form.h"

class cmdSteelBeside_c {
public:
    enum Change_e { RESHAPED, MOVED };                 // the latter all of them by the same way
    cmdSteelBeside_c(const Ids_t& members, Change_e);  // or bolts, before they change
    void Tell() const;

    struct Standing_s {
        int unit = 0;  // a connection with all its plates, or the part itself
        solids::Like_s solid;
        solids::Form_s form;
    };

private:
    std::map<int, std::vector<Standing_s>> inSteel;  // parts, each followed by the steel in whose boxes it stands
    std::set<std::pair<int, int>> passing;           // steel on concrete that carries it somewhere between its ends
    std::set<int> connectors;                        // welds and bolts of the user that hold all their parts
};
