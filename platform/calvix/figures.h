#pragma once

namespace analysis {

void registerFigures();  // tells the model library what parts, nodes and links of analysis models look like in views

}  // namespace analysis
