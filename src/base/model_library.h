#pragma once

#include "corpa/model/model.h"

inline model::Model_i& models() { return *model::Model_i::Get(); }  // the model library
