#pragma once

// The end of a numbering run: the numbers go into the model's file, and the user is told.

#include <functional>
#include <memory>
#include <optional>

#include "corpa/model/numbering.h"

void numWriteNumberingResults(std::shared_ptr<numbering::Lock_s>, bool saveAfter);
void numReopenAfterNumbering(std::shared_ptr<numbering::Lock_s>);  // as it was saved before the run
void numShowRunMessages(const numbering::Numberer_c&);
void numShowWriteErrors(unsigned flags);  // of WriteNumbering
// Whether the NC file of a part would be made as it is. None: there is none
void numSetNcFileCheck(std::function<std::optional<bool>(int part)>);
bool numMayUpgradeDatabase();  // asks when the other users of the model would need this version afterwards
