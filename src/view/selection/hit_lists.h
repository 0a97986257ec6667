#pragma once

// What lies at a point or in a rectangle of any view, by the pick state (pick_state.h). A 2-D view is asked there and then; of a 3-D view
// it is what the last toleration of the mouse has found. Coordinates are those of the view's world.

#include <cstdint>
#include <functional>
#include <optional>
#include <unordered_set>
#include <vector>

#include "plana/selection.h"

struct dxksegment_s;

struct seltHit_t : drSelected_s {
    double distance = 0;   // from the pointer
    double depth = 0;      // smaller is nearer to the viewer: in drawings minus the layer
    double tolerance = 0;  // of the pick, in the world's units
    double x = 0, y = 0;   // of the pointer; in drawings as the view's group has it
    int extra = 0;
};
int selt_compare_hits(const seltHit_t&, const seltHit_t&);  // -1, 0, 1: by depth, then by distance, each within 0.001

class seltHitList_c {  // each object or piece once
public:
    bool Add(const seltHit_t&);  // false: it is there already, or a comparison doesn't know the object
    void Sort();                 // the best first; equal ones keep their order
    // For rules that know nothing of distances. What they put in the place of hits gets the measures of the best one that has gone.
    void Apply(const std::function<void(drSelection_t&)>& rule);

    auto begin() const { return hits.begin(); }
    auto end() const { return hits.end(); }
    size_t size() const { return hits.size(); }
    bool empty() const { return hits.empty(); }
    const seltHit_t& front() const { return hits.front(); }

private:
    std::vector<seltHit_t> hits;
    std::unordered_set<uint64_t> keys;
};
void selt_keep_best_hit(seltHitList_c&);
bool selt_is_sub_object_hit(const drSelected_s&);  // of grids and the like only a piece that the model knows, of bolts their handles
bool selt_has_sub_object_hit(const seltHitList_c&);

// x2, y2 is the pointer; x1, y1 counts only for an area. An area that is no larger than the tolerance is a point. Drawn to the right it
// takes only what lies inside, unless crossing selection is on. It never takes pieces.
void selt_collect_hits(seltHitList_c&, const char* world, const char* workarea, double x1, double y1, double x2, double y2, bool isArea);

// Filtered and sorted; without isArea the best one alone. The hit action gets each, unless the event is that of a resting pointer: then
// they light up instead.
seltHitList_c selt_pick_hits(const char* world, const char* workarea, double x1, double y1, double x2, double y2, bool isArea, int event);
seltHitList_c selt_pick_hits_at_point(const char* world, const char* workarea, double x, double y);  // all that the list filter leaves

struct seltKitPick_t : drSelected_s {
    dxksegment_s* segment = nullptr;
    double distance = 0;
};
std::optional<seltKitPick_t> selt_next_kit_pick();   // of the last pick of the 2-D kit
int selt_get_rank_in_drawing(const seltKitPick_t&);  // the higher one is meant; among equals, such as marks and dimensions, the nearest
// Of a rectangle in a model view. Bolt groups and some plates are drawn as nothing but pieces; handles and lines of grids never count.
bool selt_stands_for_whole_object(const seltKitPick_t&, double x1, double y1, double x2, double y2);
// Its distance as the user of a model view means it. Points come first, and grids last, since they run through the middle of most parts.
// A handle is met all over. Of two things that are as near to the pixel, the smaller one is meant.
double selt_weighted_distance(const seltKitPick_t&, double x, double y, double pixel);
bool selt_is_on_handle(const seltKitPick_t&, double x, double y, double pixel);
bool selt_is_3d_view(const char* world);
