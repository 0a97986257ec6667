#pragma once

// Purlins, rails and beams that a connection holds on the flange of another member go on lying on it when that is raised or gets another
// profile, and girders on the heads of their columns. Where only some of the members below them go elsewhere they can't: their connections
// are told how far they are off.

#include "corpa/store/journal.h"

namespace model::objects {

// Of a connection: how far its member stands in the one on which it lay; less than 0: above it
constexpr const char* SunkAttribute = "__sunk";

void NoteCarrier(const store::Change_s&);  // a member, before it got another section or place
bool HasNotedCarriers();
void ForgetCarriers();
void KeepLying();               // before connections run
void NoteSunk(int connection);  // before it runs

void ForgetFollowed();

// A program moves one part after the other. So far as it has come, nothing is taken along: it may move that next. When it commits, what
// still lies where it was goes along. What has done so before, and is now moved by as much again, stays.
class MovedByProgram_c {
public:
    enum Which_e { SoFar, All };
    explicit MovedByProgram_c(Which_e);
    ~MovedByProgram_c();
    MovedByProgram_c(const MovedByProgram_c&) = delete;
    MovedByProgram_c& operator=(const MovedByProgram_c&) = delete;
};

}  // namespace model::objects
