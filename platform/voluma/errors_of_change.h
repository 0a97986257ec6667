#pragma once

namespace solids {

// While a model changes, a body may lack for a moment what comes a step later. Its error is logged only if it is still there in the end.
void BeginChange();
void EndChange();
void LookAgainAtErrors();  // builds anew what has changed since it failed

}  // namespace solids
