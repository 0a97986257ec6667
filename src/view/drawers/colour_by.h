#pragma once

// How model views colour objects for which the object representation names no colour.

#include <string>

int drGetColorByMode();          // 0 to 8, as the functions stand here
int drSetColorByMode(int mode);  // with the values that it had last; the mode before
void drSetColorModeCBOB();
void drSetColorModeCBPH();
void drSetColorByClass();
void drSetColorModeCBLT();
void drSetColorByDate(int amount, int unit, const char* text, int user, int flags);  // unit 1 minutes, 2 hours, 3 days
void drSetColorByUserAttribute(const char* name, const char* value);                 // null name: by class
void drSetColorByOwner(int user, int flags);
void drSetColorModeCBAT();
void drSetColorByUtility(const double (&thresholds)[4]);

// True when this is the present mode.
bool drGetColorByDate(int& amount, int& unit, std::string& text, int& user, int& flags);
bool drGetColorByUserAttribute(std::string& name, std::string& value);
bool drGetColorByOwner(int& user, int& flags);
bool drGetColorByUtility(double (&thresholds)[4]);

int drComputeModeColour(int id, int objectClass);       // see object_colours.h
int drColorByDateTest(int id);                          // 3 when it was changed within the time, else 1
bool drColorByUserAttributeValue(int id, int& colour);  // false in other modes
