#pragma once

// Components for the selected parts.

#include <string>

#include "corpa/records/object.h"

int jointAutoConnectSelection();                       // by the rules of the automatic connection; how many were made
std::string jointWarningsOf(const Ids_t& components);  // why they need a look, and the parts that they join; empty: nothing is wrong
Ids_t jointConnectableParts(const Ids_t& ids);         // those that it may connect, as the options say
std::string jointPartsAndPlace(int component);         // "P\\1 COLUMN, P\\2 GIRDER, 1/A/+3600"
std::string jointNamesOf(const Ids_t& parts);          // "BRACE 166, BRACE 170, …"
