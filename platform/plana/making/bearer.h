#pragma once

// Which part of an assembly bears its mark in a plan or an elevation. For the library's own sources.

#include "plana/records.h"

namespace drawings {

int bearerOfMark(int assembly, const drView_s&);  // its main part; where the view doesn't reach that, its longest member there

}  // namespace drawings
