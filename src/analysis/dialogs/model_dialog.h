/*
 * Gives access to the model dialog's record and the layout describing it.
 */
#pragma once

#include "base/attributes/attribute_resources.h"

void* adModelDialogRecord();
gr_resource_t adModelDialogLayout();
