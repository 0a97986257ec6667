#pragma once

#include <span>

#include "base/kit/fenestra_interface.h"

std::span<const da_field_t> gr_reference_table_columns();  // in the dialogs that say how reference models are drawn
