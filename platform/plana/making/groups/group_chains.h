#pragma once

// The chains of a plan: one for each group that the settings name, along each axis. What was told before stays as it is where the plan
// hasn't changed. For the sources of this folder.

#include <map>
#include <set>
#include <string>
#include <tuple>
#include <vector>

#include "plana/making/groups/lines.h"
#include "plana/making/notes.h"
#include "plana/making/turned_grids.h"
#include "plana/resources.h"

namespace drawings {

class GroupChains_c {
public:
    GroupChains_c(const drView_s&, const drDrawing_s&);
    void Dimension();

private:
    struct Chain_s {  // of one group, along one axis
        Axis_t axis = X;
        bool isFar = false;  // it stands on the right or above
        Vector_c up{};       // to that side
        bool wasThere = false;
        std::string sets{}, last{};  // as they were noted then: its sets, and the places that they told
        std::vector<int> parts{};
        std::vector<Feature_s> grid{}, points{};
        std::vector<ChainLine_s> lines{};

        bool Tells(char sort) const { return !wasThere || last.find(sort) != std::string::npos; }  // of the things in gathering.cpp
        bool HasInnerLines() const;
    };

    // gathering.cpp
    static bool isOfDetail(const drView_s&, const std::string& noted);
    void LeaveOutTurnedGrids(Chain_s&) const;
    void GatherDetail(Chain_s&) const;
    void GatherGroup(Chain_s&) const;
    void GatherPoints(Chain_s&, bool hasOwnLines) const;
    void GatherLines(Chain_s&, bool hasOwnLines) const;
    std::string PlacesOf(const Chain_s&) const;

    // writing.cpp
    std::string Renew(Chain_s&);  // answers what is noted of it
    void AddGrid(Chain_s&) const;
    std::string Write(const Chain_s&, const std::string& places, const std::vector<int>& old) const;

    const drView_s& view;
    const drDrawing_s& d;
    const std::string noted;
    const bool isDetail;
    const std::map<int, Feature_s> onAnchors;  // columns
    const std::vector<LostPoint_s> lost;
    const TurnedGrids_c turned;
    drDimension_s pattern;
    const double step;
    const int rows;  // outside of the view
    int row = 0;
    std::set<std::tuple<bool, bool, std::string>> told;  // across or up, on which side, where
    bool isAllTold = true;
};

}  // namespace drawings
