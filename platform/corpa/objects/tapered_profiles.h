#pragma once

#include <string>

#include "corpa/records/part.h"

namespace model::objects {

// A section that changes along the part, such as HI300-600-8-12*200, goes on doing so in its pieces: their names say from where to where.
// `share` of it lies in the first one.
// Where it doesn't change, `first` and `second` stay as they are. False: there are no such names.
bool DivideProfile(const std::string& whole, double share, std::string& first, std::string& second);
void GiveProfile(db_part_s& piece, const std::string&);  // one of these. Its middle stays where it is: it has the offsets of the whole
std::string JoinProfiles(const std::string& start, const std::string& end, double share);  // the way back; empty: there is none

}  // namespace model::objects
