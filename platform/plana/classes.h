#pragma once

// The classes of drawing objects. Get one from drawings::DrawingObjects_i.

#include "plana/classes/dimensions.h"
#include "plana/classes/graphics.h"
#include "plana/classes/grids.h"
#include "plana/classes/model_objects.h"
#include "plana/classes/object.h"
#include "plana/classes/placeable.h"
#include "plana/classes/texts.h"
#include "plana/classes/values.h"
#include "plana/classes/view.h"
#include "plana/classes/visitor.h"
