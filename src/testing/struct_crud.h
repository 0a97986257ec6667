#pragma once

#include "corpa/records/crud.h"

productmodel::DbStructCrud_i* qztGetStructCrud();  // one for the whole process
