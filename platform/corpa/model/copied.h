#pragma once

// A model's folder may be copied by hand: mailed to another firm, say.

#include <string>

namespace model {

bool IsCopied();  // the open model, since it was saved last. A folder that was only moved or renamed is the same one

// ---- For the library's own sources

void storePlace(const std::string& folder);  // before a save

}  // namespace model
