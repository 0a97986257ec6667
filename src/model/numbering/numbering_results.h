#pragma once

// The end of a numbering run: the numbers go into the model's file, and the user is told.

#include <memory>

#include "corpa/model/numbering.h"

void numWriteNumberingResults(std::shared_ptr<numbering::Lock_s>, bool saveAfter);
void numReopenAfterNumbering(std::shared_ptr<numbering::Lock_s>);  // after the results dialog has saved the model
void numShowRunMessages(const numbering::Numberer_c&);
