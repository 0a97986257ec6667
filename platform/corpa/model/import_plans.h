#pragma once

// Import plans: another model beside the open one, whose differences are accepted or rejected one by one. `PlanService_c` of
// "corpa/model/exchange.h" works with them, as does the comparison of two models.

#include <functional>
#include <string>

namespace model {

namespace store {
class Store_c;
}

// Fills the selected import plan. `adapt` may change what has come before it is compared with the plan's last state.
bool ImportPlan(const std::string& modelPath, const std::function<void(store::Store_c&)>& adapt);

}  // namespace model
