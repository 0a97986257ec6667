#pragma once

// What a running command has picked so far. The dialog kit makes one for each command and hands it to all of its callbacks; scripts make
// one from texts. Inputs are counted from 1. Every question about an input that isn't there, or of another type, is answered by 0 or false.

#include <memory>
#include <vector>

#include "commands/cursors.h"

enum acmd_input_e {
    ACMD_OBJECT = 1,
    ACMD_POINT = 2,          // global, as all points of model views
    ACMD_DRAWING_POINT = 3,  // as picked, as all points of drawings
    ACMD_VIEW = 4,
    ACMD_OBJECTS = 11,
    ACMD_POINTS = 22,  // a polyline or polygon
    ACMD_DRAWING_POINTS = 33
};

struct acmd_entry_t {
    int id = 0;      // the object; of a point the object that was picked with it
    int number = 0;  // of an object: its part that was picked, such as a corner
    Vector_c point;  // of an object: where it was picked
};

struct acmd_input_t {
    int type = 0;
    bool isFinished = false;  // takes no more entries
    int world = 0;            // the view in which it was picked
    std::vector<acmd_entry_t> entries;

    bool IsObjects() const { return type == ACMD_OBJECT || type == ACMD_OBJECTS; }
    bool IsPoint() const { return type == ACMD_POINT || type == ACMD_DRAWING_POINT; }
    bool IsPointList() const { return type == ACMD_POINTS || type == ACMD_DRAWING_POINTS; }
};

struct acmd_context_t {
    std::vector<acmd_input_t> inputs;
    int advanceCount = 0;                   // points that the last pick has added for the states to come
    int isSnapLocked = 0;                   // the command chooses what is snapped to, and picks aren't reported to .NET code
    bool snapsToCorners = false;            // of parts, though that may be switched off
    std::unique_ptr<acmd_cursor_t> cursor;  // none in scripts

    acmd_input_t* Last() { return inputs.empty() ? nullptr : &inputs.back(); }
};

int acmd_context_count(const acmd_context_t*);
int acmd_context_get_type(const acmd_context_t*, int index);
int acmd_context_get_world(const acmd_context_t*, int index);
bool acmd_context_get_point(const acmd_context_t*, int index,
                            Vector_c& point);  // the only one, in current coordinates; of objects where the first was picked
bool acmd_context_get_point_and_id(const acmd_context_t*, int index, Vector_c& point, int& id);
bool acmd_context_get_points(const acmd_context_t*, int index, std::vector<Vector_c>& points);  // of a point list
bool acmd_context_get_points_and_ids(const acmd_context_t*, int index, std::vector<Vector_c>& points, std::vector<int>& ids);
bool acmd_context_get_object(const acmd_context_t*, int index, int& id, int* number = nullptr);  // false also for several; then the first
bool acmd_context_get_objects(const acmd_context_t*, int index, std::vector<int>& ids, std::vector<int>* numbers = nullptr);
int acmd_context_get_single_object(const acmd_context_t*);  // the first input, when it is one object
bool acmd_context_get_last_polygon_point(Vector_c& point);  // of the running command

// Adding what was picked. While Ctrl is held a point only becomes the reference of the next one.
void acmd_context_add_point(acmd_context_t&, Vector_c point, int id, int world, bool isFree, int advanceCount, bool isReported);
bool acmd_context_add_polygon_point(acmd_context_t&, Vector_c point, int id, int world,
                                    int advanceCount);  // to the open list, or a new one
void acmd_context_add_view(acmd_context_t&, int world);

void acmd_context_remove_last(acmd_context_t&, int count);
void acmd_context_drop_unused(acmd_context_t&);          // the other end of a line, where the command wanted a single point
bool acmd_context_truncate(acmd_context_t&, int index);  // removes that input and all behind it
bool acmd_context_remove_last_polygon_point(acmd_context_t&);
void acmd_context_clear(acmd_context_t&);  // each command does it before it changes the model, so that nothing is used twice

// Adds what scripts write: obj#12;15:1;ID…  pos#0:0:0;6000:0:0  poso#… an open line  posc#… a closed one  world#1 for all that follow.
// False without any object or position.
bool acmd_context_add_from_text(acmd_context_t&, const char* const* texts, int count);
