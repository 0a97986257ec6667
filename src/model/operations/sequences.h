#pragma once

// Objects numbered one after another, into an attribute that the sequencer dialog names. 1: the object has got the next number.

#include <string>

int NumberObjectInSequence(int object);  // asks when it has a number already, and doesn't wait
int OverrideSequenceNumber();            // for the object that was asked about
int AssignSequenceNumber(int object, const std::string& attribute, bool override);
