#pragma once

// A 3-D view of a whole plant shows the bolts, welds and plates of its connections so small that nobody makes them out. It puts them off,
// and draws each when somebody comes near, points there, or asks for it by its number.

#include <cstddef>
#include <vector>

struct db_object_s;
struct IDxSight;

bool drIsLargeView(size_t objects);
size_t drSetLargeView(size_t objects);           // for tests: how many make it one, and did before
void drStartPuttingOff(int view, bool isLarge);  // it is drawn anew; a small one shows all at once
bool drPutOff(int view, const db_object_s&);     // false: it has to be drawn now
bool drIsPutOff(int view, int id);
bool drErasePutOff(int view, int id, bool hasChanged);                            // it leaves the view. False: it was not put off
bool drDrawPutOff(int view, int id);                                              // now; view 0: in all. False: it was not put off
void drDrawPutOffInSight(int view);                                               // of its camera, with progress
void drDrawPutOffInSight(int kit, int scene, int sceneContext, const IDxSight&);  // for the kit, which is about to draw or to pick

// What such views have put off is as it was before the change that is taken back ("shown_change.h"). Answers the objects for which that
// could not be done: they are to be erased and drawn again.
std::vector<int> drPutOffAsBefore();
void drForgetPutOffBefore();

class drChangesOfMany_c {  // while it lives, changed objects may be put off, too
public:
    explicit drChangesOfMany_c(size_t count);  // of few none is
    ~drChangesOfMany_c();
    drChangesOfMany_c(const drChangesOfMany_c&) = delete;
    drChangesOfMany_c& operator=(const drChangesOfMany_c&) = delete;

    static bool PutOff(int view, const db_object_s&);  // false: it has to be drawn now

private:
    const bool areMany;
};
