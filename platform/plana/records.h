#pragma once

// The records of drawings and drawing objects.

#include "plana/records/dimensions.h"
#include "plana/records/drawing.h"
#include "plana/records/graphics.h"
#include "plana/records/grids.h"
#include "plana/records/layout.h"
#include "plana/records/list_entry.h"
#include "plana/records/objects.h"
#include "plana/records/small.h"
#include "plana/records/view.h"
#include "plana/types.h"
