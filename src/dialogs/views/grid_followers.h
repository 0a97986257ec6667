#pragma once

#include <functional>
#include <string>

// Call it before magnetic lines move, and what it returns after it. That tells what the lines have done to the parts: how many went along,
// which have another size now, which stand at another distance from their nearest line, and which on a line that is gone. Empty: none.
std::function<std::string()> diaWatchGridFollowers(bool isToBeMagnetic);
