#pragma once

#include <span>
#include <string>

// A row of the list of standard connection types, into the dialog layer of the current dialog object, where these values are then enabled.
// Missing columns count as empty. 0: there is no such object.
int od_dstv_attr_to_dial_attr(std::span<const std::string> columns);
