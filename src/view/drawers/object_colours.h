#pragma once

// The colour of an object in model views: what the object representation says, else what the colour-by mode gives (colour_by.h).
// Colours are numbers of the 2-D kit: 1 to 7, and 58 and more for those beyond.

#include <string>

struct db_object_s;

struct drObjectColour_t {
    int colour = 1;
    int transparency = 10;                                                // 10 opaque, 0 invisible
    int red = 0, green = 0, blue = 0;                                     // to 255; all 0: the number holds
    int auxiliary = 0;                                                    // a further colour word of the representation
    bool isColourRepresented = false, isTransparencyRepresented = false;  // it comes from the representation
};

// Among the change flags
enum drStatus_e : unsigned { DR_STATUS_DELETED = 4, DR_STATUS_EQUAL = 0x80, DR_STATUS_IGNORED = 0x100, DR_STATUS_HIDDEN = 0x200 };

drObjectColour_t drGetObjectColour(int id, int objectClass);
int drNearestColour(int red, int green, int blue);  // of the numbers that 2-D views have
int drNumberOfColour(const drObjectColour_t&);      // for 2-D views: never 0
bool drIsRepresented(int id, int objectClass = 1);  // false: the representation makes it invisible, and its symbol goes with it
bool drIsPartRepresented(int part);                 // for what is seen with its part: welds and cuts
bool drIsObjectRepresented(int id, int type);       // any object, with what it is seen with
int drClassOfText(const std::string&);              // the number at its beginning, 0 without one
bool drIsStatusDisplay();                           // the compared model, or a plan, is being drawn
bool drShowsStatus(int id);                         // then, and for what it would delete of the model
int drGetStatusColour(int id);                      // by what a plan will do with it: 100 insert, 6 change, 2 delete, 103 ignored, else 1

// Both show the status while the compared model is drawn.
int drGetRecordColour(int id, const std::string& classText);
int drGetPartRecordColour(const db_object_s& record);  // a whole record: part, cut part, added material, weld cut, surface treatment
