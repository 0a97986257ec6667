#pragma once

// Objects numbered one after another, into an attribute that the sequencer dialog names.

int NumberObjectInSequence(int object);  // asks when it has a number already
void dia_sequencer_show();
