#pragma once

// From the points and lines of what lies under the pointer to ranked snap points, for model views and drawings alike. Distances are
// measured in x and y of the current system; z only decides between points that are seen in one place.

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "view/selection/snap_records.h"
#include "view/snapping/snap_geometry.h"

class seltHitList_c;

struct seltSource_t {  // of a point or line
    int id = 0;
    uint32_t hitClass = GR_HIT_OBJECT;  // or GR_HIT_COMPONENT
};
struct seltPointItem_t {
    Vector_c point;
    seltSource_t source{};
    int flags = 0;
    int rank = 0;  // each step lets it count as far away once more, though no more than some pixels
};
enum seltLineFlag_e {         // its ends are offered when the pointer is somewhere on the line, but
    SELT_ENDS_FROM_AFAR = 1,  // of a reference line also when it isn't
    SELT_NO_ENDS = 2,
    SELT_ENDS_AT_HAND = 4,   // only those near the pointer
    SELT_SECOND_CHOICE = 8,  // these are no places of the building: those near the pointer go first
    SELT_AXIS = 16           // from where two of these cross the building is set out: it wins over what can hardly be told from it
};
struct seltLineItem_t {
    snapping::Line_t ends;
    std::optional<Vector_c> arcPoint{};
    int flags = 0;
    seltSource_t source{};
    int rank = 0;  // as that of points
    std::array<int, 2> endRanks{};
};
using seltPointItems_t = std::vector<seltPointItem_t>;
using seltLineItems_t = std::vector<seltLineItem_t>;

struct seltSnapQuery_t {
    Vector_c point;
    double tolerance = 0;
    const seltHitList_c* hits = nullptr;  // for the provider
};

class seltPickerObjectsProviderInterface_c {  // is asked in this order, and only for what the mask allows
public:
    virtual ~seltPickerObjectsProviderInterface_c() = default;
    virtual seltPointItems_t GetReferencePoints(const seltSnapQuery_t&) = 0;
    virtual seltPointItems_t GetCenterPoints(const seltSnapQuery_t&) = 0;
    virtual seltPointItems_t GetMiddlePoints(const seltSnapQuery_t&) = 0;
    virtual seltLineItems_t GetReferenceLines(const seltSnapQuery_t&) = 0;
    virtual seltPointItems_t GetEndPoints(const seltSnapQuery_t&) = 0;
    virtual seltLineItems_t GetGeometryLines(const seltSnapQuery_t&) = 0;
    virtual seltLineItems_t GetGraphicLines(const seltSnapQuery_t&) = 0;
};

struct seltSnapRules_t {
    uint32_t mask = 0;                                      // HitType_e
    std::optional<Vector_c> previous{};                     // from which perpendiculars drop
    int snapIndex = 0;                                      // so many are kept behind the best one
    std::function<bool(int, int)> mayIntersect{};           // lines of these two objects
    std::function<bool(const Vector_c&)> accepts{};         // ends, middles and extensions, which may lie far from the pointer
    std::function<bool(const glSnapPoint_t&)> isCovered{};  // such points come last, and crossings of that kind not at all
    bool hitsGoFirst = false;                               // a point right under the pointer, whatever lies beside it
};

// The best first, each position once.
std::vector<glSnapPoint_t> selt_find_snap_candidates(const seltSnapQuery_t&, const seltSnapRules_t&, seltPickerObjectsProviderInterface_c&);
const glSnapPoint_t* selt_get_snap_result(const std::vector<glSnapPoint_t>&, int snapIndex);  // counts round; null: there are none

struct seltCandidate_t : glSnapPoint_t {
    int rank = 0;
    bool isHit = false;  // right under the pointer, where that goes first
};
// -1: a ranks first. The second also tells apart the kinds of snap at one position.
int selt_compare_snap_positions(const seltCandidate_t& a, const seltCandidate_t& b);
int selt_compare_snap_candidates(const seltCandidate_t& a, const seltCandidate_t& b);
