#pragma once

// Components for the selected parts.

#include "corpa/records/object.h"

int jointAutoConnectSelection();                // by the rules of the automatic connection; how many were made
Ids_t jointConnectableParts(const Ids_t& ids);  // those that it may connect, as the options say
