#pragma once

// The end of a numbering run: the numbers go into the model's file, and the user is told.

#include <memory>

#include "corpa/model/numbering.h"

void numWriteNumberingResults(std::shared_ptr<numbering::Lock_s>, bool saveAfter);
void numReopenAfterNumbering(std::shared_ptr<numbering::Lock_s>);  // as it was saved before the run
void numShowRunMessages(const numbering::Numberer_c&);
void numShowWriteErrors(unsigned flags);  // of WriteNumbering
bool numMayUpgradeDatabase();             // asks when the other users of the model would need this version afterwards
