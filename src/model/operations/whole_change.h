#pragma once

#include <functional>
#include <string_view>

// A change that may concern thousands of objects, with its commit. A box tells how far it is, and Cancel takes all of it back: then false.
bool mopChangeWhole(std::string_view message, const std::function<void()>& change);
