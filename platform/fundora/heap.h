#pragma once

namespace tools {

// A large model needs memory faster than the system hands it out, page by page, on first touch. Called with each object that is
// stored or drawn, this has the heap grow in large steps and asks for a whole step at once, in large pages: several times as fast, and
// quicker to walk over later.
void PrepareHeap();

}  // namespace tools
